#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "events/event_board/board_event.h"
#include "events/story/story_section.h"
#include "ui/preview_fetcher.h"

namespace events {

/// A book's picture on the page of its story. A finished book has all its colours, the present one glows, and
/// later ones are locked.
class StickerBookPreviewSectionView : public StoryLineSectionView {
  public:
    static StickerBookPreviewSectionView& Create(engine::Node& parent, const engine::Placement& placement,
                                                 const std::string& stickerBookId,
                                                 const BookProgress& progress, std::function<void()> clicked);

    void ShowClosed() override;
    void ShowCompleted() override;
    void ShowCurrent() override;
    void ShowOpenAnimation() override;

  private:
    enum class PreviewSectionType { Opened, Closed, Completed };
    void Build(const std::string& stickerBookId, const BookProgress& progress);
    void Show(PreviewSectionType type);
    void FetchPreview(ui::IconFetcher::Kind kind);

    std::string _stickerBookId;
    engine::Ref<engine::Node> _preview;
    std::vector<std::pair<engine::Ref<engine::Node>, PreviewSectionType>> _views;
};

}  // namespace events

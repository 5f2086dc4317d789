#pragma once

#include <functional>
#include <string>

#include "ui/widgets.h"

namespace ui {

/// Shows a sticker book's picture as soon as its pack delivers it, and a waiting sign until then. Only the
/// answer to the last request counts, so a recycled row never shows another row's book. A preview covers its
/// frame at any size.
class IconFetcher : public engine::Component {
  public:
    enum class Kind { StickerBookIcon, StickerBookWhitePreview, StickerBookColorPreview };
    using Answer = std::function<void(engine::Sprite)>;
    /// The source of the pictures; the books' own service fills it in.
    static std::function<void(Kind kind, const std::string& stickerBookId, Answer answer)> Source;

    explicit IconFetcher(Kind kind) : _kind(kind) {}
    void FetchIcon(const std::string& stickerBookId);
    void SetIcon(engine::Sprite sprite);

  protected:
    void OnEnabled() override { TryFitInRectangle(); }
    void OnResized() override { TryFitInRectangle(); }

  private:
    friend IconFetcher& AddBookPicture(Node&, const Placement&, Kind, float);
    void TryFitInRectangle();
    Kind _kind;
    engine::Ref<engine::Picture> _icon;
    engine::Ref<Node> _loadingView;
    int _request = 0;
};
/// Adds a book's picture. Previews are cut to the frame, with rounded corners.
IconFetcher& AddBookPicture(Node& parent, const Placement& placement, IconFetcher::Kind kind,
                            float cornerRadius = 0);

}  // namespace ui

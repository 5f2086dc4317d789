#pragma once

#include <memory>
#include <vector>

#include "events/story/story_line_config.h"
#include "ui/window_pop_up.h"

namespace menu {
class PreviewPicture;
}

namespace ui {
class Countdown;
}

namespace events {

class StoryLineEventWrapper;
class StoryLineSectionView;

/// The page of a story: finished books are pictures between the text, newly unlocked text is being written,
/// and later parts are only shapes.
class StoryLineView : public ui::WindowPopUp {
  public:
    StoryLineView() : WindowPopUp(frame::PopUpAutoHideBannerAndCurrency) {}
    void Build() override;
    using PopUp::ShowPopUp;
    void ShowPopUp(std::shared_ptr<StoryLineEventWrapper> event, bool isCanHide, bool isCanPlay);

  private:
    void ShowEnergy();
    void ShowTime();
    void RespawnSections();
    void UpdateVisuals();
    void PlayOpenAnimation();
    void ScrollToCurrent();
    void ShowPicture(const std::string& stickerBookId);
    void Play();

    std::shared_ptr<StoryLineEventWrapper> _event;
    bool _isCanPlay = false;
    StoryGrid _page;
    std::vector<StoryLineSectionView*> _sections;
    engine::Ref<engine::Scroll> _scroll;
    engine::Ref<engine::Node> _playButton, _timerView;
    engine::Ref<engine::Node> _specialView;  ///< Seen for the special event only.
    engine::Ref<engine::Label> _specialEnergy;
    engine::Ref<ui::Countdown> _timer;
    engine::Ref<menu::PreviewPicture> _previewPicture;
    int _pictureRequest = 0;  ///< Of the book that was tapped last.
};

}  // namespace events

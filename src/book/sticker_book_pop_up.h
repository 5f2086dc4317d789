#pragma once

#include "engine/tween.h"
#include "ui/widgets.h"

namespace book {

/// What stands around the map: how many stickers are pasted, closer and farther, and, when the book is done,
/// the way out.
class StickerBookPopUp : public engine::Component {
  public:
    static StickerBookPopUp& Create(engine::Node& parent);

    engine::Signal<> OnAutoPasteButtonClicked, OnPlusButtonClicked, OnMinusButtonClicked, OnNextButtonClicked;

    void UpdateView(size_t unpasted, size_t all);
    /// The counter sits on the picture's lower edge, as long as that is free. Canvas units from below.
    void FollowPicture(float lowerEdge, float paletteHeight);
    void SetZoomButtonsVisible(bool isVisible) { _zoomButtons->SetActive(isVisible); }
    /// Slides in and beckons for a while.
    void ShowNextButton();
    bool IsNextButtonShown() const { return _nextButton->IsActive(); }
    /// The height that the next button takes up, in canvas units.
    static constexpr float NextButtonHeight = 384;

  protected:
    void OnCreated() override;

  private:
    engine::Ref<engine::Label> _stickersCountText;
    engine::Ref<engine::Node> _line, _nextButton, _zoomButtons;
    engine::TweenHandle _nextSequence;
};

}  // namespace book

#pragma once

#include "engine/tween.h"
#include "ui/widgets.h"

namespace book {

/// The interface around the map: the number of pasted stickers, the zoom buttons and, when the book is
/// finished, the way out.
class StickerBookPopUp : public engine::Component {
  public:
    static StickerBookPopUp& Create(engine::Node& parent);

    engine::Signal<> OnAutoPasteButtonClicked, OnPlusButtonClicked, OnMinusButtonClicked, OnNextButtonClicked;

    void UpdateView(size_t unpasted, size_t all);
    /// Puts the counter on the picture's lower edge, as long as that is free. Heights are canvas units from
    /// the bottom.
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

#pragma once

#include <functional>
#include <string>

#include "engine/tween.h"
#include "frame/popups/pop_up.h"
#include "ui/window_pop_up.h"

namespace economy {

/// Covers the screen while the player waits for the platform, then shows for a moment whether it went well,
/// calls back and closes itself.
class ProcessView : public frame::PopUp {
  public:
    explicit ProcessView(std::string text)
        : PopUp(frame::PopUpShowBannerAndHideCurrency), _workingText(std::move(text)) {}
    void Build() override;
    void ShowPopUp() override;
    /// Hides at once, without showing a result.
    void HidePopUp() override;
    void HidePopUp(bool isComplete, std::function<void()> hideCallback = {});

  protected:
    void OnEnabled() override { Run(AnimateText()); }

  private:
    engine::Routine AnimateText();
    /// Ends the showing of a result and calls its callback, also when the showing is cut short.
    void Finish();

    std::string _workingText;
    engine::Ref<engine::Label> _text;
    engine::Ref<engine::Node> _loading, _resultView, _complete, _failed;
    engine::TweenHandle _doScaleSequence;
    std::function<void()> _callback;
};

/// Shown while the store takes the money.
class PurchaseProcessView : public ProcessView {
  public:
    PurchaseProcessView() : ProcessView("Purchase processing") {}
};

/// Shown while purchases are restored.
class LoadingProcessView : public ProcessView {
  public:
    LoadingProcessView() : ProcessView("Loading") {}
};

/// Says why a purchase could not even begin: the platform's shop was never reached.
class InternetConnectionView : public ui::WindowPopUp {
  public:
    void Build() override;
};

/// Lets the local store ask with a dialog: a test purchase, which costs nothing, can be bought, canceled or
/// made to fail. Called once at start-up.
void DrawTestStore();

}  // namespace economy

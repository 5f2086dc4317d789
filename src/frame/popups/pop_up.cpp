#include "frame/popups/pop_up.h"

#include <optional>

#include "engine/input.h"

namespace frame {

namespace {

/// Carries out a pop-up's policy while its node is active. This is a separate component, so that a pop-up can
/// override its hooks without calling the base class. It stands before the pop-up, so that the policy holds
/// before the pop-up awakes and ends before the pop-up is told of its end.
class PolicyKeeper : public engine::Component {
  public:
    explicit PolicyKeeper(const PopUp& popUp) : _popUp(popUp) {}

  protected:
    void OnEnabled() override { _policy.emplace(_popUp.Policy()); }
    void OnDisabled() override { _policy.reset(); }

  private:
    const PopUp& _popUp;
    std::optional<PolicyInForce> _policy;
};

}  // namespace

void PopUp::OnAttached() {
    GetNode().Add<PolicyKeeper>(*this);
}

void PopUp::ShowPopUp() {
    OnPopUpStartShowAnimation.Raise();
    GetNode().MoveToTop();
    popUpAnimatorHide.StopAllAnimations();
    if (!popUpAnimatorShow.IsEmpty()) popUpAnimatorShow.StartAllAnimations([this] { PopUpOpen(); });
    GetNode().SetActive(true);
    // The pop-up must be active first: a listener of the open event may already hide it again.
    if (popUpAnimatorShow.IsEmpty()) PopUpOpen();
}

void PopUp::PopUpOpen() {
    GetNode().SetInteractable(true);
    OnPopUpOpen.Raise(*this);
}

void PopUp::HidePopUp() {
    if (!IsOpen() || popUpAnimatorHide.IsRunning()) return;
    OnPopUpStartHideAnimation.Raise();
    popUpAnimatorShow.StopAllAnimations();
    GetNode().SetInteractable(false);
    popUpAnimatorHide.StartAllAnimations([this] { PopUpClose(); });
}

void PopUp::Dismiss() {
    if (!IsOpen()) return;
    popUpAnimatorShow.DropAllAnimations();
    popUpAnimatorHide.DropAllAnimations();
    PopUp::PopUpClose();
}

void PopUp::PopUpClose() {
    GetNode().SetActive(false);
    // A pop-up that fades out but not in must be visible again.
    GetNode().SetAlpha(1);
    OnPopUpClose.Raise(*this);
}

void PopUp::AddCloseButton(engine::Touch& button) {
    Keep(button.Clicked.Subscribe([this] { HidePopUp(); }));
}

void PopUp::AnimateWindow(engine::Node& window) {
    popUpAnimatorShow.Add(CanvasGroupAnimation(GetNode(), 0, 1, 0.15f))
        .Add(ScaleAnimation(window, 0.6f, 1, 0.32f, engine::EaseKind::OutBack));
    popUpAnimatorHide.Add(CanvasGroupAnimation(GetNode(), 1, 0, 0.16f, engine::EaseKind::InQuad))
        .Add(ScaleAnimation(window, 1, 0.8f, 0.16f, engine::EaseKind::InBack));
}

}  // namespace frame

#pragma once

#include "engine/node.h"
#include "frame/popups/pop_up_animator.h"
#include "frame/popups/pop_up_policy.h"

namespace engine {
class Touch;
}

namespace frame {

/// A window of the game. Each class exists once, made at its first use and kept for the whole run; showing
/// and hiding switch its node on and off.
///
///     class ShopPopUp : public frame::PopUp {
///       public:
///         ShopPopUp() : PopUp(frame::PopUpAutoHideBanner) {}
///         void Build() override;             // makes the nodes, before anything else
///         void Bind(const Offer& offer);     // before ShowPopUp, also while inactive
///     };
///     Service<IPopUpService>().ShowPopUp<ShopPopUp>();
class PopUp : public engine::Component {
  public:
    explicit PopUp(const PopUpPolicy& policy = {}) : _policy(policy) {}

    engine::Signal<> OnPopUpStartShowAnimation, OnPopUpStartHideAnimation;
    /// Raised after the show animation.
    engine::Signal<PopUp&> OnPopUpOpen;
    /// Raised after the hide animation, when the pop-up is inactive.
    engine::Signal<PopUp&> OnPopUpClose;

    /// Makes the pop-up's nodes under its own, which fills the screen. Called once, when the pop-up is made
    /// and still inactive, so that data can be bound before it is ever seen.
    virtual void Build() {}

    /// Brings the pop-up to the top and opens it. Classes that override these three operations call the base.
    virtual void ShowPopUp();
    /// Close buttons call this. From now on no button in the pop-up answers until it opens again. Does
    /// nothing for a pop-up that is closed or closing.
    virtual void HidePopUp();
    /// Takes the pop-up away at once, with the scene that it belongs to. Nothing follows that a player's
    /// closing may bring, such as an ad, even if the player is closing it already.
    void Dismiss();
    bool IsOpen() const { return GetNode().IsActiveSelf(); }
    const PopUpPolicy& Policy() const { return _policy; }

  protected:
    /// Counts from the next showing on, for a pop-up with changing contents.
    void SetPolicy(const PopUpPolicy& policy) { _policy = policy; }
    void OnAttached() override;
    /// Called at the end of hiding.
    virtual void PopUpClose();
    void AddCloseButton(engine::Touch& button);
    /// The usual entrance and exit: everything fades while the window itself pops in and out.
    void AnimateWindow(engine::Node& window);

    PopUpAnimator popUpAnimatorShow, popUpAnimatorHide;

  private:
    void PopUpOpen();
    PopUpPolicy _policy;
};

}  // namespace frame

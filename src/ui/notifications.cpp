/*
 * Asks for notifications in two steps. The friendly pop-up opens if the permission object agrees,
 * and passes the player's yes or no back to it. For the system's question, DrawNotificationsDialog
 * installs a function that opens a second window, which holds the callback until one of its three
 * buttons is pressed.
 */
#include "ui/notifications.h"

#include "frame/popups/pop_up_service.h"

namespace ui {

using Answer = platform::INotificationCenter::Answer;

void PushNotificationsPermissionPopUp::Build() {
    Window("Stay in touch!", Theme::Purple, {900, 940});
    Picture("bell", {0, 180}, 300, Swing(12, 0.5f));
    Text("May we tell you when your energy is full and when events begin?", {0, -90});
    Row(-310, {{Theme::Lilac, "Not now", [this] { Close(); }, ""},
               {Theme::Green, "Yes, please", [this] { OnPlayerConfirm(); }, ""}});
}

void PushNotificationsPermissionPopUp::TryShowPopUp() {
    if (_permission.TryAsk()) ShowPopUp();
}

void PushNotificationsPermissionPopUp::OnPlayerConfirm() {
    HidePopUp();
    _permission.OnPlayerConfirm();
}

// Both "Not now" and closing the window end here, so either counts as a refusal.
void PushNotificationsPermissionPopUp::Close() {
    HidePopUp();
    _permission.OnPlayerCancel();
}

namespace {

/// The question that a phone's system asks.
class SystemPermissionPopUp : public WindowPopUp {
  public:
    void Build() override {
        Window("", Theme::Blue, {860, 800});
        // With no close button, the player has to choose one of the three answers, and the waiting
        // callback gets its reply.
        RemoveCloseButton();
        Picture("bell", {0, 270}, 130);
        Text("Allow Stickerloom to send you notifications?", {0, 130});
        const auto button = [this](const Theme::Candy& candy, const char* text, Answer answer, float y) {
            Button({candy, text, [this, answer] { Choose(answer); }, ""}, {0, y}, {640, 116});
        };
        button(Theme::Blue, "Allow", Answer::Granted, -10);
        button(Theme::Lilac, "Don't allow", Answer::Denied, -146);
        button(Theme::Lilac, "Never ask again", Answer::DeniedDontAskAgain, -282);
    }
    void Ask(std::function<void(Answer)> answer) {
        // An earlier question that is still open counts as refused.
        if (auto earlier = std::exchange(_answer, std::move(answer))) earlier(Answer::Denied);
        ShowPopUp();
    }

  private:
    void Choose(Answer choice) {
        HidePopUp();
        // The callback is taken out before it is called, so it runs once and may ask again without
        // its new callback being lost.
        if (auto answer = std::exchange(_answer, nullptr)) answer(choice);
    }
    std::function<void(Answer)> _answer;
};

}  // namespace

void DrawNotificationsDialog() {
    platform::LocalNotifications::Dialog = [](std::function<void(Answer)> answer) {
        // The pop-up is looked up when a question comes, not when the function is installed, so
        // the pop-up service needn't exist yet at start-up.
        frame::Service<frame::IPopUpService>().GetPopUp<SystemPermissionPopUp>().Ask(std::move(answer));
    };
}

}  // namespace ui

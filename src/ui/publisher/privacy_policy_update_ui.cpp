/*
 * Connects the policy update manager to a window by filling in its ShowUI callback. Each notice is
 * offered as a turn; when the turn runs, the pop-up service supplies the window and Show puts the
 * notice's texts into it. The Okay button closes the window and then reports the acknowledgement.
 */
#include "ui/publisher/privacy_policy_update_ui.h"

#include "frame/popups/pop_up_service.h"
#include "platform/device.h"
#include "services/publisher/privacy_policy.h"
#include "ui/turns.h"
#include "ui/window_pop_up.h"

namespace ui {

namespace {

using Notice = services::PrivacyPolicyUpdateManager::Notice;

/// Stays until it is acknowledged; reading the policy does not close it.
class PrivacyPolicyUpdateUI : public WindowPopUp {
  public:
    void Build() override {
        Window("Privacy", Theme::Purple, {940, 1180});
        // Closing with that button would not go through Acknowledge, which is where the callback
        // is run.
        RemoveCloseButton();
        Picture("scroll", {0, 380}, 180);
        _headerText = Text("", {0, 230}, Theme::Large, {800, 80});
        _descriptionText = Text("", {0, -60}, 41, {800, 470});
        _viewPolicyButton =
            Button({Theme::Blue, "View Policy", [this] { platform::Device::OpenAddress(_privacyUrl); }, ""},
                   {-200, -440});
        Button({Theme::Green, "Okay", [this] { Acknowledge(); }, ""}, {200, -440});
    }
    void Show(const Notice& notice, std::function<void()> acknowledged) {
        _headerText->SetText(notice.Header);
        _descriptionText->SetText(notice.Details);
        _viewPolicyButton->GetNode().GetInChildren<engine::Label>()->SetText(notice.ViewPolicyButton);
        // The button's lambda reads this member at the tap, so the address set here counts
        // although Build made the button earlier.
        _privacyUrl = notice.Url;
        _acknowledged = std::move(acknowledged);
        ShowPopUp();
    }

  private:
    void Acknowledge() {
        HidePopUp();
        // Emptied before the call, so a second tap cannot report twice and a callback that calls
        // Show again keeps its new one.
        if (auto acknowledged = std::exchange(_acknowledged, nullptr)) acknowledged();
    }
    engine::Ref<engine::Label> _headerText, _descriptionText;
    engine::Ref<ScaleButton> _viewPolicyButton;
    std::string _privacyUrl;
    std::function<void()> _acknowledged;
};

}  // namespace

void DrawPrivacyPolicyNotice() {
    services::PrivacyPolicyUpdateManager::ShowUI = [](const Notice& notice,
                                                      std::function<void()> acknowledged) {
        // Notice and callback are held by value because the turn may run after ShowUI has
        // returned.
        OfferInTurn("privacy policy", [notice, acknowledged = std::move(acknowledged)] {
            frame::Service<frame::IPopUpService>().GetPopUp<PrivacyPolicyUpdateUI>().Show(notice,
                                                                                          acknowledged);
            return true;
        });
    };
}

}  // namespace ui

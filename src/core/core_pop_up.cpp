/*
 * Builds the bar with its two corner buttons and opens pop-ups by name. The buttons only raise
 * signals, so what going back or opening the settings means is up to the subscribers.
 */
#include "core/core_pop_up.h"

#include "frame/constants.h"
#include "frame/popups/pop_up_service.h"
#include "ui/long_press_button.h"
#include "ui/notice_pop_ups.h"
#include "ui/widgets.h"

namespace core {

using namespace engine;

CorePopUp& CorePopUp::Create(Node& canvas) {
    constexpr Vec2 Size{100, 100};
    constexpr float Margin = 36, FromTop = 42;
    // The bar fills the canvas, which makes the anchors {0, 1} and {1, 1} below its upper corners.
    Node& bar = canvas.AddChild("CorePopUp", Place::Fill());
    auto& popUp = bar.Add<CorePopUp>();
    // The handlers may refer to popUp because the buttons are children of the node that holds it.
    popUp._backButton = ui::AddIconButton(bar, Place::At({0, 1}, {Margin, -FromTop}, Size), ui::Theme::Purple,
                                          "chevron_left", [&popUp] { popUp.BackButtonClicked.Raise(); })
                            .GetNode();
    Node& settings = ui::AddIconButton(bar, Place::At({1, 1}, {-Margin, -FromTop}, Size), ui::Theme::Purple,
                                       "settings", [&popUp] { popUp.SettingsButtonClicked.Raise(); })
                         .GetNode();
    // The long press is added to the same button, beside its normal click.
    if (frame::Constants::IsDebug || frame::Constants::IsDebugEverActivated)
        settings.Add<ui::LongPressButton>().LongPressClicked.SubscribeForever(
            [] { ShowPopUpOrComingSoon("SettingsPopUp"); });
    return popUp;
}

void ShowPopUpOrComingSoon(const char* popUpName) {
    auto& popUps = frame::Service<frame::IPopUpService>();
    frame::PopUp* popUp = nullptr;
    if (!popUps.TryShowPopUp(popUpName, popUp)) popUps.ShowPopUp<ui::ComingSoonPopUp>();
}

}  // namespace core

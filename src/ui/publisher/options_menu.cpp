/*
 * Lays out the publisher's menu: a picture, a line of text, a button that opens the support
 * conversation and one that opens the players' page.
 */
#include "ui/publisher/options_menu.h"

#include "platform/device.h"

namespace ui {

namespace {
constexpr char SocialPage[] = "https://stickerloom.example/players";
}

void PublisherOptionsPopUp::Build() {
    Window("Options", Theme::Purple, {900, 860});
    Picture("support", {0, 190}, 220, Bob());
    Text("We are here for you.", {0, 20});
    Row(-130, {{Theme::Green, "Support", [this] { _chat.ShowConversation({}, {}); }, ""}});
    Row(-300, {{Theme::Blue, "Our players", [] { platform::Device::OpenAddress(SocialPage); }, ""}});
}

}  // namespace ui

#include "ui/screen.h"
#include "ui/window_pop_up.h"

namespace ui {
namespace {

class EnergyPopUp : public WindowPopUp {
  public:
    void Build() override {
        Window("Out of energy!", Theme::Coral);
        Picture("energy", {0, 170}, 320, Bob());
        Picture("energy", {-190, 110}, 160, Swing()).GetNode().SetRotation(-12);
        Picture("energy", {190, 110}, 160, Swing(-6)).GetNode().SetRotation(14);
        Text("Refill now and keep merging, or wait for the next one.", {0, -100});
        wait = CountdownLabel({0, -200});
        buttons = Row(-330, {GemsButton(20, [this] { refilled = true; }), AdButton([] {})});
    }
    bool refilled = false;
    engine::Ref<Countdown> wait;
    std::vector<engine::Ref<ScaleButton>> buttons;
    using WindowPopUp::CloseButton;
};

TEST_F(Screen, AWindowCountsAnswersAndCloses) {
    auto& popUp = popUps->ShowPopUp<EnergyPopUp>();
    popUp.wait->Start(frame::TimeUtils::NowTime().AddSeconds(252));
    Pass(1);
    Show("window");
    EXPECT_THAT(popUp.wait->GetNode().Get<engine::Label>()->Text(), testing::StartsWith("04:1"));
    Tap(popUp.buttons[0]->GetNode());
    EXPECT_TRUE(popUp.refilled);
    Tap(popUp.CloseButton()->GetNode());
    Pass(0.5f);
    EXPECT_FALSE(popUp.IsOpen());
}

}  // namespace
}  // namespace ui

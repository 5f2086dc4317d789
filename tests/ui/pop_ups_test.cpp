#include "ui/notice_pop_ups.h"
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

TEST_F(Screen, AQuestionIsAnsweredOnce) {
    auto& popUp = popUps->GetPopUp<AreYouSurePopUp>();
    std::vector<std::string> answers;
    auto keep = [&](std::string question) {
        return [&answers, question](bool isSure) { answers.push_back(question + (isSure ? " yes" : " no")); };
    };
    popUp.ShowPopUp("Forgotten?", keep("forgotten"));
    popUp.ShowPopUp("You will no longer be able to buy rewards from the Event.",
                    [&, next = keep("second")](bool) {
                        answers.push_back("first");
                        popUp.ShowPopUp("Really?", next);
                    });
    Pass(0.5f);
    Show("are_you_sure");
    std::vector<ScaleButton*> buttons;
    popUp.GetNode().CollectInChildren(buttons);
    ASSERT_EQ(buttons.size(), 3u);
    Tap(buttons[2]->GetNode());
    Pass(0.5f);
    EXPECT_TRUE(popUp.IsOpen()) << "the answer asked the next question";
    Tap(buttons[0]->GetNode());
    Tap(buttons[1]->GetNode());
    Pass(0.5f);
    EXPECT_FALSE(popUp.IsOpen());
    EXPECT_THAT(answers, testing::ElementsAre("first", "second no"));
}

TEST_F(Screen, NoticesSayWhatIsMissing) {
    auto& popUp = popUps->GetPopUp<NoInternetPopUp>();
    popUp.ShowCantLoadLevels();
    Pass(0.5f);
    Show("cant_load_levels");
    popUp.HidePopUp();
    popUps->ShowPopUp<ComingSoonPopUp>();
    Pass(0.5f);
    Show("coming_soon");
    EXPECT_FALSE(popUp.IsOpen());
}

}  // namespace
}  // namespace ui

/*
 * Opens whole windows through the pop-up service and uses them as a player would: tapping,
 * dragging, answering and closing. Two windows are made for the tests, one with a countdown and
 * buttons and one with a long list; the others are the game's own notices. HighBars stands in for
 * the banner and the currency bar, so a window's room can be changed while it is open. Windows
 * open and close over time, hence the waits around the checks.
 */
#include "ui/notice_pop_ups.h"
#include "ui/safe_frame.h"
#include "ui/screen.h"
#include "ui/window_pop_up.h"

namespace ui {
namespace {

// Keeps references to the parts a test needs. They are filled by Build, so they are empty before
// the window has been built.
class EnergyPopUp : public WindowPopUp {
  public:
    void Build() override {
        Window("Out of energy!", Theme::Coral);
        Picture("energy", {0, 170}, 320, Bob());
        Picture("energy", {-190, 110}, 160, Swing()).GetNode().SetRotation(-12);
        Picture("energy", {190, 110}, 160, Swing(-6)).GetNode().SetRotation(14);
        Text("Refill now and keep merging, or wait for the next one.", {0, -100});
        wait = CountdownLabel({0, -200});
        // The order matters to the test, which takes the first button for the one that costs gems.
        buttons = Row(-330, {GemsButton(20, [this] { refilled = true; }), AdButton([] {})});
    }
    bool refilled = false;
    engine::Ref<Countdown> wait;
    std::vector<engine::Ref<ScaleButton>> buttons;
    using WindowPopUp::CloseButton;
};

class TasksPopUp : public WindowPopUp {
  public:
    void Build() override {
        Window("Daily tasks with a long name", Theme::Purple, {960, 1400});
        Bar({0, 520}).SetProgress(0.4f, 0);
        // Eight rows of 200 need at least 1600 units and the list shows 960, so there is something
        // to scroll.
        Node& rows = List({0, -30}, {880, 960});
        for (int i = 0; i < 8; ++i) {
            Node& row = AddPanel(rows, engine::Place::Center({}, {820, 200}), Theme::Card()).GetNode();
            AddPicture(row, "gift_sticker", {-310, 0}, {140, 140});
            AddText(row, "Merge 20 stickers", engine::Place::Center({-20, 0}, {420, 80}));
            // The rows share one counter, so a tap on any of them adds to it.
            AddButton(row, engine::Place::Center({290, 0}, {190, 110}), Theme::Green, "Take",
                      [this] { ++taken; });
        }
        Row(-590, {{Theme::Yellow, "One", {}}, {Theme::Blue, "Two", {}}, {Theme::Coral, "Three", {}}});
    }
    int taken = 0;
};

// Plays both bars at once, with one height for the top and the bottom. It registers its own
// address, so it must stay in place while it is in use, and the destructor takes it out again.
struct HighBars : frame::IBannerStates, frame::ICurrencyBarStates {
    explicit HighBars(float height) : height(height) {
        frame::PopUpSurroundings::Banner = [this] { return this; };
        frame::PopUpSurroundings::CurrencyBar = [this] { return this; };
    }
    ~HighBars() override {
        frame::PopUpSurroundings::Banner = [] { return nullptr; };
        frame::PopUpSurroundings::CurrencyBar = [] { return nullptr; };
    }
    void RegisterHideBanner(const void*) override {}
    void RegisterShowBanner(const void*) override {}
    void UndoBannerState(const void*) override {}
    void RegisterShowAll(const void*) override {}
    void RegisterSoftHideAll(const void*) override {}
    void UndoPreviousShowStateAll(const void*) override {}
    void RegisterSetInteractToAll(const void*, bool) override {}
    void UndoPreviousInteractState(const void*) override {}
    // One function answers for both interfaces and reads the field anew, so a changed height
    // reaches an open window.
    float CoveredHeight() const override { return height; }
    float height;
};

TEST_F(Screen, AWindowKeepsClearOfTheBars) {
    HighBars bars(0);
    auto& popUp = popUps->ShowPopUp<TasksPopUp>();
    Pass(0.5f);
    auto* frame = popUp.GetNode().GetInChildren<SafeFrame>();
    // The list's parent is the sheet of the window, and its edges are what must stay clear of the
    // bars.
    auto* lowest = popUp.GetNode().GetInChildren<engine::Scroll>()->GetNode().Parent();
    EXPECT_EQ(frame->GetNode().AnchoredPosition().y, 0) << "it stands where it was put";
    for (float height : {200.0f, 420.0f}) {
        bars.height = height;
        Pass(0.1f);
        Show("window_between_bars");
        // The bars are given in canvas units and the boxes below in world units, so the height is
        // converted first.
        const float covered = height * engine::View::CanvasScale();
        const engine::Box sheet = lowest->WorldRect();
        EXPECT_GE(sheet.min.y, engine::View::World().min.y + covered - 0.01f) << height;
        EXPECT_LE(sheet.max.y, engine::View::World().max.y - covered + 0.01f) << height;
    }
    // With bars of 420 a window 1400 high would need 1400 + 2 * 420 = 2240 units, so moving it
    // isn't enough and it shrinks.
    EXPECT_LT(frame->GetNode().Scale().x, 1) << "there is too little room for it";
}

TEST_F(Screen, AListScrollsUnderTheFinger) {
    auto& popUp = popUps->ShowPopUp<TasksPopUp>();
    Pass(0.5f);
    Show("list");
    auto* list = popUp.GetNode().GetInChildren<engine::Scroll>();
    auto& button = list->Content().GetInChildren<ScaleButton>()->GetNode();
    Tap(button);
    EXPECT_EQ(popUp.taken, 1);
    auto middle = engine::View::WorldToScreen(list->GetNode().WorldRect().Center());
    engine::Input::PointerDown(1, middle);
    // The finger moves in 20 steps, with a frame after each, so the list sees a drag and not a
    // jump. It ends 380 pixels from where it began.
    for (int i = 0; i < 20; ++i) {
        engine::Input::PointerMove(1, middle + Vec2(0, i * 20));
        loop.RunFrame();
    }
    engine::Input::PointerUp(1);
    Pass(0.5f);
    EXPECT_GT(list->NormalizedPosition(), 0.3f);
    // The drag begins and ends over the list, but it must not press a button on the way.
    EXPECT_EQ(popUp.taken, 1);
}

TEST_F(Screen, AWindowCountsAnswersAndCloses) {
    auto& popUp = popUps->ShowPopUp<EnergyPopUp>();
    // 252 seconds are 4:12. After the wait the label has moved on a little, so the check looks at
    // "04:1" and leaves the last digit free.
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
    // Makes a callback that notes the question together with its answer. The question is copied,
    // since the callback outlives this call.
    auto keep = [&](std::string question) {
        return [&answers, question](bool isSure) { answers.push_back(question + (isSure ? " yes" : " no")); };
    };
    // Replaced by the next question before anyone answers. Its callback is dropped without a call,
    // which is why "forgotten" is missing from the answers.
    popUp.ShowPopUp("Forgotten?", keep("forgotten"));
    popUp.ShowPopUp("You will no longer be able to buy rewards from the Event.",
                    [&, next = keep("second")](bool) {
                        answers.push_back("first");
                        // Asks again from inside the answer. The closing that follows an answer
                        // must not take the new question with it.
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
    // The first tap has already answered "no", so this one on the other button must add nothing.
    Tap(buttons[1]->GetNode());
    Pass(0.5f);
    EXPECT_FALSE(popUp.IsOpen());
    EXPECT_THAT(answers, testing::ElementsAre("first", "second no"));
}

TEST_F(Screen, TheGreenAnswerLosesNothing) {
    auto& popUp = popUps->GetPopUp<AreYouSurePopUp>();
    // Finds the button by its style and returns its label, or an empty text if there is no green
    // one. It searches anew at each call because the window is reused with other colours.
    auto green = [&] {
        std::vector<ScaleButton*> buttons;
        popUp.GetNode().CollectInChildren(buttons);
        for (auto* button : buttons)
            if (button->GetNode().Get<engine::Panel>()->Style() == Theme::Button(Theme::Green))
                return std::string(button->GetNode().GetInChildren<engine::Label>()->Text());
        return std::string();
    };
    popUp.ShowWarning("All books, gems and gifts will be gone for good.", {});
    Pass(0.5f);
    Show("warning");
    // In a warning "Yes" would lose something, so green moves to "No"; an ordinary question has it
    // on "Yes".
    EXPECT_EQ(green(), "No");
    popUp.ShowPopUp("Try again?", {});
    EXPECT_EQ(green(), "Yes");
}

TEST_F(Screen, NoticesSayWhatIsMissing) {
    auto& popUp = popUps->GetPopUp<NoInternetPopUp>();
    popUp.ShowCantLoadLevels();
    Pass(0.5f);
    Show("cant_load_levels");
    // The next window is asked for at once, while this one may still be closing, and this one must
    // end up closed all the same.
    popUp.HidePopUp();
    popUps->ShowPopUp<ComingSoonPopUp>();
    Pass(0.5f);
    Show("coming_soon");
    EXPECT_FALSE(popUp.IsOpen());
}

}  // namespace
}  // namespace ui

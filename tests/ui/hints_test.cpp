/*
 * Shows hints, toasts and the no-internet window through the real hint service and checks what a
 * player could read at given moments. The fixture registers the service and keeps its hint system;
 * tests then ask for texts, let time pass and search the node tree for them. Timing carries the
 * meaning here: the waits are chosen to fall inside or after the life of a hint.
 */
#include "ui/hints/universal_hint_service.h"
#include "ui/notice_pop_ups.h"
#include "ui/screen.h"

namespace ui {
namespace {

class Hints : public Screen {
  protected:
    Hints() {
        auto& service = frame::AllServices::Container().RegisterSingle<IUniversalHintService>(
            std::make_unique<UniversalHintService>());
        // The system is asked for after Initialize, and the service stays the owner of it.
        service.Initialize();
        hints = service.UniversalHintSystem();
    }
    /// The text is on the screen, in whatever colour.
    bool Sees(std::string_view text, engine::Node* node = nullptr) {
        if (!node) node = &engine::Stage::Root();
        // A hidden or fully transparent node hides its whole branch, so the search stops here.
        // This is how a faded hint counts as gone even though its label still exists.
        if (!node->IsActive() || node->Alpha() == 0) return false;
        if (auto* label = node->Get<engine::Label>(); label && label->Text() == text) return true;
        for (size_t i = 0; i < node->ChildCount(); ++i)
            if (Sees(text, &node->Child(i))) return true;
        return false;
    }
    // The tasks differ in nothing but the title, so the title alone tells one toast from another.
    DailyTaskHintData Task(std::string title) {
        return {.title = std::move(title),
                .icon = engine::Sprites::Get("pig_sticker"),
                .targetValue = 5,
                .rewardIcon = engine::Sprites::Get("hard_curr"),
                .rewardAmount = "20",
                .progressPointsIcon = engine::Sprites::Get("star"),
                .progressPoints = 10};
    }
    UniversalHintSystem* hints;
};

TEST_F(Hints, RiseHoldAndLeaveWithoutCatchingFingers) {
    hints->ShowBigHint("Not enough gems...");
    hints->ShowSmallHint("Maximum symbols", {0, 300});
    hints->ShowHintIconWithTextContainer("+3", engine::Sprites::Get("flower"), {0, -2}, {0, -1});
    hints->ShowHintNotification("CONNECTION RESTORED:\nRESTART THE GAME");
    Pass(0.6f);
    Show("hints");
    EXPECT_TRUE(Sees("Not enough gems..."));
    EXPECT_TRUE(Sees("+3"));
    EXPECT_TRUE(Sees("CONNECTION RESTORED:\nRESTART THE GAME"));
    // The hints lie over the middle of the screen, yet a touch there must find no interface, or
    // they would block the game.
    EXPECT_EQ(engine::InterfaceAt(engine::View::WorldToScreen({0, 0})), nullptr);
    Pass(2);
    EXPECT_FALSE(Sees("Not enough gems..."));
    EXPECT_FALSE(Sees("CONNECTION RESTORED:\nRESTART THE GAME"));
}

TEST_F(Hints, SayNothingTwiceWhileItCanStillBeRead) {
    // Counts copies of a text, where Sees stops at the first one. It goes by active nodes and
    // ignores transparency.
    auto count = [this](std::string_view text) {
        int seen = 0;
        std::vector<engine::Label*> labels;
        hints->GetNode().CollectInChildren(labels);
        for (const auto* label : labels) seen += label->GetNode().IsActive() && label->Text() == text;
        return seen;
    };
    // The requests come at 0, 0.2 and 0.4 seconds, while the first hint can still be read, so they
    // must not add copies.
    for (int tap = 0; tap < 3; ++tap) {
        hints->ShowBigHint("Reloading...");
        Pass(0.2f);
    }
    EXPECT_EQ(count("Reloading..."), 1);
    hints->ShowBigHint("Empty");
    EXPECT_EQ(count("Reloading..."), 0) << "the new text would lie over it";
    Pass(2);
    hints->ShowBigHint("Empty");
    EXPECT_EQ(count("Empty"), 1) << "the first one has gone";

    // The same task is asked for twice in a row, and nothing of it may be left after five seconds.
    for (int i = 0; i < 2; ++i) hints->ShowDailyTaskHint(Task("Log in today"), {});
    Pass(2);
    EXPECT_TRUE(Sees("Log in today"));
    Pass(3);
    EXPECT_FALSE(Sees("Log in today"));
}

TEST_F(Hints, ToastsFollowEachOtherAlsoAfterOneIsCutShort) {
    int feedback = 0;
    for (const char* title : {"Merge 5 pigs", "Paste 5 stickers", "Open 5 chests"})
        hints->ShowDailyTaskHint(Task(title), [&] { ++feedback; });
    Pass(2);
    Show("toast");
    EXPECT_TRUE(Sees("Merge 5 pigs"));
    EXPECT_FALSE(Sees("Paste 5 stickers"));
    // Two calls have come before the second toast is visible, so don't take the callback for a
    // count of toasts shown.
    EXPECT_EQ(feedback, 2);

    // Hiding the system cuts the first toast short. A request made meanwhile is dropped, while the
    // tasks queued earlier go on when it is shown again.
    hints->GetNode().SetActive(false);
    hints->ShowDailyTaskHint(Task("Never seen"), {});
    hints->GetNode().SetActive(true);
    Pass(0.5f);
    EXPECT_TRUE(Sees("Paste 5 stickers"));
    // Cutting a toast short by hand must also let the next one through.
    hints->GetNode().GetInChildren<DailyTaskHint>()->Hide();
    Pass(0.5f);
    EXPECT_TRUE(Sees("Open 5 chests"));
    Pass(4);
    EXPECT_FALSE(Sees("Open 5 chests"));
    EXPECT_FALSE(Sees("Never seen"));
}

TEST_F(Hints, ComeWithAFailedRetry) {
    int retries = 0;
    auto& popUp = popUps->GetPopUp<GameLoadNoInternetPopUp>();
    popUp.ShowBlocking([&] { ++retries; }, false);
    Pass(0.5f);
    Show("no_internet_blocking");
    EXPECT_FALSE(Sees("Still offline..."));
    auto* retry = popUp.GetNode().GetInChildren<ScaleButton>();
    Tap(retry->GetNode());
    Tap(retry->GetNode());
    EXPECT_EQ(retries, 1) << "the button waits for the answer";
    EXPECT_TRUE(popUp.IsOpen());
    Show("no_internet_retry");
    // The second argument says that a retry has failed: it brings the hint and makes the button
    // answer again.
    popUp.ShowBlocking([&] { ++retries; }, true);
    Pass(0.5f);
    Show("no_internet_failed");
    EXPECT_TRUE(Sees("Still offline..."));
    Tap(retry->GetNode());
    EXPECT_EQ(retries, 2);

    bool wasOpen = true;
    // The window is already closed to touches when the callback runs. The flag starts as true, so
    // a callback that didn't come would fail the test too.
    popUp.Show([&] { wasOpen = popUp.GetNode().IsInteractable(); });
    Pass(0.5f);
    Tap(retry->GetNode());
    EXPECT_FALSE(wasOpen) << "it hides first";
    Pass(0.5f);
    EXPECT_FALSE(popUp.IsOpen());
}

}  // namespace
}  // namespace ui

/*
 * Tests the reward displays, the privacy notice and the notification dialogs as they are drawn on
 * the stage. Buttons are found by their visible text and tapped through the label's parent.
 * Several of these systems hang on static hooks or a static current system, so tests that replace
 * one put it back at the end.
 */
#include "ui/publisher/rewards_system.h"

#include "services/publisher/privacy_policy.h"
#include "ui/notifications.h"
#include "ui/publisher/privacy_policy_update_ui.h"
#include "ui/screen.h"
#include "ui/turns.h"

namespace ui {
namespace {

class PublisherScreens : public Screen {
  protected:
    // The totals checked below are exact, so nothing saved earlier may be left.
    PublisherScreens() { engine::Preferences::DeleteAll(); }
    // Throws when the text isn't there, so a missing button ends the test with its name and not
    // with a null node.
    engine::Node& Labelled(const std::string& text) {
        std::vector<engine::Label*> labels;
        engine::Stage::Root().CollectInChildren(labels);
        for (auto* label : labels)
            if (label->Text() == text && label->GetNode().IsActive()) return label->GetNode();
        throw std::runtime_error("no text " + text);
    }
    Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
};

TEST_F(PublisherScreens, RewardsBurstOutOfTheirSource) {
    auto& source = AddPicture(canvas, "gift", {0, 0}, {160, 160});
    int ended = 0;
    VeskRewardsSystem::SetSystem(nullptr);
    // The callback comes once per reward, not once for the call. The second reward has no source
    // to burst from and is done at once; the first needs time.
    VeskRewardsSystem::Current().GrantRewards({{{"hard_curr", 25}, source}, {{"energy", 3}, nullptr}},
                                              [&] { ++ended; });
    EXPECT_EQ(ended, 1) << "one has no place";
    // The gift itself and ten flying pieces, so 25 coins are not drawn one by one.
    EXPECT_EQ(canvas.ChildCount(), 11u);
    Pass(0.55f);
    Show("publisher_burst");
    EXPECT_EQ(ended, 2);
    Pass(1.8f);
    EXPECT_EQ(canvas.ChildCount(), 1u);
    EXPECT_EQ(VeskEconomy::Total("hard_curr"), 25);
}

TEST_F(PublisherScreens, RewardsInAWindowAndInABox) {
    VeskRewardsSystem::SetSystem(std::make_unique<PopupRewards>());
    int closed = 0;
    VeskRewardsSystem::GrantReward({"energy", 1500}, nullptr, [&] { ++closed; });
    Pass(0.5f);
    Show("publisher_window");
    Tap(*Labelled("Great!").Parent());
    Pass(0.5f);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(VeskEconomy::Total("energy"), 1500);

    const RewardSet set{true, {{"hard_curr", 7}, {"energy", 8}}, engine::Sprites::Get("chest")};
    Node& box = RewardDisplaySystem::DisplayRewardBox(set, canvas);
    const size_t parts = box.ChildCount();
    Tap(box);
    Pass(1);
    Tap(box);
    Show("publisher_box");
    EXPECT_EQ(box.ChildCount(), parts + 1);
    // The second tap is 1.2 seconds old and the first 2.2. The content stays because the second
    // tap restarted its time without adding another copy; half a second later it is gone.
    Pass(1.2f);
    EXPECT_EQ(box.ChildCount(), parts + 1) << "the second tap counts";
    Pass(0.5f);
    EXPECT_EQ(box.ChildCount(), parts);
    VeskRewardsSystem::SetSystem(nullptr);
}

TEST_F(PublisherScreens, ANewPolicyStaysUntilItIsAcknowledged) {
    BeginVisit(AddPicture(canvas, "gift", {0, 0}, {160, 160}));
    DrawPrivacyPolicyNotice();
    int acknowledged = 0;
    services::PrivacyPolicyUpdateManager::ShowUI(
        services::PrivacyPolicyUpdateManager::MakeNotice({.Url = "file:///etc/passwd"}, "en"),
        [&] { ++acknowledged; });
    Pass(0.5f);
    Show("privacy_policy");
    Tap(*Labelled("View Policy").Parent());
    // Reading the policy is not agreeing to it.
    EXPECT_EQ(acknowledged, 0);
    Tap(*Labelled("Okay").Parent());
    // The button can still be found right after the first tap, but the answer must be given once.
    Tap(*Labelled("Okay").Parent());
    EXPECT_EQ(acknowledged, 1);
    services::PrivacyPolicyUpdateManager::ShowUI = {};
}

TEST_F(PublisherScreens, TheSystemAsksAboutNotifications) {
    using Answer = platform::INotificationCenter::Answer;
    DrawNotificationsDialog();
    std::vector<Answer> answers;
    auto note = [&](Answer answer) { answers.push_back(answer); };
    platform::LocalNotifications::Dialog(note);
    // A second question replaces the first, which is answered as denied so that its asker isn't
    // left waiting. The tap below then answers the second.
    platform::LocalNotifications::Dialog(note);
    Pass(0.5f);
    Show("notifications_system");
    Tap(*Labelled("Never ask again").Parent());
    EXPECT_THAT(answers, testing::ElementsAre(Answer::Denied, Answer::DeniedDontAskAgain));
    popUps->GetPopUp<PushNotificationsPermissionPopUp>().ShowPopUp();
    Pass(0.5f);
    Show("notifications");
    // The hook is static, so it is left with an answer that comes at once and needs no window.
    platform::LocalNotifications::Dialog = [](const auto& answer) { answer(Answer::Granted); };
}

}  // namespace
}  // namespace ui

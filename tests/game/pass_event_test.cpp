#include <gtest/gtest.h>

#include "economy/currency/currency_storage.h"
#include "engine/canvas.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "live/event_kind.h"
#include "live/events_system.h"
#include "live/pass_event_view.h"
#include "platform/local_store.h"

using namespace engine;
using namespace live;
using economy::IAPPayoutType;
using test::Player;

namespace {

/// The smallest event with a pass: two levels, five gems for each free cell and fifty for each paid one.
class PassEvent : public UniqueEventWrapper {
  public:
    PassEvent(EventRow row, LevelGetter level) : UniqueEventWrapper(std::move(row), std::move(level)) {
        BattlePassConfig shared{.Name = "Test", .ProductId = "piggy_1"};
        BattlePassLevelInfo step{.CountForOpen = 10};
        step.Free.Payout = {IAPPayoutType::hard_curr, 5, ""};
        step.Paid.Payout = {IAPPayoutType::hard_curr, 50, ""};
        shared.Levels = {step, step};
        _pass = shared.ForEvent(Id());
    }
    const BattlePassConfig* Pass() const override { return &_pass; }
    inline static int played = 0;

  private:
    BattlePassConfig _pass;
};

class PassWidget : public PassEventView<BaseMiniEventSection> {
    void Build() override {
        Strip("flag", false);
        AddPopUps(EventPopUps(EventSkin{.Title = "Test event", .Sprite = "gift"}),
                  {.StartedKey = "test_started", .ComingSoonKey = "test_coming_soon", .OnStartEvent = [] {
                       ++PassEvent::played;
                   }});
    }
};

/// Announced an hour ago, starts in one, runs for a day and ends for another.
class EventWithPass : public testing::Test {
  protected:
    EventWithPass() {
        EXPECT_TRUE(player.Start());
        platform::LocalStore::Dialog = [this](const std::string&, auto answer) { answer(storeAnswer); };
        EventKinds()[UniqueEventType::StoryLine] = {Rules<PassEvent>, nullptr, nullptr,
                                                    live::View<PassWidget>};
        auto row = std::make_shared<UniqueEventInfo>();
        row->Id = "test";
        row->UniqueEventType = UniqueEventType::StoryLine;
        row->Start = frame::TimeUtils::NowTime().AddSeconds(3600);
        row->End = row->CriticalStart = row->Start.AddDays(1);
        row->AnnouncementDuration = 7200;
        row->EndingDuration = 86400;
        config.Events = {row};
        PassEvent::played = 0;
        Show();
    }
    ~EventWithPass() override { EventKinds().erase(UniqueEventType::StoryLine); }
    /// Shows the event as on a new visit to the board.
    void Show() {
        live::Events().Initialize(config, [] { return 9; });
        if (canvas) canvas->Destroy();
        canvas = Canvas::Create(Stage::Scene(), "Widgets");
        TryCreateEventView(Event(), EventPlace::Widget, *canvas);
        player.game.Seconds(1);
    }
    void ReachLevel(int level) { BattlePassModel(*Event()->Pass()).UpdateBattlePassLevelBacked(10 * level); }
    std::shared_ptr<UniqueEventWrapper> Event() { return live::Events().GetEventById("test"); }
    template <class T>
    bool IsOpen() {
        return frame::Service<frame::IPopUpService>().GetPopUp<T>().IsOpen();
    }
    bool TapButton(std::string_view text) {
        const bool isFound = player.game.Tap(text);
        player.game.Seconds(1.5f);
        return isFound;
    }
    int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }

    test::TemporaryFolder data;
    Player player{data};
    UniqueEventsConfig config;
    Ref<Node> canvas;
    platform::LocalStore::Answer storeAnswer = platform::LocalStore::Answer::Bought;
};

}  // namespace

TEST_F(EventWithPass, GreetsItsPlayersNowAndThen) {
    EXPECT_TRUE(IsOpen<EventComingSoonPopUp>());
    player.game.Picture("event_coming_soon");
    EXPECT_TRUE(TapButton("OK"));
    Show();
    EXPECT_FALSE(IsOpen<EventComingSoonPopUp>()) << "not again so soon";
    Time::Advance(3600);
    player.game.Seconds(2);
    EXPECT_FALSE(IsOpen<EventStartedPopUp>()) << "one greeting is enough for a visit";
    ui::BeginVisit();
    bool isShown = false;
    ui::ShowFirst(*canvas->GetInChildren<PassWidget>(), [&isShown] { isShown = true; });
    player.game.Seconds(2);
    EXPECT_TRUE(isShown && !IsOpen<EventStartedPopUp>()) << "what cannot wait comes instead";
    ui::BeginVisit();
    player.game.Seconds(2);
    EXPECT_TRUE(IsOpen<EventStartedPopUp>()) << "the widget notices by itself";
    player.game.Picture("event_started");
    EXPECT_TRUE(TapButton("Play"));
    EXPECT_EQ(PassEvent::played, 1);
    ReachLevel(2);
    BattlePassModel(*Event()->Pass()).SetAllRewardsCollected();
    Time::Advance(2000);
    Show();
    EXPECT_FALSE(IsOpen<EventStartedPopUp>()) << "there is nothing left to win";
}

TEST_F(EventWithPass, WhoComesAfterItsEndHearsFirstOfWhatWasWon) {
    config.Events.front()->EndingDuration = 3 * 86400;
    player.CloseWindows();
    ReachLevel(1);
    Time::Advance(86400 + 7200);
    // Another window has already used this visit's turn.
    ui::EndTurns();
    Show();
    EXPECT_TRUE(IsOpen<EventLastChancePopUp>());
}

TEST_F(EventWithPass, SettlesOnceWhateverThePlayerDecides) {
    struct Case {
        const char* what;
        int level;
        bool buys;
        int gems;
    };
    TapButton("OK");
    int run = 0;
    for (const Case& end :
         {Case{"nothing earned", 0, false, 0}, {"refused", 2, false, 10}, {"bought", 2, true, 110}}) {
        SCOPED_TRACE(end.what);
        if (run++) {
            // The next run of the same event.
            Event()->SetDuration(3600);
            for (const char* key :
                 {"_level", "_purchased", "_free_0_isRewardCollect", "_free_1_isRewardCollect"})
                Preferences::Delete("battle_pass_battle_pass_saves_test" + std::string(key));
        }
        ReachLevel(end.level);
        const int gems = Gems();
        Time::Advance(Event()->CalculateSecondsUntilChangeState() + 1);
        while (Event()->State() != UniqueEventState::Ending)
            Time::Advance(Event()->CalculateSecondsUntilChangeState() + 1);
        Show();
        if (end.level > 0) {
            ASSERT_TRUE(IsOpen<EventLastChancePopUp>());
            player.game.Picture("event_last_chance");
            if (end.buys) {
                EXPECT_TRUE(TapButton("$2.99"));
                player.game.Seconds(3);
            } else {
                auto& popUp = frame::Service<frame::IPopUpService>().GetPopUp<EventLastChancePopUp>();
                popUp.GetNode().GetInChildren<ui::ScaleButton>()->Click();
                player.game.Seconds(1);
                EXPECT_TRUE(TapButton("Yes"));
            }
            ASSERT_TRUE(IsOpen<EventYourRewardsPopUp>());
            player.game.Picture("event_your_rewards");
            EXPECT_TRUE(TapButton("Collect"));
        }
        EXPECT_EQ(Gems(), gems + end.gems);
        EXPECT_TRUE(Event()->IsEnded());
        player.game.Seconds(3);
        Show();
        EXPECT_FALSE(IsOpen<EventLastChancePopUp>() || IsOpen<EventYourRewardsPopUp>());
    }
}

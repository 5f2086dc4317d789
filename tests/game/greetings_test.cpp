/*
 * Plays visits to the board and checks which windows open there by themselves and which must stay
 * away. The fixture starts a player with 100 stars, Plan swaps the schedule for a single event,
 * and Greeted comes to the board, closes what opens during six seconds and returns the names, so
 * that an empty string means nobody was greeted. The steps of a test share one clock and one game,
 * hence the order of Plan, visits, taps and Time::Advance decides what still counts as news. Plan
 * has to come before anything that asks for the event or its widget.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "config/player_attributes.h"
#include "economy/offers/offer_icons_panel.h"
#include "economy/purchases/iap_service.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/event_board/board_event.h"
#include "events/event_board/event_board_info.h"
#include "events/event_board/event_board_scene.h"
#include "frame/constants.h"
#include "frame/game_states.h"
#include "frame/time_utils.h"
#include "frame/type_name.h"
#include "game/player.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "ui/hints/universal_hint_service.h"
#include "ui/notice_pop_ups.h"

using namespace engine;
using frame::GameStateMachine;
using frame::StateName;
using live::UniqueEventType;
using test::Player;

namespace {

/// An experienced player on the board, with a single event.
class Greetings : public testing::TestWithParam<UniqueEventType> {
  protected:
    Greetings() {
        // Written before Start, so that the game comes up with these stars instead of earning them
        // while a test runs.
        frame::SavedIntWrapper("player_info_stars") = 100;
        // An ASSERT cannot stand in a constructor, because it returns from the function, so a
        // failed start is only noted here.
        EXPECT_TRUE(player.Start());
        player.game.Seconds(1);
        // Offers that the start has opened would otherwise lie among the windows that the tests
        // look for.
        player.DeclineOffers();
    }
    /// A run of the event begins after so many seconds, and the player comes to the board.
    void Plan(UniqueEventType type, const std::string& run, double untilStart = -3600) {
        // Kept for a second Plan in the same test. The row is copied below and never changed
        // itself, so "_second" is added to the plain Id and not to one that already ends in
        // "_first".
        if (!rows) rows = config::GetConfig<live::UniqueEventsConfig>();
        const auto row = std::ranges::find(rows->Events, type, &live::UniqueEventInfo::UniqueEventType);
        ASSERT_NE(row, rows->Events.end());
        auto today = std::make_shared<live::UniqueEventInfo>(**row);
        // The suffix makes another run of the same event, so what the player has seen of one run
        // isn't taken for the other.
        today->Id += run;
        // A negative number lies in the past: by default the event began an hour ago and ends in
        // 47 hours. With 1200 it begins in twenty minutes, which falls within the day of
        // announcement set below.
        today->Start = frame::TimeUtils::NowTime().AddSeconds(untilStart);
        today->End = today->CriticalStart = today->Start.AddDays(2);
        today->AnnouncementDuration = 86400;
        live::Events().Initialize({{today}}, frame::Constants::PlayerLevel);
    }
    // Needs a Plan that has succeeded, since front() of an empty list is undefined.
    live::UniqueEventWrapper& Event() { return *live::Events().GetAllEvents().front(); }
    void GoToBoard() {
        // The player may be on the board already. The frames let the change begin, or the board
        // that is being left could satisfy the wait below.
        GameStateMachine::Instance().Enter(StateName::core);
        player.game.Frames(5);
        ASSERT_TRUE(player.game.WaitFor([] {
            auto* scene = Stage::Scene().GetInChildren<core::CoreEntryPoint>();
            return scene && scene->GetNode().Find("Board") && !Player::IsLoading();
        }));
    }
    /// The windows that open by themselves on the next visit to the board.
    std::string Greeted() {
        // Twelve rounds of half a second. Each round closes what it finds, so that a window
        // waiting behind another gets its turn too. A window that is still fading out counts as
        // open and can be listed twice, so compare the result with an empty string rather than
        // with an exact list.
        GoToBoard();
        std::string names;
        for (int i = 0; i < 12; ++i) {
            player.game.Seconds(0.5f);
            for (auto* window : OpenPopUps()) {
                names += frame::ShortTypeName(typeid(*window)) + " ";
                window->HidePopUp();
            }
        }
        return names;
    }
    // Searches from the root and not from the scene, then drops closed windows and those that
    // belong to no greeting. A new window that lies over all scenes has to be added to these
    // names, or Greeted will report it.
    static std::vector<frame::PopUp*> OpenPopUps() {
        std::vector<frame::PopUp*> open;
        Stage::Root().CollectInChildren(open);
        std::erase_if(open, [](const auto* popUp) {
            // These lie over every scene.
            const std::string name = frame::ShortTypeName(typeid(*popUp));
            return !popUp->IsOpen() || name == "CurrencyPopUp" || name == "UniversalHintSystemPopUp" ||
                   name.ends_with("LoadingPopUp");
        });
        return open;
    }
    void CloseAll() {
        // Repeated, because closing one window can bring up the next; the pause leaves time for
        // both.
        for (int i = 0; i < 3; ++i) {
            for (auto* window : OpenPopUps()) window->HidePopUp();
            player.game.Seconds(0.6f);
        }
    }
    void TapWidget() {
        // Takes the first widget it finds, which is the right one because Plan leaves a single
        // event.
        auto* widget = Stage::Scene().GetInChildren<live::BaseMiniEventSection>();
        ASSERT_TRUE(widget);
        player.game.Tap(widget->GetNode());
        player.game.Seconds(1);
    }

    // Declared before the player, who is built from this folder and must be destroyed before it.
    test::TemporaryFolder data;
    Player player{data};
    std::shared_ptr<const live::UniqueEventsConfig> rows;
};

}  // namespace

// Follows one event through three moments: opened while it runs, opened while it is announced, and
// begun after the announcement was seen. Only the last is news to the player.
TEST_P(Greetings, AreForNewsAndNotForWhatThePlayerHasJustOpened) {
    // Another window has this visit's turn, so the player is the first to open the event.
    Plan(GetParam(), "_first");
    GoToBoard();
    ui::EndTurns();
    TapWidget();
    CloseAll();
    EXPECT_EQ(Greeted(), "") << "it was opened a moment ago";

    // A race greets only once in a player's life, and the tasks of all weeks are one event.
    if (GetParam() == UniqueEventType::RaceEvent || GetParam() == UniqueEventType::DailyTasks) return;
    Plan(GetParam(), "_second", 1200);
    GoToBoard();
    ui::EndTurns();
    TapWidget();
    CloseAll();
    EXPECT_EQ(Greeted(), "") << "the announcement was opened a moment ago";
    GoToBoard();
    TapWidget();
    // The start was 1200 seconds away when it was planned, so 1250 passes it however little time
    // the steps between have taken.
    Time::Advance(1250);
    player.game.Seconds(2);
    // The tap has left the announcement open and nobody closes it here, so it has to go away by
    // itself when the event begins.
    EXPECT_TRUE(OpenPopUps().empty()) << "what was announced has come";
    EXPECT_NE(Greeted(), "") << "it has begun since";
}
// The texts become parts of the test names, so they must differ from each other and consist of
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(OfAllEvents, Greetings,
                         testing::Values(UniqueEventType::BigStickerBook, UniqueEventType::PiggyBank,
                                         UniqueEventType::EndlessOffer, UniqueEventType::FallStickersEvent,
                                         UniqueEventType::Flowers, UniqueEventType::BigSpecialStickerBook,
                                         UniqueEventType::StoryLine, UniqueEventType::RaceEvent,
                                         UniqueEventType::StoryLineSpecial, UniqueEventType::DailyTasks,
                                         UniqueEventType::ProgressRoad),
                         [](const auto& info) { return live::ToText(info.param); });

using OneGreeting = Greetings;

// The alias gives these tests a suite of their own on the same fixture. They run without a
// parameter, so GetParam must not be called in them.
TEST_F(OneGreeting, NobodyIsInvitedToTheBoardThatHeComesFrom) {
    Plan(UniqueEventType::BigStickerBook, "_played");
    Event().TrySetStarted();
    // The cast to a reference throws if the planned event has no board, which ends the test at
    // once.
    ASSERT_TRUE(dynamic_cast<events::BoardEventWrapper&>(Event()).TryStartEvent());
    player.game.Seconds(3);
    CloseAll();
    Time::Advance(3600);
    EXPECT_EQ(Greeted(), "");
}

TEST_F(OneGreeting, NothingOpensOverSomebodyWhoHasBegunToPlay) {
    Plan(UniqueEventType::DailyTasks, "");
    player.Settle();
    for (bool isTapping : {false, true}) {
        CloseAll();
        // Every round ends by expecting a greeting, so the second one gets a new day to be greeted
        // for.
        Time::Advance(86400);
        // A lesson or a toast keeps the greeting waiting.
        const auto isLocking = std::exchange(ui::IsLessonLocking, [] { return true; });
        GoToBoard();
        player.Settle();
        const Vec2 sticker = Player::Where(*player.Stickers().front());
        if (isTapping)
            player.game.Tap(player.FirstEmitter().GetNode());
        else
            player.game.Drag(sticker, sticker + Vec2(0, 4));
        // The lock goes only after the tap or the drag. From here on nothing but the player's own
        // move can hold the greeting back during the twelve seconds.
        ui::IsLessonLocking = isLocking;
        player.game.Seconds(12);
        EXPECT_TRUE(OpenPopUps().empty()) << isTapping;
        EXPECT_NE(Greeted(), "") << "on the next visit";
    }
}

TEST_F(OneGreeting, AToastIsNoNewsAfterTheTasksWereOpen) {
    Plan(UniqueEventType::DailyTasks, "");
    GoToBoard();
    CloseAll();
    auto& hints = *ui::UniversalHints();
    auto& notice = frame::Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>();
    // Both hints are asked for while this window is open. The tasks are then shown and closed, and
    // neither hint may turn up afterwards.
    notice.ShowPopUp("Wait?", {});
    player.game.Seconds(1);
    for (const char* title : {"Merge", "Collect"})
        hints.ShowDailyTaskHint({.title = title, .icon = Sprites::Get("gift")}, [] {});
    dynamic_cast<events::DailyTasksEventWrapper&>(Event()).ShowDailyTasks();
    CloseAll();
    player.game.Seconds(1);
    EXPECT_FALSE(hints.IsDailyTaskHintShown());
    // Shows that the old hints were dropped, and not that hints stay silent from now on.
    hints.ShowDailyTaskHint({.title = "Paste", .icon = Sprites::Get("gift")}, [] {});
    player.game.Seconds(1);
    EXPECT_TRUE(hints.IsDailyTaskHintShown()) << "this one is new";
}

// The hours add up from the last offer: after 3 it is refused, after 3 + 2 = 5 it is shown again.
TEST_F(OneGreeting, AnOfferMeetsThePlayerOnTheWayFromABookEveryFourHours) {
    for (int i = 0; i < 2; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
    auto isOffered = [this] {
        auto& iap = frame::Service<economy::IIAPService>();
        const bool isShown = iap.TriggerOffers(config::AttributePlacementNames::EnterLevelFromStickerBook);
        player.game.Seconds(1);
        CloseAll();
        return isShown;
    };
    EXPECT_TRUE(isOffered());
    Time::Advance(3 * 3600);
    EXPECT_FALSE(isOffered());
    Time::Advance(2 * 3600);
    EXPECT_TRUE(isOffered());
    // Five more hours would be enough for another offer, so the refusal at the end can only come
    // from the tap on the icon.
    Time::Advance(5 * 3600);
    Node* icon = Stage::Scene().GetInChildren<economy::OfferIconsPanel>()->GetIcons().front().Get();
    ASSERT_TRUE(icon);
    player.game.Tap(*icon);
    player.game.Seconds(1);
    ASSERT_FALSE(OpenPopUps().empty());
    CloseAll();
    EXPECT_FALSE(isOffered()) << "the player has just looked at it";
}

TEST_F(OneGreeting, ABoardCanBeLeftBeforeItHasCome) {
    Plan(UniqueEventType::BigStickerBook, "_left");
    Event().TrySetStarted();
    ASSERT_TRUE(dynamic_cast<events::BoardEventWrapper&>(Event()).TryStartEvent());
    // No frame passes between the start of the event's board and this call, so the first board is
    // left while it is still on its way.
    GoToBoard();
}

TEST_F(OneGreeting, ABoardCanEndWhileItsRulesClose) {
    Plan(UniqueEventType::BigStickerBook, "_rules");
    Event().TrySetStarted();
    ASSERT_TRUE(dynamic_cast<events::BoardEventWrapper&>(Event()).TryStartEvent());
    auto& rules = frame::Service<frame::IPopUpService>().GetPopUp<events::EventBoardInfoPopUp>();
    ASSERT_TRUE(player.game.WaitFor([&] { return rules.IsOpen(); }));
    player.game.Seconds(6);
    ASSERT_TRUE(player.game.Tap("Play"));
    // Guards the premise: the scene must change while the window is still fading, or the last line
    // would prove nothing.
    ASSERT_TRUE(rules.IsOpen()) << "it fades out";
    GoToBoard();
    EXPECT_FALSE(rules.IsOpen());
}

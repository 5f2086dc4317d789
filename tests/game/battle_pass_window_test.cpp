/*
 * Drives a battle pass window the way a player does: points are shown, cells and buttons are
 * tapped, and game time moves on between the steps. For each test the fixture starts a fresh
 * player, replaces the store dialog and builds a window over a small pass whose rewards are known.
 * Points go in through ShowCount and open levels; the free row can then be collected, while the
 * paid row waits for the ticket that a second pop-up sells. Further tests add the button on the
 * board, the lesson and the queue of greeting windows, which work on that same window.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "config/remote_config.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "economy/currency/currency_storage.h"
#include "engine/canvas.h"
#include "events/big_book/big_book_event.h"
#include "events/story/story_line_config.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"
#include "live/battle_pass_offer.h"
#include "live/battle_pass_view.h"
#include "platform/local_store.h"
#include "ui/notice_pop_ups.h"
#include "ui/turns.h"

using namespace engine;
using namespace live;
using economy::IAPPayoutType;
using test::Player;

namespace {

/// An event that is nothing but a pass. It runs for a day.
class PassAlone : public UniqueEventWrapper {
  public:
    explicit PassAlone(const BattlePassConfig& pass)
        : UniqueEventWrapper(Today(), [] { return 9; }), _pass(pass.ForEvent("jungle")) {}
    // The pointer is good only while this event lives, which is why the fixture hands the event
    // over in a shared pointer.
    const BattlePassConfig* Pass() const override { return &_pass; }

  private:
    // Static, because the base class takes its result before the members of this object exist.
    static EventRow Today() {
        auto row = std::make_shared<UniqueEventInfo>();
        row->Id = "jungle";
        row->UniqueEventType = UniqueEventType::StoryLine;
        row->Start = frame::TimeUtils::NowTime();
        // CriticalStart falls together with End, so nothing lies between them and the event has
        // 86400 seconds from its creation.
        row->End = row->CriticalStart = row->Start.AddDays(1);
        return row;
    }
    BattlePassConfig _pass;
};

/// A pass of ten levels, each ten points away from the one before, in a scene of its own.
class BattlePassWindow : public testing::Test {
  protected:
    BattlePassWindow() {
        // EXPECT and not ASSERT: a fatal gtest assertion returns from its function, which a
        // constructor doesn't allow.
        EXPECT_TRUE(player.Start());
        // The store answers Bought at once, and charged grows with each question, so a ticket sold
        // twice would show as 2.
        platform::LocalStore::Dialog = [this](const std::string&, auto answer) {
            ++charged;
            answer(platform::LocalStore::Answer::Bought);
        };
        window = &BattlePassView::Create(Stage::Scene());
        BattlePassConfig config{.Name = "Jungle Pass", .ProductId = "piggy_1"};
        const economy::Payouts rewards = {{IAPPayoutType::hard_curr, 20, ""},
                                          {IAPPayoutType::energy, 50, ""},
                                          {IAPPayoutType::sticker_book_hint, 2, ""},
                                          {IAPPayoutType::chest, 1, "chest_2"}};
        // The rows step through the rewards with different periods, so the two cells of a level
        // differ. Level 0 has 20 gems free and 50 energy paid, level 1 has energy free and hints
        // paid, and a chest turns up in the paid row only.
        for (size_t i = 0; i < 10; ++i) {
            BattlePassLevelInfo level{.CountForOpen = 10};
            level.Free.Payout = rewards[i % 3];
            level.Paid.Payout = rewards[(i + 1) % 4];
            config.Levels.push_back(level);
        }
        // This replaces the hints that the loop gave to the last paid cell. The gems of the whole
        // pass are now 80 from the free levels 0, 3, 6 and 9, 40 from the paid levels 3 and 7, and
        // these 400: 520 in all.
        config.Levels.back().Paid.Payout = {IAPPayoutType::hard_curr, 400, ""};
        window->Initialize(std::make_shared<PassAlone>(config));
    }
    int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }
    // Tells whether the buy button brings up the ticket. The second before the tap lets a window
    // that has just opened come to rest, the one after it gives the ticket time to appear. Tests
    // also use it to prove the opposite, that the button brings nothing.
    bool OpenTicket() {
        player.game.Seconds(1);
        player.game.Tap(window->BuyButton());
        player.game.Seconds(1);
        return Ticket().IsOpen();
    }
    BattlePassOfferPopUp& Ticket() {
        return frame::Service<frame::IPopUpService>().GetPopUp<BattlePassOfferPopUp>();
    }
    // The folder stands before the player, who is built from it. Members go in reverse order, so
    // the player is gone before the folder is.
    test::TemporaryFolder data;
    Player player{data};
    BattlePassView* window = nullptr;
    int charged = 0;
};

}  // namespace

TEST_F(BattlePassWindow, PaysEachRewardOnceAndTheTicketOpensTheOthers) {
    // 36 points at ten a level reach three levels, so free_0, free_1 and free_2 are open and the
    // last six points open nothing.
    window->ShowCount(36);
    // free_1 is marked as collected behind the window's back, and the second ShowCount makes the
    // window take notice. After free_0 the next cell must therefore be free_2.
    window->Model()->SetRewardCollect("free_1");
    window->ShowCount(36);
    window->ShowPopUp();
    player.game.Seconds(2);
    player.game.Picture("pass");
    const int gems = Gems();
    player.game.Tap(*window->FetchUncollectedCellTransform());
    EXPECT_EQ(Gems(), gems + 20);
    Node* next = window->FetchUncollectedCellTransform();
    ASSERT_TRUE(next);
    EXPECT_EQ(next->Get<BattlePassCell>()->CellId(), "free_2");

    auto* locked = window->GetNode().GetInChildren<BattlePassCell>()->GetNode().Parent()->Find("paid_0");
    ASSERT_TRUE(locked);
    // The click is raised directly on the first paid cell, which is still locked. It pays nothing
    // and leads to the ticket instead.
    locked->Get<BattlePassCell>()->CollectButtonClicked.Raise(*locked->Get<BattlePassCell>());
    player.game.Seconds(1);
    ASSERT_TRUE(Ticket().IsOpen());
    player.game.Picture("pass_ticket");
    // The ticket sums up the gems that the pass can still give: 520 less the 20 just taken from
    // free_0.
    EXPECT_TRUE(player.game.IsSeen("x500")) << "without the 20 that were taken";
    ASSERT_TRUE(player.game.Tap("$2.99"));
    player.game.Seconds(5);
    EXPECT_TRUE(window->IsPurchased());
    EXPECT_EQ(locked->Get<BattlePassCell>()->State(), BattlePassCellState::CanCollect);
    EXPECT_FALSE(window->BuyButton().IsActive());
    player.game.Picture("pass_bought");
}

TEST_F(BattlePassWindow, ItsButtonFollowsEveryChange) {
    Node& canvas = Canvas::Create(Stage::Scene(), "Buttons");
    Node& button =
        OpenBattlePassButton::Create(canvas, Place::Center({-300, 300}, {140, 140}), *window).GetNode();
    auto shows = [&button](std::string_view text) {
        std::vector<Label*> labels;
        button.CollectInChildren(labels);
        return std::ranges::any_of(
            labels, [&](auto* label) { return label->Text() == text && label->GetNode().IsActive(); });
    };
    int raised = 0;
    // The subscription stands before the first ShowCount, and its result is kept in a variable so
    // that it holds until the test ends. One raise is expected over the whole test.
    const auto levelChanged = window->LevelChanged.Subscribe([&raised] { ++raised; });
    window->ShowCount(10);
    EXPECT_TRUE(shows("1") && shows("!"));
    window->ShowPopUp();
    player.game.Seconds(2);
    // The one free reward of level 1 is taken, so the mark has to go until the ticket opens the
    // paid cell of the same level.
    player.game.Tap(*window->FetchUncollectedCellTransform());
    EXPECT_FALSE(shows("!"));
    ASSERT_TRUE(OpenTicket());
    player.game.Tap("$2.99");
    player.game.Seconds(5);
    EXPECT_TRUE(shows("!")) << "the ticket has opened a reward";

    // The event counts with a model of its own.
    BattlePassModel(window->Model()->Config()).UpdateBattlePassLevelBacked(25);
    window->ShowCount(25);
    EXPECT_TRUE(shows("2"));
    EXPECT_EQ(raised, 1);
}

TEST_F(BattlePassWindow, TheTicketIsSoldOnce) {
    window->ShowPopUp();
    ASSERT_TRUE(OpenTicket());
    // Six taps over about four seconds hit the ticket before, during and after the sale. Only the
    // first may reach the store.
    for (int tap = 0; tap < 6; ++tap) {
        player.game.Tap("$2.99");
        player.game.Seconds(0.7f);
    }
    EXPECT_EQ(charged, 1);
    // The ticket must have closed by itself, and the buy button must not bring it back. Both have
    // to be false for the check to pass.
    EXPECT_FALSE(Ticket().IsOpen() || OpenTicket());
}

TEST_F(BattlePassWindow, TheTicketGoesWhenItCanBringNothingAnyMore) {
    window->ShowPopUp();
    ASSERT_TRUE(OpenTicket());
    // Half an hour of the day is left, and no level has been reached. The open ticket must refuse
    // the sale, so charged stays 0.
    Time::Advance(86400 - 1800);
    // Before the window has noticed by itself.
    player.game.Tap("$2.99");
    player.game.Seconds(2);
    EXPECT_EQ(charged, 0);
    EXPECT_FALSE(Ticket().IsOpen() || OpenTicket());
    // 100 points reach all ten levels. The paid rewards are there for the taking now, so the same
    // half hour is no reason to hold the ticket back.
    window->ShowCount(100);
    window->ShowPopUp();
    EXPECT_TRUE(OpenTicket()) << "what is won already is worth its price";
    Time::Advance(1800);
    player.game.Seconds(2);
    EXPECT_FALSE(Ticket().IsOpen() || OpenTicket()) << "the event is over";
}

TEST_F(BattlePassWindow, WearsTheSkinOfItsEvent) {
    std::vector<BattlePassConfig> passes;
    for (const auto& book : config::GetConfig<events::BigStickerBookConfig>()->Infos)
        passes.push_back(book.BattlePassConfig);
    for (const auto& story : config::GetConfig<events::StoriesConfig>()->_configs)
        passes.push_back(story.BattlePassConfig);
    for (const auto& pass : passes) {
        SCOPED_TRACE(pass.Name);
        auto& dressed = BattlePassView::Create(Stage::Scene());
        dressed.Initialize(pass.ForEvent(pass.Name));
        dressed.ShowCount(6);
        dressed.ShowPopUp();
        const Ref<Picture> ground = dressed.GetNode().Find("SecondBackground")->Get<Picture>();
        // The skin's picture arrives some time after the window opens, so the test waits for the
        // sprite; the bundle's name in the message tells which skin is missing.
        EXPECT_TRUE(player.game.WaitFor([&] { return ground->GetSprite() != nullptr; }))
            << pass.SkinBundle.BundleName;
        player.game.Seconds(1);
        player.game.Picture(pass.SkinBundle.BundleName);
        // Each window is destroyed before the next pass is dressed, or the pictures would show one
        // above the other.
        dressed.GetNode().Destroy();
    }
}

TEST_F(BattlePassWindow, OffersNoTicketWhileTheRulesOfTheBoardWait) {
    window->ShowCount(10);
    window->ShowPopUp();
    player.game.Seconds(1);
    bool areRulesShown = false;
    // The rules are queued while the window is open and so get their turn when it closes. They
    // take the place of the ticket that closing would otherwise offer, as the second round below
    // shows.
    ui::ShowFirst(player.Scene(), [&] { areRulesShown = true; });
    window->HidePopUp();
    player.game.Seconds(1);
    EXPECT_TRUE(areRulesShown);
    EXPECT_FALSE(Ticket().IsOpen());
    window->ShowPopUp();
    player.game.Seconds(1);
    window->HidePopUp();
    player.game.Seconds(1);
    EXPECT_TRUE(Ticket().IsOpen()) << "nothing waits any more";
}

TEST_F(BattlePassWindow, TwoPassesOnOneBoardPointAtTheirButtonsInTurn) {
    // The saved mark says that the first lesson is over, so the tutors are left with pointing at
    // their buttons.
    frame::SavedIntWrapper("battle_pass_tutor_end") = 1;
    window->ShowCount(10);
    Node& canvas = Canvas::Create(Stage::Scene(), "Buttons");
    for (float x : {-300.0f, 300.0f}) {
        Node& button =
            OpenBattlePassButton::Create(canvas, Place::Center({x, 300}, {140, 140}), *window).GetNode();
        core::BattlePassTutor::Create(Stage::Scene(), *window, button).Initialize();
    }
    // Both tutors point at buttons of the same window. After twelve seconds exactly one finger may
    // be visible: two would mean that they don't wait for each other, none that they block each
    // other.
    player.game.Seconds(12);
    std::vector<core::TutorFingerAnimator*> fingers;
    Stage::Scene().CollectInChildren(fingers);
    EXPECT_EQ(std::ranges::count_if(fingers, &core::TutorFingerAnimator::IsShown), 1);
}

TEST_F(BattlePassWindow, IsTaughtOnce) {
    window->ShowCount(10);
    Node& button = OpenBattlePassButton::Create(Canvas::Create(Stage::Scene(), "Buttons"),
                                                Place::Center({-300, 300}, {140, 140}), *window)
                       .GetNode();
    auto& tutor = core::BattlePassTutor::Create(Stage::Scene(), *window, button);
    tutor.Initialize();
    player.game.Seconds(2);
    player.game.Picture("pass_tutor");
    window->ShowPopUp();
    player.game.Seconds(3);
    player.game.Picture("pass_tutor_cell");
    ASSERT_TRUE(player.game.Tap("Collect"));
    player.game.Seconds(2);
    EXPECT_TRUE(core::BattlePassTutor::IsTutorEnd());
    // The second part of the lesson is stored as under way between the collected cell and the tap
    // on the ticket button, and goes back to 0 with that tap.
    EXPECT_EQ(Preferences::GetInt("battle_pass_hard_tutor_started"), 1);
    player.game.Picture("pass_tutor_ticket");
    const Box ticket = window->BuyButton().WorldRect();
    // The tap lands 6 percent in from the left edge of the button, at half its height, so the
    // whole width has to react during the lesson and not just the middle.
    player.game.TapAt(View::WorldToScreen({Lerp(ticket.min.x, ticket.max.x, 0.06f), ticket.Center().y}));
    player.game.Seconds(1);
    EXPECT_EQ(Preferences::GetInt("battle_pass_hard_tutor_started"), 0);
    EXPECT_TRUE(Ticket().IsOpen());
}

TEST_F(BattlePassWindow, IsNotTaughtUnderAnotherWindow) {
    window->ShowCount(10);
    Node& button = OpenBattlePassButton::Create(Canvas::Create(Stage::Scene(), "Buttons"),
                                                Place::Center({-300, 300}, {140, 140}), *window)
                       .GetNode();
    auto& page = frame::Service<frame::IPopUpService>().GetPopUp<ui::AreYouSurePopUp>();
    // The question is open before the tutor starts. The lesson must wait for it and count as given
    // only after it has closed.
    page.ShowPopUp("Wait?", {});
    core::BattlePassTutor::Create(Stage::Scene(), *window, button).Initialize();
    player.game.Seconds(2);
    EXPECT_FALSE(core::BattlePassTutor::IsTutorEnd()) << "who leaves now has not seen it";
    page.HidePopUp();
    player.game.Seconds(1);
    EXPECT_TRUE(core::BattlePassTutor::IsTutorEnd());
}

TEST_F(BattlePassWindow, TheTicketIsOfferedToWhoeverOpenedTheWindow) {
    for (const bool isAsked : {false, true}) {
        // Both rounds differ in this call alone: the window opens by itself or because the player
        // asked for it.
        isAsked ? window->ShowPopUp() : window->ShowByItself();
        ui::BeginVisit();
        bool isGreeted = false;
        // The greeting is queued while the window is open. When the window came by itself the
        // greeting follows it and no ticket is offered; when the player opened it the ticket comes
        // and the greeting stays away.
        ui::GreetInTurn(
            player.Scene(), [] { return true; }, [&isGreeted] { isGreeted = true; });
        player.game.Seconds(1);
        window->HidePopUp();
        player.game.Seconds(1);
        EXPECT_EQ(Ticket().IsOpen(), isAsked);
        // The ticket of the second round is closed before the greeting is checked, so it is not
        // just the open ticket that keeps the greeting back.
        Ticket().HidePopUp();
        player.game.Seconds(1);
        EXPECT_NE(isGreeted, isAsked) << "a visit has one window";
    }
}

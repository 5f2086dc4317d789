/*
 * Plays the lessons that guide a player by a mask or a pointing hand, on the board, on an event's
 * board and in the book, and checks that they end, come back and leave the game free. The fixture
 * marks the lessons as done and comes to the board again, so a test clears the flag of the one it
 * wants and then enters the scene that begins it. For the locking lessons a table gives a
 * beginning and an end, and one test plays them with wrong moves before the right ones, on a phone
 * and on a turning tablet. Flags and the shape of the screen outlast a scene, which is why the
 * order of setting and entering matters.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "board/board_save.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/pinata.h"
#include "board/emitters/double_game_mode.h"
#include "board/merge_input.h"
#include "book/camera_engine.h"
#include "book/hint_button.h"
#include "book/stickers_palette.h"
#include "content/catalogue/level_configs_container.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_view.h"
#include "core/tutorials/battle_pass_tutor.h"
#include "core/tutorials/core_tutor.h"
#include "core/tutorials/soft_tutor_plus_wrapper.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "engine/canvas.h"
#include "engine/preferences.h"
#include "events/event_board/event_board_scene.h"
#include "game/paster.h"
#include "live/battle_pass_view.h"
#include "live/events_system.h"
#include "profile/player_info_provider.h"
#include "profile/player_profile_views.h"
#include "ui/geometry.h"
#include "ui/turns.h"

using namespace engine;
using board::Sticker;

namespace test {
namespace {

// Width divided by height, as Turn takes it.
constexpr float Upright = 3 / 4.0f, Sideways = 4 / 3.0f, Phone = 9 / 16.0f;

// A scene can hold several handlers. This gives the first whose mask is shown, or null, which the
// tests read as "nothing is locked".
core::ShowMaskHandler* Mask() {
    std::vector<core::ShowMaskHandler*> masks;
    Stage::Scene().CollectInChildren(masks);
    const auto shown = std::ranges::find_if(masks, &core::ShowMaskHandler::IsMaskShown);
    return shown == masks.end() ? nullptr : *shown;
}
// A finger can count as shown while its hand has faded out, so the hand's own alpha is asked too.
bool IsHandSeen() {
    std::vector<core::TutorFingerAnimator*> fingers;
    Stage::Scene().CollectInChildren(fingers);
    return std::ranges::any_of(fingers, [](const auto* finger) {
        return finger->IsShown() && finger->GetNode().Find("Hand")->Alpha() > 0;
    });
}

std::string FirstBook() {
    return frame::Service<content::ILevelConfigsContainer>().GetFirstRepository().Id();
}
// Opens the stickers 0 to collected - 1 before the book is entered, since it is to come up with
// them. What was opened earlier stays open, so a smaller number doesn't take any away.
bool OpenBook(Paster& player, const std::string& book, int collected,
              const core::StickerBookConfigurationFlags& flags = {}) {
    content::StickerBookRepository repository(book);
    for (int i = 0; i < collected; ++i) repository.SetStickerOpened(i);
    frame::GameStateMachine::Instance().Enter(
        frame::StateName::stickerbook,
        core::StickerBookStatePayload{.StickerBookId = book, .ConfigurationFlags = flags});
    return player.WaitForBook();
}
// How many stickers the big book has; the test of its hints counts on exactly as many places.
constexpr int AllOfSafari = 22;
/// As from the board of its event, with both boosters.
bool OpenSafari(Paster& player, int collected) {
    return OpenBook(player, "big_safari", collected,
                    core::StickerBookConfigurationFlags::EventConfiguration(false));
}
void CloseWindows() {
    for (auto* window : Player::OpenWindows()) window->HidePopUp();
}
/// On this visit no event greets the player.
void ReenterBoard(Paster& player) {
    // The frames let the old scene go before Start looks for the board. What has opened by then is
    // closed at the end, so tests begin without windows.
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player.game.Frames(5);
    EXPECT_TRUE(player.Start());
    ui::EndTurns();
    CloseWindows();
}

// Null anywhere but on an event's board, which Obey uses to tell the two kinds of board apart.
events::EventBoardScene* EventBoard() {
    return Stage::Scene().GetInChildren<events::EventBoardScene>();
}
/// A big book runs today and no other event. The player has pasted some of its stickers already.
void EnterEventBoard(Paster& player, bool knowsTheBoard, int pasted = 0) {
    // Takes the first row of that type and skips the rest, so that front() below can be no other
    // event.
    live::UniqueEventsConfig only;
    for (const auto& row : config::GetConfig<live::UniqueEventsConfig>()->Events)
        if (row->UniqueEventType == live::UniqueEventType::BigStickerBook && only.Events.empty()) {
            // Copied, because the row belongs to the shared configuration and new dates would show
            // up in later tests.
            auto today = std::make_shared<live::UniqueEventInfo>(*row);
            today->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
            today->End = today->CriticalStart = today->Start.AddDays(2);
            only.Events.push_back(today);
        }
    live::Events().Initialize(only, frame::Constants::PlayerLevel);
    const auto event = live::Events().GetEvents<events::BoardEventWrapper>().front();
    event->TrySetStarted();
    const std::string book = event->TargetStickerBookId();
    event->Begin(book);
    // Book, pass and lesson flag are all set before the state is entered, so that the board finds
    // them when it is built.
    content::StickerBookRepository repository(book);
    for (int i = 0; i < pasted; ++i) repository.SetStickerOpened(i), repository.SetStickerPasted(i);
    // The pass gets the level that fits the stickers: 12 pasted ones give level 12.
    live::BattlePassModel(*event->Pass()).UpdateBattlePassLevelBacked(pasted);
    // False lets the board's own lesson begin, true leaves the board free for something else.
    frame::SavedBoolWrapper{event->Kind().TutorKey} = knowsTheBoard;
    frame::GameStateMachine::Instance().Enter(event->Kind().State,
                                              events::EventBoardVisit{event, book, false});
    // The scene exists before its interface is complete, so the button of the pass and the end of
    // loading are awaited as well.
    EXPECT_TRUE(player.game.WaitFor([] {
        return EventBoard() && EventBoard()->GetNode().Find("Interface/OpenBattlePass") &&
               !Player::IsLoading();
    }));
}

/// A player who has had all lessons, and then begins one of them.
class Lessons : public testing::Test {
  protected:
    Lessons() {
        player.emplace(data);
        EXPECT_TRUE(player->Start());
        // The first start has built a board that knows nothing of these flags. They are set here,
        // and the board is entered anew below, so that none of these lessons is running when a
        // test begins.
        core::TutorConstants::SetMergeHardTutorComplete();
        core::TutorConstants::IsCollectableMergeHardTutorComplete = true;
        for (const char* key : {"delivery_hard_tutor_complete", "delivery_is_info_show",
                                "battle_pass_tutor_end", "battle_pass_soft_tutor_end",
                                "sticker_book_hint_tutor_end", "energy_double_game_mode_tutor_complete"})
            Preferences::SetInt(key, 1);
        frame::Service<profile::IPlayerInfoProvider>().AddStars(100);
        ReenterBoard(*player);
        EXPECT_TRUE(player->Settle());
    }
    ~Lessons() override {
        // The double mode lesson turns this on for the whole program, and a tablet test leaves
        // another shape behind. Both are put back for the next test.
        board::DoubleGameModeConstants::IsOfferedToAll = false;
        player->game.Turn(Phone);
    }
    /// Does what the lesson asks for.
    void Obey() {
        // Makes one move and returns, so a lesson of several steps needs several calls. The
        // choices go from the special to the general: two energy balls are merged, then a known
        // button is tapped, then the middle of the mask's window. Without any of these only an
        // event's board has something left to do.
        auto& game = player->game;
        const auto* core = Stage::Scene().GetInChildren<core::CoreEntryPoint>();
        const auto balls =
            core ? core->Board().Stickers().GetStickers(board::EnergyBall) : std::vector<Sticker*>();
        // Asked before the mask, because a tap in its window would not merge the balls.
        if (balls.size() > 1) return game.Drag(Player::Where(*balls[0]), Player::Where(*balls[1]), 8);
        auto* mask = Mask();
        // A pass has many buttons with the same text.
        if (!mask || !EventBoard())
            for (const char* button : {"Free", "Collect", "Take", "Got it!", "Play"})
                if (game.Tap(button)) return;
        if (mask) return game.TapAt(View::WorldToScreen(mask->GetNode().Find("Window")->WorldPosition()));
        if (!EventBoard()) return;
        // The lesson goes on with the first finished sticker.
        game.Tap(EventBoard()->Emitters().GetOpenedEmitters().front()->GetNode());
        // The reference was filled by the tap above. The event is raised with any sticker at hand,
        // which spares the test all the merges up to a finished one.
        const auto& stickers = EventBoard()->Board().Stickers().GetActiveStickers();
        if (!stickers.empty()) EventBoard()->OnFullMerge.Raise(*stickers.front());
    }
    /// Tries everything but what the lesson asks for.
    void DoSomethingElse() {
        // The far corner of the world serves as the size of the screen, so the fractions below hit
        // the same spots in every shape.
        const Vec2 screen = View::WorldToScreen(View::World().max);
        for (const Vec2 place : {Vec2(0.5f, 0.35f), Vec2(0.95f, 0.5f), Vec2(0.05f, 0.02f)})
            player->game.TapAt(place * screen);
        player->game.Drag(Vec2(0.4f, 0.25f) * screen, Vec2(0.6f, 0.4f) * screen, 5);
    }

    TemporaryFolder data;
    std::optional<Paster> player;
};

// After begin the lesson must be running and isOver false; the test checks this before it plays.
// What isOver asks is kept outside the scene or looked up anew, as scenes change during a lesson.
struct Lesson {
    const char* name;
    std::function<void(Paster&)> begin;
    std::function<bool()> isOver;
};
// Found by the test library when it prints a parameter. Without it a failure would show the bytes
// of the struct.
void PrintTo(const Lesson& lesson, std::ostream* out) {
    *out << lesson.name;
}

// The energy balls must stay first, since another test takes them by index 0.
const Lesson AllThatLock[] = {
    {"EnergyBalls",
     [](Paster& player) {
         core::TutorConstants::IsCollectableMergeHardTutorComplete = false;
         // Raised as if energy had been bought, which starts the lesson. It needs a merge before
         // it brings its two balls, and begin returns when both lie on the board.
         frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>().OnEnergyBuy.Raise();
         player.game.Seconds(1.5f);
         EXPECT_TRUE(player.Merge());
         EXPECT_TRUE(player.game.WaitFor(
             [&] { return player.Board().Stickers().GetStickers(board::EnergyBall).size() == 2; }));
     },
     [] { return core::TutorConstants::IsCollectableMergeHardTutorComplete.Value(); }},
    {"Deliveries",
     [](Paster& player) {
         Preferences::SetInt("delivery_hard_tutor_complete", 0);
         // The flag and the waiting delivery come before the new visit, because the lesson begins
         // as the board is entered.
         board::DeliveryGlobalRepository().IncrementReadyToSendCount();
         ReenterBoard(player);
     },
     [] { return Preferences::GetInt("delivery_hard_tutor_complete") == 1; }},
    {"DoubleMode",
     [](Paster& player) {
         Preferences::SetInt("energy_double_game_mode_tutor_complete", 0);
         // Opens the mode to this player too; the fixture's destructor takes it back.
         board::DoubleGameModeConstants::IsOfferedToAll = true;
         ReenterBoard(player);
     },
     [] { return Preferences::GetInt("energy_double_game_mode_tutor_complete") == 1; }},
    {"EventBoard", [](Paster& player) { EnterEventBoard(player, false); },
     [] { return Paster::Book() != nullptr; }},
    {"Pass",
     [](Paster& player) {
         Preferences::SetInt("battle_pass_tutor_end", 0);
         // The board is known, so its own lesson doesn't come first, and the pasted stickers have
         // raised the pass.
         EnterEventBoard(player, true, 12);
     },
     [] {
         // The end alone isn't enough: the mark of a lesson that has been started must be gone as
         // well.
         return core::BattlePassTutor::IsTutorEnd() &&
                !frame::SavedBoolWrapper("battle_pass_hard_tutor_started");
     }},
};

// Only this class takes parameters, so the plain tests can go on using Lessons.
class LockingLessons : public Lessons, public testing::WithParamInterface<std::tuple<Lesson, bool>> {};

}  // namespace

// Plays a lesson by doing the wrong things first and the right one after them, twelve times at
// most. Afterwards nothing may be masked or locked, stickers must be movable, and a tap on the
// emitter must give a new one.
TEST_P(LockingLessons, EndWhateverThePlayerDoesMeanwhile) {
    const auto& [lesson, isTablet] = GetParam();
    if (isTablet) {
        player->game.Turn(Upright);
        player->game.Seconds(4);
    }
    lesson.begin(*player);
    EXPECT_FALSE(lesson.isOver());
    for (int step = 0; step < 12 && !lesson.isOver(); ++step) {
        player->game.Seconds(0.5f);
        DoSomethingElse();
        // Step 0 turns it sideways, step 1 upright again, and so on, so each move of the lesson
        // meets a screen that has just changed. The five seconds that follow let the mask find its
        // new place.
        if (isTablet) player->game.Turn(step % 2 ? Upright : Sideways);
        player->game.Seconds(5);
        player->game.Picture(std::string("lesson_") + lesson.name + (isTablet ? "_tablet_" : "_") +
                             std::to_string(step));
        Obey();
        player->game.Frames(5);
    }
    EXPECT_TRUE(lesson.isOver());
    player->game.Seconds(4);
    CloseWindows();
    // The lesson of the pass can end with the pass still open. It is no ordinary window to be
    // closed with the others, so it is hidden by itself.
    if (auto* pass = EventBoard() ? EventBoard()->GetNode().GetInChildren<live::BattlePassView>() : nullptr) {
        pass->HidePopUp();
        player->game.Seconds(2);
        CloseWindows();  // The ticket is offered once more.
    }
    player->game.Seconds(2);
    player->game.Picture(std::string("lesson_") + lesson.name + (isTablet ? "_tablet_over" : "_over"));
    EXPECT_FALSE(Mask() || core::MaskableTutor::IsLocking());
    // A lesson that ends in a book leaves no board to check, so the player goes to the event's
    // board, this time as one who knows it.
    if (Paster::Book()) EnterEventBoard(*player, true);
    const auto& board = *Stage::Scene().GetInChildren<core::BoardScene>();
    const auto& stickers = board.Board().Stickers().GetActiveStickers();
    // Special kinds may lie fixed, ordinary stickers may not. Kinds are compared by address, as
    // each is a single shared object.
    for (const Sticker* sticker : stickers)
        EXPECT_TRUE(sticker->IsCanDragAndDrop() || &sticker->Kind() != &board::DefaultSticker);
    // The number is copied, while the reference keeps following the board, so the last line
    // compares before with after.
    const size_t lay = stickers.size();
    player->game.Tap(board.Emitters().GetOpenedEmitters().front()->GetNode());
    EXPECT_GT(stickers.size(), lay);
}
// Five lessons, each on both devices, make ten tests with names such as PassOnATablet.
INSTANTIATE_TEST_SUITE_P(All, LockingLessons,
                         testing::Combine(testing::ValuesIn(AllThatLock), testing::Bool()),
                         [](const auto& info) {
                             return std::string(std::get<0>(info.param).name) +
                                    (std::get<1>(info.param) ? "OnATablet" : "OnAPhone");
                         });

// Merges an ordinary pair in the middle of the energy lesson. The lesson must not take this for
// its own merge, and must still reach its end by the balls.
TEST_F(Lessons, OnlyTheBallsOwnMergeCountsAsTheirs) {
    AllThatLock[0].begin(*player);
    player->game.Seconds(5);
    auto [first, second] = player->Board().Stickers().TryFindMerge();
    // The board may offer no pair, or just the two balls. Then two equal stickers are made, with
    // the same arguments so that they match.
    if (!first || &first->Kind() == &board::EnergyBall)
        for (Sticker** one : {&first, &second})
            *one = player->Board().SpawnElementFromEmitter(player->FirstEmitter().EmitterId(), 3, "", 0);
    ASSERT_TRUE(first && second && first->TryMerge(*second));
    player->game.Seconds(2);
    for (int i = 0; i < 3; ++i) {
        Obey();
        player->game.Seconds(3);
    }
    EXPECT_TRUE(AllThatLock[0].isOver());
    EXPECT_FALSE(Mask());
}

// --- The board ---

TEST(FirstLessons, ComeBackWhenTheTabletIsTurned) {
    // No fixture here: this player is new, and the very first hints are still to come.
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    player.game.Turn(Upright);
    auto& tutor = *player.Scene().GetNode().GetInChildren<core::CoreTutor>();
    auto& pair = *tutor.GetNode().GetInChildren<core::SoftTutorPlusWrapper>();
    // The shape in the message is the one turned to next, so a failure that says 0.75 happened
    // while the tablet lay sideways.
    for (const float shape : {Sideways, Upright}) {
        ASSERT_TRUE(player.game.WaitFor([&] { return pair.IsPlaying() && IsHandSeen(); }, 8)) << shape;
        player.game.Turn(shape);
    }
    player.game.Seconds(6);
    player.game.Picture("turned_first_hint");
    EXPECT_TRUE(pair.IsPlaying() && IsHandSeen());
    player.MergeAll();
    // With nothing left to merge, the finger has nothing to point at.
    EXPECT_FALSE(tutor.MergeFinger().IsShown());
    player.game.Turn(Phone);
}

TEST_F(Lessons, HintsLeaveTheHandAlone) {
    auto [first, second] = player->Board().Stickers().TryFindMerge();
    ASSERT_TRUE(first);
    const Vec2 from = Player::Where(*first);
    auto& pair = *player->Scene().GetNode().GetInChildren<core::SoftTutorPlusWrapper>();
    // The finger goes down and stays down. The pair's sticker is in the hand, and the hint that
    // would animate it must wait.
    Input::PointerDown(1, from);
    player->game.Frames(3);
    Input::PointerMove(1, from + Vec2(0, 300));
    player->game.Frames(10);
    ASSERT_EQ(player->Board().Input().Picked(), first);
    // Another finger takes a new sticker, which begins the time until the next hint anew.
    player->Board().SpawnElementFromEmitter(player->FirstEmitter().EmitterId(), 3, "", 0);
    // Twelve seconds would be long enough for a hint, as the last line expects one within the same
    // time after the release.
    for (int i = 0; i < 12; ++i) {
        player->game.Seconds(1);
        ASSERT_FALSE(pair.IsPlaying());
    }
    Input::PointerUp(1);
    EXPECT_TRUE(player->game.WaitFor([&] { return pair.IsPlaying(); }, 12)) << "now they come";
}

TEST_F(Lessons, PicturesLieOnTheirBodiesWhenATabletWasTurned) {
    player->game.Turn(Upright);
    player->game.Seconds(4);
    Sticker& held = *player->Stickers().front();
    const Vec2 from = Player::Where(held);
    // The first turn meets a sticker in the hand, the second one a finger lifted just three frames
    // before.
    for (const bool isHeld : {true, false}) {
        Input::PointerDown(1, from);
        player->game.Frames(3);
        Input::PointerMove(1, from + Vec2(100, 500));
        player->game.Frames(10);
        if (!isHeld) Input::PointerUp(1);
        player->game.Frames(3);
        player->game.Turn(isHeld ? Sideways : Upright);
        Input::PointerUp(1);
        ASSERT_TRUE(player->Settle());
        player->game.Seconds(1);
        for (const Sticker* sticker : player->Stickers()) {
            // The hint of a pair moves pictures a little.
            const Vec2 body = sticker->GetNode().WorldPosition();
            EXPECT_LT(glm::distance(sticker->MainSpriteView().WorldPosition(), body), 0.2f);
        }
    }
}

// Three stickers that belong to no book are stored far to the side. After the next visit none may
// be missing and all must lie within the board's area.
TEST_F(Lessons, WhatWasStoredOutsideTheWallsIsInReachAgain) {
    for (const char* id : {"pinata_key", "pinata_chest", "energy_ball_2"})
        ASSERT_TRUE(player->Scene().CustomEmitter().TrySpawn(id, {0, 0}));
    ASSERT_TRUE(player->Settle());
    // The board has to be left before its save is edited, or it could write its own state over the
    // change.
    frame::GameStateMachine::Instance().Enter(frame::StateName::menu);
    player->game.Seconds(2);
    const board::ActiveStickersSaver saver("ActiveStickers");
    auto stored = saver.GetData();
    for (auto& sticker : stored.ActiveStickerInfos)
        if (sticker.IsOfNoBook()) sticker.CustomTransform.WorldPosition.X = 4.5f;
    saver.SaveData(stored);
    ReenterBoard(*player);
    player->game.Seconds(5);
    const Box area = player->Board().Area();
    EXPECT_EQ(player->Stickers().size(), stored.ActiveStickerInfos.size());
    for (const Sticker* sticker : player->Stickers())
        EXPECT_TRUE(area.Contains(sticker->GetNode().WorldPosition())) << sticker->Kind().Name;
}

TEST_F(Lessons, TheHandComesAfterTheParcel) {
    auto& deliveries = *player->Scene().GetNode().GetInChildren<core::DeliveryEngine>();
    bool hasArrived = false;
    deliveries.OnCollectDeliverySticker.SubscribeForever([&] { hasArrived = true; });
    ASSERT_TRUE(player->Scene().CustomEmitter().TrySpawn("delivery", {0, 0}));
    // The parcel was spawned last, so it is at the back. The merge and the drop are reported
    // directly, without a finger.
    deliveries.HandleStickerMerge(*player->Stickers().back());
    player->Board().Input().OnDrop.Raise();
    // Until the parcel has arrived no hand may be seen; it gets four seconds to appear afterwards.
    while (!hasArrived) {
        ASSERT_FALSE(IsHandSeen());
        player->game.Frames(6);
    }
    EXPECT_TRUE(player->game.WaitFor([] { return IsHandSeen(); }, 4));
}

// --- The book ---

TEST_F(Lessons, AWandInTheFirstMomentLeavesTheBookFree) {
    // The wand is used in a book with two stickers, the hint in one with six. Both are pressed as
    // soon as the book is there, before its lesson about hints can lay a mask over it.
    for (const bool isWand : {true, false}) {
        SCOPED_TRACE(isWand);
        Preferences::SetInt("sticker_book_hint_tutor_end", 0);
        auto& currencies = frame::Service<economy::IMultiCurrencyStorage>();
        currencies.Get(economy::CurrencyType::StickerBookHint).AddCurrency(3);
        currencies.Get(economy::CurrencyType::AutoPaste).AddCurrency(3);
        ASSERT_TRUE(OpenSafari(*player, isWand ? 2 : 6));
        std::vector<book::HintButton*> buttons;
        player->Book()->GetNode().CollectInChildren(buttons);
        // The flag serves as the index: the hint's button is number 0, the wand's number 1.
        buttons[isWand]->TryShowHint();
        player->game.Seconds(6);
        player->game.Picture(isWand ? "wand_first" : "hint_first");
        EXPECT_FALSE(Mask());
        EXPECT_EQ(player->Paste(), !isWand) << "a wand leaves nothing to paste";
        player->game.Seconds(1);
        ReenterBoard(*player);
    }
}

// Asks for a hint for one place after another, pastes there and goes on, and counts the places
// that the hand showed but the interface covered.
TEST_F(Lessons, AHintShowsEveryPlaceOfABigBook) {
    auto& hints =
        frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::StickerBookHint);
    // More than the 22 needed, so a hint is never refused for want of currency.
    hints.AddCurrency(100);
    ASSERT_TRUE(OpenSafari(*player, AllOfSafari));
    auto& book = *player->Book();
    const Node& button = book.GetNode().GetInChildren<book::HintButton>()->GetNode();
    player->game.Seconds(0.6f);  // What costs something answers once it has been seen.
    int unseen = 0, shown = 0;
    while (const auto next = book.GetStickersPair()) {
        const int had = hints.CurrencyCount();
        player->game.Tap(button);
        // On the fourth place the map is dragged away and the hint asked for again, yet the price
        // checked below is still one.
        if (shown == 3) {
            // The player moves the place out of sight, and asks again.
            player->game.Drag({540, 700}, {540, 1300}, 5);
            player->game.Tap(button);
        }
        player->game.Seconds(1.3f);
        EXPECT_EQ(hints.CurrencyCount(), had - 1) << "a second tap is free";
        const bool isSeen = IsHandSeen() && !ui::UtilsUI::IsCovered(next.place->GetNode());
        // A picture for each failure, and no early end, so that one run tells all the places that
        // cannot be seen.
        if (!isSeen) player->game.Picture("unseen_" + std::to_string(next.place->Index()));
        unseen += !isSeen;
        ++shown;
        // The last place is counted but not pasted, since that would complete the book while the
        // loop still works with it.
        if (book.Map().ActiveStickers().size() == 1) break;
        book.Map().TryDoAutoPaste(next.place->Index());
        player->game.Frames(10);
    }
    EXPECT_EQ(shown, AllOfSafari);
    EXPECT_EQ(unseen, 0) << "of " << shown;
}

TEST_F(Lessons, WithoutOneABigBookLiesBetweenCountersAndTrayOfATablet) {
    core::TutorConstants::SetStickerBookMoveMapTutorComplete();
    content::StickerBookRepository(FirstBook()).SilentSetStickerBookComplete();
    constexpr float Narrow = 0.7f;
    // Three shapes, each with all stickers and with none, because the tray takes up room only when
    // it has something to hold.
    for (const float shape : {Sideways, Upright, Narrow})
        for (const int collected : {AllOfSafari, 0}) {
            player->game.Turn(shape);
            // Opened stickers are remembered, so without this the round with none would find the
            // 22 of the round before.
            content::StickerBookRepository("big_safari").ClearAll();
            ASSERT_TRUE(OpenSafari(*player, collected));
            player->game.Seconds(4);
            player->game.Picture("big_book_" + std::to_string(int(100 * shape)) +
                                 (collected ? "" : "_without_stickers"));
            for (const auto* place : player->Book()->Map().ActiveStickers())
                EXPECT_FALSE(ui::UtilsUI::IsCovered(place->GetNode())) << place->Index() + 1 << " " << shape;
            ReenterBoard(*player);
        }
}

TEST_F(Lessons, AHandThatIsQuickerThanThePictureFindsThePlaceInSight) {
    ASSERT_TRUE(OpenSafari(*player, 12));
    player->game.Seconds(4);
    // Zooms in and moves the map, so that the next place is out of sight; the assertion below
    // makes sure of it.
    auto& camera = player->Book()->Camera();
    for (int i = 0; i < 4; ++i) camera.ZoomIn();
    camera.MoveMap({0, 0}, {20, -20});
    player->game.Tap(player->Book()->GetNode().GetInChildren<book::HintButton>()->GetNode());
    const auto next = player->Book()->GetStickersPair();
    ASSERT_TRUE(ui::UtilsUI::IsCovered(next.place->GetNode()));
    // The sticker is grasped right after the hint was asked for, before the camera has got there.
    // The place must come into sight nevertheless, while the finger is still down.
    Input::PointerDown(1, View::WorldToScreen(next.sticker->GetNode().WorldRect().Center()));
    player->game.Seconds(1.5f);
    EXPECT_FALSE(ui::UtilsUI::IsCovered(next.place->GetNode()));
    Input::PointerUp(1);
}

TEST(FirstLessons, ShowAPlaceSoonToWhoeverMissesIt) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start() && OpenBook(player, FirstBook(), 6));
    auto& game = player.game;
    EXPECT_TRUE(game.WaitFor([] { return IsHandSeen(); }, 2));
    const auto [sticker, place] = player.Book()->GetStickersPair();
    // Each time the sticker is dropped in the wrong spot, and the hand has to return within two
    // seconds, not just after the first mistake.
    for (int i = 0; i < 3; ++i) {
        game.Drag(View::WorldToScreen(sticker->GetNode().WorldRect().Center()), {1000, 1500});
        ASSERT_FALSE(place->IsPasted());
        EXPECT_TRUE(game.WaitFor([] { return IsHandSeen(); }, 2)) << i;
    }
    game.Picture("place_shown");
    ASSERT_TRUE(player.Paste());
    // A finger that wavers doesn't move the map.
    game.Drag({540, 1200}, {544, 1203}, 2);
    // A move of 4 by 3 pixels is 5 long, too little to count as having learned to move the map.
    EXPECT_FALSE(core::TutorConstants::IsStickerBookMoveMapTutorComplete());
    const float size = player.Book()->Camera().Camera().Size();
    ASSERT_TRUE(game.WaitFor([] { return IsHandSeen(); }, 6));
    // A smaller size shows less of the map: the lesson zooms in, which leaves something to move.
    EXPECT_LT(player.Book()->Camera().Camera().Size(), size) << "now the map is taught";
    // The same small move while the lesson is running, where it must not end it either.
    game.Drag({540, 1200}, {544, 1203}, 2);
    EXPECT_FALSE(core::TutorConstants::IsStickerBookMoveMapTutorComplete());
}

TEST_F(Lessons, TheBadgeCanBeTouchedWhileItCanBeSeen) {
    ASSERT_TRUE(OpenBook(*player, FirstBook(), 1));
    auto& book = *player->Book();
    auto& badge = Stage::Scene().GetInChildren<profile::PlayerProfileUpgradeView>()->GetNode();
    // Asks what a finger would really hit at the middle of the badge. Nothing there, or something
    // lying over it, means that it cannot be touched.
    auto isTouchable = [&] {
        const Node* found = InterfaceAt(View::WorldToScreen(badge.WorldRect().Center()));
        return found && found->IsUnder(badge);
    };
    book.SetPlayerProfileStarsAccrualStarted();
    player->game.Seconds(0.5f);
    EXPECT_FALSE(isTouchable());
    book.ShowPlayerProfile(true);
    player->game.Seconds(0.5f);
    EXPECT_TRUE(isTouchable());
    book.ShowPlayerProfile(false);
    // No time is given here: the badge must let go of touches as soon as it is told to hide, even
    // if it is still fading.
    EXPECT_FALSE(isTouchable());
}

}  // namespace test

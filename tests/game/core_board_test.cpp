/*
 * Plays the core board through simulated touches and checks what a player would see: merging,
 * emitting, the trash, hints, a full board and the banner. Each test makes its own temporary
 * folder, builds a Player on it and calls Start before it reads the scene. Game time passes
 * through player.game, so a change that needs time is checked only after frames, seconds or a
 * WaitFor. Where a test needs an earlier session, a first Player goes out of scope and a second
 * one opens the same folder. The full-board tests share FillBoard, CountOutOfReach and ShowBanner,
 * which rely on a Player that has already started.
 */
#include <gtest/gtest.h>

#include "board/emitters/skip_cooldown.h"

#include <algorithm>

#include "board/emitters/double_game_mode.h"
#include "board/merge_input.h"
#include "config/ads_config.h"
#include "config/player_attributes.h"
#include "content/catalogue/sticker_books_informer.h"
#include "core/tutorials/core_tutor.h"
#include "core/tutorials/finger_animator.h"
#include "core/tutorials/soft_tutor_plus_wrapper.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/currency/energy_service.h"
#include "engine/log.h"
#include "engine/random.h"
#include "frame/constants.h"
#include "frame/game_states.h"
#include "game/player.h"
#include "services/ads/ad_service.h"

using namespace engine;
using test::Player;

TEST(CoreBoard, ANewPlayerIsTaughtToMerge) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    auto& tutor = *player.Scene().GetNode().GetInChildren<core::CoreTutor>();
    ASSERT_TRUE(player.game.WaitFor([&] { return tutor.MergeFinger().IsShown(); }, 5));
    player.game.Picture("first_hint");

    player.Merge();
    // No time is added between the merge and this check, so the hint must be gone when Merge
    // returns. The wait after it proves that one merge does not end the teaching.
    EXPECT_FALSE(tutor.MergeFinger().IsShown());
    ASSERT_TRUE(player.game.WaitFor([&] { return tutor.MergeFinger().IsShown(); }, 5));

    player.MergeAll();
    player.game.Seconds(2);
    player.game.Picture("taught");
    EXPECT_TRUE(core::TutorConstants::IsMergeHardTutorComplete());
    EXPECT_GE(player.FirstEmitter().Model().OpenedStickersCount(), 2);
}

TEST(CoreBoard, EverythingIsWhereItLay) {
    test::TemporaryFolder data;
    // Id and stage index joined into one string, with the world position. "cat" at stage 2 would
    // become "cat2", so a sticker restored at another stage no longer matches.
    std::vector<std::pair<std::string, Vec2>> before;
    {
        // This scope ends the first session before the second Player opens the same folder.
        Player player(data);
        ASSERT_TRUE(player.Start());
        ASSERT_TRUE(player.Settle());
        player.Merge();
        ASSERT_TRUE(player.Settle());
        for (auto* sticker : player.Stickers())
            before.emplace_back(sticker->Id() + std::to_string(sticker->CurrentStageIndex()),
                                sticker->GetNode().WorldPosition());
        player.game.Seconds(1);
    }
    Player player(data);
    ASSERT_TRUE(player.Start());
    // An ASSERT, because the loop indexes the second list by the length of the first. There is no
    // Settle before it, so the stickers are compared as they were restored.
    ASSERT_EQ(player.Stickers().size(), before.size());
    // Compared index by index, so the order of the stickers has to survive as well as their
    // places.
    for (size_t i = 0; i < before.size(); ++i) {
        const board::Sticker& sticker = *player.Stickers()[i];
        EXPECT_EQ(sticker.Id() + std::to_string(sticker.CurrentStageIndex()), before[i].first);
        EXPECT_NEAR(sticker.GetNode().WorldPosition().x, before[i].second.x, 0.05f);
        EXPECT_NEAR(sticker.GetNode().WorldPosition().y, before[i].second.y, 0.05f);
    }
}

TEST(CoreBoard, EmittersGiveStickersForEnergy) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    auto& energy = frame::Service<economy::IEnergyService>();
    // Both numbers are read after Settle, so the differences below come from the five taps alone:
    // one sticker more and one energy less for each.
    const int had = energy.GetEnergy(economy::EnergyType::Base);
    const size_t lay = player.Stickers().size();
    for (int i = 0; i < 5; ++i) player.game.Tap(player.FirstEmitter().GetNode());
    EXPECT_EQ(player.Stickers().size(), lay + 5);
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Base), had - 5);
    player.game.Picture("emitted");
}

/// The button that skips a book's wait comes up on the upper edge of the book's card.
TEST(CoreBoard, ACardAnswersEveryTapAndItsWaitIsNotSkippedByAccident) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    board::Emitter& emitter = player.FirstEmitter();
    // A point 12 units below the card's upper edge, at x 0 of the card, taken from local to world
    // to screen space. It is computed once and holds only as long as the card stays where it is.
    const Vec2 edge =
        View::WorldToScreen(emitter.GetNode().ToWorld({0, emitter.GetNode().Rect().max.y - 12}));
    const size_t lay = player.Stickers().size();
    // Before any reload the same point belongs to the card, so ten quick taps must give ten
    // stickers.
    for (int fast = 0; fast < 10; ++fast) player.game.TapAt(edge);
    EXPECT_EQ(player.Stickers().size(), lay + 10);

    auto& skip = *Stage::Scene().GetInChildren<board::SkipCooldownHandler>();
    // The event is raised by hand, so the test need not use up the emitter. The offer then appears
    // under a finger that is still tapping, and those taps must not accept it.
    player.Board().Events.ExactEmitterReload.Raise(emitter);
    for (int fast = 0; fast < 10; ++fast) player.game.TapAt(edge);
    EXPECT_TRUE(skip.IsShown());
    // Half a second without a tap is enough for the next one to count as an answer, which hides
    // the offer.
    player.game.Seconds(0.5f);
    player.game.TapAt(edge);
    EXPECT_FALSE(skip.IsShown()) << "now it was meant";

    // The row moves the offer along, and whoever stops it there has not seen it.
    player.Board().Events.ExactEmitterReload.Raise(emitter);
    // Longer than the half second that was enough above, so the wait alone would let the next tap
    // through. Only the shift of the row can be what holds it back.
    player.game.Seconds(1);
    engine::Node& row = *emitter.GetNode().Parent();
    row.SetPosition(row.Position() + Vec2(200, 0));
    // One frame lets the offer follow the row. The point is then computed anew, since the old one
    // still lies where the card was.
    player.game.Frames(1);
    player.game.TapAt(
        View::WorldToScreen(emitter.GetNode().ToWorld({0, emitter.GetNode().Rect().max.y - 12})));
    EXPECT_TRUE(skip.IsShown());
}

TEST(CoreBoard, TheTrashTakesWhatIsNotTaught) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(player.Settle());
    const Vec2 bin = View::WorldToScreen(player.Scene().Trash().GetNode().WorldRect().Center());
    player.game.TapAt(bin);
    EXPECT_TRUE(player.game.IsSeen("Drag sticker to remove"));
    int thrownAway = 0;
    auto counting = player.Scene().OnMoveToTrash.Subscribe([&] { ++thrownAway; });
    // The taught sticker goes first: it is the one with IsCanDelete false, and the count must stay
    // 0. The second round drops a deletable one and brings it to 1. Each round searches again, so
    // no iterator is kept across a removal.
    for (bool isTaught : {true, false}) {
        auto sticker = std::ranges::find(player.Stickers(), !isTaught, &board::Sticker::IsCanDelete);
        ASSERT_NE(sticker, player.Stickers().end());
        player.game.Drag(Player::Where(**sticker), bin);
        EXPECT_EQ(thrownAway, isTaught ? 0 : 1);
        player.game.Seconds(1.5f);
    }

    // Held at its side, the sticker lies beside the bin while the finger is on it. The ring tells what
    // counts.
    auto sticker = std::ranges::find(player.Stickers(), true, &board::Sticker::IsCanDelete);
    ASSERT_NE(sticker, player.Stickers().end());
    const Box bounds = (*sticker)->Body().Bounds();
    // The ring is found as the last child of the trash node, so a child added after it would be
    // checked in its place.
    const Node& ring =
        player.Scene().Trash().GetNode().Child(player.Scene().Trash().GetNode().ChildCount() - 1);
    // Held 0.3 of its height below the centre. The edge is at 0.5, so the point is still within
    // the bounds but clearly off the middle.
    const Vec2 side = bounds.Center() - Vec2(0, bounds.Size().y * 0.3f);
    // Sent as single pointer events instead of Drag, because the ring has to be checked while the
    // finger is still down.
    Input::PointerDown(1, View::WorldToScreen(side));
    player.game.Frames(2);
    Input::PointerMove(1, bin + Vec2(0, 40));
    player.game.Frames(3);
    EXPECT_TRUE(ring.IsActive());
    player.game.Picture("over_the_bin");
    Input::PointerUp(1);
    player.game.Frames(3);
    EXPECT_EQ(thrownAway, 2);
}

/// Comes with more books, whose emitters still have something to give, and fills the board.
bool FillBoard(Player& player) {
    content::StickerBookRepository(player.FirstEmitter().EmitterId()).SetStickerBookComplete();
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player.game.Frames(5);
    if (!player.Start() || !player.Settle()) return false;

    // Asked for only after the restart above, when the added books have their emitters. The last
    // opened one supplies all the stickers.
    const std::string lastBook = player.Scene().Emitters().GetOpenedEmitters().back()->EmitterId();
    auto& informer = player.Board().CanEmitInformer();
    // Stops as soon as the board reports no space, or after 150 stickers, in which case the
    // function returns false. The indices cycle: i = 14 passes 4 and 2.
    for (int i = 0; i < 150 && !informer.IsNoSpace(); ++i) {
        player.Board().SpawnElementFromEmitter(lastBook, i % 10, "", i % 3);
        // Every tenth sticker, the first included, is followed by 150 frames and the others by 5,
        // so the heap can come down before space is judged again.
        player.game.Frames(i % 10 == 0 ? 150 : 5);
    }
    return informer.IsNoSpace();
}

TEST(CoreBoard, AFullBoardSaysSo) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(FillBoard(player)) << player.Stickers().size();
    player.game.Picture("full");
    const size_t lay = player.Stickers().size();
    player.game.Tap(player.FirstEmitter().GetNode());
    EXPECT_TRUE(player.game.IsSeen("Not enough space"));
    EXPECT_EQ(player.Stickers().size(), lay);
}

/// Lets the heap settle and counts what lies above the board's area, where no finger reaches.
long CountOutOfReach(Player& player) {
    player.game.Seconds(8);
    // Read after the wait and on every call, since a turn or a banner changes the area. A sticker
    // counts by its centre, so one that merely pokes over the edge is still in reach.
    const float top = player.Board().Area().max.y;
    return std::ranges::count_if(
        player.Stickers(), [top](const auto* sticker) { return sticker->Body().Bounds().Center().y > top; });
}

// Returns true once the board's lower edge has risen by more than 0.5. That edge must be read
// before the banner is asked for, or there would be nothing to compare with. The presets are
// emptied in a copy of the config, which the ad service is then initialized with.
bool ShowBanner(Player& player) {
    const float floor = player.Board().Area().min.y;
    auto settings = std::make_shared<config::AdsConfig>(*config::GetConfig<config::AdsConfig>());
    for (auto& placement : settings->BannerConfiguration._placements) placement.Preset = {};
    auto& ads = frame::Service<services::IAdService>();
    ads.Initialize(settings);
    ads.TryShowBanner(config::AttributePlacementNames::Merge_banner_show);
    return player.game.WaitFor([&] { return player.Board().Area().min.y > floor + 0.5f; });
}

TEST(CoreBoard, AFullBoardStaysInReachHoweverOftenATabletIsTurned) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    float shape = 3 / 4.0f;
    player.game.Turn(shape);
    ASSERT_TRUE(FillBoard(player)) << player.Stickers().size();
    EXPECT_EQ(CountOutOfReach(player), 0) << "before any turn";
    const std::string book = player.Stickers().back()->StickerBookId();
    // Six more are put on a board that is already full, so the turns begin with a higher heap than
    // FillBoard leaves.
    for (int i = 0; i < 6; ++i) player.Board().SpawnElementFromEmitter(book, i, "", i % 3);
    for (uint64_t seed = 1; seed <= 7; ++seed) {
        // Seeding the shared generator before each turn gives every round its own random sequence,
        // and a failure names the seed to repeat.
        Random::Shared().Seed(seed);
        // Swaps between 3:4 and 4:3. Seed 1 gives 4:3, seed 2 gives 3:4, and the odd seed 7 ends
        // at 4:3, which is why the banner below meets a tablet held sideways.
        shape = 1 / shape;
        player.game.Turn(shape);
        EXPECT_EQ(CountOutOfReach(player), 0) << "seed " << seed;
        player.game.Picture("full_turned_" + std::to_string(seed));
    }
    ASSERT_TRUE(ShowBanner(player));
    EXPECT_EQ(CountOutOfReach(player), 0) << "on a banner, held sideways";
    player.game.Picture("full_sideways_on_banner");
    EXPECT_TRUE(player.Board().CanEmitInformer().IsNoSpace()) << "smaller stickers make no room for more";
    player.game.Turn(9 / 16.0f);
}

TEST(CoreBoard, AFullBoardStaysInReachWhenABannerLiftsIt) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(FillBoard(player)) << player.Stickers().size();
    ASSERT_TRUE(ShowBanner(player));
    EXPECT_EQ(CountOutOfReach(player), 0);
    player.game.Picture("full_on_banner");
    const auto isSmall = [](const auto* sticker) { return sticker->GetNode().Scale().x < 1; };
    const auto small = std::ranges::count_if(player.Stickers(), isSmall);
    ASSERT_TRUE(player.Merge());
    // With 10 small stickers at most 8 may remain: both merged ones are gone and the new one has
    // full size. If the result stayed small, 9 would be left and the check would fail.
    EXPECT_LE(std::ranges::count_if(player.Stickers(), isSmall), small - 2) << "a merge gives back its size";
}

TEST(CoreBoard, ASecondBookThatIsClosedTodayIsNoEmptyBoard) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    const std::string first = player.FirstEmitter().EmitterId();
    // Sets the first book's saved completion flag, enters the core state again and returns how
    // many stickers are in storage, not how many are on the board.
    auto returnWith = [&](bool isComplete) {
        frame::SavedBoolWrapper(first + "_StickerBook_Complete") = isComplete;
        frame::GameStateMachine::Instance().Enter(frame::StateName::core);
        player.game.Frames(5);
        EXPECT_TRUE(player.Start());
        player.game.Seconds(3);
        const auto stored = board::ActiveStickersSaver("ActiveStickers").GetData();
        return stored.ActiveStickerInfos.size();
    };
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    const size_t lay = returnWith(true);
    EXPECT_GT(lay, 0u) << "the second book begins with some";
    // Taking the flag back must not drop the second book's stickers from storage, so the count has
    // to equal the one from the first return.
    EXPECT_EQ(returnWith(false), lay);
}

TEST(CoreBoard, AnIdlePlayerIsShownAPairAndThenTheEmitter) {
    test::TemporaryFolder data;
    Player player(data);
    ASSERT_TRUE(player.Start());
    // Set before the core state is entered again, so that the new start already finds the merge
    // lesson done and gives the soft hint instead of the taught finger.
    core::TutorConstants::SetMergeHardTutorComplete();
    ASSERT_TRUE(player.Settle());
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player.game.Frames(5);
    ASSERT_TRUE(player.Start());

    // Looked up after the second Start, so that both belong to the scene now being played.
    auto& pair = *player.Scene().GetNode().GetInChildren<core::SoftTutorPlusWrapper>();
    auto& tutor = *player.Scene().GetNode().GetInChildren<core::CoreTutor>();
    ASSERT_TRUE(player.game.WaitFor([&] { return pair.IsPlaying(); }, 6));
    EXPECT_FALSE(tutor.MergeFinger().IsShown());

    // With no pair left the first hint has nothing to show, and the idle wait must lead to the
    // emitter instead.
    player.MergeAll();
    EXPECT_FALSE(pair.IsPlaying());
    ASSERT_TRUE(player.game.WaitFor([&] { return tutor.ClickFinger().IsShown(); }, 8));
    player.game.Tap(player.FirstEmitter().GetNode());
    EXPECT_FALSE(tutor.ClickFinger().IsShown());

    // When nothing is left to collect, the hint points at the finished book itself.
    const std::string id = player.FirstEmitter().EmitterId();
    content::StickerBookRepository book(id);
    // The stickers are opened directly in the repository, past the board, so the emitters are told
    // by hand to check completion and redraw the progress.
    for (int i = 0; i < book.StickersCount(); ++i) book.SetStickerOpened(i);
    player.Scene().Emitters().CheckIsComplete(id);
    player.Scene().Emitters().UpdateProgressBar(id);
    player.MergeAll();
    EXPECT_TRUE(player.game.WaitFor([&] { return tutor.ClickFinger().IsShown(); }, 8));
    player.game.Picture("finished_hint");
}

TEST(CoreBoard, TheDoubleModeIsInReachBesideAllCounters) {
    test::TemporaryFolder data;
    {
        Player player(data);
        ASSERT_TRUE(player.Start());
        // From then on the currency bar also has a counter for ad-free time.
        for (int i = 0; i < 5; ++i) frame::Constants::IncrementActualNumberOfLevelsComplete();
        // Set before the second Player starts, which is the session that shows the button.
        board::DoubleGameModeConstants::IsOfferedToAll = true;
    }
    Player player(data);
    ASSERT_TRUE(player.Start() && player.CloseWindows());
    player.game.Picture("three_counters");
    auto* button = player.Scene().Interface().Find("DoubleGameMode");
    ASSERT_TRUE(button && button->IsActive());
    const Box place = button->WorldRect();
    // Probes near both ends and in the middle at half height. On a button 200 wide that is 20, 100
    // and 180 from its left side, so a counter that covers just one end is noticed and named in
    // the failure.
    for (float part : {0.1f, 0.5f, 0.9f}) {
        const Vec2 point = place.min + place.Size() * Vec2(part, 0.5f);
        const Node* hit = InterfaceAt(View::WorldToScreen(point));
        EXPECT_TRUE(hit && hit->IsUnder(*button)) << part << " is under " << (hit ? hit->Name() : "nothing");
    }
    // The flag is static and would otherwise stay on for tests that run later in the same process.
    board::DoubleGameModeConstants::IsOfferedToAll = false;
}

TEST(CoreBoard, TheLowerRowStandsOnTheBanner) {
    test::TemporaryFolder data;
    {
        Player player(data);
        ASSERT_TRUE(player.Start());
        auto& catalogue = frame::Service<content::ILevelConfigsContainer>();
        // Each finished book is marked in its repository and also counted as a completed level,
        // all in the first session, so the second one starts with both.
        for (int i = 0; i < 3; ++i) {
            catalogue.GetRepository(catalogue.GetId(i)).SetStickerBookComplete();
            frame::Constants::IncrementActualNumberOfLevelsComplete();
        }
    }
    Player player(data);
    ASSERT_TRUE(player.Start());
    player.CloseWindows();
    player.game.Picture("banner");
    ASSERT_TRUE(player.game.Tap("Stick it!"));
    // The message is the proof that the tap reached the button in the lower row.
    EXPECT_TRUE(player.game.IsSeen("Collect all stickers of a book first"));
}

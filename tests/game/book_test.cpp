/*
 * Plays visits to a sticker book with simulated touches and checks what the player sees, owns and
 * finds stored afterwards. A test makes a temporary data folder, writes served settings into it if
 * it needs any, and then builds the Paster that runs the game on that folder. Stickers are marked
 * as collected straight in the repository, after which the book is opened through the board or
 * through the state machine. Input, time, services and the scene are reached through global access
 * points, so one game has to end before the next is built.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <glm/geometric.hpp>
#include <optional>

#include "book/completion_pop_ups.h"
#include "book/hint_button.h"
#include "book/stickers_palette.h"
#include "config/gameplay_access.h"
#include "content/catalogue/level_configs_container.h"
#include "core/tutorials/finger_animator.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/currency/energy_service.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "economy/shop/shop_view.h"
#include "frame/constants.h"
#include "game/paster.h"
#include "platform/local_ads.h"
#include "profile/level_up_pop_up.h"
#include "profile/player_info_provider.h"
#include "profile/player_profile_views.h"
#include "support/served_settings.h"
#include "ui/ads.h"
#include "ui/notice_pop_ups.h"

namespace test {
namespace {

using frame::Service;

// The repository comes back by value and is asked for anew on each call. What is written through
// one copy must therefore be readable through the next, as Collect and the later checks depend on
// it.
content::StickerBookRepository FirstBook() {
    return Service<content::ILevelConfigsContainer>().GetFirstRepository();
}
// Opens the indexes from 0 to count - 1, not that many more. Collect(5) after Collect(4) touches
// the first four again and adds just index 4.
void Collect(int count) {
    for (int i = 0; i < count; ++i) FirstBook().SetStickerOpened(i);
}
// Has to be given to ServeSettings before the Paster is built, so that the game finds it when it
// starts.
constexpr std::string_view StickersPasteThemselves =
    R"({"GeneralParams": {"IsAutoPasteAnimationOn": "true"}})";

// Enters the book's state directly, which lets a test choose a book by its id and pass flags that
// the board's own request has no place for.
bool OpenBook(Paster& player, const std::string& book, const core::StickerBookConfigurationFlags& flags) {
    frame::GameStateMachine::Instance().Enter(
        frame::StateName::stickerbook,
        core::StickerBookStatePayload{.StickerBookId = book, .ConfigurationFlags = flags});
    return player.WaitForBook();
}
// Goes through the signal of the board's scene, so the board must be there: call it after
// Paster::Start.
bool OpenBook(Paster& player) {
    player.Scene().OnGoToStickerBook.Raise(FirstBook().Id());
    return player.WaitForBook();
}
/// Starts the game and opens the first book with this many collected stickers.
bool StartInBook(Paster& player, int collected) {
    // The order counts: the game runs first, then the stickers are opened in the repository, and
    // the book is entered last so that it finds them when it is built.
    if (!player.Start()) return false;
    Collect(collected);
    return OpenBook(player);
}

/// The player's stored possessions after a frame, which a game killed then leaves behind.
struct Belongings {
    // The first number belongs to the first book, while the next two are counters of the whole
    // game. Keeping both shows whether a sticker was counted in one place and forgotten in the
    // other.
    int pasted, pastedEver, finishedBooks, stars, level, gems, energy;
    bool isComplete, hasRewardsLeft;
    // Compares every field, so a field added here joins the checks for double payment without
    // further work.
    bool operator==(const Belongings&) const = default;

    // The values are matched to the fields by position. Two numbers put in the wrong order would
    // still compile, so a new field needs its value at the same place in this list.
    static Belongings Now() {
        auto& profile = Service<profile::IPlayerInfoProvider>();
        return {FirstBook().PastedStickersCount(),
                frame::Constants::PastedStickersCount(),
                frame::Constants::ActualNumberOfLevelsComplete(),
                profile.Stars(),
                profile.Level(),
                Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard).CurrencyCount(),
                Service<economy::IEnergyService>().GetEnergy(economy::EnergyType::Base),
                FirstBook().IsStickerBookComplete(),
                profile.HasUncollectedRewards()};
    }
};

// Follows the whole road: a failed drop, six good ones, the finale, and the board of another book.
// The failed drop comes first because it must leave all six stickers to be pasted.
TEST(Book, FromTheBoardToTheNextBook) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 6));
    player.game.Seconds(3);
    player.game.Picture("book");
    // First the player is clumsy: lets the sticker go beside its place, and puts a second finger on the map.
    const auto [sticker, place] = player.Book()->GetStickersPair();
    // Nodes lie in world coordinates and fingers in screen coordinates, so the centre of the
    // sticker is converted before it can be touched.
    const engine::Vec2 cell = engine::View::WorldToScreen(sticker->GetNode().WorldRect().Center());
    player.game.Drag(cell, {900, 1300});
    EXPECT_FALSE(place->IsPasted());
    player.game.Seconds(1.2f);
    EXPECT_TRUE(sticker->MainSprite().GetNode().IsActive()) << "it has returned";
    // A sticker dropped beside its place isn't used up: the palette still offers all six.
    EXPECT_EQ(player.Book()->Palette().AvailableForPasteStickerIndexes().size(), 6u);

    // Passes 1, 3 and 5 hand 10 to Paste and passes 2, 4 and 6 hand it 2, so each way of letting
    // go gets three turns. The counter has to follow at once, from 1/6 to 6/6.
    for (int pasted = 1; pasted <= 6; ++pasted) {
        // Slowly, or flung there.
        EXPECT_TRUE(player.Paste(pasted % 2 ? 10 : 2)) << pasted;
        EXPECT_TRUE(player.game.IsSeen(std::to_string(pasted) + "/6"));
        player.game.Frames(10);
        if (pasted == 3) player.game.Picture("pasting");
        player.game.Seconds(0.3f);
    }
    ASSERT_TRUE(player.WatchFinale());
    player.game.Seconds(1);
    player.game.Picture("finale");
    EXPECT_TRUE(player.game.Tap("Next"));
    // Start is called on a game that already runs, to wait until the board is back. Its first
    // emitter must then belong to a book other than the finished one.
    ASSERT_TRUE(player.Start());
    EXPECT_NE(player.FirstEmitter().EmitterId(), FirstBook().Id());
}

TEST(Book, StandsOnItsOwnBanner) {
    TemporaryFolder data;
    // Turns on the banner for the book's placement alone, which is why the height is expected to
    // be 0 on the board and more than 0 in the book.
    ServeSettings(data, R"({"AdsConfig": {"BannerConfiguration": {"_placements": [
        {"Placement": "stickerbook_banner_show", "Preset": "true"}]}}})");
    Paster player(data);
    ASSERT_TRUE(player.Start());
    // Looks for the setter in the scene on each call, because the board and the book are measured
    // with the same lambda and a kept pointer might belong to the scene that was left.
    auto covered = [] { return engine::Stage::Scene().GetInChildren<ui::BannerSetter>()->Height(); };
    EXPECT_EQ(covered(), 0) << "the board has none";
    Collect(6);
    ASSERT_TRUE(OpenBook(player));
    player.game.Seconds(3);
    player.game.Picture("book_banner");
    EXPECT_GT(covered(), 0);
    const auto& book = *player.Book();
    const float unit = engine::View::CanvasScale();
    // VisibleHeight is in canvas units. Multiplied by the canvas scale and added to the bottom of
    // the world, it gives the palette's upper edge in world units, comparable with the two heights
    // below.
    const float palette = engine::View::World().min.y + book.Palette().VisibleHeight() * unit;
    const float picture = book.Map().GetNode().ToWorld(book.Map().Picture().min).y;
    const float counter = book.Hud().GetNode().Find("Line")->WorldRect().Center().y;
    // The counter may rise at most 65 canvas units above the higher of the two edges. With a unit
    // of 0.01, a picture that begins at -3 and a palette that ends at -4, the limit is -3 + 0.65 =
    // -2.35.
    EXPECT_LT(counter, std::max(picture, palette) + 65 * unit) << "it leaves the places for stickers free";
}

TEST(Book, WhoHasTooFewGemsForEnergyIsOfferedSomeAsInTheMenu) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 6));
    auto& gems = Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    // Takes the whole balance, whatever it is, so that the energy offered below can't be paid for
    // and the tap has to lead to the shop.
    gems.TryTakeCurrency(gems.CurrencyCount());
    // The loop finds the energy counter by its text, 10/50, so taking 90 must leave exactly 10.
    // Another starting amount of energy would need another number here.
    Service<economy::IEnergyService>().Minus(economy::EnergyType::Base, 90);
    auto& popUps = Service<frame::IPopUpService>();
    auto& energyPopUp = popUps.GetPopUp<economy::NotEnoughEnergyPopUp>();
    auto& shop = popUps.GetPopUp<economy::ShopView>();
    // The first pass runs in the book and ends by entering the menu, where the second pass repeats
    // the same taps. The shop is hidden before the change, so that it doesn't lie over the counter
    // in the next pass.
    for (const char* scene : {"book", "menu"}) {
        SCOPED_TRACE(scene);
        player.game.Seconds(1);
        player.game.Tap("10/50");
        player.game.Seconds(0.6f);
        ASSERT_TRUE(energyPopUp.IsOpen());
        player.game.Tap(*energyPopUp.GetTutorButtonTransform());
        player.game.Seconds(0.6f);
        EXPECT_TRUE(player.game.IsSeen("Not enough gems..."));
        EXPECT_TRUE(shop.IsOpen());
        shop.HidePopUp();
        frame::GameStateMachine::Instance().Enter(frame::StateName::menu);
        player.game.Seconds(3);
    }
}

TEST(Book, ItsEndWaitsForAShopThatWasOpenedWhileGemsFlew) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    // The shop is not for newcomers.
    FirstBook().SetStickerBookComplete();
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    // Stars are added one by one until a single further star would bring a new level. The stars
    // earned with the second book then surely cross that border, and the level pop-up has a reason
    // to appear.
    auto& profile = Service<profile::IPlayerInfoProvider>();
    while (!profile.IsLevelUp(1)) profile.AddStars(1);
    // Enters the board again after progress was changed behind its back. The few frames let the
    // change of state begin before Start waits for the board.
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player.game.Frames(5);
    ASSERT_TRUE(player.Start());
    auto& catalogue = Service<content::ILevelConfigsContainer>();
    // The first book was completed above, so the one at index 1 is played, with all its stickers
    // collected.
    auto second = catalogue.GetRepository(catalogue.GetId(1));
    for (int i = 0; i < second.StickersCount(); ++i) second.SetStickerOpened(i);
    player.Scene().OnGoToStickerBook.Raise(second.Id());
    ASSERT_TRUE(player.WaitForBook());
    player.game.Seconds(2);
    while (player.Paste()) player.game.Seconds(0.3f);

    auto& popUps = Service<frame::IPopUpService>();
    auto& shop = popUps.GetPopUp<economy::ShopView>();
    const auto& levelUp = popUps.GetPopUp<profile::LevelUpPopUp>();
    const auto& bar = economy::RewardsPopUp().SmartCurrencyView();
    // Clicks through whatever the finale shows: the refusal of an offer if it's there, otherwise
    // the middle of the screen. It stops while the currency bar is counting, since the shop must
    // be opened during the flight of the gems.
    ASSERT_TRUE(player.game.WaitFor([&] {
        if (!player.game.Tap("No, thanks")) player.game.TapAt({540, 960});
        return bar.IsCounting();
    }));
    player.game.Tap(*bar.TryGetAttractor(economy::IAPPayoutType::hard_curr));
    ASSERT_TRUE(shop.IsOpen());
    // Ten seconds pass with the shop open, and the level pop-up must hold back in each of them. It
    // may come once the shop is hidden, and the finale then goes on to its end.
    for (int i = 0; i < 10; ++i) {
        player.game.Seconds(1);
        EXPECT_FALSE(levelUp.IsOpen()) << i;
    }
    player.game.Picture("finale_shop");
    ASSERT_TRUE(shop.IsOpen());
    shop.HidePopUp();
    EXPECT_TRUE(player.game.WaitFor([&] { return levelUp.IsOpen(); }));
    EXPECT_TRUE(player.WatchFinale());
}

TEST(Book, TheLastOneOfAShelfPaysIntoTheCounters) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 6));
    auto& catalogue = Service<content::ILevelConfigsContainer>();
    // Completes the books at indexes 1 to 3, so that the first book, at index 0, is the one still
    // open among these four.
    for (int i = 1; i < 4; ++i) catalogue.GetRepository(catalogue.GetId(i)).SilentSetStickerBookComplete();
    auto& profile = Service<profile::IPlayerInfoProvider>();
    // The stars may bring levels with rewards of their own. Marking those as collected keeps them
    // from being paid out among the rewards this test watches.
    profile.AddStars(110);
    profile.MarkUncollectedRewardsCollected();
    while (player.Paste()) player.game.Seconds(0.3f);

    const auto& badge = engine::Stage::Scene().GetInChildren<profile::PlayerProfileUpgradeView>()->GetNode();
    const auto& bar = economy::RewardsPopUp().SmartCurrencyView();
    // Two latches record an order of events: the payment counts for the test only after the
    // profile badge has been fully visible once.
    bool isProfileSeen = false, isPaid = false;
    // Gives the finale at most 400 steps of 0.1 seconds, 40 seconds of game time, and ends early
    // when the button for the next book appears.
    for (int i = 0; i < 400 && !player.Book()->Hud().IsNextButtonShown(); ++i) {
        player.game.Seconds(0.1f);
        if (!player.game.Tap("No, thanks")) player.game.TapAt({540, 960});
        isProfileSeen |= badge.IsActive() && badge.Alpha() == 1;
        // Goes on only if the badge was seen earlier, has now faded out completely, and the bar is
        // counting. A badge that is still fading, say at 0.3, sends the loop to its next step.
        if (!isProfileSeen || !bar.IsCounting() || badge.Alpha() > 0) continue;
        // The exchange returns the old value, so the picture is taken at the first such moment and
        // not again.
        if (!std::exchange(isPaid, true)) player.game.Picture("shelf_complete");
    }
    EXPECT_TRUE(isPaid) << "the profile has made room for them";
    EXPECT_FALSE(bar.IsCounting());
}

TEST(Book, GivesTheLastLevelsRewardThoughAPassHasLedThere) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 6));
    auto& profile = Service<profile::IPlayerInfoProvider>();
    // The road's last entry gives the highest level. The loop below stops one level before it: if
    // the last were 20, the player would stand at 19.
    const auto road = profile.GetRoad();
    while (profile.Level() + 1 < road.back().Level) profile.AddStars(1);
    // Clears the rewards of all levels passed on the way, so that the big heap of stars leaves
    // exactly one uncollected, that of the last level. The assertion makes sure of it before the
    // book is finished.
    profile.MarkUncollectedRewardsCollected();
    profile.AddStars(100'000);
    ASSERT_EQ(profile.GetUncollectedRewards(), economy::Payouts{road.back().Payout});
    const int gems = Belongings::Now().gems;
    while (player.Paste()) player.game.Seconds(0.3f);
    EXPECT_FALSE(profile.HasUncollectedRewards());
    // At least this much, not exactly, because finishing the book may bring gems of its own.
    EXPECT_GE(Belongings::Now().gems, gems + road.back().Payout.Amount);
    EXPECT_TRUE(player.WatchFinale());
}

TEST(Book, PaysThoughItsNewPackLacksTheLastStickers) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    // The seventh, which was missing, is gone.
    Collect(6);
    // Marks the stickers as pasted in the repository without the book being open, so nothing has
    // been paid for completing it. Opening the book must notice this by itself.
    for (int i = 0; i < 6; ++i) FirstBook().SetStickerPasted(i);
    const Belongings before = Belongings::Now();
    ASSERT_TRUE(OpenBook(player));
    // Taken as soon as the book is open and before the finale is watched, so the payment may not
    // depend on the player seeing the end. Six stars are expected for six stickers.
    const Belongings after = Belongings::Now();
    EXPECT_TRUE(after.isComplete);
    EXPECT_EQ(after.finishedBooks, 1);
    EXPECT_EQ(after.stars, before.stars + 6);
    EXPECT_GT(after.gems, before.gems);
    EXPECT_TRUE(player.WatchFinale());
}

/// The lesson about moving the map comes closer, and would go back under the first sticker.
TEST(Book, ThePictureHoldsStillUnderASticker) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 6) && player.Paste());
    player.game.Seconds(5);
    const auto [sticker, place] = player.Book()->GetStickersPair();
    const engine::Node& map = player.Book()->Map().GetNode();
    // Copied by value, while the map is a live reference. Both later checks compare the map's
    // scale at that time with this one.
    const engine::Vec2 closer = map.Scale();
    // The finger stays down for a second and a half, long enough for the map to move back if
    // nothing held it. Only after the release is it expected to shrink.
    engine::Input::PointerDown(1, engine::View::WorldToScreen(sticker->GetNode().WorldRect().Center()));
    player.game.Seconds(1.5f);
    EXPECT_EQ(map.Scale(), closer);
    std::vector<core::TutorFingerAnimator*> fingers;
    engine::Stage::Scene().CollectInChildren(fingers);
    for (const auto* finger : fingers) EXPECT_FALSE(finger->IsShown()) << "the player knows how to drag";
    engine::Input::PointerUp(1);
    player.game.Seconds(1.5f);
    EXPECT_LT(map.Scale().x, closer.x) << "now the whole picture can be seen again";
}

TEST(Book, TheMapsLessonWaitsForHastyFingers) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 6));
    player.game.Seconds(1);
    // Touches the map before any sticker is pasted. This must neither finish the map's lesson
    // early nor keep it from appearing after the first sticker.
    player.game.TapAt({540, 1200});
    ASSERT_TRUE(player.Paste());
    player.game.Frames(2);
    EXPECT_TRUE(core::TutorConstants::IsStickerBookHardTutorComplete());
    const engine::Node& map = player.Book()->Map().GetNode();
    // The scale before the lesson begins, read two frames after the first paste. Read later, it
    // might already include the zoom it's compared with.
    const engine::Vec2 whole = map.Scale();
    ASSERT_TRUE(player.game.WaitFor([] { return core::TutorFingerAnimator::IsAnyShown(); }, 5));
    EXPECT_GT(map.Scale().x, whole.x) << "it comes closer, so that the map can be moved";
    player.game.Picture("map_lesson");
    // A tap that doesn't move isn't what the lesson teaches, so the finger stays and the lesson
    // remains open. The drag of 300 pixels below completes it.
    player.game.TapAt({540, 1200});
    EXPECT_TRUE(core::TutorFingerAnimator::IsAnyShown());
    EXPECT_FALSE(core::TutorConstants::IsStickerBookMoveMapTutorComplete());
    player.game.Drag({700, 1200}, {400, 1200});
    EXPECT_FALSE(core::TutorFingerAnimator::IsAnyShown());
    EXPECT_TRUE(core::TutorConstants::IsStickerBookMoveMapTutorComplete());
}

/// From the first launch, with nothing but what the game itself offers.
TEST(Book, ANewPlayerComesToTheSecondBook) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    const std::string first = player.FirstEmitter().EmitterId();
    // Merges when there is a pair and otherwise taps the emitter for more, every quarter of a
    // second. The limit of 600 turns is 150 seconds of game time, after which the assertion below
    // fails instead of the loop running forever.
    for (int i = 0; i < 600 && !player.FirstEmitter().Model().IsComplete(); ++i) {
        if (!player.Merge()) player.game.Tap(player.FirstEmitter().GetNode());
        player.game.Seconds(0.25f);
    }
    ASSERT_TRUE(player.FirstEmitter().Model().IsComplete());
    player.game.Seconds(2);
    player.game.Tap("Stick it!");
    ASSERT_TRUE(player.WaitForBook());
    while (player.Paste()) player.game.Seconds(0.3f);
    ASSERT_TRUE(player.WatchFinale());
    player.game.Seconds(1);
    player.game.Tap("Next");
    ASSERT_TRUE(player.Start());
    EXPECT_NE(player.FirstEmitter().EmitterId(), first);
    EXPECT_FALSE(player.Stickers().empty());
    // Finishing the first book alone must be enough to reach the second level.
    EXPECT_EQ(Service<profile::IPlayerInfoProvider>().Level(), 2);
}

TEST(Book, WheneverTheGameIsKilledEverythingIsPaidOnce) {
    // The first folder belongs to the running game. The second receives a copy of it at the moment
    // of the supposed kill, so one run yields both the undisturbed finale and the interrupted one.
    TemporaryFolder data, afterKill;
    std::optional<Belongings> paid;
    {
        // The block ends this game before another is started on the copied folder.
        Paster player(data);
        ASSERT_TRUE(StartInBook(player, 6));
        while (player.Book()->Map().ActiveStickers().size() > 1) ASSERT_TRUE(player.Paste());
        player.game.Seconds(1);
        const Belongings before = Belongings::Now();
        // Pastes the last sticker without a finger, so the finale begins at a known frame and the
        // snapshot above is the last one before it.
        ASSERT_TRUE(player.Book()->Map().TryDoAutoPaste());
        for (int frame = 0; frame < 1500 && !player.Book()->Hud().IsNextButtonShown(); ++frame) {
            player.game.Frames(1);
            const Belongings now = Belongings::Now();
            // True in the first frame after the last paste alone. Everything must be paid by then:
            // stickers, the finished book, stars, gems and rewards of levels, since a kill at any
            // later time must find nothing left to pay.
            if (!paid) {
                paid = now;
                EXPECT_EQ(now.pasted, 6);
                EXPECT_TRUE(now.isComplete);
                EXPECT_EQ(now.finishedBooks, 1);
                EXPECT_EQ(now.stars, before.stars + 6);
                EXPECT_GT(now.gems, before.gems);
                EXPECT_FALSE(now.hasRewardsLeft);
                // Copies what is on the disk while the game still runs, without giving it a chance
                // to save on exit. Overwriting is allowed in case the target already has files of
                // the same name.
                std::filesystem::copy(data.Path(), afterKill.Path(),
                                      std::filesystem::copy_options::recursive |
                                          std::filesystem::copy_options::overwrite_existing);
            }
            // The animations may show the rewards arriving for many more frames, but the stored
            // amounts must not change in any of them. A second payment fails here with its frame.
            ASSERT_EQ(now, *paid) << "frame " << frame;
            // Taps once in 60 frames, at frames 59, 119 and so on, to move past the pop-ups.
            if (frame % 60 == 59 && !player.game.Tap("No, thanks")) player.game.TapAt({540, 960});
        }
    }
    // Killed in the first frame of the finale, the player comes back and looks at the book again.
    Paster player(afterKill);
    ASSERT_TRUE(player.Start());
    // The new level may have opened an event that begins with a gift of energy.
    paid->energy = Belongings::Now().energy;
    EXPECT_EQ(Belongings::Now(), *paid);
    ASSERT_TRUE(OpenBook(player));
    player.game.Seconds(4);
    player.game.Picture("finished_book");
    EXPECT_TRUE(player.Book()->IsAllStickersPasted());
    EXPECT_FALSE(player.Book()->Hud().IsNextButtonShown());
    // Looking at a finished book again must not pay for it a second time.
    EXPECT_EQ(Belongings::Now(), *paid);
}

/// Where in the book's picture a point of the screen lies.
engine::Vec2 InPicture(engine::Vec2 screen) {
    // Converts from the screen to the world and then to the map's own space. If the picture
    // follows a finger, the point under that finger keeps its value, and if it stands still, a
    // fixed point of the screen does.
    return Paster::Book()->Map().GetNode().ToLocal(engine::View::ScreenToWorld(screen));
}
// Allows 0.01 on each axis for rounding, in the units of the picture and not in pixels.
void ExpectHeld(engine::Vec2 seen, engine::Vec2 held) {
    EXPECT_NEAR(seen.x, held.x, 0.01f);
    EXPECT_NEAR(seen.y, held.y, 0.01f);
}

TEST(Book, FingersHoldThePicture) {
    using namespace engine;
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    // No lesson stops the picture on its way.
    core::TutorConstants::SetStickerBookHardTutorComplete();
    // One sticker is collected for the last part, where a finger must have something to hold.
    Service<content::ILevelConfigsContainer>().GetRepository("big_safari").SetStickerOpened(3);
    ASSERT_TRUE(OpenBook(player, "big_safari", {}));
    player.game.Seconds(4);
    player.game.Picture("big_book");
    auto& game = player.game;

    // One moves it, ...
    Vec2 first{500, 800}, second{700, 900};
    const Vec2 held = InPicture(first);
    Input::PointerDown(1, first);
    game.Frames(2);
    for (int i = 0; i < 5; ++i) {
        // Moves the stored position and sends it in one step, so the next line asks about the
        // finger's new place. After five steps the finger has gone from (500, 800) to (560, 755).
        Input::PointerMove(1, first += Vec2(12, -9));
        game.Frames(1);
        ExpectHeld(InPicture(first), held);
    }
    // ... a second one joins in without a jump, and both together zoom, ...
    Input::PointerDown(2, second);
    game.Frames(2);
    ExpectHeld(InPicture(first), held);
    const Vec2 middle = InPicture((first + second) / 2.0f);
    // Remembers the camera's size and the fingers' distance before the zoom. The distance grows
    // from about 201.6 to 242.1 pixels, so the size must fall to about 0.83 of what it was:
    // fingers moving apart bring the picture closer.
    const float size = player.Book()->Camera().Camera().Size(), distance = glm::distance(first, second);
    Input::PointerMove(1, first += Vec2(-20, 10));
    Input::PointerMove(2, second += Vec2(30, 15));
    game.Frames(1);
    EXPECT_NEAR(player.Book()->Camera().Camera().Size(), size * distance / glm::distance(first, second),
                0.01f);
    ExpectHeld(InPicture((first + second) / 2.0f), middle);
    // ... and a third means something else.
    const Vec2 still = InPicture(first);
    Input::PointerDown(3, {300, 500});
    game.Frames(2);
    Input::PointerMove(3, {400, 700});
    game.Frames(2);
    ExpectHeld(InPicture(first), still);
    Input::PointerUp(3);
    // The finger that stays moves the map alone.
    Input::PointerUp(1);
    game.Frames(2);
    // The reference is taken anew after the first finger has left, because the remaining one takes
    // over from wherever the zoom has brought the picture.
    const Vec2 kept = InPicture(second);
    Input::PointerMove(2, second += Vec2(-15, 8));
    game.Frames(1);
    ExpectHeld(InPicture(second), kept);
    Input::PointerUp(2);
    game.Frames(2);

    // With a sticker in the hand nothing moves the picture.
    const Vec2 cell =
        View::WorldToScreen(player.Book()->GetStickersPair().sticker->GetNode().WorldRect().Center());
    // This point of the screen stays fixed for the rest of the test. The picture under it must be
    // the same after the second finger has moved and again after the wheel has turned.
    const Vec2 place{540, 700}, seen = InPicture(place);
    Input::PointerDown(1, cell);
    game.Frames(2);
    Input::PointerDown(2, place);
    Input::PointerMove(1, cell + Vec2(0, -500));
    game.Frames(2);
    Input::PointerMove(2, place + Vec2(90, 90));
    game.Frames(2);
    ExpectHeld(InPicture(place), seen);
    Input::PointerUp(1);
    Input::PointerUp(2);
    game.Frames(2);

    // The wheel turns about the pointer.
    Input::PointerMove(0, place);
    Input::Wheel(-1);
    game.Frames(1);
    ExpectHeld(InPicture(place), seen);
}

TEST(Book, AnEventsBookHasALongerEnd) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    // The flags ask for the longer finish animation, which the ordinary way of opening a book
    // doesn't request.
    ASSERT_TRUE(OpenBook(player, "story_ship", {.UseCoolFinishAnimation = true, .IsAdaptiveSize = true}));
    auto& map = player.Book()->Map();
    while (map.TryDoAutoPaste()) player.game.Seconds(0.25f);
    // Searches by name each time, because the view is added to the map for the cheering and is
    // gone afterwards. The two waits below check its arrival and its departure.
    auto isCheering = [&map] { return map.GetNode().Find("CoolFinishAnimationView") != nullptr; };
    ASSERT_TRUE(player.game.WaitFor(isCheering, 3));
    player.game.Seconds(1.7f);
    player.game.Picture("event_finale");
    EXPECT_TRUE(player.game.WaitFor([&] { return !isCheering(); }, 4)) << "the picture is seen again";
    ASSERT_TRUE(player.WatchFinale());
    player.game.Seconds(1);
    player.game.Picture("event_finale_end");

    // The finished picture is looked at closely.
    auto& camera = player.Book()->Camera().Camera();
    const float size = camera.Size();
    engine::Input::PointerDown(1, {440, 1000});
    engine::Input::PointerDown(2, {640, 1000});
    player.game.Frames(3);
    // The fingers go from 200 to 600 pixels apart. A zoom that follows them fully would bring the
    // size to a third, so less than half leaves room for a limit.
    engine::Input::PointerMove(1, {240, 1000});
    engine::Input::PointerMove(2, {840, 1000});
    player.game.Frames(3);
    engine::Input::PointerUp(1);
    engine::Input::PointerUp(2);
    player.game.Frames(3);
    EXPECT_LT(camera.Size(), size / 2);
    const engine::Vec2 place = camera.Position();
    player.game.Drag({540, 1000}, {440, 900});
    EXPECT_NE(camera.Position(), place);
}

TEST(Book, BoostersPasteAndShow) {
    TemporaryFolder data;
    ServeSettings(data, R"({"BoostersConfig": {"IsBoostersActiveInCore": "true", "IsHintActiveInCore": true,
        "IsAutoPasteActiveInCore": true}})");
    Paster player(data);
    ASSERT_TRUE(player.Start());
    auto& currencies = Service<economy::IMultiCurrencyStorage>();
    auto& hints = currencies.Get(economy::CurrencyType::StickerBookHint);
    auto& wands = currencies.Get(economy::CurrencyType::AutoPaste);
    // Adds the gap between the balance and the wanted amount: with no hints it adds 1, and with
    // one already there it adds nothing. The counts below need exactly one hint and two wands.
    hints.AddCurrency(1 - hints.CurrencyCount());
    wands.AddCurrency(2 - wands.CurrencyCount());
    Collect(5);
    ASSERT_TRUE(OpenBook(player));
    player.game.Seconds(2);
    player.game.Picture("hint_tutor");
    // The buttons are told apart by their order in the scene: the first is used as the hint and
    // the second as the wand. Swapping them in the layout would mix up the taps below.
    std::vector<book::HintButton*> buttons;
    player.Book()->GetNode().CollectInChildren(buttons);
    ASSERT_EQ(buttons.size(), 2u);
    // The lesson lets nothing but the hint be touched.
    EXPECT_FALSE(player.Paste());
    // Four quick taps may spend the single hint once. The rest must be ignored and not be taken
    // for a wish to buy more.
    for (int fast = 0; fast < 4; ++fast) player.game.Tap(buttons[0]->GetNode());
    EXPECT_EQ(hints.CurrencyCount(), 0);
    player.game.Seconds(1);
    EXPECT_FALSE(player.game.IsSeen("Hints")) << "nobody has asked for more";
    EXPECT_TRUE(player.Paste());
    player.game.Seconds(0.5f);

    hints.AddCurrency(1);
    // Three taps cost one wand, which goes on to paste the four stickers left. The hint is tapped
    // while it works and must remain unspent.
    for (int impatient = 0; impatient < 3; ++impatient) player.game.Tap(buttons[1]->GetNode());
    player.game.Tap(buttons[0]->GetNode());
    EXPECT_EQ(hints.CurrencyCount(), 1) << "the wand pastes what the hint would have shown";
    EXPECT_TRUE(player.game.WaitFor([] { return FirstBook().PastedStickersCount() == 5; }, 4));
    player.game.Seconds(0.5f);
    // All five collected stickers are pasted by now, so this tap has nothing to do and must leave
    // the second wand alone.
    player.game.Tap(buttons[1]->GetNode());
    EXPECT_EQ(wands.CurrencyCount(), 1) << "one for all of them, and none for nothing";
    // Takes the last wand away, so that the next tap meets an empty balance and opens the offer.
    // Buying there must bring exactly one.
    EXPECT_TRUE(wands.TryTakeCurrency(1, ""));
    player.game.Seconds(0.5f);
    player.game.Tap(buttons[1]->GetNode());
    player.game.Seconds(1);
    player.game.Picture("booster_offer");
    EXPECT_TRUE(player.game.IsSeen("Magic wand"));
    EXPECT_TRUE(player.game.Tap("50"));
    EXPECT_EQ(wands.CurrencyCount(), 1);
}

TEST(Book, AnAdThatWasSkippedKeepsNobodyOnTheBoard) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    Collect(2);
    // Replaces the screen that shows ads by one that ends each ad early at once, and keeps the
    // former for later. The screen is shared by the whole process, so it has to be put back at the
    // end of the test.
    const auto drawing = std::exchange(
        platform::LocalAds::Screen.Show,
        [](const platform::LocalAds::TestAd& ad) { ad.Ended(platform::LocalAds::End::ClosedEarly); });
    auto skipAd = [] { Service<config::IGameplayAccessController>().TryShowRewarded("hints", [](bool) {}); };
    // An ad is skipped on the board and another in the book, since either might leave something
    // behind that blocks the way home.
    skipAd();
    ASSERT_TRUE(OpenBook(player));
    skipAd();
    player.Book()->OnHomeButtonClicked.Raise();
    EXPECT_TRUE(player.Start());
    platform::LocalAds::Screen.Show = drawing;
}

TEST(Book, AWandGoesOnAfterTheGameWasClosed) {
    TemporaryFolder data;
    const core::StickerBookConfigurationFlags flags{.IsAutoPasteAvailable = true};
    // Lives outside the block, because the balance of the first run is compared with that of the
    // second.
    int had = 0;
    {
        Paster player(data);
        ASSERT_TRUE(player.Start());
        Collect(4);
        ASSERT_TRUE(OpenBook(player, FirstBook().Id(), flags));
        auto& wands = Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::AutoPaste);
        wands.AddCurrency(1);
        had = wands.CurrencyCount();
        player.game.Seconds(2);
        std::vector<book::HintButton*> buttons;
        player.Book()->GetNode().CollectInChildren(buttons);
        player.game.Tap(buttons[1]->GetNode());
        // After two frames the wand has pasted one sticker of four. The game ends in this state,
        // and the next one must paste the other three.
        player.game.Frames(2);
        ASSERT_EQ(FirstBook().PastedStickersCount(), 1);
    }
    Paster player(data);
    ASSERT_TRUE(player.Start());
    // The wand doesn't paste stickers that were collected later.
    Collect(5);
    ASSERT_TRUE(OpenBook(player, FirstBook().Id(), flags));
    player.game.Seconds(6);
    // Four and not five: the wand's stickers were fixed when it was used. The player pays for that
    // one use, and the stored list is empty once it has been worked off.
    EXPECT_EQ(FirstBook().PastedStickersCount(), 4);
    EXPECT_EQ(Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::AutoPaste).CurrencyCount(),
              had - 1);
    EXPECT_TRUE(FirstBook().WandStickers().empty());
}

TEST(Book, APastedStickerIsNoLongerInTheHand) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 1));
    player.game.Seconds(4);
    engine::Input::PointerDown(1,
                               engine::View::WorldToScreen(
                                   player.Book()->GetStickersPair().sticker->GetNode().WorldRect().Center()));
    player.game.Frames(3);
    engine::Node& hands = player.Book()->Pasting().GetNode();
    ASSERT_TRUE(hands.Find("Hand"));
    // Pastes the sticker with index 0, the very one under the finger, as it's the single one
    // collected. The hand must let go of it although the pointer is still down.
    ASSERT_TRUE(player.Book()->Map().TryDoAutoPaste(0));
    player.game.Frames(2);
    EXPECT_FALSE(hands.Find("Hand"));
    engine::Input::PointerUp(1);
}

/// Some players begin in the first book, which has no top bar then.
TEST(Book, ABookWithoutTopBarAlwaysHasAWayOut) {
    TemporaryFolder data;
    ServeSettings(data, R"({"OnboardingConfig": {"IsStartFromStickerBookABEnabled": true,
        "StartFromStickerBookABOpenedStickersCount": 6}})");
    {
        // Start isn't called here, because with these settings the game opens in the book and not
        // on the board.
        Paster player(data);
        ASSERT_TRUE(player.WaitForBook());
        while (player.Book()->Map().TryDoAutoPaste()) player.game.Frames(20);
    }
    Paster player(data);
    ASSERT_TRUE(player.Start()) << "a finished book is not entered again";
    EXPECT_TRUE(FirstBook().IsStickerBookComplete());
    EXPECT_EQ(frame::Constants::ActualNumberOfLevelsComplete(), 1);
    // Opened this way, a finished book still shows the button to go on, although the usual way of
    // opening one again doesn't.
    ASSERT_TRUE(OpenBook(player, FirstBook().Id(), {.DeactivateCorePopUpOnStart = true}));
    player.game.Seconds(2);
    EXPECT_TRUE(player.game.IsSeen("Next"));
}

TEST(Book, ForSomePlayersStickersPasteThemselves) {
    TemporaryFolder data;
    ServeSettings(data, StickersPasteThemselves);
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 4));
    // The controls are hidden while the stickers are being pasted and must return afterwards, as
    // the book isn't complete with 4 of 6.
    EXPECT_FALSE(player.Book()->Hud().GetNode().IsActive());
    EXPECT_FALSE(player.Paste()) << "the hands are tied meanwhile";
    EXPECT_TRUE(player.game.WaitFor([] { return FirstBook().PastedStickersCount() == 4; }, 10));
    player.game.Seconds(1);
    EXPECT_TRUE(player.Book()->Hud().GetNode().IsActive());
    EXPECT_TRUE(player.game.IsSeen("4/6"));
    EXPECT_FALSE(FirstBook().IsStickerBookComplete());
}

TEST(Book, WhoPastedAllTheyHaveIsShownTheWayOut) {
    for (const bool isAutoPaste : {false, true}) {
        SCOPED_TRACE(isAutoPaste);
        // Each pass has a folder of its own, so the progress and settings of one don't reach the
        // other.
        TemporaryFolder data;
        if (isAutoPaste) ServeSettings(data, StickersPasteThemselves);
        Paster player(data);
        ASSERT_TRUE(player.Start());
        Collect(2);
        ASSERT_TRUE(OpenBook(player, FirstBook().Id(), {.ShowBackIfNotHavePastedStickers = true}));
        while (player.Paste()) player.game.Seconds(0.3f);
        // With automatic pasting the loop above ends at once, since Paste is refused meanwhile.
        // This wait then covers the pasting itself as well as the button.
        EXPECT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen("Next"); }, 8));
        EXPECT_EQ(FirstBook().PastedStickersCount(), 2);
        player.game.Seconds(1);
        player.game.Picture("way_out");
    }
}

TEST(Book, LeavingWithAStickerInTheHandLosesNothing) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(StartInBook(player, 3));
    player.game.Seconds(4);
    ASSERT_TRUE(player.Paste());
    const engine::Vec2 cell =
        engine::View::WorldToScreen(player.Book()->GetStickersPair().sticker->GetNode().WorldRect().Center());
    engine::Input::PointerDown(2, cell);
    player.game.Frames(2);
    // Carries the held sticker off the screen with pointer 2, while the one pasted before may
    // still be moving.
    engine::Input::PointerMove(2, {1400, -300});
    player.game.Frames(10);
    // Tap the way back twice, while a sticker is still on its way onto the paper.
    constexpr engine::Vec2 Back{84, 1830};
    player.game.TapAt(Back);
    player.game.TapAt(Back);
    // Let go only after the way back has been tapped, so the release reaches a book that is being
    // left.
    engine::Input::PointerUp(2);
    ASSERT_TRUE(player.Start());
    ASSERT_TRUE(OpenBook(player));
    EXPECT_EQ(FirstBook().PastedStickersCount(), 1);
    // Sticker 0 was pasted and stays so. The one that was in the hand is offered again together
    // with the other.
    EXPECT_EQ(player.Book()->Palette().AvailableForPasteStickerIndexes(), (std::vector<int>{1, 2}));
}

TEST(Book, ItsRewardsAreCollectedWithOneTap) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    auto& popUps = Service<frame::IPopUpService>();
    int collected = 0;
    // Shows the pop-up directly from the board with the first book's rewards. The callback counts
    // its calls, so a second tap that collects again would make 2.
    popUps.GetPopUp<book::StickerBookRewardsPopUp>().ShowPopUp(
        Service<content::ILevelConfigsContainer>().GetInfo(FirstBook().Id())->RewardsForComplete,
        FirstBook().Id(), [&collected] { ++collected; });
    player.game.Seconds(1);
    player.game.Picture("book_rewards");
    player.game.Tap("Collect");
    player.game.Tap("Collect");
    player.game.Seconds(1);
    EXPECT_EQ(collected, 1);
    popUps.ShowPopUp<book::WinPopUp>();
    player.game.Seconds(1);
    player.game.Picture("win");
}

TEST(Book, OneThatIsOnTheDeviceOpensHoweverSlowThePhoneIs) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    frame::GameStateMachine::Instance().Enter(frame::StateName::stickerbook,
                                              core::StickerBookStatePayload{.StickerBookId = "workshop"});
    // Each frame takes half a minute.
    EXPECT_TRUE(player.game.WaitFor([] {
        // Lets half a minute of game time pass on each check, but just 10 milliseconds of real
        // time for work going on in the background. A time limit measured in game time would run
        // out long before the book is ready.
        engine::Time::Advance(30);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return Paster::Book() && !Paster::IsLoading();
    }));
    player.game.Seconds(1);
    EXPECT_FALSE(player.game.IsSeen("This book could not be opened. Try again?"));
}

TEST(Book, WithoutItsContentThePlayerTriesAgainOrGoesBack) {
    TemporaryFolder data;
    Paster player(data);
    ASSERT_TRUE(player.Start());
    core::StickerBookStatePayload visit{.StickerBookId = "no_such_book"};
    // The payload carries its own way out, here to the board. Answering No below must call it, or
    // Start would wait in vain.
    visit.OnBackButtonClickedCallback = [] {
        frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    };
    auto& noInternet = Service<frame::IPopUpService>().GetPopUp<ui::NoInternetPopUp>();
    // Puts up the general message before the visit, to check that it gives way to the book's own
    // question.
    noInternet.ShowCantLoadLevels();
    frame::GameStateMachine::Instance().Enter(frame::StateName::stickerbook, visit);
    ASSERT_TRUE(
        player.game.WaitFor([&] { return player.game.IsSeen("This book could not be opened. Try again?"); }));
    player.game.Seconds(1);
    EXPECT_FALSE(noInternet.IsOpen()) << "one message is enough";
    EXPECT_TRUE(player.game.Tap("No"));
    EXPECT_TRUE(player.Start());
}

}  // namespace
}  // namespace test

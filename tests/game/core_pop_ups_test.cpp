/*
 * Opens pop-ups over a sticker of a running game and checks what they do to the sticker, the gems
 * and the offer icons; the last test does the same for the tutorial mask. The fixture starts the
 * game and lets its board settle, then a test adds a fake component to a sticker and calls
 * TryInteract in place of a tap. Pop-ups work in game time, so some time has to run between an
 * action and the check of its result. Fake and pop-up meet in the fake's public fields, which the
 * tests both set and read.
 */
#include <gtest/gtest.h>

#include "board/groups.h"
#include "board/interactable.h"
#include "core/pop_ups/collect_reward_from_sticker_pop_up.h"
#include "core/pop_ups/info_pop_ups.h"
#include "core/pop_ups/interactable_system.h"
#include "core/pop_ups/open_bubble_pop_up.h"
#include "core/tutorials/maskable_tutor.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "engine/physics.h"
#include "engine/preferences.h"
#include "engine/view.h"
#include "frame/popups/pop_up_service.h"
#include "game/player.h"

using namespace engine;
using test::Player;

namespace {

// Keeps its state in public fields, so that a test can change it behind the pop-up's back. The 75
// seconds are seen as "01:15", and the price of 30 is also the text of the button that pays.
class Bubble : public board::StickerInBubble {
  public:
    bool IsHasBubble() const override { return hasBubble; }
    void SetBubble(bool has) override { hasBubble = has; }
    float BubbleTime() const override { return 75; }
    void SetBubbleTimerStopped(bool is) override { isStopped = is; }
    // Shares its flag with the stopped timer: isStopped tells that the time is held, not which of
    // the two calls held it.
    void SetBubbleTimerPaused(bool isPaused) override { isStopped = isPaused; }
    int OpenPrice() const override { return 30; }
    std::string BubbleAnalyticName() const override { return "test"; }
    services::Product GetProduct() const override { return {}; }
    bool hasBubble = true, isStopped = false;
};

class Reward : public board::ICollectableSticker {
  public:
    // Hands out a reference, so the info is a member and lives as long as the component.
    const board::CollectableStickerInfo& CollectableStickerInfo() const override { return info; }
    std::vector<Sprite> Stages() const override { return {}; }
    std::string ItemAnalyticName() const override { return "test"; }
    board::CollectableStickerInfo info{
        "Gem ball", "Merge for more gems", 2, {.Type = config::IAPPayoutType::hard_curr, .Amount = 7}};
};

class CorePopUps : public testing::Test {
  protected:
    // An ASSERT can't be used in a constructor, so a failed start is only recorded and the test
    // body still runs.
    CorePopUps() : player(data) {
        EXPECT_TRUE(player.Start());
        EXPECT_TRUE(player.Settle());
    }
    template <class T>
    T& PopUp() {
        return frame::Service<frame::IPopUpService>().GetPopUp<T>();
    }
    static economy::CurrencyRepository& Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    }
    // Takes the last sticker of the list at each call, so it names another one once that sticker
    // is gone. The board must not be empty.
    board::Sticker& AnySticker() { return *player.Stickers().back(); }

    // Declared before the player, which is built from it, and so destroyed after it.
    test::TemporaryFolder data;
    Player player;
};

}  // namespace

TEST_F(CorePopUps, TheFirstBubbleIsFreeAndLaterOnesCostGems) {
    auto& bubble = AnySticker().GetNode().Add<Bubble>();
    core::InteractableSystem::TryInteract(AnySticker());
    player.game.Seconds(0.5f);
    EXPECT_TRUE(bubble.isStopped);
    player.game.Picture("free_bubble");
    const int had = Gems().CurrencyCount();
    player.game.Tap("Free");
    EXPECT_FALSE(bubble.hasBubble);
    EXPECT_EQ(Gems().CurrencyCount(), had);

    // The first round can pay and the second can't. With all gems kept, the tap takes 30 and opens
    // the bubble; with 10 left, both the gems and the bubble stay. This needs at least 40 gems at
    // the start.
    for (int gems : {had, 10}) {
        player.game.Seconds(1);
        Gems().TryTakeCurrency(Gems().CurrencyCount() - gems);
        bubble.hasBubble = true;
        core::InteractableSystem::TryInteract(AnySticker());
        player.game.Seconds(0.5f);
        EXPECT_TRUE(player.game.IsSeen("01:15"));
        EXPECT_FALSE(bubble.isStopped) << "it isn't free any more";
        player.game.Picture("bubble_" + std::to_string(gems));
        player.game.Tap("30");
        EXPECT_EQ(bubble.hasBubble, gems < 30);
        EXPECT_EQ(Gems().CurrencyCount(), gems < 30 ? gems : gems - 30);
    }
    EXPECT_TRUE(player.game.IsSeen("Not enough gems..."));
}

TEST_F(CorePopUps, ARewardIsPaidOnceAndItsStickerGoes) {
    // Held by reference, because AnySticker would find another one after the collecting. It must
    // not be touched after the tap on "Collect".
    board::Sticker& sticker = AnySticker();
    sticker.GetNode().Add<Reward>();
    const size_t lay = player.Stickers().size();
    const int had = Gems().CurrencyCount();
    core::InteractableSystem::TryInteract(sticker);
    player.game.Seconds(0.5f);
    EXPECT_TRUE(player.game.IsSeen("Gem ball(2lvl)"));
    player.game.Picture("reward");
    player.game.Tap("Collect");
    player.game.Seconds(0.5f);
    EXPECT_EQ(Gems().CurrencyCount(), had + 7);
    EXPECT_EQ(player.Stickers().size(), lay - 1);
    EXPECT_FALSE(PopUp<core::CollectRewardFromStickerPopUp>().IsOpen());
    // The storage has the new sum at once, while the bar may still be counting up to it, so this
    // waits.
    EXPECT_TRUE(player.game.WaitFor([&] { return player.game.IsSeen(std::to_string(had + 7)); }))
        << "on the bar";
}

TEST_F(CorePopUps, ABubbleStaysOnTheScreen) {
    auto& bubble = AnySticker().GetNode().Add<Bubble>();
    // Without its body the sticker stays where the test puts it and doesn't fall on while the
    // pop-up is open.
    AnySticker().Body().SetEnabled(false);
    const Box screen = View::World();
    // The middle, both side edges and a low place. Each has its own height, which also names its
    // picture.
    for (Vec2 place : {Vec2(0, 0), {screen.min.x + 0.3f, 2}, {screen.max.x - 0.3f, 4}, {-1, -4}}) {
        AnySticker().GetNode().SetWorldPosition(place);
        bubble.hasBubble = true;
        core::InteractableSystem::TryInteract(AnySticker());
        player.game.Seconds(0.6f);
        player.game.Picture(fmt::format("bubble_at_{}", place.y));
        const Box paper = PopUp<core::OpenBubblePopUp>().GetNode().Find("Anchor/Upright")->WorldRect();
        EXPECT_TRUE(screen.Contains(paper.min) && screen.Contains(paper.max)) << place.y;
        // Compares two truths: at a height of 2 the paper's centre must be higher than the
        // sticker, and at 4 it must not be.
        EXPECT_EQ(paper.Center().y > place.y, place.y < 3) << "above the sticker, unless that is at the top";
        PopUp<core::OpenBubblePopUp>().HidePopUp();
        player.game.Seconds(0.4f);
    }
}

TEST_F(CorePopUps, ABubbleHidesTheOfferThatItCutsIntoUntilItCloses) {
    // Stars and offers are set before UpdateOfferIcons, which makes the icons from what is there
    // when it is called.
    frame::SavedIntWrapper("player_info_stars") = 100;
    frame::Service<economy::IIAPService>().ActivateAllOffers();
    auto& slots = *Stage::Scene().GetInChildren<live::IconSlotService>();
    slots.UpdateOfferIcons();
    ASSERT_FALSE(slots.OfferFaces().empty());
    const Ref<Node> offer = slots.OfferFaces().front();
    // Measured while the icon is still shown; the later places are chosen from it.
    const Vec2 icon = offer->WorldRect().Center();
    AnySticker().GetNode().Add<Bubble>();
    AnySticker().Body().SetEnabled(false);
    auto openAt = [&](Vec2 place) {
        AnySticker().GetNode().SetWorldPosition(place);
        core::InteractableSystem::TryInteract(AnySticker());
        player.game.Seconds(0.5f);
    };
    auto close = [&] {
        PopUp<core::OpenBubblePopUp>().HidePopUp();
        player.game.Seconds(0.5f);
    };
    // Beside the icon and a little lower, near enough for the paper to cut into it.
    openAt(icon - Vec2(1.5f, 1));
    player.game.Picture("bubble_over_offer");
    EXPECT_FALSE(offer->IsActive());
    std::vector<Body*> walls;
    // The hidden icon still has its wall. Without it stickers could roll into the gap and lie
    // under the icon when it comes back.
    EXPECT_GT(Physics::OverlapPoint(icon, board::Groups::Walls, walls), 0) << "nothing falls into its place";
    close();
    EXPECT_TRUE(offer->IsActive());

    openAt({-2, -3.5f});
    EXPECT_TRUE(offer->IsActive());
    // Only errors from here on count. The icons are replaced while the bubble is open, so closing
    // it must cope with icons that it didn't meet when it opened.
    const int errors = log::ErrorCount();
    slots.UpdateOfferIcons();
    player.game.Frames(1);
    close();
    EXPECT_EQ(log::ErrorCount(), errors) << "the icons were made anew meanwhile";
}

TEST_F(CorePopUps, ABubbleOverAStickerGoesWithIt) {
    auto& bubble = AnySticker().GetNode().Add<Bubble>();
    core::InteractableSystem::TryInteract(AnySticker());
    player.game.Seconds(0.5f);
    EXPECT_TRUE(PopUp<core::OpenBubblePopUp>().IsOpen());
    // Nobody tells the pop-up about this change; it has to notice by itself within the next half
    // second.
    bubble.hasBubble = false;
    player.game.Seconds(0.5f);
    EXPECT_FALSE(PopUp<core::OpenBubblePopUp>().IsOpen());
}

TEST_F(CorePopUps, AMaskLetsFingersThroughItsWindowOnly) {
    auto& tutor = core::MaskableTutor::Create(player.Scene().GetNode());
    Node& card = player.FirstEmitter().GetNode();
    const size_t lay = player.Stickers().size();
    // A window of no size covers the card as well, so the tap below brings no sticker.
    tutor.ShowSmartMask(card, {0, 0}, true);
    player.game.Tap(card);
    EXPECT_EQ(player.Stickers().size(), lay);

    tutor.ShowSmartClickHint(card);
    tutor.ShowSmartMask(card, card.Size() + Vec2(30), false);
    player.game.Seconds(0.3f);
    player.game.Picture("mask");
    // This tap falls outside the window and must be swallowed; the one on the card gets through
    // and adds exactly one sticker.
    player.game.TapAt({900, 120});
    player.game.Tap(card);
    EXPECT_EQ(player.Stickers().size(), lay + 1);

    // No target means the end of the hint, which takes the mask away along with the finger.
    tutor.ShowSmartClickHint(nullptr);
    EXPECT_FALSE(tutor.Mask().IsMaskShown());
    EXPECT_FALSE(tutor.Finger().IsShown());
}

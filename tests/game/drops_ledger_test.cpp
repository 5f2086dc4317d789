/*
 * Plays a long random game and keeps accounts beside it. Each deed changes the game and books in
 * the Ledger what should come of it, while handlers on the board and the reward window book what
 * the game does by itself. Check then compares the ledger with the board, the waiting items and
 * the gems. A deed books its change without letting the game run in between, so that a death finds
 * both done or neither. Balls and stickers are counted in pieces of the first stage, which merging
 * doesn't change.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include "board/drops/bubble.h"
#include "board/drops/collectables.h"
#include "board/drops/custom_emitter.h"
#include "board/drops/delivery_stickers.h"
#include "board/drops/droppable_items.h"
#include "board/drops/pinata.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_rewards_pop_up.h"
#include "core/deliveries/delivery_skins.h"
#include "core/deliveries/delivery_view.h"
#include "core/pop_ups/collect_reward_from_sticker_pop_up.h"
#include "core/pop_ups/interactable_system.h"
#include "core/pop_ups/open_bubble_pop_up.h"
#include "core/tutorials/tutor_constants.h"
#include "economy/chests_config.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards_service.h"
#include "engine/preferences.h"
#include "game/mortal_player.h"
#include "profile/player_info_provider.h"

using namespace engine;
using board::DeliveryState;
using board::Sticker;
using economy::IAPPayoutType;
using frame::SavedIntWrapper;
using frame::Service;
using test::Player;

namespace {

/// The amounts that should exist. They are stored together with the game, so that both remember the same when
/// the phone dies.
struct Ledger {
    SavedIntWrapper gems{"ledger_gems"};
    // Two balls of one stage merge into one of the next, so a ball with stage index n counts as 2
    // to the power of n. Two with index 1 make 2 + 2, and the one with index 2 that they become
    // makes 4.
    SavedIntWrapper energyBalls{"ledger_energy"}, gemBalls{"ledger_hard"};  ///< In balls of the first stage.
    SavedIntWrapper pinatas{"ledger_pinatas"}, bats{"ledger_bats"};
    // Not lowered when a delivery leaves: Check compares it with the items ready to send plus the
    // deliveries made.
    SavedIntWrapper items{"ledger_items"};  ///< Finished for the van, ever.
    // In stickers of the first stage: on the board, and those that the van has brought and that are still to
    // fall onto it.
    SavedIntWrapper ofBooks{"ledger_books"}, ofDelivery{"ledger_delivery"};
};

// The wrapper stands for a stored value, so it can be assigned to although it is const. A negative
// amount books a loss.
void Add(const SavedIntWrapper& value, int amount) {
    value = value + amount;
}

/// Does everything that can be done with what falls onto the board, in any order.
class DropsLedger : public test::MortalPlayer {
  public:
    // A beginner first plays in a scope of its own, which ends before Start opens the same folder
    // for the real run.
    DropsLedger() {
        {
            Player beginner(data);
            EXPECT_TRUE(beginner.Start());
            // The stars and the flags below put the player past the first lessons, so that these
            // don't get in the way of random deeds.
            Service<profile::IPlayerInfoProvider>().AddStars(100);
            core::TutorConstants::SetMergeHardTutorComplete();
            Preferences::SetInt("delivery_hard_tutor_complete", 1);
            Preferences::SetInt("delivery_is_info_show", 1);
            // The first bubble is free. With one already counted, each bubble costs its price, as
            // OpenBubble books it.
            Preferences::SetInt("NumberOfBubblesCollectedKey", 1);
            beginner.game.Seconds(1);
        }
        Start();
        // Whatever the first day has brought is not counted.
        player->game.Seconds(2);
        // The ledger begins with no pinatas and no bats, so any that are already there have to go.
        for (const auto* kind : {&board::PinataKeySticker, &board::OpenableChestSticker})
            for (Sticker* sticker : Board().Stickers().GetStickers(*kind)) sticker->DestroySticker();
        // Without this wait a death soon after could bring the removed pinatas back from an older
        // save.
        EXPECT_TRUE(player->game.WaitFor([this] { return Board().IsStored(); }));
        // Overwrites whatever the handlers have booked since Start. The balls and items are not
        // set here and begin at zero.
        ledger.gems = Gems();
        ledger.ofBooks = OfBooks(false);
        player->game.Frames(1);
    }

    // Runs after each death too. The board is a new one then, so the handlers have to be put on it
    // again.
    void Start() override {
        MortalPlayer::Start();
        // A sticker with stage index 2 adds 4. Those of a delivery are left out, because they were
        // booked when their reward was taken.
        Board().Events.OnStickerSpawn.SubscribeForever([this](Sticker& sticker) {
            if (!IsOfDelivery(sticker)) Add(ledger.ofBooks, 1 << sticker.CurrentStageIndex());
        });
        // All its copies go with it.
        Board().Events.OnCollect.SubscribeForever([this](Sticker& collected) {
            // Reads the stages from the board, so it relies on the copies still lying there when
            // the event comes. Copies with the indexes 0, 1 and 3 take away 1 + 2 + 8 = 11.
            for (Sticker* copy : Board().Stickers().GetStickers(collected.StickerBookId()))
                if (copy->StickerIndex() == collected.StickerIndex())
                    Add(IsOfDelivery(collected) ? ledger.ofDelivery : ledger.ofBooks,
                        -(1 << copy->CurrentStageIndex()));
        });
        // Books delivery rewards at the moment they are taken, whichever way the window was
        // opened.
        taken = Rewards().OnTakeRewards.Subscribe(
            [this](const core::DeliveryRewards& rewards) { Expect(rewards); });
    }
    void Stop() override {
        // Lets go of the reward window before the game that holds it ends.
        taken = {};
        MortalPlayer::Stop();
    }

    /// Adds expected rewards to the ledger.
    void Expect(const economy::Payouts& payouts) {
        for (const auto& payout : payouts) {
            if (payout.Type == IAPPayoutType::hard_curr) Add(ledger.gems, payout.Amount);
            // Payouts other than gems and droppable items are not tracked.
            if (payout.Type != IAPPayoutType::droppable_item) continue;
            if (payout.Id == "pinata_key" || payout.Id == "pinata_chest")
                Add(payout.Id == "pinata_key" ? ledger.bats : ledger.pinatas, payout.Amount);
            else
                Add(payout.Id.starts_with("energy") ? ledger.energyBalls : ledger.gemBalls,
                    payout.Amount << (payout.Id.back() - '1'));
        }
    }

    void Expect(const core::DeliveryRewards& rewards) {
        // Booked in full although the stickers fall later; Check adds those still to come to those
        // on the board.
        Add(ledger.ofDelivery, rewards.StickersCount);
        Expect(rewards.Payouts);
    }

    // --- What can be done ---

    void Grant(const economy::Payouts& payouts) {
        // Booking and paying follow each other with no game time between them.
        Expect(payouts);
        economy::Rewards().HandlePayouts(payouts);
    }
    // Books nothing itself, as the handler for spawned stickers does it.
    void Emit() { player->FirstEmitter().Model().HandleClickForEmit(); }
    void GrantBall() {
        constexpr int Balls = 10;
        const auto& names = board::DroppableItemsStorage::Names();
        // The first ten names have to be balls, or Expect would book them wrongly.
        Grant({{IAPPayoutType::droppable_item, 1, names[size_t(random.Range(0, Balls))]}});
    }
    void GrantPinata() {
        // One of each, so that HitPinata can find a pair.
        Grant({{IAPPayoutType::droppable_item, 1, "pinata_chest"},
               {IAPPayoutType::droppable_item, 1, "pinata_key"}});
    }
    void SpawnBubble() {
        const int stage = random.Range(2, 5);
        const bool isEnergy = random.Range(0, 2) == 0;
        const std::string id = std::string(isEnergy ? "bubble_energy_ball_" : "bubble_hard_ball_");
        // Booked only if the ball really came, since the emitter can refuse. Stage 3 adds 1 << 2 =
        // 4, and being in a bubble makes no difference.
        if (player->Scene().CustomEmitter().TrySpawn(id + std::to_string(stage), {1, 0}))
            Add(isEnergy ? ledger.energyBalls : ledger.gemBalls, 1 << (stage - 1));
    }
    void SpawnItem() {
        // Not booked here: an item counts only when its last merge finishes it.
        player->Scene().CustomEmitter().TrySpawn(random.Range(0, 3) ? "delivery" : "bubble_delivery_2",
                                                 {1, 0});
    }
    void Merge() {
        // Without a pair the first pointer is null and the deed does nothing.
        auto [first, second] = Board().Stickers().TryFindMerge();
        if (!first) return;
        // Worked out before the merge changes the stages. If the highest index is 3, two items
        // with index 2 finish one.
        const bool finishes =
            board::IsDeliveryItem(first->Kind()) && first->CurrentStageIndex() + 1 == first->MaxStageIndex();
        if (finishes && Deliveries().IsReady()) Add(ledger.items, 1);
        first->TryMerge(*second);
    }
    void Collect() {
        const bool isEnergy = random.Range(0, 2) == 0;
        const auto balls = Board().Stickers().GetStickers(isEnergy ? board::EnergyBall : board::HardBall);
        // On an overcrowded board some are still to come back after the start.
        if (balls.empty() || !balls.front()->GetNode().IsActive()) return;
        // Read before time passes, because the ball may be gone by the time it is booked.
        const int stage = balls.front()->CurrentStageIndex();
        core::InteractableSystem::TryInteract(*balls.front());
        Live(random.Range(0, 3));
        // The window may not be there after a random wait; then nothing is collected and nothing
        // booked.
        if (!player->game.IsSeen("Collect")) return;
        // The ball leaves the ledger with its full weight, so one with index 3 takes 8. Only a gem
        // ball also pays gems, by the amount for its stage.
        Add(isEnergy ? ledger.energyBalls : ledger.gemBalls, -(1 << stage));
        if (!isEnergy) Add(ledger.gems, board::HardBalls.Stages[size_t(stage)].Amount);
        Press<core::CollectRewardFromStickerPopUp>("Collect");
    }
    void OpenBubble() {
        for (const auto* kind :
             {&board::EnergyBallInBubble, &board::HardBallInBubble, &board::DeliveryStickerInBubble})
            for (Sticker* sticker : Board().Stickers().GetStickers(*kind)) {
                auto& bubble = *sticker->GetNode().Get<board::Bubble>();
                // An opened bubble keeps its sticker kind, so the kind alone doesn't tell whether
                // there is still something to open.
                if (!bubble.IsHasBubble()) continue;
                core::InteractableSystem::TryInteract(*sticker);
                Live(random.Range(1, 3));
                const int price = bubble.OpenPrice();
                // Too few gems end the deed with the window left open and nothing booked.
                if (Gems() < price) return;
                Add(ledger.gems, -price);
                // Opens one bubble at most per deed. The price is also the text of the button.
                return Press<core::OpenBubblePopUp>(std::to_string(price));
            }
    }
    void HitPinata() {
        const auto pinatas = Board().Stickers().GetStickers(board::OpenableChestSticker);
        const auto bats = Board().Stickers().GetStickers(board::PinataKeySticker);
        if (pinatas.empty() || bats.empty()) return;
        // Which chest it is stands only in the sticker's save, so the id is read from there to
        // find the payouts it should give.
        const std::string save = *board::OpenableChestSticker.GetUniqueSavesJson(*pinatas.front());
        const std::string id = frame::Json::parse(save)["ChestId"];
        const auto* chest = config::GetConfig<economy::ChestsConfig>()->TryGetChestConfig(id);
        // The contents are booked before the hit, which pays them out. One pinata and one bat are
        // used up by it.
        Expect({chest->IAPPayouts.begin(), chest->IAPPayouts.end()});
        Add(ledger.pinatas, -1);
        Add(ledger.bats, -1);
        EXPECT_TRUE(pinatas.front()->TryMerge(*bats.front()));
    }
    void Deliver() {
        core::DeliveryView& view = Deliveries().View();
        // Moves the delivery on by one step, whichever it is waiting for, so a whole delivery
        // takes several of these deeds. The view's events are raised directly in place of taps.
        switch (Deliveries().DeliveryState()) {
            case DeliveryState::ReadyToSend:
                return view.OnSendButtonClicked.Raise();
            case DeliveryState::InProgress:
                return view.OnSpeedUpForFreeButtonClicked.Raise();
            case DeliveryState::ReadyToTakeReward:
                return Take();
            case DeliveryState::ReadyToPlay:
                // Its picture is pasted, and the next delivery takes its place.
                content::StickerBookRepository("delivery_flowers").ClearAll();
                // Nothing of the old delivery may be left, neither on the board nor still to fall,
                // so the ledger starts again from zero.
                ledger.ofDelivery = 0;
                Preferences::Delete("delivery_stickers_to_give");
                // One frame with the cleared progress before the death, after which the game has
                // to come up with the next delivery.
                player->game.Frames(1);
                return Die();
            default:
                return;
        }
    }
    void Take() {
        constexpr int Price = 10;
        // Either the delivery's own rewards or a window with made-up ones, which can also be paid
        // for.
        if (random.Range(0, 2) == 0) {
            Deliveries().View().OnTakeRewardsClicked.Raise();
        } else {
            const core::DeliveryRewards rewards{random.Range(1, 4), {{IAPPayoutType::hard_curr, 3}}};
            Rewards().ShowPopUp(core::GetDeliverySkin(0), "", rewards, Price);
            Live(random.Range(1, 30));
            if (Gems() >= Price) {
                Add(ledger.gems, -Price);
                // This booking belongs to the payment alone. What is taken afterwards is booked
                // through OnTakeRewards.
                Expect(rewards);
                Press<core::DeliveryRewardsPopUp>(std::to_string(Price));
            }
        }
        // A wait of random length lets the taking meet the window at different moments of its
        // course.
        Live(random.Range(1, 200));
        // The button has one of two texts. Whether the window is open is asked before each, so
        // nothing is pressed once the first has closed it.
        for (const char* text : {"Take!", "Take"})
            if (Rewards().IsOpen()) Press<core::DeliveryRewardsPopUp>(text);
    }

    // --- What is there ---

    core::DeliveryEngine& Deliveries() {
        // Looked up at each call, because a death replaces the scene and everything in it.
        return *player->Scene().GetNode().GetInChildren<core::DeliveryEngine>();
    }
    core::DeliveryRewardsPopUp& Rewards() {
        return Service<frame::IPopUpService>().GetPopUp<core::DeliveryRewardsPopUp>();
    }
    board::Board& Board() { return player->Board(); }
    // Adds up the balls lying free, those in bubbles and those waiting in the storage. Stages are
    // indexes from 0 on the board and numbers from 1 in the ids: index 2 and "energy_ball_3" both
    // weigh 4.
    int Balls(const board::StickerKind& free, const board::StickerKind& inBubble, const std::string& id) {
        int units = 0;
        for (const auto* kind : {&free, &inBubble})
            for (const Sticker* ball : Board().Stickers().GetStickers(*kind))
                units += 1 << ball->CurrentStageIndex();
        for (int stage = 1; stage <= 5; ++stage)
            units += board::DroppableItemsStorage().GetCount(id + std::to_string(stage)) << (stage - 1);
        return units;
    }
    static bool IsOfDelivery(const Sticker& sticker) { return sticker.TemplateId() == "delivery"; }
    int OfBooks(bool isOfDelivery) {
        int units = 0;
        // Balls, pinatas and other things from the custom emitter are not stickers of a book and
        // are left out.
        for (const Sticker* sticker : player->Stickers())
            if (sticker->StickerBookId() != board::CustomEmitterId && IsOfDelivery(*sticker) == isOfDelivery)
                units += 1 << sticker->CurrentStageIndex();
        return units;
    }
    int Count(const board::StickerKind& kind, const char* id) {
        return int(Board().Stickers().GetStickers(kind).size()) + board::DroppableItemsStorage().GetCount(id);
    }
    void Check(const char* what) {
        // Names the deed in each failure below, since the same comparisons run for all of them.
        SCOPED_TRACE(what);
        const board::DeliveryGlobalRepository deliveries;
        EXPECT_EQ(Gems(), ledger.gems);
        EXPECT_EQ(Balls(board::EnergyBall, board::EnergyBallInBubble, "energy_ball_"), ledger.energyBalls);
        EXPECT_EQ(Balls(board::HardBall, board::HardBallInBubble, "hard_ball_"), ledger.gemBalls);
        EXPECT_EQ(OfBooks(false), ledger.ofBooks);
        EXPECT_EQ(Count(board::OpenableChestSticker, "pinata_chest"), ledger.pinatas);
        EXPECT_EQ(Count(board::PinataKeySticker, "pinata_key"), ledger.bats);
        EXPECT_EQ(deliveries.ReadyToSendCount() + deliveries.DeliveriesCount(), ledger.items);
        // A book without further stickers owes none.
        const int ofDelivery = OfBooks(true) + Preferences::GetInt("delivery_stickers_to_give");
        // The ledger takes over the game's own number here, so the next line can't fail in this
        // case and later bookings go on from it.
        if (!Deliveries().IsWantingItems()) ledger.ofDelivery = ofDelivery;
        EXPECT_EQ(ofDelivery, ledger.ofDelivery);
    }

    Connection taken;
    Ledger ledger;
};

TEST_F(DropsLedger, NothingIsLostAndNothingPaidTwice) {
    // The variable only has to exist; its value isn't read.
    const int turns = std::getenv("STICKERLOOM_LONG") ? 10000 : 250;
    using Deed = void (DropsLedger::*)();
    // A deed that is listed several times comes up more often: merging holds 3 of the 16 places,
    // so the board doesn't just fill up.
    constexpr std::pair<const char*, Deed> deeds[] = {
        {"emit", &DropsLedger::Emit},          {"emit", &DropsLedger::Emit},
        {"grant", &DropsLedger::GrantBall},    {"pinata", &DropsLedger::GrantPinata},
        {"bubble", &DropsLedger::SpawnBubble}, {"item", &DropsLedger::SpawnItem},
        {"item", &DropsLedger::SpawnItem},     {"merge", &DropsLedger::Merge},
        {"merge", &DropsLedger::Merge},        {"merge", &DropsLedger::Merge},
        {"collect", &DropsLedger::Collect},    {"collect", &DropsLedger::Collect},
        {"open", &DropsLedger::OpenBubble},    {"hit", &DropsLedger::HitPinata},
        {"deliver", &DropsLedger::Deliver},    {"deliver", &DropsLedger::Deliver}};
    // Check compares everything after a deed, so a difference shows up close to what caused it.
    Play(turns, 600, deeds, [this](const char* deed) { Check(deed); });
}

}  // namespace

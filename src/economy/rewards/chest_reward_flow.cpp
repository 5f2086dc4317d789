/*
 * Opens the chests of one payout in turn on a shared view. Show works out what is inside, hands
 * each chest to the view together with a `take` callback, and waits until the rewards are taken or
 * the view has closed. A Round carries the answer from that callback to the waiting routine.
 */
#include "economy/rewards/chest_reward_flow.h"

#include <algorithm>

#include "config/remote_settings.h"
#include "economy/chests_config.h"
#include "economy/rewards/currency_reward_chest_view.h"
#include "economy/rewards_service.h"

namespace economy {

using namespace engine;
using frame::Service;

namespace {

/// One chest, until its rewards are taken.
struct Round {
    /// Returns whether the view stays open for the next chest.
    bool Take(const Payouts& payouts) {
        // Must come before the question below: the callback may queue a chest from inside this
        // one, and the view should stay open for it.
        onRewardsTaken(payouts);
        return isStaying = hasMoreChests || isNextPayoutChest();
    }
    std::function<bool()> isNextPayoutChest;
    std::function<void(const Payouts&)> onRewardsTaken;
    bool hasMoreChests = false, isStaying = false;
};

}  // namespace

ChestRewardFlow& ChestRewardFlow::Build(Node& parent) {
    Node& root = parent.AddChild("Chest", Place::Fill(), false);
    auto& flow = root.Add<ChestRewardFlow>();
    flow._chestVisualRoot = root;
    flow._rewardView = CurrencyRewardChestView::Build(root);
    return flow;
}

bool ChestRewardFlow::IsOpen() const {
    return _rewardView->IsOpen();
}

void ChestRewardFlow::Hide() {
    _chestVisualRoot->SetActive(false);
    _rewardView->GetNode().SetActive(false);
}

Routine ChestRewardFlow::Show(Request request) {
    // Points into `request`, which the coroutine owns, so it stays valid across the waiting.
    const IAPPayout& chest = request.ChestPayout;
    auto& opened = request.OpenedChests;
    // Read the configuration anew each time: the amounts must be those that were granted.
    auto chests = config::GetConfig<ChestsConfig>();
    const auto* config = std::ranges::count(opened, chest.Id) ? nullptr : chests->TryGetChestConfig(chest.Id);
    if (!config || chest.Amount <= 0) {
        // The view may have stayed open after the last chest.
        Hide();
        co_return;
    }
    opened.push_back(chest.Id);
    Payouts payouts;
    // Leaves out chests that are already open around this one, and this one itself. Otherwise A
    // with B inside and A inside that would never end.
    for (const auto& inside : config->IAPPayouts)
        if (inside.Type != IAPPayoutType::chest || !std::ranges::count(opened, inside.Id))
            payouts.push_back(inside);
    Sprite sprite = Rewards().GetSprite(chest);

    // An amount of 3 counts 2, 1, 0, so the last round has no more chests. Chests beyond
    // MostChests are not shown.
    for (int left = std::min(chest.Amount, MostChests) - 1; left >= 0; --left) {
        auto round =
            std::make_shared<Round>(Round{request.IsNextPayoutChest, request.OnRewardsTaken, left > 0});
        _chestVisualRoot->SetActive(true);
        auto take = [round](const Payouts& taken) { return round->Take(taken); };
        _rewardView->ShowChest(payouts, sprite, config->Skin, take, request.Placement);
        auto isOver = [this, round] { return round->isStaying || !_rewardView->IsOpen(); };
        co_await Until(isOver);
        if (!round->isStaying) Hide();
    }
}

}  // namespace economy

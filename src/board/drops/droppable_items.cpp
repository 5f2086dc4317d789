/*
 * Keeps rewards in a saved list until a stored board takes them. Enqueue puts items in and raises
 * OnItemAdded, on which DroppableItemsAutoSpawner takes them out one by one with TryDequeue and
 * hands them to the emitter. Storages are made wherever one is needed; they meet in the same save
 * key and the same static signal. PutBack raises no signal, so refused items don't start the
 * spawner again.
 */
#include "board/drops/droppable_items.h"

#include <strings.h>

#include <algorithm>

#include "board/drops/custom_emitter.h"
#include "economy/currency/payout_handler.h"
#include "engine/log.h"

namespace board {

namespace {

/// Rewards may write an id in capital or small letters; the board needs its own spelling. An unknown id stays
/// as it is.
std::string ProperName(const std::string& droppableId) {
    for (const std::string& name : DroppableItemsStorage::Names())
        if (!strcasecmp(name.c_str(), droppableId.c_str())) return name;
    return droppableId;
}

}  // namespace

const std::vector<std::string>& DroppableItemsStorage::Names() {
    static const std::vector<std::string> names = CustomEmitter::RewardIds();
    return names;
}

engine::Signal<>& DroppableItemsStorage::OnItemAdded() {
    static engine::Signal<> signal;
    return signal;
}

void DroppableItemsStorage::Enqueue(const std::string& droppableId, int count) const {
    constexpr int Most = 1000;
    // The inner max keeps the upper bound from falling below 0, which clamp doesn't allow. With
    // 990 waiting and a count of 50 only 10 are added; a negative count adds none.
    const int room = std::clamp(count, 0, std::max(Most - QueueCount(), 0));
    if (room == 0) return;
    PutBack(std::vector<std::string>(size_t(room), droppableId));
    OnItemAdded().Raise();
}

std::optional<std::string> DroppableItemsStorage::TryDequeue() const {
    SaveData waiting = _saved.Value();
    auto& list = waiting.DroppableList;
    if (list.empty()) return {};
    std::string next = std::move(list.front());
    list.erase(list.begin());
    _saved.SetValue(waiting);
    return next;
}

void DroppableItemsStorage::PutBack(std::vector<std::string> droppableIds) const {
    SaveData waiting = _saved.Value();
    // The waiting items are moved behind the given ones: [a, b] put back onto [c] gives [a, b, c].
    // Enqueue uses it too, and so new items go ahead of older ones.
    std::ranges::move(waiting.DroppableList, std::back_inserter(droppableIds));
    waiting.DroppableList = std::move(droppableIds);
    _saved.SetValue(waiting);
}

void DroppableItemsStorage::TakeFrom(const std::string& boardSaveKey) const {
    std::vector<std::string> ids;
    for (const auto& ball : ActiveStickersSaver(boardSaveKey).TakeOut([](const ActiveStickerInfo& sticker) {
             return !CustomEmitter::RewardId(sticker).empty();
         }))
        ids.push_back(CustomEmitter::RewardId(ball));
    if (!ids.empty()) PutBack(std::move(ids));
}

int DroppableItemsStorage::GetCount(const std::string& droppableId) const {
    return int(std::ranges::count(_saved.Value().DroppableList, droppableId));
}

void GrantDroppableItems(economy::PayoutHandler& payouts) {
    auto& kind = payouts[economy::IAPPayoutType::droppable_item];
    kind.Grant = [](const economy::IAPPayout& payout, const std::string&) {
        auto isNamed = [&](const std::string& name) { return !strcasecmp(name.c_str(), payout.Id.c_str()); };
        // An unknown id is stopped here, since the spawner would only refuse it and put it back
        // each time.
        if (!std::ranges::any_of(DroppableItemsStorage::Names(), isNamed))
            return engine::log::Error("no droppable item is named {}: the reward is lost", payout.Id);
        DroppableItemsStorage().Enqueue(payout.Id, payout.Amount);
    };
    kind.GetAmount = [] { return DroppableItemsStorage().QueueCount(); };
    kind.GetIds = DroppableItemsStorage::Names;
}

void DroppableItemsAutoSpawner::OnCreated() {
    Keep(DroppableItemsStorage::OnItemAdded().Subscribe([this] { SpawnPendingItems(); }));
    // Items may have been waiting since before the subscription, and no signal comes for them.
    SpawnPendingItems();
}

void DroppableItemsAutoSpawner::SpawnPendingItems() {
    _spawning.Run([this] { return SpawnOneAfterAnother(); });
}

engine::Routine DroppableItemsAutoSpawner::SpawnOneAfterAnother() {
    constexpr float Gap = 0.25f;
    const DroppableItemsStorage storage;
    while (_board.IsStored()) {
        // Items that come while one is spawned wait for their own turn. An unknown one doesn't hold up the
        // others.
        std::vector<std::string> refused;
        bool isSpawned = false;
        while (!isSpawned) {
            const auto next = storage.TryDequeue();
            if (!next) break;
            isSpawned = _emitter.TrySpawn(ProperName(*next), _position);
            if (!isSpawned) refused.push_back(*next);
        }
        // With [x, ball] and x unknown, ball is spawned and x goes back to the front. The next
        // round finds only x, refuses it, puts it back and ends, as nothing was spawned.
        if (!refused.empty()) storage.PutBack(std::move(refused));
        if (!isSpawned) co_return;
        co_await engine::Seconds(Gap);
    }
}

}  // namespace board

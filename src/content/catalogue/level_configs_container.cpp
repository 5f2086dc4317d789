#include "content/catalogue/level_configs_container.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "config/shipped_only.h"
#include "content/catalogue/level_loops.h"
#include "engine/log.h"
#include "frame/data_extensions.h"

namespace content {

namespace {

/// The first analytic numbers of the other lists.
constexpr int FirstDeliveryNumber = 10000, FirstFruitMergeNumber = 20000, FirstStoryNumber = 30000,
              FirstBigStickerBookNumber = 40000;

bool IsComplete(const std::string& id) {
    return StickerBookRepository(id).IsStickerBookComplete();
}
bool IsInfoComplete(const LevelInfoPtr& info) {
    return IsComplete(info->Id);
}

std::vector<LevelInfoPtr> Share(const std::vector<LevelInfo>& infos) {
    std::vector<LevelInfoPtr> shared;
    for (const auto& info : infos) shared.push_back(std::make_shared<LevelInfo>(info));
    return shared;
}

void AppendLoop(std::vector<LevelInfoPtr>& infos, const std::vector<LevelInfoPtr>& base, int loop) {
    for (const auto& info : base)
        infos.push_back(std::make_shared<LevelInfo>(LoopLevelsUtils::BuildLoopInfo(*info, loop)));
}

}  // namespace

void LevelConfigsContainer::Initialize(const LevelsConfiguration& configuration) {
    _configuration = configuration;
    _loop = _savedLoop;
    _lists.clear();
    BuildGroups();
    Register(IdsKey::BigStickerBook, Share(_configuration.AdditionalInfos));
    Register(IdsKey::FruitMerge, Share(_configuration.FruitMergeInfos));
    Register(IdsKey::Story, Share(_configuration.StoryInfos));
    Register(IdsKey::Delivery, Share(_configuration.DeliveryInfos));
    Register(IdsKey::CoreBaseIds, Share(_configuration.LevelInfos));
    Register(IdsKey::CoreAll, BuildRuntimeCoreInfos());
    Register(IdsKey::CoreLastLoop, CalculateCurrentLoopInfos());
    CreatePool();
    NoteGroupsPaidBefore();
}

void LevelConfigsContainer::BuildGroups() {
    _groups.clear();
    int remaining = int(_configuration.LevelInfos.size());
    for (LevelGroupInfo group : _configuration.GroupInfos) {
        group.Count = std::min(group.Count, remaining);
        remaining -= group.Count;
        if (group.Count > 0) _groups.push_back(std::move(group));
    }
    if (remaining > 0) _groups.push_back({.Count = remaining});
}

const LevelConfigsContainer::Infos& LevelConfigsContainer::List(IdsKey key) const {
    static const Infos none;
    auto list = _lists.find(key);
    return list == _lists.end() ? none : list->second.infos;
}

void LevelConfigsContainer::Register(IdsKey key, Infos infos) {
    BookList& list = _lists[key];
    list.infos = std::move(infos);
    list.ids.clear();
    for (const auto& info : list.infos) list.ids.push_back(info->Id);
}

LevelConfigsContainer::Infos LevelConfigsContainer::BuildRuntimeCoreInfos() {
    const Infos& base = List(IdsKey::CoreBaseIds);
    Infos all = base;
    if (_loop == 0) return all;

    int first = _firstRetainedLoop;
    auto isFinished = [&](int loop) {
        return std::ranges::all_of(
            base, [loop](const auto& info) { return IsComplete(LoopLevelsUtils::LoopId(info->Id, loop)); });
    };
    while (first < _loop && isFinished(first)) ++first;
    // Without the books that a server has added, a loop may only look finished.
    if (first != _firstRetainedLoop && !config::UseShippedOnly) _firstRetainedLoop = first;

    for (int loop = std::max(first, _loop - MostLoopsKept + 1); loop <= _loop; ++loop)
        AppendLoop(all, base, loop);
    return all;
}

LevelConfigsContainer::Infos LevelConfigsContainer::CalculateCurrentLoopInfos() const {
    const Infos &all = List(IdsKey::CoreAll), &base = List(IdsKey::CoreBaseIds);
    return {all.end() - std::ptrdiff_t(base.size()), all.end()};
}

void LevelConfigsContainer::CreatePool() {
    _books.clear();
    _numbers.clear();
    // A book keeps its number whether or not the loops before it were dropped.
    const Infos& all = List(IdsKey::CoreAll);
    const int base = int(List(IdsKey::CoreBaseIds).size());
    const int droppedBooks = base * (_loop + 1) - int(all.size());
    for (int i = 0; i < int(all.size()); ++i)
        AddToPool(all[size_t(i)], i + 1 + (i < base ? 0 : droppedBooks));

    for (auto [key, number] : {std::pair(IdsKey::BigStickerBook, FirstBigStickerBookNumber),
                               {IdsKey::FruitMerge, FirstFruitMergeNumber},
                               {IdsKey::Delivery, FirstDeliveryNumber},
                               {IdsKey::Story, FirstStoryNumber}})
        for (const auto& info : List(key)) AddToPool(info, number++);
}

void LevelConfigsContainer::AddToPool(const LevelInfoPtr& info, int analyticLevelNumber) {
    if (_numbers.try_emplace(info->Id, _books.size()).second)
        _books.push_back({info, analyticLevelNumber});
    else
        engine::log::Error("ERROR TRY ADD ID: {}", info->Id);
}

const std::vector<std::string>& LevelConfigsContainer::GetIds(IdsKey key) const {
    static const std::vector<std::string> none;
    auto list = _lists.find(key);
    return list == _lists.end() ? none : list->second.ids;
}

std::vector<std::string> LevelConfigsContainer::GetNextCoreLoopIds(int loopOffset) const {
    std::vector<std::string> ids;
    for (const auto& id : GetIds(IdsKey::CoreBaseIds))
        ids.push_back(LoopLevelsUtils::LoopId(id, _loop + loopOffset));
    return ids;
}

LevelInfoPtr LevelConfigsContainer::GetInfo(const std::string& id) const {
    auto found = _numbers.find(id);
    return found == _numbers.end() ? nullptr : _books[found->second].info;
}

int LevelConfigsContainer::GetAnalyticLevelNumber(const std::string& id) const {
    auto found = _numbers.find(id);
    return found == _numbers.end() ? int(_books.size()) - 1 : _books[found->second].analyticLevelNumber;
}

std::string LevelConfigsContainer::GetId(int index) const {
    if (_books.empty()) return "";
    const auto* book = frame::GetOrNull(_books, index);
    return (book ? *book : _books.back()).info->Id;
}

StickerBookRepository LevelConfigsContainer::GetFirstRepository() const {
    for (const auto& id : GetIds(IdsKey::CoreAll))
        if (auto book = GetRepository(id); book.IsStickerBookOpened()) return book;
    return GetRepository(GetId(0));
}

std::span<const std::string> LevelConfigsContainer::LoopAt(int firstBook) const {
    return std::span(GetIds(IdsKey::CoreAll)).subspan(size_t(firstBook), GetIds(IdsKey::CoreBaseIds).size());
}

frame::SavedRecord<std::vector<int>> LevelConfigsContainer::PaidGroups(int firstBook) const {
    const int booksFromHere = int(GetIds(IdsKey::CoreAll).size()) - firstBook;
    const int loopsFromHere = booksFromHere / int(GetIds(IdsKey::CoreBaseIds).size());
    const int loop = firstBook == 0 ? 0 : _loop + 1 - loopsFromHere;
    return frame::SavedRecord<std::vector<int>>(fmt::format("core_groups_paid_{}", loop));
}

std::vector<int> LevelConfigsContainer::CompleteGroups(std::span<const std::string> books,
                                                       const std::string& finishedId) const {
    auto isComplete = [&](const std::string& id) { return id == finishedId || IsComplete(id); };
    std::vector<int> complete;
    for (int i = 0; i < int(_groups.size()); ++i) {
        const auto count = size_t(_groups[size_t(i)].Count);
        if (books.size() < count) break;
        if (HasReward(i) && std::ranges::all_of(books.first(count), isComplete)) complete.push_back(i);
        books = books.subspan(count);
    }
    return complete;
}

void LevelConfigsContainer::NoteGroupsPaidBefore() {
    const int loopSize = int(GetIds(IdsKey::CoreBaseIds).size());
    for (int first = 0; first < int(GetIds(IdsKey::CoreAll).size()); first += loopSize) {
        if (PaidGroups(first).IsHasSaves()) continue;
        // Books that came with this version have moved the others, but nobody has begun them yet.
        std::vector<std::string> begun;
        for (const auto& id : LoopAt(first))
            if (GetRepository(id).IsStickerBookOpened() || IsComplete(id)) begun.push_back(id);
        PaidGroups(first).SetValue(CompleteGroups(begun));
    }
}

std::vector<int> LevelConfigsContainer::OwedRewards(int firstBook) const {
    const auto paid = PaidGroups(firstBook).Value(), complete = CompleteGroups(LoopAt(firstBook));
    std::vector<int> groups;
    for (int i = 0; i < int(_groups.size()); ++i)
        if (HasReward(i)) groups.push_back(i);
    const auto unpaid =
        std::ranges::stable_partition(groups, [&](int i) { return std::ranges::count(paid, i) > 0; });
    const std::vector<int> left(unpaid.begin(), unpaid.end());
    // New books may have moved others out of a group that has paid, and completed another one. So it only
    // counts how many have paid: first of all those that are complete.
    std::ranges::stable_partition(groups, [&](int i) { return std::ranges::count(complete, i) > 0; });
    std::vector<int> rewards(_groups.size(), -1);
    const size_t settled = groups.size() - left.size();
    for (size_t i = 0; i < left.size(); ++i) rewards[size_t(groups[settled + i])] = left[i];
    return rewards;
}

economy::Payouts LevelConfigsContainer::GetGroupRewards(int firstBook) const {
    economy::Payouts rewards;
    for (const int i : OwedRewards(firstBook))
        rewards.push_back(i < 0 ? economy::IAPPayout() : _groups[size_t(i)].Reward);
    return rewards;
}

economy::Payouts LevelConfigsContainer::TakeGroupRewards(const std::string& finishedId) {
    economy::Payouts rewards;
    const int loopSize = int(GetIds(IdsKey::CoreBaseIds).size());
    for (int first = 0; first < int(GetIds(IdsKey::CoreAll).size()); first += loopSize) {
        const auto owed = OwedRewards(first);
        auto paid = PaidGroups(first).Value();
        const size_t before = paid.size();
        for (const int group : CompleteGroups(LoopAt(first), finishedId)) {
            const int reward = owed[size_t(group)];
            if (reward < 0) continue;
            paid.push_back(reward);
            rewards.push_back(_groups[size_t(reward)].Reward);
        }
        if (paid.size() > before) PaidGroups(first).SetValue(paid);
    }
    return rewards;
}

bool LevelConfigsContainer::TryIncreaseLevelConfiguration(int offset) {
    const Infos& newest = List(IdsKey::CoreLastLoop);
    if (newest.empty()) return false;
    if (std::ranges::count_if(newest, IsInfoComplete) < std::ptrdiff_t(newest.size()) - offset) return false;

    ++_loop;
    // Without the books that a server has added, the newest loop may only look finished.
    if (!config::UseShippedOnly) _savedLoop = _loop;
    Infos all = List(IdsKey::CoreAll);
    AppendLoop(all, List(IdsKey::CoreBaseIds), _loop);
    Register(IdsKey::CoreAll, std::move(all));
    Register(IdsKey::CoreLastLoop, CalculateCurrentLoopInfos());
    CreatePool();
    return true;
}

int LevelConfigsContainer::CalculateNeedLevelsCompleteToOpenLevel(const std::string& id) const {
    int unfinished = 0;
    for (const auto& earlier : GetIds(IdsKey::CoreAll)) {
        if (earlier == id) break;
        unfinished += !IsComplete(earlier);
    }
    return std::max(1, unfinished - LevelAlwaysOpenCount() + 1);
}

}  // namespace content

#include "content/catalogue/level_configs_container.h"

#include <algorithm>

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
}

void LevelConfigsContainer::BuildGroups() {
    _groups.clear();
    int remaining = int(_configuration.LevelInfos.size());
    for (const auto& group : _configuration.GroupInfos) {
        if (remaining == 0) break;
        _groups.push_back(group);
        _groups.back().Count = std::clamp(group.Count, 0, remaining);
        remaining -= _groups.back().Count;
    }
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
    const int droppedBooks = base * (int(_loop) + 1) - int(all.size());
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

const LevelGroupInfo* LevelConfigsContainer::GetGroupCompletedBy(const std::string& id) const {
    const auto& ids = GetIds(IdsKey::CoreAll);
    const auto book = std::ranges::find(ids, id);
    if (book == ids.end() || IsComplete(id)) return nullptr;

    // The groups repeat with every loop.
    const auto loopSize = std::ptrdiff_t(GetIds(IdsKey::CoreBaseIds).size());
    auto start = ids.begin() + (book - ids.begin()) / loopSize * loopSize;
    for (const auto& group : _groups) {
        auto end = start + group.Count;
        if (book < end) {
            bool othersComplete =
                std::all_of(start, end, [&](const auto& other) { return other == id || IsComplete(other); });
            return othersComplete ? &group : nullptr;
        }
        start = end;
    }
    return nullptr;
}

bool LevelConfigsContainer::TryIncreaseLevelConfiguration(int offset) {
    const Infos& newest = List(IdsKey::CoreLastLoop);
    if (newest.empty()) return false;
    if (std::ranges::count_if(newest, IsInfoComplete) < std::ptrdiff_t(newest.size()) - offset) return false;

    _loop += 1;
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

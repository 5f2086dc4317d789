#include "board/emitters/unit_pool.h"

#include <algorithm>

#include "board/sticker_template.h"
#include "engine/random.h"

namespace board {

int UnitPool::Set::Count() const {
    if (IsCollected) return 0;
    const auto info = StickerTemplateIdConventions::GetStickerTemplateInfo(TemplateId);
    return std::max(0, info.MaxFirstStageStickersCount() - Taken);
}

UnitPool::UnitPool(const std::vector<std::string>& templateIds) {
    _sets.reserve(templateIds.size());
    for (const std::string& templateId : templateIds) _sets.push_back({templateId});
}

void UnitPool::TakeOut(const IdData& sticker) {
    if (size_t(sticker.IndexInPool) >= _sets.size()) return;
    Set& set = _sets[size_t(sticker.IndexInPool)];
    set.TemplateId = sticker.TemplateId;
    set.Taken += 1 << std::clamp(sticker.StageIndex, 0, 16);
}

void UnitPool::Clear(int stickerIndex) {
    _sets.at(size_t(stickerIndex)).IsCollected = true;
}

int UnitPool::Count(int stickerIndex) const {
    return _sets.at(size_t(stickerIndex)).Count();
}

int UnitPool::Count() const {
    int count = 0;
    for (const Set& set : _sets) count += set.Count();
    return count;
}

std::optional<IdData> UnitPool::GetRandomIdData(int depth, bool isMergingPairs,
                                                engine::Random& random) const {
    auto count = [&](const Set& set) { return isMergingPairs ? (set.Count() + 1) / 2 : set.Count(); };
    int all = 0;
    for (const Set& set : _sets) all += count(set);
    int left = random.Range(0, std::min(all, depth));
    for (size_t i = 0; i < _sets.size() && depth > 0; ++i) {
        if (left < count(_sets[i]))
            return IdData{int(i), _sets[i].TemplateId, isMergingPairs && left < _sets[i].Count() / 2 ? 1 : 0};
        left -= count(_sets[i]);
    }
    return {};
}

}  // namespace board

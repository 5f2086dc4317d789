#include "minigame/fruit_settings.h"

#include <algorithm>
#include <charconv>

namespace minigame {

namespace {

bool IsStage(const std::string& text) {
    int stage = -1;
    const char* end = text.data() + text.size();
    return std::from_chars(text.data(), end, stage).ptr == end && stage >= 0;
}

template <class Value>
Value NearestOf(const std::vector<Value>& list, int stage, Value fallback) {
    if (list.empty()) return fallback;
    return list[size_t(std::clamp(stage, 0, int(list.size()) - 1))];
}

}  // namespace

int StarsRewardsSettings::StarsOf(int stage) const {
    const auto found = std::ranges::find(RewardsByStage, stage, &IntPair::Id);
    return found == RewardsByStage.end() ? 0 : std::max(0, found->Value);
}

void FallStickersEventSpawnSettings::Check() const {
    if (std::ranges::none_of(Groups, [](const IdGroup& group) { return group.GroupId <= 0; }))
        throw frame::JsonError("no group of fruits for an empty box");
    for (const IdGroup& group : Groups) {
        for (const IdWithWeight& entry : group.Ids)
            if (!IsStage(entry.Id)) throw frame::JsonError("\"" + entry.Id + "\" is no stage of a fruit");
        if (group.Ids.empty()) throw frame::JsonError("a group of fruits is empty");
    }
}

float FallStickers::SizeOf(int stage) const {
    return NearestOf(Sizes, stage, 1.0f);
}

engine::Color FallStickers::ColorOf(int stage) const {
    return NearestOf(Colors, stage, engine::White);
}

}  // namespace minigame

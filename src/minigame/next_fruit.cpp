/*
 * Deals fruits in pairs: the one handed out now and the one shown beforehand. Each call to
 * CalculateEmitIdData hands out what was announced as next, draws its successor through
 * GetRandomId, announces that through ChangeIdData and stores both. Only the first call reads the
 * stored pair, which is how a run continues after a restart.
 */
#include "minigame/next_fruit.h"

#include "engine/log.h"
#include "frame/math_utils.h"

namespace minigame {

namespace {

// Marks an empty store. It is also the lower limit of Stages, so that it can be stored like a real
// stage.
constexpr int None = -1;
constexpr frame::Limits<int> Stages{None, 1000};

}  // namespace

FallStickersEventEmitCalculator::FallStickersEventEmitCalculator(
    const FallStickersEventSpawnSettings& settings, const std::string& eventId,
    std::function<int()> highestStage, engine::Random& random)
    : _settings(settings),
      _highestStage(std::move(highestStage)),
      _random(random),
      _cashedCurrentStickerId(eventId + "_fruit_merge_cashed_current_sticker_id", None, Stages),
      _cashedNextStickerId(eventId + "_fruit_merge_cashed_next_sticker_id", None, Stages) {}

int FallStickersEventEmitCalculator::CalculateEmitIdData() {
    const int highest = _highestStage();
    int current = _next, next = None;
    if (!std::exchange(_isLoadedCashedStickerId, true)) {
        next = _cashedNextStickerId;
        current = _cashedCurrentStickerId;
        if (current == None) current = GetRandomId(highest);
    }
    // Must come after `current` has been taken from _next, which this call overwrites.
    ChangeIdData(next == None ? GetRandomId(highest) : next);
    _cashedCurrentStickerId = current;
    _cashedNextStickerId = _next;
    return current;
}

void FallStickersEventEmitCalculator::Reset() {
    _cashedCurrentStickerId = None;
    _cashedNextStickerId = None;
    ChangeIdData(GetRandomId(0));
}

void FallStickersEventEmitCalculator::ChangeIdData(int stage) {
    _next = stage;
    OnChangeNextData.Raise(stage);
}

int FallStickersEventEmitCalculator::GetRandomId(int maxGroupId) const {
    const IdGroup* group = nullptr;
    // The last group that fits wins, so Groups must be in ascending order: with GroupIds 0, 3 and
    // 5, a maxGroupId of 4 gives group 3.
    for (const IdGroup& candidate : _settings.Groups)
        if (candidate.GroupId <= maxGroupId) group = &candidate;
    if (!group || group->Ids.empty()) {
        engine::log::Error("No fruits to choose from for a box with stage {}", maxGroupId);
        return 0;
    }
    std::vector<float> weights;
    for (const IdWithWeight& entry : group->Ids) weights.push_back(entry.Weight);
    const IdWithWeight& chosen = group->Ids[frame::MathUtils::GetRandomIndex(weights, _random)];
    return std::atoi(chosen.Id.c_str());
}

}  // namespace minigame

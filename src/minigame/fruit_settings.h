#pragma once

#include <string>
#include <vector>

#include "engine/math.h"
#include "frame/record.h"

namespace minigame {

struct IntPair {
    int Id = 0, Value = 0;
    RECORD(Id, Value)
    USABLE(AsAmount(Value))
};

/// The stars that a merge into a stage pays.
struct StarsRewardsSettings {
    std::vector<IntPair> RewardsByStage;
    RECORD(RewardsByStage)

    /// Takes the stage's first entry; a stage without an entry pays no stars.
    int StarsOf(int stage) const;
};

struct IdWithWeight {
    std::string Id;  ///< A stage.
    float Weight = 0;
    RECORD(Id, Weight)
    USABLE(AsAmount(Weight))
};

/// What falls while the biggest fruit in the box has at least the stage `GroupId`.
struct IdGroup {
    int GroupId = 0;
    std::vector<IdWithWeight> Ids;
    RECORD(GroupId, Ids)
};

/// What may fall. A text with a group that nothing can be drawn from is refused as a whole, and the shipped
/// values hold.
struct FallStickersEventSpawnSettings {
    std::vector<IdGroup> Groups;

    template <class FieldVisitor>
    void VisitFields(FieldVisitor& visit) {
        visit("Groups", Groups);
        if constexpr (std::is_same_v<FieldVisitor, frame::JsonReader>) Check();
    }

  private:
    void Check() const;
};

/// How large a fruit is at each stage, and the colour of its bursts.
struct FallStickers {
    std::vector<float> Sizes;
    std::vector<engine::Color> Colors;
    RECORD(Sizes, Colors)
    USABLE(Cut(Sizes, 0.05f, 10.0f))

    /// Stages beyond the list are like the last one.
    float SizeOf(int stage) const;
    engine::Color ColorOf(int stage) const;
};

struct FallStickersEventSettings {
    FallStickersEventSpawnSettings SpawnSettings;
    minigame::StarsRewardsSettings StarsRewardsSettings;
    FallStickers _fallStickers;
    RECORD(SpawnSettings, StarsRewardsSettings, _fallStickers)
};

}  // namespace minigame

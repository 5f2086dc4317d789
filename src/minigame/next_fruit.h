#pragma once

#include <functional>
#include <string>

#include "engine/signal.h"
#include "frame/saved.h"
#include "minigame/fruit_settings.h"

namespace engine {
class Random;
}

namespace minigame {

/// Chooses the fruit for the hand and the next one, which the player sees beforehand. The bigger the biggest
/// fruit in the box, the bigger the new ones may be. Both are stored (the names say "cashed" for cached), so
/// a player who leaves and comes back finds the same two.
class FallStickersEventEmitCalculator {
  public:
    /// `highestStage` answers the stage of the biggest fruit in the box, 0 when it is empty.
    FallStickersEventEmitCalculator(const FallStickersEventSpawnSettings& settings,
                                    const std::string& eventId, std::function<int()> highestStage,
                                    engine::Random& random);

    /// The stage of the fruit after the one in the hand.
    engine::Signal<int> OnChangeNextData;

    /// The stage of a new fruit for the hand.
    int CalculateEmitIdData();
    /// Another run begins: chooses a new pair.
    void Reset();
    /// A random stage, from the group for this biggest fruit.
    int GetRandomId(int maxGroupId) const;

  private:
    void ChangeIdData(int stage);

    FallStickersEventSpawnSettings _settings;
    std::function<int()> _highestStage;
    engine::Random& _random;
    frame::SavedIntWrapper _cashedCurrentStickerId, _cashedNextStickerId;
    int _next = 0;
    bool _isLoadedCashedStickerId = false;
};

}  // namespace minigame

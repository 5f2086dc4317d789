#pragma once

#include <string>
#include <vector>

#include "economy/iap_payout.h"
#include "engine/sprite.h"

namespace profile {

struct PlayerRewardRoadCellData;
struct PlayerRewardRoadProgressData;

/// The part of the player's profile that its window reads and changes.
class IPlayerProfileEditor {
  public:
    /// Everybody's name until they choose one.
    static constexpr char FirstName[] = "Player";

    virtual ~IPlayerProfileEditor() = default;
    virtual int Level() const = 0;
    virtual engine::Sprite Icon() const = 0;
    virtual engine::Sprite Background() const = 0;
    virtual std::string Name() const = 0;
    virtual std::string Id() const = 0;
    virtual PlayerRewardRoadProgressData GetCurrentLevelProgress() const = 0;
    virtual std::vector<PlayerRewardRoadCellData> GetRoad() const = 0;
    /// Null at the top of the road.
    virtual const economy::IAPPayout* GetNextLevelReward() const = 0;

    /// Removes blanks at both ends of a name. A blank name is refused, and so is a look that is not on offer.
    virtual void ChangeName(const std::string& name) = 0;
    virtual void ChangeIcon(const engine::Sprite& icon) = 0;
    virtual void ChangeBackground(const engine::Sprite& background) = 0;
};

}  // namespace profile

#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/widgets.h"

/// The reward kit of the publisher's packages, used by their own screens. The game shows its own rewards in
/// another way.
namespace ui {

namespace RewardIconsManager {
/// An icon that was added under this name, else the game's picture of that name; null when there is none.
engine::Sprite GetRewardIcon(const std::string& name);
void AddRewardIcon(const std::string& name, engine::Sprite icon);
}  // namespace RewardIconsManager

struct Reward {
    std::string id;
    int amount = 0;
    /// A missing one is logged.
    engine::Sprite GetIcon() const;
};

/// The node that the reward bursts out of; null when it has no place on the screen.
struct RewardData {
    ui::Reward Reward;
    engine::Ref<engine::Picture> Source;
};

/// Counts how much the player has ever earned of each reward.
namespace VeskEconomy {
void Earn(const std::string& id, int amount);
int Total(const std::string& id);
}  // namespace VeskEconomy

/// Counts rewards and shows them. One way of showing is in use at a time.
class VeskRewardsSystem {
  public:
    virtual ~VeskRewardsSystem() = default;
    virtual void GrantRewards(const std::vector<RewardData>& rewards,
                              std::function<void()> onCloseRewardScreen) = 0;

    static VeskRewardsSystem& Current();
    /// Call it before any package gives rewards.
    static void SetSystem(std::unique_ptr<VeskRewardsSystem> system);
    static void GrantReward(const Reward& reward, engine::Picture* source,
                            std::function<void()> onCloseRewardScreen) {
        Current().GrantRewards({{reward, source}}, std::move(onCloseRewardScreen));
    }
};

/// Icons burst out of their source and fly to the screen's upper left corner. The callback comes once for
/// each reward.
class ExplosionAnimRewards : public VeskRewardsSystem {
  public:
    void GrantRewards(const std::vector<RewardData>& rewards,
                      std::function<void()> onCloseRewardScreen) override;
};

/// All rewards in one window; the callback comes when it closes.
class PopupRewards : public VeskRewardsSystem {
  public:
    void GrantRewards(const std::vector<RewardData>& rewards,
                      std::function<void()> onCloseRewardScreen) override;
};

/// Rewards that belong together, maybe in a box.
struct RewardSet {
    bool isBoxed = false;
    std::vector<Reward> allRewards;
    engine::Sprite closeBoxSprite, openBoxSprite;
};
enum class RewardBoxMode {
    PreviewPopup,  ///< A tap tells for a moment what is inside.
    ForceOpen      ///< What is inside is seen from the start.
};

namespace RewardDisplaySystem {
/// Shows the rewards side by side, each with its amount.
void DisplayRewardList(const RewardSet& set, Node& parent);
/// Shows the box, or its contents.
Node& DisplayRewardBox(const RewardSet& set, Node& parent, RewardBoxMode mode = RewardBoxMode::PreviewPopup);
}  // namespace RewardDisplaySystem

}  // namespace ui

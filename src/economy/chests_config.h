#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "economy/iap_payout.h"

namespace economy {

/// The look that a view asks for when it shows a reward.
enum class PayoutViewType {
    Rectangle,
    Square,
    RectangleWithBg,
    PayoutViewBaseWithBg2,
    ChestPayoutMaskable,
    Circle,
    CircleCenter,
    CircleSmallText
};

/// The names are those of the pictures.
enum class ChestSkin {
    chest_skin_1,
    chest_skin_2,
    chest_skin_3,
    chest_skin_4,
    chest_skin_5,
    chest_skin_6,
    chest_skin_7,
    chest_skin_8,
    pinata_chest
};
std::string Name(ChestSkin skin);

struct IAPPayoutChest : RangeIAPPayout {
    PayoutViewType ViewType = PayoutViewType::Rectangle;
    RECORD_OF(RangeIAPPayout, ViewType)
};

/// The most chests in one reward. Each is granted and opened by itself.
inline constexpr int MostChests = 100;

struct ChestConfig {
    std::string Id;
    ChestSkin Skin = ChestSkin::chest_skin_1;
    std::string Title, Description;
    std::vector<IAPPayoutChest> IAPPayouts;
    /// Only players for whom this holds have the chest.
    config::ConditionWrapper AttributeCondition = config::ConditionWrapper::None();
    RECORD(Id, Skin, Title, Description, IAPPayouts, AttributeCondition)

    std::string SkinName() const { return Name(Skin); }
};

/// All chests that rewards can name. Their random amounts are drawn once, at the first use, so that the
/// player sees exactly the rewards that are granted.
struct ChestsConfig {
    static constexpr char ConfigKey[] = "ChestsConfig";

    int HardCountForDouble = 60;
    bool IsDoubleItForHard = false;  ///< Doubling a chest costs gems, else a rewarded ad.
    mutable std::vector<ChestConfig> _chestConfigs;
    RECORD(HardCountForDouble, IsDoubleItForHard, _chestConfigs)
    USABLE(AsPrice(HardCountForDouble))

    /// The first chest with this id whose condition holds for the player; null when there is none.
    const ChestConfig* TryGetChestConfig(const std::string& id,
                                         engine::Random& random = engine::Random::Shared()) const;
    /// The ids of all chests, also of those that this player doesn't have.
    std::vector<std::string> AllChests() const;

  private:
    mutable bool _isInitialized = false;
};

}  // namespace economy

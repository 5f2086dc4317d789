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

/// In one reward. Each is granted and opened by itself.
inline constexpr int MostChests = 100;

struct ChestConfig {
    std::string Id;
    ChestSkin Skin = ChestSkin::chest_skin_1;
    std::string Title, Description;
    std::vector<IAPPayoutChest> IAPPayouts;
    /// The chest is there only for players for whom this holds.
    config::ConditionWrapper AttributeCondition = config::ConditionWrapper::None();
    RECORD(Id, Skin, Title, Description, IAPPayouts, AttributeCondition)

    std::string SkinName() const { return Name(Skin); }
};

/// All chests that rewards can name. What is in them is drawn once, at the first look, so that the rewards
/// which the player sees are those that were granted.
struct ChestsConfig {
    static constexpr char ConfigKey[] = "ChestsConfig";

    int HardCountForDouble = 60;
    bool IsDoubleItForHard = false;  ///< Doubling a chest costs gems, else a rewarded ad.
    mutable std::vector<ChestConfig> _chestConfigs;
    RECORD(HardCountForDouble, IsDoubleItForHard, _chestConfigs)
    USABLE(IsAmount(HardCountForDouble))

    /// The first of that id which is there for the player; null when none is.
    const ChestConfig* TryGetChestConfig(const std::string& id,
                                         engine::Random& random = engine::Random::Shared()) const;
    /// The ids of all, whether they are there for the player or not.
    std::vector<std::string> AllChests() const;

  private:
    mutable bool _isInitialized = false;
};

}  // namespace economy

#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/enum_values.h"
#include "engine/signal.h"
#include "frame/all_services.h"
#include "frame/saved.h"
#include "services/publisher/vesk_analytics.h"

namespace services {
class AnalyticsService;
}

namespace economy {

using services::Product;

/// The numbers are stored. Hard stands for gems; the last four are counts of boosters.
enum class CurrencyType { Hard, Meta, Soft, StickerBookHint, Destroy, Shuffle, AutoPaste };

struct CurrencyInformation {
    economy::CurrencyType CurrencyType = economy::CurrencyType::Hard;
    std::string AnalyticName;
    std::string Type;      ///< The type of the balance in analytics.
    int DefaultValue = 0;  ///< A new player's balance.
    RECORD(CurrencyType, AnalyticName, Type, DefaultValue)
    USABLE(AsAmount(DefaultValue))
};

struct CurrencyConfigData {
    static constexpr char ConfigKey[] = "CurrencyConfigData";
    std::vector<CurrencyInformation> CurrencyInformations;
    RECORD(CurrencyInformations)
};

/// The player's balance of one currency. Every change is stored at once and sent to analytics.
class CurrencyRepository {
  public:
    CurrencyRepository(CurrencyType type, services::AnalyticsService& analytics);

    engine::Signal<> CurrencyIncreased, CurrencyDecreased;
    engine::Signal<int> CurrencySpent;

    int CurrencyCount() const { return _savedCount; }
    /// The total that the player has ever spent.
    int SpentCount() const { return _savedSpentCount; }
    const std::string& Name() const { return _information.AnalyticName; }
    const std::string& Type() const { return _information.Type; }

    /// The purchase name is the source or the sink, see CurrencyPlacements. Without one, analytics gets only
    /// the balance.
    void AddCurrency(int value, const std::string& purchaseName = "");
    /// False, and nothing changes, when there is not enough.
    bool TryTakeCurrency(int value, const std::string& purchaseName = "",
                         const Product& receivedProduct = {});
    /// False for a player who has nothing, even when the value is 0, and for a value below 0.
    bool IsEnough(int value) const;
    /// Sets the balance to that of a new player.
    void Reset();
    /// Raises a lower balance to that of a new player.
    void FillToDefault();
    void Save();
    /// Sets the balance if none was ever stored; otherwise returns false.
    static bool TrySetInitialValue(CurrencyType type, int value);

    /// This amount of the currency, as analytics names it; empty for currencies that analytics doesn't
    /// follow.
    Product ToProduct(int amount) const;

  private:
    friend class MultiCurrencyStorage;
    void SetInformation(CurrencyInformation information);
    bool IsInEconomyEvents() const;

    services::AnalyticsService& _analytics;
    CurrencyInformation _information;
    frame::SavedIntWrapper _savedCount, _savedSpentCount;
};

/// All currencies.
class MultiCurrencyStorage : public frame::IService {
  public:
    explicit MultiCurrencyStorage(services::AnalyticsService& analytics);
    /// The first record of a type counts; a type without one has no name and starts at 0.
    void Initialize(const CurrencyConfigData& config);
    CurrencyRepository& Get(CurrencyType type) const { return *_repositories.at(size_t(type)); }

  private:
    std::array<std::unique_ptr<CurrencyRepository>, engine::EnumValues<CurrencyType>.size()> _repositories;
};
/// The service is registered under this name.
using IMultiCurrencyStorage = MultiCurrencyStorage;

/// Names of the places where currencies are earned and spent.
namespace CurrencyPlacements {
inline constexpr char BuyEnergyPlace[] = "not_enough_energy";
inline constexpr char BuyMultiEnergyPlace[] = "multi_not_enough_energy";
inline constexpr char StickerPasted[] = "sticker_pasted";
inline constexpr char HintsOffer[] = "hints_offer";
inline constexpr char ResetCooldown[] = "reset_cooldown";
inline constexpr char Revive[] = "fruit_event_revive";
inline constexpr char GetBooster[] = "get_booster_";  ///< Followed by the name of the booster's CurrencyType.
inline constexpr char DeliverySpeedUp[] = "delivery_speed_up";
inline constexpr char DeliveryDoubleIt[] = "delivery_double_it";
inline constexpr char DeliveryTakeRewards[] = "delivery_take_rewards";
inline constexpr char EndlessOffer[] = "endless_offer";
inline constexpr char AdBreak[] = "ad_break";
inline constexpr char RewardFromError[] = "reward_from_error";
inline constexpr char ExtendOffer[] = "extend_offer";
inline constexpr char RaceTakeRewards[] = "race_take_rewards";
inline constexpr char FreeGemPack[] = "free_gem_pack";
inline constexpr char LevelEnd[] = "level_end";
inline constexpr char GroupComplete[] = "group_complete";
inline constexpr char PlayerProfileLevelRewards[] = "player_profile";
inline constexpr char AutoPaste[] = "auto_paste";
}  // namespace CurrencyPlacements

}  // namespace economy

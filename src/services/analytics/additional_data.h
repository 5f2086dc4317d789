#pragma once

#include <initializer_list>
#include <string>

#include "frame/constants.h"
#include "platform/analytics.h"
#include "services/analytics/sources.h"

/// The player's possessions and progress at the moment of an event, in groups:
///
///     {MissionAdditionalDataParameter().AppendStepCount(3),
///     EconomyAdditionalDataParameter().AppendGemBalance()}
namespace services {

enum class AnalyticPlacementType { popup, shop, iap, gem, empty };
enum class ItemType { iap, rv, economy };

/// Lower case, every blank an underscore.
std::string ValidateMissionName(std::string name);
std::string GetMissionType(frame::LevelTypes levelType);
const char* Name(AnalyticPlacementType type);

struct AdditionalDataParameter {
    const char* ParameterName;
    platform::AnalyticsValues Values;
};

/// A group whose appends chain.
template <class T>
class AdditionalDataParameterBase : public AdditionalDataParameter {
  public:
    AdditionalDataParameterBase() : AdditionalDataParameter{T::Group, {}} {}
    /// An existing key gets the new value and keeps its place.
    T& Set(const char* key, platform::AnalyticsValue value) {
        for (auto& [name, present] : Values)
            if (name == key) return present = std::move(value), static_cast<T&>(*this);
        Values.emplace_back(key, std::move(value));
        return static_cast<T&>(*this);
    }
};

struct EconomyAdditionalDataParameter : AdditionalDataParameterBase<EconomyAdditionalDataParameter> {
    static constexpr char Group[] = "economy_data";
    auto& AppendMetaCurrencyBalance() {
        return Set("meta_currency_balance", Sources.Energy(EnergyType::Base));
    }
    auto& AppendGemBalance() { return Set("gem_balance", Sources.Gems()); }
    auto& AppendGemSpent() { return Set("gem_spent", Sources.GemsSpent()); }
    auto& AppendLiveOpsEnergy(EnergyType type) { return Set("liveops_energy", Sources.Energy(type)); }
};

struct GameplayAdditionalDataParameter : AdditionalDataParameterBase<GameplayAdditionalDataParameter> {
    static constexpr char Group[] = "gameplay_data";
    /// Some events send whole seconds, others a fraction.
    auto& AppendTimeInLevel(int seconds) { return Set("time_in_level", seconds); }
    auto& AppendTimeInLevel(float seconds) { return Set("time_in_level", double(seconds)); }
    auto& AppendReachedScore(int score) { return Set("reached_score", score); }
    auto& AppendTimeLeft(int seconds) { return Set("time_left", seconds); }
};

struct ImpressionAdditionalDataParameter : AdditionalDataParameterBase<ImpressionAdditionalDataParameter> {
    static constexpr char Group[] = "impression_data";
    auto& AppendImpressionName(const std::string& name) { return Set("impression_name", name); }
    auto& AppendImpressionId(int id) { return Set("impression_id", id); }
    ImpressionAdditionalDataParameter& AppendItemType(ItemType type);
    auto& AppendItemId(const std::string& id) { return Set("item_id", id); }
    auto& AppendItemName(const std::string& name) { return Set("item_name", name); }
    auto& AppendPlacement(const std::string& placement) { return Set("placement", placement); }
    auto& AppendPlacementType(AnalyticPlacementType type) { return Set("placement_type", Name(type)); }
};

struct MergeAdditionalDataParameter : AdditionalDataParameterBase<MergeAdditionalDataParameter> {
    static constexpr char Group[] = "merge_data";
    auto& AppendDealCount(int count) { return Set("deal_count", count); }
    auto& AppendMergeCount(int count) { return Set("merge_count", count); }
};

struct MissionAdditionalDataParameter : AdditionalDataParameterBase<MissionAdditionalDataParameter> {
    static constexpr char Group[] = "mission_data";
    auto& AppendStepCount(int count) { return Set("step_count", count); }
    auto& AppendStepName(int name) { return Set("step_name", name); }
    auto& AppendMissionType(const std::string& type) { return Set("mission_type", type); }
    auto& AppendMissionName(const std::string& name) { return Set("mission_name", name); }
    auto& AppendMissionId(int id) { return Set("mission_id", id); }
    auto& AppendMissionAttempt(int attempt) { return Set("mission_attempt", attempt); }
    /// The level that was played last; a book that the catalogue does not have gives no name.
    MissionAdditionalDataParameter& AppendActiveMission();
};

/// All groups of one event. Two of the same name are an error.
class AdditionalData {
  public:
    AdditionalData() = default;
    AdditionalData(std::initializer_list<AdditionalDataParameter> groups);
    const platform::AnalyticsValues& Values() const { return _values; }

  private:
    platform::AnalyticsValues _values;
};

/// Numbers the impressions of offers over all starts of the game: every shown offer takes the present number
/// and increments it.
namespace ImpressionId {
int Value();
void Increment();
}  // namespace ImpressionId

}  // namespace services

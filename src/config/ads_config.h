#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "config/iap_payout.h"

/// Everything about ads that is tuned. Most of it comes in presets for groups of players: the first whose
/// condition holds counts, else the default.
namespace config {

/// The names are also the placements' texts.
enum class AdRewardPlacement {
    not_enough_energy = 0,
    unbubble_for_reward = 1,
    gem_pack_rewarded = 2,
    fruit_event_revive = 3,
    delivery_double_it = 4,
    delivery_speed_up = 5,
    endless_offer = 6,
    hints_offer = 7,
    buy_booster = 8,
    race_double_rewards = 9,
    player_profile_double_rewards = 10,
    auto_paste = 11,
};

struct NoAdsMinLevelPreset {
    ConditionWrapper Condition;
    int NoAdsMinLevelNumber = 0;
    RECORD(Condition, NoAdsMinLevelNumber)
};

struct AdInitialData {
    bool IsNoAdsOn = false;                   ///< Whether ad-free time is offered at all.
    int NoAdsMinLevelNumber = 3;              ///< The completed levels it takes.
    int InterstitialsCountForNoAdsOffer = 3;  ///< Offered after this many each; 0: never.
    std::string MediationKey, InterstitialKey, RewardedKey;
    std::string BannerKey;  ///< Empty: no banner.
    std::vector<NoAdsMinLevelPreset> _noAdsMinLevelPresets;
    RECORD(IsNoAdsOn, NoAdsMinLevelNumber, InterstitialsCountForNoAdsOffer, MediationKey, InterstitialKey,
           RewardedKey, BannerKey, _noAdsMinLevelPresets)

    int GetNoAdsMinLevelNumber() const;
};

/// Seconds between two interstitials; 120 without a preset.
struct AdsDefaultGapConfiguration {
    struct Preset {
        ConditionWrapper Condition;
        int Seconds = 0;
        RECORD(Condition, Seconds)
    };
    std::vector<Preset> _presets;
    RECORD(_presets)

    int GetGap() const;
};

/// A longer wait for one placement.
struct AdsGapCondition {
    int Seconds = 0;
    std::string Placement;
    ConditionWrapper Condition;
    RECORD(Seconds, Placement, Condition)
};

/// What the player gets for an announced interstitial.
struct AdBreakConfiguration {
    struct Preset {
        ConditionWrapper Condition = ConditionWrapper::None();
        std::vector<IAPPayout> AdBreakRewards;
        RECORD(Condition, AdBreakRewards)
    };
    std::vector<IAPPayout> _defaultPayouts;
    std::vector<Preset> _presets;
    RECORD(_defaultPayouts, _presets)

    const std::vector<IAPPayout>& GetPayouts() const;
};

/// The presets of one kind of ad; the player's segment chooses one.
template <class T>
struct SegmentPresets {
    struct Preset {
        ConditionWrapper Condition;
        T RealPreset;
        RECORD(Condition, RealPreset)
    };
    T _defaultPreset;
    std::vector<Preset> _presets;
    RECORD(_defaultPreset, _presets)

    const T& GetSettings() const {
        const Preset* preset = FirstThatHolds(_presets);
        return preset ? preset->RealPreset : _defaultPreset;
    }
};

/// The same for a kind of ad that has placements. The settings are a copy, which stays the same when the
/// player's segment changes.
template <class TPlacement, class TPreset>
struct PlacementPresets : SegmentPresets<TPreset> {
    struct Settings {
        std::vector<TPlacement> Placements;
        TPreset Preset;
    };
    std::vector<TPlacement> _placements;

    template <class FieldVisitor>
    void VisitFields(FieldVisitor& visit) {
        visit("_placements", _placements);
        SegmentPresets<TPreset>::VisitFields(visit);
    }
    Settings GetSettings() const { return {_placements, SegmentPresets<TPreset>::GetSettings()}; }
};

struct BannerPreset {
    ConditionWrapper GlobalIsBannerAvailable;
    RECORD(GlobalIsBannerAvailable)
};
/// A placement shows no banner when it is not listed or has no condition.
struct BannerPlacement {
    std::string Placement;
    ConditionWrapper Preset = ConditionWrapper::None();
    RECORD(Placement, Preset)
};
using BannerConfiguration = PlacementPresets<BannerPlacement, BannerPreset>;
using BannerSettings = BannerConfiguration::Settings;

struct InterstitialPreset {
    ConditionWrapper IsInterstitialAvailable;
    RECORD(IsInterstitialAvailable)
};
/// The same rules as for banners.
struct InterstitialPlacement {
    std::string Placement;
    bool IsAdBreak = false;  ///< Announced, and rewarded.
    ConditionWrapper Preset = ConditionWrapper::None();
    RECORD(Placement, IsAdBreak, Preset)
};
using InterstitialConfiguration = PlacementPresets<InterstitialPlacement, InterstitialPreset>;
using InterstitialSettings = InterstitialConfiguration::Settings;

struct RewardedPreset {
    ConditionWrapper IsResetGapCondition;  ///< A reward also restarts the wait for the next interstitial.
    RECORD(IsResetGapCondition)
};
/// A placement that is not listed is offered.
struct RewardedPlacement {
    AdRewardPlacement Placement = AdRewardPlacement::not_enough_energy;
    ConditionWrapper IsOn = ConditionWrapper::None();
    RECORD(Placement, IsOn)
};
using RewardedConfiguration = PlacementPresets<RewardedPlacement, RewardedPreset>;
using RewardedSettings = RewardedConfiguration::Settings;

/// Settings of the publisher's ads package, handed over as they are.
struct VeskAdsRemoteConfig {
    struct QuorbidAdTypeConfig {
        float UpCoef = 0, DownCoef = 0;
        RECORD(UpCoef, DownCoef)
    };
    struct QuorbidConfig {
        bool Enabled = false;
        QuorbidAdTypeConfig Interstitial, Rewarded;
        RECORD(Enabled, Interstitial, Rewarded)
    };
    struct AdSwapConfig {
        bool SmartSwap = false, IncentSwap = false;
        RECORD(SmartSwap, IncentSwap)
    };
    QuorbidConfig Quorbid;
    AdSwapConfig AdSwap;
    RECORD(Quorbid, AdSwap)
};
using VeskAdsConfiguration = SegmentPresets<VeskAdsRemoteConfig>;

struct AdsConfig {
    static constexpr char ConfigKey[] = "AdsConfig";

    config::AdInitialData AdInitialData;
    config::BannerConfiguration BannerConfiguration;
    config::InterstitialConfiguration InterstitialConfiguration;
    config::RewardedConfiguration RewardedConfiguration;
    AdsDefaultGapConfiguration DefaultGapConfiguration;
    std::vector<AdsGapCondition> AdsGapConditions;
    config::AdBreakConfiguration AdBreakConfiguration;
    VeskAdsConfiguration VeskAdsRemoteConfig;
    RECORD(AdInitialData, BannerConfiguration, InterstitialConfiguration, RewardedConfiguration,
           DefaultGapConfiguration, AdsGapConditions, AdBreakConfiguration, VeskAdsRemoteConfig)
};

}  // namespace config

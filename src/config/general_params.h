#pragma once

#include <string>
#include <vector>

#include "config/condition.h"
#include "engine/time.h"

namespace config {

/// How the board looks for the sticker to merge with.
enum class MergeFinderMethod { Default = 0, Upgraded = 1, Overlap = 2 };

/// What it costs to end an emitter's cooldown at once, in gems.
struct ResetCooldownConfig {
    bool IsOn = false;
    int FreeCount = 0;  ///< Over the player's whole life.
    int MinPrice = 0;
    int PricePerMinute = 0;
    bool FloorToBig = false;  ///< Adds 1 to the truncated price.
    RECORD(IsOn, FreeCount, MinPrice, PricePerMinute, FloorToBig)
    USABLE(AsAmount(MinPrice), AsPrice(PricePerMinute))
};

/// Switches and numbers that belong to no single feature.
struct GeneralParams {
    static constexpr char ConfigKey[] = "GeneralParams";

    int MaxAdsReviveCount = 5;
    int RevivePrice = 50;
    config::ResetCooldownConfig ResetCooldownConfig;
    float GlobalStickerSizeMultiplier = 0.8f;
    /// When left out it counts as true: check IsNone() first.
    ConditionWrapper IsShopTriggerLogicEnabled = ConditionWrapper::None();
    /// Player attributes that are sent as user properties at each load.
    std::vector<std::string> AttributeNamesToCustomDefinitions;
    float DelayUntilShowNoThanksButton = 2;
    bool IsMusicEnabled = false;
    bool AlwaysUseSmallIcons = false;
    bool IsErrorEventsEnabled = false;
    float IsNewMergeRadius = 1.07f;
    config::MergeFinderMethod MergeFinderMethod = config::MergeFinderMethod::Default;
    bool IsResetBlueEnergyAndHintsEnabledOnAndroid = true;
    bool IsResetBlueEnergyAndHintEnabledOnIos = true;
    ConditionWrapper IsDoubleEnergyModeEnabled = "false";
    bool IsReloadGameIfAFK = false;
    int SecondsAFKForReload = engine::Time::SecondsInDay;
    ConditionWrapper IsSwapEnabled = "false";
    float SwapRadiusPercent = 0.3f;
    bool IsExtraOfferEnabled = false;
    int CountHardForHideExtraOffer = 300;
    bool IsAttributionFetchEnabled = true;
    float FetchAttributionTimeoutSeconds = 10;
    bool IsChestForCompleteLevel = false;
    bool UseOneEuroFilter = false;
    std::vector<std::string> PlacementsWithoutDoubleRewards;
    /// Players from these campaigns need the internet to play, whatever the case of the letters.
    std::vector<std::string> CampaignsRequiringInternet;
    ConditionWrapper InternetRequiredCondition = "false";
    ConditionWrapper IsAutoPasteAnimationOn = "segment == Incentivized";

    RECORD(MaxAdsReviveCount, RevivePrice, ResetCooldownConfig, GlobalStickerSizeMultiplier,
           IsShopTriggerLogicEnabled, AttributeNamesToCustomDefinitions, DelayUntilShowNoThanksButton,
           IsMusicEnabled, AlwaysUseSmallIcons, IsErrorEventsEnabled, IsNewMergeRadius, MergeFinderMethod,
           IsResetBlueEnergyAndHintsEnabledOnAndroid, IsResetBlueEnergyAndHintEnabledOnIos,
           IsDoubleEnergyModeEnabled, IsReloadGameIfAFK, SecondsAFKForReload, IsSwapEnabled,
           SwapRadiusPercent, IsExtraOfferEnabled, CountHardForHideExtraOffer, IsAttributionFetchEnabled,
           FetchAttributionTimeoutSeconds, IsChestForCompleteLevel, UseOneEuroFilter,
           PlacementsWithoutDoubleRewards, CampaignsRequiringInternet, InternetRequiredCondition,
           IsAutoPasteAnimationOn)
    USABLE(AsPrice(RevivePrice), Cut(GlobalStickerSizeMultiplier, 0.1f, 10.0f),
           Cut(DelayUntilShowNoThanksButton, 0, 60), Cut(IsNewMergeRadius, 0.0f, 10.0f),
           AsDuration(FetchAttributionTimeoutSeconds))
};

}  // namespace config

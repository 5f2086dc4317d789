#pragma once

#include <charconv>
#include <functional>
#include <string>
#include <type_traits>

#include "config/condition_parser.h"

namespace config {

inline constexpr char ApplicationVersion[] = "1.0.0";

/// The names of the player's attributes. Several are keys of the preference store as well.
namespace AttributeNames {
inline constexpr char Hard_Curr[] = "hard_curr";
inline constexpr char Soft_Curr[] = "soft_curr";
inline constexpr char Level[] = "level";
inline constexpr char Energy[] = "energy";
inline constexpr char EnergyBlue[] = "energy_blue";
inline constexpr char RV_Views[] = "rewarded_views";
inline constexpr char INT_Views[] = "interstitial_views";
inline constexpr char NO_Ads[] = "no_ads";
inline constexpr char No_Ads_Duration[] = "no_ads_duration";
inline constexpr char No_Ads_Infinity[] = "no_ads_infinity";
inline constexpr char Time_From_Install[] = "time_from_install";
inline constexpr char Offline_Time[] = "offline_time";
inline constexpr char Online_Time[] = "online_time";
inline constexpr char Total_Online_Time[] = "total_online_time";
inline constexpr char Total_Gross[] = "total_gross";
inline constexpr char App_Version[] = "app_version";
inline constexpr char Payments_Amount[] = "payments_amount";
inline constexpr char Active_Offers[] = "active_offers";
inline constexpr char Active_Events[] = "active_events";
inline constexpr char Active_Event_Ids[] = "active_event_ids";
inline constexpr char Spend_Amount_30[] = "spend_amount_30";
inline constexpr char Spend_Amount_15[] = "spend_amount_15";
inline constexpr char Spend_Amount_5[] = "spend_amount_5";
inline constexpr char Spend_Amount_7[] = "spend_amount_7";
inline constexpr char Spend_Amount_14[] = "spend_amount_14";
inline constexpr char Purchase_Bought_30[] = "purchase_bought_30";
inline constexpr char Purchase_Bought_15[] = "purchase_bought_15";
inline constexpr char Purchase_Bought_5[] = "purchase_bought_5";
inline constexpr char IAP_PopUp_Placement[] = "iap_popup_placement";
inline constexpr char Last_IAP_PopUp_Show[] = "last_iap_popUp_show";
inline constexpr char No_Ads_PopUp_Show_Count[] = "no_ads_popup_show_count";
inline constexpr char Install_Time[] = "install_time";
inline constexpr char Last_Exit_Time[] = "last_exit_time";
inline constexpr char Average_Bill[] = "average_bill";
inline constexpr char Average_Bill_14[] = "average_bill_14";
inline constexpr char Average_Bill_30[] = "average_bill_30";
inline constexpr char Median_Bill[] = "median_bill";
inline constexpr char Experiment_Cohort[] = "experiment_cohort";
inline constexpr char Experiment_Name[] = "experiment_name";
inline constexpr char DeliveriesCount[] = "deliveries_count";
inline constexpr char SessionsAmount[] = "sessions_amount";
inline constexpr char SessionsAmount24[] = "sessions_amount_24";
inline constexpr char GameState[] = "game_state";
inline constexpr char FirstPaymentTime[] = "first_payment_time";
inline constexpr char LastPaymentTime[] = "last_payment_time";
inline constexpr char Campaign[] = "campaign";
inline constexpr char Network[] = "network";
inline constexpr char SegmentationSubGroup[] = "segment";
inline constexpr char Country[] = "country";
inline constexpr char PlayerLevel[] = "player_level";
/// The purchase history. It is only a key, no attribute.
inline constexpr char Purchase_Save_Data[] = "purchase_save_data";
}  // namespace AttributeNames

/// Where offers are activated and pop-ups triggered, banners allowed and interstitials asked for.
namespace AttributePlacementNames {
inline constexpr char NotEnoughHard[] = "not_enough_hard";
inline constexpr char GameStart[] = "game_start";
inline constexpr char NoAds[] = "no_ads";
inline constexpr char NotEnoughEnergy[] = "not_enough_energy";
/// Followed by "_" and the name of the energy type.
inline constexpr char NotEnoughEnergyPost[] = "not_enough_post_energy";
inline constexpr char EnterLevelFromStickerBook[] = "enter_level_from_stickerbook";
inline constexpr char Stickerbook_banner_show[] = "stickerbook_banner_show";
inline constexpr char Merge_banner_show[] = "merge_banner_show";
inline constexpr char Fruit_Merge_Banner_Show[] = "fruit_merge_banner_show";
inline constexpr char StickerBookEnterInter[] = "stickerbook_enter_inter";
inline constexpr char StickerBookExitInter[] = "stickerbook_exit_inter";
inline constexpr char ClickOnEmitterInter[] = "click_on_emitter_inter";
inline constexpr char CoreMergeInter[] = "core_merge_inter";
inline constexpr char BigStickerBookMergeInter[] = "bigstickerbook_merge_inter";
inline constexpr char FallStickersEventSpawnInter[] = "fallstickers_spawn_inter";
inline constexpr char FallStickersEventMergeInter[] = "fallstickers_merge_inter";
inline constexpr char StoryLineMergeInter[] = "story_line_merge_inter";
/// Followed by "_" and the name of the energy type.
inline constexpr char NotEnoughEnergyCloseInter[] = "not_enough_energy_close_inter";
inline constexpr char BigStickerBookEventEnter[] = "big_sticker_book_event_enter";
inline constexpr char BigStickerBookSpecialEventEnter[] = "big_special_sticker_book_event_enter";
inline constexpr char FruitMergeEventEnter[] = "fall_stickers_event_enter";
inline constexpr char StoryLineEventEnter[] = "story_line_event_enter";
inline constexpr char StoryLineSpecialEventEnter[] = "story_line_special_event_enter";
inline constexpr char InterstitialClosed[] = "interstitial_closed";
}  // namespace AttributePlacementNames

/// Numbers in their shortest form with a decimal point, "True" and "False".
inline std::string ToAttributeText(const std::string& value) {
    return value;
}
template <class T>
requires std::is_arithmetic_v<T> std::string ToAttributeText(T value) {
    if constexpr (std::is_same_v<T, bool>) {
        return value ? "True" : "False";
    } else {
        char digits[40];
        return std::string(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
    }
}

/// The facts about the player that conditions and analytics read. Every read gets the present value. A new
/// fact takes
///   - its name in AttributeNames and in the list of player_attributes.cpp,
///   - a source, which the class that owns the fact registers at start-up, before conditions are read:
///
///     GameAttributeValues::Register(AttributeNames::Energy, [this] { return GetEnergy(EnergyType::Base); });
///
/// From then on every condition in the settings may say "energy > 20". One on an attribute without a source
/// never holds.
namespace GameAttributeValues {

void RegisterText(const std::string& name, Variable read);
template <class Read>
void Register(const std::string& name, Read read) {
    RegisterText(name, [read = std::move(read)] { return ToAttributeText(read()); });
}

/// The value in lower case; empty for a name without a source. Exceptions of the source are passed on.
std::string GetParameterValue(const std::string& name);
/// One line an attribute, for the debug panel.
std::string GetString();

/// Reads the player's segment and the presets of the present configuration, and makes a new parser for all
/// conditions compiled from now on. The loading sequence calls it whenever the configuration has arrived.
void Initialize();
/// The parser that compiles all conditions; made at the first use.
const ConditionParser& Parser();
/// Forgets everything, sources included.
void Reset();

}  // namespace GameAttributeValues

}  // namespace config

/*
 * Builds the named groups of values that accompany an analytics event, and the texts used in them.
 * AdditionalData gathers finished groups in the order given and rejects a repeated name. The
 * impression number is saved, so it continues after a restart.
 */
#include "services/analytics/additional_data.h"

#include <algorithm>
#include <stdexcept>

#include "engine/utf8.h"

namespace services {

using frame::LevelTypes;

// Replaces only the blank character, then lowers the case: "My Book" becomes "my_book".
std::string ValidateMissionName(std::string name) {
    std::ranges::replace(name, ' ', '_');
    return engine::Utf8::LowerCase(std::move(name));
}

std::string GetMissionType(LevelTypes levelType) {
    switch (levelType) {
        case LevelTypes::Merge:
            return "main";
        case LevelTypes::StickerBook:
            return "sticker_book";
        case LevelTypes::Delivery_Merge:
            return "delivery_main";
        case LevelTypes::Delivery_StickerBook:
            return "delivery_sticker_book";
        case LevelTypes::LiveOps:
            return "live_ops";
    }
    // Reached only by a value outside the cases above; a new level type needs its own case.
    return "level_type_error";
}

const char* Name(AnalyticPlacementType type) {
    // Indexed by the enum's value, so the order must follow AnalyticPlacementType.
    static constexpr const char* names[] = {"popup", "shop", "iap", "gem", "empty"};
    return names[int(type)];
}

ImpressionAdditionalDataParameter& ImpressionAdditionalDataParameter::AppendItemType(ItemType type) {
    static constexpr const char* names[] = {"iap", "rv", "economy"};
    return Set("item_type", names[int(type)]);
}

MissionAdditionalDataParameter& MissionAdditionalDataParameter::AppendActiveMission() {
    LevelTypes levelType = frame::Constants::LastActiveLevelType;
    auto level = Sources.Level(frame::Constants::LastActiveStickerBookId);
    AppendMissionType(GetMissionType(levelType));
    // An empty name is skipped, so a name appended earlier stays. SendEconomyEvent relies on this
    // to keep its empty text.
    if (!level.Name.empty()) AppendMissionName(ValidateMissionName(level.Name));
    AppendMissionId(level.AnalyticNumber);
    // Only LiveOps levels have a saved attempt; other types report 1.
    return AppendMissionAttempt(
        levelType == LevelTypes::LiveOps ? frame::Constants::ActiveLiveOpsMissionAttempt : 1);
}

AdditionalData::AdditionalData(std::initializer_list<AdditionalDataParameter> groups) {
    for (const auto& group : groups) {
        // Compares with the groups already added, so the second of two equal names throws and the
        // object is never constructed.
        for (const auto& [name, values] : _values)
            if (name == group.ParameterName) throw std::logic_error("an event has two groups " + name);
        _values.emplace_back(group.ParameterName, group.Values);
    }
}

namespace {
const frame::SavedIntWrapper impressionId("impression_id");
}
// Reading does not advance the number; the caller must call Increment after using it.
int ImpressionId::Value() {
    return impressionId;
}
void ImpressionId::Increment() {
    impressionId += 1;
}

}  // namespace services

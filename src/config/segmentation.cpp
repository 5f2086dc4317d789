#include "config/segmentation.h"

#include <algorithm>

#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "engine/utf8.h"
#include "frame/saved.h"

namespace config {

namespace {

std::string TrimmedLower(std::string_view text) {
    return engine::Utf8::LowerCase(engine::Utf8::Trimmed(text));
}

/// `config` must outlive the returned group.
const SegmentationSubGroup* PlayersGroup(const SegmentationSubGroupConfig& config) {
    return SegmentationSubGroupFilter::GetGroup(frame::SavedStringWrapper(AttributeNames::Network),
                                                frame::SavedStringWrapper(AttributeNames::Campaign), config);
}

}  // namespace

bool SegmentationSubGroupFilter::Matches(const std::string& value, const std::vector<std::string>& configured,
                                         AttributionMatchMode mode) {
    bool contains = mode == AttributionMatchMode::ContainsIgnoreCaseTrimmed;
    if (!contains && mode != AttributionMatchMode::ExactIgnoreCaseTrimmed)
        return std::ranges::find(configured, value) != configured.end();
    std::string wanted = TrimmedLower(value);
    return !wanted.empty() && std::ranges::any_of(configured, [&](const std::string& entry) {
        std::string candidate = TrimmedLower(entry);
        return !candidate.empty() && (contains ? wanted.find(candidate) != wanted.npos : wanted == candidate);
    });
}

const SegmentationSubGroup* SegmentationSubGroupFilter::GetGroup(const std::string& network,
                                                                 const std::string& campaign,
                                                                 const SegmentationSubGroupConfig& config) {
    auto found = std::ranges::find_if(config.Groups, [&](const auto& group) {
        return Matches(network, group.Networks, config.MatchMode) ||
               Matches(campaign, group.Campaigns, config.MatchMode);
    });
    return found == config.Groups.end() ? nullptr : &*found;
}

std::string GetSegmentationSubGroup() {
    auto config = GetConfig<SegmentationSubGroupConfig>();
    const auto* group = PlayersGroup(*config);
    return group ? group->Name : "";
}

std::optional<int> GetStartingGems() {
    auto config = GetConfig<SegmentationSubGroupConfig>();
    const auto* group = PlayersGroup(*config);
    return group && group->StartingGems >= 0 ? std::optional(group->StartingGems) : std::nullopt;
}

}  // namespace config

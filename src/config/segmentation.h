#pragma once

#include <optional>
#include <string>
#include <vector>

#include "frame/record.h"

namespace config {

enum class AttributionMatchMode { Exact = 0, ExactIgnoreCaseTrimmed = 1, ContainsIgnoreCaseTrimmed = 2 };

struct SegmentationSubGroup {
    std::string Name;
    int StartingGems = -1;  ///< Negative: the general number.
    std::vector<std::string> Networks, Campaigns;
    RECORD(Name, StartingGems, Networks, Campaigns)
};

/// Sorts players into groups by where their install came from; the first group that matches counts.
struct SegmentationSubGroupConfig {
    static constexpr char ConfigKey[] = "SegmentationSubGroupConfig";
    AttributionMatchMode MatchMode = AttributionMatchMode::Exact;
    std::vector<SegmentationSubGroup> Groups;
    RECORD(MatchMode, Groups)
};

namespace SegmentationSubGroupFilter {
/// Null when no group matches.
const SegmentationSubGroup* GetGroup(const std::string& network, const std::string& campaign,
                                     const SegmentationSubGroupConfig& config);
/// An unknown mode matches as Exact does.
bool Matches(const std::string& value, const std::vector<std::string>& configured, AttributionMatchMode mode);
}  // namespace SegmentationSubGroupFilter

/// The name of this player's group; empty without one.
std::string GetSegmentationSubGroup();
/// The gems with which this player's group starts; none when it has no number of its own.
std::optional<int> GetStartingGems();

}  // namespace config

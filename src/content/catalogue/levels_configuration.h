#pragma once

#include <string>
#include <vector>

#include "content/catalogue/emitter_settings.h"
#include "economy/iap_payout.h"
#include "frame/record.h"

namespace content {

/// Where a pack comes from. A local one is only downloaded if it didn't ship with the game.
enum class TypeLocation { Local = 0, Remote = 1 };

enum class OpenLevelType { Default = 0, Ads = 1, Soft = 2, Hard = 3 };

/// One book of the catalogue.
struct LevelInfo {
    std::string Id;  ///< Key of the player's progress.
    std::string LevelName;
    std::string LoopNames;  ///< Names for later loops, separated by commas.
    std::string BundleName;
    int64_t BundleVersion = 0;
    int64_t PreviewBundleVersion = 0;
    TypeLocation Location = TypeLocation::Local;
    content::OpenLevelType OpenLevelType = content::OpenLevelType::Default;
    content::EmitterSettings EmitterSettings;
    std::vector<economy::IAPPayout> RewardsForComplete;
    RECORD(Id, LevelName, LoopNames, BundleName, BundleVersion, PreviewBundleVersion, Location, OpenLevelType,
           EmitterSettings, RewardsForComplete)

    /// The single names, empty ones included; an empty list when there are no loop names.
    std::vector<std::string> LoopNamesArray() const;
};

/// Consecutive main books that pay one more reward together.
struct LevelGroupInfo {
    int Count = 0;
    int VariationIndex = 0;  ///< The group's look in the gallery.
    economy::IAPPayout Reward;
    RECORD(Count, VariationIndex, Reward)
    USABLE(AsCount(Count))
};

/// The catalogue document.
struct LevelsConfiguration {
    static constexpr char DocumentKey[] = "LevelsConfiguration";
    int LevelAlwaysOpenCount = 3;  ///< Main books that are open from the start.
    std::vector<LevelInfo> LevelInfos;
    std::vector<LevelInfo> AdditionalInfos;  ///< Books of the big-sticker-book events.
    std::vector<LevelInfo> FruitMergeInfos;
    std::vector<LevelInfo> DeliveryInfos;
    std::vector<LevelInfo> StoryInfos;
    std::vector<LevelGroupInfo> GroupInfos;
    RECORD(LevelAlwaysOpenCount, LevelInfos, AdditionalInfos, FruitMergeInfos, DeliveryInfos, StoryInfos,
           GroupInfos)
    USABLE(AsCount(LevelAlwaysOpenCount), HasNamesForAll())

  private:
    /// The player's progress in a book is stored under the book's name, so each needs one.
    bool HasNamesForAll() const {
        for (const auto* infos :
             {&LevelInfos, &AdditionalInfos, &FruitMergeInfos, &DeliveryInfos, &StoryInfos})
            for (const auto& info : *infos)
                if (info.Id.empty()) return false;
        return true;
    }
};

}  // namespace content

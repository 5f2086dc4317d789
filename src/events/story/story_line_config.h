#pragma once

#include <functional>
#include <string>
#include <vector>

#include "content/packs/smart_bundle_loader.h"
#include "live/battle_pass.h"

namespace events {

enum class StoryGridSectionType { stickerbook = 0, text = 1 };

/// One part of a story's page: a book's picture or a passage of text.
struct StoryGridSection {
    engine::Vec2 Position{0};  ///< The upper left corner, from that of the page; y counts upwards.
    engine::Vec2 Size{0};
    StoryGridSectionType Type = StoryGridSectionType::stickerbook;
    std::string AdditionalData;  ///< The book's id, or the text.
    RECORD(Position, Size, Type, AdditionalData)
    USABLE(IsPlace(Position), IsPlace(Size))
};

struct StoryGrid {
    std::vector<StoryGridSection> Sections;  ///< As they are read.
    RECORD(Sections)

    static constexpr float Width = 924, Top = 84;
    /// What a text takes at that width.
    using HeightOf = std::function<float(const std::string& text, float width)>;
    /// Sections without a size are put onto the page in their turn: a book with the passages after it beside
    /// it, once on its right, once on its left; those before the first book over the whole width.
    void Arrange(const HeightOf& heightOf);
    float Height() const;
};

struct StoryLineConfig {
    std::string Id;
    std::string Title;
    content::SmartBundleDownloadRequest SkinBundle;
    std::string BattlePassId;
    std::vector<std::string> StoryIds;  ///< Its books.
    engine::Color Color{0, 0, 0, 0}, EmitterColor{0, 0, 0, 0};
    std::string BackgroundId;
    int64_t BackgroundVersion = 0;
    float DropChance = 102;  ///< Of special energy, for each sticker finished on the main board.
    int DropCount = 3;
    live::BattlePassConfig BattlePassConfig;
    events::StoryGrid StoryGrid;
    RECORD(Id, Title, SkinBundle, BattlePassId, StoryIds, Color, EmitterColor, BackgroundId,
           BackgroundVersion, DropChance, DropCount, BattlePassConfig, StoryGrid)
    USABLE(IsCount(DropCount))

    int CountCompletedStickerBooks() const;
    /// Its first book was opened.
    bool CalculateIsStarted() const;
    /// A book that the catalogue doesn't know keeps it incomplete.
    bool IsComplete() const {
        return !StoryIds.empty() && CountCompletedStickerBooks() == int(StoryIds.size());
    }
};

/// All stories of the game, whether their events run or not.
struct StoriesConfig {
    static constexpr char DocumentKey[] = "StoriesConfig";
    std::vector<StoryLineConfig> _configs;
    RECORD(_configs)
    /// Null when there is none.
    const StoryLineConfig* TryGetConfig(const std::string& id) const;
};

}  // namespace events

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
    engine::Vec2 Position{0};  ///< The upper left corner, counted from that of the page; y points upwards.
    engine::Vec2 Size{0};
    StoryGridSectionType Type = StoryGridSectionType::stickerbook;
    std::string AdditionalData;  ///< The book's id, or the text.
    RECORD(Position, Size, Type, AdditionalData)
    USABLE(AsPlace(Position), AsPlace(Size))
};

struct StoryGrid {
    std::vector<StoryGridSection> Sections;  ///< In reading order.
    RECORD(Sections)

    static constexpr float Width = 924, Top = 84;
    /// The height of a text at this width.
    using HeightOf = std::function<float(const std::string& text, float width)>;
    /// Places the sections without a size. The passages after a book stand beside it, alternately on its
    /// right and left. Passages before the first book take the whole width.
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
    float DropChance = 102;  ///< The chance that a sticker finished on the main board drops special energy.
    int DropCount = 3;
    live::BattlePassConfig BattlePassConfig;
    events::StoryGrid StoryGrid;
    RECORD(Id, Title, SkinBundle, BattlePassId, StoryIds, Color, EmitterColor, BackgroundId,
           BackgroundVersion, DropChance, DropCount, BattlePassConfig, StoryGrid)
    USABLE(AsCount(DropCount))

    int CountCompletedStickerBooks() const;
    /// Whether a book of the story was opened.
    bool CalculateIsStarted() const;
    /// Whether all its books are finished, apart from those that were withdrawn.
    bool IsComplete() const;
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

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <set>

#include "config/shipped_defaults.h"
#include "content/catalogue/levels_configuration.h"
#include "engine/game_loop.h"
#include "engine/pack.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_tasks_config.h"
#include "events/story/story_line_config.h"

namespace events {
namespace {

template <class T>
T Shipped() {
    const std::string folder = (engine::GameLoop::ContentFolder() / "config/documents").string();
    return frame::FromJson<T>(config::ShippedDefaults(folder).Value(T::DocumentKey));
}

std::string PackFile(const std::string& name) {
    return (engine::GameLoop::ContentFolder() / "LevelBundles" / (name + ".bundle")).string();
}

int StickersOf(const std::string& book) {
    const auto pack = engine::ReadPack(PackFile(book));
    const auto level = nlohmann::json::parse(pack.files.at("LevelData.json"));
    return int(level["StickersMergeData"]["StickersInitializeData"].size());
}

std::set<std::string> Ids(const std::vector<content::LevelInfo>& books) {
    std::set<std::string> ids;
    for (const auto& book : books) ids.insert(book.Id);
    return ids;
}

void ExpectPlayable(const live::BattlePassConfig& pass, const engine::Color& ground,
                    const engine::Color& emitter, int stickers) {
    EXPECT_EQ(ground.a, 1);
    EXPECT_EQ(emitter.a, 1);
    EXPECT_GE(pass.MaxLevel(), 2);
    for (const auto& level : pass.Levels) EXPECT_GT(level.CountForOpen, 0);
    EXPECT_LE(pass.CalculateSumCountForOpenLevel(pass.MaxLevel()), stickers)
        << "the last reward can't be reached";
}

void ExpectArt(const std::vector<std::string>& packs) {
    for (const std::string& name : packs)
        EXPECT_FALSE(engine::ReadPack(PackFile(name)).sprites.empty()) << name;
}

TEST(ShippedEvents, StoriesCanBePlayedToTheirEnd) {
    const auto known = Ids(Shipped<content::LevelsConfiguration>().StoryInfos);
    for (const StoryLineConfig& story : Shipped<StoriesConfig>()._configs) {
        SCOPED_TRACE(story.Id);
        int stickers = 0;
        std::vector<std::string> books;
        for (const auto& section : story.StoryGrid.Sections)
            if (section.Type == StoryGridSectionType::stickerbook) books.push_back(section.AdditionalData);
        EXPECT_EQ(books, story.StoryIds) << "the page goes on with each book";
        for (const auto& book : books) {
            EXPECT_TRUE(known.contains(book)) << book << " would keep it incomplete for ever";
            stickers += StickersOf(book);
        }
        ExpectPlayable(story.BattlePassConfig, story.Color, story.EmitterColor, stickers);
        ExpectArt(
            {story.SkinBundle.BundleName, story.BackgroundId, story.BattlePassConfig.SkinBundle.BundleName});
    }
}

TEST(ShippedEvents, BigBooksCanBePlayedToTheirEnd) {
    for (const BigStickerBookInfo& info : Shipped<BigStickerBookConfig>().Infos) {
        SCOPED_TRACE(info.UniqueId);
        ExpectPlayable(info.BattlePassConfig, info.Color, info.EmitterColor, StickersOf(info.StickerBookId));
        ExpectArt({info.BackgroundId, info.BattlePassConfig.SkinBundle.BundleName});
    }
}

TEST(ShippedEvents, HaveStickersForTheDailyTasks) {
    std::map<DailyTaskType, int> fewest;
    const auto count = [&](DailyTaskType type, const live::BattlePassConfig& pass) {
        const int stickers = pass.CalculateSumCountForOpenLevel(pass.MaxLevel());
        fewest[type] = std::min(fewest.try_emplace(type, stickers).first->second, stickers);
    };
    for (const auto& story : Shipped<StoriesConfig>()._configs)
        for (auto type : {DailyTaskType::PasteStory, DailyTaskType::PasteStorySpecial})
            count(type, story.BattlePassConfig);
    for (const auto& book : Shipped<BigStickerBookConfig>().Infos)
        for (auto type : {DailyTaskType::PasteBigStickerBook, DailyTaskType::PasteBigStickerBookSpecial})
            count(type, book.BattlePassConfig);

    const std::string folder = (engine::GameLoop::ContentFolder() / "config/settings").string();
    const auto daily =
        frame::FromJson<DailyTasksConfig>(config::ShippedDefaults(folder).Value(DailyTasksConfig::ConfigKey));
    for (const auto& difficulty : daily.Configurations.at(0).Difficulties)
        for (const auto& day : difficulty.Days)
            for (const auto& task : day.Tasks)
                if (const auto limit = fewest.find(task.Type); limit != fewest.end())
                    EXPECT_LE(task.TargetValue, limit->second) << task.Id;
}

}  // namespace
}  // namespace events

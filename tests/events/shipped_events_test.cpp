/*
 * Checks the shipped configuration and art against each other, so that a change to one document
 * can't quietly make an event impossible to finish. The tests load documents either as typed
 * configurations or as raw JSON, and add up the stickers of the books in their packs. Those sums
 * then limit the rewards, the energy on sale and the daily tasks. Calendar tests plan several
 * years ahead and look at when the runs start. The helpers at the top hold the checks and searches
 * that the tests share.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <set>

#include "content/catalogue/levels_configuration.h"
#include "economy/chests_config.h"
#include "economy/purchases/iap_data.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_tasks_config.h"
#include "events/shipped.h"
#include "events/story/story_line_config.h"
#include "platform/event_calendar.h"

namespace events {
namespace {

// A set is enough, as the callers just ask whether a book is known. Repeated ids collapse into
// one.
std::set<std::string> Ids(const std::vector<content::LevelInfo>& books) {
    std::set<std::string> ids;
    for (const auto& book : books) ids.insert(book.Id);
    return ids;
}

// Both colours must be opaque, each level must cost something, and the levels up to the last one
// together may cost no more than the stickers there are. With 100 stickers, a pass that sums up to
// 101 fails.
void ExpectPlayable(const live::BattlePassConfig& pass, const engine::Color& ground,
                    const engine::Color& emitter, int stickers) {
    EXPECT_EQ(ground.a, 1);
    EXPECT_EQ(emitter.a, 1);
    EXPECT_GE(pass.MaxLevel(), 2);
    for (const auto& level : pass.Levels) EXPECT_GT(level.CountForOpen, 0);
    EXPECT_LE(pass.CalculateSumCountForOpenLevel(pass.MaxLevel()), stickers)
        << "the last reward can't be reached";
}

// A pack that can be read but holds no sprites fails too, and the message names it.
void ExpectArt(const std::vector<std::string>& packs) {
    for (const std::string& name : packs)
        EXPECT_FALSE(engine::ReadPack(PackFile(name)).sprites.empty()) << name;
}

/// Collects all lists with this name in a configuration. Each entry is reduced to a text that identifies it.
void CollectLists(const nlohmann::json& json, const std::string& list, std::vector<std::string>& found) {
    // The list of an object is recorded before the search goes deeper, so the texts come in the
    // order of the document, outer lists first. The tests rely on this order when they pair lists
    // with known beginnings.
    if (json.is_object() && json.contains(list)) {
        std::string text;
        for (const auto& entry : json[list]) {
            // A level is reduced to its two payout types as numbers, free before paid: types 3 and
            // 7 give "3/7 ". Amounts are left out, so they may be rebalanced without failing the
            // comparison.
            if (entry.contains("Free")) {
                for (const char* track : {"Free", "Paid"}) {
                    economy::IAPPayout payout;
                    frame::JsonReader::Read(entry[track]["Payout"], payout);
                    text += std::to_string(int(payout.Type)) + (*track == 'F' ? "/" : " ");
                }
            } else if (entry.contains("Reward")) {
                text += std::string(entry["Reward"]["Id"]) + " ";
            } else if (entry.contains("TourName")) {
                text += std::string(entry["TourName"]) + ", ";
            } else {
                // An entry with a product is named by it. Without one it is "ad" if an
                // advertisement unlocks it, otherwise "free".
                text += entry.value("ProductId", entry.value("IsRewardAd", false) ? "ad" : "free") + " ";
            }
        }
        found.push_back(text);
    }
    // Iterating over a plain JSON value yields that value itself, so without this check the
    // recursion would not end.
    if (json.is_structured())
        for (const auto& part : json) CollectLists(part, list, found);
}

/// What the shipped files say, but for this one.
std::string AllBut(const std::string& file) {
    // Settings and documents are joined into one text, which is good enough for searching for a
    // quoted id. The order of the files is unspecified.
    std::string all;
    for (const char* folder : {"settings", "documents"})
        for (const auto& entry :
             std::filesystem::directory_iterator(engine::GameLoop::ContentFolder() / "config" / folder)) {
            // The name is compared without its extension, so callers pass a bare configuration
            // key.
            if (entry.path().stem() == file) continue;
            std::ifstream stream(entry.path());
            all.append(std::istreambuf_iterator<char>(stream), {});
        }
    return all;
}

// A chest counts as won if its id is mentioned in some other configuration file. The chests' own
// file is left out, because it would mention each of them.
TEST(ShippedRewards, EveryChestIsWonSomewhere) {
    const std::string folder = (engine::GameLoop::ContentFolder() / "config/settings").string();
    const std::string name = economy::ChestsConfig::ConfigKey, others = AllBut(name);
    const auto chests = frame::FromJson<economy::ChestsConfig>(config::ShippedDefaults(folder).Value(name));
    EXPECT_FALSE(chests.AllChests().empty());
    // The quotation marks make the match exact: without them "chest_1" would also be found inside
    // "chest_10".
    for (const std::string& id : chests.AllChests())
        EXPECT_NE(others.find('"' + id + '"'), std::string::npos) << id;
}

TEST(ShippedRewards, BooksListWhatTheyPay) {
    const auto levels = Shipped<content::LevelsConfiguration>();
    // Books of events must list no rewards of their own, whereas the delivery books below must
    // list some.
    for (const auto* eventBooks : {&levels.AdditionalInfos, &levels.StoryInfos})
        for (const auto& book : *eventBooks) EXPECT_TRUE(book.RewardsForComplete.empty()) << book.Id;
    for (const auto& book : levels.DeliveryInfos) {
        EXPECT_FALSE(book.RewardsForComplete.empty()) << book.Id;
        const auto count = [&book](const char* id) {
            return std::ranges::count(book.RewardsForComplete, id, &economy::IAPPayout::Id);
        };
        // Each such chest needs its own key in the same book. Books with neither pass, as zero
        // equals zero.
        EXPECT_EQ(count("pinata_chest"), count("pinata_key")) << "it would take the bat of the daily tasks";
    }
}

TEST(ShippedEvents, AreAnnouncedWhenNotificationsTellOfTheirStart) {
    std::ifstream file(engine::GameLoop::ContentFolder() / "config/settings/UniqueEventsCalendar.json");
    const auto calendar = nlohmann::json::parse(file);
    std::set<std::string> announced;
    // One row with a positive duration is enough for its event type. A row without the field
    // counts as zero and announces nothing.
    for (const auto& entry : calendar["Events"])
        if (entry["Row"].value("AnnouncementDuration", 0) > 0)
            announced.insert(entry["Row"]["UniqueEventType"]);
    for (const char* type : {"BigStickerBook", "PiggyBank", "EndlessOffer", "FallStickersEvent", "Flowers"})
        EXPECT_TRUE(announced.contains(type)) << type;
}

TEST(ShippedEvents, PumpkinsBelongToAutumn) {
    std::ifstream file(engine::GameLoop::ContentFolder() / "config/settings/UniqueEventsCalendar.json");
    const std::string calendar{std::istreambuf_iterator<char>(file), {}};
    std::set<std::string> runs;
    // Weekly steps from 2026 to the end of 2030 plan the same run several times. The set of row
    // ids counts it once.
    for (frame::TimeSave day{2026, 1, 1}; day.Year < 2031; day = day.AddDays(7)) {
        const auto rows = nlohmann::json::parse(platform::PlanEvents(calendar, int64_t(day.Date())));
        for (const auto& row : rows["Events"]) {
            // A row without an event id reads as empty text and is skipped like the other themes.
            if (row.value("UniqueEventId", "").find("halloween") == std::string::npos) continue;
            runs.insert(row["Id"]);
            frame::TimeSave start;
            frame::JsonReader::Read(row["Start"], start);
            EXPECT_EQ(start.Month, 10) << row;
        }
    }
    // Five years with two runs each make ten. The exact number also catches a calendar that plans
    // none, where the loop would have nothing to check.
    EXPECT_EQ(runs.size(), 10u) << "each year for both kinds of big books";
}

// Reduces each list to a text and demands that it still starts with the known one. Appending
// passes, while inserting, removing or reordering earlier entries changes the beginning and fails.
TEST(ShippedEvents, ListsThatPlayersHaveAPlaceInOnlyGrowAtTheirEnd) {
    struct Known {
        const char *file, *list;
        /// The known beginnings of these lists. When you add an entry to one of the lists, add it here, too.
        std::vector<std::string> beginnings;
    };
    // Two stories share this beginning, so it is written once and used for both.
    const std::string stories = "0/0 3/7 0/0 7/12 12/0 3/7 ";
    for (const Known& known : {
             Known{"settings/FlowersEventConfig",
                   "Levels",
                   {"3/0 0/3 3/7 7/0 0/3 3/21 7/0 0/12 3/3 7/0 0/21 12/12 "}},
             {"settings/FallStickersEventConfig",
              "Levels",
              {"3/0 0/3 13/13 7/0 0/21 14/14 3/0 20/3 13/7 12/12 7/13 14/20 3/0 0/21 13/14 20/0 14/3 3/7 0/0 "
               "0/0 "}},
             {"documents/BigStickerBookConfig", "Levels", {"0/0 3/7 0/0 7/12 12/0 0/0 "}},
             {"documents/StoriesConfig", "Levels", {stories, stories, "0/0 3/21 7/0 0/7 19/0 0/0 "}},
             {"documents/EndlessOfferEventConfig",
              "Packs",
              {"free ad endless_1 free ad endless_2 free ad endless_3 free "}},
             {"settings/ProgressRoadEventConfig", "Stages", {"chest_3 chest_5 chest_8 "}},
             {"settings/RaceConfigCollection",
              "Tours",
              {"Farm Sprint, Beach Dash, Jungle Run, Sky Grand Prix, ",
               "Lagoon Sprint, Coral Dash, Tide Run, Ocean Grand Prix, ",
               "Moon Sprint, Comet Dash, Ring Run, Galaxy Grand Prix, "}},
         }) {
        SCOPED_TRACE(known.file);
        std::ifstream file(engine::GameLoop::ContentFolder() / "config" /
                           (std::string(known.file) + ".json"));
        std::vector<std::string> lists;
        CollectLists(nlohmann::json::parse(file), known.list, lists);
        // Fewer lists than known means that one was removed. This has to stop the test, because
        // the loop below runs over the lists found and wouldn't notice.
        ASSERT_GE(lists.size(), known.beginnings.size());
        for (size_t i = 0; i < lists.size(); ++i) {
            // Lists beyond the known ones are held to the last beginning: with three beginnings, a
            // fourth list is compared with the third. A file with a single beginning therefore
            // demands it of all its lists.
            const auto& beginning = known.beginnings[std::min(i, known.beginnings.size() - 1)];
            EXPECT_TRUE(lists[i].starts_with(beginning)) << lists[i] << "\nbegan with\n" << beginning;
        }
    }
}

TEST(ShippedEvents, FlowersFitTheirSeason) {
    std::ifstream file(engine::GameLoop::ContentFolder() / "config/settings/UniqueEventsCalendar.json");
    const std::string calendar{std::istreambuf_iterator<char>(file), {}};
    // The months in which a run of each theme may start. Themes that aren't named here are not
    // checked.
    const std::map<std::string, std::set<int>> months{{"snow", {11, 12, 1, 2, 3}},
                                                      {"egg_hunt", {3, 4}},
                                                      {"flowers", {2, 3, 4, 5, 6, 8, 9, 10, 11}},
                                                      {"summer_vibes", {6, 7, 8, 9}}};
    // Each plan is made as of its day, so stepping by two weeks walks through six years of
    // seasons.
    for (frame::TimeSave day{2026, 1, 1}; day.Year < 2032; day = day.AddDays(14)) {
        const auto plan = nlohmann::json::parse(platform::PlanEvents(calendar, int64_t(day.Date())));
        for (const auto& row : plan["Events"])
            if (const auto theme = months.find(row.value("UniqueEventId", "")); theme != months.end()) {
                // The date is text with the year first: from "2026/11/3" the cut leaves "11/3",
                // and the conversion stops at the slash with 11. This needs a year of four digits.
                const int month = std::stoi(std::string(row["Start"]).substr(5));
                EXPECT_TRUE(theme->second.contains(month)) << theme->first << " on " << row["Start"];
            }
    }
}

// The page of a story and its list of books are kept separately in the configuration, so they are
// compared before the stickers are counted.
TEST(ShippedEvents, StoriesCanBePlayedToTheirEnd) {
    const auto known = Ids(Shipped<content::LevelsConfiguration>().StoryInfos);
    for (const StoryLineConfig& story : Shipped<StoriesConfig>()._configs) {
        SCOPED_TRACE(story.Id);
        int stickers = 0;
        std::vector<std::string> books;
        for (const auto& section : story.StoryGrid.Sections)
            if (section.Type == StoryGridSectionType::stickerbook) books.push_back(section.AdditionalData);
        // Vectors are compared, so the order and the number of books matter, not just which ones
        // occur.
        EXPECT_EQ(books, story.StoryIds) << "the page goes on with each book";
        for (const auto& book : books) {
            EXPECT_TRUE(known.contains(book)) << book << " would keep it incomplete for ever";
            stickers += StickersOf(book);
        }
        // One pass spans the whole story, hence the stickers of all its books together.
        ExpectPlayable(story.BattlePassConfig, story.Color, story.EmitterColor, stickers);
        ExpectArt(
            {story.SkinBundle.BundleName, story.BackgroundId, story.BattlePassConfig.SkinBundle.BundleName});
    }
}

// Unlike a story, a big book has a pass to itself, so its own stickers alone must reach the last
// reward.
TEST(ShippedEvents, BigBooksCanBePlayedToTheirEnd) {
    for (const BigStickerBookInfo& info : Shipped<BigStickerBookConfig>().Infos) {
        SCOPED_TRACE(info.UniqueId);
        ExpectPlayable(info.BattlePassConfig, info.Color, info.EmitterColor, StickersOf(info.StickerBookId));
        ExpectArt({info.BackgroundId, info.BattlePassConfig.SkinBundle.BundleName});
    }
}

// The largest book or story of each event sets the limit, since one offer is checked for the event
// as a whole. A book of 100 stickers would allow 800 energy.
TEST(ShippedEvents, AreSoldNoMoreEnergyThanTheirBooksTake) {
    std::map<std::string, int> most;
    for (const BigStickerBookInfo& info : Shipped<BigStickerBookConfig>().Infos)
        for (const char* event : {"BigStickerBook/", "BigSpecialStickerBook/"})
            most[event] = std::max(most[event], EnergyOfSticker * StickersOf(info.StickerBookId));
    for (const StoryLineConfig& story : Shipped<StoriesConfig>()._configs) {
        int stickers = 0;
        for (const auto& book : story.StoryIds) stickers += StickersOf(book);
        most["StoryLine/"] = std::max(most["StoryLine/"], EnergyOfSticker * stickers);
    }

    const auto shop = Shipped<economy::IAPDataConfig>();
    // Both kinds of offers go into one list of pointers to their common base, so a single loop can
    // check them.
    std::vector<std::shared_ptr<economy::IAPOfferData>> offers(shop.EventOffers.begin(),
                                                               shop.EventOffers.end());
    offers.insert(offers.end(), shop.EventSpecialOffers.begin(), shop.EventSpecialOffers.end());
    int compared = 0;
    for (const auto& offer : offers)
        for (const auto& [event, limit] : most) {
            // The offer's whole JSON is searched for the event's name. The leading space ties the
            // match to the start of a word, and the slash in the key to its end.
            if (frame::ToJson(*offer).find(" " + event) == std::string::npos) continue;
            int energy = 0;
            for (const auto& payout : offer->GetPayouts()) {
                using Type = economy::IAPPayoutType;
                // Plain energy counts one for one. The unlimited kind is converted by whole
                // division, so an amount of 3600 adds 360.
                if (payout.Type == Type::energy_blue || payout.Type == Type::energy_special)
                    energy += payout.Amount;
                // An event's card gives thirty stickers every five minutes.
                if (payout.Type == Type::energy_blue_infinity) energy += payout.Amount / 10;
            }
            // An offer tied to an event but without energy would pass the limit trivially, so it
            // must bring some.
            EXPECT_GT(energy, 0) << offer->Title;
            EXPECT_LE(energy, limit) << offer->Title;
            ++compared;
        }
    // Matching by text could silently find nothing and leave nothing compared. When an event offer
    // is added or removed, this number has to follow.
    EXPECT_EQ(compared, 3);
}

// A task may come up during any story or book, so its target must fit the one whose pass needs the
// fewest stickers.
TEST(ShippedEvents, HaveStickersForTheDailyTasks) {
    std::map<DailyTaskType, int> fewest;
    const auto count = [&](DailyTaskType type, const live::BattlePassConfig& pass) {
        const int stickers = pass.CalculateSumCountForOpenLevel(pass.MaxLevel());
        // The first pass of a type is stored as it is, later ones can just lower it: 120, then 90,
        // then 100 leaves 90.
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
    // Tasks of types that were not collected above have no limit here and are passed over.
    for (const auto& difficulty : daily.Configurations.at(0).Difficulties)
        for (const auto& day : difficulty.Days)
            for (const auto& task : day.Tasks)
                if (const auto limit = fewest.find(task.Type); limit != fewest.end()) {
                    EXPECT_LE(task.TargetValue, limit->second) << task.Id;
                }
}

}  // namespace
}  // namespace events

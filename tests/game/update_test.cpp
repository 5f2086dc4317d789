// New settings reach a player who has begun something.

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <set>

#include "content/catalogue/level_configs_container.h"
#include "economy/currency/currency_storage.h"
#include "economy/purchases/iap_service.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/endless_offer/endless_offer_event.h"
#include "events/flowers/flowers_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/progress_road/progress_road_event.h"
#include "events/race/race_event.h"
#include "events/story/story_line_event.h"
#include "frame/time_utils.h"
#include "game/paster.h"
#include "live/events_system.h"
#include "minigame/fruit_event.h"
#include "platform/local_store.h"
#include "support/served_settings.h"

using namespace events;
using content::Catalogue;
using nlohmann::json;

namespace {

/// A player who has finished all main books, unless it is a newcomer. The game gets its settings from a
/// server.
class Update : public testing::Test {
  protected:
    // Starts from the shipped settings and replaces the calendar by one run of each event type,
    // all from 25 to 30 December 2026. The tests change these copies between two starts.
    Update() {
        for (const char* key :
             {"BotConfigCollection", "DailyTasksConfig", "FallStickersEventConfig", "FlowersEventConfig",
              "IAPProductsConfig", "PiggyBankConfig", "ProgressRoadEventConfig", "RaceConfigCollection"})
            settings[key] = Shipped("settings", key);
        for (const auto& [key, manifest] : Manifests) documents[key] = Shipped("documents", key);
        // Indexing a json value that is still null makes it an object, so both levels come into
        // being here.
        json& rows = settings["UniqueEventsConfig"]["Events"] = json::array();
        // The first entry names its type, so that the braces after it can be read as pairs of the
        // same type.
        for (const auto& [type, contents] : {std::pair("DailyTasks", "daily"),
                                             {"Flowers", "snow"},
                                             {"StoryLine", "parrots_treasure"},
                                             {"FallStickersEvent", "fruit_snow"},
                                             {"BigStickerBook", "candy,safari,dinosaurs"},
                                             {"RaceEvent", "race_1"},
                                             {"PiggyBank", ""},
                                             {"EndlessOffer", ""},
                                             {"ProgressRoad", "road"}})
            rows.push_back({{"Id", std::string("run_of_") + type},
                            {"UniqueEventId", contents},
                            {"UniqueEventType", type},
                            {"Start", "2026/12/25/0/0/0"},
                            {"CriticalStart", "2026/12/30/0/0/0"},
                            {"End", "2026/12/30/0/0/0"},
                            {"IsCanStart", ""}});
    }
    // A file that can't be opened reads as empty, on which the parser throws, so a wrong key ends
    // the test at once.
    static json Shipped(const char* folder, const std::string& key) {
        std::ifstream file(engine::GameLoop::ContentFolder() / "config" / folder / (key + ".json"));
        return json::parse(file);
    }
    // Starts the game, or starts it again with the settings as they are now. What the player has
    // stored stays in the folder between the two.
    void Start() {
        // Has to be read before the reset, after which there is no player in either case.
        const bool isFirst = !player;
        player.reset();
        // Every start announces its documents under a higher number, so that changed ones count as
        // new.
        ++version;
        json answer = settings;
        // A document goes into a file of its own; the settings carry only a manifest that names it
        // and its version. A document without an entry in Manifests makes `at` throw.
        for (const auto& [key, document] : documents) {
            std::ofstream(data.Path() / (key + ".json")) << document;
            answer[Manifests.at(key)] = {{"Version", version}, {"Key", key}, {"ConfigName", key}};
        }
        test::ServeSettings(data, answer.dump());
        player.emplace(data);
        // Saved values are written between the making of the player and its Start, so that the
        // game already finds them when it starts. The books are finished only the first time;
        // otherwise a second start would complete what the test had begun.
        if (!isNewcomer) frame::SavedIntWrapper("player_info_stars") = 100;
        for (const json& book : documents["LevelsConfiguration"]["LevelInfos"])
            if (isFirst && !isNewcomer)
                content::StickerBookRepository(book["Id"]).SilentSetStickerBookComplete();
        ASSERT_TRUE(player->Start());
        using platform::LocalStore;
        // The store answers every purchase at once with Bought, so Buy needs no tap.
        LocalStore::Dialog = [](const std::string&, auto answer) { answer(LocalStore::Answer::Bought); };
    }
    template <class T>
    static T& Run() {
        // Takes the first event of the type. There has to be one, since the front of an empty list
        // is undefined.
        return *live::Events().GetEvents<T>().front();
    }
    static int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }
    /// Fills books without pasting each sticker.
    static void Paste(const std::string& id, int count) {
        auto book = Catalogue().GetRepository(id);
        // The book gets at least two stickers more than the 4 that this test pastes, max(6, 4) =
        // 6, so it stays begun and doesn't become complete.
        book.SetStickersCount(std::max(6, count));
        for (int i = 0; i < count; ++i) book.SetStickerOpened(i), book.SetStickerPasted(i);
    }
    // Brings the events into the middle of things, so that a later start has something to lose.
    // They are set started first, as the steps after that work on running events.
    void BeginEverything() {
        for (const auto& event : live::Events().GetAllEvents()) event->TrySetStarted();
        Run<FlowersEventWrapper>().AddFlowers(40);
        Run<FlowersEventWrapper>().PassModel().UpdateBattlePassLevelBacked(40);
        for (auto& event : live::Events().GetEvents<BoardEventWrapper>()) {
            // The event's book is begun before stickers go into it, and its pass is moved one
            // level on.
            event->Begin(event->TargetStickerBookId());
            Paste(event->TargetStickerBookId(), 4);
            live::BattlePassModel(*event->Pass()).IncrementLevel();
        }
        live::BattlePassModel(*Run<minigame::FallStickersEventWrapper>().Pass()).IncrementLevel();
        Run<DailyTasksEventWrapper>().Tasks()->SetAllDebugTasksProgress(100);
        // Two packs are taken, which matters later: the changed offer keeps just its first two.
        for (int i = 0; i < 2; ++i) Run<EndlessOfferEventWrapper>().TakePack();
        auto& race = Run<RaceEventWrapper>().GetRace();
        // The race gets its start time and its rivals before it becomes active. The player then
        // scores the whole target of the tour, so the result and its prize depend on the old
        // settings.
        race.Data.SetStartNowTime();
        race.TourCoordinator->CreateEntities(true);
        race.StateMachine->ChangeState(RaceTourStateType::ActiveTour);
        race.Player()->FastAddScore(race.Data.CurrentTour().TargetScore);
        // Lets the game take in the changes before anybody looks at them.
        player->game.Seconds(2);
    }
    /// Everything that the player is in the middle of.
    std::map<std::string, std::string> Begun() {
        // Flattens the progress into text, so that two starts can be compared entry by entry and a
        // failure names what was lost. Keys begin with the id of the run, for example
        // "run_of_RaceEvent", which stays the same when the contents of the row change.
        std::map<std::string, std::string> begun;
        for (const auto& event : live::Events().GetAllEvents()) {
            begun[event->Id()] = event->UniqueId();
            begun[event->Id() + " state"] = std::to_string(int(event->State()));
            // An event without a pass has no levels to record.
            if (!event->Pass()) continue;
            const live::BattlePassModel pass(*event->Pass());
            begun[event->Id() + " pass"] = frame::ToJson(event->Pass()->Levels);
            begun[event->Id() + " level"] = std::to_string(pass.Level());
        }
        for (const auto& event : live::Events().GetEvents<BoardEventWrapper>())
            begun[event->Id() + " points"] = std::to_string(event->CalculatePastedStickersCount());
        begun["story"] = Run<StoryLineEventWrapper>().TargetStickerBookId();
        begun["big book"] = Run<BigStickerBookEventWrapper>().TargetStickerBookId();
        begun["tasks"] = std::to_string(Run<DailyTasksEventWrapper>().Tasks()->GetClaimableRewardsCount());
        // There may be no such pack. The entry is then left out, and a test that had it before
        // notices.
        if (const auto* pack = Run<EndlessOfferEventWrapper>().GetPackInto(5))
            begun["offer"] = frame::ToJson(*pack);
        auto& race = Run<RaceEventWrapper>().GetRace();
        begun["race"] = std::to_string(int(race.State()));
        // The set sorts the names, so another order of the rivals is no difference.
        std::set<std::string> racers;
        for (const auto& racer : race.TourCoordinator->Entities()) racers.insert(racer->Name());
        begun["racers"] = frame::ToJson(std::vector(racers.begin(), racers.end()));
        if (const auto* prize = race.TourCoordinator->GetEndTourResponse().Reward)
            begun["prize"] = frame::ToJson(*prize);
        return begun;
    }

    bool IsOpen(const std::string& book) {
        // A book counts as open only if it has an opened emitter whose model isn't closed.
        return std::ranges::any_of(player->Scene().Emitters().GetOpenedEmitters(), [&](auto* emitter) {
            return emitter->EmitterId() == book && !emitter->Model().IsClosed();
        });
    }

    // Maps a document to the name under which the settings announce it.
    const std::map<std::string, std::string> Manifests{
        {"BigStickerBookConfig", "BigStickerBookEventManifest"},
        {"EndlessOfferEventConfig", "EndlessOfferConfigManifest"},
        {"LevelsConfiguration", "LevelsConfigurationManifest"},
        {"StoriesConfig", "StoriesConfigManifest"}};
    json settings;
    std::map<std::string, json> documents;
    int64_t version = 202612270129;
    // Has to be set before the first Start, which finishes the books of everyone else.
    bool isNewcomer = false;
    test::TemporaryFolder data;
    // Declared after the folder and so destroyed before it: the game ends while its files are
    // still there.
    std::optional<test::Paster> player;
};

// Changes nearly everything that the begun events were built from and then compares. Purchases are
// made just before the restart, so they too have to be honoured by the new start.
TEST_F(Update, OfEverythingCostsNothingThatWasBegun) {
    Start();
    BeginEverything();
    auto& road = *Run<ProgressRoadEventWrapper>().Road();
    // The last book of the road is left unfinished, and it is the one to be withdrawn. The road
    // can then only be completed if the game passes over it.
    const std::string last = road.GetCell(road.CellCount() - 1).StickerBookId;
    for (int i = 0; i < road.CellCount() - 1; ++i)
        Catalogue().GetRepository(road.GetCell(i).StickerBookId).SilentSetStickerBookComplete();
    const economy::IAPPayout roadPrize = road.GetFinalReward();
    auto& piggy = Run<PiggyBankEventWrapper>();
    while (!piggy.IsFull()) piggy.StickerCollected(0);
    const std::vector<std::string> repeated{"arctic 2", "forest 2", "music_room 2"};
    for (const auto& book : repeated) Catalogue().GetRepository(book).SetStickerBookOpened();
    // Taken before the purchases, as are the gems, so that the effect of the purchases can be told
    // apart.
    auto before = Begun();
    const int held = piggy.CollectedReward(), gems = Gems();
    // The game is gone when the store answers.
    platform::LocalStore().Buy(piggy.Bank().ProductId);
    // The bank has been paid for, so its state is expected to move on and is not compared.
    before.erase(piggy.Id() + " state");
    platform::LocalStore().Buy(Run<StoryLineEventWrapper>().Pass()->ProductId);
    platform::LocalStore().Buy("flowers_pass");

    const std::map<std::string, std::string> others{{"snow", "egg_hunt"},
                                                    {"parrots_treasure", "sleepy_star"},
                                                    {"fruit_snow", "fruit_dogs"},
                                                    {"candy,safari,dinosaurs", "halloween"},
                                                    {"race_1", "race_2"}};
    // The rows keep their ids and get other contents: the run of the race turns from race_1 to
    // race_2. Begun recorded race_1, and that has to be the answer after the restart too.
    for (json& row : settings["UniqueEventsConfig"]["Events"]) {
        row["AccessibilityLevel"] = 999;
        if (const auto other = others.find(row["UniqueEventId"]); other != others.end())
            row["UniqueEventId"] = other->second;
    }
    // The store has lost some of what was paid for.
    json& products = settings["IAPProductsConfig"]["Products"];
    for (const std::string& lost : {piggy.Bank().ProductId, std::string("flowers_pass")})
        products.erase(
            std::ranges::find_if(products, [&lost](const json& product) { return product["Id"] == lost; }));
    // The player has reached the old target. A race that took the new one would no longer have the
    // same result.
    for (json& race : settings["RaceConfigCollection"]["_dataArray"])
        for (json& tour : race["Tours"]) tour["TargetScore"] = 500;
    for (json& preset : settings["BotConfigCollection"]["_dataArray"])
        for (const char* group : {"NormalBotSettings", "TempBotSettings"})
            for (json& rivals : preset[group]) rivals["Count"] = 7;
    for (json& configuration : settings["DailyTasksConfig"]["Configurations"])
        for (json& difficulty : configuration["Difficulties"])
            for (json& day : difficulty["Days"])
                for (json& task : day["Tasks"]) task["TargetValue"] = 5000;
    // A road that took over these stages would have run out after seconds.
    for (json& road : settings["ProgressRoadEventConfig"]["Configurations"])
        for (json& stage : road["Stages"]) stage["Seconds"] = 1;
    for (json& bank : settings["PiggyBankConfig"]["Configurations"])
        bank["ProductId"] = "gems_1", bank["MinSize"] = bank["Size"] = -1;
    // Both packs that remain have already been taken, so the recorded later pack can't come from
    // the new list.
    for (json& offer : documents["EndlessOfferEventConfig"]["Configurations"])
        offer["Packs"] = {offer["Packs"][0], offer["Packs"][1]};
    for (json& story : documents["StoriesConfig"]["_configs"])
        story["BattlePassConfig"]["ProductId"] = "fruit_pass", story["StoryIds"].erase(0);
    for (json& book : documents["BigStickerBookConfig"]["Infos"]) book["StickerBookId"] = "big_halloween";
    documents["LevelsConfiguration"]["StoryInfos"].erase(3);
    json& books = documents["LevelsConfiguration"]["LevelInfos"];
    // Cells name a book with a number after it, as in "arctic 2". The added space makes "arctic"
    // match that, but not a longer id that merely begins with the same letters.
    const auto withdrawn = std::ranges::find_if(
        books, [&](const json& book) { return last.starts_with(std::string(book["Id"]) + " "); });
    ASSERT_NE(withdrawn, books.end());
    // Copied before the erase, since the withdrawn book might itself be the first. The iterator is
    // used up before the insert, which would make it invalid.
    json newBook = books[0];
    books.erase(withdrawn);
    newBook["Id"] = "opening_night";
    books.insert(books.begin(), newBook);
    Start();

    auto after = Begun();
    // Indexing a missing entry gives an empty text, so something that has vanished fails as well
    // as something that has changed.
    for (const auto& [what, how] : before) EXPECT_EQ(after[what], how) << what;
    for (const auto& book : repeated) EXPECT_TRUE(IsOpen(book)) << book;
    // The total is exact: the bank pays once, what it held before the restart and not what the new
    // settings offer.
    EXPECT_EQ(Gems(), gems + held) << "the bank was paid for";
    EXPECT_TRUE(live::BattlePassModel(*Run<StoryLineEventWrapper>().Pass()).IsPurchased());
    EXPECT_TRUE(Run<FlowersEventWrapper>().PassModel().IsPurchased());
    auto* same = Run<ProgressRoadEventWrapper>().Road();
    ASSERT_TRUE(same);
    // All books but the withdrawn one are finished, so the prize can be claimed, and it is the one
    // noted before.
    const auto prize = same->TryClaimReward(frame::TimeUtils::NowTime());
    ASSERT_TRUE(prize) << "nobody can finish a book that was withdrawn";
    EXPECT_EQ(*prize, roadPrize);
    // Completing these three has to be enough for the story.
    for (const char* book : {"story_ship", "story_island", "story_cave"})
        Catalogue().GetRepository(book).SilentSetStickerBookComplete();
    EXPECT_TRUE(Run<StoryLineEventWrapper>().Config().IsComplete()) << "its last book is gone";
}

// Here the lists are emptied instead of changed, so the game can't look up anything in them and
// has to live on what it kept. The calendar still names the runs.
TEST_F(Update, ThatWithdrawsEverythingLeavesWhatWasBegun) {
    Start();
    BeginEverything();
    const auto before = Begun();
    const std::string bank = frame::ToJson(Run<PiggyBankEventWrapper>().Bank());
    for (const auto& [key, list] : {std::pair("FallStickersEventConfig", "Infos"),
                                    {"FlowersEventConfig", "_presets"},
                                    {"RaceConfigCollection", "_dataArray"},
                                    {"BotConfigCollection", "_dataArray"},
                                    {"PiggyBankConfig", "Configurations"}})
        settings[key][list] = json::array();
    for (const auto& [key, list] : {std::pair("BigStickerBookConfig", "Infos"),
                                    {"EndlessOfferEventConfig", "Configurations"},
                                    {"StoriesConfig", "_configs"}})
        documents[key][list] = json::array();
    Start();

    auto after = Begun();
    for (const auto& [what, how] : before) EXPECT_EQ(after[what], how) << what;
    // Compared as a whole, since the entry that it came from is gone.
    EXPECT_EQ(frame::ToJson(Run<PiggyBankEventWrapper>().Bank()), bank);
    EXPECT_TRUE(Run<RaceEventWrapper>().IsCanCreateView());
}

// The new book takes the first place, where a newcomer's game would begin. One who has begun the
// old first book keeps it with the stickers that lay there, and the new one waits.
TEST_F(Update, WithANewFirstBookLeavesNewcomersTheirOwn) {
    isNewcomer = true;
    Start();
    ASSERT_TRUE(player->Settle());
    const std::string begun = player->FirstEmitter().EmitterId();
    const size_t lay = player->Stickers().size();
    json& books = documents["LevelsConfiguration"]["LevelInfos"];
    json newBook = books[0];
    newBook["Id"] = "opening_night";
    books.insert(books.begin(), newBook);
    Start();
    EXPECT_TRUE(IsOpen(begun));
    EXPECT_FALSE(IsOpen("opening_night")) << "one after the other";
    EXPECT_EQ(player->Stickers().size(), lay);
}

}  // namespace

/*
 * Serves the game settings full of odd values and checks that each affects only its own member,
 * while the rest of the record stays as shipped. The table names a record, a path in it, the value
 * sent and the value expected. The fixture turns the rows into changed copies of the shipped
 * settings and into the expected records, serves the copies, and only then creates the player. The
 * tests start the game and compare what is in force, or try to buy at a negative price.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <limits>
#include <nlohmann/json.hpp>

#include "board/onboarding.h"
#include "config/back_config.h"
#include "config/general_params.h"
#include "config/remote_config.h"
#include "config/shipped_defaults.h"
#include "content/catalogue/levels_configuration.h"
#include "core/tutorials/clicker_level_tutor_config.h"
#include "economy/boosters_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/iap_data.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "events/daily_tasks/daily_tasks_config.h"
#include "events/race/race_config.h"
#include "game/player.h"
#include "minigame/fruit_event_config.h"
#include "services/notifications/notifications_config.h"
#include "support/served_settings.h"

namespace {

using nlohmann::json;
using JsonPath = json::json_pointer;

/// A record of the remote settings or a document, without its type.
struct Kind {
    const char* key;
    bool isDocument;
    // Gives the text as the game's own type reads it, back in JSON, so that it can be compared
    // with inForce member by member.
    json (*read)(const std::string& text);
    json (*inForce)();
};
template <class T>
json AsJson(const T& record) {
    return json::parse(frame::ToJson(record));
}
template <class T>
constexpr Kind Of() {
    // Neither lambda captures anything, so both turn into the plain function pointers of Kind, and
    // rows of different record types fit into one table.
    auto read = [](const std::string& text) { return AsJson(frame::FromJson<T>(text)); };
    auto inForce = [] { return AsJson(*config::GetConfig<T>()); };
    if constexpr (config::ConfigDocument<T>)
        return {T::DocumentKey, true, read, inForce};
    else
        return {T::ConfigKey, false, read, inForce};
}

constexpr int Most = std::numeric_limits<int>::max(), TenYears = engine::usable::MostSeconds,
              OutOfReach = engine::usable::MostAmount, AllThereAre = engine::usable::MostCount;

/// What a server says about one member of a record, and what the game makes of it.
struct {
    Kind kind;
    const char* member;
    // A null inForce, as in rows that leave it out, means that the value is accepted as sent.
    // Otherwise it is the value used instead: a price of -1 becomes OutOfReach rather than a gift,
    // a count of 5000 becomes AllThereAre, a negative score 0.
    json sent, inForce;
} const table[] = {
    {Of<config::GeneralParams>(), "/SecondsAFKForReload", 9'999'999'999, Most},
    {Of<config::GeneralParams>(), "/RevivePrice", -1, OutOfReach},
    {Of<config::GeneralParams>(), "/ResetCooldownConfig/PricePerMinute", -1, OutOfReach},
    {Of<config::BackConfig>(), "/PreDownloadLevelsCount", 5000, AllThereAre},
    {Of<board::OnboardingConfig>(), "/SpawnAdditionalStickersCount", -1, 0},
    {Of<core::ClickerLevelTutorData>(), "/MergeDelayDatas/0/Delay", 1e12, TenYears},
    {Of<economy::BoostersConfig>(), "/HintBuyPrice", -20, OutOfReach},
    {Of<economy::NotEnoughEnergyConfig>(), "/_configs/0/Presets/0/Preset/EnergyPriceForSoftList/0", -20,
     OutOfReach},
    // Hints are missing, and gems come twice.
    {Of<economy::CurrencyConfigData>(), "/CurrencyInformations",
     json::array({{{"CurrencyType", 0}, {"AnalyticName", "gem"}, {"Type", "gems"}, {"DefaultValue", 70}},
                  {{"CurrencyType", 0}, {"AnalyticName", "gem"}, {"Type", "gems"}, {"DefaultValue", 5}}})},
    {Of<economy::IAPDataConfig>(), "/ShopProducts", json::array()},
    {Of<economy::IAPDataConfig>(), "/NewNoAdsOffers/0/Payout/0/Amount", 31'536'000},
    {Of<economy::IAPDataConfig>(), "/Offers/0/Duration", -9, -1},
    {Of<economy::IAPDataConfig>(), "/Offers/0/Delay", -9, -1},
    {Of<economy::IAPDataConfig>(), "/FreePacksWrapper/_free/Presets/0/Preset/Amount", -5, 0},
    {Of<economy::IAPDataConfig>(), "/FreePacksWrapper/_rewarded/Presets/0/Preset/SegmentsPerDay", -5, 0},
    {Of<content::LevelsConfiguration>(), "/LevelInfos/0/LevelName", "A new book"},
    {Of<content::LevelsConfiguration>(), "/LevelInfos/0/EmitterSettings/CountInSubCycle", 5000, AllThereAre},
    {Of<content::LevelsConfiguration>(), "/LevelInfos/0/EmitterSettings/SubCycleCount", 5000, AllThereAre},
    {Of<content::LevelsConfiguration>(), "/LevelInfos/0/EmitterSettings/EmitterMechanics/Depth", 5000,
     AllThereAre},
    {Of<content::LevelsConfiguration>(), "/GroupInfos/0/Count", 5000, AllThereAre},
    {Of<services::PushNotificationsConfig>(), "/CountPerPeriod", -1, 0},
    {Of<events::DailyTasksConfig>(), "/Configurations/0/Difficulties/0/Days/0/Tasks/0/TargetValue", -1, 0},
    {Of<events::BotConfigCollection>(), "/_dataArray/0/NormalBotSettings/0/MaxScore", -1, 0},
    {Of<minigame::FallStickersEventConfig>(),
     "/Infos/0/EventSettings/StarsRewardsSettings/RewardsByStage/0/Value", -1, 0},
    {Of<minigame::FallStickersEventConfig>(), "/Infos/0/EventSettings/SpawnSettings/Groups/0/Ids",
     json::array({{{"Id", "0"}, {"Weight", 0}}})},
};

/// A player of the game whose server sends all of that.
class OddSettings : public testing::Test {
  protected:
    OddSettings() {
        const auto shipped = engine::GameLoop::ContentFolder() / "config";
        const config::ShippedDefaults settings(shipped / "settings"), documents(shipped / "documents");
        // Leads from the key of a document to the name of its manifest, the setting through which
        // the server announces it.
        std::map<std::string, std::string> manifests;
        for (const auto& name : config::RemoteConfigManifests)
            manifests[json::parse(settings.Value(name))["Key"]] = name;

        json answer = json::object();
        std::map<std::string, json> sent;
        for (const auto& row : table) {
            const std::string text = (row.kind.isDocument ? documents : settings).Value(row.kind.key);
            // Several rows may change the same record. Only the first one puts the shipped text
            // here; later ones add their change to it.
            auto [record, isNew] = sent.try_emplace(row.kind.key, json::parse(text));
            record->second[JsonPath(row.member)] = row.sent;
            // Starts from the shipped text, before any odd value, so a member that is lost along
            // with its neighbour shows up as a difference.
            json& expected = inForce.try_emplace(row.kind.key, row.kind.read(text)).first->second;
            expected[JsonPath(row.member)] = row.inForce.is_null() ? row.sent : row.inForce;
            if (row.kind.isDocument) {
                // A document isn't in the answer itself: the answer holds its manifest with
                // version and name, and the text goes into a file in the player's folder.
                answer[manifests[row.kind.key]] = {{"Version", 1000}, {"ConfigName", row.kind.key}};
                // Written again for each row of the document; the last write replaces the file and
                // holds all the changes.
                std::ofstream(data.Path() / (std::string(row.kind.key) + ".json")) << record->second;
            } else {
                answer[row.kind.key] = record->second;
            }
        }
        test::ServeSettings(data, answer.dump());
        player.emplace(data);
    }

    test::TemporaryFolder data;
    std::map<std::string, json> inForce;
    // Optional, because the folder has to be filled before the game starts on it.
    std::optional<test::Player> player;
};

TEST_F(OddSettings, CostNothingElse) {
    ASSERT_TRUE(player->Start());
    // Compares whole records, not just the changed members. An empty list of differences means
    // that they are equal; otherwise it names the paths that differ.
    for (const auto& row : table)
        EXPECT_EQ(json::diff(inForce[row.kind.key], row.kind.inForce()), json::array()) << row.kind.key;
}

TEST_F(OddSettings, NeitherPayNorGiveForAPriceBelowNothing) {
    ASSERT_TRUE(player->Start() && player->Settle());
    auto& gems = frame::Service<economy::IMultiCurrencyStorage>().Get(economy::CurrencyType::Hard);
    EXPECT_EQ(gems.CurrencyCount(), 70) << "the first of two balances counts";
    auto& energy = frame::Service<economy::IEnergyService>();
    energy.Minus(economy::EnergyType::Base, 1000);
    auto& popUp = frame::Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
    popUp.ShowPopUp(economy::EnergyType::Base, true);
    player->game.Seconds(0.6f);
    player->game.Picture("odd_price");
    // The price of -20 was replaced by one out of reach, so the tap buys nothing. Taken literally,
    // it would leave 70 + 20 = 90 gems and a refill.
    player->game.Tap(*popUp.GetTutorButtonTransform());
    EXPECT_EQ(gems.CurrencyCount(), 70);
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Base), 0);
}

}  // namespace

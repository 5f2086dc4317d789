/*
 * Holds the shipped configuration against the code that reads it. One test reads the listed
 * records and then walks the config folders, so a document nobody reads is noticed. The other
 * takes the drawing depths out of the shipped levels and simulates play with each of them, to see
 * that the board never fills too far.
 */
#include <algorithm>
#include <bit>
#include <filesystem>
#include <set>

#include "board/deliveries/delivery_config.h"
#include "board/drops/custom_emitter_settings.h"
#include "board/emitters/unit_pool.h"
#include "board/onboarding.h"
#include "config/ads_config.h"
#include "config/back_config.h"
#include "config/condition_presets.h"
#include "config/general_params.h"
#include "config/segmentation.h"
#include "content/catalogue/levels_configuration.h"
#include "core/tutorials/clicker_level_tutor_config.h"
#include "economy/chests_config.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/iap_data.h"
#include "economy/rewards_from_error.h"
#include "economy/shop/not_enough_energy_config.h"
#include "engine/random.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_tasks_config.h"
#include "events/endless_offer/endless_offer_event.h"
#include "events/flowers/flowers_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "events/progress_road/progress_road_config.h"
#include "events/race/race_config.h"
#include "events/story/story_line_config.h"
#include "menu/menu_grid.h"
#include "minigame/fruit_event_config.h"
#include "profile/player_info_config.h"
#include "services/notifications/notifications_config.h"
#include "support/shipped_values.h"

namespace {

// Expands to one call per record type and gathers the returned names in a set, which the caller
// compares with the file names.
template <class... Records>
std::set<std::string> Check() {
    return {test::ExpectShippedValueReads<Records>()...};
}

TEST(ShippedValuesTest, AllArriveInTheirRecords) {
    auto checked =
        Check<board::CustomEmitterSettings, board::DeliveryConfig, board::OnboardingConfig, config::AdsConfig,
              config::BackConfig, config::ConditionPresets, config::GeneralParams,
              config::SegmentationSubGroupConfig, content::LevelsConfiguration, core::ClickerLevelTutorData,
              economy::ChestsConfig, economy::NotEnoughEnergyConfig, economy::RewardsFromErrorData,
              events::BigStickerBookConfig, events::BotConfigCollection, events::DailyTasksConfig,
              events::EndlessOfferEventConfig, events::FlowersEventConfig, events::PiggyBankConfig,
              events::ProgressRoadEventConfig, events::RaceConfigCollection, events::StoriesConfig,
              economy::IAPDataConfig, economy::IAPProductsConfig, menu::MenuGridConfig,
              minigame::FallStickersEventConfig, profile::PlayerInfoConfig, economy::CurrencyConfigData,
              economy::EnergyServiceConfig, services::PushNotificationsConfig>();
    // The platform makes a calendar of it; manifests name documents.
    checked.insert("UniqueEventsCalendar");
    for (const char* folder : {"settings", "documents"})
        for (const auto& file :
             std::filesystem::directory_iterator(engine::GameLoop::ContentFolder() / "config" / folder)) {
            // The name without folder and extension is what must match. A new document therefore
            // needs its record in the list above, unless its name ends in \"Manifest\".
            const std::string name = file.path().stem();
            EXPECT_TRUE(checked.contains(name) || name.ends_with("Manifest"))
                << name << " has no record here";
        }
}

/// The most stickers that ever lie on the board of a player with three books who merges every pair at once.
int HighestHeap(int depth) {
    // Must agree with how many of each id a fresh pool holds, since the heap below is worked out
    // from what is missing.
    constexpr int Units = 8;
    const board::UnitPool full(std::vector<std::string>(16));
    std::vector books(3, full);
    // A fixed seed gives the same draws in each run, so a failure can be repeated.
    engine::Random random(1);
    int highest = 0;
    for (int tap = 0; tap < 3000; ++tap) {
        // A reference into the list, so refilling and taking out change the book itself. An empty
        // pool has to be refilled before the draw, because the drawn result is dereferenced
        // unchecked.
        board::UnitPool& drawn = random.Pick(books);
        if (drawn.IsPoolEmpty()) drawn = full;
        drawn.TakeOut(*drawn.GetRandomIdData(depth, false, random));
        // Merging each pair leaves one sticker per set bit of the number drawn. With 3 of 8 left,
        // 5 are drawn, binary 101, so 2 stickers lie there. All 8 drawn merge into a finished one
        // that leaves the board, which the remainder turns into 0.
        int heap = 0;
        for (const auto& book : books)
            for (int i = 0; i < 16; ++i) heap += std::popcount(unsigned(Units - book.Count(i)) % Units);
        highest = std::max(highest, heap);
    }
    return highest;
}

TEST(ShippedValuesTest, WhoeverMergesEverythingHasHalfTheBoardFree) {
    const auto folder = (engine::GameLoop::ContentFolder() / "config/documents").string();
    const auto levels = frame::FromJson<content::LevelsConfiguration>(
        config::ShippedDefaults(folder).Value(content::LevelsConfiguration::DocumentKey));
    // A set, because many books may share a depth and each simulation takes 3000 taps. Levels and
    // deliveries both count.
    std::set<int> depths;
    for (const auto* books : {&levels.LevelInfos, &levels.DeliveryInfos})
        for (const auto& book : *books) depths.insert(book.EmitterSettings.EmitterMechanics.Depth);
    // A deeper or shallower draw changes how long stickers wait for their pair, so new depths in
    // the documents are covered without touching this test.
    for (const int depth : depths) EXPECT_LE(HighestHeap(depth), 26) << "drawn from " << depth;
}

}  // namespace

/*
 * Checks how the flowers event turns collected stickers into battle pass levels, whether the
 * shipped presets can be played, and how its pop-ups look in four skins. Event builds a wrapper
 * from a row and the small Config above it; building another with the same id plays a restart,
 * since progress is stored by event id. A run has to be started with TrySetStarted before its
 * stickers are counted.
 */
#include "events/flowers/flowers_event.h"
#include "events/rewards_screen.h"
#include "frame/clock.h"
#include "live/battle_pass_view.h"
#include "live/event_presenter.h"

namespace events {
namespace {

// The first configuration is off, so the second one is chosen. Its drop is certain and brings 5 at
// a time, and its two levels take 4 + 6 = 10 altogether, so two drops fill the pass exactly.
constexpr char Config[] = R"({"_presets": [{"UniqueId": "spring", "SkinId": "snow", "_configurations": [
    {"IsOn": "false", "DropChance": 100, "DropCount": 1, "BattlePassConfig": {"Levels": [{"CountForOpen": 1}]}},
    {"IsOn": "true", "DropChance": 100, "DropCount": 5, "BattlePassConfig": {"Name": "Second", "Levels": [
        {"CountForOpen": 4, "Free": {"Payout": {"Amount": 1}}, "Paid": {"Payout": {"Amount": 2}}},
        {"CountForOpen": 6, "Free": {"Payout": {"Amount": 3}}, "Paid": {"Payout": {"Amount": 4}}}]}}]}]})";

class FlowersEvent : public frame::ClockTest {
  protected:
    static std::unique_ptr<FlowersEventWrapper> Event(const std::string& id,
                                                      const std::string& contents = "spring") {
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = id;
        // Names the preset by its UniqueId; an id that no preset has, such as "autumn", leaves the
        // event without contents.
        row->UniqueEventId = contents;
        row->UniqueEventType = live::UniqueEventType::Flowers;
        row->Start = {2025, 3, 1};
        row->End = row->CriticalStart = {2025, 4, 1};
        return std::make_unique<FlowersEventWrapper>(row, [] { return 1; });
    }
    test::Settings settings{{"FlowersEventConfig", Config}};
};

TEST_F(FlowersEvent, CollectedStickersFillThePass) {
    auto event = Event("first");
    ASSERT_TRUE(event->TrySetStarted());
    EXPECT_EQ(event->PassModel().Config().Name, "Second");
    EXPECT_STREQ(event->Skin().MainIcon, "snowflake");
    EXPECT_EQ(event->CalculateProgress().Text(), "0/4");
    EXPECT_EQ(event->StickerCollected(), 5);
    // Five collected: four open the first level and one is left over for the second, hence 1/6.
    EXPECT_EQ(event->CalculateProgress().Text(), "1/6");
    EXPECT_TRUE(event->IsHasReward() && event->CalculateIsNotificationActive());

    // TrySetStarted is not called again, so the configuration and the count can come only from
    // what was stored.
    event = Event("first");  // after a restart
    EXPECT_EQ(event->PassModel().Config().Name, "Second") << "what was chosen at the start stays";
    EXPECT_EQ(event->CurrentCount(), 5);
    EXPECT_EQ(event->StickerCollected(), 5);
    // 5 + 5 reached the 10 that the levels hold, so nothing more is given.
    EXPECT_EQ(event->StickerCollected(), 0) << "the pass is full";

    event = Event("next");
    event->TrySetStarted();
    EXPECT_EQ(event->CurrentCount(), 0);
    // Built after "next" has started, to show that a new run leaves the old run's count alone.
    EXPECT_EQ(Event("first")->CurrentCount(), 10) << "a clock that was ahead takes nothing";
    EXPECT_EQ(event->PassModel().Level(), 0);
    EXPECT_FALSE(event->IsHasReward());
    EXPECT_FALSE(Event("other", "autumn")->IsCanCreateView()) << "no contents, no event";
}

TEST_F(FlowersEvent, ARunDoesNotTakeOverWhatAnOlderVersionStoredForTheLastOne) {
    // This key carries no event id, so its 7 belongs to no known run and must not show up in the
    // count of "first".
    engine::Preferences::SetInt("flowers_count", 7);
    ASSERT_TRUE(Event("first")->TrySetStarted());
    EXPECT_EQ(Event("first")->CurrentCount(), 0);
}

TEST(FlowersShipped, EveryDressHasItsPass) {
    // No overrides here: the shipped settings are read, not Config.
    test::Settings settings;
    const auto config = config::GetConfig<FlowersEventConfig>();
    ASSERT_FALSE(config->_presets.empty());
    for (const auto& preset : config->_presets) {
        // Comparing ids catches a lookup that answers with some other skin when it doesn't know
        // the one asked for.
        EXPECT_EQ(GetFlowersSkin(preset.SkinId).SkinId, preset.SkinId);
        for (const auto& configuration : preset._configurations) {
            // A chance or count of zero would leave the pass impossible to fill.
            EXPECT_TRUE(configuration.DropChance > 0 && configuration.DropCount > 0);
            for (const auto& level : configuration.BattlePassConfig.Levels)
                EXPECT_TRUE(level.CountForOpen > 0 && level.Free.Payout.Amount > 0 &&
                            level.Paid.Payout.Amount > 0);
        }
    }
}

class FlowersScreen : public RewardsScreen {};

TEST_F(FlowersScreen, WearsTheSameDressInAllItsPopUps) {
    // Has to come first, because the skins' info pop-ups are shown by name below.
    DefineFlowersInfoPopUps();
    for (const char* id : {"flowers", "egg_hunt", "summer_vibes", "snow"}) {
        frame::PopUp* popUp = nullptr;
        ASSERT_TRUE(popUps->TryShowPopUp(GetFlowersSkin(id).InfoPopUp, popUp));
        Pass(4);
        Show(std::string("flowers_info_") + id);
        popUp->HidePopUp();
        Pass(0.4f);
        EXPECT_FALSE(popUp->IsOpen());

        // The title is given here and looked for in the opened pop-up, which proves that the
        // event's own name reaches it.
        live::EventPopUps own(GetFlowersSkin(id).ForPopUps("Our Garden"));
        own.ShowStartedPopUp({}, false);
        Pass(1.5f);
        Show(std::string("flowers_started_") + id);
        auto& started = popUps->GetPopUp<live::EventStartedPopUp>();
        EXPECT_TRUE(Find(started.GetNode(), "Our Garden"));
        // Closed and given time to go before the next skin, so two dresses never share a picture.
        started.HidePopUp();
        Pass(0.4f);
    }
}

}  // namespace
}  // namespace events

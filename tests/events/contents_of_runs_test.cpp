/*
 * Checks that a run keeps the contents it was started with, even if the player or the settings
 * change later. Each start of the game replaces the settings and makes new wrappers for the same
 * run ids, so only saved data links one start to the next. Before TrySetStarted the contents
 * follow the conditions of the moment, afterwards the saved choice.
 */
#include <gtest/gtest.h>

#include "events/endless_offer/endless_offer_event.h"
#include "events/flowers/flowers_event.h"
#include "events/piggy_bank/piggy_bank_event.h"
#include "frame/clock.h"
#include "support/settings.h"

namespace events {
namespace {

/// A piggy bank, an offer and flowers. Each has contents for spenders, and others for everybody.
class ContentsOfRuns : public frame::ClockTest {
  protected:
    // Contents are picked from the top: the first entry whose condition holds wins, and an empty
    // condition holds for everybody. For spenders this is the first entry, for others the second.
    void StartGame(bool isSpender) {
        auto config = [isSpender](std::string text) {
            // Each text must contain FIRST, as replace throws if find has no result.
            return text.replace(text.find("FIRST"), 5, isSpender ? "true" : "false");
        };
        settings.reset();
        settings.emplace(std::initializer_list<std::pair<const std::string, std::string>>{
            {"PiggyBankConfig", config(R"({"AvailableCondition": "", "Configurations": [
                {"Id": 7, "ExpressionCondition": "FIRST"}, {"Id": 8, "ExpressionCondition": ""}]})")},
            {"EndlessOfferEventConfig", config(R"({"AvailableCondition": "", "Configurations": [
                {"Id": 7, "Packs": [{"ProductId": "dear"}], "ExpressionCondition": "FIRST"},
                {"Id": 8, "Packs": [{"ProductId": "cheap"}], "ExpressionCondition": ""}]})")},
            {"FlowersEventConfig", config(R"({"_presets": [{"UniqueId": "spring", "_configurations": [
                {"BattlePassConfig": {"Name": "Roses"}, "IsOn": "FIRST"},
                {"BattlePassConfig": {"Name": "Daisies"}, "IsOn": ""}]}]})")}});
        Make(piggy, "piggy");
        Make(offer, "offer");
        Make(flowers, "flowers");
    }
    // The id and the dates are the same at each call, so a new wrapper finds what an earlier one
    // saved. The name spring selects the preset of the flowers.
    static void Make(auto& event, const std::string& id) {
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = id;
        row->UniqueEventId = "spring";
        row->Start = {2025, 3, 1};
        row->End = row->CriticalStart = {2025, 4, 1};
        event.emplace(row, [] { return 1; });
    }
    void ExpectContents(int bank, const std::string& product, const std::string& pass) {
        EXPECT_EQ(piggy->Bank().Id, bank);
        EXPECT_EQ(offer->GetPackInto(0)->ProductId, product);
        EXPECT_EQ(flowers->PassModel().Config().Name, pass);
    }
    std::optional<test::Settings> settings;
    std::optional<PiggyBankEventWrapper> piggy;
    std::optional<EndlessOfferEventWrapper> offer;
    std::optional<FlowersEventWrapper> flowers;
};

TEST_F(ContentsOfRuns, AreThoseOfTheMomentInWhichTheRunStarted) {
    StartGame(true);
    ExpectContents(7, "dear", "Roses");
    StartGame(false);
    ExpectContents(8, "cheap", "Daisies");
    for (auto* event : std::vector<live::UniqueEventWrapper*>{&*piggy, &*offer, &*flowers})
        ASSERT_TRUE(event->TrySetStarted());
    // The player buys something else, and hasn't played yet.
    StartGame(true);
    ExpectContents(8, "cheap", "Daisies");
}

TEST_F(ContentsOfRuns, AChainOfOffersNeedsOnlyTheProductsThatAreLeft) {
    auto startGame = [this](const std::string& packs) {
        settings.reset();
        settings.emplace(std::initializer_list<std::pair<const std::string, std::string>>{
            {"EndlessOfferEventConfig",
             R"({"AvailableCondition": "", "Configurations": [{"ExpressionCondition": "", "Packs": )" +
                 packs + "}]}"}});
        Make(offer, "offer");
    };
    // The run is started with a chain whose first product is missing from the later settings.
    startGame(R"([{"ProductId": "withdrawn"}, {"ProductId": "gems_3"}])");
    ASSERT_TRUE(offer->TrySetStarted());
    const std::string newer = R"([{"ProductId": "gems_1"}, {"ProductId": "gems_2"}])";
    startGame(newer);
    EXPECT_EQ(offer->GetPackInto(0)->ProductId, "gems_1") << "nobody could buy the first one";
    // Writes the number of taken rewards directly, so the next start finds the first offer of the
    // chain behind the player.
    live::SavedOfRun<int>(*offer, "endless_offer_collected_rewards") = 1;
    startGame(newer);
    // The newer settings don't contain gems_3, so it can only come from the chain saved at the
    // start. The step before, which showed gems_1, must not have overwritten that chain.
    EXPECT_EQ(offer->GetPackInto(0)->ProductId, "gems_3") << "the player has taken the first one";
}

}  // namespace
}  // namespace events

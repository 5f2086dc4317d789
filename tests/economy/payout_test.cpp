/*
 * Checks how rewards are granted, counted, named and merged, using real currency and energy
 * services and chests from test settings. A list of payouts is first announced as a whole through
 * an event and then granted one by one, so that a failing reward leaves the others intact. The
 * purchase service gets no catalogue here, since granting doesn't need one.
 */
#include "economy/chests_config.h"
#include "economy/world.h"
#include "engine/enum_values.h"
#include "frame/new_names.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "services/ads/ad_service.h"

namespace economy {
namespace {

using enum IAPPayoutType;
using testing::ElementsAre;
using testing::HasSubstr;

// The first "mixed" has a false condition, so its 500 gems must not appear. The second contains
// "inner", which contains "mixed" again, a circle that granting has to break.
constexpr char Chests[] = R"({"_chestConfigs": [
    {"Id": "mixed", "AttributeCondition": "false", "IAPPayouts": [{"Type": 0, "MinDrop": 500, "MaxDrop": 500}]},
    {"Id": "mixed", "AttributeCondition": "true", "Skin": 2, "IAPPayouts": [
        {"Type": 0, "MinDrop": 5, "MaxDrop": 9}, {"Type": 3, "MinDrop": 1, "MaxDrop": 1},
        {"Type": 12, "MinDrop": 1, "MaxDrop": 1, "Id": "inner"}]},
    {"Id": "inner", "AttributeCondition": "true", "IAPPayouts": [
        {"Type": 7, "MinDrop": 2, "MaxDrop": 2}, {"Type": 12, "MinDrop": 1, "MaxDrop": 1, "Id": "mixed"}]}]})";

class PayoutTest : public EconomyTest {
  protected:
    PayoutTest() {
        currencies.Initialize({{{CurrencyType::Hard, "gem", "hard", 0}}});
        // Without a period the energy doesn't grow by itself, so each change comes from a reward.
        energy.Initialize({{{EnergyType::Base, 100, 100, 0, 0, "base", "energy", "energy"}}});
    }
    test::Settings settings{{"ChestsConfig", Chests}};
    MultiCurrencyStorage currencies{analytics};
    EnergyService energy{analytics, [](auto&) {}};
    // Declared last because it refers to the currencies and the energy above it.
    IAPService iap{currencies, energy, analytics, std::make_unique<platform::LocalStore>()};
};

TEST_F(PayoutTest, GrantsEachRewardAfterTellingOfThem) {
    auto connection = iap.ONPurchaseComplete.Subscribe([&](const Payouts& payouts) {
        story.push_back(std::to_string(payouts.size()) + " with " + std::to_string(iap.GetAmount(hard_curr)));
    });
    iap.HandlePayouts(
        {{hard_curr, 5}, {IAPPayoutType::energy, 30}, {star, 3}, {hard_curr, 2}, {energy_infinity, 60}},
        "level_end");
    // One event for all five rewards, raised while the gems are still 0.
    EXPECT_THAT(story, ElementsAre("5 with 0"));
    EXPECT_EQ(iap.GetAmount(hard_curr), 7);
    EXPECT_EQ(iap.GetAmount(IAPPayoutType::energy), 130) << "past the maximum";
    EXPECT_EQ(iap.GetAmount(energy_infinity), 60);
    EXPECT_EQ(iap.GetAmount(star), 0);
    ASSERT_EQ(sent.size(), 2u);
    EXPECT_THAT(sent[0], HasSubstr("level_end"));
    // An empty list is announced too.
    iap.HandlePayouts({});
    EXPECT_EQ(story.size(), 2u);
}

TEST_F(PayoutTest, FreedomFromAds) {
    auto& ads = frame::AllServices::Container().RegisterSingle<services::IAdService>(
        std::make_unique<services::AdService>(analytics, std::make_unique<platform::LocalAds>()));
    frame::AllServices::Container().RegisterSingle<services::IRemoteCloudService>(std::make_unique<Cloud>());
    EXPECT_LE(iap.GetAmount(no_ads), 0);
    // Durations add up: 3600 + 60. The endless kind is counted apart and stays 0 until it is
    // given.
    iap.HandlePayouts({{no_ads, 3600}, {no_ads, 60}});
    EXPECT_EQ(iap.GetAmount(no_ads), 3660);
    EXPECT_TRUE(ads.IsNoAds());
    EXPECT_EQ(iap.GetAmount(no_ads_infinity), 0);
    iap.HandlePayouts({{no_ads_infinity, 1}});
    EXPECT_EQ(iap.GetAmount(no_ads_infinity), 1);
}

TEST_F(PayoutTest, OneBrokenRewardDoesNotCostTheOthers) {
    // Newer settings may name a reward that this version doesn't know.
    const IAPPayout unknown = {IAPPayoutType(frame::UnknownName), 1};
    EXPECT_FALSE(iap.GetSprite(unknown));
    EXPECT_EQ(iap.GetAmountText(unknown), "x1");
    // The unknown reward stands first, so the gems show that granting goes on after its error.
    iap.HandlePayouts({unknown, {hard_curr, 5}});
    EXPECT_EQ(iap.GetAmount(hard_curr), 5);
    EXPECT_EQ(Errors(), 1);
}

TEST_F(PayoutTest, HigherFloorsFillInTheirRows) {
    int deliveries = 0;
    // Code outside the service can supply the action for a kind of reward.
    iap.PayoutKinds()[delivery].Grant = [&](const IAPPayout& payout, const std::string&) {
        deliveries += payout.Amount;
    };
    iap.HandlePayouts({{delivery, 2}});
    EXPECT_EQ(deliveries, 2);
}

TEST_F(PayoutTest, AChestGivesWhatItShowedAsOftenAsItIsThere) {
    auto chests = config::GetConfig<ChestsConfig>();
    const auto* shown = chests->TryGetChestConfig("mixed");
    ASSERT_TRUE(shown);
    // The amount is drawn between 5 and 9 once and then kept, which is why two chests below give
    // exactly twice this number.
    int gems = shown->IAPPayouts[0].Amount;
    EXPECT_THAT(gems, testing::AllOf(testing::Ge(5), testing::Le(9)));
    // The picture's number is one above the configured skin, 2.
    EXPECT_EQ(iap.PayoutKinds().GetSpriteName({chest, 1, "mixed"}), "chest_skin_3");

    iap.HandlePayouts({{chest, 2, "mixed"}, {chest, 1, "unknown"}});
    EXPECT_EQ(iap.GetAmount(hard_curr), 2 * gems);
    EXPECT_EQ(iap.GetAmount(IAPPayoutType::energy), 102);
    EXPECT_EQ(iap.GetAmount(sticker_book_hint), 4) << "from the chest inside";
    // The unknown chest gives nothing and adds no error to these two.
    EXPECT_EQ(Errors(), 2) << "the chest inside itself, twice";
}

TEST_F(PayoutTest, TextsOfAmounts) {
    // Only the largest whole unit is shown: 5400 seconds are an hour and a half and read "1h".
    // Endless freedom from ads has no text.
    struct {
        IAPPayout payout;
        const char* text;
    } rows[] = {{{hard_curr, 5}, "x5"},           {{no_ads, 86400 * 2}, "2d"}, {{no_ads, 5400}, "1h"},
                {{energy_infinity, 1800}, "30m"}, {{no_ads, 59}, "59s"},       {{no_ads_infinity, 1}, ""}};
    for (const auto& row : rows) EXPECT_EQ(iap.GetAmountText(row.payout), row.text);
}

TEST_F(PayoutTest, EveryRewardHasAPicture) {
    for (auto type : engine::EnumValues<IAPPayoutType>)
        EXPECT_TRUE(iap.GetSprite(type)) << engine::ToText(type);
    // Here the id itself is the name of the picture.
    EXPECT_EQ(iap.PayoutKinds().GetSpriteName({droppable_item, 1, "energy_ball_2"}), "energy_ball_2");
}

TEST_F(PayoutTest, MergingAndDoubling) {
    // Entries merge when both type and id match, and keep the place of the first: the "a" chests
    // become 1 + 2 = 3, and "b" stays apart. 5 more than the largest int stops at that limit
    // instead of overflowing.
    Payouts payouts{
        {chest, 1, "a"}, {hard_curr, 5}, {chest, 1, "b"}, {chest, 2, "a"}, {hard_curr, 2147483647}};
    EXPECT_THAT(
        iap.MergePayouts(payouts),
        ElementsAre(IAPPayout{chest, 3, "a"}, IAPPayout{hard_curr, 2147483647}, IAPPayout{chest, 1, "b"}));
    EXPECT_THAT(iap.DoublePayouts({{chest, 2, "a"}}), ElementsAre(IAPPayout{chest, 4, "a"}));
}

}  // namespace
}  // namespace economy

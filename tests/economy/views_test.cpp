/*
 * Puts single economy views on a screen and checks their texts, visibility and effect on balances;
 * the last test goes through the shipped configuration instead. Each test builds a view or opens
 * it through a service, lets frames pass and reads labels or nodes. Show is called along the way
 * at the states worth seeing. Services come from the container that the fixture fills, except
 * where a test builds a second service to play a closed store or another phone.
 */
#include "economy/chests_config.h"
#include "economy/currency/balance_views.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/rewards/particle_wrapper.h"
#include "economy/rewards/payout_animation.h"
#include "economy/rewards/payout_currency_views.h"
#include "economy/screen.h"
#include "economy/shop/daily_tasks_pinata_message.h"
#include "economy/shop/no_ads_view.h"
#include "economy/shop/open_not_enough_energy_button.h"
#include "economy/shop/payout_view.h"
#include "economy/shop/process_views.h"
#include "economy/shop/shop_view.h"
#include "frame/constants.h"

namespace economy {
namespace {

using enum IAPPayoutType;

TEST_F(EconomyScreen, ATestPurchaseIsBoughtCanceledOrMadeToFail) {
    // The store's dialog is not part of the test's own canvas, so its buttons are searched from
    // the root of the stage.
    engine::Node& all = engine::Stage::Root();
    int gems = Iap().GetAmount(hard_curr);
    // Buying comes last, and the balance to compare with is never updated. The check before each
    // tap therefore also proves that canceling and failing gave no gems.
    for (const char* choice : {"Cancel", "Make it fail", "Buy for free"}) {
        Iap().TryBuy(Iap().GetProducts()[0]);
        Pass(1);
        Show(std::string("store ") + choice);
        EXPECT_EQ(Iap().GetAmount(hard_curr), gems);
        Tap(Button(all, choice));
        Pass(0.9f);
        Show(std::string("store after ") + choice);
        Pass(2);
        EXPECT_FALSE(Iap().IsBusy());
        EXPECT_FALSE(frame::Service<frame::IPopUpService>().GetPopUp<PurchaseProcessView>().IsOpen());
    }
    EXPECT_EQ(Iap().GetAmount(hard_curr), gems + 100);
}

TEST_F(EconomyScreen, AStoreThatIsNotReachedIsNamed) {
    // This service shares the balances of the registered one but has a store that cannot be
    // reached. It is not in the container, so the test initializes it itself.
    IAPService closed(frame::Service<IMultiCurrencyStorage>(), frame::Service<IEnergyService>(),
                      frame::Service<services::IAnalyticsService>(),
                      std::make_unique<platform::LocalStore>(platform::LocalStore::Behaviour{false}));
    closed.Initialize(config::GetConfig<IAPDataConfig>(), config::GetConfig<IAPProductsConfig>());
    closed.TryBuy(closed.GetProducts()[0]);
    Pass(2);
    auto& view = popUps->GetPopUp<InternetConnectionView>();
    EXPECT_TRUE(view.IsOpen());
    Show("store_not_reached");
    Tap(Button(view.GetNode(), "OK"));
    Pass(0.5f);
    EXPECT_FALSE(view.IsOpen() || closed.IsBusy());
}

TEST_F(EconomyScreen, FreedomFromAdsIsTold) {
    frame::Service<services::IAdService>().Initialize(config::GetConfig<config::AdsConfig>());
    auto& view = NoAdsView::Build(canvas, {780, 150});
    // The view hides its first child and not its own node.
    auto isSeen = [&] { return view.GetNode().Child(0).IsActive(); };
    EXPECT_FALSE(isSeen()) << "not for newcomers";
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    frame::Constants::IncrementActualNumberOfLevelsComplete();
    // Switching the node off and on makes the view look again at the number of finished levels.
    view.GetNode().SetActive(false);
    view.GetNode().SetActive(true);
    EXPECT_TRUE(isSeen());
    // The result is not needed: Button throws if the text is not there.
    Button(canvas, "OFF");
    // 3901 seconds are 01:05:01, so after one second the view must read 01:05:00.
    Iap().HandlePayouts({{no_ads, 3901}});
    Pass(1);
    Button(canvas, "01:05:00");
    Show("no_ads_view");
    auto& shop = popUps->GetPopUp<ShopView>();
    auto& buy = *Button(canvas, "No ads").Get<ui::ScaleButton>();
    buy.Click();
    EXPECT_FALSE(shop.IsOpen()) << "only after the first book";
    CurrencyBarLinks::IsFirstStickerBookComplete = [] { return true; };
    buy.Click();
    EXPECT_TRUE(shop.IsOpen());
    // The hook is static and would otherwise stay true for the tests that follow.
    CurrencyBarLinks::IsFirstStickerBookComplete = [] { return false; };
}

TEST_F(EconomyScreen, PurchasesAreRestoredFromTheAccount) {
    // A second account object on the same folder plays another phone of the same player.
    auto account = std::make_shared<platform::LocalGamesService>(folder.Path());
    services::AuthenticatorService authenticator(account);
    services::RemoteSavedValuesService otherPhone(account, authenticator);
    authenticator.Authenticate({});
    otherPhone.Initialize({});
    Pass(0.1f);
    otherPhone.SetString("IsNoAdsInfinity", "True");
    // Clears what is stored on this device, so the restored purchase can come only from the
    // account.
    engine::Preferences::DeleteAll();

    Iap().RestorePurchases();
    Pass(3);
    EXPECT_EQ(Iap().GetAmount(no_ads_infinity), 0) << "not signed in";
    frame::Service<services::IAuthenticatorService>().Authenticate({});
    Iap().RestorePurchases();
    // The restore takes a while: the loading window must be seen at half a second and be gone
    // three seconds later.
    Pass(0.5f);
    EXPECT_TRUE(frame::Service<frame::IPopUpService>().GetPopUp<LoadingProcessView>().IsOpen());
    Pass(3);
    EXPECT_FALSE(frame::Service<frame::IPopUpService>().GetPopUp<LoadingProcessView>().IsOpen());
    EXPECT_EQ(Iap().GetAmount(no_ads_infinity), 1);
}

TEST_F(EconomyScreen, RewardsInEveryLook) {
    const Payouts payouts{
        {hard_curr, 120}, {IAPPayoutType::energy, 30}, {no_ads, 604800}, {chest, 1, "chest_3"}};
    for (int type = 0; type < 8; ++type)
        for (size_t i = 0; i < payouts.size(); ++i)
            if (auto* view = AddPayoutView(canvas, payouts[i], {PayoutViewType(type)}))
                view->GetNode().SetPosition({-405 + 270 * float(i), 800 - 225 * float(type)});
    Pass(0.1f);
    Show("rewards");

    auto name = [&](const IAPPayout& payout, std::initializer_list<PayoutViewType> types) {
        const char* found = GetPayoutViewTemplate(payout, types);
        // Null means that no template fits, and a string must not be built from null.
        return std::string(found ? found : "none");
    };
    using enum PayoutViewType;
    EXPECT_EQ(name(payouts[0], {Square, ChestPayoutMaskable}), "PayoutViewSquare");
    // Square stands first in the list, yet the chest gets its own template: the reward decides
    // among the allowed looks, not just their order.
    EXPECT_EQ(name(payouts[3], {Square, ChestPayoutMaskable}), "ChestPayoutViewMaskable");
    EXPECT_EQ(name(payouts[2], {CircleCenter}), "PayoutViewNoAdsCircle");
    EXPECT_EQ(name(payouts[0], {ChestPayoutMaskable}), "none");
}

TEST_F(EconomyScreen, AChestTellsWhatIsInside) {
    auto chests = config::GetConfig<ChestsConfig>();
    auto& view =
        ChestView::Build(canvas, engine::Place::Center({-380, 0}, {240, 240}), ChestSkin::chest_skin_1);
    auto& node = view.GetNode();
    int opened = 0;
    view.Initialize(chests->TryGetChestConfig("chest_6")->IAPPayouts, [&] { ++opened; });
    Tap(node);
    Pass(0.5f);
    Show("chest");
    EXPECT_TRUE(view.IsOpen());
    Tap(node);
    // The second tap closes the chest, and opening and closing together call back once.
    EXPECT_FALSE(view.IsOpen());
    EXPECT_EQ(opened, 1);
}

TEST_F(EconomyScreen, AMessageTellsWhatARewardHolds) {
    auto& message = DailyTasksPinataMessage::Build(canvas, {480, 300});
    auto amounts = [&] {
        std::vector<engine::Label*> labels;
        message.GetNode().CollectInChildren(labels);
        std::string texts;
        // Joins the labels in the order they are found, with a comma after each, so an empty label
        // shows as two commas in a row.
        for (auto* label : labels) texts += label->Text() + ",";
        return texts;
    };
    auto item = [](IAPPayoutType type, int amount, int min, int max) {
        IAPPayoutChest payout;
        payout.Type = type, payout.Amount = amount, payout.MinDrop = min, payout.MaxDrop = max;
        return payout;
    };
    const std::vector items{item(hard_curr, 3, 2, 5), item(energy, 4, 4, 4), item(chest, 1, 1, 1),
                            item(energy_infinity, 1200, 1200, 1200)};
    // The second argument multiplies the rewards: a drop of 2 to 5 becomes 6-15, 4 becomes 12, one
    // chest becomes 3, and 1200 seconds become 3600, shown as 1h. The range comes from MinDrop and
    // MaxDrop; the Amount of 3 is not shown.
    message.Initialize(items, 3);
    EXPECT_EQ(amounts(), "6-15,12,3,1h,");
    message.Initialize(items, 1);
    // Equal limits give a single number, and one chest alone gets no number at all.
    EXPECT_EQ(amounts(), "2-5,4,,20m,");
    message.Initialize({hard_curr, 40}, "Test");
    EXPECT_EQ(amounts(), "x40,");

    // The message is filled before it opens, so an unknown chest leaves it closed.
    EXPECT_ANY_THROW(message.Toggle([&] { message.Initialize({chest, 1, "no such chest"}, "Test"); }));
    EXPECT_FALSE(message.IsOpen());
    message.Toggle([&] { message.Initialize({chest, 2, "chest_6"}, "Test"); });
    Pass(0.5f);
    Show("pinata_message");
    EXPECT_TRUE(message.IsOpen());
    // The message is built near the right edge and must not reach beyond it.
    EXPECT_LE(message.GetNode().WorldRect().max.x, engine::View::World().max.x);
    message.Toggle([] { FAIL() << "closing fills nothing"; });
    EXPECT_FALSE(message.IsOpen());
}

TEST_F(EconomyScreen, RewardsFlyOutOneAfterTheOther) {
    engine::Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
    engine::Node& target = canvas.AddChild("Target", engine::Place::Center({0, 600}, {100, 100}));
    engine::Node& rainbow = canvas.AddChild("Rainbow");
    engine::Node& node = canvas.AddChild("Payouts", engine::Place::Center({}, {100, 100}), false);
    auto& animation =
        node.Add<PayoutAnimation>(std::vector<PayoutTarget>{{hard_curr, target}, {energy, target}}, rainbow);
    // With nothing to show the node stays inactive, even though the rainbow is asked for.
    animation.Show({}, true);
    EXPECT_FALSE(node.IsActive());
    const std::vector<IAPPayout> payouts{{hard_curr, 500}, {no_ads, 60}, {energy, 0}};
    animation.Show(payouts, false);
    EXPECT_FALSE(rainbow.IsActive());
    Pass(0.6f);
    // Freedom from ads has no target and is left out. The count must hold before the children are
    // read below.
    ASSERT_EQ(node.ChildCount(), 2u) << "one reward has no target";
    // The number of particles is kept within limits: 500 gems give 25, and an amount of 0 still
    // gives 1.
    EXPECT_EQ(node.Child(0).Get<ParticleWrapper>()->ClampedParticlesCount(), 25);
    EXPECT_EQ(node.Child(1).Get<ParticleWrapper>()->ClampedParticlesCount(), 1);
    Show("payouts");
    animation.Show(payouts, true);
    // Right after the call just the first reward is out; the others follow later.
    EXPECT_EQ(node.ChildCount(), 1u) << "the new show takes the place of the old one";
    // The show lasts between 2.6 and 2.9 seconds, then hides its node and removes the particles.
    Pass(2.6f);
    EXPECT_TRUE(node.IsActive());
    Pass(0.3f);
    EXPECT_FALSE(node.IsActive());
    EXPECT_EQ(node.ChildCount(), 0u);
}

TEST_F(EconomyScreen, MoreEnergyIsOfferedWhileSomeIsMissing) {
    auto& energy = frame::Service<IEnergyService>();
    engine::Node& canvas = engine::Canvas::Create(engine::Stage::Scene(), "Canvas");
    engine::Node& bare = canvas.AddChild("Bare", engine::Place::Center({}, {100, 100}));
    auto& button = bare.Add<OpenNotEnoughEnergyPopUpButton>(EnergyType::Base);
    EXPECT_FALSE(bare.IsActive());
    // Energy starts at 100. At 45 the button appears and at 50 it is gone, so it waits for a low
    // balance and not for the first missing point. It must hear of the change while its own node
    // is inactive.
    energy.Minus(EnergyType::Base, 55);
    EXPECT_TRUE(bare.IsActive());
    EXPECT_TRUE(button.IsInteractable());
    energy.Add(EnergyType::Base, 5);
    EXPECT_FALSE(bare.IsActive());
}

TEST_F(EconomyScreen, EverythingThatIsShippedFitsTogether) {
    auto catalogue = config::GetConfig<IAPDataConfig>();
    auto products = config::GetConfig<IAPProductsConfig>();
    auto chests = config::GetConfig<ChestsConfig>();
    auto check = [&](const Payouts& payouts, const std::string& owner) {
        EXPECT_FALSE(payouts.empty()) << owner;
        for (const auto& payout : payouts) {
            EXPECT_GT(payout.Amount, 0) << owner;
            EXPECT_TRUE(Iap().GetSprite(payout)) << owner;
        }
    };
    for (const auto& id : chests->AllChests()) {
        const auto* found = chests->TryGetChestConfig(id);
        // Stops the test here, because the chest is read through this pointer below.
        ASSERT_TRUE(found) << id;
        check(Payouts(found->IAPPayouts.begin(), found->IAPPayouts.end()), id);
        EXPECT_TRUE(Iap().GetSprite(found->SkinName()));
    }
    for (const auto& list : {Iap().GetProducts(), Iap().GetEnergyPacks()})
        for (const auto& pack : list) {
            check(pack->GetPayouts(), pack->ProductName());
            EXPECT_TRUE(products->Find(pack->ProductId) && Iap().GetSprite(pack->Skin))
                << pack->ProductName();
        }
    std::set<int> ids;
    for (const auto& offer : catalogue->AllOffers()) {
        // Ids must differ across all kinds of offers, not just within one; insert reports false
        // for a repeated one.
        EXPECT_TRUE(ids.insert(offer->Id).second) << offer->Id;
        EXPECT_TRUE(offer->IconSprite() && offer->PopUpOfferBgSprite() && offer->MiniIconSprite())
            << offer->Id;
        // An offer may have no product, as those paid with gems do, but a product that is named
        // must exist.
        EXPECT_TRUE(offer->ProductId.empty() || products->Find(offer->ProductId)) << offer->Id;
        offer->ActivationAttribute.IsTrue();  // a fault in the condition would be logged
    }
    auto expectNoClock = [&catalogue](const auto& offers) {
        for (const auto& offer : offers) {
            EXPECT_EQ(offer->Duration, 0) << offer->Id << " goes with its event";
            // Without a duration, a pause between showings has to hold the offer back. Its
            // condition must name a placement whose gap is at least an hour; the name is searched
            // as text after "== ".
            EXPECT_TRUE(std::ranges::any_of(catalogue->CustomPlacementPopUpGap,
                                            [&offer](const auto& gap) {
                                                return gap.Seconds >= 3600 &&
                                                       offer->ShowAttribute.Condition().find(
                                                           "== " + gap.Placement) != std::string::npos;
                                            }))
                << offer->Id << " would open again and again until then";
        }
    };
    expectNoClock(catalogue->EventOffers);
    expectNoClock(catalogue->EventSpecialOffers);
    EXPECT_TRUE(Iap().FreePackData() && Iap().RewardedPackData());
    EXPECT_EQ(frame::Service<IEnergyService>().GetEnergy(EnergyType::Base), 100);
    // Conditions see the balance as text through this attribute, so it must agree with the
    // player's first 100 gems.
    EXPECT_EQ(config::GameAttributeValues::GetParameterValue("hard_curr"), "100");
}

}  // namespace
}  // namespace economy

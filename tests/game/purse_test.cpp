/*
 * Plays random lives of a player and keeps a second set of books beside the real purse. Each deed
 * adds to Expected what it should bring or cost, and Check compares that with the amounts in the
 * game once the deed is done. The books are saved values, so they outlive the restarts between
 * lives just as the purse does. The store and the ads don't answer by themselves: their callbacks
 * wait in store and watching until Pay and Watch decide. As a life can end in the middle of a
 * deed, a gain is mostly booked before the step that grants it.
 */
#include <algorithm>
#include <cstdlib>
#include <fstream>

#include "book/hint_button.h"
#include "config/remote_settings.h"
#include "content/catalogue/sticker_book_repository.h"
#include "core/deliveries/delivery_engine.h"
#include "core/deliveries/delivery_rewards_pop_up.h"
#include "core/deliveries/delivery_view.h"
#include "economy/boosters_config.h"
#include "economy/chests_config.h"
#include "economy/purchases/iap_data.h"
#include "economy/purchases/iap_service.h"
#include "economy/purchases/purchase_history.h"
#include "economy/rewards/currency_pop_up.h"
#include "economy/rewards/currency_reward_chest_view.h"
#include "economy/shop/carousels.h"
#include "economy/shop/not_enough_energy_pop_up.h"
#include "economy/shop/shop_view.h"
#include "engine/enum_values.h"
#include "engine/layout.h"
#include "events/daily_tasks/daily_tasks_event.h"
#include "events/endless_offer/endless_offer_pop_up.h"
#include "events/piggy_bank/piggy_bank_pop_ups.h"
#include "events/progress_road/progress_road_event.h"
#include "events/progress_road/progress_road_view.h"
#include "events/race/race_event.h"
#include "events/race/race_pop_ups.h"
#include "game/life_reach.h"
#include "game/mortal_player.h"
#include "live/battle_pass_offer.h"
#include "live/battle_pass_view.h"
#include "live/event_views.h"
#include "live/events_system.h"
#include "minigame/pop_ups/buy_booster_pop_up.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "profile/player_info_provider.h"
#include "services/ads/ad_service.h"
#include "support/http_server.h"

using namespace engine;
using economy::IAPPayoutType;
using economy::Payouts;
using frame::SavedBoolWrapper;
using frame::SavedIntWrapper;
using frame::Service;
using platform::LocalAds;
using platform::LocalStore;

namespace {

/// The counted currencies. Energy refills by itself, so its amount can't be predicted.
constexpr IAPPayoutType Counted[] = {IAPPayoutType::hard_curr, IAPPayoutType::sticker_book_hint,
                                     IAPPayoutType::auto_paste_booster, IAPPayoutType::fruit_drop_destroy,
                                     IAPPayoutType::fruit_drop_shuffle};

/// Buys, doubles, wins and spends without end, on a fast and on a slow line. What there is must be what was
/// earned and bought, less what was spent.
class Purse : public test::MortalPlayer, public testing::WithParamInterface<int> {
  public:
    Purse() {
        // The parameter alone decides the seed, so a life that fails can be played again.
        random = Random(uint64_t(GetParam()) + 1);
        // This has to be written before the first game starts, so that its internet check asks the
        // local server, whose answers ChangeLine decides.
        std::ofstream(data.Path() / "platform.json")
            << R"({"InternetCheck": {"Page": ")" << internet.Url() << R"("}})";
        {
            // A first short game gives the stars and ends with this block. What it saved in data
            // is where the games of the test go on.
            test::Player newcomer(data);
            EXPECT_TRUE(newcomer.Start());
            Service<profile::IPlayerInfoProvider>().AddStars(100);
            newcomer.game.Seconds(1);
        }
        // A race, a road and a piggy bank run together then.
        day = {2026, 12, 4, 12};
        Start();
        // The books open with what the player holds. This also replaces whatever ExpectGift added
        // during Start, so it has to come after it.
        for (auto type : Counted) Expected(type) = Iap().GetAmount(type);
        player->game.Frames(1);
    }

    void Start() override {
        // A life that ended inside BuyInShop has left this set.
        isForSaleOnly = false;
        MortalPlayer::Start();
        // The events must exist already, so this follows the start of the game.
        ExpectGift();
        // Ads without a reward end at once. A rewarded one leaves its callback in watching, so
        // that time can pass before Watch tells how it ended.
        platform::LocalAds::Screen.Show = [this](const LocalAds::TestAd& ad) {
            if (ad.Format != platform::AdFormat::Rewarded) return ad.Ended(LocalAds::End::Watched);
            watching = ad.Ended;
        };
        Service<services::IAdService>().AdBreak = [] { return nullptr; };
        // The question is kept open, so that the player can tap again while the store waits for
        // Pay.
        LocalStore::Dialog = [this](const std::string& productId, auto answer) {
            asked = productId;
            store = std::move(answer);
        };
    }
    // Both callbacks came from the game that is about to end. They are dropped first, so that the
    // next life can't answer a question of the last one.
    void Stop() override {
        watching = nullptr;
        store = nullptr;
        MortalPlayer::Stop();
    }
    /// From now on the network answers at once, late or not at all.
    void ChangeLine() {
        // For whole numbers the upper end of Range is left out, as Any relies on too. So about
        // half the answers come at once, and about one in eight is a 503.
        const float delay = random.Range(0, 2) ? 0 : random.Range(0.0f, 0.1f);
        isLineUp = random.Range(0, 8) > 0;
        internet.Answer("/", {.status = isLineUp ? 200 : 503, .delay = delay});
    }

    // --- The purse ---

    static SavedIntWrapper Expected(IAPPayoutType type) {
        // The number of the type is part of the key, so each currency has its own saved entry.
        return SavedIntWrapper("expected_" + std::to_string(int(type)));
    }
    /// Each start draws anew what chests hold, in the range that the shop shows. By so much one that was paid
    /// for, but not given before the game ended, may differ from what was expected.
    static SavedIntWrapper Spread(IAPPayoutType type) {
        return SavedIntWrapper("spread_" + std::to_string(int(type)));
    }
    static void Add(IAPPayoutType type, int amount) {
        // Types that aren't counted are passed over, so callers can hand in payouts as they are,
        // with energy or chests among them.
        if (std::ranges::count(Counted, type)) Expected(type) = Expected(type) + amount;
    }
    template <class Visit>
    static void VisitChests(const Payouts& payouts, Visit visit) {
        for (const auto& payout : payouts) {
            if (payout.Type != IAPPayoutType::chest) continue;
            // A chest without a config adds nothing. One with an Amount of 2 is visited twice, so
            // 5 hints inside it count as 10.
            const auto* chest = config::GetConfig<economy::ChestsConfig>()->TryGetChestConfig(payout.Id);
            for (int i = 0; chest && i < payout.Amount; ++i) std::ranges::for_each(chest->IAPPayouts, visit);
        }
    }
    // A chest is not a counted type itself, so just its contents reach the books. Negative amounts
    // are allowed, and ExpectToPay uses them for prices.
    static void Expect(const Payouts& payouts) {
        for (const auto& payout : payouts) Add(payout.Type, payout.Amount);
        VisitChests(payouts, [](const auto& inside) { Add(inside.Type, inside.Amount); });
    }
    /// The endless offer is over at each start. Whoever bought the last pack is then given the free one
    /// behind it.
    void ExpectGift() {
        // Offsets count from the current pack, so these are the two before it. If the third pack,
        // index 2, was sold and the free one at index 3 was given, the offer now stands at 4 while
        // packsCounted still says 2, and the gift is booked. Equal numbers mean that it was booked
        // already. Near the beginning there is no pack two places back, hence the test for null.
        const auto offer = live::Events().GetEvents<events::EndlessOfferEventWrapper>().front();
        const auto *bought = offer->GetPackInto(-2), *gift = offer->GetPackInto(-1);
        const bool isBehindBought = bought && !bought->ProductId.empty() && gift->IsFree();
        if (isBehindBought && offer->GetRealIndex(0) != packsCounted) Expect(gift->Payouts);
        packsCounted = offer->GetRealIndex(0);
    }
    /// False, and nothing is expected, when the gems won't do.
    static bool ExpectToPay(int price) {
        // Even a price of 0 needs one gem in the purse. A price of 30 with 29 gems books nothing
        // and answers false, and the caller must then leave the button alone.
        if (Gems() < std::max(price, 1)) return false;
        Expect({{IAPPayoutType::hard_curr, -price}});
        return true;
    }
    void Check(const char* deed) {
        SCOPED_TRACE(deed);
        for (auto type : Counted) {
            const int amount = Iap().GetAmount(type);
            // Spread is 0 unless a life ended within Pay after a chest was paid for, so the
            // amounts must otherwise match exactly.
            EXPECT_NEAR(amount, Expected(type), Spread(type)) << engine::ToText(type);
            // The books go on from the real amount, so that a chest's spread or an error is not
            // carried into the next deed.
            Expected(type) = amount;
            Spread(type) = 0;
        }
        EXPECT_EQ(int(economy::IAPSaveData::Save().BoughtPurchases.size()), purchases);
        EXPECT_EQ(live::BattlePassModel(*EventWithTicket()->Pass()).IsPurchased(), hasTicket);
    }

    // --- What can be done ---

    /// Answers whether an ad came and was watched to its end, for which the player then has the payouts.
    bool Watch(const Payouts& payouts) {
        Live(random.Range(0, 20));
        // The callback is taken out of watching before it runs, so an ad that is asked for
        // meanwhile isn't wiped out.
        auto end = std::exchange(watching, nullptr);
        if (!end) return false;
        const bool isWatched = random.Range(0, 4) > 0;
        // Booked before the answer, as the game may pay as soon as it hears it. An ad that is
        // closed early brings nothing.
        if (isWatched) Expect(payouts);
        end(isWatched ? LocalAds::End::Watched : LocalAds::End::ClosedEarly);
        return isWatched;
    }
    void Buy() {
        const auto& catalogue = *Iap().Catalogue();
        const auto multi = catalogue.MultiOffers.front();
        // Each call draws anew, so the second tap mostly asks for another product while the first
        // may still be under way. Pay goes by what the store was asked for, not by what was
        // tapped.
        auto tap = [&] {
            switch (random.Range(0, 4)) {
                case 0:
                    return Iap().TryBuy(Any(catalogue.ShopProducts));
                case 1:
                    return Iap().TryBuy(Any(catalogue.Offers));
                case 2:
                    return Iap().TryBuy(Any(catalogue.NewNoAdsOffers));
                default:
                    // A multi offer sells the part that is selected, so the choice has to come
                    // before the purchase.
                    multi->TrySelectSubOffer(Any(multi->SubOffers).ProductId);
                    return Iap().TryBuy(multi);
            }
        };
        ChangeLine();
        tap();
        Live(random.Range(0, 10));
        tap();
        Pay();
    }
    /// Taps the price as an impatient player does: again while the store is asked, and again as soon as a
    /// finger gets there after its answer. Pays whatever the store then asks for, which must bring something
    /// each time. Answers whether the first tap has reached the store.
    template <class TPopUp>
    bool BuyIn(const std::string& price) {
        ChangeLine();
        Press<TPopUp>(price);
        Live(random.Range(0, 10));
        Press<TPopUp>(price);
        const bool hasReachedStore = Pay();
        // What was sold for good loses its button, which ends the loop. Where the price is still
        // in reach, another payment is fine as long as Sell finds something that it brings.
        for (int tap = 0; tap < 2 && WaitUntilCanPress<TPopUp>(price); ++tap) {
            Press<TPopUp>(price);
            Pay();
        }
        return hasReachedStore;
    }
    void BuyInShop() {
        // Offers are made active first, so that the shop has something to show.
        Iap().ActivateAllOffers();
        auto& shop = Service<frame::IPopUpService>().ShowPopUp<economy::ShopView>();
        Live(random.Range(1, 30));
        std::vector<Label*> labels;
        shop.GetNode().CollectInChildren(labels);
        std::vector<std::string> prices;
        // Price labels are known by their dollar sign. Hidden ones are left out, since a player
        // couldn't tap them.
        for (const Label* label : labels)
            if (label->GetNode().IsActive() && label->Text().starts_with("$"))
                prices.push_back(label->Text());
        // In the shop a sold offer must not be charged again. Buy goes to the service past the
        // windows, so Sell is not that strict there.
        isForSaleOnly = true;
        BuyIn<economy::ShopView>(Any(prices));
        isForSaleOnly = false;
        CloseWindows();
    }
    /// The event of the day with a paid track.
    static std::shared_ptr<live::UniqueEventWrapper> EventWithTicket() {
        // The pass has to belong to an event that is running. Check calls this after each deed, so
        // the chosen day must have one.
        for (const auto& event : live::Events().GetEvents<live::UniqueEventWrapper>())
            if (event->State() == live::UniqueEventState::Available && event->Pass()) return event;
        throw std::runtime_error("no event with a ticket");
    }
    void BuyTicket() {
        const auto event = EventWithTicket();
        event->TrySetStarted();
        // A new run.
        live::BattlePassRepository(event->Pass()->Id).ResetProgress();
        // Resetting the progress takes the ticket away as well. Check compares the two, so they
        // have to change together.
        hasTicket = false;
        // This window is made for the deed alone and is destroyed at its end, unlike the pop-ups
        // that the service keeps.
        auto& window = live::BattlePassView::Create(Stage::Scene());
        window.Initialize(event);
        window.ShowPopUp();
        Live(random.Range(0, 30));
        window.BuyButton().Get<ui::ScaleButton>()->Click();
        Live(random.Range(0, 30));
        const bool hasReachedStore =
            BuyIn<live::BattlePassOfferPopUp>(Iap().GetPriceText(event->Pass()->ProductId));
        // Only a line that is down excuses a first tap that never got to the store.
        EXPECT_TRUE(hasReachedStore || !isLineUp) << "the ticket can't be bought";
        window.GetNode().Destroy();
        CloseWindows();
    }
    /// Pays or declines. Returns when the store and the game have finished the purchase; false if the
    /// store never asked.
    bool Pay() {
        while (Iap().IsBusy() && !store) Live(1);
        // The service is no longer busy and the store was not asked, for instance when the
        // purchase was refused before it got there.
        if (!store) return false;
        Live(random.Range(0, 30));
        const bool isPaid = random.Range(0, 4) > 0;
        if (isPaid) {
            // What is sold is looked up before the answer goes out. Afterwards the endless offer
            // may have moved on, and its current pack would be the wrong one.
            const Payouts bought = Sell(asked);
            Expect(bought);
            // A chest whose contents range from 5 to 8 adds 3. If the game ends before it hands
            // the chest over, the next life may draw any amount within that range.
            VisitChests(bought, [](const auto& inside) {
                Spread(inside.Type) = Spread(inside.Type) + inside.MaxDrop - inside.MinDrop;
            });
            purchases = purchases + 1;
        }
        // The callback is taken out of store before it is called, so that a new question from the
        // game isn't lost.
        std::exchange(store, nullptr)(isPaid ? LocalStore::Answer::Bought : LocalStore::Answer::Canceled);
        while (Iap().IsBusy()) Live(1);
        // Whoever gets here was given the goods in this same life, with the contents that were
        // booked, so no tolerance is left for Check.
        for (auto type : Counted) Spread(type) = 0;
        return true;
    }
    void BreakPiggyBank() {
        const auto piggy = EventOfTheDay<events::PiggyBankEventWrapper>("piggy_2026w49");
        while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
        std::vector<live::EventView*> views;
        Stage::Scene().CollectInChildren(views);
        // The view on the stage carries the id of its event as its name, and is touched as the
        // player would touch it.
        for (auto* view : views)
            if (view->GetNode().Name() == piggy->Id()) view->Interact();
        Live(random.Range(0, 30));
        auto& window = Service<frame::IPopUpService>().GetPopUp<events::ActivePiggyBankPopUp>();
        if (!window.IsOpen()) return;
        // Noted before the tap, because Sell needs the amount that was in the bank when it was
        // broken.
        inPiggyBank = piggy->CollectedReward();
        BuyIn<events::ActivePiggyBankPopUp>(Iap().GetPriceText(piggy->Bank().ProductId));
        Live(random.Range(0, 150));
        CloseWindows();
    }
    void FollowRoad() {
        const auto event = EventOfTheDay<events::ProgressRoadEventWrapper>("road_2026w49");
        auto& road = *event->Road();
        std::vector<content::StickerBookRepository> books;
        for (int i = 0; i < road.CellCount(); ++i) books.emplace_back(road.GetCell(i).StickerBookId);
        // With its books complete the road has a reward to give, without a single sticker being
        // placed.
        for (auto& book : books) book.SilentSetStickerBookComplete();
        // The prize is copied before anything is claimed, and booked when the event says that it
        // was claimed, which need not happen in this life. The connection ends with the deed,
        // before the books that it refers to are gone.
        const Connection claimed = event->OnRewardClaim.Subscribe([&, prize = road.GetFinalReward()] {
            Expect({prize});
            // There are books for the next road as well.
            for (auto& book : books) book.ClearAll();
        });
        event->ShowProgressRoad(false);
        // The button may come late or be covered, so it is tried again after each step, at most
        // 400 times.
        for (int i = 0; i < 400 && event->IsHasReward(); ++i) {
            Live(1);
            if (CanPress<events::ProgressRoadView>("Collect")) Press<events::ProgressRoadView>("Collect");
        }
        Live(random.Range(0, 60));
        CloseWindows();
    }
    void OpenChest() {
        // Draws one of chest_1 to chest_7.
        const std::string id = "chest_" + std::to_string(random.Range(1, 8));
        const Payouts chest{{IAPPayoutType::chest, 1, id}};
        // The purse gets the chest here, and the pop-up below merely shows it. Just the doublings
        // that follow add anything more.
        Expect(chest);
        Iap().HandlePayouts(chest);
        auto& rewards = Service<frame::IPopUpService>().GetPopUp<economy::CurrencyPopUp>();
        rewards.Show(false, chest);
        const int price = config::GetConfig<economy::ChestsConfig>()->HardCountForDouble;
        // The counters of the same pop-up may show that number as well.
        const Node& view = rewards.GetNode().GetInChildren<economy::CurrencyRewardChestView>()->GetNode();
        for (int i = 0; i < 1200 && rewards.IsRewardAnimationActive(); ++i) {
            Live(1);
            if (CanPress<economy::CurrencyPopUp>("Double it!") && random.Range(0, 2)) {
                Press<economy::CurrencyPopUp>("Double it!");
                // A second chest is booked only if the ad was watched to its end.
                Watch(chest);
            } else if (auto* button = Button(view, std::to_string(price));
                       button && button->GetNode().IsInteractable() && random.Range(0, 2)) {
                // The price and the second chest are both booked before the click. Without enough
                // gems the button isn't touched, and the loop goes on.
                if (!ExpectToPay(price)) continue;
                Expect(chest);
                button->Click();
            }
            // Which of the two texts is on the button depends on what the pop-up offers at the
            // moment.
            for (const char* text : {"Take", "No, thanks"})
                if (CanPress<economy::CurrencyPopUp>(text)) Press<economy::CurrencyPopUp>(text);
        }
        CloseWindows();
    }
    void BuyBooster() {
        const auto booster = random.Range(0, 2) ? book::Booster::Hint() : book::Booster::AutoPaste();
        Service<frame::IPopUpService>().GetPopUp<book::HintOfferPopUp>().ShowPopUp(booster);
        Live(random.Range(0, 30));
        // Half of the time the pack is had for an ad, otherwise for gems. Either way it is the
        // same pack, but Watch books the first case and this method the second.
        if (random.Range(0, 2)) {
            Press<book::HintOfferPopUp>("Free");
            Watch({booster.pack});
        } else if (ExpectToPay(booster.price)) {
            Expect({booster.pack});
            Press<book::HintOfferPopUp>(std::to_string(booster.price));
        }
        Live(random.Range(0, 30));
        CloseWindows();
    }
    void RefillEnergy() {
        auto& popUp = Service<frame::IPopUpService>().GetPopUp<economy::NotEnoughEnergyPopUp>();
        // Far more than a player has, so that the energy is used up before the pop-up comes.
        Service<economy::IEnergyService>().Minus(economy::EnergyType::Base, 1000000);
        popUp.ShowPopUp(economy::EnergyType::Base);
        Live(random.Range(0, 30));
        // A window that is just closing still shows the last price, but nobody can tap it.
        if (!popUp.GetNode().IsInteractable()) return CloseWindows();
        std::vector<Label*> labels;
        popUp.GetNode().CollectInChildren(labels);
        for (Label* label : labels) {
            // The price follows this prefix: a label of "<sprite=hard_curr> 30" gives 30. Energy
            // isn't a counted currency, so the gems are all that is booked.
            constexpr std::string_view Gem = "<sprite=hard_curr> ";
            if (!label->Text().starts_with(Gem) || !label->GetNode().IsActive()) continue;
            if (ExpectToPay(std::stoi(label->Text().substr(Gem.size()))))
                Press<economy::NotEnoughEnergyPopUp>(label->Text());
            // One refill is enough, so the search ends at the first price, whether it could be
            // paid or not.
            break;
        }
        Live(random.Range(0, 30));
        CloseWindows();
    }
    void TakeFreePack() {
        const bool isForAd = random.Range(0, 2) == 0;
        const auto pack = isForAd ? Iap().RewardedPackData() : Iap().FreePackData();
        if (!pack) return;
        // Another day.
        frame::SavedTimeSaveWrapper("free_gem_pack_" + std::to_string(pack->Id) + "_date").Delete();
        Service<frame::IPopUpService>().ShowPopUp<economy::ShopView>();
        Live(random.Range(1, 30));
        if (CanPress<economy::ShopView>(isForAd ? "Free" : "get")) {
            // The free pack comes with the tap, so it is booked before it. The other comes after
            // an ad, and Watch books it if the ad was seen to its end.
            if (!isForAd) Expect(pack->GetPayouts());
            Press<economy::ShopView>(isForAd ? "Free" : "get");
            if (isForAd) Watch(pack->GetPayouts());
        }
        Live(random.Range(0, 30));
        CloseWindows();
    }
    void BuyFruitBooster() {
        const bool isBomb = random.Range(0, 2) == 0;
        const auto settings = config::GetConfig<economy::BoostersConfig>();
        // The count and the price have to be of the same booster, so isBomb decides both, as well
        // as the currency that the window shows.
        const Payouts pack{
            isBomb ? economy::IAPPayout{IAPPayoutType::fruit_drop_destroy, settings->DestroyBuyCount}
                   : economy::IAPPayout{IAPPayoutType::fruit_drop_shuffle, settings->ShuffleBuyCount}};
        const int price = isBomb ? settings->DestroyBuyPrice : settings->ShuffleBuyPrice;
        auto& window = Service<frame::IPopUpService>().GetPopUp<minigame::BuyBoosterPopUp>();
        window.Initialize(isBomb ? economy::CurrencyType::Destroy : economy::CurrencyType::Shuffle, [] {});
        window.ShowPopUp();
        Live(random.Range(0, 30));
        if (random.Range(0, 2)) {
            Press<minigame::BuyBoosterPopUp>("Free");
            Watch(pack);
        } else if (ExpectToPay(price)) {
            Expect(pack);
            Press<minigame::BuyBoosterPopUp>("<sprite=hard_curr> " + std::to_string(price));
        }
        Live(random.Range(0, 30));
        CloseWindows();
    }
    void TakeEndlessPack() {
        const auto id = live::Events().GetEvents<events::EndlessOfferEventWrapper>().front()->Id();
        const auto offer = EventOfTheDay<events::EndlessOfferEventWrapper>(id.c_str());
        // The event may just have begun anew, so the books start from the pack that it shows now.
        // Otherwise ExpectGift could take the difference for a gift.
        packsCounted = offer->GetRealIndex(0);
        // Each life begins with the first pack, but the third is the first to be sold.
        while (offer->GetRealIndex(0) < 2 && random.Range(0, 2)) {
            // Booked first, because TakePack moves the offer on and GetPackInto(0) would then be
            // the next pack.
            Expect(offer->GetPackInto(0)->Payouts);
            offer->TakePack();
        }
        Service<frame::IPopUpService>().GetPopUp<events::EndlessOfferEventPopUp>().Show(offer);
        Live(random.Range(0, 60));
        // A copy, since the offer moves on while the pack is being taken.
        const events::EndlessOfferPackInfo pack = *offer->GetPackInto(0);
        const int place = offer->GetRealIndex(0), watched = offer->AdsWatched();
        if (pack.IsFree()) {
            Press<events::EndlessOfferEventPopUp>("Free");
            // Not a moment after the last one.
            if (offer->GetRealIndex(0) > place) Expect(pack.Payouts);
            packsCounted = offer->GetRealIndex(0);
        } else if (pack.IsRewardAd) {
            Press<events::EndlessOfferEventPopUp>(std::to_string(watched) + "/" +
                                                  std::to_string(pack.RewardAdCount));
            // Of 3 ads the first two bring nothing. When 2 were watched before, 2 + 1 is no longer
            // less than 3, and this ad brings the payouts.
            Watch(watched + 1 < pack.RewardAdCount ? Payouts() : pack.Payouts);
        } else {
            // After a sale packsCounted stays behind on purpose. By that difference ExpectGift
            // knows at the next start that the free pack was given too.
            BuyIn<events::EndlessOfferEventPopUp>(Iap().GetPriceText(pack.ProductId));
        }
        Live(random.Range(0, 60));
        CloseWindows();
    }
    void TakeDelivery() {
        auto& view = Stage::Scene().GetInChildren<core::DeliveryEngine>()->View();
        Iap().HandlePayouts({{IAPPayoutType::delivery, 1}});
        // The view's own signals stand for the taps, so the delivery is sent and done without
        // waiting.
        view.OnSendButtonClicked.Raise();
        view.OnSpeedUpForFreeButtonClicked.Raise();
        auto& window = Service<frame::IPopUpService>().GetPopUp<core::DeliveryRewardsPopUp>();
        bool isDoubled = false;
        // The rewards are booked when they are taken. isDoubled is read at that moment, so it may
        // still change after this line.
        const Connection taken = window.OnTakeRewards.Subscribe([&isDoubled](const auto& rewards) {
            for (int i = 0; i < 1 + isDoubled; ++i) Expect(rewards.Payouts);
        });
        view.OnTakeRewardsClicked.Raise();
        Live(random.Range(0, 60));
        if (random.Range(0, 2) && Button<core::DeliveryRewardsPopUp>("Double it!")) {
            Press<core::DeliveryRewardsPopUp>("Double it!");
            // Already true while the ad runs, since the rewards may be taken as soon as it ends.
            // If it wasn't watched, the answer of Watch sets this back. Watch itself books nothing
            // here, or the rewards would count twice.
            isDoubled = true;
            isDoubled = Watch({});
        }
        Live(random.Range(0, 30));
        for (const char* text : {"Take", "Take!"}) Press<core::DeliveryRewardsPopUp>(text);
        Live(random.Range(0, 60));
        CloseWindows();
    }
    void ClaimDailyTask() {
        const auto tasks = live::Events().GetEvents<events::DailyTasksEventWrapper>().front()->Tasks();
        tasks->CompleteOneDebugTask();
        Live(random.Range(0, 30));
        // TryClaim answers with what it has just given, so here the booking follows the claim. One
        // task for each deed is enough.
        for (const auto& task : tasks->GetViewModels(tasks->GetCurrentDayIndex()))
            if (const auto claimed = tasks->TryClaim(task.TaskId)) return Expect(claimed->Payouts());
    }
    void Race() {
        // Without a running race the deed does nothing.
        for (const auto& event : live::Events().GetEvents<events::RaceEventWrapper>())
            if (event->State() == live::UniqueEventState::Available) return Race(event->GetRace());
    }
    void Race(events::RaceEventWrapper::Race& race) {
        // One deed takes the race one step on from wherever it stands. A whole round from the
        // start to the prize and the break thus needs several deeds, and may stretch over several
        // lives.
        auto& machine = *race.StateMachine;
        using enum events::RaceTourStateType;
        switch (race.State()) {
            case AvailableNotStarted:
                // Opened without asking the internet, as ChangeLine may have left the line down.
                machine.OpenViewNoInternetCheck();
                Live(random.Range(0, 30));
                if (!Button<events::RaceHubPopUp>("Start race")) break;
                Expect({race.Data.CurrentTour().RewardsForStartTour.front()});
                Press<events::RaceHubPopUp>("Start race");
                break;
            case ActiveTour:
                // So many points at once are meant to finish the tour, so that the next state can
                // follow.
                race.Player()->FastAddScore(1000);
                machine.TryNextState();
                break;
            case EndTour:
                machine.ChangeState(Reward);
                break;
            case Reward:
                TakePrize(race);
                break;
            case Break:
                // The break is made to end now, so that nobody has to wait for it.
                race.Data.SetEndBreak(frame::TimeUtils::NowTime());
                machine.TryNextState();
                break;
            case EndEvent:
                break;
        }
        Live(random.Range(0, 60));
        CloseWindows();
    }
    void TakePrize(events::RaceEventWrapper::Race& race) {
        const auto place = race.TourCoordinator->GetEndTourResponse();
        if (place.State != events::RewardResponseState::Available) return;
        // Copied before the window opens, because the reward may be gone from the response once it
        // was taken.
        const Payouts prize{place.Reward->Rewards.begin(), place.Reward->Rewards.end()};
        race.StateMachine->OpenViewNoInternetCheck();
        Live(random.Range(0, 30));
        bool isDoubled = false;
        if (random.Range(0, 2) && Button<events::RaceRewardsPopUp>("Double it!")) {
            Press<events::RaceRewardsPopUp>("Double it!");
            // Watch books the doubled prize as a whole. For 50 gems that makes 100, and "Take"
            // adds nothing more; without a watched ad, "Take" books the 50.
            isDoubled = Watch(economy::Rewards().DoublePayouts(prize));
        }
        Live(random.Range(0, 30));
        if (!Button<events::RaceRewardsPopUp>("Take")) return;
        if (!isDoubled) Expect(prize);
        Press<events::RaceRewardsPopUp>("Take");
    }
    void ClimbPass() {
        // The number of the pass is saved, so that the next life goes on with the same one, and
        // what was collected before must not be given again.
        const SavedIntWrapper run("purse_pass");
        live::BattlePassConfig config{.Name = "Pass"};
        for (int i = 0; i < 5; ++i) {
            // Five levels of 10 make 50 in all, so the count of 1000 shown below is enough for
            // each of them. The level with index 3 gives 4 gems on the free track.
            live::BattlePassLevelInfo level{.CountForOpen = 10};
            level.Free.Payout = {IAPPayoutType::hard_curr, 1 + i, ""};
            level.Paid.Payout = {IAPPayoutType::sticker_book_hint, 1 + i, ""};
            config.Levels.push_back(level);
        }
        auto& window = live::BattlePassView::Create(Stage::Scene());
        window.Initialize(config.ForEvent("purse_" + std::to_string(run)));
        window.GrantCollected(live::UniqueEventType::StoryLine);
        window.ShowCount(1000);
        window.ShowPopUp();
        Live(random.Range(0, 30));
        Node* cell = window.FetchUncollectedCellTransform();
        if (cell) {
            auto& next = *cell->Get<live::BattlePassCell>();
            // The last character of the cell's id is the index of its level, which is enough as
            // long as there are no more than ten. Only the free track is booked, because nobody
            // buys this pass.
            const size_t level = size_t(next.CellId().back() - '0');
            Expect({config.Levels[level].Free.Payout});
            next.CollectButtonClicked.Raise(next);
        } else {
            // With nothing left to collect, the next deed gets a fresh pass under a new name.
            run = run + 1;
        }
        Live(random.Range(0, 30));
        // The window was made for this deed alone, so it isn't left on the stage.
        window.GetNode().Destroy();
    }
    void Spend() {
        // The order has to match the first three entries of Counted, as one index serves both.
        constexpr economy::CurrencyType types[] = {economy::CurrencyType::Hard,
                                                   economy::CurrencyType::StickerBookHint,
                                                   economy::CurrencyType::AutoPaste};
        const size_t which = size_t(random.Range(0, 3));
        // So that the purse never overflows.
        const int part = Iap().GetAmount(Counted[which]) / 2;
        // Booked only after the storage has agreed, so a refusal changes nothing.
        if (part > 0 && Service<economy::IMultiCurrencyStorage>().Get(types[which]).TryTakeCurrency(part))
            Expect({{Counted[which], -part}});
    }

    // --- Help ---

    static economy::IAPService& Iap() { return Service<economy::IIAPService>(); }
    template <class List>
    const typename List::value_type& Any(const List& list) {
        // The list must not be empty, as there would be nothing to draw from.
        return list[size_t(random.Range(0, int(list.size())))];
    }
    /// What the player gets for the money, as the shop shows it.
    Payouts Sell(const std::string& productId) {
        const auto& catalogue = *Iap().Catalogue();
        // A ticket brings no currency, only the right to the paid track. So the payouts are empty,
        // and hasTicket keeps what was bought.
        if (productId == EventWithTicket()->Pass()->ProductId) {
            EXPECT_FALSE(hasTicket) << "charged twice";
            hasTicket = true;
            return {};
        }
        // What a piggy bank brings depends on how full it was, so it comes from the amount noted
        // before the tap.
        if (productId.starts_with("piggy")) return {{IAPPayoutType::hard_curr, inPiggyBank}};
        // Only the current pack can be sold, so the others aren't searched.
        for (const auto& offer : live::Events().GetEvents<events::EndlessOfferEventWrapper>())
            if (const auto* pack = offer->GetPackInto(0); pack && pack->ProductId == productId)
                return pack->Payouts;
        for (const auto& products : {Iap().GetProducts(), Iap().GetEnergyPacks()})
            for (const auto& product : products)
                if (product->ProductId == productId) return product->GetPayouts();
        for (const auto& offer : catalogue.AllOffers()) {
            // A part of a multi offer has a product id of its own. Finding it also selects it, so
            // that GetPayouts below speaks of that part.
            auto* multi = dynamic_cast<economy::IAPMultiOfferData*>(offer.get());
            if (offer->ProductId != productId && !(multi && multi->TrySelectSubOffer(productId))) continue;
            // The subscription is no offer: it may be bought again, to last longer.
            EXPECT_TRUE(!isForSaleOnly || offer->Disabled || offer->IsActive())
                << productId << " was charged twice";
            return offer->GetPayouts();
        }
        ADD_FAILURE() << "nobody offers " << productId;
        return {};
    }
    /// The event, which begins anew when it was played to its end.
    template <class TEvent>
    static std::shared_ptr<TEvent> EventOfTheDay(const char* id) {
        auto event = std::dynamic_pointer_cast<TEvent>(live::Events().GetEventById(id));
        constexpr int OneDay = 24 * 3600;
        // A duration of 86400 seconds opens the event again for a day. One that is still running
        // is left as it is, with its progress.
        if (event->State() != live::UniqueEventState::Available) event->SetDuration(OneDay);
        return event;
    }
    /// Whether a finger gets to the button, if need be after scrolling. A click would also go through the
    /// store's overlay, to what is already sold.
    template <class TPopUp>
    static bool CanPress(const std::string& text) {
        const auto* button = Button<TPopUp>(text);
        if (!button) return false;
        const Node& node = button->GetNode();
        // This is more than a question: it turns the carousel and scrolls the list. From card 1 to
        // card 3 it switches by 2.
        if (auto* offers = node.GetInParents<economy::OfferSwitcher>()) {
            int card = 0;
            while (!node.IsUnder(offers->GetNode().Child(size_t(card)))) ++card;
            if (card != offers->CurrentIndex()) offers->Switch(card - offers->CurrentIndex());
        }
        if (auto* list = node.GetInParents<Scroll>()) {
            // Moves the content so that the button comes to the middle of the list. With the
            // middle at 400 and the button at 150 it goes up by 250, and Clamp then keeps the list
            // within its ends.
            const float way = list->GetNode().WorldRect().Center().y - node.WorldRect().Center().y;
            list->Content().SetWorldPosition(list->Content().WorldPosition() + Vec2(0, way));
            list->Clamp();
        }
        // Asked last, when everything has moved, since the button may still lie under something
        // else.
        return test::IsInReach(*node.Get<Touch>());
    }
    /// False when the button goes, or stays covered.
    template <class TPopUp>
    bool WaitUntilCanPress(const std::string& text) {
        // At most 300 steps, so that a button that stays covered can't hold up the test.
        for (int i = 0; i < 300 && Button<TPopUp>(text); ++i) {
            if (CanPress<TPopUp>(text)) return true;
            Live(1);
        }
        return false;
    }
    static void CloseWindows() {
        for (auto* window : test::Player::OpenWindows()) window->HidePopUp();
        auto& popUps = Service<frame::IPopUpService>();
        // The shop and the road are looked for by themselves, and closed if they are still open
        // after the loop.
        if (auto& shop = popUps.GetPopUp<economy::ShopView>(); shop.IsOpen()) shop.HidePopUp();
        if (auto& road = popUps.GetPopUp<events::ProgressRoadView>(); road.IsOpen()) road.HidePopUp();
    }

    // Saved like the purse itself, since the purchases of earlier lives still count. Pay raises
    // it, and Check compares it with the game's own history.
    SavedIntWrapper purchases{"expected_purchases"};
    SavedBoolWrapper hasTicket{"expected_ticket"};
    SavedIntWrapper packsCounted{"expected_packs"};  ///< Of the endless offer, which Expected knows.
    int inPiggyBank = 0;                             ///< When the hammer was tapped.
    bool isForSaleOnly = false;  ///< The purchase was begun in a window, which sells only what is on offer.
    // As ChangeLine drew it last. BuyTicket needs it to tell a broken line from a broken purchase.
    bool isLineUp = true;
    test::HttpServer internet;
    // Empty when no rewarded ad is waiting. Watch takes it out, and Stop drops it.
    std::function<void(LocalAds::End)> watching;
    std::function<void(LocalStore::Answer)> store;
    std::string asked;
};

// Being set is enough, even to nothing or to 0.
const bool isLong = std::getenv("STICKERLOOM_LONG");

TEST_P(Purse, HoldsWhatWasEarnedAndBoughtLessWhatWasSpent) {
    // Deeds that stand here twice come up more often. The names go to Check, which puts them into
    // the message when something doesn't add up.
    constexpr std::pair<const char*, void (Purse::*)()> deeds[] = {{"buy", &Purse::Buy},
                                                                   {"buy", &Purse::Buy},
                                                                   {"shop", &Purse::BuyInShop},
                                                                   {"ticket", &Purse::BuyTicket},
                                                                   {"piggy bank", &Purse::BreakPiggyBank},
                                                                   {"chest", &Purse::OpenChest},
                                                                   {"booster", &Purse::BuyBooster},
                                                                   {"energy", &Purse::RefillEnergy},
                                                                   {"fruit booster", &Purse::BuyFruitBooster},
                                                                   {"endless offer", &Purse::TakeEndlessPack},
                                                                   {"delivery", &Purse::TakeDelivery},
                                                                   {"daily task", &Purse::ClaimDailyTask},
                                                                   {"free pack", &Purse::TakeFreePack},
                                                                   {"race", &Purse::Race},
                                                                   {"race", &Purse::Race},
                                                                   {"road", &Purse::FollowRoad},
                                                                   {"pass", &Purse::ClimbPass},
                                                                   {"spend", &Purse::Spend}};
    const int wanted = isLong ? 100 : 6;
    int deaths = 0;
    // The first failure ends the test, as the deeds after it would tell little more.
    while (deaths < wanted && !HasFailure())
        deaths += Play(isLong ? 100 : 10, 200, deeds, [this](const char* deed) { Check(deed); });
    RecordProperty("deaths", deaths);
}

/// A short life seldom lasts until the store's overlay has gone, when the second tap comes.
TEST_P(Purse, AnImpatientPlayerWhoStaysPaysOnce) {
    // At least three rounds are played, and then more until a ticket is bought, but never over
    // twenty. Each BuyTicket begins with a new run, so what counts is whether the last one was
    // paid.
    for (int round = 0; round < 20 && (round < 3 || !hasTicket) && !HasFailure(); ++round)
        for (auto deed : {&Purse::BuyInShop, &Purse::TakeEndlessPack, &Purse::BuyTicket}) {
            (this->*deed)();
            // Gives what is still under way some time to finish before the books are compared.
            Live(30);
            Check("impatient");
        }
    // About three of four questions from the store are paid, so not having a ticket after twenty
    // rounds points to a fault and not to bad luck.
    EXPECT_TRUE(hasTicket);
}

// Each has a different life; together they die ten thousand times.
INSTANTIATE_TEST_SUITE_P(Player, Purse, testing::Range(0, isLong ? 100 : 1));

}  // namespace

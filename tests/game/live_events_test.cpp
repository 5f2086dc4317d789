/*
 * Plays whole games on chosen dates and checks how the timed events behave on the board, in the
 * menu and in the store. The fixture starts a player on a date, answers for ads and purchases, and
 * offers helpers that find events, windows and cards. Calling Start again keeps the data folder,
 * so it stands for reopening the game, and what was saved or bought before must be found again.
 * Tests use either the shipped calendar of that date or rows from EverythingAtOnce, which they
 * trim, shift and hand to Initialize. The store dialog and the view shape are static, so they are
 * not tied to one player.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>

#include "board/groups.h"
#include "economy/currency/currency_storage.h"
#include "economy/currency/energy_service.h"
#include "economy/offers/time_extension_offer.h"
#include "economy/paying.h"
#include "economy/purchases/iap_service.h"
#include "economy/shop/shop_view.h"
#include "engine/canvas.h"
#include "events/big_book/big_book_event.h"
#include "events/endless_offer/endless_offer_pop_up.h"
#include "events/event_board/event_board_scene.h"
#include "events/flowers/flowers_event.h"
#include "events/piggy_bank/piggy_bank_pop_ups.h"
#include "events/progress_road/progress_road_event.h"
#include "events/progress_road/progress_road_view.h"
#include "events/race/race_event.h"
#include "frame/app_events.h"
#include "frame/constants.h"
#include "frame/game_states.h"
#include "frame/popups/pop_up_service.h"
#include "frame/saved.h"
#include "frame/time_save.h"
#include "frame/time_utils.h"
#include "frame/type_name.h"
#include "game/player.h"
#include "live/event_kind.h"
#include "live/events_system.h"
#include "live/icon_slots.h"
#include "live/pass_settlement.h"
#include "platform/local_ads.h"
#include "platform/local_store.h"
#include "services/notifications/push_notifications_service.h"
#include "ui/notice_pop_ups.h"
#include "ui/turns.h"

using namespace engine;
using platform::LocalStore;
using test::Player;
using testing::_;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;
using testing::SizeIs;

namespace {

/// An experienced player on a day of the test's choice.
class LiveEvents : public testing::Test {
  protected:
    // Can be called several times in a test. The old player is destroyed before the new one is
    // built on the same folder, so two games never share the data. A failed assertion leaves only
    // this helper, not the test.
    void Start(const frame::TimeSave& day) {
        player.reset();
        player.emplace(data);
        // Shifts by the difference between the wanted date and the present device clock, so the
        // game lands on `day` however far earlier steps have moved the time.
        Time::ShiftDeviceClock(int64_t(day.Date()) - Time::DeviceClock());
        // Written before the game starts, so that it starts as that of a player who already has
        // progress.
        frame::SavedIntWrapper("player_info_stars") = 100;
        ASSERT_TRUE(player->Start());
        platform::LocalAds::Screen.Show = [](const auto& ad) { ad.Ended(platform::LocalAds::End::Watched); };
        // Reads `storeAnswer` at the moment of the purchase, so a test can change the answer
        // between two purchases. Each Start installs this dialog again, and a test's own dialog
        // has to be set after it.
        LocalStore::Dialog = [this](const std::string&, auto answer) { answer(storeAnswer); };
        // The baseline is taken after the start, so purchases that are delivered during it are
        // already included. Tests of such deliveries compare with the baseline of the Start
        // before.
        gems = Gems();
    }
    template <class T>
    T& PopUp() {
        return frame::Service<frame::IPopUpService>().GetPopUp<T>();
    }
    /// Waits for the window, which opens by itself or by a tap on the widget.
    template <class T>
    bool Open(const char* widget = nullptr) {
        // Whether the tap hit anything isn't checked here; the result depends on the window alone.
        if (widget) player->game.Tap(widget);
        return player->CloseWindows<T>();
    }
    template <class T>
    std::shared_ptr<T> Running() {
        // Takes the first event of the kind in any state but NotAvailable, so an announced event
        // counts as well. Callers that need an open one must check its state.
        for (auto& event : live::Events().GetEvents<T>())
            if (event->State() != live::UniqueEventState::NotAvailable) return event;
        return nullptr;
    }
    void OpenEventsPage() {
        frame::GameStateMachine::Instance().Enter(frame::StateName::menu);
        player->game.Seconds(1);
        // The tab has to be visible before it is tapped. If it never appears, the assertion leaves
        // this helper only and the test goes on.
        ASSERT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Events"); }));
        player->game.Seconds(1);
        player->game.Tap("Events");
        player->game.Seconds(1);
    }
    /// All that can be read on the event's card in the menu.
    static std::vector<std::string> TextsOnCard(const std::string& eventId) {
        const auto* card = Card(eventId);
        // A missing card gives an empty list. A matcher that only forbids a text would then pass,
        // so such tests must make sure of the card in another way.
        return card ? TextsOn(card->GetNode()) : std::vector<std::string>();
    }
    static std::vector<std::string> TextsOn(const Node& node) {
        std::vector<Label*> labels;
        node.CollectInChildren(labels);
        std::vector<std::string> texts;
        // Hidden and empty labels are skipped, so the lists that tests compare hold only texts of
        // active labels.
        for (const Label* label : labels)
            if (label->GetNode().IsActive() && !label->Text().empty()) texts.push_back(label->Text());
        return texts;
    }
    /// A clock is written once a second, and a second may pass on a busy machine before it is read.
    static testing::Matcher<std::string> TimeTo(const frame::TimeSave& end, const std::string& before = {}) {
        // SecondsToNow is negative for a moment to come, hence the minus. A label written with
        // 3602 seconds left and read at 3600 matches the third text, the one for left + 2.
        const double left = -end.SecondsToNow();
        return testing::AnyOf(before + frame::TimeUtils::DisplayTimeWithSymbols(left),
                              before + frame::TimeUtils::DisplayTimeWithSymbols(left + 1),
                              before + frame::TimeUtils::DisplayTimeWithSymbols(left + 2));
    }
    /// Whether a tap on the announced event was answered. The hint, too, may be a second old.
    bool IsOpeningTold(const live::UniqueEventWrapper& event) {
        // Accepts the same three texts as TimeTo, with 0, 1 or 2 seconds added to what is left
        // now.
        const double left = event.CalculateSecondsUntilChangeState();
        auto isSeen = [&](double passed) {
            return player->game.IsSeen("Opens in " + frame::TimeUtils::DisplayTimeWithSymbols(left + passed));
        };
        return isSeen(0) || isSeen(1) || isSeen(2);
    }
    // Cards are recognised by their node's name, which must equal the event's id. The pointer
    // belongs to the scene, so look it up again after the page has been rebuilt.
    static live::EventSection* Card(const std::string& eventId) {
        std::vector<live::EventSection*> cards;
        Stage::Scene().CollectInChildren(cards);
        const auto found =
            std::ranges::find(cards, eventId, [](auto* card) { return card->GetNode().Name(); });
        return found == cards.end() ? nullptr : *found;
    }
    /// As a finger does that has scrolled there.
    static void TapCard(const std::string& eventId) {
        ASSERT_TRUE(Card(eventId)) << eventId;
        // Clicks the button itself and not a point on the screen, so it also reaches a card that
        // lies outside the view.
        Card(eventId)->GetNode().Get<ui::ScaleButton>()->Click();
    }
    int Gems() {
        return frame::Service<economy::IMultiCurrencyStorage>()
            .Get(economy::CurrencyType::Hard)
            .CurrencyCount();
    }
    // Declared before the player so that it is destroyed after it: members go in reverse order,
    // and the game may still write while it closes.
    test::TemporaryFolder data;
    std::optional<Player> player;
    LocalStore::Answer storeAnswer = LocalStore::Answer::Bought;
    int gems = 0;
};

/// The shipped rows of all kinds, as if all ran today.
live::UniqueEventsConfig EverythingAtOnce() {
    live::UniqueEventsConfig config;
    std::set<live::UniqueEventType> types;
    for (const auto& event : config::GetConfig<live::UniqueEventsConfig>()->Events) {
        // Keeps the first row of each type and skips the rest, so each kind appears once.
        if (!types.insert(event->UniqueEventType).second) continue;
        // A copy, because the shipped rows are shared and must keep their own dates for the tests
        // that follow.
        auto row = std::make_shared<live::UniqueEventInfo>(*event);
        // Begun an hour ago and two days long, so 47 hours are left at the moment of the call.
        row->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
        row->End = row->CriticalStart = row->Start.AddDays(2);
        config.Events.push_back(row);
    }
    return config;
}

using PiggyBank = LiveEvents;
using EndlessOffer = LiveEvents;

}  // namespace

// The bank is filled to the breaking point through the event itself, which is quick, and then
// further through the board, so that the path from a collected sticker to the bank is covered too.
TEST_F(PiggyBank, FattensWithEveryStickerAndIsBrokenForAllItHolds) {
    Start({2026, 12, 17, 12});
    ASSERT_TRUE(Open<events::ActivePiggyBankPopUp>()) << "a new event shows itself";
    PopUp<events::ActivePiggyBankPopUp>().HidePopUp();
    auto piggy = Running<events::PiggyBankEventWrapper>();
    while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    player->Settle();
    const int before = piggy->CollectedReward();
    // One sticker need not change the reward, so several are tried. The limit of 20 ends the loop
    // if none does, and the check for a higher amount then fails.
    for (int i = 0; i < 20 && piggy->CollectedReward() == before; ++i)
        player->Board().Events.OnCollect.Raise(*player->Stickers().front());
    player->game.Seconds(3);
    player->game.Picture("live_piggy_board");
    const int held = piggy->CollectedReward();
    EXPECT_GT(held, before);
    EXPECT_EQ(Gems(), gems) << "what flies into the pig is not the player's yet";

    ASSERT_TRUE(Open<events::ActivePiggyBankPopUp>("Break!"));
    player->game.Seconds(4);
    player->game.Picture("live_piggy");
    // A canceled purchase must neither pay nor empty the bank: the same window is used for the
    // real purchase right after it.
    storeAnswer = LocalStore::Answer::Canceled;
    PopUp<events::ActivePiggyBankPopUp>().OnBreak();
    player->game.Seconds(3);
    EXPECT_EQ(Gems(), gems);
    storeAnswer = LocalStore::Answer::Bought;
    // Two calls without a frame between them imitate a double tap. The sum below must grow by
    // `held` once, not twice.
    PopUp<events::ActivePiggyBankPopUp>().OnBreak();
    PopUp<events::ActivePiggyBankPopUp>().OnBreak();
    player->game.Seconds(8);
    EXPECT_EQ(Gems(), gems + held);
    EXPECT_TRUE(piggy->IsEnded());
    EXPECT_FALSE(player->game.IsSeen("Break!"));
}

TEST_F(PiggyBank, GivesWhatWasOnSaleWhenTheHammerWasTapped) {
    Start({2026, 12, 17, 12});
    auto piggy = Running<events::PiggyBankEventWrapper>();
    while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    // Noted before the purchase, since the dialog ends the event before it gives its answer.
    const int held = piggy->CollectedReward();
    LocalStore::Dialog = [&](const std::string&, auto answer) {
        piggy->SetEnded();  // Time ran out, or the last chance was refused meanwhile.
        answer(LocalStore::Answer::Bought);
    };
    ASSERT_TRUE(Open<events::ActivePiggyBankPopUp>("Break!"));
    PopUp<events::ActivePiggyBankPopUp>().OnBreak();
    player->game.Seconds(8);
    EXPECT_EQ(Gems(), gems + held);
}

TEST_F(PiggyBank, FillsThoughItOpenedDuringTheVisit) {
    Start({2026, 12, 13, 11});
    ASSERT_FALSE(Running<events::PiggyBankEventWrapper>());
    // Fourteen hours after 11:00 on the 13th is 01:00 on the 14th, so the event opens while the
    // same game is running.
    Time::Advance(14 * 3600);
    const auto piggy = Running<events::PiggyBankEventWrapper>();
    // The event is there but hasn't been marked as started. Stickers must fill it all the same.
    ASSERT_TRUE(piggy && !piggy->IsStarted());
    for (int i = 0; i < 50 && piggy->CollectedReward() == 0; ++i)
        player->Board().Events.OnCollect.Raise(*player->Stickers().front());
    EXPECT_GT(piggy->CollectedReward(), 0);
}

// The bank is full enough in both rounds, so only the state of the event can decide whether the
// button is seen.
TEST_F(PiggyBank, CanBeBrokenWhenItOpensAndNotBefore) {
    Start({2026, 12, 13, 20});
    const auto piggy = Running<events::PiggyBankEventWrapper>();
    ASSERT_TRUE(piggy && piggy->State() == live::UniqueEventState::Announcement);
    while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    // Closed first, then open: the clock only moves forward, so the rounds can't be swapped.
    for (const bool isOpen : {false, true}) {
        // Advances by exactly the time that is left, which takes the event from its announcement
        // to its opening.
        if (isOpen) Time::Advance(piggy->CalculateSecondsUntilChangeState());
        piggy->Gained.Raise(1, {0, 0});
        player->game.Seconds(3);
        player->game.Picture(isOpen ? "live_piggy_open" : "live_piggy_announced");
        EXPECT_EQ(player->game.IsSeen("Break!"), isOpen);
    }
}

TEST_F(PiggyBank, GivesWhatWasPaidForWhenTheGameDied) {
    Start({2026, 12, 17, 12});
    auto piggy = Running<events::PiggyBankEventWrapper>();
    while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    // Noted now because the purchase below goes through a LocalStore of its own, not through the
    // window, and is delivered only by the next start.
    const int held = piggy->CollectedReward();
    // The game was gone when the store answered.
    LocalStore().Buy(piggy->Bank().ProductId);
    // The first start must deliver the bank and the second must not do so again. From 100 gems
    // with 40 in the bank, both starts end at 140.
    for (int start = 0; start < 2; ++start) {
        // Start overwrites `gems`, so the baseline of the previous visit is kept first.
        const int before = gems;
        Start({2026, 12, 17, 13 + start});
        EXPECT_EQ(gems, before + (start == 0 ? held : 0));
        EXPECT_FALSE(Running<events::PiggyBankEventWrapper>());
    }
}

TEST_F(PiggyBank, GivesItEvenWhenItsTimeIsOverMeanwhile) {
    Start({2026, 12, 17, 12});
    auto piggy = Running<events::PiggyBankEventWrapper>();
    while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    // Both values belong to the run that is about to end. After the next Start, `gems` has a new
    // value and the event is another run.
    const int held = piggy->CollectedReward(), before = gems;
    LocalStore().Buy(piggy->Bank().ProductId);
    // The next run has already begun, and goes on.
    Start({2026, 12, 29, 12});
    EXPECT_EQ(gems, before + held);
    // The delivery for the old run must not end the new one, which is of the same kind.
    EXPECT_TRUE(Running<events::PiggyBankEventWrapper>());
}

// Three visits: the purchase is begun in the first, confirmed by the store in the second, when
// another run is on, and delivered at the start of the third.
TEST_F(PiggyBank, GivesWhatWasShownThoughTheNextRunIsOnByThen) {
    Start({2026, 12, 17, 12});
    auto piggy = Running<events::PiggyBankEventWrapper>();
    while (!piggy->IsFull()) piggy->StickerCollected(0);
    const int held = piggy->CollectedReward();
    ASSERT_TRUE(Open<events::ActivePiggyBankPopUp>("Break!"));
    // A dialog that drops the answer leaves the purchase open, as if the game were closed while
    // the store still asks.
    LocalStore::Dialog = [](auto&, auto) {};
    PopUp<events::ActivePiggyBankPopUp>().OnBreak();
    player->game.Seconds(1);

    Start({2026, 12, 29, 12});
    piggy = Running<events::PiggyBankEventWrapper>();
    // One sticker gives the new bank an amount of its own, so the end of the test can tell whether
    // the old purchase has touched it.
    piggy->StickerCollected(0);
    const int inNextBank = piggy->CollectedReward(), before = gems;
    LocalStore::Dialog = [](auto&, auto answer) { answer(LocalStore::Answer::Bought); };
    LocalStore().Buy(piggy->Bank().ProductId);
    Start({2026, 12, 29, 13});
    // The player gets the amount shown when the hammer was tapped, not that of the bank now
    // running.
    EXPECT_EQ(gems, before + held);
    piggy = Running<events::PiggyBankEventWrapper>();
    ASSERT_TRUE(piggy);
    EXPECT_EQ(piggy->CollectedReward(), inNextBank);
}

TEST_F(PiggyBank, HasALastChanceThatCanBeRefused) {
    Start({2026, 12, 17, 12});
    auto piggy = Running<events::PiggyBankEventWrapper>();
    while (!piggy->IsBreakAvailable()) piggy->StickerCollected(0);
    // Three days later on the same data: the run is over, but its full bank can still be bought.
    Start({2026, 12, 20, 12});
    ASSERT_TRUE(Open<events::LastChancePiggyBankPopUp>());
    player->game.Seconds(2);
    player->game.Picture("live_piggy_last_chance");
    PopUp<events::LastChancePiggyBankPopUp>().GetNode().GetInChildren<ui::ScaleButton>()->Click();
    player->game.Seconds(0.6f);
    // Closing the window asks for confirmation first. Only "Yes" gives the bank up, after which
    // the event is no longer there and no gem has been paid.
    ASSERT_TRUE(player->game.Tap("Yes"));
    player->game.Seconds(1);
    EXPECT_FALSE(Running<events::PiggyBankEventWrapper>());
    EXPECT_EQ(Gems(), gems);
}

TEST_F(EndlessOffer, GivesOnePackAfterAnother) {
    Start({2026, 12, 23, 12});
    ASSERT_TRUE(Open<events::EndlessOfferEventPopUp>());
    player->game.Seconds(2);
    player->game.Picture("live_endless");
    auto offer = Running<events::EndlessOfferEventWrapper>();
    player->game.Tap("Free");
    player->game.Seconds(0.5f);
    // Half a second after the first pack, the next one is still moving into place. This tap must
    // have no effect, so the sum stays at +10.
    player->game.Tap("0/1");
    EXPECT_EQ(Gems(), gems + 10) << "a second tap doesn't take what has just moved up";
    player->game.Seconds(3);
    // The same tap works once the packs have come to rest and adds 15 gems: 10 + 15 = 25.
    player->game.Tap("0/1");
    player->game.Seconds(4);
    EXPECT_EQ(Gems(), gems + 25);
    player->game.Picture("live_endless_bought");
    EXPECT_EQ(offer->GetRealIndex(0), 2);
    // Takes a pack on the event itself, without the window. The index was 2 before and must be 4
    // after GiveUnfinishedPurchases.
    offer->TakePack();
    Time::Advance(10 * 86400);
    player->game.Seconds(2);
    EXPECT_FALSE(PopUp<events::EndlessOfferEventPopUp>().IsOpen()) << "it goes with its event";
    // The second round shows that the call can be repeated: the index stays at 4, and nothing is
    // handed out twice.
    for (int start = 0; start < 2; ++start) {
        live::Events().GiveUnfinishedPurchases();
        EXPECT_EQ(offer->GetRealIndex(0), 4) << "the free pack came with the one that was bought";
    }
    while (offer->GetPackInto(0)) offer->TakePack();
    // Taking the last pack ends the offer; no date is needed for that.
    EXPECT_TRUE(offer->IsEnded());
}

TEST_F(LiveEvents, GoOnForAsLongAsWasPaidForWhenTheGameDied) {
    Start({2026, 12, 17, 12});
    // Looks the event up on each call, because every Start builds a new game and an event kept
    // from before would show the old end.
    auto end = [this] {
        return Running<events::BigStickerBookEventWrapper>()
            ->GetEventStateEndTime(live::UniqueEventState::Available)
            .Date();
    };
    const double before = end();
    LocalStore().Buy("event_time_1");
    // 172800 seconds are two days. They must be there after the first start and not be added again
    // by the second.
    for (int start = 0; start < 2; ++start) {
        Start({2026, 12, 17, 13 + start});
        EXPECT_EQ(end(), before + 172800);
    }
}

TEST_F(LiveEvents, APassThatWasPaidForWhenTheGameDiedIsThatOfTheRunningOne) {
    // Holds copies of the configurations, which stay valid when the next Start destroys the game
    // they came from.
    std::vector<live::BattlePassConfig> passes;
    // The ending of the first one went by without the player.
    for (const int day : {3, 17}) {
        Start({2026, 12, day, 12});
        auto event = Running<events::BigStickerBookEventWrapper>();
        ASSERT_TRUE(event && event->IsStarted());
        passes.push_back(*event->Pass());
    }
    // Both runs sell their pass under the same product, so the product id alone can't tell which
    // run was paid for. The purchase has to go to the running one.
    EXPECT_EQ(passes[0].ProductId, passes[1].ProductId);
    LocalStore().Buy(passes[1].ProductId);
    Start({2026, 12, 17, 13});
    EXPECT_FALSE(live::BattlePassModel(passes[0]).IsPurchased());
    EXPECT_TRUE(live::BattlePassModel(passes[1]).IsPurchased());
}

TEST_F(LiveEvents, OneGreetsOnEachVisit) {
    Start({2026, 12, 17, 12});
    for (int visit = 0; visit < 2; ++visit) {
        ASSERT_TRUE(player->game.WaitFor([] { return !Player::OpenWindows().empty(); }));
        // Several events are on that day, but only one window may open by itself.
        EXPECT_EQ(Player::OpenWindows().size(), 1u);
        Player::OpenWindows().front()->HidePopUp();
        // Six seconds give a second greeting the time to show up if one were waiting for the first
        // to close.
        player->game.Seconds(6);
        EXPECT_TRUE(Player::OpenWindows().empty());
        // Entering the board's state anew counts as another visit, without restarting the game.
        frame::GameStateMachine::Instance().Enter(frame::StateName::core);
        player->game.Frames(5);
        ASSERT_TRUE(player->Start());
    }
}

TEST_F(LiveEvents, EachHasItsPlaceInTheStripWhenAllRunAtOnce) {
    Start({2026, 12, 17, 12});
    const auto rows = EverythingAtOnce();
    // Replaces the events of the calendar by these rows. The function tells the player's level,
    // here 30, whenever it is asked for.
    live::Events().Initialize(rows, [] { return 30; });
    Node& canvas = Canvas::Create(Stage::Scene(), "Everything");
    auto& slots = live::IconSlotService::Create(canvas, 502, 213, {});
    player->game.Seconds(1);
    player->game.Picture("live_everything");
    std::vector<live::EventView*> views;
    canvas.CollectInChildren(views);
    // One widget is expected for each row, so a kind that has none makes the numbers differ.
    EXPECT_EQ(views.size(), rows.Events.size()) << "a kind without a widget";
    const Box screen = View::World();
    for (size_t i = 0; i < views.size(); ++i) {
        // The strip is wider than the screen may be, so each widget is first scrolled into view
        // and only then measured.
        slots.AutoScrollToSection(*views[i]);
        player->game.Seconds(0.5f);
        const Box place = views[i]->GetNode().WorldRect();
        EXPECT_GE(place.min.x, screen.min.x);
        EXPECT_LE(place.max.x, screen.max.x);
        // The left neighbour is measured again here, because scrolling has moved it since its own
        // round. Both boxes then refer to the same scroll position.
        if (i > 0) {
            EXPECT_GE(place.min.x, views[i - 1]->GetNode().WorldRect().max.x);
        }
    }
}

TEST_F(LiveEvents, AllThatOneStickerFeedsAreInSight) {
    Start({2026, 12, 17, 12});
    using enum live::UniqueEventType;
    // Two line-ups: with RaceEvent as `third`, the special story is removed; with StoryLineSpecial
    // it stays. The special big book is left out both times, and the race is in both.
    for (const auto third : {RaceEvent, StoryLineSpecial}) {
        live::UniqueEventsConfig rows = EverythingAtOnce();
        std::erase_if(rows.Events, [third](const auto& row) {
            const auto type = row->UniqueEventType;
            return (type == StoryLineSpecial && type != third) || type == BigSpecialStickerBook;
        });
        live::Events().Initialize(rows, [] { return 30; });
        Node& canvas = Canvas::Create(Stage::Scene(), "Strip");
        live::IconSlotService::Create(canvas, 502, 213, {});
        player->CloseWindows();
        std::vector<live::BaseMiniEventSection*> widgets;
        canvas.CollectInChildren(widgets);
        // All gain at the same moment, so their widgets compete for the place on the screen.
        for (auto* widget : widgets) widget->Event().Gained.Raise(1, {0, 0});
        player->game.Seconds(0.6f);
        player->game.Picture("live_fed_with_" + live::ToText(third));
        // Only these three kinds have to be in sight. The special story is found in the second
        // round only.
        for (auto* widget : widgets)
            if (const auto type = widget->Event().UniqueEventType();
                type == PiggyBank || type == Flowers || type == StoryLineSpecial) {
                const Box picture = widget->Icon().GetNode().WorldRect();
                EXPECT_GE(picture.min.x, View::World().min.x) << live::ToText(type);
                EXPECT_LE(picture.max.x, View::World().max.x) << live::ToText(type);
            }
        // Removed before the next round builds its own strip in the same scene.
        canvas.Destroy();
    }
}

TEST_F(LiveEvents, AnAnnouncementShowsItsOwnTimeFromItsFirstFrame) {
    Start({2026, 12, 17, 12});
    using enum live::UniqueEventType;
    live::UniqueEventsConfig rows = EverythingAtOnce();
    std::erase_if(rows.Events, [](const auto& row) {
        return row->UniqueEventType != RaceEvent && row->UniqueEventType != ProgressRoad;
    });
    // The two events open after 2 and after 3 days, so a time that belongs to the other one can't
    // pass unnoticed.
    int days = 2;
    for (const auto& row : rows.Events) {
        row->Start = frame::TimeUtils::NowTime().AddDays(days++);
        row->End = row->CriticalStart = row->Start.AddDays(2);
        // Nine days of announcement cover both waiting times, so both events are announced
        // already.
        row->AnnouncementDuration = 9 * 86400;
    }
    live::Events().Initialize(rows, [] { return 30; });
    Node& canvas = Canvas::Create(Stage::Scene(), "Announced");
    live::IconSlotService::Create(canvas, 502, 213, {});
    player->CloseWindows();
    std::vector<live::EventView*> views;
    canvas.CollectInChildren(views);
    ASSERT_EQ(views.size(), 2u);
    auto& window = PopUp<live::EventComingSoonPopUp>();
    // Returns to the first event after the second, since one window serves both and could still
    // show the time of the one before.
    for (auto* view : {views[0], views[1], views[0]}) {
        view->Interact();
        ASSERT_TRUE(window.IsOpen());
        std::vector<Label*> labels;
        window.GetNode().CollectInChildren(labels);
        // No frame runs between opening the window and reading it. The time must therefore match
        // exactly, without the allowance that TimeTo makes.
        const std::string time =
            frame::TimeUtils::DisplayTimeWithSymbols(view->Event().CalculateSecondsUntilChangeState());
        EXPECT_TRUE(std::ranges::any_of(labels, [&](auto* label) { return label->Text() == time; })) << time;
        player->game.Seconds(1.5f);
        window.HidePopUp();
        player->game.Seconds(0.5f);
    }
    EXPECT_LT(frame::LastTime("race_event_last_time_show_coming_soon_popup").SecondsAgo(), 60)
        << "the race needn't announce itself once more";

    for (auto* view : views) {
        constexpr int Locked = 60;
        // Leaves 30 seconds until the opening. The 60 seconds of the locked phone then carry the
        // event 30 seconds past it.
        Time::Advance(int(view->Event().CalculateSecondsUntilChangeState()) - Locked / 2);
        view->Interact();
        ASSERT_TRUE(window.IsOpen());
        // The time of leaving has to be saved before the clock moves, and the return is announced
        // afterwards, in the order of a real lock and unlock.
        frame::TimeCalculates::SaveLeaveTime();
        Time::Advance(Locked);
        frame::AppEvents::OnUnPause().Raise();
        player->game.Seconds(1);
        EXPECT_FALSE(window.IsOpen()) << "it has begun while the phone was locked";
    }
}

TEST_F(LiveEvents, TellPlayersOfALowerLevelWhenTheyMayJoin) {
    Start({2026, 12, 17, 12});
    live::UniqueEventsConfig rows = EverythingAtOnce();
    std::erase_if(rows.Events, [](const auto& row) {
        return row->UniqueEventType != live::UniqueEventType::BigStickerBook;
    });
    // Shared with the function given to Initialize, so the test can raise the level later and the
    // function stays valid even after the test has returned.
    auto level = std::make_shared<int>(2);
    live::Events().Initialize(rows, [level] { return *level; });
    Node& canvas = Canvas::Create(Stage::Scene(), "Preview");
    live::IconSlotService::Create(canvas, 502, 213, {});
    player->CloseWindows();
    auto& view = *canvas.GetInChildren<live::BaseMiniEventSection>();
    EXPECT_LT(view.Icon().GetColor().r, 0.6f) << "what is not there yet is dark";
    player->game.Picture("live_preview");
    ASSERT_TRUE(player->game.Tap("LEVEL 3"));
    EXPECT_TRUE(player->game.IsSeen("Event will start at 3 level"));
    const auto event = live::Events().GetAllEvents().front();
    // Being shown to a player of level 2 must not start the event.
    EXPECT_FALSE(event->IsStarted());
    *level = 3;
    // The level is read through the function, so it takes effect without another Initialize. The
    // event must be started once the widget has been used.
    player->game.Seconds(3);
    view.Interact();
    EXPECT_TRUE(event->IsStarted()) << "or its rewards would be gone at its end";
}

TEST_F(LiveEvents, StandAsIconsAtTheSidesOfAnEventsOwnBoard) {
    // A common phone, a very tall one and a tablet: the place beside the board changes with the
    // shape.
    for (const float shape : {9 / 16.0f, 9 / 21.0f, 3 / 4.0f}) {
        SCOPED_TRACE(shape);
        Start({2026, 12, 17, 12});
        View::SetShape(shape);
        const auto rows = EverythingAtOnce();
        live::Events().Initialize(rows, [] { return 30; });
        auto own = live::Events().GetEvents<events::BigStickerBookEventWrapper>().front();
        // The event must have been started before its own board can be entered.
        own->TrySetStarted();
        ASSERT_TRUE(own->TryStartEvent());
        // Searches anew each time, because the scene is still being built while the wait below
        // asks for it.
        auto board = [] { return Stage::Scene().GetInChildren<events::EventBoardScene>(); };
        ASSERT_TRUE(player->game.WaitFor([&] { return board() && board()->GetNode().Find("Interface"); }));
        player->game.Seconds(1);
        std::vector<live::BaseUniqueEventView*> icons;
        board()->Interface().CollectInChildren(icons);
        EXPECT_EQ(icons.size(), rows.Events.size() - 2) << "all but its own and the road, which has none";
        const Box tray = board()->GetNode().Find("Ground/Background/Panel")->WorldRect();
        for (size_t i = 0; i < icons.size(); ++i) {
            const Box place = icons[i]->GetNode().WorldRect();
            EXPECT_TRUE(tray.Contains(place.min) && tray.Contains(place.max)) << icons[i]->GetNode().Name();
            std::vector<Body*> found;
            // Probes the outer part of each icon. On the right, a box from 2 to 4 is tested at 2 +
            // 0.9 * 2 = 3.8; on the left, one from -4 to -2 at -3.8.
            const float side = place.Center().x > 0 ? 0.9f : 0.1f;
            EXPECT_TRUE(Physics::OverlapPoint({Lerp(place.min.x, place.max.x, side), place.Center().y},
                                              board::Groups::Walls, found))
                << "stickers don't bounce off " << icons[i]->GetNode().Name();
            // Compares with the earlier icons only, which covers each pair once.
            for (size_t j = 0; j < i; ++j)
                EXPECT_FALSE(place.Overlaps(icons[j]->GetNode().WorldRect())) << icons[i]->GetNode().Name();
        }
        player->CloseWindows();
        player->game.Picture("live_icons_" + std::to_string(int(shape * 100)));
    }
    // The shape belongs to the view and not to this player, so it is set back for the tests that
    // follow.
    View::SetShape(9 / 16.0f);
}

TEST_F(LiveEvents, AreAnnouncedInTheGameAndOnThePhone) {
    using platform::LocalNotifications;
    // One case: an evening before an opening, the kind that opens, and the texts expected in the
    // notification and on the card.
    struct Eve {
        frame::TimeSave day;
        live::UniqueEventType type;
        const char *notification, *card;
    };
    for (const auto& [day, type, notification, card] :
         {Eve{{2026, 12, 13, 20}, live::UniqueEventType::PiggyBank, "Oink!", "Piggy Bank"},
          Eve{{2026, 12, 20, 20}, live::UniqueEventType::EndlessOffer, "Gift after gift", "Endless Offer"}}) {
        SCOPED_TRACE(card);
        Start(day);
        player->CloseWindows();
        auto& slots = *Stage::Scene().GetInChildren<live::IconSlotService>();
        std::vector<live::EventView*> views;
        slots.GetNode().CollectInChildren(views);
        // Looks in the strip that the game itself has built, as this test is about the shipped
        // calendar.
        const auto view =
            std::ranges::find(views, type, [](auto* view) { return view->Event().UniqueEventType(); });
        ASSERT_NE(view, views.end());
        // The tap below goes to the widget's place on the screen, so it has to be scrolled into
        // view first.
        slots.AutoScrollToSection(**view);
        player->game.Seconds(1);
        player->game.Tap((*view)->GetNode());
        // The first letter tells the pictures of the two cases apart: "announced_board_O" and
        // "announced_board_G".
        player->game.Picture(std::string("announced_board_") + notification[0]);
        EXPECT_TRUE(IsOpeningTold((*view)->Event()));

        // Installed before the permission is requested, since the request is what asks this
        // dialog.
        LocalNotifications::Dialog = [](const auto& answer) { answer(LocalNotifications::Answer::Granted); };
        auto& notifications = frame::Service<services::IPushNotificationsService>();
        notifications.RequestPermission([](bool) {});
        services::RegisterNotificationsWrapper(notifications).RegisterPushNotifications();
        std::set<std::string> told;
        // The cast to a reference throws if the notifications don't run on the local centre, so a
        // wrong platform can't look like an empty list.
        for (const auto& item : dynamic_cast<const LocalNotifications&>(notifications.Center()).Scheduled())
            told.insert(item.Title);
        EXPECT_TRUE(told.contains(notification)) << testing::PrintToString(told);

        OpenEventsPage();
        player->game.Picture(std::string("announced_menu_") + notification[0]);
        EXPECT_TRUE(player->game.IsSeen(card));
    }
}

TEST_F(LiveEvents, AreThereForWhoeverComesBackAndGreetOnce) {
    Start({2026, 12, 13, 23, 10});
    player->CloseWindows();
    // Names the events that ought to have a widget and have none. Views are compared by the
    // address of their event, so one that still shows an event from before a reload doesn't count.
    auto findMissing = [] {
        std::vector<live::EventView*> views;
        Stage::Scene().CollectInChildren(views);
        std::string missing;
        for (const auto& event : live::Events().GetAllEvents())
            if (live::IsEventSeen(*event, live::EventPlace::Widget) &&
                std::ranges::none_of(views, [&](const auto* view) { return &view->Event() == event.get(); }))
                missing += event->Id() + " ";
        return missing;
    };
    constexpr double Hour = 3600;
    // The absences add up, from 23:10: a minute leads to about 23:11, an hour to shortly after
    // midnight, and nine hours to the next morning.
    for (const double seconds : {60.0, Hour, 9 * Hour}) {
        SCOPED_TRACE(seconds);
        // The reference turns false when the board is destroyed, which shows whether the game has
        // built a new one.
        const Ref<core::CoreEntryPoint> board = player->Scene();
        // Time passes while the loop is paused, as it does for a game in the background.
        player->game.Loop().SetPaused(true);
        Time::Advance(seconds);
        player->game.Loop().SetPaused(false);
        player->game.Seconds(0.5f);
        const bool isNews = seconds >= Hour;
        EXPECT_EQ(!board, isNews) << "events begin at midnight";
        ASSERT_TRUE(player->game.WaitFor(
            [] { return Stage::Scene().GetInChildren<live::IconSlotService>() && !Player::IsLoading(); }));
        std::vector<std::string> met;
        // Watches for 15 seconds and closes whatever opens, so that a second greeting hidden
        // behind the first would be found as well.
        for (int i = 0; i < 30; ++i) {
            player->game.Seconds(0.5f);
            for (auto* window : Player::OpenWindows()) {
                met.push_back(frame::ShortTypeName(typeid(*window)));
                window->HidePopUp();
            }
        }
        player->game.Picture("back_after_" + std::to_string(int(seconds)));
        // `isNews` serves as a number: no window after a minute, exactly one after each longer
        // absence.
        EXPECT_THAT(met, SizeIs(isNews));
        EXPECT_EQ(findMissing(), "");
    }
}

// Gives a reward at the very moment of the return, when the game may also rebuild the board for
// new events. The reward must be seen to its end first.
TEST_F(LiveEvents, HideNothingThatIsGivenInTheMomentOfComingBack) {
    for (const int hours : {1, 9}) {
        SCOPED_TRACE(hours);
        // One hour is tested on the evening of the 13th, nine hours on that of the 20th. Both
        // absences cross midnight.
        Start({2026, 12, hours == 1 ? 13 : 20, 23, 10});
        player->CloseWindows();
        auto given = frame::AppEvents::OnUnPause().Subscribe([] {
            frame::Service<economy::IIAPService>().ShowOnBoard({{economy::IAPPayoutType::hard_curr, 7}});
        });
        player->game.Loop().SetPaused(true);
        Time::Advance(hours * 3600);
        player->game.Loop().SetPaused(false);
        // Stops the handler after this return, so that it can't give the reward again in the next
        // round.
        given.Disconnect();
        player->game.Frames(2);
        ASSERT_TRUE(player->game.WaitFor([] { return ui::AreRewardsShown(); }, 60));
        // Checks frame by frame that no loading begins while the rewards are on the screen.
        for (; ui::AreRewardsShown(); player->game.Frames(1)) ASSERT_FALSE(Player::IsLoading());
    }
}

TEST_F(LiveEvents, ComeToABoardThatWasLeftOpenButNotToOneThatIsPlayed) {
    Start({2026, 12, 13, 23, 55});
    player->CloseWindows();
    const Ref<core::CoreEntryPoint> board = player->Scene();
    // Lets the time pass in steps of a tenth of a second, 2900 of them for 290 seconds. A single
    // leap could be taken for a return from the background, which is another case.
    const auto wait = [](int seconds) {
        constexpr int FramesASecond = 10;
        for (int i = 0; i < seconds * FramesASecond; ++i) Time::Advance(1.0 / FramesASecond);
    };
    // Five rounds of about 291 seconds lead from 23:55 to about 00:19. Midnight falls into the
    // second round, yet the board must stay, because a tap ends each pause.
    for (int i = 0; i < 5; ++i) {
        wait(290);
        player->game.TapAt(View::WorldToScreen({0, 0}));
        player->game.Seconds(1);
    }
    EXPECT_TRUE(board);
    player->game.Seconds(4);  // The old week's rewards are shown.
    // 310 seconds without a tap make it a board left open, while 290 did not. A change to the idle
    // limit has to stay between the two or adapt this test.
    wait(310);
    player->game.Seconds(1);
    EXPECT_FALSE(board);
}

TEST_F(LiveEvents, TakeNoWindowFromWhoeverComesBackToIt) {
    Start({2026, 12, 13, 23, 10});
    player->CloseWindows();
    const Ref<core::CoreEntryPoint> board = player->Scene();
    // A window that the player has left open. The hour away leads past midnight, so there are new
    // events, but they have to wait.
    auto& window = PopUp<ui::AreYouSurePopUp>();
    window.ShowPopUp("Wait?", {});
    player->game.Loop().SetPaused(true);
    Time::Advance(3600);
    player->game.Loop().SetPaused(false);
    player->game.Seconds(6);
    EXPECT_TRUE(board && window.IsOpen());
    window.HidePopUp();
    // Closing the window is enough for the board to be rebuilt; no second absence is needed.
    EXPECT_TRUE(player->game.WaitFor([&] { return !board; })) << "now the new events come";
}

TEST_F(LiveEvents, GiveSpecialEnergyThoughTheyBeganDuringTheVisit) {
    // This start only serves to read the calendar. The date of the run is looked up, so the test
    // doesn't depend on a fixed one.
    Start({2026, 12, 1, 12});
    const auto books = live::Events().GetEvents<events::BigStickerBookSpecialEventWrapper>();
    // Takes a book that isn't available yet and whose start lies ahead, for which SecondsToNow is
    // negative.
    const auto next = std::ranges::find_if(books, [](const auto& book) {
        return book->State() == live::UniqueEventState::NotAvailable &&
               book->GetEventStateStartTime(live::UniqueEventState::Available).SecondsToNow() < 0;
    });
    ASSERT_NE(next, books.end());
    const frame::TimeSave begin = (*next)->GetEventStateStartTime(live::UniqueEventState::Available);
    Start(begin.AddDays(-1));
    ASSERT_FALSE(Running<events::BigStickerBookSpecialEventWrapper>());
    // From a day before the opening to a minute after it, in the same visit.
    Time::Advance(Time::SecondsInDay + 60);
    auto& energy = frame::Service<economy::IEnergyService>();
    const int before = energy.GetEnergy(economy::EnergyType::Special);
    for (int i = 0; i < 100; ++i) player->Board().Events.OnCollect.Raise(*player->Stickers().front());
    const auto book = Running<events::BigStickerBookSpecialEventWrapper>();
    ASSERT_TRUE(book);
    // Every one of the 100 stickers must bring its drop: with a count of 2 that would be 200
    // energy. Missing the opening would leave the amount as it was.
    EXPECT_EQ(energy.GetEnergy(economy::EnergyType::Special), before + 100 * book->Drop().Count);
}

TEST_F(LiveEvents, HaveCardsInTheMenu) {
    Start({2026, 12, 17, 12});
    live::Events().Initialize(EverythingAtOnce(), [] { return 30; });
    OpenEventsPage();
    player->game.Picture("live_cards");
    for (const char* title : {"Piggy Bank", "Endless Offer"})
        EXPECT_TRUE(player->game.IsSeen(title)) << title;
}

TEST_F(LiveEvents, TheirCardsTellLevelsAndTimes) {
    Start({2026, 12, 17, 12});
    const live::UniqueEventsConfig rows = EverythingAtOnce();
    live::Events().Initialize(rows, [] { return 30; });
    const auto books = live::Events().GetEvents<events::BoardEventWrapper>();
    // Raises the level needed for the board events to 31, one above the player's 30. It happens
    // after Initialize and works because the events read the same row objects.
    for (const auto& row : rows.Events)
        if (std::ranges::find(books, row->Id, &live::UniqueEventWrapper::Id) != books.end())
            row->AccessibilityLevel = 31;
    const auto flowers = Running<events::FlowersEventWrapper>();
    ASSERT_TRUE(flowers->TrySetStarted());
    flowers->AddFlowers(200);
    flowers->PassModel().UpdateBattlePassLevelBacked(200);
    const auto race = Running<events::RaceEventWrapper>();
    race->TrySetStarted();
    // Puts the race into a running tour by hand: its start time and its participants must exist
    // before the state changes to ActiveTour.
    race->GetRace().Data.SetStartNowTime();
    race->GetRace().TourCoordinator->CreateEntities(true);
    race->GetRace().StateMachine->ChangeState(events::RaceTourStateType::ActiveTour);
    OpenEventsPage();
    player->game.Picture("live_cards_levels");
    for (const auto& book : books)
        EXPECT_THAT(TextsOnCard(book->Id()), ElementsAre(_, "Event will start at 31 level"));
    // The card shows the level being worked on, one above the level reached.
    EXPECT_THAT(TextsOnCard(flowers->Id()), Contains(std::to_string(flowers->PassModel().Level() + 1)));
    // Two clocks are expected on this card: the end of the event and, behind the flag, the end of
    // the tour.
    EXPECT_THAT(TextsOnCard(race->Id()),
                IsSupersetOf({TimeTo(race->GetEventStateEndTime(race->State())),
                              TimeTo(race->GetRace().Data.EndTour(), "<sprite=finish_flag> ")}));

    // Their last day.
    for (const auto& row : rows.Events) {
        // Over for a minute, with a day for the ending: the events are in their last phase, which
        // the second Initialize makes them take up.
        row->End = frame::TimeUtils::NowTime().AddSeconds(-60);
        row->EndingDuration = 86400;
    }
    live::Events().Initialize(rows, [] { return 30; });
    OpenEventsPage();
    player->game.Picture("live_cards_last_day");
    const auto road = Running<events::ProgressRoadEventWrapper>();
    ASSERT_TRUE(road && road->StageEndTime());
    EXPECT_THAT(TextsOnCard(road->Id()), Contains(TimeTo(*road->StageEndTime())));
    EXPECT_THAT(TextsOnCard(Running<events::EndlessOfferEventWrapper>()->Id()), Contains("LAST CHANCE"));
    EXPECT_THAT(TextsOnCard(flowers->Id()), SizeIs(3)) << "name, level and progress";
}

TEST_F(LiveEvents, TheCardOfOneThatIsOverLeadsToItsRewards) {
    Start({2026, 12, 17, 12});
    auto book = Running<events::BigStickerBookEventWrapper>();
    ASSERT_TRUE(book);
    // Reaches one level, so that a reward is waiting. The level is saved and must still be there
    // after the next Start.
    live::BattlePassModel(*book->Pass()).IncrementLevel();
    Start({2026, 12, 21, 12});
    player->CloseWindows();
    OpenEventsPage();
    ASSERT_TRUE(player->game.Tap("Collect!"));
    // The tap leads out of the menu. A few frames let the change begin before the test waits for
    // the board.
    player->game.Frames(5);
    ASSERT_TRUE(player->Start());
    EXPECT_TRUE(player->game.WaitFor([this] { return PopUp<live::EventYourRewardsPopUp>().IsOpen(); }, 5));
}

TEST_F(LiveEvents, TheCardOfOneThatIsPlayedOnTheBoardOpensItThere) {
    Start({2026, 12, 17, 12});
    live::Events().Initialize(EverythingAtOnce(), [] { return 30; });
    const auto flowers = Running<events::FlowersEventWrapper>();
    flowers->TrySetStarted();
    // The flowers and the level of the pass are brought up together, so that a reward can be
    // collected on the board.
    flowers->AddFlowers(200);
    flowers->PassModel().UpdateBattlePassLevelBacked(200);
    OpenEventsPage();
    TapCard(flowers->Id());
    player->game.Frames(5);
    ASSERT_TRUE(player->Start());
    EXPECT_TRUE(player->game.WaitFor([this] { return player->game.IsSeen("Collect"); }, 5));
}

TEST_F(LiveEvents, TheCardOfAnAnnouncedOneTellsWhenItOpens) {
    Start({2026, 12, 17, 12});
    live::UniqueEventsConfig rows = EverythingAtOnce();
    std::erase_if(rows.Events,
                  [](const auto& row) { return row->UniqueEventType == live::UniqueEventType::DailyTasks; });
    // Each event opens a day later than the one before. The times differ, so a hint that belongs
    // to another card isn't accepted.
    int days = 1;
    for (const auto& row : rows.Events) {
        row->Start = frame::TimeUtils::NowTime().AddDays(days++);
        row->End = row->CriticalStart = row->Start.AddDays(2);
        // Thirty days of announcement are meant to cover even the last of these starts.
        row->AnnouncementDuration = 30 * 86400;
    }
    live::Events().Initialize(rows, [] { return 30; });
    OpenEventsPage();
    player->game.Picture("live_cards_announced");
    for (const auto& event : live::Events().GetAllEvents()) {
        SCOPED_TRACE(event->Id());
        TapCard(event->Id());
        player->game.Frames(2);
        EXPECT_TRUE(IsOpeningTold(*event));
        // An event that hasn't opened has no progress to show. A missing card can't slip through
        // here, as IsOpeningTold would have found no answer to its tap.
        EXPECT_THAT(TextsOnCard(event->Id()), Not(Contains("0/0")));
    }
    player->game.Picture("live_card_opens_in");
}

TEST_F(LiveEvents, TheCardOfOneThatIsOverLeadsToItsOwnRewardsIfThereAreAny) {
    Start({2026, 12, 17, 12});
    using enum live::UniqueEventType;
    live::UniqueEventsConfig rows = EverythingAtOnce();
    std::erase_if(rows.Events, [](const auto& row) {
        return row->UniqueEventType != BigStickerBook && row->UniqueEventType != Flowers &&
               row->UniqueEventType != FallStickersEvent;
    });
    live::Events().Initialize(rows, [] { return 30; });
    for (const auto& event : live::Events().GetAllEvents()) {
        ASSERT_TRUE(event->TrySetStarted());
        // One level for each event, so that each has rewards of its own to collect.
        live::BattlePassModel(*event->Pass()).IncrementLevel();
    }
    // Changes the shared rows first and initializes afterwards, so that the events come back in
    // their ending with the saved levels.
    for (const auto& row : rows.Events) {
        row->End = frame::TimeUtils::NowTime().AddSeconds(-60);
        row->EndingDuration = 86400;
    }
    live::Events().Initialize(rows, [] { return 30; });
    auto& window = PopUp<live::EventYourRewardsPopUp>();
    for (const auto& event : live::Events().GetAllEvents()) {
        SCOPED_TRACE(event->Id());
        OpenEventsPage();
        // The texts are read before the tap, because the tap leaves the page and its cards.
        const std::vector<std::string> card = TextsOnCard(event->Id());
        TapCard(event->Id());
        player->game.Frames(5);
        ASSERT_TRUE(player->Start());
        ASSERT_TRUE(player->game.WaitFor([&] { return window.IsOpen(); }, 5));
        // At least one text must be on both the card and the window, which ties the window to the
        // event whose card was tapped.
        EXPECT_THAT(TextsOn(window.GetNode()), Contains(testing::AnyOfArray(card))) << "its name";
        player->game.Picture("live_rewards_of_" + event->Id());
        window.HidePopUp();
        player->game.Seconds(1);
    }

    // All that was won is taken. Only the ticket would open more.
    for (const auto& event : live::Events().GetAllEvents()) {
        // Reaches the highest level and takes everything, so nothing is left that could be had
        // without paying. The settlement must then be LastChance.
        live::BattlePassModel pass(*event->Pass());
        while (!pass.IsMaxLevel()) pass.IncrementLevel();
        pass.SetAllRewardsCollected();
        ASSERT_EQ(live::SettlementOf(pass), live::PassSettlement::LastChance);
    }
    OpenEventsPage();
    player->game.Picture("live_cards_taken");
    EXPECT_FALSE(player->game.IsSeen("Collect!"));
    // The widgets on the board have to agree with the cards in the menu, so the same is checked
    // there.
    frame::GameStateMachine::Instance().Enter(frame::StateName::core);
    player->game.Frames(5);
    ASSERT_TRUE(player->Start());
    player->game.Picture("live_widgets_taken");
    EXPECT_FALSE(player->game.IsSeen("Collect!"));
}

TEST_F(LiveEvents, ARoadThatWasJoinedLatePromisesNoMoreTimeThanThereIs) {
    Start({2026, 12, 17, 12});
    live::UniqueEventsConfig rows = EverythingAtOnce();
    std::erase_if(rows.Events, [](const auto& row) {
        return row->UniqueEventType != live::UniqueEventType::ProgressRoad;
    });
    const frame::TimeSave end = frame::TimeUtils::NowTime().AddDays(1);
    // The run ends two hours before `end`, and its ending phase lasts those two hours. Together
    // they give 22 + 2 = 24 hours, and neither the card nor the window may promise more.
    rows.Events.front()->End = rows.Events.front()->CriticalStart = end.AddSeconds(-7200);
    rows.Events.front()->EndingDuration = 7200;
    live::Events().Initialize(rows, [] { return 30; });
    OpenEventsPage();
    const auto road = Running<events::ProgressRoadEventWrapper>();
    player->game.Picture("live_road_late");
    EXPECT_THAT(TextsOnCard(road->Id()), Contains(TimeTo(end)));
    TapCard(road->Id());
    player->game.Seconds(1.5f);
    player->game.Picture("live_road_late_window");
    EXPECT_THAT(TextsOn(PopUp<events::ProgressRoadView>().GetNode()), Contains(TimeTo(end)));
}

TEST_F(LiveEvents, TwoBigBooksAtOnceAreNotTheSame) {
    Start({2026, 12, 17, 12});
    auto runs = std::make_shared<live::UniqueEventsConfig>();
    // The rows stand in the list with "later" first, so the choice can't simply follow their
    // order.
    for (const char* id : {"later", "first"}) {
        auto row = std::make_shared<live::UniqueEventInfo>();
        row->Id = id;
        // Both runs may choose from the same two books.
        row->UniqueEventId = "candy,safari";
        row->Start = frame::TimeUtils::NowTime().AddSeconds(-3600);
        row->End = row->CriticalStart = row->Start.AddDays(2);
        runs->Events.push_back(row);
    }
    // Looks the event up by its id on every call, since Initialize is called again in between.
    auto target = [&](const char* id) {
        auto event =
            std::dynamic_pointer_cast<events::BigStickerBookEventWrapper>(live::Events().GetEventById(id));
        return event->TargetStickerBookId();
    };
    live::Events().Initialize(*runs, [] { return 30; });
    // Until one of them has started, both choose the same book. Starting "first" claims it, and
    // "later" must then take the other one.
    EXPECT_EQ(target("later"), target("first"));
    live::Events().GetEventById("first")->TrySetStarted();
    live::Events().Initialize(*runs, [] { return 30; });
    EXPECT_NE(target("later"), target("first")) << "it would be cleared for the later one";
}

namespace {

/// Nearly over, and half done.
class LongEvent : public live::UniqueEventWrapper, public frame::IExtendableDurationEvent {
  public:
    using UniqueEventWrapper::UniqueEventWrapper;
    // In C++ a method of one base doesn't implement a virtual method of another, so this class
    // hands such calls on to UniqueEventWrapper explicitly.
    live::UniqueEventState State() const override { return UniqueEventWrapper::State(); }
    double CalculateSecondsUntilChangeState() const override {
        return UniqueEventWrapper::CalculateSecondsUntilChangeState();
    }
    void ExtendDuration(int seconds) override { UniqueEventWrapper::ExtendDuration(seconds); }
    bool IsValid() const override { return true; }
    float GetProgress() const override { return progress; }
    // Counts the entry and reports success; the comma operator makes `true` the result.
    bool TryStartEvent() override { return ++entered, true; }
    std::string GetLevelName() const override { return "Big Safari"; }
    // Static, because the events are created by the registry and the test never builds one itself.
    inline static float progress = 0.6f;
    inline static int entered = 0;
};

}  // namespace

TEST_F(LiveEvents, SellMoreTimeToThoseWhoAreHalfway) {
    Start({2026, 12, 17, 12});
    // Makes events of this type LongEvents. It must come before Initialize, which creates them.
    // The row below names no type and so depends on BigStickerBook being the default.
    live::EventKinds()[live::UniqueEventType::BigStickerBook] = {live::Rules<LongEvent>};
    auto row = std::make_shared<live::UniqueEventInfo>();
    row->Id = "safari_2026w51";
    row->Start = frame::TimeUtils::NowTime().AddDays(-1);
    // With 50000 seconds left it is too early for the offer; with 40000, after the first leap
    // below, it is time.
    row->End = row->CriticalStart = frame::TimeUtils::NowTime().AddSeconds(50000);
    row->EndingDuration = 86400;
    live::Events().Initialize({{row}}, [] { return 30; });
    auto event = live::Events().GetEventById("safari_2026w51");
    event->TrySetStarted();
    auto offer = std::make_shared<economy::EventTimeExtensionOfferData>();
    offer->Id = 900;
    // The offer names the event without the week that the row's id carries, and has to find it all
    // the same.
    offer->EventId = "safari";
    offer->Skin = "special";
    offer->Description = "Need more time? Here it is!";
    offer->BuyingDescription = "Enjoy the event!";
    offer->ActivationAttribute = "";
    economy::ExtensionOfferParameters step;
    step.AddEventTimeSeconds = 86400;
    step.Payouts = {{economy::IAPPayoutType::energy_blue, 50, ""}};
    step.IsGem = true;
    step.Amount = 60;
    step.IconPricePath = "hard_curr";
    // The second step sells the same day for money instead of gems. The offer takes the steps in
    // order, one for each purchase.
    economy::ExtensionOfferParameters paid = step;
    paid.IsGem = false;
    paid.ProductId = "piggy_1";
    offer->Parameters = {step, paid};
    auto& popUp = PopUp<economy::EventTimeExtensionOfferPopUp>();

    // Asks the offer to look at the situation, then gives a window a second to open.
    auto tick = [&] {
        offer->Tick();
        player->game.Seconds(1);
    };
    player->CloseWindows();
    // The events of that day would greet first.
    Stage::Scene().GetInChildren<live::IconSlotService>()->GetNode().SetActive(false);
    ui::BeginVisit();
    tick();
    EXPECT_FALSE(popUp.IsOpen()) << "there is still more time than it takes";
    Time::Advance(10000);
    player->game.Seconds(20);
    tick();
    EXPECT_FALSE(popUp.IsOpen()) << "the player has begun to play";
    PopUp<ui::AreYouSurePopUp>().ShowPopUp("Wait?", {});
    // Starts the visit anew, so that only the open window can be what holds the offer back.
    ui::BeginVisit();
    tick();
    EXPECT_FALSE(popUp.IsOpen()) << "something else is being looked at";
    PopUp<ui::AreYouSurePopUp>().HidePopUp();
    tick();
    ASSERT_TRUE(popUp.IsOpen());
    player->game.Seconds(1);
    player->game.Picture("live_extension");
    EXPECT_TRUE(player->game.IsSeen("+24 hours"));
    // Takes all the gems, so that the tap on the price leads to the shop. They are given back
    // below for the real purchase.
    ASSERT_TRUE(economy::TakeGems(gems, "test"));
    ASSERT_TRUE(player->game.Tap("60"));
    EXPECT_TRUE(player->game.IsSeen("Not enough gems..."));
    PopUp<economy::ShopView>().HidePopUp();
    player->game.Seconds(1);
    economy::Rewards().HandlePayouts({{economy::IAPPayoutType::hard_curr, gems}});
    ASSERT_TRUE(player->game.Tap("60"));
    player->game.Seconds(2);
    player->game.Picture("live_extension_bought");
    EXPECT_EQ(Gems(), gems - 60);
    // 40000 seconds were left and 86400 were bought, which makes 126400. The tolerance of 40
    // covers the seconds the test itself has played since.
    EXPECT_NEAR(event->CalculateSecondsUntilChangeState(), 40000 + 86400, 40);
    ASSERT_TRUE(player->game.Tap("Get"));
    player->game.Seconds(1);
    EXPECT_EQ(LongEvent::entered, 1);

    // Uses up the day that was bought, so about 40000 seconds are left again and the second step,
    // the one for money, is offered.
    Time::Advance(86400);
    ui::BeginVisit();
    tick();
    ASSERT_TRUE(popUp.IsOpen());
    player->game.Picture("live_extension_again");
    std::vector<Picture*> pictures;
    popUp.GetNode().CollectInChildren(pictures);
    const auto clock = std::ranges::find(pictures, Sprites::Get("alarm"), &Picture::GetSprite);
    ASSERT_NE(clock, pictures.end());
    int upright = 0;
    for (int i = 0; i < 120; ++i) {
        player->game.Frames(1);
        // Counts the frames in which the clock stands exactly upright. A sway left over from the
        // first purchase would leave almost none.
        upright += (*clock)->GetNode().Rotation() == 0;
    }
    EXPECT_GT(upright, 20) << "it ticks, rests and no longer sways from the last purchase";
    std::function<void(LocalStore::Answer)> store;
    // Keeps the store's answer to give it later, so that the event can end while the purchase is
    // still open.
    LocalStore::Dialog = [&store](const std::string&, auto answer) { store = std::move(answer); };
    ASSERT_TRUE(player->game.Tap(frame::Service<economy::IIAPService>().GetPriceText("piggy_1")));
    player->game.Seconds(1);
    ASSERT_TRUE(store);
    // More than the 40000 seconds left, so the event passes into its ending, but the window must
    // stay for the purchase in progress.
    Time::Advance(50000);
    player->game.Seconds(2);
    EXPECT_EQ(event->State(), live::UniqueEventState::Ending);
    EXPECT_TRUE(popUp.IsOpen());
    event->SetEnded();  // since nothing was won in it
    store(LocalStore::Answer::Bought);
    player->game.Seconds(4);
    // The late answer must bring back even an event that was already closed, because its time has
    // been paid for.
    EXPECT_EQ(event->State(), live::UniqueEventState::Available);
    ASSERT_TRUE(player->game.Tap("Get"));
    player->game.Seconds(1);
    EXPECT_EQ(LongEvent::entered, 2);

    // The store confirms another one of these, which the next settings don't have.
    LocalStore::Dialog = [](const std::string&, auto answer) { answer(LocalStore::Answer::Bought); };
    // Records what is being sold before the settings lose that step. GiveUnfinished can't find it
    // in the parameters any more and must rely on this record.
    offer->RememberSold(paid);
    LocalStore().Buy("piggy_1");
    offer->Parameters = {step};
    const double left = event->CalculateSecondsUntilChangeState();
    offer->GiveUnfinished();
    // Exactly one more day: the purchases finished earlier must not be delivered again.
    EXPECT_NEAR(event->CalculateSecondsUntilChangeState(), left + 86400, 5);
}

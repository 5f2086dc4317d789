/*
 * Checks when notifications fire, how many are allowed in a period, and how the player's
 * permission governs them. The first part computes fire times from plain descriptions of a game's
 * state, without any device. The fixture then sets up a phone with a fixed clock, time zone,
 * settings and permission dialog, and compares what the notification center holds. Registration
 * needs an initialized service and a granted permission, so the tests call these in turn. Clock,
 * zone, source and dialog are shared by the whole program and have to be put back after each test.
 */
#include <gmock/gmock.h>

#include "platform/device.h"
#include "platform/local_ads.h"
#include "services/analytics/analytics_service.h"
#include "services/notifications/fire_times.h"
#include "services/notifications/push_notifications_service.h"
#include "services/world.h"
#include "support/settings.h"

namespace services {
namespace {

using frame::TimeSave;
using frame::UniqueEventState;
using testing::ElementsAre;
using testing::IsEmpty;
using Event = NotificationSources::Event;
using Kind = Event::Kind;
using Center = platform::LocalNotifications;
constexpr double Hour = 3600, Day = 24 * Hour;

/// Many states of a player's game, and the notifications that follow.
TEST(FireTimes, OfEveryKindForEveryHistory) {
    using enum NotificationType;
    using enum UniqueEventState;
    // Half an hour before 23, so a day start at 23 is still today while one at 22 falls into the
    // next year.
    const TimeSave now(2025, 12, 31, 22, 30, 0);
    // The ending phase lasts an hour and follows the current state, so the end lies an hour after
    // the next change. Level 5 is just what the sources report, so the level bars no event.
    auto event = [](Kind kind, UniqueEventState state, double until, double duration = 10 * Hour) {
        return Event{.Type = kind,
                     .AccessibilityLevel = 5,
                     .IsStarted = state != Announcement,
                     .State = state,
                     .UntilChangeState = until,
                     .CurrentStateDuration = duration,
                     .UntilEnd = until + Hour,
                     .EndingDuration = Hour,
                     .HasRewards = true};
    };
    auto complete = [](Event one) { return one.IsComplete = one.IsEnded = true, one; };
    auto without = [](Event one) { return one.HasRewards = false, one; };
    // The size is 100, so the collected amount reads as a percentage. This one has no ending phase
    // after the given time.
    auto pig = [&](int collected, double untilEnd = Day, bool canBreak = true) {
        Event one = event(Kind::PiggyBank, Available, untilEnd);
        one.UntilEnd = untilEnd, one.IsBreakAvailable = canBreak, one.Collected = collected, one.Size = 100;
        return one;
    };
    auto blue = [&](UniqueEventState state, double until) {
        Event one = event(Kind::Other, state, until);
        one.UsesBlueEnergy = true;
        return one;
    };
    auto ending = [&](double seconds) {
        Event one = event(Kind::Other, Available, Hour);
        one.EndingDuration = seconds;
        return one;
    };
    // With 5 hours until the state changes, a "3" hour reminder fires after 2. With 2 hours left
    // it would lie in the past, and a state lasting just 3 hours gets none, while 3.1 does. Blue
    // energy fills in 3 hours, so an event staying 4 counts and one staying 3 does not. "2;0.5"
    // asks for a bank half full: 50 of 100 fires after 2 hours, 49 does not, and the bank must
    // last at least a second beyond that.
    struct {
        NotificationType type;
        const char* data;
        std::vector<Event> events;
        std::vector<double> fires;  // seconds from now
    } rows[] = {
        {EnergyFull, "", {}, {5 * Hour}},
        {EnergyFullBlue, "", {blue(Available, Hour), blue(Available, 4 * Hour)}, {3 * Hour}},
        {EnergyFullBlue, "", {blue(Available, 3 * Hour), event(Kind::Other, Available, Day)}, {}},
        {EnergyFullBlue, "", {complete(blue(Available, Day)), blue(Ending, Day)}, {}},
        {BigStickerBookStart, "", {event(Kind::BigStickerBook, Announcement, 7)}, {7}},
        {PiggyBankStart, "", {event(Kind::BigStickerBook, Announcement, 7)}, {}},
        {FruitDropStart,
         "",
         {event(Kind::FruitDrop, Available, 7), event(Kind::FruitDrop, Announcement, 9)},
         {9}},
        {EndlessOfferStart, "", {event(Kind::EndlessOffer, Ending, 7)}, {}},
        // "A 3-hour reminder"
        {BigStickerBookEndSoon, "3", {event(Kind::BigStickerBook, Available, 2 * Hour)}, {}},
        {BigStickerBookEndSoon, "3", {event(Kind::BigStickerBook, Available, 5 * Hour)}, {2 * Hour}},
        {BigStickerBookEndSoon,
         "3",
         {event(Kind::BigStickerBook, Available, 5 * Hour, 3.1 * Hour)},
         {2 * Hour}},
        {BigStickerBookEndSoon, "3", {event(Kind::BigStickerBook, Available, 5 * Hour, 3 * Hour)}, {}},
        {BigStickerBookEndSoon, "3", {complete(event(Kind::BigStickerBook, Available, 5 * Hour))}, {}},
        {PiggyBankEndSoon, "3", {pig(99, 5 * Hour)}, {2 * Hour}},
        {PiggyBankEndSoon, "3", {pig(9, 5 * Hour, false), complete(pig(99, 5 * Hour))}, {}},
        {FlowersEndSoon, "1", {event(Kind::Flowers, Available, Hour + 1)}, {1}},
        {EndlessOfferEndSoon, "soon", {event(Kind::EndlessOffer, Available, 5 * Hour)}, {}},
        {FruitDropEndSoon, "1", {event(Kind::FruitDrop, Ending, 5 * Hour)}, {}},
        {AnyEventEnd, "", {ending(6), ending(5.9), ending(0), event(Kind::Flowers, Available, 9)}, {9, Hour}},
        {AnyEventEnd, "", {complete(ending(60)), event(Kind::Flowers, Announcement, 9)}, {}},
        {AnyEventEnd,
         "",
         {event(Kind::Flowers, Available, 200), event(Kind::Other, Available, 150), without(ending(60))},
         {150}},
        {PiggyBankPercentageFill, "2;0.5", {pig(49)}, {}},
        {PiggyBankPercentageFill, "2;0.5", {pig(50)}, {2 * Hour}},
        {PiggyBankPercentageFill, "2;0.5", {pig(50, 2 * Hour + 0.9)}, {}},
        {PiggyBankPercentageFill, "2;0.5", {pig(50, 2 * Hour + 1)}, {2 * Hour}},
        {PiggyBankPercentageFill, "2;0.5", {pig(50, Day, false), pig(99)}, {2 * Hour}},
        {PiggyBankPercentageFill, "2", {pig(50)}, {}},
        {PiggyBankFirstFill, "1", {pig(99)}, {Hour}},
        {PiggyBankFirstFill, "1", {pig(100)}, {}},
        {Offline, "24", {}, {Day}},
        {Offline, "", {}, {}},
        {DayStart, "23", {}, {0.5 * Hour}},
        {DayStart, "22", {}, {23.5 * Hour}},  // over midnight and the year's end
        {DayStart, "24", {}, {}},
        {DeliveryReadyToTakeRewards, "1", {}, {90}},
        {Offer, "1", {}, {0.5 * Hour, Hour}},  // two end in the same minute
    };
    for (const auto& row : rows) {
        NotificationSources sources{
            .SecondsForFullEnergy = [] { return 5 * Hour; },
            .SecondsForFullBlueEnergy = [] { return 3 * Hour; },
            .Events = [&row] { return row.events; },
            .SecondsUntilDelivery = [] { return std::optional(90.0); },
            .ActiveOffers =
                [] {
                    // The second number is the time left, from which the one hour of the data is
                    // taken: 7200 gives 3600 and 5400 gives 1800. 5401 gives 1801 and is dropped
                    // as a near double, and 3600 leaves nothing to wait for. The leading zero
                    // keeps the last offer out despite its long time.
                    return std::vector<NotificationSources::Offer>{
                        {7200, 7200}, {7200, 5400}, {7200, 5401}, {7200, 3600}, {0, 90000}};
                },
            .Level = [] { return 5; }};
        std::vector<TimeSave> expected;
        for (double fire : row.fires) expected.push_back(now.AddSeconds(fire));
        ParameterizedNotification notification;
        notification.NotificationType = row.type;
        notification.AdditionalData = row.data;
        EXPECT_EQ(ComputeFireTimes(notification, sources, now), expected) << int(row.type) << " " << row.data;
        // With no source set at all the computation must not call one. Kinds that depend on the
        // clock alone may still give their single time.
        EXPECT_THAT(ComputeFireTimes(notification, {}, now), testing::SizeIs(testing::Le(1u)))
            << "an empty game";
    }
}

TEST(Notifications, SoManyInEveryPeriod) {
    const TimeSave anchor(2025, 3, 7, 12, 0, 0);
    // Takes and returns minutes from the anchor, so the rows below can be read as plain numbers.
    auto pick = [&](std::vector<int> minutes, int count, double window) {
        std::vector<ParameterizedNotification> all;
        for (int minute : minutes) all.emplace_back().FireTime = anchor.AddSeconds(minute * 60);
        std::vector<int> picked;
        for (const auto& one : PickAllowed(all, count, window, anchor))
            picked.push_back(int(one.FireTime.Date() - anchor.Date()) / 60);
        return picked;
    };
    // The input is unsorted and the result is in order of time. The first hour holds 10, 20 and
    // 30, of which two are allowed, and 70 opens the second hour with a fresh count.
    EXPECT_THAT(pick({70, 30, 20, 10}, 2, Hour), ElementsAre(10, 20, 70));
    EXPECT_THAT(pick({-10, 20, 90}, 1, Hour), ElementsAre(-10, 90)) << "one that has passed counts as well";
    EXPECT_THAT(pick({10, 90, 600}, 2, 0), ElementsAre(10, 90)) << "without a period all is one";
    EXPECT_THAT(pick({10}, 0, Hour), IsEmpty());
}

/// A phone two hours east of Greenwich.
class NotificationsTest : public testing::Test {
  protected:
    NotificationsTest()
        : settings{{"PushNotificationsConfig",
                    R"({"OnCondition": "true", "CountPerPeriod": 5, "PeriodSecondsLength": 60,
            "RequestPushNotificationPopUpShowCondition": "true", "OffersNotificationsEnabled": true,
            "Notifications": [
                {"RegisterCondition": "true", "FireTime": "2025/3/7/14/0/0", "Titles": [{"Title": "Fixed"}]},
                {"RegisterCondition": "true", "FireTime": "2025/3/7/10/0/0", "Titles": [{"Title": "Passed"}]},
                {"RegisterCondition": "false", "FireTime": "2025/3/7/14/0/0", "Titles": [{"Title": "Not me"}]}],
            "ParameterizedNotifications": [
                {"RegisterCondition": "true", "NotificationType": 14, "AdditionalData": "1", "_visualPresetId": "2",
                 "Titles": [{"Title": "Hour"}], "SmallIconName": "icon"},
                {"RegisterCondition": "true", "NotificationType": 0, "Titles": [{"Title": "Full"}]}],
            "OfferNotification": {"AdditionalData": "1", "Titles": [{"Title": "Offer"}]}})"}} {
        // Shifts by the difference to the present reading, so the device clock stands at 12:00
        // whatever the real time. With the offset below, the phone's wall clock shows 14:00.
        engine::Time::ShiftDeviceClock(int64_t(TimeSave(2025, 3, 7, 12, 0, 0).Date()) -
                                       engine::Time::DeviceClock());
        platform::Device::UtcOffset = [](int64_t) { return 7200; };
        // Zero seconds mean the energy is full already, so the notification titled "Full" must not
        // be scheduled.
        NotificationSource() = {.SecondsForFullEnergy = [] { return 0.0; },
                                .ActiveOffers =
                                    [] {
                                        return std::vector<NotificationSources::Offer>{{9000, 9000}};
                                    }};
        auto& services = frame::AllServices::Container();
        services.RegisterSingle<IAnalyticsService>(
            std::make_unique<AnalyticsService>(std::make_unique<platform::LocalAnalytics>()));
        auto made = std::make_unique<Center>();
        // Kept as a plain pointer because the service takes ownership on the next lines. Both
        // pointers are valid only until the container is cleared.
        center = made.get();
        push = &services.RegisterSingle<IPushNotificationsService>(
            std::make_unique<PushNotificationsService>(std::move(made)));
        // Answers at once with whatever the test has put into the field, and counts how often the
        // player really sees the dialog.
        Center::Dialog = [this](auto answer) { ++asked, answer(will); };
    }
    // The dialog's closure holds this fixture, so it must be replaced before the fixture goes.
    ~NotificationsTest() override {
        platform::Device::UtcOffset = zone;
        NotificationSource() = {};
        Center::Dialog = [](const auto& answer) { answer(Center::Answer::Granted); };
    }
    std::vector<std::string> Scheduled() const {
        std::vector<std::string> all;
        for (const auto& item : center->Scheduled())
            all.push_back(item.Title + " " + TimeSave::FromDate(double(item.FireTime)).ToString());
        return all;
    }

    // Saves the program's offset function. Fields are initialized before the constructor's body,
    // so this still sees the one from before the test.
    std::function<int(int64_t)> zone = platform::Device::UtcOffset;
    test::World world;
    test::Settings settings;
    Center* center;
    PushNotificationsService* push;
    int asked = 0;
    Center::Answer will = Center::Answer::Granted;
};

TEST_F(NotificationsTest, WhoLeavesIsCalledBack) {
    RegisterNotificationsWrapper wrapper(*push);
    push->Initialize({});
    wrapper.RegisterPushNotifications();
    EXPECT_THAT(Scheduled(), IsEmpty()) << "the player was never asked";
    push->RequestPermission({});
    wrapper.RegisterPushNotifications();
    // On the wall clock it is 14:00. "Hour" comes at 15:00, and the offer has 9000 seconds left,
    // less one hour 5400, which is 15:30. The fixed 14:00 becomes 16:00 with the two hours of
    // offset, "Passed" becomes 12:00 and is over, and "Not me" fails its condition. The order is
    // that of registration, not of time.
    const auto all = ElementsAre("Fixed 2025/3/7/16/0/0", "Hour 2025/3/7/15/0/0", "Offer 2025/3/7/15/30/0");
    EXPECT_THAT(Scheduled(), all);
    // The channel depends on the visual preset: "2" gives channel 3, and the fixed one without a
    // preset gets channel 4.
    EXPECT_EQ(center->Scheduled()[0].ChannelId, "custom_android_channel_4");
    EXPECT_EQ(center->Scheduled()[1].ChannelId, "custom_android_channel_3");
    EXPECT_EQ(center->Scheduled()[1].SmallIcon, "icon");
    push->ClearAllNotifications();
    EXPECT_THAT(Scheduled(), IsEmpty());
    // The same wall clock in another country.
    platform::Device::UtcOffset = [](int64_t) { return 0; };
    wrapper.RegisterPushNotifications();
    EXPECT_EQ(Scheduled()[0], "Fixed 2025/3/7/16/0/0");
    // A clock turned forward by the player, past the fixed one.
    push->ClearAllNotifications();
    engine::Time::ShiftDeviceClock(int64_t(Day));
    wrapper.RegisterPushNotifications();
    // The fixed one lies a day back now and is left out, so "Hour" comes first: 12:00 without an
    // offset, and an hour more.
    EXPECT_EQ(Scheduled()[0], "Hour 2025/3/8/13/0/0");
}

TEST_F(NotificationsTest, ThePlayerCanRefuseForEver) {
    std::vector<bool> answers;
    auto note = [&](bool isGranted) { answers.push_back(isGranted); };
    // Asked before the service is initialized, so the answer is no and the dialog stays closed.
    push->RequestPermission(note);
    push->Initialize({});
    // The first refusal allows another dialog, the second forbids it. In the last round the phone
    // would grant, but nobody is asked any more, which makes two dialogs and four times no.
    for (auto answer :
         {Center::Answer::Denied, Center::Answer::DeniedDontAskAgain, Center::Answer::Granted}) {
        will = answer;
        push->RequestPermission(note);
    }
    EXPECT_THAT(answers, ElementsAre(false, false, false, false));
    EXPECT_EQ(asked, 2);
}

TEST_F(NotificationsTest, AnAnswerAfterARestartTellsNobody) {
    std::function<void(Center::Answer)> answerLate;
    Center::Dialog = [&](auto answer) { answerLate = answer; };
    push->Initialize({});
    push->RequestPermission([](bool) { ADD_FAILURE(); });
    // Destroys the service while the dialog is still open. The answer kept outside must then reach
    // neither the service nor its caller.
    frame::AllServices::Container().Clear();
    answerLate(Center::Answer::Granted);
}

TEST_F(NotificationsTest, TheGameAsksAgainAfterItsDelays) {
    push->Initialize({});
    PushNotificationsPermission permission;
    permission.Initialize("true", {1, 3, 7});
    EXPECT_TRUE(permission.TryAsk()) << "the first chance";
    // The first chance came without waiting, so the first refusal is followed by the second delay,
    // 3 days, and the next by 7. One second before the end the answer is still no.
    for (int delay : {3, 7}) {
        permission.OnPlayerCancel();
        world.Pass(0);
        engine::Time::Advance(delay * Day - 1);
        EXPECT_FALSE(permission.TryAsk());
        engine::Time::Advance(1);
        // Initializing again in the middle stands for a new start of the game. It must neither
        // reset the refusals counted so far nor the waiting time.
        permission.Initialize("true", {1, 3, 7});
        EXPECT_TRUE(permission.TryAsk());
    }
    permission.OnPlayerCancel();
    engine::Time::Advance(100 * Day);
    EXPECT_FALSE(permission.TryAsk()) << "never a fourth time";

    // Without its stored history the permission begins from the start, and the first chance needs
    // no delays in the list.
    engine::Preferences::DeleteAll();
    permission.Initialize("true", {});
    EXPECT_TRUE(permission.TryAsk());
    // The player agrees in the game's own question and then refuses the phone's dialog. The yes in
    // the game is what ends the asking.
    will = Center::Answer::Denied;
    permission.OnPlayerConfirm();
    engine::Time::Advance(9 * Day);
    EXPECT_FALSE(permission.TryAsk()) << "a player who said yes is not asked again";
}

TEST(Notifications, SmallIcons) {
    // The old system version shows colored icons whatever the maker is. On the newer ones the
    // maker decides, so two rows with the same version 34 differ.
    struct {
        int sdk;
        const char *manufacturer, *model;
        bool isColored;
    } rows[] = {{26, "any", "phone", true},
                {30, "Xiaomi", "", true},
                {34, "Desktop", "Phone window", false},
                {34, "Mi", "9", true}};
    for (const auto& row : rows)
        EXPECT_EQ(PushNotificationsService::IsSupportsColorIcons(row.sdk, row.manufacturer, row.model),
                  row.isColored);
}

}  // namespace
}  // namespace services

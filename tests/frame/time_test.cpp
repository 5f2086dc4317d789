#include "clock.h"
#include "engine/log.h"
#include "frame/remote_time.h"
#include "frame/time_calculates.h"

namespace frame {
namespace {

struct Stamp {
    TimeSave Time;
    RECORD(Time)
};

TEST(TimeSave, TextForm) {
    TimeSave time{2025, 3, 7, 14, 5, 9};
    EXPECT_EQ(time.ToString(), "2025/3/7/14/5/9");
    EXPECT_EQ(time.ToString('-'), "2025-3-7-14-5-9");
    EXPECT_EQ(ToJson(Stamp{{2024, 12, 31, 23, 59, 59}}), R"({"Time":"2024/12/31/23/59/59"})");
    EXPECT_EQ(ToJson(Stamp{}), "{}") << "no date is left out";
    EXPECT_EQ(ToJson(TimeSaveObject(time)),
              R"({"Year":2025,"Month":3,"Day":7,"Hour":14,"Minute":5,"Second":9})");

    for (const char* text : {R"({"Time":"2025/3/7/14/5/9"})", R"({"Time":"2025/3/7/14/5/9/1"})",
                             R"({"Time":{"Year":2025,"Month":3,"Day":7,"Hour":14,"Minute":5,"Second":9}})"})
        EXPECT_EQ(FromJson<Stamp>(text).Time, time) << text;
    for (const char* text : {R"({"Time":"2025/3/7"})", R"({"Time":"2025/3/7/14/5/9/x"})",
                             R"({"Time":"2025/3//1/1/1"})", R"({"Time":""})", R"({"Time":5})"})
        EXPECT_FALSE(TryFromJson<Stamp>(text)) << text;
}

TEST(TimeSave, CalendarFromYear1To9999) {
    TimeSave noon{2025, 3, 7, 12, 0, 0};
    EXPECT_EQ(noon.AddSeconds(0.6), noon);
    EXPECT_EQ(noon.AddSeconds(-0.4), (TimeSave{2025, 3, 7, 11, 59, 59}));
    EXPECT_EQ(noon.AddSeconds(0.9996), (TimeSave{2025, 3, 7, 12, 0, 1}));
    EXPECT_EQ((TimeSave{2024, 2, 28, 23, 59, 59}).AddSeconds(1), (TimeSave{2024, 2, 29}));
    EXPECT_EQ((TimeSave{1, 1, 1}).AddDays(3652058), (TimeSave{9999, 12, 31}));
    EXPECT_EQ((TimeSave{9999, 12, 31, 23, 59, 59}).Date() - (TimeSave{1, 1, 1}).Date(), 315537897599.0);
    EXPECT_EQ((TimeSave{1970, 1, 1}).Date(), 0);
    EXPECT_GT(noon, noon.AddSeconds(-1));

    EXPECT_THROW((TimeSave{1, 1, 1}).AddSeconds(-1), std::out_of_range);
    EXPECT_THROW((TimeSave{9999, 12, 31}).AddDays(1), std::out_of_range);
    for (const TimeSave& wrong :
         {TimeSave{}, TimeSave{2025, 2, 29}, TimeSave{2025, 0, 1}, TimeSave{2025, 1, 1, 24}})
        EXPECT_THROW((void)(noon < wrong), std::out_of_range) << wrong.ToString();
}

using StoredTime = ClockTest;

TEST_F(StoredTime, IsSixNumbersOrNothing) {
    SavedTimeSaveWrapper saved("visit");
    EXPECT_FALSE(saved.Value());
    saved = TimeSave{2025, 3, 7};
    EXPECT_EQ(engine::Preferences::GetInt("visit_month"), 3);
    EXPECT_TRUE(engine::Preferences::Has("visit_second"));
    EXPECT_EQ(saved.Value(), (TimeSave{2025, 3, 7}));

    engine::Preferences::Delete("visit_month");
    EXPECT_FALSE(saved.IsHasSaves()) << "a damaged date counts as none";
    EXPECT_EQ(SavedTimeSaveWrapper("visit", {2000, 1, 1}).Value(), (TimeSave{2000, 1, 1}));

    saved = TimeSave{2025, 3, 7};
    saved.Delete();
    EXPECT_FALSE(engine::Preferences::Has("visit_year") || engine::Preferences::Has("visit_day"));
}

class FakeRemoteTime : public IRemoteTimeService {
  public:
    bool success = false;
    double now = 0;
    bool IsLastTryUpdateTimeSuccess() const override { return success; }
    double UtcNow() const override { return now; }
    bool IsSaveDebugDeltaTime() const override { return false; }
    void SetSaveDebugDeltaTime(bool) override {}
    bool IsKelvoDeactivated() const override { return false; }
    void SetKelvoDeactivated(bool) override {}
    void Initialize(std::function<void(const std::string&)>) override {}
    void TryUpdateTime(std::function<void(bool)>) override {}
    void AddDebugDeltaTime(float) override {}
    void ResetDebugDeltaTime() override {}
    bool TryHideTime() override { return false; }
    std::string ToString() const override { return ""; }
};

using GameClock = ClockTest;

TEST_F(GameClock, IgnoresATurnedDeviceClockAndFollowsRemoteTime) {
    engine::Time::ShiftDeviceClock(3600);
    Pass(90);
    EXPECT_EQ(TimeUtils::NowTime(), (TimeSave{2025, 3, 7, 12, 1, 30}));

    auto& remote =
        AllServices::Container().RegisterSingle<IRemoteTimeService>(std::make_unique<FakeRemoteTime>());
    remote.now = TimeSave{2030, 1, 1}.Date();
    EXPECT_EQ(TimeUtils::NowTime().Year, 2025);
    remote.success = true;
    EXPECT_EQ(TimeUtils::NowTime().Year, 2030);
    remote.success = false;
    EXPECT_EQ(TimeUtils::NowTime().Year, 2025);

    TimeUtils::Reset();
    EXPECT_EQ(TimeUtils::NowTime(), (TimeSave{2025, 3, 7, 13, 1, 30}))
        << "the next start takes the device's time";
}

TEST_F(GameClock, DailyResetFallsAtMidnight) {
    StartAt({2025, 3, 8, 0, 0, 1});
    EXPECT_EQ(TimeUtils::GetResetGameBalanceTimeSave(), (TimeSave{2025, 3, 9}));
    EXPECT_TRUE(TimeUtils::IsNeedResetGameBalance({2025, 3, 7, 23, 59, 59}));
    EXPECT_FALSE(TimeUtils::IsNeedResetGameBalance({2025, 3, 8, 0, 0, 1}));
    EXPECT_FALSE(TimeUtils::IsNeedResetGameBalance({2025, 3, 9, 12, 0, 0})) << "a little ahead of the clock";
    EXPECT_TRUE(TimeUtils::IsNeedResetGameBalance({2025, 3, 10, 0, 0, 0})) << "the clock went back";
}

TEST(RemainingTime, Texts) {
    using namespace TimeUtils;
    constexpr double day = 86400 + 3600 + 60 + 1;
    struct {
        double seconds;
        const char *symbols, *mini, *longer;
    } cases[] = {{day, "01d:01h", "01D", "1d:1h:1m"},
                 {3661, "01:01:01", "01h", "1:1:1"},
                 {61, "01:01", "01m", "1:1"},
                 {59, "59", "59s", "59s"},
                 {59.9996, "01:00", "01m", "1:0"},
                 {0.4, "0", "0s", "0s"},
                 {-5, "-5", "-5s", "-5s"}};
    for (const auto& expected : cases) {
        EXPECT_EQ(DisplayTimeWithSymbols(expected.seconds), expected.symbols);
        EXPECT_EQ(DisplayTimeWithSymbolsMiniVersion(expected.seconds), expected.mini);
        EXPECT_EQ(DisplayLongerTimeWithSymbols(expected.seconds), expected.longer);
    }
    EXPECT_ANY_THROW(DisplayTimeWithSymbols(std::nan("")));
}

using PlayTime = ClockTest;

TEST_F(PlayTime, CountsRunsAndNeverShrinks) {
    auto load = [] {
        TimeCalculates::RecalculateSessionTimeSave();
        TimeCalculates::SaveEnterTime();
    };
    load();
    Pass(100);
    EXPECT_EQ(TimeCalculates::TotalOnlineTime(), 100);
    TimeCalculates::SaveLeaveTime();
    Pass(1000);
    load();
    EXPECT_EQ(TimeCalculates::TotalOnlineTime(), 100);
    Pass(50);  // Then the game crashes: no leave time.
    load();
    EXPECT_EQ(TimeCalculates::TotalOnlineTime(), 100);
}

TEST_F(PlayTime, APlayerWithoutPaymentsPaidLongAgo) {
    EXPECT_FALSE(TimeCalculates::IsHasFirstPaymentTime());
    EXPECT_EQ(TimeCalculates::FirstPaymentTime().Year, 1957);
    TimeCalculates::SetFirstPaymentTime({2025, 1, 2});
    EXPECT_EQ(TimeCalculates::FirstPaymentTime(), (TimeSave{2025, 1, 2}));
    EXPECT_FALSE(TimeCalculates::IsHasLastPaymentTime());
}

}  // namespace
}  // namespace frame

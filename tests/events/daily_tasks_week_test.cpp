/*
 * Checks that the shipped daily tasks can be done, on whichever day of the week a player begins.
 * For each day of four weeks the event calendar is planned anew and a week is dealt from the
 * shipped settings. An estimate of what a player can reach before Sunday ends is then compared
 * with every target. The estimate starts from the energy that comes in and turns it into merges,
 * stickers, books and deliveries, so opening a day must come before any estimate.
 */
#include <fstream>
#include <set>

#include "board/deliveries/delivery_config.h"
#include "content/catalogue/level_configs_container.h"
#include "economy/currency/energy_service.h"
#include "economy/purchases/iap_data.h"
#include "events/big_book/big_book_event.h"
#include "events/daily_tasks/daily_tasks_cycle_generator.h"
#include "events/shipped.h"
#include "events/story/story_line_event.h"
#include "frame/clock.h"
#include "frame/constants.h"
#include "frame/time_utils.h"
#include "live/battle_pass.h"
#include "live/events_system.h"
#include "platform/event_calendar.h"
#include "support/settings.h"

namespace events {
namespace {

using economy::EnergyType;
using enum DailyTaskType;

/// Deals weeks with the shipped tasks and calendar, and adds up what can be done in them.
class ShippedWeeks : public frame::ClockTest {
  protected:
    ShippedWeeks() {
        auto& all = frame::AllServices::Container();
        auto& levels = all.RegisterSingle<content::ILevelConfigsContainer>(
            std::make_unique<content::LevelConfigsContainer>());
        levels.Initialize(*config::GetConfig<content::LevelsConfiguration>());
        all.RegisterSingle<frame::IUniqueEventsSystem>(std::make_unique<live::UniqueEventsSystem>());
        using enum live::UniqueEventType;
        // This table is global, so the destructor empties it again.
        live::EventKinds() = {{BigStickerBook, BigStickerBookKind()},
                              {BigSpecialStickerBook, BigStickerBookSpecialKind()},
                              {StoryLine, StoryLineKind()},
                              {StoryLineSpecial, StoryLineSpecialKind()}};
        // Reads the level at each call, so a test can change the player after the fixture is
        // built.
        frame::Constants::PlayerLevel = [this] { return level; };
    }
    ~ShippedWeeks() override {
        // The function set in the constructor holds a pointer to this fixture. It has to be
        // replaced before the fixture is gone, or a later call would read freed memory.
        frame::Constants::PlayerLevel = [] { return 0; };
        live::EventKinds().clear();
    }

    /// The game is opened in this moment for the first time in its week.
    void OpenOn(const TimeSave& now) {
        // The clock is set first, so that everything started below sees the same moment. The week
        // and day kept at the end are what the estimates work with.
        StartAt(now);
        std::ifstream file(engine::GameLoop::ContentFolder() / "config/settings/UniqueEventsCalendar.json");
        const std::string calendar{std::istreambuf_iterator<char>(file), {}};
        const auto plan = platform::PlanEvents(calendar, int64_t(now.Date()));
        live::Events().Initialize(frame::FromJson<live::UniqueEventsConfig>(plan), [this] { return level; });
        monday = DailyTasksCycleSchedule::GetWeekStart(now);
        today = DailyTasksCycleSchedule::GetCurrentDayIndex(monday, now);
    }

    /// What comes in so many days for somebody who opens the game four times a day.
    static double Energy(EnergyType type, int days) {
        constexpr int Visits = 4;
        constexpr double Away = 86400.0 / Visits;
        const auto config = config::GetConfig<economy::EnergyServiceConfig>();
        // The type must be one of the configured energies, as the entry found is read directly.
        const auto energy = std::ranges::find(config->Energies, type, &economy::EnergyData::EnergyType);
        // Each visit finds what has gathered in six hours, but no more than the store holds. With
        // a store of 100 and one unit every 120 seconds, 21600 / 120 = 180 is cut to 100, which
        // makes 400 a day.
        return days * Visits *
               std::min<double>(energy->MaxEnergy, Away / double(energy->SecondsBetweenAddEnergy));
    }
    // Counts the days from today to Sunday on which the event runs. Days already gone give no
    // energy for it.
    int DaysOf(const live::UniqueEventWrapper& event) const {
        int days = 0;
        for (int day = today; day < 7; ++day)
            days += event.IsAvailableDuring(monday.AddDays(day), monday.AddDays(day + 1));
        return days;
    }

    /// The most that can be done for a task of this day before the week is over. One merge counts for all
    /// tasks at once, so each stands alone.
    double Most(DailyTaskType type, int dayIndex) const {
        // Today counts in full: opening on Wednesday, index 2, leaves 5 days, and on Sunday one.
        const int days = 7 - today;
        const double energy = Energy(EnergyType::Base, days), merges = energy * 7 / EnergyOfSticker;
        const auto drops = config::GetConfig<board::CustomEmitterSettings>();
        const auto shop = config::GetConfig<economy::IAPDataConfig>();
        const auto& free = shop->FreePacksWrapper;
        const auto ads = free._rewarded.Presets.at(0).Preset;
        constexpr int PiecesOfDelivery = 4;
        const double deliveries = merges / MergesForPiece() / PiecesOfDelivery;
        switch (type) {
            case LogInDays:
                return days;
            case SpendBaseEnergy:
                return energy;
            case MergeCore:
                return merges;
            case CollectCoreSticker:
                return energy / EnergyOfSticker;
            case CompleteClassicStickerBook:
                // Dividing by the largest book gives the lowest number of books, so a target that
                // passes holds for smaller ones too.
                return energy / EnergyOfSticker / largestBook;
            case SpendGems:
                return days * (free._free.Presets.at(0).Preset.Amount + ads.Amount * ads.SegmentsPerDay);
            case WatchRewardedVideo:
                return days * ads.SegmentsPerDay;
            case UnlockBubble:
                // Two limits apply, the merges needed for one bubble and the number allowed per
                // day; the smaller sum counts.
                return std::min(merges / drops->MergesForBubbling, double(days * drops->MaxBubblingPerDay));
            case SendDeliveryElement:
                return deliveries;
            case CompleteDeliveryBook: {
                const auto rewards = config::GetConfig<board::DeliveryConfig>()
                                         ->_deliveryPresets.at(0)
                                         .DeliverySettings.RewardsSettings;
                // Takes the mean of the smallest and largest drop for each delivery, and again the
                // largest book.
                return deliveries * (rewards.MinStickersDrop + rewards.MaxStickersDrop) / 2 /
                       EnergyOfSticker / largestDelivery;
            }
            // The middle score of attentive players, who need some 160 fruits for it; see bench/fruit.cpp.
            case ReachFruitDropScore:
                return 955;
            case MergeFruitDropItem:
                return days * 150;
            case ReachHorseRaceStage:
                return 1;
            default:
                // For a day that is already over, what counts is an event that runs today, since
                // the task can only be done from now on.
                return MostInEvents(type, std::max(today, dayIndex));
        }
    }
    double MostInEvents(DailyTaskType type, int day) const {
        const auto& kind = DailyTaskKind::Of(type);
        // Stays 0 when no fitting event runs on that day. A dealt task then fails the check, as
        // its target is above 0, which also proves that event tasks are dealt only with their
        // event.
        double most = 0;
        for (const auto& event : live::Events().GetEvents<BoardEventWrapper>()) {
            const TimeSave start = monday.AddDays(day), end = start.AddDays(1);
            if (std::ranges::count(kind.Events, event->UniqueEventType()) == 0 ||
                !event->IsAvailableDuring(start, end))
                continue;
            const double stickers = event->Pass()->CalculateSumCountForOpenLevel(event->Pass()->MaxLevel());
            const double energy =
                std::min(Energy(event->Kind().Energy, DaysOf(*event)), stickers * EnergyOfSticker);
            // Whoever plays fast has finished a book that began earlier, and uses no hint in it any more.
            const bool isNew = day == today || !event->IsAvailableDuring(start.AddDays(-1), end);
            const bool isEnergy = type == SpendBlueEnergy || type == SpendSpecialEnergy;
            // Takes the best single event and not the sum of all.
            if (type != UseHint || isNew) most = std::max(most, isEnergy ? energy : energy / EnergyOfSticker);
        }
        return most;
    }

    static int Largest(const std::vector<content::LevelInfo>& books) {
        int most = 0;
        for (const auto& book : books) most = std::max(most, StickersOf(book.Id));
        return most;
    }

    // Members are built in the order in which they are declared, so the settings exist before the
    // two below read the configuration.
    const test::Settings settings;
    const int largestBook = Largest(config::GetConfig<content::LevelsConfiguration>()->LevelInfos),
              largestDelivery = Largest(config::GetConfig<content::LevelsConfiguration>()->DeliveryInfos);
    int level = 30, today = 0;
    TimeSave monday;
};

TEST_F(ShippedWeeks, CanBeWonFromEveryDayOn) {
    constexpr int NewPlayer = 2, OldPlayer = 30;
    const TimeSave firstMonday{2026, 11, 30, 9};
    auto configuration = config::GetConfig<DailyTasksConfig>()->Configurations.at(0);
    // Asking for 100 tasks a day makes the generator deal all that are available, so each gets
    // checked. The shipped number is kept as the least that a day must offer.
    const int tasksADay = std::exchange(configuration.TasksCountPerDay, 100);
    const DailyTasksCycleGenerator generator(IsDailyTaskAvailable, engine::Random::Shared());
    std::set<DailyTaskType> dealt;
    for (int day = 0; day < 28; ++day)
        for (const int player : {NewPlayer, OldPlayer}) {
            // Set before the week is opened, because the events read the level from there.
            level = player;
            const TimeSave now = firstMonday.AddDays(day);
            OpenOn(now);
            for (const auto& difficulty : configuration.Difficulties) {
                std::map<int, DailyTaskType> types;
                // A dealt task carries only its id here, so its type is looked up in the settings
                // of the same difficulty.
                for (const auto& tasks : difficulty.Days)
                    for (const auto& task : tasks.Tasks) types[task.Id] = task.Type;
                for (const auto& tasks : generator.Generate(configuration, difficulty, monday, now).Days) {
                    EXPECT_GE(int(tasks.Tasks.size()), tasksADay) << now.ToString();
                    for (const auto& task : tasks.Tasks) {
                        const DailyTaskType type = types.at(task.TaskId);
                        EXPECT_GT(task.Target, 0) << task.TaskId;
                        EXPECT_LE(task.Target, Most(type, tasks.DayIndex))
                            << task.TaskId << " \"" << DailyTaskKind::Of(type).TitleFormat << "\" from "
                            << now.ToString() << " on";
                        dealt.insert(type);
                    }
                }
            }
        }
    // Guards the checks above: a kind that was never dealt would have passed without being
    // compared.
    EXPECT_EQ(dealt.size(), DailyTaskKind::All().size()) << "each kind comes on some day";
}

}  // namespace
}  // namespace events

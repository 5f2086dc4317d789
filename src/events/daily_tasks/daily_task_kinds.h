#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/signal.h"
#include "events/daily_tasks/daily_tasks_calendar.h"
#include "events/daily_tasks/daily_tasks_config.h"
#include "events/daily_tasks/daily_tasks_save.h"
#include "live/event_schedule.h"

namespace events {

/// Each day gets a task of every group in turn, in this order.
enum class DailyTaskGroup { Basic, CoreGameplay, TimeLimitedEvent, Monetization };

/// All there is to know about one type of task: a row of the table in the source file.
struct DailyTaskKind {
    /// Told how many more there are, or how far the player has come.
    using Heard = std::function<void(int amount)>;

    DailyTaskType Type;
    DailyTaskGroup Group;
    /// Amounts add up, or each is a new record.
    enum class Counting { Add, Best };
    Counting Count;
    engine::Connection (*Listen)(Heard heard);
    const char* TitleFormat;  ///< {0} the target, {1} an "s" for more than one.
    const char* Icon;
    /// One of these events must run for the whole day for the task to be offered.
    std::vector<live::UniqueEventType> Events = {};
    /// As much of this as the target says must be left.
    enum class Stock { Endless, LogIns, DeliveryBooks, StickersToPaste };
    Stock Takes = Stock::Endless;
    const char* TitleOfOne = nullptr;  ///< Where the usual one sounds odd.

    /// Throws for a type that there is not: those are left out of every configuration.
    static const DailyTaskKind& Of(DailyTaskType type);
    static const std::vector<DailyTaskKind>& All();
    std::string Title(int targetValue) const;
};

/// Newer settings may ask for what this version of the game can't count.
void LeaveOutUnknownTasks(DailyTasksConfiguration& configuration);

/// Whether a task can be finished on that day.
using DailyTaskAvailability =
    std::function<bool(const DailyTaskDefinition& definition, const DailyTaskAvailabilityContext& day)>;
/// By the live events and deliveries that are known now.
bool IsDailyTaskAvailable(const DailyTaskDefinition& definition, const DailyTaskAvailabilityContext& day);

/// Answers whether the progress grew: it never falls, stops at the target, and stands still once claimed.
bool TrySetProgress(const DailyTaskDefinition& definition, DailyTaskState& state, int64_t progress);

/// Makes the task's progress follow what happens in the game; `changed` comes only when it grew. Definition
/// and state must live as long as the connection; the changed callback may end it.
engine::Connection CountDailyTask(const DailyTaskDefinition& definition, DailyTaskState& state,
                                  std::function<void(int taskId)> changed);

}  // namespace events

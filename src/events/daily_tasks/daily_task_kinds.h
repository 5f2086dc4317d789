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

/// One type of task. A new one takes
///   - a name at the end of DailyTaskType,
///   - a row in the table of daily_task_kinds.cpp, whose Listen follows an event of GlobalActionsService or
///     of another service,
///   - tasks of this type in assets/config/settings/DailyTasksConfig.json. Older versions of the game leave
///     them out.
struct DailyTaskKind {
    /// Called with the increase, or with the player's new total.
    using Heard = std::function<void(int amount)>;

    DailyTaskType Type;
    DailyTaskGroup Group;
    /// Amounts add up, or each is a new record.
    enum class Counting { Add, Best };
    Counting Count;
    engine::Connection (*Listen)(Heard heard);
    /// {0} the target, {1} an "s" for more than one, {2} the present name of the event.
    const char* TitleFormat;
    const char* Icon;
    /// One of these events must run for the whole day for the task to be offered.
    std::vector<live::UniqueEventType> Events = {};
    /// A limited supply that the task needs: the target's amount must be left.
    enum class Stock { Endless, LogIns, DeliveryBooks, StickersToPaste, StickersToFind, EnergyToSpend };
    Stock Takes = Stock::Endless;
    const char* TitleOfOne = nullptr;  ///< The title for a target of 1, where the usual one sounds odd.
    int DaysForOne = 1;                ///< Whoever has fewer days left in the week isn't asked for it.

    /// Throws for an unknown type; every configuration leaves those out.
    static const DailyTaskKind& Of(DailyTaskType type);
    static const std::vector<DailyTaskKind>& All();
    std::string Title(int targetValue) const;
};

/// Newer settings may have tasks that this version of the game can't count.
void LeaveOutUnknownTasks(DailyTasksConfiguration& configuration);

/// Whether a task can be finished on that day.
using DailyTaskAvailability =
    std::function<bool(const DailyTaskDefinition& definition, const DailyTaskAvailabilityContext& day)>;
/// Decides by the live events and deliveries that are known now.
bool IsDailyTaskAvailable(const DailyTaskDefinition& definition, const DailyTaskAvailabilityContext& day);

/// Returns whether the progress has grown. It never falls, stops at the target, and no longer changes once
/// the reward was claimed.
bool TrySetProgress(const DailyTaskDefinition& definition, DailyTaskState& state, int64_t progress);

/// Makes the task's progress follow the player's actions. `changed` is called only when it has grown, and may
/// end the connection. Definition and state must live as long as the connection.
engine::Connection CountDailyTask(const DailyTaskDefinition& definition, DailyTaskState& state,
                                  std::function<void(int taskId)> changed);

}  // namespace events

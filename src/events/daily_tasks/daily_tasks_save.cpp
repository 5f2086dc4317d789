/*
 * Loads, checks and stores the week's record as JSON text. The repository works on the stored
 * text, while the controller holds the record in memory, writes it only when it is marked dirty,
 * and exchanges it when the week changes.
 */
#include "events/daily_tasks/daily_tasks_save.h"

#include "events/daily_tasks/daily_tasks_cycle.h"
#include "frame/app_events.h"
#include "live/saved_of_run.h"

namespace events {

namespace {

bool IsSound(const DailyTasksSaveData& data) {
    auto isDate = [](const frame::TimeSaveObject& time) { return time.IsNone() || time.Time().IsValid(); };
    return isDate(data.CycleStartedAt) && isDate(data.LastLoginAt);
}

/// A day that can't be read leaves its place empty, so that the others keep theirs.
void PutInPlace(std::vector<DailyTasksDaySaveData>& days) {
    if (days.size() >= DailyTasksCycleRules::DaysCount) return;
    std::vector<DailyTasksDaySaveData> placed;
    for (auto& day : days) {
        // A negative, repeated, misplaced or too large index leaves the list as it was. Otherwise
        // gaps are filled: stored days 0 and 2 become day 0, an empty place and day 2.
        const size_t place = size_t(day.DayIndex);
        if (day.DayIndex < 0 || place < placed.size() || place >= DailyTasksCycleRules::DaysCount) return;
        placed.resize(place);
        placed.push_back(day);
    }
    days = std::move(placed);
}

}  // namespace

DailyTasksSaveData DailyTasksRepository::Load(const std::string& eventId) const {
    live::ChangeRun(_data, &DailyTasksSaveData::EventId, eventId);
    const std::string text = _data;
    auto data = frame::ReadKept<DailyTasksSaveData>(SaveKey, text);
    if (data && !IsSound(*data)) {
        frame::PutAside(SaveKey, text, "it holds a date that there is not");
        data.reset();
    }
    if (data) PutInPlace(data->Days);
    // A record of another event isn't used; a fresh one takes its place.
    if (data && data->EventId == eventId) return std::move(*data);
    DailyTasksSaveData fresh;
    Save(fresh, eventId);
    return fresh;
}

void DailyTasksRepository::Save(DailyTasksSaveData& data, const std::string& eventId) const {
    data.EventId = eventId;
    _data = frame::ToJson(data);
}

void DailyTasksRepository::ChangeWeek(const frame::TimeSave& from, const frame::TimeSave& to) const {
    // Don't keep all weeks for ever.
    constexpr int MostDays = 70;
    // The record deleted is the one whose week began exactly ten weeks before the new one.
    frame::SavedStringWrapper(_data.Key() + "_" + to.AddDays(-MostDays).ToString()).Delete();
    live::ChangeRun(_data, from.ToString(), to.ToString());
}

DailyTasksSaveController::DailyTasksSaveController(std::string eventId)
    : _eventId(std::move(eventId)),
      _data(_repository.Load(_eventId)),
      _pause(frame::AppEvents::OnPause().Subscribe([this] { Flush(); })) {}

void DailyTasksSaveController::Flush() {
    // Without changes nothing is written, so calling this every second costs little.
    if (std::exchange(_isDirty, false)) _repository.Save(_data, _eventId);
}

bool DailyTasksSaveController::ChangeWeek(const frame::TimeSave& monday) {
    // Unsaved changes must reach the stored text first, because the data in memory is replaced
    // below.
    Flush();
    _repository.ChangeWeek(_data.CycleStartedAt.Time(), monday);
    _data = _repository.Load(_eventId);
    // A fresh record has no start date yet.
    return !_data.CycleStartedAt.IsNone();
}

}  // namespace events

#include "events/daily_tasks/daily_tasks_save.h"

#include "engine/log.h"
#include "frame/app_events.h"

namespace events {

namespace {

bool IsSound(const DailyTasksSaveData& data) {
    auto isDate = [](const frame::TimeSaveObject& time) { return time.IsNone() || time.Time().IsValid(); };
    return isDate(data.CycleStartedAt) && isDate(data.LastLoginAt);
}

}  // namespace

DailyTasksSaveData DailyTasksRepository::Load(const std::string& eventId) const {
    const std::string text = _data;
    std::string fault;
    auto data = frame::TryFromJson<DailyTasksSaveData>(text, &fault);
    if (data && !IsSound(*data)) data.reset(), fault = "it holds a date that there is not";
    if (!fault.empty()) engine::log::Warning("Failed to read Daily Tasks save: {}", fault);
    if (data && data->EventId == eventId) return std::move(*data);
    DailyTasksSaveData fresh;
    Save(fresh, eventId);
    return fresh;
}

void DailyTasksRepository::Save(DailyTasksSaveData& data, const std::string& eventId) const {
    data.EventId = eventId;
    _data = frame::ToJson(data);
}

DailyTasksSaveController::DailyTasksSaveController(std::string eventId)
    : _eventId(std::move(eventId)),
      _data(_repository.Load(_eventId)),
      _pause(frame::AppEvents::OnPause().Subscribe([this] { Flush(); })) {}

void DailyTasksSaveController::Flush() {
    if (std::exchange(_isDirty, false)) _repository.Save(_data, _eventId);
}

}  // namespace events

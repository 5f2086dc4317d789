#pragma once

#include "frame/time_save.h"

/// Play time and payment dates, for the player's attributes.
namespace frame::TimeCalculates {

TimeSave LeaveTime();
void SaveLeaveTime();
void SaveEnterTime();
/// Adds the last run, from its enter time to its leave time, to the total. Once a load, before SaveEnterTime.
void RecalculateSessionTimeSave();
double OnlineTimeSeconds();
int TotalOnlineTime();

bool IsHasFirstPaymentTime();
bool IsHasLastPaymentTime();
/// Without a payment: 68 years ago.
TimeSave FirstPaymentTime();
TimeSave LastPaymentTime();
void SetFirstPaymentTime(const TimeSave& time);
void SetLastPaymentTime(const TimeSave& time);

}  // namespace frame::TimeCalculates

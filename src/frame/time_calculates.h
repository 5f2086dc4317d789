#pragma once

#include "frame/time_save.h"

/// Play time and payment dates, for the player's attributes.
namespace frame::TimeCalculates {

TimeSave LeaveTime();
void SaveLeaveTime();
void SaveEnterTime();
/// Adds the last run, from its enter time to its leave time, to the total. Call it once for each load, before
/// SaveEnterTime.
void RecalculateSessionTimeSave();
double OnlineTimeSeconds();
int TotalOnlineTime();
/// The seconds that the game has seen pass, which no clock can falsify. What it saw since the player last
/// left is lost when it is killed.
int SeenTime();

bool IsHasFirstPaymentTime();
bool IsHasLastPaymentTime();
/// 68 years ago when there was no payment.
TimeSave FirstPaymentTime();
TimeSave LastPaymentTime();
void SetFirstPaymentTime(const TimeSave& time);
void SetLastPaymentTime(const TimeSave& time);

}  // namespace frame::TimeCalculates

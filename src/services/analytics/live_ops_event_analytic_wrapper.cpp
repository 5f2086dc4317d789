/*
 * Reads the player's numbers from Sources at the moment of each call and packs them into parameter
 * groups for the live-ops events. Board and sticker book each have a start, a step and an end,
 * with mission id and attempt fixed at 1. Nothing is kept between calls, so callers decide when a
 * mission starts, advances or ends; only the board's step filters its own calls.
 */
#include "services/analytics/live_ops_event_analytic_wrapper.h"

namespace services {

namespace {

// The mission's kind is part of the name, so one level's board and book are reported as two
// missions.
std::string NameOf(const std::string& levelName, MissionName mission) {
    return ValidateMissionName(levelName + "_" + Name(mission));
}

EconomyAdditionalDataParameter Balances(EnergyType energyType) {
    return EconomyAdditionalDataParameter()
        .AppendMetaCurrencyBalance()
        .AppendGemBalance()
        .AppendGemSpent()
        .AppendLiveOpsEnergy(energyType);
}

// The fraction is dropped: 59.9 seconds are sent as 59.
GameplayAdditionalDataParameter TimeInLevel(float seconds) {
    return GameplayAdditionalDataParameter().AppendTimeInLevel(int(seconds));
}

}  // namespace

void LiveOpsEventAnalyticWrapper::StartMain(const std::string& levelName, EnergyType energyType) {
    _analytics.SendLiveOpsStarted(
        NameOf(levelName, MissionName::main), 1, 1,
        {EconomyAdditionalDataParameter().AppendMetaCurrencyBalance().AppendGemBalance().AppendLiveOpsEnergy(
            energyType)});
}

void LiveOpsEventAnalyticWrapper::StepMain(const std::string& levelName, const std::string& stickerBookId,
                                           EnergyType energyType) {
    auto book = Sources.Activity(stickerBookId);
    // The merge must already be counted when this runs, as 0 also divides evenly. With 70 merges
    // the step count is 2; with 71 nothing is sent.
    if (book.MergeCount % MergesInStep != 0) return;
    // The step name is one more than the number of opened stickers, so it is 5 while 4 are open.
    _analytics.SendLiveOpsStep(NameOf(levelName, MissionName::main), 1, 1,
                               {MissionAdditionalDataParameter()
                                    .AppendStepCount(book.MergeCount / MergesInStep)
                                    .AppendStepName(Sources.Progress(stickerBookId).OpenedStickersCount + 1),
                                TimeInLevel(book.SecondsInMerge), Balances(energyType),
                                MergeAdditionalDataParameter().AppendDealCount(book.DealCount)});
}

void LiveOpsEventAnalyticWrapper::EndMain(const std::string& levelName, const std::string& stickerBookId,
                                          EnergyType energyType) {
    auto book = Sources.Activity(stickerBookId);
    // One copy of the activity supplies both the time and the deal count, so they describe the
    // same moment. The null pointer means that no reward is reported.
    _analytics.SendLiveOpsCompleted(NameOf(levelName, MissionName::main), 1, 1, nullptr,
                                    {TimeInLevel(book.SecondsInMerge), Balances(energyType),
                                     MergeAdditionalDataParameter().AppendDealCount(book.DealCount)});
}

void LiveOpsEventAnalyticWrapper::StartStickerBook(const std::string& levelName) {
    _analytics.SendLiveOpsStarted(NameOf(levelName, MissionName::sticker_book), 1, 1, {});
}

void LiveOpsEventAnalyticWrapper::StepStickerBook(const std::string& levelName,
                                                  const std::string& stickerBookId) {
    // Unlike the board's step, this is sent on every call. The number of pasted stickers is both
    // step count and step name, and the time is that spent in the book, not on the board.
    int pasted = Sources.Progress(stickerBookId).PastedStickersCount;
    _analytics.SendLiveOpsStep(
        NameOf(levelName, MissionName::sticker_book), 1, 1,
        {MissionAdditionalDataParameter().AppendStepCount(pasted).AppendStepName(pasted),
         TimeInLevel(Sources.Activity(stickerBookId).SecondsInStickerBook)});
}

void LiveOpsEventAnalyticWrapper::EndStickerBook(const std::string& levelName,
                                                 const std::string& stickerBookId) {
    _analytics.SendLiveOpsCompleted(NameOf(levelName, MissionName::sticker_book), 1, 1, nullptr,
                                    {TimeInLevel(Sources.Activity(stickerBookId).SecondsInStickerBook)});
}

}  // namespace services

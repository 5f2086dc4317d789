/*
 * Turns game events into analytics messages and passes them to three outlets: the backend
 * directly, _vesk for missions, offers and economy, and _attribution for watch and level counts.
 * Mission methods build a Mission from the caller's level or event and attach data read from
 * Sources at that moment, so counters must be up to date before a send. Some methods also keep
 * saved counters, and the tutorial methods use saved flags to send a step once. The constructor
 * subscribes to error events and to the count of completed levels, so those are sent without a
 * direct call.
 */
#include "services/analytics/analytics_service.h"

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "engine/log.h"

namespace services {

using frame::LevelTypes;

const char* Name(MissionName name) {
    // Indexed by the enum's value, so the order must follow MissionName.
    static constexpr const char* names[] = {"main", "sticker_book", "battlepass", "endless_offer"};
    return names[int(name)];
}

namespace {

constexpr char LiveOps[] = "live_ops";

using Economy = EconomyAdditionalDataParameter;
using Gameplay = GameplayAdditionalDataParameter;
using Merge = MergeAdditionalDataParameter;

// True at whole multiples of MergesInStep, and also at 0, so a caller that wants to report a new
// merge must count it first.
bool IsStep(const AnalyticsSources::BookActivity& book) {
    return book.MergeCount % MergesInStep == 0;
}

// The wrapper is only a handle to the saved number under this key; the raised count outlives it.
void Increment(const char* key) {
    frame::SavedIntWrapper count(key);
    count += 1;
}

// Levels have no attempt of their own here, so it is 1; SendPowerUpUsage replaces it with the
// caller's number.
Mission MissionOf(const LevelMission& level) {
    return {GetMissionType(level.LevelType), ValidateMissionName(level.LevelName), level.LevelNumber, 1};
}
Mission MissionOf(const EventMission& event) {
    return {LiveOps, ValidateMissionName(event.LevelName), event.MissionId, event.MissionAttempt};
}
// Joins the suffix before the clean-up, so "Spring Fair" becomes "spring_fair_battlepass". Id and
// attempt keep Mission's defaults.
Mission BattlePass(const std::string& levelName) {
    return {LiveOps, ValidateMissionName(levelName + "_" + Name(MissionName::battlepass))};
}

Economy Balances() {
    return Economy().AppendMetaCurrencyBalance().AppendGemBalance();
}

// Takes the book's running totals, not the change since the last step.
AdditionalData MergeStep(const std::string& bookId) {
    auto book = Sources.Activity(bookId);
    return {Gameplay().AppendTimeInLevel(book.SecondsInMerge), Balances().AppendGemSpent(),
            Merge().AppendDealCount(book.DealCount).AppendMergeCount(book.MergeCount)};
}

AdditionalData StickerBookEnd(const std::string& bookId) {
    return {Gameplay().AppendTimeInLevel(Sources.Activity(bookId).SecondsInStickerBook)};
}

// The main mission is measured in merges and carries balances; other missions are measured in
// pasted stickers and carry only step and time.
AdditionalData EventStep(const EventMission& event) {
    auto book = Sources.Activity(event.StickerBookId);
    auto progress = Sources.Progress(event.StickerBookId);
    MissionAdditionalDataParameter step;
    if (event.MissionName != MissionName::main) {
        // The number of pasted stickers serves as both step count and step name.
        int pasted = progress.PastedStickersCount;
        return {step.AppendStepCount(pasted).AppendStepName(pasted),
                Gameplay().AppendTimeInLevel(book.SecondsInStickerBook)};
    }
    // Integer division: 15 merges give step 3, and so would 17. The step name is a number too, one
    // above the opened stickers: with 4 opened it is 5.
    return {step.AppendStepCount(book.MergeCount / 5).AppendStepName(progress.OpenedStickersCount + 1),
            Gameplay().AppendTimeInLevel(book.SecondsInMerge),
            Balances().AppendGemSpent().AppendLiveOpsEnergy(EnergyType::Blue),
            Merge().AppendDealCount(book.DealCount)};
}

// Shared by completion and failure, so both report the same fields. It has no step group, unlike
// EventStep.
AdditionalData EventEnd(const EventMission& event) {
    if (event.MissionName != MissionName::main) return StickerBookEnd(event.StickerBookId);
    auto book = Sources.Activity(event.StickerBookId);
    return {Gameplay().AppendTimeInLevel(book.SecondsInMerge),
            Balances().AppendGemSpent().AppendLiveOpsEnergy(EnergyType::Blue),
            Merge().AppendDealCount(book.DealCount)};
}

AdditionalDataParameter LiveOpsData(platform::AnalyticsValues values) {
    return {"live_ops_data", std::move(values)};
}
AdditionalData BattlePassData(int collectedRewardsCount, bool isPurchased) {
    return {LiveOpsData({{"step", collectedRewardsCount}, {"has_premium", isPurchased}})};
}

}  // namespace

// _vesk and _attribution are built from *_backend, so _backend must be declared before them in the
// class: members are initialized in order of declaration, whatever the order here.
AnalyticsService::AnalyticsService(std::unique_ptr<platform::IAnalyticsBackend> backend)
    : _backend(std::move(backend)), _vesk(*_backend), _attribution(*_backend) {
    // Forced events skip the settings check in SendErrorEvent. The handlers capture this, so the
    // subscriptions must not outlive the service.
    _errorEvents = config::ErrorEvents().Subscribe([this](const config::ErrorEvent& event) {
        event.IsForced ? ForceSendErrorEvent(event.Type, event.Message)
                       : SendErrorEvent(event.Type, event.Message);
    });
    _levelsComplete = frame::Constants::OnLevelsCompleteCount().Subscribe(
        [this](int count) { SendLevelCompleteCountToTrackers(count); });
}

void AnalyticsService::SendSecond(const char* name, platform::AnalyticsValues parameters) {
    _backend->Send({platform::AnalyticsEvent::Service::Second, name, std::move(parameters), {}});
}

void AnalyticsService::SendToRemoteSettings(const std::string& name, platform::AnalyticsValues parameters) {
    _backend->Send({platform::AnalyticsEvent::Service::RemoteSettings, name, std::move(parameters), {}});
}

void AnalyticsService::SendGameStart() {
    engine::log::Info("Analytics: the game has started");
}

void AnalyticsService::SendAbCohortEvent(const std::string& experimentCohort,
                                         const std::string& experimentName) {
    // Skipped only if both texts are empty; a cohort without an experiment name, or the reverse,
    // is still sent.
    if (experimentCohort.empty() && experimentName.empty()) return;
    SendSecond("abCohort", {{"experimentCohort", experimentCohort}, {"experimentName", experimentName}});
    // The name comes first here, while this method takes the cohort first. Both are strings, so
    // the compiler would not notice a swap.
    _vesk.AbCohort(experimentName, experimentCohort);
}

void AnalyticsService::SendLevelStart(const LevelMission& level) {
    // Only merge levels, including delivery ones, start with balances; other levels start without
    // additional data.
    bool isMerge = level.LevelType == LevelTypes::Merge || level.LevelType == LevelTypes::Delivery_Merge;
    _vesk.MissionStarted(MissionOf(level), isMerge ? AdditionalData{Balances()} : AdditionalData());
}

void AnalyticsService::SendLevelEnd(const LevelMission& level) {
    bool isMerge = level.LevelType == LevelTypes::Merge;
    // A merge level reports time in merge, balances and deal and merge counts; otherwise only the
    // time in the sticker book is sent.
    _vesk.MissionCompleted(MissionOf(level),
                           isMerge ? MergeStep(level.StickerBookId) : StickerBookEnd(level.StickerBookId));
}

void AnalyticsService::SendStickerMerged(const LevelMission& level) {
    // Counts before the step check, so the merge that completes a step triggers it. Both counters
    // rise even if no event follows.
    Sources.CountMerge(level.StickerBookId);
    Increment(frame::Constants::MergedStickersCountKey);
    if (!IsStep(Sources.Activity(level.StickerBookId))) return;
    bool isMerge = level.LevelType == LevelTypes::Merge;
    _vesk.MissionStep(MissionOf(level), isMerge ? MergeStep(level.StickerBookId) : AdditionalData());
}

// Raises a saved counter only; no event is sent.
void AnalyticsService::SendStickerMoveToTrash() {
    Increment(frame::Constants::MoveToTrashStickersCountKey);
}

void AnalyticsService::SendLevelCompleteCount(LevelTypes levelType) {
    static constexpr const char* names[] = {"Merge", "StickerBook", "Delivery_Merge", "Delivery_StickerBook",
                                            "LiveOps"};
    // Merge has its own counter and the other types share one: a StickerBook level followed by a
    // LiveOps level gives counts 1 and 2 from a fresh start. The level_type value still tells them
    // apart.
    const char* key = levelType == LevelTypes::Merge ? frame::Constants::MergeLevelsCompleteCountKey
                                                     : frame::Constants::StickerBookLevelsCompleteCountKey;
    // Raised before the send, so the reported count includes the level just completed.
    Increment(key);
    SendSecond("level_complete_count",
               {{"count", frame::SavedIntWrapper(key).Value()}, {"level_type", names[int(levelType)]}});
}

void AnalyticsService::SendPowerUpUsage(const LevelMission& level, const std::string& powerUpName,
                                        int missionAttempt) {
    Mission mission = MissionOf(level);
    // Set before both uses below, so the mission and its additional data agree on the attempt.
    mission.Attempt = missionAttempt;
    _vesk.PowerUpUsed(mission, powerUpName,
                      {MissionAdditionalDataParameter()
                           .AppendMissionType(mission.Type)
                           .AppendMissionName(mission.Name)
                           .AppendMissionId(mission.Id)
                           .AppendMissionAttempt(mission.Attempt)});
}

// Runs through the subscription made in the constructor. The count is part of the event's name, as
// in "level_complete_7", so each count is an event of its own without parameters.
void AnalyticsService::SendLevelCompleteCountToTrackers(int count) {
    _attribution.SendLevelCompleteCount(count);
    SendToRemoteSettings("level_complete_" + std::to_string(count));
}

// Like the level count, the number goes into the name: the fifth ad sends "watch_rewarded_5" to
// the remote settings and 5 to attribution.
void AnalyticsService::SendRewardWatchedCount(int count) {
    _attribution.SendRewardWatchedCount(count);
    SendToRemoteSettings("watch_rewarded_" + std::to_string(count));
}

void AnalyticsService::SendInterstitialWatchedCount(int count) {
    _attribution.SendInterstitialWatchedCount(count);
    SendToRemoteSettings("watch_interstitial_" + std::to_string(count));
}

// The format and network come from the impression; the ad unit must be given separately by the
// caller.
void AnalyticsService::SendCustomAdImpressionEvent(const std::string& adUnitId,
                                                   const platform::IAds::Impression& ad) {
    SendToRemoteSettings("custom_ad_impression", {{"ad_format", Name(ad.Format)},
                                                  {"ad_platform", "VeskAds"},
                                                  {"ad_source", ad.NetworkName},
                                                  {"ad_unit_name", adUnitId}});
}

void AnalyticsService::SendEventStart(const EventMission& mission) {
    bool isMain = mission.MissionName == MissionName::main;
    _vesk.MissionStarted(
        MissionOf(mission),
        isMain ? AdditionalData{Balances().AppendLiveOpsEnergy(EnergyType::Blue)} : AdditionalData());
}

void AnalyticsService::SendEventStep(const EventMission& mission) {
    // Steps outside the main mission are always sent. The main mission is sent only at a whole
    // step, and nothing is counted here, so the merge must already be in Sources.
    if (mission.MissionName != MissionName::main || IsStep(Sources.Activity(mission.StickerBookId)))
        _vesk.MissionStep(MissionOf(mission), EventStep(mission));
}

void AnalyticsService::SendEventEnd(const EventMission& mission) {
    _vesk.MissionCompleted(MissionOf(mission), EventEnd(mission));
}

// Takes the same data as SendEventEnd; only the kind of mission message differs.
void AnalyticsService::SendEventFailed(const EventMission& mission) {
    _vesk.MissionFailed(MissionOf(mission), EventEnd(mission));
}

void AnalyticsService::SendBattlePassStart(const std::string& levelName, int collectedRewardsCount,
                                           bool isPurchased) {
    _vesk.MissionStarted(BattlePass(levelName), BattlePassData(collectedRewardsCount, isPurchased));
}

// Start, step and end build the mission from the level name alone, so callers must pass the same
// name for the three to match.
void AnalyticsService::SendBattlePassStep(const std::string& levelName, int collectedRewardsCount,
                                          bool isPurchased) {
    _vesk.MissionStep(BattlePass(levelName), BattlePassData(collectedRewardsCount, isPurchased));
}

void AnalyticsService::SendBattlePassEnd(const std::string& levelName, int collectedRewardsCount,
                                         bool isPurchased) {
    _vesk.MissionCompleted(BattlePass(levelName), BattlePassData(collectedRewardsCount, isPurchased));
}

// Unlike the event methods, the LiveOps methods send the mission name as it is, without
// ValidateMissionName; callers must pass it in its final form.
void AnalyticsService::SendLiveOpsStarted(const std::string& missionName, int missionId, int missionAttempt,
                                          AdditionalData data) {
    _vesk.MissionStarted({LiveOps, missionName, missionId, missionAttempt}, std::move(data));
}

void AnalyticsService::SendLiveOpsStep(const std::string& missionName, int missionId, int missionAttempt,
                                       AdditionalData data) {
    _vesk.MissionStep({LiveOps, missionName, missionId, missionAttempt}, std::move(data));
}

void AnalyticsService::SendLiveOpsCompleted(const std::string& missionName, int missionId, int missionAttempt,
                                            const Reward* reward, AdditionalData data) {
    _vesk.MissionCompleted({LiveOps, missionName, missionId, missionAttempt}, std::move(data), reward);
}

void AnalyticsService::SendLiveOpsFailed(const std::string& missionName, int missionId, int missionAttempt,
                                         AdditionalData data) {
    _vesk.MissionFailed({LiveOps, missionName, missionId, missionAttempt}, std::move(data));
}

void AnalyticsService::SendEndlessOfferEventStart(const std::string& segment) {
    _vesk.MissionStarted({LiveOps, Name(MissionName::endless_offer)}, {LiveOpsData({{"segment", segment}})});
}

void AnalyticsService::SendEndlessOfferEventStep(const std::string& segment, int stepCount,
                                                 const std::string& stepName) {
    // The mission group is written out by hand because AppendStepName takes a number and this
    // step's name is text.
    _vesk.MissionStep(
        {LiveOps, Name(MissionName::endless_offer)},
        {{MissionAdditionalDataParameter::Group, {{"step_count", stepCount}, {"step_name", stepName}}},
         LiveOpsData({{"segment", segment}})});
}

namespace {

// Starts at 1 and is saved, so numbering continues after a restart. A step's start and end share
// the number, since only SendTutorMissionEnd raises it.
const frame::SavedIntWrapper tutorStepNumber("tutor_steps_wrapper_step_number", 1);

/// None for a step that was already sent.
std::optional<Mission> BeginTutorEvent(const char* keyPrefix, TutorStep tutorStep,
                                       const std::string& postfix) {
    // Indexed by the enum's value, so the order must follow TutorStep. The names are also part of
    // the saved keys: renaming one would let its step be sent again.
    static constexpr const char* names[] = {"merge",        "spawn",         "go_to_stick",
                                            "stick_it",     "click_play",    "click_buy_energy",
                                            "energy_merge", "energy_collect"};
    const std::string name = names[int(tutorStep)];
    // The prefix keeps start and end flags apart. The key joins the postfix directly while the
    // mission name adds an underscore: "merge" with postfix "2" ends the key in "merge2" but is
    // sent as "merge_2".
    frame::SavedBoolWrapper isSent(keyPrefix + name + postfix);
    if (isSent) return {};
    // Marked before the caller sends, so a step is given out once, whatever becomes of the send.
    isSent = true;
    return Mission{"tutor_main", postfix.empty() ? name : name + "_" + postfix, tutorStepNumber};
}

}  // namespace

void AnalyticsService::SendTutorMissionStart(TutorStep tutorStep, const std::string& postfix) {
    if (auto mission = BeginTutorEvent("tutor_steps_wrapper_step_start_", tutorStep, postfix))
        _vesk.MissionStarted(*mission);
}

void AnalyticsService::SendTutorMissionEnd(TutorStep tutorStep, const std::string& postfix) {
    auto mission = BeginTutorEvent("tutor_steps_wrapper_step_end_", tutorStep, postfix);
    if (!mission) return;
    _vesk.MissionCompleted(*mission);
    // Raised after the send, and only for an end not sent before: the first step ends as 1 and the
    // next begins as 2. A repeated end returns earlier and leaves the numbering alone.
    tutorStepNumber += 1;
}

void AnalyticsService::SendProductViewed(const std::string& productId, const std::string& productName,
                                         const ImpressionAdditionalDataParameter& impression) {
    _vesk.ProductViewed(productId, productName, {impression});
}

// impression may be null; the event then carries no additional data.
void AnalyticsService::SendUIInteraction(UIAction uiAction, const std::string& uiName,
                                         const std::string& placement, AnalyticPlacementType placementType,
                                         const ImpressionAdditionalDataParameter* impression) {
    // Indexed by the enum's value, so the order must follow UIAction.
    static constexpr const char* actions[] = {"impression", "item_clicked", "item_skipped", "imp_closed",
                                              "clicked"};
    // The empty type is sent as an empty text, not as the word "empty" that Name would give.
    _vesk.UiInteraction(actions[int(uiAction)], uiName, placement,
                        placementType == AnalyticPlacementType::empty ? "" : Name(placementType),
                        impression ? AdditionalData{*impression} : AdditionalData());
}

void AnalyticsService::SendEconomyEvent(const std::string& purchaseName, const Product& spent,
                                        const Product& received) {
    // Economy events without a mission send an empty text instead of leaving it out.
    auto mission =
        MissionAdditionalDataParameter().AppendMissionType("").AppendMissionName("").AppendActiveMission();
    // The blank type is always overwritten by the active mission's, while the blank name survives
    // if the level has none. Set replaces values in place, so the keys keep their order.
    _vesk.Economy(purchaseName, spent, received, "General", {mission});
}

void AnalyticsService::SendError(const std::string& placement, const std::string& message) {
    SendSecond("error_custom_event", {{"placement", placement}, {"message", message}});
}

// The caller's event name is used unchanged, with the message as its only parameter.
void AnalyticsService::SendCustomEvent(const std::string& eventName, const std::string& message) {
    SendSecond(eventName.c_str(), {{"message", message}});
}

void AnalyticsService::SendCustomEventForVesk(const std::string& eventName, platform::AnalyticsValues data) {
    _vesk.DebugEvent(eventName, std::move(data));
}

void AnalyticsService::SendErrorEvent(config::ErrorEventType errorEventType, const std::string& message) {
    auto* settings = frame::AllServices::Container().Single<config::IRemoteSettingsService>();
    // The order matters: the service may be absent, and its configuration is read only once it is
    // initialized. Until then, unforced events are dropped, not queued.
    if (settings && settings->IsInitializedStatus() &&
        settings->GetConfig<config::GeneralParams>()->IsErrorEventsEnabled)
        ForceSendErrorEvent(errorEventType, message);
}

void AnalyticsService::ForceSendErrorEvent(config::ErrorEventType errorEventType,
                                           const std::string& message) {
    // Indexed by the enum's value, so the order must follow ErrorEventType.
    static constexpr const char* names[] = {"Undefined", "Debug", "Info", "Warning", "Error", "Critical"};
    _vesk.ErrorEvent(errorEventType, message);
    // Only Info goes to the info log; the other types, Debug included, are logged as errors with
    // their name.
    if (errorEventType == config::ErrorEventType::Info)
        engine::log::Info("DEBUG INFO: Info:{}", message);
    else
        engine::log::Error("DEBUG ERROR: {}:{}", names[int(errorEventType)], message);
}

}  // namespace services

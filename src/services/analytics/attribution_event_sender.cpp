/*
 * Turns running totals into events for the attribution backend. A total can yield two events, one
 * under the token configured for exactly that count and one under the token for any count. The
 * day-90 event skips that lookup and is guarded by a saved flag, but takes the same last step,
 * where an empty token means that nothing is sent.
 */
#include "services/analytics/attribution_event_sender.h"

#include <algorithm>

#include "config/player_history.h"
#include "config/remote_settings.h"
#include "frame/time_utils.h"

namespace services {

const AttributionConfig& AttributionEventSender::Config() {
    if (!_config) _config = config::GetConfig<AttributionConfig>();
    return *_config;
}

void AttributionEventSender::SendLevelCompleteCount(int count) {
    SendCount("level_complete", Config()._tokens, Config().AnyLevelToken, count);
}

void AttributionEventSender::SendRewardWatchedCount(int count) {
    SendCount("watch_rewarded", Config()._rewardedCountTokents, Config().AnyRewardedToken, count);
}

void AttributionEventSender::SendInterstitialWatchedCount(int count) {
    SendCount("watch_interstitial", Config()._interstitialCountTokens, Config().AnyInterstitialToken, count);
}

void AttributionEventSender::SendCount(const char* eventName, const std::vector<TokenByLevelNumber>& tokens,
                                       const std::string& anyToken, int count) {
    // With tokens for 5 and 10, a count of 10 sends the token for 10 and then the one for any
    // count, while 7 sends just the latter. If a count is listed twice, the first entry wins.
    auto own = std::find_if(tokens.begin(), tokens.end(),
                            [count](const TokenByLevelNumber& token) { return token.LevelNumber == count; });
    if (own != tokens.end()) TrySendWithToken(eventName, own->Token, count);
    TrySendWithToken(eventName, anyToken, count);
}

bool AttributionEventSender::TrySendWithToken(const char* eventName, const std::string& token, int count) {
    if (token.empty()) return false;
    platform::AnalyticsValues parameter{{eventName, std::to_string(count)}};
    _backend.Send({platform::AnalyticsEvent::Service::Attribution,
                   token,
                   {{"callbackParameters", parameter}, {"partnerParameters", parameter}},
                   {}});
    return true;
}

void AttributionEventSender::SendDay90(int count) {
    const frame::SavedBoolWrapper isSent("is_day_90_event_send");
    // Exactly 90 days is still too early; the time must be past that point.
    if (isSent || frame::TimeUtils::NowTime() <= config::InstallTime().AddDays(90)) return;
    // The flag is set only after a send, so with an empty token the event stays due and a later
    // call tries again.
    if (TrySendWithToken("level_complete_d90", Config().Day90Token, count)) isSent = true;
}

}  // namespace services

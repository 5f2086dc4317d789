#pragma once

#include <memory>
#include <string>
#include <vector>

#include "frame/record.h"
#include "platform/analytics.h"

namespace services {

struct TokenByLevelNumber {
    int LevelNumber = 0;
    std::string Token;
    RECORD(LevelNumber, Token)
};

/// The attribution service's token for each milestone. Milestones without a token are not sent.
struct AttributionConfig {
    static constexpr char ConfigKey[] = "AttributionConfig";
    std::string Day90Token, AnyRewardedToken, AnyInterstitialToken, AnyLevelToken;
    std::vector<TokenByLevelNumber> _tokens, _interstitialCountTokens, _rewardedCountTokents;
    RECORD(Day90Token, AnyRewardedToken, AnyInterstitialToken, AnyLevelToken, _tokens,
           _interstitialCountTokens, _rewardedCountTokents)
};

/// Tells the attribution service how far a player has come. Each milestone is sent with the token for its
/// exact count, if there is one, and with the token for any count. The configuration is read at the first
/// milestone and then kept.
class AttributionEventSender {
  public:
    explicit AttributionEventSender(platform::IAnalyticsBackend& backend) : _backend(backend) {}

    void SendLevelCompleteCount(int count);
    void SendRewardWatchedCount(int count);
    void SendInterstitialWatchedCount(int count);
    /// Sent once for a player whose install is more than 90 days old.
    void SendDay90(int count);

  private:
    const AttributionConfig& Config();
    void SendCount(const char* eventName, const std::vector<TokenByLevelNumber>& tokens,
                   const std::string& anyToken, int count);
    bool TrySendWithToken(const char* eventName, const std::string& token, int count);

    platform::IAnalyticsBackend& _backend;
    std::shared_ptr<const AttributionConfig> _config;
};

}  // namespace services

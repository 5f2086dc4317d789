#include "config/gameplay_access.h"

#include <algorithm>

#include "config/general_params.h"
#include "config/player_attributes.h"
#include "config/remote_settings.h"
#include "engine/utf8.h"
#include "frame/remote_time.h"

namespace config {

bool RequiresInternet() {
    auto params = GetConfig<GeneralParams>();
    if (params->InternetRequiredCondition) return true;
    const std::string campaign = GameAttributeValues::GetParameterValue(AttributeNames::Campaign);
    return std::ranges::any_of(params->CampaignsRequiringInternet, [&campaign](const std::string& required) {
        return engine::Utf8::LowerCase(required) == campaign;
    });
}

GameplayAccessController::GameplayAccessController(IFullScreenAds& ads,
                                                   std::function<INoInternetScreen&()> screen,
                                                   ConnectionCheck checkConnection)
    : _ads(ads), _screen(std::move(screen)), _checkConnection(std::move(checkConnection)) {}

bool GameplayAccessController::TryAllowGameplay(std::function<void()> retryCallback) {
    if (!RequiresInternet() || frame::IsTimeTrusted()) return true;
    _screen().Show(std::move(retryCallback));
    return false;
}

bool GameplayAccessController::TryShowRewarded(const std::string& placement,
                                               std::function<void(bool isRewarded)> onCompleted,
                                               AdReward reward) {
    if (_isAdRequestActive) return false;
    auto end = Begin(std::move(onCompleted));
    auto answer = [end](RewardedAdResult result) {
        using enum RewardedAdResult;
        end(result == NotReady || result == Failed, result == RewardEarned);
    };
    _ads.TryShowRewardedVideo(placement, answer, std::move(reward));
    return true;
}

bool GameplayAccessController::TryShowInterstitial(const std::string& placement,
                                                   std::function<void()> onCompleted) {
    if (_isAdRequestActive) return false;
    auto end = Begin([onCompleted](bool) {
        if (onCompleted) onCompleted();
    });
    auto answer = [end](InterstitialAdResult result) {
        using enum InterstitialAdResult;
        end(result == NotReady || result == Failed, false);
    };
    _ads.TryShowInterstitialVideo(placement, answer);
    return true;
}

std::function<void(bool, bool)> GameplayAccessController::Begin(
    std::function<void(bool isRewarded)> onCompleted) {
    _isAdRequestActive = true;
    auto complete = [this, onCompleted](bool isRewarded) {
        _isAdRequestActive = false;
        onCompleted(isRewarded);
    };
    return [this, complete, requiresInternet = RequiresInternet(),
            isAnswered = std::make_shared<bool>(false)](bool isMissing, bool isRewarded) {
        if (std::exchange(*isAnswered, true)) return;
        if (isMissing && requiresInternet)
            WaitForConnection([complete] { complete(false); }, false);
        else
            complete(isRewarded);
    };
}

void GameplayAccessController::WaitForConnection(std::function<void()> onConnected, bool isRetry) {
    _checkConnection([this, onConnected, isRetry](bool isConnected) {
        if (!isConnected)
            return _screen().ShowBlocking([this, onConnected] { WaitForConnection(onConnected, true); },
                                          isRetry);
        if (isRetry) _screen().Hide();
        onConnected();
    });
}

}  // namespace config

#pragma once

#include <functional>
#include <memory>
#include <string>

#include "frame/all_services.h"

namespace platform {
struct Reward;
}

namespace config {

enum class RewardedAdResult { RewardEarned = 0, ClosedWithoutReward = 1, NotReady = 2, Failed = 3, Busy = 4 };
enum class InterstitialAdResult { NotRequired = 0, Closed = 1, NotReady = 2, Failed = 3, Busy = 4 };

/// The reward that analytics name with the ad; only passed on here.
using AdReward = std::shared_ptr<const platform::Reward>;

/// The part of the ad service that shows full-screen ads. It must call back exactly once for each request.
class IFullScreenAds {
  public:
    virtual ~IFullScreenAds() = default;
    virtual void TryShowRewardedVideo(const std::string& placement,
                                      std::function<void(RewardedAdResult)> callback, AdReward reward) = 0;
    virtual void TryShowInterstitialVideo(const std::string& placement,
                                          std::function<void(InterstitialAdResult)> callback) = 0;
};

/// The window that holds up a player who may not go on without the internet.
class INoInternetScreen {
  public:
    virtual ~INoInternetScreen() = default;
    virtual void Show(std::function<void()> retry) = 0;
    /// Shows the window until it is hidden. `isRetryFailure`: the player has already tried again in vain.
    virtual void ShowBlocking(std::function<void()> retry, bool isRetryFailure) = 0;
    virtual void Hide() = 0;
};

/// Every full-screen ad is requested here, one at a time. While there is no connection, this also stops
/// players who may only play online.
class IGameplayAccessController : public frame::IService {
  public:
    /// False when this player has to be online and is not. Then a window is shown, whose button calls back.
    virtual bool TryAllowGameplay(std::function<void()> retryCallback) = 0;
    /// False while another ad runs; then nothing is called. Otherwise `onCompleted` is called exactly once.
    virtual bool TryShowRewarded(const std::string& placement,
                                 std::function<void(bool isRewarded)> onCompleted, AdReward reward = {}) = 0;
    virtual bool TryShowInterstitial(const std::string& placement,
                                     std::function<void()> onCompleted = {}) = 0;
    /// Shows the ad that may come on a way which the player has chosen. While another one is asked for, the
    /// way goes on at once.
    void GoOn(const std::string& placement, const std::function<void()>& goOn) {
        if (!TryShowInterstitial(placement, goOn)) goOn();
    }
};

/// Whether the player's campaign or a condition allows playing only online.
bool RequiresInternet();

class GameplayAccessController : public IGameplayAccessController {
  public:
    using ConnectionCheck = std::function<void(std::function<void(bool)> result)>;
    /// `screen` is called when the window is needed.
    GameplayAccessController(IFullScreenAds& ads, std::function<INoInternetScreen&()> screen,
                             ConnectionCheck checkConnection);

    bool TryAllowGameplay(std::function<void()> retryCallback) override;
    bool TryShowRewarded(const std::string& placement, std::function<void(bool isRewarded)> onCompleted,
                         AdReward reward) override;
    bool TryShowInterstitial(const std::string& placement, std::function<void()> onCompleted) override;

  private:
    /// Begins a request and returns the function that ends it, once. `isMissing`: there was no ad to show, so
    /// a player who must be online first has to get the connection back.
    std::function<void(bool isMissing, bool isRewarded)> Begin(
        std::function<void(bool isRewarded)> onCompleted);
    void WaitForConnection(std::function<void()> onConnected, bool isRetry);

    IFullScreenAds& _ads;
    std::function<INoInternetScreen&()> _screen;
    ConnectionCheck _checkConnection;
    bool _isAdRequestActive = false;
};

}  // namespace config

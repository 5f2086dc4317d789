#pragma once

#include <functional>

#include "engine/signal.h"
#include "frame/all_services.h"
#include "platform/reachability.h"

namespace config {

/// Tells when the device's network comes, changes its kind or goes.
class INetworkMonitor : public frame::IService {
  public:
    engine::Signal<> OnNetworkEnabled, OnNetworkDisabled;
};

/// Looks every two seconds only: asking the device costs time.
class NetworkMonitor : public INetworkMonitor, public frame::ITick {
  public:
    void Tick() override;

  private:
    static constexpr int _framesCountForCheck = 120;
    int _framesCounter = _framesCountForCheck;
    platform::Reachability _previousNetworkState = platform::NetworkReachability();
};

/// Whether the internet can really be reached: asks for a well-known page, for five seconds at most. The
/// callbacks come exactly once.
namespace CheckInternetConnection {

/// Tells the player when there is none; a page that answers with an error counts as none, too.
void Check(std::function<void(bool)> result);
void CheckSilently(std::function<void(bool)> result);
/// The web page. Without one, as it is until platform.json has {"InternetCheck": {"Page": "http://…"}}, the
/// device's report is all there is.
std::string& Page();
/// At each start of the game.
void ReadPage();
/// How Check tells it: the interface shows its pop-up.
inline std::function<void()> ShowNoInternet = [] {};

}  // namespace CheckInternetConnection

}  // namespace config

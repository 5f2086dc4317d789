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

/// Checks only every two seconds, since asking the device takes time.
class NetworkMonitor : public INetworkMonitor, public frame::ITick {
  public:
    void Tick() override;

  private:
    static constexpr int _framesCountForCheck = 120;
    int _framesCounter = _framesCountForCheck;
    platform::Reachability _previousNetworkState = platform::NetworkReachability();
};

/// Tests whether the internet can really be reached, by asking for a well-known page. `result` is called
/// exactly once, after five seconds at most.
namespace CheckInternetConnection {

/// Also tells the player when there is no internet. A page that answers with an error counts as none.
void Check(std::function<void(bool)> result);
void CheckSilently(std::function<void(bool)> result);
/// The address of that page. While platform.json names none, {"InternetCheck": {"Page": "http://…"}}, only
/// the device's own report counts.
std::string& Page();
/// At each start of the game.
void ReadPage();
/// Check calls this when there is no internet; the interface fills in its pop-up.
inline std::function<void()> ShowNoInternet = [] {};

}  // namespace CheckInternetConnection

}  // namespace config

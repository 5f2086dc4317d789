/*
 * Asks for the network's time in the background until an answer brings it, then reminds the player
 * to restart. The constructor starts Retry at once when there is a network, or else on the first
 * signal that it is back. Retry ends in AskForRestart, which loops until the routine is stopped.
 */
#include "app/remote_time_retry.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "config/network_monitor.h"
#include "engine/random.h"
#include "frame/remote_time.h"
#include "ui/hints/universal_hint_service.h"

namespace app {

using namespace engine;

namespace {

constexpr float FIRST_DELAY = 10, BASE_DELAY = 2, DELAY_EXPONENT_COEFFICIENT = 2, MAX_DELAY = 30;
constexpr float MIN_JITTER = 0.8f, MAX_JITTER = 1.2f;
constexpr float DELAY_BEFORE_SHOW_RESTART_MESSAGE = 120;

}  // namespace

float RetryFetchRemoteTimeWrapper::DelayBefore(int attempt) {
    // Doubles from 2 seconds: 2, 4, 8, 16, and then 30 instead of 32. The limit on the exponent
    // keeps the power small however long the retries go on.
    return std::min(BASE_DELAY * std::pow(DELAY_EXPONENT_COEFFICIENT, float(std::min(attempt, 10))),
                    MAX_DELAY);
}

RetryFetchRemoteTimeWrapper::RetryFetchRemoteTimeWrapper() {
    if (platform::IsNetworkEnabled()) {
        _routine = RunGlobal(Retry(FIRST_DELAY));
        return;
    }
    _networkEnabled = frame::Service<config::INetworkMonitor>().OnNetworkEnabled.Subscribe([this] {
        // Later network signals must not start a second routine.
        _networkEnabled.Disconnect();
        _routine = RunGlobal(Retry(0));
    });
}

Routine RetryFetchRemoteTimeWrapper::Retry(float firstDelay) {
    co_await Seconds(firstDelay);
    auto& time = frame::Service<frame::IRemoteTimeService>();
    for (int attempt = 0;; ++attempt) {
        co_await Seconds(DelayBefore(attempt) * Random::Shared().Range(MIN_JITTER, MAX_JITTER));
        // Shared with the callback, because an answer may come after this routine has been stopped
        // and its locals are gone.
        auto isReceived = std::make_shared<std::optional<bool>>();
        time.TryUpdateTime([isReceived, &time](bool received) {
            // Hide the time at once, so that no frame sees the other clock.
            time.TryHideTime();
            *isReceived = received;
        });
        auto isAnswered = [isReceived] { return isReceived->has_value(); };
        co_await Until(isAnswered);
        if (isReceived->value()) break;
    }
    co_await AskForRestart();
}

Routine RetryFetchRemoteTimeWrapper::AskForRestart() {
    for (;;) {
        // Without a hint service this round is skipped, and the next one tries again after 120
        // seconds.
        if (auto* hints = ui::UniversalHints())
            hints->ShowHintNotification("CONNECTION RESTORED:\nRESTART THE GAME");
        co_await Seconds(DELAY_BEFORE_SHOW_RESTART_MESSAGE);
    }
}

}  // namespace app

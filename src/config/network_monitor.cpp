/*
 * Polls the device's network state every so many frames and raises a signal when it differs from
 * the last one seen. Apart from that, tests for real internet access by requesting a page. Both
 * public checks share Ask and differ in how they read its answer.
 */
#include "config/network_monitor.h"

#include "engine/http.h"
#include "engine/routine.h"
#include "platform/settings.h"

namespace config {

void NetworkMonitor::Tick() {
    if (--_framesCounter > 0) return;
    _framesCounter = _framesCountForCheck;
    auto state = platform::NetworkReachability();
    if (state == _previousNetworkState) return;
    // A change between two kinds of connection raises OnNetworkEnabled again.
    _previousNetworkState = state;
    (state == platform::Reachability::NotReachable ? OnNetworkDisabled : OnNetworkEnabled).Raise();
}

namespace {

struct CheckSettings {
    std::string Page;
    RECORD(Page)
};

// Takes its arguments by value, as the coroutine outlives the call in Ask and references would
// dangle.
engine::Routine AskForPage(std::string page, std::function<void(engine::HttpResult)> done) {
    auto request = engine::HttpGet(page, {.timeoutSeconds = 5});
    auto isDone = [request] { return request->IsDone(); };
    co_await engine::Until(isDone);
    done(request->Result());
}

// The first two cases call `done` before Ask returns, the third one later.
void Ask(std::function<void(engine::HttpResult)> done) {
    if (!platform::IsNetworkEnabled())
        done(engine::HttpResult::ConnectionError);
    else if (CheckInternetConnection::Page().empty())
        done(engine::HttpResult::Success);
    else
        engine::RunGlobal(AskForPage(CheckInternetConnection::Page(), std::move(done)));
}

}  // namespace

std::string& CheckInternetConnection::Page() {
    static std::string page;
    return page;
}

void CheckInternetConnection::ReadPage() {
    Page() = platform::Settings<CheckSettings>("InternetCheck").Page;
}

void CheckInternetConnection::Check(std::function<void(bool)> result) {
    Ask([result](engine::HttpResult answer) {
        bool isConnected = answer == engine::HttpResult::Success;
        if (!isConnected) ShowNoInternet();
        result(isConnected);
    });
}

// A page that answers with an error still proves a connection here.
void CheckInternetConnection::CheckSilently(std::function<void(bool)> result) {
    Ask([result](engine::HttpResult answer) {
        result(answer == engine::HttpResult::Success || answer == engine::HttpResult::ProtocolError);
    });
}

}  // namespace config

/*
 * Answers questions about the player from the configured behaviour and holds the one core that the
 * game uses. Each Get method and IsPayer, apart from the package list, hands its value to Reply,
 * which decides whether the caller gets it, an empty optional or no answer at all. These answers
 * don't wait for the initialization.
 */
#include "platform/local_vesk_core.h"

#include "engine/log.h"
#include "engine/time.h"
#include "platform/reachability.h"

namespace platform {

namespace {
std::unique_ptr<IVeskCore> present;
}

// A local core is made only at the first use, so one set earlier takes its place from the start.
IVeskCore& VeskCore() {
    if (!present) present = std::make_unique<LocalVeskCore>();
    return *present;
}

// This destroys the previous core, and references to it must not be used any more. After a null
// pointer the next VeskCore call makes a local one.
void SetVeskCore(std::unique_ptr<IVeskCore> core) {
    present = std::move(core);
}

LocalVeskCore::LocalVeskCore(Behaviour behaviour) : _behaviour(std::move(behaviour)) {
    // Set before the first message, so that the level already applies to it.
    VeskLog::Configured = _behaviour.LogLevel;
    VeskLog::Log(fmt::format("[ZMK] The publisher's core is local: network {}, campaign '{}', country {}",
                             _behaviour.Network, _behaviour.Campaign, _behaviour.CountryCode),
                 VeskLog::Level::Minimal);
    // With 0 seconds OnInitialized is never raised, so callers have to ask IsInitialized first.
    if (_behaviour.SecondsToInitialize == 0)
        _isInitialized = true;
    else if (_behaviour.SecondsToInitialize > 0)
        _start = engine::RunGlobal(Start());
}

engine::Routine LocalVeskCore::Start() {
    co_await engine::RealSeconds(_behaviour.SecondsToInitialize);
    // Set before the event, so listeners already see an initialized core.
    _isInitialized = true;
    OnInitialized.Raise();
}

// An unknown name arrives as an empty value and looks to the caller just like a failure.
template <class T>
void LocalVeskCore::Reply(const Answer<T>& answer, std::optional<T> value) const {
    if (_behaviour.Fails == Failure::NoAnswer) return;
    bool works = _behaviour.Fails == Failure::None && IsNetworkEnabled();
    answer(works ? std::move(value) : std::nullopt);
}

void LocalVeskCore::GetInfo(const std::string& name, Answer<std::string> answer) {
    std::optional<std::string> value;
    // The clock counts seconds and the answer milliseconds: 1700000000 becomes "1700000000000".
    if (name == "serverTime") value = std::to_string(engine::Time::DeviceClock() * 1000);
    Reply(answer, std::move(value));
}

void LocalVeskCore::GetSetting(const std::string& key, Answer<std::string> answer) {
    const bool isKnown = key == "privacyPolicy" && !_behaviour.PrivacyPolicy.empty();
    Reply<std::string>(answer, isKnown ? std::optional(_behaviour.PrivacyPolicy) : std::nullopt);
}

void LocalVeskCore::GetAttributionInfo(Answer<InstallAttributionInfo> answer) {
    Reply<InstallAttributionInfo>(answer, {{"local-ad", {_behaviour.Campaign, _behaviour.Network}}});
}

void LocalVeskCore::GetLocationInfo(bool, Answer<LocationInfo> answer) {
    Reply<LocationInfo>(answer, {{_behaviour.CountryCode, _behaviour.CountryCode, "", ""}});
}

void LocalVeskCore::GetPersistentId(Answer<std::string> answer) {
    Reply<std::string>(answer, _behaviour.PersistentId);
}

void LocalVeskCore::IsPayer(Answer<bool> answer) {
    Reply<bool>(answer, _behaviour.IsPayer);
}

IVeskCore::Versions LocalVeskCore::GetVeskPackages() const {
    return {{"core", "local"}, {"ads", "local"}, {"analytics", "local"}};
}

}  // namespace platform

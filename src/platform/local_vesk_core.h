#pragma once

#include "engine/routine.h"
#include "platform/settings.h"
#include "platform/vesk_core.h"
#include "platform/vesk_log.h"

namespace platform {

/// Stands in for the publisher on the desktop. The server's time is the device's clock, and platform.json
/// tells where the player comes from. Without a network it fails, as the real package would.
class LocalVeskCore : public IVeskCore {
  public:
    enum class Failure { None, Error, NoAnswer };
    /// The member "Publisher" of platform.json.
    struct Behaviour {
        Failure Fails = Failure::None;
        float SecondsToInitialize = 0;  ///< Negative: never.
        std::string Network = "Organic", Campaign, CountryCode = "US";
        std::string PersistentId = "local-player";
        bool IsPayer = false;
        VeskLog::Level LogLevel = VeskLog::Level::Verbose;
        std::string PrivacyPolicy;  ///< The setting "privacyPolicy", as JSON text.
        RECORD(Fails, SecondsToInitialize, Network, Campaign, CountryCode, PersistentId, IsPayer, LogLevel,
               PrivacyPolicy)
    };
    explicit LocalVeskCore(Behaviour behaviour = Settings<Behaviour>("Publisher"));
    ~LocalVeskCore() override { _start.Stop(); }

    bool IsInitialized() const override { return _isInitialized; }
    void GetInfo(const std::string& name, Answer<std::string> answer) override;
    void GetSetting(const std::string& key, Answer<std::string> answer) override;
    void GetAttributionInfo(Answer<InstallAttributionInfo> answer) override;
    void GetLocationInfo(bool useCachedResults, Answer<LocationInfo> answer) override;
    void GetPersistentId(Answer<std::string> answer) override;
    void IsPayer(Answer<bool> answer) override;
    Versions GetVeskPackages() const override;

  private:
    engine::Routine Start();
    template <class T>
    void Reply(const Answer<T>& answer, std::optional<T> value) const;

    Behaviour _behaviour;
    engine::RoutineHandle _start;
    bool _isInitialized = false;
};

}  // namespace platform

#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/signal.h"
#include "frame/record.h"

namespace services {

/// The policy's address, unless a notice of a new policy names another.
inline constexpr char PrivacyPolicyPage[] = "https://stickerloom.example/privacy";

/// The publisher's remote setting "privacyPolicy". Texts come by language: "EN", "DE".
struct PrivacyPolicyUpdateConfig {
    using Texts = std::map<std::string, std::string>;
    bool Enable = false;
    std::string Id;  ///< The id of this version of the policy.
    Texts Header, Details, ViewPolicyButton;
    std::string Url;
    std::string Date;  ///< "2025-03-07": the day from which it holds.
    RECORD(Enable, Id, Header, Details, ViewPolicyButton, Url, Date)
};

/// Tells existing players that the privacy policy has changed, once for every version.
class PrivacyPolicyUpdateManager {
  public:
    struct Notice {
        std::string Header, Details, ViewPolicyButton, Url;
    };
    /// Shows the notice and calls back when the player has acknowledged it; the interface fills this in.
    inline static std::function<void(const Notice& notice, std::function<void()> acknowledged)> ShowUI;

    engine::Signal<> OnPrivacyPolicyShown, OnPrivacyPolicyDismissed;

    /// Call it once a run. `whenAdsStarted` must call back as soon as the ads package has started, or at once
    /// if it has.
    void Initialize(const std::function<void(std::function<void()>)>& whenAdsStarted);

    /// The texts for a system's language. Texts that the configuration lacks are in English.
    static Notice MakeNotice(const PrivacyPolicyUpdateConfig& config, const std::string& language);
    static bool ShouldShowNotice(const std::optional<PrivacyPolicyUpdateConfig>& config);

  private:
    void TryShowNotice();
    void ShowNotice(const PrivacyPolicyUpdateConfig& config);
    void Dismiss(const std::string& id);
    engine::Connection _coreInitialized;
    bool _isShown = false;
};

/// Whether a dotted version is newer than another: "1.10" than "1.9".
bool IsNewerVersion(const std::string& version, const std::string& than);

}  // namespace services

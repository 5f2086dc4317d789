#include "services/publisher/privacy_policy.h"

#include <fmt/format.h>

#include <charconv>
#include <cstdio>

#include "config/player_attributes.h"
#include "frame/saved.h"
#include "frame/time_save.h"
#include "platform/device.h"
#include "platform/vesk_core.h"
#include "platform/vesk_log.h"
#include "services/publisher/vesk_user_data.h"

namespace services {

using frame::TimeSave;
using platform::VeskLog::Level;

namespace {

constexpr char ProductName[] = "Stickerloom";
/// When the ads package first started here, in seconds since 1970, local time.
const frame::SavedIntWrapper adsStarted("vx_MediationSdkFirstInitialized");

frame::SavedIntWrapper Viewed(const std::string& id) {
    return frame::SavedIntWrapper("vx_PrivacyPolicyViewed_" + id);
}

void Log(const std::string& message) {
    platform::VeskLog::Log("[PrivacyPolicy] " + message, Level::Verbose);
}

TimeSave LocalDay(double localSeconds) {
    return TimeSave::FromDate(localSeconds).StartOfDay();
}

TimeSave LocalDayOf(const TimeSave& utc) {
    const double date = utc.Date();
    return LocalDay(date + platform::Device::UtcOffset(int64_t(date)));
}

/// None for anything but "yyyy-MM-dd".
TimeSave ParseDay(const std::string& text) {
    TimeSave day;
    int length = 0;
    const int read = std::sscanf(text.c_str(), "%4d-%2d-%2d%n", &day.Year, &day.Month, &day.Day, &length);
    return text.size() == 10 && read == 3 && length == 10 && day.IsValid() ? day : TimeSave();
}

}  // namespace

bool IsNewerVersion(const std::string& version, const std::string& than) {
    const char *left = version.data(), *right = than.data();
    const char *leftEnd = left + version.size(), *rightEnd = right + than.size();
    while (left < leftEnd || right < rightEnd) {
        int a = 0, b = 0;
        left = std::from_chars(left, leftEnd, a).ptr;
        right = std::from_chars(right, rightEnd, b).ptr;
        if (a != b) return a > b;
        if (left < leftEnd) ++left;
        if (right < rightEnd) ++right;
    }
    return false;
}

void PrivacyPolicyUpdateManager::Initialize(
    const std::function<void(std::function<void()>)>& whenAdsStarted) {
    const std::string installed = VeskUserData::InstallVersion();
    const bool isUpdated = !installed.empty() && IsNewerVersion(config::ApplicationVersion, installed);
    Log(fmt::format("Is Updated Player: {}", isUpdated ? "True" : "False"));
    if (!isUpdated && !adsStarted.IsHasSaves())
        return whenAdsStarted([] { adsStarted = int(platform::Device::LocalTime()); });
    auto& core = platform::VeskCore();
    if (core.IsInitialized()) return TryShowNotice();
    _coreInitialized = core.OnInitialized.Subscribe([this] { TryShowNotice(); });
}

void PrivacyPolicyUpdateManager::TryShowNotice() {
    _coreInitialized.Disconnect();
    platform::VeskCore().GetSetting("privacyPolicy", [this](const std::optional<std::string>& setting) {
        if (!setting) return Log("Failed to fetch remote config: no answer");
        const auto config = frame::TryFromJson<PrivacyPolicyUpdateConfig>(*setting);
        ShouldShowNotice(config) ? ShowNotice(*config) : Log("Conditions not met. Skipping.");
    });
}

bool PrivacyPolicyUpdateManager::ShouldShowNotice(const std::optional<PrivacyPolicyUpdateConfig>& config) {
    auto no = [](const std::string& reason) { return Log(reason), false; };
    if (!config) {
        platform::VeskLog::LogWarning("[PrivacyPolicy] Config is null, notice disabled.", Level::Verbose);
        return false;
    }
    if (!config->Enable) return no("Notice Disabled.");
    if (!config->Id.empty() && Viewed(config->Id) == 1) return no("Notice already dismissed.");
    if (config->Date.empty()) return false;
    const TimeSave start = ParseDay(config->Date);
    if (!start) return no("Could not parse config date: " + config->Date);

    const TimeSave today = LocalDay(double(platform::Device::LocalTime())),
                   install = LocalDayOf(VeskUserData::InstallDate()), ads = LocalDay(adsStarted);
    Log(fmt::format("current: {} | start: {} | install: {}", today.ToString(), start.ToString(),
                    install.ToString()));
    if (install == today) return no("Install date and current date are the same.");
    if (ads >= start) return false;
    if (today < start) return no("Current time before popup start date.");
    return install < start;
}

PrivacyPolicyUpdateManager::Notice PrivacyPolicyUpdateManager::MakeNotice(
    const PrivacyPolicyUpdateConfig& config, const std::string& language) {
    std::string code = "EN";
    for (const char* known : {"ZH", "FR", "DE", "JA", "KO", "PT", "RU", "ES"})
        if (language.size() >= 2 && (language[0] & ~32) == known[0] && (language[1] & ~32) == known[1])
            code = known;
    auto text = [&code](const PrivacyPolicyUpdateConfig::Texts& texts, const std::string& fallback) {
        for (const auto& tried : {code, std::string("EN")})
            if (auto found = texts.find(tried); found != texts.end()) return found->second;
        return fallback;
    };
    Notice notice{
        .Header = text(config.Header, "Privacy Policy Update"),
        .Details = text(
            config.Details,
            "We've updated our Privacy Policy to clarify how we process your personal information and your "
            "rights over your personal information. By continuing to use {APP_NAME}, you acknowledge that "
            "you have been notified of these updates."),
        .ViewPolicyButton = text(config.ViewPolicyButton, "View Policy"),
        .Url = config.Url.empty() ? PrivacyPolicyPage : config.Url};
    constexpr std::string_view Placeholder = "{APP_NAME}";
    for (size_t at; (at = notice.Details.find(Placeholder)) != std::string::npos;)
        notice.Details.replace(at, Placeholder.size(), ProductName);
    return notice;
}

void PrivacyPolicyUpdateManager::ShowNotice(const PrivacyPolicyUpdateConfig& config) {
    if (!ShowUI || std::exchange(_isShown, true)) return;
    ShowUI(MakeNotice(config, platform::Device::Describe().Language),
           [this, id = config.Id] { Dismiss(id); });
    Log("Notice displayed.");
    OnPrivacyPolicyShown.Raise();
}

void PrivacyPolicyUpdateManager::Dismiss(const std::string& id) {
    _isShown = false;
    if (id.empty())
        return platform::VeskLog::LogError(
            "[PrivacyPolicy] Cannot save policy viewed status: config.Id is null or empty.", Level::Verbose);
    Viewed(id) = 1;
    engine::Preferences::Flush();
    OnPrivacyPolicyDismissed.Raise();
    Log("Privacy Policy view completed.");
}

}  // namespace services

#include "services/notifications/push_notifications_service.h"

#include <fmt/format.h>

#include <algorithm>

#include "config/general_params.h"
#include "config/remote_settings.h"
#include "engine/enum_values.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/utf8.h"
#include "platform/device.h"

namespace services {

using frame::TimeSave;
using platform::INotificationCenter;
using Importance = INotificationCenter::Importance;

namespace {

/// From this system on the player is asked.
constexpr int FirstSdkThatAsks = 33;

/// Unknown ids get the first preset.
const AndroidNotificationPreset presets[] = {
    {.PresetId = "0", .UseSmallIcon = true, .UseColor = true, .Color = engine::Color::Hex(0x7ccac6)},
    {.PresetId = "1",
     .UseSmallIcon = true,
     .UsePreview = true,
     .UseColor = true,
     .Color = engine::Color::Hex(0xfa5f50)},
    {.PresetId = "2", .UseSmallIcon = true, .Importance = Importance::Default}};

const AndroidNotificationPreset& GetPreset(const Notification& notification) {
    auto found =
        std::ranges::find(presets, notification.VisualPresetId(), &AndroidNotificationPreset::PresetId);
    return found == std::end(presets) ? presets[0] : *found;
}

INotificationCenter::Channel BuildChannel(Importance importance) {
    constexpr const char* names[] = {"None", "Min", "Low", "Default", "High"};
    return {fmt::format("custom_android_channel_{}", int(importance)), names[int(importance)],
            "Channel for notifications", importance};
}

TimeSave LocalNow() {
    return TimeSave::FromDate(double(platform::Device::LocalTime()));
}

}  // namespace

PushNotificationsService::PushNotificationsService(std::unique_ptr<INotificationCenter> center)
    : _center(std::move(center)) {}

void PushNotificationsService::Initialize(std::function<void(bool)> callback) {
    const auto device = platform::Device::Describe();
    _isPermissionGranted = device.SdkInt < FirstSdkThatAsks || _center->IsPermissionGranted();
    _isCanUseColorSmallIcons = !config::GetConfig<config::GeneralParams>()->AlwaysUseSmallIcons &&
                               IsSupportsColorIcons(device.SdkInt, device.Manufacturer, device.Model);
    _isInitialized = true;
    if (callback) callback(true);
}

bool PushNotificationsService::IsSupportsColorIcons(int sdk, const std::string& manufacturer,
                                                    const std::string& model) {
    constexpr int LastSdkWithColors = 26;
    constexpr const char* makers[] = {"huawei", "honor", "samsung", "galaxy", "xiaomi",  "redmi",
                                      "poco",   "mi ",   "oppo",    "realme", "vivo",    "oneplus",
                                      "meizu",  "asus",  "zenfone", "lenovo", "motorola"};
    if (sdk <= LastSdkWithColors) return true;
    const std::string name = engine::Utf8::LowerCase(manufacturer + " " + model);
    return std::ranges::any_of(makers, [&name](const char* maker) { return name.find(maker) != name.npos; });
}

void PushNotificationsService::RequestPermission(std::function<void(bool)> callback) {
    auto answer = [this, callback = std::move(callback)](bool isGranted) {
        _isPermissionGranted = isGranted;
        if (callback) callback(isGranted);
    };
    if (!_isInitialized) return answer(false);
    if (_isPermissionGranted) return answer(true);
    if (_deniedDontAskAgain == 1) return answer(false);
    // The system's question may outlast this run of the game.
    _center->RequestPermission([this, self = engine::Ref(this), answer](INotificationCenter::Answer given) {
        if (!self) return;
        if (given == INotificationCenter::Answer::DeniedDontAskAgain) _deniedDontAskAgain = 1;
        answer(given == INotificationCenter::Answer::Granted);
    });
}

void PushNotificationsService::AddNotification(const Notification& notification) {
    const auto first = notification.Titles.empty() ? Notification::InfoWrapper() : notification.Titles[0];
    Schedule(notification, fmt::format("{} : {} : {}", first.Title, first.Description,
                                       notification.RegisterCondition.Condition()));
}

void PushNotificationsService::AddNotification(const ParameterizedNotification& notification) {
    Schedule(notification, engine::ToText(notification.NotificationType));
}

void PushNotificationsService::Schedule(const Notification& notification, const std::string& name) {
    if (!notification.FireTime.IsValid() || notification.FireTime <= LocalNow()) return;
    if (!_isInitialized || !_isPermissionGranted) return;
    const auto& preset = GetPreset(notification);
    const auto channel = BuildChannel(preset.Importance);
    _center->RegisterChannel(channel);

    INotificationCenter::Item item{.ChannelId = channel.Id,
                                   .FireTime = int64_t(notification.FireTime.Date())};
    if (!notification.Titles.empty()) {
        const auto& chosen = engine::Random::Shared().Pick(notification.Titles);
        item.Title = chosen.Title;
        item.Text = chosen.Description;
    }
    if (preset.UseColor) item.Color = preset.Color;
    if (preset.UsePreview) item.BigPicture = notification.BigPreviewName;
    if (preset.UseSmallIcon && !_isCanUseColorSmallIcons) item.SmallIcon = notification.SmallIconName;
    _center->Schedule(item);
    engine::log::Info("{}\n{}\n{}", name, notification.FireTime.ToString(), LocalNow().ToString());
}

void PushNotificationsService::ClearAllNotifications() {
    engine::log::Guard("clearing notifications", [this] { _center->CancelAll(); });
}

std::string PushNotificationsService::ToString() const {
    return fmt::format("Initialized: {}\nPermission: {}\nAsk no more: {}", _isInitialized,
                       _isPermissionGranted, _deniedDontAskAgain.Value());
}

void PushNotificationsService::ShowFirstNow() {
    const auto config = config::GetConfig<PushNotificationsConfig>();
    if (config->Notifications.empty()) return;
    Notification first = config->Notifications[0];
    first.FireTime = LocalNow().AddSeconds(5);
    AddNotification(first);
}

}  // namespace services

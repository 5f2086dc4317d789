#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/math.h"

namespace platform {

/// The system's notifications, which it shows at their time whether the game runs or not.
class INotificationCenter {
  public:
    enum class Importance { None = 0, Low = 2, Default = 3, High = 4 };
    /// Players can silence each channel by itself.
    struct Channel {
        std::string Id, Name, Description;
        Importance Level = Importance::Default;
    };
    struct Item {
        std::string ChannelId, Title, Text;
        int64_t FireTime = 0;  ///< By the device's clock and calendar, see Device::LocalTime.
        std::optional<engine::Color> Color;
        std::string BigPicture, SmallIcon;  ///< Names of resources; empty: none.
    };
    enum class Answer { Granted, Denied, DeniedDontAskAgain };

    virtual ~INotificationCenter() = default;
    virtual bool IsPermissionGranted() const = 0;
    /// Lets the system ask the player.
    virtual void RequestPermission(std::function<void(Answer)> answer) = 0;
    /// Leaves a channel that already exists unchanged.
    virtual void RegisterChannel(const Channel& channel) = 0;
    virtual void Schedule(const Item& item) = 0;
    /// Also removes notifications that are shown now.
    virtual void CancelAll() = 0;
};

/// On the desktop no notification appears: they are only logged, and testers can read the list.
class LocalNotifications : public INotificationCenter {
  public:
    /// The dialog must answer once. Without a dialog the player agrees.
    inline static std::function<void(std::function<void(Answer)> answer)> Dialog =
        [](const std::function<void(Answer)>& answer) { answer(Answer::Granted); };

    bool IsPermissionGranted() const override;
    void RequestPermission(std::function<void(Answer)> answer) override;
    void RegisterChannel(const Channel&) override {}
    void Schedule(const Item& item) override;
    void CancelAll() override { _scheduled.clear(); }

    const std::vector<Item>& Scheduled() const { return _scheduled; }

  private:
    std::vector<Item> _scheduled;
};

}  // namespace platform

#pragma once

#include <string>

namespace platform {

/// The publisher's chat with its support people. It throws when it can't be opened.
class ISupportChat {
  public:
    virtual ~ISupportChat() = default;
    /// `configuration` holds what support should know about the player, as JSON.
    virtual void ShowConversation(const std::string& configuration) = 0;
    virtual void RequestUnreadMessageCount() = 0;
};

/// On the desktop nobody answers; the data for support is only logged.
class LocalSupportChat : public ISupportChat {
  public:
    void ShowConversation(const std::string& configuration) override;
    void RequestUnreadMessageCount() override;
};

}  // namespace platform

#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/analytics.h"
#include "platform/support_chat.h"

namespace services {

/// The data about the player that support sees beside the conversation.
namespace VeskSupportChatConfigBuilder {

/// The values that agents can filter by, each with its kind.
platform::AnalyticsValues BuildCustomIssueFields(const std::string& playerId, bool isPayer);
platform::AnalyticsValues BuildMetadata();
/// All values together; developer data replaces values with the same name. None when the publisher's core
/// does not know the player.
void GetFeedbackConfig(platform::AnalyticsValues developerData,
                       std::function<void(const platform::AnalyticsValues* config)> answer);

}  // namespace VeskSupportChatConfigBuilder

/// Opens the conversation with the publisher's support.
class VeskSupportChat {
  public:
    explicit VeskSupportChat(std::unique_ptr<platform::ISupportChat> chat) : _chat(std::move(chat)) {}
    /// The callback tells whether the conversation was opened.
    void ShowConversation(platform::AnalyticsValues additionalData, std::function<void(bool)> answer);
    void RequestUnreadMessageCount() { _chat->RequestUnreadMessageCount(); }

  private:
    std::shared_ptr<platform::ISupportChat> _chat;
};

}  // namespace services

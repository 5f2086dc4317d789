/*
 * Writes a line to the log for either call and does nothing else, so no window opens and no count
 * is reported back.
 */
#include "platform/support_chat.h"

#include "engine/log.h"

namespace platform {

void LocalSupportChat::ShowConversation(const std::string& configuration) {
    engine::log::Info("Support chat (local): {}", configuration);
}

void LocalSupportChat::RequestUnreadMessageCount() {
    engine::log::Info("Support chat (local): no unread messages");
}

}  // namespace platform

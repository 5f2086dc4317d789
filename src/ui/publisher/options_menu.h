#pragma once

#include "services/publisher/support_chat.h"
#include "ui/window_pop_up.h"

namespace ui {

/// The publisher's own menu, the same in all its games: its support, and the page where players meet. Only
/// the testers' panel opens it.
class PublisherOptionsPopUp : public WindowPopUp {
  public:
    void Build() override;

  private:
    services::VeskSupportChat _chat{std::make_unique<platform::LocalSupportChat>()};
};

}  // namespace ui

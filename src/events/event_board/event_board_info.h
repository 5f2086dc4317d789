#pragma once

#include <functional>

#include "live/event_pop_ups.h"

namespace events {

/// Explains the board of an event.
class EventBoardInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    void Build() override;
    using FadeOutInfoPopUp::ShowPopUp;
    void ShowPopUp(std::string_view title, std::function<void()> onClose = {});
};

/// The same for boards with special energy, which can't be bought. When it is used up, the player chooses
/// between further merging and leaving to earn more.
class EventBoardSpecialInfoPopUp : public live::FadeOutInfoPopUp {
  public:
    enum class Mode { TapToPlay, PlayOrLeave };
    std::function<void()> OnLeave;
    void Build() override;
    using FadeOutInfoPopUp::ShowPopUp;
    void ShowPopUp(std::string_view title, Mode mode, std::function<void()> onClose = {});

  private:
    engine::Ref<engine::Node> _tapToPlay, _playOrLeave;
};

}  // namespace events

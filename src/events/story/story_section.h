#pragma once

#include "engine/node.h"

namespace events {

/// One part of a story's page. Its look depends on whether the part is done, is being played, or is still
/// locked.
class StoryLineSectionView : public engine::Component {
  public:
    virtual void ShowClosed() = 0;
    virtual void ShowCompleted() = 0;
    virtual void ShowCurrent() = 0;
    /// Called once, when the part has just been unlocked.
    virtual void ShowOpenAnimation() = 0;
};

}  // namespace events

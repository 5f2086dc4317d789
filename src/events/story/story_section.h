#pragma once

#include "engine/node.h"

namespace events {

/// One part of a story's page, in the look of where the player stands: it was played or read, it is the one
/// being played, or it is still to come.
class StoryLineSectionView : public engine::Component {
  public:
    virtual void ShowClosed() = 0;
    virtual void ShowCompleted() = 0;
    virtual void ShowCurrent() = 0;
    /// Once, when it has just been unlocked.
    virtual void ShowOpenAnimation() = 0;
};

}  // namespace events

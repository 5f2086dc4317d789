#pragma once

#include "engine/visuals.h"

namespace engine {

/// Blurs everything that was drawn before it, inside its node's rectangle. It lies between a window and the
/// game behind it.
class Backdrop : public Visual {
  public:
    Box Bounds() const override;

  protected:
    void Draw(Batch& batch) override;
};

}  // namespace engine

#pragma once

#include <vector>

#include "engine/visuals.h"

namespace events {

/// A winding road with a white rim and a dashed line. The part that the player has reached is golden.
class RoadPicture : public engine::Visual {
  public:
    RoadPicture() { SetCatchesInput(false); }
    /// Points close to each other, in the node's space.
    void SetRoad(std::vector<engine::Vec2> points, float width);
    /// Makes the road golden up to this point.
    void SetReached(size_t point);
    size_t Reached() const { return _reached; }
    engine::Box Bounds() const override;

  protected:
    void Draw(engine::Batch& batch) override;

  private:
    std::vector<engine::Vec2> _points;
    float _width = 0;
    size_t _reached = 0;
};

}  // namespace events

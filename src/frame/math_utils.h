#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/random.h"
#include "engine/sprite.h"

/// Arithmetic that several features share.
namespace frame::MathUtils {

/// Where a value lies between two others, 0 to 1; 0 when they are the same.
float GetPercent(float min, float max, float value);
float GetPercentUnclamped(float min, float max, float value);

/// A chance in percent. 99.9 and more always happens.
bool IsProbability(float percent, engine::Random& random = engine::Random::Shared());
/// An index by weight; 0 for an empty list.
size_t GetRandomIndex(const std::vector<float>& weights, engine::Random& random = engine::Random::Shared());

/// The largest size of the target's shape that fits inside the rectangle.
engine::Vec2 CalculateRectForInsertAnotherRect(engine::Vec2 rect, engine::Vec2 targetSize);
/// The smallest size of the target's shape that covers the rectangle.
engine::Vec2 CalculateRectForCoverAnotherRect(engine::Vec2 rect, engine::Vec2 targetSize);

/// A way that winds out from the middle and is farther away by the golden ratio after every quarter turn, as
/// points for a path. Angles are radians.
std::vector<engine::Vec2> GoldenSpiralPath(int pointsCount = 100, float maxAngle = 31.415928f,
                                           float startRadius = 0.1f);

/// The scale at which the sprite's longer side measures so many world units.
float CalculateScale(const engine::SpriteData& sprite, float targetWorldSize);

}  // namespace frame::MathUtils

namespace frame {

/// Smooths a dragged position: a fast finger is followed closely, a slow one without trembling.
class OneEuroFilter2D {
  public:
    OneEuroFilter2D(float minCutoff, float beta, float dCutoff)
        : _minCutoff(minCutoff), _beta(beta), _dCutoff(dCutoff) {}
    void Reset(engine::Vec2 startPosition);
    engine::Vec2 Filter(engine::Vec2 targetPosition, float deltaTime);

  private:
    float _minCutoff, _beta, _dCutoff;
    engine::Vec2 _xPrev{0}, _dxPrev{0};
    bool _isInitialized = false;
};

}  // namespace frame

#include "frame/math_utils.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

namespace frame {

using engine::Vec2;

float MathUtils::GetPercent(float min, float max, float value) {
    return std::clamp(GetPercentUnclamped(min, max, value), 0.0f, 1.0f);
}

float MathUtils::GetPercentUnclamped(float min, float max, float value) {
    return max == min ? 0 : (value - min) / (max - min);
}

bool MathUtils::IsProbability(float percent, engine::Random& random) {
    return percent >= random.Range(0.0f, 99.9f);
}

size_t MathUtils::GetRandomIndex(const std::vector<float>& weights, engine::Random& random) {
    float total = 0;
    for (float weight : weights) total += weight;
    float rest = random.Range(0.0f, total);
    for (size_t i = 0; i < weights.size(); ++i)
        if ((rest -= weights[i]) <= 0) return i;
    return 0;
}

Vec2 MathUtils::CalculateRectForInsertAnotherRect(Vec2 rect, Vec2 targetSize) {
    return targetSize * std::min(rect.x / targetSize.x, rect.y / targetSize.y);
}

Vec2 MathUtils::CalculateRectForCoverAnotherRect(Vec2 rect, Vec2 targetSize) {
    return targetSize * std::max(rect.x / targetSize.x, rect.y / targetSize.y);
}

std::vector<Vec2> MathUtils::GoldenSpiralPath(int pointsCount, float maxAngle, float startRadius) {
    const float growth = std::log(std::numbers::phi_v<float>) / (std::numbers::pi_v<float> / 2);
    std::vector<Vec2> path;
    for (int i = 0; i < pointsCount; ++i) {
        const float angle = float(i) / float(std::max(1, pointsCount - 1)) * maxAngle;
        path.push_back(startRadius * std::exp(growth * angle) * Vec2(std::cos(angle), std::sin(angle)));
    }
    return path;
}

float MathUtils::CalculateScale(const engine::SpriteData& sprite, float targetWorldSize) {
    Vec2 size = sprite.Size();
    return targetWorldSize / std::max(size.x, size.y);
}

namespace {
float CalculateAlpha(float deltaTime, float cutoff) {
    float alpha = 1 / (1 + 1 / (6.2831855f * cutoff) / std::max(deltaTime, 0.0001f));
    return std::clamp(alpha, 0.0f, 1.0f);
}
}  // namespace

void OneEuroFilter2D::Reset(Vec2 startPosition) {
    _xPrev = startPosition;
    _dxPrev = Vec2(0);
    _isInitialized = true;
}

Vec2 OneEuroFilter2D::Filter(Vec2 targetPosition, float deltaTime) {
    if (!_isInitialized) Reset(targetPosition);
    if (deltaTime <= 0.0001f) return _xPrev;
    Vec2 delta = targetPosition - _xPrev;
    _dxPrev += (delta / deltaTime - _dxPrev) * CalculateAlpha(deltaTime, _dCutoff);
    float cutoff = _minCutoff + _beta * glm::length(_dxPrev);
    return _xPrev += delta * CalculateAlpha(deltaTime, cutoff);
}

}  // namespace frame

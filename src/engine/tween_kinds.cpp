/*
 * Builds the tweens that move, resize, turn, fade, punch and shake a node, or run a bare number.
 * The public functions mostly pick a getter and a setter and pass them to Towards, Punch or Shake.
 * These give MakeTween a function that reads the starting value when it is called and returns
 * another, which sets the value for a factor. So building a node's tween fixes the goal or the
 * swing but not the start, while Number gets both ends at once. The inner functions hold a Ref to
 * the node and do nothing once it is empty.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "engine/motion.h"
#include "engine/node.h"
#include "engine/tween.h"

namespace engine {

namespace {

constexpr float Pi = 3.14159265358979f;

/// From the value that `get` reads when the step starts to the goal.
template <class Get, class Set, class Value>
Tween Towards(Ref<Node> node, Value goal, float duration, Get get, Set set) {
    return MakeTween(std::move(node), duration, [=](Node& begun) -> std::function<void(float)> {
        return [=, node = Ref<Node>(begun), from = Value((begun.*get)())](float factor) {
            if (node) (node.Get()->*set)(Lerp(from, goal, factor));
        };
    });
}

/// A swing that dies down: out to 1, back to -elasticity, and so on, ending at 0.
float Swing(float t, float duration, int vibrato, float elasticity) {
    // Exactly 0 at both ends and beyond, so a punched value lands on its start without a rounding
    // error.
    if (t <= 0 || t >= 1) return 0;
    // Vibrato 10 and duration 0.5 make 5 half waves: at t = 0.1 the sine is 1 and the result 0.9;
    // at t = 0.3 it is -1 and, with elasticity 0.5, the result is -0.35. The minimum of 2 leaves
    // room for one swing out and one back.
    float halves = std::max(2.0f, std::round(float(vibrato) * duration));
    float wave = std::sin(t * halves * Pi) * (1 - t);
    return wave < 0 ? wave * elasticity : wave;
}

template <class Get, class Set, class Value>
Tween Punch(Ref<Node> node, Value punch, float duration, int vibrato, float elasticity, Get get, Set set) {
    Tween tween = MakeTween(std::move(node), duration, [=](Node& begun) -> std::function<void(float)> {
        return [=, node = Ref<Node>(begun), from = Value((begun.*get)())](float factor) {
            if (node) (node.Get()->*set)(from + punch * Swing(factor, duration, vibrato, elasticity));
        };
    });
    // Swing spaces its half waves evenly over the factor; easing would stretch some and squeeze
    // others.
    tween.SetEase(EaseKind::Linear);
    return tween;
}

/// Jerks in directions that look random and are the same every time.
template <class Get, class Set>
Tween Shake(Ref<Node> node, float strength, float duration, int vibrato, Get get, Set set) {
    // In radians, about 137.5 degrees, so that one jerk points well away from the one before.
    constexpr float Turn = 2.4f;
    const float jerks = std::max(2.0f, std::round(float(vibrato) * duration));
    Tween tween = MakeTween(std::move(node), duration, [=](Node& begun) -> std::function<void(float)> {
        return [=, node = Ref<Node>(begun), from = Vec2((begun.*get)())](float factor) {
            if (!node) return;
            auto jerk = [=](float i) {
                // Jerks at both ends have no reach, so the shake starts and stops at `from`. With
                // strength 20 and 10 jerks, jerk 1 reaches 18 and jerk 9 only 2.
                const float reach = i <= 0 || i >= jerks ? 0 : strength * (1 - i / jerks);
                return Vec2(std::cos(i * Turn), std::sin(i * Turn)) * reach;
            };
            // With 10 jerks, factor 0.25 gives way 2.5, halfway between jerks 2 and 3. At factor 1
            // it asks for jerks 10 and 11, which are both zero.
            const float way = factor * jerks, last = std::floor(way);
            (node.Get()->*set)(from + Lerp(jerk(last), jerk(last + 1), way - last));
        };
    });
    tween.SetEase(EaseKind::Linear);
    return tween;
}

using SetVec2 = void (Node::*)(Vec2);

/// A line through points that is walked at an even speed.
class Polyline {
  public:
    explicit Polyline(Vec2 start) : _points{start}, _reached{0} {}
    void Add(Vec2 point) {
        _reached.push_back(_reached.back() + glm::distance(_points.back(), point));
        _points.push_back(point);
    }
    /// Beyond its ends the line goes straight on.
    Vec2 At(float factor) const {
        // A lone point has no stretch to walk, and the search range below would run backwards.
        if (_points.size() < 2) return _points[0];
        float way = factor * _reached.back();
        // Leaving out the first and last entries keeps i between 1 and the last index, so a way
        // beyond the ends extends the outer stretches. Stretches of 3 and 4 make _reached 0, 3, 7:
        // factor 0.5 gives way 3.5, i = 2 and an eighth of the second stretch.
        auto next = std::upper_bound(_reached.begin() + 1, _reached.end() - 1, way);
        auto i = size_t(next - _reached.begin());
        float length = _reached[i] - _reached[i - 1];
        // Equal neighbouring points make a stretch of length 0, which must not be divided by.
        return length > 0 ? Lerp(_points[i - 1], _points[i], (way - _reached[i - 1]) / length) : _points[i];
    }

  private:
    std::vector<Vec2> _points;
    // The distance walked up to the point with the same index; Add has to extend both vectors
    // together.
    std::vector<float> _reached;
};

// Runs from b to c. The slope at b is half of c - a, so neighbouring pieces join without a kink.
Vec2 OnCatmullRom(Vec2 a, Vec2 b, Vec2 c, Vec2 d, float t) {
    return 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                   (3.0f * b - a - 3.0f * c + d) * t * t * t);
}

Vec2 OnBezier(Vec2 a, Vec2 b, Vec2 c, Vec2 d, float t) {
    float u = 1 - t;
    return u * u * u * a + 3 * u * u * t * b + 3 * u * t * t * c + t * t * t * d;
}

Polyline MakePath(Vec2 start, const std::vector<Vec2>& points, PathKind kind) {
    constexpr int Pieces = 16;
    Polyline line(start);
    if (kind == PathKind::Bezier) {
        // Points come in threes: the goal first, then the two control points on the way to it. One
        // or two left over at the end are ignored.
        for (size_t i = 0; i + 2 < points.size(); i += 3) {
            for (int k = 1; k <= Pieces; ++k)
                line.Add(OnBezier(start, points[i + 1], points[i + 2], points[i], float(k) / Pieces));
            start = points[i];
        }
        return line;
    }
    // Index 0 is the start, and indices past the end repeat the last point, so the outer stretches
    // have neighbours to bend by.
    auto at = [&](size_t i) { return i == 0 ? start : points[std::min(i, points.size()) - 1]; };
    for (size_t i = 0; i < points.size(); ++i) {
        int pieces = kind == PathKind::Linear ? 1 : Pieces;
        // Stops one piece short because the exact point follows below; a Linear path adds nothing
        // here.
        for (int k = 1; k < pieces; ++k)
            line.Add(
                OnCatmullRom(at(i == 0 ? 0 : i - 1), at(i), at(i + 1), at(i + 2), float(k) / float(pieces)));
        line.Add(points[i]);
    }
    return line;
}

}  // namespace

Tween Number(float from, float to, float duration, std::function<void(float)> apply) {
    return MakeTween(duration, [=, apply = std::move(apply)]() -> std::function<void(float)> {
        return [=](float factor) { apply(Lerp(from, to, factor)); };
    });
}

Tween MoveTo(Ref<Node> node, Vec2 goal, float duration) {
    return Towards(std::move(node), goal, duration, &Node::Position, &Node::SetPosition);
}
Tween MoveWorldTo(Ref<Node> node, Vec2 goal, float duration) {
    return Towards(std::move(node), goal, duration, &Node::WorldPosition, &Node::SetWorldPosition);
}
Tween AnchoredMoveTo(Ref<Node> node, Vec2 goal, float duration) {
    return Towards(std::move(node), goal, duration, &Node::AnchoredPosition, &Node::SetAnchoredPosition);
}
Tween PivotTo(Ref<Node> node, Vec2 goal, float duration) {
    return Towards(std::move(node), goal, duration, &Node::Pivot, &Node::SetPivot);
}
Tween SizeTo(Ref<Node> node, Vec2 goal, float duration) {
    return Towards(std::move(node), goal, duration, &Node::Size, &Node::SetSize);
}
Tween ScaleTo(Ref<Node> node, Vec2 goal, float duration) {
    // The cast picks the SetScale that takes a Vec2, which the template could not choose by
    // itself.
    return Towards(std::move(node), goal, duration, &Node::Scale, SetVec2(&Node::SetScale));
}
Tween FadeTo(Ref<Node> node, float goal, float duration) {
    return Towards(std::move(node), goal, duration, &Node::Alpha, &Node::SetAlpha);
}

Tween RotateTo(Ref<Node> node, float degrees, float duration, bool shortest) {
    return MakeTween(std::move(node), duration, [=](Node& begun) -> std::function<void(float)> {
        const float from = begun.Rotation();
        // The remainder lies between -180 and 180. From 350 to 10 degrees the way is 20 instead of
        // -340, and the node ends at 370, which looks the same as 10.
        const float way = shortest ? std::remainder(degrees - from, 360.0f) : degrees - from;
        return [=, node = Ref<Node>(begun)](float factor) {
            if (node) node->SetRotation(from + way * factor);
        };
    });
}

Tween PunchScale(Ref<Node> node, Vec2 punch, float duration, int vibrato, float elasticity) {
    return Punch(std::move(node), punch, duration, vibrato, elasticity, &Node::Scale,
                 SetVec2(&Node::SetScale));
}
Tween PunchPosition(Ref<Node> node, Vec2 punch, float duration, int vibrato, float elasticity) {
    return Punch(std::move(node), punch, duration, vibrato, elasticity, &Node::Position, &Node::SetPosition);
}
Tween PunchRotation(Ref<Node> node, float degrees, float duration, int vibrato, float elasticity) {
    return Punch(std::move(node), degrees, duration, vibrato, elasticity, &Node::Rotation,
                 &Node::SetRotation);
}

Tween ShakePosition(Ref<Node> node, float strength, float duration, int vibrato) {
    return Shake(std::move(node), strength, duration, vibrato, &Node::Position, &Node::SetPosition);
}
Tween ShakeScale(Ref<Node> node, float strength, float duration, int vibrato) {
    return Shake(std::move(node), strength, duration, vibrato, &Node::Scale, SetVec2(&Node::SetScale));
}

Tween MovePath(Ref<Node> node, std::vector<Vec2> worldPoints, float duration, PathKind kind) {
    // The path is built when the step begins, since its first point is the node's world position
    // at that moment.
    return MakeTween(std::move(node), duration,
                     [=, points = std::move(worldPoints)](Node& begun) -> std::function<void(float)> {
                         return [node = Ref<Node>(begun),
                                 path = MakePath(begun.WorldPosition(), points, kind)](float factor) {
                             if (node) node->SetWorldPosition(path.At(factor));
                         };
                     });
}

}  // namespace engine

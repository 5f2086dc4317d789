#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/ease.h"
#include "engine/math.h"
#include "engine/ref.h"
#include "engine/routine.h"

namespace engine {

class Node;

enum class LoopKind { Restart, Yoyo, Incremental };

namespace detail {
struct Motion;
}

/// A running tween or sequence. Every call is allowed at any time, from the tween's own callbacks too, and
/// does nothing once it has ended.
class TweenHandle {
  public:
    TweenHandle() = default;
    explicit TweenHandle(std::weak_ptr<detail::Motion> motion) : _motion(std::move(motion)) {}
    bool IsPlaying() const;
    /// It can still be played: neither killed nor, unless SetAutoKill(false) keeps it, completed.
    bool IsAlive() const;
    /// It has reached its end, killed since or not.
    bool IsOver() const;
    /// Stops where it stands: no completion, but the kill callback.
    void Kill();
    /// Jumps to the end and completes; an endless one is only killed. Without callbacks those inside a
    /// sequence are left out, never its own.
    void Complete(bool withCallbacks = true);
    void Pause();
    void Resume();
    /// 1 as described, 2 twice as fast, 0 stands still.
    void SetSpeed(float speed);
    /// Another goal, reached with the same ease at the same moment, without a jump now. For tweens of one
    /// value: places, sizes, scales, alpha, rotation and numbers; the latter three take x.
    void ChangeGoal(Vec2 goal);
    /// Begins again, delay included, from the start values of its first run.
    void Restart();
    /// Back to the start values, and waits there.
    void Rewind();
    void PlayForward();
    /// Plays towards the start, where it completes; a fresh one begins at its end. The callbacks inside a
    /// sequence come in reverse order.
    void PlayBackwards();

  private:
    std::weak_ptr<detail::Motion> _motion;
};

/// For routines: goes on when the tween has completed or was killed.
inline detail::WaitAwaiter operator co_await(const TweenHandle& tween) {
    return Until([tween] { return tween.IsOver(); });
}

/// Something that changes over time, described first and then played:
///
///     MoveTo(sticker, target, 0.3f).SetEase(EaseKind::OutBack).OnComplete([this] { Land(); }).Play();
///
/// Start values are read when the step starts, not when it is described. The kill callback comes exactly
/// once, after a normal completion too. A tween made for a node ends with that node; so does a sequence whose
/// tweens are all made for one node. Others whose callbacks use an object need Link.
class [[nodiscard]] Tween {
  public:
    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    /// -1 repeats for ever.
    Tween& SetLoops(int count, LoopKind kind = LoopKind::Restart);
    /// Real time instead of game time.
    Tween& SetUnscaled(bool unscaled = true);
    Tween& OnStart(std::function<void()> callback);
    Tween& OnUpdate(std::function<void()> callback);
    Tween& OnStepComplete(std::function<void()> callback);
    Tween& OnComplete(std::function<void()> callback);
    Tween& OnKill(std::function<void()> callback);
    /// Ends with the node; with whenDisabled also when it becomes inactive.
    Tween& Link(Ref<Node> node, bool whenDisabled = false);
    /// False: once completed it waits to be played again, until it is killed.
    Tween& SetAutoKill(bool autoKill);
    /// What KillTweens(target) finds it by; node tweens have their node as target.
    Tween& SetTarget(const void* target);

    float Duration() const;
    TweenHandle Play(std::source_location place = std::source_location::current());

  protected:
    friend class Sequence;
    friend struct detail::Motion;
    explicit Tween(std::shared_ptr<detail::Motion> motion) : _motion(std::move(motion)) {}
    std::shared_ptr<detail::Motion> _motion;
};

/// Tweens one after another and side by side. The step under way keeps its own ease, delay and loops; an
/// endless one inside a sequence counts as played once.
class [[nodiscard]] Sequence : public Tween {
  public:
    Sequence();
    Sequence& Append(Tween tween);
    /// At the same time as what was appended last.
    Sequence& Join(Tween tween);
    Sequence& Insert(float seconds, Tween tween);
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(std::function<void()> callback);
    Sequence& InsertCallback(float seconds, std::function<void()> callback);
};

/// The root of all factories: `begin` runs when the step starts, reads the start values and answers the
/// function that is called with the eased, unclamped factor.
Tween MakeTween(float duration, std::function<std::function<void(float)>()> begin);
/// The same, made for a node: `begin` is called with it, and is not when the node is gone.
Tween MakeTween(Ref<Node> node, float duration, std::function<std::function<void(float)>(Node&)> begin);
/// Any number, from start to end.
Tween Number(float from, float to, float duration, std::function<void(float)> apply);

Tween MoveTo(Ref<Node> node, Vec2 localPosition, float duration);
Tween MoveWorldTo(Ref<Node> node, Vec2 worldPosition, float duration);
Tween AnchoredMoveTo(Ref<Node> node, Vec2 anchoredPosition, float duration);
Tween PivotTo(Ref<Node> node, Vec2 pivot, float duration);
Tween SizeTo(Ref<Node> node, Vec2 size, float duration);
Tween ScaleTo(Ref<Node> node, Vec2 scale, float duration);
inline Tween ScaleTo(Ref<Node> node, float scale, float duration) {
    return ScaleTo(std::move(node), Vec2(scale), duration);
}
/// Degrees. The shortest way round when `shortest`, else as many turns as the number says.
Tween RotateTo(Ref<Node> node, float degrees, float duration, bool shortest = true);
/// The group's alpha of the node.
Tween FadeTo(Ref<Node> node, float alpha, float duration);
/// The colour and the fill of the node's first visual.
Tween ColorTo(Ref<Node> node, Color color, float duration);
Tween FillTo(Ref<Node> node, float fill, float duration);
/// Swings around the present value and comes back.
Tween PunchScale(Ref<Node> node, Vec2 punch, float duration, int vibrato = 10, float elasticity = 1);
Tween PunchPosition(Ref<Node> node, Vec2 punch, float duration, int vibrato = 10, float elasticity = 1);
Tween PunchRotation(Ref<Node> node, float degrees, float duration, int vibrato = 10, float elasticity = 1);
/// Jerks away from the present value to all sides, less and less, and comes back.
Tween ShakePosition(Ref<Node> node, float strength, float duration, int vibrato = 10);
Tween ShakeScale(Ref<Node> node, float strength, float duration, int vibrato = 10);
enum class PathKind { Linear, CatmullRom, Bezier };
/// Through world points at an even speed. Bezier takes triples: the point, the control that the curve leaves
/// the point before with, and the one it arrives with.
Tween MovePath(Ref<Node> node, std::vector<Vec2> worldPoints, float duration,
               PathKind kind = PathKind::CatmullRom);

/// By target. Kill leaves everything where it stands; complete jumps to the end.
void KillTweens(const void* target);
void CompleteTweens(const void* target);
bool IsTweening(const void* target);

/// The engine's loop calls these.
namespace Tweens {
void Step(float delta, float unscaledDelta);
/// A node was destroyed or became inactive.
void NodeEnded(const Node& node, bool destroyed);
int Count();
void Reset();
}  // namespace Tweens

}  // namespace engine

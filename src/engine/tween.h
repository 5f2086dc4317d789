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
    /// Whether the tween can still be played. It can't after Kill, nor once completed unless
    /// SetAutoKill(false) keeps it.
    bool IsAlive() const;
    /// Whether it has reached its end or was killed.
    bool IsOver() const;
    /// Stops the tween where it is. The kill callback comes, the completion doesn't.
    void Kill();
    /// Jumps to the end and completes; an endless tween is only killed. `withCallbacks` concerns the
    /// callbacks inside a sequence; its own always come.
    void Complete(bool withCallbacks = true);
    void Pause();
    void Resume();
    /// Begins again, delay included, from the start values of its first run.
    void Restart();
    /// Goes back to the start values and waits there.
    void Rewind();
    void PlayForward();
    /// Plays towards the start and completes there. A tween that has not begun starts from its end. The
    /// callbacks inside a sequence come in reverse order.
    void PlayBackwards();

  private:
    std::weak_ptr<detail::Motion> _motion;
};

/// A routine waits until the tween has completed or was killed.
inline detail::WaitAwaiter operator co_await(const TweenHandle& tween) {
    return Until([tween] { return tween.IsOver(); });
}

/// Something that changes over time, described first and then played:
///
///     MoveTo(sticker, target, 0.3f).SetEase(EaseKind::OutBack).OnComplete([this] { Land(); }).Play();
///
/// Start values are read when the step starts, not when it is described. The kill callback comes exactly
/// once, also after a normal completion. A tween made for a node ends with that node; so does a sequence
/// whose tweens are all made for one node. Any other tween whose callbacks use an object needs Link.
class [[nodiscard]] Tween {
  public:
    Tween& SetEase(Ease ease);
    Tween& SetDelay(float seconds);
    /// -1 repeats for ever.
    Tween& SetLoops(int count, LoopKind kind = LoopKind::Restart);
    /// Runs in real time instead of game time.
    Tween& SetUnscaled(bool unscaled = true);
    Tween& OnStart(std::function<void()> callback);
    Tween& OnUpdate(std::function<void()> callback);
    Tween& OnComplete(std::function<void()> callback);
    Tween& OnKill(std::function<void()> callback);
    /// Ends with the node; with whenDisabled also when it becomes inactive.
    Tween& Link(Ref<Node> node, bool whenDisabled = false);
    /// False: once completed it waits to be played again, until it is killed.
    Tween& SetAutoKill(bool autoKill);
    /// KillTweens(target) finds the tween by this. Without a call, the target of a node's tween is the node.
    Tween& SetTarget(const void* target);

    float Duration() const;
    TweenHandle Play(std::source_location place = std::source_location::current());

  protected:
    friend class Sequence;
    friend struct detail::Motion;
    explicit Tween(std::shared_ptr<detail::Motion> motion) : _motion(std::move(motion)) {}
    std::shared_ptr<detail::Motion> _motion;
};

/// Plays tweens one after another and side by side. Each keeps its own ease, delay and loops; an endless one
/// inside a sequence plays once.
class [[nodiscard]] Sequence : public Tween {
  public:
    Sequence();
    Sequence& Append(Tween tween);
    /// Starts together with what was appended last.
    Sequence& Join(Tween tween);
    Sequence& Insert(float seconds, Tween tween);
    Sequence& AppendInterval(float seconds);
    Sequence& AppendCallback(std::function<void()> callback);
    Sequence& InsertCallback(float seconds, std::function<void()> callback);
};

/// All other factories use this one. `begin` runs when the step starts: it reads the start values and returns
/// the function that is called with the eased, unclamped factor.
Tween MakeTween(float duration, std::function<std::function<void(float)>()> begin);
/// The same for a tween of a node: `begin` gets the node, and is not called when the node is gone.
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
/// Turns to this angle, the shortest way or, when `shortest` is false, with as many full turns as the number
/// says.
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
/// Moves through world points at an even speed. Bezier takes triples: the next point, the control point for
/// leaving the last one, and the control point for arriving.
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

#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/ease.h"
#include "engine/math.h"
#include "engine/ref.h"
#include "engine/tween.h"

namespace engine::detail {

/// Which callbacks a move along the time raises.
enum class Voice { All, OwnOnly, None };

/// What a Tween describes and a TweenHandle steers: one value that changes, or a sequence of steps. Its time
/// runs from 0 over the delay and all rounds to Length(), forward or backward. Steps are passed in order,
/// however long a frame is. Flags tell which steps were passed. They are set before the step's callback runs,
/// so a callback may move, restart or end the whole motion.
struct Motion : std::enable_shared_from_this<Motion> {
    struct Step {
        double at;
        std::shared_ptr<Motion> motion;
        std::function<void()> callback;
        bool passed = false;
    };
    /// One move along the time of a motion and its steps. It breaks off when a callback has steered the whole
    /// motion elsewhere.
    struct Journey {
        Motion& whole;
        Voice voice;
        uint32_t turn = whole.turn;
        bool Broken() const { return whole.turn != turn; }
    };
    enum class Where { Before, Inside, After };

    // The description.
    double duration = 0;
    float delay = 0;
    int loops = 1;
    LoopKind loopKind = LoopKind::Restart;
    Ease ease;
    bool isSequence = false, eased = false, nested = false, unscaled = false, autoKill = true;
    std::function<std::function<void(float)>()> begin;
    std::function<void()> onStart, onUpdate, onComplete, onKill;
    const void* target = nullptr;
    /// The node that the motion was made for, and the one it was linked to. The flags stay when the nodes are
    /// gone.
    Ref<Node> maker, link;
    bool made = false, linked = false, linkedWhileActive = false;
    std::vector<Step> steps;    ///< In the order of their time.
    std::vector<double> edges;  ///< The times at which a step begins or ends.
    double lastAt = 0;
    std::source_location place;  ///< The code that played it.

    // The present state.
    std::function<void(float)> apply;
    double time = 0;
    double inner = 0;  ///< The time inside a sequence's round.
    int round = 0;
    int passes = 0;  ///< The finished rounds of an incremental sequence around this motion.
    Where where = Where::Before;
    bool started = false, begun = false, edgePending = true;

    // Only used in the outermost motion, the one that is played.
    const void* keys[3] = {};  ///< The motion is found by its target and its nodes.
    uint32_t turn = 0;
    uint64_t seen = 0;
    bool played = false, playing = false, backwards = false, completing = false, ended = false;

    /// Rounds too short to be seen are played once: no frame could ever catch up with them.
    bool IsEndless() const { return loops < 0 && !nested && duration >= 0.001; }
    int Rounds() const { return loops < 0 ? 1 : loops; }
    double Length() const { return delay + Rounds() * duration; }

    void AddStep(double at, std::shared_ptr<Motion> motion, std::function<void()> callback);
    void Forward(const Journey& journey, double to);
    void Backward(const Journey& journey, double to);
    void Killed(const std::source_location& playedIn);
    /// A callback has paused the motion in the middle of a frame: later it goes on from that callback, not
    /// from the frame's end.
    void StandWherePaused();

    static const std::shared_ptr<Motion>& Of(const Tween& tween) { return tween._motion; }
    static Tween Describe(std::shared_ptr<Motion> motion) { return Tween(std::move(motion)); }
    /// Makes the node report its end. False when the node is already ending.
    static bool Watch(Node& node);

  private:
    void Call(const Journey& journey, const std::function<void()>& callback) const;
    void Begin(const Journey& journey);
    void Show(const Journey& journey, double inRound, bool forward);
    void MoveSteps(const Journey& journey, double to, bool forward);
    void PassEdge(const Journey& journey, double edge, bool forward);
    void SetRound(int newRound);
    void SetPasses(int newPasses);
    float EndFactor() const;
    bool IsMirrored() const { return loopKind == LoopKind::Yoyo && round % 2 == 1; }
};

}  // namespace engine::detail

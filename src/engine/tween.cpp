/*
 * Runs tweens from their description to their end. Tween and Sequence fill in a Motion, and Play
 * enters it in a list that Step walks each frame and in an index by target, maker and linked node.
 * Step moves a playing motion through Advance, which hands it to Finish at its end. Finish,
 * handles and node events all end motions through End. Callbacks may call back into nearly all of
 * this, so a motion's turn counter is raised when something intervenes, and the code that was
 * under way can notice it.
 */
#include "engine/tween.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "engine/log.h"
#include "engine/motion.h"
#include "engine/node.h"

namespace engine {

using detail::Motion;
using detail::Voice;

// False for a node that is already ending. Play then ends the motion at once.
bool Motion::Watch(Node& node) {
    node._tweened = true;
    return !node._ending;
}

namespace {

// Keeps the motions alive. Ended ones stay until the close of Step.
std::vector<std::shared_ptr<Motion>> all;
// Holds plain pointers, which End takes out before the list above lets go of the motion. The keys
// are only compared, not followed.
std::unordered_map<const void*, std::vector<Motion*>> byKey;
// Numbers the walks of EachWith. Motion::seen holds the last number that touched a motion.
uint64_t passes = 0;
int alive = 0;

void Remember(Motion& motion) {
    const void* keys[] = {motion.target, motion.maker.Get(), motion.link.Get()};
    for (int i = 0; i < 3; ++i) {
        // Target, maker and link are often the same node. The motion is then entered once, under
        // the first of them.
        if (!keys[i] || std::find(keys, keys + i, keys[i]) != keys + i) continue;
        motion.keys[i] = keys[i];
        byKey[keys[i]].push_back(&motion);
    }
}

void Forget(Motion& motion) {
    // Uses the keys stored by Remember, because the target or a reference may have changed since.
    for (const void* key : motion.keys) {
        if (!key) continue;
        auto found = byKey.find(key);
        std::erase(found->second, &motion);
        if (found->second.empty()) byKey.erase(found);
    }
}

void End(Motion& motion) {
    // Set before anything else, so that a call from inside Killed finds the motion ended and
    // returns. Killed comes last, when count and index are already right.
    if (std::exchange(motion.ended, true)) return;
    ++motion.turn;
    motion.playing = false;
    --alive;
    Forget(motion);
    motion.Killed(motion.place);
}

/// Calls the function once for each motion that fits. The function may end and start others.
template <class Fits, class Call>
void EachWith(const void* key, Fits fits, Call call) {
    uint64_t pass = ++passes;
    for (;;) {
        // Looked up anew each time, since the call may have removed the list or added to it. In
        // walk 7, motions with seen below 7 are still due; one started during the walk gets 8 or
        // more and is left out.
        auto found = byKey.find(key);
        if (found == byKey.end()) return;
        auto& list = found->second;
        auto next =
            std::find_if(list.begin(), list.end(), [&](Motion* m) { return m->seen < pass && fits(*m); });
        if (next == list.end()) return;
        (*next)->seen = pass;
        // The shared pointer keeps the motion alive until the call returns.
        call(*(*next)->shared_from_this());
    }
}

void Finish(Motion& motion) {
    // Cleared before the callback, so that a restart from inside it isn't undone afterwards.
    motion.playing = false;
    uint32_t turn = motion.turn;
    if (motion.backwards) {
        if (motion.onComplete) log::Guard("Callback of a tween", motion.onComplete, motion.place);
        // The callback has ended, paused or restarted the motion. What follows belongs to the old
        // run and must not end the new one.
        if (motion.turn != turn) return;
    }
    if (motion.autoKill) End(motion);
}

void Advance(Motion& motion, double seconds) {
    Motion::Journey journey{motion, Voice::All};
    if (motion.backwards) {
        motion.Backward(journey, std::max(0.0, motion.time - seconds));
        if (!journey.Broken() && motion.where == Motion::Where::Before) Finish(motion);
    } else {
        double length = motion.IsEndless() ? std::numeric_limits<double>::infinity() : motion.Length();
        // Time stops at the length: at 1.9 of 2 seconds, a step of 0.3 leads to 2. An endless
        // motion has no such bound.
        motion.Forward(journey, std::min(length, motion.time + seconds));
        if (!journey.Broken() && motion.where == Motion::Where::After) Finish(motion);
    }
    if (journey.Broken() && !motion.playing) motion.StandWherePaused();
}

void Complete(Motion& motion, bool withCallbacks) {
    // The second flag stops a callback on the way to the end from completing the motion again.
    if (motion.ended || motion.completing) return;
    if (motion.IsEndless()) return End(motion);
    // Breaks off a step of this motion that may be calling this from one of its callbacks.
    ++motion.turn;
    motion.completing = true;
    motion.backwards = false;
    Motion::Journey journey{motion, withCallbacks ? Voice::All : Voice::OwnOnly};
    motion.Forward(journey, motion.Length());
    motion.completing = false;
    if (!journey.Broken()) Finish(motion);
}

void Rewind(Motion& motion) {
    ++motion.turn;
    motion.completing = false;
    // Travels back without callbacks. Whether the motion then plays is left to the caller: Restart
    // starts it, the handle's Rewind stops it.
    motion.Backward({motion, Voice::None}, 0);
    motion.time = 0;
    motion.backwards = false;
}

}  // namespace

// Handles

bool TweenHandle::IsPlaying() const {
    auto motion = _motion.lock();
    return motion && motion->playing;
}

bool TweenHandle::IsAlive() const {
    auto motion = _motion.lock();
    return motion && !motion->ended;
}

bool TweenHandle::IsOver() const {
    auto motion = _motion.lock();
    // A motion that no longer exists counts as over, so that a routine waiting for it goes on.
    if (!motion || motion->ended) return true;
    // One kept by SetAutoKill(false) is over when it rests at the end it was heading for. Paused
    // halfway, it isn't.
    return !motion->playing &&
           motion->where == (motion->backwards ? Motion::Where::Before : Motion::Where::After);
}

void TweenHandle::Kill() {
    if (auto motion = _motion.lock()) End(*motion);
}

void TweenHandle::Complete(bool withCallbacks) {
    if (auto motion = _motion.lock()) engine::Complete(*motion, withCallbacks);
}

void TweenHandle::Pause() {
    auto motion = _motion.lock();
    // Pausing twice raises the turn only once.
    if (!motion || !std::exchange(motion->playing, false)) return;
    ++motion->turn;
}

void TweenHandle::Resume() {
    auto motion = _motion.lock();
    if (!motion || motion->ended) return;
    // Stays still if there is nothing left to play in the present direction.
    motion->playing = motion->where != (motion->backwards ? Motion::Where::Before : Motion::Where::After);
}

void TweenHandle::Restart() {
    auto motion = _motion.lock();
    if (!motion || motion->ended) return;
    engine::Rewind(*motion);
    motion->playing = true;
}

void TweenHandle::Rewind() {
    auto motion = _motion.lock();
    if (!motion || motion->ended) return;
    engine::Rewind(*motion);
    motion->playing = false;
}

void TweenHandle::PlayForward() {
    auto motion = _motion.lock();
    if (!motion || motion->ended) return;
    // Only a change of direction breaks off a step under way.
    if (motion->backwards) ++motion->turn;
    motion->backwards = false;
    Resume();
}

void TweenHandle::PlayBackwards() {
    auto motion = _motion.lock();
    if (!motion || motion->ended || (motion->backwards && motion->playing)) return;
    ++motion->turn;
    if (motion->where == Motion::Where::Before) {
        // An endless motion plays back from the end of its first round.
        double end = motion->IsEndless() ? motion->delay + motion->duration : motion->Length();
        motion->Forward({*motion, Voice::None}, end);
    }
    motion->backwards = true;
    motion->playing = true;
}

// Description

Tween& Tween::SetEase(Ease ease) {
    _motion->ease = std::move(ease);
    _motion->eased = true;
    return *this;
}
Tween& Tween::SetDelay(float seconds) {
    _motion->delay = std::max(0.0f, seconds);
    return *this;
}
Tween& Tween::SetLoops(int count, LoopKind kind) {
    // Any negative count becomes -1, endless, and 0 becomes a single round.
    _motion->loops = count < 0 ? -1 : std::max(1, count);
    _motion->loopKind = kind;
    return *this;
}
Tween& Tween::SetUnscaled(bool unscaled) {
    _motion->unscaled = unscaled;
    return *this;
}
Tween& Tween::SetAutoKill(bool autoKill) {
    _motion->autoKill = autoKill;
    return *this;
}
Tween& Tween::OnStart(std::function<void()> callback) {
    _motion->onStart = std::move(callback);
    return *this;
}
Tween& Tween::OnUpdate(std::function<void()> callback) {
    _motion->onUpdate = std::move(callback);
    return *this;
}
Tween& Tween::OnComplete(std::function<void()> callback) {
    _motion->onComplete = std::move(callback);
    return *this;
}
Tween& Tween::OnKill(std::function<void()> callback) {
    _motion->onKill = std::move(callback);
    return *this;
}
Tween& Tween::Link(Ref<Node> node, bool whenDisabled) {
    _motion->link = std::move(node);
    // Tells a motion that was never linked from one whose node is gone. Play ends the latter at
    // once.
    _motion->linked = true;
    _motion->linkedWhileActive = whenDisabled;
    return *this;
}
Tween& Tween::SetTarget(const void* target) {
    _motion->target = target;
    return *this;
}

float Tween::Duration() const {
    return float(_motion->duration);
}

TweenHandle Tween::Play(std::source_location place) {
    Motion& motion = *_motion;
    motion.place = place;
    TweenHandle handle(_motion);
    if (motion.nested) log::Error("A tween inside a sequence can't be played by itself");
    // A second Play returns a handle to the same motion without entering it again.
    if (motion.nested || std::exchange(motion.played, true)) return handle;
    if (!motion.target) motion.target = motion.maker.Get();
    Remember(motion);
    // Hides the new motion from walks of EachWith that are under way.
    motion.seen = ++passes;
    motion.playing = true;
    ++alive;
    all.push_back(_motion);
    // Checked after the motion is entered, because End takes it out of the index and the count
    // again. A motion whose node is already gone thus ends in the usual way, without a first step.
    bool lives = (!motion.made || (motion.maker && Motion::Watch(*motion.maker))) &&
                 (!motion.linked || (motion.link && Motion::Watch(*motion.link)));
    if (!lives) End(motion);
    return handle;
}

namespace {

std::shared_ptr<Motion> EmptySequence() {
    auto motion = std::make_shared<Motion>();
    motion->isSequence = true;
    return motion;
}

void AddTween(Motion& sequence, double at, const std::shared_ptr<Motion>& step) {
    // A sequence belongs to a node as long as all its tweens are made for that node.
    auto isTween = [](const Motion::Step& other) { return other.motion != nullptr; };
    // Asked before the new step is added, so it is true only for the first tween; callbacks don't
    // count. Two tweens of node A give the sequence to A. One of node B then leaves it without a
    // node, and a further one of A doesn't change that.
    if (std::none_of(sequence.steps.begin(), sequence.steps.end(), isTween)) {
        sequence.maker = step->maker;
        sequence.made = step->made;
    } else if (sequence.made && !(step->made && sequence.maker == step->maker)) {
        sequence.maker = nullptr;
        sequence.made = false;
    }
    sequence.AddStep(at, step, {});
}

}  // namespace

Sequence::Sequence() : Tween(EmptySequence()) {}

Sequence& Sequence::Append(Tween tween) {
    AddTween(*_motion, _motion->duration, Motion::Of(tween));
    return *this;
}
Sequence& Sequence::Join(Tween tween) {
    AddTween(*_motion, _motion->lastAt, Motion::Of(tween));
    return *this;
}
Sequence& Sequence::Insert(float seconds, Tween tween) {
    AddTween(*_motion, seconds, Motion::Of(tween));
    return *this;
}
Sequence& Sequence::AppendInterval(float seconds) {
    // A Join after the interval starts together with it. At a length of 2, an interval of 0.5
    // makes Join start at 2 and Append at 2.5.
    _motion->lastAt = _motion->duration;
    _motion->duration += std::max(0.0f, seconds);
    return *this;
}
Sequence& Sequence::AppendCallback(std::function<void()> callback) {
    _motion->AddStep(_motion->duration, nullptr, std::move(callback));
    return *this;
}
Sequence& Sequence::InsertCallback(float seconds, std::function<void()> callback) {
    _motion->AddStep(seconds, nullptr, std::move(callback));
    return *this;
}

Tween MakeTween(float duration, std::function<std::function<void(float)>()> begin) {
    auto motion = std::make_shared<Motion>();
    motion->duration = std::max(0.0f, duration);
    motion->begin = std::move(begin);
    return Motion::Describe(std::move(motion));
}

Tween MakeTween(Ref<Node> node, float duration, std::function<std::function<void(float)>(Node&)> begin) {
    // Holds its own copy of the reference and checks it when the step starts, as the node may be
    // gone by then.
    Tween tween = MakeTween(duration, [node, begin = std::move(begin)]() -> std::function<void(float)> {
        if (!node) return nullptr;
        return begin(*node);
    });
    Motion& motion = *Motion::Of(tween);
    motion.maker = std::move(node);
    motion.made = true;
    return tween;
}

// By target

void KillTweens(const void* target) {
    // The index also lists motions under their maker and link, so the target is compared again. A
    // node's tween with another target set isn't found by its node.
    EachWith(
        target, [&](const Motion& motion) { return motion.target == target; }, End);
}

void CompleteTweens(const void* target) {
    EachWith(
        target, [&](const Motion& motion) { return motion.target == target; },
        [](Motion& motion) { Complete(motion, true); });
}

bool IsTweening(const void* target) {
    auto found = byKey.find(target);
    if (found == byKey.end()) return false;
    auto& list = found->second;
    // A paused tween doesn't count.
    return std::any_of(list.begin(), list.end(),
                       [&](Motion* m) { return m->target == target && m->playing; });
}

namespace Tweens {

void Step(float delta, float unscaledDelta) {
    // Tweens that are started meanwhile begin with the next frame.
    for (size_t i = 0, count = all.size(); i < count; ++i) {
        // Reached by index, because a callback that plays a tween can make the list move its
        // storage. The motion itself stays where it is.
        Motion& motion = *all[i];
        if (motion.playing) Advance(motion, motion.unscaled ? unscaledDelta : delta);
    }
    // The only place where single motions leave the list, so that no index shifts during the loop.
    std::erase_if(all, [](const auto& motion) { return motion->ended; });
}

void NodeEnded(const Node& node, bool destroyed) {
    // A destroyed node ends what was made for it or linked to it. One that only became inactive
    // ends just the links that asked for this.
    auto endsNow = [&](const Motion& motion) {
        return (destroyed && motion.maker == &node) ||
               (motion.link == &node && (destroyed || motion.linkedWhileActive));
    };
    EachWith(&node, endsNow, End);
}

int Count() {
    // Includes paused motions and completed ones that wait to be played again.
    return alive;
}

void Reset() {
    // Drops the motions without going through End.
    all.clear();
    byKey.clear();
    alive = 0;
}

}  // namespace Tweens

}  // namespace engine

#include "engine/motion.h"

#include <algorithm>

#include "engine/log.h"

namespace engine::detail {

void Motion::AddStep(double at, std::shared_ptr<Motion> motion, std::function<void()> callback) {
    if (played || (motion && (motion->played || motion->nested))) {
        log::Error("A sequence takes only fresh tweens, and none once it is played");
        return;
    }
    at = std::max(at, 0.0);
    double end = at;
    if (motion) {
        motion->nested = true;
        end += motion->Length();
    }
    for (double edge : {at, end}) {
        auto place = std::lower_bound(edges.begin(), edges.end(), edge);
        if (place == edges.end() || *place != edge) edges.insert(place, edge);
    }
    auto later = [](double time, const Step& step) { return time < step.at; };
    steps.insert(std::upper_bound(steps.begin(), steps.end(), at, later),
                 Step{at, std::move(motion), std::move(callback)});
    duration = std::max(duration, end);
    lastAt = at;
}

void Motion::Call(const Journey& journey, const std::function<void()>& callback) const {
    if (!callback || journey.voice == Voice::None) return;
    if (journey.voice == Voice::OwnOnly && this != &journey.whole) return;
    log::Guard("Callback of a tween", callback, journey.whole.place);
}

void Motion::Begin(const Journey& journey) {
    if (!started && journey.voice != Voice::None) {
        started = true;
        Call(journey, onStart);
        if (journey.Broken()) return;
    }
    if (begun) return;
    begun = true;
    if (begin)
        log::Guard(
            "Start of a tween", [&] { apply = begin(); }, journey.whole.place);
}

void Motion::Forward(const Journey& journey, double to) {
    if (where == Where::After) return;
    where = Where::Inside;
    time = to;
    if (to < delay) return;
    Begin(journey);
    if (journey.Broken()) return;
    bool endless = IsEndless();
    if (journey.voice == Voice::None && !endless && to >= Length()) {
        // This journey raises no callbacks, so the rounds in between can be skipped.
        SetRound(Rounds() - 1);
        Show(journey, duration, true);
        where = Where::After;
        return;
    }
    for (;;) {
        bool last = !endless && round == Rounds() - 1;
        bool reachesEnd = to >= delay + (round + 1) * duration;
        Show(journey, reachesEnd ? duration : to - delay - round * duration, true);
        if (journey.Broken()) return;
        if (last || !reachesEnd) {
            Call(journey, onUpdate);
            if (journey.Broken() || !reachesEnd) return;
        }
        if (last) {
            where = Where::After;
            playing = false;
            return Call(journey, onComplete);
        }
        if (isSequence && loopKind != LoopKind::Yoyo) MoveSteps({journey.whole, Voice::None}, 0, false);
        SetRound(round + 1);
    }
}

void Motion::Backward(const Journey& journey, double to) {
    if (where == Where::Before) return;
    where = Where::Inside;
    time = to;
    if (journey.voice == Voice::None && to <= 0) SetRound(0);
    for (;;) {
        double start = delay + round * duration;
        bool reachesStart = to <= start;
        Show(journey, reachesStart ? 0 : to - start, false);
        if (journey.Broken()) return;
        if (!reachesStart || round == 0) break;
        if (isSequence && loopKind != LoopKind::Yoyo) MoveSteps({journey.whole, Voice::None}, duration, true);
        SetRound(round - 1);
    }
    if (to <= 0) where = Where::Before;
    Call(journey, onUpdate);
}

/// Shows the state at a time inside the present round.
void Motion::Show(const Journey& journey, double inRound, bool forward) {
    bool mirrored = IsMirrored();
    if (mirrored) inRound = duration - inRound;
    bool towardsEnd = forward != mirrored;
    double progress = duration > 0 ? inRound / duration : towardsEnd ? 1 : 0;
    if (isSequence) {
        if (eased && progress > 0 && progress < 1) inRound = ease(float(progress)) * duration;
        return MoveSteps(journey, std::clamp(inRound, 0.0, duration), towardsEnd);
    }
    if (!apply) return;
    float factor = ease(float(progress)) + float(passes) * EndFactor();
    if (loopKind == LoopKind::Incremental) factor += float(round);
    log::Guard(
        "Step of a tween", [&] { apply(factor); }, journey.whole.place);
}

void Motion::MoveSteps(const Journey& journey, double to, bool forward) {
    if (to != inner) forward = to > inner;
    if (journey.voice == Voice::None) {
        inner = to;
        PassEdge(journey, to, forward);
        edgePending = true;
        return;
    }
    // Go edge by edge, so that a long frame passes all steps in order.
    if (edgePending) {
        PassEdge(journey, inner, forward);
        if (journey.Broken()) return;
        edgePending = false;
    }
    while (inner != to) {
        double edge = to;
        if (forward) {
            auto next = std::upper_bound(edges.begin(), edges.end(), inner);
            if (next != edges.end()) edge = std::min(to, *next);
        } else {
            auto next = std::lower_bound(edges.begin(), edges.end(), inner);
            if (next != edges.begin()) edge = std::max(to, *std::prev(next));
        }
        inner = edge;
        edgePending = true;
        PassEdge(journey, edge, forward);
        if (journey.Broken()) return;
        edgePending = false;
    }
    // Whichever way the sequence goes on from an end, the steps at that end come first.
    edgePending = inner == 0 || inner == duration;
}

void Motion::PassEdge(const Journey& journey, double edge, bool forward) {
    for (size_t i = 0; i < steps.size() && !journey.Broken(); ++i) {
        Step& step = steps[forward ? i : steps.size() - 1 - i];
        if (forward && step.at > edge) break;
        if (step.motion) {
            double length = step.motion->Length();
            if (forward)
                step.motion->Forward(journey, std::min(edge - step.at, length));
            else if (edge < step.at + length || edge <= step.at)
                step.motion->Backward(journey, std::max(edge - step.at, 0.0));
        } else if (step.passed != forward && (forward || edge <= step.at)) {
            step.passed = forward;
            if (journey.voice == Voice::All)
                log::Guard("Callback of a sequence", step.callback, journey.whole.place);
        }
    }
}

void Motion::SetRound(int newRound) {
    round = newRound;
    if (isSequence && loopKind == LoopKind::Incremental) SetPasses(passes);
}

void Motion::SetPasses(int newPasses) {
    passes = newPasses;
    int ofSteps = loopKind == LoopKind::Incremental ? passes * Rounds() + round : passes;
    for (Step& step : steps)
        if (step.motion) step.motion->SetPasses(ofSteps);
}

/// How far one whole run takes the value, in factors.
float Motion::EndFactor() const {
    if (loopKind == LoopKind::Incremental) return float(Rounds());
    return loopKind == LoopKind::Yoyo && Rounds() % 2 == 0 ? 0 : 1;
}

void Motion::StandWherePaused() {
    if (!isSequence || eased || where != Where::Inside || time < delay) return;
    time = delay + round * duration + (IsMirrored() ? duration - inner : inner);
}

void Motion::Killed(const std::source_location& playedIn) {
    for (Step& step : steps)
        if (step.motion) step.motion->Killed(playedIn);
    if (auto callback = std::exchange(onKill, nullptr))
        log::Guard("Kill callback of a tween", callback, playedIn);
}

}  // namespace engine::detail

/*
 * Runs coroutines over many frames from one list. Run takes a routine to its first wait at once;
 * later StepFrame checks the waits, and StepEndOfFrame wakes those that wait for the end of the
 * frame. Resume continues the coroutines, with current naming the state that Suspend and
 * ContinueWith act on. End marks a routine as over and queues its waiters, but its frame is
 * destroyed only once none of its code is on the stack.
 */
#include "engine/routine.h"

#include <vector>

#include "engine/log.h"
#include "engine/node.h"
#include "engine/time.h"

namespace engine {

namespace detail {

/// One started routine: its outermost function, the place where it goes on, and its present wait.
struct RoutineState : std::enable_shared_from_this<RoutineState> {
    RoutineState(Component* owner, Routine started, std::source_location place)
        : routine(std::move(started)), place(place), resumeAt(routine.Handle()), owner(owner) {
        if (!owner) return;
        ownersNext = owner->_routines;
        if (ownersNext) ownersNext->ownersPrevious = this;
        owner->_routines = this;
    }
    void LeaveOwner() {
        if (!owner) return;
        (ownersPrevious ? ownersPrevious->ownersNext : owner->_routines) = ownersNext;
        if (ownersNext) ownersNext->ownersPrevious = ownersPrevious;
        owner = nullptr;
    }
    static RoutineState* FirstOf(const Component& owner) { return owner._routines; }

    Routine routine;
    std::source_location place;
    /// The innermost function, which is suspended, and the function to continue at once while the routine
    /// runs.
    std::coroutine_handle<> resumeAt, next;
    Wait wait;
    double until = 0;
    int64_t suspendedIn = 0;
    /// The routine's own code is on the stack, so nothing of it may be destroyed.
    bool executing = false;
    bool ended = false;
    bool failed = false;
    std::vector<RoutinePtr> waiters;

    // A component holds the first of its routines, and each the next.
    Component* owner;
    RoutineState *ownersPrevious = nullptr, *ownersNext = nullptr;
};

namespace {

std::vector<RoutinePtr> all;
/// Routines whose wait for another one is over.
std::vector<RoutinePtr> released;
RoutineState* current = nullptr;
int running = 0;

// Empties the state before the locals are destroyed, so code run by their destructors finds
// nothing left to free. Nested routines live in the frame of the one that awaits them and go with
// it.
void Free(RoutineState& state) {
    Wait wait = std::exchange(state.wait, {});
    Routine routine = std::move(state.routine);
}

// Takes effect once per routine. Waiters are only queued here, for ResumeReleased, and a routine
// that stops itself is freed later by Resume or Step.
void End(RoutineState& state) {
    if (std::exchange(state.ended, true)) return;
    --running;
    state.LeaveOwner();
    for (auto& waiter : state.waiters) released.push_back(std::move(waiter));
    state.waiters.clear();
    if (!state.executing) Free(state);
}

void NoteError(RoutineState& state) {
    auto error = state.routine.Handle().promise().error;
    if (!error) return;
    state.failed = true;
    try {
        // Thrown again so that log::Caught runs while the exception is being handled.
        std::rethrow_exception(error);
    } catch (...) {
        log::Caught("Routine", state.place);
    }
}

void Resume(RoutineState& state) {
    if (state.ended || state.executing) return;
    // Put back afterwards, as a routine may start another from inside and then go on itself.
    auto* outer = std::exchange(current, &state);
    state.executing = true;
    state.next = state.resumeAt;
    // A loop instead of nested calls, since a routine may run any number of others that end at once.
    while (state.next && !state.ended) std::exchange(state.next, nullptr).resume();
    state.executing = false;
    current = outer;
    if (state.routine.Handle().done()) {
        NoteError(state);
        End(state);
    }
    if (state.ended) Free(state);
}

bool IsOver(RoutineState& state) {
    switch (state.wait.kind) {
        case Wait::Kind::NextFrame:
            return true;
        case Wait::Kind::GameTime:
            return Time::Now() >= state.until;
        case Wait::Kind::RealTime:
            return Time::RealNow() >= state.until;
        case Wait::Kind::Condition:
            return state.wait.condition();
        // These three are woken elsewhere: by StepEndOfFrame, ResumeReleased and StartPrepared.
        case Wait::Kind::EndOfFrame:
        case Wait::Kind::Routine:
        case Wait::Kind::Owner:
            break;
    }
    return false;
}

void Step(RoutineState& state) {
    // A wait that began in this frame isn't checked before the next one.
    if (state.ended || state.executing || state.suspendedIn == Time::Frame()) return;
    bool over = false;
    // Keeps a condition that stops its own routine from being destroyed while it runs; Free
    // follows below.
    state.executing = true;
    state.failed = !log::Guard(
        "Condition of a routine", [&] { over = IsOver(state); }, state.place);
    state.executing = false;
    if (state.ended)
        Free(state);
    else if (state.failed)
        End(state);
    else if (over)
        Resume(state);
}

void ResumeReleased() {
    // Counts by index, since resumed routines may end others and so add to the list; those waiters
    // are resumed in the same pass.
    for (size_t i = 0; i < released.size(); ++i) {
        RoutinePtr state = std::move(released[i]);
        Resume(*state);
    }
    released.clear();
}

}  // namespace

void Suspend(std::coroutine_handle<> handle, Wait wait) {
    RoutineState& state = *current;
    bool over = (wait.kind == Wait::Kind::Condition && wait.condition()) ||
                (wait.kind == Wait::Kind::Routine && (!wait.routine || wait.routine->ended));
    // A wait that is already over costs no frame: the loop in Resume goes straight on with the
    // same function.
    if (over) return ContinueWith(handle);
    if (wait.kind == Wait::Kind::Routine) wait.routine->waiters.push_back(state.shared_from_this());
    state.resumeAt = handle;
    state.until = wait.seconds + (wait.kind == Wait::Kind::GameTime ? Time::Now() : Time::RealNow());
    state.suspendedIn = Time::Frame();
    state.wait = std::move(wait);
}

void ContinueWith(std::coroutine_handle<> handle) {
    current->next = handle;
}

}  // namespace detail

bool RoutineHandle::IsRunning() const {
    return _state && !_state->ended;
}

bool RoutineHandle::HadError() const {
    return _state && _state->failed;
}

void RoutineHandle::Stop() {
    // A routine that stops itself still runs on to its next suspension.
    if (_state) detail::End(*_state);
}

RoutineHandle RunGlobal(Routine routine, std::source_location place) {
    return Routines::Run(nullptr, std::move(routine), place);
}

namespace Routines {

using namespace detail;

RoutineHandle Run(Component* owner, Routine routine, std::source_location place) {
    auto state = std::make_shared<RoutineState>(owner, std::move(routine), place);
    all.push_back(state);
    ++running;
    Resume(*state);
    return RoutineHandle(std::move(state));
}

RoutineHandle Prepare(Component* owner, Routine routine, std::source_location place) {
    auto state = std::make_shared<RoutineState>(owner, std::move(routine), place);
    state->wait.kind = Wait::Kind::Owner;
    all.push_back(state);
    ++running;
    return RoutineHandle(std::move(state));
}

void StartPrepared(Component* owner) {
    std::vector<RoutinePtr> prepared;
    // Collected before any is resumed, since routines that start or end change the owner's list.
    for (auto* state = RoutineState::FirstOf(*owner); state; state = state->ownersNext)
        if (state->wait.kind == Wait::Kind::Owner) prepared.push_back(state->shared_from_this());
    // The owner's list begins with the newest.
    for (size_t i = prepared.size(); i-- > 0;) {
        prepared[i]->wait.kind = Wait::Kind::NextFrame;
        Resume(*prepared[i]);
    }
}

// End takes each routine off the owner's list, so the loop finds another one first each time.
void StopAll(Component* owner) {
    while (auto* state = RoutineState::FirstOf(*owner)) End(*state);
}

void StepFrame() {
    // Routines that are started meanwhile have already had their first step.
    for (size_t i = 0, count = all.size(); i < count; ++i) Step(*all[i]);
    // Comes after the steps, so that waiters go on in the same frame in which a step ended the
    // other routine.
    ResumeReleased();
    std::erase_if(all, [](const RoutinePtr& state) { return state->ended && !state->executing; });
}

void StepEndOfFrame() {
    for (size_t i = 0, count = all.size(); i < count; ++i)
        if (all[i]->wait.kind == Wait::Kind::EndOfFrame) Resume(*all[i]);
    ResumeReleased();
}

int Count() {
    return running;
}

void Reset() {
    // The size is read anew each time, so routines started by destructors meanwhile are ended too.
    for (size_t i = 0; i < all.size(); ++i) End(*all[i]);
    all.clear();
    released.clear();
}

}  // namespace Routines

}  // namespace engine

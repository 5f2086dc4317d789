#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <source_location>
#include <utility>

namespace engine {

class Component;

namespace detail {
struct RoutineState;
using RoutinePtr = std::shared_ptr<RoutineState>;

/// A condition that a routine waits for; the scheduler checks it once a frame.
struct Wait {
    enum class Kind { NextFrame, EndOfFrame, GameTime, RealTime, Condition, Routine, Owner };
    Kind kind = Kind::NextFrame;
    double seconds = 0;
    std::function<bool()> condition;
    RoutinePtr routine;
};
void Suspend(std::coroutine_handle<> handle, Wait wait);
/// Sets what the running routine continues with after the present function.
void ContinueWith(std::coroutine_handle<> handle);
}  // namespace detail

/// Tells whether a started routine still runs, and stops it. Any code may stop it, even the routine itself. A
/// routine may have ended before the call that started it returns, so check IsRunning().
class RoutineHandle {
  public:
    RoutineHandle() = default;
    explicit RoutineHandle(detail::RoutinePtr state) : _state(std::move(state)) {}
    bool IsRunning() const;
    /// Whether an exception has ended the routine.
    bool HadError() const;
    void Stop();
    const detail::RoutinePtr& State() const { return _state; }

  private:
    detail::RoutinePtr _state;
};

/// A function that goes on over many frames:
///
///     Routine Blink(Ref<Node> lamp) {
///         for (int i = 0; i < 3; ++i) {
///             lamp->SetActive(!lamp->IsActiveSelf());
///             co_await Seconds(0.2f);
///         }
///     }
///
/// It runs once handed to Component::Run or RunGlobal: up to its first wait inside that call, then once a
/// frame. Pass values, never references, and don't make it from a capturing lambda.
class [[nodiscard]] Routine {
  public:
    struct promise_type {
        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        auto final_suspend() noexcept {
            struct End {
                bool await_ready() noexcept { return false; }
                void await_suspend(std::coroutine_handle<promise_type> h) noexcept {
                    detail::ContinueWith(h.promise().waiting);
                }
                void await_resume() noexcept {}
            };
            return End{};
        }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
        std::exception_ptr error;
        /// The function that waits for this one.
        std::coroutine_handle<> waiting;
    };

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }
    ~Routine() {
        if (_handle) _handle.destroy();
    }
    std::coroutine_handle<promise_type> Release() { return std::exchange(_handle, nullptr); }
    std::coroutine_handle<promise_type> Handle() const { return _handle; }

  private:
    explicit Routine(std::coroutine_handle<promise_type> handle) : _handle(handle) {}
    std::coroutine_handle<promise_type> _handle;
};

namespace detail {
struct WaitAwaiter {
    Wait wait;
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> handle) { Suspend(handle, std::move(wait)); }
    void await_resume() const noexcept {}
};
struct NestedAwaiter {
    Routine nested;
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> handle) {
        nested.Handle().promise().waiting = handle;
        ContinueWith(nested.Handle());
    }
    void await_resume() const {
        if (auto error = nested.Handle().promise().error) std::rethrow_exception(error);
    }
};
}  // namespace detail

inline detail::WaitAwaiter NextFrame() {
    return {};
}
/// Waits until everything of this frame is done, drawing included.
inline detail::WaitAwaiter EndOfFrame() {
    return {{detail::Wait::Kind::EndOfFrame}};
}
/// Waits in game time, which stands still while the time scale is 0.
inline detail::WaitAwaiter Seconds(float seconds) {
    return {{detail::Wait::Kind::GameTime, seconds}};
}
inline detail::WaitAwaiter RealSeconds(float seconds) {
    return {{detail::Wait::Kind::RealTime, seconds}};
}
/// Waits until the condition holds, which is checked at once and then every frame. Store a lambda with
/// captures in a variable first: GCC 12 destroys one that is written inside `co_await` twice.
inline detail::WaitAwaiter Until(std::function<bool()> condition) {
    return {{detail::Wait::Kind::Condition, 0, std::move(condition)}};
}
/// Waits until the other routine has ended or was stopped.
inline detail::WaitAwaiter operator co_await(const RoutineHandle& other) {
    return {{detail::Wait::Kind::Routine, 0, {}, other.State()}};
}
/// Runs a nested routine as part of the one that waits for it: both stop together, and exceptions pass from
/// one to the other.
inline detail::NestedAwaiter operator co_await(Routine&& nested) {
    return {std::move(nested)};
}

/// Runs a routine that no component owns: it survives scene changes.
RoutineHandle RunGlobal(Routine routine, std::source_location place = std::source_location::current());

/// The engine's loop calls these.
namespace Routines {
RoutineHandle Run(Component* owner, Routine routine, std::source_location place);
/// Prepares a routine whose first step comes when the owner is enabled.
RoutineHandle Prepare(Component* owner, Routine routine, std::source_location place);
void StartPrepared(Component* owner);
void StopAll(Component* owner);
void StepFrame();
void StepEndOfFrame();
int Count();
void Reset();
}  // namespace Routines

}  // namespace engine

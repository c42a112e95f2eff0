#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <source_location>
#include <string>
#include <utility>
#include <variant>

namespace morvik {

// Work that goes on elsewhere, such as the loading of a scene: polled once a frame until it is done.
class LoadingOperation {
public:
    virtual ~LoadingOperation() = default;
    virtual bool IsDone() const = 0;
    virtual float Progress() const { return IsDone() ? 1.0f : 0.0f; }
};

// co_yield NextFrame{}: go on in the next frame.
struct NextFrame {};

// Waits that only the routine runner of a component knows; for a game task they are one frame like any other value.
struct WaitForScaledSeconds {
    double Seconds = 0;
};
struct WaitForEndOfFrame {};

class Routine;
using Yielded = std::variant<NextFrame, std::unique_ptr<Routine>, std::shared_ptr<LoadingOperation>,
                             WaitForScaledSeconds, WaitForEndOfFrame>;

// A procedure that stops at a co_yield and is resumed later. It does not know who runs it: a TaskManager task and the
// routine runner of a component read the yielded values each in their own way.
//
//     Routine FadeOut(Handle<Image> image) {
//         co_yield Task::GenericTween(0.15f, [=](float phase) { ... });  // waits for the nested routine
//         co_yield NextFrame{};
//     }
//
// Take parameters by value: a reference may be gone at the next step. A lambda that captures must not be a coroutine,
// because its captures die with the lambda.
//
// A routine may be destroyed at any time, from inside its own step too: the rest of that step still runs, and its
// variables are destroyed when it yields. Their destructors are no place for effects of the game; use finalisers.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Coroutine = std::coroutine_handle<promise_type>;

    Routine() = default;
    explicit Routine(Coroutine coroutine) : _coroutine(coroutine) {}
    Routine(Routine&& other) noexcept : _coroutine(std::exchange(other._coroutine, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_coroutine, other._coroutine);
        return *this;
    }
    ~Routine() { Drop(); }

    explicit operator bool() const { return _coroutine != nullptr; }

    // Runs to the next yield and answers true, or to the end and answers false. An error of the routine passes through
    // and ends it. The routine object itself may be destroyed during the call.
    bool Advance();

    // What the last Advance() yielded; taking it leaves NextFrame behind.
    Yielded TakeYielded();

    // "Class.Routine", for logs.
    std::string Description() const;

private:
    void Drop();

    Coroutine _coroutine;
};

struct Routine::promise_type {
    Yielded yielded;
    std::exception_ptr error;
    std::source_location location;
    bool running = false;
    bool dropped = false;

    Routine get_return_object() { return Routine(Coroutine::from_promise(*this)); }
    std::suspend_always initial_suspend(std::source_location where = std::source_location::current()) {
        location = where;
        return {};
    }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    std::suspend_always yield_value(NextFrame value) { return Yield(value); }
    std::suspend_always yield_value(WaitForScaledSeconds value) { return Yield(value); }
    std::suspend_always yield_value(WaitForEndOfFrame value) { return Yield(value); }
    std::suspend_always yield_value(Routine nested) { return Yield(std::make_unique<Routine>(std::move(nested))); }
    template <class Operation>
    std::suspend_always yield_value(std::shared_ptr<Operation> operation) {
        return Yield(std::shared_ptr<LoadingOperation>(std::move(operation)));
    }

private:
    std::suspend_always Yield(Yielded value) {
        yielded = std::move(value);
        return {};
    }
};

}  // namespace morvik

/*
 * Steps a coroutine and frees its frame once, even when the Routine that owns it is destroyed
 * during its own step. Advance() marks the frame as running, Drop() then merely flags it, and
 * Advance() destroys it after the coroutine has suspended. TakeYielded() and Description() read
 * the promise inside that frame.
 */
#include "core/support/routine.h"

#include <string_view>

namespace morvik {

void Routine::Drop() {
    const Coroutine coroutine = std::exchange(_coroutine, nullptr);
    if (!coroutine) return;
    if (coroutine.promise().running) {
        coroutine.promise().dropped = true;  // Advance() frees it after the step
    } else {
        coroutine.destroy();
    }
}

bool Routine::Advance() {
    // A local copy, because `this` may be destroyed during resume() and no member can be read
    // after that.
    const Coroutine coroutine = _coroutine;
    if (!coroutine || coroutine.done()) return false;

    promise_type& promise = coroutine.promise();
    promise.running = true;
    coroutine.resume();
    promise.running = false;

    const bool yielded = !coroutine.done();
    // Moved out before the frame that holds it is destroyed, and rethrown last so that a dropped
    // routine is freed even when it failed.
    const std::exception_ptr error = std::exchange(promise.error, nullptr);
    if (promise.dropped) coroutine.destroy();  // `this` is gone too
    if (error) std::rethrow_exception(error);
    return yielded;
}

Yielded Routine::TakeYielded() {
    return _coroutine ? std::exchange(_coroutine.promise().yielded, Yielded(NextFrame{})) : Yielded(NextFrame{});
}

std::string Routine::Description() const {
    if (!_coroutine) return "";
    // "morvik::Routine morvik::Board::Refill(int)" names class and routine by its last two words before the parameters.
    std::string_view name = _coroutine.promise().location.function_name();
    name = name.substr(0, name.find('('));
    if (const size_t blank = name.rfind(' '); blank != name.npos) name.remove_prefix(blank + 1);
    const size_t routine = name.rfind("::");
    if (routine == name.npos) return std::string(name);
    const size_t owner = name.rfind("::", routine - 1);
    // "morvik::Board::Refill" gives "Board.Refill", and "morvik::Run", with no second "::", gives
    // "morvik.Run". At routine 0 the search from routine - 1 would wrap round to the end, hence
    // the check.
    const size_t start = routine == 0 || owner == name.npos ? 0 : owner + 2;
    return std::string(name.substr(start, routine - start)) + "." + std::string(name.substr(routine + 2));
}

}  // namespace morvik

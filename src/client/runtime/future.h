#pragma once

#include <exception>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "core/support/errors.h"

namespace morvik {

class InvalidFutureStateException : public Exception {
public:
    using Exception::Exception;
};

// A result that arrives later, exactly once, as a value or as an error. Those who share one hold it by pointer.
template <class T>
class Future {
public:
    Future() = default;
    Future(Future&&) = default;
    Future& operator=(Future&&) = default;

    static Future Failed(std::exception_ptr error) {
        Future future;
        future.TryFail(std::move(error));
        return future;
    }

    bool Complete() const { return _result || _error; }

    // False, and nothing changes, when the future is complete already.
    bool TrySucceed(T value) {
        if (Complete()) return false;
        _result = std::move(value);
        for (const auto& handler : std::exchange(_successCallbacks, {})) handler(*_result);
        return true;
    }
    bool TryFail(std::exception_ptr error) {
        if (Complete()) return false;
        _error = std::move(error);
        for (const auto& handler : std::exchange(_errorCallbacks, {})) handler(_error);
        return true;
    }
    void Succeed(T value) {
        if (!TrySucceed(std::move(value))) throw InvalidFutureStateException("Future is already complete");
    }
    void Fail(std::exception_ptr error) {
        if (!TryFail(std::move(error))) throw InvalidFutureStateException("Future is already complete");
    }

    // At once when it has arrived already.
    void OnSuccess(std::function<void(const T&)> handler) {
        if (_result) return handler(*_result);
        if (!_error) _successCallbacks.push_back(std::move(handler));
    }
    void OnFailure(std::function<void(std::exception_ptr)> handler) {
        if (_error) return handler(_error);
        if (!_result) _errorCallbacks.push_back(std::move(handler));
    }

    // Fails with the stored error after a failure.
    const T& Result() const {
        RefuseIncomplete();
        if (_error) std::rethrow_exception(_error);
        return *_result;
    }
    std::exception_ptr Error() const {
        RefuseIncomplete();
        return _error;
    }

private:
    void RefuseIncomplete() const {
        if (!Complete()) throw InvalidFutureStateException("Future is not complete");
    }

    std::optional<T> _result;
    std::exception_ptr _error;
    std::vector<std::function<void(const T&)>> _successCallbacks;
    std::vector<std::function<void(std::exception_ptr)>> _errorCallbacks;
};

}  // namespace morvik

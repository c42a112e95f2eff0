#pragma once

#include <exception>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace morvik {

// Base of the client's own errors: a message, and the error that caused it when there is one.
class Exception : public std::exception {
public:
    explicit Exception(std::string message, std::exception_ptr inner = nullptr);

    const char* what() const noexcept override { return _message.c_str(); }
    const std::string& Message() const { return _message; }
    const std::exception_ptr& Inner() const { return _inner; }

    // The calls that led here, one line each, the innermost first: "at morvik::Forge::Start (forge.cpp:84)". Made when
    // asked for, from addresses that were noted when the error was constructed.
    virtual std::string StackTrace() const;

private:
    std::string _message;
    std::exception_ptr _inner;
    std::shared_ptr<const std::vector<void*>> _addresses;
};

// The failure of a game rule. Unhandled, it means a broken game state: the app restarts its session.
class GameLogicException : public Exception {
public:
    using Exception::Exception;
    std::string StackTrace() const override;  // without the assertion routines
};

class GameLogicExceptionWithCode : public GameLogicException {
public:
    GameLogicExceptionWithCode(std::string message, std::string errorCode)
        : GameLogicException(std::move(message)), ErrorCode(std::move(errorCode)) {}
    std::string ErrorCode;
};

// Malformed data from the other side of a connection or in a stored file.
class ProtocolException : public Exception {
public:
    using Exception::Exception;
};

// An input or output that failed or ended too early.
class InputOutputException : public Exception {
public:
    using Exception::Exception;
};

// Misuse of the core's own types.
class ArgumentException : public Exception {
public:
    using Exception::Exception;
};
class OutOfRangeException : public ArgumentException {
public:
    using ArgumentException::ArgumentException;
};
class FormatException : public Exception {
public:
    using Exception::Exception;
};
class InvalidOperationException : public Exception {
public:
    using Exception::Exception;
};
class KeyNotFoundException : public Exception {
public:
    using Exception::Exception;
};
class NotSupportedException : public Exception {
public:
    using Exception::Exception;
};
class NullReferenceException : public Exception {
public:
    using Exception::Exception;
};

// The short class name of any error: "GameLogicException", "bad_alloc".
std::string TypeNameOf(const std::exception& error);

// An error with its stack trace, then the errors that caused it, each after a line "Caused by:".
std::string ToFullString(const std::exception& error);

// The message of the error at the end of that chain.
std::string InnermostMessage(const std::exception& error);

}  // namespace morvik

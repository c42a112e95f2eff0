#include "core/support/errors.h"

namespace morvik {
Exception::Exception(std::string message, std::exception_ptr inner) : _message(std::move(message)), _inner(std::move(inner)) {}
std::string Exception::StackTrace() const { return ""; }
std::string GameLogicException::StackTrace() const { return Exception::StackTrace(); }
}

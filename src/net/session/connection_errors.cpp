/*
 * ExtractErrorCode throws an Exception for any arguments and returns no code.
 */
#include "net/session/connection_errors.h"

#include "core/support/errors.h"

namespace morvik {

std::string ExtractErrorCode(const std::string&, const std::string&, const std::exception_ptr&) {
    throw Exception("not built yet");
}

}  // namespace morvik

/*
 * Turns the exception that ended a connection into a short code, by rethrowing it and testing its
 * type from the most specific meaning to the least.
 */
#include "client/session/connection_errors.h"

#include "client/runtime/logging_service.h"
#include "net/connection/socket.h"
#include "net/wire/handshake.h"

namespace morvik {

namespace {

// The error at the start of the chain is a failed input or output.
bool IsNetworkFailure(const std::exception& error) {
    // Follows the inner exceptions down to the last one, whose type alone decides: an Exception
    // around an InputOutputException gives true, an InputOutputException around some other failure
    // gives false.
    const auto* known = dynamic_cast<const Exception*>(&error);
    if (!known || !known->Inner()) return dynamic_cast<const InputOutputException*>(&error) != nullptr;
    try {
        std::rethrow_exception(known->Inner());
    } catch (const std::exception& inner) {
        return IsNetworkFailure(inner);
    }
}

}  // namespace

std::string ExtractErrorCode(const std::string& connectionName, const std::string& lastFrame,
                             const std::exception_ptr& error) {
    // A connection that this side closed without an error has no code.
    if (!error) return "";
    const std::string place = " in " + connectionName + " connection, last message: " + lastFrame;
    const bool debug = LoggingService::Debug();
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        // Debug builds or not, an unexpected error is logged once: here when Debug() is on, else
        // further down. Expected ones are logged only here.
        if (debug) Logging::LogException("Error" + place, exception);
        if (const auto* socketError = dynamic_cast<const SocketException*>(&exception); socketError && debug) {
            Logging::LogWarning("The ErrorCode for socket exception: " + std::to_string(socketError->ErrorCode) +
                                ". SocketErrorCode: " + socketError->SocketErrorCode());
        }
        // The first match wins, so these checks must stay ahead of the general ones below.
        if (dynamic_cast<const IncompatibleProtocolException*>(&exception))
            return std::string("api.") + exception.what();
        if (dynamic_cast<const ConnectionException*>(&exception)) return exception.what();
        if (IsNetworkFailure(exception)) return "network";
        if (!debug) Logging::LogException("Unexpected error" + place, exception);
        return dynamic_cast<const ProtocolException*>(&exception) ? "network.protocol" : exception.what();
    }
}

}  // namespace morvik

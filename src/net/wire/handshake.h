#pragma once

#include <cstdint>
#include <exception>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/support/errors.h"

namespace morvik {

// The server refused the handshake. The message is its answer line.
class IncompatibleProtocolException : public Exception {
public:
    using Exception::Exception;
};

// The server or the client decided to drop the connection. The message is an error code.
class ConnectionException : public Exception {
public:
    using Exception::Exception;
};

// The line that opens a connection names the protocol that the client speaks. The server answers "ok", another address
// ("try morlink://host:8443/") or a refusal.
class ProtocolNegotiator {
public:
    explicit ProtocolNegotiator(std::string currentApi) : _currentApi(std::move(currentApi)) {}

    std::string HandshakeRequest() const { return _currentApi + "\n"; }
    static void CheckHandshakeResponse(const std::string& line) {
        if (line != "ok") throw IncompatibleProtocolException(line);
    }

private:
    std::string _currentApi;
};

// What both ends of a connection to the main service have agreed on. The sizes are the client's, in bytes.
struct MainProtocol {
    static constexpr const char* ApiVersion = "v101";
    static constexpr int32_t SendBufferSize = 262'144;
    static constexpr int32_t ReceiveBufferSize = 393'216;
};

// Likewise for the chat.
struct ChatProtocol {
    static constexpr const char* ApiVersion = "chat/v10c";
    static constexpr int32_t SendBufferSize = 4'096;
    static constexpr int32_t ReceiveBufferSize = 65'536;
    static constexpr int32_t PortsAboveGame = 1;  // where a local server has its chat
};

// Where a server listens.
struct ServerAddress {
    static constexpr int32_t DefaultPort = 8443;

    std::string Host;
    int32_t Port = DefaultPort;

    // From an address such as "morlink://host:8443/"; a FormatException when there is no host or no such port.
    static ServerAddress Parse(std::string_view uri);
};

// Follows a service that names another address, three times in a row.
class RedirectLogic {
public:
    // The address to connect to next when a closed connection's error is a redirect, else none. One redirect too many
    // replaces the error by the code "api.TooManyRedirects".
    std::optional<std::string> NextTarget(std::exception_ptr& error);

    // After any other end of a connection.
    void Reset() { _redirectCount = 0; }

private:
    int32_t _redirectCount = 0;
};

}  // namespace morvik

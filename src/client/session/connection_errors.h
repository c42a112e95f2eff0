#pragma once

#include <exception>
#include <string>

namespace morvik {

// The code that the app flow and the player get to see for a connection's error: "network", "network.protocol", "api."
// with the server's refusal, or the server's own code. Empty without an error.
std::string ExtractErrorCode(const std::string& connectionName, const std::string& lastFrame,
                             const std::exception_ptr& error);

}  // namespace morvik

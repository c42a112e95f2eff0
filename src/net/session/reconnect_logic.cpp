/*
 * Sets up the waiting time and the two callbacks for reconnecting: one to try again, one to give
 * up with an error code. OnError, Update and StartReconnect throw an Exception.
 */
#include "net/session/reconnect_logic.h"

#include "core/support/errors.h"

namespace morvik {

// The wait is 2500 ms if the system supports IPv6 and 5000 ms if not. It is chosen from the
// parameter and not from the member, so it does not depend on the order in which the members are
// declared.
ReconnectLogic::ReconnectLogic(bool systemSupportsIpVersion6, std::function<void()> reconnect,
                               std::function<void(const std::string& code)> giveUp)
    : _systemSupportsIpVersion6(systemSupportsIpVersion6),
      _reconnectWaitMillis(systemSupportsIpVersion6 ? 2500 : 5000),
      _reconnect(std::move(reconnect)),
      _giveUp(std::move(giveUp)) {}

void ReconnectLogic::OnError(const std::string&, TcpServerConnectionState, bool) { throw Exception("not built yet"); }
void ReconnectLogic::Update() { throw Exception("not built yet"); }
void ReconnectLogic::StartReconnect() { throw Exception("not built yet"); }

}  // namespace morvik

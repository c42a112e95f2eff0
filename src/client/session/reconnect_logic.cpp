/*
 * Turns the end of a connection into one of three outcomes: connect again now, wait and retry
 * later, or give up. OnError chooses by error code and by how far the connection had come; Update
 * ends a wait by starting the next attempt. Both share the state, the IP version and two timers.
 */
#include "client/session/reconnect_logic.h"

#include "core/support/logging.h"
#include "core/support/text_form.h"

namespace morvik {

// With IPv6 the attempts alternate between the versions, so 2500 ms between them gives each
// version a turn about every 5000 ms, as with IPv4 alone.
ReconnectLogic::ReconnectLogic(bool systemSupportsIpVersion6, std::function<void()> reconnect,
                               std::function<void(const std::string& code)> giveUp)
    : _systemSupportsIpVersion6(systemSupportsIpVersion6),
      _reconnectWaitMillis(systemSupportsIpVersion6 ? 2500 : 5000),
      _reconnect(std::move(reconnect)),
      _giveUp(std::move(giveUp)) {}

void ReconnectLogic::OnError(const std::string& code, TcpServerConnectionState state, bool loginAwaited) {
    const bool worked = state == TcpServerConnectionState::Connected && !loginAwaited;
    if (worked && (code == "network" || code == "refresh")) {
        Logging::LogInfo(code == "refresh" ? "Server told us refresh, reconnecting"
                                           : "Main connection closed due to network error, reconnecting");
        // Failed attempts leave this timer running: one failing after 29 seconds still waits, one
        // failing after 31 gives up.
        _connectionLostTimer = RealTimer::Start();
        return StartReconnect();
    }
    if (code == "network") {
        if (state == TcpServerConnectionState::Connecting && !_ipVersion6 && _systemSupportsIpVersion6) {
            _ipVersion6 = true;
            Logging::LogInfo("Main connection failed to connect, retrying with IPv6");
            return _reconnect();
        }
        if (_connectionLostTimer.ElapsedMillis() < MaxReconnectTimeMillis) {
            Logging::LogInfo("Reconnection failed. Waiting to retry.");
            _reconnectState = ReconnectState::Waiting;
            return;
        }
    }
    _ipVersion6 = false;
    _reconnectState = ReconnectState::None;
    Logging::LogWarning("Main connection closed due to " + code + ". Giving up.");
    _giveUp(code);
}

void ReconnectLogic::Update() {
    if (_reconnectState != ReconnectState::Waiting) return;
    // Counted from the start of the last attempt, so one that took longer than the wait to fail is
    // followed at the next update.
    if (_reconnectAttemptTimer.ElapsedMillis() < _reconnectWaitMillis) return;
    _ipVersion6 = _systemSupportsIpVersion6 && !_ipVersion6;
    Logging::LogInfo("Trying to reconnect again. Using IPv6: " + TextForm(_ipVersion6));
    StartReconnect();
}

void ReconnectLogic::StartReconnect() {
    // Set before the call, so that an error reported from within _reconnect can still change the
    // state to Waiting.
    _reconnectState = ReconnectState::Reconnecting;
    _reconnectAttemptTimer = RealTimer::Start();
    _reconnect();
}

}  // namespace morvik

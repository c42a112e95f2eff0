#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/json/enum_names.h"
#include "core/time/real_timer.h"
#include "net/connection/tcp_server_connection.h"

namespace morvik {

MORVIK_ENUM(ReconnectState, None, Reconnecting, Waiting)

// Decides what follows when the main connection ends. A working one that was lost is tried again for 30 seconds, in
// turns over both IP versions; a first one that cannot be made gets one more attempt.
class ReconnectLogic {
public:
    static constexpr int64_t MaxReconnectTimeMillis = 30000;

    ReconnectLogic(bool systemSupportsIpVersion6, std::function<void()> reconnect,
                   std::function<void(const std::string& code)> giveUp);

    bool IpVersion6() const { return _ipVersion6; }  // of the next connection
    ReconnectState State() const { return _reconnectState; }

    // `loginAwaited`: the login or registration was not answered yet.
    void OnError(const std::string& code, TcpServerConnectionState state, bool loginAwaited);
    void OnLoggedIn() { _reconnectState = ReconnectState::None; }
    void Update();  // once a frame

private:
    void StartReconnect();

    bool _systemSupportsIpVersion6;
    int64_t _reconnectWaitMillis;
    bool _ipVersion6 = false;
    ReconnectState _reconnectState = ReconnectState::None;
    RealTimer _connectionLostTimer;
    RealTimer _reconnectAttemptTimer;
    std::function<void()> _reconnect;
    std::function<void(const std::string& code)> _giveUp;
};

}  // namespace morvik

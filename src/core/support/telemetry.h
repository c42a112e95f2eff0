#pragma once

#include <cstdint>
#include <string_view>

namespace morvik {

// What the game tells analytics and the crash reporter. Any code may tell; nothing happens until
// the client fills in a sink.
class TelemetrySink {
public:
    virtual ~TelemetrySink() = default;
    virtual void SetCustomKey(std::string_view /*key*/, std::string_view /*value*/) {}  // goes into every crash report
    virtual void SetUserId(std::string_view) {}
    virtual void LogRegistrationRequest(double /*seconds*/) {}  // until the server's answer had arrived
    virtual void TrackRegistration(std::string_view /*playerId*/, std::string_view /*deviceId*/, double /*seconds*/) {}
    virtual void TrackLogin(std::string_view /*playerId*/) {}
};

class Telemetry {
public:
    static TelemetrySink& Sink();
    // The sink stays the caller's; none brings the one that does nothing back.
    static void UseSink(TelemetrySink* sink);
};

}  // namespace morvik

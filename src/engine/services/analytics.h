#pragma once

#include "engine/services/stand_in.h"

namespace morvik::engine {

using EventValue = std::variant<std::string, int64_t, double>;
using EventValues = std::vector<std::pair<std::string, EventValue>>;

// Counts what players do.
class AnalyticsService {
public:
    // The service's own events and their values.
    static constexpr const char* EarnVirtualCurrency = "earn_virtual_currency";
    static constexpr const char* SpendVirtualCurrency = "spend_virtual_currency";
    static constexpr const char* VirtualCurrencyName = "virtual_currency_name";
    static constexpr const char* ItemName = "item_name";
    static constexpr const char* Value = "value";

    virtual ~AnalyticsService() = default;

    // Answers "Available", or what the device lacks.
    virtual void CheckDependencies(std::function<void(std::string status)> answer) = 0;
    virtual bool HasInstance() const = 0;  // false when it cannot be had although all is available
    virtual void LogEvent(std::string_view name, const EventValues& values) = 0;
    virtual void SetUserId(std::string_view id) = 0;
    virtual void SetUserProperty(std::string_view name, std::string_view value) = 0;
};

class AnalyticsStandIn final : public AnalyticsService, public StandIn {
public:
    std::string Status = "Available";
    bool Instance = true;

    AnalyticsStandIn() : StandIn("Analytics") {}
    void CheckDependencies(std::function<void(std::string)> answer) override {
        Record("CheckDependencies");
        // Status is read when the answer runs, not when it was asked for, so a change in between
        // counts.
        Answer([this, answer] { answer(Status); });
    }
    bool HasInstance() const override { return Instance; }
    // Values are written as name=value: an event "spend" with "value" at 1.5 becomes
    // "Analytics.LogEvent(spend, value=1.5)".
    void LogEvent(std::string_view name, const EventValues& values) override { Record("LogEvent", name, values); }
    void SetUserId(std::string_view id) override { Record("SetUserId", id); }
    void SetUserProperty(std::string_view name, std::string_view value) override {
        Record("SetUserProperty", name, value);
    }
};

}  // namespace morvik::engine

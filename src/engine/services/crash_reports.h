#pragma once

#include "core/support/errors.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

// Collects crashes, and errors that were handled, with the lines and keys that came before them.
class CrashReportService {
public:
    virtual ~CrashReportService() = default;

    virtual void Log(std::string_view line) = 0;
    virtual void SetKey(std::string_view key, std::string_view value) = 0;
    virtual void SetUserId(std::string_view id) = 0;
    virtual void ReportException(const std::exception& error) = 0;
};

class CrashReportStandIn final : public CrashReportService, public StandIn {
public:
    CrashReportStandIn() : StandIn("CrashReports") {}
    void Log(std::string_view line) override { Record("Log", line); }
    void SetKey(std::string_view key, std::string_view value) override { Record("SetKey", key, value); }
    void SetUserId(std::string_view id) override { Record("SetUserId", id); }
    void ReportException(const std::exception& error) override {
        // The type and message are turned into text during the call, so the exception need not
        // outlive it.
        Record("ReportException", TypeNameOf(error), std::string(error.what()));
    }
};

}  // namespace morvik::engine

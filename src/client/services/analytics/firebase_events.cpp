/*
 * Gives each kind of event its fixed name and parameter keys and passes it to the engine's
 * analytics service. The event methods all end in LogEvent, which looks the service up anew at
 * each call and keeps no state; RegisterUser alone talks to the service directly, to set who the
 * user is.
 */
#include "client/services/analytics/firebase_events.h"

#include "core/support/build_info.h"
#include "engine/services/analytics.h"
#include "engine/services/services.h"

namespace morvik {

using engine::AnalyticsService;

// The service pointer is used without a check, so the engine's services must be set up before the
// first event.
void FirebaseEvents::LogEvent(std::string_view name, const Parameters& parameters) {
    engine::Services::Current().Analytics->LogEvent(name, parameters);
}

void FirebaseEvents::RegisterUser(std::string_view user) {
    AnalyticsService& service = *engine::Services::Current().Analytics;
    service.SetUserId(user);
    // The build is stored as a property of the user, so the single events need not carry it.
    service.SetUserProperty("version", BuildInfo::Build);
}

void FirebaseEvents::LogPurchase(double price, const std::string& currencyCode, bool success,
                                 const std::string& itemName, const std::string& itemId) {
    LogEvent("iap_purchase", {{"currency", currencyCode},
                              {"price", price},
                              {"success", int64_t{success}},
                              {"item_id", itemId},
                              {"item_name", itemName}});
}

void FirebaseEvents::LogPurchaseFailure(const std::string& productId, const std::string& errorId,
                                        const std::string& errorDetails) {
    LogEvent("purchase_failure", {{"product_id", productId}, {"error_id", errorId}, {"error_details", errorDetails}});
}

void FirebaseEvents::LogBatteryUsage(double secondsPerBatteryPercent, double totalMinutes,
                                     double batteryUsagePercentage) {
    LogEvent("battery_usage", {{"seconds_per_percentage", secondsPerBatteryPercent},
                               {"total_minutes", totalMinutes},
                               {"usage_percentage", batteryUsagePercentage}});
}

// Name and keys come from the service's own constants, unlike the plain texts used for the game's
// other events.
void FirebaseEvents::LogEarnGold(int32_t amount) {
    LogEvent(AnalyticsService::EarnVirtualCurrency,
             {{AnalyticsService::VirtualCurrencyName, "Gold"}, {AnalyticsService::Value, int64_t{amount}}});
}

// Expects the amount as a positive number: the caller turns a change of -50 into 50.
void FirebaseEvents::LogSpendGold(int32_t amount) {
    LogEvent(AnalyticsService::SpendVirtualCurrency, {{AnalyticsService::ItemName, "InGame"},
                                                      {AnalyticsService::VirtualCurrencyName, "Gold"},
                                                      {AnalyticsService::Value, int64_t{amount}}});
}

void FirebaseEvents::LogFirstNotificationsPrompt(bool firstTime, const std::string& action) {
    // The first prompt has an event name of its own rather than a parameter.
    LogEvent(firstTime ? "first_notifications_prompt" : "notifications_prompt", {{"action", action}});
}

void FirebaseEvents::LogErrorRestart(const std::string& errorCode) { LogEvent("error_restart", {{"code", errorCode}}); }

void FirebaseEvents::LogTutorialNameValidation(const std::string& result) {
    LogEvent("tutorial_name_validation", {{"result", result}});
}

void FirebaseEvents::LogRegistrationRequest(double durationSeconds) {
    LogEvent("registration_request", {{"duration_seconds", durationSeconds}});
}

// Times here and in TosSocialLoginWait are whole milliseconds, while LogRegistrationRequest takes
// seconds.
void FirebaseEvents::SocialLogin(int64_t totalTimeMs, bool success) {
    LogEvent("social_login", {{"time_ms", totalTimeMs}, {"success", int64_t{success}}});
}

void FirebaseEvents::TosSocialLoginWait(int64_t waitMilliseconds) {
    LogEvent("tos_social_login_wait", {{"ms", waitMilliseconds}});
}

void FirebaseEvents::TosSocialLoginTimeout() { LogEvent("tos_social_login_timeout"); }

}  // namespace morvik

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace morvik {

// The one gateway to the analytics service. Nothing waits for it. Names and keys are agreed with those who read them.
class FirebaseEvents {
public:
    using Parameters = std::vector<std::pair<std::string, std::variant<std::string, int64_t, double>>>;

    static void LogEvent(std::string_view name, const Parameters& parameters = {});
    static void RegisterUser(std::string_view user);

    static void LogPurchase(double price, const std::string& currencyCode, bool success, const std::string& itemName,
                            const std::string& itemId);
    static void LogPurchaseFailure(const std::string& productId, const std::string& errorId,
                                   const std::string& errorDetails);
    static void LogBatteryUsage(double secondsPerBatteryPercent, double totalMinutes, double batteryUsagePercentage);
    static void LogEarnGold(int32_t amount);
    static void LogSpendGold(int32_t amount);
    // "DismissWithDimmer", "DismissWithClose" or "GetNotifications"
    static void LogFirstNotificationsPrompt(bool firstTime, const std::string& action);
    static void LogErrorRestart(const std::string& errorCode);
    static void LogTutorialNameValidation(const std::string& result);  // "Invalid", "Valid" or "FirstValid"
    static void LogRegistrationRequest(double durationSeconds);
    static void SocialLogin(int64_t totalTimeMs, bool success);
    static void TosSocialLoginWait(int64_t waitMilliseconds);
    static void TosSocialLoginTimeout();
};

}  // namespace morvik

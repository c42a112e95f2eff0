#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace morvik {

class LegalConfiguration;

// Small things that screens all over the game share.
namespace CommonUtils {

constexpr int32_t SecondsInDay = 86400;

// ---- links ----

void OpenURL(std::string_view url);  // one that is empty or malformed is only a warning
void SendEmail(const std::string& mailAddress, std::string_view subject);
// In the player's language.
void OpenTermsOfService(const LegalConfiguration& config);
void OpenPrivacyPolicy(const LegalConfiguration& config);
void OpenLegalMigrationLink(const LegalConfiguration& config);

// ---- MD5, as "D4-1D-8C-..." ----

std::string GetStringHash(std::string_view value);

// ---- dates, in UTC ----

using UtcTime = std::chrono::sys_seconds;
int32_t GetMonthsSinceReference(UtcTime utcTime, UtcTime referenceDate);  // 1 in its own month; fails unless later
int32_t GetWeeksSinceReference(UtcTime utcTime, UtcTime referenceDate);   // whole ones; 0 before it
std::string FormatDateTime(UtcTime date);                                 // "2026-01-31 18:05:00"

// ---- texts and ids ----

std::string Truncate(std::string_view value, int32_t length);     // in characters
int CompareIntStrings(std::string_view s1, std::string_view s2);  // as numbers when both are
int CustomStringCompare(std::string_view s1,
                        std::string_view s2);  // by what follows the first "_": "a_9" before "a_10"
int CompareSpecialIds(std::string_view id1, std::string_view id2);  // those that begin with "test" first

}  // namespace CommonUtils
}  // namespace morvik

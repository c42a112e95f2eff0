/*
 * Small stateless helpers for links, hashes, dates in UTC and the comparing of ids. Each link,
 * legal page and mail goes through OpenURL, which trims and checks the address, hands it to the
 * device and then fires AppFlow::AddressOpened. The comparers are layered: CompareSpecialIds falls
 * back on CustomStringCompare, and that one on CompareIntStrings or on plain text.
 */
#include "client/services/common_utils.h"

#include <cctype>
#include <charconv>
#include <ctime>
#include <optional>

#include "client/content/localisation/language.h"
#include "client/runtime/md5_core.h"
#include "client/services/app_flow.h"
#include "core/support/logging.h"
#include "core/support/string_utils.h"
#include "engine/device/device.h"
#include "rules/common/glh.h"
#include "rules/configuration/legal_configuration.h"

namespace morvik::CommonUtils {

namespace {

// Looks at characters only, not at the scheme or structure. Blanks, control characters and a few
// marks are refused; bytes from 0x80 up pass.
bool IsWellFormedUri(std::string_view uri) {
    for (size_t i = 0; i < uri.size(); i++) {
        // Past the end it yields 0, which is no hex digit, so a text ending in "%4" is refused
        // without reading beyond it.
        const auto byteAt = [&](size_t at) { return at < uri.size() ? static_cast<unsigned char>(uri[at]) : 0; };
        if (byteAt(i) <= ' ' || std::string_view("\"<>\\^`{|}\x7f").find(uri[i]) != std::string_view::npos)
            return false;
        if (uri[i] == '%' && !(std::isxdigit(byteAt(i + 1)) && std::isxdigit(byteAt(i + 2)))) return false;
    }
    return !uri.empty();
}

// The result is a view into the given text, which must outlive it.
std::string_view WithoutOuterBlanks(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n");
    return first == std::string_view::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

std::string EscapedForQuery(std::string_view text) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string escaped;
    for (const unsigned char byte : text) {
        if (byte < 0x80 && (std::isalnum(byte) || byte == '-' || byte == '_' || byte == '.')) {
            escaped += static_cast<char>(byte);
        } else {
            // Two hex digits for each byte: '&' is 38, so 38 / 16 = 2 and 38 % 16 = 6 give "%26".
            // A character of several bytes becomes several such groups.
            escaped += {'%', digits[byte / 16], digits[byte % 16]};
        }
    }
    return escaped;
}

void OpenLegalPage(const LegalConfiguration& config, std::string LegalUrlConfiguration::*page) {
    OpenURL(config.Localized(Language::Current()).*page + config.LegalUrlPostFixForCacheBusting);
}

// The whole text must be the number: "12a", "+5", an empty text and anything beyond 32 bits give
// nothing, while "007" gives 7.
std::optional<int32_t> AsWholeNumber(std::string_view text) {
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// What stands between the first "_" and the next one or the end: "a_10_x" gives "10". Without a
// "_" there is none, but "a_" has an empty one.
std::optional<std::string_view> SecondPartOf(std::string_view id) {
    const size_t mark = id.find('_');
    if (mark == std::string_view::npos) return {};
    id.remove_prefix(mark + 1);
    return id.substr(0, id.find('_'));
}

}  // namespace

void OpenURL(std::string_view url) {
    if (url.empty()) return Logging::LogWarning("Empty URL passed to OpenURL");
    const std::string_view address = WithoutOuterBlanks(url);
    if (!IsWellFormedUri(address)) return Logging::LogWarning("Invalid URI passed to OpenUrl: " + std::string(url));
    engine::Device::Current().OpenUrl(std::string(address));
    AppFlow::AddressOpened.Fire(std::string(address));
}

void SendEmail(const std::string& mailAddress, std::string_view subject) {
    // Only the subject is escaped. A blank inside the mail address makes OpenURL refuse the whole
    // link.
    OpenURL("mailto:" + mailAddress + "?subject=" + EscapedForQuery(subject));
}

void OpenTermsOfService(const LegalConfiguration& config) {
    OpenLegalPage(config, &LegalUrlConfiguration::TermsOfServiceUrl);
}
void OpenPrivacyPolicy(const LegalConfiguration& config) {
    OpenLegalPage(config, &LegalUrlConfiguration::PrivacyPolicyUrl);
}
void OpenLegalMigrationLink(const LegalConfiguration& config) {
    OpenLegalPage(config, &LegalUrlConfiguration::MigratingToPrivacyPolicyUrl);
}

std::string GetStringHash(std::string_view value) {
    std::string hash = MD5Core::GetHashString(value);
    // The step is 3 because each insert moves the rest by one: "D41D8C" becomes "D4-1D8C" at 2,
    // then "D4-1D-8C" at 5.
    for (size_t at = 2; at < hash.size(); at += 3) hash.insert(at, "-");
    return hash;
}

int32_t GetMonthsSinceReference(UtcTime utcTime, UtcTime referenceDate) {
    GLH::Assert(utcTime > referenceDate);
    const auto monthOf = [](UtcTime time) {
        const std::chrono::year_month_day date(std::chrono::floor<std::chrono::days>(time));
        return date.year() / date.month();
    };
    // Calendar months count and days do not: from 31 January to 1 February the difference is 1, so
    // the result is 2.
    return static_cast<int32_t>((monthOf(utcTime) - monthOf(referenceDate)).count()) + 1;
}

int32_t GetWeeksSinceReference(UtcTime utcTime, UtcTime referenceDate) {
    return utcTime < referenceDate ? 0 : static_cast<int32_t>((utcTime - referenceDate) / std::chrono::weeks(1));
}

std::string FormatDateTime(UtcTime date) {
    const std::time_t seconds = date.time_since_epoch().count();
    std::tm parts{};
    gmtime_r(&seconds, &parts);
    char text[40];
    // strftime returns the number of characters written, which becomes the length of the string.
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts)};
}

std::string Truncate(std::string_view value, int32_t length) {
    for (size_t i = 0; i < value.size(); i++) {
        // In UTF-8 the bytes 10xxxxxx continue a character, so a cut falls only before a byte that
        // begins one. "naïve" cut to 3 gives "naï", which is 4 bytes.
        const bool beginsCharacter = (value[i] & 0xC0) != 0x80;
        if (beginsCharacter && length-- <= 0) return std::string(value.substr(0, i));
    }
    return std::string(value);
}

int CompareIntStrings(std::string_view s1, std::string_view s2) {
    const std::optional<int32_t> first = AsWholeNumber(s1), second = AsWholeNumber(s2);
    return first && second ? (*first > *second) - (*first < *second) : StringUtils::Compare(s1, s2);
}

int CustomStringCompare(std::string_view s1, std::string_view s2) {
    const auto first = SecondPartOf(s1), second = SecondPartOf(s2);
    if (!first || !second) return StringUtils::Compare(s1, s2);
    // With equal second parts the shorter id comes first: "a_1" before "a_1_b". A result of 0 does
    // not mean equal ids, as "a_5" and "b_5" show.
    if (const int order = CompareIntStrings(*first, *second)) return order;
    return (s1.size() > s2.size()) - (s1.size() < s2.size());
}

int CompareSpecialIds(std::string_view id1, std::string_view id2) {
    if (id1.starts_with("test") != id2.starts_with("test")) return id1.starts_with("test") ? -1 : 1;
    return CustomStringCompare(id1, id2);
}

}  // namespace morvik::CommonUtils

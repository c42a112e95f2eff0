/*
 * Formats numbers, ranks, durations and coloured text for the current language. Most functions
 * return finished text, but the "ago" and "left" times return keys that work out their value at
 * each lookup, so they follow the server clock. The clock formats share GetFormattedTimespan, and
 * the padded ones rely on AppendInteger. Colours are written as markup: "[#" with a hex value
 * opens a span and "[#]" closes it.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>

#include "client/content/localisation/language.h"
#include "client/content/localisation/text_table.h"
#include "core/support/string_utils.h"
#include "core/time/game_time.h"
#include "engine/device/engine_log.h"

namespace morvik::Language {

namespace {

constexpr int64_t Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
// Opens a colour span, so each text that uses it has to end the span with "[#]".
const std::string RiseColor = "[#85FF48]";

struct TimeUnits {
    const char* Days;
    const char* Hours;
    const char* Minutes;
    const char* Seconds;
};

// Units are written straight after the number. Languages not listed here share the English
// letters.
TimeUnits CurrentTimeUnits() {
    switch (Current()) {
        case LanguageType::German: return {"T", "S", "m", "s"};
        case LanguageType::French: return {"j", "h", "min", "s"};
        case LanguageType::Korean: return {"일", "시간", "분", "초"};
        case LanguageType::Italian: return {"g", "o", "m", "s"};
        case LanguageType::Turkish: return {"g", "s", "d", "sn"};
        case LanguageType::Japanese: return {"日", "時間", "分", "秒"};
        case LanguageType::Russian: return {"дн", "ч", "мн", "с"};
        case LanguageType::ChineseSimplified: return {"天", "小时", "分钟", "秒"};
        case LanguageType::ChineseTraditional: return {"天", "小時", "分鐘", "秒"};
        default: return {"d", "h", "m", "s"};
    }
}

const char* EnglishRankSuffix(int32_t rank) {
    // A tens digit of one always takes "th": 11, 12, 13 and also 112, while 22 takes "nd".
    if (rank / 10 % 10 == 1) return "th";
    return rank % 10 == 1 ? "st" : rank % 10 == 2 ? "nd" : rank % 10 == 3 ? "rd" : "th";
}

// "time.days" + suffix with the days, or hours, or minutes; under a minute the other key.
TextKey LargestUnitKey(int64_t seconds, const std::string& suffix, const char* underAMinute) {
    // Runs from the longest unit down and stops at the first that fits, rounding down: 7300
    // seconds give the hours key with 2. Negative times fit no unit and get the key for under a
    // minute.
    for (const auto& [name, length] : {std::pair{"time.days", Day}, {"time.hours", Hour}, {"time.minutes", Minute}}) {
        if (seconds >= length) return {name + suffix, static_cast<int32_t>(seconds / length), false};
    }
    return underAMinute;
}

std::string ShortenedFrom(int64_t threshold, int64_t value) {
    if (value < threshold) return std::to_string(value);
    // Whole division cuts off the rest: 12999 gives "12K" and 9999999 gives "9999K", and only from
    // ten million on is it "10M". Negative values are below the threshold and stay in full.
    return value < 10'000'000 ? std::to_string(value / 1000) + "K" : std::to_string(value / 1'000'000) + "M";
}

// The no-break space keeps the sign on the same line as its number.
const char* PercentSign() { return HasSpacedPercentSigns() ? "\u00A0%" : "%"; }

bool IsPerMilFormat(const NumberFormat& format) {
    // Recognises only these functions stored directly. A lambda that calls one of them has another
    // target type and would count as a plain number format.
    const auto* function = format.target<std::string (*)(int32_t)>();
    return function && (*function == &StringUtils::FormatPerMilAsPercent ||
                        *function == &StringUtils::FormatPerMilAsPercentChange ||
                        *function == &StringUtils::FormatPerMilAsPercentIncrementChange);
}

}  // namespace

// The result is the number after "#" in the plural keys that PluralText looks up. Russian and
// Polish have a third form: 12 gives 3, 22 gives 2 and 25 gives 3. They differ at 21, which is 1
// in Russian and 3 in Polish.
int32_t GetPluralId(int32_t quantity) {
    if (quantity == 1) return 1;
    if (Current() != LanguageType::Russian && Current() != LanguageType::Polish) return 2;
    if (quantity / 10 % 10 == 1) return 3;
    const int32_t digit = quantity % 10;
    if (digit == 1 && Current() == LanguageType::Russian) return 1;
    return digit >= 2 && digit <= 4 ? 2 : 3;
}

void AppendInteger(std::string& text, int64_t value, int32_t digits) {
    const std::string number = std::to_string(value);
    // The lower bound of zero matters: a number longer than the padding would otherwise give a
    // negative count, which turns into a huge unsigned one. Such numbers are written in full; 7
    // with two digits becomes "07".
    text.append(static_cast<size_t>(std::max<int64_t>(digits - std::ssize(number), 0)), '0').append(number);
}

std::string GetRankText(int32_t rank) {
    const std::string number = std::to_string(rank);
    switch (Current()) {
        case LanguageType::English: return number + EnglishRankSuffix(rank);
        case LanguageType::Spanish:
        case LanguageType::Italian: return number + "º";
        case LanguageType::Portuguese: return number + ".º";
        case LanguageType::French: return number + (rank == 1 ? "er" : "e");
        case LanguageType::Dutch: return number + "e";
        case LanguageType::Russian: return "#" + number;
        case LanguageType::ChineseSimplified: return "第" + number + "名";
        default: return number + ".";
    }
}

// Zero ranks above the letters: 0 gives "A+", 1 gives "A" and 2 gives "B".
std::string GetRankLetter(int32_t rank) { return rank == 0 ? "A+" : std::string(1, static_cast<char>('A' + rank - 1)); }

std::string GetRoman(int32_t n) {
    static const std::string Tens[] = {"", "X", "XX", "XXX", "XL"};
    static const std::string Ones[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
    // The tables end at "XL", so 40 is the last number they can write. 39 is "XXX" and "IX".
    // Anything else is logged and gives an empty text.
    if (n >= 1 && n <= 40) return Tens[n / 10] + Ones[n % 10];
    engine::EngineLog::Write(LogKind::Warning, "Missing roman numeral: " + std::to_string(n));
    return "";
}

std::string FriendlyTimeText(int64_t totalSeconds, int32_t maxUnits) {
    // A time that has already passed is shown as zero.
    const int64_t seconds = std::max<int64_t>(totalSeconds, 0);
    const TimeUnits units = CurrentTimeUnits();
    std::string text;
    int32_t written = 0;
    const auto write = [&](int64_t amount, const char* unit) {
        // Counts the unit and puts a space before each one but the first, except in languages
        // written without spaces.
        if (written++ > 0 && !NoSpacing()) text += ' ';
        text.append(std::to_string(amount)).append(unit);
    };
    if (seconds >= Day) write(seconds / Day, units.Days);
    // Tests the whole time and not the hours left over, so zero units in the middle are kept:
    // exactly one day with two units gives "1d 0h".
    if (written < maxUnits && seconds >= Hour) write(seconds / Hour % 24, units.Hours);
    if (written < maxUnits && seconds >= Minute) write(seconds / Minute % 60, units.Minutes);
    // Written whenever there is still room, so a time of zero reads "0s" and not an empty text.
    if (written < maxUnits) write(seconds % 60, units.Seconds);
    return text;
}

TextKey GetFriendlyTime(int64_t totalSeconds, int32_t maxUnits) {
    return Literal(FriendlyTimeText(totalSeconds, maxUnits));
}

TextKey GetFriendlyTimeAgo(int64_t serverTimeStamp) {
    // Keeps the time stamp and not the finished text, so the age is worked out anew at each
    // lookup.
    return TextKey::Passing([serverTimeStamp] {
        return LargestUnitKey(GameTime::ServerTimeSeconds() - serverTimeStamp, "ago", "time.recently");
    });
}

TextKey GetFriendlyTimeLeft(int64_t expirationTime) {
    // The argument is added to the current time, so it is the number of seconds left and not a
    // point in time. The end is fixed here and the remainder is counted at each lookup.
    return TextKey::Passing([end = GameTime::ServerTimeSeconds() + expirationTime] {
        return LargestUnitKey(end - GameTime::ServerTimeSeconds(), "left", "common.expired");
    });
}

std::string GetFormattedTimespan(float fractionalSeconds, bool includeFractions, bool includeHours) {
    // Rounded once, before the split into parts, so that a carry reaches all of them: 59.996
    // seconds become 6000 hundredths and read "01:00.00", never "00:60.00". Negative times count
    // as zero.
    const int64_t hundredths = std::max<int64_t>(std::llrint(static_cast<double>(fractionalSeconds) * 100), 0);
    std::string text;
    if (includeHours) {
        AppendInteger(text, hundredths / 360'000, 2);
        text += ':';
    }
    AppendInteger(text, hundredths / 6000 % 60, 2);
    text += ':';
    AppendInteger(text, hundredths / 100 % 60, 2);
    if (includeFractions) {
        text += '.';
        AppendInteger(text, hundredths % 100, 2);
    }
    return text;
}

std::string FormattedRaceTime(float time) { return GetFormattedTimespan(time, true, false); }

std::string FormattedHoursMinutesSeconds(int32_t totalSeconds) {
    return GetFormattedTimespan(static_cast<float>(totalSeconds), false, true);
}

std::string FormattedMinutesSeconds(int32_t totalSeconds) {
    return GetFormattedTimespan(static_cast<float>(totalSeconds), false, false);
}

// The two differ only in where shortening starts: 25000 is "25K" here and "25000" in the longer
// form, which shortens from 100000 on.
std::string ShortenedNumber(int64_t value) { return ShortenedFrom(10'000, value); }
std::string ShortenedNumberLonger(int64_t value) { return ShortenedFrom(100'000, value); }

std::string FormattedBigNumber(int64_t value) {
    const LocaleMapping* locale = FindLocaleMapping(Current());
    std::string text = std::to_string(value);
    // Works from the right, so an insertion does not move the places still to come. The bound
    // keeps a separator from standing before the first digit or right after a minus: "-123456"
    // becomes "-123,456".
    for (int64_t place = std::ssize(text) - 3; place > (value < 0 ? 1 : 0); place -= 3) {
        text.insert(static_cast<size_t>(place), locale ? locale->GroupSeparator : ",");
    }
    return text;
}

// Takes a fraction, so 0.25 reads as 25 percent.
std::string FormattedPercentage(float value) { return std::to_string(std::lrint(value * 100)) + PercentSign(); }

std::string PerMilToPercentage(int32_t perMil, bool showPlusSign) {
    // Halves round away from zero, so 125 per mil becomes 13 percent. Zero also gets the plus
    // sign; negative values bring their own minus.
    return (showPlusSign && perMil >= 0 ? "+" : "") + std::to_string(std::lround(perMil / 10.0)) + PercentSign();
}

std::string GetMultiplier(int32_t multiplierPerMil) {
    // The sign is taken off here and written by hand, since the whole part of a small negative
    // value is zero and would lose it: -50 per mil gives "x-0.05". 1255 per mil rounds to "x1.26".
    const int64_t hundredths = std::lround(std::abs(multiplierPerMil / 10.0));
    std::string text = (multiplierPerMil < 0 ? "x-" : "x") + std::to_string(hundredths / 100) + ".";
    AppendInteger(text, hundredths % 100, 2);
    return text;
}

std::string GetAbsoluteIncrement(int32_t number) { return "+" + std::to_string(number); }

std::string GetIncrementDelta(int32_t increment, bool percentage) {
    return " " + RiseColor + "(" + StringUtils::FormatAsIncrement(increment) + (percentage ? PercentSign() : "") +
           ")[#]";
}

std::string GetSmallerIncrementDelta(int32_t increment, bool percentage) {
    return "[%85]" + GetIncrementDelta(increment, percentage) + "[%]";
}

std::string GetNormalIncrementDelta(int32_t increment, bool percentage, bool showPlusSign) {
    return (showPlusSign ? "+" : "") + std::to_string(increment) + (percentage ? PercentSign() : "");
}

// Shows the total of value and increment, followed by the increment in brackets.
std::string GetFormattedValueAndIncrementDelta(int32_t value, int32_t increment, const NumberFormat& mainFormat,
                                               const NumberFormat& deltaFormat) {
    const std::string text = mainFormat(value + increment);
    const bool percentage = IsPerMilFormat(deltaFormat);
    if (percentage) {
        // Takes the difference between the two rounded percentages, so the delta agrees with the
        // numbers the player sees. If 104 per mil shows as 10 percent and 106 as 11, the delta is
        // 10 per mil and not 2.
        increment =
            (StringUtils::RoundPerMilToPercent(value + increment) - StringUtils::RoundPerMilToPercent(value)) * 10;
    }
    // Asked after the rounding, so an increase too small to change the shown percentage adds no
    // brackets.
    if (increment == 0) return text;
    std::string delta = deltaFormat(increment);
    // Some formats write their own sign, so a plus is added only when there is none. The
    // non-breaking hyphen keeps a minus from being parted from its number at a line end.
    const bool hasSign = increment < 0 || delta.find_first_of("+-") != std::string::npos;
    delta = hasSign ? ReplaceAll(delta, "-", StringUtils::NonBreakingHyphen) : "+" + delta;
    return RiseColor + text + " (" + delta + ")[#]" + (percentage && !HasSpacedPercentSigns() ? " " : "");
}

std::string ColoredText(std::string_view text, Color color) {
    const Color32 bytes = color;
    // Six hex digits and the terminating zero.
    char hex[7];
    std::snprintf(hex, sizeof hex, "%02X%02X%02X", bytes.r, bytes.g, bytes.b);
    return ColoredText(text, hex);
}

std::string ColoredText(std::string_view text, std::string_view hexColor) {
    return "[#" + std::string(hexColor) + "]" + std::string(text) + "[#]";
}

std::string ToUpper(std::string_view text) {
    if (Current() != LanguageType::Turkish) return StringUtils::ToUpperInvariant(text);
    // The dotted capital has to be put in first, because the language-neutral conversion would
    // turn "i" into a capital without its dot.
    return StringUtils::ToUpperInvariant(ReplaceAll(std::string(text), "i", "İ"));
}

std::string RemoveQuotes(std::string text) {
    // Comparing single bytes does not harm UTF-8 text, as the bytes of longer characters are never
    // equal to these ASCII quotes. Curly quotes stay.
    std::erase_if(text, [](char c) { return c == '\'' || c == '"' || c == '`'; });
    return text;
}

std::string PreventBidiMangling(std::string_view text) { return "[%0]|[%]" + std::string(text) + "[%0]|[%]"; }

// Lengths count UTF-16 units. Only a name shorter than the limit stays whole; with a limit of 10,
// a name of 10 plain letters becomes its first 7 and "...".
std::string GetLengthLimitedName(std::string_view name, int32_t lengthLimit) {
    if (static_cast<int64_t>(Utf16Length(name)) < lengthLimit) return std::string(name);
    std::string cut;
    int32_t units = 0;
    for (size_t position = 0; position < name.size();) {
        const char32_t character = NextCharacter(name, position);
        // Characters beyond the basic plane take two units. Whole characters are added or left
        // out, so none is split.
        units += character >= 0x10000 ? 2 : 1;
        if (units > lengthLimit - 3) break;
        AppendCharacter(cut, character);
    }
    return cut + "...";
}

}  // namespace morvik::Language

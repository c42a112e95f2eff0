#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/support/text.h"
#include "core/support/text_form.h"

namespace morvik {

// Small texts for descriptions. Percentages come without their sign "%" and round halves to the even neighbour. A fall
// is written with a hyphen after which no line breaks.
class StringUtils {
public:
    static constexpr const char* NonBreakingHyphen = "\u2011";

    static std::string FormatPerMilAsPercent(int32_t perMil);                 // 135: "14"
    static std::string FormatPerMilAsPercentChange(int32_t perMil);           // 1250: "+25"
    static std::string FormatPerMilAsPercentIncrementChange(int32_t perMil);  // 150: "+15"
    static std::string FormatAsIncrement(int32_t increment);                  // 5: "+5"
    static int32_t RoundPerMilToPercent(int32_t perMil);

    static int Compare(std::string_view a, std::string_view b) { return Utf16Compare(a, b); }

    // The same in every language.
    static std::string ToLowerInvariant(std::string_view text);
    static std::string ToUpperInvariant(std::string_view text);
    static std::string ForSearching(std::string_view text);  // small letters without their accents

    // {Red, Blue}: ".red.blue"
    template <class Values>
    static std::string GetTextKeySuffixForValues(const Values& values) {
        std::string suffix;
        for (const auto& value : values) suffix += "." + ToLowerInvariant(TextForm(value));
        return suffix;
    }
};

}  // namespace morvik

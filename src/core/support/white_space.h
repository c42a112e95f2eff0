#pragma once

#include <string>
#include <string_view>

#include "core/support/text.h"

namespace morvik {

// Without the spaces of any script and width, tabs and line breaks at both ends.
inline std::string WithoutOuterWhiteSpace(std::string_view text) {
    constexpr std::u16string_view whiteSpace =
        u" \t\n\v\f\r\x85\u00A0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u200B"
        u"\u2028\u2029\u202F\u205F\u3000\uFEFF";
    std::u16string units = ToUtf16(text);
    units.erase(units.find_last_not_of(whiteSpace) + 1);
    units.erase(0, units.find_first_not_of(whiteSpace));
    return FromUtf16(units);
}

}  // namespace morvik

/*
 * Turns a number of the rules into description text, leaving percentages and signs to StringUtils.
 */
#include "rules/common/described_value.h"

#include "core/support/string_utils.h"

namespace morvik {

std::string FormatValue(ValueFormat format, int32_t value) {
    switch (format) {
        case ValueFormat::Integer: return std::to_string(value);
        case ValueFormat::Percent: return StringUtils::FormatPerMilAsPercent(value);
        case ValueFormat::Change: return StringUtils::FormatPerMilAsPercentChange(value);
        case ValueFormat::Increment: return StringUtils::FormatPerMilAsPercentIncrementChange(value);
        case ValueFormat::Points: return StringUtils::FormatAsIncrement(value);
        // Reached by None and Prepared; a prepared text is kept in DescribedValue, which returns
        // it without calling this function.
        default: return {};
    }
}

}  // namespace morvik

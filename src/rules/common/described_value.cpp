#include "rules/common/described_value.h"

#include <cstdlib>

namespace morvik {
namespace {

// A tenth of the number, halves to the even neighbour.
int64_t WholePercent(int64_t perMil) {
    const int64_t whole = std::abs(perMil) / 10;
    const int64_t rest = std::abs(perMil) % 10;
    const int64_t rounded = whole + (rest > 5 || (rest == 5 && whole % 2 == 1) ? 1 : 0);
    return perMil < 0 ? -rounded : rounded;
}

std::string WithSign(bool plus, int64_t number) { return (plus ? "+" : "\u2011") + std::to_string(std::abs(number)); }

}  // namespace

std::string FormatValue(ValueFormat format, int32_t value) {
    switch (format) {
        case ValueFormat::Integer: return std::to_string(value);
        case ValueFormat::Percent: return std::to_string(WholePercent(value));
        case ValueFormat::Change: return WithSign(value > 1000, WholePercent(int64_t{value} - 1000));
        case ValueFormat::Increment: return WithSign(value > 0, WholePercent(value));
        case ValueFormat::Points: return WithSign(value >= 0, value);
        default: return {};
    }
}

}  // namespace morvik

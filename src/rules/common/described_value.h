#pragma once

#include <cstdint>
#include <string>
#include <utility>

namespace morvik {

// How a number of the rules is written in a description. Percentages come without their sign and round halves to the
// even neighbour; the minus of the signed formats is the non-breaking hyphen.
enum class ValueFormat : uint8_t {
    None,       // nothing answers to the name: the empty text
    Integer,    // 25 is "25"
    Percent,    // per mil: 250 is "25"
    Change,     // a multiplier per mil: 1250 is "+25"
    Increment,  // an increment per mil: 250 is "+25"
    Points,     // 25 is "+25"
    Prepared,   // a text that does not depend on the number
};

std::string FormatValue(ValueFormat format, int32_t value);

// What a special, a status effect or a minion answers for a placeholder of its description.
struct DescribedValue {
    int32_t Value = 0;
    ValueFormat Format = ValueFormat::None;
    std::string PreparedText = {};

    static DescribedValue Integer(int32_t value) { return {value, ValueFormat::Integer}; }
    static DescribedValue Percent(int32_t perMil) { return {perMil, ValueFormat::Percent}; }
    static DescribedValue Change(int32_t perMil) { return {perMil, ValueFormat::Change}; }
    static DescribedValue Increment(int32_t perMil) { return {perMil, ValueFormat::Increment}; }
    static DescribedValue Points(int32_t points) { return {points, ValueFormat::Points}; }
    static DescribedValue Prepared(std::string text) { return {0, ValueFormat::Prepared, std::move(text)}; }

    explicit operator bool() const { return Format != ValueFormat::None; }

    std::string Text() const { return TextFor(Value); }
    // Another number in this value's format.
    std::string TextFor(int32_t value) const {
        return Format == ValueFormat::Prepared ? PreparedText : FormatValue(Format, value);
    }
};

}  // namespace morvik

#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>

#include "core/support/errors.h"

namespace morvik {

// The whole text as a decimal number, or none when anything else stands in it or the type cannot hold it.
template <class T>
std::optional<T> ParseNumber(std::string_view text) {
    T number{};
    const char* const last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, number);
    return error == std::errc() && end == last ? std::optional<T>(number) : std::nullopt;
}

// For command lines: fails with an ArgumentException that says so.
template <class T>
T RequireNumber(std::string_view text) {
    if (const std::optional<T> number = ParseNumber<T>(text)) return *number;
    throw ArgumentException("\"" + std::string(text) + "\" is no number");
}

}  // namespace morvik

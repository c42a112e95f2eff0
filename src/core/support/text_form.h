#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "core/json/enum_names.h"
#include "core/support/type_name.h"

namespace morvik {

// The text of a value in messages: numbers in decimal, enumerations by name, texts as they are, other values by their
// own ToString() or else the name of their type, an absent value as empty text.
inline std::string TextForm(std::string_view value) { return std::string(value); }
std::string TextForm(float value);  // the shortest that reads back to the same bits: "1.5"

template <class T>
std::string TextForm(const std::shared_ptr<T>& value);
template <class T>
std::string TextForm(const std::optional<T>& value);

template <class T>
concept NoText = !std::is_convertible_v<const T&, std::string_view>;

template <NoText T>
std::string TextForm(const T& value) {
    if constexpr (std::is_enum_v<T>) {
        return NameOf(value);
    } else if constexpr (std::is_same_v<T, bool>) {
        return value ? "True" : "False";
    } else if constexpr (std::is_arithmetic_v<T>) {
        return std::to_string(value);
    } else if constexpr (requires { value.ToString(); }) {
        return value.ToString();
    } else {
        return TypeName<T>();
    }
}

template <class T>
std::string TextForm(const std::shared_ptr<T>& value) {
    return value ? TextForm(*value) : "";
}

template <class T>
std::string TextForm(const std::optional<T>& value) {
    return value ? TextForm(*value) : "";
}

}  // namespace morvik

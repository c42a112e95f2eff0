#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/collections/key_index.h"
#include "core/json/json_node.h"

namespace morvik {

// The names of one enumeration with their numbers. Names are data: in JSON, hashes, text keys, preferences and logs.
class EnumTable {
public:
    struct Entry {
        std::string Name;
        int32_t Value;
        uint32_t NameHash;
        JsonNode Node;
    };

    EnumTable(const char* typeName, const char* declaration);

    // The name of a value, or its decimal text when it has none.
    std::string Name(int32_t value) const;
    const Entry* Find(int32_t value) const;  // none for a value without a name
    uint32_t NameHash(int32_t value) const;

    // The value of a name, compared exactly. Decimal text is a value too.
    std::optional<int32_t> Parse(std::string_view name) const;

    const std::string& TypeName() const { return _typeName; }
    const std::vector<Entry>& Entries() const { return _entries; }  // as declared

private:
    KeyColumn<std::string> Names() const;

    std::string _typeName;
    std::vector<Entry> _entries;
    KeyIndex<std::string> _byName;
    std::vector<uint32_t> _byValue;  // positions, for enumerations without wide gaps: [value - _first]
    int32_t _first = 0;
};

// Declares an enumeration together with its names:
//
//     MORVIK_ENUM(ElementType, None, Red, Green, Blue = 5, Purple)
//
// Values are given as plain decimal numbers, negative ones too. At namespace level only.
#define MORVIK_ENUM(Type, ...)                                       \
    enum class Type : int32_t { __VA_ARGS__ };                       \
    inline const ::morvik::EnumTable& EnumTableOf(Type) {            \
        static const ::morvik::EnumTable table(#Type, #__VA_ARGS__); \
        return table;                                                \
    }

// The name of an enumeration value.
template <class Enum>
requires std::is_enum_v<Enum> std::string NameOf(Enum value) {
    return EnumTableOf(value).Name(static_cast<int32_t>(value));
}

// Fails with a FormatException when the enumeration has no such name.
[[noreturn]] void FailUnknownEnumName(const EnumTable& table, std::string_view name);

template <class Enum>
requires std::is_enum_v<Enum> std::optional<Enum> TryParseEnum(std::string_view name) {
    const std::optional<int32_t> value = EnumTableOf(Enum{}).Parse(name);
    return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
}

template <class Enum>
requires std::is_enum_v<Enum> Enum ParseEnum(std::string_view name) {
    const std::optional<Enum> value = TryParseEnum<Enum>(name);
    if (!value) FailUnknownEnumName(EnumTableOf(Enum{}), name);
    return *value;
}

}  // namespace morvik

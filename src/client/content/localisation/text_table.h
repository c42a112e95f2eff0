#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace morvik {

// Reads rows of comma-separated fields. Any bytes are accepted; they stay the caller's.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : _buffer(bytes) {}

    // None at the end. A line break between double quotes belongs to the row.
    std::optional<std::string_view> ReadLine();
    // An empty field between quotes is left out; backslash and "n" stand for a line feed.
    std::optional<std::vector<std::string>> ReadCSV();

private:
    std::string_view _buffer;
    size_t _offset = 0;
};

// The texts of one language by key.
class TextTable {
public:
    // Replaces all texts by the fixed ones and the rows, of which the later wins. False, and no change, when the first
    // row is no header.
    bool Read(std::string_view bytes);
    // The typography that translators need not think of.
    void Normalise(bool frenchPunctuation, bool spacedPercentSigns);

    const std::string* Find(std::string_view key) const;
    // The first part of a key after which no other goes on; empty when none begins as it does.
    std::string_view FirstUnknownPart(std::string_view key) const;

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> _texts;
};

// Fills "{0}", "{1}" ...; "{{" and "}}" are braces. None when a placeholder is malformed or has no value.
std::optional<std::string> FillPlaceholders(std::string_view format, std::span<const std::string> values);

std::string ReplaceAll(std::string text, std::string_view what, std::string_view with);

}  // namespace morvik

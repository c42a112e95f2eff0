// The little of XML that drawings are written in: elements, attributes in double quotes, comments.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace morvik::art {

// "file:line: what is wrong", all that was found and not only the first.
using Problems = std::vector<std::string>;

struct Element {
    struct Attribute {
        std::string Name;
        std::string Value;
    };
    std::string Name;
    std::string Place;  // "file:line"
    std::vector<Attribute> Attributes;
    std::vector<Element> Children;

    std::optional<std::string_view> Get(std::string_view attribute) const;
    const Element* FindId(std::string_view id) const;  // itself or below
    void Report(Problems& problems, const std::string& what) const { problems.push_back(Place + ": " + what); }
};

// The file's one top element; none when the file is not well formed.
std::optional<Element> ReadMarkup(const std::filesystem::path& file, Problems& problems);

std::string ReadText(const std::filesystem::path& file);  // empty when there is none

}  // namespace morvik::art

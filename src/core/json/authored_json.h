#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/json/json_node.h"

namespace morvik {

// One JSON object that people write in several files. They are merged in the order in which they are added: objects key
// by key, arrays one after the other; any other value may be set only once. Short forms spare long tables:
//
//     {"$rows": 50, "$each": {"level": "=n", "xp": "=round(100 * n ^ 1.5, 10)", "id": "level_{=n}"}}
//         is an array of 50; as an element of an array it stands for its rows. A text that begins with "=" is a formula
//         (formula.h) whose result is rounded to a whole number; "{=...}" puts one into a text. n counts from 1, and
//         m is the n of the table around this one.
//     {"$every": 604800, "$each": {"startTime": "=n * 604800"}}
//         is a table for a calendar: n counts the periods since second 0, and there is a row for each near today.
//     {"$like": "rifle", "id": "long_rifle", "range": 7}
//         in an array is the earlier element whose "id" is "rifle" with these changes; null takes a key away.
//     "$names": {"health": "=100 + 20 * $level", "foe": {"id": "{$kind}_red", "health": "$health"}, "level": 1}
//         at the top of a file gives names to values, for that file. "$health" is the value, $health in a formula its
//         number, "{$kind}" in a text its text. Formulas work everywhere in such a file.
//     {"$use": "foe", "kind": "thug", "level": 3}
//         is a named value with further or other names. In an array, one that is an array stands for its elements. What
//         nobody would see, because the named value uses another and names the same for it, is refused.
//
// Every fault is a FormatException that begins with file and line.
class AuthoredJson {
public:
    static constexpr int64_t CalendarReach = 2 * 365 * 86'400;  // seconds before and after today

    explicit AuthoredJson(int64_t today = 0) : _today(today) {}

    void Add(std::string fileName, std::string text);
    void AddFolder(const std::string& folder);  // its .json files by their names; there may be none

    const JsonNode& Tree() const { return _tree; }

    // "heroes.json, line 12" for a path of the tree, as the mapper's errors tell it.
    std::string PlaceOf(std::string_view path) const;

private:
    struct File {
        std::string Name;
        std::string Text;
        JsonNode Written;   // with the short forms
        JsonNode Expanded;  // without them
    };

    // All files follow a path together; at each step those drop out that do not hold it.
    struct Follower;
    static std::vector<Follower> AtKey(const std::vector<Follower>& objects, std::string_view key);
    std::vector<Follower> AtIndex(const std::vector<Follower>& arrays, size_t index) const;

    int64_t _today;
    std::vector<File> _files;
    JsonNode _tree = JsonNode::Object();
};

}  // namespace morvik

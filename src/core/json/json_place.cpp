/*
 * Finds the line of a value by reading the text once more as a stream of events. PathFinder keeps
 * the path of the present value and answers false at the wanted one, which stops the reader there.
 * LineOfPath then counts the line breaks up to that place.
 */
#include "core/json/json_place.h"

#include <algorithm>
#include <string>
#include <vector>

#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>

namespace morvik {

namespace {

// Follows the path of the value that is being read, and ends the reading at the one that is looked for.
class PathFinder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, PathFinder> {
public:
    explicit PathFinder(std::string_view wanted) : _wanted(wanted) {}

    bool Found() const { return _found; }

    bool Default() { return BeginValue(); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        // Cuts off the previous field's path, which closing a level leaves in place.
        _path.resize(_open.back().PathLength);
        if (!_path.empty()) _path += '.';
        _path.append(text, length);
        return true;
    }
    bool StartObject() { return Open(-1); }
    bool StartArray() { return Open(0); }
    bool EndObject(rapidjson::SizeType) { return Close(); }
    bool EndArray(rapidjson::SizeType) { return Close(); }

private:
    struct Level {
        size_t PathLength;
        int NextIndex;  // negative in an object
    };

    // Runs before each value. In "heroes" the array is opened with the path length 6, so each item
    // cuts back to 6 and appends [0], [1] and so on. An empty path names the root.
    bool BeginValue() {
        if (!_open.empty() && _open.back().NextIndex >= 0) {
            _path.resize(_open.back().PathLength);
            _path += '[' + std::to_string(_open.back().NextIndex++) + ']';
        }
        _found = _path == _wanted;
        return !_found;
    }
    bool Open(int firstIndex) {
        if (!BeginValue()) return false;
        _open.push_back({_path.size(), firstIndex});
        return true;
    }
    bool Close() {
        _open.pop_back();
        return true;
    }

    std::string_view _wanted;
    std::string _path;
    std::vector<Level> _open;
    bool _found = false;
};

}  // namespace

size_t LineOfPath(std::string_view text, std::string_view path) {
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    PathFinder finder(path);
    // The iterative mode keeps deep nesting off the call stack.
    reader.Parse<rapidjson::kParseIterativeFlag>(stream, finder);
    if (!finder.Found()) return 1;
    // The reader has stopped at an opening bracket or behind a plain value, which cannot contain a
    // raw line break.
    const std::string_view before = text.substr(0, stream.Tell());
    return 1 + static_cast<size_t>(std::count(before.begin(), before.end(), '\n'));
}

}  // namespace morvik

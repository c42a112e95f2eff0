/*
 * Turns a drawing's text into a tree of elements by recursive descent. ReadMarkup loads the text
 * and runs the parser, whose methods share one position and move it forward as they match. The
 * first fault throws, and ReadMarkup turns that into one problem and no tree. Get and FindId then
 * search the finished tree.
 */
#include "tools/art/markup.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace morvik::art {
namespace {

class MarkupParser {
public:
    MarkupParser(std::string file, std::string text) : _file(std::move(file)), _text(std::move(text)) {}

    Element Document() {
        Element root = Read(0);
        SkipBlanks();
        if (_at < _text.size()) Fail("nothing may follow the drawing");
        return root;
    }

private:
    Element Read(int depth) {
        SkipBlanks();
        Element element{.Place = Place()};
        // Bounds the recursion: the root is at depth 0, so 65 nested elements pass and a 66th
        // fails.
        if (depth > 64) Fail("elements lie too deep");
        Expect("<");
        element.Name = Name();
        for (SkipBlanks(); !Take(">"); SkipBlanks()) {
            if (Take("/>")) return element;
            const std::string name = Name();
            if (element.Get(name)) Fail("\"" + name + "\" is set twice");
            Expect("=\"");
            element.Attributes.push_back({name, UpTo("\"")});
        }
        // Only elements and comments may stand between tags; plain text fails in the nested Read,
        // which expects "<".
        for (SkipBlanks(); !Take("</"); SkipBlanks()) element.Children.push_back(Read(depth + 1));
        Expect(element.Name + ">");
        return element;
    }
    std::string Name() {
        const size_t start = _at;
        while (std::isalnum(static_cast<unsigned char>(_text[_at])) || _text[_at] == '-' || _text[_at] == ':') _at++;
        if (_at == start) Fail("a name is expected");
        return _text.substr(start, _at - start);
    }
    std::string UpTo(const std::string& end) {
        const size_t start = _at, found = _text.find(end, _at);
        // The position has not moved yet, so the message names the line where the search began.
        if (found == _text.npos) Fail("a closing " + end + " is missing");
        _at = found + end.size();
        return _text.substr(start, found - start);
    }
    void SkipBlanks() {
        // Without the limit, npos at the end of the text would make compare in Take throw
        // out_of_range.
        _at = std::min(_text.find_first_not_of(" \t\r\n", _at), _text.size());
        if (!Take("<!--")) return;
        UpTo("-->");
        SkipBlanks();
    }
    bool Take(std::string_view word) {
        if (_text.compare(_at, word.size(), word) != 0) return false;
        _at += word.size();
        return true;
    }
    void Expect(const std::string& word) {
        if (!Take(word)) Fail(word + " is expected");
    }
    std::string Place() const {
        return _file + ":" + std::to_string(1 + std::count(_text.begin(), _text.begin() + _at, '\n'));
    }
    [[noreturn]] void Fail(const std::string& what) const { throw std::runtime_error(Place() + ": " + what); }

    std::string _file;
    std::string _text;
    size_t _at = 0;
};

}  // namespace

std::optional<std::string_view> Element::Get(std::string_view attribute) const {
    for (const Attribute& own : Attributes) {
        // The view points into this element. An attribute set to "" is still found, unlike a
        // missing one.
        if (own.Name == attribute) return own.Value;
    }
    return std::nullopt;
}

const Element* Element::FindId(std::string_view id) const {
    // Depth first, so the earliest of duplicate ids wins.
    if (Get("id") == id) return this;
    for (const Element& child : Children) {
        if (const Element* found = child.FindId(id)) return found;
    }
    return nullptr;
}

std::optional<Element> ReadMarkup(const std::filesystem::path& file, Problems& problems) {
    try {
        return MarkupParser(file.string(), ReadText(file)).Document();
    } catch (const std::runtime_error& error) {
        problems.push_back(error.what());
        return std::nullopt;
    }
}

std::string ReadText(const std::filesystem::path& file) {
    std::ostringstream text;
    text << std::ifstream(file, std::ios::binary).rdbuf();
    return std::move(text).str();
}

}  // namespace morvik::art

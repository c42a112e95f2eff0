/*
 * Turns the text of a template or scene into a tree of nodes, without knowing any component or
 * field: all values stay text. TreeParser takes the lines, joins those whose brackets are still
 * open, and finds the owner of each by its indentation. LineParser then reads names and values out
 * of the joined line, its methods sharing one position that moves forward. Problems are added to
 * the caller's list, and reading goes on where it can, so the tree may be incomplete when there
 * are some.
 */
#include <cctype>

#include "engine/scene/template_reader.h"

namespace morvik::engine {

namespace {

// Bounds both the brackets within a value and the objects below one another, so that recursion
// over them cannot use up the stack.
constexpr int DepthLimit = 64;

// strchr also finds the zero that ends its string, so a zero character has to be excluded first.
bool IsKeyCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || (c && std::strchr("_-./", c)); }

// Reads one logical line: words, key=value settings.
class LineParser {
public:
    // Text, file name and problems are not copied and must outlive the parser.
    LineParser(std::string_view text, int line, const std::string& file, std::vector<Template::Problem>& problems)
        : _text(text), _line(line), _file(file), _problems(problems) {}

    // Skips blanks as well, so after a false answer the position is at a character that can be
    // read. Line breaks occur in joined lines; counting them gives later problems their right
    // line.
    bool AtEnd() {
        for (; _at < _text.size() && std::isspace(static_cast<unsigned char>(_text[_at])); _at++) {
            if (_text[_at] == '\n') _line++;
        }
        return _at >= _text.size();
    }
    bool Take(char c) {
        if (AtEnd() || _text[_at] != c) return false;
        _at++;
        return true;
    }
    // Looks ahead without taking the key. The '=' must follow at once: "size=0,80" is a setting,
    // "size =0,80" is not.
    bool NextIsSetting() {
        if (AtEnd()) return false;
        size_t i = _at;
        while (i < _text.size() && IsKeyCharacter(_text[i])) i++;
        return i > _at && i < _text.size() && _text[i] == '=';
    }
    // A name: quoted, or up to the next blank.
    std::string Word() {
        if (AtEnd()) return Fail("a name is missing"), "";
        if (_text[_at] == '"') return Quoted();
        // Neither '<' nor ':' ends a name, so the blank before '<' is needed: "No<widgets/button"
        // is a single name.
        const size_t start = _at;
        while (_at < _text.size() && !std::strchr(" \t\n=,[]{}", _text[_at])) _at++;
        // Steps over the character, so that what is read next does not stumble over it again.
        if (_at == start) Fail("\"" + std::string(1, _text[_at++]) + "\" is not expected here");
        return std::string(_text.substr(start, _at - start));
    }
    std::vector<TemplateValue::Setting> Settings(char end = 0, int depth = 0) {
        std::vector<TemplateValue::Setting> settings;
        ReadSettings(settings, end, depth);
        return settings;
    }
    // Adds to a list that may have entries from earlier lines, so a key repeated on a continuation
    // line is noticed too. An `end` of 0 reads to the end of the text.
    void ReadSettings(std::vector<TemplateValue::Setting>& settings, char end = 0, int depth = 0) {
        while (!AtEnd()) {
            if (end && _text[_at] == end) break;
            if (!NextIsSetting()) {
                Fail("key=value expected at \"" + std::string(_text.substr(_at, 20)) + "\"");
                // There is no sure place to resume, so the rest of the logical line is dropped.
                _at = _text.size();
                break;
            }
            const size_t equals = _text.find('=', _at);
            std::string key(_text.substr(_at, equals - _at));
            _at = equals + 1;
            // Read even when the key turns out to be a repeat, so that the position moves on to
            // the next setting. The first value is the one that stays.
            TemplateValue value = Value(depth, true);
            // A second one would pull away what references into the first are to be written to.
            if (std::ranges::find(settings, key, &TemplateValue::Setting::Key) != settings.end()) {
                Fail("\"" + key + "\" is set twice");
            } else {
                settings.push_back({std::move(key), std::move(value)});
            }
        }
    }

private:
    // Reads a list, settings or a word right at the position: a blank after '=' makes an empty
    // word. Items within brackets pass false for `listWithoutBrackets`, because a comma there
    // belongs to the outer list.
    TemplateValue Value(int depth, bool listWithoutBrackets) {
        TemplateValue value;
        value.Line = _line;
        // Names the line where the value began, as the text may have run out many lines later.
        const auto missing = [&](const char* bracket) {
            _problems.push_back({_file, value.Line, "a \"" + std::string(bracket) + "\" is missing"});
        };
        if (depth > DepthLimit) {
            Fail("too many brackets");
            // Moving to the end makes all the enclosing calls stop too.
            _at = _text.size();
            return value;
        }
        if (_at < _text.size() && _text[_at] == '[') {
            _at++;
            value.Kind = TemplateValue::Form::List;
            while (!AtEnd() && _text[_at] != ']') {
                value.Items.push_back(Value(depth + 1, false));
                // Stops at anything but a comma or the closing bracket, as in "[a b]"; a stray '}'
                // would otherwise give empty items without end. A comma before the bracket adds
                // nothing: "[a,]" has one item.
                if (!Take(',') && !AtEnd() && _text[_at] != ']') break;
            }
            if (!Take(']')) missing("]"), _at = _text.size();
            return value;
        }
        if (_at < _text.size() && _text[_at] == '{') {
            _at++;
            value.Kind = TemplateValue::Form::Settings;
            value.Settings = Settings('}', depth + 1);
            // Settings stops at '}' or at the end of the text, so when the bracket is missing
            // nothing is left to skip.
            if (!Take('}')) missing("}");
            return value;
        }
        if (_at < _text.size() && _text[_at] == '"') {
            value.Text = Quoted();
        } else {
            const size_t start = _at;
            while (_at < _text.size() && !std::strchr(" \t\n,[]{}", _text[_at])) _at++;
            value.Text = _text.substr(start, _at - start);
        }
        // Without brackets, a blank ends the list: "a,b" has two items, while "a, b" gives "a" and
        // an empty word, and then "b" is reported as no setting.
        if (!listWithoutBrackets || _at >= _text.size() || _text[_at] != ',') return value;
        TemplateValue list;
        list.Line = _line;
        list.Kind = TemplateValue::Form::List;
        list.Items.push_back(std::move(value));
        while (_at < _text.size() && _text[_at] == ',') {
            _at++;
            list.Items.push_back(Value(depth + 1, false));
        }
        return list;
    }
    std::string Quoted() {
        std::string text;
        for (_at++; _at < _text.size() && _text[_at] != '"'; _at++) {
            char c = _text[_at];
            if (c == '\\' && _at + 1 < _text.size()) {
                // The character after a backslash stands for itself, except that 'n' is a line
                // break; so quotes and backslashes can be written.
                c = _text[++_at];
                if (c == 'n') c = '\n';
            }
            text += c;
        }
        if (_at >= _text.size()) {
            Fail("a closing quote is missing");
        } else {
            _at++;
        }
        return text;
    }
    void Fail(const std::string& message) { _problems.push_back({_file, _line, message}); }

    std::string_view _text;
    size_t _at = 0;
    int _line;
    const std::string& _file;
    std::vector<Template::Problem>& _problems;
};

std::string_view TakeLine(std::string_view& text) {
    // Without a line break, find answers with the largest size_t, and the minimum makes the rest
    // of the text the last line.
    const size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line;
}

// Cuts the comment off; answers how many more brackets the line opens than it closes. Within a line, a comment has
// blanks on both sides of its '#': "#FF8000" is a colour.
int ReadBrackets(std::string_view& line) {
    int open = 0;
    bool quoted = false;
    for (size_t i = 0; i < line.size(); i++) {
        const char c = line[i];
        if (c == '"') quoted = !quoted;
        if (quoted) {
            // Skips the escaped character, so that \" does not end the quote. This must agree with
            // how Quoted reads escapes.
            i += c == '\\';
            continue;
        }
        if (c == '#' && (i == 0 || (line[i - 1] == ' ' && (i + 1 == line.size() || line[i + 1] == ' ')))) {
            line = line.substr(0, i);
            break;
        }
        // Both kinds of brackets share one count. That is enough to find the last line; LineParser
        // reports those that do not match.
        open += c == '[' || c == '{';
        open -= c == ']' || c == '}';
    }
    return open;
}

// Makes the tree of objects from the lines of a file and their indentation.
class TreeParser {
public:
    TreeParser(std::string_view text, const std::string& file, std::vector<Template::Problem>& problems)
        : _text(text), _file(file), _problems(problems) {}

    std::vector<TemplateNode> Parse() {
        while (!_text.empty() && ReadLine()) {
        }
        return std::move(_roots);
    }

private:
    // An object that may still get parts. The open ones form the path from the top down to the
    // last object.
    struct Open {
        size_t Indent;
        TemplateNode* Node;
        size_t PartsIndent = 0;  // of its components and children, once there is one
    };

    void Complain(std::string problem) { _problems.push_back({_file, _line, std::move(problem)}); }

    // False when the rest of the file is not worth reading.
    bool ReadLine() {
        _line = ++_linesTaken;
        const std::string_view line = TakeLine(_text);
        // A line of blanks alone gives its full length here, and with it an empty rest.
        const size_t indent = std::min(line.find_first_not_of(' '), line.size());
        if (indent < line.size() && line[indent] == '\t') {
            Complain("indent with blanks, not with tabs");
            return true;
        }
        const std::string whole = WithContinuation(line.substr(indent));
        LineParser parser(whole, _line, _file, _problems);
        // Empty lines and comments leave before the open objects are touched, so their indentation
        // has no effect.
        if (parser.AtEnd()) return true;
        if (parser.NextIsSetting()) {
            AddSettings(parser, indent);
            return true;
        }
        while (!_open.empty() && _open.back().Indent >= indent) _open.pop_back();
        // What is left open lies less deep than this line, so the last one is its parent. Beyond
        // the limit, reading ends and the tree so far is returned.
        if (_open.size() > DepthLimit) {
            Complain("objects lie too deep");
            return false;
        }
        CheckIndent(indent);
        parser.Take(':') ? AddComponent(parser, indent) : AddObject(parser, indent);
        return true;
    }

    // A list may go over several lines.
    std::string WithContinuation(std::string_view line) {
        // Cuts the comment off the line too, so it has to run before the line is copied. A bracket
        // that is not closed draws in the lines up to the end of the file.
        int brackets = ReadBrackets(line);
        std::string joined(line);
        while (brackets > 0 && !_text.empty()) {
            _linesTaken++;
            line = TakeLine(_text);
            brackets += ReadBrackets(line);
            // Kept as a line break, since LineParser counts its lines by it.
            joined += '\n';
            joined += line;
        }
        return joined;
    }

    void CheckIndent(size_t indent) {
        if (_open.empty()) return;
        size_t& partsIndent = _open.back().PartsIndent;
        // Zero can mean "none yet", because a part is indented deeper than its owner and so by at
        // least 1.
        if (partsIndent == 0) partsIndent = indent;
        if (partsIndent != indent) Complain("the line is not indented as its siblings are");
    }

    void AddSettings(LineParser& parser, size_t indent) {
        if (!_settings || indent <= _settingsIndent) {
            return Complain("settings go on a deeper indented line below their object or component");
        }
        parser.ReadSettings(*_settings);
    }

    void AddComponent(LineParser& parser, size_t indent) {
        if (_open.empty()) return Complain("a component belongs below an object");
        TemplateNode& owner = *_open.back().Node;
        // The component is added in spite of the complaint, so that its settings are still read
        // and deeper lines have a place to go.
        if (!owner.Children.empty()) {
            Complain("the components of \"" + owner.Name +
                     "\" stand before its children: move this one up, or indent it deeper");
        }
        // Braces evaluate from left to right, so the type is read before the settings that follow
        // it.
        owner.Components.push_back({parser.Word(), parser.Settings(), _line});
        // Taken after the push, which may move the list's elements and leave an older pointer
        // dangling.
        _settings = &owner.Components.back().Settings;
        _settingsIndent = indent;
    }

    void AddObject(LineParser& parser, size_t indent) {
        // Growing this list may move the siblings, but none of them is open any more, so the node
        // pointers in _open stay valid.
        TemplateNode& node = (_open.empty() ? _roots : _open.back().Node->Children).emplace_back();
        node.Line = _line;
        node.Added = parser.Take('+');
        node.Name = parser.Word();
        if (parser.Take('<')) node.Base = parser.Word();
        node.Settings = parser.Settings();
        _open.push_back({indent, &node});
        _settings = &node.Settings;
        _settingsIndent = indent;
    }

    std::string_view _text;  // what is left
    const std::string& _file;
    std::vector<Template::Problem>& _problems;
    // The first is where the current logical line starts, for messages; the second also counts the
    // lines joined to it.
    int _line = 0, _linesTaken = 0;

    std::vector<TemplateNode> _roots;
    std::vector<Open> _open;
    std::vector<TemplateValue::Setting>* _settings = nullptr;  // of the last object or component
    size_t _settingsIndent = 0;
};

}  // namespace

// The nodes hold copies of their text, so the source need not be kept afterwards.
std::vector<TemplateNode> ParseTemplate(std::string_view text, const std::string& file,
                                        std::vector<Template::Problem>& problems) {
    return TreeParser(text, file, problems).Parse();
}

}  // namespace morvik::engine

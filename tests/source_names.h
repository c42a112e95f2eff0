#pragma once

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/support/files.h"

namespace morvik {

// What the names in a folder of our sources are there for. It reads line by line and trusts in clang-format; names that
// two things share are not told apart.
class SourceNames {
public:
    explicit SourceNames(std::initializer_list<const char*> folders) {
        for (const char* folder : folders) {
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
                const std::string ending = entry.path().extension();
                if (ending == ".cpp" || ending == ".h") AddFile(entry.path());
            }
        }
    }

    std::set<std::string> Used;                    // more than declared, or listed with MEMBER
    std::set<std::string> Texts;                   // string literals
    std::map<std::string, std::string> Functions;  // where each is declared, "file:line"; without overrides
    std::map<std::string, std::string> Constants;  // likewise, but for those within functions

private:
    using Words = std::vector<std::string>;

    void AddFile(const std::filesystem::path& path) {
        const std::string text = ReadFile(path).value();
        size_t line = 0;
        for (size_t start = 0, end; start < text.size(); start = end + 1) {
            end = std::min(text.find('\n', start), text.size());
            line++;
            if (text.compare(start, 8, "#include") != 0) AddLine(text.substr(start, end - start), path, line);
        }
    }

    void AddLine(const std::string& line, const std::filesystem::path& path, size_t number) {
        const Words words = WordsOf(line);
        const size_t indent = std::min(line.find_first_not_of(' '), line.size());
        const bool isHeader = path.extension() == ".h";
        const size_t declared = DeclaredIn(words, indent, isHeader);
        const std::set<size_t> constants = ConstantsIn(words, indent, isHeader);
        const std::string place = path.string() + ":" + std::to_string(number);
        for (size_t i = 0; i < words.size(); i++) {
            if (!IsName(words[i])) continue;
            const bool isListed = i > 1 && (words[i - 2] == "MEMBER" || words[i - 2] == "BY_LEVEL");
            const bool isFunction = i == declared && i + 1 < words.size() && words[i + 1] == "(";
            if (isFunction && std::ranges::count(words, "override") == 0) Functions.emplace(words[i], place);
            if (constants.contains(i)) {
                Constants.emplace(words[i], place);
            } else if (i != declared && !isListed) {
                Used.insert(words[i]);
            }
        }
    }

    // Its words and signs, without comments; "::", "&&" and "->" are one.
    Words WordsOf(const std::string& line) {
        Words words;
        for (size_t i = 0; i < line.size();) {
            const size_t start = i;
            if (line.compare(i, 2, "//") == 0) break;
            if (line[i] == '"' || line[i] == '\'') {
                for (i++; i < line.size() && line[i] != line[start]; i++) i += line[i] == '\\';
                Texts.insert(line.substr(start + 1, std::min(i, line.size()) - start - 1));
                i++;
                words.push_back("\"");
            } else if (IsPartOfName(line[i])) {
                while (i < line.size() && IsPartOfName(line[i])) i++;
                words.push_back(line.substr(start, i - start));
            } else {
                i += line.compare(i, 2, "::") == 0 || line.compare(i, 2, "&&") == 0 || line.compare(i, 2, "->") == 0
                         ? 2
                         : 1;
                if (line[start] != ' ') words.push_back(line.substr(start, i - start));
            }
        }
        return words;
    }

    // The name that stands behind its type and before the first of ( = ; {, or none.
    static size_t DeclaredIn(const Words& words, size_t indent, bool isHeader) {
        static const std::set<std::string> Statements = {
            "#",   "return", "else",   "case",  "throw", "co_return", "co_yield", "new",  "delete",   "if",
            "for", "while",  "switch", "using", "do",    "class",     "struct",   "enum", "namespace"};
        constexpr size_t None = -1;
        if (words.empty() || Statements.contains(words[0])) return None;
        size_t end = 0;
        while (end < words.size() && words[end] != "(" && words[end] != "=" && words[end] != ";" && words[end] != "{")
            end++;
        if (end < 2 || end == words.size() || !IsName(words[end - 1])) return None;
        // A function of a file or a class, and a member of a class in a header.
        if (words[end] == "(" ? indent > (isHeader ? 4 : 0) : !isHeader) return None;
        size_t type = end - 2;
        while (type > 1 && words[type] == "::") type -= 2;
        const std::string& before = words[type];
        return IsName(before) || before == ">" || before == "*" || before == "&" ? end - 1 : None;
    }

    // Each name that gets a value in "constexpr int Near[] = {1}, Far = 9;", but no default of a function's argument.
    static std::set<size_t> ConstantsIn(const Words& words, size_t indent, bool isHeader) {
        size_t first = 0;
        while (first < words.size() && (words[first] == "static" || words[first] == "inline")) first++;
        const bool isConstant = first < words.size() && (words[first] == "constexpr" || words[first] == "const");
        std::set<size_t> names;
        if (!isConstant || indent > (isHeader ? 4 : 0)) return names;
        for (size_t i = first + 1; i + 1 < words.size(); i++) {
            if (words[i] == "(" && names.empty()) break;
            if (words[i] != "=" || words[i + 1] == "=") continue;
            size_t name = i - 1;
            if (words[name] == "]") name = std::find(words.begin(), words.begin() + i, "[") - words.begin() - 1;
            if (IsName(words[name]) && words[name - 1] != ".") names.insert(name);
        }
        return names;
    }

    static bool IsPartOfName(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }
    static bool IsName(const std::string& word) {
        return IsPartOfName(word[0]) && !std::isdigit(static_cast<unsigned char>(word[0]));
    }
};

}  // namespace morvik

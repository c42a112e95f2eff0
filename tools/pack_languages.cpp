// pack_languages SOURCE TARGET: makes the table TARGET/NAME.txt of every language from SOURCE/NAME/*.json, each a flat
// object of keys and texts. What a language lacks is filled from English, with a warning. A translation is refused when
// English has no such key, when its placeholders or markup differ from English, or when one of its plural forms is
// missing.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <map>
#include <set>

#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"

namespace {

using namespace morvik;
namespace fs = std::filesystem;

constexpr const char* Languages[] = {
    "English",   "Russian",  "German",     "French", "Italian", "Spanish",           "Portuguese",         "Polish",
    "Korean",    "Japanese", "Indonesian", "Dutch",  "Finnish", "ChineseSimplified", "ChineseTraditional", "Swedish",
    "Norwegian", "Danish"};

struct Text {
    std::string Value;
    std::string File;
};
using Table = std::map<std::string, Text>;

void ReadSource(const fs::path& file, Table& table, std::vector<std::string>& problems) {
    try {
        const JsonNode json = ParseJson(ReadFile(file).value());
        for (const JsonNode::Field& field : json.Fields()) {
            const std::string key(field.Key.Str());
            if (!field.Value.IsString()) throw FormatException("\"" + key + "\" is no text");
            const auto [place, isNew] = table.try_emplace(key, std::string(field.Value.Str()), file);
            if (!isNew)
                problems.push_back(file.string() + ": \"" + key + "\" is given in " + place->second.File + " too");
        }
    } catch (const Exception& error) {
        problems.push_back(file.string() + ": " + error.Message());
    }
}

Table ReadLanguage(const fs::path& folder, std::vector<std::string>& problems) {
    std::set<fs::path> files;
    if (fs::is_directory(folder)) files.insert(fs::directory_iterator(folder), {});
    Table table;
    for (const fs::path& file : files) {
        if (file.extension() == ".json") ReadSource(file, table, problems);
    }
    return table;
}

// "hero.count#2": "hero.count"
std::string WithoutPluralForm(const std::string& key) {
    return key.size() > 2 && key[key.size() - 2] == '#' && key[0] != '$' ? key.substr(0, key.size() - 2) : key;
}

bool HasThreeForms(const std::string& language) { return language == "Russian" || language == "Polish"; }

// The placeholders and tags of a text, sorted, since a translation may change their order: "[#!][#]{0}"
std::string MarksOf(const std::string& text) {
    std::multiset<std::string> marks;
    for (size_t start = 0; (start = text.find_first_of("{[", start)) != std::string::npos; start++) {
        const size_t end = text.find(text[start] == '{' ? '}' : ']', start);
        marks.insert(text.substr(start, end == std::string::npos ? 1 : end + 1 - start));
    }
    std::string joined;
    for (const std::string& mark : marks) joined += mark;
    return joined;
}

// Every form is held against the English plural: the form for one also serves 21 in Russian, and needs its number.
// Where it only serves 1, it may leave the number out as English does.
std::string FaultOf(const std::string& language, const std::string& key, const Table& table, const Table& english) {
    const bool threeForms = HasThreeForms(language);
    const std::string stem = WithoutPluralForm(key);
    auto original = english.find(stem + "#2");
    if (original == english.end()) original = english.find(stem);
    if (original == english.end()) return "is no key of English";

    const std::string marks = MarksOf(table.at(key).Value), wanted = MarksOf(original->second.Value);
    const auto one = english.find(key);
    const bool isOne = language != "Russian" && key.ends_with("#1") && one != english.end();
    if (marks != wanted && !(isOne && marks == MarksOf(one->second.Value)))
        return "has \"" + marks + "\" where English has \"" + wanted + "\"";

    if (stem == key) return "";
    const bool whole =
        table.contains(stem + "#1") && table.contains(stem + "#2") && table.contains(stem + "#3") == threeForms;
    return whole ? "" : threeForms ? "needs the forms #1, #2 and #3" : "needs just the forms #1 and #2";
}

void CheckTranslation(const std::string& language, const Table& table, const Table& english,
                      std::vector<std::string>& problems) {
    for (const auto& [key, text] : table) {
        const std::string fault = FaultOf(language, key, table, english);
        if (!fault.empty()) problems.push_back(text.File + ": \"" + key + "\" " + fault);
    }
}

// The plural forms of a text are all the language's own, or all English.
void FillFromEnglish(Table& table, const Table& english, bool threeForms) {
    std::set<std::string> translated;
    for (const auto& [key, text] : table) translated.insert(WithoutPluralForm(key));
    for (const auto& [key, text] : english) {
        if (translated.contains(WithoutPluralForm(key))) continue;
        table.emplace(key, text);
        if (threeForms && key.ends_with("#2")) table.emplace(WithoutPluralForm(key) + "#3", text);
    }
}

// By key, since a new English text is missing everywhere at once.
void TellWhatIsMissing(const std::map<std::string, Table>& tables, const Table& english) {
    std::map<std::string, std::string> languages;  // that lack the key
    std::map<std::string, size_t> counts;
    for (const auto& [language, table] : tables) {
        std::set<std::string> translated;
        for (const auto& [key, text] : table) translated.insert(WithoutPluralForm(key));
        for (const auto& [key, text] : english) {
            if (translated.contains(WithoutPluralForm(key))) continue;
            std::string& list = languages[key];
            list += (list.empty() ? "" : ", ") + language;
            counts[language]++;
        }
    }
    size_t told = 0;
    for (const auto& [key, list] : languages) {
        if (told++ == 20) break;
        const std::string file = fs::path(english.at(key).File).filename();
        std::fprintf(stderr, "warning: \"%s\" of %s is missing in %s\n", key.c_str(), file.c_str(), list.c_str());
    }
    for (const auto& [language, count] : counts) {
        std::fprintf(stderr, "warning: %s lacks %zu texts, which stay English\n", language.c_str(), count);
    }
}

std::string Quoted(const std::string& field) {
    std::string quoted = "\"";
    for (const char c : field) quoted += c == '"' ? "\"\"" : c == '\n' ? "\\n" : std::string(1, c);
    return quoted + (field.empty() ? " \"" : "\"");  // the reader skips an empty field, and trims a blank one
}

std::string ToRows(const Table& table) {
    std::string rows = "KEY,TEXT\n";
    for (const auto& [key, text] : table) rows += Quoted(key) + "," + Quoted(text.Value) + "\n";
    return rows;
}

}  // namespace

int main(int argc, char** argv) try {
    WriteForEverybody();
    if (argc != 3) throw ArgumentException("usage: pack_languages SOURCE TARGET");
    std::vector<std::string> problems;
    std::map<std::string, Table> tables;
    for (const char* language : Languages) tables[language] = ReadLanguage(fs::path(argv[1]) / language, problems);
    const Table english = tables["English"];
    for (const auto& [language, table] : tables) {
        if (language != "English") CheckTranslation(language, table, english, problems);
    }
    for (const std::string& problem : problems) std::fprintf(stderr, "error: %s\n", problem.c_str());
    if (!problems.empty()) return 1;

    TellWhatIsMissing(tables, english);
    for (auto& [language, table] : tables) {
        FillFromEnglish(table, english, HasThreeForms(language));
        WriteFile(fs::path(argv[2]) / (language + ".txt"), ToRows(table));
    }
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "error: %s\n", error.what());
    return 1;
}

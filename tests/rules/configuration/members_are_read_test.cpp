#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <set>

#include "core/support/files.h"
#include "rules/configuration/client_config.h"

// A member of the configuration that no code reads is a setting that does nothing. It is found by its name: one that is
// shared with something alive passes.

namespace morvik {
namespace {

// All members that a configuration's JSON may have, "Class.key" by their key.
class ConfiguredMembers {
public:
    ConfiguredMembers() { Add(TypeInfoOf<ClientConfig>::Value); }
    const std::map<std::string, std::string>& ByKey() const { return _members; }

private:
    void Add(const TypeInfo& type) {
        if (type.Item) Add(*type.Item);
        if (type.Kind != TypeKind::Object) return;
        AddModel(type.Model());
        const ModelInfo::Member* const tag = type.Model().TypeTag();
        if (!tag || !tag->Type->Names) return;
        for (const auto& entry : tag->Type->Names().Entries()) {
            try {
                AddModel(type.ActualModel(type.Model().Family()->Make(entry.Name).get()));
            } catch (const Exception&) {
                // No class travels under this tag.
            }
        }
    }
    void AddModel(const ModelInfo& model) {
        if (!_seen.insert(&model).second) return;
        for (const ModelInfo::Member& member : model.Members()) {
            const std::string key(member.Key.Str());
            if (!member.Tag) _members.emplace(key, model.TypeName() + "." + key);
            Add(*member.Type);
        }
    }

    std::map<std::string, std::string> _members;
    std::set<const ModelInfo*> _seen;
};

// The names that a source file uses, as keys of JSON; without those that it only declares or describes.
class UsedNames {
public:
    void AddFile(const std::filesystem::path& file) {
        const std::string text = ReadFile(file).value();
        std::string before, word;  // the token before the word, and the word
        char last = 0;
        const auto end = text.size();
        for (size_t i = 0; i < end;) {
            const char c = text[i];
            if (c == '/' && text[i + 1] == '/') {
                i = std::min(text.find('\n', i), end);
            } else if (c == '"') {
                const size_t start = ++i;
                while (i < end && text[i] != '"') i += text[i] == '\\' ? 2 : 1;
                _keys.insert(text.substr(start, i++ - start));  // a key that does not follow from a name
            } else if (std::isalnum(static_cast<unsigned char>(c)) || c == '_') {
                const size_t start = i;
                while (i < end && (std::isalnum(static_cast<unsigned char>(text[i])) || text[i] == '_')) i++;
                word = text.substr(start, i - start);
                const size_t next = std::min(text.find_first_not_of(" \n", i), end - 1);
                const bool ends = text[next] == ';' || text[next] == '=' || text[next] == '{' || text[next] == ',';
                const bool afterType = last == '>' || last == '*' || last == '&' || last == 'a';
                const bool isDeclared = ends && afterType && text[next + 1] != '=' && before != "return";
                if (!isDeclared && before != "MEMBER" && before != "BY_LEVEL") _keys.insert(KeyOf(word));
                before = word;
                last = 'a';
            } else {
                if (!std::isspace(static_cast<unsigned char>(c)) && c != '(') {
                    last = c;
                    before.clear();
                }
                i++;
            }
        }
    }
    bool Contains(const std::string& key) const { return _keys.contains(key); }

private:
    static std::string KeyOf(std::string name) {
        name.erase(0, std::min(name.find_first_not_of('_'), name.size()));
        if (!name.empty()) name[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(name[0])));
        return name;
    }

    std::set<std::string> _keys;
};

TEST(Configuration, EachMemberIsReadSomewhere) {
    UsedNames used;
    for (const char* folder : {"src", "server"}) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h") used.AddFile(entry.path());
        }
    }
    for (const auto& [key, name] : ConfiguredMembers().ByKey())
        EXPECT_TRUE(used.Contains(key)) << "nobody reads " << name;
}

}  // namespace
}  // namespace morvik

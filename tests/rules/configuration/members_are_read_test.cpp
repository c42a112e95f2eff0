#include <gtest/gtest.h>

#include <map>
#include <set>

#include "rules/configuration/client_config.h"
#include "rules/state/operation_rules.h"
#include "tests/source_names.h"

// A member of the configuration that no code reads is a setting that does nothing. It is found by its name: one that is
// shared with something alive passes.

namespace morvik {
namespace {

// All members that a configuration's JSON may have, "Class.key" by their key.
class ConfiguredMembers {
public:
    ConfiguredMembers() {
        RegisterRules();  // else the kinds of specials, products and so on are missing
        Add(TypeInfoOf<ClientConfig>::Value);
    }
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

// "_startTime" and "StartTime" are the member "startTime".
std::string KeyOf(std::string name) {
    name.erase(0, std::min(name.find_first_not_of('_'), name.size()));
    if (!name.empty()) name[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(name[0])));
    return name;
}

TEST(Configuration, EachMemberIsReadSomewhere) {
    const SourceNames program({"src", "server"});
    std::set<std::string> keys = program.Texts;  // of those that do not follow from a name
    for (const std::string& name : program.Used) keys.insert(KeyOf(name));
    const ConfiguredMembers members;
    for (const auto& [key, name] : members.ByKey()) EXPECT_TRUE(keys.contains(key)) << "nobody reads " << name;
}

}  // namespace
}  // namespace morvik

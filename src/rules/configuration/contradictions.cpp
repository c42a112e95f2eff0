/*
 * Refuses a configuration whose rules do not fit together, and tells where the first fault lies.
 * RefuseContradictions assembles an object of its own, lets MemberChecks walk its members against
 * the tables in Demanded, and then runs the checks on levels, calendars, growth, island and shop.
 * Directory gathers the ids that exist, against which references are tested. A Contradiction
 * carries the address of the wrong value and WayToValue turns that into a path, so checks must
 * report values inside the assembled object, not copies.
 */
#include "rules/configuration/contradictions.h"

#include <limits>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "core/json/json_handler.h"
#include "core/support/parse_number.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/entity.h"
#include "rules/common/glh.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/client_config_and_id.h"
#include "rules/configuration/configured_values.h"
#include "rules/configuration/demands_on_members.h"
#include "rules/events/event_scoring.h"
#include "rules/missions/missions_configuration.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

namespace {

// What is asked of one member, put together from the tables in Demanded. Left as it is, it asks
// for no reference and no count.
struct Demands {
    const char* Places = nullptr;
    bool MayBeEmpty = false;
    // No value is not the same as 0: CheckNumber then goes by whether it is inside the battle
    // rules.
    std::optional<int32_t> Least;
    int64_t Most = Demanded::NoLimit;
    int64_t LeastCount = 0;
    int64_t MostCount = Demanded::NoLimit;
    const ModelInfo::Member* UpperBound = nullptr;
    bool AreWeights = false;
    bool AreDrawn = false;
};

template <class Use>
void ForEachWord(std::string_view words, const Use& use) {
    while (!words.empty()) {
        const std::string_view word = words.substr(0, words.find(' '));
        words.remove_prefix(std::min(words.size(), word.size() + 1));
        use(word);
    }
}

using Ids = std::unordered_set<std::string_view>;

// The ids at "challengeSeasons.challengeSeasonPaths": the keys of a table, or what a list or a text holds.
class Directory {
public:
    // The rules must outlive the directory and keep their texts in place, as the ids are views
    // into them.
    explicit Directory(const LogicConfiguration& rules) : _rules(rules) {}

    ConfiguredValue Find(std::string_view place) const {
        place = place.substr(0, place.find(':'));
        const TypeInfo* type = &TypeInfoOf<LogicConfiguration>::Value;
        const void* value = &_rules;
        // An optional section without a value ends the walk with a null address, from which AddIds
        // takes nothing.
        while (value && !place.empty()) {
            const std::string_view key = place.substr(0, place.find('.'));
            place.remove_prefix(std::min(place.size(), key.size() + 1));
            const ModelInfo::Member& member = Present(FindMember(type->Model(), key));
            type = member.Type;
            value = Held(type, ValueOf(member, value));
        }
        return {*type, value};
    }
    const Ids& At(const char* places) {
        // Gathered at the first question and kept under the text of the places. An unordered_map
        // does not move its entries, so a set handed out stays valid when others are added.
        const auto [found, isNew] = _ids.try_emplace(places);
        if (isNew) {
            ForEachWord(places, [&, &ids = found->second](std::string_view place) {
                const size_t end = place.find(':');
                AddIds(Find(place), end == place.npos ? "" : place.substr(end + 1), ids);
            });
        }
        return found->second;
    }

private:
    // Goes down until it meets texts: a text is an id, an object stands for its "id", and a list
    // is taken element by element. In a dictionary by texts the keys are the ids, and an entry
    // matters just for its kind.
    static void AddIds(const ConfiguredValue& holder, std::string_view kind, Ids& ids) {
        const TypeInfo* type = holder.Type;
        const void* const value = Held(type, holder.Address);
        if (!value) return;
        if (type->Kind == TypeKind::String) {
            ids.insert(As<std::string>(value));
        } else if (type->Kind == TypeKind::Object) {
            const ModelInfo::Member& id = Present(FindMember(ActualModel(*type, value), "id"));
            AddIds({*id.Type, ValueOf(id, value)}, kind, ids);
        } else {
            AnyElement(*type, value, [&](const void* element, size_t, const std::string* key) {
                if (!key) {
                    AddIds({*type->Item, element}, kind, ids);
                } else if (kind.empty() || IsOfKind(type->Item, element, kind)) {
                    ids.insert(*key);
                }
                return false;
            });
        }
    }
    static bool IsOfKind(const TypeInfo* type, const void* entry, std::string_view kind) {
        const void* const object = Held(type, entry);
        // The actual class counts, and the kind is the beginning of its name, so one kind can
        // cover several classes.
        return ActualModel(*type, object).TypeName().starts_with(kind);
    }

    const LogicConfiguration& _rules;
    std::unordered_map<std::string_view, Ids> _ids;
};

class MemberChecks {
public:
    explicit MemberChecks(const LogicConfiguration& rules) : _directory(rules) {
        // Applies one table row to each member that it names. The tables add to the same entry, so
        // a member can have a reference, a range and a count at once, and a "?" in any of them
        // allows an empty text.
        const auto note = [&](const char* members, const auto& set) {
            ForEachWord(members, [&](std::string_view member) {
                const bool mayBeEmpty = member.ends_with('?');
                if (mayBeEmpty) member.remove_suffix(1);
                Demands& demands = _demands[std::string(member)];
                set(demands);
                demands.MayBeEmpty |= mayBeEmpty;
            });
        };
        for (const auto& [places, members] : Demanded::AllReferences) {
            note(members, [&](Demands& demands) { demands.Places = places; });
        }
        for (const auto& [least, most, members] : Demanded::Ranges) {
            note(members, [&](Demands& demands) { demands.Least = least, demands.Most = most; });
        }
        for (const auto& [least, most, members] : Demanded::Counts) {
            note(members, [&](Demands& demands) { demands.LeastCount = least, demands.MostCount = most; });
        }
        // After the ranges, so a member in both tables keeps its upper limit and loses the lower
        // one.
        note(Demanded::SignedNumbers, [](Demands& demands) { demands.Least = std::numeric_limits<int32_t>::min(); });
        note(Demanded::DrawnWeights, [](Demands& demands) { demands.AreDrawn = true; });
    }

    void CheckNames() {
        for (const auto& [place, ids] : Demanded::NamedByTheGame) {
            ForEachWord(ids, [&, &place = place](std::string_view id) {
                if (_directory.At(place).contains(id)) return;
                // The missing id has no address, so the fault is laid on the table that should
                // hold it.
                throw Contradiction(_directory.Find(place), "the game needs \"" + std::string(id) + "\" in " + place);
            });
        }
    }

    // `around` is the key under which the object stands, or its list.
    void CheckObject(const ModelInfo& model, const void* object, std::string_view around) {
        if (&model == &EntityIdWithAmount::Model()) CheckEntity(As<EntityIdWithAmount>(object), around);
        if (&model == &MissionDefinition::Model()) CheckMission(As<MissionDefinition>(object));
        if (&model == &LootConfiguration::Model()) {
            const auto& loot = As<LootConfiguration>(object);
            // Loot brings its own validation, and the return keeps its members out of the walk
            // below.
            return CheckEntry(loot, [&] { loot.Validate(); });
        }
        if (model.IsA(RankRewards::Model())) As<RankRewards>(object).Validate();
        // Nested objects come back here and add to _byClass while this reference is in use; that
        // works because a std::map does not move its entries. Tags have an entry too, so one index
        // fits both lists.
        const std::vector<Demands>& demands = DemandsOf(model, around);
        for (size_t i = 0; i < demands.size(); i++) {
            const ModelInfo::Member& member = model.Members()[i];
            if (member.Tag) continue;
            Check(*member.Type, ValueOf(member, object), member.Key.Str(), demands[i]);
            if (demands[i].UpperBound) CheckBounds(member, *demands[i].UpperBound, object);
        }
    }

private:
    const std::vector<Demands>& DemandsOf(const ModelInfo& model, std::string_view around) {
        const auto [found, isNew] = _byClass.try_emplace({&model, around});
        if (!isNew) return found->second;
        for (const ModelInfo::Member& member : model.Members()) {
            const std::string key(member.Key.Str());
            Demands demands;
            // From the most particular name to the plainest, and the first hit counts alone. For
            // specialId under heroes, an entry "heroes.specialId" hides one for "specialId" with
            // all its limits.
            for (const std::string& name : {std::string(around) + "." + key, model.TypeName() + "." + key, key}) {
                const auto known = _demands.find(name);
                if (known == _demands.end()) continue;
                demands = known->second;
                break;
            }
            demands.UpperBound = UpperBoundOf(model, member);
            demands.AreWeights = key.ends_with("Weights") || key == "weights";
            found->second.push_back(demands);
        }
        return found->second;
    }

    // Relies on the order of TypeKind: NumberOf reads these kinds as int64_t or else as int32_t,
    // so each must be stored as one of the two.
    static bool IsNumber(const ModelInfo::Member& member) { return member.Type->Kind <= TypeKind::Int32; }
    static int64_t NumberOf(const ModelInfo::Member& member, const void* object) {
        const void* const value = ValueOf(member, object);
        return member.Type->Kind == TypeKind::Int64 ? As<int64_t>(value) : As<int32_t>(value);
    }
    // Finds the partner by name. A pair of Min and Max, for one, would lead from
    // joinAllianceAdvertMinPlayerLevel to joinAllianceAdvertMaxPlayerLevel. If the class has no
    // such number, the next pair is tried.
    static const ModelInfo::Member* UpperBoundOf(const ModelInfo& model, const ModelInfo::Member& lower) {
        for (const auto& [low, high] : Demanded::Bounds) {
            std::string key(lower.Key.Str());
            const size_t at = key.find(low);
            if (at == key.npos || !IsNumber(lower)) continue;
            const ModelInfo::Member* const upper = FindMember(model, key.replace(at, low.size(), high));
            if (upper && IsNumber(*upper)) return upper;
        }
        return nullptr;
    }
    static void CheckBounds(const ModelInfo::Member& lower, const ModelInfo::Member& upper, const void* object) {
        const int64_t low = NumberOf(lower, object), high = NumberOf(upper, object);
        if (low <= high) return;
        throw Contradiction(
            {*lower.Type, ValueOf(lower, object)},
            std::to_string(low) + " is above " + std::string(upper.Key.Str()) + ", which is " + std::to_string(high));
    }

    static void CheckWeights(const std::vector<int32_t>& weights, bool areDrawn) {
        const auto isBelow = [](int32_t limit) { return [limit](int32_t weight) { return weight < limit; }; };
        if (std::ranges::any_of(weights, isBelow(0))) throw Contradiction(weights, "a weight is below 0");
        // all_of is true of an empty list, so a drawn list without weights is refused as well. {0,
        // 0} fails if drawn, while {0, 3} passes.
        if (areDrawn && std::ranges::all_of(weights, isBelow(1))) throw Contradiction(weights, "no weight is above 0");
    }

    void Check(const TypeInfo& type, const void* value, std::string_view key, const Demands& demands) {
        switch (type.Kind) {
            case TypeKind::Int32: return CheckNumber(As<int32_t>(value), demands);
            case TypeKind::Int64: return CheckNumber(As<int64_t>(value), demands);
            case TypeKind::String: return CheckReference(As<std::string>(value), demands.MayBeEmpty, demands.Places);
            case TypeKind::Object: {
                // The flag holds for everything below the battle rules and is put back afterwards,
                // so that later sections get their lower limit of 0 again.
                const bool around = _isInBattles;
                _isInBattles |= &type.Model() == &BattleConfiguration::Model();
                CheckObject(ActualModel(type, value), value, key);
                _isInBattles = around;
                return;
            }
            case TypeKind::Optional:
            case TypeKind::Pointer: {
                const void* const target = TargetOf(type, value);
                // An optional text that is empty counts as absent, even for a reference without a
                // "?".
                const bool isNone = !target || (type.Item->Kind == TypeKind::String && As<std::string>(target).empty());
                return isNone ? void() : Check(*type.Item, target, key, demands);
            }
            case TypeKind::List:
            case TypeKind::Set:
            case TypeKind::Dictionary: return CheckElements(type, value, key, demands);
            default: return;
        }
    }

    void CheckElements(const TypeInfo& type, const void* value, std::string_view key, const Demands& demands) {
        const auto count = static_cast<int64_t>(type.Elements(value).Count);
        if (count < demands.LeastCount)
            throw Contradiction({type, value}, "this needs " + std::to_string(demands.LeastCount) + " or more");
        if (count > demands.MostCount)
            throw Contradiction({type, value}, "this takes " + std::to_string(demands.MostCount) + " or fewer");
        if (demands.AreWeights && type.Item->Kind == TypeKind::Int32)
            CheckWeights(As<std::vector<int32_t>>(value), demands.AreDrawn);
        AnyElement(type, value, [&](const void* element, size_t, const std::string* id) {
            // Where the entries are texts, those are the references; otherwise the keys are, and a
            // "?" does not excuse an empty key.
            if (id && type.Item->Kind != TypeKind::String) CheckReference(*id, false, demands.Places);
            // The same demands go down with the elements, so a list within a list is held to the
            // same count.
            Check(*type.Item, element, key, demands);
            return false;
        });
    }

    // Takes the number by reference, since the contradiction needs its address within the
    // configuration.
    template <class Number>
    void CheckNumber(const Number& number, const Demands& demands) const {
        // Without a limit of its own, -5 passes inside the battle rules and elsewhere "is too
        // small; it must be 0 or more".
        const int32_t least = demands.Least.value_or(_isInBattles ? std::numeric_limits<int32_t>::min() : 0);
        if (least <= number && number <= demands.Most) return;
        throw Contradiction(
            number, std::to_string(number) +
                        (number < least ? " is too small; it must be " + std::to_string(least) + " or more"
                                        : " is too large; it must be " + std::to_string(demands.Most) + " or less"));
    }

    void CheckReference(const std::string& id, bool mayBeEmpty, const char* places) {
        if (!places || (mayBeEmpty && id.empty()) || _directory.At(places).contains(id)) return;
        throw Contradiction(id, "there is no \"" + id + "\" in " + places);
    }

    void CheckEntity(const EntityIdWithAmount& entity, std::string_view list) {
        Require(Demanded::IsGivenBy(list, entity.Type), entity.Type,
                std::string(list) + " gives no " + NameOf(entity.Type));
        // A type in this table needs an id that exists in its place; for other types the id is not
        // looked at here.
        for (const auto& [type, place] : Demanded::EntityPlaces) {
            if (type != entity.Type) continue;
            if (!entity.Id) throw Contradiction(entity, NameOf(type) + " needs an id");
            CheckReference(*entity.Id, false, place);
        }
    }

    void CheckMission(const MissionDefinition& mission) {
        const std::string& subject = mission.GoalSubject;
        // These goals may go without a subject, but one that is given still has to pass the checks
        // below.
        if (subject.empty() && GLH::ArrayContains(Demanded::GoalsForAll, mission.Goal)) return;
        for (const auto& [goal, place] : Demanded::SubjectPlaces) {
            if (goal == mission.Goal) CheckReference(subject, false, place);
        }
        for (const auto& [goal, names] : Demanded::SubjectNames) {
            if (goal != mission.Goal || names().Parse(subject)) continue;
            throw Contradiction(subject, "there is no " + names().TypeName() + " \"" + subject + "\"");
        }
        if (GLH::ArrayContains(Demanded::GoalsWithNumber, mission.Goal)) {
            CheckEntry(subject, [&] { RequireNumber<int32_t>(subject); });
        }
    }

    Directory _directory;
    bool _isInBattles = false;
    std::unordered_map<std::string, Demands> _demands;
    std::map<std::pair<const ModelInfo*, std::string_view>, std::vector<Demands>> _byClass;
};

// "Assertion failed: The daily gold needs a rotation (ShopValidation:129)" without what only programmers need.
std::string InPlainWords(std::string_view message) {
    constexpr std::string_view start = "Assertion failed: ";
    if (!message.starts_with(start)) return std::string(message);
    // The last " (" starts the place, so brackets within the sentence survive. If there is none,
    // the length is still huge and substr takes the rest.
    return std::string(message.substr(start.size(), message.rfind(" (") - start.size()));
}

}  // namespace

void RefuseContradictions(const ClientConfigAndId& configuration, const LogicConfiguration* inUse) {
    const std::shared_ptr<ClientConfig> whole = configuration.Assemble();
    LogicConfiguration& rules = whole->Logic;
    if (rules.IsDefault) return;  // it is not complete
    try {
        rules.InitLootTiers();
        MemberChecks checks(rules);
        checks.CheckNames();
        checks.CheckObject(LogicConfiguration::Model(), &rules, {});
        CheckLevels(rules);
        CheckCalendars(rules, inUse);
        CheckGrowth(rules);
        CheckIsland(rules);
        // Runs once references and ranges have been checked, and CheckShop then sees initialised
        // rules. A Contradiction from either is reported like the others.
        rules.Init();
        CheckShop(rules);
    } catch (const Contradiction& fault) {
        // Searches the very object that was checked, as the wrong value is known by its address.
        const WayToValue way(*whole, fault.Wrong);
        JsonException error(way.Shown + ": " + InPlainWords(fault.Message()));
        // The message names elements by their ids for people; the path with plain positions lets
        // ReadDefaultConfigAndId find file and line.
        error.AddStep(way.Path);
        throw error;
    }
}

}  // namespace morvik

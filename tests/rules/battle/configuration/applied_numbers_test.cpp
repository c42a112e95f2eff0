/*
 * Changes configured numbers one at a time and replays the same seeded battle to see whether its
 * outcome differs. NumbersOfBattle walks the tables by their model descriptions, collects a
 * pointer to each Int32 it meets, and works out which testers and level rules lead to which ids.
 * Stage uses those links to set up battles in which the owner of a number comes into play. The
 * numbers are altered in place in the configuration that the battles read, so each one must be put
 * back before the next play.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "core/json/json_handler.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonus_configuration.h"
#include "rules/battle/skills/passives/passive_skill_configuration.h"
#include "rules/battle/skills/talents/talent_skill_configuration.h"
#include "tests/rules/battle/configuration/arena.h"

// A number that no battle notices is one that a card promises in vain, or that somebody sets for nothing.

namespace morvik {
namespace {

// Value points into the configuration itself, so writing through it changes the following battles,
// and it must not outlive that configuration.
struct ConfiguredNumber {
    std::string Owner;  // the id that the table knows
    int32_t* Value;
};

// All numbers of the tables below by their class and member, and which ids lead to which.
class NumbersOfBattle {
public:
    // The references of all tables have to be complete before Collect follows them, so the two
    // loops with Collect come last.
    NumbersOfBattle() {
        const BattleConfiguration& battle = *ConfigurationOfEveryKind()->Battle;
        AddTable(battle.CharacterSpecials);
        AddTable(battle.SpecialProperties);
        AddTable(battle.StatusEffects);
        AddTable(battle.PassiveSkills);
        AddTable(battle.TalentSkills);
        AddTable(battle.FamilyBonuses);
        AddTable(battle.Blessings);
        AddTable(battle.Minions);
        AddTable(battle.MinionEffects);
        AddTable(battle.LevelProperties);
        // Families, heroes and forms add links only; their own numbers are not gathered for the
        // test.
        for (const auto& [id, family] : battle.Families) AddReferences(id, JsonHandler::Write(family));
        for (const auto& [id, hero] : battle.Heroes) AddReferences(id, JsonHandler::Write(hero));
        for (const auto& [id, form] : battle.AlternativeForms) AddReferences(id, JsonHandler::Write(form));
        for (const auto& [id, hero] : battle.Heroes) {
            if (id.starts_with("tester")) Collect(id, _behindTesters[id]);
        }
        for (const auto& [id, rule] : battle.LevelProperties) Collect(id, _behindRules[id]);
    }

    const std::map<std::string, std::vector<ConfiguredNumber>>& ByName() const { return _numbers; }

    // Heroes whose special or family has to do with the id, and rules of levels that have.
    std::vector<std::string> TestersOf(const std::string& id) const { return ThoseBefore(id, _behindTesters); }
    std::vector<std::string> RulesOf(const std::string& id) const { return ThoseBefore(id, _behindRules); }

private:
    template <class T>
    void AddTable(const BattleConfiguration::Table<T>& table) {
        for (const auto& [id, entry] : table) {
            AddReferences(id, JsonHandler::Write(entry));
            const ModelInfo& all = T::Model();
            // For a family of kinds the tag is read back from the written JSON, as the static type
            // knows only the base.
            const std::string tag =
                all.TypeTag() ? std::string(JsonHandler::Write(entry).GetField(all.TypeTag()->Key.Str()).Str())
                              : all.TypeName();
            const ModelInfo& model = ModelOf(TypeInfoOf<T>::Value, entry.get());
            for (const ModelInfo::Member& member : model.Members()) {
                if (member.Tag) continue;
                // A member that the base also has is filed under the base's name, so its places
                // are pooled over all kinds. A kind's own member is filed under its tag.
                const bool shared = std::ranges::any_of(
                    all.Members(), [&](const auto& other) { return other.Key.Str() == member.Key.Str(); });
                AddNumbers(id, *member.Type, reinterpret_cast<const char*>(entry.get()) + member.Offset,
                           (shared ? all.TypeName() : tag) + "." + std::string(member.Key.Str()));
            }
        }
    }

    // Takes each string value as a possible id without checking it. Strings that are no id do no
    // harm, because Collect stops at names without an entry.
    void AddReferences(const std::string& id, const JsonNode& node) {
        // Creates the entry even if no string follows, and that is how Collect recognizes the id.
        std::set<std::string>& references = _references[id];
        if (node.IsString()) references.insert(std::string(node.Str()));
        if (node.IsArray()) {
            for (const JsonNode& item : node.Items()) AddReferences(id, item);
        }
        if (node.IsObject()) {
            for (const auto& field : node.Fields()) AddReferences(id, field.Value);
        }
    }

    static const ModelInfo& ModelOf(const TypeInfo& type, const void* object) {
        return type.ActualModel ? type.ActualModel(object) : type.Model();
    }

    // Items of a list keep the name of the list, while members of a nested object are named after
    // their own class. An empty optional adds nothing, and kinds not listed here are passed over.
    void AddNumbers(const std::string& owner, const TypeInfo& type, const void* value, const std::string& name) {
        if (type.Kind == TypeKind::Int32) {
            // The tables are reached as const, but Stage has to write to the number.
            _numbers[name].push_back({owner, static_cast<int32_t*>(const_cast<void*>(value))});
        } else if (type.Kind == TypeKind::List) {
            const auto [first, count, stride] = type.Elements(value);
            for (size_t i = 0; i < count; i++) AddNumbers(owner, *type.Item, first + i * stride, name);
        } else if (type.Kind == TypeKind::Optional) {
            if (const void* target = type.Target(value)) AddNumbers(owner, *type.Item, target, name);
        } else if (type.Kind == TypeKind::Object) {
            const ModelInfo& model = ModelOf(type, value);
            for (const ModelInfo::Member& member : model.Members()) {
                if (member.Tag) continue;
                AddNumbers(owner, *member.Type, static_cast<const char*>(value) + member.Offset,
                           model.TypeName() + "." + std::string(member.Key.Str()));
            }
        }
    }

    using References = std::map<std::string, std::set<std::string>>;

    // The map is sorted, so the result has a fixed order and the first rule is the same in each
    // play.
    static std::vector<std::string> ThoseBefore(const std::string& id, const References& allBehind) {
        std::vector<std::string> before;
        for (const auto& [first, behind] : allBehind) {
            if (behind.contains(id)) before.push_back(first);
        }
        return before;
    }

    // Follows the links to any depth, for example from a tester to his special and on to its
    // status effect. The id itself goes in too, so a rule is found behind itself, and the failed
    // second insert ends cycles.
    void Collect(const std::string& id, std::set<std::string>& ids) const {
        const auto references = _references.find(id);
        if (references == _references.end() || !ids.insert(id).second) return;
        for (const std::string& next : references->second) Collect(next, ids);
    }

    std::map<std::string, std::vector<ConfiguredNumber>> _numbers;
    References _references, _behindTesters, _behindRules;
};

// Battles in which one thing is at work on all sides.
class Stage {
public:
    // Keeps a reference only, so the numbers must outlive the stage.
    explicit Stage(const NumbersOfBattle& numbers) : _numbers(numbers) {}

    // Both plays of a comparison use the same seed, so the number is the only difference. A number
    // that no seed notices costs up to 20 * 5 = 100 battles.
    bool Notices(const ConfiguredNumber& number) {
        for (int32_t seed = 1; seed <= 20; seed++) {
            const std::string outcome = Play(number.Owner, seed);
            const int32_t usual = *number.Value;
            // A usual 30 is tried as 360, 10, 1 and 100000; a usual 0 as 300, 1 and 100000, since
            // its third is 0 again.
            for (const int32_t other : {usual * 2 + 300, usual / 3, 1, 100'000}) {
                if (other == usual) continue;
                *number.Value = other;
                // Play turns an Exception into text, so it cannot skip the line that restores the
                // value.
                const bool differs = Play(number.Owner, seed) != outcome;
                *number.Value = usual;
                if (differs) return true;
            }
        }
        return false;
    }

private:
    // One random source, seeded anew for each play, serves the arrangement, the cast and the drawn
    // actions, which makes a play repeatable. Arrange, Cast, PlayUnder and Bless must precede
    // Start.
    std::string Play(const std::string& id, int32_t seed) {
        auto random = DeterministicRandom::WithSeed(seed);
        _arena.Arrange(random);
        // Even seeds hand a status effect out directly, odd ones leave it to the testers, so both
        // ways are tried.
        const bool isGiven = _all.StatusEffects.ContainsKey(id) && seed % 2 == 0;
        if (!isGiven) _arena.Cast(_numbers.TestersOf(id), random);
        const std::vector<std::string> rules = _numbers.RulesOf(id);
        if (!rules.empty()) _arena.PlayUnder(rules.front());
        // Even seeds play numbers behind a level rule with tiles alone and for up to 100 actions.
        const bool isRule = !rules.empty() && seed % 2 == 0;
        if (_all.Blessings.ContainsKey(id)) _arena.Bless(id);
        try {
            const auto battle = _arena.Start(seed);
            for (HeroInstance* hero : battle->HeroInstances) {
                if (const auto* talent = _all.TalentSkills.TryGetValue(id))
                    hero->TalentSkill = (*talent)->CreateInstance(hero, battle->BattleConfig(), 700, &battle->Random);
            }
            const int32_t actions = isRule ? 100 : 40;
            for (int32_t i = 0; i < actions && !battle->IsBattleFinished(); i++) {
                // In 40 actions this happens at 0, 10, 20 and 30, if the battle lasts that long.
                if (isGiven && i % 10 == 0) GiveToAll(id, *battle);
                battle->PerformAction(isRule ? *DrawTiles(*battle, random) : *DrawPossibleAction(*battle, random));
            }
            // Lets numbers that count only in a revival show in the final status.
            if (isRule && !battle->AreHeroesAlive()) battle->Act<ReviveHeroesAction>();
            return battle->GetDebugStatus(nullptr, true) + TextForm(battle->TurnsLeft());
        } catch (const Exception& error) {
            // A message is an outcome like any other: a number that makes the battle throw counts
            // as noticed.
            return error.Message();
        }
    }

    void GiveToAll(const std::string& id, TestBattle& battle) const {
        const bool isDebuff = _all.StatusEffects.Item(id)->IsDebuff();
        for (const bool heroSide : {true, false}) {
            // Buffs come from the bearer's own side and debuffs from the opposite one: for a
            // debuff on heroes, true != true picks the enemies.
            const CharacterList casters = battle.GetLivingCharacters(heroSide != isDebuff);
            // Without a living caster the giving ends altogether, and a side not yet served gets
            // nothing.
            if (casters.empty()) return;
            for (CharacterInstance* one : battle.GetLivingCharacters(heroSide))
                battle.Give(*one, id, 3, casters.front(), 3);
        }
    }

    const BattleConfiguration& _all = *ConfigurationOfEveryKind()->Battle;
    const NumbersOfBattle& _numbers;
    Arena _arena;
};

// What a kind has from its base and does not use, what counts only outside battles, and what nearly never comes about.
const std::set<std::string> AppliedElsewhere = {"IncreasingDamageChainStrike.manaPerHit",
                                                "StackingHealingModifier.healMultiplierPerLevelPerMil",
                                                "MasterworkBoost.weaponBoostBattleCount",
                                                "EventSpecial.basePower",
                                                "CodeElements.basePower",
                                                "CodeSlots.maxStatusEffectTurns"};

// A name passes as soon as one of its places is noticed, so this does not show that each single
// place has an effect.
TEST(EveryKind, EachNumberIsAppliedInBattles) {
    const NumbersOfBattle numbers;
    Stage stage(numbers);
    for (const auto& [name, places] : numbers.ByName()) {
        if (AppliedElsewhere.contains(name)) continue;
        // Where it is set says more than where it is left out, and testers show a special best.
        std::vector<ConfiguredNumber> first = places;
        // Testers weigh more than a set value: a zero behind a tester comes before a nonzero
        // number without one. Ties keep the order of gathering.
        std::ranges::stable_sort(first, std::greater(), [&](const auto& place) {
            return std::pair(!numbers.TestersOf(place.Owner).empty(), *place.Value != 0);
        });
        // Four places bound the time at 400 battles for a name. The list is never empty, as a name
        // arises only with its first place.
        first.resize(std::min<size_t>(first.size(), 4));
        const bool noticed = std::ranges::any_of(first, [&](const auto& place) { return stage.Notices(place); });
        EXPECT_TRUE(noticed) << name << ", for example of " << first.front().Owner;
    }
}

}  // namespace
}  // namespace morvik

#include "tests/rules/battle/configuration/every_kind.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <set>

#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "tests/rules/battle/test_battle.h"

// MORVIK_BATTLES=100000 MORVIK_FIRST_SEED=1 build/rules_tests --gtest_filter='EveryKind.*' plays more of them.

namespace morvik {
namespace {

int32_t NumberFromEnvironment(const char* name, int32_t usual) {
    const char* value = std::getenv(name);
    return value ? std::atoi(value) : usual;
}

template <class Table>
std::string AnyIdOf(const Table& table, IRandom& random) {
    return table.GetAt(random.NextInt(table.Count())).Key;
}

// The kinds that have not yet been seen at work: a status effect given, a property cast, a talent shown, a minion's
// effect, a blessing or an active family bonus on a living character.
class UnseenKinds {
public:
    UnseenKinds() {
        Expect<StatusEffectType>();
        Expect<SpecialProperty>();
        Expect<TalentSkillType>();
        Expect<FamilyBonusType>();
        Expect<BlessingType>();
        Expect<MinionEffectType>();
        See(MinionEffectType::Taunt);  // only another name for damage
    }

    void SeeCast(const CharacterSpecialInstance* special) {
        if (!special) return;
        for (const auto& property : special->Properties) See(property->PropertyType());
    }

    void SeeBattle(const TestBattle& battle) {
        SeeRecords(battle, battle.Log.Records);
        for (const CharacterInstance* hero : battle.GetLivingCharacters(true)) {
            for (int32_t i = 0; i < hero->FamilyBonusCount(); i++) {
                if (hero->GetFamilyBonus(i).CanApplyBonus()) See(hero->GetFamilyBonus(i).BonusType());
            }
            for (const auto& blessing : hero->Blessings) {
                if (blessing) See(blessing->Configuration.Blessing());
            }
            for (const MinionInstance* minion : hero->Minions) {
                for (const auto& effect : minion->Effects) See(effect->EffectType());
            }
        }
    }

    std::string Text() const {
        std::string text;
        for (const std::string& name : _names) text += name + "\n";
        return text;
    }

private:
    template <class Enum>
    void Expect() {
        for (const auto& entry : EnumTableOf(Enum{}).Entries()) {
            if (const auto kind = static_cast<Enum>(entry.Value); NameOf(kind) != "None") _names.insert(FullName(kind));
        }
    }
    template <class Enum>
    static std::string FullName(Enum kind) {
        return TypeName<Enum>() + " " + NameOf(kind);
    }
    template <class Enum>
    void See(Enum kind) {
        if (!_names.empty()) _names.erase(FullName(kind));
    }

    void SeeRecords(const TestBattle& battle, const SpecialActions& records) {
        for (const SpecialAction& record : records) {
            if (record->StatusEffectKey != 0) {
                See(battle.BattleConfig().StatusEffects.Item(record->StatusEffectConfigId)->StatusEffect());
            }
            if (record->HighlightTalentAction) See(record->Target->TalentSkill->TalentSkillType());
            SeeRecords(battle, record->SideEffects);
        }
    }

    std::set<std::string> _names;
};

// Testers against brutes who cast the testers' specials, with anything that a level or a hex map can add.
class Arena {
public:
    Arena() {
        BattleConfiguration& battle = *_ground.Config->Battle;
        for (const auto& [id, hero] : _all.Heroes) {
            if (id.starts_with("tester")) _testers.Add(id, hero);
        }
        battle.Heroes = _testers;
        battle.CharacterSpecials = _all.CharacterSpecials;
        battle.StatusEffects = _all.StatusEffects;
        battle.OverridableStatusEffects = _all.OverridableStatusEffects;
        battle.SpecialProperties = _all.SpecialProperties;
        battle.PassiveSkills = _all.PassiveSkills;
        battle.TalentSkills = _all.TalentSkills;
        battle.Families = _all.Families;
        battle.FamilyBonuses = _all.FamilyBonuses;
        battle.Blessings = _all.Blessings;
        battle.Minions = _all.Minions;
        battle.MinionEffects = _all.MinionEffects;
        battle.AlternativeForms = _all.AlternativeForms;
        _turnLimit = battle.LevelProperties;
    }

    void Arrange(IRandom& random) {
        BattleConfiguration& battle = *_ground.Config->Battle;
        for (std::string& hero : _ground.SetUp.Heroes) hero = AnyIdOf(_testers, random);
        for (const char* enemy : {"brute", "dummy"}) {
            battle.Enemies.Item(enemy)->SpecialIds = {_testers.Item(AnyIdOf(_testers, random))->SpecialId,
                                                      _testers.Item(AnyIdOf(_testers, random))->SpecialId};
            battle.Enemies.Item(enemy)->Init(battle);
        }

        battle.LevelProperties = _turnLimit;
        const std::string id = AnyIdOf(_all.LevelProperties, random);
        const auto& property = _all.LevelProperties.Item(id);
        const LevelPropertyType kind = property->PropertyType();
        if (kind != LevelPropertyType::LimitedTurns && kind != LevelPropertyType::Horde) {
            battle.LevelProperties.Add(id, property);
        }

        const bool isHexMap = random.NextBool(200);
        _ground.SetUp.Type = isHexMap ? BattleType::HexMap : BattleType::PvE;
        _ground.SetUp.Blessings.Clear();
        for (int32_t i = 0; isHexMap && i < 3; i++) _ground.SetUp.Blessings.SetItem(AnyIdOf(_all.Blessings, random), 2);
    }

    // Twice the same for one seed.
    std::unique_ptr<TestBattle> Start(int32_t seed) const {
        auto battle = std::make_unique<TestBattle>(_ground, seed);
        auto random = DeterministicRandom::WithSeed(-seed);
        for (HeroInstance* hero : battle->HeroInstances) {
            hero->TalentSkill = _all.TalentSkills.Item(AnyIdOf(_all.TalentSkills, random))
                                    ->CreateInstance(hero, battle->BattleConfig(), 300, &battle->Random);
        }
        return battle;
    }

private:
    static void WearHeroesDown(LogicConfiguration& config, LevelConfiguration&) {
        config.Events.Create();
        config.Events->HexMap.Create();
        config.Events->HexMap->MaxHealthReductionFromDamagePerMil = 100;
    }

    const BattleConfiguration& _all = *ConfigurationOfEveryKind()->Battle;
    BattleConfiguration::Table<HeroConfiguration> _testers;
    BattleConfiguration::Table<LevelPropertyConfiguration> _turnLimit;
    TestGround _ground{
        {.Config = R"({
            "enemies": [{"id": "brute", "baseHealth": 1500, "baseAttack": 170, "maxMana": 30, "armorPerMil": 300},
                        {"id": "dummy", "element": "Blue", "baseHealth": 1200, "baseAttack": 130, "maxMana": 20}],
            "levelProperties": [{"id": "hurry", "propertyType": "LimitedTurns", "maxTurns": 25}],
            "items": [
                {"id": "salts", "itemType": "Battle", "sideAffected": "Heroes", "typeOfTarget": "NearToTarget",
                 "directSpecialEffectType": "Revival", "healthPoints": 200},
                {"id": "brew", "itemType": "Battle", "sideAffected": "Enemies", "typeOfTarget": "NearToTarget",
                 "statusEffectTurns": 3, "statusEffects": ["any_max_health_based_burn", "any_unnatural_pact",
                 "any_mana_drain_on_gain", "any_stored_damage_effect_on_last_turn", "any_earthquake"]}]})",
         .Waves = {{{"brute", 0}, {"dummy", 2000}, {"brute", 4000}}, {{"dummy", 1000}, {"", 0}, {"brute", 3000}}},
         .Steady = false,
         .Adjust = WearHeroesDown,
         .Talented = true}};
};

// Mostly a special at somebody; now and then anything, also what no screen would send.
std::shared_ptr<BattleAction> DrawAction(const TestBattle& battle, IRandom& random) {
    if (battle.CanCastEventSpecial()) return std::make_shared<UseEventSpecialAction>(0, 0);
    const int32_t a = random.NextInt(-1, 5);
    const int32_t b = random.NextInt(-1, 5);
    const bool isEnemy = random.NextBool(500);
    const int32_t kind = random.NextInt(20);
    if (kind == 0) return std::make_shared<UseItemAction>(0, 0, isEnemy ? "brew" : "salts", b, isEnemy);
    if (kind == 1) return std::make_shared<UseHeroSpecialAction>(0, 0, a, b, isEnemy);
    if (kind < 6) return std::make_shared<TriggerSpecialElementAction>(0, 0, a, b);
    for (const HeroInstance* hero : battle.HeroInstances) {
        const auto* special = hero->GetSpecial();
        const CharacterList targets = battle.GetPossibleTargets(special->SideAffected(), SpecialEffectType::None);
        if (!hero->CanUseSpecial() || targets.empty()) continue;
        const CharacterInstance* target = BattleLogic::Pick(targets, random);
        return std::make_shared<UseHeroSpecialAction>(0, 0, hero->Index, target->Index, target->IsEnemy());
    }
    return nullptr;
}

void PlayOneAction(TestBattle& battle, IRandom& random, UnseenKinds& unseen) {
    const auto action = DrawAction(battle, random);
    if (!action || battle.CanPerformAction(*action) != BattleActionResultCode::Ok) {
        Position p1, p2;
        ASSERT_TRUE(battle.FindValidMove(p1, p2, random));
        return battle.Switch(p1, p2);
    }
    if (const auto* cast = dynamic_cast<const UseHeroSpecialAction*>(action.get())) {
        unseen.SeeCast(battle.Hero(cast->HeroIndex).GetSpecial(true));
    }
    battle.PerformAction(*battle.Actions.emplace_back(action));
}

void AssertWithinBounds(const TestBattle& battle) {
    for (const bool heroSide : {true, false}) {
        for (const CharacterInstance* one : battle.GetCurrentCharacters(heroSide)) {
            ASSERT_TRUE(one->CurrentHealth >= 0 && one->CurrentHealth <= one->CurrentMaxHealth) << one->ToString();
            ASSERT_TRUE(one->CurrentMana >= 0 && one->CurrentMana <= one->MaxMana) << one->ToString();
            ASSERT_TRUE(one->CurrentArmor >= 0 && one->CurrentArmor <= one->MaxArmor) << one->ToString();
        }
    }
}

void PlayAndReplay(Arena& arena, int32_t seed, UnseenKinds& unseen) {
    auto random = DeterministicRandom::WithSeed(seed);
    arena.Arrange(random);
    const auto battle = arena.Start(seed);
    while (!battle->IsBattleFinished()) {
        ASSERT_NO_FATAL_FAILURE(PlayOneAction(*battle, random, unseen));
        ASSERT_NO_FATAL_FAILURE(AssertWithinBounds(*battle));
        ASSERT_LT(battle->Actions.size(), 2000u);
        unseen.SeeBattle(*battle);
        battle->Clear();
    }
    const auto replayed = arena.Start(seed);
    replayed->Replay(battle->Actions, false);
    ASSERT_EQ(replayed->GetDebugStatus(nullptr, true), battle->GetDebugStatus(nullptr, true));
}

TEST(EveryKind, RandomBattlesEndWithinBoundsAndReplayAlike) {
    constexpr int32_t UsualCount = 300;
    const int32_t first = NumberFromEnvironment("MORVIK_FIRST_SEED", 1);
    const int32_t count = NumberFromEnvironment("MORVIK_BATTLES", UsualCount);
    Arena arena;
    UnseenKinds unseen;
    for (int32_t seed = first; seed < first + count; seed++) {
        SCOPED_TRACE("seed " + TextForm(seed));
        EXPECT_NO_THROW(PlayAndReplay(arena, seed, unseen));
    }
    std::cout << count << " battles. Kinds that never acted:\n" << (unseen.Text().empty() ? "none\n" : unseen.Text());
    EXPECT_TRUE(count < UsualCount || unseen.Text().empty());
}

}  // namespace
}  // namespace morvik

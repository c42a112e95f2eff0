/*
 * Prepares random battles that can be played twice alike, and draws the moves for them. One Arena
 * serves many battles: Arrange, Cast, PlayUnder and Bless rewrite the shared _ground in place, and
 * Start builds a battle from whatever _ground holds at that moment. So the arranging comes first,
 * and a second Start for a replay has to come before the next change. The Draw functions keep no
 * state; they read the battle and take their chances from the generator passed in.
 */
#pragma once

#include <memory>

#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "tests/rules/battle/configuration/every_kind.h"
#include "tests/rules/battle/test_battle.h"

namespace morvik {

// Picks by index, so a seed leads to the same id only while the table keeps its order. The table
// needs at least one entry, or there is no index to draw.
template <class Table>
std::string AnyIdOf(const Table& table, IRandom& random) {
    return table.GetAt(random.NextInt(table.Count())).Key;
}

// Testers against brutes who cast the testers' specials, with anything that a level or a hex map can add.
class Arena {
public:
    // The members are ready before this body runs, so it only fills the ground's small
    // configuration with the tables of _all. Enemies, items and level properties stay those of the
    // JSON below.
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
        // Saved while the table still holds just what the ground began with, the "hurry" limit;
        // Arrange goes back to this copy each time.
        _turnLimit = battle.LevelProperties;
        CheckedCast<BattleItemConfiguration>(&*_ground.Config->Inventory->Items.Item("brew"))->StatusEffects = _brewed;
    }

    // Replaces what the battle before was given, so nothing piles up from seed to seed. The draws
    // come in a fixed order; a new one in between changes the battles of all seeds.
    void Arrange(IRandom& random) {
        BattleConfiguration& battle = *_ground.Config->Battle;
        for (std::string& hero : _ground.SetUp.Heroes) hero = AnyIdOf(_testers, random);
        for (const char* enemy : {"brute", "dummy"}) {
            // Elements in braces are evaluated from left to right, so the first special is always
            // drawn before the second. Both may turn out the same.
            battle.Enemies.Item(enemy)->SpecialIds = {_testers.Item(AnyIdOf(_testers, random))->SpecialId,
                                                      _testers.Item(AnyIdOf(_testers, random))->SpecialId};
            battle.Enemies.Item(enemy)->Element = static_cast<ElementType>(random.NextInt(1, 6));
            // Comes last, when the new specials and the element are in place.
            battle.Enemies.Item(enemy)->Init(battle);
        }

        // Drops the property of the battle before but keeps the turn limit.
        battle.LevelProperties = _turnLimit;
        const std::string id = AnyIdOf(_all.LevelProperties, random);
        const auto& property = _all.LevelProperties.Item(id);
        const LevelPropertyType kind = property->PropertyType();
        // A drawn LimitedTurns would be a second limit beside "hurry". For it and for Horde
        // nothing is added, and the battle has the turn limit alone.
        if (kind != LevelPropertyType::LimitedTurns && kind != LevelPropertyType::Horde) {
            battle.LevelProperties.Add(id, property);
        }

        // Chances are per mil, as the share of 1000 for "all" in Cast shows; 200 makes about one
        // battle in five a hex map.
        const bool isHexMap = random.NextBool(200);
        _ground.SetUp.Type = isHexMap ? BattleType::HexMap : BattleType::PvE;
        _ground.SetUp.Blessings.Clear();
        // The same blessing can be drawn again, which SetItem takes as one more write of the same
        // 2; three draws therefore give one to three blessings. Outside a hex map the loop draws
        // nothing.
        for (int32_t i = 0; isHexMap && i < 3; i++) _ground.SetUp.Blessings.SetItem(AnyIdOf(_all.Blessings, random), 2);
    }

    // Twice the same for one seed.
    std::unique_ptr<TestBattle> Start(int32_t seed) const {
        // On the heap, because the talents below keep a pointer to the battle's Random, which must
        // not move when the battle is handed to the caller.
        auto battle = std::make_unique<TestBattle>(_ground, seed);
        // The talents are chosen with a generator of their own, so that the choice takes no
        // numbers from battle->Random.
        auto random = DeterministicRandom::WithSeed(-seed);
        for (HeroInstance* hero : battle->HeroInstances) {
            hero->TalentSkill = _all.TalentSkills.Item(AnyIdOf(_all.TalentSkills, random))
                                    ->CreateInstance(hero, battle->BattleConfig(), 400, &battle->Random);
        }
        return battle;
    }

    // All or many are, or cast like, one of these testers.
    void Cast(const std::vector<std::string>& testers, IRandom& random) {
        // Without testers there is nothing to pick from, and the arrangement stays as it is.
        if (testers.empty()) return;
        // In half of the calls every hero is replaced, otherwise each with a chance of 60 %; the
        // others remain as Arrange drew them.
        const int32_t share = random.NextBool(500) ? 1000 : 600;
        for (std::string& hero : _ground.SetUp.Heroes) {
            if (random.NextBool(share)) hero = BattleLogic::Pick(testers, random);
        }
        // Some live on what enemies do for themselves.
        const bool enemiesDoAlike = random.NextBool(600);
        // Only the first special changes, the second stays. This needs a first one to exist, so
        // Arrange has to run before, which gives both enemies two.
        for (const auto& [id, enemy] : _ground.Config->Battle->Enemies) {
            enemy->SpecialIds.front() =
                enemiesDoAlike ? _testers.Item(BattleLogic::Pick(testers, random))->SpecialId : "any_heal";
        }
    }
    // Clears the turn limit too, so the battle is played under this property alone until the next
    // Arrange. The name must be an id of _all.
    void PlayUnder(const std::string& levelProperty) {
        _ground.Config->Battle->LevelProperties.Clear();
        _ground.Config->Battle->LevelProperties.Add(levelProperty, _all.LevelProperties.Item(levelProperty));
    }
    // Blessings are put on a hex map, as in Arrange, so the type is set along with them.
    void Bless(const std::string& blessing) {
        _ground.SetUp.Type = BattleType::HexMap;
        _ground.SetUp.Blessings.Clear();
        _ground.SetUp.Blessings.Add(blessing, 2);
    }

private:
    // Handed to _ground as Adjust. Events and its HexMap are created first, since the value lives
    // inside them; 100 per mil is a tenth.
    static void WearHeroesDown(LogicConfiguration& config, LevelConfiguration&) {
        config.Events.Create();
        config.Events->HexMap.Create();
        config.Events->HexMap->MaxHealthReductionFromDamagePerMil = 100;
    }

    const std::vector<std::string> _brewed = {"any_max_health_based_burn", "any_unnatural_pact",
                                              "any_mana_drain_on_gain", "any_stored_damage_effect_on_last_turn",
                                              "any_earthquake"};
    // The reference outlives the pointer returned here, because the function keeps the
    // configuration in a static of its own.
    const BattleConfiguration& _all = *ConfigurationOfEveryKind()->Battle;
    BattleConfiguration::Table<HeroConfiguration> _testers;
    BattleConfiguration::Table<LevelPropertyConfiguration> _turnLimit;
    // The item ids "salts" and "brew" are those that DrawAction asks for, and the enemy ids those
    // that Arrange looks up; they must be renamed together.
    TestGround _ground{
        {.Config = R"({
            "enemies": [{"id": "brute", "baseHealth": 1500, "baseAttack": 170, "maxMana": 30, "armorPerMil": 300},
                        {"id": "dummy", "type": "Boss", "element": "Blue", "baseHealth": 1200, "baseAttack": 130, "maxMana": 20}],
            "levelProperties": [{"id": "hurry", "propertyType": "LimitedTurns", "maxTurns": 25}],
            "items": [
                {"id": "salts", "itemType": "Battle", "sideAffected": "Heroes", "typeOfTarget": "NearToTarget",
                 "directSpecialEffectType": "Revival", "healthPoints": 200},
                {"id": "brew", "itemType": "Battle", "sideAffected": "Enemies", "typeOfTarget": "NearToTarget",
                 "directSpecialEffectType": "Damage", "healthPoints": 50, "statusEffectTurns": 3}],
            "weapons": [{"id": "default", "rarity": 3, "stats": [
                {"stat": "Attack", "ascensionLevelToUnlock": 1, "baseStatValuePerMil": 20000,
                 "statValueStepIncrementPerMil": 0, "increaseOnlyOnAscension": false},
                {"stat": "Defense", "ascensionLevelToUnlock": 1, "baseStatValuePerMil": 20000,
                 "statValueStepIncrementPerMil": 0, "increaseOnlyOnAscension": false}]}]})",
         .Waves = {{{"brute", 0}, {"dummy", 2000}, {"brute", 4000}}, {{"dummy", 1000}, {"", 0}, {"brute", 3000}}},
         .Steady = false,
         .Adjust = WearHeroesDown,
         .Talented = true,
         .SpecialLevel = 3}};
};

// Mostly a special at somebody; now and then anything, also what no screen would send.
inline std::shared_ptr<BattleAction> DrawAction(const TestBattle& battle, IRandom& random) {
    // An event special goes before all else and uses up no random number.
    if (battle.CanCastEventSpecial()) return std::make_shared<UseEventSpecialAction>(0, 0);
    // Starts at -1, which is no index, so that actions with an impossible hero or target are tried
    // as well.
    const int32_t a = random.NextInt(-1, 5);
    const int32_t b = random.NextInt(-1, 5);
    const bool isEnemy = random.NextBool(500);
    // Of the twenty values 0 and 1 use an item, 2 casts blindly, 3 to 6 trigger an element, 7 to 9
    // give no action, and 10 to 19, half of all, go on to the heroes below.
    const int32_t kind = random.NextInt(20);
    // One flag chooses both the item and the side, so brew goes to enemies and salts to heroes;
    // only the index b may be wrong.
    if (kind < 2) return std::make_shared<UseItemAction>(0, 0, isEnemy ? "brew" : "salts", b, isEnemy);
    if (kind == 2) return std::make_shared<UseHeroSpecialAction>(0, 0, a, b, isEnemy);
    if (kind < 7) return std::make_shared<TriggerSpecialElementAction>(0, 0, a, b);
    if (kind < 10) return nullptr;  // enemies act only after a move of tiles
    // Takes the first hero in order who is ready and has a target. The special is read before that
    // check, so each hero needs one.
    for (const HeroInstance* hero : battle.HeroInstances) {
        const auto* special = hero->GetSpecial();
        const CharacterList targets = battle.GetPossibleTargets(special->SideAffected(), SpecialEffectType::None);
        if (!hero->CanUseSpecial() || targets.empty()) continue;
        const CharacterInstance* target = BattleLogic::Pick(targets, random);
        return std::make_shared<UseHeroSpecialAction>(0, 0, hero->Index, target->Index, target->IsEnemy());
    }
    return nullptr;
}

// Unlike DrawAction this never returns null: either the event special or a move that the board
// allows.
inline std::shared_ptr<BattleAction> DrawTiles(const TestBattle& battle, IRandom& random) {
    if (battle.CanCastEventSpecial()) return std::make_shared<UseEventSpecialAction>(0, 0);
    Position p1, p2;
    // The call inside is needed for its effect, as it fills p1 and p2.
    GLH::Assert(battle.FindValidMove(p1, p2, random));
    return std::make_shared<SwitchElementsAction>(0, 0, p1.X, p1.Y, p2.X, p2.Y);
}

inline std::shared_ptr<BattleAction> DrawPossibleAction(const TestBattle& battle, IRandom& random) {
    const auto action = DrawAction(battle, random);
    // The null check comes first because a drawn action may be null. Refused and absent actions
    // both end in a move of tiles.
    const bool isPossible = action && battle.CanPerformAction(*action) == BattleActionResultCode::Ok;
    return isPossible ? action : DrawTiles(battle, random);
}

}  // namespace morvik

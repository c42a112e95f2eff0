/*
 * Plays 150 seeded battles with the shipped heroes and specials, checks the bounds of health and
 * mana after each step, then replays the recorded actions in a second battle and compares the two
 * end states. For each seed the shared ground is given new heroes and brute specials before either
 * battle is built, and both are built from it unchanged. The moves come from a random source apart
 * from the battle's own, so choosing them does not disturb what is replayed.
 */
#include <gtest/gtest.h>

#include "rules/battle/configuration/battle_configuration.h"
#include "tests/rules/battle/test_battle.h"
#include "tests/rules/sample_state.h"

namespace morvik {
namespace {

template <class T>
void AddShipped(BattleConfiguration::Table<T>& table, const BattleConfiguration::Table<T>& shipped) {
    for (const auto& [id, entry] : shipped) table.SetItem(id, entry);
}

// Heroes of the game against brutes who cast the game's specials.
TestGround GroundWithShippedCast() {
    // AnyAction names the item salts and the test edits the enemy brute, so both ids have to stay.
    // The limit of 25 turns brings a battle to an end in which neither side wins.
    TestGround ground(
        {.Config = R"({"enemies": [{"id": "brute", "baseHealth": 700, "baseAttack": 250, "maxMana": 30}],
        "levelProperties": [{"id": "hurry", "propertyType": "LimitedTurns", "maxTurns": 25}],
        "items": [{"id": "salts", "itemType": "Battle", "sideAffected": "Heroes", "typeOfTarget": "NearToTarget",
                   "directSpecialEffectType": "Revival", "healthPoints": 200}]})",
         .Waves = {{{"brute", 0}, {"brute", 2000}, {"brute", 5000}}, {{"brute", 1000}, {"", 0}, {"brute", 3500}}},
         .Steady = false});
    const BattleConfiguration& shipped = *SampleConfiguration()->Battle;
    BattleConfiguration& battle = *ground.Config->Battle;
    battle.Heroes = shipped.Heroes;
    // Merged, not assigned like the other tables, so the ground's own specials remain beside the
    // shipped ones.
    AddShipped(battle.CharacterSpecials, shipped.CharacterSpecials);
    battle.StatusEffects = shipped.StatusEffects;
    battle.SpecialProperties = shipped.SpecialProperties;
    battle.PassiveSkills = shipped.PassiveSkills;
    battle.TalentSkills = shipped.TalentSkills;
    battle.Families = shipped.Families;
    battle.FamilyBonuses = shipped.FamilyBonuses;
    battle.Minions = shipped.Minions;
    battle.MinionEffects = shipped.MinionEffects;
    battle.AlternativeForms = shipped.AlternativeForms;
    return ground;
}

// Any input at all, also one that no screen would send.
std::shared_ptr<BattleAction> AnyAction(IRandom& random) {
    // Drawn in statements of their own because C++ leaves the order of function arguments open,
    // and another order would give other battles for the same seed. The range starts below zero so
    // that bad indexes come up.
    const int32_t a = random.NextInt(-2, 7);
    const int32_t b = random.NextInt(-2, 7);
    const bool isEnemy = random.NextBool(500);
    switch (random.NextInt(3)) {
        case 0: return std::make_shared<UseHeroSpecialAction>(0, 0, a, b, isEnemy);
        case 1: return std::make_shared<UseItemAction>(0, 0, "salts", b, isEnemy);
        default: return std::make_shared<TriggerSpecialElementAction>(0, 0, a, b);
    }
}

void ExpectWithinBounds(const TestBattle& battle) {
    for (const bool heroSide : {true, false}) {
        for (const CharacterInstance* character : battle.GetCurrentCharacters(heroSide)) {
            EXPECT_LE(character->CurrentHealth, character->CurrentMaxHealth);
            EXPECT_TRUE(character->CurrentMana >= 0 && character->CurrentMana <= character->MaxMana);
        }
    }
}

TEST(RandomBattles, EndWithoutAFailureAndReplayAlike) {
    TestGround ground = GroundWithShippedCast();
    BattleConfiguration& config = *ground.Config->Battle;
    const auto anyOf = [](const auto& table, IRandom& random) {
        return table.GetAt(random.NextInt(table.Count())).Key;
    };
    for (int32_t seed = 1; seed <= 150; seed++) {
        SCOPED_TRACE("seed " + TextForm(seed));
        auto random = DeterministicRandom::WithSeed(seed);
        for (std::string& hero : ground.SetUp.Heroes) hero = anyOf(config.Heroes, random);
        // A braced list is evaluated from left to right, so the two draws keep their order; both
        // may give the same special.
        config.Enemies.Item("brute")->SpecialIds = {anyOf(config.CharacterSpecials, random),
                                                    anyOf(config.CharacterSpecials, random)};
        TestBattle battle(ground, seed);
        while (!battle.IsBattleFinished()) {
            const auto action = AnyAction(random);
            if (battle.CanPerformAction(*action) == BattleActionResultCode::Ok) {
                // Stored as well as played, because the second battle repeats this list.
                battle.ReplayAction(*battle.Actions.emplace_back(action));
            } else {
                battle.PlayAutomatically(random);
            }
            ExpectWithinBounds(battle);
            // Turns a battle that never ends into a failure.
            ASSERT_LT(battle.Actions.size(), 2000u);
        }
        TestBattle replayed(ground, seed);
        replayed.Replay(battle.Actions, false);
        EXPECT_EQ(replayed.GetDebugStatus(nullptr, true), battle.GetDebugStatus(nullptr, true));
    }
}

}  // namespace
}  // namespace morvik

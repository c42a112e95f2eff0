#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/map/level_configuration.h"
#include "tests/rules/battle/battle_log.h"

namespace morvik {

// A battle from a few lines, with a small configuration of its own whose numbers can be worked out by hand:
//
//     TestBattle battle({.Config = R"({"statusEffects": [{"id": "hush", "statusEffect": "Silence", "buff":
//     "MinorDebuff"}],
//                                      "heroes": [{"id": "red", "baseAttack": 300}]})",
//                        .Waves = {{{"dummy", 0}, {"dummy", 2000}}}});
//     battle.Give(battle.Enemy(1), "hush", 2);
//     battle.Cast(0, battle.Enemy(1));
//     EXPECT_THAT(battle.Log.Steps(), Contains("enemy1 Damage 550"));
//
// A blow does attack - defence / 2; critical +100%, strong colour +50%, weak colour -50%. It has:
//
//   heroes    "red", "green", "blue", "yellow", "purple": health 1000, attack 100, defence 100, mana 100, special
//   "strike" enemies   "dummy": yellow, health 1000, attack 0 (it never attacks), defence 100, no special;
//             "brute": the same with attack 100, every second turn
//   specials  "strike": 200% of the attack at one enemy; "mindless_attack"
//   weapons   "default": no stats, every colour; a hero takes a weapon of his own id instead, if there is one
//
// A tile gives its heroes 10 mana for a hit, 5 for a miss, 4 for an empty column. An enemy gains 10 a turn, 2 a hit.

struct Foe {
    std::string Id;  // empty for a slot that stays empty
    int32_t LeftPositionPerMil = 0;
    int32_t BottomPositionPerMil = 0;
};

struct BattleSetUp {
    // Members of the battle configuration, and "items". An entry of a table changes the one of its id or is new; what
    // a new one leaves out is 0, or for heroes and enemies as above. The level has all the "levelProperties", and the
    // player two of each item.
    std::string Config = "{}";
    std::vector<std::string> Heroes = {"red", "green", "blue", "yellow", "purple"};
    std::vector<std::vector<Foe>> Waves = {{{"dummy", 0}}};
    BattleType Type = BattleType::PvE;
    int32_t Seed = 1;
    // Damage has no spread (every draw from a range of three takes the middle), and after each round of matching the
    // board is the first one again, so that nothing cascades. Switch it off for a battle as it is really played.
    bool Steady = true;
    // For what JSON cannot say here: other sections, waves of common enemies.
    std::function<void(LogicConfiguration&, LevelConfiguration&)> Adjust = {};
    bool Talented = false;  // the heroes, who then need a class, have the first node of its talents
    int32_t SpecialLevel = 1;
    IndexedDictionary<std::string, int32_t> Blessings = {};
};

// The configuration and level of a set-up; many battles can share them.
struct TestGround {
    explicit TestGround(BattleSetUp setUp);

    BattleSetUp SetUp;
    std::shared_ptr<LogicConfiguration> Config;
    LevelConfiguration Level;
};

// The battle's generator, which notes each draw: "int(5)", "range(49, 51)", "bool(100)".
class WatchedRandom : public IRandom {
public:
    int64_t GetState() const override { return _random.GetState(); }
    int32_t NextInt(int32_t value) override;
    int32_t NextInt(int32_t minValue, int32_t maxValue) override;
    int32_t NextInt() override { return NextInt(0); }
    bool NextBool(int32_t probabilityPerMil) override;

    std::vector<std::string> Draws;

protected:
    WatchedRandom(int32_t seed, bool steady) : _random(DeterministicRandom::WithSeed(seed)), _steady(steady) {}

private:
    DeterministicRandom _random;
    bool _steady;
};

class TestBattle : private WatchedRandom, public BattleLogic {
public:
    explicit TestBattle(BattleSetUp setUp = {});
    TestBattle(const TestGround& ground, int32_t seed);

    BattleLog Log;                                       // every callback since the set-up or Clear()
    using WatchedRandom::Draws;                          // and every draw
    std::vector<std::shared_ptr<BattleAction>> Actions;  // all that were applied
    void Clear();

    HeroInstance& Hero(int32_t index) const { return Present(GetHeroInstance(index)); }
    EnemyInstance& Enemy(int32_t index) const { return Present(GetEnemyInstance(index)); }
    std::vector<int32_t> HeroHealths() const;
    std::vector<int32_t> EnemyHealths() const;

    // ---- arranging ----

    // Five rows, row 0 first, of tiles like "R" or, with a kind, "Rh": h v x 5 (blasts), b(omb), f(rozen), t T (target
    // practice), e(vent). Spaces between them are free.
    void SetBoard(const std::vector<std::string>& rows);
    std::vector<std::string> BoardRows() const;  // "R G Bv Y P R G"
    GridElementState& Cell(Position position) { return _board[position]; }
    std::string Refills;  // the colours of the next new tiles, "RGB"; after them they are drawn

    // A status effect of the configuration, from a caster who may be none.
    void Give(CharacterInstance& target, const std::string& statusEffectId, int32_t turns = 3,
              CharacterInstance* caster = nullptr, int32_t level = 1);

    // ---- acting; SkipTurn() lets the enemies have their turn ----

    template <class Action, class... Arguments>
    void Act(Arguments... arguments) {
        const auto action = std::make_shared<Action>(0, 0, arguments...);
        PerformAction(*action);
        Actions.push_back(action);
    }
    void Switch(Position p1, Position p2) { Act<SwitchElementsAction>(p1.X, p1.Y, p2.X, p2.Y); }
    // These two fill the caster's mana first.
    void Cast(int32_t heroIndex, const CharacterInstance& target);
    bool CastAsEnemy(int32_t enemyIndex);
    // One round of matching with plain tiles of a colour at these cells, and no turn after it.
    void Fire(ElementType color, const std::vector<Position>& cells);
    // A ready special or else a switch, chosen with the given generator.
    void PlayAutomatically(IRandom& random);

    BattleType TypeOfBattle() const override { return _type; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;
    const LevelConfiguration& GetLevelConfiguration(const LevelId&) const override { return _level; }

    using BattleLogic::DistributeSingleRewardType;
    using BattleLogic::GetRandomStartingTurnsToAttack;

private:
    ElementType ChooseElement() override;

    BattleType _type;
    LevelConfiguration _level;
};

}  // namespace morvik

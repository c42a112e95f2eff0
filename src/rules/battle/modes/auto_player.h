#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "core/random/deterministic_random.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_action.h"

namespace morvik {

class BattleData;

// Chooses moves and targets in the player's place. It only looks at the battle, which must outlive it, and draws from a
// generator of its own. The actions that it makes have no times yet.
class AutoPlayer {
public:
    AutoPlayer(const BattleLogic& battle, const DeterministicRandom& random) : _battle(battle), _random(random) {}

    // The event's special, a hero's, a special tile or a switch: the first that is possible. None when nothing is.
    // Each special is cast once in a turn, also when others fill it again: the turn must come to its end.
    std::shared_ptr<BattleAction> NextAction(int32_t targetEnemyIndex = BattleLogic::NoTargetIndex);

    // None when it cannot be cast now, or has nobody to reach.
    std::shared_ptr<BattleAction> EventSpecialAction() const;
    std::shared_ptr<BattleAction> HeroSpecialAction(const CharacterInstance& hero, int32_t targetEnemyIndex,
                                                    bool autoMove);

    bool HasValidSpecialTargets(const CharacterInstance& character, bool allowGhosts) const;
    bool HasValidSpecialTargets(const CharacterSpecialInstance& special, const CharacterInstance& caster,
                                bool allowGhosts) const;
    CharacterList GetHeroSpecialStatusTargets(const CharacterSpecialInstance& special, int32_t casterIndex,
                                              int32_t enemyTargetIndex) const;
    // A special that strikes wholly at random ignores the enemy that the player has marked.
    int32_t GetRandomMainTargetIfNeeded(const CharacterList& candidates, const CharacterSpecialInstance& special,
                                        int32_t defaultIndex);
    const CharacterInstance& ChooseTargetForSpecial(const CharacterList& targets);  // a ghost only when all are
    // None when it is of no use to anybody.
    const CharacterInstance* GetAutoCastTarget(const BattleItemConfiguration& item);
    bool FindValidMove(Position& p1, Position& p2) { return _battle.FindValidMove(p1, p2, _random); }

    // Plays a record that has its logic until the battle is over, or has lasted that many turns.
    static constexpr int32_t DefaultMaxTurns = 200;
    static void PlayToTheEnd(BattleData& battle, int32_t maxTurns = DefaultMaxTurns,
                             const std::function<void()>& afterAction = {});

private:
    std::shared_ptr<BattleAction> SpecialTileAction();

    const BattleLogic& _battle;
    DeterministicRandom _random;
    int32_t _turnOfCasts = -1;
    std::vector<int32_t> _castersOfTurn;
};

}  // namespace morvik

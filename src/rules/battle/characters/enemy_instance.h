#pragma once

#include <cstdint>
#include <memory>

#include "rules/battle/board/records/wave_formation.h"
#include "rules/battle/characters/character_instance.h"

namespace morvik {

class EnemyConfiguration;
class EnemyDefinition;

// A monster of a wave, a titan, or a hero of an opponent.
class EnemyInstance final : public CharacterInstance {
public:
    static constexpr int32_t NearToTargetRadiusPerMil = 2000;

    EnemyInstance(std::shared_ptr<const EnemyConfiguration> characterConfig,
                  std::shared_ptr<const EnemyDefinition> definition, const EnemyPositionInFormation& enemyPosition,
                  int32_t startingTurnsToAttack, const CharacterArguments& arguments);

    bool IsRemovedFromBattle = false;        // dead and taken off the field
    bool WasStunnedByWeakPointHits = false;  // it lost its last turn

    // Its share of the battle's loot.
    int32_t FoodRewardOnDefeat = 0;
    int32_t IronRewardOnDefeat = 0;
    int32_t RecruitsRewardOnDefeat = 0;
    int32_t ItemsRewardOnDefeat = 0;
    int32_t HeroesRewardOnDefeat = 0;
    int32_t WeaponsRewardOnDefeat = 0;

    const EnemyConfiguration& Configuration() const;
    const EnemyDefinition& Definition() const;
    bool Normal() const;
    bool Boss() const;  // also as the replacement of a boss
    bool Titan() const;
    bool IsBoss() const override { return Boss(); }
    bool IsTitan() const override { return Titan(); }

    // The enemy that a replacement stands in for; any other answers itself.
    EnemyInstance& OriginalEnemy() { return IsReplacement && _originalEnemy ? *_originalEnemy : *this; }
    const EnemyInstance& OriginalEnemy() const { return IsReplacement && _originalEnemy ? *_originalEnemy : *this; }
    void SetOriginalEnemy(EnemyInstance& original) { _originalEnemy = &original; }

    // ---- its place ----

    const EnemyPositionInFormation& PositionInFormation() const { return _enemyPosition; }
    int32_t LeftPositionPerMil() const { return _enemyPosition.LeftPositionPerMil; }
    int32_t BottomPositionPerMil() const { return _enemyPosition.BottomPositionPerMil; }
    int32_t SizeInColumns() const;  // a replacement has its original's
    bool IsNear(const CharacterInstance& target) const override;
    void RemoveFromBattle() { IsRemovedFromBattle = true; }
    void ReturnToBattle() { IsRemovedFromBattle = false; }

    // ---- its turns ----

    int32_t CurrentTurnsToAttack() const { return _currentTurnsToAttackPerMil / 1000; }
    void DelayTurnsToAttack(int32_t turns) { _currentTurnsToAttackPerMil += turns * 1000; }
    // Once in each enemies' turn: true when it attacks now.
    bool UpdateTurnAndCheckCanAttack();
    void AddManaPerTurn(const BattleConfiguration& battleConfig, BattleLogic& battleLogic);
    SpecialAction AddManaPerWeaponHit(const BattleConfiguration& battleConfig, int32_t currentCombos,
                                      BattleLogic& battleLogic);

    // ---- a titan's weak point: three hits on it in one turn stun him ----

    int32_t WeakPointPosition() const { return _weakPointColumn - LeftPositionPerMil() / 1000; }
    bool IsWeakPoint(int32_t columnIndex) const { return columnIndex == _weakPointColumn && Titan(); }
    bool IsStunnedByWeakPointHits() const { return _consecutiveWeakPointWeaponHits > 2; }
    void UpdateWeakPoint(IRandom& random);
    HitResult HitWeakpoint(BattleLogic& battleLogic, int32_t damage, const HitOptions& options, bool isDamageReflected);

    // ---- its values ----

    int32_t GetAttack(bool specialAttack, bool adjustedForPvp) const override;
    int32_t GetDefense(bool adjustedForPvp) const override;
    void UpdateAttack(int32_t attack);
    void OverrideStatsForTitan(int32_t attack, int32_t defense, int32_t maxHealth, int32_t maxArmor,
                               int32_t currentHealth, int32_t currentArmor);

    // Both bring it back to the field.
    SpecialAction Heal(int32_t healthPoints, BattleLogic& battleLogic, const HealOptions& options = {}) override;
    SpecialAction Revive(int32_t healthPoints, BattleLogic& battleLogic) override;

private:
    EnemyPositionInFormation _enemyPosition;
    EnemyInstance* _originalEnemy = nullptr;
    int32_t _currentTurnsToAttackPerMil;
    int32_t _weakPointColumn = -1;
    int32_t _consecutiveWeakPointWeaponHits = 0;
    // Still 0 while the family's passive effects are made, which therefore have no base attack; the server agrees.
    int32_t _pvpNormalAttackMultiplierPerMil = 0;
    int32_t _pvpSpecialAttackMultiplierPerMil = 0;
    int32_t _pvpDefenseMultiplierPerMil = 0;
};

}  // namespace morvik

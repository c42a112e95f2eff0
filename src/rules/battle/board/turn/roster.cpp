/*
 * Tells who is on each side of the battle and who is left, and settles the enemies that have run
 * out of health. Most questions about enemies go through CurrentWaveEnemies, so they concern the
 * current wave alone. Two tests of life are in use: the strict one, and one that also accepts
 * ghosts, which keeps a side in the battle while a ghost of it remains. Removing an enemy pays his
 * rewards, counts the kill and may raise the turn limit.
 */
#include <algorithm>
#include <functional>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/common/glh.h"
#include "rules/map/level_properties.h"

namespace morvik {

namespace {

constexpr float AlmostVictoryHealthShare = 0.33f;

bool Lives(const CharacterInstance* character) { return character->IsAlive(); }
bool LivesOrIsGhost(const CharacterInstance* character) { return character->IsAlive() || character->IsGhost(); }

template <class Character>
Character* WithIndex(const std::vector<Character*>& side, int32_t index) {
    // Compares the stored Index, not the place in the list. Null comes back when nobody matches, a
    // case GetFirstAliveHero checks for too.
    return GLH::RandomFirst(side, [index](const Character* character) { return character->Index == index; });
}

}  // namespace

// ---- who stands where ----

const EnemyList& BattleLogic::CurrentWaveEnemies() const {
    // Waves count from 1, so wave 1 is element 0. Any number outside the range gives this static
    // empty list, which lets callers loop without a check and keeps the returned reference valid.
    static const EnemyList nobody;
    return CurrentWave >= 1 && CurrentWave <= TotalWaves() ? EnemyWaves[static_cast<size_t>(CurrentWave - 1)] : nobody;
}

EnemyList BattleLogic::CurrentAliveEnemies() const { return GLH::Where(CurrentWaveEnemies(), Lives); }

HeroInstance* BattleLogic::GetHeroInstance(int32_t positionIndex) const {
    return WithIndex(HeroInstances, positionIndex);
}

EnemyInstance* BattleLogic::GetEnemyInstance(int32_t positionIndex) const {
    return WithIndex(CurrentWaveEnemies(), positionIndex);
}

CharacterInstance* BattleLogic::GetCharacter(bool isEnemy, int32_t positionIndex) const {
    if (isEnemy) return GetEnemyInstance(positionIndex);
    return GetHeroInstance(positionIndex);
}

CharacterList BattleLogic::GetCurrentCharacters(bool heroSide) const {
    if (heroSide) return {HeroInstances.begin(), HeroInstances.end()};
    return {CurrentWaveEnemies().begin(), CurrentWaveEnemies().end()};
}

CharacterList BattleLogic::GetLivingCharacters(bool heroSide) const {
    CharacterList side = GetCurrentCharacters(heroSide);
    std::erase_if(side, std::not_fn(Lives));
    return side;
}

// Nothing is filtered here: the fallen are in the list, and so is the character himself when he
// belongs to the current line-up.
CharacterList BattleLogic::GetAllies(const CharacterInstance& character) const {
    return GetCurrentCharacters(!character.IsEnemy());
}

CharacterList BattleLogic::GetEnemies(const CharacterInstance& character) const {
    return GetCurrentCharacters(character.IsEnemy());
}

std::vector<int32_t> BattleLogic::GetAliveCharacterIndexesOnOppositeSide(const CharacterInstance& caster,
                                                                         bool ignoreGhosts) const {
    std::vector<int32_t> indexes;
    for (const CharacterInstance* opponent : GetEnemies(caster)) {
        if (ignoreGhosts ? Lives(opponent) : LivesOrIsGhost(opponent)) indexes.push_back(opponent->Index);
    }
    return indexes;
}

// Falls back to the first hero of the team when nobody lives, so that a reference can be returned.
// The team must therefore have at least one hero.
HeroInstance& BattleLogic::GetFirstAliveHero() const {
    HeroInstance* hero = GLH::RandomFirst(HeroInstances, Lives);
    return hero ? *hero : *At(HeroInstances, 0);
}

// ---- who is left ----

bool BattleLogic::AreHeroesAlive() const { return GLH::Any(HeroInstances, LivesOrIsGhost); }
int32_t BattleLogic::AliveHeroCount() const { return GLH::Count(HeroInstances, Lives); }

bool BattleLogic::EnemiesAliveInCurrentWave() const {
    if (GLH::Any(CurrentWaveEnemies(), LivesOrIsGhost)) return true;
    // A horde holds its wave open while kills are outstanding: with 7 of 10 killed and nobody
    // standing, this is still true, and StartUserTurn does not move on to the next wave.
    return LevelProperties.ContainsKey(LevelPropertyType::Horde) && EnemiesKilledCount < TotalHordeEnemiesCount();
}

int32_t BattleLogic::EnemiesAliveInCurrentWaveCount() const { return GLH::Count(CurrentWaveEnemies(), LivesOrIsGhost); }

int32_t BattleLogic::TotalEnemiesAliveCount() const {
    int32_t count = 0;
    // Waves already passed are left out: in wave 2 of 3 this adds up waves 2 and 3. Before the
    // first wave the count starts at 1.
    for (int32_t wave = std::max(CurrentWave, 1); wave <= TotalWaves(); wave++) {
        count += GLH::Count(At(EnemyWaves, wave - 1), LivesOrIsGhost);
    }
    return count;
}

bool BattleLogic::IsAlmostVictory() const {
    if (CurrentWave != TotalWaves()) return false;
    int32_t health = 0;
    int32_t maxHealth = 0;
    for (const EnemyInstance* enemy : CurrentWaveEnemies()) {
        // Health below zero counts as zero, so a heavy last blow does not offset the others. With
        // 200 and -50 left of 500 each, the share is 200 / 1000 = 0.2, which is an almost victory.
        health += std::max(0, enemy->CurrentHealth);
        maxHealth += enemy->MaxHealth;
    }
    // A maximum of zero, as in an empty wave, is tested first to avoid the division.
    return maxHealth != 0 && static_cast<float>(health) / static_cast<float>(maxHealth) < AlmostVictoryHealthShare;
}

void BattleLogic::RemoveEnemiesWithoutHealthPoints() {
    for (EnemyInstance* enemy : CurrentWaveEnemies()) {
        // Skipping those already removed lets this be called again later in the turn, as
        // StartUserTurn may do, without paying for them twice.
        if (enemy->IsRemovedFromBattle || enemy->IsAlive()) continue;
        enemy->RemoveFromBattle();
        if (enemy->IsGhost()) continue;  // he pays when he falls for good
        FoodReward += enemy->FoodRewardOnDefeat;
        IronReward += enemy->IronRewardOnDefeat;
        OnEnemyDefeated(*enemy);
    }
}

void BattleLogic::OnEnemyDefeated(EnemyInstance& enemy) {
    if (enemy.IsGhost()) return;
    EnemiesKilledCount++;
    // The limit that Init took from the same property grows with each counted defeat, so kills buy
    // further turns.
    if (const auto* limit = FindLevelProperty<LimitedTurnsPropertyConfiguration>()) {
        _currentMaxTurns += limit->AdditionalTurnsOnEnemyDefeated;
    }
}

}  // namespace morvik

/*
 * Fills the waves of a level with enemies and sends newcomers into a horde. CreateEnemyWaves goes
 * through the level wave by wave: CreateWave draws the starting turns, ChooseEnemy finds a
 * definition for each slot, and CreateEnemy turns it into an instance with special, weapon and
 * effects. WaveInMaking carries what these steps must know about the wave so far. Hordes grow
 * later, from SpawnNewHordeEnemiesIfNeeded in the turn loop. Many choices are random, so the order
 * of draws is part of the result.
 */
#include <algorithm>
#include <numeric>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/province_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/weapons/weapon_instance.h"

namespace morvik {

namespace {

constexpr int32_t HordeStartingTurnsToAttack = 3;

// Each call makes a new definition, which matters because CreateEnemy may write talents into it.
std::shared_ptr<EnemyDefinition> CommonEnemy(const std::string& id, int32_t level) {
    auto definition = std::make_shared<EnemyDefinition>();
    definition->Id = id;
    definition->Level = level;
    definition->AscensionLevel = 1;
    definition->SpecialLevel = 1;
    return definition;
}

int32_t CountOfKind(const EnemyList& wave, const std::string& enemyId) {
    return GLH::Count(wave, [&](const EnemyInstance* enemy) { return enemy->IdConfig() == enemyId; });
}

}  // namespace

// ---- the waves of a level ----

struct BattleLogic::WaveInMaking {
    // Working state for a single wave, alive for one round of the loop in CreateEnemyWaves. It
    // only refers to the level and the formation, which must outlast it.
    const LevelConfiguration& Level;
    const WaveConfiguration* Predetermined;  // none for a wave of common enemies
    const WaveFormation& Formation;
    // Refers to the flag of the whole call, so once one wave has used it up, later waves see that.
    bool& AssassinIsOwed;  // the tutorial's, once in a battle
    // Indexed by slot, not by place in Enemies, because some slots may stay empty.
    std::vector<int32_t> StartingTurns = {};
    EnemyList Enemies = {};
    // Counts the kinds that were new to the wave when drawn at random. Fixed slots do not add to
    // it.
    int32_t DistinctRandomPicks = 0;
    bool HasAssassin = false;
};

EnemyList BattleLogic::CreateEnemyWaves(const LevelConfiguration& level, bool useTutorialAttackTurns,
                                        bool spawnAssassinForTutorial) {
    // Common waves come first and predetermined ones last. With 5 waves, 2 of them predetermined,
    // waves 0 to 2 are common, and waves 3 and 4 use entries 0 and 1 of the predetermined list.
    const int32_t commonWaves = level.NumberOfWaves - static_cast<int32_t>(level.PredeterminedWaves.size());
    std::vector<EnemyList> waves;
    EnemyList allEnemies;
    for (int32_t number = 0; number < level.NumberOfWaves; number++) {
        const auto* given = number < commonWaves ? nullptr : &At(level.PredeterminedWaves, number - commonWaves);
        const std::string formationId =
            given ? given->WaveFormationId : PickWaveFormation(level.CommonFormationIds, number);
        WaveInMaking wave{level, given, *GLH::Resolve(formationId, _battleConfig.WaveFormations),
                          spawnAssassinForTutorial};
        // Predetermined waves keep the ordinary attack turns even in the tutorial.
        CreateWave(wave, useTutorialAttackTurns && !given);
        // Has to happen before the list is moved away in the next step.
        allEnemies.insert(allEnemies.end(), wave.Enemies.begin(), wave.Enemies.end());
        waves.push_back(std::move(wave.Enemies));
    }
    EnemyWaves = std::move(waves);
    // Only the first wave gets these effects now. Later waves receive theirs in StartNextWave,
    // when they enter.
    if (!EnemyWaves.empty()) SetupMultipleStartingStatusEffects(EnemyWaves.front());
    return allEnemies;
}

// The wave number has no influence, so two common waves may get the same formation.
std::string BattleLogic::PickWaveFormation(const std::vector<std::string>& waveFormations, int32_t) {
    return Pick(waveFormations);
}

int32_t BattleLogic::GetEnemyAttackMultiplierPerMil(const LevelConfiguration& levelConfiguration) const {
    return levelConfiguration.EnemyAttackMultiplierPerMil;
}

void BattleLogic::CreateWave(WaveInMaking& wave, bool useTutorialAttackTurns) {
    auto slots = static_cast<int32_t>(wave.Formation.EnemyPositions.size());
    // Without a horde the total is -1, so the first wave is only trimmed for real hordes: a
    // formation of 5 with a horde of 3 fills 3 slots.
    if (TypeOfBattle() == BattleType::HexMap && TotalHordeEnemiesCount() > 0) {
        slots = std::min(slots, TotalHordeEnemiesCount());
    }
    // Drawn for all slots in advance, including those that turn out to stay empty.
    wave.StartingTurns = GetRandomStartingTurnsToAttack(slots, useTutorialAttackTurns);
    for (int32_t slot = 0; slot < slots; slot++) {
        if (auto definition = ChooseEnemy(wave, slot)) {
            wave.Enemies.push_back(&CreateEnemy(wave, slot, std::move(definition)));
        }
    }
    // Waits until the wave is complete, since family counts are taken over the whole side.
    SetUpFamilies({wave.Enemies.begin(), wave.Enemies.end()});
}

// The first enemies attack one after the other, the rest at random; then the slots are exchanged in pairs.
std::vector<int32_t> BattleLogic::GetRandomStartingTurnsToAttack(int32_t enemyCount, bool tutorial) {
    const int32_t limit = tutorial ? 3 : 4;
    std::vector<int32_t> turns;
    // For five enemies the limit is 4: the first four get 1, 2, 3 and 4, the fifth 1 plus a draw
    // from 0 to 3. In the tutorial the limit is 3, so nobody starts above 3.
    for (int32_t i = 0; i < enemyCount; i++) turns.push_back(1 + (i < limit ? i : Random.NextInt(limit)));

    std::vector<size_t> slots(turns.size());
    std::iota(slots.begin(), slots.end(), 0);
    // Drawn slots leave the list, so each is exchanged at most once. Of five slots, two pairs swap
    // and the last keeps its turn.
    while (slots.size() >= 2) {
        const size_t first = PickAndRemove(slots);
        const size_t second = PickAndRemove(slots);
        std::swap(turns[first], turns[second]);
    }
    return turns;
}

// A definition of the battle's own, or none for a slot that stays empty.
std::shared_ptr<EnemyDefinition> BattleLogic::ChooseEnemy(WaveInMaking& wave, int32_t slot) {
    const EnemyPositionInFormation& position = At(wave.Formation.EnemyPositions, slot);
    if (!wave.Predetermined) {
        const std::string id = position.ChooseRandomEnemy() ? ChooseRandomEnemyId(wave, slot)
                                                            : At(wave.Level.CommonEnemyIds, position.EnemyIndex);
        return CommonEnemy(id, DrawCommonEnemyLevel(wave.Level));
    }
    // A predetermined wave has no random enemies, so such a slot stays empty.
    if (position.ChooseRandomEnemy()) return nullptr;
    // Copied because the levels are adjusted below and CreateEnemy may add talents. Without the
    // copy these changes would end up in the level's configuration.
    auto definition =
        std::make_shared<EnemyDefinition>(Present(At(wave.Predetermined->EnemyDefinitions, position.EnemyIndex)));
    // A level below 1 stands for the level's common one, taken here without any deviation.
    if (definition->Level < 1) definition->Level = wave.Level.CommonEnemiesLevel;
    definition->SpecialLevel = std::max(definition->SpecialLevel, 1);
    return definition;
}

// One that fits the slot. After the first kind comes another one, if there is any.
std::string BattleLogic::ChooseRandomEnemyId(WaveInMaking& wave, int32_t slot) {
    const int32_t size = At(wave.Formation.EnemyPositions, slot).SizeInColumns;
    // The views point into the ids of the level configuration, which stay unchanged meanwhile. The
    // pick is copied into a string before it is returned.
    std::vector<std::string_view> candidates;
    for (const std::string& id : wave.Level.CommonEnemyIds) {
        if (_battleConfig.Enemies.Item(id)->SizeInColumns() == size) candidates.push_back(id);
    }
    if (candidates.empty()) {
        throw GameLogicException("No enemy of size " + TextForm(size) + " for slot " + TextForm(slot) + " of level " +
                                 wave.Level.Id.ToString());
    }
    // Applies while exactly one kind has been drawn. With candidates A, B and C and a first enemy
    // A, the second draw is between B and C. Then two kinds are counted, and the third draw is
    // open to all three again. A single candidate is never struck out, so there is always
    // something to pick.
    if (wave.DistinctRandomPicks == 1 && candidates.size() > 1 && !wave.Enemies.empty()) {
        const auto repeated = std::ranges::find(candidates, wave.Enemies.front()->IdConfig());
        if (repeated != candidates.end()) candidates.erase(repeated);
    }
    std::string id(Pick(candidates));
    if (CountOfKind(wave.Enemies, id) == 0) wave.DistinctRandomPicks++;
    return id;
}

int32_t BattleLogic::DrawCommonEnemyLevel(const LevelConfiguration& level) {
    const int32_t deviation = level.CommonEnemiesLevelDeviation;
    // Returns without drawing, so levels with no deviation leave the random sequence untouched.
    if (deviation <= 0) return level.CommonEnemiesLevel;
    // The draw covers both ends: level 10 with deviation 2 gives 10 + (0 to 4) - 2, that is 8 to
    // 12. Level 2 with deviation 3 could reach -1 and is raised to 1.
    return std::max(1, level.CommonEnemiesLevel + Random.NextInt(2 * deviation + 1) - deviation);
}

// Hard levels hide at most one in each wave; none when the slot keeps its enemy, or the season has no assassin left.
const EnemyConfiguration* BattleLogic::DrawAssassin(WaveInMaking& wave) {
    if (wave.HasAssassin || wave.Level.Id.GetDifficulty() != LevelDifficultyMode::Hard) return nullptr;
    const MapConfiguration& map = *Config().Map;
    const MapSeasons season = map.GetSeasonFromLevelId(wave.Level.Id);
    // An owed assassin skips the chance altogether, and no random number is drawn for him.
    if (!wave.AssassinIsOwed &&
        !Random.NextBool(map.GetProvinceConfiguration(wave.Level.ProvinceId).AssassinEnemyProbabilityPerMil)) {
        return nullptr;
    }
    const auto assassins = _battleConfig.GetEnemies(EnemyType::Assassin, season);
    if (assassins.empty()) return nullptr;
    // Both flags change only once an assassin has been found, so one that is owed stays owed when
    // the season has none.
    wave.AssassinIsOwed = false;
    wave.HasAssassin = true;
    return Pick(assassins);
}

// The configuration is settled first, because talents, special, weapon and starting turns follow
// from it. The new enemy must not be in the wave yet: the number of his kind already there chooses
// his special, so the first gets 0 and the second 1.
EnemyInstance& BattleLogic::CreateEnemy(WaveInMaking& wave, int32_t slot, std::shared_ptr<EnemyDefinition> definition) {
    std::shared_ptr<EnemyConfiguration> config = _battleConfig.Enemies.Item(definition->Id);
    if (_battleConfig.IsHero(definition->Id)) {
        // SetHeroRarity changes the configuration, so a hero among the enemies needs his own copy.
        config = std::make_shared<EnemyConfiguration>(*config);  // the catalogue's is shared
        config->SetHeroRarity(_battleConfig);
    }
    // Bosses are not replaced, and no chance is drawn for them. An assassin takes over the slot,
    // the starting turns and the level drawn for the enemy he replaces.
    if (const EnemyConfiguration* assassin = config->IsBoss() ? nullptr : DrawAssassin(wave)) {
        config = _battleConfig.Enemies.Item(assassin->Id);
    }
    if (config->GetIsHero() && config->ClassType != HeroClassType::None) {
        definition->UnlockedTalentNodeIds = Config().HeroClass->GetTalentSkillNodes(config->ClassType);
    }

    // Enemies of one kind take turns with its specials.
    CharacterArguments arguments{
        .Config = Config(),
        .Battle = *this,
        .SpecialConfig = config->GetSpecialConfiguration(CountOfKind(wave.Enemies, config->Id)),
        .Index = slot,
        .BaseAttackMultiplier = GetEnemyAttackMultiplierPerMil(wave.Level)};
    if (!config->WeaponId.empty()) {
        const WeaponDefinition weapon{config->WeaponId, definition->WeaponLevel, definition->WeaponAscensionLevel};
        arguments.Weapon = std::make_shared<WeaponInstance>(*GLH::Resolve(weapon.Id, _battleConfig.Weapons), weapon,
                                                            *Config().WeaponLevelUp);
    }
    // Anyone who is not a normal enemy waits one turn longer: a drawn 2 becomes 3.
    const int32_t turns = At(wave.StartingTurns, slot) + (config->Type == EnemyType::Normal ? 0 : 1);
    auto& enemy =
        Make<EnemyInstance>(config, std::move(definition), At(wave.Formation.EnemyPositions, slot), turns, arguments);
    AddStartingStatusEffects(enemy.Weapon(), enemy);
    return enemy;
}

// ---- what enemies start with ----

void BattleLogic::AddStartingStatusEffects(const WeaponInstance* weapon, EnemyInstance& enemy) {
    AddWeaponStatusEffects(weapon, enemy);
    const auto* property = FindLevelProperty<StartingStatusEffectPropertyConfiguration>();
    if (property && !property->EnemyStatusEffectId.empty()) {
        // Recorded in a throwaway list and marked as not shown, unlike the effects of
        // SetupMultipleStartingStatusEffects, which go into the actions shown at the start of the
        // wave.
        AddLevelStatusEffect(property->EnemyStatusEffectId, enemy, SpecialActions(), false);
    }
}

void BattleLogic::SetupMultipleStartingStatusEffects(const EnemyList& enemies) {
    const auto* property = FindLevelProperty<MultipleStartingStatusEffectsPropertyConfiguration>();
    if (!property) return;
    for (EnemyInstance* enemy : enemies) {
        for (const auto& effect : property->StatusEffects) {
            AddLevelStatusEffect(effect.StatusEffectId, *enemy, _currentWaveStartSpecialActions, true);
        }
    }
}

// The enemy counts as caster and target of the effect at once. The effect level is raised to at
// least 1, whatever the battle data gave.
void BattleLogic::AddLevelStatusEffect(const std::string& id, EnemyInstance& enemy, const SpecialActions& records,
                                       bool isShown) {
    const StatusEffectArguments arguments{
        .Level = std::max(1, _levelPropertyEffectLevel), .CastedByAlly = true, .Caster = &enemy, .Target = &enemy};
    enemy.AddStatusEffect(GLH::Resolve(id, _battleConfig.StatusEffects)->CreateInstance(arguments), *this, records,
                          {.IsMainTarget = true, .Caster = &enemy, .IsLevelProperty = isShown});
}

void BattleLogic::DistributeSingleRewardType(int32_t totalReward, const EnemyList& enemies, int32_t receiverCount,
                                             const std::function<void(EnemyInstance&, int32_t)>& storeReward) {
    if (totalReward < 1) return;
    const EnemyList receivers = PickAmount(enemies, std::max(1, receiverCount));
    auto waiting = static_cast<int32_t>(receivers.size());
    for (EnemyInstance* receiver : receivers) {
        // Dividing what remains by those still waiting loses nothing to rounding: 10 among 3 gives
        // 3, then 7 / 2 = 3, then 4. A reward of 2 among 3 gives 0, 1 and 1, so storeReward can be
        // called with 0. The divisor starts at the number actually picked and is at least 1 inside
        // the loop.
        const int32_t share = totalReward / waiting--;
        storeReward(*receiver, share);
        totalReward -= share;
    }
}

// ---- hordes ----

int32_t BattleLogic::TotalHordeEnemiesCount() const {
    const auto* horde = FindLevelProperty<HordePropertyConfiguration>();
    // The -1 means no horde, and CreateWave relies on it failing the test for more than zero.
    return horde ? horde->TotalEnemiesCount : -1;
}

void BattleLogic::SpawnNewHordeEnemiesIfNeeded() {
    const auto* horde = FindLevelProperty<HordePropertyConfiguration>();
    if (!horde) return;
    // Counted from the last check, not from the last newcomer.
    const bool isTime = CurrentTurn - std::exchange(_lastHordeEnemySpawnedTurn, CurrentTurn) >= horde->EnemySpawnTurns;
    // Those still to be beaten, including the ones standing. With 10 in total and 7 killed this is
    // 3, and if 3 stand already, nobody else may come.
    const int32_t unbeaten = TotalHordeEnemiesCount() - EnemiesKilledCount;
    int32_t standing = EnemiesAliveInCurrentWaveCount();
    if (standing >= unbeaten || (!isTime && standing >= horde->MinimumEnemiesInBattle)) return;
    // At least one newcomer is tried once the check above is passed, so when it is time one comes
    // even if the minimum is met. Otherwise the gap is filled: with a minimum of 3, one standing
    // and 8 unbeaten, two arrive. The loop also ends when no slot is free.
    while (SpawnNewHordeEnemy()) {
        if (++standing >= std::min(unbeaten, horde->MinimumEnemiesInBattle)) break;
    }
}

bool BattleLogic::SpawnNewHordeEnemy() {
    const LevelConfiguration& level = GetLevelConfiguration(Present(_levelId));
    // A horde's one wave is either predetermined or a common one.
    const std::string& formation =
        level.PredeterminedWaves.empty() ? At(level.CommonFormationIds, 0) : level.GetBossWaveFormationId(0);
    const auto& positions = _battleConfig.WaveFormations.Item(formation)->EnemyPositions;
    // A reference, so that the changes below reach the battle's own wave.
    EnemyList& wave = At(EnemyWaves, CurrentWave - 1);

    std::vector<int32_t> freeSlots;
    // Until the formation is full, a newcomer takes the next place at the end. After that he can
    // only follow someone who was removed. The enemy's Index is used as his place in the wave, so
    // the two must agree.
    if (wave.size() < positions.size()) {
        freeSlots.push_back(static_cast<int32_t>(wave.size()));
    } else {
        for (const EnemyInstance* enemy : wave) {
            if (enemy->IsRemovedFromBattle && !(HouseRules() && enemy->IsGhost())) freeSlots.push_back(enemy->Index);
        }
    }
    if (freeSlots.empty()) return false;

    const int32_t slot = Pick(freeSlots);
    // Only the first wave is sure to stand in that formation; by the common rules newcomers do in every wave.
    const bool isReplaced = slot < std::ssize(wave);
    EnemyInstance& enemy = CreateHordeEnemyInstance(
        isReplaced && HouseRules() ? At(wave, slot)->PositionInFormation() : At(positions, slot), slot);
    if (isReplaced) {
        // The predecessor leaves the wave but is kept in ReplacedEnemies.
        ReplacedEnemies.push_back(std::exchange(At(wave, slot), &enemy));
    } else {
        wave.push_back(&enemy);
    }
    // Sent once the wave holds the newcomer, so a handler that looks there finds him.
    Handler->SpawnNewEnemy(enemy);
    return true;
}

// Simpler than CreateEnemy: a newcomer has the first special of his kind, a fixed number of turns
// before he attacks, no weapon, and no chance of being an assassin.
EnemyInstance& BattleLogic::CreateHordeEnemyInstance(const EnemyPositionInFormation& enemyPosition,
                                                     int32_t enemyIndex) {
    const LevelConfiguration& level = GetLevelConfiguration(Present(_levelId));
    const auto& config = _battleConfig.Enemies.Item(Pick(level.CommonEnemyIds));
    const int32_t enemyLevel = DrawCommonEnemyLevel(level);
    const CharacterArguments arguments{.Config = Config(),
                                       .Battle = *this,
                                       .SpecialConfig = config->GetSpecialConfiguration(0),
                                       .Index = enemyIndex,
                                       .BaseAttackMultiplier = GetEnemyAttackMultiplierPerMil(level)};
    auto& enemy = Make<EnemyInstance>(config, CommonEnemy(config->Id, enemyLevel), enemyPosition,
                                      HordeStartingTurnsToAttack, arguments);
    // He was not there at the start, but may rise like all others of the level.
    const auto* start = FindLevelProperty<StartingStatusEffectPropertyConfiguration>();
    if (!HouseRules() || !start || start->EnemyStatusEffectId.empty()) return enemy;
    const StatusEffectConfiguration& effect = *GLH::Resolve(start->EnemyStatusEffectId, _battleConfig.StatusEffects);
    // Of the level's starting effects, only the one that revives is given to newcomers.
    if (effect.StatusEffect() == StatusEffectType::ReviveOnDeath) {
        AddLevelStatusEffect(effect.Id, enemy, SpecialActions(), false);
    }
    return enemy;
}

}  // namespace morvik

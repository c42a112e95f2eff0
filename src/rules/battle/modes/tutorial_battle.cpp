/*
 * Runs the scripted battles of the tutorial, with a team given by the level's parameters instead
 * of the player's own. Create fills the record and then builds its logic, whose Init sets up waves
 * and tiles. The overrides bend the normal rules on single levels, chosen by the level's index,
 * and leave the rest to BattleLogic.
 */
#include "rules/battle/modes/tutorial_battle.h"

#include <algorithm>

#include "core/support/build_info.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/province_configuration.h"

namespace morvik {

MODEL_MEMBERS(TutorialTeamMember) = {
    MEMBER(HeroId),   MEMBER(HeroLevel),   MEMBER(AscensionLevel),
    MEMBER(WeaponId), MEMBER(WeaponLevel), MEMBER(WeaponAscensionLevel),
};
// The seed may be left out of the parameters, while the tiles and the team may not.
MODEL_MEMBERS(TutorialLevelParameters) = {MEMBER(ElementsToGenerate), MEMBER(TeamMembers), MEMBER(Seed, Optional)};
MODEL_MEMBERS(TutorialBattleData) = {};

namespace {

// The levels whose story needs rules of its own.
constexpr int32_t DarkLordLevel = 1;
constexpr int32_t HardBlowsLevel = 3;
// On this level enemies start with one turn to go, and ChooseTargetHero narrows the targets of the
// first turn.
constexpr int32_t AmbushLevel = 5;

}  // namespace

TeamData TutorialLevelParameters::Team() const {
    TeamData team;
    for (const TutorialTeamMember& member : TeamMembers) {
        // Starts from a basic hero, so what the parameters do not give keeps its basic value.
        HeroDefinition hero = HeroDefinition::BasicHeroWithId(member.HeroId);
        hero.Level = member.HeroLevel;
        hero.AscensionLevel = member.AscensionLevel;
        team.HeroDefinitions.push_back(std::move(hero));
        // Added in the same round as the hero, which keeps weapon i with hero i.
        team.WeaponDefinitions.push_back({member.WeaponId, member.WeaponLevel, member.WeaponAscensionLevel});
    }
    return team;
}

std::shared_ptr<TutorialBattleData> TutorialBattleData::Create(
    const morvik::LevelId& levelId, const TutorialLevelParameters& parameters,
    const std::shared_ptr<const LogicConfiguration>& tutorialLogic, ITutorialBattleListener& listener,
    int64_t startTimeSeconds, int32_t battleConfigId) {
    auto data = std::make_shared<TutorialBattleData>();
    data->Random = DeterministicRandom::WithSeed(parameters.Seed);
    data->LevelId = levelId;
    data->OwnTeam = parameters.Team();
    data->StartTimeSeconds = startTimeSeconds;
    data->BuildVersion = BuildInfo::Build;
    data->BattleConfigId = battleConfigId;
    // Comes last because creating the logic reads the record, including the level id. The listener
    // is passed on by reference and has to outlive the battle.
    data->SetBattleLogic(ModeLogic::Create<TutorialBattleLogic>(*data, tutorialLogic, listener, parameters));
    return data;
}

std::shared_ptr<BattleResult> TutorialBattleData::BattleFleeResult() const {
    auto result = std::make_shared<PveBattleResult>();
    result->LevelId = LevelId;
    return result;
}

// ---- the set-up ----

void TutorialBattleLogic::Init(const TutorialBattleData& data, ITutorialBattleListener& listener,
                               TutorialLevelParameters parameters) {
    // These three are set before the base Init, so that an override called from there would
    // already find them.
    _listener = &listener;
    _scriptedTiles = std::move(parameters.ElementsToGenerate);
    _levelNumber = data.LevelId.Index;
    BattleLogic::Init(data);

    // Replaces the elements by those of the scripted heroes, one entry per member. Two heroes of
    // the same element give two entries.
    Elements.clear();
    for (const TutorialTeamMember& member : parameters.TeamMembers) {
        Elements.push_back(BattleConfig().GetHeroConfig(member.HeroId).Element);
    }
    const LevelConfiguration& level = Config().Map->GetLevelConfiguration(data.LevelId);
    AttackHeroesWithHigherHealth =
        Config().Map->GetProvinceConfiguration(level.ProvinceId).AttackHeroesWithHigherHealth;
    // Creating the waves draws random numbers, so moving this behind the tiles may change what a
    // given seed produces.
    for (int32_t number = 0; number < level.NumberOfWaves; number++) CreateScriptedWave(level, number);
    GenerateInitialElements();
}

void TutorialBattleLogic::CreateScriptedWave(const LevelConfiguration& level, int32_t number) {
    // The predetermined waves come last. With 4 waves of which 1 is predetermined, numbers 0 to 2
    // are drawn and number 3 takes entry 0.
    const int32_t commonWaves = level.NumberOfWaves - static_cast<int32_t>(level.PredeterminedWaves.size());
    const auto* given = number < commonWaves ? nullptr : &At(level.PredeterminedWaves, number - commonWaves);
    const std::string formationId =
        given ? given->WaveFormationId : PickWaveFormation(level.CommonFormationIds, number);
    const auto& positions = GLH::Resolve(formationId, BattleConfig().WaveFormations)->EnemyPositions;
    const auto size = static_cast<int32_t>(positions.size());

    EnemyList enemies;
    for (int32_t slot = 0; slot < size; slot++) {
        const EnemyPositionInFormation& position = At(positions, slot);
        // Each enemy gets a definition of its own, copied if the wave is given, so the level's
        // configuration is not shared with the battle.
        auto definition = std::make_shared<EnemyDefinition>(
            given ? Present(At(given->EnemyDefinitions, position.EnemyIndex)) : DrawCommonEnemy(level, position));
        const auto& config = BattleConfig().Enemies.Item(definition->Id);
        // Drawn again for each slot, though only that slot's number is used. Moving it out of the
        // loop would change the later draws, and with them the battles of a fixed seed.
        const std::vector<int32_t> turns = GetRandomStartingTurnsToAttack(size, true);
        const CharacterArguments arguments{
            .Config = Config(), .Battle = *this, .SpecialConfig = config->GetSpecialConfiguration(0), .Index = slot};
        enemies.push_back(&Make<EnemyInstance>(config, std::move(definition), position,
                                               EnemyTutorialStartingTurns(At(turns, slot)), arguments));
    }
    AddWave(enemies);
}

EnemyDefinition TutorialBattleLogic::DrawCommonEnemy(const LevelConfiguration& level,
                                                     const EnemyPositionInFormation& position) {
    // A position has a fixed width, so only enemies of exactly that width may be drawn for it. One
    // named by index is taken without this test.
    const auto fits = [&](const std::string& id) {
        return BattleConfig().Enemies.Item(id)->SizeInColumns() == position.SizeInColumns;
    };
    EnemyDefinition definition;
    definition.Id = position.ChooseRandomEnemy() ? Pick(GLH::Where(level.CommonEnemyIds, fits))
                                                 : At(level.CommonEnemyIds, position.EnemyIndex);
    definition.Level = DrawCommonEnemyLevel(level);
    definition.AscensionLevel = definition.SpecialLevel = 1;
    return definition;
}

// Gives enemies extra turns before their first attack. A drawn 2 becomes 3 on level 1 and 4 on
// most others, but on level 5 the draw is ignored and the result is 1.
int32_t TutorialBattleLogic::EnemyTutorialStartingTurns(int32_t drawnTurns) const {
    if (_levelNumber == AmbushLevel) return 1;
    return drawnTurns + (_levelNumber == DarkLordLevel ? 1 : 2);
}

// ---- the script ----

bool TutorialBattleLogic::UseEnemySpecial(EnemyInstance& enemy) {
    const bool used = BattleLogic::UseEnemySpecial(enemy);
    // The listener is told after the special has taken effect, and not at all if it was not used.
    if (used && _levelNumber == DarkLordLevel) _listener->DarkLordKilledParty();
    return used;
}

// About a third of what the hero has left: it hurts, and hardly ever kills.
ModifiedDamage TutorialBattleLogic::GetNormalAttackDamageToHero(EnemyInstance& enemy, CharacterInstance& targetHero,
                                                                bool isCritical, const SpecialActions& sideEffects) {
    if (_levelNumber != HardBlowsLevel) {
        return BattleLogic::GetNormalAttackDamageToHero(enemy, targetHero, isCritical, sideEffects);
    }
    // At 300 health the spread is 10, so the damage lies around 100 and moves by the draw from
    // NextInt(21) less 10. Below 60 health the division gives 1 or 0, and the spread is kept at 1.
    const int32_t spread = std::max(1, targetHero.CurrentHealth / 30);
    // At 2 health a third is 0 and the draw could bring it to -1, so the outer maximum keeps the
    // damage at 1 or more. Critical hits and side effects play no part here.
    const int32_t damage = std::max(1, targetHero.CurrentHealth / 3 + Random.NextInt(2 * spread + 1) - spread);
    return {.Damage = damage, .DamageForCounterAttackAndReflect = damage};
}

CharacterInstance& TutorialBattleLogic::ChooseTargetHero(const CharacterList& pool) {
    // Only the first three of the pool can be hit on the first turn. With three or fewer there is
    // nothing to cut, and the size test also keeps the range below from running past the end.
    if (_levelNumber != AmbushLevel || CurrentTurn != 1 || pool.size() <= 3) return BattleLogic::ChooseTargetHero(pool);
    return BattleLogic::ChooseTargetHero({pool.begin(), pool.begin() + 3});
}

std::shared_ptr<BattleResult> TutorialBattleLogic::GetBattleResult() const {
    auto result = NewResult<PveBattleResult>();
    DescribeWaves(*result, AllEnemies());
    result->Rewards = CollectedLoot().Entities();
    // Set after DescribeWaves, so these two values hold whatever it has written.
    result->BossEnemiesKilled = 0;
    result->NearlyWon = false;
    return result;
}

}  // namespace morvik

/*
 * Sets up a fight against another player's team and turns its outcome into a raid result. Init
 * places the opponent's heroes as a single wave and keeps the opponent and the attacker's team
 * power, because GetBattleResult has no access to the battle record later. A finished fight and a
 * flight both pass through DescribeRaid, so they report the raid in the same way.
 */
#include "rules/battle/modes/pvp_battle.h"

#include <algorithm>

#include "rules/battle/board/records/wave_formation.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/heroes.h"
#include "rules/pvp/pvp_events_configuration.h"

namespace morvik {

MODEL_MEMBERS(OpponentData) = {
    MEMBER(RankingPosition, Optional),
    MEMBER(Team),
    MEMBER(TrophiesOnWin),
    MEMBER(TrophiesOnDefeat),
    MEMBER(RecruitsOnWin, Optional),
    MEMBER(FoodLoot),
    MEMBER(IronLoot),
    MEMBER(PvpEventPublicScore, Optional),
    MEMBER(PvpEventBounty, Optional),
    MEMBER(PvpEventMatchmakingScore, Optional),
    MEMBER(PvpEventDefenseVictories, Optional),
    MEMBER(PvpEventDefenseDefeats, Optional),
    MEMBER(Alliance, Optional),
    MEMBER(IsAttackerDuringCooldown, Optional),
    MEMBER(IsDefenderDuringCooldown, Optional),
};

MODEL_MEMBERS(PvpBattleData) = {MEMBER(Opponent, JsonKey("opponentData")), MEMBER(LevelId, Optional)};
MODEL_MEMBERS(PvpEventBattleData) = {};

namespace {

// IsVictory must be settled before the call: it picks the trophies and decides whether loot is
// written at all. After a defeat, Rewards stays as the caller left it.
void DescribeRaid(PvpBattleResult& result, const OpponentData& opponent, int32_t attackerTeamPower) {
    result.OpponentData = opponent;
    result.IsDuringCooldown = opponent.IsAttackerDuringCooldown;
    result.SeasonTrophies = result.IsVictory ? opponent.TrophiesOnWin : opponent.TrophiesOnDefeat;
    result.AttackerTeamPower = attackerTeamPower;
    if (!result.IsVictory) return;
    BattleLoot loot;
    loot.FoodReward = opponent.FoodLoot;
    loot.IronReward = opponent.IronLoot;
    loot.RecruitsReward = opponent.RecruitsOnWin;
    result.Rewards = loot.Entities();
}

}  // namespace

std::shared_ptr<BattleResult> PvpBattleData::BattleFleeResult() const {
    auto result = std::make_shared<PvpBattleResult>();
    result->LevelId = LevelId;
    // Team power is computed from the logic's configuration, so a battle left before its logic
    // exists reports 0.
    DescribeRaid(*result, Opponent, Logic ? Heroes::GetTeamPower(OwnTeam, Logic->Config()) : 0);
    return result;
}

void PvpBattleData::InitLogic(const std::shared_ptr<const LogicConfiguration>& config) {
    Logic = ModeLogic::Create<PvpBattleLogic>(*this, config);
}

void PvpBattleLogic::Init(const PvpBattleData& data) {
    BattleLogic::Init(data);
    _opponent = data.Opponent;
    _attackerTeamPower = Heroes::GetTeamPower(data.OwnTeam, Config());

    const TeamData& team = _opponent.Team;
    const auto size = static_cast<int32_t>(team.HeroDefinitions.size());
    // Three heroes give 2 - 3 / 2 = 1 and take positions 1 to 3; five give 0 and take 0 to 4.
    // Sizes up to five keep the first position at 0 or above.
    const int32_t firstPosition = 2 - size / 2;  // a small team stands in the middle
    const std::vector<int32_t> turns = GetRandomStartingTurnsToAttack(size, false);
    EnemyList enemies;
    for (int32_t slot = 0; slot < size; slot++) {
        enemies.push_back(&CreateDefender(At(team.HeroDefinitions, slot), At(team.WeaponDefinitions, slot),
                                          At(BattleConfig().PvpFormation().EnemyPositions, firstPosition + slot),
                                          At(turns, slot), slot));
    }
    AddWave(enemies);
    ApplyBattleOrWaveStartFamilyBonuses(false, false);
}

// Counted in thousandths, and still 1000 on the start turn itself. With a start turn of 20 and an
// increment of 50, turn 23 gives 1000 + 50 * 3 = 1150.
int32_t PvpBattleLogic::CurrentDamageMultiplierPerMil() const {
    const int32_t turnsOver = std::max(0, CurrentTurn - BattleConfig().PvpTieBreakerStartTurns);
    return 1000 + BattleConfig().PvpTieBreakerDamageIncrementPerTurnPerMil * turnsOver;
}

std::shared_ptr<BattleResult> PvpBattleLogic::GetBattleResult() const {
    auto result = NewResult<PvpBattleResult>();
    DescribeEnemies(*result, AllEnemies());
    DescribeRaid(*result, _opponent, _attackerTeamPower);
    return result;
}

// The opponent's team size serves as the number of enemies, since Init makes one defender for each
// hero.
int32_t PvpEventScoringConfig::CalculatePublicScoreDelta(const OpponentData& opponent,
                                                         const PvpBattleResult& battleResult) const {
    return GetScore(opponent.PvpEventBounty, battleResult.EnemiesKilledCount(),
                    static_cast<int32_t>(opponent.Team.HeroDefinitions.size()), battleResult.IsVictory);
}

}  // namespace morvik

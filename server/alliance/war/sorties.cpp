#include <algorithm>
#include <utility>

#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "server/alliance/war/wars.h"
#include "server/population/line_ups.h"
#include "server/world.h"

// Made-up players attack one after the other, as slowly as people, so that it can be watched on the map.

namespace morvik {

namespace {

constexpr int64_t SecondsToPickATeam = 3, SecondsOfABattle = 15;
constexpr int64_t PauseWhileWatched = 150;

// What is left of a team's power.
int64_t ResistanceOf(const AllianceWarPlayer& player, const LogicConfiguration& rules) {
    const AllianceWarTeamData& team = player.TeamData;
    return int64_t{Heroes::GetTeamPower(team.ToTeamData(), rules)} * team.CurrentHealth() /
           std::max(1, team.InitialHealth());
}

// The one that is nearest to a sure win.
const AllianceWarPlayer* ChooseTarget(const AllianceWarState::Players& enemies, int32_t power,
                                      const LogicConfiguration& rules) {
    const AllianceWarPlayer* best = nullptr;
    int64_t bestGap = 0;
    for (const auto& enemy : enemies.Values()) {
        if (!enemy->CanBeAttacked()) continue;
        const int64_t gap = std::abs(ResistanceOf(*enemy, rules) - power * 3 / 4);
        if (best && gap >= bestGap) continue;
        best = enemy.get();
        bestGap = gap;
    }
    return best;
}

}  // namespace

// Unwatched, each batch of attacks lasts for its half of the war.
int64_t Wars::PauseBetweenSorties(const WarRecord& war) const {
    int64_t attacks = 1;
    bool watched = false;
    for (const auto* side : {&war.State->Alliance1Players, &war.State->Alliance2Players}) {
        for (const std::string& id : side->Keys()) {
            const ServerPlayer* player = _world.FindPlayer(id);
            if (player && player->IsMadeUp()) attacks += _world.Rules()->Alliance->WarStartEnergy;
            watched |= player && player->Online;
        }
    }
    const int64_t even =
        std::max(int64_t{1}, war.State->Duration / 2 / attacks - SecondsToPickATeam - SecondsOfABattle);
    return watched ? std::min(even, PauseWhileWatched) : even;
}

bool Wars::BeginSortie(WarRecord& war, std::optional<int32_t> allianceId) {
    const AllianceWarPersistedState& state = *war.State;
    if (war.Sortie || !state.Started) return false;
    std::vector<std::pair<ServerPlayer*, const AllianceWarPlayer*>> ready;
    for (const auto* side : {&state.Alliance1Players, &state.Alliance2Players}) {
        for (const auto& [id, fighter] : *side) {
            ServerPlayer* player = _world.FindPlayer(id);
            const bool called = !allianceId || state.GetAllianceId(id) == allianceId;
            if (called && player && player->IsMadeUp() && fighter->WarEnergyLeft > 0)
                ready.emplace_back(player, fighter.get());
        }
    }
    if (ready.empty()) return false;

    const auto [player, attacker] = ready[_world.Random.NextInt(static_cast<int32_t>(ready.size()))];
    const GameProgress& progress = _world.StateOf(*player);
    std::vector<TeamMemberDefinition> team =
        BestLineUp(progress, {.UsedOwnedHeroIds = attacker->UsedOwnedHeroIds}).FilledSlots();
    if (team.empty()) return false;
    const int32_t power =
        progress.Heroes->GetTeamPower(TeamData::ExtractFromProgress(progress, *progress.Config, team));
    const bool ofSide1 = state.Alliance1Players.ContainsKey(attacker->Id);
    const AllianceWarPlayer* target =
        ChooseTarget(ofSide1 ? state.Alliance2Players : state.Alliance1Players, power, *_world.Rules());
    if (!target || !ControllerOf(war).ReserveOpponent(attacker->Id, target->Id)) return false;
    war.Sortie = {attacker->Id, target->Id, std::move(team)};
    war.NextSortieStepTime = GLH::ServerTimeSeconds() + SecondsToPickATeam;
    return true;
}

void Wars::StepSortie(WarRecord& war) {
    const int64_t now = GLH::ServerTimeSeconds();
    const WarSortie sortie = std::exchange(war.Sortie, std::nullopt).value();  // also if it fails: others come after it
    war.NextSortieStepTime = now + PauseBetweenSorties(war);
    const WarBattleData* battle = war.State->CurrentBattles.TryGetValue(sortie.AttackerId);
    if (!battle) return;
    if (battle->Started()) return FightSortie(war, sortie);
    if (!ControllerOf(war).StartAllianceWarBattle(sortie.AttackerId, sortie.DefenderId, sortie.Team).empty()) return;
    war.Sortie = sortie;
    war.NextSortieStepTime = now + SecondsOfABattle;
}

void Wars::FightSortie(WarRecord& war, const WarSortie& sortie) {
    const GameProgress& progress = _world.StateOf(Present(_world.FindPlayer(sortie.AttackerId)));
    AllianceWarBattleData battle;
    battle.Random = DeterministicRandom::WithSeed(_world.NewSeed());
    battle.OwnTeam = TeamData::ExtractFromProgress(progress, *progress.Config, sortie.Team);
    battle.OpponentTeamData = Present(war.State->GetPlayerOrAnonymized(sortie.DefenderId)).TeamData;
    battle.WarConfigId = war.State->WarRuleConfigId;
    battle.InitLogicIfNeeded(_world.Rules());
    AutoPlayer::PlayToTheEnd(battle);
    const std::shared_ptr<BattleResult> result = battle.Logic->GetBattleResult();
    ControllerOf(war).HandleFinishAllianceWarBattle(sortie.AttackerId, sortie.DefenderId,
                                                    static_cast<const AllianceWarBattleResult&>(*result));
}

}  // namespace morvik

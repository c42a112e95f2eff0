/*
 * Finds opponents for raids, outposts and tournaments, and settles the raids that were fought.
 * Each request ends in Answer, and an opponent that it sends is also kept in the player's
 * BattlingState, from where a repeated request can get him again. Loot and trophies are fixed when
 * a raid's opponent is described. SettleRaid takes them from the battle's result, turns them round
 * for the defender and pushes an operation to each side; another player's state is only read here.
 */
#include <algorithm>
#include <cstdlib>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/battle/battle_answers.h"
#include "server/public_data.h"

namespace morvik {

namespace {

constexpr int32_t MaxTrophyChange = 60;  // a win and a defeat against the same opponent together
constexpr int32_t MinTrophyChange = 5;
constexpr int32_t TrophiesForOneMore = 15;  // of the opponent's lead
constexpr int32_t LootSharePerMil = 250;    // of what waits in his watchtower
constexpr size_t ClosestOpponents = 5;      // among whom chance chooses

std::shared_ptr<OpponentData> DefenderOf(World& world, ServerPlayer& player, const TeamDefinition& team) {
    auto opponent = std::make_shared<OpponentData>();
    DescribePlayer(*opponent, world, player);
    opponent->Team = world.StateOf(player).Heroes->GetTeamData(team);
    return opponent;
}

void Answer(OperationCall& call, std::shared_ptr<OpponentData> opponent,
            OpponentStatus refusal = OpponentStatus::Error) {
    const auto response = std::make_shared<OpponentDataResponse>();
    // Read before the move below, which leaves `opponent` empty.
    response->Status = opponent ? OpponentStatus::Ok : refusal;
    response->Data = std::move(opponent);
    call.Response = response;
}

// One of the few that `distance` finds closest among those whom `fits`; none when nobody does.
template <class Fits, class Distance>
ServerPlayer* ChoosePlayer(OperationCall& call, const Fits& fits, const Distance& distance) {
    std::vector<std::pair<int32_t, ServerPlayer*>> candidates;
    call.World.MadeUpPlayers();
    for (const auto& player : call.World.Players()) {
        if (player.get() != &call.Player && fits(*player)) candidates.emplace_back(distance(*player), player.get());
    }
    if (candidates.empty()) return nullptr;
    // Only the distance is compared, and equals keep the order of Players(). Of twelve candidates
    // chance takes one of the nearest five, of three any.
    std::ranges::stable_sort(candidates, {}, [](const auto& candidate) { return candidate.first; });
    const auto count = static_cast<int32_t>(std::min(candidates.size(), ClosestOpponents));
    return At(candidates, call.World.Random.NextInt(count)).second;
}

// ---- raids ----

OpponentStatus RaidStatusOf(World& world, ServerPlayer& player) {
    const GameProgress& state = world.StateOf(player);
    // RaidOpponentOf uses the watchtower without asking, so a defender has to pass here first.
    if (!state.Base->HasWatchtower() || state.Heroes->GetMainDefenseTeam().IsEmpty()) return OpponentStatus::Error;
    const PvpShieldState& shield = state.Battling->PvpShield();
    // The shield's flag alone does not protect: its end must also lie ahead by the server's time.
    if (shield.ShieldEnabled() && shield.Timer().EndTime() > world.Now()) return OpponentStatus::RaidShieldActive;
    return OpponentStatus::Ok;
}

std::shared_ptr<OpponentData> RaidOpponentOf(OperationCall& call, ServerPlayer& defender) {
    const GameProgress& state = call.World.StateOf(defender);
    const auto opponent = DefenderOf(call.World, defender, state.Heroes->GetMainDefenseTeam());
    const int32_t trophies = TrophiesOf(call.World, call.Player);
    // Against 1300 trophies a player with 1000 gets 30 + 300 / 15 = 50 for a win and loses 10 by a
    // defeat. A lead of 1000 would give 96, which is cut to 55, and the loss is then 5. A
    // difference of 14 either way changes nothing, since the division drops the rest.
    opponent->TrophiesOnWin = std::clamp(MaxTrophyChange / 2 + (opponent->Trophies - trophies) / TrophiesForOneMore,
                                         MinTrophyChange, MaxTrophyChange - MinTrophyChange);
    // Nobody can lose more than he has: with 4 trophies the loss is 4, not 10.
    opponent->TrophiesOnDefeat = -std::min(trophies, MaxTrophyChange - opponent->TrophiesOnWin);
    opponent->RecruitsOnWin =
        call.State.Config->Raids->GetRaidRecruitsReward(trophies, opponent->TrophiesOnWin, MaxTrophyChange);
    const WatchtowerState& tower = *state.Base->GetWatchtower();
    // Multiplied before it is divided, since 250 / 1000 alone is zero in integers: 1000 food give
    // 250. What the tower makes later does not change the offer.
    opponent->FoodLoot = tower.GetProducedAmount(ResourceType::Food) * LootSharePerMil / 1000;
    opponent->IronLoot = tower.GetProducedAmount(ResourceType::Iron) * LootSharePerMil / 1000;
    const RaidSeasonState& season = *call.State.RaidSeasonState;
    // It is the attacker's season that counts, not the defender's.
    opponent->IsAttackerDuringCooldown = season.ParticipatingInActiveSeason() && !season.InBattlingPhase();
    return opponent;
}

void AnswerRaid(OperationCall& call, ServerPlayer* defender) {
    const OpponentStatus status = defender ? RaidStatusOf(call.World, *defender) : OpponentStatus::Error;
    // Those whom ChoosePlayer found have passed this already, but a revenge and a reroll's last
    // resort come here unchecked. A refusal leaves the earlier RaidOpponent in place.
    if (status != OpponentStatus::Ok) return Answer(call, nullptr, status);
    Answer(call, call.State.Battling->RaidOpponent = RaidOpponentOf(call, *defender));
}

// Who waits stays until he is rerolled, and comes again only when there is nobody else.
void FindRaidOpponent(OperationCall& call, bool reroll) {
    const std::shared_ptr<OpponentData> waiting = call.State.Battling->RaidOpponent;
    // Answered as he was described then, without a look at his shield, trophies or tower now.
    if (waiting && !reroll) return Answer(call, waiting);
    const int32_t trophies = TrophiesOf(call.World, call.Player);
    ServerPlayer* found = ChoosePlayer(
        call,
        [&](ServerPlayer& player) {
            return (!waiting || player.PlayerId != waiting->Id) &&
                   RaidStatusOf(call.World, player) == OpponentStatus::Ok;
        },
        [&](ServerPlayer& player) { return std::abs(TrophiesOf(call.World, player) - trophies); });
    // The one who waits is looked up again only if he was to be rerolled and nobody else fits. He
    // is then described afresh, or refused if he has a shield by now.
    AnswerRaid(call, found || !waiting ? found : call.World.FindPlayer(waiting->Id));
}

void FindRaider(OperationCall& call, int32_t revengeIndex) {
    const auto history = call.State.RaidsHistory->GetAllResults();
    // The index comes with the request, so one out of range counts as no raid.
    const RaidResult* raid =
        revengeIndex >= 0 && revengeIndex < std::ssize(history) ? At(history, revengeIndex).get() : nullptr;
    const bool isDue = raid && raid->CanRevenge() && !raid->Revenged && raid->RetriesLeft > 0;
    AnswerRaid(call, isDue ? call.World.FindPlayer(raid->Opponent.Id) : nullptr);
}

// Nobody's heroes, of the strength that the level names.
void ManOutpost(OperationCall& call, const LevelId& levelId, bool reroll) {
    const LogicConfiguration& rules = *call.State.Config;
    const LevelConfiguration& level = rules.Map->GetLevelConfiguration(levelId);
    BattlingState& battling = *call.State.Battling;
    const OpponentData* waiting = battling.TryGetOpponentForOutpost(levelId);
    std::shared_ptr<OpponentData> guard;
    if (waiting && !reroll) {
        // A copy, since the state's own entry is about to be replaced.
        guard = std::make_shared<OpponentData>(*waiting);
    } else if (level.IsOutpost()) {
        guard = std::make_shared<OpponentData>();
        // Made from the level and not from a player, so that SettleRaid finds no defender who
        // would have to pay.
        guard->Id = "outpost " + levelId.ToString();
        guard->Name = "Outpost guard";
        guard->AvatarId = call.State.Profile->AvatarId;
        guard->XpLevel = call.State.Progression->XpLevel;
        guard->Team = TeamOfPower(rules, level.OutpostTeamPower, call.World.Random);
        guard->FoodLoot = level.FoodReward;
        guard->IronLoot = level.IronReward;
        guard->RecruitsOnWin = level.RecruitsReward;
    }
    // If no guard was kept and the level is no outpost, none is stored and the answer is an error.
    battling.SetOpponentForOutpost(levelId, guard);
    Answer(call, std::move(guard));
}

void PushRaidResult(World& world, ServerPlayer& player, RaidResult result) {
    const int32_t trophies = TrophiesOf(world, player);
    // With 7 trophies a change of -10 becomes -7, so the total stops at zero. The operation
    // carries that total as well, worked out before the result is moved away.
    result.TrophyDelta = std::max(result.TrophyDelta, -trophies);
    auto pending = std::make_shared<ApplyPvpBattleResultOperation>();
    pending->Trophies = trophies + result.TrophyDelta;
    pending->Result = std::move(result);
    world.Push(player, std::move(pending));
}

// What the one wins, the other loses.
void SettleRaid(OperationCall& call, const BattleFinishedEvent& battle) {
    if (battle.BattleData->BattleType() != BattleType::PvP) return;
    const auto& fight = static_cast<const PvpBattleResult&>(*battle.BattleResult);
    const OpponentData& opponent = fight.OpponentData;
    // A lost attack on an outpost leaves no record; a won one is settled like a raid, without a
    // defender.
    if (fight.IsOutpost() && !fight.IsVictory) return;

    RaidResult attack;
    attack.ServerTime = call.World.Now();
    attack.Opponent = opponent.AsPlayerData();
    attack.Victory = fight.IsVictory;
    attack.TrophyDelta = fight.SeasonTrophies;
    attack.IsDuringCooldown = fight.IsDuringCooldown;
    attack.AttackerTeamPower = fight.AttackerTeamPower;
    attack.IsRevengeAttempt = call.State.RaidsHistory->FindRaidToRevenge(opponent.Id) != nullptr;
    if (fight.IsVictory) {
        attack.FoodDelta = opponent.FoodLoot;
        attack.IronDelta = opponent.IronLoot;
        attack.RecruitsReward = opponent.RecruitsOnWin;
    }
    if (ServerPlayer* defender = call.World.FindPlayer(opponent.Id)) {
        // Starts as a copy and is then turned round, so the attack must stay whole until its own
        // push at the end. A win of 50 trophies and 250 food becomes -50 and -250 here.
        // PushRaidResult may lower the trophies he loses, but the attacker's gain stays 50.
        RaidResult defense = attack;
        DescribePlayer(defense.Opponent, call.World, call.Player);
        defense.IsDefense = true;
        defense.Victory = !attack.Victory;
        defense.TrophyDelta = -attack.TrophyDelta;
        defense.FoodDelta = -attack.FoodDelta;
        defense.IronDelta = -attack.IronDelta;
        defense.RecruitsReward = 0;
        // Asked only now, when the result tells the defender's side. FindRaider wants these
        // retries above zero before it grants a revenge.
        defense.RetriesLeft = defense.CanRevenge() ? call.State.Config->Battle->PvpMaxRetries : 0;
        PushRaidResult(call.World, *defender, std::move(defense));
    }
    PushRaidResult(call.World, call.Player, std::move(attack));
}

// ---- tournaments ----

// Among those who have registered; one whom the player has fought today only when there is nobody else.
void FindTournamentOpponent(OperationCall& call) {
    BattlingState& battling = *call.State.Battling;
    // There is no reroll here: the opponent stays as long as the state holds him.
    if (battling.RaidEventOpponent) return Answer(call, battling.RaidEventOpponent);
    const PvpEventState& own = *call.State.PvpEvents;
    const auto teamOf = [&](ServerPlayer& player) {
        return call.World.StateOf(player).Heroes->GetPvpEventDefenseTeam(own.RarityRequirementsId(),
                                                                         own.ElementRequirementsId());
    };
    ServerPlayer* found = nullptr;
    // The second round searches only if the first found nobody. With `again` false the test below
    // takes those who are not among the previous opponents, with true those who are.
    for (const bool again : {false, true}) {
        if (found || !own.CanBattle()) break;
        found = ChoosePlayer(
            call,
            [&](ServerPlayer& player) {
                return call.World.StateOf(player).PvpEvents->RegisteredEventStartTime == own.RegisteredEventStartTime &&
                       !teamOf(player).IsEmpty() &&
                       again == GLH::ArrayContains(own.PreviousOpponentIds, player.PlayerId);
            },
            [&](ServerPlayer& player) {
                return std::abs(call.World.StateOf(player).PvpEvents->MatchmakingScore - own.MatchmakingScore);
            });
    }
    if (!found) return Answer(call, nullptr);
    const PvpEventState& other = *call.World.StateOf(*found).PvpEvents;
    const auto opponent = DefenderOf(call.World, *found, teamOf(*found));
    opponent->PvpEventBounty = call.State.Config->PvpEvents->PvpEventScoring.BaseBounty;
    opponent->PvpEventMatchmakingScore = other.MatchmakingScore;
    opponent->PvpEventPublicScore = GLH::Sum(other.RaidHistory, [](const auto& attack) { return attack.Score; });
    Answer(call, battling.RaidEventOpponent = opponent);
}

}  // namespace

void AddRaidAnswers(ServerTables& tables) {
    tables.OnOperation<RequestOpponentOperation>([](OperationCall& call, const RequestOpponentOperation& request) {
        // An outpost goes before a revenge, and a revenge before a common raid, if a request names
        // several.
        if (request.OutpostId) return ManOutpost(call, *request.OutpostId, request.Reroll);
        if (request.Revenge) return FindRaider(call, request.RevengeIndex);
        FindRaidOpponent(call, request.Reroll);
    });
    tables.OnOperation<RequestPvpEventOpponentOperation>(
        [](OperationCall& call, const auto&) { FindTournamentOpponent(call); });
    OnBattleFinished(tables, SettleRaid);
}

}  // namespace morvik

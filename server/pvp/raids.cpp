/*
 * Sets the terms of a raid and enters its outcome for both sides. ChooseRaidRival finds someone of
 * similar trophies and strength, RaidOpponentOf fixes trophies, recruits and loot before the
 * battle, and SettleRaid afterwards makes a result for the attacker and one for the defender,
 * which PushRaidResult queues as pending operations. A player's state does not show such a result
 * until it has been taken over, so trophies and loot are always worked out here with the pending
 * ones included.
 */
#include "server/pvp/raids.h"

#include <algorithm>

#include "net/messages/operation_response.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_definition.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/pvp/raids_history.h"
#include "rules/social/alliance/alliance_summary.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "server/alliance/alliances.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/world.h"

namespace morvik {

namespace {

constexpr int32_t MaxTrophyChange = 60;  // a win and a defeat against the same opponent together
constexpr int32_t MinTrophyChange = 5;
constexpr int32_t TrophiesForOneMore = 15;   // of the opponent's lead
constexpr int32_t LootSharePerMil = 250;     // of what waits in his watchtower
constexpr size_t ClosestOpponents = 5;       // among whom chance chooses
constexpr int32_t FairOpponentPercent = 88;  // of the own strength
constexpr int32_t PowerWorthATrophy = 2;

// Whether a raid of that time moves his trophies; it may last so many seconds into the season's break. Who has not
// joined the season climbs only as far as where seasons begin. By the server's clock: a state that is not played stands
// still.
bool MovesTrophies(World& world, ServerPlayer& player, int64_t time, int64_t secondsIntoBreak) {
    const RaidsConfiguration& raids = *world.Rules()->Raids;
    const RaidSeasonDefinition* season = raids.GetCurrentSeason(time);
    // Also the case between seasons, when there is none at that time.
    if (!season || season->StartTime() != RaidSeasonOf(world, player))
        return TrophiesOf(world, player) < raids.RaidSeasonResetTierTrophies();
    // The break starts at the season's end less the cooldown; the last argument moves the limit
    // from there.
    return AwaitsSeasonRewards(world, player) &&
           time <= season->EndTime() - raids.RaidSeasonCooldownPeriod + secondsIntoBreak;
}

// With -1 the limit is the last second before the break, so a raid offered in the break is played
// for no trophies. PushRaidResult allows the length of a battle instead, for one that began in
// time.
bool HasTrophiesAtStake(World& world, ServerPlayer& player) { return MovesTrophies(world, player, world.Now(), -1); }

int32_t LootOf(World& world, ServerPlayer& defender, ResourceType resource) {
    const GameProgress& state = world.StateOf(defender);
    const WatchtowerState& tower = *state.Base->GetWatchtower();
    // What the state has recorded, plus what the tower has made since the state was last played,
    // up to its capacity. The difference is held at 0 because now may be set back before the
    // state's time.
    int32_t stock =
        std::min(tower.GetProducedAmount(resource) +
                     tower.GetProducedAmountForDuration(resource, std::max<int64_t>(0, world.Now() - state.Time)),
                 tower.GetProductionCapacity(resource, tower.Level));
    // Losses from raids he has not taken over yet are gone from the tower already, or the same
    // goods could be looted twice. Gains from his own raids do not count, as they never lay there.
    for (const auto& pending : defender.PendingOperations) {
        const auto* raid = dynamic_cast<const ApplyPvpBattleResultOperation*>(pending.get());
        if (raid && raid->Result)
            stock += std::min(0, resource == ResourceType::Food ? raid->Result->FoodDelta : raid->Result->IronDelta);
    }
    // A stock of 1000 with 200 lost in pending raids leaves 800, of which 200 can be taken.
    return std::max(0, stock) * LootSharePerMil / 1000;
}

// Who has equal trophies is not counted, so they share a rank, and a player never counts against
// himself.
int32_t RankByTrophies(World& world, int32_t trophies) {
    return 1 + static_cast<int32_t>(std::ranges::count_if(
                   world.Players(), [&](const auto& other) { return TrophiesOf(world, *other) > trophies; }));
}

// How little an opponent suits a player: by trophies, so that who wins meets stronger ones, and by strength, since a
// new season brings all trophies together. A somewhat weaker one suits best, but no weakling, whoever has few trophies.
int32_t RaidDistance(World& world, ServerPlayer& player, ServerPlayer& opponent) {
    // At a strength of 2000, 1760 is wanted. An opponent of 1700 lacks 60 and adds 60; one of 1880
    // has 120 too many and adds 60 as well, since excess weighs half. The gap in trophies comes on
    // top.
    const int32_t wantedPower = DefensePowerOf(world, player) * FairOpponentPercent / 100;
    const int32_t missingPower = wantedPower - DefensePowerOf(world, opponent);
    return std::abs(TrophiesOf(world, player) - TrophiesOf(world, opponent)) +
           (missingPower > 0 ? missingPower : -missingPower / PowerWorthATrophy);
}

void PushRaidResult(World& world, ServerPlayer& player, RaidResult result) {
    // Includes raids still pending, so results pushed one after another add up.
    const int32_t trophies = TrophiesOf(world, player);
    const bool counts = !result.IsDuringCooldown &&
                        MovesTrophies(world, player, result.ServerTime, world.Rules()->Battle->PvpBattleSecondsLimit);
    // Nobody falls below 0: with 8 trophies, a loss of 20 becomes 8. A raid that does not count
    // keeps its loot but moves no trophies.
    result.TrophyDelta = counts ? std::max(result.TrophyDelta, -trophies) : 0;
    auto pending = std::make_shared<ApplyPvpBattleResultOperation>();
    // Needs the corrected change, and has to be read before the result is moved away below.
    pending->Trophies = trophies + result.TrophyDelta;
    // The start as his state holds it, not mapped to the present calendar; TrophiesOf passes the
    // same value when it asks for the trophies.
    pending->CountedSeason = world.StateOf(player).RaidSeasonState->SeasonStartTime;
    pending->Result = std::move(result);
    world.Push(player, std::move(pending));
}

}  // namespace

// Gives a copy, which later changes to the alliance do not reach; empty when he is in none.
std::optional<AllianceSummary> AllianceSummaryOf(World& world, const ServerPlayer& player) {
    const AllianceSummary* alliance = Alliances(world).Of(player);
    return alliance ? std::optional(*alliance) : std::nullopt;
}

// Sets neither rank, loot nor trophies to win; RaidOpponentOf adds those for a raid.
std::shared_ptr<OpponentData> DefenderOf(World& world, ServerPlayer& player, const TeamDefinition& team) {
    auto opponent = std::make_shared<OpponentData>();
    DescribePlayer(*opponent, world, player);
    opponent->Team = world.StateOf(player).Heroes->GetTeamData(team);
    opponent->Alliance = AllianceSummaryOf(world, player);
    return opponent;
}

ServerPlayer* ChooseClosePlayer(World& world, const std::function<bool(ServerPlayer&)>& fits,
                                const std::function<int32_t(ServerPlayer&)>& distance) {
    std::vector<std::pair<int32_t, ServerPlayer*>> candidates;
    // The result is not used; the call stands here so that the list below is read after it.
    world.MadeUpPlayers();
    for (const auto& player : world.Players()) {
        if (fits(*player)) candidates.emplace_back(distance(*player), player.get());
    }
    if (candidates.empty()) return nullptr;
    // Sorts by distance alone; at equal distance the order of the world's list stays.
    std::ranges::stable_sort(candidates, {}, [](const auto& candidate) { return candidate.first; });
    // At least 1, since an empty list has returned already, and at most 5.
    const auto count = static_cast<int32_t>(std::min(candidates.size(), ClosestOpponents));
    return At(candidates, world.Random.NextInt(count)).second;
}

int32_t DefensePowerOf(World& world, ServerPlayer& player) {
    const Heroes& heroes = *world.StateOf(player).Heroes;
    return heroes.GetTeamPower(heroes.GetMainDefenseTeam());
}

// Takes the id of an outpost's guard or a plain player id. A guard named after his level instead
// of a player finds nobody, which tells ManOutpost to choose a commander.
ServerPlayer* FindCommander(const World& world, std::string_view id) {
    return world.FindPlayer(id.starts_with(OutpostOf) ? id.substr(OutpostOf.size()) : id);
}

// Mapped to the calendar of the present rules, so it can be compared with a season's StartTime;
// the raw start in the state might not match after new rules.
int64_t RaidSeasonOf(World& world, ServerPlayer& player) {
    return world.Rules()->Raids->SeasonStartNow(world.StateOf(player).RaidSeasonState->SeasonStartTime);
}

OpponentStatus RaidStatusOf(World& world, ServerPlayer& player) {
    const GameProgress& state = world.StateOf(player);
    // Comes before the shield: who has no watchtower or no defense team gives Error even with a
    // shield up.
    if (!state.Base->HasWatchtower() || state.Heroes->GetMainDefenseTeam().IsEmpty()) return OpponentStatus::Error;
    const PvpShieldState& shield = state.Battling->PvpShield();
    // The timer is checked too, because a state that is not played keeps its shield enabled after
    // it has run out.
    if (shield.ShieldEnabled() && shield.Timer().EndTime() > world.Now()) return OpponentStatus::RaidShieldActive;
    return OpponentStatus::Ok;
}

ServerPlayer* ChooseRaidRival(World& world, ServerPlayer& player, const std::function<bool(ServerPlayer&)>& fits) {
    const AllianceRecord* alliance = Alliances(world).Of(player);
    // The first round leaves out members of his own alliance, the second takes only them, so
    // comrades are raided only when nobody else fits. Without an alliance the second round finds
    // nobody.
    for (const bool comrades : {false, true}) {
        ServerPlayer* found = ChooseClosePlayer(
            world,
            [&](ServerPlayer& other) {
                return &other != &player && comrades == (alliance && alliance->FindMember(other.PlayerId)) &&
                       RaidStatusOf(world, other) == OpponentStatus::Ok && fits(other);
            },
            [&](ServerPlayer& other) { return RaidDistance(world, player, other); });
        if (found) return found;
    }
    return nullptr;
}

std::shared_ptr<OpponentData> RaidOpponentOf(World& world, ServerPlayer& attacker, ServerPlayer& defender) {
    const auto opponent = DefenderOf(world, defender, world.StateOf(defender).Heroes->GetMainDefenseTeam());
    const int32_t trophies = TrophiesOf(world, attacker);
    opponent->RankingPosition = RankByTrophies(world, opponent->Trophies);
    // Against a lead of 300 a win brings 30 + 20 = 50 and a defeat costs 10. A lead of 900 would
    // give 90 and is held at 55, so that a defeat still costs 5.
    opponent->TrophiesOnWin = std::clamp(MaxTrophyChange / 2 + (opponent->Trophies - trophies) / TrophiesForOneMore,
                                         MinTrophyChange, MaxTrophyChange - MinTrophyChange);
    opponent->TrophiesOnDefeat = -std::min(trophies, MaxTrophyChange - opponent->TrophiesOnWin);
    // Worked out before the trophies are set to 0 below, so a raid in the break still pays
    // recruits by what the win would have been worth.
    opponent->RecruitsOnWin =
        world.Rules()->Raids->GetRaidRecruitsReward(trophies, opponent->TrophiesOnWin, MaxTrophyChange);
    opponent->IsAttackerDuringCooldown = !HasTrophiesAtStake(world, attacker);
    // Kept apart from the attacker's: one side may have trophies at stake while the other has not.
    opponent->IsDefenderDuringCooldown = !HasTrophiesAtStake(world, defender);
    if (opponent->IsAttackerDuringCooldown) opponent->TrophiesOnWin = opponent->TrophiesOnDefeat = 0;
    opponent->FoodLoot = LootOf(world, defender, ResourceType::Food);
    opponent->IronLoot = LootOf(world, defender, ResourceType::Iron);
    return opponent;
}

void SettleRaid(World& world, ServerPlayer& attacker, const PvpBattleResult& fight, int64_t time) {
    const OpponentData& opponent = fight.OpponentData;
    RaidResult attack;
    attack.ServerTime = time;
    attack.Opponent = opponent.AsPlayerData();
    attack.Victory = fight.IsVictory;
    attack.TrophyDelta = fight.SeasonTrophies;
    attack.IsDuringCooldown = fight.IsDuringCooldown;
    attack.AttackerTeamPower = fight.AttackerTeamPower;
    attack.IsRevengeAttempt = world.StateOf(attacker).RaidsHistory->FindRaidToRevenge(opponent.Id) != nullptr;
    if (fight.IsVictory) {
        // The loot as it was when the opponent was offered, even if his tower has changed since.
        attack.FoodDelta = opponent.FoodLoot;
        attack.IronDelta = opponent.IronLoot;
        attack.RecruitsReward = opponent.RecruitsOnWin;
    }

    // He may have put up his shield after he was found.
    ServerPlayer* defender = world.FindPlayer(opponent.Id);
    // If the opponent is no known player or has a shield by now, only the attacker's side is
    // entered; he keeps what he won.
    if (defender && RaidStatusOf(world, *defender) != OpponentStatus::RaidShieldActive) {
        RaidResult defense = attack;
        DescribePlayer(defense.Opponent, world, attacker);
        defense.IsDefense = true;
        defense.Victory = !attack.Victory;
        defense.IsDuringCooldown = opponent.IsDefenderDuringCooldown;
        // Mirrors the attacker's change before any limit. PushRaidResult then judges each side by
        // itself, so the attacker may gain 20 while a defender with 8 loses 8.
        defense.TrophyDelta = -attack.TrophyDelta;
        defense.FoodDelta = -attack.FoodDelta;
        defense.IronDelta = -attack.IronDelta;
        defense.RecruitsReward = 0;
        // Asked after IsDefense and Victory are set for the defender. FindRaider refuses a revenge
        // without retries left.
        defense.RetriesLeft = defense.CanRevenge() ? world.Rules()->Battle->PvpMaxRetries : 0;
        PushRaidResult(world, *defender, std::move(defense));
    }
    // Last, since the defender's result was copied from this one and it is moved away here.
    PushRaidResult(world, attacker, std::move(attack));
}

// Never turns time back: a moment that has passed adds 0 to the offset.
void MoveClockTo(World& world, int64_t time) { world.ClockOffset += std::max<int64_t>(0, time - world.Now()); }

}  // namespace morvik

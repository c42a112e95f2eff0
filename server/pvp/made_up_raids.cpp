/*
 * Fights raids without a human attacker and enters their outcome. Visit picks a made-up attacker
 * for a given defender, lets the battle play itself through FightRaid and hands the result to
 * SettleRaid; this happens when a player comes online, after a real player's raid and on command.
 * The RaidVisits note carries the timing: AfterRaid starts it, MakeUpForAbsence reads it and moves
 * it on.
 */
#include <algorithm>

#include "core/random/deterministic_random.h"
#include "core/support/errors.h"
#include "net/messages/operation_response.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_pending_operations.h"
#include "server/battle/battle_answers.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"

// Made-up players raid each other, and real players while those are away.

namespace morvik {

// Only who has gone on a raid himself is raided.
class RaidVisits {
public:
    int64_t NextTime = 0;  // 0: never
    MODEL(RaidVisits)
};

MODEL_MEMBERS(RaidVisits) = {MEMBER(NextTime)};

namespace {

constexpr int64_t SecondsToFirstVisit = 10 * 60;  // after a player's last deed: so short a break is no absence
constexpr int64_t SecondsBetweenRaids = 4 * 3600;
constexpr int32_t MostRaidsInOneAbsence = 3;
constexpr int32_t RaidsAmongThemselves = 2;  // for each raid of a real player

// Only fights: no trophies or loot move until the result goes to SettleRaid, so RaidWithOutcome
// can drop a fight that ends the wrong way. The attacker goes in with his main defense team.
std::shared_ptr<const PvpBattleResult> FightRaid(World& world, ServerPlayer& attacker, ServerPlayer& defender) {
    const Heroes& heroes = *world.StateOf(attacker).Heroes;
    return FightByItself(world, heroes.GetTeamData(heroes.GetMainDefenseTeam()),
                         *RaidOpponentOf(world, attacker, defender));
}

// An absence is made up for at its end, when a shield may have run out that was still up then, and more can be taken.
void Visit(World& world, ServerPlayer& defender, int64_t time) {
    // Stays in force until the function returns, so that the shield, the choice of attacker and
    // the loot go by the moment of the raid. SettleRaid gets the same time for its record.
    const EarlierTime then(world, time);
    if (RaidStatusOf(world, defender) != OpponentStatus::Ok) return;
    ServerPlayer* attacker = ChooseRaidRival(world, defender, &ServerPlayer::IsMadeUp);
    if (!attacker) return;
    CatchUpMadeUpPlayer(world, *attacker);  // he may have something to avenge
    SettleRaid(world, *attacker, *FightRaid(world, *attacker, defender), time);
}

void MakeUpForAbsence(World& world, ServerPlayer& player) {
    RaidVisits visits = world.NoteOf<RaidVisits>(player);
    if (visits.NextTime == 0) return;
    // The latest of three bounds wins. With now at 100 h, a note of 80 h and a last deed at 79 h,
    // it is 92 h: raids follow at 92, 96 and 100 h, three in all, however long he was away.
    int64_t time = std::max({visits.NextTime, player.Time() + SecondsToFirstVisit,
                             world.Now() - (MostRaidsInOneAbsence - 1) * SecondsBetweenRaids});
    if (time > world.Now()) return;
    for (; time <= world.Now(); time += SecondsBetweenRaids) Visit(world, player, time);
    // The loop has stepped past now, to 104 h in that example, so coming online again before then
    // brings no further raid.
    visits.NextTime = time;
    world.SetNote(player, visits);
}

void AfterRaid(OperationCall& call, const BattleFinishedEvent& battle) {
    // A PvP battle that belongs to a level of the map is no raid on a player and starts no visits.
    if (battle.BattleData->BattleType() != BattleType::PvP || battle.BattleResult->LevelId) return;
    RaidVisits visits;
    // Each raid of his own sets the time anew. It is above 0 from the first one on, which is what
    // HasRaided looks for.
    visits.NextTime = call.World.Now() + SecondsToFirstVisit;
    call.World.SetNote(call.Player, visits);
    if (!call.Player.IsMadeUp()) LetMadeUpPlayersRaid(call.World, RaidsAmongThemselves);
}

// The strongest try first to get through, the weakest to fail, until a battle ends that way.
bool RaidWithOutcome(World& world, ServerPlayer& defender, bool attackerWins) {
    // Counts on MadeUpPlayers listing the weakest first; turned round, the strongest come first.
    std::vector<ServerPlayer*> attackers = world.MadeUpPlayers();
    if (attackerWins) std::ranges::reverse(attackers);
    for (ServerPlayer* attacker : attackers) {
        const auto fight = FightRaid(world, *attacker, defender);
        if (fight->IsVictory != attackerWins) continue;
        SettleRaid(world, *attacker, *fight, world.Now());
        return true;
    }
    return false;
}

std::string RunRaidCommand(World& world, const std::vector<std::string>& words) {
    const std::string outcome = words.empty() ? "" : words[0];
    if (outcome != "" && outcome != "held" && outcome != "lost") throw ArgumentException("Held, or lost?");
    // A copy of the list, so that the loop stays valid even if the raids change the world's own.
    for (const auto& player : std::vector(world.Players())) {
        if (!player->Online) continue;
        if (RaidStatusOf(world, *player) != OpponentStatus::Ok) throw ArgumentException("This player cannot be raided");
        if (outcome.empty()) {
            // Without a word the raid is an ordinary visit: it may end either way, or not take
            // place when no attacker fits.
            Visit(world, *player, world.Now());
        } else if (!RaidWithOutcome(world, *player, outcome == "lost")) {
            throw ArgumentException("No raid has ended that way");
        }
    }
    return "";
}

}  // namespace

bool HasRaided(const World& world, const ServerPlayer& player) { return world.NoteOf<RaidVisits>(player).NextTime > 0; }

std::shared_ptr<const PvpBattleResult> FightByItself(World& world, TeamData attackers, const OpponentData& defender,
                                                     const std::string& ruleId) {
    PvpBattleData battle;
    battle.Random = DeterministicRandom::WithSeed(world.NewSeed());
    battle.OwnTeam = std::move(attackers);
    battle.Opponent = defender;
    if (!ruleId.empty()) battle.LevelProperties.emplace().push_back(ruleId);
    // Comes after the teams, the seed and the rule are set, since the logic is built from them.
    battle.InitLogicIfNeeded(world.Rules());
    AutoPlayer::PlayToTheEnd(battle);
    return std::static_pointer_cast<const PvpBattleResult>(battle.Logic->GetBattleResult());
}

void CatchUpMadeUpPlayer(World& world, ServerPlayer& player) {
    // Nothing waits and his clock is at now, so playing the operation would change nothing.
    // Otherwise his state takes over what is pending, and code that reads it directly sees the
    // latest raids and rewards.
    if (player.PendingOperations.empty() && player.Time() == world.Now()) return;
    world.Play(player, std::make_shared<ApplyPendingOperationsOperation>());
}

void LetMadeUpPlayersRaid(World& world, int32_t raids) {
    if (std::ranges::none_of(world.Players(), &ServerPlayer::IsMadeUp)) return;
    const std::vector<ServerPlayer*> players = world.MadeUpPlayers();
    for (int32_t i = 0; i < raids && !players.empty(); i++) {
        // The one drawn is the defender; Visit looks for another to attack him. A draw that hits a
        // shield brings no raid, so the number asked for is an upper limit.
        Visit(world, *At(players, world.Random.NextInt(static_cast<int32_t>(players.size()))), world.Now());
    }
}

void AddMadeUpRaids(ServerTables& tables) {
    tables.OnOnline.push_back(MakeUpForAbsence);
    OnBattleFinished(tables, AfterRaid);
    tables.Commands.push_back({"raid", "[held|lost]",
                               "a made-up player raids all who are logged in; their defence ends that way",
                               RunRaidCommand});
}

}  // namespace morvik

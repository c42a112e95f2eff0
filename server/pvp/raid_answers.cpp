#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>
#include <utility>

#include "net/messages/operation_response.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/level_id.h"
#include "rules/map/map_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "server/alliance/alliances.h"
#include "server/battle/battle_answers.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"

namespace morvik {

// Made-up players are never at their base, nor on another version: a command stands in for that.
class NextRaidRefusal {
public:
    OpponentStatus Status = OpponentStatus::Ok;

    MODEL(NextRaidRefusal)
};
MODEL_MEMBERS(NextRaidRefusal) = {MEMBER(Status)};

// The latest who were offered, the last one at the end.
class RaidOffers {
public:
    std::vector<std::string> PlayerIds;
    // Whom the latest search has found, until he is fought: RaidOpponent may be there for a revenge or a rematch.
    // Earlier builds have noted nothing.
    std::optional<std::string> Found;
    bool IsRematch = false;  // the next search is for whoever has just won

    MODEL(RaidOffers)
};
MODEL_MEMBERS(RaidOffers) = {MEMBER(PlayerIds), MEMBER(Found, Optional), MEMBER(IsRematch, Optional)};

namespace {

void Answer(OperationCall& call, std::shared_ptr<OpponentData> opponent,
            OpponentStatus refusal = OpponentStatus::Error) {
    const auto response = std::make_shared<OpponentDataResponse>();
    response->Status = opponent ? OpponentStatus::Ok : refusal;
    response->Data = std::move(opponent);
    call.Response = response;
}

void NoteOffer(World& world, ServerPlayer& player, const std::string& opponentId) {
    constexpr size_t Remembered = 5;
    RaidOffers offers = world.NoteOf<RaidOffers>(player);
    std::erase(offers.PlayerIds, opponentId);
    offers.PlayerIds.push_back(opponentId);
    if (offers.PlayerIds.size() > Remembered) offers.PlayerIds.erase(offers.PlayerIds.begin());
    world.SetNote(player, offers);
}

// The first raid shows how it goes: it finds some of the team at lunch.
void SendDefendersToLunch(TeamData& team) {
    constexpr size_t Left = 3;
    team.HeroDefinitions.resize(std::min(team.HeroDefinitions.size(), Left));
    team.WeaponDefinitions.resize(std::min(team.WeaponDefinitions.size(), Left));
}

void AnswerRaid(OperationCall& call, ServerPlayer* defender) {
    if (const OpponentStatus told = call.World.NoteOf<NextRaidRefusal>(call.Player).Status;
        told != OpponentStatus::Ok) {
        call.World.SetNote(call.Player, NextRaidRefusal());
        return Answer(call, nullptr, told);
    }
    const OpponentStatus status = defender ? RaidStatusOf(call.World, *defender) : OpponentStatus::Error;
    if (status != OpponentStatus::Ok) return Answer(call, nullptr, status);
    const std::shared_ptr<OpponentData> opponent = RaidOpponentOf(call.World, call.Player, *defender);
    if (!HasRaided(call.World, call.Player)) SendDefendersToLunch(opponent->Team);
    NoteOffer(call.World, call.Player, opponent->Id);
    Answer(call, call.State.Battling->RaidOpponent = opponent);
}

RaidOffers OffersTo(const OperationCall& call) {
    RaidOffers offers = call.World.NoteOf<RaidOffers>(call.Player);
    const auto& waiting = call.State.Battling->RaidOpponent;
    if (!offers.Found) offers.Found = waiting ? waiting->Id : "";
    return offers;
}

// Who was found waits until he is fought or rerolled, also through revenges and rematches. The latest who were offered
// come again only when there is nobody else, the one first who was offered longest ago.
void FindRaidOpponent(OperationCall& call, bool reroll) {
    RaidOffers offers = OffersTo(call);
    const bool isRematch = std::exchange(offers.IsRematch, false);
    const std::shared_ptr<OpponentData> waiting = call.State.Battling->RaidOpponent;
    if (waiting && !reroll && (isRematch || waiting->Id == offers.Found)) {
        call.World.SetNote(call.Player, offers);
        ServerPlayer* again = call.World.FindPlayer(waiting->Id);  // trophies, loot and shield may have changed
        return again ? AnswerRaid(call, again) : Answer(call, waiting);
    }
    ServerPlayer* found = reroll ? nullptr : call.World.FindPlayer(*offers.Found);
    const auto canBeRaided = [&] { return found && RaidStatusOf(call.World, *found) == OpponentStatus::Ok; };
    if (!canBeRaided()) {
        found = ChooseRaidRival(call.World, call.Player, [&](const ServerPlayer& player) {
            return !GLH::ArrayContains(offers.PlayerIds, player.PlayerId);
        });
    }
    for (const std::string& id : offers.PlayerIds) {
        if (canBeRaided()) break;
        found = call.World.FindPlayer(id);
    }
    if (canBeRaided()) offers.Found = found->PlayerId;
    call.World.SetNote(call.Player, offers);
    AnswerRaid(call, found);
}

void FindRaider(OperationCall& call, int32_t revengeIndex) {
    const auto history = call.State.RaidsHistory->GetAllResults();
    const RaidResult* raid =
        revengeIndex >= 0 && revengeIndex < std::ssize(history) ? At(history, revengeIndex).get() : nullptr;
    const bool isDue = raid && raid->CanRevenge() && !raid->Revenged && raid->RetriesLeft > 0;
    RaidOffers offers = OffersTo(call);
    offers.IsRematch = false;  // its search may have been lost with the line
    call.World.SetNote(call.Player, offers);
    AnswerRaid(call, isDue ? call.World.FindPlayer(raid->Opponent.Id) : nullptr);
}

// Of about the attacker's level. Nobody holds an outpost against his own alliance.
ServerPlayer* ChooseCommander(World& world, ServerPlayer& attacker) {
    const Alliances alliances(world);
    const AllianceRecord* own = alliances.Of(attacker);
    const auto level = [&](ServerPlayer& player) { return world.StateOf(player).Progression->XpLevel; };
    return ChooseClosePlayer(
        world, [&](ServerPlayer& other) { return other.IsMadeUp() && (!own || alliances.Of(other) != own); },
        [&](ServerPlayer& other) { return std::abs(level(other) - level(attacker)); });
}

// Nobody's heroes, of the strength that the level names.
void ManOutpost(OperationCall& call, const LevelId& levelId, bool reroll) {
    const LogicConfiguration& rules = *call.State.Config;
    const auto* const known = rules.Map->AllLevels.TryGetValue(levelId);
    if (!known) return Answer(call, nullptr);  // new rules have come while he looked at it
    const LevelConfiguration& level = **known;
    BattlingState& battling = *call.State.Battling;
    const OpponentData* waiting = battling.TryGetOpponentForOutpost(levelId);
    std::shared_ptr<OpponentData> guard;
    if (waiting && !reroll) {
        guard = std::make_shared<OpponentData>(*waiting);
    } else if (level.IsOutpost()) {
        guard = std::make_shared<OpponentData>();
        guard->Id = std::string(OutpostOf) + levelId.ToString();
        guard->Team = TeamOfPower(rules, level.OutpostTeamPower, call.World.Random);
        guard->FoodLoot = level.FoodReward;
        guard->IronLoot = level.IronReward;
        guard->RecruitsOnWin = level.RecruitsReward;
    }
    if (guard && !FindCommander(call.World, guard->Id)) {  // in earlier builds it was nobody
        if (ServerPlayer* commander = ChooseCommander(call.World, call.Player)) {
            DescribePlayer(*guard, call.World, *commander);
            guard->Id = std::string(OutpostOf) + commander->PlayerId;
        }
    }
    battling.SetOpponentForOutpost(levelId, guard);
    Answer(call, std::move(guard));
}

void OnRaidFinished(OperationCall& call, const BattleFinishedEvent& battle) {
    if (battle.BattleData->BattleType() != BattleType::PvP) return;
    const auto& fight = static_cast<const PvpBattleResult&>(*battle.BattleResult);
    RaidOffers offers = OffersTo(call);
    if (offers.Found == fight.OpponentData.Id) offers.Found = "";
    call.World.SetNote(call.Player, offers);
    // When it was over, not when the player's line was back.
    SettleRaid(call.World, call.Player, fight, std::min(call.World.Now(), call.State.Time));
}

std::string RunRefusalCommand(World& world, const std::vector<std::string>& words) {
    using enum OpponentStatus;
    static const std::map<std::string, OpponentStatus> Reasons = {
        {"online", OpponentOnline}, {"shield", RaidShieldActive}, {"version", VersionMismatch}, {"nobody", Error}};
    const auto reason = Reasons.find(words.empty() ? "" : words[0]);
    if (reason == Reasons.end()) throw ArgumentException("Online, shield, version or nobody?");
    NextRaidRefusal refusal;
    refusal.Status = reason->second;
    for (const auto& player : world.Players()) {
        if (player->Online) world.SetNote(*player, refusal);
    }
    return "";
}

}  // namespace

void AddRaidAnswers(ServerTables& tables) {
    tables.OnOperation<RequestOpponentOperation>([](OperationCall& call, const RequestOpponentOperation& request) {
        if (request.OutpostId) return ManOutpost(call, *request.OutpostId, request.Reroll);
        if (request.Revenge) return FindRaider(call, request.RevengeIndex);
        FindRaidOpponent(call, request.Reroll);
    });
    tables.OnOperation<RematchPvpRaidOperation>([](OperationCall& call, const auto&) {
        RaidOffers offers = OffersTo(call);
        offers.IsRematch = true;
        call.World.SetNote(call.Player, offers);
    });
    OnBattleFinished(tables, OnRaidFinished);
    tables.Commands.push_back({"raid-refusal", "online|shield|version|nobody",
                               "the next opponent of all who are logged in cannot be raided", RunRefusalCommand});
    AddMadeUpRaids(tables);
    AddRaidSeasons(tables);
    AddTournaments(tables);
}

}  // namespace morvik

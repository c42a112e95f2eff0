/*
 * Picks a random kind of battle, starts it, fights it with an automatic player and then ends it or
 * leaves it half fought. FightBattle drives this: it starts something only when no battle is
 * current and there is a server, then works on whatever State().Battling holds. The starters first
 * prepare what a battle needs, such as an opponent, a team or a place on the island. TakeAnswer
 * carries the server's replies into the same Battling state, which is why requests for opponents
 * go out before the operations that start the fight.
 */
#include "core/support/build_info.h"
#include "net/messages/operation_response.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/root_operations.h"
#include "server/alliance/titans/titans.h"
#include "server/alliance/war/wars.h"
#include "server/hexmap/expeditions.h"
#include "server/quests/quest_calendar.h"
#include "tests/soak/guesser.h"
#include "tests/soak/tireless_player.h"

// The tireless player's battles, and the other side of them.

namespace morvik {

// Sets the build and the battle rules in force on an operation that starts a battle, and gives a
// titan battle the target that the server's world names. The two casts are tested separately, so
// an operation of both kinds gets both. Without a server the titan stays as it came.
void TirelessPlayer::AddWhatDoesNotTravel(Operation& operation) {
    if (auto* start = dynamic_cast<StartBattleOperation*>(&operation)) {
        start->BuildVersion = BuildInfo::Build;
        start->BattleConfigId = _app->Configuration->ActiveConfigAndId().BattleConfigId;
    }
    auto* titan = dynamic_cast<StartTitanBattleOperation*>(&operation);
    if (titan && _server) titan->Titan = Titans(_server->World()).TargetOf(AtServer(), *titan);
}

// What the manager does with the server's answers.
void TirelessPlayer::TakeAnswer(const Operation& operation, const OperationResponse& response) {
    BattlingState& battling = *State().Battling;
    if (const auto* start = dynamic_cast<const StartBattleResponse*>(&response)) {
        // The fight goes on from the random numbers in the server's answer, so BattleData must
        // already exist when it comes.
        battling.BattleData->Reseed(start->Random);
    } else if (dynamic_cast<const StartHexMapBattleOperation*>(&operation)) {
        // Reached only when the answer is no StartBattleResponse, since that is tested first; the
        // order of these branches is what tells a refusal from a start.
        _app->Progress.ResetBattleData();  // the island has refused it
    } else if (const auto* invite = dynamic_cast<const ValidateInviteResponse*>(&response)) {
        State().Virality->InvitedBy = invite->InviteSenderId;
        State().Virality->InviteValidationState = invite->ValidationState;
    } else if (const auto* war = dynamic_cast<const WarOpponentResponse*>(&response)) {
        battling.WarOpponent = war->Opponent;
    } else if (const auto* opponent = dynamic_cast<const OpponentDataResponse*>(&response)) {
        const auto* request = dynamic_cast<const RequestOpponentOperation*>(&operation);
        // An outpost's answer is passed on even when it holds no data, whereas the raid opponents
        // below then keep their old value. Data that answers some other operation than
        // RequestOpponentOperation belongs to the raid event.
        if (request && request->OutpostId) return battling.SetOpponentForOutpost(*request->OutpostId, opponent->Data);
        if (opponent->Data) (request ? battling.RaidOpponent : battling.RaidEventOpponent) = opponent->Data;
    }
}

// Returns false without asking the server when the line has no progress, has no configuration or
// is not on the calendar at _clock.
bool TirelessPlayer::StartQuest(int32_t activeQuestLineId) {
    const QuestLineProgress* const progress = State().Quests->GetProgress(activeQuestLineId);
    const QuestLineConfiguration* const line = progress ? State().Config->Quests->LineOf(*progress) : nullptr;
    const auto onCalendar = ActiveQuestsOf(*State().Quests, *_server->World().Rules(), _clock).ActiveQuestLines;
    if (!line || std::ranges::count(onCalendar, activeQuestLineId, &ActiveQuestLine::Id) == 0) return false;
    const auto& quests = line->Quests;
    StartQuestBattleOperation start;
    start.ActiveQuestLineId = activeQuestLineId;
    // An index past the end is held at the last quest: with 5 quests, a NextQuestIndex of 5
    // becomes 4 and the last one is tried again.
    start.LevelId = quests[std::min<size_t>(progress->NextQuestIndex, quests.size() - 1)].Level.Id;
    return Try(start);
}

// Against an enemy whom his fellows have found.
void TirelessPlayer::StartOnIsland() {
    const auto expedition = Expedition::Of(_server->World(), AtServer());
    const auto explorer = expedition ? expedition->Map.GetPlayer(AtServer().PlayerId) : nullptr;
    if (!explorer) return;
    for (const auto& cell : expedition->Map.RevealedCellsWithContents.Values()) {
        // The first revealed cell with a living enemy is taken, and the search ends there whether
        // the start is accepted or not.
        if (!cell->HasAliveEnemy()) continue;
        // Place and energy are written straight into the player's entry on the map, which spares
        // him the operations for walking there.
        explorer->CurrentCellIndex = cell->Index;
        explorer->EnergyLeft = 20;
        StartHexMapBattleOperation start(*cell);
        start.TeamMembers = explorer->GetTeamMemberDefinitions(State().Heroes->GetMainTeam(0).TeamMembers);
        Try(start);
        return;
    }
}

void TirelessPlayer::StartInWar() {
    const WarRecord* war = Wars(_server->World()).Of(AllianceId);
    // Stays null unless the war has started, has not finished and counts this player among its
    // own.
    const auto self =
        war && war->State->Started && !war->State->Finished ? war->State->GetPlayer(AtServer().PlayerId) : nullptr;
    if (!self) return;
    // Opponents come from the side that is not ours: if we are Alliance1, from Alliance2Players.
    const bool first = war->Alliance1.Id == AllianceId;
    ReserveWarOpponentOperation reserve;
    reserve.OpponentId =
        Guesser(State(), _random)
            .OneOf((first ? war->State->Alliance2Players : war->State->Alliance1Players).Keys().ToList());
    // The reservation has to come first, because TakeAnswer fills WarOpponent from its answer and
    // without one there is nobody to attack.
    if (!Try(reserve) || !State().Battling->WarOpponent) return;
    const TeamDefinition team = State().Heroes->GetMainTeam(0);  // which may cost too much by now
    if (State().Heroes->CanUseAllianceWarAttackTeam(team) != OperationResult::Ok) return;
    StartWarBattleOperation start;
    start.TeamMembers = team.TeamMembers;
    const auto hasFought = [&](const auto& slot) { return self->UsedOwnedHeroIds.Contains(slot.OwnedHeroId); };
    // A single hero in UsedOwnedHeroIds keeps the whole team at home.
    if (std::ranges::none_of(start.TeamMembers, hasFought)) Try(start);
}

void TirelessPlayer::StartSomeBattle() {
    Guesser guesser(State(), _random);
    // Draws 0 to 6, so the default stands for 6, a plain battle in a province.
    switch (_random.NextInt(7)) {
        // OneOf gives a default value when there are no keys, and StartQuest turns down an id
        // without progress.
        case 0: StartQuest(guesser.OneOf(State().Quests->QuestProgresses.Keys().ToList())); break;
        case 1:
            Try(RequestOpponentOperation());
            Try(StartPvpBattleOperation());
            break;
        case 2: {
            const PvpEventState& own = *State().PvpEvents;
            if (own.IsRegistrationPhase()) Try(guesser.Operation(OperationType::RegisterToPvpEvent));
            // The state is asked again after the attempt above, so a player who has just
            // registered also waits for the registration to end before he looks for an opponent.
            if (own.IsRegisteredForCurrentEvent() && own.IsRegistrationPhase())
                WaitUntil(own.ActiveEvent()->RegistrationEndTime);
            UpdateRequirementTeamOperation attackers;
            // The id and the team are made from the same two requirements of the event, so the
            // team is stored where the attack on it belongs.
            attackers.TeamId = Heroes::GetPvpEventAttackTeamId(own.RarityRequirementsId(), own.ElementRequirementsId());
            attackers.Team =
                State().Heroes->GetBestPvpEventDefenseTeam(own.RarityRequirementsId(), own.ElementRequirementsId());
            Try(attackers);
            Try(RequestPvpEventOpponentOperation());
            Try(StartPvpEventBattleOperation());
            break;
        }
        case 3:
            if (const TitanHunt* hunt = Titans(_server->World()).Of(AllianceId); hunt && hunt->IsOn(_clock))
                Try(StartTitanBattleOperation(hunt->Titan, 0));
            break;
        case 4: StartOnIsland(); break;
        case 5: StartInWar(); break;
        default: {
            StartPveBattleOperation start;
            start.LevelId = {"province_" + std::to_string(_random.NextInt(1, 4)), 0};
            Try(start);
        }
    }
}

// Mostly to its end; else the player flees, or leaves it for a later step.
void TirelessPlayer::FightBattle() {
    Pass(1);  // in which the app saves: nobody does hundreds of things at once, nor does the server remember so many
    Frame();
    if (!State().Battling->CurrentBattle() && _server) StartSomeBattle();
    // Holding a shared_ptr of our own keeps this battle alive even if an operation below makes the
    // state let go of it.
    const std::shared_ptr<BattleData> battle = State().Battling->BattleData;
    if (!battle) return;
    battle->ReplayIfNeeded(State().Config);
    // The server takes no blow of a raid that has run out.
    const int64_t raidEnd = battle->StartTimeSeconds + State().Config->Battle->PvpBattleSecondsLimit;
    // Only a battle with opponent data has the limit. With a start at 1000 and a limit of 300, a
    // clock of 1300 is still in time and 1301 is too late.
    const bool isOver = battle->OpponentData() && _clock > raidEnd;
    // One draw seeds a separate generator, so the number of moves chosen does not shift what
    // _random gives afterwards.
    AutoPlayer player(*battle->Logic, DeterministicRandom::WithSeed(_random.NextInt()));
    // No blows when time is up, otherwise at most 3 in a quarter of the cases, so that some
    // battles break off early, and at most 60 in the rest.
    for (int32_t left = isOver                    ? 0
                        : _random.NextInt(4) == 0 ? 3
                                                  : 60;
         left > 0 && !battle->Logic->IsBattleFinished(); left--) {
        const std::shared_ptr<BattleAction> action = player.NextAction();
        if (!action) break;
        // The move was chosen from the battle's own logic, so unlike a refused guess this refusal
        // is an error and is thrown.
        if (!Try(PerformBattleActionOperation(action))) throw InvalidOperationException("A legal move was refused");
    }
    // Half of the unfinished battles stay current, and the next FightBattle takes them up again. A
    // raid out of time is not left lying but goes on to be finished.
    if (!isOver && !battle->Logic->IsBattleFinished() && _random.NextInt(2) == 0) return;
    if (!Try(FinishBattleOperation())) throw InvalidOperationException("A battle cannot be finished");
    if (_random.NextInt(3) == 0) Try(RematchPvpRaidOperation());
}

}  // namespace morvik

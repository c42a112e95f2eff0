#include "net/messages/operation_response.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/battle/modes/sample_battles.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/root_operations.h"
#include "server/battle/battle_answers.h"
#include "server/population/careers.h"
#include "server/quests/quest_calendar.h"
#include "tests/soak/guesser.h"
#include "tests/soak/tireless_player.h"

// The tireless player's battles, and the other side of them.

namespace morvik {

namespace {

std::shared_ptr<const TitanState> SomeTitan(const LogicConfiguration& rules) {
    const auto titan = std::make_shared<TitanState>();
    titan->EnemyConfigId = rules.Battle->GetEnemies(EnemyType::Titan, MapSeasons::Season1).front()->Id;
    titan->Level = titan->Stars = 1;
    titan->MaxHealth = 5000;
    return titan;
}

// The tireless player is in no alliance: here he has one titan, and one enemy in every war.
void AddTitanAndWar(ServerTables& tables) {
    tables.OnBeforeOperation<StartTitanBattleOperation>(
        [](World& world, ServerPlayer&, StartTitanBattleOperation& start) { start.Titan = SomeTitan(*world.Rules()); });
    tables.OnOperation<ReserveWarOpponentOperation>([](OperationCall& call, const auto&) {
        const TeamData team = call.State.Heroes->GetTeamData(call.State.Heroes->GetBestPvpEventDefenseTeam("rare", ""));
        const auto sample = SampleBattle{BattleType::AllianceWar, call.World.NewSeed(), team}.Begin(call.State.Config);
        const auto& war = static_cast<const AllianceWarBattleData&>(*sample);
        const auto opponent = std::make_shared<WarOpponent>();
        opponent->Id = "enemy";
        opponent->TeamData = war.OpponentTeamData;
        opponent->WarConfigId = war.WarConfigId;
        AnswerWarOpponent(call, opponent);
    });
}

}  // namespace

void TirelessPlayer::AddRival() {
    static const bool once = (AddTitanAndWar(const_cast<ServerTables&>(ServerTables::Instance())), true);
    static_cast<void>(once);
    const std::shared_ptr<GameProgress> rival = _server.World().NewState();
    MakeVeteran(*rival);
    rival->Heroes->DonateAllHeroes(true, true, false, false);
    rival->AddXp(1'000'000);  // else he may not lead five of them
    _rival = &_server.World().AddPlayer(rival);
}

void TirelessPlayer::AddWhatDoesNotTravel(Operation& operation) const {
    if (auto* start = dynamic_cast<StartTitanBattleOperation*>(&operation)) start->Titan = SomeTitan(*State().Config);
}

// What the manager does with the server's answers.
void TirelessPlayer::TakeAnswer(const Operation& operation, const OperationResponse& response) {
    BattlingState& battling = *State().Battling;
    if (const auto* start = dynamic_cast<const StartBattleResponse*>(&response)) {
        battling.BattleData->Reseed(start->Random);
    } else if (dynamic_cast<const StartHexMapBattleOperation*>(&operation)) {
        // He is on no map, so the server has refused it. A client would drop the battle; he fights it all the same.
        battling.BattleData->Reseed(_server.World().StateOf(AtServer()).Battling->BattleData->Random);
    } else if (const auto* invite = dynamic_cast<const ValidateInviteResponse*>(&response)) {
        State().Virality->InvitedBy = invite->InviteSenderId;
        State().Virality->InviteValidationState = invite->ValidationState;
    } else if (const auto* war = dynamic_cast<const WarOpponentResponse*>(&response)) {
        battling.WarOpponent = war->Opponent;
    } else if (const auto* opponent = dynamic_cast<const OpponentDataResponse*>(&response)) {
        const auto* request = dynamic_cast<const RequestOpponentOperation*>(&operation);
        if (request && request->OutpostId) return battling.SetOpponentForOutpost(*request->OutpostId, opponent->Data);
        if (opponent->Data) (request ? battling.RaidOpponent : battling.RaidEventOpponent) = opponent->Data;
    }
}

bool TirelessPlayer::StartQuest(int32_t activeQuestLineId) {
    const QuestLineProgress* const progress = State().Quests->GetProgress(activeQuestLineId);
    const auto* const line =
        progress ? State().Config->Quests->QuestLines.TryGetValue(progress->ConfigId.value_or("")) : nullptr;
    const auto onCalendar = ActiveQuestsAt(*State().Config, _clock).ActiveQuestLines;
    if (!line || std::ranges::count(onCalendar, activeQuestLineId, &ActiveQuestLine::Id) == 0) return false;
    const auto& quests = (*line)->Quests;
    StartQuestBattleOperation start;
    start.ActiveQuestLineId = activeQuestLineId;
    start.LevelId = quests[std::min<size_t>(progress->NextQuestIndex, quests.size() - 1)].Level.Id;
    return Try(start);
}

void TirelessPlayer::StartSomeBattle() {
    Guesser guesser(State(), _random);
    const TeamDefinition team = State().Heroes->GetMainTeam(0);
    switch (_random.NextInt(6)) {
        case 0: StartQuest(guesser.OneOf(State().Quests->QuestProgresses.Keys().ToList())); break;
        case 1:
            Try(RequestOpponentOperation());
            Try(StartPvpBattleOperation());
            break;
        case 2: {
            const auto registration = std::make_shared<RegisterToPvpEventOperation>();
            const GameProgress& rival = _server.World().StateOf(*_rival);
            const PvpEventState& own = *State().PvpEvents;
            if (own.IsRegistrationPhase() && rival.PvpEvents->RegisteredEventStartTime != own.ActiveEventStartTime()) {
                registration->Team =
                    rival.Heroes->GetBestPvpEventDefenseTeam(own.RarityRequirementsId(), own.ElementRequirementsId());
                _server.World().Play(*_rival, registration);
                Try(guesser.Operation(OperationType::RegisterToPvpEvent));
            }
            if (own.IsRegisteredForCurrentEvent() && own.IsRegistrationPhase())
                WaitUntil(own.ActiveEvent()->RegistrationEndTime);
            UpdateRequirementTeamOperation attackers;
            attackers.TeamId = Heroes::GetPvpEventAttackTeamId(own.RarityRequirementsId(), own.ElementRequirementsId());
            attackers.Team =
                State().Heroes->GetBestPvpEventDefenseTeam(own.RarityRequirementsId(), own.ElementRequirementsId());
            Try(attackers);
            Try(RequestPvpEventOpponentOperation());
            Try(StartPvpEventBattleOperation());
            break;
        }
        case 3: Try(StartTitanBattleOperation()); break;
        case 4: {
            StartHexMapBattleOperation start;
            start.EnemyId = SomeTitan(*State().Config)->EnemyConfigId;
            start.TitanLevel = 1;
            start.TitanMaxHealth = 5000;
            for (const TeamMemberDefinition& slot : team.TeamMembers) start.TeamMembers.push_back({slot, {}});
            Try(start);
            break;
        }
        default: {
            StartPveBattleOperation start;
            start.LevelId = {"province_" + std::to_string(_random.NextInt(1, 4)), 0};
            Try(start);
        }
    }
}

// Mostly to its end; else the player flees, or leaves it for a later step.
void TirelessPlayer::FightBattle() {
    if (!State().Battling->CurrentBattle()) StartSomeBattle();
    const std::shared_ptr<BattleData> battle = State().Battling->BattleData;
    if (!battle) return;
    try {
        battle->ReplayIfNeeded(State().Config);
    } catch (const Exception&) {
        // The starts of war and hex map take their team and blessings as they come, and some were guessed.
        const bool wasGuessed = !battle->BuildVersion.empty();
        if (!wasGuessed || !Try(ResetBattleDataOperation())) throw;
        return;
    }
    // The server takes no blow of a raid that has run out.
    const int64_t raidEnd = battle->StartTimeSeconds + State().Config->Battle->PvpBattleSecondsLimit;
    const bool isOver = battle->OpponentData() && _clock > raidEnd;
    AutoPlayer player(*battle->Logic, DeterministicRandom::WithSeed(_random.NextInt()));
    for (int32_t left = isOver                    ? 0
                        : _random.NextInt(4) == 0 ? 3
                                                  : 60;
         left > 0 && !battle->Logic->IsBattleFinished(); left--) {
        const std::shared_ptr<BattleAction> action = player.NextAction();
        if (!action) break;
        if (!Try(PerformBattleActionOperation(action))) throw InvalidOperationException("A legal move was refused");
    }
    if (!isOver && !battle->Logic->IsBattleFinished() && _random.NextInt(2) == 0) return;
    if (!Try(FinishBattleOperation())) throw InvalidOperationException("A battle cannot be finished");
    if (_random.NextInt(3) == 0) Try(RematchPvpRaidOperation());
}

}  // namespace morvik

/*
 * Starts, plays and finishes battles, decides what becomes of one that was left open, and requests
 * opponents and hex map steps, all through operations given to Apply. A usual start is applied
 * locally first and reported as ready once the server's answer has supplied the random state.
 * _versionOfBattleStart ties that answer to its start, so a late one cannot touch a newer battle.
 * What the server picks is written by StoreServersChoice and not by an operation. An open battle
 * either passes CanResumePendingBattle or is closed by FinishPendingBattle.
 */
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager_core.h"
#include "client/progress/resource_values.h"
#include "core/support/build_info.h"
#include "core/support/logging.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/map/level_properties.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/root_operations.h"
#include "rules/tutorial/tutorials_state.h"

// Battles, their opponents, and the steps on the hex map.

namespace morvik {

namespace {

// The reference points into the response, so it may be used only while the caller holds that
// response. The callbacks here are done with it before they return.
template <class Answer>
const Answer& AnswerAs(const std::shared_ptr<OperationResponse>& response) {
    return *CheckedCast<Answer>(&Present(response));
}

// Builds a callback that speaks up only on failure. A null response, one of another class, or an
// answer whose Error is unset or empty passes in silence, and onError itself may be empty.
// dynamic_cast turns a null pointer into null, so one test covers both of the first two.
OnOperationResponse ReportHexMapError(std::function<void(const std::string&)> onError) {
    return [onError = std::move(onError)](const std::shared_ptr<OperationResponse>& response) {
        const auto* answer = dynamic_cast<const HexMapActionResponse*>(response.get());
        if (onError && answer && answer->Error && !answer->Error->empty()) onError(*answer->Error);
    };
}

// Against a titan: whoever was called away from the first lesson has not fought yet.
constexpr int32_t SecondsToBegin = 1800;

// It offers to fight on, and waits for the answer.
bool IsLost(const BattleData& battle) {
    return battle.Logic->IsBattleFinished() && !battle.Logic->GetBattleResult()->IsVictory;
}

// For how long after its start a battle can be resumed; none for one that never is.
std::optional<int32_t> SecondsToResume(const BattleData& battle, const BattleConfiguration& config) {
    // Some cases read battle.Logic, so the battle must have been replayed before;
    // CanResumePendingBattle does that just before it asks.
    switch (battle.BattleType()) {
        case BattleType::PvE:
        case BattleType::Quest: return config.MaxBattleSecondsToRestorePvE;
        case BattleType::PvP:
        case BattleType::PvpEvent:
        case BattleType::AllianceWar: return config.PvpBattleSecondsLimit;
        case BattleType::Titan:
            // Without a recorded action the limit is 1800 seconds, half an hour; from the first
            // action on, the configured one counts.
            return battle.BattleActions.empty() ? SecondsToBegin : config.MaxBattleSecondsToRestoreTitan;
        case BattleType::HexMap:
            return battle.Logic->LevelProperties.ContainsKey(LevelPropertyType::Horde)
                       ? config.MaxBattleSecondsToRestorePvE
                       : config.MaxBattleSecondsToRestoreTitan;
        case BattleType::EventQuest:
        case BattleType::MusicEvent:
            // These two can be resumed only when lost, while the player's answer is still due.
            // Left in mid-fight or after a victory they give nullopt, which CanResumePendingBattle
            // takes as a no.
            return IsLost(battle) ? std::optional(config.MaxBattleSecondsToRestorePvE) : std::nullopt;
        // A type without a case is logged and cannot be resumed, so a new battle type needs its
        // own line above.
        default: Logging::LogWarning("Missing battle type: " + NameOf(battle.BattleType())); return {};
    }
}

bool IsFoughtForAlliance(BattleType type) {
    // Battles of these types are resumed only if the IsAllianceBattleOpen callback agrees; while
    // no callback is set, they count as closed.
    return type == BattleType::Titan || type == BattleType::AllianceWar || type == BattleType::HexMap;
}

}  // namespace

// Outside any operation; the server has made the same change. The saved state must hold it too.
void GameProgressManagerCore::StoreServersChoice(const std::function<void(BattlingState& battling)>& store) {
    if (_progressBroken) return;  // the server's state is on its way
    // The change goes into the live progress. The refresh must follow, because callbacks that run
    // next, such as the one in StartWarBattle, read CurrentProgress().
    store(*LiveProgress()->Battling);
    RefreshCurrentProgress();
}

// ---- starts ----

void GameProgressManagerCore::StampBattleStart(StartBattleOperation& operation) const {
    // CanResumePendingBattle compares a battle's BuildVersion and BattleConfigId with the running
    // ones and turns down a battle that differs in either. So the stamp has to be set before the
    // start is applied.
    operation.BuildVersion = BuildInfo::Build;
    operation.BattleConfigId = Surroundings().Configuration->ActiveConfigAndId().BattleConfigId;
}

// It opens once it is answered and warmed up. Another start until then would give it up, and pay again.
bool GameProgressManagerCore::IsBattleOnItsWay() const {
    // While _versionOfBattleStart is 0, no start has been recorded, and a battle that merely lies
    // in the progress does not block a new one.
    const BattleData* battle = CurrentProgress().Battling->CurrentBattle();
    return _versionOfBattleStart != 0 && battle && !battle->Initialized();
}

// Every start but the free PvE one comes through here. While an earlier start is still on its way,
// a new one is turned away with a notice and neither callback is called.
void GameProgressManagerCore::StartBattleWithRandom(std::shared_ptr<StartBattleOperation> operation,
                                                    std::function<void()> onSuccess,
                                                    std::function<void(const std::string&)> onRefused) {
    if (IsBattleOnItsWay()) {
        if (Surroundings().Screens) Surroundings().Screens->TellToWait();
        return;
    }
    StampBattleStart(*operation);
    // A start is known by the progress version that is to follow it, so this is read before Apply.
    // A start at version 41 stores 42; if a later one stores 58, the answer to the first finds 42
    // != 58 and is ignored.
    const int32_t version = ProgressVersion() + 1;
    _versionOfBattleStart = version;
    Apply(std::move(operation), [this, version, onSuccess = std::move(onSuccess), onRefused](const auto& response) {
        // It may have been finished, or replaced by another, while the answer was on its way.
        if (_progressBroken || version != _versionOfBattleStart || !CurrentProgress().Battling->CurrentBattle()) return;
        // This class in place of a StartBattleResponse means that the start was refused. The
        // battle already exists locally by then, so it is reset before onRefused hears the reason.
        if (dynamic_cast<const HexMapActionResponse*>(response.get())) {
            ResetBattleData();
            return ReportHexMapError(onRefused)(response);
        }
        // The battle was set up before the server's random state was known. It is reseeded before
        // onSuccess runs, or the first moves could draw other numbers than the server's.
        const DeterministicRandom& random = AnswerAs<StartBattleResponse>(response).Random;
        StoreServersChoice([&](BattlingState& battling) { battling.BattleData->Reseed(random); });
        if (onSuccess) onSuccess();
    });
}

// Under the FreeBattle modifier nothing is awaited: Apply gets no callback, the battle is not
// reseeded, and onSuccess runs at once. Without the modifier the start takes the usual path.
void GameProgressManagerCore::StartPveBattle(const LevelId& levelId, int32_t mainTeamIndex,
                                             std::function<void()> onSuccess) {
    auto operation = std::make_shared<StartPveBattleOperation>();
    operation->LevelId = levelId;
    operation->MainTeamIndex = mainTeamIndex;
    if (!CurrentProgress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeBattle)) {
        return StartBattleWithRandom(std::move(operation), std::move(onSuccess));
    }
    if (IsBattleOnItsWay()) return;
    StampBattleStart(*operation);
    // Recorded here too, so that the answer to an earlier start no longer matches and
    // IsBattleOnItsWay covers this battle until it is initialized.
    _versionOfBattleStart = ProgressVersion() + 1;
    Apply(std::move(operation));
    if (onSuccess) onSuccess();
}

void GameProgressManagerCore::StartQuestBattle(const LevelId& levelId, int32_t activeQuestLineId, int32_t mainTeamIndex,
                                               std::function<void()> onSuccess,
                                               const TeamDefinition* legendsQuestTeam) {
    auto operation = std::make_shared<StartQuestBattleOperation>();
    operation->LevelId = levelId;
    operation->ActiveQuestLineId = activeQuestLineId;
    operation->MainTeamIndex = mainTeamIndex;
    // The team is copied, so the caller's pointer has to be good only for this call. Null leaves
    // the field as the operation was built.
    if (legendsQuestTeam) operation->LegendsQuestTeam = *legendsQuestTeam;
    StartBattleWithRandom(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::StartPvpBattle(const std::optional<LevelId>& outpostId, int32_t mainTeamIndex,
                                             std::function<void()> onSuccess) {
    auto operation = std::make_shared<StartPvpBattleOperation>();
    operation->LevelId = outpostId;
    operation->MainTeamIndex = mainTeamIndex;
    StartBattleWithRandom(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::StartPvpBattleForEvent(std::function<void()> onSuccess) {
    StartBattleWithRandom(std::make_shared<StartPvpEventBattleOperation>(), std::move(onSuccess));
}

void GameProgressManagerCore::StartTitanBattle(const TitanState& titan, int32_t mainTeamIndex,
                                               std::function<void()> onSuccess) {
    StartBattleWithRandom(std::make_shared<StartTitanBattleOperation>(titan, mainTeamIndex), std::move(onSuccess));
}

// Wraps onSuccess so that it gets the battle in its war type. By the time the wrapper runs,
// StartBattleWithRandom has checked that there is a current battle and has reseeded it. The
// reference belongs to the progress, so a callback should copy what it wants to keep.
void GameProgressManagerCore::StartWarBattle(const std::vector<TeamMemberDefinition>& teamMembers,
                                             std::function<void(const AllianceWarBattleData&)> onSuccess) {
    auto operation = std::make_shared<StartWarBattleOperation>();
    operation->TeamMembers = teamMembers;
    StartBattleWithRandom(std::move(operation), [this, onSuccess = std::move(onSuccess)] {
        if (onSuccess)
            onSuccess(*CheckedCast<const AllianceWarBattleData>(CurrentProgress().Battling->CurrentBattle()));
    });
}

// The only start here that passes an error callback on. After a refusal StartBattleWithRandom
// drops the battle first, then onError gets the server's text, unless that is empty.
void GameProgressManagerCore::StartHexMapBattle(const HexCellState& cell,
                                                const std::vector<HexMapTeamMember>& teamMembers,
                                                const IndexedDictionary<std::string, int32_t>& battleItemIds,
                                                const IndexedDictionary<std::string, int32_t>& blessingsToAmounts,
                                                std::function<void()> onSuccess,
                                                std::function<void(const std::string&)> onError) {
    auto operation = std::make_shared<StartHexMapBattleOperation>(cell);
    operation->TeamMembers = teamMembers;
    operation->BattleItemIds = battleItemIds;
    operation->BlessingsToAmounts = blessingsToAmounts;
    StartBattleWithRandom(std::move(operation), std::move(onSuccess), std::move(onError));
}

// ---- actions and finishes ----

void GameProgressManagerCore::PerformBattleAction(std::shared_ptr<BattleAction> battleAction,
                                                  std::function<void()> onSuccess) {
    // Stays empty when nobody waits, so no wrapper is built around a missing onSuccess, which
    // would throw when called.
    OnOperationResponse onAnswer;
    if (onSuccess) onAnswer = [onSuccess = std::move(onSuccess)](const auto&) { onSuccess(); };
    Apply(std::make_shared<PerformBattleActionOperation>(std::move(battleAction)), std::move(onAnswer));
}

// FinishBattleWithLevelUp passes its caller's time and false for interrupted; FinishPendingBattle
// passes -1 and true.
void GameProgressManagerCore::FinishBattle(OnOperationResponse onSuccess, int64_t battleTimeMillis, bool interrupted) {
    Update(false);
    auto operation = std::make_shared<FinishBattleOperation>();
    operation->BattleTimeMillis = battleTimeMillis;
    operation->Interrupted = interrupted;
    Apply(std::move(operation), std::move(onSuccess));
}

// Catches a level-up only if it is fired while change() runs. If several are fired, the last one
// wins. The event is copied because the handler's reference is good only during the call. The
// handler writes to a local variable, so the subscription must not outlive this function.
std::shared_ptr<LevelUpEvent> GameProgressManagerCore::LevelUpDuring(const std::function<void()>& change) {
    std::shared_ptr<LevelUpEvent> levelUp;
    const Subscription listening =
        OnLevelUp.Subscribe([&](const LevelUpEvent& event) { levelUp = std::make_shared<LevelUpEvent>(event); });
    change();
    // The deleter of the pointer returned below does nothing, but it captures the copied event and
    // the rules, which keeps both alive until the last holder lets go.
    if (!levelUp) return nullptr;
    // It points into rules that may be replaced before it is shown.
    return {levelUp.get(), [levelUp, rules = CurrentProgress().Config](LevelUpEvent*) {}};
}

// The level-up comes from applying the finish locally, so it is known on return and no callback is
// needed.
std::shared_ptr<LevelUpEvent> GameProgressManagerCore::FinishBattleWithLevelUp(int64_t battleTimeMillis) {
    return LevelUpDuring([&] { FinishBattle({}, battleTimeMillis, false); });
}

// Also the way out when a battle cannot go on: after a refused start and after a finish that
// threw.
void GameProgressManagerCore::ResetBattleData() { Apply(std::make_shared<ResetBattleDataOperation>()); }

void GameProgressManagerCore::UseLootTicket(const LevelId& levelId, int32_t ticketAmount) {
    const auto operation = std::make_shared<UseLootTicketsOperation>();
    operation->LevelId = levelId;
    operation->TicketAmount = ticketAmount;
    // A pointer to a pointer, because the callback is built before the level-up is known. Callback
    // and method share the outer one, and the inner one is filled in after Apply returns; if it
    // stays null, no level was gained.
    const auto levelUp = std::make_shared<std::shared_ptr<LevelUpEvent>>();  // known before the answer comes
    // `before` is filled while the callback is being built, ahead of Apply, so it holds the
    // amounts from before the tickets were used. The operation is shared and not moved away, since
    // its results are read when the answer comes.
    const auto showResults = [this, operation, levelUp, before = GetCurrentResourceValues()](const auto&) {
        if (Surroundings().Screens) Surroundings().Screens->ShowLootTicketResults(operation->Results, *levelUp, before);
    };
    *levelUp = LevelUpDuring([&] { Apply(operation, showResults); });
}

// Returns a copy of the numbers, which stays as it is when the progress moves on. The named
// initializers must keep the order of the fields in ResourceValues.
ResourceValues GameProgressManagerCore::GetCurrentResourceValues() const {
    const GameProgress& progress = CurrentProgress();
    return {.Xp = progress.Progression->XpProgress,
            .XpMax = progress.Progression->LevelUpXpRequirement(),
            .Food = progress.Food,
            .Iron = progress.Iron,
            .Recruits = progress.Recruits,
            .SeasonTrophies = progress.SeasonTrophies()};
}

// ---- the battle that was left open ----

bool GameProgressManagerCore::CanResumePendingBattle() const {
    // The order of the checks matters. The replay comes after build and configuration are known to
    // match, and before SecondsToResume, which reads the battle's logic. The method is const, yet
    // the replay works on the battle data that the progress shares.
    const GameProgress& progress = CurrentProgress();
    const std::shared_ptr<BattleData>& battle = progress.Battling->BattleData;
    if (!battle || progress.Battling->BattleReplayFailed()) return false;
    if (progress.Tutorials->CurrentTutorialType != TutorialType::None) return false;
    if (battle->BuildVersion != BuildInfo::Build) return false;
    if (battle->BattleConfigId != Surroundings().Configuration->ActiveConfigAndId().BattleConfigId) return false;
    if (IsFoughtForAlliance(battle->BattleType()) && !(IsAllianceBattleOpen && IsAllianceBattleOpen(*battle))) {
        return false;
    }
    battle->ReplayIfNeeded(progress.Config);
    const std::optional<int32_t> limit = SecondsToResume(*battle, *progress.Config->Battle);
    // Time held does not count. Started at second 10000 with a limit of 1800 and 120500 ms held,
    // which makes 120 whole seconds, a battle can be resumed at 11900, as 1780 < 1800, but no
    // longer at 11920, as 1800 is not less than 1800.
    return limit && GLH::ServerTimeSeconds() - battle->StartTimeSeconds - battle->MillisHeld() / 1000 < *limit;
}

// Applies a finish for a battle whose replay has failed. If even that throws, the last good
// progress is restored before ResetBattleData, since the reset is itself an operation and needs a
// whole state to work on.
void GameProgressManagerCore::CountInterruptedBattle() {
    const auto finish = std::make_shared<FinishBattleOperation>();
    finish->BattleTimeMillis = -1;
    finish->Interrupted = true;
    try {
        Apply(finish);
    } catch (const GameLogicException& failure) {
        Logging::LogWarning(std::string("A battle that cannot be set up any more is dropped: ") + failure.what());
        RestoreLastGoodProgress();
        ResetBattleData();
    }
}

std::shared_ptr<BattleResult> GameProgressManagerCore::FinishPendingBattle() {
    // There must be an open battle. The pointer is copied, not referenced, so that the battle
    // outlives its removal from the progress and can still be asked for its flee result.
    const std::shared_ptr<BattleData> battle = CurrentProgress().Battling->BattleData;
    GLH::AssertNotNull(battle);
    if (CurrentProgress().Battling->BattleReplayFailed()) {
        CountInterruptedBattle();
        return battle->BattleFleeResult();
    }
    try {
        battle->ReplayIfNeeded(CurrentProgress().Config);
        // Read before the finish is applied, so the caller gets the result of the battle as it was
        // left. If replay or finish throws a GameLogicException, the flee result is returned
        // instead.
        const std::shared_ptr<BattleResult> result = battle->Logic->GetBattleResult();
        FinishBattle({}, -1, true);
        return result;
    } catch (const GameLogicException& failure) {
        Logging::LogException("Failed to finish a pending battle. Cleaning up. This will cause a conflict.", failure);
        RestoreLastGoodProgress();
    }
    // Another finish would fail in the same way, at this start of the app and at every later one.
    ResetBattleData();
    return battle->BattleFleeResult();
}

// Does nothing without a progress or an open battle, nor while a FinishBattle operation is still
// waiting to be sent, as the same battle would then be finished twice. forceFinish skips the
// question whether it could be resumed.
void GameProgressManagerCore::FinishPendingBattleIfNeeded(bool forceFinish) {
    if (!LiveProgress() || !CurrentProgress().Battling->CurrentBattle()) return;
    const bool isBeingFinished = GLH::Any(GetUnsentOperations(), [](const auto& operation) {
        return operation->OperationType() == OperationType::FinishBattle;
    });
    if (!isBeingFinished && (forceFinish || !CanResumePendingBattle())) FinishPendingBattle();
}

// ---- opponents ----

void GameProgressManagerCore::ApplyOpponentRequest(std::shared_ptr<RequestOpponentOperation> operation,
                                                   OnOpponent onSuccess) {
    // Copied out before the operation is moved into Apply; the callback needs it to know where the
    // opponent belongs.
    const std::optional<LevelId> outpostId = operation->OutpostId;
    Apply(std::move(operation), [this, outpostId, onSuccess = std::move(onSuccess)](const auto& response) {
        const auto& answer = AnswerAs<OpponentDataResponse>(response);
        StoreServersChoice([&](BattlingState& battling) {
            if (outpostId) {
                // For an outpost even a null Data is passed on, while a raid keeps its earlier
                // opponent when none comes. onSuccess gets the answer either way.
                battling.SetOpponentForOutpost(*outpostId, answer.Data);
            } else if (answer.Data) {
                battling.RaidOpponent = answer.Data;
            }
        });
        if (onSuccess) onSuccess(answer);
    });
}

void GameProgressManagerCore::RequestOpponent(bool reroll, const std::optional<LevelId>& outpostId,
                                              OnOpponent onSuccess, bool freeCostReroll) {
    auto operation = std::make_shared<RequestOpponentOperation>();
    operation->Reroll = reroll;
    operation->OutpostId = outpostId;
    operation->Free = freeCostReroll;
    ApplyOpponentRequest(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::RequestOpponentForRevenge(int32_t revengeIndex, OnOpponent onSuccess,
                                                        bool freeCostReroll) {
    auto operation = std::make_shared<RequestOpponentOperation>();
    operation->Revenge = true;
    operation->RevengeIndex = revengeIndex;
    operation->Free = freeCostReroll;
    ApplyOpponentRequest(std::move(operation), std::move(onSuccess));
}

// Stores into RaidEventOpponent, so an event opponent does not replace the one for a raid. An
// answer without Data leaves the earlier one in place.
void GameProgressManagerCore::RequestOpponentForPvpEvent(OnOpponent onSuccess) {
    Apply(std::make_shared<RequestPvpEventOpponentOperation>(),
          [this, onSuccess = std::move(onSuccess)](const auto& response) {
              const auto& answer = AnswerAs<OpponentDataResponse>(response);
              if (answer.Data)
                  StoreServersChoice([&](BattlingState& battling) { battling.RaidEventOpponent = answer.Data; });
              if (onSuccess) onSuccess(answer);
          });
}

// The answer is stored even when it holds no opponent, so an earlier one gives way. The callback
// gets a bare pointer, which may be null and should not be kept, as it owns nothing.
void GameProgressManagerCore::ReserveAllianceWarOpponent(const std::string& opponentId,
                                                         std::function<void(const WarOpponent*)> onSuccess) {
    auto operation = std::make_shared<ReserveWarOpponentOperation>();
    operation->OpponentId = opponentId;
    Apply(std::move(operation), [this, onSuccess = std::move(onSuccess)](const auto& response) {
        const std::shared_ptr<WarOpponent>& opponent = AnswerAs<WarOpponentResponse>(response).Opponent;
        StoreServersChoice([&](BattlingState& battling) { battling.WarOpponent = opponent; });
        if (onSuccess) onSuccess(opponent.get());
    });
}

void GameProgressManagerCore::RematchPvpRaid() { Apply(std::make_shared<RematchPvpRaidOperation>()); }

// ---- the hex map ----

void GameProgressManagerCore::HexMapMovePlayer(std::vector<int32_t> path,
                                               std::function<void(const std::string&)> onError) {
    // No success is reported: the caller hears of a move again only if the server answers with an
    // error.
    auto operation = std::make_shared<HexMapMovePlayerOperation>();
    operation->Path = std::move(path);
    Apply(std::move(operation), ReportHexMapError(std::move(onError)));
}

void GameProgressManagerCore::CollectHexMapChest(std::function<void(const std::string&)> onError) {
    Apply(std::make_shared<CollectHexMapChestOperation>(), ReportHexMapError(std::move(onError)));
}

void GameProgressManagerCore::MarkLastHexMapWelcomeMessage(int64_t hexMapStartTime) {
    auto operation = std::make_shared<MarkLastHexMapWelcomeMessageOperation>();
    operation->HexMapStartTime = hexMapStartTime;
    Apply(std::move(operation));
}

}  // namespace morvik

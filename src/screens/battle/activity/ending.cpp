/*
 * Takes a battle from its last move, or from flight, to the screen that follows. When the rules
 * report the end, QueueEnding either offers a paid revive or plays the closing routine.
 * SubmitBattleResultsIfNeeded books the outcome for the kinds of battle that do it early, and
 * EndBattle opens the results, so for event battles the submission has to come first: it stores
 * the level-up that EndBattle hands on. Flight takes a path of its own, in which LeaveByFlight
 * finishes the battle and chooses the next screen itself.
 */
#include "client/battle/battle_state_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/resource_values.h"
#include "client/runtime/engine_tools.h"
#include "client/services/user_settings.h"
#include "core/time/game_time.h"
#include "engine/device/engine_log.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_definition.h"
#include "rules/events/events_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/battle/activity/battle_warm_up.h"
#include "screens/battle/activity/continue_with_gems_dialog.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/openers.h"
#include "screens/battle/tutorial/battle_tutorials.h"
#include "screens/events/openers.h"
#include "screens/hexmap/openers.h"
#include "screens/map/openers.h"
#include "screens/pvp/openers.h"
#include "screens/shop/openers.h"
#include "screens/social/titans/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// The cast shares ownership with the result passed in. It gives null when the result is of another
// type, so the caller has to ask for the type that belongs to the battle's kind.
template <class Result>
std::shared_ptr<const Result> ResultAs(const std::shared_ptr<const BattleResult>& result) {
    return std::dynamic_pointer_cast<const Result>(result);
}

// Event types without a text of their own share the general message, so a new type works here
// before it has one.
const char* ContinueMessageKey(EventType eventType) {
    switch (eventType) {
        case EventType::RecurringMercenary: return "event.continuebattle_mercenary.message";
        case EventType::AllianceOps: return "event.continuebattle_alliance.message";
        case EventType::RecurringMasterwork: return "event.continuebattle_masterwork.message";
        case EventType::RecurringZombie: return "event.continuebattle_zombie.message";
        case EventType::RecurringMusic: return "event.continuebattle_music.message";
        default: return "event.continuebattle.message";
    }
}

// From then on a battle scores nothing, and a revive in it would be paid for nothing.
bool IsEventOver(const GameProgress& progress, const BattleData& battle) {
    // The cast is unchecked: the battle's data must really be QuestBattleData. QueueEnding makes
    // sure of that by asking IsEventBattle() first, and OnContinuePressed is reached only from the
    // dialog that this check let through.
    const auto* event = progress.Quests->GetEventRun(static_cast<const QuestBattleData&>(battle).ActiveQuestLineId,
                                                     *progress.Config->Events);
    // An event run that can't be found counts as over, so no revive is offered for it.
    return !event || event->IsQuarantineOver(GameTime::ServerTimeSeconds());
}

// The campaign, the quests and the event quests all fall to the general message.
const char* FleeMessageKey(BattleType battleType) {
    switch (battleType) {
        case BattleType::PvP: return "battle.fleedialog.message_raid";
        case BattleType::PvpEvent:
        case BattleType::HexMap: return "battle.fleedialog.message_pvp_event";
        case BattleType::Titan: return "battle.fleedialog.message_titan";
        case BattleType::AllianceWar: return "battle.fleedialog.message_war";
        default: return "battle.fleedialog.message";
    }
}

}  // namespace

// Called by the transition handler when the rules report the end. The revive is offered only for a
// lost event battle whose event still runs and whose rules accept the action at this moment. The
// order of the conditions matters, because IsEventOver casts the battle's data and may run only
// after IsEventBattle() has held.
void BattleActivity::QueueEnding() {
    if (IsEventBattle() && !HasPlayerWon() && !IsEventOver(CurrentProgress(), BattleData()) &&
        Logic().CanPerformAction(ReviveHeroesAction()) == BattleActionResultCode::Ok) {
        _routineQueue.AddRoutine("ContinueWithGems", ContinueWithGems());
    } else {
        _routineQueue.AddRoutine("BattleFinished", _view->OnBattleFinished());
    }
    // No player turn follows the end of a battle, and it is the start of that turn which otherwise
    // sets the queue going. Without this call the last steps would stay queued.
    _routineQueue.ExecutePendingRoutines(*this);
}

// The campaign and the quests send theirs later: a defeat stays open while the results offer a revive.
void BattleActivity::SubmitBattleResultsIfNeeded() {
    // A custom battle was built from its own data and not from the player's progress, so there is
    // nothing to book for it.
    if (_stateManager->CustomBattle()) return;
    switch (TypeOfBattle()) {
        case BattleType::PvP:
        case BattleType::PvpEvent: _gameProgressManager->FinishBattle({}, -1, false); break;
        case BattleType::Titan:
            StartProcessingTitanResults(Manager(), ResultAs<TitanBattleResult>(Logic().GetBattleResult()));
            break;
        case BattleType::EventQuest:
        case BattleType::MusicEvent:
            // The level-up is kept because the results open later, from EndBattle, which passes it
            // on in its default case.
            _questLevelUp = _gameProgressManager->FinishBattleWithLevelUp(BattleTimeMillis());
            break;
        case BattleType::AllianceWar: Alliance.FinishWarAttack(*this); break;
        case BattleType::HexMap: Alliance.FinishHexMapAttack(*this); break;
        default: break;
    }
}

void BattleActivity::EndBattle() {
    if (_stateManager->CustomBattle()) return Fire(_onTutorialBattleFinished);
    if (!IsBattleFinished()) engine::EngineLog::Write(LogKind::Error, "Trying to end unfinished battle");

    const std::shared_ptr<BattleResult> result = Logic().GetBattleResult();
    switch (TypeOfBattle()) {
        case BattleType::PvE: return EndPveBattle();
        case BattleType::PvP:
            return StartPvpBattleResults(Manager(), ResultAs<PvpBattleResult>(result), _isRevenge,
                                         *_previousResourceValues, false);
        case BattleType::PvpEvent:
            return StartPvpEventBattleResults(Manager(), ResultAs<PvpBattleResult>(result), *_previousResourceValues,
                                              false);
        case BattleType::Titan: return StartTitanResultsActivity(Manager(), ResultAs<TitanBattleResult>(result));
        case BattleType::Quest:
            // Only a victory is booked here. After a defeat _questLevelUp is still the null that
            // PrepareForQuestBattle has set.
            if (result->IsVictory) _questLevelUp = _gameProgressManager->FinishBattleWithLevelUp(-1);
            return StartQuestBattleResults(Manager(), ResultAs<QuestBattleResult>(result), _questLevelUp,
                                           *_previousResourceValues);
        case BattleType::AllianceWar: return Alliance.GoToAllianceWarMap(*this);
        case BattleType::HexMap: return StartHexMapActivity(Manager());
        // Event quests and music events arrive here. Their battle has been finished by
        // SubmitBattleResultsIfNeeded, so only the stored level-up is passed on.
        default: return StartEventBattleResults(Manager(), ResultAs<QuestBattleResult>(result), _questLevelUp);
    }
}

void BattleActivity::EndPveBattle() {
    _tutorials->FinishTutorialIfNeeded();
    const std::shared_ptr<BattleResult> result = Logic().GetBattleResult();
    // The lambda may run only after the season's story, so it holds its own share of the result.
    // The battle is finished inside it, which puts the booking of a victory after the story and
    // right before the results.
    const auto showResults = [this, result] {
        const auto levelUp = result->IsVictory ? _gameProgressManager->FinishBattleWithLevelUp(-1) : nullptr;
        StartPveBattleResults(Manager(), ResultAs<PveBattleResult>(result), levelUp, *_previousResourceValues);
    };
    if (result->IsVictory) {
        // Only a won level can have a story to tell. The level id must be set here, for value()
        // throws on an empty one.
        ShowSeasonStoryIfNeededAndContinue(Manager(), result->LevelId.value(), SeasonStoryTrigger::OnLevelCompleted,
                                           showResults);
    } else {
        showResults();
    }
}

// ---- going on after a defeat ----

Routine BattleActivity::ContinueWithGems() {
    const LogicConfiguration& config = Logic().Config();
    const QuestLineConfiguration* questLine = config.Quests->GetQuestLineConfiguration(CurrentLevelId().value());
    const char* message = ContinueMessageKey(config.Events->GetEventType(questLine ? questLine->EventOrigin : ""));
    // The price follows from the number of revivals so far. It is worked out once and captured, so
    // the dialog, the gold check and the confirmation all use the same figure.
    const int32_t price = config.Shop->ReviveHeroesGoldPrice(Logic().HeroesRevivedTimes);
    ShowContinueWithGemsDialog(
        Manager(), message, [this] { GiveUpBattle(); },
        [this, price](ContinueWithGemsDialog& dialog) { OnContinuePressed(dialog, price); }, price);
    // The routine ends a frame after it has opened the dialog and doesn't wait for the answer.
    // What comes next is started by the dialog's callbacks.
    co_yield NextFrame{};
}

void BattleActivity::OnContinuePressed(engine::Handle<ContinueWithGemsDialog> dialog, int32_t price) {
    if (IsEventOver(CurrentProgress(), BattleData())) return GiveUpBattle();  // while he thought about it
    // Gold equal to the price is enough: with a price of 75, a player who has 75 goes on to the
    // confirmation and one who has 74 is told that he is short.
    if (CurrentProgress().Gold < price)
        return ShowOutOfGoldDialog(Manager(), true, [this] { _view->CleanupActiveAnimations(); });

    ShowConsumeGoldConfirmationDialog(Manager(), price, [this, dialog] {
        dialog->SetProgressIndicatorActive(true);
        ReviveHeroes([this, dialog] {
            // Success is reported through a callback, by which time the dialog may be gone, hence
            // the handle and the check. The heroes rise on the screen only once the dialog has
            // closed.
            if (dialog) dialog->Close([this] { OnReviveHeroes(); });
        });
    });
}

// Ends the battle as QueueEnding would have without the offer. The battle's activity is resumed
// first, so that the closing routine plays on a screen that is running again.
void BattleActivity::GiveUpBattle() {
    Manager().ResumeParentActivity();
    _routineQueue.AddRoutine("BattleFinished", _view->OnBattleFinished());
    _routineQueue.ExecutePendingRoutines(*this);
}

void BattleActivity::ReviveHeroes(Action onSuccess) {
    _stateManager->ReviveHeroes([this, onSuccess = std::move(onSuccess)] {
        // Playlist() hands None back as it is, so the field has to leave that value before the
        // battle's own music can be chosen again.
        PlaylistType = PlaylistType::SameAsPrevious;  // the battle's own again
        Fire(onSuccess);
    });
}
void BattleActivity::OnReviveHeroes() { _view->OnReviveHeroes(); }

// ---- flight ----

void BattleActivity::Flee() {
    if (IsBattleFinished()) return;
    const ButtonInfo keepFighting("battle.fleedialog.keepfighting", {}, ButtonStyle::Green);
    const ButtonInfo flee("battle.flee", [this] { LeaveByFlight(); });
    Manager().ShowSimpleDialogWide("FleeBattle", "battle.fleedialog.title", FleeMessageKey(TypeOfBattle()),
                                   DialogType::Normal, {keepFighting, flee});
}

void BattleActivity::LeaveByFlight() {
    BattleWarmUp::ClearCaches();
    // The battle may have ended while the question was open. Then there is nothing left to flee
    // from, and the player returns to the battle's screen.
    if (IsBattleFinished()) return Manager().ResumeParentActivity();

    // A war attack is submitted in the same way as one fought to its end. It returns before
    // FinishPendingBattle(), so that it isn't finished a second time.
    if (TypeOfBattle() == BattleType::AllianceWar) {
        SubmitBattleResultsIfNeeded();
        return Alliance.GoToAllianceWarMap(*this);
    }
    const std::shared_ptr<const BattleResult> result = _gameProgressManager->FinishPendingBattle();
    // Captures by reference, which holds only because each use lies within this call.
    const auto toMap = [&](MapSeasons season) {
        StartMapActivity(Manager(), season, UserSettings::Settings().ActiveLevelDifficultyMode, result, true);
    };
    switch (TypeOfBattle()) {
        case BattleType::PvE: return toMap(Logic().Config().Map->GetSeasonFromLevelId(CurrentLevelId().value()));
        case BattleType::PvP:
            // The closing true marks a flight; EndBattle passes false in the same place.
            return StartPvpBattleResults(Manager(), ResultAs<PvpBattleResult>(result), _isRevenge,
                                         *_previousResourceValues, true);
        case BattleType::PvpEvent:
            return StartPvpEventBattleResults(Manager(), ResultAs<PvpBattleResult>(result), *_previousResourceValues,
                                              true);
        case BattleType::HexMap: return StartHexMapActivity(Manager());
        case BattleType::Quest:
        case BattleType::EventQuest:
        case BattleType::MusicEvent: {
            // A battle can belong to an event by its type or, as a plain quest, by the flag in its
            // data. Both lead back to the event.
            const bool ofEvent =
                IsEventBattle() || static_cast<const QuestBattleData&>(BattleData()).IsSeasonalEventBattle;
            const QuestLineConfiguration* questLine =
                Logic().Config().Quests->GetQuestLineConfiguration(CurrentLevelId().value());
            // The quest screen is opened first in either case. If the quest line isn't found, the
            // player simply stays there.
            StartQuestActivity(Manager());
            if (ofEvent && questLine) StartEventActivity(Manager(), questLine->EventOrigin, questLine->Difficulty);
            return;
        }
        // A titan battle ends up here, as no case above names it, and leads to the first season's
        // map.
        default: return toMap(MapSeasons::Season1);
    }
}

}  // namespace morvik

/*
 * Runs the battle view's side of a turn and of the battle's end. When the user's turn starts, the
 * view waits for running grid and enemy work, refreshes what it shows, and then ends the battle,
 * makes an automatic move or hands input to the player. An ending plays until its duration has
 * passed or the player skips it, and both ways meet in ConcludeEnding. Flags such as
 * _finalSequenceStarted and _concluded keep these steps from running twice. A separate routine
 * fades the tutorial's lost battle to black.
 */
#include "client/runtime/engine_tools.h"
#include "client/runtime/time_provider.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/character_instance.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/view/battler_views.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

bool BattleViewController::IsOutOfTime() const { return _activity->BattleSecondsLeft() < 1; }
bool BattleViewController::IsVictory() const { return _activity->HasPlayerWon(); }

Routine BattleViewController::OnUserTurnStarts(bool battleStart) {
    _itemIsAtWork = false;
    co_yield TaskManager::WaitForTagToFinish(_battleInitGridTag, "WaitForGridInit", WaitTimeout, true);
    co_yield TaskManager::WaitForTagToFinish(_enemyActionTag, "WaitForEnemyActions", WaitTimeout, true);
    ShowElementsAsActive(true);
    if (battleStart) {
        GlowElements();
        for (Hero* hero : BattleHeroes()) {
            if (hero->IsAlive()) hero->SetArmor(hero->Instance().CurrentArmor);  // also what no step brought
        }
    }
    ClearShownMinionEffects();
    EnableHeroSpecialsIfNeeded();
    UpdateDamageMultiplier();
    _comboText->Hide();

    // When time is up the check is not made, so no tutorial can start over the ending.
    const bool tutorialStarted = !IsOutOfTime() && _activity->CheckTutorials();
    // With autoplay off, a started tutorial leads to the branch below that enables the player's
    // input.
    if (tutorialStarted) SetAutoplay(false);
    if (_autoplay && !IsOutOfTime()) {
        co_yield WaitForUnscaledSeconds(AutoplayDelay);
        co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "WaitForAutoplay", WaitTimeout, true);
    }
    if (IsOutOfTime()) {
        _lastBattleSecondsLeft = 0;
        co_yield OnBattleFinished();
    } else if (_autoplay) {  // still, after the wait
        if (BeginMove()) _activity->MakeNextAutoMove(_currentEnemyTargetIndex);
    } else {
        // The exchange stands first so that the flag is reset even when a tutorial suppresses the
        // hint; an invalid switch therefore holds back just one hint.
        if (!std::exchange(_lastMoveWasInvalidSwitch, false) && !tutorialStarted)
            _activity->StartRoutine(ShowNextMoveHintRoutine());
        UserInputEnabled = true;
    }
}

// ---- the ending ----

Routine BattleViewController::OnBattleFinished() {
    if (std::exchange(_finalSequenceStarted, true)) co_return;

    // Submitted before the first wait, so the results do not depend on the ending being watched to
    // its end.
    _activity->SubmitBattleResultsIfNeeded();
    HideBattleItemAction();
    UserInputEnabled = false;
    for (Hero* hero : BattleHeroes()) hero->PreventManaPulse = true;
    ShowElementsAsActive(true);
    _comboText->Hide();
    _countdownTimer->Owner().SetActive(false);
    UpdateQuestCounters(true);
    co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "BattleFinished", WaitTimeout, true);
    co_yield TaskManager::WaitForTagToFinish(_enemyDeathTag, "BattleFinished", WaitTimeout, true);

    const bool againstTitan = _activity->IsTitanBattle() || _activity->IsHexMapBattle();
    // Victory is tested first; a titan or hex map battle that was not won ends as over, not as a
    // defeat, though it shares the Defeat gradient.
    const EffectRef effect = IsVictory()    ? Animations().Victory
                             : againstTitan ? Animations().TitanFightOver
                                            : Animations().Defeat;
    PlayEndingAnimation(effect,
                        IsVictory()    ? Sounds().Victory
                        : againstTitan ? Sounds().TitanBattleOver
                                       : Sounds().Defeat,
                        IsVictory() ? "Fire" : "Defeat");
    // If a skip has concluded the ending before this wait runs out, the call below does nothing
    // more.
    co_yield WaitForUnscaledSeconds(effect->Root().Get<AnimationRoot>()->Duration());
    ConcludeEnding();
}

void BattleViewController::PlayEndingAnimation(const EffectRef& effect, const std::string& sound,
                                               const char* gradient) {
    _activity->HideElementsInfo();
    _finalAnimationStarted = _stopNextMoveHintRoutine = true;
    _endAnimationStart = TimeProvider::Instance().UnscaledTimeSinceStartup();
    if (_skipButton) {
        engine::EngineLog::Write(LogKind::Error, "SkipButton already exists.");
    } else {
        _skipButton = Templates().FullScreenButton->Instantiate<CustomButton>(&Owner());
        _skipButton->OnClick = [this] { SkipEndingAnimation(); };
    }
    _fleeButton->SetInteractable(false);
    _autoplayButton->SetInteractable(false);
    _waveTitle->Owner().SetActive(false);
    _waveBossTitle->Owner().SetActive(false);
    for (Hero* hero : BattleHeroes()) hero->UnhighlightSpecial();

    _activity->PlaylistType = PlaylistType::None;  // also when a dialog above it closes only now
    ZorAudio::ChangePlaylist({});
    ZorAudio::PlaySound(sound);
    PlayAnimationInstance(effect, Tinted(gradient), *_endingAnchor, _endingAnchor.Get());
}

// A press sooner than EndingSkipDelay after the start is ignored, and the button stays for a later
// one.
void BattleViewController::SkipEndingAnimation() {
    if (TimeProvider::Instance().UnscaledTimeSinceStartup() - _endAnimationStart >= EndingSkipDelay) ConcludeEnding();
}

// Reached from the skip button and from the end of the animation's duration; whichever comes first
// does the work. EndBattle comes last, after the view's animations and the activity have been
// cleaned.
void BattleViewController::ConcludeEnding() {
    if (std::exchange(_concluded, true)) return;
    if (_skipButton) _skipButton->Owner().Destroy();
    CleanupActiveAnimations();
    _activity->Clean(false);
    _activity->EndBattle();
}

void BattleViewController::OnReviveHeroes() {
    ZorAudio::PlaySound(Sounds().ReviveHero);
    for (Hero* hero : BattleHeroes()) {
        Properties properties = Tinted("White");
        properties.Target = hero;
        PlayAnimationInstanceByRequest(Animations().ReviveHero, properties, &hero->Anchor());
    }
    UpdateQuestCounters(true);
}

// ---- the onboarding's villain wins ----

Routine BattleViewController::OnTutorialDarkLordKilledParty() {
    // The heroes darken at once to an alpha of 0.75, which then creeps up to 0.85 over 2.5
    // seconds.
    co_yield Task::GenericTween(2.5f, [this](float phase) {
        for (Hero* hero : BattleHeroes()) hero->SetMainColor(Color::Black.WithAlpha(0.75f + 0.1f * phase));
    });
    // The fade runs as a task of its own; this routine ends a frame later without waiting for it.
    BehaviourExtension::StartTask(*this, AnimateDarkLordKilledPartyTask(_elementsGrid->Add<engine::CanvasGroup>()));
    co_yield NextFrame{};
}

Routine BattleViewController::AnimateDarkLordKilledPartyTask(Handle<engine::CanvasGroup> grid) {
    const Handle<engine::Image> black = _blackout;
    // Captures handles rather than this, and tests them, because the objects may be gone when the
    // finalizer runs. Removing the canvas group also takes away the alpha that had hidden the
    // grid, while black stays for another half second.
    Task::Current().AddFinalizer([grid, black] {
        if (grid) grid->Owner().Remove(*grid);
        TaskManager::Run("BlackFade", nullptr, Task::ExecuteDelayedAction(0.5f, [black] {
                             if (black) black->Owner().SetActive(false);
                         }));
    });
    co_yield Task::GenericTween(1, [this, grid](float phase) {
        grid->SetAlpha(1 - phase);
        _checkerboardCanvas->SetAlpha(1 - phase);
    });
    co_yield WaitForUnscaledSeconds(1);
    black->Owner().SetActive(true);
    co_yield Task::GenericTween(1, [black](float phase) { black->SetColor(Color::Black.WithAlpha(phase)); });
    co_yield WaitForUnscaledSeconds(0.5f);
    // Comes about 3.5 seconds after the start: two fades and a pause of one second each, then half
    // a second of full black.
    _activity->EndBattle();
}

std::string BattleViewController::GetDebugStatus() const {
    std::string text = "GRID UI\n";
    // The highest row is printed first, so y grows upwards in the text; a tile shows as its
    // element's first letter and instance id, for example R:12.
    for (int32_t y = BattleLogic::Rows - 1; y >= 0; y--) {
        for (int32_t x = 0; x < BattleLogic::Columns; x++) {
            const GridElement* tile = GetElementAt(x, y);
            text += " " + (tile ? NameOf(tile->Element).substr(0, 1) + ":" + std::to_string(tile->Owner().InstanceId())
                                : "(null)");
        }
        text += "\n";
    }
    text += "HEROES UI\n";
    for (const Hero* hero : BattleHeroes()) text += hero->ToString() + "\n";
    return text;
}

}  // namespace morvik

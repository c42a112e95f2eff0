/*
 * Fills and refreshes what surrounds the board: clocks, wave and reward counters, announcement
 * titles, blessings and the widgets of the level's properties. The set-up methods run while a
 * battle is prepared, and the two timer updates then run with the frames. Values come from the
 * activity and its rules, while members such as _lastBattleSecondsLeft hold what was shown last,
 * so that an unchanged value costs no redraw. Widgets outlive a battle, so set-up also has to
 * switch off what the last one left on. For a resumed battle, counters and sliders start from the
 * state of the rules and not from zero.
 */
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/ui_tools.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/blessings/blessings.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/map/level_properties.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle/view/battler_views.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// ---- clocks ----

void BattleViewController::PrepareTimersAndCounters() {
    const morvik::BattleActivity& battle = *_activity;
    // The ordinary counter needs loot and more than one wave, and it stays away from event and
    // onboarding battles.
    const bool countsWaves =
        battle.HasLoot() && !battle.IsEventBattle() && !battle.IsOnboardingTutorialActive() && battle.TotalWaves() > 1;
    // The counter's parent is switched here, so what else lies in it disappears too; the event
    // counter is switched by itself.
    _normalWaveCounter->Owner().Parent()->SetActive(countsWaves);
    _eventWaveCounter->Owner().SetActive(battle.TotalWaves() > 1);
    for (const auto& counter : {_normalWaveCounter, _eventWaveCounter})
        counter->SetFormatKey("battle.currentwave", battle.CurrentWave(), battle.TotalWaves());

    _countdownTimer->Owner().SetActive(battle.IsTimedBattle());
    _countdownTimer->Reset();
    // Zero in a battle without a time limit makes UpdateSecondsLeftTimer return at its first test,
    // so such a battle cannot run out of time.
    _lastBattleSecondsLeft = battle.IsTimedBattle() ? battle.BattleSecondsLeft() : 0;
    _timeLeftButton->Owner().SetActive(battle.ShowTimer());
    _timeLeftText->SetText(Language::FormattedMinutesSeconds(_lastBattleSecondsLeft));
    _timeLeftText->SetColor(TextColor::Default);
    const bool explainsTime = battle.IsHexMapBattle() && battle.CurrentLevelId();
    _timeLeftTitle->Owner().SetActive(explainsTime);
    // The button is kept between battles. Without this, the handler of an earlier hex map battle
    // would still answer in one that explains nothing.
    _timeLeftButton->OnClick = nullptr;
    if (explainsTime)
        _timeLeftButton->OnClick = [this] { _activity->ShowBattleTimerInfo(_timeLeftButton->Transform()); };

    _battleTimerButton->Owner().SetActive(battle.IsEventBattle());
    // A battle time of zero or more never gives -1 tenths, so the call below is sure to see a
    // change and draws the timer at once.
    _lastBattleTimeFractions = -1;
    UpdateEventBattleTimer();

    _resourcesRewarded = _assassinBadgesRewarded = 0;
    for (const auto& wave : _activity->Logic().EnemyWaves) {  // a resumed battle has its fallen
        for (const auto& enemy : wave) {
            // Enemies still alive have paid nothing yet, and ghosts are left out of the count.
            if (enemy->IsAlive() || enemy->IsGhost()) continue;
            _resourcesRewarded += LootOf(*enemy);
            _assassinBadgesRewarded += BadgesOf(*enemy);
        }
    }
    UpdateBattleRewardCounters();
}

// Counts pieces of loot and not amounts: food and iron add one each however much there is, the
// rest add their number. 120 food, no iron, 2 recruits and 1 item give 1 + 0 + 2 + 1 = 4.
int32_t BattleViewController::LootOf(const EnemyInstance& enemy) {
    return (enemy.FoodRewardOnDefeat > 0) + (enemy.IronRewardOnDefeat > 0) + enemy.RecruitsRewardOnDefeat +
           enemy.ItemsRewardOnDefeat + enemy.HeroesRewardOnDefeat + enemy.WeaponsRewardOnDefeat;
}

// An assassin pays badges if its season is the default value; one that belongs to a season, like
// an enemy of another type, pays none.
int32_t BattleViewController::BadgesOf(const EnemyInstance& enemy) const {
    const EnemyConfiguration& kind = enemy.Configuration();
    const bool pays = kind.Season == MapSeasons{} && kind.Type == EnemyType::Assassin;
    return pays ? _activity->Logic().BattleConfig().AssassinBadgesPerAssassinKilled : 0;
}

// Called with the frames but acts when the whole second changes. At zero it ends the battle itself
// if a move is being waited for.
void BattleViewController::UpdateSecondsLeftTimer() {
    if (_lastBattleSecondsLeft < 1 || _finalSequenceStarted) return;  // no ticking below the victory
    const int32_t seconds = _activity->BattleSecondsLeft();
    // Stores the new second and compares the old one in a single step: from 10 to 9 the method
    // goes on, from 9 to 9 it returns.
    if (std::exchange(_lastBattleSecondsLeft, seconds) == seconds) return;

    // True at the moment when the clock is first due. The test has to come before the button is
    // activated below, for after that it cannot hold again while the clock stays up.
    if (_activity->ShowTimer() && !_timeLeftButton->Owner().Active()) {
        ZorAudio::PlaySound(Sounds().EnterBossWave);
        // Rounds to the nearest minute: 299 seconds are 4.98 and give 5. Under the default
        // rounding mode a half goes to the even number, so 150 seconds give 2.
        const auto minutes = static_cast<int32_t>(std::nearbyint(_activity->PvpSecondsLeft() / 60.0f));
        StartRoutine(AnimateBattleInfoText(TextKey::Format("battle.pvp.timerstart", minutes), {}, false));
    }
    _timeLeftButton->Owner().SetActive(_activity->ShowTimer());
    _timeLeftText->SetText(Language::FormattedMinutesSeconds(seconds));
    _timeLeftText->SetColor(seconds <= 10 ? TextColor::ResourceUnavailable : TextColor::Default);
    if (seconds <= 9) _countdownTimer->UpdateCount(seconds);
    // Stays locked for the rest of the battle; PrepareButtons unlocks it for the next one.
    if (seconds <= 2) _autoplayButton->SetInteractable(false);

    // A turn that is still being shown ends the battle when the next one would start; a move that autoplay was about
    // to make starts none.
    const bool waitsForMove =
        UserInputEnabled || _infoPanel->WaitingForItemTarget || TaskManager::IsTaskWithTagRunning(_autoplayStartTag);
    // Can start the ending once at most: the zero stored above stops this method at its first test
    // from the next frame on.
    if (seconds == 0 && waitsForMove) _activity->StartRoutine(OnBattleFinished());
}

// Redraws when the tenth of a second changes. 1234 and 1290 milliseconds both give 12 and draw
// once; 1300 gives 13 and draws again. The display still receives the full milliseconds.
void BattleViewController::UpdateEventBattleTimer() {
    if (!_activity->IsEventBattle() || _finalAnimationStarted) return;
    const int64_t millis = _activity->BattleTimeMillis();
    if (std::exchange(_lastBattleTimeFractions, millis / 100) != millis / 100) _battleTimer->SetBattleTimer(millis);
}

// ---- titles and counters ----

Routine BattleViewController::AnimateBattleInfoText(TextKey key, std::function<void()> onFinished, bool isBoss) {
    // Fades the title in, holds it, fades it out and then calls onFinished. The parameters are
    // taken by value because the routine lives on after the caller's arguments are gone.
    const Handle<engine::CanvasGroup> title = isBoss ? _waveBossTitle : _waveTitle;
    (isBoss ? _waveBossText : _waveText)->SetKey(key);
    title->Owner().SetActive(true);
    co_yield Task::GenericTween(0.1f, [title](float phase) { title->SetAlpha(phase); });
    if (_activity->CurrentWaveIsLast()) ZorAudio::PlaySound(Sounds().EnterBossWave);
    co_yield WaitForUnscaledSeconds(0.9f);
    co_yield Task::GenericTween(0.1f, [title](float phase) { title->SetAlpha(1 - phase); });
    title->Owner().SetActive(false);
    // Callers may pass an empty function, as UpdateSecondsLeftTimer does.
    Fire(onFinished);
}

void BattleViewController::UpdateBattleRewardCounters() {
    _resourcesCount->SetText(std::to_string(_resourcesRewarded));
    _assassinBadgesCount->SetText(std::to_string(_assassinBadgesRewarded));
    _assassinBadgesIcon->SetActive(_assassinBadgesRewarded > 0);
}

void BattleViewController::UpdateQuestCounters(bool animated) {
    _battleCounters->UpdateTargetsLeft(_activity->TotalEnemiesAliveCount(), animated);
    _battleCounters->UpdateTurnsLeft(_activity->TurnsLeft(), animated);
}

// A horde leaves the large bar to the special that the player charges.
BattleSlider& BattleViewController::HordeSlider() const {
    // Decided anew at each call from the level's properties, so set-up and later updates reach the
    // same bar.
    return _activity->LevelProperties().ContainsKey(LevelPropertyType::EventSpecial) ? *_hordeSliderBesideSpecial
                                                                                     : *_battleSlider;
}

void BattleViewController::UpdateHordeEnemiesKilledCounter() {
    // A negative total stands for a battle without a horde.
    if (_activity->TotalHordeEnemiesCount() < 0) return;
    // The rules have played the whole turn: who has yet to fall on the screen is still left.
    const auto isToFall = [](const Handle<Enemy>& enemy) {
        // Dead by the rules, but not yet marked as dead on the screen.
        return !enemy->MarkedAsDead && !enemy->IsAlive() && !enemy->Instance().IsGhost();
    };
    // With 20 in the horde, 5 killed by the rules and 2 of those still standing on the screen, 20
    // - 5 + 2 shows 17. It reaches 15 once both have fallen.
    const int32_t left = _activity->TotalHordeEnemiesCount() - _activity->EnemiesKilledCount() +
                         static_cast<int32_t>(std::ranges::count_if(_enemies, isToFall));
    HordeSlider().UpdateCounter(left);
    HordeSlider().UpdateBattleSlider(left);
}

// Reads the blessings from the first hero alone. The list is cleared before the early return
// because it holds plain pointers to blessings that the heroes own; those of an earlier battle
// must not stay in it.
void BattleViewController::UpdateBlessingsIfNeeded() {
    const HeroList& heroes = _activity->Heroes();
    const bool blessed = _activity->IsHexMapBattle() && !heroes.empty() && heroes.front()->HasBlessings();
    _blessingButton->Owner().SetActive(blessed);
    _blessings.clear();
    if (!blessed) return;

    int32_t turns = -1;  // until the next of them acts
    for (const auto& blessing : heroes.front()->Blessings) {
        if (blessing) _blessings.push_back(blessing.get());
        // Casting a null pointer gives null, so an empty entry is passed over by the next test as
        // well.
        const auto* recurring = dynamic_cast<const OverTimeBlessingInstance*>(blessing.get());
        // Keeps the smallest count. With blessings due in 3, 1 and 2 turns, turns goes from -1 to
        // 3, then to 1, and stays there.
        if (recurring && (turns < 1 || recurring->TurnsToApply < turns)) turns = recurring->TurnsToApply;
    }
    // Without a recurring blessing turns is still -1 and the counter is hidden, so that number is
    // never seen.
    _blessingsTurnCounter->Owner().Parent()->SetActive(turns > 0);
    _blessingsTurnCounter->SetText(std::to_string(turns));
}

// Shows the tie-breaker's figures. The first time they are due, an announcement comes first and
// the figures appear at its end; on later turns they are refreshed at once and without a sound.
void BattleViewController::UpdateDamageMultiplier() {
    const bool due = _activity->CurrentTurn() > 0;
    // Handed to the routine as its ending, so due is captured by value. The percentage and the
    // turn are read when it runs and are therefore current by then.
    const auto apply = [this, due] {
        _tieBreakerInfo->SetActive(due);
        if (!due) return;
        _damageMultiplierText->SetFormatKey("battle.pvp.damagemultiplier",
                                            _activity->CurrentDamageMultiplierPercentage());
        _turnsText->SetFormatKey("battle.pvp.turns", _activity->CurrentTurn());
    };
    // The panel's own visibility tells whether the announcement was made already. If nothing is
    // due, apply hides the panel.
    if (!due || _tieBreakerInfo->Active()) return apply();
    ZorAudio::PlaySound(Sounds().EnterBossWave);
    StartRoutine(AnimateBattleInfoText("battle.pvp.tiebreaker", apply, false));
}

void BattleViewController::UpdateHeroLowHealthIfNeeded() {
    for (Hero* hero : BattleHeroes()) hero->ShowLowHealthIndicatorIfNeeded();
}

// ---- the level's properties ----

void BattleViewController::ConfigureLevelPropertyElements() {
    // Buttons of the last battle go first, and below the shared widgets are switched off before
    // the properties turn on what they need.
    UiTools::DestroyViews(_propertyButtons);
    // Has to be set before the buttons are made, since AddPropertyButton configures them with it.
    _turnCount = _activity->Logic().TurnCountForCurrentWave;  // a battle that is resumed has some behind it
    // Comes before the loop, because a horde or a limit of turns hides the loot counter again.
    _resourcesCollected->Owner().SetActive(_activity->HasLoot());
    _battleSlider->Owner().SetActive(false);
    _hordeSliderBesideSpecial->Owner().SetActive(false);
    _battleCounters->Owner().SetActive(false);
    _battleCodeElementContainer->Owner().SetActive(false);

    // The boosts of one family share a button.
    IndexedDictionary<std::string, std::vector<const LevelPropertyConfiguration*>> buttons;
    for (const auto& [type, property] : _activity->LevelProperties()) {
        const auto* boost = dynamic_cast<const BaseFamilyBoostPropertyConfiguration*>(property);
        // Two boosts with the same FamilyId end up in one list; any other property is filed under
        // its own Id.
        const std::string& id = boost ? boost->FamilyId : property->Id;
        if (!buttons.ContainsKey(id)) buttons.Add(id, {});
        buttons.Item(id).push_back(property);
        ConfigurePropertyWidgets(*property);
    }
    // Waits for the loop to end, as a button copies its list and a family is complete only then.
    for (const auto& [id, properties] : buttons) AddPropertyButton(properties);

    if (_activity->TypeOfBattle() == BattleType::AllianceWar) {
        _battleSlider->Owner().SetActive(true);
        _battleSlider->Configure(*this, BattleSliderType::AllianceWar, AllianceWarBattleLogic::MaxRevengeAttackMana,
                                 CommonIcons::GetWarSupportIcon(_activity->EnemySupportType()));
        _battleSlider->UpdateBattleSlider(  // of a resumed battle
            static_cast<const AllianceWarBattleLogic&>(_activity->Logic()).CurrentRevengeAttackMana());
    }
}

// The list is taken by value and copied into the click handler, which outlives the caller's
// dictionary. It must not be empty; the caller creates an entry together with its first property.
void BattleViewController::AddPropertyButton(std::vector<const LevelPropertyConfiguration*> properties) {
    const LevelPropertyConfiguration& first = *properties.front();
    // A limit of turns has a container of its own at the top.
    const Handle<engine::Object> parent = first.PropertyType() == LevelPropertyType::LimitedTurns
                                              ? _levelPropertiesContainerTop
                                              : _levelPropertiesContainer;
    auto& button = _levelPropertyButtonTemplate->Instantiate<LevelPropertyButton>(parent.Get());
    // A shared button takes its look from the first property, while a tap explains the whole list.
    button.Configure(first, ClientConfig().GetLevelPropertyIcon(first.Id), _turnCount,
                     [this, &button, properties] { _activity->ShowStagePropertyInfo(button.Transform(), properties); });
    // Puts the newest button in front, so A, B and C added in turn stand as C, B, A.
    button.Owner().SetAsFirstSibling();
    _propertyButtons.emplace_back(button);
}

// Switches on the widgets that a property needs beyond its button. The casts below rest on
// PropertyType naming the concrete class.
void BattleViewController::ConfigurePropertyWidgets(const LevelPropertyConfiguration& property) {
    switch (property.PropertyType()) {
        case LevelPropertyType::Horde:
            _resourcesCollected->Owner().SetActive(false);
            _battleCounters->Owner().SetActive(false);
            HordeSlider().Owner().SetActive(true);
            // The bar must know its total before the update that follows sets what is left.
            HordeSlider().Configure(*this, BattleSliderType::Horde, _activity->TotalHordeEnemiesCount(), nullptr);
            return UpdateHordeEnemiesKilledCounter();
        case LevelPropertyType::LimitedTurns:
            _resourcesCollected->Owner().SetActive(false);
            _battleCounters->Owner().SetActive(true);
            return UpdateQuestCounters(false);
        case LevelPropertyType::EventSpecial: {
            const auto& special = static_cast<const EventSpecialPropertyConfiguration&>(property);
            _battleCounters->Owner().SetActive(false);
            // This bar is free even beside a horde, because HordeSlider then picks the other one.
            _battleSlider->Owner().SetActive(true);
            const SpriteRef icon = CommonIcons::GetEventSpecialIcon(special.EventType);
            _battleSlider->Configure(*this, BattleSliderType::EventSpecial, special.MaxMana,
                                     icon ? icon : ClientConfig().GetLevelPropertyIcon(special.Id));
            return _battleSlider->UpdateBattleSlider(
                _activity->Logic().CurrentEventSpecialMana());  // of a resumed battle
        }
        case LevelPropertyType::CodeElements:
            _battleCodeElementContainer->Owner().SetActive(true);
            // If no elements have been collected yet, the container starts from an empty list.
            return _battleCodeElementContainer->Configure(
                *this, static_cast<const CodeElementsPropertyConfiguration&>(property).MaxElementCount,
                _activity->Logic().CurrentCodeElements.value_or(std::vector<ElementType>{}));
        // Other properties are shown by their button alone.
        default: return;
    }
}

}  // namespace morvik

/*
 * Turns the player's taps and long presses into calls on the activity: autoplay, the aimed enemy,
 * hero specials, character info and items. Two states decide who may act. UserInputEnabled is
 * closed as soon as a move, a special or an item choice begins, and WaitingForItemTarget on the
 * info panel marks an open item choice, during which autoplay and the specials stand back. The
 * aimed enemy is kept as an index that automatic moves and specials receive. An item choice
 * borrows the characters' tap handlers, so its end has to bind the usual ones again.
 */
#include "client/runtime/engine_tools.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "rules/battle/board/casts/item_use.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/skills/special_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle/view/battler_views.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

// ---- autoplay ----

void BattleViewController::SetAutoplay(bool on) {
    // Changes the flag, the button's look and the sleep setting but starts no move, so
    // PrepareButtons can use it as a reset.
    _autoplay = on;
    _autoplayButton->ButtonImage()->SetSprite(on ? ClientConfig().Assets.AutoplayOn
                                                 : ClientConfig().Assets.AutoplayOff);
    _autoplayButtonGlow->SetActive(on);
    // Autoplay goes on without touches, and the device would otherwise fall asleep in the middle
    // of a battle.
    engine::Device::Current().SetSleepTimeout(on ? engine::Device::NeverSleep : engine::Device::SystemSleep);
}

void BattleViewController::SwitchAutoplay() {
    if (_infoPanel->WaitingForItemTarget) return;
    if (_autoplay) return StopAutoplay();

    SetAutoplay(true);
    // While a turn is being shown, the next one's start makes the move.
    if (!UserInputEnabled || !BeginMove()) return;
    // The target index is read when the delay is over, so an enemy picked in the meantime still
    // counts.
    const auto move = [this] { _activity->MakeNextAutoMove(_currentEnemyTargetIndex); };
    BehaviourExtension::StartTask(*this, Task::ExecuteDelayedAction(AutoplayDelay, move), {_autoplayStartTag});
}

void BattleViewController::StopAutoplay() {
    if (!_autoplay) return;
    SetAutoplay(false);
    // Without a waiting task a move is already being made or shown, and the input state belongs to
    // that turn.
    if (!TaskManager::IsTaskWithTagRunning(_autoplayStartTag)) return;

    // Its first move was not made yet: the turn is the player's again.
    TaskManager::KillAllWithTag(_autoplayStartTag);
    // BeginMove closed the input for the move that has just been cancelled. Killing the task comes
    // first, or the automatic move could still follow the player's own.
    UserInputEnabled = true;
    _activity->StartRoutine(ShowNextMoveHintRoutine());
}

// The common start of a move: closes the input and ends the hint. In a finished battle it answers
// false and changes nothing.
bool BattleViewController::BeginMove() {
    if (_activity->IsBattleFinished()) return false;
    UserInputEnabled = false;
    _stopNextMoveHintRoutine = true;
    ClearHitFlashes();
    return true;
}

void BattleViewController::ClearHitFlashes() {
    for (Hero* hero : BattleHeroes()) hero->ClearHitFlash();
}

// ---- the enemy that the heroes aim at ----

void BattleViewController::SetEnemyTarget(Enemy& enemy) {
    const CharacterInstance& instance = *enemy.CharacterInstance;
    // Titans are never aimed at, a second tap on the same enemy does nothing, and an enemy already
    // falling is no target.
    if (instance.IsTitan() || instance.Index == _currentEnemyTargetIndex || enemy.MarkedAsDead) return;
    // The taunt test stands last because it shows notices, which must not appear when the tap is
    // ignored for another reason.
    if (_activity->IsEarlyTutorialBattle() || _enemies.size() == 1 || TargetProtectedByTaunt(enemy)) return;

    ZorAudio::PlaySound(Sounds().SelectEnemyTarget);
    _currentEnemyTargetIndex = instance.Index;
    HideEnemyTargetIndicators();  // so that the marker pops up anew
    _currentEnemyTarget->Transform().SetPosition(enemy.TargetIndicatorPosition());
    RevealEnemyTargetIndicators();
}

// Does more than answer: it shows a notice on all taunting enemies and on the one they protect. An
// enemy with a taunt of its own can always be chosen.
bool BattleViewController::TargetProtectedByTaunt(Enemy& enemy) {
    if (enemy.CharacterInstance->HasTaunt()) return false;
    bool isProtected = false;
    for (const Handle<Enemy>& other : _enemies) {
        if (!other->CharacterInstance->HasTaunt()) continue;
        other->ShowNotice(AttackNotificationType::Taunt);
        isProtected = true;
    }
    if (isProtected) enemy.ShowNotice(AttackNotificationType::Protected);
    return isProtected;
}

// Hides the marker but keeps the index, so RevealEnemyTargetIndicators can bring it back after an
// item choice. RemoveEnemyTargetIndicators is the one that forgets the target.
void BattleViewController::HideEnemyTargetIndicators() {
    _currentEnemyTarget->SetActive(false);
    _unselectEnemyTargetButton->Owner().SetActive(false);
}

void BattleViewController::RevealEnemyTargetIndicators() {
    if (_currentEnemyTargetIndex == BattleLogic::NoTargetIndex) return;
    _currentEnemyTarget->SetActive(true);
    _unselectEnemyTargetButton->Owner().SetActive(true);
}

void BattleViewController::RemoveEnemyTargetIndicators() {
    _currentEnemyTargetIndex = BattleLogic::NoTargetIndex;
    HideEnemyTargetIndicators();
}

// Used again after an item choice, which has replaced these handlers through ShowAsTarget.
void BattleViewController::BindEnemyInput(Enemy& enemy) {
    enemy.OnClick = [this](Character& view, const CharacterInstance&) { SetEnemyTarget(static_cast<Enemy&>(view)); };
    enemy.OnCancelLongPress = [this] { HideCharacterInfo(); };
    BindLongPress(enemy);
}

// ---- specials ----

void BattleViewController::EnableHeroSpecialsIfNeeded() {
    if (_infoPanel->WaitingForItemTarget) return;  // late mana must not take the heroes' taps from the item
    for (Hero* hero : BattleHeroes()) {
        BindLongPress(*hero);
        hero->EnableSpecialIfNeeded(
            [this](Character& view, const CharacterInstance&) { OnSelectHeroSpecial(static_cast<Hero&>(view)); });
    }
}

// Asks the rules again at the tap, since the view may be behind them. If the special cannot be
// used, the tap handler is dropped and the shown mana corrected.
void BattleViewController::OnSelectHeroSpecial(Hero& hero) {
    if (!UserInputEnabled || _activity->IsBattleFinished()) return;

    const auto& instance = static_cast<const HeroInstance&>(*hero.CharacterInstance);
    if (!instance.CanUseSpecial()) {
        hero.OnClick = nullptr;
        hero.SetMana(instance.CurrentMana, _turnsShown);
        // Too little mana needs no explanation; a full bar that still cannot be used does.
        if (instance.CurrentMana < instance.MaxMana) return;
        if (instance.HasStatusEffect(StatusEffectType::Silence)) return ShowHeroNotification(hero, "battle.silenced");
        if (instance.HasStatusEffect(StatusEffectType::SpellSlay)) ShowHeroNotification(hero, "battle.possessed");
    } else if (instance.HasStatusEffect(StatusEffectType::Possession)) {
        ShowHeroNotification(hero, "battle.possessed");
    } else if (_activity->HasValidSpecialTargets(instance)) {
        // Closed before the cast, so that a quick tap on a second hero finds the input shut.
        // Without a valid target this is not reached and the player may go on.
        UserInputEnabled = false;
        _stopNextMoveHintRoutine = true;
        _activity->CastHeroSpecial(instance, _currentEnemyTargetIndex);
    }
}

// Now, and at every further tap.
void BattleViewController::ShowHeroNotification(Hero& hero, const char* key) {
    // Keeps the pointer and not a copy of the text, so key has to outlive the hero's handler; the
    // callers pass string literals.
    hero.OnClick = [key](Character& view, const CharacterInstance&) { static_cast<Hero&>(view).ShowNotification(key); };
    hero.ShowNotification(key);
}

// ---- a long press ----

void BattleViewController::BindLongPress(Character& character) {
    // Cleared first, so that a tutorial with forced input also loses a handler bound earlier.
    character.OnLongPress = nullptr;
    if (_activity->IsForceInputTutorialBattleActive()) return;
    character.OnLongPress = [this](Character& view, const CharacterInstance& instance) {
        OnShowCharacterInfo(view, instance);
    };
}

BattleInfoPanel& BattleViewController::InfoPanel() const { return *_infoPanel; }

void BattleViewController::OnShowCharacterInfo(Character& view, const CharacterInstance& instance) {
    if (instance.IsEnemy() && view.MarkedAsDead) return;
    _infoPanel->ShowCharacterInfo(view, instance, _activity->IsPvPBattle(), _activity->LevelProperties());
}

void BattleViewController::HideCharacterInfo() {
    // The panel is shared: letting go of a long press must not close an open item choice.
    if (!_infoPanel->WaitingForItemTarget) _infoPanel->Hide();
}

// ---- items ----

void BattleViewController::OnSelectItem(const std::string& itemId) {
    // During a choice the input is already closed, yet a tap on another item has to get through to
    // change the selection.
    if (!UserInputEnabled && !_infoPanel->WaitingForItemTarget) return;

    ZorAudio::PlaySound("ui_tap");
    UserInputEnabled = false;
    HideEnemyTargetIndicators();
    for (const auto& [id, slot] : _itemIdToItemUi) slot->MarkAsSelected(id == itemId);
    _selectedItemId = itemId;

    const auto& item =
        Present(_activity->Logic().Config().Inventory->Items.Item(itemId)->As<BattleItemConfiguration>());
    // The call stands on the left because it also marks the characters; the other way round, an
    // item for the board would skip that. Such an item helps without any character as its target.
    const bool helps = ShowPossibleTargetsForItem(item) || item.SideAffected == SideAffectedType::Board;
    _infoPanel->ShowItemInfo(itemId, helps, helps && item.TypeOfTarget == TargetType::All,
                             _activity->IsFirstTutorialBattleActive(),
                             [this, &item] { UseSelectedItem([&] { _activity->AutoCastItem(item); }); });
}

// Marks all characters as possible or not, so the usual tap handlers are replaced on those too
// that the item cannot help. Answers whether at least one is possible.
bool BattleViewController::ShowPossibleTargetsForItem(const BattleItemConfiguration& item) {
    bool someTarget = false;
    const auto show = [&](Character& view, SideAffectedType ownSide) {
        const bool possible = (item.SideAffected == ownSide || item.SideAffected == SideAffectedType::Both) &&
                              IsOfUse(item, *view.CharacterInstance, _activity->Logic());
        view.ShowAsTarget(
            possible, [this](Character&, const CharacterInstance& target) { OnSelectTargetForItem(target); },
            [this] { HideBattleItemAction(); });
        someTarget |= possible;
    };
    for (Hero* hero : BattleHeroes()) show(*hero, SideAffectedType::Heroes);
    for (const Handle<Enemy>& enemy : _enemies) show(*enemy, SideAffectedType::Enemies);
    return someTarget;
}

void BattleViewController::OnSelectTargetForItem(const CharacterInstance& target) {
    // Capturing by reference is enough, since UseSelectedItem runs the function before it returns.
    UseSelectedItem([&] { _activity->OnUseItem(_selectedItemId, target.Index, target.IsEnemy()); });
}

// One choice uses one item, however fast the taps follow each other. When the rules refuse it the choice stays open.
void BattleViewController::UseSelectedItem(const std::function<void()>& use) {
    if (!_infoPanel->WaitingForItemTarget) return;
    // The rules report no result here, so the list of actions is the sign: 7 before and 7 after
    // means refused, 8 means used.
    const size_t actions = _activity->BattleData().BattleActions.size();
    _stopNextMoveHintRoutine = true;
    use();
    if (_activity->BattleData().BattleActions.size() == actions) return;
    _infoPanel->Hide();
    RevealEnemyTargetIndicators();
}

void BattleViewController::HideBattleItemAction() {
    // Read before the panel is hidden, as hiding ends the choice.
    const bool wasChoosing = _infoPanel->WaitingForItemTarget;
    _infoPanel->Hide();
    for (const Handle<BattleItem>& slot : _items) slot->MarkAsSelected(false);
    HideBattleItemTargetIndicators();
    RevealEnemyTargetIndicators();
    // Has to follow the hiding of the panel, because it returns at once while a choice is open. It
    // also gives the heroes their usual taps back.
    EnableHeroSpecialsIfNeeded();
    // Closing a plain info panel while a turn is being shown must not open the input.
    if (wasChoosing) UserInputEnabled = true;
}

// Enemies are bound again here; the heroes get theirs from EnableHeroSpecialsIfNeeded, which the
// caller runs afterwards.
void BattleViewController::HideBattleItemTargetIndicators() {
    for (Hero* hero : BattleHeroes()) hero->HideTargetIndicator();
    for (const Handle<Enemy>& enemy : _enemies) {
        enemy->HideTargetIndicator();
        BindEnemyInput(*enemy);
    }
}

void BattleViewController::ForceUsePotion(int32_t heroIndex, std::function<void()> onClick) {
    // The allowed targets are the hero, its indicator and the button for automatic use, so either
    // way of using the potion works.
    _activity->ForcedInput(
        std::move(onClick), ArrowPosition::None, true, false, {},
        {GetHeroAt(heroIndex).Owner(), GetHeroAt(heroIndex).IndicatorTransform(), AutoCastButtonTransform().Owner()});
}

void BattleViewController::ForceUseGrenade(std::function<void()> onClick) {
    std::vector<Handle<engine::Object>> targets{AutoCastButtonTransform().Owner()};
    // Fallen enemies are left out of the allowed targets.
    for (Enemy* enemy : GetAliveEnemies()) {
        targets.emplace_back(enemy->Owner());
        targets.emplace_back(enemy->IndicatorTransform());
    }
    _activity->ForcedInput(std::move(onClick), ArrowPosition::None, true, false, {}, targets);
}

}  // namespace morvik

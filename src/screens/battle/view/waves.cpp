/*
 * Brings enemies into the battle, a whole wave at a time or one spawned during play. Both paths
 * start loading the enemies' art under a tag, block input, wait for running battle actions and for
 * that tag, and then build the views through InstantiateEnemy. A wave first clears the old views
 * and appears together; a single enemy takes its slot in _enemies and slides in from the side.
 * Drawing order is set anew on both paths, because new views change the order of the panel's
 * children.
 */
#include <algorithm>

#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "screens/battle/background/battle_background_controller.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/view/battler_views.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

constexpr float EnemyArtTimeout = 20;
constexpr int32_t StepsBetweenWaves = 3;

}  // namespace

// Takes the vector by value because the routine outlives the call that starts it; the instances it
// points to must live until loading ends.
Routine BattleViewController::LoadEnemiesIfNeeded(std::vector<const EnemyInstance*> enemies) {
    const BattleConfiguration& battle = _activity->Logic().BattleConfig();
    std::vector<std::string> loaded;
    for (const EnemyInstance* enemy : enemies) {
        const std::string id = enemy->IdConfig();
        // Ids of heroes and their alternative forms are passed over, as only the others are looked
        // up in Enemies. Repeats load once: ids a, b, a make two rounds of loading.
        const bool looksLikeHero = battle.Heroes.ContainsKey(id) || battle.AlternativeForms.ContainsKey(id);
        if (looksLikeHero || std::find(loaded.begin(), loaded.end(), id) != loaded.end()) continue;
        loaded.push_back(id);
        co_yield BundledEnemyData::LoadOrGetFromCache(id);
        co_yield BundledSpecialData::LoadOrGetFromCache(*battle.Enemies.Item(id), battle);
    }
}

Enemy& BattleViewController::InstantiateEnemy(const EnemyInstance& instance, bool isSpawned) {
    const LogicConfiguration& config = _activity->Logic().Config();
    Enemy& enemy = (instance.Titan() ? Templates().Titan : Templates().Enemy)->Instantiate<Enemy>(_enemiesPanel.Get());
    // The options are evaluated before Init is entered, so GetCustomEnemyDeathInfo receives an
    // enemy that Init has not yet set up.
    enemy.Init(instance, *_enemiesPanel,
               {.ClientConfig = &ClientConfig(),
                .BattleConfig = &*config.Battle,
                .CostumeConfig = &*config.Costumes,
                .GridElementSize = _gridElementSize,
                .FigureScale = DeviceInfo::IsTallDisplay() ? 1.25f : 1,
                .IsSpawned = isSpawned,
                .CustomDeathInfo = GetCustomEnemyDeathInfo(enemy),
                .IsBattleStart = _activity->IsFirstTurn()});
    BindEnemyInput(enemy);
    enemy.SetShadow(Present(_activity->GetCurrentBackgroundData()).CheckerboardTint);
    return enemy;
}

// Who stands lower is drawn over those behind him.
void BattleViewController::SortEnemyTransformsByPositionY(std::vector<Handle<Enemy>> views) {
    // Each view in turn moves to the front of the children, so the last one sorted ends up first
    // and is drawn behind the rest: y of 10, 30 and 20 ends as 30, 20, 10. The vector is a copy,
    // so _enemies keeps its own order. No handle in it may be null.
    std::stable_sort(views.begin(), views.end(),
                     [](const auto& a, const auto& b) { return a->InitialPosition.y < b->InitialPosition.y; });
    for (const Handle<Enemy>& view : views) view->Owner().SetAsFirstSibling();
}

Routine BattleViewController::ShowEnemyWave(EnemyList enemies) {
    BehaviourExtension::StartTask(*this, LoadEnemiesIfNeeded({enemies.begin(), enemies.end()}),
                                  {_loadEnemiesOnDemandTag});
    _comboText->Hide();
    co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "ShowEnemyWave", WaitTimeout, true);
    co_yield TaskManager::WaitForTagToFinish(_enemyDeathTag, "ShowEnemyWave", WaitTimeout, true);

    CleanEnemies();
    RemoveEnemyTargetIndicators();
    HideBattleItemAction();
    UserInputEnabled = false;
    _activity->StartRoutine(_backgroundController->AnimateBackgroundRoutine(StepsBetweenWaves));
    AnnounceWave();
    co_yield WaitForUnscaledSeconds(1);
    co_yield TaskManager::WaitForTagToFinish(_loadEnemiesOnDemandTag, "LoadEnemies", EnemyArtTimeout, true);

    for (const EnemyInstance* instance : enemies) {
        _enemies.emplace_back(InstantiateEnemy(*instance, false));
        // Kept hidden while one view is built per frame, so the wave shows up as a whole.
        _enemies.back()->Owner().SetActive(false);
        co_yield NextFrame{};
    }
    SortEnemyTransformsByPositionY(_enemies);
    for (const Handle<Enemy>& enemy : _enemies) {
        enemy->Owner().SetActive(!enemy->MarkedAsDead || enemy->CharacterInstance->IsGhost());
        if (TitanEnemy* titan = enemy->Get<TitanEnemy>()) titan->UpdateWeakPoint();
    }
    if (!Animations().EnemyAppearingOverlay) co_yield FadeInEnemies();
    _pvpEnemyRemains->SetActive(_activity->IsPvPBattle());
}

Routine BattleViewController::FadeInEnemies() {
    const Handle<engine::CanvasGroup> wave = _enemiesPanel->Get<engine::CanvasGroup>();
    // Returns the tween itself; the handle is captured by value, as this function has returned by
    // the time the tween runs.
    return Task::GenericTween(0.25f, [wave](float phase) { wave->SetAlpha(phase); });
}

void BattleViewController::AnnounceWave() {
    const morvik::BattleActivity& battle = *_activity;
    const bool isFirstOfAll =
        battle.TypeOfBattle() == BattleType::OnBoardingTutorial && battle.CurrentLevelId()->Index == 0;
    if (battle.IsPvPBattle() || isFirstOfAll) return;

    const LevelPropertyTable& properties = battle.LevelProperties();
    // A horde gets no text, so ShowWaveText and its turn count update are skipped, but the
    // counters below are still set.
    if (!properties.ContainsKey(LevelPropertyType::Horde)) {
        _activity->StartRoutine(
            ShowWaveText(!properties.ContainsKey(LevelPropertyType::LimitedTurns), battle.IsTitanBattle()));
    }
    for (const auto& counter : {_normalWaveCounter, _eventWaveCounter})
        counter->SetFormatKey("battle.currentwave", battle.CurrentWave(), battle.TotalWaves());
}

// Not a coroutine: the turn count is updated during the call, and only the text animation is left
// to run. On the last wave a limit on turns wins over the titan, since hasBoss is false then.
Routine BattleViewController::ShowWaveText(bool hasBoss, bool isTitan) {
    _turnCount = _activity->Logic().TurnCountForCurrentWave;
    UpdateStagePropertyTurnCounter();
    if (!_activity->CurrentWaveIsLast()) {
        return AnimateBattleInfoText(
            TextKey::Format("battle.currentwave", _activity->CurrentWave(), _activity->TotalWaves()), {}, false);
    }
    return AnimateBattleInfoText(!hasBoss ? "battle.last_wave" : isTitan ? "common.titan" : "battle.boss", {}, hasBoss);
}

Routine BattleViewController::SpawnNewEnemy(const EnemyInstance* instance) {
    BehaviourExtension::StartTask(*this, LoadEnemiesIfNeeded(std::vector(1, instance)), {_loadEnemiesOnDemandTag});
    _comboText->Hide();
    HideBattleItemAction();
    UserInputEnabled = false;
    co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "SpawnNewEnemy", WaitTimeout, true);
    co_yield TaskManager::WaitForTagToFinish(_loadEnemiesOnDemandTag, "LoadEnemies", EnemyArtTimeout, true);

    const Handle<Enemy> enemy = InstantiateEnemy(*instance, true);
    // With three enemies, index 1 replaces the second; index 3 or 7 adds one slot, and the min
    // below lands on it, at 3.
    if (instance->Index >= std::ssize(_enemies)) _enemies.emplace_back();
    _enemies[std::min<size_t>(instance->Index, _enemies.size() - 1)] = enemy;
    SortEnemyTransformsByPositionY(_enemies);

    // He comes in from the nearer side.
    const Vector2 place = enemy->Transform().AnchoredPosition();
    // With elements 100 wide, a value of 3500 starts at x -500 and 3501 at 1200.
    const Vector2 start{_gridElementSize.x * (instance->LeftPositionPerMil() <= 3500 ? -5 : 12), place.y};
    const std::function<void(float)> slide = [&](float phase) {
        // Clamped, so a curve that overshoots cannot carry him past his place.
        enemy->Transform().SetAnchoredPosition(
            Lerp(start, place, std::clamp(_enemySpawnCurve.Evaluate(phase), 0.0f, 1.0f)));
    };
    co_yield Task::GenericTween(_enemySpawnDuration, slide);
}

void BattleViewController::CleanEnemies() {
    for (const Handle<Enemy>& enemy : std::exchange(_enemies, {})) {
        if (enemy) enemy->ShowReadyToAttack(false, false);
    }
    _enemiesPanel->DestroyChildren();
    // Back to full, because the fade that would raise it is not run with every wave.
    _enemiesPanel->Get<engine::CanvasGroup>()->SetAlpha(1);
}

}  // namespace morvik

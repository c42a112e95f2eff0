/*
 * Builds the battle screen for a battle and clears it afterwards. Prepare stores the activity,
 * resets the state of the last battle and then fills the heroes, clocks, items, opponent, buttons
 * and level widgets from it; until it has run, OnEnabled, OnFrame and Clean do nothing. OnEnabled
 * then fixes the heroes' places, and OnFrame drives the clocks. Clean stops running tasks before
 * it takes away the objects they work on. Hero views, item slots and the tiles' material are
 * reused from battle to battle, so preparation has to hide or empty them as well as fill them.
 */
#include "client/progress/configuration_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/drawing/material.h"
#include "engine/layout/canvas.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/items/items_inventory.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/battle/background/battle_background_controller.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle/view/battler_views.h"
#include "ui/toolkit/lists/pool_manager.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"

namespace morvik {

COMPONENT_FIELDS(BattleViewController) = {
    FIELD(_elementsGrid),
    FIELD(_enemiesPanel),
    FIELD(_weaponsPanel),
    FIELD(_backgroundAnimationLayer),
    FIELD(_animationLayerBehind),
    FIELD(_animationLayer),
    FIELD(_particlesLayer),
    FIELD(_heroesLayoutGroup),
    FIELD(_heroesBackground),
    FIELD(_topButtons),
    FIELD(_endingAnchor),
    FIELD(_layerShakeTargets),
    FIELD(_blackBackgroundImage),
    FIELD(_blackout),
    FIELD(_checkerboard),
    FIELD(_checkerboardCanvas),
    FIELD(_backgroundController),
    FIELD(_infoPanel),
    FIELD(_pvpOverlay),
    FIELD(_pvpEnemyInfo),
    FIELD(_pvpEnemyRemains),
    FIELD(_tieBreakerInfo),
    FIELD(_pvpEnemyName),
    FIELD(_pvpEnemyAlliance),
    FIELD(_damageMultiplierText),
    FIELD(_turnsText),
    FIELD(_waveText),
    FIELD(_waveBossText),
    FIELD(_waveTitle),
    FIELD(_waveBossTitle),
    FIELD(_timeLeftText),
    FIELD(_timeLeftTitle),
    FIELD(_battleTimer),
    FIELD(_timeLeftButton),
    FIELD(_battleTimerButton),
    FIELD(_countdownTimer),
    FIELD(_eventWaveCounter),
    FIELD(_normalWaveCounter),
    FIELD(_comboText),
    FIELD(_autoplayButton),
    FIELD(_unselectEnemyTargetButton),
    FIELD(_fleeButton),
    FIELD(_autoplayButtonGlow),
    FIELD(_items),
    FIELD(_itemsPanel),
    FIELD(_resourcesCount),
    FIELD(_assassinBadgesCount),
    FIELD(_resourcesIcon),
    FIELD(_assassinBadgesIcon),
    FIELD(_resourcesSprite),
    FIELD(_assassinBadgeSprite),
    FIELD(_resourcesCollected),
    FIELD(_assassinBadgesCollected),
    FIELD(_resourcesParticlesTemplate),
    FIELD(_assassinBadgeParticlesTemplate),
    FIELD(_currentEnemyTarget),
    FIELD(_levelPropertiesContainer),
    FIELD(_levelPropertiesContainerTop),
    FIELD(_levelPropertyButtonTemplate),
    FIELD(_blessingsInfoTemplate),
    FIELD(_blessingButton),
    FIELD(_blessingsTurnCounter),
    FIELD(_battleCodeElementButton),
    FIELD(_battleSlider),
    FIELD(_hordeSliderBesideSpecial),
    FIELD(_battleCodeElementContainer),
    FIELD(_battleCounters),
    FIELD(_elementsHelper),
    FIELD(_elementsHelperSprite),
    FIELD(_gridElementSelectorsTransform),
    FIELD(_gridElementSelector1),
    FIELD(_gridElementSelector2),
    FIELD(_specialTitle),
    FIELD(_familySpecialTitle),
    FIELD(_levelPropertyTitle),
    FIELD(_warningTitle),
    FIELD(_specialTitleContainer),
    FIELD(_familySpecialTitleContainer),
    FIELD(_specialTitlePanel),
    FIELD(_familySpecialTitlePanel),
    FIELD(_levelPropertyTitlePanel),
    FIELD(_warningTitlePanel),
    FIELD(_heroSpecialColor),
    FIELD(_heroSpecialGradientTopColor),
    FIELD(_enemySpecialColor),
    FIELD(_enemySpecialGradientTopColor),
    FIELD(_eventSpecialColor),
    FIELD(_eventSpecialGradientColor),
    FIELD(_season2EventSpecialColor),
    FIELD(_season2EventSpecialGradientColor),
    FIELD(_manaParticleCount),
    FIELD(_specialTitleFastForwardDelay),
    FIELD(_enemySpawnDuration),
    FIELD(_enemySpawnCurve),
    FIELD(_shieldAppearCurve),
    FIELD(_projectileOffset),
    FIELD(_disabledElementsColor),
};

BattleViewController::BattleViewController() = default;
BattleViewController::~BattleViewController() = default;

// Needs an activity, and so does ClientConfig below: neither may be called before Prepare has
// stored one.
BattleActivity& BattleViewController::BattleActivity() const { return *_activity; }
const BattleClientConfiguration& BattleViewController::ClientConfig() const {
    return _activity->ConfigurationManager().BattleClientConfiguration();
}

Hero& BattleViewController::GetHeroAt(int32_t index) const { return *At(_heroes, index); }

// There can be more views than heroes in the battle. With a team of 3 this gives the views 0 to 2
// and leaves out the hidden ones.
std::vector<Hero*> BattleViewController::BattleHeroes() const {
    std::vector<Hero*> heroes;
    for (int32_t i = 0; i < _heroesCount; i++) heroes.push_back(&GetHeroAt(i));
    return heroes;
}

// Goes by the state of the rules, so an enemy whose fall is not shown yet is already missing here.
// The pointers are borrowed from _enemies and last no longer than its views.
std::vector<Enemy*> BattleViewController::GetAliveEnemies() const {
    std::vector<Enemy*> alive;
    for (const Handle<Enemy>& enemy : _enemies) {
        if (enemy->CharacterInstance->IsAlive()) alive.push_back(enemy.Get());
    }
    return alive;
}

CustomButton& BattleViewController::ElementsHelper() const { return *_elementsHelper; }
CustomButton& BattleViewController::BattleSliderButton() const { return _battleSlider->InfoButton(); }
engine::Transform& BattleViewController::AutoCastButtonTransform() const {
    return _infoPanel->AutoCastButtonTransform();
}
engine::Transform& BattleViewController::ItemSlot(const std::string& itemId) const {
    return _itemIdToItemUi.Item(itemId)->Transform();
}

// ---- once ----

// From the middle of the screen; the enemies grow into the room above it.
float BattleViewController::StageLoweredBy(float screenHeight) {
    // Half of the spare height less 40, and never upwards. With 200 to spare the stage sinks by
    // 200 / 2 - 40 = 60; with 60 to spare, 30 - 40 is negative and gives 0. Displays that are not
    // tall keep the stage where it is.
    constexpr float BelowItems = 40;
    return DeviceInfo::IsTallDisplay() ? std::max((screenHeight - StageHeight) / 2 - BelowItems, 0.0f) : 0;
}

void BattleViewController::SetScreenSizeDependantElements() {
    // The notch is asked about first, so a tall display that has one gets 100 and not 10.
    const float inset = DeviceInfo::HasNotch() ? 100 : DeviceInfo::IsTallDisplay() ? 10 : 0;
    const float height = Owner().Parent()->Transform().Size().y, lowered = StageLoweredBy(height);
    Transform().SetAnchoredPosition({0, -lowered});
    // Gives the stage's shift back to the buttons, so they stay at the top edge less the inset.
    // With a stage lowered by 60 and an inset of 100, -60 and 60 - 100 add up to -100.
    _topButtons->Transform().SetAnchoredPosition({0, lowered - inset});
    // The gap above the stage is half of the spare height plus the shift: 200 to spare and a shift
    // of 60 make 160.
    _backgroundController->ExtendSky((height - StageHeight) / 2 + lowered);
}

// Binds the buttons once for all battles. The handlers capture the controller and read _activity
// when tapped, so they follow the battle that was prepared last.
void BattleViewController::Initialize() {
    _autoplayButton->OnClick = [this] { SwitchAutoplay(); };
    _fleeButton->OnClick = [this] { _activity->Flee(); };
    _unselectEnemyTargetButton->OnClick = [this] { RemoveEnemyTargetIndicators(); };
    _elementsHelper->OnClick = [this] { _activity->ShowElementsInfo(); };
    _battleCodeElementButton->OnClick = [this] { _battleCodeElementContainer->ShowInfo(); };
    _battleTimerButton->OnClick = [this] { _activity->ShowBattleTimerInfo(_battleTimerButton->Transform()); };
    _resourcesCollected->OnClick = [this] { _activity->ShowBattleResourcesInfo(_resourcesCollected->Transform()); };
    _assassinBadgesCollected->OnClick = [this] {
        _activity->ShowAssassinBadgesInfo(_assassinBadgesCollected->Transform());
    };
    _blessingButton->OnClick = [this] {
        // The list is read at the tap and so holds what UpdateBlessingsIfNeeded collected last.
        _activity->ShowBlessingsInformation(*_blessingsInfoTemplate, _blessingButton->Transform(), _blessings);
    };
    // The close button serves item choices and plain info alike; HideBattleItemAction tells the
    // two apart.
    _infoPanel->SetCloseButtonAction([this] { HideBattleItemAction(); });
    ZorBehaviour::Initialize();
}

void BattleViewController::OnEnabled() {
    // The prewarming below reads ClientConfig, which needs the activity.
    if (!_activity) return;
    _comboText->Prewarm();
    DamageText::Prewarm(ClientConfig(), *_enemiesPanel);
    // From here on the heroes keep their places, whatever is drawn between them and in whichever order.
    engine::Layout::Rebuild(_heroesLayoutGroup->Transform());
    // Only after the rebuild, which computes the places that are now frozen. PrepareHeroes
    // switches the layout on again for the next team.
    _heroesLayoutGroup->SetEnabled(false);
}

void BattleViewController::OnFrame() {
    if (!_activity) return;
    UpdateSecondsLeftTimer();
    UpdateEventBattleTimer();
}

// ---- for each battle ----

void BattleViewController::Prepare(morvik::BattleActivity& activity) {
    // Comes first, since ClientConfig and the Prepare methods below all read it.
    _activity = activity;
    // Cleared before the timers are prepared: a final animation still flagged from the last battle
    // would keep UpdateEventBattleTimer from drawing.
    _concluded = _finalSequenceStarted = _finalAnimationStarted = _lastMoveWasInvalidSwitch = _glowing = false;
    _fadeCount = _turnsShown = 0;
    DamageText::ForgetRising();
    const Vector2 board = _elementsGrid->Transform().Size();
    // The size of one tile. PrepareHeroes passes its width on to the hero views, so it has to be
    // known by then.
    _gridElementSize = {board.x / BattleLogic::Columns, board.y / BattleLogic::Rows};

    _levelPropertyDatas.Clear();
    for (const auto& [type, property] : activity.LevelProperties()) {
        // A property without client data has no look to draw and gets no entry. The list must be
        // ready before CreatePools, which builds a pool for each look in it.
        if (const auto* look = ClientConfig().GetLevelPropertyClientData(property->Id))
            _levelPropertyDatas.Add(type, look);
    }
    const BattleType type = activity.TypeOfBattle();
    const bool isRaid = type == BattleType::PvP || type == BattleType::PvpEvent;
    _backgroundController->Configure(Present(activity.GetCurrentBackgroundData()), !isRaid,
                                     type == BattleType::OnBoardingTutorial);

    // Copied once and then kept, so that colouring it below leaves the shared asset untouched.
    if (!_gridElementsMaterialInstance)
        _gridElementsMaterialInstance = ClientConfig().Assets.GridElementMaterial->Copy();
    _gridElementsMaterialInstance->SetColor("_Color", _disabledElementsColor);
    _checkerboardCanvas->Owner().SetActive(false);
    _blackBackgroundImage->SetColor(Color::Clear);

    CreatePools();
    // Also sets _heroesCount, on which BattleHeroes relies.
    PrepareHeroes();
    PrepareTimersAndCounters();
    PrepareItems();
    PrepareOpponent();
    PrepareButtons();
    UpdateBlessingsIfNeeded();
    ConfigureLevelPropertyElements();

    // The battle begins with the input closed, and nothing in the preparation opens it.
    UserInputEnabled = false;
    RemoveEnemyTargetIndicators();
    _infoPanel->Hide();
    _comboText->Hide();
    // An announcement hides its title at its very end, so one that was cut short leaves the title
    // active for the next battle.
    for (const auto& title : {_waveTitle, _waveBossTitle, _specialTitlePanel, _familySpecialTitlePanel,
                              _levelPropertyTitlePanel, _warningTitlePanel}) {
        title->Owner().SetActive(false);
    }
}

// Creates the views up to the size of a full team once; later battles find them there and fill
// them anew.
void BattleViewController::PrepareHeroes() {
    constexpr int32_t TeamSize = 5;
    while (std::ssize(_heroes) < TeamSize)
        _heroes.emplace_back(Templates().Hero->Instantiate<Hero>(&_heroesLayoutGroup->Owner()));

    const LogicConfiguration& config = _activity->Logic().Config();
    _heroesCount = static_cast<int32_t>(_activity->Heroes().size());
    // Runs over all the places and not just the heroes. After a team of 5, a team of 3 has to hide
    // the views 3 and 4.
    for (int32_t i = 0; i < TeamSize; i++) {
        Hero& view = *_heroes[i];
        if (i < _heroesCount) {
            const HeroInstance& hero = *_activity->Heroes()[i];
            view.Init(ClientConfig().GetHeroPortrait(hero.IdConfig()), hero, ClientConfig(), *config.Battle,
                      *config.Costumes, _gridElementSize.x, false, _activity->IsFirstTurn());
            view.OnCancelLongPress = [this] { HideCharacterInfo(); };
        }
        view.Owner().SetActive(i < _heroesCount);
        // Moving the views to the end one after another restores the team's order, whatever order
        // they were last drawn in.
        view.Owner().SetAsLastSibling();
    }
    // OnEnabled switched it off after the last rebuild; the new team needs it to be placed.
    _heroesLayoutGroup->SetEnabled(true);
}

void BattleViewController::PrepareItems() {
    _itemIdToItemUi.Clear();
    _selectedItemId.clear();
    // Stands before the early return, so that a battle without items does not show those of the
    // last one.
    for (const Handle<BattleItem>& slot : _items) slot->ShowAsEmpty();
    _itemsPanel->SetActive(_activity->HasItems() && !_activity->IsOnboardingTutorialActive());
    if (!_activity->HasItems()) return;

    const ItemsClientConfiguration& pictures = _activity->ConfigurationManager().ItemsConfiguration();
    for (const auto& [id, item] : _activity->Items()) {
        // The number of items entered so far is the next free slot: 0 for the first, 1 for the
        // second. The entry is therefore added after this line, and there has to be a slot for
        // each item.
        const Handle<BattleItem> slot = At(_items, _itemIdToItemUi.Count());
        slot->Init(id, pictures.GetImage(id), item->Amount,
                   [this](const std::string& itemId) { OnSelectItem(itemId); });
        _itemIdToItemUi.Add(id, slot);
    }
}

// The opponent comes from a raid or from an alliance war; in other battles it stays empty, the
// panel is hidden and its texts are blanked.
void BattleViewController::PrepareOpponent() {
    std::optional<BattleActivity::AllianceLink::WarOpponent> opponent;
    // Names are written by players, and markup in them would otherwise format the label. A raided
    // player without an alliance gets an empty name there.
    if (const OpponentData* raided = _activity->CurrentPvpOpponent())
        opponent = {DisableMarkup(raided->Name), DisableMarkup(raided->Alliance ? raided->Alliance->Name : "")};
    if (_activity->TypeOfBattle() == BattleType::AllianceWar) opponent = _activity->WarOpponent();

    _pvpOverlay->Init(DisableMarkup(_activity->CurrentProgress().Profile->Name), opponent ? opponent->Name : "");
    _pvpEnemyInfo->SetActive(opponent.has_value());
    _pvpEnemyName->SetText(opponent ? opponent->Name : "");
    _pvpEnemyAlliance->SetText(opponent ? opponent->AllianceName : "");
    _pvpEnemyRemains->SetActive(false);
    // UpdateDamageMultiplier takes a hidden panel as the sign that the tie-breaker is still to be
    // announced, so this also readies the announcement for the new battle.
    _tieBreakerInfo->SetActive(false);
}

void BattleViewController::PrepareButtons() {
    const bool shown = !_activity->BattleButtonsHidden();
    _fleeButton->Owner().SetActive(shown);
    _fleeButton->SetInteractable(true);
    _autoplayButton->Owner().SetActive(shown && !_activity->IsPvPBattle());
    // The last seconds of a timed battle may have locked it.
    _autoplayButton->SetInteractable(true);
    // Starts without autoplay and returns the device to its own sleep setting, even if the last
    // battle ended with autoplay on.
    SetAutoplay(false);
    _showElementsStrengths = _activity->ShowElementsHelper();
    _elementsHelper->Owner().SetActive(_showElementsStrengths);
}

// So that a turn takes its effects from pools and builds none.
void BattleViewController::CreatePools() {
    const BattleAnimations& effects = Animations();
    const BattleTemplates& templates = Templates();
    // Makes one pool of the given size for each template in the list and passes over those that
    // are not set, so an effect may be missing from the configuration.
    const auto create = [](int32_t size, std::initializer_list<TemplateRef> pooled) {
        for (const TemplateRef& one : pooled) {
            if (one) PoolManager::CreatePool(one->Root(), size);
        }
    };
    create(1, {effects.EnemyNormalAttack,
               effects.EnemyMeleeAttack,
               effects.EnemyBossAttack,
               effects.HeroHitBack,
               effects.HeroHitFatallyFront,
               effects.HeroHitFront,
               effects.HeroBossHitFront,
               effects.HeroFlashBack,
               effects.HeroFlashFront,
               effects.BasicMinionAttack,
               effects.BasicFiendAttack,
               effects.Match5Shock,
               effects.Match4Smoke,
               effects.Match4VerticalShock,
               effects.Match4HorizontalShock,
               effects.TargetPracticeVerticalShock,
               effects.HeroPrepareToCastSpecial,
               effects.BasicFriendlyEffect,
               effects.HeroMuzzleFlash,
               effects.EnemyMuzzleFlash,
               effects.EnemyPrepareToCastSpecial});
    create(3, {templates.EnemyLoot});
    create(4, {effects.Match4Flame});
    create(5, {_assassinBadgeParticlesTemplate});
    create(10, {effects.BasicAttackCheap, effects.MatchedElement, templates.Projectile, templates.WeaponTrail,
                templates.ManaParticles, templates.ManaParticlesScatter, _resourcesParticlesTemplate});
    create(12, {effects.Match5Lighting});
    create(15, {templates.ManaParticlesSmall});
    create(BattleLogic::TotalElements + 1, {templates.GridElement});
    // Relies on Prepare having filled the list just before.
    for (const auto& [type, look] : _levelPropertyDatas) create(1, {look->MatchAnimation});
}

// ---- after it ----

void BattleViewController::Clean() {
    // Without a battle prepared there is nothing to take down.
    if (!_activity) return;
    // The tasks go first: one that was still running could reach for tiles or enemies removed
    // below.
    for (const TaskTag& tag : {_battleInitGridTag, _autoplayStartTag, _fireWeaponsTag, _battleActionTag, _heroActionTag,
                               _enemyActionTag, _enemyDeathTag}) {
        TaskManager::KillAllWithTag(tag);
    }
    CleanupActiveAnimations();
    HideHeraldSelectorsIfNeeded();
    if (_skipButton) _skipButton->Owner().Destroy();
    for (int32_t x = 0; x < BattleLogic::Columns; x++) {
        for (int32_t y = 0; y < BattleLogic::Rows; y++) RemoveTile({x, y});
    }
    // Has to come before the children are destroyed, or pooled objects lying in the grid or the
    // weapons panel would be lost with them.
    ReparentPooledObjects();
    _elementsGrid->DestroyChildren();
    _weaponsPanel->DestroyChildren();
    CleanEnemies();
    // The hero views stay for the next battle and merely let go of this one; the hidden ones are
    // included.
    for (const Handle<Hero>& hero : _heroes) hero->Forget();
    _backgroundController->Clean();
}

void BattleViewController::ReparentPooledObjects() {
    // Empties the member before the loop, which then walks a list of its own that nothing called
    // from it can change.
    for (const Handle<engine::Component>& pooled : std::exchange(_pooledObjects, {})) {
        // A handle whose object is already gone is skipped.
        if (pooled) PoolManager::ReparentToPool(pooled.Get());
    }
}

// Autoplay must not play on while the screen is suspended. A first move that is still waiting is
// cancelled, and the turn goes back to the player.
void BattleViewController::OnSuspend() { StopAutoplay(); }

}  // namespace morvik

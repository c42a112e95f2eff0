/*
 * Shows a level before its battle: place, rules, enemies, possible loot and background, with a
 * button that leads on to the choice of a team. The activity keeps only the level's id and looks
 * up configuration and difficulty afresh on each call; the view turns the result into texts,
 * pictures and buttons. Prepare creates the view, Enter fills it and Leave clears its enemies, so
 * each visit shows the current rules. Enemy figures and background art may arrive after the view
 * is filled, and are checked on arrival.
 */
#include "screens/map/level/level_info.h"

#include <algorithm>

#include "client/content/bundles/bundled_backgrounds.h"
#include "client/content/localisation/language_keys.h"
#include "client/content/story/story_step.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/ui_tools.h"
#include "client/services/user_settings.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/hud/last_picture.h"
#include "screens/map/level/enemy_row.h"
#include "screens/map/map_activity.h"
#include "screens/map/openers.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

// ---- the screen ----

COMPONENT_FIELDS(LevelInfoActivity) = {};

void StartLevelInfoActivity(ActivityManager& screens, const LevelId& levelId) {
    LevelInfoActivity& screen = screens.Screen<LevelInfoActivity>();
    CoverUntilArtIsThere(screens);  // its enemies and their street
    screens.PushActivity(screen, [&] { screen.Prepare(levelId); });
}

// Only the id is noted here; the view is filled on Enter, when the difficulty is looked up as
// well.
void LevelInfoActivity::Prepare(const LevelId& levelId) {
    InstantiateView(_view);
    _levelId = levelId;
}

void LevelInfoActivity::Enter() {
    Fill();
    Activity::Enter();
    TutorialTracker& tracker = TutorialTracker::Get();
    // Started only when a property is on show, because its step points at that property's info
    // button.
    if (IsLevelPropertyShown() && tracker.CanStart(TutorialType::Season2StageProperties))
        tracker.StartSeason2StagePropertiesTutorial();
}

void LevelInfoActivity::Fill() {
    // The province is taken from the resolved level and not from _levelId, since the id's province
    // can differ with the difficulty.
    _view->Prepare(*this, Config().Map->GetProvinceConfiguration(Level().Id.ProvinceId), Level());
}

// Nothing of the old rules is held in the activity, so clearing and filling again is enough;
// Config fetches the current ones.
void LevelInfoActivity::TakeNewRules() {
    _view->Clean();
    Fill();
}

void LevelInfoActivity::CheckTutorials() {
    using Steps = TutorialSteps;
    // Screens that are not active must not touch the input lock, which belongs to the whole
    // manager.
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tracker = TutorialTracker::Get();
    // With no step running the input is released; without this a lock from an earlier step could
    // stay.
    if (!tracker.ActiveStep()) return Manager().AllowUserInput();
    if (tracker.IsAt(Steps::Season2StageProperties))
        return tracker.ForceStepTap(_view->LevelPropertyInfoButton(), ArrowPosition::Down, tracker.ActiveStepText(),
                                    engine::Alignment::LowerCenter);

    // These steps all lead through the same button. At a step that is not listed the input stays
    // as it is.
    for (const std::string_view step : {Steps::Battle14Info, Steps::Battle15Info, Steps::WeaponsOpenTeamEdit,
                                        Steps::NewHeroStartTeamEdit, Steps::StartTeamEdit}) {
        if (tracker.IsAt(step))
            Manager().ForceUserInput(_view->ContinueButton(), tracker.StepCompleter(), ArrowPosition::Up, {},
                                     engine::Alignment::MiddleCenter, true, false);
    }
}

void LevelInfoActivity::Leave() {
    Activity::Leave();
    _view->Clean();
}

void LevelInfoActivity::Continue() {
    // Copied with its resolved difficulty, because the action may run after a story has been
    // shown. Story and team choice then speak of the same level even if the setting changes
    // meanwhile.
    const LevelId levelId = Level().Id;
    ShowSeasonStoryIfNeededAndContinue(Manager(), levelId, SeasonStoryTrigger::BeforeTeamEdit, [this, levelId] {
        StartTeamEditingActivity(Manager(), TeamEditType::PveBattlePreparation, levelId);
    });
}

const LogicConfiguration& LevelInfoActivity::Config() { return *Manager().ProgressManager().CurrentProgress().Config; }
const LevelConfiguration& LevelInfoActivity::Level() {
    // The difficulty in the stored id does not count; it is replaced by the one the player may use
    // here.
    return Config().Map->GetLevelConfiguration(_levelId.WithDifficulty(LevelDifficultyMode()));
}

// The player's map state is asked only about levels that have a hard mode at all.
bool LevelInfoActivity::IsHardModeUnlocked() {
    return Config().Map->HasHardMode(_levelId) && Manager().ProgressManager().CurrentProgress().Map->IsLevelUnlocked(
                                                      _levelId.WithDifficulty(morvik::LevelDifficultyMode::Hard));
}

// A level without unlocked hard mode falls back to normal, and the player's setting is left
// untouched. Inside this class the plain name means this method, so the enum needs its namespace
// in front.
LevelDifficultyMode LevelInfoActivity::LevelDifficultyMode() {
    return IsHardModeUnlocked() ? UserSettings::Settings().ActiveLevelDifficultyMode
                                : morvik::LevelDifficultyMode::Normal;
}

bool LevelInfoActivity::IsLevelPropertyShown() {
    // One property meant for this screen is enough; a level without properties gives false.
    return std::ranges::any_of(Level().PropertyIds(), [&](const std::string& id) {
        return Config().Battle->LevelProperties.Item(id)->ShowRulesAs == LevelPropertyRulesLocation::LevelInfo;
    });
}

bool LevelInfoActivity::IsBossChallenge() {
    MapActivity& map = Manager().Screen<MapActivity>();
    return map.HasHeroBoss(Level().Id) || map.HasBigBoss(Level().Id);
}

bool LevelInfoActivity::IsFoughtForNothing() {
    const TutorialTracker& tracker = TutorialTracker::Get();
    const int32_t active = tracker.CurrentOnboardingStepIndex();
    // A negative index means that no onboarding step is active; it must not reach the iterator
    // arithmetic below.
    if (active < 0) return false;
    const std::vector<StoryStep>& steps = tracker.GetCurrentTutorialSteps();
    // The first battle from the active step on decides. If a story step is followed by an
    // OnBoardingBattle and then a PveBattle, the answer is true; with the two battles swapped it
    // is false.
    const auto battle = std::find_if(steps.begin() + active, steps.end(), [](const StoryStep& step) {
        return step.Type == StoryStepType::OnBoardingBattle || step.Type == StoryStepType::PveBattle;
    });
    return battle != steps.end() && battle->Type == StoryStepType::OnBoardingBattle;
}

void LevelInfoActivity::ShowLevelDifficultyInfo(engine::Transform& target) {
    Manager().ShowInformationBox("levelinfo.difficulty.info.title", "levelinfo.difficulty.info.description", target);
}

// The index counts within the level's PropertyIds, and at() throws if it is out of range. The view
// passes 0.
void LevelInfoActivity::ShowLevelPropertyInfo(engine::Transform& target, int32_t propertyIndex) {
    ShowStagePropertyInformationBox(Manager(), target,
                                    *Config().Battle->LevelProperties.Item(Level().PropertyIds().at(propertyIndex)));
}

// ---- its view ----

COMPONENT_FIELDS(LevelInfoViewController) = {
    FIELD(_activityLayout),
    FIELD(_continueButton),
    FIELD(_previewPicture),
    FIELD(_sky),
    FIELD(_ground),
    FIELD(_fog),
    FIELD(_levelPropertyIcon),
    FIELD(_levelText),
    FIELD(_bossIndicator),
    FIELD(_locationText),
    FIELD(_provinceText),
    FIELD(_levelPropertyText),
    FIELD(_levelPropertyInfoButton),
    FIELD(_levelPropertyContainer),
    FIELD(_enemiesParent),
    FIELD(_street),
    FIELD(_hardModeTitle),
    FIELD(_prohibitedElementContainer),
    FIELD(_prohibitedElementButton),
    FIELD(_enemyPortraitTemplate),
    FIELD(_loot),
    FIELD(_items),
};

void LevelInfoViewController::Prepare(LevelInfoActivity& activity, const ProvinceConfiguration& province,
                                      const LevelConfiguration& level) {
    // Set before anything else, because the Show methods and the button actions below go through
    // it.
    _activity = activity;
    _activityLayout->SetCloseButtonAction([&activity] { activity.Close(); });
    _continueButton->OnClick = [&activity] { activity.Continue(); };
    ShowTexts(level.Id);
    ShowRules(province, level);
    ShowEnemyRow(*_enemiesParent, MaximumAllowedWidth, *_enemyPortraitTemplate, level,
                 activity.Manager().Configurations());
    ShowLastWave(*_street, level, *activity.Config().Battle);
    ShowLoot(province);
    ShowBackground(level.BattlegroundId);
}

engine::Transform& LevelInfoViewController::ContinueButton() const { return _continueButton->Transform(); }
engine::Transform& LevelInfoViewController::LevelPropertyInfoButton() const {
    return _levelPropertyInfoButton->Transform();
}

void LevelInfoViewController::ShowTexts(const LevelId& levelId) {
    // The name is looked up under the province of normal difficulty, so a hard level carries the
    // same name; the number below uses the id as it is.
    _locationText->SetKey(Language::GetProvinceNameKey(levelId.WithDifficulty(LevelDifficultyMode::Normal).ProvinceId));
    _provinceText->SetKey("map.province.number", _activity->Config().Map->GetProvinceIndex(levelId.ProvinceId) + 1);
    // Indices count from 0 and players from 1: index 0 is shown as 1.
    _levelText->SetKey("levelname", levelId.Index + 1);
    _bossIndicator->SetKey(levelId.GetSeason() == MapSeasons::Season2 ? "level.hero_boss" : "level.boss");
    // The whole parent is switched, so whatever surrounds the text disappears with it.
    _bossIndicator->Owner().Parent()->SetActive(_activity->IsBossChallenge());
}

void LevelInfoViewController::ShowRules(const ProvinceConfiguration& province, const LevelConfiguration& level) {
    const BattleClientConfiguration& looks = _activity->Manager().Configurations().BattleClientConfiguration();
    _levelPropertyContainer->SetActive(_activity->IsLevelPropertyShown());
    if (_levelPropertyContainer->Active()) {
        // The container is active only if some property was found, so the list has a first entry.
        _levelPropertyIcon->SetSprite(looks.GetLevelPropertyIcon(level.PropertyIds()[0]));
        _levelPropertyText->SetKey(Language::GetLevelPropertyTitleKey(level.PropertyIds()[0]));
        _levelPropertyInfoButton->OnClick = [this] {
            _activity->ShowLevelPropertyInfo(_levelPropertyInfoButton->Transform(), 0);
        };
    }

    const bool hard = level.Id.GetDifficulty() == LevelDifficultyMode::Hard;
    _hardModeTitle->Owner().SetActive(hard);
    _hardModeTitle->OnClick = [this] { _activity->ShowLevelDifficultyInfo(_hardModeTitle->Transform()); };
    // An element is prohibited only in hard mode, even if the province names one.
    _prohibitedElementContainer->SetActive(hard && province.ProhibitedElement != ElementType::None);
    // The common parent is shown as long as at least one of the two has something to say.
    _levelPropertyContainer->Parent()->SetActive(_levelPropertyContainer->Active() ||
                                                 _prohibitedElementContainer->Active());
    if (!_prohibitedElementContainer->Active()) return;
    _prohibitedElementButton->ButtonImage()->SetSprite(looks.GetElementHerald(province.ProhibitedElement));
    _prohibitedElementButton->OnClick = [this] {
        _activity->Manager().Screen<MapActivity>().ShowProhibitedElementInfo(_prohibitedElementButton->Transform());
    };
}

void LevelInfoViewController::ShowLoot(const ProvinceConfiguration& province) {
    // No loot is promised when the onboarding puts a battle of its own here.
    _loot->SetActive(!_activity->IsFoughtForNothing());
    if (!_loot->Active()) return;
    const InventoryConfiguration& inventory = *_activity->Config().Inventory;
    std::vector<std::string> loot;
    // The weights are indexed by rarity, counted from first. A crafting item of rarity 3 reads
    // weights[2], a weapon part of rarity 0 reads weights[0]. A rarity outside the table makes
    // at() throw.
    const auto add = [&](const std::vector<std::string>& items, const std::vector<int32_t>& weights, int32_t first) {
        std::ranges::copy_if(items, std::back_inserter(loot), [&](const std::string& id) {
            return weights.at(inventory.GetItem(id).Rarity - first) > 0;  // others never drop here
        });
    };
    add(province.RewardCraftingItems, province.CraftingRarityWeights, 1);
    add(province.RewardAscensionItems, province.AscensionRarityWeights, 1);
    add(province.RewardWeaponPartItems, province.WeaponPartRarityWeights, 0);
    // Mixed only when there are more items than slots, so that chance decides which are left out.
    // Otherwise the order stays crafting, ascension, weapon parts.
    if (loot.size() > _items.size()) loot = UiTools::Randomize(std::move(loot));

    for (size_t i = 0; i < _items.size(); i++) {
        ItemCountUi& slot = *_items[i];
        slot.Owner().SetActive(i < loot.size());
        // Slots beyond the loot have just been hidden and keep their old content.
        if (i >= loot.size()) continue;
        // The lottery token is shown with rarity 0, whatever the inventory says.
        slot.InitItem(loot[i], 0, loot[i] == province.LotteryTokenReward ? 0 : inventory.GetItem(loot[i]).Rarity);
        // The id is copied because loot ends with this method; the slot is a widget of the view
        // and may be held by reference.
        slot.OnClick = [this, &slot, id = loot[i]] {
            ActivityManager& manager = _activity->Manager();
            CommonUtils::ShowItemTooltip(id, manager.Configurations(), manager, _activity->IsHardModeUnlocked(),
                                         slot.Transform());
        };
    }
}

void LevelInfoViewController::ShowBackground(const std::string& battlegroundId) {
    // Noted before the request, since the answer is compared with it.
    _battlegroundId = battlegroundId;
    _backgroundController.Clean();
    const auto background =
        _activity->Manager().Configurations().BattleClientConfiguration().GetBackground(battlegroundId);
    for (engine::Image* bank : _fog->GetAllInDescendants<engine::Image>()) bank->SetColor(background->FogColor);
    // Sky and ground have no small version and stay off until the art is there; the preview fills
    // in with the low resolution sprite, if there is one.
    _sky->SetEnabled(false);
    _ground->SetEnabled(false);
    _previewPicture->SetSprite(background->LowResSprite);
    _previewPicture->SetEnabled(background->LowResSprite != nullptr);
    BundledBackgroundData::GetAsync(battlegroundId, [self = engine::Handle<LevelInfoViewController>(this),
                                                     battlegroundId, background](const auto& art) {
        // The view may be gone by now, or may show another battleground; late art must not replace
        // the newer picture.
        if (!self || self->_battlegroundId != battlegroundId) return;
        self->_previewPicture->SetSprite(art->Skyline);
        // Needed when there was no low resolution sprite and the picture was turned off above.
        self->_previewPicture->SetEnabled(true);
        self->_sky->SetSprite(art->SkylineTop);
        self->_sky->SetEnabled(true);
        self->_ground->SetSprite(art->Ground);
        self->_ground->SetEnabled(true);
        // Entering twice at the same battleground can bring two answers that both pass the check;
        // the second must clear what the first set up.
        self->_backgroundController.Clean();
        self->_backgroundController.Setup(*background, self->_previewPicture->Owner(), ForegroundOffset);
    });
}

}  // namespace morvik

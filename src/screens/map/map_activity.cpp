/*
 * Runs the campaign map screen: it readies the view for a season and difficulty, reacts to the
 * battle the player returns from, and turns taps on levels into the right next screen. Prepare()
 * stores the battle result, and Enter() schedules the follow-ups that read it, such as the full
 * storage notice or the defeat hint. StartBattleActivity() sends a tap through tutorials, outposts
 * and stories before the level info opens. The remaining methods answer the view's questions about
 * levels from the rules, or show dialogs on its behalf.
 */
#include "screens/map/map_activity.h"

#include <algorithm>
#include <utility>

#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/debug_manager.h"
#include "client/services/user_settings.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/heroes/openers.h"
#include "screens/hud/overlay_controller.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/openers.h"
#include "screens/map/view/map_view_controller.h"
#include "screens/options/rating/rate_us_activity.h"
#include "screens/summons/openers.h"
#include "screens/tutorial/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(MapActivity) = {};

const GameProgress& MapActivity::Progress() { return Manager().ProgressManager().CurrentProgress(); }
const LogicConfiguration& MapActivity::Config() { return *Progress().Config; }
const BattleClientConfiguration& MapActivity::BattleClientConfig() {
    return Manager().Configurations().BattleClientConfiguration();
}

// ---- coming and going ----

void MapActivity::Prepare(MapSeasons season, LevelDifficultyMode difficulty,
                          std::shared_ptr<const BattleResult> battleResult, bool fledFromBattle) {
    InstantiateView(_view);
    // _resetToCurrentProvince starts as true and is cleared in Enter(), so the first showing goes
    // to the current province, and later ones do so after ResetToCurrentProvince() has been
    // called.
    _view->Prepare(*this, MapClientConfiguration::Of(season, difficulty, Progress().Config), _resetToCurrentProvince,
                   ShouldSwitchToWorldAfterBattle(battleResult.get()));
    _battleResult = std::move(battleResult);
    _fledFromBattle = fledFromBattle;
}

// The hard mode may have been looked at in the other season, and be closed in this one.
bool MapActivity::ChooseMap(MapSeasons& season, LevelDifficultyMode& difficulty) {
    const MapConfiguration& rules = *Config().Map;
    // The season is settled before the difficulty, because hard mode is open or closed for a given
    // season. A wish for season 2 on hard with season 2 disabled becomes season 1, and hard then
    // stays if it is open there.
    if (!rules.Season2Enabled) season = MapSeasons::Season1;
    if (!rules.IsHardModeOpen(*Progress().Map, season)) difficulty = LevelDifficultyMode::Normal;
    SettingsObject& settings = UserSettings::Settings();
    // Has to be worked out before the two assignments below overwrite the old choice.
    const bool isAnother = season != settings.ActiveMapSeason || difficulty != settings.ActiveLevelDifficultyMode;
    settings.ActiveMapSeason = season;
    settings.ActiveLevelDifficultyMode = difficulty;
    return isAnother;
}

// After the last level of a province that another one follows.
bool MapActivity::ShouldSwitchToWorldAfterBattle(const BattleResult* result) {
    const MapConfiguration& map = *Config().Map;
    // A battle without a level, or with one that the map does not list, ends here, before the
    // lookups below that need a known level.
    if (!result || !result->IsVictory || !result->LevelId || !map.AllLevels.ContainsKey(*result->LevelId)) return false;
    const LevelId& won = *result->LevelId;
    const MapConfiguration::LevelList& levels = map.Levels(map.GetSeasonFromLevelId(won), won.GetDifficulty());
    // The position after the won level in its season's list for that difficulty. With 20 levels,
    // winning index 19 gives 20, which is past the end, so there is no switch. Winning index 9
    // gives 10, and the switch happens if level 10 belongs to another province.
    const size_t next = map.GetLevelConfiguration(won).SeasonIndex + 1;
    return next < levels.size() && levels[next]->Id.ProvinceId != won.ProvinceId;
}

void MapActivity::Enter() {
    _resetToCurrentProvince = false;
    Activity::Enter();
    if (!Manager().IsTutorialRunning()) _view->BringChestIntoView();
    StartSeason2TutorialIfNeeded();
    _ratingPrompt = RateUsActivity::ListenForPrompt(Manager());
    if (_battleResult && _battleResult->IsVictory) {
        BehaviourExtension::ExecuteDelayedAction(*this, [this] { RateUsActivity::PromptIfDue(Manager()); });
    }
    // Delayed, so ReturnFromBattle() checks again when it runs that the screen is still active and
    // popups are allowed.
    if (_battleResult) BehaviourExtension::ExecuteDelayedAction(*this, [this] { ReturnFromBattle(); });
}

void MapActivity::Resume() {
    // Reads and clears the flag in one step, so a request to refresh leads to one rebuild and not
    // to another at the next resume.
    if (std::exchange(RefreshViewOnResume, false)) _view->Rebuild();
}

void MapActivity::Leave() {
    _ratingPrompt.Cancel();
    Activity::Leave();
    _view->DestroyUnlockedProvincesMask();
}

void MapActivity::ReturnFromBattle() {
    if (!_battleResult || Status != ActivityStatus::Active || !Manager().ArePopupsAllowed()) return;
    if (_battleResult->IsVictory) {
        for (const ResourceType type : {ResourceType::Iron, ResourceType::Food, ResourceType::Recruits}) {
            // Ends at the first full storage whose dialog really opens, so at most one appears. If
            // iron is full but its dialog reports false, food is tried next.
            if (Progress().Base->IsStorageFull(type) && ShowOutOfStorageDialog(Manager(), type)) return;
        }
    } else if (_battleResult->TypeOfBattle() == BattleType::PvE && !_fledFromBattle) {
        // Reached after a lost PvE battle that the player did not flee from.
        ShowDefeatHint();
    }
}

void MapActivity::ShowDefeatHint() {
    ActivityManager& manager = Manager();
    ActivityManager::Buttons buttons;
    buttons.emplace_back("map.defeathint.getheroes",
                         manager.CloseThen([&manager] { StartSummonSelectionActivity(manager); }));
    buttons.emplace_back("map.defeathint.upgradeheroes",
                         manager.CloseThen([&manager] { StartRosterActivity(manager, TabType::RosterHeroes); }));
    manager.ShowSimpleDialog("Defeat Hint", "map.defeathint.title", "map.defeathint.message", DialogType::Normal,
                             buttons);
}

bool MapActivity::HandleBackAction() {
    // Back goes one level up: from a province to the world view, and from the world view to the
    // base. The result is true in both cases, as the action has been dealt with here.
    _view->ShowingWorld() ? Manager().OverlayController().SwitchToBaseWithAnimation(true) : _view->ShowWorldView(true);
    return true;
}

OverlayLayoutMode MapActivity::OverlayLayoutMode() const {
    // There is no view until Prepare() has run; until then the layout is that of the world.
    return !_view || _view->ShowingWorld() ? morvik::OverlayLayoutMode::MapWorld
                                           : morvik::OverlayLayoutMode::MapProvince;
}

void MapActivity::UpdateOverlay() {
    if (!_view || _view->ShowingWorld()) return Manager().SetOverlayLayout(OverlayLayoutMode());
    // Inside a province the overlay also receives an action that leads back to the world view.
    Manager().SetOverlayLayout(OverlayLayoutMode(), [this] { _view->ShowWorldView(true); });
}

// ---- the view's place ----

void MapActivity::ResetForTutorial() { _view->ResetForTutorial(); }
void MapActivity::OpenProvince(const LevelId& levelId) { _view->OpenProvince(levelId.ProvinceId); }

void MapActivity::AnimateMapSwipe(float duration, bool right) {
    if (_view) BehaviourExtension::StartTask(*this, _view->AnimateMapSwipe(duration, right));
}

// ---- taps ----

void MapActivity::StartBattleActivity(const LevelId& levelId) {
    const TutorialTracker& tracker = TutorialTracker::Get();
    // While the tutorial stands at either of these steps, a tap on a level opens nothing from
    // here.
    if (tracker.IsAt(TutorialSteps::MapSelectLevel) || tracker.IsAt(TutorialSteps::MapSelectLevel2)) return;
    // A tutorial that starts at this tap uses it up; the level itself does not open.
    if (StartTutorialIfNeeded(levelId)) return CheckTutorials();
    if (Config().Map->GetLevelConfiguration(levelId).IsOutpost()) return OpenOutpost(levelId);
    ActivityManager& manager = Manager();
    // The callbacks may run after a story, long after this call has returned, so they copy the
    // level id instead of keeping the reference.
    const auto showInfo = [&manager, levelId] { StartLevelInfoActivity(manager, levelId); };
    const auto tellStory = [&manager, levelId, showInfo] {
        ShowSeasonStoryIfNeededAndContinue(manager, levelId, SeasonStoryTrigger::OnLevelButtonClick, showInfo);
    };
    if (!HasHeroBoss(levelId) || manager.IsTutorialCompleted(SimpleTutorialType::FirstHeroBossBattle))
        return tellStory();
    // The boss story is followed by showInfo and not by tellStory, so it stands in for the season
    // story at this tap.
    TellOnceThen(SimpleTutorialType::FirstHeroBossBattle,
                 manager.Configurations().TutorialFlowConfiguration().FirstHeroBossBattleStep, levelId, showInfo);
}

void MapActivity::OpenOutpost(const LevelId& levelId) {
    ActivityManager& manager = Manager();
    // Without a watchtower the outpost stays closed, and the dialog offers the way to the base
    // instead.
    if (Progress().Base->HasWatchtower()) {
        return TellOnceThen(SimpleTutorialType::FirstOutpost,
                            manager.Configurations().TutorialFlowConfiguration().FirstOutpostStep, levelId,
                            [&manager, levelId] { StartOutpostActivity(manager, levelId); });
    }
    const ButtonInfo go("common.go", [&manager] { StartBaseActivityAndGoToWatchtower(manager, false); });
    manager.ShowSimpleDialog("RaidsUnavailable", "outpost.missingwatchtower.title", "outpost.missingwatchtower.message",
                             DialogType::Normal, {go});
}

// Shows a story step the first time and then goes on to open. A completed tutorial, or the debug
// switch that skips stories, calls open at once; with the switch the tutorial is not marked as
// completed.
void MapActivity::TellOnceThen(SimpleTutorialType tutorial, const StoryStep& step, const LevelId& levelId,
                               std::function<void()> open) {
    ActivityManager& manager = Manager();
    if (manager.IsTutorialCompleted(tutorial) || DebugManager::SkipStories) return open();
    const auto onTold = [this, tutorial, levelId, open] {
        // Marked before the map starts again, so that a later tap goes straight to open.
        Manager().ProgressManager().CompleteSimpleTutorial(tutorial);
        // Returns to the map in the season and difficulty of the tapped level, and hands open on
        // to it instead of calling it here.
        StartMapActivity(Manager(), Config().Map->GetSeasonFromLevelId(levelId), levelId.GetDifficulty(), _battleResult,
                         false, open);
    };
    ShowStoryScreen(manager, step, onTold, true);
}

void MapActivity::ShowCollectProvinceCompletionRewardsInfo(const std::string& provinceId) {
    ShowClaimProvinceCompletedRewardsDialog(
        Manager(), provinceId, Config().Map->GetProvinceConfiguration(provinceId).ProvinceCompletionRewards,
        [this, provinceId] { _view->HideAllProvinceRewardsCollectButtons(provinceId); },
        Progress().Map->CanClaimProvinceCompletionRewards(provinceId));
}

// Ranks gold 0, items 1 and everything else 2. Two items compare 1 < 1, which is false both ways,
// so they count as equal; sorting needs that, and <= would break it.
bool MapActivity::OrderProvinceCompletionRewardItems(const EntityIdWithAmount& a, const EntityIdWithAmount& b) {
    const auto rank = [](EntityType type) { return type == EntityType::Gold ? 0 : type == EntityType::Item ? 1 : 2; };
    return rank(a.Type) < rank(b.Type);
}

void MapActivity::ShowLightweightNotification(const std::string& key) { Manager().ShowLightweightNotification(key); }

void MapActivity::ShowProhibitedElementInfo(engine::Transform& target) {
    Manager().ShowInformationBox("teamedit.prohibited_element.title", "dialog.hardmode_info.element", target);
}

// ---- what a pin tells of its level ----

bool MapActivity::HasHeroBoss(const LevelId& levelId) { return Config().Map->HasHeroBoss(levelId, *Config().Battle); }

// One big boss among the level's boss definitions is enough; a level without bosses gives false.
bool MapActivity::HasBigBoss(const LevelId& levelId) {
    return std::ranges::any_of(
        Config().Map->GetLevelConfiguration(levelId).BossEnemyDefinitions(),
        [&](const auto& boss) { return Config().Battle->Enemies.Item(boss->Id)->Type == EnemyType::BigBoss; });
}

// An enemy counts as elite here if it has at least one special. Just the common enemies are looked
// at, so a boss with specials does not make the level count.
bool MapActivity::HasEliteEnemies(const LevelId& levelId) {
    return std::ranges::any_of(Config().Map->GetLevelConfiguration(levelId).CommonEnemyIds, [&](const std::string& id) {
        return !Config().Battle->Enemies.Item(id)->SpecialIds.empty();
    });
}

std::shared_ptr<engine::Sprite> MapActivity::GetSpecialStageIcon(const LevelId& levelId) {
    const std::vector<std::string>& ids = Config().Map->GetLevelConfiguration(levelId).PropertyIds();
    // The first property alone decides the icon, so the order of the ids matters for a level that
    // has several.
    return ids.empty() ? nullptr : BattleClientConfig().GetLevelPropertyIcon(ids[0]);
}

}  // namespace morvik

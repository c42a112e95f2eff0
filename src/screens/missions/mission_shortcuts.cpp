// From a mission to the place where it can be done.

#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/map/openers.h"
#include "screens/missions/missions_activity.h"
#include "screens/pvp/openers.h"
#include "screens/summons/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

// Goes to the building if the base has one, else opens construction on the first free slot. With
// neither, the player simply stays in the base. The checks sit in the callback because they need
// the base screen.
void GoToBuildingOrItsPlot(ActivityManager& manager, BuildingType type) {
    StartBaseActivity(manager, [&manager, type](BaseActivity& base) {
        if (!base.CurrentBase().GetBuildings(type, true).empty()) return base.GoToBuilding(type);
        const std::vector<std::string> slots = base.FindFreeSlotsForBuilding(type);
        if (!slots.empty()) StartConstructBuildingActivity(manager, slots.front());
    });
}

// A mission that tracks no map has the first one.
void GoToMissionsMap(MissionsActivity& screen, const ListedMission& mission) {
    const LevelId level = mission.CurrentLevel(screen.Progress());
    const auto levels = [&](bool completed) {
        return screen.Progress().Map->GetNumberOfLevelsInProvince(level.ProvinceId, completed,
                                                                  LevelDifficultyMode::Normal);
    };
    // The whole map opens only for a season mission on normal difficulty whose province gives the
    // same count with the completed flag on and off. The difficulty is tested first, as levels()
    // counts normal levels only. Everything else goes straight to the level's province.
    if (mission.TracksSeasonProgress && mission.TrackedLevelDifficulty == LevelDifficultyMode::Normal &&
        levels(true) == levels(false)) {
        return StartMapActivity(screen.Manager(), mission.TrackedSeason, mission.TrackedLevelDifficulty);
    }
    GoToProvince(screen.Manager(), level);
}

}  // namespace

// Picks what leads the player from a mission to the place for it, by its goal. Nothing opens here:
// the answer is an action to run later, or an empty one if the goal has no shortcut. The actions
// hold this screen or its manager by reference, so they must not outlive them.
MissionsActivity::Action MissionsActivity::GetMissionShortcutAction(const ListedMission& mission) {
    // A reference, so the lambdas that capture it by reference refer to the manager itself and not
    // to a local that has ended when they run.
    ActivityManager& open = Manager();
    // The mission is copied, since the caller's may be gone by the time the action runs.
    const Action toMap = [this, mission] { GoToMissionsMap(*this, mission); };
    const Action toWatchtower = [&open] { StartBaseActivityAndGoToWatchtower(open, false); };
    const auto toBuilding = [&open](BuildingType type) -> Action {
        return [&open, type] { GoToBuildingOrItsPlot(open, type); };
    };
    // Wraps an opener so that it is handed to this screen's Close instead of being called
    // directly. The roster, raids, titans and summons go this way.
    const auto inPlaceOfThis = [this](Action start) -> Action { return [this, start] { Close(start); }; };
    // The map entries that ListMissions puts on top have no definition, and the code below reads
    // it.
    if (!mission.Definition) return toMap;

    const std::string& subject = mission.Definition->GoalSubject;
    using enum MissionGoal;
    switch (mission.Definition->Goal) {
        case ConstructBuildings:
            // Only the watchtower is led to directly; for other buildings the base opens and the
            // player chooses the plot.
            return subject == NameOf(BuildingType::Watchtower) ? toWatchtower : [&open] { StartBaseActivity(open); };
        // A subject that names no known building falls back to the Stronghold.
        case UpgradeBuilding: return toBuilding(TryParseEnum<BuildingType>(subject).value_or(BuildingType::Stronghold));
        case CollectResource:
            // Any resource but food leads to the mine.
            return toBuilding(subject == NameOf(ResourceType::Food) ? BuildingType::Farm : BuildingType::Mine);
        case TrainHeroes: return toBuilding(BuildingType::TrainingCamp);
        case CraftBattleItems: return toBuilding(BuildingType::Forge);

        // These goals ignore the subject and share the way to the map, where GoToMissionsMap
        // chooses between the whole map and a province.
        case AccumulateResource:
        case UseBattleItems:
        case CollectItemsFromBattles:
        case PlayPveBattles:
        case WinPveBattles:
        case WinConsecutivePveBattles:
        case WinPveBattlesWithStageProperty:
        case KillPveEnemies:
        case KillEnemies:
        case KillSpecificPveEnemy:
        case CompleteSeason1Levels:
        case CompleteSeason2Levels:
        case CompleteSeason2HardModeLevels:
        case CompleteSeason1HardModeLevels: return toMap;
        case KillQuestPveEnemy: return [&open] { StartQuestActivity(open); };

        case LevelUpHero:
        case AscendHero: return inPlaceOfThis([&open] { StartRosterActivity(open, TabType::RosterHeroes); });
        case LevelUpWeapon:
        case AscendWeapon:
        case DisassembleWeapon: return inPlaceOfThis([&open] { StartRosterActivity(open, TabType::RosterWeapons); });
        case PlayPvpBattles:
        case WinPvpBattles:
        case WinConsecutivePvpBattles:
        case KillPvpEnemies:
            // Looked up when the action is made, not when it runs: without a watchtower the action
            // leads there instead of to the raids.
            if (!Progress().Base->HasWatchtower()) return toWatchtower;
            return inPlaceOfThis([&open] { StartRaidsActivity(open, TabType::RaidsClassic); });
        case PlayTitanBattles:
        case KillTitans: return inPlaceOfThis([&open] { open.StartAllianceActivity(TabType::AllianceTitans); });
        case UseSummons: return inPlaceOfThis([&open] { StartSummonSelectionActivity(open); });
        default: return {};
    }
}

// Offers a guided tutorial for two goals only, constructing buildings and disassembling weapons;
// others get an empty action. Both open the target screen first and start the tutorial from its
// callback, after a short delay.
MissionsActivity::Action MissionsActivity::GetMissionTutorialAction(const ListedMission& mission) {
    if (!mission.Definition) return {};
    ActivityManager& manager = Manager();
    // Later than the screen's own check of its tutorials, which frees the input.
    const auto soon = [](Activity& screen, Action action) {
        BehaviourExtension::ExecuteDelayedAction(screen, 0.1f, std::move(action));
    };
    if (mission.Definition->Goal == MissionGoal::ConstructBuildings) {
        return [&manager, soon] {
            // The callbacks capture soon by value because they may run after this function has
            // returned.
            StartBaseActivity(manager, [soon](BaseActivity& base) {
                soon(base, [&base] { base.TriggerBuildMoreBaseTutorialIfNeeded(true); });
            });
        };
    }
    // Needs a weapon to take apart and the first level, index 0, of the province that unlocks
    // weapons. Otherwise the tutorial would have nothing to show.
    const bool canDisassemble =
        Progress().Weapons->OwnedIdToWeaponDefinitions.Count() > 0 &&
        Progress().Map->IsLevelUnlocked(LevelId(Progress().Config->Map->WeaponsUnlockAtProvince, 0));
    if (mission.Definition->Goal != MissionGoal::DisassembleWeapon || !canDisassemble) return {};
    // The manager is captured on its own, so that opening the roster doesn't go through this
    // screen once it has been closed.
    return [this, &manager, soon] {
        Close();
        StartRosterActivity(manager, TabType::RosterHeroes, [soon](RosterActivity& roster) {
            soon(roster, [&roster] { roster.TriggerWeaponDisassemble2TutorialIfNeeded(true); });
        });
    };
}

void MissionsActivity::ShowMissionInformationDialog(const ListedMission& mission, Action action,
                                                    engine::Transform& anchor) {
    std::vector<ButtonInfo> buttons;
    // An empty action adds no button, so the box then only informs.
    if (action) buttons.emplace_back("common.showme", std::move(action));
    // Map shortcuts have to be told apart before the definition is read; their text is built from
    // the province's number and name instead.
    if (!mission.IsMapShortcut()) {
        return ShowFullInformationBox(Language::GetMissionNameKey(mission.Definition->Id),
                                      Language::GetMissionGoalDescriptionKey(*mission.Definition), anchor,
                                      VerticalPosition::Auto, buttons);
    }
    // Chooses the title only: any difficulty but Normal gets the hard mode one, while the
    // description is shared.
    const bool normal = mission.TrackedLevelDifficulty == LevelDifficultyMode::Normal;
    const TextKey province = Language::GetProvinceNameKey(mission.CurrentLevel(Progress()).ProvinceId);
    ShowFullInformationBox(
        normal ? "missions.mapshortcut.track" : "missions.mapshortcuthardmode.track",
        TextKey::Format("missions.goal.description.mapshortcut", mission.ProvinceNumber(Progress()), province), anchor,
        VerticalPosition::Auto, buttons);
}

}  // namespace morvik

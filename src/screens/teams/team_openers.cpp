/*
 * Turns each request for team editing into a TeamEditInputs and pushes the screen with it. The
 * public openers name only the fields their occasion has, so the others keep the defaults of the
 * struct, and all end in OpenTeamEditing. Objects that a caller passes by reference are copied
 * into the inputs, as the screen lives longer than the call. For replayed event quests the
 * elements of the enemies are looked up when the caller has none. The types that the screen is
 * built from are registered at the end.
 */
#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/map/quests/event_quest_level.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "screens/teams/widgets/team_dialogs.h"
#include "screens/teams/widgets/team_requirements_panel.h"
#include "screens/teams/widgets/team_selector.h"
#include "screens/teams/widgets/team_widgets.h"
#include "ui/presentation/resources/refill_item_dialog.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

// Preparation is handed over as a callback, so PushActivity decides when in the push it happens.
// The callback borrows the screen and the inputs by reference and moves the inputs out, so it may
// run only once and only before this function returns.
void OpenTeamEditing(ActivityManager& manager, TeamEditInputs inputs) {
    TeamEditingActivity& screen = manager.Screen<TeamEditingActivity>();
    manager.PushActivity(screen, [&] { screen.Prepare(std::move(inputs)); });
}

}  // namespace

void StartTeamEditingActivity(ActivityManager& screens, TeamEditType teamEditType,
                              const std::optional<LevelId>& levelId, int32_t initialTeamIndex,
                              int32_t initialMemberIndex) {
    // Whatever is not named here, such as the quest line id, keeps its default; the two indexes
    // may be -1.
    OpenTeamEditing(
        screens,
        {.Mode = teamEditType, .Level = levelId, .InitialTeam = initialTeamIndex, .InitialMember = initialMemberIndex});
}

void StartTeamEditingForQuestActivity(ActivityManager& screens, const LevelId& levelId, int32_t activeQuestLineId,
                                      TeamEditType teamEditType,
                                      std::optional<std::vector<ElementType>> eventElements) {
    // Null if the level belongs to no quest line. In that case the last used team is chosen below,
    // as for a line without requirements.
    const QuestLineConfiguration* line =
        screens.ProgressManager().CurrentProgress().Config->Quests->GetQuestLineConfiguration(levelId);
    // A line with requirements starts at team 0, since its team is stored apart and comes as a
    // list of one. The remembered index belongs to the main teams: a 3 from there would point past
    // the end of that list.
    OpenTeamEditing(screens, {.Mode = teamEditType,
                              .Level = levelId,
                              .ActiveQuestLineId = activeQuestLineId,
                              .InitialTeam = line && line->HasTeamRequirements() ? 0 : -1,
                              .EventElements = eventElements.value_or(std::vector<ElementType>())});
}

// An event quest differs from an ordinary one only in its mode; the choice of the first team is
// the same.
void StartTeamEditingForEventQuestActivity(ActivityManager& screens, const LevelId& levelId, int32_t activeQuestLineId,
                                           std::optional<std::vector<ElementType>> eventElements) {
    StartTeamEditingForQuestActivity(screens, levelId, activeQuestLineId, TeamEditType::EventBattlePreparation,
                                     std::move(eventElements));
}

void StartTeamEditingForReplayEventQuestActivity(ActivityManager& screens, const LevelId& levelId,
                                                 int32_t activeQuestLineId,
                                                 std::optional<std::vector<ElementType>> eventElements) {
    // Only a missing value starts the lookup. An empty vector counts as given and is passed on,
    // and if the lookup finds no quest either, the screen gets an empty list.
    StartTeamEditingForEventQuestActivity(
        screens, levelId, activeQuestLineId,
        eventElements ? eventElements : GetQuestLevelElementProperties(screens, levelId));
}

void StartTeamEditingForLegendsQuestActivity(ActivityManager& screens, const LevelId& levelId,
                                             int32_t activeQuestLineId,
                                             const std::optional<std::string>& recommendedTeamPower) {
    // No first team is named, so Prepare asks GetLastTeamUsed, which answers 0 for this mode. A
    // missing power becomes an empty text.
    OpenTeamEditing(screens, {.Mode = TeamEditType::LegendsQuestBattlePreparation,
                              .Level = levelId,
                              .ActiveQuestLineId = activeQuestLineId,
                              .RecommendedTeamPower = recommendedTeamPower.value_or("")});
}

// There is no level here, and the energy check for this mode looks at the titan energy instead.
void StartTeamEditingForTitanActivity(ActivityManager& screens, const std::string& titanId) {
    OpenTeamEditing(screens, {.Mode = TeamEditType::TitanBattlePreparation, .TitanId = titanId});
}

void StartTeamEditingForAllianceWarAttackActivity(
    ActivityManager& screens, const AllianceWarPlayer& enemy,
    std::function<void(const std::vector<TeamMemberDefinition>&)> onAttackTeamSelected) {
    // The enemy is copied into a shared object, so the caller's reference need not outlive this
    // call. The callback is moved along and stays in the inputs.
    OpenTeamEditing(screens, {.Mode = TeamEditType::AllianceWarAttackTeam,
                              .WarEnemy = std::make_shared<AllianceWarPlayer>(enemy),
                              .OnAttackTeamSelected = std::move(onAttackTeamSelected)});
}

void StartTeamEditingForHexMapAttackActivity(ActivityManager& screens, const HexMapPlayerState& player,
                                             bool inspectMode, bool fromCampsite,
                                             const IndexedDictionary<std::string, int32_t>& battleItemIds) {
    // Both the player's state and the battle items are copied, so later changes to the caller's
    // objects do not reach the open screen.
    OpenTeamEditing(screens, {.Mode = TeamEditType::HexMapAttackTeam,
                              .HexMapPlayer = std::make_shared<HexMapPlayerState>(player),
                              .HexMapInspectMode = inspectMode,
                              .HexMapCampsite = fromCampsite,
                              .HexMapBattleItems = battleItemIds});
}

// Finds the quest within its line by the level's id and collects one element for each special
// property of its enemies.
std::optional<std::vector<ElementType>> GetQuestLevelElementProperties(ActivityManager& screens,
                                                                       const LevelId& levelId) {
    const LogicConfiguration& config = *screens.ProgressManager().CurrentProgress().Config;
    const QuestLineConfiguration* line = config.Quests->GetQuestLineConfiguration(levelId);
    // An unknown line ends here, before its quests are read.
    if (!line) return {};
    const auto quest = std::ranges::find_if(
        line->Quests, [&](const QuestConfiguration& candidate) { return candidate.Level.Id == levelId; });
    // The line may be known without listing this level, which also gives no value. From here on
    // the result has a value, even if the list stays empty.
    if (quest == line->Quests.end()) return {};

    std::vector<ElementType> elements;
    // The order of the properties is kept and repeated elements are not merged, so two properties
    // of the same element give two entries.
    for (const auto& property : EventQuestLevel::GetEnemiesSpecialProperties(quest->Level, *config.Battle))
        elements.push_back(property.Element);
    return elements;
}

// Covers the components first, then the screen and its dialogs. OpenTeamEditing asks the manager
// for the very activity that is added to the screen table here.
void RegisterTeamTypes() {
    using engine::ComponentType;
    ComponentType::Register<HeroHealth>();
    ComponentType::Register<SelectedBattleItemUi>();
    ComponentType::Register<TeamEditingViewController>();
    ComponentType::Register<TeamMemberUi>();
    ComponentType::Register<TeamRequirements>();
    ComponentType::Register<TeamSelector>();
    ComponentType::Register<TeamSelectorItem>();
    ComponentType::Register<TeamStats>();

    ScreenTable::AddScreen<TeamEditingActivity>();
    ScreenTable::AddDialog<EquipWeaponDialog>();
    ScreenTable::AddDialog<RefillItemDialog>();
    ScreenTable::AddDialog<TeamNameChangeDialog>();
}

}  // namespace morvik

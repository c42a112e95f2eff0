#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "screens/teams/widgets/team_dialogs.h"
#include "screens/teams/widgets/team_requirements_panel.h"
#include "screens/teams/widgets/team_selector.h"
#include "screens/teams/widgets/team_widgets.h"
#include "ui/presentation/resources/refill_item_dialog.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "screens/map/quests/event_quest_level.h"

namespace morvik {

namespace {

void OpenTeamEditing(ActivityManager& manager, TeamEditInputs inputs) {
    TeamEditingActivity& screen = manager.Screen<TeamEditingActivity>();
    manager.PushActivity(screen, [&] { screen.Prepare(std::move(inputs)); });
}

}  // namespace

void ActivityManager::StartTeamEditingActivity(TeamEditType teamEditType, const std::optional<LevelId>& levelId,
                                               int32_t initialTeamIndex, int32_t initialMemberIndex) {
    OpenTeamEditing(
        *this,
        {.Mode = teamEditType, .Level = levelId, .InitialTeam = initialTeamIndex, .InitialMember = initialMemberIndex});
}

void ActivityManager::StartTeamEditingForQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                                       TeamEditType teamEditType, Elements eventElements) {
    const QuestLineConfiguration* line =
        ProgressManager().CurrentProgress().Config->Quests->GetQuestLineConfiguration(levelId);
    OpenTeamEditing(*this, {.Mode = teamEditType,
                            .Level = levelId,
                            .ActiveQuestLineId = activeQuestLineId,
                            .InitialTeam = line && line->HasTeamRequirements() ? 0 : -1,
                            .EventElements = eventElements.value_or(std::vector<ElementType>())});
}

void ActivityManager::StartTeamEditingForEventQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                                            Elements eventElements) {
    StartTeamEditingForQuestActivity(levelId, activeQuestLineId, TeamEditType::EventBattlePreparation,
                                     std::move(eventElements));
}

void ActivityManager::StartTeamEditingForReplayEventQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                                                  Elements eventElements) {
    StartTeamEditingForEventQuestActivity(levelId, activeQuestLineId,
                                          eventElements ? eventElements : GetQuestLevelElementProperties(levelId));
}

void ActivityManager::StartTeamEditingForLegendsQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                                              OptionalId recommendedTeamPower) {
    OpenTeamEditing(*this, {.Mode = TeamEditType::LegendsQuestBattlePreparation,
                            .Level = levelId,
                            .ActiveQuestLineId = activeQuestLineId,
                            .RecommendedTeamPower = recommendedTeamPower.value_or("")});
}

void ActivityManager::StartTeamEditingForTitanActivity(Id titanId) {
    OpenTeamEditing(*this, {.Mode = TeamEditType::TitanBattlePreparation, .TitanId = titanId});
}

void ActivityManager::StartTeamEditingForAllianceWarAttackActivity(
    const AllianceWarPlayer& enemy,
    std::function<void(const std::vector<TeamMemberDefinition>&)> onAttackTeamSelected) {
    OpenTeamEditing(*this, {.Mode = TeamEditType::AllianceWarAttackTeam,
                            .WarEnemy = std::make_shared<AllianceWarPlayer>(enemy),
                            .OnAttackTeamSelected = std::move(onAttackTeamSelected)});
}

void ActivityManager::StartTeamEditingForHexMapAttackActivity(
    const HexMapPlayerState& player, bool inspectMode, bool fromCampsite,
    const IndexedDictionary<std::string, int32_t>& battleItemIds) {
    OpenTeamEditing(*this, {.Mode = TeamEditType::HexMapAttackTeam,
                            .HexMapPlayer = std::make_shared<HexMapPlayerState>(player),
                            .HexMapInspectMode = inspectMode,
                            .HexMapCampsite = fromCampsite,
                            .HexMapBattleItems = battleItemIds});
}

ActivityManager::Elements ActivityManager::GetQuestLevelElementProperties(const LevelId& levelId) {
    const LogicConfiguration& config = *ProgressManager().CurrentProgress().Config;
    const QuestLineConfiguration* line = config.Quests->GetQuestLineConfiguration(levelId);
    if (!line) return {};
    const auto quest = std::ranges::find_if(
        line->Quests, [&](const QuestConfiguration& candidate) { return candidate.Level.Id == levelId; });
    if (quest == line->Quests.end()) return {};

    std::vector<ElementType> elements;
    for (const auto& property : EventQuestLevel::GetEnemiesSpecialProperties(quest->Level, *config.Battle)) elements.push_back(property.Element);
    return elements;
}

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

/*
 * Lets other screens open team editing without knowing its activity class: each StartTeamEditing
 * function takes what its occasion knows, such as a level, a titan id or an enemy player, and
 * pushes the screen on the given ActivityManager. The types of the rules are only declared ahead
 * here, so a caller needs their full headers only when it builds or reads such values.
 * GetQuestLevelElementProperties answers a question about a quest's enemies instead of opening
 * something. The last two functions concern dialogs, for a team's name and for a hero's weapon.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

template <class TK, class TV>
class IndexedDictionary;
enum class ElementType : int32_t;
enum class TeamEditType : int32_t;
class ActivityManager;
class AllianceWarPlayer;
class HexMapPlayerState;
class LevelId;
class TeamMemberDefinition;

// A negative team index means the last team used for this kind of battle, and a negative member
// index opens no member at once.
void StartTeamEditingActivity(ActivityManager& screens, TeamEditType teamEditType,
                              const std::optional<LevelId>& levelId, int32_t initialTeamIndex = -1,
                              int32_t initialMemberIndex = -1);
// Leaving out eventElements gives the screen an empty list; nothing is looked up in its place.
void StartTeamEditingForQuestActivity(ActivityManager& screens, const LevelId& levelId, int32_t activeQuestLineId,
                                      TeamEditType teamEditType,
                                      std::optional<std::vector<ElementType>> eventElements = {});
void StartTeamEditingForEventQuestActivity(ActivityManager& screens, const LevelId& levelId, int32_t activeQuestLineId,
                                           std::optional<std::vector<ElementType>> eventElements);
// Here leaving out eventElements makes the function look the elements up from the quest's enemies.
void StartTeamEditingForReplayEventQuestActivity(ActivityManager& screens, const LevelId& levelId,
                                                 int32_t activeQuestLineId,
                                                 std::optional<std::vector<ElementType>> eventElements = {});
void StartTeamEditingForLegendsQuestActivity(ActivityManager& screens, const LevelId& levelId,
                                             int32_t activeQuestLineId,
                                             const std::optional<std::string>& recommendedTeamPower);
void StartTeamEditingForTitanActivity(ActivityManager& screens, const std::string& titanId);
void StartTeamEditingForAllianceWarAttackActivity(
    ActivityManager& screens, const AllianceWarPlayer& enemy,
    std::function<void(const std::vector<TeamMemberDefinition>&)> onAttackTeamSelected);
void StartTeamEditingForHexMapAttackActivity(ActivityManager& screens, const HexMapPlayerState& player,
                                             bool inspectMode, bool fromCampsite,
                                             const IndexedDictionary<std::string, int32_t>& battleItemIds);
// No value means that the level belongs to no known quest; an empty vector means that the quest
// was found but its enemies have no special properties.
std::optional<std::vector<ElementType>> GetQuestLevelElementProperties(ActivityManager& screens,
                                                                       const LevelId& levelId);
void ShowTeamNameChangeDialog(ActivityManager& screens, const std::string& currentName, const std::string& teamId,
                              std::function<void(const std::string&)> onNameChanged, int32_t teamPower);
void ShowDialogEquipWeapon(ActivityManager& screens, const std::string& ownedHeroId, std::vector<ButtonInfo> buttons);

}  // namespace morvik

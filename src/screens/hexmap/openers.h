/*
 * Declares the functions that open the hex map's screens and dialogs on a given ActivityManager,
 * naming the game's types without including their headers.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

// The fixed underlying type makes the enum complete here, so it can be passed by value. It has to
// match the one in the enum's definition.
enum class TabType : int32_t;
class ActivityManager;
class HexCellState;
class HexMapActivity;
class HexMapGridItem;
class HexMapPlayerState;
class HexMapRewardsPendingOperation;
class HexMapState;
class HexMapViewController;
class PointsByPlayer;
class TextKey;

void StartHexMapResults(ActivityManager& screens, const HexMapRewardsPendingOperation& operation);
void StartHexMapActivity(ActivityManager& screens);
// The cell comes as a pointer, so unlike the player it can be left out with null. The callback and
// the button contents are taken by value, so the caller need not keep its own.
void StartHexMapPlayerInfoActivity(ActivityManager& screens, HexMapActivity& hexMapActivity, const TextKey& title,
                                   const HexMapPlayerState& player, const HexCellState* cell,
                                   std::function<void()> onButtonClick, ButtonStyle buttonStyle,
                                   bool ignoreButtonHighlight, std::vector<ButtonContent> buttonContents);
void ShowHexMapChestDialog(ActivityManager& screens, const std::string& titleKey, const std::string& blessingId);
void ShowInvestigationDialog(ActivityManager& screens, const std::string& titleKey, HexMapActivity& activity,
                             HexMapGridItem& cell, const HexCellState& cellState);
void ShowHexMapLeaderboard(ActivityManager& screens, HexMapActivity& activity, TabType contentTab);
void ShowHexMapAllianceInfoDialog(ActivityManager& screens, const std::vector<PointsByPlayer>& topEntries,
                                  const HexMapState& hexMapState, HexMapViewController& view);

}  // namespace morvik

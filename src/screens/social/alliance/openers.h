/*
 * Gives other screens a way to open alliance dialogs without including the dialog classes. Callers
 * pass the screen manager, the data to show and, where the dialog leads to a deed, a callback that
 * receives the player's answer.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "rules/common/text_key.h"

namespace morvik {

// With their underlying type fixed, these enums can be passed by value without their full
// definitions.
enum class AllianceInfoType : int32_t;
enum class AllianceRank : int32_t;
class ActivityManager;
class AllianceData;
class JoinAllianceAdvertDialog;
class PlayerInfo;

void ShowInspectAllianceDialog(ActivityManager& screens, int32_t allianceId, bool showWarEnergies = false,
                               bool isAlly = false);
void ShowAllianceConfirmationDialog(ActivityManager& screens, AllianceInfoType confirmType, AllianceRank rank,
                                    std::function<void()> onConfirmed, std::vector<TextArgument> arguments = {});
// A refused form comes back as it was filled in.
void ShowAllianceSettingsDialog(ActivityManager& screens, const AllianceData& alliance,
                                std::function<void(const AllianceData&)> onSave, const AllianceData* refused = nullptr);
void ShowAllianceRequestJoinDialog(ActivityManager& screens, const AllianceData& alliance,
                                   std::function<void(const std::string&)> onSendRequest);
void ShowSendPrivateMessageDialog(ActivityManager& screens, const PlayerInfo& playerInfo,
                                  std::function<void(const std::string&)> onSendRequest);
// Hands back the dialog, since its list of alliances is supplied through it after it has opened.
JoinAllianceAdvertDialog& ShowJoinAllianceAdvertDialog(ActivityManager& screens);
void ShowFeaturedMessageDialog(ActivityManager& screens, const AllianceData& alliance);

}  // namespace morvik

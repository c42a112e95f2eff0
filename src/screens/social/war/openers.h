/*
 * Declares the functions that open the war's screens and dialogs, so that callers need neither the
 * headers of those screens nor the full types.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace morvik {

class ActivityManager;
class AllianceMembershipSummary;
class AllianceWarClientState;
class AllianceWarPlayer;
class AllianceWarResultPendingOperation;
class TextKey;
class WarPointsByPlayer;

void StartAllianceWarResults(ActivityManager& screens, const AllianceWarResultPendingOperation& operation);
void StartAllianceWarMapActivity(ActivityManager& screens, bool fromBattle);
// The two ids are neighbours of one type, as are the two colours, so the compiler does not notice
// when they are swapped.
void StartWarPlayerInfoActivity(ActivityManager& screens, const AllianceWarPlayer& player,
                                const AllianceMembershipSummary& membership, bool isAlly, const std::string& flagId,
                                const std::string& symbolId, int32_t colorPrimary, int32_t colorSecondary);
// The order of topEntries is the ranking: the first is shown as number 1.
void ShowAllianceWarAttackHistoryDialog(ActivityManager& screens, const std::vector<WarPointsByPlayer>& topEntries,
                                        const AllianceWarClientState& warState);
void ShowAllianceWarInfoDialog(ActivityManager& screens, const TextKey& supportText);

}  // namespace morvik

/*
 * Declares functions that open the chat screen and its dialogs, with forward declarations in place
 * of the heavier headers.
 */
#pragma once

#include <cstdint>
#include <string>

namespace morvik {

// The underlying type is stated so that the enums can be passed by value here; it must match their
// definitions.
enum class ChatChannel : int32_t;
enum class MuteReason : int32_t;
class ActivityManager;
class ChatActivity;

void StartChatActivity(ActivityManager& screens, ChatChannel chatChannel);
void ShowBlockedPlayersDialog(ActivityManager& screens);
void ShowChatRoomPickerDialog(ActivityManager& screens);
void ShowChatHintDialog(ActivityManager& screens);
void ShowChatMutedDialog(ActivityManager& screens, MuteReason muteReason, bool globalOnly);
void ShowReportPlayerDialog(ActivityManager& screens, ChatActivity& chatActivity, const std::string& playerId,
                            const std::string& playerName, const std::string& message, int64_t messageTime);

}  // namespace morvik

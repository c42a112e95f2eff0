/*
 * Declares the functions through which other code shows ready-made dialogs on an ActivityManager,
 * without including the headers of the dialogs themselves.
 */
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/text_key.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

namespace engine {
class Sprite;
}

// Enums declared with their underlying type can be passed by value without their definition, which
// must name the same type, int32_t.
enum class AllianceInfoType : int32_t;
enum class MapSeasons : int32_t;
class ActivityManager;

void ShowAllianceInfoDialog(ActivityManager& screens, AllianceInfoType infoType,
                            std::vector<TextArgument> arguments = {});
// The button list is taken by value, so a caller can move its own in; left out, it is empty.
void ShowAllianceSimpleDialog(ActivityManager& screens, const TextKey& messageKey,
                              std::vector<ButtonInfo> buttons = {});
void ShowAllianceSimpleWideDialog(ActivityManager& screens, const TextKey& messageKey,
                                  std::vector<ButtonInfo> buttons = {});
void ShowChatSimpleDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& messageKey,
                          std::vector<ButtonInfo> buttons = {});
void ShowQuestsSimpleDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& messageKey,
                            std::vector<ButtonInfo> buttons = {});
void ShowRaidsSimpleDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& messageKey,
                           std::vector<ButtonInfo> buttons = {});
// A timer key left out is a temporary that lives until the call ends, so the function must copy it
// to keep it.
void ShowMapSwitchSimpleDialog(ActivityManager& screens, MapSeasons mapSeason, const TextKey& sneakPeekTimer = {});
void ShowPveEnergySimpleDialog(ActivityManager& screens, const std::string& trackingId,
                               std::vector<ButtonInfo> buttons = {});
void ShowAllianceEnergySimpleDialog(ActivityManager& screens, const std::string& trackingId,
                                    std::vector<ButtonInfo> buttons = {});
// Title and message are plain strings here, not text keys.
void ShowSmallIconSimpleDialog(ActivityManager& screens, const std::string& trackingId,
                               std::shared_ptr<engine::Sprite> sprite, const std::string& title,
                               const std::string& message, std::vector<ButtonInfo> buttons = {});
// Takes one button at most; an empty optional means that none was given.
void ShowInvalidNameDialog(ActivityManager& screens, const std::string& error, std::optional<ButtonInfo> button = {});

}  // namespace morvik

/*
 * Free functions that open the base's activities, dialogs and notifications for a caller that
 * holds an ActivityManager. Each takes that manager as its first argument and gets the rest of its
 * context from its parameters, so the caller needs no access to the screen classes behind it. What
 * should follow is handed in as a callback or a list of buttons. Project types used only by
 * reference or as enums are mostly forward-declared, which keeps the rules and activity headers
 * out of the files that include this one.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

// The fixed underlying type is what lets these enums be passed by value without their full
// definitions. The definitions must name the same int32_t, or the declarations no longer match.
enum class BuildingActionFinishedDialogType : int32_t;
enum class OperationResult : int32_t;
enum class ResourceType : int32_t;
class ActivityManager;
class BaseActivity;
class BuildingState;
class Cost;
class ItemCountChangedEvent;
class TextKey;

OperationResult CollectFromBuilding(ActivityManager& screens, const BuildingState& buildingState,
                                    std::function<void()> onUpdate, bool cancelAfterCollecting);
// An omitted callback arrives as an empty std::function, and calling an empty one directly throws
// std::bad_function_call, so it has to be tested before use.
void StartBaseActivity(ActivityManager& screens, std::function<void(BaseActivity&)> conclude = {});
void StartBaseActivityIfNeededAndPerformAction(ActivityManager& screens, std::function<void(BaseActivity&)> action);
void StartBaseActivityAndGoToWatchtower(ActivityManager& screens, bool openWatchtower);
bool StartBaseActivityForTutorial(ActivityManager& screens);
void StartConstructBuildingActivity(ActivityManager& screens, const std::string& slot);
void StartConvertBuildingActivity(ActivityManager& screens, const std::string& slot);
void StartWatchtower(ActivityManager& screens);
void StartBankActivity(ActivityManager& screens);
void ShowResearchDoneDialog(ActivityManager& screens, const std::string& recipeId,
                            BuildingActionFinishedDialogType dialogType, std::function<void()> onClick = {});
void ShowForgeCraftingDoneDialog(ActivityManager& screens, const ItemCountChangedEvent& changeEvent,
                                 std::function<void()> onClick = {});
// The buttons are passed by value, so the caller's vector may be a temporary and can be moved in.
// Their element type comes from the included header because the vector needs it complete.
void ShowDialogUpgradeBuilding(ActivityManager& screens, const TextKey& title, const BuildingState& buildingState,
                               std::vector<ButtonInfo> buttons);
void ShowDialogBuildingInfo(ActivityManager& screens, const TextKey& title, const BuildingState& buildingState,
                            std::vector<ButtonInfo> buttons = {});
void ShowConstructionOngoingDialog(ActivityManager& screens, const LivePrice& skipPrice, const TextKey& message,
                                   std::function<void()> onSkipped);
void ShowMysticVision(ActivityManager& screens);
void ShowGetResourceDialog(ActivityManager& screens, const Cost& cost, ResourceType missingResourceType,
                           std::function<void()> tryAgain);
void ShowOutOfRecruitsDialog(ActivityManager& screens);
bool ShowOutOfStorageDialog(ActivityManager& screens, ResourceType resourceType);
void ShowOutOfStorageNotification(ActivityManager& screens, ResourceType resourceType, int32_t verticalOffset);
void ShowNotEnoughItemsDialog(ActivityManager& screens, bool promotion);
void ShowHeroCapLimitReachedDialog(ActivityManager& screens, const std::string& cancelCaption,
                                   std::function<void()> onCancel, const std::string& expandCaption);
void ShowWeaponCapLimitReachedDialog(ActivityManager& screens, const std::string& cancelCaption,
                                     std::function<void()> onCancel, const std::string& expandCaption);
void ShowWeaponOrHeroLimitReachedDialog(ActivityManager& screens, std::function<void()> onCancel,
                                        const std::string& cancelCaption);
void ShowConfirmHeroCapIncreaseDialog(ActivityManager& screens, std::function<void()> onDone = {});
void ShowConfirmWeaponCapIncreaseDialog(ActivityManager& screens, std::function<void()> onDone = {});

}  // namespace morvik

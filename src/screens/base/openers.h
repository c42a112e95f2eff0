#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

enum class BuildingActionFinishedDialogType : int32_t;
enum class BuildingType : int32_t;
enum class OperationResult : int32_t;
enum class PopupType : int32_t;
enum class ResourceType : int32_t;
class ActivityManager;
class BaseActivity;
class BuildingState;
class Cost;
class ItemCountChangedEvent;
class TextKey;

OperationResult CollectFromBuilding(ActivityManager& screens, const BuildingState& buildingState,
                                    std::function<void()> onUpdate, bool cancelAfterCollecting);
void StartBaseActivity(ActivityManager& screens, std::function<void(BaseActivity&)> conclude = {});
void StartBaseActivityIfNeededAndPerformAction(ActivityManager& screens, std::function<void(BaseActivity&)> action);
void StartBaseActivityAndGoToWatchtower(ActivityManager& screens, bool openWatchtower);
bool StartBaseActivityForTutorial(ActivityManager& screens);
void StartConstructBuildingActivity(ActivityManager& screens, const std::string& slot);
void StartConvertBuildingActivity(ActivityManager& screens, const std::string& slot);
void StartWatchtower(ActivityManager& screens);
void StartBankActivity(ActivityManager& screens);
void ShowForgeActionFinishedDialog(ActivityManager& screens, const TextKey& title, const std::string& itemId,
                                   int32_t amount, bool claim, BuildingActionFinishedDialogType dialogType,
                                   std::vector<ButtonInfo> buttons);
void ShowResearchDoneDialog(ActivityManager& screens, const std::string& recipeId,
                            BuildingActionFinishedDialogType dialogType, std::function<void()> onClick = {});
void ShowForgeCraftingDoneDialog(ActivityManager& screens, const ItemCountChangedEvent& changeEvent,
                                 std::function<void()> onClick = {});
void ShowDialogUpgradeBuilding(ActivityManager& screens, const TextKey& title, const BuildingState& buildingState,
                               std::vector<ButtonInfo> buttons);
void ShowDialogBuildingInfo(ActivityManager& screens, const TextKey& title, const BuildingState& buildingState,
                            std::vector<ButtonInfo> buttons = {});
void ShowConstructionOngoingDialog(ActivityManager& screens, int32_t skipCost, const TextKey& message,
                                   std::function<void()> onSkipped);
void ShowMysticVision(ActivityManager& screens);
void ShowGetResourceDialog(ActivityManager& screens, const Cost& cost, ResourceType missingResourceType,
                           std::function<void()> tryAgain);
void ShowGetMaterialsDialog(ActivityManager& screens, const TextKey& title, ResourceType missingResourceType,
                            std::vector<ButtonInfo> buttons);
void ShowOutOfRecruitsDialog(ActivityManager& screens);
bool ShowOutOfStorageDialog(ActivityManager& screens, ResourceType resourceType);
bool RevealOutOfResourceDialog(ActivityManager& screens, BuildingType storageBuildingType, ResourceType resourceType);
void ShowOutOfStorageNotification(ActivityManager& screens, ResourceType resourceType, int32_t verticalOffset);
std::optional<std::string> GetHouseSlotForUpgrade(ActivityManager& screens, bool& isEmpty);
std::optional<std::string> GetUpgradableSlot(ActivityManager& screens, BuildingType buildingType);
void ShowNotEnoughItemsDialog(ActivityManager& screens, bool promotion);
void ShowHeroCapLimitReachedDialog(ActivityManager& screens, const std::string& cancelCaption,
                                   std::function<void()> onCancel, const std::string& expandCaption);
void ShowWeaponCapLimitReachedDialog(ActivityManager& screens, const std::string& cancelCaption,
                                     std::function<void()> onCancel, const std::string& expandCaption);
void ShowWeaponOrHeroLimitReachedDialog(ActivityManager& screens, std::function<void()> onCancel,
                                        const std::string& cancelCaption);
void ShowConfirmHeroCapIncreaseDialog(ActivityManager& screens, std::function<void()> onDone = {});
void ShowConfirmWeaponCapIncreaseDialog(ActivityManager& screens, std::function<void()> onDone = {});
void PreparePopupExternalAssets(ActivityManager& screens, PopupType popupType, std::function<void()> onFinished);

}  // namespace morvik

/*
 * Fills the dialogs about a building: its upgrade, its details, a construction under way, and
 * finished research or crafting. Each Show function makes a dialog, has ConfigureContent write its
 * content and only then shows it with a title. The upgrade and info dialogs share AddResourceRows,
 * whose result decides between resource rows and a descriptive text. After that, CheckTutorials
 * either releases the user's input or, at certain steps, ties it to the dialog's first button.
 */
#include "screens/base/dialogs/building_dialogs.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/items/items_inventory.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/crafting/recipe_client_data.h"
#include "screens/shop/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/button_info.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ResourceInfo) = {FIELD(_description), FIELD(_resourceCountCurrent), FIELD(_resourceCountNext),
                                  FIELD(_resourceIcon), FIELD(_arrow)};
COMPONENT_FIELDS(WatchtowerResourcesInfo) = {FIELD(_food), FIELD(_iron)};
COMPONENT_FIELDS(UpgradeBuildingDialog) = {FIELD(_upgradeInfo), FIELD(_upgradeTime),     FIELD(_levelRequirement),
                                           FIELD(_picture),     FIELD(_resourcesParent), FIELD(_rowTemplate)};
COMPONENT_FIELDS(BuildingInfoDialog) = {FIELD(_buildingFullDescription), FIELD(_subtitle),
                                        FIELD(_shortDescription),        FIELD(_picture),
                                        FIELD(_resourcesParent),         FIELD(_rowTemplate)};
COMPONENT_FIELDS(ConstructionOngoingDialog) = {FIELD(_message), FIELD(_waitButton), FIELD(_skipButton),
                                               FIELD(_secondBuilderButton)};
COMPONENT_FIELDS(BuildingActionFinishedDialog) = {FIELD(_itemName),   FIELD(_itemCount),  FIELD(_actionDescription),
                                                  FIELD(_itemSprite), FIELD(_campSprite), FIELD(_campBorder)};

namespace {

// What the building holds and makes, now and at `next` (0: not shown). False for one that does neither.
bool AddResourceRows(const engine::Template& row, engine::Object& parent, const BuildingState& state, int32_t next) {
    // The parent must be empty at the start, because the result is judged by its number of
    // children.
    const auto keyOf = [](bool production) {
        return production ? "resource.info.productionperhour" : "resource.info.storagecapacity";
    };
    // Adds one plain row. A next level of 0 is passed on as an amount of 0, which ResourceInfo
    // takes as nothing to compare with.
    const auto add = [&](ResourceType type, bool production, const auto& amountAt) {
        row.Instantiate<ResourceInfo>(&parent).Configure(type, keyOf(production), amountAt(state.Level),
                                                         next > 0 ? amountAt(next) : 0, production);
    };
    const BuildingConfiguration& kind = *state.Config;
    // The first branch that fits wins, so a building with a production type gets its capacity and
    // hourly rate, and a storage type it may also have is not shown. The watchtower comes last, as
    // its amounts come from its state and not from the configuration.
    if (kind.ProductionType != ResourceType::None) {
        add(kind.ProductionType, false, [&](int32_t level) { return kind.GetProductionCapacity(level); });
        add(kind.ProductionType, true, [&](int32_t level) { return kind.GetProductionSpeed(level); });
    } else if (kind.StorageType != ResourceType::None) {
        add(kind.StorageType, false, [&](int32_t level) { return kind.GetStorageCapacity(kind.StorageType, level); });
    } else if (const auto* tower = state.As<WatchtowerState>()) {
        // The tower handles two resources at once, so it has a row template of its own with food
        // and iron side by side.
        const auto towerRow = engine::Assets::Load<engine::Template>("templates/base/watchtower_info");
        // Capacity comes first and production second, the same order as for the plain rows.
        for (const bool production : {false, true}) {
            const auto amount = [&](ResourceType type, int32_t level) {
                // The info dialog passes 0 as the next level, and the tower must not be asked for
                // amounts at that level.
                if (level == 0) return 0;
                return production ? tower->GetProductionSpeed(type, level) : tower->GetProductionCapacity(type, level);
            };
            using enum ResourceType;
            towerRow->Instantiate<WatchtowerResourcesInfo>(&parent).Configure(
                keyOf(production), amount(Food, state.Level), amount(Iron, state.Level), amount(Food, next),
                amount(Iron, next), production);
        }
    }
    return parent.ChildCount() > 0;
}

// Only food and iron have a production icon of their own; other resources fall back to the plain
// one.
CommonIcons::Icon ProductionIcon(ResourceType resource) {
    if (resource == ResourceType::Food) return CommonIcons::GetIcon(IconType::FoodProduction);
    if (resource == ResourceType::Iron) return CommonIcons::GetIcon(IconType::IronProduction);
    return CommonIcons::GetResourceIcon(resource);
}

// The templates have room for two plain rows, or for a text.
void FitFrameToRows(DialogFrame& frame, const BuildingState& state) {
    const BuildingConfiguration& kind = *state.Config;
    // The tower's rows are the larger ones, so the frame grows. A building that only stores has a
    // single row and gets the Medium frame, while the others keep the size of the template.
    if (kind.Type == BuildingType::Watchtower) frame.SetSize(DialogSize::MediumPlusPlus);
    if (kind.ProductionType == ResourceType::None && kind.StorageType != ResourceType::None)
        frame.SetSize(DialogSize::Medium);
}

// Wraps a button's action so that the sound follows it.
std::function<void()> WithCollectSound(std::function<void()> onClick) {
    return [onClick = std::move(onClick)] {
        Fire(onClick);
        ZorAudio::PlaySound("ui_collect_valuable");
    };
}

// Both the upgrade and the info dialog use this text, which needs a level from the rules filled
// in.
TextKey TrainingCampDescription(const GameProgress& progress) {
    return Language::GetBuildingFullDescriptionWithParameter(BuildingType::TrainingCamp,
                                                             progress.Config->TrainingCamp->ClaimAllLevelRequirement);
}

// By name, what may be built once the headquarters have that level, and not before.
TextKey WhatStrongholdOpens(const GameProgress& progress, int32_t level) {
    const BaseConfiguration& base = *progress.Config->Base;
    std::vector<TextKey> news;
    for (const BuildingConfiguration& kind : base.Buildings.Values()) {
        // Buildings that are not enabled in the rules, or are disabled for this base, are not
        // announced.
        const bool exists = base.AdvancedBuildingEnabled(kind.Type) && !progress.Base->IsBuildingDisabled(kind.Type);
        // Asks which stronghold level the next building of this kind needs, seen from one level
        // lower. For level 7 it passes 6 and keeps the kinds that answer 7; those that answer 6 or
        // 8 are skipped.
        if (!exists || kind.GetRequiredStrongholdLevelForNext(level - 1) != level) continue;
        const TextKey name = Language::GetBuildingNameKey(kind.Type);
        // A kind that becomes possible for the first time at this level is listed by its name. If
        // it was possible before, the text says that one more can be built.
        const bool first = kind.GetRequiredStrongholdLevel() == level;
        news.push_back(first ? name : TextKey::Format("base.upgrade.onemore", name));
    }
    // Counts the slots whose requirement is exactly this level, so those opened earlier are not
    // listed again.
    const auto plots =
        std::ranges::count(base.Slots.Values(), level, [](const auto& slot) { return slot.LevelRequirement; });
    if (plots > 0) news.push_back({"base.upgrade.plots", static_cast<int32_t>(plots)});
    // The general text goes by the level before the upgrade. It stands alone when the level opens
    // nothing, and otherwise follows the list of news.
    const std::string general = Language::GetStrongholdUpgradeInfo(level - 1);
    if (news.empty()) return general;
    return TextKey::Lines(
        {TextKey::Format("base.upgrade.opens", level, TextKey::Intersperse(Language::Comma, news)), general});
}

SpriteRef LookOf(ActivityManager& manager, const BuildingState& state, int32_t level) {
    return manager.Screen<BaseActivity>().GetBuildingSprite(state.TypeOfBuilding(), level);
}

// Common end of the research and crafting openers. With claim set the dialog is shown as
// DecisionNeeded instead of Normal.
void ShowForgeActionFinishedDialog(ActivityManager& screens, const TextKey& title, const std::string& itemId,
                                   int32_t amount, bool claim, BuildingActionFinishedDialogType dialogType,
                                   std::vector<ButtonInfo> buttons) {
    auto& dialog = screens.MakeDialog<BuildingActionFinishedDialog>();
    dialog.ConfigureContent(screens, itemId, amount, dialogType);
    screens.ShowDialog(title, dialog, claim ? DialogType::DecisionNeeded : DialogType::Normal, std::move(buttons));
}

}  // namespace

void ResourceInfo::Configure(ResourceType resourceType, const TextKey& descriptionKey, int32_t amountCurrent,
                             int32_t amountNext, bool isProduction) {
    // A next amount of 0 means there is none to show, and an equal one is no change. Going from
    // 500 to 800 shows both numbers and the arrow, while 500 to 500, or 500 with 0, shows just the
    // 500.
    const bool changes = amountNext != 0 && amountNext != amountCurrent;
    _description->SetKey(descriptionKey);
    _resourceIcon->SetSprite(isProduction ? ProductionIcon(resourceType) : CommonIcons::GetResourceIcon(resourceType));
    _resourceCountCurrent->SetText(Language::ShortenedNumber(amountCurrent));
    _resourceCountNext->SetText(Language::ShortenedNumber(amountNext));
    _resourceCountNext->Owner().SetActive(changes);
    _arrow->SetActive(changes);
}

void WatchtowerResourcesInfo::Configure(const TextKey& descriptionKey, int32_t foodAmountCurrent,
                                        int32_t ironAmountCurrent, int32_t foodAmountNext, int32_t ironAmountNext,
                                        bool isProduction) {
    // Both halves share one description and differ only in icon and amounts.
    _food->Configure(ResourceType::Food, descriptionKey, foodAmountCurrent, foodAmountNext, isProduction);
    _iron->Configure(ResourceType::Iron, descriptionKey, ironAmountCurrent, ironAmountNext, isProduction);
}

// Shows what the next level brings. The caller supplies the picture of that level, while time and
// requirements are read from the current state.
void UpgradeBuildingDialog::ConfigureContent(const BuildingState& state, const GameProgress& progress,
                                             SpriteRef nextLook) {
    _buildingType = state.TypeOfBuilding();
    _picture->SetSprite(std::move(nextLook));
    // No value means there is no upgrade time to show, so the whole line is hidden.
    const std::optional<int32_t> seconds = state.Config->GetUpgradeTime(state.Level);
    _upgradeTime->Owner().SetActive(seconds.has_value());
    if (seconds) _upgradeTime->SetKey(Language::GetFriendlyTime(*seconds, 2));

    const int32_t required = state.StrongholdLevelRequiredToUpgrade();
    // The required level turns to the colour of a missing resource while the stronghold is below
    // it. With 8 required, level 7 is marked and level 8 is not.
    const TextColor color =
        progress.Base->Stronghold().Level < required ? TextColor::ResourceUnavailable : TextColor::Default;
    // The stronghold does not depend on its own level, so the line is hidden for it.
    _levelRequirement->Owner().SetActive(_buildingType != BuildingType::Stronghold);
    _levelRequirement->SetKey("base.upgrade.levelrequirement",
                              Language::ColoredText(std::to_string(required), UiStyles::GetTextColor(color)));

    FitFrameToRows(Frame(), state);
    // Rows and text exclude each other: the text's parent is switched on only when no row was
    // added.
    if (AddResourceRows(*_rowTemplate, *_resourcesParent, state, state.Level + 1)) return;
    _upgradeInfo->Owner().Parent()->SetActive(true);
    switch (_buildingType) {
        case BuildingType::Stronghold: return _upgradeInfo->SetKey(WhatStrongholdOpens(progress, state.Level + 1));
        case BuildingType::TrainingCamp: return _upgradeInfo->SetKey(TrainingCampDescription(progress));
        default: return _upgradeInfo->SetKey(Language::GetBuildingUpgradeInfo(_buildingType));
    }
}

void BuildingInfoDialog::ConfigureContent(const BuildingState& state, const GameProgress& progress, SpriteRef look) {
    const BuildingType type = state.TypeOfBuilding();
    _picture->SetSprite(std::move(look));
    _subtitle->SetKey("base.building.level", state.Level);
    FitFrameToRows(Frame(), state);
    // Passing 0 as the next level leaves out the comparison. With rows, one longer description is
    // enough; without them, a short one is joined by the full text below.
    if (AddResourceRows(*_rowTemplate, *_resourcesParent, state, 0))
        return _shortDescription->SetKey(Language::GetBuildingDescriptionLongKey(type));

    _shortDescription->SetKey(Language::GetBuildingDescriptionKey(type));
    _buildingFullDescription->Owner().Parent()->SetActive(true);
    switch (type) {
        case BuildingType::Stronghold:
            return _buildingFullDescription->SetKey(Language::GetStrongholdFullDescription(
                state.Level, progress.Config->Base->BuildingUpdateCurrentStrongholdLevelLimit));
        case BuildingType::TrainingCamp: return _buildingFullDescription->SetKey(TrainingCampDescription(progress));
        default: return _buildingFullDescription->SetKey(Language::GetBuildingFullDescription(type));
    }
}

// Offers three ways out: wait, skip for the given price, or get a second builder. The manager is
// captured by reference, so it has to outlive the dialog.
void ConstructionOngoingDialog::ConfigureContent(ActivityManager& manager, const LivePrice& skipPrice,
                                                 const TextKey& message, std::function<void()> onSkipped) {
    _message->SetKey(message);
    _waitButton->OnClick = [this] { Close(); };
    _skipButton->SetContents({"button.skip", CommonIcons::GetResourceIcon(ResourceType::Gold), skipPrice});
    // The action is handed to Close instead of being called here, which leaves its timing to the
    // closing of the dialog.
    _skipButton->OnClick = [this, onSkipped] { Close(onSkipped); };

    // With an active VIP package the offer of a second builder is left out, and the frame shrinks
    // to match.
    const bool offersBuilder = !manager.ProgressManager().CurrentProgress().Shop->VipPackage().IsActive();
    Frame().SetSize(offersBuilder ? DialogSize::Medium : DialogSize::MediumMinus);
    _secondBuilderButton->Owner().SetActive(offersBuilder);
    _secondBuilderButton->OnClick = [this, &manager] {
        // Opening the shop is tied to the closing of this dialog. The shop receives a callback of
        // its own that brings up the VIP offer.
        Close([&manager] {
            manager.StartShopActivity(
                TabType::ShopGems, false, [&manager] { ShowVipOfferDialogIfReady(manager); }, "ConstructionOngoing");
        });
    };
}

void BuildingActionFinishedDialog::ConfigureContent(ActivityManager& manager, const std::string& recipeId,
                                                    int32_t amount, BuildingActionFinishedDialogType dialogType) {
    using enum BuildingActionFinishedDialogType;
    // Forge research and crafting are about items. The other types are about training recipes,
    // which have a bordered picture and a different source for their names.
    const bool isItem = dialogType == ForgeResearchDone || dialogType == CraftingDone;
    _itemSprite->Owner().SetActive(isItem);
    // The border's parent is switched, so picture and border disappear together for items.
    _campBorder->Owner().Parent()->SetActive(!isItem);
    if (isItem) {
        _itemName->SetKey(Language::GetItemNameKey(recipeId));
        _itemSprite->SetSprite(manager.Configurations().ItemsConfiguration().GetImage(recipeId));
    } else {
        _itemName->SetKey(Language::GetTrainingRecipeNameKey(recipeId));
        // Training recipes are looked up per building. Only TrainingCampResearchDone selects the
        // training camp, and what remains after the item types goes to the weaponsmith.
        const RecipeClientData looks = RecipesClientConfiguration::Find(
            dialogType == TrainingCampResearchDone ? BuildingType::TrainingCamp : BuildingType::Weaponsmith, recipeId);
        _campSprite->SetSprite(looks.GetImage());
        _campBorder->SetColor(looks.BorderColor);
    }
    _actionDescription->SetKey(dialogType == CraftingDone ? "forge.crafteditem.label" : "forge.researchachieved.label");
    // A count makes sense only for crafted items. The research opener passes 0, and the text made
    // from it stays hidden.
    _itemCount->Owner().SetActive(dialogType == CraftingDone);
    _itemCount->SetText("x " + std::to_string(amount));
}

// ---- openers ----

void ShowDialogUpgradeBuilding(ActivityManager& screens, const TextKey& title, const BuildingState& buildingState,
                               std::vector<ButtonInfo> buttons) {
    // The picture is that of the level after the upgrade, whereas the info dialog shows the
    // current one.
    auto& dialog = screens.MakeDialog<UpgradeBuildingDialog>();
    dialog.ConfigureContent(buildingState, screens.ProgressManager().CurrentProgress(),
                            LookOf(screens, buildingState, buildingState.Level + 1));
    screens.ShowDialog(title, dialog, DialogType::Normal, std::move(buttons));
}

void ShowDialogBuildingInfo(ActivityManager& screens, const TextKey& title, const BuildingState& buildingState,
                            std::vector<ButtonInfo> buttons) {
    auto& dialog = screens.MakeDialog<BuildingInfoDialog>();
    dialog.ConfigureContent(buildingState, screens.ProgressManager().CurrentProgress(),
                            LookOf(screens, buildingState, buildingState.Level));
    screens.ShowDialog(title, dialog, DialogType::Normal, std::move(buttons));
}

void ShowConstructionOngoingDialog(ActivityManager& screens, const LivePrice& skipPrice, const TextKey& message,
                                   std::function<void()> onSkipped) {
    // This dialog brings its own three buttons, so it is shown without the usual row of them.
    auto& dialog = screens.MakeDialog<ConstructionOngoingDialog>();
    dialog.ConfigureContent(screens, skipPrice, message, std::move(onSkipped));
    screens.ShowDialogWithoutButtons("base.buildinginprogress.title", dialog, DialogType::Normal);
}

void ShowResearchDoneDialog(ActivityManager& screens, const std::string& recipeId,
                            BuildingActionFinishedDialogType dialogType, std::function<void()> onClick) {
    // Research has nothing to claim, so it passes no amount and a plain confirmation button. The
    // click closes the dialog and then runs the action with its sound.
    ShowForgeActionFinishedDialog(screens, "forge.researchfinished", recipeId, 0, false, dialogType,
                                  {{"common.ok", screens.CloseThen(WithCollectSound(onClick))}});
}

void ShowForgeCraftingDoneDialog(ActivityManager& screens, const ItemCountChangedEvent& changeEvent,
                                 std::function<void()> onClick) {
    // The item and its amount come from the inventory change, so a change of 3 appears as "x 3".
    // Claim is set, unlike for research.
    ShowForgeActionFinishedDialog(screens, "forge.craftingfinished", changeEvent.ChangedItemData->Id,
                                  changeEvent.Change, true, BuildingActionFinishedDialogType::CraftingDone,
                                  {{"base.collect", screens.CloseThen(WithCollectSound(onClick)), ButtonStyle::Claim}});
}

// ---- tutorials ----

void UpgradeBuildingDialog::CheckTutorials() {
    TutorialTracker& tracker = TutorialTracker::Get();
    // With no step running, the input is released, so that a finished tutorial does not leave the
    // dialog blocked.
    if (!tracker.ActiveStep()) return Registry::GetOnlyIfNoOtherWay<ActivityManager>().AllowUserInput();
    // The step expects a tap on the first button, so whoever opens the dialog at this point must
    // put the upgrade button first. Other steps leave the input alone.
    if (tracker.IsAt(TutorialSteps::StrongholdUpgradeStart))
        tracker.ForceStepTap(Buttons.at(0)->Transform(), ArrowPosition::Down);
}

void BuildingActionFinishedDialog::CheckTutorials() {
    TutorialTracker& tracker = TutorialTracker::Get();
    if (!tracker.ActiveStep()) return Registry::GetOnlyIfNoOtherWay<ActivityManager>().AllowUserInput();
    // Only the two collecting steps are handled here; during other steps the input stays as it
    // was.
    if (!tracker.IsAt(TutorialSteps::ForgeCollect) && !tracker.IsAt(TutorialSteps::CollectForgeResearch)) return;
    // The first button has to be the one that collects or confirms, as both openers above arrange.
    // The tracker's completer is passed along, so that the step can be finished from there.
    Registry::GetOnlyIfNoOtherWay<ActivityManager>().ForceUserInput(Buttons.at(0)->Transform(), tracker.StepCompleter(),
                                                                    ArrowPosition::Down, {},
                                                                    engine::Alignment::MiddleCenter, true, false);
}

}  // namespace morvik

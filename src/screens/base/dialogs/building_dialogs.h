/*
 * Declares the building dialogs of the base screen and the rows of numbers two of them can hold. A
 * dialog gets its data through ConfigureContent, which takes state and progress by reference, and
 * reports itself under the name TrackingId returns. The upgrade and info dialogs each keep a
 * parent object and a row template for their resource rows, while the other two work with fixed
 * texts, pictures or buttons.
 */
#pragma once

#include "rules/common/text_key.h"
#include "rules/model/base/building_type.h"
#include "rules/state/resource_type.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

// Used below only in references and handles, so declarations are enough here; code that calls
// their members needs the full headers.
class ActivityManager;
class BuildingState;
class GameProgress;
class StyledText;
struct LivePrice;

// Chosen by the caller of BuildingActionFinishedDialog::ConfigureContent; it does not change the
// tracking id, which is the same for all four values.
MORVIK_ENUM(BuildingActionFinishedDialogType, ForgeResearchDone, CraftingDone, TrainingCampResearchDone,
            WeaponsmithResearchDone)

// A row of a building's numbers: "templates/base/resource_info". A next amount of 0 is not shown.
class ResourceInfo : public engine::Component {
public:
    void Configure(ResourceType resourceType, const TextKey& descriptionKey, int32_t amountCurrent, int32_t amountNext,
                   bool isProduction);

private:
    engine::Handle<StyledText> _description, _resourceCountCurrent, _resourceCountNext;
    engine::Handle<engine::Image> _resourceIcon;
    engine::Handle<engine::Object> _arrow;

    COMPONENT(ResourceInfo, engine::Component)
};

// The same for the watchtower, food beside iron: "templates/base/watchtower_info".
class WatchtowerResourcesInfo : public engine::Component {
public:
    // Takes one description but two pairs of amounts, food before iron in each pair. All four are
    // plain int32_t, so a swapped argument compiles without complaint.
    void Configure(const TextKey& descriptionKey, int32_t foodAmountCurrent, int32_t ironAmountCurrent,
                   int32_t foodAmountNext, int32_t ironAmountNext, bool isProduction);

private:
    engine::Handle<ResourceInfo> _food, _iron;  // with one description between them
    COMPONENT(WatchtowerResourcesInfo, engine::Component)
};

// What the next level brings.
class UpgradeBuildingDialog : public AbstractDialog, public ITutorialHandler {
public:
    void CheckTutorials() override;
    // Built anew on each call from _buildingType, so the type has to be set before the id is read;
    // otherwise the id names the default, Stronghold.
    std::string TrackingId() const override { return "BuildingUpgrade" + NameOf(_buildingType); }
    void ConfigureContent(const BuildingState& state, const GameProgress& progress, SpriteRef nextLook);

private:
    engine::Handle<StyledText> _upgradeInfo, _upgradeTime, _levelRequirement;
    engine::Handle<engine::Image> _picture;
    engine::Handle<engine::Object> _resourcesParent;
    TemplateRef _rowTemplate;
    // Kept as a member because TrackingId takes no arguments and needs the type after
    // configuration.
    BuildingType _buildingType = BuildingType::Stronghold;

    COMPONENT(UpgradeBuildingDialog, AbstractDialog)
};

class BuildingInfoDialog : public AbstractDialog {
public:
    // One id for all buildings, unlike the upgrade dialog, which adds the type.
    std::string TrackingId() const override { return "BuildingInfo"; }
    void ConfigureContent(const BuildingState& state, const GameProgress& progress, SpriteRef look);

private:
    engine::Handle<StyledText> _buildingFullDescription, _subtitle, _shortDescription;
    engine::Handle<engine::Image> _picture;
    engine::Handle<engine::Object> _resourcesParent;
    TemplateRef _rowTemplate;

    COMPONENT(BuildingInfoDialog, AbstractDialog)
};

// The only builder is busy: wait, skip, or get a second one.
class ConstructionOngoingDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "OtherConstructionOngoing"; }
    // The price comes in as a LivePrice rather than a number, and onSkipped is handed over by
    // value, so the dialog can keep it after the caller has returned.
    void ConfigureContent(ActivityManager& manager, const LivePrice& skipPrice, const TextKey& message,
                          std::function<void()> onSkipped);

private:
    engine::Handle<StyledText> _message;
    engine::Handle<GenericButton> _waitButton, _skipButton, _secondBuilderButton;

    COMPONENT(ConstructionOngoingDialog, AbstractDialog)
};

// A research or a batch of items is done.
class BuildingActionFinishedDialog : public AbstractDialog, public ITutorialHandler {
public:
    void CheckTutorials() override;
    // Also reported for CraftingDone, so this id alone does not tell research from finished items.
    std::string TrackingId() const override { return "ResearchFinished"; }
    void ConfigureContent(ActivityManager& manager, const std::string& recipeId, int32_t amount,
                          BuildingActionFinishedDialogType dialogType);

private:
    engine::Handle<StyledText> _itemName, _itemCount, _actionDescription;
    engine::Handle<engine::Image> _itemSprite, _campSprite, _campBorder;

    COMPONENT(BuildingActionFinishedDialog, AbstractDialog)
};

}  // namespace morvik

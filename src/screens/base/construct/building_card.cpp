/*
 * Draws one card of the construct or convert list from a BuildingViewConfig. SetConfiguration
 * writes what the offer fixes and calls UpdateView, which turns the current verdict into a
 * description and an obstacle text. ShowPrice labels the button for verdicts that do not lock the
 * card, and SetAvailable then lights or dims the card, depending on whether the obstacle stayed
 * empty. Cards are pooled, so each filling has to overwrite what the last offer left visible.
 */
#include "screens/base/construct/building_card.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "screens/base/base_activity.h"
#include "screens/base/view/building_light.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ConstructBuildingButton) = {
    FIELD(_button),      FIELD(_previewImage),     FIELD(_buildingName), FIELD(_currentLevel),
    FIELD(_description), FIELD(_levelRequirement), FIELD(_buildTime),    FIELD(_dimmer),
};

void ConstructBuildingButton::SetConfiguration(const BuildingViewConfig& offer) {
    const BuildingConfiguration& kind = *offer.BuildingConfiguration;
    // The highlight is dropped on each filling, also when Refresh passes the same offer again.
    // SetAvailable, reached through UpdateView, then restores the plain colour.
    _highlightPreviewImage = false;
    _previewImage->SetSprite(offer.Picture);
    _buildingName->SetKey(Language::GetBuildingNameKey(kind.Type));
    _button->OnClick = offer.OnClick;
    UpdateView(offer);

    // Converting to a building that already has a level takes the one conversion time from the
    // rules. A new building, or an advanced one still at level 0, takes its own time for the step
    // from level 0. Without a value, both time and level are hidden.
    const std::optional<int32_t> seconds = offer.ConvertBuilding && offer.BuildingLevel > 0
                                               ? offer.Rules->Base->ConvertBuildingSeconds
                                               : kind.GetUpgradeTime(0);
    _buildTime->Owner().SetActive(seconds.has_value());
    _currentLevel->Owner().SetActive(seconds.has_value());
    if (seconds) _buildTime->SetFriendlyTime(*seconds, 1);
    _currentLevel->SetKey(BaseActivity::GetLevelText(std::max(offer.BuildingLevel, 1)));
}

engine::Transform& ConstructBuildingButton::ButtonRect() const { return _button->Transform(); }

void ConstructBuildingButton::OnFrame() {
    // Replaces the colour from SetAvailable on each frame for as long as the highlight lasts.
    if (_highlightPreviewImage) _previewImage->SetColor(BuildingLight::Pulsing());
}

void ConstructBuildingButton::UpdateView(const BuildingViewConfig& offer) {
    const BuildingConfiguration& kind = *offer.BuildingConfiguration;
    TextKey description = Language::GetBuildingDescriptionKey(kind.Type), obstacle;
    switch (offer.CanCreateBuilding()) {
        case OperationResult::NeedsStrongholdUpgrade:
            description = {offer.ConvertBuilding ? "base.convert.upgradestronghold" : "base.create.upgradestronghold",
                           kind.GetRequiredStrongholdLevelForNext(offer.StrongholdLevel)};
            obstacle = "forge.description.locked_stronghold";
            break;
        case OperationResult::NeedsBuildingUpgrade:
            description = {"base.convert.upgradebuilding", kind.OriginalBuildingLevelRequired};
            obstacle = "base.building.locked";
            break;
        case OperationResult::UniqueBuildingAlreadyExists:
        case OperationResult::MaxBuildingsReached: obstacle = "base.building.allbuilt"; break;
        case OperationResult::ItemUnavailable: obstacle = "base.building.locked"; break;
        // Besides Ok this covers too few resources and another construction under way. The card
        // stays available then, and a click lets the screen deal with the failed verdict.
        default: ShowPrice(offer);
    }
    // These two outrank the verdict, and ComingSoon is written last, so it also outranks Disabled.
    if (offer.Disabled) obstacle = "base.building.disabled";
    if (offer.ComingSoon) obstacle = "base.convert.comingsoon";
    _description->SetKey(description);
    _levelRequirement->SetKey(obstacle);
    SetAvailable(obstacle.Id.empty());
}

void ConstructBuildingButton::ShowPrice(const BuildingViewConfig& offer) {
    using enum OperationResult;
    const BuildingConfiguration& kind = *offer.BuildingConfiguration;
    const SimpleCost* const price = kind.GetUpgradePrice(offer.BuildingLevel);
    // Building costs something, but converting does so only for an advanced building at level 0.
    // An advanced building at level 3 and the way back to a plain one are both free.
    const bool paid = !offer.ConvertBuilding || (offer.BuildingLevel == 0 && kind.IsAdvanced());
    const char* const caption = offer.ConvertBuilding ? "base.convert" : "common.build";
    const SpriteRef icon = CommonIcons::GetResourceIcon(price ? price->Resource : kind.GetConstructionResourceType());
    if (!paid || !price || price->Amount < 1)
        return _button->SetContents({caption, icon, TextColor::ResourceAvailable, "common.free"});

    const OperationResult verdict = offer.CanCreateBuilding();
    // Grey is left for verdicts that neither test names. Another construction under way does not
    // change whether the price can be paid, so it keeps the colour of Ok.
    TextColor color = TextColor::FadedGrey;
    if (verdict == Ok || verdict == OtherConstructionOngoing) color = TextColor::ResourceAvailable;
    if (verdict == NotEnoughGems || verdict == NotEnoughFood || verdict == NotEnoughIron)
        color = TextColor::ResourceUnavailable;
    _button->SetContents({caption, icon, color, L(price->Amount)});
}

void ConstructBuildingButton::SetAvailable(bool available) {
    const float light = available ? 0.5f : 0.35f;
    _previewImage->SetColor({light, light, light, 1});
    _buildingName->SetColor(available ? TextColor::Default : TextColor::FadedGrey);
    _dimmer->SetActive(!available);
    // Hiding the button keeps a locked card from being clicked.
    _button->Owner().SetActive(available);
}

}  // namespace morvik

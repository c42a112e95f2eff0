/*
 * Draws a portrait for a costume item and lets it be clicked, both on its own and as a cell of a
 * grid. SetValues stores what to show and TryRefresh draws it if the object is active; the grid
 * cell passes its configuration on to the portrait beside it. The visible parts come from a
 * template that is made on first use.
 */
#include "screens/heroes/costumes/costume_item_portrait.h"

#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(CostumeItemPortrait) = {INJECT(_configurationManager)};
COMPONENT_FIELDS(CostumeItemPortraitGridItem) = {};

// Whoever asks first creates the contents; later calls return the same object, so the template is
// not made twice.
engine::Object& CostumeItemPortrait::PartsRoot() {
    if (!_contents)
        _contents = UiTemplateTools::InstantiateTemplate(Owner(), UiTemplateReference("CostumeItemPortraitTemplate"));
    return *_contents;
}

void CostumeItemPortrait::SetValues(const CostumeItemConfiguration& costumeItem, bool isHighlighted, bool isLastCopy) {
    _costumeId = costumeItem.CostumeId;
    _isHighlighted = isHighlighted;
    _isLastCopy = isLastCopy;
    TryRefresh();
}

void CostumeItemPortrait::TryRefresh() {
    // While the object is inactive or has no costume the values are only kept, and another call is
    // needed to draw them.
    if (!Owner().ActiveInTree() || _costumeId.empty()) return;
    // Has to come before the first use of the configuration manager, which is an injected field.
    EnsureInjection();
    const auto config = _configurationManager->LogicConfiguration();
    const HeroConfiguration* const costume = config->Battle->GetCostumeConfig(_costumeId);
    // Undoes the shrinking of a press, which a reused portrait could otherwise carry over to its
    // next costume.
    PartsRoot().Transform().SetLocalScale(1);
    for (const char* path : {"Highlight", "Chosen"}) Show(path, _isHighlighted);
    Show("Unavailable", _isLastCopy);
    // A costume missing from the configuration gets the overlay and a grey frame. The method ends
    // here because the lines below dereference the costume.
    if (Show("UnknownOverlay", !costume)) return Picture("Frame").SetColor({0.5f, 0.5f, 0.5f, 1});

    const BattleClientConfiguration& looks = _configurationManager->BattleClientConfiguration();
    Picture("Costume").SetSprite(looks.GetHeroPortrait(_costumeId));
    for (const char* path : {"Frame", "Background"})
        Picture(path).SetColor(looks.ElementClientData(costume->Element).Color);
    _stars.SetRarity(Part("StarsBar/BlackenedStars"), costume->Rarity, costume->Rarity);
}

engine::LayoutSize CostumeItemPortrait::GetSize(engine::Axis axis) const {
    // The size is fixed at 196 wide and 250 high, whatever the contents.
    const float size = axis == engine::Axis::Horizontal ? 196 : 250;
    return {size, size};
}

void CostumeItemPortrait::OnPointerDown(engine::PointerEvent&) {
    if (ClickEnabled) PartsRoot().Transform().SetLocalScale(0.95f);
}

// Does not ask for ClickEnabled, so a portrait that is disabled during a press still returns to
// full size.
void CostumeItemPortrait::OnPointerUp(engine::PointerEvent&) { PartsRoot().Transform().SetLocalScale(1); }

void CostumeItemPortrait::OnPointerClick(engine::PointerEvent&) {
    if (ClickEnabled && CustomButton::IsClickingAllowed()) Fire(OnClick);
}

// The configuration must not be null, since Refresh reads it as soon as it finds a portrait.
void CostumeItemPortraitGridItem::SetConfiguration(const std::shared_ptr<CostumeItemGridItemConfig>& config) {
    _config = config;
    Refresh();
}

void CostumeItemPortraitGridItem::Refresh() {
    CostumeItemPortrait* const portrait = Get<CostumeItemPortrait>();
    if (!portrait) return;
    portrait->ClickEnabled = _config->ClickEnabled;
    // The handler holds the configuration itself and not the cell, so it stays valid and reports
    // the item it was set up for.
    portrait->OnClick = [config = _config] { Fire(config->OnClick, *config->CostumeItem); };
    portrait->SetValues(engine::Existing(_config->CostumeItem), _config->IsHighlighted, _config->IsLastCopy);
}

}  // namespace morvik

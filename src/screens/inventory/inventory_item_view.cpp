/*
 * Fills one cell of the inventory grid from its configuration. InventoryPages decides whether the
 * cell carries a use button or stars, and the layout follows from that. Each call sets visibility
 * both ways, so a cell that showed another item before keeps none of its parts.
 */
#include "screens/inventory/inventory_item_view.h"

#include "client/content/localisation/language_keys.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/model/items/inventory_configuration.h"
#include "screens/inventory/inventory_pages.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(InventoryItemView) = {FIELD(_name),  FIELD(_amount),        FIELD(_newLabel),  FIELD(_icon),
                                       FIELD(_stars), FIELD(_tooltipButton), FIELD(_useButton), FIELD(_useLabel)};

const engine::Object& InventoryItemConfig::Template() const { return CellTemplate->Root(); }

void InventoryItemView::SetConfiguration(const InventoryItemConfig& config) {
    const ItemData& item = *config.Item;
    _name->SetKey(Language::GetItemNameKey(item.Id));
    _icon->SetSprite(config.Sprite);
    _amount->SetKey("common.amount.highlighted", item.Amount);
    _newLabel->SetActive(config.IsNew);
    // The callback is copied into the lambda, so it does not depend on the configuration living
    // on. It receives the button's transform as the place to point at.
    _tooltipButton->OnClick = [this, onClick = config.OnClick] { onClick(_tooltipButton->Transform()); };

    const bool usable = InventoryPages::ShowsUseButton(item);
    _stars->Owner().SetActive(!usable);
    // The width is that of one star times their number: a sprite 40 wide gives 160 for four stars,
    // and 0 for none.
    _stars->Transform().SetSize(engine::Axis::Horizontal,
                                _stars->Sprite()->NativeSize().x * InventoryPages::Stars(item));
    _useButton->Owner().SetActive(usable);
    // With nothing below it, the picture takes that room too.
    _tooltipButton->Transform().SetSize(engine::Axis::Vertical, usable || InventoryPages::Stars(item) > 0 ? 196 : 268);
    // The button is hidden by now, so its contents need no update.
    if (!usable) return;

    const bool traded = item.Id == InventoryConfiguration::LotteryZombiesItemId ||
                        item.Id == InventoryConfiguration::LotteryAssassinBadgeItemId;
    _useButton->SetContents({traded ? "common.trade" : "common.use"});
    _useButton->SetActive(config.CanBeUsed);
    _useButton->OnClick = config.ButtonOnClick;
    const int32_t summons = InventoryPages::SummonsPaidFor(item);
    // The count is hidden where no summons are paid for, as with a refill.
    _useLabel->Owner().Parent()->SetActive(summons > 0);
    _useLabel->SetText(std::to_string(summons));
}

}  // namespace morvik

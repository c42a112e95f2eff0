/*
 * Declares a cell of the inventory grid and the data it is filled from. The configuration tells
 * the grid the cell's size and template and brings the callbacks for taps; the view applies it in
 * SetConfiguration and holds no item itself.
 */
#pragma once

#include <functional>
#include <memory>

#include "engine/scene/component.h"
#include "rules/model/items/item_data.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"

namespace morvik {

namespace engine {
class Image;
}
class CustomButton;
class GenericButton;
class StyledText;

struct InventoryItemConfig : IGridScrollListItemConfig {
    // Shared ownership keeps the stack alive as long as a configuration refers to it. It must be
    // set, since the view dereferences it unchecked.
    std::shared_ptr<const ItemData> Item;
    SpriteRef Sprite;
    // Does not decide whether the use button is there: a refill shows one even when nothing can be
    // gained from it.
    bool CanBeUsed = false;
    bool IsNew = false;
    // Must be set, as the view calls it without a test and calling an empty std::function throws.
    std::function<void(engine::Transform&)> OnClick;
    std::function<void()> ButtonOnClick;
    // Template() reads the root object from this, so it must be set before the grid asks for it.
    TemplateRef CellTemplate;

    int32_t Width() const override { return 320; }
    int32_t Height() const override { return 380; }
    int32_t HorizontalSpacing() const override { return 30; }
    int32_t VerticalSpacing() const override { return 40; }
    int32_t PaddingTop() const override { return 40; }
    int32_t PaddingBottom() const override { return 40; }
    const engine::Object& Template() const override;
};

// One stack of the inventory: "templates/inventory/item".
class InventoryItemView : public engine::Component, public IGridScrollListItem<InventoryItemConfig> {
public:
    void SetConfiguration(const InventoryItemConfig& config) override;

private:
    engine::Handle<StyledText> _name, _amount, _useLabel;
    engine::Handle<engine::Object> _newLabel;
    engine::Handle<engine::Image> _icon, _stars;
    engine::Handle<CustomButton> _tooltipButton;
    engine::Handle<GenericButton> _useButton;

    COMPONENT(InventoryItemView, engine::Component)
};

}  // namespace morvik

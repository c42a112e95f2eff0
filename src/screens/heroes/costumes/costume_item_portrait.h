/*
 * Declares the card that shows one costume, the record that describes one cell of a costume grid,
 * and the cell component that joins them in a pooled list. Whoever fills a CostumeItemGrid makes a
 * shared config per costume; size, spacing and template come from that config, and the cell is
 * handed it through SetConfiguration. The sorter compares the same configs, so IsLastCopy also
 * decides a costume's place in the list.
 */
#pragma once

#include "engine/input/pointer.h"
#include "engine/layout/layout.h"
#include "ui/presentation/tiles/rarity_stars.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"

namespace morvik {

class ConfigurationManager;
class CostumeItemConfiguration;

// A costume of the inventory as a small card; it builds itself from "CostumeItemPortraitTemplate".
class CostumeItemPortrait : public CompositeView,
                            public engine::LayoutElement,
                            public engine::PointerDownHandler,
                            public engine::PointerUpHandler,
                            public engine::PointerClickHandler {
public:
    std::function<void()> OnClick;
    bool ClickEnabled = true;

    void SetValues(const CostumeItemConfiguration& costumeItem, bool isHighlighted = false, bool isLastCopy = false);
    // Runs at every enabling too, so it can be reached before the first SetValues, while
    // _costumeId is still empty.
    void TryRefresh();

    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent&) override;

protected:
    void OnEnabled() override { TryRefresh(); }
    engine::Object& PartsRoot() override;

private:
    std::string _costumeId;
    bool _isHighlighted = false, _isLastCopy = false;
    RarityStarsController _stars;
    engine::Handle<engine::Object> _contents;
    engine::Handle<ConfigurationManager> _configurationManager;

    COMPONENT(CostumeItemPortrait, CompositeView)
};

class CostumeItemGridItemConfig : public IGridScrollListItemConfig {
public:
    // Must be set before a grid asks for the template, because Template() dereferences it.
    const engine::Object* CellTemplate = nullptr;
    const CostumeItemConfiguration* CostumeItem = nullptr;  // whoever lists it keeps the configuration alive
    std::function<void(const CostumeItemConfiguration&)> OnClick;
    bool IsHighlighted = false;
    bool ClickEnabled = true;
    bool IsLastCopy = false;

    // With these figures, three cells side by side take 3 * 206 + 2 * 5 between them + 5 + 5 at
    // the edges = 638 units.
    int32_t Width() const override { return 206; }
    int32_t Height() const override { return 260; }
    int32_t HorizontalSpacing() const override { return 5; }
    int32_t VerticalSpacing() const override { return 10; }
    int32_t PaddingLeft() const override { return 5; }
    int32_t PaddingRight() const override { return 5; }
    int32_t PaddingTop() const override { return 100; }
    int32_t PaddingBottom() const override { return 10; }
    const engine::Object& Template() const override { return *CellTemplate; }
};

// "templates/portraits/costume_cell"
class CostumeItemPortraitGridItem : public engine::Component {
public:
    void SetConfiguration(const std::shared_ptr<CostumeItemGridItemConfig>& config);
    void Refresh();

private:
    // Shared ownership keeps the config alive while the cell holds it, but not the costume
    // configuration behind its raw pointer.
    std::shared_ptr<CostumeItemGridItemConfig> _config;

    COMPONENT(CostumeItemPortraitGridItem, engine::Component)
};

using CostumeItemGrid = PooledGridScroll<std::shared_ptr<CostumeItemGridItemConfig>, CostumeItemPortraitGridItem>;

}  // namespace morvik

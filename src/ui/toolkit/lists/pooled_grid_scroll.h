#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/scene/object.h"

namespace morvik {

// What a cell shows. The first cell's sizes hold for the whole grid; the template may differ from cell to cell.
class IGridScrollListItemConfig {
public:
    virtual ~IGridScrollListItemConfig() = default;
    virtual int32_t Width() const = 0;
    virtual int32_t Height() const = 0;
    virtual int32_t HorizontalSpacing() const { return 0; }
    virtual int32_t VerticalSpacing() const { return 0; }
    virtual int32_t PaddingLeft() const { return 0; }
    virtual int32_t PaddingRight() const { return 0; }
    virtual int32_t PaddingTop() const { return 0; }
    virtual int32_t PaddingBottom() const { return 0; }
    virtual const engine::Object& Template() const = 0;  // the root of a template that stays loaded
};

// Implemented by the component at the top of a cell's template.
template <class T>
class IGridScrollListItem {
public:
    virtual ~IGridScrollListItem() = default;
    virtual void SetConfiguration(const T& config) = 0;
};

struct GridScrollListEntry {
    std::string Name;                     // of its view's object
    Vector2 Position;                     // from the hit area's upper left corner, to the right and down
    engine::Handle<engine::Object> View;  // none while it is out of sight

    bool IsVisible() const { return static_cast<bool>(View); }
};

template <class TConfig, class TComponent>
struct GridScrollListItem : GridScrollListEntry {
    TConfig Configuration;

    engine::Found<TComponent> Component() const { return View ? View->Get<TComponent>() : nullptr; }
};

// All of a PooledGridScroll that does not depend on its types.
class PooledGridScrollBase {
public:
    static constexpr int32_t ExtraMargin = 15;

    virtual ~PooledGridScrollBase() = default;

    void Update();                                       // every frame while the grid is shown
    void RefreshConfigs();                               // shows the cells in sight anew
    float GetVerticalNormalizedPosition(int32_t index);  // for the scroll view, to bring that cell into sight

protected:
    PooledGridScrollBase(engine::Object& scrollArea, engine::Object& hitArea, bool vertical,
                         std::function<void(int32_t)> onCreateItem)
        : _scrollArea(scrollArea), _hitArea(hitArea), _onCreateItem(std::move(onCreateItem)), _vertical(vertical) {}

    virtual int32_t Count() const = 0;
    virtual GridScrollListEntry& Entry(int32_t index) = 0;
    virtual const IGridScrollListItemConfig& Config(int32_t index) const = 0;
    virtual void Configure(int32_t index) = 0;  // its view

    void Hide(int32_t index);

private:
    engine::Transform& Show(int32_t index);

    engine::Handle<engine::Object> _scrollArea, _hitArea;
    std::function<void(int32_t)> _onCreateItem;
    std::map<int32_t, std::deque<engine::Handle<engine::Object>>> _pools;  // by template
    bool _vertical;
};

// Many cells of one size, row after row, with views for those in sight only. `templates/ui/grid` fits it. TConfig is an
// IGridScrollListItemConfig, or a pointer to one.
template <class TConfig, class TComponent>
class PooledGridScroll final : public PooledGridScrollBase {
public:
    using Item = GridScrollListItem<TConfig, TComponent>;
    using Configurations = std::vector<std::pair<std::string, TConfig>>;

    // A grid that exists takes only the configurations. `onCreateItem` is told each index that gets a view.
    static void CreateOrUpdate(std::unique_ptr<PooledGridScroll>& grid, const Configurations& configs,
                               engine::Object& scrollArea, engine::Object& hitArea, bool vertical = true,
                               std::function<void(int32_t)> onCreateItem = {}) {
        if (grid) return grid->UpdateConfigurations(configs);
        grid.reset(new PooledGridScroll(scrollArea, hitArea, vertical, std::move(onCreateItem)));
        grid->Append(configs);
    }

    void UpdateConfigurations(const Configurations& configs) {
        for (int32_t i = 0; i < Count(); i++) Hide(i);
        Clear();
        Append(configs);
        Update();
    }

    // The same cells in another order; equal ones keep theirs.
    template <class Before>
    void Sort(const Before& before) {
        for (int32_t i = 0; i < Count(); i++) Hide(i);
        std::vector<Item*> order;
        for (Item& item : _items) order.push_back(&item);
        std::stable_sort(order.begin(), order.end(),
                         [&](const Item* a, const Item* b) { return before(a->Configuration, b->Configuration); });
        std::vector<Item> sorted;
        sorted.reserve(order.size());
        for (Item* item : order) sorted.push_back(std::move(*item));
        _items = std::move(sorted);
        _itemsByName.clear();
        Update();
    }
    // Forgets the entries; their views stay as they are.
    void Clear() {
        _items.clear();
        _itemsByName.clear();
    }

    const std::vector<Item>& Items() const { return _items; }
    const Item* GetItem(const std::string& name) const {  // or none
        if (_itemsByName.empty()) {
            for (size_t i = 0; i < _items.size(); i++) _itemsByName[_items[i].Name] = i;
        }
        const auto found = _itemsByName.find(name);
        return found == _itemsByName.end() ? nullptr : &_items[found->second];
    }

private:
    using PooledGridScrollBase::PooledGridScrollBase;

    void Append(const Configurations& configs) {
        _items.reserve(configs.size());
        for (const auto& [name, config] : configs) _items.push_back(Item{{.Name = name}, config});
    }
    int32_t Count() const override { return static_cast<int32_t>(_items.size()); }
    GridScrollListEntry& Entry(int32_t index) override { return _items.at(index); }
    const IGridScrollListItemConfig& Config(int32_t index) const override {
        if constexpr (std::derived_from<TConfig, IGridScrollListItemConfig>) {
            return _items.at(index).Configuration;
        } else {
            return *_items.at(index).Configuration;
        }
    }
    void Configure(int32_t index) override { _items[index].Component()->SetConfiguration(_items[index].Configuration); }

    std::vector<Item> _items;
    mutable std::map<std::string, size_t> _itemsByName;  // made at the first look-up
};

}  // namespace morvik

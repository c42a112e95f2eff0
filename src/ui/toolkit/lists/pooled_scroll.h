#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "core/support/event.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class ScrollView;
}

// What a list asks of its template. A vertical list needs none but the spacing.
class IScrollListItemBase {
public:
    virtual ~IScrollListItemBase() = default;
    virtual int32_t MinSize() const { return 0; }          // a cell's width out of focus ...
    virtual int32_t MaxSize() const { return MinSize(); }  // ... and in it
    virtual int32_t Spacing() const { return 0; }
    virtual float ScaleDuration() const { return 0; }  // seconds into focus; 0: cells do not grow by themselves
    virtual void SetPhase(float) {}                    // of the focus, 0 to 1
    virtual void ReturnedToPool() {}
};

// Implemented by the component at the top of a row's template.
template <class T>
class IScrollListItem : public IScrollListItemBase {
public:
    virtual int32_t Height(const T& config) = 0;  // asked of any view, which may be showing something else
    virtual void SetConfiguration(const T& config) = 0;
};

struct ScrollListEntry {
    std::string Name;  // of its view's object
    float Phase = 0;
    float Position = 0;                   // of its leading edge in the hit area
    float Height = 0;                     // as last measured
    engine::Handle<engine::Object> View;  // none while it is out of sight

    bool IsVisible() const { return static_cast<bool>(View); }
};

template <class TConfig, class TComponent>
struct ScrollListItem : ScrollListEntry {
    TConfig Configuration;

    engine::Found<TComponent> Component() const { return View ? View->Get<TComponent>() : nullptr; }
};

// All of a PooledScroll that does not depend on its types.
class PooledScrollBase {
public:
    static constexpr int32_t ExtraMargin = 15;
    static constexpr const char* ParkedName = "(parked)";  // of a view that shows nothing

    virtual ~PooledScrollBase() = default;

    Event<int32_t> FocusChanged;  // the cell nearest to the middle of a horizontal list

    // Call it every frame while the list is shown, and after every change of content or position.
    void Update();

    void ScrollToIndex(int32_t index);                                   // focuses and centres it at once
    Routine ScrollToIndexRoutine(int32_t index, float durationPerItem);  // horizontal; the list outlives the routine
    void SetNormalizedPosition(float position);                          // 0 is the bottom, or the left
    void AdjustVerticalPosition(float offset);
    int32_t FocusedIndex() const { return _focusedIndex; }

protected:
    PooledScrollBase(const engine::Object& itemTemplate, engine::ScrollView& scrollRect, engine::Object& hitArea,
                     bool nonMaskable, std::function<void(int32_t)> onCreateItem);

    virtual int32_t Count() const = 0;
    virtual ScrollListEntry& Entry(int32_t index) = 0;
    virtual int32_t HeightOf(int32_t index, engine::Object& measuringView) = 0;
    virtual void Configure(int32_t index) = 0;  // its view

    void FillPool(const engine::Object* exception);
    void ContentChanged() { _measured = false; }
    void HideFrom(int32_t index);
    void ForgetFirst(int32_t count);
    engine::Object& ReferenceView();
    const IScrollListItemBase& TemplateItem() const { return *_template->Get<IScrollListItemBase>(); }

private:
    void UpdateVertical();
    void UpdateHorizontal();
    bool Measure(int32_t index);  // true when its height changed
    void MeasureRows();
    void StackRows();
    int32_t IndexOfRow(int32_t row) const { return _startsFromBottom ? Count() - 1 - row : row; }
    float CellWidth(const ScrollListEntry& entry) const;
    float CentringValue(int32_t index);
    engine::Object& TakeView();
    void Park(engine::Object& view);
    engine::Transform& Show(int32_t index);
    void Hide(int32_t index);

    engine::Handle<const engine::Object> _template;
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::Object> _scrollArea, _viewPort, _hitArea;
    bool _nonMaskable;
    std::function<void(int32_t)> _onCreateItem;
    bool _vertical, _startsFromBottom;
    int32_t _focusedIndex = -1;
    engine::Handle<engine::Object> _referenceView;  // lies in the pool: another list may show or destroy it
    bool _referenceResized = false;

    std::vector<int32_t> _shown;
    bool _measured = false;
    float _measuredWidth = 0;
    int32_t _nextToMeasure = 0;
    float _contentHeight = 0;
};

// A long list with views for the rows in sight only, taken from the PoolManager. It is vertical or horizontal as its
// scroll view is, and runs from the bottom up when the hit area's pivot is at its bottom. `templates/ui/list` fits it.
//
//     _list = std::make_unique<PooledScroll<Score, ScoreRow>>(rows, _row->Root(), *_scroll, *_scroll->Content);
//     void OnFrame() override { _list->Update(); }
//
// A frame costs the same however long a vertical list is: all heights are asked when its content or width changes, and
// otherwise those of the rows in sight and of a few others in turn.
template <class TConfig, class TComponent>
class PooledScroll final : public PooledScrollBase {
public:
    using Item = ScrollListItem<TConfig, TComponent>;
    using Configurations = std::vector<std::pair<std::string, TConfig>>;

    // Destroys the hit area's children but for `exception`. `onCreateItem` is told each index that gets a view.
    PooledScroll(const Configurations& configurations, const engine::Object& itemTemplate,
                 engine::ScrollView& scrollRect, engine::Object& hitArea, bool nonMaskable = false,
                 std::function<void(int32_t)> onCreateItem = {}, const engine::Object* exception = nullptr)
        : PooledScrollBase(itemTemplate, scrollRect, hitArea, nonMaskable, std::move(onCreateItem)) {
        for (const auto& [name, config] : configurations) AddItem(name, config);
        FillPool(exception);
    }

    void AddItem(std::string name, TConfig config) {
        _items.push_back(Item{{.Name = std::move(name)}, std::move(config)});
        ContentChanged();
    }

    // The others keep their views.
    void RemoveFirst(int32_t count) {
        ForgetFirst(count);
        _items.erase(_items.begin(), _items.begin() + count);
    }

    // Entries keep their places, names and views.
    void UpdateConfigurations(const Configurations& configurations) {
        const auto count = static_cast<int32_t>(configurations.size());
        HideFrom(count);
        while (Count() > count) _items.pop_back();
        for (int32_t i = 0; i < Count(); i++) {
            _items[i].Configuration = configurations[i].second;
            if (_items[i].IsVisible()) Configure(i);
        }
        for (int32_t i = Count(); i < count; i++) AddItem(configurations[i].first, configurations[i].second);
        ContentChanged();
    }

    const std::vector<Item>& Items() const { return _items; }
    const TConfig& FocusedConfig() const { return _items.at(FocusedIndex()).Configuration; }
    engine::Found<TComponent> FocusedComponent() const { return _items.at(FocusedIndex()).Component(); }
    TComponent& ReferenceComponent() { return *ReferenceView().template Get<TComponent>(); }
    int32_t GetItemHeight(const TConfig& config) {
        return ReferenceComponent().Height(config) + TemplateItem().Spacing();
    }

private:
    int32_t Count() const override { return static_cast<int32_t>(_items.size()); }
    ScrollListEntry& Entry(int32_t index) override { return _items.at(index); }
    int32_t HeightOf(int32_t index, engine::Object& view) override {
        return view.Get<TComponent>()->Height(_items.at(index).Configuration);
    }
    void Configure(int32_t index) override { _items[index].Component()->SetConfiguration(_items[index].Configuration); }

    std::vector<Item> _items;
};

// Where a scroll view's content lies, from the middle of its parent.
Rect PlaceInParent(const engine::Object& content);

}  // namespace morvik

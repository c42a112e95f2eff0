/*
 * Lays out equal cells in a hit area as large as the whole grid, and gives views only to cells
 * near the scroll area. Update() derives the columns and rows from the first cell's sizes, stores
 * each cell's position, and calls Show() or Hide() for it. Hide() parks a view in a queue for its
 * template, and Show() looks there before it copies the template. GetVerticalNormalizedPosition()
 * reads the stored positions, so Update() has to run before it.
 */
#include "ui/toolkit/lists/pooled_grid_scroll.h"

#include "client/runtime/engine_tools.h"
#include "engine/scene/template.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace {

// A divisor of 0 gives 0, so an area too small for a single cell leads to no columns or rows
// instead of a division by zero.
int32_t Quotient(int32_t a, int32_t b) { return b > 0 ? a / b : 0; }

}  // namespace

void PooledGridScrollBase::Update() {
    if (Count() == 0) return;
    const IGridScrollListItemConfig& first = Config(0);
    const Vector2 area = _scrollArea->Transform().Size();
    const int32_t stepX = first.Width() + first.HorizontalSpacing(), stepY = first.Height() + first.VerticalSpacing();
    // The last cell needs no spacing after it, so one is added to the area: 320 with cells of 100
    // and gaps of 10 gives 330 / 110 = 3.
    const int32_t across = _vertical ? Quotient(static_cast<int32_t>(area.x) + first.HorizontalSpacing(), stepX)
                                     : Quotient(static_cast<int32_t>(area.y) + first.VerticalSpacing(), stepY);
    // Rounds up, so that a partly filled line counts: 10 cells, 3 across, make 12 / 3 = 4.
    const int32_t along = Quotient(Count() + across - 1, across);
    const int32_t columns = _vertical ? across : along, rows = _vertical ? along : across;
    _hitArea->Transform().SetSize(
        {static_cast<float>(columns * stepX + first.PaddingLeft() + first.PaddingRight() - first.HorizontalSpacing()),
         static_cast<float>(rows * stepY + first.PaddingTop() + first.PaddingBottom() - first.VerticalSpacing())});

    const Rect place = PlaceInParent(*_hitArea);
    const Vector2 cell{static_cast<float>(first.Width()), static_cast<float>(first.Height())};
    const Vector2 corner{static_cast<float>(first.PaddingLeft()), static_cast<float>(first.PaddingTop())};
    const auto margin = static_cast<float>(std::max(first.PaddingTop(), first.PaddingBottom()) + ExtraMargin);
    // A cell touches the area while their middles are at most half of both sizes apart: 200 for an
    // area of 300 and a cell of 100.
    const Vector2 reach = (area + cell) / 2 + Vector2{0, margin};  // from the middle, for a cell's middle

    for (int32_t index = 0; index < Count(); index++) {
        if (across <= 0) {
            Hide(index);
            continue;
        }
        // Cells run along the rows in either direction of scrolling: with 3 columns index 7 is in
        // column 1 of row 2, counted from 0.
        const Vector2 position =
            corner + Vector2{static_cast<float>(index % columns * stepX), static_cast<float>(index / columns * stepY)};
        // Stored for cells out of sight too, since scrolling to one needs its position.
        Entry(index).Position = position;
        const Vector2 middle = position + cell / 2;
        if (std::abs(place.XMin() + middle.x) > reach.x || std::abs(place.YMax() + ExtraMargin - middle.y) > reach.y) {
            Hide(index);
            continue;
        }
        engine::Transform& view = Show(index);
        view.SetInset(engine::Edge::Left, position.x, cell.x);
        view.SetInset(engine::Edge::Top, position.y, cell.y);
    }
}

void PooledGridScrollBase::RefreshConfigs() {
    for (int32_t index = 0; index < Count(); index++) {
        if (Entry(index).IsVisible()) Configure(index);
    }
}

// A grid that fits gives 1, and cells further down give less. With a hit area of 1000, an area of
// 400 and a cell of 100 at 450, it is 1 - 400 / 600, about 0.33.
float PooledGridScrollBase::GetVerticalNormalizedPosition(int32_t index) {
    const float cell = static_cast<float>(Config(index).Height()), area = _scrollArea->Transform().Size().y;
    const float hidden = _hitArea->Transform().Size().y - area;
    return hidden <= 0 ? 1 : 1 - UiMath::Clamp01((Entry(index).Position.y + cell - (area - cell) / 2) / hidden);
}

engine::Transform& PooledGridScrollBase::Show(int32_t index) {
    // A cell that has its view keeps it, so configuring and the callback happen only when a view
    // is newly given.
    if (engine::Object* shown = Entry(index).View.Get()) return shown->Transform();
    const engine::Object& original = Config(index).Template();
    engine::Object* view = nullptr;
    // The step pops the handle just read, whether it was dead or is the view now taken.
    for (auto& idle = _pools[original.InstanceId()]; !view && !idle.empty(); idle.pop_front())
        view = idle.front().Get();
    if (!view) view = &engine::Template::Copy(original, _hitArea.Get());
    view->SetActive(true);
    view->SetName(Entry(index).Name);
    // Has to come before Configure(), which reaches the component through this handle.
    Entry(index).View = view;
    Configure(index);
    Fire(_onCreateItem, index);
    return view->Transform();
}

// Needs the entry's configuration to find the queue, so it must run before the entries are
// cleared. A second call finds no view and does nothing.
void PooledGridScrollBase::Hide(int32_t index) {
    engine::Object* view = std::exchange(Entry(index).View, nullptr).Get();
    if (!view) return;
    view->SetName(PooledScrollBase::ParkedName);
    // The view stays active and is only moved far off, across the direction of scrolling.
    view->Transform().SetAnchoredPosition(_vertical ? Vector2{5000, 0} : Vector2{0, -5000});
    _pools[Config(index).Template().InstanceId()].emplace_back(view);
}

}  // namespace morvik

/*
 * Lays out a scrolling list so that only the entries in or near sight hold views, which come from
 * a shared pool and go back when they scroll away. Each Update works out positions from the
 * entries' heights or widths, compares them with where the content lies in its parent, and calls
 * Show or Hide to match. A vertical list keeps its stacked positions between frames and finds the
 * first row in sight by bisection, while a horizontal one walks all its cells and tracks the
 * focused one. CentringValue reads the positions of the last layout, so an Update has to come
 * before it.
 */
#include "ui/toolkit/lists/pooled_scroll.h"

#include "client/runtime/engine_tools.h"
#include "client/runtime/ui_tools.h"
#include "core/support/clock.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/lists/pool_manager.h"

namespace morvik {

// Subtracting the centre of the parent's rectangle makes the result independent of the parent's
// pivot. With that centre at 0, a content rectangle from -1000 to 0 in y and a local position of
// 200 give -800 to 200.
Rect PlaceInParent(const engine::Object& content) {
    const Rect own = content.Transform().Rect();
    const Vector2 shift = content.Transform().LocalPosition().XY() - content.Parent()->Transform().Rect().Center();
    return Rect::FromMinMax(own.Min() + shift, own.Max() + shift);
}

PooledScrollBase::PooledScrollBase(const engine::Object& itemTemplate, engine::ScrollView& scrollRect,
                                   engine::Object& hitArea, bool nonMaskable, std::function<void(int32_t)> onCreateItem)
    : _template(itemTemplate),
      _scrollRect(scrollRect),
      _scrollArea(scrollRect.Owner()),
      _viewPort(scrollRect.Viewport ? scrollRect.Viewport : _scrollArea),
      _hitArea(hitArea),
      _nonMaskable(nonMaskable),
      _onCreateItem(std::move(onCreateItem)),
      _vertical(scrollRect.Vertical),
      _startsFromBottom(UiMath::Approximately(hitArea.Transform().Pivot().y, 0)) {}

// Called from the derived constructor's body once the entries are added: Count and HeightOf are
// virtual and could not reach the derived class from this class's own constructor.
void PooledScrollBase::FillPool(const engine::Object* exception) {
    const auto spacing = static_cast<float>(TemplateItem().Spacing()), count = static_cast<float>(Count());
    float step = static_cast<float>(TemplateItem().MinSize()) + spacing;
    if (_vertical && count > 0) {
        float sum = 0;
        auto& original = const_cast<engine::Object&>(*_template);  // measuring changes nothing that is seen
        for (int32_t i = 0; i < Count(); i++) sum += static_cast<float>(HeightOf(i, original)) + spacing;
        step = sum / count + spacing;
    }
    const Vector2 area = _scrollArea->Transform().Size();
    // An area of 600 and a step of 100 give 6 views, or 4 if there are only 4 entries; an empty
    // list asks for none. The floor under step avoids a division by zero.
    const float inSight = std::max((_vertical ? area.y : area.x) / std::max(step, 1.0f), 1.0f);
    _hitArea->DestroyChildren(exception);
    PoolManager::CreatePool(*_template, static_cast<int32_t>(std::min(inSight, count)));
}

void PooledScrollBase::Update() {
    if (_vertical) {
        UpdateVertical();
    } else {
        UpdateHorizontal();
    }
}

// ---- vertical ----

bool PooledScrollBase::Measure(int32_t index) {
    const auto height = static_cast<float>(HeightOf(index, ReferenceView()));
    // The exchange stores the new height and hands back the old one, so the result tells whether
    // the stacked positions are out of date.
    return std::exchange(Entry(index).Height, height) != height;
}

void PooledScrollBase::MeasureRows() {
    constexpr int32_t MeasuredInTurn = 32;
    const float width = _hitArea->Transform().Size().x;
    // Heights may depend on the width, so a new width resizes the measuring view and makes every
    // stored height stale.
    if (std::exchange(_measuredWidth, width) != width) _referenceResized = _measured = false;
    if (Count() > 0 && !std::exchange(_referenceResized, true))
        ReferenceView().Transform().SetSize(engine::Axis::Horizontal, width);
    const bool all = !_measured;
    _measured = true;
    // A full pass restacks even if no height differs: after a removal the remaining rows must
    // still move.
    bool changed = all;
    for (const int32_t index : _shown) changed |= Measure(index);
    // The cursor goes round the list, so with 100 rows each is asked again within 4 updates. The
    // modulo also brings it back into range after entries were removed, and is not reached when
    // the list is empty.
    for (int32_t left = all ? Count() : std::min(Count(), MeasuredInTurn); left > 0; left--) {
        _nextToMeasure = (_nextToMeasure + 1) % Count();
        changed |= Measure(_nextToMeasure);
    }
    if (changed) StackRows();
}

// Leaves spacing before the first row, between rows and after the last: heights 50 and 30 with a
// spacing of 10 get positions 10 and 70 and a content height of 110. In a list that starts from
// the bottom, row 0 is the last entry, so positions rise with the row but fall with the index.
void PooledScrollBase::StackRows() {
    const auto spacing = static_cast<float>(TemplateItem().Spacing());
    _contentHeight = spacing;
    for (int32_t row = 0; row < Count(); row++) {
        ScrollListEntry& entry = Entry(IndexOfRow(row));
        entry.Position = _contentHeight;
        _contentHeight += entry.Height + spacing;
    }
    // The content fills its view at least: who wants to be as high as the rows asks for its preferred height.
    engine::FixedLayout* const present = _hitArea->Get<engine::FixedLayout>();
    engine::FixedLayout& wish = present ? *present : _hitArea->Add<engine::FixedLayout>();
    if (std::exchange(wish.Preferred.y, _contentHeight) != _contentHeight) wish.MarkChanged();
}

void PooledScrollBase::UpdateVertical() {
    engine::Transform& content = _hitArea->Transform();
    const Vector2 area = _scrollArea->Transform().Size();
    // The width comes first because MeasureRows reads it from the content; the height can follow
    // only once the rows are stacked.
    content.SetSize(engine::Axis::Horizontal, area.x);
    MeasureRows();
    content.SetSize(engine::Axis::Vertical, std::max(area.y, _contentHeight));

    // What is in sight, counted from the edge at which the list starts.
    const Rect place = PlaceInParent(*_hitArea);
    // In a list from the top, YMax is also how far into the list the middle of the view lies. With
    // YMax 500 and an area 400 high, middle is 515, from is 300 and to is 730. For either starting
    // edge the margins add up to 30 spare units at the lower edge of the view and cancel out at
    // the upper one.
    const float middle = _startsFromBottom ? -place.YMin() - ExtraMargin : place.YMax() + ExtraMargin;
    const float from = middle - area.y / 2 - ExtraMargin, to = middle + area.y / 2 + ExtraMargin;
    const auto endsBefore = [&](int32_t index) { return Entry(index).Position + Entry(index).Height <= from; };
    const auto beginsBehind = [&](int32_t index) { return Entry(index).Position >= to; };

    // Runs backwards because Hide erases from _shown, and before the showing so that freed views
    // can serve the rows coming into sight.
    for (size_t i = _shown.size(); i-- > 0;) {
        if (endsBefore(_shown[i]) || beginsBehind(_shown[i])) Hide(_shown[i]);
    }
    int32_t row = 0;
    // Relies on the rows being in order of position, as StackRows leaves them. Ends at the first
    // row that does not end before the visible range, or at Count() if there is none.
    for (int32_t end = Count(); row < end;) {
        const int32_t half = (row + end) / 2;
        if (endsBefore(IndexOfRow(half))) {
            row = half + 1;
        } else {
            end = half;
        }
    }
    for (; row < Count() && !beginsBehind(IndexOfRow(row)); row++) {
        const int32_t index = IndexOfRow(row);
        const float position = Entry(index).Position, height = Entry(index).Height;
        engine::Transform& view = Show(index);
        view.SetInset(_startsFromBottom ? engine::Edge::Bottom : engine::Edge::Top, position, height);
        view.SetInset(engine::Edge::Left, 0, area.x);
    }
}

// ---- horizontal ----

float PooledScrollBase::CellWidth(const ScrollListEntry& entry) const {
    const IScrollListItemBase& item = TemplateItem();
    return Lerp<float>(item.MinSize(), item.MaxSize(), UiMath::Clamp01(entry.Phase));
}

void PooledScrollBase::UpdateHorizontal() {
    constexpr float LongestFrame = 0.5f;
    const IScrollListItemBase& item = TemplateItem();
    const float frame = Clock::Current().UnscaledDeltaTime();
    // The share of the way into focus made this frame: 0.02 s of a 0.2 s duration is 0.1. A frame
    // of half a second or more counts as no time, so the cells do not jump after a stall.
    const float growth = frame < LongestFrame && item.ScaleDuration() > 0 ? frame / item.ScaleDuration() : 0;
    const Vector2 area = _scrollArea->Transform().Size();
    const float left = PlaceInParent(*_hitArea).XMin(), spacing = static_cast<float>(item.Spacing());
    // Room at both ends that lets the first and the last cell reach the middle at full size.
    const float margin = (_viewPort->Transform().Size().x - static_cast<float>(item.MaxSize())) / 2;

    // Phases follow the focus of the previous pass, since the new one is known only when every
    // cell has been placed.
    const int32_t focusedBefore = std::exchange(_focusedIndex, 0);
    float position = margin, nearest = std::numeric_limits<float>::max();
    for (int32_t index = 0; index < Count(); index++) {
        ScrollListEntry& entry = Entry(index);
        const float phase = entry.Phase = UiMath::MoveTowards(entry.Phase, index == focusedBefore ? 1 : 0, growth);
        // As left is counted from the parent's middle, the sum is the cell's distance from it. On
        // a tie the lower index keeps the focus.
        const float width = CellWidth(entry), distance = std::abs(left + position + width / 2);
        entry.Position = position;
        if (distance < nearest) {
            nearest = distance;
            _focusedIndex = index;
        }
        if (distance - width / 2 > area.x / 2) {
            Hide(index);
        } else {
            engine::Transform& view = Show(index);
            view.SetInset(engine::Edge::Top, 0, area.y);
            view.SetInset(engine::Edge::Left, position, width);
            view.Owner().Get<IScrollListItemBase>()->SetPhase(phase);
        }
        position += width + spacing;
    }
    // With a view of 400, sizes 100 and 160, spacing 10 and three cells of which one is in full
    // focus, margin is 120, position ends at 510 and the content is 620 wide.
    _hitArea->Transform().SetSize({margin + position - spacing, area.y});
    if (_focusedIndex != focusedBefore) FocusChanged.Fire(_focusedIndex);
}

// ---- views ----

engine::Object& PooledScrollBase::TakeView() {
    engine::Object& view = engine::Existing(PoolManager::GetFromPool(*_template, _hitArea.Get()));
    view.SetActive(true);
    if (_nonMaskable) UiTools::SetMaskable(view, false);
    view.Transform().SetAnchoredPosition(_vertical ? Vector2{5000, 0} : Vector2{0, 5000});
    return view;
}

// It stays active and where it is: showing it again costs no callbacks.
void PooledScrollBase::Park(engine::Object& view) {
    view.SetName(ParkedName);
    view.Transform().SetAnchoredPosition({-5000, -5000});
    PoolManager::ReturnToPool(&view, *_template, true, true);
}

engine::Object& PooledScrollBase::ReferenceView() {
    if (!_referenceView) {
        _referenceView = TakeView();
        // A fresh view needs its width here, because MeasureRows sets it only after the width has
        // changed.
        if (_vertical) _referenceView->Transform().SetSize(engine::Axis::Horizontal, _hitArea->Transform().Size().x);
        Park(*_referenceView);
    }
    return *_referenceView;
}

engine::Transform& PooledScrollBase::Show(int32_t index) {
    if (engine::Object* shown = Entry(index).View.Get()) return shown->Transform();
    engine::Object& view = TakeView();
    view.SetName(Entry(index).Name);
    // Stored before Configure, which reaches the component through the entry's View.
    Entry(index).View = view;
    std::erase(_shown, index);  // its earlier view was destroyed
    _shown.push_back(index);
    Configure(index);
    Fire(_onCreateItem, index);
    return view.Transform();
}

// Does nothing for an entry without a view, which UpdateHorizontal relies on when it calls this
// for each cell out of sight. If the view was destroyed, only the handle and the index in _shown
// are cleared.
void PooledScrollBase::Hide(int32_t index) {
    std::erase(_shown, index);
    engine::Object* view = std::exchange(Entry(index).View, nullptr).Get();
    if (!view) return;
    Park(*view);
    view->Get<IScrollListItemBase>()->ReturnedToPool();
}

void PooledScrollBase::HideFrom(int32_t index) {
    for (; index < Count(); index++) Hide(index);
}

// Must run while the entries still exist, and the caller must then erase exactly count of them:
// for a count of 2 the shown indices 2, 3 and 4 become 0, 1 and 2, which match the entries only
// after that.
void PooledScrollBase::ForgetFirst(int32_t count) {
    for (int32_t index = 0; index < count; index++) Hide(index);
    for (int32_t& index : _shown) index -= count;
    ContentChanged();
}

// ---- scrolling ----

void PooledScrollBase::SetNormalizedPosition(float position) {
    if (_vertical) {
        _scrollRect->SetVerticalPosition(position);
    } else {
        _scrollRect->SetHorizontalPosition(position);
    }
}

float PooledScrollBase::CentringValue(int32_t index) {
    const ScrollListEntry& entry = Entry(index);
    const Vector2 view = _viewPort->Transform().Size(), hidden = _hitArea->Transform().Size() - view;
    if (!_vertical) {
        // The scroll offset that centres the cell, as a share of the hidden width: position 230,
        // width 160, a view of 400 and content of 620 give 110 / 220 = 0.5. A single cell at full
        // size leaves nothing hidden, so it must not reach the division.
        return Count() <= 1 ? 0 : UiMath::Clamp01((entry.Position + (CellWidth(entry) - view.x) / 2) / hidden.x);
    }
    const float fromStart = UiMath::Clamp01((entry.Position - (view.y - entry.Height) / 2) / hidden.y);
    // The share is counted from the list's start, but a normalised position of 0 is the bottom, so
    // a list from the top is mirrored.
    return _startsFromBottom ? fromStart : 1 - fromStart;
}

void PooledScrollBase::ScrollToIndex(int32_t index) {
    _focusedIndex = index;
    for (int32_t i = 0; i < Count(); i++) Entry(i).Phase = i == index ? 1 : 0;
    // The first pass lays out the cells with their new phases, which CentringValue needs; the
    // second shows the entries at the new scroll position.
    Update();
    SetNormalizedPosition(CentringValue(index));
    Update();
}

Routine PooledScrollBase::ScrollToIndexRoutine(int32_t index, float durationPerItem) {
    if (index == _focusedIndex) co_return;
    const float hidden = _hitArea->Transform().Size().x - _scrollArea->Transform().Size().x;
    // Normalised units a second that pass one MinSize in durationPerItem: 100 units in 0.25 s with
    // 1000 hidden give 0.4. The floor avoids a division by zero and makes a duration of 0 arrive
    // almost at once.
    const float speed = static_cast<float>(TemplateItem().MinSize()) / std::max(hidden * durationPerItem, 1e-6f);
    while (Entry(index).Phase < 1) {
        // Worked out anew each frame, since cells change width and position as the focus moves.
        // The phase the loop waits for grows in Update, which has to keep running meanwhile.
        const float target = CentringValue(index);
        const float next = UiMath::MoveTowards(_scrollRect->HorizontalPosition(), target,
                                               Clock::Current().UnscaledDeltaTime() * speed);
        _scrollRect->SetHorizontalPosition(next);
        if (next == target && TemplateItem().ScaleDuration() <= 0) break;  // its phase would never grow
        co_yield NextFrame{};
    }
}

void PooledScrollBase::AdjustVerticalPosition(float offset) {
    _scrollRect->StopMovement();
    const float position = _scrollRect->VerticalPosition();
    const float hidden = _hitArea->Transform().Size().y - _scrollArea->Transform().Size().y;
    // Within a tenth of either end the offset is cut to what is left: at position 0.05 with 1000
    // hidden, 80 becomes 50. Beyond the end the limit changes sign and brings the content back to
    // the edge.
    if (offset > 0 && std::abs(position) < 0.1f) offset = std::min(offset, position * hidden);
    if (offset < 0 && std::abs(position) > 0.9f) offset = std::max(offset, (position - 1) * hidden);
    engine::Transform& content = _scrollRect->Content->Transform();
    content.SetAnchoredPosition(content.AnchoredPosition() + Vector2{0, offset});
    Update();
}

}  // namespace morvik

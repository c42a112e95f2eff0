/*
 * Lets a sideways swipe step through a list of ids that closes into a ring. Initialize sets list
 * and place without a report; a long enough swipe then steps and fires OnValueChanged with the
 * place in the list.
 */
#include "screens/cards/card_scroller_selector.h"

#include <cmath>

#include "client/runtime/engine_tools.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"

namespace morvik {

namespace {

constexpr float SwipeShareOfCard = 0.15f;
constexpr float FollowShareOfFinger = 0.2f;

float PixelsPerUnit(const engine::Object& object) { return engine::Existing(engine::Canvas::Of(object)).ScaleFactor(); }

}  // namespace

COMPONENT_FIELDS(CardScrollerSelector) = {FIELD(_itemsParent)};

void CardScrollerSelector::Initialize(std::vector<std::string> items, int32_t initialIndex) {
    _items = std::move(items);
    _currentIndex = initialIndex;
}

void CardScrollerSelector::SelectIndex(int32_t index) {
    if (index >= 0 && index < Count()) _currentIndex = index;
}

void CardScrollerSelector::SelectNext() {
    _currentIndex++;
    Report();
}

void CardScrollerSelector::SelectPrevious() {
    // From 0, or from -1 for a start not in the list, this leads to the last item.
    if (_currentIndex < 1) _currentIndex = Count();
    _currentIndex--;
    Report();
}

// SelectNext lets the index grow past the end, and the remainder wraps it: 5 of 5 items is 0. The
// list must not be empty, which both callers check.
int32_t CardScrollerSelector::EffectiveIndex() const { return std::abs(_currentIndex % Count()); }

std::string CardScrollerSelector::SelectedItem() const { return _items.empty() ? "" : _items[EffectiveIndex()]; }

void CardScrollerSelector::Report() {
    if (!_items.empty()) Fire(OnValueChanged, EffectiveIndex());
}

void CardScrollerSelector::OnDrag(engine::PointerEvent& event) {
    engine::Transform& card = _itemsParent->Transform();
    if (!_swipe.Follow(event)) return card.SetAnchoredPosition({});
    card.SetAnchoredPosition(card.AnchoredPosition() +
                             Vector2{event.Delta.x * FollowShareOfFinger / PixelsPerUnit(Owner()), 0});
}

void CardScrollerSelector::OnEndDrag(engine::PointerEvent& event) {
    engine::Transform& card = _itemsParent->Transform();
    card.SetAnchoredPosition({});
    const float way = _swipe.End(event);
    // The swipe is measured in pixels, so the width is converted: 1000 units at scale 2 ask for
    // more than 300 pixels.
    if (std::abs(way) <= card.Size().x * PixelsPerUnit(Owner()) * SwipeShareOfCard) return;
    way > 0 ? SelectPrevious() : SelectNext();
}

void CardScrollerSelector::OnDisabled() {
    _swipe.Drop();
    if (_itemsParent) _itemsParent->Transform().SetAnchoredPosition({});
}

}  // namespace morvik

#include "screens/cards/card_scroller_selector.h"

#include <algorithm>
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
    if (_currentIndex < 1) _currentIndex = Count();
    _currentIndex--;
    Report();
}

int32_t CardScrollerSelector::EffectiveIndex() const { return std::abs(_currentIndex % Count()); }

std::string CardScrollerSelector::SelectedItem() const { return _items.empty() ? "" : _items[EffectiveIndex()]; }

void CardScrollerSelector::Report() {
    if (!_items.empty()) Fire(OnValueChanged, EffectiveIndex());
}

void CardScrollerSelector::OnBeginDrag(engine::PointerEvent& event) {
    _pinched = _fingers++ > 0;
    _swipeStartPosition = event.Position;
}

void CardScrollerSelector::OnDrag(engine::PointerEvent& event) {
    if (_pinched) return;
    engine::Transform& card = _itemsParent->Transform();
    card.SetAnchoredPosition(card.AnchoredPosition() +
                             Vector2{event.Delta.x * FollowShareOfFinger / PixelsPerUnit(Owner()), 0});
}

void CardScrollerSelector::OnEndDrag(engine::PointerEvent& event) {
    engine::Transform& card = _itemsParent->Transform();
    card.SetAnchoredPosition({});
    _fingers = std::max(_fingers - 1, 0);
    if (_pinched) return;
    const float way = event.Position.x - _swipeStartPosition.x;
    if (std::abs(way) <= card.Size().x * PixelsPerUnit(Owner()) * SwipeShareOfCard) return;
    way > 0 ? SelectPrevious() : SelectNext();
}

void CardScrollerSelector::OnDisabled() {
    _fingers = 0;
    if (_itemsParent) _itemsParent->Transform().SetAnchoredPosition({});
}

}  // namespace morvik

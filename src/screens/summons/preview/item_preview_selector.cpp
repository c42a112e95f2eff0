/*
 * Runs a carousel in which three reused places stand on one moving strip. Selection is a position
 * that counts on through the rounds, and ItemIndexAt folds it onto the list. A step changes only
 * that position and reports it; OnFrame then slides the strip after it, refills places when the
 * centre changes and updates their phases. While a swipe goes on, the finger moves the strip
 * instead. The item list must not be empty wherever a position is folded, since that divides by
 * its size.
 */
#include <algorithm>
#include <cmath>

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "core/support/geometry/screen_math.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/summons/preview/item_preview.h"
#include "ui/presentation/overlay/screen_utilities.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

COMPONENT_FIELDS(ItemPreviewSelector) = {
    FIELD(_componentTemplate), FIELD(_itemsParent), OPTIONAL_FIELD(_optionalHitArea), FIELD(_wraped),
    FIELD(_autoRotate),
};

void ItemPreviewSelector::Initialize(Items items, float autoRotateTime, float widthMultiplier, int32_t initialIndex) {
    constexpr int32_t RoundsBehind = 10;  // to be swiped back through
    // Must come before the new list is stored, because it clears _items along with the places.
    CleanReferences();
    _items = std::move(items);
    _timeBetweenRotations = autoRotateTime;
    // The width follows the screen's scale factor: with a multiplier of 1, a factor of 1 gives 540
    // and one of 1.33 or more gives 600, cut to a whole number.
    _itemWidth = static_cast<int32_t>(ScreenMath::MapClamped(CommonUtils::ScreenWidthScaleFactor(), 1, 1.33f,
                                                             widthMultiplier * MinWidth, widthMultiplier * MaxWidth));
    // Whole rounds are added, so the item stays the same: with four items, index 2 becomes
    // position 42, and 42 % 4 is 2 again.
    _currentIndex = initialIndex + (_wraped ? RoundsBehind * Count() : 0);
    _swipe.Drop();
    if (_items.empty()) return;
    // The strip moves first, since RefreshComponents fills the places around the centre that it
    // reads from the strip.
    MoveStrip(RestingPlace(_currentIndex));
    RefreshComponents();
    // Listeners hear of the initial item too, as a change without dragging.
    OnSelectionChanged(false);
}

void ItemPreviewSelector::CleanReferences() {
    for (const auto& place : _itemPreviewComponents) {
        place->CleanReferences();
        // Places are hidden and kept, so the next list reuses them.
        place->Owner().SetActive(false);
    }
    _items.clear();
}

void ItemPreviewSelector::RefreshComponents() {
    if (_items.empty()) return;
    // Emptied places all count as free, which makes ReallocateComponents fill each of them anew.
    for (const auto& place : _itemPreviewComponents) place->CleanReferences();
    ReallocateComponents();
    UpdateComponentsPhase();
}

void ItemPreviewSelector::OnEnabled() {
    _lastRotationTime = Clock::Current().UnscaledTime();
    // Jumps to the selected item, so a slide that was cut short is not resumed.
    MoveStrip(RestingPlace(_currentIndex));
    RefreshComponents();
}

// ---- the strip ----

float ItemPreviewSelector::StripX() const { return _itemsParent->Transform().AnchoredPosition().x; }
void ItemPreviewSelector::MoveStrip(float x) { _itemsParent->Transform().SetAnchoredPosition({x, 0}); }

int32_t ItemPreviewSelector::CenterPosition() const {
    // The nearest position counts: at x = -1300 and a width of 540 the quotient is about 2.4, so
    // the centre is 2.
    return static_cast<int32_t>(std::nearbyint(-StripX() / static_cast<float>(_itemWidth)));
}

void ItemPreviewSelector::StayForNow() { _lastRotationTime = Clock::Current().UnscaledTime(); }

void ItemPreviewSelector::OnFrame() {
    if (_items.empty()) return;
    const Clock& clock = Clock::Current();
    // Nobody turns away by himself from under a finger, nor from two that pinch.
    if (!engine::Input::Current().Touches().empty()) StayForNow();
    if (!_swipe.GoesOn()) {
        const float reach = AnimationSpeed * clock.UnscaledDeltaTime();
        // Clamping the target to the reach gives constant speed without overshoot. In a frame of
        // 0.02 seconds the reach is 40: from -100 towards -540 the strip goes to -140, and within
        // the last 40 units it lands exactly.
        MoveStrip(std::clamp(RestingPlace(_currentIndex), StripX() - reach, StripX() + reach));
    }
    // Comes before the phases, so a newly filled place gets its size and colour in the same frame.
    if (CenterPosition() != _visibleCenter) ReallocateComponents();
    UpdateComponentsPhase();

    // A time of 0 or less switches the turning off, whatever _autoRotate says.
    if (_autoRotate && _timeBetweenRotations > 0 && clock.UnscaledTime() - _lastRotationTime > _timeBetweenRotations) {
        SelectNext(false);
        _lastRotationTime = clock.UnscaledTime();
    }
}

void ItemPreviewSelector::ReallocateComponents() {
    auto& places = _itemPreviewComponents;
    // Creates the three places on the first call; later calls find them there.
    while (places.size() < 3)
        places.emplace_back(_componentTemplate->Instantiate<ItemPreviewComponent>(_itemsParent.Get()));
    for (size_t i = 0; i < places.size(); i++) places[i]->Owner().Child(0).SetActive(Count() != 1 || i == 1);

    _visibleCenter = CenterPosition();
    // Free is a place without data or one that lies more than one position from the centre.
    const auto isFree = [this](const auto& place) {
        return !place->Data() || std::abs(place->CurrentIndex() - _visibleCenter) > 1;
    };
    for (int32_t position = _visibleCenter - 1; position <= _visibleCenter + 1; position++) {
        const auto standsThere = [&](const auto& place) { return place->Data() && place->CurrentIndex() == position; };
        // A place that already stands right keeps its art. When the centre goes from 42 to 43,
        // only the place at 41 is refilled, for 44.
        if (std::ranges::any_of(places, standsThere)) continue;
        // There is always one to find: if a wanted position is vacant, at most two of the three
        // places stand on the other two.
        ItemPreviewComponent& place = **std::ranges::find_if(places, isFree);
        place.Init(_items[ItemIndexAt(position)], position);
        // RestingPlace is the strip's x that brings a position to the middle, so the place itself
        // stands at the opposite value.
        place.Transform().SetAnchoredPosition({-RestingPlace(position), 0});
        place.Owner().SetActive(true);
    }
}

void ItemPreviewSelector::UpdateComponentsPhase() {
    for (const auto& place : _itemPreviewComponents) {
        const float widthsAway =
            std::abs(RestingPlace(place->CurrentIndex()) - StripX()) / static_cast<float>(_itemWidth);
        // A quarter width away gives 0.75 for the size and 0.5 for the colour; half a width away
        // gives 0.5 and 0.
        place->SetPhase(1 - widthsAway, std::clamp(1 - 2 * widthsAway, 0.0f, 1.0f));
    }
}

// ---- selection ----

const ItemPreviewData* ItemPreviewSelector::SelectedItem() const {
    return _items.empty() ? nullptr : _items[ItemIndexAt(_currentIndex)].get();
}

void ItemPreviewSelector::Step(int32_t direction, bool dragged) {
    const int32_t next = _currentIndex + direction;
    // Without wrapping, a step past either end is ignored and nobody is told.
    if (_items.empty() || (!_wraped && (next < 0 || next >= Count()))) return;
    _currentIndex = next;
    OnSelectionChanged(dragged);
}

void ItemPreviewSelector::OnSelectionChanged(bool dragged) {
    const int32_t index = ItemIndexAt(_currentIndex);
    for (const auto& place : _itemPreviewComponents) {
        // Compares items, not positions, so in a list of one or two items several places can
        // match.
        if (place->Data() == _items[index]) place->Owner().SetAsLastSibling();
    }
    Fire(OnValueChanged, index, dragged);
}

void ItemPreviewSelector::SelectIndex(int32_t index) {
    if (index < 0 || index >= Count()) return;
    // Without wrapping, position and index are the same. Otherwise the loop below counts up to the
    // next position of that item: with four items, 42 and index 1 lead to 45.
    if (!_wraped) _currentIndex = index;
    while (ItemIndexAt(_currentIndex) != index) _currentIndex++;
    MoveStrip(RestingPlace(_currentIndex));
}

void ItemPreviewSelector::SetAutoRotate(bool active) {
    _autoRotate = active;
    // Restarts the wait, so switching on does not turn the carousel at once.
    StayForNow();
}

// ---- the finger ----

void ItemPreviewSelector::OnDrag(engine::PointerEvent& event) {
    if (!_swipe.Follow(event)) return;
    const float wanted = StripX() + event.Delta.x;
    if (_items.empty() || (!_wraped && (wanted > 0 || wanted < RestingPlace(Count() - 1)))) return;
    // The ratio converts the pointer's movement to the strip's units.
    MoveStrip(StripX() + event.Delta.x * CommonUtils::ScreenReferenceHorizontalRatio());
}

void ItemPreviewSelector::OnEndDrag(engine::PointerEvent& event) {
    // In the strip's units, as it has followed the finger.
    const float way = _swipe.End(event) * CommonUtils::ScreenReferenceHorizontalRatio();
    // At a width of 540 the finger must travel more than 135 units, otherwise the strip slides
    // back.
    const int32_t swipeThreshold = _itemWidth / 4;
    if (_items.empty() || std::abs(way) <= static_cast<float>(swipeThreshold)) return;
    // One step, and one more for each full width: 200 units give one step, 600 give two at a width
    // of 540. Moving right goes back, and every step that succeeds is reported.
    for (int32_t steps = 1 + static_cast<int32_t>(std::abs(way)) / _itemWidth; steps > 0; steps--)
        Step(way > 0 ? -1 : 1, true);
}

void ItemPreviewSelector::OnPointerClick(engine::PointerEvent& event) {
    // The end of a drag or a pinch is no tap. The hit area is optional, so it is tested before its
    // transform is used.
    if (_swipe.Pinched() || event.Dragging || !OnOptionalHitAreaClick || !_optionalHitArea ||
        !_optionalHitArea->Transform().ContainsScreenPoint(event.Position))
        return;
    Fire(OnOptionalHitAreaClick);
    ZorAudio::PlaySound("ui_tap");
    ZorAudio::PlaySound("ui_tap_up", 0.1f);
}

}  // namespace morvik

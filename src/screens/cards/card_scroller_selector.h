#pragma once

#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/input/pointer.h"
#include "ui/toolkit/lists/swipe.h"

namespace morvik {

// Steps through a ring of owned ids when the card is swiped sideways.
class CardScrollerSelector : public engine::Component, public engine::PotentialDragHandler, public engine::DragHandler {
public:
    std::function<void(int32_t index)> OnValueChanged;  // may initialise the scroller anew

    void Initialize(std::vector<std::string> items, int32_t initialIndex);
    void SelectIndex(int32_t index);  // one outside the list changes nothing
    void SelectNext();
    void SelectPrevious();
    std::string SelectedItem() const;  // empty when the list is

    void OnPotentialDrag(engine::PointerEvent& event) override { _swipe.Press(event); }
    void OnBeginDrag(engine::PointerEvent& event) override { _swipe.Begin(event); }
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;

protected:
    void OnDisabled() override;

private:
    int32_t Count() const { return static_cast<int32_t>(_items.size()); }
    int32_t EffectiveIndex() const;
    void Report();

    engine::Handle<engine::Object> _itemsParent;
    std::vector<std::string> _items;
    int32_t _currentIndex = 0;
    Swipe _swipe;

    COMPONENT(CardScrollerSelector, engine::Component)
};

}  // namespace morvik

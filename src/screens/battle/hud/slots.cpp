/*
 * Fills the item slots and the row of collected code elements. An item slot is either set up with
 * a click action or emptied, and an amount below 1 leads to the emptied state. The code row fills
 * from the first slot onward through one index and brings out the special's button once the code
 * is complete.
 */
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/map/level_properties.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/hud/battle_widgets.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

// ---- items ----

COMPONENT_FIELDS(BattleItem) = {
    FIELD(_image),      FIELD(_amountShadow),  FIELD(_frame),
    FIELD(_amountText), FIELD(_selectedColor), FIELD(_unselectedColor),
};

// Image and shadow are switched on again because the slot may have been emptied before. The amount
// comes last: below 1 it empties the slot, including the click action stored here.
void BattleItem::Init(const std::string& itemId, SpriteRef sprite, int32_t amount, OnClick onClick) {
    _itemId = itemId;
    _onClick = std::move(onClick);
    _image->SetSprite(std::move(sprite));
    _image->SetEnabled(true);
    _amountShadow->Owner().SetActive(true);
    SetAmount(amount);
}

void BattleItem::ShowAsEmpty() {
    _onClick = nullptr;
    _image->SetSprite(nullptr);
    _image->SetEnabled(false);
    _amountShadow->Owner().SetActive(false);
    MarkAsSelected(false);
}

// Emptying is not undone by a higher amount later, which just writes the text; the slot needs Init
// to get its image and click action back.
void BattleItem::SetAmount(int32_t amount) {
    amount < 1 ? ShowAsEmpty() : _amountText->SetText(std::to_string(amount));
}
void BattleItem::MarkAsSelected(bool selected) { _frame->SetColor(selected ? _selectedColor : _unselectedColor); }
void BattleItem::OnPointerClick(engine::PointerEvent&) { Fire(_onClick, _itemId); }

// ---- the code ----

COMPONENT_FIELDS(BattleCodeElement) = {FIELD(_image), FIELD(_tintableGraphics)};

void BattleCodeElement::Show(SpriteRef sprite, Color glow) {
    _image->SetSprite(std::move(sprite));
    for (const engine::Handle<engine::Graphic>& graphic : _tintableGraphics) graphic->SetColor(glow);
    Owner().SetActive(true);
}

COMPONENT_FIELDS(BattleCodeElementContainer) = {
    FIELD(_codeElements),
    FIELD(_useSpecialButton),
    FIELD(_infoButtonTransform),
};

// Can be called again in mid-battle: it clears the row and replays the given elements. The view
// must be stored first, since AddCodeElement takes its sprites and colours from it.
void BattleCodeElementContainer::Configure(BattleViewController& view, int32_t maxSlotCount,
                                           const std::vector<ElementType>& currentCodeElements) {
    _view = view;
    _maxElementCount = maxSlotCount;
    // Sockets past the limit are hidden through the parent, while Show and Hide switch the element
    // inside, so an empty socket stays visible.
    for (int32_t i = 0; i < std::ssize(_codeElements); i++)
        _codeElements[i]->Owner().Parent()->SetActive(i < maxSlotCount);  // its socket
    ClearCodeElements();
    for (const ElementType element : currentCodeElements) AddCodeElement(element);
    _useSpecialButton->OnClick = [this] {
        if (_view->UserInputEnabled) _view->BattleActivity().UseEventSpecial();
    };
}

void BattleCodeElementContainer::ClearCodeElements() {
    for (const engine::Handle<BattleCodeElement>& slot : _codeElements) slot->Hide();
    _useSpecialButton->Owner().SetActive(false);
    _nextElementIndex = 0;
}

// Adds to the next free slot and ignores the element when every slot widget is taken.
void BattleCodeElementContainer::AddCodeElement(ElementType elementType) {
    if (_nextElementIndex >= std::ssize(_codeElements)) return;
    const BattleClientConfiguration& looks = _view->ClientConfig();
    _codeElements[_nextElementIndex++]->Show(
        looks.GetElementHerald(elementType, SpecialElementType::Bomb, &_view->BattleActivity().LevelProperties()),
        looks.GetHeraldGlowColor(elementType));
    // Tested after the index has moved on: with a limit of 4, the fourth element makes it 4 and
    // shows the button. The limit must not exceed the number of slot widgets, or the index never
    // reaches it.
    if (_nextElementIndex >= _maxElementCount) _useSpecialButton->Owner().SetActive(true);
}

void BattleCodeElementContainer::ShowInfo() {
    BattleActivity& battle = _view->BattleActivity();
    // A level without this property yields null, and no information opens.
    if (const auto* code = battle.Logic().FindLevelProperty(LevelPropertyType::CodeElements))
        battle.ShowStagePropertyInfo(_infoButtonTransform->Transform(), {code});
}

}  // namespace morvik

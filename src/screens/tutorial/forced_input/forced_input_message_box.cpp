/*
 * Shows the tutorials' words in a box with an optional picture, a list of described sprites and a
 * button, and keeps that box off the thing the player has to see. Configure fills the box and
 * switches it on, Place sets the room in which it is aligned, and KeepClearOf can send it to the
 * other end of that room. Covers, KeepClearOf and ButtonShown check that the box is active, so a
 * hidden one covers nothing.
 */
#include "screens/tutorial/forced_input/forced_input_message_box.h"

#include "engine/drawing/image.h"
#include "engine/input/pointer.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/battle/battle_view_controller.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

COMPONENT_FIELDS(ForcedInputMessageBox) = {
    FIELD(_text),       FIELD(_picture),   FIELD(_elementsHelper),     FIELD(_button),
    FIELD(_areaLayout), FIELD(_boxLayout), FIELD(_middleDescriptions), FIELD(_largeItem),
    FIELD(_smallItem),
};

void ForcedInputMessageBox::Configure(const TextKey& textKey, engine::Alignment anchor, const Sprite& sprite,
                                      engine::Alignment textAlignment, std::function<void()> buttonAction,
                                      const Descriptions& middleDescriptions, bool smallSprites) {
    // The same box serves one text after another, so the previous rows go before new ones are
    // added.
    _middleDescriptions->DestroyChildren();
    _middleDescriptions->SetActive(!middleDescriptions.empty());
    for (const auto& [description, picture] : middleDescriptions) {
        (smallSprites ? _smallItem : _largeItem)
            ->Instantiate<SpriteAndTextComponent>(_middleDescriptions.Get())
            .Init(picture, description);
    }

    // This has to be read before the action is moved into the click handler below, as the
    // moved-from function no longer tells whether there was one.
    _buttonShown = buttonAction != nullptr;
    _button->Owner().SetActive(_buttonShown);
    _button->OnClick = [then = std::move(buttonAction)] {
        // In a battle a hero or a special tile may lie under it.
        if (!engine::Input::Current().BackPressed()) ActivityManager::LetPlayerLook();
        then();
    };

    _text->SetKey(textKey);
    _text->SetAlignment(textAlignment);
    _areaLayout->Alignment = anchor;
    _areaLayout->MarkChanged();
    _boxLayout->Padding.Bottom = _buttonShown ? 95 : 60;
    _boxLayout->MarkChanged();

    // The elements chart has an image of its own. If the sprite passed in is the one that image
    // holds, the chart is shown and the general picture hidden; a null sprite hides both.
    const bool isChart = sprite && sprite == _elementsHelper->Sprite();
    _elementsHelper->Owner().SetActive(isChart);
    _picture->Owner().SetActive(sprite && !isChart);
    _picture->SetSprite(sprite);
    Owner().SetActive(true);
    // This comes last, with the box active and its content set, so that BoxOnScreen measures the
    // new text and not the previous one.
    engine::Layout::Rebuild(Transform());
}

void ForcedInputMessageBox::Place(MessageBoxAnchors anchors) {
    engine::Transform& room = Transform();
    room.StretchToParent();
    room.SetSizeDelta({-160, -160});
    const float height = Owner().Parent()->Transform().Size().y;
    // Half of the height beyond the stage's is added above the board: a parent 200 taller than the
    // stage moves this line down by 100, besides what StageLoweredBy gives. Anchors other than the
    // two below keep the whole parent less its margin.
    const float boardTop =
        746 + (height - BattleViewController::StageHeight) / 2 + BattleViewController::StageLoweredBy(height);
    if (anchors == MessageBoxAnchors::BattleOverEnemies) room.SetInset(engine::Edge::Top, 0, boardTop - 46);
    if (anchors == MessageBoxAnchors::BattleOverGrid) room.SetInset(engine::Edge::Top, boardTop, 780);
}

Rect ForcedInputMessageBox::BoxOnScreen() const {
    // Corners 0 and 2 are taken as the lowest and the highest, which holds as long as the box is
    // not rotated.
    const std::array<Vector3, 4> corners = _boxLayout->Transform().WorldCorners();
    return Rect::FromMinMax(corners[0].XY(), corners[2].XY());
}

bool ForcedInputMessageBox::Covers(Vector2 screenPoint) const {
    return Owner().Active() && BoxOnScreen().Contains(screenPoint);
}

void ForcedInputMessageBox::KeepClearOf(const Rect& onScreen) {
    if (!Owner().Active() || !BoxOnScreen().Overlaps(onScreen)) return;
    // Local y grows upwards, so a target above the middle of the room sends the box to the bottom.
    const bool isHigh = Transform().ToLocal(onScreen.Center()).y > Transform().Rect().Center().y;
    const engine::Alignment farEdge = isHigh ? engine::Alignment::LowerCenter : engine::Alignment::UpperCenter;
    // The layout is marked only when the alignment really changes, so repeated calls cost no new
    // layout.
    if (std::exchange(_areaLayout->Alignment, farEdge) != farEdge) _areaLayout->MarkChanged();
}

bool ForcedInputMessageBox::ButtonShown() const { return _buttonShown && Owner().Active(); }

CustomButton& ForcedInputMessageBox::Button() const { return *_button; }

void ForcedInputMessageBox::OnDisabled() {
    if (_middleDescriptions) _middleDescriptions->DestroyChildren();
}

}  // namespace morvik

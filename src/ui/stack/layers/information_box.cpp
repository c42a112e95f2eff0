/*
 * Fills, places and closes the tooltip. The Show methods return at once if a box is already open;
 * otherwise Begin resets the common parts, the method adds its own contents, and Open makes the
 * box active out of sight. One delayed step later the box is measured, widened if it is too high,
 * and put above or below its target. From then on OnFrame watches the target and the touches and
 * calls Dismiss, which also destroys the custom contents. Contents must therefore be complete
 * before the delayed step measures them.
 */
#include "ui/stack/layers/information_box.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "core/support/text.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/input/pointer.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(InformationBox) = {
    FIELD(_title),
    FIELD(_itemType),
    FIELD(_itemTypeElements),
    FIELD(_message),
    FIELD(_titleSecondary),
    FIELD(_messageSecondary),
    FIELD(_titleThird),
    FIELD(_messageThird),
    FIELD(_timer),
    FIELD(_frameTransform),
    FIELD(_buttons),
    FIELD(_paddingX),
    FIELD(_paddingY),
    FIELD(_stars),
    FIELD(_topCustomContentParent),
    FIELD(_customContentParent),
    FIELD(_customTextsParent),
    FIELD(_border),
};

Event<> InformationBox::OnInfoBoxDismissed;

namespace {

// The grace time keeps the touch that opened the box from closing it again at once.
constexpr float GraceSeconds = 0.2f, GapToTarget = 20;
// Counted in UTF-16 units: a message of 100 keeps the default width of 460, one of 101 gets 620.
constexpr size_t LongMessageLength = 101;

// A label with an empty key is hidden and keeps its old text, so whoever activates it later must
// set a key first.
void ShowUnlessEmpty(StyledText& label, const TextKey& key) {
    if (!key.Id.empty()) label.SetKey(key);
    label.Owner().SetActive(!key.Id.empty());
}

// If either text is missing, both labels stay as they are. That means hidden only because Begin
// has run before.
void ShowPair(StyledText& titleLabel, const TextKey& title, StyledText& messageLabel, const TextKey& message) {
    if (title.Id.empty() || message.Id.empty()) return;
    ShowUnlessEmpty(titleLabel, title);
    ShowUnlessEmpty(messageLabel, message);
}

std::string ItemTypeKeyOf(const ItemConfiguration& item) {
    const auto* refill = item.As<RefillItemConfiguration>();
    // The battle check goes before the item's own type, so a battle item is named as one whatever
    // type it reports.
    return Language::GetItemTypeKey(item.IsBattleItem() ? ItemType::Battle : item.ItemType(),
                                    item.Id == "lottery_zombie_badge" || item.Id == "lottery_assassin_badge",
                                    item.Id == "misc_talents_reset",
                                    refill && refill->IsRefillOfCategory(RefillCategory::Energy));
}

// Whether heroes or weapons of that colour are upgraded with it.
bool ServesElement(const ItemConfiguration& item, ElementType element, const LogicConfiguration& config) {
    // A weapon part is judged by its own element alone and does not get as far as the recipes.
    if (const auto* part = item.As<WeaponPartItemConfiguration>()) {
        return part->Element == element || part->Element == ElementType::All;
    }
    if (item.ItemType() != ItemType::HeroCrafting) return false;
    for (const auto& recipe : config.HeroAscension->Recipes) {
        const auto& items = recipe->CostByElement(element).ItemToCount;
        // One recipe that costs this item for the element is enough. A recipe may have no item
        // list for it, hence the test for null.
        if (items && items->ContainsKey(item.Id)) return true;
    }
    return false;
}

// With a limit of 100, 130 becomes 100 and -130 becomes -100. A limit of zero or less means that
// the box leaves no room to move, so it is centred; std::clamp must not be called with its bounds
// reversed.
float WithinLimit(float value, float limit) { return limit > 0 ? std::clamp(value, -limit, limit) : 0; }

}  // namespace

// ---- contents ----

// Everything else is hidden.
void InformationBox::Begin(const TextKey& title, const TextKey& message, float width, int32_t rarity) {
    // The three containers for custom contents are not reset here, since Dismiss hides and empties
    // them.
    ShowUnlessEmpty(*_title, title);
    ShowUnlessEmpty(*_message, message);
    // An earlier Show may have left another alignment on this shared label.
    _message->SetAlignment(engine::Alignment::MiddleCenter);
    for (const auto& label : {_titleSecondary, _messageSecondary, _titleThird, _messageThird, _timer}) {
        label->Owner().SetActive(false);
    }
    for (const auto& button : _buttons) button->Owner().SetActive(false);
    _itemType->Owner().Parent()->SetActive(false);
    _border->SetActive(false);
    _stars->Parent()->SetActive(rarity > 0);
    // At a height of 40, a rarity of 3 gives a width of 120, which is room for three stars.
    _stars->Transform().SetSize(engine::Axis::Horizontal, _stars->Transform().Size().y * rarity);  // stars are square
    _frameTransform->Transform().SetSize(engine::Axis::Horizontal, width);
}

void InformationBox::Show(const TextKey& title, const TextKey& message, int32_t rarity, engine::Transform& target,
                          engine::Alignment descriptionAlignment, VerticalPosition verticalPosition,
                          std::shared_ptr<const IGameTimer> messageTimer, const TextKey& titleSecondary,
                          const TextKey& messageSecondary, const TextKey& titleThird, const TextKey& messageThird) {
    if (IsShown()) return;
    // An empty title is only logged; the box still opens, without its title label.
    if (title.Id.empty()) {
        engine::EngineLog::Write(
            LogKind::Error,
            "WARNING: Tooltip title cannot be empty if it has a description! Please add an appropriate title.");
    }
    // The length is that of the text in the player's language, not of the key, so one message can
    // be wide in one language and narrow in another.
    const bool isLong = !message.Id.empty() && Utf16Length(Language::GetText(message)) >= LongMessageLength;
    Begin(title, message, isLong ? LongWidth : DefaultWidth, rarity);
    // Has to follow Begin, which centres the message.
    _message->SetAlignment(descriptionAlignment);
    ShowPair(*_titleSecondary, titleSecondary, *_messageSecondary, messageSecondary);
    ShowPair(*_titleThird, titleThird, *_messageThird, messageThird);
    if (messageTimer) {
        _timer->SetKey(std::move(messageTimer), 2);
        _timer->Owner().SetActive(true);
    }
    Open(target, verticalPosition, false);
}

void InformationBox::Show(const TextKey& title, const TextKey& message, engine::Transform& target,
                          VerticalPosition verticalPosition, bool goldenBorder,
                          const std::vector<ButtonInfo>& buttons) {
    if (IsShown()) return;
    Begin(title, message, DefaultWidth);
    _border->SetActive(goldenBorder);
    // Buttons beyond those of the template are dropped, and template buttons without contents stay
    // hidden as Begin left them.
    for (size_t i = 0; i < std::min(buttons.size(), _buttons.size()); i++) {
        GenericButton& button = *_buttons[i];
        // Clears the widths that EqualizeButtons fixed at an earlier opening, so that the new
        // contents are measured by themselves.
        button.SetMinimumWidth(0);
        button.SetMaximumWidth(0);
        button.Owner().SetActive(true);
        button.SetContents(buttons[i].Contents);
        button.SetStyle(buttons[i].ButtonStyle);
        button.OnClick = buttons[i].OnClick;
    }
    Open(target, verticalPosition, true);
}

void InformationBox::Show(const TextKey& title, const TextKey& message, engine::Transform& target,
                          VerticalPosition verticalPosition, bool wideMode, bool customContentsOnTop,
                          const std::vector<engine::Object*>& customContents) {
    // The box takes over the custom contents in either case: an ignored request destroys them
    // here, and shown ones go with their container in Dismiss.
    if (IsShown()) {
        for (engine::Object* content : customContents) content->Destroy();
        return;
    }
    Begin(title, message, wideMode ? LongWidth : DefaultWidth);
    engine::Object& container = customContentsOnTop ? *_topCustomContentParent : *_customContentParent;
    container.SetActive(!customContents.empty());
    for (engine::Object* content : customContents) content->SetParent(&container);
    Open(target, verticalPosition, false);
}

void InformationBox::ShowCustomTexts(const TextKey& title, engine::Transform& target, int32_t rarity,
                                     const std::vector<InfoBoxText>& texts) {
    if (IsShown()) return;
    Begin(title, {}, LongWidth, rarity);
    _customTextsParent->SetActive(!texts.empty());
    for (const InfoBoxText& text : texts) {
        // The message label serves as the pattern for the paragraphs. Begin was given no message,
        // so the label itself is hidden, and ShowUnlessEmpty sets the active state of each copy.
        StyledText& paragraph = *engine::Template::Copy(_message->Owner(), _customTextsParent.Get()).Get<StyledText>();
        ShowUnlessEmpty(paragraph, text.TextKey);
        paragraph.SetAlignment(text.Alignment);
    }
    Open(target, VerticalPosition::Auto, false);
}

void InformationBox::ShowItemExtraInfo(ConfigurationManager& configurationManager, const ItemConfiguration& itemConfig,
                                       engine::Transform& target, const std::vector<InfoBoxText>& texts,
                                       int32_t rarity) {
    // ShowCustomTexts makes this test too, but returns nothing to tell by. Without it here, an
    // ignored request would go on to change the type row of the tooltip already open.
    if (IsShown()) return;
    // The box is open after this call, yet the type row below is still filled in time, because
    // size and place are worked out later.
    ShowCustomTexts(Language::GetItemNameKey(itemConfig.Id), target, rarity, texts);
    if (itemConfig.ItemType() == ItemType::None) return;
    _itemType->SetKey(ItemTypeKeyOf(itemConfig));
    const auto config = configurationManager.LogicConfiguration();
    for (size_t i = 0; i < _itemTypeElements.size(); i++) {
        // Slot 0 belongs to the element with the value 1, so the order of the template's list must
        // follow the enum.
        _itemTypeElements[i]->SetActive(ServesElement(itemConfig, static_cast<ElementType>(i + 1), *config));
    }
    _itemType->Owner().Parent()->SetActive(true);
}

// ---- its place ----

// It waits out of sight for a frame, until its texts have their sizes.
void InformationBox::Open(engine::Transform& target, VerticalPosition verticalPosition, bool withButtons) {
    // The box must be active for its layout to be worked out, so it is moved far down instead of
    // being hidden.
    _frameTransform->Transform().SetAnchoredPosition({0, -10000});
    _hideCooldown = GraceSeconds;
    _places.clear();
    // The target comes first, then its parents outwards. PlaceIsShown relies on this order, and
    // the list has at least one entry.
    for (engine::Object* place = &target.Owner(); place; place = place->Parent()) _places.emplace_back(place);
    Owner().SetActive(true);
    if (withButtons) ActivityManager::LetPlayerLook();
    BehaviourExtension::ExecuteDelayedAction(*this, [this, verticalPosition, withButtons] {
        // The target may have been destroyed during the wait, and then there is nothing to stand
        // beside.
        if (!_places.front()) return;
        // The order matters: the buttons decide the width, the width decides how the text wraps
        // and so the height, and the place depends on both.
        if (withButtons) EqualizeButtons();
        FitHeight();
        PlaceBeside(_places.front()->Transform(), verticalPosition);
        BehaviourExtension::StartTask(
            *this, CommonUtils::RevealAnimationTask(_frameTransform->Transform(),
                                                    UiAnimations::Instance().InfoBoxRevealAnimation, 0, nullptr, true));
    });
}

// All buttons get the width of the widest visible one, but at least 380. A widest of 410.6 is cut
// to 410 and makes the frame 480 wide; narrow buttons give 380 and 450.
void InformationBox::EqualizeButtons() {
    float width = MinimumButtonsWidth;
    for (const auto& button : _buttons) {
        if (button->Owner().Active()) width = std::max(width, button->GetSize(engine::Axis::Horizontal).Preferred);
    }
    for (const auto& button : _buttons) {
        button->SetMinimumWidth(static_cast<int32_t>(width));
        button->SetMaximumWidth(static_cast<int32_t>(width));
    }
    _frameTransform->Transform().SetSize(engine::Axis::Horizontal, static_cast<int32_t>(width) + ButtonsPadding);
}

// What is too high for the screen, such as a long list of chances, grows wider.
void InformationBox::FitHeight() {
    engine::Transform& frame = _frameTransform->Transform();
    engine::Layout::Rebuild(frame);
    const Vector2 room = Transform().Size();
    // The height is tested before each widening. In a room 1000 high with a padding of 40, a frame
    // over 920 goes to 620 and, if still too high, to 860. That last width stays, whatever the
    // height.
    for (const float width : {LongWidth, WidestWidth}) {
        if (frame.Size().y <= room.y - 2 * _paddingY) return;
        frame.SetSize(engine::Axis::Horizontal, width);
        engine::Layout::Rebuild(frame);
    }
}

void InformationBox::PlaceBeside(const engine::Transform& target, VerticalPosition verticalPosition) {
    const auto corners = target.WorldCorners();
    // The target may lie under quite another parent, so its corners are brought into this box's
    // own space, the one in which the frame is positioned.
    const Vector3 low = Transform().ToLocal(corners[0]), high = Transform().ToLocal(corners[2]);
    Vector2 position{(low.x + high.x) / 2, (low.y + high.y) / 2};

    const Vector2 size = _frameTransform->Transform().Size(), room = Transform().Size();
    // This is the distance between the two centres: a target 100 high and a box 200 high give 150
    // + 20 = 170.
    const float offset = (std::abs(high.y - low.y) + size.y) / 2 + GapToTarget;
    bool below = verticalPosition == VerticalPosition::Bottom;
    if (verticalPosition == VerticalPosition::Auto) {
        // Rather over the target itself than over "Claim".
        below = position.y >= 0 && !CoversDialogButtons(target, position.y - offset - size.y / 2);
    }
    position.y += below ? -offset : offset;
    // Staying on the screen goes before the gap, so near an edge the box can be pushed over its
    // target. In a room 1000 wide with a padding of 20, a box of 460 may move 250 to either side.
    _frameTransform->Transform().SetAnchoredPosition({WithinLimit(position.x, (room.x - size.x) / 2 - _paddingX),
                                                      WithinLimit(position.y, (room.y - size.y) / 2 - _paddingY)});
}

// Whether a box that reaches so far down from the target hides what the dialog asks for, such as "Claim".
bool InformationBox::CoversDialogButtons(const engine::Transform& target, float lowerEdge) const {
    const auto dialog = target.Owner().GetInAncestors<DialogFrame>();
    // Outside a dialog, or in one without buttons, there is nothing to cover.
    if (!dialog || dialog->ButtonContainer().Children().empty()) return false;
    const float highest = Transform().ToLocal(dialog->ButtonContainer().Transform().WorldCorners()[2]).y;
    // The target must itself lie wholly above the buttons, or a tooltip for something beside or
    // below them would be turned for no gain. With the buttons' top at -200, a lower edge of -220
    // and the target's bottom at 0, the box does cover them.
    return lowerEdge < highest && Transform().ToLocal(target.WorldCorners()[0]).y >= highest;
}

// ---- closing ----

// A row whose list was filled anew meanwhile still has its place.
bool InformationBox::PlaceIsShown() const {
    // Handles of destroyed objects compare equal to null, so this finds the innermost object that
    // still exists. If none is left, the place counts as not shown.
    const auto left = std::ranges::find_if(_places, [](const auto& place) { return place != nullptr; });
    return left != _places.end() && (*left)->ActiveInTree();
}

void InformationBox::OnFrame() {
    const engine::Input& input = engine::Input::Current();
    // A vanished place or a turned wheel closes the box even within the grace time.
    if (!PlaceIsShown() || input.WheelTurned()) return Dismiss();
    if (_hideCooldown > 0) {
        // Unscaled time, so the grace time also runs out while the game's own time is slowed or
        // stopped.
        _hideCooldown -= Clock::Current().UnscaledDeltaTime();
        return;
    }
    const auto& touches = input.Touches();
    // Only the first touch is looked at, and one inside the frame leaves the box open.
    if (!touches.empty() && !_frameTransform->Transform().ContainsScreenPoint(touches.front().Position)) Dismiss();
}

void InformationBox::Dismiss() {
    // Has to come before the box is made inactive, because IsShown reads that very state. A box
    // with buttons made the same call when it opened. The template must have at least one button.
    if (IsShown() && _buttons.front()->Owner().Active()) ActivityManager::LetPlayerLook();
    Owner().SetActive(false);
    for (const auto& container : {_topCustomContentParent, _customContentParent, _customTextsParent}) {
        container->SetActive(false);
        container->DestroyChildren();
    }
    // Fires at every call, even if no box was open, so listeners must not take it as proof that
    // one was.
    OnInfoBoxDismissed.Fire();
}

}  // namespace morvik

/*
 * Builds a dialog's frame from a template when a part is first asked for, then keeps panel, head
 * and the Contents and Buttons children in step. Sizing runs one way: GivePanelSize sets the
 * panel, then PlaceChildren moves the head and copies the places to the children. Lists that fill
 * late feed a measured height back through OnLateFrame. The setters for texts, style and
 * dismissing store what they apply, so that RefreshContents can apply it again on enabling.
 */
#include "ui/stack/dialogs/dialog_frame.h"

#include <algorithm>

#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/layout/rect_transform_extensions.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(DialogFrame) = {
    FIELD(_size), FIELD(_style), FIELD(_maxFillContents), FIELD(_fitted), FIELD(_opaqueImages),
};

namespace {

constexpr float LeastRoomForRows = 300;  // while a list is still empty, and for it to show any

// Of all of a list's rows, in sight or not, or of what a group holds.
float HeightOfContents(const engine::Object& object) {
    const engine::ScrollView* const list = object.Get<engine::ScrollView>();
    const engine::Object& contents = list && list->Content ? *list->Content : object;
    return engine::Layout::PreferredSize(contents.Transform(), engine::Axis::Vertical);
}

// Title and close button stand out over the panel's edge, but not over the screen's, nor under a notch.
void KeepHeadOnScreen(engine::Object& panel, Vector2 screen) {
    constexpr float Overhang = 56, NotchHeight = 100;
    // The margin on each side of a centred panel. A panel 1040 wide on a screen 1080 wide has 20,
    // so left becomes 56 - 16 - 20 = 20 and the title narrows by 40.
    const Vector2 room = (screen - panel.Transform().Size()) * 0.5f;
    const float down = std::max(Overhang + (DeviceInfo::HasNotch() ? NotchHeight : 0) - room.y, 0.0f);
    const float left = std::max(Overhang - 16 - room.x, 0.0f);
    engine::Transform& title = panel.Find("Title")->Transform();
    title.SetAnchoredPosition({0, -16 - down});
    title.SetSizeDelta({-170 - 2 * left, title.SizeDelta().y});
    panel.Find("CloseButton")->Transform().SetAnchoredPosition({-32 - left, -28 - down});
    panel.Find(DialogFrame::ContentsName)->Transform().SetOffsetMax({-60, -120 - down});
}

}  // namespace

// A side of 0 is the screen's.
Vector2 DialogFrame::GetFrameSize(DialogSize size) {
    using enum DialogSize;
    switch (size) {
        case Default: break;
        case Large: return {1000, 1500};
        case Medium: return {1000, 900};
        case ExtraLarge: return {1040, 1550};
        case MediumPlus: return {1000, 1100};
        case LargeMinus: return {1000, 1300};
        case DefaultPlus: return {1000, 743};
        case MediumThin: return {900, 1100};
        case LargeThin: return {900, 1500};
        case MediumThinMinus: return {900, 1000};
        case LargePlus: return {1000, 1600};
        case MediumMinus: return {1000, 720};
        case LargePlusPlus: return {1000, 1670};
        case MediumPlusPlus: return {1000, 1200};
        case Fullscreen: return {0, 0};
        case Small: return {1200, 370};
        case TeamSelector: return {1056, 0};
        case AlmostFullscreen: return {1000, 1800};
        case SmallThinPlus: return {1000, 470};
        case MediumThinMinus2: return {900, 720};
    }
    return {846, 743};
}

// ---- building ----

void DialogFrame::SetupReferences() {
    if (_parts) return;
    Transform().StretchToParent();
    // _parts has to be set before ResizeAsNeeded, which comes back here through Part and would
    // otherwise build without end.
    _parts = UiTemplateTools::EnsureTemplate(Owner(), UiTemplateReference("DialogFrameTemplate"));
    ResizeAsNeeded();
}

// Builds the frame on first use, so no setter needs a check of its own. The path must exist in the
// template, since the result is dereferenced at once.
engine::Object& DialogFrame::Part(std::string_view path) {
    SetupReferences();
    return *_parts->Find(path);
}

// Keeps a child that is already there, with all it holds, and so can run again after each change
// of size.
engine::Object& DialogFrame::SetUpChild(const char* name, int32_t siblingIndex) {
    engine::Object* const present = Owner().Find(name);
    engine::Object& child = present ? *present : engine::Object::Create(name, &Owner());
    child.SetSiblingIndex(siblingIndex);
    RectTransformExtensions::CopyLayout(child.Transform(), Part("Frame").Find(name)->Transform(), Transform());
    return child;
}

void DialogFrame::PlaceChildren() {
    // Must come first: it moves the template's Contents, whose place SetUpChild then copies.
    KeepHeadOnScreen(Part("Frame"), Transform().Size());
    engine::Object& contents = SetUpChild(ContentsName, 1);
    if (_maxFillContents) GivePanelSize(contents.Transform());

    engine::Object& buttons = SetUpChild(ButtonsName, 2);
    engine::HorizontalGroup* const present = buttons.Get<engine::HorizontalGroup>();
    engine::HorizontalGroup& row = present ? *present : buttons.Add<engine::HorizontalGroup>();
    // Starts from the template's values each time, so the spacing below has to follow it. Two
    // buttons stand 30 apart, three or more get no spacing, and a single one keeps the template's.
    engine::Template::CopyFields(row, *Part("Frame/Buttons").Get<engine::HorizontalGroup>());
    if (buttons.ChildCount() >= 2) row.Spacing = buttons.ChildCount() == 2 ? 30 : 0;
    row.MarkChanged();
}

// A side above 0 has both anchors at 0.5 and is an exact length; a side of 0 has anchors 0 and 1
// and follows the parent. TeamSelector, {1056, 0}, is thus 1056 wide and as high as its parent. A
// fitted _height replaces the size's own.
void DialogFrame::GivePanelSize(engine::Transform& rect) const {
    Vector2 size = GetFrameSize(_size);
    if (_height > 0) size.y = _height;
    const Vector2 min{size.x > 0 ? 0.5f : 0, size.y > 0 ? 0.5f : 0};
    rect.SetAnchors(min, {1 - min.x, 1 - min.y});
    rect.SetSizeDelta(size);
    rect.SetAnchoredPosition({});
}

void DialogFrame::ResizeAsNeeded() {
    GivePanelSize(Part("Frame").Transform());
    PlaceChildren();
}

// Lists are filled late, and their rows come, go and are filtered.
void DialogFrame::OnLateFrame() {
    if (_fitted.empty()) return;
    const float largest = GetFrameSize(_size).y;
    float height = 0;
    for (const auto& fitted : _fitted) {
        if (!fitted || !fitted->ActiveInTree()) continue;
        // What the panel needs besides the list. With a panel of 900 and a list of 600 that is
        // 300: rows of 450 in all give 750, rows of 100 give 600 by the minimum, and rows of 2000
        // stop at the largest, say 900.
        const float others = Part("Frame").Transform().Size().y - fitted->Transform().Size().y;
        height = std::max(height, std::min(others + std::max(HeightOfContents(*fitted), LeastRoomForRows), largest));
    }
    // Once the list has shrunk with the panel the same sum comes out again, and this ends the
    // resizing.
    if (std::abs(height - _height) < 1) return;
    _height = height;
    ResizeAsNeeded();
}

void DialogFrame::OnRectResized() {
    if (_parts && Transform().LocalScale().x != 0) PlaceChildren();
}

void DialogFrame::SetSize(DialogSize size) {
    _size = size;
    ResizeAsNeeded();
}

engine::Object& DialogFrame::Contents() {
    SetupReferences();
    return *Owner().Find(ContentsName);
}

engine::Object& DialogFrame::ButtonContainer() {
    SetupReferences();
    return *Owner().Find(ButtonsName);
}

void DialogFrame::AddButton(GenericButton& button) { button.Owner().SetParent(&ButtonContainer()); }

// ---- looks ----

void DialogFrame::SetTitleKey(const TextKey& key) {
    // The subtitle lies inside Title, so an empty title hides both.
    _titleKey = key;
    if (!key.Id.empty()) Part("Frame/Title/Title").Get<StyledText>()->SetKey(key);
    Part("Frame/Title").SetActive(!key.Id.empty());
}

void DialogFrame::SetSubtitleKey(const TextKey& key) {
    _subtitleKey = key;
    engine::Object& subtitle = Part("Frame/Title/Subtitle");
    if (!key.Id.empty()) subtitle.Get<StyledText>()->SetKey(key);
    subtitle.SetActive(!key.Id.empty());
}

void DialogFrame::SetDismissable(bool dismissable) {
    _dismissable = dismissable;
    Part("Dimmer").Get<CustomButton>()->SetInteractable(dismissable);
    // These two styles go without a close button even when dismissable, though the dimmer still
    // takes the tap.
    Part("Frame/CloseButton")
        .SetActive(dismissable && _style != DialogStyle::CustomDialog && _style != DialogStyle::HeroCard);
}

void DialogFrame::SetStyle(DialogStyle style) {
    _style = style;
    const auto show = [this](bool shown, std::initializer_list<const char*> paths) {
        for (const char* path : paths) Part("Frame").Find(path)->SetActive(shown);
    };
    switch (style) {
        case DialogStyle::HeroCard: return show(false, {"BackgroundImage", "Shadow", "Title", "CloseButton"});
        case DialogStyle::Bling: return show(true, {"Title/FreeGlow", "Border"});
        case DialogStyle::MysticBling: return show(true, {"Title/BannerPurple", "FreeGlowPurple"});
        case DialogStyle::CustomDialog:
            return show(false,
                        {"BackgroundImage", "Shadow", "Title/BannerPurple", "FreeGlowPurple", "Border", "CloseButton"});
        default: return;
    }
}

engine::Image* DialogFrame::Dimmer() { return Part("Dimmer").Get<engine::Image>(); }
float DialogFrame::DimmerAlpha() { return Dimmer()->Color().a; }
void DialogFrame::SetDimmerAlpha(float alpha) { Dimmer()->SetAlpha(alpha); }

// Goes by the size's own height, not the fitted one: LargeMinus, at 1300, just reaches the
// threshold and gets 0.8, while MediumPlusPlus, at 1200, gets 0.7.
float DialogFrame::TargetAlpha() const {
    if (_size == DialogSize::AlmostFullscreen) return DimmerAlphaFullScreenDialog;
    return GetFrameSize(_size).y >= LargeDialogYThreshold ? DimmerAlphaLargeDialog : DimmerAlphaSmallDialog;
}

// The style comes after the title, because SetTitleKey shows a title that HeroCard has to hide
// again.
void DialogFrame::RefreshContents() {
    SetTitleKey(_titleKey);
    SetSubtitleKey(_subtitleKey);
    SetStyle(_style);
    SetDismissable(_dismissable);
    if (!AnimatingDimmer) SetDimmerAlpha(TargetAlpha());
}

void DialogFrame::OnEnabled() {
    RefreshContents();
    ResizeAsNeeded();
    for (const char* path : {"Dimmer", "Frame/CloseButton"}) {
        // Assigned, not added, so enabling again leaves one handler. Dismissed is read at the tap,
        // so it may be set later.
        Part(path).Get<CustomButton>()->OnClick = [this] { Fire(Dismissed); };
    }
}

}  // namespace morvik

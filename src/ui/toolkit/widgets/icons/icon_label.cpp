/*
 * Builds the icon and the text from a shared template the first time Text() is called, and passes
 * later changes on to the objects in it. The setters for the icon, the key, the time, the colour
 * and the outline go through Text(), so any of them may be the call that builds the contents. What
 * they put in the fields is applied again by that first build.
 */
#include "ui/toolkit/widgets/icons/icon_label.h"

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(IconLabel) = {
    FIELD(_iconType),     KEY_FIELD(_textKey),     FIELD(_customWidth),
    FIELD(_customHeight), FIELD(_customTextColor), FIELD(_customOutlineSize),
};

namespace {
const UiTemplateReference IconLabelTemplate("IconLabelTemplate");
}

FreetypeText& IconLabel::Text() {
    if (_text) return *_text;
    engine::Object& contents = UiTemplateTools::EnsureTemplate(Owner(), IconLabelTemplate);
    contents.Transform().StretchToParent();
    // _text has to be set before the calls below: SetIconType, SetTextColor and SetOutlineSize ask
    // for Text() themselves and would otherwise build without end.
    _text = contents.Find("Text")->Get<FreetypeText>();
    _text->SetKeyId(_textKey);
    SetIconType(_iconType);
    SetTextColor(_customTextColor);
    SetOutlineSize(_customOutlineSize);
    Resize();
    return *_text;
}

void IconLabel::SetIconType(morvik::IconType icon) {
    _iconType = icon;
    engine::Image& image = *Text().Owner().Parent()->Find("Icon")->Get<engine::Image>();
    image.SetSprite(CommonIcons::GetIcon(icon));
    image.SetEnabled(icon != morvik::IconType::None);
}

void IconLabel::SetTextKey(const morvik::TextKey& key) {
    Text().SetKey(key);
    _textKey = key.Id;
}

void IconLabel::SetFriendlyTime(int64_t time, int32_t maxUnits) { Text().SetFriendlyTime(time, maxUnits); }

void IconLabel::SetTextColor(Color color) {
    _customTextColor = color;
    Text().SetColor(color);
}

void IconLabel::SetOutlineSize(int32_t size) {
    _customOutlineSize = size;
    engine::Outline& outline = *Text().Get<engine::Outline>();
    // A size of 2 gives the distance (2, -2), to the right and down by equal parts; 0 switches the
    // outline off.
    outline.SetDistance(Vector2{1, -1} * static_cast<float>(size));
    outline.SetEnabled(size != 0);
}

void IconLabel::SetWidth(int32_t width) {
    // A negative width becomes 0, and so the template's.
    _customWidth = std::max(width, 0);
    Resize();
}

void IconLabel::SetHeight(int32_t height) {
    _customHeight = std::max(height, 0);
    Resize();
}

void IconLabel::Resize() {
    // Measures the template's root and not this object, so that a side set back to 0 gets its
    // usual length again. A width of 300 with a height of 0 changes the width alone.
    const Vector2 usual = IconLabelTemplate->Root().Transform().Size();
    Transform().SetSize({_customWidth > 0 ? _customWidth : usual.x, _customHeight > 0 ? _customHeight : usual.y});
}

}  // namespace morvik

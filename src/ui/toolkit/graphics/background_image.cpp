/*
 * Builds a panel's look from templates and keeps it in step with the chosen style and shadow.
 * Refresh is the one way in: it makes the contents once, replaces the look if the style has
 * changed, and then sets the shadow, which depends on both. A small second component passes colour
 * changes on to the image beside it.
 */
#include "ui/toolkit/graphics/background_image.h"

#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(BackgroundImage) = {FIELD(_style), FIELD(_shadowType)};
COMPONENT_FIELDS(TargetImage) = {};

void BackgroundImage::SetStyle(BackgroundStyle style) {
    _style = style;
    Refresh();
}

// Border wins over Frame when a look has both. Before the first Refresh there is no look, and
// nothing is found.
engine::Found<engine::Object> BackgroundImage::ImageObject() const {
    if (!_backgroundObject) return nullptr;
    const auto border = _backgroundObject->Find("Border");
    return border ? border : _backgroundObject->Find("Frame");
}

void BackgroundImage::Refresh() {
    if (!_contents)
        _contents = UiTemplateTools::EnsureTemplate(Owner(), UiTemplateReference("BackgroundImageTemplate"));
    // The look is built anew only for another style, so a Refresh that changes nothing keeps the
    // objects and what was done to them.
    if (!_backgroundObject || _shownStyle != _style) {
        engine::Object& parent = *_contents->Find("Background");
        parent.DestroyChildren();
        if (_style != BackgroundStyle::Empty)
            _backgroundObject = UiStyles::GetBackgroundTemplate(_style)->Instantiate(&parent);
        _shownStyle = _style;
    }
    ShowShadow();
}

void BackgroundImage::ShowShadow() {
    const ShadowType type = _style == BackgroundStyle::Empty ? ShadowType::None : _shadowType;
    // Tiny, Small and Big share the soft shadow image; Drop is part of the look itself, and the
    // Empty style has no shadow whatever the field says.
    const bool soft = type != ShadowType::None && type != ShadowType::Drop;
    engine::Image& shadow = *_contents->Find("Shadow")->Get<engine::Image>();
    shadow.Owner().SetActive(soft);
    if (soft) {
        const bool big = type == ShadowType::Big;
        // Big gets 190 and Small 70; Tiny is what remains, with 50.
        const float overhang = big ? 190 : type == ShadowType::Small ? 70 : 50;
        shadow.SetSprite(CommonIcons::GetIcon(big ? IconType::BigGenericShadow : IconType::SmallGenericShadow));
        shadow.Transform().SetSizeDelta({overhang, overhang});
    }
    ShowDropShadow(type == ShadowType::Drop);
}

// Only the look's own: the texts on the panel have shadows too.
void BackgroundImage::ShowDropShadow(bool shown) {
    // A shadow effect is preferred, then an object with a canvas group. A look with neither is an
    // error only if a drop shadow was asked for, since there is nothing to hide otherwise.
    if (engine::Shadow* effect = _contents->GetInDescendants<engine::Shadow>()) {
        effect->SetEnabled(shown);
    } else if (engine::CanvasGroup* group = _contents->GetInDescendants<engine::CanvasGroup>()) {
        group->Owner().SetActive(shown);
    } else if (shown) {
        engine::EngineLog::Write(LogKind::Error, "Drop shadow not supported for background style " + NameOf(_style));
    }
}

Color TargetImage::MainColor() const { return Get<engine::Image>()->Color(); }
void TargetImage::SetMainColor(Color color) { Get<engine::Image>()->SetColor(color); }

}  // namespace morvik

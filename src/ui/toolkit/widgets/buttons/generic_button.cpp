/*
 * Builds a button's row of texts and icons inside a template and keeps its looks, live numbers and
 * measures up to date. Button() creates the template at first need, and Row() and Highlight() go
 * through it, which is why setters work before the button is shown. Changes of state end in
 * RefreshContents(), which applies the stored fields again, while OnFrame() rewrites the numbers
 * that move by themselves.
 */
#include "ui/toolkit/widgets/buttons/generic_button.h"

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/button_highlight.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(GenericButton) = {
    KEY_FIELD(_staticTextKey),
    FIELD(_customMinimumWidth),
    FIELD(_customMaximumWidth),
    FIELD(_customHeight),
    FIELD(_customPadding),
    FIELD(_customHitArea),
    FIELD(_style),
    FIELD(_textSize),
    FIELD(_glowEnabled),
    FIELD(_dropShadowEnabled),
    FIELD(_forceUppercase),
    FIELD(_ignoreHighlight),
};
COMPONENT_FIELDS(ToggleButton) = {FIELD(_checkmark)};

namespace {

const UiTemplateReference GenericButtonTemplate("GenericButtonTemplate");

TextKey ShortenedLiteral(const L& literal) {
    // Text that does not parse as a number stays as it is.
    const std::optional<int32_t> number = ParseNumber<int32_t>(literal.Literal);
    return Language::Literal(number ? Language::ShortenedNumber(*number) : literal.Literal);
}

}  // namespace

PreciseButton* GenericButton::Button() {
    // Once the owner is gone no template is built, and the result may be null.
    if (_button || !Owner().Exists()) return _button.Get();
    _button = UiTemplateTools::EnsureTemplate(Owner(), GenericButtonTemplate).Get<PreciseButton>();
    // The callback lives on the inner object, so it holds a handle and tests it, not a bare
    // pointer.
    ButtonHighlight::Of(*_button).OnHighlightChange = [self = engine::Handle(this)](bool pressed) {
        if (self) self->ShowPressed(pressed);
    };
    return _button.Get();
}

engine::Object& GenericButton::Row() { return engine::Existing(Button()).Owner(); }

ButtonHighlight& GenericButton::Highlight() {
    ButtonHighlight& highlight = *Row().Get<ButtonHighlight>();
    // Copied at each access, so colours read through here match the present state. The component
    // itself was added in Button().
    highlight.Config.IsInteractable = Active();
    return highlight;
}

void GenericButton::OnEnabled() {
    RefreshContents();
    CustomButton::OnEnabled();
}

// ---- contents ----

void GenericButton::SetContents(const std::vector<ButtonContent>& contents) {
    // "Content" holds the frame, glow and hit area that other methods look up by path, so it must
    // outlast the clearing.
    Row().DestroyChildren(Row().Find("Content"));
    // Without these two resets OnFrame() would go on asking the old timer and price.
    _timer.reset();
    _price = {};
    // A colour waits here for the next text or icon, which takes it out: in {colour, "a", "b"}
    // only "a" is coloured. An empty key or a null sprite adds nothing and leaves it waiting, and
    // so does a timer.
    std::optional<Color> pending;
    for (const ButtonContent& content : contents) {
        const auto& item = content.Value;
        if (const auto* key = std::get_if<TextKey>(&item)) {
            if (!key->Id.empty()) AddText(*key, std::exchange(pending, {}));
        } else if (const auto* literal = std::get_if<L>(&item)) {
            AddText(ShortenedLiteral(*literal), std::exchange(pending, {}));
        } else if (const auto* sprite = std::get_if<std::shared_ptr<engine::Sprite>>(&item)) {
            if (*sprite) AddImage(*sprite, std::exchange(pending, {}));
        } else if (const auto* name = std::get_if<TextColor>(&item)) {
            pending = UiStyles::GetTextColor(*name);
        } else if (const auto* color = std::get_if<Color>(&item)) {
            pending = *color;
        } else if (const auto* price = std::get_if<LivePrice>(&item)) {
            _price = *price;
            // The price is asked for at once, so its function must be set. There is one slot for
            // it: of two live prices in a row, only the last keeps changing.
            _priceText = AddText(Language::Literal(std::to_string(_price.Value())), std::exchange(pending, {}));
        } else {
            AddSkipCost(std::get<std::shared_ptr<const IGameTimer>>(item));
        }
    }
    ApplyMeasures();
}

FreetypeText& GenericButton::AddText(const TextKey& key, std::optional<Color> color) {
    auto& text = UiStyles::Instance().ButtonTextTemplate->Instantiate<FreetypeText>(&Row());
    text.SetFontSize(UiStyles::GetTextSize(_textSize));
    StyledText::ApplyEffect(text, EffectType::ButtonDefault);
    text.SetForceUpperCase(_forceUppercase);
    text.SetKey(key);
    text.SetColor(color.value_or(Highlight().Config.NormalTextColor()));
    // Kept for the caption and the press colour. It is filled only while empty, so it counts on
    // the handle to a destroyed text testing false.
    if (!_firstText) _firstText = text;
    return text;
}

void GenericButton::AddImage(const std::shared_ptr<engine::Sprite>& sprite, std::optional<Color> color) {
    auto& image = UiStyles::Instance().ButtonImageTemplate->Instantiate<engine::Image>(&Row());
    image.SetSprite(sprite);
    if (color) image.SetColor(*color);
    // The icon fills the height less one padding and keeps its proportions: at the defaults 110 -
    // 40 = 70, so a sprite of 200 by 100 becomes 140 by 70.
    const auto height = static_cast<float>(std::max(Height() - Padding(), 0));
    image.Get<engine::FixedLayout>()->Preferred = {sprite->Size().x * height / sprite->Size().y, height};
}

void GenericButton::AddSkipCost(std::shared_ptr<const IGameTimer> timer) {
    if (!timer) return;
    _timer = std::move(timer);
    AddText("button.skip", {});
    AddImage(CommonIcons::GetResourceIcon(ResourceType::Gold), {});
    // Stays empty until OnFrame() writes the first cost.
    _skipCostText = AddText({}, {});
}

void GenericButton::ShowStaticCaption() {
    // A living caption is only updated. If SetContents() has replaced it, its handle is empty and
    // the static key, unless it is empty too, rebuilds the row and drops what code had put there.
    if (_staticCaption) {
        _staticCaption->SetKeyId(_staticTextKey);
        _staticCaption->SetFontSize(UiStyles::GetTextSize(_textSize));
    } else if (!_staticTextKey.empty()) {
        SetContents({_staticTextKey});
        _staticCaption = _firstText;
    }
}

void GenericButton::RefreshContents() {
    ShowStaticCaption();
    ApplyMeasures();
    SetStyle(_style);
    SetDropShadowEnabled(_dropShadowEnabled);
    SetGlowEnabled(_glowEnabled);
    // This also overrides a colour that the contents gave to the first text, unless the highlight
    // is ignored.
    if (_firstText && !_ignoreHighlight) _firstText->SetColor(Highlight().Config.NormalTextColor());
}

void GenericButton::OnFrame() {
    _resetTimer += Clock::Current().DeltaTime();
    if (_resetTimer > 1) {  // a release may have been lost
        _resetTimer = 0;
        // Checked about once a second, and only with no finger down, so a button that is really
        // held stays lit.
        if (engine::Input::Current().Touches().empty()) Highlight().Release();
    }
    if (_timer && _skipCostText) {
        // A timer that has stopped shows 0 and is not asked for its cost.
        _skipCostText->SetLiteralKey(std::to_string(_timer->Ticking() ? _timer->CurrentSkipCost() : 0));
    }
    if (_price.Value && _priceText) _priceText->SetLiteralKey(std::to_string(_price.Value()));
}

// ---- looks ----

void GenericButton::SetStyle(ButtonStyle style) {
    _style = style;
    const std::shared_ptr<engine::Sprite>& sprite = UiStyles::GetButtonAssets(style).Sprite;
    // A sprite without a border cannot be stretched in slices, so it is drawn whole with its
    // proportions kept.
    const bool sliced = sprite->Border() != Vector4{};
    engine::Image& image = *ButtonImage();
    image.SetSprite(sprite);
    image.SetMode(sliced ? engine::ImageMode::Sliced : engine::ImageMode::Simple);
    image.SetPreserveAspect(!sliced);
    image.SetColor(Highlight().Config.BackgroundColor());
    Row().Find("Content/Frame")->SetActive(false);
}

void GenericButton::ShowPressed(bool pressed) {
    // Such buttons are neither flipped nor recoloured; a row without any text counts as one of
    // them.
    const bool plain = _ignoreHighlight || !_firstText || NameOf(_style).starts_with("Card");
    ButtonHighlight::SetPushedIn(*ButtonImage(), pressed && !plain);
    if (!plain) _firstText->SetColor(Highlight().Config.NormalTextColor());
}

void GenericButton::SetActive(bool active) {
    _looksActive = active;
    RefreshContents();
}

void GenericButton::SetInteractable(bool interactable) {
    // Saves a full refresh, which could also replace contents set by code.
    if (interactable == IsInteractable()) return;
    CustomButton::SetInteractable(interactable);
    RefreshContents();
}

void GenericButton::SetSize(TextSize size) {
    _textSize = size;
    RefreshContents();
}

void GenericButton::SetTextColor(TextColor color) {
    // The refresh comes first because it may rebuild the caption and resets the first text's
    // colour. For the same reason a later refresh undoes this colour on the first text.
    RefreshContents();
    for (FreetypeText* text : Row().GetAllInDescendants<FreetypeText>()) text->SetColor(UiStyles::GetTextColor(color));
}

void GenericButton::SetGlowEnabled(bool enabled) { Row().Find("Content/Glow")->SetActive(_glowEnabled = enabled); }

void GenericButton::SetDropShadowEnabled(bool enabled) {
    ButtonImage()->Get<engine::Shadow>()->SetEnabled(_dropShadowEnabled = enabled);
}

// ---- layout ----

void GenericButton::SetMeasure(int32_t& field, int32_t value) {
    // A negative value becomes 0, which the getters read as the default.
    field = std::max(value, 0);
    ApplyMeasures();
}

void GenericButton::ApplyMeasures() {
    const auto side = static_cast<float>(Padding());
    Row().Get<engine::HorizontalGroup>()->Padding = {side, side, 3, 3};
    MarkLayoutDirty();
}

void GenericButton::MarkLayoutDirty() {
    if (IsActive()) engine::Layout::MarkForRebuild(Transform());
}

engine::LayoutSize GenericButton::GetSize(engine::Axis axis) const {
    const auto height = static_cast<float>(Height());
    if (axis == engine::Axis::Vertical) return {height, height, -1};
    // The lower bound must not exceed the upper one, or std::clamp is undefined. With a maximum of
    // 300 and the default minimum of 360, both become 300.
    const auto minimum = static_cast<float>(std::min(MinimumWidth(), MaximumWidth()));
    // Before the template exists the contents count as 0, which gives the minimum width.
    const float contents = _button ? engine::Layout::PreferredSize(_button->Transform(), axis) : 0;
    return {minimum, std::clamp(contents, minimum, static_cast<float>(MaximumWidth())), -1};
}

void GenericButton::SetLayout(engine::Axis axis) {
    Transform().SetSize(axis, GetSize(axis).Preferred);
    // Follows the resize, since the hit area is worked out from the new size.
    if (_button) ResizeHitArea();
}

void GenericButton::ResizeHitArea() {
    const auto extra = [this](float side) {
        // A custom value serves both axes. Otherwise a side of up to 36 gets 40 extra and one of
        // 70 or more gets 60, with a straight rise between: 53 gives 50.
        return _customHitArea >= 1 ? static_cast<float>(_customHitArea)
                                   : 40 + 20 * std::clamp((side - 36) / 34, 0.0f, 1.0f);
    };
    const Vector2 size = Transform().Size();
    Row().Find("Content/HitArea")->Transform().SetSizeDelta({extra(size.x), extra(size.y)});
}

}  // namespace morvik

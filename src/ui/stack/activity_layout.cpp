/*
 * Builds the common frame of a screen, with title bar, close and shop buttons, resource bars and
 * background, around the contents the screen supplies. Part() is the way to the template's pieces
 * and sets the template up on first use, so setters also work before the object is enabled. The
 * fields hold the wanted state; enabling runs RefreshContents(), which applies them all, and then
 * Arrive(), which starts the arrival on the finished arrangement. Changing a first resource bar
 * goes through the same refresh.
 */
#include "ui/stack/activity_layout.h"

#include <algorithm>
#include <optional>

#include "client/runtime/device_info.h"
#include "engine/drawing/image.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_arrival.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ActivityLayout) = {
    FIELD(_layoutMode),       KEY_FIELD(_titleKey),       FIELD(_shopButtonShown),
    FIELD(_bottomAdjusted),   FIELD(_hideCloseButton),    FIELD(_backgroundColor),
    FIELD(_leftResourceBars), FIELD(_middleResourceBars), FIELD(_rightResourceBars),
};

namespace {

// One row holds what SetLayout() applies for a mode. The offsets are size deltas, so a negative
// one makes the element smaller than the area it stretches over.
struct BarArrangement {
    ActivityLayoutMode Mode;
    float BarY;
    float TitleWidthOffset;
    bool InnerBarShown;
    float ContentsHeightOffset;
    TextColor TitleColor;
};

// Looked up by Mode, so the order of rows is free. A new mode needs a row here, or SetLayout()
// stops after choosing the title bar sprite.
constexpr BarArrangement BarArrangements[] = {
    {ActivityLayoutMode::Plain, 0, -560, true, -140, TextColor::FadedGrey},
    {ActivityLayoutMode::BattleStickers, 0, -560, false, -140, TextColor::FadedGrey},
    {ActivityLayoutMode::TitleBox, 0, -560, true, -140, TextColor::FadedGrey},
    {ActivityLayoutMode::TitlePlainWithTopMargin, -120, -560, false, -140, TextColor::FadedGrey},
    {ActivityLayoutMode::TitleBoxWithTopMargin, -120, -400, true, -260, TextColor::DialogTitle},
    {ActivityLayoutMode::SummonTitleBox, -120, -400, true, -260, TextColor::DialogTitle},
    {ActivityLayoutMode::TitleBoxWithTopMarginGray, -120, -400, true, -260, TextColor::FadedGrey},
    {ActivityLayoutMode::FloatingTitleWithTopMargin, -120, -560, false, -240, TextColor::FadedGrey},
    {ActivityLayoutMode::Event, 0, -560, false, -240, TextColor::FadedGrey},  // without a bar
};

float ResourceBarWidth(ResourceType type) {
    using enum ResourceType;
    const bool isEnergy =
        type == PveEnergy || type == PvpEnergy || type == AllianceEnergy || type == WarEnergy || type == PvpEventEnergy;
    return isEnergy ? 162 : 192;
}

// Rebuilds the group from nothing, so repeated refreshes don't pile up bars. None entries are
// skipped, and while MakeResourceBar is unset the group stays empty.
void FillResourceGroup(engine::Object& group, const std::vector<ResourceType>& types) {
    group.DestroyChildren();
    for (const ResourceType type : types) {
        if (type == ResourceType::None || !ActivityLayout::MakeResourceBar) continue;
        engine::Object& bar = ActivityLayout::MakeResourceBar(group, type);
        // A bar may come with its own FixedLayout; that one is resized rather than a second one
        // added.
        engine::FixedLayout* const present = bar.Get<engine::FixedLayout>();
        engine::FixedLayout& size = present ? *present : bar.Add<engine::FixedLayout>();
        size.Preferred = {ResourceBarWidth(type), 70};
        size.MarkChanged();
        bar.SetActive(true);
    }
}

}  // namespace

// Runs once, guarded by _parts. That field has to be set before the rest, because Part() calls
// back into this method and would otherwise recurse without end.
void ActivityLayout::SetupReferences() {
    if (_parts) return;
    _parts = UiTemplateTools::EnsureTemplate(Owner(), UiTemplateReference("ActivityLayoutTemplate"));
    Transform().StretchToParent();
    SetScreenSizeDependantElements();
    _maskedContents = SetUpChild("MaskedContents");
    _contents = SetUpChild("Contents");
    // The masked contents move into the template's part of that name, while _contents stays
    // directly under the owner.
    _maskedContents->SetParent(&Part("MaskedContents"));
    // A screen's own Ground replaces the template's, which is hidden, and is stretched over the
    // background.
    if (engine::Object* const ground = Owner().Find("Ground")) {
        Part("Background/Ground").SetActive(false);
        ground->SetParent(&Part("Background"));
        ground->Transform().StretchToParent();
    }
}

engine::Object& ActivityLayout::Part(std::string_view path) {
    SetupReferences();
    return *_parts->Find(path);
}

// Reuses a child the screen already has, so its contents are kept, and creates an empty one
// otherwise. The pivot on the bottom edge makes the negative height offsets of SetLayout() take
// space from the top, under the title bar.
engine::Object& ActivityLayout::SetUpChild(const char* name) {
    engine::Object* const present = Owner().Find(name);
    engine::Object& child = present ? *present : engine::Object::Create(name, &Owner());
    child.Transform().SetPivot({0.5f, 0});
    child.Transform().StretchToParent();
    return child;
}

// Height and offset work together. About a centred pivot, -160 with -20 takes 100 off the top and
// 60 off the bottom, -100 with -50 takes 100 off the top only, and -60 with 30 takes 60 off the
// bottom only. Other displays get zeros, which also undo earlier values.
void ActivityLayout::SetScreenSizeDependantElements() {
    float height = 0, y = 0;
    if (DeviceInfo::HasNotch()) {
        height = _bottomAdjusted ? -160 : -100;
        y = _bottomAdjusted ? -20 : -50;
    } else if (_bottomAdjusted && (DeviceInfo::IsTallDisplay() || DeviceInfo::HasAppleBottomBar())) {
        height = -60;
        y = 30;
    }
    Transform().SetSizeDelta({0, height});
    Transform().SetAnchoredPosition({0, y});
}

void ActivityLayout::SetLayout() {
    using enum ActivityLayoutMode;
    const bool summons = _layoutMode == TitleBoxWithTopMargin || _layoutMode == SummonTitleBox;
    const UiStyles& styles = UiStyles::Instance();
    Part("TitleBar/TitleBar/Texture")
        .Get<engine::Image>()
        ->SetSprite(summons ? styles.SummonTitleBar : styles.StandardTitleBar);
    const auto arrangement = std::find_if(std::begin(BarArrangements), std::end(BarArrangements),
                                          [this](const BarArrangement& row) { return row.Mode == _layoutMode; });
    if (arrangement == std::end(BarArrangements)) return;

    Part("Background").SetActive(_layoutMode != Event);  // an event brings its own
    Part("TitleBar").SetActive(_layoutMode != Event);
    Part("TitleBar").Transform().SetAnchoredPosition({0, arrangement->BarY});
    Part("TitleBar/TitleBar").SetActive(arrangement->InnerBarShown);
    Part("TitleBar/Title").Transform().SetSizeDelta({arrangement->TitleWidthOffset, 50});
    Part("TitleBar/Title").Get<StyledText>()->SetColor(arrangement->TitleColor);
    // The close button is a child of the title bar, which this mode puts at -120, so a y of 120
    // cancels that shift.
    if (_layoutMode == FloatingTitleWithTopMargin) CloseButtonRect().SetAnchoredPosition({-50, 120});
    // Masked and unmasked contents get the same height so that they cover the same area.
    Part("MaskedContents").Transform().SetSizeDelta({0, arrangement->ContentsHeightOffset});
    _contents->Transform().SetSizeDelta({0, arrangement->ContentsHeightOffset});
}

// Can be run repeatedly, since it reapplies stored fields and rebuilds the bars.
void ActivityLayout::RefreshContents() {
    SetLayout();
    SetScreenSizeDependantElements();
    // The setters take their argument by value, so passing a member to its own setter copies it
    // before it is moved back.
    SetTitleKey(_titleKey);
    Part("TitleBar/CloseButton").SetActive(!_hideCloseButton);
    Part("Resources/ShopButton").SetActive(_shopButtonShown);
    SetCloseButtonAction(_closeButtonAction);
    SetShopButtonAction(_shopButtonAction);
    const BackgroundColors& colors = UiStyles::GetBackgroundColors(_backgroundColor);
    GradientBackground& background = *Part("Background").Get<GradientBackground>();
    background.SetColor1(colors.Color1);
    background.SetColor2(colors.Color2);
    AddResourceBars();
}

void ActivityLayout::AddResourceBars() {
    FillResourceGroup(Part("Resources/Left"), _leftResourceBars);
    FillResourceGroup(Part("Resources/Middle"), _middleResourceBars);
    FillResourceGroup(Part("Resources/Right"), _rightResourceBars);
}

void ActivityLayout::OnEnabled() {
    RefreshContents();
    Arrive();
}

void ActivityLayout::Arrive() {
    ScreenArrival* const present = Get<ScreenArrival>();
    ScreenArrival& arrival = present ? *present : Owner().Add<ScreenArrival>();
    // The frame pieces and the contents are passed as separate groups. The last argument is true
    // when the manager reports no activity being entered.
    arrival.Begin({&Part("TitleBar"), &Part("Resources")}, {&Part("MaskedContents"), _contents.Get()},
                  !ActivityManager::EnteringActivity());
}

// An empty key hides the title and leaves its old text in place; a later key replaces the text
// before the title is shown again.
void ActivityLayout::SetTitleKey(std::string key) {
    _titleKey = std::move(key);
    engine::Object& title = Part("TitleBar/Title");
    if (!_titleKey.empty()) title.Get<StyledText>()->SetKey(_titleKey);
    title.SetActive(!_titleKey.empty());
}

// The action is also stored, because RefreshContents() assigns it to the button again.
void ActivityLayout::SetCloseButtonAction(std::function<void()> action) {
    _closeButtonAction = std::move(action);
    Part("TitleBar/CloseButton").Get<CustomButton>()->OnClick = _closeButtonAction;
}

void ActivityLayout::SetShopButtonAction(std::function<void()> action) {
    _shopButtonAction = std::move(action);
    Part("Resources/ShopButton").Get<CustomButton>()->OnClick = _shopButtonAction;
}

// Replaces the first entry only: two bars stay two, with the second unchanged. An empty list stays
// empty, so this can't add a bar, and passing None leaves that place without one.
void ActivityLayout::SetFirstLeftResourceBar(ResourceType type) {
    if (_leftResourceBars.empty()) return;
    _leftResourceBars.front() = type;
    RefreshContents();
}

void ActivityLayout::SetFirstRightResourceBar(ResourceType type) {
    if (_rightResourceBars.empty()) return;
    _rightResourceBars.front() = type;
    RefreshContents();
}

engine::Transform& ActivityLayout::CloseButtonRect() { return Part("TitleBar/CloseButton").Transform(); }

void ActivityLayout::DisableCloseButtonTemporary(float seconds) {
    Part("TitleBar/CloseButton").Get<CustomButton>()->DisableTemporary(seconds);
}

// The button stays visible but stops responding; hiding it is the task of _hideCloseButton.
// RefreshContents() doesn't touch this setting.
void ActivityLayout::ToggleCloseButton(bool isActive) {
    Part("TitleBar/CloseButton").Get<CustomButton>()->SetInteractable(isActive);
}

}  // namespace morvik

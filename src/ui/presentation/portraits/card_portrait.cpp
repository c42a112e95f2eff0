/*
 * Builds a card from a template, redraws it and turns pointer events into callbacks. TryRefresh is
 * the way in: it makes sure of the injected managers, has PartsRoot build or reuse the parts, and
 * then calls the derived class's Draw, which uses the shared helpers for element and family. The
 * template name kept in _builtFrom decides whether the parts can stay. Pointer events pass through
 * TakesClicks before they reach a sound or OnClick, while the info and close buttons fire their
 * callbacks directly.
 */
#include "ui/presentation/portraits/card_portrait.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "client/services/feature_status.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/portraits/enemy_portrait.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/presentation/portraits/passive_skill_icon.h"
#include "ui/presentation/portraits/portrait_cells.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace {

constexpr float CardWidth = 196;

// An empty callback is skipped, since calling it would throw. The parameter is a copy, so the
// callable stays alive even if it assigns a new one to the field it came from.
void Fire(std::function<void()> action) {
    if (action) action();
}

}  // namespace

COMPONENT_FIELDS(CardPortrait) = {INJECT(_configurationManager), INJECT(_gameProgressManager),
                                  INJECT(_activityManager)};

engine::Object& CardPortrait::PartsRoot() {
    const Format format = CurrentFormat();
    // The names are compared as text, so a new size means a rebuild, while a change of marks or
    // values reuses the parts.
    if (_contents && _builtFrom == format.Template) return *_contents;

    Owner().DestroyChildren();
    _builtFrom = format.Template;
    // The star controller starts afresh along with the parts, because the children it was used
    // with have just been destroyed.
    _stars = {};
    _contents = &UiTemplateTools::InstantiateTemplate(Owner(), UiTemplateReference(format.Template));
    Transform().SetSize({CardWidth, format.Height});
    // The lambdas read the callback fields at the moment of the tap, so a screen may set or
    // replace them after the card is built.
    OnTap("Portrait/InfoButton", [this] { Fire(OnInfoButtonClick); });
    OnTap("Portrait/CloseButton", [this] { Fire(OnCloseButtonClick); });
    return *_contents;
}

void CardPortrait::TryRefresh() {
    // Nothing is drawn while the card is hidden; OnEnabled calls this again, so values set in the
    // meantime appear then.
    if (!Owner().ActiveInTree()) return;
    EnsureInjection();
    // Undoes the shrinking of a press that was still held when the refresh came.
    PartsRoot().Transform().SetLocalScale(1);
    Draw();
}

const GameProgress& CardPortrait::Progress() const { return _gameProgressManager->CurrentProgress(); }

void CardPortrait::DrawElement(ElementType element) {
    engine::Image& frame = Picture("Portrait/Frame");
    // None and All have no single look to fetch, so they borrow the sprite of the unknown overlay
    // and turn grey. Sprite and colour of the frame are set in both branches, as the same parts
    // may be redrawn for another element.
    if (element == ElementType::None || element == ElementType::All) {
        frame.SetSprite(Picture("Portrait/UnknownOverlay").Sprite());
        frame.SetColor({1, 1, 1, 1});
        for (const char* tinted : {"Portrait/SpriteBackground", "Portrait/Power/Frames", "Portrait/IconCorner"})
            Picture(tinted).SetColor({0.5f, 0.5f, 0.5f, 1});
        return;
    }
    const ElementClientData& look = _configurationManager->BattleClientConfiguration().ElementClientData(element);
    const float grey = ColorBlindHelper::GreyLevel(element);
    const Color border = look.CardData.PortraitBorderColor;
    frame.SetSprite(look.CardData.PortraitBorder);
    frame.SetColor({grey, grey, grey, 1});
    Picture("Portrait/SpriteBackground").SetColor(look.Color);
    Picture("Portrait/Power/Frames").SetColor({look.Color.r, look.Color.g, look.Color.b, 0.8f});
    // The corner takes the border's colour darkened by the grey level, whereas the frame's sprite
    // is only multiplied by that level.
    Picture("Portrait/IconCorner").SetColor({border.r * grey, border.g * grey, border.b * grey, 1});
    Picture("Portrait/LevelBar/Element").SetSprite(look.GridImage);
}

void CardPortrait::DrawFamily(const std::string& family, bool isTrainer) {
    if (Show("Portrait/IconLayout/FamilyIcon", !family.empty())) {
        Picture("Portrait/IconLayout/FamilyIcon")
            .SetSprite(_configurationManager->BattleClientConfiguration().GetFamilyIcon(family));
    }
    Show("Portrait/ExtraIcon", isTrainer);
    // The corner lies behind either icon, so it goes only when there is neither a trainer nor a
    // family.
    Show("Portrait/IconCorner", isTrainer || !family.empty());
}

std::string CardPortrait::Describe(const std::string& ownedId, const std::string& id) const {
    std::string screens;
    for (const auto& screen : _activityManager->ActivityStack())
        screens += (screens.empty() ? "" : " -> ") + ActivityManager::NameOf(screen.Get());
    return "owned id " + ownedId + " with definition id " + id + " at activities " + screens;
}

std::string CardPortrait::TeamsText(const std::vector<int32_t>& teams) {
    std::string text;
    // Joins runs of consecutive numbers: for {1, 2, 3, 5}, last moves from 0 to 2 and gives "1-3",
    // then first is 3 and gives "5", so the text is "1-3 5". The numbers must ascend for runs to
    // be found; {3, 2} gives "3 2".
    for (size_t first = 0, last = 0; first < teams.size(); first = ++last) {
        while (last + 1 < teams.size() && teams[last + 1] == teams[last] + 1) last++;
        text += (text.empty() ? "" : " ") + std::to_string(teams[first]);
        if (last > first) text += "-" + std::to_string(teams[last]);
    }
    return text;
}

bool CardPortrait::FightsInWar() {
    const AllianceStatus alliance = FeatureStatus::Alliance();
    return alliance.WarOn && !alliance.WarSpectator;
}

void CardPortrait::SetSliderValue(engine::Slider& slider, int32_t value, int32_t maximum) {
    slider.SetLimits(0, maximum);
    // Values in between are squeezed into 3% to 98% of the bar: of 100, a value of 1 shows as 3.95
    // and 99 as 97.05. Zero and the maximum pass unchanged.
    slider.SetValue(value <= 0 || value >= maximum ? value : 0.03f * maximum + 0.95f * value);
}

engine::LayoutSize CardPortrait::GetSize(engine::Axis axis) const {
    // Relies on the format alone, so the layout gets an answer even before the parts are built.
    const float size = axis == engine::Axis::Horizontal ? CardWidth : CurrentFormat().Height;
    return {size, size};
}

void CardPortrait::OnPointerDown(engine::PointerEvent&) {
    // In a scrollable list a touch may be the start of a scroll, so the card neither shrinks nor
    // sounds until OnPointerClick.
    if (!TakesClicks() || InScrollableList) return;
    PartsRoot().Transform().SetLocalScale(0.95f);
    ZorAudio::PlaySound("ui_tap");
}

// Not tied to TakesClicks, so the scale returns even if clicks were turned off during the press.
void CardPortrait::OnPointerUp(engine::PointerEvent&) { PartsRoot().Transform().SetLocalScale(1); }

void CardPortrait::OnPointerClick(engine::PointerEvent&) {
    if (!TakesClicks() || !CustomButton::IsClickingAllowed()) return;
    // Makes up for the sound that OnPointerDown left out in a list.
    if (InScrollableList) ZorAudio::PlaySound("ui_tap");
    ZorAudio::PlaySound("ui_tap_up", InScrollableList ? 0.1f : 0);
    Fire(OnClick);
}

void RegisterPortraitTypes() {
    using engine::ComponentType;
    ComponentType::Register<EnemyPortrait>();
    ComponentType::Register<HeroGridItem>();
    ComponentType::Register<HeroPortrait>();
    ComponentType::Register<HeroSorter>();
    ComponentType::Register<IndividualStats>();
    ComponentType::Register<PassiveSkillIcon>();
    ComponentType::Register<WeaponPortrait>();
    ComponentType::Register<WeaponSorter>();
    ComponentType::Register<WeaponsGridItem>();
}

}  // namespace morvik

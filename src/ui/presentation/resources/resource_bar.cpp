/*
 * Shows one of the player's resources as an icon, a number and, for stored goods, a fill. Enabling
 * the bar applies the look of its type, makes it the latest fly-in target and subscribes it to
 * progress changes; disabling drops the subscriptions. Changes arrive in OnResourceChanged, which
 * reads the values afresh and passes them through SetValues to ShowAmountOnBar. OnTick covers what
 * depends on running events and on the raid shield. The type, display type and disabled flag are
 * shared by these paths, so a setter that alters them calls Customize before the values are drawn
 * again.
 */
#include "ui/presentation/resources/resource_bar.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/registry.h"
#include "client/services/feature_status.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/battle/modes/pvp_shield_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_events.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ResourceBar) = {
    FIELD(_textSize), FIELD(_displayType), FIELD(_resourceType), FIELD(_isOverlayEnergy), OPTIONAL_FIELD(_borderSprite),
};

namespace {

// The delivery flash starts from this opacity and returns to it.
constexpr float RestingFillOpacity = 0.5f;

struct BarLook {
    ResourceType Type;
    ResourceBarDisplayType Display;
    float IconScale;
    Vector2 IconPosition;
};

// Customize looks up the type here, and the display type of a row replaces the one set on the
// component. A type without a row keeps the display type the bar already has.
constexpr BarLook BarLooks[] = {
    {ResourceType::Gold, ResourceBarDisplayType::ValueOnly, 1, {40, 0}},
    {ResourceType::Food, ResourceBarDisplayType::ValueAndFill, 1, {33, 9}},
    {ResourceType::Iron, ResourceBarDisplayType::ValueAndFill, 1, {23, 2}},
    {ResourceType::Recruits, ResourceBarDisplayType::ValueAndFill, 1, {46, 10}},
    {ResourceType::PveEnergy, ResourceBarDisplayType::ValueAndMaxValue, 0.8f, {40, 1}},
    {ResourceType::PvpEnergy, ResourceBarDisplayType::ValueAndMaxValue, 0.8f, {40, 1}},
    {ResourceType::AllianceEnergy, ResourceBarDisplayType::ValueAndMaxValue, 0.8f, {40, 1}},
    {ResourceType::PvpEventEnergy, ResourceBarDisplayType::ValueAndMaxValue, 0.8f, {40, 1}},
    {ResourceType::HexMapEnergy, ResourceBarDisplayType::ValueAndMaxValue, 0.8f, {40, 1}},
    {ResourceType::WarEnergy, ResourceBarDisplayType::ValueOnly, 0.8f, {40, 1}},
    {ResourceType::Trophies, ResourceBarDisplayType::ValueOnly, 0.8f, {26, 1}},
};

// Of all types, the latest last.
std::vector<engine::Handle<ResourceBar>> FlyInTargets;

// These are the resources with a storage capacity, which the tooltip adds as a second paragraph.
bool IsStored(ResourceType type) {
    return type == ResourceType::Food || type == ResourceType::Iron || type == ResourceType::Recruits;
}

// Registration alone is not enough: outside the battle phase the bar shows 0 attacks and is greyed
// out.
bool IsFightingInTournament(const GameProgress& progress) {
    return progress.PvpEvents->IsBattlePhase() && progress.PvpEvents->IsRegisteredForCurrentEvent();
}

// The maximum stays 0 for resources that have none, such as gold and trophies.
struct BarValues {
    int32_t Current = 0;
    int32_t Maximum = 0;
};

// Gold, food and iron come from the visible progress, whose change events Listen subscribes to,
// while the other player resources come from the current progress. For an unlisted type the result
// is empty and the bar keeps its numbers.
std::optional<BarValues> ReadBarValues(ResourceType type, const GameProgressManager& manager) {
    const GameProgress& progress = manager.CurrentProgress();
    const auto stored = [&](int32_t amount) { return BarValues{amount, progress.Base->GetStorageCapacity(type)}; };
    const auto energy = [](const TimedResourceState& state) {
        return BarValues{state.GetCurrentAmount(), state.MaxCapacity()};
    };
    switch (type) {
        case ResourceType::Gold: return BarValues{manager.VisibleProgress().Gems()};
        case ResourceType::Food: return stored(manager.VisibleProgress().Food());
        case ResourceType::Iron: return stored(manager.VisibleProgress().Iron());
        case ResourceType::Recruits: return stored(progress.Recruits);
        case ResourceType::PveEnergy: return energy(progress.PveEnergy);
        case ResourceType::PvpEnergy: return energy(progress.PvpEnergy);
        case ResourceType::AllianceEnergy: return energy(progress.TitanEnergy);
        case ResourceType::Trophies: return BarValues{progress.SeasonTrophies()};
        case ResourceType::WarEnergy: {
            const AllianceStatus alliance = FeatureStatus::Alliance();
            return BarValues{alliance.WarRunning ? alliance.WarEnergy : 0};
        }
        case ResourceType::PvpEventEnergy:
            return BarValues{IsFightingInTournament(progress) ? progress.PvpEvents->AvailableAttacks : 0,
                             progress.Config->PvpEvents->AllowedDailyAttacks};
        case ResourceType::HexMapEnergy: {
            const AllianceStatus alliance = FeatureStatus::Alliance();
            // A spectator gets 0 here, whatever energy the status reports.
            return BarValues{alliance.HexMapRunning && !alliance.HexMapSpectator ? alliance.HexMapEnergy : 0,
                             progress.Config->Events->HexMap->MaxEnergy};
        }
        default: return std::nullopt;
    }
}

}  // namespace

// Picks the bar that won resources should fly to. An active bar beats an inactive one, and among
// equals the latest wins: with A active and B inactive after it, A stays; if C is active after
// both, C is taken. Without a bar of the type the result is empty.
engine::Found<ResourceBar> ResourceBar::GetAnimationTarget(morvik::ResourceType resourceType) {
    ResourceBar* target = nullptr;
    for (const engine::Handle<ResourceBar>& bar : FlyInTargets) {
        if (!bar || bar->_resourceType != resourceType) continue;
        if (!target || bar->IsActive() || !target->IsActive()) target = bar.Get();
    }
    return engine::Found<ResourceBar>(target);
}

// Removing the bar first keeps it in the list once and moves it to the end, where it takes
// precedence. Handles of destroyed bars are dropped on the same pass.
void ResourceBar::BecomeTarget() {
    std::erase_if(FlyInTargets, [this](const engine::Handle<ResourceBar>& bar) { return !bar || bar.Get() == this; });
    FlyInTargets.emplace_back(*this);
}

// The object is switched off before the component is added, so the type is in place before the bar
// is first enabled. It is returned inactive, and the caller has to activate it.
engine::Object& ResourceBar::Make(engine::Object& parent, morvik::ResourceType resourceType) {
    engine::Object& object = engine::Object::Create(NameOf(resourceType), &parent);
    object.SetActive(false);
    object.Add<ResourceBar>().SetResourceType(resourceType);
    return object;
}

// Going through EnsureTemplate lets a part be fetched before the bar was ever enabled, as happens
// when Make sets the type. The path has to exist in the template.
engine::Object& ResourceBar::Part(std::string_view path) {
    return *UiTemplateTools::EnsureTemplate(Owner(), UiStyles::Instance().ResourceBarAsset).Find(path);
}

StyledText& ResourceBar::Label() { return *Part("Label").Get<StyledText>(); }
engine::Image& ResourceBar::Fill() { return *Part("Slider/Fill Area/Fill").Get<engine::Image>(); }
engine::Transform& ResourceBar::ParticlesTarget() { return Part("Icon/IconCenter").Transform(); }
// False until the manager is found on enabling, so setting a type earlier changes the look but
// reads no values.
bool ResourceBar::HasProgress() const { return _progressManager && _progressManager->HasValidGameProgress(); }

void ResourceBar::OnEnabled() {
    if (!_progressManager) _progressManager = engine::World::Current().FindFirst<GameProgressManager>();
    // The look comes first because it settles the display type, which decides how the values are
    // drawn, even the zeros shown without a manager.
    Customize();
    Fill().SetAlpha(RestingFillOpacity);
    BecomeTarget();
    if (!_progressManager) return SetValues(0, 0);
    Listen();
    OnResourceChanged();
    OnTick();
}

// A disabled bar misses changes, which does no harm because OnEnabled reads the values again.
void ResourceBar::OnDisabled() { _subscriptions.clear(); }

// Each event leads to the same refresh, whatever type the bar shows, so a change of type needs no
// new subscriptions. The building events belong here because the storage capacity is read from the
// base. Assigning the list replaces earlier subscriptions.
void ResourceBar::Listen() {
    GameProgressManager& changes = *_progressManager;
    const auto refresh = [this](const auto&...) { OnResourceChanged(); };
    _subscriptions = {
        changes.VisibleProgress().OnGoldChanged.Subscribe(refresh),
        changes.VisibleProgress().OnFoodChanged.Subscribe(refresh),
        changes.VisibleProgress().OnIronChanged.Subscribe(refresh),
        changes.OnRecruitsChanged.Subscribe(refresh),
        changes.OnPveEnergyChanged.Subscribe(refresh),
        changes.OnPvpEnergyChanged.Subscribe(refresh),
        changes.OnAllianceEnergyChanged.Subscribe(refresh),
        changes.OnBuildingUpgradeFinished.Subscribe(refresh),
        changes.OnBuildingConversionStarted.Subscribe(refresh),
        changes.OnBuildingConversionFinished.Subscribe(refresh),
        changes.OnPvpShieldStateChanged.Subscribe(refresh),
        changes.OnPvpEventAttackEnergyChanged.Subscribe(refresh),
        changes.OnPvpEventRerollEnergyChanged.Subscribe(refresh),
        changes.OnRenewed.Subscribe(refresh),
        changes.OnTick.Subscribe([this] { OnTick(); }),
    };
}

void ResourceBar::SetResourceType(morvik::ResourceType resourceType) {
    // The disabled flag belongs to the old type. It is cleared on a change, and OnTick sets it
    // again where the new type calls for it.
    if (std::exchange(_resourceType, resourceType) != resourceType) _isDisabled = false;
    if (IsActive()) BecomeTarget();
    Customize();
    OnResourceChanged();
    OnTick();
}

void ResourceBar::SetTextSize(TextSize size) {
    _textSize = size;
    Customize();
}

void ResourceBar::SetDisabled(bool disabled) {
    // OnTick calls this on every tick for event and war energy, so an unchanged flag must end here
    // without a redraw.
    if (std::exchange(_isDisabled, disabled) == disabled) return;
    Customize();
    // The values have to be drawn again because SetValues shows 0 for a disabled bar.
    OnResourceChanged();
}

void ResourceBar::Customize() {
    // This look applies to types without a row in the table.
    BarLook look{_resourceType, _displayType, 1, {26, 1}};
    for (const BarLook& row : BarLooks) {
        if (row.Type == _resourceType) look = row;
    }
    _displayType = look.Display;

    Label().SetSize(_textSize);
    Label().SetColor(_isDisabled ? TextColor::FadedGrey : TextColor::Default);
    engine::Object& icon = Part("Icon");
    icon.Get<engine::Image>()->SetSprite(CommonIcons::GetResourceIcon(_resourceType));
    icon.Transform().SetLocalScale(look.IconScale);
    icon.Transform().SetAnchoredPosition(look.IconPosition);

    // A border set on the component wins over the frame of the type. With neither, the border
    // object is hidden.
    const auto border = _borderSprite ? _borderSprite : UiStyles::GetResourceBarFrame(_resourceType);
    Part("Slider/Border").SetActive(border != nullptr);
    Part("Slider/Border").Get<engine::Image>()->SetSprite(border);
    Part("Slider/Background").Get<engine::Image>()->SetColor({0.2f, 0.2f, 0.2f, 1});
    const auto fill = CommonIcons::GetResourceBarSprite(_resourceType);
    Fill().SetSprite(fill);
    Part("Slider/Fill Area").Get<engine::Image>()->SetSprite(fill);
    FitContents();
}

void ResourceBar::FitContents() {
    const engine::FixedLayout* const wish = Get<engine::FixedLayout>();
    // A fixed layout that takes part in layouting gives the size; otherwise the bar's present size
    // is used.
    const Vector2 size = wish && !wish->IgnoreLayout ? wish->Preferred : Transform().Size();
    Part("Label").Parent()->Transform().SetSize(size);
    // With a width of 200 the label starts 20 from the left and is 165 wide, which leaves 15 on
    // the right.
    if (_isOverlayEnergy) Label().Transform().SetInset(engine::Edge::Left, 20, size.x - 35);
}

void ResourceBar::OnResourceChanged() {
    if (!HasProgress()) return;
    if (const auto values = ReadBarValues(_resourceType, *_progressManager)) {
        SetValues(values->Current, values->Maximum, _resourceType == ResourceType::Gold);
    }
    // Comes last because Customize may have reset the label's colour, which an active shield turns
    // grey again.
    ShowShield();
}

void ShowAmountOnBar(StyledText& label, engine::Slider& slider, ResourceBarDisplayType displayType,
                     int32_t currentValue, int32_t maxValue, bool longerNumber) {
    using enum ResourceBarDisplayType;
    const std::string value =
        longerNumber ? Language::ShortenedNumberLonger(currentValue) : Language::ShortenedNumber(currentValue);
    if (displayType == ValueAndMaxValue || displayType == ValueMaxAndFill) {
        label.SetFormatKey("common.value_and_max", L(value), L(Language::ShortenedNumber(maxValue)));
    } else {
        label.SetText(value);
    }
    const bool filled = displayType == ValueAndFill || displayType == ValueMaxAndFill;
    slider.SetLimits(0, static_cast<float>(maxValue));
    // A display type without a fill puts the slider at 0, and a slider at 0 hides its fill. So 5
    // of 10 energy appears as text alone, while 5 of 10 food also fills half the bar.
    slider.SetValue(filled ? static_cast<float>(currentValue) : 0);
    slider.Fill->SetActive(slider.Value() > 0);
}

void ResourceBar::SetValues(int32_t currentValue, int32_t maxValue, bool longerNumber) {
    // Zero stands in for the value of a disabled bar and for a negative trophy count. The maximum
    // stays as it is.
    if (_isDisabled || (_resourceType == ResourceType::Trophies && currentValue < 0)) currentValue = 0;
    ShowAmountOnBar(Label(), *Part("Slider").Get<engine::Slider>(), _displayType, currentValue, maxValue, longerNumber);
}

// The states of the tournament and the war are polled here, since nothing in Listen reports a
// change of phase or of the alliance's status. The shield is refreshed too, so that its time
// counts down.
void ResourceBar::OnTick() {
    if (!HasProgress()) return;
    if (_resourceType == ResourceType::PvpEventEnergy) {
        SetDisabled(!IsFightingInTournament(_progressManager->CurrentProgress()));
    } else if (_resourceType == ResourceType::WarEnergy) {
        const AllianceStatus alliance = FeatureStatus::Alliance();
        // A war spectator's energy is still read by ReadBarValues; it is this flag that turns it
        // into a grey 0.
        SetDisabled(!alliance.WarRunning || alliance.WarSpectator);
    } else if (_resourceType == ResourceType::PvpEnergy) {
        ShowShield();
    }
}

void ResourceBar::ShowShield() {
    const PvpShieldState& shield = _progressManager->CurrentProgress().Shop->PvpShield();
    const bool shown = _resourceType == ResourceType::PvpEnergy && shield.ShieldEnabled();
    engine::Object& badge = Part("RaidShield");
    // The colour is left alone when the badge was hidden and stays hidden, so bars without a
    // shield keep what Customize gave them. When a shield runs out, this restores the normal
    // colour.
    if (badge.Active() != shown || shown) {
        Label().SetColor(shown || _isDisabled ? TextColor::FadedGrey : TextColor::Default);
    }
    badge.SetActive(shown);
    if (!shown) return;

    const int64_t secondsLeft = shield.Timer().SecondsLeft();
    badge.Transform().SetSize(_isOverlayEnergy ? Vector2{56, 56} : Vector2{70, 70});
    StyledText& timer = *Part("RaidShield/Timer").Get<StyledText>();
    timer.SetFriendlyTime(secondsLeft, 2);
    timer.Transform().SetLocalScale(_isOverlayEnergy ? 1 : 1.2f);
    // The handler is replaced on each refresh, so the box opens with the seconds left at the
    // latest one and counts down on a timer of its own.
    badge.Get<CustomButton>()->OnClick = [this, secondsLeft] {
        Registry::GetOnlyIfNoOtherWay<ActivityManager>().ShowInformationBox(
            "resources.name.pvpenergy",
            TextKey::Paragraphs({"resources.description.pvpenergy", "raids.shield.description"}), Transform(), 0,
            engine::Alignment::MiddleCenter, VerticalPosition::Auto, std::make_shared<ClientTimer>(secondsLeft));
    };
}

void ResourceBar::OnPointerDown(engine::PointerEvent&) { ZorAudio::PlaySound("ui_tap"); }
void ResourceBar::OnPointerUp(engine::PointerEvent&) { ZorAudio::PlaySound("ui_tap_up"); }

void ResourceBar::OnPointerClick(engine::PointerEvent&) {
    if (!HasProgress()) return;
    TextKey message = Language::GetResourceDescriptionKey(_resourceType);
    if (IsStored(_resourceType)) {
        const int32_t capacity = _progressManager->CurrentProgress().Base->GetStorageCapacity(_resourceType);
        // The capacity is read at the click, so the tooltip gives the present one.
        message = TextKey::Paragraphs({message, {"resource.tooltip.max", Language::ShortenedNumber(capacity)}});
    }
    Registry::GetOnlyIfNoOtherWay<ActivityManager>().ShowInformationBox(Language::GetResourceNameKey(_resourceType),
                                                                        message, Transform());
}

void ResourceBar::ExecuteDeliveryFlash() {
    // While a flash with this tag is running, further deliveries do not start another, which would
    // compete for the same opacity.
    if (!IsActive() || TaskManager::IsTaskWithTagRunning(_deliveryFlashTag)) return;
    const auto flash = [this](float phase) {
        // Half a sine wave takes the opacity from 0.5 up to 0.75 at the middle of the tween and
        // back to 0.5 at its end.
        Fill().SetAlpha(RestingFillOpacity + 0.25f * std::sin(std::numbers::pi_v<float> * phase));
    };
    BehaviourExtension::StartTask(*this, Task::GenericTween(0.1f, flash), {_deliveryFlashTag});
}

}  // namespace morvik

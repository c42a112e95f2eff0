/*
 * Shows, hides and animates the bubble from which a building's output is collected. Init() picks
 * the icon and background from the building's state, and UpdateBackground() can be called again as
 * the amount grows. Both ways of fading out go through FadeAway(), which blocks taps at once and
 * deactivates the object when the task ends. Show() stops such a fade and restores the bubble, so
 * one button can be reused again and again.
 */
#include "screens/base/view/collect_button.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/production_state.h"
#include "rules/model/base/watchtower_state.h"
#include "screens/base/base_activity.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(CollectButton) = {
    FIELD(_collectButton),
    FIELD(_image),
    FIELD(_icon),
    FIELD(_collectedText),
    FIELD(_resourceReadyBackground),
    FIELD(_resourceMaxBackground),
    FIELD(_itemBackground),
    FIELD(_animationCurve),
};

namespace {

SpriteRef CollectIconOf(const BuildingState& state, BaseActivity& activity) {
    switch (state.TypeOfBuilding()) {
        case BuildingType::Watchtower: return CommonIcons::GetIcon(IconType::FoodAndIron);
        case BuildingType::TrainingCamp: return CommonIcons::GetIcon(IconType::TrainingCollect);
        case BuildingType::Casino: return CommonIcons::GetIcon(IconType::TutorialBase);
        case BuildingType::Weaponsmith: return CommonIcons::GetIcon(IconType::AssemblyCollect);
        case BuildingType::Bank: return CommonIcons::GetIcon(IconType::Gold);
        case BuildingType::Forge: {
            // A forge shows the item it is making and falls back to a general icon when no recipe
            // is active.
            const auto& recipe = state.As<ForgeState>()->ActiveRecipe;
            return recipe ? activity.Manager().Configurations().ItemsConfiguration().GetImage(recipe->ItemId)
                          : CommonIcons::GetIcon(IconType::Forge);
        }
        default: return CommonIcons::GetResourceIcon(state.Config->ProductionType);
    }
}

}  // namespace

void CollectButton::Init(const BuildingState& state, BaseActivity& activity, std::function<void()> onClick) {
    OnClick = std::move(onClick);
    _icon->SetSprite(CollectIconOf(state, activity));
    UpdateBackground(state);
}

void CollectButton::UpdateBackground(const BuildingState& state) {
    // Workshops that make items have one background and never reach the test for a full store.
    if (state.As<ProductionState>()) return _image->SetSprite(_itemBackground);
    const auto* const tower = state.As<WatchtowerState>();
    // The watchtower answers for itself; others are full when the amount equals the capacity, so
    // 500 of 500 is full and 499 is not.
    const bool full = tower ? tower->MaxCapacityReached() : state.GetProducedAmount() == state.GetProductionCapacity();
    _image->SetSprite(full ? _resourceMaxBackground : _resourceReadyBackground);
}

void CollectButton::SetOpacity(float bubble, float text) {
    _image->SetAlpha(bubble);
    _icon->SetAlpha(bubble);
    // The number fades through its own canvas group, apart from the bubble and icon.
    _collectedText->Get<engine::CanvasGroup>()->SetAlpha(text);
}

void CollectButton::Show() {
    // Comes first, because the fade's finalizer would otherwise deactivate the bubble just shown.
    TaskManager::KillAllWithTag(_fadeTag);
    SetInteractable(true);
    SetOpacity(1, 0);
    Owner().SetActive(true);
}

void CollectButton::Hide(bool instant) {
    // The number stays invisible here, as nothing was collected.
    if (!instant) return FadeAway(0.4f, [this](float phase) { SetOpacity(1 - phase, 0); });
    SetInteractable(false);
    Owner().SetActive(false);
}

void CollectButton::StartCollectAnimation(int32_t amount) {
    constexpr float HideDuration = 0.8f, Start = 50, Rise = 150;
    // An amount below 1 leaves the text empty, so the bubble fades without a number.
    _collectedText->SetText(amount < 1 ? "" : std::to_string(amount));
    FadeAway(HideDuration, [this](float phase) {
        const float way = std::clamp(_animationCurve.Evaluate(phase), 0.0f, 1.0f);
        // With the curve at 0.5 the number stands at 50 + 150 * 0.5 = 125 and everything is half
        // transparent; it ends at 200, invisible.
        _collectedText->Transform().SetAnchoredPosition({0, Start + Rise * way});
        SetOpacity(1 - way, 1 - way);
    });
}

void CollectButton::FadeAway(float duration, std::function<void(float)> step) {
    // Shown() is false from here on, although the object stays active until the fade is over.
    SetInteractable(false);
    BehaviourExtension::StartTask(*this, Task::GenericTween(duration, std::move(step)), {_fadeTag})
        ->AddFinalizer([self = engine::Handle(this)] {
            // The handle is tested because the button may be destroyed before the task ends.
            if (self) self->Owner().SetActive(false);
        });
}

}  // namespace morvik

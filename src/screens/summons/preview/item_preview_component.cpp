/*
 * Draws one item of the carousel and shades it by its distance from the middle. Init stores the
 * data and hands over to the hero or the weapon path, which either places an animation or requests
 * a sprite that may arrive later. SetPhase then scales and colours whatever is shown, and does
 * nothing while no data is assigned. CleanReferences empties the place so that it can be filled
 * again.
 */
#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/drawing/material.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/summon_art.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/overlay/decorations.h"
#include "ui/toolkit/graphics/canvas_sprite.h"

namespace morvik {

COMPONENT_FIELDS(ItemPreviewComponent) = {
    FIELD(_image),      FIELD(_animationParent),       FIELD(_scaler), FIELD(_shiningWeaponMaterial),
    FIELD(_shineScale), INJECT(_configurationManager),
};

void ItemPreviewComponent::SetScreenSizeDependantElements() { _tallnessRatio = DeviceInfo::TallnessComparedToFullHd(); }

// The material is copied on first use, so the shininess set for this place leaves the configured
// material as it is.
const std::shared_ptr<engine::Material>& ItemPreviewComponent::ShineMaterial() {
    if (!_ownShine) _ownShine = _shiningWeaponMaterial->Copy();
    return _ownShine;
}

void ItemPreviewComponent::Init(std::shared_ptr<const ItemPreviewData> data, int32_t index) {
    EnsureInjection();
    // Set before the early return, because the same item can be given a new position without its
    // art being loaded again.
    _currentIndex = index;
    if (data == _assignedData) return;
    _assignedData = std::move(data);
    // CleanReferences leaves an animated hero standing; it is removed here, when the place takes
    // its next item.
    if (_heroAnimation) _heroAnimation->Owner().Destroy();
    _image->SetMaterial(IsWeapon() ? ShineMaterial() : nullptr);
    if (IsWeapon()) return ShowWeapon();
    if (_assignedData->EntityType == EntityType::Hero || _assignedData->EntityType == EntityType::Item) ShowHero();
}

void ItemPreviewComponent::ShowHero() {
    const ItemPreviewData& data = *_assignedData;
    _image->Owner().SetActive(true);
    _image->SetSprite(data.Image);
    // An explicit image wins, and the hero's configuration is not consulted.
    if (data.Image) return;

    // An item finds its hero by the bundled asset id, a hero by its own id.
    const auto hero = _configurationManager->BattleClientConfiguration().GetHeroData(
        data.EntityType == EntityType::Item ? data.BundledAssetId : data.Id);
    if (hero->Animated()) {
        // The still image is hidden so that it does not show together with the animation.
        _image->Owner().SetActive(false);
        _heroAnimation = PlaceAnimatedHero(*hero, *_animationParent, {}, hero->Scale);
        return;
    }
    _image->Transform().SetLocalScale(hero->Scale);
    // The place may have taken another item before the sprite arrives, so the sprite's name is
    // compared with the asset wanted at that moment.
    BundledHeroData::SetAsync(data.BundledAssetId, _image, [self = engine::Handle(this)](const SpriteRef& sprite) {
        return self && self->_assignedData &&
               BundledHeroData::IsSprite(sprite->Name(), self->_assignedData->BundledAssetId);
    });
}

void ItemPreviewComponent::ShowWeapon() {
    _image->Owner().SetActive(true);
    _image->Transform().SetLocalScale(1);
    // Keeps the data of this request: a sprite that comes after the place has changed its item is
    // refused.
    const auto isStillShown = [self = engine::Handle(this), data = _assignedData](const SpriteRef&) {
        return self && self->_assignedData == data;
    };
    BundledWeaponData::SetAsync(_assignedData->BundledAssetId, _image, isStillShown);
}

void ItemPreviewComponent::SetPhase(float scalePhase, float colorPhase) {
    if (!_assignedData) return;
    // Taller screens enlarge heroes but not weapons: a ratio of 1.2 gives 0.2 * 0.75 + 1 = 1.15.
    const float fullSize = IsWeapon() ? 1 : (_tallnessRatio - 1) * 0.75f + 1;
    const float nearness = std::clamp(scalePhase, 0.0f, 1.0f);
    // Runs from 0.5 at the neighbour's place to the full size in the middle; half-way to 1.15 it
    // is 0.825.
    _scaler->Transform().SetLocalScale(nearness * (fullSize - 0.5f) + 0.5f);

    // Never below 0.1. The same value serves as alpha, so a distant item fades as well as darkens.
    const float brightness = nearness * 0.9f + 0.1f;
    const Color shade{brightness, brightness, brightness, brightness};
    _image->SetColor(shade);
    if (IsWeapon()) ShineMaterial()->SetFloat("_Shininess", _shineScale * colorPhase);
    if (_heroAnimation) {
        for (CanvasSprite* part : _heroAnimation->GetHeroImages()) part->SetColor(shade);
    }

    const auto& colored = _assignedData->ColoredElements;
    // Of two neighbours only the nearer has a colour phase above 0, so they do not overwrite each
    // other's colour on shared elements.
    if (colorPhase <= 0 || colored.empty()) return;
    for (const auto& graphic : colored)
        graphic->SetColor(_assignedData->OuterElementColor.WithAlpha(std::min(colorPhase, 1.0f)));
    colored.front()->Transform().SetLocalScale(_assignedData->EntityType == EntityType::Hero ? Vector3{2, 2, 1}
                                                                                             : Vector3{2.5f, 1.5f, 1});
}

void ItemPreviewComponent::CleanReferences() {
    // With no data left, the next Init loads the art even if the same item returns.
    _assignedData = nullptr;
    _image->SetSprite(nullptr);
    _currentIndex = -1;
}

}  // namespace morvik

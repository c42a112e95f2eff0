/*
 * Fills the slot in which a hero or weapon is revealed, with a still sprite or an animated figure,
 * and plays the sound that goes with an effect. Effects work on the slot through its anchor,
 * transform and colour, which all come from the still image even while an animated figure replaces
 * it.
 */
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "screens/summons/reveal/summon_view_controller.h"
#include "screens/summons/summon_art.h"
#include "ui/presentation/client_data/entity_client_data.h"
#include "ui/presentation/overlay/decorations.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(SummonEntity) = {FIELD(_image), FIELD(_animationParent)};
COMPONENT_FIELDS(SummonFanfare) = {FIELD(_sound)};

engine::Object& SummonEntity::Anchor() const { return _image->Owner(); }
engine::Transform& SummonEntity::TargetTransform() const { return _image->Transform(); }
Color SummonEntity::MainColor() const { return _image->Color(); }

void SummonEntity::SetMainColor(Color color) {
    _image->SetColor(color);
    for (const auto& part : _images) part->SetColor(color);
}

void SummonEntity::SetSprite(SpriteRef sprite, const HeroClientData* data) {
    _image->SetSprite(std::move(sprite));
    _image->SetEnabled(true);
    // Without hero data the square is 800 wide and has no vertical offset; a Scale of 1.2 makes it
    // 960.
    const float side = (data ? data->Scale : 1) * StaticWidth;
    _image->Transform().SetSize({side, side});
    _image->Transform().SetAnchoredPosition({0, data ? data->YOffset : 0});
}

void SummonEntity::SetAnimatedHero(const HeroClientData& heroClientData) {
    _animationParent->DestroyChildren();
    _images.clear();
    if (!heroClientData.Animated()) return;

    _image->SetEnabled(false);
    _image->Transform().SetAnchoredPosition({1, 1});
    const CharacterAnimation& portrait =
        PlaceAnimatedHero(heroClientData, *_animationParent, {0, heroClientData.YOffset}, heroClientData.Scale, false);
    for (engine::Image* part : portrait.Owner().GetAllInDescendants<engine::Image>()) {
        part->SetMaterial(UiStyles::Instance().BattlefieldMaterial);
        _images.emplace_back(part);
    }
    // The new parts take over the colour of the still image, so a slot that an effect left
    // transparent does not flash up before the next one tints it.
    SetMainColor(MainColor());
}

void SummonFanfare::OnEnabled() { _playing = ZorAudio::PlaySound(_sound); }
void SummonFanfare::OnDisabled() { _playing->FadeOut(0.15f); }

}  // namespace morvik

/*
 * Places a hero's animated art in the scene and sizes the row of stars that tells a rarity.
 */
#include "screens/summons/summon_art.h"

#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "engine/scene/template.h"
#include "ui/presentation/client_data/entity_client_data.h"
#include "ui/presentation/overlay/decorations.h"

namespace morvik {

// The hero must have an animation, as the template is used untested. Each call adds another
// instance.
CharacterAnimation& PlaceAnimatedHero(const HeroClientData& hero, engine::Object& parent, Vector2 position, float scale,
                                      bool moving) {
    CharacterAnimation& animation = hero.Animation->Instantiate<CharacterAnimation>(&parent);
    animation.Configure(moving, position.x, position.y, scale, false);
    return animation;
}

// With a star 20 wide, rarity 3 gives a width of 60; the height stays.
void SetStarCount(engine::Image& stars, int32_t rarity) {
    stars.Transform().SetSize(engine::Axis::Horizontal, stars.Sprite()->NativeSize().x * static_cast<float>(rarity));
}

}  // namespace morvik

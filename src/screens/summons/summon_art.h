#pragma once

#include <cstdint>

#include "core/support/vectors.h"

namespace morvik {

namespace engine {
class Image;
class Object;
}  // namespace engine
class CharacterAnimation;
class HeroClientData;

// The moving art of a hero that has one, under the parent.
CharacterAnimation& PlaceAnimatedHero(const HeroClientData& hero, engine::Object& parent, Vector2 position, float scale,
                                      bool moving = true);

// Of an image that repeats one star.
void SetStarCount(engine::Image& stars, int32_t rarity);

}  // namespace morvik

#pragma once

#include <cstdint>

#include "engine/scene/component.h"

namespace morvik {

namespace engine {
class Image;
}

// A star for each rarity, of which those of the ascensions reached are golden.
class RarityStars : public engine::Component {
public:
    // `flash` marks the next star, `highlight` the last golden one.
    void Init(int32_t rarity, int32_t ascension, bool flash, bool highlight, bool raycastTarget);
    float SingleStarWidth() const;
    void OnFrame() override;

private:
    engine::Handle<engine::Object> _glow, _increasedStar;
    engine::Handle<engine::Image> _goldenStars, _silverStars, _flashingStar;
    float _phase = 0;

    COMPONENT(RarityStars, engine::Component)
};

// A member of whoever shows stars. It makes them in the middle of the first parent that it is given: 48 units each.
class RarityStarsController {
public:
    void SetRarity(engine::Object& parent, int32_t rarity, int32_t ascension, bool flash = false,
                   bool highlight = false, bool raycastTarget = false);
    float SingleStarWidth() const { return _rarityStars->SingleStarWidth(); }

private:
    engine::Handle<RarityStars> _rarityStars;
};

}  // namespace morvik

/*
 * Lays out a row of stars for a rarity, with golden ones over the silver for the ascensions
 * reached, and pulses the highlighted star. The controller creates the row on its first call and
 * passes later calls to the same one, so Init has to set each part anew.
 */
#include "ui/presentation/tiles/rarity_stars.h"

#include <algorithm>
#include <cmath>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(RarityStars) = {FIELD(_glow), FIELD(_increasedStar), FIELD(_goldenStars), FIELD(_silverStars),
                                 FIELD(_flashingStar)};

void RarityStars::Init(int32_t rarity, int32_t ascension, bool flash, bool highlight, bool raycastTarget) {
    // The lowest rarities ascend more often than they have stars: the row must still tell the rarity.
    ascension = std::min(ascension, rarity);
    // The width of a star as it appears, with the row's scale included. The rows themselves are
    // sized from the unscaled sprite, since their own scale comes on top.
    const float width = SingleStarWidth();
    Transform().SetSize(engine::Axis::Horizontal, width * rarity);
    for (const auto& [row, stars] : {std::pair(_silverStars, rarity), std::pair(_goldenStars, ascension)}) {
        row->Transform().SetSize(engine::Axis::Horizontal, row->Sprite()->NativeSize().x * stars);
        row->SetPointerTarget(raycastTarget);
    }

    _phase = 0;
    _increasedStar->Transform().SetLocalScale(1);
    for (const auto& mark : {_increasedStar, _glow}) {
        // The centre of star n lies n - 0.5 widths along: with stars of 48 units, the third is at
        // 120.
        mark->Transform().SetAnchoredPosition({(ascension - 0.5f) * width, 0});
        mark->SetActive(highlight);
    }
    // With all stars golden there is no next one, so the mark stays on the last.
    _flashingStar->Transform().SetAnchoredPosition({(std::min(ascension + 1, rarity) - 0.5f) * width, 0});
    _flashingStar->Owner().SetActive(flash);
    _flashingStar->SetPointerTarget(raycastTarget);
}

float RarityStars::SingleStarWidth() const {
    return _goldenStars->Sprite()->NativeSize().x * _goldenStars->Transform().LocalScale().x;
}

void RarityStars::OnFrame() {
    if (!_increasedStar->Active()) return;
    // Swings between 0.8 and 1.05, about once in 1.6 seconds, in unscaled time.
    _increasedStar->Transform().SetLocalScale(std::abs(std::sin(2 * _phase)) * 0.25f + 0.8f);
    _phase += Clock::Current().UnscaledDeltaTime();
}

void RarityStarsController::SetRarity(engine::Object& parent, int32_t rarity, int32_t ascension, bool flash,
                                      bool highlight, bool raycastTarget) {
    if (!_rarityStars) _rarityStars = UiStyles::Instance().RarityStars->Instantiate<RarityStars>(&parent);
    _rarityStars->Init(rarity, ascension, flash, highlight, raycastTarget);
}

}  // namespace morvik

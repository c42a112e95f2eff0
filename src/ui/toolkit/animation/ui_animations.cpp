/*
 * Loads the animation settings shared by the screens on first use and gives later callers the same
 * object.
 */
#include "ui/toolkit/animation/ui_animations.h"

#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"

namespace morvik {

FIELD_STRUCT_FIELDS(AnimationData) = {FIELD(Duration), FIELD(AnimationCurve)};
DATA_FILE_FIELDS(UiAnimations) = {
    FIELD(ProvinceZoomAnimation),
    FIELD(BaseRelocateUiAnimation),
    FIELD(DialogRevealAnimation),
    FIELD(DialogRevealAnimationX),
    FIELD(DialogDimmerAlphaAnimation),
    FIELD(DimmerFadeDuration),
    FIELD(InfoBoxRevealAnimation),
    FIELD(DropDownAnimation),
    FIELD(DropDownFadeDuration),
    FIELD(HighlightZoom),
    FIELD(XpIncrease),
    FIELD(XpBarAnimation),
    FIELD(TalentActivationZoom),
};

const UiAnimations& UiAnimations::Instance() {
    // The pointer is allocated and not deleted, so no static destructor can take the data from
    // code that still runs at exit.
    static auto& instance = *new std::shared_ptr<UiAnimations>;  // stays until the process ends
    // A load that gives nothing leaves the pointer null, so a later call tries again.
    if (!instance) instance = engine::Assets::Load<UiAnimations>("styles/UiAnimations");
    return engine::Existing(instance.get());
}

}  // namespace morvik

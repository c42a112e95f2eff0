#pragma once

#include "engine/assets/data_file.h"
#include "engine/motion/curve.h"

namespace morvik {

struct AnimationData {
    float Duration = 0;            // seconds
    engine::Curve AnimationCurve;  // over the phase, 0 to 1
    FIELD_STRUCT(AnimationData)
};

// The motions that screens share: "assets/styles/UiAnimations.data".
class UiAnimations : public engine::DataFile {
public:
    using AnimationData = morvik::AnimationData;

    static const UiAnimations& Instance();

    AnimationData ProvinceZoomAnimation;
    AnimationData BaseRelocateUiAnimation;
    AnimationData DialogRevealAnimation;
    AnimationData DialogRevealAnimationX;
    AnimationData DialogDimmerAlphaAnimation;
    float DimmerFadeDuration = 0;
    AnimationData InfoBoxRevealAnimation;
    AnimationData DropDownAnimation;
    float DropDownFadeDuration = 0;
    AnimationData HighlightZoom;
    AnimationData XpIncrease;  // what a pulse adds to the scale
    AnimationData XpBarAnimation;
    AnimationData TalentActivationZoom;

    DATA_FILE(UiAnimations)
};

}  // namespace morvik

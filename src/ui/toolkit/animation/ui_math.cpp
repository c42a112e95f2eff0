#include "ui/toolkit/animation/ui_math.h"

#include "core/collections/list_utils.h"

namespace morvik {

float UiMath::RandomRange(float min, float max) {
    // Up to 2^24 a float holds each whole number exactly, so the cast loses no step.
    constexpr size_t Steps = 1 << 24;
    return min + (max - min) * static_cast<float>(ListUtils::RandomPosition(Steps + 1)) / Steps;
}

}  // namespace morvik

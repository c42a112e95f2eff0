#pragma once

#include <cstdint>
#include <memory>

#include "core/support/vectors.h"

namespace morvik {

namespace engine {
class Object;
class Sprite;
class Transform;
}  // namespace engine

namespace CommonUtils {

float ScreenReferenceHorizontalRatio();  // 1080 by the screen's width in pixels
float ScreenWidthScaleFactor();          // the main canvas's width by 1080
engine::Transform& MainCanvasRectTransform();

// The child of the main canvas that holds the object; none for none, and for what lies elsewhere.
engine::Object* FindActivityViewTransform(engine::Object* source);

// The scroll position (1 is the top) that brings a row of a list of equal rows to the middle.
float GetScrollItemNormalizedPosition(int32_t index, float itemHeight, float scrollAreaHeight, float contentHeight);

// Its whole texture at a quarter of the width and height.
std::shared_ptr<engine::Sprite> CreateLowResCopy(const engine::Sprite& sprite);

}  // namespace CommonUtils
}  // namespace morvik

#pragma once

#include <cstdint>
#include <functional>

#include "core/support/routine.h"
#include "core/support/vectors.h"
#include "engine/scene/handle.h"

namespace morvik::engine {
class CanvasGroup;
class Graphic;
}  // namespace morvik::engine

// The track runs along +z, x is to the right, y is up.

namespace morvik::MathShooter::Helper {

// ---- formations: where figure `index` of `count` stands. A `side` of -1 mirrors left and right. Those that know only
// some counts put all others on the centre. ----

Vector3 GroupFormation(int32_t index, int32_t count, Vector3 center, float rotation);  // a cluster; radians
Vector3 RowFormation(int32_t index, int32_t count, Vector3 center, int32_t perLine);
Vector3 RowsFormation(int32_t index, int32_t count, Vector3 center, float side);  // multiples of 3 or 4
Vector3 StraightRowsFormation(int32_t index, int32_t count, Vector3 center, int32_t perLine);
Vector3 ScatteredRowsFormation(int32_t index, int32_t count, Vector3 center);
Vector3 LineFormation(int32_t index, int32_t count, Vector3 center);
Vector3 LinesFormation(int32_t index, int32_t count, Vector3 center, float side);
Vector3 StraightLinesFormation(int32_t index, int32_t count, Vector3 center);
Vector3 PairLineFormation(int32_t index, int32_t count, Vector3 center);
Vector3 PairLinesFormation(int32_t index, int32_t count, Vector3 center, float side);
Vector3 GroupsFormation(int32_t index, int32_t count, Vector3 center, float side);  // multiples of 2 or 3
Vector3 VGroupsFormation(int32_t index, int32_t count, Vector3 center);
Vector3 VFormation(int32_t index, int32_t count, Vector3 center);
Vector3 PairLineAndRowFormation(int32_t index, int32_t count, Vector3 center);
Vector3 SpecialFormation(int32_t index, int32_t count, Vector3 center);  // 5, 15 or 16

// ---- routines, by the game's scaled time ----

// The phase is 0 in the first frame and exactly 1 in the last; a duration of 0 takes no frame.
Routine Tween(float duration, std::function<void(float)> show);
Routine FadeTo(engine::Handle<engine::Graphic> target, float alpha, float duration);
Routine FadeTo(engine::Handle<engine::CanvasGroup> target, float alpha, float duration);

}  // namespace morvik::MathShooter::Helper

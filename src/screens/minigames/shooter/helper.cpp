/*
 * Computes where the figures of a group stand, and runs short animations over time. A formation
 * function keeps no state: it is called once for each index from 0 to count - 1, with the same
 * count and center, and returns that figure's place. Places differ from the center in x, to the
 * right, and z, ahead; the height stays. Most formations are put together from a few helpers that
 * center figures on a line, deal them to lanes or set them on a ring. The fades are tweens that
 * set an alpha.
 */
#include "screens/minigames/shooter/helper.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "core/support/clock.h"
#include "engine/drawing/graphic.h"
#include "engine/layout/canvas.h"

namespace morvik::MathShooter::Helper {

namespace {

constexpr float FullTurn = 2 * std::numbers::pi_v<float>;
// Three quarters of a turn point to -z, so the first figure of a ring stands on the side from
// which the squad comes.
constexpr float TowardsSquad = 0.75f * FullTurn;
constexpr float Lane = 2.25f;
constexpr float RowWidth = 7;

Vector3 Shifted(Vector3 center, float right, float ahead) { return center + Vector3{right, 0, ahead}; }

// Rounds up for counts from 0: 7 by 3 is 9 / 3 = 3.
int32_t DivideUp(int32_t count, int32_t by) { return (count + by - 1) / by; }

// Place `index` on a line with so many gaps, counted from its middle.
float OnLine(int32_t index, int32_t gaps, float spacing) { return spacing * (index - gaps / 2.0f); }

// The figures are dealt to the lanes in turn: the gaps in the lane of this one.
int32_t GapsInLane(int32_t index, int32_t count, int32_t lanes) { return DivideUp(count - index % lanes, lanes) - 1; }

// With 7 figures in 3 lanes, lane 0 holds three and the others two. Figure 6 is the third in lane
// 0 and gets 1.5 * (2 - 1) = 1.5; figure 1 is the first of two and gets -0.75.
float AlongLane(int32_t index, int32_t count, int32_t lanes) {
    return OnLine(index / lanes, GapsInLane(index, count, lanes), 1.5f);
}

// A full row spans the whole width: 8 per line stand 1 apart. A single one has no gap to divide
// by.
float RowSpacing(int32_t perLine) { return perLine > 1 ? RowWidth / (perLine - 1) : 0; }

// The count must not be 0. The product with the float comes first, so the division keeps its
// fraction.
Vector3 OnRing(int32_t index, int32_t count, Vector3 center, float radius, float rotation) {
    const float angle = FullTurn * index / count + rotation;
    return Shifted(center, radius * std::cos(angle), radius * std::sin(angle));
}

Vector3 TwoFiles(int32_t index, int32_t count, Vector3 center, float apart) {
    return Shifted(center, OnLine(index % 2, 1, apart), AlongLane(index, count, 2));
}

}  // namespace

// Grows from the middle outwards: a pair, a ring of 3 to 5, then a middle figure with a ring
// around it. From 8 on, six stand on the inner ring and the rest share the outer one, so 10
// figures are 1 + 6 + 3. The rotation does not affect a pair, nor the inner ring once there is an
// outer one.
Vector3 GroupFormation(int32_t index, int32_t count, Vector3 center, float rotation) {
    constexpr float Inner = 1.2f, Outer = Inner * std::numbers::sqrt3_v<float>;
    if (count <= 1) return center;
    if (count == 2) return Shifted(center, OnLine(index, 1, Inner), 0);
    if (count <= 5) return OnRing(index, count, center, 0.8f + 0.1f * (count - 3), rotation);
    if (index == 0) return center;
    if (count <= 7) return OnRing(index - 1, count - 1, center, Inner, rotation);
    return index <= 6 ? OnRing(index - 1, 6, center, Inner, 0) : OnRing(index - 7, count - 7, center, Outer, rotation);
}

Vector3 RowFormation(int32_t index, int32_t count, Vector3 center, int32_t perLine) {
    // The spacing follows from perLine, not from the count, so a short row is as dense as a full
    // one and still centered: 3 of 8 stand at -1, 0 and 1.
    return Shifted(center, OnLine(index, std::min(count, perLine) - 1, RowSpacing(perLine)), 0);
}

Vector3 RowsFormation(int32_t index, int32_t count, Vector3 center, float side) {
    if (count % 3 != 0 && count % 4 != 0) return center;
    // Three rows win when both divisions work, as with 12. Either way the rows cover the same
    // depth, from -2.25 to 2.25.
    const int32_t lanes = count % 3 == 0 ? 3 : 4;
    const float stagger = OnLine(index % lanes, lanes - 1, lanes == 3 ? 1.75f : 1);
    const float inRow = OnLine(index / lanes, std::min(GapsInLane(index, count, lanes), 5), 1.4f);
    return Shifted(center, stagger * side + inRow, OnLine(index % lanes, lanes - 1, 2 * Lane / (lanes - 1)));
}

Vector3 StraightRowsFormation(int32_t index, int32_t count, Vector3 center, int32_t perLine) {
    const int32_t row = index / perLine, lastRow = DivideUp(count, perLine) - 1;
    // The last row may be short and is centered by its own number. With 11 figures and 8 per line,
    // figures 8 to 10 form a row of three.
    const int32_t inRow = row == lastRow && count % perLine != 0 ? count % perLine : perLine;
    return RowFormation(index % perLine, inRow, Shifted(center, 0, -OnLine(row, lastRow, 1.75f)), perLine);
}

Vector3 ScatteredRowsFormation(int32_t index, int32_t count, Vector3 center) {
    // Each entry is a row's shift to the side and its place ahead; the figures then spread
    // sideways within it.
    constexpr Vector2 Rows[] = {{-Lane, 0}, {Lane, -Lane}, {0, Lane}};
    const Vector2 row = Rows[index % 3];
    return Shifted(center, row.x + AlongLane(index, count, 3), row.y);
}

Vector3 LineFormation(int32_t index, int32_t count, Vector3 center) {
    return Shifted(center, 0, AlongLane(index, count, 1));
}

Vector3 LinesFormation(int32_t index, int32_t count, Vector3 center, float side) {
    // One value shifts a lane both sideways and ahead, which makes the lanes a diagonal. A side of
    // -1 mirrors it.
    const float stagger = OnLine(index % 3, 2, Lane);
    return Shifted(center, stagger * side, stagger + AlongLane(index, count, 3));
}

Vector3 StraightLinesFormation(int32_t index, int32_t count, Vector3 center) {
    return TwoFiles(index, count, center, 2 * Lane);
}

Vector3 PairLineFormation(int32_t index, int32_t count, Vector3 center) { return TwoFiles(index, count, center, 1.5f); }

Vector3 PairLinesFormation(int32_t index, int32_t count, Vector3 center, float side) {
    // With an odd count the second pair line gets the extra figure: 9 becomes 4 and 5.
    const int32_t half = count / 2;
    if (index < half) return PairLineFormation(index, half, Shifted(center, Lane * side, Lane));
    return PairLineFormation(index - half, count - half, Shifted(center, -Lane * side, -Lane));
}

Vector3 GroupsFormation(int32_t index, int32_t count, Vector3 center, float side) {
    // Two groups come before three, so 6 gives two of 3 and 9 gives three of 3. A count such as 5
    // or 7 fits neither, and all its figures land on the center.
    if (count % 2 == 0) {
        const int32_t half = count / 2;
        const float stagger = index < half ? Lane : -Lane;
        return GroupFormation(index < half ? index : index - half, half, Shifted(center, stagger * side, stagger),
                              TowardsSquad);
    }
    if (count % 3 != 0) return center;
    const float stagger = OnLine(index % 3, 2, 3);
    return GroupFormation(index / 3, count / 3, Shifted(center, stagger * side, stagger), TowardsSquad);
}

Vector3 VGroupsFormation(int32_t index, int32_t count, Vector3 center) {
    const int32_t lane = index % 3, third = count / 3;
    // The middle cluster stands nearer than the outer two, so the V points at the squad.
    const Vector3 cluster = Shifted(center, OnLine(lane, 2, Lane), lane == 1 ? -1.5f : 1.5f);
    return GroupFormation(index / 3, lane == 0 ? count - 2 * third : third, cluster, TowardsSquad);
}

Vector3 VFormation(int32_t index, int32_t count, Vector3 center) {
    // Above 6 the last two figures leave the V and line up in its middle: with 8, figures 6 and 7
    // stand at 0.75 and 2.25 ahead.
    const int32_t last = (count > 6 ? count - 2 : count) - 1;
    if (index > last) return Shifted(center, 0, 1.5f * (index - 6) + 0.75f);
    // The tips are farthest and the middle is nearest. An exact middle exists only for an odd
    // number in the V: five get 0.75, -0.75, -2.25, -0.75, 0.75.
    const float ahead = index == 0 || index == last ? 0.75f : 2 * index == last ? -Lane : -0.75f;
    return Shifted(center, OnLine(index, std::min(last, 5), 1.5f), ahead);
}

Vector3 PairLineAndRowFormation(int32_t index, int32_t count, Vector3 center) {
    // The files in front of the row take the larger half: 9 figures give 5 in files and 4 in the
    // row.
    const int32_t inFiles = DivideUp(count, 2);
    if (index < inFiles) return PairLineFormation(index, inFiles, Shifted(center, 0, -Lane));
    return Shifted(center, OnLine(index - inFiles, std::min(count - inFiles - 1, 5), 1.4f), Lane);
}

Vector3 SpecialFormation(int32_t index, int32_t count, Vector3 center) {
    static constexpr Vector2 Fort[] = {{-3, 3},   {-1.5, 3},  {-3, 1.5},  {3, 3},  {1.5, 3},  {3, 1.5},
                                       {-3, -3},  {-1.5, -3}, {-3, -1.5}, {3, -3}, {1.5, -3}, {3, -1.5},
                                       {0, -1.5}, {-0.75, 0}, {0.75, 0},  {0, 1.5}};
    static constexpr Vector2 Snake[] = {{-3, -10.5}, {-3, -9},  {-3, -7.5}, {0, -6},  {0, -4.5},
                                        {0, -3},     {3, -1.5}, {3, 0},     {3, 1.5}, {0, 3},
                                        {0, 4.5},    {0, 6},    {-3, 7.5},  {-3, 9},  {-3, 10.5}};
    static constexpr Vector2 Die[] = {{0, 0}, {3, 3}, {-3, 3}, {-3, -3}, {3, -3}};
    // The count alone picks the shape, 16, 15 or 5, so a new shape needs a length of its own. The
    // arrays are static because the spans only point to them.
    static constexpr std::span<const Vector2> Shapes[] = {Fort, Snake, Die};
    for (const std::span<const Vector2> shape : Shapes) {
        if (std::ssize(shape) == count && index >= 0 && index < count)
            return Shifted(center, shape[index].x, shape[index].y);
    }
    return center;
}

// Shows phase 0 at once and then one step per frame. The loop ends short of the full duration, so
// the last call sets the exact end value; a duration of 0 skips straight to it without dividing.
Routine Tween(float duration, std::function<void(float)> show) {
    for (float time = 0; time < duration; time += Clock::Current().DeltaTime()) {
        show(time / duration);
        co_yield NextFrame{};
    }
    show(1);
}

// The starting alpha is read when FadeTo is called, not when the routine first runs. A fade that
// replaces another thus goes on from the alpha reached so far, without a jump.
Routine FadeTo(engine::Handle<engine::Graphic> target, float alpha, float duration) {
    return Tween(duration,
                 [=, from = target->Color().a](float phase) { target->SetAlpha(std::lerp(from, alpha, phase)); });
}

Routine FadeTo(engine::Handle<engine::CanvasGroup> target, float alpha, float duration) {
    return Tween(duration,
                 [=, from = target->Alpha()](float phase) { target->SetAlpha(std::lerp(from, alpha, phase)); });
}

}  // namespace morvik::MathShooter::Helper

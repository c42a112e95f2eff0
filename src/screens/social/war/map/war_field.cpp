/*
 * Pure geometry of the war map, with the middle of the river at y 0, the allies at negative y and
 * the enemies at positive y.
 */
#include "screens/social/war/map/war_field.h"

#include <algorithm>
#include <cmath>

namespace morvik::WarField {

float DepthFor(int32_t campsOfLargerSide) {
    constexpr int32_t UnderPanels = 600;
    // Rounds up: 7 camps need 3 rows, so the depth is 620 + 2 * (233 * 3 + 600) = 3218.
    const int32_t rows = (campsOfLargerSide + AllianceColumns - 1) / AllianceColumns;
    return static_cast<float>(FieldCenterSizeY + 2 * (AllianceSizeY / AllianceRows * rows + UnderPanels));
}

Vector2 PlaceOfSide(bool isAlly) { return {0, (isAlly ? -1.0f : 1.0f) * (FieldCenterSizeY / 2 + AllianceSizeY)}; }

Vector2 PlaceOfButton(int32_t index, Vector2 buttonSize, bool isAlly) {
    constexpr int32_t Columns[AllianceColumns] = {1, 0, 2};
    const auto left = static_cast<float>(AllianceSizeX / AllianceColumns * Columns[index % AllianceColumns] + OffsetX);
    const auto depth = static_cast<float>(AllianceSizeY / AllianceRows * (index / AllianceColumns));
    // With buttons 200 high, ally 0 gets y 2230. His side lies at -2640, so he stands at -410 and
    // his edge touches the bank at -310.
    return {(buttonSize.x - AllianceSizeX) / 2 + left,
            (isAlly ? -1.0f : 1.0f) * (buttonSize.y / 2 + depth - AllianceSizeY)};
}

const Lane& ChooseLane(std::span<const Lane> lanes, float startX, float endX) {
    // lanes must not be empty. The result points into it, so it must not outlive the lanes.
    return *std::ranges::min_element(lanes, {}, [=](const Lane& lane) {
        return std::abs(startX - lane.EnemyEnd.x) + std::abs(endX - lane.EnemyEnd.x);
    });
}

std::array<Vector2, 4> PathOver(const Lane& lane, float bridgeWidth, Vector2 from, Vector2 to, bool isAllyAttack) {
    // An end at x 100 and a width of 40 turn a camp at 300 into 140, while one at 110 stays at
    // 110.
    const auto nearest = [=](Vector2 end, Vector2 camp) {
        return Vector2{std::clamp(camp.x, end.x - bridgeWidth, end.x + bridgeWidth), end.y};
    };
    return {from, nearest(isAllyAttack ? lane.AllyEnd : lane.EnemyEnd, from),
            nearest(isAllyAttack ? lane.EnemyEnd : lane.AllyEnd, to), to};
}

}  // namespace morvik::WarField

#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "core/support/vectors.h"

// The measures of the war map: the allies below, the enemies above, and between them a river with bridges.
namespace morvik::WarField {

constexpr int32_t AllianceColumns = 3, AllianceRows = 10;
constexpr int32_t AllianceSizeX = 1200, AllianceSizeY = 2330, FieldCenterSizeY = 620, OffsetX = 20;

struct Lane {
    Vector2 EnemyEnd, AllyEnd;
};

// So much of the field as the larger side takes, with room on both ends to bring its last row out from under the
// panels.
float DepthFor(int32_t campsOfLargerSide);
Vector2 PlaceOfSide(bool isAlly);
// Within its side. Rows fill from the river outwards, each from its middle.
Vector2 PlaceOfButton(int32_t index, Vector2 buttonSize, bool isAlly);

const Lane& ChooseLane(std::span<const Lane> lanes, float startX, float endX);  // the first of the shortest
// From a camp onto the bridge, off it, and to the other camp, as straight as the bridge's width allows.
std::array<Vector2, 4> PathOver(const Lane& lane, float bridgeWidth, Vector2 from, Vector2 to, bool isAllyAttack);

}  // namespace morvik::WarField

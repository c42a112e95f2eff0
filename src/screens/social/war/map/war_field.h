#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "core/support/vectors.h"

// The measures of the war map: the allies below, the enemies above, and between them a river with bridges.
namespace morvik::WarField {

constexpr int32_t AllianceColumns = 5, AllianceRows = 6;
constexpr int32_t AllianceSizeX = 2000, AllianceSizeY = 1400, FieldCenterSizeY = 1000, OffsetX = 20;

struct Lane {
    Vector2 EnemyEnd, AllyEnd;
};

Vector2 PlaceOfSide(bool isAlly);
// Within its side. Rows fill from the river outwards, each from its middle.
Vector2 PlaceOfButton(int32_t index, Vector2 buttonSize, bool isAlly);

const Lane& ChooseLane(std::span<const Lane> lanes, float startX, float endX);  // the first of the shortest
// From a camp onto the bridge, off it, and to the other camp, as straight as the bridge's width allows.
std::array<Vector2, 4> PathOver(const Lane& lane, float bridgeWidth, Vector2 from, Vector2 to, bool isAllyAttack);

}  // namespace morvik::WarField

#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "core/collections/grid.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

// One tile.
struct ElementData {
    ElementType Color = ElementType::None;
    SpecialElementType Special = SpecialElementType::None;
    int32_t TurnsToExplosion = 0;                             // the age at which a bomb can go off
    SpecialElementType MatchType = SpecialElementType::None;  // the kind of blast that took this tile

    // A tap sets it off.
    bool IsTriggeredType() const {
        return Special != SpecialElementType::None && Special != SpecialElementType::Bomb &&
               Special != SpecialElementType::Frozen && Special != SpecialElementType::EventSpecial;
    }
    bool IsBombElement() const { return Special == SpecialElementType::Bomb; }

    // The same tile, untouched by any blast.
    ElementData Copy() const { return {Color, Special, TurnsToExplosion}; }

    // Which of two special kinds a match keeps; of two lines the first.
    static SpecialElementType Max(SpecialElementType s1, SpecialElementType s2);

    bool operator==(const ElementData&) const = default;
};

// One cell of the board. Its flags travel with the tile when that falls, is switched or shuffled.
struct GridElementState {
    ElementData Element;
    bool IsMatched = false;                                                  // to be removed in this round
    SpecialElementType SpecialElementToGenerate = SpecialElementType::None;  // what it leaves behind then
    int32_t TurnsAge = 0;                                                    // of a bomb
    bool JustSpawned = true;  // made during the battle, and no bomb update has seen it yet
    bool Detonated = false;
    bool MatchedByTargetPracticeBomb = false;

    bool GeneratesSpecialElement() const { return SpecialElementToGenerate != SpecialElementType::None; }
    int32_t TurnsToExplosion() const { return std::max(Element.TurnsToExplosion - TurnsAge, 0); }
    bool CanDetonate() const { return Element.IsBombElement() && TurnsAge >= Element.TurnsToExplosion; }
};

// Tiles that are taken together.
struct Combo {
    std::vector<Position> Positions;  // in the order in which they were found
    int32_t ChainIndex = 0;           // 0 for a match, 1 for a blast that it sets off, 2 for that blast's blasts ...
};

}  // namespace morvik

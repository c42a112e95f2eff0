/*
 * Ranks the kinds of special tile, so that a match that earns several keeps the highest.
 */
#include "rules/battle/board/records/tiles.h"

namespace morvik {

namespace {

int32_t RankOfSpecialTile(SpecialElementType kind) {
    switch (kind) {
        case SpecialElementType::TargetPracticeMatch5: return 5;
        case SpecialElementType::TargetPracticeColumn: return 4;
        case SpecialElementType::Match5: return 3;
        case SpecialElementType::Match4Horizontal:
        case SpecialElementType::Match4Vertical: return 2;
        case SpecialElementType::Match4Square: return 1;
        // None, Bomb and Frozen rank 0: a ranked kind replaces them, and between two of them s1
        // stays.
        default: return 0;
    }
}

}  // namespace

SpecialElementType ElementData::Max(SpecialElementType s1, SpecialElementType s2) {
    return RankOfSpecialTile(s2) > RankOfSpecialTile(s1) ? s2 : s1;
}

}  // namespace morvik

/*
 * Ranks buff categories by weight and translates a removal kind into the categories it takes, with
 * Removes as the yes-or-no form of that translation.
 */
#include "rules/battle/characters/status_effects/status_effect_type.h"

#include <algorithm>

#include "core/support/errors.h"

namespace morvik {

int32_t BuffHelper::GetBuffTypeWeight(BuffType type) {
    switch (type) {
        case BuffType::MinorDebuff:
        case BuffType::MinorBuff: return 1;
        case BuffType::MajorDebuff:
        case BuffType::MajorBuff: return 2;
        case BuffType::PassiveBuff:
        case BuffType::PassiveDebuff: return 3;
        default: throw GameLogicException("No weight for BuffType " + NameOf(type) + ".");
    }
}

std::span<const BuffType> BuffHelper::BuffTypesToRemove(BuffRemovalType removal) {
    // The order carries the meaning: majors fill the first two slots and minors the last two, so
    // the pairs come out as slices, and index 1 is MajorDebuff. Static storage keeps the returned
    // spans valid after the call. Passive categories are absent, so not even All takes them.
    static constexpr BuffType Removable[] = {BuffType::MajorBuff, BuffType::MajorDebuff, BuffType::MinorBuff,
                                             BuffType::MinorDebuff};
    const std::span<const BuffType> all = Removable;
    switch (removal) {
        case BuffRemovalType::All: return all;
        case BuffRemovalType::MajorAll: return all.first(2);
        case BuffRemovalType::MinorAll: return all.last(2);
        case BuffRemovalType::MajorBuff: return all.subspan(0, 1);
        case BuffRemovalType::MajorDebuff: return all.subspan(1, 1);
        case BuffRemovalType::MinorBuff: return all.subspan(2, 1);
        case BuffRemovalType::MinorDebuff: return all.subspan(3, 1);
        default: return {};
    }
}

bool BuffHelper::Removes(BuffRemovalType removal, BuffType type) {
    return std::ranges::count(BuffTypesToRemove(removal), type) > 0;
}

}  // namespace morvik

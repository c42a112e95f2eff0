#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The colour of a tile and the element of a character or weapon. All stands for any colour in queries.
MORVIK_ENUM(ElementType, None, Red, Green, Blue, Yellow, Purple, All)

constexpr int32_t ElementTypes = 7;

// Red beats green, green blue, blue red. Yellow and purple beat each other, and each is weak against itself.
class ElementTypeHelper {
public:
    // The colour that is strong against this one; None and All answer themselves.
    static constexpr ElementType GetCounterElement(ElementType element) {
        switch (element) {
            case ElementType::Red: return ElementType::Blue;
            case ElementType::Green: return ElementType::Red;
            case ElementType::Blue: return ElementType::Green;
            case ElementType::Yellow: return ElementType::Purple;
            case ElementType::Purple: return ElementType::Yellow;
            default: return element;
        }
    }

    static constexpr bool IsStrongAgainst(ElementType attacker, ElementType defender) {
        return attacker != defender && GetCounterElement(defender) == attacker;
    }

    static constexpr bool IsWeakAgainst(ElementType attacker, ElementType defender) {
        if (attacker == ElementType::Yellow || attacker == ElementType::Purple) return attacker == defender;
        return IsStrongAgainst(defender, attacker);
    }
};

}  // namespace morvik

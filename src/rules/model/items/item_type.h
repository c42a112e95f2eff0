/*
 * Defines the kinds by which the item classes, their validation and the inventory tell items and
 * refills apart.
 */
#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// No item class answers None, and it has no id rule.
MORVIK_ENUM(ItemType, None, HeroCrafting, WeaponPart, ItemCrafting, Battle, LotteryToken, Refill, Other, HeroEmblem,
            SpecialLevelUp, PiggyBankBag, EventBattle, Costume)

MORVIK_ENUM(RefillType, Food, Iron, PveEnergy, PvpEnergy, AllianceEnergy)
MORVIK_ENUM(RefillAmountType, Full, Specific)
MORVIK_ENUM(RefillCategory, Energy, Resource)

// What only battle items can do.
MORVIK_ENUM(UniqueEffectType, None, ResetAttackTurns, ReshuffleBoard)

}  // namespace morvik

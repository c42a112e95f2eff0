#pragma once

#include <cstdint>
#include <string>

#include "core/json/enum_names.h"
#include "core/json/model.h"

namespace morvik {

// In a configuration a side is seen from the caster: Enemies are his opponents, Heroes his own side.
MORVIK_ENUM(SideAffectedType, Enemies, Heroes, Both, Board)
MORVIK_ENUM(TargetType, All, Single, NearToTargetMinor, NearToTarget, Red, Green, Blue, Yellow, Purple, Touching)
MORVIK_ENUM(SpecialEffectType, None, Heal, Damage, Revival, AddMana, SummonMinion, Armor, ReviveFromDeath, EatMinions,
            ReduceMaxHealth)

class SideAffectedTypeHelper {
public:
    static constexpr SideAffectedType OppositeOf(SideAffectedType side) {
        if (side == SideAffectedType::Enemies) return SideAffectedType::Heroes;
        return side == SideAffectedType::Heroes ? SideAffectedType::Enemies : side;
    }
};

// A value that grows with a level; level 1 has the configured one.
constexpr int32_t ValueAtLevel(int32_t value, int32_t perLevel, int32_t level) {
    return value + perLevel * (level - 1);
}

// A configured number that grows with a level. BY_LEVEL lists it among the members, with the key of what each level
// adds.
struct ByLevel {
    int32_t First = 0;
    int32_t PerLevel = 0;

    constexpr int32_t At(int32_t level) const { return ValueAtLevel(First, PerLevel, level); }
};

#define BY_LEVEL(Name, PerLevelKey, ...)                                                                       \
    ::morvik::MemberInfo(#Name, &::morvik::TypeInfoOf<int32_t>::Value,                                         \
                         offsetof(ModelSelf, Name.First) __VA_OPT__(, ) __VA_ARGS__),                          \
        ::morvik::MemberInfo(#Name, &::morvik::TypeInfoOf<int32_t>::Value, offsetof(ModelSelf, Name.PerLevel), \
                             ::morvik::JsonKey(PerLevelKey) __VA_OPT__(, ) __VA_ARGS__)

// Power is per mil of the caster's attack for damage, of the target's health for a revival, and a thousand for each
// point of healing or armour.
class DirectEffect {
public:
    SpecialEffectType EffectType = SpecialEffectType::None;
    int32_t BasePowerMultiplierPerMil = 0;
    int32_t PowerMultiplierIncrementPerLevelPerMil = 0;

    int32_t GetPowerMultiplierPerMil(int32_t level) const {
        return ValueAtLevel(BasePowerMultiplierPerMil, PowerMultiplierIncrementPerLevelPerMil, level);
    }

    MODEL(DirectEffect)
};

// A status effect as a special, an item, a minion or a level gives it.
class StatusEffectDefinition {
public:
    std::string Id;  // of its configuration
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    TargetType StatusTargetType = TargetType::All;
    int32_t Turns = 0;
    int32_t MissChancePerMil = 0;

    MODEL(StatusEffectDefinition)
};

}  // namespace morvik

/*
 * Describes what a special does, as plain data shared by all who cast it and free of any caster's
 * level. Most amounts are per mil and come as a base with an increment per level, which
 * CharacterSpecialInstance combines for one caster. The small queries below spare callers the
 * difference between a list that is absent and one that is empty.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/skills/special_property_type.h"
#include "rules/battle/skills/special_types.h"

namespace morvik {

// Declared and not included, as this header uses both types just by pointer and reference.
class BattleConfiguration;
class CharacterSpecialPropertyConfiguration;

// The skill that a hero or an enemy casts with full mana. Sides are seen from the caster.
class CharacterSpecialConfiguration {
public:
    std::string Id;
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    TargetType TypeOfTarget = TargetType::All;
    std::vector<DirectEffect> DirectEffects;
    // 1000 is a certain miss: the described accuracy is 1000 less this chance, so 200 reads as 800
    // per mil.
    int32_t DirectSpecialEffectMissChancePerMil = 0;
    int32_t DirectSpecialEffectMissChancePerLevelPerMil = 0;
    ElementType StrongAttackElement = ElementType::None;
    int32_t TargetManaIncrementPerMil = 0;  // of the target's maximum mana; negative drains
    int32_t TargetManaIncrementPerLevelPerMil = 0;
    // Counted for members beyond the first. With -100 as the increment at the caster's level and
    // -50 here, three members give -200.
    int32_t TargetManaIncrementPerFamilyMemberPerMil = 0;
    int32_t TargetManaIncrementMissChancePerMil = 0;
    int32_t TargetManaIncrementMissChancePerLevelPerMil = 0;
    bool AbsorbMana = false;
    bool DistributeAbsorbedMana = false;
    TargetType AbsorbTargetType = TargetType::All;  // who is healed by the damage done, around the caster
    int32_t AbsorbDamagePerMil = 0;
    int32_t AbsorbDamagePerLevelPerMil = 0;
    bool AbsorbDamageAsArmor = false;
    int32_t ArmorDamageIncrementPerMil = 0;
    int32_t ArmorDamageIncrementPerLevelPerMil = 0;
    bool DistributeAbsorbedDamage = false;
    // The order matters: GetSpecialProperty returns the first of a kind, and the instance goes
    // through them in this order to find the minion it describes.
    std::optional<std::vector<std::string>> PropertyIds;
    std::optional<std::string> SummonedMinionId;
    TargetType SummonedMinionTargetType = TargetType::All;
    SideAffectedType SummonedMinionSideAffected = SideAffectedType::Enemies;
    BuffRemovalType BuffToRemove = BuffRemovalType::None;
    SideAffectedType BuffToRemoveSideAffected = SideAffectedType::Enemies;
    TargetType BuffToRemoveTargetType = TargetType::All;
    bool RemoveBuffsFirst = false;
    // CharacterSpecialInstance keeps pointers to these entries, so the list must not change while
    // an instance uses it.
    std::optional<std::vector<StatusEffectDefinition>> StatusEffects;
    bool EnemyDoesNotChooseMainTargetWithSameStatusEffect = false;
    ElementType ImmuneElement = ElementType::None;

    // True means that the optional can be dereferenced; the constructor of
    // CharacterSpecialInstance relies on this and on the next two.
    bool HasStatusEffect() const { return StatusEffects && !StatusEffects->empty(); }
    bool HasProperty() const { return PropertyIds && !PropertyIds->empty(); }
    bool HasMinion() const { return SummonedMinionId && !SummonedMinionId->empty(); }
    // The first direct effect is the main one, so reordering them in the data changes the answer.
    SpecialEffectType MainSpecialEffectType() const {
        return DirectEffects.empty() ? SpecialEffectType::None : DirectEffects.front().EffectType;
    }

    // Of the first direct effect of that type; 0 without one.
    int32_t GetEffectPowerMultiplierPerMil(SpecialEffectType effectType, int32_t level) const;

    // The first property of that kind, or none.
    const CharacterSpecialPropertyConfiguration* GetSpecialProperty(SpecialProperty kind,
                                                                    const BattleConfiguration& battleConfig) const;
    bool HasSpecialProperty(SpecialProperty kind, const BattleConfiguration& battleConfig) const {
        return GetSpecialProperty(kind, battleConfig) != nullptr;
    }

    MODEL(CharacterSpecialConfiguration)
};

}  // namespace morvik

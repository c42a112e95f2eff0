/*
 * Binds the configuration of a special to one level and one attack value, and answers the
 * questions that a cast and a description ask about it. Settings that do not depend on the level
 * are passed straight through from the configuration, and a separate group of getters covers the
 * values at its level. The extra rules are kept as property objects, each holding a reference back
 * to this special and reading its level through that reference. The special therefore has to stay
 * alive and in place for as long as one of its properties is in use, even though the properties
 * are held by shared pointers.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/battle/skills/character_special_property_instance.h"
#include "rules/common/described_value.h"

namespace morvik {

class MinionConfiguration;
class StatusEffectConfiguration;

// A special at one level, for one character or for a description. The two configurations must outlive it.
class CharacterSpecialInstance {
public:
    static constexpr int32_t FamilySpecialLevel = 10;

    // Fails when the configuration names something unknown, or a status effect twice.
    CharacterSpecialInstance(const CharacterSpecialConfiguration& configuration,
                             const BattleConfiguration& battleConfiguration, int32_t level, int32_t characterAttack,
                             bool isBoss = false, bool isMindlessSpecial = false);
    // A copy would share the property objects through their shared pointers, and those would still
    // refer to the special they were made for.
    CharacterSpecialInstance(const CharacterSpecialInstance&) = delete;

    const CharacterSpecialConfiguration& Configuration;
    const BattleConfiguration& BattleConfig;
    // Properties look up their numbers by level through this field. It is const, so another level
    // needs another instance.
    const int32_t Level;
    const bool IsBoss;
    const bool IsMindlessSpecial;
    int32_t CharacterAttack;  // descriptions of its status effects start from it

    // All three in the configured order, and empty when there are none.
    std::vector<std::shared_ptr<CharacterSpecialPropertyInstance>> Properties;
    // The values are plain pointers, so removing an entry frees nothing.
    IndexedDictionary<std::string, const StatusEffectDefinition*> StatusEffectsDefinitions;
    IndexedDictionary<std::string, const StatusEffectConfiguration*> StatusEffectsConfig;

    // This pointer and the next two start as null, and null means that there is no such minion, so
    // check before use.
    const MinionConfiguration* SummonedMinion = nullptr;
    const MinionConfiguration* MinionFromStatusEffect = nullptr;
    const MinionConfiguration* MinionFromProperty = nullptr;

    // ---- as configured ----

    const std::string& Id() const { return Configuration.Id; }
    SideAffectedType SideAffected() const { return Configuration.SideAffected; }
    TargetType TypeOfTarget() const { return Configuration.TypeOfTarget; }
    ElementType StrongAttackElement() const { return Configuration.StrongAttackElement; }
    ElementType ImmuneElement() const { return Configuration.ImmuneElement; }
    int32_t TargetManaIncrementPerFamilyMemberPerMil() const {
        return Configuration.TargetManaIncrementPerFamilyMemberPerMil;
    }
    bool AbsorbMana() const { return Configuration.AbsorbMana; }
    bool DistributeAbsorbedMana() const { return Configuration.DistributeAbsorbedMana; }
    TargetType AbsorbTargetType() const { return Configuration.AbsorbTargetType; }
    bool DistributeAbsorbedDamage() const { return Configuration.DistributeAbsorbedDamage; }
    bool AbsorbDamageAsArmor() const { return Configuration.AbsorbDamageAsArmor; }
    BuffRemovalType BuffToRemove() const { return Configuration.BuffToRemove; }
    SideAffectedType BuffToRemoveSideAffected() const { return Configuration.BuffToRemoveSideAffected; }
    TargetType BuffToRemoveTargetType() const { return Configuration.BuffToRemoveTargetType; }
    bool RemoveBuffsFirst() const { return Configuration.RemoveBuffsFirst; }
    bool EnemyDoesNotChooseMainTargetWithSameStatusEffect() const {
        return Configuration.EnemyDoesNotChooseMainTargetWithSameStatusEffect;
    }
    // The reference leads into the configuration, so it stays valid only as long as the
    // configuration does.
    const std::optional<std::string>& SummonedMinionId() const { return Configuration.SummonedMinionId; }
    SideAffectedType SummonedMinionSideAffected() const { return Configuration.SummonedMinionSideAffected; }
    TargetType SummonedMinionTargetType() const { return Configuration.SummonedMinionTargetType; }
    const std::vector<DirectEffect>& SpecialEffects() const { return Configuration.DirectEffects; }
    SpecialEffectType MainSpecialEffectType() const { return Configuration.MainSpecialEffectType(); }

    // ---- at its level ----

    int32_t DirectSpecialEffectMissChancePerMil() const;
    // Per-mil values count thousandths: 150 stands for 15 percent.
    int32_t TargetManaIncrementPerMil() const;
    int32_t TargetManaIncrementMissChancePerMil() const;
    int32_t AbsorbDamagePerMil() const;
    // A property effect that names no armour multiplier of its own falls back to this value.
    int32_t ArmorDamageIncrementPerMil() const;
    int32_t GetSpecialEffectPowerMultiplierPerMil(SpecialEffectType effectType) const;

    // ---- questions ----

    // The first property of that kind, or none.
    template <class T = CharacterSpecialPropertyInstance>
    T* GetSpecialProperty(SpecialProperty kind) const {
        // The scan follows the configured order, so a second property of the same kind is never
        // returned. The pointer is borrowed from Properties and must not be deleted.
        for (const auto& property : Properties) {
            // T has to fit the instance class of the requested kind. With the default T the caller
            // gets the base class and needs no knowledge of the kind.
            if (property->PropertyType() == kind) return CheckedCast<T>(property.get());
        }
        return nullptr;
    }
    bool HasSpecialProperty(SpecialProperty kind) const { return GetSpecialProperty(kind) != nullptr; }
    bool HasChainStrikeProperty() const;
    bool IsStrongAgainstElement(ElementType element) const;
    const StatusEffectDefinition* GetStatusEffectDefinitionOfType(StatusEffectType type) const;

    // ---- the placeholders of its description ----

    // Its own values first, then its minions', then its properties'.
    DescribedValue GetParameterFormat(std::string_view name) const;
    // Takes the id of a status effect, whereas the overload below takes a configuration directly
    // and leaves the turns and the miss chance to the caller.
    DescribedValue GetStatusEffectValueFormat(const std::string& statusEffectId, std::string_view name) const;
    // Of any status effect, as this special would give it.
    DescribedValue GetStatusEffectValueFormat(const StatusEffectConfiguration& statusEffectConfig,
                                              std::string_view name, int32_t turns, int32_t missChancePerMil = 0) const;

private:
    void ResolveStatusEffects();
    void CreateProperties();
    DescribedValue OwnParameter(std::string_view name) const;
};

}  // namespace morvik

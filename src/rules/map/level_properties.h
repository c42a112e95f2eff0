/*
 * Describes the special rules of a level as one class for each kind, all based on
 * LevelPropertyConfiguration. LevelPropertyOf stamps a class with its tag, both as a constant and
 * as the answer of PropertyType, and can be put on top of an intermediate base so that related
 * kinds share fields. The classes hold numbers and do small calculations with them; they keep no
 * state of a running battle. Code that applies a property either reads the fields of a known kind
 * or goes through the virtual methods of the base, as ApplyAttackModifiers does. Values ending in
 * PerMil count in thousandths.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/battle/skills/special_types.h"

// The changes of the rules that a level brings into its battles. A level names them by id; a battle holds at most one
// of each kind, reads its numbers and does what they say.

namespace morvik {

// Declared only, since the header uses them by reference; the source file includes their
// definitions.
class BattleConfiguration;
class CharacterInstance;
class WeaponConfiguration;

// None has no class in this header. A kind that is based on another one has a value of its own, so
// a comparison with the value of its base does not match it.
MORVIK_ENUM(LevelPropertyType, None, FrozenElements, Bombs, Poison, Fog, Moon, Horde, LimitedTurns, FamilyBoost,
            EventSpecial, MasterworkBoost, StatusEffectOverTime, DamageOverTime, StartingStatusEffect, BuffsModifier,
            NoHealOrRevive, ManaSpeedChanger, CodeElements, EffectsOnSpecialFamilyBoost, MultipleStartingStatusEffects)
MORVIK_ENUM(LevelPropertyRulesLocation, Button, LevelInfo)
MORVIK_ENUM(BombTargetType, All, Element)
MORVIK_ENUM(SpecialEventType, None, Halloween, Zombie)

class LevelPropertyConfiguration {
public:
    // Lets a kind be destroyed through a pointer to this base.
    virtual ~LevelPropertyConfiguration() = default;

    std::string Id;  // of its texts and its look too
    LevelPropertyRulesLocation ShowRulesAs = LevelPropertyRulesLocation::Button;

    // Pure, so a class can be instantiated only once LevelPropertyOf or an override of its own has
    // given it a tag.
    virtual LevelPropertyType PropertyType() const = 0;

    // For a placeholder of its description; empty for one that it does not know.
    virtual std::string GetTextParameter(std::string_view name, const BattleConfiguration& battleConfiguration) const;

    // 1000 leaves the attack as it is. A kind that changes the attack by facts about the attacker
    // overrides this, and ApplyAttackModifiers picks it up.
    virtual int32_t GetAttackMultiplierPerMil(const CharacterInstance& attacker, bool isNormalAttack) const;

    // For a character's AttackModifiers: increases add up, decreases multiply.
    template <class AttackModifiers>
    void ApplyAttackModifiers(const CharacterInstance& attacker, AttackModifiers& modifiers,
                              bool isNormalAttack) const {
        const int32_t multiplier = GetAttackMultiplierPerMil(attacker, isNormalAttack);
        // Increases are summed as their distance from 1000: two properties of 1200 add 200 each,
        // 400 together, and not the 440 that multiplying them would give.
        if (multiplier >= 1000) {
            modifiers.AttackIncrementMultiplierPerMil += multiplier - 1000;
        } else {
            // Decreases compound: two properties of 800 turn 1000 into 800 and then into 640. The
            // multiplication comes before the division, because multiplier / 1000 alone would be 0
            // in integers; what remains is rounded towards zero.
            modifiers.AttackDecrementMultiplierPerMil = modifiers.AttackDecrementMultiplierPerMil * multiplier / 1000;
        }
    }

    POLYMORPHIC_MODEL(LevelPropertyConfiguration)
};

// Gives a class its tag, which is also known without an object.
template <LevelPropertyType TheType, class Base = LevelPropertyConfiguration>
class LevelPropertyOf : public Base {
public:
    // Hides the constant of a tagged base, so for CodeElementsPropertyConfiguration it is
    // CodeElements and not Bombs.
    static constexpr LevelPropertyType Type = TheType;
    LevelPropertyType PropertyType() const override { return TheType; }
};

// ---- on the board ----

class FrozenElementsPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::FrozenElements> {
public:
    // In thousandths: 50 means 5 percent.
    int32_t SpawnChancePerMil = 0;

    POLYMORPHIC_MODEL(FrozenElementsPropertyConfiguration, LevelPropertyConfiguration)
};

// A bomb ends in one of two ways, by being defused or by exploding, and each has its own targets
// and its own maximum power. Only a defused one has a configurable effect, and only an exploded
// one a change of mana.
class BombsPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::Bombs> {
public:
    int32_t SpawnChancePerMil = 0;
    int32_t TurnsDuration = 0;  // until a bomb explodes
    SpecialEffectType EffectOnDefuse = SpecialEffectType::None;
    BombTargetType TargetTypeOnDefuse = BombTargetType::All;
    BombTargetType TargetTypeOnExplosion = BombTargetType::All;
    int32_t MaxPowerWhenExplodedPerMil = 0;
    int32_t MaxPowerWhenDefusedPerMil = 0;
    // May be left out of the configuration and is then 0.
    int32_t TargetManaIncrementOnExplosionPerMil = 0;

    POLYMORPHIC_MODEL(BombsPropertyConfiguration, LevelPropertyConfiguration)
};

// Has all the fields of a bomb but reports its own type, so both kinds can be told apart although
// one converts to the other.
class CodeElementsPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::CodeElements, BombsPropertyConfiguration> {
public:
    int32_t MaxElementCount = 0;
    std::string SpecialId;
    int32_t BasePower = 0;

    POLYMORPHIC_MODEL(CodeElementsPropertyConfiguration, BombsPropertyConfiguration)
};

// A special of the event, charged by matching its tiles.
class EventSpecialPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::EventSpecial> {
public:
    SpecialEventType EventType = SpecialEventType::None;
    std::string SpecialId;
    int32_t BasePower = 0;
    int32_t SpawnChancePerMil = 0;
    int32_t MaxMana = 0;
    int32_t ManaRecoveryPerMatch = 0;

    POLYMORPHIC_MODEL(EventSpecialPropertyConfiguration, LevelPropertyConfiguration)
};

// ---- every few turns ----

class TurnBasedLevelPropertyConfiguration : public LevelPropertyConfiguration {
public:
    // The turns skipped between two applications; 0 means every turn.
    int32_t TurnsDelay = 0;
    bool ApplyAtStartOfBattle = false;  // also in the first turn of a wave

    // A delay of 2 gives 3: two turns pass without the effect and it comes again in the third.
    int32_t Turns() const { return TurnsDelay + 1; }  // from one time to the next
    std::string GetTextParameter(std::string_view name, const BattleConfiguration& battleConfiguration) const override;

    POLYMORPHIC_MODEL(TurnBasedLevelPropertyConfiguration, LevelPropertyConfiguration)
};

// Takes its rhythm from the base and adds what is applied and who is left out.
class StatusEffectOverTimeLevelPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::StatusEffectOverTime, TurnBasedLevelPropertyConfiguration> {
public:
    std::vector<StatusEffectDefinition> StatusEffects;
    std::string ResistedFamilyId;  // whom it spares; empty for nobody

    POLYMORPHIC_MODEL(StatusEffectOverTimeLevelPropertyConfiguration, TurnBasedLevelPropertyConfiguration)
};

// Hurts every living hero. Only the kinds that are based on it can be configured.
class DamageOverTimeLevelPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::DamageOverTime, TurnBasedLevelPropertyConfiguration> {
public:
    int32_t FixedDamage = 0;
    // In thousandths of the maximum health: 50 of a hero with 800 is 40.
    int32_t MaxHealthFractionAsDamagePerMil = 0;

    POLYMORPHIC_MODEL(DamageOverTimeLevelPropertyConfiguration, TurnBasedLevelPropertyConfiguration)
};

// Differs from its base by the tag alone, which makes it a kind that a configuration can name.
class PoisonPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::Poison, DamageOverTimeLevelPropertyConfiguration> {
    POLYMORPHIC_MODEL(PoisonPropertyConfiguration, DamageOverTimeLevelPropertyConfiguration)
};

// ---- for the whole battle ----

class FogPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::Fog> {
public:
    // Like the other multipliers it starts at 0, which is not neutral; 1000 is the value that
    // changes nothing.
    int32_t AccuracyMultiplierPerMil = 0;
    int32_t ManaRegenerationMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(FogPropertyConfiguration, LevelPropertyConfiguration)
};

class MoonPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::Moon> {
public:
    // The same field as in the fog, but without a common base: code that handles the mana of both
    // has to ask for each kind.
    int32_t ManaRegenerationMultiplierPerMil = 0;

    POLYMORPHIC_MODEL(MoonPropertyConfiguration, LevelPropertyConfiguration)
};

class HordePropertyConfiguration : public LevelPropertyOf<LevelPropertyType::Horde> {
public:
    int32_t TotalEnemiesCount = 0;
    int32_t EnemySpawnTurns = 0;
    int32_t MinimumEnemiesInBattle = 0;

    POLYMORPHIC_MODEL(HordePropertyConfiguration, LevelPropertyConfiguration)
};

class LimitedTurnsPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::LimitedTurns> {
public:
    int32_t MaxTurns = 0;
    // Granted on top of MaxTurns, and shown in texts as "extraturns".
    int32_t AdditionalTurnsOnEnemyDefeated = 0;
    int32_t AdditionalTurnsOnRevive = 0;

    std::string GetTextParameter(std::string_view name, const BattleConfiguration& battleConfiguration) const override;

    POLYMORPHIC_MODEL(LimitedTurnsPropertyConfiguration, LevelPropertyConfiguration)
};

// Every buff of an attacker changes his attack.
class BuffsModifierLevelPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::BuffsModifier> {
public:
    // The whole multiplier for one buff, not the difference: 1100 strengthens by 10 percent and
    // 900 weakens by as much.
    int32_t AttackMultiplierPerBuffPerMil = 0;

    // Works from a count alone, so the value can be had without a character.
    int32_t GetAttackMultiplierIncrementPerMil(int32_t buffsCount) const;
    int32_t GetAttackMultiplierPerMil(const CharacterInstance& attacker, bool isNormalAttack) const override;
    std::string GetTextParameter(std::string_view name, const BattleConfiguration& battleConfiguration) const override;

    POLYMORPHIC_MODEL(BuffsModifierLevelPropertyConfiguration, LevelPropertyConfiguration)
};

// Has no numbers: that the property is present is all it says.
class NoHealOrReviveLevelPropertyEffectConfiguration : public LevelPropertyOf<LevelPropertyType::NoHealOrRevive> {
    POLYMORPHIC_MODEL(NoHealOrReviveLevelPropertyEffectConfiguration, LevelPropertyConfiguration)
};

class ManaSpeedChangerLevelPropertyEffectConfiguration : public LevelPropertyOf<LevelPropertyType::ManaSpeedChanger> {
public:
    int32_t ManaSpeed = 0;

    POLYMORPHIC_MODEL(ManaSpeedChangerLevelPropertyEffectConfiguration, LevelPropertyConfiguration)
};

// ---- at the start ----

class StartingStatusEffectPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::StartingStatusEffect> {
public:
    // An id among the battle configuration's status effects, where the "turns" placeholder
    // resolves it.
    std::string EnemyStatusEffectId;

    std::string GetTextParameter(std::string_view name, const BattleConfiguration& battleConfiguration) const override;

    POLYMORPHIC_MODEL(StartingStatusEffectPropertyConfiguration, LevelPropertyConfiguration)
};

// Wraps a single id, so an entry of the list is an object with a named member and not a bare
// string.
class MultipleStartingStatusEffectDefinition {
public:
    std::string StatusEffectId;

    MODEL(MultipleStartingStatusEffectDefinition)
};

class MultipleStartingStatusEffectsPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::MultipleStartingStatusEffects> {
public:
    // Ordered: the first two entries are the primary and the secondary effect of the texts.
    std::vector<MultipleStartingStatusEffectDefinition> StatusEffects;

    std::string GetTextParameter(std::string_view name, const BattleConfiguration& battleConfiguration) const override;

    POLYMORPHIC_MODEL(MultipleStartingStatusEffectsPropertyConfiguration, LevelPropertyConfiguration)
};

// A weapon is boosted in its first battles of a quest line, and cools down in the later ones.
class MasterworkBoostPropertyConfiguration : public LevelPropertyOf<LevelPropertyType::MasterworkBoost> {
public:
    // Only stored here; GetBoostStatusEffectId is told by its caller whether the weapon is still
    // boosted.
    int32_t WeaponBoostBattleCount = 0;
    std::string MasterworkWeaponStatsBoostStatusEffectId;
    std::string WeaponStatsBoostStatusEffectId;
    std::string WeaponStatsCooldownStatusEffectId;

    // Chooses among the three ids above and returns a reference to one of them.
    const std::string& GetBoostStatusEffectId(const WeaponConfiguration& weaponConfiguration, bool boost) const;

    POLYMORPHIC_MODEL(MasterworkBoostPropertyConfiguration, LevelPropertyConfiguration)
};

// ---- for one family of heroes: the more of it in the team, the stronger; 0 without any ----

class BaseFamilyBoostPropertyConfiguration : public LevelPropertyConfiguration {
public:
    std::string FamilyId;

    // Without a team the count is 0, so "attack" describes a boost without members, while
    // "baseattack" and "3membersattack" name their own count and stay meaningful. Call
    // GetTextParameterForMembers where the team is known.
    std::string GetTextParameter(std::string_view name, const BattleConfiguration&) const override {
        return GetTextParameterForMembers(name, 0);
    }
    // The count is that of heroes of FamilyId in the team; the caller does the counting.
    virtual std::string GetTextParameterForMembers(std::string_view name, int32_t familyMemberCount) const = 0;

    POLYMORPHIC_MODEL(BaseFamilyBoostPropertyConfiguration, LevelPropertyConfiguration)
};

// Its boost is reached through the overloads that take a count. It does not override the one that
// takes an attacker, so ApplyAttackModifiers sees the neutral 1000 here.
class StatsFamilyBoostPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::FamilyBoost, BaseFamilyBoostPropertyConfiguration> {
public:
    // The multiplier for a single member; the increment below is added for each one after the
    // first.
    int32_t AttackMultiplierPerMil = 0;
    int32_t AttackMultiplierIncrementPerFamilyMemberPerMil = 0;
    int32_t DefenseMultiplierPerMil = 0;
    int32_t DefenseMultiplierIncrementPerFamilyMemberPerMil = 0;

    using LevelPropertyConfiguration::GetAttackMultiplierPerMil;
    // Would hide the inherited overload with the attacker if the using declaration above did not
    // bring it back into scope.
    int32_t GetAttackMultiplierPerMil(int32_t familyMemberCount) const;
    int32_t GetDefenseMultiplierPerMil(int32_t familyMemberCount) const;
    std::string GetTextParameterForMembers(std::string_view name, int32_t familyMemberCount) const override;

    POLYMORPHIC_MODEL(StatsFamilyBoostPropertyConfiguration, BaseFamilyBoostPropertyConfiguration)
};

// The specials of the family may bring a status effect with them.
class EffectsOnSpecialFamilyBoostPropertyConfiguration
    : public LevelPropertyOf<LevelPropertyType::EffectsOnSpecialFamilyBoost, BaseFamilyBoostPropertyConfiguration> {
public:
    // The chance for a single member, in thousandths. It grows by the increment for each further
    // one.
    int32_t ActivationPerMil = 0;
    int32_t ActivationChanceIncrementPerFamilyMemberPerMil = 0;
    int32_t ResetAttackTurnsDelay = 0;
    std::string StatusEffectId;
    SideAffectedType SideAffected = SideAffectedType::Enemies;
    TargetType TypeOfTarget = TargetType::All;
    int32_t Turns = 0;

    // 0 without a member of the family.
    int32_t GetActivationChancePerMil(int32_t familyMemberCount) const;
    std::string GetTextParameterForMembers(std::string_view name, int32_t familyMemberCount) const override;

    POLYMORPHIC_MODEL(EffectsOnSpecialFamilyBoostPropertyConfiguration, BaseFamilyBoostPropertyConfiguration)
};

// Has to run before a configuration with level properties is read.
void AddLevelProperties();  // makes the kinds known to the mapper; called by OperationRules

}  // namespace morvik

/*
 * Declares how each kind of level property is read from the configuration, and works out the
 * numbers and description texts that some kinds derive from their fields. AddLevelProperties
 * registers the kinds that a configuration may name. The texts follow one pattern: a placeholder
 * name comes in, and the matching value or an empty string goes out. The two family boosts share
 * the helpers GrowWithFamily and MembersAskedFor, so that the value used for a team and the one
 * shown in a text come from the same formula.
 */
#include "rules/map/level_properties.h"

#include "core/support/string_utils.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/model/weapons/weapon_configuration.h"

namespace morvik {

MODEL_MEMBERS(LevelPropertyConfiguration) = {MEMBER(Id), MEMBER(ShowRulesAs), TYPE_TAG(PropertyType)};
MODEL_MEMBERS(FrozenElementsPropertyConfiguration) = {MEMBER(SpawnChancePerMil)};
MODEL_MEMBERS(BombsPropertyConfiguration) = {
    MEMBER(SpawnChancePerMil),
    MEMBER(TurnsDuration),
    MEMBER(EffectOnDefuse),
    MEMBER(TargetTypeOnDefuse),
    MEMBER(TargetTypeOnExplosion),
    MEMBER(MaxPowerWhenExplodedPerMil),
    MEMBER(MaxPowerWhenDefusedPerMil),
    MEMBER(TargetManaIncrementOnExplosionPerMil, Optional),
};
// Lists only what this kind adds to the bombs it is based on.
MODEL_MEMBERS(CodeElementsPropertyConfiguration) = {MEMBER(MaxElementCount), MEMBER(SpecialId), MEMBER(BasePower)};
MODEL_MEMBERS(EventSpecialPropertyConfiguration) = {
    MEMBER(EventType),         MEMBER(SpecialId), MEMBER(BasePower),
    MEMBER(SpawnChancePerMil), MEMBER(MaxMana),   MEMBER(ManaRecoveryPerMatch),
};
MODEL_MEMBERS(TurnBasedLevelPropertyConfiguration) = {
    MEMBER(TurnsDelay, Optional),
    MEMBER(ApplyAtStartOfBattle, Optional),
};
MODEL_MEMBERS(StatusEffectOverTimeLevelPropertyConfiguration) = {
    MEMBER(StatusEffects),
    MEMBER(ResistedFamilyId, OrEmpty),
};
MODEL_MEMBERS(DamageOverTimeLevelPropertyConfiguration) = {
    MEMBER(FixedDamage),
    MEMBER(MaxHealthFractionAsDamagePerMil),
};
// Poison adds no member of its own; its damage and its timing come from the classes that it is
// based on.
MODEL_MEMBERS(PoisonPropertyConfiguration) = {};
MODEL_MEMBERS(FogPropertyConfiguration) = {MEMBER(AccuracyMultiplierPerMil), MEMBER(ManaRegenerationMultiplierPerMil)};
MODEL_MEMBERS(MoonPropertyConfiguration) = {MEMBER(ManaRegenerationMultiplierPerMil)};
MODEL_MEMBERS(HordePropertyConfiguration) = {
    MEMBER(TotalEnemiesCount),
    MEMBER(EnemySpawnTurns),
    MEMBER(MinimumEnemiesInBattle),
};
MODEL_MEMBERS(LimitedTurnsPropertyConfiguration) = {
    MEMBER(MaxTurns),
    MEMBER(AdditionalTurnsOnEnemyDefeated),
    MEMBER(AdditionalTurnsOnRevive),
};
MODEL_MEMBERS(BuffsModifierLevelPropertyConfiguration) = {MEMBER(AttackMultiplierPerBuffPerMil)};
MODEL_MEMBERS(NoHealOrReviveLevelPropertyEffectConfiguration) = {};
MODEL_MEMBERS(ManaSpeedChangerLevelPropertyEffectConfiguration) = {MEMBER(ManaSpeed)};
MODEL_MEMBERS(StartingStatusEffectPropertyConfiguration) = {MEMBER(EnemyStatusEffectId)};
MODEL_MEMBERS(MultipleStartingStatusEffectDefinition) = {MEMBER(StatusEffectId)};
MODEL_MEMBERS(MultipleStartingStatusEffectsPropertyConfiguration) = {MEMBER(StatusEffects)};
MODEL_MEMBERS(MasterworkBoostPropertyConfiguration) = {
    MEMBER(WeaponBoostBattleCount),
    MEMBER(MasterworkWeaponStatsBoostStatusEffectId),
    MEMBER(WeaponStatsBoostStatusEffectId),
    MEMBER(WeaponStatsCooldownStatusEffectId),
};
MODEL_MEMBERS(BaseFamilyBoostPropertyConfiguration) = {MEMBER(FamilyId)};
MODEL_MEMBERS(StatsFamilyBoostPropertyConfiguration) = {
    MEMBER(AttackMultiplierPerMil),
    MEMBER(AttackMultiplierIncrementPerFamilyMemberPerMil),
    MEMBER(DefenseMultiplierPerMil),
    MEMBER(DefenseMultiplierIncrementPerFamilyMemberPerMil),
};
MODEL_MEMBERS(EffectsOnSpecialFamilyBoostPropertyConfiguration) = {
    MEMBER(ActivationPerMil),
    MEMBER(ActivationChanceIncrementPerFamilyMemberPerMil),
    MEMBER(ResetAttackTurnsDelay),
    MEMBER(StatusEffectId),
    MEMBER(SideAffected),
    MEMBER(TypeOfTarget),
    MEMBER(Turns),
};

// A new kind has to be added here as well as declared. TurnBasedLevelPropertyConfiguration and
// BaseFamilyBoostPropertyConfiguration are left out because they are abstract, and
// DamageOverTimeLevelPropertyConfiguration because it serves as a base only.
void AddLevelProperties() {
    ModelFamilyOf<LevelPropertyConfiguration>()
        .Add<FrozenElementsPropertyConfiguration>()
        .Add<BombsPropertyConfiguration>()
        .Add<PoisonPropertyConfiguration>()
        .Add<FogPropertyConfiguration>()
        .Add<MoonPropertyConfiguration>()
        .Add<HordePropertyConfiguration>()
        .Add<LimitedTurnsPropertyConfiguration>()
        .Add<StatsFamilyBoostPropertyConfiguration>()
        .Add<EventSpecialPropertyConfiguration>()
        .Add<MasterworkBoostPropertyConfiguration>()
        .Add<StatusEffectOverTimeLevelPropertyConfiguration>()
        .Add<StartingStatusEffectPropertyConfiguration>()
        .Add<BuffsModifierLevelPropertyConfiguration>()
        .Add<NoHealOrReviveLevelPropertyEffectConfiguration>()
        .Add<ManaSpeedChangerLevelPropertyEffectConfiguration>()
        .Add<CodeElementsPropertyConfiguration>()
        .Add<EffectsOnSpecialFamilyBoostPropertyConfiguration>()
        .Add<MultipleStartingStatusEffectsPropertyConfiguration>();
}

namespace {

// Looks the status effect up in the battle's configuration and lets it answer, so the text follows
// the effect's own numbers and not a copy in the property.
std::string StatusEffectParameter(const BattleConfiguration& battle, const std::string& id, std::string_view name) {
    return GLH::Resolve(id, battle.StatusEffects)->GetTextParameterForTalentOrProperty(name, false);
}

// The first member brings the base and each further one the increment: a base of 1100 and an
// increment of 50 give 1200 for three members. Without a member the result is 0, not the base.
int32_t GrowWithFamily(int32_t base, int32_t increment, int32_t familyMemberCount) {
    return familyMemberCount < 1 ? 0 : base + (familyMemberCount - 1) * increment;
}

// For how many members a placeholder asks: "attack" for those of the team, "baseattack" for one, "3membersattack" for
// three. None when it is about another value.
std::optional<int32_t> MembersAskedFor(std::string_view name, std::string_view value, int32_t familyMemberCount) {
    // Matching from the end leaves the prefix, which tells the number of members: "3membersattack"
    // becomes "3members" once "attack" is cut off.
    if (!name.ends_with(value)) return {};
    name.remove_suffix(value.size());
    if (name.empty()) return familyMemberCount;
    if (name == "base") return 1;
    // The name is not empty here, so both its first character and the rest after it can be read.
    // Only the digits 2 to 5 are accepted: "3members" gives 3, while "1members" and "6members"
    // give nothing.
    if (name.substr(1) == "members" && name[0] >= '2' && name[0] <= '5') return name[0] - '0';
    return {};
}

}  // namespace

// The answer of a kind without placeholders; the others override it.
std::string LevelPropertyConfiguration::GetTextParameter(std::string_view, const BattleConfiguration&) const {
    return "";
}

// 1000 per mil is the neutral multiplier: ApplyAttackModifiers then adds 0 to the increases and
// leaves the decreases alone.
int32_t LevelPropertyConfiguration::GetAttackMultiplierPerMil(const CharacterInstance&, bool) const { return 1000; }

std::string TurnBasedLevelPropertyConfiguration::GetTextParameter(std::string_view name,
                                                                  const BattleConfiguration&) const {
    // Shows the full distance between two applications, not the stored delay: a TurnsDelay of 2
    // reads as "3".
    return name == "turnsdelay" ? std::to_string(Turns()) : "";
}

// Returns a whole multiplier in spite of its name. The buffs add up and do not compound: at 1100
// per buff, three buffs give 3 * 100 + 1000 = 1300. Without buffs it is the neutral 1000.
int32_t BuffsModifierLevelPropertyConfiguration::GetAttackMultiplierIncrementPerMil(int32_t buffsCount) const {
    return buffsCount < 1 ? 1000 : buffsCount * (AttackMultiplierPerBuffPerMil - 1000) + 1000;
}

// The kind of attack is ignored, so normal attacks and specials get the same multiplier.
int32_t BuffsModifierLevelPropertyConfiguration::GetAttackMultiplierPerMil(const CharacterInstance& attacker,
                                                                           bool) const {
    return GetAttackMultiplierIncrementPerMil(attacker.GetBuffsCount(true));
}

std::string BuffsModifierLevelPropertyConfiguration::GetTextParameter(std::string_view name,
                                                                      const BattleConfiguration&) const {
    // The share of a single buff; the text does not depend on how many an attacker has.
    return name == "perbuffincrement" ? StringUtils::FormatPerMilAsPercentChange(AttackMultiplierPerBuffPerMil) : "";
}

std::string LimitedTurnsPropertyConfiguration::GetTextParameter(std::string_view name,
                                                                const BattleConfiguration&) const {
    // The turns gained by a revive have no placeholder.
    return name == "turns"        ? std::to_string(MaxTurns)
           : name == "extraturns" ? std::to_string(AdditionalTurnsOnEnemyDefeated)
                                  : "";
}

std::string StartingStatusEffectPropertyConfiguration::GetTextParameter(std::string_view name,
                                                                        const BattleConfiguration& battle) const {
    // The placeholder's name is handed on, so the status effect has to know "turns" too.
    return name == "turns" ? StatusEffectParameter(battle, EnemyStatusEffectId, name) : "";
}

// The placeholders go by position: the first entry is the primary effect and the second the
// secondary one. Their order in the configuration therefore matters, a text with "secondaryeffect"
// needs two entries, and further entries cannot be shown.
std::string MultipleStartingStatusEffectsPropertyConfiguration::GetTextParameter(
    std::string_view name, const BattleConfiguration& battle) const {
    if (name == "primaryeffect") return StatusEffectParameter(battle, At(StatusEffects, 0).StatusEffectId, name);
    if (name == "secondaryeffect") return StatusEffectParameter(battle, At(StatusEffects, 1).StatusEffectId, name);
    return "";
}

// The weapon's family matters only while it is boosted; the cooldown is the same for all weapons.
// The result refers to a field of this object and lives no longer than it.
const std::string& MasterworkBoostPropertyConfiguration::GetBoostStatusEffectId(const WeaponConfiguration& weapon,
                                                                                bool boost) const {
    if (!boost) return WeaponStatsCooldownStatusEffectId;
    return weapon.Family == "masterwork" ? MasterworkWeaponStatsBoostStatusEffectId : WeaponStatsBoostStatusEffectId;
}

// With a base of 1200 and an increment of 100, one member gives 1200 and four give 1500. No member
// gives 0, which is not the neutral 1000, so callers have to tell that case apart.
int32_t StatsFamilyBoostPropertyConfiguration::GetAttackMultiplierPerMil(int32_t familyMemberCount) const {
    return GrowWithFamily(AttackMultiplierPerMil, AttackMultiplierIncrementPerFamilyMemberPerMil, familyMemberCount);
}

int32_t StatsFamilyBoostPropertyConfiguration::GetDefenseMultiplierPerMil(int32_t familyMemberCount) const {
    return GrowWithFamily(DefenseMultiplierPerMil, DefenseMultiplierIncrementPerFamilyMemberPerMil, familyMemberCount);
}

// Tries attack before defense; a name that ends with neither gives an empty text. With a defense
// base of 1050 and an increment of 25, "3membersdefense" formats 1100, whatever the size of the
// team.
std::string StatsFamilyBoostPropertyConfiguration::GetTextParameterForMembers(std::string_view name,
                                                                              int32_t familyMemberCount) const {
    // The test asks whether a number was found, not whether it is above 0: "attack" for a team
    // without members still enters the branch and formats a multiplier of 0.
    if (const auto members = MembersAskedFor(name, "attack", familyMemberCount)) {
        return StringUtils::FormatPerMilAsPercentChange(GetAttackMultiplierPerMil(*members));
    }
    if (const auto members = MembersAskedFor(name, "defense", familyMemberCount)) {
        return StringUtils::FormatPerMilAsPercentChange(GetDefenseMultiplierPerMil(*members));
    }
    return "";
}

// A chance of 200 with an increment of 50 becomes 350 for four members. Nothing caps the result at
// 1000.
int32_t EffectsOnSpecialFamilyBoostPropertyConfiguration::GetActivationChancePerMil(int32_t familyMemberCount) const {
    return GrowWithFamily(ActivationPerMil, ActivationChanceIncrementPerFamilyMemberPerMil, familyMemberCount);
}

std::string EffectsOnSpecialFamilyBoostPropertyConfiguration::GetTextParameterForMembers(
    std::string_view name, int32_t familyMemberCount) const {
    const auto members = MembersAskedFor(name, "chance", familyMemberCount);
    // Formatted as an increment, because the value is a plain chance and not a multiplier around
    // 1000.
    return members ? StringUtils::FormatPerMilAsPercentIncrementChange(GetActivationChancePerMil(*members)) : "";
}

}  // namespace morvik

/*
 * Lists the configured members of the talent skills and registers their kinds, each with a
 * configuration class and the instance class that carries it out. Kinds may share a configuration
 * class, or even both classes.
 */
#include "rules/battle/skills/talents/talent_skill_configuration.h"

#include "rules/battle/skills/talents/talent_skill_instance.h"

namespace morvik {

// The type tag and Id stand only in this list; the lists below name just what their own class
// adds.
MODEL_MEMBERS(TalentSkillConfiguration) = {TYPE_TAG(TalentSkill), MEMBER(Id)};
// Serves both Bleed and GetBuffWhenDamaged, so a change to these members touches both kinds.
MODEL_MEMBERS(StatusEffectTalentSkillConfiguration) = {MEMBER(StatusEffectId), MEMBER(StatusEffectTurns)};
MODEL_MEMBERS(ResistDeathTalentSkillConfiguration) = {MEMBER(HealthRecovery)};
MODEL_MEMBERS(DamageIncrementPerTargetBuffTalentSkillConfiguration) = {MEMBER(DamageIncrementPerBuffPerMil)};
MODEL_MEMBERS(DodgeSpecialDirectAttacksTalentSkillConfiguration) = {MEMBER(ManaBonusPerMil)};
MODEL_MEMBERS(BypassDefensiveBuffsTalentSkillConfiguration) = {MEMBER(ArmorPiercingBonusPerMil)};
MODEL_MEMBERS(ManaDecrementOnDamageDoneTalentSkillConfiguration) = {MEMBER(ManaReductionPerMil)};
MODEL_MEMBERS(SummonMinionWhenDamagedTalentSkillConfiguration) = {MEMBER(MinionId)};
// Only the two multipliers are marked Optional, so an entry can do with health or armour alone,
// but Target is expected.
MODEL_MEMBERS(GiveInstantBuffWhenDamagedTalentSkillConfiguration) = {
    MEMBER(HealthPointsMultiplierPerMil, Optional), MEMBER(ArmorPointsMultiplierPerMil, Optional), MEMBER(Target)};
MODEL_MEMBERS(RemoveBuffsOnDamageDoneTalentSkillConfiguration) = {
    MEMBER(BuffRemoval), MEMBER(BaseDamagePercentagePerMil), MEMBER(DamageMultiplierPerBuffRemoved)};

void AddTalentSkillKinds() {
    using enum TalentSkillType;
    // This kind and the next use the plain base classes and have no settings of their own, so only
    // the kind's value tells them apart.
    AddKind<TalentSkillConfiguration, TalentSkillInstance>(ResistDebuffs);
    AddKind<TalentSkillConfiguration, TalentSkillInstance>(ResistDebuffsAndManaDrain);
    AddKind<StatusEffectTalentSkillConfiguration, BleedTalentSkillInstance>(Bleed);
    AddKind<ResistDeathTalentSkillConfiguration, ResistDeathTalentSkillInstance>(ResistDeath);
    AddKind<DamageIncrementPerTargetBuffTalentSkillConfiguration, DamageIncrementPerTargetBuffTalentSkillInstance>(
        DamageIncrementPerTargetBuff);
    AddKind<DodgeSpecialDirectAttacksTalentSkillConfiguration, DodgeSpecialDirectAttacksTalentSkillInstance>(
        DodgeSpecialDirectAttacks);
    // Has the same settings as Bleed, an effect's id and its turns, but another instance class
    // puts them to use.
    AddKind<StatusEffectTalentSkillConfiguration, GetBuffWhenDamagedTalentSkillInstance>(GetBuffWhenDamaged);
    AddKind<BypassDefensiveBuffsTalentSkillConfiguration, BypassDefensiveBuffsTalentSkillInstance>(
        BypassDefensiveBuffs);
    AddKind<ManaDecrementOnDamageDoneTalentSkillConfiguration, ManaDecrementOnDamageDoneTalentSkillInstance>(
        ManaDecrementOnDamageDone);
    AddKind<SummonMinionWhenDamagedTalentSkillConfiguration, SummonMinionWhenDamagedTalentSkillInstance>(
        SummonMinionWhenDamaged);
    AddKind<GiveInstantBuffWhenDamagedTalentSkillConfiguration, GiveInstantBuffWhenDamagedTalentSkillInstance>(
        GiveInstantBuffWhenDamaged);
    AddKind<RemoveBuffsOnDamageDoneTalentSkillConfiguration, RemoveBuffsOnDamageDoneTalentSkillInstance>(
        RemoveBuffsOnDamageDone);
}

}  // namespace morvik

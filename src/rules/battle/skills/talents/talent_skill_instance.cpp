/*
 * Decides by chance whether a hero's talent fires and carries out what it does to damage, mana,
 * status effects, minions or life. Most talents go through Fires(), which checks the owner, draws
 * once and appends the highlight before the effect's own records. Records take their index from
 * the battle logic when they are created, so the order of the calls is the order of the indices.
 * The talents for bypassing and for resisting death also keep state between calls. The
 * GetTextParameter overrides answer description placeholders and touch neither owner nor
 * generator, so they work for a talent that is only described.
 */
#include "rules/battle/skills/talents/talent_skill_instance.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/described_value.h"
#include "rules/common/glh.h"

namespace morvik {

// The chance is tested first, so a talent without one uses up no random number and needs no
// generator.
bool TalentSkillInstance::Roll() { return ActivationPerMil > 0 && Present(Random).NextBool(ActivationPerMil); }

bool TalentSkillInstance::IsActive() { return Present(Owner).IsAlive() && Roll(); }

SpecialAction TalentSkillInstance::HighlightTalentAction(BattleLogic& battleLogic, bool isMainTarget) const {
    auto record = std::make_shared<SpecialActionInfo>(battleLogic.GetNewSpecialActionIndex(), Present(Owner));
    record->IsMainTarget = isMainTarget;
    record->HighlightTalentAction = true;
    return record;
}

// Each call draws anew, so a caller asks once and keeps the answer. After true the owner is known
// to be present, which is why the callers then use Owner directly.
bool TalentSkillInstance::Fires(BattleLogic& battleLogic, const SpecialActions& sideEffects, bool isMainTarget) {
    if (!IsActive()) return false;
    sideEffects.Append(HighlightTalentAction(battleLogic, isMainTarget));
    return true;
}

// The plain talent has no effect of its own here: the caller acts on the answer.
bool TalentSkillInstance::ActivateIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects,
                                           bool isMainTarget) {
    return Fires(battleLogic, sideEffects, isMainTarget);
}

// The empty text means that the name is unknown; StatusEffectTalentSkillInstance relies on that to
// look further.
std::string TalentSkillInstance::GetTextParameter(std::string_view name) const {
    return name == "activation" ? FormatValue(ValueFormat::Increment, ActivationPerMil) : "";
}

// The status effect is kept as a reference, not copied, so its configuration must outlive the
// talent.
StatusEffectTalentSkillInstance::StatusEffectTalentSkillInstance(
    const StatusEffectTalentSkillConfiguration& configuration, const TalentSkillArguments& arguments)
    : TalentSkillOf(configuration, arguments),
      _statusEffectConfig(*GLH::Resolve(configuration.StatusEffectId, arguments.BattleConfig.StatusEffects)) {}

// The talent's own names win: "turns" and "activation" never reach the status effect, which is
// asked only when the base class has answered with the empty text.
std::string StatusEffectTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "turns") return std::to_string(Config().StatusEffectTurns);
    const std::string text = TalentSkillInstance::GetTextParameter(name);
    return text.empty() ? _statusEffectConfig.GetTextParameterForTalentOrProperty(name, false) : text;
}

// ---- when the owner deals damage ----

void BleedTalentSkillInstance::OnDamageDone(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                                            const SpecialActions& sideEffects) {
    if (!Fires(battleLogic, sideEffects, false)) return;
    // The bleeding is based on the damage of this blow, not on the owner's attack. The target's
    // present TalentBleed effect is passed along as the previous instance. Two characters count as
    // allies when both or neither are enemies.
    auto bleed = _statusEffectConfig.CreateInstance({
        .BaseAttack = damage,
        .TurnsDuration = Config().StatusEffectTurns,
        .CastedByAlly = Owner->IsEnemy() == target.IsEnemy(),
        .Caster = Owner,
        .MaxMana = Owner->MaxMana,
        .Target = &target,
        .PreviousInstance = target.GetFirstStatusEffect(StatusEffectType::TalentBleed),
    });
    target.AddStatusEffect(std::move(bleed), battleLogic, sideEffects, {.IsMainTarget = true, .Caster = Owner});
}

void ManaDecrementOnDamageDoneTalentSkillInstance::OnDamageDone(BattleLogic& battleLogic, CharacterInstance& target,
                                                                int32_t, const SpecialActions& sideEffects) {
    if (!Fires(battleLogic, sideEffects, true)) return;
    bool resistedByTalent = false;
    // ResistsManaDrain() also reports through its last argument whether a talent did the
    // resisting. In that case no Resisted notice is added here.
    if (!target.ResistsManaDrain(battleLogic, sideEffects, resistedByTalent)) {
        // The product is divided last, and the division drops the fraction toward zero: MaxMana
        // 125 at 250 per mil gives -31250 / 1000, a loss of 31.
        SpecialAction drain = target.AddMana(-(target.MaxMana * Config().ManaReductionPerMil) / 1000, battleLogic);
        // Marks the mana record with the talent's id, although the field is named for status
        // effects.
        drain->StatusEffectConfigId = Id();
        sideEffects.Append(std::move(drain));
    } else if (!resistedByTalent) {
        sideEffects.Add(battleLogic.GetNewSpecialActionIndex(), target, AttackNotificationType::Resisted);
    }
}

std::string ManaDecrementOnDamageDoneTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "manadecrement") return FormatValue(ValueFormat::Percent, Config().ManaReductionPerMil);
    return TalentSkillInstance::GetTextParameter(name);
}

// Uses IsActive() in place of Fires() so that the highlight can wait until the target is known to
// have a buff.
int32_t DamageIncrementPerTargetBuffTalentSkillInstance::ModifyDamage(BattleLogic& battleLogic,
                                                                      CharacterInstance& target, int32_t damage,
                                                                      const SpecialActions& sideEffects) {
    if (!IsActive()) return damage;  // draws also against a target without buffs
    const int32_t buffs = target.GetBuffsCount(false);
    if (buffs == 0) return damage;
    sideEffects.Append(HighlightTalentAction(battleLogic, false));
    // With 250 damage, two buffs and 100 per mil for each, this is 250 * 1200 / 1000 = 300.
    return damage * (buffs * Config().DamageIncrementPerBuffPerMil + 1000) / 1000;
}

std::string DamageIncrementPerTargetBuffTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "damage") return FormatValue(ValueFormat::Increment, Config().DamageIncrementPerBuffPerMil);
    return TalentSkillInstance::GetTextParameter(name);
}

// Unlike the talent that only counts buffs, this one shows its highlight even when the target has
// none.
int32_t RemoveBuffsOnDamageDoneTalentSkillInstance::ModifyDamage(BattleLogic& battleLogic, CharacterInstance& target,
                                                                 int32_t damage, const SpecialActions& sideEffects) {
    if (!Fires(battleLogic, sideEffects, true)) return damage;
    // Must be counted before RemoveBuff(), since the bonus rests on the buffs the target had,
    // however many the removal takes.
    const int32_t buffs = target.GetBuffsCount(false);
    // The removal may yield no record, and then nothing is appended.
    if (SpecialAction removal = target.RemoveBuff(battleLogic, Config().BuffRemoval)) {
        sideEffects.Append(std::move(removal));
    }
    if (buffs == 0) return damage;
    // With 200 damage, a base of 100, three buffs and 50 for each, the bonus is 200 * 250 / 1000 =
    // 50 and the result 250. Without buffs the base share is not added either.
    return damage +
           damage * (Config().BaseDamagePercentagePerMil + buffs * Config().DamageMultiplierPerBuffRemoved) / 1000;
}

std::string RemoveBuffsOnDamageDoneTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "damagepercent") return FormatValue(ValueFormat::Percent, Config().BaseDamagePercentagePerMil);
    if (name == "damagemultiplier") return FormatValue(ValueFormat::Percent, Config().DamageMultiplierPerBuffRemoved);
    return TalentSkillInstance::GetTextParameter(name);
}

// Has to run at the start of each attack, before IsActiveOnTarget(). It overwrites the flag and
// the bonus even when the talent does not fire, and drops the decisions made for the targets of
// the attack before.
bool BypassDefensiveBuffsTalentSkillInstance::ActivateIfNeeded(BattleLogic& battleLogic,
                                                               const SpecialActions& sideEffects, bool isMainTarget) {
    Active = Fires(battleLogic, sideEffects, isMainTarget);
    CurrentArmorPiercingBonusPerMil = Active ? Config().ArmorPiercingBonusPerMil : 0;
    _targetsToActiveEffect.clear();
    return Active;
}

// Remembers refusals as well as successes, so asking again about a target neither draws again nor
// changes the answer. For targets A, B, A only B costs a draw.
bool BypassDefensiveBuffsTalentSkillInstance::IsActiveOnTarget(const CharacterInstance& target) {
    if (!Active) return false;
    for (const auto& [decided, active] : _targetsToActiveEffect) {
        if (decided == &target) return active;
    }
    // The list is still empty only for the first target, whose draw was the one in
    // ActivateIfNeeded(). This must be worked out before the entry is added below.
    const bool active = _targetsToActiveEffect.empty() || IsActive();
    _targetsToActiveEffect.emplace_back(&target, active);
    return active;
}

std::string BypassDefensiveBuffsTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "armorpiercing") return FormatValue(ValueFormat::Percent, Config().ArmorPiercingBonusPerMil);
    return TalentSkillInstance::GetTextParameter(name);
}

// ---- when the owner is attacked ----

bool DodgeSpecialDirectAttacksTalentSkillInstance::ActivateIfNeeded(BattleLogic& battleLogic,
                                                                    const SpecialActions& sideEffects, bool) {
    CharacterInstance& owner = Present(Owner);
    // Checked ahead of the draw, so an owner with either effect uses no random number and shows no
    // highlight.
    if (owner.HasStatusEffect(StatusEffectType::DodgeNegation) || owner.HasStatusEffect(StatusEffectType::Track)) {
        return false;
    }
    if (!Fires(battleLogic, sideEffects, true)) return false;
    // The division drops the fraction: MaxMana 125 at 250 per mil gives 31.
    SpecialAction gain = owner.AddMana(owner.MaxMana * Config().ManaBonusPerMil / 1000, battleLogic);
    gain->StatusEffectConfigId = Id();
    sideEffects.Append(std::move(gain));
    return true;
}

std::string DodgeSpecialDirectAttacksTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "manaincrement") return FormatValue(ValueFormat::Percent, Config().ManaBonusPerMil);
    return TalentSkillInstance::GetTextParameter(name);
}

// First half of the revival: it only sets the flag and shows the highlight, and ReviveIfNeeded()
// brings the owner back later.
bool ResistDeathTalentSkillInstance::OnLethalHit(const HitResult& hitResult, BattleLogic& battleLogic,
                                                 const SpecialActions& sideEffects, bool wasAliveBeforeHit) {
    // Damage equal to the current health is lethal: at 40 health, 40 goes on and 39 stops here.
    // While a revival is pending, further hits draw nothing.
    if (ShouldRevive || hitResult.HealthDamage < Present(Owner).CurrentHealth) return false;
    // Roll() is used without the life check of IsActive(), because wasAliveBeforeHit decides that
    // here.
    if (!wasAliveBeforeHit || !Roll() || !sideEffects) return false;
    sideEffects.Append(HighlightTalentAction(battleLogic, false));
    ShouldRevive = true;
    return true;
}

// While the owner is still alive the flag stays set. It is cleared on reviving, so a later lethal
// hit can arm the talent again.
bool ResistDeathTalentSkillInstance::ReviveIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects) {
    if (!ShouldRevive || Present(Owner).IsAlive()) return false;
    ShouldRevive = false;
    sideEffects.Append(Owner->Revive(Config().HealthRecovery, battleLogic));
    return true;
}

// The recovery is a plain amount of health, so it is not formatted as a percentage.
std::string ResistDeathTalentSkillInstance::GetTextParameter(std::string_view name) const {
    return name == "health" ? std::to_string(Config().HealthRecovery) : TalentSkillInstance::GetTextParameter(name);
}

// ---- at the end of a turn in which the owner was damaged ----

void GetBuffWhenDamagedTalentSkillInstance::OnDamaged(BattleLogic& battleLogic, const SpecialActions& sideEffects) {
    if (!Fires(battleLogic, sideEffects, true)) return;
    // Based on the owner's attack, not on the damage suffered, and the owner is both caster and
    // target.
    auto buff = _statusEffectConfig.CreateInstance({
        .BaseAttack = Owner->GetAttack(true, true),
        .TurnsDuration = Config().StatusEffectTurns,
        .CastedByAlly = true,
        .Caster = Owner,
        .MaxMana = Owner->MaxMana,
        .Target = Owner,
    });
    Owner->AddStatusEffect(std::move(buff), battleLogic, sideEffects, {.IsMainTarget = true});
}

// The battle configuration is kept because the minion's description values are worked out from it
// on request.
SummonMinionWhenDamagedTalentSkillInstance::SummonMinionWhenDamagedTalentSkillInstance(
    const SummonMinionWhenDamagedTalentSkillConfiguration& configuration, const TalentSkillArguments& arguments)
    : TalentSkillOf(configuration, arguments),
      _minionConfiguration(*GLH::Resolve(configuration.MinionId, arguments.BattleConfig.Minions)),
      _battleConfiguration(arguments.BattleConfig) {}

void SummonMinionWhenDamagedTalentSkillInstance::OnDamaged(BattleLogic& battleLogic,
                                                           const SpecialActions& sideEffects) {
    // The summoning comes before the highlight here, so Fires(), which appends the highlight at
    // once, does not fit.
    if (!IsActive()) return;
    battleLogic.SummonMinion(*Owner, *Owner, _minionConfiguration, sideEffects);
    sideEffects.Append(HighlightTalentAction(battleLogic, false));
}

std::string SummonMinionWhenDamagedTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name != "minionhealth" && name != "minionattack") return TalentSkillInstance::GetTextParameter(name);
    return _minionConfiguration.GetParameterFormat(name, 1, false, _battleConfiguration).Text();
}

void GiveInstantBuffWhenDamagedTalentSkillInstance::OnDamaged(BattleLogic& battleLogic,
                                                              const SpecialActions& sideEffects) {
    if (!Fires(battleLogic, sideEffects, true)) return;
    const int32_t health = Config().HealthPointsMultiplierPerMil;
    const int32_t armor = Config().ArmorPointsMultiplierPerMil;
    const SideAffectedType side = BattleLogic::ActualSideAffected(*Owner, SideAffectedType::Heroes);
    for (CharacterInstance* target : battleLogic.GetTargets(Config().Target, Owner->IsEnemy(), Owner->Index, side,
                                                            SpecialEffectType::None, Owner)) {
        // Each target gains a share of its own maximum: at 150 per mil, MaxHealth 800 heals 120. A
        // multiplier of zero appends no record.
        if (health > 0) sideEffects.Append(target->Heal(target->MaxHealth * health / 1000, battleLogic));
        if (armor > 0) sideEffects.Append(target->AddArmor(target->MaxArmor * armor / 1000, battleLogic));
    }
}

std::string GiveInstantBuffWhenDamagedTalentSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "health") return FormatValue(ValueFormat::Percent, Config().HealthPointsMultiplierPerMil);
    if (name == "armor") return FormatValue(ValueFormat::Percent, Config().ArmorPointsMultiplierPerMil);
    return TalentSkillInstance::GetTextParameter(name);
}

}  // namespace morvik

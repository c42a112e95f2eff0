/*
 * Carries out two effects around death: one brings its fallen bearer back, the other wears down a
 * weakened target. SetWillRevive draws the outcome of a death, and ReviveIfNeeded then counts down
 * the delay and either restores health or swaps in another form. A mark is checked and sized by
 * ActivateIfNeeded, and ApplyEffect deals the stored amount on each call. A mark that is sent back
 * or stolen gets that amount by a route of its own.
 */
#include "rules/battle/characters/status_effects/specials/death_effects.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(ReviveOnDeathStatusConfiguration) = {MEMBER(ReviveChancePerMil),
                                                   MEMBER(ReviveChancePerLevelPerMil),
                                                   MEMBER(BossReviveChancePerMil),
                                                   MEMBER(HealthReturnedPerMil),
                                                   MEMBER(HealthReturnedPerLevelPerMil),
                                                   MEMBER(BossHealthReturnedPerMil, Optional),
                                                   MEMBER(TurnsDelay, Optional),
                                                   MEMBER(AlternativeFormIdAfterDeath, Optional),
                                                   MEMBER(AlternativeFormStatusEffects, Optional)};
MODEL_MEMBERS(DeathMarkStatusConfiguration) = {
    MEMBER(TargetHealthThresholdPerMil), MEMBER(TargetHealthThresholdPerLevelPerMil), MEMBER(MaxHealthDamagePerMil),
    MEMBER(MaxHealthDamagePerLevelPerMil), MEMBER(MaxDamage)};

void AddDeathEffectKinds() {
    // The instance class must be the one that reads the configuration class beside it: Config()
    // casts without a check, so a mismatched pair would read the wrong object.
    AddKind<ReviveOnDeathStatusConfiguration, ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    AddKind<DeathMarkStatusConfiguration, DeathMarkStatusInstance>(StatusEffectType::DeathMark);
}

std::string ReviveOnDeathStatusConfiguration::GetTextParameterForTalentOrProperty(std::string_view name,
                                                                                  bool isBoss) const {
    if (name == "turns") return FormatValue(ValueFormat::Integer, TurnsDelay);
    return StatusEffectConfiguration::GetTextParameterForTalentOrProperty(name, isBoss);
}

DescribedValue ReviveOnDeathStatusInstance::Describe(std::string_view name) const {
    if (name == "revivechance") return DescribedValue::Percent(ReviveChancePerMil());
    if (name == "bossrevivechance") return DescribedValue::Percent(BossReviveChancePerMil());
    if (name == "hp") return DescribedValue::Percent(HealthReturnedPerMil());
    return {};
}

ReviveOnDeathStatusInstance::ReviveOnDeathStatusInstance(const ReviveOnDeathStatusConfiguration& configuration,
                                                         const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments) {
    if (!arguments.BattleConfig || !configuration.HasAlternativeForm()) return;
    // A borrowed pointer into the battle configuration, which must outlive its use here. Without
    // it the form is still found by its id when the bearer is replaced.
    _alternativeFormConfiguration =
        GLH::Resolve(*configuration.AlternativeFormIdAfterDeath, arguments.BattleConfig->AlternativeForms).get();
}

// Both names are answered only if the constructor resolved a form; otherwise they pass to the
// base, which does not know them.
DescribedValue ReviveOnDeathStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    if (const AlternativeFormConfiguration* form = _alternativeFormConfiguration) {
        if (name == "inheritedhealth") return DescribedValue::Percent(form->InheritedBaseHealthPercentagePerMil);
        if (name == "maxhealth") return DescribedValue::Integer(form->MaximumBaseHealth);
    }
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

void ReviveOnDeathStatusInstance::SetWillRevive(const CharacterInstance& character, IRandom& random) {
    // Once ReviveIfNeeded has judged a death, a further lethal hit draws no new chance, which
    // keeps the revival to a single use. Until then a repeated call draws again and overwrites the
    // earlier outcome.
    if (_revivalAlreadyEvaluated) return;
    _willRevive = random.NextBool(character.IsBoss() ? BossReviveChancePerMil() : ReviveChancePerMil());
    TurnsToRevive = Config().TurnsDelay;
}

// Clearing the count as well ends a wait that is already running, because ReviveIfNeeded leaves at
// once when the death has been judged and no turns remain.
void ReviveOnDeathStatusInstance::CancelRevive() {
    _willRevive = false;
    TurnsToRevive = 0;
}

bool ReviveOnDeathStatusInstance::ReviveIfNeeded(CharacterInstance& character, BattleLogic& battleLogic,
                                                 const SpecialActions& sideEffects) {
    // A living bearer is turned away before anything is marked as judged, so his chance is kept
    // for a later death.
    if ((_revivalAlreadyEvaluated && TurnsToRevive < 1) || character.IsAlive()) return false;
    _revivalAlreadyEvaluated = true;
    if (!_willRevive) return false;
    // A delay of 2 drops to 1 on the first call, which only reports the waiting ghost, and to 0 on
    // the second, which revives. Delays of 0 and 1 both revive on the first call.
    if (TurnsToRevive > 0 && --TurnsToRevive > 0) {
        sideEffects.Add(battleLogic.GetNewSpecialActionIndex(), character, AttackNotificationType::Ethereal)
            .IsDirectTarget = true;
        return false;
    }
    if (Config().HasAlternativeForm()) {
        TakeAlternativeForm(character, battleLogic, sideEffects);
    } else {
        // A boss's share is the same at every level, while the ordinary share is adjusted for the
        // level of the effect.
        const int32_t share = character.IsBoss() ? Config().BossHealthReturnedPerMil : HealthReturnedPerMil();
        sideEffects.Append(character.Revive(character.MaxHealth * share / 1000, battleLogic));
    }
    return true;
}

void ReviveOnDeathStatusInstance::TakeAlternativeForm(CharacterInstance& character, BattleLogic& battleLogic,
                                                      const SpecialActions& sideEffects) const {
    // The rest works on the returned form, not on the character it replaced. Its Reincarnation
    // record is added first, so it stands before whatever the new effects append.
    CharacterInstance& form = battleLogic.ReplaceCharacter(character, *Config().AlternativeFormIdAfterDeath);
    sideEffects.Add(battleLogic.GetNewSpecialActionIndex(), form, AttackNotificationType::Reincarnation);
    if (!Config().AlternativeFormStatusEffects) return;
    for (const StatusEffectDefinition& definition : *Config().AlternativeFormStatusEffects) {
        // The form is both caster and target of its effects, and they take over the level of this
        // one. BaseAttack is not passed and stays 0.
        auto effect = GLH::Resolve(definition.Id, battleLogic.BattleConfig().StatusEffects)
                          ->CreateInstance({.Level = Level,
                                            .TurnsDuration = definition.Turns,
                                            .CastedByAlly = true,
                                            .MissChancePerMil = definition.MissChancePerMil,
                                            .Caster = &form,
                                            .Target = &form});
        form.AddStatusEffect(std::move(effect), battleLogic, sideEffects, {.IsMainTarget = true});
    }
}

// These names serve the description of a special only. GetTextParameter does not find them,
// because the base version it falls back on calls the base's own GetStatusEffectValueFormat.
DescribedValue DeathMarkStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    if (name == "maxhealthdamage") return DescribedValue::Percent(MaxHealthDamagePerMil());
    if (name == "remaininghealth") return DescribedValue::Percent(TargetHealthThresholdPerMil());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

DescribedValue DeathMarkStatusInstance::Describe(std::string_view name) const {
    if (name == "maxdamage") return DescribedValue::Integer(Config().MaxDamage);
    return {};
}

std::string DeathMarkStatusInstance::GetTextParameter(std::string_view name) const {
    return name == "damageperturn" ? std::to_string(_damagePerTurn) : StatusEffectInstance::GetTextParameter(name);
}

// Health is compared on the first character but the damage is sized on the second, and the two may
// differ. With 1200 maximum health and a threshold of 250 per mil the limit is 300: a target at
// 300 is marked, one at 301 is not. A refused mark leaves _damagePerTurn as it was.
bool DeathMarkStatusInstance::ActivateIfNeeded(const CharacterInstance& targetForHealthCheck,
                                               const CharacterInstance& targetForHealthPercent) {
    // Widened to 64 bits because the product can pass the 32-bit limit: 3,000,000 health times 800
    // is 2,400,000,000.
    const auto threshold =
        static_cast<int32_t>(int64_t{targetForHealthCheck.CurrentMaxHealth} * TargetHealthThresholdPerMil() / 1000);
    if (targetForHealthCheck.CurrentHealth > threshold || TurnsDuration < 1) return false;
    SizeDamageFor(targetForHealthPercent);
    return true;
}

void DeathMarkStatusInstance::SizeDamageFor(const CharacterInstance& character) {
    const auto share = static_cast<int32_t>(int64_t{character.CurrentMaxHealth} * MaxHealthDamagePerMil() / 1000);
    // MaxDamage caps the total, not the single turn: 2000 maximum health at 300 per mil is 600, a
    // cap of 500 leaves 500, and over 5 turns that is 100 each. The divisor is the full duration,
    // not the turns left.
    _damagePerTurn = DivOrZero(std::min(Config().MaxDamage, share), TurnsDuration);
}

void DeathMarkStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                          const SpecialActions& actions) {
    SpecialAction record = character.ApplyInvulnerabilitiesAndDamageFromStatusEffect(battleLogic, _damagePerTurn);
    // The id has to be written before the next line moves the record away.
    record->StatusEffectConfigId = Id();
    actions.Append(std::move(record));
}

// The copy deals what was sized for the original's target, whatever the maximum health of its new
// bearer. The original must be a mark too, since its private amount is read.
void DeathMarkStatusInstance::OnReturnStatusEffect(const StatusEffectInstance& originalStatusEffect) {
    _damagePerTurn = CheckedCast<const DeathMarkStatusInstance>(&originalStatusEffect)->_damagePerTurn;
}

// A stolen mark ignores the old amount and is sized anew on its own Target, so the copy must have
// been made with one.
void DeathMarkStatusInstance::SetupInternalValues(const StatusEffectInstance&) { SizeDamageFor(Present(Target)); }

}  // namespace morvik

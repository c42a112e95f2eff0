/*
 * Works out a character's current attack, defence, accuracy, dodge, critical chance and armour
 * piercing from base values, status effects, family bonuses, blessings and talents. Attack and
 * defence gather their changes in a StatModifiers, which starts neutral at 1000 per mil, and turn
 * it into one number with ApplyTo at the very end. On the way AdjustedNerfMultiplierPerMil softens
 * the weakening sum unless the query opts out, so whatever joins that sum later escapes the curve.
 * Accuracy, dodge and critical chance are plain sums of per mil points.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/control/control_effects.h"
#include "rules/battle/characters/status_effects/modifiers/stat_modifiers.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/character_stats.h"

namespace morvik {

namespace {

// Multipliers are summed, not multiplied: what strengthens in one sum, what weakens in another, which alone passes the
// nerf curve. Flat points are added last.
struct StatModifiers {
    // The order of the fields matters, since ToStatModifiers and CurrentDefense fill them by
    // position. Both multipliers rest at 1000, so a fresh object leaves a stat of 1 or more
    // unchanged.
    int32_t Points = 0;
    int32_t Increment = 1000;
    int32_t Decrement = 1000;

    // Only the distance from 1000 is added, so 1200 and 1300 together give 1500, not 1560. A value
    // under 1000 passed here lowers the strengthening sum and so stays out of the nerf curve.
    void Increase(int32_t multiplier) { Increment += multiplier - 1000; }
    void Decrease(int32_t multiplier) { Decrement += multiplier - 1000; }
    void Split(int32_t multiplier) { multiplier < 1000 ? Decrease(multiplier) : Increase(multiplier); }
    // A weakening of this sort scales the others.
    void IncreaseOrScale(int32_t multiplier) {
        // 1200 adds 200 to Increment, while 800 turns a Decrement of 700 into 560. Scaling acts on
        // what Decrement holds at that moment, so the order of calls changes the result.
        if (multiplier >= 1000) {
            Increase(multiplier);
        } else {
            Decrement = multiplier * Decrement / 1000;
        }
    }
    int32_t ApplyTo(int32_t base) const {
        // Each sum carries its own neutral 1000, so one of them is taken off again. Base 500 with
        // Points 20, Increment 1300 and Decrement 800 has a factor of 1100 and gives 550 + 20 =
        // 570. The product is 64-bit because a large stat times a per mil factor can outgrow 32
        // bits. However low the total falls, the result is at least 1.
        return std::max(1, Points + static_cast<int32_t>(int64_t{base} * (Increment + Decrement - 1000) / 1000));
    }
};

// Reopens the sums after the level properties have changed them, so that the attack methods can
// add what concerns only their own kind of hit.
StatModifiers ToStatModifiers(const AttackModifiers& modifiers) {
    return {modifiers.AttackPoints, modifiers.AttackIncrementMultiplierPerMil,
            modifiers.AttackDecrementMultiplierPerMil};
}

// The multiplier of the character's alternating buff while it is of that type.
int32_t AlternatingMultiplier(const CharacterInstance& character, AlternatingBuffType type) {
    // Without the bonus, or while another type is active, the neutral 1000 makes the caller's
    // Split or Increase add nothing.
    const auto* bonus = character.GetFamilyBonus<AlternatingBuffFamilyBonusInstance>(FamilyBonusType::AlternatingBuff);
    return bonus && bonus->GetActiveBuffType() == type ? bonus->GetActiveBuffPowerMultiplierPerMil() : 1000;
}

// Effects read through a loop add up, while those read with GetFirstStatusEffect count once.
// Choosing Split or Increase decides whether a value under 1000 reaches the nerf curve.
void AddAttackEffects(const CharacterInstance& character, const AttackQuery& query, StatModifiers& sum) {
    using enum StatusEffectType;
    for (const StatusEffectType type : {AttackModifier, StackingAttackModifier}) {
        for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(type)) {
            sum.Split(effect->Number());
        }
    }
    for (auto* effect : character.GetStatusEffects<PassiveStacksStatusInstance>(PassiveAttackModifier)) {
        sum.Split(effect->MultiplierPerMil());
    }
    for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(FixedAttackModifier)) {
        sum.Points += effect->Number();
    }
    if (auto* effect = character.GetFirstStatusEffect<WeaponStatsModifierStatusInstance>(WeaponStatsModifier)) {
        // The weapon's attack is cut to whole points before its share is taken: 250900 per mil
        // becomes 250, and an increment of 300 then gives 75 points. Being flat points, they are
        // not scaled by the percentage sums.
        const int32_t weaponAttack = character.GetWeaponStatValuePerMil(CharacterStat::Attack) / 1000;
        sum.Points += effect->Config().AttackMultiplierIncrementPerMil * weaponAttack / 1000;
    }
    if (auto* effect = character.GetFirstStatusEffect<NumberStatusInstance>(WarAttackModifier)) {
        sum.Increase(effect->Number());
    }
    if (auto* effect = character.GetFirstStatusEffect<GambleStatusInstance>(Gamble)) {
        sum.Increase(effect->AttackMultiplierPerMil());
    }
    if (auto* effect = character.GetFirstStatusEffect<BerserkStatusInstance>(Berserk)) {
        sum.Increase(effect->AttackMultiplierPerMil());
    }
    if (auto* effect = character.GetFirstStatusEffect<ElementLinkStatusInstance>(ElementLink)) {
        sum.Increase(effect->AttackMultiplierPerMil());
    }
    // This and the next effect depend on the query, so the same character can have a different
    // attack against different enemies.
    if (query.IsStrongElementAttack) {
        for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(OpposingElementAttackModifier)) {
            sum.Increase(effect->Number());
        }
    }
    if (auto* effect =
            character.GetFirstStatusEffect<NumberStatusInstance>(AttackModifierAgainst(query.EnemyElement))) {
        sum.Split(effect->Number());
    }
}

void AddDefenseEffects(const CharacterInstance& character, bool houseRules, StatModifiers& sum) {
    using enum StatusEffectType;
    for (const StatusEffectType type : {DefenseModifier, TalentDefenseModifier, StackingDefenseModifier}) {
        // Outside house rules the talent's modifiers are passed over, while the other two types
        // count either way.
        if (type == TalentDefenseModifier && !houseRules) continue;
        for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(type)) {
            sum.Split(effect->Number());
        }
    }
    for (auto* effect : character.GetStatusEffects<PassiveStacksStatusInstance>(PassiveDefenseModifier)) {
        sum.Split(effect->MultiplierPerMil());
    }
    for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(FixedDefenseModifier)) {
        sum.Points += effect->Number();
    }
    if (auto* effect = character.GetFirstStatusEffect<WeaponStatsModifierStatusInstance>(WeaponStatsModifier)) {
        const int32_t weaponDefense = character.GetWeaponStatValuePerMil(CharacterStat::Defense) / 1000;
        sum.Points += effect->Config().DefenseMultiplierIncrementPerMil * weaponDefense / 1000;
    }
    // Decrease is used whatever the value, so the total lands in the sum that passes the nerf
    // curve.
    if (auto* effect = character.GetFirstStatusEffect<CrushedDefenseStatusInstance>(CrushedDefense)) {
        sum.Decrease(effect->TotalDefenseMultiplierPerMil());
    }
    if (auto* effect = character.GetFirstStatusEffect<ElementLinkStatusInstance>(ElementLink)) {
        sum.Increase(effect->DefenseMultiplierPerMil());
    }
    // ThickSkin shares its class with CrushedDefense, but its total joins the strengthening sum,
    // which BypassDefensiveBuffs throws away.
    if (auto* effect = character.GetFirstStatusEffect<CrushedDefenseStatusInstance>(ThickSkin)) {
        sum.Increase(effect->TotalDefenseMultiplierPerMil());
    }
}

void AddDefenseEffectsAgainstElement(const CharacterInstance& character, ElementType element, StatModifiers& sum) {
    if (auto* effect = character.GetFirstStatusEffect<NumberStatusInstance>(DefenseModifierAgainst(element))) {
        sum.Split(effect->Number());
    }
    // The modifier above applies in any matchup; the one below needs the character's element to be
    // weak against the attacking one.
    if (!ElementTypeHelper::IsWeakAgainst(character.Element(), element)) return;
    if (auto* effect =
            character.GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::WeakElementDefenseModifier)) {
        // 100, not 1000: the server computes it so.
        const int32_t multiplier = effect->Number();
        sum.Decrement += multiplier - (multiplier >= 1000 ? 1000 : 100);
    }
}

// These values join Increment even when under 1000, so the nerf curve does not touch them and
// BypassDefensiveBuffs drops them.
void AddDefenseEffectsAgainstSpecials(const CharacterInstance& character, StatModifiers& sum) {
    using enum StatusEffectType;
    for (const StatusEffectType type : {SpecialSkillDefenseModifier, StackingSpecialSkillDefenseModifier}) {
        for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(type)) {
            sum.Increase(effect->Number());
        }
    }
    for (auto* effect : character.GetStatusEffects<NumberStatusInstance>(SpecialSkillDefenseModifierOnGain)) {
        sum.Increase(effect->Number());
    }
}

}  // namespace

// Collects what normal and special attacks have in common. The result is still a set of modifiers,
// not a power, because both callers add their own parts before applying it to the base attack.
AttackModifiers CharacterInstance::GetCurrentBaseAttackModifiers(bool isNormalDamage, const AttackQuery& query) const {
    StatModifiers sum;
    if (auto* bonus = GetFamilyBonus<AttackMultiplierFamilyBonusInstance>(FamilyBonusType::AttackMultiplier)) {
        sum.Split(bonus->AttackMultiplierPerMil());
    }
    sum.Split(AlternatingMultiplier(*this, AlternatingBuffType::AttackMultiplier));
    if (!_currentStatusEffects.empty()) AddAttackEffects(*this, query, sum);
    sum.Increase(BlessingMultiplierPerMil(BlessingType::AttackMultiplier));
    // This has to follow the contributions above, since the curve is not linear and must see their
    // whole sum at once.
    if (!query.IgnoreNerfAdjustments) sum.Decrement = AdjustedNerfMultiplierPerMil(sum.Decrement, _battleConfig);

    AttackModifiers modifiers = {sum.Points, sum.Increment, sum.Decrement};
    // Level properties edit the modifiers in place, one after another, and after the curve, so a
    // weakening they add is not softened.
    for (const auto& property : _battleLogic.LevelProperties) {
        property.Value->ApplyAttackModifiers(*this, modifiers, isNormalDamage);
    }
    return modifiers;
}

int32_t CharacterInstance::CurrentAttackPowerForNormalAttacks(const AttackQuery& query) const {
    StatModifiers sum = ToStatModifiers(GetCurrentBaseAttackModifiers(true, query));
    for (auto* effect : GetStatusEffects<NormalAttackModifierStatusInstance>(StatusEffectType::NormalAttackModifier)) {
        sum.Increase(effect->Number());
        // The cap applies to the whole strengthening sum, not just this effect's share. With
        // Increment at 1800, an effect of 1500 and a cap of 2000, the sum goes to 2300 and back to
        // 2000. Ethereal is added after the loop and can therefore exceed the cap.
        sum.Increment = std::min(sum.Increment, effect->Config().MaxAttackMultiplierPerMil);
    }
    if (auto* effect = GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::Ethereal)) {
        sum.Increase(effect->Number());
    }
    return sum.ApplyTo(GetAttack(false, query.AdjustedForPvp));
}

int32_t CharacterInstance::CurrentAttackPowerForSpecial(int32_t specialPowerMultiplierPerMil, const AttackQuery& query,
                                                        int32_t specialAttackIncrementPerMil,
                                                        int32_t specialAttackDecrementPerMil) const {
    StatModifiers sum = ToStatModifiers(GetCurrentBaseAttackModifiers(false, query));
    // A power of 2500 adds 1500 to the strengthening sum. A power under 1000 scales the weakening
    // sum, which has already been through the curve unless the query skipped it.
    sum.IncreaseOrScale(specialPowerMultiplierPerMil);
    // These two arguments are plain differences with a neutral value of 0, unlike the multipliers
    // around 1000. The decrement is passed as a positive number and subtracted here.
    sum.Increment += specialAttackIncrementPerMil;
    sum.Decrement -= specialAttackDecrementPerMil;
    return sum.ApplyTo(GetAttack(true, query.AdjustedForPvp));
}

// max(n, minimum, minimum + slope * c * |c| / 10^6), where c = n + displacement
int32_t CharacterInstance::AdjustedNerfMultiplierPerMil(int32_t nerfMultiplierPerMil,
                                                        const BattleConfiguration& config) {
    const int64_t c = int64_t{nerfMultiplierPerMil} + config.StatNerfCalculatedDisplacement;
    // Multiplying by |c| instead of squaring keeps the sign, so a negative c pulls the curve below
    // the minimum rather than up again. With displacement 0, slope 500 and minimum 200, an input
    // of 100 gives 5 + 200 = 205, and -300 gives 155, which the maximum below lifts to 200.
    const int64_t curve = config.StatNerfSlopePerMil * c * std::abs(c) / 1'000'000 + config.MinStatNerfMultiplierPerMil;
    // Because the input itself takes part, the curve can soften a weakening but never deepen it:
    // in the same setting 600 yields 380 on the curve and stays 600.
    return std::max({nerfMultiplierPerMil, config.MinStatNerfMultiplierPerMil, static_cast<int32_t>(curve)});
}

int32_t CharacterInstance::CurrentDefense(const DefenseQuery& query) const {
    StatModifiers sum;
    if (!_currentStatusEffects.empty()) {
        AddDefenseEffects(*this, _battleLogic.HouseRules(), sum);
        AddDefenseEffectsAgainstElement(*this, query.AttackElement, sum);
        if (query.SpecialAttack) AddDefenseEffectsAgainstSpecials(*this, sum);
    }
    if (auto* bonus = GetFamilyBonus<DefenseMultiplierFamilyBonusInstance>(FamilyBonusType::DefenseMultiplier)) {
        sum.Split(bonus->DefenseMultiplierPerMil());
    }
    sum.Increase(AlternatingMultiplier(*this, AlternatingBuffType::DefenseMultiplier));
    // Flat points, positive or negative, and the strengthening sum go back to neutral; only the
    // weakening survives. The blessing is added after this line and so is not bypassed.
    if (query.BypassDefensiveBuffs) sum = {.Decrement = sum.Decrement};
    sum.IncreaseOrScale(BlessingMultiplierPerMil(BlessingType::DefenseMultiplier));

    const int32_t defense = GetDefense(query.AdjustedForPvp);
    if (query.IgnoreNerfAdjustments) return sum.ApplyTo(defense);
    if (sum.Points < 0) {
        // Points that would take the defence below the minimum go through the curve as well.
        const int32_t folded = sum.Decrement - DivOrZero(sum.Points * -1000, defense);
        // Points of -150 on a defence of 500 equal 300 per mil, so a Decrement of 600 folds to
        // 300. If the minimum is 400, the points are cleared and 300 goes through the curve
        // instead, which returns at least 400. Clearing them keeps the same loss from counting
        // twice. At or above the minimum, the points stay flat.
        if (folded < _battleConfig.MinStatNerfMultiplierPerMil) sum = {0, sum.Increment, folded};
    }
    sum.Decrement = AdjustedNerfMultiplierPerMil(sum.Decrement, _battleConfig);
    return sum.ApplyTo(defense);
}

int32_t CharacterInstance::CurrentAccuracyPerMil() const {
    int32_t accuracy = _baseAccuracyPerMil;
    for (const auto type : {StatusEffectType::AccuracyModifier, StatusEffectType::StackingAccuracyModifier}) {
        for (auto* effect : GetStatusEffects<NumberStatusInstance>(type)) {
            accuracy += effect->Number();
        }
    }
    if (auto* effect = GetFirstStatusEffect<GambleStatusInstance>(StatusEffectType::Gamble)) {
        // Gamble holds a multiplier around 1000, while the other effects hold differences, hence
        // the subtraction. A base of 900 with an effect of -200 and a Gamble of 1100 gives 800.
        // The sum is not clamped here.
        accuracy += effect->AccuracyMultiplierPerMil() - 1000;
    }
    return accuracy;
}

int32_t CharacterInstance::CurrentDodgePerMil() const {
    // Either effect cancels the base dodge along with the bonuses, so it is checked before
    // anything is summed.
    if (HasStatusEffect(StatusEffectType::DodgeNegation) || HasStatusEffect(StatusEffectType::Track)) return 0;
    int32_t dodge = _baseDodgePerMil;
    for (auto* effect : GetStatusEffects<NumberStatusInstance>(StatusEffectType::DodgeModifier)) {
        dodge += effect->Number();
    }
    if (auto* effect = GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::Stealth)) {
        dodge += effect->Number();
    }
    return dodge;
}

int32_t CharacterInstance::DodgePerMilForSpecials() const {
    const auto* luck = GetFirstStatusEffect<LuckyNineStatusInstance>(StatusEffectType::LuckyNine);
    // The bonus is added outside CurrentDodgePerMil, so it still counts when that method returns
    // 0.
    return CurrentDodgePerMil() + (luck ? luck->DodgeIncrementForSpecialsPerMil() : 0);
}

int32_t CharacterInstance::CurrentCriticalChancePerMil() const {
    // The blessing is a multiplier around 1000 and is turned into points first: base 50, blessing
    // 1030 and an effect of 100 make 180.
    int32_t chance = _baseCriticalChancePerMil + BlessingMultiplierPerMil(BlessingType::CriticalIncrement) - 1000;
    for (const auto type :
         {StatusEffectType::CriticalChanceModifier, StatusEffectType::StackingCriticalChanceModifier}) {
        for (auto* effect : GetStatusEffects<NumberStatusInstance>(type)) {
            chance += effect->Number();
        }
    }
    return chance;
}

int32_t CharacterInstance::CurrentArmorPiercingPerMil() const {
    return _baseArmorPiercingPerMil + CurrentArmorTalentPiercingBonusPerMil();
}

int32_t CharacterInstance::CurrentArmorTalentPiercingBonusPerMil() const {
    // The talent's share has its own method so that it can be read apart from the base piercing;
    // without the talent it is 0.
    const auto* talent = GetTalentSkill<BypassDefensiveBuffsTalentSkillInstance>(TalentSkillType::BypassDefensiveBuffs);
    return talent ? talent->CurrentArmorPiercingBonusPerMil : 0;
}

}  // namespace morvik

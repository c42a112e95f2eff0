/*
 * Changes a character's health, armour and mana and carries out what follows from it. A hit passes
 * through minions, then armour, then health, and afterwards come the reactions of status effects
 * and the steps of death. A heal passes through modifiers, thieves and fiends before it raises
 * health, and a gain of mana passes through bonuses and drains. Death and revival share two marks,
 * one in the ReviveOnDeath effect and one in the ResistDeath talent, and the effect is asked
 * first. Healing, armour and mana methods return a record of the change, with what happened to
 * others as its side effects.
 */
#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/characters/status_effects/control/control_effects.h"
#include "rules/battle/characters/status_effects/delayed/stored_damage.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/over_time/recovery_over_time.h"
#include "rules/battle/characters/status_effects/reactive/reactive_effects.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/heroes/configuration/character_configuration.h"

namespace morvik {

namespace {

// By whatever means somebody was revived, he no longer waits to get up by himself, and bears again what he always
// bears. By the common rules he waits on, and only a revival gives him that back, not a heal.
void WelcomeBack(CharacterInstance& character, BattleLogic& battle, const SpecialActions& sideEffects) {
    // A heal or revival of zero points leaves him dead, and then nothing is given back.
    if (!character.IsAlive() || !battle.HouseRules()) return;
    auto* talent = character.GetTalentSkill<ResistDeathTalentSkillInstance>(TalentSkillType::ResistDeath);
    // If this mark stayed set, IsGhost would still call the living hero a ghost, and
    // ReduceMaxHealth would refuse him.
    if (talent) talent->ShouldRevive = false;
    auto* effect = character.GetFirstStatusEffect<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    // With a revival still pending, ResistDeathIfNeeded would answer false at his next lethal hit.
    if (effect) effect->CancelRevive();
    character.ReApplyRemovedPassiveStatusEffects(battle, sideEffects);
}

}  // namespace

// ---- hits ----

HitResult CharacterInstance::Hit(BattleLogic& battleLogic, int32_t damage, const SpecialActions& sideEffects,
                                 const HitOptions& options) {
    const int32_t remaining = Minions.empty() ? damage : LetMinionsAbsorb(damage, sideEffects);
    // Taken before health changes, so that the steps of death run for the hit that kills and not
    // for later hits on the dead.
    const bool wasAlive = IsAlive();
    const HitResult own = ComputeDamage(remaining, options.ArmorDamageIncrementPerMil, options.ArmorPiercingPerMil,
                                        options.ShouldIgnoreArmor);
    // Damage beyond the remaining health is cut off: 50 damage to 30 health loses 30, and the wear
    // below counts those 30.
    const int32_t lost = std::min(CurrentHealth, own.HealthDamage);
    CurrentArmor -= own.ArmorDamage;
    CurrentHealth -= lost;
    if (!IsEnemy() && battleLogic.TypeOfBattle() == BattleType::HexMap) {
        // On the hex map heroes also lose maximum health for the battle. With 100 per mil, a loss
        // of 200 health takes 20 from it, and it stays at 1 or more.
        const int32_t wear = lost * _config.Events->HexMap->MaxHealthReductionFromDamagePerMil / 1000;
        SetBattleMaxHealth(std::max(1, BattleMaxHealth - wear));
    }

    // A hit counts even if minions or armour took all of it.
    CountHit();
    // Comes before the reactions, so an effect that is removed here no longer answers the hit that
    // killed its bearer.
    if (!IsAlive()) RemoveAllStatusEffects(battleLogic, sideEffects, true);
    // Damage from one's own side does not count as damage done to an enemy.
    if (options.Attacker && options.Attacker->IsEnemy() != IsEnemy()) options.Attacker->AddDamageDone(*this);
    // The whole damage, with the part that the minions took.
    _currentTurnDamageReceived += damage;
    if (sideEffects && damage > 0) ReactToDamage(damage, sideEffects);
    ApplyOnDeathActionsIfNeeded(damage, wasAlive, battleLogic, sideEffects);
    // If 100 damage meets minions that take 40 and armour that holds 25 of the rest, the result is
    // 40 + 35 = 75 for health and the armour loss. Unlike the loss above, it is not cut at the
    // remaining health.
    return {damage - remaining + own.HealthDamage, own.ArmorDamage};
}

// Armour takes the damage first, raised by the increment. Health takes what the armour did not hold, converted back,
// and the pierced share of what it held.
HitResult CharacterInstance::ComputeDamage(int32_t damage, int32_t armorDamageIncrementPerMil,
                                           int32_t armorPiercingPerMil, bool ignoreArmor) const {
    // Only works out the split and changes nothing, so it can also serve to foresee a hit. Without
    // armour in play the whole damage goes to health.
    if (ignoreArmor || damage < 1 || CurrentArmor < 1) return {damage, 0};
    // Armour that is hit loses at least 1 even if a negative increment brings the raised damage to
    // zero. Characters with ElementalArmor may lose none.
    const int32_t least = CharacterProperty() == CharacterPropertyType::ElementalArmor ? 0 : 1;
    // With 100 damage, 60 armour, an increment of 200 and piercing of 100, the raised damage is
    // 120. The armour loses its 60, which held 60000 / 1200 = 50 of the damage, and health takes
    // 100 - 50 + 6 = 56.
    const int32_t raised = damage + MathUtils::IntegerCeilDivision(damage * armorDamageIncrementPerMil, 1000);
    const int32_t armor = std::min(CurrentArmor, std::max(least, raised));
    // An increment of -1000 makes the divisor zero. The armour then holds nothing and health takes
    // the full damage.
    const int32_t held = DivOrZero(armor * 1000, armorDamageIncrementPerMil + 1000);
    // The minimum loss of 1 can hold more than came in: 1 damage with an increment of -900 gives a
    // held value of 10. The lower bound keeps that from turning into a heal.
    return {std::max(0, damage - held + armor * armorPiercingPerMil / 1000), armor};
}

void CharacterInstance::CountHit() {
    for (auto* effect : GetStatusEffects<BerserkStatusInstance>(StatusEffectType::Berserk)) effect->NumberOfHits++;
    // Both types use the same instance class and count their hits in the same way.
    for (const auto type : {StatusEffectType::CrushedDefense, StatusEffectType::ThickSkin}) {
        for (auto* effect : GetStatusEffects<CrushedDefenseStatusInstance>(type)) effect->NumberOfHits++;
    }
}

void CharacterInstance::ReactToDamage(int32_t damage, const SpecialActions& sideEffects) {
    using enum StatusEffectType;
    for (auto* effect : GetStatusEffects<ManaRecoveryOnHitStatusInstance>(ManaRecoveryOnHit)) {
        // Goes through AddMana, so bonuses, freezes and drains apply to this mana as to other
        // gains.
        sideEffects.Append(AddMana(effect->GetTotalManaRecovered(damage, MaxMana), _battleLogic));
    }
    for (auto* effect : GetStatusEffects<GrowingArmorRecoveryInstance>(GrowingArmorRecovery)) effect->StopArmorGrowth();
    for (auto* effect : GetStatusEffects<StoredDamageEffectOnLastTurnStatusInstance>(StoredDamageEffectOnLastTurn)) {
        effect->StoreDamage(damage);
    }
}

void CharacterInstance::AddDamageDone(CharacterInstance& defender) {
    // An enemy stands here once, however often he was hit in the turn.
    if (!GLH::ArrayContains(_enemiesDamagedOnCurrentTurn, &defender)) _enemiesDamagedOnCurrentTurn.push_back(&defender);
}

void CharacterInstance::ResetCurrentTurnDamage() {
    _currentTurnDamageReceived = 0;
    _enemiesDamagedOnCurrentTurn.clear();
}

// ---- death and revival ----

bool CharacterInstance::WillRevive() const {
    // Covers the status effect alone; IsGhost takes the talent into account as well.
    const auto* effect = GetFirstStatusEffect<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    return effect && effect->WillRevive();
}

int32_t CharacterInstance::TurnsToRevive() const {
    const auto* effect = GetFirstStatusEffect<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    // Zero can also mean that there is no such effect, so ask WillRevive first.
    return effect ? effect->TurnsToRevive : 0;
}

bool CharacterInstance::IsGhost() const {
    const auto* talent = GetTalentSkill<ResistDeathTalentSkillInstance>(TalentSkillType::ResistDeath);
    // The mark of the talent counts by itself, while the effect counts only once the character is
    // dead.
    return (talent && talent->ShouldRevive) || (!IsAlive() && WillRevive());
}

void CharacterInstance::ApplyOnDeathActionsIfNeeded(int32_t damage, bool wasAliveBeforeHit, BattleLogic& battleLogic,
                                                    const SpecialActions& sideEffects) {
    if (IsAlive() || !wasAliveBeforeHit) return;
    KillAllMinions(battleLogic, true, sideEffects);
    // A replacement gives his place back to the original hero only if he is not a ghost himself,
    // there is a list to record it in and the level allows revival.
    if (!IsGhost() && sideEffects && IsReplacement && !battleLogic.LevelHasNoHealOrRevive()) {
        if (SpecialAction record = battleLogic.ReturnOriginalCharacterIfNeeded(*this)) {
            sideEffects.Append(std::move(record));
        }
    }
    battleLogic.TryResistDeathIfNeeded(*this, damage, sideEffects, true);
}

bool CharacterInstance::ResistDeathIfNeeded(int32_t damage, BattleLogic& battleLogic, const SpecialActions& sideEffects,
                                            bool wasAliveBeforeHit) {
    // Foresees the hit for a plain damage number without changing anything. With 100 damage, 30
    // health of minions that are not fiends and 20 armour, 50 is left for health.
    const HitResult hit = ComputeDamage(std::max(0, damage - CurrentMinionsNonFiendsHealth()), 0, 0, false);
    return ResistDeathIfNeeded(hit, battleLogic, sideEffects, wasAliveBeforeHit);
}

bool CharacterInstance::ResistDeathIfNeeded(const HitResult& hitResult, BattleLogic& battleLogic,
                                            const SpecialActions& sideEffects, bool wasAliveBeforeHit) {
    auto* effect = GetFirstStatusEffect<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    // On a lethal hit a character with this effect relies on it alone, and the talent is not
    // asked.
    if (effect && hitResult.HealthDamage >= CurrentHealth) {
        // The revival is already settled, so a further hit does not decide it again.
        if (effect->WillRevive()) return false;
        effect->SetWillRevive(*this, battleLogic.Random);
        return effect->WillRevive();
    }
    auto* talent = GetTalentSkill<ResistDeathTalentSkillInstance>(TalentSkillType::ResistDeath);
    // The talent gets the hit as it is and judges for itself whether it was lethal.
    return talent && talent->OnLethalHit(hitResult, battleLogic, sideEffects, wasAliveBeforeHit);
}

void CharacterInstance::ReviveIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects) {
    auto* effect = GetFirstStatusEffect<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    if (effect && effect->ReviveIfNeeded(*this, battleLogic, sideEffects)) return;
    auto* talent = GetTalentSkill<ResistDeathTalentSkillInstance>(TalentSkillType::ResistDeath);
    // Asked only if the effect revived nobody, and only a revival by the talent sets the flag.
    if (talent && talent->ReviveIfNeeded(battleLogic, sideEffects)) WasReviveTalentActive = true;
}

SpecialAction CharacterInstance::Revive(int32_t healthPoints, BattleLogic& battleLogic) {
    // Where the level forbids revival the character stays as he is, and the record shows 0.
    const int32_t health = battleLogic.LevelHasNoHealOrRevive() ? 0 : healthPoints;
    const SpecialActions sideEffects;
    const bool wasAlive = IsAlive();
    RaiseHealth(health);
    if (!wasAlive) WelcomeBack(*this, battleLogic, sideEffects);
    // WelcomeBack does this by the house rules and returns early by the common ones, so the
    // passive effects are given back by one of the two paths and not by both.
    if (!battleLogic.HouseRules()) ReApplyRemovedPassiveStatusEffects(battleLogic, sideEffects);
    SpecialAction record = NewRecord(SpecialEffectType::Heal, health);
    record->SideEffects = sideEffects;
    return record;
}

// ---- healing ----

void CharacterInstance::RaiseHealth(int32_t healthPoints) {
    // Health below zero counts as zero, so the heal is not used up by the deficit. With 90 health,
    // a heal of 30 and a maximum of 100 the result is 100.
    CurrentHealth = std::min(CurrentMaxHealth, std::max(0, CurrentHealth) + healthPoints);
}

SpecialAction CharacterInstance::Heal(int32_t healthPoints, BattleLogic& battleLogic, const HealOptions& options) {
    const SpecialActions sideEffects;
    int32_t heal = healthPoints;
    if (!options.IgnoreModifiers) {
        // Modifiers come first, so thieves take their share of the heal as modified by its
        // receiver.
        heal = LetThievesSteal(AddedHealthPointsAfterHealModifiers(heal, battleLogic), sideEffects);
    }
    const size_t minions = Minions.size();
    if (!options.IgnoreFiends) HitActiveFiends(heal, sideEffects);
    // Fewer minions than before the fiends were hit means that effects bound to a condition may
    // have lost it.
    if (Minions.size() < minions) battleLogic.RemoveKeepConditionStatusEffectsIfNeeded(sideEffects);
    // A heal can bring back the dead, so the state before it decides whether he must be welcomed
    // back.
    const bool wasAlive = IsAlive();
    RaiseHealth(heal);
    if (!wasAlive) WelcomeBack(*this, battleLogic, sideEffects);
    // Shows the whole heal, with any part that went beyond the maximum.
    SpecialAction record = NewRecord(SpecialEffectType::Heal, heal);
    record->SideEffects = sideEffects;
    return record;
}

int32_t CharacterInstance::AddedHealthPointsAfterHealModifiers(int32_t healthPoints,
                                                               const BattleLogic& battleLogic) const {
    if (battleLogic.LevelHasNoHealOrRevive()) return 0;
    int32_t multiplier = BlessingMultiplierPerMil(BlessingType::HealingBonus);
    if (auto* bonus = GetFamilyBonus<IncreasedHealingFamilyBonusInstance>(FamilyBonusType::IncreasedHealing)) {
        // Bonuses add up by their distance from 1000: a blessing of 1100, a family bonus of 1200
        // and an effect of 900 give 1200.
        multiplier += bonus->HealingMultiplierPerMil() - 1000;
    }
    for (const auto type : {StatusEffectType::HealMultiplier, StatusEffectType::StackingHealingModifier}) {
        for (auto* effect : GetStatusEffects<NumberStatusInstance>(type)) {
            multiplier += effect->Number() - 1000;
        }
    }
    return std::max(
        0, static_cast<int32_t>(int64_t{multiplier} * healthPoints * (_healingBonusPerMil + 1000) / 1'000'000));
}

// Every HealSteal takes its share of the whole heal, and the last one alone decides what is left.
int32_t CharacterInstance::LetThievesSteal(int32_t healthPoints, const SpecialActions& sideEffects) {
    int32_t left = healthPoints;
    for (auto* effect : GetStatusEffects<HealStealStatusInstance>(StatusEffectType::HealSteal)) {
        // A dead caster neither gets a share nor reduces the heal.
        if (!effect->HasLivingCaster()) continue;
        left = effect->HealPointsToTarget(healthPoints);
        ApplyHealSteal(_battleLogic, *effect->Caster, effect->HealPointsToThief(healthPoints), sideEffects,
                       effect->Id());
    }
    // Thieving minions take nothing from the heal of a dead character, unlike the effects above.
    if (!IsAlive()) return left;
    for (CharacterInstance* opponent : _battleLogic.GetEnemies(*this)) {
        const int32_t share = opponent->IsAlive() ? opponent->GetMinionHealStealPowerPerMil() : 0;
        if (share == 0) continue;
        // Each opponent takes from what the one before him left: with 200 per mil each, two of
        // them take 20 and 16 from 100 and leave 64.
        const int32_t stolen = left * share / 1000;
        left = std::max(0, left - stolen);
        ApplyHealSteal(_battleLogic, *opponent, stolen, sideEffects, {});
    }
    return left;
}

void CharacterInstance::ApplyHealSteal(BattleLogic& battleLogic, CharacterInstance& thief,
                                       int32_t totalHealthAddedToThief, const SpecialActions& sideEffects,
                                       const std::string& statusEffectConfigId) {
    if (totalHealthAddedToThief < 1) return;
    // The thief's own modifiers apply, but LetThievesSteal is not called for him, so stolen
    // healing is not stolen again.
    int32_t heal = thief.AddedHealthPointsAfterHealModifiers(totalHealthAddedToThief, battleLogic);
    thief.HitActiveFiends(heal, sideEffects);
    thief.RaiseHealth(heal);
    auto& record = sideEffects.Add(battleLogic.GetNewSpecialActionIndex(), thief, SpecialEffectType::Heal, heal);
    record.StatusEffectConfigId = statusEffectConfigId;
    record.Source = this;
    // An empty id means a theft by minions. There is no status effect to name, so the notification
    // tells where the heal came from.
    if (statusEffectConfigId.empty()) record.AttackNotification = AttackNotificationType::HealSteal;
}

SpecialAction CharacterInstance::ReduceMaxHealth(BattleLogic&, int32_t reduction,
                                                 int32_t minimumReducedMaxHealthMultiplierPerMil) {
    // Nothing changes for these characters. A ghost gets the same notification as an ethereal one.
    if (IsTitan() || IsEthereal() || IsGhost()) {
        SpecialAction refusal = NewRecord();
        refusal->AttackNotification = IsTitan() ? AttackNotificationType::Resisted : AttackNotificationType::Ethereal;
        return refusal;
    }
    // The floor is a share of the full MaxHealth, so repeated reductions stop at the same point.
    // With 1000 and 600 per mil, a reduction of 200 from 700 ends at 600.
    const int64_t least = int64_t{MaxHealth} * minimumReducedMaxHealthMultiplierPerMil / 1000;
    CurrentMaxHealth = static_cast<int32_t>(std::max(int64_t{CurrentMaxHealth} - reduction, least));
    CurrentHealth = std::min(CurrentHealth, CurrentMaxHealth);
    return NewRecord(SpecialEffectType::ReduceMaxHealth, reduction);
}

// ---- armour ----

int32_t CharacterInstance::AddedArmorPointsAfterArmorModifiers(int32_t armorPoints,
                                                               const BattleLogic& battleLogic) const {
    if (battleLogic.LevelHasNoHealOrRevive()) return 0;
    int32_t armor = armorPoints + armorPoints / 1000;
    for (auto* effect : GetStatusEffects<NumberStatusInstance>(StatusEffectType::ArmorReceivedMultiplier)) {
        // These multipliers act on each other's result instead of adding up: two of 500 turn 100
        // armour into 50 and then 25. A negative number counts as zero.
        armor = armor * std::max(effect->Number(), 0) / 1000;
    }
    return armor;
}

SpecialAction CharacterInstance::AddArmor(int32_t armor, BattleLogic& battleLogic) {
    const int32_t added = AddedArmorPointsAfterArmorModifiers(armor, battleLogic);
    CurrentArmor = std::min(std::max(0, added + CurrentArmor), MaxArmor);
    // Shows the armour before the cap: 30 added to 90 of at most 100 is recorded as 30.
    return NewRecord(SpecialEffectType::Armor, 0, added);
}

SpecialAction CharacterInstance::HitArmor(int32_t armorDamage, BattleLogic&) {
    // Damage beyond the armour is dropped and does not reach health.
    const int32_t lost = std::min(armorDamage, CurrentArmor);
    CurrentArmor -= lost;
    return NewRecord(SpecialEffectType::Damage, 0, lost);
}

// ---- mana ----

SpecialAction CharacterInstance::AddMana(int32_t mana, BattleLogic&, bool applyToDeadCharacter) {
    // A fresh list for each original gain; the whole chain of drains that follows shares it.
    std::vector<const StatusEffectInstance*> usedDrains;
    return ChangeMana(mana, applyToDeadCharacter, nullptr, usedDrains);
}

// What a drain takes is a gain for its caster, which may be drained in turn. Each drain acts once for one original
// gain, or a ring of them would never end.
SpecialAction CharacterInstance::ChangeMana(int32_t mana, bool applyToDeadCharacter,
                                            const CharacterInstance* characterDrainedFrom,
                                            std::vector<const StatusEffectInstance*>& usedDrains) {
    SpecialAction record = NewRecord(SpecialEffectType::AddMana);
    if (!IsAlive() && !applyToDeadCharacter) return record;
    // Only gains are blocked; a loss of mana still goes through.
    if (mana > 0 && (HasStatusEffect(StatusEffectType::ManaFreeze) || IsEthereal())) return record;

    record->SideEffects = SpecialActions();
    // A loss stops at what he has: -50 with 30 mana becomes -30. Bonuses do not touch losses.
    int32_t change = std::max(mana, -CurrentMana);
    if (mana > 0) {
        change = mana + mana * ManaGainBonusPerMil() / 1000;
        for (auto* drain : GetStatusEffects<ManaDrainOnGainStatusInstance>(StatusEffectType::ManaDrainOnGain)) {
            // The second test keeps mana from going straight back to the one it was just drained
            // from.
            if (!drain->Caster || drain->Caster == characterDrainedFrom || GLH::ArrayContains(usedDrains, drain)) {
                continue;
            }
            // Marked before the call below, which uses the same list and could otherwise come back
            // to this drain.
            usedDrains.push_back(drain);
            // Each drain takes from what the last one left, rounded up: two of 250 per mil take 25
            // and then 19 from 100, leaving 56.
            const int32_t drained = MathUtils::IntegerCeilDivision(change * drain->ManaDrainPerMil(), 1000);
            // A dead caster gains nothing, yet the drained mana is still lost to this character.
            record->SideEffects.Append(drain->Caster->ChangeMana(drained, false, this, usedDrains));
            change -= drained;
        }
    }
    CurrentMana = std::max(0, std::min(MaxMana, change + CurrentMana));
    record->TargetManaAfterAttack = CurrentMana;
    // The change before the cap at MaxMana; the line above gives the mana he really ends with.
    record->ManaPoints = change;
    return record;
}

int32_t CharacterInstance::ManaGainBonusPerMil() const {
    using enum StatusEffectType;
    // A plain bonus counted from 0, so each multiplier gives up its 1000 before it is added. With
    // 50, a blessing of 1100 and an effect of 900 the sum is 50.
    int32_t bonus = _manaBonusPerMil + BlessingMultiplierPerMil(BlessingType::ManaGenerationMultiplier) - 1000;
    if (auto* family =
            GetFamilyBonus<ManaGenerationMultiplierFamilyBonusInstance>(FamilyBonusType::ManaGenerationMultiplier)) {
        bonus += family->ManaGenerationMultiplierPerMil() - 1000;
    }
    for (const auto type : {ManaGenerationModifier, StackingManaGenerationModifier}) {
        for (auto* effect : GetStatusEffects<NumberStatusInstance>(type)) {
            bonus += effect->Number() - 1000;
        }
    }
    for (auto* effect : GetStatusEffects<PassiveStacksStatusInstance>(PassiveManaGenerationModifier)) {
        bonus += effect->MultiplierPerMil() - 1000;
    }
    return bonus;
}

SpecialAction CharacterInstance::ConsumeMana(BattleLogic&) {
    CurrentMana = 0;
    // Records the full MaxMana as spent, whatever he held before.
    SpecialAction record = NewRecord(SpecialEffectType::None, 0, 0, -MaxMana);
    record->ResetManaAction = true;
    return record;
}

// The talent gets two draws, and the first is not shown.
bool CharacterInstance::ResistsManaDrain(BattleLogic&, const SpecialActions& specialActions, bool& resistedByTalent,
                                         bool manaDrainIsFromExistingStatusEffect) {
    resistedByTalent = false;
    // A drain that is already in place cannot be resisted any more.
    if (manaDrainIsFromExistingStatusEffect) return false;
    // Uses a throwaway list and leaves resistedByTalent false, so the caller learns that the drain
    // failed but not that the talent stopped it.
    if (ActivatesTalent(TalentSkillType::ResistDebuffsAndManaDrain, SpecialActions(), false)) return true;
    if (HasMinionThatCanResistManaDrain() || HasStatusEffect(StatusEffectType::ResistManaEffects)) return true;
    // Reached when nothing else resisted; this draw goes into the caller's list and sets the flag.
    resistedByTalent = ActivatesTalent(TalentSkillType::ResistDebuffsAndManaDrain, specialActions, false);
    return resistedByTalent;
}

}  // namespace morvik

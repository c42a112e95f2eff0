/*
 * Lets a character's family bonuses, talent, blessings and passive skills take part in the battle.
 * Some methods answer a question for the hit, heal and mana code, and where the bonus is absent
 * they give a neutral answer such as null, false, the unchanged damage or 1000 per mil. Others
 * act, and pass on the caller's list so that the effects are recorded there. Family bonuses rely
 * on member counts, so UpdateFamilyMembersCount has to run before they are used and again when the
 * team changes.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/blessings/blessings.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonuses.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/battle/skills/talents/talent_skill_instance.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"

namespace morvik {

// ---- families ----

int32_t CharacterInstance::GetFamilyMemberCount(std::string_view familyId) const {
    // Gives the count of the last UpdateFamilyMembersCount; a later change of the team does not
    // show here.
    return GLH::Lookup(_familyMembersCount, familyId);
}

// The dead count like the living, and two of the same hero count once.
void CharacterInstance::UpdateFamilyMembersCount(const CharacterList& teamMembers) {
    if (!HasFamily()) return;
    // Gathers the different hero ids of each family in one pass. The views point into the members'
    // own strings, so this map must not outlive the call.
    IndexedDictionary<std::string, std::vector<std::string_view>> idsByFamily;
    for (const CharacterInstance* member : teamMembers) {
        for (const std::string& family : member->Families()) {
            auto* ids = idsByFamily.TryGetValue(family);
            if (!ids) ids = &idsByFamily.Add(family, {});
            // Heroes A, A and B of one family give a count of 2.
            if (!GLH::ArrayContains(*ids, member->IdConfig())) ids->push_back(member->IdConfig());
        }
    }
    // Only families found in this team are written; one that has left it keeps its earlier count.
    for (const auto& [family, ids] : idsByFamily) _familyMembersCount.SetItem(family, static_cast<int32_t>(ids.size()));
    for (const auto& bonus : _familyBonuses) {
        if (const auto* ids = idsByFamily.TryGetValue(bonus->Family)) {
            bonus->FamilyMembers = static_cast<int32_t>(ids->size());
        }
    }
}

FamilyBonusInstance* CharacterInstance::FindFamilyBonus(FamilyBonusType type) const {
    for (const auto& bonus : _familyBonuses) {
        // The first bonus of the type wins. The pointer stays owned by the character.
        if (bonus->BonusType() == type) return bonus.get();
    }
    return nullptr;
}

void CharacterInstance::UpdateFamilyBonuses() {
    for (const auto& bonus : _familyBonuses) bonus->OnTurnUpdate();
}

void CharacterInstance::ApplyBattleOrWaveStartFamilyBonuses(BattleLogic& battleLogic, bool isNewWave,
                                                            const SpecialActions& specialActions) {
    if (!IsAlive()) return;
    for (const auto& bonus : _familyBonuses) {
        if (bonus->BonusType() != FamilyBonusType::ArmorOnBattleStart) continue;
        const auto& armor = *CheckedCast<ArmorOnBattleStartFamilyBonusInstance>(bonus.get());
        // At the start of the battle each such bonus applies, at a new wave only those that allow
        // it.
        if (isNewWave && !armor.ApplyOnNewWave()) continue;
        // The gain gets a list of its own, so that it hangs under the family bonus notification
        // instead of standing beside it.
        const SpecialActions gain;
        gain.Append(
            AddArmor(MathUtils::IntegerCeilDivision(armor.ArmorMultiplierPerMil() * MaxArmor, 1000), battleLogic));
        Notify(specialActions, AttackNotificationType::FamilyBonus).SideEffects = gain;
    }
}

void CharacterInstance::ApplyFamilyBonusStatusEffectsIfNeeded(BattleLogic& battleLogic,
                                                              const SpecialActions& specialActions) {
    if (auto* bonus = GetFamilyBonus<SpecialStatusEffectsFamilyBonusInstance>(FamilyBonusType::SpecialStatusEffects)) {
        bonus->Apply(*this, battleLogic, specialActions);
    }
}

// ---- talents ----

TalentSkillInstance* CharacterInstance::FindTalentSkill(TalentSkillType type) const {
    return TalentSkill->TalentSkillType() == type ? TalentSkill.get() : nullptr;
}

bool CharacterInstance::ActivatesTalent(TalentSkillType type, const SpecialActions& sideEffects, bool isMainTarget) {
    TalentSkillInstance* talent = GetTalentSkill(type);
    // Without a talent of this type the answer is false, so callers need no check of their own.
    return talent && talent->ActivateIfNeeded(_battleLogic, sideEffects, isMainTarget);
}

bool CharacterInstance::CanBypassDefensiveBuffs(BattleLogic&, const SpecialActions& sideEffects) {
    return ActivatesTalent(TalentSkillType::BypassDefensiveBuffs, sideEffects, false);
}

bool CharacterInstance::IsBypassDefensiveBuffsTalentActive(const CharacterInstance& target) {
    auto* talent = GetTalentSkill<BypassDefensiveBuffsTalentSkillInstance>(TalentSkillType::BypassDefensiveBuffs);
    // Asks about a bypass that is already active on this target and, unlike
    // CanBypassDefensiveBuffs, does not try to activate one.
    return talent && talent->IsActiveOnTarget(target);
}

void CharacterInstance::ApplyTalentsForDamageDone(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                                                  const SpecialActions& sideEffects) {
    if (TalentSkill) TalentSkill->OnDamageDone(battleLogic, target, damage, sideEffects);
}

int32_t CharacterInstance::ApplyDamageMultiplierPerTargetBuffIfNeeded(BattleLogic& battleLogic,
                                                                      CharacterInstance& target, int32_t damage,
                                                                      const SpecialActions& sideEffects) {
    return TalentSkill ? TalentSkill->ModifyDamage(battleLogic, target, damage, sideEffects) : damage;
}

void CharacterInstance::ApplyTalentsForCurrentTurnDamageReceived(BattleLogic& battleLogic,
                                                                 const SpecialActions& sideEffects) {
    // The sum is kept by Hit, so this must run before ResetCurrentTurnDamage sets it back to zero.
    if (TalentSkill && _currentTurnDamageReceived > 0) TalentSkill->OnDamaged(battleLogic, sideEffects);
}

// ---- blessings and passive skills ----

bool CharacterInstance::HasBlessings() const {
    // The list may hold empty places, so its size does not tell whether there is a blessing.
    return GLH::Any(Blessings, [](const auto& blessing) { return blessing != nullptr; });
}

int32_t CharacterInstance::BlessingMultiplierPerMil(BlessingType type) const {
    const auto* blessing = GetBlessing<MultiplierBlessingInstance>(type);
    // Meant for the six multiplier types, as the over-time instances have no such number. Without
    // the blessing 1000 leaves sums and products as they were.
    return blessing ? blessing->MultiplierPerMil : 1000;
}

void CharacterInstance::ApplyBlessingActions(const SpecialActions& specialActionInfos) {
    for (const auto& blessing : Blessings) {
        // There is no check for life here: the counters of the dead run on, and each blessing
        // decides for itself what a dead owner gets.
        if (blessing) blessing->Apply(specialActionInfos);
    }
}

void CharacterInstance::UpdateAndApplyEffectOverTimePassiveSkillsIfNeeded(const SpecialActions& specialActions) {
    for (const auto& skill : _passiveSkills) {
        // Other passive skills share this list and are passed over.
        if (auto* overTime = dynamic_cast<EffectOverTimePassiveSkillInstance*>(skill.get())) {
            overTime->UpdateTurnsAndApplyEffectIfNeeded(_battleLogic, specialActions);
        }
    }
}

}  // namespace morvik

/*
 * Builds the records that the rules hand to the screen, and manages the lists that hold them.
 * Misses and dodges go through one helper and so come out alike, as markers with index 0. The
 * AttackInfo constructor reads the live target, so a step's change must be applied before its
 * record is built if the record is to show it.
 */
#include "rules/battle/board/records/step_records.h"

#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"

namespace morvik {

namespace {

SpecialAction MissRecord(AttackNotificationType notification, CharacterInstance& target, CharacterInstance* source,
                         bool isDirectTarget, bool isMainTarget, const std::string& statusEffectId) {
    auto record = std::make_shared<SpecialActionInfo>(0, target, notification);
    record->Source = source;
    record->IsDirectTarget = isDirectTarget;
    record->IsMainTarget = isMainTarget;
    // The id goes into CustomAnimationId and not into StatusEffectConfigId, so
    // IsStatusEffectAction() stays false for a miss.
    record->CustomAnimationId = statusEffectId;
    return record;
}

}  // namespace

// Items() hands this out for None(), so begin() and end() still belong to one vector.
const std::vector<SpecialAction> SpecialActions::NoItems;

// The count is fixed before the loop, so appending a list to itself ends: two records become four.
// None() as the argument adds nothing.
void SpecialActions::Append(const SpecialActions& records) const {
    // By position: the two may be one list.
    for (size_t i = 0, count = records.size(); i < count; i++) Append(records.Items()[i]);
}

// Only the list is new. The records are shared, so a change to one shows in both lists. A copy of
// None() is an empty list that can be added to.
SpecialActions SpecialActions::Copy() const {
    SpecialActions copy;
    copy.Append(*this);
    return copy;
}

AttackInfo::AttackInfo(int32_t index, CharacterInstance& target, int32_t healthPoints, int32_t armorPoints,
                       int32_t manaPoints, AttackNotificationType notification)
    : Index(index),
      Target(&target),
      HealthPoints(healthPoints),
      ArmorPoints(armorPoints),
      ManaPoints(manaPoints),
      TargetHealthAfterAttack(target.CurrentHealth),
      TargetMaxHealthAfterAttack(target.CurrentMaxHealth),
      TargetArmorAfterAttack(target.CurrentArmor),
      TargetManaAfterAttack(target.CurrentMana),
      AttackNotification(notification) {
    for (const MinionInstance* minion : target.CurrentMinions()) {
        MinionInstanceIdToHealthsAfterAttack.SetItem(minion->InstanceId, minion->CurrentHealth);
    }
}

SpecialAction SpecialActionInfo::Missed(CharacterInstance& target, CharacterInstance* source, bool isDirectTarget,
                                        bool isMainTarget, const std::string& statusEffectId, bool isChainStrike) {
    SpecialAction record =
        MissRecord(AttackNotificationType::Missed, target, source, isDirectTarget, isMainTarget, statusEffectId);
    record->IsChainStrikeMiss = isChainStrike;
    return record;
}

SpecialAction SpecialActionInfo::Dodged(CharacterInstance& target, CharacterInstance* source, bool isDirectTarget,
                                        bool isMainTarget, const std::string& statusEffectId) {
    const bool isHidden = target.HasStatusEffect(StatusEffectType::Stealth);
    return MissRecord(isHidden ? AttackNotificationType::Stealth : AttackNotificationType::Dodged, target, source,
                      isDirectTarget, isMainTarget, statusEffectId);
}

PassiveSkillActionInfo::PassiveSkillActionInfo(int32_t index, const PassiveSkillInstance& skill)
    : SpecialActionInfo(index, Present(skill.Owner)),
      PassiveSkillId(skill.Id()),
      PassiveSkill(skill.PassiveSkillType()) {
    // AttackInfo leaves SideEffects as None(), which takes no records; a new list lets the skill's
    // steps be added once this record exists.
    SideEffects = SpecialActions();
}

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/support/integers.h"
#include "rules/battle/board/records/battle_enums.h"
#include "rules/battle/board/records/battle_types.h"
#include "rules/battle/board/records/element_type.h"

namespace morvik {

// What the rules tell the screen about each visible step. A record notes its target's health, armour and mana at the
// moment when it is built; the screen plays it later and shows those numbers, not the live character's.

class PassiveSkillInstance;
class SpecialActionInfo;
enum class PassiveSkillType : int32_t;

using SpecialAction = std::shared_ptr<SpecialActionInfo>;

// A list of step records, and a handle like a pointer: a copy is the same list, so a record that was given the list as
// its side effects also shows what is added later. Pass it as `const SpecialActions&`.
//
//     SpecialActions sideEffects;                                      // a new, empty list
//     auto& record = sideEffects.Add(battle.GetNewSpecialActionIndex(), target, SpecialEffectType::Heal, 50);
//     sideEffects.Add<KillTrapAction>(battle.GetNewSpecialActionIndex(), target, 20);
//     sideEffects.Append(target.Heal(...));
//
// None() is no list at all: it tests false and reads as empty, and adding to it is an error.
class SpecialActions {
public:
    SpecialActions() : _list(std::make_shared<std::vector<SpecialAction>>()) {}
    static SpecialActions None() { return SpecialActions(nullptr); }

    explicit operator bool() const { return _list != nullptr; }

    // Builds a record at the end of the list.
    template <class Record = SpecialActionInfo, class... Arguments>
    Record& Add(Arguments&&... arguments) const {
        auto record = std::make_shared<Record>(std::forward<Arguments>(arguments)...);
        Record& added = *record;
        Append(std::move(record));
        return added;
    }
    void Append(SpecialAction record) const { Present(_list).push_back(std::move(record)); }
    void Append(const SpecialActions& records) const;

    const std::vector<SpecialAction>& Items() const { return _list ? *_list : NoItems; }
    auto begin() const { return Items().begin(); }
    auto end() const { return Items().end(); }
    size_t size() const { return Items().size(); }
    bool empty() const { return Items().empty(); }
    const SpecialAction& operator[](size_t index) const { return At(Items(), static_cast<int64_t>(index)); }

    // A list of its own with the same records.
    SpecialActions Copy() const;

private:
    explicit SpecialActions(std::nullptr_t) {}

    static const std::vector<SpecialAction> NoItems;
    std::shared_ptr<std::vector<SpecialAction>> _list;
};

// The health and armour that one hit took.
struct HitResult {
    int32_t HealthDamage = 0;  // the minions' share included
    int32_t ArmorDamage = 0;

    static constexpr HitResult NoDamage() { return {}; }
};

// The effect of one step on one character.
class AttackInfo {
public:
    AttackInfo() = default;
    AttackInfo(int32_t index, CharacterInstance& target, int32_t healthPoints = 0, int32_t armorPoints = 0,
               int32_t manaPoints = 0, AttackNotificationType notification = AttackNotificationType::None);

    int32_t Index = 0;  // from the battle's step counter; 0 for misses and other markers
    CharacterInstance* Target = nullptr;
    CharacterInstance* Source = nullptr;  // only where the rule knows it

    // Taken or given.
    int32_t HealthPoints = 0;
    int32_t ArmorPoints = 0;
    int32_t ManaPoints = 0;

    int32_t TargetHealthAfterAttack = 0;
    int32_t TargetMaxHealthAfterAttack = 0;
    int32_t TargetArmorAfterAttack = 0;
    int32_t TargetManaAfterAttack = 0;
    IndexedDictionary<int32_t, int32_t> MinionInstanceIdToHealthsAfterAttack;

    AttackNotificationType AttackNotification = AttackNotificationType::None;
    SpecialActions SideEffects = SpecialActions::None();  // further steps that this one caused
    bool IsCritical = false;
    bool IsStrongElementAttack = false;
    bool IsWeakElementAttack = false;
};

// The normal attack of an enemy on a hero.
class EnemyAttackInfo : public AttackInfo {
public:
    EnemyAttackInfo(int32_t index, const EnemyInstance& attacker, CharacterInstance& target, int32_t damage,
                    int32_t armorDamage, bool isCritical, AttackNotificationType notification)
        : AttackInfo(index, target, damage, armorDamage, 0, notification), Attacker(&attacker) {
        IsCritical = isCritical;
    }

    const EnemyInstance* Attacker;
};

// One effect of a special, item, status effect, minion, talent, passive skill, level property or board event.
class SpecialActionInfo : public AttackInfo {
public:
    SpecialActionInfo() = default;
    SpecialActionInfo(int32_t index, CharacterInstance& target, SpecialEffectType effect = {}, int32_t healthPoints = 0,
                      int32_t armorPoints = 0, int32_t manaPoints = 0, bool isMainTarget = false)
        : AttackInfo(index, target, healthPoints, armorPoints, manaPoints),
          SpecialEffect(effect),
          IsMainTarget(isMainTarget),
          IsDirectTarget(effect != SpecialEffectType{}) {}
    // A marker that only shows a word on its target.
    SpecialActionInfo(int32_t index, CharacterInstance& target, AttackNotificationType notification)
        : AttackInfo(index, target, 0, 0, 0, notification) {}
    virtual ~SpecialActionInfo() = default;

    static SpecialAction Missed(CharacterInstance& target, CharacterInstance* source, bool isDirectTarget,
                                bool isMainTarget, const std::string& statusEffectId = {}, bool isChainStrike = false);
    // Says Stealth instead of Dodged on a target under stealth.
    static SpecialAction Dodged(CharacterInstance& target, CharacterInstance* source, bool isDirectTarget,
                                bool isMainTarget, const std::string& statusEffectId = {});

    bool IsStatusEffectAction() const { return !StatusEffectConfigId.empty() && SpecialEffect == SpecialEffectType{}; }

    SpecialEffectType SpecialEffect{};  // None for status effects, markers and misses

    std::vector<int32_t> StatusEffectsToRemove;  // keys in the target's table
    std::string StatusEffectConfigId;            // of the effect that the step applied
    int32_t StatusEffectKey = 0;

    std::string SummonedMinionId;
    int32_t MinionInstanceId = 0;
    int32_t MinionToReplace = 0;  // of a summon: the instance id of the minion that made room, -1 for none
    bool MinionFromBuff = false;

    bool TurnsToAttackChanged = false;
    bool IsMainTarget = false;
    bool IsDirectTarget = false;
    bool IsChainStrikeMiss = false;
    bool ExecuteAfterMainEffect = false;
    bool ApplyRemovedStatusEffectsSideEffects = false;
    bool ShouldAvoidEffectAnimation = false;
    bool ResetManaAction = false;  // a cast used up the caster's mana
    bool HighlightTalentAction = false;
    bool CursedAction = false;
    bool IsWeaponEffect = false;
    bool IsClearGhostAction = false;
    bool IsLevelPropertyEffect = false;
    DamageSourceType DamageSource = DamageSourceType::None;

    std::string CustomAnimationId;  // empty for the usual one
    std::string EffectTintOverride;
    ElementType EventSpecialElementType = ElementType::None;  // the colour that a code slot stands for
};

class KillMinionsActionInfo : public SpecialActionInfo {
public:
    KillMinionsActionInfo(int32_t index, CharacterInstance& target, std::vector<int32_t> killedMinions,
                          SpecialEffectType effect = {})
        : SpecialActionInfo(index, target, effect), KilledMinions(std::move(killedMinions)) {}

    std::vector<int32_t> KilledMinions;  // instance ids
};

// Damage that a minion took in place of its owner.
class KillTrapAction : public SpecialActionInfo {
public:
    KillTrapAction(int32_t index, CharacterInstance& target, int32_t healthPoints)
        : SpecialActionInfo(index, target, SpecialEffectType{}, healthPoints) {}
};

// A passive skill acts; what it does are the side effects.
class PassiveSkillActionInfo : public SpecialActionInfo {
public:
    PassiveSkillActionInfo(int32_t index, const PassiveSkillInstance& skill);

    std::string PassiveSkillId;
    PassiveSkillType PassiveSkill;
};

// A replaced character is back in its own form.
class ReturnOriginalCharacterInfo : public SpecialActionInfo {
public:
    ReturnOriginalCharacterInfo(int32_t index, CharacterInstance& target) : SpecialActionInfo(index, target) {}
};

class StagePropertyActionInfo : public SpecialActionInfo {
public:
    StagePropertyActionInfo(int32_t index, CharacterInstance& target, StagePropertyType stageProperty)
        : SpecialActionInfo(index, target), StageProperty(stageProperty) {}

    StagePropertyType StageProperty;
};

class StatusEffectWithMultipleTargetsSpecialActionInfo : public SpecialActionInfo {
public:
    StatusEffectWithMultipleTargetsSpecialActionInfo(int32_t index, CharacterInstance& target, SpecialEffectType effect,
                                                     std::vector<int32_t> affectedIndexes)
        : SpecialActionInfo(index, target, effect), AffectedCharactersIndex(std::move(affectedIndexes)) {}

    std::vector<int32_t> AffectedCharactersIndex;
};

// A status effect that has run out or was removed.
struct StatusEffectInfo {
    CharacterInstance* Target = nullptr;
    int32_t StatusEffectKey = 0;
};

}  // namespace morvik

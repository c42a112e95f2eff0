#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/collections/ordered_set.h"
#include "rules/battle/board/records/step_records.h"
#include "rules/battle/characters/attack_modifiers.h"
#include "rules/battle/characters/blessings/blessing_configuration.h"
#include "rules/battle/characters/status_effects/status_effect_instance.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/skills/special_types.h"

namespace morvik {

class BattleConfiguration;
class CharacterConfiguration;
class CharacterDefinition;
class CharacterSpecialConfiguration;
class FamilyBonusInstance;
class IRandom;
class LogicConfiguration;
class MinionInstance;
class PassiveSkillInstance;
class TalentSkillInstance;
struct CharacterStats;
struct SpecialDamage;
struct UseSpecialInfo;
enum class CharacterPropertyType : int32_t;
enum class CharacterStat : int32_t;
enum class FamilyBonusType : int32_t;
enum class HeroClassType : int32_t;
enum class MinionType : int32_t;
enum class TalentSkillType : int32_t;

using BlessingAmounts = IndexedDictionary<const BlessingConfiguration*, int32_t>;

// What a character is made from.
struct CharacterArguments {
    const LogicConfiguration& Config;
    BattleLogic& Battle;
    const CharacterSpecialConfiguration* SpecialConfig = nullptr;
    std::shared_ptr<const WeaponInstance> Weapon = {};  // a hero always has one
    int32_t Index = 0;
    int32_t BaseAttackMultiplier = 1000;
    bool IsReplacement = false;
    const BlessingAmounts* BlessingsToAmounts = nullptr;  // heroes only
};

struct HitOptions {
    int32_t ArmorDamageIncrementPerMil = 0;
    int32_t ArmorPiercingPerMil = 0;
    CharacterInstance* Attacker = nullptr;
    bool ShouldIgnoreArmor = false;
};

struct HealOptions {
    bool IgnoreModifiers = false;
    bool IgnoreFiends = false;
};

struct AttackQuery {
    bool AdjustedForPvp = false;
    bool IsStrongElementAttack = false;
    bool IgnoreNerfAdjustments = false;
    ElementType EnemyElement = ElementType::None;
};

struct DefenseQuery {
    bool BypassDefensiveBuffs = false;
    bool SpecialAttack = false;
    bool AdjustedForPvp = false;
    ElementType AttackElement = ElementType::None;
    bool IgnoreNerfAdjustments = false;
};

struct SpecialEffectOptions {
    bool IsMainTarget = false;
    TargetType TypeOfTarget = TargetType::Single;
    bool IsIndirectEffect = false;
    bool IsPropertyEffect = false;
    std::optional<int32_t> ArmorPowerMultiplierPerMil = {};  // absent: the special's own armour damage
};

struct AddStatusEffectOptions {
    bool IsMainTarget = false;
    CharacterInstance* Caster = nullptr;
    bool IsWeaponEffect = false;
    bool IsReflected = false;
    bool CanBypassDefensiveBuffs = false;
    bool IsLevelProperty = false;
};

struct SpecialStatusEffectOptions {
    bool IsMainTarget = false;
    bool TargetHadArmor = false;
    bool IsReflected = false;
};

struct StatusDamageOptions {
    int32_t ArmorDamageIncrementPerMil = 0;
    bool ShouldAvoidDamageModifier = false;
    bool IsItemEffect = false;
    std::string_view StatusEffectId = {};
};

// One fighter of one battle: a HeroInstance or an EnemyInstance. The battle and its configuration outlive it.
//
// Health, armour and mana change through the operations below, which answer or append the step records of what they
// did. Every status effect and minion that a character was ever given lives as long as the character, so plain
// pointers to them stay good after a removal. Const methods change nothing and draw nothing.
class CharacterInstance {
public:
    CharacterInstance(const CharacterInstance&) = delete;
    virtual ~CharacterInstance();

    const std::shared_ptr<const CharacterConfiguration> BaseConfiguration;
    const std::shared_ptr<const CharacterDefinition> BaseDefinition;

    int32_t Index = 0;           // a hero's team slot, an enemy's slot in its wave
    bool IsReplacement = false;  // it stands in for another character

    int32_t CurrentHealth = 0;
    int32_t MaxHealth = 0;          // at the battle's start; the base of heals and revivals per mil
    int32_t CurrentMaxHealth = 0;   // where healing stops
    int32_t BattleMaxHealth = 0;    // carried from one hex-map battle to the next
    int32_t OriginalMaxHealth = 0;  // before blessings
    int32_t TalentHealthBonus = 0;
    int32_t WeaponHealthBonus = 0;
    int32_t CurrentArmor = 0;
    int32_t MaxArmor = 0;
    int32_t CurrentMana = 0;
    int32_t MaxMana = 0;
    int32_t BaseAttack = 0;
    int32_t Attack = 0;
    int32_t BaseDefense = 0;
    int32_t Defense = 0;

    bool WasAlive = false;
    bool WasReviveTalentActive = false;
    bool IsApplyingEffects = false;

    std::shared_ptr<CharacterSpecialInstance> Special;  // the root special, or none
    std::vector<std::shared_ptr<CharacterSpecialInstance>> RandomSpecialInstances;
    std::shared_ptr<TalentSkillInstance> TalentSkill;  // none without a class
    std::array<std::shared_ptr<BlessingInstance>, BlessingConfiguration::BlessingTypes> Blessings;  // by type
    std::vector<MinionInstance*> Minions;  // the newest first; dead ones may be among them

    // ---- who it is ----

    bool IsEnemy() const { return _isEnemy; }
    bool IsHero() const;  // by its configuration: also a hero of an opponent
    virtual bool IsBoss() const { return false; }
    virtual bool IsTitan() const { return false; }
    const std::string& IdConfig() const;
    ElementType Element() const { return _element; }
    HeroClassType HeroClass() const;
    CharacterPropertyType CharacterProperty() const;
    int32_t Level() const;
    int32_t SpecialLevel() const;
    int32_t Ascension() const;
    int32_t Rarity() const;
    int32_t OriginalMaxMana() const;
    int32_t ManaBonusPerMil() const { return _manaBonusPerMil; }
    bool TalentsActive() const;
    const OrderedSet<int32_t>& UnlockedTalentNodes() const;
    bool IsCostume() const;
    bool HasCostumeBonus() const { return GetCostumeBonusLevel() > 0; }
    int32_t GetCostumeBonusLevel() const;
    std::string CostumeBonusesId() const;  // these two are empty for none
    std::string MaxLevelCostumeBonusId() const;
    const WeaponInstance* Weapon() const { return _weapon.get(); }
    int32_t GetWeaponStatValuePerMil(CharacterStat stat) const;  // 0 without a weapon
    virtual bool IsNear(const CharacterInstance& target) const = 0;
    std::string ToString() const;

    bool IsAlive() const { return CurrentHealth > 0; }
    int32_t HealthPerMil() const;  // of MaxHealth
    bool IsGhost() const;          // fallen, and about to rise again
    bool IsEthereal() const { return HasStatusEffect(StatusEffectType::Ethereal); }
    bool WillRevive() const;
    int32_t TurnsToRevive() const;
    bool IsPossibleTarget(SpecialEffectType specialEffectType, bool hasOnlyMainEffect, bool allowGhosts) const;

    // ---- for the set-up of a battle ----

    void SetCurrentHealth(int32_t health);
    void SetCurrentMana(int32_t mana);
    void SetMaxHealth(int32_t health);  // not below CurrentMaxHealth; the maximum armour follows
    void SetBattleMaxHealth(int32_t health);
    void ApplyAttackAndDefenseMultipliers(int32_t attackMultiplierPerMil, int32_t defenseMultiplierPerMil);
    void RememberIfAlive() { WasAlive = IsAlive(); }

    // ---- fighting values as they are now ----

    // Before any modifier.
    virtual int32_t GetAttack(bool specialAttack, bool adjustedForPvp) const = 0;
    virtual int32_t GetDefense(bool adjustedForPvp) const = 0;

    AttackModifiers GetCurrentBaseAttackModifiers(bool isNormalDamage, const AttackQuery& query) const;
    // These three are at least 1.
    int32_t CurrentAttackPowerForNormalAttacks(const AttackQuery& query) const;
    int32_t CurrentAttackPowerForSpecial(int32_t specialPowerMultiplierPerMil, const AttackQuery& query,
                                         int32_t specialAttackIncrementPerMil = 0,
                                         int32_t specialAttackDecrementPerMil = 0) const;
    int32_t CurrentDefense(const DefenseQuery& query) const;
    // Softens a weakening as it nears the configured minimum.
    static int32_t AdjustedNerfMultiplierPerMil(int32_t nerfMultiplierPerMil, const BattleConfiguration& config);

    // Not limited to 0..1000.
    int32_t CurrentAccuracyPerMil() const;
    int32_t CurrentDodgePerMil() const;
    int32_t DodgePerMilForSpecials() const;
    int32_t CurrentCriticalChancePerMil() const;
    int32_t CurrentArmorBonusDamagePerMil() const { return _baseArmorBonusDamagePerMil; }
    int32_t CurrentArmorPiercingPerMil() const;
    int32_t CurrentArmorTalentPiercingBonusPerMil() const;

    // ---- health, armour and mana ----

    // Minions take it first, then armour, then health. `sideEffects` may be None().
    virtual HitResult Hit(BattleLogic& battleLogic, int32_t damage, const SpecialActions& sideEffects,
                          const HitOptions& options = {});
    HitResult ComputeDamage(int32_t damage, int32_t armorDamageIncrementPerMil, int32_t armorPiercingPerMil,
                            bool ignoreArmor) const;

    virtual SpecialAction Heal(int32_t healthPoints, BattleLogic& battleLogic, const HealOptions& options = {});
    int32_t AddedHealthPointsAfterHealModifiers(int32_t healthPoints, const BattleLogic& battleLogic) const;
    void ApplyHealSteal(BattleLogic& battleLogic, CharacterInstance& thief, int32_t totalHealthAddedToThief,
                        const SpecialActions& sideEffects, const std::string& statusEffectConfigId);
    SpecialAction ReduceMaxHealth(BattleLogic& battleLogic, int32_t reduction,
                                  int32_t minimumReducedMaxHealthMultiplierPerMil);

    int32_t AddedArmorPointsAfterArmorModifiers(int32_t armorPoints, const BattleLogic& battleLogic) const;
    SpecialAction AddArmor(int32_t armor, BattleLogic& battleLogic);
    SpecialAction HitArmor(int32_t armorDamage, BattleLogic& battleLogic);

    // A negative amount drains.
    SpecialAction AddMana(int32_t mana, BattleLogic& battleLogic, bool applyToDeadCharacter = false);
    SpecialAction ConsumeMana(BattleLogic& battleLogic);
    bool ResistsManaDrain(BattleLogic& battleLogic, const SpecialActions& specialActions, bool& resistedByTalent,
                          bool manaDrainIsFromExistingStatusEffect = false);

    void AddDamageDone(CharacterInstance& defender);
    void ResetCurrentTurnDamage();

    // ---- death and revival ----

    void ApplyOnDeathActionsIfNeeded(int32_t damage, bool wasAliveBeforeHit, BattleLogic& battleLogic,
                                     const SpecialActions& sideEffects);
    // True when a revival is armed now.
    bool ResistDeathIfNeeded(int32_t damage, BattleLogic& battleLogic, const SpecialActions& sideEffects,
                             bool wasAliveBeforeHit);
    bool ResistDeathIfNeeded(const HitResult& hitResult, BattleLogic& battleLogic, const SpecialActions& sideEffects,
                             bool wasAliveBeforeHit);
    void ReviveIfNeeded(BattleLogic& battleLogic, const SpecialActions& sideEffects);
    virtual SpecialAction Revive(int32_t healthPoints, BattleLogic& battleLogic);

    // ---- minions ----

    MinionInstance& AddMinion(std::shared_ptr<MinionInstance> minion);  // at the front of Minions
    const std::vector<MinionInstance*>& CurrentMinions() const { return Minions; }
    std::vector<MinionInstance*> GetMinionsOfType(std::initializer_list<MinionType> types = {}) const;  // none: all
    // These count the living only.
    int32_t AliveMinions() const;
    int32_t CurrentMinionsHealth() const;
    int32_t CurrentFiendsHealth() const;
    int32_t CurrentMinionsNonFiendsHealth() const { return CurrentMinionsHealth() - CurrentFiendsHealth(); }
    bool HasMinionOfType(MinionType type) const;
    bool HasMinionThatCanResistManaDrain() const;
    int32_t GetMinionHealStealPowerPerMil() const;
    MinionInstance* GetMinionInstanceWithInstanceId(int32_t instanceId) const;

    // The fiends eat what they can of a heal.
    void HitActiveFiends(int32_t& damage, const SpecialActions& specialActions);
    // These two answer the instance ids of the killed, who stay in Minions.
    std::vector<int32_t> KillAllMinions(BattleLogic& battleLogic, bool shouldKillFiends,
                                        const SpecialActions& sideEffects);
    std::vector<int32_t> KillAllFiends(BattleLogic& battleLogic, const SpecialActions& sideEffects);
    void HandleMinionDeathIfNeeded(const SpecialActions& specialActions, MinionInstance& minionInstance);
    void ApplyOnMinionDeathActionsIfNeeded(const SpecialActions& specialActions, MinionInstance& minionInstance);

    // ---- specials ----

    bool HasSpecialPower() const { return Special != nullptr; }
    bool CanUseSpecial() const;
    bool HasRandomSpecial() const { return !RandomSpecialInstances.empty(); }
    // What it would cast now, or none. A possessed character casts the mindless attack, also as its root special.
    CharacterSpecialInstance* GetSpecial(bool rootSpecial = false) const;
    const CharacterSpecialInstance* GetCurrentSpecial(bool rootSpecial = false) const {
        return GetSpecial(rootSpecial);
    }
    // After a cast: draws the next random special, moves a rotating one on.
    void ResetCustomSpecialsIfNeeded(IRandom& random, bool init);
    std::shared_ptr<CharacterSpecialInstance> GetFamilySpecial(const std::string& family,
                                                               const BattleConfiguration& battleConfig) const;

    // The direct effects and the mana part of the cast on one target.
    SpecialActions CastSpecial(UseSpecialInfo& useSpecialInfo, CharacterInstance& target, bool isMainTarget,
                               BattleLogic& battleLogic);
    // Healing, damage, revival or armour; any other type does nothing.
    HitResult ApplySpecialEffect(UseSpecialInfo& useSpecialInfo, SpecialEffectType effectType,
                                 int32_t powerMultiplierPerMil, CharacterInstance& target,
                                 const SpecialActions& sideEffects, BattleLogic& battleLogic,
                                 AttackNotificationType& attackNotification, const SpecialEffectOptions& options);
    HitResult ApplyDamageFromSpecial(CharacterInstance& target, UseSpecialInfo& useSpecialInfo,
                                     int32_t specialPowerMultiplierPerMil, const SpecialActions& sideEffects,
                                     BattleLogic& battleLogic, AttackNotificationType& attackNotification,
                                     const SpecialEffectOptions& options);
    // None when there is nothing to show.
    SpecialAction ApplySpecialActionManaAddition(BattleLogic& battleLogic, int32_t actionIndex,
                                                 CharacterInstance& target, bool absorbMana,
                                                 bool distributeAbsorbedMana, bool isMainTarget,
                                                 int32_t manaIncrementPerMil);

    bool CanApplySpecialSupportAttack() const;
    int32_t GetSpecialSupportChancePerMil() const;
    std::string GetSpecialSupportCustomAnimationId() const;  // empty for none

    // ---- families, talents, blessings and passive skills ----

    bool HasFamily() const { return !Families().empty(); }
    std::span<const std::string> Families() const { return _families; }
    // Every family on its side, not only its own.
    int32_t GetFamilyMemberCount(std::string_view familyId) const;
    void UpdateFamilyMembersCount(const CharacterList& teamMembers);
    template <class T>
    void UpdateFamilyMembersCount(const std::vector<T*>& teamMembers) {
        if (HasFamily()) UpdateFamilyMembersCount(CharacterList(teamMembers.begin(), teamMembers.end()));
    }
    int32_t FamilyBonusCount() const { return static_cast<int32_t>(_familyBonuses.size()); }
    const FamilyBonusInstance& GetFamilyBonus(int32_t index) const { return *At(_familyBonuses, index); }
    // The first of that type, or none.
    template <class T = FamilyBonusInstance>
    T* GetFamilyBonus(FamilyBonusType type) const {
        return _familyBonuses.empty() ? nullptr : CheckedCast<T>(FindFamilyBonus(type));
    }
    void UpdateFamilyBonuses();
    void ApplyBattleOrWaveStartFamilyBonuses(BattleLogic& battleLogic, bool isNewWave,
                                             const SpecialActions& specialActions);
    void ApplyFamilyBonusStatusEffectsIfNeeded(BattleLogic& battleLogic, const SpecialActions& specialActions);

    // None unless its talent is of that type.
    template <class T = TalentSkillInstance>
    T* GetTalentSkill(TalentSkillType type) const {
        return TalentSkill ? CheckedCast<T>(FindTalentSkill(type)) : nullptr;
    }
    // Once for each attack, and then for each of its targets. Both may draw.
    bool CanBypassDefensiveBuffs(BattleLogic& battleLogic, const SpecialActions& sideEffects);
    bool IsBypassDefensiveBuffsTalentActive(const CharacterInstance& target);
    void ApplyTalentsForDamageDone(BattleLogic& battleLogic, CharacterInstance& target, int32_t damage,
                                   const SpecialActions& sideEffects);
    int32_t ApplyDamageMultiplierPerTargetBuffIfNeeded(BattleLogic& battleLogic, CharacterInstance& target,
                                                       int32_t damage, const SpecialActions& sideEffects);
    void ApplyTalentsForCurrentTurnDamageReceived(BattleLogic& battleLogic, const SpecialActions& sideEffects);

    bool HasBlessings() const;
    template <class T = BlessingInstance>
    T* GetBlessing(BlessingType type) const {
        return CheckedCast<T>(At(Blessings, static_cast<int32_t>(type)).get());
    }
    int32_t BlessingMultiplierPerMil(BlessingType type) const;  // of a lasting kind; 1000 without it
    void ApplyBlessingActions(const SpecialActions& specialActionInfos);

    const std::vector<std::shared_ptr<PassiveSkillInstance>>& PassiveSkills() const { return _passiveSkills; }
    void UpdateAndApplyEffectOverTimePassiveSkillsIfNeeded(const SpecialActions& specialActions);

    // ---- status effects: looking ----

    // In the order in which they were added. Take a copy to walk them while rules act.
    const std::vector<StatusEffectInstance*>& GetStatusEffects() const { return _currentStatusEffects; }
    template <class T = StatusEffectInstance>
    std::vector<T*> GetStatusEffects(StatusEffectType type) const {
        std::vector<T*> found;
        for (StatusEffectInstance* effect : _currentStatusEffects) {
            if (effect->StatusEffect() == type) found.push_back(CheckedCast<T>(effect));
        }
        return found;
    }
    // The first that is not passive, failing that the last passive one, or none.
    template <class T = StatusEffectInstance>
    T* GetFirstStatusEffect(StatusEffectType type) const {
        return _currentStatusEffects.empty() ? nullptr : CheckedCast<T>(FindStatusEffect(type));
    }
    bool HasStatusEffect(StatusEffectType type) const { return GetFirstStatusEffect(type) != nullptr; }
    bool HasStatusEffectKey(int32_t key) const { return GetStatusEffectInterface(key) != nullptr; }
    const StatusEffectInstance* GetStatusEffectInterface(int32_t statusEffectKey) const;
    StatusEffectInstance* GetNonOverridableStatusEffect(StatusEffectType type) const;
    std::vector<StatusEffectInstance*> GetPassiveStatusEffects() const;  // the visible ones
    bool HasTaunt() const { return HasStatusEffect(StatusEffectType::Taunt); }
    bool HasBleedStatusEffect() const;
    bool HasBuffs() const;
    bool HasDebuffs(bool shouldCheckRemovedOnDead = false) const;
    // Passive buffs of its family and its weapon never count.
    int32_t GetBuffsCount(bool countPassives) const;
    int32_t GetDebuffsCount() const;
    bool IsNextReviveStatusEffect(std::string_view reviveStatusEffectId) const;

    // ---- status effects: adding ----

    // The one way in. Reports the addition or, mostly, the refusal.
    void AddStatusEffect(std::shared_ptr<StatusEffectInstance> newStatusEffect, BattleLogic& battleLogic,
                         const SpecialActions& specialActions, const AddStatusEffectOptions& options = {});
    // Mana effects need mana, possession needs a special.
    bool CanApply(const StatusEffectConfiguration& statusEffectConfig) const;
    // Called on the caster, or on the one who reflects the special.
    void AddSpecialStatusEffect(UseSpecialInfo& useSpecialInfo, const std::string& statusEffectId,
                                CharacterInstance& target, BattleLogic& battleLogic,
                                const SpecialActions& specialActions, const SpecialStatusEffectOptions& options = {});
    void AddSpecialStatusEffect(UseSpecialInfo& useSpecialInfo, const StatusEffectDefinition& statusEffectDefinition,
                                const StatusEffectConfiguration& statusEffectConfiguration, CharacterInstance& target,
                                BattleLogic& battleLogic, const SpecialActions& specialActions,
                                const SpecialStatusEffectOptions& options = {});
    void AddDelayedAction(const CharacterSpecialInstance& special, const std::string& statusEffectId,
                          const CharacterList& targets, BattleLogic& battleLogic, const SpecialActions& specialActions);
    // True when its family bonus keeps a debuff off: a special's goes back after the cast, a minion's is only blocked.
    bool ReturnStatusEffectToCasterIfNeeded(UseSpecialInfo& useSpecialInfo, const StatusEffectInstance& statusEffect,
                                            CharacterInstance& returnTarget, BattleLogic& battleLogic);
    bool ReturnStatusEffectToCasterIfNeeded(const StatusEffectInstance& statusEffect, CharacterInstance& returnTarget,
                                            BattleLogic& battleLogic, const SpecialActions& sideEffects);
    void ReApplyRemovedPassiveStatusEffects(BattleLogic& battleLogic, const SpecialActions& specialActionInfos);

    // ---- status effects: turns and removal ----

    void ApplyStatusEffectActions(const SpecialActions& actionsByStatusEffects, BattleLogic& battleLogic);
    void UpdateStatusEffects(std::vector<StatusEffectInfo>& statusEffectsToRemove, bool updateEffectsCastedByAllies,
                             BattleLogic& battleLogic, const SpecialActions& sideEffects);
    // True when it bears an effect whose duration may be changed.
    bool ModifyBuffsDuration(bool applyToBuffs, int32_t turns);
    // The damage that a status effect does to this character.
    SpecialAction ApplyInvulnerabilitiesAndDamageFromStatusEffect(BattleLogic& battleLogic, int32_t healthDamage,
                                                                  const StatusDamageOptions& options = {});

    void RemoveStatusEffect(int32_t key, BattleLogic& battleLogic, const StatusEffectInstance* newStatusEffect,
                            const SpecialActions& sideEffects);
    // These three answer the removed keys. An ethereal character loses nothing.
    std::vector<int32_t> RemoveStatusEffects(BuffRemovalType buffRemovalType, BattleLogic& battleLogic,
                                             const SpecialActions& sideEffects, bool onDeath = false,
                                             StatusEffectType specificStatusEffect = StatusEffectType::None);
    std::vector<int32_t> RemoveStatusEffectsOfTypes(BuffRemovalType buffRemovalType, BattleLogic& battleLogic,
                                                    std::span<const StatusEffectType> statusEffectTypes,
                                                    const SpecialActions& sideEffects);
    std::vector<int32_t> RemoveAllStatusEffects(BattleLogic& battleLogic, const SpecialActions& sideEffects,
                                                bool onDeath) {
        return RemoveStatusEffects(BuffRemovalType::All, battleLogic, sideEffects, onDeath);
    }
    // None when nothing was removed.
    SpecialAction RemoveBuff(BattleLogic& battleLogic, BuffRemovalType buffType);
    void RemoveKeepConditionStatusEffectsIfNeeded(BattleLogic& battleLogic, const SpecialActions& specialActions,
                                                  std::vector<StatusEffectInfo>& statusEffectsToRemoveInfos);

protected:
    CharacterInstance(bool isEnemy, std::shared_ptr<const CharacterConfiguration> characterConfig,
                      std::shared_ptr<const CharacterDefinition> definition, const CharacterArguments& arguments);
    // The rest of the construction, which asks virtual methods: the final class calls it first in its constructor.
    void Init(const CharacterArguments& arguments);

private:
    void InitializeTalentAndFamilyBonuses(const CharacterStats& stats);
    void InitializeBlessings(const BlessingAmounts* blessingsToAmounts);
    void InitializeHealthManaAndArmor(const CharacterStats& stats);
    void InitializeAttackDefenseAndRates(const CharacterStats& stats, int32_t baseAttackMultiplier);
    void InitializeSpecials(const CharacterSpecialConfiguration& specialConfig);
    void AddFamilyStatusEffects();

    FamilyBonusInstance* FindFamilyBonus(FamilyBonusType type) const;
    TalentSkillInstance* FindTalentSkill(TalentSkillType type) const;
    StatusEffectInstance* FindStatusEffect(StatusEffectType type) const;
    bool ActivatesTalent(TalentSkillType type, const SpecialActions& sideEffects, bool isMainTarget);

    int32_t LetMinionsAbsorb(int32_t damage, const SpecialActions& sideEffects);
    void HitMinion(MinionInstance& minion, int32_t& damage, const SpecialActions& sideEffects);
    void CountHit();
    void ReactToDamage(int32_t damage, const SpecialActions& sideEffects);
    int32_t LetThievesSteal(int32_t healthPoints, const SpecialActions& sideEffects);
    void RaiseHealth(int32_t healthPoints);
    int32_t ManaGainBonusPerMil() const;
    SpecialAction ChangeMana(int32_t mana, bool applyToDeadCharacter, const CharacterInstance* characterDrainedFrom,
                             std::vector<const StatusEffectInstance*>& usedDrains);
    std::vector<int32_t> KillMinions(bool allies, bool fiends, const SpecialActions& sideEffects);

    bool EvadesSpecialDamage(const CharacterSpecialInstance& special, const SpecialActions& sideEffects,
                             const SpecialEffectOptions& options);
    int32_t SpecialAttackPower(const SpecialDamage& terms, const AttackQuery& query) const;
    void AbsorbSpecialDamage(const CharacterSpecialInstance& special, int32_t damage,
                             const SpecialActions& sideEffects);
    bool ResistsSpecialManaDrain(CharacterInstance& caster, const SpecialActions& sideEffects, bool isMainTarget);
    void AbsorbMana(int32_t mana, bool distribute, const SpecialActions& sideEffects);

    void AddKeptStatusEffect(StatusEffectInstance& newStatusEffect, const SpecialActions& specialActions,
                             const AddStatusEffectOptions& options);
    bool CanAddStatusEffect(StatusEffectInstance& statusEffect, const SpecialActions& specialActions,
                            const AddStatusEffectOptions& options);
    bool ReflectsDebuff(StatusEffectInstance& debuff, const SpecialActions& specialActions,
                        const AddStatusEffectOptions& options);
    bool KeepsOffDebuff(StatusEffectInstance& debuff, const SpecialActions& specialActions,
                        const AddStatusEffectOptions& options);
    bool ResistsDebuff(const StatusEffectInstance& debuff, bool bypassing, const SpecialActions& specialActions,
                       bool isMainTarget);
    bool HasStrongerStatusEffect(const StatusEffectInstance& statusEffect, const SpecialActions& specialActions);
    const StatusEffectInstance* StrongerEffectOfSameCaster(const StatusEffectInstance& newcomer) const;
    std::vector<int32_t> MakeRoomFor(StatusEffectInstance& newStatusEffect, const SpecialActions& sideEffects);
    int32_t GetNewStatusEffectKey() { return ++_statusEffectKey; }
    void BurstExistingBleeds(StatusEffectInstance& haemorrhage, const SpecialActions& specialActions,
                             bool isMainTarget);
    void PassStatusDamageToReceiver(int32_t healthDamage, AttackNotificationType notification,
                                    const SpecialActions& sideEffects);

    // Appends a record that only shows a word on this character.
    SpecialActionInfo& Notify(const SpecialActions& actions, AttackNotificationType notification,
                              bool isMainTarget = false);
    // A record about this character with the battle's next index.
    SpecialAction NewRecord(SpecialEffectType effect = SpecialEffectType::None, int32_t healthPoints = 0,
                            int32_t armorPoints = 0, int32_t manaPoints = 0);

    BattleLogic& _battleLogic;
    const LogicConfiguration& _config;
    const BattleConfiguration& _battleConfig;
    const bool _isEnemy;
    const ElementType _element;
    const std::shared_ptr<const WeaponInstance> _weapon;
    std::span<const std::string> _families;

    int32_t _baseAccuracyPerMil = 0;
    int32_t _baseDodgePerMil = 0;
    int32_t _baseCriticalChancePerMil = 0;
    int32_t _baseArmorBonusDamagePerMil = 0;
    int32_t _baseArmorPiercingPerMil = 0;
    int32_t _baseResistancePerMil = 0;
    int32_t _healingBonusPerMil = 0;
    int32_t _manaBonusPerMil = 0;

    int32_t _currentTurnDamageReceived = 0;
    CharacterList _enemiesDamagedOnCurrentTurn;

    std::shared_ptr<CharacterSpecialInstance> _mindlessAttackSpecial;
    CharacterSpecialInstance* _nextRandomSpecial = nullptr;

    IndexedDictionary<std::string, int32_t> _familyMembersCount;
    std::vector<std::shared_ptr<FamilyBonusInstance>> _familyBonuses;
    std::vector<std::string> _familyPassiveEffects;
    std::vector<std::shared_ptr<PassiveSkillInstance>> _passiveSkills;

    std::vector<StatusEffectInstance*> _currentStatusEffects;
    std::vector<StatusEffectInstance*> _removedPassiveStatusEffects;  // come back with a revival
    std::vector<StatusEffectInstance*> _removedStatusEffectsOnDead;
    int32_t _statusEffectKey = 0;

    std::vector<std::shared_ptr<StatusEffectInstance>> _keptStatusEffects;
    std::vector<std::shared_ptr<MinionInstance>> _keptMinions;
};

}  // namespace morvik

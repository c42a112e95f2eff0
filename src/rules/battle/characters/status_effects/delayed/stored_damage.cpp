/*
 * Lets the bearer of a status effect hit other characters as if with a special, with a power that
 * either grows with stored damage or stays the same in each turn. The battle supplies the targets
 * by side and reach; each is tested for taunt and miss, and only then is it hit and the result
 * entered in the action list. The two stores share the power formula and the release loop. They
 * differ in where the stored damage comes from and in the moment of release: one when it is
 * removed with no turns left, the other on a countdown that starts over.
 */
#include "rules/battle/characters/status_effects/delayed/stored_damage.h"

#include <algorithm>
#include <utility>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"

namespace morvik {

MODEL_MEMBERS(StoredDamageEffectStatusConfiguration) = {
    MEMBER(EffectTargetType),
    MEMBER(SideAffected),
    MEMBER(BasePowerMultiplierPerMil),
    MEMBER(BasePowerMultiplierPerLevelPerMil),
    MEMBER(MaxPowerMultiplierPerMil),
    MEMBER(MaxPowerMultiplierPerLevelPerMil),
    MEMBER(MaxDamageToHealthRatioPerMil),
};
// Names only the member that this configuration adds to the stored damage configuration it derives
// from.
MODEL_MEMBERS(MinionStoredDamageEffectStatusConfiguration) = {MEMBER(TurnsPerTrigger)};
MODEL_MEMBERS(TurnBasedEffectStatusConfiguration) = {MEMBER(SideAffected), MEMBER(EffectTargetType),
                                                     MEMBER(SpecialEffect), MEMBER(PowerMultiplierPerMil),
                                                     MEMBER(PowerMultiplierPerLevelPerMil)};

void AddStoredDamageKinds() {
    using enum StatusEffectType;
    AddKind<StoredDamageEffectStatusConfiguration, StoredDamageEffectOnLastTurnStatusInstance>(
        StoredDamageEffectOnLastTurn);
    AddKind<MinionStoredDamageEffectStatusConfiguration, MinionStoredDamageEffectStatusInstance>(
        MinionStoredDamageEffect);
    AddKind<TurnBasedEffectStatusConfiguration, TurnBasedEffectStatusInstance>(TurnBasedEffect);
}

namespace {

// What the bearer of a status effect does to one target, as an indirect effect of somebody's special.
class IndirectStrike {
public:
    // The special may belong to somebody other than the bearer. The battle, the target and the
    // action list are held by reference, so a strike is made for one target and dropped at the end
    // of its loop pass.
    IndirectStrike(BattleLogic& battle, CharacterSpecialInstance& special, CharacterInstance& bearer,
                   CharacterInstance& target, SpecialEffectType effect, const SpecialActions& actions)
        : _battle(battle), _cast(special, bearer), _target(target), _effect(effect), _actions(actions) {}

    // To be asked before Apply, which tests nothing itself. Taunt comes first: for a protected
    // target the miss is not even tried.
    bool Lands(const std::string& missAnimationId) {
        if (_battle.TargetIsProtectedByTaunt(_cast, _target, _actions, _effect)) return false;
        return !_battle.SpecialEffectMissed(_cast, _cast.TargetMisses, *_cast.Caster, _target, _effect, _actions,
                                            {.IsDirectTarget = _effect != SpecialEffectType::None,
                                             .IsMainTarget = true,
                                             .CustomAnimationId = missAnimationId});
    }

    // Hits the target and enters the hit in the action list. The entry is returned so that the
    // caller can still change it, as both callers do.
    SpecialActionInfo& Apply(int32_t powerPerMil, const std::string& statusEffectId, const std::string& animationId) {
        const SpecialActions sideEffects;
        auto notification = AttackNotificationType::None;
        const HitResult hit =
            _cast.Caster->ApplySpecialEffect(_cast, _effect, powerPerMil, _target, sideEffects, _battle, notification,
                                             {.IsMainTarget = true, .IsIndirectEffect = true});
        // The entry can only be made after the hit, because it carries the health and armour
        // damage that the hit returned. What else the hit set off was gathered in a list of its
        // own and hangs below this entry.
        auto& record =
            _actions.Add(_battle.GetNewSpecialActionIndex(), _target, _effect, hit.HealthDamage, hit.ArmorDamage);
        record.Source = _cast.Caster;
        record.SideEffects = sideEffects;
        record.AttackNotification = notification;
        record.StatusEffectConfigId = statusEffectId;
        record.CustomAnimationId = animationId;
        return record;
    }

private:
    BattleLogic& _battle;
    UseSpecialInfo _cast;
    CharacterInstance& _target;
    const SpecialEffectType _effect;
    const SpecialActions& _actions;
};

}  // namespace

// ---- both stores ----

int32_t StoredDamageEffectStatusInstance::EffectPowerMultiplierPerMil() const {
    // Moves from base to maximum in proportion to how full the store is. With a base of 500, a
    // maximum of 2000 and a full store at 500 per mil, damage worth 250 per mil of the reference
    // health gives 500 + 250 * 1500 / 500 = 1250. Multiplying before dividing keeps the precision
    // of the whole numbers. Rounding can leave a full store just short of the maximum: with a
    // reference health of 999 the cap is 499, the ratio 499 and the power 1997.
    const int32_t range = MaxPowerMultiplierPerMil() - BasePowerMultiplierPerMil();
    return BasePowerMultiplierPerMil() +
           DivOrZero(DamageToHealthRatioPerMil() * range, Config().MaxDamageToHealthRatioPerMil);
}

// The bearer strikes, but with the special of specialOwner, which may be another character. The
// store is only read here, not emptied.
void StoredDamageEffectStatusInstance::Release(BattleLogic& battleLogic, CharacterInstance& bearer,
                                               const CharacterInstance& specialOwner,
                                               const std::string& missAnimationId,
                                               const SpecialActions& actions) const {
    constexpr auto Damage = SpecialEffectType::Damage;
    for (CharacterInstance* target :
         battleLogic.GetTargetsBySide(SideAffected(), TargetType(), Damage, bearer, false)) {
        CharacterSpecialInstance* special = specialOwner.GetSpecial();
        // The special is looked up again for each target. Once there is none, the whole release
        // ends, whereas a miss or a taunt below skips just the one target.
        if (!special) return;
        IndirectStrike strike(battleLogic, *special, bearer, *target, Damage, actions);
        if (!strike.Lands(missAnimationId)) continue;
        // A release shows no word of its own.
        strike.Apply(EffectPowerMultiplierPerMil(), Id(), _customAnimationId).AttackNotification =
            AttackNotificationType::None;
    }
}

DescribedValue StoredDamageEffectStatusInstance::Describe(std::string_view name) const {
    if (name == "basepower") return DescribedValue::Percent(BasePowerMultiplierPerMil());
    if (name == "maxpower") return DescribedValue::Percent(MaxPowerMultiplierPerMil());
    if (name == "currentpower") return DescribedValue::Percent(EffectPowerMultiplierPerMil());
    if (name == "maxdamageratio") return DescribedValue::Percent(Config().MaxDamageToHealthRatioPerMil);
    if (name == "maxdamage") return DescribedValue::Integer(MaxStoredHealthDamage());
    if (name == "storeddamage") return DescribedValue::Integer(GetStoredDamage());
    return {};
}

DescribedValue StoredDamageEffectStatusInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    if (name == "storeddamage") return DescribedValue::Integer(BasePowerMultiplierPerMil());
    return StatusEffectInstance::GetStatusEffectValueFormat(name, isBoss);
}

// ---- the bearer's store ----

StoredDamageEffectOnLastTurnStatusInstance::StoredDamageEffectOnLastTurnStatusInstance(
    const StoredDamageEffectStatusConfiguration& configuration, const StatusEffectArguments& arguments)
    : StoredDamageEffectStatusInstance(configuration, arguments), CasterMaxHealth(Caster ? Caster->MaxHealth : 1) {
    // An instance that replaces an earlier one takes over its animation and caster, but not its
    // store, which starts at 0. Only SetupInternalValues carries a store over.
    if (auto* previous = CheckedCast<const StoredDamageEffectOnLastTurnStatusInstance>(arguments.PreviousInstance)) {
        _customAnimationId = previous->_customAnimationId;
        Caster = previous->Caster;
    }
}

// What goes beyond the cap is lost: with a cap of 500 and 450 in store, another 100 leaves 500.
// Without a caster the reference health is 1, so a ratio of 500 gives a cap of 500 * 1 / 1000 = 0
// and nothing gathers.
void StoredDamageEffectOnLastTurnStatusInstance::StoreDamage(int32_t damage) {
    StoredDamage = std::min(StoredDamage + damage, MaxStoredHealthDamage());
}

void StoredDamageEffectOnLastTurnStatusInstance::OnRemoveStatusEffect(BattleLogic& battleLogic,
                                                                      CharacterInstance& character,
                                                                      const StatusEffectInstance*,
                                                                      const SpecialActions& sideEffects) {
    // Removal with turns left, or from a dead bearer, drops the store without a strike. The
    // countdown must therefore have reached 0 before this is called.
    if (TurnsLeft > 0 || !character.IsAlive()) return;
    // Without a caster the bearer's own special is used. Release needs a list to write to, so a
    // temporary one stands in when the given one is empty.
    Release(battleLogic, character, Caster ? *Caster : character, _customAnimationId,
            sideEffects ? sideEffects : SpecialActions());
}

// The other instance must be of this same class. Damage and reference health have to move
// together, since the power depends on their ratio.
void StoredDamageEffectOnLastTurnStatusInstance::SetupInternalValues(const StatusEffectInstance& other) {
    const auto& stolen = *CheckedCast<const StoredDamageEffectOnLastTurnStatusInstance>(&other);
    StoredDamage = stolen.StoredDamage;
    CasterMaxHealth = stolen.CasterMaxHealth;
}

// ---- a minion's store ----

MinionStoredDamageEffectStatusInstance::MinionStoredDamageEffectStatusInstance(
    const MinionStoredDamageEffectStatusConfiguration& configuration, const StatusEffectArguments& arguments)
    : StoredDamageEffectStatusInstance(configuration, arguments),
      _owner(arguments.Minion),
      _turnsPerTrigger(configuration.TurnsPerTrigger) {
    // For a minion TurnsLeft counts down to the next release and not to the end of the effect.
    TurnsLeft = _turnsPerTrigger;
}

int32_t MinionStoredDamageEffectStatusInstance::ReferenceHealth() const { return _owner ? _owner->MaxHealth : 0; }

int32_t MinionStoredDamageEffectStatusInstance::GetStoredDamage() const {
    // Worked out anew from the current health at each call, so healing the minion shrinks the
    // store. With 700 of 1000 health left and a ratio of 200 per mil, 300 are lost but the cap
    // holds the store at 200.
    return _owner ? std::min(MaxStoredHealthDamage(), _owner->MaxHealth - _owner->CurrentHealth) : 0;
}

// A hero's minion is armed one count earlier than an enemy's.
void MinionStoredDamageEffectStatusInstance::DecreaseTurnsLeft() {
    StatusEffectInstance::DecreaseTurnsLeft();
    // Without an owner it counts as a hero's minion.
    const bool isEnemy = _owner && _owner->IsEnemy();
    if (TurnsLeft == 0) {
        if (isEnemy) _canTrigger = true;
        TurnsLeft = _turnsPerTrigger;
    }
    // Has to follow the reset above. With an interval of 3 a hero's minion is armed when the count
    // falls from 2 to 1; with an interval of 1 the count is back at 1 after the reset, so it is
    // armed in each turn.
    if (TurnsLeft == 1 && !isEnemy) _canTrigger = true;
}

void MinionStoredDamageEffectStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                         const SpecialActions& actions) {
    // The flag is cleared as it is read, so one arming gives at most one release, even if that
    // reaches nobody. Here the bearer is also the one whose special is used.
    if (std::exchange(_canTrigger, false)) Release(battleLogic, character, character, {}, actions);
}

DescribedValue MinionStoredDamageEffectStatusInstance::GetStatusEffectValueFormat(std::string_view name,
                                                                                  bool isBoss) const {
    if (name == "turnsperdamage") return DescribedValue::Integer(_turnsPerTrigger);
    return StoredDamageEffectStatusInstance::GetStatusEffectValueFormat(name, isBoss);
}

std::string MinionStoredDamageEffectStatusInstance::GetTextParameter(std::string_view name) const {
    return name == "turnstodamage" ? std::to_string(TurnsLeft) : StatusEffectInstance::GetTextParameter(name);
}

// ---- in each turn ----

TurnBasedEffectStatusInstance::TurnBasedEffectStatusInstance(const TurnBasedEffectStatusConfiguration& configuration,
                                                             const StatusEffectArguments& arguments)
    : StatusEffectOf(configuration, arguments), _customAnimationId(arguments.SpecialId) {
    // An effect without a caster counts as cast by an ally.
    CastedByAlly = !Caster || !Caster->IsEnemy();
    if (const auto* previous = CheckedCast<const TurnBasedEffectStatusInstance>(arguments.PreviousInstance)) {
        _customAnimationId = previous->_customAnimationId;
        Caster = previous->Caster;
    }
}

void TurnBasedEffectStatusInstance::ApplyEffect(BattleLogic& battleLogic, CharacterInstance& character,
                                                const SpecialActions& actions) {
    for (CharacterInstance* target :
         battleLogic.GetTargetsBySide(SideAffected(), TargetType(), SpecialEffect(), character, false)) {
        // The caster's special is preferred to the bearer's. As in a release, a missing special
        // ends the loop for all remaining targets.
        CharacterSpecialInstance* special = (Caster ? *Caster : character).GetSpecial();
        if (!special) return;
        IndirectStrike strike(battleLogic, *special, character, *target, SpecialEffect(), actions);
        if (strike.Lands(_customAnimationId)) {
            // Unlike a release, this keeps the notification that the hit produced.
            strike.Apply(PowerMultiplierPerMil(), Id(), _customAnimationId).IsMainTarget = true;
        }
    }
}

DescribedValue TurnBasedEffectStatusInstance::Describe(std::string_view name) const {
    if (name == "power") return DescribedValue::Percent(PowerMultiplierPerMil());
    return {};
}

}  // namespace morvik

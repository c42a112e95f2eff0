/*
 * Works out the strength of minions and of their effects at battle time. A minion fixes its level
 * and health when it is made and then creates its effects, which refer back to it. The effects
 * compute their power on each call from the current values of the summoner or target, so a later
 * change there shows at once. CanApplyEffect decides whether an effect may act at a trigger, and
 * Hit passes on the damage that a minion could not take.
 */
#include "rules/battle/characters/minions/minion_instance.h"

#include <algorithm>

#include "rules/battle/characters/character_instance.h"
#include "rules/common/math_utils.h"

namespace morvik {

bool MinionEffectInstance::CanApplyEffect(const MinionInstance& minion, MinionEffectTrigger trigger) const {
    // An effect with a delay of 3 is refused while TurnsRemaining is 3, 2 or 1, even when its
    // trigger fits.
    if ((IsDelayedEffect() && TurnsRemaining > 0) || trigger != EffectTrigger()) return false;
    switch (trigger) {
        case MinionEffectTrigger::Turn: return minion.IsAlive();
        // A Death effect needs the health to be at 0 already, so the minion has to be hit or
        // killed before this is asked.
        case MinionEffectTrigger::Death: return !minion.IsAlive();
        case MinionEffectTrigger::Summon: return true;
    }
    throw GameLogicException("Unknown familiar effect trigger " + NameOf(trigger));
}

int32_t DamageMinionEffectInstance::AttackPower() const {
    // The bonus goes on top of the boss value too.
    const int32_t share = Config().AttackPerMilAt(Owner.Level, Owner.IsBoss()) + Owner.BonusPowerPerMil;
    // With a share of 300 + 50 and an attack of 420 this is 147000 / 1000 = 147. A result that
    // rounds down to 0 is raised to 1.
    return std::max(1, share * Owner.Summoner.GetAttack(true, true) / 1000);
}

int32_t DamageMinionEffectInstance::AbsorbPower() const { return Config().AbsorbPerMilAt(Owner.Level); }

int32_t HealMinionEffectInstance::HealPower() const {
    return Config().HealPerMilAt(Owner.Level, Owner.IsBoss()) * Owner.Summoner.MaxHealth / 1000;
}

int32_t AddManaMinionEffectInstance::GetManaToAdd(const CharacterInstance& target) const {
    // Rounded up, unlike attack and healing: 55 per mil of 90 mana is 4.95 and gives 5.
    return MathUtils::IntegerCeilDivision(Config().ManaPerMilAt(Owner.Level, Owner.IsBoss()) * target.MaxMana, 1000);
}

int32_t ArmorMinionEffectInstance::ArmorPower() const { return Config().ArmorPointsAt(Owner.Level); }

std::span<const StatusEffectDefinition> AddStatusEffectsMinionEffectInstance::StatusEffects() const {
    if (!Config().StatusEffects) return {};
    return *Config().StatusEffects;
}

MinionInstance::MinionInstance(const MinionConfiguration& configuration, const MinionArguments& arguments)
    : Configuration(configuration),
      InstanceId(arguments.InstanceId),
      Summoner(arguments.Summoner),
      Owner(arguments.Owner),
      Level(arguments.Level.value_or(Summoner.SpecialLevel())),
      BonusPowerPerMil(arguments.BonusPowerPerMil) {
    // Only the base differs for a boss; bonus and growth by level are added in both cases.
    const int32_t base = IsBoss() ? configuration.BossHealthPercentPerMil : configuration.HealthPercentPerMil;
    const int32_t share =
        arguments.BonusHealthPerMil + base + configuration.HealthPercentIncrementPerLevelPerMil * Level;
    // A parent with 1000 health and a share of 50 + 200 + 10 * 5 = 300 gives 300. The cap comes
    // afterwards and so limits the bonus as well.
    MaxHealth = ParentMaxHealth() * share / 1000;
    if (configuration.MaxHealthCap > 0) MaxHealth = std::min(MaxHealth, configuration.MaxHealthCap);
    CurrentHealth = MaxHealth;
    for (const MinionEffectConfiguration* effect : configuration.GetEffectConfigs(arguments.BattleConfig)) {
        // The effects store a reference to this minion, which therefore has to stay at its
        // address.
        Effects.push_back(effect->CreateInstance(*this));
    }
}

int32_t MinionInstance::ParentMaxHealth() const { return (Type() == MinionType::Fiends ? Owner : Summoner).MaxHealth; }
bool MinionInstance::IsEnemy() const { return Summoner.IsEnemy(); }
bool MinionInstance::IsBoss() const { return Summoner.IsBoss(); }
ElementType MinionInstance::Element() const { return Summoner.Element(); }

std::vector<const MinionEffectInstance*> MinionInstance::GetDelayedEffects() const {
    std::vector<const MinionEffectInstance*> delayed;
    for (const auto& effect : Effects) {
        // Goes by the configured delay, so an effect whose countdown has ended is still listed.
        if (effect->IsDelayedEffect()) delayed.push_back(effect.get());
    }
    return delayed;
}

void MinionInstance::Hit(int32_t& damage) {
    // With 30 health and 50 damage the minion drops to 0 and the caller's damage becomes 20.
    const int32_t taken = std::min(CurrentHealth, damage);
    CurrentHealth -= taken;
    damage -= taken;
}

}  // namespace morvik

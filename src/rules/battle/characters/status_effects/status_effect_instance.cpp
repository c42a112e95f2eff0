/*
 * Keeps the running state of one status effect: its level, turns and stacks, when it must go, and
 * the values its texts quote. The constructor copies the arguments and sets the first stack count,
 * after which the turn methods move TurnsLeft and ShouldBeRemoved judges the result. Boss or
 * ordinary stack limits are chosen anew at each question, from the caster or an override. The
 * hooks do nothing here, so a type overrides just those it needs.
 */
#include "rules/battle/characters/status_effects/status_effect_instance.h"

#include <algorithm>

#include "rules/battle/characters/character_instance.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// For types not listed the constructor stores 0, so a type whose work reads BaseAttack has to be
// added here.
bool KeepsBaseAttack(StatusEffectType type) {
    using enum StatusEffectType;
    switch (type) {
        case CurseOfDoom:
        case UnnaturalPact:
        case SpellSlay:
        case SandCurse:
        case TalentBleed:
        case DelayedAction:
        case ScalingPoison:
        case ScalingBurn:
        case ScalingBleeding:
        case Haemorrhage: return true;
        default: return false;
    }
}

// The other types begin with a boss's stacks only when a boss casts them.
bool DescribesBossStacks(StatusEffectType type) {
    return type >= StatusEffectType::StackingDefenseModifier && type <= StatusEffectType::StackingAccuracyModifier;
}

}  // namespace

StatusEffectInstance::StatusEffectInstance(const StatusEffectConfiguration& configuration,
                                           const StatusEffectArguments& arguments)
    : Configuration(configuration),
      CastedByAlly(arguments.CastedByAlly),
      TurnsDuration(arguments.TurnsDuration),
      MissChancePerMil(arguments.MissChancePerMil),
      TurnsLeft(arguments.TurnsDuration),
      Level(arguments.Level),
      Target(arguments.Target),
      Caster(arguments.Caster),
      BaseAttack(KeepsBaseAttack(configuration.StatusEffect()) ? arguments.BaseAttack : 0) {
    // Begins with one stack plus the extra ones, cut to the maximum: 2 extra stacks give 3 under a
    // maximum of 10, but 2 under a maximum of 2. Where no maximum is configured the count is 0.
    SetTotalStackCount(1 + GetExtraStackCount(arguments.IsBoss && DescribesBossStacks(StatusEffect())));
}

StatusEffectWithMaxLevelCapInstance::StatusEffectWithMaxLevelCapInstance(
    const StatusEffectWithMaxLevelCapConfiguration& configuration, const StatusEffectArguments& arguments)
    : StatusEffectInstance(configuration, arguments) {
    // The base constructor has already stored the level. A cap of 10 turns level 15 into 10, and
    // values computed through AtLevel afterwards follow the capped level.
    if (configuration.MaxLevelCap > 0) Level = std::min(Level, configuration.MaxLevelCap);
}

bool StatusEffectInstance::HasLivingCaster() const { return Caster && Caster->IsAlive(); }

bool StatusEffectInstance::CountsAsBoss(bool overrideIsBoss) const {
    return overrideIsBoss || (Caster && Caster->IsBoss());
}

int32_t StatusEffectInstance::GetMaxStackCount(bool overrideIsBoss) const {
    return CountsAsBoss(overrideIsBoss) ? Configuration.BossMaxStackCount : Configuration.MaxStackCount;
}

int32_t StatusEffectInstance::GetExtraStackCount(bool overrideIsBoss) const {
    return CountsAsBoss(overrideIsBoss) ? Configuration.BossExtraStackCount : Configuration.ExtraStackCount;
}

void StatusEffectInstance::SetTotalStackCount(int32_t value, bool overrideIsBoss) {
    // Cuts from above only: with a maximum of 5, adding 3 to 4 leaves 5, but nothing here stops a
    // negative value.
    _totalStackCount = std::min(value, GetMaxStackCount(overrideIsBoss));
}

void StatusEffectInstance::AddTotalStackCount(int32_t value, bool overrideIsBoss) {
    SetTotalStackCount(_totalStackCount + value, overrideIsBoss);
}

void StatusEffectInstance::DecreaseTurnsLeft() {
    // An effect without duration is counted down too and goes below 0. ShouldBeRemoved is not
    // misled by that, because it asks HasDuration first.
    if (!IsPassiveOrStack()) TurnsLeft--;
}

void StatusEffectInstance::IncreaseTurnsLeft(int32_t turns) {
    // An effect that has run out, or that began without a duration, has no turns above 0 and is
    // not prolonged.
    if (!IsPassiveOrStack() && TurnsLeft > 0) TurnsLeft += turns;
}

bool StatusEffectInstance::ShouldBeRemoved(const CharacterInstance& owner) const {
    // Keep conditions replace both reasons below: neither spent turns nor the bearer's death
    // removes such an effect by itself, but a single failed condition does. An empty list counts
    // as having no conditions.
    if (HasKeepConditions()) {
        return GLH::Any(*KeepConditions(), [&](const StatusEffectKeepCondition& condition) {
            return !condition.IsConditionMet(owner, *this);
        });
    }
    return (HasDuration() && TurnsLeft <= 0) || !owner.IsAlive();
}

void StatusEffectInstance::ApplyEffect(BattleLogic&, CharacterInstance&, const SpecialActions&) {}
void StatusEffectInstance::OnRemoveStatusEffect(BattleLogic&, CharacterInstance&, const StatusEffectInstance*,
                                                const SpecialActions&) {}
void StatusEffectInstance::OnReflectStatusEffect(CharacterInstance&) {}
void StatusEffectInstance::OnReturnStatusEffect(const StatusEffectInstance&) {}
void StatusEffectInstance::SetupInternalValues(const StatusEffectInstance&) {}

DescribedValue StatusEffectInstance::Describe(std::string_view) const { return {}; }

DescribedValue StatusEffectInstance::GetStatusEffectValueFormat(std::string_view name, bool isBoss) const {
    // The type's own names come first, so a type can give its own answer to a general name such as
    // "turns".
    if (DescribedValue own = Describe(name)) return own;
    if (name == "turnsleft") return DescribedValue::Integer(TurnsLeft);
    if (name == "turns") return DescribedValue::Integer(TurnsDuration);
    if (name == "chance") return DescribedValue::Percent(MissChancePerMil);
    if (name == "currentstack") return DescribedValue::Integer(_totalStackCount);
    if (name == "maxstack") {
        return DescribedValue::Integer(isBoss ? Configuration.BossMaxStackCount : Configuration.MaxStackCount);
    }
    if (name == "basestackcount") {
        // The 1 is the effect's own stack. Unlike the count set at creation, this figure is not
        // cut to the maximum.
        return DescribedValue::Integer(1 +
                                       (isBoss ? Configuration.BossExtraStackCount : Configuration.ExtraStackCount));
    }
    return {};
}

std::string StatusEffectInstance::GetTextParameter(std::string_view name) const {
    // Naming the class skips any override, so names that a type adds in GetStatusEffectValueFormat
    // stay unknown here. Those in Describe are still found, as that call remains virtual.
    return StatusEffectInstance::GetStatusEffectValueFormat(name, CountsAsBoss(false)).Text();
}

std::string StatusEffectInstance::ToString() const { return Id() + " (Turns: " + std::to_string(TurnsLeft) + ")"; }

}  // namespace morvik

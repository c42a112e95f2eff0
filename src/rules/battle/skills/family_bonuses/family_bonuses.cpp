/*
 * Registers the kinds of family bonus and gives them what goes beyond plain numbers: placeholder
 * texts, status effects, returned debuffs and buffs that take turns. A text parameter is tried
 * against the kind's own names first and then goes to the base class, which returns an empty
 * string for names it doesn't know. Returning a special's debuff takes two steps:
 * TryReturnReceivedDebuff collects copies for each caster, and ApplyAfterSpecial hands them out
 * and clears the collection. The active alternating buff depends on a counter that OnTurnUpdate
 * moves on.
 */
#include "rules/battle/skills/family_bonuses/family_bonuses.h"

#include <optional>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/described_value.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(AttackMultiplierFamilyBonusConfiguration) = {MEMBER(AttackMultiplierPerMil)};
MODEL_MEMBERS(DefenseMultiplierFamilyBonusConfiguration) = {MEMBER(DefenseMultiplierPerMil)};
MODEL_MEMBERS(ManaGenerationMultiplierFamilyBonusConfiguration) = {MEMBER(ManaGenerationMultiplierPerMil)};
MODEL_MEMBERS(IncreasedHealingFamilyBonusConfiguration) = {MEMBER(HealingMultiplierPerMil)};
MODEL_MEMBERS(SpecialSupportChanceModifierFamilyBonusConfiguration) = {MEMBER(SpecialSupportChanceIncrementPerMil)};
MODEL_MEMBERS(ArmorOnBattleStartFamilyBonusConfiguration) = {MEMBER(ArmorMultiplierPerMil),
                                                             MEMBER(ApplyOnNewWave, Optional)};
MODEL_MEMBERS(HealAndArmorReapFamilyBonusConfiguration) = {MEMBER(ActivationPerMil), MEMBER(ReapMultiplierPerMil)};
MODEL_MEMBERS(SpecialStatusEffectsFamilyBonusConfiguration) = {MEMBER(ActivationPerMil), MEMBER(StatusEffects)};
MODEL_MEMBERS(DebuffReturnFamilyBonusConfiguration) = {MEMBER(ActivationPerMil)};
MODEL_MEMBERS(AlternatingBuff) = {MEMBER(BuffType),
                                  MEMBER(PowerMultiplierPerMil),
                                  MEMBER(IncrementFor2Members),
                                  MEMBER(IncrementFor3Members),
                                  MEMBER(IncrementFor4Members),
                                  MEMBER(IncrementFor5Members)};
MODEL_MEMBERS(AlternatingBuffFamilyBonusConfiguration) = {MEMBER(Buffs), MEMBER(TurnsBetweenSwitches)};

// Ties each of the ten FamilyBonusType values to its configuration class and its instance class. A
// new value needs its own pair here.
void AddFamilyBonusKinds() {
    AddKind<AttackMultiplierFamilyBonusConfiguration, AttackMultiplierFamilyBonusInstance>(
        FamilyBonusType::AttackMultiplier);
    AddKind<DefenseMultiplierFamilyBonusConfiguration, DefenseMultiplierFamilyBonusInstance>(
        FamilyBonusType::DefenseMultiplier);
    AddKind<ManaGenerationMultiplierFamilyBonusConfiguration, ManaGenerationMultiplierFamilyBonusInstance>(
        FamilyBonusType::ManaGenerationMultiplier);
    AddKind<IncreasedHealingFamilyBonusConfiguration, IncreasedHealingFamilyBonusInstance>(
        FamilyBonusType::IncreasedHealing);
    AddKind<SpecialSupportChanceModifierFamilyBonusConfiguration, SpecialSupportChanceModifierFamilyBonusInstance>(
        FamilyBonusType::SpecialSupportChanceModifier);
    AddKind<ArmorOnBattleStartFamilyBonusConfiguration, ArmorOnBattleStartFamilyBonusInstance>(
        FamilyBonusType::ArmorOnBattleStart);
    AddKind<HealAndArmorReapFamilyBonusConfiguration, HealAndArmorReapFamilyBonusInstance>(
        FamilyBonusType::HealAndArmorReap);
    AddKind<SpecialStatusEffectsFamilyBonusConfiguration, SpecialStatusEffectsFamilyBonusInstance>(
        FamilyBonusType::SpecialStatusEffects);
    AddKind<DebuffReturnFamilyBonusConfiguration, DebuffReturnFamilyBonusInstance>(FamilyBonusType::DebuffReturn);
    AddKind<AlternatingBuffFamilyBonusConfiguration, AlternatingBuffFamilyBonusInstance>(
        FamilyBonusType::AlternatingBuff);
}

namespace {

// The number of members that a placeholder asks for: "attack" 0, "baseattack" 2, "3membersattack" 3 and so on.
std::optional<int32_t> MembersAskedFor(std::string_view name, std::string_view stem) {
    // Only what stands before the stem decides: "3membersattack" leaves "3members", whose first
    // digit gives 3. Anything outside the list, such as "2members", gives no value, which callers
    // must keep apart from 0.
    if (!name.ends_with(stem)) return {};
    name.remove_suffix(stem.size());
    if (name.empty()) return 0;
    if (name == "base") return 2;
    if (name == "3members" || name == "4members" || name == "5members") return name.front() - '0';
    return {};
}

}  // namespace

std::string AttackMultiplierFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    // The condition tests whether a count was found, not whether it is above 0, so plain "attack"
    // enters with 0 and uses the real count. With a multiplier of 1050 and 50 for two members,
    // "baseattack" gives 1100 even for a lone member, while "attack" then gives the neutral 1000
    // unless NoMinimumMemberCount is set.
    if (const auto members = MembersAskedFor(name, "attack")) {
        return FormatValue(ValueFormat::Change, AttackMultiplierPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string DefenseMultiplierFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (const auto members = MembersAskedFor(name, "defense")) {
        return FormatValue(ValueFormat::Change, DefenseMultiplierPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string ManaGenerationMultiplierFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (const auto members = MembersAskedFor(name, "managen")) {
        return FormatValue(ValueFormat::Change, ManaGenerationMultiplierPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string IncreasedHealingFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (const auto members = MembersAskedFor(name, "healing")) {
        return FormatValue(ValueFormat::Change, HealingMultiplierPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string SpecialSupportChanceModifierFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (const auto members = MembersAskedFor(name, "supportchance")) {
        // A chance increment is neutral at 0, not at 1000 like the multipliers above, and takes
        // the Increment format in place of Change.
        return FormatValue(ValueFormat::Increment, SpecialSupportChanceIncrementPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string ArmorOnBattleStartFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    // Tested before the general lookup, which would read "base" as two members. Here it asks for
    // 1, so no increment is added: with 200 as the base and 50 for two members, a family that is
    // large enough shows 200 for "basearmor" and 250 for "2membersarmor".
    if (name == "basearmor") return FormatValue(ValueFormat::Percent, ArmorMultiplierPerMil(1));
    if (name == "2membersarmor") return FormatValue(ValueFormat::Percent, ArmorMultiplierPerMil(2));
    if (const auto members = MembersAskedFor(name, "armor")) {
        return FormatValue(ValueFormat::Percent, ArmorMultiplierPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string HealAndArmorReapFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (name == "effectpower") return FormatValue(ValueFormat::Percent, ReapMultiplierPerMil());
    if (const auto members = MembersAskedFor(name, "activation")) {
        return FormatValue(ValueFormat::Increment, HealAndArmorReapChanceIncrementPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

std::string SpecialStatusEffectsFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    const std::vector<StatusEffectDefinition>& definitions = Config().StatusEffects;
    // The first definition speaks for all of them, even if the others last longer or shorter.
    // Without definitions the name ends up in the base class and gives an empty text.
    if (name == "turns" && !definitions.empty()) return std::to_string(definitions.front().Turns);
    if (name == "attack" || name == "dodge") {
        // These names belong to the effects, not to the bonus. Each effect is built without a
        // caster or target just to ask for its text, and the first text that isn't empty wins.
        for (size_t i = 0; i < definitions.size(); i++) {
            const auto effect =
                _statusEffectConfigs[i]->CreateInstance({.TurnsDuration = definitions[i].Turns, .CastedByAlly = true});
            if (std::string text = effect->GetTextParameter(name); !text.empty()) return text;
        }
    }
    if (const auto members = MembersAskedFor(name, "activation")) {
        return FormatValue(ValueFormat::Increment, ActivationChancePerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

SpecialStatusEffectsFamilyBonusInstance::SpecialStatusEffectsFamilyBonusInstance(
    const SpecialStatusEffectsFamilyBonusConfiguration& configuration, const FamilyBonusArguments& arguments)
    : FamilyBonusOf(configuration, arguments) {
    // Each configuration has the index of its definition, which Apply and GetTextParameter rely
    // on, so no definition may be skipped. The pointers do not own: the status effect
    // configurations must outlive this bonus.
    for (const StatusEffectDefinition& definition : configuration.StatusEffects) {
        _statusEffectConfigs.push_back(GLH::Resolve(definition.Id, arguments.BattleConfig.StatusEffects).get());
    }
}

void SpecialStatusEffectsFamilyBonusInstance::Apply(CharacterInstance& character, BattleLogic& battleLogic,
                                                    const SpecialActions& specialActions) const {
    // One draw decides for the whole set of effects. A dead character is turned away before it and
    // so uses up no random number.
    if (!character.IsAlive() || !battleLogic.Random.NextBool(ActivationChancePerMil())) return;
    specialActions.Add(battleLogic.GetNewSpecialActionIndex(), character, AttackNotificationType::LowHealth);
    for (size_t i = 0; i < _statusEffectConfigs.size(); i++) {
        const StatusEffectDefinition& definition = Config().StatusEffects[i];
        // The targets are picked by the side worked out for this character, whereas CastedByAlly
        // below follows the side written in the definition.
        const SideAffectedType side = BattleLogic::ActualSideAffected(character, definition.SideAffected);
        const CharacterList targets =
            battleLogic.GetTargets(definition.StatusTargetType, side == SideAffectedType::Enemies, character.Index,
                                   side, SpecialEffectType::None, &character);
        for (CharacterInstance* target : targets) {
            auto effect = _statusEffectConfigs[i]->CreateInstance(
                {.TurnsDuration = definition.Turns,
                 .CastedByAlly = definition.SideAffected == SideAffectedType::Heroes,
                 .MissChancePerMil = definition.MissChancePerMil,
                 .Caster = &character,
                 .MaxMana = character.MaxMana,
                 .Target = target});
            target->AddStatusEffect(std::move(effect), battleLogic, specialActions, {.Caster = &character});
        }
    }
}

std::string DebuffReturnFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (const auto members = MembersAskedFor(name, "activation")) {
        return FormatValue(ValueFormat::Increment, DebuffReturnChanceIncrementPerMil(*members));
    }
    return FamilyBonusInstance::GetTextParameter(name);
}

bool DebuffReturnFamilyBonusInstance::IsReturnableStatusEffect(StatusEffectType type) {
    return type != StatusEffectType::SoulConnectionReflector &&
           type != StatusEffectType::SoulConnectionReflectorReceiver;
}

bool DebuffReturnFamilyBonusInstance::AreLivingOpponents(const CharacterInstance& a, const CharacterInstance& b) {
    return a.IsAlive() && b.IsAlive() && a.IsEnemy() != b.IsEnemy();
}

bool DebuffReturnFamilyBonusInstance::TryReturnReceivedDebuff(UseSpecialInfo& useSpecialInfo,
                                                              CharacterInstance& character,
                                                              CharacterInstance& returnTarget,
                                                              const StatusEffectInstance& statusEffect,
                                                              BattleLogic& battleLogic) {
    // Leaves before the map is touched, so such a debuff does not settle the draw for later ones
    // of the same caster.
    if (!AreLivingOpponents(character, returnTarget) || !IsReturnableStatusEffect(statusEffect.StatusEffect())) {
        return false;
    }
    auto* toReturn = _returnTargetToStatusEffects.TryGetValue(&returnTarget);
    if (!toReturn) {
        // The entry goes in before the draw and stays when the draw is lost. Its empty list then
        // answers for the caster's later debuffs in this cast: false, without a second draw. After
        // a won draw the list is filled at once, so later debuffs are added to it.
        toReturn = &_returnTargetToStatusEffects.Add(&returnTarget, {});
        // Done for a lost draw as well, so that ApplyAfterSpecial clears the entry; otherwise the
        // lost draw would carry over to the next cast.
        MarkFamilyBonusAsActiveForSpecial(useSpecialInfo, character);
        if (!battleLogic.Random.NextBool(DebuffReturnChanceIncrementPerMil())) return false;
    } else if (toReturn->empty()) {
        return false;
    }
    // This may store a null, when the caster mirrors the debuff. It keeps the list filled and
    // still counts as a return in ApplyAfterSpecial.
    toReturn->push_back(GetStatusEffectToReturn(character, returnTarget, statusEffect));
    return true;
}

std::shared_ptr<StatusEffectInstance> DebuffReturnFamilyBonusInstance::GetStatusEffectToReturn(
    CharacterInstance& attacker, CharacterInstance& returnTarget, const StatusEffectInstance& statusEffect) {
    // The roles are swapped: the debuff's caster is now the defender. If he reflects it, nothing
    // is copied and ApplyAfterSpecial shows him as immune.
    if (BattleLogic::DefenderReflectsDamage(returnTarget, attacker, false)) return nullptr;
    // Level, base attack, turns and miss chance come from the received debuff, but caster, target
    // and maximum mana are set for the way back. PreviousInstance is looked up on the new target,
    // where the copy will be added.
    auto copy = statusEffect.Configuration.CreateInstance(
        {.Level = statusEffect.Level,
         .BaseAttack = statusEffect.BaseAttack,
         .TurnsDuration = statusEffect.TurnsDuration,
         .CastedByAlly = statusEffect.CastedByAlly,
         .MissChancePerMil = statusEffect.MissChancePerMil,
         .Caster = &attacker,
         .MaxMana = returnTarget.MaxMana,
         .Target = &returnTarget,
         .PreviousInstance = returnTarget.GetFirstStatusEffect(statusEffect.StatusEffect())});
    copy->OnReturnStatusEffect(statusEffect);
    return copy;
}

void DebuffReturnFamilyBonusInstance::ApplyAfterSpecial(CharacterInstance& character, BattleLogic& battleLogic,
                                                        const SpecialActions& specialActions) {
    bool returned = false;
    for (const auto& [caster, effects] : _returnTargetToStatusEffects) {
        for (const auto& effect : effects) {
            returned = true;
            if (effect) {
                caster->AddStatusEffect(effect, battleLogic, specialActions, {.Caster = &character});
            } else {
                specialActions.Add(battleLogic.GetNewSpecialActionIndex(), *caster, AttackNotificationType::Immune);
            }
        }
    }
    if (returned) {
        specialActions.Add(battleLogic.GetNewSpecialActionIndex(), character, AttackNotificationType::DebuffReturn);
    }
    // Ends the memory of the draws: without it the next cast would reuse old results and add the
    // same effects again. Debuffs from two casters mark this bonus twice in one cast, and a second
    // call then finds nothing left to do.
    _returnTargetToStatusEffects.Clear();
}

bool DebuffReturnFamilyBonusInstance::TryReturnReceivedDebuff(CharacterInstance& character,
                                                              const CharacterInstance& returnTarget,
                                                              BattleLogic& battleLogic,
                                                              const SpecialActions& sideEffects) const {
    // Each debuff gets its own draw here and nothing is recorded, so ApplyAfterSpecial has no part
    // in it. True tells the caller that the debuff was stopped; no copy is made, and the type of
    // the effect isn't asked for.
    if (!AreLivingOpponents(character, returnTarget) ||
        !battleLogic.Random.NextBool(DebuffReturnChanceIncrementPerMil())) {
        return false;
    }
    sideEffects.Add(battleLogic.GetNewSpecialActionIndex(), character, AttackNotificationType::DebuffReturn)
        .IsMainTarget = true;
    return true;
}

const AlternatingBuff* AlternatingBuffFamilyBonusInstance::GetBuffByType(AlternatingBuffType type) const {
    for (const AlternatingBuff& buff : Config().Buffs) {
        if (buff.BuffType == type) return &buff;
    }
    return nullptr;
}

void AlternatingBuffFamilyBonusInstance::OnTurnUpdate() {
    // With three turns between switches and two buffs, the first and second call stop here, the
    // third sets the counter to 0 and moves the index from 0 to 1, and the sixth brings it back to
    // 0.
    if (++_turnsElapsed != Config().TurnsBetweenSwitches) return;  // 0 or less: it never switches
    _turnsElapsed = 0;
    if (++_activeBuffIndex >= std::ssize(Config().Buffs)) _activeBuffIndex = 0;
}

std::string AlternatingBuffFamilyBonusInstance::GetTextParameter(std::string_view name) const {
    if (name == "turns") return std::to_string(Config().TurnsBetweenSwitches);
    const bool isAttack = name.ends_with("attack");
    const auto members = MembersAskedFor(name, isAttack ? "attack" : "defense");
    // Plain "attack" and plain "defense" both show the active buff, whatever its type, for the
    // real count. An optional without a value isn't equal to 0, so unknown names pass on to the
    // base class.
    if (members == 0) return FormatValue(ValueFormat::Change, GetActiveBuffPowerMultiplierPerMil());
    const AlternatingBuff* buff =
        GetBuffByType(isAttack ? AlternatingBuffType::AttackMultiplier : AlternatingBuffType::DefenseMultiplier);
    if (!members || !buff) return FamilyBonusInstance::GetTextParameter(name);
    // A count asked for by name uses the buff of that type even while another is active, so Value,
    // which adds the active buff's increments, can't serve here. With 1100 and 50 each for two and
    // three members, "3membersattack" gives 1200, with no check for too few members.
    return FormatValue(ValueFormat::Change, buff->PowerMultiplierPerMil + SumOfIncrements(*buff, *members));
}

}  // namespace morvik

/*
 * Counts a passive skill's turns, gives its status effects to their targets and answers lookups
 * for its texts. An effect over time counts its calls; the call that fills the count records the
 * skill as an action and puts the status effects under that record. The texts can be had without
 * an owner, but giving status effects needs one.
 */
#include "rules/battle/skills/passives/passive_skill_instance.h"

#include "core/support/string_utils.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(PassiveSkillConfiguration) = {TYPE_TAG(PassiveSkillType), MEMBER(Id)};
MODEL_MEMBERS(EffectPassiveSkillConfiguration) = {MEMBER(StatusEffects, Optional)};
MODEL_MEMBERS(EffectOverTimePassiveSkillConfiguration) = {MEMBER(TurnsBetweenEffects)};

void AddPassiveSkillKinds() {
    AddKind<EffectOverTimePassiveSkillConfiguration, EffectOverTimePassiveSkillInstance>(
        PassiveSkillType::EffectOverTime);
}

std::string PassiveSkillInstance::GetLanguageKeySuffix(bool) const {
    return "." + StringUtils::ToLowerInvariant(NameOf(PassiveSkillType()));
}

std::string PassiveSkillInstance::GetTextParameter(std::string_view) const { return {}; }

// Without an owner the boss test is false, so descriptions get the ordinary value. An empty answer
// goes on to the virtual GetTextParameter, so names that a derived skill adds, such as turns, are
// found too.
std::string PassiveSkillInstance::GetStatusEffectTextParameter(
    std::string_view name, const StatusEffectConfiguration& statusEffectConfig) const {
    const std::string text = statusEffectConfig.GetTextParameterForTalentOrProperty(name, Owner && Owner->IsBoss());
    return text.empty() ? GetTextParameter(name) : text;
}

// A view into the configuration, good only while that lives. The cast holds because the
// constructor accepts no other kind of configuration; an absent list reads as an empty one.
std::span<const StatusEffectDefinition> EffectPassiveSkillInstance::StatusEffects() const {
    const auto& definitions = static_cast<const EffectPassiveSkillConfiguration&>(_config).StatusEffects;
    if (!definitions) return {};
    return *definitions;
}

std::string EffectPassiveSkillInstance::GetLanguageKeySuffix(bool titleKey) const {
    return PassiveSkillInstance::GetLanguageKeySuffix(titleKey) +
           (titleKey && HasStatusEffects() ? ".statuseffects" : "");
}

void EffectPassiveSkillInstance::ApplyDirectEffectAndAddStatusEffects(BattleLogic& battleLogic,
                                                                      const SpecialActions& specialActions) const {
    // Added first because its SideEffects list is what receives the status effects.
    const auto& record = specialActions.Add<PassiveSkillActionInfo>(battleLogic.GetNewSpecialActionIndex(), *this);
    AddStatusEffectsIfNeeded(battleLogic, record.SideEffects);
}

void EffectPassiveSkillInstance::AddStatusEffectsIfNeeded(BattleLogic& battleLogic,
                                                          const SpecialActions& specialActions) const {
    CharacterInstance& owner = Present(Owner);
    for (const StatusEffectDefinition& definition : StatusEffects()) {
        const CharacterList targets = battleLogic.GetTargetsBySide(definition.SideAffected, definition.StatusTargetType,
                                                                   SpecialEffectType::None, owner, false);
        const StatusEffectConfiguration& configuration = *GLH::Resolve(definition.Id, BattleConfig.StatusEffects);
        for (CharacterInstance* target : targets) {
            // Each target gets an instance of its own. Attack was fixed when the skill was made,
            // but MaxMana is the owner's at this moment. The previous instance has to be looked up
            // before the new one joins the target's effects.
            auto effect = configuration.CreateInstance({
                .BaseAttack = Attack,
                .TurnsDuration = definition.Turns,
                .CastedByAlly = target->IsEnemy() == owner.IsEnemy(),
                .Caster = &owner,
                .MaxMana = owner.MaxMana,
                .Target = target,
                .PreviousInstance = target->GetFirstStatusEffect(configuration.StatusEffect()),
            });
            target->AddStatusEffect(std::move(effect), battleLogic, specialActions,
                                    {.IsMainTarget = true, .Caster = &owner});
        }
    }
}

void EffectOverTimePassiveSkillInstance::UpdateTurnsAndApplyEffectIfNeeded(BattleLogic& battleLogic,
                                                                           const SpecialActions& specialActions) {
    // Compares first and counts afterwards: with TurnsBetweenEffects at 2 the calls see 0, 1 and
    // 2, and the one that sees 2 fires. At 0, each call fires.
    if (_turns++ < TurnsBetweenEffects) return;
    _turns = 0;
    ApplyDirectEffectAndAddStatusEffects(battleLogic, specialActions);
}

std::string EffectOverTimePassiveSkillInstance::GetTextParameter(std::string_view name) const {
    if (name == "turns") return std::to_string(TurnsBetweenEffects + 1);
    // With TurnsBetweenEffects at 2, a count of 0 gives 3 and a count of 2 gives 1: the next call
    // fires.
    return name == "turnsleft" ? std::to_string(TurnsBetweenEffects - _turns + 1) : "";
}

}  // namespace morvik

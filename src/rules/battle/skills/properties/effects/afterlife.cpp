/*
 * Handles two effects on the fallen: stopping enemy ghosts from rising, and bringing fallen allies
 * back in another form. Both run as delayed properties, ignore the target list they are handed and
 * pick their characters from the battle. Each change is added to the cast's actions under a fresh
 * index. Ghost clearing works on the reviving status effects themselves, while reincarnation
 * replaces the whole character.
 */
#include "rules/battle/skills/properties/effects/afterlife.h"

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"

namespace morvik {

// An absent id is read as empty, which means that all reviving effects are cancelled.
MODEL_MEMBERS(ClearGhostsPropertyConfiguration) = {MEMBER(GhostEffectId, OrEmpty)};
MODEL_MEMBERS(ReincarnationSpecialPropertyConfiguration) = {MEMBER(AlternativeFormId), MEMBER(TargetType),
                                                            BY_LEVEL(MissChancePerMil, "missChancePerLevelPerMil")};

void AddAfterlifeKinds() {
    AddKind<ClearGhostsPropertyConfiguration, ClearGhostsPropertyInstance>(SpecialProperty::ClearGhosts);
    AddKind<ReincarnationSpecialPropertyConfiguration, ReincarnationSpecialPropertyInstance>(
        SpecialProperty::Reincarnation);
}

// Goes through the enemies, cancels the reviving effects that match and records each cancellation.
void ClearGhostsPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                        const SpecialActions& actions) {
    for (CharacterInstance* enemy : battle.GetCurrentCharacters(false)) {
        if (!enemy->IsGhost()) continue;
        // The first record of each ghost is shown as on a main target.
        const bool isMainTarget = cast.MainTargetIsEnemy && enemy->Index == cast.MainTargetIndex;
        bool isFirst = true;
        for (auto* revival : enemy->GetStatusEffects<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath)) {
            // Effects that would not revive any more are skipped, so they get no second record.
            if (!revival->WillRevive()) continue;
            // With a specific id set, other reviving effects stay, and the enemy may still be a
            // ghost after the loop.
            if (ShouldClearSpecificGhostsOnly() && revival->Id() != Configured().GhostEffectId) continue;
            revival->CancelRevive();
            auto& record = actions.Add(battle.GetNewSpecialActionIndex(), *enemy);
            // A ghost with two cancelled effects that is not the main target gets true for the
            // first record and false for the second.
            record.IsMainTarget = isMainTarget || isFirst;
            record.IsClearGhostAction = true;
            isFirst = false;
        }
        // Now he has fallen for good, and his loot is due.
        if (battle.HouseRules() && !enemy->IsGhost()) static_cast<EnemyInstance*>(enemy)->ReturnToBattle();
    }
}

// Picks targets itself, around the caster, and rolls a miss for each fallen one.
void ReincarnationSpecialPropertyInstance::Apply(UseSpecialInfo& cast, const CharacterList&, BattleLogic& battle,
                                                 const SpecialActions& actions) {
    // Leaves before any random draw or record when the level forbids healing and revival.
    if (battle.LevelHasNoHealOrRevive()) return;
    for (CharacterInstance* target : PropertyCentre(cast, SideAffectedType::Heroes)
                                         .Targets(battle, Configured().TargetType, SpecialEffectType::Revival)) {
        // The living are tested first, so a roll is spent only on the dead. NextBool being true
        // here means a miss.
        if (target->IsAlive() || battle.Random.NextBool(AtLevel(Configured().MissChancePerMil))) continue;
        // The action must name the returned form, since it now stands in the target's place.
        CharacterInstance& form = battle.ReplaceCharacter(*target, Configured().AlternativeFormId);
        actions.Add(battle.GetNewSpecialActionIndex(), form, AttackNotificationType::Reincarnation);
    }
}

DescribedValue ReincarnationSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    // Resolved and dereferenced before the name is checked, so the form id must exist in the
    // battle configuration for any name asked.
    const auto& form = *GLH::Resolve(Configured().AlternativeFormId, Special.BattleConfig.AlternativeForms);
    if (name == "inheritedhealth") return DescribedValue::Percent(form.InheritedBaseHealthPercentagePerMil);
    if (name == "maxhealth") return DescribedValue::Integer(form.MaximumBaseHealth);
    if (name == "attack") return DescribedValue::Integer(form.BaseAttack);
    if (name == "defense") return DescribedValue::Integer(form.BaseDefense);
    // Accuracy is the complement of the miss chance: 250 per mil missed shows as 750 per mil, or
    // 75%.
    if (name == "accuracy") return DescribedValue::Percent(1000 - AtLevel(Configured().MissChancePerMil));
    return {};
}

}  // namespace morvik

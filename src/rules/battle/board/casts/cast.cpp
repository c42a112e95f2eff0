/*
 * Plays out one cast of a special on the battle board and returns the list of actions it caused.
 * UseSpecial gathers the cast's state in a UseSpecialInfo and hands it, with one shared record
 * list, to the helpers below. A curse may first turn the cast on the caster's own side; then
 * property targets are chosen, direct effects land, and properties, status effects and summons
 * follow, with support attacks, delayed properties and family bonuses at the end. The order
 * matters, since later steps read what earlier ones stored, such as the curse flag, the property
 * targets and the list of targets that had armour.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/characters/status_effects/modifiers/number_effects.h"
#include "rules/battle/characters/status_effects/specials/cast_effects.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonus_instance.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/battle/skills/properties/effects/armor_dependent_status_effects.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// Does nothing when the caster has no effect of this type. If it has several, just the first is
// applied. The template argument has to be the class that belongs to the type passed in.
template <class Effect>
void ApplyFirst(StatusEffectType type, CharacterInstance& caster, const SpecialActions& records, BattleLogic& battle) {
    if (auto* effect = caster.GetFirstStatusEffect<Effect>(type)) effect->Apply(caster, records, battle);
}

}  // namespace

// The main target with which a cast began. A property may move the one in the cast's record: only the summons, the
// removal of buffs and later properties follow it.
struct BattleLogic::MainTarget {
    bool IsEnemy;
    // Counts within one side, so it identifies a character only together with IsEnemy, as in the
    // GetCharacter call in UseSpecial.
    int32_t Index;

    // What a special gives to its own side lies around the caster.
    MainTarget For(SideAffectedType sideAffected, const CharacterInstance& caster) const {
        // SideAffectedType is relative to the caster here: Heroes means its own side. For an enemy
        // caster with index 2 the result is {true, 2}.
        return sideAffected == SideAffectedType::Heroes ? MainTarget{caster.IsEnemy(), caster.Index} : *this;
    }
};

// The kind decides which steps run: Own alone pays mana, and Family skips both the curse and the
// weapon passives. The records keep the order in which the steps appended them.
SpecialActions BattleLogic::UseSpecial(CharacterSpecialInstance& special, CharacterInstance& caster,
                                       CharacterList directEffectTargets, bool mainTargetIsEnemy,
                                       int32_t mainTargetIndex, CastKind kind) {
    SpecialActions records;
    UseSpecialInfo cast(special, caster);
    cast.DirectEffectTargets = std::move(directEffectTargets);
    cast.MainTargetIsEnemy = mainTargetIsEnemy;
    cast.MainTargetIndex = mainTargetIndex;
    cast.IsEventSpecial = kind == CastKind::Event;

    if (kind == CastKind::Own) records.Append(caster.ConsumeMana(*this));
    if (kind != CastKind::Family) TurnCastOnOwnSideIfCursed(cast, records);
    // Copied after the curse has had its chance to pick a new target and before any property runs,
    // so it holds the turned target but not a later move.
    const MainTarget main{cast.MainTargetIsEnemy, cast.MainTargetIndex};
    // Must be taken before anything deals damage, so that later steps can tell who was alive when
    // the special began.
    cast.AliveOppositeSideCharacterIndexesBeforeSpecial = GetAliveCharacterIndexesOnOppositeSide(caster, true);
    CollectPropertyTargets(cast);

    // The early removal passes the direct targets so that they can be marked as such in the hit
    // check; the late one further down passes null and marks none.
    if (special.RemoveBuffsFirst()) RemoveBuffsBySpecial(cast, records, &cast.DirectEffectTargets);
    ApplyOnSpecialEffectsIfNeeded(caster, records);
    if (cast.CanApplyProperties) {
        for (const auto& property : special.Properties) property->ApplyBeforeDirectEffects(cast, *this, records);
    }

    const CharacterList armoredTargets = ApplyDirectEffects(cast, main, records);
    // First of two passes over the same collected targets; the pass with true, after the late buff
    // removal, runs the delayed properties.
    ApplySpecialPropertiesIfNeeded(cast, records, false);
    ApplyHealArmorReapIfNeeded(cast, records);
    for (const auto& definition : special.StatusEffectsDefinitions.Entries()) {
        ApplyStatusEffectOfSpecial(cast, *definition.Value, main, armoredTargets, records);
    }
    SummonMinionsOfSpecial(cast, records);

    if (kind != CastKind::Family) {
        ApplyWeaponPassiveStatusEffectsIfNeeded(cast, caster, main.Index, cast.DirectEffectTargets, records, false);
    }
    if (special.SideAffected() == SideAffectedType::Enemies) {
        // The lookup can give null, in which case the support attacks are skipped while the
        // revenge step still runs.
        CharacterInstance* target = GetCharacter(main.IsEnemy, main.Index);
        if (target) ApplySpecialSupportAttacksIfNeeded(caster, *target, records);
        ApplySpecialSupportRevengeIfNeeded(caster, records);
    }
    ApplyManaDrainIfNeeded(records);
    if (!special.RemoveBuffsFirst()) RemoveBuffsBySpecial(cast, records, nullptr);
    ApplySpecialPropertiesIfNeeded(cast, records, true);
    ApplyActivatedFamilyBonuses(cast, records);
    ApplyLevelPropertyFamilyBonusIfNeeded(caster, main.Index, records);

    if (kind == CastKind::Family) {
        // Runs last so that it covers the records of all the steps above and names the caster as
        // their source.
        for (const SpecialAction& record : records) record->Source = &caster;
    }
    return records;
}

// ---- before the direct effects ----

void BattleLogic::TurnCastOnOwnSideIfCursed(UseSpecialInfo& cast, const SpecialActions& records) {
    CharacterInstance& caster = *cast.Caster;
    // A cast already aimed at the caster's own side has nothing to turn, so it leaves before any
    // random number is drawn.
    if (cast.MainTargetIsEnemy == caster.IsEnemy()) return;
    const auto* curse = caster.GetFirstStatusEffect<NumberStatusInstance>(StatusEffectType::SpecialSkillCurse);
    // The random draw happens only when a curse is present; its chance is the number the curse
    // carries.
    if (!curse || !Random.NextBool(curse->Number())) return;

    const SideAffectedType ownSide = ActualSideAffected(caster, SideAffectedType::Heroes);
    const SpecialEffectType effect = cast.Special->MainSpecialEffectType();
    const CharacterList allies = GetPossibleTargets(ownSide, effect);
    // Nothing in the cast has been changed yet, so with no possible ally the special goes ahead as
    // it was aimed.
    if (allies.empty()) return;
    const CharacterList taunters = GetTauntCharacters(allies);
    // Allies that taunt take precedence: with four allies of whom one taunts, that one is chosen;
    // with none taunting, the pick is among all four.
    cast.MainTargetIndex = SelectRandomTarget(taunters.empty() ? allies : taunters).Index;
    cast.MainTargetIsEnemy = caster.IsEnemy();
    // The direct targets were chosen for the other side, so they are rebuilt around the new main
    // target. This has to follow the two assignments above, as it reads the new index.
    cast.DirectEffectTargets = GetTargets(cast.Special->TypeOfTarget(), caster.IsEnemy(), cast.MainTargetIndex, ownSide,
                                          effect, &caster, {.AddPropertyTargets = true});
    // Read later by the status effects and the summons, which redirect themselves to the caster's
    // side.
    cast.IsCursed = true;
    records.Add(0, caster, AttackNotificationType::Cursed).CursedAction = true;
}

// A property that needs a minion which the caster lacks stops all the properties of the cast.
void BattleLogic::CollectPropertyTargets(UseSpecialInfo& cast) {
    cast.CanApplyProperties = true;
    for (const auto& property : cast.Special->Properties) {
        if (property->PropertyType() == SpecialProperty::MinionDependentProperty &&
            !CheckedCast<MinionDependentPropertyInstance>(property.get())->CanApplyProperties(*cast.Caster)) {
            // Targets collected for earlier properties stay in the map, so whoever applies
            // properties must test this flag first.
            cast.CanApplyProperties = false;
            return;
        }
        // The key is a raw pointer; the special keeps ownership of the property. Targets are fixed
        // here, before buffs are removed or damage is dealt.
        cast.PropertiesToTargets.Add(property.get(), GetSpecialPropertiesTargets(*property, cast));
    }
}

CharacterList BattleLogic::GetSpecialPropertiesTargets(CharacterSpecialPropertyInstance& property,
                                                       UseSpecialInfo& cast) {
    return property.Config.AppliesStatusEffectsOnAllTargets() ? cast.DirectEffectTargets
                                                              : property.GetTargets(cast, *this);
}

void BattleLogic::ApplyOnSpecialEffectsIfNeeded(CharacterInstance& caster, const SpecialActions& records) {
    ApplyFirst<SummonMinionOnSpecialStatusInstance>(StatusEffectType::SummonMinionOnSpecial, caster, records, *this);
    ApplyFirst<AllyManaBoostOnSpecialStatusInstance>(StatusEffectType::AllyManaBoostOnSpecial, caster, records, *this);
    ApplyFirst<HealOnSpecialStatusInstance>(StatusEffectType::HealOnSpecial, caster, records, *this);
}

// ---- what the special itself does ----

// Answers the targets that had armour when their turn came.
CharacterList BattleLogic::ApplyDirectEffects(UseSpecialInfo& cast, MainTarget main, const SpecialActions& records) {
    const SpecialEffectType effect = cast.Special->MainSpecialEffectType();
    CharacterList armoredTargets;
    for (CharacterInstance* target : cast.DirectEffectTargets) {
        if (EffectTargetIsMissed(cast, *target, records, effect, effect != SpecialEffectType::None)) continue;
        // Read before CastSpecial, since the hit can use the armour up. Targets that were missed
        // do not enter the list.
        if (target->CurrentArmor > 0) armoredTargets.push_back(target);
        records.Append(cast.Caster->CastSpecial(cast, *target, target->Index == main.Index, *this));
    }
    return armoredTargets;
}

// The misses of all the properties stand before their effects.
void BattleLogic::ApplySpecialPropertiesIfNeeded(UseSpecialInfo& cast, const SpecialActions& records,
                                                 bool applyDelayedProperties) {
    if (!cast.CanApplyProperties || cast.PropertiesToTargets.Empty()) return;
    // Effects gather in a list of their own while the misses go straight to the records; appending
    // it after the loop puts the misses first.
    const SpecialActions effects;
    for (const auto& [property, targets] : cast.PropertiesToTargets) {
        if (property->IsDelayedProperty() != applyDelayedProperties) continue;
        property->Apply(cast, property->FilterMissesFromTargets(cast, *this, targets, records), *this, effects);
    }
    records.Append(effects);
}

void BattleLogic::ApplyStatusEffectOfSpecial(UseSpecialInfo& cast, const StatusEffectDefinition& definition,
                                             MainTarget main, const CharacterList& armoredTargets,
                                             const SpecialActions& records) {
    CharacterInstance& caster = *cast.Caster;
    const CharacterSpecialInstance& special = *cast.Special;
    // Only effects meant for the other side are turned by a curse; those for the caster's own side
    // already land there.
    const bool isTurned = cast.IsCursed && definition.SideAffected == SideAffectedType::Enemies;
    const SideAffectedType side =
        ActualSideAffected(caster, isTurned ? SideAffectedType::Heroes : definition.SideAffected);
    // Uses the definition's own side, not the turned one. In a hero's cursed cast, an effect meant
    // for Enemies is thus centred on the ally the curse picked, while one meant for Heroes is
    // centred on the caster.
    const MainTarget centre = main.For(definition.SideAffected, caster);
    const CharacterList targets =
        GetTargets(definition.StatusTargetType, centre.IsEnemy, centre.Index, side, SpecialEffectType::None, &caster);
    // A delayed action is handed over whole with the targets chosen now, so the armour condition,
    // the hit check and the miss roll below do not run for it here.
    if (special.StatusEffectsConfig.Item(definition.Id)->StatusEffect() == StatusEffectType::DelayedAction) {
        return caster.AddDelayedAction(special, definition.Id, targets, *this, records);
    }

    const auto* condition = special.GetSpecialProperty<ArmorDependentStatusEffectsPropertyInstance>(
        SpecialProperty::ArmorDependentStatusEffects);
    for (CharacterInstance* target : targets) {
        // Without such a property there is no condition and no target is left out on this ground.
        if (condition && !condition->CanApplyStatusEffect(*target, armoredTargets)) continue;
        if (!CanApplyEffectFromSpecial(cast, *target, records, SpecialEffectType::None,
                                       {.StatusEffectForReflect = &definition})) {
            continue;
        }
        // The miss chance is in thousandths and is passed as its complement: a miss chance of 250
        // gives 750, and 0 gives 1000. This roll is separate for each target and comes on top of
        // the check above.
        if (IsAttackMissed(1000 - definition.MissChancePerMil, 0)) continue;
        // Armour may be gone by now: a target that had 40 before the direct hit and has 0 after it
        // still counts, because it is in armoredTargets.
        const bool hadArmor = target->CurrentArmor > 0 || GLH::ArrayContains(armoredTargets, target);
        caster.AddSpecialStatusEffect(cast, definition.Id, *target, *this, records,
                                      {.IsMainTarget = target->Index == centre.Index, .TargetHadArmor = hadArmor});
    }
}

void BattleLogic::SummonMinionsOfSpecial(UseSpecialInfo& cast, const SpecialActions& records) {
    CharacterInstance& caster = *cast.Caster;
    const CharacterSpecialInstance& special = *cast.Special;
    if (!special.SummonedMinion) return;
    const SideAffectedType sideAffected =
        cast.IsCursed ? SideAffectedType::Heroes : special.SummonedMinionSideAffected();
    const SideAffectedType side = ActualSideAffected(caster, sideAffected);
    // A cursed summon counts as one for the caster's own side, so it is centred on the caster and
    // not on the ally the curse picked. Otherwise the centre is the cast's current main target.
    const int32_t centre = sideAffected == SideAffectedType::Heroes ? caster.Index : cast.MainTargetIndex;
    for (CharacterInstance* target : GetTargets(special.SummonedMinionTargetType(), side == SideAffectedType::Enemies,
                                                centre, side, SpecialEffectType::None, &caster)) {
        if (CanApplyEffectFromSpecial(cast, *target, records, SpecialEffectType::SummonMinion)) {
            SummonMinion(caster, *target, *special.SummonedMinion, records, {.SpecialId = special.Id()});
        }
    }
}

void BattleLogic::RemoveBuffsBySpecial(UseSpecialInfo& cast, const SpecialActions& specialActions,
                                       const CharacterList* directEffectTargets) {
    CharacterInstance& caster = Present(cast.Caster);
    const CharacterSpecialInstance& special = Present(cast.Special);
    if (special.BuffToRemove() == BuffRemovalType::None) return;
    const SideAffectedType sideAffected = special.BuffToRemoveSideAffected();
    const MainTarget centre = MainTarget{cast.MainTargetIsEnemy, cast.MainTargetIndex}.For(sideAffected, caster);
    for (CharacterInstance* target :
         GetTargets(special.BuffToRemoveTargetType(), centre.IsEnemy, centre.Index,
                    ActualSideAffected(caster, sideAffected), SpecialEffectType::None, &caster)) {
        // Stays false throughout the late removal, where no list is given.
        const bool isDirect = directEffectTargets && GLH::ArrayContains(*directEffectTargets, target);
        if (!CanApplyEffectFromSpecial(cast, *target, specialActions, SpecialEffectType::None,
                                       {.IsDirectTarget = isDirect})) {
            continue;
        }
        if (SpecialAction removal = target->RemoveBuff(*this, special.BuffToRemove())) {
            // The count has to be read before the move below empties the pointer. It adds up over
            // the targets; one with nothing to remove gives a null action and leaves no record.
            cast.NumberOfRemovedStatusEffects += static_cast<int32_t>(removal->StatusEffectsToRemove.size());
            specialActions.Append(std::move(removal));
        }
    }
}

// ---- afterwards ----

void BattleLogic::ApplyActivatedFamilyBonuses(UseSpecialInfo& cast, const SpecialActions& records) {
    // Bonuses that became active during the cast come first, each applied to the character it is
    // stored under; the caster's own family status effects follow.
    for (const auto& [character, bonuses] : cast.CharactersToActiveFamilyBonuses) {
        for (FamilyBonusInstance* bonus : bonuses) bonus->ApplyAfterSpecial(*character, *this, records);
    }
    cast.Caster->ApplyFamilyBonusStatusEffectsIfNeeded(*this, records);
}

void BattleLogic::RemoveKeepConditionStatusEffectsIfNeeded(const SpecialActions& specialActions) {
    std::vector<StatusEffectInfo> removed;
    // The generic parameter lets one body serve both sides, whatever their container types. Dead
    // characters and those without status effects are passed over, and heroes are checked before
    // the enemies of the current wave.
    const auto check = [&](const auto& side) {
        for (CharacterInstance* character : side) {
            if (character->IsAlive() && !character->GetStatusEffects().empty()) {
                character->RemoveKeepConditionStatusEffectsIfNeeded(*this, specialActions, removed);
            }
        }
    };
    check(HeroInstances);
    check(CurrentWaveEnemies());
}

}  // namespace morvik

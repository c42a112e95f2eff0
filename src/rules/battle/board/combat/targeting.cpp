/*
 * Finds out whom an effect reaches: who can be hit at all, who becomes the main target, and which
 * others the pattern takes in around him. GetTargetsForSpecial and GetTargetsBySide choose the
 * main target themselves, while GetTargets and GetTargetInterfaces are given his side and index.
 * In both cases the area is cut from the full list of possible targets, and taunt narrows only the
 * pool for the choice. Sides come in two forms, as seen by the caster and as they are on the
 * board, and ActualSideAffected turns the first into the second. Mixing them up would aim an
 * enemy's special at the wrong side.
 */
#include <algorithm>
#include <iterator>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// None means that the pattern is not a colour, and GetTargetsOfPattern then goes on to the shapes
// around a main target.
ElementType ColorOfPattern(TargetType targetType) {
    switch (targetType) {
        case TargetType::Red: return ElementType::Red;
        case TargetType::Green: return ElementType::Green;
        case TargetType::Blue: return ElementType::Blue;
        case TargetType::Yellow: return ElementType::Yellow;
        case TargetType::Purple: return ElementType::Purple;
        default: return ElementType::None;
    }
}

// One shared status effect is enough, whoever put it there.
bool BearsAnEffectOf(const CharacterSpecialInstance& special, const CharacterInstance& character) {
    return GLH::Any(special.StatusEffectsConfig.Entries(),
                    [&](const auto& entry) { return character.HasStatusEffect(entry.Value->StatusEffect()); });
}

// Of equals the first.
CharacterInstance& GetHeroWithHigherHealth(const CharacterList& pool) {
    // The pool must not be empty, as its first member is the one to beat.
    CharacterInstance* healthiest = At(pool, 0);
    for (CharacterInstance* character : pool) {
        if (character->CurrentHealth > healthiest->CurrentHealth) healthiest = character;
    }
    return *healthiest;
}

}  // namespace

// ---- who can be reached ----

SideAffectedType BattleLogic::ActualSideAffected(bool casterIsEnemy, SideAffectedType side) {
    // Definitions are written from the caster's point of view: Heroes means his own side, so for
    // an enemy caster it becomes Enemies. The result must not be passed in again for the same
    // caster, or it would flip back.
    return casterIsEnemy ? SideAffectedTypeHelper::OppositeOf(side) : side;
}

SideAffectedType BattleLogic::ActualSideAffected(const CharacterInstance& caster, SideAffectedType side) {
    return ActualSideAffected(caster.IsEnemy(), side);
}

// Heroes come before enemies, each group in its own order. That order decides ties later, since
// the choice by health keeps the first of equals.
CharacterList BattleLogic::GetPossibleTargets(SideAffectedType actualSide, SpecialEffectType specialEffectType,
                                              const TargetOptions& options) const {
    CharacterList targets;
    targets.reserve(HeroInstances.size() + CurrentWaveEnemies().size());
    const auto addFrom = [&](SideAffectedType side, const auto& characters) {
        if (actualSide != side && actualSide != SideAffectedType::Both) return;
        for (CharacterInstance* character : characters) {
            if (character->IsPossibleTarget(specialEffectType, options.FilterBySpecialMainEffectType,
                                            options.AllowGhosts)) {
                targets.push_back(character);
            }
        }
    };
    addFrom(SideAffectedType::Heroes, HeroInstances);
    addFrom(SideAffectedType::Enemies, CurrentWaveEnemies());
    return targets;
}

// Damage and EatMinions count as hostile even on the caster's own side. For other effects a
// missing caster counts as a friend, so an effect without a source is not stopped by taunt.
bool BattleLogic::IsFriendlyEffect(const CharacterInstance* caster, const CharacterInstance& target,
                                   SpecialEffectType effectType, bool allowFriendlyFire) {
    if (effectType == SpecialEffectType::Damage || effectType == SpecialEffectType::EatMinions) return false;
    return !caster || caster->IsEnemy() == target.IsEnemy() || allowFriendlyFire;
}

// A taunter draws hostile effects but must not take a friend out of the pool. With hostile A,
// taunting hostile B and friendly D, the result is B and D; with no hostile taunter the pool comes
// back unchanged.
CharacterList BattleLogic::FilterTargetsByTaunt(const CharacterList& pool, const CharacterInstance* caster,
                                                SpecialEffectType effectType) {
    const auto isFriend = [&](const CharacterInstance* other) { return IsFriendlyEffect(caster, *other, effectType); };
    CharacterList targets =
        GLH::Where(pool, [&](const CharacterInstance* other) { return other->HasTaunt() && !isFriend(other); });
    if (targets.empty()) return pool;
    std::ranges::copy_if(pool, std::back_inserter(targets), isFriend);
    return targets;
}

// Drops the fallen, and keeps ghosts just on request.
CharacterList BattleLogic::FilterTargetsByGhost(const CharacterList& pool, bool allowGhosts) {
    return GLH::Where(pool,
                      [&](const CharacterInstance* one) { return one->IsAlive() || (allowGhosts && one->IsGhost()); });
}

CharacterList BattleLogic::GetTauntCharacters(const CharacterList& characters) {
    return GLH::Where(characters, [](const CharacterInstance* character) { return character->HasTaunt(); });
}

// ---- around a main target ----

CharacterList BattleLogic::GetTargetsOfPattern(const CharacterList& possibleTargets, CharacterInstance* mainTarget,
                                               TargetType targetType, SideAffectedType actualSide) const {
    // This and the colours need no main target, so they still work when the caller found nobody at
    // the index. The shapes below give an empty list then.
    if (targetType == TargetType::All) return possibleTargets;
    if (const ElementType color = ColorOfPattern(targetType); color != ElementType::None) {
        return GLH::Where(possibleTargets, [color](const CharacterInstance* one) { return one->Element() == color; });
    }
    if (!mainTarget) return {};
    switch (targetType) {
        // The main target is returned without a check that he is among the possible ones, which
        // lets a caster aim at himself even if the list left him out.
        case TargetType::Single: return {mainTarget};
        case TargetType::NearToTargetMinor:
        case TargetType::NearToTarget:
            return GLH::Where(possibleTargets, [&](const CharacterInstance* one) { return mainTarget->IsNear(*one); });
        case TargetType::Touching: {
            CharacterList touching;
            AddTouchingTargets(*mainTarget, touching, ActualSideAffected(*mainTarget, actualSide));
            // The walk starts at the main target without entering him, but comes back to him
            // through his neighbours, so he has to be taken out at the end.
            std::erase(touching, mainTarget);
            return touching;
        }
        default: return {};
    }
}

// The target's neighbours, then theirs, depth first.
void BattleLogic::AddTouchingTargets(CharacterInstance& target, CharacterList& result,
                                     SideAffectedType actualSide) const {
    // GetTargetInterfaces leaves out the extra targets that a special's property may add; the walk
    // is about position alone.
    CharacterList found = GetTargetInterfaces(TargetType::NearToTarget, target.IsEnemy(), target.Index, actualSide,
                                              SpecialEffectType::None);
    // Dropping those already found is what ends the recursion. Two neighbours would otherwise send
    // the walk back and forth between them forever.
    std::erase_if(found, [&](CharacterInstance* near) { return near == &target || GLH::ArrayContains(result, near); });
    // The finds must be entered before the recursion, so that the deeper calls see them. In a row
    // A, B, C with the walk starting at B, A and C are entered first, then A's call adds B, and
    // C's call finds nobody new.
    result.insert(result.end(), found.begin(), found.end());
    for (CharacterInstance* near : found) AddTouchingTargets(*near, result, actualSide);
}

CharacterList BattleLogic::AddExtraTargetsIfNeeded(CharacterInstance* caster, CharacterInstance& mainTarget,
                                                   CharacterList currentTargets, const CharacterList& pool) {
    const CharacterSpecialInstance* special = caster ? caster->GetSpecial() : nullptr;
    // Without a caster, a special or a property the pattern's own targets stand.
    if (!special || special->Properties.empty()) return currentTargets;
    CharacterList candidates = pool;  // the property takes from it
    // Only the first property is asked, and its answer replaces the list instead of being added to
    // it.
    return special->Properties.front()->GetExtraTargetsForDirectEffect(*caster, &mainTarget, currentTargets, candidates,
                                                                       *this);
}

CharacterList BattleLogic::FilterTargetsByType(const CharacterList& possibleTargets, CharacterInstance& mainTarget,
                                               TargetType targetType, SideAffectedType actualSide,
                                               CharacterInstance* caster, bool addPropertyTargets) {
    CharacterList targets = GetTargetsOfPattern(possibleTargets, &mainTarget, targetType, actualSide);
    // With All there is nobody left to add, so the property is not asked.
    if (!addPropertyTargets || targetType == TargetType::All || possibleTargets.empty()) return targets;
    return AddExtraTargetsIfNeeded(caster, mainTarget, std::move(targets), possibleTargets);
}

CharacterList BattleLogic::GetTargets(TargetType targetType, bool targetIsEnemy, int32_t targetIndex,
                                      SideAffectedType actualSide, SpecialEffectType specialEffectType,
                                      CharacterInstance* caster, const TargetOptions& options) {
    // Without an index the answer is empty even for All and the colours, unlike an index at which
    // nobody stands.
    if (targetIndex == NoTargetIndex) return {};
    const CharacterList possible = GetPossibleTargets(actualSide, specialEffectType, options);
    CharacterInstance* mainTarget = GetCharacter(targetIsEnemy, targetIndex);
    if (!mainTarget) return GetTargetsOfPattern(possible, nullptr, targetType, actualSide);
    return FilterTargetsByType(possible, *mainTarget, targetType, actualSide, caster, options.AddPropertyTargets);
}

// The const counterpart of GetTargets: no caster, no property targets, and default options for who
// is possible.
CharacterList BattleLogic::GetTargetInterfaces(TargetType targetType, bool targetIsEnemy, int32_t targetIndex,
                                               SideAffectedType actualSide, SpecialEffectType specialEffectType) const {
    if (targetIndex == NoTargetIndex) return {};
    return GetTargetsOfPattern(GetPossibleTargets(actualSide, specialEffectType),
                               GetCharacter(targetIsEnemy, targetIndex), targetType, actualSide);
}

CharacterList BattleLogic::GetSpecialStatusEffectTargets(const StatusEffectDefinition& definition,
                                                         CharacterInstance& caster, int32_t mainTargetIndex) {
    const SideAffectedType side = ActualSideAffected(caster, definition.SideAffected);
    // The centre goes by the side as the definition has it, not the turned one. An enemy at index
    // 2 whose effect is for Heroes supports his own side, so the area lies around index 2 among
    // the enemies; other effects lie around the main target of the cast.
    const int32_t centre = definition.SideAffected == SideAffectedType::Heroes ? caster.Index : mainTargetIndex;
    return GetTargets(definition.StatusTargetType, side == SideAffectedType::Enemies, centre, side,
                      SpecialEffectType::None, &caster);
}

// ---- where the rules choose the main target: taunt steers only that choice, not the area around it ----

CharacterInstance& BattleLogic::ChooseTargetHero(const CharacterList& pool) {
    // Either way the pool must have a member, since the result is a reference. The pool may hold
    // enemies too when a hero's special comes through ChooseMainTarget.
    return AttackHeroesWithHigherHealth ? GetHeroWithHigherHealth(pool) : *Pick(pool);
}

CharacterInstance& BattleLogic::SelectRandomTarget(const CharacterList& pool) {
    GLH::Assert(!pool.empty());
    return *At(pool, Random.NextInt(static_cast<int32_t>(pool.size())));
}

CharacterInstance& BattleLogic::ChooseMainTarget(SideAffectedType sideAffected, CharacterInstance& caster,
                                                 const CharacterList& pool) {
    // The side here is the caster's view, so Heroes means his own. Possession takes this away, and
    // he then chooses from the pool like anyone else. When he aims at himself the pool is not
    // looked at.
    const bool aimsAtItself =
        sideAffected == SideAffectedType::Heroes && !caster.HasStatusEffect(StatusEffectType::Possession);
    return aimsAtItself ? caster : ChooseTargetHero(pool);
}

ChosenTargets BattleLogic::GetTargetsForSpecial(const CharacterSpecialInstance& special, CharacterInstance& caster,
                                                const TargetOptions& options) {
    const SideAffectedType side = ActualSideAffected(caster, special.SideAffected());
    const SpecialEffectType effect = special.MainSpecialEffectType();
    CharacterList possible = GetPossibleTargets(side, effect, {.AllowGhosts = options.AllowGhosts});
    // Those who already bear one of the effects leave the possible targets altogether, so they are
    // missing from the area as well as from the choice. If that leaves nobody, the special gets no
    // target.
    if (special.EnemyDoesNotChooseMainTargetWithSameStatusEffect()) {
        std::erase_if(possible, [&](const CharacterInstance* one) { return BearsAnEffectOf(special, *one); });
    }
    if (possible.empty()) return {};

    CharacterList pool = FilterTargetsByTaunt(possible, &caster, effect);
    if (options.AllowGhosts && options.PrioritizeAliveTargets) {
        // Ghosts remain in the pool when it holds nobody alive, so the choice below still has
        // someone to take.
        if (CharacterList living = FilterTargetsByGhost(pool, false); !living.empty()) pool = std::move(living);
    }
    // The untranslated side is passed on purpose of the test inside, which asks whether the caster
    // supports his own.
    CharacterInstance& mainTarget = ChooseMainTarget(special.SideAffected(), caster, pool);
    // The area comes from the possible targets and not from the pool, so neighbours of a taunter
    // are still reached.
    return {&mainTarget, FilterTargetsByType(possible, mainTarget, special.TypeOfTarget(), side, &caster,
                                             options.AddPropertyTargets)};
}

CharacterList BattleLogic::GetTargetsBySide(SideAffectedType sideAffected, TargetType targetType,
                                            SpecialEffectType specialEffectType, CharacterInstance& caster,
                                            bool allowGhosts) {
    const SideAffectedType side = ActualSideAffected(caster, sideAffected);
    const CharacterList possible = GetPossibleTargets(side, specialEffectType, {.AllowGhosts = allowGhosts});
    if (possible.empty()) return {};
    // The filtered pool is a temporary that dies with this statement. The reference outlives it
    // because it refers to the character, to whom the pool merely pointed.
    CharacterInstance& mainTarget =
        ChooseMainTarget(sideAffected, caster, FilterTargetsByTaunt(possible, &caster, specialEffectType));
    return GetTargetsOfPattern(possible, &mainTarget, targetType, side);
}

}  // namespace morvik

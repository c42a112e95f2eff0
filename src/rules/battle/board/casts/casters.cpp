/*
 * Settles who may cast a special and at whom, then hands caster and targets to UseSpecial and
 * passes the records it returns on to Handler. The casts ordered by the player, a hero's own and
 * the level's event special, share CastHeroSpecial and finish by calling StartUserTurn. An enemy's
 * cast only reports whether it took place, and leaves the flow of the turn to whoever asked for
 * it. A caster's families may follow up with specials of their own, drawn by chance in
 * DrawFamilySpecial.
 */
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/map/level_properties.h"

namespace morvik {

// Who casts a special, when, and at whom. What a cast does is in cast.cpp.

// ---- a hero, on the player's order ----

BattleActionResultCode BattleLogic::CanUseHeroSpecial(int32_t heroIndex) const {
    // CanUseSpecial alone decides; the tests after it only look for the reason to report. The
    // first that fits wins, so a dead hero without full mana is reported as DeadHeroUsed and not
    // as NotEnoughMana. A refusal that none of them explains ends as NoSpecialPower.
    const HeroInstance* hero = GetHeroInstance(heroIndex);
    if (!hero) return BattleActionResultCode::NoSpecialPower;
    if (hero->CanUseSpecial()) return BattleActionResultCode::Ok;
    if (!hero->IsAlive()) return BattleActionResultCode::DeadHeroUsed;
    if (hero->CurrentMana < hero->MaxMana) return BattleActionResultCode::NotEnoughMana;
    if (hero->HasStatusEffect(StatusEffectType::Silence)) return BattleActionResultCode::Silenced;
    if (hero->HasStatusEffect(StatusEffectType::Possession)) return BattleActionResultCode::Possessed;
    if (hero->HasStatusEffect(StatusEffectType::SpellSlay)) return BattleActionResultCode::SpellSlay;
    return BattleActionResultCode::NoSpecialPower;
}

void BattleLogic::UseHeroSpecial(int32_t heroIndex, int32_t clickedTargetIndex, bool clickedTargetIsEnemy) {
    // CanUseHeroSpecial is not asked again here, so the caller has to have done so.
    HeroInstance& hero = Present(GetHeroInstance(heroIndex));
    const int32_t targetIndex = ClickedIndex(clickedTargetIsEnemy, clickedTargetIndex);
    CastHeroSpecial(Present(hero.GetSpecial()), hero, clickedTargetIsEnemy, targetIndex, CastKind::Own);
    // The board is brought up to date between the hero's own cast and the families', because the
    // test below and the follow-ups work on whoever stands there now.
    RemoveEnemiesWithoutHealthPoints();
    SpawnNewHordeEnemiesIfNeeded();

    if (EnemiesAliveAnywhere()) {
        for (const std::string& family : hero.Families()) {
            CharacterSpecialInstance* special = DrawFamilySpecial(hero, family);
            // The follow-ups keep the target the player clicked for the hero's own special; it is
            // not chosen anew, even if that target has just fallen.
            if (special) CastHeroSpecial(*special, hero, clickedTargetIsEnemy, targetIndex, CastKind::Family);
        }
    }
    // The family casts may have killed too, so the removal and the refill are done a second time
    // before the turn moves on.
    RemoveEnemiesWithoutHealthPoints();
    hero.ResetCustomSpecialsIfNeeded(Random, false);
    SpawnNewHordeEnemiesIfNeeded();
    StartUserTurn(true);
}

void BattleLogic::CastHeroSpecial(CharacterSpecialInstance& special, HeroInstance& hero, bool targetIsEnemy,
                                  int32_t targetIndex, CastKind kind) {
    CharacterList targets =
        GetTargets(special.TypeOfTarget(), targetIsEnemy, targetIndex, special.SideAffected(),
                   special.MainSpecialEffectType(), &hero, {.AllowGhosts = true, .AddPropertyTargets = true});
    const SpecialActions records = UseSpecial(special, hero, std::move(targets), targetIsEnemy, targetIndex, kind);
    // The two flags tell Handler what kind of cast this was. Own gives false and false, Family
    // true and false, Event false and true.
    Handler->CastHeroSpecial(special, hero, records, kind == CastKind::Family, kind == CastKind::Event);
}

// The special with which a family follows up its member's, if it has one and is lucky.
CharacterSpecialInstance* BattleLogic::DrawFamilySpecial(CharacterInstance& caster, const std::string& family) {
    const FamilyConfiguration& config = *_battleConfig.Families.Item(family);
    // The id is tested before the draw, so a family without a special uses up no random number.
    // Swapping the two would shift every later draw from Random.
    if (config.FamilySpecialId.empty() || !Random.NextBool(config.SpecialTriggerChancePerMil)) return nullptr;
    CharacterSpecialInstance& special = Own(caster.GetFamilySpecial(family, _battleConfig));
    const auto* choice = special.GetSpecialProperty<RandomSpecialPropertyInstance>(SpecialProperty::RandomSpecial);
    if (!choice) return &special;
    auto chosen =
        choice->RandomSpecialInstance(*this, _battleConfig, special.Level, caster.GetAttack(true, true), false);
    return chosen ? &Own(std::move(chosen)) : &special;
}

// ---- an enemy ----

bool BattleLogic::UseEnemySpecial(EnemyInstance& enemy) {
    if (!enemy.CanUseSpecial() || enemy.HasStatusEffect(StatusEffectType::Paralyze) ||
        enemy.IsStunnedByWeakPointHits() || !AreHeroesAlive()) {
        return false;
    }
    CharacterSpecialInstance& special = Present(enemy.GetSpecial());
    // Nobody clicks for an enemy, so the main target comes out of the targeting rules together
    // with the list.
    ChosenTargets chosen = GetTargetsForSpecial(
        special, enemy, {.AllowGhosts = true, .AddPropertyTargets = true, .PrioritizeAliveTargets = true});
    // Leaving here changes nothing about the enemy: its attack is not delayed and no family
    // follows up. A special whose main effect is None goes on without a main target, and the enemy
    // itself then stands in as the centre.
    if (!chosen.MainTarget && special.MainSpecialEffectType() != SpecialEffectType::None) return false;

    const CharacterInstance& main = chosen.MainTarget ? *chosen.MainTarget : enemy;
    const SpecialActions records = UseSpecial(special, enemy, std::move(chosen.Targets), main.IsEnemy(), main.Index);
    enemy.DelayTurnsToAttack(1);
    // Handler hears of the enemy's own cast before its families cast, so the casts reach it in the
    // order in which they happened.
    Handler->CastEnemySpecial(special, enemy, records, false);
    CastEnemyFamilySpecials(enemy);
    enemy.ResetCustomSpecialsIfNeeded(Random, false);
    return true;
}

void BattleLogic::CastEnemyFamilySpecials(EnemyInstance& enemy) {
    for (const std::string& family : enemy.Families()) {
        CharacterSpecialInstance* special = DrawFamilySpecial(enemy, family);
        if (!special) continue;
        // Unlike a hero's follow-ups, which reuse the clicked target, each of an enemy's looks for
        // its own targets.
        auto [main, targets] = GetTargetsForSpecial(*special, enemy, {.AllowGhosts = true, .AddPropertyTargets = true});
        // The cast below reads main, so a follow-up that finds nobody has to be dropped first.
        if (targets.empty()) continue;
        const SpecialActions records =
            UseSpecial(*special, enemy, std::move(targets), main->IsEnemy(), main->Index, CastKind::Family);
        Handler->CastEnemySpecial(*special, enemy, records, true);
    }
}

// ---- the possessed, by themselves at the end of their side's turn ----

void BattleLogic::ApplyPossessionIfNeeded(bool heroesTurn) {
    if (!heroesTurn) {
        for (EnemyInstance* enemy : CurrentWaveEnemies()) {
            if (enemy->HasStatusEffect(StatusEffectType::Possession) && !enemy->WasStunnedByWeakPointHits) {
                // A possessed enemy goes through the ordinary enemy cast, with its delay and
                // family follow-ups. A possessed hero below casts only the special itself, without
                // families and without ResetCustomSpecialsIfNeeded.
                UseEnemySpecial(*enemy);
            }
        }
        return;
    }
    for (HeroInstance* hero : HeroInstances) {
        if (!hero->HasStatusEffect(StatusEffectType::Possession) || !hero->CanUseSpecial()) continue;
        CharacterSpecialInstance& special = Present(hero->GetSpecial());
        auto [main, targets] = GetTargetsForSpecial(special, *hero, {.AddPropertyTargets = true});
        if (!main) continue;
        const SpecialActions records = UseSpecial(special, *hero, std::move(targets), main->IsEnemy(), main->Index);
        Handler->CastHeroSpecial(special, *hero, records, false, false);
    }
}

// ---- the level's event special ----

bool BattleLogic::CanCastEventSpecial() const {
    if (!CurrentEventSpecial) return false;
    // Where the level has the mana property, mana alone decides and collected elements are not
    // looked at. With a MaxMana of 100, a charge of 100 is enough and 99 is not.
    if (const auto* event = FindLevelProperty<EventSpecialPropertyConfiguration>()) {
        return _currentEventSpecialMana >= event->MaxMana;
    }
    const auto* code = FindLevelProperty<CodeElementsPropertyConfiguration>();
    return code && std::ssize(Present(CurrentCodeElements)) == code->MaxElementCount;
}

BattleActionResultCode BattleLogic::CanUseEventSpecial() const {
    const auto* code = FindLevelProperty<CodeElementsPropertyConfiguration>();
    // Missing elements are reported before missing mana. With 3 of 4 elements the answer is
    // NoSpecialPower however full the charge is; with 4 of 4 and 60 of 100 mana it is
    // NotEnoughMana.
    if (!CurrentEventSpecial || (code && std::ssize(Present(CurrentCodeElements)) < code->MaxElementCount)) {
        return BattleActionResultCode::NoSpecialPower;
    }
    const auto* event = FindLevelProperty<EventSpecialPropertyConfiguration>();
    const bool isCharging = event && _currentEventSpecialMana < event->MaxMana;
    return isCharging ? BattleActionResultCode::NotEnoughMana : BattleActionResultCode::Ok;
}

void BattleLogic::UseEventSpecial() {
    // At the first living enemy, or else at the last ghost.
    int32_t targetIndex = 0;
    for (const EnemyInstance* enemy : CurrentWaveEnemies()) {
        // With ghosts at 0 and 1 and a living enemy at 2, the index moves from 0 to 1 to 2 and the
        // loop stops. If there is neither kind, it stays 0.
        if (enemy->IsAlive() || enemy->IsGhost()) targetIndex = enemy->Index;
        if (enemy->IsAlive()) break;
    }
    // The charge is spent before the cast, so nothing that the cast sets off still finds it full.
    _currentEventSpecialMana = 0;
    // The event has no caster of its own, so the first living hero lends himself. The kind Event
    // is what tells Handler the difference.
    CastHeroSpecial(Present(CurrentEventSpecial), GetFirstAliveHero(), true, targetIndex, CastKind::Event);

    if (LevelProperties.ContainsKey(LevelPropertyType::EventSpecial)) Handler->UpdateEventSpecialMana(0);
    if (CurrentCodeElements) {
        CurrentCodeElements->clear();
        Handler->ClearCodeElements();
    }
    if (HouseRules()) {
        RemoveEnemiesWithoutHealthPoints();
        SpawnNewHordeEnemiesIfNeeded();
    }
    StartUserTurn(true);
}

}  // namespace morvik

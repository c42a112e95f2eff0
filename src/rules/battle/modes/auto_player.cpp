/*
 * Picks actions for a battle that plays itself and can drive one to its end. NextAction tries
 * casts first, then a special tile, then a switch, and returns the action without applying it;
 * PlayToTheEnd applies each through the battle record and asks again. Targets come from the battle
 * logic as a list, which taunt, ghosts and the marked enemy narrow down before a random pick
 * settles the rest. Those picks advance the player's own generator, so an extra or missing draw
 * changes all later choices.
 */
#include "rules/battle/modes/auto_player.h"

#include <utility>

#include "rules/battle/board/casts/item_use.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/common/glh.h"
#include "rules/model/items/item_configuration.h"

namespace morvik {

namespace {

// Kept in the same list as the heroes' Index values, so it must differ from all of them.
constexpr int32_t EventCaster = -1;  // beside the heroes' slots

}  // namespace

std::shared_ptr<BattleAction> AutoPlayer::NextAction(int32_t targetEnemyIndex) {
    // The exchange stores the current turn and yields the previous one. Going from turn 4 to 5 it
    // yields 4, so the list is cleared; a second call in turn 5 yields 5 and the list stays.
    if (std::exchange(_turnOfCasts, _battle.CurrentTurn) != _battle.CurrentTurn) _castersOfTurn.clear();
    const auto mayCast = [&](int32_t caster) { return !GLH::ArrayContains(_castersOfTurn, caster); };
    // The caster is noted when the action is handed out, not when it is performed, so a cast that
    // the battle refuses is not offered again in that turn.
    const auto cast = [&](int32_t caster, std::shared_ptr<BattleAction> action) {
        _castersOfTurn.push_back(caster);
        return action;
    };
    if (mayCast(EventCaster)) {
        if (auto action = EventSpecialAction()) return cast(EventCaster, action);
    }
    for (const HeroInstance* hero : _battle.CurrentHeroes()) {
        if (!mayCast(hero->Index)) continue;
        if (auto action = HeroSpecialAction(*hero, targetEnemyIndex, true)) return cast(hero->Index, action);
    }
    // Tiles and switches are not noted as casts are, so one turn may see several of them.
    if (auto action = SpecialTileAction()) return action;
    Position p1, p2;
    if (!FindValidMove(p1, p2)) return nullptr;
    return std::make_shared<SwitchElementsAction>(0, 0, p1.X, p1.Y, p2.X, p2.Y, true);
}

// Needs a battle whose Logic is already made. The callback must not reset or replace that Logic,
// since both the loop and the player hold plain references to it. The generator is a copy, so the
// record's own stays as the battle began.
void AutoPlayer::PlayToTheEnd(BattleData& battle, int32_t maxTurns, const std::function<void()>& afterAction) {
    const BattleLogic& logic = Present(battle.Logic);
    AutoPlayer player(logic, battle.GetRandomCopy());
    // The limit is compared with the battle's turn number, not with turns played here: a battle
    // taken up at turn 30 with a limit of 200 gets at most 170 more.
    while (!logic.IsBattleFinished() && logic.CurrentTurn < maxTurns) {
        const std::shared_ptr<BattleAction> action = player.NextAction();
        if (!action) return;
        battle.PerformAction(action);
        if (afterAction) afterAction();
    }
}

// Visits each cell once from a random start, wrapping round the edges, so that no corner is
// favoured. With 5 rows and a start of 2 the rows come as 1, 0, 4, 3, 2. Both numbers are drawn
// even when no tile is found.
std::shared_ptr<BattleAction> AutoPlayer::SpecialTileAction() {
    const int32_t startColumn = _random.NextInt(BattleLogic::Columns);
    const int32_t startRow = _random.NextInt(BattleLogic::Rows);
    for (int32_t row = BattleLogic::Rows - 1; row >= 0; row--) {
        for (int32_t column = 0; column < BattleLogic::Columns; column++) {
            const Position cell{(startColumn + column) % BattleLogic::Columns, (startRow + row) % BattleLogic::Rows};
            if (_battle.GetElement(cell).IsTriggeredType()) {
                return std::make_shared<TriggerSpecialElementAction>(0, 0, cell.X, cell.Y, true);
            }
        }
    }
    return nullptr;
}

// ---- specials ----

std::shared_ptr<BattleAction> AutoPlayer::EventSpecialAction() const {
    if (!_battle.CanCastEventSpecial() || !_battle.EnemiesAliveInCurrentWave()) return nullptr;
    const HeroInstance* caster =
        GLH::RandomFirst(_battle.CurrentHeroes(), [](const HeroInstance* hero) { return hero->IsAlive(); });
    // The living hero only serves the check of targets; the action itself names no caster.
    if (!caster || !HasValidSpecialTargets(Present(_battle.CurrentEventSpecial), *caster, true)) return nullptr;
    return std::make_shared<UseEventSpecialAction>(0, 0, true);
}

std::shared_ptr<BattleAction> AutoPlayer::HeroSpecialAction(const CharacterInstance& hero, int32_t targetEnemyIndex,
                                                            bool autoMove) {
    // An automatic cast does not count ghosts as possible targets here, while one made by hand may
    // go ahead with ghosts alone.
    if (!hero.CanUseSpecial() || !_battle.EnemiesAliveInCurrentWave() || !HasValidSpecialTargets(hero, !autoMove)) {
        return nullptr;
    }
    const CharacterSpecialInstance& special = Present(hero.GetCurrentSpecial());
    const SideAffectedType side = special.SideAffected();
    const auto& effects = special.SpecialEffects();
    // Ghosts are let in whatever autoMove says; the choice below prefers the living.
    const CharacterList candidates = BattleLogic::FilterTargetsByTaunt(
        _battle.GetPossibleTargets(side, special.MainSpecialEffectType(), {.AllowGhosts = true}), &hero,
        effects.empty() ? SpecialEffectType::None : effects.front().EffectType);
    const int32_t mainIndex = GetRandomMainTargetIfNeeded(candidates, special, targetEnemyIndex);
    const auto aimedAt = [&](const CharacterInstance& target) {
        return std::make_shared<UseHeroSpecialAction>(0, 0, hero.Index, target.Index, target.IsEnemy(), autoMove);
    };

    // Such a special is aimed at its own caster. With no candidates it is still cast if one of its
    // status effects reaches somebody.
    if (side == SideAffectedType::Heroes || side == SideAffectedType::Both) {
        const bool reachesNobody =
            candidates.empty() && GetHeroSpecialStatusTargets(special, hero.Index, mainIndex).empty();
        return reachesNobody ? nullptr : aimedAt(hero);
    }
    if (candidates.empty()) return nullptr;
    if (side == SideAffectedType::Enemies) {
        // The marked enemy counts only if it passed the taunt filter and is no ghost. With 2
        // marked but only 0 and 1 left, the choice falls to the line below. A fully random special
        // that drew a living enemy finds it here, without a second draw.
        for (const CharacterInstance* candidate : candidates) {
            if (candidate->Index == mainIndex && !candidate->IsGhost()) return aimedAt(*candidate);
        }
    }
    // A single candidate is taken without a draw, even a ghost.
    return aimedAt(candidates.size() == 1 ? *candidates.front() : ChooseTargetForSpecial(candidates));
}

bool AutoPlayer::HasValidSpecialTargets(const CharacterInstance& character, bool allowGhosts) const {
    const CharacterSpecialInstance* special = character.GetCurrentSpecial();
    return special && HasValidSpecialTargets(*special, character, allowGhosts);
}

bool AutoPlayer::HasValidSpecialTargets(const CharacterSpecialInstance& special, const CharacterInstance& caster,
                                        bool allowGhosts) const {
    const SpecialEffectType effect = special.MainSpecialEffectType();
    // A special without a main effect may still be worth casting for its status effects. No enemy
    // has been chosen at this point, hence NoTargetIndex.
    if (effect == SpecialEffectType::None &&
        !GetHeroSpecialStatusTargets(special, caster.Index, BattleLogic::NoTargetIndex).empty()) {
        return true;
    }
    return !_battle.GetPossibleTargets(special.SideAffected(), effect, {.AllowGhosts = allowGhosts}).empty();
}

CharacterList AutoPlayer::GetHeroSpecialStatusTargets(const CharacterSpecialInstance& special, int32_t casterIndex,
                                                      int32_t enemyTargetIndex) const {
    CharacterList targets;
    // Effects on enemies spread from the chosen enemy, the others from the caster. Somebody
    // reached by two effects is listed twice, so the size is no head count.
    for (const StatusEffectDefinition* definition : special.StatusEffectsDefinitions.Values()) {
        const bool atEnemies = definition->SideAffected == SideAffectedType::Enemies;
        const CharacterList reached = _battle.GetTargetInterfaces(definition->StatusTargetType, atEnemies,
                                                                  atEnemies ? enemyTargetIndex : casterIndex,
                                                                  definition->SideAffected, SpecialEffectType::None);
        targets.insert(targets.end(), reached.begin(), reached.end());
    }
    return targets;
}

// ---- targets ----

int32_t AutoPlayer::GetRandomMainTargetIfNeeded(const CharacterList& candidates,
                                                const CharacterSpecialInstance& special, int32_t defaultIndex) {
    const bool isFullyRandom = GLH::Any(special.Properties, [](const auto& property) {
        const ISpecialPropertyWithAdditionalTargets* chain = property->Config.WithAdditionalTargets();
        return chain && chain->GetIsFullyRandom();
    });
    // The check for candidates must come before the draw, which needs at least one.
    return isFullyRandom && !candidates.empty() ? ChooseTargetForSpecial(candidates).Index : defaultIndex;
}

// The list must not be empty. Of one ghost and two living, the draw is between the two living.
const CharacterInstance& AutoPlayer::ChooseTargetForSpecial(const CharacterList& targets) {
    const CharacterList living =
        GLH::Where(targets, [](const CharacterInstance* target) { return !target->IsGhost(); });
    const CharacterList& pool = living.empty() ? targets : living;
    return *At(pool, _random.NextInt(static_cast<int32_t>(pool.size())));
}

const CharacterInstance* AutoPlayer::GetAutoCastTarget(const BattleItemConfiguration& item) {
    const CharacterList targets =
        GLH::Where(_battle.GetPossibleTargets(item.SideAffected, item.DirectSpecialEffectType),
                   [&](const CharacterInstance* one) { return IsOfUse(item, *one, _battle); });
    // Nothing is drawn when the item helps nobody, so the generator stays where it was.
    return targets.empty() ? nullptr : At(targets, _random.NextInt(static_cast<int32_t>(targets.size())));
}

}  // namespace morvik

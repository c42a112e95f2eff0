/*
 * Plays a battle until it is finished or a limit is reached, with the AutoPlayer or with a hand
 * that weighs the possible moves as a person might. NextAction() tries an event's special, then
 * the heroes' specials, then the best move on the board. Moves are tried on copies of the board
 * and valued in points of damage, where _shot is the measure for whatever is not damage itself;
 * BestMove() sets it before it values anything. Only PlayBattle() changes the real battle, with
 * the action it was given.
 */
#include "tests/balance/hands.h"

#include <algorithm>
#include <functional>
#include <map>
#include <vector>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/board/tiles/board.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/skills/character_special_instance.h"

namespace morvik {

namespace {

constexpr double ManaWorth = 0.35;    // of a shot's damage, for what it charges
constexpr double Misjudgement = 0.6;  // of each move, by the one who errs
constexpr int32_t OverlooksOneIn = 3;
constexpr int32_t RoundsForeseen = 3;

// Looks at every switch and takes the one that hurts and charges most, aims specials, and keeps heals until somebody is
// hurt.
class PersonsHand {
public:
    // _random is a copy, so what this hand draws for its guesses does not move the caller's
    // generator.
    PersonsHand(BattleLogic& battle, const DeterministicRandom& random, bool errs)
        : _battle(battle), _random(random), _auto(battle, random), _errs(errs) {}

    std::shared_ptr<BattleAction> NextAction() {
        if (auto action = _auto.EventSpecialAction()) return action;
        // The first hero who is ready and wanted acts; the others are looked at again in the next
        // call.
        for (HeroInstance* hero : _battle.CurrentHeroes()) {
            if (!hero->CanUseSpecial() || !IsWanted(*hero)) continue;
            // The one who errs overlooks at most one special a turn: once _overlooked holds the
            // current turn, nothing more is drawn for it. Each ready and wanted special before
            // that has a chance of one in three to be missed.
            if (_errs && _overlooked != _battle.CurrentTurn && _random.NextInt(OverlooksOneIn) == 0) {
                _overlooked = _battle.CurrentTurn;
                continue;
            }
            if (auto action = _auto.HeroSpecialAction(*hero, BestTarget(*hero), true)) return action;
        }
        return BestMove();
    }

private:
    using Healths = std::map<EnemyInstance*, double>;

    // Wants anything but a heal for the heroes at once. A heal waits until a living hero is below
    // half, or the living together are below three quarters: shares of 0.9, 0.8 and 0.5 add up to
    // 2.2, less than 2.25, so it is wanted though nobody is below half.
    bool IsWanted(HeroInstance& hero) {
        const CharacterSpecialInstance& special = Present(hero.GetSpecial());
        if (special.SideAffected() != SideAffectedType::Heroes ||
            special.MainSpecialEffectType() != SpecialEffectType::Heal)
            return true;
        double lowest = 1, sum = 0;
        int32_t alive = 0;
        for (const HeroInstance* friendly : _battle.CurrentHeroes()) {
            // The fallen are left out, or their share of 0 would make each heal look wanted.
            if (!friendly->IsAlive()) continue;
            const double share = double(friendly->CurrentHealth) / std::max(1, friendly->CurrentMaxHealth);
            lowest = std::min(lowest, share);
            sum += share;
            alive++;
        }
        // With nobody alive this is false, as lowest is still 1 and both sides of the second
        // comparison are 0.
        return lowest < 0.5 || sum < 0.75 * alive;
    }

    // Colour first, then whom the blow finishes, then the one who strikes next.
    int32_t BestTarget(HeroInstance& hero) {
        int32_t best = BattleLogic::NoTargetIndex;
        double most = 0;
        for (EnemyInstance* enemy : _battle.CurrentAliveEnemies()) {
            // An enemy of a weak colour at full health who strikes in 2 turns gets 1.4 + 0.1 =
            // 1.5. One without that, at half health and about to strike, gets 1.0 + 0.3 + 0.15 =
            // 1.45 and is passed over. Being a boss adds 0.5, more than the colour does.
            double value = ElementTypeHelper::IsStrongAgainst(hero.Element(), enemy->Element()) ? 1.4 : 1.0;
            value += enemy->IsBoss() ? 0.5 : 0;
            value += 0.3 / (1 + std::max(0, enemy->CurrentTurnsToAttack()));
            value += 0.3 * (1 - double(enemy->CurrentHealth) / std::max(1, enemy->CurrentMaxHealth));
            // Of two with the same value the earlier one is kept.
            if (value <= most) continue;
            most = value;
            best = enemy->Index;
        }
        return best;
    }

    // What the heroes of one colour make of a tile: their attack together, whether one of them can
    // still use mana, and whether there is such a hero at all.
    struct Colour {
        int32_t Attack = 0;
        bool Charges = false;
        bool HasHero = false;
    };

    Colour ColourOf(ElementType element, ElementType enemy) {
        Colour colour;
        for (HeroInstance* hero : _battle.CurrentHeroes()) {
            if (hero->Element() != element) continue;
            colour.Attack += hero->CurrentAttackPowerForNormalAttacks(
                {.AdjustedForPvp = true,
                 .IsStrongElementAttack = ElementTypeHelper::IsStrongAgainst(element, enemy),
                 .EnemyElement = enemy});
            // Mana is of use only to a living hero who is not full yet.
            colour.Charges |= hero->IsAlive() && hero->CurrentMana < hero->MaxMana;
            colour.HasHero = true;
        }
        return colour;
    }

    // Finds whom a shot up column x would hit: the enemy with the smallest bottom position of
    // those who cover the column. It goes by the foreseen healths and not by the enemy's own, so
    // one who has fallen in the forecast lets later shots through.
    EnemyInstance* FirstInColumn(int32_t x, const Healths& healths) {
        EnemyInstance* first = nullptr;
        for (EnemyInstance* enemy : _battle.CurrentWaveEnemies()) {
            const int32_t left = enemy->LeftPositionPerMil();
            const auto health = healths.find(enemy);
            if (health == healths.end() || health->second <= 0 || enemy->IsRemovedFromBattle) continue;
            // Positions are in thousandths of a column, and an enemy between two columns covers
            // both: from 1500 with a size of 2 it reaches from column 1 to column 3.
            if (x < left / 1000 || x >= (left + 999) / 1000 + enemy->SizeInColumns()) continue;
            if (!first || enemy->BottomPositionPerMil() < first->BottomPositionPerMil()) first = enemy;
        }
        return first;
    }

    // Adds up what the matched tiles bring, and takes their damage from healths, so that later
    // tiles and rounds meet the enemies as they would then be.
    double WorthOfMatched(Board& board, int32_t round, Healths& healths) {
        double worth = 0;
        for (int32_t n = 0; n < Board::TotalElements; n++) {
            const Position position = Board::PositionOf(n);
            const GridElementState& cell = board[position];
            // Tiles without a colour are the unknown ones that Settle() puts in at the top.
            if (!cell.IsMatched || cell.Element.Color == ElementType::None) continue;
            if (cell.Element.Special == SpecialElementType::Frozen) {
                // A frozen tile has a small fixed worth and neither shoots nor charges here.
                worth += 5;
                continue;
            }
            EnemyInstance* enemy = FirstInColumn(position.X, healths);
            const Colour colour = ColourOf(cell.Element.Color, enemy ? enemy->Element() : ElementType::None);
            if (enemy && colour.HasHero) {
                const ElementType element = cell.Element.Color;
                DamageTerms terms;
                terms.IsStrongElementAttack = ElementTypeHelper::IsStrongAgainst(element, enemy->Element());
                terms.IsWeakElementAttack =
                    !terms.IsStrongElementAttack && ElementTypeHelper::IsWeakAgainst(element, enemy->Element());
                terms.IsWeaponAttack = true;
                terms.IsWeakPointHit = enemy->IsWeakPoint(position.X);
                // The bonus grows with the chain: 100 per mil in the first round, 200 in the
                // second, 300 in the third.
                terms.ComboDamageBonusPerMil = 100 * round;
                const double damage =
                    _battle.GetDamage(colour.Attack, enemy->CurrentDefense({.AttackElement = element}), terms, _random);
                double& health = healths[enemy];
                // Damage beyond the health that is left counts for nothing: a shot of 80 at an
                // enemy with 50 adds 50 and leaves -30. The bonus below comes once for each enemy,
                // since FirstInColumn() no longer finds him.
                worth += std::min(damage, health);
                health -= damage;
                if (health <= 0) worth += _shot * 3;  // one less to strike
            }
            // With _shot at 20, a tile that charges adds 7 if it meets an enemy and 12.6 if its
            // column is empty.
            if (colour.Charges) worth += ManaWorth * _shot * (enemy ? 1.0 : 1.8);  // a shot into the void charges more
            if (cell.Element.IsBombElement()) worth += _shot;
        }
        return worth;
    }

    // What falls from above is unknown: it has no colour here.
    static void Settle(Board& board) {
        // Goes through each column from the bottom up, where free is the row in which the next
        // tile comes to rest. It is never above y, so no tile is written over before it has been
        // read.
        for (int32_t x = 0; x < Board::Columns; x++) {
            int32_t free = Board::Rows - 1;
            for (int32_t y = Board::Rows - 1; y >= 0; y--) {
                GridElementState cell = board[{x, y}];
                if (cell.IsMatched) {
                    // A matched tile that is to become a special one does not vanish: it falls as
                    // that new tile, in its colour and no longer matched.
                    if (!cell.GeneratesSpecialElement()) continue;
                    cell = {.Element = {cell.Element.Color, cell.SpecialElementToGenerate}, .JustSpawned = false};
                }
                board[{x, free--}] = cell;
            }
            for (; free >= 0; free--) board[{x, free}] = {.Element = {ElementType::None}, .JustSpawned = false};
        }
    }

    bool MatchWhatHasFallen(Board& board) {
        bool any = false;
        for (int32_t n = 0; n < Board::TotalElements; n++) {
            const Position position = Board::PositionOf(n);
            // Tiles that an earlier group has matched are passed over, so a row of three is found
            // once and not three times.
            if (board.ColorAt(position) == ElementType::None || board[position].IsMatched) continue;
            // Asked for because the call wants it; a special tile that a chain would make is not
            // carried into the forecast.
            SpecialElementType special = SpecialElementType::None;
            std::vector<Position> group;
            board.FindMatchesAroundPosition(position, special, group);
            any |= !group.empty();
            for (const Position tile : group) board.ExplodeSpecialElement(tile, _blasts);
        }
        return any;
    }

    // Takes the board and the healths by value, so that each move is tried from the same
    // beginning. The worth passed in is a bonus that the rounds add to.
    double WorthOfMove(Board board, Healths healths, double worth) {
        for (int32_t round = 1; round <= RoundsForeseen; round++) {
            worth += WorthOfMatched(board, round, healths);
            // The one who errs sees only the first round, and not clearly: a move worth 100 looks
            // to him like something from 40 to just under 160.
            if (_errs) return worth * (1 - Misjudgement + 2 * Misjudgement * _random.NextInt(1000) / 1000.0);
            Settle(board);
            if (!MatchWhatHasFallen(board)) break;
        }
        return worth;
    }

    double WorthOfSwitch(Board board, const Healths& healths, Position from, Position to) {
        board.SwitchElements(from, to);
        double bonus = 0;
        // Both tiles have moved, so each may have made a group of its own.
        for (const Position position : {from, to}) {
            SpecialElementType special = SpecialElementType::None;
            std::vector<Position> group;
            board.FindMatchesAroundPosition(position, special, group);
            if (group.empty()) continue;
            if (special != SpecialElementType::None && board[position].Element.Special != SpecialElementType::Frozen) {
                // Has to be noted before Settle() runs, which would otherwise clear the tile away
                // with its group. The new tile is valued at four plain shots.
                board[position].SpecialElementToGenerate = special;
                bonus += _shot * 4;
            }
            for (const Position tile : group) board.ExplodeSpecialElement(tile, _blasts);
        }
        return WorthOfMove(board, healths, bonus);
    }

    std::shared_ptr<BattleAction> BestMove() {
        Board board;
        for (int32_t n = 0; n < Board::TotalElements; n++) {
            const Position position = Board::PositionOf(n);
            board[position] = {.Element = _battle.GetElement(position), .JustSpawned = false};
        }
        Healths healths;
        // Armour counts as health here, since it has to be shot away too.
        for (EnemyInstance* enemy : _battle.CurrentWaveEnemies())
            if (enemy->IsAlive()) healths[enemy] = enemy->CurrentHealth + enemy->CurrentArmor;
        int32_t attack = 0, heroes = 0;
        for (const HeroInstance* hero : _battle.CurrentHeroes()) {
            attack += hero->Attack;
            heroes++;
        }
        // Guesses one plain shot as 18 percent of the heroes' mean attack, but at least 10:
        // attacks of 500, 600 and 700 have a mean of 600 and give 108. The guard in the division
        // covers a battle without heroes.
        _shot = std::max(10.0, 0.18 * attack / std::max(1, heroes));

        // Below 0, so that a move worth nothing is still taken when there is no better one.
        double best = -1;
        std::shared_ptr<BattleAction> action;
        for (int32_t n = 0; n < Board::TotalElements; n++) {
            const Position from = Board::PositionOf(n);
            if (board[from].Element.IsTriggeredType()) {
                Board fired = board;
                // WorthOfMatched() counts only matched tiles and Settle() clears only those, so
                // the fired tile itself has to be marked as well.
                fired[from].IsMatched = true;
                fired.ExplodeSpecialElement(from, _blasts);
                const double worth = WorthOfMove(fired, healths, 0);
                if (worth > best) {
                    best = worth;
                    action = std::make_shared<TriggerSpecialElementAction>(0, 0, from.X, from.Y, false);
                }
            }
            // Looking at the next column and the next row is enough: the same two tiles switched
            // from the other side are the same move.
            for (const Position to : {Position{from.X + 1, from.Y}, Position{from.X, from.Y + 1}}) {
                if (!Board::Contains(to)) continue;
                // A switch counts if either of its two tiles ends up in a match.
                if (!board.IsInMatchAfterSwitching(from, to) && !board.IsInMatchAfterSwitching(to, from)) continue;
                const double worth = WorthOfSwitch(board, healths, from, to);
                if (worth <= best) continue;
                best = worth;
                action = std::make_shared<SwitchElementsAction>(0, 0, from.X, from.Y, to.X, to.Y, false);
            }
        }
        // Without any move of its own the hand leaves the choice to the AutoPlayer.
        return action ? action : _auto.NextAction();
    }

    BattleLogic& _battle;
    DeterministicRandom _random;
    AutoPlayer _auto;
    const bool _errs;
    double _shot = 0;  // a plain one's damage
    // No turn has this number, so the first special can be overlooked too.
    int32_t _overlooked = -1;
    std::vector<Combo> _blasts;
};

}  // namespace

void PlayBattle(BattleData& battle, Hand hand, int32_t mostTurns, int32_t mostActions) {
    // The automatic hand is bound by the turns alone; mostActions is not passed on to it.
    if (hand == Hand::Automatic) return AutoPlayer::PlayToTheEnd(battle, mostTurns);
    PersonsHand person(*battle.Logic, battle.GetRandomCopy(), hand == Hand::Erring);
    // Both limits are held against the battle's own totals, so turns and actions from before this
    // call count as well. The limit on actions ends a battle whose turn does not move on.
    while (!battle.Logic->IsBattleFinished() && battle.Logic->CurrentTurn < mostTurns &&
           std::ssize(battle.BattleActions) < mostActions) {
        const auto action = person.NextAction();
        // No action means that the AutoPlayer had none to offer either, so the battle is left
        // unfinished.
        if (!action) return;
        battle.PerformAction(action);
    }
}

}  // namespace morvik

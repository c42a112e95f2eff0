// The boards of the onboarding's nine fights.
//
//     onboarding_boards                     checks that the shipped ones fit every move of the onboarding's script
//     onboarding_boards FIGHT [SECONDS]     searches for one that does, from the shipped one on, and prints the best
//
// A change of the rules, or of a hero who takes part, can call for new ones. Those of "battle_1_4" and "battle_1_5"
// are the "tiles" of their levels in campaign.json; the others lie in TutorialBattles.json, with each wave's
// "strength".

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <random>
#include <sstream>

#include "devtools/runner/onboarding_fights.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/state/operation_rules.h"
#include "rules/tutorial/tutorial_configuration.h"
#include "rules/tutorial/tutorial_records.h"

using namespace morvik;
namespace Script = OnboardingFights;
using Kind = Script::Move::Kind;

namespace {

// The search fills each deal up to this many tiles, so that a fight has enough to draw from
// however its cascades run.
constexpr size_t TileSupply = 500;
constexpr size_t LongestCascade = 30;  // tiles in one move

// What the tutorial's words claim when the player's turn begins, from 0 to 1.
using Lesson = double (*)(const BattleLogic& battle, int32_t turn);

int32_t ArmorOfEnemies(const BattleLogic& battle) {
    int32_t armor = 0;
    for (const EnemyInstance* enemy : battle.CurrentAliveEnemies()) armor += enemy->CurrentArmor;
    return armor;
}

// Make wants at least 1 from a lesson, so this one lets every turn pass.
double NoLesson(const BattleLogic&, int32_t) { return 1; }

// Turns count from 0 by moves made: from the fourth move on, the current wave must be number 2.
double VillainLesson(const BattleLogic& battle, int32_t turn) { return turn < 3 || battle.CurrentWave == 2; }

double SpecialTilesLesson(const BattleLogic& battle, int32_t turn) {
    // Looks at the tile that the move before should have left behind. The moves that earn one are
    // turns 0, 2 and 4 in NamedMatches, so it is checked at turns 1, 3 and 5.
    const SpecialElementType tile = battle.GetElement({3, turn == 3 ? 2 : 3}).Special;
    if (turn == 1) return tile == SpecialElementType::Match4Horizontal;
    if (turn == 3) return tile == SpecialElementType::Match4Square;
    return turn != 5 || tile == SpecialElementType::Match5;
}

// Blue against red, then green against red; and no special is ready before the turn that points it out.
double ColoursLesson(const BattleLogic& battle, int32_t turn) {
    for (const HeroInstance* hero : battle.CurrentHeroes()) {
        // Mana shows whose colour has been matched. After the first move only hero 0 may have
        // some, after the second heroes 0 and 2; any other picture makes the lesson false.
        const bool matched = hero->Index == 0 || (hero->Index == 2 && turn == 2);
        if ((turn == 1 || turn == 2) && (hero->CurrentMana > 0) != matched) return 0;
        if (turn < 7 && hero->CanUseSpecial()) return 0;
    }
    return 1;
}

double HealingLesson(const BattleLogic& battle, int32_t turn) {
    // At turn 1 somebody must be hurt, or there is nothing to heal.
    return turn != 1 || std::ranges::any_of(battle.CurrentHeroes(), [](const HeroInstance* hero) {
               return hero->CurrentHealth < hero->MaxHealth;
           });
}

double ArmorLesson(const BattleLogic& battle, int32_t turn) {
    // Armor must still be there at turns 2 and 3 and be gone at turn 4; other turns are free.
    if (turn == 2 || turn == 3) return ArmorOfEnemies(battle) > 0;
    return turn != 4 || ArmorOfEnemies(battle) == 0;
}

// The match that the words beside a forced switch name. The switch itself must make it, and nothing else: a special
// tile that falls out of a cascade teaches the wrong move.
struct NamedMatch {
    std::string_view Fight;
    // Counted from 0, like the turn in Trial. A turn without an entry may make whatever match it
    // likes.
    int32_t Turn;
    // The exact number: a larger match fails as well.
    size_t Tiles;
    SpecialElementType Earns = SpecialElementType::None;
    ElementType Color = ElementType::None;   // any
    std::vector<Position> TilesBefore = {};  // where they lie before the switch: shows the search the way
};

const NamedMatch NamedMatches[] = {
    {"battle_1", 0, 3},
    {"battle_1", 1, 3},
    {"battle_3", 0, 4, SpecialElementType::Match4Horizontal, {}, {{3, 0}, {3, 1}, {2, 2}, {3, 3}}},
    {"battle_3", 2, 4, SpecialElementType::Match4Square, {}, {{2, 2}, {3, 1}, {4, 1}, {4, 2}}},
    {"battle_3", 4, 5, SpecialElementType::Match5, {}, {{1, 3}, {2, 3}, {3, 2}, {4, 3}, {5, 3}}},
    {"battle_1_1", 0, 3, SpecialElementType::None, ElementType::Blue},
    {"battle_1_1", 1, 3, SpecialElementType::None, ElementType::Green},
    {"battle_1_2", 0, 3, SpecialElementType::None, ElementType::Green},  // strong against its enemies
};

struct Fight {
    std::string Name;
    LevelId Level;
    // Only a reference, to moves that must live as long as the table.
    const Script::Moves& Moves;
    Lesson Teaches = NoLesson;

    bool InCampaign() const { return Level.ProvinceId != "tutorial"; }
    // Specials aim at random, with a generator that every hint moves on. Only the script must win a campaign's level in
    // just these moves, and it waits for no hint.
    int32_t Variants() const { return InCampaign() ? 1 : 8; }
    // The team is meant to lose this one, which changes how the end is judged and which wave's
    // strength the search may alter.
    bool IsLost() const { return Name == "battle_2"; }
};

// The last two are levels of the campaign itself. CampaignTeam tells them apart by their index, 3
// or 4.
const Fight Fights[] = {
    {"battle_1", {"tutorial", 0}, Script::First},
    {"battle_2", {"tutorial", 1}, Script::Second, VillainLesson},
    {"battle_3", {"tutorial", 2}, Script::Third, SpecialTilesLesson},
    {"battle_4", {"tutorial", 3}, Script::Fourth},
    {"battle_1_1", {"tutorial", 4}, Script::Level0, ColoursLesson},
    {"battle_1_2", {"tutorial", 5}, Script::Level1, HealingLesson},
    {"battle_1_3", {"tutorial", 6}, Script::Level2, ArmorLesson},
    {"battle_1_4", {"province_1", 3}, Script::Level3},
    {"battle_1_5", {"province_1", 4}, Script::Level4},
};

struct Deal {
    // Colours in the order in which they are dealt: the first board, then what falls in.
    std::vector<int32_t> Tiles;
    // Varied and applied for the tutorial's fights only; a campaign level keeps the enemies it
    // has.
    std::vector<int32_t> Strengths;  // the enemies' level, wave by wave
};

struct Outcome {
    double Progress = 0;  // a point for each move and for the end, and a part of one for a near miss
    double Blemishes = 0;
    // Tiles behind this number played no part in the run, so the search changes only those before
    // it.
    size_t TilesDealt = 0;
    int32_t VariantsFitting = 0;
    // Empty when the deal fits.
    std::string Fault;

    double Score() const { return Progress - Blemishes; }
};

// One run of a fight's moves.
class Trial : public ITutorialBattleListener {
public:
    explicit Trial(const Fight& fight) : _fight(fight) {}
    // Called from within PerformAction; Make and JudgeEnd look at the flag afterwards.
    void DarkLordKilledParty() override { _villainHasCast = true; }

    // For one run only: turn, haste and outcome pile up in the object. The first fault ends the
    // run, and what was reached until then still counts, so that the search can tell a near miss
    // from a bad deal.
    Outcome Play(BattleData& record, int32_t variant) {
        _battle = &dynamic_cast<LootingLogic&>(*record.Logic);
        // Variant 0 aims with a copy of the battle's own generator, the others with the seeds
        // 7919, 15838 and so on, so specials may choose other targets.
        AutoPlayer aim(*_battle, variant == 0 ? record.GetRandomCopy() : DeterministicRandom::WithSeed(7919 * variant));
        // Costs a whole point, so that any deal without this fault scores better.
        if (BeginsWithMatch()) Fail("the first board holds a match", -1);
        for (const Script::Move& move : _fight.Moves) {
            // Moves that only dismiss or show something are passed over and do not count as turns.
            if (_outcome.Fault.empty() && move.Is != Kind::Dismiss && move.Is != Kind::ShowElements) Make(move, aim);
        }
        if (_outcome.Fault.empty()) JudgeEnd();
        _outcome.TilesDealt = _battle->ScriptedTilesDealt();
        return _outcome;
    }

private:
    void Fail(const char* fault, double nearness) {
        // Printed from 1, while the turn itself counts from 0.
        _outcome.Fault = "turn " + std::to_string(_turn + 1) + ": " + fault;
        _outcome.Progress += nearness;
        // Only a campaign fight that fails pays for its haste, which draws the search towards
        // deals whose enemies last longer.
        if (_fight.InCampaign()) _outcome.Blemishes += _haste;
    }

    // Switches and matches can be tried on the copy without touching the battle.
    Board CopyOfBoard() const {
        Board board;
        for (int32_t cell = 0; cell < Board::TotalElements; cell++)
            board[Board::PositionOf(cell)].Element = _battle->GetElement(Board::PositionOf(cell));
        return board;
    }

    const NamedMatch* MatchNamedNow() const {
        const auto named = std::ranges::find_if(
            NamedMatches, [&](const NamedMatch& match) { return match.Fight == _fight.Name && match.Turn == _turn; });
        return named == std::end(NamedMatches) ? nullptr : &*named;
    }

    bool Makes(const Script::Move& move, const NamedMatch& named) const {
        Board board = CopyOfBoard();
        board.SwitchElements(move.First, move.Second);
        SpecialElementType earned = SpecialElementType::None;
        std::vector<Position> tiles;
        board.FindMatchesAroundPosition(move.First, earned, tiles);
        // With a colour named, a match at the first position settles the matter. Otherwise the
        // second position is looked at too, as the switch may make its match there.
        if (tiles.empty() || named.Color == ElementType::None) {
            board.FindMatchesAroundPosition(move.Second, earned, tiles);
        }
        // The size is compared first, so the first tile is read only when there is one.
        return tiles.size() == named.Tiles && earned == named.Earns &&
               (named.Color == ElementType::None || board.ColorAt(tiles[0]) == named.Color);
    }

    double NearnessOf(const NamedMatch& named) const {
        // Finds the largest group of one colour among the cells that should share it. Three of
        // four alike give 0.1 + 0.6 * 3 / 4 = 0.55, all four 0.7; a match without such cells gives
        // 0.1.
        ptrdiff_t alike = 0;
        for (const Position cell : named.TilesBefore) {
            alike = std::max(alike, std::ranges::count_if(named.TilesBefore, [&](Position other) {
                                 return _battle->GetElement(other).Color == _battle->GetElement(cell).Color;
                             }));
        }
        return 0.1 + 0.6 * static_cast<double>(alike) / static_cast<double>(named.Tiles);
    }

    bool BeginsWithMatch() const {
        Board board = CopyOfBoard();
        for (int32_t cell = 0; cell < Board::TotalElements; cell++) {
            SpecialElementType special = SpecialElementType::None;
            std::vector<Position> group;
            board.FindMatchesAroundPosition(Board::PositionOf(cell), special, group);
            if (!group.empty()) return true;
        }
        return false;
    }

    int32_t EnemyHealth() const {
        int32_t health = 0;
        for (const EnemyList& wave : _battle->EnemyWaves) {
            // Counts waves that are still to come as well. A health below 0 counts as 0, or an
            // overkill would hide what others have left.
            for (const EnemyInstance* enemy : wave) health += std::max(0, enemy->CurrentHealth) + enemy->CurrentArmor;
        }
        return health;
    }

    // The closest special tile counts, and a step in X weighs three times one in Y: one step off
    // in X gives 0.38, one in Y 0.46. Far away, or without such a tile, it is 0.
    double NearnessOfSpecialTile(Position wanted) const {
        double nearness = 0;
        for (int32_t cell = 0; cell < Board::TotalElements; cell++) {
            const Position at = Board::PositionOf(cell);
            if (_battle->GetElement(at).IsTriggeredType())
                nearness =
                    std::max(nearness, 0.5 - 0.12 * std::abs(at.X - wanted.X) - 0.04 * std::abs(at.Y - wanted.Y));
        }
        return nearness;
    }

    // None, and a fault, when the move is not there.
    std::shared_ptr<BattleAction> ActionOf(const Script::Move& move, AutoPlayer& aim) {
        const Position a = move.First, b = move.Second;
        if (move.Is == Kind::Special) {
            const HeroInstance& hero = *_battle->GetHeroInstance(move.Hero);
            if (auto action = aim.HeroSpecialAction(hero, BattleLogic::NoTargetIndex, false)) return action;
            // Half the mana gives 0.35, so a deal that charges the hero further scores better.
            Fail("the special is not ready", 0.7 * hero.CurrentMana / hero.MaxMana);
        } else if (move.Is == Kind::Shield) {
            if (_battle->GetElement(a).IsTriggeredType())
                return std::make_shared<TriggerSpecialElementAction>(0, 0, a.X, a.Y);
            Fail("there is no special tile", NearnessOfSpecialTile(a));
        } else {
            auto action = std::make_shared<SwitchElementsAction>(0, 0, a.X, a.Y, b.X, b.Y);
            // A switch with a special tile would set that off instead of making the match that is
            // wanted, so it is refused even when the battle would allow it.
            const bool plain = !_battle->GetElement(a).IsTriggeredType() && !_battle->GetElement(b).IsTriggeredType();
            if (plain && _battle->CanPerformAction(*action) == BattleActionResultCode::Ok) return action;
            const NamedMatch* const named = MatchNamedNow();
            // A named match without cells to compare ends at 0.1 - 0.05 = 0.05, the same as a
            // switch with no name.
            Fail("the switch makes no match", named ? NearnessOf(*named) - 0.05 : 0.05);
        }
        return nullptr;
    }

    void Make(const Script::Move& move, AutoPlayer& aim) {
        if (_villainHasCast || _battle->IsBattleFinished()) return Fail("the fight is over", 0);
        const std::shared_ptr<BattleAction> action = ActionOf(move, aim);
        if (!action) return;
        // Judged before the move, since the words describe the board and the fighters as the
        // player finds them.
        if (_fight.Teaches(*_battle, _turn) < 1) return Fail("the tutorial's words are not true", 0.8);
        const NamedMatch* const named = MatchNamedNow();
        // Must also come before the move, as it tries the switch on the board as it still is.
        if (named && !Makes(move, *named)) return Fail("it is not the match that the words name", NearnessOf(*named));

        const int32_t health = EnemyHealth();
        _fullHealth = std::max(_fullHealth, health);
        // Taken before the move: the difference afterwards is what fell in because of it.
        const size_t dealt = _battle->ScriptedTilesDealt();
        _battle->PerformAction(*action);
        if (_battle->ScriptedTilesDealt() - dealt > LongestCascade)
            return Fail("the cascade goes on for too long", 0.8);
        // A plain match of four lets at most four tiles fall in. More means that something else
        // burst too, and the new special tile is lost in the bustle.
        if (named && named->Earns != SpecialElementType::None && _battle->ScriptedTilesDealt() - dealt > named->Tiles)
            return Fail("a cascade hides the tile that was earned", 0.8);
        if (named && EnemyHealth() == health) return Fail("the match that the words name hits nobody", 0.8);
        // Only now, so that the faults above name the move just made. From here on it is the
        // number of moves done, and at least 1 in the division further down.
        _turn++;
        // With 1000 health at first, 600 left after 2 of 10 moves means 0.4 of the damage in 0.2
        // of the moves, and adds 0.6 * 0.2 = 0.12. Damage that lags behind takes nothing off.
        _haste += 0.6 * std::max(0.0, 1 - static_cast<double>(EnemyHealth()) / _fullHealth -
                                          static_cast<double>(_turn) / _fight.Moves.size());
        _outcome.Progress++;
        // A beginner should see his move hit, and be able to follow what it sets off.
        if (move.Is != Kind::Special && health - EnemyHealth() < 20) _outcome.Blemishes += 0.02;
        // Early cascades weigh more: 12 tiles cost 0.012 in the first move and 0.004 in the third.
        // That is little enough to decide only between deals that are otherwise alike.
        _outcome.Blemishes += 0.001 * static_cast<double>(_battle->ScriptedTilesDealt() - dealt) / _turn;
    }

    void JudgeEnd() {
        // The lost fight needs both the villain's spell and a dead team; any other needs every
        // wave beaten.
        const bool over =
            _fight.IsLost() ? _villainHasCast && !_battle->AreHeroesAlive() : !_battle->EnemiesAliveAnywhere();
        // 500 health left give 0.45, and the closer to 0, the closer to 0.9. A run without a fault
        // thus has one point for each turn and one for the end.
        if (!over) return Fail("the fight goes on", _fight.IsLost() ? 0 : 0.9 / (1 + EnemyHealth() / 500.0));
        _outcome.Progress++;
    }

    const Fight& _fight;
    LootingLogic* _battle = nullptr;
    int32_t _turn = 0;
    int32_t _fullHealth = 0;
    double _haste = 0;  // how far the damage has run ahead of the moves: the enemies must last until the end
    bool _villainHasCast = false;
    Outcome _outcome;
};

// Tries deals out by writing them into the levels of the loaded configuration, which all its
// methods share. Shipped must therefore read a fight before Judge plays it, and two deals cannot
// be judged at the same time.
class Workshop {
public:
    Workshop() {
        RegisterRules();
        const std::shared_ptr<const ClientConfig> configuration = ReadDefaultConfigAndId(CONFIGURATION_FOLDER).Apply();
        // Points to the logic part but keeps the whole configuration alive.
        _rules = {configuration, &configuration->Logic};
        std::stringstream text;
        text << std::ifstream(std::string(CONFIGURATION_FOLDER "/../") + TutorialConfiguration::AssetPath + ".json")
                    .rdbuf();
        _tutorial = TutorialConfiguration::Read(text.str(), *_rules);
    }

    Deal Shipped(const Fight& fight) const {
        Deal deal{fight.InCampaign() ? LevelOf(fight).FirstVisitElements
                                     : _tutorial->ParametersOf(fight.Level).ElementsToGenerate};
        for (const WaveConfiguration& wave : LevelOf(fight).PredeterminedWaves)
            deal.Strengths.push_back(wave.EnemyDefinitions[0]->Level);
        return deal;
    }

    // The other variants count only once the first fits.
    Outcome Judge(const Fight& fight, const Deal& deal) {
        Outcome outcome = PlayVariant(fight, deal, 0);
        if (!outcome.Fault.empty()) return outcome;
        // Kept before the sum grows. A fight of 10 points that fits in all 8 variants ends at 10 +
        // 7 = 17, while a variant that fails halfway adds only 0.25. Blemishes come from the first
        // variant alone.
        const double points = outcome.Progress;
        outcome.VariantsFitting = 1;
        for (int32_t variant = 1; variant < fight.Variants(); variant++) {
            const Outcome other = PlayVariant(fight, deal, variant);
            outcome.Progress += other.Fault.empty() ? 1 : 0.5 * other.Progress / points;
            outcome.VariantsFitting += other.Fault.empty();
            if (!other.Fault.empty()) outcome.Fault = other.Fault;
        }
        return outcome;
    }

    // Climbs by small changes. Where it is stuck, it deals the later tiles anew and climbs again.
    Deal Search(const Fight& fight, double seconds) {
        constexpr int32_t Patience = 2500;
        // Set before the first Redeal, which already draws colours.
        _colours =
            fight.InCampaign() ? 5 : static_cast<int32_t>(_tutorial->ParametersOf(fight.Level).TeamMembers.size());
        Deal deal = Shipped(fight);
        // Keeps the shipped tiles and only fills up the supply behind them.
        Redeal(deal, deal.Tiles.size());
        Outcome outcome = Judge(fight, deal), bestOutcome = outcome;
        Deal best = deal;
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        for (int32_t stuck = 0; std::chrono::steady_clock::now() < end; stuck++) {
            Deal changed = deal;
            // A deal that fits is never thrown over, however long nothing improves; it is only
            // polished further.
            const bool stepBack = stuck > Patience && !outcome.Fault.empty();
            stepBack ? Redeal(changed, Below(outcome.TilesDealt)) : Change(fight, changed, outcome.TilesDealt);
            const Outcome next = Judge(fight, changed);
            // While there is a fault, a loss of up to 0.004 is accepted, so that the search can
            // drift across level ground; once the deal fits, it must not get worse. A step back is
            // taken whatever its score, or there would be no way out.
            if (!stepBack && next.Score() < outcome.Score() - (outcome.Fault.empty() ? 0 : 0.004)) continue;
            if (stepBack || next.Progress > outcome.Progress + 0.01) stuck = 0;
            deal = changed;
            outcome = next;
            // Kept apart from the current deal, which may get worse later.
            if (outcome.Score() > bestOutcome.Score()) std::tie(best, bestOutcome) = std::tie(deal, outcome);
        }
        // Keeps as many tiles as the first variant dealt.
        best.Tiles.resize(bestOutcome.TilesDealt);
        return best;
    }

private:
    // From 0 to limit - 1; the limit must be above 0.
    size_t Below(size_t limit) { return _chance() % limit; }
    int32_t AnyColour() { return 1 + static_cast<int32_t>(Below(_colours)); }

    // Gives the shared level itself, not a copy: what is written to it stays.
    LevelConfiguration& LevelOf(const Fight& fight) const {
        return *(fight.InCampaign() ? *_rules->Map : _tutorial->Map()).AllLevels.Item(fight.Level);
    }

    void Redeal(Deal& deal, size_t from) {
        deal.Tiles.resize(from);
        while (deal.Tiles.size() < TileSupply) deal.Tiles.push_back(AnyColour());
        // No line on the first board.
        for (size_t i = from; i < Board::TotalElements; i++) {
            // Compares with the tile before and the one a row of seven earlier. An equal one is
            // drawn anew three times in four, which makes lines rare but leaves some pairs,
            // without which no move could make a match. BeginsWithMatch turns away the rest.
            while ((i >= 1 && deal.Tiles[i] == deal.Tiles[i - 1] && Below(4) > 0) ||
                   (i >= 7 && deal.Tiles[i] == deal.Tiles[i - 7] && Below(4) > 0))
                deal.Tiles[i] = AnyColour();
        }
    }

    void Change(const Fight& fight, Deal& deal, size_t dealt) {
        // One change in eight moves a wave's strength by -6 to 6 and keeps it from 1 to 45: 43 + 5
        // becomes 45. The lost fight changes its first wave only.
        if (!fight.InCampaign() && Below(8) == 0) {
            int32_t& strength = deal.Strengths[fight.IsLost() ? 0 : Below(deal.Strengths.size())];
            strength = std::clamp(strength + static_cast<int32_t>(Below(13)) - 6, 1, 45);
            return;
        }
        const int32_t colour = AnyColour();
        if (Below(4) == 0) {  // a run among the latest tiles makes a cascade
            // With 100 tiles dealt and a draw of 5, the run starts at 94. The subtractions here
            // and below are unsigned, so at least 30 tiles must have been dealt.
            const size_t first = dealt - 1 - Below(14);
            std::fill_n(deal.Tiles.begin() + first, std::min(2 + Below(3), TileSupply - first), colour);
            return;
        }
        const bool alike = Below(2) == 0;
        // One to three tiles, each with even chances from anywhere in the run or from its latest
        // 30, where the move that failed found its tiles.
        for (size_t count = 1 + Below(3); count > 0; count--)
            deal.Tiles[Below(2) ? Below(dealt) : dealt - 1 - Below(30)] = alike ? colour : AnyColour();
    }

    // The first of the two begins with her top level, and before the last comes her ascension.
    TeamData CampaignTeam(const Fight& fight) const {
        TeamData team = _tutorial->LevelParameters.back().Team();
        HeroDefinition& newHero = team.HeroDefinitions[1];
        // Index 3 is "battle_1_4", with the top level of her first ascension; the other starts
        // again at level 1 of the second.
        newHero.Level = fight.Level.Index == 3 ? OnboardingTutorialState::NewHeroLevelForAscension : 1;
        newHero.AscensionLevel = fight.Level.Index == 3 ? 1 : 2;
        return team;
    }

    Outcome PlayVariant(const Fight& fight, const Deal& deal, int32_t variant) {
        Trial trial(fight);
        LevelConfiguration& level = LevelOf(fight);
        if (fight.InCampaign()) {
            level.FirstVisitElements = deal.Tiles;
            PveBattleData record;
            // The seed comes from the level, so a campaign deal plays the same way each time it is
            // judged.
            record.Random = DeterministicRandom::WithSeed(level.SeasonIndex);
            record.FreeHeroSlots = record.FreeWeaponSlots = 10;
            record.LevelId = fight.Level;
            record.OwnTeam = CampaignTeam(fight);
            record.InitLogicIfNeeded(_rules);
            return trial.Play(record, variant);
        }
        for (size_t wave = 0; wave < deal.Strengths.size(); wave++) {
            // Overwrites the shared definitions on every run, so nothing is left over from the
            // deal tried before.
            for (const auto& enemy : level.PredeterminedWaves[wave].EnemyDefinitions)
                enemy->Level = deal.Strengths[wave];
        }
        // A copy, so the tutorial's own tiles stay as shipped.
        TutorialLevelParameters parameters = _tutorial->ParametersOf(fight.Level);
        parameters.ElementsToGenerate = deal.Tiles;
        // The trial is handed over as the listener too, which is how it hears of the villain's
        // spell.
        return trial.Play(*TutorialBattleData::Create(fight.Level, parameters, _tutorial->Logic, trial, 0, 0), variant);
    }

    std::shared_ptr<const LogicConfiguration> _rules;
    std::shared_ptr<TutorialConfiguration> _tutorial;
    // Seeded afresh for each run of the program, so repeating a search can lead to another deal.
    std::mt19937 _chance{std::random_device{}()};
    int32_t _colours = 5;  // the first so many of ElementType: the team joins in that order
};

void PrintList(const char* name, const std::vector<int32_t>& numbers) {
    std::printf("%s:", name);
    for (const int32_t number : numbers) std::printf(" %d", number);
    std::printf("\n");
}

bool Report(Workshop& workshop, const Fight& fight, const Deal& deal) {
    // Plays the deal once more, so that what is printed belongs to exactly these tiles, also after
    // they were cut.
    const Outcome outcome = workshop.Judge(fight, deal);
    std::printf("%-10s fits %d of %d variants, score %.3f  %s\n", fight.Name.c_str(), outcome.VariantsFitting,
                fight.Variants(), outcome.Score(), outcome.Fault.c_str());
    return outcome.Fault.empty();
}

}  // namespace

int main(int argc, char** argv) {
    Workshop workshop;
    bool allFit = true, found = false;
    for (const Fight& fight : Fights) {
        if (argc > 1 && fight.Name != argv[1]) continue;
        found = true;
        const Deal deal =
            argc > 1 ? workshop.Search(fight, argc > 2 ? std::stod(argv[2]) : 30) : workshop.Shipped(fight);
        // Report runs even after an earlier fight has failed, so a check lists them all.
        allFit &= Report(workshop, fight, deal);
        if (argc == 1) continue;
        PrintList("tiles", deal.Tiles);
        PrintList("strengths", deal.Strengths);
    }
    // Without arguments every fight is found, so the name exists whenever this is reached.
    if (!found) std::fprintf(stderr, "There is no fight %s\n", argv[1]);
    // 0 only when the named fight, or every one, fits in all its variants.
    return found && allFit ? 0 : 1;
}

/*
 * Lets a tour play and check battles. Conditions return an empty string when they hold and
 * otherwise the reason they do not, which lets the same functions serve both as checks and as
 * waits inside steps. Moves are chosen from the battle's rules but carried out as touches on the
 * screen, so a move first waits until the view has caught up with the rules. The remaining steps
 * prepare a team's items or open battle screens.
 */
#include "devtools/tours/battle_steps.h"

#include <random>

#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/openers.h"
#include "screens/battle/view/battler_views.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_edit_type.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

BattleActivity& BattleOfTour() { return ScreensOfTour().Screen<BattleActivity>(); }

// The player may act, or the battle has left the top of the stack.
std::string CheckTurnOrEnd() {
    // A battle that is no longer active counts as fulfilled, so a wait does not hang when the last
    // turn ends the fight. Callers must then look at the status again.
    const BattleActivity& battle = BattleOfTour();
    return battle.Status != ActivityStatus::Active || battle.BattleView().UserInputEnabled
               ? ""
               : "a turn is being shown:\n" + battle.GetRoutineQueueDebugState();
}

// Stricter than CheckTurnOrEnd: here a battle that has ended is a failure.
std::string CheckTurn(Tour&, Tour::Words) {
    return BattleOfTour().Status == ActivityStatus::Active ? CheckTurnOrEnd() : "no battle is on top";
}

std::string CheckBattler(const Character& view) {
    const CharacterInstance& instance = view.Instance();
    // The two flags are opposites, so they must differ: a living battler without the mark passes,
    // and so does a dead one with it.
    if (view.VisibleHealth == instance.CurrentHealth && view.MarkedAsDead != instance.IsAlive()) return "";
    return instance.IdConfig() + " shows " + std::to_string(view.VisibleHealth) + " health and has " +
           std::to_string(instance.CurrentHealth);
}

// Tiles and bars show what the rules hold.
std::string CheckInStep(Tour&, Tour::Words) {
    const BattleViewController& view = BattleOfTour().BattleView();
    // Counts through the board row by row. With 7 columns, for example, i = 9 would be column 2 of
    // row 1.
    for (int32_t i = 0; i < BattleLogic::TotalElements; i++) {
        const Position cell{i % BattleLogic::Columns, i / BattleLogic::Columns};
        const GridElement* tile = view.GetTile(cell);
        const ElementData& held = BattleOfTour().GetElementData(cell);
        // The null test has to come first, because the later comparisons and the check of the
        // position read the tile.
        const bool isRight =
            tile && tile->Element == held.Color && tile->Special == held.Special && tile->Position == cell;
        // The place on screen is compared exactly, so a tile that is still moving fails even if
        // its colour is right.
        if (!isRight || tile->Transform().AnchoredPosition() != view.GridPositionToAnchoredPosition(cell))
            return "the tile at " + cell.ToString() + " is not the rules'";
    }
    // The first wrong tile ends the check, but battlers are all gone through and their problems
    // joined.
    std::string problems;
    for (const Hero* hero : view.BattleHeroes()) {
        problems += CheckBattler(*hero);
        // Mana is not compared for heroes marked as dead.
        if (!hero->MarkedAsDead && hero->VisibleMana != hero->Instance().CurrentMana)
            problems += hero->ToString() + " has " + std::to_string(hero->Instance().CurrentMana) + " mana";
    }
    for (const engine::Handle<Enemy>& enemy : view.Enemies()) problems += CheckBattler(*enemy);
    return problems;
}

// The rectangle's centre is local to the object; it is turned into world coordinates, and the
// depth is dropped.
Vector2 MiddleOf(const engine::Object& object) {
    const Vector3 middle = object.Transform().ToWorld(object.Transform().Rect().Center());
    return {middle.x, middle.y};
}

Vector2 PointOf(Position cell) { return MiddleOf(Present(BattleOfTour().BattleView().GetTile(cell)).Owner()); }

// Takes the first such cell in board order, read from the rules and not from the tiles shown.
std::optional<Position> FindSpecialTile() {
    for (int32_t i = 0; i < BattleLogic::TotalElements; i++) {
        const Position cell{i % BattleLogic::Columns, i / BattleLogic::Columns};
        if (BattleOfTour().GetElementData(cell).IsTriggeredType()) return cell;
    }
    return {};
}

// Both sides must agree: the rules allow the special, and the view already shows it as ready.
// Otherwise a tap could come too early.
const Hero* FindReadyHero() {
    for (const Hero* hero : BattleOfTour().BattleView().BattleHeroes()) {
        if (hero->Instance().CanUseSpecial() && hero->ShowingSpecialAsReady) return hero;
    }
    return nullptr;
}

// Two neighbours whose exchange the rules take, or refuse.
std::pair<Position, Position> FindSwitch(bool matching) {
    Position from, to;
    // If a match is wanted and there is none, the loop below does not run either, and the call
    // throws.
    if (matching && BattleOfTour().FindValidMove(from, to)) return {from, to};
    for (int32_t x = 0; !matching && x < BattleLogic::Columns; x++) {
        // Tries only the vertical pair in rows 1 and 2 of each column, such as (3,1) with (3,2),
        // and takes the first that the rules refuse for want of a match.
        if (BattleOfTour().Logic().CanPerformAction(SwitchElementsAction(0, 0, x, 1, x, 2)) ==
            BattleActionResultCode::NoMatches)
            return {{x, 1}, {x, 2}};
    }
    throw InvalidOperationException("The board has no such move");
}

// Waits for the turn, then for the view to match the rules, and only then picks a move, so that
// the touch lands on the tile it was meant for. If the battle ends during the waits, the step does
// nothing and still succeeds.
void Move(Tour& tour, Tour::Words words) {
    const auto hasLeft = [] { return BattleOfTour().Status != ActivityStatus::Active; };
    tour.WaitUntil(CheckTurnOrEnd);
    tour.WaitUntil([&] { return hasLeft() ? "" : CheckInStep(tour, {}); });
    if (hasLeft()) return;
    tour.WaitUntilHeard();

    const std::string kind = words[0];
    // "best" prefers a ready hero, then a special tile, then a match. With a hero ready the later
    // branches are never reached.
    if (const Hero* hero = FindReadyHero(); kind == "special" || (kind == "best" && hero))
        return tour.Tap(MiddleOf(Present(hero).Anchor()));
    // An explicit "tile" enters this branch even when none exists, and value() then throws.
    if (const auto cell = FindSpecialTile(); kind == "tile" || (kind == "best" && cell))
        return tour.Tap(PointOf(cell.value()));
    // Unknown kinds are only refused here, after the waits.
    if (kind != "match" && kind != "wrong" && kind != "best") throw ArgumentException("There is no move " + kind);
    const auto [from, to] = FindSwitch(kind != "wrong");
    tour.Drag(PointOf(from), PointOf(to), 0.08);
}

// Waits for the turn before it answers. "tile" asks for a special tile; any other word asks for a
// ready hero.
std::string CheckCan(Tour& tour, Tour::Words words) {
    tour.WaitUntil(CheckTurnOrEnd);
    if (BattleOfTour().Status != ActivityStatus::Active) return "the battle is over";
    return (words[0] == "tile" ? FindSpecialTile().has_value() : FindReadyHero() != nullptr) ? "" : "there is none";
}

// Taps, holds and swipes anywhere below the upper buttons, without waiting for anything. The seed decides where.
void Flail(Tour& tour, Tour::Words words) {
    // The standard fixes this generator's sequence, so a seed gives the same numbers on every
    // platform.
    std::minstd_rand random(std::stoi(words[1]));
    // Yields whole numbers from 0 to limit - 1.
    const auto upTo = [&](uint32_t limit) { return static_cast<float>(random() % limit); };
    // Ends early once the battle is no longer active, whatever count is left.
    for (int32_t left = std::stoi(words[0]); left > 0 && BattleOfTour().Status == ActivityStatus::Active; left--) {
        const Vector2 point{upTo(1080), upTo(1600)};
        // About half the touches stay in place; the others move by -200 to 199 along each axis.
        // Braces evaluate their values from left to right, which keeps the order of the draws
        // fixed.
        const Vector2 way = upTo(2) == 0 ? Vector2{upTo(400) - 200, upTo(400) - 200} : Vector2{};
        // Roughly one touch in ten is held for 0.6 instead of 0.04.
        tour.Drag(point, point + way, upTo(10) == 0 ? 0.6 : 0.04);
    }
}

void Pack(Tour& tour, Tour::Words items) {
    GameProgressManager& manager = tour.WaitForState();
    const auto gift = std::make_shared<DonateOperation>();
    gift->ItemIds.assign(items.begin(), items.end());
    gift->ItemCount = 3;
    // The gift is applied before the team is changed, so the items are owned by the time the team
    // refers to them.
    manager.Apply(gift);

    const Heroes& heroes = *manager.CurrentProgress().Heroes;
    // Works on a copy of the main teams and hands the whole list back. The first team's items are
    // replaced, not added to, and there must be a first team.
    std::vector<TeamDefinition> teams = heroes.GetMainTeams();
    teams.front().BattleItemIds = gift->ItemIds;
    manager.UpdateTeams(teams, heroes.DefenseTeamIndex);
}

void OpenBattle(Tour&, Tour::Words level) {
    // Missing words fall back to province_1 and index 0: "battle province_2" opens its level 0,
    // and "battle province_2 3" its level 3.
    StartPveBattleActivity(ScreensOfTour(),
                           {level.empty() ? "province_1" : level[0], level.size() > 1 ? std::stoi(level[1]) : 0}, 0);
}

void OpenTeam(Tour&, Tour::Words words) {
    // One word is the number of a TeamEditType, cast without a range check; two words name a
    // level, as in "team province_1 4", and prepare a battle there.
    if (words.size() < 2)
        return StartTeamEditingActivity(
            ScreensOfTour(),
            words.empty() ? TeamEditType::OnlyEditTeam : static_cast<TeamEditType>(std::stoi(words[0])), {});
    StartTeamEditingActivity(ScreensOfTour(), TeamEditType::PveBattlePreparation,
                             LevelId{words[0], std::stoi(words[1])});
}

}  // namespace

// Words such as KIND only describe the arguments in the help; the functions themselves read and
// convert them.
void AddBattleSteps() {
    Tour::AddStep(
        {"move", "KIND",
         "in the player's next turn: swipes a match, or a wrong pair; taps a special, a tile or the best of all",
         Move});
    Tour::AddStep({"flail", "N SEED", "so many touches anywhere in a battle, whatever is going on", Flail});
    Tour::AddStep({"pack", "ITEM ...", "three of each are given, and go with the first team", Pack});
    Tour::AddCondition({"turn", "", "the battle waits for the player", CheckTurn});
    Tour::AddCondition({"in-step", "", "tiles and bars show what the battle's rules hold", CheckInStep});
    Tour::AddCondition({"can", "KIND", "at the player's next turn a special, or a special tile, is ready", CheckCan});
    Tour::AddScreen("battle [PROVINCE [INDEX]]", OpenBattle);
    Tour::AddScreen("team [PROVINCE|TYPE [INDEX]]", OpenTeam);  // without a level, a number of TeamEditType
    Tour::AddScreen("level-100", [](Tour&, Tour::Words) { StartLevelHundredActivity(ScreensOfTour(), {}); });
}

}  // namespace morvik

/*
 * Runs a recorded list of player actions through the battle logic and renders the state of a
 * battle as text. Replay hands the actions to PerformAction in list order and then asks for the
 * result. When an action throws, ReplayAction wraps the error together with a full status dump, so
 * a broken replay shows which action failed and on what board. The dump prints each tile through
 * two code tables that are indexed by enum value.
 */
#include <array>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

constexpr std::array ElementCodes = {"?", "R", "G", "B", "Y", "P", "A"};
constexpr std::array SpecialCodes = {" ", "ʰ", "ᵛ", "ˣ", "⁵", "ᵇ", "ᶠ", "ᵗ", "ᵀ", "ᵉ"};

// The cast yields null for a null action as well as for one of another kind, so in both cases no
// cell is bracketed.
bool IsSwitchedBy(const BattleAction* battleAction, Position cell) {
    const auto* action = dynamic_cast<const SwitchElementsAction*>(battleAction);
    return action && (cell == Position{action->X1, action->Y1} || cell == Position{action->X2, action->Y2});
}

std::string PictureOf(const Board& board, const BattleAction* action) {
    std::string picture;
    // Rows are printed from the highest y down, which puts y 0 at the bottom of the picture.
    for (int32_t y = Board::Rows - 1; y >= 0; y--) {
        for (int32_t x = 0; x < Board::Columns; x++) {
            const ElementData& tile = board[{x, y}].Element;
            const bool isSwitched = IsSwitchedBy(action, {x, y});
            // Both variants add two characters before the tile and one after it, so the columns
            // stay aligned.
            picture += isSwitched ? " [" : "  ";
            picture += BattleLogic::GetElementCode(tile.Color);
            picture += BattleLogic::GetSpecialCode(tile.Special);
            picture += isSwitched ? "]" : " ";
        }
        picture += "\n";
    }
    return picture;
}

}  // namespace

std::shared_ptr<BattleResult> BattleLogic::Replay(const std::vector<std::shared_ptr<BattleAction>>& playerActions,
                                                  bool debug) {
    // A null handler selects the shared dummy, so a replay sends nothing to a screen.
    SetBattleTransitionHandler(nullptr);
    LogDetails = debug;
    for (const auto& action : playerActions) ReplayAction(Present(action));
    return GetBattleResult();
}

void BattleLogic::ReplayAction(const BattleAction& playerAction) {
    try {
        PerformAction(playerAction);
    } catch (const std::exception& failure) {
        // The status is built after the failure, so it shows whatever the action had already
        // changed.
        throw GameLogicException(ToFullString(failure) + "\n" + GetDebugStatus(&playerAction, true));
    }
}

std::string BattleLogic::GetDebugStatus(const BattleAction* battleAction, bool verbose) const {
    std::string text =
        "Action #" + TextForm(_actionCount) + ": " + (battleAction ? battleAction->ToString() : "") + "\n";
    if (!verbose) return text + PictureOf(_board, battleAction);

    text += "Random state:" + TextForm(Random.GetState()) + "\nBoard:\n" + PictureOf(_board, battleAction);
    text += "Heroes:\n";
    for (const HeroInstance* hero : HeroInstances) text += hero->ToString() + "\n";
    text += "Enemies (wave " + TextForm(CurrentWave) + "):\n";
    for (const EnemyInstance* enemy : CurrentWaveEnemies()) text += enemy->ToString() + "\n";
    return text;
}

// The cast to an unsigned type turns a negative value into a huge one, so this one check guards
// both ends of the table: 0 to 6 pass here.
const char* BattleLogic::GetElementCode(ElementType v) {
    GLH::Assert(static_cast<size_t>(v) < ElementCodes.size());
    return ElementCodes[static_cast<size_t>(v)];
}

const char* BattleLogic::GetSpecialCode(SpecialElementType v) {
    GLH::Assert(static_cast<size_t>(v) < SpecialCodes.size());
    return SpecialCodes[static_cast<size_t>(v)];
}

}  // namespace morvik

// What the player does on the island: walking, fighting and opening chests.
#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/cached_pref.h"
#include "engine/layout/layout.h"
#include "net/messages/hex_map_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/hex_map_team.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/battle/openers.h"
#include "screens/hexmap/dialogs/hex_map_dialogs.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hexmap/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// Only colours the price and blocks nothing. Owning exactly the price is enough: 1 key for a price
// of 1 shows as available.
TextColor ColorOfPrice(int32_t price, int32_t owned) {
    return owned < price ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable;
}

// The enemy as he stands now: a friend may have beaten him since.
TextKey DescribeMapBattle(const FinishHexMapBattleNotification& outcome, const HexCellState& cellNow) {
    const HexCellState& cell = outcome.CellState;
    // The outcome holds the cell as the battle left it and cellNow as the map has it at this
    // moment; a defeat in either counts.
    const bool defeated = cell.EnemyDefeated() || cellNow.EnemyDefeated();
    std::vector<TextKey> paragraphs;
    if (cell.HasTitan()) {
        const std::string name = Language::GetShownText(Language::GetEnemyNameKey(*cell.EnemyId));
        paragraphs = {{defeated ? "hexmap.battle.enemy_defeated" : "hexmap.battle.enemy_alive", name},
                      {"hexmap.battle.damage_done", outcome.DamageDone}};
    } else {
        paragraphs = {defeated ? "hexmap.battle.horde_defeated" : "hexmap.battle.horde_alive",
                      TextKey("hexmap.battle.enemies_killed", outcome.EnemiesKilled)};
    }
    // A timeout overwrites the damage or kill count just added and leaves out the points. A horde
    // that survives a timed-out battle thus gives horde_alive, timed_out, an empty paragraph and
    // horde_continue, unless points were reduced or a key was collected.
    if (outcome.TimedOut) {
        paragraphs.back() = "hexmap.battle.timed_out";
    } else {
        paragraphs.emplace_back("hexmap.battle.points_earned", outcome.PointsWon);
    }
    if (outcome.ReducedPoints) paragraphs.emplace_back("hexmap.battle.reduced_points");
    if (outcome.KeyCollected) paragraphs.emplace_back("hexmap.key_collect.message");
    if (!defeated) {
        paragraphs.push_back(TextKey::Literal(""));
        paragraphs.emplace_back(cell.HasTitan() ? "hexmap.battle.enemy_continue" : "hexmap.battle.horde_continue");
    }
    return TextKey::Paragraphs(paragraphs);
}

}  // namespace

// The common failure path of moving, attacking and opening a chest. It undoes what each of them
// may have begun: the battle flag and the loading indicators. The error goes to the manager
// whatever the Status, but the action button is only updated while the screen is not inactive.
void HexMapActivity::OnHexMapActionError(Id error) {
    _startingBattle = false;
    Manager().ShowLightweightError(error);
    _view->HideLoadingIndicators();
    if (Status != ActivityStatus::Inactive) _view->UpdateNextActionButton();
}

void HexMapActivity::MoveMainPlayer(const std::vector<int32_t>& path) {
    // The rules are asked here first, so a path they refuse is told at once and nothing is sent.
    // When the request does go out, only its failure is handled here.
    const HexMapAction move = HexMapState()->CanMove(HexMapConfig(), PlayerId(), path);
    if (!move) return ShowAllianceLightweightError(move.Error);
    _view->ShowButtonLoadingIndicator(true);
    _allianceManager->HexMapMovePlayer(path, [this](Id error) { OnHexMapActionError(error); });
}

// ---- fighting ----

void HexMapActivity::StartBattle(const HexCellState& cell) {
    if (!Player()) return;
    const int32_t cost = HexMapState::GetAttackEnergyCost(HexMapConfig(), PlayerId(), cell);
    InfoButton button{.OnClick = [this] { Attack(); }};
    // A fallen team still gets the button, greyed and without a price. OnClick is set in both
    // cases, and Attack asks CanStartAttack again before it sends anything.
    if (IsPlayerTeamAlive()) {
        button.Contents = {"hexmap.attack", CommonIcons::GetResourceIcon(ResourceType::HexMapEnergy),
                           ColorOfPrice(cost, _allianceManager->HexMapEnergyLeft()), L(cost)};
    } else {
        button.Contents = {TextColor::StunnedGrey, "hexmap.attack", CommonIcons::GetIcon(IconType::HexMapDefeated)};
        button.Style = ButtonStyle::GreyedOut;
        button.IgnoreHighlight = true;
    }
    ShowInfoScreen(GetLocationKey(cell).value_or(""), *Player(), cell, std::move(button));
}

void HexMapActivity::Attack() {
    if (!Player()) return;
    const morvik::HexMapState::Team team = AttackTeam();
    const morvik::HexMapState::Amounts blessings = HexMapState()->BlessingsToAmounts;
    const HexMapAction attack =
        HexMapState()->CanStartAttack(HexMapConfig(), PlayerId(), team, Player()->ItemIdToAmountLeft, blessings);
    if (!attack) return ShowAllianceLightweightError(attack.Error);
    _view->ShowLoadingIndicator(true);
    // The target comes from the check, not from the cell that the info screen showed. It is copied
    // into the callback because attack is a local that is gone by the time the answer arrives.
    _allianceManager->StartHexMapAttack(
        *attack.Cell, team, GetBattleItems(), blessings, [this, cell = *attack.Cell] { OpenBattle(cell); },
        [this](Id error) { OnHexMapActionError(error); });
    // Marks the battle as on its way; OnHexMapActionError takes the mark back when the attack is
    // refused.
    _startingBattle = true;
}

void HexMapActivity::OpenBattle(const HexCellState& cell) {
    // The answer may come after the player has left the island. No battle is opened then, and the
    // data prepared for it is reset.
    if (Status == ActivityStatus::Inactive) return Manager().ProgressManager().ResetBattleData();
    const LogicConfiguration& rules = *Progress().Config;
    const TeamData team = Progress().Heroes->GetTeamData(Progress().Heroes->GetHexMapAttackTeam());
    // A horde is fought on the level of the quest that LevelId names, while a titan has none and
    // gets this empty one. It is a named local because level is a reference and must stay valid
    // until the battle is started.
    const LevelConfiguration noLevel;
    const LevelConfiguration& level =
        cell.HasHorde() ? rules.Quests->GetQuestConfiguration(*cell.LevelId).Level : noLevel;
    const std::string& background =
        cell.HasHorde() ? rules.Battle->HexMapHordeBackgroundId : rules.Battle->HexMapTitanBackgroundId;
    StartHexMapBattleActivity(Manager(), team, level, background, cell.EnemyId,
                              [this] { _view->ShowLoadingIndicator(false); });
}

void HexMapActivity::ShowAttackFinishedDialogIfNeeded() {
    NextFrameIfActive([this] {
        // Taking the notification out of the state means that it is handled once, even if it turns
        // out below to have been told already.
        const auto outcome = std::exchange(HexMapState()->PendingAttackFinishedNotification, nullptr);
        CachedPrefLong lastTold("hex_map_last_told_battle");
        // The preference keeps the start time of the last battle told. After one that began at
        // 500, another outcome with 500 is dropped, while a start time of 0 is exempt from the
        // comparison and is shown.
        if (!outcome || (outcome->BattleStartTime != 0 && outcome->BattleStartTime == lastTold.Value())) return;
        lastTold.SetValue(outcome->BattleStartTime);
        const char* title = outcome->CellState.HasTitan() ? "hexmap.big_monster.battle" : "hexmap.horde.battle";
        Manager().ShowSimpleDialogTall("hexmap.battle_result", title, {},
                                       DescribeMapBattle(*outcome, CellAt(outcome->CellState.Index)),
                                       DialogType::Normal);
    });
}

// ---- chests ----

void HexMapActivity::CollectChest(const HexCellState& cell) {
    if (cell.ChestClaimed) return ShowLightweightNotification("quests.chest.completed");
    // With 0 keys the price is merely coloured as unavailable; the refusal comes from
    // CanCollectChest in OpenChest, which runs after this dialog has closed.
    const ButtonInfo open("base.open", CommonIcons::GetIcon(IconType::HexMapChestKey),
                          ColorOfPrice(1, HexMapState()->ChestKeys), L(1), Manager().CloseThen([this] { OpenChest(); }),
                          ButtonStyle::Claim);
    ShowChestMessage(cell, "hexmap.", DialogType::DecisionNeeded, {ButtonInfo("common.leave"), open});
}

void HexMapActivity::OpenChest() {
    // No cell is passed on: both the check and the request do without one, and the check goes by
    // the player's id.
    const HexMapAction opening = HexMapState()->CanCollectChest(PlayerId());
    if (!opening) return ShowAllianceLightweightError(opening.Error);
    _view->ShowLoadingIndicator(true);
    _allianceManager->CollectHexMapChest([this](Id error) { OnHexMapActionError(error); });
}

void HexMapActivity::OnChestCollected(int32_t cellIndex, Id playerId, Id blessingId) {
    // Runs for a chest opened by another member too. Only the one who opened it has a loading
    // indicator to hide, put up by OpenChest, and a reward to see; the key count and the cell are
    // updated in either case.
    if (playerId == PlayerId()) {
        _view->ShowLoadingIndicator(false);
        if (CellAt(cellIndex).HasRelicChest) {
            ZorAudio::PlaySound("hexmap_chest");
            ShowHexMapChestDialog(Manager(), "hexmap.relic_chest", blessingId);
        } else {
            ShowHexMapTreasureDialog(Manager());
        }
    }
    _view->UpdateKeysCollected();
    _view->OnChestCollected(cellIndex);
}

}  // namespace morvik

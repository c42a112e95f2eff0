// What the island's screen tells: of a hex, a member and the event, and its welcome.
#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "engine/layout/layout.h"
#include "rules/events/events_state.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/hexmap/dialogs/hex_map_dialogs.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hexmap/openers.h"
#include "screens/social/alliance/openers.h"
#include "screens/teams/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

void HexMapActivity::ShowLightweightNotification(const TextKey& message) {
    if (Status != ActivityStatus::Inactive) Manager().ShowLightweightNotification(message);
}

void HexMapActivity::ShowAllianceLightweightError(Id error) {
    if (Status != ActivityStatus::Inactive) Manager().ShowAllianceLightweightError(error);
}

// ---- a hex ----

void HexMapActivity::ShowInfoScreen(const TextKey& title, const HexMapPlayerState& player, const HexCellState& cell,
                                    InfoButton button) {
    // StartBattle, ShowEnemyInfo and ShowPlayerInfo all come through here, so this one check keeps
    // their screens shut while input is not allowed.
    if (!InputAllowed()) return;
    StartHexMapPlayerInfoActivity(Manager(), *this, title, player, &cell,
                                  Manager().CloseThen(std::move(button.OnClick)), button.Style, button.IgnoreHighlight,
                                  std::move(button.Contents));
}

bool HexMapActivity::IsInvestigationDialogOnTop() {
    // The cast yields null for a dialog of another type and when there is none, so both read as
    // false.
    return dynamic_cast<HexMapInvestigationDialog*>(Manager().CurrentDialog());
}

void HexMapActivity::TryShowInvestigationDialog(HexMapGridItem& item, const HexCellState& cell) {
    // Keeps a second investigation dialog from being stacked on the first.
    if (IsInvestigationDialogOnTop()) return;
    const auto& players = item.Configuration.Players;
    const bool hasThing = cell.HasAliveEnemy() || cell.HasValidChest();
    // A single subject is shown directly: an enemy or chest on a hex without players, or one
    // player on a hex without either. Anything more opens the dialog to choose from, so one player
    // beside a chest gets the dialog, as do two players alone. An empty hex shows nothing, and a
    // living enemy goes before a chest.
    if (players.empty()) {
        if (hasThing) cell.HasAliveEnemy() ? ShowEnemyInfo(cell) : ShowChestInfo(cell);
    } else if (!hasThing && players.size() == 1) {
        ShowPlayerInfo(players.front()->Id(), cell.Index);
    } else {
        ShowInvestigationDialog(Manager(), "hexmap.investigation_mode", *this, item, cell);
    }
}

void HexMapActivity::ShowEnemyInfo(const HexCellState& cell) {
    // The info screen is built around the player's own state, which a spectator lacks, so he gets
    // nothing here.
    if (Player()) ShowInfoScreen(GetLocationKey(cell).value_or(""), *Player(), cell, {.Contents = {"common.ok"}});
}

void HexMapActivity::ShowChestInfo(const HexCellState& cell) {
    if (Player()) ShowChestMessage(cell, "hexmap.investigate.", DialogType::Normal, {ButtonInfo("common.ok")});
}

void HexMapActivity::ShowChestMessage(const HexCellState& cell, Id keyPrefix, DialogType type,
                                      std::vector<ButtonInfo> buttons) {
    // The kind completes both the title and the message key, but only the message takes the
    // prefix. A relic chest is titled "hexmap.relic_chest"; its message is
    // "hexmap.relic_chest.message" when it may be opened and
    // "hexmap.investigate.relic_chest.message" when it is only looked at. A new kind needs all
    // three texts.
    const std::string kind = cell.HasRelicChest ? "relic_chest" : "treasure_chest";
    Manager().ShowSimpleDialog(
        "hexmap.chest", "hexmap." + kind, TextKey::Format(keyPrefix + kind + ".message", HexMapState()->ChestKeys),
        TextSize::Size45, engine::Alignment::MiddleCenter, type, DialogSize::Medium, std::move(buttons));
}

// ---- a member ----

void HexMapActivity::ShowPlayerInfo(Id playerId, int32_t cellIndex) {
    // The state may be gone, or the id may belong to nobody on this map; either way nothing opens.
    const auto member = HexMapState() ? HexMapState()->GetPlayer(playerId) : nullptr;
    if (!member) return;
    const HexCellState cell = CellAt(cellIndex);
    if (playerId == PlayerId()) {
        // The player's own entry offers team editing only on a campsite. On other hexes its one
        // button is a plain confirmation.
        if (!HexMapConfig().IsCampsite(cellIndex))
            return ShowInfoScreen("hexmap.exploring", *member, cell, {.Contents = {"common.ok"}});
        return ShowInfoScreen("hexmap.campsite", *member, cell,
                              {{"heroroster.editteam"}, [this] { EditTeam(true, GetBattleItems()); }});
    }
    // The mode alone is not enough: it can still be on while another screen, such as a list of
    // members, lies on top. From there the player gets the button that leads to the member's place
    // instead.
    const bool investigating =
        _view->IsInvestigateModeActive && (Manager().CurrentActivity() == this || IsInvestigationDialogOnTop());
    if (investigating) return ShowInfoScreen("playerinfo.title", *member, cell, {.Contents = {"common.ok"}});

    // The id is copied because playerId is a reference and the button is pressed long after this
    // method has returned.
    const auto showLocation = [this, id = playerId] {
        if (Manager().CurrentActivity() != this) Manager().ResumeParentActivity();  // the list that he was chosen from
        _view->GotToPlayer(_view->GetPlayer(id));
    };
    ShowInfoScreen("playerinfo.title", *member, cell, {{"hexmap.show_location"}, showLocation});
}

void HexMapActivity::EditTeam(bool atCampsite, const morvik::HexMapState::Amounts& items) {
    // Both flags come from the one answer about the campsite, so they are always opposites. The
    // forced edit after the welcome passes true and no items; the other callers pass the current
    // battle items.
    if (Player()) StartTeamEditingForHexMapAttackActivity(Manager(), *Player(), !atCampsite, atCampsite, items);
}

// ---- the event ----

void HexMapActivity::ShowSettingsDropdown(engine::Transform& anchor) {
    if (!InputAllowed()) return;
    std::vector<ButtonInfo> buttons = {
        {"alliance.war.chat_toggle", [this] { _view->ToggleChatHistory(); }},
        {"hexmap.info.title", [this] { ShowEventInfo(); }},
        {"leaderboard.title", [this] { ShowLeaderboard(TabType::EventLeaderboard); }},
        {"events.result.rewards", [this] { ShowLeaderboard(TabType::EventRewards); }},
        {"alliance.info.title", [this] { ShowAllianceInfo(); }},
    };
    // The campsite is looked up when the entry is tapped, not when the menu is built, so a move
    // made in between counts.
    const auto showTeam = [this] {
        EditTeam(Player() && HexMapConfig().IsCampsite(Player()->CurrentCellIndex), GetBattleItems());
    };
    // A spectator has no team, so the entry is left out for him.
    if (Player()) buttons.emplace_back("hexmap.roster", showTeam);
    Manager().ShowInformationBox({}, anchor, VerticalPosition::Bottom, buttons);
}

void HexMapActivity::ShowEventInfo() {
    // The rules keep this share per mil and the text shows it as a percentage: 50 per mil is 5 per
    // cent.
    const L lastingShare(Language::PerMilToPercentage(HexMapConfig().MaxHealthReductionFromDamagePerMil));
    Manager().ShowSimpleDialog("hexmap.info", "hexmap.info.title", TextKey::Format("hexmap.info.message", lastingShare),
                               TextSize::Size40, engine::Alignment::MiddleLeft, DialogType::Normal,
                               DialogSize::LargePlusPlus);
}

void HexMapActivity::ShowAllianceInfo() {
    if (InputAllowed())
        ShowHexMapAllianceInfoDialog(Manager(), HexMapState()->GetLeaderboard(), *HexMapState(), *_view);
}

void HexMapActivity::ShowLeaderboard(TabType contentTab) {
    if (InputAllowed()) ShowHexMapLeaderboard(Manager(), *this, contentTab);
}

void HexMapActivity::ShowInspectAllianceView(int32_t allianceId) { ShowInspectAllianceDialog(Manager(), allianceId); }

void HexMapActivity::RequestLeaderboard(int32_t difficulty,
                                        std::function<void(const TopAlliancesLeaderboardResponse&)> onSuccess,
                                        std::function<void(Id)> onError) {
    _leaderboardManager->RequestHexMapLeaderboard(difficulty, std::move(onSuccess), std::move(onError));
}

void HexMapActivity::RequestRanking(std::function<void(const AllianceRankingResponse&)> onSuccess,
                                    std::function<void(Id)> onError) {
    // Uses the difficulty of the alliance's own event, whereas RequestLeaderboard leaves the
    // choice to its caller.
    _leaderboardManager->RequestHexMapRanking(HexMapState()->Difficulty, std::move(onSuccess), std::move(onError));
}

// ---- the welcome ----

bool HexMapActivity::WasWelcomed() const {
    // The mark is the start time of the event last welcomed. With 1000 stored, an event that
    // started at 2000 counts as not yet welcomed.
    return Progress().Events->LastHexMapWelcomeMessageStartTime == HexMapState()->StartTime;
}

// True tells the caller that something was put off to the next frame, be it the welcome or the
// request for a team. The team is only asked for here once the welcome is behind.
bool HexMapActivity::ShowWelcomeMessageIfNeeded() {
    if (WasWelcomed()) return ShowForceTeamEditIfNeeded();
    NextFrameIfActive([this] { ShowWelcomeMessage(); });
    return true;
}

void HexMapActivity::ShowWelcomeMessage() {
    // The start time is captured now, so closing the dialog marks the event that it spoke of, even
    // if the state has changed meanwhile.
    const auto mark = [this, start = HexMapState()->StartTime] {
        _gameProgressManager->MarkLastHexMapWelcomeMessage(start);
    };
    // Must come before the check for a finished event: a spectator is told of his role even then,
    // while for a member a finished event is marked without any dialog.
    if (!Player()) {
        return Manager().ShowSimpleDialogTall("hexmap.welcome.spectator", "hexmap.title", {},
                                              "alliance.spectator.description", DialogType::DecisionNeeded,
                                              {{"common.ok", Manager().CloseThen(mark)}});
    }
    if (HexMapState()->Finished) return mark();

    // The screen resumes before the mark is made, and so asks for the team even when there is one.
    const TextKey difficulty = Language::GetHexMapDifficultyKey(HexMapState()->Difficulty);
    Manager().ShowSimpleDialogTall("hexmap.welcome", "hexmap.title", {"events.difficulty.value", difficulty},
                                   {"hexmap.welcome.message", difficulty}, DialogType::DecisionNeeded,
                                   {{"common.ok", Manager().CloseThen(mark)}});
}

bool HexMapActivity::ShowForceTeamEditIfNeeded() {
    if (!Player() || HexMapState()->Finished) return false;
    // Both must hold to skip the request. When ShowWelcomeMessageIfNeeded leads here the welcome
    // is already marked, so only an empty team brings up the dialog.
    if (!Progress().Heroes->GetHexMapAttackTeam().IsEmpty() && WasWelcomed()) return false;
    NextFrameIfActive([this] {
        // The dialog has this one button, and it opens the editing as if at a campsite, wherever
        // the player stands.
        const ButtonInfo edit("hexmap.edit_team", Manager().CloseThen([this] { EditTeam(true, {}); }),
                              ButtonStyle::Green);
        Manager().ShowSimpleDialog("hexmap.welcome", "hexmap.title", "hexmap.setup_team", TextSize::Size40,
                                   engine::Alignment::MiddleCenter, DialogType::DecisionNeeded,
                                   DialogSize::MediumThinMinus2, {edit});
    });
    return true;
}

}  // namespace morvik

/*
 * Fills and opens the hex map's dialogs for the history and members, a relic chest, a treasure
 * chest and a crowded hex. The opening functions make a dialog, fill it where it needs content and
 * only then show it; the treasure dialog sets itself up when enabled. Taps on members, players,
 * enemies and chests go back to the map view or the screen, which the handlers hold by reference,
 * so these must outlive the dialogs.
 */
#include "screens/hexmap/dialogs/hex_map_dialogs.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/blessings/blessing_configuration.h"
#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/leaderboard_alliance_data.h"
#include "screens/events/leaderboards/leaderboard_rows.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hexmap/openers.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/rewards/reward_chest.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/icon_type.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

// `_signs` is optional because some entries have no signs, and SetConfiguration() checks for that.
COMPONENT_FIELDS(HexMapHistoryEntry) = {FIELD(_text), OPTIONAL_FIELD(_signs)};
COMPONENT_FIELDS(HexMapAllianceInfoDialog) = {FIELD(_tabs),      FIELD(_topScroll),         FIELD(_historyScroll),
                                              FIELD(_noHistory), FIELD(_topPlayerTemplate), FIELD(_historyTemplate)};
COMPONENT_FIELDS(BlessingOption) = {FIELD(_button),         FIELD(_infoButton),  FIELD(_icon),
                                    FIELD(_iconBackground), FIELD(_description), FIELD(_rowTemplate)};
COMPONENT_FIELDS(HexMapChestDialog) = {FIELD(_blessingOption)};
COMPONENT_FIELDS(HexMapTreasureDialog) = {FIELD(_chest)};
COMPONENT_FIELDS(HexMapInvestigationDialog) = {FIELD(_scroll), FIELD(_cellTemplate), FIELD(_playerTemplate),
                                               FIELD(_enemyScale)};

// ---- the history and the members ----

namespace {

// The result must match the name of a child under `_signs`, or the entry shows no sign at all.
// Finding a thing and finishing it share one sign. A type that is not listed falls through to
// "Horde", so a new kind of event needs its own case here to look different.
const char* SignOfHistory(HexMapEventType type) {
    using enum HexMapEventType;
    switch (type) {
        case TitanFound:
        case TitanDefeated: return "Titan";
        case TreasureChestFound:
        case TreasureChestOpened: return "Treasure";
        case RelicChestFound:
        case RelicChestOpened: return "Relic";
        case TreasureKeyCollected: return "Key";
        default: return "Horde";
    }
}

}  // namespace

void HexMapHistoryEntry::SetConfiguration(const HexMapHistoryLine& line) {
    _text->SetKey(line.Text);
    if (!_signs) return;
    // Sets each child on or off instead of just turning one on, since a list entry can be given a
    // new line later. For TitanDefeated, "Titan" becomes active and its siblings inactive,
    // whatever the entry showed before.
    for (engine::Object* sign : _signs->Children()) sign->SetActive(sign->Name() == SignOfHistory(line.Type));
}

void ShowHexMapAllianceInfoDialog(ActivityManager& screens, const std::vector<PointsByPlayer>& topEntries,
                                  const HexMapState& hexMapState, HexMapViewController& view) {
    HexMapAllianceInfoDialog& dialog = screens.MakeDialog<HexMapAllianceInfoDialog>();
    dialog.UpdateContent(topEntries, hexMapState, view);
    screens.ShowDialog("alliance.info.title", dialog, DialogType::Normal);
}

// Builds the rows of both lists first, then the lists, and finally opens the history tab. A second
// call replaces the lists and the tab subscription.
void HexMapAllianceInfoDialog::UpdateContent(const std::vector<PointsByPlayer>& topPlayers,
                                             const HexMapState& hexMapState, HexMapViewController& hexMapView) {
    LeaderboardRows members;
    for (const auto& [player, points] : topPlayers) {
        const auto member = std::make_shared<EventLeaderboardAllianceMember>();
        // Copies just the AllianceMember part of the player into the richer leaderboard type; the
        // score is not in that part and is set from the points.
        static_cast<AllianceMember&>(*member) = *player;
        member->Score = points;
        // The rank is the place in `topPlayers`, which must therefore arrive in order, as nothing
        // is sorted here. The size is read before the row is added, so the first member gets 0 + 1
        // = 1. Members with equal points still get different ranks.
        members.emplace_back(
            player->Id,
            LeaderboardItemConfig{.PlayerData = member,
                                  .RankingPosition = static_cast<int32_t>(members.size()) + 1,
                                  .OnClick = [&hexMapView](const std::string& id) { hexMapView.ShowPlayerInfo(id); },
                                  .IsMember = true});
    }
    std::vector<std::pair<std::string, HexMapHistoryLine>> lines;
    // The row's id is its index as text: "0", "1" and so on. This keeps ids distinct even when two
    // events read the same.
    for (const HexMapEventData& event : hexMapState.EventsHistory)
        lines.emplace_back(std::to_string(lines.size()),
                           HexMapHistoryLine{hexMapView.DescribeEvent(event), event.EventType});

    _topList = std::make_unique<PooledScroll<LeaderboardItemConfig, LeaderboardItemView>>(
        members, _topPlayerTemplate->Root(), *_topScroll, *_topScroll->Content);
    _historyList = std::make_unique<PooledScroll<HexMapHistoryLine, HexMapHistoryEntry>>(
        lines, _historyTemplate->Root(), *_historyScroll, *_historyScroll->Content);
    _noHistory->SetActive(lines.empty());
    _tabs->Prepare({TabType::AttackHistory, TabType::TopAttackers});
    // Subscribed before the switch below, so that the first switch can already reach ShowTab() and
    // hide the other list.
    _tabSwitches = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { ShowTab(tab); });
    _tabs->SwitchTab(TabType::AttackHistory);
}

void HexMapAllianceInfoDialog::ShowTab(TabType tab) {
    _historyScroll->Owner().SetActive(tab == TabType::AttackHistory);
    _topScroll->Owner().SetActive(tab == TabType::TopAttackers);
}

// Just the list of the current tab is updated. Both pointers are empty until UpdateContent() has
// run, so that has to happen before the first frame.
void HexMapAllianceInfoDialog::OnFrame() {
    (_tabs->CurrentTab == TabType::TopAttackers ? _topList : _historyList)->Update();
}

// ---- a relic ----

void BlessingOption::Init(const BlessingConfiguration& blessing, bool showInfoButton, ActivityManager& manager) {
    const SpriteRef icon = manager.Configurations().BattleClientConfiguration().GetBlessingIcon(blessing.Id);
    _icon->SetSprite(icon);
    _iconBackground->SetSprite(icon);
    // A temporary instance, made because the description key and the numbers in the text are asked
    // of an instance rather than of the configuration.
    const auto one =
        blessing.CreateInstance(nullptr, 1, nullptr, *manager.Configurations().LogicConfiguration()->Battle);
    // The parameter lookup refers to the local instance, so the text is resolved here and the
    // label gets the result. A key that kept the lookup beyond this method would refer to an
    // instance that is gone.
    _description->SetText(Language::GetShownText(
        TextKey::NamedFormat(Language::GetBlessingDescriptionKey(*one),
                             [&](const std::string& name) { return one->GetTextParameter(name); })));
    _infoButton->Owner().SetActive(showInfoButton);
    // Both buttons share one handler, so a tap on the option lists the blessings even when the
    // info button is hidden. The list is anchored to the info button in either case.
    _button->OnClick = _infoButton->OnClick = [this, &manager] {
        ShowBlessingsInformation(manager, false, *_rowTemplate->Root().Get<SpriteAndTextComponent>(),
                                 _infoButton->Transform());
    };
}

void ShowHexMapChestDialog(ActivityManager& screens, const std::string& titleKey, const std::string& blessingId) {
    HexMapChestDialog& dialog = screens.MakeDialog<HexMapChestDialog>();
    dialog.ConfigureContent(screens, blessingId);
    // Captures nothing, so it can run when the button is pressed, after this function has
    // returned.
    const auto chime = [] { ZorAudio::PlaySound("ui_collect_valuable"); };
    screens.ShowDialog(titleKey, dialog, DialogType::DecisionNeeded,
                       {{"common.claim", screens.CloseThen(chime), ButtonStyle::Claim}});
}

void HexMapChestDialog::ConfigureContent(ActivityManager& manager, const std::string& blessingId) {
    // The resolved blessing is dereferenced without a check, so the id must be one that the battle
    // configuration contains.
    _blessingOption->Init(*GLH::Resolve(blessingId, manager.Configurations().LogicConfiguration()->Battle->Blessings),
                          false, manager);
}

void ShowHexMapTreasureDialog(ActivityManager& screens) {
    screens.ShowDialog("hexmap.treasure_chest", screens.MakeDialog<HexMapTreasureDialog>(), DialogType::DecisionNeeded);
}

void HexMapTreasureDialog::OnEnabled() {
    _chest->SetLook(IconType::HexMapTreasureChest);
    // The dialog can be enabled more than once, so a chest that is already open is not opened
    // again.
    if (!_chest->IsOpen()) _chest->Open({});
}

// ---- a crowded hex ----

void ShowInvestigationDialog(ActivityManager& screens, const std::string& titleKey, HexMapActivity& activity,
                             HexMapGridItem& cell, const HexCellState& cellState) {
    HexMapInvestigationDialog& dialog = screens.MakeDialog<HexMapInvestigationDialog>();
    dialog.ConfigureContent(activity, cell, cellState);
    screens.ShowDialog(titleKey, dialog, DialogType::Normal);
}

// Adds one entry for a living enemy, one for a valid chest and one for each player, in that order:
// a hex with both things and two players gets four. Entries are added without removing earlier
// ones, so a dialog is to be filled once.
void HexMapInvestigationDialog::ConfigureContent(HexMapActivity& screen, const HexMapGridItem& cell,
                                                 const HexCellState& cellState) {
    engine::Object* entries = _scroll->Content.Get();
    // `tell` is the screen's method that a tap on the entry will call, which lets the enemy and
    // the chest share the same setup.
    const auto addThing = [&](void (HexMapActivity::*tell)(const HexCellState&)) {
        HexCellInvestigation& entry = _cellTemplate->Instantiate<HexCellInvestigation>(entries);
        entry.Transform().SetLocalScale(_enemyScale);
        entry.Init(cell.Configuration, cellState);
        // Captures the cell's state by value, so the tap works on a copy as it was when the dialog
        // was filled, even if the caller's state has changed or gone.
        entry.CustomButton().OnClick = [&screen, tell, cellState] { (screen.*tell)(cellState); };
    };
    // Two separate tests, not alternatives: a hex may hold an enemy and a chest at once.
    if (cellState.HasAliveEnemy()) addThing(&HexMapActivity::ShowEnemyInfo);
    if (cellState.HasValidChest()) addThing(&HexMapActivity::ShowChestInfo);
    for (const auto& marker : cell.Configuration.Players) {
        HexMapInvestigationPlayer& entry = _playerTemplate->Instantiate<HexMapInvestigationPlayer>(entries);
        // The second argument tells whether the marker is the player's own.
        entry.UpdateInfo(marker->State, marker->Id() == screen.PlayerId(), screen.IsPlayerTeamAlive());
        // Copies the id and the index instead of holding on to `marker`, whose reference ends with
        // this turn of the loop.
        entry.CustomButton().OnClick = [&screen, id = marker->Id(), index = cellState.Index] {
            screen.ShowPlayerInfo(id, index);
        };
    }
}

void HexMapInvestigationDialog::OnEnabled() {
    // The scroll position is reset by a delayed action, not during enabling itself, and again each
    // time the dialog is enabled.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _scroll->SetHorizontalPosition(0); });
}

}  // namespace morvik

// The buttons, counters and timers over the island.
#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/device_info.h"
#include "client/services/feature_status.h"
#include "core/time/game_time.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "screens/hexmap/dialogs/hex_map_dialogs.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hud/overlay_parts.h"
#include "screens/social/chat/openers.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

void HexMapViewController::SetScreenSizeDependantElements() {
    // With a notch the height shrinks by 100 and the middle moves down by 50, so the upper edge
    // drops by 100 and the lower one stays.
    const float notch = DeviceInfo::HasNotch() ? 100 : 0;
    Part("Hud").Transform().SetSizeDelta({0, -notch});
    Part("Hud").Transform().SetAnchoredPosition({0, -notch / 2});
}

void HexMapViewController::BindControls() {
    ActivityManager& screens = _activity->Manager();
    // The tap handler keeps the path as a bare pointer, so pass string literals only; the key is
    // copied. The manager is held by reference and has to outlive the bindings.
    const auto explain = [this, &screens](const char* path, std::string key) {
        OnTap(path, [=, this, &screens] {
            screens.ShowInformationBox(key + ".title", key + ".description", Part(path).Transform());
        });
    };
    explain("Hud/Top/Chests", "hexmap.chest_collected");
    explain("Hud/Top/Keys", "hexmap.keys_collected");
    OnTap("Hud/Top/Close", [this] { _activity->GoBack(); });
    OnTap("Hud/Top/Score", [this] { _activity->ShowLeaderboard(TabType::EventLeaderboard); });
    OnTap("Hud/Tools/Settings", [this] { _activity->ShowSettingsDropdown(Part("Hud/Tools/Settings").Transform()); });
    OnTap("Hud/Tools/Minimap", [this] { ShowMinimap(!_minimapEnabled); });
    OnTap("Hud/Tools/Investigate", [this] { SetInvestigationMode(!IsInvestigateModeActive); });
    OnTap("Hud/Tools/Blessings", [this, &screens] {
        ShowBlessingsInformation(screens, false, *_blessingEntryTemplate->Root().Get<SpriteAndTextComponent>(),
                                 Part("Hud/Tools/Blessings").Transform());
    });
    OnTap("Hud/Tools/Chat", [this] { _activity->StartChatActivity(); });
    OnTap("Hud/Guide/Close", [this] { SetInvestigationMode(false); });
    OnTap("Hud/History", [this] { _activity->ShowAllianceInfo(); });
    _minimap->Get<NormalizedCoordinatesButton>()->OnClick = [this](Vector2 share) { OnMinimapTapped(share); };

    OnTap("Hud/ChatHistory/Open", [this] { _activity->StartChatActivity(); });
    // The chat is optional: without this component the rest of the HUD is bound all the same.
    if (IRecentChatHistory* chat = Part("Hud/ChatHistory").Get<IRecentChatHistory>()) {
        chat->Prepare([this] { ToggleChatHistory(); }, ChatChannel::Alliance);
    }
}

void HexMapViewController::Enter() {
    ShowMinimap(false);
    HideLoadingIndicators();
    UpdateUi();
}

void HexMapViewController::OnTick() {
    // Once the map has finished the ticks do nothing more. Without a map they go on, and the timer
    // shows an unknown time.
    if (Map() && Map()->Finished) return;
    _activity->HexMapDisabled() ? _activity->OnHexMapDisabled() : UpdateTimers();
}

void HexMapViewController::OnHexMapFinished() {
    _activity->ShowLightweightNotification("alliance.hexmap.status.finished");
    UnselectCurrentPath();
    // The ticks stop once Finished is set, so this call is what brings the timer, the energy and
    // the button to their final look.
    UpdateUi();
}

// ---- waiting for the server ----

void HexMapViewController::ShowLoadingIndicator(bool show) { _activity->InputDisabled = Show("Loading", show); }

void HexMapViewController::ShowButtonLoadingIndicator(bool show) {
    // Both indicators write the same InputDisabled, so the last call decides.
    _activity->InputDisabled = Show("Hud/NextAction/Waiting", show);
    // Hiding the indicator does not bring the contents back. Enter therefore hides it first and
    // then runs UpdateUi, which updates the button.
    if (show) _nextActionButton->SetContents({});
}

void HexMapViewController::HideLoadingIndicators() {
    ShowLoadingIndicator(false);
    ShowButtonLoadingIndicator(false);
}

// ---- what it shows ----

bool HexMapViewController::IsInSpectatorMode() const {
    // False without a map and after the finish, so the spectator's part of the HUD goes when the
    // map ends.
    return Map() && !Map()->Finished && _activity->Alliance().IsHexMapEventSpectator();
}

void HexMapViewController::UpdateUi() {
    // The inner Show runs first and its result decides the outer one: a spectator gets the banner
    // in place of the investigate tool.
    Show("Hud/Tools/Investigate", !Show("Hud/Spectator", IsInSpectatorMode()));
    UpdateSector();
    UpdateMinimap(true);
    UpdateEnergy();
    UpdateNextActionButton();
    // A map has to be there by now, for the score and both counters read it directly.
    UpdateScore();
    UpdateTreasureChestsCollected();
    UpdateKeysCollected();
    UpdateTimers();
    UpdateEventsHistory();
    UpdateMainPlayer();
}

void HexMapViewController::UpdateTimers() {
    StyledText& timer = Label("Hud/Top/Timer/Text");
    const auto map = Map();
    const bool running = map && map->Started && !map->Rewarded && !map->Finished && !map->TimeOut();
    // An interval of 0 stands for no refill. It is above 0 only while a map is running, so the
    // checks below that start with it do not read a missing map.
    const int64_t interval = running ? _activity->HexMapConfig().GetEnergyRefillIntervalSeconds(map->Duration) : 0;
    // With the last update at 1000, an interval of 600 and the server at 1250, 350 seconds remain;
    // a refill that is overdue counts as 0.
    const int64_t refill =
        interval > 0 ? std::max<int64_t>(map->LastEnergyUpdateTime + interval - GameTime::ServerTimeSeconds(), 0) : 0;
    // A refill that would come only after the finish is not announced, nor is one shown when there
    // is no own player.
    if (Show("Hud/Top/Refill", interval > 0 && refill < map->TimeToFinish() && _activity->Player())) {
        Label("Hud/Top/Refill").SetFriendlyTimeWithText("alliance.hexmap.more_in", refill, 2);
    }

    // The order matters: each case relies on those before it having returned, so the last lines
    // see a map that has started and is no longer running.
    if (!map) return timer.SetKey("common.unknown");
    if (!map->Started) return timer.SetText(Language::FormattedHoursMinutesSeconds(map->TimeToStart()));
    if (running) return timer.SetText(Language::FormattedHoursMinutesSeconds(map->TimeToFinish()));
    timer.SetKey(map->Rewarded ? "common.finished" : "common.processing");
    // Each tick that finds the time over but the map not yet finished comes here, so the button
    // and the energy bar follow without an event of their own.
    UpdateNextActionButton();
    UpdateEnergy();
}

void HexMapViewController::UpdateEnergy() {
    const bool enabled = _activity->Alliance().HexMapEventStarted() && _activity->Player();
    _energyBar->SetDisabled(!enabled);
    if (enabled) _energyBar->OnResourceChanged();
}

void HexMapViewController::UpdateScore() {
    Label("Hud/Top/Score/Text").SetText(std::to_string(Map()->GetTotalPoints()));
}

void HexMapViewController::UpdateTreasureChestsCollected() {
    Part<ResourceCount>("Hud/Top/Chests")
        .Configure(CommonIcons::GetIcon(IconType::HexMapTreasureChest), Map()->TreasureChestsCollected);
}

void HexMapViewController::UpdateKeysCollected() {
    Part<ResourceCount>("Hud/Top/Keys").Configure(CommonIcons::GetIcon(IconType::HexMapChestKey), Map()->ChestKeys);
}

void HexMapViewController::UpdateLocationText(int32_t cellIndex) {
    const std::optional<std::string> key = _activity->GetLocationKey(_activity->CellAt(cellIndex));
    // The key is read only when there is one; a cell without a location hides the part and leaves
    // its text alone.
    if (Show("Hud/NextAction/Location", key.has_value())) Label("Hud/NextAction/Location/Text").SetKey(*key);
}

void HexMapViewController::UpdateSector() {
    const std::string sector =
        HexLayout::SectorAt(_cellsPooledScroll->MiddleOfView(), _zoomGestureHandler->Content().Size());
    // The exchange stores the new sector and hands back the old one for the comparison, so the
    // label is written only when the view comes into another sector.
    if (std::exchange(_shownSector, sector) != sector) Label("Hud/Top/Sector").SetKey("hexmap.sector", sector);
}

std::string HexMapViewController::GetCellSector(int32_t cellIndex) const {
    // Taken from the layout and not from a view, so it works for hexes far from the screen too.
    const Vector2 position = HexLayout::PositionOf(_activity->HexMapConfig().GetCellHexCoordinates(cellIndex));
    return HexLayout::SectorAt(position, _zoomGestureHandler->Content().Size());
}

TextKey HexMapViewController::DescribeEvent(const HexMapEventData& event) const {
    // Who has been away from the alliance is back in it, though no more on the island.
    const auto explorer = Map()->GetPlayer(event.PlayerId);
    const std::string name = explorer ? explorer->Name : _activity->Alliance().GetMemberName(event.PlayerId);
    // The name is a player's own text, so its markup is switched off before it goes into a
    // formatted line.
    return Language::GetHexMapEventKey(DisableMarkup(name), L(GetCellSector(event.CellIndex)), event.EventType);
}

void HexMapViewController::UpdateEventsHistory() {
    constexpr size_t Lines = 2;
    engine::Object& list = Part("Hud/History/Lines");
    list.DestroyChildren();
    if (!Map()) return;
    const std::vector<HexMapEventData>& events = Map()->EventsHistory;
    Show("Hud/History/Nothing", events.empty());
    // Starts at the last two: 5 events give 3 and 4, a single one gives 0. The min keeps the
    // unsigned subtraction from going below zero.
    for (size_t i = events.size() - std::min(events.size(), Lines); i < events.size(); i++) {
        _historyEntryTemplate->Instantiate<HexMapHistoryEntry>(&list).SetConfiguration(
            {DescribeEvent(events[i]), events[i].EventType});
    }
}

// ---- modes ----

void HexMapViewController::SetChatHistoryVisibility(bool visible) {
    // Remembers the choice even while investigation mode keeps the chat hidden.
    _chatHistoryToggledOn = visible;
    Show("Hud/ChatHistory", visible && !IsInvestigateModeActive);
}

void HexMapViewController::ToggleChatHistory() { SetChatHistoryVisibility(!_chatHistoryToggledOn); }

void HexMapViewController::SetInvestigationMode(bool on) {
    // Set before the rest, because SetChatHistoryVisibility reads it. That call gets the
    // remembered choice back, which changes nothing but what is shown.
    IsInvestigateModeActive = on;
    ShowNextAction(_wasNextActionEnabled);
    SetChatHistoryVisibility(_chatHistoryToggledOn);
    Show("Hud/History", !on);
    Show("Hud/Guide", on);
    Show("Hud/Tools/Investigate/Glow", on);
    // Without a map there are no cells to change, yet the HUD above has been reset.
    if (!Map()) return;
    for (const int32_t index : _cellsPooledScroll->ShownIndexes()) {
        // Each shown index has a view, so ShownCell needs no check here. Hexes still in the fog
        // are left alone.
        if (GetPooledCell(index)->Configuration.Revealed) ShownCell(index)->OnToggleInvestigationMode(on);
    }
}

}  // namespace morvik

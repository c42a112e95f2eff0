/*
 * Shows the state of the war around the camps: phase, clocks, score, lives, latest attacks and the
 * button for the next action. Prepare has to run first, because it stores the activity from which
 * everything else reads. UpdateUi then redraws the whole screen and carries the selection over,
 * Enter chooses where the camera begins, and OnTick keeps the clocks going until the war has
 * finished. There may be no war at all, so the methods test for it or ask the alliance manager
 * before they read from it.
 */
#include "screens/social/war/map/war_map_view.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/services/feature_status.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/hud/overlay_parts.h"
#include "screens/social/chat/recent_chat_history.h"
#include "screens/social/war/map/war_map_activity.h"
#include "screens/social/war/map/war_player_button.h"
#include "screens/social/war/war_dialogs.h"
#include "screens/social/war/war_widgets.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarMapViewController) = {FIELD(_zoomGestureHandler),
                                                  FIELD(_enemiesContainer),
                                                  FIELD(_alliesContainer),
                                                  FIELD(_unitsContainer),
                                                  FIELD(_bridges),
                                                  FIELD(_scoreSlider),
                                                  FIELD(_nextActionButton),
                                                  FIELD(_allianceWarButtonTemplate),
                                                  FIELD(_attackerTemplate),
                                                  FIELD(_attackEntryTemplate),
                                                  FIELD(_secondsToShowBigTimer),
                                                  FIELD(_bridgeWidth),
                                                  FIELD(_zoomCloseScale),
                                                  FIELD(_zoomFarScale),
                                                  FIELD(_zoomStartScale)};

// Null while there is no war.
const AllianceWarClientState* AllianceWarMapViewController::War() const { return _activity->WarState(); }

void AllianceWarMapViewController::SetScreenSizeDependantElements() {
    // A notch shortens the area by 100 and moves it down by 50. With a centred pivot the lower
    // edge thus stays in place and the upper edge drops by the full 100.
    const float notch = DeviceInfo::HasNotch() ? 100 : 0;
    Part("Ui").Transform().SetSizeDelta({0, -notch});
    Part("Ui").Transform().SetAnchoredPosition({0, -notch / 2});
}

// ---- opening ----

void AllianceWarMapViewController::Prepare(AllianceWarMapActivity& activity) {
    _activity = activity;
    BindButtons();
    // The own alliance is set just once, here. The enemy is known only with a war, so
    // UpdateEnemyAllianceInfo sets it on each refresh.
    _scoreSlider->InitAlliance(true, *activity.Alliances().CurrentAlliance);
    _unitsContainer->DestroyChildren();
    UpdateUi();
    if (const auto chat = Part("Ui/Chat/History").Get<IRecentChatHistory>())
        chat->Prepare([this] { ToggleChatHistory(); }, ChatChannel::Alliance);
}

void AllianceWarMapViewController::BindButtons() {
    OnTap("Ui/Top/Settings", [this] { _activity->ShowSettingsDropdown(Part("Ui/Top/Settings").Transform()); });
    OnTap("Ui/Top/Close", [this] { _activity->GoBack(); });
    OnTap("Ui/Top/Chat", [this] { _activity->StartChatActivity(); });
    OnTap("Ui/Attacks", [this] { _activity->ShowFullAttackHistory(); });
    OnTap("Ui/Chat/History/Strip/Open", [this] { _activity->StartChatActivity(); });
    _dragBegins = _zoomGestureHandler->OnPotentialDragInitialized.Subscribe([this] { OnPotentialDragInitialized(); });
}

void AllianceWarMapViewController::Enter(bool fromBattle) {
    // Taking the id out of the member makes sure that a later entry does not return to the same
    // camp.
    AllianceWarPlayerButton* attacked = GetPlayerButton(std::exchange(_lastEnemyAttackedId, ""));
    if (fromBattle && attacked) {
        FocusPlayer(*attacked, false, 0);
        // FocusPlayer has narrowed the zoom to the close range, so the lower limit is widened
        // after it to let the player zoom out again.
        _zoomGestureHandler->MinScale = _zoomStartScale;
        return;
    }
    // The camera is placed before the refresh, because UpdateUi may move it on to a player who is
    // still selected.
    ShowWholeField();
    UpdateUi();
    // The refresh may have lit the gleam for a changed text; it is put out again on entering.
    Show("Ui/Dock/Next/Gleam", false);
    if (!fromBattle) BehaviourExtension::ExecuteDelayedAction(*this, [this] { ShowPhaseNotification(); });
}

// Centres the field in the gap between the attack list and the dock. With the screen centre at 0,
// the list's lower edge at 300 and the dock's upper edge at -200, the gap's middle is 50 and
// tooHigh is -50. At a scale of 0.5 the camera aims at -100 in the content, which puts the
// content's origin 50 above the screen centre.
void AllianceWarMapViewController::ShowWholeField() {
    const engine::Transform& screen = ScrollRect().Transform();
    const float top = Part("Ui/Attacks").Transform().Bounds(screen).Min().y;  // the first attack may come any moment
    const float bottom = Part("Ui/Dock").Transform().Bounds(screen).Max().y;
    const float tooHigh = screen.Rect().Center().y - (top + bottom) / 2;
    // The range has to admit the start scale before the view is moved to it.
    SetZoomRange({_zoomStartScale, _zoomFarScale.y});
    RepositionView(_zoomGestureHandler->Content().ToWorld({0, tooHigh / _zoomStartScale, 0}), _zoomStartScale, 0);
}

void AllianceWarMapViewController::ShowPhaseNotification() {
    const AllianceWarClientState* war = War();
    const bool watches = _activity->Alliances().IsWarSpectator();
    // Spectators get no message before the start, while members are told that there is peace.
    if (!war || !war->Started) {
        if (!watches) _activity->ShowLightweightNotification("alliance.war.status.peace");
        return;
    }
    const char* running = watches ? "alliance.war.status.spectator" : "alliance.war.status.attack";
    // Finished is tested before TimeOut: a war whose time is up but which has not finished yet is
    // reported as processing.
    _activity->ShowLightweightNotification(war->Finished    ? "alliance.war.status.finished"
                                           : war->TimeOut() ? "common.processing"
                                                            : running);
}

// ---- how the war stands ----

void AllianceWarMapViewController::UpdateUi() {
    const AllianceManager& alliances = _activity->Alliances();
    // Has to be read before UnselectButtons forgets it.
    const std::string selected = SelectedPlayer();
    // Brings a selected camp back into its container, so that the camps are dealt with none of
    // them hanging under the scroll view.
    UnselectButtons();
    UpdateCamps();
    if (Show("Ui/Rule", War())) ShowWarRule(Part("Ui/Rule"), alliances.WarRuleConfig(), _activity->Manager());
    Show("Ui/Spectator", alliances.IsWarSpectator() && !alliances.WarFinished());
    UpdateDefenseSetupMessage();
    UpdateTimeOfWarText();
    UpdateTimer();
    UpdateAlliancesPoints();
    UpdateNextActionButton();
    UpdateWarLives();
    UpdateEnemyAllianceInfo();
    UpdateAttacksHistory();
    // The lookup uses the new deal, so the selection follows a player to another camp and lapses
    // if the player is gone.
    if (AllianceWarPlayerButton* button = GetPlayerButton(selected))
        FocusPlayer(*button, War() && War()->IsAlly(selected), 0);
}

void AllianceWarMapViewController::OnTick() {
    if (_activity->Alliances().WarFinished()) return;
    UpdateTimer();
    UpdateButtonTimers();
}

void AllianceWarMapViewController::OnWarFinished() {
    ShowPhaseNotification();
    UpdateUi();
}

void AllianceWarMapViewController::UpdateTimeOfWarText() {
    const AllianceWarClientState* war = War();
    StyledText& title = Label("Ui/Top/Phase");
    if (!war || !war->Started) return title.SetKey("alliance.war.info.peace.title");
    title.SetKey(war->Finished    ? "alliance.war.finished"
                 : war->TimeOut() ? "common.processing"
                                  : "alliance.war.info.attack.title");
}

void AllianceWarMapViewController::UpdateTimer() {
    const AllianceWarClientState* war = War();
    const bool running = _activity->Alliances().TimeOfWarActive();
    // Counts to the end once the war has started and to the start before that; without a war it is
    // 0.
    const int32_t left = !war ? 0 : war->Started ? war->TimeToFinish() : war->TimeToStart();
    // The value 0 outside an active war hides the energy timer.
    const int32_t toEnergy = _activity->WarActive() ? war->TimeToSecondBatchLives(_activity->Alliances().Config()) : 0;
    if (Show("Ui/Dock/EnergyTimer", toEnergy > 0)) Label("Ui/Dock/EnergyTimer/Text").SetFriendlyTime(toEnergy, 2);
    // The limit itself counts: with a limit of 10 the big countdown appears at 10, not at 11.
    if (Show("Ui/Countdown", running && left <= _secondsToShowBigTimer))
        Part<CountdownTimer>("Ui/Countdown").UpdateCount(left);

    StyledText& status = Label("Ui/Top/Status");
    // A war not yet started with 0 left does not count and shows that it starts soon in yellow. A
    // started one with 0 left still counts until it is finished.
    const bool counts = war && !war->Finished && (war->Started || left > 0);
    status.SetColor(counts ? TextColor::Default : TextColor::BrightYellow);
    if (!war) return status.SetKey("common.unknown");
    if (war->Finished) return status.SetKey(Language::GetAllianceWarResultKey(war->WarResult()));
    if (!counts) return status.SetKey("alliance.war.startsoon");
    status.SetText(Language::FormattedHoursMinutesSeconds(left));
    // Only a started, unfinished war gets past this line, and it does so on every tick until it is
    // finished. Title, button and lives are refreshed because they may depend on the time being
    // up.
    if (left > 0) return;
    // The time is up, though the server may still wait for a battle.
    UpdateTimeOfWarText();
    UpdateNextActionButton();
    UpdateWarLives();
}

void AllianceWarMapViewController::UpdateAlliancesPoints() {
    // Covers the case without a war as well, so the points below are read only from a war that has
    // started.
    if (!_activity->Alliances().WarStarted()) return _scoreSlider->UpdateScore(0, 0);
    _scoreSlider->UpdateScore(War()->AlliancePoints(true), War()->AlliancePoints(false));
}

void AllianceWarMapViewController::UpdateEnemyAllianceInfo() {
    if (War()) _scoreSlider->InitAlliance(false, War()->EnemyAlliance);
}

void AllianceWarMapViewController::UpdateWarLives() {
    auto& lives = Part<ResourceBar>("Ui/Dock/Lives");
    lives.SetDisabled(!_activity->Alliances().WarStarted() || _activity->Alliances().IsWarSpectator());
    // A disabled bar is not refreshed, but the energies on the camps are updated in either case.
    if (!lives.IsDisabled()) lives.OnResourceChanged();
    for (const auto& button : _playerIdToButton.Values()) button->UpdateWarEnergies();
}

void AllianceWarMapViewController::UpdateDefenseSetupMessage() {
    // The hint is for members whose defence team still has room before the start; during a
    // tutorial it stays hidden.
    const bool lacksDefense =
        !_activity->Alliances().WarStarted() && !_activity->Progress().Heroes->GetAllianceWarDefenseTeam().IsFull();
    Show("Ui/DefenseHints", lacksDefense && !_activity->TutorialActive());
}

void AllianceWarMapViewController::UpdateAttacksHistory() {
    constexpr size_t Lines = 3;
    engine::Object& lines = Part("Ui/Attacks/Lines");
    // Cleared before the test, so no old entries remain when the history is empty.
    lines.DestroyChildren();
    if (!Show("Ui/Attacks", War() && !War()->BattleHistory.empty())) return;
    const std::span<const WarBattleEntry> history = War()->BattleHistory;
    // Taking more than the span holds would be undefined, hence the minimum. Two battles give
    // both, seven give the last three in their stored order.
    for (const WarBattleEntry& battle : history.last(std::min(Lines, history.size()))) {
        _attackEntryTemplate->Instantiate<AllianceWarAttackEntry>(&lines).Init(
            WarHistoryItemConfig::Of(battle, *War()));
    }
}

// ---- what the player does next ----

void AllianceWarMapViewController::UpdateNextActionButton() {
    // Before the start the button edits the defence team. After it, the button attacks the
    // remembered enemy, or looks for a target if there is none. When the player cannot act it is
    // disabled and returns early, leaving the stored text and the gleam alone.
    const AllianceManager& alliances = _activity->Alliances();
    const bool usable = alliances.WarCreatedButNotEnded() && !alliances.IsWarSpectator();
    _nextActionButton->SetInteractable(usable);
    if (!usable) return _nextActionButton->SetContents({"raids.findopponent"});

    std::string text = "raids.findopponent";
    _nextActionButton->OnClick = [this] { AutoSelectTarget(); };
    if (!alliances.WarStarted()) {
        text = "alliance.war.defense_team.edit";
        _nextActionButton->OnClick = [this] { SelectDefenseTeam(); };
    } else if (!_lastEnemySelectedId.empty()) {
        text = "raids.attack";
        // The id is copied into the handler, because UnselectButtons clears the member.
        _nextActionButton->OnClick = [this, id = _lastEnemySelectedId] { AttackEnemy(id); };
    }
    _nextActionButton->SetContents({TextKey(text)});
    // The new text is stored even while the screen is hidden. The gleam starts only when the text
    // changes in view: going from finding an opponent to attacking lights it, while repeated
    // refreshes with the same text do not.
    if (std::exchange(_nextActionButtonText, text) == text || !Owner().ActiveInTree()) return;
    ActivityManager::LetPlayerLook();
    // An earlier task still waiting would put out the new gleam too soon.
    TaskManager::KillAllWithTag(_nextActionButtonTag);
    Show("Ui/Dock/Next/Gleam", false);  // begins anew
    Show("Ui/Dock/Next/Gleam", true);
    BehaviourExtension::StartTask(*_activity, "EndGleamTask",
                                  Task::ExecuteDelayedAction(1, [this] { Show("Ui/Dock/Next/Gleam", false); }),
                                  {_nextActionButtonTag});
}

// Both the next-action button and the own camp come through here, so neither opens the team choice
// while input is disabled.
void AllianceWarMapViewController::SelectDefenseTeam() {
    if (!_activity->InputDisabled) _activity->SelectDefenseTeam();
}

void AllianceWarMapViewController::ShowWaiting(bool waiting) { Show("Ui/Loading", waiting); }

void AllianceWarMapViewController::ToggleChatHistory() {
    // The result of Show becomes the new state, which the next toggle then reverses.
    _chatHistoryToggledOn = Show("Ui/Chat/History", !_chatHistoryToggledOn);
    if (_chatHistoryToggledOn) Part<NewChatLine>("Ui/Chat/History").ShowLatest();  // the next may be long in coming
}

}  // namespace morvik

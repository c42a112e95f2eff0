/*
 * Deals the players of both sides onto camp buttons, and handles selecting a camp and moving the
 * camera to it. A full refresh sorts each side and binds it to a pool of buttons reused by index,
 * while a map from player id to button serves changes to single players. Selecting runs in a fixed
 * order: unselect, move the camera, then mark the camp once the camera has arrived. A marked camp
 * hangs under the scroll view instead of its side's container, so it has to be unselected before
 * the camps are dealt anew.
 */
#include <algorithm>
#include <tuple>

#include "client/alliance/alliance_manager.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/war/map/war_map_activity.h"
#include "screens/social/war/map/war_map_view.h"
#include "screens/social/war/map/war_player_button.h"
#include "screens/social/war/war_widgets.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"

namespace morvik {

// ---- laying them out ----

void AllianceWarMapViewController::UpdateCamps() {
    // Buttons are about to change players, so an id kept from the last deal could lead to a camp
    // that now shows someone else.
    _playerIdToButton.Clear();
    const bool started = _activity->Alliances().WarStarted();
    _enemiesContainer->SetActive(started);
    Show("Scroll/Field/Clouds", !started);
    // Without a war the player's own camp stands alone on the allied side. Enemies are bound only
    // after the start, so until then their ids have no button in the map.
    RefreshAlliance(War() ? War()->Allies().Values().ToList() : Players{OwnPlayerAtFullHealth()}, true);
    if (started) RefreshAlliance(War()->Enemies().Values().ToList(), false);
    // Both sides share one field, so the longer one sets its depth: 12 allies against 15 enemies
    // gives the depth for 15.
    const int32_t largerSide = War() ? std::max(War()->Allies().Count(), War()->Enemies().Count()) : 1;
    _zoomGestureHandler->Content().SetSize(engine::Axis::Vertical, WarField::DepthFor(largerSide));
}

// Sorts ascending by rank, then power, then time of joining. The fourth element is the player's
// place in the list passed in; it settles full ties and leads back to the player after sorting.
void AllianceWarMapViewController::RefreshAlliance(Players players, bool isAlly) {
    std::vector<std::tuple<AllianceRank, int32_t, int64_t, size_t>> order;
    for (const auto& player : players)
        order.emplace_back(player->Rank, _activity->PowerOf(*player), player->JoinedAt, order.size());
    std::ranges::sort(order);

    // The index runs on past the binding loop, so the loop after it hides just the surplus: with
    // 10 pooled buttons and 8 players, it hides numbers 8 and 9.
    int32_t index = 0;
    for (const auto& entry : order)
        BindButton(GetPlayerButtonAtIndex(index++, isAlly), players[std::get<3>(entry)], isAlly);
    for (const Buttons& buttons = isAlly ? _allies : _enemies; index < std::ssize(buttons); index++)
        buttons[index]->Owner().SetActive(false);
    (isAlly ? _alliesContainer : _enemiesContainer)->Transform().SetLocalPosition(WarField::PlaceOfSide(isAlly));
}

// Grows the pool by one when the index lies past its end. Indices must be asked for in rising
// order from 0, so that a new button's name and place match its position in the pool. A reused
// button keeps its place and changes only its player.
AllianceWarPlayerButton& AllianceWarMapViewController::GetPlayerButtonAtIndex(int32_t index, bool isAlly) {
    Buttons& buttons = isAlly ? _allies : _enemies;
    if (index < std::ssize(buttons)) return *buttons[index];
    auto& button = _allianceWarButtonTemplate->Instantiate<AllianceWarPlayerButton>(
        (isAlly ? _alliesContainer : _enemiesContainer).Get());
    button.Owner().SetName("Camp" + std::to_string(index));
    buttons.emplace_back(button);
    PlaceButton(button, index, isAlly);
    return button;
}

// Also brings a camp home after it was selected. The scale is set again because keeping the world
// placement under another parent can alter the local scale.
void AllianceWarMapViewController::PlaceButton(AllianceWarPlayerButton& button, int32_t index, bool isAlly) {
    button.Transform().SetLocalScale(1);
    button.Transform().SetLocalPosition(WarField::PlaceOfButton(index, button.Transform().Size(), isAlly));
}

void AllianceWarMapViewController::BindButton(AllianceWarPlayerButton& button,
                                              const std::shared_ptr<AllianceWarPlayer>& player, bool isAlly) {
    // The callbacks share ownership of the player, so they can still use that object after the war
    // state has dropped it. Select holds a plain reference to the button, which must therefore
    // outlive the callback.
    const std::string& ownId = _activity->PlayerId();
    button.Init(*_activity, player, isAlly, player->Id == ownId,
                {.Select = [this, &button, isAlly] { ShowButtonAsSelected(button, isAlly); },
                 .Attack = [this, player] { AttackEnemy(player->Id); },
                 .ShowInfo = [this, player, isAlly] { _activity->ShowPlayerInfo(*player, isAlly); },
                 .EditTeam = [this] { SelectDefenseTeam(); }});
    // The reservation mark below is meant for other people's claims: a player reserved by the own
    // player does not get it.
    const std::string attacker = NameOfAttacker(player->AttackerId.value_or(""));
    button.MarkAsActive(player->IsOnline);
    button.MarkAsInCombat(player->IsUnderAttack, attacker, false);
    button.MarkAsAttackReserved(player->IsReserved() && player->AttackerId != ownId, attacker);
    button.MarkAsDead(ShowsAsDead(*player), false);
    // A pooled button may have been hidden by a shorter deal or by the removal of its former
    // player.
    button.Owner().SetActive(true);
    _playerIdToButton.SetItem(player->Id, button);
}

// Fills a war player from the player's own progress, for the map shown while there is no war state
// to read. The rank keeps its default when there is no current alliance.
std::shared_ptr<AllianceWarPlayer> AllianceWarMapViewController::OwnPlayerAtFullHealth() const {
    const GameProgress& progress = _activity->Progress();
    const auto player = std::make_shared<AllianceWarPlayer>();
    player->Id = _activity->PlayerId();
    player->Name = progress.Profile->Name;
    player->AvatarId = progress.Profile->AvatarId;
    player->AvatarBackgroundId = progress.Profile->AvatarBackgroundId;
    player->AvatarPinId = progress.Profile->AvatarPinId;
    player->SeasonBundleFrameActive = progress.ValorFrameEnabledAndShown();
    player->XpLevel = progress.Progression->XpLevel;
    if (const auto alliance = _activity->Alliances().CurrentAlliance) player->Rank = alliance->Rank;
    player->TeamData =
        AllianceWarTeamData::ExtractFromProgress(progress, progress.Heroes->GetAllianceWarDefenseTeam().TeamMembers);
    return player;
}

// A player without team data never shows as dead, and once the war has finished nobody does,
// whatever IsDead says.
bool AllianceWarMapViewController::ShowsAsDead(const AllianceWarPlayer& player) const {
    return player.IsDead() && !player.TeamData.IsEmpty() && !_activity->Alliances().WarFinished();
}

std::string AllianceWarMapViewController::NameOfAttacker(Id attackerId) const {
    return War() && !attackerId.empty() ? WarPlayerName(War()->GetPlayer(attackerId).get()) : "";
}

// Gives null for an id without a camp in the current deal, such as an enemy before the start. The
// callers rely on this to ignore news about such players.
AllianceWarPlayerButton* AllianceWarMapViewController::GetPlayerButton(Id playerId) const {
    const auto* button = _playerIdToButton.TryGetValue(playerId);
    return button ? button->Get() : nullptr;
}

void AllianceWarMapViewController::UpdateButtonTimers() {
    for (const auto& button : _playerIdToButton.Values()) {
        if (button->ShowingAsDead()) button->UpdateReviveTimer();
    }
}

// ---- players change ----

void AllianceWarMapViewController::OnWarPlayerOnlineStatusChanged(Id playerId, bool online) {
    if (AllianceWarPlayerButton* button = GetPlayerButton(playerId)) button->MarkAsActive(online);
}

// The other camps keep their places, so a gap remains until the next full deal closes it.
void AllianceWarMapViewController::OnWarPlayerRemoved(Id playerId) {
    if (AllianceWarPlayerButton* button = GetPlayerButton(playerId)) button->Owner().SetActive(false);
    _playerIdToButton.Remove(playerId);
    UpdateAlliancesPoints();
}

// Refreshes the camp where it stands. A change in power does not move it in the order before the
// next full deal.
void AllianceWarMapViewController::OnWarPlayerUpdated(Id playerId, bool revived) {
    AllianceWarPlayerButton* button = GetPlayerButton(playerId);
    if (!button) return;
    button->UpdateInfo();
    if (revived) button->MarkAsDead(false, true);
}

// Before the start enemy camps are not shown, so a new enemy needs no refresh then, while a new
// ally does. This needs an existing war.
void AllianceWarMapViewController::OnWarPlayerAdded(int32_t allianceId) {
    if (War()->Started || allianceId != War()->EnemyAlliance.Id) UpdateUi();
}

// ---- selecting ----

bool AllianceWarMapViewController::OffersAttack(const AllianceWarPlayer& player, bool isAlly) const {
    return !isAlly && !player.IsDead() && _activity->WarActive();
}

// A running tutorial may select a camp although input is disabled. Unselecting has to come before
// focusing, because it clears the enemy id that FocusPlayer remembers.
void AllianceWarMapViewController::ShowButtonAsSelected(AllianceWarPlayerButton& button, bool isAlly) {
    if ((_activity->InputDisabled && !_activity->TutorialActive()) || button.ShowingAsSelected()) return;
    UnselectButtons();
    ActivityManager::LetPlayerLook();  // the camps move under the finger
    FocusPlayer(button, isAlly, CameraSpeed);
}

void AllianceWarMapViewController::FocusPlayer(AllianceWarPlayerButton& button, bool isAlly, float speed) {
    // A copy is needed, as the button may hold another player by the time the camera arrives.
    const std::string playerId = button.GetPlayer().Id;
    // Remembering the enemy now lets the next-action button offer the attack while the camera is
    // still moving.
    if (OffersAttack(button.GetPlayer(), isAlly)) _lastEnemySelectedId = playerId;
    UpdateNextActionButton();
    // Without limits the view can centre a camp at the edge of the field too. The next drag brings
    // back elastic limits and inertia.
    ScrollRect().Movement = engine::ScrollMovement::Unrestricted;
    ScrollRect().Inertia = false;
    // The camps may be dealt anew while the camera is on its way.
    RepositionToPlayer(button, speed, [this, &button, playerId, isAlly] {
        // If the player has moved from camp 3 to camp 2 meanwhile, the lookup returns camp 2,
        // which is not this button, and nothing is marked.
        if (GetPlayerButton(playerId) == &button) MarkPlayerSelected(button, isAlly);
    });
}

// It is lifted out of the field, to lie above its neighbours.
void AllianceWarMapViewController::MarkPlayerSelected(AllianceWarPlayerButton& button, bool isAlly) {
    const AllianceWarPlayer& player = button.GetPlayer();
    // Asked again because the enemy may have died, or the war ended, during the camera's way; then
    // the remembered id is dropped.
    const bool attackable = OffersAttack(player, isAlly);
    _lastEnemySelectedId = attackable ? player.Id : "";
    if (!_activity->InputDisabled) UpdateNextActionButton();
    _zoomGestureHandler->LockView();
    button.Owner().SetParent(&ScrollRect().Owner(), engine::Object::Keep::WorldPlacement);
    button.MarkAsSelected(true, attackable, !_activity->Alliances().WarStarted() && player.Id == _activity->PlayerId());
}

// A marked camp comes first. The remembered enemy covers the time in which the camera is still on
// its way and no camp is marked yet.
std::string AllianceWarMapViewController::SelectedPlayer() const {
    for (const Buttons& buttons : {_enemies, _allies}) {
        for (const auto& button : buttons) {
            if (button->ShowingAsSelected()) return button->GetPlayer().Id;
        }
    }
    return _lastEnemySelectedId;
}

// Forgets the remembered enemy too, so whoever wants to restore the selection must read
// SelectedPlayer beforehand. The next-action button is not refreshed here.
void AllianceWarMapViewController::UnselectButtons() {
    _lastEnemySelectedId.clear();
    _zoomGestureHandler->UnlockView(false, true);
    for (const bool isAlly : {false, true}) {
        const Buttons& buttons = isAlly ? _allies : _enemies;
        for (int32_t index = 0; index < std::ssize(buttons); index++) {
            AllianceWarPlayerButton& button = *buttons[index];
            if (!button.ShowingAsSelected()) continue;
            button.MarkAsSelected(false, false, false);
            button.Owner().SetParent((isAlly ? _alliesContainer : _enemiesContainer).Get());
            PlaceButton(button, index, isAlly);
        }
    }
}

// ---- the camera ----

engine::ScrollView& AllianceWarMapViewController::ScrollRect() const { return _zoomGestureHandler->ScrollView(); }

// A touch takes the camera back from any automatic movement. The selection goes before the button
// is updated, so that the button no longer offers an attack on the former choice.
void AllianceWarMapViewController::OnPotentialDragInitialized() {
    if (_activity->InputDisabled) return;
    _zoomGestureHandler->StopAutoScrolling();
    ScrollRect().Movement = engine::ScrollMovement::Elastic;
    ScrollRect().Inertia = true;
    SetZoomRange(_zoomFarScale);
    UnselectButtons();
    UpdateNextActionButton();
}

// The x of a range is the smallest scale and the y the largest.
void AllianceWarMapViewController::SetZoomRange(Vector2 range) {
    _zoomGestureHandler->MinScale = range.x;
    _zoomGestureHandler->MaxScale = range.y;
}

// Ends at the upper limit of the close range: a range of 0.8 to 1.2 would bring the camera to 1.2.
void AllianceWarMapViewController::RepositionToPlayer(AllianceWarPlayerButton& button, float speed, Action onFinish) {
    SetZoomRange(_zoomCloseScale);
    RepositionView(button.PositionTransform().Position(), _zoomCloseScale.y, speed, std::move(onFinish));
}

// Stops automatic scrolling and leftover momentum first, since either could pull against the new
// movement.
void AllianceWarMapViewController::RepositionView(Vector3 worldPoint, float scale, float speed, Action onFinish) {
    _zoomGestureHandler->StopAutoScrolling();
    ScrollRect().StopMovement();
    _zoomGestureHandler->RepositionToPointWithScale(_zoomGestureHandler->ContentPoint(worldPoint),
                                                    {scale, scale, scale}, speed, std::move(onFinish));
}

}  // namespace morvik

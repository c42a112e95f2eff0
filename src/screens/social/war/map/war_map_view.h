/*
 * Declares the controller of the war map: camps of two alliances on a field that can be zoomed and
 * dragged, with a score, an attack history and one next-action button around it. Its public
 * methods fall into three groups: refreshing what surrounds the field, finding camps and moving
 * the camera to them, and taking in events about players and attacks. Those events mostly name
 * players by id, and _playerIdToButton maps such an id to a camp's button. Prepare takes the
 * activity, for which _activity is the handle kept between calls.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "core/collections/indexed_dictionary.h"
#include "screens/social/war/map/war_field.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class AllianceWarClientState;
class AllianceWarMapActivity;
class AllianceWarPlayer;
class AllianceWarPlayerButton;
class AllianceWarScoreSlider;
class GenericButton;
class TeamMemberDefinition;
class ZoomGestureHandler;

class AllianceWarMapViewController : public CompositeView {
public:
    using Action = std::function<void()>;
    using Id = const std::string&;
    // At these rates a stretch of 1500 units takes the camera half a second and a walker two and a
    // half.
    static constexpr float CameraSpeed = 3000, WalkingSpeed = 600;  // units a second

    // ---- around the field (war_map_view.cpp) ----

    void Prepare(AllianceWarMapActivity& activity);
    void Enter(bool fromBattle);
    void UpdateUi();  // all of it; who was selected stays so
    void UpdateEnemyAllianceInfo();
    void UpdateWarLives();
    void UpdateDefenseSetupMessage();
    void UpdateNextActionButton();
    void ShowWaiting(bool waiting);
    void ShowPhaseNotification();
    void ToggleChatHistory();
    void OnTick();
    void OnWarFinished();
    // Hands out a reference and not a handle, so the button has to exist by the time this is
    // called.
    GenericButton& NextActionButton() const { return *_nextActionButton; }

    // ---- the camps and the camera (war_map_camps.cpp) ----

    AllianceWarPlayerButton* GetPlayerButton(Id playerId) const;  // none for one who is not shown
    void UnselectButtons();
    // The default onFinish is an empty function, and calling an empty std::function throws, so it
    // has to be tested before it is called.
    void RepositionToPlayer(AllianceWarPlayerButton& button, float speed, Action onFinish = {});  // 0: at once
    engine::ScrollView& ScrollRect() const;
    void OnWarPlayerOnlineStatusChanged(Id playerId, bool online);
    void OnWarPlayerRemoved(Id playerId);
    void OnWarPlayerUpdated(Id playerId, bool revived);
    // Unlike its neighbours this one is told the alliance and not the player, so the newcomer
    // himself cannot be looked up from the argument.
    void OnWarPlayerAdded(int32_t allianceId);

    // ---- attacks (war_map_attacks.cpp) ----

    void OnWarBattleResultsReceived(Id defenderId, int32_t pointsWon);
    void OnWarPlayerAttackReserved(Id attackerId, Id defenderId);
    // The defender alone is named here, so his camp is the one that can be found directly; the
    // attacker has to be known from elsewhere if he is needed.
    void OnWarPlayerAttackReservationRemoved(Id defenderId);
    void OnWarPlayerAttackStarts(Id attackerId, Id defenderId);
    void OnWarPlayerAttackFinishes(Id defenderId);

protected:
    void SetScreenSizeDependantElements() override;

private:
    using Buttons = std::vector<engine::Handle<AllianceWarPlayerButton>>;
    using Players = std::vector<std::shared_ptr<AllianceWarPlayer>>;

    const AllianceWarClientState* War() const;
    void BindButtons();
    void ShowWholeField();
    void UpdateTimer();
    void UpdateTimeOfWarText();
    void UpdateAlliancesPoints();
    void UpdateAttacksHistory();
    void SelectDefenseTeam();

    void UpdateCamps();
    // The list comes by value, so it can be put in another order without disturbing the caller's.
    // The players in it are still shared, not copied.
    void RefreshAlliance(Players players, bool isAlly);
    AllianceWarPlayerButton& GetPlayerButtonAtIndex(int32_t index, bool isAlly);
    void PlaceButton(AllianceWarPlayerButton& button, int32_t index, bool isAlly);
    void BindButton(AllianceWarPlayerButton& button, const std::shared_ptr<AllianceWarPlayer>& player, bool isAlly);
    std::shared_ptr<AllianceWarPlayer> OwnPlayerAtFullHealth() const;
    bool ShowsAsDead(const AllianceWarPlayer& player) const;
    std::string NameOfAttacker(Id attackerId) const;
    void UpdateButtonTimers();
    void ShowButtonAsSelected(AllianceWarPlayerButton& button, bool isAlly);
    void FocusPlayer(AllianceWarPlayerButton& button, bool isAlly, float speed);
    void MarkPlayerSelected(AllianceWarPlayerButton& button, bool isAlly);
    bool OffersAttack(const AllianceWarPlayer& player, bool isAlly) const;
    std::string SelectedPlayer() const;  // also while the camera is on its way to him; or empty
    void OnPotentialDragInitialized();
    // Takes least and greatest scale as one pair, the form in which _zoomCloseScale and
    // _zoomFarScale are kept.
    void SetZoomRange(Vector2 range);
    void RepositionView(Vector3 worldPoint, float scale, float speed, Action onFinish = {});

    void AutoSelectTarget();
    void AttackEnemy(std::string enemyId);
    const AllianceWarPlayer* AttackableEnemy(Id enemyId);  // none when the refusal has been shown
    void BeginRequest();
    void EndRequest();
    void OnAttackingTeamSelected(Id enemyId, const std::vector<TeamMemberDefinition>& team);
    // The ids are strings by value here and in AnimateAttack, not Id: a routine can go on after
    // its caller has returned, and a reference to the caller's string would then dangle.
    Routine StartPlayerAttack(std::string enemyId);
    Routine AnimateAttack(std::string attackerId, std::string defenderId);
    // The unit is passed as a handle, which can be tested during the walk, since the object may be
    // gone before the routine ends.
    Routine MoveUnit(engine::Handle<engine::Object> unit, bool isMainPlayer, Vector2 from, Vector2 to);
    std::vector<WarField::Lane> Lanes() const;

    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;
    engine::Handle<engine::Object> _enemiesContainer, _alliesContainer, _unitsContainer;
    engine::Handle<engine::Object> _bridges;  // each as long as its lane
    engine::Handle<AllianceWarScoreSlider> _scoreSlider;
    engine::Handle<GenericButton> _nextActionButton;
    TemplateRef _allianceWarButtonTemplate, _attackerTemplate, _attackEntryTemplate;
    int32_t _secondsToShowBigTimer = 0;
    float _bridgeWidth = 0;                  // to either side of its middle
    Vector2 _zoomCloseScale, _zoomFarScale;  // least and most, with a player in focus and without
    float _zoomStartScale = 1;

    engine::Handle<AllianceWarMapActivity> _activity;
    Buttons _enemies, _allies;  // each keeps its place, whoever sorts to it
    // Has to follow each change of who sits at which button: the vectors above go by place, and an
    // outdated entry here would lead an id to another player's camp.
    IndexedDictionary<std::string, engine::Handle<AllianceWarPlayerButton>> _playerIdToButton;
    // Ids and not buttons, because a button keeps its place while the player shown at it can
    // change; the id stays with the player.
    std::string _lastEnemyAttackedId, _lastEnemySelectedId, _nextActionButtonText;
    bool _chatHistoryToggledOn = true;
    TaskTag _nextActionButtonTag{"NextActionTag"};
    // Kept as a member so that the subscription outlasts the method that makes it.
    Subscription _dragBegins;

    COMPONENT(AllianceWarMapViewController, CompositeView)
};

}  // namespace morvik

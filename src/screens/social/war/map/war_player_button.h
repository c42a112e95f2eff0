/*
 * Declares three views for the war map: a hero's portrait, a player's camp that contains such
 * portraits, and an attacker on the move. The camp keeps its player and its screen, so later calls
 * can refresh it or change its marks without passing them again. The other two take what they show
 * in Init and keep no player.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/runtime/task.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

// These types appear below only as references, pointers or handles, so their full definitions are
// not needed here.
class AllianceWarMapActivity;
class AllianceWarPlayer;
class BattleClientConfiguration;
class HeroConfiguration;

class AllianceWarHeroPortrait : public CompositeView {
public:
    // The hero is a pointer because a slot can be without one; null draws the slot as empty.
    void Init(const BattleClientConfiguration& looks, const HeroConfiguration* hero, int32_t currentHealth,
              int32_t maxHealth);

    COMPONENT(AllianceWarHeroPortrait, CompositeView)
};

// A player's camp on the war map: "templates/war/player_button". Names that it is given are shown as they stand.
class AllianceWarPlayerButton : public CompositeView {
public:
    // Four functions of one type are easily swapped as separate arguments; here each has a name.
    struct Actions {
        std::function<void()> Select, Attack, ShowInfo, EditTeam;
    };

    // The camp shares ownership of the player but sees him as const, so changes are made elsewhere
    // and followed by UpdateInfo.
    void Init(AllianceWarMapActivity& screen, std::shared_ptr<const AllianceWarPlayer> player, bool ally,
              bool mainPlayer, Actions actions);
    void UpdateInfo();  // after its player has changed
    void UpdateWarEnergies();
    // Touches the countdown alone, so it can be repeated cheaply while ShowingAsDead holds.
    void UpdateReviveTimer();

    void MarkAsActive(bool active);
    void MarkAsSelected(bool selected, bool enableAttacking, bool enableTeamEdit);
    void MarkAsAttackReserved(bool reserved, const std::string& reservingPlayerName);
    void MarkAsInCombat(bool underAttack, const std::string& attackerName, bool showExplosion);
    void MarkAsDead(bool dead, bool showRevive);
    void TriggerClick();

    // Needs an earlier Init. The reference belongs to the present player, so do not keep it across
    // another Init.
    const AllianceWarPlayer& GetPlayer() const { return *_player; }
    // This and ShowingAsDead return what the last Mark call was told; both are false before the
    // first.
    bool ShowingAsSelected() const { return _showingAsSelected; }
    bool ShowingAsDead() const { return _showingAsDead; }
    engine::Transform& PositionTransform() { return Part("Focus").Transform(); }  // what the camera centres on

protected:
    void OnEnabled() override;

private:
    void UpdateHeroes();
    void UpdateColor();
    void After(float seconds, std::function<void()> action);

    Color _enemyBackgroundColor, _allyBackgroundColor, _mainPlayerBackgroundColor, _grayBackgroundColor;
    SpriteRef _allyCamp, _enemyCamp;
    engine::Handle<AllianceWarMapActivity> _screen;
    std::shared_ptr<const AllianceWarPlayer> _player;
    bool _ally = false, _mainPlayer = false;
    bool _showingAsSelected = false, _showingAsDead = false;

    COMPONENT(AllianceWarPlayerButton, CompositeView)
};

// An attacker on his way over the field.
class AllianceWarAttacker : public CompositeView {
public:
    void Init(const AllianceWarPlayer& attacker, bool isAllyAttack);

private:
    Color _allyColor, _enemyColor;

    COMPONENT(AllianceWarAttacker, CompositeView)
};

}  // namespace morvik

/*
 * Draws one player's camp on the war map, the hero portraits in it and the figure of an attacker.
 * The camp's Init stores the screen and the player, binds the taps and ends in UpdateInfo, which
 * writes name, power, energy, heroes and colours; the updates rely on what was stored, so Init has
 * to come first. The Mark methods lay states such as selected, reserved, in combat or dead over
 * that, and UpdateInfo leaves those alone. Explosion and revival are brief effects, ended by
 * delayed actions.
 */
#include "screens/social/war/map/war_player_button.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/war/map/war_map_activity.h"
#include "screens/social/war/war_widgets.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/graphics/presence.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarHeroPortrait) = {};
// These are the members that no method below assigns, so their values have to come from outside
// the code; the others are set by Init or the Mark methods.
COMPONENT_FIELDS(AllianceWarPlayerButton) = {FIELD(_enemyBackgroundColor),
                                             FIELD(_allyBackgroundColor),
                                             FIELD(_mainPlayerBackgroundColor),
                                             FIELD(_grayBackgroundColor),
                                             FIELD(_allyCamp),
                                             FIELD(_enemyCamp)};
COMPONENT_FIELDS(AllianceWarAttacker) = {FIELD(_allyColor), FIELD(_enemyColor)};

// Shows exactly one of three looks: Empty without a hero, Dead with health below 1, otherwise
// Alive. A hero at 0 of 900 is Dead, one at 1 of 900 still Alive.
void AllianceWarHeroPortrait::Init(const BattleClientConfiguration& looks, const HeroConfiguration* hero,
                                   int32_t currentHealth, int32_t maxHealth) {
    Show("Empty", !hero);
    Show("Dead", hero && currentHealth < 1);
    // Show gives back the visibility it was asked for, so past this line there is a living hero
    // and the pointer can be followed.
    if (!Show("Alive", hero && currentHealth > 0)) return;
    Picture("Alive").SetColor(looks.ElementClientData(hero->Element).Color);
    Picture("Alive/Hero").SetSprite(looks.GetHeroPortrait(hero->Id));
    auto& life = Part<engine::Slider>("Alive/Life");
    // The bar runs over the hero's own maximum: with 900 as the limit, a health of 450 stands
    // halfway.
    life.SetLimits(0, static_cast<float>(maxHealth));
    life.SetValue(static_cast<float>(currentHealth));
}

void AllianceWarAttacker::Init(const AllianceWarPlayer& attacker, bool isAllyAttack) {
    Label("Plate/Name").SetText(WarPlayerName(&attacker));
    Picture("Plate").SetColor(isAllyAttack ? _allyColor : _enemyColor);
    Part<ProfileAvatar>("Rider/Avatar").Configure(attacker);
}

// ---- the player ----

void AllianceWarPlayerButton::Init(AllianceWarMapActivity& screen, std::shared_ptr<const AllianceWarPlayer> player,
                                   bool ally, bool mainPlayer, Actions actions) {
    _screen = screen;
    _player = std::move(player);
    _ally = ally;
    _mainPlayer = mainPlayer;
    // The actions came by value, so each function can be moved into its tap without another copy.
    OnTap("Select", std::move(actions.Select));
    OnTap("Selected/Buttons/Attack", std::move(actions.Attack));
    OnTap("Selected/Buttons/Info", std::move(actions.ShowInfo));
    OnTap("Selected/Buttons/EditTeam", std::move(actions.EditTeam));
    // Has to be last, as it reads the members set above.
    UpdateInfo();
}

// Call again when the player's data has changed. The countdown to revival is not written here;
// UpdateReviveTimer does that.
void AllianceWarPlayerButton::UpdateInfo() {
    Label("Plate/Name").SetText(WarPlayerName(_player.get()));
    Label("Selected/Power/Text").SetText(std::to_string(_screen->PowerOf(*_player)));
    Show("SelfGlow", _mainPlayer);
    UpdateWarEnergies();
    UpdateHeroes();
    UpdateColor();
}

void AllianceWarPlayerButton::UpdateHeroes() {
    const BattleClientConfiguration& looks = _screen->Manager().Configurations().BattleClientConfiguration();
    const LogicConfiguration& config = *_screen->Progress().Config;
    const std::vector<AllianceWarTeamMember>& members = _player->TeamData.TeamMembers;
    // The places in the scene decide how many heroes are shown, and a place's index among its
    // siblings is its slot in the team. With six places and four members, slots 4 and 5 are drawn
    // empty.
    for (engine::Object* place : Part("Heroes").Children()) {
        AllianceWarHeroPortrait& portrait = *place->Get<AllianceWarHeroPortrait>();
        const int32_t slot = place->SiblingIndex();
        // The size is tested first because reading members past the end would be undefined;
        // std::ssize gives a signed size to compare with the signed slot.
        if (slot >= std::ssize(members) || members[slot].IsEmpty()) {
            // Without a hero the portrait returns before it uses the numbers, so 0 and 1 merely
            // fill the parameters.
            portrait.Init(looks, nullptr, 0, 1);
        } else {
            // Taking the value of HeroDefinition relies on IsEmpty having sorted out members that
            // have none.
            portrait.Init(looks, &config.Battle->GetHeroConfig(members[slot].HeroDefinition.value().Id),
                          members[slot].CurrentHealth, MaxHealthOf(members[slot], config));
        }
    }
}

// Before the war starts the true number is not shown: a negative energy gives "?", anything else
// "0", both in the colour for unavailable. Once it has started, 2 is written as "2" in the default
// colour and 0 as "0" in the unavailable one.
void AllianceWarPlayerButton::UpdateWarEnergies() {
    const bool started = _screen->Alliances().WarStarted();
    const int32_t energy = _player->WarEnergyLeft;
    StyledText& text = Label("Selected/Energy/Text");
    text.SetText(started ? std::to_string(energy) : energy < 0 ? "?" : "0");
    text.SetColor(started && energy > 0 ? TextColor::Default : TextColor::ResourceUnavailable);
}

void AllianceWarPlayerButton::UpdateColor() {
    Show("TeamEmpty", _player->TeamData.IsEmpty());
    // A team that is not full turns an ally's plate gray, and this goes before the main player's
    // own colour. Enemies are not told apart this way.
    const Color ofAlly = !_player->IsFull() ? _grayBackgroundColor
                         : _mainPlayer      ? _mainPlayerBackgroundColor
                                            : _allyBackgroundColor;
    Picture("Plate").SetColor(_ally ? ofAlly : _enemyBackgroundColor);
    // Whoever attacks this camp belongs to the other side, so his plate takes the opposite colour.
    Picture("InCombat/Attacker").SetColor(_ally ? _enemyBackgroundColor : _allyBackgroundColor);
    Picture("Camp").SetSprite(_ally ? _allyCamp : _enemyCamp);
}

// ---- the marks ----

void AllianceWarPlayerButton::OnEnabled() {
    // An effect that was cut short when the camp was hidden must not reappear with it.
    Show("Explosion", false);
    Show("Revival", false);
}

void AllianceWarPlayerButton::After(float seconds, std::function<void()> action) {
    BehaviourExtension::ExecuteDelayedAction(*this, seconds, std::move(action));
}

// Goes through the click event of the Select part, so a selection made by code takes the same path
// as a tap.
void AllianceWarPlayerButton::TriggerClick() { Fire(Part<CustomButton>("Select").OnClick); }

void AllianceWarPlayerButton::MarkAsActive(bool active) { Picture("Plate/Online").SetColor(PresenceColor(active)); }

// Both buttons lie inside Selected and vanish with it, whatever the flags say. The glow is a
// separate part and has to be switched on its own.
void AllianceWarPlayerButton::MarkAsSelected(bool selected, bool enableAttacking, bool enableTeamEdit) {
    _showingAsSelected = selected;
    Show("Selected/Buttons/Attack", enableAttacking);
    Show("Selected/Buttons/EditTeam", enableTeamEdit);
    Show("Selected", selected);
    Show("SelectedGlow", selected);
}

// The name counts only while reserved is true; otherwise it is ignored and may be empty.
void AllianceWarPlayerButton::MarkAsAttackReserved(bool reserved, const std::string& reservingPlayerName) {
    if (Show("Reserved", reserved)) Label("Reserved/Name").SetText(reservingPlayerName);
}

// Combat takes the place of a reservation, and its end does not bring the reservation back. The
// explosion belongs to that end: showExplosion has no effect while underAttack is true, nor on a
// camp that is not active in the scene.
void AllianceWarPlayerButton::MarkAsInCombat(bool underAttack, const std::string& attackerName, bool showExplosion) {
    if (Show("InCombat", underAttack)) {
        Show("Reserved", false);
        Label("InCombat/Attacker/Name").SetText(attackerName);
    } else if (showExplosion && Owner().ActiveInTree()) {
        Show("Explosion", false);  // begins anew
        Show("Explosion", true);
        ZorAudio::PlaySound("bomb_explosion");
        After(0.8f, [this] { Show("Explosion", false); });
    }
}

void AllianceWarPlayerButton::MarkAsDead(bool dead, bool showRevive) {
    _showingAsDead = dead;
    // The countdown is written as soon as the part appears, so that it does not show an old time
    // until the next update.
    if (Show("Down", dead)) return UpdateReviveTimer();
    if (!showRevive || !Owner().ActiveInTree()) return;
    // Both delays count from now: the revival appears after 1 second and goes after 1.8, so it is
    // seen for 0.8 seconds.
    After(1, [this] {
        Show("Revival", true);
        ZorAudio::PlaySound("item_field_aid");
    });
    After(1.8f, [this] { Show("Revival", false); });
}

// Works out the time left anew at each call and does not repeat itself, so someone has to keep
// calling it for the countdown to move.
void AllianceWarPlayerButton::UpdateReviveTimer() {
    Label("Down/Timer").SetFriendlyTime(_player->TimeToRevival(_screen->Alliances().Config()), 2);
}

}  // namespace morvik

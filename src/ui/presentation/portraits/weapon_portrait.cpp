/*
 * Draws a weapon card in one of three sizes, from an empty slot to a fully marked owned weapon.
 * SetValues stores the definition, owned id and marks, and the drawing methods work from these
 * members, the player's progress and the configurations. Draw settles whether there is a weapon to
 * show and whether the configuration knows it, then DrawWeapon fills in the details. It first
 * stores the favorite and maximum level flags, which the methods that choose tags and overlays
 * read afterwards.
 */
#include "ui/presentation/portraits/weapon_portrait.h"

#include <array>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/weapon_boost.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(WeaponPortrait) = {};

// All three members are replaced before the refresh, so a redraw does not mix the old weapon with
// new marks.
void WeaponPortrait::SetValues(std::optional<WeaponDefinition> definition, std::string ownedId,
                               WeaponPortraitMarks marks) {
    _definition = std::move(definition);
    _ownedId = std::move(ownedId);
    _marks = std::move(marks);
    TryRefresh();
}

// The size's enum value is the index here, so the entries must keep the order of the enum: 0 picks
// the tiny template and 2 the full one. at() throws for a size without an entry.
CardPortrait::Format WeaponPortrait::CurrentFormat() const {
    static constexpr std::array<Format, 3> Formats{
        {{"WeaponPortraitTinyTemplate", 100}, {"WeaponPortraitCompactTemplate", 240}, {"WeaponPortraitTemplate", 320}}};
    return Formats.at(static_cast<size_t>(_marks.Size));
}

// The default weapon id marks a team member without a weapon of their own, so it does not count as
// owned.
bool WeaponPortrait::IsOwned() const { return !_ownedId.empty() && _ownedId != TeamMemberDefinition::DefaultWeaponId; }

// An id can outlive its weapon, for instance in a card that is still open after the weapon is
// gone, so ownership is also looked up in the current progress.
bool WeaponPortrait::IsPresent() const {
    return IsOwned() && Progress().Weapons->OwnedIdToWeaponDefinitions.ContainsKey(_ownedId);
}

void WeaponPortrait::Draw() {
    const auto config = _configurationManager->LogicConfiguration();
    // A definition may name a weapon that the loaded configuration lacks. Such a card gets the
    // unknown overlay instead of details.
    const bool known = _definition && config->Battle->Weapons.ContainsKey(_definition->Id);
    for (engine::Object* part : Part("Portrait").Children()) {
        // For an unknown weapon or an empty slot, every child is switched off. For a known one,
        // only the parts tagged "Filled" are switched on, and the rest are left to the Show calls.
        // This has to run before those calls, or it would undo them.
        if (!known || part->Tag() == "Filled") part->SetActive(known);
    }
    Show("Portrait/Empty", !_definition);
    Show("Portrait/UnknownOverlay", _definition && !known);
    Show("NewLabel", _marks.IsNew);
    // Both tags are cleared here because DrawWeapon, which may turn them on again, is not reached
    // for an empty or unknown card.
    Show("InUse", false);
    Show("Teams", false);
    if (known) DrawWeapon(config->Battle->GetWeaponConfig(_definition->Id));
}

void WeaponPortrait::DrawWeapon(const WeaponConfiguration& weapon) {
    // Null stands for not present, and the checks below test it before calling through it.
    const WeaponsState* owned = IsPresent() ? &*Progress().Weapons : nullptr;
    // The card is still drawn from its definition, only without the marks that need the owned
    // weapon.
    if (IsOwned() && !owned) Logging::LogWarning("Displaying removed weapon " + Describe(_ownedId, weapon.Id));
    // This flag and the next must be set before the tag and overlay code further down, which reads
    // them through IsUnavailable, ShowTag and the key methods.
    _isFavorite = owned && owned->IsFavoriteWeapon(_ownedId);
    _hasMaxLevelForCurrAscension =
        _definition->HasMaxLevel(weapon, *_configurationManager->LogicConfiguration()->WeaponLevelUp);

    DrawElement(weapon.Element);
    DrawArt();
    DrawPower(owned);
    DrawFamily(_marks.ShowFamily ? weapon.Family : "", weapon.IsTrainer);
    Label("Portrait/NameBackground/Name").SetKey(Language::GetWeaponNameKey(weapon.Id));
    Label("Portrait/LevelBar/LevelText").SetText(std::to_string(_definition->Level));
    Show("Portrait/LevelBar/Element", weapon.Element != ElementType::None);
    Show("Portrait/LevelBar/LevelUpIndicator",
         owned && _marks.Size == PortraitSize::Normal && owned->CanLevelUpWeapon(_ownedId) == OperationResult::Ok);
    // Trainers show the maximum mark at any level.
    Show("Portrait/LevelBar/LevelLayout/MaxLevelIndicator", weapon.IsTrainer || _hasMaxLevelForCurrAscension);
    _stars.SetRarity(Part("Portrait/StarsBar/BlackStars"), weapon.Rarity, _definition->AscensionLevel,
                     owned && owned->HasRequirementsForAscension(_ownedId));

    const bool tiny = _marks.Size == PortraitSize::Tiny;
    // Show hands back the visibility, so each text is only set when its part is visible. Team
    // numbers take precedence over the tag for use, and a tiny card gets neither.
    const bool inTeams = Show("Teams", !tiny && !_marks.Teams.empty());
    if (inTeams) Label("Teams/Text").SetKey("heroportrait.team", TeamsText(_marks.Teams));
    if (Show("InUse", !inTeams && ShowTag() && !tiny)) Label("InUse/Text").SetKey(InUseKey());
    if (Show("Portrait/Unavailable", IsUnavailable())) Label("Portrait/Unavailable/Text").SetKey(UnavailableKey());
    Show("Portrait/Highlight", _marks.IsHighlighted);
    // An unavailable weapon loses its info button even when the marks ask for one.
    Show("Portrait/InfoButton", _marks.ShowInfoButton && !IsUnavailable());
    Show("Portrait/CloseButton", _marks.ShowCloseButton);
}

void WeaponPortrait::DrawArt() {
    const WeaponClientData* found =
        FindClientData(_configurationManager->BattleClientConfiguration().WeaponsClientData(), _definition->Id);
    // A weapon without client data is drawn with the default position and scale instead of being
    // left out.
    const WeaponClientData look = found ? *found : WeaponClientData();
    engine::Image& art = Picture("Portrait/SpriteMask/SpriteImage");
    art.SetSprite(LowResWeaponData::GetLowResSprite(_definition->Id));
    art.Transform().SetAnchoredPosition(look.PortraitPosition);
    art.Transform().SetLocalScale(look.PortraitScale);
}

// A boost is looked up only for a weapon that is present, and is counted in the displayed power
// even when no battles are left.
void WeaponPortrait::DrawPower(bool present) {
    const auto boost = present ? WeaponBoost::Of(Progress(), _marks.ActiveQuestLineId, _ownedId) : std::nullopt;
    StyledText& power = Label("Portrait/Power/ValueLayout/Value");
    power.SetText(std::to_string(_configurationManager->LogicConfiguration()->Battle->GetWeaponPower(
        *_definition, boost ? boost->StatusEffectId : "")));
    // Three states: no boost keeps the default color, a boost with battles left takes the
    // available color, and a used-up one the unavailable color.
    power.SetColor(!boost                   ? TextColor::Default
                   : boost->BattlesLeft > 0 ? TextColor::ResourceAvailable
                                            : TextColor::ResourceUnavailable);
    // Leaving here keeps the code below from dereferencing an empty boost.
    if (!Show("Portrait/MasterworkBoost", boost.has_value())) return;

    const auto* effect = FindClientData(_configurationManager->BattleClientConfiguration().StatusEffectsClientData(),
                                        boost->StatusEffectId);
    Picture("Portrait/MasterworkBoost").SetSprite(CommonIcons::OrPlaceholder(effect ? effect->Icon : nullptr));
    // With 3 battles left the label reads "3"; at 0 the icon stays and the label is blank.
    Label("Portrait/MasterworkBoost/Text").SetText(boost->BattlesLeft > 0 ? std::to_string(boost->BattlesLeft) : "");
}

// Being in a party or not allowed blocks the weapon outright. Favorite, war team and event defense
// block it only when the screen has also set the matching UnavailableIf mark, and the war team
// only while FightsInWar holds.
bool WeaponPortrait::IsUnavailable() const {
    return _marks.IsInParty || _marks.NotAllowed || (_isFavorite && _marks.UnavailableIfFavorite) ||
           (_marks.IsInWarDefenseTeam && _marks.UnavailableIfWarTeam && FightsInWar()) ||
           (_marks.ShowLevelUpOverlay && _hasMaxLevelForCurrAscension) ||
           (_marks.IsInPvpEventDefenseTeam && _marks.UnavailableIfPvpEventDefenseTeam);
}

// Needs the screen's permission and at least one reason to show a tag. It relies on _isFavorite,
// so DrawWeapon has to set that first.
bool WeaponPortrait::ShowTag() const {
    return _marks.ShowTag && (!_marks.Teams.empty() || _isFavorite || _marks.IsInWarDefenseTeam ||
                              _marks.IsInEventTeam || _marks.IsInPvpEventDefenseTeam);
}

// Picks one text when several reasons apply, and the order of the checks is the priority: an
// equipped favorite reads "weapon.equipped". It is meant to be asked after IsUnavailable returned
// true, since it gives a text in any case.
const char* WeaponPortrait::UnavailableKey() const {
    if (_marks.ShowLevelUpOverlay && _hasMaxLevelForCurrAscension) return "weaponportrait.maxlevel";
    if (_marks.IsInParty) return "weapon.equipped";
    const bool ascending =
        _activityManager->CurrentActivity() == _activityManager->FindScreen("WeaponAscensionActivity");
    // On the ascension screen a favorite that is not allowed skips this general text and gets the
    // favorite one from the next check.
    if (_marks.NotAllowed && !(_isFavorite && ascending)) return "weapon.unavailable";
    if (_isFavorite) return "weapon.favorite";
    if (_marks.IsInPvpEventDefenseTeam) return "weapon.in_pvp_event_defense";
    return _marks.IsInWarDefenseTeam ? "weapon.inwar" : "weapon.unavailable";
}

// The first match wins, so a favorite in an event team is tagged as a favorite.
const char* WeaponPortrait::InUseKey() const {
    if (_isFavorite) return "heroportrait.favorite";
    if (_marks.IsInEventTeam) return "roster.in_event_team";
    if (_marks.IsInPvpEventDefenseTeam) return "roster.in_pvp_event_defense";
    return _marks.IsInWarDefenseTeam ? "alliance.war" : "roster.in_use";
}

}  // namespace morvik

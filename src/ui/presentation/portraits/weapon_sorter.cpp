/*
 * Ranks the player's weapons for lists and lets the player pick the ranking. WeaponOrder numbers
 * the main teams once, when it is built, then works out a weapon's sort keys at its first
 * comparison and keeps them under the owned id. Both are snapshots, so a changed team or level
 * needs a new WeaponOrder. WeaponSorter opens the menu on the current setting, and its callback
 * tells the listeners and marks the weapon lists as dirty.
 */
#include "ui/presentation/portraits/weapon_sorter.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "core/support/string_utils.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/portraits/sort_keys.h"
#include "ui/presentation/portraits/sort_menu.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

// Teams count from 1. Since emplace keeps an existing entry, a weapon used in teams 1 and 3 stays
// in team 1.
WeaponOrder::WeaponOrder(const GameProgress& progress) : _progress(progress) {
    int32_t number = 0;
    for (const TeamDefinition& team : progress.Heroes->GetMainTeams()) {
        number++;
        for (const TeamMemberDefinition& member : team.TeamMembers)
            _ownedWeaponIdToTeams.emplace(member.OwnedWeaponId, number);
    }
}

// CompareOwnedWeapons holds two of these references at once, which works because a std::map does
// not move its entries when another is inserted.
const WeaponOrder::Keys& WeaponOrder::KeysOf(Weapon weapon) const {
    if (const auto known = _keys.find(weapon.Key); known != _keys.end()) return known->second;
    const BattleConfiguration& battle = *_progress.Config->Battle;
    const WeaponConfiguration& config = battle.GetWeaponConfig(weapon.WeaponDefinition.Id);
    const auto team = _ownedWeaponIdToTeams.find(weapon.Key);
    // A weapon outside the main teams gets INT32_MAX and so sorts behind every team.
    return _keys[weapon.Key] = {
               .Team = team == _ownedWeaponIdToTeams.end() ? INT32_MAX : team->second,
               .Power = battle.GetWeaponPower(weapon.WeaponDefinition),
               .Rarity = config.Rarity,
               .Element = config.Element,
               .Name = Language::RemoveQuotes(Language::GetText(Language::GetWeaponNameKey(config.Id))),
           };
}

int WeaponOrder::CompareOwnedWeapons(Weapon w1, Weapon w2, WeaponSortingType sorting, bool weaponAscension) const {
    const Keys& a = KeysOf(w1);
    const Keys& b = KeysOf(w2);
    const int teams = Ascending(a.Team, b.Team);
    const int power = Ascending(b.Power, a.Power);
    const int rarity = Ascending(b.Rarity, a.Rarity);
    const int element = Ascending(b.Element, a.Element);
    const int level = Ascending(w2.WeaponDefinition.Level, w1.WeaponDefinition.Level);
    const int name = StringUtils::Compare(a.Name, b.Name);
    const int id = Ascending(w1.WeaponDefinition.Id, w2.WeaponDefinition.Id);
    // With swapped weapons, Axe before Bow arrives as (Bow, Axe) and compares as positive; the
    // factor -1 turns that round, so Axe still leads.
    const int turn = weaponAscension ? -1 : 1;
    switch (sorting) {
        case WeaponSortingType::ByPower: return FirstDifference({teams, power, rarity, element, level, name, id});
        case WeaponSortingType::ByElement: return FirstDifference({teams, element, rarity, power, level, name, id});
        case WeaponSortingType::ByName:
            return FirstDifference({teams, turn * name, rarity, power, turn * element, level, turn * id});
        default: return FirstDifference({teams, rarity, power, element, level, name, id});
    }
}

// Rarer weapons come first, then higher levels. Equal ones give 0, which leaves their order to the
// sort.
int WeaponOrder::CompareWeaponsForDisassembly(Weapon w1, Weapon w2) const {
    return FirstDifference({Ascending(KeysOf(w2).Rarity, KeysOf(w1).Rarity),
                            Ascending(w2.WeaponDefinition.Level, w1.WeaponDefinition.Level)});
}

COMPONENT_FIELDS(WeaponSorter) = {FIELD(_sortButton), INJECT(_activityManager)};

void WeaponSorter::Init(bool showSortByElement) {
    EnsureInjection();
    _sortButton->OnClick = [this, showSortByElement] { ShowSortingOptions(showSortByElement); };
}

void WeaponSorter::ShowSortingOptions(bool showSortByElement) {
    using enum WeaponSortingType;
    std::vector offered{ByPower, ByRarity, ByElement, ByName};
    if (!showSortByElement) std::erase(offered, ByElement);
    ShowSortMenu(*_activityManager, *_sortButton, "weapons.sort.", offered, CurrentSorting(), [this] {
        OnSortingChanged.Fire();
        _activityManager->MarkWeaponsAsDirty();
    });
}

}  // namespace morvik

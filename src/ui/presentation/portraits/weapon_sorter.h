#pragma once

#include <map>

#include "client/runtime/zor_behaviour.h"
#include "client/services/user_settings.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/model/weapons/weapon_definition.h"

namespace morvik {

class ActivityManager;
class GameProgress;
class GenericButton;

// The orders of owned weapons, for a state that outlives it. A negative result puts the first one first. The weapons of
// the main teams lead, team by team.
class WeaponOrder {
public:
    using Weapon = const KeyWeaponDefinitionPair&;

    explicit WeaponOrder(const GameProgress& progress);

    // The list of an ascension passes its weapons swapped: by name, the names still ascend then.
    int CompareOwnedWeapons(Weapon w1, Weapon w2, WeaponSortingType sorting, bool weaponAscension = false) const;
    int CompareWeaponsForDisassembly(Weapon w1, Weapon w2) const;

private:
    struct Keys {
        int32_t Team, Power, Rarity;
        ElementType Element;
        std::string Name;
    };
    const Keys& KeysOf(Weapon weapon) const;

    const GameProgress& _progress;
    std::map<std::string, int32_t> _ownedWeaponIdToTeams;
    mutable std::map<std::string, Keys> _keys;
};

// Lets the player choose the order that all lists of weapons follow.
class WeaponSorter : public ZorBehaviour {
public:
    Event<> OnSortingChanged;

    static WeaponSortingType& CurrentSorting() { return UserSettings::Settings().WeaponSortingType; }

    void Init(bool showSortByElement);
    void ShowSortingOptions(bool showSortByElement);

private:
    engine::Handle<GenericButton> _sortButton;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(WeaponSorter, ZorBehaviour)
};

}  // namespace morvik

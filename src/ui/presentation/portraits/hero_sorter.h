#pragma once

#include <map>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "client/services/user_settings.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/model/heroes/owned_hero.h"

namespace morvik {

class ActivityManager;
class GameProgress;
class GenericButton;

// The orders of owned heroes, for a state that outlives it. A negative result puts the first one first. Except by
// class, the heroes of the main teams lead, team by team.
class HeroOrder {
public:
    using Hero = const KeyHeroDefinitionPair&;

    explicit HeroOrder(const GameProgress& progress, bool ignoreOwnedTeams = false,
                       std::vector<HeroClassType> priorityClasses = {});

    // The list of a level-up passes its heroes swapped: then names still ascend, and trainers lead.
    int CompareOwnedHeroes(Hero h1, Hero h2, HeroSortingType sorting, ElementType preferredElement = ElementType::None,
                           bool heroLevelup = false) const;
    int CompareOwnedHeroesByPowerOnly(Hero h1, Hero h2) const;

    // What the orders look at. A long list keeps them beside its heroes, and sorts without looking anything up.
    struct KindKeys {
        int32_t Rarity;
        ElementType Element;
        bool IsTrainer, HasPriority;
        std::u16string Name, Family, Class;
    };
    struct Keys {
        int32_t Team = 0, Power = 0;
        std::shared_ptr<const KindKeys> Kind;
    };
    Keys MakeKeys(Hero hero) const;
    static int Compare(const Keys& h1, const Keys& h2, HeroSortingType sorting,
                       ElementType preferredElement = ElementType::None, bool heroLevelup = false);

private:
    const Keys& KeysOf(Hero hero) const;
    KindKeys MakeKindKeys(const std::string& heroId) const;

    const GameProgress& _progress;
    std::vector<HeroClassType> _customPriorityHeroClasses;
    std::map<std::string, int32_t> _ownedHeroIdToTeams;
    mutable std::map<std::string, Keys> _keys;
    mutable std::map<std::string, std::shared_ptr<const KindKeys>> _kinds;
};

// Lets the player choose the order that all lists of heroes follow.
class HeroSorter : public ZorBehaviour {
public:
    Event<> OnSortingChanged;

    static HeroSortingType& CurrentSorting() { return UserSettings::Settings().HeroSortingType; }

    void Init(bool ignoreOwnedTeams);
    void SetSortingButtonAction();  // takes a shared button back
    void SetCustomPriorityHeroClasses(std::vector<HeroClassType> classes) {
        _customPriorityHeroClasses = std::move(classes);
    }
    void ShowSortingOptions();

    HeroOrder Order() const;  // with the teams as they are now: keep it for one sort

private:
    engine::Handle<GenericButton> _sortButton;
    engine::Handle<ActivityManager> _activityManager;
    bool _ignoreOwnedTeams = false;
    std::vector<HeroClassType> _customPriorityHeroClasses;

    COMPONENT(HeroSorter, ZorBehaviour)
};

}  // namespace morvik

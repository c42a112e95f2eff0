/*
 * Declares a panel with one entry point for each kind of team rule. An entry point can be called
 * again with other data, as it chooses its groups anew and refills the views already there.
 */
#pragma once

#include <vector>

#include "rules/battle/board/records/element_type.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class ActivityManager;
class HeroClassGroup;
class TeamElementRequirements;
class TeamRarityRequirements;

// Tells what a battle demands of a team: "templates/teams/requirements". Each call shows one form and hides the others.
class TeamRequirements : public CompositeView {
public:
    void InitRarityRequirements(const TeamRarityRequirements& requirements,
                                const std::vector<ElementType>& eventElements,
                                const std::vector<std::string>& levelPropertyIds);
    void InitHeroClassRequirements(const HeroClassGroup& requirements);
    void InitElementRequirements(const std::vector<ElementType>& prohibitedElements);
    void InitRequirementsForRaidTournament(const TeamRarityRequirements& rarities,
                                           const TeamElementRequirements& elements);

    // Uses neither the panel nor its manager, so other screens can size a row of marks with it.
    // The image must already have its sprite.
    static void SetRarity(engine::Image& target, int32_t rarity);

private:
    void ShowOnly(std::initializer_list<const char*> groups);
    void ShowRarities(const TeamRarityRequirements& requirements);
    void ShowBannedElements(const std::vector<ElementType>& elements);
    void ShowEventElement(engine::Object& icon, ElementType element);
    void ShowLevelProperty(engine::Object& icon, const std::string& propertyId);

    // Filled by injection, which ShowOnly ensures. A method that uses it must therefore run after
    // ShowOnly.
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(TeamRequirements, CompositeView)
};

}  // namespace morvik

/*
 * Holds a test's team as plain data: a team owns its members by value, and each member pairs one
 * hero with one weapon.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/collections/ordered_set.h"
#include "core/json/model.h"

namespace morvik {

class TestTeamMemberConfiguration {
public:
    std::string HeroId;
    int32_t HeroLevel = 0;
    int32_t HeroAscension = 0;
    int32_t SpecialLevel = 0;
    std::string WeaponId;
    int32_t WeaponLevel = 0;
    int32_t WeaponAscension = 0;
    // Without a value the ids were not given, which differs from a given but empty set.
    std::optional<OrderedSet<int32_t>> UnlockedTalentNodeIds;
    // Has no such distinction: a missing count reads as 0.
    int32_t UnlockedTalentNodesCount = 0;

    MODEL(TestTeamMemberConfiguration)
};

// A team as a test describes it.
class TestTeamConfiguration {
public:
    std::string TeamId;
    std::optional<std::string> RequirementsId;
    std::vector<TestTeamMemberConfiguration> TeamMembers;
    std::optional<std::vector<std::string>> Items;

    MODEL(TestTeamConfiguration)
};

}  // namespace morvik

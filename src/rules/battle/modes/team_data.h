#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/json/model.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/weapons/weapon_definition.h"

namespace morvik {

class GameProgress;
class LogicConfiguration;
class TeamMemberDefinition;

// A side of a stored battle, without its empty slots: weapon i is that of hero i. A plain value.
class TeamData {
public:
    TeamData() = default;
    TeamData(std::vector<HeroDefinition> heroDefinitions, std::vector<WeaponDefinition> weaponDefinitions)
        : HeroDefinitions(std::move(heroDefinitions)), WeaponDefinitions(std::move(weaponDefinitions)) {}

    // The members as the player owns them now.
    static TeamData ExtractFromProgress(const GameProgress& progress, const LogicConfiguration& config,
                                        const std::vector<TeamMemberDefinition>& teamMembers);

    std::vector<HeroDefinition> HeroDefinitions;
    std::vector<WeaponDefinition> WeaponDefinitions;
    // Only in masterwork battles: a status effect for each member, empty for one with the default weapon.
    std::optional<std::vector<std::string>> MasterworkStatusEffects;

    bool IsEmpty() const { return HeroDefinitions.empty(); }

    MODEL(TeamData)
};

}  // namespace morvik

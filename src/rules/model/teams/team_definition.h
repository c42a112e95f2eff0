#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

// One slot of a team.
class TeamMemberDefinition {
public:
    static constexpr const char* DefaultWeaponId = "default";
    static constexpr const char* EmptyMember = "empty";
    static constexpr const char* MercenaryEventId = "mercenary";
    static constexpr const char* MasterworkEventId = "masterwork";
    static constexpr const char* ZombieEventId = "zombie";
    static constexpr std::array EventRarityIds = {"legendary", "epic", "rare"};

    std::string OwnedHeroId = EmptyMember;
    std::string OwnedWeaponId = DefaultWeaponId;
    std::optional<std::string> ActiveHeroDefinitionId;  // the costume that the hero wears here

    static TeamMemberDefinition EmptyTeamMember() { return {}; }

    bool IsEmpty() const { return OwnedHeroId == EmptyMember; }
    bool HasDefaultWeapon() const { return OwnedWeaponId == DefaultWeaponId; }
    TeamMemberDefinition Copy() const { return *this; }
    void Remove() { *this = EmptyTeamMember(); }

    bool operator==(const TeamMemberDefinition&) const = default;

    MODEL(TeamMemberDefinition)
};

// A line-up. A plain value: the state keeps its own copy and hands out copies.
class TeamDefinition {
public:
    static constexpr int32_t Size = 5;

    std::vector<TeamMemberDefinition> TeamMembers;
    std::vector<std::string> BattleItemIds;  // each at most once
    std::optional<std::string> TeamName = "";

    static TeamDefinition EmptyTeam(std::vector<std::string> battleItemIds = {});

    bool IsEmpty() const;
    bool IsFull() const;
    std::vector<TeamMemberDefinition> FilledSlots() const;
    bool HasHero(const std::string& ownedHeroId) const;      // false for "empty"
    bool HasWeapon(const std::string& ownedWeaponId) const;  // false for "default"
    TeamDefinition Copy() const { return *this; }

    bool operator==(const TeamDefinition&) const = default;

    MODEL(TeamDefinition)
};

// Teams were saved, or a hero or weapon in them has changed.
class TeamsUpdatedEvent : public GameProgressEventOf<GameProgressEventType::TeamUpdated> {
public:
    explicit TeamsUpdatedEvent(const std::string& teamId) : TeamIds{teamId} {}
    TeamsUpdatedEvent(OrderedSet<std::string> teamIds, bool defenseTeamIndexChanged)
        : TeamIds(std::move(teamIds)), DefenseTeamIndexChanged(defenseTeamIndexChanged) {}
    OrderedSet<std::string> TeamIds;
    bool DefenseTeamIndexChanged = false;
};

}  // namespace morvik

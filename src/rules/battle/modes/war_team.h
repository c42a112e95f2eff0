#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/battle/modes/team_data.h"
#include "rules/model/teams/team_definition.h"

namespace morvik {

class AllianceConfiguration;

// One slot of a war team, as it was when the team was taken.
class AllianceWarTeamMember {
public:
    static AllianceWarTeamMember AtFullHealth(const LogicConfiguration& config, const TeamMemberDefinition& ownedIds,
                                              const morvik::HeroDefinition& hero,
                                              const morvik::WeaponDefinition& weapon);

    TeamMemberDefinition OwnedIds;
    std::optional<morvik::HeroDefinition> HeroDefinition;  // none in an empty slot
    std::optional<morvik::WeaponDefinition> WeaponDefinition;
    int32_t CurrentHealth = 0;
    int32_t InitialHealth = 0;

    bool IsEmpty() const { return OwnedIds.IsEmpty(); }
    bool SameTeamMember(const AllianceWarTeamMember& other, bool ignoreLevels) const;

    MODEL(AllianceWarTeamMember)
};

// A team that defends in a war: it keeps its wounds from one attack to the next. A plain value.
class AllianceWarTeamData {
public:
    static AllianceWarTeamData Empty();  // five empty slots
    static AllianceWarTeamData ExtractFromProgress(const GameProgress& progress,
                                                   const std::vector<TeamMemberDefinition>& teamMembers);

    std::vector<AllianceWarTeamMember> TeamMembers;  // with the empty slots
    int32_t TimesKilled = 0;
    int64_t LastDeathTime = 0;

    AllianceWarTeamData Copy() const { return *this; }
    TeamData ToTeamData() const;
    bool SameTeamMembers(const std::vector<AllianceWarTeamMember>& members, bool ignoreLevels) const;

    bool IsEmpty() const;
    bool IsFull() const;
    bool IsDead() const;
    int32_t InitialHealth() const;
    int32_t CurrentHealth() const;
    int64_t RevivalTime(const AllianceConfiguration& config) const;

    // Slot by slot, as far as both lists go. `time` is when the team has died, if it has; the server's time by default.
    void ApplyDamages(const std::vector<int32_t>& damageToHeroes, std::optional<int64_t> time = {});
    bool IsDeadAfterApplyingDamages(const std::vector<int32_t>& damageToHeroes) const;
    void ReviveHeroes();

    MODEL(AllianceWarTeamData)
};

// Whom the server has reserved for the player's next attack.
class WarOpponent {
public:
    std::string Id;
    AllianceWarTeamData TeamData;
    std::string WarConfigId;

    MODEL(WarOpponent)
};

}  // namespace morvik

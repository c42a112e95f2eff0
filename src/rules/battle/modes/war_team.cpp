/*
 * Keeps the health of a defending team from one attack to the next and works out when a beaten
 * team may return. ExtractFromProgress takes a snapshot of the player's heroes at full health,
 * ApplyDamages wears it down, and ReviveHeroes fills it up again. A death recorded by ApplyDamages
 * feeds RevivalTime through TimesKilled and LastDeathTime. Damage is matched to members by index,
 * so empty slots must keep their place in the list.
 */
#include "rules/battle/modes/war_team.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(AllianceWarTeamMember) = {
    MEMBER(OwnedIds),      MEMBER(HeroDefinition, Optional), MEMBER(WeaponDefinition, Optional), MEMBER(CurrentHealth),
    MEMBER(InitialHealth),
};
MODEL_MEMBERS(AllianceWarTeamData) = {MEMBER(TeamMembers), MEMBER(TimesKilled), MEMBER(LastDeathTime)};
MODEL_MEMBERS(WarOpponent) = {MEMBER(Id), MEMBER(TeamData), MEMBER(WarConfigId)};

namespace {

// Talents are compared as sets, so the order in which they are listed makes no difference.
bool SameLevels(const HeroDefinition& a, const HeroDefinition& b) {
    return a.SpecialLevel == b.SpecialLevel && a.AscensionLevel == b.AscensionLevel && a.Level == b.Level &&
           GLH::SetEquals(a.GetUnlockedTalentNodesForUi(), b.GetUnlockedTalentNodesForUi());
}

}  // namespace

AllianceWarTeamMember AllianceWarTeamMember::AtFullHealth(const LogicConfiguration& config,
                                                          const TeamMemberDefinition& ownedIds,
                                                          const morvik::HeroDefinition& hero,
                                                          const morvik::WeaponDefinition& weapon) {
    // One maximum, with the weapon counted in, serves as both current and initial health. It is
    // fixed here: a later upgrade of the player's hero does not change a team already taken.
    const int32_t health = config.Battle->GetHeroConfig(hero.Id).GetMaxHealthWithWeapon(config, weapon, hero);
    return {ownedIds, hero, weapon, health, health};
}

bool AllianceWarTeamMember::SameTeamMember(const AllianceWarTeamMember& other, bool ignoreLevels) const {
    // Health is compared even with ignoreLevels, so the same hero with fresh wounds, or with
    // another maximum after a level-up, is not the same member.
    if (OwnedIds.OwnedHeroId != other.OwnedIds.OwnedHeroId || OwnedIds.OwnedWeaponId != other.OwnedIds.OwnedWeaponId ||
        CurrentHealth != other.CurrentHealth || InitialHealth != other.InitialHealth) {
        return false;
    }
    // Has to come before the definitions are read, since an empty slot has none.
    if (IsEmpty()) return true;
    const morvik::HeroDefinition &hero = Present(HeroDefinition), &otherHero = Present(other.HeroDefinition);
    const morvik::WeaponDefinition &weapon = Present(WeaponDefinition), &otherWeapon = Present(other.WeaponDefinition);
    if (!ignoreLevels && (!SameLevels(hero, otherHero) || weapon.Level != otherWeapon.Level)) return false;
    return hero.Id == otherHero.Id && weapon.Id == otherWeapon.Id;
}

AllianceWarTeamData AllianceWarTeamData::Empty() {
    AllianceWarTeamData team;
    team.TeamMembers.resize(TeamDefinition::Size);
    return team;
}

AllianceWarTeamData AllianceWarTeamData::ExtractFromProgress(const GameProgress& progress,
                                                             const std::vector<TeamMemberDefinition>& teamMembers) {
    const LogicConfiguration& config = *progress.Config;
    AllianceWarTeamData team;
    for (const TeamMemberDefinition& ownedIds : teamMembers) {
        // Looked up one at a time, so that a member who yields nothing becomes an empty slot and
        // those after it keep their index.
        const TeamData owned = TeamData::ExtractFromProgress(progress, config, {ownedIds});
        team.TeamMembers.push_back(
            owned.IsEmpty() ? AllianceWarTeamMember()
                            : AllianceWarTeamMember::AtFullHealth(config, ownedIds, owned.HeroDefinitions.front(),
                                                                  owned.WeaponDefinitions.front()));
    }
    return team;
}

TeamData AllianceWarTeamData::ToTeamData() const {
    TeamData team;
    for (const AllianceWarTeamMember& member : TeamMembers) {
        // The empty slots are dropped, so an index in the result is no slot number: with slot 1
        // empty, the hero of slot 2 is at index 1. Heroes and weapons are added in pairs and stay
        // parallel.
        if (member.IsEmpty()) continue;
        team.HeroDefinitions.push_back(Present(member.HeroDefinition));
        team.WeaponDefinitions.push_back(Present(member.WeaponDefinition));
    }
    return team;
}

bool AllianceWarTeamData::SameTeamMembers(const std::vector<AllianceWarTeamMember>& members, bool ignoreLevels) const {
    for (size_t i = 0; i < TeamMembers.size(); i++) {
        // A shorter list is a mismatch; entries beyond the size of this team are not looked at.
        if (i >= members.size() || !TeamMembers[i].SameTeamMember(members[i], ignoreLevels)) return false;
    }
    return true;
}

bool AllianceWarTeamData::IsEmpty() const { return std::ranges::all_of(TeamMembers, &AllianceWarTeamMember::IsEmpty); }

bool AllianceWarTeamData::IsFull() const { return std::ranges::none_of(TeamMembers, &AllianceWarTeamMember::IsEmpty); }

bool AllianceWarTeamData::IsDead() const {
    // Empty slots have 0 health by default and so do not keep a team alive.
    return !GLH::Any(TeamMembers, [](const auto& member) { return member.CurrentHealth >= 1; });
}

int32_t AllianceWarTeamData::InitialHealth() const {
    return GLH::Sum(TeamMembers, [](const auto& member) { return member.IsEmpty() ? 0 : member.InitialHealth; });
}

int32_t AllianceWarTeamData::CurrentHealth() const {
    return GLH::Sum(TeamMembers, [](const auto& member) { return member.IsEmpty() ? 0 : member.CurrentHealth; });
}

int64_t AllianceWarTeamData::RevivalTime(const AllianceConfiguration& config) const {
    // The first death costs just the base duration, each further one a step more. With a death at
    // 10000, a base of 3600, a step of 600 and 3 kills, the team is back at 10000 + 3600 + 1200 =
    // 14800. It has a meaning once the team has died. The multiplication is done in 64 bits.
    return LastDeathTime + config.WarTeamBaseRevivalDuration +
           int64_t{config.WarTeamRevivalDurationPerTimesKilled} * (TimesKilled - 1);
}

void AllianceWarTeamData::ApplyDamages(const std::vector<int32_t>& damageToHeroes, std::optional<int64_t> time) {
    // Asked before the loop below lowers the health, because the check subtracts the damage
    // itself; afterwards the same damage would count twice.
    if (IsDeadAfterApplyingDamages(damageToHeroes)) {
        TimesKilled++;
        LastDeathTime = time ? *time : GLH::ServerTimeSeconds();
    }
    for (size_t i = 0; i < std::min(damageToHeroes.size(), TeamMembers.size()); i++) {
        TeamMembers[i].CurrentHealth = std::max(0, TeamMembers[i].CurrentHealth - damageToHeroes[i]);
    }
}

bool AllianceWarTeamData::IsDeadAfterApplyingDamages(const std::vector<int32_t>& damageToHeroes) const {
    const size_t count = std::min(damageToHeroes.size(), TeamMembers.size());
    for (size_t i = 0; i < count; i++) {
        // Damage beyond the health is fine: 300, 0 and 200 hit by 300, 0 and 250 leave nobody
        // above 0, so the team is dead.
        if (TeamMembers[i].CurrentHealth - damageToHeroes[i] > 0) return false;
    }
    // Without this an empty list of damage, as a fled battle has, would pass the loop and count as
    // a death.
    return count > 0;
}

void AllianceWarTeamData::ReviveHeroes() {
    // TimesKilled stays as it is, so the next death brings a longer wait than this one did.
    for (AllianceWarTeamMember& member : TeamMembers) member.CurrentHealth = member.InitialHealth;
}

}  // namespace morvik

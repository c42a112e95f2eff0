/*
 * Decides whether a line-up may be saved or used, and puts together a strong tournament defence.
 * ValidateTeam asserts that a line-up is well formed, while the other checks return an
 * OperationResult for limits such as cost or time. The checks for saving build on each other:
 * tournament defence calls war defence, which calls CanUpdateTeam, which calls ValidateTeam and
 * then looks at the cost, and the first failure decides the result. Nothing here changes the
 * state, and the updates that store teams assert these results beforehand.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

// Which line-ups are allowed, and the best one that is.

namespace {

// An empty id gives null, which IsHeroAllowed takes as no restriction of that kind. The pointer
// leads into the table, so it is good only as long as the configuration is.
template <class Requirements>
const Requirements* RequirementsIfNamed(const std::string& id, const BattleConfiguration::Table<Requirements>& table) {
    return id.empty() ? nullptr : GLH::Resolve(id, table).get();
}

}  // namespace

// Empty slots are left out, so a team without heroes passes. Each hero must be owned and appear
// once, and so must each weapon other than the default one.
void Heroes::ValidateTeam(const TeamDefinition& team) const {
    const WeaponsState& weapons = *Present(_progress).Weapons;
    OrderedSet<std::string> heroIds;
    OrderedSet<std::string> weaponIds;
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        GLH::AssertExists(member.OwnedHeroId, OwnedIdToHeroDefinitions);
        GLH::AssertWithContext(heroIds.Add(member.OwnedHeroId), member.OwnedHeroId);
        // The default weapon is not an owned one and may be carried by several heroes at once, so
        // it skips the ownership, duplicate and element checks.
        if (member.HasDefaultWeapon()) continue;
        GLH::AssertExists(member.OwnedWeaponId, weapons.OwnedIdToWeaponDefinitions);
        GLH::AssertWithContext(weaponIds.Add(member.OwnedWeaponId), member.OwnedHeroId);
        const ElementType element = ConfigurationOf(Definition(member.OwnedHeroId)).Element;
        GLH::AssertWithContext(weapons.GetOwnedWeaponConfiguration(member.OwnedWeaponId).Suits(element),
                               member.OwnedHeroId);
    }
}

// The hero is judged by the costume worn in this team, so the same hero can pass in one team and
// fail in another. A team without heroes passes, which is why CanUpdateMainTeams tests for an
// empty defence separately.
bool Heroes::IsVersionSafe(const TeamDefinition& team) const {
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        if (!ConfigurationOf(Definition(member.OwnedHeroId, member.ActiveHeroDefinitionId)).VersionSafe) return false;
        if (member.HasDefaultWeapon()) continue;
        if (!_progress->Weapons->GetOwnedWeaponConfiguration(member.OwnedWeaponId).VersionSafe) return false;
    }
    return true;
}

// Takes the id of a hero definition, not an owned id. A null requirement restricts nothing.
// Classes are a list of those allowed and elements a list of those banned, while the rarity limit
// is inclusive: with a maximum of 3, a hero of rarity 3 passes and one of 4 does not. A cursed
// hero is refused whatever the requirements.
bool Heroes::IsHeroAllowed(const std::string& heroId, const TeamRarityRequirements* rarityRequirements,
                           const TeamElementRequirements* elementRequirements, const HeroClassGroup* classRequirements,
                           bool isCursed) const {
    if (!rarityRequirements && !elementRequirements && !classRequirements) return !isCursed;
    const HeroConfiguration& hero = Config().Battle->GetHeroConfig(heroId);
    if (classRequirements && !GLH::ArrayContains(classRequirements->HeroClasses, hero.ClassType)) return false;
    if (elementRequirements && GLH::ArrayContains(elementRequirements->BannedElements, hero.Element)) return false;
    if (rarityRequirements && rarityRequirements->MaxHeroRarity < hero.Rarity) return false;
    return !isCursed;
}

// The limit comes from the current experience level and is inclusive: with a limit of 30, a team
// costing 30 is fine and one costing 31 is too dear.
OperationResult Heroes::CheckTeamCost(const TeamDefinition& team) const {
    const bool tooDear = Present(_progress).Progression->MaxTeamCost() < GetTeamCost(team);
    return tooDear ? OperationResult::NotEnoughTeamCost : OperationResult::Ok;
}

OperationResult Heroes::CanUpdateTeam(const TeamDefinition& team, const std::string& storedTeamId) const {
    ValidateTeam(team);
    // Compares slot by slot, so the same heroes in another order count as a change. Costume, team
    // name and battle items are left out of the comparison.
    const bool stays = std::ranges::equal(team.TeamMembers, GetTeam(storedTeamId).TeamMembers,
                                          [](const TeamMemberDefinition& given, const TeamMemberDefinition& stored) {
                                              return given.OwnedHeroId == stored.OwnedHeroId &&
                                                     given.OwnedWeaponId == stored.OwnedWeaponId;
                                          });
    // Under HouseRules a team that keeps its heroes and weapons may be saved again even if it now
    // costs more than the limit, for example to change a costume. Otherwise the cost is checked
    // each time.
    return stays && Config().HouseRules ? OperationResult::Ok : CheckTeamCost(team);
}

OperationResult Heroes::CanUpdateMainTeams(const std::vector<TeamDefinition>& teams, int32_t defenseTeamIndex) const {
    for (int32_t index = 0; index < std::ssize(teams); index++) {
        const TeamDefinition& team = At(teams, index);
        if (const OperationResult result = CanUpdateTeam(team, GetMainTeamId(index)); result != OperationResult::Ok)
            return result;
        // Only the defending team has to be non-empty and version safe; the others have passed all
        // their checks by now.
        if (index != defenseTeamIndex) continue;
        if (team.IsEmpty()) return OperationResult::EmptyDefense;
        // Stricter than the comparison in CanUpdateTeam: whole members are compared, costume
        // included, because version safety depends on the costume. The team must also have been
        // the defence already, since only then has it not just been chosen for that.
        const bool stays =
            Config().HouseRules && index == DefenseTeamIndex && team.TeamMembers == GetMainTeam(index).TeamMembers;
        if (!stays && !IsVersionSafe(team)) return OperationResult::NotVersionSafeTeam;
    }
    return OperationResult::Ok;
}

OperationResult Heroes::CanUpdateAllianceWarDefenseTeam(const TeamDefinition& team) const {
    if (const OperationResult result = CanUpdateTeam(team); result != OperationResult::Ok) return result;
    return IsVersionSafe(team) ? OperationResult::Ok : OperationResult::NotVersionSafeTeam;
}

OperationResult Heroes::CanUpdatePvpEventDefenseTeam(const TeamDefinition& team) const {
    // Comes first, so a team sent too late gives OutOfTime whatever is wrong with it, without
    // reaching the assertions of ValidateTeam.
    if (!_progress->PvpEvents->CanChangeDefense()) return OperationResult::OutOfTime;
    if (const OperationResult result = CanUpdateAllianceWarDefenseTeam(team); result != OperationResult::Ok)
        return result;
    const BattleConfiguration& battle = *Config().Battle;
    const PvpEventState& tournament = *_progress->PvpEvents;
    const auto* rarities = GLH::Resolve(tournament.RarityRequirementsId(), battle.TeamRarityRequirements).get();
    const auto* elements = GLH::Resolve(tournament.ElementRequirementsId(), battle.TeamElementRequirements).get();
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        const HeroDefinition& hero = Definition(member.OwnedHeroId);
        // A tournament restricts rarity and element only, so no class group and no curse are
        // passed.
        if (!IsHeroAllowed(hero.Id, rarities, elements, nullptr, false)) return OperationResult::InvalidTeam;
        if (member.HasDefaultWeapon()) continue;
        if (!_progress->Weapons->IsWeaponAllowed(WeaponOf(member, hero).Id, rarities, elements))
            return OperationResult::InvalidTeam;
    }
    return OperationResult::Ok;
}

// Here a weapon without a colour fits nobody.
bool Heroes::FitsWarAttack(const TeamMemberDefinition& member) const {
    const BattleConfiguration& battle = *Config().Battle;
    // Looks up instead of asserting, so a hero or weapon that the player does not own makes the
    // member unfit rather than failing.
    const auto hero = GLH::Lookup(OwnedIdToHeroDefinitions, member.OwnedHeroId);
    if (!hero || !battle.IsHero(hero->HeroDefinition.Id)) return false;
    if (member.HasDefaultWeapon()) return true;
    const auto owned = GLH::Lookup(_progress->Weapons->OwnedIdToWeaponDefinitions, member.OwnedWeaponId);
    const auto weapon = owned ? GLH::Lookup(battle.Weapons, owned->WeaponDefinition.Id) : nullptr;
    // Null covers both a weapon that is not owned and one that is not configured. The elements
    // must be equal, where ValidateTeam asks Suits instead.
    return weapon && weapon->Element == battle.GetHeroElement(hero->HeroDefinition);
}

// Covers much the same ground as ValidateTeam, but answers InvalidTeam for an unknown or repeated
// hero or weapon where that one would assert.
OperationResult Heroes::CanUseAllianceWarAttackTeam(const TeamDefinition& team) const {
    OrderedSet<std::string> heroIds;
    OrderedSet<std::string> weaponIds;
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        if (!FitsWarAttack(member) || !heroIds.Add(member.OwnedHeroId)) return OperationResult::InvalidTeam;
        if (!member.HasDefaultWeapon() && !weaponIds.Add(member.OwnedWeaponId)) return OperationResult::InvalidTeam;
    }
    return CheckTeamCost(team);
}

OperationResult Heroes::CanUseLegendsQuestTeam(const TeamDefinition& team, int32_t activeQuestLineId) const {
    ValidateTeam(team);
    // The list may be absent, in which case no hero counts as used. One used hero is enough to
    // refuse the team.
    const auto& used = GLH::Resolve(activeQuestLineId, _progress->Quests->QuestProgresses)->UsedOwnedHeroIds;
    if (used && GLH::Any(*used, [&](const std::string& ownedId) { return team.HasHero(ownedId); })) {
        return OperationResult::HeroAlreadyUsed;
    }
    return CheckTeamCost(team);
}

// Takes heroes from the strongest down and keeps each one that still fits the cost limit, without
// trying other combinations. With a limit of 10 and heroes costing 7, 5 and 3 in order of power,
// it keeps the first, passes over the second at 12 and keeps the third at exactly 10. Fewer than
// five heroes may be found.
TeamDefinition Heroes::GetBestPvpEventDefenseTeam(const std::string& rarityRequirementId,
                                                  const std::string& elementRequirementId) const {
    const BattleConfiguration& battle = *Config().Battle;
    const auto* rarities = RequirementsIfNamed(rarityRequirementId, battle.TeamRarityRequirements);
    const auto* elements = RequirementsIfNamed(elementRequirementId, battle.TeamElementRequirements);

    struct Candidate {
        TeamMemberDefinition Member;
        int32_t Power;
    };
    std::vector<Candidate> candidates;
    for (const auto& [ownedId, owned] : OwnedIdToHeroDefinitions) {
        const HeroDefinition& hero = owned->ActiveHeroDefinition();
        const HeroConfiguration& configuration = ConfigurationOf(hero);
        // Heroes that are not version safe are left out because CanUpdatePvpEventDefenseTeam would
        // refuse the team for them.
        if (configuration.IsTrainer || !configuration.VersionSafe) continue;
        if (!IsHeroAllowed(hero.Id, rarities, elements, nullptr, false)) continue;
        candidates.push_back({{ownedId, TeamMemberDefinition::DefaultWeaponId, hero.Id}, battle.GetHeroPower(hero)});
    }
    // A positive result puts a after b, so the strongest comes first: powers of 300 and 500 give
    // 200, and the 500 moves ahead.
    ListUtils::Sort(candidates, [](const Candidate& a, const Candidate& b) { return b.Power - a.Power; });

    TeamDefinition team;
    for (const Candidate& candidate : candidates) {
        if (std::ssize(team.TeamMembers) == TeamDefinition::Size) break;
        team.TeamMembers.push_back(candidate.Member);
        // The cost is that of a whole team, so the hero is added on trial and taken out again if
        // the team becomes too dear.
        if (CheckTeamCost(team) != OperationResult::Ok) team.TeamMembers.pop_back();
    }
    // Must run before the resize, which fills the team up with empty slots: arming looks up the
    // hero of each member without testing for an empty one.
    ArmWithBestWeapons(team, rarities, elements);
    team.TeamMembers.resize(TeamDefinition::Size);
    return team;
}

void Heroes::ArmWithBestWeapons(TeamDefinition& team, const TeamRarityRequirements* rarities,
                                const TeamElementRequirements* elements) const {
    for (TeamMemberDefinition& member : team.TeamMembers) {
        const ElementType element = ConfigurationOf(Definition(member.OwnedHeroId)).Element;
        // The team is passed as armed so far and its cost is taken anew for each member, so a
        // search sees the weapons already handed out. Earlier members, the stronger heroes, choose
        // first.
        member.OwnedWeaponId =
            _progress->Weapons->FindBestWeaponForElement(element, team, rarities, elements, GetTeamCost(team));
    }
}

}  // namespace morvik

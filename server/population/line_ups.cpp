/*
 * Chooses a team for a player in two passes that share one budget, the maximum team cost. Heroes
 * are ranked by power and taken greedily as long as they are affordable and different, and then
 * weapons of their elements are bought with what remains. The same limits hold for both passes.
 * Nothing is changed in the player: the result is a new TeamDefinition, padded with empty members
 * to full size.
 */
#include "server/population/line_ups.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// Borrows the player and the configuration, so it must not outlive them; BestLineUp keeps one just
// for a single call.
class LineUpMaker {
public:
    LineUpMaker(const GameProgress& player, const LineUpLimits& limits)
        : _player(player), _battle(*player.Config->Battle), _used(limits.UsedOwnedHeroIds) {
        if (!limits.RarityRequirementsId.empty())
            _rarities = GLH::Resolve(limits.RarityRequirementsId, _battle.TeamRarityRequirements).get();
        if (!limits.ElementRequirementsId.empty())
            _elements = GLH::Resolve(limits.ElementRequirementsId, _battle.TeamElementRequirements).get();
    }

    TeamDefinition PickHeroes() const {
        TeamDefinition team;
        OrderedSet<std::string> faces;
        for (const std::string& ownedId : StrongestFirst()) {
            if (std::ssize(team.TeamMembers) == TeamDefinition::Size) break;
            // A hero that is too dear is skipped, not the end of the search. Cost is checked
            // before the face is noted: with 10 left, a copy for 12 doesn't keep a weaker copy of
            // the same hero for 8 from being taken.
            if (_player.Heroes->GetTeamCost(ownedId) > CostLeft(team) || !faces.Add(HeroOf(ownedId).Id)) continue;
            team.TeamMembers.push_back({ownedId, TeamMemberDefinition::DefaultWeaponId, HeroOf(ownedId).Id});
        }
        return team;
    }

    // They share what is left of the team cost, so that the first don't leave the last empty-handed.
    void Arm(const TeamDefinition& team, const std::vector<TeamMemberDefinition*>& members) const {
        // The members must point into this very team, as CostLeft has to see each weapon at once.
        // With 12 left for three, the first may spend 4; if it takes one for 2, the next may spend
        // 10 / 2 = 5. What one saves goes to those after it.
        auto waiting = static_cast<int32_t>(members.size());
        for (TeamMemberDefinition* member : members) {
            const ElementType element = _battle.GetHeroConfig(HeroOf(member->OwnedHeroId).Id).Element;
            member->OwnedWeaponId = BestFreeWeapon(team, element, CostLeft(team) / waiting--);
        }
    }

private:
    // Power, face, element and permission all go by the active definition, so they can't disagree
    // about the hero.
    const HeroDefinition& HeroOf(const std::string& ownedId) const {
        return _player.Heroes->OwnedIdToHeroDefinitions.Item(ownedId)->ActiveHeroDefinition();
    }

    int32_t CostLeft(const TeamDefinition& team) const {
        return _player.Progression->MaxTeamCost() - _player.Heroes->GetTeamCost(team);
    }

    std::vector<std::string> StrongestFirst() const {
        std::vector<std::pair<int32_t, std::string>> ranked;
        for (const std::string& ownedId : _player.Heroes->OwnedIdToHeroDefinitions.Keys()) {
            const HeroDefinition& hero = HeroOf(ownedId);
            if (!_used.Contains(ownedId) && _battle.GetHeroConfig(hero.Id).VersionSafe &&
                _player.Heroes->IsHeroAllowed(hero.Id, _rarities, _elements, nullptr, false))
                ranked.emplace_back(_battle.GetHeroPower(hero), ownedId);
        }
        // Heroes of equal power keep the order in which the player's collection lists them, so the
        // choice is repeatable.
        std::ranges::stable_sort(ranked, std::greater(), [](const auto& hero) { return hero.first; });
        std::vector<std::string> ownedIds;
        for (auto& hero : ranked) ownedIds.push_back(std::move(hero.second));
        return ownedIds;
    }

    // Falls back to the default weapon if nothing fits. Of equally strong ones the first stays,
    // and one without power is never chosen. A weapon that a member of the team already carries is
    // left out, so none is given twice.
    std::string BestFreeWeapon(const TeamDefinition& team, ElementType element, int32_t mostCost) const {
        const WeaponsState& weapons = *_player.Weapons;
        std::string best = TeamMemberDefinition::DefaultWeaponId;
        int32_t bestPower = 0;
        for (const auto& [ownedId, owned] : weapons.OwnedIdToWeaponDefinitions) {
            const WeaponConfiguration& weapon = weapons.GetOwnedWeaponConfiguration(ownedId);
            if (weapon.IsTrainer || !weapon.VersionSafe || weapon.Element != element || team.HasWeapon(ownedId))
                continue;
            if (weapons.GetTeamCost(ownedId) > mostCost || !weapons.IsWeaponAllowed(weapon.Id, _rarities, _elements))
                continue;
            const int32_t power = _battle.GetWeaponPower(owned->WeaponDefinition);
            if (power <= bestPower) continue;
            best = ownedId;
            bestPower = power;
        }
        return best;
    }

    const GameProgress& _player;
    const BattleConfiguration& _battle;
    OrderedSet<std::string> _used;
    // Both stay null when the limits name no requirement, and are passed on like that.
    const TeamRarityRequirements* _rarities = nullptr;
    const TeamElementRequirements* _elements = nullptr;
};

}  // namespace

TeamDefinition BestLineUp(const GameProgress& player, const LineUpLimits& limits) {
    const LineUpMaker maker(player, limits);
    TeamDefinition team = maker.PickHeroes();
    std::vector<TeamMemberDefinition*> everybody;
    // These pointers hold only while the vector keeps its size. So the resize waits until
    // everybody is armed; it also adds empty members, for whom there is no hero to look up.
    for (TeamMemberDefinition& member : team.TeamMembers) everybody.push_back(&member);
    maker.Arm(team, everybody);
    team.TeamMembers.resize(TeamDefinition::Size);
    return team;
}

}  // namespace morvik

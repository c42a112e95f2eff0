#pragma once

#include <vector>

#include "rules/model/heroes/configuration/character_stats.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapon_definition.h"
#include "screens/teams/lineup/team_restrictions.h"
#include "ui/presentation/portraits/hero_portrait.h"

namespace morvik {

class GameProgress;
class HexMapHeroHealth;
class HexMapState;
class ItemData;

// What the team screen works out about teams that are not stored yet. Nothing here changes the player's state.
namespace Lineup {

constexpr size_t ItemSlots = 4;

// Of a slot that is not empty.
const HeroDefinition& HeroOf(const GameProgress& progress, const TeamMemberDefinition& member);
WeaponDefinition WeaponOf(const GameProgress& progress, const TeamMemberDefinition& member);
int32_t PowerOf(const GameProgress& progress, const TeamMemberDefinition& member, int32_t activeQuestLineId);
CharacterStats StatsOf(const GameProgress& progress, const TeamMemberDefinition& member,
                       int32_t activeQuestLineId);  // zero for an empty one

// Another look of the hero than `shownId` would be admitted.
bool HasAllowedInactiveCostume(const GameProgress& progress, const TeamRestrictions& restrictions,
                               const std::string& ownedHeroId, const std::string& shownId);

// The strongest of that very colour that is admitted and that the team does not carry; else "default".
std::string FindBestWeaponForElement(const GameProgress& progress, const TeamRestrictions& restrictions,
                                     const TeamDefinition& team, ElementType element, int32_t activeQuestLineId);

// Whether a hero or weapon is marked since an event's team, or the one on the island, would miss it.
bool BearsEventMark(const GameProgress& progress, const std::string& ownedId);

void RemoveSacrificedHeroesAndWeapons(const GameProgress& progress, TeamDefinition& team);
bool AreTeamsDifferent(const TeamDefinition& team1, const TeamDefinition& team2);  // costumes and names do not count

std::vector<std::shared_ptr<const ItemData>> OwnedBattleItems(const GameProgress& progress);
// Whether any was added. Those that the player has seen in the team are his to take out.
bool FillBattleItems(const GameProgress& progress, TeamDefinition& team, const std::vector<std::string>& seen);

// Fills the empty slots with the strongest heroes that the team cost admits. Answers the key of why the team is not
// full, or was before; none when all went well.
const char* AutoSelectTeamForWar(const GameProgress& progress, TeamDefinition& team,
                                 const OrderedSet<std::string>& usedHeroIds, bool versionSafeOnly);

// On the hex map heroes carry their wounds. Both the map and the record may be none.
int32_t GetBlessingsHealthBonus(const GameProgress& progress, const HexMapState* hexMap, int32_t heroMaxHealth);
PortraitHealth HealthInSlot(const GameProgress& progress, const HexMapState* hexMap, const TeamMemberDefinition& member,
                            const HexMapHeroHealth* record);
PortraitHealth CarriedHealth(const GameProgress& progress, const HexMapState* hexMap, const HeroDefinition& hero,
                             const WeaponDefinition& weapon, const HexMapHeroHealth* record);  // of anybody's hero
PortraitHealth HealthOnCard(const GameProgress& progress, const HexMapState* hexMap, const HeroDefinition& hero,
                            const HexMapHeroHealth* record);

}  // namespace Lineup

}  // namespace morvik

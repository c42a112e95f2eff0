/*
 * Keeps the player's weapons in a dictionary from a generated owned id to a definition, so that
 * two copies of one configuration are separate entries with their own levels. New weapons enter
 * through Store, which raises the mission event and, if asked, records the change; RemoveWeapons
 * takes them out of the collection, the favourites and the teams together. Queries go from the
 * owned id to the definition, and from its configuration id to the rules. Init has to run first,
 * because those rules are reached through the progress it stores. The static functions at the end
 * need just a configuration.
 */
#include "rules/model/weapons/weapons_state.h"

#include <algorithm>
#include <utility>
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

// The progress pointer and the vacant places are not among the model's members; Init sets the
// pointer again.
MODEL_MEMBERS(WeaponsState) = {MEMBER(OwnedIdToWeaponDefinitions), MEMBER(FavoriteWeapons)};

void WeaponsState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    // The pointer must be set by now, since AddWeapon reads the configuration and the heroes
    // through it. The first weapon has no source and is not recorded as a change.
    if (firstTime) AddWeapon(InitialWeapon, std::nullopt, false);
}

const LogicConfiguration& WeaponsState::Config() const { return *Present(_progress).Config; }

WeaponDefinition& WeaponsState::Definition(const std::string& ownedWeaponId) {
    return GLH::Resolve(ownedWeaponId, OwnedIdToWeaponDefinitions)->WeaponDefinition;
}

const WeaponDefinition& WeaponsState::GetOwnedWeaponDefinition(const std::string& ownedWeaponId) const {
    return GLH::Resolve(ownedWeaponId, OwnedIdToWeaponDefinitions)->WeaponDefinition;
}

const WeaponConfiguration& WeaponsState::GetOwnedWeaponConfiguration(const std::string& ownedWeaponId) const {
    return Config().Battle->GetWeaponConfig(GetOwnedWeaponDefinition(ownedWeaponId).Id);
}

// The row is chosen by rarity and ascension level, not by level. Two weapons of the same rarity
// and ascension level therefore have the same team cost, whatever their levels.
const WeaponLevelUpParameters& WeaponsState::ParametersOf(const WeaponDefinition& definition) const {
    const int32_t rarity = Config().Battle->GetWeaponConfig(definition.Id).Rarity;
    return Config().WeaponLevelUp->GetConfig(rarity, definition.AscensionLevel);
}

bool WeaponsState::CanGetNewWeapons() const {
    // Strictly below the cap: with a cap of 50, a player with 49 weapons may get another and one
    // with 50 may not.
    return OwnedIdToWeaponDefinitions.Count() < Present(_progress).Progression->WeaponRosterCap();
}

// Walks the collection in its own order and stops at the amount, so the answer may hold fewer ids
// than asked for, and none for an amount of 0.
OrderedSet<std::string> WeaponsState::GetRemoveableWeapons(const std::string& weaponId, int32_t amount) const {
    OrderedSet<std::string> ownedIds;
    for (const auto& [ownedId, owned] : OwnedIdToWeaponDefinitions) {
        if (ownedIds.Count() >= amount) break;
        const WeaponDefinition& weapon = owned->WeaponDefinition;
        if (weapon.Id != weaponId) continue;
        const bool untouched = weapon.Level <= 1 && weapon.AscensionLevel <= 1;
        // Trainers are stored at their maximum definition and would fail the level test, so they
        // count as removable whatever their level.
        if (untouched || GetOwnedWeaponConfiguration(ownedId).IsTrainer) ownedIds.Add(ownedId);
    }
    return ownedIds;
}

// Takes a finished definition and copies it under a fresh id. The mission event goes out even when
// recordChange is false; that flag governs just the recorded change.
std::string WeaponsState::Store(const WeaponDefinition& definition, const std::optional<WeaponSource>& source,
                                bool recordChange) {
    const auto weapon = std::make_shared<KeyWeaponDefinitionPair>();
    weapon->Key = _progress->GenerateUniqueId();
    weapon->WeaponDefinition = definition;
    _vacantPlaces.Add(OwnedIdToWeaponDefinitions, weapon->Key, weapon);
    // Raised after the weapon is in the dictionary, because the event names it by owned id and
    // does not carry the definition.
    _progress->Missions->ProcessEvent(WeaponUpdatedMissionEvent(weapon->Key, -1, -1));
    if (recordChange) _progress->RecordChange(WeaponAddedEvent(definition, weapon->Key, source));
    return weapon->Key;
}

std::string WeaponsState::AddWeapon(const std::string& weaponConfigId, const std::optional<WeaponSource>& source,
                                    bool recordChange) {
    const WeaponConfiguration& weapon = Config().Battle->GetWeaponConfig(weaponConfigId);
    // A trainer arrives at its maximum definition, any other weapon at level 1 and ascension level
    // 1.
    const WeaponDefinition definition =
        weapon.IsTrainer ? weapon.GetMaxDefinition(*Config().WeaponLevelUp) : WeaponDefinition{weapon.Id, 1, 1};
    const std::string ownedId = Store(definition, source, recordChange);
    // Comes after Store, so that the score is worked out with the new weapon already in the
    // collection.
    _progress->Heroes->UpdateWarScore();
    return ownedId;
}

void WeaponsState::AddTestingWeapon(const std::string& weaponConfigId, bool recordChange) {
    Store(GetFullyUpgradedWeaponDefinition(Config(), weaponConfigId), std::nullopt, recordChange);
}

// Overwrites the definitions in place. Owned ids stay as they are, so teams and favourites that
// refer to a trainer still find it, and a second run with the same rules changes nothing.
void WeaponsState::GrowTrainers() {
    for (const auto& [ownedId, owned] : OwnedIdToWeaponDefinitions) {
        const WeaponConfiguration& weapon = GetOwnedWeaponConfiguration(ownedId);
        if (weapon.IsTrainer) owned->WeaponDefinition = weapon.GetMaxDefinition(*Config().WeaponLevelUp);
    }
}

// An owned id may stand in the list once: its entry is gone after the first pass, and Definition
// needs it to be there.
void WeaponsState::RemoveWeapons(const std::vector<std::string>& ownedWeaponIds) {
    Heroes& heroes = *Present(_progress).Heroes;
    // Collected before the loop, because once the ids have been taken out of the slots these teams
    // could no longer be found by them.
    const OrderedSet<std::string> teamIds = heroes.GetTeamsUsingOwnedIds(ownedWeaponIds);
    for (const std::string& ownedId : ownedWeaponIds) {
        // Built while the entry still exists, as it needs the definition, but recorded after the
        // weapon has left the collection and the teams.
        WeaponRemovedEvent removed(Definition(ownedId), ownedId);
        _vacantPlaces.Remove(OwnedIdToWeaponDefinitions, ownedId);
        FavoriteWeapons.Remove(ownedId);
        heroes.RemoveOwnedIdFromTeams(ownedId, teamIds);
        _progress->RecordChange(std::move(removed));
    }
    // Recorded once after the loop, so a team that loses several weapons is reported in its final
    // state.
    heroes.RecordTeamChanges(teamIds, false);
}

// Works on owned ids, so one copy of a weapon can be a favourite while another copy is not.
void WeaponsState::ChangeWeaponFavoriteStatus(const std::string& ownedWeaponId, bool isFavorite) {
    if (isFavorite) {
        FavoriteWeapons.Add(ownedWeaponId);
    } else {
        FavoriteWeapons.Remove(ownedWeaponId);
    }
}

// Answers configuration ids, not owned ids: the configured weapons without the general default,
// the default of each element and the deprecated ones.
std::vector<std::string> WeaponsState::DonatableWeaponIds() const {
    const BattleConfiguration& battle = *Config().Battle;
    return GLH::Where(battle.Weapons.Keys(), [&](const std::string& id) {
        return id != battle.DefaultWeaponId && !battle.DefaultWeaponIdsByElement.Values().Contains(id) &&
               !GLH::ArrayContains(BattleConfiguration::DeprecatedWeapons, id);
    });
}

void WeaponsState::DonateAllWeapons() {
    // Does not look at what the player already has, so a second call adds a second copy of each.
    for (const std::string& id : DonatableWeaponIds()) AddWeapon(id, std::nullopt, true);
}

void WeaponsState::DonateMaxedWeapons() {
    for (const std::string& id : DonatableWeaponIds()) AddTestingWeapon(id, true);
}

// ---- in teams ----

int32_t WeaponsState::GetTeamCost(const std::string& ownedWeaponId) const {
    // Must come before the lookup, since "default" is not an owned id. A slot with the default
    // weapon costs nothing.
    if (ownedWeaponId == TeamMemberDefinition::DefaultWeaponId) return 0;
    return ParametersOf(GetOwnedWeaponDefinition(ownedWeaponId)).TeamCost;
}

// Compares owned ids, so another copy of the same weapon in the team does not count.
bool WeaponsState::TeamContainsWeapon(const TeamDefinition& team, const std::string& weaponOwnedId) const {
    return GLH::Any(team.TeamMembers, [&](const auto& member) { return member.OwnedWeaponId == weaponOwnedId; });
}

bool WeaponsState::IsWeaponInWarDefense(const std::string& ownedWeaponId) const {
    return Present(_progress).Heroes->TeamHasWeapon(Heroes::AllianceWarDefenseTeamId, ownedWeaponId);
}

bool WeaponsState::IsWeaponInEventTeam(const std::string& ownedWeaponId) const {
    const Heroes& heroes = *Present(_progress).Heroes;
    return GLH::Any(Heroes::EventTeamIds, [&](const char* id) { return heroes.TeamHasWeapon(id, ownedWeaponId); });
}

bool WeaponsState::IsWeaponInPvpEventDefense(const std::string& ownedWeaponId, const std::string& rarityRequirementId,
                                             const std::string& elementRequirementId) const {
    // The team id is made from both requirements, so a weapon may defend under one pair of
    // requirements and be free under another.
    const std::string teamId = Heroes::GetPvpEventDefenseTeamId(rarityRequirementId, elementRequirementId);
    return Present(_progress).Heroes->TeamHasWeapon(teamId, ownedWeaponId);
}

bool WeaponsState::IsWeaponAllowed(const std::string& weaponId, const TeamRarityRequirements* rarityRequirements,
                                   const TeamElementRequirements* elementRequirements) const {
    // "default" has no configuration of its own under that id, so it is answered before the
    // lookup.
    if ((!rarityRequirements && !elementRequirements) || weaponId == TeamMemberDefinition::DefaultWeaponId) return true;
    const WeaponConfiguration& weapon = Config().Battle->GetWeaponConfig(weaponId);
    if (elementRequirements && GLH::ArrayContains(elementRequirements->BannedElements, weapon.Element)) return false;
    // The limit is inclusive: a maximum of 3 admits rarity 3 and refuses 4.
    return !rarityRequirements || rarityRequirements->MaxWeaponRarity >= weapon.Rarity;
}

std::string WeaponsState::FindBestWeaponForElement(ElementType element, const TeamDefinition& team,
                                                   const TeamRarityRequirements* rarityRequirements,
                                                   const TeamElementRequirements* elementRequirements,
                                                   int32_t teamCost) const {
    // What the weapon may cost: a maximum of 100 with a teamCost of 88 leaves 12, and a weapon of
    // exactly 12 still fits.
    const int32_t costLeft = Present(_progress).Progression->MaxTeamCost() - teamCost;
    std::string bestId = TeamMemberDefinition::DefaultWeaponId;
    // Starts at rarity 0 and level 0, which a weapon has to exceed to replace the default.
    std::pair<int32_t, int32_t> bestRank;
    for (const auto& [ownedId, owned] : OwnedIdToWeaponDefinitions) {
        const WeaponConfiguration& weapon = GetOwnedWeaponConfiguration(ownedId);
        if (weapon.Element != element || weapon.IsTrainer || !weapon.VersionSafe) continue;
        if (TeamContainsWeapon(team, ownedId)) continue;
        if (!IsWeaponAllowed(weapon.Id, rarityRequirements, elementRequirements) || GetTeamCost(ownedId) > costLeft)
            continue;
        const std::pair rank = {weapon.Rarity, owned->WeaponDefinition.Level};
        // Pairs compare rarity first and level second: rarity 4 at level 10 beats rarity 3 at
        // level 50. On a tie the weapon found first stays.
        if (rank <= bestRank) continue;
        bestRank = rank;
        bestId = ownedId;
    }
    return bestId;
}

IndexedDictionary<ElementType, int32_t> WeaponsState::CalculateElementToWeaponPower() const {
    const BattleConfiguration& battle = *Config().Battle;
    IndexedDictionary<ElementType, int32_t> powers;
    for (const ElementType element :
         {ElementType::Red, ElementType::Blue, ElementType::Green, ElementType::Yellow, ElementType::Purple}) {
        // The default weapon's power is the floor, so a colour without an owned weapon still gets
        // a value.
        powers.Add(element, GetDefaultWeaponPower(element));
    }
    for (const auto& owned : OwnedIdToWeaponDefinitions.Values()) {
        const auto* weapon = battle.Weapons.TryGetValue(owned->WeaponDefinition.Id);
        // A weapon whose configuration is unknown, or whose element is not one of the five above,
        // is passed over.
        int32_t* best = weapon ? powers.TryGetValue((*weapon)->Element) : nullptr;
        if (best) *best = std::max(*best, battle.GetWeaponPower(owned->WeaponDefinition));
    }
    return powers;
}

int32_t WeaponsState::GetDefaultWeaponPower(ElementType element) const {
    return Config().Battle->GetWeaponPower(GetDefaultWeapon(element));
}

WeaponDefinition WeaponsState::GetDefaultWeapon(ElementType element) const {
    return {Config().Battle->DefaultWeaponIdsByElement.Item(element), 1, 0};
}

// ---- without a player ----

const WeaponConfiguration* WeaponsState::GetWeapon(const std::string& weaponId, ElementType element,
                                                   const LogicConfiguration& configuration) {
    const BattleConfiguration& battle = *configuration.Battle;
    // The element matters just for "default"; with any other id it is not read.
    const bool isDefault = weaponId == TeamMemberDefinition::DefaultWeaponId;
    return GLH::Lookup(battle.Weapons, isDefault ? battle.DefaultWeaponIdsByElement.Item(element) : weaponId).get();
}

WeaponDefinition WeaponsState::GetFullyUpgradedWeaponDefinition(const LogicConfiguration& configuration,
                                                                const std::string& weaponConfigId) {
    // The same maximum that trainers are given, here for any weapon.
    return configuration.Battle->Weapons.Item(weaponConfigId)->GetMaxDefinition(*configuration.WeaponLevelUp);
}

}  // namespace morvik

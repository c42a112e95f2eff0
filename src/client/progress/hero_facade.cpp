/*
 * Turns each request from these screens into one operation object: a method allocates it, copies
 * its arguments into the fields and hands it over. The methods check nothing and touch no game
 * state themselves, so any effect comes from the operation once it is applied. Disassembling
 * weapons and picking a casino card go through DoOperationWithContinuation with the caller's
 * callback; the other methods use Apply and take no callback. Fill the fields before the
 * hand-over, because the pointer is moved away and the local one is null afterwards.
 */
#include "client/progress/game_progress_manager_core.h"
#include "rules/minigames/casino_operations.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapon_operations.h"

// What the screens of heroes, weapons and teams change. Ask the state's check first: a refusal here is an exception.

namespace morvik {

void GameProgressManagerCore::LevelUpHero(const std::string& ownedHeroIdToLevelUp,
                                          const std::optional<std::string>& costumeIdToLevelUp,
                                          const OrderedSet<std::string>& ownedHeroIdsToSacrifice,
                                          const std::vector<HeroDefinition>& costumesToSacrifice,
                                          const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount) {
    auto operation = std::make_shared<LevelUpHeroOperation>();
    operation->OwnedHeroIdToLevelUp = ownedHeroIdToLevelUp;
    // An empty optional is passed on as it is, so the operation can tell a missing costume id from
    // a given one.
    operation->CostumeIdToLevelUp = costumeIdToLevelUp;
    // The set parameter keeps a hero from being named twice; the operation itself stores only the
    // Items() of that set.
    operation->OwnedHeroIdsToSacrifice = ownedHeroIdsToSacrifice.Items();
    // Heroes are named by owned id, but costumes travel as whole HeroDefinition values, copied
    // here so that the operation does not depend on the caller's vector.
    operation->CostumesToSacrifice = costumesToSacrifice;
    operation->ConsumedCostumeItemIdsToAmount = costumeItemIdsToAmount;
    Apply(std::move(operation));
}

void GameProgressManagerCore::AscendHero(const std::string& ownedHeroIdToAscend,
                                         const std::optional<std::string>& costumeIdToAscend) {
    auto operation = std::make_shared<AscendHeroOperation>();
    operation->OwnedHeroIdToAscend = ownedHeroIdToAscend;
    operation->CostumeIdToAscend = costumeIdToAscend;
    Apply(std::move(operation));
}

void GameProgressManagerCore::LevelUpHeroSpecial(const std::string& ownedHeroId,
                                                 const std::optional<std::string>& costumeId) {
    auto operation = std::make_shared<LevelUpHeroSpecialOperation>();
    operation->OwnedHeroId = ownedHeroId;
    operation->CostumeId = costumeId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ApplyTalentTreeChanges(const std::string& ownedHeroId,
                                                     const OrderedSet<int32_t>& talentNodeIds) {
    auto operation = std::make_shared<ApplyTalentTreeChangesOperation>();
    operation->OwnedHeroId = ownedHeroId;
    // The whole selection goes into one operation: three chosen nodes make one call to Apply, not
    // three.
    operation->NodeIds = talentNodeIds;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ResetTalentTree(const std::string& ownedHeroId, bool payWithToken) {
    auto operation = std::make_shared<ResetTalentTreeOperation>();
    operation->OwnedHeroId = ownedHeroId;
    // Only the choice of payment is recorded; no token is taken in this method.
    operation->PayWithToken = payWithToken;
    Apply(std::move(operation));
}

void GameProgressManagerCore::CreateCostume(const std::string& ownedHeroId, const std::string& costumeId) {
    auto operation = std::make_shared<CreateCostumeOperation>();
    operation->OwnedHeroId = ownedHeroId;
    operation->CostumeId = costumeId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ChangeActiveCostume(const std::string& ownedHeroId,
                                                  const std::optional<std::string>& costumeId, bool isHexMapCampsite,
                                                  bool isMonsterIsland) {
    auto operation = std::make_shared<ChangeActiveCostumeOperation>();
    operation->OwnedHeroId = ownedHeroId;
    operation->CostumeId = costumeId;
    // These are two neighbouring bools, so a call that swaps them still compiles. Keep their order
    // in step with the callers.
    operation->IsHexMapCampsite = isHexMapCampsite;
    operation->IsMonsterIsland = isMonsterIsland;
    Apply(std::move(operation));
}

void GameProgressManagerCore::ChangeHeroFavoriteStatus(const std::string& ownedHeroId, bool favorite) {
    auto operation = std::make_shared<ChangeHeroFavoriteStatusOperation>();
    operation->OwnedHeroId = ownedHeroId;
    // This is the wanted status, not a flip of the present one: two calls with true both ask for
    // true.
    operation->ChangeValue = favorite;
    Apply(std::move(operation));
}

void GameProgressManagerCore::LevelUpWeapon(const std::string& ownedWeaponIdToLevelUp) {
    auto operation = std::make_shared<LevelUpWeaponOperation>();
    operation->OwnedWeaponIdToLevelUp = ownedWeaponIdToLevelUp;
    Apply(std::move(operation));
}

void GameProgressManagerCore::AscendWeapon(const std::string& ownedWeaponIdToAscend,
                                           const OrderedSet<std::string>& ownedWeaponIdsToSacrifice) {
    auto operation = std::make_shared<AscendWeaponOperation>();
    operation->OwnedWeaponIdToAscend = ownedWeaponIdToAscend;
    // This operation holds the OrderedSet itself, unlike LevelUpHero and DisassembleWeapons, which
    // hand over Items().
    operation->OwnedWeaponIdsToSacrifice = ownedWeaponIdsToSacrifice;
    Apply(std::move(operation));
}

void GameProgressManagerCore::DisassembleWeapons(const OrderedSet<std::string>& ownedWeaponIdsToDisassemble,
                                                 std::function<void(const DisassembleWeaponsOperation&)> onSuccess) {
    auto operation = std::make_shared<DisassembleWeaponsOperation>();
    operation->OwnedWeaponIdsToDisassemble = ownedWeaponIdsToDisassemble.Items();
    // The callback's parameter is the concrete operation type, so the caller can read its fields
    // without a cast. The function was taken by value and is moved on, so it must not be used here
    // after this line.
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

void GameProgressManagerCore::ChangeWeaponFavoriteStatus(const std::string& ownedWeaponId, bool favorite) {
    auto operation = std::make_shared<ChangeWeaponFavoriteStatusOperation>();
    operation->OwnedWeaponId = ownedWeaponId;
    operation->IsFavorite = favorite;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateTeams(const std::vector<TeamDefinition>& newTeams, int32_t defenseTeamIndex) {
    auto operation = std::make_shared<UpdateMainTeamsOperation>();
    operation->Teams = newTeams;
    // The index travels with the list of teams in the same operation, so neither is sent without
    // the other.
    operation->DefenseTeamIndex = defenseTeamIndex;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateTeamName(const std::string& teamName, const std::string& teamId) {
    auto operation = std::make_shared<UpdateTeamNameOperation>();
    // The name comes first and the id second, while the favourite methods start with the id. Both
    // are strings, so swapped arguments would compile.
    operation->TeamName = teamName;
    operation->TeamId = teamId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateRequirementTeam(const TeamDefinition& team, const std::string& requirementId) {
    auto operation = std::make_shared<UpdateRequirementTeamOperation>();
    operation->Team = team;
    // The requirement's id fills the TeamId field: a requirement team is addressed by its
    // requirement, not by an id of its own.
    operation->TeamId = requirementId;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateAllianceWarDefenseTeam(const TeamDefinition& team) {
    auto operation = std::make_shared<UpdateAllianceWarDefenseTeamOperation>();
    // No id goes along here, nor in the two methods below: the type of the operation alone says
    // which team is meant.
    operation->Team = team;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdatePvpEventDefenseTeam(const TeamDefinition& team) {
    // The namespace is needed: inside this class the bare name finds the method itself, which
    // hides the operation type of the same name, and the line would not compile.
    auto operation = std::make_shared<morvik::UpdatePvpEventDefenseTeam>();
    operation->Team = team;
    Apply(std::move(operation));
}

void GameProgressManagerCore::UpdateLegendsTeam(const TeamDefinition& team) {
    auto operation = std::make_shared<UpdateLegendsQuestTeamOperation>();
    operation->Team = team;
    Apply(std::move(operation));
}

void GameProgressManagerCore::PickCasinoClassCard(bool firstDraw,
                                                  std::function<void(const PickCasinoClassCardOperation&)> onSuccess) {
    auto operation = std::make_shared<PickCasinoClassCardOperation>();
    // The flag is taken from the caller as given; this method does not work out whether a card has
    // been drawn before.
    operation->FirstDraw = firstDraw;
    DoOperationWithContinuation(std::move(operation), std::move(onSuccess));
}

}  // namespace morvik

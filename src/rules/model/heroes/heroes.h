#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/collections/vacant_places.h"
#include "rules/common/entity.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/owned_hero.h"
#include "rules/model/teams/team_definition.h"
#include "rules/state/operation_result.h"

namespace morvik {

class ApplyTalentTreeChangesOperation;
class AscendHeroOperation;
class ChangeActiveCostumeOperation;
class CharacterLevelUpParameters;
class CompositeCost;
class CostumeItemConfiguration;
class CreateCostumeOperation;
class GameProgress;
class HeroClassGroup;
class ItemData;
class LevelUpHeroOperation;
class LevelUpHeroSpecialOperation;
class ResetTalentTreeOperation;
class TalentLearnedEvent;
class TeamData;
class TeamElementRequirements;
class TeamRarityRequirements;
class UpdateAllianceWarDefenseTeamOperation;
class UpdateMainTeamsOperation;
class UpdateTeamNameOperation;
class WeaponDefinition;

// The player's heroes, by owned id, and the teams that they stand in.
//
// A check answers a code for what the player lacks, and throws for what no screen should ask: an owned id that is not
// there, a hero twice in a team. A definition that is handed out is the live one, valid until the next operation; a
// team is a copy.
class Heroes {
public:
    static constexpr const char* InitialRedHero = "retired_soldier";
    static constexpr const char* InitialGreenHero = "assault_pistol";
    static constexpr const char* InitialBlueHero = "tracksuit_assassin";

    static constexpr const char* MainTeamsPrefix = "main_";
    static constexpr int32_t InitialMainTeamsCount = 5;
    static constexpr const char* AllianceWarDefenseTeamId = "alliance_war_defense";
    static constexpr const char* HexMapAttackTeamId = "hexmap_attack";
    static constexpr const char* LegendsQuestTeamId = "legends_quest";
    static constexpr std::array EventTeamIds = {
        TeamMemberDefinition::EventRarityIds[0], TeamMemberDefinition::EventRarityIds[1],
        TeamMemberDefinition::EventRarityIds[2], TeamMemberDefinition::MercenaryEventId,
        TeamMemberDefinition::MasterworkEventId, TeamMemberDefinition::ZombieEventId};
    static constexpr int32_t NoQuestLine = -1;

    using CostumeItems = std::vector<const CostumeItemConfiguration*>;

    IndexedDictionary<std::string, std::shared_ptr<KeyHeroDefinitionPair>> OwnedIdToHeroDefinitions;
    OrderedSet<std::string> FavoriteHeroes;
    IndexedDictionary<std::string, TeamDefinition> Teams;
    int32_t DefenseTeamIndex = 0;  // the main team that defends against raids
    int32_t DefenseTeamPower = 0;
    int32_t MainTeamsCount = 0;
    int32_t Best5HeroPowers = 0;  // the war score: the five best heroes with a weapon each, and the next best
    int32_t BestHeroPowers = 0;

    void Init(GameProgress& progress, bool firstTime);

    // ---- the roster ----

    bool CanGetNewHeroes() const;
    const KeyHeroDefinitionPair& GetOwnedHero(const std::string& ownedHeroId) const;
    // Null only for an empty owned id. While costumes are switched off it is always the hero itself.
    const HeroDefinition* GetOwnedHeroDefinition(const std::string& ownedHeroId,
                                                 const OptionalCostumeId& costumeId = {}) const;
    bool IsFavoriteHero(const std::string& ownedId) const { return FavoriteHeroes.Contains(ownedId); }
    // Untouched copies of a hero, for a refund; at least the first one.
    std::vector<std::string> GetRemovableHeroes(const std::string& heroDefinitionId, int32_t amount) const;

    // Whatever the cap says. Answers the owned id.
    std::string AddHero(const std::string& heroConfigId, const std::optional<HeroSource>& source, bool recordChange,
                        bool fullyUpgraded);
    void AddTutorialHero(const std::string& heroConfigId, int32_t initialLevel);
    void AddTestingHero(const std::string& heroConfigId, bool maxPromote, bool maxTalents, bool withCostumes);
    void DonateAllHeroes(bool maxPromote, bool maxTalents, bool withCostumes, bool inDevelopment);
    // With their costumes; their slots become empty.
    void RemoveHeroes(const std::vector<std::string>& ownedIds);
    void ChangeHeroFavoriteStatus(const std::string& ownedHeroId, bool isFavorite);

    // With a time above 0 the costume bonus is no higher than the costumes of that time allow.
    static HeroDefinition GetFullyUpgradedHeroDefinition(const LogicConfiguration& config,
                                                         const std::string& heroConfigId, int64_t time, bool maxTalents,
                                                         bool maxCostumeBonus);

    // ---- levels, ascension, the special ----

    // Throws when nothing is offered, something twice, the hero itself, or the last item of a costume.
    OperationResult CanLevelUpHero(const std::string& ownedHeroIdToLevelUp, const OptionalCostumeId& costumeId,
                                   const std::vector<std::string>& ownedHeroIdsToSacrifice,
                                   const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount) const;
    int32_t GetXpFromSacrificeHeroes(const HeroConfiguration& heroToLevelUpConfiguration,
                                     const std::vector<std::string>& ownedHeroIdsToSacrifice,
                                     const std::vector<HeroDefinition>& costumesOfHeroesToSacrifice,
                                     const CostumeItems& costumeItemsToConsume) const;
    CostumeItems GetCostumeItemsConfigurations(const std::vector<EntityIdWithAmount>& entries) const;
    OperationResult HeroReadyToAscend(const HeroDefinition& heroDefinition, const HeroDefinition& parentHeroDefinition,
                                      const HeroConfiguration& heroConfiguration) const;
    OperationResult CanAscendHero(const std::string& ownedHeroIdToAscend, const OptionalCostumeId& costumeId) const;
    OperationResult CanLevelUpHeroSpecial(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) const;

    OperationResult LevelUpHero(const LevelUpHeroOperation& operation);
    void AscendHero(const AscendHeroOperation& operation);
    void LevelUpHeroSpecial(const LevelUpHeroSpecialOperation& operation);

    // ---- talents; nodeIds are all that the hero shall have ----

    // Throws below the player level that talents need.
    OperationResult CanApplyTalentTreeChanges(const std::string& ownedHeroId, const TalentNodeIds& nodeIds) const;
    // Dropped nodes lower the count of emblems, even below 0, and cost gems.
    CompositeCost GetTalentTreeChangesCost(const std::string& ownedHeroId, const TalentNodeIds& nodeIds,
                                           std::vector<TalentLearnedEvent>* nodeEvents = nullptr) const;
    OperationResult CanResetTalentTree(const std::string& ownedHeroId, bool payWithToken) const;
    bool CanUnlockNextTalentTreeNode(const std::string& ownedHeroId) const;

    void ApplyTalentTreeChanges(const ApplyTalentTreeChangesOperation& operation);
    void ResetTalentTree(const ResetTalentTreeOperation& operation);

    // ---- costumes ----

    // Those that the player has an item of, created or not.
    OrderedSet<std::string> OwnedCostumesForHero(const std::string& ownedHeroId) const;
    bool HasCostumesForHero(const std::string& ownedHeroId) const;
    // Those that were created.
    std::vector<HeroDefinition> GetCostumesForHeroes(const std::vector<std::string>& ownedHeroIds) const;
    OperationResult CanCreateCostume(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) const;
    OperationResult CanChangeActiveCostume(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) const;

    void AddCostume(const std::string& ownedHeroId, const std::string& costumeId, bool fullyUpgradedHeroes);
    void UpdateCostumeBonusLevel(const std::string& ownedHeroId, int32_t bonusLevelsToAdd);
    OperationResult CreateHeroCostume(const CreateCostumeOperation& operation);
    OperationResult ChangeActiveCostume(const ChangeActiveCostumeOperation& operation);

    // ---- the ids of teams ----

    static std::string GetMainTeamId(int32_t teamIndex);
    static std::string GetPvpEventAttackTeamId(const std::string& rarityRequirementId,
                                               const std::string& elementRequirementId);
    static std::string GetPvpEventDefenseTeamId(const std::string& rarityRequirementId,
                                                const std::string& elementRequirementId);
    static bool IsMainTeam(const std::string& teamId) { return teamId.starts_with(MainTeamsPrefix); }
    bool IsClassQuestTeam(const std::string& id) const;
    bool IsValidTeamId(const std::string& teamId) const;

    // ---- finding teams; one that was never saved is empty ----

    // The stored team, or null.
    const TeamDefinition* HasTeam(const std::string& teamId) const { return Teams.TryGetValue(teamId); }
    TeamDefinition GetTeam(const std::string& teamId) const;
    TeamDefinition GetMainTeam(int32_t teamIndex) const { return GetTeam(GetMainTeamId(teamIndex)); }
    TeamDefinition GetMainDefenseTeam() const { return GetMainTeam(DefenseTeamIndex); }
    std::vector<TeamDefinition> GetMainTeams() const;
    TeamDefinition GetAllianceWarDefenseTeam() const { return GetTeam(AllianceWarDefenseTeamId); }
    TeamDefinition GetHexMapAttackTeam() const { return GetTeam(HexMapAttackTeamId); }
    TeamDefinition GetPvpEventAttackTeam(const std::string& rarityRequirementId,
                                         const std::string& elementRequirementId) const;
    TeamDefinition GetPvpEventDefenseTeam(const std::string& rarityRequirementId,
                                          const std::string& elementRequirementId) const;
    // A proposal: the strongest allowed heroes and weapons that the team cost admits.
    TeamDefinition GetBestPvpEventDefenseTeam(const std::string& rarityRequirementId,
                                              const std::string& elementRequirementId) const;

    bool TeamHasHero(const std::string& teamId, const std::string& ownedHeroId) const;
    bool TeamHasWeapon(const std::string& teamId, const std::string& ownedWeaponId) const;
    bool IsInMainTeam(const std::string& ownedHeroId) const;
    bool IsWeaponInMainTeam(const std::string& ownedWeaponId) const;
    bool IsHeroInWarDefense(const std::string& ownedHeroId) const;
    bool IsHeroInEventTeam(const std::string& ownedHeroId) const;
    bool IsOnIsland(const std::string& ownedId) const;  // a hero or a weapon, while the island is there
    bool IsHeroInPvpEventDefense(const std::string& ownedHeroId, const std::string& rarityRequirementId,
                                 const std::string& elementRequirementId) const;
    // As the hero stands in the team of the hex map; null when it is not in it.
    const HeroDefinition* TryGetHexMapHeroDefinition(const std::string& ownedHeroId) const;
    // The teams that hold one of these heroes or weapons.
    OrderedSet<std::string> GetTeamsUsingOwnedIds(const std::vector<std::string>& ownedIds) const;

    // ---- checking teams ----

    // Throws for a hero or weapon that is not owned or stands twice, and for a weapon of another colour than its hero.
    // All checks but that of the war attack begin with it.
    void ValidateTeam(const TeamDefinition& team) const;
    bool IsVersionSafe(const TeamDefinition& team) const;
    // Takes the id of a configuration; a null restriction is none.
    bool IsHeroAllowed(const std::string& heroId, const TeamRarityRequirements* rarityRequirements,
                       const TeamElementRequirements* elementRequirements, const HeroClassGroup* classRequirements,
                       bool isCursed) const;

    // The line-up that is stored under the id may stay, though a promotion has made it too dear.
    OperationResult CanUpdateTeam(const TeamDefinition& team, const std::string& storedTeamId = {}) const;
    OperationResult CanUpdateMainTeams(const std::vector<TeamDefinition>& teams, int32_t defenseTeamIndex) const;
    OperationResult CanUpdateAllianceWarDefenseTeam(const TeamDefinition& team) const;
    OperationResult CanUpdatePvpEventDefenseTeam(const TeamDefinition& team) const;
    OperationResult CanUseAllianceWarAttackTeam(const TeamDefinition& team) const;
    OperationResult CanUseLegendsQuestTeam(const TeamDefinition& team, int32_t activeQuestLineId) const;

    // ---- cost, power, and what a battle receives ----

    int32_t GetTeamCost(const TeamDefinition& team) const;
    int32_t GetTeamCost(const TeamData& teamData) const;
    int32_t GetTeamCost(const std::string& ownedHeroId) const;
    int32_t GetTeamPower(const TeamDefinition& team, int32_t activeQuestLineId = NoQuestLine) const;
    int32_t GetTeamPower(const TeamData& teamData) const;
    static int32_t GetTeamPower(const TeamData& teamData, const LogicConfiguration& configuration);
    static int32_t GetTeamMemberPower(const HeroConfiguration& heroConfiguration, const HeroDefinition& heroDefinition,
                                      const WeaponDefinition& weaponDefinition, const std::string& weaponStatusEffectId,
                                      const LogicConfiguration& configuration);

    TeamData GetTeamData(const TeamDefinition& team) const;
    // Of each item as many as the player has and a battle admits.
    IndexedDictionary<std::string, std::shared_ptr<ItemData>> GetBattleItems(const TeamDefinition& team) const;
    static IndexedDictionary<std::string, std::shared_ptr<ItemData>> ExtractBattleItemsFromProgress(
        const LogicConfiguration& configuration, const GameProgress& progress,
        const std::vector<std::string>& battleItemIds);

    // ---- changing teams ----

    void UpdateMainTeams(const UpdateMainTeamsOperation& operation);
    void UpdateTeamName(const UpdateTeamNameOperation& operation);
    void UpdateRequirementTeam(const TeamDefinition& team, const std::string& teamId);
    void UpdateAllianceWarDefenseTeam(const UpdateAllianceWarDefenseTeamOperation& operation);
    void UpdatePvpEventDefenseTeam(const TeamDefinition& team);
    void UpdateLegendsQuestTeam(const TeamDefinition& team);
    void AddNewTeamSlot() { MainTeamsCount++; }
    void RemoveTeamSlots(int32_t amount);
    void RemoveOwnedIdFromTeams(const std::string& ownedId, const OrderedSet<std::string>& teamIds);
    // New rules may have changed the colour of a hero or weapon: the default one takes its place. Whether any did.
    bool LayDownUnfitWeapons(TeamDefinition& team) const;
    void LayDownUnfitWeapons();  // in every saved team

    // After every change of a hero or weapon that teams may hold: tells the screens and renews the defense power.
    void RecordTeamChanges(const OrderedSet<std::string>& updatedTeams, bool defenseTeamIndexChanged);
    void RecordTeamChanges(const std::string& updatedTeamId);
    void UpdateWarScore();

private:
    static constexpr const char* PvpEventDefenseSuffix = "|defense";

    const LogicConfiguration& Config() const;
    bool CostumesEnabled() const;
    const HeroConfiguration& ConfigurationOf(const HeroDefinition& definition) const;
    const CharacterLevelUpParameters& ParametersOf(const HeroDefinition& definition) const;
    const HeroDefinition& Definition(const std::string& ownedHeroId, const OptionalCostumeId& costumeId = {}) const;
    HeroDefinition& Definition(const std::string& ownedHeroId, const OptionalCostumeId& costumeId = {});
    KeyHeroDefinitionPair& OwnedHero(const std::string& ownedHeroId);

    void CreateFirstTeam();
    KeyHeroDefinitionPair& Store(HeroDefinition definition);
    void AttachCostume(KeyHeroDefinitionPair& hero, const HeroDefinition& costume, bool fullyUpgraded);
    void RecordTeamsUsing(const std::string& ownedHeroId);

    void ValidateSacrifice(const std::string& ownedHeroIdToLevelUp, const std::vector<std::string>& ownedHeroIds,
                           const std::vector<EntityIdWithAmount>& costumeItems) const;
    void ValidateSacrificedCostumes(const std::vector<std::string>& ownedHeroIds,
                                    const std::vector<HeroDefinition>& costumes) const;
    CompositeCost AscensionCost(const HeroDefinition& definition) const;
    const CompositeCost& SpecialLevelUpCost(const HeroDefinition& definition) const;
    bool AreTalentsUnlocked() const;
    int32_t EmblemsOfReset(const HeroDefinition& hero, bool payWithToken) const;
    bool FollowsCostumeChange(const std::string& teamId, const ChangeActiveCostumeOperation& operation) const;
    void WearInTeam(const std::string& teamId, const std::string& ownedHeroId, const OptionalCostumeId& costumeId);

    bool IsRequirementTeamId(const std::string& teamId) const;
    void StoreTeam(const std::string& teamId, const TeamDefinition& team);
    void RemoveInvalidTeams();
    OperationResult CheckTeamCost(const TeamDefinition& team) const;
    bool FitsWarAttack(const TeamMemberDefinition& member) const;
    void ArmWithBestWeapons(TeamDefinition& team, const TeamRarityRequirements* rarities,
                            const TeamElementRequirements* elements) const;
    WeaponDefinition WeaponOf(const TeamMemberDefinition& member, const HeroDefinition& hero) const;

    GameProgress* _progress = nullptr;
    VacantPlaces _vacantHeroPlaces;
    VacantPlaces _vacantTeamPlaces;

    MODEL(Heroes)
};

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/collections/vacant_places.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/common/entity.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/state/operation_result.h"

namespace morvik {

class AscendWeaponOperation;
class DisassembleWeaponsOperation;
class GameProgress;
class IRandom;
class LevelUpWeaponOperation;
class LogicConfiguration;
class TeamDefinition;
class TeamElementRequirements;
class TeamRarityRequirements;
class WeaponLevelUpParameters;

// The player's weapons, by owned id. An owned id that is not there is a broken rule, in the checks too. A definition
// that is handed out is the live one, valid until its weapon is removed.
class WeaponsState {
public:
    static constexpr const char* InitialWeapon = "smg_hk5_worn";

    using PartsById = IndexedDictionary<std::string, EntityIdWithAmount>;

    IndexedDictionary<std::string, std::shared_ptr<KeyWeaponDefinitionPair>> OwnedIdToWeaponDefinitions;
    OrderedSet<std::string> FavoriteWeapons;  // are never sacrificed

    void Init(GameProgress& progress, bool firstTime);

    // ---- the collection ----

    bool CanGetNewWeapons() const;
    const WeaponDefinition& GetOwnedWeaponDefinition(const std::string& ownedWeaponId) const;
    const WeaponConfiguration& GetOwnedWeaponConfiguration(const std::string& ownedWeaponId) const;
    bool IsFavoriteWeapon(const std::string& ownedWeaponId) const { return FavoriteWeapons.Contains(ownedWeaponId); }
    // Untouched copies of a weapon, for a refund.
    OrderedSet<std::string> GetRemoveableWeapons(const std::string& weaponId, int32_t amount) const;

    // Whatever the cap says. Answers the owned id.
    std::string AddWeapon(const std::string& weaponConfigId, const std::optional<WeaponSource>& source,
                          bool recordChange);
    void AddTestingWeapon(const std::string& weaponConfigId, bool recordChange);
    // To where they now arrive, after a change of the rules.
    void GrowTrainers();
    // The slots that held them fall back to the default weapon.
    void RemoveWeapons(const std::vector<std::string>& ownedWeaponIds);
    void ChangeWeaponFavoriteStatus(const std::string& ownedWeaponId, bool isFavorite);
    void DonateAllWeapons();
    void DonateMaxedWeapons();

    // ---- upgrades ----

    OperationResult CanLevelUpWeapon(const std::string& ownedWeaponIdToLevelUp) const;
    OperationResult HasLevelAndFoodForAscension(const std::string& ownedWeaponId) const;
    OperationResult CanWeaponBeUsedToAscend(const std::string& ownedWeaponId,
                                            const std::string& ownedWeaponToSacrifice) const;
    bool HasRequirementsForAscension(const std::string& ownedWeaponId) const;
    OperationResult CanAscendWeapon(const std::string& ownedWeaponId,
                                    const OrderedSet<std::string>& ownedWeaponsToSacrifice) const;

    void LevelUpWeapon(const LevelUpWeaponOperation& operation);
    void AscendWeapon(const AscendWeaponOperation& operation);
    OperationResult DisassembleWeapons(DisassembleWeaponsOperation& operation);
    void DisassembleWeapon(const WeaponDefinition& weaponDefinition, PartsById& parts, IRandom& random) const;

    // ---- in teams; here "default" may stand for an owned id, and a null restriction is none ----

    int32_t GetTeamCost(const std::string& ownedWeaponId) const;
    bool TeamContainsWeapon(const TeamDefinition& team, const std::string& weaponOwnedId) const;
    bool IsWeaponInWarDefense(const std::string& ownedWeaponId) const;
    bool IsWeaponInEventTeam(const std::string& ownedWeaponId) const;
    bool IsWeaponInPvpEventDefense(const std::string& ownedWeaponId, const std::string& rarityRequirementId,
                                   const std::string& elementRequirementId) const;
    // Takes the id of a configuration.
    bool IsWeaponAllowed(const std::string& weaponId, const TeamRarityRequirements* rarityRequirements,
                         const TeamElementRequirements* elementRequirements) const;
    // The owned id of the rarest weapon that is free, allowed and affordable on top of teamCost; else "default".
    std::string FindBestWeaponForElement(ElementType element, const TeamDefinition& team,
                                         const TeamRarityRequirements* rarityRequirements,
                                         const TeamElementRequirements* elementRequirements, int32_t teamCost) const;

    // The power of the best weapon of each colour.
    IndexedDictionary<ElementType, int32_t> CalculateElementToWeaponPower() const;
    int32_t GetDefaultWeaponPower(ElementType element) const;
    WeaponDefinition GetDefaultWeapon(ElementType element) const;  // at ascension level 0, unlike that of a battle

    // ---- without a player ----

    // "default" is the element's default weapon. Null for an unknown id.
    static const WeaponConfiguration* GetWeapon(const std::string& weaponId, ElementType element,
                                                const LogicConfiguration& configuration);
    static WeaponDefinition GetFullyUpgradedWeaponDefinition(const LogicConfiguration& configuration,
                                                             const std::string& weaponConfigId);

private:
    const LogicConfiguration& Config() const;
    WeaponDefinition& Definition(const std::string& ownedWeaponId);
    const WeaponLevelUpParameters& ParametersOf(const WeaponDefinition& definition) const;
    std::string Store(const WeaponDefinition& definition, const std::optional<WeaponSource>& source, bool recordChange);
    std::vector<std::string> DonatableWeaponIds() const;
    void RecordTeamsUsing(const std::string& ownedWeaponId);
    void TakeWeaponsToDisassemble(DisassembleWeaponsOperation& operation);

    GameProgress* _progress = nullptr;
    VacantPlaces _vacantPlaces;

    MODEL(WeaponsState)
};

}  // namespace morvik

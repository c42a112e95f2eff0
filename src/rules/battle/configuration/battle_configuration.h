#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/configuration/team_requirements.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/state/costs.h"

namespace morvik {

class BlessingConfiguration;
class CharacterSpecialConfiguration;
class CharacterSpecialPropertyConfiguration;
class FamilyBonusConfiguration;
class LevelConfiguration;
class LevelPropertyConfiguration;
class MinionConfiguration;
class MinionEffectConfiguration;
class PassiveSkillConfiguration;
class StatusEffectConfiguration;
class StatusEffectsSet;
class TalentSkillConfiguration;
class WaveFormation;

// What a summon leaves out of the heroes of its season.
MORVIK_ENUM(SeasonAssociationFilter, None, ExcludeLegendaryHeroes)

// Everything that fights, and every number that balances a fight. Tables are in the order in which they were written,
// and so is every list that a query answers. An id that is not in its table fails; an optional id is empty for none.
class BattleConfiguration {
public:
    template <class T>
    using Table = IndexedDictionary<std::string, std::shared_ptr<T>>;
    using IdsPerRarity = std::vector<std::vector<std::string>>;  // five lists, that of rarity 1 first

    static constexpr const char* DefaultWeaponSuffix = "_default";
    // Players may still own them, but nothing gives them any more.
    static const std::vector<std::string> DeprecatedWeapons;

    Table<HeroConfiguration> Heroes;  // costumes too
    Table<AlternativeFormConfiguration> AlternativeForms;
    Table<CharacterSpecialConfiguration> CharacterSpecials;
    Table<WeaponConfiguration> Weapons;
    std::string DefaultWeaponId;  // fires for a colour without heroes

    // ---- damage ----

    int32_t DamageDivisorForWeaponsPerMil = 0;
    int32_t WeaponBaseDamageMultiplierIncrementPerMatchComboPerMil = 0;
    int32_t WeaponBaseDamageMultiplierIncrementPerBlastComboPerMil = 0;
    int32_t WeakPointHitBaseDamageMultiplierIncrementPerMil = 0;
    int32_t DamageAttackMultiplierPerMil = 0;
    int32_t DamageDefenseMultiplierPerMil = 0;
    int32_t SecondDamageAttackMultiplier = 0;
    int32_t MinStatNerfMultiplierPerMil = 0;
    int32_t StatNerfSlopePerMil = 0;
    int32_t StatNerfCalculatedDisplacement = 0;
    int32_t CriticalBaseDamageMultiplierIncrementPerMil = 0;
    int32_t StrongElementBaseDamageMultiplierIncrementPerMil = 0;
    int32_t WeakElementBaseDamageMultiplierDecrementPerMil = 0;
    int32_t StrongElementSpecialDamageMultiplierIncrementPerMil = 0;
    int32_t FinalVariableDamageMultiplierPerMil = 0;
    int32_t MonstersSpecialStrengthMultiplierPerMil = 0;

    // ---- mana, and what enemies, titans and defending heroes get of their own ----

    int32_t DefaultManaPoints = 0;
    int32_t DefaultManaSpeed = 0;
    int32_t ManaPointsPerManaSpeed = 0;
    int32_t ManaPerWeaponReachingEndOfTheField = 0;
    int32_t ManaPerWeaponAttack = 0;
    int32_t ManaPerWeaponMiss = 0;
    int32_t EnemyManaPerTurn = 0;
    int32_t PvpHeroManaPerTurn = 0;
    int32_t PvpHeroTurnsToAttackPerMil = 0;
    int32_t TitanManaPerTurn = 0;
    int32_t TitanDefenseMultiplierPerLevelPerMil = 0;
    int32_t TitanAttackMultiplierPerLevelPerMil = 0;
    int32_t TitanDefenseMultiplierLevelCap = 0;
    int32_t TitanAttackMultiplierLevelCap = 0;
    int32_t EnemyManaPerWeaponHit = 0;
    int32_t PvpHeroManaPerWeaponHit = 0;
    int32_t ManaPerWeaponHitDecrementPerComboPerMil = 0;
    int32_t MinManaPerWeaponHitMultiplierPerMil = 0;
    int32_t TitanManaPerWeaponHit = 0;
    int32_t PvpHeroNormalAttackMultiplierPerMil = 0;
    int32_t PvpHeroSpecialAttackMultiplierPerMil = 0;
    int32_t PvpHeroDefenseMultiplierPerMil = 0;
    int32_t MinimumDamage = 0;

    // ---- power ----

    int32_t PowerHealthWeightPerMil = 0;
    int32_t PowerAttackWeightPerMil = 0;
    int32_t PowerDefenseWeightPerMil = 0;
    int32_t PowerManaPerMil = 0;
    int32_t PowerArmorBonusDamagePerMil = 0;
    int32_t PowerDodgePerMil = 0;
    int32_t PowerResistancePerMil = 0;
    int32_t PowerCriticalChancePerMil = 0;
    int32_t PowerCriticalDamagePerMil = 0;
    int32_t PowerAccuracyPerMil = 0;
    int32_t PowerArmorPiercingPerMil = 0;
    std::vector<int32_t> BasePowerWeaponPassivePerRarityPerMil;
    std::vector<int32_t> PowerWeaponPassivePerLevelPerRarityPerMil;
    int32_t HeroPowerSpecialBonusPerLevel = 0;
    int32_t HeroPowerBonusPerTalentNode = 0;
    std::vector<int32_t> HeroPowerBonusPerRarity;

    int32_t ElementShieldReflectionMultiplierPerMil = 0;
    int32_t MaxSummonedMinions = 0;
    int32_t ElementalDamageMultiplierPerMil = 0;
    int32_t AssassinBadgesPerAssassinKilled = 0;
    int32_t AssassinBadgesPerAssassinKilledSeason2 = 0;

    Table<EnemyConfiguration> Enemies;
    Table<StatusEffectConfiguration> StatusEffects;
    std::vector<std::shared_ptr<StatusEffectsSet>> OverridableStatusEffects;
    Table<BlessingConfiguration> Blessings;
    Table<CharacterSpecialPropertyConfiguration> SpecialProperties;
    Table<PassiveSkillConfiguration> PassiveSkills;
    Table<MinionConfiguration> Minions;
    Table<MinionEffectConfiguration> MinionEffects;
    Table<TalentSkillConfiguration> TalentSkills;
    Table<FamilyConfiguration> Families;
    Table<FamilyBonusConfiguration> FamilyBonuses;
    Table<WaveFormation> WaveFormations;
    Table<LevelPropertyConfiguration> LevelProperties;
    Table<morvik::TeamRarityRequirements> TeamRarityRequirements;
    Table<morvik::TeamElementRequirements> TeamElementRequirements;

    // ---- the kinds of battle ----

    int32_t RewardExtraFoodMaximum = 0;
    int32_t RewardExtraIronMaximum = 0;
    int32_t RewardExtraRecruitsMaximum = 0;
    std::vector<std::string> Backgrounds;
    std::string TitanBackgroundId;
    std::string AllianceWarBackgroundId;
    std::string HexMapTitanBackgroundId;
    std::string HexMapHordeBackgroundId;
    std::string PvpEventBackgroundId;
    std::vector<SimpleCost> PvpRerollCosts;  // one for each level of the stronghold
    int32_t TitanBattleSecondsLimit = 0;
    int32_t PvpBattleSecondsLimit = 0;
    int32_t PvpTieBreakerStartTurns = 0;
    int32_t PvpTieBreakerDamageIncrementPerTurnPerMil = 0;
    bool PvpRetryEnabled = false;
    int32_t PvpMaxRetries = 0;
    int32_t AllianceWarRevengeAttackBaseTurns = 0;
    int32_t AllianceWarRevengeAttackTurnsDecreasedPerEnemyKilled = 0;
    bool LootTicketsEnabled = false;
    int32_t LootTicketUnlockXpLevel = 0;
    int32_t MaxBattleSecondsToRestorePvE = 0;
    int32_t MaxBattleSecondsToRestoreTitan = 0;

    IndexedDictionary<ElementType, std::string> DefaultWeaponIdsByElement;  // from Init() on

    // Links the tables and checks every id that they, the map and the quests name. After the map's Init().
    void Init(const LogicConfiguration& root);
    void Validate() const;
    void InitForTutorial();  // only links the enemies

    // ---- by id ----

    const HeroConfiguration& GetHeroConfig(const std::string& heroId) const;
    const WeaponConfiguration& GetWeaponConfig(const std::string& weaponId) const;
    bool IsHero(const std::string& heroId) const { return Heroes.ContainsKey(heroId); }
    ElementType GetHeroElement(const HeroDefinition& hero) const { return GetHeroConfig(hero.Id).Element; }
    bool IsCostume(const std::string& costumeId) const { return _costumes.ContainsKey(costumeId); }
    const HeroConfiguration* GetCostumeConfig(const std::string& costumeId) const;  // null for what is no costume
    static std::string DefaultWeaponIdOf(ElementType element);                      // "red_default"
    WeaponDefinition GetDefaultWeaponDefinition(ElementType element) const;
    const CharacterSpecialConfiguration& MindlessAttackSpecial() const;
    const WaveFormation& PvpFormation() const;
    WaveFormation TitanFormation() const;

    // ---- power and mana speed ----

    int32_t GetHeroPower(int32_t health, int32_t attack, int32_t defense, int32_t specialLevel, int32_t rarity,
                         int32_t unlockedTalentNodesCount) const;
    int32_t GetHeroPower(const HeroDefinition& heroDefinition) const;
    int32_t GetWeaponPower(const CharacterStats& stats, const WeaponPassiveConfiguration* passive, int32_t rarity,
                           int32_t ascensionLevel) const;
    // The status effect counts when it is one that changes a weapon's stats.
    int32_t GetWeaponPower(const WeaponDefinition& weaponDefinition, const std::string& statusEffectId = {}) const;
    int32_t PowerWeaponPassivePerLevel(int32_t rarity, int32_t ascensionLevel) const;

    // A higher speed needs fewer points; 0 stays 0.
    int32_t ManaSpeedToManaPoints(int32_t manaSpeed) const;
    int32_t ManaPointsToManaSpeed(int32_t manaPoints) const;
    int32_t ManaPointsToManaSpeedBonus(int32_t manaPoints) const;

    int32_t GetWeaponBaseDamageMultiplierIncrementPerMil(int32_t matchCombo, int32_t blastCombo) const;

    // ---- the catalogue ----

    std::vector<const EnemyConfiguration*> GetEnemies(EnemyType enemyType, MapSeasons seasons) const;
    std::vector<std::string> GetTrainerHeroesByRarity(int32_t rarity) const;
    std::vector<std::string> GetTrainerWeaponsByRarity(int32_t rarity) const;
    // What a summon can give. Those with an origin only during their event; with an associated origin only those.
    IdsPerRarity GetPossibleHeroIdsPerRarity(ElementType element, bool excludeCostumes, const std::string& eventId,
                                             MapSeasons associatedSeason,
                                             SeasonAssociationFilter seasonAssociationFilter, bool excludeTrainers,
                                             const std::string& associatedOrigin) const;
    IdsPerRarity GetPossibleWeaponIdsPerRarity(ElementType element, bool skipDefaultWeapons, bool skipTrainerWeapons,
                                               const std::string& eventId, const std::string& associatedOrigin) const;
    std::vector<std::string> GetEventAssociatedHeroes(const std::string& eventId) const;
    std::vector<std::string> GetEventAssociatedWeapons(const std::string& eventId) const;
    std::vector<const HeroConfiguration*> GetHeroesPerElement(ElementType element) const;
    Table<HeroConfiguration> GetCurrentHeroes(
        int64_t time, const std::function<bool(const HeroConfiguration&)>& predicate = {}) const;
    // Of a hero, or of the hero of a costume.
    std::vector<std::string> GetAvailableCostumeIds(const std::string& heroId, int64_t time) const;
    std::vector<std::string> GetOtherCostumeIds(const std::string& costumeId, int64_t time) const;

private:
    void InitHeroes();
    void InitDefaultWeapons();
    void ValidateSpecials() const;
    void ValidateMap() const;
    void ValidateLevel(const LevelConfiguration& level) const;
    void ValidateQuests() const;
    int32_t PowerOfPoints(int32_t health, int32_t attack, int32_t defense) const;

    Table<HeroConfiguration> _costumes;
    const LogicConfiguration* _root = nullptr;

    MODEL(BattleConfiguration)
};

}  // namespace morvik

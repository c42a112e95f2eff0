/*
 * Declares which battle members belong to the model, then links and checks them once they are
 * filled. Init() is the entry point: it keeps a pointer to the root configuration, indexes the
 * costumes, walks the specials, the map and the quests to look up ids they name, links the enemies
 * and indexes the default weapons. The lookups further down read the tables and those two indexes,
 * so GetCostumeConfig() and GetDefaultWeaponDefinition() depend on Init() having run. Validate()
 * is a separate pass over the heroes and their specials, which Init() does not call.
 */
#include "rules/battle/configuration/battle_configuration.h"

#include "core/support/string_utils.h"
#include "rules/battle/board/records/wave_formation.h"
#include "rules/battle/characters/blessings/blessing_configuration.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/battle/skills/character_special_property_configuration.h"
#include "rules/battle/skills/family_bonuses/family_bonus_configuration.h"
#include "rules/battle/skills/passives/passive_skill_configuration.h"
#include "rules/battle/skills/talents/talent_skill_configuration.h"
#include "rules/common/contradiction.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/heroes/heroes.h"

namespace morvik {

// Tables keyed by a string id carry MappedBy("id"); Backgrounds and OverridableStatusEffects are
// plain lists and do not. The costume index, DefaultWeaponIdsByElement and the root pointer are
// absent because Init() derives them from the rest.
MODEL_MEMBERS(BattleConfiguration) = {
    MEMBER(Heroes, MappedBy("id")),
    MEMBER(AlternativeForms, MappedBy("id")),
    MEMBER(CharacterSpecials, MappedBy("id")),
    MEMBER(Weapons, MappedBy("id")),
    MEMBER(DefaultWeaponId),
    MEMBER(DamageDivisorForWeaponsPerMil),
    MEMBER(WeaponBaseDamageMultiplierIncrementPerMatchComboPerMil),
    MEMBER(WeaponBaseDamageMultiplierIncrementPerBlastComboPerMil),
    MEMBER(WeakPointHitBaseDamageMultiplierIncrementPerMil),
    MEMBER(DamageAttackMultiplierPerMil),
    MEMBER(DamageDefenseMultiplierPerMil),
    MEMBER(SecondDamageAttackMultiplier),
    MEMBER(MinStatNerfMultiplierPerMil),
    MEMBER(StatNerfSlopePerMil),
    MEMBER(StatNerfCalculatedDisplacement),
    MEMBER(CriticalBaseDamageMultiplierIncrementPerMil),
    MEMBER(StrongElementBaseDamageMultiplierIncrementPerMil),
    MEMBER(WeakElementBaseDamageMultiplierDecrementPerMil),
    MEMBER(StrongElementSpecialDamageMultiplierIncrementPerMil),
    MEMBER(FinalVariableDamageMultiplierPerMil),
    MEMBER(MonstersSpecialStrengthMultiplierPerMil),
    MEMBER(DefaultManaPoints),
    MEMBER(DefaultManaSpeed),
    MEMBER(ManaPointsPerManaSpeed),
    MEMBER(ManaPerWeaponReachingEndOfTheField),
    MEMBER(ManaPerWeaponAttack),
    MEMBER(ManaPerWeaponMiss),
    MEMBER(EnemyManaPerTurn),
    MEMBER(PvpHeroManaPerTurn),
    MEMBER(PvpHeroTurnsToAttackPerMil),
    MEMBER(TitanManaPerTurn),
    MEMBER(TitanDefenseMultiplierPerLevelPerMil),
    MEMBER(TitanAttackMultiplierPerLevelPerMil),
    MEMBER(TitanDefenseMultiplierLevelCap),
    MEMBER(TitanAttackMultiplierLevelCap),
    MEMBER(EnemyManaPerWeaponHit),
    MEMBER(PvpHeroManaPerWeaponHit),
    MEMBER(ManaPerWeaponHitDecrementPerComboPerMil),
    MEMBER(MinManaPerWeaponHitMultiplierPerMil),
    MEMBER(TitanManaPerWeaponHit),
    MEMBER(PvpHeroNormalAttackMultiplierPerMil),
    MEMBER(PvpHeroSpecialAttackMultiplierPerMil),
    MEMBER(PvpHeroDefenseMultiplierPerMil),
    MEMBER(MinimumDamage),
    MEMBER(PowerHealthWeightPerMil),
    MEMBER(PowerAttackWeightPerMil),
    MEMBER(PowerDefenseWeightPerMil),
    MEMBER(PowerManaPerMil),
    MEMBER(PowerArmorBonusDamagePerMil),
    MEMBER(PowerDodgePerMil),
    MEMBER(PowerResistancePerMil),
    MEMBER(PowerCriticalChancePerMil),
    MEMBER(PowerCriticalDamagePerMil),
    MEMBER(PowerAccuracyPerMil),
    MEMBER(PowerArmorPiercingPerMil),
    MEMBER(BasePowerWeaponPassivePerRarityPerMil),
    MEMBER(PowerWeaponPassivePerLevelPerRarityPerMil),
    MEMBER(HeroPowerSpecialBonusPerLevel),
    MEMBER(HeroPowerBonusPerTalentNode),
    MEMBER(HeroPowerBonusPerRarity),
    MEMBER(ElementShieldReflectionMultiplierPerMil),
    MEMBER(MaxSummonedMinions),
    MEMBER(ElementalDamageMultiplierPerMil),
    MEMBER(AssassinBadgesPerAssassinKilled),
    MEMBER(AssassinBadgesPerAssassinKilledSeason2),
    MEMBER(Enemies, MappedBy("id")),
    MEMBER(StatusEffects, MappedBy("id")),
    MEMBER(OverridableStatusEffects),
    MEMBER(Blessings, MappedBy("id")),
    MEMBER(SpecialProperties, MappedBy("id")),
    MEMBER(PassiveSkills, MappedBy("id")),
    MEMBER(Minions, MappedBy("id")),
    MEMBER(MinionEffects, MappedBy("id")),
    MEMBER(TalentSkills, MappedBy("id")),
    MEMBER(Families, MappedBy("id")),
    MEMBER(FamilyBonuses, MappedBy("id")),
    MEMBER(WaveFormations, MappedBy("id")),
    MEMBER(LevelProperties, MappedBy("id")),
    MEMBER(TeamRarityRequirements, MappedBy("id")),
    MEMBER(TeamElementRequirements, MappedBy("id")),
    MEMBER(RewardExtraFoodMaximum),
    MEMBER(RewardExtraIronMaximum),
    MEMBER(RewardExtraRecruitsMaximum),
    MEMBER(Backgrounds),
    MEMBER(TitanBackgroundId),
    MEMBER(AllianceWarBackgroundId),
    MEMBER(HexMapTitanBackgroundId),
    MEMBER(HexMapHordeBackgroundId),
    MEMBER(PvpEventBackgroundId),
    MEMBER(PvpRerollCosts),
    MEMBER(TitanBattleSecondsLimit),
    MEMBER(PvpBattleSecondsLimit),
    MEMBER(PvpTieBreakerStartTurns),
    MEMBER(PvpTieBreakerDamageIncrementPerTurnPerMil),
    MEMBER(PvpRetryEnabled),
    MEMBER(PvpMaxRetries),
    MEMBER(AllianceWarRevengeAttackBaseTurns),
    MEMBER(AllianceWarRevengeAttackTurnsDecreasedPerEnemyKilled),
    MEMBER(LootTicketsEnabled),
    MEMBER(LootTicketUnlockXpLevel),
    MEMBER(MaxBattleSecondsToRestorePvE),
    MEMBER(MaxBattleSecondsToRestoreTitan),
};

// GetPossibleWeaponIdsPerRarity() compares whole ids with this list, whatever its skip flags are.
// The ids ending in "_common_default" are exempt from its test for default weapons, so this list
// is what keeps them out.
const std::vector<std::string> BattleConfiguration::DeprecatedWeapons = {
    "red_common_default",    "blue_common_default",   "green_common_default",
    "purple_common_default", "trainer_weapon_common", "trainer_weapon_uncommon",
    "trainer_weapon_rare",   "trainer_weapon_epic",   "trainer_weapon_legendary",
};

void BattleConfiguration::Init(const LogicConfiguration& root) {
    // Comes first because ValidateMap() and ValidateQuests() read through it, as does the power of
    // a hero or weapon definition later. Only the address is kept, so the root must outlive this
    // object.
    _root = &root;
    InitHeroes();
    ValidateSpecials();
    ValidateMap();
    ValidateQuests();
    InitForTutorial();
    for (const std::string& id :
         {TitanBackgroundId, AllianceWarBackgroundId, HexMapTitanBackgroundId, HexMapHordeBackgroundId}) {
        GLH::AssertExists(id, Backgrounds);
    }
    InitDefaultWeapons();
    const int32_t strongholdLevels = root.Base->TrueStrongholdMaxLevel();
    // The match is exact in both directions: with 3 stronghold levels, 3 costs pass while 2 or 4
    // fail. std::ssize is signed, so the comparison with int32_t mixes no signedness.
    Require(std::ssize(PvpRerollCosts) == strongholdLevels, PvpRerollCosts,
            "there is one for each level of the stronghold, so this needs " + std::to_string(strongholdLevels));
}

// Builds the costume index from Heroes. Clearing first keeps entries of an earlier Init() from
// lingering. The index shares its objects with Heroes and takes over the order of that table.
void BattleConfiguration::InitHeroes() {
    _costumes.Clear();
    for (const auto& [id, hero] : Heroes) {
        // Validate() later fetches the special of each hero without a check of its own and relies
        // on this one.
        GLH::AssertExists(hero->SpecialId, CharacterSpecials);
        if (hero->IsCostume()) _costumes.Add(id, hero);
    }
}

void BattleConfiguration::ValidateSpecials() const {
    for (const auto& special : CharacterSpecials.Values()) {
        // A special may have no status effects, so this has to be asked before StatusEffects is
        // dereferenced below.
        if (!special->HasStatusEffect()) continue;
        for (const StatusEffectDefinition& effect : *special->StatusEffects)
            GLH::AssertExists(effect.Id, StatusEffects);
    }
}

// Checks the province rewards against the hero and weapon tables, then hands each level to
// ValidateLevel(). It needs the root pointer and a map whose AllProvinces and AllLevels are
// already filled.
void BattleConfiguration::ValidateMap() const {
    for (const auto& province : _root->Map->AllProvinces.Values()) {
        for (const auto& reward : province->RewardHeroes) GLH::AssertExists(reward.Id, Heroes);
        for (const auto& reward : province->RewardWeapons) GLH::AssertExists(reward.Id, Weapons);
    }
    for (const auto& level : _root->Map->AllLevels.Values()) ValidateLevel(*level);
}

void BattleConfiguration::ValidateLevel(const LevelConfiguration& level) const {
    GLH::AssertAllExist(level.CommonEnemyIds, Enemies);
    GLH::AssertAllExist(level.CommonFormationIds, WaveFormations);
    GLH::AssertExists(level.BattlegroundId, Backgrounds);
    // Needed beside the next check: a level with 0 waves and no predetermined ones would pass that
    // one, as 0 >= 0.
    GLH::Assert(level.NumberOfWaves >= 1);
    // Predetermined waves may cover a part of the level but not exceed it: with NumberOfWaves 3,
    // lists of 0 to 3 waves pass and a list of 4 fails.
    GLH::Assert(level.NumberOfWaves >= std::ssize(level.PredeterminedWaves));
    for (const WaveConfiguration& wave : level.PredeterminedWaves) {
        GLH::AssertExists(wave.WaveFormationId, WaveFormations);
        for (const auto& enemy : wave.EnemyDefinitions) GLH::AssertExists(enemy->Id, Enemies);
    }
}

// A quest carries its own level by value in the quest line, apart from the map's AllLevels, so its
// background is looked up here.
void BattleConfiguration::ValidateQuests() const {
    for (const auto& line : _root->Quests->QuestLines.Values()) {
        for (const QuestConfiguration& quest : line->Quests) GLH::AssertExists(quest.Level.BattlegroundId, Backgrounds);
    }
}

// Hands this configuration to each enemy so that it can link itself. It does not touch the root
// pointer, so it can run without a LogicConfiguration, but afterwards the costume and default
// weapon indexes are still unfilled.
void BattleConfiguration::InitForTutorial() {
    for (const auto& enemy : Enemies.Values()) enemy->Init(*this);
}

// A weapon is the default of its element when its id equals the one built from that element:
// "red_default" on a red weapon matches, "red_common_default" does not. As ids are unique in
// Weapons, an element gets at most one entry; an element without such a weapon gets none.
void BattleConfiguration::InitDefaultWeapons() {
    DefaultWeaponIdsByElement.Clear();
    for (const auto& [id, weapon] : Weapons) {
        if (id == DefaultWeaponIdOf(weapon->Element)) DefaultWeaponIdsByElement.Add(weapon->Element, id);
    }
}

// Requires that a special with a strong attack against one element belongs to a hero whose own
// element is strong against it. Run it after Init(), which has made sure that each SpecialId
// resolves.
void BattleConfiguration::Validate() const {
    for (const auto& [id, hero] : Heroes) {
        const ElementType target = CharacterSpecials.Item(hero->SpecialId)->StrongAttackElement;
        // None and All name no single element to compare with, so such specials fit a hero of any
        // element.
        if (target == ElementType::None || target == ElementType::All) continue;
        Require(ElementTypeHelper::IsStrongAgainst(hero->Element, target), *hero,
                "Hero special strong attack missmatch:" + id + "/" + hero->SpecialId);
    }
}

// The reference points at the object held by the table, so it is good only while that entry stays
// in Heroes.
const HeroConfiguration& BattleConfiguration::GetHeroConfig(const std::string& heroId) const {
    return *GLH::Resolve(heroId, Heroes);
}

const WeaponConfiguration& BattleConfiguration::GetWeaponConfig(const std::string& weaponId) const {
    return *GLH::Resolve(weaponId, Weapons);
}

// Searches the costume index and not Heroes, so an ordinary hero's id gives null just as an
// unknown id does, and before Init() so does a costume's id. The table keeps ownership; callers
// must not delete the result.
const HeroConfiguration* BattleConfiguration::GetCostumeConfig(const std::string& costumeId) const {
    return GLH::Lookup(_costumes, costumeId).get();
}

// InitDefaultWeapons() compares this with weapon ids exactly, so the lower case matters: the ids
// in Weapons must be written the same way.
std::string BattleConfiguration::DefaultWeaponIdOf(ElementType element) {
    return StringUtils::ToLowerInvariant(NameOf(element)) + DefaultWeaponSuffix;
}

// Reads the index built by InitDefaultWeapons(), so the element needs a weapon whose id follows
// the "_default" pattern.
WeaponDefinition BattleConfiguration::GetDefaultWeaponDefinition(ElementType element) const {
    return {DefaultWeaponIdsByElement.Item(element), 1, 1};
}

// The id is fixed in code, so the configuration has to keep a special under exactly this name. The
// same holds for "pvp" in PvpFormation().
const CharacterSpecialConfiguration& BattleConfiguration::MindlessAttackSpecial() const {
    return *CharacterSpecials.Item("mindless_attack");
}

const WaveFormation& BattleConfiguration::PvpFormation() const { return *WaveFormations.Item("pvp"); }

// Built in code and returned by value, since it does not come from WaveFormations. It has a single
// slot, for the enemy at index 0; a left position of 1000 per mil is one whole, and the bottom is
// 0.
WaveFormation BattleConfiguration::TitanFormation() const {
    return {"titan", {{.EnemyIndex = 0, .SizeInColumns = 5, .LeftPositionPerMil = 1000, .BottomPositionPerMil = 0}}};
}

}  // namespace morvik

/*
 * Holds, as constant tables, what single members of the rules have to satisfy: from which table an
 * id must come, how large a number or how long a list may be, and which entries have to exist.
 * Apart from one small function there is no logic here; the tables are text and numbers to be
 * split and matched by their reader. Many lists are one string written over several source lines,
 * which the compiler joins, so a piece that is continued ends with a space; without it two names
 * would run together. What takes a comparison of several entries is left to functions such as
 * CheckLevels().
 */
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string_view>
#include <utility>

#include "rules/battle/board/records/element_type.h"
#include "rules/common/entity.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/paid/piggy_bank_configuration.h"

// What RefuseContradictions() asks of single members. A new one that names another entry, or that must not be 0 or
// empty, has its line here.
//
// A member is named by its key; where that means several things, behind the member or the class around it.

namespace morvik::Demanded {

// Texts, and the keys of tables, that are ids out of one of these places. With a "?" an empty one means none. Behind a
// place may stand a kind: "shop.products:Avatar" are those whose class begins with that word.
struct References {
    // Dotted paths from the root of the rules, separated by spaces. Several stand here where one
    // member may point into more than one table, as a required province may belong to either
    // season and either mode.
    const char* Places;
    // Keys separated by spaces, each with an optional class or outer key before a dot and an
    // optional "?" at its end. So `EnemyDefinition.id` means the `id` of that class and no other
    // `id`. A key can stand here in both forms: `rarityRequirementsId?` may be empty, while the
    // same key in a PvpEventDefinition has no "?" and must name an entry.
    const char* Members;
};
// Shared by the references below and by the subject of KillQuestPveEnemy, so both accept the same
// ids. CheckLevels() and LinesOf() walk the same three tables; a fourth would have to be added in
// all of these places.
constexpr const char* QuestLines = "quests.questLines quests.classQuestLines quests.legendsQuestLines";
constexpr References AllReferences[] = {
    {"battle.heroes", "parentHeroId? featuredHero scheduledHeroes costumeId rewardHeroes.id"},
    {"battle.weapons", "defaultWeaponId weaponId? featuredWeapon scheduledWeapons rewardWeapons.id"},
    {"battle.enemies", "EnemyDefinition.id commonEnemyIds titanEnemyIds"},
    {"battle.characterSpecials", "specialId specialIds specialActionIds familySpecialId?"},
    {"battle.specialProperties", "propertyIds"},
    {"battle.statusEffects",
     "StatusEffectDefinition.id statusEffects statusEffectIds passiveSet ghostEffectId? statusEffectId "
     "enemyStatusEffectId? weaponStatsBoostStatusEffectId masterworkWeaponStatsBoostStatusEffectId "
     "weaponStatsCooldownStatusEffectId"},
    {"battle.minions", "minionId minionIds minionIdForSummon? summonedMinionId summonedMinionPerDodgedSpecial"},
    {"battle.minionEffects", "MinionEffectDefinition.id"},
    {"battle.passiveSkills", "passiveSkills"},
    {"battle.alternativeForms", "alternativeFormId alternativeFormIdAfterDeath"},
    {"battle.families", "families family? familyId resistedFamilyId?"},
    {"battle.familyBonuses", "bonusSet"},
    {"battle.talentSkills", "talentSkillId"},
    {"battle.blessings", "blessingIds"},
    {"battle.levelProperties", "levelPropertyIds specialRuleId"},
    {"battle.waveFormations", "waveFormationId commonFormationIds"},
    {"battle.backgrounds",
     "battlegroundId battleBackgroundId customBackgroundId? titanBackgroundId allianceWarBackgroundId "
     "pvpEventBackgroundId hexMapTitanBackgroundId hexMapHordeBackgroundId"},
    {"battle.teamRarityRequirements", "rarityRequirementsId? PvpEventDefinition.rarityRequirementsId"},
    {"battle.teamElementRequirements", "elementRequirementsId? PvpEventDefinition.elementRequirementsId"},
    {"heroClass.classGroups", "heroClassGroupRequirementsId?"},
    {"heroClass.talentBonusProperties", "nodeTypeToTalentBonusId"},
    {"costumes.costumeBonusesPerRarity", "costumeBonusesId?"},
    {"costumes.maxLevelCostumeBonuses", "maxLevelCostumeBonusesId?"},
    {"inventory.items",
     "itemId itemToCount rewardItem increasedProbabilityItems.id lotteryTokenReward? "
     "currentLootMapSeasonCoinId commonBagItemId rareBagItemId epicBagItemId BattleItemProductDefinition.id"},
    {"profile.avatars", "avatarReward? scheduledAvatars AvatarProductDefinition.id"},
    {"profile.avatarPins", "AvatarPinProductDefinition.id"},
    {"profile.avatarBackgrounds", "AvatarBackgroundProductDefinition.id"},
    {"shop.products", "productId bundleId eventBundle"},
    {"shop.products:Avatar", "ShopProductId.id"},
    {"shop.products:Gold", "firstTimeOverrideTarget"},
    {"shop.products:Lottery",
     "singleProductId epicHeroSummonId epicWeaponSummonId dailySummonId costumeSummonId "
     "scheduledLotteryEntries.productId featuredRotation.productId"},
    {"shop.products:Offer", "ProductIdWithAmount.id dailyGoldRotation.productId"},
    {"shop.products:SeasonPass", "seasonPassEntries.productId"},
    {"shop.products:Vip", "VipBoostOfferEntry.offerId"},
    {"shop.offers", "ScheduledOfferEntry.id ForcedOfferEntry.id tournamentOfferId"},
    {"shop.customOfferContents",
     "customContent customContents allianceGiftCustomContentId userSelectableContentId commonBagContentsId "
     "rareBagLootContentsIds epicBagLootContentsIds bonusBagLootContentsId"},
    {"shop.lootChests", "progressChests treasureChestLootIdByDifficulty"},
    {"shop.lottery.bonusChests", "bonusChest"},
    {QuestLines, "questLineId requiredQuestLine? questLine"},
    {"missions.challengeSeasonMissionTracks", "ChallengeSeasonFixedMissionsConfiguration.missions"},
    {"challengeSeasons.uniqueChallengeSeasons", "challengeSeasonId"},
    {"challengeSeasons.challengeSeasonPaths", "ChallengeSeasonDefinition.path"},
    {"challengeSeasons.challengeSeasonFixedMissions", "fixedMissions"},
    {"raids.raidTiers", "raidSeasonResetTier minimumTopTier"},
    {"raids.raidSeasonRankingRewards", "rewardsIndex"},
    {"map.provincesSeason1", "levelsSeason1.provinceId"},
    {"map.provincesSeason1HardMode", "levelsSeason1HardMode.provinceId"},
    {"map.provincesSeason2", "levelsSeason2.provinceId"},
    {"map.provincesSeason2HardMode", "levelsSeason2HardMode.provinceId"},
    {"map.provincesSeason1 map.provincesSeason1HardMode map.provincesSeason2 map.provincesSeason2HardMode",
     "lootProvince requiredProvince? provinceUnlockedToTrigger scheduledUnlocksEntries.provinces "
     "weaponsUnlockAtProvince? heroSpecialLevelUpUnlockAtProvince? season2ButtonVisibleAt? "
     "season2UnlockAtProvince? season2FirstHiddenProvince? season2VisibilityStages hardModeButtonVisibleAt? "
     "hardModeUnlockAtProvince? season2HardModeUnlockAtProvince?"},
    {"events.eventIds events.uniqueEvents events.recurringEventEntries events.legendsEventId",
     "eventOrigin? associatedEvent"},
};

// Where the id of an entry of a reward, a cost or a content list stands; the other types have none.
constexpr std::pair<EntityType, const char*> EntityPlaces[] = {
    {EntityType::Item, "inventory.items"},
    {EntityType::Hero, "battle.heroes"},
    {EntityType::Weapon, "battle.weapons"},
    {EntityType::Avatar, "profile.avatars"},
    {EntityType::AvatarBackground, "profile.avatarBackgrounds"},
    {EntityType::AvatarPin, "profile.avatarPins"},
    {EntityType::VipPass, "shop.products:Vip"},
    {EntityType::VipBoost, "shop.products:Vip"},
    {EntityType::SeasonPass, "shop.products:SeasonPass"},
};

// By the key under which the entry stands.
inline bool IsGivenBy(std::string_view list, EntityType type) {
    using enum EntityType;
    // The entry carries a type of its own besides the key, and the two have to agree: a Weapon
    // under "heroRewards" is refused.
    if (list == "heroRewards") return type == Hero;
    if (list == "weaponRewards") return type == Weapon;
    // A prefix is compared here, not the whole key, so longer keys that begin with "itemRewards"
    // follow the same rule. Heroes and gold pass as well as items, but a Weapon does not.
    if (list.starts_with("itemRewards")) return type == Item || type == Hero || type == Gold;
    // Has to come before the last line, which would let a ValorChest pass under any key. The two
    // keys are not reserved for chests: a Gold entry under "freeReward" goes on to the last line
    // and is accepted.
    if (type == ValorChest) return list == "freeReward" || list == "premiumReward";
    // Reached by the keys without a rule of their own. They take whatever type there is except
    // these two, so an entry whose type was left at None is refused here.
    return type != None && type != HeroWithCostume;
}

// What the subject of a mission's goal names.
constexpr std::pair<MissionGoal, const char*> SubjectPlaces[] = {
    {MissionGoal::KillSpecificPveEnemy, "battle.enemies"},
    {MissionGoal::KillQuestPveEnemy, QuestLines},
    {MissionGoal::WinPveBattlesWithStageProperty, "battle.levelProperties"},
    {MissionGoal::CraftBattleItems, "inventory.items"},
    {MissionGoal::UseBattleItems, "inventory.items"},
    {MissionGoal::WinPvpBattles, "raids.raidTiers"},
    {MissionGoal::WinConsecutivePvpBattles, "raids.raidTiers"},
};
// For these goals the subject is the name of an enum value, not an id, so no goal stands both here
// and in SubjectPlaces. The second half of a pair is a function that returns the table of names,
// not the table itself: its address is known at compile time, as a constexpr array needs, and the
// names are fetched when it is called.
constexpr std::pair<MissionGoal, const EnumTable& (*)()> SubjectNames[] = {
    {MissionGoal::ConstructBuildings, TypeInfoOf<BuildingType>::Value.Names},
    {MissionGoal::UpgradeBuilding, TypeInfoOf<BuildingType>::Value.Names},
    {MissionGoal::CollectResource, TypeInfoOf<ResourceType>::Value.Names},
    {MissionGoal::AccumulateResource, TypeInfoOf<ResourceType>::Value.Names},
    {MissionGoal::SpendResource, TypeInfoOf<ResourceType>::Value.Names},
    {MissionGoal::CollectResourceFromBattles, TypeInfoOf<EntityType>::Value.Names},
    {MissionGoal::CollectResourceFromPveBattles, TypeInfoOf<EntityType>::Value.Names},
    {MissionGoal::CollectResourceFromPvpBattles, TypeInfoOf<EntityType>::Value.Names},
    {MissionGoal::LevelUpXHeroes, TypeInfoOf<ElementType>::Value.Names},
    {MissionGoal::LevelUpXWeapons, TypeInfoOf<ElementType>::Value.Names},
    {MissionGoal::KillPveEnemies, TypeInfoOf<ElementType>::Value.Names},
    {MissionGoal::KillEnemies, TypeInfoOf<ElementType>::Value.Names},
    {MissionGoal::KillPvpEnemies, TypeInfoOf<ElementType>::Value.Names},
    {MissionGoal::KillPvpEnemiesInWar, TypeInfoOf<ElementType>::Value.Names},
    {MissionGoal::KillEnemiesOfType, TypeInfoOf<EnemyType>::Value.Names},
};
// The subject of these is a number, which is why they stand in neither of the two tables above.
// The goals of the next list do stand in one of them, because they may have a subject as well as
// go without.
constexpr std::array GoalsWithNumber = {MissionGoal::AscendXHeroes, MissionGoal::AscendXWeapons,
                                        MissionGoal::KillTitansOfStars};
// Without a subject these count everything.
constexpr std::array GoalsForAll = {MissionGoal::ConstructBuildings,       MissionGoal::CraftBattleItems,
                                    MissionGoal::UseBattleItems,           MissionGoal::WinPvpBattles,
                                    MissionGoal::WinConsecutivePvpBattles, MissionGoal::KillPvpEnemies,
                                    MissionGoal::KillPvpEnemiesInWar};

// The largest 64-bit number: neither a value of 32 or 64 bits nor the length of a list can exceed
// it, so a row with it has only a lower bound.
constexpr int64_t NoLimit = std::numeric_limits<int64_t>::max();
// Both ends belong to the range. The same type serves for the value of a number and for the length
// of a list: {1, 5} lets a rarity be 1 or 5, and {5, 5} asks for exactly five weights.
struct Range {
    // Narrower than the upper end, since no row needs a large lower bound. A constant that does
    // not fit is refused by the compiler, because the rows are written in braces.
    int32_t Least;
    // Wide enough for NoLimit. The sizes of the loot tables are unsigned, and the braces accept
    // them here only because they are constants whose value fits.
    int64_t Most;
    // Written like the members of References, but without "?", since a number or a length has no
    // empty form that means none.
    const char* Members;
};
// A lower end of 1 refuses 0 as well as negative numbers: a `battleDays` of 0 fails, 1 passes. The
// guaranteed rarity of a first spender starts at 0, unlike the rarity of a hero or a weapon. Ends
// that belong to another class, such as MaxBags, are taken from there, so that a change in that
// class also changes what is accepted here.
constexpr Range Ranges[] = {
    {1, NoLimit,
     "productionIntervalSeconds hexMapWidth initialIronStorageCapacity "
     "initialRecruitStorageCapacity buildingUpdateCurrentStrongholdLevelLimit numberOfWaves battleDays "
     "battleDayDuration craftingTime trainingTime WantedMissionConfiguration.lootTier recurringContentsTimeout "
     "cycleWeeks WarBundleConfiguration.timeout RotationElement.duration DailyGoldRotationElement.duration "
     "AvatarsRotationConfiguration.duration ascensionLevelToUnlock goalAmount maxSummonedMinions"},
    // The first ascension takes so much food.
    {HeroAscensionRecipe::TutorialFoodCost, NoLimit, "initialFoodStorageCapacity"},
    {1, 5, "HeroConfiguration.rarity WeaponConfiguration.rarity firstVisitElements"},
    {0, 5, "firstSpenderGuaranteedHeroRarity"},
    {1, PiggyBankConfiguration::MaxBags, "stashSize"},
    // Their steps are counted one by one.
    {0, 100, "EnemyDefinition.ascensionLevel EnemyDefinition.weaponAscensionLevel"},
};
// How many there are in a list.
constexpr Range Counts[] = {
    {1, NoLimit,
     "quests milestones xpLevels parameters startCellIds titanEnemyIds hordeLevelIds recipes deposits "
     "wantedMissionLootTiers titanLootTiers rareTitanLootTiers warLootTiers warChestLootTiers "
     "talentTree warRules PvpEventsConfiguration.rewards AvatarsRotationConfiguration.rotation rareBagLootContentsIds "
     "epicBagLootContentsIds customOfferContents.contents renameCosts classGameSecondsToCollectPerLevel "
     "classGameCardsPerRewardAmountPerLevel scheduledUnlocksEntries buffs bonusLevels"},
    // One for each difficulty.
    {3, NoLimit,
     "scoreMultiplierPerMilByDifficulty titanLevelByDifficulty treasureChestLootIdByDifficulty "
     "rankRewardsByDifficulty"},
    // One for each rarity.
    {5, NoLimit,
     "levelUpParametersPerRarity trainerLevelUpXpPerRarity costumeItemSacrificeXpPerRarity costumeBonuses "
     "unlockCostPerRarity unlockEmblemsCostPerRarity heroPowerBonusPerRarity basePowerWeaponPassivePerRarityPerMil "
     "powerWeaponPassivePerLevelPerRarityPerMil heroGoldValues weaponGoldValues craftWeaponGoldValues"},
    // Weights are as many as what is drawn by them: rarities, rarities and nothing, or the amounts of a table.
    {5, 5,
     "heroRarityWeights weaponRarityWeights associatedHeroRarityWeights associatedWeaponRarityWeights "
     "featuredHeroRarityWeights featuredWeaponRarityWeights associatedCostumeRarityWeights recipes.rarityWeights "
     "craftingRarityWeights ascensionRarityWeights trainerDisassemblyPartsPerRarity"},
    {6, 6,
     "weaponPartRarityWeights specialLevelUpWeights disassemblyRarityWeights "
     "SummonChestDefinition.craftingRarityWeights"},
    {1, LootConfiguration::MapSeasonCoinsValues.size(), "mapSeasonCoinsWeights"},
    {1, LootConfiguration::HeroClassEmblemsValues.size(), "heroEmblemsWeights"},
};

// What the game itself asks for by name.
struct Named {
    // A dotted path as in References, but a single one in each row.
    const char* Place;
    // Ids separated by spaces, which have to be keys of that table. The same id may be asked for
    // in several tables, as "default" is, and each of them needs its own.
    const char* Ids;
};
// Code fetches such entries by a literal id, so renaming or removing one in the rules breaks the
// place that asks for it, although no reference in the rules points to it. CheckFirstBuildings(),
// for example, takes the slots "area2_a1" and "area1_a3" without testing whether they exist. When
// code starts to use another literal id, it belongs here too.
constexpr Named NamedByTheGame[] = {
    {"base.slots", "stronghold watchtower area1_a3 area1_b1 area1_b2 area2_a1 area2_b1"},
    {"battle.characterSpecials", "mindless_attack"},
    {"battle.statusEffects", "war_boost"},
    {"battle.waveFormations", "pvp"},
    {"costumes.costumeBonusesPerRarity", "default"},
    {"battle.heroes",
     "retired_soldier assault_pistol tracksuit_assassin mi6_agent futuristic_agent combat_specialist drone_operator "
     "communications_operator shotgun_guy recon_guerrilla beret_lady bahama_agent allops_muscled_cyborg "
     "allops_medical_robot allops_jetpack_scout"},
    {"battle.weapons",
     "red_default green_default blue_default yellow_default purple_default smg_hk5_worn assault_rifle_ak pistol_pp "
     "yellow_common_default revolver_bully"},
    {"map.provincesSeason1", "province_1 province_2 province_3"},
    {"shop.products", "hero_cap_increase weapon_cap_increase"},
    {"inventory.items",
     "emblem_assault emblem_warfighter emblem_demolitions emblem_medic emblem_recon emblem_engineer emblem_support "
     "emblem_sharpshooter emblem_spy emblem_sentry hero_military_boots battle_bandage battle_hand_grenade "
     "lottery_basic lottery_elite_hero lottery_elite_weapon lottery_special_epic_hero lottery_special_epic_weapon "
     "lottery_special_legendary_hero lottery_special_legendary_weapon lottery_zombie_badge lottery_assassin_badge "
     "lottery_event_badge lottery_mercenary_badge lottery_masterwork_badge lottery_allops_badge "
     "lottery_zombie_event_badge lottery_season_2_badge lottery_legends_badge lottery_monsterisland_badge "
     "lottery_music_badge lottery_costume_key refill_food_tiny refill_food_small refill_food_medium "
     "refill_food_large refill_food_giant refill_iron_tiny refill_iron_small refill_iron_medium refill_iron_large "
     "refill_iron_giant refill_energy_pve_full refill_energy_pvp_full refill_energy_alliance_full misc_loot_ticket "
     "misc_talents_reset special_levelup_skillbook_common special_levelup_skillbook_uncommon "
     "special_levelup_skillbook_rare special_levelup_skillbook_epic special_levelup_skillbook_legendary"},
    // Among these a new player chooses.
    {"profile.avatars",
     "profile_icon_character_1 profile_icon_character_2 profile_icon_character_3 profile_icon_character_4 "
     "profile_icon_character_5 profile_icon_character_6"},
    {"profile.avatarBackgrounds", "default red green blue yellow purple"},
    {"profile.avatarPins", "default"},
};

// Numbers that may be below 0. Outside battles there are no others; in battles many modifiers are.
constexpr const char* SignedNumbers = "manaRestoredPerMil cellTypes";

// Weights that are always drawn by: one of them is above 0. None ever is below.
constexpr const char* DrawnWeights =
    "ProvinceConfiguration.heroRewardWeights ProvinceConfiguration.weaponRewardWeights specialLevelUpWeights "
    "recipes.rarityWeights ChestProductDefinition.weights ChestProductDefinition.rarityWeights "
    "SummonChestDefinition.weights SummonChestDefinition.rarityWeights mapSeasonCoinsWeights heroEmblemsWeights";

// Of two numbers with such names in one object the first is not above the second.
constexpr std::pair<std::string_view, std::string_view> Bounds[] = {
    {"min", "max"}, {"Min", "Max"}, {"Minimum", "Maximum"}, {"lowerBound", "upperBound"}, {"start", "end"},
};

}  // namespace morvik::Demanded

#include "rules/configuration/contradictions.h"

#include <array>
#include <limits>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "core/json/json_handler.h"
#include "core/support/parse_number.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/entity.h"
#include "rules/common/glh.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/client_config_and_id.h"
#include "rules/configuration/configured_values.h"
#include "rules/events/event_scoring.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/shop/loot/loot_configuration.h"

namespace morvik {

namespace {

// ---- what is asked of members ----
//
// A member is named by its key; where that means several things, behind the member or the class around it.

// Texts, and the keys of tables, that are ids out of one of these places. With a "?" an empty one means none. Behind a
// place may stand a kind: "shop.products:Avatar" are those whose class begins with that word.
struct References {
    const char* Places;
    const char* Members;
};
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
bool IsGivenBy(std::string_view list, EntityType type) {
    using enum EntityType;
    if (list == "heroRewards") return type == Hero;
    if (list == "weaponRewards") return type == Weapon;
    if (list.starts_with("itemRewards")) return type == Item || type == Hero || type == Gold;
    if (type == ValorChest) return list == "freeReward" || list == "premiumReward";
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
constexpr std::array GoalsWithNumber = {MissionGoal::AscendXHeroes, MissionGoal::AscendXWeapons,
                                        MissionGoal::KillTitansOfStars};
// Without a subject these count everything.
constexpr std::array GoalsForAll = {MissionGoal::ConstructBuildings,       MissionGoal::CraftBattleItems,
                                    MissionGoal::UseBattleItems,           MissionGoal::WinPvpBattles,
                                    MissionGoal::WinConsecutivePvpBattles, MissionGoal::KillPvpEnemies,
                                    MissionGoal::KillPvpEnemiesInWar};

constexpr int64_t NoLimit = std::numeric_limits<int64_t>::max();
struct Range {
    int32_t Least;
    int64_t Most;
    const char* Members;
};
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
    const char* Place;
    const char* Ids;
};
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

struct Demands {
    const char* Places = nullptr;
    bool MayBeEmpty = false;
    std::optional<int32_t> Least;
    int64_t Most = NoLimit;
    int64_t LeastCount = 0;
    int64_t MostCount = NoLimit;
    const ModelInfo::Member* UpperBound = nullptr;
    bool AreWeights = false;
    bool AreDrawn = false;
};

template <class Use>
void ForEachWord(std::string_view words, const Use& use) {
    while (!words.empty()) {
        const std::string_view word = words.substr(0, words.find(' '));
        words.remove_prefix(std::min(words.size(), word.size() + 1));
        use(word);
    }
}

using Ids = std::unordered_set<std::string_view>;

// The ids at "challengeSeasons.challengeSeasonPaths": the keys of a table, or what a list or a text holds.
class Directory {
public:
    explicit Directory(const LogicConfiguration& rules) : _rules(rules) {}

    ConfiguredValue Find(std::string_view place) const {
        place = place.substr(0, place.find(':'));
        const TypeInfo* type = &TypeInfoOf<LogicConfiguration>::Value;
        const void* value = &_rules;
        while (value && !place.empty()) {
            const std::string_view key = place.substr(0, place.find('.'));
            place.remove_prefix(std::min(place.size(), key.size() + 1));
            const ModelInfo::Member& member = Present(FindMember(type->Model(), key));
            type = member.Type;
            value = Held(type, ValueOf(member, value));
        }
        return {*type, value};
    }
    const Ids& At(const char* places) {
        const auto [found, isNew] = _ids.try_emplace(places);
        if (isNew) {
            ForEachWord(places, [&, &ids = found->second](std::string_view place) {
                const size_t end = place.find(':');
                AddIds(Find(place), end == place.npos ? "" : place.substr(end + 1), ids);
            });
        }
        return found->second;
    }

private:
    static void AddIds(const ConfiguredValue& holder, std::string_view kind, Ids& ids) {
        const TypeInfo* type = holder.Type;
        const void* const value = Held(type, holder.Address);
        if (!value) return;
        if (type->Kind == TypeKind::String) {
            ids.insert(As<std::string>(value));
        } else if (type->Kind == TypeKind::Object) {
            const ModelInfo::Member& id = Present(FindMember(ActualModel(*type, value), "id"));
            AddIds({*id.Type, ValueOf(id, value)}, kind, ids);
        } else {
            AnyElement(*type, value, [&](const void* element, size_t, const std::string* key) {
                if (!key) {
                    AddIds({*type->Item, element}, kind, ids);
                } else if (kind.empty() || IsOfKind(type->Item, element, kind)) {
                    ids.insert(*key);
                }
                return false;
            });
        }
    }
    static bool IsOfKind(const TypeInfo* type, const void* entry, std::string_view kind) {
        const void* const object = Held(type, entry);
        return ActualModel(*type, object).TypeName().starts_with(kind);
    }

    const LogicConfiguration& _rules;
    std::unordered_map<std::string_view, Ids> _ids;
};

class MemberChecks {
public:
    explicit MemberChecks(const LogicConfiguration& rules) : _directory(rules) {
        const auto note = [&](const char* members, const auto& set) {
            ForEachWord(members, [&](std::string_view member) {
                const bool mayBeEmpty = member.ends_with('?');
                if (mayBeEmpty) member.remove_suffix(1);
                Demands& demands = _demands[std::string(member)];
                set(demands);
                demands.MayBeEmpty |= mayBeEmpty;
            });
        };
        for (const auto& [places, members] : AllReferences) {
            note(members, [&](Demands& demands) { demands.Places = places; });
        }
        for (const auto& [least, most, members] : Ranges) {
            note(members, [&](Demands& demands) { demands.Least = least, demands.Most = most; });
        }
        for (const auto& [least, most, members] : Counts) {
            note(members, [&](Demands& demands) { demands.LeastCount = least, demands.MostCount = most; });
        }
        note(SignedNumbers, [](Demands& demands) { demands.Least = std::numeric_limits<int32_t>::min(); });
        note(DrawnWeights, [](Demands& demands) { demands.AreDrawn = true; });
    }

    void CheckNames() {
        for (const auto& [place, ids] : NamedByTheGame) {
            ForEachWord(ids, [&, &place = place](std::string_view id) {
                if (_directory.At(place).contains(id)) return;
                throw Contradiction(_directory.Find(place), "the game needs \"" + std::string(id) + "\" in " + place);
            });
        }
    }

    // `around` is the key under which the object stands, or its list.
    void CheckObject(const ModelInfo& model, const void* object, std::string_view around) {
        if (&model == &EntityIdWithAmount::Model()) CheckEntity(As<EntityIdWithAmount>(object), around);
        if (&model == &MissionDefinition::Model()) CheckMission(As<MissionDefinition>(object));
        if (&model == &LootConfiguration::Model()) {
            const auto& loot = As<LootConfiguration>(object);
            return CheckEntry(loot, [&] { loot.Validate(); });
        }
        if (model.IsA(RankRewards::Model())) As<RankRewards>(object).Validate();
        const std::vector<Demands>& demands = DemandsOf(model, around);
        for (size_t i = 0; i < demands.size(); i++) {
            const ModelInfo::Member& member = model.Members()[i];
            if (member.Tag) continue;
            Check(*member.Type, ValueOf(member, object), member.Key.Str(), demands[i]);
            if (demands[i].UpperBound) CheckBounds(member, *demands[i].UpperBound, object);
        }
    }

private:
    const std::vector<Demands>& DemandsOf(const ModelInfo& model, std::string_view around) {
        const auto [found, isNew] = _byClass.try_emplace({&model, around});
        if (!isNew) return found->second;
        for (const ModelInfo::Member& member : model.Members()) {
            const std::string key(member.Key.Str());
            Demands demands;
            for (const std::string& name : {std::string(around) + "." + key, model.TypeName() + "." + key, key}) {
                const auto known = _demands.find(name);
                if (known == _demands.end()) continue;
                demands = known->second;
                break;
            }
            demands.UpperBound = UpperBoundOf(model, member);
            demands.AreWeights = key.ends_with("Weights") || key == "weights";
            found->second.push_back(demands);
        }
        return found->second;
    }

    static bool IsNumber(const ModelInfo::Member& member) { return member.Type->Kind <= TypeKind::Int32; }
    static int64_t NumberOf(const ModelInfo::Member& member, const void* object) {
        const void* const value = ValueOf(member, object);
        return member.Type->Kind == TypeKind::Int64 ? As<int64_t>(value) : As<int32_t>(value);
    }
    static const ModelInfo::Member* UpperBoundOf(const ModelInfo& model, const ModelInfo::Member& lower) {
        for (const auto& [low, high] : Bounds) {
            std::string key(lower.Key.Str());
            const size_t at = key.find(low);
            if (at == key.npos || !IsNumber(lower)) continue;
            const ModelInfo::Member* const upper = FindMember(model, key.replace(at, low.size(), high));
            if (upper && IsNumber(*upper)) return upper;
        }
        return nullptr;
    }
    static void CheckBounds(const ModelInfo::Member& lower, const ModelInfo::Member& upper, const void* object) {
        const int64_t low = NumberOf(lower, object), high = NumberOf(upper, object);
        if (low <= high) return;
        throw Contradiction(
            {*lower.Type, ValueOf(lower, object)},
            std::to_string(low) + " is above " + std::string(upper.Key.Str()) + ", which is " + std::to_string(high));
    }

    static void CheckWeights(const std::vector<int32_t>& weights, bool areDrawn) {
        const auto isBelow = [](int32_t limit) { return [limit](int32_t weight) { return weight < limit; }; };
        if (std::ranges::any_of(weights, isBelow(0))) throw Contradiction(weights, "a weight is below 0");
        if (areDrawn && std::ranges::all_of(weights, isBelow(1))) throw Contradiction(weights, "no weight is above 0");
    }

    void Check(const TypeInfo& type, const void* value, std::string_view key, const Demands& demands) {
        switch (type.Kind) {
            case TypeKind::Int32: return CheckNumber(As<int32_t>(value), demands);
            case TypeKind::Int64: return CheckNumber(As<int64_t>(value), demands);
            case TypeKind::String: return CheckReference(As<std::string>(value), demands.MayBeEmpty, demands.Places);
            case TypeKind::Object: {
                const bool around = _isInBattles;
                _isInBattles |= &type.Model() == &BattleConfiguration::Model();
                CheckObject(ActualModel(type, value), value, key);
                _isInBattles = around;
                return;
            }
            case TypeKind::Optional:
            case TypeKind::Pointer: {
                const void* const target = TargetOf(type, value);
                const bool isNone = !target || (type.Item->Kind == TypeKind::String && As<std::string>(target).empty());
                return isNone ? void() : Check(*type.Item, target, key, demands);
            }
            case TypeKind::List:
            case TypeKind::Set:
            case TypeKind::Dictionary: return CheckElements(type, value, key, demands);
            default: return;
        }
    }

    void CheckElements(const TypeInfo& type, const void* value, std::string_view key, const Demands& demands) {
        const auto count = static_cast<int64_t>(type.Elements(value).Count);
        if (count < demands.LeastCount)
            throw Contradiction({type, value}, "this needs " + std::to_string(demands.LeastCount) + " or more");
        if (count > demands.MostCount)
            throw Contradiction({type, value}, "this takes " + std::to_string(demands.MostCount) + " or fewer");
        if (demands.AreWeights && type.Item->Kind == TypeKind::Int32)
            CheckWeights(As<std::vector<int32_t>>(value), demands.AreDrawn);
        AnyElement(type, value, [&](const void* element, size_t, const std::string* id) {
            if (id && type.Item->Kind != TypeKind::String) CheckReference(*id, false, demands.Places);
            Check(*type.Item, element, key, demands);
            return false;
        });
    }

    template <class Number>
    void CheckNumber(const Number& number, const Demands& demands) const {
        const int32_t least = demands.Least.value_or(_isInBattles ? std::numeric_limits<int32_t>::min() : 0);
        if (least <= number && number <= demands.Most) return;
        throw Contradiction(
            number, std::to_string(number) +
                        (number < least ? " is too small; it must be " + std::to_string(least) + " or more"
                                        : " is too large; it must be " + std::to_string(demands.Most) + " or less"));
    }

    void CheckReference(const std::string& id, bool mayBeEmpty, const char* places) {
        if (!places || (mayBeEmpty && id.empty()) || _directory.At(places).contains(id)) return;
        throw Contradiction(id, "there is no \"" + id + "\" in " + places);
    }

    void CheckEntity(const EntityIdWithAmount& entity, std::string_view list) {
        Require(IsGivenBy(list, entity.Type), entity.Type, std::string(list) + " gives no " + NameOf(entity.Type));
        for (const auto& [type, place] : EntityPlaces) {
            if (type != entity.Type) continue;
            if (!entity.Id) throw Contradiction(entity, NameOf(type) + " needs an id");
            CheckReference(*entity.Id, false, place);
        }
    }

    void CheckMission(const MissionDefinition& mission) {
        const std::string& subject = mission.GoalSubject;
        if (subject.empty() && GLH::ArrayContains(GoalsForAll, mission.Goal)) return;
        for (const auto& [goal, place] : SubjectPlaces) {
            if (goal == mission.Goal) CheckReference(subject, false, place);
        }
        for (const auto& [goal, names] : SubjectNames) {
            if (goal != mission.Goal || names().Parse(subject)) continue;
            throw Contradiction(subject, "there is no " + names().TypeName() + " \"" + subject + "\"");
        }
        if (GLH::ArrayContains(GoalsWithNumber, mission.Goal)) {
            CheckEntry(subject, [&] { RequireNumber<int32_t>(subject); });
        }
    }

    Directory _directory;
    bool _isInBattles = false;
    std::unordered_map<std::string, Demands> _demands;
    std::map<std::pair<const ModelInfo*, std::string_view>, std::vector<Demands>> _byClass;
};

// "Assertion failed: The daily gold needs a rotation (ShopValidation:129)" without what only programmers need.
std::string InPlainWords(std::string_view message) {
    constexpr std::string_view start = "Assertion failed: ";
    if (!message.starts_with(start)) return std::string(message);
    return std::string(message.substr(start.size(), message.rfind(" (") - start.size()));
}

}  // namespace

void RefuseContradictions(const ClientConfigAndId& configuration) {
    const std::shared_ptr<ClientConfig> whole = configuration.Assemble();
    LogicConfiguration& rules = whole->Logic;
    if (rules.IsDefault) return;  // it is not complete
    try {
        rules.InitLootTiers();
        MemberChecks checks(rules);
        checks.CheckNames();
        checks.CheckObject(LogicConfiguration::Model(), &rules, {});
        CheckLevels(rules);
        CheckCalendars(rules);
        CheckGrowth(rules);
        CheckIsland(rules);
        rules.Init();
        CheckShop(rules);
    } catch (const Contradiction& fault) {
        const WayToValue way(*whole, fault.Wrong);
        JsonException error(way.Shown + ": " + InPlainWords(fault.Message()));
        error.AddStep(way.Path);
        throw error;
    }
}

}  // namespace morvik

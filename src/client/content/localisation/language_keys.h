#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>

#include "client/content/localisation/language.h"
#include "core/support/string_utils.h"

namespace morvik {

class BattleConfiguration;
class BlessingInstance;
class CharacterInstance;
class MissionDefinition;
class PassiveSkillInstance;
class PvpEventScheduleConfig;
class PvpEventState;
class RefillItemConfiguration;
class StatusEffectConfiguration;
class WeaponPassiveConfiguration;
enum class AllianceInfoType : int32_t;
enum class AllianceRank : int32_t;
enum class AllianceType : int32_t;
enum class BuildingType : int32_t;
enum class ChatRoomType : int32_t;
enum class ElementType : int32_t;
enum class EntityType : int32_t;
enum class EventType : int32_t;
enum class HeroClassType : int32_t;
enum class HexMapEventType : int32_t;
enum class ItemType : int32_t;
enum class LevelPropertyType : int32_t;
enum class ProductType : int32_t;
enum class QuestLineDifficulty : int32_t;
enum class ResourceType : int32_t;
enum class TalentBonusType : int32_t;
enum class WarResultType : int32_t;
enum class WeaponPassiveType : int32_t;

// The keys of the game's things, spelled in one place. Some ask the table whether a more specific key exists.
namespace Language {

// Builders that take an enumeration by this are made where they are called, so that this header needs none of them.
template <class Given, class Wanted>
concept Is = std::same_as<Given, Wanted>;

// A text, or the name of an enumeration's value.
inline std::string Lower(const auto& value) { return StringUtils::ToLowerInvariant(TextForm(value)); }

// ---- items and other things ----

inline std::string GetItemNameKey(const std::string& id) { return "items.name." + id; }
inline std::string GetItemDescriptionKey(const std::string& id) { return "items.description." + id; }
std::string GetItemTypeKey(ItemType itemType, bool isFakeTradeItem, bool isResetEmblem, bool isEnergyRefill);
inline std::string GetResourceNameKey(Is<ResourceType> auto type) { return "resources.name." + Lower(type); }
inline std::string GetResourceDescriptionKey(Is<ResourceType> auto type) {
    return "resources.description." + Lower(type);
}
std::string GetGenericTypeOfRefillId(const RefillItemConfiguration& config);
inline std::string GetRarityName(int32_t rarity) { return "rarity.noncaps." + std::to_string(rarity); }
inline std::string GetTrainingRecipeNameKey(const std::string& id) { return "recipe.name." + id; }
inline std::string GetTrainingRecipeDescriptionKey(const std::string& id) { return "recipe.description." + id; }
inline std::string GetAvatarNameKey(const std::string& id) { return "avatars.avatar.name." + id; }
inline std::string GetAvatarBackgroundNameKey(const std::string& id) { return "avatars.background.name." + id; }
inline std::string GetAvatarPinNameKey(const std::string& id) { return "avatars.pin.name." + id; }
std::string GetAvatarElementTypeKey(ProductType type);  // empty, with a warning, for what is no part of an avatar
std::string GetAvatarElementTypeKey(EntityType type);

// ---- heroes, enemies, weapons and skills ----

std::string GetHeroNameKey(const std::string& id);
std::string GetHeroShortNameKey(const std::string& id);
std::string GetHeroFancyNameKey(const std::string& id);
std::string GetEnemyNameKey(const std::string& id);
std::string GetWeaponNameKey(const std::string& id);
std::string GetWeaponFancyNameKey(const std::string& id);
inline std::string GetSpecialNameKey(const std::string& id) { return "specials.name." + id; }
std::string GetManaSpeedKey(int32_t manaSpeed, bool shortKey = false);
inline std::string GetHeroClassKey(Is<HeroClassType> auto type) { return "hero.class." + Lower(type); }
inline std::string GetHeroClassLoreKey(Is<HeroClassType> auto type) { return "hero.class." + Lower(type) + ".lore"; }
inline std::string GetHeroClassTitleKey(Is<HeroClassType> auto type) { return "stats.title.heroclass." + Lower(type); }
inline std::string GetHeroTalentSkillNameKey(Is<HeroClassType> auto type) {
    return "hero.talentskill.name." + Lower(type);
}
std::string GetHeroTalentNameKey(TalentBonusType talent, HeroClassType heroClass);
std::string GetHeroTalentDescriptionKey(TalentBonusType talent, const std::string& talentSkillId);
inline std::string GetMinionNameKey(const std::string& id) { return "minions.name." + id; }
std::string GetBlessingDescriptionKey(const BlessingInstance& blessing);
std::string GetOverTimeBlessingDescriptionKey(const BlessingInstance& blessing);
std::string GetStatusEffectNameKey(const StatusEffectConfiguration& config);
std::string GetWeaponPassiveNameKey(const WeaponPassiveConfiguration& passive, const BattleConfiguration& battle);
std::string GetWeaponPassiveDescriptionKey(WeaponPassiveType type, const std::string& statusEffectId,
                                           const BattleConfiguration& battle);
std::string GetPassiveSkillLongTitle(const PassiveSkillInstance& skill);

// ---- families and level properties ----

inline std::string GetFamilyBonusShortDescription(const std::string& id) {
    return "familybonuses.description.short." + id;
}
inline std::string GetFamilyBonusFullDescription(const std::string& id) {
    return "familybonuses.description.long." + id;
}
inline std::string GetFamilyTitleKey(const std::string& id) { return "family.title." + Lower(id); }
inline std::string GetHeroFamilyDescriptionKey(const std::string& id) { return "family.hero.description." + Lower(id); }
inline std::string GetWeaponFamilyDescriptionKey(const std::string& id) {
    return "family.weapon.description." + Lower(id);
}
inline std::string GetLevelPropertyNameKey(const std::string& id) { return "level.info.property.name." + id; }
inline std::string GetLevelPropertyTitleKey(const std::string& id) { return "level.info.property.title." + id; }
inline std::string GetLevelPropertyDescriptionKey(const std::string& id) {
    return "level.info.property.description." + id;
}
std::string GetFamilyBoostDescriptionKey(const std::string& family, LevelPropertyType type);
std::string GetLevelPropertyStatsFullDescription(const std::string& family, LevelPropertyType type);
std::string GetLevelPropertyStatsShortDescription(const std::string& family, LevelPropertyType type);

// ---- base and shop ----

inline std::string GetBuildingNameKey(Is<BuildingType> auto type) { return "buildings.name." + Lower(type); }
inline std::string GetBuildingDescriptionKey(Is<BuildingType> auto type) {
    return "buildings.description." + Lower(type);
}
inline std::string GetBuildingDescriptionLongKey(Is<BuildingType> auto type) {
    return "buildings.description." + Lower(type) + ".long";
}
inline std::string GetBuildingUpgradeInfo(Is<BuildingType> auto type) { return "buildings.upgradeinfo." + Lower(type); }
inline std::string GetBuildingFullDescription(Is<BuildingType> auto type) {
    return "buildings.fulldescription." + Lower(type);
}
inline TextKey GetBuildingFullDescriptionWithParameter(Is<BuildingType> auto type, int32_t parameter) {
    return {GetBuildingFullDescription(type), parameter};
}
constexpr int32_t NewStrongholdDescriptionLevel = 20;
std::string GetStrongholdUpgradeInfo(int32_t currentStrongholdLevel);
TextKey GetStrongholdFullDescription(int32_t currentStrongholdLevel, int32_t maxStrongholdLevel);
std::string GetShopItemKey(const std::string& shopItemId);
inline std::string GetShopItemDescriptionKey(const std::string& id) { return "shop.item.description." + id; }
std::string GetEventPackKey(EventType type);
TextKey GetPvpShieldItemDescriptionKey(int32_t duration);  // in seconds
inline std::string GetPromoDescriptionKey(const std::string& id) { return "promo.description." + id; }
inline std::string GetPromoTitlePart1(const std::string& id) { return "promo.title1." + id; }

// ---- missions, quests, events and stories ----

inline std::string GetMissionNameKey(const std::string& id) { return "missions.name." + id; }
std::string GetMissionKey(const MissionDefinition& mission);
inline std::string GetMissionGoalKey(const MissionDefinition& mission) {
    return "missions.goal." + GetMissionKey(mission);
}
inline std::string GetMissionGoalDescriptionKey(const MissionDefinition& mission) {
    return "missions.goal.description." + GetMissionKey(mission);
}
inline std::string GetQuestMissionNameKey(const std::string& id) { return "missions.name.quest_" + id; }
TextKey GetQuestMissionDescriptionKey(const std::string& id);
std::string GetQuestNameKey(std::string questLineId);  // the same for all its difficulties
std::string GetEventDifficultyKey(QuestLineDifficulty difficulty);
TextKey GetHexMapDifficultyKey(int32_t difficulty);
std::string GetTeamRequirementKey(const std::string& requirementId, bool allianceEvent);
inline std::string GetEventNameKey(const std::string& id) { return "event.name." + Lower(id); }
inline std::string GetEventSubtitleKey(const std::string& id) { return "event.subtitle." + Lower(id); }
inline std::string GetTutorialText(const std::string& id) { return "tutorial." + id; }
inline std::string GetQuestStoryKey(const std::string& id) { return "story.questline." + id; }
inline std::string GetSeasonStoryKey(const std::string& id) { return "story.season." + id; }
inline std::string GetProvinceNameKey(const std::string& id) { return "provinces.name." + id; }
std::string GetPvpEventNameKey(const std::string& id);
std::string GetPvpEventTimerKey(const PvpEventState& pvpEvent, const PvpEventScheduleConfig& config);

// ---- alliances, chat and errors ----

inline std::string GetAllianceTypeKey(Is<AllianceType> auto type) { return "alliance.type." + Lower(type); }
inline std::string GetAllianceTypeKey(const std::string& type) { return "alliance.type." + Lower(type); }
inline std::string GetAllianceRankKey(Is<AllianceRank> auto rank) { return "alliance.rank." + Lower(rank); }
inline std::string GetAllianceInfoKey(Is<AllianceInfoType> auto type) { return "alliance.info." + Lower(type); }
inline std::string GetAllianceRankConfirmationKey(Is<AllianceInfoType> auto type, Is<AllianceRank> auto rank) {
    return GetAllianceInfoKey(type) + "." + Lower(rank);
}
inline std::string GetAllianceWarResultKey(Is<WarResultType> auto result) {
    return "alliance.war.result." + Lower(result);
}
inline std::string GetAllianceWarLootTierKey(Is<WarResultType> auto result) {
    return "alliance.war.result.loottier." + Lower(result);
}
inline std::string GetAllianceWarRuleName(const std::string& id) { return "alliance.war.rules_name." + id; }
inline std::string GetAllianceWarRuleDescription(const std::string& id) {
    return "alliance.war.rules_description." + id;
}
inline std::string GetAllianceWarRuleBattleDescription(const std::string& id) {
    return "alliance.war.enemy_support.description." + id;
}
inline std::string GetAllianceEventKey(const std::string& eventType) { return "alliance.event." + Lower(eventType); }
std::string GetAllianceTypeChangedEventKey(const std::string& eventType, const std::string& allianceType);
std::string GetAllianceGiftEventKey(const std::string& eventType, const std::optional<std::string>& productId);
inline TextKey GetHexMapEventKey(const std::string& playerName, const auto& sector, Is<HexMapEventType> auto type) {
    return TextKey::Format("hexmap.event." + Lower(type), L(playerName), sector);
}
inline std::string GetChatRoomTypeKey(Is<ChatRoomType> auto type) { return "chat.rooms." + Lower(type); }
std::string GetErrorKey(const std::string& error);  // a general one when it has no text of its own
TextKey GetAllianceErrorKey(const std::string& error);
TextKey GetInvalidNameMessage(const std::string& error);
// Of an alliance's FeaturedMessage; for an empty one a grey hint.
TextKey GetFeaturedAllianceMessageInstructionsOrLiteralMessage(const std::string& featuredMessage);

}  // namespace Language
}  // namespace morvik

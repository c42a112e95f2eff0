#include "client/content/localisation/language_keys.h"

#include "client/content/localisation/text_table.h"
#include "engine/device/engine_log.h"
#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/status_effects/status_effect_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/events/event_definition.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/missions/missions_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/stock_weapon.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/catalogue/product_definition.h"

namespace morvik::Language {

namespace {

bool Mentions(const std::string& id, const char* part) { return id.find(part) != std::string::npos; }

std::string KnownKeyOr(const std::string& key, const std::string& otherwise) { return HasText(key) ? key : otherwise; }

// Trainers, and the weapons that heroes come with, share their names.
std::string HeroNameId(const std::string& id) { return Mentions(id, "trainer") ? "trainer" : id; }
std::string WeaponNameId(const std::string& id) {
    if (Mentions(id, "trainer")) return "trainer";
    return IsStockWeapon(id) ? "default" : id;
}

template <class Kind>
std::string AvatarElementKey(Kind type) {
    if (type == Kind::Avatar) return "avatars.type.avatar";
    if (type == Kind::AvatarPin) return "avatars.type.pin";
    if (type == Kind::AvatarBackground) return "avatars.type.background";
    engine::EngineLog::Write(LogKind::Warning, "Missing avatar element type: " + NameOf(type));
    return "";
}

std::string WeaponPassiveSuffix(WeaponPassiveType type, const std::string& statusEffectId,
                                const BattleConfiguration& battle) {
    return Lower(type) + "." + Lower(battle.StatusEffects.Item(statusEffectId)->StatusEffect());
}

const char* LateGameSuffix(int32_t strongholdLevel) {
    return strongholdLevel >= NewStrongholdDescriptionLevel ? ".lategame" : "";
}

}  // namespace

std::string GetItemTypeKey(ItemType itemType, bool isFakeTradeItem, bool isResetEmblem, bool isEnergyRefill) {
    if (itemType == ItemType::Refill) return isEnergyRefill ? "items.type.refill" : "items.type.resource_bundle";
    if (isFakeTradeItem) return "items.type.tradeitem";
    return isResetEmblem ? "items.type.heroemblem" : "items.type." + Lower(itemType);
}

std::string GetGenericTypeOfRefillId(const RefillItemConfiguration& config) {
    return "generic.refill_" + Lower(config.TypeOfRefill);
}

std::string GetAvatarElementTypeKey(ProductType type) { return AvatarElementKey(type); }
std::string GetAvatarElementTypeKey(EntityType type) { return AvatarElementKey(type); }

std::string GetHeroNameKey(const std::string& id) { return "heroes.name." + HeroNameId(id); }
std::string GetHeroShortNameKey(const std::string& id) {
    return KnownKeyOr("heroes.name.short." + id, GetHeroNameKey(id));
}
std::string GetHeroFancyNameKey(const std::string& id) { return "heroes.name.fancy." + HeroNameId(id); }
std::string GetWeaponNameKey(const std::string& id) { return "weapon.name." + WeaponNameId(id); }
std::string GetWeaponFancyNameKey(const std::string& id) { return "weapon.name.fancy." + WeaponNameId(id); }

std::string GetEnemyNameKey(const std::string& id) {
    const std::string own = "enemies.name." + id;
    return KnownKeyOr(own, KnownKeyOr(GetHeroNameKey(id), own));
}

std::string GetManaSpeedKey(int32_t manaSpeed, bool shortKey) {
    const std::string prefix = shortKey ? "stats.mana.short." : "stats.mana.";
    for (const auto& [above, name] : {std::pair{71, "very_fast"}, {57, "fast"}, {42, "average"}, {28, "slow"}}) {
        if (manaSpeed > above) return prefix + name;
    }
    return prefix + "very_slow";
}

std::string GetHeroTalentNameKey(TalentBonusType talent, HeroClassType heroClass) {
    return talent == TalentBonusType::TalentSkill ? GetHeroTalentSkillNameKey(heroClass)
                                                  : "hero.talent.name." + Lower(talent);
}

std::string GetHeroTalentDescriptionKey(TalentBonusType talent, const std::string& talentSkillId) {
    if (talent == TalentBonusType::TalentSkill) return "hero.talentskill.description." + talentSkillId;
    return "hero.talent.description." + Lower(talent);
}

std::string GetBlessingDescriptionKey(const BlessingInstance& blessing) { return "blessing." + blessing.Id(); }

std::string GetOverTimeBlessingDescriptionKey(const BlessingInstance& blessing) {
    return GetBlessingDescriptionKey(blessing) + ".turns";
}

std::string GetStatusEffectNameKey(const StatusEffectConfiguration& config) {
    const bool buff = config.IsBuff() || config.Buff == BuffType::StackBuff;
    return "statuseffects.name." + Lower(config.StatusEffect()) + (buff ? ".buff" : ".debuff");
}

std::string GetWeaponPassiveNameKey(const WeaponPassiveConfiguration& passive, const BattleConfiguration& battle) {
    return "weapon.passive.name." + WeaponPassiveSuffix(passive.WeaponPassive, passive.StatusEffectIds.at(0), battle);
}

std::string GetWeaponPassiveDescriptionKey(WeaponPassiveType type, const std::string& statusEffectId,
                                           const BattleConfiguration& battle) {
    return "weapon.passive.description." + WeaponPassiveSuffix(type, statusEffectId, battle);
}

std::string GetPassiveSkillLongTitle(const PassiveSkillInstance& skill) {
    return "herocard.passive_skill.title" + skill.GetLanguageKeySuffix(true);
}

std::string GetFamilyBoostDescriptionKey(const std::string& family, LevelPropertyType type) {
    return GetLevelPropertyDescriptionKey(family) + "." + Lower(type);
}

std::string GetLevelPropertyStatsFullDescription(const std::string& family, LevelPropertyType type) {
    return GetFamilyBoostDescriptionKey(family, type) + ".long.stats";
}

std::string GetLevelPropertyStatsShortDescription(const std::string& family, LevelPropertyType type) {
    return GetFamilyBoostDescriptionKey(family, type) + ".short.stats";
}

std::string GetStrongholdUpgradeInfo(int32_t currentStrongholdLevel) {
    return std::string("buildings.upgradeinfo.stronghold") + LateGameSuffix(currentStrongholdLevel);
}

TextKey GetStrongholdFullDescription(int32_t currentStrongholdLevel, int32_t maxStrongholdLevel) {
    return {std::string("buildings.fulldescription.stronghold") + LateGameSuffix(currentStrongholdLevel),
            maxStrongholdLevel};
}

std::string GetShopItemKey(const std::string& shopItemId) {
    return "shop.item." + (Mentions(shopItemId, "bundle_battleitem") ? "bundle_battleitem" : shopItemId);
}

std::string GetEventPackKey(EventType type) {
    switch (type) {
        case EventType::RecurringMercenary: return "events.shop.mercenarypack";
        case EventType::AllianceOps: return "events.shop.alliancepack";
        case EventType::RecurringMasterwork: return "events.shop.masterworkpack";
        case EventType::RecurringZombie: return "events.shop.zombiepack";
        case EventType::MonsterIsland: return "events.shop.monsterislandpack";
        case EventType::RecurringMusic: return "events.shop.musicpack";
        case EventType::RecurringCostume: return "events.shop.costumepack";
        default: return "events.shop.challengepack";
    }
}

TextKey GetPvpShieldItemDescriptionKey(int32_t duration) {
    const TextKey length = duration > 172'800 ? TextKey("shop.item.description.pvp_shield_days", duration / 86'400)
                                              : TextKey("shop.item.description.pvp_shield_hours", duration / 3600);
    return TextKey::Paragraphs({length, "shop.item.description.pvp_shield_durations"});
}

std::string GetMissionKey(const MissionDefinition& mission) {
    return Lower(mission.Goal) + (mission.GoalSubject.empty() ? "" : "." + Lower(mission.GoalSubject));
}

TextKey GetQuestMissionDescriptionKey(const std::string& id) {
    return TextKey::Lines({"missions.description.quest_" + id, "missions.quest.description"});
}

std::string GetQuestNameKey(std::string questLineId) {
    for (const char* difficulty : {"_easy", "_medium", "_hard", "_normal", "_advanced"}) {
        questLineId = ReplaceAll(std::move(questLineId), difficulty, "");
    }
    return "quests.name." + questLineId;
}

std::string GetEventDifficultyKey(QuestLineDifficulty difficulty) {
    switch (difficulty) {
        case QuestLineDifficulty::EventEasy: return "events.difficulty.1";
        case QuestLineDifficulty::EventMedium: return "events.difficulty.2";
        case QuestLineDifficulty::EventHard: return "events.difficulty.3";
        default: return "";
    }
}

TextKey GetHexMapDifficultyKey(int32_t difficulty) {
    constexpr const char* Keys[] = {"quests.difficulty.2", "quests.difficulty.3", "quests.difficulty.5"};
    return difficulty >= 0 && difficulty < std::ssize(Keys) ? Keys[difficulty] : "";
}

std::string GetTeamRequirementKey(const std::string& requirementId, bool allianceEvent) {
    return (allianceEvent ? "teams.alliance.requirement." : "teams.requirement.") + requirementId;
}

std::string GetPvpEventNameKey(const std::string& id) {
    return "raids.tournament.name." + (id.empty() ? "no_rule" : Lower(id));
}

std::string GetPvpEventTimerKey(const PvpEventState& pvpEvent, const PvpEventScheduleConfig& config) {
    const std::string prefix = "raids.tournament.timer.";
    if (pvpEvent.IsRegistrationPhase()) return prefix + "registration";
    if (!pvpEvent.IsBattlePhase()) return prefix + "finished";
    return prefix +
           (pvpEvent.BattleDay() == config.BattleDays ? "lastday" : "day" + std::to_string(pvpEvent.BattleDay()));
}

std::string GetAllianceTypeChangedEventKey(const std::string& eventType, const std::string& allianceType) {
    return GetAllianceEventKey(eventType) + "." + Lower(allianceType);
}

std::string GetAllianceGiftEventKey(const std::string& eventType, const std::optional<std::string>& productId) {
    return GetAllianceEventKey(eventType) + "." + Lower(productId.value_or("default"));
}

std::string GetErrorKey(const std::string& error) {
    return KnownKeyOr("common.error." + Lower(error), "common.error.generic");
}

TextKey GetAllianceErrorKey(const std::string& error) {
    return KnownKeyOr("alliance.error." + error, GetErrorKey(error));
}

TextKey GetInvalidNameMessage(const std::string& error) {
    const std::string prefix = "commanderinfo.invalidname.message.", reason = "chat.muted.reason." + error;
    return HasText(reason) ? TextKey::Format(prefix + "renaming_disabled", TextKey(reason))
                           : TextKey::Format(KnownKeyOr(prefix + error, prefix + "invalid"));
}

TextKey GetFeaturedAllianceMessageInstructionsOrLiteralMessage(const std::string& featuredMessage) {
    if (!featuredMessage.empty()) return Literal(featuredMessage);
    return Literal(ColoredText(GetText("chat.alliance.featured_message.placeholder"), "8899aa"));
}

}  // namespace morvik::Language

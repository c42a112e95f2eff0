/*
 * Turns the game's enum values and ids into pictures. The static getters choose an icon type for a
 * kind and pass it to GetIcon, which looks it up in one CommonIcons asset shared by all calls.
 * IconCollectionConfiguration instead maps ids straight to pictures, with the shared placeholder
 * for those it lacks. A getter can return null, so a caller that needs a picture goes through
 * OrPlaceholder.
 */
#include "ui/toolkit/widgets/icons/common_icons.h"

#include "client/runtime/logging_service.h"
#include "engine/scene/field_types.h"
#include "rules/events/event_scoring.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/character_stats.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/social/alliance/war_enemy_support_type.h"
#include "rules/social/inbox/mail.h"

namespace morvik {

DATA_FILE_FIELDS(CommonIcons) = {FIELD(_iconTypeToData)};
DATA_FILE_FIELDS(IconCollectionConfiguration) = {FIELD(Data)};

namespace {

// Searches the rows in order and takes the first match. The fallback covers only a kind that is
// not listed: a listed one whose icon type has no picture in the asset still gives null.
template <class Kind>
CommonIcons::Icon IconOfKind(Kind kind, std::initializer_list<std::pair<Kind, IconType>> rows,
                             IconType otherwise = IconType::MissingGraphics) {
    for (const auto& [known, icon] : rows) {
        if (known == kind) return CommonIcons::GetIcon(icon);
    }
    return CommonIcons::GetIcon(otherwise);
}

// The icons of the ten classes stand in the classes' order.
CommonIcons::Icon IconOfClass(HeroClassType classType, IconType first) {
    if (classType < HeroClassType::Assault || classType > HeroClassType::Sentry)
        return CommonIcons::GetMissingGraphicsIcon();
    // Classes count from 1, so class 3 gets the icon two after the first. This holds only while
    // both runs of class icons in IconType stay unbroken and in the order of the classes; a value
    // inserted between them shifts the icons after it.
    return CommonIcons::GetIcon(
        static_cast<IconType>(static_cast<int32_t>(first) + static_cast<int32_t>(classType) - 1));
}

// The limits are inclusive, and lower ranks are better. The limit of 100 for bronze applies to
// places and to per mil alike.
IconType ChestOfRank(int32_t rank, int32_t lastGold, int32_t lastSilver) {
    if (rank <= lastGold) return IconType::TournamentChestRewardGold;
    if (rank <= lastSilver) return IconType::TournamentChestRewardSilver;
    return rank <= 100 ? IconType::TournamentChestRewardBronze : IconType::TournamentChestRewardIron;
}

}  // namespace

CommonIcons::Icon CommonIcons::GetIcon(IconType iconType) {
    static engine::Handle<CommonIcons> instance;  // the assets keep it, at least as long as the world
    // The first call loads the asset and later ones reuse it, so the handle is tested each time.
    if (!instance) instance = engine::Assets::Load<CommonIcons>("styles/CommonIconsAsset").get();
    const auto row = instance->_iconTypeToData.find(iconType);
    // Null for a type without a row, and that goes for MissingGraphics as well.
    return row == instance->_iconTypeToData.end() ? nullptr : row->second;
}

CommonIcons::Icon CommonIcons::GetResourceIcon(ResourceType resourceType) {
    using enum ResourceType;
    return IconOfKind(resourceType, {{Gold, IconType::Gold},
                                     {Food, IconType::Food},
                                     {Iron, IconType::Iron},
                                     {Recruits, IconType::Recruits},
                                     {PveEnergy, IconType::PveEnergy},
                                     {PvpEnergy, IconType::PvpEnergy},
                                     {Trophies, IconType::Trophies},
                                     {BattleChests, IconType::BattleChests},
                                     {BattleResources, IconType::BattleResources},
                                     {Xp, IconType::XpIcon},
                                     {AllianceEnergy, IconType::AllianceEnergy},
                                     {WarEnergy, IconType::WarEnergy},
                                     {PvpEventEnergy, IconType::PvpEventAttackEnergy},
                                     {PvpEventBounty, IconType::PvpEventBounty},
                                     {HexMapEnergy, IconType::HexMapEnergy}});
}

CommonIcons::Icon CommonIcons::GetResourceBarSprite(ResourceType resourceType) {
    // Only these three have a picture for the bar; other resources get the placeholder, even if
    // GetResourceIcon knows them.
    return IconOfKind(resourceType, {{ResourceType::Food, IconType::ResourceBarFood},
                                     {ResourceType::Iron, IconType::ResourceBarIron},
                                     {ResourceType::Recruits, IconType::ResourceBarRecruits}});
}

CommonIcons::Icon CommonIcons::GetCharacterStatIcon(CharacterStat stat) {
    using enum CharacterStat;
    return IconOfKind(stat, {{Attack, IconType::StatAttack},
                             {Defense, IconType::StatDefence},
                             {Health, IconType::StatHealth},
                             {Mana, IconType::StatMana},
                             {ArmorDamage, IconType::StatArmorDamage},
                             {Dodge, IconType::StatDodge},
                             {Resistance, IconType::StatResistance},
                             {CriticalChance, IconType::StatCritical},
                             {CriticalDamageIncrement, IconType::StatCriticalDamage},
                             {Accuracy, IconType::StatAccuracy},
                             {ArmorPiercing, IconType::StatArmorPiercing}});
}

CommonIcons::Icon CommonIcons::GetTalentIcon(TalentBonusType nodeType, HeroClassType classType) {
    using enum TalentBonusType;
    // A skill has no icon of its own and borrows that of the hero's class, the only case in which
    // classType matters.
    if (nodeType == TalentSkill) return GetHeroClassIcon(classType);
    return IconOfKind(nodeType,
                      {{DefenseIncrement, IconType::StatDefence},
                       {DefenseMultiplier, IconType::StatDefence},
                       {HealthIncrement, IconType::StatHealth},
                       {HealthMultiplier, IconType::StatHealth},
                       {CriticalIncrement, IconType::StatCritical},
                       {HealingBonus, IconType::HealingBonus},
                       {ManaBonus, IconType::ManaBonus}},
                      IconType::StatAttack);
}

CommonIcons::Icon CommonIcons::GetHeroClassIcon(HeroClassType classType) {
    return IconOfClass(classType, IconType::HeroClassAssault);
}

CommonIcons::Icon CommonIcons::GetHeroClassEmbossIcon(HeroClassType classType) {
    return IconOfClass(classType, IconType::HeroClassAssaultEmboss);
}

CommonIcons::Icon CommonIcons::GetWarSupportIcon(WarEnemySupportType enemySupportType) {
    return IconOfKind(enemySupportType, {{WarEnemySupportType::Arrows, IconType::WarSupportArrows},
                                         {WarEnemySupportType::Heal, IconType::WarSupportAid},
                                         {WarEnemySupportType::Buff, IconType::WarSupportBuff}});
}

CommonIcons::Icon CommonIcons::GetRaidTierIcon(std::string_view raidTierId) {
    using enum IconType;
    // The ids must match exactly, including case: "Gold" would get the placeholder.
    return IconOfKind(raidTierId, {{"iron", RaidTierIron},
                                   {"copper", RaidTierCopper},
                                   {"bronze", RaidTierBronze},
                                   {"silver", RaidTierSilver},
                                   {"gold", RaidTierGold},
                                   {"platinum", RaidTierPlatinum},
                                   {"diamond", RaidTierDiamond},
                                   {"challenger", RaidTierChallenger},
                                   {"master", RaidTierMaster},
                                   {"grandmaster", RaidTierGrandmaster}});
}

CommonIcons::Icon CommonIcons::GetMailIcon(MailType mailType, bool isRead, bool isHelpshift) {
    const IconType letter = isRead ? IconType::MailText : IconType::MailTextUnopened;
    const IconType parcel = isRead ? IconType::MailDonationOpened : IconType::MailDonation;
    // The isHelpshift flag overrides the icon of texts, template messages and donations, but not
    // of alliance gifts. Read or unread makes no difference to a Helpshift icon.
    return IconOfKind(mailType,
                      {{MailType::Text, isHelpshift ? IconType::MailHelpshift : letter},
                       {MailType::AlliancePrivateTemplateMessage, isHelpshift ? IconType::MailHelpshift : letter},
                       {MailType::Donation, isHelpshift ? IconType::MailHelpshift : parcel},
                       {MailType::AllianceGift, parcel},
                       {MailType::Helpshift, IconType::MailHelpshift}});
}

CommonIcons::Icon CommonIcons::GetEventSpecialIcon(SpecialEventType eventType) {
    // Null and not the placeholder for other events, so a caller can tell that there is nothing
    // special to show.
    return eventType == SpecialEventType::Halloween ? GetIcon(IconType::Halloween) : nullptr;
}

CommonIcons::Icon CommonIcons::GetTournamentChestIcon(const DynamicEventRewards& reward) {
    // Fixed ranks are places: 1 is gold, 2 to 10 silver, 11 to 100 bronze, and iron from 101.
    if (reward.IsFixedRank()) return GetIcon(ChestOfRank(reward.MinRank, 1, 10));
    // Here the rank is in per mil: up to 10, the best 1%, is gold, up to 50 silver and up to 100
    // bronze. Rewards of neither sort get iron.
    return GetIcon(reward.IsPercentileRank() ? ChestOfRank(reward.MinRankPerMil, 10, 50)
                                             : IconType::TournamentChestRewardIron);
}

CommonIcons::Icon IconCollectionConfiguration::GetIcon(const std::string& id) const {
    // A row without a picture counts as missing. Validate leaves such rows behind.
    if (const auto row = Data.find(id); row != Data.end() && row->second) return row->second;
    if (LoggingService::Debug()) Logging::LogWarning("Missing icon for " + id);
    return CommonIcons::GetMissingGraphicsIcon();
}

void IconCollectionConfiguration::Validate(const std::vector<std::string>& ids,
                                           const std::string& iconCollectionAssetName) {
    for (const std::string& id : ids) {
        // An id that is new gets a row with a null picture, so it is warned of once, even if it is
        // repeated in the list or validated again. GetIcon still answers it with the placeholder.
        if (!Data.try_emplace(id).second) continue;
        Logging::LogWarning("Received missing " + id + " in icon collection. Please update " + iconCollectionAssetName +
                            " asset.");
    }
}

}  // namespace morvik

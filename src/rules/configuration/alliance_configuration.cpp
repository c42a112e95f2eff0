/*
 * Lists the alliance settings for the model, keeps the table of countries with their names and
 * languages, and prepares the loot tiers. LanguageTypeAsCountryType searches that same table
 * backwards, from language to country, so a change to its rows changes both. InitLootTiers works
 * on the lists as they are at the time, so it has to run after they have been filled.
 */
#include "rules/configuration/alliance_configuration.h"

namespace morvik {

// Three members carry an option: TitanExtraLoot and WarRules are mapped by "id", and
// JoinAllianceRewards is OrEmpty. A new member of the class takes part only once it has a row
// here.
MODEL_MEMBERS(AllianceConfiguration) = {
    MEMBER(Enabled),
    MEMBER(TitansEnabled),
    MEMBER(WarsEnabled),
    MEMBER(WarsOptOutEnabled),
    MEMBER(WarsMinScore),
    MEMBER(RareTitansEnabled),
    MEMBER(PlayerLevelRequirement),
    MEMBER(MaxMembers),
    MEMBER(MaxTitanEnergy),
    MEMBER(TitanEnergy),
    MEMBER(TitanEscapeHours),
    MEMBER(TitanCooldownHours),
    MEMBER(TitanArmorEnabledStars),
    MEMBER(CreateCostGold),
    MEMBER(TitanLootTiers),
    MEMBER(RareTitanLootTiers),
    MEMBER(WarLootTiers),
    MEMBER(WarChestLootTiers),
    MEMBER(TitanExtraLoot, MappedBy("id")),
    MEMBER(WarStartEnergy),
    MEMBER(WarSecondBatchEnergy),
    MEMBER(WarSecondBatchEnergyTimePerMil),
    MEMBER(TitanLootLimitHours),
    MEMBER(RareTitanLootMinimumHoursInAlliance),
    MEMBER(WarRules, MappedBy("id")),
    MEMBER(WarTeamBaseRevivalDuration),
    MEMBER(WarTeamRevivalDurationPerTimesKilled),
    MEMBER(WarPointsMultiplierPerVictoryPerMil),
    MEMBER(PlayerLevelRequirementForWar),
    MEMBER(WarMinPointsPerBattleVictory),
    MEMBER(NumberOfBestHeroesForCalculatingWarScore),
    MEMBER(WarChestEnabled),
    MEMBER(WarPointsNeededForChest),
    MEMBER(WarPointsForWarVictory),
    MEMBER(WarPointsForWarDefeat),
    MEMBER(WarPointsForWarDraw),
    MEMBER(WarMatchmakingCountdownDurationSeconds),
    MEMBER(JoinAllianceAdvertEnabled),
    MEMBER(JoinAllianceAdvertMinPlayerLevel),
    MEMBER(JoinAllianceAdvertMaxPlayerLevel),
    MEMBER(JoinAllianceRewards, OrEmpty),
    MEMBER(FeaturedAllianceMessageEnabled),
    MEMBER(PrivateTemplateMessagesEnabled),
    MEMBER(PrivateTemplateMessageExpirationTime),
    MEMBER(PrivateTemplateMessageTextKeys),
};

const IndexedDictionary<CountryType, CountryMappingEntry>& AllianceConfiguration::OrderedCountryFlagMapping() {
    // Built at the first call and kept until the program ends, so the returned reference may be
    // held. The names are in the local language, such as Suomi for Finland. Each language stands
    // in one row only; if a second row had the same one, the search by language would stop at the
    // earlier row.
    static const IndexedDictionary<CountryType, CountryMappingEntry> countries = {
        {CountryType::UnitedStates, {"United States", LanguageType::English}},
        {CountryType::Russia, {"Россия", LanguageType::Russian}},
        {CountryType::Canada, {"Canada", LanguageType::EnglishCanada}},
        {CountryType::UnitedKingdom, {"United Kingdom", LanguageType::EnglishUnitedKingdom}},
        {CountryType::Germany, {"Deutschland", LanguageType::German}},
        {CountryType::Italy, {"Italia", LanguageType::Italian}},
        {CountryType::France, {"France", LanguageType::French}},
        {CountryType::Spain, {"España", LanguageType::Spanish}},
        {CountryType::Portugal, {"Portugal", LanguageType::Portuguese}},
        {CountryType::Netherlands, {"Nederland", LanguageType::Dutch}},
        {CountryType::Belgium, {"België", LanguageType::Belgian}},
        {CountryType::Poland, {"Polska", LanguageType::Polish}},
        {CountryType::Finland, {"Suomi", LanguageType::Finnish}},
        {CountryType::Sweden, {"Sverige", LanguageType::Swedish}},
        {CountryType::Norway, {"Norge", LanguageType::Norwegian}},
        {CountryType::Denmark, {"Danmark", LanguageType::Danish}},
        {CountryType::Hungary, {"Magyarország", LanguageType::Hungarian}},
        {CountryType::Romania, {"România", LanguageType::Romanian}},
        {CountryType::Ukraine, {"Україна", LanguageType::Ukrainian}},
        {CountryType::Turkey, {"Türkiye", LanguageType::Turkish}},
        {CountryType::Vietnam, {"Việt Nam", LanguageType::Vietnamese}},
        {CountryType::Indonesia, {"Indonesia", LanguageType::Indonesian}},
        {CountryType::Philippines, {"Pilipinas", LanguageType::Filipino}},
        {CountryType::Japan, {"日本", LanguageType::Japanese}},
        {CountryType::SouthKorea, {"한국", LanguageType::Korean}},
        {CountryType::Brazil, {"Brasil", LanguageType::PortugueseBrazil}},
        {CountryType::Mexico, {"México", LanguageType::Mexican}},
        {CountryType::International, {"International", LanguageType::EnglishInternational}},
    };
    return countries;
}

CountryType AllianceConfiguration::LanguageTypeAsCountryType(LanguageType language) {
    for (const auto& [country, entry] : OrderedCountryFlagMapping()) {
        // Variants of a language are values of their own: Portuguese gives Portugal,
        // PortugueseBrazil gives Brazil.
        if (entry.Language == language) return country;
    }
    // Reached by a language without a row. EnglishInternational gives the same country, but finds
    // it in the table.
    return CountryType::International;
}

void AllianceConfiguration::InitLootTiers() {
    // The loops go by reference, so Init changes the stored tiers and not copies of them. An empty
    // list is simply passed over.
    for (LootConfiguration& tier : TitanLootTiers) tier.Init();
    // The rare titans' tiers are of another type, with an Init of its own.
    for (RareTitanLootConfiguration& tier : RareTitanLootTiers) tier.Init();
    for (LootConfiguration& tier : WarLootTiers) tier.Init();
    for (LootConfiguration& tier : WarChestLootTiers) tier.Init();
}

}  // namespace morvik

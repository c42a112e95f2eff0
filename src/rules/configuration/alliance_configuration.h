#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/rewards/titan_loot_configuration.h"
#include "rules/social/alliance/war_rule_configuration.h"
#include "rules/state/language_type.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

// The flag that an alliance shows; it follows from the alliance's language.
MORVIK_ENUM(CountryType, UnitedKingdom, Denmark, Germany, UnitedStates, Spain, France, SouthKorea, Indonesia, Italy,
            Netherlands, Norway, Japan, Poland, Portugal, Russia, Finland, Sweden, Turkey, Canada, Brazil, Romania,
            Belgium, Hungary, Philippines, Vietnam, Ukraine, Mexico, Undefined = -1, International = -2)

struct CountryMappingEntry {
    std::string Name;  // in the country's own language
    LanguageType Language;
};

// Durations are seconds unless the name says otherwise.
class AllianceConfiguration {
public:
    bool Enabled = false;
    bool TitansEnabled = false;
    bool WarsEnabled = false;
    bool WarsOptOutEnabled = false;
    int32_t WarsMinScore = 0;
    bool RareTitansEnabled = false;
    int32_t PlayerLevelRequirement = 0;
    int32_t MaxMembers = 0;
    int32_t MaxTitanEnergy = 0;
    TimedResourceConfiguration TitanEnergy;
    int32_t TitanEscapeHours = 0;
    int32_t TitanCooldownHours = 0;  // from one titan's escape time to the next titan
    int32_t TitanArmorEnabledStars = 0;
    int32_t CreateCostGold = 0;

    // By reward tier, from 1.
    std::vector<LootConfiguration> TitanLootTiers;
    std::vector<RareTitanLootConfiguration> RareTitanLootTiers;
    std::vector<LootConfiguration> WarLootTiers;
    std::vector<LootConfiguration> WarChestLootTiers;
    IndexedDictionary<std::string, ExtraTitanLootConfiguration> TitanExtraLoot;  // by enemy id

    int32_t WarStartEnergy = 0;
    int32_t WarSecondBatchEnergy = 0;
    int32_t WarSecondBatchEnergyTimePerMil = 0;  // of the war's duration
    int32_t TitanLootLimitHours = 0;
    int32_t RareTitanLootMinimumHoursInAlliance = 0;
    IndexedDictionary<std::string, WarRuleConfiguration> WarRules;
    int32_t WarTeamBaseRevivalDuration = 0;
    int32_t WarTeamRevivalDurationPerTimesKilled = 0;
    int32_t WarPointsMultiplierPerVictoryPerMil = 0;  // of the beaten team's full health
    int32_t PlayerLevelRequirementForWar = 0;
    int32_t WarMinPointsPerBattleVictory = 0;
    int32_t NumberOfBestHeroesForCalculatingWarScore = 0;
    bool WarChestEnabled = false;
    int32_t WarPointsNeededForChest = 0;
    int32_t WarPointsForWarVictory = 0;
    int32_t WarPointsForWarDefeat = 0;
    int32_t WarPointsForWarDraw = 0;
    int32_t WarMatchmakingCountdownDurationSeconds = 0;
    bool JoinAllianceAdvertEnabled = false;
    int32_t JoinAllianceAdvertMinPlayerLevel = 0;
    int32_t JoinAllianceAdvertMaxPlayerLevel = 0;
    std::vector<EntityIdWithAmount> JoinAllianceRewards;
    bool FeaturedAllianceMessageEnabled = false;
    bool PrivateTemplateMessagesEnabled = false;
    int32_t PrivateTemplateMessageExpirationTime = 0;
    std::vector<std::string> PrivateTemplateMessageTextKeys;

    // In the order in which the settings offer them.
    static const IndexedDictionary<CountryType, CountryMappingEntry>& OrderedCountryFlagMapping();
    static CountryType LanguageTypeAsCountryType(LanguageType language);  // International for one without a flag

    void InitLootTiers();

    MODEL(AllianceConfiguration)
};

}  // namespace morvik

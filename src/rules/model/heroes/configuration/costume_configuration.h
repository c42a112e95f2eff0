#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/model.h"

namespace morvik {

class CostumeBonuses {
public:
    int32_t AttackBonusPerMil = 0;
    int32_t DefenseBonusPerMil = 0;
    int32_t HealthBonusPerMil = 0;
    int32_t ManaBonusPerMil = 0;

    void Add(const CostumeBonuses& other);

    MODEL(CostumeBonuses)
};

class CostumeBonusesPerBonusLevel {
public:
    std::vector<CostumeBonuses> BonusLevels;  // from level 1; each holds the whole bonus of its level

    MODEL(CostumeBonusesPerBonusLevel)
};

class CostumeBonusesPerId {
public:
    std::string Id;
    std::vector<CostumeBonusesPerBonusLevel> CostumeBonuses;  // from rarity 1

    MODEL(CostumeBonusesPerId)
};

// What a hero gains for good by the progress of its costumes. An empty bonuses id means the default table.
class CostumeConfiguration {
public:
    static constexpr const char* DefaultCostumeBonusesId = "default";

    int32_t CostumesXpLevelRequirement = 0;
    int32_t CostumeSummonXpLevelRequirement = 0;
    IndexedDictionary<std::string, std::shared_ptr<CostumeBonusesPerId>> CostumeBonusesPerRarity;
    IndexedDictionary<std::string, std::shared_ptr<CostumeBonusesPerId>> MaxLevelCostumeBonuses;

    const std::vector<CostumeBonuses>& GetCostumeBonusLevels(int32_t rarity, const std::string& costumeBonusesId) const;
    int32_t GetMaxCostumeBonusLevel(int32_t rarity, const std::string& costumeBonusesId) const;
    bool HasMaxLevelCostumeBonus(int32_t bonusLevel, int32_t rarity, const std::string& costumeBonusesId,
                                 const std::string& maxLevelCostumeBonusesId) const;
    CostumeBonuses GetCostumeBonuses(int32_t bonusLevel, int32_t rarity, const std::string& costumeBonusesId,
                                     const std::string& maxLevelCostumeBonusesId) const;

    MODEL(CostumeConfiguration)
};

}  // namespace morvik

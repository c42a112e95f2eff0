/*
 * Turns the bonus level of a hero's costumes into a lasting per mil bonus. An id picks the table,
 * the rarity picks the row, and the bonus level picks the entry. From the last level on, a second
 * table can add an extra on top. The lookups build on each other and change nothing in the
 * configuration.
 */
#include "rules/model/heroes/configuration/costume_configuration.h"

#include <algorithm>

#include "rules/common/glh.h"

namespace morvik {

MODEL_MEMBERS(CostumeBonuses) = {
    MEMBER(AttackBonusPerMil),
    MEMBER(DefenseBonusPerMil),
    MEMBER(HealthBonusPerMil),
    MEMBER(ManaBonusPerMil),
};
MODEL_MEMBERS(CostumeBonusesPerBonusLevel) = {MEMBER(BonusLevels)};
MODEL_MEMBERS(CostumeBonusesPerId) = {MEMBER(Id), MEMBER(CostumeBonuses)};
MODEL_MEMBERS(CostumeConfiguration) = {
    MEMBER(CostumesXpLevelRequirement),
    MEMBER(CostumeSummonXpLevelRequirement),
    MEMBER(CostumeBonusesPerRarity, MappedBy("id")),
    MEMBER(MaxLevelCostumeBonuses, MappedBy("id")),
};

void CostumeBonuses::Add(const CostumeBonuses& other) {
    AttackBonusPerMil += other.AttackBonusPerMil;
    DefenseBonusPerMil += other.DefenseBonusPerMil;
    HealthBonusPerMil += other.HealthBonusPerMil;
    ManaBonusPerMil += other.ManaBonusPerMil;
}

const std::vector<CostumeBonuses>& CostumeConfiguration::GetCostumeBonusLevels(
    int32_t rarity, const std::string& costumeBonusesId) const {
    const std::string id = costumeBonusesId.empty() ? DefaultCostumeBonusesId : costumeBonusesId;
    // The returned reference leads into the table itself, so it holds only as long as the
    // configuration does.
    return At(GLH::Resolve(id, CostumeBonusesPerRarity)->CostumeBonuses, rarity - 1).BonusLevels;
}

int32_t CostumeConfiguration::GetMaxCostumeBonusLevel(int32_t rarity, const std::string& costumeBonusesId) const {
    return static_cast<int32_t>(GetCostumeBonusLevels(rarity, costumeBonusesId).size());
}

bool CostumeConfiguration::HasMaxLevelCostumeBonus(int32_t bonusLevel, int32_t rarity,
                                                   const std::string& costumeBonusesId,
                                                   const std::string& maxLevelCostumeBonusesId) const {
    // An empty id means that there is no extra, and the level table is then not looked up. A level
    // above the last one qualifies as well.
    return !maxLevelCostumeBonusesId.empty() && bonusLevel >= GetMaxCostumeBonusLevel(rarity, costumeBonusesId);
}

CostumeBonuses CostumeConfiguration::GetCostumeBonuses(int32_t bonusLevel, int32_t rarity,
                                                       const std::string& costumeBonusesId,
                                                       const std::string& maxLevelCostumeBonusesId) const {
    // Levels begin at 1, so 0 has no entry and would lead to index -1 below.
    if (bonusLevel <= 0) return {};
    // A costume that was fully grown before there was a further promotion gives one step more than there are.
    const int32_t highest = GetMaxCostumeBonusLevel(rarity, costumeBonusesId);
    // This is a copy because the extra is added to it, and the table must stay as it is. With 3
    // levels, bonus level 4 reads index 2, the same as level 3.
    CostumeBonuses bonuses = At(GetCostumeBonusLevels(rarity, costumeBonusesId), std::min(bonusLevel, highest) - 1);
    if (HasMaxLevelCostumeBonus(bonusLevel, rarity, costumeBonusesId, maxLevelCostumeBonusesId)) {
        const CostumeBonusesPerId& extra = *GLH::Resolve(maxLevelCostumeBonusesId, MaxLevelCostumeBonuses);
        // The extra has a single step, so its first entry is read whatever the bonus level is. An
        // attack bonus of 50 per mil with an extra of 20 becomes 70.
        bonuses.Add(At(At(extra.CostumeBonuses, rarity - 1).BonusLevels, 0));
    }
    return bonuses;
}

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/model/heroes/configuration/character_configuration.h"

namespace morvik {

class AlternativeFormConfiguration;
class WeaponDefinition;

// A hero of the catalogue, or a costume: a hero whose ParentHeroId names the one that it dresses.
class HeroConfiguration : public CharacterConfiguration {
public:
    int32_t Rarity = 0;  // 1 to 5
    std::string SpecialId;
    std::string Origin;      // the event that alone gives this hero
    bool IsTrainer = false;  // arrives fully grown and is there to be fed to others
    int64_t CanBeReceivedDate = 0;
    bool FeaturedInUi = false;
    std::string ParentHeroId;
    std::string CostumeBonusesId;          // empty for the default table
    std::string MaxLevelCostumeBonusesId;  // empty for none

    // The hero that a character of a battle turns into.
    static std::shared_ptr<HeroConfiguration> FromAlternativeForm(const AlternativeFormConfiguration& form,
                                                                  const CharacterInstance& replaced);

    bool IsCostume() const override { return !ParentHeroId.empty(); }
    bool GetIsHero() const override { return true; }
    // A costume answers those of its hero.
    std::string GetCostumeBonusesId(const BattleConfiguration& battle) const override;
    std::string GetMaxLevelCostumeBonusesId(const BattleConfiguration& battle) const override;
    int32_t GetRarity() const override { return Rarity; }

    bool HasOrigin() const { return !Origin.empty(); }
    bool CanBeReceived(int64_t atTime) const { return atTime >= CanBeReceivedDate; }
    int32_t GetMaxHealthWithWeapon(const LogicConfiguration& config, const WeaponDefinition& weapon,
                                   const HeroDefinition& hero) const;

    POLYMORPHIC_MODEL(HeroConfiguration, CharacterConfiguration)
};

// What an effect of a battle turns a character into.
class AlternativeFormConfiguration : public HeroConfiguration {
public:
    int32_t InheritedBaseHealthPercentagePerMil = 0;
    int32_t MaximumBaseHealth = 0;
    int32_t InheritedBonusAttackPerMil = 0;
    int32_t InheritedBonusDefensePerMil = 0;

    std::string GetCostumeBonusesId(const BattleConfiguration&) const override { return {}; }
    std::string GetMaxLevelCostumeBonusesId(const BattleConfiguration&) const override { return {}; }

    POLYMORPHIC_MODEL(AlternativeFormConfiguration, HeroConfiguration)
};

// Heroes that are stronger together.
class FamilyConfiguration {
public:
    static constexpr const char* MercenaryFamilyId = "mercenary";

    std::string Id;
    std::vector<std::string> PassiveSet;  // status effects
    std::vector<std::string> BonusSet;    // family bonuses
    std::string FamilySpecialId;          // may follow a member's special; empty for none
    int32_t SpecialTriggerChancePerMil = 0;

    MODEL(FamilyConfiguration)
};

}  // namespace morvik

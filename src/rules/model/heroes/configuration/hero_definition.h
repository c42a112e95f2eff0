#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "rules/model/heroes/configuration/hero_class_type.h"

namespace morvik {

class CharacterLevelUpConfiguration;
class HeroClassConfiguration;
class HeroConfiguration;
class LogicConfiguration;

// Nodes of the talent tree. Their order counts: a multiplier works only on the flat points that come before it.
using TalentNodeIds = OrderedSet<int32_t>;

// How far a character has come. A plain value: a copy shares nothing with its source.
class CharacterDefinition {
public:
    std::string Id;     // of the configuration
    int32_t Level = 0;  // within the ascension level; this and the next two count from 1
    int32_t AscensionLevel = 0;
    int32_t SpecialLevel = 0;
    std::optional<TalentNodeIds> UnlockedTalentNodeIds;  // none while none was ever unlocked
    int32_t PermanentCostumeBonusLevel = 0;

    int32_t UnlockedTalentNodesCount() const { return UnlockedTalentNodeIds ? UnlockedTalentNodeIds->Count() : 0; }
    TalentNodeIds GetUnlockedTalentNodesForUi() const { return UnlockedTalentNodeIds.value_or(TalentNodeIds()); }
    int32_t UnlockedTalentSkillNodeCount(const HeroClassConfiguration& classConfig, HeroClassType classType) const;

    bool HasMaxAscensionLevel(const HeroConfiguration& hero, const CharacterLevelUpConfiguration& levelUp) const;
    bool HasMaxLevel(const HeroConfiguration& hero, const CharacterLevelUpConfiguration& levelUp) const;
    bool HasAbsoluteMaxSpecialLevel(const HeroConfiguration& hero, const CharacterLevelUpConfiguration& levelUp) const;
    bool IsFullyLeveledUp(const LogicConfiguration& config) const;
    // Whoever is fully grown, or has come as far as the rules ask.
    bool CanLearnTalents(const LogicConfiguration& config) const;

    void Ascend();
    // For previews, on a copy.
    void TemporaryIncreaseCostumeBonusLevel(int32_t levelToAdd) { PermanentCostumeBonusLevel += levelToAdd; }

    // By id, ascension level, level, special level, talents, costume bonus.
    int32_t CompareTo(const CharacterDefinition& other) const;

    MODEL(CharacterDefinition)
};

// An owned hero, or a costume of one.
class HeroDefinition : public CharacterDefinition {
public:
    int32_t Xp = 0;                                // towards the next level
    std::optional<std::string> ParentHeroOwnedId;  // of a costume: who wears it

    static HeroDefinition BasicHeroWithId(std::string id);
    static HeroDefinition BasicCostumeWithIdAndParent(std::string id, std::string parentHeroOwnedId);

    bool IsCostume() const { return ParentHeroOwnedId && !ParentHeroOwnedId->empty(); }
    HeroDefinition Copy() const { return *this; }
    int32_t Compare(const HeroDefinition& other) const;

    MODEL(HeroDefinition, CharacterDefinition)
};

}  // namespace morvik

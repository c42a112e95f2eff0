#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

MORVIK_ENUM(TalentNodeClass, Stat, TalentSkill, Modifier, BigModifier)
MORVIK_ENUM(TalentBonusType, AttackIncrement, DefenseIncrement, HealthIncrement, TalentSkill, HealthMultiplier,
            AttackMultiplier, DefenseMultiplier, CriticalIncrement, HealingBonus, ManaBonus)

// What a node of the talent tree gives.
class TalentBonusConfiguration {
public:
    virtual ~TalentBonusConfiguration() = default;

    std::string Id;
    TalentBonusType BonusType = TalentBonusType::AttackIncrement;

    virtual TalentNodeClass NodeClass() const = 0;
    virtual int32_t Points() const { return 0; }
    virtual int32_t PerMil() const { return 0; }

    POLYMORPHIC_MODEL(TalentBonusConfiguration)
};

class TalentStatBonusConfiguration : public TalentBonusConfiguration {
public:
    int32_t BonusPoints = 0;

    TalentNodeClass NodeClass() const override { return TalentNodeClass::Stat; }
    int32_t Points() const override { return BonusPoints; }

    POLYMORPHIC_MODEL(TalentStatBonusConfiguration, TalentBonusConfiguration)
};

class TalentSkillBonusConfiguration : public TalentBonusConfiguration {
public:
    TalentNodeClass NodeClass() const override { return TalentNodeClass::TalentSkill; }

    POLYMORPHIC_MODEL(TalentSkillBonusConfiguration, TalentBonusConfiguration)
};

class TalentModifierBonusConfiguration : public TalentBonusConfiguration {
public:
    int32_t BonusPointsPerMil = 0;

    TalentNodeClass NodeClass() const override { return TalentNodeClass::Modifier; }
    int32_t PerMil() const override { return BonusPointsPerMil; }

    POLYMORPHIC_MODEL(TalentModifierBonusConfiguration, TalentBonusConfiguration)
};

class TalentBigModifierBonusConfiguration : public TalentBonusConfiguration {
public:
    int32_t BonusPointsPerMil = 0;

    TalentNodeClass NodeClass() const override { return TalentNodeClass::BigModifier; }
    int32_t PerMil() const override { return BonusPointsPerMil; }

    POLYMORPHIC_MODEL(TalentBigModifierBonusConfiguration, TalentBonusConfiguration)
};

// Makes the four kinds known to the mapper.
void AddTalentBonusKinds();

class TalentTreeNodeConfiguration {
public:
    int32_t Id = 0;        // its place in the tree's list
    std::string NodeType;  // each class says what a type gives
    int32_t HeroRarityRequired = 0;
    std::vector<int32_t> ParentNodeIds;  // one of them must be unlocked

    // From HeroClassConfiguration::Init() on.
    std::vector<int32_t> ChildNodes;
    int32_t SiblingNode = -1;  // the node that excludes this one

    MODEL(TalentTreeNodeConfiguration)
};

class HeroClassTalentsConfiguration {
public:
    HeroClassType ClassType = HeroClassType::None;
    std::string TalentSkillId;
    int32_t TalentSkillActivationPerMilPerNode = 0;
    IndexedDictionary<std::string, std::string> NodeTypeToTalentBonusId;

    MODEL(HeroClassTalentsConfiguration)
};

class TalentCostsConfiguration {
public:
    TalentNodeClass NodeClass = TalentNodeClass::Stat;
    std::vector<CompositeCost> UnlockCostPerRarity;  // only food and iron count
    std::vector<int32_t> UnlockEmblemsCostPerRarity;

    MODEL(TalentCostsConfiguration)
};

// The classes that a class quest admits.
class HeroClassGroup {
public:
    std::string Id;
    std::vector<HeroClassType> HeroClasses;

    MODEL(HeroClassGroup)
};

class TalentLearnedEvent : public GameProgressEventOf<GameProgressEventType::TalentLearned> {
public:
    TalentLearnedEvent(int32_t nodeId, std::string nodeType, std::string skillId, TalentBonusType bonusType)
        : NodeId(nodeId), NodeType(std::move(nodeType)), SkillId(std::move(skillId)), BonusType(bonusType) {}
    int32_t NodeId;
    std::string NodeType;
    std::string SkillId;
    TalentBonusType BonusType;
    std::string HeroId;  // of the configuration
    int32_t EmblemsUsed = 0;
};

// The one talent tree of all classes, what its nodes give to each class and what they cost. Where a list of events is
// passed, every node appends the event of its unlocking.
class HeroClassConfiguration {
public:
    using NodeEvents = std::vector<TalentLearnedEvent>;

    bool Enabled = false;  // talents count in the stats
    bool DebugCosts = false;
    int32_t TalentTreeXpLevelRequirement = 0;
    int32_t TalentTreeResetMinGemsCost = 0;
    int32_t TalentTreeResetGemsCostPerEmblemPerMil = 0;
    int32_t TalentTreeResetEmblemsTaxPerMil = 0;
    int32_t TalentDepthResourceCostIncrementPerMil = 0;
    int32_t EmblemsDonatedAfterTutorial = 0;
    int32_t TalentsFromPromotion = 0;  // from its top on heroes learn, though they may grow on; 0 for the last one
    std::vector<TalentTreeNodeConfiguration> TalentTree;
    IndexedDictionary<TalentNodeClass, std::shared_ptr<TalentCostsConfiguration>> TalentNodeCosts;
    IndexedDictionary<std::string, std::shared_ptr<TalentBonusConfiguration>> TalentBonusProperties;
    IndexedDictionary<HeroClassType, std::shared_ptr<HeroClassTalentsConfiguration>> ClassTalents;
    IndexedDictionary<std::string, std::shared_ptr<HeroClassGroup>> ClassGroups;

    // Finds children and siblings. Refuses a tree whose ids are not their places, or that runs in a circle.
    void Init();
    void Validate(const LogicConfiguration& config) const;

    const TalentTreeNodeConfiguration& GetNode(int32_t nodeId) const;
    const TalentBonusConfiguration& GetNodeTalentBonus(int32_t nodeId, HeroClassType heroClass,
                                                       NodeEvents* nodeEvents = nullptr) const;
    TalentNodeIds GetTalentSkillNodes(HeroClassType heroClass) const;
    int32_t MaxTalentSkillNodeCount(HeroClassType heroClass, int32_t heroRarity) const;

    // ---- prices ----

    int32_t GetTalentDepth(int32_t talentNode) const;
    CompositeCost GetResourceCost(int32_t nodeId, TalentNodeClass nodeClass, int32_t heroRarity) const;
    CompositeCost GetUnlockCost(int32_t nodeId, const HeroConfiguration& heroConfig,
                                NodeEvents* nodeEvents = nullptr) const;
    CompositeCost GetUnlockCost(const TalentNodeIds& nodeIds, const HeroConfiguration& heroConfig,
                                NodeEvents* nodeEvents = nullptr) const;
    int32_t GetTalentsResetEmblemsToReturn(const HeroConfiguration& heroConfig, const TalentNodeIds& unlearnedNodes,
                                           bool applyTax) const;
    int32_t GetTalentTreeResetGemsCost(int32_t emblemsToReturn) const;

private:
    void FindChildren();
    void FindSiblings();
    void RefuseCircles() const;
    int32_t EmblemsOf(TalentNodeClass nodeClass, int32_t heroRarity) const;

    bool _initialized = false;

    MODEL(HeroClassConfiguration)
};

}  // namespace morvik

/*
 * Links the talent tree, finds the bonus a node gives to a class, and prices unlocking and
 * resetting. Init() derives children and siblings from the parent ids and refuses a tree that
 * never ends. A node's id is also its index in the tree, and the lookups rely on that. Prices go
 * from the node to its bonus, from there to the node class, and then to the cost for the hero's
 * rarity. The same chain gives the emblems that a reset returns.
 */
#include "rules/model/heroes/configuration/hero_class_configuration.h"

#include <algorithm>
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/items_inventory.h"

namespace morvik {

namespace {

constexpr int32_t DebugEmblems = 1;
constexpr int32_t DebugResources = 100;

// Writes the link on both nodes, so that either one leads to the other.
void MakeSiblings(TalentTreeNodeConfiguration& a, TalentTreeNodeConfiguration& b) {
    a.SiblingNode = b.Id;
    b.SiblingNode = a.Id;
}

}  // namespace

MODEL_MEMBERS(TalentBonusConfiguration) = {MEMBER(Id), MEMBER(BonusType), TYPE_TAG(NodeClass)};
MODEL_MEMBERS(TalentStatBonusConfiguration) = {MEMBER(BonusPoints)};
MODEL_MEMBERS(TalentSkillBonusConfiguration) = {};
MODEL_MEMBERS(TalentModifierBonusConfiguration) = {MEMBER(BonusPointsPerMil)};
MODEL_MEMBERS(TalentBigModifierBonusConfiguration) = {MEMBER(BonusPointsPerMil)};
MODEL_MEMBERS(TalentTreeNodeConfiguration) = {
    MEMBER(Id),
    MEMBER(NodeType),
    MEMBER(HeroRarityRequired),
    MEMBER(ParentNodeIds),
};
MODEL_MEMBERS(HeroClassTalentsConfiguration) = {
    MEMBER(ClassType),
    MEMBER(TalentSkillId),
    MEMBER(TalentSkillActivationPerMilPerNode),
    MEMBER(NodeTypeToTalentBonusId),
};
MODEL_MEMBERS(TalentCostsConfiguration) = {
    MEMBER(NodeClass),
    MEMBER(UnlockCostPerRarity),
    MEMBER(UnlockEmblemsCostPerRarity),
};
MODEL_MEMBERS(HeroClassGroup) = {MEMBER(Id), MEMBER(HeroClasses)};
MODEL_MEMBERS(HeroClassConfiguration) = {
    MEMBER(Enabled),
    MEMBER(DebugCosts),
    MEMBER(TalentTreeXpLevelRequirement),
    MEMBER(TalentTreeResetMinGemsCost),
    MEMBER(TalentTreeResetGemsCostPerEmblemPerMil),
    MEMBER(TalentTreeResetEmblemsTaxPerMil),
    MEMBER(TalentDepthResourceCostIncrementPerMil),
    MEMBER(EmblemsDonatedAfterTutorial),
    MEMBER(TalentsFromPromotion, Optional),
    MEMBER(TalentTree),
    MEMBER(TalentNodeCosts, MappedBy("nodeClass")),
    MEMBER(TalentBonusProperties, MappedBy("id")),
    MEMBER(ClassTalents, MappedBy("classType")),
    MEMBER(ClassGroups, MappedBy("id")),
};

// A new kind of bonus must be added here as well as given its member list above.
void AddTalentBonusKinds() {
    ModelFamilyOf<TalentBonusConfiguration>()
        .Add<TalentStatBonusConfiguration>()
        .Add<TalentSkillBonusConfiguration>()
        .Add<TalentModifierBonusConfiguration>()
        .Add<TalentBigModifierBonusConfiguration>();
}

void HeroClassConfiguration::Init() {
    // FindChildren appends, so a second run would list each child twice, and forks would no longer
    // have exactly two children.
    if (_initialized) return;
    _initialized = true;
    // Children come first because FindSiblings reads their lists.
    FindChildren();
    FindSiblings();
    RefuseCircles();
}

void HeroClassConfiguration::FindChildren() {
    int32_t place = 0;
    for (const TalentTreeNodeConfiguration& node : TalentTree) {
        // Ids must run 0, 1, 2 and so on in list order, since they are used as indexes from here
        // on.
        GLH::AssertEqual(node.Id, place++);
        // Nodes are visited in order of their ids, so each child list comes out in rising order.
        for (const int32_t parentId : node.ParentNodeIds) At(TalentTree, parentId).ChildNodes.push_back(node.Id);
    }
}

// The two ways of a fork exclude each other, for one step or, where they stay apart, for two.
void HeroClassConfiguration::FindSiblings() {
    for (const TalentTreeNodeConfiguration& fork : TalentTree) {
        // Only exactly two children make a fork; a node with one child or with three sets no
        // siblings.
        if (fork.ChildNodes.size() != 2) continue;
        TalentTreeNodeConfiguration& a = At(TalentTree, fork.ChildNodes[0]);
        TalentTreeNodeConfiguration& b = At(TalentTree, fork.ChildNodes[1]);
        MakeSiblings(a, b);
        // If node 1 forks into 2 and 3, and these lead only to 4 and only to 5, then 4 and 5
        // become siblings too. If both lead to 4, the ways have met again and 4 gets no sibling
        // from this fork.
        if (a.ChildNodes.size() == 1 && b.ChildNodes.size() == 1 && a.ChildNodes != b.ChildNodes) {
            MakeSiblings(At(TalentTree, a.ChildNodes[0]), At(TalentTree, b.ChildNodes[0]));
        }
    }
}

// Walks up and down the tree must end: every node has to be reached once all its parents are.
void HeroClassConfiguration::RefuseCircles() const {
    TalentNodeIds reached;
    const auto isOpen = [&](int32_t nodeId) { return !reached.Contains(nodeId); };
    // Passes are repeated until one adds nothing; the -1 makes sure of a first pass. Nodes without
    // parents are reached at once, and the others follow when all their parents are in. Adding a
    // node again must not raise the count, or the loop would not end.
    for (int32_t before = -1; before < reached.Count();) {
        before = reached.Count();
        for (const TalentTreeNodeConfiguration& node : TalentTree) {
            if (!GLH::Any(node.ParentNodeIds, isOpen)) reached.Add(node.Id);
        }
    }
    // Nodes in a circle wait for each other and stay out. If 1 has the parents 0 and 2, and 2 has
    // the parent 1, only 0 is reached, and 1 is not equal to 3. GetTalentDepth needs this check,
    // as it would otherwise recurse without end.
    GLH::AssertWithContext(reached.Count() == std::ssize(TalentTree), "The talent tree runs in a circle");
}

// Is not part of Init() and needs the battle configuration, whose talent skills it looks up. The
// bonus ids checked here are the ones that GetNodeTalentBonus resolves later.
void HeroClassConfiguration::Validate(const LogicConfiguration& config) const {
    for (const auto& talents : ClassTalents.Values()) {
        GLH::AssertExists(talents->TalentSkillId, config.Battle->TalentSkills);
        GLH::AssertAllExist(talents->NodeTypeToTalentBonusId.Values(), TalentBonusProperties);
    }
}

const TalentTreeNodeConfiguration& HeroClassConfiguration::GetNode(int32_t nodeId) const {
    GLH::Assert(nodeId >= 0 && nodeId < std::ssize(TalentTree));
    return At(TalentTree, nodeId);
}

// The node knows only its type; the class maps that type to a bonus id. One tree thus serves all
// classes, and the same node can give different bonuses to different classes.
const TalentBonusConfiguration& HeroClassConfiguration::GetNodeTalentBonus(int32_t nodeId, HeroClassType heroClass,
                                                                           NodeEvents* nodeEvents) const {
    const TalentTreeNodeConfiguration& node = GetNode(nodeId);
    const HeroClassTalentsConfiguration& talents = *GLH::Resolve(heroClass, ClassTalents);
    const std::string& bonusId = GLH::Resolve(node.NodeType, talents.NodeTypeToTalentBonusId);
    const TalentBonusConfiguration& bonus = *GLH::Resolve(bonusId, TalentBonusProperties);
    // Hero and emblems are not known here; GetUnlockCost fills them in on this same entry.
    if (nodeEvents) nodeEvents->emplace_back(nodeId, node.NodeType, talents.TalentSkillId, bonus.BonusType);
    return bonus;
}

TalentNodeIds HeroClassConfiguration::GetTalentSkillNodes(HeroClassType heroClass) const {
    TalentNodeIds nodeIds;
    for (const TalentTreeNodeConfiguration& node : TalentTree) {
        // Whether a node is a skill node depends on the class, so the bonus has to be asked and
        // not the node.
        if (GetNodeTalentBonus(node.Id, heroClass).NodeClass() == TalentNodeClass::TalentSkill) nodeIds.Add(node.Id);
    }
    return nodeIds;
}

int32_t HeroClassConfiguration::MaxTalentSkillNodeCount(HeroClassType heroClass, int32_t heroRarity) const {
    // Goes by rarity alone, not by what a hero has unlocked.
    return GLH::Count(GetTalentSkillNodes(heroClass),
                      [&](int32_t nodeId) { return heroRarity >= GetNode(nodeId).HeroRarityRequired; });
}

// Counts the steps up to a node without parents, which has depth 0. Where ways meet, only the
// first listed parent is followed.
int32_t HeroClassConfiguration::GetTalentDepth(int32_t talentNode) const {
    const std::vector<int32_t>& parents = GetNode(talentNode).ParentNodeIds;
    return parents.empty() ? 0 : 1 + GetTalentDepth(parents.front());
}

CompositeCost HeroClassConfiguration::GetResourceCost(int32_t nodeId, TalentNodeClass nodeClass,
                                                      int32_t heroRarity) const {
    const CompositeCost& base = At(GLH::Resolve(nodeClass, TalentNodeCosts)->UnlockCostPerRarity, heroRarity - 1);
    // The surcharge grows evenly with depth. At depth 3 with 100 per mil the factor is 1300, so a
    // base of 500 food costs 650.
    const int32_t factorPerMil = GetTalentDepth(nodeId) * TalentDepthResourceCostIncrementPerMil + 1000;
    CompositeCost cost;
    // Debug costs replace only the base, so they still rise with the depth.
    cost.Food = (DebugCosts ? DebugResources : base.Food) * factorPerMil / 1000;
    cost.Iron = (DebugCosts ? DebugResources : base.Iron) * factorPerMil / 1000;
    return cost;
}

// Unlike food and iron, emblems do not grow with the depth of the node.
int32_t HeroClassConfiguration::EmblemsOf(TalentNodeClass nodeClass, int32_t heroRarity) const {
    return At(GLH::Resolve(nodeClass, TalentNodeCosts)->UnlockEmblemsCostPerRarity, heroRarity - 1);
}

CompositeCost HeroClassConfiguration::GetUnlockCost(int32_t nodeId, const HeroConfiguration& heroConfig,
                                                    NodeEvents* nodeEvents) const {
    // When events are wanted, this call appends one for the node. It has to come before the back()
    // calls below, which complete that entry.
    const TalentNodeClass nodeClass = GetNodeTalentBonus(nodeId, heroConfig.ClassType, nodeEvents).NodeClass();
    const int32_t emblems = DebugCosts ? DebugEmblems : EmblemsOf(nodeClass, heroConfig.Rarity);
    if (nodeEvents) {
        nodeEvents->back().HeroId = heroConfig.Id;
        nodeEvents->back().EmblemsUsed = emblems;
    }
    CompositeCost cost = GetResourceCost(nodeId, nodeClass, heroConfig.Rarity);
    // Emblems are paid as an item that belongs to the hero's class.
    cost.AddItem(ItemsInventory::GetEmblemItemId(heroConfig.ClassType), emblems);
    return cost;
}

CompositeCost HeroClassConfiguration::GetUnlockCost(const TalentNodeIds& nodeIds, const HeroConfiguration& heroConfig,
                                                    NodeEvents* nodeEvents) const {
    CompositeCost cost;
    // Each node is priced on its own and adds its own event; no nodes give an empty cost.
    for (const int32_t nodeId : nodeIds) cost.Add(GetUnlockCost(nodeId, heroConfig, nodeEvents));
    return cost;
}

int32_t HeroClassConfiguration::GetTalentsResetEmblemsToReturn(const HeroConfiguration& heroConfig,
                                                               const TalentNodeIds& unlearnedNodes,
                                                               bool applyTax) const {
    const int32_t emblems = GLH::Sum(unlearnedNodes, [&](int32_t nodeId) {
        return EmblemsOf(GetNodeTalentBonus(nodeId, heroConfig.ClassType).NodeClass(), heroConfig.Rarity);
    });
    // The tax is rounded down, in the player's favour: of 55 emblems at 100 per mil, 5 are kept
    // and 50 come back.
    return applyTax ? emblems - emblems * TalentTreeResetEmblemsTaxPerMil / 1000 : emblems;
}

int32_t HeroClassConfiguration::GetTalentTreeResetGemsCost(int32_t emblemsToReturn) const {
    // Without this, a reset that returns nothing would still cost the minimum.
    if (emblemsToReturn == 0) return 0;
    // At 500 per mil, 120 emblems come to 60 gems; with a minimum of 75 the player pays 75.
    return std::max(TalentTreeResetMinGemsCost, emblemsToReturn * TalentTreeResetGemsCostPerEmblemPerMil / 1000);
}

}  // namespace morvik

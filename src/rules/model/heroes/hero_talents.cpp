/*
 * Prices, checks and applies changes to a hero's talent tree. A change is given as the complete
 * set of wanted nodes; comparing it with the current set yields the nodes to pay for and those to
 * give back. The Can methods report whether a change is possible, and the applying methods assert
 * that answer before they pay, write the nodes and refresh the war score and teams. A hero and its
 * costumes share one tree, so the node sets of the costumes are written along with the hero's own.
 */
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// Set difference: {0, 1, 3} without {0, 1} leaves {3}.
TalentNodeIds Without(const TalentNodeIds& nodeIds, const TalentNodeIds& others) {
    return GLH::Where(nodeIds, [&](int32_t nodeId) { return !others.Contains(nodeId); });
}

bool HasAnyOf(const TalentNodeIds& nodeIds, const std::vector<int32_t>& wanted) {
    return GLH::Any(wanted, [&](int32_t nodeId) { return nodeIds.Contains(nodeId); });
}

// Looks at each node against the whole set, so the order of the nodes does not matter. An empty
// set is valid, which lets a change give back everything.
bool IsValidTree(const TalentNodeIds& nodeIds, int32_t rarity, const HeroClassConfiguration& classes) {
    return !GLH::Any(nodeIds, [&](int32_t nodeId) {
        const TalentTreeNodeConfiguration& node = classes.GetNode(nodeId);
        // One unlocked parent is enough. A node without parents is a root and cannot be cut off.
        const bool isCutOff = !node.ParentNodeIds.empty() && !HasAnyOf(nodeIds, node.ParentNodeIds);
        return rarity < node.HeroRarityRequired || isCutOff || nodeIds.Contains(node.SiblingNode);
    });
}

// The root, or the children of the first node at which the hero's way ends.
std::vector<int32_t> NextNodes(const TalentNodeIds& unlocked, const HeroClassConfiguration& classes) {
    // Node 0 is the root of the tree.
    if (unlocked.Empty()) return {0};
    for (const int32_t nodeId : unlocked) {
        const std::vector<int32_t>& children = classes.GetNode(nodeId).ChildNodes;
        // A leaf ends up here too: it has no children, so the empty list is returned and nothing
        // is left to unlock.
        if (!HasAnyOf(unlocked, children)) return children;
    }
    return {};
}

}  // namespace

bool Heroes::AreTalentsUnlocked() const {
    return Present(_progress).Progression->XpLevel >= Config().HeroClass->TalentTreeXpLevelRequirement;
}

// With {0, 1} unlocked and {0, 2} wanted, node 1 is given back and node 2 is paid for, while node
// 0 costs nothing. The optional nodeEvents is handed on to GetUnlockCost for the nodes that are
// new.
CompositeCost Heroes::GetTalentTreeChangesCost(const std::string& ownedHeroId, const TalentNodeIds& nodeIds,
                                               std::vector<TalentLearnedEvent>* nodeEvents) const {
    const HeroClassConfiguration& classes = *Config().HeroClass;
    const HeroDefinition& hero = Definition(ownedHeroId);
    const HeroConfiguration& configuration = ConfigurationOf(hero);
    const TalentNodeIds current = hero.GetUnlockedTalentNodesForUi();
    // The last argument asks for the taxed amount, as in a reset paid with gems.
    const int32_t returned = classes.GetTalentsResetEmblemsToReturn(configuration, Without(current, nodeIds), true);
    CompositeCost cost = classes.GetUnlockCost(Without(nodeIds, current), configuration, nodeEvents);
    // Returned emblems enter as a negative amount and so offset the emblems that the new nodes
    // cost.
    cost.AddItem(ItemsInventory::GetEmblemItemId(configuration.ClassType), -returned);
    // Gold is the balance that gem prices are taken from; CanResetTalentTree compares the same
    // price with it. The value is assigned, so it replaces whatever the unlock cost held there.
    cost.Gold = classes.GetTalentTreeResetGemsCost(returned);
    return cost;
}

OperationResult Heroes::CanApplyTalentTreeChanges(const std::string& ownedHeroId, const TalentNodeIds& nodeIds) const {
    // Locked talents are a broken precondition here, not a result, so callers have to ask
    // AreTalentsUnlocked first.
    GLH::Assert(AreTalentsUnlocked());
    const HeroDefinition& hero = Definition(ownedHeroId);
    if (!hero.CanLearnTalents(Config())) return OperationResult::NotEnoughLevel;
    const HeroConfiguration& configuration = ConfigurationOf(hero);
    if (configuration.ClassType == HeroClassType::None ||
        !IsValidTree(nodeIds, configuration.Rarity, *Config().HeroClass)) {
        return OperationResult::InvalidTalentTree;
    }
    const CompositeCost cost = GetTalentTreeChangesCost(ownedHeroId, nodeIds);
    // A price above the storage capacity cannot be saved up for, so it is told apart from a mere
    // lack of resources, which CanApply reports.
    const BaseState& base = *_progress->Base;
    if (base.GetStorageCapacity(ResourceType::Food) < cost.Food ||
        base.GetStorageCapacity(ResourceType::Iron) < cost.Iron) {
        return OperationResult::ResourceCostOverCapacity;
    }
    return cost.CanApply(*_progress);
}

void Heroes::ApplyTalentTreeChanges(const ApplyTalentTreeChangesOperation& operation) {
    GLH::AssertEqual(CanApplyTalentTreeChanges(operation.OwnedHeroId, operation.NodeIds), OperationResult::Ok);
    std::vector<TalentLearnedEvent> learned;
    // The cost is the difference from the nodes the hero has now, so it must be computed and paid
    // before they are overwritten below.
    GetTalentTreeChangesCost(operation.OwnedHeroId, operation.NodeIds, &learned).Apply(*_progress);
    for (TalentLearnedEvent& event : learned) _progress->RecordChange(std::move(event));

    KeyHeroDefinitionPair& hero = OwnedHero(operation.OwnedHeroId);
    hero.HeroDefinition.UnlockedTalentNodeIds = operation.NodeIds;
    for (HeroDefinition* costume : hero.CostumeDefinitions()) {
        // Costumes that cannot learn talents yet are left out; LevelUpHero copies the hero's nodes
        // to them once they can.
        if (costume->CanLearnTalents(Config())) costume->UnlockedTalentNodeIds = operation.NodeIds;
    }
    UpdateWarScore();
    RecordTeamsUsing(operation.OwnedHeroId);
}

// A token gives all of them back; gems only those that the tax leaves.
int32_t Heroes::EmblemsOfReset(const HeroDefinition& hero, bool payWithToken) const {
    return Config().HeroClass->GetTalentsResetEmblemsToReturn(ConfigurationOf(hero), hero.GetUnlockedTalentNodesForUi(),
                                                              !payWithToken);
}

OperationResult Heroes::CanResetTalentTree(const std::string& ownedHeroId, bool payWithToken) const {
    if (payWithToken) {
        const int32_t tokens =
            Present(_progress).Inventory->GetItemAmount(InventoryConfiguration::HeroTalentsResetTokenItemId);
        return tokens < 1 ? OperationResult::NotEnoughItems : OperationResult::Ok;
    }
    // The price follows the number of emblems that come back after the tax, not the number once
    // spent.
    const int32_t price =
        Config().HeroClass->GetTalentTreeResetGemsCost(EmblemsOfReset(Definition(ownedHeroId), false));
    return _progress->Gold < price ? OperationResult::NotEnoughGems : OperationResult::Ok;
}

void Heroes::ResetTalentTree(const ResetTalentTreeOperation& operation) {
    GLH::AssertEqual(CanResetTalentTree(operation.OwnedHeroId, operation.PayWithToken), OperationResult::Ok);
    KeyHeroDefinitionPair& hero = OwnedHero(operation.OwnedHeroId);
    // Counted from the unlocked nodes, so this has to come before they are cleared.
    const int32_t emblems = EmblemsOfReset(hero.HeroDefinition, operation.PayWithToken);

    std::vector<HeroDefinition*> definitions = hero.CostumeDefinitions();
    definitions.push_back(&hero.HeroDefinition);
    for (HeroDefinition* definition : definitions) {
        // Clears the set but keeps it present; a definition that never had one stays without.
        if (definition->UnlockedTalentNodeIds) definition->UnlockedTalentNodeIds->Clear();
    }
    if (operation.PayWithToken) {
        _progress->AddItem(InventoryConfiguration::HeroTalentsResetTokenItemId, -1);
    } else {
        // This branch runs without a token, so emblems is the taxed count, the same one that
        // CanResetTalentTree priced.
        _progress->AddGold(-Config().HeroClass->GetTalentTreeResetGemsCost(emblems));
    }
    _progress->AddItem(ItemsInventory::GetEmblemItemId(ConfigurationOf(hero.HeroDefinition).ClassType), emblems);
    UpdateWarScore();
    RecordTeamsUsing(operation.OwnedHeroId);
}

bool Heroes::CanUnlockNextTalentTreeNode(const std::string& ownedHeroId) const {
    // Must come first, because CanApplyTalentTreeChanges asserts that talents are unlocked.
    if (!AreTalentsUnlocked()) return false;
    const TalentNodeIds unlocked = Definition(ownedHeroId).GetUnlockedTalentNodesForUi();
    // Tries each candidate on a copy of the current nodes, so a node that is allowed but too
    // expensive does not count.
    return GLH::Any(NextNodes(unlocked, *Config().HeroClass), [&](int32_t nodeId) {
        TalentNodeIds extended = unlocked;
        extended.Add(nodeId);
        return CanApplyTalentTreeChanges(ownedHeroId, extended) == OperationResult::Ok;
    });
}

}  // namespace morvik

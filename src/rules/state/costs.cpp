/*
 * Checks, takes and gives back the price of an action against the balances in GameProgress.
 * CanApply names the first thing that is lacking, and Apply then books the negative amounts
 * without looking again; CanUnapply and Unapply are the pair for giving back. CompositeCost adds
 * items around the resource rules of Cost, while SimpleCost derives its single resource from the
 * four amounts.
 */
#include "rules/state/costs.h"

#include <algorithm>

#include "rules/common/glh.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(Cost) = {
    MEMBER(Gold, Optional),
    MEMBER(Food, Optional),
    MEMBER(Iron, Optional),
    MEMBER(Recruits, Optional),
};
// Amount and Resource are not in the JSON, so they are worked out once the inherited amounts have
// been read.
MODEL_MEMBERS(SimpleCost) = {AFTER_READ(Validate)};
MODEL_MEMBERS(CompositeCost) = {MEMBER(ItemToCount, Optional)};

int32_t Cost::GetAmount(ResourceType type) const {
    switch (type) {
        case ResourceType::Gold: return Gold;
        case ResourceType::Food: return Food;
        case ResourceType::Iron: return Iron;
        case ResourceType::Recruits: return Recruits;
        default: return 0;
    }
}

// A cost of 500 food against 320 in store gives 180; with 700 in store it gives 0, not -200.
int32_t Cost::GetMissingAmount(ResourceType type, const GameProgress& state) const {
    if (type != ResourceType::Food && type != ResourceType::Iron) return 0;
    return std::max(0, GetAmount(type) - state.GetResourceAmount(type));
}

// The order decides what is reported when several resources are short: recruits, gems, food, iron.
OperationResult Cost::CanApply(const GameProgress& state) const {
    if (state.Recruits < Recruits) return OperationResult::NotEnoughRecruits;
    // A cost without gems passes even when the balance is below zero.
    if (Gold > 0 && state.Gold < Gold) return OperationResult::NotEnoughGems;
    if (state.Food < Food) return OperationResult::NotEnoughFood;
    if (state.Iron < Iron) return OperationResult::NotEnoughIron;
    return OperationResult::Ok;
}

void Cost::Apply(GameProgress& state) const {
    state.AddGold(-Gold);
    state.AddFood(-Food, false);
    state.AddIron(-Iron, false);
    state.AddRecruits(-Recruits, false);
}

OperationResult Cost::CanUnapply(const GameProgress& state) const {
    for (const ResourceType type : {ResourceType::Food, ResourceType::Iron, ResourceType::Recruits}) {
        // A store may be filled to the brim: with a capacity of 1000 and 800 held, 200 can come
        // back but 201 cannot. Gems have no capacity to check.
        if (state.GetResourceAmount(type) + GetAmount(type) > state.Base->GetStorageCapacity(type)) {
            return OperationResult::OutOfStorage;
        }
    }
    return OperationResult::Ok;
}

void Cost::Unapply(GameProgress& state) const {
    state.AddGold(Gold);
    state.AddFood(Food, true);
    state.AddIron(Iron, true);
    state.AddRecruits(Recruits, true);
}

SimpleCost::SimpleCost(int32_t amount, ResourceType type) {
    switch (type) {
        case ResourceType::Gold: Gold = amount; break;
        case ResourceType::Food: Food = amount; break;
        case ResourceType::Iron: Iron = amount; break;
        case ResourceType::Recruits: Recruits = amount; break;
        // Any other type leaves all amounts at 0 and Resource at None.
        default: break;
    }
    Validate();
}

// The constructor cannot do this: with an amount of 0, Validate finds no resource and leaves None,
// so the type is set by hand.
SimpleCost SimpleCost::Free(ResourceType type) {
    SimpleCost cost;
    cost.Resource = type;
    return cost;
}

void SimpleCost::Validate() {
    Amount = Gold + Food + Iron + Recruits;
    for (const ResourceType type :
         {ResourceType::Gold, ResourceType::Food, ResourceType::Iron, ResourceType::Recruits}) {
        if (GetAmount(type) < 1) continue;
        // The sum matches only if the other amounts add up to nothing: 5 gold alone pass, but 5
        // gold and 3 food give 8 against 5 and fail. If no amount reaches 1, this line is not met
        // and Resource stays as it was.
        GLH::AssertEqual(Amount, GetAmount(type));
        Resource = type;
        return;
    }
}

void CompositeCost::Validate(const InventoryConfiguration& inventory) const {
    if (ItemToCount) GLH::AssertAllExist(ItemToCount->Keys(), inventory.Items);
}

OperationResult CompositeCost::CanApply(const GameProgress& state) const {
    if (ItemToCount) {
        for (const auto& [itemId, count] : *ItemToCount) {
            if (state.Inventory->GetItemAmount(itemId) < count) return OperationResult::NotEnoughItems;
        }
    }
    return Cost::CanApply(state);
}

void CompositeCost::Apply(GameProgress& state) const {
    Cost::Apply(state);
    if (!ItemToCount) return;
    for (const auto& [itemId, count] : *ItemToCount) state.AddItem(itemId, -count);
}

void CompositeCost::Unapply(GameProgress& state) const {
    Cost::Unapply(state);
    if (!ItemToCount) return;
    for (const auto& [itemId, count] : *ItemToCount) state.AddItem(itemId, count);
}

CompositeCost CompositeCost::Multiply(int32_t times) const {
    CompositeCost product;
    product.Gold = Gold * times;
    product.Food = Food * times;
    product.Iron = Iron * times;
    product.Recruits = Recruits * times;
    // The product has a dictionary even when this cost has none, so its items can be read without
    // a check.
    product.ItemToCount.emplace();
    if (!ItemToCount) return product;
    for (const auto& [itemId, count] : *ItemToCount) product.AddItem(itemId, count * times);
    return product;
}

void CompositeCost::Add(const CompositeCost& other) {
    Gold += other.Gold;
    Food += other.Food;
    Iron += other.Iron;
    Recruits += other.Recruits;
    // Counts that are all 0 are not taken over, and so create no dictionary here.
    if (!other.HasItems()) return;
    for (const auto& [itemId, count] : other.ItemToCount->Entries()) AddItem(itemId, count);
}

void CompositeCost::AddItem(const std::string& itemId, int32_t amount) {
    if (!ItemToCount) ItemToCount.emplace();
    // Counts add up: 2 and then 3 of one item give 5, and an unlisted item starts from 0.
    ItemToCount->SetItem(itemId, GLH::Lookup(*ItemToCount, itemId) + amount);
}

// Entries that have come to 0, as after adding 2 and then -2, do not count as items.
bool CompositeCost::HasItems() const {
    return ItemToCount && GLH::Any(ItemToCount->Values(), [](int32_t count) { return count != 0; });
}

}  // namespace morvik

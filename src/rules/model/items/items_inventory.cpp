/*
 * Holds the player's stacks by item id, answers queries about them and applies refills. Init must
 * run before use, since the link to the progress and the stacks' configurations are not stored.
 * Changes of amount go through AddItem, which also creates and removes stacks and records the
 * event; UseRefillItem takes its item that way before it adds the resource or energy.
 */
#include "rules/model/items/items_inventory.h"

#include "core/support/string_utils.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/hero_class_type.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

// Config is left out; Init finds it again by Id.
MODEL_MEMBERS(ItemData) = {MEMBER(Id), MEMBER(Amount)};
MODEL_MEMBERS(ItemsInventory) = {MEMBER(_inventory)};
MODEL_MEMBERS(UseRefillItemOperation) = {MEMBER(ItemId)};

void AddItemOperations(OperationRules& rules) {
    rules.Add<UseRefillItemOperation>([](GameProgress& state, auto& use) { state.Inventory->UseRefillItem(use); });
}

// Members are initialised in the order of their declaration, so Id is read from config before
// config is moved away.
ItemData::ItemData(std::shared_ptr<const ItemConfiguration> config, int32_t amount)
    : Id(Present(config).Id), Amount(amount), Config(std::move(config)) {}

void ItemData::Init(const InventoryConfiguration& inventory) { Config = GLH::Resolve(Id, inventory.Items); }

void ItemsInventory::Init(GameProgress& progress, bool) {
    _progress = &progress;
    for (const auto& stack : _inventory.Values()) stack->Init(*progress.Config->Inventory);
}

int32_t ItemsInventory::GetItemAmount(std::string_view itemId) const {
    const auto* stack = _inventory.TryGetValue(itemId);
    return stack ? (*stack)->Amount : 0;
}

// False both for an item that is not owned and for one of another type.
bool ItemsInventory::HasItem(std::string_view itemId, ItemType type) const {
    const auto* stack = _inventory.TryGetValue(itemId);
    return stack && (*stack)->Config->ItemType() == type;
}

std::vector<std::shared_ptr<const ItemData>> ItemsInventory::GetItems(ItemType type) const {
    std::vector<std::shared_ptr<const ItemData>> stacks;
    for (const auto& stack : _inventory.Values()) {
        if (stack->Config->ItemType() != type) continue;
        // Only this list hides the key; GetItemAmount and HasItem still report it.
        const bool hidden = stack->Id == InventoryConfiguration::LotteryCostumeKeyItemId &&
                            !_progress->Config->Events->RecurringCostumeEventsEnabled;
        if (!hidden) stacks.push_back(stack);
    }
    return stacks;
}

// The pointer leads to the item's configuration, not to the stack, so it says nothing of the
// amount.
const RefillItemConfiguration* ItemsInventory::GetRefill(RefillType type) const {
    for (const auto& stack : _inventory.Values()) {
        const auto* refill = stack->Config->As<RefillItemConfiguration>();
        if (refill && refill->TypeOfRefill == type) return refill;
    }
    return nullptr;
}

int32_t ItemsInventory::GetEmblemAmount(HeroClassType classType) const {
    return GetItemAmount(GetEmblemItemId(classType));
}

// Must match the pattern that HeroEmblemItemConfiguration::Validate demands.
std::string ItemsInventory::GetEmblemItemId(HeroClassType classType) {
    return "emblem_" + StringUtils::ToLowerInvariant(NameOf(classType));
}

OrderedSet<std::string> ItemsInventory::GetOwnedCostumesForHeroId(std::string_view heroId) const {
    OrderedSet<std::string> costumeIds;
    for (const auto& stack : _inventory.Values()) {
        if (stack->Config->ItemType() != ItemType::Costume) continue;
        // Not null after the test above, as CostumeItemConfiguration is the only class with this
        // type.
        const auto* costume = stack->Config->As<CostumeItemConfiguration>();
        if (costume->ParentHeroId == heroId) costumeIds.Add(costume->CostumeId);
    }
    return costumeIds;
}

void ItemsInventory::AddItem(const std::string& itemId, int32_t amount) {
    GameProgress& progress = Present(_progress);
    // Checked before anything changes: taking 4 from a stack of 3 gives -1 and fails with the
    // stack intact.
    GLH::AssertWithContext(GetItemAmount(itemId) + amount >= 0, itemId);
    if (!_inventory.ContainsKey(itemId)) {
        const auto& config = GLH::Resolve(itemId, progress.Config->Inventory->Items);
        // A new stack starts at 0, so that the addition below serves new and old stacks alike.
        _vacantPlaces.Add(_inventory, itemId, std::make_shared<ItemData>(config, 0));
    }
    // A copy of the pointer, not a reference into the dictionary: it keeps the stack alive for the
    // event when the entry is removed below.
    const std::shared_ptr<ItemData> stack = _inventory.Item(itemId);
    stack->Amount += amount;
    if (stack->Amount == 0) _vacantPlaces.Remove(_inventory, itemId);
    progress.RecordChange(ItemCountChangedEvent(stack, amount));
}

void ItemsInventory::UseRefillItem(const UseRefillItemOperation& operation) {
    GameProgress& progress = Present(_progress);
    const auto* refill = progress.Config->Inventory->GetItem(operation.ItemId).As<RefillItemConfiguration>();
    GLH::AssertNotNull(refill);
    GLH::AssertExists(operation.ItemId, _inventory);
    // Both checks come first, so a failed one costs no item. The configuration outlives the stack,
    // so refill stays valid even if this was the last one.
    AddItem(operation.ItemId, -1);

    // Measured against the stock as it is now; without room a Full refill adds 0, though the item
    // is already taken.
    const int32_t amount = refill->GetObtainableAmount(progress);
    switch (refill->TypeOfRefill) {
        case RefillType::Food: return progress.AddFood(amount, false);
        case RefillType::Iron: return progress.AddIron(amount, false);
        case RefillType::PveEnergy: return progress.AddPveEnergy(amount);
        case RefillType::PvpEnergy: return progress.AddPvpEnergy(amount);
        case RefillType::AllianceEnergy: return progress.AddAllianceEnergy(amount);
    }
    throw GameLogicException("Unsupported item refill type: " + NameOf(refill->TypeOfRefill));
}

}  // namespace morvik

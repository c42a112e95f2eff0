/*
 * Changes what the player owns and reads back what was spent. The Add methods drop an amount of 0,
 * and gems, food, iron, recruits and XP then change the value first and record an event after it,
 * so that the event carries the result. Food, iron and recruits go through Store(), which holds
 * them to the capacity of the base, and count for missions unless they were the player's already.
 * GetLastEntityCosts() works from the recorded events, so it has to be asked before they are
 * polled.
 */
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

// The shared rules of the root: resources, ids, chance, what was spent.

namespace morvik {

// With the popup switched off the terms count as accepted, whatever the version. Otherwise an
// accepted version 3 fails once the current one is 4.
bool GameProgress::HasAcceptedCurrentTerms() const {
    const LegalConfiguration& legal = *Config->Legal;
    return !legal.TermsOfServicePopupEnabled || AcceptedTermsLastVersion >= legal.TermsOfServiceCurrentVersion;
}

// Gems have no capacity and are not reported to missions here. The check follows the change:
// taking 50 from 30 leaves -20 in Gold when it fails.
void GameProgress::AddGold(int32_t amount) {
    if (amount == 0) return;
    Gold += amount;
    GLH::Assert(Gold >= 0);
    RecordChange(GoldChangedEvent(amount, Gold));
}

namespace {

// Answers the change. What the store cannot hold is lost, and so is what is above a capacity that was lowered.
int32_t Store(int32_t& resource, int32_t amount, int32_t capacity) {
    // Kept to answer the real change: adding 20 to 90 with a capacity of 100 stores 100 and
    // answers 10.
    const int32_t before = resource;
    // The limit holds for taking away as well. If 120 are stored and the capacity has dropped to
    // 100, taking 5 leaves 100 and answers -20.
    resource = std::min(resource + amount, capacity);
    GLH::Assert(resource >= 0);
    return resource - before;
}

}  // namespace

void GameProgress::AddFood(int32_t amount, bool alreadyOwned) {
    if (amount == 0) return;
    const int32_t delta = Store(Food, amount, Base->GetStorageCapacity(ResourceType::Food));
    // Recorded even if the store was full, then with a delta of 0.
    RecordChange(FoodChangedEvent(delta, Food));
    // Missions get the change that took place, not the amount asked for.
    if (!alreadyOwned) Missions->ProcessEvent(ResourceChangedMissionEvent(ResourceType::Food, delta, false));
}

void GameProgress::AddIron(int32_t amount, bool alreadyOwned) {
    if (amount == 0) return;
    const int32_t delta = Store(Iron, amount, Base->GetStorageCapacity(ResourceType::Iron));
    RecordChange(IronChangedEvent(delta, Iron));
    if (!alreadyOwned) Missions->ProcessEvent(ResourceChangedMissionEvent(ResourceType::Iron, delta, false));
}

void GameProgress::AddRecruits(int32_t amount, bool alreadyOwned) {
    if (amount == 0) return;
    const int32_t delta = Store(Recruits, amount, Base->GetStorageCapacity(ResourceType::Recruits));
    RecordChange(RecruitsChangedEvent(delta, Recruits));
    if (!alreadyOwned) Missions->ProcessEvent(ResourceChangedMissionEvent(ResourceType::Recruits, delta, false));
}

void GameProgress::AddXp(int32_t amount) {
    if (amount == 0) return;
    const int32_t levelForWar = Config->Alliance->PlayerLevelRequirementForWar;
    // Read before the XP is added, as the level may rise in the next call.
    const bool wasBelowLevelForWar = Progression->XpLevel < levelForWar;
    Progression->AddXp(amount);
    // Only the step across the required level matters. If that is 10, going from 9 to 11 updates
    // the war score, going from 10 to 11 does not.
    if (wasBelowLevelForWar && Progression->XpLevel >= levelForWar) Heroes->UpdateWarScore();
    RecordChange(XpChangedEvent(amount));
    Missions->ProcessEvent(XpGainedMissionEvent(amount));
}

void GameProgress::AddItem(const std::string& itemId, int32_t amount) {
    if (amount != 0) Inventory->AddItem(itemId, amount);
}

void GameProgress::AddPveEnergy(int32_t amount) {
    if (amount != 0) PveEnergy.AddAmount(amount);
}
void GameProgress::AddPvpEnergy(int32_t amount) {
    if (amount != 0) PvpEnergy.AddAmount(amount);
}
// Alliance energy is kept in TitanEnergy.
void GameProgress::AddAllianceEnergy(int32_t amount) {
    if (amount != 0) TitanEnergy.AddAmount(amount);
}

// A type that is not kept here answers 0, just like an empty store.
int32_t GameProgress::GetResourceAmount(ResourceType type) const {
    switch (type) {
        case ResourceType::Food: return Food;
        case ResourceType::Iron: return Iron;
        case ResourceType::Recruits: return Recruits;
        default: return 0;
    }
}

// Always counts as newly earned. To give back a cost, call AddFood() and its like with
// alreadyOwned set.
void GameProgress::AddResource(ResourceType type, int32_t amount) {
    switch (type) {
        case ResourceType::Food: return AddFood(amount, false);
        case ResourceType::Iron: return AddIron(amount, false);
        case ResourceType::Recruits: return AddRecruits(amount, false);
        default: return;
    }
}

// The counter is stored with the state, so ids go on after loading and do not start over.
std::string GameProgress::GenerateUniqueId() { return std::to_string(_nextUniqueId++); }

// Takes one draw and walks along the weights. For 2, 0, 3 the sum is 5: a draw of 1 falls below 0
// at index 0, a draw of 2 only at index 2.
int32_t GameProgress::GetWeightedRandomIndex(IRandom& random, std::span<const int32_t> weights) {
    int32_t sum = 0;
    for (const int32_t weight : weights) sum += weight;
    int32_t rest = random.NextInt(sum);
    for (size_t i = 0; i < weights.size(); i++) {
        rest -= weights[i];
        // Strictly below 0, so that a weight of 0 is not chosen when the rest is exactly 0.
        if (rest < 0) return static_cast<int32_t>(i);
    }
    // Reached with an empty list or zero weights and a draw of 0. The first number in the message
    // is what remained after the subtractions, not the draw.
    throw GameLogicException("Failed to compute a random weighted index: " + std::to_string(rest) + "/" +
                             std::to_string(sum));
}

// One entry for each loss of gems or items, as a positive amount: two losses of 10 gems stay two
// entries, and gains are not set against them. Food, iron, recruits and energy are left out.
std::vector<EntityIdWithAmount> GameProgress::GetLastEntityCosts() const {
    std::vector<EntityIdWithAmount> costs;
    for (const auto& event : _pendingEvents) {
        if (const auto* gold = dynamic_cast<const GoldChangedEvent*>(event.get()); gold && gold->Delta < 0) {
            costs.push_back({EntityType::Gold, std::nullopt, -gold->Delta});
        }
        if (const auto* item = dynamic_cast<const ItemCountChangedEvent*>(event.get()); item && item->Change < 0) {
            costs.push_back({EntityType::Item, item->ChangedItemData->Id, -item->Change});
        }
    }
    return costs;
}

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/vacant_places.h"
#include "core/json/model.h"
#include "rules/model/items/item_data.h"
#include "rules/model/items/item_type.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

class GameProgress;
class RefillItemConfiguration;
class UseRefillItemOperation;
enum class HeroClassType : int32_t;

class ItemCountChangedEvent : public GameProgressEventOf<GameProgressEventType::ItemCountChanged> {
public:
    ItemCountChangedEvent(std::shared_ptr<const ItemData> stack, int32_t change)
        : ChangedItemData(std::move(stack)), Change(change) {}
    std::shared_ptr<const ItemData> ChangedItemData;  // the live stack; one that was used up holds 0
    int32_t Change;
    std::string ToString() const override {
        return NameOf(Type()) + " " + ChangedItemData->Id + " by " + std::to_string(Change);
    }
};

// The player's items. A stack holds at least one; it is removed when it is used up.
class ItemsInventory {
public:
    void Init(GameProgress& progress, bool firstTime);

    int32_t GetItemAmount(std::string_view itemId) const;
    bool HasItem(std::string_view itemId, ItemType type) const;
    // The costume key is hidden while there are no costume events.
    std::vector<std::shared_ptr<const ItemData>> GetItems(ItemType type) const;
    const RefillItemConfiguration* GetRefill(RefillType type) const;  // the first one owned, or null
    int32_t GetEmblemAmount(HeroClassType classType) const;
    static std::string GetEmblemItemId(HeroClassType classType);
    // The ids of the costumes for whose items the player has a stack.
    OrderedSet<std::string> GetOwnedCostumesForHeroId(std::string_view heroId) const;

    // The one way in and out. Fails for an id that is not configured, and when more is taken than there is.
    void AddItem(const std::string& itemId, int32_t amount);
    void UseRefillItem(const UseRefillItemOperation& operation);

private:
    GameProgress* _progress = nullptr;
    IndexedDictionary<std::string, std::shared_ptr<ItemData>> _inventory;
    VacantPlaces _vacantPlaces;

    MODEL(ItemsInventory)
};

}  // namespace morvik

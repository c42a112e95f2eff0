#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "rules/common/entity.h"

namespace morvik {

class GameProgress;
class LogicConfiguration;

// How much of what is to be taken back the player still has.
struct ResolvedEntitiesToRemove {
    std::vector<EntityIdWithAmount> Missing;
    std::vector<EntityIdWithAmount> Available;
    std::vector<std::string> HeroesToRemove;  // this and the next are owned ids
    std::vector<std::string> WeaponsToRemove;

    // The gems that stand in for what is missing.
    int32_t CalculateConvertedGold(const LogicConfiguration& config) const;
};

// Takes back what a refunded purchase has given. No operation of a player leads here.
class CustomerCareLogic {
public:
    using Entities = std::span<const EntityIdWithAmount>;

    void Init(GameProgress& gameProgress) { _gameProgress = &gameProgress; }

    // Fails for a negative amount, a missing id, and the same thing twice.
    static void ValidateEntitiesToBeRemoved(Entities entities);
    ResolvedEntitiesToRemove ResolveRemovableEntities(Entities entities) const;

    // Does not look at what the player has: resolve first. Gems, heroes and weapons are left to the caller.
    void RemoveEntities(Entities entities, const std::optional<std::string>& transactionId);

private:
    int32_t TakeableAmount(const EntityIdWithAmount& entity, ResolvedEntitiesToRemove& resolved) const;
    void Remove(const EntityIdWithAmount& entity, const std::optional<std::string>& transactionId);
    void RemoveSeasonPass(const std::string& productId);

    GameProgress* _gameProgress = nullptr;
};

}  // namespace morvik

#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"

namespace morvik {

class GameProgress;
class InventoryConfiguration;

// What an action takes from the player. Check with CanApply before applying: what is not there is a broken rule.
class Cost {
public:
    virtual ~Cost() = default;

    int32_t Gold = 0;
    int32_t Food = 0;
    int32_t Iron = 0;
    int32_t Recruits = 0;

    int32_t GetAmount(ResourceType type) const;
    // How much food or iron the player lacks; 0 for every other resource.
    int32_t GetMissingAmount(ResourceType type, const GameProgress& state) const;

    virtual OperationResult CanApply(const GameProgress& state) const;
    virtual void Apply(GameProgress& state) const;

    // Gives the cost back. What the stores cannot hold is lost, which CanUnapply tells before.
    OperationResult CanUnapply(const GameProgress& state) const;
    virtual void Unapply(GameProgress& state) const;

    POLYMORPHIC_MODEL(Cost)
};

// A cost in exactly one resource.
class SimpleCost : public Cost {
public:
    SimpleCost() = default;
    SimpleCost(int32_t amount, ResourceType type);
    static SimpleCost Free(ResourceType type);

    // Follow from the amounts; not written.
    int32_t Amount = 0;
    ResourceType Resource = ResourceType::None;

private:
    void Validate();

    POLYMORPHIC_MODEL(SimpleCost, Cost)
};

// Resources and items. Missing items are reported before missing resources.
class CompositeCost : public Cost {
public:
    std::optional<IndexedDictionary<std::string, int32_t>> ItemToCount;

    void Validate(const InventoryConfiguration& inventory) const;  // fails for an item that is not configured

    OperationResult CanApply(const GameProgress& state) const override;
    void Apply(GameProgress& state) const override;
    void Unapply(GameProgress& state) const override;

    CompositeCost Multiply(int32_t times) const;
    void Add(const CompositeCost& other);
    void AddItem(const std::string& itemId, int32_t amount);
    bool HasItems() const;

    POLYMORPHIC_MODEL(CompositeCost, Cost)
};

}  // namespace morvik

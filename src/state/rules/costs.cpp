/*
 * Describes how costs are read as models: a Cost by its four resources, a SimpleCost with a check
 * after reading. Calculating, applying and undoing a cost throw an Exception.
 */
#include "state/rules/costs.h"

#include "core/support/errors.h"
#include "state/rules/game_progress.h"

namespace morvik {

// Each is optional, so data may name just the resources that a cost uses.
MODEL_MEMBERS(Cost) = {
    MEMBER(Gold, Optional),
    MEMBER(Food, Optional),
    MEMBER(Iron, Optional),
    MEMBER(Recruits, Optional),
};
// Validate runs as the last step of a read, so what it throws comes out of the load that met the
// cost.
MODEL_MEMBERS(SimpleCost) = {AFTER_READ(Validate)};

int32_t Cost::GetAmount(ResourceType) const { throw Exception("not built yet"); }
int32_t Cost::GetMissingAmount(ResourceType, const GameProgress&) const { throw Exception("not built yet"); }
OperationResult Cost::CanApply(const GameProgress&) const { throw Exception("not built yet"); }
void Cost::Apply(GameProgress&) const { throw Exception("not built yet"); }
OperationResult Cost::CanUnapply(const GameProgress&) const { throw Exception("not built yet"); }
void Cost::Unapply(GameProgress&) const { throw Exception("not built yet"); }

SimpleCost::SimpleCost(int32_t, ResourceType) { throw Exception("not built yet"); }
SimpleCost SimpleCost::Free(ResourceType) { throw Exception("not built yet"); }
void SimpleCost::Validate() { throw Exception("not built yet"); }

}  // namespace morvik

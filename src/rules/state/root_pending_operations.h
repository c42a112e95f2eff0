#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/state/costs.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"

namespace morvik {

// The pending operations that belong to no feature, and the operation that takes over any.

class ShowPopupPendingOperation : public PendingOperationOf<PendingOperationType::ShowPopup, true> {
public:
    ShowPopupPendingOperation() = default;
    ShowPopupPendingOperation(std::string id, std::string key, std::optional<std::vector<std::string>> params = {})
        : PendingOperationOf(std::move(id)), Key(std::move(key)), Params(std::move(params)) {}

    std::string Key;  // of the message
    std::optional<std::vector<std::string>> Params;

    void Apply(GameProgress&) const override {}

    POLYMORPHIC_MODEL(ShowPopupPendingOperation, PendingOperation)
};

class ApplyCostPendingOperation : public PendingOperationOf<PendingOperationType::ApplyCost, false> {
public:
    ApplyCostPendingOperation() = default;
    ApplyCostPendingOperation(std::string id, SimpleCost cost)
        : PendingOperationOf(std::move(id)), Cost(std::move(cost)) {}

    SimpleCost Cost;

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ApplyCostPendingOperation, PendingOperation)
};

// The second pass of a rule that answered NeedRandom: the same operation, now with its seed.
class ContinueWithRandomPendingOperation : public PendingOperationOf<PendingOperationType::ContinueWithRandom, true> {
public:
    std::shared_ptr<Operation> Continuation;  // holds the outcome after it was applied
    int32_t ProgressVersion = 0;              // that the first pass reached

    void Apply(GameProgress& state) const override;

    POLYMORPHIC_MODEL(ContinueWithRandomPendingOperation, PendingOperation)
};

// Takes over a batch of pending operations. Only their ids travel: the server has them, and puts them back into
// Operations before it applies the batch.
class ApplyPendingOperationsOperation : public OperationOf<OperationType::ApplyPendingOperations> {
public:
    ApplyPendingOperationsOperation() = default;
    explicit ApplyPendingOperationsOperation(std::vector<std::shared_ptr<PendingOperation>> operations);

    std::vector<std::string> OperationIds;
    std::vector<std::shared_ptr<PendingOperation>> Operations;
    mutable size_t Applied = 0;  // how many of them the latest try got through

    std::string ToString() const override;

    POLYMORPHIC_MODEL(ApplyPendingOperationsOperation, Operation)
};

// Applies what can be applied. One that fails is dropped for good and logged, and the others begin anew without it, on
// the state that `restore` has put back. Client and server do the same, so it stands before no login. Afterwards
// Operations holds those that were applied.
OperationResult ApplyOrDrop(ApplyPendingOperationsOperation& batch, GameProgress& state,
                            const std::function<GameProgress&()>& restore);

void AddRootPendingOperations();  // a line for each kind; called by OperationRules

}  // namespace morvik

#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"

namespace morvik {

class GameProgress;

enum class PendingOperationType : int32_t;  // pending_operation_type.h

// A change that the server makes: a mail arrives, a war ends, a rule goes on with its seed. The server pushes it; the
// client takes it over with an ApplyPendingOperationsOperation. It does not change once it is made.
class PendingOperation {
public:
    PendingOperation() = default;
    explicit PendingOperation(std::string id) : Id(std::move(id)) {}
    virtual ~PendingOperation() = default;

    std::string Id;
    int32_t RandomSeed = 0;  // for draws of its own

    virtual PendingOperationType OperationType() const = 0;

    // It waits for its turn among the popups, because applying it shows something.
    virtual bool TriggersUI() const { return false; }

    virtual void Apply(GameProgress& state) const = 0;

    std::string ToString() const;

    POLYMORPHIC_MODEL(PendingOperation)
};

template <PendingOperationType TheType, bool ShowsSomething>
class PendingOperationOf : public PendingOperation {
public:
    using PendingOperation::PendingOperation;
    PendingOperationType OperationType() const final { return TheType; }
    bool TriggersUI() const final { return ShowsSomething; }
};

}  // namespace morvik

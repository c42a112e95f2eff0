#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/json/model.h"
#include "core/random/deterministic_random.h"
#include "rules/state/operation_result.h"

namespace morvik {

enum class OperationType : int32_t;  // operation_type.h, which only those include who name a type

// One change of the player's state. The client applies it to its own copy of the state and sends it; the server applies
// it to its copy and must reach the same state. Held by std::shared_ptr: the log, a request and the caller who waits
// for the outcome share one object.
//
// A class of its own for each type, with the type in its base:
//
//     class ConfigUpdatedOperation : public OperationOf<OperationType::ConfigUpdated> { ... };
//
// Its rule and its tag are made known by one line in the feature's Add...Operations (operation_rules.h).
class Operation {
public:
    virtual ~Operation() = default;

    int32_t Hash = 0;        // of the whole state after the operation
    int64_t Time = 0;        // the state's time when it was applied
    int32_t RandomSeed = 0;  // given by the server; 0 for none

    // Lent by the state whenever it applies the operation.
    IRandom* UnsafeRandom = nullptr;

    virtual morvik::OperationType OperationType() const = 0;

    // Its result depends on an answer of the server: a client that was ended before the answer came takes the server's
    // state instead of its own.
    virtual bool RequiresRollback() const { return false; }

    bool HasRandom() const { return RandomSeed != 0; }

    // For a rule that draws: the server's seed, which must be there, or else the state's own generator, which only few
    // types may use (CanUseUnsafeRandom); every other type fails at its first draw without a seed.
    DeterministicRandom GetServerRandom() const;
    std::shared_ptr<IRandom> GetPossiblyUnsafeRandom() const;

    static bool CanUseUnsafeRandom(morvik::OperationType type);

    // The rule's own refusal in place of a general one.
    static OperationResult TransformFailure(OperationResult result, OperationResult failure) {
        return result == OperationResult::Ok ? result : failure;
    }

    virtual std::string ToString() const;  // its type, and what else tells it from others

    POLYMORPHIC_MODEL(Operation)
};

template <OperationType TheType>
class OperationOf : public Operation {
public:
    static constexpr morvik::OperationType Type = TheType;
    morvik::OperationType OperationType() const final { return TheType; }
};

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/costs.h"
#include "rules/state/operation.h"

namespace morvik {

class GameProgress;

// The names travel.
MORVIK_ENUM(PendingOperationType, IncomingMail, FacebookReward, TitanResult, AllianceWarResult, ShowPopup, ApplyCost,
            MarkAsReturningUser, ApplyPvpBattleResult, PvpEventRewards, AllianceLeft, ApplyEventQuestBattleResult,
            ApplyEventFinalResults, ApplyAllianceEventFinalResults, ContinueWithRandom, WarChestCompleted,
            TriggerWarOptOut, SuccessfulInviteResult, ApplyPvpSeasonRewards, HexMapRewards)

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

    std::string ToString() const { return Id + "=" + NameOf(OperationType()); }

    POLYMORPHIC_MODEL(PendingOperation)
};

template <PendingOperationType TheType, bool ShowsSomething>
class PendingOperationOf : public PendingOperation {
public:
    using PendingOperation::PendingOperation;
    PendingOperationType OperationType() const final { return TheType; }
    bool TriggersUI() const final { return ShowsSomething; }
};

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

    std::string ToString() const override;

    POLYMORPHIC_MODEL(ApplyPendingOperationsOperation, Operation)
};

void AddRootPendingOperations();  // a line for each kind; called by OperationRules

}  // namespace morvik

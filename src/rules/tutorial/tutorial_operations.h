#pragma once

#include <string>

#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/tutorial/tutorial_types.h"

namespace morvik {

class OperationRules;

class UpdateCurrentTutorialStepOperation : public OperationOf<OperationType::UpdateActiveTutorialStep> {
public:
    std::string Tutorial;  // the name of a TutorialType
    std::string CompletedStepId;
    std::string NextStepId;   // empty when the flow ends
    bool Checkpoint = false;  // a restart resumes at the next step
    bool Skipped = false;

    POLYMORPHIC_MODEL(UpdateCurrentTutorialStepOperation, Operation)
};

class StartTutorialFlowOperation : public OperationOf<OperationType::StartTutorialFlow> {
public:
    std::string FirstStepId;
    TutorialType Tutorial = TutorialType::None;

    POLYMORPHIC_MODEL(StartTutorialFlowOperation, Operation)
};

class AbortTutorialFlowOperation : public OperationOf<OperationType::AbortTutorialFlow> {
public:
    TutorialType Tutorial = TutorialType::None;

    POLYMORPHIC_MODEL(AbortTutorialFlowOperation, Operation)
};

class CompleteSimpleTutorialOperation : public OperationOf<OperationType::CompleteSimpleTutorial> {
public:
    SimpleTutorialType Tutorial = SimpleTutorialType::None;

    POLYMORPHIC_MODEL(CompleteSimpleTutorialOperation, Operation)
};

// Marks a flow as completed without walking it; one that runs goes on.
class CompleteTutorialOperation : public OperationOf<OperationType::CompleteTutorial> {
public:
    TutorialType Tutorial = TutorialType::None;

    POLYMORPHIC_MODEL(CompleteTutorialOperation, Operation)
};

class TutorialFlowCompletedEvent : public GameProgressEventOf<GameProgressEventType::TutorialFlowCompleted> {
public:
    explicit TutorialFlowCompletedEvent(TutorialType type) : CurrentTutorialType(type) {}
    TutorialType CurrentTutorialType;  // the one that has just ended
    std::string ToString() const override { return NameOf(Type()) + " " + NameOf(CurrentTutorialType); }
};

void AddTutorialOperations(OperationRules& rules);

}  // namespace morvik

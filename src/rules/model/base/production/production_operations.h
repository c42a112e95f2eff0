/*
 * Plain data for the requests that start, change, skip, finish or cancel work in the three kinds
 * of production building. OperationOf ties each class to its own OperationType value, and the
 * classes add fields but no checks or logic. SlotId says which building is meant. Only the
 * operations that start work also name a recipe, since a building holds at most one active recipe
 * and the others act on that one.
 */
#pragma once

#include <string>

#include "rules/model/base/production/forge_state.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

// Research and production in forge, training camp and weaponsmith. Collecting is an operation of the base.

namespace morvik {

class StartForgeResearchOperation : public OperationOf<OperationType::StartForgeResearch> {
public:
    std::string SlotId;
    // A forge recipe has no separate id: the item it makes is its key, so research and crafting
    // both name the recipe by item.
    std::string ItemId;

    POLYMORPHIC_MODEL(StartForgeResearchOperation, Operation)
};

// The timer running out does not teach the recipe by itself; ProductionState::FinishResearchRecipe
// does, and it insists that the timer no longer ticks.
class FinishForgeResearchOperation : public OperationOf<OperationType::FinishForgeResearch> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(FinishForgeResearchOperation, Operation)
};

class StartForgeCraftingOperation : public OperationOf<OperationType::StartForgeCrafting> {
public:
    std::string SlotId;
    std::string ItemId;

    POLYMORPHIC_MODEL(StartForgeCraftingOperation, Operation)
};

class ChangeForgeCraftingAmountOperation : public OperationOf<OperationType::ChangeForgeCraftingAmount> {
public:
    std::string SlotId;
    // The braces start this at the enum's zero value instead of leaving it undetermined.
    CraftingAmountChange Change{};

    POLYMORPHIC_MODEL(ChangeForgeCraftingAmountOperation, Operation)
};

class SkipForgeTimerOperation : public OperationOf<OperationType::SkipForgeTimer> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(SkipForgeTimerOperation, Operation)
};

class CancelForgeActivityOperation : public OperationOf<OperationType::CancelForgeActivity> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(CancelForgeActivityOperation, Operation)
};

class StartTrainingCampResearchOperation : public OperationOf<OperationType::StartTrainingCampResearch> {
public:
    std::string SlotId;
    // Key of the recipe in TrainingCampConfiguration::Recipes, where research and training share
    // one entry with separate costs and times.
    std::string RecipeId;

    POLYMORPHIC_MODEL(StartTrainingCampResearchOperation, Operation)
};

class FinishTrainingCampResearchOperation : public OperationOf<OperationType::FinishTrainingCampResearch> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(FinishTrainingCampResearchOperation, Operation)
};

class StartTrainingCampTrainingOperation : public OperationOf<OperationType::StartTrainingCampTraining> {
public:
    std::string SlotId;
    std::string RecipeId;

    POLYMORPHIC_MODEL(StartTrainingCampTrainingOperation, Operation)
};

class ChangeTrainingCampTrainingAmountOperation : public OperationOf<OperationType::ChangeTrainingCampTrainingAmount> {
public:
    std::string SlotId;
    // Carries a direction but no amount, so going from 2 to 5 units takes three operations.
    TrainingAmountChange Change{};

    POLYMORPHIC_MODEL(ChangeTrainingCampTrainingAmountOperation, Operation)
};

// Names no price, because the timer was given its skip price when the work began in BeginWork.
class SkipTrainingCampTimerOperation : public OperationOf<OperationType::SkipTrainingCampTimer> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(SkipTrainingCampTimerOperation, Operation)
};

// Needed beside Decrement, because CanRefundTrainingUnit answers TrainingWouldBeCancelled when a
// single incomplete unit is left.
class CancelTrainingCampActivityOperation : public OperationOf<OperationType::CancelTrainingCampActivity> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(CancelTrainingCampActivityOperation, Operation)
};

class StartWeaponsmithResearchOperation : public OperationOf<OperationType::StartWeaponsmithResearch> {
public:
    std::string SlotId;
    std::string RecipeId;

    POLYMORPHIC_MODEL(StartWeaponsmithResearchOperation, Operation)
};

class SkipWeaponsmithTimerOperation : public OperationOf<OperationType::SkipWeaponsmithTimer> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(SkipWeaponsmithTimerOperation, Operation)
};

class FinishWeaponsmithResearchOperation : public OperationOf<OperationType::FinishWeaponsmithResearch> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(FinishWeaponsmithResearchOperation, Operation)
};

class StartWeaponsmithTrainingOperation : public OperationOf<OperationType::StartWeaponsmithTraining> {
public:
    std::string SlotId;
    std::string RecipeId;

    POLYMORPHIC_MODEL(StartWeaponsmithTrainingOperation, Operation)
};

class ChangeWeaponsmithTrainingAmountOperation : public OperationOf<OperationType::ChangeWeaponsmithTrainingAmount> {
public:
    std::string SlotId;
    TrainingAmountChange Change{};

    POLYMORPHIC_MODEL(ChangeWeaponsmithTrainingAmountOperation, Operation)
};

class CancelWeaponsmithTrainingOperation : public OperationOf<OperationType::CancelWeaponsmithTraining> {
public:
    std::string SlotId;

    POLYMORPHIC_MODEL(CancelWeaponsmithTrainingOperation, Operation)
};

}  // namespace morvik

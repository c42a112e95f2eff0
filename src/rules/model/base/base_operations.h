/*
 * Defines the operations on the base as plain data: each has a type and, where needed, the slot or
 * other values it applies to. The classes check nothing themselves; BaseState reads the fields and
 * decides. OperationOf supplies the type for those that derive from it, while creating and the
 * collecting family state theirs by hand.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/model/base/building_type.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class CreateBuildingOperation : public Operation {
public:
    // The enum is written with morvik:: because inside the class the method of the same name hides
    // it.
    morvik::OperationType OperationType() const final { return morvik::OperationType::CreateBuilding; }

    // An operation left at this default fails on a base that has a stronghold, as the limit for
    // that kind is 1.
    BuildingType Type = BuildingType::Stronghold;
    std::string Slot;

    POLYMORPHIC_MODEL(CreateBuildingOperation, Operation)
};

class UpgradeBuildingOperation : public OperationOf<OperationType::UpgradeBuilding> {
public:
    std::string Slot;

    POLYMORPHIC_MODEL(UpgradeBuildingOperation, Operation)
};

class SkipBuildingTimerOperation : public OperationOf<OperationType::SkipBuildingTimer> {
public:
    std::string Slot;

    POLYMORPHIC_MODEL(SkipBuildingTimerOperation, Operation)
};

// From any building that needs no chance for it; the two that do have a class below.
class CollectResourcesOperation : public Operation {
public:
    // Not final, as the two classes below replace the type; Collect relies on that answer to know
    // which building to expect.
    morvik::OperationType OperationType() const override { return morvik::OperationType::CollectResources; }

    std::string Slot;

    POLYMORPHIC_MODEL(CollectResourcesOperation, Operation)
};

// Slot comes from the base class and has to name a building whose state is a TrainingCampState;
// otherwise collecting with a seed does nothing.
class CollectTrainedHeroesOperation : public CollectResourcesOperation {
public:
    morvik::OperationType OperationType() const override { return morvik::OperationType::CollectTrainedHeroes; }

    std::vector<EntityIdWithAmount> HeroesReceived;  // the outcome; does not travel

    POLYMORPHIC_MODEL(CollectTrainedHeroesOperation, CollectResourcesOperation)
};

class CollectWeaponsmithTrainingOperation : public CollectResourcesOperation {
public:
    morvik::OperationType OperationType() const override { return morvik::OperationType::CollectWeaponsmithTraining; }

    std::vector<EntityIdWithAmount> EntitiesReceived;  // the outcome; does not travel

    POLYMORPHIC_MODEL(CollectWeaponsmithTrainingOperation, CollectResourcesOperation)
};

class RelocateBuildingOperation : public OperationOf<OperationType::RelocateBuilding> {
public:
    // Both are the slots the buildings belong to, not the ones they are shown on.
    std::string SourceSlot;
    std::string TargetSlot;

    POLYMORPHIC_MODEL(RelocateBuildingOperation, Operation)
};

class ConvertToAdvancedBuildingOperation : public OperationOf<OperationType::ConvertToAdvancedBuilding> {
public:
    std::string Slot;
    BuildingType AdvancedBuildingType = BuildingType::Stronghold;
    int32_t Level = 0;  // of the parked building to bring back; 0 builds a new one

    POLYMORPHIC_MODEL(ConvertToAdvancedBuildingOperation, Operation)
};

class ConvertFromAdvancedBuildingOperation : public OperationOf<OperationType::ConvertFromAdvancedBuilding> {
public:
    std::string Slot;

    POLYMORPHIC_MODEL(ConvertFromAdvancedBuildingOperation, Operation)
};

class MakeDepositOperation : public OperationOf<OperationType::MakeDepositToBank> {
public:
    int32_t DepositIndex = 0;

    POLYMORPHIC_MODEL(MakeDepositOperation, Operation)
};

class CollectGemsFromBankOperation : public OperationOf<OperationType::CollectGemsFromBank> {
    POLYMORPHIC_MODEL(CollectGemsFromBankOperation, Operation)
};

// Has no rule: the watchtower is collected like every other building.
class CollectWatchtowerResourcesOperation : public OperationOf<OperationType::CollectWatchtowerResources> {
    POLYMORPHIC_MODEL(CollectWatchtowerResourcesOperation, Operation)
};

}  // namespace morvik

#pragma once

#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class LevelUpWeaponOperation : public OperationOf<OperationType::LevelUpWeapon> {
public:
    std::string OwnedWeaponIdToLevelUp;

    POLYMORPHIC_MODEL(LevelUpWeaponOperation, Operation)
};

class AscendWeaponOperation : public OperationOf<OperationType::AscendWeapon> {
public:
    std::string OwnedWeaponIdToAscend;
    OrderedSet<std::string> OwnedWeaponIdsToSacrifice;

    POLYMORPHIC_MODEL(AscendWeaponOperation, Operation)
};

// The first pass takes the weapons; the second, with the server's seed, gives their parts.
class DisassembleWeaponsOperation : public OperationOf<OperationType::DisassembleWeapons> {
public:
    std::vector<std::string> OwnedWeaponIdsToDisassemble;
    std::vector<WeaponDefinition> OwnedWeaponsToDisassemble;  // filled by the first pass
    std::vector<EntityIdWithAmount> EntitiesReceived;         // filled by the second; not written

    POLYMORPHIC_MODEL(DisassembleWeaponsOperation, Operation)
};

class ChangeWeaponFavoriteStatusOperation : public OperationOf<OperationType::ChangeWeaponFavoriteStatus> {
public:
    std::string OwnedWeaponId;
    bool IsFavorite = false;

    POLYMORPHIC_MODEL(ChangeWeaponFavoriteStatusOperation, Operation)
};

void AddWeaponOperations(OperationRules& rules);

}  // namespace morvik

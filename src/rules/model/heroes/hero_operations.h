/*
 * Describes the requests that change owned heroes: levels, ascension, specials, favorites, talents
 * and costumes. Each class is plain data tied to one operation type; the rules live in Heroes,
 * which checks a request against the current state before applying it. Heroes are addressed by
 * their owned id, and an optional costume id turns the request to a costume of that hero.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"

namespace morvik {

class OperationRules;

class LevelUpHeroOperation : public OperationOf<OperationType::LevelUpHero> {
public:
    std::string OwnedHeroIdToLevelUp;
    std::optional<std::string> CostumeIdToLevelUp;
    // Must not repeat an id or contain the hero to level up; ValidateSacrifice asserts both.
    std::vector<std::string> OwnedHeroIdsToSacrifice;
    std::optional<std::vector<HeroDefinition>> CostumesToSacrifice;  // of the sacrificed heroes, as the state has them
    // Each item may appear once, with an amount below the number owned, so that one of it remains.
    std::optional<std::vector<EntityIdWithAmount>> ConsumedCostumeItemIdsToAmount;

    POLYMORPHIC_MODEL(LevelUpHeroOperation, Operation)
};

class AscendHeroOperation : public OperationOf<OperationType::AscendHero> {
public:
    std::string OwnedHeroIdToAscend;
    std::optional<std::string> CostumeIdToAscend;

    POLYMORPHIC_MODEL(AscendHeroOperation, Operation)
};

class LevelUpHeroSpecialOperation : public OperationOf<OperationType::LevelUpHeroSpecial> {
public:
    std::string OwnedHeroId;
    std::optional<std::string> CostumeId;

    POLYMORPHIC_MODEL(LevelUpHeroSpecialOperation, Operation)
};

class ChangeHeroFavoriteStatusOperation : public OperationOf<OperationType::ChangeHeroFavoriteStatus> {
public:
    std::string OwnedHeroId;
    // The wanted state, not a toggle: true makes the hero a favorite, false ends it.
    bool ChangeValue = false;

    POLYMORPHIC_MODEL(ChangeHeroFavoriteStatusOperation, Operation)
};

class ApplyTalentTreeChangesOperation : public OperationOf<OperationType::ApplyTalentTreeChanges> {
public:
    std::string OwnedHeroId;
    // To add node 3 to a hero with 0 and 1, send 0, 1 and 3; sending 3 alone would give up the
    // other two.
    TalentNodeIds NodeIds;  // all that the hero shall have

    POLYMORPHIC_MODEL(ApplyTalentTreeChangesOperation, Operation)
};

class ResetTalentTreeOperation : public OperationOf<OperationType::ResetTalentTree> {
public:
    std::string OwnedHeroId;
    bool PayWithToken = false;

    POLYMORPHIC_MODEL(ResetTalentTreeOperation, Operation)
};

class CreateCostumeOperation : public OperationOf<OperationType::CreateCostume> {
public:
    std::string OwnedHeroId;
    std::string CostumeId;

    POLYMORPHIC_MODEL(CreateCostumeOperation, Operation)
};

class ChangeActiveCostumeOperation : public OperationOf<OperationType::ChangeCostume> {
public:
    std::string OwnedHeroId;
    std::optional<std::string> CostumeId;  // none or empty takes the costume off
    bool IsHexMapCampsite = false;
    bool IsMonsterIsland = false;

    POLYMORPHIC_MODEL(ChangeActiveCostumeOperation, Operation)
};

void AddHeroOperations(OperationRules& rules);

}  // namespace morvik

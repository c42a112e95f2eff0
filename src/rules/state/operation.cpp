/*
 * Maps the fields shared by operations and hands a rule its source of chance. A server seed gives
 * a fresh generator; without one, the state's own generator is lent through UnsafeRandom.
 * GetPossiblyUnsafeRandom does not ask CanUseUnsafeRandom itself.
 */
#include "rules/state/operation.h"

#include "rules/common/glh.h"
#include "rules/state/operation_type.h"

namespace morvik {

MODEL_MEMBERS(Operation) = {
    MEMBER(Hash),
    MEMBER(Time),
    MEMBER(RandomSeed, Optional),
    TYPE_TAG(OperationType),
};

// Each call starts again from the same seed, so a rule with several draws keeps one generator.
DeterministicRandom Operation::GetServerRandom() const {
    GLH::AssertWithContext(HasRandom(), "Required server random seed is not available");
    return DeterministicRandom::WithSeed(RandomSeed);
}

std::shared_ptr<IRandom> Operation::GetPossiblyUnsafeRandom() const {
    if (HasRandom()) return std::make_shared<DeterministicRandom>(GetServerRandom());
    // The empty owner makes this pointer non-owning: it must not outlive the state's generator.
    return {std::shared_ptr<void>(), &Present(UnsafeRandom)};
}

std::string Operation::ToString() const { return NameOf(OperationType()); }

bool Operation::CanUseUnsafeRandom(morvik::OperationType type) {
    switch (type) {
        case OperationType::Donate:
        case OperationType::StartPveBattle:
        case OperationType::UseLootTickets:
        case OperationType::StartTitanBattle:
        case OperationType::StartPvpBattle:
        case OperationType::StartPvpEventBattle:
        case OperationType::StartQuestBattle:
        case OperationType::StartWarBattle:
        case OperationType::CollectTrainedHeroes:
        case OperationType::CollectWantedMissionRewards:
        case OperationType::StartHexMapBattle: return true;
        default: return false;
    }
}

}  // namespace morvik

#include "rules/state/root_operations.h"

#include "rules/missions/missions_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "rules/state/pending_operation.h"

namespace morvik {

MODEL_MEMBERS(DonateOperation) = {
    MEMBER(Gems),
    MEMBER(Food),
    MEMBER(Iron),
    MEMBER(Recruits),
    MEMBER(Xp),
    MEMBER(PveEnergy),
    MEMBER(PvpEnergy),
    MEMBER(AllianceEnergy),
    MEMBER(AllHeroes),
    MEMBER(MaxPromote, Optional),
    MEMBER(MaxTalents, Optional),
    MEMBER(WithCostumes, Optional),
    MEMBER(InDevelopment, Optional),
    MEMBER(AllWeapons),
    MEMBER(AllMaxedWeapons),
};
MODEL_MEMBERS(ConfigUpdatedOperation) = {MEMBER(ConfigId)};
MODEL_MEMBERS(AcceptTermsOfServiceOperation) = {MEMBER(Version), MEMBER(AcceptedTime)};
MODEL_MEMBERS(StartAutomaticTestingOperation) = {};
MODEL_MEMBERS(DeclineSaleOfPersonalInformationOperation) = {MEMBER(DeclineSaleOfPersonalInformation)};
MODEL_MEMBERS(RequestPvpEventOpponentOperation) = {};
MODEL_MEMBERS(ReserveWarOpponentOperation) = {MEMBER(OpponentId)};
MODEL_MEMBERS(HexMapMovePlayerOperation) = {MEMBER(Path)};
MODEL_MEMBERS(CollectHexMapChestOperation) = {};
MODEL_MEMBERS(DebugRevealHexMapOperation) = {};
MODEL_MEMBERS(DebugDonateHexMapRelicsOperation) = {};

void AddRootOperations(OperationRules& rules) {
    rules.Add<DonateOperation>([](GameProgress& state, auto& operation) { state.Donate(operation); });
    rules.Add<ConfigUpdatedOperation>([](GameProgress& state, auto& operation) { state.ConfigUpdated(operation); });
    rules.Add<ApplyPendingOperationsOperation>([](GameProgress& state, auto& batch) { state.ApplyPending(batch); });
    rules.Add<AcceptTermsOfServiceOperation>(
        [](GameProgress& state, auto& operation) { state.AcceptTermsOfService(operation); });
    rules.Add<StartAutomaticTestingOperation>([](GameProgress& state, auto&) { state.StartAutomaticTesting(); });
    rules.Add<DeclineSaleOfPersonalInformationOperation>(
        [](GameProgress& state, auto& operation) { state.DeclineSaleOfPersonalInformation(operation); });

    rules.AddWithoutLocalChange<RequestPvpEventOpponentOperation>();
    rules.AddWithoutLocalChange<ReserveWarOpponentOperation>();
    rules.AddWithoutLocalChange<HexMapMovePlayerOperation>();
    rules.AddWithoutLocalChange<CollectHexMapChestOperation>();
    rules.AddWithoutLocalChange<DebugRevealHexMapOperation>();
    rules.AddWithoutLocalChange<DebugDonateHexMapRelicsOperation>();
}

// Grants come in this order: gems, food, iron, recruits, trophies, experience, items, avatars with their backgrounds
// and pins, the three energies, map levels and provinces, heroes, weapons, buildings, recipes, weapon parts, a piggy
// bank bag, challenge season points. Several of them draw chance or record events, so the order is part of the rules.
void GameProgress::Donate(const DonateOperation& operation) {
    AddGold(operation.Gems);
    AddFood(operation.Food, false);
    AddIron(operation.Iron, false);
    AddRecruits(operation.Recruits, false);
    AddXp(operation.Xp);
    AddPveEnergy(operation.PveEnergy);
    AddPvpEnergy(operation.PvpEnergy);
    AddAllianceEnergy(operation.AllianceEnergy);
    if (operation.AllHeroes) {
        Heroes->DonateAllHeroes(operation.MaxPromote, operation.MaxTalents, operation.WithCostumes,
                                operation.InDevelopment);
    }
    if (operation.AllWeapons) Weapons->DonateAllWeapons();
    if (operation.AllMaxedWeapons) Weapons->DonateMaxedWeapons();
}

void GameProgress::ConfigUpdated(const ConfigUpdatedOperation& operation) {
    ConfigId = operation.ConfigId;
    Missions->Refresh();
    Heroes->UpdateWarScore();
}

void GameProgress::AcceptTermsOfService(const AcceptTermsOfServiceOperation& operation) {
    AcceptedTermsLastVersion = operation.Version;
    AcceptedTermsLastDate = operation.AcceptedTime;
}

void GameProgress::StartAutomaticTesting() { Random = DeterministicRandom::WithSeed(0); }

void GameProgress::DeclineSaleOfPersonalInformation(const DeclineSaleOfPersonalInformationOperation& operation) {
    NoSaleOfPersonalInfo = operation.DeclineSaleOfPersonalInformation;
    NoSaleOfPersonalInfoTime = Time;
}

}  // namespace morvik

/*
 * Ties the root operations to the GameProgress methods that carry them out, and defines most of
 * those methods. AddRootOperations runs once, while the rule table is built; afterwards
 * OperationRules::Apply finds a rule by type and passes it the state and the operation. The
 * methods then write root fields directly and call the parts of the state, such as Heroes and
 * Missions, that must follow the change.
 */
#include "rules/state/root_operations.h"

#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_state.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "rules/state/pending_operation.h"
#include "rules/state/root_pending_operations.h"

namespace morvik {

// An empty list means that the operation adds no fields to the ones that the base class maps.
MODEL_MEMBERS(SoftResetOperation) = {};
MODEL_MEMBERS(CollectJoinAllianceRewardsOperation) = {};
MODEL_MEMBERS(UpdateWarParticipationOperation) = {MEMBER(WarsEnabled)};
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

// These rules have block bodies without a return, so Apply answers Ok for them whenever they run
// to the end. They cannot pass on a refusal as an OperationResult.
void AddRootOperations(OperationRules& rules) {
    rules.Add<DonateOperation>([](GameProgress& state, auto& operation) { state.Donate(operation); });
    rules.Add<SoftResetOperation>([](GameProgress& state, auto&) { state.SoftReset(); });
    rules.Add<CollectJoinAllianceRewardsOperation>(
        [](GameProgress& state, auto&) { state.CollectJoinAllianceRewards(); });
    rules.Add<UpdateWarParticipationOperation>(
        [](GameProgress& state, auto& operation) { state.UpdateWarParticipation(operation); });
    rules.Add<ConfigUpdatedOperation>([](GameProgress& state, auto& operation) { state.ConfigUpdated(operation); });
    rules.Add<ApplyPendingOperationsOperation>([](GameProgress& state, auto& batch) { state.ApplyPending(batch); });
    rules.Add<AcceptTermsOfServiceOperation>(
        [](GameProgress& state, auto& operation) { state.AcceptTermsOfService(operation); });
    rules.Add<StartAutomaticTestingOperation>([](GameProgress& state, auto&) { state.StartAutomaticTesting(); });
    rules.Add<DeclineSaleOfPersonalInformationOperation>(
        [](GameProgress& state, auto& operation) { state.DeclineSaleOfPersonalInformation(operation); });

    // The empty rules are still needed: without a line here Apply would throw for these types.
    rules.AddWithoutLocalChange<RequestPvpEventOpponentOperation>();
    rules.AddWithoutLocalChange<ReserveWarOpponentOperation>();
    rules.AddWithoutLocalChange<HexMapMovePlayerOperation>();
    rules.AddWithoutLocalChange<CollectHexMapChestOperation>();
    rules.AddWithoutLocalChange<DebugRevealHexMapOperation>();
    rules.AddWithoutLocalChange<DebugDonateHexMapRelicsOperation>();
}

void GameProgress::SoftReset() {
    Events->Init(*this, true);
    PvpEvents->Init(*this, true);
    RaidSeasonState->Init(*this, true);
}

// The assertion guards against a second gift. The flag is set last, so a donation that throws
// leaves it false.
void GameProgress::CollectJoinAllianceRewards() {
    GLH::Assert(!FirstAllianceJoined);
    Shop->DonateEntities(Config->Alliance->JoinAllianceRewards);
    FirstAllianceJoined = true;
}

void GameProgress::UpdateWarParticipation(const UpdateWarParticipationOperation& operation) {
    // Written before the war score is updated, so that the update sees the new choice.
    WarsEnabled = operation.WarsEnabled;
    Heroes->UpdateWarScore();
}

void GameProgress::ConfigUpdated(const ConfigUpdatedOperation& operation) {
    // Without HouseRules only the id, the missions and the war score follow the new configuration;
    // trainers, equipped weapons and due events are left alone.
    if (!Config->HouseRules) {  // others settle nothing yet
        ConfigId = operation.ConfigId;
        Missions->Refresh();
        return Heroes->UpdateWarScore();
    }
    ConfigId = operation.ConfigId;
    Weapons->GrowTrainers();
    Heroes->LayDownUnfitWeapons();
    Missions->Refresh();
    // Comes after both weapon steps, so the score is worked out from heroes who have already laid
    // down what no longer fits.
    Heroes->UpdateWarScore();
    CatchUp(Time);  // what they end or begin is settled now, not when client or server next looks
}

// The date is the one that the operation carries, not the state's own Time.
void GameProgress::AcceptTermsOfService(const AcceptTermsOfServiceOperation& operation) {
    AcceptedTermsLastVersion = operation.Version;
    AcceptedTermsLastDate = operation.AcceptedTime;
}

// Here 0 is a real seed, unlike in Operation::RandomSeed, where it means none. Applying the
// operation again starts the same sequence over.
void GameProgress::StartAutomaticTesting() { Random = DeterministicRandom::WithSeed(0); }

void GameProgress::DeclineSaleOfPersonalInformation(const DeclineSaleOfPersonalInformationOperation& operation) {
    NoSaleOfPersonalInfo = operation.DeclineSaleOfPersonalInformation;
    // Stamped with the state's time whether the player declines or withdraws the refusal, so it
    // tells when the choice was last sent.
    NoSaleOfPersonalInfoTime = Time;
}

}  // namespace morvik

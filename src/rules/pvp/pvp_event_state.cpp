/*
 * Runs the player's part in a tournament: registration, daily attacks, lives and rewards. The
 * active event is not stored but worked out from the configuration and the current time at each
 * query, and registration is kept as the start time of the event. The player counts as registered
 * when that time equals the start of the active one. Operations arrive through the handlers added
 * below, which call Register and ContinueEvent, while the pending rewards call ApplyRewards from
 * their own Apply. Init must come first, as the rest works through the progress it stores.
 */
#include "rules/pvp/pvp_event_state.h"

#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/owed.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/offers/offer_definition.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(PvpEventState) = {
    MEMBER(AttacksLastRefilledTime),
    MEMBER(RegisteredEventStartTime),
    MEMBER(RewardsCollected),
    MEMBER(AvailableAttacks),
    MEMBER(LivesLeft),
    MEMBER(PreviousOpponentIds),
    MEMBER(RaidHistory),
    MEMBER(MatchmakingScore, IgnoreInHash),
};
MODEL_MEMBERS(RegisterToPvpEventOperation) = {MEMBER(Team)};
MODEL_MEMBERS(ContinuePvpEventOperation) = {};
MODEL_MEMBERS(ApplyPvpEventRewardsPendingOperation) = {MEMBER(EventStartTime), MEMBER(Rank), MEMBER(LootTier)};

void AddPvpEventOperations(OperationRules& rules) {
    rules.Add<RegisterToPvpEventOperation>(
        [](GameProgress& state, auto& operation) { state.PvpEvents->Register(operation); });
    rules.Add<ContinuePvpEventOperation>([](GameProgress& state, auto&) { state.PvpEvents->ContinueEvent(); });
    // Joins the family of pending operations instead of the rules, because it carries its own
    // Apply and needs no handler.
    ModelFamilyOf<PendingOperation>().Add<ApplyPvpEventRewardsPendingOperation>();
}

void ApplyPvpEventRewardsPendingOperation::Apply(GameProgress& state) const { state.PvpEvents->ApplyRewards(*this); }

void PvpEventState::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    // How far the registered start has shifted under the present configuration; 0 without house
    // rules, where StartNow returns its argument. With a stored start of 1000, a refill at 1300
    // and a new start of 1500, both move by 500 and the refill stays 300 after the start.
    const int64_t moved = StartNow(RegisteredEventStartTime) - RegisteredEventStartTime;
    RegisteredEventStartTime += moved;
    AttacksLastRefilledTime += moved;  // the days of a tournament move with it
    if (!firstTime) return;
    RegisteredEventStartTime = 0;
    PreviousOpponentIds.clear();
    RaidHistory.clear();
}

// The days go on from the last refill, whether a tournament runs or not.
void PvpEventState::CatchUp() {
    const int64_t day = Tournaments().PvpEventSchedule.BattleDayDuration;
    const int64_t passed = _progress->Time - AttacksLastRefilledTime;
    // Also returns while the last refill lies in the future, as it does between registering and
    // the end of registration.
    if (passed < day) return;
    // Keeps the part of the day already passed, so refills stay on the same hour. With a day of
    // 100, a last refill at 1000 and the time at 1250, it becomes 1200, not 1250.
    AttacksLastRefilledTime = _progress->Time - passed % day;
    // Added once however many days have passed; the cap is one day's allowance, so missed days do
    // not pile up.
    AddAvailableAttacks(Tournaments().AllowedDailyAttacks);
    PreviousOpponentIds.clear();
}

const PvpEventsConfiguration& PvpEventState::Tournaments() const { return *_progress->Config->PvpEvents; }

int64_t PvpEventState::StartNow(int64_t formerStart) const {
    return _progress->Config->HouseRules ? Tournaments().StartNow(formerStart) : formerStart;
}

const PvpEventDefinition* PvpEventState::ActiveEvent() const {
    const PvpEventDefinition* const event = Tournaments().GetLastStartedEvent(_progress->Time);
    // By the common rules it is over at once when it is switched off.
    const bool goesOn = _progress->Config->HouseRules && event && event->StartTime() == RegisteredEventStartTime;
    return goesOn || Tournaments().PvpEventsEnabled ? event : nullptr;
}

// Without an active event the answer is 0, and the three ids below are empty.
int64_t PvpEventState::ActiveEventStartTime() const { return ActiveEvent() ? ActiveEvent()->StartTime() : 0; }
std::string PvpEventState::ActiveEventSpecialRuleId() const {
    return ActiveEvent() ? ActiveEvent()->SpecialRuleId : "";
}
std::string PvpEventState::RarityRequirementsId() const {
    return ActiveEvent() ? ActiveEvent()->RarityRequirementsId : "";
}
std::string PvpEventState::ElementRequirementsId() const {
    return ActiveEvent() ? ActiveEvent()->ElementRequirementsId : "";
}

bool PvpEventState::IsRegistrationPhase() const {
    return ActiveEvent() && ActiveEvent()->IsRegistrationPhase(_progress->Time);
}
bool PvpEventState::IsBattlePhase() const { return ActiveEvent() && ActiveEvent()->IsBattlePhase(_progress->Time); }

// By the common rules it may change at any time.
bool PvpEventState::CanChangeDefense() const {
    // By the house rules the defense is locked just for a registered player during the battle
    // phase.
    return !_progress->Config->HouseRules || !IsBattlePhase() || !IsRegisteredForCurrentEvent();
}

int32_t PvpEventState::BattleDay() const {
    // Day index 0 is shown as day 1, which leaves 0 for having no active event.
    return ActiveEvent() ? ActiveEvent()->GetBattleDay(_progress->Time, Tournaments().PvpEventSchedule) + 1 : 0;
}

bool PvpEventState::IsRegisteredForCurrentEvent() const {
    // The event is checked first, because without one the start time is 0, the same as the
    // registered start of a new player.
    return ActiveEvent() && ActiveEventStartTime() == RegisteredEventStartTime;
}

// When tournaments are switched off, the second half can hold just by the house rules; otherwise
// there is no active event to be registered for.
bool PvpEventState::IsEnabled() const { return Tournaments().PvpEventsEnabled || IsRegisteredForCurrentEvent(); }

bool PvpEventState::CanSeeTournament() const {
    // Lets a registered player see the tournament through even if the level requirement is now
    // above their level.
    return (_progress->Config->HouseRules && IsRegisteredForCurrentEvent()) ||
           _progress->Progression->XpLevel >= Tournaments().PvpEventsXpLevelRequirement;
}

bool PvpEventState::CanRegister() const {
    return CanSeeTournament() && IsRegistrationPhase() && !IsRegisteredForCurrentEvent() &&
           Tournaments().RegistrationCost.CanApply(*_progress) == OperationResult::Ok;
}

bool PvpEventState::CanBattle() const {
    return IsBattlePhase() && IsRegisteredForCurrentEvent() && AvailableAttacks > 0 && LivesLeft > 0;
}

bool PvpEventState::CanSeeTournamentOffer(OfferRequirement requirement) const {
    if (IsFinished() || ActiveEvent()->TournamentOfferDisabled || !CanSeeTournament()) return false;
    return requirement != OfferRequirement::IsRegisteredToCurrentTournament || IsRegisteredForCurrentEvent();
}

bool PvpEventState::IsHeroInActiveTournamentDefenseTeam(const std::string& ownedHeroId) const {
    return IsRegisteredForCurrentEvent() && IsBattlePhase() &&
           _progress->Heroes->IsHeroInPvpEventDefense(ownedHeroId, RarityRequirementsId(), ElementRequirementsId());
}

void PvpEventState::AddAvailableAttacks(int32_t amount) {
    if (amount == 0) return;
    const int32_t before = AvailableAttacks;
    // A negative amount spends attacks and may not take more than there are.
    GLH::Assert(before + amount >= 0);
    AvailableAttacks = std::min(before + amount, Tournaments().AllowedDailyAttacks);
    // Records the real difference after the cap: with 3 attacks, a cap of 5 and an amount of 5,
    // the change is 2 and the total 5.
    _progress->RecordChange(PvpEventAttackEnergyChangedEvent(AvailableAttacks - before, AvailableAttacks));
}

void PvpEventState::Register(const RegisterToPvpEventOperation& operation) {
    GLH::Assert(operation.Team.IsFull());
    // Checked before the start time is set below, since CanRegister refuses a player who is
    // already registered.
    GLH::Assert(CanRegister());
    GLH::AssertEqual(_progress->Heroes->CanUpdatePvpEventDefenseTeam(operation.Team), OperationResult::Ok);

    RewardsCollected = false;
    RegisteredEventStartTime = ActiveEventStartTime();
    MatchmakingScore = _progress->Heroes->GetTeamPower(operation.Team);
    LivesLeft = Tournaments().Lives;
    PreviousOpponentIds.clear();
    RaidHistory.clear();
    AddAvailableAttacks(Tournaments().AllowedDailyAttacks);
    // Battle days count from the end of registration, so the first refill comes one full day after
    // that.
    AttacksLastRefilledTime = ActiveEvent()->RegistrationEndTime;
    Tournaments().RegistrationCost.Apply(*_progress);
    _progress->Battling->RaidEventOpponent.reset();
    _progress->Heroes->UpdatePvpEventDefenseTeam(operation.Team);
}

void PvpEventState::ContinueEvent() {
    GLH::Assert(Tournaments().ContinueCost.CanApply(*_progress) == OperationResult::Ok);
    Tournaments().ContinueCost.Apply(*_progress);
    // Sets the lives back to the full number instead of adding to those left; the attacks are not
    // touched.
    LivesLeft = Tournaments().Lives;
}

void PvpEventState::ApplyRewards(const ApplyPvpEventRewardsPendingOperation& operation) {
    const auto& reward = OwedRow(*_progress->Config, Tournaments().Rewards, operation.LootTier);
    // The operation holds the start as it was when created, while Init may have moved the
    // registered one, so it is converted before comparing. Rewards of another tournament are still
    // paid but leave the flag alone.
    if (StartNow(operation.EventStartTime) == RegisteredEventStartTime) RewardsCollected = true;
    _progress->Shop->DonateEntities(reward.Entities);
    // Seeded from the operation, so applying it again to the same state draws the same loot.
    DeterministicRandom random = DeterministicRandom::WithSeed(operation.RandomSeed);
    operation.RewardsReceived = _progress->Shop->ApplyLoot(reward.Loot, random);
    // The entities were already donated above; here they are just listed after the loot.
    operation.RewardsReceived.insert(operation.RewardsReceived.end(), reward.Entities.begin(), reward.Entities.end());
}

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "core/json/owned.h"
#include "core/random/deterministic_random.h"
#include "rules/common/entity.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class AcceptTermsOfServiceOperation;
class ApplyPendingOperationsOperation;
class BaseState;
class BattleData;
class BattleResult;
class BattlingState;
class ChallengeSeasonState;
class ConfigUpdatedOperation;
class CustomerCareLogic;
class DeclineSaleOfPersonalInformationOperation;
class DonateOperation;
class EventsState;
class Forges;
class GdprConsentState;
class Heroes;
class InboxState;
class ItemsInventory;
class LevelId;
class LogicConfiguration;
class MapState;
class MiniGameState;
class MissionsState;
class Operation;
class PlayerStatisticsState;
class ProfileState;
class ProgressionState;
class PvpEventState;
class QuestsState;
class RaidSeasonState;
class RaidsHistory;
class SeasonTrophies;
class SeenPrivacyPolicyMigrationState;
class ShopLogic;
class TrainingCamps;
class TutorialsState;
class UkAgeGateState;
class UserCentricsConsentState;
class ViralityState;
class UpdateWarParticipationOperation;
class ViewVideoAdOperation;
class WeaponsState;
class Weaponsmiths;

// The whole state of one player. The server's copy is the true one; the client keeps its own in step.
//
// It changes in two ways only: Apply() applies an operation, CatchUp() moves the time on. Everything else that changes
// it is called by the rules. One that throws half-way leaves a state that nobody may go on with.
//
// A state that was read from JSON can do nothing before Init(). It keeps its configuration alive. The client replaces
// the whole object when the server sends another: hold no part of it from one frame to the next.
class GameProgress {
public:
    GameProgress() = default;  // to be filled from JSON
    GameProgress(std::shared_ptr<const LogicConfiguration> configuration, int64_t time,
                 const DeterministicRandom& random);  // a new player
    ~GameProgress();
    GameProgress(const GameProgress&) = delete;
    GameProgress& operator=(const GameProgress&) = delete;

    // Binds everything to a configuration; again whenever that changes. Only the first time creates anything.
    void Init(std::shared_ptr<const LogicConfiguration> configuration, bool firstTime);

    // To the server's time in seconds. Once a second leads to the same state as once an hour.
    void CatchUp(int64_t serverTime);

    OperationResult Apply(Operation& operation);

    std::shared_ptr<const LogicConfiguration> Config;
    int32_t ConfigId = 0;   // of the last ConfigUpdatedOperation
    int64_t Time = 0;       // of the last catch-up, in seconds of game time
    int64_t StartTime = 0;  // when the state was created
    DeterministicRandom Random;

    int32_t Gold = 0;  // gems
    int32_t Food = 0;  // this and the next two up to the storage capacity
    int32_t Iron = 0;
    int32_t Recruits = 0;
    int32_t Trophies = 0;      // as the server sent it
    int32_t SeenTrophies = 0;  // that the player has been shown
    bool WarsEnabled = false;
    TimedResourceState PveEnergy;
    TimedResourceState PvpEnergy;
    TimedResourceState TitanEnergy;
    TimedResourceState VideoAds;

    Owned<morvik::SeasonTrophies> RaidSeasonTrophies;
    Owned<ProfileState> Profile;
    Owned<ProgressionState> Progression;
    Owned<PlayerStatisticsState> PlayerStatistics;
    Owned<TutorialsState> Tutorials;
    Owned<BattlingState> Battling;
    Owned<BaseState> Base;
    Owned<MapState> Map;
    Owned<Forges> ForgeRecipes;
    Owned<TrainingCamps> TrainingCampRecipes;
    Owned<Weaponsmiths> WeaponsmithRecipes;
    Owned<morvik::Heroes> Heroes;
    Owned<WeaponsState> Weapons;
    Owned<ShopLogic> Shop;
    Owned<ItemsInventory> Inventory;
    Owned<MissionsState> Missions;
    Owned<QuestsState> Quests;
    Owned<InboxState> Inbox;
    Owned<morvik::RaidsHistory> RaidsHistory;
    Owned<EventsState> Events;
    Owned<ChallengeSeasonState> ChallengeSeason;
    Owned<PvpEventState> PvpEvents;
    Owned<ViralityState> Virality;
    Owned<morvik::RaidSeasonState> RaidSeasonState;
    Owned<SeenPrivacyPolicyMigrationState> SeenPrivacyPolicyMigration;
    Owned<GdprConsentState> GdprConsent;
    Owned<UserCentricsConsentState> UserCentricsConsent;
    Owned<UkAgeGateState> UkAgeGate;
    Owned<MiniGameState> MiniGame;
    Owned<morvik::CustomerCareLogic> CustomerCareLogic;  // not stored

    int64_t AcceptedTermsLastDate = 0;
    int32_t AcceptedTermsLastVersion = 0;
    bool NoSaleOfPersonalInfo = false;
    int64_t NoSaleOfPersonalInfoTime = 0;
    bool FirstAllianceJoined = false;  // the reward for it was collected

    int64_t PlayTime() const { return Time - StartTime; }
    int32_t SeasonTrophies() const;
    std::string RaidTier() const;  // by the trophies that were seen
    bool IsConsistent() const;
    bool HasAcceptedCurrentTerms() const;
    bool ShowPrivacyPolicyMigration() const;
    bool ValorFrameEnabledAndShown() const;

    // ---- for the rules ----

    // A negative amount takes away; what is not there is a broken rule. The change is recorded as an event. Amounts
    // that were the player's already, such as a cost that is given back, do not count as earnings.
    void AddGold(int32_t amount);
    void AddFood(int32_t amount, bool alreadyOwned);
    void AddIron(int32_t amount, bool alreadyOwned);
    void AddRecruits(int32_t amount, bool alreadyOwned);
    void AddXp(int32_t amount);
    void AddPveEnergy(int32_t amount);
    void AddPvpEnergy(int32_t amount);
    void AddAllianceEnergy(int32_t amount);
    void AddItem(const std::string& itemId, int32_t amount);
    void AddChallengeSeasonPoints(int32_t amount);

    void AddTrophies(int32_t seasonTrophies, bool forceSeasonTrophies);
    void ResetTrophiesForRaidSeasonStart();
    void SetSeenTrophies(int32_t trophies) { SeenTrophies = trophies; }

    void ConquerOutpost(const LevelId& levelId);
    void CompleteLevel(const LevelId& levelId);
    void BattleFinished(std::shared_ptr<const BattleData> battleData, std::shared_ptr<const BattleResult> battleResult);

    // Food, iron and recruits; 0 and nothing for every other type.
    int32_t GetResourceAmount(ResourceType type) const;
    void AddResource(ResourceType type, int32_t amount);

    std::string GenerateUniqueId();

    // An index, by its weight in the sum. Fails when no weight is positive.
    static int32_t GetWeightedRandomIndex(IRandom& random, std::span<const int32_t> weights);

    template <class Event>
    void RecordChange(Event event) {
        static_assert(std::is_base_of_v<GameProgressEvent, Event>);
        _pendingEvents.push_back(std::make_unique<Event>(std::move(event)));
    }
    bool HasPendingEvents() const { return !_pendingEvents.empty(); }
    // In the order in which they were recorded; the state forgets them.
    std::vector<std::unique_ptr<const GameProgressEvent>> PollPendingEvents() {
        return std::exchange(_pendingEvents, {});
    }
    // What the recorded changes have taken from the player.
    std::vector<EntityIdWithAmount> GetLastEntityCosts() const;

    // ---- the rules of the root's own operations ----

    void Donate(const DonateOperation& operation);
    void SoftReset();
    void CollectJoinAllianceRewards();
    void UpdateWarParticipation(const UpdateWarParticipationOperation& operation);
    void ConfigUpdated(const ConfigUpdatedOperation& operation);
    void ApplyPending(const ApplyPendingOperationsOperation& batch);
    void AcceptTermsOfService(const AcceptTermsOfServiceOperation& operation);
    void StartAutomaticTesting();
    OperationResult ViewVideoAd(ViewVideoAdOperation& operation);
    void DeclineSaleOfPersonalInformation(const DeclineSaleOfPersonalInformationOperation& operation);

private:
    void CreateParts();  // of a new player

    int64_t _nextUniqueId = 0;
    std::vector<std::unique_ptr<const GameProgressEvent>> _pendingEvents;

    MODEL(GameProgress)
};

}  // namespace morvik

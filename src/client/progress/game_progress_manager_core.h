#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/progress/change_events.h"
#include "client/progress/progress_screens.h"
#include "client/progress/progress_synchronizer.h"
#include "core/support/event.h"

namespace morvik {

class AllianceWarBattleData;
class BattleAction;
class HexMapTeamMember;
class LevelUpEvent;
class OpponentDataResponse;
class StartBattleOperation;
class TeamMemberDefinition;
class TitanState;
class WarOpponent;
class HexCellState;
struct ResourceValues;
class BuildingState;
class ClaimPiggyBankTrashBagOperation;
class CollectBonusLotteryChestRewardsOperation;
class CollectTrainedHeroesOperation;
class CollectWeaponsmithTrainingOperation;
class DisassembleWeaponsOperation;
class HeroDefinition;
class PickCasinoClassCardOperation;
class TeamDefinition;
class PlayFreeLotteryOperation;
class PurchasePayload;
class PurchaseProductWithRandomOperation;
class ViewVideoAdOperation;
enum class AdNetworkId : int32_t;
enum class AdPlacement : int32_t;
enum class BuildingType : int32_t;
enum class CraftingAmountChange : int32_t;
enum class ScheduledLotteryType : int32_t;
enum class TrainingAmountChange : int32_t;
class ActiveQuestLineInfo;
class ChatRoomDefinition;
class CollectProvinceCompletionRewardsOperation;
class CollectQuestLineProgressChestOperation;
class CollectQuestMissionRewardsOperation;
class CollectWantedMissionRewardsOperation;
class CollectWarChestOperation;
class PlayerData;
enum class ChallengeSeasonMissionType : int32_t;
enum class SeasonStoryTrigger : int32_t;
enum class SimpleTutorialType : int32_t;
enum class TutorialType : int32_t;

// Everything that reads or changes the player's state goes through the manager; this is all of it but its component.
// Main thread only.
//
// A change is one operation: it is applied to the state, logged for the server, and its events are fired, all before
// the call returns. Handlers may apply further operations.
class GameProgressManagerCore : public ProgressSynchronizer, public ChangeEvents {
public:
    static constexpr int64_t MinTimeDeltaAllowed = -30;  // seconds that the server's clock may be behind the state
    static constexpr size_t PendingOperationMaxBatchSize = 256;

    GameProgressManagerCore();
    ~GameProgressManagerCore() override;

    // Call it once, before anything below; the connector and the configuration are started already.
    void Start(ProgressSurroundings surroundings);
    // Once a frame. `tapped`: a finger or button went down in this frame.
    void Update(bool tapped);

    // ---- reading ----

    // The live state. Take it anew after OnProgressSet. Fails when there is none yet: ask HasValidGameProgress().
    const GameProgress& CurrentProgress() const;
    bool CanModifyProgress() const { return HasValidGameProgress() && _progressVersionToContinue == 0; }
    bool IsConfigAndProgressReady() const;

    // ---- changing ----

    // `onSuccess` gets the server's answer, much later or never. What the rule throws passes through; the operation is
    // not logged then, and until the server's state has come nothing more can be applied.
    OperationResult Apply(std::shared_ptr<Operation> operation, OnOperationResponse onSuccess = {});
    // For whoever catches a rule's failure and stays: the state is a new object, as the last operation left it, and
    // takes operations again. OnProgressSet is not fired. Does nothing when no rule has failed.
    void RestoreLastGoodProgress();

    // For rules that may need a seed from the server. `onSuccess` gets the operation that holds the outcome: at once,
    // or after the seed has come; never when the rule refuses. Without it, and when the screen that has asked is left
    // before, the outcome is shown where the player is by then.
    //
    // Only one can wait. Another is refused: it takes nothing, and the player reads that the last is on its way.
    template <class T>
    void DoOperationWithContinuation(std::shared_ptr<T> operation, std::function<void(const T&)> onSuccess) {
        std::function<void(const Operation&)> onOutcome;
        if (onSuccess) {
            onOutcome = [onSuccess = std::move(onSuccess)](const Operation& outcome) {
                onSuccess(static_cast<const T&>(outcome));
            };
        }
        ApplyWithContinuation(std::move(operation), std::move(onOutcome));
    }
    // True when it would be refused now; the player has read so. For what shows that it waits before it asks.
    bool MustWait();
    bool WaitsForContinuation() const { return _progressVersionToContinue != 0; }
    void OnScreenLeft(int32_t screen);  // by the stack of screens
    void ResetContinuation();           // nothing is awaited any more; what still comes is the server's gift

    // To the server's time; applies what the server has sent.
    void UpdateGameProgress();
    void TriggerFullRefresh() override;

    // ---- what the server has changed ----

    bool HasPendingOperations() const { return !_pendingOperations.empty(); }
    bool HasPendingOperationsOfType(PendingOperationType type) const;
    // Those that have arrived and are not in the inbox yet.
    std::vector<std::shared_ptr<const class Mail>> GetMailsFromPendingOperations() const;
    void ApplyNextPendingOperations();
    // Applies those that match as one batch and answers them; the oldest first, at most PendingOperationMaxBatchSize.
    std::vector<std::shared_ptr<PendingOperation>> ApplyMatchingPendingOperations(
        const std::function<bool(const PendingOperation&)>& predicate);

    // ---- battles (battle_facade.cpp) ----

    bool IsBattleOnItsWay() const;  // started, but not open yet
    // The battle is stored at once, but may be played only from `onSuccess` on: the server's answer brings its chance.
    void StartPveBattle(const LevelId& levelId, int32_t mainTeamIndex, std::function<void()> onSuccess);
    void StartQuestBattle(const LevelId& levelId, int32_t activeQuestLineId, int32_t mainTeamIndex,
                          std::function<void()> onSuccess, const TeamDefinition* legendsQuestTeam = nullptr);
    void StartPvpBattle(const std::optional<LevelId>& outpostId, int32_t mainTeamIndex,
                        std::function<void()> onSuccess);
    void StartPvpBattleForEvent(std::function<void()> onSuccess);
    void StartTitanBattle(const TitanState& titan, int32_t mainTeamIndex, std::function<void()> onSuccess);
    void StartWarBattle(const std::vector<TeamMemberDefinition>& teamMembers,
                        std::function<void(const AllianceWarBattleData&)> onSuccess);
    void StartHexMapBattle(const HexCellState& cell, const std::vector<HexMapTeamMember>& teamMembers,
                           const IndexedDictionary<std::string, int32_t>& battleItemIds,
                           const IndexedDictionary<std::string, int32_t>& blessingsToAmounts,
                           std::function<void()> onSuccess, std::function<void(const std::string&)> onError = {});

    void PerformBattleAction(std::shared_ptr<BattleAction> battleAction, std::function<void()> onSuccess = {});
    void FinishBattle(OnOperationResponse onSuccess, int64_t battleTimeMillis, bool interrupted);
    std::shared_ptr<LevelUpEvent> FinishBattleWithLevelUp(int64_t battleTimeMillis);  // none without a new level
    void ResetBattleData();
    void UseLootTicket(const LevelId& levelId, int32_t ticketAmount);  // its results screen follows the answer
    ResourceValues GetCurrentResourceValues() const;

    // The battle that was left open when the app stopped.
    bool CanResumePendingBattle() const;
    std::shared_ptr<BattleResult> FinishPendingBattle();
    void FinishPendingBattleIfNeeded(bool forceFinish);
    // Set by who knows the alliance: the battle's titan is still hunted, or its war or hex map is still on.
    std::function<bool(const BattleData& battle)> IsAllianceBattleOpen;

    // The opponent is in the state when `onSuccess` is called.
    using OnOpponent = std::function<void(const OpponentDataResponse&)>;
    void RequestOpponent(bool reroll, const std::optional<LevelId>& outpostId, OnOpponent onSuccess,
                         bool freeCostReroll = false);
    void RequestOpponentForRevenge(int32_t revengeIndex, OnOpponent onSuccess, bool freeCostReroll = false);
    void RequestOpponentForPvpEvent(OnOpponent onSuccess);
    void ReserveAllianceWarOpponent(const std::string& opponentId, std::function<void(const WarOpponent*)> onSuccess);
    void RematchPvpRaid();

    void HexMapMovePlayer(std::vector<int32_t> path, std::function<void(const std::string&)> onError);
    void CollectHexMapChest(std::function<void(const std::string&)> onError);
    void MarkLastHexMapWelcomeMessage(int64_t hexMapStartTime);

    // ---- shop, offers and summons (shop_facade.cpp) ----

    // What the app store asks for a product, for the record of its purchase. Set by who speaks to the store.
    struct StorePrice {
        std::string CurrencyCode;
        double Price = 0;
    };
    std::function<std::optional<StorePrice>(const std::string& productId)> FindStorePrice;

    void PurchaseProduct(const std::string& productId, std::optional<std::string> transactionId = std::nullopt);
    void PurchaseProductWithRandom(const std::string& productId, bool useTokensIfAvailable,
                                   std::function<void(const PurchaseProductWithRandomOperation&)> onSuccess);
    void BuyResource(ResourceType resourceType, int32_t amount);
    void UseRefillItem(const std::string& itemId);
    void AddPendingPurchaseProductPayload(const PurchasePayload& payload);
    void PlayFreeLottery(std::function<void(const PlayFreeLotteryOperation&)> onSuccess);
    void MarkRotatingProductsAsSeen();
    void MarkBattleItemProductsAsSeen();
    void StartOffer(const std::string& offerId, int64_t startTime, int32_t duration,
                    std::optional<std::string> customContentId);
    void StartScheduledLottery(ScheduledLotteryType lotteryType);
    void CollectVipPackageRewards(bool claimNormalRewards, bool claimBoostRewards);
    void CollectDailyGoldChestRewards();
    void CollectBonusLotteryChestRewards(
        const std::string& lotteryId, const std::string& chestId,
        std::function<void(const CollectBonusLotteryChestRewardsOperation&)> onSuccess);
    void DisablePvpShield();
    void ChoosePiggyBankBagItem(int32_t bagIndex, int32_t itemIndex);
    void ClaimPiggyBankTrashBagOperation(std::function<void(const morvik::ClaimPiggyBankTrashBagOperation&)> onSuccess);
    void ViewVideoAd(AdNetworkId networkId, AdPlacement placement,
                     std::function<void(const ViewVideoAdOperation&)> onSuccess);

    // ---- base and buildings (base_facade.cpp) ----

    void CreateBuilding(BuildingType buildingType, const std::string& slot);
    void UpgradeBuilding(const BuildingState& buildingState);
    void SkipBuildingTimer(const BuildingState& buildingState);
    OperationResult CollectFromBuilding(const BuildingState& buildingState);
    void RelocateBuilding(const std::string& sourceSlot, const std::string& targetSlot);
    void ConvertToAdvancedBuilding(BuildingType buildingType, int32_t level, const std::string& slot);
    void ConvertFromAdvancedBuilding(const std::string& slot);

    void StartForgeResearch(const std::string& slotId, const std::string& itemId);
    void FinishForgeResearch(const std::string& slotId);
    void StartForgeCrafting(const std::string& slotId, const std::string& itemId);
    void ChangeForgeCraftingAmount(const std::string& slotId, CraftingAmountChange change);
    void SkipForgeTimer(const std::string& slotId);
    void CancelForgeActivity(const std::string& slotId);

    void StartTrainingCampResearch(const std::string& slotId, const std::string& recipeId);
    void FinishTrainingCampResearch(const std::string& slotId);
    void StartTrainingCampTraining(const std::string& slotId, const std::string& recipeId);
    void ChangeTrainingCampTrainingAmount(const std::string& slotId, TrainingAmountChange change);
    void SkipTrainingCampTimer(const std::string& slotId);
    void CancelTrainingCampActivity(const std::string& slotId);
    void CollectFromTrainingCamp(const std::string& buildingSlot,
                                 std::function<void(const CollectTrainedHeroesOperation&)> onSuccess);

    void StartWeaponsmithResearch(const std::string& slotId, const std::string& recipeId);
    void FinishWeaponsmithResearch(const std::string& slotId);
    void StartWeaponsmithTraining(const std::string& slotId, const std::string& recipeId);
    void ChangeWeaponsmithTrainingAmount(const std::string& slotId, TrainingAmountChange change);
    void SkipWeaponsmithTimer(const std::string& slotId);
    void CancelWeaponsmithTraining(const std::string& slotId);
    void CollectFromWeaponsmith(const std::string& buildingSlot,
                                std::function<void(const CollectWeaponsmithTrainingOperation&)> onSuccess);

    void MakeDepositToBank(int32_t depositIndex);
    void CollectGemsFromBank();

    // ---- heroes, weapons and teams (hero_facade.cpp) ----

    void LevelUpHero(const std::string& ownedHeroIdToLevelUp, const std::optional<std::string>& costumeIdToLevelUp,
                     const OrderedSet<std::string>& ownedHeroIdsToSacrifice,
                     const std::vector<HeroDefinition>& costumesToSacrifice,
                     const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount);
    void AscendHero(const std::string& ownedHeroIdToAscend, const std::optional<std::string>& costumeIdToAscend);
    void LevelUpHeroSpecial(const std::string& ownedHeroId, const std::optional<std::string>& costumeId);
    void ApplyTalentTreeChanges(const std::string& ownedHeroId, const OrderedSet<int32_t>& talentNodeIds);
    void ResetTalentTree(const std::string& ownedHeroId, bool payWithToken);
    void CreateCostume(const std::string& ownedHeroId, const std::string& costumeId);
    void ChangeActiveCostume(const std::string& ownedHeroId, const std::optional<std::string>& costumeId,
                             bool isHexMapCampsite, bool isMonsterIsland);
    void ChangeHeroFavoriteStatus(const std::string& ownedHeroId, bool favorite);
    void LevelUpWeapon(const std::string& ownedWeaponIdToLevelUp);
    void AscendWeapon(const std::string& ownedWeaponIdToAscend,
                      const OrderedSet<std::string>& ownedWeaponIdsToSacrifice);
    void DisassembleWeapons(const OrderedSet<std::string>& ownedWeaponIdsToDisassemble,
                            std::function<void(const DisassembleWeaponsOperation&)> onSuccess);
    void ChangeWeaponFavoriteStatus(const std::string& ownedWeaponId, bool favorite);
    void UpdateTeams(const std::vector<TeamDefinition>& newTeams, int32_t defenseTeamIndex);
    void UpdateTeamName(const std::string& teamName, const std::string& teamId);
    void UpdateRequirementTeam(const TeamDefinition& team, const std::string& requirementId);
    void UpdateAllianceWarDefenseTeam(const TeamDefinition& team);
    void UpdatePvpEventDefenseTeam(const TeamDefinition& team);
    void UpdateLegendsTeam(const TeamDefinition& team);
    void PickCasinoClassCard(bool firstDraw, std::function<void(const PickCasinoClassCardOperation&)> onSuccess);

    // ---- missions, quests and the map (mission_facade.cpp) ----

    void AutoUpdateProgressIfNeeded();  // brings the mission tracks in line with the configuration
    void CollectMissionRewards(const std::string& trackId);
    void CollectChallengeSeasonMissionPoints(ChallengeSeasonMissionType type, const std::string& trackId,
                                             bool invokedByPlayer);
    void UpdateChallengeSeasonDailyMissions(std::vector<std::string> activeDailyMissionTracks, int64_t missionEndTime);
    void CollectWantedMissionRewards(const std::string& missionId,
                                     std::function<void(const CollectWantedMissionRewardsOperation&)> onSuccess);
    void CollectQuestMissionRewards(const std::string& missionId,
                                    std::function<void(const CollectQuestMissionRewardsOperation&)> onSuccess);
    void SkipWantedMissionCooldown(const std::string& missionId);
    void CollectWarChest(std::function<void(const CollectWarChestOperation&)> onSuccess);
    void CompleteCurrentLevelStory(const LevelId& levelId, SeasonStoryTrigger trigger);
    void CollectProvinceCompletionRewards(
        const std::string& provinceId, std::function<void(const CollectProvinceCompletionRewardsOperation&)> onSuccess);
    void StartQuestLine(const std::vector<ActiveQuestLineInfo>& activeQuestLinesInfos);
    void ConcludeQuestLine(std::vector<int32_t> activeQuestLineIds);
    void CollectQuestLineRewards(int32_t activeQuestLineId);
    void CollectQuestLineProgressChest(int32_t activeQuestLineId, int32_t chestIndex,
                                       std::function<void(const CollectQuestLineProgressChestOperation&)> onSuccess);

    // ---- seasons, events, raids and alliances (event_facade.cpp) ----

    void StartChallengeEventsIfNeeded(bool isInAlliance);
    void StartNewChallengeSeason();
    void ClaimChallengeSeasonPendingPoints();
    void ClaimChallengeSeasonMilestoneReward(bool claimFreeRewards, bool claimPremiumRewards, int32_t requiredPoints);
    void CollectAdditionalValorChestsRewards(
        std::function<void(const class ClaimChallengeSeasonAdditionalValorChestsOperation&)> onSuccess);
    void CollectMilestoneValorChestRewards(
        bool claimFreeReward, bool claimPremiumReward, int32_t requiredPoints,
        std::function<void(const class ClaimChallengeSeasonMilestoneValorChestOperation&)> onSuccess);
    void ClaimPreviousChallengeSeasonMilestoneRewards(
        bool seasonPassPurchased,
        std::function<void(const class ClaimPreviousChallengeSeasonRewardsOperation&)> onSuccess);
    void StartRaidSeason();
    void RegisterToPvpEvent(const class TeamDefinition& team);
    void ContinuePvpEvent();
    void UpdateWarParticipation(bool warsEnabled);
    void CollectAllianceJoinRewards(std::function<void(const class CollectJoinAllianceRewardsOperation&)> onSuccess);

    // ---- profile, mail and tutorials (profile_facade.cpp) ----

    PlayerData GetOwnPlayerData() const;  // without the id
    void UpdateProfileName(const std::string& playerName);
    void UpdateProfileAvatar(const std::string& avatarId, const std::string& backgroundId, const std::string& pinId,
                             bool avatarValorFrameShown);
    // `chatRoom` is null for a message of the alliance's chat, `allianceId` 0 for one of a global room.
    void BlockPlayer(const std::string& playerId, const std::string& playerName, int64_t messageTime,
                     const ChatRoomDefinition* chatRoom, int32_t allianceId);
    void UnblockPlayer(const std::string& playerId);
    void ReadMail(const std::string& mailId);
    void ApplyMail(const std::string& mailId);
    void DeleteMail(const std::string& mailId);
    void StartTutorialFlow(const std::string& firstStepId, TutorialType tutorialType);
    void UpdateCurrentTutorialStep(const std::string& tutorialTrackingName, const std::string& completedStepId,
                                   const std::string& nextStepId, bool isCheckpoint, bool skipped);
    void AbortCurrentTutorialFlow();
    void CompleteSimpleTutorial(SimpleTutorialType tutorialType);
    void CompleteTutorial(TutorialType tutorialType);

    // ---- invites and the minigame (invite_facade.cpp) ----

    void ValidateInviteCode(const std::string& inviteCode, bool manualValidation);  // OnInviteCodeValidation follows
    void ClaimInviteSenderReward();
    void ClaimInviteReceiverReward();
    void CompleteMiniGameLevel(int32_t levelIndex);

    // ---- consent and development ----

    void AcceptTermsOfService(int32_t version);
    void UpdateSaleOfPersonalInformation(bool declined);
    void UpdateGdprConsentStatus(bool agreed, int32_t version);
    void AcceptUkAgeGate();
    void UpdateConsentController(const std::string& controllerId);
    void UpdateSeenLegalMigration();
    bool IsDataUsageLimitedForCalifornia() const;
    void StartAutomaticTesting();
    void Donate(const class DonateOperation& gifts);

    // ---- events, besides those of change_events.h ----

    Event<const GameProgress&, UpdateProgressReason> OnProgressSet;
    // The state, or the rules that it stands on, are others than before: whoever shows them fills himself anew. For new
    // rules the screens' stack fires it, once no lesson needs what is open.
    Event<> OnRenewed;
    Event<> OnTick;  // the state has caught up: once a second
    // No seed is awaited any more. For what has opened to show an outcome: one that has none by now gets none.
    Event<> OnContinuationEnded;
    Event<const PendingOperation&> PendingOperationApplied;
    Event<> OnDataSharingSettingsChanged;
    Event<bool> OnGdprConsentChanged;  // for the advert service: whether the current terms are accepted
    Event<> OnInviteCodeValidation;

protected:
    void PostProgressSet(UpdateProgressReason reason) override;

private:
    // apply_path.cpp
    void ChangeProgress(const std::function<void(GameProgress& state)>& change);
    OperationResult ApplyAndLog(const std::shared_ptr<Operation>& operation, OnOperationResponse onSuccess);
    void ApplyWithContinuation(std::shared_ptr<Operation> operation, std::function<void(const Operation&)> onSuccess);
    void ApplyContinuationIfNeeded();
    void ProcessPendingEvents();

    // battle_facade.cpp
    void StampBattleStart(StartBattleOperation& operation) const;
    void StartBattleWithRandom(std::shared_ptr<StartBattleOperation> operation, std::function<void()> onSuccess,
                               std::function<void(const std::string&)> onRefused = {});
    void ApplyOpponentRequest(std::shared_ptr<class RequestOpponentOperation> operation, OnOpponent onSuccess);
    void StoreServersChoice(const std::function<void(BattlingState& battling)>& store);
    std::shared_ptr<LevelUpEvent> LevelUpDuring(const std::function<void()>& change);
    // Ends the open battle as far as it was fought, by the rules that the state has now. One that they cannot even set
    // up any more is dropped.
    void CountInterruptedBattle();

    // manager_lifecycle.cpp
    void OnConfigurationUpdated();
    void UpdateConfiguration();

    // pending_queue.cpp
    void AddPendingOperations(const PendingOperationsNotification& notification);
    // Out of the queue; the oldest first.
    std::vector<std::shared_ptr<PendingOperation>> TakePendingOperations(
        const std::function<bool(const PendingOperation&)>& predicate, size_t limit);
    void ApplyPendingOperations(const std::vector<std::shared_ptr<PendingOperation>>& batch);

    std::shared_ptr<Operation> _currentlyAppliedOperation;
    bool _progressBroken = false;  // a change has failed half-way
    bool _wasValidBeforeFailure = false;
    int32_t _versionOfBattleStart = 0;
    int32_t _progressVersionToContinue = 0;  // 0: nothing is awaited
    bool _continuationHasEnded = false;      // and nobody knows yet
    OperationType _operationToContinue = {};
    int32_t _screenThatWaits = 0;
    std::function<void(const Operation&)> _onOperationContinued;        // none when nobody listens any more
    std::vector<std::shared_ptr<PendingOperation>> _pendingOperations;  // the oldest first
    std::shared_ptr<bool> _alive = std::make_shared<bool>();
    Subscription _configurationUpdated;
    Subscription _connectionChanged;
};

}  // namespace morvik

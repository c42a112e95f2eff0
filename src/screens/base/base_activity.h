/*
 * Declares the home screen, whose methods are spread over several source files that share the
 * private fields at the end. TriggerUpdatesIfNeeded is the hub: it starts what is due, tries the
 * tutorials and ends in AddPopups, whose helpers each test their own conditions before they queue
 * anything. _relocatingSlot acts as a mode switch: while it names a slot, popups are refused, the
 * back action ends the move and the overlay's UI is hidden.
 */
#pragma once

#include <optional>

#include "client/runtime/cached_pref.h"
#include "rules/state/operation_result.h"
#include "rules/state/resource_type.h"
#include "screens/base/base_client_configuration.h"
#include "ui/stack/activity.h"

namespace morvik {

// Declared only, since this header uses these classes through references, pointers and handles. A
// source file that calls into them needs the real header.
class AllianceManager;
class BaseConfiguration;
class BaseState;
class BaseViewController;
class BuildingConfiguration;
class BuildingState;
class Cost;
class GameProgress;
class GameProgressManager;
class GameTimer;
class InAppPurchasesManager;
class OffersManager;
class ProductionState;
class QuestManager;
// The underlying type given here must match the one in the enum's definition.
enum class PopupType : int32_t;
enum class SimpleTutorialType : int32_t;

// The home screen: the island. It answers its view's questions and turns what the player does there into operations and
// dialogs. The state may be replaced while a dialog is open, so whatever waits remembers a slot, never a building, and
// checks again when it goes on.
class BaseActivity : public Activity, public ITutorialHandler {
public:
    using Action = std::function<void()>;
    using Slot = const std::string&;

    bool PendingActivitySwitchAction = false;  // entered only for a follow-up action: no updates and popups
    bool PreventCollectButtonClicks = false;   // a collection waits for the server

    std::string Name() const override { return "Base"; }
    bool IsFullScreen() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::Menu; }
    morvik::OverlayLayoutMode OverlayLayoutMode() const override { return morvik::OverlayLayoutMode::Base; }
    bool AllowsPopups() const override { return !RelocatingBuilding(); }
    // AllowsPopups tells whether popups may appear, this one whether the screen brings them up
    // itself. During a tutorial popups are still allowed, but AddPopups queues none.
    bool TriggersPopups() const override { return AllowsPopups() && !TutorialInProgress(); }
    bool PauseGameTime() const override;

    void Enter() override;
    void Suspend(bool isVisible) override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;
    void UpdateOverlay() override;

    // The return type carries its namespace because the method has the same name as the class, and
    // inside this class the plain name means the method. The same holds for BaseConfiguration
    // below.
    morvik::GameProgressManager& GameProgressManager() const;
    const GameProgress& Progress() const;
    const BaseState& CurrentBase() const;
    const morvik::BaseConfiguration& BaseConfiguration() const;
    const BaseClientConfiguration& Looks() const;
    bool OnboardingCompleted() const;
    bool TutorialInProgress() const;
    bool AdvertsAllowed() const;
    // There is no separate flag: an empty id means that nothing is being moved, so a real slot
    // must not have an empty id.
    bool RelocatingBuilding() const { return !_relocatingSlot.empty(); }
    bool BuildingSlotSelectionShowing() const;
    void TriggerUpdatesIfNeeded();
    // True also asks the activity manager to show popups now; false leaves them in the queue.
    void AddPopups(bool showNowIfNeeded);
    void CheckTutorials() override;
    void TriggerBuildMoreBaseTutorialIfNeeded(bool forced);  // forced by a mission's shortcut

    // ---- the VIP pass and the piggy bank ----

    void SetVipAdvertSeenWhenXpLevel(int32_t level) { _vipAdvertSeenWhenXpLevel.SetValue(level); }
    // While this is true, AddVipExpiredDialogsIfNeeded keeps quiet about a boost that has ended.
    void SetVipBoostExpiredAlreadyShown(bool shown) { _vipBoostExpiredAlreadyShown.SetValue(shown); }
    // Can be called again before the player has been told: the saved mark, not the number of
    // calls, decides whether the dialog opens.
    void TellVipPassEnd();
    bool PiggyBankStartTutorialCompleted() const;
    void ShowFortuneAirshipLeaving();

    // ---- slots ----

    const BuildingState* TryGetBuildingState(Slot slot) const;
    const BuildingSlotClientData& GetVisualSlotData(Slot slot) const;
    SpriteRef GetBuildingSprite(BuildingType type, int32_t level) const;
    SpriteRef GetSlotSprite(Slot slot) const;
    SpriteRef GetSlotShadowSprite(Slot slot) const;
    std::vector<ExtraAnimationData> GetExtraAnimations(Slot slot) const;
    static TextKey GetTitle(const BuildingState& state);
    static TextKey GetLevelText(int32_t level);
    bool IsSectionLocked(const BaseSectionData& section) const;
    const BaseSectionData& GetLastUnlockedSection() const;
    // A pointer, unlike the method above, which leaves room for there being no locked section.
    const BaseSectionData* GetNextLockedSection() const;
    bool ShouldShowConvertIndicator(const BuildingState& state) const;
    std::vector<std::string> FindFreeSlotsForBuilding(BuildingType buildingType) const;

    // ---- going somewhere; an empty slot id selects nothing ----

    void SelectBuilding(Slot slot);
    void SelectSlot(Slot slot);
    void SelectHighestTrainingCamp();
    void GoToWatchtower(bool openWatchtower);
    void GoToStronghold();
    void GoToBuilding(BuildingType buildingType);
    bool HasScreenFor(BuildingType buildingType) const;
    void OpenBuilding(const BuildingState& state);  // its own screen
    void ShowInfoDialog(const BuildingState& state);

    void StartRelocate(Slot slot);
    void FinalizeBuildingRelocation(Slot targetSlot);
    // The back action asks for the animation; Leave does not, as the screen is going away.
    void ExitRelocateMode(bool animated);

    // ---- building ----

    void CreateBuilding(BuildingType type, Slot slot);
    void Upgrade(const BuildingState& state);
    void ShowDialogUpgrade(Slot slot, Action onClick);
    void HandleConstructionFailed(const BuildingConfiguration& configuration, OperationResult reason, Action tryAgain);
    void HandleUpgradeFail(const BuildingState& state, OperationResult reason, Action tryAgain);
    int32_t SkipPrice(Slot slot) const;  // of what the building is busy with; it falls with the time
    void SkipBuildingTimer(Slot slot, Action onSkipped);
    void SkipActionTimer(Slot slot, Action onSkipped);  // of a forge, training camp or weaponsmith
    void ConvertToAdvancedBuilding(BuildingType type, int32_t level, Slot slot, Action onConversionStarts);
    void ConvertFromAdvancedBuilding(Slot slot);
    // The defaults let a caller pass just the state. CollectFromBuilding hands all three on for
    // other screens.
    OperationResult Collect(const BuildingState& state, Action onUpdate = {}, bool cancelAfterCollecting = false);

private:
    void Subscribe();
    void OnOfferReady();
    void StartNewRecurringEventIfNeeded();
    void StartScheduledLotteryIfNeeded();

    // base_popups.cpp
    void QueuePopup(PopupType type, Action show, int64_t firstVisibleAt = 0, const std::string& eventId = "");
    // A raid popup that is already queued counts as pending too, so repeated updates do not add a
    // second one.
    bool HasPendingRaidSeasonOperation() const;
    void StartRaidSeasonIfNeeded();
    void AddEventSummonAdvertIfNeeded();
    void AddEventStartedPopupsIfNeeded();
    void AddPathOfValorPopupsIfNeeded();
    void AddActiveOfferPopupsIfNeeded();
    void AddVipAdvertPopupsIfNeeded();
    void AddVipExpiredDialogsIfNeeded();
    void AddLinkAccountPopupIfNeeded();
    void TriggerFacebookPopupIfNeeded();
    void AddJoinAllianceAdvertIfNeeded();
    void ValidateInviteCodeIfNeeded();
    void ShowValidInviteDetectedPopupIfNeeded();

    void ShowRelocateHintIfNeeded();
    bool ExplainRefusal(OperationResult reason, const Cost* price,
                        Action tryAgain);  // false when it has no words for it
    void ShowConstructionOngoingDialog(Action tryAgain);
    void ShowStrongholdUpgradeDialog();
    // Takes a function that finds the timer, not the timer itself: a pointer into the state could
    // go stale while a dialog waits. The pointer it returns leaves room for null when there is no
    // timer any more.
    void SkipTimer(std::function<const GameTimer*()> findTimer, bool confirm, Action skip, Action onSkipped);
    OperationResult CollectResources(const BuildingState& state);
    void FinishResearch(const ProductionState& state, const Action& onUpdate);
    void CollectCraftedItems(const BuildingState& forge, const Action& onUpdate);
    void CollectTrainedUnits(const BuildingState& state, Action onUpdate, bool cancelAfterCollecting);

    // base_tips.cpp
    void TriggerTutorialsIfNeeded();
    void TriggerPiggyBankStartTutorialIfNeeded();
    void TriggerAdvancedBuildingsTutorialIfNeeded();
    void TriggerInviteAFriendTutorialIfNeeded();
    void TriggerCanNowRaidTutorialIfNeeded();
    void TriggerEnemiesWantedChestTutorialIfNeeded();
    void ShowSimpleTutorialPopup(SimpleTutorialType tip, const std::string& trackingId, const TextKey& title,
                                 const TextKey& message);
    bool CanPointAtIsland();

    // Empty until Enter creates it, so a method that may be called earlier has to test it.
    engine::Handle<BaseViewController> _view;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<InAppPurchasesManager> _inAppPurchasesManager;
    engine::Handle<OffersManager> _offersManager;
    engine::Handle<QuestManager> _questManager;
    // True while recommended alliances are being fetched, so that further AddPopups calls do not
    // send a second request. The answer and the error both lower it.
    bool _retrievingAlliancesForAdvert = false;
    // Mutable because the const Looks() fills it at the first use.
    mutable std::shared_ptr<const BaseClientConfiguration> _looks;
    std::string _relocatingSlot;
    // The strings are the keys of the saved values: with another key the app no longer finds what
    // it stored before.
    CachedPrefInt _vipAdvertSeenWhenXpLevel{"vip_advert_seen_when_level"};
    // True from the call of TellVipPassEnd until its popup has run, so the news outlasts a
    // restart.
    CachedPrefBool _vipPassEndUntold{"vip_pass_end_untold"};
    // Works the other way round from the mark above: here false means that the news is still to be
    // told.
    CachedPrefBool _vipBoostExpiredAlreadyShown{"vip_boost_expired_already_shown"};
    // The handlers capture this, so their subscriptions are kept here and dropped by Leave.
    std::vector<Subscription> _subscriptions;

    COMPONENT(BaseActivity, Activity)
};

// The island, its screens and its dialogs.
void RegisterBaseTypes();

}  // namespace morvik

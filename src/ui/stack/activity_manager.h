#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/layout/layout.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_inputs.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

// Owns the stack of screens and is the only one that opens, covers and closes them. Every screen and dialog has an
// opener here, whose body lies beside what it opens (README.md of this folder).
//
// An empty callback is "none" and often means something: a button without an action closes its dialog. Callbacks may
// move the stack again. What escapes from a move ends the app.
class ActivityManager : public ZorBehaviour {
public:
    using Action = std::function<void()>;
    using Buttons = std::vector<ButtonInfo>;
    using Entities = std::vector<EntityIdWithAmount>;
    using Id = const std::string&;
    using OptionalId = const std::optional<std::string>&;
    using Sprite = std::shared_ptr<engine::Sprite>;
    using Target = engine::Transform&;
    template <class T>
    using Shared = std::shared_ptr<const T>;

    ActivityManager();
    ~ActivityManager() override;

    // ---- the stack ----

    Event<Activity*> ActivityChanged;  // with the new top, after every move
    Event<> StoryStepChanged;
    Event<std::string, std::optional<std::string>> ActiveCostumeChanged;  // owned hero, costume
    Event<> OnReconnect;
    Event<> OnPiggyBankRecycled;
    Event<std::optional<std::string>> OnShopEntered;  // with the tracking context, a frame later
    bool AutomaticallySwitchingActivities = false;    // while one screen hands over to another

    // `prepare` runs before the screen is on the stack, `conclude` after it was entered.
    void PushActivity(Activity& activity, Action prepare = {}, Action conclude = {}, OptionalId trackingContext = {});
    // All others leave. Popups are looked for afterwards only when there is a `conclude`.
    void SwitchToActivity(Activity& activity, Action prepare = {}, Action conclude = {});
    void ResumeParentActivity(Action onConcluded = {});  // closes the top; refused for the last screen
    // Closes that one: as above when it is the top, else it leaves alone. Nothing happens when it is gone.
    void CloseActivity(Activity& activity, Action onConcluded = {});
    void DropIfOnTop(Activity& activity);  // without leaving it: it is about to be pushed again

    bool Started() const { return !_stack.empty(); }
    const std::vector<engine::Handle<Activity>>& ActivityStack() const { return _stack; }  // the top is last
    Activity* CurrentActivity() const;
    Activity* PreviousActivity() const;
    AbstractDialog* CurrentDialog() const;  // none when the top is no dialog
    static bool EnteringActivity();
    bool AreDialogsAllowed() const;
    bool ArePopupsAllowed() const;
    bool PauseGameTime() const;

    template <class T>
    T& Screen() const {  // the one of that class
        return *Get<T>();
    }
    Activity* FindScreen(std::string_view className) const;  // none when the game has no such screen
    static std::string NameOf(const Activity* activity);     // "N/A" for none

    void ShowPopupsIfNeeded();
    void UpdateOverlay(Activity& activity) { activity.UpdateOverlay(); }
    void HandleBackAction();
    void ExecuteAndroidQuit();  // asks first, and quits when it is called again soon
    void OnFrame() override;

    // ---- services ----

    GameProgressManager& ProgressManager() const;
    ConfigurationManager& Configurations() const;
    ServerConnector& Connector() const;
    morvik::PopupManager& PopupManager();
    morvik::OverlayController& OverlayController() const;
    AnimationViewController& AnimationView() const;
    engine::Object& OverlayObject() const { return *_overlayController; }
    engine::Object& DialogsTransform() const { return *_dialogsTransform; }
    void SetOverlayLayout(OverlayLayoutMode layoutMode, Action navigationButtonAction = {},
                          bool animateProvince = true);
    void Keep(Subscription subscription) { _subscriptions.push_back(std::move(subscription)); }

    void StartFirstActivity();
    void StartReconnectActivity(bool isNewSession);
    // False, and `onFinished` at once, when there is nothing to wait for.
    bool StartDownloadingAssetsActivityIfNeeded(Action onFinished = {});

    bool IsTutorialCompleted(SimpleTutorialType tutorialType) const;
    bool IsTutorialRunning() const;
    void ChangePlaylist(PlaylistType playlist);
    void MarkHeroesAsDirty();
    void MarkWeaponsAsDirty();
    void MarkInventoryAsDirty();
    void ChangeActiveCostume(Id ownedHeroId, OptionalId costumeId);
    Routine LoadAudioBundlesRoutine();
    void VipAdvertSeen();
    void ClearLocalCache();
    OperationResult CollectFromBuilding(const BuildingState& buildingState, Action onUpdate,
                                        bool cancelAfterCollecting);
    void UpdateSelectedRaidAttackTeam(int32_t teamIndex);

    // ---- dialogs ----

    // A new, hidden body of that class: fill it, then show it.
    template <class T>
    T& MakeDialog() {
        return static_cast<T&>(MakeDialog(T::Type()));
    }
    AbstractDialog& MakeDialog(const engine::ComponentType& type);
    // Without buttons it gets one that says OK.
    void ShowDialog(const TextKey& title, const TextKey& subtitle, AbstractDialog& dialog, DialogType dialogType,
                    Buttons buttons = {});
    void ShowDialog(const TextKey& title, AbstractDialog& dialog, DialogType dialogType, Buttons buttons = {});
    void ShowDialogWithoutButtons(const TextKey& title, AbstractDialog& dialog, DialogType dialogType);
    DialogActivity& CreateDialogActivity(AbstractDialog& dialog, const TextKey& title, const TextKey& subtitle,
                                         DialogType dialogType, const Buttons& buttons);
    // For a dialog's button: closes the dialog, and acts once the screen below has resumed.
    Action CloseThen(Action action);

    void ShowSimpleDialog(Id trackingId, const TextKey& title, const TextKey& message,
                          DialogType dialogType = DialogType::Normal, Buttons buttons = {});
    void ShowSimpleDialog(Id trackingId, const TextKey& title, const TextKey& message, TextSize textSize,
                          engine::Alignment textAlignment, DialogType dialogType, DialogSize dialogSize,
                          Buttons buttons = {});
    void ShowSimpleDialogWide(Id trackingId, const TextKey& title, const TextKey& message,
                              DialogType dialogType = DialogType::Normal, Buttons buttons = {});
    void ShowSimpleDialogWideAndTall(Id trackingId, const TextKey& title, const TextKey& subtitle,
                                     const TextKey& message, DialogType dialogType, Buttons buttons = {});
    void ShowSimpleDialogTall(Id trackingId, const TextKey& title, const TextKey& subtitle, const TextKey& message,
                              DialogType dialogType, Buttons buttons = {});
    void ShowSimpleDialogWithInfoButton(Id trackingId, const TextKey& title, const TextKey& message,
                                        DialogType dialogType, std::function<void(Target)> infoButtonClick,
                                        Buttons buttons = {});
    // With a priority above 0 it is drawn over all layers, and over lower priorities.
    void ShowPriorityDialog(Id trackingId, const TextKey& title, const TextKey& subtitle, const TextKey& message,
                            int32_t priority, bool switchToReconnectActivity, DialogType dialogType,
                            DialogSize dialogSize, Buttons buttons = {});
    void ShowPriorityDialog(Id trackingId, const TextKey& title, const TextKey& subtitle, const TextKey& message,
                            int32_t priority, bool switchToReconnectActivity, TextSize textSize,
                            engine::Alignment textAlignment, DialogType dialogType, DialogSize dialogSize,
                            Buttons buttons = {});

    // ---- the tooltip: while one is shown, another is not ----

    void ShowInformationBox(const TextKey& title, const TextKey& message, Target target, int32_t rarity = 0,
                            engine::Alignment descriptionAlignment = engine::Alignment::MiddleCenter,
                            VerticalPosition verticalPosition = VerticalPosition::Auto,
                            Shared<IGameTimer> messageTimer = {}, const TextKey& titleSecondary = {},
                            const TextKey& messageSecondary = {}, const TextKey& titleThird = {},
                            const TextKey& messageThird = {});
    void ShowInformationBox(const TextKey& title, Target target, VerticalPosition verticalPosition,
                            const Buttons& buttons);
    void ShowFullInformationBox(const TextKey& title, const TextKey& message, Target target,
                                VerticalPosition verticalPosition, const Buttons& buttons);
    void ShowShinyInformationBox(const TextKey& title, Target target, VerticalPosition verticalPosition,
                                 const Buttons& buttons);
    // The contents become the box's, which destroys them.
    void ShowInformationBox(const TextKey& title, const TextKey& message, Target target,
                            VerticalPosition verticalPosition, bool wideMode, bool customContentsOnTop,
                            const std::vector<engine::Object*>& customContents);
    void ShowInformationBoxWithCustomText(const TextKey& title, Target target, int32_t rarity,
                                          const std::vector<InfoBoxText>& texts);
    void ShowInformationBoxWithItemExtraInfo(const ItemConfiguration& itemConfig, Target target,
                                             const std::vector<InfoBoxText>& texts);
    void HideInformationBox();

    void ShowStatInfo(CharacterStat stat, Target rect, bool optionalBonusProperty);
    void ShowStagePropertyInformationBox(Target rect, const LevelPropertyConfiguration& property);
    void ShowStagePropertyInformationBox(Target rect, const std::vector<const LevelPropertyConfiguration*>& properties);
    TextKey GetLevelPropertyDescriptionKey(const LevelPropertyConfiguration& property, Id levelPropertyId);
    void ShowAllianceScoreInfo(const AllianceData& allianceData, Target rect);
    void ShowBlessingsInformation(bool showTurnsToTrigger, const SpriteAndTextComponent& rowTemplate, Target rect,
                                  const std::vector<const BlessingInstance*>& activeBlessings = {});
    void ShowEntityTooltip(EntityType entityType, Id entityId, int32_t amount, bool fullyUpgradedHeroesAndWeapons,
                           bool featuredEntityShowcase, Target target, bool offerItem);

    // ---- forced input: it lasts until AllowUserInput() ----

    void ForceUserInput(Target target, Action onClick, ArrowPosition arrowPosition, const TextKey& descriptionKey,
                        engine::Alignment descriptionAnchor, bool allowTargetInput, bool dimmed, Sprite sprite = {});
    void ForceUserInput(Action onClick, ArrowPosition arrowPosition, const TextKey& descriptionKey,
                        engine::Alignment descriptionAnchor, bool dimmed, MessageBoxAnchors boxAnchors,
                        const std::vector<engine::Transform*>& targets);
    void ForceDrag(HandOrientation handOrientation, const TextKey& descriptionKey, engine::Alignment descriptionAnchor,
                   bool dimmed, MessageBoxAnchors boxAnchors, Target origin, Target target);
    void ShowMessageBox(Action onClick, const TextKey& textKey, engine::Alignment textAlignment, Sprite sprite,
                        engine::Alignment anchor, bool dimmed,
                        const std::vector<std::pair<TextKey, Sprite>>& middleDescriptionsToSprites = {},
                        bool smallMiddleSprites = false);
    void StopAllUserInput();
    void AllowUserInput();
    bool IsForcedInputActive() const;
    bool IsForcedInputBlocking() const;

    // ---- notices and things that fly ----

    void ShowLightweightNotification(const TextKey& message, int32_t verticalOffset = 0, bool extraLightweight = false);
    void HandleServerLightweightNotification(const morvik::ShowLightweightNotification& notification);
    void ShowLightweightError(Id error);
    void ShowAllianceLightweightError(Id error);
    void AnimateResource(ResourceType resourceType, int32_t amount, StyledText* sourceLabel,
                         engine::Transform* sourceTransform, float duration, float startScale, Action onFinished = {});
    // Without a target: to the gems of the HUD.
    void AnimateItemCollection(Id itemId, int32_t amount, Target sourceTransform, engine::Transform* targetTransform,
                               float duration);
    void AnimateSprite(Sprite icon, int32_t amount, float duration, Target sourceTransform,
                       engine::Transform* targetTransform);

    // ---- battles ----

    void StartPveBattleActivity(const LevelId& levelId, int32_t mainTeamIndex);
    void StartQuestBattleActivity(const LevelId& levelId, int32_t activeQuestLineId, int32_t mainTeamIndex,
                                  Shared<TeamDefinition> legendsQuestTeam = {});
    void StartPvpBattleActivity(const std::optional<LevelId>& levelId, int32_t mainTeamIndex, bool isRevenge);
    void StartPvpEventBattleActivity();
    void StartTitanBattleActivity(Id titanId, int32_t mainTeamIndex);
    void StartHexMapBattleActivity(const TeamData& team, const LevelConfiguration& levelConfig, Id backgroundId,
                                   OptionalId titanId, Action onFinished);
    void StartAllianceWarBattleActivity(Shared<AllianceWarBattleData> battleData);
    void StartTutorialBattleActivity(Action onBattleFinished, const LevelId& levelId);
    void StartMiniGameActivity(Action onLevelFinished, const LevelId& levelId);
    void StartMiniGameLevelView();
    void ReviveHeroes(Action onSuccess);
    void ResumeBattleAfterReviveHeroes();
    bool ResumeBattleIfNeeded();
    bool GetTitan(Id titanId, bool requireAlive, std::function<void(const TitanState&)> onSuccess,
                  bool goToMapIfNotFound);
    void StartTitanInfoActivity(Id titanId);
    void StartTitanResultsActivity(Shared<TitanBattleResult> battleResult);
    void StartProcessingTitanResults(Shared<TitanBattleResult> titanBattleResult);
    void ShowContinueWithGemsDialog(Id messageKey, Action onGiveUp,
                                    std::function<void(ContinueWithGemsDialog&)> onContinue, int32_t price);

    // ---- results ----

    void StartPveBattleResults(Shared<PveBattleResult> battleResult, Shared<LevelUpEvent> levelUpData,
                               const ResourceValues& previousResourceValues);
    void StartPveBattleResultsLootTicket(Shared<PveBattleResult> battleResult, Shared<LevelUpEvent> levelUpData,
                                         const ResourceValues& previousResourceValues);
    void StartQuestBattleResults(Shared<QuestBattleResult> battleResult, Shared<LevelUpEvent> levelUpData,
                                 const ResourceValues& previousResourceValues);
    void StartEventBattleResults(Shared<QuestBattleResult> battleResult, Shared<LevelUpEvent> levelUpData);
    void StartPvpBattleResults(Shared<PvpBattleResult> battleResult, bool isRevenge,
                               const ResourceValues& previousResourceValues, bool fledFromBattle);
    void StartPvpEventBattleResults(Shared<PvpBattleResult> battleResult, const ResourceValues& previousResourceValues,
                                    bool fledFromBattle);
    void StartEventResultsActivity(Id eventId, const IndexedDictionary<QuestLineDifficulty, EventResult>& results);
    void StartAllianceEventResultsActivity(const ApplyAllianceEventFinalResultsPendingOperation& operation);
    void StartTitanHuntResults(const TitanResultPendingOperation& operation);
    void StartAllianceWarResults(const AllianceWarResultPendingOperation& operation);
    void StartHexMapResults(const HexMapRewardsPendingOperation& operation);
    bool ShowDefenseResultsIfNeeded();
    void StartDefenseResultsActivity(const IndexedDictionary<int32_t, Shared<RaidResult>>& raids, Action onConclude);
    void StartPvpEventRewards(const ApplyPvpEventRewardsPendingOperation& pendingOperation);
    void StartLevelUpActivity(Shared<LevelUpEvent> levelUpEvent, Action onLevelUpFinished);
    void StartLevelHundredActivity(Action onLevelUpFinished);
    void ShowLevelUpView();

    // ---- teams ----

    using Elements = std::optional<std::vector<ElementType>>;
    void StartTeamEditingActivity(TeamEditType teamEditType, const std::optional<LevelId>& levelId,
                                  int32_t initialTeamIndex = -1, int32_t initialMemberIndex = -1);
    void StartTeamEditingForQuestActivity(const LevelId& levelId, int32_t activeQuestLineId, TeamEditType teamEditType,
                                          Elements eventElements = {});
    void StartTeamEditingForEventQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                               Elements eventElements);
    void StartTeamEditingForReplayEventQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                                     Elements eventElements = {});
    void StartTeamEditingForLegendsQuestActivity(const LevelId& levelId, int32_t activeQuestLineId,
                                                 OptionalId recommendedTeamPower);
    void StartTeamEditingForTitanActivity(Id titanId);
    void StartTeamEditingForAllianceWarAttackActivity(
        const AllianceWarPlayer& enemy,
        std::function<void(const std::vector<TeamMemberDefinition>&)> onAttackTeamSelected);
    void StartTeamEditingForHexMapAttackActivity(const HexMapPlayerState& player, bool inspectMode, bool fromCampsite,
                                                 const IndexedDictionary<std::string, int32_t>& battleItemIds);
    Elements GetQuestLevelElementProperties(const LevelId& levelId);
    void ShowTeamNameChangeDialog(Id currentName, Id teamId, std::function<void(Id)> onNameChanged, int32_t teamPower);
    void ShowLootTicketDialog(const LevelId& levelId);

    // ---- map, quests, stories, missions ----

    void StartMapActivity(MapSeasons season, LevelDifficultyMode levelDifficulty,
                          Shared<BattleResult> battleResult = {}, bool fledFromBattle = false, Action conclude = {});
    void GoToProvince(const LevelId& levelId, bool tutorialReset = false);
    void StartMapSwipe(float duration, bool right);
    void StartLevelInfoActivity(const LevelId& levelId);
    void StartOutpostActivity(const LevelId& levelId);
    void StartQuestActivity(Action conclude = {});
    void StartEventActivity(Id eventId, QuestLineDifficulty initialTabDifficulty);
    void ShowSeasonStoryIfNeededAndContinue(const LevelId& levelId, SeasonStoryTrigger trigger, Action onFinished);
    void AdvanceStorySequence(std::deque<StoryStep> steps, Action onSequenceFinished);
    void ShowStoryScreen(const StoryStep& storyStep, Action onSkip, bool isLastStep);
    void ShowQuestEndStoryIfNeeded(const QuestLineConfiguration& questLineConfig);
    void ShowClaimProvinceCompletedRewardsDialog(Id provinceId, Entities rewards, Action onConcluded,
                                                 bool canClaimRewards);
    void ShowCampaignCompletionDialog(LevelDifficultyMode levelDifficultyMode);
    void ShowSeason2BeginDialog();
    void ShowEventStartedDialog();
    void ShowEventStartedDialog(Id eventId);
    void ShowEventQuestLevelInfoDialog(const LevelConfiguration& levelConfiguration);
    void ShowMiniGameLevelLockedInfoDialog(Target buttonPosition);
    void StartMissionsActivity();
    void ShowMissionCompletedDialog(const ActiveMissionState& mission, MissionsActivity& missionsActivity,
                                    Target animationSource);

    // ---- the season's path ----

    void StartPathOfValorActivity();
    void ShowPathOfValorClaimPendingPointsDialog(int32_t amount, Action onClick);
    void ShowPathOfValorMilestoneClaimDialog(const Entities& freeItemsReceived, const Entities& premiumItemsReceived,
                                             Action onConcluded = {});
    bool ClaimChallengeSeasonAdditionalValorChestsIfNeeded(Action onConcluded);
    void OnChallengeSeasonBundleReceived();
    void OnMilestoneValorChestRewardsCollected();
    void ShowSeasonPassDialog(bool seasonPassPurchased);
    void ShowPathOfValorTeaserDialog();
    void ShowPathOfValorUnlocksAtDialog();
    void ShowPathOfValorStartedDialog();
    void ShowPathOfValorEndedDialog();
    void ShowValorPassMidPathAd(int32_t lastReachedMilestone);
    ChallengeSeasonPreviousPathClaimDialog& ShowChallengeSeasonPreviousPathClaimDialog(Action onConcluded);

    // ---- the base ----

    void StartBaseActivity(std::function<void(BaseActivity&)> conclude = {});
    void StartBaseActivityIfNeededAndPerformAction(std::function<void(BaseActivity&)> action);
    void StartBaseActivityAndGoToWatchtower(bool openWatchtower);
    bool StartBaseActivityForTutorial();
    void StartForgeActivity(Id slot, bool switching = false);
    void StartTrainingCampActivity(Id slot, bool switching = false);
    void StartWeaponsmithActivity(Id slot, bool switching = false);
    void StartConstructBuildingActivity(Id slot);
    void StartConvertBuildingActivity(Id slot);
    void StartWatchtower();
    void StartBankActivity();
    void StartCasinoActivity();
    void ShowForgeRecipeDialog(const TextKey& title, const ForgeRecipe& recipe, RecipeDialogType type, Action onClick);
    void ShowTrainingRecipeDialog(const TextKey& title, const TrainingCampRecipe& recipe, RecipeDialogType type,
                                  Action onClick);
    void ShowWeaponsmithRecipeDialog(const TextKey& title, const WeaponsmithRecipe& recipe, RecipeDialogType type,
                                     Action onClick);
    void ShowForgeActionFinishedDialog(const TextKey& title, Id itemId, int32_t amount, bool claim,
                                       BuildingActionFinishedDialogType dialogType, Buttons buttons);
    void ShowResearchDoneDialog(Id recipeId, BuildingActionFinishedDialogType dialogType, Action onClick = {});
    void ShowForgeCraftingDoneDialog(const ItemCountChangedEvent& changeEvent, Action onClick = {});
    void ShowDialogUpgradeBuilding(const TextKey& title, const BuildingState& buildingState, Buttons buttons);
    void ShowDialogBuildingInfo(const TextKey& title, const BuildingState& buildingState, Buttons buttons = {});
    void ShowConstructionOngoingDialog(int32_t skipCost, const TextKey& message, Action onSkipped);
    void ShowMysticVision();

    // ---- shortages ----

    void ShowOutOfGoldDialog(bool hideOtherTabs = false, Action onChangeActivity = {});
    void ShowConsumeGoldConfirmationDialog(int32_t consumed, Action onConfirmed);
    void ShowGetResourceDialog(const Cost& cost, ResourceType missingResourceType, Action tryAgain);
    void ShowGetMaterialsDialog(const TextKey& title, ResourceType missingResourceType, Buttons buttons);
    void ShowOutOfRecruitsDialog();
    bool ShowOutOfStorageDialog(ResourceType resourceType);
    bool RevealOutOfResourceDialog(BuildingType storageBuildingType, ResourceType resourceType);
    void ShowOutOfStorageNotification(ResourceType resourceType, int32_t verticalOffset);
    std::optional<std::string> GetHouseSlotForUpgrade(bool& isEmpty);
    std::optional<std::string> GetUpgradableSlot(BuildingType buildingType);
    void ShowNotEnoughItemsDialog(bool promotion);

    // ---- heroes, weapons, items ----

    void StartRosterActivity(TabType tab, std::function<void(RosterActivity&)> conclude = {});
    void StartHeroLevelUpActivity(Id ownedHeroId, OptionalId costumeId);
    void StartHeroLevelUpResultsActivity(Id leveledHeroOwnedId, OptionalId leveledCostumeId,
                                         const OrderedSet<std::string>& sacrificedHeroesOwnedIds,
                                         const std::vector<const CostumeItemConfiguration*>& costumeItemsToSacrifice,
                                         const Entities& costumeItemIdsToAmount, bool resumePreviousActivity);
    void StartHeroAscensionActivity(Id ownedHeroId, OptionalId costumeId);
    void StartHeroAscensionResultsActivity(Id ownedHeroId, OptionalId costumeId, const CompositeCost& cost);
    void StartSpecialSkillLearnActivity(Id ownedHeroId, OptionalId costumeId);
    void StartHeroTalentActivity(Id ownedHeroId, OptionalId costumeId);
    void StartHeroInfoActivity(const HeroDefinition& heroDefinition, bool showMaxLevelDisclaimer = false,
                               bool showShowcaseDisclaimer = false, bool showLevelUpOptions = false,
                               OptionalId ownedHeroId = {}, OptionalId costumeId = {}, bool scrollerActive = false,
                               bool isCostumeInSummonPreview = false, bool isMonsterIsland = false);
    void StartWeaponLevelUpActivity(Id ownedWeaponId);
    void StartWeaponAscensionActivity(Id ownedWeaponId);
    void StartWeaponAscensionResultsActivity(Id ownedWeaponId, const OrderedSet<std::string>& weaponsToSacrifice);
    void StartWeaponInfoActivity(const WeaponDefinition& weaponDefinition, bool showMaxLevelDisclaimer = false,
                                 bool showShowcaseDisclaimer = false, bool showLevelUpOptions = false,
                                 OptionalId ownedWeaponId = {}, bool scrollerActive = false,
                                 bool showDisassembleButton = false, OptionalId statusEffectId = {},
                                 int32_t statusEffectBattlesLeft = -1);
    void StartInventoryActivity();
    void StartInventoryActivityFromTab(TabType tabType);
    void ShowDialogEquipWeapon(Id ownedHeroId, Buttons buttons);
    void ShowDisassemblyDialog(const OrderedSet<std::string>& weaponsToDisassemble, Action onBegin, Action onDone);
    void ShowHeroTalentDialog(const TextKey& title, const TextKey& description,
                              const TalentTreeNodeConfiguration& nodeConfig, const HeroConfiguration& heroConfig,
                              Buttons buttons);
    void ShowTalentsResetDialog(Id ownedHeroId, Action onTreeReset);
    void ShowSacrificeWarning(const TextKey& warningTitle, const TextKey& warningMessage, Action onConfirmed);
    void ShowHeroCapLimitReachedDialog(Id cancelCaption, Action onCancel, Id expandCaption);
    void ShowWeaponCapLimitReachedDialog(Id cancelCaption, Action onCancel, Id expandCaption);
    void ShowWeaponOrHeroLimitReachedDialog(Action onCancel, Id cancelCaption);
    void ShowConfirmHeroCapIncreaseDialog(Action onDone = {});
    void ShowConfirmWeaponCapIncreaseDialog(Action onDone = {});
    void ShowCapIncreasedDialog(int32_t previousValue, int32_t currentValue, Id title, Sprite productSprite,
                                Id itemTitle);
    void ShowHeroesCollectedSequence(std::vector<HeroDefinition> heroesAdded, Action onSequenceFinished,
                                     bool showClaimAllButtonIfNeeded);
    void ShowWeaponsCollectedSequence(std::vector<WeaponDefinition> weaponsAdded, Action onSequenceFinished,
                                      bool showClaimAllButtonIfNeeded);
    void ShowTrainingFinishedDialog(const HeroDefinition& heroDefinition, Action onClaimSingle, Action onClaimAll);
    void ShowTrainingFinishedDialog(const WeaponDefinition& weaponDefinition, Action onClaimSingle, Action onClaimAll);
    void ShowWeaponMaxLevelReached(const WeaponDefinition& weaponDefinition, Id ownedWeaponId,
                                   const WeaponConfiguration& weaponConfiguration,
                                   const WeaponLevelUpConfiguration& levelUpConfig);
    void ShowLotteryTokenConfirmationDialog(const LotteryTokenItemConfiguration& lotteryItem, int32_t ownedAmount,
                                            Action onConfirm);
    void ShowRefillItemDialog(const RefillItemConfiguration& itemConfig);
    void ShowRefillItemDialogWarning(const RefillItemConfiguration& itemConfig, Action onConfirm);

    // ---- shop, offers, summons ----

    void StartShopActivity(TabType initialTab, bool hideOtherTabs = false, Action conclude = {},
                           OptionalId trackingContext = {}, bool forceShowDailyGold = false);
    void StartPurchaseIfPossible(const ProductDefinition& product, Shared<PurchasePayload> payload = {},
                                 Action updateState = {});
    void ShowShopConfirmationDialog(const ProductDefinition& productDefinition, Action onConfirmed);
    void ShowBuyBundleDialog(const ProductDefinition& productDefinition, Action purchaseProductAction,
                             Shared<IGameTimer> rotationTimer = {});
    void ShowBuyBattleItemDialog(Id itemId);
    void ShowBattleItemPurchaseCompleteDialog(Id itemId, int32_t amount);
    void ShowGemPurchaseCompletedDialog(int32_t gemAmount, bool recurring, bool claimForFree);
    void ShowProductSoldoutDialog();
    CollectBundleItemsDialog& ShowCollectBundleItemsDialog(Id titleKey, const Entities& entities,
                                                           Action buttonAction = {}, const TextKey& descriptionKey = {},
                                                           bool animated = true,
                                                           CollectItemsDialogStyle dialogStyle = {},
                                                           bool isWarChestRewards = false,
                                                           bool showDescription = false);
    void ShowOfferDialog(const OfferState& offerState, bool showInactive = false);
    void ShowVipOfferDialogIfReady();
    void ShowVipOfferDialog();
    void ShowVipBoostOfferDialog();
    void ShowVipAdvertDialog();
    void ShowVipPassExpiredDialog();
    void ShowVipBoostExpiredDialog();
    void ShowAvatarShopDialog();
    void ShowPiggyBankDialog();
    void ShowPiggyBankItemRevealDialog(int32_t bagIndex);
    void ShowConfirmPiggyBankTrashBagDialog(Action onConfirmed, Action onCancelled = {});
    void OnPiggyBankStashEmptied();
    void PreparePopupExternalAssets(PopupType popupType, Action onFinished);
    void StartPromoActivity(PromoType promoType);
    void StartSummonSelectionActivity();
    void StartSummonShowcaseView(const LotteryProductDefinition& lotteryProduct);
    void StartSummonActivity(Id lotteryProductId, bool useTokensIfAvailable, bool playIntro, bool isFreeWeaponSummon,
                             Shared<ViewAdInfo> viewedAd = {});
    SummonClaimActivity& ShowSummonClaimView(const TextKey& titleKey, const Entities& entities);

    // ---- raids and other players ----

    void StartRaidsActivity(TabType initialTab);
    void StartRaidOpponentActivity(const std::optional<LevelId>& levelId, bool isRematch);
    void StartRevengeRaidActivity(Id opponentName, int32_t revengeIndex);
    void StartPvpEventRaidOpponentActivity();
    void StartLeaderboardActivity(TabType tab, TabType initialPlayersTab);
    void StartPlayerInfoActivity(Id playerId, bool isRaidEnemy = false, QuestLineDifficulty eventTeamDifficulty = {},
                                 bool fromAllianceDialog = false, bool possiblyOnline = false);
    void StartPlayerInfoPvpEventActivity(Id playerId, int64_t pvpEventStartTime, bool animateDialog);
    void ShowConfirmDisableShieldDialog(Action onConfirmed, Action onCancelled = {});
    void ShowRaidTournamentRewardsList(int32_t seed, int32_t currentLootTierThreshold, bool isRegistered);
    void ShowRaidTournamentHistory(const std::vector<PvpEventRaidResult>& raidResults, Id currentDefenseGrade,
                                   int32_t currentDefenseScore, int32_t defenseWinPermil);
    void ShowRaidTournamentRules();
    void ShowRaidSeasonStartedDialog();
    void ShowRaidSeasonEndedDialog(const ApplyRaidSeasonRewardsPendingOperation& operation);
    void ShowRaidSeasonRewardsDialog();

    // ---- alliances, wars, the hex map ----

    void StartAllianceActivity(TabType initialTab);
    void ShowInspectAllianceDialog(int32_t allianceId, bool showWarEnergies = false, bool isAlly = false);
    void ShowTitanTopDamageDialog(Id titanId);
    void ShowAllianceConfirmationDialog(AllianceInfoType confirmType, AllianceRank rank, Action onConfirmed,
                                        std::vector<TextArgument> arguments = {});
    void ShowAllianceSettingsDialog(const AllianceData& alliance, std::function<void(const AllianceData&)> onSave);
    void ShowAllianceRequestJoinDialog(const AllianceData& alliance, std::function<void(Id)> onSendRequest);
    void ShowSendPrivateMessageDialog(const PlayerInfo& playerInfo, std::function<void(Id)> onSendRequest);
    JoinAllianceAdvertDialog& ShowJoinAllianceAdvertDialog();
    void ShowFeaturedMessageDialog(const AllianceData& alliance);
    void StartAllianceWarMapActivity(bool fromBattle);
    void StartWarPlayerInfoActivity(const AllianceWarPlayer& player, const AllianceMembershipSummary& membership,
                                    bool isAlly, Id flagId, Id symbolId, int32_t colorPrimary, int32_t colorSecondary);
    void ShowAllianceWarAttackHistoryDialog(const std::vector<WarPointsByPlayer>& topEntries,
                                            const AllianceWarClientState& warState);
    void ShowAllianceWarInfoDialog(const TextKey& supportText);
    void StartHexMapActivity();
    void StartHexMapPlayerInfoActivity(HexMapActivity& hexMapActivity, const TextKey& title,
                                       const HexMapPlayerState& player, const HexCellState* cell, Action onButtonClick,
                                       ButtonStyle buttonStyle, bool ignoreButtonHighlight,
                                       std::vector<ButtonContent> buttonContents);
    void ShowHexMapChestDialog(Id titleKey, const HexMapState& hexMapState, Id blessingId);
    void ShowInvestigationDialog(Id titleKey, HexMapActivity& activity, HexMapGridItem& cell,
                                 const HexCellState& cellState);
    void ShowHexMapLeaderboard(HexMapActivity& activity, TabType contentTab);
    void ShowHexMapAllianceInfoDialog(const std::vector<PointsByPlayer>& topEntries, const HexMapState& hexMapState,
                                      HexMapViewController& view);

    // ---- a message under the picture of its topic ----

    void ShowAllianceInfoDialog(AllianceInfoType infoType, std::vector<TextArgument> arguments = {});
    void ShowAllianceSimpleDialog(const TextKey& messageKey, Buttons buttons = {});
    void ShowAllianceSimpleWideDialog(const TextKey& messageKey, Buttons buttons = {});
    void ShowChatSimpleDialog(Id trackingId, const TextKey& messageKey, Buttons buttons = {});
    void ShowQuestsSimpleDialog(Id trackingId, const TextKey& messageKey, Buttons buttons = {});
    void ShowRaidsSimpleDialog(Id trackingId, const TextKey& messageKey, Buttons buttons = {});
    void ShowMapSwitchSimpleDialog(MapSeasons mapSeason, const TextKey& sneakPeekTimer = {});
    void ShowPveEnergySimpleDialog(Id trackingId, Buttons buttons = {});
    void ShowPvpEnergySimpleDialog(Id trackingId, Buttons buttons = {});
    void ShowAllianceEnergySimpleDialog(Id trackingId, Buttons buttons = {});
    void ShowSmallIconSimpleDialog(Id trackingId, Sprite sprite, Id title, Id message, Buttons buttons = {});

    // ---- chat, mail, profile, invites ----

    void StartChatActivity(ChatChannel chatChannel);
    void StartInboxActivity(TabType initialTab);
    void StartInboxActivityReadOnly(const std::vector<std::shared_ptr<const Mail>>& additionalMails);
    void StartEditProfileActivity();
    void StartCommanderInfo();
    void ShowReadMailDialog(const Mail& mail, bool readOnlyMode);
    void ShowBlockedPlayersDialog();
    void ShowRecentActivityDialog();
    void ShowChatRoomPickerDialog();
    void ShowChatHintDialog();
    void ShowChatMutedDialog(MuteReason muteReason, bool globalOnly);
    void ShowReportPlayerDialog(ChatActivity& chatActivity, Id playerId, Id playerName, Id message,
                                int64_t messageTime);
    void ShowNameChangeDialog();
    void ShowInvalidNameDialog(Id error, std::optional<ButtonInfo> button = {});
    void ShowFacebookConnectDialog();
    void ShowFacebookRewardDialog();
    void ShowFacebookLikeUsDialog();
    void ShowValidInviteDetectedDialog(Id inviteSenderUserName);
    void ShowInvitesUnlockedDialog();
    void ShowInviteReceiverRewardDialog(const Entities& entities);
    void ShowInviteErrorDialog(Id trackingId, const TextKey& titleKey, const TextKey& messageKey, Action onConfirmed);
    void ShowInviteErrorDialog();

    // ---- options, accounts, consent ----

    void StartOptionsActivity();
    void StartRateUsActivity();
    void StartNotificationsActivity(bool firstTime);
    void ShowLanguagePickerDialog();
    void ShowColorBlindModeDialog();
    void ShowTermsOfServiceDialog(bool firstPrompt);
    void ShowGdprConsentDialog(Action onConcluded);
    void ShowCCPADialog();
    void ShowLegalMigrationDialog();
    void ShowUkAgeGateDialog();
    void ShowSwitchAccountsDialog(const AccountOverview& otherAccount, Action onConfirmed);
    void ShowLinkAccountDialog();
    void ShowLinkBetweenOSDialog();
    void ShowLinkBetweenOSCompareDialog(const AccountOverview& otherAccount, Action onConfirmed);
    void ShowImportProgressFromProductionDialog();

protected:
    void PostAwake() override;
    void Initialize() override;

private:
    void InjectActivities();
    void EnterTop(Activity& activity);
    void UpdateVisibility(bool covered);
    void Track(std::string_view operation, const std::string& oldName, const Activity& newActivity,
               OptionalId trackingContext);
    void CheckPopupsSoon();
    void Crash(const std::string& message);  // while an exception is being handled

    std::vector<engine::Handle<Activity>> _stack;
    std::unique_ptr<morvik::PopupManager> _popupManager;
    std::vector<Subscription> _subscriptions;
    std::optional<int64_t> _lastQuitToastShownMillis;

    // The layers of the canvas, from the lowest.
    engine::Handle<engine::Object> _overlayController;
    engine::Handle<engine::Object> _dialogsTransform;
    engine::Handle<InformationBox> _informationBox;
    engine::Handle<engine::Object> _forcedInputMask;
    engine::Handle<engine::Object> _animationView;

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;

    COMPONENT(ActivityManager, ZorBehaviour)
};

}  // namespace morvik

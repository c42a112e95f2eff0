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

// Owns the stack of screens and is the only one that opens, covers and closes them. A screen's opener is a function of
// its feature's openers.h; here stand only those that are called from below the screens (README.md of this folder).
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
    bool SessionBeginsAnew = false;  // while all screens leave for it: none of them gives up what the player has begun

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

    // What has just come, or has just been uncovered, is deaf for a moment: a second tap was meant for what stood there
    // before. Every move but the back key's sees to that itself; this is for buttons that a screen gets later.
    static void LetPlayerLook();
    // The back key may walk out of screen after screen, but closes none that nobody has seen yet.
    bool TakesBackKey() const;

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

    bool IsTutorialCompleted(SimpleTutorialType tutorialType) const;
    bool IsTutorialRunning() const;
    void ChangePlaylist(PlaylistType playlist);
    void MarkHeroesAsDirty();
    void MarkWeaponsAsDirty();
    void MarkInventoryAsDirty();
    void ChangeActiveCostume(Id ownedHeroId, OptionalId costumeId);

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
    bool ShowsInformationBox() const;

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

    // ---- screens that are opened from below them: each body lies beside what it opens ----

    void StartPveBattleResultsLootTicket(Shared<PveBattleResult> battleResult, Shared<LevelUpEvent> levelUpData,
                                         const ResourceValues& previousResourceValues);
    void StartHeroInfoActivity(const HeroDefinition& heroDefinition);                           // for looking only
    void StartHeroInfoActivity(const HeroDefinition& heroDefinition, HeroCardOptions options);  // card_options.h
    void StartWeaponInfoActivity(const WeaponDefinition& weaponDefinition);
    void StartWeaponInfoActivity(const WeaponDefinition& weaponDefinition, WeaponCardOptions options);
    void StartShopActivity(TabType initialTab, bool hideOtherTabs = false, Action conclude = {},
                           OptionalId trackingContext = {}, bool forceShowDailyGold = false);
    SummonClaimActivity& ShowSummonClaimView(const TextKey& titleKey, const Entities& entities);
    void StartAllianceActivity(TabType initialTab);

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
    void KeepFormerRules();
    void ShowNewRules();
    void Crash(const std::string& message);  // while an exception is being handled

    std::vector<engine::Handle<Activity>> _stack;
    std::unique_ptr<morvik::PopupManager> _popupManager;
    std::vector<Subscription> _subscriptions;
    std::optional<int64_t> _lastQuitToastShownMillis;
    bool _topIsNew = false;  // and was not uncovered

    // What is open may point into the rules that it was filled from: they stay until all of it has left.
    std::shared_ptr<const LogicConfiguration> _rules;
    std::vector<std::shared_ptr<const LogicConfiguration>> _formerRules;
    bool _rulesAreNew = false;  // and nothing that is open knows it yet

    // The layers of the canvas, from the lowest.
    engine::Handle<engine::Object> _overlayController;
    engine::Handle<engine::Object> _dialogsTransform;
    engine::Handle<InformationBox> _informationBox;
    engine::Handle<engine::Object> _forcedInputMask;
    engine::Handle<engine::Object> _animationView;

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<AssetBundlesManager> _assetBundlesManager;  // only waited for

    COMPONENT(ActivityManager, ZorBehaviour)
};

}  // namespace morvik

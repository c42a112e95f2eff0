/*
 * Drives the HUD overlay: it arranges the buttons for a layout mode, limits them to what
 * onboarding has revealed and keeps them current while shown. SetLayout is the way in; it lets
 * ArrangeMode place the parts and then activates the object, upon which OnEnabled subscribes to
 * events through Listen and refreshes the badges. OnDisabled drops these subscriptions, whereas
 * those made in PostAwake outlast hiding. _previousLayout links the steps: it holds the old mode
 * while ArrangeMode runs and the current one afterwards, when UpdateVisibility reads it.
 */
#include "screens/hud/overlay_controller.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/device_info.h"
#include "client/runtime/inject.h"
#include "client/services/entity_highlight_manager.h"
#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/layout/slider.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/offers/offer_definition.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "screens/hud/overlay_parts.h"
#include "screens/map/openers.h"
#include "screens/startup/reconnect_activity.h"
#include "ui/presentation/overlay/animation_view_controller.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"

namespace morvik {

// The INJECT entries are the four managers that the methods below read through; SetLayout calls
// EnsureInjection before it touches them.
COMPONENT_FIELDS(OverlayController) = {FIELD(_topRightCorner),
                                       FIELD(_topRightSwitchableButtons),
                                       FIELD(_leftButtons),
                                       FIELD(_bottomButtons),
                                       FIELD(_bottomRightButtons),
                                       FIELD(_overlayQuestsContainer),
                                       FIELD(_buttonRows),
                                       FIELD(_sideColumns),
                                       FIELD(_revealButtonsCurve),
                                       FIELD(_hideButtonsCurve),
                                       FIELD(_inputBlocker),
                                       FIELD(_bottomBackground),
                                       FIELD(_profileButton),
                                       FIELD(_profileButtonHighlights),
                                       FIELD(_avatar),
                                       FIELD(_avatarBackground),
                                       FIELD(_playerName),
                                       FIELD(_xpLevel),
                                       FIELD(_xpProgress),
                                       FIELD(_gemsBar),
                                       FIELD(_recruitsBar),
                                       FIELD(_energies),
                                       FIELD(_pvpEnergy),
                                       FIELD(_allianceEnergy),
                                       FIELD(_pveEnergyTimerText),
                                       FIELD(_pvpEnergyTimerText),
                                       FIELD(_allianceEnergyTimerText),
                                       FIELD(_navigationButton),
                                       FIELD(_menuButton),
                                       FIELD(_summonButton),
                                       FIELD(_missionsButton),
                                       FIELD(_rosterButton),
                                       FIELD(_shopButton),
                                       FIELD(_inboxButton),
                                       FIELD(_inventoryButton),
                                       FIELD(_optionsButton),
                                       FIELD(_chatButton),
                                       FIELD(_alliancesButton),
                                       FIELD(_leaderboardsButton),
                                       FIELD(_eventsButton),
                                       FIELD(_raidsButton),
                                       FIELD(_sendFeedbackButton),
                                       FIELD(_miniGamesButton),
                                       FIELD(_pathOfValorButton),
                                       FIELD(_topShopButton),
                                       FIELD(_freeSummonButton),
                                       FIELD(_facebookButton),
                                       FIELD(_updateButton),
                                       FIELD(_openFullscreenChatButton),
                                       FIELD(_topShopIndicator),
                                       FIELD(_tournamentIndicator),
                                       FIELD(_tournamentBattleIndicator),
                                       FIELD(_alliancesWarIndicator),
                                       FIELD(_eventTextGleam),
                                       FIELD(_eventText),
                                       FIELD(_eventTimer),
                                       FIELD(_pathOfValorTimer),
                                       FIELD(_feedbackForumUrl),
                                       FIELD(_summonButtonContainer),
                                       FIELD(_freeLotteryTag),
                                       FIELD(_freeAdLotteryTag),
                                       FIELD(_freeLotteryTimerText),
                                       FIELD(_tradeAvailableCount),
                                       FIELD(_shopBundleButton),
                                       FIELD(_shopVipButton),
                                       FIELD(_bundleAdInviteFriendsButton),
                                       FIELD(_joinAllianceAdvertButton),
                                       FIELD(_tradeAvailableButton),
                                       FIELD(_offerButtons),
                                       FIELD(_seasonMapSwitchContainer),
                                       FIELD(_difficultyMapSwitchContainer),
                                       FIELD(_seasonButtons),
                                       FIELD(_difficultiesButtons),
                                       FIELD(_difficultyInfoButton),
                                       FIELD(_assassinLootButton),
                                       FIELD(_difficultyTitle),
                                       FIELD(_assassinLootProgressText),
                                       FIELD(_assassinLootProgressBar),
                                       FIELD(_assassinLootGlow),
                                       FIELD(_wantedMissions),
                                       FIELD(_recentChatHistory),
                                       FIELD(_hexMapQuestSlot),
                                       INJECT(_activityManager),
                                       INJECT(_gameProgressManager),
                                       INJECT(_configurationManager),
                                       INJECT(_entityHighlightManager)};

// Fills the hooks of ActivityLayout, AnimationViewController and ReconnectActivity with HUD code,
// so that these classes need not know the HUD's own types.
void RegisterHudTypes() {
    using engine::ComponentType;
    ComponentType::Register<EntityHighlightManager>();
    ComponentType::Register<OverlayController>();
    ComponentType::Register<ResourceBar>();
    ComponentType::Register<ResourceCount>();

    ActivityLayout::MakeResourceBar = ResourceBar::Make;
    AnimationViewController::FindTarget = [](ResourceType type) {
        const engine::Handle<ResourceBar> bar = static_cast<ResourceBar*>(ResourceBar::GetAnimationTarget(type));
        // A resource type without a bar to fly to yields an empty target, so the caller has to
        // cope with one that has neither owner nor callback.
        if (!bar) return FlyInTarget{};
        // The callback runs later than this lookup, when the bar may be gone, so it tests the
        // captured handle again before flashing.
        return FlyInTarget{bar->ParticlesTarget().Owner(), [bar] {
                               if (bar) bar->ExecuteDeliveryFlash();
                           }};
    };
    ReconnectActivity::AddStep(StartUpStage::Loading, [](ReconnectActivity& screen) -> Routine {
        screen.Manager().ProgressManager().VisibleProgress().ReleaseAll();
        // The step has nothing to wait for; the co_return is what makes the lambda a coroutine,
        // which its Routine return type calls for.
        co_return;
    });
}

OverlayController& ActivityManager::OverlayController() const {
    // The namespace is needed because inside this method the plain name OverlayController finds
    // the method itself and not the class. The result of Get is dereferenced unchecked, so the
    // overlay object must carry the component.
    return *OverlayObject().Get<morvik::OverlayController>();
}

// The methods here fetch this reference afresh and do not store it in a member, so after a renewal
// they read the new progress. Where a progress may be lacking, HasProgress has to be asked first.
const GameProgress& OverlayController::Progress() const { return _gameProgressManager->CurrentProgress(); }
bool OverlayController::HasProgress() const { return _gameProgressManager->HasValidGameProgress(); }

// ---- shown and hidden ----

void OverlayController::PostAwake() {
    // These handlers also run while the HUD is hidden, unlike the ones from Listen, so they must
    // not assume that it is active.
    _forLife = {
        // What a tap was about to open belongs to the session that has ended.
        _activityManager->OnReconnect.Subscribe([this] { TaskManager::KillAllWithTag(_transitionTag); }),
        FeatureStatus::AllianceChanged.Subscribe([this](bool isDifferent) {
            // Both updates below depend on the progress, which can be absent when the alliance
            // status changes.
            if (!HasProgress()) return;
            if (isDifferent) UpdateChatVisibility();
            // The grey states are skipped while hidden, but the chat's visibility above is updated
            // regardless of that.
            if (IsActive()) UpdateButtonGreyedOutState();
        }),
        _gameProgressManager->OnLevelUp.Subscribe([this](const LevelUpEvent& levelUp) {
            // Compares for equality, so with a requirement of 10 only the event for level 10
            // updates the chat here, not those for 9 or 11.
            if (levelUp.XpLevel == Progress().Config->Chat->GlobalLevelRequirement) UpdateChatVisibility();
        }),
    };
}

void OverlayController::SetScreenSizeDependantElements() {
    const bool notch = DeviceInfo::HasNotch();
    const bool tall = DeviceInfo::IsTallDisplay() || DeviceInfo::HasAppleBottomBar();
    // A notch takes precedence over a tall display. For a rectangle stretched over the screen with
    // a centred pivot and y pointing up, -150 with a shift of -25 leaves 100 free at the top and
    // 50 at the bottom, while -50 with a shift of 25 leaves 0 and 50.
    Transform().SetSizeDelta({0, notch ? -150.0f : tall ? -50 : 0});
    Transform().SetAnchoredPosition({0, notch ? -25.0f : tall ? 25 : 0});
}

void OverlayController::OnEnabled() {
    BindProfileHighlights();
    const auto& maxVersion = _configurationManager->ClientConfiguration()->MaxVersionToShowUpdateOutReminderAndroid;
    _updateButton->Owner().SetActive(OverlayRules::IsOlderVersion(maxVersion.value_or("")));
    RefreshDifficultyButtons(UserSettings::Settings().ActiveMapSeason);
    for (const Place& place : _offerButtons) {
        // The offer type is parsed from the name of the place, so renaming such an object in the
        // layout changes or breaks its offer. Places without an offer button are passed over.
        if (IOfferButton* offer = place->Get<IOfferButton>()) offer->Init(ParseEnum<OfferType>(place->Name()));
    }
    Listen();
    // Catches up with what changed while the HUD was hidden and had no subscriptions of its own
    // for the badges.
    RefreshBadges();
}

void OverlayController::OnDisabled() {
    // Ends what Listen set up, so a hidden HUD no longer reacts to these events; the next
    // OnEnabled builds the list again.
    _whileShown.clear();
    CleanTransition();
}

void OverlayController::Listen() {
    // Nothing is read while the state is being fetched anew; OnRenewed follows then.
    const auto call = [this](auto... updates) {
        // The handler takes whatever arguments the event sends and ignores them, then runs the
        // given methods from left to right. The order in the lists therefore counts: OnRenewed
        // updates xp, profile and badges before the visibility. Progress is checked once, ahead of
        // the first method.
        return [this, updates...](const auto&...) {
            if (HasProgress()) ((this->*updates)(), ...);
        };
    };
    using Hud = OverlayController;
    GameProgressManager& game = *_gameProgressManager;
    // Assigning the whole list replaces an earlier one, so handlers do not pile up.
    // OnPendingOperationApplied has its own lambda because it needs the operation, which call
    // would drop.
    _whileShown = {
        game.OnMissionsUpdated.Subscribe(call(&Hud::UpdateMissionsIndicator, &Hud::UpdatePathOfValorIndicator)),
        game.OnInboxChanged.Subscribe(call(&Hud::UpdateInboxIndicator)),
        game.PendingOperationApplied.Subscribe([this](const auto& operation) { OnPendingOperationApplied(operation); }),
        game.OnNewChallengeSeasonStartedEvent.Subscribe(
            call(&Hud::UpdatePathOfValorIndicator, &Hud::OnVisibilityStateChanged)),
        game.OnChallengeSeasonPointsChanged.Subscribe(call(&Hud::UpdatePathOfValorIndicator)),
        game.OnTick.Subscribe(call(&Hud::OnTick)),
        game.OnPveEnergyChanged.Subscribe(call(&Hud::UpdateEnergyTimers)),
        game.OnLevelUp.Subscribe(call(&Hud::UpdateXp, &Hud::OnVisibilityStateChanged)),
        game.OnProfileAvatarChanged.Subscribe(call(&Hud::UpdateProfile)),
        game.OnRenewed.Subscribe(
            call(&Hud::UpdateXp, &Hud::UpdateProfile, &Hud::RefreshBadges, &Hud::OnVisibilityStateChanged)),
        _entityHighlightManager->HighlightsUpdated.Subscribe(call(&Hud::UpdateHighlightIndicators)),
        FeatureStatus::UnreadSupportMessagesChanged.Subscribe(call(&Hud::UpdateInboxIndicator)),
        FeatureStatus::StartedTutorialStep.Subscribe(call(&Hud::OnVisibilityStateChanged, &Hud::UpdateSummonTimers)),
        FeatureStatus::SocialLoginChanged.Subscribe(call(&Hud::OnVisibilityStateChanged)),
        FeatureStatus::InAppPurchasesReceived.Subscribe(call(&Hud::OnVisibilityStateChanged)),
        FeatureStatus::QuestsUpdated.Subscribe(call(&Hud::UpdateQuestsIndicator)),
        FeatureStatus::AllianceChatChanged.Subscribe(call(&Hud::UpdateAlliancesIndicator)),
        FeatureStatus::WarChanged.Subscribe(call(&Hud::UpdateAlliancesIndicator)),
        FeatureStatus::AllianceDisconnected.Subscribe(call(&Hud::UpdateButtonGreyedOutState)),
        FeatureStatus::HexMapChanged.Subscribe(call(&Hud::UpdateHexMapEvent)),
    };
}

// ---- the modes ----

void OverlayController::SetLayout(OverlayLayoutMode layoutMode, Action navigationButtonAction, bool animateProvince,
                                  bool) {
    // Hiding returns before the managers or the progress are used, so it works without either.
    // Recording None also means that the next mode appears without the zoom animation, since None
    // is not the counterpart of a zoom level.
    if (layoutMode == OverlayLayoutMode::None) {
        Owner().SetActive(false);
        _previousLayout = layoutMode;
        return;
    }
    // Has to come first, because the updates below read the progress through an injected manager,
    // and the object may not have been active yet.
    EnsureInjection();
    // Buttons are bound only on the way from hidden to shown; a change of mode while the HUD is
    // visible keeps the existing bindings.
    if (!IsActive()) BindButtons();
    // Repeated here because OnEnabled, which refreshes the badges, does not run when the HUD is
    // already active. The token counts must again precede the summon badge.
    UpdateLotteryTokenStatus();
    UpdateFreeSummonsIndicator();
    if (IRecentChatHistory* history = _recentChatHistory->Get<IRecentChatHistory>()) {
        history->Prepare({}, FeatureStatus::Chat().LastChatChannel);
    }
    // A running tutorial step suppresses the animation, so the parts are in their final place at
    // once.
    ArrangeMode(layoutMode, std::move(navigationButtonAction),
                animateProvince && !FeatureStatus::Tutorial().StepActive);
    // Must follow ArrangeMode, which compares the new mode with the old one, and must precede the
    // visibility update, which takes this member as the current mode.
    _previousLayout = layoutMode;
    Owner().SetActive(true);

    const SettingsObject& settings = UserSettings::Settings();
    const bool onMap = layoutMode == OverlayLayoutMode::MapWorld || layoutMode == OverlayLayoutMode::MapProvince;
    // Shown only on the two map modes, in hard difficulty, outside Season2 and once hard mode is
    // open for the chosen season. The saved setting alone is not enough, so the progress is
    // checked as well.
    ShowAssassinLoot(
        onMap && settings.ActiveLevelDifficultyMode == LevelDifficultyMode::Hard &&
        settings.ActiveMapSeason != MapSeasons::Season2 &&
        Progress().Config->Map->IsProgressEnoughToAccessHardMode(*Progress().Map, settings.ActiveMapSeason));
    // Brings the labels, timers and visibility up to date on each change of mode, whether or not
    // the activation above ran OnEnabled.
    UpdateXp();
    UpdateProfile();
    UpdateSummonTimers();
    UpdateEnergyTimers();
    OnVisibilityStateChanged();
}

void OverlayController::ArrangeMode(OverlayLayoutMode layoutMode, Action navigationButtonAction, bool animate) {
    using enum OverlayLayoutMode;
    const bool onMap = layoutMode == MapWorld || layoutMode == MapProvince;
    const bool inProvince = layoutMode == MapProvince || layoutMode == QuestsProvince;
    // Pairs each zoom level with its counterpart: MapWorld with MapProvince, QuestsMap with
    // QuestsProvince. Base has none and falls through to QuestsProvince.
    const OverlayLayoutMode otherZoom =
        onMap ? (inProvince ? MapWorld : MapProvince) : (inProvince ? QuestsMap : QuestsProvince);
    // Animates only when zooming between the two levels of the same map. Base has to be excluded
    // by name, or going there from QuestsProvince would pass for such a zoom. The last argument is
    // true for the two quest modes.
    SetMapProvinceMode(inProvince, animate && layoutMode != Base && _previousLayout == otherZoom,
                       !onMap && layoutMode != Base);

    // A fade may be moving the left column there already.
    if (_leftButtonsRevealed != (layoutMode == Base)) SetLeftButtons(layoutMode == Base, false);

    // A first choice by mode only: in the early onboarding states UpdateVisibility sets this
    // container again.
    _summonButtonContainer->SetActive(!onMap);
    ShowMapSwitches(onMap);
    _overlayQuestsContainer->SetActive(layoutMode == QuestsMap);

    if (inProvince) {
        // Only the province modes use the action handed in by the caller; the other modes drop it
        // and set their own below.
        _navigationButton->SetContents(IconType::ButtonBack, "button.back", std::move(navigationButtonAction));
    } else if (layoutMode == Base) {
        _navigationButton->SetContents(IconType::ButtonMap, "button.map", [this] {
            // The settings are read when the map is opened and not when the button is set up, so a
            // season or difficulty chosen in between is respected.
            const auto openMap = [this] {
                const SettingsObject& settings = UserSettings::Settings();
                StartMapActivity(*_activityManager, settings.ActiveMapSeason, settings.ActiveLevelDifficultyMode);
            };
            FadeTransition(openMap, {}, {.NavigationButton = true, .SummonAndSeasonButtons = true});
        });
        _bottomButtons->SetActive(true);
        UpdateQuestsIndicator();
    } else {
        // The copy of onMap tells the switch whether it starts from the world map or from the
        // quest map, the two modes that reach this branch.
        _navigationButton->SetContents(IconType::ButtonBase, "button.base",
                                       [this, onMap] { SwitchToBaseWithAnimation(onMap); });
        // Only QuestsMap gets here with onMap false. The call also recounts the quest badge, which
        // the Base branch does on its own.
        if (!onMap) UpdateHexMapEvent();
    }
}

// ---- how much is revealed ----

bool OverlayController::IsOffered(const IconButton& button) const {
    // Buttons are hidden in two ways, through SetVisible or by deactivating their owner, so both
    // have to be checked.
    return button.IsVisible() && button.Owner().Active();
}

OverlayVisibility OverlayController::DetermineCurrentVisibility() const {
    // Derived from the onboarding step on each call and not stored, so callers get the state as of
    // now.
    return OverlayRules::Visibility(FeatureStatus::Tutorial().OnboardingStepIndex,
                                    _configurationManager->TutorialFlowConfiguration());
}

// Applies a reveal state to the buttons. The comparisons rely on the order of the enumerators, so
// a new state has to be inserted where it belongs in the sequence.
void OverlayController::UpdateVisibility(OverlayVisibility state) {
    using enum OverlayVisibility;
    const GameProgress& progress = Progress();
    const LogicConfiguration& config = *progress.Config;
    const bool everything = state == EverythingRevealed;

    // Up to SummonRevealed the state overrules the layout: the container is on exactly at that
    // state and off before it. Later states leave the choice of ArrangeMode alone, which hides it
    // on the map.
    if (state <= SummonRevealed) _summonButtonContainer->SetActive(state == SummonRevealed);
    _missionsButton->SetVisible(state >= MissionsRevealed);
    _navigationButton->SetVisible(state >= NavigationRevealed);
    _rosterButton->SetVisible(state >= HeroesRevealed);
    for (const Part<IconButton>& button : {_raidsButton, _shopButton, _inboxButton, _inventoryButton, _optionsButton,
                                           _menuButton, _chatButton, _alliancesButton, _leaderboardsButton}) {
        button->SetVisible(everything);
    }
    // The buttons handled above must have their visibility by now, because the background is shown
    // only if at least one button in this group is on offer.
    const std::vector<IconButton*> bottomButtons = _bottomButtons->GetAllInDescendants<IconButton>();
    _bottomBackground->SetActive(state >= MissionsRevealed &&
                                 std::any_of(bottomButtons.begin(), bottomButtons.end(),
                                             [this](const IconButton* button) { return IsOffered(*button); }));
    if (IWantedMissions* wanted = _wantedMissions->Get<IWantedMissions>()) wanted->UpdateVisibility(everything);
    _sendFeedbackButton->SetVisible(everything && config.Profile->SendFeedbackButton);
    _eventsButton->SetVisible(everything && config.Quests->Enabled);
    // The same rule empties the badge in UpdateQuestsIndicator, so locked quests appear grey and
    // without a count.
    _eventsButton->SetGreyedOut(OverlayRules::QuestsLocked(progress));
    // SetLayout has already stored the new mode in _previousLayout, so this tests the mode now
    // shown, not the one before.
    _miniGamesButton->Owner().SetActive(everything && _previousLayout == OverlayLayoutMode::Base &&
                                        config.MiniGame->Enabled);
    _energies->SetActive(everything);
    // Alliance and PvP energy each have a condition of their own, independent of the reveal state
    // that switches _energies.
    _allianceEnergy->SetActive(FeatureStatus::Alliance().Joined() && config.Alliance->TitansEnabled);
    _pvpEnergy->SetActive(progress.Base->HasWatchtower());
    // Seeing the button and playing the season are separate level checks: a player who passes only
    // the first sees it greyed out by UpdateButtonGreyedOutState.
    _pathOfValorButton->Owner().SetActive(progress.ChallengeSeason->IsChallengeSeasonEnabled() &&
                                          progress.ChallengeSeason->IsLevelEnoughToSeeButton());

    UpdateLimitedOffers();
    UpdateShopBundle();
    UpdateButtonGreyedOutState();
    UpdateMiniGame();
    UpdateMissionsIndicator();
    UpdatePathOfValorTimer();
    UpdateEventTimers();
}

// Index 1 is the second entry, so this and the next getter depend on the order of the lists in the
// layout and need at least two entries.
engine::Transform& OverlayController::Season2Button() const { return _seasonButtons.at(1)->Transform(); }
engine::Transform& OverlayController::HardModeButton() const { return _difficultiesButtons.at(1)->Transform(); }
engine::Transform& OverlayController::MissionsButton() const { return _missionsButton->Transform(); }
engine::Transform& OverlayController::SummonButton() const { return _summonButton->Transform(); }
engine::Transform& OverlayController::InboxButton() const { return _inboxButton->Transform(); }
engine::Transform& OverlayController::RosterButton() const { return _rosterButton->Transform(); }
engine::Transform& OverlayController::NavigationButton() const { return _navigationButton->Transform(); }
engine::Transform& OverlayController::InventoryButton() const { return _inventoryButton->Transform(); }
engine::Transform& OverlayController::WantedEnemiesProgressBar() const {
    // Found by its name among the parts of the wanted missions, so the object must go on being
    // called "Chest".
    return _wantedMissions->Find("Chest")->Transform();
}
engine::Transform& OverlayController::AssassinLootButton() const { return _assassinLootButton->Transform(); }

}  // namespace morvik

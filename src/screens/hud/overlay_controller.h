/*
 * Declares the component that owns the handles to the HUD's widgets and moves, switches, marks and
 * times them. A layout call picks the mode, an onboarding stage limits what is revealed, and the
 * badge and timer methods keep the details current. Changes of screen go through FadeTransition(),
 * which runs the caller's action while the picture is black. Running animations are recognised by
 * their tags, and settings that outlive the component's state sit in cached preferences.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/cached_pref.h"
#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "engine/motion/curve.h"
#include "engine/scene/object.h"
#include "rules/map/level_id.h"
#include "screens/hud/overlay_rules.h"
#include "ui/stack/stack_layers.h"

namespace morvik {

// Forward declarations are enough because the members hold these classes through engine::Handle
// and the methods take them by reference. A source file that follows such a handle has to include
// the class's own header.
class ActivityManager;
class ConfigurationManager;
class CustomButton;
class EntityHighlightManager;
class GameProgressManager;
class GenericButton;
class IconButton;
class PendingOperation;
class StyledText;
namespace engine {
class CanvasGroup;
class Image;
class Slider;
}  // namespace engine

// The HUD over the base, the map and the quests: "templates/hud/overlay". There is one, which each screen arranges by
// SetLayout(). It follows the game only while it is shown.
class OverlayController : public ZorBehaviour, public IOverlay {
public:
    using Action = std::function<void()>;

    // `navigationButtonAction` is the back button's, in the two modes with a province.
    void SetLayout(OverlayLayoutMode layoutMode, Action navigationButtonAction, bool animateProvince,
                   bool hideMissions) override;
    void HideUi();
    void ShowUi(bool animated);
    void SetSideColumnsAside(bool aside);  // while something on the base needs the room

    // ---- transitions ----

    struct Swaps {
        // Each flag defaults to false, so a caller that passes {} gets the fade alone, with no
        // group of buttons asked to swap. FadeToMap() does this when the season or difficulty
        // changes.
        bool NavigationButton = false;
        bool RevealLeftButtons = false;
        bool SummonAndSeasonButtons = false;
        bool QuestButtons = false;
    };
    // To black, `inBetweenAction`, and back. Nothing happens while one runs.
    void FadeTransition(Action inBetweenAction, Action startAction, Swaps swaps);
    // Asks the task manager for the tag and keeps no flag of its own, so the answer is right only
    // if the fade is started with _transitionTag.
    bool IsFadeTransitionRunning() const { return TaskManager::IsTaskWithTagRunning(_transitionTag); }
    void SwitchToBaseWithAnimation(bool switchSummonAndSeasonButtons);
    void SwapBottomButtons();
    void SetBottomButtonRow(int32_t row);

    // ---- the map's switches ----

    void SwitchToMapOfSeasonIfNeeded(MapSeasons season);
    // `hardModeGreyedOut` is the caller's verdict on progress and is not worked out again. When it
    // is true the call ends in an explanatory dialog, whichever difficulty was asked for, and the
    // map stays as it is.
    void SwitchToMapOfDifficultyIfNeeded(LevelDifficultyMode levelDifficulty, bool hardModeGreyedOut,
                                         MapSeasons currentMapSeasons);
    // Rebinds the difficulty buttons as well as restyling them. Their handlers keep the given
    // season and the greyed-out verdict of this moment, so call it again once the season or the
    // player's progress has changed.
    void RefreshDifficultyButtons(MapSeasons currentMapSeasons);
    // `active` alone does not show the season switch: the difficulty must also be Normal. The
    // buttons are refreshed whenever `active` is true, even if the container stays hidden.
    void SetSeasonMapSwitcherActive(bool active, LevelDifficultyMode currentLevelDifficulty);
    void SetDifficultyMapSwitcherActive(bool active, MapSeasons currentMapSeasons);
    // These two tell whether a switch may be displayed, not whether its target may be entered: a
    // player can see the Season 2 button and still get a dialog on pressing it. Both need the
    // player's progress to be loaded.
    bool IsSeasonMapSwitcherEnabled() const;
    bool IsDifficultyMapSwitcherEnabled() const;

    // ---- the onboarding, and where tutorials point ----

    OverlayVisibility DetermineCurrentVisibility() const;
    void UpdateVisibility(OverlayVisibility state);
    void OnVisibilityStateChanged() { UpdateVisibility(DetermineCurrentVisibility()); }

    engine::Transform& Season2Button() const;
    engine::Transform& HardModeButton() const;
    engine::Transform& MissionsButton() const;
    engine::Transform& SummonButton() const;
    engine::Transform& InboxButton() const;
    engine::Transform& RosterButton() const;
    engine::Transform& NavigationButton() const;
    engine::Transform& InventoryButton() const;
    engine::Transform& AssassinLootButton() const;
    // Can be defined here because engine::Object is a complete type in this header. A handle to a
    // forward-declared class such as IconButton could not be followed here.
    engine::Transform& GemsResourceBar() const { return _gemsBar->Transform(); }
    engine::Transform& RecruitsResourceBar() const { return _recruitsBar->Transform(); }
    engine::Transform& WantedEnemiesProgressBar() const;  // the chest of the wanted board

    // ---- what other screens do too ----

    void SetNewDailyOfferSeen(bool seen) override { _newDailyOfferSeen.SetValue(seen); }
    bool GetNewDailyOfferSeen() const { return _newDailyOfferSeen.Value(); }
    void MarkAllianceAdSeen();
    void OnAssassinLootButtonClicked();
    void OpenQuests();
    void UpdateMiniGame();
    void PlaceExpedition(const engine::Transform& place);  // on the quest map, which is dragged and zoomed

protected:
    void PostAwake() override;
    void SetScreenSizeDependantElements() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    // Part is a handle to a component of a known type, for widgets whose own methods are needed.
    // Place is a handle to the bare scene object, which is enough to show, hide or locate
    // something.
    template <class T>
    using Part = engine::Handle<T>;
    using Place = engine::Handle<engine::Object>;

    // overlay_controller.cpp: the modes
    const GameProgress& Progress() const;
    bool HasProgress() const;
    void Listen();
    void ArrangeMode(OverlayLayoutMode layoutMode, Action navigationButtonAction, bool animate);
    bool IsOffered(const IconButton& button) const;

    // overlay_transitions.cpp
    void Run(Routine routine, std::vector<TaskTag> tags = {});
    void SetMapProvinceMode(bool provinceSelected, bool animated, bool isQuestMap);
    void SetLeftButtons(bool reveal, bool animated);
    Routine Slide(Place part, Vector2 from, Vector2 to, float duration, float delay = 0);
    Routine SwapTask(Place part, Vector2 shown, Vector2 hidden, Action whileHidden = {});
    Routine FadeTransitionTask(Action inBetween);
    Routine SwapButtonsTask();
    void CleanTransition();
    void UpdateSwappableRows(float phase);
    void ScaleTo(float scale);

    // overlay_map_switches.cpp
    void RefreshSeasonButtons();
    void ShowMapSwitches(bool shown);
    void FadeToMap(MapSeasons season, LevelDifficultyMode difficulty, bool swipeRight);
    void ShowAssassinLoot(bool shown);

    // overlay_actions.cpp
    void BindButtons();
    void BindProfileHighlights();
    void OpenRaids();
    void OpenAlliances();
    void OpenPathOfValor();
    void OpenChat();
    void OpenJoinAllianceAdvert();
    void ShowUpdateOutDialog();
    void UpdateChatVisibility();

    // overlay_badges.cpp
    void RefreshBadges();
    void UpdateXp();
    void UpdateProfile();
    void UpdateLotteryTokenStatus();
    void UpdateFreeSummonsIndicator();
    void UpdateInboxIndicator();
    void MarkMenuButton();
    void UpdateRaidIndicators();
    void UpdateShopIndicators();
    void UpdateQuestsIndicator();
    void UpdateAlliancesIndicator();
    void UpdateHighlightIndicators();
    void UpdateMissionsIndicator();
    void UpdatePathOfValorIndicator();
    void UpdateAssassinLootProgressBar();
    void UpdateButtonGreyedOutState();
    void UpdateHexMapEvent();
    void OnPendingOperationApplied(const PendingOperation& operation);

    // overlay_timers.cpp
    void OnTick();
    void UpdateLimitedOffers();
    void UpdateShopBundle();
    void UpdateEnergyTimers();
    void UpdateEventTimers();
    void UpdatePathOfValorTimer();
    void UpdateSummonTimers();

    // What moves.
    Place _topRightCorner, _topRightSwitchableButtons, _leftButtons, _bottomButtons, _bottomRightButtons,
        _overlayQuestsContainer;
    std::vector<Place> _buttonRows;
    std::vector<Part<engine::CanvasGroup>> _sideColumns;
    engine::Curve _revealButtonsCurve, _hideButtonsCurve;
    Place _inputBlocker, _bottomBackground;

    // The player. The holder of a timer's text, which is shown and hidden, is its parent.
    Part<CustomButton> _profileButton;
    std::vector<Place> _profileButtonHighlights;
    Part<engine::Image> _avatar, _avatarBackground;
    Part<StyledText> _playerName, _xpLevel;
    Part<engine::Slider> _xpProgress;
    Place _gemsBar, _recruitsBar, _energies, _pvpEnergy, _allianceEnergy;
    Part<StyledText> _pveEnergyTimerText, _pvpEnergyTimerText, _allianceEnergyTimerText;

    // The buttons, with their markers.
    Part<IconButton> _navigationButton, _menuButton, _summonButton, _missionsButton, _rosterButton, _shopButton,
        _inboxButton, _inventoryButton, _optionsButton, _chatButton, _alliancesButton, _leaderboardsButton,
        _eventsButton, _raidsButton, _sendFeedbackButton, _miniGamesButton, _pathOfValorButton;
    Part<CustomButton> _topShopButton, _freeSummonButton, _facebookButton, _updateButton, _openFullscreenChatButton;
    Place _topShopIndicator, _tournamentIndicator, _tournamentBattleIndicator, _alliancesWarIndicator, _eventTextGleam;
    Part<StyledText> _eventText, _eventTimer, _pathOfValorTimer;
    std::string _feedbackForumUrl;

    // Summons and adverts.
    Place _summonButtonContainer, _freeLotteryTag, _freeAdLotteryTag;
    Part<StyledText> _freeLotteryTimerText, _tradeAvailableCount;
    Part<CustomButton> _shopBundleButton, _shopVipButton, _bundleAdInviteFriendsButton, _joinAllianceAdvertButton,
        _tradeAvailableButton;
    std::vector<Place> _offerButtons;

    // The map.
    Place _seasonMapSwitchContainer, _difficultyMapSwitchContainer;
    // The position in each vector is the numeric value of the MapSeasons or LevelDifficultyMode
    // that the button stands for. Reordering the buttons or the enumerators on one side alone
    // would make a click open the wrong map.
    std::vector<Part<GenericButton>> _seasonButtons, _difficultiesButtons;
    Part<CustomButton> _difficultyInfoButton, _assassinLootButton;
    Part<StyledText> _difficultyTitle, _assassinLootProgressText;
    Part<engine::Slider> _assassinLootProgressBar;
    Place _assassinLootGlow;

    // The places of other features' widgets.
    Place _wantedMissions, _recentChatHistory, _hexMapQuestSlot;

    OverlayLayoutMode _previousLayout = OverlayLayoutMode::None;
    bool _leftButtonsRevealed = true;
    float _switchesAlpha = 1;  // of the parts that change with the map, once nothing moves
    int32_t _currentRowIndex = 0, _waitingInInbox = 0;
    int32_t _currentlyDoableSummonsWithTokens = 0;
    int32_t _currentlyDoableCostumeSummonsWithTokens = 0;
    // One entry for each of the three energies with a timer text. They start at -1, which no
    // remaining time of zero or more equals, so a first reading cannot pass for an unchanged one.
    int64_t _lastEnergySeconds[3] = {-1, -1, -1};
    TaskTag _leftButtonsAnimation{"left_buttons_animation"};
    // The tags have to stay distinct: if another animation shared _transitionTag,
    // IsFadeTransitionRunning() would report a fade while that animation ran.
    TaskTag _transitionTag{"overlay_transition_animation"}, _scaleTag{"overlay_scale"}, _asideTag{"overlay_aside"};
    std::vector<Subscription> _forLife, _whileShown;

    CachedPrefBool _vipPassSeen{"vip_pass_seen"};
    CachedPrefBool _newDailyOfferSeen{"new_daily_offer_seen"};
    // These two hold moments, not flags, because their adverts return after a pause:
    // ChooseAdverts() lets the invitation back after seven days and the alliance advert after one
    // or seven.
    CachedPrefLong _inviteFriendsAdLastSeen{"invite_friends_ad_last_seen"};
    CachedPrefLong _joinAllianceAdLastSeen{"join_alliance_ad_last_seen"};

    Part<ActivityManager> _activityManager;
    Part<GameProgressManager> _gameProgressManager;
    Part<ConfigurationManager> _configurationManager;
    Part<EntityHighlightManager> _entityHighlightManager;

    COMPONENT(OverlayController, ZorBehaviour)
};

// The HUD, its bars and the marks of what is new.
void RegisterHudTypes();

}  // namespace morvik

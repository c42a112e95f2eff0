/*
 * Runs the HUD's two map switches, one for the season and one for the difficulty. Refreshing a
 * switch styles its buttons and binds their clicks; a click then leads either to a dialog that
 * explains why the map is closed or to FadeToMap(). The current choice is read from the user
 * settings, which no method here writes directly, so the buttons are set to the new choice by hand
 * before the fade starts.
 */
#include "client/content/localisation/language.h"
#include "client/services/user_settings.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/hud/overlay_controller.h"
#include "screens/map/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

// `selected` may be either enum, and its numeric value is taken as the button's position. A value
// without a button leaves the whole row as plain tabs with shadows.
void SelectSwitchButton(const std::vector<engine::Handle<GenericButton>>& buttons, auto selected) {
    for (size_t index = 0; index < buttons.size(); index++) {
        const bool isSelected = index == static_cast<size_t>(selected);
        buttons[index]->SetStyle(isSelected ? ButtonStyle::TabSelected : ButtonStyle::Tab);
        buttons[index]->SetDropShadowEnabled(!isSelected);
    }
}

}  // namespace

bool OverlayController::IsSeasonMapSwitcherEnabled() const {
    const MapConfiguration& map = *Progress().Config->Map;
    return map.Season2Enabled && map.IsProgressEnoughToShowSeason2Button(*Progress().Map) &&
           Progress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}

// Progress is measured against Season 1 even while Season 2 is on display. Whether hard mode is
// open in the season at hand is a separate test in RefreshDifficultyButtons().
bool OverlayController::IsDifficultyMapSwitcherEnabled() const {
    const MapConfiguration& map = *Progress().Config->Map;
    return map.HardModeEnabled && map.IsProgressEnoughToShowHardModeButton(*Progress().Map, MapSeasons::Season1) &&
           Progress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}

void OverlayController::SetSeasonMapSwitcherActive(bool active, LevelDifficultyMode currentLevelDifficulty) {
    _seasonMapSwitchContainer->SetActive(active && currentLevelDifficulty == LevelDifficultyMode::Normal);
    if (active) RefreshSeasonButtons();
}

// The season is a parameter because the setting can lag behind: during a season switch this is
// called while the setting still names the season being left.
void OverlayController::SetDifficultyMapSwitcherActive(bool active, MapSeasons currentMapSeasons) {
    _difficultyMapSwitchContainer->SetActive(active);
    if (active) RefreshDifficultyButtons(currentMapSeasons);
}

void OverlayController::ShowMapSwitches(bool shown) {
    const SettingsObject& settings = UserSettings::Settings();
    SetSeasonMapSwitcherActive(shown && IsSeasonMapSwitcherEnabled(), settings.ActiveLevelDifficultyMode);
    SetDifficultyMapSwitcherActive(shown && IsDifficultyMapSwitcherEnabled(), settings.ActiveMapSeason);
}

void OverlayController::ShowAssassinLoot(bool shown) { _assassinLootButton->Owner().SetActive(shown); }

void OverlayController::RefreshSeasonButtons() {
    const MapSeasons active = UserSettings::Settings().ActiveMapSeason;
    const bool canEnter = Progress().Config->Map->IsSeason2Open(*Progress().Map, Progress().Time);
    SelectSwitchButton(_seasonButtons, active);
    for (size_t index = 0; index < _seasonButtons.size(); index++) {
        const auto season = static_cast<MapSeasons>(index);
        _seasonButtons[index]->OnClick = [this, season] { SwitchToMapOfSeasonIfNeeded(season); };
        // Has to follow SelectSwitchButton(), which would otherwise put the plain tab style back.
        // The active season is spared, and a greyed-out button keeps its handler, so pressing it
        // can still bring up the explanation.
        if (season != active && !canEnter) _seasonButtons[index]->SetStyle(ButtonStyle::GreyedOut);
    }
}

void OverlayController::RefreshDifficultyButtons(MapSeasons currentMapSeasons) {
    const bool greyedOut =
        !Progress().Config->Map->IsProgressEnoughToAccessHardMode(*Progress().Map, currentMapSeasons);
    SelectSwitchButton(_difficultiesButtons, UserSettings::Settings().ActiveLevelDifficultyMode);
    for (size_t index = 0; index < _difficultiesButtons.size(); index++) {
        _difficultiesButtons[index]->SetActive(!greyedOut);
        _difficultiesButtons[index]->OnClick = [this, index, greyedOut, currentMapSeasons] {
            SwitchToMapOfDifficultyIfNeeded(static_cast<LevelDifficultyMode>(index), greyedOut, currentMapSeasons);
        };
    }
    _difficultyTitle->SetColor(greyedOut ? TextColor::FadedGrey : TextColor::Default);
    _difficultyInfoButton->OnClick = [this] {
        _activityManager->ShowInformationBox("dialog.hardmode_info.title", "dialog.hardmode_info.message",
                                             _difficultyInfoButton->Transform());
    };
}

void OverlayController::SwitchToMapOfSeasonIfNeeded(MapSeasons season) {
    if (season == UserSettings::Settings().ActiveMapSeason) return;
    const MapConfiguration& map = *Progress().Config->Map;
    const int64_t now = Progress().Time;
    if (season == MapSeasons::Season2) {
        // Progress is tested before time: a player who has not come far enough gets the dialog
        // without a countdown, and one who has gets the time left until the season starts.
        if (!map.IsProgressEnoughToAccessSeason2(*Progress().Map))
            return ShowMapSwitchSimpleDialog(*_activityManager, season);
        if (!map.IsSeason2EnabledAndProvincesUnlockable(now, LevelDifficultyMode::Normal)) {
            return ShowMapSwitchSimpleDialog(*_activityManager, season,
                                             Language::GetFriendlyTime(map.TimeUntilSeason2Starts(now), 2));
        }
    }
    SelectSwitchButton(_seasonButtons, season);
    SetDifficultyMapSwitcherActive(IsDifficultyMapSwitcherEnabled(), season);
    FadeToMap(season, UserSettings::Settings().ActiveLevelDifficultyMode, season == MapSeasons::Season2);
}

void OverlayController::SwitchToMapOfDifficultyIfNeeded(LevelDifficultyMode levelDifficulty, bool hardModeGreyedOut,
                                                        MapSeasons currentMapSeasons) {
    const MapConfiguration& map = *Progress().Config->Map;
    const int64_t now = Progress().Time;
    const bool hard = levelDifficulty == LevelDifficultyMode::Hard;
    const bool secondSeason = currentMapSeasons == MapSeasons::Season2;
    // Stands before the early returns so that the loot button is settled even when the map does
    // not change. With hard mode greyed out, or in Season 2, it ends up hidden.
    ShowAssassinLoot(hard && !secondSeason && !hardModeGreyedOut);
    if (hardModeGreyedOut) {
        // The dialog gets the province's index plus one, so an index of 11 appears as 12.
        const std::string& province = secondSeason ? map.Season2HardModeUnlockAtProvince : map.HardModeUnlockAtProvince;
        return _activityManager->ShowSimpleDialog(
            "hardModeDisabled", "dialog.hardmode_disabled.title",
            TextKey::Format("dialog.hardmode_disabled.message", map.GetProvinceIndex(province) + 1));
    }
    if (levelDifficulty == UserSettings::Settings().ActiveLevelDifficultyMode) return;
    if (hard && secondSeason && !map.IsSeason2EnabledAndProvincesUnlockable(now, levelDifficulty)) {
        // The empty text is for a player whose progress is too small, since a countdown would
        // suggest that waiting is enough.
        const bool reached = map.IsProgressEnoughToAccessSeason2(*Progress().Map);
        return ShowMapSwitchSimpleDialog(
            *_activityManager, MapSeasons::Season2,
            reached ? Language::GetFriendlyTime(map.TimeUntilSeason2HardModeStarts(now), 2) : TextKey());
    }
    SelectSwitchButton(_difficultiesButtons, levelDifficulty);
    // Passing the new difficulty hides the season switch on the way to Hard and allows it back on
    // the way to Normal, without waiting for the setting.
    SetSeasonMapSwitcherActive(IsSeasonMapSwitcherEnabled(), levelDifficulty);
    FadeToMap(UserSettings::Settings().ActiveMapSeason, levelDifficulty, hard);
}

// Opening the map is the in-between action, so the old map is replaced only once the screen is
// black. The lambdas copy their values because they may run after this call has returned.
void OverlayController::FadeToMap(MapSeasons season, LevelDifficultyMode difficulty, bool swipeRight) {
    FadeTransition([this, season, difficulty] { StartMapActivity(*_activityManager, season, difficulty); },
                   [this, swipeRight] { StartMapSwipe(*_activityManager, 0.3f, swipeRight); }, {});
}

}  // namespace morvik

/*
 * Fills the player's own profile page and saves changes to the avatar. On entering, the view's
 * Prepare reads name, level, look and records from the current progress and writes them into the
 * widgets, then sets up the avatar selector. The helpers at the top turn progress into text keys,
 * with a dash where there is nothing to show. While the page is open, a purchase of an avatar, pin
 * or background refreshes the selector, and resuming reads the name again.
 */
#include "screens/social/profile/edit_profile_activity.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/entity_highlight_manager.h"
#include "core/collections/grid.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/slider.h"
#include "engine/scene/object.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/text_key.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/social/profile/player_statistics_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(EditProfileActivity) = {INJECT(_progressManager), INJECT(_allianceManager), INJECT(_highlightManager)};
COMPONENT_FIELDS(EditProfileViewController) = {
    FIELD(_layout),         FIELD(_name),     FIELD(_level),          FIELD(_xpInfo),      FIELD(_xpText),
    FIELD(_xpBar),          FIELD(_preview),  FIELD(_editNameButton), FIELD(_shopButton),  FIELD(_changeAvatarButtons),
    FIELD(_statistics),     FIELD(_selector), FIELD(_doneButton),     FIELD(_bottomPanel), FIELD(_tabs),
    FIELD(_tabButtons),     FIELD(_scroll),   FIELD(_moreItemsText),  FIELD(_valorToggle), FIELD(_avatarTile),
    FIELD(_backgroundTile), FIELD(_pinTile),
};

namespace {

TextKey Figure(int32_t value) { return TextKey::Literal(std::to_string(value)); }
TextKey NoFigure() { return TextKey::Literal("-"); }
// For ranks, which count from 1: 0 gives "-", 1 gives "1".
TextKey FigureIfAny(int32_t value) { return value < 1 ? NoFigure() : Figure(value); }

TextKey StrongestHeroName(const GameProgress& progress) {
    TextKey name = NoFigure();
    // Starting below zero lets a hero with power 0 still be named. With no heroes the dash stays.
    int32_t best = -1;
    for (const auto& [ownedId, owned] : progress.Heroes->OwnedIdToHeroDefinitions) {
        const int32_t power = progress.Config->Battle->GetHeroPower(owned->HeroDefinition);
        // On a tie the hero met first stays: with powers 300, 450 and 450 the second one is named.
        if (power <= best) continue;
        best = power;
        name = Language::GetHeroNameKey(owned->HeroDefinition.Id);
    }
    return name;
}

// "Province 3, level 5"
TextKey StoryPosition(const GameProgress& progress, MapSeasons season, LevelDifficultyMode mode) {
    const MapConfiguration& map = *progress.Config->Map;
    const bool hard = mode == LevelDifficultyMode::Hard;
    // A dash stands for a hard mode that is not open yet, and below for a province the map does
    // not know.
    if (hard && !map.IsHardModeOpen(*progress.Map, season)) return NoFigure();
    const LevelId& level = progress.Map->GetCurrentLevelId(season, mode);
    const int32_t province = map.GetProvinceIndex(level.ProvinceId);
    if (province < 0) return NoFigure();
    constexpr const char* Position = "battleresults.pvevictory.subtitle";
    // Both indices count from 0, so province index 2 and level index 4 give "3" and "5".
    if (!level.IsAfterLast()) return TextKey::Format(Position, province + 1, level.Index + 1);
    // The second season opens province by province.
    const bool waitsForMore = season == MapSeasons::Season2 && !hard &&
                              province + 1 < static_cast<int32_t>(map.Provinces(season, mode).Count());
    // With five provinces, a player past the last level of index 2 is shown province 4, level 1.
    // After index 4 no province is left, so the story reads as completed.
    return waitsForMore ? TextKey::Format(Position, province + 2, 1) : "quests.completed";
}

}  // namespace

void StartEditProfileActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<EditProfileActivity>()); }

const GameProgress& EditProfileActivity::Progress() const { return _progressManager->CurrentProgress(); }
const AvatarsClientConfiguration& EditProfileActivity::Looks() {
    return Manager().Configurations().AvatarsConfiguration();
}
EntityHighlightManager& EditProfileActivity::HighlightManager() const { return *_highlightManager; }
bool EditProfileActivity::IsAvatarShopEnabled() const { return Progress().Config->Shop->AvatarShopEnabled; }

bool EditProfileActivity::IsAvatarBackgroundsAndPinsEnabled() const {
    return Progress().Config->Profile->AvatarBackgroundsAndPinsEnabled;
}

// The view is prepared before the subscription is made, so a purchase event finds a selector that
// is already set up.
void EditProfileActivity::Enter() {
    InstantiateView(_view);
    _view->Prepare(*this);
    Activity::Enter();
    _purchases = _progressManager->OnProductPurchased.Subscribe([this](const ProductPurchasedEvent& purchase) {
        const ProductType type = purchase.ProductDefinition->ProductType();
        if (type == ProductType::Avatar || type == ProductType::AvatarPin || type == ProductType::AvatarBackground)
            _view->RefreshProfileSelector();
    });
}

// The name can change in the dialog that the edit button opens, so it is read again when the page
// resumes.
void EditProfileActivity::Resume() { _view->RefreshName(); }

void EditProfileActivity::Leave() {
    // Dropped first, so that no purchase refreshes the selector while the page is being taken
    // down.
    _purchases = {};
    _view->HideSelectorInstant();
    _view->ForgetNewMarks();
    Activity::Leave();
}

bool EditProfileActivity::HandleBackAction() {
    Close();
    return true;
}

// Saves the four parts of the choice in one call, then marks the alliance's members as dirty,
// since the player's look has changed.
void EditProfileActivity::SaveAvatar(const AvatarChoice& choice) {
    _progressManager->UpdateProfileAvatar(choice.AvatarId, choice.BackgroundId, choice.PinId, choice.ValorFrameShown);
    _allianceManager->MarkAllianceMembersAsDirty();
}

// ---- the page ----

void EditProfileViewController::Prepare(EditProfileActivity& activity) {
    // Has to come first: the methods called below reach progress and looks through this handle.
    _activity = activity;
    _layout->SetCloseButtonAction([this] { _activity->Close(); });
    _editNameButton->OnClick = [this] { ShowNameChangeDialog(_activity->Manager()); };
    UpdateXp();
    RefreshName();
    ShowPreview(SavedChoice());
    // Set apart from ShowPreview, which does not look at the frame flag of the choice it is given.
    _preview->ConfigureBuyerBonusFrame(activity.Progress().ValorFrameEnabledAndShown());
    ShowStatistics();
    ShowStoryProgress();
    PrepareSelector();
}

// A player chose this text, so markup in it is disabled before it reaches the styled label.
void EditProfileViewController::RefreshName() { _name->SetText(DisableMarkup(_activity->Progress().Profile->Name)); }

// With 120 of 500 points the info names the missing 380 and the bar stands at 120. At the highest
// level the info is hidden, the text says so and the bar is full, whatever progress is stored.
void EditProfileViewController::UpdateXp() {
    const ProgressionState& level = *_activity->Progress().Progression;
    const int32_t needed = level.LevelUpXpRequirement();
    const bool highest = level.XpLevel >= level.MaxXpLevel();
    _level->SetText(std::to_string(level.XpLevel));
    _xpInfo->Owner().SetActive(!highest);
    _xpInfo->SetKey("editprofile.xpinfo", needed - level.XpProgress);
    _xpText->SetFormatKey("herocard.value_and_max_xp", level.XpProgress, needed);
    if (highest) _xpText->SetKey("herocard.maxlevel");
    _xpBar->SetLimits(0, static_cast<float>(needed));
    _xpBar->SetValue(static_cast<float>(highest ? needed : level.XpProgress));
}

// With the extras switched off in the configuration, background and pin are passed as null, even
// if the choice names some. The default pin also counts as no pin.
void EditProfileViewController::ShowPreview(const AvatarChoice& choice) {
    const AvatarsClientConfiguration& looks = _activity->Looks();
    const bool extras = _activity->IsAvatarBackgroundsAndPinsEnabled();
    const bool hasPin = extras && choice.PinId != ProfileState::DefaultAvatarPinId;
    _preview->ConfigureAvatar(looks.GetAvatarCharacter(choice.AvatarId));
    _preview->ConfigureBackground(extras ? looks.GetAvatarBackground(choice.BackgroundId) : nullptr);
    _preview->ConfigurePin(hasPin ? looks.GetAvatarPin(choice.PinId) : nullptr);
}

// The row is found by name and must have a child "Value" with a StyledText, so the names used here
// have to match the layout.
void EditProfileViewController::ShowStatistic(const char* row, const TextKey& value) {
    _statistics->Find(row)->Find("Value")->Get<StyledText>()->SetKey(value);
}

void EditProfileViewController::ShowStatistics() {
    const GameProgress& progress = _activity->Progress();
    const PlayerStatisticsState& records = *progress.PlayerStatistics;
    // The tier's id becomes the last part of a text key, so each tier that GetRaidTier can return
    // needs a text under "raids.tiers.".
    const auto tierOf = [&](int32_t trophies) {
        return TextKey("raids.tiers." + progress.Config->Raids->GetRaidTier(trophies));
    };
    // Optional: without a defeated titan the name shows a dash and the stars are hidden.
    const auto& titan = records.StrongestTitanDefeated;
    // Each entry pairs a row's name in the layout with its value. Season trophies below zero are
    // shown as 0, and a last season with fewer than 1 trophy shows a dash in place of a tier.
    const std::pair<const char*, TextKey> rows[] = {
        {"StrongestHero", StrongestHeroName(progress)},
        {"DefensePower", Figure(progress.Heroes->GetTeamPower(progress.Heroes->GetMainDefenseTeam()))},
        {"Trophies", Figure(std::max(0, progress.SeasonTrophies()))},
        {"Stronghold", Figure(progress.Base->Stronghold().Level)},
        {"RaidWins", Figure(records.PvpWins)},
        {"RaidStreak", Figure(records.LongestPvpWinStreak)},
        {"HighestTrophies", Figure(records.HighestTrophies)},
        {"HighestRank", FigureIfAny(records.HighestSeasonRank)},
        {"HighestTier", tierOf(records.HighestTrophies)},
        {"LastTier", records.LastSeasonTrophies() < 1 ? NoFigure() : tierOf(records.LastSeasonTrophies())},
        {"LastRank", FigureIfAny(records.LastSeasonRank())},
        {"HighestCombo", Figure(records.HighestCombo)},
        {"TitanDamage", Figure(records.HighestTitanBattleDamage)},
        {"FinalStrikes", Figure(records.FinalStrikesAgainstTitan)},
        {"TitansDefeated", Figure(records.TitansDefeated)},
        {"StrongestTitan", titan ? Language::GetEnemyNameKey(titan->EnemyId) : NoFigure()},
    };
    for (const auto& [row, value] : rows) ShowStatistic(row, value);
    StyledText& stars = *_statistics->Find("StrongestTitan/Stars")->Get<StyledText>();
    stars.Owner().SetActive(titan.has_value());
    // Four stars are written as "4*".
    if (titan) stars.SetText(std::to_string(titan->Stars) + "*");
}

void EditProfileViewController::ShowStoryProgress() {
    using enum LevelDifficultyMode;
    const GameProgress& progress = _activity->Progress();
    ShowStatistic("Season1", StoryPosition(progress, MapSeasons::Season1, Normal));
    ShowStatistic("Season1Hard", StoryPosition(progress, MapSeasons::Season1, Hard));
    // Whether the season is open depends on the progress time as well as on the map, so it is
    // asked each time the page is filled.
    const bool season2 = progress.Config->Map->IsSeason2Open(*progress.Map, progress.Time);
    for (const auto& [row, mode] : {std::pair("Season2", Normal), std::pair("Season2Hard", Hard)}) {
        // Set both ways, so rows hidden on one visit come back once the season is open. An open
        // season with its hard mode still closed shows that row with a dash.
        _statistics->Find(row)->SetActive(season2);
        if (season2) ShowStatistic(row, StoryPosition(progress, MapSeasons::Season2, mode));
    }
}

}  // namespace morvik

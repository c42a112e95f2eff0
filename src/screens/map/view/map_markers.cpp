/*
 * Sets up the markers on the map: reward chests, level pins and province signs. Each Init reads
 * the player's MapState and the client configuration, works out whether its place is locked, open
 * or current, and switches sprites, scales and child objects to match. The markers keep their ids
 * and a few flags for later taps, while the map activity carries out what a tap asks for. A
 * ProvinceInfo needs Init before Show, because Show relies on the map, id and chest flag stored
 * there.
 */
#include "screens/map/view/map_markers.h"

#include "client/content/localisation/language_keys.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/map/map_activity.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/view/decorations.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

namespace {

// Scales for the parts of a level's pin; InitLevel picks one set by the level's state.
struct PinScales {
    float Label, Pin, Boss, Glow;
};
constexpr PinScales LockedPin{1.5f, 0.6f, 0.66f, 1.1f}, OpenPin{1.5f, 0.7f, 0.72f, 1.1f},
    CurrentPin{1.75f, 0.8f, 0.86f, 1.3f};
constexpr float WideShadowScale = 0.9f, ShadowScale = 0.7f;

// Swaps between two materials held by UiStyles, so the sprite itself stays the same.
void GreyUnless(engine::Image& image, bool coloured) {
    image.SetMaterial(coloured ? UiStyles::Instance().UiSimpleMaterial : UiStyles::Instance().GrayscaleMaterial);
}

}  // namespace

// ---- the chest ----

COMPONENT_FIELDS(ProvinceChestButton) = {FIELD(_ready), FIELD(_waiting)};

// canClaim changes the look only; onClick is stored either way, so a waiting chest reacts to taps
// too.
void ProvinceChestButton::Show(bool canClaim, std::function<void()> onClick) {
    OnClick = std::move(onClick);
    _ready->SetActive(canClaim);
    _waiting->SetActive(!canClaim);
    Owner().SetActive(true);
}

// The answer is read from the objects themselves. The owner is checked as well, because _ready can
// still be on from an earlier Show after the button was hidden.
bool ProvinceChestButton::CanBeClaimed() const { return Owner().Active() && _ready->Active(); }

// ---- levels ----

COMPONENT_FIELDS(MapLevelButton) = {
    FIELD(_button),           FIELD(_mainImage), FIELD(_eliteDecoration), FIELD(_towerDecoration),
    FIELD(_specialStageIcon), FIELD(_label),     FIELD(_coinProgress),    FIELD(_glowBright),
    FIELD(_glowDark),         FIELD(_overlay),   FIELD(_coinContainer),   FIELD(_lockedImage),
    FIELD(_collectButton),
};

void MapLevelButton::Init(MapActivity& map, const MapClientConfiguration& mapConfig, const LevelId& levelId,
                          bool showCollectButton) {
    const MapState& state = *map.Progress().Map;
    const bool current = levelId == state.GetCurrentLevelId(mapConfig.Season, mapConfig.LevelDifficulty);
    const bool outpost = map.Config().Map->GetLevelConfiguration(levelId).IsOutpost();
    // The id and _unlocked must be set before InitLevel or InitOutpost runs, as both read them.
    _levelId = levelId;
    _unlocked = state.IsLevelUnlocked(levelId);

    // Captures the map by reference, so the activity must outlive this button. _unlocked is read
    // at the time of the tap.
    _button->OnClick = [this, &map] {
        _unlocked ? map.StartBattleActivity(LevelId(_levelId)) : map.ShowLightweightNotification("map.level_locked");
    };
    _glowBright->SetActive(current);
    _glowDark->SetActive(!_unlocked);
    _overlay->SetActive(current);
    _label->Owner().SetActive(!outpost);
    _mainImage->Owner().SetActive(!outpost);
    _towerDecoration->Owner().SetActive(outpost);
    outpost ? InitOutpost(map, mapConfig, current) : InitLevel(map, mapConfig, current);

    if (!showCollectButton) return HideCollectButton();
    // The chest looks ready once this level is completed, but the tap asks for the rewards of its
    // whole province. The id is captured by value because the parameter is a reference that may be
    // gone by then.
    _collectButton->Show(state.IsLevelCompleted(levelId),
                         [&map, levelId] { map.ShowCollectProvinceCompletionRewardsInfo(levelId.ProvinceId); });
}

void MapLevelButton::InitLevel(MapActivity& map, const MapClientConfiguration& mapConfig, bool current) {
    // Current is tested before unlocked, here and for the sprite below, so the current level keeps
    // its own look.
    const PinScales& scales = current ? CurrentPin : _unlocked ? OpenPin : LockedPin;
    // Indices start at 0, so index 4 reads "5"; a locked level has no number.
    _label->SetText(_unlocked ? std::to_string(_levelId.Index + 1) : "");
    _label->Transform().SetLocalScale(scales.Label);
    _mainImage->SetSprite(current ? mapConfig.CurrentLevelPin : _unlocked ? mapConfig.CompletedLevelPin : _lockedImage);
    _mainImage->Transform().SetLocalScale(scales.Pin);
    _glowBright->Transform().SetLocalScale(scales.Glow);

    const bool bossChallenge = map.HasBigBoss(_levelId) || map.HasEliteEnemies(_levelId) || map.HasHeroBoss(_levelId);
    _eliteDecoration->Owner().SetActive(bossChallenge);
    _eliteDecoration->Transform().SetLocalScale(scales.Boss);
    GreyUnless(*_eliteDecoration, _unlocked);
    // The boss decoration is larger than a plain pin and needs the wider shadow.
    _glowDark->Transform().SetLocalScale(bossChallenge ? WideShadowScale : ShadowScale);

    _coinContainer->SetActive(_unlocked && !current && mapConfig.ShowProgressOnMap);
    // Reads back the state just set, so the sums are worked out only when they are seen.
    if (_coinContainer->Active()) ShowCoins(map);

    _specialStageIcon->SetSprite(map.GetSpecialStageIcon(_levelId));
    // The icon's parent is switched, so that whatever else it holds goes with the icon.
    _specialStageIcon->Owner().Parent()->SetActive(_unlocked && _specialStageIcon->Sprite());
}

void MapLevelButton::InitOutpost(MapActivity& map, const MapClientConfiguration& mapConfig, bool current) {
    // These parts belong to ordinary levels; Init has already hidden the label and the main image.
    _eliteDecoration->Owner().SetActive(false);
    _coinContainer->SetActive(false);
    _specialStageIcon->Owner().Parent()->SetActive(false);
    _glowBright->Transform().SetLocalScale(current ? 1.5f : 1.3f);
    _glowDark->Transform().SetLocalScale(map.Progress().Map->IsLevelCompleted(_levelId) ? ShadowScale
                                                                                        : WideShadowScale);
    _towerDecoration->SetSprite(mapConfig.OutpostTowerPin);
    GreyUnless(*_towerDecoration, _unlocked);
}

// Of the level and its twin together.
void MapLevelButton::ShowCoins(MapActivity& map) {
    // Normal must come before Hard, because completed carries over: Hard coins count as won only
    // if the Normal level is done too. With 10 coins for Normal and 15 for Hard, finishing Normal
    // shows 10 of 25 and finishing both shows 25 of 25. A level missing from the configuration
    // changes neither sum.
    const MapConfiguration& config = *map.Config().Map;
    int32_t won = 0, all = 0;
    bool completed = true;
    for (const LevelDifficultyMode difficulty : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
        const LevelId level = _levelId.WithDifficulty(difficulty);
        if (!config.AllLevels.ContainsKey(level)) continue;
        const int32_t coins = config.GetProvinceConfiguration(level.ProvinceId).LotteryTokenRewardAmount;
        completed = completed && map.Progress().Map->IsLevelCompleted(level);
        all += coins;
        if (completed) won += coins;
    }
    _coinProgress->SetFormatKey("common.value_and_max", won, all);
}

// ---- provinces ----

FIELD_STRUCT_FIELDS(ProvinceInfo::Look) = {FIELD(Button), FIELD(Name), FIELD(Number), FIELD(NumberIcon)};

COMPONENT_FIELDS(ProvinceInfo) = {
    FIELD(_current),
    FIELD(_unlocked),
    FIELD(_locked),
    FIELD(_progressContainer),
    FIELD(_storyUnlockContainer),
    FIELD(_prohibitedElementObject),
    FIELD(_coinProgress),
    FIELD(_storyUnlockTimer),
    FIELD(_prohibitedElementText),
    FIELD(_prohibitedElementIcon),
    FIELD(_collectButton),
};

void ProvinceInfo::Init(MapActivity& map, const MapClientConfiguration& mapConfig, const ProvinceData& province,
                        int32_t provinceNumber, bool previousProvinceStoryLocked, std::function<void()> onClick) {
    // The helpers called below read _map and _provinceId, so both are set first.
    _map = map;
    _provinceId = province.Id;
    const MapState& state = *map.Progress().Map;
    const LevelId& currentLevel = state.GetCurrentLevelId(mapConfig.Season, mapConfig.LevelDifficulty);
    const bool unlocked = state.IsProvinceUnlocked(province.Id);
    // Once the last level is done, the current id lies past the end and no province counts as
    // current.
    const bool current = currentLevel.ProvinceId == province.Id && !currentLevel.IsAfterLast();
    // Kept for Show, which decides about the chest each time it runs. The current province never
    // has one.
    _mayHaveChest = map.Config().Map->ProvinceCompletionRewardsEnabled && unlocked && !current;

    const Look& look = !unlocked ? _locked : current ? _current : _unlocked;
    // Exactly one of the three looks stays visible; the code below fills in that one alone.
    for (const Look* each : {&_current, &_unlocked, &_locked}) each->Button->Owner().SetActive(each == &look);
    // The name is looked up by the Normal id, so both difficulties of a province share one text.
    look.Name->SetKey(Language::GetProvinceNameKey(
        ProvinceConfiguration::GetIdForDifficulty(province.Id, LevelDifficultyMode::Normal)));
    look.Number->SetText(std::to_string(provinceNumber + 1));

    _progressContainer->SetActive(mapConfig.ShowProgressOnMap && unlocked);
    if (_progressContainer->Active()) ShowCoins(mapConfig);
    ShowProhibitedElement(unlocked && mapConfig.LevelDifficulty == LevelDifficultyMode::Hard);
    // ShowStoryUnlock stands on the left so that it runs in each case and switches its container.
    // A locked province behind a story-locked one counts as story-locked too, though it shows no
    // timer of its own.
    StoryLocked = ShowStoryUnlock(mapConfig, unlocked) || (!unlocked && previousProvinceStoryLocked);

    if (unlocked) {
        look.NumberIcon->SetSprite(current ? mapConfig.CurrentProvincePin : mapConfig.CompletedProvincePin);
        look.Button->OnClick = std::move(onClick);
        return;
    }
    // A locked province does not use onClick; a tap explains the lock instead, and StoryLocked
    // picks the text at that moment.
    look.Button->OnClick = [this] {
        _map->ShowLightweightNotification(StoryLocked ? "map.province_locked.story" : "map.province_locked");
    };
    if (province.AllowDifferentLockedPosition) {
        // The button's position is an offset from the usual place: usual (100, 200) and locked
        // (130, 180) give (30, -20).
        look.Button->Transform().SetAnchoredPosition(province.ProvinceInfoPositionLocked -
                                                     province.ProvinceInfoPosition);
    }
}

// The first number counts levels in the difficulty on show, the second the levels of the Normal
// province. At 20 coins a level, counts of 3 and 10 give 60 of 200.
void ProvinceInfo::ShowCoins(const MapClientConfiguration& mapConfig) {
    const MapState& state = *_map->Progress().Map;
    const int32_t coins = _map->Config().Map->GetProvinceConfiguration(_provinceId).LotteryTokenRewardAmount;
    const std::string normalId = ProvinceConfiguration::GetIdForDifficulty(_provinceId, LevelDifficultyMode::Normal);
    _coinProgress->SetFormatKey(
        "common.value_and_max", coins * state.GetNumberOfLevelsInProvince(_provinceId, true, mapConfig.LevelDifficulty),
        coins * state.GetNumberOfLevelsInProvince(normalId, false, LevelDifficultyMode::Normal));
}

void ProvinceInfo::ShowProhibitedElement(bool shown) {
    const ElementType element = _map->Config().Map->GetProvinceConfiguration(_provinceId).ProhibitedElement;
    _prohibitedElementObject->SetActive(shown && element != ElementType::None);
    // Leaves before the lookups below, so they are not made for an element of None.
    if (!_prohibitedElementObject->Active()) return;
    _prohibitedElementText->SetColor(_map->BattleClientConfig().ElementClientData(element).CardData.TextColor);
    _prohibitedElementIcon->SetSprite(_map->BattleClientConfig().GetElementHerald(element));
}

bool ProvinceInfo::ShowStoryUnlock(const MapClientConfiguration& mapConfig, bool unlocked) {
    const GameProgress& progress = _map->Progress();
    // May be null when nothing is scheduled, hence the check before its provinces are read.
    const ProvincesUnlockScheduleEntry* entry =
        progress.Config->Map->GetNextScheduledUnlockEntry(progress.Time, mapConfig.LevelDifficulty);
    // The timer appears on one province only: the first in the next scheduled entry, while it is
    // locked and the player has finished the last Season 2 level in this difficulty.
    const bool awaiting = !unlocked && entry && !entry->Provinces.empty() && entry->Provinces[0] == _provinceId &&
                          progress.Map->GetCurrentLevelId(MapSeasons::Season2, mapConfig.LevelDifficulty).IsAfterLast();
    _storyUnlockContainer->SetActive(awaiting);
    // The timer gets the time remaining: a start at 5000 with the clock at 4400 leaves 600.
    if (awaiting) _storyUnlockTimer->SetKey(std::make_shared<ClientTimer>(entry->StartTime - progress.Time), 2);
    return awaiting;
}

void ProvinceInfo::Show() {
    Owner().SetActive(true);
    // The object must carry an IgnoreZoomComponent; applying it here fits the sign to the present
    // zoom.
    Get<IgnoreZoomComponent>()->Apply();
    const MapState& state = *_map->Progress().Map;
    // The claim is looked up on each Show, so a chest claimed since Init is gone the next time.
    if (!_mayHaveChest || state.ProvinceCompletionRewardsClaimed(_provinceId)) return HideCollectButton();
    _collectButton->Show(state.CanClaimProvinceCompletionRewards(_provinceId),
                         [this] { _map->ShowCollectProvinceCompletionRewardsInfo(_provinceId); });
}

}  // namespace morvik

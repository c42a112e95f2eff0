#pragma once

#include <memory>

#include "rules/map/level_id.h"
#include "ui/stack/activity.h"

namespace morvik {

namespace engine {
class Sprite;
}
class BattleClientConfiguration;
class BattleResult;
class EntityIdWithAmount;
class GameProgress;
class LogicConfiguration;
class MapViewController;
struct StoryStep;
enum class SimpleTutorialType : int32_t;

// The campaign's map, in the season and difficulty that the user settings name.
class MapActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "Map"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::Menu; }
    morvik::OverlayLayoutMode OverlayLayoutMode() const override;

    void Prepare(MapSeasons season, LevelDifficultyMode difficulty, std::shared_ptr<const BattleResult> battleResult,
                 bool fledFromBattle);
    void Enter() override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;
    void UpdateOverlay() override;
    void CheckTutorials() override;

    // Leads from a map that the rules have closed to one that is open, and keeps the choice in the user settings. False
    // when that was their choice before.
    bool ChooseMap(MapSeasons& season, LevelDifficultyMode& difficulty);
    void ResetToCurrentProvince() { _resetToCurrentProvince = true; }  // at the next Prepare()
    void ResetForTutorial();
    void OpenProvince(const LevelId& levelId);
    void AnimateMapSwipe(float duration, bool right);

    // ---- for the view ----

    const GameProgress& Progress();
    const LogicConfiguration& Config();
    const BattleClientConfiguration& BattleClientConfig();

    void StartBattleActivity(const LevelId& levelId);  // a tap on an open level
    void ShowCollectProvinceCompletionRewardsInfo(const std::string& provinceId);
    void ShowLightweightNotification(const std::string& key);
    void ShowProhibitedElementInfo(engine::Transform& target);

    bool HasHeroBoss(const LevelId& levelId);
    bool HasBigBoss(const LevelId& levelId);
    bool HasEliteEnemies(const LevelId& levelId);
    std::shared_ptr<engine::Sprite> GetSpecialStageIcon(const LevelId& levelId);  // none without a property

    // Whether the first comes before the second: gems, then items, then all else.
    static bool OrderProvinceCompletionRewardItems(const EntityIdWithAmount& a, const EntityIdWithAmount& b);

private:
    bool ShouldSwitchToWorldAfterBattle(const BattleResult* result);
    void ReturnFromBattle();
    void ShowDefeatHint();
    void OpenOutpost(const LevelId& levelId);
    void TellOnceThen(SimpleTutorialType tutorial, const StoryStep& step, const LevelId& levelId,
                      std::function<void()> open);

    // map_tutorials.cpp
    void StartSeason2TutorialIfNeeded();
    bool StartTutorialIfNeeded(const LevelId& levelId);  // at a tap on it
    bool GuideToLevel(std::string_view stepId);
    bool GuideToRoster(std::string_view stepId);
    void GuideToSeason2();
    bool StartHardModeTutorialsIfNeeded();
    void StartAssassinBadgeTutorialIfNeeded();

    engine::Handle<MapViewController> _view;
    bool _resetToCurrentProvince = true;
    std::shared_ptr<const BattleResult> _battleResult;  // of the battle that the player comes from, or none
    bool _fledFromBattle = false;
    Subscription _ratingPrompt;

    COMPONENT(MapActivity, Activity)
};

void RegisterMapTypes();

}  // namespace morvik

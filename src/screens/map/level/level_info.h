/*
 * Declares the screen shown between the map and the choice of a team, split into an activity that
 * answers questions about the level and a view that displays the answers. The two refer to each
 * other: the activity creates and fills the view, and the view calls back for rules, info boxes
 * and the way onward. The view can be filled repeatedly, and Clean removes the enemies between
 * visits.
 */
#pragma once

#include <string>
#include <vector>

#include "rules/map/level_id.h"
#include "screens/battle/background/battle_background_controller.h"
#include "ui/stack/activity.h"

namespace morvik {

namespace engine {
class Template;
}
class ActivityLayout;
class CustomButton;
class GenericButton;
class ItemCountUi;
class LevelConfiguration;
// Named ahead because the view below holds a handle to it, while the activity in turn holds the
// view.
class LevelInfoActivity;
class LogicConfiguration;
class ProvinceConfiguration;
class SimpleButton;
class StyledText;

// Displays what Prepare is given and keeps neither the province nor the level, so changed rules
// need a new Prepare.
class LevelInfoViewController : public ZorBehaviour {
public:
    static constexpr float MaximumAllowedWidth = 940;  // of the row of enemies
    static constexpr float ForegroundOffset = 50;

    void Prepare(LevelInfoActivity& activity, const ProvinceConfiguration& province, const LevelConfiguration& level);
    engine::Transform& ContinueButton() const;
    engine::Transform& LevelPropertyInfoButton() const;
    // Figures still loading find their place gone and are dropped. Texts, loot and background stay
    // until the next Prepare replaces them.
    void Clean() {
        _enemiesParent->DestroyChildren();
        _street->DestroyChildren();
    }

private:
    void ShowTexts(const LevelId& levelId);
    void ShowRules(const ProvinceConfiguration& province, const LevelConfiguration& level);
    void ShowLoot(const ProvinceConfiguration& province);
    void ShowBackground(const std::string& battlegroundId);

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<GenericButton> _continueButton;
    engine::Handle<engine::Image> _previewPicture, _sky, _ground, _levelPropertyIcon;
    engine::Handle<StyledText> _levelText, _bossIndicator, _locationText, _provinceText, _levelPropertyText;
    engine::Handle<CustomButton> _levelPropertyInfoButton, _hardModeTitle;
    engine::Handle<engine::Object> _fog, _levelPropertyContainer, _enemiesParent, _street, _prohibitedElementContainer,
        _loot;
    engine::Handle<SimpleButton> _prohibitedElementButton;
    std::shared_ptr<engine::Template> _enemyPortraitTemplate;
    // Their number is the limit for the loot shown; spare slots are hidden.
    std::vector<engine::Handle<ItemCountUi>> _items;

    engine::Handle<LevelInfoActivity> _activity;
    std::string _battlegroundId;  // art that comes for another one is dropped
    // Cleaned before each new background and again before its art is set up.
    BattleBackgroundTemplateController _backgroundController;

    COMPONENT(LevelInfoViewController, ZorBehaviour)
};

// Between a level's pin and the choice of a team: where it is, who waits there and what may be found.
class LevelInfoActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "LevelInfo"; }
    bool IsFullScreen() const override { return true; }

    // Has to come before Enter, which fills the view created here.
    void Prepare(const LevelId& levelId);
    void Enter() override;
    void Leave() override;
    void TakeNewRules() override;
    void Continue();
    void CheckTutorials() override;

    // Looked up on each call, so the reference should not be kept across a change of rules.
    const LogicConfiguration& Config();
    bool IsHardModeUnlocked();
    morvik::LevelDifficultyMode LevelDifficultyMode();  // the player's, if this level can be played in it
    bool IsLevelPropertyShown();
    bool IsBossChallenge();
    bool IsFoughtForNothing();  // the onboarding has a battle of its own in this place
    void ShowLevelDifficultyInfo(engine::Transform& target);
    void ShowLevelPropertyInfo(engine::Transform& target, int32_t propertyIndex);

private:
    // The level in the difficulty that LevelDifficultyMode allows, not simply the one of _levelId.
    const LevelConfiguration& Level();
    void Fill();

    engine::Handle<LevelInfoViewController> _view;
    // As handed over by the opener; its difficulty is replaced whenever the level is looked up.
    LevelId _levelId;

    COMPONENT(LevelInfoActivity, Activity)
};

}  // namespace morvik

#pragma once

#include <functional>
#include <memory>

#include "client/runtime/task.h"
#include "engine/motion/curve.h"
#include "rules/common/entity.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Image;
}
class CustomButton;
class FreetypeText;
class LevelUpEvent;
class StyledText;
class XpLevelConfiguration;

// The player's new level, and what it has changed and given.
class LevelUpViewController : public engine::Component {
public:
    // One cap, before and after; shown only when the level changes it.
    struct Row {
        engine::Handle<CustomButton> Box;
        engine::Handle<StyledText> Previous;
        engine::Handle<FreetypeText> Next;
        FIELD_STRUCT(Row)
    };

    void Prepare(ActivityManager& manager, const LevelUpEvent& levelUpData, bool inAlliance,
                 std::function<void()> onContinue);
    CustomButton& ContinueButton() const { return *_continueButton; }

private:
    void ShowRow(const Row& row, int32_t growth, int32_t now, const char* titleKey, const char* messageKey,
                 float& delay);
    std::string ConfigureTokens(const XpLevelConfiguration& newConfig);
    void AddGift(const EntityIdWithAmount& gift);
    void Explain(CustomButton& button, std::string titleKey, std::string messageKey);
    Routine AnimateLevelUpUpgrade(engine::Handle<FreetypeText> text, float delay);

    engine::Handle<CustomButton> _continueButton, _gemsTooltip, _tokensTooltip;
    engine::Handle<StyledText> _newLevelText, _levelNumber, _energyText, _gemsAmount, _tokensAmount;
    engine::Handle<engine::Object> _pvpEnergyFlag, _allianceEnergyFlag, _gifts;
    Row _pveEnergy, _heroCap, _weaponCap, _teamCost;
    engine::Handle<engine::Image> _tokensImage;
    engine::Curve _incrementScaleUpCurve;
    std::string _levelUpSound;

    engine::Handle<ActivityManager> _manager;
    const TaskTag _animationTag{"LevelUpAnimation"};

    COMPONENT(LevelUpViewController, engine::Component)
};

// Whoever opens it closes it, or opens the next screen, when it has finished.
class LevelUpActivity : public Activity {
public:
    std::function<bool()> AllianceJoined;  // set by who knows the alliance

    std::string Name() const override { return "LevelUp"; }
    bool IsFullScreen() const override { return true; }
    void Prepare(const LevelUpEvent& levelUpEvent, std::function<void()> onLevelUpFinished);
    bool HandleBackAction() override;
    void Continue();

private:
    engine::Handle<LevelUpViewController> _view;
    std::function<void()> _onLevelUpFinished;

    COMPONENT(LevelUpActivity, Activity)
};

class LevelHundredViewController : public engine::Component {
public:
    void Prepare(ActivityManager& manager, std::function<void()> onContinue);

private:
    engine::Handle<CustomButton> _continueButton;
    engine::Handle<StyledText> _lvlText, _level;
    std::vector<engine::Handle<engine::Image>> _avatarRewards;  // each in a frame, its parent

    COMPONENT(LevelHundredViewController, engine::Component)
};

// Follows the level-up at every hundredth level that has rewards of its own.
class LevelHundredActivity : public Activity {
public:
    std::string Name() const override { return "LevelHundred"; }
    bool IsFullScreen() const override { return false; }
    void Prepare(std::function<void()> onLevelUpFinished);
    bool HandleBackAction() override;
    void Continue();

private:
    engine::Handle<LevelHundredViewController> _view;
    std::function<void()> _onLevelUpFinished;

    COMPONENT(LevelHundredActivity, Activity)
};

}  // namespace morvik

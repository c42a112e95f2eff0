#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class CompositeCost;
class GameProgress;
enum class OperationResult : int32_t;

// A special as it is and as it will be, with the price of the step.
class SpecialSkillLearnViewController : public CompositeView {
public:
    void Prepare(Activity& activity, std::string ownedHeroId, OptionalCostumeId costumeId);
    void RefreshStatsAndButtons();

protected:
    engine::Object& PartsRoot() override { return *_contents; }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    ActivityManager& Manager() const { return _activity->Manager(); }
    const GameProgress& Progress() const;
    const HeroDefinition& Hero() const;
    const HeroConfiguration& HeroConfig() const;
    const CompositeCost* NextCost() const;  // none at the very highest level
    int32_t MaxLevelOfAscension() const;

    void ShowHero();
    void RefreshStats();
    void SetCost(const CompositeCost& cost);
    void SetupLevelUpButton();
    void OnLearnClicked();
    void PlayLevelUpEffect();

    engine::Handle<engine::Object> _contents;
    std::shared_ptr<engine::Template> _itemCostTemplate, _specialLevelUpAnimation;
    std::string _specialLevelUpSound;

    engine::Handle<Activity> _activity;
    std::string _ownedHeroId, _shownHeroId;
    OptionalCostumeId _costumeId;
    Subscription _progressSet;

    COMPONENT(SpecialSkillLearnViewController, CompositeView)
};

// Raises a hero's special by one level a tap, for iron and items.
class SpecialSkillLearnActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "SpecialSkillLearn"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);
    void CheckTutorials() override;

private:
    engine::Handle<SpecialSkillLearnViewController> _view;

    COMPONENT(SpecialSkillLearnActivity, Activity)
};

}  // namespace morvik

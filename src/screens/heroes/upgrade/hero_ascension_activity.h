/*
 * Declares the screen that quotes the next ascension and the view that draws it. The two hold
 * handles to each other: the view is given its activity in Prepare, while the activity answers for
 * the recipe, the check and the level needed. The activity's own Prepare takes the ids that say
 * which owned hero, or which of its costumes, is meant.
 */
#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "screens/heroes/upgrade/owned_hero_activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class ActivityLayout;
class CompositeCost;
class HeroAscensionRecipe;
class HeroAscensionViewController;
class UpgradeShowcase;
// The fixed underlying type makes this a complete type, so Check() can return it by value without
// its enumerators being included here.
enum class OperationResult : int32_t;
namespace engine {
class Template;
}

// The next ascension of a hero or a costume, and its price. The results screen takes its place and applies it.
class HeroAscensionActivity : public OwnedHeroActivity {
public:
    std::string Name() const override { return "HeroAscension"; }

    void Prepare(std::string ownedHeroId, OptionalCostumeId costumeId);
    void Enter() override;
    void Resume() override;

    const HeroAscensionRecipe& Recipe() const;
    OperationResult Check() const;
    int32_t LevelToAscend() const;
    // The level needed is itself enough: if 50 is asked for, level 50 passes and 49 does not.
    bool HasLevelRequired() const { return Hero().Level >= LevelToAscend(); }
    TextKey LevelLimitText() const;

    void AscendHero();
    void GoToLevelUp();
    void ShowCannotAscendHeroNotification();

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    engine::Handle<HeroAscensionViewController> _view;

    COMPONENT(HeroAscensionActivity, OwnedHeroActivity)
};

class HeroAscensionViewController : public CompositeView {
public:
    void Prepare(HeroAscensionActivity& activity);
    engine::Transform& AscendButtonRect() { return Part("Ascend").Transform(); }

protected:
    engine::Object& PartsRoot() override { return *_contents; }

private:
    void ShowPreview();
    void ShowItemCosts(const CompositeCost& cost);
    void ShowAscendButton(int32_t foodPrice);
    void ShowCostumeBonuses();

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::Object> _contents;
    engine::Handle<UpgradeShowcase> _showcase;
    std::shared_ptr<engine::Template> _itemCostTemplate;
    engine::Handle<HeroAscensionActivity> _activity;

    COMPONENT(HeroAscensionViewController, CompositeView)
};

}  // namespace morvik

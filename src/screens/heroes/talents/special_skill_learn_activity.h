#pragma once

#include "screens/heroes/upgrade/owned_hero_activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class CompositeCost;
enum class OperationResult : int32_t;

// A special as it is and as it will be, with the price of the step.
class SpecialSkillLearnViewController : public CompositeView {
public:
    void Prepare(OwnedHeroActivity& activity);
    void RefreshStatsAndButtons();

protected:
    engine::Object& PartsRoot() override { return *_contents; }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    ActivityManager& Manager() const { return _activity->Manager(); }
    const GameProgress& Progress() const { return _activity->Progress(); }
    const HeroDefinition& Hero() const { return _activity->Hero(); }
    const HeroConfiguration& HeroConfig() const { return _activity->HeroConfig(); }
    OperationResult Check() const;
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

    engine::Handle<OwnedHeroActivity> _activity;
    std::string _shownHeroId;
    Subscription _renewed;

    COMPONENT(SpecialSkillLearnViewController, CompositeView)
};

// Raises a hero's special by one level a tap, for iron and items.
class SpecialSkillLearnActivity : public OwnedHeroActivity {
public:
    std::string Name() const override { return "SpecialSkillLearn"; }

    void Prepare(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    engine::Handle<SpecialSkillLearnViewController> _view;

    COMPONENT(SpecialSkillLearnActivity, OwnedHeroActivity)
};

}  // namespace morvik

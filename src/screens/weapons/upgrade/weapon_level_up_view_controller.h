#pragma once

#include <map>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity_layout.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class CompositeCost;
class GenericButton;
class ItemCost;
class UpgradeShowcase;
class WeaponLevelUpActivity;

// The weapon as it is and as it will be, and the price of its next level.
class WeaponLevelUpViewController : public CompositeView {
public:
    void Prepare(WeaponLevelUpActivity& activity);
    void Refresh();
    // Of a level that has just been paid. The button rests until the parts have arrived.
    void ShowLevelUp(const CompositeCost& cost);

    GenericButton& LevelUpButton();
    ActivityLayout& Layout() const { return *_activityLayout; }

protected:
    engine::Object& PartsRoot() override { return *_contents; }
    void OnEnabled() override;

private:
    void ShowItemCosts(const CompositeCost& cost);
    void StartWeaponLevelUpAnimation();
    Routine FadeSmoke();

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::Object> _contents, _animationParent;
    engine::Handle<engine::Image> _smoke;
    engine::Handle<UpgradeShowcase> _showcase;
    TemplateRef _itemCostTemplate, _burstTemplate;
    std::string _startSound, _endSound;

    engine::Handle<WeaponLevelUpActivity> _activity;
    std::map<std::string, engine::Handle<ItemCost>> _itemCosts;
    engine::RoutineHandle _smokeFade;

    COMPONENT(WeaponLevelUpViewController, CompositeView)
};

// The weapon's flash, with its two bursts of sparks.
class WeaponLevelUpAnimation : public engine::Component {
public:
    float Play(SpriteRef weapon);  // answers its seconds

private:
    engine::Handle<engine::Image> _image;

    COMPONENT(WeaponLevelUpAnimation, engine::Component)
};

}  // namespace morvik

/*
 * Declares the watchtower screen, its view and the bar for one resource. The activity reads the
 * tower's state and passes it to the view's two bars, while the raid log goes through ShowRaids
 * into a pooled list that the view updates on each frame.
 */
#pragma once

#include "rules/state/resource_type.h"
#include "screens/pvp/parts/raid_result_item.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/presentation/resources/resource_bar.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace engine {
class Image;
class Slider;
}  // namespace engine
class ActivityLayout;
class GenericButton;
class RaidResult;
class ResourceCount;
class StyledText;
class WatchtowerState;

// What waits in the tower of one resource, and how fast it grows.
class WatchtowerResourceBar : public engine::Component {
public:
    // The member hides the type of the same name inside the class, hence the qualified names. The
    // default is Food, so the bar used for iron has to be set to Iron, or it would show the food
    // stock.
    morvik::ResourceType ResourceType = morvik::ResourceType::Food;
    engine::Handle<engine::Object> AnimationTarget;

    void UpdateResource(const WatchtowerState& tower);

private:
    ResourceBarDisplayType _displayType = ResourceBarDisplayType::ValueMaxAndFill;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<StyledText> _label;
    engine::Handle<ResourceCount> _hourly;

    COMPONENT(WatchtowerResourceBar, engine::Component)
};

class WatchtowerViewController : public engine::Component {
public:
    engine::Handle<ActivityLayout> Layout;
    engine::Handle<engine::Image> Picture;
    engine::Handle<StyledText> LevelText, OutpostsAmount, ProductionIncrease, CollectTime;
    engine::Handle<GenericButton> CollectButton;
    engine::Handle<WatchtowerResourceBar> FoodBar, IronBar;

    // Relies on the order its parameter names: the rows are made from the back of the vector.
    void ShowRaids(const std::vector<std::shared_ptr<const RaidResult>>& oldestFirst,
                   const std::function<void(const std::string& playerId)>& onClick);
    void OnFrame() override;

private:
    engine::Handle<engine::ScrollView> _raidLogScroll;
    engine::Handle<engine::Object> _noRaidLog;
    TemplateRef _rowTemplate;
    // Null until ShowRaids has run, and replaced as a whole by each further call.
    std::shared_ptr<RaidResultList> _pooledScroll;

    COMPONENT(WatchtowerViewController, engine::Component)
};

// The tower's stock, what the outposts add to it, and the log of raids.
class WatchtowerActivity : public Activity {
public:
    std::string Name() const override { return "Watchtower"; }
    bool IsFullScreen() const override { return true; }
    void Enter() override;
    void Leave() override;

private:
    // Asserts that the base has a watchtower.
    const WatchtowerState& Tower();
    void UpdateStock();
    void CollectResources();

    engine::Handle<WatchtowerViewController> _view;
    // Held from Enter to Leave.
    Subscription _tick;

    COMPONENT(WatchtowerActivity, Activity)
};

}  // namespace morvik

/*
 * Declares the list item that draws a single recipe on a crafting screen. The scroll list hands it
 * a RecipeItemConfig and takes it back through ReturnedToPool; in between it reads the recipe's
 * state from the screen named in the config and reports taps to it.
 */
#pragma once

#include <memory>
#include <string>

#include "screens/crafting/crafting_activity.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace engine {
class Image;
class Slider;
}  // namespace engine
class CountIndicator;
class StyledText;

// What binds a view to its recipe: the id, and the screen that answers for its state, looks and
// timer.
struct RecipeItemConfig {
    std::string RecipeId;
    engine::Handle<CraftingActivity> Screen;
};

// One recipe of forge, training camp or weaponsmith: "templates/crafting/recipe".
class RecipeItemView : public engine::Component, public IScrollListItem<RecipeItemConfig> {
public:
    // The height does not depend on the recipe, so long texts have to fit the template.
    int32_t Height(const RecipeItemConfig&) override { return 340; }
    int32_t Spacing() const override { return 35; }
    void SetConfiguration(const RecipeItemConfig& config) override;
    void ReturnedToPool() override;

    // Call it when the recipe's state may have changed, and only while the view is bound to a
    // screen.
    void UpdateItemState();
    GenericButton& MainButton() const { return *_mainButton; }

    void OnFrame() override;

private:
    // The two states with a running timer; they decide whether the bar, the countdown and the
    // per-frame update are on.
    bool IsWorking() const { return _state == TrainingItemState::Researching || _state == TrainingItemState::Training; }
    void ShowColors(const RecipeLooks& looks);
    TextKey Description(const RecipeLooks& looks) const;
    void UpdateMainButton();
    void UpdateTimer();

    engine::Handle<engine::Image> _previewImage, _border;
    engine::Handle<StyledText> _itemName, _itemCount, _description, _levelRequirement, _timer;
    engine::Handle<engine::Slider> _progress;
    engine::Handle<CountIndicator> _maxCraftCount;
    engine::Handle<GenericButton> _mainButton, _minusButton, _plusButton;
    engine::Handle<engine::Object> _lockedObjects, _unlockedObjects, _craftingObjects, _glow, _dimmer, _goldBorder;

    RecipeItemConfig _config;  // without a screen in the pool
    TrainingItemState _state = TrainingItemState::Locked;
    std::shared_ptr<GameTimer> _buttonsTimer;  // a copy: the state may be replaced under the button
    // Starts at a value that no running countdown shows, so the first update sets the text.
    int64_t _lastTimerSecondsLeft = -1;

    COMPONENT(RecipeItemView, engine::Component)
};

}  // namespace morvik

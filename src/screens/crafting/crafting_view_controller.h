#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/runtime/zor_behaviour.h"
#include "screens/crafting/recipe_item_view.h"

namespace morvik {

class ActivityLayout;
class CustomButton;

// The layout of forge, training camp and weaponsmith: the building between the arrows to its neighbours, its recipes,
// and a button below them while something waits. "templates/crafting/view"
class CraftingViewController : public ZorBehaviour {
public:
    // After a switch of buildings the list comes a moment later, so that the change is seen.
    void Prepare(CraftingActivity& screen, bool switching);
    bool Prepared() const { return _prepared; }

    void UpdateItemStates();
    GenericButton* GetMainButton(const std::string& recipeId) const;  // none while its row is out of sight
    void ShowCollectButton(const TextKey& textKey, std::function<void()> onClick);
    void HideCollectButton();

    void OnFrame() override;

protected:
    void OnEnabled() override { _scrollDue = true; }
    void SetScreenSizeDependantElements() override;

private:
    void ShowBuilding();
    void ShowList(bool shown);
    void BuildList();
    void ScrollToActiveRecipe();
    void LeaveRoomBelowList(float height);

    engine::Handle<ActivityLayout> _layout;
    engine::Handle<engine::Image> _picture;
    engine::Handle<StyledText> _level;
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::Object> _collectArea, _switchButtons, _switchingText;
    engine::Handle<GenericButton> _collectButton;
    engine::Handle<CustomButton> _next, _previous;
    TemplateRef _itemTemplate;

    engine::Handle<CraftingActivity> _screen;
    std::unique_ptr<PooledScroll<RecipeItemConfig, RecipeItemView>> _list;
    bool _prepared = false;
    bool _scrollDue = false;
    float _switchSecondsLeft = 0;

    COMPONENT(CraftingViewController, ZorBehaviour)
};

}  // namespace morvik

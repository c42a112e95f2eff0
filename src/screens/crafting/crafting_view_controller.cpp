/*
 * Draws the building and a pooled list of its recipes, and hands taps on the arrows and the close
 * button back to the CraftingActivity. Prepare comes first, since it sets the screen that the
 * other methods ask. The list is built at once, or by OnFrame after a short wait when buildings
 * are switched. Until then _prepared is false and guards _list, which may be null or still hold
 * the rows of the building before.
 */
#include "screens/crafting/crafting_view_controller.h"

#include <algorithm>

#include "client/runtime/device_info.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/model/base/production/production_state.h"
#include "screens/base/base_activity.h"
#include "screens/base/base_client_configuration.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(CraftingViewController) = {FIELD(_layout),        FIELD(_picture),       FIELD(_level),
                                            FIELD(_scroll),        FIELD(_collectArea),   FIELD(_switchButtons),
                                            FIELD(_switchingText), FIELD(_collectButton), FIELD(_next),
                                            FIELD(_previous),      FIELD(_itemTemplate)};

namespace {

constexpr float BuildingSwitchSeconds = 0.3f;
constexpr float CollectAreaHeight = 180;

// Used both to raise the collect area and to shorten the list, so the two stay in step.
float BottomBarHeight() { return DeviceInfo::HasAppleBottomBar() ? 40 : 0; }

}  // namespace

void CraftingViewController::Prepare(CraftingActivity& screen, bool switching) {
    _screen = screen;
    // Cleared before anything else is drawn, so that refreshes leave the old list alone until
    // BuildList replaces it.
    _prepared = false;
    _switchSecondsLeft = BuildingSwitchSeconds;
    _layout->SetCloseButtonAction([this] { _screen->Close(); });
    _next->OnClick = [this] { _screen->SwitchBuilding(1); };
    _previous->OnClick = [this] { _screen->SwitchBuilding(-1); };
    ShowBuilding();
    // The button may still be there from the last visit. The activity shows it again when
    // something waits and the list is built.
    HideCollectButton();
    switching ? ShowList(false) : BuildList();
}

void CraftingViewController::OnFrame() {
    if (!_prepared) {
        // With frames of 0.125 s, 0.3 goes to 0.175, 0.05 and then below zero, so the third frame
        // builds the list and goes on to update it.
        _switchSecondsLeft -= Clock::Current().DeltaTime();
        if (_switchSecondsLeft > 0) return;
        BuildList();
    }
    _list->Update();
    // Due once after the view is enabled. The return above leaves the flag set during the wait, so
    // the scroll still happens when the list comes.
    if (std::exchange(_scrollDue, false)) ScrollToActiveRecipe();
}

void CraftingViewController::ShowBuilding() {
    const ProductionState& building = _screen->Building();
    const BaseClientConfiguration& looks = _screen->Manager().Screen<BaseActivity>().Looks();
    _picture->SetSprite(looks.BuildingsClientData.at(building.TypeOfBuilding()).GetSpriteForLevel(building.Level));
    _level->SetKey("base.building.level", building.Level);
    // Whether there is a neighbour does not depend on the direction, so one question settles both
    // arrows.
    _switchButtons->SetActive(!_screen->NeighbourSlot(1).empty());
}

// ---- the list ----

void CraftingViewController::ShowList(bool shown) {
    _scroll->Owner().SetActive(shown);
    _switchingText->SetActive(!shown);
}

void CraftingViewController::BuildList() {
    ShowList(true);
    std::vector<std::pair<std::string, RecipeItemConfig>> rows;
    for (const std::string& id : _screen->ListedRecipes()) rows.push_back({id, {id, _screen}});
    _list = std::make_unique<PooledScroll<RecipeItemConfig, RecipeItemView>>(rows, _itemTemplate->Root(), *_scroll,
                                                                             *_scroll->Content);
    // A scroll still in motion would carry on in the new list, so it is stopped and the content
    // put back to its start.
    _scroll->StopMovement();
    _scroll->Content->Transform().SetAnchoredPosition({});
    // Set last, because the other methods take it as the sign that _list can be used.
    _prepared = true;
}

void CraftingViewController::ScrollToActiveRecipe() {
    const auto& rows = _list->Items();
    const auto active = std::ranges::find(rows, _screen->ActiveRecipeId(), &ScrollListEntry::Name);
    // While the building is idle the active id is empty and matches no row, so the list stays
    // where it is.
    if (active != rows.end()) _list->ScrollToIndex(static_cast<int32_t>(active - rows.begin()));
}

void CraftingViewController::UpdateItemStates() {
    if (!_prepared) return;
    // Compared without regard to order: the same recipes in another order keep the list, while one
    // more or one fewer builds it anew and starts it from the top.
    if (!std::ranges::is_permutation(_list->Items(), _screen->ListedRecipes(), {}, &ScrollListEntry::Name))
        return BuildList();  // new rules have others
    for (const auto& row : _list->Items()) {
        // A row is asked for its component only while it is visible.
        if (row.IsVisible()) row.Component()->UpdateItemState();
    }
}

GenericButton* CraftingViewController::GetMainButton(const std::string& recipeId) const {
    if (!_prepared) return nullptr;
    const auto row = std::ranges::find(_list->Items(), recipeId, &ScrollListEntry::Name);
    return row != _list->Items().end() && row->IsVisible() ? &row->Component()->MainButton() : nullptr;
}

// ---- collecting ----

void CraftingViewController::SetScreenSizeDependantElements() {
    ZorBehaviour::SetScreenSizeDependantElements();
    _collectArea->Transform().SetAnchoredPosition({0, BottomBarHeight()});
}

// A further call replaces the handler and the text, so refreshing the amount needs no hiding in
// between.
void CraftingViewController::ShowCollectButton(const TextKey& textKey, std::function<void()> onClick) {
    _collectArea->SetActive(true);
    _collectButton->OnClick = std::move(onClick);
    _collectButton->SetContents({textKey});
    // With the bottom bar this makes 180 + 40 = 220, without it 180.
    LeaveRoomBelowList(CollectAreaHeight + BottomBarHeight());
}

void CraftingViewController::HideCollectButton() {
    _collectArea->SetActive(false);
    LeaveRoomBelowList(0);
}

// Shrinking around the middle takes half from either end, and moving up by half gives the top its
// place back: for 220 the list moves up by 110 and just its lower edge rises. Zero restores the
// full height.
void CraftingViewController::LeaveRoomBelowList(float height) {
    _scroll->Transform().SetSizeDelta({-80, -height});
    _scroll->Transform().SetAnchoredPosition({0, height / 2});
}

}  // namespace morvik

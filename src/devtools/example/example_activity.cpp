/*
 * Lists the player's battle items on a screen of its own. The activity gathers ids and amounts
 * from the inventory, the view hands them to a pooled scroll, and each row looks up picture and
 * name by the id. Changes in the game progress run the same path again while the screen is open.
 */
#include "devtools/example/example_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "devtools/example/openers.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/common/entity.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(ExampleActivity) = {};
COMPONENT_FIELDS(ExampleView) = {FIELD(_list), FIELD(_row)};  // its template says which
COMPONENT_FIELDS(ExampleRow) = {INJECT(_activityManager)};

void RegisterExampleTypes() {
    engine::ComponentType::Register<ExampleView>();
    engine::ComponentType::Register<ExampleRow>();
    ScreenTable::AddScreen<ExampleActivity>();
    Tour::AddScreen("example", [](Tour&, Tour::Words) { StartExampleActivity(ScreensOfTour()); });
}

void StartExampleActivity(ActivityManager& screens) { screens.PushActivity(screens.Screen<ExampleActivity>()); }

void ExampleActivity::Enter() {
    InstantiateView(_view);
    _view->Part<ActivityLayout>("Layout").SetCloseButtonAction([this] { Close(); });
    // Must come before the view's first frame: the view's OnFrame() uses the list without a check,
    // and only Show() creates it.
    ShowItems();
    Activity::Enter();
    GameProgressManager& game = Manager().ProgressManager();
    // Both events lead to a complete rebuild of the item list, so neither handler needs to know
    // what has changed.
    _subscriptions = {game.OnItemCountChanged.Subscribe([this](const auto&...) { ShowItems(); }),
                      game.OnRenewed.Subscribe([this] { ShowItems(); })};
}

void ExampleActivity::Leave() {
    Activity::Leave();
    // The handlers capture this activity, so they are not kept beyond its time on screen.
    _subscriptions.clear();
}

void ExampleActivity::ShowItems() {
    std::vector<ExampleItem> items;
    for (const auto& item : Manager().ProgressManager().CurrentProgress().Inventory->GetItems(ItemType::Battle))
        items.push_back({item->Id, item->Amount});
    _view->Show(items);
}

// The item id serves as the key of each row. The first call builds the scroll from the row
// template; later ones only pass new data to the existing scroll.
void ExampleView::Show(const std::vector<ExampleItem>& items) {
    std::vector<std::pair<std::string, ExampleItem>> rows;  // with the names of their objects
    for (const ExampleItem& item : items) rows.emplace_back(item.Id, item);
    if (_rows) return _rows->UpdateConfigurations(rows);
    _rows = std::make_unique<PooledScroll<ExampleItem, ExampleRow>>(rows, _row->Root(), *_list, *_list->Content);
}

// Rows are pooled, so one row may show several items in turn. Whatever depends on the item, the
// tap action included, has to be set anew here.
void ExampleRow::SetConfiguration(const ExampleItem& item) {
    // Fills _activityManager, which the next line already needs.
    EnsureInjection();
    Picture("Picture").SetSprite(_activityManager->Configurations().ItemsConfiguration().GetImage(item.Id));
    Label("Name").SetKey(Language::GetItemNameKey(item.Id));
    Label("Amount").SetKey("common.amount.highlighted", item.Amount);
    // The id is copied because the tap comes later, when the reference to the item may no longer
    // be valid.
    OnTap("Info", [this, id = item.Id] {
        ShowEntityTooltip(*_activityManager, EntityType::Item, id, 1, false, Part("Info").Transform(), false);
    });
}

}  // namespace morvik

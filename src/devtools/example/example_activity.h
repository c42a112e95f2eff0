#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

// A small screen with a list, to begin a new one from: it has what every screen needs, and nothing else. It shows the
// battle items that the player holds, and a tap explains one. Only the tour `example` opens it.

namespace morvik {

struct ExampleItem {
    std::string Id;
    int32_t Amount = 0;
};

// A row: "templates/devtools/example_row".
class ExampleRow : public CompositeView, public IScrollListItem<ExampleItem> {
public:
    int32_t Height(const ExampleItem&) override { return 150; }
    int32_t Spacing() const override { return 24; }
    void SetConfiguration(const ExampleItem& item) override;

private:
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(ExampleRow, CompositeView)
};

// What is seen: "Prefabs/Activities/ExampleView".
class ExampleView : public CompositeView {
public:
    void Show(const std::vector<ExampleItem>& items);
    void OnFrame() override { _rows->Update(); }

private:
    engine::Handle<engine::ScrollView> _list;
    TemplateRef _row;
    std::unique_ptr<PooledScroll<ExampleItem, ExampleRow>> _rows;

    COMPONENT(ExampleView, CompositeView)
};

// What happens.
class ExampleActivity : public Activity {
public:
    std::string Name() const override { return "Example"; }
    bool IsFullScreen() const override { return true; }
    void Enter() override;
    void Leave() override;

private:
    void ShowItems();

    engine::Handle<ExampleView> _view;
    std::vector<Subscription> _subscriptions;  // to what changes the list while it is open

    COMPONENT(ExampleActivity, Activity)
};

void RegisterExampleTypes();

}  // namespace morvik

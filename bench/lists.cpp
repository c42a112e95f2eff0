/*
 * Times how a PooledScroll behaves while it is scrolled, once with a very long list and once with
 * a short one, so that the ratio shows how far the cost grows with the number of rows. BareRow
 * supplies little more than heights and spacing. ScrolledList builds the view once, and each
 * Scroll ends where it began, so repeated calls do the same work.
 */
#include "app/registered_types.h"
#include "bench/figures.h"
#include "bench/shared_world.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"

// A list is scrolled down by 2,400 units and back. Its rows draw nothing: what is timed is the list's own work, of
// which real rows would hide most.

namespace morvik {
namespace {

class BareRow : public engine::Component, public IScrollListItem<int32_t> {
public:
    int32_t Spacing() const override { return 12; }
    // Mixed heights mean that a row's place is no plain multiple of its index: the first three
    // rows are 170, 120 and 120.
    int32_t Height(const int32_t& number) override { return number % 3 == 0 ? 170 : 120; }
    void SetConfiguration(const int32_t&) override {}

    COMPONENT(BareRow, engine::Component)
};
COMPONENT_FIELDS(BareRow) = {};

class ScrolledList {
public:
    explicit ScrolledList(int32_t count) {
        engine::Object& row = engine::Object::Create("Row");
        row.Add<BareRow>();
        auto& scroll = engine::Object::Create("List").Add<engine::ScrollView>();
        scroll.Transform().SetSize({984, 1500});
        scroll.Content = _content = engine::Object::Create("Content", &scroll.Owner());
        _content->Transform().SetPivot({0.5f, 1});

        List::Configurations rows;
        for (int32_t i = 0; i < count; i++) rows.emplace_back("Row" + std::to_string(i), i);
        _list = std::make_unique<List>(rows, row, scroll, *_content);
        // Starting in the middle leaves room to scroll. The heights of 100 rows add up to 13,700,
        // so about 6,850 lie below the start, enough for 2,400 units and the view of 1,500.
        _list->ScrollToIndex(count / 2);
    }

    float Scroll() {
        engine::Transform& content = _content->Transform();
        for (int32_t frame = 0; frame < 120; frame++) {
            // Sixty steps of 40 go one way and sixty go back. The list is updated after each step,
            // so it sees small moves and not one jump.
            content.SetAnchoredPosition(content.AnchoredPosition() + Vector2{0, frame < 60 ? 40.0f : -40.0f});
            _list->Update();
        }
        return content.AnchoredPosition().y;
    }

private:
    using List = PooledScroll<int32_t, BareRow>;
    engine::Handle<engine::Object> _content;
    std::unique_ptr<List> _list;
};

template <int32_t Count>
float ScrollList() {
    // Types are registered and the shared world is fetched before any object is created. Each
    // Count has its own list, which is never deleted.
    static ScrolledList* const list = [] {
        RegisterAllTypes();
        bench::SharedWorld();
        return new ScrolledList(Count);
    }();
    return list->Scroll();
}

const bench::Figure ListFigures[] = {
    {"scroll a list of 10,000 rows : one of 100", 1.2, ScrollList<10000>, ScrollList<100>},
};

}  // namespace
}  // namespace morvik

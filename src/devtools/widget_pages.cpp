/*
 * Fills the gallery's pages with made-up values, so that lists, bars and entry widgets can be seen
 * at work. One component builds two pooled lists and a pooled grid at its start, all with the same
 * row type, and updates them every frame. Another makes a tile for each gradient, then runs an
 * endless routine that sets its menu, bars and countdown anew. Both find their widgets by path
 * below their own object, so the pages' templates and the paths here have to change together.
 */
#include "devtools/widget_pages.h"

#include "core/time/client_timer.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/animated_slider.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/bars/level_bars.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"
#include "ui/toolkit/widgets/entry/drop_down_menu.h"
#include "ui/toolkit/widgets/entry/text_arrow_selector.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {

namespace {

std::shared_ptr<engine::Sprite> SampleSprite(const char* name) { return engine::Assets::Load<engine::Sprite>(name); }

// The path must lead to an object that carries a T, since the answer is a reference and cannot say
// that there is none.
template <class T>
T& SamplePart(const engine::Component& page, std::string_view path) {
    return *page.Owner().Find(path)->Get<T>();
}

// Keeps only a pointer to the look, so the template that it belongs to must outlive the cell. With
// 168 units of size and 20 of spacing, cells repeat every 188 units.
struct SampleCell : IGridScrollListItemConfig {
    SampleCell(int32_t number, const engine::Object& look) : Number(number), Look(&look) {}

    int32_t Width() const override { return 168; }
    int32_t Height() const override { return 168; }
    int32_t HorizontalSpacing() const override { return 20; }
    int32_t VerticalSpacing() const override { return 20; }
    int32_t PaddingTop() const override { return 20; }
    int32_t PaddingBottom() const override { return 20; }
    const engine::Object& Template() const override { return *Look; }

    int32_t Number;
    const engine::Object* Look;
};

// A numbered squad, in a list or a grid.
class SampleRow : public engine::Component, public IScrollListItem<int32_t>, public IGridScrollListItem<SampleCell> {
public:
    int32_t MinSize() const override { return 170; }
    int32_t MaxSize() const override { return 260; }
    int32_t Spacing() const override { return 12; }
    float ScaleDuration() const override { return 0.15f; }
    // Heights differ on purpose of the number: rows 3, 6 and 9 are 170 high, those between them
    // 120, which puts unequal rows into one list.
    int32_t Height(const int32_t& number) override { return number % 3 == 0 ? 170 : 120; }

    // Grid cells look like list rows, as only the number is taken from the cell.
    void SetConfiguration(const SampleCell& cell) override { SetConfiguration(cell.Number); }
    // Sets both the icon and the text on each call, so nothing of a former number stays when the
    // same row gets another.
    void SetConfiguration(const int32_t& number) override {
        static constexpr const char* Icons[] = {"icon_tier_gold",    "icon_tier_silver", "icon_tier_bronze",
                                                "icon_tier_diamond", "icon_tier_master", "icon_tier_platinum"};
        // The icons repeat every six numbers: 1 gives silver, 6 gives gold, 7 silver again.
        SamplePart<engine::Image>(*this, "Icon").SetSprite(SampleSprite(Icons[number % std::size(Icons)]));
        SamplePart<StyledText>(*this, "Text").SetKey("gallery.squad", std::to_string(number));
    }

    COMPONENT(SampleRow, engine::Component)
};
COMPONENT_FIELDS(SampleRow) = {};

class ListSamples : public engine::Component {
public:
    // The lists are plain objects and not components, so they have to be updated from here.
    // OnStart() must have made them before.
    void OnFrame() override {
        _rows->Update();
        _carousel->Update();
        _grid->Update();
    }

private:
    using List = PooledScroll<int32_t, SampleRow>;
    using Grid = PooledGridScroll<SampleCell, SampleRow>;

    void OnStart() override {
        _rows = MakeList("RowsWell/Rows/List", *_row, 1000);
        // The carousel shares its template with the grid below; only the first list uses the row
        // template.
        _carousel = MakeList("Carousel", *_cell, 12);
        // Starts away from the first item, so that there are items on both sides.
        _carousel->ScrollToIndex(3);

        Grid::Configurations cells;
        // Each cell points to the root of _cell, which this component holds for as long as the
        // grid exists.
        for (int32_t i = 1; i <= 200; i++) cells.emplace_back("Cell" + std::to_string(i), SampleCell(i, _cell->Root()));
        auto& scroll = SamplePart<engine::ScrollView>(*this, "GridWell/Grid");
        Grid::CreateOrUpdate(_grid, cells, scroll.Owner(), *scroll.Content);

        SamplePart<ZorInputField>(*this, "Name").OnSubmit = [this](const std::string& name) {
            SamplePart<StyledText>(*this, "Answer").SetText(name);
        };
        auto& selector = SamplePart<TextArrowSelector>(*this, "Selector");
        selector.SetIcon(SampleSprite("icon_trophies"));
        // The callback keeps a reference to the selector on the page, not to something local, so
        // it stays valid after OnStart(). Index 3 shows 600.
        selector.Configure(
            5, 0, [&selector](int32_t index) { selector.SetText(std::to_string(index * 200)); }, true);
    }

    // Pairs a distinct key with each number from 1 to count: the seventh entry is "Squad7" with 7.
    // The list scrolls the content of the view found at the path.
    std::unique_ptr<List> MakeList(std::string_view path, const engine::Template& look, int32_t count) {
        List::Configurations numbers;
        for (int32_t i = 1; i <= count; i++) numbers.emplace_back("Squad" + std::to_string(i), i);
        auto& scroll = SamplePart<engine::ScrollView>(*this, path);
        return std::make_unique<List>(numbers, look.Root(), scroll, *scroll.Content);
    }

    // Declared before the lists, and so destroyed after them: the look that rows and cells refer
    // to is still there while the lists go.
    std::shared_ptr<engine::Template> _row, _cell;
    std::unique_ptr<List> _rows, _carousel;
    std::unique_ptr<Grid> _grid;

    COMPONENT(ListSamples, engine::Component)
};
// Both templates have to be filled in before OnStart(), which uses them without asking.
COMPONENT_FIELDS(ListSamples) = {FIELD(_row), FIELD(_cell)};

// Counts its whole length as one unit, and is active just as long as it ticks.
struct SampleTimer : ClientTimer {
    using ClientTimer::ClientTimer;
    int64_t UnitDuration() const override { return FullDuration(); }
    bool Active() const override { return Ticking(); }
};

// Plays all bars anew every three seconds.
class BarSamples : public engine::Component {
public:
    void OnFrame() override { SamplePart<ProgressBar>(*this, "Bars/Building").UpdateProgress(&_timer); }

private:
    void OnStart() override {
        for (const std::string& id : GradientDefinitions::Ids()) {
            // One tile for each gradient, named by its id. All have the same sprite, so they
            // differ only by their material.
            auto& glow = engine::Object::Create(id, Owner().Find("Gradients")).Add<engine::Image>();
            glow.Transform().SetSize({104, 104});
            glow.SetSprite(SampleSprite("icon_tier_silver"));
            glow.SetMaterial(GradientDefinitions::GetTintedMaterial(id));
        }
        SamplePart<ProgressBar>(*this, "Bars/Building").Init(true, 1, 2);
        StartRoutine(Play());
    }

    // The three waits of the countdown make up the length of a round; it shows 3, 2 and 1, but
    // never 0. They are also the only place where the routine gives way, so without them the
    // endless loop would never let a frame pass. Unscaled seconds keep the pace when game time is
    // slowed or stopped.
    Routine Play() {
        for (;;) {
            ShowMenu();
            ChangeValues();
            for (int32_t left = 3; left > 0; left--) {
                SamplePart<CountdownTimer>(*this, "Bars/Countdown").UpdateCount(left);
                co_yield WaitForUnscaledSeconds(1);
            }
        }
    }

    void ShowMenu() {
        auto& menu = SamplePart<DropDownMenu>(*this, "Menu");
        menu.ShowDropDown(menu.Transform().Position(), "gallery.farm", TextKey("gallery.level", "7"), true,
                          {{"gallery.info", {}, SampleSprite("icon_info")},
                           {"gallery.build", {}, SampleSprite("icon_upgrade"), [] { return 5; }},
                           {"gallery.claim", {}, SampleSprite("icon_food"), [] { return 1; }}});
        // The button belongs to the entries just given, so the menu has to be shown first.
        menu.GetButton(2)->ShowAsFree();
    }

    void ChangeValues() {
        // One bar falls from 100 to 40 and the other rises from 30 to 80, so both directions can
        // be seen.
        for (const auto& [path, from, to] : {std::tuple("Bars/Health", 100, 40), std::tuple("Bars/Healing", 30, 80)}) {
            auto& bar = SamplePart<AnimatedSlider>(*this, path);
            bar.SetValue(static_cast<float>(from));
            // Between the two values, so that the trails start from the first one. Otherwise the
            // jump back from the end of the last round, such as 40 to 100, would leave a trail
            // too.
            bar.ResetTrails();
            bar.SetValue(static_cast<float>(to));
        }
        auto& xp = SamplePart<AnimatedXpBar>(*this, "Bars/Xp");
        xp.Init(3, 120, {{3, 400}, {4, 500}, {5, 600}});
        // 200 stays below the 400 listed for 3, so this bar moves without running past its first
        // entry.
        xp.SetTargetXp(200);

        auto& points = SamplePart<AnimatedPointsBar>(*this, "Bars/Points");
        points.Init(1, 0, {{1, 100}, {2, 100}, {3, 100}}, "common.max", 50);
        points.RefreshMilestoneObject(false, 0);
        points.SetTargetPoints(160);
        // Follows the first target without a wait, which shows how the bar takes a new target
        // while it may still be moving.
        points.SetTargetPoints(260);

        auto& power = SamplePart<AnimatedValueField>(*this, "Bars/Power");
        power.SetIcon(SampleSprite("icon_sword"));
        // Starts at the value from which the change below begins, 1200, so the step of 300 has no
        // jump before it.
        power.Init(1200);
        power.ChangeValueWithDelta(1200, 1500, true, false);
        power.Get<ValueChangeAnimation>()->AnimateValueChange(true);

        auto& attack = SamplePart<AnimatedValueField>(*this, "Bars/Attack");
        attack.SetIcon(SampleSprite("icon_critical"));
        attack.ChangeValueWithDelta(120, 185, true, true);
    }

    // Play() does not restart it, so the building bar runs on by itself across the rounds.
    SampleTimer _timer{20};

    COMPONENT(BarSamples, engine::Component)
};
COMPONENT_FIELDS(BarSamples) = {};

}  // namespace

// The types live in an unnamed namespace, so this registration is the only way for other code to
// reach them.
void RegisterWidgetPageTypes() {
    engine::ComponentType::Register<BarSamples>();
    engine::ComponentType::Register<ListSamples>();
    engine::ComponentType::Register<SampleRow>();
}

}  // namespace morvik

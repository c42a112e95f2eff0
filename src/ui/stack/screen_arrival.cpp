/*
 * Moves the parts of a screen from an offset to their places and grows its list rows from three
 * quarters to full size, frame by frame. Begin() collects the parts and enables the component, and
 * OnLateFrame() advances it. Whatever ends it, be it time, a press or FinishAll(), does so by
 * disabling it: OnDisabled() then sets the end state and empties the lists of movers and rows. A
 * list shared by the instances tells FinishAll() whom to stop.
 */
#include "ui/stack/screen_arrival.h"

#include <algorithm>
#include <cmath>

#include "core/support/clock.h"
#include "engine/input/press.h"
#include "engine/input/scroll_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

COMPONENT_FIELDS(ScreenArrival) = {};

namespace {

constexpr float SecondsToArrive = 0.2f, SecondsBetweenRows = 0.03f;
constexpr float TitleDrop = 64, ContentsRise = 48, RowGrowth = 0.25f;
constexpr int32_t MostRows = 10;  // those further down are out of sight

// Fast at first.
float Left(float phase) { return std::pow(1 - phase, 3.0f); }

std::vector<engine::Handle<ScreenArrival>>& Arriving() {
    static std::vector<engine::Handle<ScreenArrival>> arriving;
    return arriving;
}

// What a list holds with the row, or the column, that it stands in: from the first on.
std::vector<std::pair<engine::Object*, int32_t>> RowsOf(const engine::ScrollView& list) {
    std::vector<std::pair<engine::Object*, int32_t>> rows;
    if (!list.Content) return rows;
    for (engine::Object* part : list.Content->Children()) {
        if (part->Active() && part->Name() != PooledScrollBase::ParkedName) rows.emplace_back(part, 0);
    }
    // Rounded to whole units, so that tiny noise around a position does not split a row; y is
    // negated because it falls on the way down a vertical list. Places 0, 0, 120 and 240 give the
    // rows 0, 0, 1 and 2.
    const auto place = [&](const auto& row) {
        const Vector3 position = row.first->Transform().LocalPosition();
        return std::lround(list.Vertical ? -position.y : position.x);
    };
    std::ranges::stable_sort(rows, {}, place);
    for (size_t i = 1; i < rows.size(); i++) {
        rows[i].second = rows[i - 1].second + (place(rows[i]) > place(rows[i - 1]) ? 1 : 0);
    }
    return rows;
}

}  // namespace

void ScreenArrival::Begin(std::vector<engine::Object*> heads, std::vector<engine::Object*> contents, bool back) {
    // Ends a run still under way, so that its parts are back in place before new ones are
    // collected.
    SetEnabled(false);
    _way = back ? -1 : 1;
    _elapsed = 0;
    for (engine::Object* head : heads) _movers.push_back({*head, TitleDrop * _way});
    for (engine::Object* part : contents) _movers.push_back({*part, -ContentsRise * _way});
    _contents.assign(contents.begin(), contents.end());
    std::erase_if(Arriving(), [](const auto& arrival) { return !arrival; });
    Arriving().emplace_back(*this);
    _press = engine::PointerGoesDown().Subscribe([this] { SetEnabled(false); });
    SetEnabled(true);
}

void ScreenArrival::FinishAll() {
    for (const auto& arrival : std::exchange(Arriving(), {})) {
        if (arrival) arrival->SetEnabled(false);
    }
}

void ScreenArrival::OnLateFrame() {
    AddRows();  // many lists are filled only now
    const float phase = std::min(_elapsed / SecondsToArrive, 1.0f);
    for (Mover& mover : _movers) mover.Show(phase);
    float end = SecondsToArrive;
    for (PoppingPart& row : _rows) {
        row.Show(1 - RowGrowth * Left(std::clamp((_elapsed - row.Delay) / SecondsToArrive, 0.0f, 1.0f)));
        // The tenth row starts after 0.3 seconds and so ends at 0.5, while title and contents are
        // in place at 0.2.
        end = std::max(end, row.Delay + SecondsToArrive);
    }
    if (_elapsed >= end) return SetEnabled(false);
    // Added after showing, so that the first frame stands at the very start; unscaled, so that the
    // game's speed does not matter.
    _elapsed += Clock::Current().UnscaledDeltaTime();
}

void ScreenArrival::OnDisabled() {
    for (Mover& mover : _movers) mover.Show(1);
    for (PoppingPart& row : _rows) row.Show(1);
    _movers.clear();
    _rows.clear();
    _press.Cancel();
}

void ScreenArrival::AddRows() {
    for (const engine::Handle<engine::Object>& part : _contents) {
        if (!part) continue;
        for (const engine::ScrollView* list : part->GetAllInDescendants<engine::ScrollView>()) {
            for (const auto& [row, index] : RowsOf(*list)) {
                const float delay = SecondsBetweenRows * (index + 1);
                // A row first found after its turn stays at full size instead of shrinking in
                // plain sight.
                if (index >= MostRows || delay <= _elapsed) continue;
                const auto known = std::ranges::find(_rows, row, [](const auto& own) { return own.Part.Get(); });
                if (known == _rows.end()) {
                    _rows.push_back({*row, delay});
                } else {
                    known->Delay = delay;  // its group has placed it meanwhile
                }
            }
        }
    }
}

void ScreenArrival::Mover::Show(float phase) {
    if (!Part) return;
    // At phase 0.5 an eighth is left: a title that drops from 64 is then 8 above its home.
    const Vector2 away{0, From * Left(phase)};
    engine::Transform& rect = Part->Transform();
    rect.SetAnchoredPosition(Place.Change(rect.AnchoredPosition(), [away](Vector2 home) { return home + away; }));
}

}  // namespace morvik

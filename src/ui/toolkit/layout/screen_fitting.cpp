/*
 * Fits a rectangle of a fixed shape into its parent and lays black bars beside it, hides two
 * pictures of device parts, and nudges a canvas's sorting order. Fit() runs again on each change
 * of size or screen and goes on to PlaceBars(), which makes a bar once and afterwards only places
 * it.
 */
#include "ui/toolkit/layout/screen_fitting.h"

#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(ZorAspectRatioFitter) = {FIELD(AspectRatio)};
COMPONENT_FIELDS(VisualDeviceSimulator) = {FIELD(_appleBottomBar), FIELD(_topNotch)};
COMPONENT_FIELDS(CanvasRefresher) = {};

void ZorAspectRatioFitter::Fit() {
    if (!Owner().Parent() || !(AspectRatio > 0)) return;
    const Vector2 room = Owner().Parent()->Transform().Size();
    // The tighter side decides: in a room of 1000 by 1000 a ratio of 0.5625 gives a width of 562.5
    // and a height of 1000.
    const float width = std::min(room.x, room.y * AspectRatio);
    Transform().SetAnchors({0, 0}, {1, 1});  // so that it hears of its parent's changes
    Transform().SetAnchoredPosition({});
    // With stretched anchors the size delta is the difference from the parent, here -437.5 by 0.
    Transform().SetSizeDelta(Vector2{width, width / AspectRatio} - room);
    PlaceBars();
}

void ZorAspectRatioFitter::PlaceBars() {
    static constexpr struct {
        const char* Name;
        Vector2 AnchorMin, AnchorMax, Pivot, Position;
    } Bars[] = {
        {"LeftBar", {1, 0}, {1, 1}, {0, 0}, {1.5f, 0}},
        {"RightBar", {0, 0}, {0, 1}, {1, 0}, {-0.5f, 0}},
        {"TopBar", {0, 1}, {1, 1}, {0.5f, 0}, {}},
        {"BottomBar", {0, 0}, {1, 0}, {0.5f, 1}, {}},
    };
    const Vector2 screen = engine::Device::Current().ScreenSize;
    // A screen squatter than 16:9 upright gets the bars at its sides, a taller one those above and
    // below: 1080 by 2400 is 2.22, so `first` is 2.
    const size_t first = screen.y / screen.x < 1.7777778f ? 0 : 2;
    for (const size_t i : {first, first + 1}) {
        if (!_bars[i]) {
            _bars[i] = engine::Object::Create(Bars[i].Name, &Owner());
            _bars[i]->Add<engine::Image>().SetColor(Color::Black);
        }
        engine::Transform& bar = _bars[i]->Transform();
        bar.SetAnchors(Bars[i].AnchorMin, Bars[i].AnchorMax);
        bar.SetPivot(Bars[i].Pivot);
        bar.SetAnchoredPosition(Bars[i].Position);
        bar.SetSizeDelta(screen);
    }
}

void VisualDeviceSimulator::SetScreenSizeDependantElements() {
    _appleBottomBar->SetActive(false);
    _topNotch->SetActive(false);
}

void CanvasRefresher::OnStart() {
    engine::Canvas& canvas = *Get<engine::Canvas>();
    if (!canvas.OverridesSorting()) return;
    // The order ends where it began, so the canvas keeps its place among the others.
    canvas.SetSortingOrder(canvas.SortingOrder() + 1);
    canvas.SetSortingOrder(canvas.SortingOrder() - 1);
}

}  // namespace morvik

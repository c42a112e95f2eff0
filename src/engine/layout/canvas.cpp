/*
 * Fits root canvases to the screen, and answers what the groups on and above an object do to its
 * opacity and to pointers. Hooks for a new parent or screen size refit a root canvas, while a
 * nested one is left as it is. The group questions climb the tree anew on each call, and changes
 * are reported to the renderer.
 */
#include "engine/layout/canvas.h"

#include "engine/device/device.h"
#include "engine/drawing/renderer.h"
#include "engine/engine.h"
#include "engine/layout/layout.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"

namespace morvik::engine {

COMPONENT_FIELDS(Canvas) = {FIELD(_overrideSorting), FIELD(_sortingOrder)};

Canvas* Canvas::Of(const Object& object) { return object.GetInAncestors<Canvas>(); }

// Asked from the parent, since Of() would find this canvas itself when asked from its own object.
bool Canvas::IsRoot() const { return !Owner().Parent() || !Of(*Owner().Parent()); }

float Canvas::ScaleFactor() const {
    const Vector2 screen = Device::Current().ScreenSize;
    // Compares the two ratios without dividing; the smaller one is returned, so the whole
    // reference size fits. On 1440 x 3200 the width decides: 1440 / 1080 = 1.33, and FitToScreen()
    // makes the canvas 1080 x 2400 units.
    const bool taller = screen.y * ReferenceSize.x > screen.x * ReferenceSize.y;
    return taller ? screen.x / ReferenceSize.x : screen.y / ReferenceSize.y;
}

void Canvas::FitToScreen() {
    if (!IsRoot()) return;
    const Vector2 screen = Device::Current().ScreenSize;
    const float scale = ScaleFactor();
    if (!(scale > 0)) return;  // a window without any area
    engine::Transform& transform = Transform();
    transform.SetLocalScale({scale, scale, 1});
    transform.SetSize(screen / scale);
    // The pivot is what gets placed, so it has to lie at its own share of the screen for the
    // rectangle to begin at 0.
    transform.SetPosition(screen * transform.Pivot());
}

void Canvas::SetSortingOrder(int32_t order) {
    // A first call with 0 is not skipped, since it turns overriding on.
    if (_overrideSorting && _sortingOrder == order) return;
    _overrideSorting = true;
    _sortingOrder = order;
    Renderer::Current().OrderChanged(Owner());
}

// The renderer has to know of one that is never enabled too.
void Canvas::OnCreated() { Renderer::Current().OrderChanged(Owner()); }

void Canvas::OnEnabled() {
    FitToScreen();
    Owner().TellCanvasChanged();
    Renderer::Current().OrderChanged(Owner());
}

void Canvas::OnDisabled() {
    Owner().TellCanvasChanged();
    Renderer::Current().OrderChanged(Owner());
}

// ---- groups ----

COMPONENT_FIELDS(CanvasGroup) = {
    FIELD(_alpha),
    FIELD(Interactable),
    FIELD(BlocksPointers),
    FIELD(IgnoreParentGroups),
};

namespace {

// Calls `use` for the groups that count for the object, the nearest first, as long as it answers true.
template <class Use>
bool AllGroups(const Object& object, const Use& use) {
    for (const Object* above = &object; above; above = above->Parent()) {
        const CanvasGroup* group = above->Get<CanvasGroup>();
        // A disabled group counts for nothing, so its IgnoreParentGroups does not stop the climb
        // either.
        if (!group || !group->Enabled()) continue;
        if (!use(*group)) return false;
        // The group that ignores its parents has itself been counted by now.
        if (group->IgnoreParentGroups) break;
    }
    return true;
}

}  // namespace

float CanvasGroup::AlphaOf(const Object& object) {
    float alpha = 1;
    AllGroups(object, [&](const CanvasGroup& group) {
        alpha *= group._alpha;
        return true;
    });
    return alpha;
}

bool CanvasGroup::IsInteractable(const Object& object) {
    return AllGroups(object, [](const CanvasGroup& group) { return group.Interactable; });
}

bool CanvasGroup::LetsPointersHit(const Object& object) {
    return AllGroups(object, [](const CanvasGroup& group) { return group.BlocksPointers; });
}

void CanvasGroup::SetAlpha(float alpha) {
    if (_alpha == alpha) return;
    _alpha = alpha;
    Renderer::Current().OpacityChanged(Owner());
}

void CanvasGroup::OnEnabled() { Renderer::Current().OpacityChanged(Owner()); }

void CanvasGroup::OnDisabled() { Renderer::Current().OpacityChanged(Owner()); }

// Keyframes write _alpha straight into the field, past SetAlpha(), and then call this hook.
void CanvasGroup::OnFieldsChanged() { Renderer::Current().OpacityChanged(Owner()); }

void RegisterLayoutTypes() {
    ComponentType::Register<Canvas>();
    ComponentType::Register<CanvasGroup>();
    ComponentType::Register<FixedLayout>();
    ComponentType::Register<SizeFitter>();
    ComponentType::Register<HorizontalGroup>();
    ComponentType::Register<VerticalGroup>();
    ComponentType::Register<GridGroup>();
    ComponentType::Register<Slider>();
}

}  // namespace morvik::engine

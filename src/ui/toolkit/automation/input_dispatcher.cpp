/*
 * Turns a point in a rectangle's own space into a click on what lies there on screen, and marks
 * the spot. The dispatcher converts the point, climbs to the root canvas to draw the mark there,
 * then offers the click to the hit objects in turn until one accepts it. The mark is one shared
 * object that moves from tap to tap, with a task that hides it after a while.
 */
#include "ui/toolkit/automation/input_dispatcher.h"

#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/input/pointer.h"
#include "ui/toolkit/animation/scale2.h"

namespace morvik {

namespace {

engine::Image& MakeDebugPoint(engine::Object& canvas) {
    engine::Object& point = engine::Object::Create("DebugPoint", &canvas);
    point.Transform().SetLocalScale(Scale2(0.5f));
    // The mark is placed before the hits are gathered, so it has to let pointers through, or it
    // could stand in the way of the click.
    point.Add<engine::CanvasGroup>().BlocksPointers = false;
    point.Add<engine::Canvas>().SetSortingOrder(6000);
    auto& image = point.Add<engine::Image>();
    image.SetColor({1, 0, 0, 1});
    return image;
}

}  // namespace

void InputDispatcher::FireClick(Vector2 localPoint, const engine::Transform& rectTransform) {
    const Vector2 position = ConvertLocalToScreen(rectTransform, localPoint);
    engine::Canvas* canvas = engine::Canvas::Of(rectTransform.Owner());
    while (canvas && !canvas->IsRoot()) canvas = engine::Canvas::Of(*canvas->Owner().Parent());
    if (canvas) InputDrawer::DebugDrawInput(position, canvas->Owner());

    engine::Input& input = engine::Input::Current();
    engine::PointerEvent event{.Position = position, .PressPosition = position};
    for (engine::Object* hit : input.HitAll(position)) {
        event.Hit = hit;
        if (input.Send(*hit, engine::Input::Kind::Click, event)) return;
    }
}

void InputDrawer::DebugDrawInput(Vector2 screenPosition, engine::Object& canvas) {
    static engine::Handle<engine::Image> debugPoint;
    static std::weak_ptr<Task> disableTask;
    // An earlier wait has to end first: left running, it would hide the mark too soon after the
    // new tap.
    if (const auto running = disableTask.lock()) running->Kill();
    // The canvas counts only when the mark is made. Later taps move the same mark, whatever canvas
    // they come from.
    if (!debugPoint) debugPoint = MakeDebugPoint(canvas);

    debugPoint->Owner().SetActive(true);
    debugPoint->Transform().SetPosition(screenPosition);
    const auto task = BehaviourExtension::StartTask(*debugPoint, Task::WaitForSeconds(2));
    task->AddFinalizer([] {
        if (debugPoint) debugPoint->Owner().SetActive(false);
    });
    disableTask = task;
}

}  // namespace morvik

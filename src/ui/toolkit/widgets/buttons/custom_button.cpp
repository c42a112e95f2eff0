/*
 * Turns the inner button's pointer events into sounds and one throttled action. The subscriptions
 * are made when the component is enabled and dropped when it is disabled, so they never double up.
 * Whether a tap gets through depends on two separate flags, interactable and frozen, which
 * UpdateInnerButton() joins.
 */
#include "ui/toolkit/widgets/buttons/custom_button.h"

#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(PreciseButton) = {};
COMPONENT_FIELDS(CustomButton) = {FIELD(InScrollableList), FIELD(PressSound), FIELD(_interactable)};

Event<std::string, float> CustomButton::SoundRequested;

void PreciseButton::OnPointerDown(engine::PointerEvent& event) {
    Button::OnPointerDown(event);
    OnPointerDownEvent.Fire();
}

void PreciseButton::OnPointerUp(engine::PointerEvent& event) {
    Button::OnPointerUp(event);
    OnPointerUpEvent.Fire();
}

namespace {

Routine DisableTemporaryTask(engine::Handle<CustomButton> button, float duration) {
    button->SetFrozen(true);
    // The finalizer thaws the button however the task ends, and is in place before the wait
    // begins. The handle is tested because the button may be gone by then.
    Task::Current().AddFinalizer([button] {
        if (button) button->SetFrozen(false);
    });
    co_yield WaitForUnscaledSeconds(duration);
}

}  // namespace

bool CustomButton::IsClickingAllowed() {
    static int32_t world = 0, nextAllowedClickFrame = 0;
    const int32_t frame = Clock::Current().FrameNumber();
    // A click allowed in frame 10 sets the next to 12, so 11 is refused. A new world number lifts
    // the block at once, whatever the frame count says.
    if (world == engine::World::Number() && frame < nextAllowedClickFrame) return false;
    world = engine::World::Number();
    nextAllowedClickFrame = frame + 2;
    return true;
}

void CustomButton::PlaySound(const std::string& group, float delay) {
    if (!group.empty()) SoundRequested.Fire(group, delay);
}

void CustomButton::SetInteractable(bool interactable) {
    _interactable = interactable;
    UpdateInnerButton();
}

void CustomButton::SetFrozen(bool frozen) {
    _frozen = frozen;
    UpdateInnerButton();
}

// The slowest second tap comes within so long after the others. Here nobody taps that fast on purpose.
void CustomButton::SetCostly() {
    if (PreciseButton* button = Button()) button->SecondsToLookLonger = 0.17f;
}

void CustomButton::DisableTemporary(float duration) {
    if (Owner().ActiveInTree()) BehaviourExtension::StartTask(*this, DisableTemporaryTask(this, duration));
}

void CustomButton::UpdateInnerButton() {
    // With two flags, thawing does not enable a button that was made non-interactable in the
    // meantime.
    if (PreciseButton* button = Button()) button->SetInteractable(_interactable && !_frozen);
}

engine::Found<engine::Image> CustomButton::ButtonImage() { return engine::Existing(Button()).Image(); }

void CustomButton::AttachAction(bool down, std::function<void()> action) {
    PreciseButton* button = Button();
    if (!button) return;
    // The subscription ends with the next disabling, so a caller that needs it longer has to
    // attach again after that.
    ListenUntilDisabled((down ? button->OnPointerDownEvent : button->OnPointerUpEvent).Subscribe(std::move(action)));
}

void CustomButton::OnEnabled() {
    PreciseButton* button = Button();
    if (!button) return;
    ListenUntilDisabled(button->OnPointerDownEvent.Subscribe([this] {
        if (!InScrollableList) PlaySound(ClickDownSound());
    }));
    ListenUntilDisabled(button->OnClick.Subscribe([this] { Clicked(); }));
    // Brings the inner button in line with flags that were set while Button() still gave none.
    UpdateInnerButton();
}

void CustomButton::Clicked() {
    // Asking uses up the turn for all buttons, so this has to stay the only check for a click.
    if (!IsClickingAllowed()) return;
    Fire(OnClick);
    if (InScrollableList) PlaySound(ClickDownSound());
    // In a list both sounds wait for the click, and the delay keeps the second from falling
    // together with the first.
    PlaySound(ClickUpSound(), InScrollableList ? 0.1f : 0);
}

}  // namespace morvik

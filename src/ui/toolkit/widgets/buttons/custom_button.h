#pragma once

#include <functional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/input/button.h"

namespace morvik {

// The engine's button, which also tells when it is pressed and released.
class PreciseButton : public engine::Button {
public:
    Event<> OnPointerDownEvent;
    Event<> OnPointerUpEvent;

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;

    COMPONENT(PreciseButton, engine::Button)
};

// Base of all that can be tapped: the action, the two sounds, and the throttle that all buttons share.
// A subclass that overrides OnEnabled() or OnDisabled() calls these too.
class CustomButton : public ZorBehaviour {
public:
    std::function<void()> OnClick;  // may replace itself or destroy the button
    bool InScrollableList = false;  // silent until the press turns out to be a click
    std::string PressSound = "ui_tap";

    // True at most once in any two frames that follow each other; asking uses the turn up.
    static bool IsClickingAllowed();
    // (group, delay in seconds): the audio player listens.
    static Event<std::string, float> SoundRequested;

    bool IsInteractable() const { return _interactable; }
    virtual void SetInteractable(bool interactable);
    bool Frozen() const { return _frozen; }
    void SetFrozen(bool frozen);
    void SetCostly();                       // a tap starts a fight or takes real money: no hurried one does
    void DisableTemporary(float duration);  // frozen for so many seconds, or until it is hidden

    // None in a subclass that handles the pointer itself.
    virtual PreciseButton* Button() = 0;
    engine::Found<engine::Image> ButtonImage();
    virtual engine::Transform& RectTransform() { return Transform(); }  // where tooltips and tutorials point

    // Called at each press or release, until the button is next disabled.
    virtual void AttachAction(bool down, std::function<void()> action);

protected:
    virtual std::string ClickDownSound() const { return PressSound; }
    virtual std::string ClickUpSound() const { return "ui_tap_up"; }
    static void PlaySound(const std::string& group, float delay = 0);

    void OnEnabled() override;
    void OnDisabled() override { _listeners.clear(); }
    void ListenUntilDisabled(Subscription listener) { _listeners.push_back(std::move(listener)); }

private:
    void Clicked();
    void UpdateInnerButton();

    bool _interactable = true;
    bool _frozen = false;
    std::vector<Subscription> _listeners;

    COMPONENT(CustomButton, ZorBehaviour)
};

}  // namespace morvik

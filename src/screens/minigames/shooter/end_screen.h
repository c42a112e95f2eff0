/*
 * Declares the two overlays of the shooter, the end screen and the steering hint. Other code
 * reaches them through their static events and needs no pointer to them, but they must be enabled
 * to hear one.
 */
#pragma once

#include "core/support/routine.h"
#include "core/support/vectors.h"
#include "screens/minigames/abstract_mini_game.h"
#include "screens/minigames/shooter/listener.h"

namespace morvik {
class StyledText;
}

namespace morvik::engine {
class CanvasGroup;
class Image;
}  // namespace morvik::engine

namespace morvik::MathShooter {

class EndScreenController : public Listener {
public:
    static inline Event<bool, bool, const MiniGameTexts&> Show;  // won, skippable
    static inline Event<> Hide;

    // Static, so that they can serve as click handlers without an instance; they just pass the
    // click on as an event.
    static void Continue();
    static void Retry();

protected:
    void OnEnabled() override;

private:
    void OnShow(bool win, bool skippable, const MiniGameTexts& texts);
    void OnHide();
    void ShowButton(engine::CanvasGroup& button, const std::string& text, Color color, float height = 0,
                    float scale = 1);

    engine::Handle<engine::Image> _textBackground;
    engine::Handle<engine::CanvasGroup> _result;  // the text, and a picture for either outcome
    engine::Handle<StyledText> _text;
    engine::Handle<engine::Object> _victoryPicture, _failurePicture;
    engine::Handle<engine::CanvasGroup> _continueButton, _retryButton;  // each above a button with a label
    // The good color marks continue after a victory and retry when there is also a way out. The
    // bad one marks that way out, or retry when it stands alone.
    Color _victoryColor, _failureColor, _goodColor, _badColor;

    COMPONENT(EndScreenController, Listener)
};

// The hand that shows how to steer.
class TutorialController : public Listener {
public:
    static inline Event<> Show, Hide;

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OnShow();
    Routine Swipe();
    Routine FadeAndStop();
    Routine MoveHand(float to, float duration);

    engine::Handle<engine::CanvasGroup> _pictures;  // hand and arrow
    engine::Handle<engine::Object> _hand;
    // Taken once at creation, before any swipe has moved the hand.
    Vector2 _home;
    // The latest fade, in or out, kept apart from the swipe so that it can be stopped alone.
    engine::RoutineHandle _fade;

    COMPONENT(TutorialController, Listener)
};

}  // namespace morvik::MathShooter

/*
 * Shows the outcome of a try with its buttons, and the swiping hand that teaches the controls.
 * Both controllers react to static events and animate with routines of their own, so hiding the
 * end screen or showing the hand first stops what still runs. A click on a button goes the other
 * way, as an event to the game manager, which decides what follows.
 */
#include "screens/minigames/shooter/end_screen.h"

#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "screens/minigames/shooter/game_manager.h"
#include "screens/minigames/shooter/helper.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik::MathShooter {

COMPONENT_FIELDS(EndScreenController) = {FIELD(_textBackground), FIELD(_result),         FIELD(_text),
                                         FIELD(_victoryPicture), FIELD(_failurePicture), FIELD(_continueButton),
                                         FIELD(_retryButton),    FIELD(_victoryColor),   FIELD(_failureColor),
                                         FIELD(_goodColor),      FIELD(_badColor)};
COMPONENT_FIELDS(TutorialController) = {FIELD(_pictures), FIELD(_hand)};

namespace {

constexpr float EndScreenFade = 0.2f, HandFade = 0.5f;

}  // namespace

// ---- the end screen ----

void EndScreenController::Continue() { GameManager::Continue.Fire(); }

void EndScreenController::Retry() { GameManager::Retry.Fire(); }

void EndScreenController::OnEnabled() {
    Listen(Show, [this](bool win, bool skippable, const MiniGameTexts& texts) { OnShow(win, skippable, texts); });
    Listen(Hide, [this] { OnHide(); });
    _continueButton->Owner().GetInDescendants<CustomButton>()->OnClick = Continue;
    _retryButton->Owner().GetInDescendants<CustomButton>()->OnClick = Retry;
    // Brings the screen into its hidden state, with alpha 0 on all groups, from which OnShow fades
    // in.
    OnHide();
}

void EndScreenController::OnShow(bool win, bool skippable, const MiniGameTexts& texts) {
    _textBackground->Owner().SetActive(true);
    // Alpha must be 0 before FadeTo is called, since FadeTo takes the present alpha as its start.
    _textBackground->SetColor((win ? _victoryColor : _failureColor).WithAlpha(0));
    StartRoutine(Helper::FadeTo(_textBackground, 0.8f, EndScreenFade));
    _text->SetText(texts.at(win ? "win" : "lose"));
    _victoryPicture->SetActive(win);
    _failurePicture->SetActive(!win);
    _result->Owner().SetActive(true);
    StartRoutine(Helper::FadeTo(_result, 1, EndScreenFade));

    if (win) return ShowButton(*_continueButton, texts.at("continue"), _goodColor);
    // After a defeat the way out depends on the texts: "skip" or "leave" may be missing, and then
    // retry stands alone in the middle. The texts read with at() have to be there.
    const auto wayOut = texts.find(skippable ? "skip" : "leave");
    if (wayOut == texts.end()) return ShowButton(*_retryButton, texts.at("retry"), _badColor);
    ShowButton(*_retryButton, texts.at("retry"), _goodColor, 150);
    // The continue button doubles as the way out of a lost game, smaller and below retry. Its
    // click is the same as after a victory; the game manager knows the outcome.
    ShowButton(*_continueButton, wayOut->second, _badColor, -150, 0.8f);
}

void EndScreenController::ShowButton(engine::CanvasGroup& button, const std::string& text, Color color, float height,
                                     float scale) {
    button.Owner().GetInDescendants<StyledText>()->SetText(text);
    button.Owner().GetInDescendants<engine::Image>()->SetColor(color);
    button.Transform().SetAnchoredPosition({0, height});
    button.Transform().SetLocalScale(scale);
    button.Owner().SetActive(true);
    StartRoutine(Helper::FadeTo(button, 1, EndScreenFade));
}

void EndScreenController::OnHide() {
    // Must come before the alphas are reset, or a fade still running would raise them again.
    StopAllRoutines();
    _textBackground->Owner().SetActive(false);
    for (const auto& part : {_result, _continueButton, _retryButton}) {
        part->SetAlpha(0);
        part->Owner().SetActive(false);
    }
}

// ---- the hand ----

void TutorialController::OnCreated() { _home = _hand->Transform().AnchoredPosition(); }

void TutorialController::OnEnabled() {
    Listen(Show, [this] { OnShow(); });
    Listen(Hide, [this] {
        // A fade-in still under way would work against the fade-out. The swipe goes on, so the
        // hand keeps moving while it fades.
        StopRoutine(_fade);
        _fade = StartRoutine(FadeAndStop());
    });
}

void TutorialController::OnShow() {
    // Ends an earlier swipe too, or two of them would pull at the hand. It may have stopped
    // anywhere, hence the return to its home.
    StopAllRoutines();
    _hand->Transform().SetAnchoredPosition(_home);
    _fade = StartRoutine(Helper::FadeTo(_pictures, 1, HandFade));
    StartRoutine(Swipe());
}

Routine TutorialController::FadeAndStop() {
    co_yield Helper::FadeTo(_pictures, 0, HandFade);
    // Swipe loops without end, so it has to be stopped from outside once the pictures are gone.
    StopAllRoutines();
}

Routine TutorialController::Swipe() {
    constexpr float Reach = 200;
    while (true) {
        // The targets are absolute places, not steps. With a home at x = 0 the hand goes 200 in
        // half a second, then 400 in a whole one, so its speed stays the same.
        co_yield MoveHand(Reach, 0.5f);
        co_yield MoveHand(-Reach, 1);
        co_yield MoveHand(_home.x, 0.5f);
    }
}

Routine TutorialController::MoveHand(float to, float duration) {
    // Read when the call is made, after the previous move has finished, so each stroke starts
    // where the last one ended.
    const float from = _hand->Transform().AnchoredPosition().x;
    return Helper::Tween(duration, [=, this](float phase) {
        _hand->Transform().SetAnchoredPosition({Lerp(from, to, phase), _home.y});
    });
}

}  // namespace morvik::MathShooter

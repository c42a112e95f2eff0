/*
 * Moves the parts of the HUD between their shown and hidden places when screens, maps or button
 * rows change. Most moves are tasks handed to the activity manager through Run and carry a tag, by
 * which a later call can find or stop them. A fade transition combines several such tasks: parts
 * slide out, the screen is exchanged behind a picture of the old one, and the parts slide back.
 * Finalizers put the input blocker and the menu button right when a task ends. _switchesAlpha ties
 * the map modes to the transitions: the first set it, the second fade back to it.
 */
#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "screens/base/openers.h"
#include "screens/hud/last_picture.h"
#include "screens/hud/overlay_controller.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"

namespace morvik {

namespace {

// A swap spends 0.3 * 0.6 = 0.18 seconds on the way out and the remaining 0.12 on the way in.
constexpr float TransitionSeconds = 0.3f, SwapOutShare = 0.6f;

struct Positions {
    Vector2 Shown, Hidden;
};
constexpr Positions RowPositions{{0, 0}, {0, -350}};
constexpr Positions NavigationPositions{{0, 15}, {-230, 15}};
constexpr Positions QuestsPositions{{0, 0}, {0, 1500}};
constexpr Positions SwitchablePositions{{-20, -210}, {310, -210}};
constexpr Positions CornerPositions{{0, -10}, {850, -10}};
constexpr Positions BottomRightPositions{{-20, -100}, {400, -100}};
constexpr Positions BottomPositions{{0, 15}, {0, -450}};
constexpr Positions RaidsPositions{{0, 220}, {-250, 220}};
constexpr Positions LeftPositions{{0, 420}, {-230, 420}};

Vector2 Between(Vector2 from, Vector2 to, float share) { return Lerp(from, to, std::clamp(share, 0.0f, 1.0f)); }

// The groups are captured by value, so the function can outlive the call. Each handle is tested on
// use, since a group may be gone before the tween ends.
std::function<void(float)> Fade(std::vector<engine::Handle<engine::CanvasGroup>> groups, float from, float to) {
    return [=](float phase) {
        for (const auto& group : groups) {
            if (group) group->SetAlpha(Lerp(from, to, phase));
        }
    };
}

}  // namespace

// As the manager's, so that it goes on while a change of screens hides the HUD.
void OverlayController::Run(Routine routine, std::vector<TaskTag> tags) {
    BehaviourExtension::StartTask(*_activityManager, std::move(routine), std::move(tags));
}

void OverlayController::SetMapProvinceMode(bool provinceSelected, bool animated, bool isQuestMap) {
    // Each map has another part that leaves the top right corner.
    const auto place = [this, provinceSelected, isQuestMap](float phase) {
        // 0 is fully shown and 1 fully hidden. On the way back the share runs from 1 to 0, so
        // phase 0.25 leaves the parts at 0.75; phase 1 is the final state in both directions.
        const float away = provinceSelected ? phase : 1 - phase;
        const auto put = [](engine::Object& part, Positions positions, float share) {
            part.Transform().SetAnchoredPosition(Between(positions.Shown, positions.Hidden, share));
        };
        put(*_topRightCorner, CornerPositions, isQuestMap ? 0 : away);
        put(*_topRightSwitchableButtons, SwitchablePositions, isQuestMap ? away : 0);
        // The map's switches reach further into the screen than the corner moves.
        engine::CanvasGroup& switches = *_topRightSwitchableButtons->Get<engine::CanvasGroup>();
        // Remembered because SwapTask fades the switches back to this value and not to 1;
        // otherwise a transition would bring them back over an open province.
        _switchesAlpha = isQuestMap ? 1 : 1 - away;
        switches.SetAlpha(_switchesAlpha);
        // The switches stop taking touches only once they have faded out completely; on the quest
        // map they slide away instead and keep blocking.
        switches.BlocksPointers = isQuestMap || away < 1;
        put(*_bottomRightButtons, BottomRightPositions, away);
        put(*_bottomButtons, BottomPositions, away);
        put(_raidsButton->Owner(), RaidsPositions, away);
        put(*_overlayQuestsContainer, QuestsPositions, away);
    };
    // An inactive HUD is put straight into its final state, as nobody would see the movement.
    if (!animated || !IsActive()) return place(1);
    const float duration = UiAnimations::Instance().ProvinceZoomAnimation.Duration;
    ActivityManager::LetPlayerLook();  // "Back" has become the way to the base
    Run(Task::GenericTween(duration / 2, place));
}

void OverlayController::SetLeftButtons(bool reveal, bool animated) {
    _leftButtonsRevealed = reveal;
    const Vector2 target = reveal ? LeftPositions.Shown : LeftPositions.Hidden;
    // The running slide has to end before the position is read: the new one then starts from
    // wherever the column has got to, and two tasks never pull at it together.
    TaskManager::KillAllWithTag(_leftButtonsAnimation);
    engine::Transform& column = _leftButtons->Transform();
    if (!animated || !IsActive()) return column.SetAnchoredPosition(target);
    // The times follow those of a swap: hiding takes 0.18 seconds at once, revealing waits 0.18
    // and then takes 0.12, so the column arrives together with the swapped parts.
    Run(Slide(_leftButtons, column.AnchoredPosition(), target, reveal ? 0.12f : 0.18f, reveal ? 0.18f : 0),
        {_leftButtonsAnimation});
}

// The arguments are taken by value because the coroutine goes on after its caller has returned.
// The lambda may refer to them, as they live in the coroutine's frame until the tween is over.
Routine OverlayController::Slide(Place part, Vector2 from, Vector2 to, float duration, float delay) {
    if (delay > 0) co_yield WaitForUnscaledSeconds(delay);
    const std::function<void(float)> move = [&](float phase) {
        part->Transform().SetAnchoredPosition(Between(from, to, _hideButtonsCurve.Evaluate(phase)));
    };
    co_yield Task::GenericTween(duration, move);
}

// Slides a part out, runs whileHidden at the turning point and slides it in again. The fades are
// tasks of their own, since this routine waits for each slide and could not run both at once. A
// part without a canvas group just slides.
Routine OverlayController::SwapTask(Place part, Vector2 shown, Vector2 hidden, Action whileHidden) {
    // What is wider than its way fades on it.
    const engine::Handle<engine::CanvasGroup> group = part->Get<engine::CanvasGroup>();
    if (group) {
        Run(Task::GenericTween(TransitionSeconds * SwapOutShare, Fade({group}, group->Alpha(), 0)), {_transitionTag});
    }
    co_yield Slide(part, shown, hidden, TransitionSeconds * SwapOutShare);
    Fire(whileHidden);
    // The map may have opened in a province, which hides them.
    const std::function<void(float)> appear = [hud = engine::Handle(*this), group](float phase) {
        if (hud && group) group->SetAlpha(phase * hud->_switchesAlpha);
    };
    if (group) Run(Task::GenericTween(TransitionSeconds * (1 - SwapOutShare), appear), {_transitionTag});
    co_yield Slide(part, hidden, shown, TransitionSeconds * (1 - SwapOutShare));
}

void OverlayController::FadeTransition(Action inBetweenAction, Action startAction, Swaps swaps) {
    // A second request during a transition is dropped whole: neither of its actions is called.
    if (IsFadeTransitionRunning()) return;
    Fire(startAction);
    Run(FadeTransitionTask(std::move(inBetweenAction)), {_transitionTag});
    if (swaps.NavigationButton) {
        Run(SwapTask(_navigationButton->Owner(), NavigationPositions.Shown, NavigationPositions.Hidden),
            {_transitionTag});
    }
    if (swaps.SummonAndSeasonButtons) {
        // The direction is fixed when the transition starts, not when the swap reaches its hidden
        // moment. Summon buttons that show now give way to the map's switches, and the other way
        // round.
        const auto exchange = [this, toMap = _summonButtonContainer->Active()] {
            _summonButtonContainer->SetActive(!toMap);
            ShowMapSwitches(toMap);
        };
        Run(SwapTask(_topRightSwitchableButtons, SwitchablePositions.Shown, SwitchablePositions.Hidden, exchange),
            {_transitionTag});
    }
    if (swaps.QuestButtons) {
        Run(SwapTask(_overlayQuestsContainer, QuestsPositions.Shown, QuestsPositions.Hidden), {_transitionTag});
    }
    SetLeftButtons(swaps.RevealLeftButtons, true);
}

Routine OverlayController::FadeTransitionTask(Action inBetween) {
    _inputBlocker->SetActive(true);
    // Also when the next screen fails to open.
    Task::Current().AddFinalizer([hud = engine::Handle(*this)] {
        if (hud) hud->CleanTransition();
    });
    // The activity on top is noted before the wait, so that a change during it can be noticed.
    const Activity* const top = _activityManager->CurrentActivity();
    co_yield WaitForUnscaledSeconds(TransitionSeconds * SwapOutShare);  // what differs in the HUD has left
    // The picture has to be taken before inBetween changes the screen, so that the old view can
    // dissolve over the new one.
    const engine::Handle<engine::TextureImage> picture = LayLastPicture(Owner(), false);
    // A session that has ended meanwhile, or a popup, has opened a screen of its own.
    if (_activityManager->CurrentActivity() == top) Fire(inBetween);
    co_yield DissolveLastPicture(picture, TransitionSeconds / 2);
}

// Brings back what an interrupted transition may leave behind: blocked input, the picture on top,
// and a navigation button stuck on its way.
void OverlayController::CleanTransition() {
    if (!_inputBlocker || !_navigationButton) return;  // the scene is being taken down
    _inputBlocker->SetActive(false);
    if (engine::Object* picture = Owner().Find(LastPictureName)) picture->Destroy();
    _navigationButton->Transform().SetAnchoredPosition(NavigationPositions.Shown);
}

void OverlayController::SwitchToBaseWithAnimation(bool switchSummonAndSeasonButtons) {
    FadeTransition([this] { StartBaseActivity(*_activityManager); }, {},
                   {.NavigationButton = true,
                    .RevealLeftButtons = true,
                    .SummonAndSeasonButtons = switchSummonAndSeasonButtons,
                    .QuestButtons = true});
}

// The container slides in and out, the button in it keeps to the map.
void OverlayController::PlaceExpedition(const engine::Transform& place) {
    engine::Transform& slot = _hexMapQuestSlot->Transform();
    // The length of one unit of the place, measured in the HUD's own space, becomes the slot's
    // scale. If a unit there spans 0.5 here, the slot is drawn at half size, and so follows the
    // zoom of the map.
    const float unit =
        Distance(Transform().ToLocal(place.ToWorld({0, 0})).XY(), Transform().ToLocal(place.ToWorld({1, 0})).XY());
    slot.SetLocalScale(unit);
    slot.SetAnchoredPosition(Transform().ToLocal(place.Position()).XY() - Transform().Rect().Center() -
                             QuestsPositions.Shown);
}

// ---- the bottom rows ----

void OverlayController::SwapBottomButtons() {
    StopAllRoutines();
    _currentRowIndex++;
    // With two rows the index goes 0, 1, 0. The check avoids a remainder by zero when there are no
    // rows.
    if (!_buttonRows.empty()) _currentRowIndex %= static_cast<int32_t>(_buttonRows.size());
    // The button stays off until the finalizer of the swap calls SetBottomButtonRow, so taps
    // cannot start a second swap meanwhile.
    _menuButton->SetInteractable(false);
    Run(SwapButtonsTask());
}

Routine OverlayController::SwapButtonsTask() {
    Task::Current().AddFinalizer([hud = engine::Handle(*this)] {
        if (hud && hud->_menuButton) hud->SetBottomButtonRow(hud->_currentRowIndex);
    });
    const std::function<void(float)> move = [this](float phase) { UpdateSwappableRows(phase); };
    co_yield Task::GenericTween(0.4f, move);
}

void OverlayController::SetBottomButtonRow(int32_t row) {
    _currentRowIndex = row;
    _menuButton->SetInteractable(true);
    if (MenuSwapButton* const button = _menuButton->Get<MenuSwapButton>()) button->SetSwapped(row != 0);
    MarkMenuButton();
    UpdateSwappableRows(1);
}

void OverlayController::UpdateSwappableRows(float phase) {
    for (int32_t row = 0; row < std::ssize(_buttonRows); row++) {
        // The current row comes in while the others leave. If both curves stand at 0.4, the
        // current row is 0.6 away, at y = -210, and the others 0.4 away, at y = -140.
        const float away =
            row == _currentRowIndex ? 1 - _revealButtonsCurve.Evaluate(phase) : _hideButtonsCurve.Evaluate(phase);
        _buttonRows[row]->Transform().SetAnchoredPosition(Between(RowPositions.Shown, RowPositions.Hidden, away));
    }
}

// ---- out of the way ----

void OverlayController::SetSideColumnsAside(bool aside) {
    constexpr float Seconds = 0.15f;
    TaskManager::KillAllWithTag(_asideTag);
    // The first column speaks for all: they are faded together, so its alpha is taken as the
    // common start, also when an earlier fade was cut short.
    const float from = _sideColumns.front()->Alpha(), to = aside ? 0 : 1;
    // Touches are switched at once, before the fade, so columns on their way out no longer catch
    // them.
    for (const Part<engine::CanvasGroup>& column : _sideColumns) column->BlocksPointers = !aside;
    const auto fade = Fade(_sideColumns, from, to);
    if (!IsActive()) return fade(1);
    if (from != to) Run(Task::GenericTween(Seconds, fade), {_asideTag});
}

void OverlayController::HideUi() { ScaleTo(0); }

void OverlayController::ShowUi(bool animated) {
    if (animated) return ScaleTo(1);
    // This has to be asked before the tasks are killed. The blocker is released only if a scaling
    // was under way, because a fade transition uses the same blocker and may still need it.
    if (TaskManager::IsTaskWithTagRunning(_scaleTag)) _inputBlocker->SetActive(false);
    TaskManager::KillAllWithTag(_scaleTag);
    Transform().SetLocalScale(1);
}

void OverlayController::ScaleTo(float scale) {
    TaskManager::KillAllWithTag(_scaleTag);
    const auto move = [this, scale](float phase) {
        _inputBlocker->SetActive(phase < 0.8f);
        // Each step starts from the present scale, not from a stored one, so the movement gathers
        // speed: from 1 towards 0, phase 0.5 gives 0.5 and phase 0.6 then gives 0.2. Phase 1 lands
        // exactly on the target.
        Transform().SetLocalScale(Lerp(Transform().LocalScale().x, scale, phase));
    };
    Run(Task::GenericTween(TransitionSeconds, move), {_scaleTag});
}

}  // namespace morvik

/*
 * Keeps the stack of screens, whose last entry is the top one, and changes it by pushing,
 * switching, resuming and closing. A move that changes the top takes off or suspends the old
 * screens, enters or resumes the new one, and fires ActivityChanged if that one is still on top.
 * Callbacks may start further moves, so the top and the Status of a screen are read again after
 * them. OnFrame brings new rules to the open screens and then handles the back key. An exception
 * caught within a move goes to Crash, which logs it and has the app quit.
 */
#include <algorithm>
#include <utility>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/time_provider.h"
#include "client/services/crash_detection.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "core/support/telemetry.h"
#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/input/pointer.h"
#include "engine/services/crash_reports.h"
#include "engine/services/services.h"
#include "net/messages/account_messages.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/dialogs/dialog_activity.h"
#include "ui/stack/popups/popup_manager.h"
#include "ui/stack/popups/told_again.h"
#include "ui/stack/session_end.h"
#include "ui/stack/stack_layers.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

// The three moves and the back key. Every callback may move the stack again: nothing points into it across one.

namespace morvik {

namespace {

// The wait between the end of a move and the look into the popup queue. It also separates two
// popups when the first one left the stack's top unchanged.
constexpr float PopupCheckDelay = 0.2f;
// A second tap mostly follows within 0.15 seconds of the first one's release. The next of three taps a second, which is
// meant, comes after 0.23; up to a frame is added to the time.
constexpr float SecondsToLook = 0.18f;
// Serves twice: as the duration of the toast and as the time in which another press of the back
// key quits.
constexpr int32_t QuitToastDuration = 3000;

// A count and not a flag, because a screen may open another while it enters. The inner one
// finishes first, and the outer must still count as entering.
int32_t ScreensBeingEntered = 0;

// Gives the count back even when Enter throws, so EnteringActivity cannot stay true after a failed
// move.
class EnteringScope {
public:
    EnteringScope() { ScreensBeingEntered++; }
    ~EnteringScope() { ScreensBeingEntered--; }
};

// From the top down: each is hidden once a full screen lies above it.
void SuspendAll(const std::vector<engine::Handle<Activity>> screens, bool covered) {
    // The list is a copy, so Suspend may change the stack. With a full screen, a dialog above it
    // and covered false, both get Suspend(true). Put another full screen on top of them and that
    // one gets Suspend(true), while the two below get Suspend(false), because covered stays true
    // once set.
    for (auto screen = screens.rbegin(); screen != screens.rend(); ++screen) {
        // A screen that an earlier Suspend took off the stack is still in this copy; its Inactive
        // status keeps it from being marked Suspended again.
        if (!*screen || (*screen)->Status == ActivityStatus::Inactive) continue;
        (*screen)->Suspend(!covered);
        (*screen)->Status = ActivityStatus::Suspended;
        covered |= (*screen)->IsFullScreen();
    }
}

// The HUD is that of the screen below all dialogs.
Activity& OwnerOfHud(const std::vector<engine::Handle<Activity>>& stack) {
    // Finds the full screen nearest the top. Of a full screen with two dialogs above it, the full
    // screen is returned; if there is none at all, the top one is. The stack must not be empty.
    const auto seen = std::find_if(stack.rbegin(), stack.rend(), [](const auto& one) { return one->IsFullScreen(); });
    return seen == stack.rend() ? *stack.back() : **seen;
}

// The handle is copied first, since erase removes the entry it comes from. By the time Leave runs
// the screen is off the stack and Inactive, so code called from there sees the move as done. The
// index must be valid.
void TakeOff(std::vector<engine::Handle<Activity>>& stack, size_t index, GameProgressManager& progress) {
    const engine::Handle<Activity> activity = stack[index];
    stack.erase(stack.begin() + index);
    activity->Status = ActivityStatus::Inactive;
    progress.OnScreenLeft(activity->InstanceId());
    activity->Leave();
}

// Collects from the bottom up, so lists that are queued again keep the order in which they lay on
// the stack.
std::vector<ActivityManager::Action> ListsStillOpen(const std::vector<engine::Handle<Activity>>& stack) {
    std::vector<ActivityManager::Action> lists;
    for (const auto& activity : stack) {
        const auto* host = dynamic_cast<const DialogActivity*>(activity.Get());
        // In a DialogActivity it is the dialog inside that may be a ToldAgain, not its host; other
        // screens are asked directly.
        const auto* list =
            host ? dynamic_cast<const ToldAgain*>(host->Dialog()) : dynamic_cast<const ToldAgain*>(activity.Get());
        // ShowAgain may return an empty action, which means there is nothing to repeat, and such a
        // list is left out.
        if (ActivityManager::Action show = list ? list->ShowAgain() : nullptr) lists.push_back(std::move(show));
    }
    return lists;
}

// Recognised by the tag of the dialog's owner, so SwitchToActivity finds the dialog anywhere in
// the stack, not just on top.
bool TellsOfSessionEnd(const engine::Handle<Activity>& activity) {
    const auto* host = dynamic_cast<const DialogActivity*>(activity.Get());
    return host && host->Dialog() && host->Dialog()->Owner().Tag() == SessionEndTag;
}

}  // namespace

// ---- where the stack stands ----

Activity* ActivityManager::CurrentActivity() const { return _stack.empty() ? nullptr : _stack.back().Get(); }

Activity* ActivityManager::PreviousActivity() const {
    return _stack.size() < 2 ? nullptr : _stack[_stack.size() - 2].Get();
}

// Null when the stack is empty or the top is not a DialogActivity; the cast passes a null pointer
// through.
AbstractDialog* ActivityManager::CurrentDialog() const {
    const auto* host = dynamic_cast<const DialogActivity*>(CurrentActivity());
    return host ? host->Dialog() : nullptr;
}

bool ActivityManager::EnteringActivity() { return ScreensBeingEntered > 0; }

// HasValidGameProgress has to be tested before CurrentProgress is read for the tutorial.
bool ActivityManager::AreDialogsAllowed() const {
    if (IsForcedInputActive() && !IsForcedInputBlocking()) return false;  // it would lie under a tutorial, out of reach
    return Started() && !EnteringActivity() && _gameProgressManager->HasValidGameProgress() &&
           _gameProgressManager->CurrentProgress().Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
}

// The top is dereferenced only once AreDialogsAllowed has found Started() true, so the stack has
// an entry by then.
bool ActivityManager::ArePopupsAllowed() const { return AreDialogsAllowed() && CurrentActivity()->AllowsPopups(); }

// Asks the whole stack: a screen that pauses the game time goes on doing so while others cover it.
bool ActivityManager::PauseGameTime() const {
    return std::any_of(_stack.begin(), _stack.end(), [](const auto& activity) { return activity->PauseGameTime(); });
}

std::string ActivityManager::NameOf(const Activity* activity) { return activity ? activity->Name() : "N/A"; }

// ---- moves ----

void ActivityManager::PushActivity(Activity& activity, Action prepare, Action conclude, OptionalId trackingContext) {
    CloseActivity(activity);  // there is one of each: it cannot also wait further down
    try {
        HideInformationBox();
        const std::string oldName = NameOf(CurrentActivity());
        // The new screen is not on the stack yet, so this suspends all that will lie below it. The
        // caller's prepare runs after that but before Enter, and conclude after Enter.
        UpdateVisibility(activity.IsFullScreen());
        Track("Push", oldName, activity, trackingContext);
        Fire(prepare);
        EnterTop(activity);
        Fire(conclude);
        CheckPopupsSoon();
    } catch (...) {
        Crash("Failed to push activity " + NameOf(&activity));
    }
}

void ActivityManager::SwitchToActivity(Activity& activity, Action prepare, Action conclude) {
    // While the dialog about the session's end is open, only ReconnectActivity may replace it. A
    // refused switch runs neither prepare nor conclude.
    if (std::any_of(_stack.begin(), _stack.end(), TellsOfSessionEnd) && &activity != FindScreen("ReconnectActivity"))
        return Logging::LogInfo("The session has ended: no switch to " + NameOf(&activity));
    try {
        const std::string oldName = NameOf(CurrentActivity());
        HideInformationBox();
        // Must be gathered before the loop empties the stack. During a tutorial the open lists are
        // given up instead of being shown again.
        const std::vector<Action> lists = IsTutorialRunning() ? std::vector<Action>() : ListsStillOpen(_stack);
        while (Started()) TakeOff(_stack, _stack.size() - 1, *_gameProgressManager);
        // Nothing points into the former rules any more, but they stay until the next frame: new ones may come in this
        // one, and the next screen is filled from those that are the former ones then.
        BehaviourExtension::ExecuteDelayedAction(*this, [former = std::exchange(_formerRules, {})] {});
        // The screens that were open are gone and the next one enters afresh, so ShowNewRules has
        // none left to renew.
        _rulesAreNew = false;
        for (const Action& show : lists) PopupManager().TryEnqueue(PopupType::InstantPopup, show);
        Track("Switch", oldName, activity, std::nullopt);
        Fire(prepare);
        // StoryActivity keeps its resources when the switch leads to itself or to
        // MiniGameActivity. For other destinations they are freed before the new screen enters.
        Activity* const story = FindScreen("StoryActivity");
        if (story && story != &activity && &activity != FindScreen("MiniGameActivity")) story->FreeUnusedResources();
        EnterTop(activity);
        // A switch without conclude looks for popups only if an InstantPopup waits, such as a list
        // queued again above.
        if (!conclude && !PopupManager().HasPopupTypeInQueue(PopupType::InstantPopup)) return;
        Fire(conclude);
        CheckPopupsSoon();
    } catch (...) {
        Crash("Failed to switch to activity " + NameOf(&activity) + ".");
    }
}

void ActivityManager::ResumeParentActivity(Action onConcluded) {
    if (_stack.size() < 2) return engine::EngineLog::Write(LogKind::Error, "Trying to pop last activity.");
    try {
        HideInformationBox();
        const std::string oldName = NameOf(CurrentActivity());
        // Read before the screen goes. Closing a full screen over a dialog brings back the HUD of
        // the full screen below that dialog; closing a dialog only updates the overlay of the new
        // top.
        const bool hadHud = CurrentActivity()->IsFullScreen();
        TakeOff(_stack, _stack.size() - 1, *_gameProgressManager);
        // This also suspends the new top, so its status may be set to Active only after it.
        UpdateVisibility(false);

        Activity& top = *_stack.back();
        top.Status = ActivityStatus::Active;
        _topIsNew = false;
        if (!engine::Input::Current().BackPressed()) LetPlayerLook();  // no second tap follows the back key
        top.Resume();
        // Resume may have taken this screen off the stack, and then it must not touch the HUD. If
        // Resume opened another screen, the event below is skipped, since EnterTop has seen to it.
        if (top.Status != ActivityStatus::Inactive) (hadHud ? OwnerOfHud(_stack) : top).UpdateOverlay();
        if (CurrentActivity() == &top) ActivityChanged.Fire(&top);
        Track("Pop", oldName, top, std::nullopt);
        if (top.Status != ActivityStatus::Inactive) top.ConcludeResume();
        Fire(onConcluded);
        CheckPopupsSoon();
    } catch (...) {
        Crash("Failed to resume parent activity.");
    }
}

void ActivityManager::CloseActivity(Activity& activity, Action onConcluded) {
    const auto place = std::find(_stack.begin(), _stack.end(), engine::Handle<Activity>(activity));
    // For a screen that is not on the stack onConcluded is dropped, not fired.
    if (place == _stack.end()) return;
    if (CurrentActivity() == &activity) return ResumeParentActivity(std::move(onConcluded));
    if (place == _stack.begin()) return engine::EngineLog::Write(LogKind::Error, "Trying to pop last activity.");
    try {
        TakeOff(_stack, place - _stack.begin(), *_gameProgressManager);
        // What the closed screen covered may now be seen. With two full screens under a dialog,
        // closing the upper one changes the lower from Suspend(false) to Suspend(true). The top
        // itself is left out and stays active.
        SuspendAll({_stack.begin(), _stack.end() - 1}, CurrentActivity()->IsFullScreen());
        Fire(onConcluded);
    } catch (...) {
        Crash("Failed to close activity " + NameOf(&activity));
    }
}

// Removes the entry and nothing else: no Leave, no status change, no report to the progress
// manager, and the screen below is not resumed.
void ActivityManager::DropIfOnTop(Activity& activity) {
    if (CurrentActivity() == &activity) _stack.pop_back();
}

// The caller has to suspend the screens below beforehand. The new one is on the stack before
// Enter, so a screen it opens from there lands above it.
void ActivityManager::EnterTop(Activity& activity) {
    _stack.emplace_back(activity);
    activity.Status = ActivityStatus::Active;
    _topIsNew = true;
    engine::Input::Current().LetGoOfFingers();  // they would go on moving what lies below
    LetPlayerLook();
    activity.UpdateOverlay();
    {
        // The scope closes before ActivityChanged fires, so listeners are not refused a dialog
        // because of this Enter.
        const EnteringScope entering;
        activity.Enter();
    }
    // One that has opened another while it entered is not the top: listeners have heard of the one that is.
    if (CurrentActivity() == &activity) ActivityChanged.Fire(&activity);
}

void ActivityManager::LetPlayerLook() { engine::Input::Current().Deafen(SecondsToLook); }

void ActivityManager::UpdateVisibility(bool covered) { SuspendAll(_stack, covered); }

void ActivityManager::Track(std::string_view operation, const std::string& oldName, const Activity& newActivity,
                            OptionalId trackingContext) {
    const std::string newName = newActivity.Name();
    Logging::LogInfo(std::string(operation) + ": " + oldName + " -> " + newName);
    Telemetry::Sink().SetCustomKey("Activity", newName);

    // Every move is logged, but only the shop and offers are reported to the server.
    const bool isShop = &newActivity == FindScreen("ShopActivity");
    if (!isShop && !newActivity.IsOffer()) return;
    TrackActivityChangeRequest request;
    request.SourceActivity = oldName;
    request.TargetActivity = newName;
    request.Context = trackingContext;
    // Delayed so that OnShopEntered and the message do not run in the middle of the move. The
    // request is copied, as the local one is gone by then.
    BehaviourExtension::ExecuteDelayedAction(*this, [this, isShop, request] {
        if (isShop) OnShopEntered.Fire(request.Context);
        _serverConnector->SendMainServiceMessage(request, true);
    });
}

void ActivityManager::CheckPopupsSoon() {
    BehaviourExtension::ExecuteDelayedAction(*this, PopupCheckDelay, [this] { ShowPopupsIfNeeded(); });
}

// Runs one popup per call. If it opened a screen, no new check is planned here; going back from
// that screen plans the next.
void ActivityManager::ShowPopupsIfNeeded() {
    const Activity* const top = CurrentActivity();
    const Action popup = PopupManager().TryDequeue();
    if (!popup) return;
    popup();
    if (CurrentActivity() == top) CheckPopupsSoon();  // it had nothing to show, and the next one its turn
}

// May only be called from a catch block, because the bare throw picks up the exception being
// handled.
void ActivityManager::Crash(const std::string& message) {
    const bool quitting = engine::Device::Current().Quitting;
    const std::string line = quitting ? message + ". Ignored because quitting." : "FATAL: " + message;
    try {
        throw;
    } catch (const std::exception& error) {
        Logging::LogException(line, error);
    } catch (...) {
        Logging::LogException(line, Exception("Unknown error"));
    }
    if (quitting) return;
    // Quitting is put off so that the failed move can return to its callers first.
    BehaviourExtension::ExecuteDelayedAction(*this, [] {
        engine::Services::Current().CrashReports->ReportException(Exception("Force quit."));
        engine::Device::Current().Quit();
    });
}

// ---- new rules ----

// The player's state does not follow them before all have heard, and until then no old price is to be tapped.
void ActivityManager::KeepFormerRules() {
    // Several sets of rules may arrive before the next switch, so the former ones gather in a
    // list. Screens may point into any of them until then.
    _formerRules.push_back(std::exchange(_rules, _configurationManager->LogicConfiguration()));
    _rulesAreNew = true;
    LetPlayerLook();
}

// A lesson points at what is open, so that stays until it is over.
void ActivityManager::ShowNewRules() {
    // An early return leaves _rulesAreNew set, so each following frame tries again.
    if (!_rulesAreNew || !Started() || EnteringActivity() || !_gameProgressManager->HasValidGameProgress()) return;
    if (IsForcedInputActive() || IsTutorialRunning()) return;
    // Reset before the loop: rules that arrive while the screens are renewed set it again and get
    // a pass of their own.
    _rulesAreNew = false;
    HideInformationBox();
    // Goes over a copy, since TakeNewRules and CloseActivity can both change the stack.
    for (const engine::Handle<Activity>& screen : std::vector(_stack)) {
        if (!screen || screen->Status == ActivityStatus::Inactive) continue;
        try {
            screen->TakeNewRules();
        } catch (const std::exception& error) {
            Logging::LogInfo(NameOf(screen.Get()) + " has nothing to show under the new rules: " + error.what());
            CloseActivity(*screen);
        }
    }
    _gameProgressManager->OnRenewed.Fire();
}

// ---- the back key ----

bool ActivityManager::TakesBackKey() const { return !_topIsNew || !engine::Input::Current().IsDeaf(); }

void ActivityManager::OnFrame() {
    ShowNewRules();
    // A screen just entered ignores the key while input is deaf; one that was uncovered takes it
    // at once. The new rules come first, so the key acts on renewed screens.
    if (engine::Input::Current().BackPressed() && TakesBackKey()) HandleBackAction();
}

void ActivityManager::HandleBackAction() {
    if (!Started() || !CustomButton::IsClickingAllowed()) return;
    if (IsTutorialRunning()) return ExecuteAndroidQuit();
    if (IsForcedInputActive()) {  // a tip or an explanation; what lies below it must stay
        IForcedInputMask* const mask = _forcedInputMask->Get<IForcedInputMask>();
        // If there is no message to dismiss, the key counts towards quitting and is not handed to
        // the screen underneath.
        if (!mask || !mask->DismissMessage()) ExecuteAndroidQuit();
        return;
    }
    // The top screen may use the key up by returning true; only otherwise is it closed.
    if (CurrentActivity()->HandleBackAction()) return;
    _stack.size() > 1 ? ResumeParentActivity() : ExecuteAndroidQuit();
}

void ActivityManager::ExecuteAndroidQuit() {
    const int64_t now = TimeProvider::Instance().TimeMillis();
    // With a toast at 10,000 ms, a press up to 13,000 quits, while one at 13,001 shows the toast
    // again and starts the time anew.
    if (!_lastQuitToastShownMillis || *_lastQuitToastShownMillis + QuitToastDuration < now) {
        _lastQuitToastShownMillis = now;
        return ToastHelper::MakeToast(Language::GetText("toast.press_back_to_exit"), QuitToastDuration);
    }
    CrashDetection::SetPauseSuccessful(true);
    Logging::LogInfo("Quitting app due to \"Back\" button");
    engine::Device::Current().Quit();
}

}  // namespace morvik

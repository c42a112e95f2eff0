/*
 * Signs the player in to the platform's game service and reports that identity to the server,
 * which links it, switches accounts or asks for a choice. ForceSignIn starts the platform half,
 * and success comes back through SetCredentials, whose routine waits for connection and progress
 * before it has the request sent. The two halves call each other through their interfaces, so the
 * listener must be set before the first sign-in. An offline failure starts the routine again.
 */
#include "screens/options/accounts/social_login_helper.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/achievements/achievements_helper.h"
#include "client/services/analytics/firebase_events.h"
#include "client/services/app_flow.h"
#include "client/session/server_connector.h"
#include "core/support/build_info.h"
#include "core/support/logging.h"
#include "engine/services/game_service.h"
#include "engine/services/services.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/options/accounts/account_dialogs.h"
#include "screens/options/openers.h"
#include "screens/startup/conductor.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(SocialLoginHelper) = {INJECT(_serverConnector), INJECT(_activityManager)};

COMPONENT_FIELDS(AndroidSocialLoginHelper) = {INJECT(_activityManager), INJECT(_achievementsHelper),
                                              INJECT(_serverConnector)};

void SocialLoginHelper::Initialize() {
    ZorBehaviour::Initialize();
    // Cleared again in OnDestroyed, since the function holds a bare this and would outlive the
    // object.
    AppFlow::SocialLoginInProgress = [this] { return _loggingIn; };
    _platformLoginService = &Owner().Add<AndroidSocialLoginHelper>();
    // Comes before the sign-in: with a player already known, TrySignIn calls SetCredentials on the
    // listener before it returns.
    _platformLoginService->Initialize(*this);
    ForceSignIn(true);
}

void SocialLoginHelper::OnDestroyed() { AppFlow::SocialLoginInProgress = nullptr; }

void SocialLoginHelper::ForceSignIn(bool silent) {
    Logging::LogInfo("SLH: sign-in started");
    // Flag and timer are set before TrySignIn, which can succeed within the call; set afterwards,
    // the flag would stay on and the login time would go unreported.
    _loggingIn = true;
    _askedByPlayer = !silent;
    _signInDurationTimer = RealTimer::Start();
    _platformLoginService->TrySignIn(silent);
}

void SocialLoginHelper::SetCredentials(const morvik::SocialCredentials& credentials) {
    Logging::LogInfo("SLH: logged in as " + credentials.ToString());
    // Must run while _loggingIn still holds, or it would return without a report.
    TrackLoginTime(true);
    SocialCredentials = credentials;
    _loggingIn = false;
    OnSignInSuccess.Fire();
    StartRoutine(SocialLoginRoutine(credentials, false, false));
}

void SocialLoginHelper::OnSignedOut() {
    // Clears the credentials first, so that handlers of OnSignOut find IsLoggedIn false.
    Reset();
    OnSignOut.Fire();
}

void SocialLoginHelper::Reset() {
    Logging::LogInfo("SLH: reset credentials");
    TrackLoginTime(false);
    SocialCredentials.reset();
    _loggingIn = false;
}

// Reports an attempt once: a finished one has cleared _loggingIn, and the timer is deactivated
// after the report. Signing out long after a success is therefore not counted as a failed login.
void SocialLoginHelper::TrackLoginTime(bool wasSuccess) {
    if (!_signInDurationTimer.Active() || !_loggingIn) return;
    FirebaseEvents::SocialLogin(_signInDurationTimer.ElapsedMillis(), wasSuccess);
    _signInDurationTimer.Deactivate();
}

// Takes the credentials by value, since a reference could dangle once the routine has yielded.
Routine SocialLoginHelper::SocialLoginRoutine(morvik::SocialCredentials credentials, bool confirmSwitch,
                                              bool forceNewAuthCode) {
    // The answer may ask for a comparison with the present account, whose state must be here by then.
    while (!_serverConnector->MainServiceConnected() || !_activityManager->ProgressManager().HasValidGameProgress()) {
        co_yield NextFrame();
    }
    _platformLoginService->SendSocialLoginRequestWithAuthCodeIfNeeded(credentials, confirmSwitch, forceNewAuthCode);
}

void SocialLoginHelper::SendSocialLoginRequest(const morvik::SocialCredentials& credentials, bool confirmSwitch) {
    SocialLoginRequest request;
    request.SocialLogin = credentials;
    request.ConfirmSwitch = confirmSwitch;
    request.Debug = BuildInfo::FullVersion();
    // Whoever was torn out of his confirmation is asked anew.
    const engine::Handle<AbstractDialog> confirmation = confirmSwitch ? _activityManager->CurrentDialog() : nullptr;
    // byItself is settled now, because a later sign-in may change _askedByPlayer before the
    // answer. If the question is still open after an offline error, the request is repeated as
    // confirmed; if it has gone, the repeat is unconfirmed and the server can demand a choice
    // again.
    _serverConnector->SendMainServiceRequest<SocialLoginResponse>(
        request,
        [this, credentials](const SocialLoginResponse& response) { OnSocialLoginResponse(credentials, response); },
        [self = engine::Handle(*this), credentials, confirmation,
         byItself = !_askedByPlayer && !confirmSwitch](const std::string& error) {
            // What the app does at each start must not end each session.
            if (error != "offline" && byItself) return Logging::LogWarning("SLH: social login refused: " + error);
            if (error != "offline") return Conductor::ErrorOccurred(error);
            // Its code may have served already.
            if (self) self->StartRoutine(self->SocialLoginRoutine(credentials, bool(confirmation), true));
        });
}

void SocialLoginHelper::OnSocialLoginResponse(const morvik::SocialCredentials& credentials,
                                              const SocialLoginResponse& response) {
    switch (response.Result) {
        case SocialLoginResult::NotChanged: return Logging::LogInfo("Social login succeeded, no changes");
        case SocialLoginResult::Linked: return Logging::LogInfo("Social login succeeded, account linked");
        case SocialLoginResult::Switched: return Conductor::Instance().SwitchAccount();
        case SocialLoginResult::NeedConfirmation:
            Logging::LogInfo("Social login requires account switch confirmation");
            if (!response.OtherAccount) return;  // nothing to compare with
            // A silent sign-in leaves the two games alone once the player has chosen between them;
            // one that he asked for brings the question up again.
            if (!_askedByPlayer && HasChosenGame(_serverConnector->PlayerId(), response.OtherAccount->Id)) return;
            // The flag stays set until AskWhichGame ends, so a further answer of this kind adds no
            // second question.
            if (!std::exchange(_asking, true)) StartRoutine(AskWhichGame(credentials, *response.OtherAccount));
    }
}

// Not over a lesson, which would take the question away. Newcomers are asked at once: they may have a game already.
bool SocialLoginHelper::MayAsk(bool again) const {
    if (!_activityManager->ProgressManager().HasValidGameProgress()) return false;
    const TutorialsState& tutorials = *_activityManager->ProgressManager().CurrentProgress().Tutorials;
    // Holds for the first question alone: a repeat has to wait until popups are allowed and no
    // lesson is in the way.
    if (!again && !tutorials.IsTutorialCompleted(TutorialType::Onboarding)) return true;
    const TutorialType lesson = tutorials.CurrentTutorialType;
    // These two lessons do not hold the question back; during another one, the routine tries again
    // in the next frame.
    const bool waitsForWar = lesson == TutorialType::WarPreparation || lesson == TutorialType::WarStarted;
    return _activityManager->ArePopupsAllowed() && (lesson == TutorialType::None || waitsForWar);
}

// Until it is answered.
Routine SocialLoginHelper::AskWhichGame(morvik::SocialCredentials credentials, AccountOverview otherAccount) {
    bool again = false;
    // Asks at least once, and again while no choice is known for this pair of accounts, so closing
    // the dialog without an answer brings it back.
    do {
        while (!MayAsk(again)) co_yield NextFrame();
        // The answer goes out as confirmed and with a new auth code, since the earlier request may
        // have used up the old one.
        ShowSwitchAccountsDialog(*_activityManager, otherAccount, [this, credentials] {
            _platformLoginService->SendSocialLoginRequestWithAuthCodeIfNeeded(credentials, true, true);
        });
        const engine::Handle<AbstractDialog> question = _activityManager->CurrentDialog();
        while (question) co_yield NextFrame();
        again = true;
    } while (!HasChosenGame(_serverConnector->PlayerId(), otherAccount.Id));
    _asking = false;
}

// ---- the platform's half ----

void AndroidSocialLoginHelper::TrySignIn(bool silent) {
    _authenticationTimer = RealTimer::Start();
    Logging::LogInfo(silent ? "TrySignIn start silently" : "TrySignIn start");
    engine::GameService& service = *engine::Services::Current().Game;
    const std::optional<engine::GameServicePlayer> player = service.Player();
    if (player && !player->Id.empty()) {
        Logging::LogInfo("SLH: Already authenticated in Play Game Services with user " + player->Id +
                         ". Just calling successHandler");
        return OnPlatformSuccess();
    }
    Logging::LogInfo(std::string("SLH: Authenticating local player. Currently authenticated: ") +
                     (player ? "True" : "False") + " Current Id: ");
    // The component may be gone when the service answers, so the callback checks a handle.
    const auto answer = [self = engine::Handle(*this), silent](engine::SignInResult result) {
        if (self) self->OnAuthenticated(result, silent);
    };
    silent ? service.SignInSilently(answer) : service.SignIn(answer);
}

void AndroidSocialLoginHelper::OnAuthenticated(engine::SignInResult result, bool silent) {
    switch (result) {
        case engine::SignInResult::Success:
            Logging::LogInfo("SLH: PGS authentication succeeded");
            return OnPlatformSuccess();
        case engine::SignInResult::Cancelled:
            Logging::LogInfo("SLH: PGS authentication canceled");
            return _listener->Reset();
        case engine::SignInResult::InternalError:
            Logging::LogInfo("SLH: PGS authentication error");
            // A silent failure is followed by one open try, which cannot loop because it is no
            // longer silent. Reset is left out here, so the sign-in still counts as running and
            // its timer covers both tries.
            if (silent) return BehaviourExtension::ExecuteDelayedAction(*this, [this] { TrySignIn(false); });
            BehaviourExtension::StartTask(*this, ShowLoginFailedDialogWhenReady());
            return _listener->Reset();
    }
}

void AndroidSocialLoginHelper::OnPlatformSuccess() {
    // value() throws without a player, so this may run only after a success or after a check of
    // the player, as in both callers.
    const engine::GameServicePlayer player = engine::Services::Current().Game->Player().value();
    _listener->SetCredentials(SocialCredentials(player.Id, player.Name));
    _achievementsHelper->CompletePendingAchievements();
}

void AndroidSocialLoginHelper::SendSocialLoginRequestWithAuthCodeIfNeeded(const SocialCredentials& credentials,
                                                                          bool confirmSwitch, bool forceNewAuthCode) {
    // A code is fresh if it is not empty and at most 480000 ms, eight minutes, have passed since
    // TrySignIn. At 480001 ms, or when forced, a new one is requested and the login is sent from
    // the callback.
    const bool fresh = !credentials.GoogleAuthCode.value_or("").empty() &&
                       _authenticationTimer.ElapsedMillis() <= AuthenticationExpirationMillis;
    if (fresh && !forceNewAuthCode) return _listener->SendSocialLoginRequest(credentials, confirmSwitch);
    engine::Services::Current().Game->RequestServerCode(
        true, [self = engine::Handle(*this), credentials, confirmSwitch](const std::string& code) {
            if (self) self->SendSocialLoginRequestWithAuthCode(credentials, code, confirmSwitch);
        });
}

// The credentials are a copy: the new code goes into this request, while those kept by the
// listener stay as they were.
void AndroidSocialLoginHelper::SendSocialLoginRequestWithAuthCode(SocialCredentials credentials,
                                                                  const std::string& authCode, bool confirmSwitch) {
    Logging::LogInfo("SLH: Got another auth code");
    // Without a code no request is sent; the player may retry or cancel instead.
    if (authCode.empty()) {
        BehaviourExtension::StartTask(*this, ShowLoginFailedDialogWhenReady());
        return;
    }
    credentials.GoogleAuthCode = authCode;
    _listener->SendSocialLoginRequest(credentials, confirmSwitch);
}

// Yields before its first check, so the dialog comes a frame later at the earliest. Cancel goes
// through OnSignedOut and so fires OnSignOut; retry signs in openly.
Routine AndroidSocialLoginHelper::ShowLoginFailedDialogWhenReady() {
    do {
        co_yield NextFrame();
    } while (!_activityManager->Started() && !_serverConnector->MainServiceConnected());
    _activityManager->ShowPriorityDialog(
        "GooglePlayLoginFailed", "dialog.loginfailure.title", {}, "dialog.loginfailure.message", 5, false,
        DialogType::DecisionNeeded, DialogSize::Default,
        {{"common.cancel", _activityManager->CloseThen([this] { _listener->OnSignedOut(); }), ButtonStyle::Normal},
         {"common.retry", _activityManager->CloseThen([this] { TrySignIn(false); }), ButtonStyle::Green}});
}

}  // namespace morvik

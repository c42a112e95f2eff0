/*
 * Runs the social network login as a state machine and has the game server confirm what the
 * network says. Once configuration, progress and tracking status are known, the network is
 * initialized; credentials then come from an existing session or from a new login. SetCredentials
 * stores them, and OnProgressChanged sends them to the server as soon as progress and connection
 * allow. The server's answer alone leads to LoggedIn, while failures end in Reset. Changes of
 * state go through SetState, which tells the listeners.
 */
#include "screens/options/accounts/facebook_login_helper.h"

#include <openssl/sha.h>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/analytics/analytics_manager.h"
#include "client/services/app_flow.h"
#include "client/services/feature_status.h"
#include "client/services/links/deep_link_manager.h"
#include "client/services/tracking/tracking_manager.h"
#include "client/session/server_connector.h"
#include "core/support/logging.h"
#include "engine/services/services.h"
#include "engine/services/social_network.h"
#include "net/messages/account_messages.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

COMPONENT_FIELDS(FacebookSocialLoginHelper) = {
    INJECT(_serverConnector),
    INJECT(_activityManager),
    INJECT(_progressManager),
    INJECT(_trackingManager),
};

namespace {

engine::SocialNetwork& Network() { return *engine::Services::Current().Social; }

// Without a profile this gives an empty id, which the callers test for, so a missing profile and a
// profile without an id are handled alike.
std::string NetworkUserId() { return Network().Profile().value_or(engine::SocialProfile()).UserId; }

}  // namespace

// ---- starting ----

void FacebookSocialLoginHelper::Initialize() {
    // Credentials can be there before the progress or the connection is. New progress is therefore
    // one of the moments at which a waiting login is sent to the server.
    _subscriptions.push_back(_progressManager->OnProgressSet.Subscribe(
        [this](const GameProgress&, UpdateProgressReason) { OnProgressChanged(); }));
    _subscriptions.push_back(
        AppFlow::ReturnedFromBackground.Subscribe([this](bool newSession) { OnApplicationResume(newSession); }));
    // A line that comes back by itself sets no state, and a login that ended without one would wait for ever.
    _subscriptions.push_back(_serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        // An empty id means that the network has not answered yet, so there is nothing to send.
        if (connected && !_id.empty() && _progressManager->HasValidGameProgress()) OnProgressChanged();
    }));
    // The first start counts as a new session.
    StartIfNeeded(true);
    ZorBehaviour::Initialize();
}

void FacebookSocialLoginHelper::OnApplicationResume(bool newSession) {
    // While the network is still initializing, the second branch does nothing, because
    // StartIfNeeded acts in NotInitialized alone.
    Network().Initialized() ? TrackAppActivation(newSession) : StartIfNeeded(newSession);
}

void FacebookSocialLoginHelper::SetState(State state) {
    // The state is stored before the events fire, since listeners read it back through
    // CurrentState. The events fire even if the state stays the same, as when SignIn and then
    // SetCredentials both set LoggingIn. Whatever listeners read besides, such as User, must be
    // set before this call.
    _state = state;
    OnStateChange.Fire();
    FeatureStatus::SocialLoginChanged.Fire();
    AnalyticsManager::SetFacebookConnected(state == State::LoggedIn);
}

void FacebookSocialLoginHelper::StartIfNeeded(bool newSession) {
    // No path leads back to NotInitialized, so the routine is started once in the life of this
    // object.
    if (_state != State::NotInitialized) return;
    SetState(State::Initializing);
    StartRoutine(LazyInit(newSession));
}

Routine FacebookSocialLoginHelper::LazyInit(bool newSession) {
    Logging::LogInfo("FLH: Starting to initialize FB");
    // Looks again each frame until both are known. The tracking status has to be settled first, as
    // it decides whether the activation is reported and which kind of login is used.
    while (!_progressManager->IsConfigAndProgressReady() || !_trackingManager->IsTrackingStatusKnown())
        co_yield NextFrame();
    // The answer may come after this object is gone, so the callback holds a handle and tests it
    // instead of relying on a bare pointer.
    Network().Initialize([self = engine::Handle(*this), newSession] {
        if (self) self->OnInitComplete(newSession);
    });
}

void FacebookSocialLoginHelper::OnInitComplete(bool newSession) {
    Logging::LogInfo(std::string("FLH: Init complete, loggedIn: ") + (Network().LoggedIn() ? "True" : "False"));
    // The limits are brought up to date before the activation is reported, so that the report
    // already falls under them.
    _trackingManager->UpdateTrackingLimits();
    TrackAppActivation(newSession);
    // A session the network still holds is taken up without asking the player, but it goes through
    // the server's check like a new login.
    Network().LoggedIn() ? UseExistingCredentials() : Reset();
}

void FacebookSocialLoginHelper::TrackAppActivation(bool newSession) {
    if (!_trackingManager->CanBeTracked()) return;
    Network().ActivateApp();
    // Coming back within the same session activates the app and asks for a link, but does not log
    // this event again.
    if (newSession) Network().LogEvent("fb_mobile_activate_app", {}, {});
    Network().RequestAppLink(&DeepLinkManager::OnFacebookDeepLink);
}

// ---- the network's login ----

std::string FacebookSocialLoginHelper::LimitedLoginNonce() const {
    // The nonce is derived from the player id, so it need not be stored: FindLimitedLoginFault
    // computes it again and compares. The 32 bytes of the digest become 64 hexadecimal digits.
    constexpr std::string_view Digits = "0123456789ABCDEF";
    const std::string& playerId = _serverConnector->PlayerId();
    uint8_t digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const uint8_t*>(playerId.data()), playerId.size(), digest);
    std::string nonce;
    // The high half of a byte comes first: 0xAF gives 10 and 15, thus "AF".
    for (const uint8_t byte : digest) (nonce += Digits[byte >> 4]) += Digits[byte & 15];
    return nonce;
}

void FacebookSocialLoginHelper::SignIn() {
    // If the network is already logged in, no login window is needed and its credentials go
    // straight to the server.
    if (Network().LoggedIn()) return UseExistingCredentials();
    SetState(State::LoggingIn);
    // Fixed for the whole login: the answer is judged by the kind that was started, even if the
    // tracking permission changes in between.
    const bool classic = _trackingManager->CanBeTracked();
    const auto answer = [self = engine::Handle(*this), classic](const engine::SocialLogin& result) {
        if (self) self->OnLoginResult(result, classic ? FacebookLoginType::Classic : FacebookLoginType::Limited);
    };
    Logging::LogInfo(classic ? "FLH: Starting classic login" : "FLH: Starting limited login");
    classic ? Network().LoginClassic("public_profile", answer) : Network().LoginLimited(LimitedLoginNonce(), answer);
}

void FacebookSocialLoginHelper::SignOut() {
    // Reset alone would leave the network's session in place, and the next start would take it up
    // again.
    if (Network().LoggedIn()) Network().Logout();
    Reset();
}

void FacebookSocialLoginHelper::OnLoginResult(const engine::SocialLogin& result, FacebookLoginType loginType) {
    if (!VerifyLoginResult(result, loginType)) return Reset();
    // The token can be read without a test here, because VerifyLoginResult has made sure that a
    // limited login has one. The user id comes from the profile, while a classic token carries its
    // own.
    if (loginType == FacebookLoginType::Limited)
        return SetCredentials(NetworkUserId(), loginType, Network().LimitedToken()->Text);
    const engine::SocialToken token = Network().ClassicToken().value_or(engine::SocialToken());
    SetCredentials(token.UserId, loginType, token.Text);
}

bool FacebookSocialLoginHelper::VerifyLoginResult(const engine::SocialLogin& result,
                                                  FacebookLoginType loginType) const {
    const std::string type(NameOf(loginType));
    std::string fault;
    // The order matters: an error is reported before anything else, and the token is examined once
    // the network says that someone is logged in. Cancelling is the player's own choice, so it is
    // logged as information and not as a warning.
    if (!result.Error.empty()) {
        fault = "failed " + type + " due to error: " + result.Error;
    } else if (result.Cancelled) {
        Logging::LogInfo("FLH: " + type + " was cancelled");
        return false;
    } else if (!Network().LoggedIn()) {
        fault = type + " completed without a logged-in user";
    } else if (loginType == FacebookLoginType::Limited) {
        fault = FindLimitedLoginFault();
    }
    if (!fault.empty()) Logging::LogWarning("FLH: " + fault);
    return fault.empty();
}

std::string FacebookSocialLoginHelper::FindLimitedLoginFault() const {
    const std::optional<engine::SocialToken> token = Network().LimitedToken();
    if (!token) return "Null AuthenticationToken after limited login";
    // Ties the token to this player. If the login began as player "A" and the id is "B" when the
    // answer comes, the two hashes differ and the login is dropped.
    if (token->Nonce != LimitedLoginNonce())
        return "Limited login nonce " + token->Nonce + " was not expected " + LimitedLoginNonce();
    if (token->Text.empty()) return "Limited login token string was empty";
    if (!Network().Profile()) return "Null profile after limited loging";
    return NetworkUserId().empty() ? "Limited login userId was empty" : "";
}

void FacebookSocialLoginHelper::UseExistingCredentials() {
    // A classic token goes first; the limited one is looked at if there is none.
    if (const auto classic = Network().ClassicToken())
        return SetCredentials(classic->UserId, FacebookLoginType::Classic, classic->Text);
    const std::optional<engine::SocialToken> limited = Network().LimitedToken();
    if (!limited || limited->Nonce.empty() || limited->Text.empty()) {
        Logging::LogWarning(
            "FLH: Failed to get existing credentials, CurrentAccessToken and AuthenticationToken were empty/invalid");
    } else if (NetworkUserId().empty()) {
        Logging::LogWarning("FLH: Failed to use existing limited login credentials profile was empty");
    } else {
        return SetCredentials(NetworkUserId(), FacebookLoginType::Limited, limited->Text);
    }
    // Reached when no usable credentials were found. It sets NotLoggedIn, so the player can try
    // again instead of being left in a state that waits.
    Reset();
}

void FacebookSocialLoginHelper::SetCredentials(std::string userId, FacebookLoginType loginType, std::string token) {
    _id = std::move(userId);
    _loginType = loginType;
    _token = std::move(token);
    Logging::LogInfo("FLH: Credentials of " + _id + ", " + std::string(NameOf(loginType)));
    // OnProgressChanged ignores other states, and at the start of the game this is reached from
    // Initializing, so the state must be set before the call below.
    SetState(State::LoggingIn);
    // If progress or connection is missing, the credentials simply wait; the subscriptions made in
    // Initialize send them later.
    if (_progressManager->HasValidGameProgress() && _serverConnector->MainServiceConnected()) OnProgressChanged();
}

void FacebookSocialLoginHelper::Reset() {
    // Cleared before SetState, so that listeners find no user in the new state. The network's own
    // session is not touched, and SignIn can still use it.
    User.reset();
    _id.clear();  // a state that is set during the next login has nothing to validate yet
    _token.clear();
    _loginType = FacebookLoginType::Unknown;
    SetState(State::NotLoggedIn);
}

// ---- the server's word ----

void FacebookSocialLoginHelper::OnProgressChanged() {
    // Progress also changes for reasons that have nothing to do with the login. Outside LoggingIn
    // there is nothing to confirm.
    if (_state != State::LoggingIn) return;
    if (_id.empty()) return Logging::LogWarning("FLH: OnProgressChanged but _id is null");
    const bool classic = _loginType == FacebookLoginType::Classic;
    if (_token.empty()) {
        Logging::LogWarning(classic ? "FLH: tried to login with no authentication token"
                                    : "FLH: Tried to do limited login without credentials");
        return OnFacebookLoginFailure("");
    }
    Logging::LogInfo(classic ? "FLH: Validating classic login information"
                             : "FLH: Validating limited login information");
    FacebookLoginRequest request;
    request.Id = _id;
    if (classic) {
        request.AuthToken = _token;
    } else {
        const std::string name = Network().Profile().value_or(engine::SocialProfile()).Name;
        // The request carries a name for a limited login. If the profile has none, the id stands
        // in: user "42" without a name is sent as "42".
        request.LimitedLoginUserName = name.empty() ? _id : name;
        request.LimitedLoginTokenString = _token;
    }
    _serverConnector->SendMainServiceRequest<FacebookLoginOkResponse>(
        request, [this](const FacebookLoginOkResponse& response) { OnFacebookLoginSuccess(response); },
        [this](const std::string& error) { OnFacebookLoginFailure(error); });
}

void FacebookSocialLoginHelper::OnFacebookLoginSuccess(const FacebookLoginOkResponse& response) {
    // The login may have changed while the request was under way; an answer about another user
    // must not confirm the present one.
    if (response.Id != _id) return;
    // The user is set before the state, because listeners read the name as soon as they hear of
    // LoggedIn.
    User = FacebookUser{_id, response.FullName};
    SetState(State::LoggedIn);
    // Validity is tested first, as the shop can be read only from valid progress. A player who has
    // had the reward needs no refresh. By now the state is LoggedIn, so new progress does not
    // start another validation.
    if (!_progressManager->HasValidGameProgress() || _progressManager->CurrentProgress().Shop->FacebookRewardReceived)
        return;
    _progressManager->TriggerProgressRefresh();
    AnalyticsManager::TrackFacebookConnectReward();
}

void FacebookSocialLoginHelper::OnFacebookLoginFailure(const std::string& error) {
    // The text is empty when the token was missing. In that case, and for "offline", Reset keeps
    // the network's session, so the next SignIn can go straight to its credentials; other errors
    // end that session too.
    Logging::LogInfo("FLH: Validating facebook login failed: " + error);
    // What the server refuses now it would refuse at each start, with this dialog.
    error.empty() || error == "offline" ? Reset() : SignOut();
    _activityManager->ShowSimpleDialog("FacebookError", "dialog.facebook.error.title", "dialog.facebook.error.message");
}

}  // namespace morvik

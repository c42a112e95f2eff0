#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "core/json/enum_names.h"

namespace morvik {

namespace engine {
struct SocialLogin;
}
class ActivityManager;
class FacebookLoginOkResponse;
class GameProgressManager;
class ServerConnector;
class TrackingManager;

MORVIK_ENUM(FacebookLoginType, Unknown, Classic, Limited)

struct FacebookUser {
    std::string Id;
    std::string Name;
};

// The connection to the social network. It starts only when it is known whether the player may be tracked; one who may
// not gets the limited login. A login counts once the server has confirmed it.
class FacebookSocialLoginHelper : public ZorBehaviour {
public:
    enum class State { NotInitialized, Initializing, NotLoggedIn, LoggingIn, LoggedIn };

    std::optional<FacebookUser> User;
    Event<> OnStateChange;

    State CurrentState() const { return _state; }
    void SignIn();
    void SignOut();
    void OnApplicationResume(bool newSession);
    std::string LimitedLoginNonce() const;

protected:
    void Initialize() override;

private:
    void SetState(State state);
    void StartIfNeeded(bool newSession);
    Routine LazyInit(bool newSession);
    void OnInitComplete(bool newSession);
    void TrackAppActivation(bool newSession);
    bool VerifyLoginResult(const engine::SocialLogin& result, FacebookLoginType loginType) const;
    std::string FindLimitedLoginFault() const;
    void OnLoginResult(const engine::SocialLogin& result, FacebookLoginType loginType);
    void UseExistingCredentials();
    void SetCredentials(std::string userId, FacebookLoginType loginType, std::string token);
    void OnProgressChanged();
    void OnFacebookLoginSuccess(const FacebookLoginOkResponse& response);
    void OnFacebookLoginFailure(const std::string& error);
    void Reset();

    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<TrackingManager> _trackingManager;
    std::vector<Subscription> _subscriptions;

    State _state = State::NotInitialized;
    FacebookLoginType _loginType = FacebookLoginType::Unknown;
    std::string _id;
    std::string _token;  // of either kind of login; a secret

    COMPONENT(FacebookSocialLoginHelper, ZorBehaviour)
};

}  // namespace morvik

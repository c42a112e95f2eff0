#pragma once

#include <optional>
#include <string>

#include "client/runtime/zor_behaviour.h"
#include "core/time/real_timer.h"
#include "net/messages/account_messages.h"

namespace morvik {

namespace engine {
enum class SignInResult : int32_t;
}
class AchievementsHelper;
class ActivityManager;
class ServerConnector;

// What the platform's half of the sign-in calls.
class ISocialLoginListener {
public:
    virtual ~ISocialLoginListener() = default;
    virtual bool IsLoggedIn() const = 0;
    virtual bool LoggingIn() const = 0;
    virtual void SetCredentials(const SocialCredentials& credentials) = 0;
    virtual void OnSignedOut() = 0;
    virtual void SignIn() = 0;
    virtual void Reset() = 0;
    virtual void SendSocialLoginRequest(const SocialCredentials& credentials, bool confirmSwitch) = 0;
};

class IPlatformLoginHelper {
public:
    virtual ~IPlatformLoginHelper() = default;
    virtual void Initialize(ISocialLoginListener& listener) = 0;
    virtual void TrySignIn(bool silent) = 0;
    virtual void SignOut() = 0;
    // Has the listener send the credentials, with a proof that is fresh enough.
    virtual void SendSocialLoginRequestWithAuthCodeIfNeeded(const SocialCredentials& credentials, bool confirmSwitch,
                                                            bool forceNewAuthCode) = 0;
};

// Signs the player in to the platform's game service, and has the server tie that identity to the account. When it
// belongs to another account, the player chooses between the two.
class SocialLoginHelper : public ZorBehaviour, public ISocialLoginListener {
public:
    std::optional<morvik::SocialCredentials> SocialCredentials;  // none while signed out
    Event<> OnSignInSuccess;
    Event<> OnSignOut;

    void ForceSignIn(bool silent);
    void SignOut() { _platformLoginService->SignOut(); }

    bool IsLoggedIn() const override { return SocialCredentials.has_value(); }
    bool LoggingIn() const override { return _loggingIn; }
    void SetCredentials(const morvik::SocialCredentials& credentials) override;
    void OnSignedOut() override;
    void SignIn() override { ForceSignIn(true); }
    void Reset() override;
    void SendSocialLoginRequest(const morvik::SocialCredentials& credentials, bool confirmSwitch) override;

protected:
    void Initialize() override;
    void OnDestroyed() override;

private:
    Routine SocialLoginRoutine(morvik::SocialCredentials credentials, bool confirmSwitch, bool forceNewAuthCode);
    bool MayAsk(bool again) const;
    Routine AskWhichGame(morvik::SocialCredentials credentials, AccountOverview otherAccount);
    void OnSocialLoginResponse(const morvik::SocialCredentials& credentials, const SocialLoginResponse& response);
    void TrackLoginTime(bool wasSuccess);

    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<ActivityManager> _activityManager;
    IPlatformLoginHelper* _platformLoginService = nullptr;  // on the same object
    RealTimer _signInDurationTimer;
    bool _loggingIn = false;
    bool _askedByPlayer = false;  // to sign in; otherwise the app's start does
    bool _asking = false;         // which of his games the player wants

    COMPONENT(SocialLoginHelper, ZorBehaviour)
};

// This platform's half: it talks to the game service, and keeps its one-time code for the server fresh.
class AndroidSocialLoginHelper : public ZorSingletonBehavior, public IPlatformLoginHelper {
public:
    static constexpr int64_t AuthenticationExpirationMillis = 480000;

    void Initialize(ISocialLoginListener& listener) override { _listener = &listener; }
    void TrySignIn(bool silent) override;
    void SignOut() override { _listener->OnSignedOut(); }
    void SendSocialLoginRequestWithAuthCodeIfNeeded(const SocialCredentials& credentials, bool confirmSwitch,
                                                    bool forceNewAuthCode) override;

protected:
    using ZorSingletonBehavior::Initialize;

private:
    void OnAuthenticated(engine::SignInResult result, bool silent);
    void OnPlatformSuccess();
    void SendSocialLoginRequestWithAuthCode(SocialCredentials credentials, const std::string& authCode,
                                            bool confirmSwitch);
    Routine ShowLoginFailedDialogWhenReady();

    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AchievementsHelper> _achievementsHelper;
    engine::Handle<ServerConnector> _serverConnector;
    ISocialLoginListener* _listener = nullptr;  // on the same object
    RealTimer _authenticationTimer;

    COMPONENT(AndroidSocialLoginHelper, ZorSingletonBehavior)
};

}  // namespace morvik

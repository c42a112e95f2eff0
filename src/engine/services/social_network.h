#pragma once

#include <optional>

#include "core/support/event.h"
#include "engine/services/analytics.h"

namespace morvik::engine {

struct SocialToken {
    std::string UserId;  // of a classic login
    std::string Text;
    std::string Nonce;  // of a limited login
};

struct SocialProfile {
    std::string UserId;
    std::string Name;
};

// The login worked when Error is empty and Cancelled is false; a default one therefore means
// success.
struct SocialLogin {
    std::string Error;
    bool Cancelled = false;
};

// A social network: its login, and what it wants to know of the app.
class SocialNetwork {
public:
    using Answered = std::function<void(const SocialLogin&)>;

    virtual ~SocialNetwork() = default;

    virtual void Initialize(std::function<void()> answer) = 0;
    virtual bool Initialized() const = 0;
    virtual void LoginClassic(std::string_view permission, Answered answer) = 0;
    virtual void LoginLimited(std::string_view nonce, Answered answer) = 0;  // without tracking
    virtual void Logout() = 0;
    virtual bool LoggedIn() const = 0;
    virtual std::optional<SocialToken> ClassicToken() const = 0;
    virtual std::optional<SocialToken> LimitedToken() const = 0;
    virtual std::optional<SocialProfile> Profile() const = 0;

    virtual void ActivateApp() = 0;
    virtual void RequestAppLink(std::function<void(std::string url)> answer) = 0;
    virtual void LogEvent(std::string_view name, std::optional<double> sum, const EventValues& values) = 0;
    virtual void LogPurchase(double price, std::string_view currency, const EventValues& values) = 0;
    virtual void SetTracking(bool automaticEvents, bool advertiserId, bool advertiserTracking) = 0;
    virtual void SetDataProcessingOptions(std::string_view option, int32_t country, int32_t state) = 0;  // empty: none
};

class SocialNetworkStandIn final : public SocialNetwork, public StandIn {
public:
    // Read when a login's answer runs; it stays as set, so it holds for the logins that follow as
    // well.
    SocialLogin Result;
    SocialProfile Account{"", "Player One"};  // without an id, each installation has one of its own
    std::string AppLink;

    SocialNetworkStandIn() : StandIn("SocialNetwork") {}
    void Initialize(std::function<void()> answer) override;
    bool Initialized() const override { return _initialized; }
    void LoginClassic(std::string_view permission, Answered answer) override;
    void LoginLimited(std::string_view nonce, Answered answer) override;
    void Logout() override;
    bool LoggedIn() const override { return _classic || _limited; }
    std::optional<SocialToken> ClassicToken() const override { return _classic; }
    std::optional<SocialToken> LimitedToken() const override { return _limited; }
    // The account is given after a limited login too, with its user id, although the limited token
    // leaves that out.
    std::optional<SocialProfile> Profile() const override { return LoggedIn() ? std::optional(Account) : std::nullopt; }

    void ActivateApp() override { Record("ActivateApp"); }
    void RequestAppLink(std::function<void(std::string)> answer) override;
    void LogEvent(std::string_view name, std::optional<double> sum, const EventValues& values) override;
    void LogPurchase(double price, std::string_view currency, const EventValues& values) override;
    void SetTracking(bool automaticEvents, bool advertiserId, bool advertiserTracking) override;
    void SetDataProcessingOptions(std::string_view option, int32_t country, int32_t state) override;

private:
    // kept is the member to fill, _classic or _limited; it changes only when the answer runs and
    // the login has worked.
    void Login(std::optional<SocialToken>& kept, SocialToken token, Answered answer);

    // Turns true just before Initialize's answer is called, not when Initialize returns.
    bool _initialized = false;
    std::optional<SocialToken> _classic, _limited;
};

}  // namespace morvik::engine

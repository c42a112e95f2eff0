/*
 * Plays a social network's login and event calls without a network. Initialize gives the account
 * an id, from which the logins then make their tokens; both go through Login, which keeps the
 * token if the login has worked by the time of the answer. Logout clears both tokens at once, and
 * the event calls are just recorded.
 */
#include "engine/services/social_network.h"

#include "core/support/sign_in_proof.h"
#include "engine/device/device.h"

namespace morvik::engine {

void SocialNetworkStandIn::Initialize(std::function<void()> answer) {
    Record("Initialize");
    if (Account.UserId.empty()) Account.UserId = "social-" + Device::Current().UniqueId;
    Answer([this, answer] {
        _initialized = true;
        answer();
    });
}

void SocialNetworkStandIn::LoginClassic(std::string_view permission, Answered answer) {
    Record("LoginClassic", permission);
    // The token is made from Account.UserId as it is now, so Initialize has to come first unless a
    // test has set the id.
    Login(_classic, {Account.UserId, SignInProof::Issue(SignInProof::SocialNetwork, Account.UserId), ""},
          std::move(answer));
}

void SocialNetworkStandIn::LoginLimited(std::string_view nonce, Answered answer) {
    Record("LoginLimited", nonce);
    Login(_limited, {"", SignInProof::Issue(SignInProof::SocialNetwork, Account.UserId), std::string(nonce)},
          std::move(answer));
}

void SocialNetworkStandIn::Login(std::optional<SocialToken>& kept, SocialToken token, Answered answer) {
    // kept names _classic or _limited of this object; StandIn drops the answer when the object is
    // gone, so the reference holds.
    Answer([this, &kept, token = std::move(token), answer = std::move(answer)] {
        // A failed or cancelled login leaves the earlier token in place.
        if (Result.Error.empty() && !Result.Cancelled) kept = token;
        answer(Result);
    });
}

void SocialNetworkStandIn::Logout() {
    Record("Logout");
    _classic.reset();
    _limited.reset();
}

void SocialNetworkStandIn::RequestAppLink(std::function<void(std::string)> answer) {
    Record("RequestAppLink");
    Answer([this, answer] { answer(AppLink); });
}

void SocialNetworkStandIn::LogEvent(std::string_view name, std::optional<double> sum, const EventValues& values) {
    // Without a sum the value is left out, not written as zero: "LogEvent(buy, 2.5, item=x)"
    // against "LogEvent(buy, item=x)".
    if (sum) {
        Record("LogEvent", name, *sum, values);
    } else {
        Record("LogEvent", name, values);
    }
}

void SocialNetworkStandIn::LogPurchase(double price, std::string_view currency, const EventValues& values) {
    Record("LogPurchase", price, currency, values);
}

void SocialNetworkStandIn::SetTracking(bool automaticEvents, bool advertiserId, bool advertiserTracking) {
    Record("SetTracking", automaticEvents, advertiserId, advertiserTracking);
}

void SocialNetworkStandIn::SetDataProcessingOptions(std::string_view option, int32_t country, int32_t state) {
    Record("SetDataProcessingOptions", option, country, state);
}

}  // namespace morvik::engine

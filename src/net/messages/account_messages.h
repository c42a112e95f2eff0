/*
 * Declares what the client and the server say to each other about the account: push data, logins,
 * moving progress with a transfer code, and tracking. Requests derive from ClientToServerMessage,
 * some of them through RepeatableRequest, and answers from ServerToClientMessage. The classes are
 * plain data with defaults; the macro at the end of each names the class and its parent for the
 * model code. An outcome is a flag or an enum, with optional fields beside it for the account
 * concerned or the reason of a failure.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "net/messages/message.h"
#include "rules/state/player_data.h"

// The player's account, its devices and what they report.

namespace morvik {

// The first value of each enum is the one to which its field in the messages below is initialised,
// so a message that nobody has filled in claims no result.
MORVIK_ENUM(SocialLoginResult, NotChanged, Linked, NeedConfirmation, Switched)
MORVIK_ENUM(AppTrackingStatus, NotDetermined, Restricted, Denied, Authorized, NotAvailable)
MORVIK_ENUM(VideoAdsTrackAction, Request, Loaded, NoFill)

// Another account of the player, shown before switching to it.
class AccountOverview : public PlayerData {
public:
    // These two add to what PlayerData already tells about the account.
    int32_t Gems = 0;
    int32_t StrongholdLevel = 0;

    POLYMORPHIC_MODEL(AccountOverview, PlayerData)
};

class SetPushDataRequest : public ClientToServerMessage {
public:
    std::string Token;
    std::string Language;
    bool IsAndroid = false;

    POLYMORPHIC_MODEL(SetPushDataRequest, ClientToServerMessage)
};

// Has no fields: the type alone is the whole request.
class RemovePushDataRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(RemovePushDataRequest, ClientToServerMessage)
};

class FacebookLoginRequest : public ClientToServerMessage {
public:
    std::string Id;
    std::string AuthToken;
    // The two fields for the limited login may be missing independently of each other, so check
    // each before using it.
    std::optional<std::string> LimitedLoginUserName;
    std::optional<std::string> LimitedLoginTokenString;

    POLYMORPHIC_MODEL(FacebookLoginRequest, ClientToServerMessage)
};

class TrackDeepLinkRequest : public ClientToServerMessage {
public:
    std::string DeepLinkType;
    std::string Status;

    POLYMORPHIC_MODEL(TrackDeepLinkRequest, ClientToServerMessage)
};

class TrackActivityChangeRequest : public ClientToServerMessage {
public:
    std::string SourceActivity;
    std::string TargetActivity;
    std::optional<std::string> Context;

    POLYMORPHIC_MODEL(TrackActivityChangeRequest, ClientToServerMessage)
};

// In C++ this derives from RepeatableRequest, but the macro names ClientToServerMessage as the
// parent. The other repeatable requests with a code do the same, so the class in between does not
// appear in the model's hierarchy.
class GenerateTransferCodeRequest : public RepeatableRequest {
    POLYMORPHIC_MODEL(GenerateTransferCodeRequest, ClientToServerMessage)
};

class ApplyTransferCodeRequest : public RepeatableRequest {
public:
    static constexpr const char* OtherGame = "OTHER";  // that this device has left; no code looks like it

    // Either a code or the constant above, so compare with OtherGame before treating the text as a
    // code.
    std::string TransferCode;

    POLYMORPHIC_MODEL(ApplyTransferCodeRequest, ClientToServerMessage)
};

class ConfirmTransferRequest : public RepeatableRequest {
public:
    std::string TransferCode;

    POLYMORPHIC_MODEL(ConfirmTransferRequest, ClientToServerMessage)
};

// Takes over the TransferCode, OtherGame and the repeatable behaviour. A cast to
// ApplyTransferCodeRequest accepts this type too, so code that tells the two apart has to test for
// this one first.
class ImportProgressFromProductionRequest : public ApplyTransferCodeRequest {
    POLYMORPHIC_MODEL(ImportProgressFromProductionRequest, ApplyTransferCodeRequest)
};

class TrackingIdentifierRequest : public ClientToServerMessage {
public:
    std::string AdvertisingId;
    std::string ZorTrackingId;
    // Unlike the two identifiers before it, this one can be absent, which is not the same as an
    // empty text.
    std::optional<std::string> IdForVendor;

    POLYMORPHIC_MODEL(TrackingIdentifierRequest, ClientToServerMessage)
};

class TrackAppTrackingTransparencyRequest : public ClientToServerMessage {
public:
    AppTrackingStatus Status = AppTrackingStatus::NotDetermined;

    POLYMORPHIC_MODEL(TrackAppTrackingTransparencyRequest, ClientToServerMessage)
};

class TrackVideoAdsRequest : public ClientToServerMessage {
public:
    VideoAdsTrackAction TrackAction = VideoAdsTrackAction::Request;

    POLYMORPHIC_MODEL(TrackVideoAdsRequest, ClientToServerMessage)
};

class TrackAppsFlyerRequest : public ClientToServerMessage {
public:
    std::string AppsFlyerDeviceId;
    // Must be filled together with the next field.
    std::string PreferenceKey;
    std::string PlayerPrefsKey;  // the same: servers know the key by either name

    POLYMORPHIC_MODEL(TrackAppsFlyerRequest, ClientToServerMessage)
};

class SocialLoginResponse : public ServerToClientMessage {
public:
    SocialLoginResult Result = SocialLoginResult::NotChanged;
    // Absent when the server has no other account to show, so test it before reading the overview.
    std::optional<AccountOverview> OtherAccount;

    POLYMORPHIC_MODEL(SocialLoginResponse, ServerToClientMessage)
};

class FacebookLoginOkResponse : public ServerToClientMessage {
public:
    std::string Id;
    std::string FullName;

    POLYMORPHIC_MODEL(FacebookLoginOkResponse, ServerToClientMessage)
};

class GenerateTransferCodeResponse : public ServerToClientMessage {
public:
    // The type allows both a code and a reason to be absent, or both to be present. Test Code
    // itself rather than conclude from a missing reason that there is one.
    std::optional<std::string> Code;
    std::optional<std::string> FailureReason;

    POLYMORPHIC_MODEL(GenerateTransferCodeResponse, ServerToClientMessage)
};

class ApplyTransferCodeResponse : public ServerToClientMessage {
public:
    // Starts as a failure: only an answer that says so counts as a success. The same holds for the
    // flags of the next two responses.
    bool ApplySucceeded = false;
    std::optional<AccountOverview> OtherAccount;
    std::optional<std::string> FailureReason;

    POLYMORPHIC_MODEL(ApplyTransferCodeResponse, ServerToClientMessage)
};

class ConfirmTransferResponse : public ServerToClientMessage {
public:
    bool TransferSucceeded = false;
    std::optional<std::string> FailureReason;

    POLYMORPHIC_MODEL(ConfirmTransferResponse, ServerToClientMessage)
};

class ImportProgressFromProductionResponse : public ServerToClientMessage {
public:
    bool ImportSuccessful = false;
    std::optional<std::string> FailureReason;

    POLYMORPHIC_MODEL(ImportProgressFromProductionResponse, ServerToClientMessage)
};

// Carries nothing back; its arrival is the answer.
class TrackingIdentifierResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(TrackingIdentifierResponse, ServerToClientMessage)
};

class TrackAppsFlyerResponse : public ServerToClientMessage {
public:
    std::string PreferenceKey;  // the request's; empty from a server that knows it by the other name

    POLYMORPHIC_MODEL(TrackAppsFlyerResponse, ServerToClientMessage)
};

// The values stay texts here, the timestamp included, so whoever needs a number or raw bytes must
// convert them.
class GameCenterVerificationSignature {
public:
    std::string CertificateUrl;
    std::string Signature;
    std::string Salt;
    std::string Timestamp;
    std::string BundleId;

    MODEL(GameCenterVerificationSignature)
};

// Who the player is to the platform's game service.
class SocialCredentials {
public:
    // Leaves both texts empty and skips the check that the other constructor makes, so an object
    // made this way has no valid id until one is assigned.
    SocialCredentials() = default;
    SocialCredentials(std::string id, std::string name);  // the id must not be empty, and stands in for an empty name

    std::string SocialId;
    std::string PlayerName;
    std::optional<std::string> GoogleAuthCode;  // this and the next are secrets
    std::optional<GameCenterVerificationSignature> Signature;

    // Leaves out the two secrets, and must go on doing so if fields are added. The id "42" with
    // the name "Ann" gives "42/Ann".
    std::string ToString() const { return SocialId + "/" + PlayerName; }

    MODEL(SocialCredentials)
};

class SocialLoginRequest : public ClientToServerMessage {
public:
    SocialCredentials SocialLogin;
    // Off unless the sender sets it, so a login by default confirms no switch.
    bool ConfirmSwitch = false;
    std::optional<std::string> Debug;

    POLYMORPHIC_MODEL(SocialLoginRequest, ClientToServerMessage)
};

// The game sends neither this nor the next.
class EditServerTimeRequest : public ClientToServerMessage {
public:
    // Signed, so a change can go backwards as well: -3600 is one hour less.
    int64_t ChangeInSeconds = 0;
    bool Ephemeral = false;

    POLYMORPHIC_MODEL(EditServerTimeRequest, ClientToServerMessage)
};

class TrackConversionValueRequest : public ClientToServerMessage {
public:
    int32_t Value = 0;

    POLYMORPHIC_MODEL(TrackConversionValueRequest, ClientToServerMessage)
};

void AddAccountMessages();

}  // namespace morvik

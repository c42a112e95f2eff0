/*
 * Lists the fields of the account messages for the model code and adds each message to one of two
 * families, by the direction in which it travels. A list names only the fields that its class
 * declares, so an empty list can belong to a class that inherits some. A new message needs both a
 * list and a line in AddAccountMessages, which has to run before the families are used to read
 * messages.
 */
#include "net/messages/account_messages.h"

#include "rules/common/glh.h"

namespace morvik {

// Not a message of its own: it travels inside the responses that have an OtherAccount, so
// AddAccountMessages leaves it out. What PlayerData holds is not repeated here.
MODEL_MEMBERS(AccountOverview) = {MEMBER(Gems), MEMBER(StrongholdLevel)};
MODEL_MEMBERS(SetPushDataRequest) = {MEMBER(Token), MEMBER(Language), MEMBER(IsAndroid, Optional)};
MODEL_MEMBERS(RemovePushDataRequest) = {};
MODEL_MEMBERS(FacebookLoginRequest) = {
    MEMBER(Id),
    MEMBER(AuthToken),
    MEMBER(LimitedLoginUserName, Optional),
    MEMBER(LimitedLoginTokenString, Optional),
};
MODEL_MEMBERS(TrackDeepLinkRequest) = {MEMBER(DeepLinkType), MEMBER(Status)};
MODEL_MEMBERS(TrackActivityChangeRequest) = {MEMBER(SourceActivity), MEMBER(TargetActivity), MEMBER(Context, Optional)};
MODEL_MEMBERS(GenerateTransferCodeRequest) = {};
MODEL_MEMBERS(ApplyTransferCodeRequest) = {MEMBER(TransferCode)};
MODEL_MEMBERS(ConfirmTransferRequest) = {MEMBER(TransferCode)};
// Empty although the request has a TransferCode: that comes from ApplyTransferCodeRequest, whose
// own list names it.
MODEL_MEMBERS(ImportProgressFromProductionRequest) = {};
MODEL_MEMBERS(TrackingIdentifierRequest) = {MEMBER(AdvertisingId), MEMBER(ZorTrackingId),
                                            MEMBER(IdForVendor, Optional)};
MODEL_MEMBERS(TrackAppTrackingTransparencyRequest) = {MEMBER(Status)};
MODEL_MEMBERS(TrackVideoAdsRequest) = {MEMBER(TrackAction)};
// PreferenceKey and PlayerPrefsKey carry the same value. Both must stay, because a server may look
// for just one of the names.
MODEL_MEMBERS(TrackAppsFlyerRequest) = {MEMBER(AppsFlyerDeviceId), MEMBER(PreferenceKey),
                                        MEMBER(PlayerPrefsKey, OrEmpty)};
MODEL_MEMBERS(SocialLoginResponse) = {MEMBER(Result), MEMBER(OtherAccount, Optional)};
MODEL_MEMBERS(FacebookLoginOkResponse) = {MEMBER(Id), MEMBER(FullName)};
MODEL_MEMBERS(GenerateTransferCodeResponse) = {MEMBER(Code, Optional), MEMBER(FailureReason, Optional)};
MODEL_MEMBERS(ApplyTransferCodeResponse) = {MEMBER(ApplySucceeded), MEMBER(OtherAccount, Optional),
                                            MEMBER(FailureReason, Optional)};
MODEL_MEMBERS(ConfirmTransferResponse) = {MEMBER(TransferSucceeded), MEMBER(FailureReason, Optional)};
MODEL_MEMBERS(ImportProgressFromProductionResponse) = {MEMBER(ImportSuccessful), MEMBER(FailureReason, Optional)};
MODEL_MEMBERS(TrackingIdentifierResponse) = {};
MODEL_MEMBERS(TrackAppsFlyerResponse) = {MEMBER(PreferenceKey, OrEmpty)};
MODEL_MEMBERS(GameCenterVerificationSignature) = {
    MEMBER(CertificateUrl), MEMBER(Signature), MEMBER(Salt), MEMBER(Timestamp), MEMBER(BundleId),
};
// Like the signature above it, this is a part of SocialLoginRequest and belongs to no family.
MODEL_MEMBERS(SocialCredentials) = {
    MEMBER(SocialId),
    MEMBER(PlayerName),
    MEMBER(GoogleAuthCode, Optional),
    MEMBER(Signature, Optional),
};
MODEL_MEMBERS(SocialLoginRequest) = {MEMBER(SocialLogin), MEMBER(ConfirmSwitch, Optional), MEMBER(Debug, Optional)};
MODEL_MEMBERS(EditServerTimeRequest) = {MEMBER(ChangeInSeconds), MEMBER(Ephemeral, Optional)};
MODEL_MEMBERS(TrackConversionValueRequest) = {MEMBER(Value)};

// SocialId is declared before PlayerName and so is set first; the fallback for an empty name reads
// the finished member, not the parameter that was moved from. Swapping the two declarations would
// break it. With the id "42" and an empty name, both become "42".
SocialCredentials::SocialCredentials(std::string id, std::string name)
    : SocialId(std::move(id)), PlayerName(name.empty() ? SocialId : std::move(name)) {
    // Checks the member, as the parameter has already given up its text.
    GLH::AssertNotEmpty(SocialId);
}

void AddAccountMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<SetPushDataRequest>()
        .Add<RemovePushDataRequest>()
        .Add<FacebookLoginRequest>()
        .Add<TrackDeepLinkRequest>()
        .Add<TrackActivityChangeRequest>()
        .Add<GenerateTransferCodeRequest>()
        .Add<ApplyTransferCodeRequest>()
        .Add<ConfirmTransferRequest>()
        .Add<ImportProgressFromProductionRequest>()
        .Add<TrackingIdentifierRequest>()
        .Add<TrackAppTrackingTransparencyRequest>()
        .Add<TrackVideoAdsRequest>()
        .Add<TrackAppsFlyerRequest>()
        .Add<SocialLoginRequest>()
        .Add<EditServerTimeRequest>()
        .Add<TrackConversionValueRequest>();
    // The responses go into a family of their own, so a type added to the wrong chain would be
    // sought in the wrong direction.
    ModelFamilyOf<ServerToClientMessage>()
        .Add<SocialLoginResponse>()
        .Add<FacebookLoginOkResponse>()
        .Add<GenerateTransferCodeResponse>()
        .Add<ApplyTransferCodeResponse>()
        .Add<ConfirmTransferResponse>()
        .Add<ImportProgressFromProductionResponse>()
        .Add<TrackingIdentifierResponse>()
        .Add<TrackAppsFlyerResponse>();
}

}  // namespace morvik

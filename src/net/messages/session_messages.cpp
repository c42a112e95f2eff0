/*
 * Lists the members of the messages that open, keep up and end a session, and enters each message
 * into the family of its direction. Registration hands out the DeviceId and AuthToken that a later
 * LoginRequest carries back. HardwareInfo and ConnectionBasedConfig are parts of other messages
 * and not messages themselves, so they have a member list but no entry in a family.
 */
#include "net/messages/session_messages.h"

#include "rules/social/inbox/mail.h"

namespace morvik {

MODEL_MEMBERS(HardwareInfo) = {
    MEMBER(SystemMemorySize),     MEMBER(GraphicsMemorySize), MEMBER(GraphicsDeviceName),
    MEMBER(GraphicsDeviceVendor), MEMBER(ProcessorCoreCount), MEMBER(ProcessorFrequency),
};
MODEL_MEMBERS(ConnectionBasedConfig) = {
    MEMBER(Embargoed),         MEMBER(GlobalChatDisabled), MEMBER(UnderCaliforniaConsumerPrivacyAct),
    MEMBER(UnderGdpr),         MEMBER(UnderTcf),           MEMBER(UnderUkAgeGate),
    MEMBER(MiniGameSupported),
};

// InitialProgress is a pointer and can be null, whereas TestClient is a plain bool: if it is left
// out, the receiver cannot tell that from false.
MODEL_MEMBERS(RegistrationRequest) = {
    MEMBER(Language),
    MEMBER(DeviceIdentifier),
    MEMBER(DeviceModel),
    MEMBER(DeviceOs),
    MEMBER(ClientVersion),
    MEMBER(ClientBuild),
    MEMBER(ConfigIds),
    MEMBER(PreRegistrationEvents, Optional),
    MEMBER(InitialProgress, Optional),
    MEMBER(TestClient, Optional),
    MEMBER(DeviceHardwareInfo),
};
// The device's hardware goes under HardwareInfo here but under DeviceHardwareInfo in
// RegistrationRequest, though both have the same type. Keep the two names apart when changing
// either list.
MODEL_MEMBERS(LoginRequest) = {
    MEMBER(Language),
    MEMBER(DeviceId),
    MEMBER(AuthToken),
    MEMBER(ConfigIds),
    MEMBER(DeviceIdentifier),
    MEMBER(DeviceModel),
    MEMBER(DeviceOs),
    MEMBER(ClientVersion),
    MEMBER(ClientBuild),
    MEMBER(HardwareInfo),
    MEMBER(IsNewSession, Optional),
    MEMBER(PreLoginEvents, Optional),
    MEMBER(Crashed, Optional),
    MEMBER(AppLaunchTime, Optional),
    MEMBER(RunningInEmulator, Optional),
    MEMBER(AppStartupDurationSeconds, Optional),
};
MODEL_MEMBERS(PingRequest) = {};
MODEL_MEMBERS(ClientEventsRequest) = {MEMBER(Events)};
MODEL_MEMBERS(ErrorResponse) = {MEMBER(Code), MEMBER(RequestFrame, Optional)};
MODEL_MEMBERS(ConfigChangedNotification) = {MEMBER(Config), MEMBER(RemainingNotifications)};
MODEL_MEMBERS(RegistrationResponse) = {
    MEMBER(DeviceId), MEMBER(AuthToken), MEMBER(PublicId), MEMBER(ServerTime),
    MEMBER(Progress), MEMBER(PlayerId),  MEMBER(Trusted),  MEMBER(ConnectionBasedConfig),
};
// Unlike the answer to a registration, this one brings no progress and no credentials, so a client
// that logs in must get its state by another message.
MODEL_MEMBERS(LoginResponse) = {
    MEMBER(ServerTime),
    MEMBER(PlayerId),
    MEMBER(PublicId, Optional),
    MEMBER(NextWarStartTime),
    MEMBER(ConnectionBasedConfig),
};
MODEL_MEMBERS(PingResponse) = {};
MODEL_MEMBERS(ClientEventsResponse) = {};
// IncomingMails is the reason for including mail.h above: the header only declares Mail, and its
// elements are handled here. ExpiresAt and ServerTime are plain numbers that start at 0, so a
// missing time looks the same as 0.
MODEL_MEMBERS(PlayerBannedResponse) = {
    MEMBER(PlayerId),
    MEMBER(ReasonKey),
    MEMBER(ExpiresAt, Optional),
    MEMBER(ServerTime, Optional),
    MEMBER(AllowContactSupport, Optional),
    MEMBER(AllowReadMails, Optional),
    MEMBER(IncomingMails, Optional),
};
MODEL_MEMBERS(ForcedAppRestartNotification) = {MEMBER(Time)};

void AddSessionMessages() {
    ModelFamilyOf<ClientToServerMessage>()
        .Add<RegistrationRequest>()
        .Add<LoginRequest>()
        .Add<PingRequest>()
        .Add<ClientEventsRequest>();
    ModelFamilyOf<ServerToClientMessage>()
        .Add<ErrorResponse>()
        .Add<ConfigChangedNotification>()
        .Add<RegistrationResponse>()
        .Add<LoginResponse>()
        .Add<PingResponse>()
        .Add<ClientEventsResponse>()
        .Add<PlayerBannedResponse>()
        .Add<ForcedAppRestartNotification>();
}

// Leaves out AuthToken and DeviceId, so that the credentials do not end up wherever this text is
// written. Keep it so when adding members.
std::string LoginRequest::ToString() const {
    return Frame() + ", ConfigId: " + ConfigIds.ToString() + ", IsNewSession: " + TextForm(IsNewSession);
}
// An error that answers no request ends in an empty "RequestFrame: ", since value_or must supply
// some text for the concatenation.
std::string ErrorResponse::ToString() const {
    return Frame() + ", Code: " + Code + ", RequestFrame: " + RequestFrame.value_or("");
}
std::string ConfigChangedNotification::ToString() const { return Frame() + ", Config: " + Config.ToString(); }

}  // namespace morvik

#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "net/messages/client_event.h"
#include "net/messages/message.h"
#include "rules/configuration/client_config_and_id.h"
#include "rules/state/game_progress.h"

// The connection itself: who the client is, which configuration it has, and what ends a session.

namespace morvik {

class Mail;

// What the device can do.
class HardwareInfo {
public:
    int32_t SystemMemorySize = 0;  // megabytes, as the next one
    int32_t GraphicsMemorySize = 0;
    std::string GraphicsDeviceName;
    std::string GraphicsDeviceVendor;
    int32_t ProcessorCoreCount = 0;
    int32_t ProcessorFrequency = 0;  // MHz

    MODEL(HardwareInfo)
};

// Switches that depend on where the player connects from.
class ConnectionBasedConfig {
public:
    bool Embargoed = false;
    bool GlobalChatDisabled = false;
    bool UnderCaliforniaConsumerPrivacyAct = false;
    bool UnderGdpr = false;
    bool UnderTcf = false;
    bool UnderUkAgeGate = false;
    bool MiniGameSupported = false;

    MODEL(ConnectionBasedConfig)
};

class RegistrationRequest : public ClientToServerMessage {
public:
    std::string Language;
    std::string DeviceIdentifier;
    std::string DeviceModel;
    std::string DeviceOs;
    std::string ClientVersion;
    std::string ClientBuild;
    ClientConfigAndId ConfigIds;
    std::optional<std::vector<ClientEvent>> PreRegistrationEvents;
    std::shared_ptr<GameProgress> InitialProgress;
    bool TestClient = false;
    HardwareInfo DeviceHardwareInfo;

    POLYMORPHIC_MODEL(RegistrationRequest, ClientToServerMessage)
};

class LoginRequest : public ClientToServerMessage {
public:
    std::string Language;
    std::string DeviceId;
    std::string AuthToken;
    ClientConfigAndId ConfigIds;
    std::string DeviceIdentifier;
    std::string DeviceModel;
    std::string DeviceOs;
    std::string ClientVersion;
    std::string ClientBuild;
    morvik::HardwareInfo HardwareInfo;
    bool IsNewSession = false;
    std::optional<std::vector<ClientEvent>> PreLoginEvents;
    bool Crashed = false;
    int64_t AppLaunchTime = 0;  // server time of this run's first login; 0 before it
    bool RunningInEmulator = false;
    int32_t AppStartupDurationSeconds = 0;

    std::string ToString() const override;

    POLYMORPHIC_MODEL(LoginRequest, ClientToServerMessage)
};

class PingRequest : public ClientToServerMessage {
    POLYMORPHIC_MODEL(PingRequest, ClientToServerMessage)
};

class ClientEventsRequest : public ClientToServerMessage {
public:
    std::vector<ClientEvent> Events;

    POLYMORPHIC_MODEL(ClientEventsRequest, ClientToServerMessage)
};

class ErrorResponse : public ServerToClientMessage {
public:
    std::string Code;
    std::optional<std::string> RequestFrame;  // that it answers; without one it ends the connection

    std::string ToString() const override;

    POLYMORPHIC_MODEL(ErrorResponse, ServerToClientMessage)
};

class ConfigChangedNotification : public ServerToClientMessage {
public:
    ClientConfigAndId Config;
    int32_t RemainingNotifications = 0;  // that follow with further parts

    std::string ToString() const override;

    POLYMORPHIC_MODEL(ConfigChangedNotification, ServerToClientMessage)
};

class RegistrationResponse : public ServerToClientMessage {
public:
    std::string DeviceId;
    std::string AuthToken;
    std::string PublicId;  // shown to the player and to support
    int64_t ServerTime = 0;
    std::shared_ptr<GameProgress> Progress;
    std::string PlayerId;
    bool Trusted = false;  // may run automatic tests
    morvik::ConnectionBasedConfig ConnectionBasedConfig;

    POLYMORPHIC_MODEL(RegistrationResponse, ServerToClientMessage)
};

class LoginResponse : public ServerToClientMessage {
public:
    int64_t ServerTime = 0;
    std::string PlayerId;
    std::optional<std::string> PublicId;  // of the account, which after a switch is not the one that was registered
    int64_t NextWarStartTime = 0;
    morvik::ConnectionBasedConfig ConnectionBasedConfig;

    POLYMORPHIC_MODEL(LoginResponse, ServerToClientMessage)
};

class PingResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(PingResponse, ServerToClientMessage)
};

class ClientEventsResponse : public ServerToClientMessage {
    POLYMORPHIC_MODEL(ClientEventsResponse, ServerToClientMessage)
};

class PlayerBannedResponse : public ServerToClientMessage {
public:
    std::string PlayerId;
    std::string ReasonKey;
    int64_t ExpiresAt = 0;
    int64_t ServerTime = 0;
    bool AllowContactSupport = false;  // this one or the next lets the session go on in the ban screen
    bool AllowReadMails = false;
    std::optional<std::vector<std::shared_ptr<Mail>>> IncomingMails;

    POLYMORPHIC_MODEL(PlayerBannedResponse, ServerToClientMessage)
};

class ForcedAppRestartNotification : public ServerToClientMessage {
public:
    int64_t Time = 0;

    POLYMORPHIC_MODEL(ForcedAppRestartNotification, ServerToClientMessage)
};

void AddSessionMessages();

}  // namespace morvik

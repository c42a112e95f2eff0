/*
 * Opens the main connection and introduces the device on it, with a login if it is registered and
 * a registration if not. Start() loads the credentials and sets a target; the connector's update
 * then calls StartConnecting() whenever there is a target but no connection. The answers set the
 * clock, the player id and the logged-in state and fire the events others wait for. An empty
 * target means that no new connection is wanted, which is how a ban or a deliberate close stops
 * further attempts.
 */
#include "client/progress/configuration_manager.h"
#include "client/progress/saved_progress.h"
#include "client/runtime/device_info.h"
#include "client/session/credentials.h"
#include "client/session/server_connector_core.h"
#include "core/support/build_info.h"
#include "core/support/logging.h"
#include "core/support/telemetry.h"
#include "core/time/game_time.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "net/wire/handshake.h"

// Who the player is: credentials, registration, login, ban.

namespace morvik {

using engine::Device;
using engine::ProtectedStorage;

namespace {

// The id and the token lie in protected storage, the public id in the ordinary preferences. With
// another DeviceIdKey a registered device would no longer find its id.
constexpr const char* DeviceIdKey = "DeviceId";
constexpr const char* AuthTokenKey = "AuthToken";
constexpr const char* PublicIdKey = "DevicePublicId";

HardwareInfo ThisHardware() {
    const Device& device = Device::Current();
    HardwareInfo hardware;
    hardware.SystemMemorySize = device.MemoryMegabytes;
    hardware.GraphicsMemorySize = device.GraphicsMemoryMegabytes;
    hardware.GraphicsDeviceName = device.GraphicsName;
    hardware.GraphicsDeviceVendor = device.GraphicsVendor;
    hardware.ProcessorCoreCount = device.Cores;
    hardware.ProcessorFrequency = device.ProcessorMegahertz;
    return hardware;
}

// What a registration and a login tell alike.
template <class Request>
Request Introduction(const SessionSurroundings& surroundings) {
    // Works for both requests because they name these members alike.
    Request request;
    request.Language = surroundings.Language();
    request.DeviceIdentifier = DeviceInfo::UniqueId();
    request.DeviceModel = Device::Current().Model;
    request.DeviceOs = Device::Current().OperatingSystem;
    request.ClientVersion = BuildInfo::Version;
    request.ClientBuild = BuildInfo::Build;
    request.ConfigIds = surroundings.Configuration->ActiveConfigIds();
    return request;
}

// Lets a request carry no event list at all instead of an empty one.
std::optional<std::vector<ClientEvent>> UnlessEmpty(std::vector<ClientEvent> events) {
    if (events.empty()) return std::nullopt;
    return events;
}

// The crash reporter refuses shorter ones.
void SetUserId(std::string id) {
    // Pads at the front: "ab" becomes "__ab", and the empty id of an unregistered device becomes
    // "____".
    if (id.size() < 4) id.insert(0, 4 - id.size(), '_');
    Telemetry::Sink().SetUserId(id);
}

// What the app holds is that player's.
bool IsAnother(const std::string& playerId, const std::string& formerId) {
    // An empty id on either side means that there is nothing to compare, as at a first login, and
    // does not count as a change.
    return !formerId.empty() && !playerId.empty() && playerId != formerId;
}

}  // namespace

std::string PlayerWithoutCredentials() {
    // A missing id and an empty one are treated alike.
    return ProtectedStorage::Get(DeviceIdKey).value_or("").empty() ? SavedPlayerId() : "";
}

// The device id comes last: it makes the device a registered one.
void StoreCredentials(const std::string& deviceId, const std::string& authToken) {
    ProtectedStorage::Set(AuthTokenKey, authToken);
    ProtectedStorage::Set(DeviceIdKey, deviceId);
}

ServerConnectorCore::ServerConnectorCore() = default;
ServerConnectorCore::~ServerConnectorCore() = default;

void ServerConnectorCore::Start(SessionSurroundings surroundings) {
    // Has to come first: everything below uses the member, and the chat connection keeps a pointer
    // to it.
    _surroundings = std::move(surroundings);
    _reconnectLogic = std::make_unique<ReconnectLogic>(
        _surroundings.SystemSupportsIpVersion6, [this] { Reconnect(); },
        [this](const std::string& code) { _surroundings.ErrorOccurred(code); });

    _messageHandler.SetHandler<ErrorResponse>([this](const ErrorResponse& response) { HandleErrorResponse(response); });
    _messageHandler.SetHandler<PingResponse>({});
    _messageHandler.SetHandler<PlayerBannedResponse>(
        [this](const PlayerBannedResponse& response) { OnBanned(response); });
    _messageHandler.SetHandler<ConfigChangedNotification>([this](const ConfigChangedNotification& update) {
        _surroundings.Configuration->UpdatePendingConfigurations(update.Config, update.RemainingNotifications,
                                                                 IsRegistered());
    });

    _chat.Start(_surroundings);
    _configurationUpdated =
        _surroundings.Configuration->OnConfigurationUpdated.Subscribe([this] { _chat.OnConfigurationUpdated(); });
    // The credentials must be there before a target is set, because the next update may already
    // connect with them.
    LoadSettings();
    ReconnectIfNeeded(true);
}

void ServerConnectorCore::ReconnectIfNeeded(bool isNewSession) {
    // A target that is already set stays, such as one that a redirect has named. Nothing is opened
    // here; the next update does that.
    if (_mainServiceTarget.empty()) _mainServiceTarget = _surroundings.ServerUrl;
    _isNewSession = isNewSession;
    if (isNewSession) OnNewSessionStarted.Fire();
}

// Unlike ReconnectIfNeeded(), this replaces a redirect's target with the configured server.
void ServerConnectorCore::Reconnect() { _mainServiceTarget = _surroundings.ServerUrl; }

void ServerConnectorCore::CloseMainConnection() {
    // Without a connection no closing will be noticed later, so the waiting requests are told now.
    // The list is emptied first, since an error handler may add new requests to it.
    if (!_mainServiceConnection) return FailRequests(std::exchange(_openRequests, {}));
    // Cleared before closing, so that the end of the connection is not followed by a new one. The
    // open requests fail when the update finds it closed.
    _mainServiceTarget.clear();
    CloseMainConnection(nullptr);
}

void ServerConnectorCore::Shutdown() {
    _chat.Close();
    CloseMainConnection();
}

void ServerConnectorCore::OnAppInitCompleted() {
    // From now on the update handles messages, the early ones first, instead of collecting them,
    // and the chat connection may start.
    _isAppInitCompleted = true;
    // Whole seconds, cut off: 12.9 becomes 12. Later logins report it as the start-up duration.
    _appInitTime = static_cast<int32_t>(Clock::Current().UnscaledTime());
}

// An answer that arrives after the pause then reports no response time.
void ServerConnectorCore::OnAppPaused() { _loginRequestTimer.Deactivate(); }

// ---- connecting ----

void ServerConnectorCore::StartConnecting(const std::string& target) {
    // Nothing of the former connection may reach into the new one: its login state, messages not
    // yet handled, handlers for answers that will not come, or a configuration received only in
    // part.
    _mainLoggedIn = false;
    _sessionOver = false;
    _earlyMessages.clear();
    _messageHandler.ClearResponseHandlers();
    _lastMainMessageFrame.clear();
    _surroundings.Configuration->DropPendingConfig();

    const ServerAddress address = ServerAddress::Parse(target);
    Logging::LogInfo("Connecting to main service via " + address.Host + ":" + std::to_string(address.Port));
    _mainServiceConnection = _surroundings.Links.Main(address.Host, address.Port, _reconnectLogic->IpVersion6());

    std::vector<ClientEvent> events = _surroundings.NextEventBatch();
    // Started before the request goes out, as the times reported for the answer are measured from
    // here.
    _loginRequestTimer = RealTimer::Start();
    if (IsRegistered()) {
        SendLogin(std::move(events));
    } else {
        SendRegistration(std::move(events));
    }
}

void ServerConnectorCore::SendRegistration(std::vector<ClientEvent> events) {
    // The number of events is captured here, before they are moved into the request; afterwards
    // the list could no longer tell it. The answer acknowledges exactly that many.
    _messageHandler.SetResponseHandler<RegistrationResponse>(
        [this, sentEvents = events.size()](const RegistrationResponse& response) {
            OnRegistration(response, sentEvents);
        });
    auto request = Introduction<RegistrationRequest>(_surroundings);
    request.PreRegistrationEvents = UnlessEmpty(std::move(events));
    request.DeviceHardwareInfo = ThisHardware();
    try {
        // Only the player's own server is given the saved game to start from.
        if (ServerSettings::Current().IsOwn) request.InitialProgress = ReadSavedProgress();
    } catch (const std::exception& error) {  // a new game would replace it
        Logging::LogException("The saved state cannot be read", error);
        // As if the server had said so: it is told when the start-up is over, and nobody waits for an answer any more.
        return CloseMainConnection(std::make_exception_ptr(ConnectionException("server.other_build")));
    }
    Send(request, true);
}

void ServerConnectorCore::SendLogin(std::vector<ClientEvent> events) {
    // As with a registration, the events are counted before they are moved away.
    _messageHandler.SetResponseHandler<LoginResponse>(
        [this, sentEvents = events.size()](const LoginResponse& response) { OnLogin(response, sentEvents); });
    auto request = Introduction<LoginRequest>(_surroundings);
    // The real device id, not DeviceId(), which prefers the public one.
    request.DeviceId = _deviceId;
    request.AuthToken = _authToken;
    request.HardwareInfo = ThisHardware();
    request.IsNewSession = _isNewSession;
    request.PreLoginEvents = UnlessEmpty(std::move(events));
    request.Crashed = _surroundings.CrashedLastSession();
    // Zero until the first login has succeeded, then the same for every later login of this
    // object.
    request.AppLaunchTime = _firstLoginTime;
    request.RunningInEmulator = DeviceInfo::IsEmulator();
    request.AppStartupDurationSeconds = _appInitTime;
    Send(request, true);
}

// ---- answers ----

void ServerConnectorCore::OnLogin(const LoginResponse& response, size_t sentEvents) {
    // Cleared only when the server has answered, so a login that fails leaves the crash to be told
    // by the next one.
    _surroundings.ClearCrashedLastSession();
    _surroundings.AckSentBatch(sentEvents);
    // The clock is set before the first login time is read from it.
    GameTime::UpdateClientServerTimeDiff(response.ServerTime, true);
    if (_firstLoginTime == 0) _firstLoginTime = GameTime::ServerTimeSeconds();
    if (_surroundings.RegistrationTime() == 0) _surroundings.SetRegistrationTime(response.ServerTime);
    // Written only when it differs, which spares the preferences at ordinary logins. The user id
    // follows, because DeviceId() now gives the new value.
    if (response.PublicId && *response.PublicId != _publicId) {
        _publicId = *response.PublicId;
        _surroundings.Preferences->SetString(PublicIdKey, _publicId);
        SetUserId(DeviceId());
    }
    Telemetry::Sink().TrackLogin(response.PlayerId);
    // Leaves before the connection counts as logged in, so no waiting request of the former player
    // is sent for this one.
    if (IsAnother(response.PlayerId, _playerId)) return _surroundings.ErrorOccurred("account_change");

    // Must be set before SendWaitingRequests(), which would otherwise only put the requests back
    // in the list. They go out ahead of the event, so requests that its handlers make come after
    // them.
    _mainLoggedIn = true;
    _reconnectLogic->OnLoggedIn();
    _playerId = response.PlayerId;
    _nextWarStartTime = response.NextWarStartTime;
    SetConnectionBasedConfig(response.ConnectionBasedConfig);
    SendWaitingRequests();
    OnMainServiceConnectionChanged.Fire(true);
    // After a pause the time says nothing.
    if (_loginRequestTimer.Active()) {
        // In seconds: 1500 ms are reported as 1.5.
        OnLoginResponseReceived.Fire(static_cast<float>(_loginRequestTimer.ElapsedMillis()) / 1000);
    }
}

void ServerConnectorCore::OnRegistration(const RegistrationResponse& response, size_t sentEvents) {
    _surroundings.AckSentBatch(sentEvents);
    Logging::LogInfo("Registration took " + std::to_string(_loginRequestTimer.ElapsedMillis()) + " ms");
    // During the start-up this has already been done when the message arrived. The second time
    // stores the same values, and ReportRegistration() lets only the first report through.
    SetCredentials(response);
    ReportRegistration(response);
    _surroundings.SetRegistrationTime(response.ServerTime);
    GameTime::UpdateClientServerTimeDiff(response.ServerTime, false);
    if (IsAnother(response.PlayerId, _playerId)) return _surroundings.ErrorOccurred("account_change");

    _mainLoggedIn = true;
    _playerId = response.PlayerId;
    _trusted = response.Trusted;
    SetConnectionBasedConfig(response.ConnectionBasedConfig);
    // Those who wait for the registration hear of it before those who wait for a connection.
    OnRegistrationComplete.Fire(response);
    OnMainServiceConnectionChanged.Fire(true);
}

void ServerConnectorCore::ReportRegistration(const RegistrationResponse& response) {
    // The first call gets false and reports; later ones get true and return.
    if (std::exchange(_attributedRegistration, true)) return;
    Telemetry::Sink().TrackRegistration(response.PlayerId, response.DeviceId,
                                        static_cast<double>(_loginRequestTimer.ElapsedMillis()) / 1000);
}

void ServerConnectorCore::OnBanned(const PlayerBannedResponse& response) {
    // Not logged in, but the ban screen may go on with what the connection still allows.
    if (response.AllowContactSupport || response.AllowReadMails) {
        GameTime::UpdateClientServerTimeDiff(response.ServerTime, false);
        if (_surroundings.RegistrationTime() == 0) _surroundings.SetRegistrationTime(response.ServerTime);
        // Ends the reconnecting, but _mainLoggedIn stays false, so MainServiceConnected() still
        // says no although the event below fires with true.
        _reconnectLogic->OnLoggedIn();
        _playerId = response.PlayerId;
        _connectionBasedConfig = {};
        OnMainServiceConnectionChanged.Fire(true);
    }
    // With an empty target the end of this connection is not passed to the reconnect logic as a
    // loss. ReconnectIfNeeded() can fill it again.
    _mainServiceTarget.clear();  // when this connection ends, no other is tried until the player asks for it
    _surroundings.PlayerBanned(response);
}

void ServerConnectorCore::SetConnectionBasedConfig(const morvik::ConnectionBasedConfig& config) {
    _connectionBasedConfig = config;
    Logging::LogInfo("Connection based config, chat: " + TextForm(config.GlobalChatDisabled) +
                     " embargoed: " + TextForm(config.Embargoed) + " gdpr: " + TextForm(config.UnderGdpr) + " tcf: " +
                     TextForm(config.UnderTcf) + " ccpa: " + TextForm(config.UnderCaliforniaConsumerPrivacyAct) +
                     " ukAgeGate: " + TextForm(config.UnderUkAgeGate));
}

// ---- credentials ----

std::string ServerConnectorCore::DeviceId() const { return _publicId.empty() ? _deviceId : _publicId; }

void ServerConnectorCore::LoadSettings() {
    // A missing entry reads as empty, which is the state of a device that has not registered.
    _deviceId = ProtectedStorage::Get(DeviceIdKey).value_or("");
    _authToken = ProtectedStorage::Get(AuthTokenKey).value_or("");
    _publicId = _surroundings.Preferences->GetString(PublicIdKey, "");
    SetUserId(DeviceId());
}

// Called when the player's own server answers that it does not know the device.
void ServerConnectorCore::RegisterAnew() {
    Logging::LogWarning("The server has lost this player. The credentials are set aside");
    // Filed under the old id, so it must come before the members are cleared: for the id "42" the
    // key is "FormerAuthToken.42". The entry under AuthTokenKey stays until the next registration
    // overwrites it.
    ProtectedStorage::Set("Former" + std::string(AuthTokenKey) + "." + _deviceId, _authToken);
    ProtectedStorage::Delete(DeviceIdKey);
    _deviceId.clear();
    _authToken.clear();
    // Closing clears the target and Reconnect() sets it again, so the order matters. As the
    // connection closes without an error, the target survives its end, and the next one begins
    // with a registration.
    CloseMainConnection();
    Reconnect();
}

// Replaces the members and the stored values together, so that this run and the next one introduce
// themselves alike.
void ServerConnectorCore::SetCredentials(const RegistrationResponse& response) {
    _deviceId = response.DeviceId;
    _authToken = response.AuthToken;
    _publicId = response.PublicId;
    _surroundings.Preferences->SetString(PublicIdKey, _publicId);
    StoreCredentials(_deviceId, _authToken);
    // Comes after the public id is set, since DeviceId() prefers it.
    SetUserId(DeviceId());
}

}  // namespace morvik

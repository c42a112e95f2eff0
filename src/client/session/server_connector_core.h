#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "client/session/chat_connection.h"
#include "client/session/message_handler.h"
#include "client/session/reconnect_logic.h"
#include "client/session/session_surroundings.h"
#include "core/support/event.h"
#include "core/time/real_timer.h"
#include "net/wire/handshake.h"

namespace morvik {

class CheckNameResponse;

using OnRequestError = std::function<void(const std::string& code)>;

// The one gateway to the servers, without its component: connects, registers or logs in, sends, hands out what arrives,
// and reconnects. Main thread only.
//
// Handlers and callbacks are kept for long: capture what may be gone before them only through a checked handle.
class ServerConnectorCore {
public:
    ServerConnectorCore();
    ~ServerConnectorCore();

    // Loads the credentials and asks for a connection. Call it once, before anything below.
    void Start(SessionSurroundings surroundings);
    // Once a frame: moves the connections on and calls the handlers of what has arrived.
    void Update();

    // ---- sending ----

    // Logged in, with a connection that works.
    bool MainServiceConnected() const;

    // One request of each class of answer is under way at a time; the next waits, and each answer reaches its own
    // callback. `onError` gets the server's code, or "offline", also when the connection ends before the answer or the
    // server gives none. Without it, an error or being offline restarts the session.
    //
    // A RepeatableRequest outlasts a short loss of the line: it is sent, or sent again, after the next login. Without
    // `onError` it waits until the line is given up.
    template <class Response, class Request>
    void SendMainServiceRequest(const Request& request, std::function<void(const Response&)> onResponse,
                                OnRequestError onError = {}) {
        if (!VerifyMainServiceConnected(request, onError)) return;
        _messageHandler.SetHandler<Response>([this](const Response& response) { HandleAnswer(response); });
        const auto deliver = [onResponse = std::move(onResponse)](const ServerToClientMessage& response) {
            if (onResponse) onResponse(static_cast<const Response&>(response));
        };
        SendRequest({&Response::Model(), std::make_shared<Request>(request), deliver, std::move(onError)});
    }

    // Nothing answers a message. One that may not be dropped restarts the session when it cannot be sent, unless it is
    // a RepeatableRequest and the line is on its way back.
    template <class Message>
    void SendMainServiceMessage(const Message& message, bool canDropIfOffline) {
        SendMessage(std::make_shared<Message>(message), canDropIfOffline);
    }

    // For what the server sends by itself.
    template <class T>
    void HandleMainServiceMessage(std::function<void(const T&)> handler) {
        _messageHandler.SetHandler<T>(std::move(handler));
    }

    void CheckName(const std::string& name, std::function<void(const CheckNameResponse&)> onSuccess,
                   OnRequestError onFailure);

    // ---- the session ----

    void ReconnectIfNeeded(bool isNewSession);
    void CloseMainConnection();  // without an error: stays disconnected until ReconnectIfNeeded
    void Shutdown();
    void OnAppInitCompleted();  // from now on messages are handed out
    void OnAppPaused();
    void RegisterAnew();  // as a new player, on a server that has lost this one

    bool IsRegistered() const { return !_deviceId.empty(); }
    std::string DeviceId() const;  // for players and support
    const std::string& PlayerId() const { return _playerId; }
    const morvik::ConnectionBasedConfig& ConnectionBasedConfig() const { return _connectionBasedConfig; }
    int64_t NextWarStartTime() const { return _nextWarStartTime; }  // in the server's time
    void SetNextWarStartTime(int64_t time) { _nextWarStartTime = time; }
    bool Trusted() const { return _trusted; }
    ChatConnection& Chat() { return _chat; }

    Event<bool> OnMainServiceConnectionChanged;
    Event<float> OnLoginResponseReceived;  // seconds since the request
    Event<> OnNewSessionStarted;
    Event<const RegistrationResponse&> OnRegistrationComplete;

private:
    struct OpenRequest {
        const ModelInfo* Answer;  // none: a message that waits for the line
        std::shared_ptr<const ClientToServerMessage> Request;
        std::function<void(const ServerToClientMessage&)> OnResponse;
        OnRequestError OnError;
        RealTimer Sent;  // active while it is under way
    };

    // main_service.cpp: the frame, sending, errors
    void UpdateMainServiceConnection();
    void CollectEarlyMessages();
    std::shared_ptr<ServerToClientMessage> NextMessage();
    bool OutlastsLoss(const ClientToServerMessage& message, const OnRequestError& onError) const;
    bool VerifyMainServiceConnected(const ClientToServerMessage& message, const OnRequestError& onError);
    void SendMessage(std::shared_ptr<const ClientToServerMessage> message, bool canDropIfOffline);
    void SendRequest(OpenRequest request);
    void SendUnderWay(OpenRequest& request);
    void GiveUpIgnoredRequest();
    void SendWaitingRequests();
    OpenRequest FinishRequest(size_t index);  // the next that waits for its class of answer goes out
    void HandleAnswer(const ServerToClientMessage& response);
    void Send(const ClientToServerMessage& message, bool isRequest);
    void CloseMainConnection(std::exception_ptr error);
    static void FailRequests(const std::vector<OpenRequest>& requests);
    void HandleErrorResponse(const ErrorResponse& response);
    void HandleMainServiceConnectionError(TcpServerConnectionState state, const std::exception_ptr& error);
    bool HandlePossibleRedirect();

    // login.cpp: credentials, registration, login
    void LoadSettings();
    void Reconnect();
    void StartConnecting(const std::string& target);
    void SendRegistration(std::vector<ClientEvent> events);
    void SendLogin(std::vector<ClientEvent> events);
    void OnLogin(const LoginResponse& response, size_t sentEvents);
    void OnRegistration(const RegistrationResponse& response, size_t sentEvents);
    void ReportRegistration(const RegistrationResponse& response);
    void OnBanned(const PlayerBannedResponse& response);
    void SetConnectionBasedConfig(const morvik::ConnectionBasedConfig& config);
    void SetCredentials(const RegistrationResponse& response);

    SessionSurroundings _surroundings;
    std::unique_ptr<ReconnectLogic> _reconnectLogic;
    ChatConnection _chat;

    std::string _deviceId;
    std::string _authToken;
    std::string _publicId;
    std::string _playerId;
    morvik::ConnectionBasedConfig _connectionBasedConfig;
    int64_t _nextWarStartTime = 0;
    bool _trusted = false;

    bool _isAppInitCompleted = false;
    int32_t _appInitTime = 0;     // seconds from the start of the app to the end of its start-up
    int64_t _firstLoginTime = 0;  // server time of the first login of this run
    bool _isNewSession = false;
    bool _attributedRegistration = false;

    std::string _mainServiceTarget;  // empty: stay disconnected
    RedirectLogic _redirects;
    std::unique_ptr<MainLink> _mainServiceConnection;
    std::deque<std::shared_ptr<ServerToClientMessage>> _earlyMessages;  // that came during the start-up
    bool _mainLoggedIn = false;
    bool _sessionOver = false;  // this side closed the connection: what still arrives on it counts no more
    MessageHandler<ServerToClientMessage> _messageHandler;
    std::vector<OpenRequest> _openRequests;  // while logged in, the first of each class of answer is under way
    std::set<std::string> _framesWithErrorHandler;
    std::string _lastMainMessageFrame;
    RealTimer _loginRequestTimer;
    Subscription _configurationUpdated;
};

}  // namespace morvik

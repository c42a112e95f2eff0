#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/session/connection_errors.h"
#include "client/session/server_connector_core.h"
#include "client/session/server_settings.h"
#include "core/support/logging.h"
#include "core/support/text.h"
#include "engine/device/device.h"
#include "net/messages/player_messages.h"

// The frame, sending, and what happens when the connection ends.

namespace morvik {

namespace {
// A dead line is noticed before: what it has swallowed may be sent again on the next one.
constexpr int64_t LongestAnswerMillis = 60'000;
}  // namespace

void ServerConnectorCore::Update() {
    UpdateMainServiceConnection();
    if (_isAppInitCompleted) _chat.Update(MainServiceConnected(), _reconnectLogic->IpVersion6(), _deviceId, _authToken);
}

void ServerConnectorCore::UpdateMainServiceConnection() {
    _reconnectLogic->Update();
    if (!_mainServiceConnection) {
        if (_mainServiceTarget.empty()) return;
        try {
            StartConnecting(_mainServiceTarget);
        } catch (...) {
            HandleMainServiceConnectionError(TcpServerConnectionState::Connecting, std::current_exception());
        }
        return;
    }
    if (!_isAppInitCompleted) return CollectEarlyMessages();

    // A handler that fails ends this frame's turn; the messages behind it have theirs in the next.
    while (const auto message = NextMessage()) {
        if (!_sessionOver) _messageHandler.Handle(*message);
    }
    if (_mainServiceConnection->Closed() && !HandlePossibleRedirect()) {
        HandleMainServiceConnectionError(_mainServiceConnection->State(), _mainServiceConnection->Error());
    }
    GiveUpIgnoredRequest();
}

// Messages wait for the end of the start-up. Only a new player's credentials are stored at once: who leaves the game
// meanwhile comes back as the same player. And the rules that a new state follows are told before it, though a server
// may send them behind.
void ServerConnectorCore::CollectEarlyMessages() {
    const auto isRegistration = [](const auto& early) {
        return dynamic_cast<const RegistrationResponse*>(early.get()) != nullptr;
    };
    while (_mainServiceConnection->Update()) {
        const auto message = _mainServiceConnection->UpdateAndReceive();
        const bool isRules = dynamic_cast<const ConfigChangedNotification*>(message.get()) != nullptr;
        _earlyMessages.insert(isRules ? std::ranges::find_if(_earlyMessages, isRegistration) : _earlyMessages.end(),
                              message);
        if (const auto* registration = dynamic_cast<const RegistrationResponse*>(message.get())) {
            SetCredentials(*registration);
            ReportRegistration(*registration);
        }
    }
    if (_mainServiceConnection->Closed()) HandlePossibleRedirect();
}

std::shared_ptr<ServerToClientMessage> ServerConnectorCore::NextMessage() {
    if (_earlyMessages.empty()) return _mainServiceConnection->UpdateAndReceive();
    const auto message = std::move(_earlyMessages.front());
    _earlyMessages.pop_front();
    return message;
}

// ---- sending ----

bool ServerConnectorCore::MainServiceConnected() const {
    return _mainServiceConnection && !_mainServiceConnection->Closed() && _mainLoggedIn;
}

// While the line comes back at once, or as long as nobody could be told that it does not.
bool ServerConnectorCore::OutlastsLoss(const ClientToServerMessage& message, const OnRequestError& onError) const {
    const ReconnectState state = _reconnectLogic->State();
    return dynamic_cast<const RepeatableRequest*>(&message) &&
           (state == ReconnectState::Reconnecting || (state == ReconnectState::Waiting && !onError));
}

bool ServerConnectorCore::VerifyMainServiceConnected(const ClientToServerMessage& message,
                                                     const OnRequestError& onError) {
    if (MainServiceConnected() || OutlastsLoss(message, onError)) return true;
    if (onError) {
        onError("offline");
    } else {
        _surroundings.ErrorOccurred("network.unexpected." + message.Frame());
    }
    return false;
}

void ServerConnectorCore::Send(const ClientToServerMessage& message, bool isRequest) {
    _lastMainMessageFrame = message.Frame();
    _mainServiceConnection->Send(message, isRequest);
}

void ServerConnectorCore::SendRequest(OpenRequest request) {
    const bool mustWait = std::any_of(_openRequests.begin(), _openRequests.end(),
                                      [&](const OpenRequest& open) { return open.Answer == request.Answer; });
    if (request.OnError) _framesWithErrorHandler.insert(request.Request->Frame());
    if (!mustWait && MainServiceConnected()) SendUnderWay(request);
    _openRequests.push_back(std::move(request));
}

void ServerConnectorCore::SendUnderWay(OpenRequest& request) {
    request.Sent = RealTimer::Start();
    Send(*request.Request, true);
}

// Else whoever has asked would wait for ever, and with him all that wait for the same class of answer.
void ServerConnectorCore::GiveUpIgnoredRequest() {
    if (!MainServiceConnected()) return;
    const auto ignored = std::ranges::find_if(_openRequests, [](const OpenRequest& open) {
        return open.OnError && open.Sent.Active() && open.Sent.ElapsedMillis() > LongestAnswerMillis;
    });
    if (ignored == _openRequests.end()) return;
    Logging::LogWarning("No answer to " + ignored->Request->Frame());
    FinishRequest(ignored - _openRequests.begin()).OnError("offline");
}

// What has outlasted the loss of the line.
void ServerConnectorCore::SendWaitingRequests() {
    for (OpenRequest& request : std::exchange(_openRequests, {}))
        request.Answer ? SendRequest(std::move(request)) : Send(*request.Request, false);
}

ServerConnectorCore::OpenRequest ServerConnectorCore::FinishRequest(size_t index) {
    OpenRequest finished = std::move(_openRequests[index]);
    _openRequests.erase(_openRequests.begin() + index);
    const auto next = std::find_if(_openRequests.begin(), _openRequests.end(),
                                   [&](const OpenRequest& open) { return open.Answer == finished.Answer; });
    if (next != _openRequests.end()) SendUnderWay(*next);
    return finished;
}

void ServerConnectorCore::HandleAnswer(const ServerToClientMessage& response) {
    for (size_t i = 0; i < _openRequests.size(); i++) {
        if (_openRequests[i].Answer == &response.ActualModel()) return FinishRequest(i).OnResponse(response);
    }
    Logging::LogWarning("Nobody waits for " + response.Frame());
}

void ServerConnectorCore::SendMessage(std::shared_ptr<const ClientToServerMessage> message, bool canDropIfOffline) {
    OnRequestError onError;
    if (canDropIfOffline) {
        onError = [&](const std::string& code) {
            Logging::LogWarning("Failed to send message: " + message->Frame() + " error: " + code);
        };
    }
    if (!VerifyMainServiceConnected(*message, onError)) return;
    // Nothing answers it: as a request it would let a quiet connection time out.
    if (MainServiceConnected()) return Send(*message, false);
    _openRequests.push_back({nullptr, std::move(message), {}, {}});
}

void ServerConnectorCore::CheckName(const std::string& name, std::function<void(const CheckNameResponse&)> onSuccess,
                                    OnRequestError onFailure) {
    const size_t length = Utf16Length(name);
    if (length >= 3 && length <= 24) {
        CheckNameRequest request;
        request.Name = name;
        request.LanguageCode = Language::GetISOCode(Language::GetSystemLanguage());
        SendMainServiceRequest<CheckNameResponse>(request, std::move(onSuccess), std::move(onFailure));
        return;
    }
    CheckNameResponse response;
    response.Name = name;
    response.Error = length < 3 ? CheckNameResponse::ErrorTooShort : CheckNameResponse::ErrorTooLong;
    onSuccess(response);
}

// ---- the end of a connection ----

void ServerConnectorCore::CloseMainConnection(std::exception_ptr error) {
    _mainLoggedIn = false;
    _sessionOver = true;
    _mainServiceConnection->Close(std::move(error));
}

void ServerConnectorCore::HandleErrorResponse(const ErrorResponse& response) {
    if (response.Code == "unknown_device" && ServerSettings::Current().IsOwn) return RegisterAnew();
    const auto found = std::find_if(_openRequests.begin(), _openRequests.end(), [&](const OpenRequest& open) {
        return open.Request->Frame() == response.RequestFrame;
    });
    if (found == _openRequests.end() && _framesWithErrorHandler.contains(response.RequestFrame.value_or(""))) {
        return Logging::LogWarning("Nobody waits for " + response.ToString());  // it comes late, or twice
    }
    if (found == _openRequests.end() || !found->OnError) {
        return CloseMainConnection(std::make_exception_ptr(ConnectionException(response.Code)));
    }
    FinishRequest(found - _openRequests.begin()).OnError(response.Code);
}

void ServerConnectorCore::HandleMainServiceConnectionError(TcpServerConnectionState state,
                                                           const std::exception_ptr& error) {
    const std::string code = ExtractErrorCode("main", _lastMainMessageFrame, error);
    _mainServiceConnection.reset();
    _mainLoggedIn = false;
    _redirects.Reset();
    const bool wasWanted = !_mainServiceTarget.empty();
    // Without an error this side closed it, and may want a new one already.
    if (error) _mainServiceTarget.clear();
    std::vector<OpenRequest> unanswered = std::exchange(_openRequests, {});
    OnMainServiceConnectionChanged.Fire(false);
    const bool isLoss = error && wasWanted;
    if (isLoss) _reconnectLogic->OnError(code, state, _messageHandler.HasResponseHandlers());
    const auto lost = std::stable_partition(unanswered.begin(), unanswered.end(), [&](const OpenRequest& open) {
        return isLoss && OutlastsLoss(*open.Request, open.OnError);
    });
    _openRequests.insert(_openRequests.begin(), unanswered.begin(), lost);
    FailRequests({lost, unanswered.end()});
}

void ServerConnectorCore::FailRequests(const std::vector<OpenRequest>& requests) {
    for (const OpenRequest& request : requests) {
        if (request.OnError) request.OnError("offline");
    }
}

bool ServerConnectorCore::HandlePossibleRedirect() {
    std::exception_ptr error = _mainServiceConnection->Error();
    const std::optional<std::string> target = _redirects.NextTarget(error);
    if (target) {
        _mainServiceConnection.reset();
        _mainServiceTarget = *target;
    } else {
        _mainServiceConnection->Close(error);  // one redirect too many became an error of its own
    }
    return target.has_value();
}

}  // namespace morvik

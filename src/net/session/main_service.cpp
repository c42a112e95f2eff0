/*
 * Holds the part of ServerConnectorCore that covers the frame, sending and the end of a
 * connection. MainServiceConnected answers from the members that both source files of the class
 * share. The other methods here throw an Exception at once and change nothing.
 */
#include "core/support/errors.h"
#include "net/messages/player_messages.h"
#include "net/session/connection_errors.h"
#include "net/session/server_connector_core.h"

// The frame, sending, and what happens when the connection ends.

namespace morvik {

void ServerConnectorCore::Update() { throw Exception("not built yet"); }
// The order matters: the pointer is tested before Closed is called through it. An open connection
// is not enough, so between connecting and the end of the login this is still false.
bool ServerConnectorCore::MainServiceConnected() const {
    return _mainServiceConnection && !_mainServiceConnection->Closed() && _mainLoggedIn;
}
void ServerConnectorCore::SendMainServiceMessage(const ClientToServerMessage&, bool) {
    throw Exception("not built yet");
}
void ServerConnectorCore::CheckName(const std::string&, std::function<void(const CheckNameResponse&)>, OnRequestError) {
    throw Exception("not built yet");
}
void ServerConnectorCore::UpdateMainServiceConnection() { throw Exception("not built yet"); }
bool ServerConnectorCore::VerifyMainServiceConnected(const ClientToServerMessage&, const OnRequestError&) {
    throw Exception("not built yet");
}
void ServerConnectorCore::SendRequest(const ClientToServerMessage&, OnRequestError) {
    throw Exception("not built yet");
}
void ServerConnectorCore::HandleErrorResponse(const ErrorResponse&) { throw Exception("not built yet"); }
void ServerConnectorCore::HandleMainServiceConnectionError(TcpServerConnectionState, const std::exception_ptr&) {
    throw Exception("not built yet");
}
bool ServerConnectorCore::HandlePossibleRedirect() { throw Exception("not built yet"); }

}  // namespace morvik

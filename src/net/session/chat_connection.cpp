/*
 * Keeps the surroundings given to Start and tells whether the chat service can be used. Being
 * connected takes a link, a link that is open, and a finished login. The calls that update, send,
 * reconnect or close throw an Exception.
 */
#include "net/session/chat_connection.h"

#include "core/support/errors.h"

namespace morvik {

ChatConnection::ChatConnection() = default;
ChatConnection::~ChatConnection() = default;

// Keeps only the address, so the caller's object must outlive this connection; a temporary would
// leave the pointer dangling.
void ChatConnection::Start(const SessionSurroundings& surroundings) { _surroundings = &surroundings; }
void ChatConnection::Update(bool, bool, const std::string&, const std::string&) { throw Exception("not built yet"); }
// The link is tested first, since without one there is nothing to ask whether it is closed.
bool ChatConnection::ChatServiceConnected() const { return _link && !_link->Closed() && _loggedIn; }
void ChatConnection::SendChatServiceMessage(const chat::ClientToServerMessage&, bool) {
    throw Exception("not built yet");
}
void ChatConnection::ReconnectChatService(const std::string&, bool) { throw Exception("not built yet"); }
void ChatConnection::OnConfigurationUpdated() { throw Exception("not built yet"); }
void ChatConnection::Close() { throw Exception("not built yet"); }

}  // namespace morvik

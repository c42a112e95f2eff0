/*
 * Holds the part of ServerConnectorCore that deals with starting, credentials, registration, login
 * and bans; sending and the state of the connection are in main_service.cpp. Construction and
 * destruction complete normally, while the other methods here throw an Exception before they touch
 * any member. Callers therefore get control back through the exception, and DeviceId yields no
 * value.
 */
#include "core/support/errors.h"
#include "net/session/server_connector_core.h"

// Who the player is: credentials, registration, login, ban.

namespace morvik {

// Defaulted here and not in the header, so the members are built and destroyed by code of this
// file alone. Construction takes no arguments, and the surroundings come only with Start.
ServerConnectorCore::ServerConnectorCore() = default;
ServerConnectorCore::~ServerConnectorCore() = default;

void ServerConnectorCore::Start(SessionSurroundings) { throw Exception("not built yet"); }
void ServerConnectorCore::ReconnectIfNeeded(bool) { throw Exception("not built yet"); }
void ServerConnectorCore::CloseMainConnection() { throw Exception("not built yet"); }
void ServerConnectorCore::Shutdown() { throw Exception("not built yet"); }
void ServerConnectorCore::OnAppInitCompleted() { throw Exception("not built yet"); }
void ServerConnectorCore::OnAppPaused() { throw Exception("not built yet"); }
std::string ServerConnectorCore::DeviceId() const { throw Exception("not built yet"); }
void ServerConnectorCore::LoadSettings() { throw Exception("not built yet"); }
void ServerConnectorCore::Reconnect() { throw Exception("not built yet"); }
void ServerConnectorCore::StartConnecting(const std::string&) { throw Exception("not built yet"); }
void ServerConnectorCore::SendRegistration(std::vector<ClientEvent>) { throw Exception("not built yet"); }
void ServerConnectorCore::SendLogin(std::vector<ClientEvent>) { throw Exception("not built yet"); }
void ServerConnectorCore::OnLogin(const LoginResponse&, size_t) { throw Exception("not built yet"); }
void ServerConnectorCore::OnRegistration(const RegistrationResponse&, size_t) { throw Exception("not built yet"); }
void ServerConnectorCore::ReportRegistration(const RegistrationResponse&) { throw Exception("not built yet"); }
void ServerConnectorCore::OnBanned(const PlayerBannedResponse&) { throw Exception("not built yet"); }
void ServerConnectorCore::SetCredentials(const RegistrationResponse&) { throw Exception("not built yet"); }

}  // namespace morvik

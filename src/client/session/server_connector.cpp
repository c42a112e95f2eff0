/*
 * Ties the connector core to the running game. Initialize gathers settings, preferences, callbacks
 * and scene services into one SessionSurroundings and hands it to Start; from then on the frames
 * drive Update. Errors and bans travel the other way, through callbacks that fire the events of
 * this class.
 */
#include "client/session/server_connector.h"

#include <sys/socket.h>

#include "client/content/localisation/language.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "client/services/crash_detection.h"
#include "client/services/event_log/log_event_tracker.h"
#include "client/services/user_settings.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"

namespace morvik {

COMPONENT_FIELDS(ServerConnector) = {
    INJECT(_configurationManager),
};

namespace {

LinkMakers LinksTo(const ServerSettings& server, engine::Handle<ConfigurationManager> configuration) {
    LinkMakers links = LinkMakers::Tcp(std::make_shared<VerifyingTlsAuthentication>(server.Key));
    // The capture takes the TCP maker before the assignment replaces it, so the wrapper calls that
    // one and not itself. The configuration is read at each chat connection, so the house rules in
    // force at that moment decide the address.
    links.Chat = [=, connect = links.Chat, url = server.Url](const std::string& host, int32_t port, bool ipVersion6) {
        const HostAndPort chat = ChatAddress({host, port}, url, configuration->LogicConfiguration()->HouseRules);
        return connect(chat.Host, chat.Port, ipVersion6);
    };
    return links;
}

}  // namespace

// Only "localhost" under house rules is replaced, and then the configured port is dropped too: the
// result is the game's host with the game's port plus PortsAboveGame. Any other address comes back
// unchanged.
HostAndPort ChatAddress(const HostAndPort& configured, const std::string& gameUrl, bool houseRules) {
    if (!houseRules || configured.Host != "localhost") return configured;
    const ServerAddress game = ServerAddress::Parse(gameUrl);
    return {game.Host, game.Port + ChatProtocol::PortsAboveGame};
}

void ServerConnector::Initialize() {
    SessionSurroundings surroundings;
    const ServerSettings& server = ServerSettings::Current();
    surroundings.Links = server.Links ? *server.Links : LinksTo(server, _configurationManager);
    surroundings.Configuration = &*_configurationManager;
    surroundings.Preferences = &engine::Preferences::Current();
    // Being able to create the socket shows that the system supports IPv6, not that the current
    // network can reach a server over it.
    surroundings.SystemSupportsIpVersion6 = bool(Descriptor(socket(AF_INET6, SOCK_STREAM | SOCK_CLOEXEC, 0)));
    surroundings.Language = [] { return NameOf(Language::Current()); };
    surroundings.ErrorOccurred = [this](const std::string& code) { OnErrorOccurred.Fire(code); };
    surroundings.PlayerBanned = [this](const PlayerBannedResponse& response) { OnPlayerBanned.Fire(response); };
    surroundings.ChatRoom = UserSettings::CurrentChatRoom;
    surroundings.RegistrationTime = [] { return UserSettings::Settings().RegistrationTime; };
    surroundings.SetRegistrationTime = [](int64_t time) { UserSettings::Settings().RegistrationTime = time; };
    // This service and the event log below are optional in the scene; without them their callbacks
    // are simply not assigned here.
    if (const engine::Handle<CrashDetection> crashes = engine::World::Current().FindFirst<CrashDetection>()) {
        surroundings.CrashedLastSession = [crashes] { return crashes->CrashedLastSession(); };
        surroundings.ClearCrashedLastSession = [crashes] { crashes->ResetCrashedLastSession(); };
    }
    if (const engine::Handle<LogEventTracker> log = engine::World::Current().FindFirst<LogEventTracker>()) {
        surroundings.NextEventBatch = [log] { return log->GetNextBatch(); };
        surroundings.AckSentBatch = [log](size_t count) { log->AckSentBatch(count); };
    }
    Start(std::move(surroundings));
    ZorSingletonBehavior::Initialize();
}

void ServerConnector::OnFrame() {
    // Update needs what Start sets up, so frames that come before initialization are skipped.
    if (IsInitialized()) Update();
}

void ServerConnector::OnAppPaused(bool paused) {
    // Only the pause is passed on, not the return from it. The qualified name is needed because
    // the override hides the core's method of the same name.
    if (paused) ServerConnectorCore::OnAppPaused();
}

}  // namespace morvik

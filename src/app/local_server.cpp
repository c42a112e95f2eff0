/*
 * Runs the game server as a child process and points ServerSettings at it or at another server.
 * Launch starts the program with a pipe as its standard output, and Connect reads address, asset
 * host and credentials from that pipe, so each Launch is followed by one Connect. Watch repeats
 * the pair when the child has ended, with the port that Connect has kept. UseServer takes the
 * other way: it needs no process, but may move the private folder.
 */
#include "app/local_server.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>

#include "client/session/credentials.h"
#include "client/session/server_settings.h"
#include "core/support/logging.h"
#include "core/support/parse_number.h"
#include "engine/device/device.h"
#include "engine/device/preferences.h"
#include "net/connection/socket.h"

namespace morvik {

namespace {

std::string Folder() { return engine::Folders::Private() + "/server"; }

// Of "HOST:PORT/KEY"; empty when it names none.
std::string PortOf(const std::string& address) {
    const std::string place = address.substr(0, address.find('/'));
    const size_t colon = place.rfind(':');
    // "[::1]:8080" gives "8080". In "[::1]" the last colon belongs to the address itself, which
    // the closing bracket shows.
    return colon == place.npos || place.ends_with(']') ? "" : place.substr(colon + 1);
}

void ConnectTo(const std::string& address) {
    // Port 0 and text that is no number both end as 0 here and are refused. An address without a
    // port passes.
    if (const std::string port = PortOf(address); !port.empty() && ParseNumber<uint16_t>(port).value_or(0) == 0) {
        throw ArgumentException("\"" + port + "\" is no port, in " + address);
    }
    const size_t key = address.find('/');
    ServerSettings& settings = ServerSettings::Current();
    settings.Url = "morlink://" + address.substr(0, key) + "/";
    // Without a slash there is no key in the address, so the one in the present folder's key.pem
    // is expected.
    settings.Key = key == address.npos ? TlsIdentity(Folder() + "/key.pem").PublicKeyDigest()
                                       : KeyDigest::Parse(address.substr(key + 1));
}

bool IsKeyOfLocalServer(const KeyDigest& key) {
    const std::string file = Folder() + "/key.pem";
    try {
        return std::filesystem::exists(file) && TlsIdentity(file).PublicKeyDigest() == key;
    } catch (const Exception&) {  // it is damaged, and the next local server makes a new one
        return false;
    }
}

// Earlier builds kept one player for all servers. One that the local server has never had belongs to the first other
// one that is joined.
void HandOverForeignPlayer(const std::string& folder) {
    namespace fs = std::filesystem;
    // The folder above is "servers". Once it exists, another server has been joined before, and
    // the old player is no longer up for handing over.
    if (fs::exists(fs::path(folder).parent_path())) return;
    const std::string own = engine::Folders::Private();
    std::string id;
    try {
        id = engine::ProtectedStorage::Get("DeviceId").value_or("");
    } catch (const engine::KeyOutOfReachException&) {  // those builds had no key: it is the local server's player
    }
    if (id.empty()) return;
    // A file under this id, even a copy or a damaged one, shows that the local server has had the
    // player, who then stays with it.
    for (const char* ending : {".json", ".json.copy", ".json.damaged"}) {
        if (fs::exists(Folder() + "/" + id + ending)) return;
    }
    fs::create_directories(folder);
    std::error_code missing;
    for (const std::string file : {"/protected", "/protected.copy", "/progress", "/preferences"})
        fs::rename(own + file, folder + file, missing);
}

}  // namespace

LocalServer::LocalServer(std::string newPlayers, Start start) : _newPlayers(std::move(newPlayers)) {
    Launch();
    if (start == Start::Now) Connect();
}

void LocalServer::Watch() {
    // While the child runs, waitpid returns 0 and nothing is done. With no process there is
    // nothing to ask, and only the countdown below decides.
    if (_process != 0 && waitpid(_process, nullptr, WNOHANG) != _process) return;
    _process = 0;
    // The first loss finds 0 and is answered at once. After that, 60 calls pass before the next
    // attempt, whether the last one failed or not.
    if (_framesUntilRetry-- > 0) return;
    _framesUntilRetry = 60;
    try {
        Logging::LogWarning("The local game server has ended, and is started again");
        Launch();
        Connect();
    } catch (const Exception& error) {
        Logging::LogWarning(error.Message());
    }
}

void LocalServer::Launch() {
    // The server's program lies beside the game's own, whatever the working folder is.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("morvik_server");
    const std::string folder = Folder(), parent = std::to_string(getpid()), owner = PlayerWithoutCredentials();
    const char* const arguments[] = {program.c_str(), "--parent",  parent.c_str(),      "--port",
                                     _port.c_str(),   "--players", folder.c_str(),      "--owner",
                                     owner.c_str(),   "--player",  _newPlayers.c_str(), nullptr};
    int ends[2];
    // Both ends close in the child on exec. What it keeps is the copy that becomes its standard
    // output.
    if (pipe2(ends, O_CLOEXEC) != 0) throw SocketException("No pipe", errno);
    _output = Descriptor(ends[0]);
    // The game's writing end closes on return. Left open, it would keep Connect waiting for ever
    // on a server that died without a word.
    const Descriptor input(ends[1]);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input.Value(), STDOUT_FILENO);
    const int error =
        posix_spawn(&_process, program.c_str(), &actions, nullptr, const_cast<char* const*>(arguments), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0) throw SocketException("Cannot start " + program, error);
}

// Blocks until four lines have come or the server has closed its output. Lines that are missing
// stay empty, so an empty address means that it ended early.
void LocalServer::Connect() {
    const Descriptor output = std::move(_output);
    std::string address, assetHost, deviceId, authToken;
    for (std::string* line : {&address, &assetHost, &deviceId, &authToken}) {
        for (char c; read(output.Value(), &c, 1) == 1 && c != '\n';) *line += c;
    }
    if (address.empty()) {
        End();
        throw InputOutputException("The local game server did not start");
    }
    if (!deviceId.empty()) StoreCredentials(deviceId, authToken);
    ConnectTo(address);
    ServerSettings::Current().AssetHost = assetHost;
    ServerSettings::Current().IsOwn = true;
    // "0" at the first start, then the real port: Launch passes it on, and a restarted server is
    // found where it was.
    _port = PortOf(address);
}

LocalServer::~LocalServer() { End(); }

// It has some seconds to finish what it is at, and to wait for the disk: one that hangs or was stopped never would.
void LocalServer::End() {
    if (_process == 0) return;
    // Cleared first, so a second call does not signal a process number that may belong to another
    // by then.
    const pid_t process = std::exchange(_process, 0);
    kill(process, SIGTERM);
    // 300 waits of 10 ms make three seconds.
    for (int attempt = 0; attempt < 300; attempt++) {
        if (waitpid(process, nullptr, WNOHANG) != 0) return;
        usleep(10'000);
    }
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
}

void UseServer(const std::string& address) {
    // Must come before the folder changes: both the missing key and the comparison below read
    // key.pem from the present one.
    ConnectTo(address);
    const KeyDigest& key = ServerSettings::Current().Key;
    if (IsKeyOfLocalServer(key)) return;
    const std::string folder = engine::Folders::Private() + "/servers/" + key.ToString();
    HandOverForeignPlayer(folder);
    engine::Folders::Use(engine::Folders::Packaged(), folder);
}

}  // namespace morvik

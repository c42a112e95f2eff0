#pragma once

#include <sys/types.h>

#include <string>

#include "net/connection/socket.h"

namespace morvik {

// The game server that comes with the game, so that a new machine plays at once: a process of its own that ends with
// this object, or with the game however that ends. Lines that are typed where the game was started are its commands.
class LocalServer {
public:
    enum class Start { Now, InBackground };
    // Returns when it listens and ServerSettings names it. Fails with an InputOutputException. In the background, both
    // are left to Connect. Whoever has lost his credentials gets new ones from it, since it lies in the same folder.
    explicit LocalServer(std::string newPlayers = "new", Start start = Start::Now);  // or "veteran"
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;

    void Connect();
    // Once a frame: one that was killed is started again, at its old address.
    void Watch();
    pid_t Process() const { return _process; }

private:
    void Launch();
    void End();

    std::string _newPlayers;
    pid_t _process = 0;
    Descriptor _output;  // until it has told its address
    std::string _port = "0";
    int _framesUntilRetry = 0;
};

// Plays on another server: "HOST:PORT/KEY", as it prints it. One without a key must have the local server's, because it
// was started on the same folder. Every other server has a player of its own here, so Folders::Private() becomes a part
// of the present folder. Call it before anything is read from there.
void UseServer(const std::string& address);

}  // namespace morvik

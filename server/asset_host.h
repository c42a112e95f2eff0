#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <thread>
#include <vector>

#include "net/connection/socket.h"

namespace morvik {

// Serves the downloadable bundles over HTTP on this machine's loopback address, on a few threads of its own:
// "/android/Bundles/NAME" is the file NAME of the folder, and there is nothing else.
class AssetHost {
public:
    explicit AssetHost(std::string folder = BuiltFolder());
    ~AssetHost();

    static std::string BuiltFolder();  // beside the program
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(_listener.Port()); }

    std::atomic<int32_t> Refusals = 0;  // so many of the next requests are answered with an error
    std::atomic<int32_t> Requests = 0;  // so far

private:
    void Serve();
    std::string Answer(const std::string& request);

    std::string _folder;
    TcpListener _listener;
    std::vector<std::thread> _threads;
};

}  // namespace morvik

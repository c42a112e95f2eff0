/*
 * Eight threads take clients from one shared listener, read each request and answer with a file of
 * the folder or an error. A single deadline, set when the client is accepted, covers both reading
 * and sending, so a stalled client holds its thread for about five seconds. The threads also share
 * the two atomic counters, and they end when the destructor closes the listener.
 */
#include "server/asset_host.h"

#include <poll.h>
#include <sys/socket.h>

#include <chrono>
#include <filesystem>
#include <optional>

#include "core/support/files.h"

namespace morvik {

namespace {

constexpr size_t ClientsAtOnce = 8;

// Of one client. Bundles are small and the line is this machine's own, so whoever needs more time has stalled.
using Deadline = std::chrono::steady_clock::time_point;
constexpr std::chrono::seconds TimeForRequest{5};

// Less than a millisecond left rounds down to zero and counts as too late. A poll that times out
// or fails answers false as well, and the caller gives up.
bool AssetClientReady(const Descriptor& socket, short events, Deadline end) {
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
    pollfd watched{socket.Value(), events, 0};
    return left.count() > 0 && poll(&watched, 1, static_cast<int>(left.count())) == 1;
}

std::string ReadHttpRequest(const Descriptor& socket, Deadline end) {
    std::string request;
    while (request.find("\r\n\r\n") == request.npos && request.size() < 8192 && AssetClientReady(socket, POLLIN, end)) {
        char part[2048];
        const ssize_t got = recv(socket.Value(), part, sizeof part, MSG_DONTWAIT);
        if (got <= 0) break;
        request.append(part, static_cast<size_t>(got));
    }
    return request;
}

void SendHttpAnswer(const Descriptor& socket, std::string_view bytes, Deadline end) {
    while (!bytes.empty() && AssetClientReady(socket, POLLOUT, end)) {
        // One send may take only a part of the bytes, hence the loop. Without MSG_NOSIGNAL a
        // client that has hung up could end the whole process by SIGPIPE.
        const ssize_t sent = send(socket.Value(), bytes.data(), bytes.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
        if (sent <= 0) return;
        bytes.remove_prefix(static_cast<size_t>(sent));
    }
}

std::string HttpAnswer(const std::string& status, const std::string& body = "") {
    return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\n\r\n" + body;
}

}  // namespace

AssetHost::AssetHost(std::string folder) : _folder(std::move(folder)) {
    for (size_t i = 0; i < ClientsAtOnce; i++) _threads.emplace_back([this] { Serve(); });
}

AssetHost::~AssetHost() {
    // Closing comes first: Serve loops until Accept yields no socket, so a join before that would
    // wait forever.
    _listener.Close();
    for (std::thread& thread : _threads) thread.join();
}

std::string AssetHost::BuiltFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename("hosted_bundles");
}

void AssetHost::Serve() {
    while (true) {
        try {
            const Descriptor socket = _listener.Accept();
            if (!socket) return;
            const Deadline end = std::chrono::steady_clock::now() + TimeForRequest;
            SendHttpAnswer(socket, Answer(ReadHttpRequest(socket, end)), end);
        } catch (const std::exception&) {  // out of descriptors, or an unreadable file: the client's download fails
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    }
}

std::string AssetHost::Answer(const std::string& request) {
    Requests++;
    for (int32_t left = Refusals; left > 0;) {
        // A failed exchange reloads `left`, so with two refusals and three requests at once
        // exactly two get the 503.
        if (Refusals.compare_exchange_weak(left, left - 1)) return HttpAnswer("503 Service Unavailable");
    }
    constexpr std::string_view Start = "GET /android/Bundles/";
    // For "GET /android/Bundles/ui_main HTTP/1.1" the name starts at 21 and `end` is 28, the blank
    // behind it. Dots and slashes are not in the set, so "../x" gives an empty name and a 404.
    const size_t end = request.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_-", Start.size());
    const bool named = request.starts_with(Start) && end != request.npos && end > Start.size() && request[end] == ' ';
    const std::optional<std::string> bundle =
        named ? ReadFile(_folder + "/" + request.substr(Start.size(), end - Start.size())) : std::nullopt;
    return bundle ? HttpAnswer("200 OK", *bundle) : HttpAnswer("404 Not Found");
}

}  // namespace morvik

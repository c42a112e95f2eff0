#include "server/asset_host.h"

#include <poll.h>
#include <sys/socket.h>

#include <filesystem>
#include <optional>

#include "core/support/files.h"

namespace morvik {

namespace {

// A client that stalls for so long is dropped, so that the others get their turn.
bool AssetClientReady(const Descriptor& socket, short events) {
    pollfd watched{socket.Value(), events, 0};
    return poll(&watched, 1, 3000) == 1;
}

std::string ReadHttpRequest(const Descriptor& socket) {
    std::string request;
    while (request.find("\r\n\r\n") == request.npos && request.size() < 8192 && AssetClientReady(socket, POLLIN)) {
        char part[2048];
        const ssize_t got = recv(socket.Value(), part, sizeof part, MSG_DONTWAIT);
        if (got <= 0) break;
        request.append(part, static_cast<size_t>(got));
    }
    return request;
}

void SendHttpAnswer(const Descriptor& socket, std::string_view bytes) {
    while (!bytes.empty() && AssetClientReady(socket, POLLOUT)) {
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

AssetHost::AssetHost(std::string folder) : _folder(std::move(folder)), _thread([this] { Serve(); }) {}

AssetHost::~AssetHost() {
    _listener.Close();
    _thread.join();
}

std::string AssetHost::BuiltFolder() {
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename("hosted_bundles");
}

void AssetHost::Serve() {
    while (true) {
        try {
            const Descriptor socket = _listener.Accept();
            if (!socket) return;
            SendHttpAnswer(socket, Answer(ReadHttpRequest(socket)));
        } catch (
            const std::exception&) {  // out of descriptors, or an unreadable file: the client sees a failed download
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    }
}

std::string AssetHost::Answer(const std::string& request) {
    Requests++;
    if (Refusals > 0) {
        Refusals--;
        return HttpAnswer("503 Service Unavailable");
    }
    constexpr std::string_view Start = "GET /android/Bundles/";
    const size_t end = request.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_-", Start.size());
    const bool named = request.starts_with(Start) && end != request.npos && end > Start.size() && request[end] == ' ';
    const std::optional<std::string> bundle =
        named ? ReadFile(_folder + "/" + request.substr(Start.size(), end - Start.size())) : std::nullopt;
    return bundle ? HttpAnswer("200 OK", *bundle) : HttpAnswer("404 Not Found");
}

}  // namespace morvik

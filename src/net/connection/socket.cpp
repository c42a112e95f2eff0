/*
 * Opens TCP connections, accepts clients on the loopback address, and implements the descriptor
 * and wake-up objects that both rest on. The sockets do not block, so ConnectTcp waits through the
 * caller's function; when that throws to give up, destructors close what was opened. A host
 * look-up runs on a detached thread and reports through a WakeUp. TcpListener polls its socket
 * together with another WakeUp, so that Close() on one thread ends Accept() on another.
 */
#include "net/connection/socket.h"

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <exception>
#include <memory>
#include <thread>

namespace morvik {

SocketException::SocketException(const std::string& action, int errorCode)
    : InputOutputException(action + ": " + strerrordesc_np(errorCode)), ErrorCode(errorCode) {}

std::string SocketException::SocketErrorCode() const {
    const char* const name = strerrorname_np(ErrorCode);
    return name ? name : std::to_string(ErrorCode);
}

Descriptor::~Descriptor() {
    if (_value >= 0) close(_value);
}

// The event is a counter that stays readable until it is cleared, so a signal that comes before
// the poll is not lost.
WakeUp::WakeUp() : _event(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    if (!_event) throw SocketException("No event descriptor", errno);
}

void WakeUp::Signal() { eventfd_write(Value(), 1); }

// Reading sets the counter back to 0 whatever it was: after three signals one call is enough. With
// no signal pending it returns at once, as the event does not block.
void WakeUp::Clear() {
    eventfd_t count;
    eventfd_read(Value(), &count);
}

namespace {

void SetOption(const Descriptor& socket, int level, int option, int value) {
    setsockopt(socket.Value(), level, option, &value, sizeof value);
}

struct Lookup {
    ~Lookup() {
        if (Addresses) freeaddrinfo(Addresses);
    }
    WakeUp Done;
    int Error = 0;
    addrinfo* Addresses = nullptr;
};

// A look-up cannot be interrupted, so it has a thread that nobody waits for.
std::shared_ptr<const Lookup> FindHost(const std::string& host, int32_t port, int family, const WaitFor& wait) {
    // The thread holds a share of the result. When wait throws, the caller leaves and the look-up
    // still has valid memory to write to; whoever lets go last frees the addresses.
    auto lookup = std::make_shared<Lookup>();
    std::thread([lookup, host, service = std::to_string(port), family] {
        addrinfo hints{};
        hints.ai_family = family;
        hints.ai_socktype = SOCK_STREAM;
        lookup->Error = getaddrinfo(host.c_str(), service.c_str(), &hints, &lookup->Addresses);
        lookup->Done.Signal();
    }).detach();
    wait(lookup->Done.Value(), POLLIN);
    lookup->Done.Clear();
    if (lookup->Error != 0) {
        throw InputOutputException("No address for " + host + ": " + gai_strerror(lookup->Error));
    }
    return lookup;
}

}  // namespace

Descriptor ConnectTcp(const std::string& host, int32_t port, bool ipVersion6, int32_t sendBufferSize,
                      int32_t receiveBufferSize, const WaitFor& wait) {
    const auto lookup = FindHost(host, port, ipVersion6 ? AF_INET6 : AF_INET, wait);
    int error = 0;
    for (const addrinfo* address = lookup->Addresses; address; address = address->ai_next) {
        Descriptor socket(::socket(address->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0));
        if (!socket) throw SocketException("No socket", errno);
        // The buffer sizes are set before connect(), because TCP agrees on the window scale in its
        // handshake.
        SetOption(socket, SOL_SOCKET, SO_SNDBUF, sendBufferSize);
        SetOption(socket, SOL_SOCKET, SO_RCVBUF, receiveBufferSize);
        SetOption(socket, IPPROTO_TCP, TCP_NODELAY, 1);
        error = connect(socket.Value(), address->ai_addr, address->ai_addrlen) == 0 ? 0 : errno;
        // The attempt goes on in the background. That the socket becomes writable only means that
        // the attempt is over; SO_ERROR tells how it ended, with 0 for success.
        if (error == EINPROGRESS) {
            wait(socket.Value(), POLLOUT);
            socklen_t size = sizeof error;
            getsockopt(socket.Value(), SOL_SOCKET, SO_ERROR, &error, &size);
        }
        // Otherwise the descriptor closes here and the next address gets a new socket. The
        // exception at the end carries the error of the last address tried.
        if (error == 0) return socket;
    }
    throw SocketException("No connection to " + host + ":" + std::to_string(port), error);
}

namespace {

// Asks the system for the socket at the other end, which must be one of this machine. Where it cannot tell, nobody is
// locked out.
bool IsOfOtherUser(const Descriptor& client) {
    sockaddr_in here{}, there{};
    socklen_t size = sizeof here;
    getsockname(client.Value(), reinterpret_cast<sockaddr*>(&here), &size);
    getpeername(client.Value(), reinterpret_cast<sockaddr*>(&there), &size);
    struct {
        nlmsghdr Header;
        inet_diag_req_v2 Socket;
    } question{};
    question.Header = {.nlmsg_len = sizeof question, .nlmsg_type = SOCK_DIAG_BY_FAMILY, .nlmsg_flags = NLM_F_REQUEST};
    question.Socket.sdiag_family = AF_INET;
    question.Socket.sdiag_protocol = IPPROTO_TCP;
    // The question takes the client's point of view: with a client at port 50000 and the listener
    // at 8000, the source port is 50000. Ports and addresses are already in network byte order.
    question.Socket.id = {.idiag_sport = there.sin_port,
                          .idiag_dport = here.sin_port,
                          .idiag_src = {there.sin_addr.s_addr},
                          .idiag_dst = {here.sin_addr.s_addr},
                          .idiag_if = if_nametoindex("lo"),  // else one that is bound to it is not found
                          .idiag_cookie = {INET_DIAG_NOCOOKIE, INET_DIAG_NOCOOKIE}};
    struct {
        nlmsghdr Header;
        inet_diag_msg Socket;
        char Rest[4096];
    } answer{};
    const Descriptor system(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_SOCK_DIAG));
    // Only a proper answer with a different user id gives true; a failed send, an empty reply or
    // an error reply gives false.
    return send(system.Value(), &question, sizeof question, 0) == sizeof question &&
           recv(system.Value(), &answer, sizeof answer, 0) > 0 && answer.Header.nlmsg_type == SOCK_DIAG_BY_FAMILY &&
           answer.Socket.idiag_uid != getuid();
}

}  // namespace

TcpListener::TcpListener(int32_t port, From admitted)
    : _admitted(admitted), _socket(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    SetOption(_socket, SOL_SOCKET, SO_REUSEADDR, 1);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* const generic = reinterpret_cast<sockaddr*>(&address);
    // Port 0 lets the system choose, so getsockname() reads the real port back into the same
    // structure before it is stored.
    if (bind(_socket.Value(), generic, size) != 0 || listen(_socket.Value(), SOMAXCONN) != 0 ||
        getsockname(_socket.Value(), generic, &size) != 0) {
        throw SocketException("No listening at port " + std::to_string(port), errno);
    }
    _port = ntohs(address.sin_port);
}

Descriptor TcpListener::Accept() {
    while (true) {
        pollfd waited[] = {{_socket.Value(), POLLIN, 0}, {_closed.Value(), POLLIN, 0}};
        if (poll(waited, 2, -1) < 0 && errno != EINTR) throw SocketException("No waiting for clients", errno);
        // Closing wins when a client is ready too. The signal is never cleared, so each later call
        // also returns an empty descriptor.
        if (waited[1].revents != 0) return {};
        Descriptor client(accept4(_socket.Value(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC));
        if (client) {
            if (_admitted == From::OwnUser && IsOfOtherUser(client)) continue;
            SetOption(client, IPPROTO_TCP, TCP_NODELAY, 1);
            return client;
        }
        // Else the client has gone again.
        if (errno != EAGAIN && errno != ECONNABORTED && errno != EINTR) throw SocketException("No client", errno);
    }
}

}  // namespace morvik

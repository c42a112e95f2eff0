/*
 * Moves bytes over a non-blocking socket, plain or through TLS, behind the same calls. Two helpers
 * turn the results of the system and of OpenSSL into one convention: a positive count, 0 for a
 * call to repeat later, or an exception. Reading and writing each remember the events they wait
 * for, since TLS may have to read before it can write, and the reverse.
 */
#include "net/connection/socket_stream.h"

#include <openssl/err.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>
#include <limits>

namespace morvik {

namespace {

constexpr char ClosedByOtherSide[] = "The other side closed the connection";

// OpenSSL counts in int: of 3,000,000,000 bytes it is offered 2,147,483,647, and the rest is left
// to later calls.
int ClampedSize(size_t size) { return static_cast<int>(std::min<size_t>(size, std::numeric_limits<int>::max())); }

}  // namespace

SocketStream::SocketStream(Descriptor socket, const TlsContext* tls)
    : _socket(std::move(socket)), _tls(nullptr, SSL_free) {
    // Writing to a closed connection is an error, not the end of the process.
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    if (!tls) return;
    _tls.reset(SSL_new(tls->Get()));
    // SSL_set_fd() does not take the descriptor over; _socket still closes it.
    if (!_tls || SSL_set_fd(_tls.get(), _socket.Value()) != 1) throw InputOutputException("No TLS");
    tls->IsServer() ? SSL_set_accept_state(_tls.get()) : SSL_set_connect_state(_tls.get());
}

void SocketStream::Negotiate(const WaitFor& wait) {
    if (!_tls) return;
    while (true) {
        short events = 0;
        // SSL_get_error() also looks at this thread's error queue, where an old entry would make a
        // mere wait look like a failure.
        ERR_clear_error();
        if (TransferredByTls(SSL_do_handshake(_tls.get()), events, "TLS handshake failed") != 0) return;
        wait(_socket.Value(), events);
    }
}

size_t SocketStream::Read(std::span<uint8_t> buffer) {
    _readEvents = POLLIN;
    if (!_tls) return Transferred(recv(_socket.Value(), buffer.data(), buffer.size(), 0), "Reading failed");
    ERR_clear_error();
    return TransferredByTls(SSL_read(_tls.get(), buffer.data(), ClampedSize(buffer.size())), _readEvents,
                            "Reading failed");
}

size_t SocketStream::Write(std::span<const uint8_t> data) {
    _writeEvents = POLLOUT;
    size_t written;
    if (_tls) {
        ERR_clear_error();
        written = TransferredByTls(SSL_write(_tls.get(), data.data(), ClampedSize(data.size())), _writeEvents,
                                   "Writing failed");
    } else {
        written = Transferred(send(_socket.Value(), data.data(), data.size(), 0), "Writing failed");
    }
    // Once bytes have moved, no write is waited for. A socket is writable most of the time and
    // would otherwise end poll() at once, again and again.
    if (written != 0) _writeEvents = 0;
    return written;
}

void SocketStream::FinishWriting() {
    if (_tls) {
        ERR_clear_error();
        // The closing alert of TLS has to go out before the sending side of the socket is shut.
        SSL_shutdown(_tls.get());
    }
    shutdown(_socket.Value(), SHUT_WR);
}

size_t SocketStream::Transferred(ssize_t result, const char* action) {
    if (result > 0) return static_cast<size_t>(result);
    // A result of 0 is taken for the end of the stream, so callers must not pass an empty buffer.
    if (result == 0) throw InputOutputException(ClosedByOtherSide);
    if (errno == EAGAIN || errno == EINTR) return 0;
    throw SocketException(action, errno);
}

// The number of bytes that moved; 0 when the call has to be repeated after the events.
size_t SocketStream::TransferredByTls(int result, short& events, const char* action) {
    if (result > 0) return static_cast<size_t>(result);
    // Saved first, as the calls below may change errno.
    const int systemError = errno;
    const int error = SSL_get_error(_tls.get(), result);
    if (error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE) {
        events = error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT;
        return 0;
    }
    const unsigned long reason = ERR_peek_error();
    // A connection that ends without the closing alert of TLS is reported like an orderly end.
    if (error == SSL_ERROR_ZERO_RETURN || ERR_GET_REASON(reason) == SSL_R_UNEXPECTED_EOF_WHILE_READING) {
        throw InputOutputException(ClosedByOtherSide);
    }
    if (error == SSL_ERROR_SYSCALL && systemError != 0) throw SocketException(action, systemError);
    if (ERR_GET_REASON(reason) == SSL_R_CERTIFICATE_VERIFY_FAILED) {
        throw InputOutputException(std::string(action) + ": the server has another key");
    }
    const char* const text = ERR_reason_error_string(reason);
    throw InputOutputException(std::string(action) + ": " + (text ? text : "unknown reason"));
}

}  // namespace morvik

#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "net/connection/socket.h"
#include "net/connection/tls.h"

struct ssl_st;

namespace morvik {

// The bytes of a connected socket, through TLS when a context is given. No call blocks. Whatever fails is an
// InputOutputException, the end of the stream too. The thread that constructs it is the only one that uses it.
class SocketStream {
public:
    SocketStream(Descriptor socket, const TlsContext* tls);

    // Returns when TLS is established and the server has proved its key.
    void Negotiate(const WaitFor& wait);

    // 0: nothing moves now; wait for Events().
    size_t Read(std::span<uint8_t> buffer);
    size_t Write(std::span<const uint8_t> data);  // after a 0, offer the same data again

    int Socket() const { return _socket.Value(); }
    // What poll() has to wait for before the calls that answered 0 can go on.
    short Events() const { return static_cast<short>(_readEvents | _writeEvents); }

    // Tells the other side that nothing follows. Reading goes on.
    void FinishWriting();

private:
    static size_t Transferred(ssize_t result, const char* action);
    size_t TransferredByTls(int result, short& events, const char* action);

    Descriptor _socket;
    std::unique_ptr<ssl_st, void (*)(ssl_st*)> _tls;
    short _readEvents = 0;
    short _writeEvents = 0;
};

}  // namespace morvik

#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "core/support/errors.h"

namespace morvik {

// A failed call on a socket.
class SocketException : public InputOutputException {
public:
    // The system's error number; it is named in the message and by SocketErrorCode(): "ECONNREFUSED".
    SocketException(const std::string& action, int errorCode);

    int ErrorCode;
    std::string SocketErrorCode() const;
};

// Owns a descriptor.
class Descriptor {
public:
    Descriptor() = default;
    explicit Descriptor(int value) : _value(value) {}
    Descriptor(Descriptor&& other) noexcept : _value(std::exchange(other._value, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(_value, other._value);
        return *this;
    }
    ~Descriptor();

    int Value() const { return _value; }
    explicit operator bool() const { return _value >= 0; }

private:
    int _value = -1;
};

// Ends the poll of another thread.
class WakeUp {
public:
    WakeUp();
    void Signal();
    void Clear();
    int Value() const { return _event.Value(); }

private:
    Descriptor _event;
};

// Answers when the descriptor is ready for the events of poll(). It may throw instead, to give up.
using WaitFor = std::function<void(int descriptor, short events)>;

// A connected socket that never blocks. Every address of the host is tried.
Descriptor ConnectTcp(const std::string& host, int32_t port, bool ipVersion6, int32_t sendBufferSize,
                      int32_t receiveBufferSize, const WaitFor& wait);

// Waits for clients on this machine's loopback address, which all of its users can reach.
class TcpListener {
public:
    enum class From { Anybody, OwnUser };  // whoever else knocks finds his connection closed
    explicit TcpListener(int32_t port = 0, From admitted = From::Anybody);  // 0: any free port

    int32_t Port() const { return _port; }
    // The next client; none after Close().
    Descriptor Accept();
    // Any thread.
    void Close() { _closed.Signal(); }

private:
    const From _admitted;
    Descriptor _socket;
    WakeUp _closed;
    int32_t _port = 0;
};

}  // namespace morvik

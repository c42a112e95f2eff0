#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

struct ssl_ctx_st;

namespace morvik {

// The MD5 digest of a server's public key: how the client knows its server.
struct KeyDigest {
    std::array<uint8_t, 16> Bytes{};

    static KeyDigest Parse(std::string_view hexadecimal);  // 32 digits; a FormatException otherwise
    std::string ToString() const;
    bool operator==(const KeyDigest&) const = default;
};

// One side's settings for TLS, shared by all its connections.
class TlsContext {
public:
    ssl_ctx_st* Get() const { return _context.get(); }
    bool IsServer() const { return _isServer; }

protected:
    explicit TlsContext(bool isServer);

    std::shared_ptr<ssl_ctx_st> _context;

private:
    bool _isServer;
};

// The client's side: goes on only with the server whose key has the digest, whatever its certificate says.
class VerifyingTlsAuthentication : public TlsContext {
public:
    explicit VerifyingTlsAuthentication(const KeyDigest& expected);
    VerifyingTlsAuthentication(const VerifyingTlsAuthentication&) = delete;

private:
    KeyDigest _expected;
};

// The server's side: a key with a certificate that it signs itself.
class TlsIdentity : public TlsContext {
public:
    TlsIdentity();  // a new key
    // The key that the file holds; a new one is stored there when there is no such file.
    explicit TlsIdentity(const std::string& path);

    KeyDigest PublicKeyDigest() const;

private:
    void Create();
};

}  // namespace morvik

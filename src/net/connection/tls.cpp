/*
 * Builds the TLS contexts of both ends and recognises a server by its public key instead of a
 * certificate authority. TlsIdentity holds the server's key with a self-signed certificate, newly
 * made or loaded from a file, and yields the digest of that key. VerifyingTlsAuthentication is
 * given such a digest and compares it with the certificate presented in the handshake.
 */
#include "net/connection/tls.h"

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>

#include "core/support/errors.h"
#include "core/support/files.h"

namespace morvik {

KeyDigest KeyDigest::Parse(std::string_view hexadecimal) {
    KeyDigest digest;
    const char* const digits = hexadecimal.data();
    bool valid = hexadecimal.size() == 2 * digest.Bytes.size();
    for (size_t i = 0; valid && i < digest.Bytes.size(); i++) {
        const char* const end = digits + 2 * i + 2;
        const auto result = std::from_chars(end - 2, end, digest.Bytes[i], 16);
        // Both characters must be used up: "a3" gives 163, while "1g" stops after the 1 and is
        // refused.
        valid = result.ec == std::errc() && result.ptr == end;
    }
    if (!valid) throw FormatException("A key digest has 32 hexadecimal digits");
    return digest;
}

std::string KeyDigest::ToString() const {
    std::string text;
    for (const uint8_t byte : Bytes) {
        // Room for two digits and the terminating zero. The value 10 becomes "0a", so Parse() can
        // read the text back.
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", byte);
        text += digits;
    }
    return text;
}

namespace {

// The content of the certificate's public key, without the header that names its kind.
KeyDigest DigestOf(const X509* certificate) {
    KeyDigest digest;
    // Only the key counts: a new certificate for the same key has the same digest.
    const ASN1_BIT_STRING* const key = X509_get0_pubkey_bitstr(certificate);
    if (EVP_Digest(ASN1_STRING_get0_data(key), static_cast<size_t>(ASN1_STRING_length(key)), digest.Bytes.data(),
                   nullptr, EVP_md5(), nullptr) != 1) {
        throw InputOutputException("No MD5 digest");
    }
    return digest;
}

// Takes the place of OpenSSL's own check, so dates, names and issuer play no part. 1 accepts the
// certificate, 0 refuses it. Exceptions are caught here because they must not pass through the C
// code that calls this.
int HasExpectedKey(X509_STORE_CTX* presented, void* expected) {
    try {
        const X509* const certificate = X509_STORE_CTX_get0_cert(presented);
        if (certificate && DigestOf(certificate) == *static_cast<const KeyDigest*>(expected)) return 1;
    } catch (const InputOutputException&) {
        // Nothing but an equal digest lets a server pass.
    }
    X509_STORE_CTX_set_error(presented, X509_V_ERR_APPLICATION_VERIFICATION);
    return 0;
}

void Check(bool success, const char* action) {
    if (success) return;
    char reason[256];
    ERR_error_string_n(ERR_get_error(), reason, sizeof reason);
    throw InputOutputException(std::string(action) + ": " + reason);
}

}  // namespace

TlsContext::TlsContext(bool isServer)
    : _context(SSL_CTX_new(isServer ? TLS_server_method() : TLS_client_method()), SSL_CTX_free), _isServer(isServer) {
    Check(_context != nullptr, "No TLS");
    // SSL_write() may now return after part of the data, such as the first record of 16,384 bytes
    // out of 40,000; the caller offers the rest again.
    SSL_CTX_set_mode(_context.get(), SSL_MODE_ENABLE_PARTIAL_WRITE);
}

VerifyingTlsAuthentication::VerifyingTlsAuthentication(const KeyDigest& expected)
    : TlsContext(false), _expected(expected) {
    // Without SSL_VERIFY_PEER a client would go on with the handshake even after the callback
    // refused.
    SSL_CTX_set_verify(_context.get(), SSL_VERIFY_PEER, nullptr);
    // OpenSSL keeps the address of _expected, so this object must stay in place as long as the
    // context is in use.
    SSL_CTX_set_cert_verify_callback(_context.get(), HasExpectedKey, &_expected);
}

TlsIdentity::TlsIdentity() : TlsContext(true) { Create(); }

TlsIdentity::TlsIdentity(const std::string& path) : TlsContext(true) {
    // A file that exists but cannot be loaded is an error and is not replaced: a new key would
    // have another digest than the one clients were given.
    if (access(path.c_str(), F_OK) == 0) {
        Check(SSL_CTX_use_certificate_file(_context.get(), path.c_str(), SSL_FILETYPE_PEM) == 1 &&
                  SSL_CTX_use_PrivateKey_file(_context.get(), path.c_str(), SSL_FILETYPE_PEM) == 1,
              "Unreadable key file");
        return;
    }
    Create();
    const std::unique_ptr<BIO, int (*)(BIO*)> text(BIO_new(BIO_s_mem()), BIO_free);
    Check(PEM_write_bio_X509(text.get(), SSL_CTX_get0_certificate(_context.get())) == 1 &&
              PEM_write_bio_PrivateKey(text.get(), SSL_CTX_get0_privatekey(_context.get()), nullptr, nullptr, 0,
                                       nullptr, nullptr) == 1,
          "Cannot store the key");
    char* content;
    // The content still belongs to the BIO, so text has to live until the file is written.
    const long size = BIO_get_mem_data(text.get(), &content);
    WriteFile(path, {content, static_cast<size_t>(size)}, Keep::AfterPowerCut);
}

void TlsIdentity::Create() {
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
    Check(key && certificate, "No key");
    constexpr long TenYears = 10l * 365 * 24 * 3600;
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), TenYears);
    X509_NAME* const name = X509_get_subject_name(certificate.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), -1, -1,
                               0);
    // Issuer and subject are the same, as the certificate is signed with its own key.
    X509_set_issuer_name(certificate.get(), name);
    X509_set_pubkey(certificate.get(), key.get());
    // Signing comes after the fields are set, because the signature covers them. The context takes
    // references of its own, so both pointers can release theirs on return.
    Check(X509_sign(certificate.get(), key.get(), EVP_sha256()) > 0 &&
              SSL_CTX_use_certificate(_context.get(), certificate.get()) == 1 &&
              SSL_CTX_use_PrivateKey(_context.get(), key.get()) == 1,
          "No certificate");
}

KeyDigest TlsIdentity::PublicKeyDigest() const { return DigestOf(SSL_CTX_get0_certificate(_context.get())); }

}  // namespace morvik

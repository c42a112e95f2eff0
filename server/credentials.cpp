/*
 * Makes random secrets, knows them by their form, and turns them into SHA-256 digests, so that a
 * secret can be checked against a stored digest without being stored itself.
 */
#include "server/credentials.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <span>

#include "core/support/errors.h"

namespace morvik {

namespace {

constexpr size_t SecretBytes = 16;
constexpr std::string_view Digits = "0123456789abcdef";

std::string Hexadecimal(std::span<const uint8_t> bytes) {
    std::string text;
    // The high half comes first: 0x3f becomes 3f.
    for (const uint8_t byte : bytes) (text += Digits[byte >> 4]) += Digits[byte & 15];
    return text;
}

}  // namespace

std::string NewSecret() {
    std::array<uint8_t, SecretBytes> bytes;
    if (RAND_bytes(bytes.data(), bytes.size()) != 1) throw InvalidOperationException("No random bytes");
    return Hexadecimal(bytes);
}

bool IsSecret(std::string_view text) {
    // Upper-case digits do not pass, as Hexadecimal writes none.
    return text.size() == 2 * SecretBytes && text.find_first_not_of(Digits) == text.npos;
}

std::string DigestOf(std::string_view secret) {
    std::array<uint8_t, 32> digest;
    if (EVP_Digest(secret.data(), secret.size(), digest.data(), nullptr, EVP_sha256(), nullptr) != 1) {
        throw InvalidOperationException("No SHA-256 digest");
    }
    return Hexadecimal(digest);
}

bool IsDigestOf(std::string_view digest, std::string_view secret) {
    const std::string own = DigestOf(secret);
    // CRYPTO_memcmp reads own.size() bytes of both texts, so their lengths must agree first.
    return own.size() == digest.size() && CRYPTO_memcmp(own.data(), digest.data(), own.size()) == 0;
}

}  // namespace morvik

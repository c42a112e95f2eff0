/*
 * Computes MD5 digests in one call to OpenSSL and spells them as text; empty input is valid and
 * has a digest too.
 */
#include "client/runtime/md5_core.h"

#include <openssl/evp.h>

#include "core/support/errors.h"

namespace morvik {

std::array<uint8_t, 16> MD5Core::GetHash(std::span<const uint8_t> bytes) {
    std::array<uint8_t, 16> digest{};
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_md5(), nullptr) != 1) {
        throw InvalidOperationException("This device computes no MD5");
    }
    return digest;
}

std::string MD5Core::GetHashString(std::string_view text) {
    std::string digits;
    for (const uint8_t byte : GetHash({reinterpret_cast<const uint8_t*>(text.data()), text.size()})) {
        // The high half comes first: 0x3A gives 3, then 10, so "3A".
        digits += "0123456789ABCDEF"[byte >> 4];
        digits += "0123456789ABCDEF"[byte & 15];
    }
    return digits;
}

}  // namespace morvik

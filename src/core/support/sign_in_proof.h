#pragma once

#include <openssl/crypto.h>
#include <openssl/hmac.h>

#include <cstdlib>
#include <random>
#include <string>
#include <string_view>

// What the stand-ins of the sign-in services give a player, and the local server checks: "SERIAL.SIGNATURE", good for
// one identity of one service. Both ends take the key from the setting MORVIK_SIGN_IN_KEY. Whoever includes this links
// OpenSSL.
namespace morvik::SignInProof {

constexpr std::string_view GameService = "game service", SocialNetwork = "social network";

inline std::string SerialOf(std::string_view proof) { return std::string(proof.substr(0, proof.find('.'))); }

inline std::string Sign(std::string_view service, std::string_view userId, const std::string& serial) {
    const char* const setting = std::getenv("MORVIK_SIGN_IN_KEY");
    const std::string key = setting ? setting : "";
    const std::string text = std::string(service) + "." + serial + "." + std::string(userId);
    unsigned char signature[32];
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
         text.size(), signature, nullptr);
    constexpr std::string_view Digits = "0123456789abcdef";
    std::string proof = serial + ".";
    for (const unsigned char byte : signature) proof += {Digits[byte / 16], Digits[byte % 16]};
    return proof;
}

inline std::string Issue(std::string_view service, std::string_view userId) {
    std::random_device chance;
    return Sign(service, userId, std::to_string(std::uniform_int_distribution<uint64_t>()(chance)));
}

inline bool IsValid(std::string_view service, std::string_view userId, std::string_view proof) {
    const std::string expected = Sign(service, userId, SerialOf(proof));
    return proof.size() == expected.size() && CRYPTO_memcmp(proof.data(), expected.data(), proof.size()) == 0;
}

}  // namespace morvik::SignInProof

#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace morvik {

// MD5 for identifiers that others expect in this form; never for secrets.
class MD5Core {
public:
    static std::array<uint8_t, 16> GetHash(std::span<const uint8_t> bytes);
    static std::string GetHashString(std::string_view text);  // 32 upper-case hexadecimal digits
};

}  // namespace morvik

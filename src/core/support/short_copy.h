#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>

namespace morvik {

// memcpy for texts that are mostly short: two copies of fixed length that may overlap cost less than one call.
inline void CopyShort(void* to, const void* from, size_t size) {
    char* const target = static_cast<char*>(to);
    const char* const source = static_cast<const char*>(from);
    const auto ends = [&](auto bytes) {
        std::memcpy(target, source, bytes);
        std::memcpy(target + size - bytes, source + size - bytes, bytes);
    };
    if (size > 32) {
        std::memcpy(target, source, size);
    } else if (size >= 16) {
        ends(std::integral_constant<size_t, 16>());
    } else if (size >= 8) {
        ends(std::integral_constant<size_t, 8>());
    } else if (size >= 4) {
        ends(std::integral_constant<size_t, 4>());
    } else if (size > 0) {
        target[0] = source[0];
        target[size / 2] = source[size / 2];
        target[size - 1] = source[size - 1];
    }
}

}  // namespace morvik

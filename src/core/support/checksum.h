#pragma once

#include <zlib.h>

#include <string>
#include <string_view>

namespace morvik {

// Tells a damaged file from a sound one; it does not stop anybody who means to change it.
inline std::string ChecksumOf(std::string_view content) {
    return std::to_string(crc32_z(0, reinterpret_cast<const Bytef*>(content.data()), content.size()));
}

}  // namespace morvik

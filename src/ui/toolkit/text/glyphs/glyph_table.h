#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

namespace morvik {

// Something for each character at each pixel size. The first 256 characters are found without hashing. Values stay
// where they are until Clear().
template <class T>
class GlyphTable {
public:
    static constexpr int32_t MaxSize = 512;  // larger glyphs would fill an atlas by themselves

    static int64_t GetCharacterId(int32_t code, int32_t size) { return code + (int64_t{size} << 21); }

    const T* Find(int32_t code, int32_t size) const {
        if (IsCommon(code, size)) return _common[size] ? (*_common[size])[code] : nullptr;
        const auto found = _all.find(GetCharacterId(code, size));
        return found == _all.end() ? nullptr : &found->second;
    }

    const T& Add(int32_t code, int32_t size, T value) {
        const T& added = _all[GetCharacterId(code, size)] = value;
        if (IsCommon(code, size)) {
            if (!_common[size]) _common[size] = std::make_unique<Page>();
            (*_common[size])[code] = &added;
        }
        return added;
    }

    void ForEach(const auto& change) {
        for (auto& [id, value] : _all) change(value);
    }

    void Clear() { *this = {}; }

private:
    using Page = std::array<const T*, 256>;
    static bool IsCommon(uint32_t code, uint32_t size) { return code < 256 && size <= MaxSize; }

    std::unordered_map<int64_t, T> _all;
    std::array<std::unique_ptr<Page>, MaxSize + 1> _common;
};

}  // namespace morvik

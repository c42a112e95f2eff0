/*
 * Computes 32-bit hashes by mixing in one value at a time and finalizing with their count. A
 * Hasher is fixed at construction to be ordered or not: ordered values run through _hash, the
 * others go to an Unordered, whose sum, xor and product ignore order. GetHash changes nothing, so
 * mixing can go on after it.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <string_view>

namespace morvik {

// One running model hash. The server computes the same 32 bits: every step is part of the protocol.
class Hasher {
public:
    static constexpr uint32_t NullHash = 0xFFFFFFFF;
    static constexpr uint32_t StringSeed = 0xF7CA7FD2;
    static constexpr uint32_t SymmetricSeed = 0xB592F7AE;
    static constexpr uint32_t TraversableSeed = 0xE73A8B15;

    static constexpr uint32_t RotLeft(uint32_t value, int count) { return std::rotl(value, count); }
    // Data of 0 leaves the hash as it is, and the part made from the data is joined by xor.
    // StringHash needs both: it takes that part from a table and then calls Mix with 0.
    static constexpr uint32_t MixLast(uint32_t hash, uint32_t data) {
        return hash ^ RotLeft(data * 0xCC9E2D51u, 15) * 0x1B873593u;
    }
    static constexpr uint32_t Mix(uint32_t hash, uint32_t data) {
        return RotLeft(MixLast(hash, data), 13) * 5 + 0xE6546B64u;
    }
    static constexpr uint32_t Avalanche(uint32_t hash) {
        hash ^= hash >> 16;
        hash *= 0x85EBCA6Bu;
        hash ^= hash >> 13;
        hash *= 0xC2B2AE35u;
        return hash ^ hash >> 16;
    }
    static constexpr uint32_t FinalizeHash(uint32_t hash, uint32_t length) { return Avalanche(hash ^ length); }

    // Over the UTF-16 units of a UTF-8 text.
    static uint32_t StringHash(std::string_view text);
    static constexpr uint32_t BoolHash(bool flag) { return flag ? 1231 : 1237; }
    // Goes by the bits, so 0.0 and -0.0 differ.
    static constexpr uint32_t FloatHash(float value) { return std::bit_cast<uint32_t>(value); }

    // The hash of values whose order does not count.
    class Unordered {
    public:
        void MixValue(uint32_t hash) {
            _a += hash;
            _b ^= hash;
            // A zero would wipe out the product for good; it still counts in _n.
            if (hash != 0) _c *= hash;
            _n++;
        }
        void MixField(uint32_t nameHash, uint32_t hash) { MixValue(hash ^ nameHash); }
        uint32_t GetHash() const { return FinalizeHash(MixLast(Mix(Mix(TraversableSeed, _a), _b), _c), _n); }

    private:
        uint32_t _a = 0;
        uint32_t _b = 0;
        uint32_t _c = 1;
        uint32_t _n = 0;
    };

    explicit Hasher(bool isOrdered) : _isOrdered(isOrdered) {}

    void MixValue(uint32_t hash) {
        if (!_isOrdered) return _unordered.MixValue(hash);
        _hash = Mix(_hash, hash);
        _n++;
    }

    uint32_t GetHash() const { return _isOrdered ? FinalizeHash(_hash, _n) : _unordered.GetHash(); }

private:
    bool _isOrdered;
    Unordered _unordered;
    // Ordered hashes start from this seed, unordered ones from TraversableSeed.
    uint32_t _hash = SymmetricSeed;
    uint32_t _n = 0;
};

}  // namespace morvik

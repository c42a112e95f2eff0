#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace morvik {

// How the keyed collections compare and hash keys: texts exactly, numbers and enumerations by value, objects held by
// pointer by identity, other types by their own == and std::hash. The upper half of a hash is well mixed.
template <class Key>
struct KeyHash {
    uint64_t operator()(const Key& key) const { return std::hash<Key>()(key) * 0x9E3779B97F4A7C15ull; }
};
// Ids are short and looked up all the time: std::hash takes longer for one than all the rest of a look-up.
template <>
struct KeyHash<std::string> {
    uint64_t operator()(std::string_view key) const {
        const char* bytes = key.data();
        size_t size = key.size();
        uint64_t hash = size;
        for (; size > 16; bytes += 16, size -= 16) hash = Mix(hash ^ Read<uint64_t>(bytes), Read<uint64_t>(bytes + 8));
        if (size >= 8) return Mix(hash ^ Read<uint64_t>(bytes), Read<uint64_t>(bytes + size - 8));
        if (size >= 4) return Mix(hash ^ Read<uint32_t>(bytes), Read<uint32_t>(bytes + size - 4));
        uint64_t rest = 0;
        for (size_t i = 0; i < size; i++) rest = rest << 8 | static_cast<unsigned char>(bytes[i]);
        return Mix(hash, rest);
    }

private:
    template <class Word>
    static uint64_t Read(const char* bytes) {
        Word word;
        std::memcpy(&word, bytes, sizeof word);
        return word;
    }
    static uint64_t Mix(uint64_t a, uint64_t b) {
        const auto product = static_cast<unsigned __int128>(a ^ 0x9E3779B97F4A7C15ull) * (b ^ 0xA0761D6478BD642Full);
        return static_cast<uint64_t>(product) ^ static_cast<uint64_t>(product >> 64);
    }
};

// What a look-up takes: text keys are found by any text without making a string.
template <class Key>
using KeyView = std::conditional_t<std::is_same_v<Key, std::string>, std::string_view, const Key&>;

// The keys of a list whose entries lie side by side.
template <class Key>
struct KeyColumn {
    const char* First;
    size_t Count;
    size_t Stride;

    const Key& operator[](size_t position) const { return *reinterpret_cast<const Key*>(First + position * Stride); }
};

// Finds the positions of keys in a list that keeps its order. Short lists are scanned; longer ones get a hash table of
// positions. The owner of the list tells about every change; look-ups change nothing, so that several threads may read.
template <class Key>
class KeyIndex {
public:
    static constexpr uint32_t None = 0xFFFFFFFF;

    // The position of a key, None when the list lacks it.
    uint32_t Find(KeyView<Key> key, const KeyColumn<Key>& keys) const;

    // The list grew by the key at a position; those behind it moved up.
    void Inserted(uint32_t position, const KeyColumn<Key>& keys);
    // The key at a position was removed; those behind it moved down.
    void Removed(uint32_t position);
    void Rebuild(const KeyColumn<Key>& keys);
    void Clear() { _slots.clear(); }

private:
    static constexpr size_t ScanLimit = 8;

    struct Slot {
        uint32_t Hash = 0;
        uint32_t Position = None;
    };

    static uint32_t Hash(KeyView<Key> key) { return static_cast<uint32_t>(KeyHash<Key>()(key) >> 32); }
    size_t Mask() const { return _slots.size() - 1; }
    void Put(Slot slot);
    void Renumber(uint32_t from, int32_t by);

    std::vector<Slot> _slots;
};

template <class Key>
uint32_t KeyIndex<Key>::Find(KeyView<Key> key, const KeyColumn<Key>& keys) const {
    if (_slots.empty()) {
        for (uint32_t i = 0; i < keys.Count; i++) {
            if (keys[i] == key) return i;
        }
        return None;
    }
    const uint32_t hash = Hash(key);
    for (size_t i = hash & Mask();; i = (i + 1) & Mask()) {
        const Slot& slot = _slots[i];
        if (slot.Position == None || (slot.Hash == hash && keys[slot.Position] == key)) return slot.Position;
    }
}

template <class Key>
void KeyIndex<Key>::Inserted(uint32_t position, const KeyColumn<Key>& keys) {
    if (_slots.empty() || keys.Count * 2 > _slots.size()) {
        if (keys.Count > ScanLimit) Rebuild(keys);
        return;
    }
    if (position + 1 < keys.Count) Renumber(position, 1);
    Put({Hash(keys[position]), position});
}

template <class Key>
void KeyIndex<Key>::Removed(uint32_t position) {
    if (_slots.empty()) return;
    size_t hole = 0;
    while (_slots[hole].Position != position) hole++;
    _slots[hole].Position = None;
    for (size_t i = (hole + 1) & Mask(); _slots[i].Position != None; i = (i + 1) & Mask()) {
        Put(std::exchange(_slots[i], Slot()));  // what stood behind the hole may belong into it
    }
    Renumber(position, -1);
}

template <class Key>
void KeyIndex<Key>::Rebuild(const KeyColumn<Key>& keys) {
    _slots.clear();
    if (keys.Count <= ScanLimit) return;
    size_t size = 32;
    while (size < keys.Count * 4) size *= 2;
    _slots.resize(size);
    for (uint32_t i = 0; i < keys.Count; i++) Put({Hash(keys[i]), i});
}

template <class Key>
void KeyIndex<Key>::Put(Slot slot) {
    size_t i = slot.Hash & Mask();
    while (_slots[i].Position != None) i = (i + 1) & Mask();
    _slots[i] = slot;
}

template <class Key>
void KeyIndex<Key>::Renumber(uint32_t from, int32_t by) {
    for (Slot& slot : _slots) {
        if (slot.Position >= from && slot.Position != None) slot.Position += static_cast<uint32_t>(by);
    }
}

extern template class KeyIndex<std::string>;  // nearly every file uses them
extern template class KeyIndex<int32_t>;

}  // namespace morvik

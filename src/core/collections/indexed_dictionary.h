#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/collections/guarded_iterator.h"
#include "core/collections/key_index.h"
#include "core/collections/list_utils.h"
#include "core/support/errors.h"
#include "core/support/text_form.h"

namespace morvik {

[[noreturn]] void FailMissingKey(const std::string& key);
[[noreturn]] void FailHeldKey(const std::string& key);
[[noreturn]] void FailIndex(int32_t index);

// The keyed collection of the configuration, the player's state and the rules: it keeps its entries in the order in
// which they were added. Hold objects by std::shared_ptr: values move when entries are added.
//
// Loop over the pairs, or over Keys() or Values(). Changing the dictionary inside a loop over the pairs makes the next
// step fail with an InvalidOperationException. Values() reads live and allows it; such a loop takes each value by copy
// (`for (auto hero : heroes.Values())`).
//
// One thread at a time may change a dictionary; any number may read it meanwhile unchanged.
template <class TK, class TV>
class IndexedDictionary {
public:
    using KeyType = TK;
    using ValueType = TV;
    struct Pair {
        TK Key;
        TV Value;
    };
    template <bool IsKeys>
    class View;
    using KeyCollection = View<true>;
    using ValueCollection = View<false>;

    IndexedDictionary() = default;
    explicit IndexedDictionary(size_t capacity) { Reserve(capacity); }
    IndexedDictionary(std::initializer_list<Pair> pairs) {
        for (const Pair& pair : pairs) Add(pair);
    }

    int32_t Count() const { return static_cast<int32_t>(_list.size()); }
    bool Empty() const { return _list.empty(); }
    void Reserve(size_t capacity) { _list.reserve(capacity); }

    bool ContainsKey(KeyView<TK> key) const { return Position(key) != KeyIndex<TK>::None; }

    // The stored value, or none. Valid until entries are added or removed.
    const TV* TryGetValue(KeyView<TK> key) const {
        const uint32_t position = Position(key);
        return position == KeyIndex<TK>::None ? nullptr : &_list[position].Value;
    }
    TV* TryGetValue(KeyView<TK> key) { return const_cast<TV*>(std::as_const(*this).TryGetValue(key)); }

    // Fails with a KeyNotFoundException when the key is not held.
    const TV& Item(KeyView<TK> key) const {
        const TV* value = TryGetValue(key);
        if (!value) FailMissingKey(TextForm(key));
        return *value;
    }
    TV& Item(KeyView<TK> key) { return const_cast<TV&>(std::as_const(*this).Item(key)); }

    // A held key keeps its position and takes the new value; a new one is appended.
    void SetItem(KeyView<TK> key, TV value) {
        if (TV* held = TryGetValue(key)) {
            _version++;
            *held = std::move(value);
        } else {
            Append(TK(key), std::move(value));
        }
    }

    // Fails with an ArgumentException when the key is held. The reference is valid until the next change.
    TV& Add(TK key, TV value) {
        RefuseHeld(key);
        Append(std::move(key), std::move(value));
        return _list.back().Value;
    }
    void Add(Pair pair) { Add(std::move(pair.Key), std::move(pair.Value)); }

    bool Remove(KeyView<TK> key) {
        const uint32_t position = Position(key);
        if (position == KeyIndex<TK>::None) return false;
        Erase(position);
        return true;
    }
    bool Contains(const Pair& pair) const {
        const TV* value = TryGetValue(pair.Key);
        return value && *value == pair.Value;
    }
    bool Remove(const Pair& pair) { return Contains(pair) && Remove(KeyView<TK>(pair.Key)); }

    void Clear() {
        _version++;
        _list.clear();
        _index.Clear();
    }

    // The position of a key, -1 when it is not held.
    int32_t GetIndex(KeyView<TK> key) const { return static_cast<int32_t>(Position(key)); }

    const Pair& GetAt(int32_t index) const {
        CheckIndex(index, _list.size());
        return _list[static_cast<size_t>(index)];
    }
    void InsertAt(int32_t index, TK key, TV value) {
        RefuseHeld(key);
        CheckIndex(index, _list.size() + 1);
        _version++;
        _list.insert(_list.begin() + index, Pair{std::move(key), std::move(value)});
        _index.Inserted(static_cast<uint32_t>(index), Column());
    }
    void RemoveAt(int32_t index) {
        CheckIndex(index, _list.size());
        Erase(static_cast<uint32_t>(index));
    }

    // The entry keeps its position and its value. Nothing happens when the old key is not held; a new key that another
    // entry holds is refused.
    void ChangeKey(KeyView<TK> oldKey, TK newKey) {
        const uint32_t position = Position(oldKey);
        if (position == KeyIndex<TK>::None || _list[position].Key == newKey) return;
        RefuseHeld(newKey);
        _version++;
        _index.Removed(position);
        _list[position].Key = std::move(newKey);
        _index.Inserted(position, Column());
    }

    // Reorders the entries: one comes before another when comparison(its value, the other's) is negative.
    template <class Comparison>
    void Sort(const Comparison& comparison) {
        _version++;
        ListUtils::Sort(_list, [&](const Pair& a, const Pair& b) { return comparison(a.Value, b.Value); });
        _index.Rebuild(Column());
    }

    KeyCollection Keys() const { return KeyCollection(*this); }
    ValueCollection Values() const { return ValueCollection(*this); }

    auto begin() const { return GuardedIterator<Pair>(_list, _version, 0); }
    auto end() const { return GuardedIterator<Pair>(_list, _version, _list.size()); }

    // The entries side by side, for the JSON mapper and the model hash.
    const std::vector<Pair>& Entries() const { return _list; }

private:
    uint32_t Position(KeyView<TK> key) const { return _index.Find(key, Column()); }
    KeyColumn<TK> Column() const { return {reinterpret_cast<const char*>(_list.data()), _list.size(), sizeof(Pair)}; }
    void RefuseHeld(KeyView<TK> key) const {
        if (ContainsKey(key)) FailHeldKey(TextForm(key));
    }
    static void CheckIndex(int32_t index, size_t end) {
        if (index < 0 || static_cast<size_t>(index) >= end) FailIndex(index);
    }
    void Append(TK key, TV value) {
        _version++;
        _list.push_back(Pair{std::move(key), std::move(value)});
        _index.Inserted(static_cast<uint32_t>(_list.size() - 1), Column());
    }
    void Erase(uint32_t position) {
        _version++;
        _list.erase(_list.begin() + position);
        _index.Removed(position);
    }

    std::vector<Pair> _list;
    KeyIndex<TK> _index;
    uint32_t _version = 0;  // grows with every change that ends a loop over the pairs
};

// A live view of the keys or of the values in entry order. It reads the dictionary at every step, so that entries may
// come and go during a loop.
template <class TK, class TV>
template <bool IsKeys>
class IndexedDictionary<TK, TV>::View {
public:
    using Element = std::conditional_t<IsKeys, TK, TV>;

    explicit View(const IndexedDictionary& data) : _data(&data) {}

    int32_t Count() const { return _data->Count(); }
    bool Contains(const Element& item) const {
        if constexpr (IsKeys) {
            return _data->ContainsKey(item);
        } else {
            return std::any_of(_data->_list.begin(), _data->_list.end(),
                               [&](const Pair& pair) { return pair.Value == item; });
        }
    }
    std::vector<Element> ToList() const {
        std::vector<Element> list;
        list.reserve(_data->_list.size());
        for (const Element& element : *this) list.push_back(element);
        return list;
    }

    class Cursor {
    public:
        using value_type = Element;
        using difference_type = std::ptrdiff_t;

        explicit Cursor(const IndexedDictionary* data) : _data(data) {}
        const Element& operator*() const {
            const Pair& pair = _data->GetAt(static_cast<int32_t>(_position));
            if constexpr (IsKeys) {
                return pair.Key;
            } else {
                return pair.Value;
            }
        }
        Cursor& operator++() {
            _position++;
            return *this;
        }
        void operator++(int) { _position++; }
        bool operator==(std::default_sentinel_t) const { return _position >= _data->_list.size(); }

    private:
        const IndexedDictionary* _data;
        size_t _position = 0;
    };
    Cursor begin() const { return Cursor(_data); }
    std::default_sentinel_t end() const { return {}; }

private:
    const IndexedDictionary* _data;
};

}  // namespace morvik

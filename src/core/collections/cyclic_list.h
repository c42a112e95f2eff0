#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <iterator>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "core/support/errors.h"
#include "core/support/text_form.h"

namespace morvik {

// A ring of fixed capacity: appended at the back, consumed from the front. It never moves its elements and allocates
// only when it is made.
template <class T>
class CyclicList {
public:
    // Room for at least that many elements: the next power of two. With automatic cleaning an element that is added to
    // a full list pushes the first one out; without, it is refused.
    explicit CyclicList(int32_t capacity, bool automaticCleaning = false)
        : _elements(std::bit_ceil(static_cast<uint32_t>(capacity < 1 ? 1 : capacity))),
          _automaticCleaning(automaticCleaning) {}

    int32_t Count() const { return static_cast<int32_t>(_end - _start); }
    int32_t Capacity() const { return static_cast<int32_t>(_elements.size()); }
    bool Full() const { return Count() == Capacity(); }

    void AddLast(T element) {
        if (Full()) {
            if (!_automaticCleaning) {
                throw InvalidOperationException("The list is full. Capacity: " + std::to_string(Capacity()));
            }
            RemoveFirst();
        }
        Slot(_end++) = std::move(element);
    }
    void RemoveFirst() {
        RefuseEmpty();
        Slot(_start++) = T{};
    }
    void RemoveLast() {
        RefuseEmpty();
        Slot(--_end) = T{};
    }
    // The removed elements live on in their slots until others take their place.
    void RemoveFromBeginning(int32_t elementsToRemove) {
        if (Count() < elementsToRemove) {
            throw InvalidOperationException("No enough elements to remove. Current size " + std::to_string(Count()) +
                                            ", wanted to remove " + std::to_string(elementsToRemove));
        }
        _start += static_cast<uint32_t>(elementsToRemove);
    }
    void Clear() { _start = _end = 0; }

    const T& First() const {
        RefuseEmpty();
        return Slot(_start);
    }
    const T& Last() const {
        RefuseEmpty();
        return Slot(_end - 1);
    }
    const T& operator[](int32_t index) const {
        if (index < 0 || index >= Count()) throw OutOfRangeException("Index " + std::to_string(index));
        return Slot(_start + static_cast<uint32_t>(index));
    }
    T& operator[](int32_t index) { return const_cast<T&>(std::as_const(*this)[index]); }

    // Copies elements from a position of the list on to the start of the array.
    void CopyToArray(std::span<T> array, int32_t index, int32_t length) const {
        if (Count() < length) {
            throw InvalidOperationException("No enough elements. Current size " + std::to_string(Count()) +
                                            ", wanted " + std::to_string(length));
        }
        if (static_cast<int64_t>(array.size()) < length) {
            throw InvalidOperationException("Destination doesn't have enough room. Dest size " +
                                            std::to_string(array.size()) + ", wanted " + std::to_string(length));
        }
        for (int32_t i = 0; i < length; i++) array[static_cast<size_t>(i)] = (*this)[index + i];
    }

    // "CyclicList(0..1)[a, b]"
    std::string ToString() const {
        std::string text = "CyclicList(" + std::to_string(_start) + ".." + std::to_string(int64_t{_end} - 1) + ")[";
        for (int32_t i = 0; i < Count(); i++) text += (i > 0 ? ", " : "") + TextForm((*this)[i]);
        return text + "]";
    }

    // Reads the list at every step.
    class Enumerator {
    public:
        explicit Enumerator(const CyclicList& parent) : _parent(&parent) {}
        const T& operator*() const { return (*_parent)[_index]; }
        Enumerator& operator++() {
            _index++;
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return _index >= _parent->Count(); }

    private:
        const CyclicList* _parent;
        int32_t _index = 0;
    };
    Enumerator begin() const { return Enumerator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    void RefuseEmpty() const {
        if (Count() == 0) throw InvalidOperationException("The list is empty");
    }
    const T& Slot(uint32_t position) const { return _elements[position & (_elements.size() - 1)]; }
    T& Slot(uint32_t position) { return const_cast<T&>(std::as_const(*this).Slot(position)); }

    std::vector<T> _elements;
    uint32_t _start = 0;  // running positions: they only grow, and a mask finds their slots
    uint32_t _end = 0;
    bool _automaticCleaning;
};

}  // namespace morvik

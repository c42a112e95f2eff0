#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "core/support/errors.h"
#include "core/support/text_form.h"

namespace morvik {

// A walk through a list that can pause. It starts before the first item; the list must outlive it and stay unchanged.
template <class T>
class Enumeration {
public:
    explicit Enumeration(const std::vector<T>& list) : _list(&list) {}

    bool MoveNext() {
        if (_next >= _list->size()) return false;
        _next++;
        return true;
    }
    const T& Current() const { return (*_list)[_next - 1]; }

private:
    const std::vector<T>* _list;
    size_t _next = 0;
};

class ListUtils {
public:
    // Moves the items that meet the criteria out of the list, at most maxItems of them unless that is 0 or less. Both
    // lists keep the order.
    template <class T, class Criteria>
    static std::vector<T> Extract(std::vector<T>& list, const Criteria& criteria, int32_t maxItems = 0) {
        std::vector<T> extracted, remaining;
        remaining.reserve(list.size());
        for (T& item : list) {
            const bool room = maxItems <= 0 || extracted.size() < static_cast<size_t>(maxItems);
            (criteria(std::as_const(item)) && room ? extracted : remaining).push_back(std::move(item));
        }
        list = std::move(remaining);
        return extracted;
    }

    // Removes the first item that meets the criteria and answers it; a default value when none does.
    template <class T, class Criteria>
    static T ExtractFirst(std::vector<T>& list, const Criteria& criteria) {
        const auto found = std::find_if(list.begin(), list.end(), criteria);
        if (found == list.end()) return T{};
        T item = std::move(*found);
        list.erase(found);
        return item;
    }

    // For screens only: the rules draw from a DeterministicRandom.
    static size_t RandomPosition(size_t count);  // below it
    static void SeedRandom(uint32_t seed);       // for this thread, so that a run can be repeated
    template <class T>
    static const T& PickRandom(const std::vector<T>& list) {
        if (list.empty()) throw Exception("Tried to pick a entry from an empty list");
        return list[RandomPosition(list.size())];
    }

    // "[a,b]", for logs. The pairs of a dictionary print as "[key, value]".
    template <class Collection>
    static std::string Print(const Collection& collection) {
        return Print(collection, [](const auto& item) {
            if constexpr (requires { item.Key, item.Value; }) {
                return "[" + TextForm(item.Key) + ", " + TextForm(item.Value) + "]";
            } else {
                return TextForm(item);
            }
        });
    }
    template <class Collection, class Printer>
    static std::string Print(const Collection& collection, const Printer& printer) {
        std::string text = "[";
        for (const auto& item : collection) {
            if (text.size() > 1) text += ",";
            text += printer(item);
        }
        return text + "]";
    }

    // One item comes before another when criteria(it, the other) is negative; equal items keep their order. Criteria
    // that contradict themselves give some order and do no harm.
    template <class T, class Criteria>
    static std::vector<T>& Sort(std::vector<T>& list, const Criteria& criteria) {
        std::stable_sort(list.begin(), list.end(), [&](const T& a, const T& b) { return criteria(a, b) < 0; });
        return list;
    }

    // The next `count` items. The item behind them is passed over: a following Take() begins after it.
    template <class T>
    static std::vector<T> Take(Enumeration<T>& enumeration, int32_t count) {
        std::vector<T> taken;
        for (bool found = enumeration.MoveNext(); found && count > 0; count--) {
            taken.push_back(enumeration.Current());
            found = enumeration.MoveNext();
        }
        return taken;
    }

    // Each weight as a percentage of their sum, as shown to the player; all 0 when the sum is not positive.
    static std::vector<float> WeightsToPercentages(std::span<const int32_t> weights);
};

// A list as a stack: its last item is the top.
class ListExtension {
public:
    template <class T>
    static void Push(std::vector<T>& list, T value) {
        list.push_back(std::move(value));
    }
    template <class T>
    static T& Peek(std::vector<T>& list) {
        if (list.empty()) throw InvalidOperationException("Stack underflow");
        return list.back();
    }
    template <class T>
    static T Pop(std::vector<T>& list) {
        T top = std::move(Peek(list));
        list.pop_back();
        return top;
    }
};

class ListHelper {
public:
    // The items from a position on; they must all lie in the list, unless none is asked for.
    template <class T>
    static std::vector<T> SubListCopy(const std::vector<T>& list, int32_t from, int32_t amount) {
        if (amount == 0) return {};
        if (from < 0 || amount < 0 || static_cast<size_t>(from) + static_cast<size_t>(amount) > list.size()) {
            throw ArgumentException("Items " + std::to_string(from) + " to " + std::to_string(int64_t{from} + amount) +
                                    " of " + std::to_string(list.size()));
        }
        return std::vector<T>(list.begin() + from, list.begin() + from + amount);
    }
};

}  // namespace morvik

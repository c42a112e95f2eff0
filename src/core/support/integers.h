#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <type_traits>

#include "core/support/errors.h"

namespace morvik {

// Rule arithmetic. The tree is compiled with -fwrapv: 32-bit sums and products wrap, as on the server.

// Division that truncates towards zero and answers 0 for a division by 0: for battles, and wherever a rule says so.
template <std::integral A, std::integral B>
constexpr auto DivOrZero(A a, B b) {
    using Result = std::common_type_t<A, B>;
    if (b == 0) return Result{0};
    if constexpr (std::is_signed_v<Result>) {
        if (static_cast<Result>(b) == Result(-1))
            return static_cast<Result>(0 - static_cast<Result>(a));  // the least number has no opposite
    }
    return static_cast<Result>(static_cast<Result>(a) / static_cast<Result>(b));
}

// The remainder that belongs to DivOrZero: `a` itself for a division by 0.
template <std::integral A, std::integral B>
constexpr auto ModOrSelf(A a, B b) {
    return static_cast<std::common_type_t<A, B>>(a - DivOrZero(a, b) * b);
}

// Division everywhere else: fails instead of ending the process.
template <std::integral A, std::integral B>
constexpr auto Div(A a, B b) {
    if (b == 0) throw GameLogicException("Attempted to divide by zero.");
    return DivOrZero(a, b);
}

template <std::integral A, std::integral B>
constexpr auto Mod(A a, B b) {
    return static_cast<std::common_type_t<A, B>>(a - Div(a, b) * b);
}

// For the few sums that must fail instead of wrapping.
constexpr int32_t AddChecked(int32_t a, int32_t b) {
    int32_t sum = 0;
    if (__builtin_add_overflow(a, b, &sum)) {
        throw GameLogicException("Arithmetic operation resulted in an overflow.");
    }
    return sum;
}

// An element of a list; a bad index is an error that can be caught, never a read beside the list.
template <class List>
constexpr decltype(auto) At(List&& list, int64_t index) {
    if (index < 0 || static_cast<uint64_t>(index) >= list.size()) {
        throw OutOfRangeException("Index " + std::to_string(index) + " of " + std::to_string(list.size()));
    }
    return std::forward<List>(list)[static_cast<size_t>(index)];
}

// What a pointer points to; a missing object is an error that can be caught.
template <class Pointer>
constexpr auto& Present(const Pointer& pointer) {
    if (!pointer) throw NullReferenceException("Object reference not set to an instance of an object");
    return *pointer;
}

}  // namespace morvik

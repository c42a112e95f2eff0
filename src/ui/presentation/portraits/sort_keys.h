#pragma once

#include <initializer_list>

namespace morvik {

// The first comparison that is not 0 decides.
inline int FirstDifference(std::initializer_list<int> comparisons) {
    for (const int result : comparisons) {
        if (result != 0) return result;
    }
    return 0;
}

template <class T>
int Ascending(const T& a, const T& b) {
    return a < b ? -1 : b < a ? 1 : 0;
}

}  // namespace morvik

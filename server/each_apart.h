#pragma once

#include <exception>

#include "core/support/logging.h"

namespace morvik {

// What fails for one holds up none of the others. Whoever changes the list meanwhile gives a copy.
template <class List, class Deed>
void EachApart(List&& list, const Deed& deed) {
    for (auto& one : list) {
        try {
            deed(one);
        } catch (const std::exception& error) {
            Logging::LogException("A part of the world cannot go on", error);
        }
    }
}

}  // namespace morvik

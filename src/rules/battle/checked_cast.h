#pragma once

#include <type_traits>

#include "core/support/errors.h"
#include "core/support/type_name.h"

namespace morvik {

// The object as the class that its kind promises; none stays none. An object of another class is a rule failure.
template <class T, class Base>
T* CheckedCast(Base* object) {
    if constexpr (std::is_convertible_v<Base*, T*>) {
        return object;
    } else {
        T* cast = dynamic_cast<T*>(object);
        if (object && !cast) throw GameLogicException("Unable to cast to " + TypeName<T>());
        return cast;
    }
}

}  // namespace morvik

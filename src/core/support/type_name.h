#pragma once

#include <string>
#include <typeinfo>

namespace morvik {

// The short name of a type as messages show it: "HeroConfiguration", "String", "Int32". A pointer has the name of what
// it points to.
std::string TypeName(const std::type_info& type);

template <class T>
std::string TypeName() {
    return TypeName(typeid(T));
}

}  // namespace morvik

#pragma once

#include <memory>

#include "core/json/model.h"
#include "core/support/integers.h"

namespace morvik {

// A part of a larger object, held by pointer so that the larger one's header stays light: a forward declaration is
// enough there. It is read-only wherever its owner is, and using an absent one is an error that can be caught.
template <class T>
class Owned {
public:
    Owned() = default;
    Owned(std::shared_ptr<T> object) : _object(std::move(object)) {}
    Owned(Owned&&) noexcept = default;
    Owned& operator=(Owned&&) noexcept = default;

    void Create() { _object = std::make_shared<T>(); }

    T* operator->() { return &Present(_object); }
    const T* operator->() const { return &Present(_object); }
    T& operator*() { return Present(_object); }
    const T& operator*() const { return Present(_object); }
    explicit operator bool() const { return _object != nullptr; }

private:
    std::shared_ptr<T> _object;
};

// To the mapper it is the pointer that it holds.
template <class T>
struct TypeInfoOf<Owned<T>> : TypeInfoOf<std::shared_ptr<T>> {
    static_assert(sizeof(Owned<T>) == sizeof(std::shared_ptr<T>));
};

}  // namespace morvik

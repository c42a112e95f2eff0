#pragma once

#include <cstdint>
#include <type_traits>

#include "core/support/errors.h"

namespace morvik::engine {

// What others may refer to after it is gone: objects, components, data assets.
class Entity {
public:
    Entity();
    virtual ~Entity();
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

    // Never used again in this run, so that long-lived caches may be keyed by it.
    int32_t InstanceId() const { return _instanceId; }

    // False from the moment of destruction on; the memory lives until the end of the frame.
    bool Exists() const { return _slot != 0; }

protected:
    // From now on every handle reads as none.
    void Forget();

private:
    template <class T>
    friend class Handle;
    friend class Template;

    uint32_t _slot;
    int32_t _instanceId;
    mutable Entity* _copy = nullptr;  // only while its tree is being copied
};

// Where handles look their entity up. A slot is used again under another generation.
struct EntitySlot {
    Entity* Target;
    uint32_t Generation;
};
extern EntitySlot* EntitySlots;

// Using a reference that reads as none is an error that the caller's boundary logs, never a crash.
template <class T>
T& Existing(T* target) {
    if (!target) throw NullReferenceException("Object reference not set to an instance of an object");
    return *target;
}

// What a look-up answers: a plain pointer, or none, which is checked when it is used at once:
// `Find("Title")->SetActive(true)`.
template <class T>
class Found {
public:
    Found(std::nullptr_t) : _target(nullptr) {}
    explicit Found(T* target) : _target(target) {}
    operator T*() const { return _target; }
    T* operator->() const { return &Existing(_target); }
    T& operator*() const { return Existing(_target); }

private:
    T* _target;
};

// A reference that reads as none once its target is destroyed. It is 8 bytes, cheap to copy, and owns nothing: keep
// handles, never raw pointers, across frames, in members and in callbacks.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* target) {
        if (target && static_cast<const Entity*>(target)->Exists()) {
            _slot = static_cast<const Entity*>(target)->_slot;
            _generation = EntitySlots[_slot].Generation;
        }
    }
    Handle(T& target) : Handle(&target) {}
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Handle(Found<Derived> target) : Handle(static_cast<T*>(target)) {}
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> Handle(const Handle<Derived>& other)
        : Handle(static_cast<T*>(other.Get())) {}

    T* Get() const {
        if (_slot == 0) return nullptr;
        const EntitySlot& slot = EntitySlots[_slot];
        return slot.Generation == _generation ? static_cast<T*>(slot.Target) : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }

    T* operator->() const { return &Existing(Get()); }
    T& operator*() const { return Existing(Get()); }

    friend bool operator==(const Handle& a, const Handle& b) { return a.Get() == b.Get(); }

private:
    uint32_t _slot = 0;
    uint32_t _generation = 0;
};

// An editor-made data asset that the registry hands out as a copy, such as the configuration manager.
class DataAsset : public Entity {
public:
    virtual DataAsset* Copy() const = 0;  // new; the caller owns it
};

}  // namespace morvik::engine

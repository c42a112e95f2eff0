#pragma once

#include "engine/scene/template.h"

namespace morvik {

class SceneObjectExtensions {
public:
    // The object's component of exactly the other's type, added when it has none, with the other's field values.
    template <class T>
    static T& CopyComponent(engine::Object& object, const T& other) {
        engine::Component* own = object.FirstComponent();
        while (own && &own->ActualType() != &other.ActualType()) own = engine::Object::NextComponent(*own);
        return *GetCopyOf(own ? *own : object.Add(other.ActualType()), other);
    }

    // None when the two differ in type.
    template <class T>
    static T* GetCopyOf(engine::Component& component, const T& other) {
        if (&component.ActualType() != &other.ActualType()) return nullptr;
        engine::Template::CopyFields(component, other);
        return static_cast<T*>(&component);
    }
};

}  // namespace morvik

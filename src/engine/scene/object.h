#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/transform.h"

namespace morvik::engine {

class Template;

// A node of the scene tree: a name, a place, components and children in drawing order (the last is on top).
//
// Objects belong to their parent, top-level ones to their scene. Destroying is final at once: tree, layout and handles
// know the object no more, OnDisabled and OnDestroyed have run when the call returns; the memory lives on to the end of
// the frame, so that code further up the call may still read it. An object may destroy itself from any of its hooks.
class Object final : public Entity {
public:
    // Active, at the end of the parent's children, or at the top level of the active scene.
    static Object& Create(std::string_view name, Object* parent = nullptr);

    const std::string& Name() const { return *_name; }
    void SetName(std::string_view name);
    const std::string& Tag() const { return *_tag; }
    void SetTag(std::string_view tag);
    int32_t Layer() const { return _layer; }
    void SetLayer(int32_t layer) { _layer = layer; }

    bool Active() const { return _active; }  // its own flag
    void SetActive(bool active);
    bool ActiveInTree() const { return _activeInTree; }

    engine::Transform& Transform() { return _transform; }
    const engine::Transform& Transform() const { return _transform; }

    // ---- tree ----
    Found<Object> Parent() const { return Found<Object>(_parent && !_parent->_isScene ? _parent : nullptr); }
    std::span<Object* const> Children() const { return _children; }  // until the tree changes
    int32_t ChildCount() const { return static_cast<int32_t>(_children.size()); }
    Object& Child(int32_t index) const;  // a bad index fails
    int32_t SiblingIndex() const { return _siblingIndex; }
    void SetSiblingIndex(int32_t index);  // kept within the siblings
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(INT32_MAX); }
    bool IsPartOf(const Object& ancestor) const;  // itself included

    enum class Keep { LocalPlacement, WorldPlacement };
    void SetParent(Object* parent, Keep keep = Keep::LocalPlacement);  // as the last child; none: to the top level

    // "Slider/Fill Area/Fill"; the first of equal names, hidden ones too. None when there is no such child.
    Found<Object> Find(std::string_view path) const;

    void Destroy();
    void DestroyChildren(const Object* exception = nullptr);  // from the last to the first

    // ---- components ----
    template <class T>
    requires std::derived_from<T, Component> T& Add() { return static_cast<T&>(Add(T::Type())); }
    Component& Add(const ComponentType& type);
    void Remove(Component& component);  // destroys it

    // The first that is a T (also an interface that components implement), or none.
    template <class T>
    Found<T> Get() const {
        for (Component* component = _components; component; component = component->_next) {
            if (T* found = As<T>(component)) return Found<T>(found);
        }
        return nullptr;
    }
    // In this object or, else, the nearest ancestor.
    template <class T>
    Found<T> GetInAncestors() const {
        for (const Object* object = this; object; object = object->_parent) {
            if (T* found = object->Get<T>()) return Found<T>(found);
        }
        return nullptr;
    }
    // In this object and its descendants, in tree order, hidden ones included.
    template <class T>
    Found<T> GetInDescendants() const {
        if (T* found = Get<T>()) return Found<T>(found);
        for (const Object* child : _children) {
            if (T* found = child->GetInDescendants<T>()) return Found<T>(found);
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAllInDescendants() const {
        std::vector<T*> found;
        AddDescendants(found);
        return found;
    }
    Component* FirstComponent() const { return _components; }
    static Component* NextComponent(const Component& component) { return component._next; }

    // Tells the active components below that another canvas, or none, is above them now.
    void TellCanvasChanged();

private:
    friend class Component;
    friend class Renderer;
    friend class Scenes;
    friend class Template;
    friend class Transform;
    friend class TreeBuilder;
    friend class World;

    template <class T>
    static T* As(Component* component) {
        if constexpr (std::derived_from<T, Component>) {
            return component->ActualType().IsA(T::Type()) ? static_cast<T*>(component) : nullptr;
        } else {
            return InterfaceOf<T>(component);
        }
    }
    template <class T>
    void AddDescendants(std::vector<T*>& found) const {
        for (Component* component = _components; component; component = component->_next) {
            if (T* match = As<T>(component)) found.push_back(match);
        }
        for (const Object* child : _children) child->AddDescendants(found);
    }

    Object();
    ~Object() override;

    void Attach(Object& parent);  // as the last child; tells nobody
    void Detach();
    void EnterTree(Object& parent);
    void TellBelow(void (Component::*hook)());  // the active components of the subtree
    void TellChildrenChanged();
    void Append(Component& component);  // without any hook
    void UpdateActive();                // brings the subtree in line with the active flags, hooks included
    bool UpdateFlags();                 // of the subtree; false when they were right
    void UpdateComponents();
    void ForgetAll();

    engine::Transform _transform;
    Object* _parent = nullptr;
    std::vector<Object*> _children;
    Component* _components = nullptr;
    std::shared_ptr<const std::string> _name;  // copies of a template share it
    std::shared_ptr<const std::string> _tag;
    int32_t _siblingIndex = 0;
    int32_t _layer = 0;
    uint32_t _drawing = 0;  // the renderer's note
    bool _active = true;
    bool _activeInTree = false;
    bool _destroying = false;
    bool _isScene = false;  // the hidden parent of a scene's top-level objects
};

template <class T>
Found<T> Component::Get() const {
    return _owner->Get<T>();
}

}  // namespace morvik::engine

#pragma once

#include <concepts>
#include <string>

#include "core/support/vectors.h"
#include "engine/scene/component.h"

namespace morvik {

class AnimationRoot;

// A view that effects fly from, fly to and flash: a battler, a tile, an item's slot, a minion.
class ITargetColorController {
public:
    virtual ~ITargetColorController() = default;

    virtual engine::Object* GetDescendant(const std::string& name) = 0;  // a named part of its art, or none
    virtual engine::Object& Anchor() const = 0;
    virtual Color MainColor() const = 0;
    virtual void SetMainColor(Color color) = 0;
    // On behalf of an effect, until that effect releases it.
    virtual void SetMainColor(AnimationRoot& owner, Color color) = 0;
    virtual void ReleaseColor(AnimationRoot& owner) = 0;
    virtual bool IsOnBattlefield() const = 0;
};

class ITargetTransformController {
public:
    virtual ~ITargetTransformController() = default;
    virtual engine::Transform& TargetTransform() const = 0;
};

// A checked reference to a component by one of its interfaces: it reads as none once the component is destroyed.
template <class Interface>
class ViewHandle {
public:
    ViewHandle() = default;
    ViewHandle(std::nullptr_t) {}
    template <std::derived_from<Interface> View>
    ViewHandle(View* view) : _component(static_cast<engine::Component*>(view)), _view(view) {}
    template <std::derived_from<Interface> View>
    ViewHandle(View& view) : ViewHandle(&view) {}
    template <class View>
    ViewHandle(const engine::Handle<View>& view) : ViewHandle(view.Get()) {}

    Interface* Get() const { return _component ? _view : nullptr; }
    explicit operator bool() const { return Get() != nullptr; }
    Interface* operator->() const { return &engine::Existing(Get()); }
    template <class View>
    View* As() const {
        return dynamic_cast<View*>(_component.Get());
    }

private:
    engine::Handle<engine::Component> _component;
    Interface* _view = nullptr;
};

using EffectTarget = ViewHandle<ITargetColorController>;

}  // namespace morvik

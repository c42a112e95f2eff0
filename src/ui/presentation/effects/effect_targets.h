#pragma once

#include <concepts>

#include "ui/toolkit/animation/animation_element.h"

namespace morvik {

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

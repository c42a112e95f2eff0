#include "engine/scene/object.h"

#include <algorithm>
#include <utility>

#include "engine/scene/world_state.h"

namespace morvik::engine {

namespace {

std::shared_ptr<const std::string> Shared(std::string_view text) {
    static const auto Empty = std::make_shared<const std::string>();
    return text.empty() ? Empty : std::make_shared<const std::string>(text);
}

void CollectComponents(const Object& object, std::vector<Handle<Component>>& found) {
    for (Component* component = object.FirstComponent(); component; component = Object::NextComponent(*component)) {
        found.emplace_back(component);
    }
    for (const Object* child : object.Children()) CollectComponents(*child, found);
}

}  // namespace

std::vector<Handle<Component>> ComponentsBelow(const Object& object) {
    std::vector<Handle<Component>> found;
    CollectComponents(object, found);
    return found;
}

Object::Object() : _name(Shared({})), _tag(Shared({})) {
    _transform._owner = this;
}

Object::~Object() {
    for (Component* component = _components; component;) {
        Component* next = component->_next;
        delete component;
        component = next;
    }
    for (Object* child : _children) delete child;
}

Object& Object::Create(std::string_view name, Object* parent) {
    auto* object = new Object;
    object->SetName(name);
    World::State& state = *World::Current()._state;
    object->Attach(parent ? *parent : state.SceneRoot(state.ActiveScene));
    object->UpdateActive();
    return *object;
}

void Object::SetName(std::string_view name) {
    if (*_name != name) _name = Shared(name);
}

void Object::SetTag(std::string_view tag) {
    if (*_tag != tag) _tag = Shared(tag);
}

// ---- tree ----

void Object::Attach(Object& parent, int32_t index) {
    _parent = &parent;
    auto& siblings = parent._children;
    const auto place = static_cast<size_t>(std::clamp<int64_t>(index, 0, static_cast<int64_t>(siblings.size())));
    siblings.insert(siblings.begin() + static_cast<ptrdiff_t>(place), this);
    for (size_t i = place; i < siblings.size(); i++) siblings[i]->_siblingIndex = static_cast<int32_t>(i);
    _transform.UpdateSize();
    parent.TellChildrenChanged();
}

void Object::Detach() {
    auto& siblings = _parent->_children;
    siblings.erase(siblings.begin() + _siblingIndex);
    for (size_t i = static_cast<size_t>(_siblingIndex); i < siblings.size(); i++) {
        siblings[i]->_siblingIndex = static_cast<int32_t>(i);
    }
    std::exchange(_parent, nullptr)->TellChildrenChanged();
}

void Object::TellChildrenChanged() {
    CallHooks(*this, Hook::ChildrenChanged, [](Component& component) { component.OnChildrenChanged(); });
}

Object& Object::Child(int32_t index) const {
    if (index < 0 || index >= ChildCount()) {
        throw OutOfRangeException("Child " + std::to_string(index) + " of " + Name());
    }
    return *_children[static_cast<size_t>(index)];
}

void Object::SetSiblingIndex(int32_t index) {
    if (!_parent) return;
    auto& siblings = _parent->_children;
    index = std::clamp(index, 0, static_cast<int32_t>(siblings.size()) - 1);
    if (index == _siblingIndex) return;
    const auto from = siblings.begin() + _siblingIndex, to = siblings.begin() + index;
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
    for (int32_t i = std::min(_siblingIndex, index), last = std::max(_siblingIndex, index); i <= last; i++) {
        siblings[static_cast<size_t>(i)]->_siblingIndex = i;
    }
    if (World::State::Listener) World::State::Listener->OrderChanged(*this);
    _parent->TellChildrenChanged();
}

bool Object::IsPartOf(const Object& ancestor) const {
    for (const Object* object = this; object; object = object->_parent) {
        if (object == &ancestor) return true;
    }
    return false;
}

void Object::SetParent(Object* parent, Keep keep) {
    if (_destroying || parent == Parent()) return;
    if (parent && parent->IsPartOf(*this)) {
        throw ArgumentException("Object " + Name() + " cannot be moved below itself");
    }
    World::State& state = *World::Current()._state;
    Object& target = parent ? *parent : state.SceneRoot(state.ActiveScene);

    const auto tell = [this](void (Component::*hook)()) {
        for (const Handle<Component>& component : ComponentsBelow(*this)) {
            if (component && component->IsActive()) Guard([&] { (component.Get()->*hook)(); });
        }
    };
    const Handle<Object> self(this);
    tell(&Component::OnBeforeParentChanged);
    if (!self) return;

    const Matrix world = _transform.LocalToWorld();
    Detach();
    _transform.InvalidateMatrices();
    Attach(target);
    if (keep == Keep::WorldPlacement) {
        Vector3 position, rotation, scale;
        (target._transform.LocalToWorld().Inverse() * world).Split(position, rotation, scale);
        _transform.SetLocalPosition(position);
        _transform.SetLocalRotation(rotation);
        _transform.SetLocalScale(scale);
    }
    if (World::State::Listener) World::State::Listener->OrderChanged(*this);
    UpdateActive();
    if (!self) return;
    tell(&Component::OnParentChanged);
    if (self) tell(&Component::OnCanvasChanged);
}

void Object::TellCanvasChanged() {
    for (const Handle<Component>& component : ComponentsBelow(*this)) {
        if (component && component->IsActive()) Guard([&] { component->OnCanvasChanged(); });
    }
}

Object* Object::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (Object* child : _children) {
        if (child->Name() != name) continue;
        if (slash == path.npos) return child;
        if (Object* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

// ---- activity ----

void Object::SetActive(bool active) {
    if (_active == active || _destroying) return;
    _active = active;
    UpdateActive();
    if (_parent) _parent->TellChildrenChanged();
}

// The flags of the whole subtree are right before the first hook runs; a hook that changes them again is obeyed, since
// every component looks at its object when its turn comes.
void Object::UpdateActive() {
    const auto mark = [](const auto& self, Object& object) -> bool {
        const bool active = object._active && object._parent && object._parent->_activeInTree;
        if (active == object._activeInTree) return false;
        object._activeInTree = active;
        for (Object* child : object._children) self(self, *child);
        return true;
    };
    if (!mark(mark, *this)) return;
    if (!_components && _children.empty()) return;
    for (const Handle<Component>& component : ComponentsBelow(*this)) {
        if (component) component->UpdateActive();
    }
}

// ---- components ----

void Object::Append(Component& component) {
    component._owner = this;
    Component** last = &_components;
    while (*last) last = &(*last)->_next;
    *last = &component;
}

Component& Object::Add(const ComponentType& type) {
    if (_destroying) throw InvalidOperationException("Object " + Name() + " is being destroyed");
    Component* component = type.Make();
    Append(*component);
    component->UpdateActive();
    return *component;
}

void Object::Remove(Component& component) {
    if (!component.Exists()) return;
    const Handle<Component> handle(component);
    component._enabled = false;
    component.UpdateActive();
    if (!handle) return;  // its own hook removed it already
    if (component._created) Guard([&] { component.OnDestroyed(); });
    if (!handle) return;
    component.Forget();
    for (Component** link = &_components; *link; link = &(*link)->_next) {
        if (*link != &component) continue;
        *link = component._next;
        break;
    }
    World::Current()._state->DestroyedComponents.push_back(&component);
}

// ---- the end ----

void Object::Destroy() {
    if (_destroying || _isScene) return;
    const std::vector<Handle<Component>> components = ComponentsBelow(*this);
    const auto mark = [](const auto& self, Object& object) -> void {
        object._destroying = true;
        for (Object* child : object._children) self(self, *child);
    };
    mark(mark, *this);
    _active = false;
    UpdateActive();
    for (const Handle<Component>& component : components) {
        if (component && component->_created) Guard([&] { component->OnDestroyed(); });
    }
    if (World::State::Listener) World::State::Listener->OrderChanged(*this);
    Detach();
    ForgetAll();
    World::Current()._state->DestroyedObjects.push_back(this);
}

void Object::ForgetAll() {
    for (Component* component = _components; component; component = component->_next) component->Forget();
    for (Object* child : _children) child->ForgetAll();
    Forget();
}

void Object::DestroyChildren(const Object* exception) {
    const std::vector<Object*> children = _children;
    for (size_t i = children.size(); i-- > 0;) {
        // A hook may have destroyed or moved a sibling; its memory lives until the end of the frame.
        if (children[i] != exception && children[i]->_parent == this) children[i]->Destroy();
    }
}

}  // namespace morvik::engine

/*
 * Keeps the tree of objects and the chain of components on each one, and runs component hooks when
 * the tree changes. Hooks may change or destroy anything, so a change first brings links and
 * activity flags into order, then calls hooks over a list of handles taken beforehand, checking
 * each handle at its turn. Destroying ends the handles at once but only queues the memory in the
 * world's state, so code still running inside a destroyed object does not lose it under its feet.
 */
#include "engine/scene/object.h"

#include <algorithm>
#include <utility>

#include "engine/scene/world_state.h"

namespace morvik::engine {

namespace {

// All empty texts share one string. A new text gets a new string, so holders of the old one keep
// reading the old text.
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

// Depth first: an object's own components in order, then those of each child. The result is a
// snapshot; components added later are not in it.
std::vector<Handle<Component>> ComponentsBelow(const Object& object) {
    std::vector<Handle<Component>> found;
    CollectComponents(object, found);
    return found;
}

Object::Object() : _name(Shared({})), _tag(Shared({})) { _transform._owner = this; }

Object::~Object() {
    for (Component* component = _components; component;) {
        // Read before the delete, which takes the link with it.
        Component* next = component->_next;
        delete component;
        component = next;
    }
    for (Object* child : _children) delete child;
}

Object& Object::Create(std::string_view name, Object* parent) {
    auto* object = new Object;
    // Named before it enters the tree, so the parent's hooks already see the name.
    object->SetName(name);
    World::State& state = *World::Current()._state;
    object->EnterTree(parent ? *parent : state.SceneRoot(state.ActiveScene));
    return *object;
}

void Object::SetName(std::string_view name) {
    if (*_name != name) _name = Shared(name);
}

void Object::SetTag(std::string_view tag) {
    if (*_tag != tag) _tag = Shared(tag);
}

// ---- tree ----

void Object::Attach(Object& parent) {
    _parent = &parent;
    // Taken before the push, so it equals the position in the parent's list. Detach and
    // SetSiblingIndex keep that true.
    _siblingIndex = parent.ChildCount();
    parent._children.push_back(this);
}

// Needs a parent. Taking out index 1 of four moves the former 2 and 3 down to 1 and 2.
void Object::Detach() {
    auto& siblings = std::exchange(_parent, nullptr)->_children;
    siblings.erase(siblings.begin() + _siblingIndex);
    for (size_t i = static_cast<size_t>(_siblingIndex); i < siblings.size(); i++) siblings[i]->_siblingIndex--;
}

// For new ones, in which no hook has run yet.
void Object::EnterTree(Object& parent) {
    Attach(parent);
    _transform.UpdateSize();
    parent.TellChildrenChanged();
    UpdateActive();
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
    // Out-of-range values go to the nearest end; the list holds at least this object, so the upper
    // bound is never negative.
    index = std::clamp(index, 0, static_cast<int32_t>(siblings.size()) - 1);
    if (index == _siblingIndex) return;
    const auto from = siblings.begin() + _siblingIndex, to = siblings.begin() + index;
    // Only the stretch between both places shifts. In A B C D, moving A to 2 gives B C A D, and
    // moving D to 1 gives A D B C; the loop below renumbers just that stretch.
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

// An object counts as part of itself.
bool Object::IsPartOf(const Object& ancestor) const {
    for (const Object* object = this; object; object = object->_parent) {
        if (object == &ancestor) return true;
    }
    return false;
}

// Without a parent the object goes to the root of the active scene. Unless the world placement is
// kept, the local values stay and the object may jump.
void Object::SetParent(Object* parent, Keep keep) {
    if (_destroying || !_parent || parent == Parent()) return;
    World::State& state = *World::Current()._state;
    Object& target = parent ? *parent : state.SceneRoot(state.ActiveScene);
    const auto check = [&] {
        for (const Object* above = &target; above; above = above->_parent) {
            if (above == this) throw ArgumentException("Object " + Name() + " cannot be moved below itself");
            if (above->_destroying) throw InvalidOperationException("Object " + above->Name() + " is being destroyed");
        }
    };
    const Handle<Object> self(this);
    check();
    TellBelow(&Component::OnBeforeParentChanged);
    if (!self || _destroying) return;
    // The hooks above may have moved the target below this object or begun to destroy it, so the
    // first check no longer holds.
    check();

    // No hook runs while the object is between two places.
    const Matrix world = _transform.LocalToWorld();
    // Detach clears _parent, and the old parent still has to be told.
    Object& before = *_parent;
    Detach();
    _transform.InvalidateMatrices();
    Attach(target);
    // The new local placement is the target's inverse times the old world matrix: world position
    // (12, 0, 0) below a plain target at (10, 0, 0) becomes (2, 0, 0).
    if (keep == Keep::WorldPlacement) {
        Vector3 position, rotation, scale;
        (target._transform.LocalToWorld().Inverse() * world).Split(position, rotation, scale);
        _transform.SetLocalPosition(position);
        _transform.SetLocalRotation(rotation);
        _transform.SetLocalScale(scale);
    }
    if (World::State::Listener) World::State::Listener->OrderChanged(*this);
    // The flags change here, but components hear of it only after both parents have been told.
    const bool changed = UpdateFlags();
    _transform.UpdateSize();
    before.TellChildrenChanged();
    target.TellChildrenChanged();
    if (changed) UpdateComponents();
    // Any hook since the move may have destroyed this object, hence the check before each round.
    if (self) TellBelow(&Component::OnParentChanged);
    if (self) TellCanvasChanged();
}

void Object::TellBelow(void (Component::*hook)()) {
    for (const Handle<Component>& component : ComponentsBelow(*this)) {
        if (component && component->IsActive()) RunGuarded([&] { (component.Get()->*hook)(); });
    }
}

void Object::TellCanvasChanged() { TellBelow(&Component::OnCanvasChanged); }

// Each step looks at direct children only. For "Panel/Title" every child named Panel is tried in
// turn, until one has a Title.
Found<Object> Object::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (Object* child : _children) {
        if (child->Name() != name) continue;
        if (slash == path.npos) return Found<Object>(child);
        if (Object* found = child->Find(path.substr(slash + 1))) return Found<Object>(found);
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
    if (UpdateFlags()) UpdateComponents();
}

// Each component is asked to compare itself with its object again, so one whose state a previous
// hook has already changed follows the latest flags.
void Object::UpdateComponents() {
    for (const Handle<Component>& component : ComponentsBelow(*this)) {
        if (component) component->UpdateActive();
    }
}

bool Object::UpdateFlags() {
    // An object without a parent never becomes active here. Switching one on below an inactive
    // parent changes only _active, and no component is updated.
    const bool active = _active && _parent && _parent->_activeInTree;
    // Children depend on this flag alone besides their own, so an unchanged flag ends the walk.
    if (active == _activeInTree) return false;
    _activeInTree = active;
    for (Object* child : _children) child->UpdateFlags();
    return true;
}

// ---- components ----

void Object::Append(Component& component) {
    // The owner is set and the chain extended at its end, so components keep the order in which
    // they were added.
    component._owner = this;
    Component** last = &_components;
    while (*last) last = &(*last)->_next;
    *last = &component;
}

Component& Object::Add(const ComponentType& type) {
    if (_destroying) throw InvalidOperationException("Object " + Name() + " is being destroyed");
    Component* component = type.Make();
    // Linked before its first update, so that hooks can already reach the object and find the
    // component on it.
    Append(*component);
    component->UpdateActive();
    return *component;
}

void Object::Remove(Component& component) {
    if (component._ending) return;  // from one of its last hooks
    const Handle<Component> handle(component);
    // Set before any hook runs; a hook that removes the same component again returns at the top.
    component._ending = true;
    component.UpdateActive();
    if (handle) component.TellDestroyed();
    if (!handle) return;  // the object has gone meanwhile
    // Handles read none from here on, though the memory remains.
    component.Forget();
    // Walks the links rather than the components, so the first one needs no special case. Once
    // unlinked, the component is no longer deleted by ~Object.
    for (Component** link = &_components; *link; link = &(*link)->_next) {
        if (*link != &component) continue;
        *link = component._next;
        break;
    }
    World::Current()._state->DestroyedComponents.push_back(&component);
}

// ---- the end ----

void Object::Destroy() {
    // Objects without a parent, such as scene roots, are left alone, as is a second call from a
    // hook.
    if (_destroying || !_parent) return;
    const std::vector<Handle<Component>> components = ComponentsBelow(*this);
    // The whole subtree is marked before the first hook, so no hook can remove one of these
    // components, or move or switch one of these objects, halfway through.
    for (const Handle<Component>& component : components) component->_ending = true;
    const auto mark = [](const auto& self, Object& object) -> void {
        object._destroying = true;
        for (Object* child : object._children) self(self, *child);
    };
    mark(mark, *this);
    _active = false;
    UpdateFlags();
    // Runs even when the flags did not change, since the components are now marked as ending.
    UpdateComponents();
    for (const Handle<Component>& component : components) {
        if (component) component->TellDestroyed();
    }
    if (World::State::Listener) World::State::Listener->OrderChanged(*this);
    Object& parent = *_parent;
    // Only after the last hooks, which therefore still find the object in its place in the tree.
    Detach();
    ForgetAll();
    // The top object is enough: its destructor deletes the components and children below it.
    World::Current()._state->DestroyedObjects.push_back(this);
    parent.TellChildrenChanged();
}

// ~Entity calls Forget again later; the slot is 0 by then, so it is given back only once.
void Object::ForgetAll() {
    for (Component* component = _components; component; component = component->_next) component->Forget();
    for (Object* child : _children) child->ForgetAll();
    Forget();
}

void Object::DestroyChildren(const Object* exception) {
    // A copy, since each Destroy takes its object out of _children. Going from the end leaves
    // Detach few siblings to renumber.
    const std::vector<Object*> children = _children;
    for (size_t i = children.size(); i-- > 0;) {
        // A hook may have destroyed or moved a sibling; its memory lives until the end of the frame.
        if (children[i] != exception && children[i]->_parent == this) children[i]->Destroy();
    }
}

}  // namespace morvik::engine

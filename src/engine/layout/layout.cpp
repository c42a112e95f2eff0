/*
 * Collects the objects whose layout is out of date and rebuilds them together in the layout stage,
 * or one at once on request. A mark waits in the queue until Run() turns it into the topmost
 * controller it affects. Rebuild() then lists the components of that subtree, parents first, and
 * goes through the list backwards to gather inputs and forwards to set sizes, first for widths and
 * then for heights. Layout::Wishes() is how groups and fitters read what an object's components
 * answered.
 */
#include "engine/layout/layout.h"

#include <algorithm>
#include <utility>

#include "engine/scene/field_types.h"
#include "engine/scene/world_service.h"

namespace morvik::engine {

namespace {

// The marked rectangles, and the passes.
class LayoutQueue : public WorldService<LayoutQueue> {
public:
    static constexpr auto Stage = &World::Layout;

    void Mark(Object& object) {
        // Only a repeat of the last mark is dropped here; others fall together in Run(), where the
        // roots are made unique.
        if (_marked.empty() || _marked.back().Get() != &object) _marked.emplace_back(object);
    }

    bool IsRebuilding(const Object& object) const { return _rebuilding && object.IsPartOf(*_rebuilding); }

    void Run() {
        // Hooks may mark more; what two of them undo in turns has to wait for the next frame.
        for (int round = 0; round < 8 && !_marked.empty(); round++) {
            _roots.clear();
            for (const Handle<Object>& marked : _marked) {
                if (marked && marked->ActiveInTree()) AddRoot(*marked);
            }
            // Emptied before the rebuilds, so that what their hooks mark is kept for the next
            // round.
            _marked.clear();
            // unique() needs equal roots side by side, and IsBelowAnotherRoot() searches by this
            // same order.
            std::ranges::sort(_roots, {}, &Object::InstanceId);
            _roots.erase(std::ranges::unique(_roots).begin(), _roots.end());
            for (Object* root : _roots) {
                if (root->Exists() && !IsBelowAnotherRoot(*root)) Rebuild(*root);
            }
        }
    }

    void Rebuild(Object& root) {
        // The list serves as a stack: a rebuild begun inside another appends its parts behind and
        // cuts them off at the end, so the outer one finds its own range unchanged.
        const size_t first = _parts.size();
        Collect(root);
        const size_t end = _parts.size();
        const Object* outer = std::exchange(_rebuilding, &root);
        for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
            // A hook may begin another rebuild and move the list.
            for (size_t i = end; i-- > first;) {
                const Part part = _parts[i];
                if (part.Element && part.Owner->Exists()) {
                    RunGuarded([element = part.Element, axis] { element->CalculateInput(axis); });
                }
                // Within an object the self-sizing ones stand first in the list and so come last
                // here, when the inputs they depend on are known.
                if (part.Controller && part.Controller->SizesItself()) SetLayout(part, axis);
            }
            for (size_t i = first; i < end; i++) {
                if (_parts[i].Controller) SetLayout(_parts[i], axis);
            }
        }
        _rebuilding = outer;
        _parts.resize(first);
    }

private:
    struct Part {
        Component* Owner;
        LayoutElement* Element;
        LayoutController* Controller;
    };

    static void SetLayout(Part part, Axis axis) {
        if (part.Owner->Exists()) RunGuarded([&] { part.Controller->SetLayout(axis); });
    }

    static bool HasController(const Object& object) {
        for (Component* component = object.FirstComponent(); component; component = Object::NextComponent(*component)) {
            if (component->Enabled() && InterfaceOf<LayoutController>(component)) return true;
        }
        return false;
    }

    void AddRoot(Object& object) {
        // The climb ends at the first parent without a controller. For a text in a row in a column
        // it yields the column; with no controller on the object or its parent there is nothing to
        // rebuild.
        Object* root = HasController(object) ? &object : nullptr;
        for (Object* above = object.Parent(); above && HasController(*above); above = above->Parent()) root = above;
        if (root) _roots.push_back(root);
    }

    // Roots can still nest with a plain object between them. The rebuild of the upper one covers
    // the lower, which would otherwise be done twice.
    bool IsBelowAnotherRoot(const Object& root) const {
        for (const Object* above = root.Parent(); above; above = above->Parent()) {
            if (std::ranges::binary_search(_roots, above->InstanceId(), {}, &Object::InstanceId)) return true;
        }
        return false;
    }

    void Collect(const Object& object) {
        for (const bool sizesItself : {true, false}) {
            for (Component* component = object.FirstComponent(); component;
                 component = Object::NextComponent(*component)) {
                if (!component->Enabled()) continue;
                auto* element = InterfaceOf<LayoutElement>(component);
                auto* controller = InterfaceOf<LayoutController>(component);
                // A plain element has no controller and falls into the second round.
                if ((element || controller) && (controller && controller->SizesItself()) == sizesItself) {
                    _parts.push_back({component, element, controller});
                }
            }
        }
        for (const Object* child : object.Children()) {
            if (child->Active()) Collect(*child);
        }
    }

    std::vector<Handle<Object>> _marked;
    std::vector<Object*> _roots;
    std::vector<Part> _parts;
    const Object* _rebuilding = nullptr;
};

}  // namespace

void Layout::MarkForRebuild(Transform& transform) {
    LayoutQueue& queue = LayoutQueue::Current();
    if (!queue.IsRebuilding(transform.Owner())) queue.Mark(transform.Owner());
}

void Layout::Rebuild(Transform& transform) {
    const Vector2 size = transform.Size();
    LayoutQueue::Current().Rebuild(transform.Owner());
    // A new size makes the parent's placement stale, and this rebuild does not reach upwards.
    if (transform.Size() != size && transform.Owner().Parent()) {
        MarkForRebuild(transform.Owner().Parent()->Transform());
    }
}

LayoutSize Layout::Wishes(const Transform& transform, Axis axis) {
    struct Answer {
        float Value = 0;
        int32_t Priority = INT32_MIN;

        void Add(float value, int32_t priority) {
            // Each of the three sizes is settled by itself. If one component prefers 200 at
            // priority 0 and a FixedLayout sets only Preferred = 80 at priority 1, 80 wins, while
            // the minimum still comes from the first.
            if (value < 0 || priority < Priority) return;
            Value = priority > Priority ? value : std::max(Value, value);
            Priority = priority;
        }
    };
    Answer minimum, preferred, flexible;
    const Object& object = transform.Owner();
    for (Component* component = object.FirstComponent(); component; component = Object::NextComponent(*component)) {
        const auto* element = component->Enabled() ? InterfaceOf<LayoutElement>(component) : nullptr;
        if (!element) continue;
        const LayoutSize size = element->GetSize(axis);
        const int32_t priority = element->LayoutPriority();
        minimum.Add(size.Minimum, priority);
        preferred.Add(size.Preferred, priority);
        flexible.Add(size.Flexible, priority);
    }
    return {minimum.Value, std::max(minimum.Value, preferred.Value), flexible.Value};
}

// Other children are news for a rebuild that is under way, too: it is followed by another one.
void LayoutGroup::OnChildrenChanged() { LayoutQueue::Current().Mark(Owner()); }

// ---- single rectangles ----

COMPONENT_FIELDS(FixedLayout) = {
    FIELD(IgnoreLayout), FIELD(Minimum), FIELD(Preferred), FIELD(Flexible), FIELD(Priority),
};

void FixedLayout::MarkChanged() { Layout::MarkForRebuild(Transform()); }

LayoutSize FixedLayout::GetSize(Axis axis) const {
    if (axis == Axis::Horizontal) return {Minimum.x, Preferred.x, Flexible.x};
    return {Minimum.y, Preferred.y, Flexible.y};
}

COMPONENT_FIELDS(SizeFitter) = {FIELD(Horizontal), FIELD(Vertical)};

void SizeFitter::MarkChanged() { Layout::MarkForRebuild(Transform()); }

// Runs twice per axis in a rebuild, once among the inputs and once among the settings. It goes by
// the wishes and not by the present size, so a repeat with the same wishes changes nothing.
void SizeFitter::SetLayout(Axis axis) {
    const FitMode mode = axis == Axis::Horizontal ? Horizontal : Vertical;
    if (mode == FitMode::Unconstrained) return;
    const LayoutSize wishes = Layout::Wishes(Transform(), axis);
    Transform().SetSize(axis, mode == FitMode::Minimum ? wishes.Minimum : wishes.Preferred);
}

}  // namespace morvik::engine

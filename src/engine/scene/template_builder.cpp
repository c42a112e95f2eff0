/*
 * Turns parsed nodes into live objects with their placement, components and references. Build
 * copies the base template first, then Fill lays the node's own settings, components and children
 * over what the base brought, and goes down the tree by calling itself or Build. References are
 * queued while fields are read; Connect looks them up and must therefore run after Build, while
 * the built objects still exist. What does not fit is added to Problems, and building goes on, so
 * that one run finds as much as possible.
 */
#include "engine/scene/template_builder.h"

#include "core/json/json_handler.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"

namespace morvik::engine {

namespace {

// Takes the first that fits out of what a base template brought along; none when there is none left.
template <class T, class Fits>
T* Take(std::vector<T*>& inherited, const Fits& fits) {
    // Erasing keeps the order of the rest, so parts of equal names are matched one by one: with
    // two inherited "Yes", the first line gets the first, the second line the second, and a third
    // line none.
    const auto found = std::ranges::find_if(inherited, fits);
    if (found == inherited.end()) return nullptr;
    T* taken = *found;
    inherited.erase(found);
    return taken;
}

// In a direction that stretches from now on, the rectangle reaches from anchor to anchor.
void SetAnchors(Transform& place, Vector2 min, Vector2 max) {
    // The old anchors decide, so they are compared before the new ones are set. From centre (0.5
    // to 0.5) to stretch (0 to 1), a width of 100 becomes 0; where the place stretched already,
    // its size is kept.
    Vector2 beyond = place.SizeDelta();
    if (min.x != max.x && place.AnchorMin().x == place.AnchorMax().x) beyond.x = 0;
    if (min.y != max.y && place.AnchorMin().y == place.AnchorMax().y) beyond.y = 0;
    place.SetAnchors(min, max);
    place.SetSizeDelta(beyond);
}

}  // namespace

Object& TreeBuilder::Build(const TemplateNode& node, Object* parent) {
    auto* object = new Object;
    // The base comes first, so that the node's own name and settings replace the copied ones. When
    // the base cannot be loaded, the object stays without inherited children, and the node's
    // children are then built as new ones.
    if (!node.Base.empty()) CopyBase(*object, node);
    object->SetName(node.Name);
    if (parent) object->EnterTree(*parent);
    Fill(*object, node);
    return *object;
}

void TreeBuilder::Fill(Object& object, const TemplateNode& node) {
    ReadPlace(object, node.Settings);
    // This list is taken before anything is added, so that a component written here is not changed
    // by a later line of the same type. With one inherited Image and two Image lines, the first
    // changes it and the second adds another.
    std::vector<Component*> components;
    for (Component* part = object.FirstComponent(); part; part = Object::NextComponent(*part))
        components.push_back(part);
    for (const TemplateNode::Part& part : node.Components) {
        const ComponentType* type = ComponentType::Find(part.Type);
        if (!type) {
            Report(part.Line, "there is no component \"" + part.Type + "\"");
            continue;
        }
        // Types are compared exactly: a component of a derived type does not count as one of its
        // base type.
        Component* known = Take(components, [type](const Component* own) { return &own->ActualType() == type; });
        ReadComponent(known ? *known : object.Add(*type), part);
        // An inherited component may have got its references from the base, so a line that leaves
        // them out is complete.
        if (!known && AsksForEveryReference) ReportOmittedReferences(*type, part);
    }
    std::vector<Object*> children(object.Children().begin(), object.Children().end());
    // Must be noted before the loop, as Take empties the list. Without inherited children there is
    // nothing to change, and each child is new even without "+".
    const bool inheritsChildren = !children.empty();
    for (const TemplateNode& child : node.Children) {
        const bool isNew = child.Added || !child.Base.empty() || !inheritsChildren;
        const auto named = [&child](const Object* own) { return own->Name() == child.Name; };
        if (isNew) {
            Build(child, &object);
        } else if (Object* known = Take(children, named)) {
            Fill(*known, child);
        } else {
            Report(child.Line, "\"" + object.Name() + "\" brings no such part along: a new one is written \"+ " +
                                   child.Name + "\"");
        }
    }
}

void TreeBuilder::ReportOmittedReferences(const ComponentType& type, const TemplateNode::Part& part) {
    for (const FieldInfo& field : type.Fields()) {
        // Passes over fields whose type is no reference, those marked optional, and those with a
        // flag.
        if (!field.Type->Refer || field.Optional || field.Flag != FieldFlag::None) continue;
        const std::string key(JsonHandler::GetJsonFieldName(field.Name));
        if (std::ranges::find(part.Settings, key, &TemplateValue::Setting::Key) != part.Settings.end()) continue;
        Report(part.Line, part.Type + " needs its reference \"" + key + "\"; " + key + "=\"\" says that there is none");
    }
}

void TreeBuilder::CopyBase(Object& object, const TemplateNode& node) {
    const auto base = Assets::Load<Template>(node.Base);
    if (!base) return Report(node.Line, "there is no sound template \"" + node.Base + "\"");
    // The base's root is copied onto the object itself, so no extra level appears between the
    // object and the base's children.
    Template::CopyTree(object, base->Root());
}

void TreeBuilder::ReadAnchors(Transform& place, const TemplateValue& value) {
    if (value.Count() == 4) {
        float shares[4];
        // The shares are left, bottom, right, top: "0,0,1,0.5" spans the whole width and the lower
        // half.
        if (ReadFloats(value, shares, 4)) SetAnchors(place, {shares[0], shares[1]}, {shares[2], shares[3]});
        return;
    }
    using Shares = std::pair<float, float>;
    static const std::map<std::string_view, Shares> horizontal{
        {"left", {0, 0}}, {"center", {0.5f, 0.5f}}, {"right", {1, 1}}, {"stretch", {0, 1}}};
    static const std::map<std::string_view, Shares> vertical{
        {"bottom", {0, 0}}, {"middle", {0.5f, 0.5f}}, {"top", {1, 1}}, {"stretch", {0, 1}}};
    // A direction that is not named stays centred: "top" alone gives x 0.5 and y 1.
    Shares x{0.5f, 0.5f}, y{0.5f, 0.5f};
    const auto read = [](const auto& words, const TemplateValue& word, Shares& shares) {
        const auto known = words.find(word.Text);
        if (known != words.end()) shares = known->second;
        return known != words.end();
    };
    if (value.Count() == 1) {  // a single word may stand for either direction, "stretch" for both
        // Both tables are asked in any case, since "stretch" stands in both and has to set both
        // directions.
        const bool isHorizontal = read(horizontal, value, x), isVertical = read(vertical, value, y);
        if (!isHorizontal && !isVertical) Report(value, "\"" + value.Text + "\" is no anchor");
    } else if (value.Count() != 2 || !read(horizontal, value.Item(0), x) || !read(vertical, value.Item(1), y)) {
        Report(value, "anchors are left, center, right or stretch, then top, middle, bottom or stretch");
    }
    SetAnchors(place, {x.first, y.first}, {x.second, y.second});
}

void TreeBuilder::ReadPlace(Object& object, const std::vector<TemplateValue::Setting>& settings) {
    Transform& place = object.Transform();
    float numbers[4];
    // The others count from these two, wherever they stand.
    for (const auto& [key, value] : settings) {
        if (key == "anchors") ReadAnchors(place, value);
        if (key == "pivot" && ReadFloats(value, numbers, 2)) place.SetPivot({numbers[0], numbers[1]});
    }
    for (const auto& [key, value] : settings) {
        const size_t count = value.Count();
        if (key == "anchors" || key == "pivot") continue;
        if (key == "position") {
            // Any count but 3 is checked against 2, so that a wrong one is reported as two numbers
            // expected.
            if (!ReadFloats(value, numbers, count == 3 ? 3 : 2)) continue;
            // Depth goes first: this call also sets x and y to 0, and the anchored position then
            // gives them their values. The other way round they would be lost.
            if (count == 3) place.SetLocalPosition({0, 0, numbers[2]});
            place.SetAnchoredPosition({numbers[0], numbers[1]});
        } else if (key == "size") {
            if (ReadFloats(value, numbers, 2)) place.SetSizeDelta({numbers[0], numbers[1]});
        } else if (key == "margins") {
            // Margins count inwards, offsets to the right and upwards. "10,20,30,40" gives the
            // minimum (10, 40) and the maximum (-30, -20).
            if (!ReadFloats(value, numbers, 4)) continue;
            place.SetOffsetMin({numbers[0], numbers[3]});
            place.SetOffsetMax({-numbers[2], -numbers[1]});
        } else if (key == "scale") {
            // With four or more items, three are asked for, which ReadFloats reports; the array is
            // not overrun.
            if (!ReadFloats(value, numbers, std::min<size_t>(count, 3))) continue;
            if (count == 1) place.SetLocalScale(numbers[0]);
            if (count == 2) place.SetLocalScale({numbers[0], numbers[1], 1});
            if (count == 3) place.SetLocalScale({numbers[0], numbers[1], numbers[2]});
        } else if (key == "rotation") {
            // One number is a turn about z, three are the angles about x, y and z.
            if (!ReadFloats(value, numbers, count == 1 ? 1 : 3)) continue;
            place.SetLocalRotation(count == 1 ? Vector3{0, 0, numbers[0]}
                                              : Vector3{numbers[0], numbers[1], numbers[2]});
        } else if (key == "active") {
            object.SetActive(ReadValue(value, *this, object.Active()));
        } else if (key == "tag") {
            object.SetTag(value.Text);
        } else if (key == "layer") {
            object.SetLayer(ReadValue(value, *this, object.Layer()));
        } else {
            Report(value, "an object has no setting \"" + key + "\"");
        }
    }
}

void TreeBuilder::ReadComponent(Component& component, const TemplateNode::Part& part) {
    // Refer stores this as the component that a path starts from, and field types call Refer from
    // within Read. It has to be set before the first field is read.
    _component = &component;
    for (const auto& [key, value] : part.Settings) {
        // Comes before the lookup of fields, so a field with this key could not be reached.
        if (key == "enabled") {
            component.SetEnabled(ReadValue(value, *this, component.Enabled()));
        } else if (const FieldInfo* field = component.ActualType().FindField(key)) {
            field->Type->Read(reinterpret_cast<char*>(&component) + field->Offset, value, *this);
        } else {
            Report(value, part.Type + " has no field \"" + key + "\"");
        }
    }
}

// Above the objects at the top of a scene's file lies the scene itself.
Object* TreeBuilder::FollowPath(Object& top, Object& from, std::string_view path) {
    Object* object = &from;
    if (path.starts_with('/')) {
        object = &top;
        path.remove_prefix(1);
    }
    // Goes up one object for each "..". Above `top` there is nothing, which ends the search with
    // null; an object without a parent leads to `top`.
    while (object && (path == ".." || path.starts_with("../"))) {
        object = object == &top ? nullptr : object->Parent() ? object->Parent() : &top;
        // Removes "../", or the two characters of a ".." that ends the path. "../../Title" thus
        // goes up twice and leaves "Title" to be found.
        path.remove_prefix(std::min<size_t>(3, path.size()));
    }
    // With nothing left, the object reached is itself the target: "/" is `top`, ".." the parent.
    return !object || path.empty() || path == "." ? object : object->Find(path);
}

void TreeBuilder::Connect(Object& top) {
    // The list is emptied as it is taken, so a later Connect handles just the references queued
    // since.
    for (const Reference& reference : std::exchange(_references, {})) {
        const std::string& path = reference.Path.Text;
        Object* object = path.empty() ? nullptr : FollowPath(top, reference.From->Owner(), path);
        Entity* target = object ? reference.Type->FindOn(*object) : nullptr;
        // An empty path writes null, which also clears a reference that the base had set. A path
        // that leads nowhere leaves the field as it was.
        if (target || path.empty()) {
            reference.Type->Refer(reference.Field, target);
        } else {
            Report(reference.Path, object ? "\"" + path + "\" has no " + reference.Type->Name()
                                          : "there is no object \"" + path + "\"");
        }
    }
}

}  // namespace morvik::engine

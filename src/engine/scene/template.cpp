#include "engine/scene/template.h"

#include <charconv>
#include <sstream>

#include "core/json/json_handler.h"
#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template_reader.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

// ---- reading values ----

bool TemplateReader::ReadFloats(const TemplateValue& value, float* floats, size_t count) {
    if (value.Count() != count) {
        Report(value, std::to_string(count) + " numbers are expected, not " + std::to_string(value.Count()));
        return false;
    }
    for (size_t i = 0; i < count; i++) {
        const std::string& text = value.Item(i).Text;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), floats[i]);
        if (error != std::errc() || end != text.data() + text.size()) {
            Report(value, "\"" + text + "\" is no number");
            return false;
        }
    }
    return true;
}

bool TemplateReader::ReadColor(const TemplateValue& value, Color& color) {
    const std::string& text = value.Text;
    if (!text.starts_with('#')) {
        Color read;
        if (!ReadFloats(value, &read.r, value.Count() == 3 ? 3 : 4)) return false;
        color = read;
        return true;
    }
    uint32_t bits = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 7 && text.size() != 9)) {
        Report(value, "\"" + text + "\" is no colour: #RRGGBB or #RRGGBBAA");
        return false;
    }
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    const auto byte = [bits](int shift) { return static_cast<uint8_t>(bits >> shift); };
    color = Color32(byte(24), byte(16), byte(8), byte(0));
    return true;
}

void FieldTypeOf<Curve>::Read(void* field, const TemplateValue& value, TemplateReader& reader) {
    std::vector<Curve::Key> keys;
    for (size_t i = 0; i < value.Count(); i++) {
        float parts[3] = {0, 0, 0};
        std::string_view text = value.Item(i).Text;
        size_t count = 0;
        for (; count < 3 && !text.empty(); count++) {
            const std::string_view part = text.substr(0, text.find(':'));
            const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), parts[count]);
            if (error != std::errc() || end != part.data() + part.size()) break;
            text.remove_prefix(std::min(part.size() + 1, text.size()));
        }
        if (count < 2 || !text.empty()) {
            return reader.Report(value, "\"" + value.Item(i).Text + "\" is no key of a curve: time:value or time:value:slope");
        }
        keys.push_back({parts[0], parts[1], parts[2], parts[2]});
    }
    *static_cast<Curve*>(field) = Curve(std::move(keys));
}

void ReadStruct(std::initializer_list<FieldInfo> fields, void* object, const TemplateValue& value, TemplateReader& reader) {
    if (value.Kind != TemplateValue::Form::Settings) return reader.Report(value, "{key=value} expected");
    for (const TemplateValue::Setting& setting : value.Settings) {
        const auto field = std::find_if(fields.begin(), fields.end(), [&](const FieldInfo& info) {
            return JsonHandler::GetJsonFieldName(info.Name) == setting.Key;
        });
        if (field == fields.end()) {
            reader.Report(setting.Value, "there is no field \"" + setting.Key + "\"");
        } else {
            field->Type->Read(static_cast<char*>(object) + field->Offset, setting.Value, reader);
        }
    }
}

// ---- building ----

namespace {

class TreeBuilder : public TemplateReader {
public:
    TreeBuilder(const std::string& file, std::vector<Template::Problem>& problems) : _file(file), _problems(problems) {}

    void Report(const TemplateValue& value, const std::string& message) override { Report(value.Line, message); }
    void Refer(void* field, const FieldType& type, const TemplateValue& path) override {
        _references.push_back({field, &type, path, _component});
    }
    void Report(int line, const std::string& message) { _problems.push_back({_file, line, message}); }

    void ReadPlace(Object& object, const std::vector<TemplateValue::Setting>& settings);
    void ReadComponent(Object& object, const TemplateNode::Part& part);
    void Connect(Object& root);

private:
    struct Reference {
        void* Field;
        const FieldType* Type;
        TemplateValue Path;
        Component* From;
    };

    void ReadAnchors(Transform& place, const TemplateValue& value);
    static Object* FollowPath(Object& root, Object& from, std::string_view path);

    const std::string& _file;
    std::vector<Template::Problem>& _problems;
    std::vector<Reference> _references;
    Component* _component = nullptr;
};

void TreeBuilder::ReadAnchors(Transform& place, const TemplateValue& value) {
    if (value.Count() == 4) {
        float shares[4];
        if (ReadFloats(value, shares, 4)) place.SetAnchors({shares[0], shares[1]}, {shares[2], shares[3]});
        return;
    }
    Vector2 min{0.5f, 0.5f}, max{0.5f, 0.5f};
    const auto set = [](float& low, float& high, float from, float to) { low = from, high = to; };
    for (size_t i = 0; i < value.Count(); i++) {
        const std::string& word = value.Item(i).Text;
        if (word == "left") set(min.x, max.x, 0, 0);
        else if (word == "right") set(min.x, max.x, 1, 1);
        else if (word == "top") set(min.y, max.y, 1, 1);
        else if (word == "bottom") set(min.y, max.y, 0, 0);
        else if (word == "stretch") {
            // The first word is the horizontal one; alone it means both.
            if (i == 0) set(min.x, max.x, 0, 1);
            if (i == 1 || value.Count() == 1) set(min.y, max.y, 0, 1);
        } else if (word != "center" && word != "middle") Report(value, "\"" + word + "\" is no anchor");
    }
    place.SetAnchors(min, max);
}

void TreeBuilder::ReadPlace(Object& object, const std::vector<TemplateValue::Setting>& settings) {
    Transform& place = object.Transform();
    for (const auto& [key, value] : settings) {
        Vector2 pair;
        float four[4];
        if (key == "anchors") {
            ReadAnchors(place, value);
        } else if (key == "pivot") {
            if (ReadFloats(value, &pair.x, 2)) place.SetPivot(pair);
        } else if (key == "position") {
            Vector3 position;
            if (value.Count() == 3) {
                if (ReadFloats(value, &position.x, 3)) place.SetLocalPosition(position);
            } else if (ReadFloats(value, &pair.x, 2)) {
                place.SetAnchoredPosition(pair);
            }
        } else if (key == "size") {
            if (ReadFloats(value, &pair.x, 2)) place.SetSizeDelta(pair);
        } else if (key == "margins") {
            if (ReadFloats(value, four, 4)) {
                place.SetOffsetMin({four[0], four[3]});
                place.SetOffsetMax({-four[2], -four[1]});
            }
        } else if (key == "scale") {
            Vector3 scale;
            if (value.Count() == 3) {
                if (ReadFloats(value, &scale.x, 3)) place.SetLocalScale(scale);
            } else if (value.Count() == 2) {
                if (ReadFloats(value, &pair.x, 2)) place.SetLocalScale({pair.x, pair.y, 1});
            } else if (ReadFloats(value, &pair.x, 1)) {
                place.SetLocalScale(pair.x);
            }
        } else if (key == "rotation") {
            Vector3 degrees;
            if (value.Count() == 3) {
                if (ReadFloats(value, &degrees.x, 3)) place.SetLocalRotation(degrees);
            } else if (ReadFloats(value, &pair.x, 1)) {
                place.SetLocalRotation(pair.x);
            }
        } else if (key == "active") {
            bool active = true;
            FieldTypeOf<bool>::Read(&active, value, *this);
            object.SetActive(active);
        } else if (key == "tag") {
            object.SetTag(value.Text);
        } else if (key == "layer") {
            int32_t layer = 0;
            FieldTypeOf<int32_t>::Read(&layer, value, *this);
            object.SetLayer(layer);
        } else {
            Report(value, "an object has no setting \"" + key + "\"");
        }
    }
}

void TreeBuilder::ReadComponent(Object& object, const TemplateNode::Part& part) {
    const ComponentType* type = ComponentType::Find(part.Type);
    if (!type) return Report(part.Line, "there is no component \"" + part.Type + "\"");
    _component = nullptr;
    for (Component* component = object.FirstComponent(); component; component = Object::NextComponent(*component)) {
        if (&component->ActualType() == type) _component = component;  // of the template it is built on
    }
    if (!_component) _component = &object.Add(*type);
    for (const auto& [key, value] : part.Settings) {
        if (key == "enabled") {
            bool enabled = true;
            FieldTypeOf<bool>::Read(&enabled, value, *this);
            _component->SetEnabled(enabled);
        } else if (const FieldInfo* field = type->FindField(key)) {
            field->Type->Read(reinterpret_cast<char*>(_component) + field->Offset, value, *this);
        } else {
            Report(value, part.Type + " has no field \"" + key + "\"");
        }
    }
}

Object* TreeBuilder::FollowPath(Object& root, Object& from, std::string_view path) {
    Object* object = &from;
    if (path.starts_with('/')) {
        object = &root;
        path.remove_prefix(1);
    }
    while (object && (path == ".." || path.starts_with("../"))) {
        object = object->Parent();
        path.remove_prefix(std::min<size_t>(3, path.size()));
    }
    return !object || path.empty() || path == "." ? object : object->Find(path);
}

void TreeBuilder::Connect(Object& root) {
    for (const Reference& reference : _references) {
        const std::string& path = reference.Path.Text;
        if (path.empty()) continue;
        Object* object = FollowPath(root, reference.From->Owner(), path);
        Entity* target = object ? reference.Type->FindOn(*object) : nullptr;
        if (target) {
            reference.Type->Refer(reference.Field, target);
        } else {
            Report(reference.Path, object ? "\"" + path + "\" has no " + reference.Type->Name()
                                          : "there is no object \"" + path + "\"");
        }
    }
    _references.clear();
}

}  // namespace

// Objects of templates lie outside every scene, so that nothing in them is ever activated.
Object* Template::BuildRoot(const TemplateNode& root, const std::string& file, std::vector<Problem>& problems) {
    TreeBuilder builder(file, problems);
    const auto build = [&](const auto& self, const TemplateNode& node, Object* parent) -> Object* {
        Object* object = parent && node.Base.empty() ? parent->Find(node.Name) : nullptr;  // a part of its base
        if (!object) {
            object = new Object;
            if (!node.Base.empty()) CopyBase(*object, node, builder);
            object->SetName(node.Name);
            if (parent) object->Attach(*parent);
        }
        builder.ReadPlace(*object, node.Settings);
        for (const TemplateNode::Part& part : node.Components) builder.ReadComponent(*object, part);
        for (const TemplateNode& child : node.Children) self(self, child, object);
        return object;
    };
    Object* built = build(build, root, nullptr);
    builder.Connect(*built);
    return built;
}

void Template::CopyBase(Object& object, const TemplateNode& node, TemplateReader& reader) {
    static std::vector<std::string> open;  // a template that is built on itself would never end
    const TemplateValue where{.Line = node.Line};
    if (std::find(open.begin(), open.end(), node.Base) != open.end()) {
        return reader.Report(where, "template \"" + node.Base + "\" is built on itself");
    }
    open.push_back(node.Base);
    const auto base = Assets::Load<Template>(node.Base);
    open.pop_back();
    if (!base) return reader.Report(where, "there is no template \"" + node.Base + "\"");
    CopyTree(object, *base->_root);
}

std::vector<Template::Problem> Template::Check(std::string_view text, const std::string& file) {
    std::vector<Problem> problems;
    for (const TemplateNode& node : ParseTemplate(text, file, problems)) delete BuildRoot(node, file, problems);
    return problems;
}

std::shared_ptr<Template> Template::FromText(std::string_view text, const std::string& file) {
    std::vector<Problem> problems;
    const std::vector<TemplateNode> nodes = ParseTemplate(text, file, problems);
    if (nodes.size() != 1) {
        problems.push_back({file, nodes.size() > 1 ? nodes[1].Line : 1, "a template has one object at its top"});
    }
    std::shared_ptr<Template> built;
    if (!nodes.empty()) built.reset(new Template(BuildRoot(nodes[0], file, problems)));
    if (problems.empty()) return built;
    std::string message;
    for (const Problem& problem : problems) message += (message.empty() ? "" : "\n") + problem.ToString();
    throw FormatException(message);
}

Template::~Template() {
    delete _root;
}

// ---- copying ----

namespace {

class NoCopies : public CopyMap {
public:
    Entity* CopyOf(Entity* original) const override { return original; }
};

}  // namespace

// While a tree is copied, every original knows its copy.
class Template::CopiesOfTree : public CopyMap {
public:
    Entity* CopyOf(Entity* original) const override { return original->_copy ? original->_copy : original; }

    void CopyObjects(Object& to, const Object& from) {
        from._copy = &to;
        to._name = from._name;
        to._tag = from._tag;
        to._layer = from._layer;
        to._active = from._active;
        to._transform = from._transform;
        to._transform._owner = &to;
        to._transform._matrixValid = false;

        Component** link = &to._components;
        for (const Component* original = from._components; original; original = original->_next) {
            Component* component = original->ActualType().Make();
            component->_owner = &to;
            component->_enabled = original->_enabled;
            original->_copy = component;
            *link = component;
            link = &component->_next;
        }
        to._children.reserve(from._children.size());
        for (const Object* original : from._children) {
            auto* child = new Object;
            child->_parent = &to;
            child->_siblingIndex = original->_siblingIndex;
            to._children.push_back(child);
            CopyObjects(*child, *original);
        }
    }
    void CopyFields(const Object& from) const {
        for (const Component* original = from._components; original; original = original->_next) {
            Template::CopyFields(*static_cast<Component*>(original->_copy), *original, *this);
        }
        for (const Object* child : from._children) CopyFields(*child);
    }
    void Forget(const Object& from) const {
        from._copy = nullptr;
        for (const Component* original = from._components; original; original = original->_next) original->_copy = nullptr;
        for (const Object* child : from._children) Forget(*child);
    }
};

void Template::CopyTree(Object& to, const Object& from) {
    CopiesOfTree copies;
    copies.CopyObjects(to, from);
    copies.CopyFields(from);
    copies.Forget(from);
}

void Template::CopyFields(Component& to, const Component& from, const CopyMap& copies) {
    for (const FieldInfo& field : from.ActualType().Fields()) {
        if (field.Flag != FieldFlag::None) continue;  // injected for each component anew
        field.Type->Copy(reinterpret_cast<char*>(&to) + field.Offset, reinterpret_cast<const char*>(&from) + field.Offset,
                         copies);
    }
}

void Template::CopyFields(Component& to, const Component& from) {
    if (&to.ActualType() != &from.ActualType()) {
        throw ArgumentException(to.ActualType().Name() + " cannot take the fields of " + from.ActualType().Name());
    }
    CopyFields(to, from, NoCopies());
}

Object& Template::Copy(const Object& original, Object* parent) {
    auto* copy = new Object;
    CopyTree(*copy, original);
    World::State& state = *World::Current()._state;
    copy->Attach(parent ? *parent : state.SceneRoot(state.ActiveScene));
    copy->UpdateActive();
    return *copy;
}

// ---- making known ----

void RegisterSceneTypes() {
    Assets::Register<SceneText>({"scene", {".tree"}, [](const std::string&, std::string text) {
                                     auto asset = std::make_shared<SceneText>();
                                     asset->Text = std::move(text);
                                     return std::shared_ptr<Asset>(asset);
                                 }});
    Assets::Register<Template>({"template", {".tree"}, [](const std::string& path, std::string text) {
                                    return std::shared_ptr<Asset>(Template::FromText(text, path + ".tree"));
                                }});
}

}  // namespace morvik::engine

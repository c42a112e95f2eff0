/*
 * Turns template text into object trees and copies such trees. Build parses, builds and connects
 * while gathering problems; Check returns these and discards the tree, whereas FromText passes
 * them to ThrowProblems. Copying takes three passes: the first makes all objects and components
 * and notes each copy in its original, the second copies the fields with the help of these notes,
 * the third clears them. Since the notes lie in the originals, one copying of a tree must end
 * before the next begins.
 */
#include "engine/scene/template.h"

#include "engine/assets/assets.h"
#include "engine/engine.h"
#include "engine/scene/template_builder.h"
#include "engine/scene/world_state.h"

namespace morvik::engine {

// The caller owns the result, which is null when the text holds no object and is not checked as a
// scene.
Object* Template::Build(std::string_view text, const std::string& file, bool checking, std::vector<Problem>& problems) {
    TreeBuilder builder(file);
    builder.AsksForEveryReference = checking;
    const bool scene = checking && file.starts_with("scenes/");
    const std::vector<TemplateNode> nodes = ParseTemplate(text, file, builder.Problems);
    Object* top = scene ? World::State::MakeSceneRoot() : nullptr;
    if (!scene && nodes.size() != 1) {
        builder.Problems.push_back({file, nodes.empty() ? 1 : nodes[1].Line, "a template has one object at its top"});
    }
    for (const TemplateNode& node : nodes) {
        Object& built = builder.Build(node, top);
        // In a template the first object becomes the parent of any surplus ones, so these are
        // checked as well and belong to the same tree.
        if (!top) top = &built;
    }
    if (top) builder.Connect(*top);
    // Taken after Connect, so that problems with references are included.
    problems = std::move(builder.Problems);
    return top;
}

std::vector<Template::Problem> Template::Check(std::string_view text, const std::string& file) {
    std::vector<Problem> problems;
    delete Build(text, file, true, problems);
    return problems;
}

std::shared_ptr<Template> Template::FromText(std::string_view text, const std::string& file) {
    std::vector<Problem> problems;
    // The template owns the tree before problems can throw, so the tree is freed in that case too.
    const std::shared_ptr<Template> built(new Template(Build(text, file, false, problems)));
    ThrowProblems(problems);
    return built;
}

Template::~Template() { delete _root; }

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
    // A reference to an object inside the tree leads to its copy; one that points outside keeps
    // its target.
    Entity* CopyOf(Entity* original) const override { return original->_copy ? original->_copy : original; }

    void CopyObjects(Object& to, const Object& from) {
        from._copy = &to;
        to._name = from._name;
        to._tag = from._tag;
        to._layer = from._layer;
        to._active = from._active;
        to._transform = from._transform;
        // The assignment also took over the original's owner and cached matrix, and neither fits
        // the copy.
        to._transform._owner = &to;
        to._transform._matrixValid = false;

        // Points to the pointer to be filled next, which keeps the components in their order
        // without a search for the end.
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
    // Needs CopyObjects to have finished the whole tree, since a field may refer to an object that
    // comes later.
    void CopyFields(const Object& from) const {
        for (const Component* original = from._components; original; original = original->_next) {
            Template::CopyFields(*static_cast<Component*>(original->_copy), *original, *this);
        }
        for (const Object* child : from._children) CopyFields(*child);
    }
    // A note left behind would send the references of a later copy into this one.
    void Forget(const Object& from) const {
        from._copy = nullptr;
        for (const Component* original = from._components; original; original = original->_next)
            original->_copy = nullptr;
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
        field.Type->Copy(reinterpret_cast<char*>(&to) + field.Offset,
                         reinterpret_cast<const char*>(&from) + field.Offset, copies);
    }
}

void Template::CopyFields(Component& to, const Component& from) {
    // The types must be the same, not just related, because the offsets of one are applied to
    // both.
    if (&to.ActualType() != &from.ActualType()) {
        throw ArgumentException(to.ActualType().Name() + " cannot take the fields of " + from.ActualType().Name());
    }
    CopyFields(to, from, NoCopies());
    if (to.IsActive()) RunGuarded([&to] { to.OnFieldsChanged(); });
}

Object& Template::Copy(const Object& original, Object* parent) {
    auto* copy = new Object;
    CopyTree(*copy, original);
    World::State& state = *World::Current()._state;
    // Comes last, so that the object enters the tree with its fields and references complete.
    copy->EnterTree(parent ? *parent : state.SceneRoot(state.ActiveScene));
    return *copy;
}

// ---- making known ----

void RegisterSceneTypes() {
    // Both types read ".tree" files. A scene stays plain text, because its loading spreads the
    // building over frames; a template is built right here.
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

/*
 * Loads templates by name and puts copies of them into widgets. A reference holds just the name
 * and asks the assets at each use. EnsureTemplate() recognizes an earlier copy by the name that
 * InstantiateTemplate() gives it.
 */
#include "ui/toolkit/layout/ui_template_tools.h"

#include "engine/assets/assets.h"

namespace morvik {

std::shared_ptr<engine::Template> UiTemplateReference::Template() const {
    return engine::Assets::Load<engine::Template>("templates/" + _resourceName);
}

const engine::Template& UiTemplateReference::operator*() const {
    const auto loaded = Template();  // the assets keep it
    if (!loaded) throw InvalidOperationException("There is no template " + _resourceName);
    return *loaded;
}

engine::Object& UiTemplateTools::InstantiateTemplate(engine::Object& parent, const engine::Template& original) {
    engine::Object& copy = original.Instantiate(&parent);
    copy.SetAsFirstSibling();
    // Without this name EnsureTemplate() would not find the copy and would add another.
    copy.SetName(TemplateContentsName);
    return copy;
}

engine::Object& UiTemplateTools::EnsureTemplate(engine::Object& parent, const UiTemplateReference& reference) {
    engine::Object* contents = parent.Find(TemplateContentsName);
    // The reference is resolved only in the second case, so a missing template throws only when a
    // copy has to be made.
    return contents ? *contents : InstantiateTemplate(parent, reference);
}

}  // namespace morvik

#pragma once

#include <memory>
#include <string>

#include "engine/scene/template.h"

namespace morvik {

// A template of "assets/templates/" by name, read when it is first used.
class UiTemplateReference {
public:
    explicit UiTemplateReference(std::string resourceName) : _resourceName(std::move(resourceName)) {}

    std::shared_ptr<engine::Template> Template() const;  // none when there is no such file
    const engine::Template& operator*() const;           // fails then
    const engine::Template* operator->() const { return &**this; }

private:
    std::string _resourceName;
};

// Widgets build their insides from a template when they first need them.
class UiTemplateTools {
public:
    static constexpr const char* TemplateContentsName = "TemplateContents";

    // A copy as the parent's first child, under that name.
    static engine::Object& InstantiateTemplate(engine::Object& parent, const engine::Template& original);
    static engine::Object& InstantiateTemplate(engine::Object& parent, const UiTemplateReference& reference) {
        return InstantiateTemplate(parent, *reference);
    }
    // The same unless the parent has that child, as the copy of a live widget has.
    static engine::Object& EnsureTemplate(engine::Object& parent, const UiTemplateReference& reference);
};

// In a widget's field list: its text key, which templates write as "key".
#define KEY_FIELD(Name) ::morvik::engine::MakeField<std::string>("Key", offsetof(FieldSelf, Name))

}  // namespace morvik

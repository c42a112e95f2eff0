#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/template_reader.h"

namespace morvik::engine {

// Makes objects from what a file says. They lie outside the world, so that nothing in them is ever activated.
class TreeBuilder : public TemplateReader {
public:
    explicit TreeBuilder(std::string file) : _file(std::move(file)) {}

    std::vector<Template::Problem> Problems;
    bool AsksForEveryReference = false;

    // With all below it; without a parent the caller owns it.
    Object& Build(const TemplateNode& node, Object* parent);
    // Looks the references up, when all stands below `top`: the root of a template, or the scene.
    void Connect(Object& top);

private:
    struct Reference {
        void* Field;
        const FieldType* Type;
        TemplateValue Path;
        Component* From;
    };

    void Report(const TemplateValue& value, const std::string& message) override { Report(value.Line, message); }
    void Report(int line, const std::string& message) { Problems.push_back({_file, line, message}); }
    void Refer(void* field, const FieldType& type, const TemplateValue& path) override {
        _references.push_back({field, &type, path, _component});
    }

    void Fill(Object& object, const TemplateNode& node);
    void ReportOmittedReferences(const ComponentType& type, const TemplateNode::Part& part);
    void CopyBase(Object& object, const TemplateNode& node);
    void ReadPlace(Object& object, const std::vector<TemplateValue::Setting>& settings);
    void ReadAnchors(Transform& place, const TemplateValue& value);
    void ReadComponent(Component& component, const TemplateNode::Part& part);
    static Object* FollowPath(Object& top, Object& from, std::string_view path);

    std::string _file;
    std::vector<Reference> _references;
    Component* _component = nullptr;  // whose fields are read
};

}  // namespace morvik::engine

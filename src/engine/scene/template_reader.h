#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/template.h"

namespace morvik::engine {

// A written value: a word, a list "a,b" or "[a, b]", or settings "{key=value other=value}".
struct TemplateValue {
    struct Setting;

    std::string Text;                  // of a word; quotes and escapes are resolved
    std::vector<TemplateValue> Items;  // of a list
    std::vector<Setting> Settings;
    enum class Form : uint8_t { Word, List, Settings } Kind = Form::Word;
    int Line = 0;

    // A single word is a list of one.
    size_t Count() const { return Kind == Form::List ? Items.size() : 1; }
    const TemplateValue& Item(size_t index) const { return Kind == Form::List ? Items[index] : *this; }
};

struct TemplateValue::Setting {
    std::string Key;
    TemplateValue Value;
};

// What the types of fields ask and tell while a template is built.
class TemplateReader {
public:
    virtual ~TemplateReader() = default;

    // Something is wrong with a value: "12x is no number".
    virtual void Report(const TemplateValue& value, const std::string& message) = 0;

    // A reference is looked up when the whole tree stands. The field must stay where it is until then.
    virtual void Refer(void* field, const FieldType& type, const TemplateValue& path) = 0;

    // Numbers, for vectors and colours: true when all of them are there. `count` words or list items.
    bool ReadFloats(const TemplateValue& value, float* floats, size_t count);
    bool ReadColor(const TemplateValue& value, Color& color);  // "#RRGGBB", "#RRGGBBAA", "$name" or 3 or 4 numbers
};

// For files without objects to refer to. Gathers what is wrong, to throw it all at once.
class FileReader : public TemplateReader {
public:
    explicit FileReader(std::string file) : _file(std::move(file)) {}

    void Report(const TemplateValue& value, const std::string& message) override { Report(value.Line, message); }
    void Report(int line, const std::string& message) { Problems.push_back({_file, line, message}); }
    void Refer(void*, const FieldType&, const TemplateValue& path) override { Report(path, "no references here"); }

    std::vector<Template::Problem> Problems;

private:
    std::string _file;
};

// One object of a file with all that stands below it.
struct TemplateNode {
    struct Part {
        std::string Type;
        std::vector<TemplateValue::Setting> Settings;
        int Line;
    };
    std::string Name;
    std::string Base;    // the template that it is built on
    bool Added = false;  // written with "+": new among the parts that a base brought along
    std::vector<TemplateValue::Setting> Settings;
    std::vector<Part> Components;
    std::vector<TemplateNode> Children;
    int Line = 0;
};

// The text of a scene: like a template, but with any number of objects at the top.
class SceneText : public TextAsset {};

// All objects at the top of the text.
std::vector<TemplateNode> ParseTemplate(std::string_view text, const std::string& file,
                                        std::vector<Template::Problem>& problems);

// One error with all of them, unless there is none.
void ThrowProblems(const std::vector<Template::Problem>& problems);

}  // namespace morvik::engine

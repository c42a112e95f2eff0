/*
 * Turns the text of a data file into an object of the class that the text names. Problems are
 * gathered in the reader and thrown together after each of the two steps, parsing and filling in
 * fields.
 */
#include "engine/assets/data_file.h"

#include <filesystem>
#include <map>

#include "engine/scene/field_types.h"

namespace morvik::engine {

namespace {

// Created on first use, so classes can register during static initialisation in any order.
auto& DataClasses() {
    static std::map<std::string, std::shared_ptr<DataFile> (*)(), std::less<>> classes;
    return classes;
}

}  // namespace

void DataFile::Register(const char* className, Maker make) { DataClasses().emplace(className, make); }

std::shared_ptr<DataFile> DataFile::FromText(std::string_view text, const std::string& file) {
    FileReader reader(file);
    std::vector<TemplateNode> nodes = ParseTemplate(text, file, reader.Problems);
    if (nodes.size() != 1 || !nodes[0].Children.empty() || !nodes[0].Components.empty() || !nodes[0].Base.empty()) {
        reader.Report(1, "a data file names its class, and has nothing but key=value below it");
    } else if (!DataClasses().contains(nodes[0].Name)) {
        reader.Report(nodes[0].Line, "there is no class of data \"" + nodes[0].Name + "\"");
    }
    // Must come before the lines below, which rely on exactly one node and a known class.
    ThrowProblems(reader.Problems);

    const std::shared_ptr<DataFile> data = DataClasses().at(nodes[0].Name)();
    const TemplateValue fields{.Settings = std::move(nodes[0].Settings), .Kind = TemplateValue::Form::Settings};
    // The cast to void* gives the start of the complete object, whatever its bases.
    ReadStruct(data->Fields(), dynamic_cast<void*>(data.get()), fields, reader);
    ThrowProblems(reader.Problems);
    data->SetName(std::filesystem::path(file).stem().string());
    data->OnLoaded();
    return data;
}

}  // namespace morvik::engine

/*
 * Reads a shader's source as plain text to learn its parameters and how it may be drawn, and finds
 * shaders by name. The constructor does all the scanning once, and later questions are answered
 * from what it stored. Load goes through the assets and ends with an empty shader if even the
 * default is missing, so its callers always get one.
 */
#include "engine/drawing/shader.h"

#include <algorithm>
#include <sstream>

#include "engine/assets/assets.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

Shader::Shader(std::string text) : _text(std::move(text)) {
    // These are searches for exact text, so another spacing is not found, while a mention in a
    // comment counts.
    _roams = _text.find("vec2 Place()") != _text.npos && _text.find("#define STAYS_CLOSE") == _text.npos;
    _takesTwoPictures = _text.find("_MainTex") == _text.npos;
    std::istringstream lines(_text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string word, type, name;
        words >> word >> type >> name;
        // Words are split at spaces, so the semicolon must follow the name directly or the line is
        // skipped.
        if (word != "uniform" || !name.ends_with(';')) continue;
        name.pop_back();
        // Any type but float and vec4 is taken for a texture.
        Parameter parameter{name, type == "float" ? Type::Float : type == "vec4" ? Type::Vector : Type::Texture, {}};
        words >> word >> word;  // "// ="
        Vector4& value = parameter.Default;
        // Reading stops at the end of the line: "// = 2" sets x to 2 and leaves the rest at their
        // defaults.
        words >> value.x >> value.y >> value.z >> value.w;
        _parameters.push_back(std::move(parameter));
    }
}

const Shader::Parameter* Shader::Find(std::string_view name) const {
    const auto found = std::ranges::find(_parameters, name, &Parameter::Name);
    return found == _parameters.end() ? nullptr : &*found;
}

std::shared_ptr<const Shader> Shader::Load(std::string_view name) {
    // Without a slash, find() gives npos, and npos + 1 wraps to 0, which keeps the whole name.
    std::string file(name.substr(name.find('/') + 1));
    for (char& c : file) c = c == ' ' ? '_' : c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
    if (auto shader = Assets::Load<Shader>("shaders/" + file)) return shader;
    EngineLog::Write(LogKind::Error, "There is no shader " + std::string(name));
    if (auto shader = Assets::Load<Shader>("shaders/default")) return shader;
    static const auto none = std::make_shared<const Shader>("");
    return none;
}

}  // namespace morvik::engine

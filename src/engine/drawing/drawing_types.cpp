
/*
 * Makes the drawing components and the shader, picture and material assets known to the engine,
 * and builds a Material from its file. RegisterDrawingTypes hands over the loaders, which take a
 * path and the file's bytes. MakeMaterial reads the text line by line, looks each parameter up in
 * the shader that the first line names, and throws with the line's number when one does not fit.
 */
#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/drawing/shader.h"
#include "engine/engine.h"

namespace morvik::engine {

namespace {

// A shader's file is also the material with its defaults. One with values of its own is a text, a line for each:
//
//     shader soft_glow
//     blend One OneMinusSourceColor
//     _Color1 1 0.5 0 1
//     _Color2 $night
//     _NoiseTex effects/noise
std::shared_ptr<Asset> MakeMaterial(const std::string& path, std::string bytes) {
    // What follows the first slash names the shader, so shaders/soft_glow gives soft_glow. The
    // bytes are not read.
    if (path.starts_with("shaders/")) return std::make_shared<Material>(path.substr(path.find('/') + 1));
    std::istringstream lines(bytes);
    std::string line, word;
    lines >> word >> line;
    if (word != "shader") throw FormatException("Line 1: a material begins with its shader");
    auto material = std::make_shared<Material>(line);
    std::getline(lines, line);
    for (int32_t number = 2; std::getline(lines, line); number++) {
        std::istringstream words(line);
        // It holds word by reference, so the message names what was read last. As it throws,
        // nothing after a failed check runs.
        const auto fail = [&](const char* what) {
            throw FormatException("Line " + std::to_string(number) + ": " + word + ": " + what);
        };
        if (!(words >> word)) continue;
        if (word == "blend") {
            std::string source, destination;
            words >> source >> destination;
            material->SetBlend(ParseEnum<Blend>(source), ParseEnum<Blend>(destination));
            continue;
        }
        const Shader::Parameter* parameter = material->Shader().Find(word);
        // _MainTex may be set even if the shader does not list it, and is then taken for a
        // texture. Past that branch, parameter is never null.
        if (!parameter && word != "_MainTex") fail("the shader has no such parameter");
        if (!parameter || parameter->Kind == Shader::Type::Texture) {
            std::string file;
            words >> file;
            auto texture = Assets::Load<Texture>(file);
            if (!texture) fail("there is no such picture");
            material->SetTexture(word, std::move(texture));
            continue;
        }
        if ((words >> std::ws).peek() == '$') {
            std::string name;
            words >> name;
            const std::optional<Color> color = Palette::Find(name.substr(1));
            if (!color) fail("the palette has no such colour");
            material->SetVector(word, {color->r, color->g, color->b, color->a});
            continue;
        }
        Vector4 value;
        // One number is enough: after "1 0.5" the last two keep what value began with.
        if (!(words >> value.x)) fail("a number is missing");
        words >> value.y >> value.z >> value.w;
        parameter->Kind == Shader::Type::Float ? material->SetFloat(word, value.x) : material->SetVector(word, value);
    }
    return material;
}

}  // namespace

void RegisterDrawingTypes() {
    ComponentType::Register<Image>();
    ComponentType::Register<TextureImage>();
    ComponentType::Register<MeshImage>();
    ComponentType::Register<RectMask>();
    ComponentType::Register<SpriteMask>();
    ComponentType::Register<Shadow>();
    ComponentType::Register<Outline>();

    Assets::Register<Shader>({"shader", {".glsl"}, [](const std::string&, std::string bytes) {
                                  return std::shared_ptr<Asset>(std::make_shared<Shader>(std::move(bytes)));
                              }});
    RegisterPictureKinds();
    // A .glsl file can thus be loaded as a Shader or as a Material, by the type that is asked for.
    Assets::Register<Material>({"material", {".material", ".glsl"}, MakeMaterial});
}

}  // namespace morvik::engine

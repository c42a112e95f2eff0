/*
 * Builds the shader programs, keeps them, and readies one of them for a material before something
 * is drawn. Use asks ProgramOf for the program, which is put together at the first request from
 * the shared frame text and the material's own text; FindUniforms then looks up its places and
 * fixes its texture units once. From then on Use binds the textures at each call, but sends the
 * numbers only when the program last held another material or another version of it. A program
 * that could not be built stays in the map with Id 0, and Use returns none for it.
 */
#include "engine/drawing/gl_program.h"

#include <GLES3/gl3.h>

#include "engine/device/engine_log.h"

namespace morvik::engine {

namespace {

GLenum FactorOf(Blend blend) {
    switch (blend) {
        case Blend::Zero: return GL_ZERO;
        case Blend::One: return GL_ONE;
        case Blend::SourceAlpha: return GL_SRC_ALPHA;
        case Blend::OneMinusSourceColor: return GL_ONE_MINUS_SRC_COLOR;
        case Blend::OneMinusSourceAlpha: return GL_ONE_MINUS_SRC_ALPHA;
    }
    // Reached only by a value outside the cases above.
    return GL_ONE;
}

// The caller owns the shader that comes back. On failure the log gets at most the first 1023
// characters of the driver's message, and the result is 0.
uint32_t Compile(GLenum kind, const std::string& name, const std::string& text) {
    const uint32_t shader = glCreateShader(kind);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    int32_t done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char problem[1024] = "";
    glGetShaderInfoLog(shader, sizeof(problem), nullptr, problem);
    EngineLog::Write(LogKind::Error, "Shader " + name + ": " + problem);
    glDeleteShader(shader);
    return 0;
}

// Uses the two halves up. 0, after a line in the log, when they do not fit.
uint32_t Link(uint32_t vertex, uint32_t fragment, const std::string& name) {
    const uint32_t program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    glLinkProgram(program);
    // While attached to the program, the halves are only marked for deletion; OpenGL frees them
    // together with it.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    int32_t done = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &done);
    if (done) return program;
    char problem[1024] = "";
    glGetProgramInfoLog(program, sizeof(problem), nullptr, problem);
    EngineLog::Write(LogKind::Error, "Shader " + name + ": " + problem);
    glDeleteProgram(program);
    return 0;
}

}  // namespace

void GlDevice::Program::FindUniforms() {
    // glUniform1i writes to the program in use, so this must come first. The program keeps the
    // units from then on. A name that the linked shader does not use is found at -1, which OpenGL
    // ignores.
    glUseProgram(Id);
    const auto find = [this](const char* name) { return glGetUniformLocation(Id, name); };
    View = find("frame_view");
    MultipliesAlpha = find("frame_multipliesAlpha");
    glUniform1i(find("_MainTex"), MainUnit);
    glUniform1i(find("frame_secondPicture"), SecondPictureUnit);
    glUniform1i(find("frame_elements"), ElementsUnit);
    glUniform1i(find("frame_clips"), ClipsUnit);
    glUniform1i(find("frame_mask"), MaskUnit);
    // The units before this one belong to the frame, so the first two texture parameters of a
    // shader get 5 and 6.
    uint32_t unit = FirstFreeUnit;
    for (const Shader::Parameter& parameter : Source->Parameters()) {
        const int32_t location = find(parameter.Name.c_str());
        if (location < 0) continue;
        const bool texture = parameter.Kind == Shader::Type::Texture;
        // The entry keeps the parameter's address, so the list in Source must stay as it is for as
        // long as the program lives.
        Uniforms.push_back({&parameter, location, texture ? unit : 0});
        if (texture) glUniform1i(location, static_cast<int32_t>(unit++));
    }
}

GlDevice::Program& GlDevice::ProgramOf(const Material& material, Frame frame) {
    // The frame is part of the key because its defines change the text: one shader can have a
    // plain and a masked program side by side.
    std::unique_ptr<Program>& program = _programs[{material.ShaderName(), frame}];
    // This tests the entry, not its Id, so a shader that failed is neither compiled nor logged
    // again.
    if (program) return *program;
    program = std::make_unique<Program>();
    program->Source.emplace(material.Shader().Text());

    const auto common = Shader::Load(frame == Frame::Solid ? "solid_frame" : "frame");
    const std::string& own = program->Source->Text();
    // GLSL ES wants the version on the very first line, so everything else is added behind it.
    const std::string head = std::string("#version 300 es\n") + (frame == Frame::Masked ? "#define MASKED\n" : "") +
                             (frame == Frame::TwoPictures ? "#define TWO_PICTURES\n" : "");
    const std::string places = own.find("vec2 Place()") == own.npos ? "" : "#define PLACES\n";
    const uint32_t vertex =
        Compile(GL_VERTEX_SHADER, material.ShaderName(),
                head + "#define VERTEX\n" + places + common->Text() + (places.empty() ? "" : "#line 1\n" + own));
    const uint32_t fragment =
        Compile(GL_FRAGMENT_SHADER, material.ShaderName(), head + common->Text() + "#line 1\n" + own);
    if (vertex == 0 || fragment == 0) return *program;

    program->Id = Link(vertex, fragment, material.ShaderName());
    if (program->Id != 0) program->FindUniforms();
    return *program;
}

const GlDevice::Program* GlDevice::Use(const Material& material, Texture* picture, Frame frame) {
    Program& program = ProgramOf(material, frame);
    if (program.Id == 0) return nullptr;
    glUseProgram(program.Id);
    BindPicture(MainUnit, material, picture);

    const Blend source = material.SourceBlend(), destination = material.DestinationBlend();
    const bool replaces = source == Blend::One && destination == Blend::Zero;
    // A material drawn twice at version 3 sends its numbers once; at version 4, or after another
    // material has used this program, they are sent again.
    const std::pair current{material.InstanceId(), material.Version()};
    const bool changed = program.Material != current;
    program.Material = current;
    for (const Program::Uniform& uniform : program.Uniforms) {
        const std::string& name = uniform.Parameter->Name;
        if (uniform.Parameter->Kind == Shader::Type::Texture) {
            const auto& texture = material.GetTexture(name);
            // Textures are bound even when nothing changed: the units are shared by all programs,
            // and Bind also uploads new pixels and notes the use.
            Bind(uniform.Unit, texture ? *texture : *Texture::White());
        } else if (changed && uniform.Parameter->Kind == Shader::Type::Float) {
            glUniform1f(uniform.Location, material.GetFloat(name));
        } else if (changed) {
            const Vector4 value = material.GetVector(name);
            glUniform4f(uniform.Location, value.x, value.y, value.z, value.w);
        }
    }
    // 1 for One with, say, OneMinusSourceAlpha; 0 for One with Zero, which replaces what is there,
    // and for the other sources.
    if (changed) glUniform1f(program.MultipliesAlpha, source == Blend::One && !replaces ? 1 : 0);

    if (replaces) {
        glDisable(GL_BLEND);
    } else {
        glEnable(GL_BLEND);
        // Alpha has factors of its own, whatever the colours use: 0.5 drawn over 0.5 gives 0.5 +
        // 0.5 * 0.5 = 0.75.
        glBlendFuncSeparate(FactorOf(source), FactorOf(destination), GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
    return &program;
}

}  // namespace morvik::engine

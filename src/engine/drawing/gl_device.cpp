#include "engine/drawing/gl_device.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include <GLES3/gl3.h>

#include "core/support/errors.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/render_target.h"
#include "engine/drawing/shader.h"

namespace morvik::engine {

namespace {

enum Unit : uint32_t { MainUnit, ElementsUnit, ClipsUnit, MaskUnit, FirstFreeUnit };

constexpr int32_t MipmapLevels = 2;    // the packed pages keep neighbours that far apart
constexpr size_t ElementsInRow = 256;  // of the elements' texture; frame.glsl knows it too

GLenum FactorOf(Blend blend) {
    switch (blend) {
        case Blend::Zero: return GL_ZERO;
        case Blend::One: return GL_ONE;
        case Blend::SourceAlpha: return GL_SRC_ALPHA;
        case Blend::OneMinusSourceColor: return GL_ONE_MINUS_SRC_COLOR;
        case Blend::OneMinusSourceAlpha: return GL_ONE_MINUS_SRC_ALPHA;
    }
    return GL_ONE;
}

uint32_t MakeDataTexture() {
    uint32_t id = 0;
    glGenTextures(1, &id);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    return id;
}

// Each pixel from four, weighted by their opacity: clear ones lend no colour.
Picture Halved(const Picture& picture) {
    Picture half{std::max(picture.Width / 2, 1), std::max(picture.Height / 2, 1), {}};
    half.Pixels.reserve(static_cast<size_t>(half.Width) * static_cast<size_t>(half.Height));
    const int32_t right = picture.Width > 1 ? 1 : 0, above = picture.Height > 1 ? picture.Width : 0;
    for (int32_t y = 0; y < half.Height; y++) {
        const Color32* from = &picture.Pixels[static_cast<size_t>(2 * y) * static_cast<size_t>(picture.Width)];
        for (int32_t x = 0; x < half.Width; x++, from += 2) {
            const Color32 a = from[0], b = from[right], c = from[above], d = from[above + right];
            const int32_t opacity = a.a + b.a + c.a + d.a;
            const auto mix = [&](uint8_t Color32::*part) {
                const int32_t sum = opacity == 4 * 255 || opacity == 0
                                        ? (a.*part + b.*part + c.*part + d.*part) / 4
                                        : (a.*part * a.a + b.*part * b.a + c.*part * c.a + d.*part * d.a) / opacity;
                return static_cast<uint8_t>(sum);
            };
            half.Pixels.emplace_back(mix(&Color32::r), mix(&Color32::g), mix(&Color32::b),
                                     static_cast<uint8_t>(opacity / 4));
        }
    }
    return half;
}

// The arrays and their place in the shaders' frame.
void DescribeVertices(uint32_t& arrays, uint32_t& vertices, uint32_t& indices) {
    glGenVertexArrays(1, &arrays);
    glBindVertexArray(arrays);
    glGenBuffers(1, &vertices);
    glGenBuffers(1, &indices);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    uint32_t location = 0;
    const auto add = [&location](int32_t size, GLenum type, size_t offset) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location++, size, type, type == GL_UNSIGNED_BYTE, sizeof(DeviceVertex),
                              reinterpret_cast<const void*>(offset));
    };
    add(3, GL_FLOAT, offsetof(DeviceVertex, Own.Position));
    add(3, GL_FLOAT, offsetof(DeviceVertex, Own.Normal));
    add(4, GL_FLOAT, offsetof(DeviceVertex, Own.Tangent));
    add(4, GL_UNSIGNED_BYTE, offsetof(DeviceVertex, Own.Tint));
    for (size_t i = 0; i < 4; i++) add(4, GL_FLOAT, offsetof(DeviceVertex, Own.Uv) + i * sizeof(Vector4));
    glEnableVertexAttribArray(location);
    glVertexAttribIPointer(location, 1, GL_UNSIGNED_INT, sizeof(DeviceVertex),
                           reinterpret_cast<const void*>(offsetof(DeviceVertex, Element)));
}

template <class T, class Buffer>
void UploadArray(GLenum target, Buffer& buffer, const std::vector<T>& array, ChangedRanges& changed) {
    if (changed.Empty()) return;
    glBindBuffer(target, buffer.Id);
    if (array.size() > buffer.Capacity) {
        buffer.Capacity = array.capacity();
        glBufferData(target, static_cast<GLsizeiptr>(buffer.Capacity * sizeof(T)), nullptr, GL_DYNAMIC_DRAW);
        changed.Clear();
        changed.Add(0, array.size());
    }
    for (const auto& [first, end] : changed.Ranges()) {
        glBufferSubData(target, static_cast<GLintptr>(first * sizeof(T)),
                        static_cast<GLsizeiptr>((end - first) * sizeof(T)), &array[first]);
    }
    changed.Clear();
}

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

}  // namespace

void ChangedRanges::Add(size_t first, size_t end) {
    if (first == end) return;
    if (!_ranges.empty() && first <= _ranges.back().second && end >= _ranges.back().first) {
        _ranges.back() = {std::min(first, _ranges.back().first), std::max(end, _ranges.back().second)};
        return;
    }
    _ranges.emplace_back(first, end);
    if (_ranges.size() < 64) return;
    // So many calls cost more than the bytes between them.
    for (const auto& range : _ranges) first = std::min(first, range.first), end = std::max(end, range.second);
    _ranges = {{first, end}};
}

struct GlDevice::Program {
    struct Uniform {
        const Shader::Parameter* Parameter;
        int32_t Location;
        uint32_t Unit;  // of textures
    };
    uint32_t Id = 0;
    int32_t View = -1;  // where the world lies in what is drawn into
    int32_t MultipliesAlpha = -1;
    std::optional<Shader> Source;
    std::vector<Uniform> Uniforms;
    std::pair<int32_t, uint32_t> Material;  // whose parameters it holds: number and version
};

GlDevice::GlDevice(std::unique_ptr<GlContext> context) : _context(std::move(context)) {
    _name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    _vendor = reinterpret_cast<const char*>(glGetString(GL_VENDOR));
    DescribeVertices(_screenArrays, _vertices.Id, _indices.Id);
    DescribeVertices(_meshArrays, _meshVertices.Id, _meshIndices.Id);
    _elements = MakeDataTexture();
    _clips = MakeDataTexture();
    UploadElements({{}}, 0, 1);
    UploadClips({{}});
    glDisable(GL_CULL_FACE);  // elements are mirrored by a scale of -1
    _current = this;
}

GlDevice::~GlDevice() {
    _current = nullptr;
    for (const DeviceTexture& texture : _textures) {
        if (texture.Owner) texture.Owner->_device = 0;
    }
    // All else goes with the context.
}

// ---- textures ----

void GlDevice::Forget(Texture& texture) {
    if (!_current) return;
    DeviceTexture& held = _current->_textures[texture._device];
    glDeleteTextures(1, &held.Id);
    if (held.Framebuffer != 0) glDeleteFramebuffers(1, &held.Framebuffer);
    held = {};
    _current->_freeTextures.push_back(texture._device);
    texture._device = 0;
}

GlDevice::DeviceTexture& GlDevice::Upload(Texture& texture) {
    if (Keep(texture) && texture._dirtyMinY == texture._dirtyMaxY) return _textures[texture._device];
    const Picture& picture = texture.Pixels();
    const bool mipmapped = texture._filter == TextureFilter::Mipmapped;
    if (texture._device == 0) {
        if (_freeTextures.empty()) {
            texture._device = static_cast<uint32_t>(_textures.size());
            _textures.emplace_back();
        } else {
            texture._device = _freeTextures.back();
            _freeTextures.pop_back();
        }
        DeviceTexture& held = _textures[texture._device];
        held.Owner = &texture;
        held.LastUse = _drawings;
        glGenTextures(1, &held.Id);
        glBindTexture(GL_TEXTURE_2D, held.Id);
        const int32_t near = texture._filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
        const int32_t wrap = texture._wrap == TextureWrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipmapped ? GL_LINEAR_MIPMAP_LINEAR : near);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, mipmapped ? MipmapLevels : 0);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.Width, picture.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     picture.Pixels.empty() ? nullptr : picture.Pixels.data());
    } else {
        glBindTexture(GL_TEXTURE_2D, _textures[texture._device].Id);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, texture._dirtyMinY, picture.Width, texture._dirtyMaxY - texture._dirtyMinY,
                        GL_RGBA, GL_UNSIGNED_BYTE,
                        &picture.Pixels[static_cast<size_t>(texture._dirtyMinY) * picture.Width]);
    }
    texture._dirtyMinY = texture._dirtyMaxY = 0;
    Picture half;
    for (int32_t level = 1; level <= MipmapLevels && mipmapped; level++) {
        half = Halved(level == 1 ? picture : half);
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, half.Width, half.Height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     half.Pixels.data());
    }
    if (texture._png) texture._picture.Pixels = std::vector<Color32>();  // they can be decoded again
    return _textures[texture._device];
}

bool GlDevice::Keep(Texture& texture) {
    if (texture._device != 0) _current->_textures[texture._device].LastUse = _current->_drawings;
    return texture._device != 0;
}

// Pictures that can be decoded again leave the device, those first that were not drawn for longest.
void GlDevice::MakeRoom() {
    constexpr int64_t MostPixels = 24'000'000;
    while (true) {
        int64_t pixels = 0;
        const DeviceTexture* oldest = nullptr;
        for (const DeviceTexture& held : _textures) {
            if (!held.Owner || !held.Owner->_png) continue;
            pixels += static_cast<int64_t>(held.Owner->Width()) * held.Owner->Height();
            if (!oldest || held.LastUse < oldest->LastUse) oldest = &held;
        }
        if (pixels <= MostPixels || oldest->LastUse == _drawings) return;
        Forget(*oldest->Owner);
    }
}

void GlDevice::Bind(uint32_t unit, Texture& texture) {
    glActiveTexture(GL_TEXTURE0 + unit);
    glBindTexture(GL_TEXTURE_2D, Upload(texture).Id);
}

// ---- the screen's arrays ----

void GlDevice::UploadVertices(const std::vector<DeviceVertex>& vertices, ChangedRanges& changed) {
    UploadArray(GL_ARRAY_BUFFER, _vertices, vertices, changed);
}

void GlDevice::UploadIndices(const std::vector<uint32_t>& indices, ChangedRanges& changed) {
    glBindVertexArray(_screenArrays);  // it holds the binding of the indices
    UploadArray(GL_ELEMENT_ARRAY_BUFFER, _indices, indices, changed);
}

void GlDevice::UploadElements(const std::vector<ElementRow>& rows, size_t first, size_t end) {
    static_assert(sizeof(ElementRow) == 2 * sizeof(Vector4));
    constexpr int32_t Width = 2 * ElementsInRow;
    if (first >= end) return;
    glActiveTexture(GL_TEXTURE0 + ElementsUnit);
    glBindTexture(GL_TEXTURE_2D, _elements);
    if (rows.size() > _elementCapacity) {
        _elementCapacity = (rows.capacity() + ElementsInRow - 1) / ElementsInRow * ElementsInRow;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, Width, static_cast<int32_t>(_elementCapacity / ElementsInRow), 0,
                     GL_RGBA, GL_FLOAT, nullptr);
        first = 0;
        end = rows.size();
    }
    while (first < end) {
        const size_t x = first % ElementsInRow;
        const size_t whole = (end - first) / ElementsInRow;
        const size_t count = x == 0 && whole > 0 ? whole * ElementsInRow : std::min(end - first, ElementsInRow - x);
        glTexSubImage2D(GL_TEXTURE_2D, 0, static_cast<int32_t>(2 * x), static_cast<int32_t>(first / ElementsInRow),
                        count < ElementsInRow ? static_cast<int32_t>(2 * count) : Width,
                        std::max<int32_t>(static_cast<int32_t>(count / ElementsInRow), 1), GL_RGBA, GL_FLOAT,
                        &rows[first]);
        first += count;
    }
}

void GlDevice::UploadClips(const std::vector<ClipRow>& rows) {
    static_assert(sizeof(ClipRow) == 4 * sizeof(Vector4));
    glActiveTexture(GL_TEXTURE0 + ClipsUnit);
    glBindTexture(GL_TEXTURE_2D, _clips);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, 4, static_cast<int32_t>(rows.size()), 0, GL_RGBA, GL_FLOAT, rows.data());
}

// ---- programs ----

GlDevice::Program& GlDevice::ProgramOf(const Material& material, Frame frame) {
    std::unique_ptr<Program>& program = _programs[{material.ShaderName(), frame}];
    if (program) return *program;
    program = std::make_unique<Program>();
    program->Source.emplace(material.Shader().Text());

    const auto common = Shader::Load(frame == Frame::Solid ? "solid_frame" : "frame");
    const std::string& own = program->Source->Text();
    const std::string head = std::string("#version 300 es\n") + (frame == Frame::Masked ? "#define MASKED\n" : "");
    const std::string places = own.find("vec2 Place()") == own.npos ? "" : "#define PLACES\n";
    const uint32_t vertex =
        Compile(GL_VERTEX_SHADER, material.ShaderName(),
                head + "#define VERTEX\n" + places + common->Text() + (places.empty() ? "" : "#line 1\n" + own));
    const uint32_t fragment =
        Compile(GL_FRAGMENT_SHADER, material.ShaderName(), head + common->Text() + "#line 1\n" + own);
    if (vertex == 0 || fragment == 0) return *program;

    program->Id = glCreateProgram();
    glAttachShader(program->Id, vertex);
    glAttachShader(program->Id, fragment);
    glLinkProgram(program->Id);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    int32_t done = 0;
    glGetProgramiv(program->Id, GL_LINK_STATUS, &done);
    if (!done) {
        char problem[1024] = "";
        glGetProgramInfoLog(program->Id, sizeof(problem), nullptr, problem);
        EngineLog::Write(LogKind::Error, "Shader " + material.ShaderName() + ": " + problem);
        glDeleteProgram(program->Id);
        program->Id = 0;
        return *program;
    }

    glUseProgram(program->Id);
    const auto find = [&program](const char* name) { return glGetUniformLocation(program->Id, name); };
    program->View = find("frame_view");
    program->MultipliesAlpha = find("frame_multipliesAlpha");
    glUniform1i(find("_MainTex"), MainUnit);
    glUniform1i(find("frame_elements"), ElementsUnit);
    glUniform1i(find("frame_clips"), ClipsUnit);
    glUniform1i(find("frame_mask"), MaskUnit);
    uint32_t unit = FirstFreeUnit;
    for (const Shader::Parameter& parameter : program->Source->Parameters()) {
        const int32_t location = find(parameter.Name.c_str());
        if (location < 0) continue;
        const bool texture = parameter.Kind == Shader::Type::Texture;
        program->Uniforms.push_back({&parameter, location, texture ? unit : 0});
        if (texture) glUniform1i(location, static_cast<int32_t>(unit++));
    }
    return *program;
}

const GlDevice::Program* GlDevice::Use(const Material& material, Texture* picture, Frame frame) {
    Program& program = ProgramOf(material, frame);
    if (program.Id == 0) return nullptr;
    glUseProgram(program.Id);
    if (!picture) picture = material.GetTexture("_MainTex").get();
    Bind(MainUnit, picture ? *picture : *Texture::White());

    const Blend source = material.SourceBlend(), destination = material.DestinationBlend();
    const bool replaces = source == Blend::One && destination == Blend::Zero;
    const std::pair current{material.InstanceId(), material.Version()};
    const bool changed = program.Material != current;
    program.Material = current;
    for (const Program::Uniform& uniform : program.Uniforms) {
        const std::string& name = uniform.Parameter->Name;
        if (uniform.Parameter->Kind == Shader::Type::Texture) {
            const auto& texture = material.GetTexture(name);
            Bind(uniform.Unit, texture ? *texture : *Texture::White());
        } else if (changed && uniform.Parameter->Kind == Shader::Type::Float) {
            glUniform1f(uniform.Location, material.GetFloat(name));
        } else if (changed) {
            const Vector4 value = material.GetVector(name);
            glUniform4f(uniform.Location, value.x, value.y, value.z, value.w);
        }
    }
    if (changed) glUniform1f(program.MultipliesAlpha, source == Blend::One && !replaces ? 1 : 0);

    if (replaces) {
        glDisable(GL_BLEND);
    } else {
        glEnable(GL_BLEND);
        glBlendFuncSeparate(FactorOf(source), FactorOf(destination), GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    }
    return &program;
}

// ---- drawing ----

void GlDevice::DrawBatches(std::span<const Batch> batches) {
    glBindVertexArray(_screenArrays);
    glActiveTexture(GL_TEXTURE0 + ElementsUnit);
    glBindTexture(GL_TEXTURE_2D, _elements);
    glActiveTexture(GL_TEXTURE0 + ClipsUnit);
    glBindTexture(GL_TEXTURE_2D, _clips);
    for (const Batch& batch : batches) {
        if (batch.Mask) Bind(MaskUnit, *batch.Mask);
        const Program* program = Use(*batch.Material, batch.Picture.get(), batch.Mask ? Frame::Masked : Frame::Plain);
        if (!program) continue;
        glUniform4f(program->View, 2.0f / static_cast<float>(_width), 2.0f / static_cast<float>(_height), -1, -1);
        glDrawElements(GL_TRIANGLES, static_cast<int32_t>(batch.IndexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.FirstIndex * sizeof(uint32_t)));
    }
    MakeRoom();
    _drawings++;
}

void GlDevice::SetDrawingArea(uint32_t framebuffer, int32_t width, int32_t height) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    _width = width;
    _height = height;
}

void GlDevice::DrawIntoWindow(int32_t width, int32_t height) { SetDrawingArea(0, width, height); }

void GlDevice::DrawIntoMemory(int32_t width, int32_t height) {
    if (_memoryFramebuffer == 0) {
        glGenFramebuffers(1, &_memoryFramebuffer);
        glGenRenderbuffers(1, &_memoryColor);
        glGenRenderbuffers(1, &_memoryDepth);
    }
    SetDrawingArea(_memoryFramebuffer, width, height);
    if (_memoryWidth == width && _memoryHeight == height) return;
    _memoryWidth = width;
    _memoryHeight = height;
    glBindRenderbuffer(GL_RENDERBUFFER, _memoryColor);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _memoryColor);
    glBindRenderbuffer(GL_RENDERBUFFER, _memoryDepth);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _memoryDepth);
}

void GlDevice::DrawInto(RenderTarget& target) {
    DeviceTexture& held = Upload(target);
    if (held.Framebuffer == 0) {
        glGenFramebuffers(1, &held.Framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, held.Framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, held.Id, 0);
    }
    SetDrawingArea(held.Framebuffer, target.Width(), target.Height());
}

void GlDevice::Clear(Color color) {
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

void GlDevice::DrawMesh(const Mesh& mesh, const Material& material, Texture* picture, bool blended) {
    std::vector<DeviceVertex> vertices;
    vertices.reserve(mesh.Vertices().size());
    for (const Vertex& vertex : mesh.Vertices()) vertices.push_back({vertex, 0});
    const std::vector<uint32_t> indices(mesh.Triangles().begin(), mesh.Triangles().end());
    ChangedRanges changed;
    changed.Add(0, vertices.size());
    glBindVertexArray(_meshArrays);
    UploadArray(GL_ARRAY_BUFFER, _meshVertices, vertices, changed);
    changed.Add(0, indices.size());
    UploadArray(GL_ELEMENT_ARRAY_BUFFER, _meshIndices, indices, changed);

    glActiveTexture(GL_TEXTURE0 + ElementsUnit);
    glBindTexture(GL_TEXTURE_2D, _elements);
    glActiveTexture(GL_TEXTURE0 + ClipsUnit);
    glBindTexture(GL_TEXTURE_2D, _clips);
    const Program* program = Use(material, picture);
    if (!program) return;
    glUniform4f(program->View, 2, 2, -1, -1);
    if (!blended) glDisable(GL_BLEND);
    glDrawElements(GL_TRIANGLES, static_cast<int32_t>(indices.size()), GL_UNSIGNED_INT, nullptr);
}

// ---- three dimensions ----

// A box and a capsule of size 1. The shader stretches the box, and moves the capsule's halves apart.
void GlDevice::MakeSolids() {
    struct Point {
        Vector3 Position, Normal;
        float Half;  // of the capsule: 1 above, -1 below; 0: a box
    };
    const auto make = [this](size_t kind, const std::vector<Point>& points, const std::vector<uint16_t>& triangles) {
        _solidIndexCounts[kind] = static_cast<int32_t>(triangles.size());
        glGenVertexArrays(1, &_solidArrays[kind]);
        glBindVertexArray(_solidArrays[kind]);
        uint32_t buffers[2];
        glGenBuffers(2, buffers);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(points.size() * sizeof(Point)), points.data(),
                     GL_STATIC_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size() * sizeof(uint16_t)),
                     triangles.data(), GL_STATIC_DRAW);
        uint32_t location = 0;
        const auto add = [&location](int32_t size, GLenum type, size_t stride, size_t offset, uint32_t divisor) {
            glEnableVertexAttribArray(location);
            glVertexAttribPointer(location, size, type, type == GL_UNSIGNED_BYTE, static_cast<int32_t>(stride),
                                  reinterpret_cast<const void*>(offset));
            glVertexAttribDivisor(location++, divisor);
        };
        add(3, GL_FLOAT, sizeof(Point), offsetof(Point, Position), 0);
        add(3, GL_FLOAT, sizeof(Point), offsetof(Point, Normal), 0);
        add(1, GL_FLOAT, sizeof(Point), offsetof(Point, Half), 0);
        glBindBuffer(GL_ARRAY_BUFFER, _solidBodies);
        for (size_t i = 0; i < 5; i++) add(3, GL_FLOAT, sizeof(SolidBody), i * sizeof(Vector3), 1);
        add(4, GL_UNSIGNED_BYTE, sizeof(SolidBody), offsetof(SolidBody, Tint), 1);
    };
    glGenBuffers(1, &_solidBodies);

    std::vector<Point> points;
    std::vector<uint16_t> triangles;
    const auto addQuad = [&triangles](size_t a, size_t b, size_t c, size_t d) {
        for (const size_t corner : {a, b, c, c, b, d}) triangles.push_back(static_cast<uint16_t>(corner));
    };
    constexpr Vector3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (size_t side = 0; side < 6; side++) {
        const Vector3 normal = axes[side / 2] * (side % 2 == 0 ? 0.5f : -0.5f);
        const Vector3 u = axes[(side / 2 + 1) % 3] * 0.5f, v = axes[(side / 2 + 2) % 3] * 0.5f;
        const size_t first = points.size();
        for (const Vector3& corner : {normal - u - v, normal + u - v, normal - u + v, normal + u + v}) {
            points.push_back({corner, normal * 2, 0});
        }
        addQuad(first, first + 1, first + 2, first + 3);
    }
    make(0, points, triangles);

    points.clear();
    triangles.clear();
    constexpr int32_t Around = 16, Rings = 5;  // of each half
    for (int32_t ring = 0; ring < 2 * Rings; ring++) {
        const int32_t step = ring < Rings ? ring : ring - 1;  // the equator is there twice
        const float angle = std::numbers::pi_v<float> * (0.5f - static_cast<float>(step) / (2 * Rings - 2));
        for (int32_t i = 0; i <= Around; i++) {
            const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Around;
            const Vector3 normal{std::cos(angle) * std::cos(turn), std::sin(angle), std::cos(angle) * std::sin(turn)};
            points.push_back({normal * 0.5f, normal, ring < Rings ? 1.0f : -1.0f});
            if (ring == 0 || i == Around) continue;
            const auto here = static_cast<size_t>(ring * (Around + 1) + i);
            addQuad(here, here + 1, here - Around - 1, here - Around);
        }
    }
    make(1, points, triangles);
}

void GlDevice::DrawSolids(std::span<const SolidBody> bodies, bool capsules, const Material& material,
                          const std::array<Vector4, 4>& camera) {
    if (_solidBodies == 0) MakeSolids();
    const Program* program = Use(material, nullptr, Frame::Solid);
    if (!program || bodies.empty()) return;
    glUniformMatrix4fv(program->View, 1, GL_FALSE, &camera[0].x);
    glBindBuffer(GL_ARRAY_BUFFER, _solidBodies);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bodies.size_bytes()), bodies.data(), GL_STREAM_DRAW);
    glBindVertexArray(_solidArrays[capsules]);
    glEnable(GL_DEPTH_TEST);
    glDrawElementsInstanced(GL_TRIANGLES, _solidIndexCounts[capsules], GL_UNSIGNED_SHORT, nullptr,
                            static_cast<int32_t>(bodies.size()));
    glDisable(GL_DEPTH_TEST);
}

Picture GlDevice::Read() {
    Picture picture{_width, _height, {}};
    picture.Pixels.resize(static_cast<size_t>(_width) * static_cast<size_t>(_height));
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    return picture;
}

}  // namespace morvik::engine

/*
 * Keeps the screen's vertices, indices, elements and clips in GL buffers and textures, and draws
 * batches or single meshes from them. A caller first picks where to draw, which also sets the size
 * that DrawBatches and Read rely on, then clears, draws and perhaps reads back. Vertices carry the
 * number of an element, whose data the shaders find in a texture. Uploads send just the changed
 * ranges unless the storage must grow. All of it needs the context to be current.
 */
#include "engine/drawing/gl_device.h"

#include <algorithm>

#include <GLES3/gl3.h>

#include "engine/drawing/gl_program.h"
#include "engine/drawing/render_target.h"

namespace morvik::engine {

namespace {

constexpr size_t ElementsInRow = 256;  // of the elements' texture; frame.glsl knows it too

// Its texels are data, not a picture: they must come out unmixed, hence GL_NEAREST, and there are
// no smaller levels, hence a greatest level of 0. Without these two the texture would count as
// incomplete. It stays bound to the active unit.
uint32_t MakeDataTexture() {
    uint32_t id = 0;
    glGenTextures(1, &id);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    return id;
}

// The arrays and their place in the shaders' frame.
void DescribeVertices(uint32_t& arrays, uint32_t& vertices, uint32_t& indices) {
    glGenVertexArrays(1, &arrays);
    glBindVertexArray(arrays);
    glGenBuffers(1, &vertices);
    glGenBuffers(1, &indices);
    glBindBuffer(GL_ARRAY_BUFFER, vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    // The order of the calls gives the locations: 0 position, 1 normal, 2 tangent, 3 tint, 4 to 7
    // the Uv and 8 the element. The shaders' inputs must agree. Bytes are scaled, so a tint of 255
    // arrives as 1.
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

// Sends the changed ranges and empties the list. For indices the right vertex array must be bound
// before, since it is what remembers their buffer.
template <class T, class Buffer>
void UploadArray(GLenum target, Buffer& buffer, const std::vector<T>& array, ChangedRanges& changed) {
    if (changed.Empty()) return;
    glBindBuffer(target, buffer.Id);
    if (array.size() > buffer.Capacity) {
        // New storage begins without content, so everything is sent again. Its size follows the
        // vector's capacity, not its size, so that a vector that grows step by step seldom leads
        // here.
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

}  // namespace

// A range holds first but not end. It is joined with the latest one if they touch or overlap: 0 to
// 4 and then 4 to 8 become 0 to 8, while 10 to 12 is listed by itself. Earlier ranges are not
// compared. The 64th entry melts them all into one that spans from the lowest to the highest.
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

GlDevice::GlDevice(std::unique_ptr<GlContext> context) : _context(std::move(context)) {
    _name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    _vendor = reinterpret_cast<const char*>(glGetString(GL_VENDOR));
    DescribeVertices(_screenArrays, _vertices.Id, _indices.Id);
    DescribeVertices(_meshArrays, _meshVertices.Id, _meshIndices.Id);
    _elements = MakeDataTexture();
    _clips = MakeDataTexture();
    // Gives both textures storage and a first row before anything is drawn. DrawMesh points its
    // vertices at element 0, so that row must exist even if no screen was ever uploaded.
    UploadElements({{}}, 0, 1);
    UploadClips({{}});
    glDisable(GL_CULL_FACE);  // elements are mirrored by a scale of -1
    _current = this;
}

// Textures may outlive the device. Their _device is set to 0 so that they do not go on referring
// to an entry that is gone.
GlDevice::~GlDevice() {
    _current = nullptr;
    for (const DeviceTexture& texture : _textures) {
        if (texture.Owner) texture.Owner->_device = 0;
    }
    // All else goes with the context.
}

// ---- the screen's arrays ----

void GlDevice::UploadVertices(const std::vector<DeviceVertex>& vertices, ChangedRanges& changed) {
    UploadArray(GL_ARRAY_BUFFER, _vertices, vertices, changed);
}

void GlDevice::UploadIndices(const std::vector<uint32_t>& indices, ChangedRanges& changed) {
    glBindVertexArray(_screenArrays);  // it holds the binding of the indices
    UploadArray(GL_ELEMENT_ARRAY_BUFFER, _indices, indices, changed);
}

// Row number i lies at line i / 256 of the texture and takes two texels, from 2 * (i % 256) on.
void GlDevice::UploadElements(const std::vector<ElementRow>& rows, size_t first, size_t end) {
    static_assert(sizeof(ElementRow) == 2 * sizeof(Vector4));
    constexpr int32_t Width = 2 * ElementsInRow;
    if (first >= end) return;
    glActiveTexture(GL_TEXTURE0 + ElementsUnit);
    glBindTexture(GL_TEXTURE_2D, _elements);
    if (rows.size() > _elementCapacity) {
        // Rounded up to full lines: a capacity of 300 becomes 512, which is two lines. The new
        // storage is empty, so all rows are sent and not just the range that was asked for.
        _elementCapacity = (rows.capacity() + ElementsInRow - 1) / ElementsInRow * ElementsInRow;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, Width, static_cast<int32_t>(_elementCapacity / ElementsInRow), 0,
                     GL_RGBA, GL_FLOAT, nullptr);
        first = 0;
        end = rows.size();
    }
    while (first < end) {
        const size_t x = first % ElementsInRow;
        const size_t whole = (end - first) / ElementsInRow;
        // A range is cut into rectangles: the rest of a line that was begun, then all whole lines
        // at once, then what remains. From 250 to 800 that is 6 rows, 512 rows as two lines, and
        // 32 rows.
        const size_t count = x == 0 && whole > 0 ? whole * ElementsInRow : std::min(end - first, ElementsInRow - x);
        glTexSubImage2D(GL_TEXTURE_2D, 0, static_cast<int32_t>(2 * x), static_cast<int32_t>(first / ElementsInRow),
                        count < ElementsInRow ? static_cast<int32_t>(2 * count) : Width,
                        std::max<int32_t>(static_cast<int32_t>(count / ElementsInRow), 1), GL_RGBA, GL_FLOAT,
                        &rows[first]);
        first += count;
    }
}

// The storage is made anew at each call, with one line of four texels for a clip, so the whole
// list must be given and not a part.
void GlDevice::UploadClips(const std::vector<ClipRow>& rows) {
    static_assert(sizeof(ClipRow) == 4 * sizeof(Vector4));
    glActiveTexture(GL_TEXTURE0 + ClipsUnit);
    glBindTexture(GL_TEXTURE_2D, _clips);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, 4, static_cast<int32_t>(rows.size()), 0, GL_RGBA, GL_FLOAT, rows.data());
}

// ---- drawing ----

void GlDevice::DrawBatches(std::span<const Batch> batches) {
    UploadMissing(batches);
    glBindVertexArray(_screenArrays);
    glActiveTexture(GL_TEXTURE0 + ElementsUnit);
    glBindTexture(GL_TEXTURE_2D, _elements);
    glActiveTexture(GL_TEXTURE0 + ClipsUnit);
    glBindTexture(GL_TEXTURE_2D, _clips);
    for (const Batch& batch : batches) {
        if (batch.Mask) Bind(MaskUnit, *batch.Mask);
        if (batch.PictureCount > 1) BindPicture(SecondPictureUnit, *batch.Material, batch.Pictures[1].get());
        // The mask decides first: a batch with a mask is drawn as Masked, however many pictures it
        // has.
        const Frame frame = batch.Mask ? Frame::Masked : batch.PictureCount > 1 ? Frame::TwoPictures : Frame::Plain;
        const Program* program = Use(*batch.Material, batch.Pictures[0].get(), frame);
        // Without a program this batch is left out, and the others are still drawn.
        if (!program) continue;
        // Two scales and two offsets, from pixels to the range of -1 to 1. With a width of 800, x
        // = 400 becomes 400 * 2 / 800 - 1 = 0.
        glUniform4f(program->View, 2.0f / static_cast<float>(_width), 2.0f / static_cast<float>(_height), -1, -1);
        glDrawElements(GL_TRIANGLES, static_cast<int32_t>(batch.IndexCount), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.FirstIndex * sizeof(uint32_t)));
    }
    // Comes after the loop, when no batch of this call needs its textures any more.
    MakeRoom();
    _drawings++;
}

// Width and height are kept because DrawBatches scales by them and Read takes its size from them.
void GlDevice::SetDrawingArea(uint32_t framebuffer, int32_t width, int32_t height) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, width, height);
    _width = width;
    _height = height;
}

void GlDevice::DrawIntoWindow(int32_t width, int32_t height) {
    HalveArtFor(width);
    // Framebuffer 0 is the context's own surface, so this needs a context that has one.
    SetDrawingArea(0, width, height);
}

void GlDevice::DrawIntoMemory(int32_t width, int32_t height) {
    HalveArtFor(width);
    if (_memoryFramebuffer == 0) {
        glGenFramebuffers(1, &_memoryFramebuffer);
        glGenRenderbuffers(1, &_memoryColor);
        glGenRenderbuffers(1, &_memoryDepth);
    }
    // Binds the framebuffer even when the size is unchanged. It must also come before the
    // attachments below, which go to whichever one is bound.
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
    // Made once for a texture and then kept with it. It has colour but no depth, so nothing drawn
    // here is hidden by depth.
    if (held.Framebuffer == 0) {
        glGenFramebuffers(1, &held.Framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, held.Framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, held.Id, 0);
    }
    SetDrawingArea(held.Framebuffer, target.Width(), target.Height());
}

void GlDevice::Clear(Color color) {
    // Fills the whole framebuffer that was bound last, whatever the viewport is.
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

// Copies the mesh into arrays of its own, so the screen's buffers stay as they were uploaded. All
// vertices belong to element 0.
void GlDevice::DrawMesh(const Mesh& mesh, const Material& material, Texture* picture, bool blended) {
    std::vector<DeviceVertex> vertices;
    vertices.reserve(mesh.Vertices().size());
    for (const Vertex& vertex : mesh.Vertices()) vertices.push_back({vertex, 0});
    const std::vector<uint32_t> indices(mesh.Triangles().begin(), mesh.Triangles().end());
    ChangedRanges changed;
    changed.Add(0, vertices.size());
    glBindVertexArray(_meshArrays);
    UploadArray(GL_ARRAY_BUFFER, _meshVertices, vertices, changed);
    // UploadArray has emptied the list, so it can serve again for the indices.
    changed.Add(0, indices.size());
    UploadArray(GL_ELEMENT_ARRAY_BUFFER, _meshIndices, indices, changed);

    glActiveTexture(GL_TEXTURE0 + ElementsUnit);
    glBindTexture(GL_TEXTURE_2D, _elements);
    glActiveTexture(GL_TEXTURE0 + ClipsUnit);
    glBindTexture(GL_TEXTURE_2D, _clips);
    const Program* program = Use(material, picture);
    if (!program) return;
    // Here places from 0 to 1 fill the drawing area, whatever its size in pixels.
    glUniform4f(program->View, 2, 2, -1, -1);
    // Stands after Use so that it has the last word on blending.
    if (!blended) glDisable(GL_BLEND);
    glDrawElements(GL_TRIANGLES, static_cast<int32_t>(indices.size()), GL_UNSIGNED_INT, nullptr);
}

// Waits until the drawing is done. The first row of the result is the lowest one, as GL counts
// from the bottom left.
Picture GlDevice::Read() {
    Picture picture{_width, _height, {}};
    picture.Pixels.resize(static_cast<size_t>(_width) * static_cast<size_t>(_height));
    glReadPixels(0, 0, _width, _height, GL_RGBA, GL_UNSIGNED_BYTE, picture.Pixels.data());
    return picture;
}

}  // namespace morvik::engine

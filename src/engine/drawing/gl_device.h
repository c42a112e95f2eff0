#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/drawing/gl_context.h"
#include "engine/drawing/material.h"
#include "engine/drawing/mesh.h"

// The one place that calls OpenGL ES 3. Only the files of this folder and the solid bodies use it.

namespace morvik::engine {

class RenderTarget;

// A vertex of the screen's one big mesh.
struct DeviceVertex {
    Vertex Own;
    uint32_t Element = 0;
};

constexpr uint32_t MostPicturesInBatch = 2;  // frame.glsl knows it too

// What differs between an element and its neighbours of the same batch: its place in the world, its opacity, the clip
// that it is seen through, and which of the batch's pictures is its own. Two texels of a texture that the vertex shader
// reads.
struct ElementRow {
    Vector2 X{1, 0}, Y{0, 1}, Origin;
    float Opacity = 1;
    float ClipAndPicture = 0;

    uint32_t Clip() const { return static_cast<uint32_t>(ClipAndPicture) / MostPicturesInBatch; }
    uint32_t Picture() const { return static_cast<uint32_t>(ClipAndPicture) % MostPicturesInBatch; }
    void SetClipAndPicture(uint32_t clip, uint32_t picture) {
        ClipAndPicture = static_cast<float>(clip * MostPicturesInBatch + picture);
    }
};

// Four texels: a rectangle of the screen, and where a point of the screen lies in a mask's picture.
struct ClipRow {
    Vector2 Min{-1e9f, -1e9f}, Max{1e9f, 1e9f};
    Vector2 MaskX, MaskY, MaskOrigin;  // to shares of the mask's rectangle
    Vector2 Unused;
    Vector2 MaskUvMin, MaskUvMax;
    bool operator==(const ClipRow&) const = default;
};

// Consecutive triangles with one material and mask.
struct Batch {
    std::shared_ptr<engine::Material> Material;
    std::shared_ptr<Texture> Mask;                                       // none: no mask
    std::array<std::shared_ptr<Texture>, MostPicturesInBatch> Pictures;  // none: the material's own
    uint32_t PictureCount = 0;
    uint32_t FirstIndex = 0;
    uint32_t IndexCount = 0;
};

// A box or a capsule of the three-dimensional scene; the shader makes it from a body of size 1.
struct SolidBody {
    Vector3 X, Y, Z, Origin;
    Vector3 Size;
    Color32 Tint;
};

// The parts of an array that changed since it was last uploaded.
class ChangedRanges {
public:
    void Add(size_t first, size_t end);
    void Clear() { _ranges.clear(); }
    bool Empty() const { return _ranges.empty(); }
    const std::vector<std::pair<size_t, size_t>>& Ranges() const { return _ranges; }

private:
    std::vector<std::pair<size_t, size_t>> _ranges;
};

class GlDevice {
public:
    // Something that may be on the screen looks different: a texture's pixels.
    static void MarkChanged() { _changed = true; }
    static bool TakeChanged() { return std::exchange(_changed, false); }

    static GlDevice* Current() { return _current; }  // none without a device
    static void Forget(Texture& texture);
    // It will be drawn soon, and so is the last to make room. False when it is not on the device.
    static bool Keep(Texture& texture);

    explicit GlDevice(std::unique_ptr<GlContext> context);
    ~GlDevice();

    // The screen. Arrays are uploaded whole when they have outgrown their place on the device.
    void UploadVertices(const std::vector<DeviceVertex>& vertices, ChangedRanges& changed);
    void UploadIndices(const std::vector<uint32_t>& indices, ChangedRanges& changed);
    void UploadElements(const std::vector<ElementRow>& rows, size_t first, size_t end);
    void UploadClips(const std::vector<ClipRow>& rows);
    void DrawBatches(std::span<const Batch> batches);

    // Where drawing goes until the next call.
    void DrawIntoWindow(int32_t width, int32_t height);
    void DrawIntoMemory(int32_t width, int32_t height);  // a screen without a window, and pictures of windows
    void DrawInto(RenderTarget& target);
    void Clear(Color color);
    // In the space from (0, 0) lower left to (1, 1) upper right; blended by the material or, else, as it is.
    void DrawMesh(const Mesh& mesh, const Material& material, Texture* picture, bool blended = true);
    Picture Read();
    void Present() { _context->Present(); }

    // Behind all that is drawn after it. The camera: a 4 x 4 matrix by columns, from the world to the device's cube.
    void DrawSolids(std::span<const SolidBody> bodies, bool capsules, const Material& material,
                    const std::array<Vector4, 4>& camera);

    const std::string& Name() const { return _name; }
    const std::string& Vendor() const { return _vendor; }

private:
    struct DeviceTexture {
        Texture* Owner = nullptr;
        uint32_t Id = 0;
        uint32_t Framebuffer = 0;
        uint64_t LastUse = 0;  // a number of _drawings
        bool Halved = false;
    };
    struct Buffer {
        uint32_t Id = 0;
        size_t Capacity = 0;
    };
    struct Program;
    enum class Frame : uint8_t { Plain, Masked, TwoPictures, Solid };  // the text before a shader

    // Makes ready to draw with the material: program, parameters, textures, blending. None, after a line in the log,
    // when the shader does not compile.
    const Program* Use(const Material& material, Texture* picture, Frame frame = Frame::Plain);
    Program& ProgramOf(const Material& material, Frame frame);
    void MakeSolids();
    DeviceTexture& Upload(Texture& texture);
    void UploadMissing(std::span<const Batch> batches);
    void MakeRoom();
    void HalveArtFor(int32_t screenWidth);
    void Bind(uint32_t unit, Texture& texture);
    void BindPicture(uint32_t unit, const Material& material, Texture* picture);  // none: the material's own
    void SetDrawingArea(uint32_t framebuffer, int32_t width, int32_t height);

    static inline GlDevice* _current = nullptr;
    static inline bool _changed = true;

    std::unique_ptr<GlContext> _context;
    std::string _name;
    std::string _vendor;
    int32_t _width = 0, _height = 0;  // of what is drawn into

    std::vector<DeviceTexture> _textures{1};  // a texture's device number is its place here
    std::vector<uint32_t> _freeTextures;
    uint64_t _drawings = 0;  // of the screen
    bool _halvesArt = false;
    std::map<std::pair<std::string, Frame>, std::unique_ptr<Program>> _programs;

    uint32_t _screenArrays = 0, _meshArrays = 0;
    Buffer _vertices, _indices, _meshVertices, _meshIndices;
    uint32_t _elements = 0, _clips = 0;
    size_t _elementCapacity = 0;

    uint32_t _solidArrays[2] = {}, _solidBodies = 0;  // boxes, capsules
    int32_t _solidIndexCounts[2] = {};

    uint32_t _memoryFramebuffer = 0, _memoryColor = 0, _memoryDepth = 0;
    int32_t _memoryWidth = 0, _memoryHeight = 0;
};

}  // namespace morvik::engine

#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/drawing/gl_device.h"
#include "engine/drawing/image.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/shader.h"

// What the renderer's files share; nobody else includes it.

namespace morvik::engine {

// A rectangle of the screen.
struct ScreenExtent {
    Vector2 Min, Max;

    bool Meets(const ScreenExtent& other) const {
        return Min.x <= other.Max.x && Max.x >= other.Min.x && Min.y <= other.Max.y && Max.y >= other.Min.y;
    }
    float Area() const { return (Max.x - Min.x) * (Max.y - Min.y); }
    void Cover(const ScreenExtent& other) {
        Min = {std::min(Min.x, other.Min.x), std::min(Min.y, other.Min.y)};
        Max = {std::max(Max.x, other.Max.x), std::max(Max.y, other.Max.y)};
    }
};

// Every active graphic has an element: a row in the table of places, and a stretch of vertices and triangles in the two
// big arrays. The triangles stand in the sequence in which they are drawn, so that a batch is one stretch of them.
struct Renderer::State {
    // An object's note: nothing to draw, its one graphic's element, or that it has more than that.
    static constexpr uint32_t HasNothing = 0, HasMore = UINT32_MAX;

    enum Mark : uint8_t { MeshMark = 1, LookMark = 2, PlaceMark = 4 };

    struct Element {
        Graphic* Owner = nullptr;
        uint32_t Walk = 0;     // the last one that met it
        uint8_t Marks = 0;     // only while it is drawn
        bool Drawn = false;    // false below a canvas that is switched off
        bool Seen = false;     // it has triangles, some opacity, and a place within its masks and the screen
        bool Touched = false;  // in this frame
        Vector2 Min, Max;      // of its mesh
        uint32_t FirstVertex = 0, VertexCapacity = 0, VertexCount = 0;
        uint32_t FirstIndex = 0, IndexCapacity = 0, IndexCount = 0;
        std::shared_ptr<engine::Material> Material;
        std::shared_ptr<Texture> Picture;

        // Most have the default material, whose shader need not be read for this.
        bool Roams() const { return Material != engine::Material::Default() && Material->Shader().Roams(); }
        bool TakesTwoPictures() const {
            return Material == engine::Material::Default() || Material->Shader().TakesTwoPictures();
        }
    };

    struct Clip {
        Component* Mask = nullptr;
        uint32_t Outer = 0;
        Image* Picture = nullptr;              // of a sprite mask
        std::shared_ptr<Texture> MaskTexture;  // also of masks further out
    };

    struct Grouping {
        std::vector<uint32_t> Sequence;
        size_t Groups;
    };

    // What a subtree takes over from above it.
    struct Inherited {
        float Opacity = 1;
        uint32_t Clip = 0;
        int32_t SortingOrder = 0;
        bool OnCanvas = false;
    };

    Renderer::Target Target = Renderer::Target::None;
    int32_t Width = 1080, Height = 1920;
    std::unique_ptr<GlDevice> Device;

    std::vector<Element> Elements{1};
    std::vector<uint32_t> FreeElements;
    std::vector<ElementRow> Rows{1};
    std::vector<DeviceVertex> Vertices;
    std::vector<uint32_t> Indices;
    size_t UnusedVertices = 0;
    ChangedRanges ChangedVertices, ChangedIndices;
    size_t FirstChangedRow = SIZE_MAX, EndOfChangedRows = 0;

    std::vector<Clip> Clips{1};
    std::vector<ClipRow> ClipRows{1};

    std::vector<uint32_t> Marked;   // elements with marks
    std::vector<uint32_t> Touched;  // those that have changed in this frame, seen or not
    std::vector<Handle<Object>> MovedTrees;

    std::vector<uint32_t> Order;     // elements, the lowest first
    std::vector<uint32_t> Sequence;  // the same, as they are drawn
    bool Regrouped = false;          // the sequence holds only as long as nothing moves
    bool Crowded = false;            // a batch may have two pictures
    int32_t CrowdedFrom = 0;         // changes of look in the order, when that became necessary
    std::vector<Graphic*> Graphics;
    std::vector<std::pair<int32_t, uint32_t>> Unsorted;  // sorting order, element
    std::vector<Batch> Batches;
    uint32_t Walk = 0;
    bool OrderDirty = true, IndicesDirty = false, BatchesDirty = false;
    bool Changed = true;  // the picture is not the one that was last drawn

    // What the last picture was made of, beyond the elements themselves.
    std::vector<uint32_t> SeenOrder;
    Vector2 ScreenSize;
    uint64_t MaterialVersions = 0;

    void (*Backdrop)(GlDevice&) = nullptr;

    Mesh Scratch;
    Counts Frame;  // grows until the frame is drawn
    Counts LastFrame;
    int64_t FramesDrawn = 0;

    void SetMarks(uint32_t index, uint8_t marks) {
        Element& element = Elements[index];
        if (!element.Drawn) return;
        if (element.Marks == 0) Marked.push_back(index);
        element.Marks |= marks;
    }
    void Touch(uint32_t index) {
        if (!std::exchange(Elements[index].Touched, true)) Touched.push_back(index);
    }
    void RowChanged(uint32_t index) {
        Touch(index);
        UploadRowLater(index);
    }
    void UploadRowLater(uint32_t index) {
        FirstChangedRow = std::min<size_t>(FirstChangedRow, index);
        EndOfChangedRows = std::max<size_t>(EndOfChangedRows, index + 1);
    }

    template <class Use>
    static void ForGraphics(const Object& object, const Use& use) {  // with the number of each one's element
        if (object._drawing == HasNothing) return;
        if (object._drawing != HasMore) return use(object._drawing);
        for (Component* component = object.FirstComponent(); component; component = Object::NextComponent(*component)) {
            if (!component->ActualType().IsA(Graphic::Type())) continue;
            if (const uint32_t index = static_cast<Graphic*>(component)->_element) use(index);
        }
    }

    // renderer_order.cpp
    void FindOrder();
    void Visit(Object& object, Inherited state);
    bool VisitMore(Object& object, Inherited& state, Inherited& below);
    static float OpacityOf(const Object& object, float above);  // for what is below it too
    void SetOpacity(Object& object, float above);
    void Undraw(Element& element);

    // renderer_meshes.cpp
    void UpdateMarked();
    void UpdatePlace(uint32_t index, const engine::Transform& transform);
    void UpdatePlaces(const Object& object);
    void UpdateMesh(uint32_t index);
    void UpdateLook(uint32_t index);
    bool HoldsScratch(const Element& element) const;
    void StoreMesh(uint32_t index);

    // renderer_clips.cpp
    void UpdateClips();
    ScreenExtent ExtentOf(uint32_t index) const;
    bool CanBeSeen(uint32_t index) const;
    void FindSeen();
    void CompareSeenOrder();

    // renderer_batches.cpp
    const std::shared_ptr<Texture>& MaskOf(uint32_t index) const { return Clips[Rows[index].Clip()].MaskTexture; }
    bool LookAlike(uint32_t one, uint32_t other) const;
    float RoomForTwoPictures(uint32_t index) const;
    int32_t CountChangesOfLook() const;
    Grouping GroupByLook() const;
    std::vector<uint32_t> GroupWithinBudget(int32_t changesOfLook);
    void FindSequence();
    void ArrangeArrays();
    bool CanFollow(const Batch& batch, uint32_t index) const;
    void SetPicture(uint32_t index, uint32_t picture);
    void MakeBatches();

    // renderer.cpp
    bool HasWork() const;
    void Update();
    void CompareMaterials();
    void Upload();
    void Draw();
};

}  // namespace morvik::engine

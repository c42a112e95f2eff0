#include "engine/drawing/renderer.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/gl_device.h"
#include "engine/drawing/image.h"
#include "engine/drawing/shader.h"
#include "engine/scene/world_service.h"

namespace morvik::engine {

namespace {

struct DrawStage : WorldService<DrawStage> {
    static constexpr auto Stage = &World::Draw;
    void Run() { Renderer::Current().DrawFrame(); }
};

// A rectangle of the screen.
struct Extent {
    Vector2 Min, Max;

    bool Meets(const Extent& other) const {
        return Min.x <= other.Max.x && Max.x >= other.Min.x && Min.y <= other.Max.y && Max.y >= other.Min.y;
    }
    void Cover(const Extent& other) {
        Min = {std::min(Min.x, other.Min.x), std::min(Min.y, other.Min.y)};
        Max = {std::max(Max.x, other.Max.x), std::max(Max.y, other.Max.y)};
    }
};

}  // namespace

// Every active graphic has an element: a row in the table of places, and a stretch of vertices and triangles in the two
// big arrays. The triangles stand in the sequence in which they are drawn, so that a batch is one stretch of them.
struct Renderer::State {
    // An object's note: nothing to draw, its one graphic's element, or that it has more than that.
    static constexpr uint32_t HasNothing = 0, HasMore = UINT32_MAX;

    enum Mark : uint8_t { MeshMark = 1, LookMark = 2, PlaceMark = 4 };

    struct Element {
        Graphic* Owner = nullptr;
        uint32_t Walk = 0;   // the last one that met it
        uint8_t Marks = 0;   // only while it is drawn
        bool Drawn = false;  // false below a canvas that is switched off
        bool ClippedAway = false;
        Vector2 Min, Max;    // of its mesh
        uint32_t FirstVertex = 0, VertexCapacity = 0;
        uint32_t FirstIndex = 0, IndexCapacity = 0, IndexCount = 0;
        std::shared_ptr<engine::Material> Material;
        std::shared_ptr<Texture> Picture;

        bool IsSeen() const { return IndexCount != 0 && !ClippedAway; }
    };

    // Elements of one look that can be drawn together.
    struct Group {
        uint32_t First;  // element
        Extent Covered;
    };

    struct Clip {
        Component* Mask = nullptr;
        uint32_t Outer = 0;
        Image* Picture = nullptr;              // of a sprite mask
        std::shared_ptr<Texture> MaskTexture;  // also of masks further out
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

    std::vector<uint32_t> Marked;  // elements with marks
    std::vector<Handle<Object>> MovedTrees;

    std::vector<uint32_t> Order;     // elements, the lowest first
    std::vector<uint32_t> Sequence;  // the same, as they are drawn
    bool Regrouped = false;          // the sequence holds only as long as nothing moves
    std::vector<Graphic*> Graphics;
    std::vector<std::pair<int32_t, uint32_t>> Unsorted;  // sorting order, element
    std::vector<Batch> Batches;
    uint32_t Walk = 0;
    bool SomeClippedAway = false;
    bool OrderDirty = true, IndicesDirty = false, BatchesDirty = false, Changed = true;

    void (*Backdrop)(GlDevice&) = nullptr;

    Mesh Scratch;
    Counts Frame;  // grows until the frame is drawn
    Counts LastFrame;

    void SetMarks(uint32_t index, uint8_t marks) {
        Element& element = Elements[index];
        if (!element.Drawn) return;
        if (element.Marks == 0) Marked.push_back(index);
        element.Marks |= marks;
    }
    void RowChanged(uint32_t index) {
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

    void FindOrder();
    void Visit(Object& object, Inherited state);
    bool VisitMore(Object& object, Inherited& state, Inherited& below);
    static float OpacityOf(const Object& object, float above);  // for what is below it too
    void SetOpacity(Object& object, float above);
    void Undraw(Element& element);

    void UpdateMarked();
    void UpdatePlace(uint32_t index, const engine::Transform& transform);
    void UpdatePlaces(const Object& object);
    void UpdateMesh(uint32_t index);
    void UpdateLook(uint32_t index);
    void StoreMesh(uint32_t index);
    void UpdateClips();
    void FindClippedAway();
    Extent ExtentOf(uint32_t index) const;
    const std::shared_ptr<Texture>& MaskOf(uint32_t index) const {
        return Clips[static_cast<size_t>(Rows[index].Clip)].MaskTexture;
    }
    bool LookAlike(uint32_t one, uint32_t other) const;
    int32_t CountChangesOfLook() const;
    std::vector<uint32_t> GroupByLook() const;
    void FindSequence();
    void ArrangeArrays();
    void MakeBatches();
    void Draw();
};

// ---- order ----

void Renderer::State::FindOrder() {
    OrderDirty = false;
    IndicesDirty = true;
    Walk++;
    Unsorted.clear();
    Clips.resize(1);
    for (Object* root : World::Current().Roots()) Visit(*root, {});
    const auto& byOrder = &std::pair<int32_t, uint32_t>::first;
    if (!std::ranges::is_sorted(Unsorted, {}, byOrder)) std::ranges::stable_sort(Unsorted, {}, byOrder);

    for (const uint32_t index : Order) {
        Element& element = Elements[index];
        if (element.Drawn && element.Walk != Walk) Undraw(element);
    }
    Order.clear();
    Graphics.clear();
    for (const auto& [order, index] : Unsorted) {
        Order.push_back(index);
        Graphics.push_back(Elements[index].Owner);
        if (Elements[index].Drawn) continue;
        Elements[index].Drawn = true;
        SetMarks(index, MeshMark | LookMark | PlaceMark);
    }
}

void Renderer::State::Visit(Object& object, Inherited state) {
    if (!object.ActiveInTree()) return;
    Inherited below = state;
    if (object._drawing == HasMore && !VisitMore(object, state, below)) return;
    if (state.OnCanvas) {
        ForGraphics(object, [&](uint32_t index) {
            Elements[index].Walk = Walk;
            Unsorted.emplace_back(state.SortingOrder, index);
            ElementRow& row = Rows[index];
            const float clip = Elements[index].Owner->Maskable() ? static_cast<float>(state.Clip) : 0;
            if (row.Opacity == state.Opacity && row.Clip == clip) return;
            row.Opacity = state.Opacity;
            row.Clip = clip;
            RowChanged(index);
        });
    }
    for (Object* child : object.Children()) Visit(*child, below);
}

// Canvases and groups count for the object itself, masks only below it. False when nothing of it is drawn.
bool Renderer::State::VisitMore(Object& object, Inherited& state, Inherited& below) {
    if (const Canvas* canvas = object.Get<Canvas>()) {
        if (!canvas->Enabled()) return false;
        state.OnCanvas = true;
        if (canvas->OverridesSorting()) state.SortingOrder = canvas->SortingOrder();
    }
    state.Opacity = OpacityOf(object, state.Opacity);
    below = state;
    const auto addClip = [&](Component& mask, Image* picture) {
        Clips.push_back({&mask, below.Clip, picture, nullptr});
        below.Clip = static_cast<uint32_t>(Clips.size() - 1);
    };
    if (RectMask* mask = object.Get<RectMask>(); mask && mask->Enabled()) addClip(*mask, nullptr);
    if (SpriteMask* mask = object.Get<SpriteMask>(); mask && mask->Enabled()) {
        addClip(*mask, object.Get<Image>());
        if (!mask->ShowMaskGraphic) state.Opacity = 0;  // it can still be hit
    }
    return true;
}

float Renderer::State::OpacityOf(const Object& object, float above) {
    const CanvasGroup* group = object._drawing == HasMore ? object.Get<CanvasGroup>() : nullptr;
    if (!group || !group->Enabled()) return above;
    return group->Alpha() * (group->IgnoreParentGroups ? 1 : above);
}

void Renderer::State::SetOpacity(Object& object, float above) {
    const float opacity = OpacityOf(object, above);
    const SpriteMask* mask = object._drawing == HasMore ? object.Get<SpriteMask>() : nullptr;
    const bool hidden = mask && mask->Enabled() && !mask->ShowMaskGraphic;
    ForGraphics(object, [&](uint32_t index) {
        Rows[index].Opacity = hidden ? 0 : opacity;
        RowChanged(index);
    });
    for (Object* child : object.Children()) SetOpacity(*child, opacity);
}

void Renderer::State::Undraw(Element& element) {
    UnusedVertices += element.VertexCapacity;
    element = {.Owner = element.Owner};
}

// ---- meshes and places ----

void Renderer::State::UpdateMarked() {
    for (const uint32_t index : std::exchange(Marked, {})) {
        const uint8_t marks = std::exchange(Elements[index].Marks, 0);
        if (marks & PlaceMark) UpdatePlace(index, Elements[index].Owner->Transform());
        if (marks & MeshMark) UpdateMesh(index);
        // A new mesh may come with another texture.
        if ((marks | Elements[index].Marks) & LookMark) UpdateLook(index);
    }
}

void Renderer::State::UpdatePlace(uint32_t index, const engine::Transform& transform) {
    const Matrix& matrix = transform.LocalToWorld();
    ElementRow& row = Rows[index];
    row.X = matrix.X.XY();
    row.Y = matrix.Y.XY();
    row.Origin = matrix.Origin.XY();
    RowChanged(index);
    Frame.MatricesUpdated++;
}

void Renderer::State::UpdatePlaces(const Object& object) {
    if (!object.ActiveInTree()) return;
    ForGraphics(object, [&](uint32_t index) { UpdatePlace(index, object.Transform()); });
    for (const Object* child : object.Children()) UpdatePlaces(*child);
}

void Renderer::State::UpdateMesh(uint32_t index) {
    Graphic* graphic = Elements[index].Owner;
    if (!graphic) return;
    Scratch.Clear();
    const bool filled = RunGuarded([this, graphic] {
        graphic->FillMesh(Scratch);
        for (Component* component = graphic->Owner().FirstComponent(); component;
             component = Object::NextComponent(*component)) {
            if (component->IsActive() && component->ActualType().IsA(MeshEffect::Type())) {
                static_cast<MeshEffect*>(component)->Modify(Scratch);
            }
        }
    });
    if (!filled) Scratch.Clear();
    Frame.MeshesFilled++;
    if (Elements[index].Owner == graphic) StoreMesh(index);
}

void Renderer::State::UpdateLook(uint32_t index) {
    const Graphic* graphic = Elements[index].Owner;
    if (!graphic) return;
    std::shared_ptr<engine::Material> material;
    std::shared_ptr<Texture> picture;
    RunGuarded([&] {
        material = graphic->DrawingMaterial();
        picture = graphic->DrawingTexture();
    });
    if (!material) material = Material::Default();
    Element& element = Elements[index];
    if (element.Material == material && element.Picture == picture) return;
    element.Material = std::move(material);
    element.Picture = std::move(picture);
    BatchesDirty = true;
}

void Renderer::State::StoreMesh(uint32_t index) {
    Element& element = Elements[index];
    const auto vertexCount = static_cast<uint32_t>(Scratch.Vertices().size());
    const auto indexCount = static_cast<uint32_t>(Scratch.Triangles().size());
    // What has grown once gets some room, since a text that counts up grows again.
    const auto capacity = [](uint32_t before, uint32_t needed) { return before == 0 ? needed : needed + needed / 2; };

    if (vertexCount > element.VertexCapacity) {
        UnusedVertices += element.VertexCapacity;
        element.VertexCapacity = capacity(element.VertexCapacity, vertexCount);
        element.FirstVertex = static_cast<uint32_t>(Vertices.size());
        Vertices.resize(Vertices.size() + element.VertexCapacity);
    }
    DeviceVertex* vertex = Vertices.data() + element.FirstVertex;
    element.Min = element.Max = vertexCount > 0 ? Scratch.Vertices()[0].Position.XY() : Vector2();
    for (const Vertex& own : Scratch.Vertices()) {
        *vertex++ = {own, index};
        element.Min = {std::min(element.Min.x, own.Position.x), std::min(element.Min.y, own.Position.y)};
        element.Max = {std::max(element.Max.x, own.Position.x), std::max(element.Max.y, own.Position.y)};
    }
    ChangedVertices.Add(element.FirstVertex, element.FirstVertex + vertexCount);

    if (indexCount > element.IndexCapacity) {
        element.IndexCapacity = capacity(element.IndexCapacity, indexCount);
        element.FirstIndex = static_cast<uint32_t>(Indices.size());
        Indices.resize(Indices.size() + element.IndexCapacity);
        IndicesDirty = true;
    }
    if ((element.IndexCount == 0) != (indexCount == 0)) BatchesDirty = true;
    element.IndexCount = indexCount;
    uint32_t* place = Indices.data() + element.FirstIndex;
    for (const uint16_t corner : Scratch.Triangles()) *place++ = element.FirstVertex + corner;
    std::fill(place, Indices.data() + element.FirstIndex + element.IndexCapacity,
              element.FirstVertex);  // draws nothing
    ChangedIndices.Add(element.FirstIndex, element.FirstIndex + element.IndexCapacity);
}

// ---- batches ----

Extent Renderer::State::ExtentOf(uint32_t index) const {
    const Element& element = Elements[index];
    const ElementRow& row = Rows[index];
    const Vector2 middle = (element.Min + element.Max) / 2, half = (element.Max - element.Min) / 2;
    const Vector2 centre = row.Origin + row.X * middle.x + row.Y * middle.y;
    const Vector2 reach{std::abs(row.X.x) * half.x + std::abs(row.Y.x) * half.y,
                        std::abs(row.X.y) * half.x + std::abs(row.Y.y) * half.y};
    return {centre - reach, centre + reach};
}

bool Renderer::State::LookAlike(uint32_t one, uint32_t other) const {
    return Elements[one].Material == Elements[other].Material && Elements[one].Picture == Elements[other].Picture &&
           MaskOf(one) == MaskOf(other);
}

int32_t Renderer::State::CountChangesOfLook() const {
    int32_t changes = 0;
    uint32_t last = 0;
    for (const uint32_t index : Order) {
        if (Elements[index].IsSeen()) changes += !LookAlike(index, std::exchange(last, index));
    }
    return changes;
}

// An element joins the lowest group of its look that it can reach without passing under anything that it touches.
std::vector<uint32_t> Renderer::State::GroupByLook() const {
    constexpr Extent Everywhere{{-1e9f, -1e9f}, {1e9f, 1e9f}};
    std::vector<Group> groups;
    std::vector<std::pair<size_t, uint32_t>> grouped;
    grouped.reserve(Order.size());
    for (const uint32_t index : Order) {
        size_t joined = groups.size();
        if (!Elements[index].IsSeen()) {
            grouped.emplace_back(SIZE_MAX, index);
            continue;
        }
        const Extent extent = Elements[index].Material->Shader().Roams() ? Everywhere : ExtentOf(index);
        for (size_t i = groups.size(); i-- > 0;) {
            if (LookAlike(groups[i].First, index)) joined = i;
            if (groups[i].Covered.Meets(extent)) break;
        }
        joined == groups.size() ? groups.push_back({index, extent}) : groups[joined].Covered.Cover(extent);
        grouped.emplace_back(joined, index);
    }
    std::ranges::stable_sort(grouped, {}, &std::pair<size_t, uint32_t>::first);
    std::vector<uint32_t> sequence;
    sequence.reserve(grouped.size());
    for (const auto& [group, index] : grouped) sequence.push_back(index);
    return sequence;
}

// A screen of few batches is drawn in its order, which costs nothing while things move.
void Renderer::State::FindSequence() {
    constexpr int32_t FewBatches = 40;
    Regrouped = CountChangesOfLook() > FewBatches;
    std::vector<uint32_t> sequence = Regrouped ? GroupByLook() : Order;
    IndicesDirty |= sequence != Sequence;
    Sequence = std::move(sequence);
}

// Puts the triangles into their sequence, and closes the gaps between the vertices when there are many.
void Renderer::State::ArrangeArrays() {
    IndicesDirty = false;
    BatchesDirty = true;
    const bool pack = UnusedVertices > 4096 && UnusedVertices > Vertices.size() / 2;
    std::vector<DeviceVertex> vertices;
    std::vector<uint32_t> indices;
    indices.reserve(Indices.size());
    for (const uint32_t index : Sequence) {
        Element& element = Elements[index];
        const uint32_t* from = Indices.data() + element.FirstIndex;
        element.FirstIndex = static_cast<uint32_t>(indices.size());
        indices.insert(indices.end(), from, from + element.IndexCapacity);
        if (!pack) continue;
        const auto first = static_cast<uint32_t>(vertices.size());
        vertices.insert(vertices.end(), Vertices.begin() + element.FirstVertex,
                        Vertices.begin() + element.FirstVertex + element.VertexCapacity);
        for (size_t i = element.FirstIndex; i < indices.size(); i++) indices[i] += first - element.FirstVertex;
        element.FirstVertex = first;
    }
    Indices = std::move(indices);
    ChangedIndices.Clear();
    ChangedIndices.Add(0, Indices.size());
    if (!pack) return;
    Vertices = std::move(vertices);
    UnusedVertices = 0;
    ChangedVertices.Clear();
    ChangedVertices.Add(0, Vertices.size());
}

void Renderer::State::MakeBatches() {
    BatchesDirty = false;
    Batches.clear();
    uint32_t last = 0;
    for (const uint32_t index : Sequence) {
        const Element& element = Elements[index];
        if (!element.IsSeen()) continue;
        if (!LookAlike(index, std::exchange(last, index)) || Batches.empty())
            Batches.push_back({element.Material, element.Picture, MaskOf(index), element.FirstIndex, 0});
        Batches.back().IndexCount = element.FirstIndex + element.IndexCapacity - Batches.back().FirstIndex;
    }
}

// ---- masks ----

void Renderer::State::UpdateClips() {
    std::vector<ClipRow> rows(Clips.size());
    for (size_t i = 1; i < Clips.size(); i++) {
        Clip& clip = Clips[i];
        auto texture = clip.Picture ? clip.Picture->DrawingTexture() : Clips[clip.Outer].MaskTexture;
        if (clip.Picture && !texture) texture = Texture::White();
        if (clip.MaskTexture != texture) BatchesDirty = true;
        clip.MaskTexture = std::move(texture);
        ClipRow& row = rows[i];
        row = rows[clip.Outer];
        const engine::Transform& transform = clip.Mask->Transform();
        const morvik::Rect rect = clip.Picture ? clip.Picture->DrawingRect() : transform.Rect();
        const Matrix& matrix = transform.LocalToWorld();
        const Vector2 corners[] = {matrix.Point(rect.Min()).XY(), matrix.Point({rect.XMin(), rect.YMax()}).XY(),
                                   matrix.Point(rect.Max()).XY(), matrix.Point({rect.XMax(), rect.YMin()}).XY()};
        const auto [minX, maxX] = std::ranges::minmax(corners, {}, &Vector2::x);
        const auto [minY, maxY] = std::ranges::minmax(corners, {}, &Vector2::y);
        row.Min = {std::max(row.Min.x, minX.x), std::max(row.Min.y, minY.y)};
        row.Max = {std::min(row.Max.x, maxX.x), std::min(row.Max.y, maxY.y)};
        if (!clip.Picture) continue;
        // From the screen into the picture's rectangle, and to shares of it.
        const Matrix toPicture = matrix.Inverse();
        const Vector2 size = rect.Size();
        row.MaskX = toPicture.X.XY() / size;
        row.MaskY = toPicture.Y.XY() / size;
        row.MaskOrigin = (toPicture.Origin.XY() - rect.Min()) / size;
        const auto& sprite = clip.Picture->ShownSprite();
        const morvik::Rect uv = sprite ? sprite->UvRect() : morvik::Rect{0, 0, 1, 1};
        row.MaskUvMin = uv.Min();
        row.MaskUvMax = uv.Max();
    }
    if (rows == ClipRows) return;
    ClipRows = std::move(rows);
    if (Device) Device->UploadClips(ClipRows);
}

// The rows of a long list that are out of view make no batches.
void Renderer::State::FindClippedAway() {
    if (Clips.size() == 1 && !SomeClippedAway) return;
    SomeClippedAway = false;
    for (const uint32_t index : Order) {
        Element& element = Elements[index];
        const ElementRow& row = Rows[index];
        bool away = false;
        if (row.Clip != 0) {
            const ClipRow& clip = ClipRows[static_cast<size_t>(row.Clip)];
            away = !ExtentOf(index).Meets({clip.Min, clip.Max});
        }
        if (std::exchange(element.ClippedAway, away) != away) BatchesDirty = true;
        SomeClippedAway |= away;
    }
}

// ---- the frame ----

void Renderer::State::Draw() {
    Device->Clear(Color::Black);
    if (Backdrop) Backdrop(*Device);
    Device->DrawBatches(Batches);
}

Renderer& Renderer::Current() {
    static Renderer& renderer = *new Renderer;  // outlives every graphic
    return renderer;
}

Renderer::Renderer() : _state(std::make_unique<State>()) {}
Renderer::~Renderer() = default;

void Renderer::Open(Target target, int32_t width, int32_t height, const std::string& title) {
    Close();
    State& state = *Current()._state;
    const auto open = [&](const char* name, const auto& make) {
        try {
            state.Device = std::make_unique<GlDevice>(make());
            state.Target = target;
        } catch (const std::exception& error) {
            EngineLog::Write(LogKind::Error, std::string("Cannot draw ") + name + ": " + error.what());
        }
    };
    if (target == Target::Window) {
        open("in a window", [&] { return GlContext::InWindow(width, height, title); });
        if (!state.Device) target = Target::OffScreen;
    }
    if (target == Target::OffScreen || target == Target::Pictures)
        open("off screen", [] { return GlContext::OffScreen(); });
    if (state.Device) {
        Device::Current().GraphicsName = state.Device->Name();
        Device::Current().GraphicsVendor = state.Device->Vendor();
    }
    Current().Resize(width, height);
    state.ChangedVertices.Add(0, state.Vertices.size());
    state.ChangedIndices.Add(0, state.Indices.size());
    state.FirstChangedRow = 0;
    state.EndOfChangedRows = state.Rows.size();
    state.ClipRows.clear();  // uploaded when they are next looked at
}

void Renderer::Close() {
    State& state = *Current()._state;
    state.Device.reset();
    state.Target = Target::None;
}

void Renderer::Resize(int32_t width, int32_t height) {
    Device& device = Device::Current();
    const bool notch = device.SafeArea.YMin() > 0;
    device.ScreenSize = {static_cast<float>(width), static_cast<float>(height)};
    device.SetNotch(notch);
    _state->Width = width;
    _state->Height = height;
    _state->Changed = true;
}

bool Renderer::DrawFrame() {
    State& state = *_state;
    state.LastFrame.MeshesFilled = 0;
    state.LastFrame.MatricesUpdated = 0;
    // The order may have been found already, for a pointer: then the arrays still wait.
    const bool changed = GlDevice::TakeChanged() || state.Changed || state.Backdrop || state.OrderDirty ||
                         state.IndicesDirty || !state.Marked.empty() || !state.MovedTrees.empty() ||
                         state.FirstChangedRow < state.EndOfChangedRows;
    if (!changed) return false;
    state.Changed = false;

    for (const Handle<Object>& moved : std::exchange(state.MovedTrees, {})) {
        if (moved) state.UpdatePlaces(*moved);
    }
    // A mesh that is filled may show or renew others; those that never come to rest do so over many frames.
    for (int32_t pass = 0; pass < 4 && (state.OrderDirty || !state.Marked.empty()); pass++) {
        if (state.OrderDirty) state.FindOrder();
        state.UpdateMarked();
    }
    state.UpdateClips();
    state.FindClippedAway();
    if (state.IndicesDirty || state.BatchesDirty || state.Regrouped) state.FindSequence();
    if (state.IndicesDirty) state.ArrangeArrays();
    if (state.BatchesDirty) state.MakeBatches();
    state.Frame.Elements = static_cast<int32_t>(state.Order.size());
    state.Frame.Batches = static_cast<int32_t>(state.Batches.size());
    state.LastFrame = std::exchange(state.Frame, {});
    const size_t firstRow = std::exchange(state.FirstChangedRow, SIZE_MAX);
    const size_t endOfRows = std::exchange(state.EndOfChangedRows, 0);
    if (!state.Device || state.Target == Target::Pictures) {
        state.ChangedVertices.Clear();
        state.ChangedIndices.Clear();
        return true;
    }

    GlDevice& device = *state.Device;
    device.UploadVertices(state.Vertices, state.ChangedVertices);
    device.UploadIndices(state.Indices, state.ChangedIndices);
    device.UploadElements(state.Rows, firstRow, endOfRows);
    if (state.Target == Target::Window) {
        device.DrawIntoWindow(state.Width, state.Height);
    } else {
        device.DrawIntoMemory(state.Width, state.Height);
    }
    state.Draw();
    device.Present();
    return true;
}

void Renderer::MarkChanged() { _state->Changed = true; }

void Renderer::SetBackdrop(void (*draw)(GlDevice& device)) {
    World::Current().Listen(this);
    DrawStage::Current();
    _state->Backdrop = draw;
    _state->Changed = true;
}

Picture Renderer::TakePicture() {
    State& state = *_state;
    if (!state.Device) return {};
    if (state.Target == Target::Pictures) {
        state.ChangedVertices.Add(0, state.Vertices.size());
        state.ChangedIndices.Add(0, state.Indices.size());
        state.Device->UploadVertices(state.Vertices, state.ChangedVertices);
        state.Device->UploadIndices(state.Indices, state.ChangedIndices);
        state.Device->UploadElements(state.Rows, 0, state.Rows.size());
    }
    state.Device->DrawIntoMemory(state.Width, state.Height);
    state.Draw();
    return state.Device->Read();
}

std::span<Graphic* const> Renderer::DrawingOrder() {
    if (_state->OrderDirty) _state->FindOrder();
    return _state->Graphics;
}

Renderer::Counts Renderer::LastFrame() const { return _state->LastFrame; }

// ---- what the components tell ----

void Renderer::Show(Graphic& graphic) {
    if (graphic._element != 0) return;
    State& state = *_state;
    if (state.Elements.size() == 1 + state.FreeElements.size()) {
        // The first one of this world.
        World::Current().Listen(this);
        DrawStage::Current();
    }
    if (state.FreeElements.empty()) {
        graphic._element = static_cast<uint32_t>(state.Elements.size());
        state.Elements.emplace_back();
        state.Rows.emplace_back();
    } else {
        graphic._element = state.FreeElements.back();
        state.FreeElements.pop_back();
    }
    state.Elements[graphic._element].Owner = &graphic;
    uint32_t& note = graphic.Owner()._drawing;
    note = note == State::HasNothing ? graphic._element : State::HasMore;
    state.OrderDirty = true;
}

void Renderer::Hide(Graphic& graphic) {
    if (graphic._element == 0) return;
    State& state = *_state;
    State::Element& element = state.Elements[graphic._element];
    state.Undraw(element);
    element = {};
    uint32_t& note = graphic.Owner()._drawing;
    if (note == graphic._element) note = State::HasNothing;
    state.FreeElements.push_back(std::exchange(graphic._element, 0));
    state.OrderDirty = true;
}

void Renderer::MeshChanged(Graphic& graphic) { _state->SetMarks(graphic._element, State::MeshMark); }

void Renderer::MaterialChanged(Graphic& graphic) { _state->SetMarks(graphic._element, State::LookMark); }

void Renderer::Moved(Object& subtree) {
    if (subtree._drawing != State::HasMore && subtree.ChildCount() == 0) {
        if (subtree._drawing != State::HasNothing) _state->UpdatePlace(subtree._drawing, subtree.Transform());
    } else if (subtree.ActiveInTree()) {
        _state->MovedTrees.emplace_back(subtree);
    }
}

void Renderer::OrderChanged(Object& subtree) {
    if (subtree.Get<Canvas>()) subtree._drawing = State::HasMore;
    _state->OrderDirty = true;
    Moved(subtree);  // another parent means another place
}

void Renderer::OpacityChanged(Object& subtree) {
    subtree._drawing = State::HasMore;
    if (_state->OrderDirty) return;  // all will be looked at
    _state->SetOpacity(subtree, subtree.Parent() ? CanvasGroup::AlphaOf(*subtree.Parent()) : 1);
}

void Renderer::MasksChanged(Object& subtree) {
    subtree._drawing = State::HasMore;
    _state->OrderDirty = true;
}

}  // namespace morvik::engine

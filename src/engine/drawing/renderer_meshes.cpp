// Brings the places, meshes and looks of single elements up to date.

#include <cstring>

#include "engine/drawing/renderer_state.h"

namespace morvik::engine {

void Renderer::State::UpdateMarked() {
    // The list is taken away before the loop, so marks set while a mesh is being filled go into a
    // new list and do not disturb this one. An element undrawn since it was marked has no marks
    // left and is passed over.
    for (const uint32_t index : std::exchange(Marked, {})) {
        const uint8_t marks = std::exchange(Elements[index].Marks, 0);
        if (marks & PlaceMark) UpdatePlace(index, Elements[index].Owner->Transform());
        if (marks & MeshMark) UpdateMesh(index);
        // A new mesh may come with another texture.
        if ((marks | Elements[index].Marks) & LookMark) UpdateLook(index);
    }
}

// Only the x and y parts are kept, so a move in depth alone changes nothing. An unchanged place
// returns before RowChanged and causes neither an upload nor another test of visibility.
void Renderer::State::UpdatePlace(uint32_t index, const engine::Transform& transform) {
    const Matrix& matrix = transform.LocalToWorld();
    ElementRow& row = Rows[index];
    Frame.MatricesUpdated++;
    if (row.X == matrix.X.XY() && row.Y == matrix.Y.XY() && row.Origin == matrix.Origin.XY()) return;
    row.X = matrix.X.XY();
    row.Y = matrix.Y.XY();
    row.Origin = matrix.Origin.XY();
    RowChanged(index);
}

void Renderer::State::UpdatePlaces(const Object& object) {
    // What is inactive can be left out: FindOrder undraws it, and marks its place again once it
    // comes back.
    if (!object.ActiveInTree()) return;
    ForGraphics(object, [&](uint32_t index) { UpdatePlace(index, object.Transform()); });
    for (const Object* child : object.Children()) UpdatePlaces(*child);
}

// Fills the shared Scratch and lets the active mesh effects change it, each working on the result
// of the one before. The mesh is stored only if it differs from what the element already holds, so
// filling it again with the same result leaves the arrays and batches alone.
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
    // A failure may leave half a mesh behind; an empty one is stored instead, and CanBeSeen then
    // rejects the element for having no indices.
    if (!filled) Scratch.Clear();
    Frame.MeshesFilled++;
    // The owner is compared again because the code run above may have taken the element from its
    // graphic.
    if (Elements[index].Owner == graphic && !HoldsScratch(Elements[index])) StoreMesh(index);
}

void Renderer::State::UpdateLook(uint32_t index) {
    const Graphic* graphic = Elements[index].Owner;
    if (!graphic) return;
    std::shared_ptr<engine::Material> material;
    std::shared_ptr<Texture> picture;
    // What could not be fetched stays null: the material is then replaced by the default one,
    // while a null picture is kept.
    RunGuarded([&] {
        material = graphic->DrawingMaterial();
        picture = graphic->DrawingTexture();
    });
    if (!material) material = Material::Default();
    Element& element = Elements[index];
    // This compares which objects they are, not what they contain, so a value changed within the
    // same material is not noticed here.
    if (element.Material == material && element.Picture == picture) return;
    element.Material = std::move(material);
    element.Picture = std::move(picture);
    Touch(index);
    BatchesDirty = true;
}

bool Renderer::State::HoldsScratch(const Element& element) const {
    if (Scratch.Vertices().size() != element.VertexCount || Scratch.Triangles().size() != element.IndexCount)
        return false;
    // Comparing bytes is stricter than comparing numbers: 0 and -0 count as different, which costs
    // no more than storing the mesh once more.
    const auto sameVertex = [](const Vertex& own, const DeviceVertex& held) {
        return std::memcmp(&own, &held.Own, sizeof(Vertex)) == 0;
    };
    // The mesh counts its corners from 0, the big array from its own start: corner 2 of an element
    // whose FirstVertex is 40 is held as 42.
    const auto sameCorner = [&](uint16_t own, uint32_t held) { return element.FirstVertex + own == held; };
    return std::equal(Scratch.Vertices().begin(), Scratch.Vertices().end(), Vertices.data() + element.FirstVertex,
                      sameVertex) &&
           std::equal(Scratch.Triangles().begin(), Scratch.Triangles().end(), Indices.data() + element.FirstIndex,
                      sameCorner);
}

// Writes Scratch into the element's stretches of the big arrays. A mesh that fits stays where it
// is; one that has outgrown its stretch moves to the end of the array. The vertices come first,
// because the indices are built from the final FirstVertex.
void Renderer::State::StoreMesh(uint32_t index) {
    Touch(index);
    Element& element = Elements[index];
    const auto vertexCount = static_cast<uint32_t>(Scratch.Vertices().size());
    const auto indexCount = static_cast<uint32_t>(Scratch.Triangles().size());
    // What has grown once gets some room, since a text that counts up grows again.
    const auto capacity = [](uint32_t before, uint32_t needed) { return before == 0 ? needed : needed + needed / 2; };

    // The old stretch is only counted as unused, not given to anyone else here. A first mesh of 4
    // vertices gets room for exactly 4; growing to 8 gets 12, so 12 still fit and 13 move again.
    if (vertexCount > element.VertexCapacity) {
        UnusedVertices += element.VertexCapacity;
        element.VertexCapacity = capacity(element.VertexCapacity, vertexCount);
        element.FirstVertex = static_cast<uint32_t>(Vertices.size());
        Vertices.resize(Vertices.size() + element.VertexCapacity);
    }
    element.VertexCount = vertexCount;
    DeviceVertex* vertex = Vertices.data() + element.FirstVertex;
    // Starting from the first vertex keeps the origin out of the box when the mesh lies away from
    // it.
    element.Min = element.Max = vertexCount > 0 ? Scratch.Vertices()[0].Position.XY() : Vector2();
    // Each vertex carries its element's number, which is also the number of its row in Rows.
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
        // A stretch at the end of the array no longer stands in the sequence of drawing, which
        // batches depend on.
        IndicesDirty = true;
    }
    element.IndexCount = indexCount;
    uint32_t* place = Indices.data() + element.FirstIndex;
    for (const uint16_t corner : Scratch.Triangles()) *place++ = element.FirstVertex + corner;
    // A batch is one stretch of indices and may run across this tail, where corners of a longer
    // earlier mesh would otherwise remain. With room for 18 and 12 in use, the last 6 become two
    // triangles without area.
    std::fill(place, Indices.data() + element.FirstIndex + element.IndexCapacity,
              element.FirstVertex);  // draws nothing
    ChangedIndices.Add(element.FirstIndex, element.FirstIndex + element.IndexCapacity);
}

}  // namespace morvik::engine

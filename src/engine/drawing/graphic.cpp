/*
 * The common part of what is drawn, and the effects that rewrite its mesh. A setter compares,
 * stores, and then tells the renderer only what has to be made anew; these messages are dropped
 * while _element is 0. An effect draws nothing itself: it marks the graphic on its object, and its
 * Modify later changes the filled mesh. Shadow and Outline do so by adding tinted, moved copies.
 */
#include "engine/drawing/graphic.h"

#include "engine/drawing/renderer.h"
#include "engine/scene/field_types.h"

namespace morvik::engine {

COMPONENT_FIELDS(Graphic) = {
    FIELD(_color),
    FIELD(_material),
    FIELD(_pointerTarget),
    FIELD(_maskable),
};

void Graphic::SetColor(morvik::Color color) {
    if (_color == color) return;
    _color = color;
    MarkMeshDirty();
}

void Graphic::SetMaterial(std::shared_ptr<engine::Material> material) {
    if (_material == material) return;
    _material = std::move(material);
    MarkMaterialDirty();
}

void Graphic::SetMaskable(bool maskable) {
    if (_maskable == maskable) return;
    _maskable = maskable;
    if (_element != 0) Renderer::Current().MasksChanged(Owner());
}

std::shared_ptr<engine::Material> Graphic::DrawingMaterial() const {
    return _material ? _material : engine::Material::Default();
}

bool Graphic::HitTest(Vector2) const { return true; }

void Graphic::MarkMeshDirty() {
    if (_element != 0) Renderer::Current().MeshChanged(*this);
}

void Graphic::MarkMaterialDirty() {
    if (_element != 0) Renderer::Current().MaterialChanged(*this);
}

void Graphic::MarkLayoutDirty() { Layout::MarkForRebuild(Transform()); }

void Graphic::OnEnabled() {
    Renderer::Current().Show(*this);
    MarkLayoutDirty();
}

void Graphic::OnDisabled() {
    Renderer::Current().Hide(*this);
    MarkLayoutDirty();
}

void Graphic::OnRectResized() { MarkMeshDirty(); }

void Graphic::OnCanvasChanged() {
    if (_element != 0) Renderer::Current().OrderChanged(Owner());
}

// It is not told which field changed, so both are marked.
void Graphic::OnFieldsChanged() {
    MarkMeshDirty();
    MarkMaterialDirty();
}

// ---- effects ----

COMPONENT_FIELDS(MeshEffect) = {};

void MeshEffect::MarkChanged() {
    // An effect without a graphic beside it does nothing.
    if (Graphic* graphic = Get<Graphic>()) graphic->MarkMeshDirty();
}

COMPONENT_FIELDS(Shadow) = {
    FIELD(_color),
    FIELD(_distance),
};

void Shadow::SetColor(morvik::Color color) {
    if (_color == color) return;
    _color = color;
    MarkChanged();
}

void Shadow::SetDistance(Vector2 distance) {
    if (_distance == distance) return;
    _distance = distance;
    MarkChanged();
}

// The copies come first among the triangles, so they lie behind; the mesh's own vertices keep their numbers.
void Shadow::AddCopies(Mesh& mesh, std::span<const Vector2> offsets) const {
    std::vector<Vertex>& vertices = mesh.Vertices();
    // A copy, because the mesh's own list is emptied below and filled again in the new order.
    const std::vector<uint16_t> own = mesh.Triangles();
    // Fixed before the loop, so that the second offset copies the mesh and not the first copy.
    // What earlier effects added counts as the mesh's own.
    const int32_t count = mesh.VertexCount();
    vertices.reserve(vertices.size() * (offsets.size() + 1));
    mesh.SetTriangles({});
    for (const Vector2 offset : offsets) {
        const int32_t first = mesh.VertexCount();
        for (int32_t i = 0; i < count; i++) {
            Vertex copy = vertices[static_cast<size_t>(i)];
            copy.Position += Vector3(offset);
            // The copy fades with the vertex: a shadow of 0.5 on a vertex with alpha 51 gets 0.5 *
            // 51 / 255 = 0.1.
            copy.Tint = _color.WithAlpha(_color.a * static_cast<float>(copy.Tint.a) / 255);
            vertices.push_back(copy);
        }
        for (size_t i = 0; i < own.size(); i += 3) {
            // For a mesh of 4 vertices the first copy starts at 4, so triangle 0 1 2 becomes 4 5
            // 6.
            mesh.AddTriangle(first + own[i], first + own[i + 1], first + own[i + 2]);
        }
    }
    for (size_t i = 0; i < own.size(); i += 3) mesh.AddTriangle(own[i], own[i + 1], own[i + 2]);
}

void Shadow::Modify(Mesh& mesh) { AddCopies(mesh, {&_distance, 1}); }

COMPONENT_FIELDS(Outline) = {};

void Outline::Modify(Mesh& mesh) {
    const Vector2 d = Distance();
    // One copy for each pair of signs: (1, -1) gives (1, -1), (1, 1), (-1, -1) and (-1, 1). A mesh
    // of 4 vertices grows to 20. When x or y is 0, the copies coincide in pairs.
    const Vector2 offsets[] = {d, {d.x, -d.y}, {-d.x, d.y}, {-d.x, -d.y}};
    AddCopies(mesh, offsets);
}

}  // namespace morvik::engine

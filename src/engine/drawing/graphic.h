#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/drawing/material.h"
#include "engine/drawing/mesh.h"
#include "engine/drawing/texture.h"
#include "engine/layout/canvas.h"
#include "engine/layout/layout.h"

namespace morvik::engine {

// Something that is seen, or only hit: base of images, texts and effects.
//
// It is drawn in the tree's order with one material and one texture. A change marks only what it touches; the mesh is
// filled anew before drawing when it is marked and the object is visible. Setting an unchanged value costs nothing.
class Graphic : public Component {
public:
    morvik::Color Color() const { return _color; }
    void SetColor(morvik::Color color);
    void SetAlpha(float alpha) { SetColor(_color.WithAlpha(alpha)); }

    // Own material, or none for the default one.
    const std::shared_ptr<engine::Material>& Material() const { return _material; }
    void SetMaterial(std::shared_ptr<engine::Material> material);

    bool PointerTarget() const { return _pointerTarget; }
    void SetPointerTarget(bool target) { _pointerTarget = target; }
    bool Maskable() const { return _maskable; }  // whether masks above clip it
    void SetMaskable(bool maskable);

    // What is drawn with; both may be overridden. Without a texture the material's own counts, and else white.
    virtual std::shared_ptr<engine::Material> DrawingMaterial() const;
    virtual std::shared_ptr<engine::Texture> DrawingTexture() const { return nullptr; }

    // Whether a point of the screen hits it; it is asked only for points inside the rectangle.
    virtual bool HitTest(Vector2 screenPoint) const;

    virtual std::string ShownText() const { return {}; }  // what it reads, for tours

    void MarkMeshDirty();
    void MarkLayoutDirty();
    void MarkMaterialDirty();  // another material or texture

protected:
    // Fills the empty mesh. Nothing drawn is fine: the graphic can still be hit.
    virtual void FillMesh(Mesh& mesh) = 0;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnRectResized() override;
    void OnCanvasChanged() override;
    void OnFieldsChanged() override;

private:
    friend class Renderer;

    morvik::Color _color = morvik::Color::White;
    std::shared_ptr<engine::Material> _material;
    bool _pointerTarget = true;
    bool _maskable = true;
    uint32_t _element = 0;  // the renderer's place for it

    COMPONENT(Graphic, Component)
};

// Rewrites a graphic's finished mesh, in the order of the components: shadows, outlines, gradients.
class MeshEffect : public Component {
public:
    virtual void Modify(Mesh& mesh) = 0;

protected:
    void MarkChanged();  // the graphic's mesh
    void OnEnabled() override { MarkChanged(); }
    void OnDisabled() override { MarkChanged(); }
    void OnFieldsChanged() override { MarkChanged(); }

    COMPONENT(MeshEffect, Component)
};

// A copy of the mesh behind it, moved by an offset.
class Shadow : public MeshEffect {
public:
    morvik::Color Color() const { return _color; }
    void SetColor(morvik::Color color);
    Vector2 Distance() const { return _distance; }
    void SetDistance(Vector2 distance);

    void Modify(Mesh& mesh) override;

protected:
    void AddCopies(Mesh& mesh, std::span<const Vector2> offsets) const;

private:
    morvik::Color _color{0, 0, 0, 0.5f};
    Vector2 _distance{0, -5};

    COMPONENT(Shadow, MeshEffect)
};

// Four copies around it.
class Outline : public Shadow {
public:
    void Modify(Mesh& mesh) override;
    COMPONENT(Outline, Shadow)
};

}  // namespace morvik::engine

/*
 * Each call aims the current device at this target before it draws or reads, since the device may
 * have been drawing elsewhere. What draws also marks the device as changed, which
 * Renderer::DrawFrame asks about.
 */
#include "engine/drawing/render_target.h"

#include "engine/drawing/gl_device.h"

namespace morvik::engine {

RenderTarget::RenderTarget(int32_t width, int32_t height) : Texture({width, height, {}}) {}

void RenderTarget::Clear(Color color) {
    GlDevice* device = GlDevice::Current();
    if (!device) return;
    device->DrawInto(*this);
    device->Clear(color);
    GlDevice::MarkChanged();
}

void RenderTarget::Draw(const Mesh& mesh, const Material& material) {
    GlDevice* device = GlDevice::Current();
    if (!device) return;
    device->DrawInto(*this);
    device->DrawMesh(mesh, material, nullptr);
    GlDevice::MarkChanged();
}

void RenderTarget::Copy(const std::shared_ptr<Texture>& source, const Material& material) {
    GlDevice* device = GlDevice::Current();
    if (!device) return;
    device->DrawInto(*this);
    Mesh mesh;
    mesh.AddQuad({0, 0, 1, 1}, {0, 0, 1, 1}, {255, 255, 255});
    // Only this pair of blends counts as none of its own; with another, the quad is blended with
    // what is there.
    const bool usual =
        material.SourceBlend() == Blend::SourceAlpha && material.DestinationBlend() == Blend::OneMinusSourceAlpha;
    device->DrawMesh(mesh, material, source.get(), !usual);
    GlDevice::MarkChanged();
}

Picture RenderTarget::ReadBack() const {
    GlDevice* device = GlDevice::Current();
    if (!device) return {};
    // Reading needs the device aimed here just as drawing does, but it marks no change.
    device->DrawInto(*const_cast<RenderTarget*>(this));
    return device->Read();
}

}  // namespace morvik::engine

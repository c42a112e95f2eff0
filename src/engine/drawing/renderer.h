#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "engine/drawing/graphic.h"
#include "engine/scene/world.h"

namespace morvik::engine {

class GlDevice;

// Keeps what the active graphics look like and draws it. Nothing changed costs next to nothing: meshes are kept in the
// space of their rectangles, and a moved element costs its new matrix.
//
// The device is OpenGL ES 3, in a window or off screen without a display. Without any device all but the pixels works.
class Renderer final : public TreeListener {
public:
    enum class Target { None, Pictures, OffScreen, Window };  // Pictures: off screen, drawn only when one is taken

    static Renderer& Current();  // without a device until one is opened

    // Once at start-up. A target that cannot be had is a clear line in the log, and the next simpler one.
    static void Open(Target target, int32_t width, int32_t height, const std::string& title = {});
    static void Close();

    void Resize(int32_t width, int32_t height);  // the device's screen has this size from now on; a notch stays
    // Brings matrices and meshes up to date and draws; the last stage of every frame. Nothing is drawn when the picture
    // would be the same: false, and whoever runs the frames has to wait by himself for the next one.
    bool DrawFrame();
    void MarkChanged();     // the next frame is drawn in any case: the window was covered, the device was lost
    Picture TakePicture();  // of the last frame; empty without a device

    // Called in every frame before the canvases are drawn; none: nobody. Where the three-dimensional scene comes in.
    void SetBackdrop(void (*draw)(GlDevice& device));

    // All that is drawn or can be hit, the lowest first, as the tree is now.
    std::span<Graphic* const> DrawingOrder();

    // For tests and measurements: the last frame.
    struct Counts {
        int32_t Elements = 0;  // that are drawn
        int32_t Batches = 0;
        int32_t MeshesFilled = 0;
        int32_t MatricesUpdated = 0;
    };
    Counts LastFrame() const;
    int64_t FramesDrawn() const;  // so far; without a device, those that would have been

    // What the components tell it.
    void Show(Graphic& graphic);
    void Hide(Graphic& graphic);
    void MeshChanged(Graphic& graphic);
    void MaterialChanged(Graphic& graphic);
    void Moved(Object& subtree) override;         // place, scale, rotation
    void OrderChanged(Object& subtree) override;  // also canvases and their sorting orders
    void OpacityChanged(Object& subtree);
    void MasksChanged(Object& subtree);

private:
    Renderer();
    ~Renderer() override;

    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace morvik::engine

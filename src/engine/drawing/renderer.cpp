/*
 * Brings what the components report onto the screen. Most reports only leave marks in the state;
 * DrawFrame works them off together, uploads what differs and draws, or leaves it when the picture
 * would be the same. The arrays belong to the state and not to the device, so they are kept up
 * without one, and Open has a new device receive them whole. Element 0 stands for no element: a
 * graphic with that number is not shown.
 */
#include "engine/drawing/renderer.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/device/device.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/renderer_state.h"
#include "engine/scene/world_service.h"

namespace morvik::engine {

namespace {

struct DrawStage : WorldService<DrawStage> {
    static constexpr auto Stage = &World::Draw;
    void Run() { Renderer::Current().DrawFrame(); }
};

// The driver keeps compiled shaders in files that it has mapped. One that finds no room on the disk ends the game.
void KeepNoShadersOnFullDisk() {
    constexpr uintmax_t LeastRoom = 64 << 20;
    const char *const cache = std::getenv("XDG_CACHE_HOME"), *const home = std::getenv("HOME");
    const std::string folder = cache && *cache ? cache : home ? home : "";
    std::error_code unknown;  // counts as room enough
    const std::filesystem::space_info disk = std::filesystem::space(folder, unknown);
    // On an error space() fills its fields with the largest number, which is not below LeastRoom,
    // 67,108,864 bytes. The 0 leaves a setting from outside as it is. Open calls this before it
    // makes a context, so that the driver finds the variable.
    if (disk.available < LeastRoom) setenv("MESA_SHADER_CACHE_DISABLE", "true", 0);
}

// The disk may also fill up later, and the driver's mapped file takes its room only page by page.
void ReserveRoomForShaders() {
    std::ifstream mapped("/proc/self/maps");
    for (std::string line; std::getline(mapped, line);) {
        if (line.find(" rw-s ") == line.npos || line.find("shader_cache") == line.npos) continue;
        const std::string path = line.substr(line.find('/'));
        std::error_code gone;
        const uintmax_t size = std::filesystem::file_size(path, gone);
        const int file = gone ? -1 : open(path.c_str(), O_RDWR | O_CLOEXEC);
        if (file < 0) continue;
        // Gives blocks to the holes within the file's present size and leaves its contents alone.
        // Without them, the first write to such a page on a full disk raises SIGBUS.
        posix_fallocate(file, 0, static_cast<off_t>(size));
        close(file);
    }
}

}  // namespace

// ---- the frame ----

// The order may have been found already, for a pointer: then the arrays still wait.
bool Renderer::State::HasWork() const {
    return Changed || OrderDirty || IndicesDirty || !Marked.empty() || !MovedTrees.empty() || !Touched.empty();
}

void Renderer::State::Update() {
    for (const Handle<Object>& moved : std::exchange(MovedTrees, {})) {
        if (moved) UpdatePlaces(*moved);
    }
    // A mesh that is filled may show or renew others; those that never come to rest do so over many frames.
    for (int32_t pass = 0; pass < 4 && (OrderDirty || !Marked.empty()); pass++) {
        if (OrderDirty) FindOrder();
        UpdateMarked();
    }
    UpdateClips();
    FindSeen();
    // The steps hand work on to each other: FindSequence can ask for new indices or batches, and
    // ArrangeArrays asks for batches because it sets each FirstIndex anew. Hence MakeBatches comes
    // last. Grouping depends on where elements lie, so while it is in use any change has the
    // sequence looked at again.
    if (IndicesDirty || BatchesDirty) CompareSeenOrder();
    if (IndicesDirty || BatchesDirty || (Regrouped && Changed)) FindSequence();
    if (IndicesDirty) ArrangeArrays();
    if (BatchesDirty) MakeBatches();
    Frame.Elements = static_cast<int32_t>(Order.size());
    Frame.Batches = static_cast<int32_t>(Batches.size());
    LastFrame = std::exchange(Frame, {});
}

// Versions only grow, so their sum tells whether a material that is seen has changed.
void Renderer::State::CompareMaterials() {
    uint64_t versions = 0;
    for (const Batch& batch : Batches) versions += batch.Material->Version();
    Changed |= std::exchange(MaterialVersions, versions) != versions;
}

// All that has changed since the last upload, however many frames ago that was.
void Renderer::State::Upload() {
    Device->UploadVertices(Vertices, ChangedVertices);
    Device->UploadIndices(Indices, ChangedIndices);
    Device->UploadElements(Rows, std::exchange(FirstChangedRow, SIZE_MAX), std::exchange(EndOfChangedRows, 0));
}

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
    KeepNoShadersOnFullDisk();
    State& state = *Current()._state;
    // Takes a function instead of a context, so that a failure while making one is caught here and
    // Device stays empty. The target is captured by reference: once the window has failed,
    // OffScreen is what gets noted.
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
        ReserveRoomForShaders();
        Device::Current().GraphicsName = state.Device->Name();
        Device::Current().GraphicsVendor = state.Device->Vendor();
    }
    Current().Resize(width, height);
    // A new device has nothing yet, so vertices, indices and rows are marked from end to end.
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
    // Asked while the safe area still belongs to the old size, and set again once the new one is
    // known.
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
    // TakeChanged stands first so that its note is taken even with a backdrop, which has every
    // frame drawn.
    state.Changed |= GlDevice::TakeChanged() || state.Backdrop;
    if (state.HasWork()) state.Update();
    state.CompareMaterials();
    if (!std::exchange(state.Changed, false)) return false;
    state.FramesDrawn++;
    // For Pictures the changes stay marked until TakePicture uploads them.
    if (!state.Device || state.Target == Target::Pictures) return true;

    state.Upload();
    if (state.Target == Target::Window) {
        state.Device->DrawIntoWindow(state.Width, state.Height);
    } else {
        state.Device->DrawIntoMemory(state.Width, state.Height);
    }
    state.Draw();
    state.Device->Present();
    return true;
}

void Renderer::MarkChanged() { _state->Changed = true; }

void Renderer::SetBackdrop(void (*draw)(GlDevice& device)) {
    // As in Show: the frames have to run for a backdrop even when there is no graphic.
    World::Current().Listen(this);
    DrawStage::Current();
    _state->Backdrop = draw;
    _state->Changed = true;
}

Picture Renderer::TakePicture() {
    State& state = *_state;
    if (!state.Device) return {};
    state.Upload();
    state.Device->DrawIntoMemory(state.Width, state.Height);
    state.Draw();
    return state.Device->Read();
}

std::span<Graphic* const> Renderer::DrawingOrder() {
    if (_state->OrderDirty) _state->FindOrder();
    return _state->Graphics;
}

Renderer::Counts Renderer::LastFrame() const { return _state->LastFrame; }

int64_t Renderer::FramesDrawn() const { return _state->FramesDrawn; }

// ---- what the components tell ----

void Renderer::Show(Graphic& graphic) {
    if (graphic._element != 0) return;
    State& state = *_state;
    // Elements holds number 0, those in use and the free ones: with 6 entries and 5 free, none is
    // in use. This has to be asked before a number is taken.
    if (state.Elements.size() == 1 + state.FreeElements.size()) {
        // The first one of this world.
        World::Current().Listen(this);
        DrawStage::Current();
    }
    if (state.FreeElements.empty()) {
        graphic._element = static_cast<uint32_t>(state.Elements.size());
        state.Elements.emplace_back();
        state.Rows.emplace_back();
        state.RowChanged(graphic._element);
    } else {
        graphic._element = state.FreeElements.back();
        state.FreeElements.pop_back();
    }
    state.Elements[graphic._element].Owner = &graphic;
    uint32_t& note = graphic.Owner()._drawing;
    // The note on an object is the number of its one graphic, or HasMore from the second on. From
    // it Moved knows whether one matrix will do.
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
    // HasMore stays, because the note does not tell how many graphics are left.
    if (note == graphic._element) note = State::HasNothing;
    state.FreeElements.push_back(std::exchange(graphic._element, 0));
    state.OrderDirty = true;
}

void Renderer::MeshChanged(Graphic& graphic) { _state->SetMarks(graphic._element, State::MeshMark); }

void Renderer::MaterialChanged(Graphic& graphic) { _state->SetMarks(graphic._element, State::LookMark); }

void Renderer::Moved(Object& subtree) {
    // A leaf with at most one graphic gets its new place at once. Anything larger waits for
    // Update, and is not even noted while inactive.
    if (subtree._drawing != State::HasMore && subtree.ChildCount() == 0) {
        if (subtree._drawing != State::HasNothing) _state->UpdatePlace(subtree._drawing, subtree.Transform());
    } else if (subtree.ActiveInTree()) {
        _state->MovedTrees.emplace_back(subtree);
    }
}

void Renderer::OrderChanged(Object& subtree) {
    // Keeps Moved from taking the short way for a canvas, even one without children.
    if (subtree.Get<Canvas>()) subtree._drawing = State::HasMore;
    _state->OrderDirty = true;
    Moved(subtree);  // another parent means another place
}

void Renderer::OpacityChanged(Object& subtree) {
    subtree._drawing = State::HasMore;
    if (_state->OrderDirty) return;  // all will be looked at
    // Starts from the opacity that the parents already give, or from 1 at the root.
    _state->SetOpacity(subtree, subtree.Parent() ? CanvasGroup::AlphaOf(*subtree.Parent()) : 1);
}

void Renderer::MasksChanged(Object& subtree) {
    subtree._drawing = State::HasMore;
    _state->OrderDirty = true;
}

}  // namespace morvik::engine

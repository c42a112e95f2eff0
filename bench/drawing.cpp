/*
 * Times how long the engine takes to prepare a frame of many graphics, against Dear ImGui building
 * the same layout. One Screen is made on first use and shared by the four engine functions, which
 * change positions, one sprite or nothing and then run a frame. What one of them moves stays moved
 * for the next. The ImGui function keeps only its context and adds all the graphics anew at each
 * call.
 */
#include <imgui/imgui.h>

#include <string>
#include <vector>

#include "bench/figures.h"
#include "bench/shared_world.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/drawing/renderer.h"

// A screen of 2,000 graphics: icons, every fourth a framed panel, every fourth a label. Only the processor's part is
// timed: everything up to the arrays that a graphics device draws.

namespace morvik::engine {

namespace {

constexpr int32_t Count = 2000, Columns = 40;
constexpr const char* Label = "Level 123";

enum Kind { Icon, Panel, OtherIcon, Text };
Kind KindOf(int32_t index) { return static_cast<Kind>(index % 4); }
// The integer division gives the row: index 43 is column 3 of row 1, at (81, 38). The last graphic
// ends at 1078 by 1898, inside the 1080 by 1920 that ImGui is given.
Vector2 PlaceOf(int32_t index) { return {index % Columns * 27.0f, index / Columns * 38.0f}; }

struct Screen {
    Screen() {
        Clock::Use(std::make_shared<ManualClock>());
        Object& canvas = Object::Create("Canvas");
        canvas.Add<Canvas>();
        Panel = &Object::Create("panel", &canvas);
        Panel->Transform().SetAnchors({0, 0}, {0, 0});  // all of them on the screen: what is not seen costs less
        // Both sprites lie side by side on one texture, so changing from one to the other does not
        // change the texture.
        const auto page = std::make_shared<Texture>(Picture{64, 64, std::vector<Color32>(64 * 64)});
        for (float x : {0.0f, 32.0f}) {
            Sprites.push_back(std::make_shared<Sprite>(page, Rect{x, 0, 32, 32}, Vector2(), Vector4{8, 8, 8, 8}));
        }
        for (int32_t i = 0; i < Count; i++) {
            Object& object = Object::Create("graphic", Panel);
            object.Transform().SetSizeDelta({25, 36});
            object.Transform().SetAnchoredPosition(PlaceOf(i));
            Objects.push_back(&object);
            if (KindOf(i) == Text) {
                Mesh letters;
                // Eight quads, 3 units apart, stand for the eight visible letters of Label; its
                // space needs none.
                for (float x = 0; x < 8; x++) letters.AddQuad({x * 3, 0, 3, 6}, {0, 0, 0.1f, 0.1f}, {255, 255, 255});
                MeshImage& text = object.Add<MeshImage>();
                text.SetMesh(letters);
                text.SetTexture(page);
            } else {
                Image& image = object.Add<Image>();
                image.SetSprite(Sprites[0]);
                // The qualified name is needed because the member Panel hides the enumerator of
                // that name in here.
                if (KindOf(i) == engine::Panel) image.SetMode(ImageMode::Sliced);
            }
        }
        // The first frame over the new objects belongs to the set-up, so later calls time only
        // frames that follow it.
        Frames.RunFrame();
    }

    World& Frames = bench::SharedWorld();
    Object* Panel;
    std::vector<Object*> Objects;
    std::vector<std::shared_ptr<Sprite>> Sprites;
    int32_t Step = 0;

    // The screen is never deleted, so its destructor does not run at exit, when other statics may
    // already be gone. Step grows with each call and gives the callers a value that changes.
    static Screen& Shown() {
        static Screen& screen = *new Screen;
        screen.Step++;
        return screen;
    }
    int32_t Draw() {
        Frames.RunFrame();
        return Renderer::Current().LastFrame().Batches;
    }
};

int32_t StandStill() { return Screen::Shown().Draw(); }

int32_t MoveAll() {
    Screen& screen = Screen::Shown();
    // The shift runs from 1 to 7 and starts over: step 6 gives 7, step 7 gives 1. Two steps in a
    // row never give the same shift, so repeated calls really move the graphics.
    const Vector2 shift{screen.Step % 7 + 1.0f, 0};
    for (int32_t i = 0; i < Count; i++) {
        screen.Objects[static_cast<size_t>(i)]->Transform().SetAnchoredPosition(PlaceOf(i) + shift);
    }
    return screen.Draw();
}

int32_t MovePanel() {
    Screen& screen = Screen::Shown();
    // Only the parent is moved; the graphics keep their own anchored positions.
    screen.Panel->Transform().SetAnchoredPosition({screen.Step % 7 + 1.0f, 0});
    return screen.Draw();
}

int32_t ChangeOneSprite() {
    Screen& screen = Screen::Shown();
    // The index must be that of an icon or a panel: 1000 % 4 is 0, an icon. A label has a
    // MeshImage and no Image.
    screen.Objects[1000]->Get<Image>()->SetSprite(screen.Sprites[static_cast<size_t>(screen.Step % 2)]);
    return screen.Draw();
}

int32_t DrawWithImGui() {
    [[maybe_unused]] static const bool ready = [] {
        ImGui::CreateContext();
        ImGuiIO& io = ImGui::GetIO();
        io.DisplaySize = {1080, 1920};
        io.IniFilename = nullptr;
        io.BackendFlags |= ImGuiBackendFlags_RendererHasVtxOffset;
        unsigned char* pixels;
        int width, height;
        // Asking for the pixels makes ImGui build its font atlas, which has to exist before the
        // first NewFrame. The pixels themselves are not used.
        io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
        return true;
    }();
    // ImGui wants a time step above zero for each frame after the first.
    ImGui::GetIO().DeltaTime = 1.0f / 60;
    ImGui::NewFrame();
    ImDrawList& list = *ImGui::GetBackgroundDrawList();
    // A made-up id is enough, since no device draws the lists.
    const auto texture = reinterpret_cast<ImTextureID>(1);
    for (int32_t i = 0; i < Count; i++) {
        const Vector2 at = PlaceOf(i);
        if (KindOf(i) == Text) {
            list.AddText({at.x, at.y}, IM_COL32_WHITE, Label);
        } else if (KindOf(i) == Panel) {
            // The nine parts of a sliced panel: corners of 8 units, with the middle stretched to
            // fill 25 by 36. In the texture 8 of 32 pixels is 0.25, which matches the border of
            // the engine's sprites.
            const float x[] = {0, 8, 17, 25}, y[] = {0, 8, 28, 36}, uv[] = {0, 0.25f, 0.75f, 1};
            for (int row = 0; row < 3; row++) {
                for (int column = 0; column < 3; column++) {
                    list.AddImage(texture, {at.x + x[column], at.y + y[row]}, {at.x + x[column + 1], at.y + y[row + 1]},
                                  {uv[column], uv[row]}, {uv[column + 1], uv[row + 1]});
                }
            }
        } else {
            list.AddImage(texture, {at.x, at.y}, {at.x + 25, at.y + 36});
        }
    }
    ImGui::Render();
    return ImGui::GetDrawData()->TotalVtxCount;
}

// Where little or nothing changes, the target is a tenth of ImGui's full rebuild; where everything
// moves, the same time is allowed.
const bench::Figure Figures[] = {
    {"draw 2,000 still graphics : Dear ImGui builds them", 0.1, StandStill, DrawWithImGui},
    {"draw 2,000 graphics that all move : Dear ImGui builds them", 1, MoveAll, DrawWithImGui},
    {"draw 2,000 graphics on a panel that moves : Dear ImGui builds them", 1, MovePanel, DrawWithImGui},
    {"change one sprite among 2,000 : Dear ImGui builds them", 0.1, ChangeOneSprite, DrawWithImGui},
};

}  // namespace

}  // namespace morvik::engine

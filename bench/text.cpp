/*
 * Measures how fast a page of text is broken into lines and turned into a mesh, with Dear ImGui
 * doing the same page at the same size and width as the peer. Both sides take their text from Page
 * and keep fonts and buffers in statics, so that after the first call just the layout is measured.
 */
#include <imgui/imgui.h>
#include <imgui/imgui_internal.h>

#include "app/registered_types.h"
#include "bench/figures.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/text/text_mesh.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {
namespace {

const std::string& Page() {
    // The sentence has 64 characters, so the loop stops after 32 rounds at 2,048, and the cut to
    // 2,000 ends the page in the middle of a sentence.
    static const std::string page = [] {
        std::string text;
        while (text.size() < 2000) text += "The robots took our last box of doughnuts, so gather the squad. ";
        return text.substr(0, 2000);
    }();
    return page;
}

// Without an outline, as the peer's.
int32_t MeshPage() {
    // Must stay the first static: it registers the types before the font manager and the styles
    // are asked for anything.
    static const TextBuilder text = [] {
        RegisterAllTypes();
        TextBuilder built;
        built.Append(Page());
        return built;
    }();
    static DynamicFont& font = *FontManager::GetDynamicFont(UiStyles::Instance().DefaultFont);
    static const TextLook look{.FontSize = 30, .HorizontalWrap = HorizontalWrapMode::Wrap};
    static engine::Mesh mesh;
    static std::vector<Vector3> lineEnds;
    TextMesh{text, font, look, {0, 0, 984, 1920}}.Fill(mesh, lineEnds);
    return mesh.VertexCount();
}

size_t SetSamePage() {
    // Runs on every call, as this function may be the first to need the types.
    RegisterAllTypes();
    static FreetypeText* const text = new FreetypeText;
    text->SetText(Page());
    return text->Builder().Codes().size();
}

int32_t ImGuiMeshesPage() {
    static ImFontAtlas atlas;
    static ImDrawListSharedData* const shared = [] {
        atlas.AddFontDefault();
        atlas.Build();
        return new ImDrawListSharedData;
    }();
    static ImDrawList list(shared);
    list._ResetForNewFrame();
    // The reset has emptied the list's stacks. AddText expects the atlas's texture to be the
    // current one, and it leaves out lines beyond the clip rectangle; 4000 leaves room for 133
    // lines of height 30.
    list.PushTextureID(atlas.TexID);
    list.PushClipRect({0, 0}, {1080, 4000});
    list.AddText(atlas.Fonts[0], 30, {0, 0}, IM_COL32_WHITE, Page().c_str(), Page().c_str() + Page().size(), 984);
    return list.VtxBuffer.Size;
}

const bench::Figure TextFigures[] = {
    {"break and mesh a page of 2,000 letters : Dear ImGui does", 4, MeshPage, ImGuiMeshesPage},
    {"set that page again, unchanged : Dear ImGui meshes it", 0.01, SetSamePage, ImGuiMeshesPage},
};

}  // namespace
}  // namespace morvik

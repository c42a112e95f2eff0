/*
 * Gathers what a FreetypeText is drawn with and hands it to the TextMesh overload, which lays it
 * out; without canvas, font or codes the answer is the default fit.
 */
#include "ui/toolkit/text/text_fit.h"

#include "engine/layout/canvas.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/text/text_mesh.h"

namespace morvik {

TextFit TextFit::Of(const FreetypeText& text) {
    const engine::Canvas* const canvas = engine::Canvas::Of(text.Owner());
    DynamicFont* const font = FontManager::GetDynamicFont(text.Font());
    if (!canvas || !font || text.Builder().Codes().empty()) return {};
    return Of({text.Builder(), *font, text.Look(), text.Transform().Rect(), canvas->ScaleFactor()},
              text.PreferredWidth());
}

}  // namespace morvik

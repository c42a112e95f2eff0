/*
 * Looks up a colour by name in the palette's text and applies the opacity that may follow the name
 * after a colon.
 */
#include "engine/drawing/palette.h"

#include <cstdlib>
#include <string>

#include "core/support/errors.h"
#include "core/support/parse_number.h"
#include "engine/assets/assets.h"

namespace morvik::engine {

// The packer writes the file, a line for each colour: "night 241737".
std::optional<Color> Palette::Find(std::string_view name) {
    const size_t colon = name.find(':');
    // An opacity that is no number makes the whole lookup fail instead of counting as 1.
    const std::optional<float> opacity = colon == name.npos ? 1.0f : ParseNumber<float>(name.substr(colon + 1));
    const auto palette = Assets::Load<TextAsset>("art/palette");
    if (!palette || !opacity) return std::nullopt;
    // The line break and the space enclose the full name, so "red" does not find "red-dark".
    const std::string key = '\n' + std::string(name.substr(0, colon)) + ' ';
    const size_t line = palette->Text.find(key);
    if (line == std::string::npos) return std::nullopt;
    // Parsing stops at the end of the line: 241737 becomes 36, 23, 55.
    const unsigned long bits = std::strtoul(palette->Text.c_str() + line + key.size(), nullptr, 16);
    const auto byte = [bits](int shift) { return static_cast<uint8_t>(bits >> shift); };
    return Color(Color32(byte(16), byte(8), byte(0))).WithAlpha(*opacity);
}

Color Palette::Get(std::string_view name) {
    if (const std::optional<Color> color = Find(name)) return *color;
    throw ArgumentException("The palette has no colour \"" + std::string(name) + "\"");
}

}  // namespace morvik::engine

#pragma once

namespace morvik {

class FreetypeText;
struct TextMesh;

// How a text lies in its rectangle as it is drawn.
struct TextFit {
    float Scale = 1;         // below 1: shrunk to its room
    bool IsCutOff = false;   // its end is missing
    bool SticksOut = false;  // over the sides, or by half a line below and above

    static TextFit Of(const FreetypeText& text);
    static TextFit Of(const TextMesh& text, float width);  // which it has on one line
};

}  // namespace morvik

#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/support/vectors.h"
#include "ui/toolkit/text/text_builder.h"

namespace morvik {

class FreetypeFont;

// Lines of codes in logical order. One that ends a paragraph ends with CommandLineEnd.
struct WrappedText {
    std::vector<int32_t> Codes;
    std::vector<size_t> LineEnds;
    bool LastLineWrapped = false;  // the last break was no line feed

    size_t LineCount() const { return LineEnds.size(); }
    std::span<const int32_t> Line(size_t index) const {
        return std::span(Codes).first(LineEnds[index]).subspan(index == 0 ? 0 : LineEnds[index - 1]);
    }
    int32_t CharacterCount(size_t line) const;
    bool HasLonelyLastLine() const;  // it holds hardly more than a letter or an emoji
};

struct WrapSettings {
    FreetypeFont* Font = nullptr;
    int32_t FontSize = 0;  // canvas units, as line spacing and bounds
    HorizontalWrapMode HorizontalWrap = HorizontalWrapMode::Overflow;
    VerticalWrapMode VerticalWrap = VerticalWrapMode::Overflow;
    int32_t LineSpacing = 0;
    int32_t CharacterSpacing = 0;  // pixels
    float ScaleFactor = 1;         // pixels per unit
    Vector2 Bounds;
};

// Cuts a text into lines: at spaces, after hyphens, at soft breaks, beside ideographs and kana, though not before
// closing punctuation or small kana, and anywhere in a word that is wider than the box. Bullets indent their lines;
// what is cut off ends in "...".
class LineBreaker {
public:
    static constexpr float SmallestScale = 0.25f;

    // Replaces the result and uses its memory again.
    static void Wrap(const TextBuilder& text, const WrapSettings& settings, WrappedText& result);
    // Wraps the text anew, ever smaller, while its last line is lonely. Answers its scale.
    static float ShrinkLonelyLastLine(const TextBuilder& text, WrapSettings& settings, WrappedText& result,
                                      float scale = 1);
    static float GetLongestWordWidth(const TextBuilder& text, const WrapSettings& settings);  // canvas units
    static int32_t GetAdvance(FreetypeFont& font, int32_t code, int32_t size);  // of emoji too; 0 for other commands
    static bool NotAllowedAtStartOfLine(int32_t code);

private:
    enum class Break { Overflow, SoftBreak, Paragraph };

    LineBreaker(const WrapSettings& settings, WrappedText& result);
    void Read(int32_t code);
    void ReadCommand(int32_t code);
    void EndWord(int32_t code);
    void Measure(int32_t code);
    void BreakLine(int32_t code, Break kind);
    void ForceBreak(int32_t code);
    void FillLine(int32_t code);
    void BeginNextLine();
    void Finish();
    void WriteEllipsis();

    float Width(int32_t code) const;
    size_t LineLength() const;
    size_t HyphenPlace() const;  // in the word; 0: nowhere
    void SplitWord();
    void MoveToLine(size_t count);
    void MoveWordToLine();

    const WrapSettings& _settings;
    WrappedText& _result;
    std::vector<int32_t>& _word;
    double _maxLines;
    float _maxWidth;
    int32_t _size;
    float _width = 0;      // of the line with the pending word, in pixels
    int32_t _breakAt = 0;  // in the word; k: a soft break before entry k, -k: entry k is a hyphen
    bool _bullet = false;
    bool _afterSpace = false;
    bool _cutOff = false;
};

}  // namespace morvik

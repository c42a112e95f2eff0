/*
 * Breaks a text's codes into lines that fit the given bounds. Read gathers the pending word in
 * _word, while _width measures the current line with that word included. When it exceeds
 * _maxWidth, BreakLine closes the line and carries over the word or what is left of it. Finish
 * writes out the last word, or an ellipsis if the lines ran out. The codes of all lines stand one
 * after another in the result, and LineEnds marks where each stops.
 */
#include "ui/toolkit/text/line_breaker.h"

#include <algorithm>
#include <limits>
#include <string_view>

#include "client/content/localisation/language.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"

namespace morvik {

namespace {

constexpr std::u32string_view JapaneseCharactersNotAllowedAtStartOfLine =
    U")]"
    U"｝〕〉》」』】〙〗〟’\"｠»ヽヾーァィゥェォッャュョヮヵヶぁぃぅぇぉっゃゅょゎゕゖㇰㇱㇲㇳㇴㇵㇶㇷㇸㇹㇺㇻㇼㇽㇾㇿ"
    U"々〻‐゠–〜 "
    U"?!‼⁇⁈⁉・、:;，,。.！？）";

// Respected by MayBreakBetween, but not by CutAnywhere, which may leave one of these at the end of
// a line.
constexpr std::u32string_view JapaneseCharactersNotAllowedAtEndOfLine = U"([｛〔〈《「『【〘〖〝‘\"｟«（“";

constexpr float Unlimited = std::numeric_limits<float>::infinity();

bool IsCharacterCode(int32_t code) { return TextBuilder::CommandOf(code) == TextBuilder::Character; }

// Ideographs, kana and their punctuation stand beside each other without spaces. Korean has spaces.
bool IsWrittenWithoutSpaces(int32_t code) {
    return (code >= 0x2E80 && code < 0xA000) || (code >= 0xF900 && code < 0xFB00) ||
           (code >= 0xFF00 && code < 0xFFF0) || (code >= 0x20000 && code < 0x40000);
}

// Without the middle dot, which parts words.
bool IsKatakana(int32_t code) { return code >= 0x30A1 && code < 0x3100 && code != 0x30FB; }

// Numbers, Latin names and katakana words stay whole, also among ideographs.
bool MayBreakBetween(int32_t before, int32_t after) {
    constexpr std::u32string_view NeitherAtStart = U"-%％…”：；·～／";
    const auto has = [](std::u32string_view characters, int32_t code) {
        return characters.find(static_cast<char32_t>(code)) != std::u32string_view::npos;
    };
    // A break is allowed between 漢 and A, but not between A and B, カ and タ, or 漢 and 。.
    return (IsWrittenWithoutSpaces(before) || IsWrittenWithoutSpaces(after)) &&
           !(IsKatakana(before) && IsKatakana(after)) && !LineBreaker::NotAllowedAtStartOfLine(after) &&
           !has(NeitherAtStart, after) && !has(JapaneseCharactersNotAllowedAtEndOfLine, before);
}

// How much of a word may stay on its line when `next` no longer fits; 0 when it has no such place. What is not seen
// goes with what follows it.
size_t LastBreakWithin(const std::vector<int32_t>& word, int32_t next) {
    constexpr int32_t ZeroWidthSpace = 0x200B;
    const auto isSeen = [](int32_t code) { return IsCharacterCode(code) && code != ZeroWidthSpace; };
    // Walks back from the end until two neighbours may be parted. For 日本語 followed by 。 there is
    // no break before 。, but one between 本 and 語: the result is 2, and 語。 goes to the next line.
    for (size_t count = word.size(); count > 0; count--) {
        const int32_t before = word[count - 1];
        if (!isSeen(before)) continue;
        if (isSeen(next) && MayBreakBetween(before, next)) return count;
        next = before;
    }
    return 0;
}

// The same for a word that has to be cut somewhere: though not right before closing punctuation.
size_t CutAnywhere(const std::vector<int32_t>& word, int32_t next) {
    if (!LineBreaker::NotAllowedAtStartOfLine(next)) return word.size();
    // For "abcd" followed by ")" the result is 3, so that "d)" starts the next line. After three
    // codes without a better place, the whole word stays; the cut never goes back to the word's
    // beginning.
    for (size_t back = 1; back <= 3 && back < word.size(); back++) {
        const int32_t earlier = word[word.size() - back];
        if (IsCharacterCode(earlier) && !LineBreaker::NotAllowedAtStartOfLine(earlier)) return word.size() - back;
    }
    return word.size();
}

std::vector<int32_t>& EmptyScratchWord() {
    // One buffer is reused for all texts, so only one LineBreaker can be at work at a time: the
    // next one empties it.
    static std::vector<int32_t> word;
    word.clear();
    return word;
}

}  // namespace

int32_t WrappedText::CharacterCount(size_t line) const {
    return static_cast<int32_t>(std::ranges::count_if(Line(line), IsCharacterCode));
}

bool WrappedText::HasLonelyLastLine() const {
    const size_t count = LineCount();
    if (!LastLineWrapped || count < 2) return false;
    const int32_t last = CharacterCount(count - 1), before = CharacterCount(count - 2);
    // Without spacing, 12 characters in the line before make a last line of up to 3 lonely, and 20
    // one of up to 4. Otherwise fewer than 4 after at least 6 are.
    return Language::NoSpacing() ? before >= 4 && last <= std::min(before / 4, 4) : before >= 6 && last < 4;
}

bool LineBreaker::NotAllowedAtStartOfLine(int32_t code) {
    return JapaneseCharactersNotAllowedAtStartOfLine.find(static_cast<char32_t>(code)) != std::u32string_view::npos;
}

int32_t LineBreaker::GetAdvance(FreetypeFont& font, int32_t code, int32_t size) {
    if (IsCharacterCode(code)) return font.GetCharacterAdvance(code, size);
    if (TextBuilder::CommandOf(code) != TextBuilder::CommandEmoji) return 0;
    // An emoji is as wide as the placeholder character at the scaled size, rounded down.
    const auto emojiSize = static_cast<int32_t>(TextBuilder::Names().EmojiScale * static_cast<float>(size));
    return font.GetCharacterAdvance(TextBuilder::EmojiPlaceholder, emojiSize);
}

LineBreaker::LineBreaker(const WrapSettings& settings, WrappedText& result)
    : _settings(settings), _result(result), _word(EmptyScratchWord()) {
    const auto fontSize = static_cast<float>(settings.FontSize);
    const float lineHeight = std::max(fontSize + static_cast<float>(settings.LineSpacing), 1.0f);
    // The first line needs only the font size, each further one the line height: 100 high with
    // size 20 and spacing 5 gives floor(80 / 25) + 1 = 4. Bounds lower than the font size give no
    // line at all.
    _maxLines = settings.VerticalWrap == VerticalWrapMode::Overflow
                    ? Unlimited
                    : std::floor((settings.Bounds.y - fontSize) / lineHeight) + 1;
    // Width adds the spacing after each character, also the last, where it does not show; the
    // limit is raised by it once to make up for that.
    _maxWidth = settings.HorizontalWrap == HorizontalWrapMode::Overflow
                    ? Unlimited
                    : settings.Bounds.x * settings.ScaleFactor + static_cast<float>(settings.CharacterSpacing);
    _size = static_cast<int32_t>(std::lrint(fontSize * settings.ScaleFactor));
}

void LineBreaker::Wrap(const TextBuilder& text, const WrapSettings& settings, WrappedText& result) {
    // The result may hold an earlier wrap, as it does in ShrinkLonelyLastLine.
    result.Codes.clear();
    result.LineEnds.clear();
    result.LastLineWrapped = false;
    LineBreaker breaker(settings, result);
    for (const int32_t code : text.Codes()) {
        breaker.Read(code);
        if (breaker._cutOff) break;
    }
    breaker.Finish();
}

// Expects `result` to be wrapped with `settings` already. Each step enlarges the bounds in
// `settings` by as much as it lowers the scale, so the text drawn at the returned scale still
// fills the original box: 100 wide becomes about 105.3 at 0.95.
float LineBreaker::ShrinkLonelyLastLine(const TextBuilder& text, WrapSettings& settings, WrappedText& result,
                                        float scale) {
    constexpr float Step = 0.95f;
    for (; scale > SmallestScale && result.HasLonelyLastLine(); scale *= Step) {
        settings.Bounds = settings.Bounds / Step;
        Wrap(text, settings, result);
    }
    return scale;
}

inline float LineBreaker::Width(int32_t code) const {
    return static_cast<float>(_settings.CharacterSpacing + GetAdvance(*_settings.Font, code, _size));
}

size_t LineBreaker::LineLength() const {
    return _result.Codes.size() - (_result.LineEnds.empty() ? 0 : _result.LineEnds.back());
}

inline void LineBreaker::Read(int32_t code) {
    if (!IsCharacterCode(code)) return ReadCommand(code);
    if (code <= TextBuilder::Space) return EndWord(code);
    // A negative place stands for a hyphen that is itself in the word, a positive one for a soft
    // break. One at the very start gives 0, which means no place.
    if (code == TextBuilder::Hyphen) _breakAt = -static_cast<int32_t>(_word.size());
    Measure(code);
}

void LineBreaker::ReadCommand(int32_t code) {
    switch (TextBuilder::CommandOf(code)) {
        case TextBuilder::CommandSoftBreak:
            _breakAt = static_cast<int32_t>(_word.size());
            // SplitWord writes its hyphen without measuring it, so the room for it is checked
            // here, when the soft break is read.
            if (_width + Width(TextBuilder::Hyphen) > _maxWidth) BreakLine(code, Break::SoftBreak);
            break;
        case TextBuilder::CommandBulletPoint:
            _word.push_back(TextBuilder::BulletPoint);
            _width += Width(TextBuilder::BulletPoint);
            _bullet = true;
            // Lets EndWord measure the space after the bullet, even when another space came before
            // it.
            _afterSpace = false;
            EndWord(TextBuilder::Space);
            break;
        case TextBuilder::CommandEmoji: Measure(code); break;
        default:
            TextBuilder::ApplyFontSizeCommand(code, static_cast<float>(_settings.FontSize) * _settings.ScaleFactor,
                                              _size);
            // Stays among the word's codes, so that the command keeps its position between the
            // characters when the word moves.
            _word.push_back(code);
    }
}

void LineBreaker::EndWord(int32_t code) {
    // What is pending has been measured already and fits, so it goes to the line before the space
    // or line end is dealt with.
    MoveWordToLine();
    _breakAt = 0;
    if (code == TextBuilder::NewLine) {
        // Reset before the break, or the next paragraph would begin with the bullet's indent.
        _bullet = false;
        BreakLine(code, Break::Paragraph);
    } else if (code == TextBuilder::Space && !_afterSpace) {
        Measure(code);
    } else if (_width > _maxWidth) {
        BreakLine(code, Break::Overflow);
    }
    // Set last, because Measure clears it. It makes a run of spaces count as one.
    _afterSpace = code == TextBuilder::Space;
}

// A space has its width, but is written only between two words of a line.
inline void LineBreaker::Measure(int32_t code) {
    _width += Width(code);
    _afterSpace = false;
    // BreakLine takes over the code that did not fit: a visible one joins the next word, a space
    // is dropped.
    if (_width > _maxWidth) return BreakLine(code, Break::Overflow);
    if (code > TextBuilder::Space) _word.push_back(code);
}

void LineBreaker::MoveToLine(size_t count) {
    _result.Codes.insert(_result.Codes.end(), _word.begin(), _word.begin() + count);
    _word.erase(_word.begin(), _word.begin() + count);
}

void LineBreaker::MoveWordToLine() {
    // Spaces are written here and not when they are read, so none is left at the end of a line.
    // After a bullet's indent code the line is not empty, and the space is written there too.
    if (LineLength() > 0 && !_word.empty()) _result.Codes.push_back(TextBuilder::Space);
    MoveToLine(_word.size());
}

size_t LineBreaker::HyphenPlace() const {
    const size_t place = std::abs(_breakAt);
    // A place at the very end does not count, since nothing would be left for the next line.
    return place < _word.size() ? place : 0;
}

void LineBreaker::SplitWord() {
    MoveToLine(HyphenPlace());
    _result.Codes.push_back(TextBuilder::Hyphen);
    // The written hyphen is now the first code of the rest: "well-known" has its place at -4,
    // "well" and a new hyphen go to the line, and "-known" loses its own.
    if (_breakAt < 0) _word.erase(_word.begin());
    _breakAt = 0;
}

// The pending word has the line to itself, and is still too wide.
void LineBreaker::ForceBreak(int32_t code) {
    if (_bullet) _result.Codes.push_back(TextBuilder::Space);
    const size_t fitting = LastBreakWithin(_word, code);
    // The later of the two places wins, as it leaves more on the line.
    if (HyphenPlace() > fitting) return SplitWord();
    MoveToLine(fitting > 0 ? fitting : CutAnywhere(_word, code));
    // The place refers to the word before the cut. If it were kept, BreakLine could split the word
    // once more.
    _breakAt = 0;
}

// The line holds other words already, and may take a part of the pending one.
void LineBreaker::FillLine(int32_t code) {
    const size_t fitting = LastBreakWithin(_word, code);
    // If the hyphen comes as late or later, the word is left whole here and BreakLine splits it
    // there.
    if (fitting <= HyphenPlace()) return;
    _result.Codes.push_back(TextBuilder::Space);
    MoveToLine(fitting);
    _breakAt = 0;
}

void LineBreaker::BreakLine(int32_t code, Break kind) {
    // The line being closed is not counted in the result yet, hence the 1.
    _cutOff = static_cast<double>(_result.LineCount()) + 1 >= _maxLines;  // then all that fits stays on it
    // A bullet or its indent is a single code, and does not count as a word beside the pending
    // one.
    const bool isAlone = LineLength() == 0 || (_bullet && LineLength() == 1);
    if (!_cutOff && isAlone) ForceBreak(code);
    if (!_cutOff && !isAlone && kind == Break::Overflow && code > TextBuilder::Space) FillLine(code);
    // Added only after parts of the word have gone to the line, so that it follows what is carried
    // over.
    if (code > TextBuilder::Space && kind != Break::SoftBreak) _word.push_back(code);
    _result.LastLineWrapped = kind != Break::Paragraph;
    if (_cutOff) {
        // The rest of the word goes along even though it is too wide; WriteEllipsis then replaces
        // the end of the line.
        MoveWordToLine();
    } else if (HyphenPlace() > 0) {
        _result.Codes.push_back(TextBuilder::Space);
        SplitWord();
    } else if (kind == Break::Paragraph) {
        _result.Codes.push_back(TextBuilder::GetCommandCode(TextBuilder::CommandLineEnd));
    }
    _result.LineEnds.push_back(_result.Codes.size());
    if (!_cutOff) BeginNextLine();
}

void LineBreaker::BeginNextLine() {
    // The carried word was measured as part of the old line, so the new width is counted afresh.
    _width = 0;
    for (const int32_t code : _word) _width += Width(code);
    if (!_bullet) return;
    // Lines that follow within the same bullet point start level with its text: the indent is as
    // wide as the bullet and its space.
    _result.Codes.push_back(TextBuilder::GetCommandCode(TextBuilder::CommandBulletPointIndent));
    _width += Width(TextBuilder::BulletPoint) + Width(TextBuilder::Space);
}

void LineBreaker::Finish() {
    if (_cutOff) return WriteEllipsis();
    if (_maxLines < 1) return _result.Codes.clear();
    MoveWordToLine();
    // A text that ends with a line break gets no further empty line.
    if (LineLength() == 0) return;
    _result.Codes.push_back(TextBuilder::GetCommandCode(TextBuilder::CommandLineEnd));
    _result.LineEnds.push_back(_result.Codes.size());
}

void LineBreaker::WriteEllipsis() {
    std::vector<int32_t>& codes = _result.Codes;
    const size_t start = codes.size() - _result.Line(_result.LineCount() - 1).size();
    int32_t dots = 0;
    // Goes backwards, turning the last three characters into dots and removing spaces on the way:
    // "go to it" becomes "go t...". Commands are kept, and a line with fewer characters gets fewer
    // dots.
    for (size_t i = codes.size(); i-- > start && dots < 3;) {
        if (codes[i] <= TextBuilder::Space) {
            codes.erase(codes.begin() + i);
        } else if (IsCharacterCode(codes[i])) {
            codes[i] = '.';
            dots++;
        }
    }
    // Removed spaces have shortened the line.
    _result.LineEnds.back() = codes.size();
}

// Gives the width that the bounds need so that no word has to be cut, in units before scaling.
// Words end at spaces, hyphens, soft breaks and wherever MayBreakBetween allows it.
float LineBreaker::GetLongestWordWidth(const TextBuilder& text, const WrapSettings& settings) {
    const float baseSize = static_cast<float>(settings.FontSize) * settings.ScaleFactor;
    auto size = static_cast<int32_t>(std::lrint(baseSize));
    int32_t longest = 0, width = 0, previous = TextBuilder::Space;
    for (int32_t code : text.Codes()) {
        TextBuilder::ApplyFontSizeCommand(code, baseSize, size);
        // The part before a soft break must also have room for the hyphen it would get.
        if (TextBuilder::CommandOf(code) == TextBuilder::CommandSoftBreak) code = TextBuilder::Hyphen;
        if (!IsCharacterCode(code) && TextBuilder::CommandOf(code) != TextBuilder::CommandEmoji) continue;
        if (previous <= TextBuilder::Space || previous == TextBuilder::Hyphen || MayBreakBetween(previous, code))
            width = 0;
        if (code > TextBuilder::Space) {
            // Spacing lies between characters, so the first one of a word adds none.
            width += GetAdvance(*settings.Font, code, size) + (width >= 1 ? settings.CharacterSpacing : 0);
        }
        longest = std::max(longest, width);
        previous = code;
    }
    return static_cast<float>(longest) / settings.ScaleFactor;
}

}  // namespace morvik

/*
 * Turns the bytes of a comma-separated file into texts by key and fills their placeholders. Read
 * drives ByteReader, which cuts out a row and splits it into fields, and stores the second field
 * under the first. Normalise rewrites the stored texts in place, so it belongs after Read, which
 * would drop its work. FillPlaceholders puts values into a format and does not touch the table.
 */
#include "client/content/localisation/text_table.h"

#include <utf8proc.h>

#include <algorithm>
#include <utility>

#include "core/support/parse_number.h"
#include "core/support/text.h"

namespace morvik {

// `what` must not be empty, since the search moves on by its length. Inserted text is not searched
// again: when doubled quotes become single ones, four in a row give two, not one.
std::string ReplaceAll(std::string text, std::string_view what, std::string_view with) {
    size_t found = text.find(what);
    if (found == std::string::npos) return text;
    std::string replaced;
    size_t start = 0;
    for (; found != std::string::npos; found = text.find(what, start)) {
        replaced.append(text, start, found - start).append(with);
        start = found + what.size();
    }
    return replaced.append(text, start);
}

// The break that ends a row is left unread, and the next call skips it with all other control
// bytes, which also covers "\r\n" and blank lines. Without the cast, UTF-8 bytes from 0x80 up
// would be negative where char is signed and be skipped too.
std::optional<std::string_view> ByteReader::ReadLine() {
    while (_offset < _buffer.size() && static_cast<unsigned char>(_buffer[_offset]) < 0x20) _offset++;
    if (_offset >= _buffer.size()) return std::nullopt;
    const size_t start = _offset;
    bool inside = false;  // a doubled quote leaves and enters again
    for (; _offset < _buffer.size(); _offset++) {
        const char byte = _buffer[_offset];
        if (byte == '"') inside = !inside;
        if (!inside && (byte == '\n' || byte == '\r')) break;
    }
    return _buffer.substr(start, _offset - start);
}

std::optional<std::vector<std::string>> ByteReader::ReadCSV() {
    const std::optional<std::string_view> line = ReadLine();
    if (!line) return std::nullopt;
    const std::string row = ReplaceAll(std::string(*line), "\\n", "\n");
    std::vector<std::string> fields;
    size_t start = 0;
    const auto addField = [&](size_t end) {
        fields.push_back(ReplaceAll(row.substr(start, end - start), "\"\"", "\""));
    };

    // `start` is the first byte of the open field, behind its quote if it has one. In `"a","b"`
    // the quote at 2 closes the field that starts at 1, and `start` moves over the comma to 4; the
    // quote there opens the next field and moves it to 5.
    bool inside = false;
    for (size_t i = 0; i < row.size(); i++) {
        if (row[i] == ',' && !inside) {
            addField(i);
            start = i + 1;
        } else if (row[i] == '"' && !inside) {
            inside = true;
            start = i + 1;
        } else if (row[i] == '"' && row[i + 1] == '"') {
            i++;
        } else if (row[i] == '"') {
            if (i > start) addField(i);
            // Without this return the code below the loop would add the field again, closing quote
            // included.
            if (i + 1 == row.size()) return fields;
            inside = false;
            // Stepping over the comma keeps the first branch from adding an empty field for it.
            if (row[i + 1] == ',') start = ++i + 1;
        }
    }
    if (start < row.size()) addField(row.size());
    return fields;
}

namespace {

#define LOREM_SENTENCE "Lorem ipsum dolor sit amet, eam te justo primis invenire."
#define LOREM_PARAGRAPH \
    LOREM_SENTENCE " Eripuit utroque ad eum, quo at case admodum reformidans, pro no insolens senserit."

// Patterns for joining values, in the form that FillPlaceholders reads, and filler texts. Read
// stores them first, so a row with the same key replaces them.
constexpr std::pair<const char*, const char*> FixedTexts[] = {
    {"$", "{0}"},
    {"$##", "[#!]{0}[#]"},
    {"$#ff7", "[#ff7f50]{0}[#]"},
    {"$$", "{0}\n{1}"},
    {"$$$", "{0}\n\n{1}"},
    {"$:", "{0}: {1}"},
    {"$,", "{0}, {1}"},
    {"$$$$", "{0} {1}"},
    {"$u", "{0}\u00A0{1}"},
    {"$#", "[#!]{0}[#] {1}"},
    {"$(", "{0} ({1})"},
    {"$.", "[*] {0}"},
    {"$-", "- {0}"},
    {"$$$$$", "{0}{1}"},
    {"$--", "{0} - {1}"},
    {"$|", "{0} | {1}"},
    {"$title", "Lorem Ipsum"},
    {"$sentence", LOREM_SENTENCE},
    {"$paragraph", LOREM_PARAGRAPH},
    {"$paragraph2", LOREM_PARAGRAPH
     " Ea quis evertitur his, no nobis comprehensam qui. Nec et mediocrem scribentur voluptatibus, putent blandit mea "
     "id.\n\n Ad his homero aperiri. Ex nec patrioque disputationi, id ius diceret rationibus mnesarchum. Mel ubique "
     "partiendo ea. No vel autem labitur. Pri ei dicam oratio mucius, usu iisque detraxit consectetuer an."},
};

#undef LOREM_SENTENCE
#undef LOREM_PARAGRAPH

bool IsWhiteSpace(char32_t character) {
    // Tab, line breaks and 0x85 are control characters to Unicode, so they are listed by hand. The
    // category range below covers space, line and paragraph separators, U+00A0 among them.
    if (character < 0xA0) return character == ' ' || (character >= 9 && character <= 13) || character == 0x85;
    const utf8proc_category_t category = utf8proc_category(static_cast<utf8proc_int32_t>(character));
    return category >= UTF8PROC_CATEGORY_ZS && category <= UTF8PROC_CATEGORY_ZP;
}

// Whatever white space stands before a percent sign gives way to `space`.
std::string SpacePercentSigns(std::string_view text, std::string_view space) {
    std::string spaced;
    // Length of `spaced` up to its last character that is no white space. At a percent sign the
    // rest is cut off, so "50  %" and "50%" both become "50", `space` and "%".
    size_t lastInk = 0;
    for (size_t position = 0; position < text.size();) {
        const char32_t character = NextCharacter(text, position);
        if (character == '%') spaced.erase(lastInk).append(space);
        AppendCharacter(spaced, character);
        if (!IsWhiteSpace(character)) lastInk = spaced.size();
    }
    return ReplaceAll(ReplaceAll(std::move(spaced), "[\u00A0%", "[%"), "%\u00A0%", "%%");  // markup stays whole
}

std::string TrimWhiteSpace(std::string_view text) {
    // The bounds start crossed, so an empty or blank text gives an empty string. " ab " ends with
    // first 1 and last 3.
    size_t first = text.size(), last = 0;
    for (size_t position = 0; position < text.size();) {
        const size_t start = position;
        if (IsWhiteSpace(NextCharacter(text, position))) continue;
        first = std::min(first, start);
        last = position;
    }
    return std::string(first < last ? text.substr(first, last - first) : "");
}

}  // namespace

bool TextTable::Read(std::string_view bytes) {
    ByteReader reader(bytes);
    const auto header = reader.ReadCSV();
    // Nothing may be cleared before this check, for a refused file has to leave the texts as they
    // were.
    if (!header || header->empty() || header->front() != "KEY") return false;
    _texts.clear();
    for (const auto& [key, text] : FixedTexts) _texts[key] = text;
    while (auto row = reader.ReadCSV()) {
        // ReadCSV leaves out empty quoted fields, so a key followed by nothing but `""` comes as
        // one field and does not wipe out a text stored earlier.
        if (row->size() < 2) continue;
        std::erase((*row)[1], '\r');
        _texts[std::move((*row)[0])] = std::move((*row)[1]);
    }
    return true;
}

void TextTable::Normalise(bool frenchPunctuation, bool spacedPercentSigns) {
    for (auto& [key, text] : _texts) {
        if (frenchPunctuation) {
            for (const std::string mark : {"!", ":", ";"}) text = ReplaceAll(text, " " + mark, "\u00A0" + mark);
        }
        if (text.find('%') != std::string::npos) text = SpacePercentSigns(text, spacedPercentSigns ? "\u00A0" : "");
        // Trimming comes last because a text that begins with "%" may just have got a no-break
        // space in front.
        text = TrimWhiteSpace(ReplaceAll(std::move(text), "\u2019", "'"));
    }
}

const std::string* TextTable::Find(std::string_view key) const {
    // The transparent hash and comparison spare making a std::string for the search. The pointer
    // lasts until the next Read that accepts its file.
    const auto found = _texts.find(key);
    return found == _texts.end() ? nullptr : &found->second;
}

std::string_view TextTable::FirstUnknownPart(std::string_view key) const {
    // Goes from the last dot back to the first. If texts begin with "heroes." but none with
    // "heroes.name.", the key "heroes.name.night_owl" gives "name". A dot at 0 ends the loop,
    // since dot - 1 would wrap round and start again from the end.
    for (size_t dot = key.rfind('.'); dot != key.npos; dot = dot == 0 ? key.npos : key.rfind('.', dot - 1)) {
        const std::string_view begin = key.substr(0, dot + 1);
        if (std::ranges::any_of(_texts, [&](const auto& text) { return text.first.starts_with(begin); }))
            return key.substr(dot + 1, key.find('.', dot + 1) - dot - 1);
    }
    return {};
}

std::optional<std::string> FillPlaceholders(std::string_view format, std::span<const std::string> values) {
    std::string text;
    for (size_t i = 0; i < format.size(); i++) {
        const char c = format[i];
        if (c != '{' && c != '}') {
            text += c;
        } else if (i + 1 < format.size() && format[i + 1] == c) {
            // Appends one brace and steps over the other, so "{{0}}" comes out as "{0}".
            text += format[i++];
        } else {
            const size_t end = format.find('}', i);
            if (c == '}' || end == std::string_view::npos) return std::nullopt;
            const std::string_view inner = format.substr(i + 1, end - i - 1);
            // What follows a comma or colon is ignored: "{0:N0}" inserts the first value as it
            // stands.
            const auto index = ParseNumber<size_t>(inner.substr(0, inner.find_first_of(",:")));
            if (!index || *index >= values.size()) return std::nullopt;
            text += values[*index];
            i = end;
        }
    }
    return text;
}

}  // namespace morvik

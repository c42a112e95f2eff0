/*
 * Converts between JSON text and trees by means of rapidjson. ParseJson lets the reader send its
 * events to a TreeBuilder, which hands the values to a JsonBuilder and refuses numbers that do not
 * fit and nesting that is too deep. A refusal and a syntax error both end in Fail, which turns the
 * offset into a line and a column. ToJsonText goes the other way: WriteNode walks down the tree
 * and feeds a compact or a pretty writer.
 */
#include "core/json/json_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <utility>

#include "core/json/json_builder.h"
#include "core/support/errors.h"

#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>

namespace morvik {

namespace {

// The reader, WriteNode and the release of a tree all recurse once or more per level, so this
// bounds the stack that a parsed tree needs.
constexpr size_t DepthLimit = 256;

// Takes the reader's events.
class TreeBuilder {
public:
    explicit TreeBuilder(size_t textSize) : _builder(textSize) {}

    bool Null() { return Add(JsonNode()); }
    bool Bool(bool value) { return Add(value); }
    bool String(const char* text, rapidjson::SizeType length, bool) {
        _builder.AddText({text, length});
        return true;
    }
    // A key is added as a text of its own, so a field reaches the builder as two nodes, while
    // EndObject is given the number of fields.
    bool Key(const char* text, rapidjson::SizeType length, bool) { return String(text, length, false); }

    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        const char* const end = text + length;
        // The spelling decides the kind, not the value: 1000 becomes an integer, 1e3 and 1000.0
        // become floats.
        if (std::any_of(text, end, [](char c) { return c == '.' || c == 'e' || c == 'E'; })) {
            float value = 0;
            // For 1e-60 this reports out of range, and the detour through double gives 0. For 1e39
            // the double is not below 1, so the number is refused.
            if (std::from_chars(text, end, value).ec == std::errc()) return Add(value);
            double wide = 0;  // nearer to 0 than any float, or too big
            if (std::from_chars(text, end, wide).ec == std::errc() && std::abs(wide) < 1) {
                return Add(static_cast<float>(wide));
            }
        } else {
            int64_t value = 0;
            // A whole number beyond 64 bits, such as 9223372036854775808, is refused and not
            // rounded to a float.
            if (std::from_chars(text, end, value).ec == std::errc()) return Add(value);
        }
        return Fail("Number out of range");
    }

    // 256 open arrays and objects pass, the next one fails. Both kinds count together, and each
    // end takes one off.
    bool StartArray() { return ++_depth <= DepthLimit || Fail("Nested too deeply"); }
    bool StartObject() { return StartArray(); }
    bool EndArray(rapidjson::SizeType count) {
        _depth--;
        _builder.EndArray(count);
        return true;
    }
    bool EndObject(rapidjson::SizeType count) {
        _depth--;
        _builder.EndObject(count);
        return true;
    }

    // These numbers arrive as text instead.
    bool Int(int) { return false; }
    bool Uint(unsigned) { return false; }
    bool Int64(int64_t) { return false; }
    bool Uint64(uint64_t) { return false; }
    bool Double(double) { return false; }

    JsonNode Take() { return _builder.Take(); }
    // Null when the reader itself found the error.
    const char* Error() const { return _error; }

private:
    template <class Value>
    bool Add(Value&& value) {
        _builder.Add(std::forward<Value>(value));
        return true;
    }
    bool Fail(const char* error) {
        _error = error;
        return false;
    }

    JsonBuilder _builder;
    size_t _depth = 0;
    const char* _error = nullptr;
};

[[noreturn]] void Fail(std::string_view text, size_t offset, const std::string& error) {
    const std::string_view before = text.substr(0, offset);
    const auto line = 1 + std::count(before.begin(), before.end(), '\n');
    const size_t column = offset - (before.rfind('\n') + 1) + 1;  // npos + 1 is 0
    throw FormatException("line " + std::to_string(line) + ", column " + std::to_string(column) + ": " + error);
}

// Declared ahead because WriteArray and WriteNode call each other.
template <class Writer>
void WriteNode(Writer& writer, const JsonNode& node);

void WriteFloat(auto& writer, float value) {
    if (!std::isfinite(value)) {  // has no form in JSON
        writer.Null();
        return;
    }
    char text[32];
    // Without a precision, to_chars writes the shortest text that reads back as the same float.
    // The limit of 24 leaves room in the array for the ending below.
    char* end = std::to_chars(text, text + 24, value).ptr;
    // What looks like a whole number would be read as one.
    if (std::all_of(text, end, [](char c) { return c == '-' || (c >= '0' && c <= '9'); })) {
        std::memcpy(end, ".0", 2);
        end += 2;
    }
    writer.RawValue(text, static_cast<size_t>(end - text), rapidjson::kNumberType);
}

template <class Writer>
void WriteArray(Writer& writer, const JsonNode& node) {
    writer.StartArray();
    for (const JsonNode& item : node.Items()) WriteNode(writer, item);
    writer.EndArray();
}

// Lists of plain values stay on one line.
template <class Buffer>
void WriteArray(rapidjson::PrettyWriter<Buffer>& writer, const JsonNode& node) {
    // For the pretty writer this overload is the more specialised one and is chosen over the
    // general one. Both must stand before WriteNode, whose lookup of the name would not find a
    // later one in this unnamed namespace.
    const auto items = node.Items();
    const bool plain = std::none_of(items.begin(), items.end(), [](const JsonNode& item) { return item.Count() > 0; });
    if (plain) writer.SetFormatOptions(rapidjson::kFormatSingleLineArray);
    writer.StartArray();
    for (const JsonNode& item : items) WriteNode(writer, item);
    writer.EndArray();
    writer.SetFormatOptions(rapidjson::kFormatDefault);
}

template <class Writer>
void WriteNode(Writer& writer, const JsonNode& node) {
    const auto length = [](const JsonNode& text) { return static_cast<rapidjson::SizeType>(text.Str().size()); };
    switch (node.Kind()) {
        case JsonKind::Null: writer.Null(); return;
        case JsonKind::Bool: writer.Bool(node.Bool()); return;
        case JsonKind::Integer: writer.Int64(node.Long()); return;
        case JsonKind::Number: WriteFloat(writer, node.Number()); return;
        // The length goes along because a short text has no terminator and a text may contain the
        // character 0.
        case JsonKind::String: writer.String(node.Str().data(), length(node)); return;
        case JsonKind::Array: WriteArray(writer, node); return;
        case JsonKind::Object:
            writer.StartObject();
            for (const JsonNode::Field& field : node.Fields()) {
                writer.Key(field.Key.Str().data(), length(field.Key));
                WriteNode(writer, field.Value);
            }
            writer.EndObject();
            return;
    }
}

}  // namespace

JsonNode ParseJson(std::string_view text) {
    std::string copy(text);  // texts are unescaped in place
    copy.append(4, '\0');    // the reader may look that far behind a character that is cut off
    rapidjson::InsituStringStream stream(copy.data());
    rapidjson::Reader reader;
    TreeBuilder builder(text.size());
    // Broken UTF-8 is an error too. As kParseStopWhenDoneFlag is not set, so is anything but white
    // space behind the root value.
    constexpr unsigned flags =
        rapidjson::kParseInsituFlag | rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseValidateEncodingFlag;
    const rapidjson::ParseResult result = reader.Parse<flags>(stream, builder);
    if (!result) {
        // The builder's reason goes first, since the reader only knows that its handler stopped
        // it. The place is counted in the given text, because the copy has been partly
        // overwritten.
        Fail(text, result.Offset(), builder.Error() ? builder.Error() : rapidjson::GetParseError_En(result.Code()));
    }
    // The stream takes a 0 for its end, so "{}", a 0 and more text would pass as complete. Only
    // the position, 2 here, shows that something is left.
    if (stream.Tell() != text.size()) Fail(text, stream.Tell(), "A character with the code 0");
    return builder.Take();
}

std::string ToJsonText(const JsonNode& node, JsonStyle style) {
    rapidjson::StringBuffer buffer;
    if (style == JsonStyle::Pretty) {
        rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
        WriteNode(writer, node);
        buffer.Put('\n');
    } else {
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        WriteNode(writer, node);
    }
    return {buffer.GetString(), buffer.GetSize()};
}

}  // namespace morvik

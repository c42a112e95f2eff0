/*
 * Reads numbers, colours, curves and nested structs from written values into memory. Problems go
 * to the TemplateReader at hand, so the same code serves objects being built and files without
 * objects. ThrowProblems turns a gathered list into a single exception.
 */
#include "engine/scene/template_reader.h"

#include <charconv>
#include <limits>

#include "core/json/json_handler.h"
#include "engine/drawing/palette.h"
#include "engine/scene/field_types.h"

namespace morvik::engine {

void ThrowProblems(const std::vector<Template::Problem>& problems) {
    if (problems.empty()) return;
    std::string message;
    for (const Template::Problem& problem : problems) message += (message.empty() ? "" : "\n") + problem.ToString();
    throw FormatException(message);
}

// A single word counts as a list of one. On failure, the floats before the bad one are already
// written: "1,x" stores the 1. Use the array only after true.
bool TemplateReader::ReadFloats(const TemplateValue& value, float* floats, size_t count) {
    if (value.Count() != count) {
        Report(value, std::to_string(count) + " numbers are expected, not " + std::to_string(value.Count()));
        return false;
    }
    for (size_t i = 0; i < count; i++) {
        const std::string& text = value.Item(i).Text;
        const std::optional<float> number = ParseNumber<float>(text);
        if (!number) {
            Report(value, "\"" + text + "\" is no number");
            return false;
        }
        floats[i] = *number;
    }
    return true;
}

// The first character chooses the form. A list has no Text of its own and so ends up with the
// numbers. On failure `color` keeps its value.
bool TemplateReader::ReadColor(const TemplateValue& value, Color& color) {
    const std::string& text = value.Text;
    if (text.starts_with('$')) {
        const std::optional<Color> named = Palette::Find(text.substr(1));
        if (!named) Report(value, "the palette has no colour \"" + text.substr(1) + "\"");
        color = named.value_or(color);
        return named.has_value();
    }
    if (!text.starts_with('#')) {
        Color read;
        // Writes through the first member, which relies on the four floats lying in a row. Three
        // numbers leave the alpha as a new Color has it.
        if (!ReadFloats(value, &read.r, value.Count() == 3 ? 3 : 4)) return false;
        color = read;
        return true;
    }
    uint32_t bits = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    // Parsing stops at the first character that is no hex digit, so the end is checked as well:
    // "#12345G" is refused. The sizes include the '#'.
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 7 && text.size() != 9)) {
        Report(value, "\"" + text + "\" is no colour: #RRGGBB or #RRGGBBAA");
        return false;
    }
    // Adds full opacity: "#FF8000" becomes FF8000FF, from which the shifts take FF, 80, 00 and FF.
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    const auto byte = [bits](int shift) { return static_cast<uint8_t>(bits >> shift); };
    color = Color32(byte(24), byte(16), byte(8), byte(0));
    return true;
}

void FieldTypeOf<Curve>::Read(void* field, const TemplateValue& value, TemplateReader& reader) {
    std::vector<Curve::Key> keys;
    // Keys marked ":linear" wait here, since their slope depends on the key that follows.
    std::vector<size_t> straight;
    for (size_t i = 0; i < value.Count(); i++) {
        float parts[3] = {0, 0, 0};
        std::string_view text = value.Item(i).Text;
        const bool linear = text.ends_with(":linear"), step = text.ends_with(":step");
        if (linear || step) text = text.substr(0, text.rfind(':'));
        if (linear) straight.push_back(i);
        size_t count = 0;
        for (; count < 3 && !text.empty(); count++) {
            const std::string_view part = text.substr(0, text.find(':'));
            const std::optional<float> number = ParseNumber<float>(part);
            if (!number) break;
            parts[count] = *number;
            text.remove_prefix(std::min(part.size() + 1, text.size()));
        }
        // A part that is no number, or a fourth part, leaves text over and is refused here. The
        // curve is assigned at the very end, so the field then keeps its old one.
        if (count < 2 || !text.empty()) {
            return reader.Report(value,
                                 "\"" + value.Item(i).Text + "\" is no key of a curve: time:value or time:value:slope");
        }
        // An omitted slope is 0, so the curve is flat at that key.
        keys.push_back({parts[0], parts[1], parts[2], step ? std::numeric_limits<float>::infinity() : parts[2]});
    }
    for (const size_t i : straight) {
        // The last key has no next one, and equal times would divide by zero. From 0:0:linear to
        // 2:1, both slopes become 0.5, replacing one written for the second key.
        if (i + 1 == keys.size() || keys[i + 1].Time == keys[i].Time) continue;
        keys[i].OutSlope = keys[i + 1].InSlope =
            (keys[i + 1].Value - keys[i].Value) / (keys[i + 1].Time - keys[i].Time);
    }
    *static_cast<Curve*>(field) = Curve(std::move(keys));
}

// Fields that are not named keep their values, and an unknown key does not stop the others from
// being read.
void ReadStruct(std::span<const FieldInfo> fields, void* object, const TemplateValue& value, TemplateReader& reader) {
    if (value.Kind != TemplateValue::Form::Settings) return reader.Report(value, "{key=value} expected");
    for (const TemplateValue::Setting& setting : value.Settings) {
        const auto field = std::find_if(fields.begin(), fields.end(), [&](const FieldInfo& info) {
            return JsonHandler::GetJsonFieldName(info.Name) == setting.Key;
        });
        if (field == fields.end()) {
            reader.Report(setting.Value, "there is no field \"" + setting.Key + "\"");
        } else {
            field->Type->Read(static_cast<char*>(object) + field->Offset, setting.Value, reader);
        }
    }
}

}  // namespace morvik::engine

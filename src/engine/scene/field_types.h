/*
 * Gives each C++ type of field a table of functions, so that code which knows a field only by its
 * address can read it from a template value, copy it and, where the type allows, drive it with
 * floats, give it an asset or point it at an entity. The compiler picks the FieldTypeOf that fits.
 * Lists, maps, optionals and structs pass the work on to the tables of what they hold, together
 * with the same reader or copy map, so nested types need no code of their own.
 */
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "core/json/enum_names.h"
#include "core/support/parse_number.h"
#include "core/support/type_name.h"
#include "engine/assets/assets.h"
#include "engine/motion/curve.h"
#include "engine/scene/fields.h"
#include "engine/scene/object.h"
#include "engine/scene/template_reader.h"

// What can be done with each type of field. Only .cpp files with a field list include this.

namespace morvik::engine {

// A value by itself; `otherwise` when it is reported as wrong.
template <class T>
T ReadValue(const TemplateValue& value, TemplateReader& reader, T otherwise = {}) {
    // Read writes over `otherwise`, and a reader that only reports leaves it alone. A number that
    // cannot be parsed, with 5 as `otherwise`, therefore gives 5.
    FieldTypeOf<T>::Value.Read(&otherwise, value, reader);
    return otherwise;
}

// For types that plain assignment copies in full. The copy map is ignored, so a type that holds
// handles needs a Copy of its own. For an asset pointer, both fields share the one asset
// afterwards.
template <class T>
void CopyField(void* to, const void* from, const CopyMap&) {
    *static_cast<T*>(to) = *static_cast<const T*>(from);
}

// Flags and numbers, each as one float for keyframes. A text that does not parse is reported and
// the field keeps its value.
template <class T>
requires std::is_arithmetic_v<T>
struct FieldTypeOf<T> {
    static void Read(void* field, const TemplateValue& value, TemplateReader& reader) {
        const std::string& text = value.Text;
        if constexpr (std::is_same_v<T, bool>) {
            // Only these two exact words count; "1" or "True" is reported.
            if (text != "true" && text != "false")
                return reader.Report(value, "\"" + text + "\" is neither true nor false");
            *static_cast<bool*>(field) = text == "true";
        } else {
            const std::optional<T> number = ParseNumber<T>(text);
            if (!number) {
                return reader.Report(value,
                                     "\"" + text + "\" is no " + (std::is_integral_v<T> ? "whole number" : "number"));
            }
            *static_cast<T*>(field) = *number;
        }
    }
    static constexpr FieldType Value = {
        .Name = [] { return std::string(std::is_same_v<T, bool> ? "flag" : "number"); },
        .Read = &Read,
        .Copy = &CopyField<T>,
        .SetFloats =
            [](void* field, const float* values) {
                // A curve passes through values between 0 and 1, so a flag turns at the half: 0.49
                // is false, 0.5 is true. A whole number loses its fraction instead of being
                // rounded: 2.9 becomes 2.
                if constexpr (std::is_same_v<T, bool>) {
                    *static_cast<bool*>(field) = values[0] >= 0.5f;
                } else {
                    *static_cast<T*>(field) = static_cast<T>(values[0]);
                }
            },
        .GetFloats = [](const void* field,
                        float* values) { values[0] = static_cast<float>(*static_cast<const T*>(field)); },
    };
};

template <>
struct FieldTypeOf<std::string> {
    // Every text is valid here, the empty one included, so nothing is ever reported.
    static constexpr FieldType Value = {
        .Name = [] { return std::string("text"); },
        .Read = [](void* field, const TemplateValue& value,
                   TemplateReader&) { *static_cast<std::string*>(field) = value.Text; },
        .Copy = &CopyField<std::string>,
    };
};

template <class T>
requires std::is_enum_v<T>
struct FieldTypeOf<T> {
    static constexpr FieldType Value = {
        .Name = [] { return EnumTableOf(T{}).TypeName(); },
        .Read =
            [](void* field, const TemplateValue& value, TemplateReader& reader) {
                // An unknown name leaves the field as it was. The table has no float functions, so
                // an enum cannot be driven through them.
                if (const std::optional<T> parsed = TryParseEnum<T>(value.Text)) {
                    *static_cast<T*>(field) = *parsed;
                } else {
                    reader.Report(value, EnumTableOf(T{}).TypeName() + " has no value \"" + value.Text + "\"");
                }
            },
        .Copy = &CopyField<T>,
    };
};

// Vectors, rectangles: their floats lie side by side.
template <class T, int Count>
struct FloatsFieldType {
    // SetFloats and GetFloats copy raw bytes, so T must consist of exactly Count floats, without
    // padding or further members.
    static_assert(sizeof(T) == Count * sizeof(float));
    static constexpr FieldType Value = {
        .Name = [] { return std::to_string(Count) + " numbers"; },
        .Read =
            [](void* field, const TemplateValue& value, TemplateReader& reader) {
                // Read into a local value first, so that a failure after some of the numbers does
                // not leave the field half written.
                T read;
                if (reader.ReadFloats(value, reinterpret_cast<float*>(&read), Count)) *static_cast<T*>(field) = read;
            },
        .Copy = &CopyField<T>,
        .SetFloats = [](void* field, const float* values) { std::memcpy(field, values, sizeof(T)); },
        .GetFloats = [](const void* field, float* values) { std::memcpy(values, field, sizeof(T)); },
    };
};
template <>
struct FieldTypeOf<Vector2> : FloatsFieldType<Vector2, 2> {};
template <>
struct FieldTypeOf<Vector3> : FloatsFieldType<Vector3, 3> {};
template <>
struct FieldTypeOf<Vector4> : FloatsFieldType<Vector4, 4> {};
template <>
struct FieldTypeOf<Rect> : FloatsFieldType<Rect, 4> {};

template <>
struct FieldTypeOf<Color> {
    // Text goes through ReadColor, which knows how colours are written. Keyframes copy the bytes
    // of the whole struct, so `values` must have room for all its parts, even if only one of them
    // is driven.
    static constexpr FieldType Value = {
        .Name = [] { return std::string("colour"); },
        .Read = [](void* field, const TemplateValue& value,
                   TemplateReader& reader) { reader.ReadColor(value, *static_cast<Color*>(field)); },
        .Copy = &CopyField<Color>,
        .SetFloats = [](void* field, const float* values) { std::memcpy(field, values, sizeof(Color)); },
        .GetFloats = [](const void* field, float* values) { std::memcpy(values, field, sizeof(Color)); },
    };
};

// "[0:0, 0.5:1.2, 1:1]": time and value of each key, smooth in between. A key may name its slope, "0:0:2", or the way
// to the next key: "0:0:linear" is straight, "0:0:step" holds the value until then.
template <>
struct FieldTypeOf<Curve> {
    static void Read(void* field, const TemplateValue& value, TemplateReader& reader);
    static constexpr FieldType Value = {
        .Name = [] { return std::string("curve"); }, .Read = &Read, .Copy = &CopyField<Curve>};
};

// A path from the component's object: "Title/Text", "..", "." for itself, "/Panel" from the template's root.
template <class T>
struct FieldTypeOf<Handle<T>> {
    // A name for messages: components give the name of their registered type, while an interface
    // has none and falls back on its C++ name.
    static std::string Name() {
        if constexpr (std::is_same_v<T, Object>) {
            return "object";
        } else if constexpr (std::derived_from<T, Component>) {
            return T::Type().Name();
        } else {
            return TypeName<T>();
        }
    }
    // Read does not look for the target itself. It hands the reader the field's address and this
    // table, whose Accepts, FindOn and Refer hold what depends on T.
    static constexpr FieldType Value = {
        .Name = &Name,
        .Read = [](void* field, const TemplateValue& value,
                   TemplateReader& reader) { reader.Refer(field, FieldTypeOf<Handle<T>>::Value, value); },
        .Copy =
            [](void* to, const void* from, const CopyMap& copies) {
                // If CopyOf answers with the same entity, the handle keeps its target and no cast
                // is needed; another entity is cast to T. An empty handle gives null on both sides
                // of the comparison and stays empty.
                T* original = static_cast<const Handle<T>*>(from)->Get();
                Entity* copy = original ? copies.CopyOf(original) : nullptr;
                *static_cast<Handle<T>*>(to) =
                    copy == static_cast<Entity*>(original) ? original : dynamic_cast<T*>(copy);
            },
        .Accepts = [](const Entity& entity) { return dynamic_cast<const T*>(&entity) != nullptr; },
        .Refer = [](void* field, Entity* entity) { *static_cast<Handle<T>*>(field) = dynamic_cast<T*>(entity); },
        .FindOn = [](Object& object) -> Entity* {
            // An object stands for itself, and a component type is looked up on it. For an
            // interface there is no lookup here, so the answer is null.
            if constexpr (std::is_same_v<T, Object>) {
                return &object;
            } else if constexpr (std::derived_from<T, Component>) {
                return object.Get<T>();
            } else {
                return nullptr;
            }
        },
    };
};

// The path of an asset.
template <class T>
requires std::is_base_of_v<Asset, T>
struct FieldTypeOf<std::shared_ptr<T>> {
    // SetAsset casts without a check, so it must only get an asset of type T, such as the
    // LoadAsset of the same table returns.
    static constexpr FieldType Value = {
        .Name = [] { return std::string("asset"); },
        .Read =
            [](void* field, const TemplateValue& value, TemplateReader& reader) {
                // An empty path is a valid way to say "no asset" and clears the field. A path that
                // loads nothing is reported, and the field keeps the asset it had.
                auto asset = value.Text.empty() ? nullptr : Assets::Load<T>(value.Text);
                if (!asset && !value.Text.empty())
                    return reader.Report(value, "there is no asset \"" + value.Text + "\"");
                *static_cast<std::shared_ptr<T>*>(field) = std::move(asset);
            },
        .Copy = &CopyField<std::shared_ptr<T>>,
        .LoadAsset = [](std::string_view path) -> std::shared_ptr<Asset> { return Assets::Load<T>(path); },
        .SetAsset =
            [](void* field, const std::shared_ptr<Asset>& asset) {
                *static_cast<std::shared_ptr<T>*>(field) = std::static_pointer_cast<T>(asset);
            },
    };
};

template <class T>
struct FieldTypeOf<std::vector<T>> {
    static constexpr FieldType Value = {
        .Name = [] { return "list of " + FieldTypeOf<T>::Value.Name(); },
        .Read =
            [](void* field, const TemplateValue& value, TemplateReader& reader) {
                auto& list = *static_cast<std::vector<T>*>(field);
                // A new list instead of a resized one, so that an item which fails to read shows a
                // default and not an old value. It has its full size before the first item is
                // read, so no element moves after its address went to the reader.
                list = std::vector<T>(value.Count());
                for (size_t i = 0; i < list.size(); i++) FieldTypeOf<T>::Value.Read(&list[i], value.Item(i), reader);
            },
        .Copy =
            [](void* to, const void* from, const CopyMap& copies) {
                const auto& original = *static_cast<const std::vector<T>*>(from);
                auto& list = *static_cast<std::vector<T>*>(to);
                list.resize(original.size());
                // Item by item, because handles inside must be led through the copy map; assigning
                // the whole list would leave them at the originals.
                for (size_t i = 0; i < list.size(); i++) FieldTypeOf<T>::Value.Copy(&list[i], &original[i], copies);
            },
    };
};

// "{first=1 second=2}": the keys are read as values of their type.
template <class Key, class T, class Order>
struct FieldTypeOf<std::map<Key, T, Order>> {
    using Map = std::map<Key, T, Order>;
    static void Read(void* field, const TemplateValue& value, TemplateReader& reader) {
        if (value.Kind != TemplateValue::Form::Settings) return reader.Report(value, "{key=value} expected");
        Map& map = *static_cast<Map*>(field);
        // What is written replaces the whole map, default entries included; nothing is merged. The
        // form is checked before this, so a value of the wrong form leaves the map untouched.
        map.clear();
        for (const auto& [key, item] : value.Settings) {
            // The key becomes a value of its own with the line of its item, so that a report about
            // it can name the place. For a map from numbers to numbers, "{1=5 2=7}" gives 5 under
            // 1 and 7 under 2.
            FieldTypeOf<T>::Value.Read(&map[ReadValue<Key>({.Text = key, .Line = item.Line}, reader)], item, reader);
        }
    }
    static constexpr FieldType Value = {
        .Name = [] { return "map of " + FieldTypeOf<T>::Value.Name(); },
        .Read = &Read,
        .Copy =
            [](void* to, const void* from, const CopyMap& copies) {
                // Built apart and moved in at the end, so entries that the target held before do
                // not survive. Keys are taken over as they are; only the items go through the copy
                // map.
                Map copy;
                for (const auto& [key, item] : *static_cast<const Map*>(from)) {
                    FieldTypeOf<T>::Value.Copy(&copy[key], &item, copies);
                }
                *static_cast<Map*>(to) = std::move(copy);
            },
    };
};

// Absent unless it is written.
template <class T>
struct FieldTypeOf<std::optional<T>> {
    static constexpr FieldType Value = {
        .Name = [] { return FieldTypeOf<T>::Value.Name(); },
        .Read =
            [](void* field, const TemplateValue& value, TemplateReader& reader) {
                // The value is made first and then read into. After a wrong number the optional
                // therefore holds the default, 0, and is not absent.
                FieldTypeOf<T>::Value.Read(&static_cast<std::optional<T>*>(field)->emplace(), value, reader);
            },
        .Copy =
            [](void* to, const void* from, const CopyMap& copies) {
                const auto& original = *static_cast<const std::optional<T>*>(from);
                std::optional<T> copy;
                // An absent original makes the copy absent too, whatever the target held before.
                if (original) FieldTypeOf<T>::Value.Copy(&copy.emplace(), &*original, copies);
                *static_cast<std::optional<T>*>(to) = std::move(copy);
            },
    };
};

// Small structs (FIELD_STRUCT).
void ReadStruct(std::span<const FieldInfo> fields, void* object, const TemplateValue& value, TemplateReader& reader);

// FieldSelf must be T itself: a struct that merely inherits a field list would otherwise be read
// and copied without its own members. Entities are kept out, since fields refer to them by handle
// instead of holding them.
template <class T>
requires std::is_class_v<T> && std::is_same_v<typename T::FieldSelf, T> &&
    (!std::is_base_of_v<Entity, T>)struct FieldTypeOf<T> {
    static constexpr FieldType Value = {
        .Name = [] { return std::string("settings"); },
        .Read = [](void* field, const TemplateValue& value,
                   TemplateReader& reader) { ReadStruct(T::FieldList, field, value, reader); },
        .Copy =
            [](void* to, const void* from, const CopyMap& copies) {
                // Only listed fields are copied, each at the same offset in both structs; a member
                // that is not in the list keeps its value in the target.
                for (const FieldInfo& field : T::FieldList) {
                    field.Type->Copy(static_cast<char*>(to) + field.Offset,
                                     static_cast<const char*>(from) + field.Offset, copies);
                }
            },
    };
};

}  // namespace morvik::engine

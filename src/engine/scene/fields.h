#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/scene/handle.h"

// The one list of fields of a component type. It serves template files, deep copies whose inner references point into
// the copy, copying a component's values, keyframes that drive a named field, and the fields filled by injection.
//
// In the class, at its end, with its base class:          In its .cpp:
//
//     class Badge : public Component {                        COMPONENT_FIELDS(Badge) = {
//     public:                                                     FIELD(Count),
//         int32_t Count = 0;                                      FIELD(_icon),
//     private:                                                    FIELD(_label),
//         Handle<Image> _icon;                                };
//         Handle<Object> _label;
//         COMPONENT(Badge, Component)
//     };
//
// A field is written in templates under its name without leading underscores and with a small first letter. Numbers,
// flags, texts, enumerations, vectors, colours, references (Handle), assets (std::shared_ptr of an Asset class),
// curves, small structs with a field list of their own (FIELD_STRUCT), and lists, maps and optionals of all these can
// be fields. A template sets every reference, if only to "", unless it is listed as OPTIONAL_FIELD. The .cpp includes
// "engine/scene/field_types.h".

namespace morvik::engine {

class Asset;
class Component;
class Object;
class ComponentType;
struct TemplateValue;
class TemplateReader;

// Which copy belongs to which original, while a tree of objects is copied.
class CopyMap {
public:
    virtual ~CopyMap() = default;
    // The copy of an object or component of the tree; the same entity when it is not part of the tree.
    virtual Entity* CopyOf(Entity* original) const = 0;
};

// What can be done with one type of field.
struct FieldType {
    std::string (*Name)() = nullptr;  // for messages: "number", "Image"
    // Reads the written value; reports what is wrong to the reader, with its line, and leaves the field alone then.
    void (*Read)(void* field, const TemplateValue& value, TemplateReader& reader) = nullptr;
    void (*Copy)(void* to, const void* from, const CopyMap& copies) = nullptr;
    // What keyframes drive: one float for numbers and flags, 2 to 4 for vectors and colours. None for all others.
    void (*SetFloats)(void* field, const float* values) = nullptr;
    void (*GetFloats)(const void* field, float* values) = nullptr;
    // References: whether the field can hold the entity, and storing it.
    bool (*Accepts)(const Entity& entity) = nullptr;
    void (*Refer)(void* field, Entity* entity) = nullptr;
    Entity* (*FindOn)(Object& object) = nullptr;  // what the field would refer to on that object
    // Assets: of the field's kind, or none; and storing one.
    std::shared_ptr<Asset> (*LoadAsset)(std::string_view path) = nullptr;
    void (*SetAsset)(void* field, const std::shared_ptr<Asset>& asset) = nullptr;
};

// Defined for every supported type in field_types.h, which only .cpp files with a field list include.
template <class T>
struct FieldTypeOf;

enum class FieldFlag : uint8_t {
    None = 0,
    Injected = 1,                // filled from the registry before anybody uses the component
    InitializationOptional = 2,  // injected, but the component does not wait for its start-up
};

struct FieldInfo {
    const char* Name;
    size_t Offset;
    const FieldType* Type;
    FieldFlag Flag = FieldFlag::None;
    bool Optional = false;  // a reference that templates may leave out
};

// Hooks that a type overrides; the engine calls no others.
enum class Hook : uint16_t {
    Frame = 1,
    LateFrame = 2,
    RectResized = 4,
    ScreenSizeChanged = 8,
    AppPaused = 16,
    AppFocused = 32,
    AppQuit = 64,
    ChildrenChanged = 128,
};

// The description of a component class.
class ComponentType {
public:
    using Maker = Component* (*)();

    ComponentType(const char* name, const ComponentType* base, Maker make, uint16_t hooks,
                  std::initializer_list<FieldInfo> fields);

    const std::string& Name() const { return _name; }
    const ComponentType* Base() const { return _base; }
    uint32_t Index() const { return _index; }  // small, for tables by class
    bool IsA(const ComponentType& type) const;
    bool Overrides(Hook hook) const { return (_hooks & static_cast<uint16_t>(hook)) != 0; }
    Component* Make() const;  // fails for an abstract class

    // Those of the base classes first.
    const std::vector<FieldInfo>& Fields() const { return _fields; }
    const FieldInfo* FindField(std::string_view writtenName) const;  // "icon" for _icon; none when there is none

    // Template files name component classes, so each class is made known once, by an explicit call at start-up:
    // ComponentType::Register<Badge>(). None when a name is unknown.
    template <class T>
    static void Register() {
        static_assert(std::is_default_constructible_v<T>, "no template can make an abstract component");
        Register(T::Type());
    }
    static void Register(const ComponentType& type);
    static const ComponentType* Find(std::string_view name);

private:
    std::string _name;
    uint32_t _index;
    const ComponentType* _base;
    Maker _make;
    uint16_t _hooks;
    std::vector<FieldInfo> _fields;
};

// The static part of the macros below.
#define COMPONENT(ClassName, BaseClass)                                                              \
public:                                                                                              \
    static const ::morvik::engine::ComponentType& Type();                                            \
    const ::morvik::engine::ComponentType& ActualType() const override { return ClassName::Type(); } \
                                                                                                     \
private:                                                                                             \
    using FieldSelf = ClassName;                                                                     \
    using FieldBase = BaseClass;                                                                     \
    static const std::initializer_list<::morvik::engine::FieldInfo> FieldList;                       \
    template <class T>                                                                               \
    static constexpr uint16_t OverriddenHooks();

#define COMPONENT_FIELDS(ClassName)                                                                                  \
    template <class T>                                                                                               \
    constexpr uint16_t ClassName::OverriddenHooks() {                                                                \
        using ::morvik::engine::Component;                                                                           \
        using ::morvik::engine::Hook;                                                                                \
        uint16_t hooks = 0;                                                                                          \
        const auto add = [&](Hook hook, bool overridden) { hooks |= overridden ? static_cast<uint16_t>(hook) : 0; }; \
        add(Hook::Frame, !std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>);                             \
        add(Hook::LateFrame, !std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>);                     \
        add(Hook::RectResized, !std::is_same_v<decltype(&T::OnRectResized), void (Component::*)()>);                 \
        add(Hook::ScreenSizeChanged, !std::is_same_v<decltype(&T::OnScreenSizeChanged), void (Component::*)()>);     \
        add(Hook::AppPaused, !std::is_same_v<decltype(&T::OnAppPaused), void (Component::*)(bool)>);                 \
        add(Hook::AppFocused, !std::is_same_v<decltype(&T::OnAppFocused), void (Component::*)(bool)>);               \
        add(Hook::AppQuit, !std::is_same_v<decltype(&T::OnAppQuit), void (Component::*)()>);                         \
        add(Hook::ChildrenChanged, !std::is_same_v<decltype(&T::OnChildrenChanged), void (Component::*)()>);         \
        return hooks;                                                                                                \
    }                                                                                                                \
    const ::morvik::engine::ComponentType& ClassName::Type() {                                                       \
        static const ::morvik::engine::ComponentType type(#ClassName, &FieldBase::Type(),                            \
                                                          ::morvik::engine::ComponentMaker<ClassName>(),             \
                                                          OverriddenHooks<ClassName>(), FieldList);                  \
        return type;                                                                                                 \
    }                                                                                                                \
    constinit const std::initializer_list<::morvik::engine::FieldInfo> ClassName::FieldList

template <class T>
constexpr FieldInfo MakeField(const char* name, size_t offset, FieldFlag flag = FieldFlag::None) {
    return {name, offset, &FieldTypeOf<T>::Value, flag};
}
#define FIELD(Name) ::morvik::engine::MakeField<decltype(FieldSelf::Name)>(#Name, offsetof(FieldSelf, Name))

constexpr FieldInfo MakeOptional(FieldInfo field) {
    field.Optional = true;
    return field;
}
#define OPTIONAL_FIELD(Name) ::morvik::engine::MakeOptional(FIELD(Name))

template <class T>
constexpr ComponentType::Maker ComponentMaker() {
    if constexpr (std::is_abstract_v<T> || !std::is_default_constructible_v<T>) {
        return nullptr;
    } else {
        return [] { return static_cast<Component*>(new T); };
    }
}

// A small struct with a field list of its own, written "{icon=Icon height=40}":
//
//     struct Row {
//         Handle<Image> Icon;
//         float Height = 0;
//         FIELD_STRUCT(Row)
//     };
//     FIELD_STRUCT_FIELDS(Row) = {FIELD(Icon), FIELD(Height)};   // in the .cpp
#define FIELD_STRUCT(StructName)  \
    using FieldSelf = StructName; \
    static const std::initializer_list<::morvik::engine::FieldInfo> FieldList;
#define FIELD_STRUCT_FIELDS(StructName) \
    constinit const std::initializer_list<::morvik::engine::FieldInfo> StructName::FieldList

}  // namespace morvik::engine

#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/collections/bounded_queue.h"
#include "core/collections/indexed_dictionary.h"
#include "core/collections/ordered_set.h"
#include "core/json/enum_names.h"
#include "core/json/json_node.h"

// How a class says which of its members are written to JSON, read from it and hashed.
//
// In the class, at its end (the second name is its base class, when that is described too):
//
//     class HeroDefinition : public CharacterDefinition {
//     public:
//         int32_t Level = 1;
//         std::optional<std::string> ParentHeroOwnedId;
//     private:
//         IndexedDictionary<std::string, std::shared_ptr<Talent>> _talents;
//         MODEL(HeroDefinition, CharacterDefinition)
//     };
//
// In its .cpp, fields first, then properties, each in the order of the design:
//
//     MODEL_MEMBERS(HeroDefinition) = {
//         MEMBER(Level),
//         MEMBER(ParentHeroOwnedId, JsonKey("p"), Optional),
//         MEMBER(_talents, MappedBy("id")),
//         AFTER_READ(Validate),
//     };
//
// The key is the member's name without leading underscores and with a small first letter. A mandatory text, list or
// object is a plain value; one that can be absent is a std::optional or, for objects with identity, a std::shared_ptr.
// An optional number, flag or enumeration is a plain value that is left out at 0.
//
// A class family that travels under its base class uses POLYMORPHIC_MODEL in every class. Its base class has a virtual
// method that answers the tag, listed as TYPE_TAG(Method), and every concrete class is made known once, by an explicit
// call at start-up: ModelFamilyOf<Operation>().Add<SoftResetOperation>().

namespace morvik {

class ModelInfo;
class ModelFamily;
struct MemberInfo;

enum class TypeKind : uint8_t {
    Int64, Int32, Bool, Float, String, Enum,  // plain values
    List, Set, Dictionary, BoundedQueue,      // containers
    Object,                                   // a class with a model
    Json,                                     // a tree that travels as it is; null when absent
    Optional, Pointer,                        // a value that can be absent: std::optional, std::shared_ptr
};

// What the mapper knows of one C++ type. Everything is constant data, so that a thousand members compile in seconds.
struct TypeInfo {
    // Elements that lie side by side.
    struct Span {
        const char* First;
        size_t Count;
        size_t Stride;
    };

    TypeKind Kind;
    const TypeInfo* Item = nullptr;  // of the elements, of a dictionary's values, of an optional's or pointer's target
    const TypeInfo* KeyType = nullptr;
    size_t ValueOffset = 0;          // of a dictionary's value in its pair
    const EnumTable& (*Names)() = nullptr;
    const ModelInfo& (*Model)() = nullptr;
    const ModelInfo& (*ActualModel)(const void* object) = nullptr;  // of polymorphic classes
    Span (*Elements)(const void* container) = nullptr;
    void (*Read)(const TypeInfo& type, void* container, const JsonNode& node, std::string_view keyField) = nullptr;
    int32_t (*OldestIndex)(const void* queue) = nullptr;
    const void* (*Target)(const void* optional) = nullptr;
    void* (*Emplace)(void* optional) = nullptr;
    std::shared_ptr<void> (*Make)() = nullptr;  // of a pointer's target that is no object
};

template <class T>
struct TypeInfoOf;

// Settings of a member, in any order behind its name.
enum class MemberFlag : uint8_t { None = 0, Optional = 1, IgnoreInHash = 2 };
struct MemberKey {
    const char* Text;
};
struct MemberItemKey {
    const char* Text;
};

struct MemberInfo {
    const char* Name = nullptr;
    const TypeInfo* Type = nullptr;
    size_t Offset = 0;
    const char* Key = nullptr;                             // only when it does not follow from the name
    const char* ItemKey = nullptr;                         // MappedBy
    uint8_t Flags = 0;
    std::string (*Tag)(const void* object) = nullptr;      // TYPE_TAG
    void (*AfterRead)(void* object) = nullptr;             // AFTER_READ

    template <class... Settings>
    constexpr MemberInfo(const char* name, const TypeInfo* type, size_t offset, Settings... settings)
        : Name(name), Type(type), Offset(offset) {
        (Set(settings), ...);
    }
    constexpr MemberInfo(const char* name, std::string (*tag)(const void*)) : Name(name), Tag(tag) {}
    constexpr explicit MemberInfo(void (*afterRead)(void*)) : AfterRead(afterRead) {}

    bool Is(MemberFlag flag) const { return (Flags & static_cast<uint8_t>(flag)) != 0; }

private:
    constexpr void Set(MemberFlag flag) { Flags |= static_cast<uint8_t>(flag); }
    constexpr void Set(MemberKey key) { Key = key.Text; }
    constexpr void Set(MemberItemKey key) { ItemKey = key.Text; }
};

inline constexpr MemberFlag Optional = MemberFlag::Optional;
inline constexpr MemberFlag IgnoreInHash = MemberFlag::IgnoreInHash;
constexpr MemberKey JsonKey(const char* text) { return {text}; }
constexpr MemberItemKey MappedBy(const char* text) { return {text}; }

// The finished description of a class: the members of its base classes, then its own, without repeated keys.
class ModelInfo {
public:
    struct Member {
        JsonNode Key;
        uint32_t KeyHash;
        const MemberInfo* Info;
    };

    // Makes an object of the class; none for a class without a constructor that takes nothing.
    using Maker = std::shared_ptr<void> (*)();

    ModelInfo(const char* typeName, const ModelInfo* base, Maker make, std::initializer_list<MemberInfo> members);
    ~ModelInfo();
    ModelInfo(const ModelInfo&) = delete;
    ModelInfo& operator=(const ModelInfo&) = delete;

    const std::string& TypeName() const { return _typeName; }
    const std::vector<Member>& Members() const { return _members; }
    const Member* TypeTag() const { return _typeTag < 0 ? nullptr : &_members[static_cast<size_t>(_typeTag)]; }
    void (*AfterRead() const)(void*) { return _afterRead; }
    Maker Make() const { return _make; }

    // The classes that travel under this one; shared by a whole family, none for classes without a type tag.
    ModelFamily* Family() const { return _family; }

private:
    std::string _typeName;
    std::vector<Member> _members;
    int _typeTag = -1;
    Maker _make;
    void (*_afterRead)(void*) = nullptr;
    ModelFamily* _family = nullptr;
    std::unique_ptr<ModelFamily> _ownFamily;
};

// The concrete classes of a tagged family by their tag. Filled at start-up, before other threads read.
class ModelFamily {
public:
    explicit ModelFamily(std::string baseName) : _baseName(std::move(baseName)) {}

    template <class T>
    ModelFamily& Add() {
        return Add(T::Model());
    }
    ModelFamily& Add(const ModelInfo& model);

    // Fails with "Unknown type tag " and the tag.
    const ModelInfo& Find(std::string_view tag) const;
    bool Empty() const { return _typesByTag.Empty(); }

private:
    std::string _baseName;
    IndexedDictionary<std::string, const ModelInfo*> _typesByTag;
};

template <class Base>
ModelFamily& ModelFamilyOf() {
    return *Base::Model().Family();
}

// The static part of the macros below.
#define MODEL_COMMON(Type)                                                        \
public:                                                                           \
    static const ::morvik::ModelInfo& Model();                                    \
                                                                                  \
private:                                                                          \
    using ModelSelf = Type;                                                       \
    static const std::initializer_list<::morvik::MemberInfo> ModelMembers;        \
    friend struct ::morvik::ModelBaseOf<Type>;

#define MODEL(Type, ...)                                                          \
    MODEL_COMMON(Type)                                                            \
    using ModelBase = ::morvik::FirstOf<__VA_ARGS__ __VA_OPT__(, ) void>;

#define POLYMORPHIC_MODEL(Type, ...)                                              \
    MODEL(Type __VA_OPT__(, ) __VA_ARGS__)                                        \
public:                                                                           \
    virtual const ::morvik::ModelInfo& ActualModel() const { return Type::Model(); } \
                                                                                  \
private:

#define MODEL_MEMBERS(Type)                                                                                   \
    const ::morvik::ModelInfo& Type::Model() {                                                                \
        static const ::morvik::ModelInfo model(#Type, ::morvik::ModelBaseOf<Type>::Model(),                    \
                                              ::morvik::MakerOf<Type>(), ModelMembers);                       \
        return model;                                                                                         \
    }                                                                                                         \
    constinit const std::initializer_list<::morvik::MemberInfo> Type::ModelMembers

#define MEMBER(Name, ...)                                                                       \
    ::morvik::MemberInfo(#Name, &::morvik::TypeInfoOf<decltype(ModelSelf::Name)>::Value,        \
                         offsetof(ModelSelf, Name) __VA_OPT__(, ) __VA_ARGS__)

#define TYPE_TAG(Method)                                                                        \
    ::morvik::MemberInfo(#Method, [](const void* object) -> std::string {                       \
        return ::morvik::TextForm(static_cast<const ModelSelf*>(object)->Method());             \
    })

#define AFTER_READ(Method) \
    ::morvik::MemberInfo([](void* object) { static_cast<ModelSelf*>(object)->Method(); })

template <class T, class...>
using FirstOf = T;

template <class T>
struct ModelBaseOf {
    static const ModelInfo* Model() {
        if constexpr (std::is_void_v<typename T::ModelBase>) {
            return nullptr;
        } else {
            static_assert(std::is_base_of_v<typename T::ModelBase, T>);
            return &T::ModelBase::Model();
        }
    }
};

std::shared_ptr<void> Own(void* object, void (*destroy)(void*));

template <class T>
constexpr ModelInfo::Maker MakerOf() {
    static_assert(!requires(T object) { object.weak_from_this(); }, "made without its type: use a plain class");
    if constexpr (std::is_default_constructible_v<T>) {
        return [] { return Own(new T, [](void* object) { delete static_cast<T*>(object); }); };
    } else {
        return nullptr;
    }
}

// ---- the table of types ----

// Reads a value of a described type; used by the containers below.
void ReadValue(const TypeInfo& type, void* value, const JsonNode& node, std::string_view keyField);

template <class T>
struct TypeInfoOf {
    static_assert(std::is_class_v<T> || std::is_enum_v<T>,
                  "not a type of the model: use int32_t, int64_t, bool, float, text, enumerations, containers, models");

    static constexpr TypeInfo Make() {
        if constexpr (std::is_enum_v<T>) {
            return {.Kind = TypeKind::Enum, .Names = []() -> const EnumTable& { return EnumTableOf(T{}); }};
        } else if constexpr (std::is_polymorphic_v<T>) {
            return {.Kind = TypeKind::Object, .Model = &T::Model, .ActualModel = [](const void* object) -> const ModelInfo& {
                        return static_cast<const T*>(object)->ActualModel();
                    }};
        } else {
            return {.Kind = TypeKind::Object, .Model = &T::Model};
        }
    }
    static constexpr TypeInfo Value = Make();
};

template <> struct TypeInfoOf<int64_t> { static constexpr TypeInfo Value = {.Kind = TypeKind::Int64}; };
template <> struct TypeInfoOf<int32_t> { static constexpr TypeInfo Value = {.Kind = TypeKind::Int32}; };
template <> struct TypeInfoOf<bool> { static constexpr TypeInfo Value = {.Kind = TypeKind::Bool}; };
template <> struct TypeInfoOf<float> { static constexpr TypeInfo Value = {.Kind = TypeKind::Float}; };
template <> struct TypeInfoOf<std::string> { static constexpr TypeInfo Value = {.Kind = TypeKind::String}; };
template <> struct TypeInfoOf<JsonNode> { static constexpr TypeInfo Value = {.Kind = TypeKind::Json}; };

// Containers of std::shared_ptr share the code for one pointer type: all std::shared_ptr are laid out alike, and code
// for each of several hundred classes would cost minutes of compile time. Only the mapper, whose code never meets the
// real type, looks at them this way.
template <class T>
struct Erased {
    using Type = T;
};
template <class T>
struct Erased<std::shared_ptr<T>> {
    using Type = std::shared_ptr<void>;
    static_assert(sizeof(std::shared_ptr<T>) == sizeof(Type));
};

template <class T>
TypeInfo::Span ElementsOf(const std::vector<T>& list) {
    return {reinterpret_cast<const char*>(list.data()), list.size(), sizeof(T)};
}

template <class T>
struct ListAccess {
    static TypeInfo::Span Elements(const void* container) { return ElementsOf(*static_cast<const std::vector<T>*>(container)); }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view) {
        const std::span<const JsonNode> items = node.Items();
        std::vector<T> list(items.size());
        for (size_t i = 0; i < items.size(); i++) ReadValue(*type.Item, &list[i], items[i], {});
        *static_cast<std::vector<T>*>(container) = std::move(list);
    }
};

template <class T>
struct SetAccess {
    static TypeInfo::Span Elements(const void* container) {
        return ElementsOf(static_cast<const OrderedSet<T>*>(container)->Items());
    }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view) {
        OrderedSet<T> set;
        set.Reserve(node.Count());
        for (const JsonNode& item : node.Items()) {
            T element{};
            ReadValue(*type.Item, &element, item, {});
            set.Add(std::move(element));
        }
        *static_cast<OrderedSet<T>*>(container) = std::move(set);
    }
};

[[noreturn]] void FailUnmappedKeys();

template <class TK, class TV>
struct DictionaryAccess {
    using Dictionary = IndexedDictionary<TK, TV>;
    static constexpr size_t ValueOffset = offsetof(typename Dictionary::Pair, Value);

    static TypeInfo::Span Elements(const void* container) {
        return ElementsOf(static_cast<const Dictionary*>(container)->Entries());
    }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view keyField) {
        Dictionary dictionary(node.Count());
        const auto add = [&](TK key, const JsonNode& from) {
            TV value{};
            ReadValue(*type.Item, &value, from, {});
            dictionary.Add(std::move(key), std::move(value));
        };
        if (!keyField.empty()) {
            for (const JsonNode& item : node.Items()) {
                TK key{};
                ReadValue(*type.KeyType, &key, item.GetField(keyField), {});
                add(std::move(key), item);
            }
        } else if constexpr (std::is_same_v<TK, std::string>) {
            for (const JsonNode::Field& field : node.Fields()) add(std::string(field.Key.Str()), field.Value);
        } else {
            FailUnmappedKeys();
        }
        *static_cast<Dictionary*>(container) = std::move(dictionary);
    }
};

template <class T>
struct QueueAccess {
    static TypeInfo::Span Elements(const void* container) {
        return ElementsOf(static_cast<const BoundedQueue<T>*>(container)->StoredItems());
    }
    static int32_t OldestIndex(const void* queue) { return static_cast<const BoundedQueue<T>*>(queue)->OldestIndex(); }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view) {
        std::vector<T> items;
        ListAccess<T>::Read(type, &items, node.GetField("items"), {});
        static_cast<BoundedQueue<T>*>(container)->Restore(static_cast<int32_t>(node.GetField("oldestIndex").Long()),
                                                          std::move(items));
    }
};

template <class T>
struct TypeInfoOf<std::vector<T>> {
    static_assert(!std::is_same_v<T, bool>, "a std::vector<bool> has no elements in memory");
    using Access = ListAccess<typename Erased<T>::Type>;
    static constexpr TypeInfo Value = {
        .Kind = TypeKind::List, .Item = &TypeInfoOf<T>::Value, .Elements = &Access::Elements, .Read = &Access::Read};
};

template <class T>
struct TypeInfoOf<OrderedSet<T>> {
    using Access = SetAccess<T>;
    static constexpr TypeInfo Value = {
        .Kind = TypeKind::Set, .Item = &TypeInfoOf<T>::Value, .Elements = &Access::Elements, .Read = &Access::Read};
};

template <class TK, class TV>
struct TypeInfoOf<IndexedDictionary<TK, TV>> {
    using Access = DictionaryAccess<TK, typename Erased<TV>::Type>;
    static constexpr TypeInfo Value = {.Kind = TypeKind::Dictionary,
                                       .Item = &TypeInfoOf<TV>::Value,
                                       .KeyType = &TypeInfoOf<TK>::Value,
                                       .ValueOffset = Access::ValueOffset,
                                       .Elements = &Access::Elements,
                                       .Read = &Access::Read};
};

template <class T>
struct TypeInfoOf<BoundedQueue<T>> {
    using Access = QueueAccess<typename Erased<T>::Type>;
    static constexpr TypeInfo Value = {.Kind = TypeKind::BoundedQueue,
                                       .Item = &TypeInfoOf<T>::Value,
                                       .Elements = &Access::Elements,
                                       .Read = &Access::Read,
                                       .OldestIndex = &Access::OldestIndex};
};

template <class T>
struct TypeInfoOf<std::optional<T>> {
    static constexpr TypeInfo Value = {
        .Kind = TypeKind::Optional,
        .Item = &TypeInfoOf<T>::Value,
        .Target = [](const void* optional) -> const void* {
            const auto& value = *static_cast<const std::optional<T>*>(optional);
            return value ? &*value : nullptr;
        },
        .Emplace = [](void* optional) -> void* { return &static_cast<std::optional<T>*>(optional)->emplace(); },
    };
};

template <class T>
struct TypeInfoOf<std::shared_ptr<T>> {
    static constexpr TypeInfo Make() {
        TypeInfo type = {.Kind = TypeKind::Pointer, .Item = &TypeInfoOf<T>::Value};
        if constexpr (TypeInfoOf<T>::Value.Kind != TypeKind::Object) {
            type.Make = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        }
        return type;
    }
    static constexpr TypeInfo Value = Make();
};

}  // namespace morvik

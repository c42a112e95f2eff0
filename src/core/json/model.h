#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "core/collections/bounded_queue.h"
#include "core/collections/indexed_dictionary.h"
#include "core/collections/ordered_set.h"
#include "core/json/enum_names.h"
#include "core/json/json_node.h"
#include "core/support/text_form.h"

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
// An optional number, flag or enumeration is a plain value that is left out at 0. Where absent and empty mean the same,
// as in much of the configuration, a plain text, list or object is marked OrEmpty: it may be missing, but is written.
//
// A class with virtual methods uses POLYMORPHIC_MODEL. A class family that travels under its base class has a virtual
// method there that answers the tag, listed as TYPE_TAG(Method), and every concrete class is made known once, by an
// explicit call at start-up: ModelFamilyOf<Operation>().Add<SoftResetOperation>().

namespace morvik {

class ModelInfo;
class ModelFamily;
struct MemberInfo;

enum class TypeKind : uint8_t {
    // Plain values.
    Int64,
    Int32,
    Bool,
    Float,
    String,
    Enum,
    // Containers.
    List,
    Set,
    Dictionary,
    BoundedQueue,
    // A class with a model.
    Object,
    // A tree that travels as it is; null when absent.
    Json,
    // A value that can be absent: std::optional, std::shared_ptr.
    Optional,
    Pointer,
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
    size_t ValueOffset = 0;  // of a dictionary's value in its pair
    const EnumTable& (*Names)() = nullptr;
    const ModelInfo& (*Model)() = nullptr;
    const ModelInfo& (*ActualModel)(const void* object) = nullptr;  // of classes with virtual methods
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
enum class MemberFlag : uint8_t { None = 0, Optional = 1, IgnoreInHash = 2, OrEmpty = 4 };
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
    const char* Key = nullptr;      // only when it does not follow from the name
    const char* ItemKey = nullptr;  // MappedBy
    uint8_t Flags = 0;
    void (*Tag)(const void* object, void* value) = nullptr;  // TYPE_TAG: puts the tag into a value of the type
    void (*AfterRead)(void* object) = nullptr;               // AFTER_READ

    template <class... Settings>
    constexpr MemberInfo(const char* name, const TypeInfo* type, size_t offset, Settings... settings)
        : Name(name), Type(type), Offset(offset) {
        (Set(settings), ...);
    }
    constexpr MemberInfo(const char* name, const TypeInfo* type, void (*tag)(const void*, void*))
        : Name(name), Type(type), Tag(tag) {}
    constexpr explicit MemberInfo(void (*afterRead)(void*)) : AfterRead(afterRead) {}

    bool Is(MemberFlag flag) const { return (Flags & static_cast<uint8_t>(flag)) != 0; }

private:
    constexpr void Set(MemberFlag flag) { Flags |= static_cast<uint8_t>(flag); }
    constexpr void Set(MemberKey key) { Key = key.Text; }
    constexpr void Set(MemberItemKey key) { ItemKey = key.Text; }
};

inline constexpr MemberFlag Optional = MemberFlag::Optional;
inline constexpr MemberFlag OrEmpty = MemberFlag::OrEmpty;
inline constexpr MemberFlag IgnoreInHash = MemberFlag::IgnoreInHash;
constexpr MemberKey JsonKey(const char* text) { return {text}; }
constexpr MemberItemKey MappedBy(const char* text) { return {text}; }

// How objects of a class are made; nothing for a class without a constructor that takes nothing. An object and its
// count lie in one block of memory.
struct ObjectMaker {
    size_t Size = 0;
    void (*Construct)(void* memory) = nullptr;
    void (*Destroy)(void* object) noexcept = nullptr;

    explicit operator bool() const { return Construct != nullptr; }
    std::shared_ptr<void> operator()() const;
};

// The finished description of a class: the members of its base classes, then its own, without repeated keys.
class ModelInfo {
public:
    struct Member {
        JsonNode Key;
        uint32_t KeyHash;
        bool Optional;
        bool IgnoreInHash;
        bool CanBeLeftOut;  // absent, or an optional one at 0
        size_t Offset;
        const TypeInfo* Type;
        std::string_view ItemKey;
        void (*Tag)(const void* object, void* value);
    };

    // The hashed members. Their order does not change the hash, so those of one kind stand together.
    struct HashPlan {
        struct Step {
            uint32_t KeyHash;
            uint32_t Offset;
        };
        std::vector<Step> Int32, OptionalInt32, Text;
        std::vector<const Member*> Others;
    };

    ModelInfo(const char* typeName, const ModelInfo* base, ObjectMaker make, std::initializer_list<MemberInfo> members);
    ~ModelInfo();
    ModelInfo(const ModelInfo&) = delete;
    ModelInfo& operator=(const ModelInfo&) = delete;

    const std::string& TypeName() const { return _typeName; }
    const std::vector<Member>& Members() const { return _members; }
    const HashPlan& Hashed() const { return _hashPlan; }
    const Member* TypeTag() const { return _typeTag < 0 ? nullptr : &_members[static_cast<size_t>(_typeTag)]; }
    void (*AfterRead() const)(void*) { return _afterRead; }
    const ObjectMaker& Make() const { return _make; }

    bool IsA(const ModelInfo& other) const { return this == &other || (_base && _base->IsA(other)); }

    // The classes that travel under this one; shared by a whole family, none for classes without a type tag.
    ModelFamily* Family() const { return _family; }

private:
    std::string _typeName;
    const ModelInfo* _base;
    std::vector<Member> _members;
    HashPlan _hashPlan;
    int _typeTag = -1;
    ObjectMaker _make;
    void (*_afterRead)(void*) = nullptr;
    ModelFamily* _family = nullptr;
    std::unique_ptr<ModelFamily> _ownFamily;
};

// The concrete classes of a tagged family by their tag. Filled at start-up, before other threads read.
class ModelFamily {
public:
    using Maker = std::function<std::shared_ptr<void>()>;

    explicit ModelFamily(std::string baseName) : _baseName(std::move(baseName)) {}

    template <class T>
    ModelFamily& Add() {
        static_assert(std::is_same_v<typename T::DescribedClass, T>, "this class lacks its POLYMORPHIC_MODEL");
        return Add(T::Model());
    }
    ModelFamily& Add(const ModelInfo& model);

    // For a class that serves several tags: make() answers a std::shared_ptr of an object that has this tag.
    template <class Tag, class Make>
    ModelFamily& Add(Tag tag, const Make& make) {
        return Add(TextForm(tag), std::remove_reference_t<decltype(*make())>::Model(), make);
    }

    // A new object of the class that a tag names. Fails when there is none, or when it is not of the wanted class.
    std::shared_ptr<void> Make(std::string_view tag, const ModelInfo* wanted = nullptr) const;
    bool Empty() const { return _classesByTag.Empty(); }

private:
    struct Class {
        const ModelInfo* Model;
        Maker Make;
    };
    ModelFamily& Add(std::string tag, const ModelInfo& model, Maker make);

    std::string _baseName;
    IndexedDictionary<std::string, Class> _classesByTag;
};

template <class Base>
ModelFamily& ModelFamilyOf() {
    return *Base::Model().Family();
}

// The static part of the macros below.
#define MODEL_COMMON(Type)                                                 \
public:                                                                    \
    static const ::morvik::ModelInfo& Model();                             \
    using DescribedClass = Type;                                           \
                                                                           \
private:                                                                   \
    using ModelSelf = Type;                                                \
    static const std::initializer_list<::morvik::MemberInfo> ModelMembers; \
    friend struct ::morvik::ModelBaseOf<Type>;

#define MODEL(Type, ...) \
    MODEL_COMMON(Type)   \
    using ModelBase = ::morvik::FirstOf<__VA_ARGS__ __VA_OPT__(, ) void>;

#define POLYMORPHIC_MODEL(Type, ...)                                                 \
    MODEL(Type __VA_OPT__(, ) __VA_ARGS__)                                           \
public:                                                                              \
    virtual const ::morvik::ModelInfo& ActualModel() const { return Type::Model(); } \
                                                                                     \
private:

#define MODEL_MEMBERS(Type)                                                                                            \
    const ::morvik::ModelInfo& Type::Model() {                                                                         \
        static const ::morvik::ModelInfo model(#Type, ::morvik::ModelBaseOf<Type>::Model(), ::morvik::MakerOf<Type>(), \
                                               ModelMembers);                                                          \
        return model;                                                                                                  \
    }                                                                                                                  \
    constinit const std::initializer_list<::morvik::MemberInfo> Type::ModelMembers

#define MEMBER(Name, ...)                                                                \
    ::morvik::MemberInfo(#Name, &::morvik::TypeInfoOf<decltype(ModelSelf::Name)>::Value, \
                         offsetof(ModelSelf, Name) __VA_OPT__(, ) __VA_ARGS__)

#define TYPE_TAG(Method)                                                                                       \
    ::morvik::MemberInfo(#Method, &::morvik::TypeInfoOf<::morvik::TagOf<decltype(&ModelSelf::Method)>>::Value, \
                         [](const void* object, void* value) {                                                 \
                             *static_cast<::morvik::TagOf<decltype(&ModelSelf::Method)>*>(value) =             \
                                 static_cast<const ModelSelf*>(object)->Method();                              \
                         })

#define AFTER_READ(Method) ::morvik::MemberInfo([](void* object) { static_cast<ModelSelf*>(object)->Method(); })

template <class T, class...>
using FirstOf = T;

// The class that declares a method, and the type of its answer.
template <class Method>
struct MethodInfo;
template <class Result, class T>
struct MethodInfo<Result (T::*)() const> {
    using Class = T;
    using Type = std::remove_cvref_t<Result>;
};

// A type tag is an enumeration or a text.
template <class Method>
requires(std::is_enum_v<typename MethodInfo<Method>::Type> ||
         std::is_same_v<typename MethodInfo<Method>::Type, std::string>) using TagOf =
    typename MethodInfo<Method>::Type;

[[noreturn]] void FailBasePosition(const std::type_info& type);

template <class T>
struct ModelBaseOf {
    static const ModelInfo* Model() {
        if constexpr (std::is_polymorphic_v<T>) {
            static_assert(
                requires { &T::ActualModel; }, "a class with virtual methods: use POLYMORPHIC_MODEL");
            static_assert(std::is_same_v<typename MethodInfo<decltype(&T::ActualModel)>::Class, T>,
                          "a class of a polymorphic family: use POLYMORPHIC_MODEL");
        }
        if constexpr (std::is_void_v<typename T::ModelBase>) {
            return nullptr;
        } else {
            static_assert(std::is_base_of_v<typename T::ModelBase, T>, "MODEL names a class that is no base");
            static_assert(std::is_polymorphic_v<typename T::ModelBase> == std::is_polymorphic_v<T>,
                          "the described base must lie at the object's start: give it the virtual methods");
            T* const object = reinterpret_cast<T*>(4096);  // only an address
            if (static_cast<void*>(static_cast<typename T::ModelBase*>(object)) != object) FailBasePosition(typeid(T));
            return &T::ModelBase::Model();
        }
    }
};

template <class T>
void ConstructObject(void* memory) {
    new (memory) T();
}
template <class T>
void DestroyObject(void* object) noexcept {
    static_cast<T*>(object)->~T();
}
template <class T>
constexpr ObjectMaker MakerOf() {
    static_assert(
        !requires(T object) { object.weak_from_this(); }, "described objects do not know their pointer");
    if constexpr (__is_constructible(T)) {
        return {sizeof(T), &ConstructObject<T>, &DestroyObject<T>};
    } else {
        return {};
    }
}

// ---- the table of types ----

// Reads a value of a described type.
void ReadValue(const TypeInfo& type, void* value, const JsonNode& node, std::string_view keyField);

// For the containers below: the children of a node, each read by its position. An error tells which one it was.
void ReadChild(const TypeInfo& type, void* value, const JsonNode& parent, size_t index);
// The child's key in a dictionary: its own key in an object, or what it holds under keyField.
void ReadChildKey(const TypeInfo& type, void* key, const JsonNode& parent, size_t index, std::string_view keyField);

template <class T>
inline constexpr bool IsDescribed = requires {
    T::Model();
};

template <class T>
struct TypeInfoOf {
    static constexpr TypeInfo Make() {
        if constexpr (std::is_enum_v<T>) {
            static_assert(
                requires { EnumTableOf(T{}); }, "declare the enumeration with MORVIK_ENUM");
            return {.Kind = TypeKind::Enum, .Names = []() -> const EnumTable& { return EnumTableOf(T{}); }};
        } else if constexpr (!IsDescribed<T>) {
            static_assert(IsDescribed<T>,
                          "not a type of the model: use int32_t, int64_t, bool, float, std::string, "
                          "enumerations, the containers below, and classes with a MODEL whose header is "
                          "included here");
            return {};
        } else if constexpr (std::is_polymorphic_v<T>) {
            return {.Kind = TypeKind::Object,
                    .Model = &T::Model,
                    .ActualModel = [](const void* object) -> const ModelInfo& {
                        return static_cast<const T*>(object)->ActualModel();
                    }};
        } else {
            return {.Kind = TypeKind::Object, .Model = &T::Model};
        }
    }
    static constexpr TypeInfo Value = Make();
};

template <>
struct TypeInfoOf<int64_t> {
    static constexpr TypeInfo Value = {.Kind = TypeKind::Int64};
};
template <>
struct TypeInfoOf<int32_t> {
    static constexpr TypeInfo Value = {.Kind = TypeKind::Int32};
};
template <>
struct TypeInfoOf<bool> {
    static constexpr TypeInfo Value = {.Kind = TypeKind::Bool};
};
template <>
struct TypeInfoOf<float> {
    static constexpr TypeInfo Value = {.Kind = TypeKind::Float};
};
template <>
struct TypeInfoOf<std::string> {
    static constexpr TypeInfo Value = {.Kind = TypeKind::String};
};
template <>
struct TypeInfoOf<JsonNode> {
    static constexpr TypeInfo Value = {.Kind = TypeKind::Json};
};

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
    static TypeInfo::Span Elements(const void* container) {
        return ElementsOf(*static_cast<const std::vector<T>*>(container));
    }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view) {
        auto& list = *static_cast<std::vector<T>*>(container);
        std::vector<T>(node.Count()).swap(list);
        for (size_t i = 0; i < list.size(); i++) ReadChild(*type.Item, &list[i], node, i);
    }
};

template <class T>
struct SetAccess {
    static TypeInfo::Span Elements(const void* container) {
        return ElementsOf(static_cast<const OrderedSet<T>*>(container)->Items());
    }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view) {
        auto& set = *static_cast<OrderedSet<T>*>(container);
        set.Clear();
        set.Reserve(node.Count());
        for (size_t i = 0; i < node.Count(); i++) {
            T element{};
            ReadChild(*type.Item, &element, node, i);
            set.Add(std::move(element));
        }
    }
};

template <class TK, class TV>
struct DictionaryAccess {
    using Dictionary = IndexedDictionary<TK, TV>;
    static constexpr size_t ValueOffset = offsetof(typename Dictionary::Pair, Value);

    static TypeInfo::Span Elements(const void* container) {
        return ElementsOf(static_cast<const Dictionary*>(container)->Entries());
    }
    static void Read(const TypeInfo& type, void* container, const JsonNode& node, std::string_view keyField) {
        auto& dictionary = *static_cast<Dictionary*>(container);
        dictionary.Clear();
        dictionary.Reserve(node.Count());
        for (size_t i = 0; i < node.Count(); i++) {
            TK key{};
            ReadChildKey(*type.KeyType, &key, node, i, keyField);
            ReadChild(*type.Item, &dictionary.Add(std::move(key), TV{}), node, i);
        }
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

// The frequent ones are compiled once, in model.cpp.
extern template struct ListAccess<int32_t>;
extern template struct ListAccess<std::string>;
extern template struct ListAccess<std::shared_ptr<void>>;
extern template struct SetAccess<int32_t>;
extern template struct SetAccess<std::string>;
extern template struct DictionaryAccess<std::string, int32_t>;
extern template struct DictionaryAccess<std::string, int64_t>;
extern template struct DictionaryAccess<std::string, std::string>;
extern template struct DictionaryAccess<std::string, std::shared_ptr<void>>;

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

// Several owners may share a container too.
template <class T>
struct TypeInfoOf<std::shared_ptr<T>> {
    static constexpr TypeInfo Make() {
        TypeInfo type = {.Kind = TypeKind::Pointer, .Item = &TypeInfoOf<T>::Value};
        if constexpr (!IsDescribed<T>) type.Make = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        return type;
    }
    static constexpr TypeInfo Value = Make();
};

}  // namespace morvik

#pragma once

#include <atomic>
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

// How the mapper reaches into the C++ types that a model may use. model.h tells how a class is described.

namespace morvik {

class ModelInfo;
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

// How objects of a class are made; nothing for a class without a constructor that takes nothing. An object and its
// count lie in one block of memory.
struct ObjectMaker {
    size_t Size = 0;
    void (*Construct)(void* memory) = nullptr;
    void (*Destroy)(void* object) noexcept = nullptr;

    explicit operator bool() const { return Construct != nullptr; }
    std::shared_ptr<void> operator()() const;
};

template <class T>
void ConstructObject(void* memory) {
    new (memory) T();
}
template <class T>
void DestroyObject(void* object) noexcept {
    static_cast<T*>(object)->~T();
}
// Only classes that are held by pointer need one, and only they pay for its code.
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

// What MODEL_MEMBERS says of a class. It is data, not code, which would cost far more to compile.
struct ModelSource {
    const char* TypeName;
    const ModelInfo* (*Base)();  // none without a described base class
    const std::initializer_list<MemberInfo>* Members;
    mutable std::atomic<const ModelInfo*> Finished = nullptr;

    // Made when it is first asked for, by any thread, and kept for good.
    const ModelInfo& Model() const {
        const ModelInfo* const finished = Finished.load(std::memory_order_acquire);
        return finished ? *finished : Finish();
    }
    const ModelInfo& Finish() const;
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
    const ModelSource* Source = nullptr;
    const ModelInfo& (*ActualModel)(const void* object) = nullptr;  // of classes with virtual methods
    Span (*Elements)(const void* container) = nullptr;
    void (*Read)(const TypeInfo& type, void* container, const JsonNode& node, std::string_view keyField) = nullptr;
    int32_t (*OldestIndex)(const void* queue) = nullptr;
    const void* (*Target)(const void* optional) = nullptr;
    void* (*Emplace)(void* optional) = nullptr;
    std::shared_ptr<void> (*Make)() = nullptr;  // of a pointer's target that is no object
    ObjectMaker MakeObject;                     // of one that is

    const ModelInfo& Model() const { return Source->Model(); }  // of an object
};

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
                    .Source = &T::DescribedAs,
                    .ActualModel = [](const void* object) -> const ModelInfo& {
                        return static_cast<const T*>(object)->ActualModel();
                    }};
        } else {
            return {.Kind = TypeKind::Object, .Source = &T::DescribedAs};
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
        if constexpr (IsDescribed<T>) {
            type.MakeObject = MakerOf<std::remove_const_t<T>>();
        } else {
            type.Make = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        }
        return type;
    }
    static constexpr TypeInfo Value = Make();
};

}  // namespace morvik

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

#include "core/collections/indexed_dictionary.h"
#include "core/json/json_node.h"
#include "core/json/type_info.h"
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
// In its .cpp, fields first, then properties:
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
// Where a list grows long with objects that never change once they are in it, their class has a WrittenForm, listed as
// UNCHANGING(_writtenForm). The mapper then knows them again at a glance, and would not notice a change.
//
// A class with virtual methods uses POLYMORPHIC_MODEL. A class family that travels under its base class has a virtual
// method there that answers the tag, listed as TYPE_TAG(Method), and every concrete class is made known once, by an
// explicit call at start-up: ModelFamilyOf<Operation>().Add<SoftResetOperation>().

namespace morvik {

class ModelFamily;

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
    const TypeInfo* Type = nullptr;  // none for UNCHANGING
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

// What the mapper has written of an unchanging object. A copy of the object starts without.
struct WrittenForm {
    WrittenForm() = default;
    WrittenForm(const WrittenForm&) {}
    WrittenForm& operator=(const WrittenForm&) {
        Node = JsonNode();
        return *this;
    }

    mutable JsonNode Node;
};

// The finished description of a class: the members of its base classes, then its own, without repeated keys.
class ModelInfo {
public:
    // The commonest kinds of members, which the loops over a whole state tell apart without a look at their types.
    enum class Shape : uint8_t {
        Int32,
        OptionalInt32,
        Int64,
        Bool,
        OptionalBool,
        Text,
        OptionalText,
        Object,
        Tag,
        Other
    };

    struct Member {
        JsonNode Key;
        uint32_t KeyHash;
        bool Optional;
        bool IgnoreInHash;
        bool CanBeLeftOut;  // absent, or an optional one at 0
        Shape Form;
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

    explicit ModelInfo(const ModelSource& source);
    ~ModelInfo();
    ModelInfo(const ModelInfo&) = delete;
    ModelInfo& operator=(const ModelInfo&) = delete;

    const std::string& TypeName() const { return _typeName; }
    const std::vector<Member>& Members() const { return _members; }
    const HashPlan& Hashed() const { return _hashPlan; }
    const Member* TypeTag() const { return _typeTag < 0 ? nullptr : &_members[static_cast<size_t>(_typeTag)]; }
    std::optional<size_t> WrittenFormOffset() const { return _writtenFormOffset; }
    void (*AfterRead() const)(void*) { return _afterRead; }

    bool IsA(const ModelInfo& other) const { return this == &other || (_base && _base->IsA(other)); }

    // The classes that travel under this one; shared by a whole family, none for classes without a type tag.
    ModelFamily* Family() const { return _family; }

private:
    void AddMember(const MemberInfo& member, size_t inherited);
    void PlanHash();

    std::string _typeName;
    const ModelInfo* _base;
    std::vector<Member> _members;
    HashPlan _hashPlan;
    int _typeTag = -1;
    std::optional<size_t> _writtenFormOffset;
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
        return Add(T::Model(), MakerOf<T>());
    }
    ModelFamily& Add(const ModelInfo& model, ObjectMaker make);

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
#define MODEL_COMMON(Type)                                                    \
public:                                                                       \
    static const ::morvik::ModelSource DescribedAs;                           \
    static const ::morvik::ModelInfo& Model() { return DescribedAs.Model(); } \
    using DescribedClass = Type;                                              \
                                                                              \
private:                                                                      \
    using ModelSelf = Type;                                                   \
    static const std::initializer_list<::morvik::MemberInfo> ModelMembers;    \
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

#define MODEL_MEMBERS(Type)                                                                                  \
    constinit const ::morvik::ModelSource Type::DescribedAs = {#Type, ::morvik::ModelBaseOf<Type>::Finder(), \
                                                               &ModelMembers};                               \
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

#define UNCHANGING(Name) ::morvik::MemberInfo(#Name, nullptr, offsetof(ModelSelf, Name))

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
    static constexpr decltype(ModelSource::Base) Finder() {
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
            return []() -> const ModelInfo* {
                T* const object = reinterpret_cast<T*>(4096);  // only an address
                if (static_cast<void*>(static_cast<typename T::ModelBase*>(object)) != object)
                    FailBasePosition(typeid(T));
                return &T::ModelBase::Model();
            };
        }
    }
};

}  // namespace morvik

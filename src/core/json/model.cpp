/*
 * Describes classes to the JSON mapper and makes objects of them. ModelSource::Finish builds a
 * ModelInfo on demand: it starts from a copy of the base class's members, adds the class's own
 * through AddMember and then sorts them for hashing in PlanHash. The class that declares a type
 * tag owns a ModelFamily, which derived classes share by pointer and in which Make looks up the
 * class to create for a tag. ObjectMaker creates such an object in one allocation together with
 * its reference count.
 */
#include "core/json/model.h"

#include <algorithm>
#include <new>
#include <utility>

#include "core/json/hasher.h"
#include "core/json/model_values.h"

namespace morvik {

template struct ListAccess<int32_t>;
template struct ListAccess<std::string>;
template struct ListAccess<std::shared_ptr<void>>;
template struct SetAccess<int32_t>;
template struct SetAccess<std::string>;
template struct DictionaryAccess<std::string, int32_t>;
template struct DictionaryAccess<std::string, int64_t>;
template struct DictionaryAccess<std::string, std::string>;
template struct DictionaryAccess<std::string, std::shared_ptr<void>>;

namespace {

// Puts the count of a std::shared_ptr in front of its object.
template <class T>
struct FrontAllocator {
    using value_type = T;

    explicit FrontAllocator(void* block) : Block(block) {}
    // std::shared_ptr converts the allocator to the type of its own control block, and the block
    // must come along.
    template <class Other>
    explicit(false) FrontAllocator(const FrontAllocator<Other>& other) : Block(other.Block) {}

    T* allocate(size_t) {
        // T is the control block here. It has to fit into the space in front of the object, or it
        // would overwrite it.
        static_assert(sizeof(T) <= FrontSize && alignof(T) <= __STDCPP_DEFAULT_NEW_ALIGNMENT__);
        return static_cast<T*>(Block);
    }
    // The control block lies at the start of the allocation, so this frees the object's memory
    // with it.
    void deallocate(T* block, size_t) { ::operator delete(static_cast<void*>(block)); }
    bool operator==(const FrontAllocator&) const = default;

    // A multiple of 16, so the object behind it is aligned to 16 bytes if the allocation is.
    static constexpr size_t FrontSize = 48;
    void* Block;
};

ModelInfo::Shape ShapeOf(const MemberInfo& member) {
    using Shape = ModelInfo::Shape;
    // Goes first: a tag has this shape whatever its type.
    if (member.Tag) return Shape::Tag;
    const TypeInfo& type = *member.Type;
    const bool optional = member.Is(MemberFlag::Optional);
    switch (type.Kind) {
        case TypeKind::Int32: return optional ? Shape::OptionalInt32 : Shape::Int32;
        // Only some types have a shape for their optional form. An optional Int64 falls under
        // Other, an optional Int32 does not.
        case TypeKind::Int64: return optional ? Shape::Other : Shape::Int64;
        case TypeKind::Bool: return optional ? Shape::OptionalBool : Shape::Bool;
        case TypeKind::String: return Shape::Text;
        case TypeKind::Optional:
            return optional && type.Item->Kind == TypeKind::String ? Shape::OptionalText : Shape::Other;
        case TypeKind::Object: return type.ActualModel ? Shape::Other : Shape::Object;
        default: return Shape::Other;
    }
}

}  // namespace

std::shared_ptr<void> ObjectMaker::operator()() const {
    constexpr size_t front = FrontAllocator<char>::FrontSize;
    // An object of 100 bytes gets a block of 148 and begins at byte 48.
    void* const block = ::operator new(front + Size);
    void* const object = static_cast<char*>(block) + front;
    try {
        // If this throws there is no object to destroy, only raw memory to free.
        Construct(object);
    } catch (...) {
        ::operator delete(block);
        throw;
    }
    // Destroy runs when the last owner goes. The memory follows through deallocate, once no
    // std::weak_ptr needs the count any more.
    return std::shared_ptr<void>(object, Destroy, FrontAllocator<char>(block));
}

void FailBasePosition(const std::type_info& type) {
    throw ArgumentException(TypeName(type) + " must name its described base before its other bases");
}

ModelInfo::~ModelInfo() = default;

const ModelInfo& ModelSource::Finish() const {
    auto made = std::make_unique<const ModelInfo>(*this);
    const ModelInfo* first = nullptr;  // of another thread
    // Several threads may build the description at once. The first to store it wins, and its
    // object is released from the pointer to stay for good. The others find the winner in first,
    // return that, and their own is deleted.
    return Finished.compare_exchange_strong(first, made.get()) ? *made.release() : *first;
}

ModelInfo::ModelInfo(const ModelSource& source)
    : _typeName(source.TypeName), _base(source.Base ? source.Base() : nullptr) {
    if (_base) {
        // The offsets are taken over unchanged, so the base must begin at the same address as the
        // derived object. FailBasePosition reports a class that lists its bases in another order.
        _members = _base->_members;
        _typeTag = _base->_typeTag;
        _afterRead = _base->_afterRead;
        _family = _base->_family;
        _writtenFormOffset = _base->_writtenFormOffset;
    }
    const size_t inherited = _members.size();
    bool ownAfterRead = false;
    for (const MemberInfo& member : *source.Members) {
        if (member.AfterRead) {
            // The first hook of the class itself replaces the inherited one; further ones are
            // passed over.
            if (!std::exchange(ownAfterRead, true)) _afterRead = member.AfterRead;
        } else if (!member.Type) {
            _writtenFormOffset = member.Offset;
        } else {
            AddMember(member, inherited);
        }
    }
    // Has to come last: the plan keeps pointers into _members, which a growing vector would
    // invalidate. For the same reason the base's plan is not copied.
    PlanHash();
}

void ModelInfo::AddMember(const MemberInfo& member, size_t inherited) {
    const std::string key = member.Key ? member.Key : JsonHandler::GetJsonFieldName(member.Name);
    const auto same =
        std::find_if(_members.begin(), _members.end(), [&](const Member& other) { return other.Key.Str() == key; });
    // With 3 inherited members, a match at index 1 belongs to the base and the new member is
    // dropped silently. A match at index 3 or later is the class's own, which is an error.
    if (same != _members.end() && std::cmp_less(same - _members.begin(), inherited)) return;  // the base class's wins
    if (same != _members.end()) throw JsonException(_typeName + " has the key " + key + " twice");
    if (member.Tag) {
        // The inherited tag counts as well, so a class below a tagged base cannot declare another.
        if (_typeTag >= 0) throw JsonException("More than one type tag defined in " + _typeName + "!");
        _typeTag = static_cast<int>(_members.size());
        _ownFamily = std::make_unique<ModelFamily>(_typeName);
        _family = _ownFamily.get();
    }
    const TypeKind kind = member.Type->Kind;
    // This and the comparisons with Json rest on the order of TypeKind.
    const bool isNumber = kind < TypeKind::List && kind != TypeKind::String;
    if (member.Is(MemberFlag::Optional) && !isNumber && kind < TypeKind::Json) {
        throw JsonException(
            _typeName + "::" + member.Name +
            " is optional but cannot be absent: make it a std::optional or a std::shared_ptr, or mark it OrEmpty");
    }
    // OrEmpty sets Optional but not CanBeLeftOut, which depends on the type or, for numbers, on
    // the Optional flag alone.
    _members.push_back({.Key = JsonNode(key),
                        .KeyHash = Hasher::StringHash(key),
                        .Optional = member.Is(MemberFlag::Optional) || member.Is(MemberFlag::OrEmpty),
                        .IgnoreInHash = member.Is(MemberFlag::IgnoreInHash),
                        .CanBeLeftOut = kind >= TypeKind::Json || (isNumber && member.Is(MemberFlag::Optional)),
                        .Form = ShapeOf(member),
                        .Offset = member.Offset,
                        .Type = member.Type,
                        .ItemKey = member.ItemKey ? std::string_view(member.ItemKey) : std::string_view(),
                        .Tag = member.Tag});
}

void ModelInfo::PlanHash() {
    for (const Member& member : _members) {
        if (member.IgnoreInHash) continue;
        const HashPlan::Step step = {member.KeyHash, static_cast<uint32_t>(member.Offset)};
        if (member.Type->Kind == TypeKind::Int32) {
            (member.Optional ? _hashPlan.OptionalInt32 : _hashPlan.Int32).push_back(step);
        } else if (member.Type->Kind == TypeKind::String && !member.Tag) {
            _hashPlan.Text.push_back(step);
        } else {
            // Keeps the whole member, where the other lists need only the key's hash and the
            // offset. A text that is a type tag lands here too.
            _hashPlan.Others.push_back(&member);
        }
    }
}

ModelFamily& ModelFamily::Add(const ModelInfo& model, ObjectMaker make) {
    if (!make) {
        throw JsonException("Missing empty constructor for type " + model.TypeName() + " / " + _baseName);
    }
    if (model.Family() != this) throw ArgumentException(model.TypeName() + " is no " + _baseName);
    // Made only to read the tag that the empty constructor sets, then thrown away. Each class of
    // the family must therefore set its own tag there.
    const std::shared_ptr<void> sample = make();
    const ModelInfo::Member& tag = *model.TypeTag();
    std::string text = UseTag(tag, sample.get(), [&](const auto* value) {
        if constexpr (std::is_same_v<decltype(value), const int32_t*>) {
            // A numeric tag is registered under its name, a text tag as it is.
            return tag.Type->Names().Name(*value);
        } else {
            return *value;
        }
    });
    return Add(std::move(text), model, Maker(make));
}

ModelFamily& ModelFamily::Add(std::string tag, const ModelInfo& model, Maker make) {
    // The model is kept by address and must outlive the family.
    _classesByTag.Add(std::move(tag), {&model, std::move(make)});
    return *this;
}

std::shared_ptr<void> ModelFamily::Make(std::string_view tag, const ModelInfo* wanted) const {
    const Class* found = _classesByTag.TryGetValue(tag);
    if (!found) throw JsonException("Unknown type tag " + std::string(tag));
    // The result is a pointer to void, so a wrong class would go unnoticed later. Without a wanted
    // model, each registered class will do.
    if (wanted && !found->Model->IsA(*wanted)) {
        throw JsonException("Type tag " + std::string(tag) + " names a " + found->Model->TypeName() + ", not a " +
                            wanted->TypeName());
    }
    return found->Make();
}

}  // namespace morvik

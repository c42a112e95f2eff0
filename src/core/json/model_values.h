#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/json/json_handler.h"

// How the mapper's own files, and whoever walks through all that an object holds, look at values of described types.
namespace morvik {

template <class T>
const T& As(const void* value) {
    return *static_cast<const T*>(value);
}

inline const ModelInfo& ActualModel(const TypeInfo& type, const void* object) {
    return type.ActualModel ? type.ActualModel(object) : type.Model();
}

// What an optional or a pointer holds, or none.
inline const void* TargetOf(const TypeInfo& type, const void* value) {
    return type.Kind == TypeKind::Pointer ? As<std::shared_ptr<void>>(value).get() : type.Target(value);
}

// An absent value, or a number, flag or enumeration at 0.
inline bool IsLeftOut(const TypeInfo& type, const void* value) {
    if (type.Kind >= TypeKind::Optional) return !TargetOf(type, value);
    switch (type.Kind) {
        case TypeKind::Int64: return As<int64_t>(value) == 0;
        case TypeKind::Int32:
        case TypeKind::Enum: return As<int32_t>(value) == 0;
        case TypeKind::Bool: return !As<bool>(value);
        case TypeKind::Float: return As<float>(value) == 0;
        case TypeKind::Json: return As<JsonNode>(value).IsNull();
        default: return false;
    }
}

inline void CheckKeys(const TypeInfo& dictionary, std::string_view keyField) {
    if (keyField.empty() && dictionary.KeyType->Kind != TypeKind::String) {
        throw JsonException("Only strings can be used as keys without MappedBy attribute");
    }
}

// Calls use(value) with the tag of an object.
template <class Use>
auto UseTag(const ModelInfo::Member& member, const void* object, const Use& use) {
    if (member.Type->Kind == TypeKind::Enum) {
        int32_t value = 0;
        member.Tag(object, &value);
        return use(&value);
    }
    std::string value;
    member.Tag(object, &value);
    return use(&value);
}

// Inside a handler: passes the error on as the mapper's own, one step farther from where it arose.
template <class Step>
[[noreturn]] void PassOn(const Step& step) {
    try {
        throw;
    } catch (JsonException& error) {
        error.AddStep(step);
        throw;
    } catch (const Exception& error) {
        JsonException own(error.Message(), std::current_exception());
        own.AddStep(step);
        throw own;
    }
}

// The hash of a value. `written`, if given, is what the mapper just wrote of it: its arrays and objects mostly know
// their hashes.
uint32_t HashValue(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode* written);
uint32_t HashWrittenObject(const ModelInfo& model, const void* object, const JsonNode& written);

}  // namespace morvik

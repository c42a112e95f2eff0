#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/json/json_node.h"
#include "core/json/model.h"

namespace morvik {

// An error of the mapper. Its message is one of the mapper's own; Path() says where in the document it arose.
class JsonException : public Exception {
public:
    using Exception::Exception;
};

// Turns the game's records into a JSON tree and back, and computes their hash over the same members. Several threads
// may use it at once.
class JsonHandler {
public:
    // The JSON form of any described type: JsonHandler::Write(hero).
    template <class T>
    static JsonNode Write(const T& data, std::string_view keyFieldName = {}) {
        return WriteValue(TypeInfoOf<T>::Value, &data, keyFieldName);
    }

    // A new value. Read<std::shared_ptr<Operation>> gives the class that the type tag names.
    template <class T>
    static T Read(const JsonNode& json, std::string_view keyFieldName = {}) {
        T value{};
        ReadInto(value, json, keyFieldName);
        return value;
    }
    // Fills a fresh value. What the JSON lacks keeps its constructed value.
    template <class T>
    static void ReadInto(T& value, const JsonNode& json, std::string_view keyFieldName = {}) {
        ReadValue(TypeInfoOf<T>::Value, &value, json, keyFieldName);
    }

    // The 32 bits that the server computes for the same value.
    template <class T>
    static uint32_t Hash(const T& data, std::string_view keyFieldName = {}) {
        return HashValue(TypeInfoOf<T>::Value, &data, keyFieldName);
    }

    // "_seasonTrophiesState" -> "seasonTrophiesState"
    static std::string GetJsonFieldName(std::string_view memberName);

private:
    static JsonNode WriteValue(const TypeInfo& type, const void* value, std::string_view keyField);
    static JsonNode WriteItems(const TypeInfo& type, const void* container);
    static uint32_t HashItems(const TypeInfo& type, const void* container);
    static uint32_t HashValue(const TypeInfo& type, const void* value, std::string_view keyField);
};

// A deep, independent copy of all that travels.
template <class T>
T Clone(const T& data) {
    return JsonHandler::Read<T>(JsonHandler::Write(data));
}

}  // namespace morvik

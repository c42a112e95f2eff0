#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/json/json_node.h"
#include "core/json/model.h"
#include "core/support/errors.h"

namespace morvik {

// An error of the mapper.
class JsonException : public Exception {
public:
    using Exception::Exception;

    // Where in the document it arose: "heroes[3].weapon.level"; empty at its root.
    const std::string& Path() const { return _path; }

    // The document was itself found under a key or an index of a larger one.
    void AddStep(std::string_view key);
    void AddStep(size_t index);

private:
    std::string _path;
};

// Turns the game's records into a JSON tree and back, and computes their hash over the same members. Several threads
// may use it at once.
class JsonHandler {
public:
    // The JSON form of any described type: JsonHandler::Write(hero).
    template <class T>
    static JsonNode Write(const T& data, std::string_view keyFieldName = {}) {
        return WriteTree(TypeInfoOf<T>::Value, &data, keyFieldName);
    }

    // The same, for data that is written again and again: what did not change since `previous`, an earlier answer for
    // the same data, is shared with it, so that unchanged data costs a comparison and no memory. Also answers the hash
    // of the data, most of which the earlier tree knows.
    template <class T>
    static JsonNode WriteSharing(const T& data, const JsonNode& previous, uint32_t* hash = nullptr) {
        return WriteTreeSharing(TypeInfoOf<T>::Value, &data, previous, hash);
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
        return HashTree(TypeInfoOf<T>::Value, &data, keyFieldName);
    }

    // "_seasonTrophiesState" -> "seasonTrophiesState"
    static std::string GetJsonFieldName(std::string_view memberName);

private:
    static JsonNode WriteTree(const TypeInfo& type, const void* value, std::string_view keyField);
    static JsonNode WriteTreeSharing(const TypeInfo& type, const void* value, const JsonNode& previous, uint32_t* hash);
    static uint32_t HashTree(const TypeInfo& type, const void* value, std::string_view keyField);
};

// While one lives, this thread's reading refuses what it otherwise passes over: a key that no member has or that stands
// twice, a value of another kind than its member. For what people write by hand.
class StrictReading {
public:
    StrictReading();
    ~StrictReading();
    StrictReading(const StrictReading&) = delete;
};

// A deep, independent copy of all that travels.
template <class T>
T Clone(const T& data) {
    return JsonHandler::Read<T>(JsonHandler::Write(data));
}

}  // namespace morvik

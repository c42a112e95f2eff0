#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

#include "core/json/model.h"

namespace morvik {

// Tells the mapper whether the tree that it wrote from some data earlier still says what the data holds now: the
// question that most of a state answers with yes after an operation. It remembers the way to a difference, so that the
// writer, who asks again at each step down that way, has nothing compared twice. The data must not change while it
// lives.
class TreeComparison {
public:
    // An earlier array or object, and how much of it, from its start on, is known to hold.
    struct Agreement {
        const JsonNode* Node;
        size_t Agreeing = 0;         // items or fields
        size_t AgreeingMembers = 0;  // of a class: those that have these fields, and those that were left out between
    };

    // For a container or an object. A "no" fills in the agreement; it may be wrong, and the writer looks closer then.
    bool Holds(const TypeInfo& type, const void* value, std::string_view keyField, Agreement& earlier);

private:
    struct Step {
        const void* Value;
        Agreement Earlier;
    };

    bool ValueHolds(const TypeInfo& type, const void* value, std::string_view keyField, const JsonNode& node);
    bool ObjectHolds(const ModelInfo& model, const void* object, const JsonNode& node);
    bool ContainerHolds(const TypeInfo& type, const void* container, std::string_view keyField, const JsonNode& node);
    bool ItemsHold(const TypeInfo& type, const void* container, const JsonNode& node);
    bool DictionaryHolds(const TypeInfo& type, const void* dictionary, const JsonNode& node);
    bool Differs(const void* value, const JsonNode& node, size_t agreeing = 0, size_t agreeingMembers = 0);

    std::vector<Step> _way;  // from the difference outwards
};

}  // namespace morvik

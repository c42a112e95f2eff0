#pragma once

#include <string>
#include <vector>

#include "core/json/model.h"
#include "core/random/deterministic_random.h"
#include "rules/state/operation_type.h"

namespace morvik {

class GameProgress;

// Makes up operations from the description of their class: each member gets a value that is likely for its name. Most
// guesses are refused, which tries the refusals; it needs no line for a new operation whose members have known names.
class Guesser {
public:
    Guesser(const GameProgress& state, DeterministicRandom& random) : _state(state), _random(random) {}

    JsonNode Operation(OperationType type);

    template <class List>
    auto OneOf(const List& list) {
        return std::empty(list) ? typename List::value_type()
                                : list[_random.NextInt(static_cast<int32_t>(std::size(list)))];
    }

private:
    JsonNode Value(const TypeInfo& type, const std::string& key);
    JsonNode Object(const ModelInfo& model);
    JsonNode List(const TypeInfo& item, const std::string& key);
    int64_t Number(const std::string& key);
    std::vector<std::string> Texts(const std::string& key) const;
    std::vector<std::string> Slots() const;
    JsonNode Team();
    JsonNode Level();
    bool Is(const char* part) const { return _operation.find(part) != std::string::npos; }

    const GameProgress& _state;
    DeterministicRandom& _random;
    std::string _operation;  // the name of its type
};

}  // namespace morvik

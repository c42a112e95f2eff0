#pragma once

#include <cstdint>
#include <string>

#include "core/random/deterministic_random.h"
#include "rules/configuration/client_config_and_id.h"

namespace morvik {

// Changes the rules as their maker does with an update: numbers, the length of tables, the calendar. He takes out
// nothing that players may own, and what the rules themselves refuse he leaves as it was.
class Maker {
public:
    explicit Maker(ClientConfigAndId rules) : Rules(std::move(rules)) {}

    // A few changes, with some weight on what is on at that time. Tells what has changed; empty for nothing.
    std::string Change(DeterministicRandom& random, int64_t time);

    ClientConfigAndId Rules;
};

}  // namespace morvik

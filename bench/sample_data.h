#pragma once

#include <string>

#include "bench/sample_records.h"
#include "core/json/json_node.h"

// A player who has played for a year, and a part of the configuration: about 300 KB of JSON text each, the same ones in
// every run.
namespace morvik::sample {

PlayerState MakePlayer();
BattleConfiguration MakeConfiguration();

// The above in every form that a figure may need, made once.
struct Document {
    JsonNode Tree;
    std::string Text;  // compact
};
const Document& PlayerDocument();
const Document& ConfigurationDocument();

}  // namespace morvik::sample

#include "bench/figures.h"
#include "bench/rapid_json.h"
#include "bench/sample_data.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"

namespace morvik {

namespace {

const sample::PlayerState& Player() {
    static const sample::PlayerState player = sample::MakePlayer();
    return player;
}

uint32_t HashPlayer() { return JsonHandler::Hash(Player()); }
sample::PlayerState ReadPlayer() { return JsonHandler::Read<sample::PlayerState>(sample::PlayerDocument().Tree); }
sample::BattleConfiguration ReadConfiguration() {
    return JsonHandler::Read<sample::BattleConfiguration>(sample::ConfigurationDocument().Tree);
}
JsonNode ParsePlayer() { return ParseJson(sample::PlayerDocument().Text); }

const bench::Figure Figures[] = {
    {"hash a player's state : RapidJSON writes it", 0.33, HashPlayer, bench::RapidJsonWritesPlayer},
    {"read a player's state from its tree : RapidJSON parses it", 2, ReadPlayer, bench::RapidJsonParsesPlayer},
    {"read a configuration from its tree : RapidJSON parses it", 2, ReadConfiguration,
     bench::RapidJsonParsesConfiguration},
    {"parse a player's state from text : RapidJSON parses it", 2, ParsePlayer, bench::RapidJsonParsesPlayer},
};

}  // namespace

}  // namespace morvik

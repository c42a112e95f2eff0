/*
 * Times the JSON layer on the sample data, with RapidJSON doing the matching work as the peer.
 * Hashing, writing and snapshots work on one live player that they share, while reading, parsing
 * and making text use the fixed documents.
 */
#include "bench/figures.h"
#include "bench/rapid_json.h"
#include "bench/sample_data.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"

namespace morvik {

namespace {

// The reference is mutable, and HashAndSnapshot changes the player through it. The sample document
// is made from another player and does not change with it.
sample::PlayerState& Player() {
    static sample::PlayerState player = sample::MakePlayer();
    return player;
}

uint32_t HashPlayer() { return JsonHandler::Hash(Player()); }

// What follows every operation: the hash that is sent with it, and a snapshot to go back to.
uint32_t HashAndSnapshot() {
    static JsonNode snapshot;
    static int32_t operations = 0;
    operations++;
    Player().Gold = operations;
    // A different hero changes at each call: with 850 heroes, operation 1 touches index 1 and
    // operation 850 comes round to index 0. The rest of the state, apart from Gold, stays as it
    // was.
    Player().Heroes.GetAt(operations % Player().Heroes.Count()).Value->HeroDefinition->Xp = operations;
    uint32_t hash = 0;
    // The previous snapshot goes in and the new one takes its place, so each call builds on the
    // one before. The hash comes from the same call.
    snapshot = JsonHandler::WriteSharing(Player(), snapshot, &hash);
    return hash;
}

size_t WritePlayer() { return JsonHandler::Write(Player()).Count(); }
size_t ReadPlayer() { return JsonHandler::Read<sample::PlayerState>(sample::PlayerDocument().Tree).Levels.size(); }
int32_t ReadConfiguration() {
    return JsonHandler::Read<sample::BattleConfiguration>(sample::ConfigurationDocument().Tree).Heroes.Count();
}
size_t ParsePlayer() { return ParseJson(sample::PlayerDocument().Text).Count(); }
size_t WritePlayerText() { return ToJsonText(sample::PlayerDocument().Tree).size(); }

const bench::Figure Figures[] = {
    {"hash a state : RapidJSON writes it", 0.33, HashPlayer, bench::RapidJsonWritesPlayer},
    {"hash and snapshot after an operation : RapidJSON writes", 0.5, HashAndSnapshot, bench::RapidJsonWritesPlayer},
    {"state into its tree : RapidJSON writes it", 2, WritePlayer, bench::RapidJsonWritesPlayer},
    {"state from its tree : RapidJSON parses it", 2, ReadPlayer, bench::RapidJsonParsesPlayer},
    {"configuration from its tree : RapidJSON parses it", 2, ReadConfiguration, bench::RapidJsonParsesConfiguration},
    {"tree from text : RapidJSON parses it", 2, ParsePlayer, bench::RapidJsonParsesPlayer},
    {"text from a tree : RapidJSON writes it", 2, WritePlayerText, bench::RapidJsonWritesPlayer},
};

}  // namespace

}  // namespace morvik

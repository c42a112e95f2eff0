#include "bench/figures.h"
#include "bench/rapid_json.h"
#include "bench/sample_data.h"
#include "client/progress/progress_tracker.h"
#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/operation_rules.h"
#include "rules/state/root_operations.h"

namespace morvik {

namespace {

// The state itself is small yet: the sample player stands for the features that will join it. Each operation changes
// one of his heroes.
class Features {
public:
    // Answers the new hash.
    uint32_t Change() {
        const auto& heroes = _player.Heroes.Entries();
        heroes[_next++ % heroes.size()].Value->HeroDefinition->Xp++;
        uint32_t hash = 0;
        Snapshot = JsonHandler::WriteSharing(_player, Snapshot, &hash);
        return hash;
    }
    JsonNode Snapshot;

private:
    sample::PlayerState _player = sample::MakePlayer();
    size_t _next = 0;
};

std::shared_ptr<DonateOperation> OneGem() {
    auto operation = std::make_shared<DonateOperation>();
    operation->Gems = 1;
    return operation;
}

std::shared_ptr<GameProgress> NewPlayer() {
    RegisterRules();
    const auto configuration = ReadDefaultConfigAndId("assets/configuration").Apply();
    return std::make_shared<GameProgress>(
        std::shared_ptr<const LogicConfiguration>(configuration, &configuration->Logic), 800'000'000,
        DeterministicRandom::WithSeed(1));
}

uint32_t ApplyOperation() {
    static const std::shared_ptr<GameProgress> state = NewPlayer();
    static ProgressTracker tracker;
    static Features features;
    state->CatchUp(state->Time + 1);
    const auto operation = OneGem();
    state->Apply(*operation);
    tracker.AppendOperation(operation, *state, {});
    state->PollPendingEvents();
    tracker.Ack({AckResponse::Ack()});
    return features.Change();
}

// A log whose states are as large as the sample player.
ProgressTracker LogOf(int32_t operations) {
    RegisterRules();
    Features features;
    features.Change();
    JsonNode saved, waiting = JsonNode::Array(), changes = JsonNode::Array();
    saved.AddField("baseProgress", features.Snapshot);
    saved.AddField("baseVersion", JsonNode(1));
    saved.AddField("baseHash", JsonNode(1));
    for (int32_t i = 0; i < operations; i++) {
        const JsonNode before = features.Snapshot;
        features.Change();
        waiting.Add(JsonHandler::Write(*OneGem()));
        changes.Add(Difference(before, features.Snapshot));
    }
    saved.AddField("operations", waiting);
    saved.AddField("changes", changes);
    ProgressTracker tracker;
    tracker.Load(saved);
    return tracker;
}

template <int32_t Operations>
size_t SaveLog() {
    static const ProgressTracker tracker = LogOf(Operations);
    return ToJsonText(tracker.Save()).size();
}

const bench::Figure Figures[] = {
    {"apply an operation to a large state : RapidJSON writes it", 0.5, ApplyOperation, bench::RapidJsonWritesPlayer},
    {"save a large state and an operation : RapidJSON writes it", 1.5, SaveLog<1>, bench::RapidJsonWritesPlayer},
    {"save it with 100 operations : with 1", 2, SaveLog<100>, SaveLog<1>},
};

}  // namespace

}  // namespace morvik

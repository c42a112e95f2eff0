/*
 * Measures work on a large player's state, such as hashing, catching up, applying an operation and
 * saving the log, mostly against RapidJSON writing the same state as text. LargePlayer builds the
 * state, and the measured functions keep theirs in function statics, so the building falls into
 * the first call and later calls repeat just the work itself. ApplyOperation and CatchUp change
 * their state from call to call, while HashState and SaveLog find theirs unchanged. The results
 * are returned so that the work has a visible outcome.
 */
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "bench/figures.h"
#include "client/progress/progress_tracker.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/operation_rules.h"
#include "rules/state/root_operations.h"
#include "server/population/careers.h"

namespace morvik {

namespace {

// A veteran with 300 heroes and 300 weapons.
std::shared_ptr<GameProgress> LargePlayer() {
    RegisterRules();
    static const auto configuration = ReadDefaultConfigAndId("assets/rules").Apply();
    // The aliasing shared_ptr points at the Logic part but shares ownership of the whole
    // configuration, so Logic cannot outlive its owner. The fixed seed gives every state the same
    // random numbers.
    const auto state =
        std::make_shared<GameProgress>(std::shared_ptr<const LogicConfiguration>(configuration, &configuration->Logic),
                                       800'000'000, DeterministicRandom::WithSeed(1));
    MakeVeteran(*state);
    const auto& heroes = state->Heroes->OwnedIdToHeroDefinitions;
    // Doubles up the heroes that the veteran has already: entry i is added once more until there
    // are 300. The reference sees the collection grow, so i stays within it as long as there was
    // one hero to begin with. The id is copied because it lies in the collection that the call
    // extends.
    for (size_t i = 0; heroes.Count() < 300; i++) {
        state->Heroes->AddHero(std::string(heroes.Entries()[i].Value->HeroDefinition.Id), std::nullopt, false,
                               i % 2 == 0);
    }
    const auto& weapons = state->Weapons->OwnedIdToWeaponDefinitions;
    // Starts at entry 1, so the veteran must own at least two weapons if there are fewer than 300.
    for (size_t i = 1; weapons.Count() < 300; i++) {
        state->Weapons->AddWeapon(std::string(weapons.Entries()[i].Value->WeaponDefinition.Id), std::nullopt, false);
    }
    return state;
}

size_t RapidJsonWritesState() {
    static const rapidjson::Document document = [] {
        rapidjson::Document parsed;
        parsed.Parse(ToJsonText(JsonHandler::Write(*LargePlayer())).c_str());
        return parsed;
    }();
    rapidjson::StringBuffer text;
    rapidjson::Writer<rapidjson::StringBuffer> writer(text);
    document.Accept(writer);
    return text.GetSize();
}

std::shared_ptr<DonateOperation> OneGem() {
    auto operation = std::make_shared<DonateOperation>();
    operation->Gems = 1;
    return operation;
}

// Each changes one of the heroes too.
void ApplyAndLog(GameProgress& state, ProgressTracker& tracker) {
    // Time goes on by one second per call and also picks the hero, so consecutive calls touch
    // consecutive heroes: with 300 heroes, time 601 takes hero 1 and time 602 hero 2.
    state.CatchUp(state.Time + 1);
    const auto& heroes = state.Heroes->OwnedIdToHeroDefinitions.Entries();
    heroes[static_cast<size_t>(state.Time) % heroes.size()].Value->HeroDefinition.Xp++;
    const auto operation = OneGem();
    state.Apply(*operation);
    // After Apply, because the tracker is given the state as the operation has left it.
    tracker.AppendOperation(operation, state, {});
    state.PollPendingEvents();
}

int32_t ApplyOperation() {
    static const std::shared_ptr<GameProgress> state = LargePlayer();
    static ProgressTracker tracker;
    ApplyAndLog(*state, tracker);
    tracker.Ack({AckResponse::Ack()});
    return tracker.BaseHash();
}

uint32_t HashState() {
    static const std::shared_ptr<GameProgress> state = LargePlayer();
    return JsonHandler::Hash(*state);
}

// Each span has a state of its own, which goes on beyond the calendars.
template <int64_t Seconds>
int64_t CatchUp() {
    static const std::shared_ptr<GameProgress> state = LargePlayer();
    state->CatchUp(state->Time + Seconds);
    state->PollPendingEvents();
    return state->Time;
}

// Returns the tracker alone; the state that it followed is gone after the return.
ProgressTracker LogOf(int32_t operations) {
    const std::shared_ptr<GameProgress> state = LargePlayer();
    ProgressTracker tracker;
    tracker.Reset(1, *state);
    for (int32_t i = 0; i < operations; i++) ApplyAndLog(*state, tracker);
    return tracker;
}

template <int32_t Operations>
size_t SaveLog() {
    // One log per template argument, so SaveLog<1> and SaveLog<100> do not share theirs.
    static const ProgressTracker tracker = LogOf(Operations);
    return ToJsonText(tracker.Save()).size();
}

const bench::Figure Figures[] = {
    {"hash a large state : RapidJSON writes it", 0.33, HashState, RapidJsonWritesState},
    {"catch up 30 days : a second", 10, CatchUp<30 * 86'400>, CatchUp<1>},
    {"apply an operation to a large state : RapidJSON writes it", 0.5, ApplyOperation, RapidJsonWritesState},
    {"save a large state and an operation : RapidJSON writes it", 1.5, SaveLog<1>, RapidJsonWritesState},
    {"save it with 100 operations : with 1", 2, SaveLog<100>, SaveLog<1>},
};

}  // namespace

}  // namespace morvik

#include <algorithm>
#include <utility>

#include "core/support/logging.h"
#include "rules/state/common_members.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"
#include "server/server_tables.h"
#include "server/world.h"

// The server's side of an operation.

namespace morvik {

namespace {

constexpr int64_t MaxSecondsAhead = 30;  // that a client's clock may be before this one: more, and its time would stand

bool IsForDevelopers(OperationType type) {
    constexpr OperationType Types[] = {OperationType::Donate,
                                       OperationType::SoftReset,
                                       OperationType::CustomerCare,
                                       OperationType::StartAutomaticTesting,
                                       OperationType::DebugRevealHexMap,
                                       OperationType::DebugDonateHexMapRelics};
    return std::ranges::count(Types, type) > 0;
}

// Only the ids came. Each is taken once.
void TakeOver(ApplyPendingOperationsOperation& batch, std::vector<std::shared_ptr<PendingOperation>>& open) {
    batch.Operations.clear();
    for (const std::string& id : batch.OperationIds) {
        const auto found = std::ranges::find(open, id, &PendingOperation::Id);
        if (found == open.end()) throw GameLogicException("There is no pending operation " + id);
        batch.Operations.push_back(Clone(*found));  // it will hold its outcome
        open.erase(found);
    }
}

// Puts a player back as they were, unless it is told that all went well. The live state is read anew then.
class PlayerRollback {
public:
    explicit PlayerRollback(ServerPlayer& player) : _player(player), _recent(std::move(player.Recent)) {
        _before = player;  // without the long list, which only grows at the very end
        player.Recent = std::move(_recent);
    }
    ~PlayerRollback() {
        if (_done) return;
        _before.Recent = std::move(_player.Recent);
        _before.Live.reset();
        _player = std::move(_before);
    }
    void Done() { _done = true; }

private:
    ServerPlayer& _player;
    std::vector<AppliedOperation> _recent;
    ServerPlayer _before;
    bool _done = false;
};

}  // namespace

GameProgress& World::LiveStateOf(ServerPlayer& player) {
    if (!player.Live) {
        auto state = JsonHandler::Read<std::shared_ptr<GameProgress>>(player.Progress);
        if (!player.IsMadeUp() && LeaveLostRules(*state)) {  // his client gets the state, and hears of it
            player.Progress = JsonHandler::Write(*state);
            player.Hash = static_cast<int32_t>(JsonHandler::Hash(*state));
            player.Version++;
            player.Recent.clear();
            player.Unsaved = true;
        }
        state->Init(player.IsMadeUp() ? Rules() : RulesOf(state->ConfigId), false);
        player.Live = std::move(state);
    }
    // No client tells of new rules for a made-up player, and he may own what the former ones do not know.
    if (player.IsMadeUp() && player.Live->Config != Rules()) player.Live->Init(Rules(), false);
    return *player.Live;
}

void World::Apply(ServerPlayer& player, const JsonNode& json) {
    const bool isUpdate = json.GetField("operationType").Str() == NameOf(OperationType::ConfigUpdated);
    const auto ownId = static_cast<int32_t>((isUpdate ? json : player.Progress).GetField("configId").Long());
    try {
        ApplyUnder(ownId, player, json);
    } catch (const std::exception&) {
        // A client has new rules a moment before it tells so, and others of its operations may come between.
        const int32_t newestId = _configuration.ConfigId();
        if (isUpdate || newestId == ownId) throw;
        try {
            return ApplyUnder(newestId, player, json);
        } catch (const std::exception&) {
            // The first error tells more.
        }
        throw;
    }
}

void World::ApplyUnder(int32_t configId, ServerPlayer& player, const JsonNode& json) {
    const auto operation = JsonHandler::Read<std::shared_ptr<Operation>>(json);
    if (operation->Time < player.Time() || operation->Time > Now() + MaxSecondsAhead) {
        throw GameLogicException("The operation cannot have this time");
    }
    if (!_settings.ForDevelopers && IsForDevelopers(operation->OperationType())) {
        throw GameLogicException("Only a server for developers takes " + NameOf(operation->OperationType()));
    }
    if (operation->HasRandom()) throw GameLogicException("The operation has a seed that was not given here");
    ApplyToLiveState(configId, player, *operation, json);
}

OperationResult World::ApplyToLiveState(int32_t configId, ServerPlayer& player, Operation& operation,
                                        const JsonNode& json) {
    PlayerRollback rollback(player);
    const auto readyState = [&]() -> GameProgress& {
        GameProgress& state = LiveStateOf(player);
        if (operation.Time > state.Time) state.CatchUp(operation.Time);
        if (std::shared_ptr<const LogicConfiguration> rules = RulesOf(configId)) {
            if (rules != state.Config) state.Init(std::move(rules), false);
        } else if (configId != state.ConfigId) {
            throw GameLogicException("There is no configuration " + std::to_string(configId));
        }
        return state;
    };
    GameProgress& before = readyState();
    auto* const batch = dynamic_cast<ApplyPendingOperationsOperation*>(&operation);
    if (batch) TakeOver(*batch, player.PendingOperations);
    for (const auto& prepare : _tables.BeforeOperation) prepare(*this, player, operation);
    const OperationResult result = batch ? ApplyOrDrop(*batch, before,
                                                       [&]() -> GameProgress& {
                                                           player.Live.reset();
                                                           return readyState();
                                                       })
                                         : before.Apply(operation);
    GameProgress& state = *player.Live;
    OperationCall call{*this, player, state, result, state.PollPendingEvents()};

    uint32_t hash = 0;
    player.Progress = JsonHandler::WriteSharing(state, player.Progress, &hash);
    const bool forgetsOurs = _isForeign && !player.IsMadeUp();
    player.Hash = forgetsOurs ? HashOf(CommonMembersOf(player.Progress)) : static_cast<int32_t>(hash);
    if (!player.IsMadeUp() && player.Hash != operation.Hash) {
        // What was done before an update and is sent after it bears the hashes of the earlier build.
        const OtherStateException fault(player.Progress);
        if (operation.Time >= player.LoggedInAt) throw fault;
        Logging::LogException("Player " + player.PlayerId + " did " + operation.ToString(), fault);
        player.Hash = operation.Hash;
    }
    player.Version++;

    if (call.Result == OperationResult::NeedRandom) {
        auto pending = std::make_shared<ContinueWithRandomPendingOperation>();
        // As the rule has filled it in here: what the first pass has cost is not the client's to say.
        pending->Continuation = JsonHandler::Read<std::shared_ptr<Operation>>(JsonHandler::Write(operation));
        pending->Continuation->RandomSeed = NewSeed();
        pending->ProgressVersion = player.Version;
        Push(player, std::move(pending));
    }
    for (const auto& listen : _tables.AfterOperation) listen(call, operation);
    player.Progress = JsonHandler::WriteSharing(state, player.Progress);  // with what they have set besides the hash

    if (!player.IsMadeUp()) player.Recent.push_back({json, JsonHandler::Write(call.Response)});
    if (forgetsOurs) {
        player.Progress = CommonMembersOf(player.Progress);
        player.Live.reset();
    }
    player.Unsaved = true;
    // The store forgets a purchase once the client has heard that it is here.
    if (!json.GetField("transactionId").IsNull()) player.HasPaid = true;
    rollback.Done();
    return call.Result;
}

OperationResult World::Play(ServerPlayer& player, const std::shared_ptr<Operation>& operation) {
    if (!player.IsMadeUp()) throw InvalidOperationException("A real player plays for themselves");
    const auto apply = [&](Operation& next) {
        next.Time = std::max(Now(), player.Time());
        return ApplyToLiveState(_configuration.ConfigId(), player, next, JsonHandler::Write(next));
    };
    const auto applyPending = [&] {
        if (player.PendingOperations.empty()) return;
        ApplyPendingOperationsOperation batch(player.PendingOperations);
        apply(batch);
    };
    ConfigUpdatedOperation newRules(_configuration.ConfigId());
    if (StateOf(player).ConfigId != newRules.ConfigId) apply(newRules);
    applyPending();
    const OperationResult result = apply(*operation);
    applyPending();
    return result == OperationResult::NeedRandom ? OperationResult::Ok : result;
}

void World::Remake(ServerPlayer& player, const std::function<void(GameProgress& state)>& change) {
    if (!player.IsMadeUp()) throw InvalidOperationException("A real player's state is changed by operations");
    PlayerRollback rollback(player);
    GameProgress& state = LiveStateOf(player);
    change(state);
    uint32_t hash = 0;
    player.Progress = JsonHandler::WriteSharing(state, player.Progress, &hash);
    player.Hash = static_cast<int32_t>(hash);
    player.Version++;
    player.Unsaved = true;
    rollback.Done();
}

}  // namespace morvik

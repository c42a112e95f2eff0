#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/json_handler.h"
#include "core/random/deterministic_random.h"
#include "rules/common/rules_clock.h"
#include "rules/configuration/client_config_and_id.h"
#include "rules/state/operation_result.h"
#include "server/player_store.h"

namespace morvik {

namespace chat {
class ServerToClientMessage;
}

class GameProgress;
class LogicConfiguration;
class Operation;
class ServerTables;
class ServerToClientMessage;

struct GameServerSettings {
    std::string PlayersFolder;
    std::string ConfigurationFolder;  // as authors write it
    std::function<int64_t()> Now;     // game time in seconds
    int32_t Seed = 1;                 // of all chance that reaches a player's state
    std::string PackedConfiguration;  // what the build makes of the folder; when given, it is read in its place
    bool HasMadeUpPlayers = true;
    // The game's own server goes on from a client's state when it has lost the player. On any other a client could
    // claim what it likes.
    bool TakesStates = false;
    bool ForDevelopers = false;  // clients may give themselves things
    // Seconds since the machine was started, asleep or not, and which start that was. They tell a system clock that is
    // put ahead from time that passes; without them, all counts as time.
    std::function<int64_t()> Uptime;
    std::string BootId;
};

// What the players of one server share, and all that a feature of the server works with: time, chance, the rules, the
// players, and records of its own. Changes are stored, and messages leave, when the server has finished the request,
// tick or command at hand.
class World {
public:
    World(GameServerSettings settings, const ServerTables& tables);
    ~World();

    int64_t Now() const { return _settings.Now() + ClockOffset; }
    int32_t NewSeed();  // never 0
    const std::shared_ptr<const LogicConfiguration>& Rules() const { return _newestRules; }
    // With those that clients still had since the server's start: they hear of new ones a little later.
    auto RulesInUse() const { return _rules.Values(); }

    DeterministicRandom Random;
    int64_t ClockOffset = 0;  // seconds; stored, so that time goes on while no server runs

    // ---- players ----

    // Real and made-up ones, in the order of their ids as they were loaded, then as they came.
    const std::vector<std::shared_ptr<ServerPlayer>>& Players() const { return _players; }
    ServerPlayer* FindPlayer(std::string_view playerId) const;

    // The few dozen who take part in everything, from the weakest to the strongest as they began. They come into being
    // when they are first asked for, which adds to Players(): ask before walking that. (server/population/)
    std::vector<ServerPlayer*> MadeUpPlayers();

    // A new player with this state; `authToken` is empty for a made-up one, as whom nobody can log in.
    ServerPlayer& AddPlayer(std::shared_ptr<GameProgress> state, const std::string& authToken = "");
    std::shared_ptr<GameProgress> NewState();

    // As the player's last operation left it. Valid until the next one. Fails when it cannot be read.
    const GameProgress& StateOf(ServerPlayer& player) { return LiveStateOf(player); }

    // For made-up players: applies an operation now, as a client would, and what is pending after it.
    OperationResult Play(ServerPlayer& player, const std::shared_ptr<Operation>& operation);

    // For made-up players: changes that no operation makes.
    void Remake(ServerPlayer& player, const std::function<void(GameProgress& state)>& change);

    // The only way to change a real player's state: the client applies it when it next can.
    void Push(ServerPlayer& player, std::shared_ptr<PendingOperation> pending);
    // Reaches only a player who is online, after the answer to the request at hand.
    void Notify(const ServerPlayer& player, const ServerToClientMessage& message);
    void NotifyChat(const ServerPlayer& player, const chat::ServerToClientMessage& message);  // who is in the chat

    // What a feature knows of one player besides the state: a described class, new when there is none.
    template <class Note>
    Note NoteOf(const ServerPlayer& player) const {
        const JsonNode& stored = player.Notes.GetField(Note::Model().TypeName());
        return stored.IsNull() ? Note{} : JsonHandler::Read<Note>(stored);
    }
    template <class Note>
    void SetNote(ServerPlayer& player, const Note& note) {
        player.Notes.SetField(Note::Model().TypeName(), JsonHandler::Write(note));
        player.Unsaved = true;
    }

    // ---- records of the features ----

    // The one object of a described class, kept in a file of its name; new when there is none.
    template <class Record>
    Record& Shared() {
        return *static_cast<Record*>(SharedRecord(
            Record::Model().TypeName(), TypeInfoOf<Record>::Value,
            []() -> std::shared_ptr<void> { return std::make_shared<Record>(); },
            [](const void* record, const JsonNode& previous) {
                return JsonHandler::WriteSharing(*static_cast<const Record*>(record), previous);
            }));
    }

private:
    friend class GameServer;
    using RecordWriter = JsonNode (*)(const void* record, const JsonNode& previous);
    struct StoredRecord {
        std::shared_ptr<void> Object;
        RecordWriter Write;
        JsonNode Saved;
        bool Used = false;  // since it was saved
    };
    struct Letter {
        std::string PlayerId;
        JsonNode Message;
    };

    // world.cpp
    void* SharedRecord(const std::string& name, const TypeInfo& type, std::shared_ptr<void> (*make)(),
                       RecordWriter write);
    ServerPlayer* FindDevice(const std::string& deviceId) const;
    // The player's files stay as they are, for a build that can read them.
    void LeaveToOtherBuild(std::string deviceId, std::string playerId, const std::exception& reason);
    bool IsOfOtherBuild(const std::string& deviceOrPlayerId) const {
        return std::ranges::count(_idsOfOtherBuilds, deviceOrPlayerId) > 0;
    }
    void StartClock();
    void KeepClockAfter(const ServerPlayer& player);
    void KeepClockSteady();
    bool Store(const std::function<void()>& write);
    void Save();
    // What is not stored waits for room. But the game's own server has the client's disk, which could keep it no
    // better: there the player goes on. Of what he pays for the client asks whether it is stored (shop_messages.h).
    bool MayTell(const ServerPlayer& player) const { return !player.Unsaved || _settings.TakesStates; }

    // configurations.cpp
    void UseConfiguration(ClientConfigAndId configuration);
    std::shared_ptr<const LogicConfiguration> RulesOf(int32_t configId);
    // A state whose rules this server does not have goes on by today's.
    bool LeaveLostRules(GameProgress& state);

    // operations.cpp
    GameProgress& LiveStateOf(ServerPlayer& player);
    // An operation of a client. The player is as before when it fails.
    void Apply(ServerPlayer& player, const JsonNode& json);
    void ApplyUnder(int32_t configId, ServerPlayer& player, const JsonNode& json);
    OperationResult ApplyToLiveState(int32_t configId, ServerPlayer& player, Operation& operation,
                                     const JsonNode& json);

    GameServerSettings _settings;
    const ServerTables& _tables;
    PlayerStore _store;
    std::vector<std::shared_ptr<ServerPlayer>> _players;
    std::vector<std::string> _idsOfOtherBuilds;  // of devices and players
    ClientConfigAndId _configuration;
    std::shared_ptr<const LogicConfiguration> _newestRules;
    IndexedDictionary<int32_t, std::shared_ptr<const LogicConfiguration>> _rules;  // by configuration id
    IndexedDictionary<std::string, StoredRecord> _records;
    std::vector<Letter> _letters, _chatLetters;
    bool _diskIsFull = false;
    bool _isForeign = false;  // like a server of others: of a player's state it keeps what they know
    int64_t _systemTime = 0;  // when it was last asked for
};

// An operation leads to another state here than at the client.
class OtherStateException : public Exception {
public:
    explicit OtherStateException(JsonNode state) : Exception("Another state"), State(std::move(state)) {}
    JsonNode State;
};

// What an operation was meant for has ended while it was on its way, as when the app was put away for days.
class TooLateException : public GameLogicException {
public:
    using GameLogicException::GameLogicException;
};

// While one lives, it is that time in the world, and for the rules.
class EarlierTime {
public:
    EarlierTime(World& world, int64_t time) : _world(world), _offset(world.ClockOffset), _clock(time) {
        world.ClockOffset += time - world.Now();
    }
    ~EarlierTime() { _world.ClockOffset = _offset; }
    EarlierTime(const EarlierTime&) = delete;

private:
    World& _world;
    const int64_t _offset;
    const RulesClock _clock;
};

}  // namespace morvik

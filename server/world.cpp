#include "server/world.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "core/json/json_text.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "net/messages/chat_messages.h"
#include "net/messages/message.h"
#include "net/messages/messages.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "server/credentials.h"

namespace morvik {

namespace {

std::string RecordFolder(const GameServerSettings& settings) { return settings.PlayersFolder + "/world/"; }
// Of each there is a copy, as of players.
std::array<std::string, 2> RecordPaths(const GameServerSettings& settings, const std::string& name) {
    const std::string path = RecordFolder(settings) + name + ".json";
    return {path, path + ".copy"};
}

struct WorldClock {
    int64_t Offset = 0;
    int64_t MadeUpFor = 0;  // of it, for a system clock that was put back, or was behind
    std::string BootId;     // of the machine's latest start,
    int64_t BootTime = 0;   // and when that was by its clock

    MODEL(WorldClock)
};
MODEL_MEMBERS(WorldClock) = {MEMBER(Offset), MEMBER(MadeUpFor, Optional), MEMBER(BootId, OrEmpty),
                             MEMBER(BootTime, Optional)};

}  // namespace

World::World(GameServerSettings settings, const ServerTables& tables)
    : Random(DeterministicRandom::WithSeed(settings.Seed)),
      _settings(std::move(settings)),
      _tables(tables),
      _store(_settings.PlayersFolder) {
    RegisterMessages();
    for (const std::string& deviceId : _store.DeviceIds()) {
        try {
            if (auto player = _store.Find(deviceId)) _players.push_back(std::move(player));
        } catch (const OtherBuildException& error) {
            LeaveToOtherBuild(deviceId, error.PlayerId, error);
        }
    }
    // Without a record that is there but cannot be read now, the world would go on from a new one.
    std::error_code missing;
    for (const auto& record : std::filesystem::directory_iterator(RecordFolder(_settings), missing)) {
        if (record.path().extension() == ".json") ReadFile(record.path());
    }
    StartClock();
}

World::~World() = default;

int32_t World::NewSeed() {
    int32_t seed = 0;
    while (seed == 0) seed = Random.NextInt();
    return seed;
}

ServerPlayer* World::FindPlayer(std::string_view playerId) const {
    const auto found = std::ranges::find(_players, playerId, &ServerPlayer::PlayerId);
    return found == _players.end() ? nullptr : found->get();
}

ServerPlayer* World::FindDevice(const std::string& deviceId) const {
    const auto found = std::ranges::find(_players, deviceId, &ServerPlayer::DeviceId);
    return found == _players.end() ? nullptr : found->get();
}

std::shared_ptr<GameProgress> World::NewState() {
    auto state = std::make_shared<GameProgress>(Rules(), Now(), DeterministicRandom::WithSeed(Random.NextInt()));
    state->ConfigId = _configuration.ConfigId();
    state->Shop->AwaitFirstSpend();
    return state;
}

ServerPlayer& World::AddPlayer(std::shared_ptr<GameProgress> state, const std::string& authToken) {
    auto player = std::make_shared<ServerPlayer>();
    player->DeviceId = NewSecret();
    if (!authToken.empty()) player->TokenDigest = DigestOf(authToken);
    player->PlayerId = NewSecret();
    player->Progress = JsonHandler::Write(*state);
    player->Hash = static_cast<int32_t>(JsonHandler::Hash(*state));
    player->Unsaved = true;
    return *_players.emplace_back(std::move(player));
}

void World::LeaveToOtherBuild(std::string deviceId, std::string playerId, const std::exception& reason) {
    Logging::LogException("This build cannot read player " + playerId + ", who is left as he is", reason);
    _idsOfOtherBuilds.insert(_idsOfOtherBuilds.end(), {deviceId, playerId});
    std::erase_if(_players, [&](const auto& player) { return player->DeviceId == deviceId; });
}

void World::Push(ServerPlayer& player, std::shared_ptr<PendingOperation> pending) {
    pending->Id = std::to_string(player.NextPendingId++);
    player.PendingOperations.push_back(std::move(pending));
    player.Unsaved = true;
}

void World::Notify(const ServerPlayer& player, const ServerToClientMessage& message) {
    if (player.Online) _letters.push_back({player.PlayerId, JsonHandler::Write(message)});
}

void World::NotifyChat(const ServerPlayer& player, const chat::ServerToClientMessage& message) {
    if (player.ChatRoom) _chatLetters.push_back({player.PlayerId, JsonHandler::Write(message)});
}

void World::StartClock() {
    auto& clock = Shared<WorldClock>();
    ClockOffset = clock.Offset;
    if (_settings.Uptime && std::exchange(clock.BootId, _settings.BootId) != _settings.BootId) {
        clock.BootTime = _settings.Now() - _settings.Uptime();
        // Nobody knows how long the machine was off, and how far its clock was set meanwhile.
        const int64_t time = Now() - clock.MadeUpFor;
        if (std::ranges::all_of(_players, [&](const auto& player) { return player->Time() <= time; }))
            ClockOffset -= std::exchange(clock.MadeUpFor, 0);
    }
    KeepClockSteady();
    const int64_t offset = ClockOffset;
    // A machine without a battery may begin in 1970 until the network sets its clock. No calendar reaches back there.
    constexpr int64_t EarliestTime = 366 * 86'400;
    ClockOffset = std::max(ClockOffset, EarliestTime - _settings.Now());
    for (const auto& player : _players) KeepClockAfter(*player);
    clock.MadeUpFor += ClockOffset - offset;
}

// Game time is never before what a player has lived through: a state in the future would stand still.
void World::KeepClockAfter(const ServerPlayer& player) {
    ClockOffset = std::max(ClockOffset, player.Time() - _settings.Now());
}

// Also when the system's clock is put back. Put ahead again, it first makes up for that: else each repetition, and each
// start of a machine whose clock is only set later, would bring game time further ahead.
void World::KeepClockSteady() {
    auto& clock = Shared<WorldClock>();
    const int64_t time = _settings.Now();
    const int64_t putBack = std::min<int64_t>(0, time - std::exchange(_systemTime, time));
    const int64_t moved = _settings.Uptime ? time - _settings.Uptime() - clock.BootTime : putBack;
    if (moved == 0 || moved == 1) return;  // whole seconds
    const int64_t madeUp = std::max(-moved, -clock.MadeUpFor);
    clock.MadeUpFor += madeUp;
    clock.BootTime += moved;
    ClockOffset += madeUp;
}

void* World::SharedRecord(const std::string& name, const TypeInfo& type, std::shared_ptr<void> (*make)(),
                          RecordWriter write) {
    StoredRecord* record = _records.TryGetValue(name);
    if (!record) {
        record = &_records.Add(name, {make(), write, {}});
        for (const std::string& path : RecordPaths(_settings, name)) {
            try {
                const std::optional<std::string> text = ReadFile(path);
                if (!text) continue;
                ReadValue(type, record->Object.get(), ParseJson(*text), {});
                break;
            } catch (const Exception& error) {
                Logging::LogException("A record of the world is damaged. It is kept as " + PutAside(path), error);
                record->Object = make();
            }
        }
    }
    record->Used = true;
    return record->Object.get();
}

// A full disk must not keep anybody out: the game warns the player, and goes on. All is saved as soon as there is room.
bool World::Store(const std::function<void()>& write) {
    try {
        write();
        _diskIsFull = false;
        return true;
    } catch (const InputOutputException& error) {
        if (!std::exchange(_diskIsFull, true)) Logging::LogException("Nothing is saved until there is room", error);
        return false;
    }
}

void World::Save() {
    Shared<WorldClock>().Offset = ClockOffset;
    for (const auto& player : _players) {
        if (player->Unsaved) player->Unsaved = !Store([&] { _store.Save(*player); });
    }
    for (const std::string& name : _records.Keys()) {
        StoredRecord& record = _records.Item(name);
        if (!record.Used) continue;
        JsonNode json = record.Write(record.Object.get(), record.Saved);
        const bool changed = !json.SharesWith(record.Saved);
        const auto write = [&] {
            const std::string text = ToJsonText(json);
            for (const std::string& path : RecordPaths(_settings, name)) WriteFile(path, text);
        };
        if (changed && !Store(write)) continue;
        record.Saved = std::move(json);
        record.Used = false;
    }
}

}  // namespace morvik

/*
 * Runs a real game server in the test's own process, with one veteran who belongs to alliance 1.
 * Both sides read the same hand-moved clock, so time passes only when a test lets it. Tests can
 * exchange rules while the server runs and have the player adopt them with FollowRules. For a
 * battle the order is: start it, TakeSeed, then Fight or FightAndFinish. Stored and Pending show
 * the server's side, to be compared with the player's own state.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <sstream>

#include "core/json/json_text.h"
#include "core/random/deterministic_random.h"
#include "net/messages/operation_response.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "server/game_server.h"
#include "server/player_store.h"
#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {

// A veteran among the made-up players of the first alliance.
class AllianceMemberTest : public testing::Test {
protected:
    AllianceMemberTest() {
        StartServer();
        _player.emplace(*_server, _clock);
        _server->Command("alliance join 1");
    }

    // The player lets go of the old server before it is destroyed, and the old one is gone before
    // the new one opens the same folder. The player is not connected again here.
    void StartServer() {
        if (_player) _player->Disconnect();
        _server.reset();
        _server.emplace(GameServerSettings{_folder.Path, _rules, [this] { return _clock; }});
        _server->Command("player veteran");
    }
    // The server reads the clock through its settings, so it has to be moved before the tick.
    void Pass(int64_t seconds) {
        _clock += seconds;
        _server->Tick();
    }
    // New rules, live: the shipped ones with another value there, "other.logic.initialGemAmount".
    void Change(const std::string& path, const std::function<JsonNode(const JsonNode& shipped)>& change) {
        // Read once and kept for all tests. The change starts from the shipped value each time, so
        // two changes of the same path don't add up.
        static const ClientConfigAndId Shipped = ReadDefaultConfigAndId("assets/rules", "", 830'000'000);
        std::istringstream steps(path);
        std::string step;
        std::getline(steps, step, '.');
        // The first part of the path picks the configuration part, the others descend through its
        // fields: "other", then "logic", then "initialGemAmount".
        JsonNode value = Shipped.GetPart(ParseEnum<ConfigPartId>(step));
        while (std::getline(steps, step, '.')) value = JsonNode(value.GetField(step));
        // A failed ASSERT leaves just this function; the calling test is marked as failed but runs
        // on.
        ASSERT_FALSE(value.IsNull()) << path;
        const std::string answer = _server->Command("config " + path + " " + ToJsonText(change(value)));
        ASSERT_TRUE(answer.starts_with("ConfigId=")) << answer;
        // "ConfigId=12" gives 12, the number that FollowRules names to the server.
        _newestRulesId = std::stoi(answer.substr(answer.find('=') + 1));
    }
    void TakeOutOf(const std::string& table, const std::string& id) {
        Change(table, [&](const JsonNode& shipped) {
            JsonNode rows = JsonNode::Array();
            for (const JsonNode& row : shipped.Items()) {
                // A table's rows are either objects with an id or plain strings; a match of either
                // kind removes the row.
                if (row.GetField("id").Str() != id && row.Str() != id) rows.Add(row);
            }
            return rows;
        });
    }
    void TakeOutLinesOf(const std::string& eventId) {
        Change("quests.questLines", [&](const JsonNode& shipped) {
            JsonNode others = JsonNode::Array();
            for (const JsonNode& line : shipped.Items()) {
                if (line.GetField("eventOrigin").Str() != eventId) others.Add(line);
            }
            return others;
        });
    }
    // As a client does when no battle is open.
    void FollowRules() {
        _player->State->CatchUp(_clock);
        _player->Receive();
        _player->Do(std::make_shared<ConfigUpdatedOperation>(_newestRulesId));
    }
    AllianceRecord& Alliance() { return *Alliances(_server->World()).Find(1); }
    ServerPlayer& Stored() {
        return **std::ranges::find(_server->World().Players(), _player->DeviceId, &ServerPlayer::DeviceId);
    }
    // The latest of its kind, or none.
    template <class T>
    const T* Pending() {
        const T* latest = nullptr;
        for (const auto& pending : Stored().PendingOperations) {
            if (const auto* found = dynamic_cast<const T*>(pending.get())) latest = found;
        }
        return latest;
    }
    // Of the battle that the server has just let begin.
    void TakeSeed() {
        _player->State->Battling->BattleData->Reseed(
            dynamic_cast<const StartBattleResponse&>(*_player->Results.at(0)).Random);
    }
    void Fight(int32_t mostActions) {
        BattleData& battle = *_player->State->Battling->BattleData;
        // Comes before the AutoPlayer, which is built on the battle's logic. The fixed seed makes
        // it choose the same actions in each run.
        battle.ReplayIfNeeded(_player->State->Config);
        AutoPlayer hands(*battle.Logic, DeterministicRandom::WithSeed(1));
        for (int32_t i = 0; i < mostActions && !battle.Logic->IsBattleFinished(); i++)
            _player->Apply(std::make_shared<PerformBattleActionOperation>(hands.NextAction()));
        _player->Update();
    }
    // Finishes whether or not the battle was decided within the given actions.
    void FightAndFinish(int32_t mostActions = 15) {
        Fight(mostActions);
        _player->Do(std::make_shared<FinishBattleOperation>());
    }

    // The order of the members matters: they are destroyed from the last to the first, so the
    // player goes before the server, and the server before its clock and its folder.
    ScratchFolder _folder;
    std::string _rules = "assets/rules";
    int32_t _newestRulesId = 0;
    int64_t _clock = 830'000'000;
    std::optional<GameServer> _server;
    std::optional<TestPlayer> _player;
};

}  // namespace morvik

#pragma once

#include <map>
#include <optional>

#include "tests/server/test_player.h"
#include "tests/tools/run_tool.h"

namespace morvik {

// A veteran who plays whatever the rules allow against the local server, lets minutes or weeks go by and takes what the
// server pushes. Each step looks for one of the ways in which the two could fall out of step, by the states' JSON and
// not only by their hash; it throws when it has found one.
class TirelessPlayer {
public:
    explicit TirelessPlayer(int32_t seed);

    void Step();
    std::vector<std::string> NeverReached() const;  // of the operations that a player can cause

private:
    // tireless_player.cpp
    void LetTimePass();
    void WaitUntil(int64_t time);
    void TakePushes();
    void GetSupplies();
    void PlayAnything();
    void AskTheChecks();
    // False, and nothing has happened, when the rules refuse it.
    bool Try(const JsonNode& operation);
    bool Try(const Operation& operation) { return Try(JsonHandler::Write(operation)); }
    void CompareWithServer();
    std::shared_ptr<GameProgress> Reloaded() const;
    GameProgress& State() const { return *_client->State; }
    ServerPlayer& AtServer();

    // battles.cpp
    void AddRival();
    void AddWhatDoesNotTravel(Operation& operation) const;
    void TakeAnswer(const Operation& operation, const OperationResponse& response);
    bool StartQuest(int32_t activeQuestLineId);  // the next one of that line
    void StartSomeBattle();
    void FightBattle();

    // errands.cpp
    bool Try(OperationType type, const std::string& members = "");
    bool Buy(const std::string& productId);
    void RunErrand();
    void AscendAWeapon();
    void PlayAQuestLine();
    void EarnASummonsChest();
    void EarnTheDailyChest();

    ScratchFolder _folder;
    DeterministicRandom _random;
    int64_t _clock = 820'540'800;
    GameServer _server;
    std::optional<TestPlayer> _client;
    ServerPlayer* _rival = nullptr;
    std::shared_ptr<GameProgress> _spare;  // written, read and initialised; none once it has fallen behind
    std::map<OperationType, int32_t> _reached;
};

}  // namespace morvik

#pragma once

#include <deque>
#include <map>
#include <optional>

#include "core/support/clock.h"
#include "core/support/logging.h"
#include "tests/client/progress/app_without_screens.h"
#include "tests/engine/temporary_folder.h"
#include "tests/soak/maker.h"

namespace morvik {

// A veteran who plays whatever the rules allow against the local server, lets minutes or weeks go by, takes what the
// server pushes and meets new rules. Each step looks for one of the ways in which the two could fall out of step, by
// the states' JSON and not only by their hash; it throws when it has found one, or when he never gets to play again.
class TirelessPlayer : LogSink {
public:
    explicit TirelessPlayer(int32_t seed);
    ~TirelessPlayer() override;

    void Step();
    std::string Story() const;                      // the changes of the rules; his latest deeds and the log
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
    void Note(std::string_view line);
    void CompareWithServer();
    std::shared_ptr<GameProgress> Reloaded() const;
    GameProgress& State() const { return const_cast<GameProgress&>(_app->Progress.CurrentProgress()); }
    ServerPlayer& AtServer();

    // surroundings.cpp
    void StartServer();
    void StartApp();
    void Pass(int64_t seconds);
    void Frame();
    void Settle();  // until both sides are at rest; no time passes unless somebody waits for it
    bool IsAtRest() const;
    void MeetNewRules();
    std::map<std::string, int64_t> Belongings() const;
    void PlayWithoutServer();
    void LogInfo(std::string_view message) override { Note(message); }
    void LogWarning(std::string_view message) override;
    void LogException(std::string_view message, const std::exception& exception) override;

    // battles.cpp
    void AddWhatDoesNotTravel(Operation& operation);
    void TakeAnswer(const Operation& operation, const OperationResponse& response);
    bool StartQuest(int32_t activeQuestLineId);  // the next one of that line
    void StartOnIsland();
    void StartInWar();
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

    static constexpr int32_t AllianceId = 1;

    DeterministicRandom _random;
    engine::TemporaryFolder _folder;
    int64_t _clock = 820'540'800;
    std::shared_ptr<ManualClock> _device = std::make_shared<ManualClock>(0);
    InstalledConfiguration _installed{_folder / "client", _clock};
    Maker _maker{_installed.Default};
    std::optional<GameServer> _server;
    InProcessNetwork _network;
    std::unique_ptr<AppWithoutScreens> _app;
    std::shared_ptr<GameProgress> _spare;  // written, read and initialised; none once it has fallen behind
    std::map<OperationType, int32_t> _reached;
    std::vector<std::string> _changes;
    std::deque<std::string> _deeds;
    std::string _failure;  // that somebody has caught and written into the log
};

}  // namespace morvik

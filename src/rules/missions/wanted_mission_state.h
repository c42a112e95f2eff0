#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/json/model.h"
#include "rules/missions/active_mission_state.h"
#include "rules/state/game_timer.h"

namespace morvik {

class WantedMissionConfiguration;

// A slot of the wanted board. Its mission runs, is completed and collected; then the slot cools down with the next
// mission, which begins when the cooldown ends.
class WantedMissionState {
public:
    std::string Id;     // of its present mission
    int32_t Index = 0;  // of the slot, and of the common mission that it returns to
    GameTimer CooldownTimer;
    GameTimer MissionPausedTimer;  // goes on from one mission to the next
    std::shared_ptr<ActiveMissionState> ActiveMission;
    bool AlreadyCompletedOnce = false;
    bool CanCollectRewards = false;

    const WantedMissionConfiguration& Config() const;
    const GameTimer& Cooldown() const { return CooldownTimer; }
    const GameTimer& PauseTimer() const { return MissionPausedTimer; }
    const ActiveMissionState* Mission() const { return ActiveMission.get(); }
    bool Completed() const;
    bool CollectingRewards() const { return Completed() && !CanCollectRewards; }
    bool IsCounting() const;

    void Reset(int32_t index, std::string id, GameProgress& progress);
    void Init(GameProgress& progress);
    bool Refresh();  // answers whether the completion changed
    void CollectRewards();
    void StartCooldown();
    void SkipTimer();
    void PauseMission(int32_t duration);

private:
    GameProgress* _progress = nullptr;

    MODEL(WantedMissionState)
};

// Filled by the server after alliance wars; its size follows the player's share of the alliance's points. It can be
// opened from any alliance.
class WarChestState {
public:
    int32_t AllianceId = 0;
    int32_t PlayerPoints = 0;
    int32_t AlliancePoints = 0;
    bool CanCollect = false;
    bool Opening = false;                 // its loot is still to come
    std::shared_ptr<WarChestState> Next;  // filled before this one was opened

    void Complete(int32_t playerPoints, int32_t alliancePoints, int32_t allianceId);
    void Fill(int32_t playerPoints, int32_t alliancePoints, int32_t allianceId);  // whatever was in it
    void Collect();
    void MakeWayForNext();  // once the loot is out

    MODEL(WarChestState)
};

}  // namespace morvik

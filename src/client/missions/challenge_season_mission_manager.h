#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"

namespace morvik {

class ConfigurationManager;
class GameProgress;
class GameProgressManager;
class ServerConnector;
enum class ChallengeSeasonMissionType : int32_t;

// Asks the server for each day's missions of the season, and collects the points of finished missions before they would
// be lost. Those are pending until the season's screen has shown them.
class ChallengeSeasonMissionManager : public ZorBehaviour {
public:
    static constexpr int32_t RequestCooldownTicks = 30;

    void CheckForDisabledMissions();  // asks for others when the configuration has withdrawn one
    void UpdateActiveDailies(const std::vector<std::string>& activeMissionIds, int64_t expirationTime);
    void AutoCollectPointsForAllMissions(ChallengeSeasonMissionType missionType);
    void AutoCollectPointsForMission(const std::string& trackId, ChallengeSeasonMissionType missionType);

protected:
    void Initialize() override;

private:
    const GameProgress& Progress() const;
    bool FeatureAvailable() const;
    bool DailiesExpired() const;
    bool NewDayStarted() const;
    void OnProgressSet();
    void OnTick();
    void RequestActiveDailies();

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ServerConnector> _serverConnector;
    std::vector<Subscription> _subscriptions;

    int32_t _requestCooldownCounter = 0;
    bool _pendingActiveDailiesUpdate = false;
    bool _seasonAssumedActive = false;

    COMPONENT(ChallengeSeasonMissionManager, ZorBehaviour)
};

}  // namespace morvik

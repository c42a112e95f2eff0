#pragma once

#include <optional>
#include <string>
#include <vector>

#include "client/services/feature_status.h"
#include "rules/model/teams/team_definition.h"

namespace morvik {

class AllianceWarPlayer;
class TitanState;

struct WarEnemyWorth {
    int32_t BattlePoints = 0;
    int32_t VictoryBonus = 0;
};

// What the choice of a team must know of the alliance's battles. Its manager gives the answers, as in FeatureStatus;
// the pointers hold until the end of the frame.
struct AllianceBattleStatus {
    const TitanState* CurrentTitan = nullptr;
    const AllianceWarPlayer* WarPlayer = nullptr;  // the player's own
    bool WarStarted = false;

    static FeatureStatus::Question<AllianceBattleStatus> Current;
    static inline std::function<WarEnemyWorth(const AllianceWarPlayer& enemy)> WorthOf;
};

inline FeatureStatus::Question<AllianceBattleStatus> AllianceBattleStatus::Current;

}  // namespace morvik

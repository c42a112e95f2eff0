#pragma once

#include <cstdint>

namespace morvik {

// How the player matched in one battle. A combo is a round of matches that follows the first one of a move.
class BattleTelemetry {
public:
    int32_t MatchActionCount = 0;
    int32_t MatchActionsTriggeringComboCount = 0;
    int32_t SpecialMatchActionCount = 0;
    int32_t TotalComboMatchCount = 0;
    int32_t TotalComboSpecialMatchCount = 0;
    int64_t TotalDamage = 0;
    int64_t TotalComboDamage = 0;

    void RecordMatch(bool manual, bool special);  // once a round
    void RecordDamage(int32_t damage);            // once for each target of a weapon

private:
    bool _wasLastMatchManual = false;
};

}  // namespace morvik

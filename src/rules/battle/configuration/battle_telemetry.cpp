/*
 * Tallies matches and damage; _wasLastMatchManual links the two, so a round's match must be
 * recorded before its damage.
 */
#include "rules/battle/configuration/battle_telemetry.h"

namespace morvik {

void BattleTelemetry::RecordMatch(bool manual, bool special) {
    if (manual) {
        MatchActionCount++;
        if (special) SpecialMatchActionCount++;
    } else {
        TotalComboMatchCount++;
        // Manual, combo, combo adds 1, as just the first combo finds the flag set.
        if (_wasLastMatchManual) MatchActionsTriggeringComboCount++;
        if (special) TotalComboSpecialMatchCount++;
    }
    _wasLastMatchManual = manual;
}

void BattleTelemetry::RecordDamage(int32_t damage) {
    TotalDamage += damage;
    if (!_wasLastMatchManual) TotalComboDamage += damage;
}

}  // namespace morvik

/*
 * Runs one timer through two phases, the shield and then its cooldown, with _shieldActive telling
 * which of them it measures. Init must come first, as the other methods reach the time and
 * configuration through _progress.
 */
#include "rules/battle/modes/pvp_shield_state.h"

#include <algorithm>

#include "rules/configuration/logic_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(PvpShieldState) = {MEMBER(_timer), MEMBER(_shieldActive), MEMBER(_activeShields)};

void PvpShieldState::Init(GameProgress& progress, bool /*firstTime*/) {
    _progress = &progress;
    _timer.Init(progress);
}

bool PvpShieldState::ShieldEnabled() const {
    return _progress->Config->Raids->ShieldsEnabled && _shieldActive && _timer.Ticking();
}

void PvpShieldState::ActivateOrExtendShield(const std::string& id, int32_t duration) {
    _activeShields.Add(id);
    if (ShieldEnabled()) return _timer.AdjustUnitDuration(duration);
    _timer.Start(duration, 0, 0, false);
    _shieldActive = true;
}

// The cooldown counts from when the shield ran out.
void PvpShieldState::CatchUp() {
    if (!ShieldExpired()) return;
    StartCooldown(_timer.EndTime() - _progress->Time);
    _progress->RecordChange(PvpShieldStateChanged());
}

void PvpShieldState::DisableShield() {
    if (ShieldEnabled()) StartCooldown(0);
}

void PvpShieldState::StartCooldown(int64_t timeAdjustment) {
    // Read before Start resets the timer, and capped because CatchUp may run long after the shield
    // ended. With a multiplier of 500, 3600 seconds up give a cooldown of 1800.
    const int64_t secondsUp = std::min(_timer.FullDuration(), _timer.SecondsPassed());
    _shieldActive = false;
    _activeShields.Clear();
    _timer.Start(secondsUp * _progress->Config->Raids->ShieldCooldownMultiplierPerMil / 1000, 0, timeAdjustment, false);
}

}  // namespace morvik

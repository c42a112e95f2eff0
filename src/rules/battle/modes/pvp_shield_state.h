#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/game_timer.h"

namespace morvik {

class GameProgress;

class PvpShieldStateChanged : public GameProgressEventOf<GameProgressEventType::PvpShieldStateChanged> {};

// While it is up nobody raids the player, and he raids nobody. A cooldown follows that grows with the time it was up.
class PvpShieldState {
public:
    void Init(GameProgress& progress, bool firstTime);
    void CatchUp();

    const IGameTimer& Timer() const { return _timer; }  // of the shield, then of the cooldown
    bool IsActive() const { return _shieldActive; }
    bool ShieldEnabled() const;
    bool ShieldExpired() const { return _shieldActive && !_timer.Ticking(); }
    bool CooldownActive() const { return !_shieldActive && _timer.Ticking(); }
    bool HasActiveShield(const std::string& id) const { return _activeShields.Contains(id); }

    void ActivateOrExtendShield(const std::string& id, int32_t duration);
    void DisableShield();

private:
    void StartCooldown(int64_t timeAdjustment);

    GameProgress* _progress = nullptr;
    GameTimer _timer;
    bool _shieldActive = false;
    OrderedSet<std::string> _activeShields;  // the products used since it came up

    MODEL(PvpShieldState)
};

}  // namespace morvik

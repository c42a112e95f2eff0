#pragma once

#include "screens/minigames/shooter/listener.h"

namespace morvik::engine {
class AudioSource;
}

namespace morvik::MathShooter {

// The shooter's own music and sounds, at the player's volumes. Templates call it ShooterAudioManager.
class AudioManager : public Listener {
public:
    static inline Event<> StartGame, StartShooting, HeroDie, PassGate;
    static inline Event<bool> EnemyAppear, EnemyDeath;  // of the boss
    static inline Event<bool> EndGame;                  // won

protected:
    void OnCreated() override;
    void OnEnabled() override;

private:
    void OnStartGame();
    void OnEndGame(bool win);

    engine::Handle<engine::AudioSource> _bgm, _passGate, _shooting, _heroDeath, _enemyAppear, _bossAppear, _bossDeath,
        _winChime, _loseChime;
    engine::RoutineHandle _musicFade;

    COMPONENT(AudioManager, Listener)
};

}  // namespace morvik::MathShooter

/*
 * Plays the shooter's sounds in answer to its events, to which it listens from OnEnabled on. The
 * music starts with StartGame and fades out after EndGame, under the chime for winning or losing.
 */
#include "screens/minigames/shooter/audio_manager.h"

#include "engine/scene/field_types.h"
#include "engine/sound/sound.h"
#include "screens/minigames/shooter/helper.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik::MathShooter {

using ShooterAudioManager = AudioManager;  // the main game has one of the same name
COMPONENT_FIELDS(ShooterAudioManager) = {FIELD(_bgm),       FIELD(_passGate),    FIELD(_shooting),
                                         FIELD(_heroDeath), FIELD(_enemyAppear), FIELD(_bossAppear),
                                         FIELD(_bossDeath), FIELD(_winChime),    FIELD(_loseChime)};

namespace {

void PlayUnlessPlaying(engine::AudioSource& source) {
    if (!source.Playing()) source.Play();
}

}  // namespace

void AudioManager::OnCreated() {
    // Without the main game's audio the sources keep the groups they have.
    if (!ZorAudio::IsAlive()) return;
    for (engine::AudioSource* source : Owner().GetAllInDescendants<engine::AudioSource>()) {
        source->Group =
            ZorAudio::Instance().GetMixerGroup(source == _bgm.Get() ? VolumeMixer::PlaylistMain : VolumeMixer::Groups);
    }
}

void AudioManager::OnEnabled() {
    Listen(StartGame, [this] { OnStartGame(); });
    Listen(PassGate, [this] { _passGate->Play(); });
    Listen(StartShooting, [this] { PlayUnlessPlaying(*_shooting); });
    Listen(HeroDie, [this] { _heroDeath->Play(); });
    // Ordinary enemies that come in a crowd share one sound until it has ended; a boss starts its
    // own each time.
    Listen(EnemyAppear, [this](bool isBoss) { isBoss ? _bossAppear->Play() : PlayUnlessPlaying(*_enemyAppear); });
    Listen(EnemyDeath, [this](bool isBoss) {
        if (isBoss) _bossDeath->Play();
    });
    Listen(EndGame, [this](bool win) { OnEndGame(win); });
}

void AudioManager::OnStartGame() {
    // A fade left from the last game would go on turning down the new music.
    StopRoutine(_musicFade);
    _winChime->Stop();
    _loseChime->Stop();
    _bgm->SetVolume(1);
    _bgm->Play();
}

void AudioManager::OnEndGame(bool win) {
    // The volume goes from 1 to 0, but the source is not stopped; OnStartGame sets it back to 1.
    _musicFade = StartRoutine(Helper::Tween(1, [this](float phase) { _bgm->SetVolume(1 - phase); }));
    (win ? _winChime : _loseChime)->Play();
}

}  // namespace morvik::MathShooter

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets/data_file.h"

// Sound groups and playlists as people write them: assets/sound/STYLE.md.

namespace morvik {

namespace engine {
class AudioClip;
}

// One playable sound. What has a range is drawn anew each time it is asked for.
struct ZorAudioResource {
    std::string Name;
    std::shared_ptr<engine::AudioClip> Clip;
    bool LoopClip = false;
    int32_t Voices = 1;  // how many of it may sound at once

    float Volume() const;
    float Pitch() const;
    float Delay() const;
    float StartPosition() const;  // share of the clip
    float EndPosition() const { return _endPos; }
    float FadeInTime() const { return _fadeInTime; }
    float FadeOutTime() const { return _fadeOutTime; }

    float _volume = 1;
    float _minPitchVar = 0, _maxPitchVar = 0;
    float _minVolVar = 0, _maxVolVar = 0;
    float _minDelay = 0, _maxDelay = 0;
    float _minStartPos = 0, _maxStartPos = 0;
    float _endPos = 1;
    float _fadeInTime = 0, _fadeOutTime = 0;

    FIELD_STRUCT(ZorAudioResource)
};

// Sequential plays the first variation that has a free voice; Random takes them in turn, in an order drawn once.
MORVIK_ENUM(VariationType, Sequential, Random)

// What the game plays by name: the variations of one sound effect. Its name is that of its file.
class ZorAudioGroup : public engine::DataFile {
public:
    VariationType Type = VariationType::Sequential;
    float BaseVolume = 1;
    std::vector<ZorAudioResource> Variations;

    std::string ToString() const { return "ZorAudioGroup:" + Name(); }

    DATA_FILE(ZorAudioGroup)
};

// Pieces of music that are played in order, over and over. Its name is that of its file.
class ZorAudioPlaylist : public engine::DataFile {
public:
    std::vector<ZorAudioResource> Clips;
    bool FadeInFirstSong = false;

    void Reset() { _nextClip = 0; }
    const ZorAudioResource* NextClip();  // none when it is empty

private:
    size_t _nextClip = 0;

    DATA_FILE(ZorAudioPlaylist)
};

// The groups and playlists that lie in the app itself, not in bundles.
struct ZorAudioConfig {
    static constexpr const char* PlaylistsPath = "Configuration/Audio/Playlists";
    static constexpr const char* GroupsPath = "Configuration/Audio/Groups";

    std::vector<std::shared_ptr<ZorAudioPlaylist>> Playlists;
    std::vector<std::shared_ptr<ZorAudioGroup>> AudioGroups;

    void Load();
};

}  // namespace morvik

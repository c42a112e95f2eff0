/*
 * Lists the stored fields of sounds, groups and playlists, draws a sound's varying values and
 * steps through a playlist. Each call draws again, so a caller that needs one value twice must
 * keep it.
 */
#include "ui/toolkit/audio/zor_audio_assets.h"

#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "engine/sound/sound.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

FIELD_STRUCT_FIELDS(ZorAudioResource) = {
    FIELD(Name),         FIELD(Clip),         FIELD(LoopClip),     FIELD(Voices),
    FIELD(_volume),      FIELD(_minPitchVar), FIELD(_maxPitchVar), FIELD(_minVolVar),
    FIELD(_maxVolVar),   FIELD(_minDelay),    FIELD(_maxDelay),    FIELD(_minStartPos),
    FIELD(_maxStartPos), FIELD(_endPos),      FIELD(_fadeInTime),  FIELD(_fadeOutTime),
};
DATA_FILE_FIELDS(ZorAudioGroup) = {FIELD(Type), FIELD(BaseVolume), FIELD(Variations)};
DATA_FILE_FIELDS(ZorAudioPlaylist) = {FIELD(Clips), FIELD(FadeInFirstSong)};

float ZorAudioResource::Volume() const { return _volume + UiMath::RandomRange(_minVolVar, _maxVolVar); }
// The range is an offset from normal pitch: -0.1 to 0.1 gives 0.9 to 1.1.
float ZorAudioResource::Pitch() const { return 1 + UiMath::RandomRange(_minPitchVar, _maxPitchVar); }
float ZorAudioResource::Delay() const { return UiMath::RandomRange(_minDelay, _maxDelay); }
float ZorAudioResource::StartPosition() const { return UiMath::RandomRange(_minStartPos, _maxStartPos); }

const ZorAudioResource* ZorAudioPlaylist::NextClip() {
    // Returns the present index and stores the next, so three clips go 0, 1, 2, 0. The empty test
    // also prevents a remainder by zero.
    return Clips.empty() ? nullptr : &Clips[std::exchange(_nextClip, (_nextClip + 1) % Clips.size())];
}

void ZorAudioConfig::Load() {
    Playlists = engine::Assets::LoadFolder<ZorAudioPlaylist>(PlaylistsPath);
    AudioGroups = engine::Assets::LoadFolder<ZorAudioGroup>(GroupsPath);
}

}  // namespace morvik

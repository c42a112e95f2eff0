// Plays a voice on recorded instruments: those of the soundfont that Debian's musescore-general-soundfont-small brings.
#include <fluidsynth.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <string>

#include "tools/sound/recipe.h"

namespace morvik::sound {

// The notes must not be empty and must share one voice, since the first note's voice serves for
// all. The voice's own level is left out of the result; the caller has to apply it.
Channels PlayRecorded(const std::vector<PlayedNote>& notes, int rate) {
    const Voice& voice = *notes[0].Instrument;
    // Declared before the synth and so destroyed after it, as the library requires.
    const std::unique_ptr<fluid_settings_t, decltype(&delete_fluid_settings)> settings(new_fluid_settings(),
                                                                                       delete_fluid_settings);
    fluid_settings_setnum(settings.get(), "synth.sample-rate", rate);
    fluid_settings_setnum(settings.get(), "synth.gain", 3);
    fluid_settings_setint(settings.get(), "synth.reverb.active", 0);
    fluid_settings_setint(settings.get(), "synth.chorus.active", 0);
    // Samples are then read when a preset is selected, which is why that call below takes the lock
    // too.
    fluid_settings_setint(settings.get(), "synth.dynamic-sample-loading", 1);
    // All synths share the library's tables and the samples that they have read, but not safely: the first synth fills
    // the tables, and a sample that one finds another may let go.
    static std::mutex shared;
    const auto open = [&] {
        const std::lock_guard lock(shared);
        return new_fluid_synth(settings.get());
    };
    const auto close = [](fluid_synth_t* synth) {
        const std::lock_guard lock(shared);
        delete_fluid_synth(synth);
    };
    const std::unique_ptr<fluid_synth_t, decltype(close)> synth(open(), close);
    const int font = fluid_synth_sfload(synth.get(), SOUNDFONT, 0);
    if (font < 0) throw std::runtime_error("cannot read " SOUNDFONT);
    fluid_sfont_t* instruments = fluid_synth_get_sfont_by_id(synth.get(), font);
    fluid_sfont_iteration_start(instruments);
    fluid_preset_t* found = nullptr;
    while (fluid_preset_t* preset = fluid_sfont_iteration_next(instruments)) {
        std::string name = fluid_preset_get_name(preset);
        // A recipe splits its words at blanks, so "French Horns" has to be written French_Horns
        // there.
        std::replace(name.begin(), name.end(), ' ', '_');
        if (name == voice.recorded && !found) found = preset;
    }
    if (!found) throw std::runtime_error("there is no recorded \"" + voice.recorded + "\"");
    {
        const std::lock_guard lock(shared);
        fluid_synth_program_select(synth.get(), 0, font, fluid_preset_get_banknum(found), fluid_preset_get_num(found));
    }

    struct Event {
        size_t Frame;
        int Key, Velocity;  // 0: the key is let go
    };
    std::vector<Event> events;
    for (const PlayedNote& note : notes) {
        // Note numbers as in MIDI, with 69 for 440 Hz: 261.6 Hz gives 60. Pitches between two keys
        // go to the nearer one.
        const double pitch = voice.key > 0 ? voice.key : 69 + 12 * std::log2(note.Pitch / 440);
        const int key = static_cast<int>(std::lround(pitch));
        // Dividing by the voice's level leaves the level of the "play": 0 dB gives 100, -12 dB
        // gives 50. The lower bound of 1 matters, as 0 marks a release.
        const int velocity =
            std::clamp(static_cast<int>(std::lround(100 * std::sqrt(note.Gain / FromDecibels(voice.level)))), 1, 127);
        events.push_back({static_cast<size_t>(note.Start * rate), key, velocity});
        events.push_back({static_cast<size_t>((note.Start + note.Held) * rate), key, 0});
    }
    // At the same frame releases come first. Otherwise a key struck again at once would be
    // silenced by the end of its previous note.
    std::stable_sort(events.begin(), events.end(), [](const Event& one, const Event& other) {
        return std::pair(one.Frame, one.Velocity) < std::pair(other.Frame, other.Velocity);
    });
    Channels sound;
    // Renders up to the frame `end` with the keys as they are now, so it has to run before each
    // event is applied. An end already reached adds nothing.
    const auto play = [&](size_t end) {
        const size_t start = sound.Left.size();
        sound.Left.resize(std::max(start, end));
        sound.Right.resize(std::max(start, end));
        fluid_synth_write_float(synth.get(), static_cast<int>(sound.Left.size() - start), sound.Left.data(),
                                static_cast<int>(start), 1, sound.Right.data(), static_cast<int>(start), 1);
    };
    for (const Event& event : events) {
        play(event.Frame);
        if (event.Velocity > 0) {
            fluid_synth_noteon(synth.get(), 0, event.Key, event.Velocity);
            if (voice.release == Voice().release) continue;  // the instrument's own
            fluid_voice_t* sounding[256] = {};
            // One place fewer than the array has is offered, so a null pointer always ends the
            // loop below.
            fluid_synth_get_voicelist(synth.get(), sounding, std::size(sounding) - 1, -1);
            for (fluid_voice_t** one = sounding; *one; ++one) {
                // The generator takes timecents: 0.5 seconds are 1200 * log2(0.5) = -1200.
                fluid_voice_gen_set(*one, GEN_VOLENVRELEASE, static_cast<float>(1200 * std::log2(voice.release)));
                fluid_voice_update_param(*one, GEN_VOLENVRELEASE);
            }
        } else {
            fluid_synth_noteoff(synth.get(), 0, event.Key);
        }
    }
    // Lets the last notes ring out in steps of a tenth of a second, for about six seconds at most.
    while (fluid_synth_get_active_voice_count(synth.get()) > 0 && sound.Left.size() < events.back().Frame + 6 * rate)
        play(sound.Left.size() + rate / 10);
    return sound;
}

}  // namespace morvik::sound

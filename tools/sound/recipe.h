// A sound as a person writes it: a file NAME.sound with one statement a line; "#" starts a comment.
//   tempo 120                  beats a minute
//   reverb 0.2 1.5             share of the echo and the seconds in which it dies away
//   stereo                     two channels, where voices have a "pan"
//   rate 22050                 44100 when not given
//   loudness -22               in LUFS on a phone's speaker, -22 when not given: STYLE.md; peaks stay below -1
//   loop 64                    a piece of 64 beats without an end: what still sounds then goes on at its start
//   voice NAME KEY=VALUE...    an instrument; the keys and their usual values are the members of Voice below
//   play NAME KEY=VALUE... NOTES   starts at beat "at", repeated "times" times, changed by "level" dB
// Notes follow one another: "C4 F#4:2 Bb3:0.5" (a beat when no length is given), "-" a rest, "C4+E4+G4" a chord, "x" a
// noise, "880" a pitch in Hz.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace morvik::sound {

struct Sweep {  // written "4000>400": over the time of the decay
    double From = 0;
    double To = 0;
};

constexpr const char* Waves[] = {"sine", "triangle", "saw", "square", "noise"};
enum Wave { Sine, Triangle, Saw, Square, Noise };

struct Voice {
    std::string recorded;  // an instrument of the soundfont, in place of the waves: French_Horns, Glockenspiel.
                           // Only level, pan, lowpass, highpass and release work on it; "level" of a "play" is how hard
    double key = 0;        // the one key of the recorded instrument that all notes play: a drum
    int wave = Sine;
    double level = 0;        // dB
    double pan = 0;          // -1 left, 1 right
    double attack = 0.004;   // seconds
    double decay = 0.3;      // seconds to a thousandth of the way down to "sustain"
    double sustain = 0;      // share of the level that stays while the note is held
    double release = 0.05;   // seconds
    double slide = 0;        // semitones that the pitch moves away ...
    double slidetime = 0.1;  // ... in this many seconds
    double vibrato = 0;      // semitones, about five times a second
    double detune = 0;       // cents between two copies, for width
    double fm = 0;           // depth of a second oscillator that bends the first one, for bells and metal ...
    double ratio = 2;        // ... and its pitch as a multiple of the note
    Sweep lowpass;           // Hz; 0 none
    Sweep highpass;
    double resonance = 0;  // 0 to 1
};

struct PlayedNote {
    const Voice* Instrument;
    double Pitch;
    double Start;  // seconds
    double Held;
    double Gain;
};

struct Recipe {
    int Rate = 44100;
    bool Stereo = false;
    double Loudness = -22;
    double Echo = 0;
    double EchoSeconds = 1;
    double LoopSeconds = 0;  // 0: no loop
    std::map<std::string, Voice> Voices;
    std::vector<PlayedNote> Notes;
};

struct Channels {
    std::vector<float> Left, Right;
};

double FromDecibels(double decibels);

// The notes of one voice on its recorded instrument, from the time 0 on; throws when there is none of that name.
Channels PlayRecorded(const std::vector<PlayedNote>& notes, int rate);

// Faults are added to `problems` with file and line, all at once; false when there was one.
bool ReadRecipe(const std::filesystem::path& file, Recipe& recipe, std::string& problems);

}  // namespace morvik::sound

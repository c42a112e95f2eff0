/*
 * Turns the text of a recipe into voices and timed notes. ReadRecipe goes through the lines and
 * ReadStatement acts on the first word of each; SetValue then fills a voice, or ReadNotes puts
 * notes on the timeline. The length of a beat lives in ReadRecipe and is passed along by
 * reference, so a tempo holds only for the statements after it. Notes point to voices inside the
 * recipe's own map: a voice must come before its "play", and the notes of a copied Recipe would
 * still point into the first one.
 */
#include "tools/sound/recipe.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <variant>

namespace morvik::sound {
namespace {

// The whole text has to be the number: "12x" and an empty text both throw. The callers rely on
// this to find missing values.
double ParseNumber(const std::string& text) {
    double value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || error != std::errc() || end != text.data() + text.size()) {
        throw std::runtime_error("\"" + text + "\" is no number");
    }
    return value;
}

double ParsePitch(const std::string& name) {
    if (name == "x") return 440;
    if (!name.empty() && std::isdigit(static_cast<unsigned char>(name[0]))) return ParseNumber(name);
    static const std::map<char, int> steps = {{'C', 0}, {'D', 2}, {'E', 4}, {'F', 5}, {'G', 7}, {'A', 9}, {'B', 11}};
    // An empty name, as between the two plus signs of "C4++E4", is looked up as a blank and so is
    // reported as no note.
    auto step = steps.find(name.empty() ? ' ' : name[0]);
    if (step == steps.end()) throw std::runtime_error("\"" + name + "\" is no note");
    bool sharp = name.substr(1, 1) == "#", flat = name.substr(1, 1) == "b";
    double octave = ParseNumber(name.substr(sharp || flat ? 2 : 1));
    // Counts semitones from A4, which is 440 Hz. C4 is 9 steps below: 440 * 2^(-9/12) = 261.6. Bb3
    // is (11 - 1 - 9) / 12 - 1 octaves away, which gives 233.1.
    return 440 * std::exp2((step->second + sharp - flat - 9) / 12.0 + octave - 4);
}

void SetValue(Voice& voice, const std::string& key, const std::string& value) {
    using Member = std::variant<double Voice::*, Sweep Voice::*>;
    static const std::map<std::string, Member> members = {
        {"key", &Voice::key},         {"level", &Voice::level},
        {"pan", &Voice::pan},         {"attack", &Voice::attack},
        {"decay", &Voice::decay},     {"sustain", &Voice::sustain},
        {"release", &Voice::release}, {"slide", &Voice::slide},
        {"vibrato", &Voice::vibrato}, {"slidetime", &Voice::slidetime},
        {"detune", &Voice::detune},   {"fm", &Voice::fm},
        {"ratio", &Voice::ratio},     {"resonance", &Voice::resonance},
        {"lowpass", &Voice::lowpass}, {"highpass", &Voice::highpass}};
    if (key == "recorded") {
        voice.recorded = value;
        return;
    }
    if (key == "wave") {
        // The index in Waves is also the value in the enum Wave, so both lists must keep the same
        // order. An unknown name gives 5, one past Noise.
        voice.wave = static_cast<int>(std::find(std::begin(Waves), std::end(Waves), value) - std::begin(Waves));
        if (voice.wave > Noise) throw std::runtime_error("there is no wave \"" + value + "\"");
        return;
    }
    auto member = members.find(key);
    if (member == members.end()) throw std::runtime_error("a voice has no \"" + key + "\"");
    if (auto* number = std::get_if<double Voice::*>(&member->second)) {
        voice.*(*number) = ParseNumber(value);
    } else {
        // "4000>400" becomes From 4000 and To 400; a single number fills both and stays constant.
        size_t arrow = value.find('>');
        double from = ParseNumber(value.substr(0, arrow));
        voice.*std::get<Sweep Voice::*>(member->second) = {
            from, arrow == value.npos ? from : ParseNumber(value.substr(arrow + 1))};
    }
}

// All words are read before a note is placed, so "at", "times" and "level" count wherever they
// stand among the notes.
void ReadNotes(std::istringstream& words, const Voice& voice, double secondsABeat, Recipe& recipe) {
    double beat = 0, times = 1, level = 0;
    std::vector<std::string> notes;
    for (std::string word; words >> word;) {
        size_t equals = word.find('=');
        if (equals == word.npos) {
            notes.push_back(word);
            continue;
        }
        std::string key = word.substr(0, equals);
        double value = ParseNumber(word.substr(equals + 1));
        if (key == "at") {
            beat = value;
        } else if (key == "times") {
            times = value;
        } else if (key == "level") {
            level = value;
        } else {
            throw std::runtime_error("\"play\" knows no \"" + key + "\"");
        }
    }
    // The beat is not set back between rounds, so each round starts where the last one ended.
    for (int time = 0; time < times; ++time) {
        for (const std::string& word : notes) {
            size_t colon = word.find(':');
            double beats = colon == word.npos ? 1 : ParseNumber(word.substr(colon + 1));
            std::istringstream chord(word.substr(0, colon));
            for (std::string name; std::getline(chord, name, '+');) {
                if (name == "-") continue;
                // The gain is fixed here from both levels: -6 dB and -6 dB make -12 dB, a factor
                // of 0.25. A later change to the voice's level does not reach this note, though
                // its other settings do, through the pointer.
                recipe.Notes.push_back({&voice, ParsePitch(name), beat * secondsABeat, beats * secondsABeat,
                                        FromDecibels(voice.level + level)});
            }
            beat += beats;
        }
    }
}

void ReadStatement(std::istringstream& words, const std::string& statement, double& secondsABeat, Recipe& recipe) {
    auto number = [&] {
        std::string word;
        words >> word;
        return ParseNumber(word);
    };
    if (statement == "tempo") {
        secondsABeat = 60 / number();
    } else if (statement == "reverb") {
        recipe.Echo = number();
        recipe.EchoSeconds = number();
    } else if (statement == "stereo") {
        recipe.Stereo = true;
    } else if (statement == "rate") {
        recipe.Rate = static_cast<int>(std::clamp(number(), 8000.0, 48000.0));
    } else if (statement == "loudness") {
        recipe.Loudness = number();
    } else if (statement == "loop") {
        // Uses the tempo in force at this line: 64 beats at 120 a minute are 32 seconds.
        recipe.LoopSeconds = number() * secondsABeat;
    } else if (statement == "voice" || statement == "play") {
        std::string name;
        words >> name;
        if (statement == "play") {
            auto voice = recipe.Voices.find(name);
            if (voice == recipe.Voices.end()) throw std::runtime_error("there is no voice \"" + name + "\"");
            return ReadNotes(words, voice->second, secondsABeat, recipe);
        }
        // Naming a voice again changes the same object. Elements of a std::map do not move, so
        // notes placed earlier keep a valid pointer.
        Voice& voice = recipe.Voices[name];
        for (std::string word; words >> word;) {
            // Without "=" the key is the whole word and the value is empty; both uses of min keep
            // substr within the word.
            size_t equals = std::min(word.find('='), word.size());
            SetValue(voice, word.substr(0, equals), word.substr(std::min(equals + 1, word.size())));
        }
        // The synthesizer divides by these three.
        if (std::min({voice.decay, voice.release, voice.slidetime}) <= 0) {
            throw std::runtime_error("decay, release and slidetime must be above 0");
        }
    } else {
        throw std::runtime_error("there is no statement \"" + statement + "\"");
    }
    if (std::string word; words >> word) throw std::runtime_error("\"" + word + "\" is one word too many");
}

}  // namespace

double FromDecibels(double decibels) { return std::pow(10, decibels / 20); }

bool ReadRecipe(const std::filesystem::path& file, Recipe& recipe, std::string& problems) {
    std::ifstream stream(file);
    double secondsABeat = 0.5;
    size_t before = problems.size();
    int line = 0;
    auto report = [&](const std::string& what) {
        problems += file.string() + ":" + std::to_string(line) + ": " + what + "\n";
    };
    for (std::string text; std::getline(stream, text);) {
        ++line;
        size_t comment = text.find(" #");
        // A comment needs a blank before its "#", or the first column, so that the sharp in "F#4"
        // stays.
        std::istringstream words(text.substr(0, text[0] == '#' ? 0 : comment));
        std::string statement;
        if (!(words >> statement)) continue;
        try {
            ReadStatement(words, statement, secondsABeat, recipe);
        } catch (const std::exception& exception) {
            report(exception.what());
        }
    }
    if (recipe.Notes.empty()) report("nothing is played");
    return problems.size() == before;
}

}  // namespace morvik::sound

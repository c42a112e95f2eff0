#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/support/event.h"
#include "engine/assets/asset.h"
#include "engine/motion/curve.h"
#include "engine/scene/component.h"

namespace morvik::engine {

// Keyframes for a tree of objects. A clip is a text file "NAME.motion", written like a template whose values are
// curves:
//
//     open duration=0.6 loop=true events=[0.3:creak]
//         position={y=[0:0, 0.3:40, 0.6:0]}                  # of the animated object itself
//         Lid rotation=[0:0, 0.6:90]
//             : Image color={a=[0:1, 0.6:0.5]} sprite=[0:chest/closed, 0.3:chest/open]
//
// A key is time:value, or time:value:slope, with "linear" or "step" for the way to the next one. A vector's parts are
// named x y z w, a colour's r g b a. An object that is not there is an error, unless the clip says optional=true of it.
class AnimationClip : public Asset {
public:
    struct Track {
        std::string Object;        // path below the animated object; empty for itself
        std::string Component;     // type name; empty for the object's own place and its active flag
        std::string Field;         // as written in templates
        std::vector<Curve> Parts;  // one for each float; without keys: not driven
        std::vector<std::pair<float, std::shared_ptr<Asset>>> Assets;  // shown from a time on, in fields that hold one

        void Drive(float time, std::span<float> floats) const;
    };
    std::vector<Track> Tracks;
    std::vector<std::string> OptionalObjects;  // paths
    float Duration = 0;
    bool Loop = false;
    std::vector<std::pair<float, std::string>> Events;  // time, name

    static std::shared_ptr<AnimationClip> FromText(std::string_view text, const std::string& file);
};

// Plays clips on its object and all below. It writes the fields between the frame steps and the late steps. A clip can
// be put at any time and shown without time passing.
class AnimationPlayer : public Component {
public:
    std::vector<std::shared_ptr<AnimationClip>> Clips;
    bool PlayOnEnable = true;  // the first one
    float Speed = 1;
    bool UnscaledTime = false;

    void Play(std::string_view clip = {}, float normalizedTime = 0);  // by name; empty: the first. Fails for others.
    void Play(std::shared_ptr<AnimationClip> clip, float normalizedTime = 0);
    void Stop() { _playing = false; }  // where it stands
    bool Playing() const { return _playing; }
    float NormalizedTime() const;  // above 1 after the first round of a loop
    void SetNormalizedTime(float time);
    const std::shared_ptr<AnimationClip>& Current() const { return _clip; }

    void Advance(float seconds);  // 0 writes the fields for the present time
    Event<std::string> EventReached;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Target;
    void FindTargets();
    void ReportMissing(const AnimationClip::Track& track, const std::string& what) const;
    void WriteFields();
    static void WriteField(Target& target, float time);
    static void WritePlace(const Target& target, float time);

    std::shared_ptr<AnimationClip> _clip;
    std::vector<Target> _targets;
    double _time = 0;
    bool _playing = false;
    Subscription _motion;

    COMPONENT(AnimationPlayer, Component)
};

// States with a clip each and ways between them, which named flags and triggers open: a text file "NAME.states".
//
//     idle clip=drone/idle
//         fly if=isFlying                    # a way to another state, open while the flag is set
//     fly clip=drone/fly speed=1.2
//         idle unless=isFlying
//         gleam trigger=animateGleam         # open once
//     gleam clip=drone/gleam
//         fly atEnd=true
class StateChart : public Asset {
public:
    struct Way {
        size_t To = 0;
        std::string If;
        std::string Unless;
        std::string Trigger;
        bool AtEnd = false;
    };
    struct State {
        std::string Name;
        std::shared_ptr<AnimationClip> Clip;
        float Speed = 1;
        std::vector<Way> Ways;
    };
    std::vector<State> States;  // the first is the start

    static std::shared_ptr<StateChart> FromText(std::string_view text, const std::string& file);
};

// Plays a chart through the AnimationPlayer of its object. While it is off, the last pose stays.
class AnimationController : public Component {
public:
    std::shared_ptr<StateChart> Chart;
    float Speed = 1;

    void SetFlag(std::string_view name, bool value) { _flags[std::string(name)] = value; }
    bool Flag(std::string_view name) const;
    void SetTrigger(std::string_view name) { SetFlag(name, true); }
    void ResetTrigger(std::string_view name) { SetFlag(name, false); }

    const std::string& State() const;
    void Play(std::string_view state, float normalizedTime = 0);
    float NormalizedTime() const;
    void SetNormalizedTime(float time);
    float StateLength() const;  // seconds
    void Advance(float seconds);

    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    const StateChart::State& Present() const;
    void Enter(size_t state, float normalizedTime);
    AnimationPlayer& Player() const;

    size_t _state = 0;
    std::map<std::string, bool, std::less<>> _flags;

    COMPONENT(AnimationController, Component)
};

}  // namespace morvik::engine

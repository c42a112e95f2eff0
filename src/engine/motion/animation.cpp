/*
 * Reads clips and state charts from text and plays them on a tree of objects. AnimationPlayer
 * looks up the targets of a clip when it begins, then moves its time on with each Motion signal,
 * writes the fields and fires the events it passed. AnimationController picks the clip of its
 * present state and, in OnFrame(), follows the first way whose conditions hold. Handlers and field
 * hooks may begin another clip in the middle of this, so the playing code holds on to its clip and
 * compares it with _clip before going on.
 */
#include "engine/motion/animation.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <set>

#include "core/support/clock.h"
#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template_reader.h"
#include "engine/scene/world.h"

namespace morvik::engine {

// Where a track writes to. Found anew when a clip begins, since parts of the tree may have come and gone.
struct AnimationPlayer::Target {
    // Points into the tracks of _clip, so it is good only as long as the player holds that clip.
    const AnimationClip::Track* Track;
    Handle<Object> Place;    // for the object's own place and flag
    Handle<Component> Part;  // else
    const FieldInfo* Field = nullptr;
    // No index equals this, so the first write always sets the asset.
    size_t AssetShown = SIZE_MAX;
};

COMPONENT_FIELDS(AnimationPlayer) = {
    FIELD(Clips),
    FIELD(PlayOnEnable),
    FIELD(Speed),
    FIELD(UnscaledTime),
};

COMPONENT_FIELDS(AnimationController) = {
    FIELD(Chart),
    FIELD(Speed),
};

// ---- reading ----

namespace {

class MotionReader : public FileReader {
public:
    using FileReader::FileReader;

    template <class T>
    T Read(const TemplateValue& value) {
        return ReadValue<T>(value, *this);
    }
    // "0.3:creak"
    std::pair<float, std::string> ReadKey(const TemplateValue& value) {
        const std::string& text = value.Text;
        float time = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), time);
        // The end is checked before it is read. The name may hold further colons, since only the
        // one right behind the number divides.
        if (error != std::errc() || end == text.data() + text.size() || *end != ':') {
            Report(value, "\"" + text + "\" is no time:name");
            return {};
        }
        return {time, std::string(end + 1, text.data() + text.size())};
    }
};

// A field of the named component, or a setting of the object's own place.
void ReadTrack(AnimationClip& clip, std::string object, std::string component, const TemplateValue::Setting& setting,
               MotionReader& reader) {
    AnimationClip::Track track{std::move(object), std::move(component), setting.Key, {}, {}};
    const FieldType* field = nullptr;
    if (track.Component.empty()) {
        static const std::set<std::string_view> places{"position", "size", "scale", "rotation", "active"};
        if (!places.contains(setting.Key))
            reader.Report(setting.Value, "an object has no \"" + setting.Key + "\" that moves");
    } else if (const ComponentType* type = ComponentType::Find(track.Component); !type) {
        return reader.Report(setting.Value, "there is no component \"" + track.Component + "\"");
    } else if (const FieldInfo* info = type->FindField(setting.Key); !info) {
        return reader.Report(setting.Value, track.Component + " has no field \"" + setting.Key + "\"");
    } else if (field = info->Type; !field->SetFloats && !field->LoadAsset) {
        return reader.Report(setting.Value, "no keyframes can drive \"" + setting.Key + "\", a " + field->Name());
    }

    if (field && field->LoadAsset) {
        for (size_t i = 0; i < setting.Value.Count(); i++) {
            const auto [time, path] = reader.ReadKey(setting.Value.Item(i));
            auto asset = field->LoadAsset(path);
            if (!asset) reader.Report(setting.Value.Item(i), "there is no asset \"" + path + "\"");
            track.Assets.emplace_back(time, std::move(asset));
        }
        // Keys have to be written in order of time: the last one sets the duration here, and
        // WriteField() walks them forwards.
        if (!track.Assets.empty()) clip.Duration = std::max(clip.Duration, track.Assets.back().first);
    } else if (setting.Value.Kind == TemplateValue::Form::Settings) {
        for (const TemplateValue::Setting& part : setting.Value.Settings) {
            constexpr std::string_view Names = "xyzwrgba";
            // The length is checked first, because find() would accept a longer key such as "xy"
            // as a piece of Names.
            const size_t index = part.Key.size() == 1 ? Names.find(part.Key) : Names.npos;
            if (index == Names.npos) {
                reader.Report(part.Value, "\"" + part.Key + "\" is no part of a vector or colour");
                continue;
            }
            // Never just one: that would stand for the whole.
            track.Parts.resize(std::max({track.Parts.size(), index % 4 + 1, size_t{2}}));
            // Both spellings share the four places: x and r are 0, w and a are 3. Parts left out
            // stay curves without keys, which Drive() skips.
            track.Parts[index % 4] = reader.Read<Curve>(part.Value);
        }
    } else {
        track.Parts.push_back(reader.Read<Curve>(setting.Value));
    }
    for (const Curve& part : track.Parts) clip.Duration = std::max(clip.Duration, part.Duration());
    clip.Tracks.push_back(std::move(track));
}

}  // namespace

std::shared_ptr<AnimationClip> AnimationClip::FromText(std::string_view text, const std::string& file) {
    MotionReader reader(file);
    const std::vector<TemplateNode> nodes = ParseTemplate(text, file, reader.Problems);
    if (nodes.size() != 1) reader.Report(nodes.size() > 1 ? nodes[1].Line : 1, "a clip has one object at its top");
    // nodes[0] is read below, so a text without any object has to end here.
    ThrowProblems(reader.Problems);

    auto clip = std::make_shared<AnimationClip>();
    // Kept apart, because the tracks read later still raise clip->Duration; a written duration
    // replaces theirs in the end, be it longer or shorter.
    float duration = 0;
    // The lambda gets itself as its first argument, to call itself for the children. Paths start
    // below the top object: empty for the top itself, then "arm", then "arm/hand".
    const auto read = [&](const auto& self, const TemplateNode& node, const std::string& path) -> void {
        for (const TemplateValue::Setting& setting : node.Settings) {
            // duration, loop and events count only at the top; on objects further down they reach
            // ReadTrack(), which reports them.
            if (path.empty() && setting.Key == "duration") {
                duration = reader.Read<float>(setting.Value);
            } else if (path.empty() && setting.Key == "loop") {
                clip->Loop = reader.Read<bool>(setting.Value);
            } else if (path.empty() && setting.Key == "events") {
                for (size_t i = 0; i < setting.Value.Count(); i++) {
                    clip->Events.push_back(reader.ReadKey(setting.Value.Item(i)));
                }
            } else if (setting.Key == "optional") {
                if (reader.Read<bool>(setting.Value)) clip->OptionalObjects.push_back(path);
            } else {
                ReadTrack(*clip, path, "", setting, reader);
            }
        }
        for (const TemplateNode::Part& part : node.Components) {
            for (const TemplateValue::Setting& setting : part.Settings)
                ReadTrack(*clip, path, part.Type, setting, reader);
        }
        for (const TemplateNode& child : node.Children)
            self(self, child, path.empty() ? child.Name : path + "/" + child.Name);
    };
    read(read, nodes[0], "");
    ThrowProblems(reader.Problems);
    if (duration > 0) clip->Duration = duration;
    clip->SetName(nodes[0].Name);
    return clip;
}

namespace {

void ReadSetting(StateChart::State& state, const TemplateValue::Setting& setting, MotionReader& reader) {
    if (setting.Key == "clip") {
        state.Clip = reader.Read<std::shared_ptr<AnimationClip>>(setting.Value);
    } else if (setting.Key == "speed") {
        state.Speed = reader.Read<float>(setting.Value);
    } else {
        reader.Report(setting.Value, "a state has no setting \"" + setting.Key + "\"");
    }
}

void ReadSetting(StateChart::Way& way, const TemplateValue::Setting& setting, MotionReader& reader) {
    if (setting.Key == "if") {
        way.If = setting.Value.Text;
    } else if (setting.Key == "unless") {
        way.Unless = setting.Value.Text;
    } else if (setting.Key == "trigger") {
        way.Trigger = setting.Value.Text;
    } else if (setting.Key == "atEnd") {
        way.AtEnd = reader.Read<bool>(setting.Value);
    } else {
        reader.Report(setting.Value, "a way has no setting \"" + setting.Key + "\"");
    }
}

}  // namespace

std::shared_ptr<StateChart> StateChart::FromText(std::string_view text, const std::string& file) {
    MotionReader reader(file);
    const std::vector<TemplateNode> nodes = ParseTemplate(text, file, reader.Problems);
    auto chart = std::make_shared<StateChart>();
    for (const TemplateNode& node : nodes) {
        StateChart::State state;
        state.Name = node.Name;
        for (const TemplateValue::Setting& setting : node.Settings) ReadSetting(state, setting, reader);
        for (const TemplateNode& child : node.Children) {
            // Searched among the nodes, so a way can lead to a state further down. Each node makes
            // one state, so the index fits chart->States as well. For an unknown name it lies one
            // past the end, but then ThrowProblems() keeps the chart from being returned.
            const auto to = std::ranges::find(nodes, child.Name, &TemplateNode::Name);
            if (to == nodes.end()) reader.Report(child.Line, "there is no state \"" + child.Name + "\"");
            Way& way = state.Ways.emplace_back();
            way.To = static_cast<size_t>(to - nodes.begin());
            for (const TemplateValue::Setting& setting : child.Settings) ReadSetting(way, setting, reader);
        }
        chart->States.push_back(std::move(state));
    }
    if (chart->States.empty()) reader.Report(1, "there is no state");
    ThrowProblems(reader.Problems);
    return chart;
}

// ---- playing ----

void AnimationClip::Track::Drive(float time, std::span<float> floats) const {
    // Floats whose part has no keys keep what the caller put in.
    for (size_t i = 0; i < std::min(Parts.size(), floats.size()); i++) {
        if (!Parts[i].Keys().empty()) floats[i] = Parts[i].Evaluate(time);
    }
}

void AnimationPlayer::OnEnabled() {
    // Speed and the choice of clock are read on each signal, so a change takes effect in the
    // middle of a clip.
    _motion = World::Current().Motion.Subscribe([this] {
        const Clock& clock = Clock::Current();
        if (_playing)
            RunGuarded([&] { Advance((UnscaledTime ? clock.UnscaledDeltaTime() : clock.DeltaTime()) * Speed); });
    });
    if (PlayOnEnable && !Clips.empty()) Play(Clips[0]);
}

void AnimationPlayer::OnDisabled() {
    _motion.Cancel();
    _playing = false;
}

void AnimationPlayer::Play(std::string_view name, float normalizedTime) {
    for (const std::shared_ptr<AnimationClip>& clip : Clips) {
        if (clip && (name.empty() || clip->Name() == name)) return Play(clip, normalizedTime);
    }
    throw ArgumentException("There is no clip \"" + std::string(name) + "\" on " + Name());
}

void AnimationPlayer::Play(std::shared_ptr<AnimationClip> clip, float normalizedTime) {
    _clip = std::move(clip);
    _playing = _clip != nullptr;
    // The targets have to be those of the new clip before SetNormalizedTime() writes through them.
    // It writes at once, so the first pose shows before any time has passed. A null clip just
    // leaves the player idle, without targets.
    FindTargets();
    SetNormalizedTime(normalizedTime);
}

void AnimationPlayer::FindTargets() {
    _targets.clear();
    if (!_clip) return;
    for (const AnimationClip::Track& track : _clip->Tracks) {
        Object* object = track.Object.empty() ? &Owner() : Owner().Find(track.Object);
        if (!object) {
            ReportMissing(track, "object");
            continue;
        }
        Target target{.Track = &track, .Place = object};
        if (!track.Component.empty()) {
            const ComponentType* type = ComponentType::Find(track.Component);
            for (Component* part = object->FirstComponent(); part && type; part = Object::NextComponent(*part)) {
                if (part->ActualType().IsA(*type)) {
                    target.Part = part;
                    // Looked up in the actual type, because the offset is later added to the
                    // address of this very component. The first component that matches is taken.
                    target.Field = part->ActualType().FindField(track.Field);
                    break;
                }
            }
            if (!target.Field) {
                ReportMissing(track, track.Component + " on");
                continue;
            }
        }
        _targets.push_back(target);
    }
}

void AnimationPlayer::ReportMissing(const AnimationClip::Track& track, const std::string& what) const {
    // The slash on both sides keeps "arm" from covering "armour", while "arm" and "arm/hand" are
    // covered. If the top object is optional, its empty path covers its own tracks but none below
    // it.
    const auto holdsTrack = [&](const std::string& path) { return (track.Object + '/').starts_with(path + '/'); };
    if (std::ranges::any_of(_clip->OptionalObjects, holdsTrack)) return;
    EngineLog::Write(LogKind::Error,
                     "Clip " + _clip->Name() + ": " + Name() + " has no " + what + " \"" + track.Object + "\"");
}

float AnimationPlayer::NormalizedTime() const {
    // Goes past 1 in a looping clip, since _time is not wrapped: 3 seconds into a clip of 2 give
    // 1.5.
    return _clip && _clip->Duration > 0 ? static_cast<float>(_time / _clip->Duration) : 0;
}

void AnimationPlayer::SetNormalizedTime(float time) {
    // A jump fires no events, and by itself neither starts nor stops the clip.
    _time = _clip ? time * _clip->Duration : 0;
    WriteFields();
}

void AnimationPlayer::Advance(float seconds) {
    if (!_clip) return;
    const double before = _time;
    _time += seconds;
    const std::shared_ptr<AnimationClip> clip = _clip;  // a handler may play another
    // Settled before any hook or handler is called, so one that starts the next clip is not
    // stopped again afterwards.
    if (!clip->Loop && _time >= clip->Duration) {
        _time = clip->Duration;
        _playing = false;
    }
    WriteFields();
    const bool repeats = clip->Loop && clip->Duration > 0;
    for (const auto& [time, name] : clip->Events) {
        // Begins in the round that the old time lies in. In a loop of 2 seconds with an event at
        // 0.5, going from 3.9 to 4.6, due begins at 2.5, which is past already; then 4.5 fires,
        // and 6.5 ends the search. A long step fires the event once for each time it comes due.
        double due = time + (repeats ? std::floor(before / clip->Duration) * clip->Duration : 0);
        for (; due <= _time && clip == _clip; due += clip->Duration) {
            // The span leaves out its start, so that an event at the seam of two steps fires once.
            // An event at 0 needs the second condition to fire on the first step.
            if (due > before || (due == 0 && before == 0 && seconds > 0)) EventReached.Fire(name);
            if (!repeats) break;
        }
    }
}

// What hears of the new values may play another clip, or end all this: nothing is looked at after it.
void AnimationPlayer::WriteFields() {
    // Holds the clip, so that the tracks the targets point to outlive a change made by a hook.
    const std::shared_ptr<AnimationClip> clip = _clip;
    if (!clip) return;
    const double time = clip->Loop && clip->Duration > 0 ? std::fmod(_time, clip->Duration) : _time;
    for (size_t i = 0; i < _targets.size() && clip == _clip; i++) {
        _targets[i].Field ? WriteField(_targets[i], static_cast<float>(time))
                          : WritePlace(_targets[i], static_cast<float>(time));
    }
}

void AnimationPlayer::WriteField(Target& target, float time) {
    const AnimationClip::Track& track = *target.Track;
    Component* part = target.Part.Get();
    if (!part) return;
    void* field = reinterpret_cast<char*>(part) + target.Field->Offset;
    const FieldType& type = *target.Field->Type;
    if (!track.Assets.empty()) {
        // The last asset whose time has come; the first one also counts before its time. With keys
        // at 0.2 and 0.5, times of 0.1 and 0.4 show the first, and 0.6 the second.
        size_t shown = 0;
        while (shown + 1 < track.Assets.size() && track.Assets[shown + 1].first <= time) shown++;
        if (shown == std::exchange(target.AssetShown, shown)) return;
        type.SetAsset(field, track.Assets[shown].second);
    } else {
        float floats[4] = {}, before[4] = {};
        type.GetFloats(field, before);
        type.GetFloats(field, floats);
        track.Drive(time, floats);
        // The hook below can be costly, as a layout group answers it by marking a rebuild; it runs
        // only on a real change.
        if (std::ranges::equal(floats, before)) return;
        type.SetFloats(field, floats);
    }
    RunGuarded([part] { part->OnFieldsChanged(); });
}

void AnimationPlayer::WritePlace(const Target& target, float time) {
    const AnimationClip::Track& track = *target.Track;
    if (!target.Place) return;
    engine::Transform& place = target.Place->Transform();
    // Parts without a curve keep the present value. For position and size, a single curve moves x
    // alone.
    const auto driven = [&](Vector3 present) {
        float floats[4] = {present.x, present.y, present.z};
        track.Drive(time, floats);
        return Vector3{floats[0], floats[1], floats[2]};
    };
    const bool single = track.Parts.size() == 1;  // drives the scale of all directions, or turns about z
    if (track.Field == "position") {
        const Vector3 position = driven({place.AnchoredPosition(), place.LocalPosition().z});
        // Only z is new here: the anchored position has no depth, and the next call sets x and y.
        place.SetLocalPosition({place.LocalPosition().XY(), position.z});
        place.SetAnchoredPosition(position.XY());
    } else if (track.Field == "size") {
        place.SetSizeDelta(driven(place.SizeDelta()).XY());
    } else if (track.Field == "scale") {
        single ? place.SetLocalScale(driven({}).x) : place.SetLocalScale(driven(place.LocalScale()));
    } else if (track.Field == "rotation") {
        single ? place.SetLocalRotation(driven({}).x) : place.SetLocalRotation(driven(place.LocalRotation()));
    } else if (track.Field == "active") {
        target.Place->SetActive(driven({}).x >= 0.5f);
    }
}

// ---- states ----

AnimationPlayer& AnimationController::Player() const {
    if (AnimationPlayer* player = Get<AnimationPlayer>()) return *player;
    AnimationPlayer& player = Owner().Add<AnimationPlayer>();
    // The controller picks the clips, so a player it adds must not start one by itself.
    player.PlayOnEnable = false;
    return player;
}

const StateChart::State& AnimationController::Present() const {
    // _state is kept when Chart is exchanged, and may lie beyond the end of a shorter one.
    if (!Chart || _state >= Chart->States.size()) throw InvalidOperationException("No chart of states on " + Name());
    return Chart->States[_state];
}

void AnimationController::OnEnabled() {
    // Comes back in the state it was in, with the clip from its start.
    if (Chart) Enter(_state, 0);
}

void AnimationController::OnDisabled() {
    // Get() and not Player(), which would add a player just to stop it.
    if (AnimationPlayer* player = Get<AnimationPlayer>()) player->Stop();
}

// Triggers are read through this too; a name that was never set is false.
bool AnimationController::Flag(std::string_view name) const {
    const auto found = _flags.find(name);
    return found != _flags.end() && found->second;
}

const std::string& AnimationController::State() const { return Present().Name; }

void AnimationController::Enter(size_t state, float normalizedTime) {
    // Present() reads _state, so it has to be set before the speed and the clip are taken.
    _state = state;
    AnimationPlayer& player = Player();
    player.Speed = Speed * Present().Speed;
    player.Play(Present().Clip, normalizedTime);
}

void AnimationController::Play(std::string_view state, float normalizedTime) {
    for (size_t i = 0; Chart && i < Chart->States.size(); i++) {
        if (Chart->States[i].Name == state) return Enter(i, normalizedTime);
    }
    throw ArgumentException("There is no state \"" + std::string(state) + "\" on " + Name());
}

float AnimationController::NormalizedTime() const { return Player().NormalizedTime(); }

void AnimationController::SetNormalizedTime(float time) { Player().SetNormalizedTime(time); }

float AnimationController::StateLength() const { return Present().Clip ? Present().Clip->Duration : 0; }

void AnimationController::Advance(float seconds) {
    // The player's own Advance() takes the seconds as they are, and only its Motion signal applies
    // its Speed, so both factors are multiplied in here.
    Player().Advance(seconds * Speed * Present().Speed);
    OnFrame();
}

void AnimationController::OnFrame() {
    if (!Chart) return;
    AnimationPlayer& player = Player();
    // Taken over on each call, so that a new Speed also reaches the clip under way.
    player.Speed = Speed * Present().Speed;
    // Ways are tried in the order written, and at most one is taken per call. The conditions given
    // must all hold; a way without any is taken as soon as its turn comes.
    for (const StateChart::Way& way : Present().Ways) {
        if (!way.If.empty() && !Flag(way.If)) continue;
        if (!way.Unless.empty() && Flag(way.Unless)) continue;
        if (!way.Trigger.empty() && !Flag(way.Trigger)) continue;
        // A state without length counts as ended, and a looping one does from the end of its first
        // round on.
        if (way.AtEnd && StateLength() > 0 && player.NormalizedTime() < 1) continue;
        // Used up only by the way that is taken; until then the trigger stays set.
        if (!way.Trigger.empty()) ResetTrigger(way.Trigger);
        return Enter(way.To, 0);
    }
}

void RegisterMotionTypes() {
    ComponentType::Register<AnimationPlayer>();
    ComponentType::Register<AnimationController>();
    Assets::Register<AnimationClip>({"clip", {".motion"}, [](const std::string& path, std::string text) {
                                         return std::shared_ptr<Asset>(AnimationClip::FromText(text, path + ".motion"));
                                     }});
    Assets::Register<StateChart>({"chart of states", {".states"}, [](const std::string& path, std::string text) {
                                      return std::shared_ptr<Asset>(StateChart::FromText(text, path + ".states"));
                                  }});
}

}  // namespace morvik::engine

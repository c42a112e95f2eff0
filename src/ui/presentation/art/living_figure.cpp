/*
 * Animates an image whose sprite is a figure by moving the vertices of its mesh limb by limb.
 * Follow notices which figure the image shows and loads its state chart; OnFrame advances the time
 * in the current state; Modify turns the resulting poses into vertex positions. Modify also leaves
 * the figure's place and scale in _origin and _scale, and Carry needs these to tell a LimbRider
 * where its limb has gone.
 */
#include "ui/presentation/art/living_figure.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/support/clock.h"
#include "engine/assets/assets.h"
#include "engine/drawing/figure.h"
#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_math.h"

namespace morvik {

COMPONENT_FIELDS(LivingFigure) = {FIELD(Speed), FIELD(Still)};
COMPONENT_FIELDS(LimbRider) = {FIELD(_figure), FIELD(_limb), FIELD(_replaced)};

namespace {

// How long the change from the pose of one move to the next takes, at a Speed of 1.
constexpr float GlideSeconds = 0.08f;
constexpr float SecondsBehind = 0.12f;  // of each further limb of a name

// Turns counterclockwise where y points up: (1, 0) turned by 90 degrees becomes (0, 1).
Vector2 Turned(Vector2 way, float degrees) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    const float cos = std::cos(angle), sin = std::sin(angle);
    return {cos * way.x - sin * way.y, sin * way.x + cos * way.y};
}

}  // namespace

LivingFigure& LivingFigure::Of(engine::Image& image) {
    if (LivingFigure* living = image.Get<LivingFigure>()) return *living;
    return image.Owner().Add<LivingFigure>();
}

void LivingFigure::OnEnabled() {
    // Forgetting the figure makes the next Follow treat it as new and set up its chart and state
    // again.
    _figure = nullptr;
    MeshEffect::OnEnabled();
}

// Brings _figure and _chart in line with the image and must run before either is used. Gives null
// when the image is partly filled, shows a sprite that is no figure, or the chart is absent.
const engine::Figure* LivingFigure::Follow() {
    const engine::Image* image = Get<engine::Image>();
    const bool isWhole = image && (image->Mode() == engine::ImageMode::Simple ||
                                   (image->Mode() == engine::ImageMode::Filled && image->FillAmount() >= 1));
    auto figure = isWhole ? std::dynamic_pointer_cast<const engine::Figure>(image->ShownSprite()) : nullptr;
    if (figure != _figure) {
        _figure = std::move(figure);
        _chart = _figure ? engine::Assets::Load<engine::StateChart>("templates/figures/" + _figure->Moves) : nullptr;
        // PresentPoses compares only the number of poses, so without this a new figure with as
        // many limbs would glide out of the old one's pose.
        _before.clear();
        _state = 0;
        _time = _chart ? UiMath::RandomRange(0, _chart->States[0].Clip->Duration) : 0;  // no two move in step
        // Play calls Follow again, but _figure is already up to date, so that call does not come
        // back here. The exchange empties _firstMove, so the move is played once.
        if (_chart && !_firstMove.empty()) Play(std::exchange(_firstMove, {}), _firstTime);
    }
    return _chart ? _figure.get() : nullptr;
}

const std::string& LivingFigure::Move() const {
    static const std::string none;
    return _chart ? _chart->States[_state].Name : none;
}

void LivingFigure::Play(std::string_view move, float normalizedTime) {
    if (!Follow()) {  // the figure is still to come
        // Only the latest request is kept; Follow plays it once a chart is there.
        _firstMove = move;
        _firstTime = normalizedTime;
        return;
    }
    for (size_t i = 0; i < _chart->States.size(); i++) {
        // The time is a fraction of the clip: 0.5 of a clip of 2 seconds starts at 1 second. A
        // name that the chart lacks changes nothing.
        if (_chart->States[i].Name == move) Enter(i, normalizedTime * _chart->States[i].Clip->Duration);
    }
}

void LivingFigure::Enter(size_t state, double time) {
    // Must be taken before the state and time change. In the middle of a glide this is the blended
    // pose, so a quick succession of moves does not jump.
    _before = PresentPoses();
    _glide = 0;
    _state = state;
    _time = time;
    MarkChanged();
}

void LivingFigure::OnFrame() {
    if (!Follow() || Still) return;
    const engine::StateChart::State& state = _chart->States[_state];
    const float seconds = Clock::Current().UnscaledDeltaTime() * Speed;
    _time += seconds * state.Speed;
    // Follows Speed but not the speed of the state. At 60 frames a second and a Speed of 1 the
    // glide is over after five frames.
    _glide = std::min(_glide + seconds / GlideSeconds, 1.0f);
    if (!state.Clip->Loop && _time >= state.Clip->Duration) {
        // A clip that does not loop leaves by the first way marked AtEnd; without one the state
        // stays and its time runs on.
        const auto way = std::ranges::find(state.Ways, true, &engine::StateChart::Way::AtEnd);
        if (way != state.Ways.end()) Enter(way->To, 0);
    }
    MarkChanged();
}

// ---- the pose ----

LivingFigure::Pose LivingFigure::PoseOf(std::string_view limb) const {
    Pose pose;
    const engine::AnimationClip& clip = *_chart->States[_state].Clip;
    // For tail2 the track is tail and the number 2 puts the limb 0.24 seconds behind. The empty
    // name of the whole figure gives npos, which wraps to 0 when 1 is added, and so is left empty.
    const size_t end = limb.find_last_not_of("0123456789") + 1;
    double time = _time;
    if (end < limb.size()) time -= SecondsBehind * std::stoi(std::string(limb.substr(end)));
    // The floor also brings negative times into the clip: -0.14 in a clip of 1 second becomes
    // 0.86. A duration of zero must not be divided by.
    if (clip.Loop && clip.Duration > 0) time -= std::floor(time / clip.Duration) * clip.Duration;
    for (const engine::AnimationClip::Track& track : clip.Tracks) {
        if (track.Object != limb.substr(0, end)) continue;
        const bool isScale = track.Field == "scale";
        // What a track does not drive stays neutral, which is 1 for a scale and 0 for the rest.
        float floats[2] = {isScale ? 1.0f : 0, isScale ? 1.0f : 0};
        track.Drive(static_cast<float>(time), floats);
        if (track.Field == "rotation") pose.Turn = floats[0];
        if (track.Field == "position") pose.Place = {floats[0], floats[1]};
        // A scale track with a single part applies to both axes.
        if (isScale) pose.Scale = {floats[0], track.Parts.size() == 1 ? floats[0] : floats[1]};
    }
    return pose;
}

std::vector<LivingFigure::Pose> LivingFigure::PresentPoses() const {
    // The whole figure comes first, so limb i has its pose at i + 1; PlaceOf counts on this.
    std::vector<Pose> poses{PoseOf({})};
    for (const engine::Figure::Limb& limb : _figure->Limbs) poses.push_back(PoseOf(limb.Name));
    if (_glide >= 1 || _before.size() != poses.size()) return poses;
    for (size_t i = 0; i < poses.size(); i++) {
        poses[i] = {Lerp(_before[i].Place, poses[i].Place, _glide), Lerp(_before[i].Scale, poses[i].Scale, _glide),
                    Lerp(_before[i].Turn, poses[i].Turn, _glide)};
    }
    return poses;
}

// A limb goes where the one that it sits on takes it, but is not squashed with it. The whole figure squashes all.
LivingFigure::Placed LivingFigure::PlaceOf(const engine::Figure& figure, const std::vector<Pose>& poses, int32_t limb) {
    // Walks down through On until it is negative, which stands for the ground. The chain of limbs
    // must therefore not form a circle.
    const Pose& whole = poses[0];
    if (limb < 0) return {figure.Ground + whole.Place * figure.Unit, whole.Scale, whole.Turn};
    const engine::Figure::Limb& own = figure.Limbs[limb];
    const Pose& pose = poses[limb + 1];
    const Placed below = PlaceOf(figure, poses, own.On);
    const Vector2 joint = own.On < 0 ? figure.Ground : figure.Limbs[own.On].Joint;
    // The way from the lower joint to this one is scaled and turned with the lower limb. With no
    // scaling, a joint 5 above one that is turned by 90 degrees ends up 5 to its left.
    return {below.Joint + Turned(below.Scale * (own.Joint + pose.Place * figure.Unit - joint), below.Turn),
            pose.Scale * whole.Scale, below.Turn + pose.Turn};
}

// Without a chart, or for an unknown limb, the point comes back unmoved with no turn.
std::pair<Vector2, float> LivingFigure::Carry(std::string_view limb, Vector2 point) const {
    if (!_chart) return {point, 0};
    const auto found = std::ranges::find(_figure->Limbs, limb, &engine::Figure::Limb::Name);
    if (found == _figure->Limbs.end()) return {point, 0};
    const Placed placed = PlaceOf(*_figure, PresentPoses(), static_cast<int32_t>(found - _figure->Limbs.begin()));
    // Goes from image to figure coordinates with the values from the last Modify, and the next
    // line goes back the same way.
    const Vector2 rest = (point - _origin) / _scale - found->Joint;
    return {_origin + (placed.Joint + Turned(placed.Scale * rest, placed.Turn)) * _scale, placed.Turn};
}

// Each frame starts again from this position, so the movements do not add up.
void LimbRider::OnCreated() { _rest = Transform().AnchoredPosition(); }

// The picture stands beside it, and neither is turned or scaled at rest.
void LimbRider::OnLateFrame() {
    if (!_figure) return;
    const Vector2 picture = _figure->Transform().AnchoredPosition();
    const auto [point, turn] = _figure->Carry(_limb, _rest - picture);
    Transform().SetAnchoredPosition(point + picture);
    Transform().SetLocalRotation(turn);
    // The figure's own limb is hidden only while the rider has an active child to show in its
    // stead.
    const bool replaces = std::ranges::any_of(Owner().Children(), &engine::Object::Active);
    _figure->HiddenLimb = replaces ? _replaced : "";
}

// The image, and effects before this one, may have drawn the sprite several times over and each at a place of its own.
void LivingFigure::Modify(engine::Mesh& mesh) {
    const engine::Figure* figure = Follow();
    if (!figure) return;
    const std::vector<Vector2>& rest = figure->Mesh().Vertices;
    // A quad whose first two corners share an x has no width, and no scale could be measured from
    // it.
    const auto isPainted = [&](size_t first) { return rest[first].x != rest[first + 1].x; };
    size_t known = 0;
    while (known < rest.size() && !isPainted(known)) known += 4;
    // Leaves a mesh alone that is not made of whole copies of the figure. For an empty figure the
    // first test already returns, before the remainder by zero.
    if (known >= rest.size() || mesh.Vertices().size() % rest.size() != 0) return;

    const std::vector<Pose> poses = PresentPoses();
    std::vector<Vector2> posed;
    posed.reserve(rest.size());
    for (size_t limb = 0; limb < figure->Limbs.size(); limb++) {
        Placed placed = PlaceOf(*figure, poses, static_cast<int32_t>(limb));
        // Shrinks the limb's quad to a point at its joint; the number of vertices must not change.
        if (figure->Limbs[limb].Name == HiddenLimb) placed.Scale = {};
        // Limb n owns vertices 4n to 4n + 3, so the figure's mesh must have its quads in the order
        // of the limbs.
        for (size_t i = 4 * limb; i < 4 * limb + 4; i++)
            posed.push_back(placed.Joint + Turned(placed.Scale * (rest[i] - figure->Limbs[limb].Joint), placed.Turn));
    }
    for (size_t copy = 0; copy < mesh.Vertices().size(); copy += rest.size()) {
        // Both corners are read before the loop below overwrites them. If corners (0, 0) and (10,
        // 10) were drawn at (100, 50) and (120, 70), the scale is 2 and the origin (100, 50).
        // After several copies, the values of the last one remain for Carry.
        const Vector2 from = mesh.Vertices()[copy + known].Position.XY();
        const Vector2 to = mesh.Vertices()[copy + known + 3].Position.XY();
        _scale = (to - from) / (rest[known + 3] - rest[known]);
        _origin = from - rest[known] * _scale;
        for (size_t i = 0; i < rest.size(); i++)
            mesh.Vertices()[copy + i].Position = Vector3(_origin + posed[i] * _scale);
    }
}

}  // namespace morvik

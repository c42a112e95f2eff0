/*
 * Moves the layers of the battle's screen while effects shake them, and picks the parts of a
 * match's effect that may show at its place on the board. The shakes of a layer share one
 * ShakenLayer: Init registers a shake and collects the targets, OnFrame adds its offset,
 * OnLateFrame clears the strength for the next frame, and OnDisabled puts the targets back. The
 * match's effect keeps no such state and decides afresh in each Init.
 */
#include "screens/battle/board/board_effects.h"

#include <array>
#include <cmath>
#include <numbers>

#include "core/support/clock.h"
#include "core/support/logging.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "screens/battle/battle_view_controller.h"

namespace morvik {

namespace {

struct ShakenLayer {
    int32_t RegisteredId = 0;          // of the shake that started last
    float Amplitude = 0;               // the strongest of this frame so far
    std::vector<ShakeTarget> Targets;  // none while it is still
};

// Shared by all shakes and kept from battle to battle. The layer's value is the index, so it must
// lie between 0 and 2.
ShakenLayer& StateOf(ShakeLayer layer) {
    static std::array<ShakenLayer, 3> layers;
    return layers[static_cast<size_t>(layer)];
}

}  // namespace

FIELD_STRUCT_FIELDS(ShakeTarget) = {FIELD(Layer), FIELD(TargetTransform)};
COMPONENT_FIELDS(FullscreenShake) = {
    FIELD(Direction),
    FIELD(Amplitude),
    FIELD(Frequency),
    FIELD(Layer),
};

void FullscreenShake::Init(const AnimationProperties&, float) {
    ShakenLayer& layer = StateOf(Layer);
    _time = 0;
    _previousMotion = {};
    _currentId = ++layer.RegisteredId;
    std::erase_if(layer.Targets, [](const ShakeTarget& target) { return !target.TargetTransform; });
    // Another shake has already noted where the targets rest. Noting it again now would record a
    // place in the middle of that shake.
    if (!layer.Targets.empty()) return;

    static engine::Handle<BattleViewController> view;
    if (!view) view = engine::World::Current().FindFirst<BattleViewController>();
    if (!view) return Logging::LogWarning("Fullscreen shaking used in an invalid state. Use in battle view only.");
    layer.Targets = view->GetShakeTargets(Layer);
    for (ShakeTarget& target : layer.Targets)
        target.OriginalPosition = target.TargetTransform->Transform().AnchoredPosition();
}

void FullscreenShake::OnFrame() {
    // Refreshing before the time advances makes the first offset 0, as the sine starts there, so
    // the layer does not jump.
    Refresh();
    _time += Clock::Current().UnscaledDeltaTime();
}

// It adds only the change of its own offset, so that the layer's other movements stay.
void FullscreenShake::Refresh() {
    ShakenLayer& layer = StateOf(Layer);
    if (Amplitude < layer.Amplitude) return;

    // Only what exceeds the strength already shown in this frame is added: shakes of 4 and then 10
    // contribute 4 and 6. At equal strength the excess is 0, and the shake just takes back its
    // previous offset.
    const float excess = Amplitude - std::exchange(layer.Amplitude, Amplitude);
    const float cycles = _time * Frequency, angle = Direction.Evaluate(cycles) * 360;
    const Vector2 motion =
        Vector2{std::cos(angle), std::sin(angle)} * (excess * std::sin(2 * std::numbers::pi_v<float> * cycles));
    for (const ShakeTarget& target : layer.Targets) {
        if (!target.TargetTransform) continue;
        engine::Transform& place = target.TargetTransform->Transform();
        place.SetAnchoredPosition(place.AnchoredPosition() + motion - _previousMotion);
    }
    _previousMotion = motion;
}

// Without this reset the peak would remain, and a shake that is fading out would fall below it and
// stop moving.
void FullscreenShake::OnLateFrame() { StateOf(Layer).Amplitude = 0; }

void FullscreenShake::OnDisabled() {
    ShakenLayer& layer = StateOf(Layer);
    // A shake that started later still needs the targets and will put them back itself.
    if (_currentId != layer.RegisteredId) return;
    layer.Amplitude = 0;
    for (const ShakeTarget& target : std::exchange(layer.Targets, {})) {
        if (target.TargetTransform) target.TargetTransform->Transform().SetAnchoredPosition(target.OriginalPosition);
    }
}

COMPONENT_FIELDS(MatchSpreadAnimation) = {
    FIELD(_hideIfTop),        FIELD(_hideIfNearTop),   FIELD(_hideIfVerticalCenter),
    FIELD(_hideIfNearBottom), FIELD(_hideIfBottom),    FIELD(_hideIfLeft),
    FIELD(_hideIfNearLeft),   FIELD(_hideIfNearRight), FIELD(_hideIfRight),
};

void MatchSpreadAnimation::Init(bool isRoot, const Properties& properties, float startTime) {
    if (const auto& match = properties.MatchProperties) {
        const std::pair<const Parts&, bool> rules[] = {
            {_hideIfTop, match->IsTop()},
            {_hideIfNearTop, match->IsNearTop()},
            {_hideIfVerticalCenter, match->IsVerticalCenter()},
            {_hideIfNearBottom, match->IsNearBottom()},
            {_hideIfBottom, match->IsBottom()},
            {_hideIfLeft, match->IsLeft()},
            {_hideIfNearLeft, match->IsNearLeft()},
            {_hideIfNearRight, match->IsNearRight()},
            {_hideIfRight, match->IsRight()},
        };
        // First all come back from the last use, then those go that one of the rules hides.
        for (const bool hiding : {false, true}) {
            // Take a part listed under both top and left, and a match at the top but not at the
            // left. The left rule shows it in the first pass and the top rule hides it in the
            // second; in a single pass the left rule would bring it back.
            for (const auto& [parts, hidden] : rules) {
                if (hidden != hiding) continue;
                for (const engine::Handle<engine::Object>& part : parts) part->SetActive(!hidden);
            }
        }
    }
    AnimationRoot::Init(isRoot, properties, startTime);
}

}  // namespace morvik

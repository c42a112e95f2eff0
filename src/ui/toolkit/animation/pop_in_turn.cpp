/*
 * Hides the active children when the component is enabled, then scales each one up along a shared
 * curve once its own delay has passed. The frame step runs on unscaled time and goes idle when the
 * list of parts is empty. Finishing and being disabled share one ending, which restores the full
 * scale.
 */
#include "ui/toolkit/animation/pop_in_turn.h"

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

COMPONENT_FIELDS(PopInTurn) = {FIELD(_delay), FIELD(_sound)};

void PoppingPart::Show(float scale) {
    if (!Part) return;
    engine::Transform& place = Part->Transform();
    // Scales from the remembered home value, not the last result: home 2 gives 1 at 0.5 and 2
    // again at 1.
    place.SetLocalScale(Scale.Change(place.LocalScale(), [scale](const Vector3& home) { return home * scale; }));
}

void PopInTurn::OnEnabled() {
    constexpr float SecondsBetween = 0.11f;
    _elapsed = 0;
    for (engine::Object* child : Owner().Children()) {
        if (!child->Active()) continue;
        // Inactive children take no slot: with a delay of 0.3 the third active child starts at
        // 0.52 s.
        _parts.push_back({*child, _delay + SecondsBetween * _parts.size()});
        _parts.back().Show(0);
    }
}

void PopInTurn::OnLateFrame() {
    if (_parts.empty()) return;
    const AnimationData& pop = UiAnimations::Instance().DialogRevealAnimation;
    const float before = _elapsed;
    _elapsed += Clock::Current().UnscaledDeltaTime();
    for (PoppingPart& part : _parts) {
        if (_elapsed < part.Delay) continue;
        if (before < part.Delay && !_sound.empty()) ZorAudio::PlaySound(_sound);
        part.Show(pop.AnimationCurve.Evaluate(std::min((_elapsed - part.Delay) / pop.Duration, 1.0f)));
    }
    // Delays rise along the list, so the last part is also the last to finish.
    if (_elapsed >= _parts.back().Delay + pop.Duration) OnDisabled();
}

void PopInTurn::OnDisabled() {
    for (PoppingPart& part : _parts) part.Show(1);
    _parts.clear();
}

}  // namespace morvik

/*
 * Dresses the stage of a battle and plays the march between two waves. Configure blanks the old
 * scenery, asks for the new art by the background's id and sets up props and colours; the art may
 * come later, through ApplyArt. AnimateBackgroundRoutine then moves ground and props from one
 * eased distance. Props are transparent from enabling until a Reset, which the routine calls at
 * the end of a march.
 */
#include "screens/battle/background/battle_background_controller.h"

#include <algorithm>

#include "client/content/bundles/bundled_backgrounds.h"
#include "client/runtime/task.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/battle/background/scenery.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {

// ---- props ----

COMPONENT_FIELDS(BattleGroundProp) = {};

void BattleGroundProp::SetAlpha(float alpha) { Get<engine::Graphic>()->SetAlpha(std::max(alpha, 0.0f)); }

void BattleGroundProp::OnEnabled() {
    _propPosition = Transform().LocalPosition();
    SetAlpha(0);
}

void BattleGroundProp::SetPhase(float distance, float phase) {
    Transform().SetLocalPosition(_propPosition + Vector3{0, distance * phase, 0});
    // With a speed of 4 the prop is gone at phase 0.25, and SetAlpha holds the negative values
    // after that at 0. Before the first Reset the alpha must stay at the 0 set by OnEnabled.
    if (_hasBeenReset) SetAlpha(1 - FadeAwaySpeed * phase);
}

void BattleGroundProp::Reset() {
    _hasBeenReset = true;
    Transform().SetLocalPosition(_propPosition);
    if (IsActive()) StartRoutine(Task::GenericTween(FadeInTime, [this](float phase) { SetAlpha(phase); }));
}

std::vector<engine::Handle<BattleGroundProp>> BattleBackgroundTemplateController::Setup(
    const BattleBackgroundData& data, engine::Object& parent, float foregroundOffset) {
    Clean();
    if (!data.Animation) return {};

    _foregroundProp = data.Animation->Instantiate(parent.Parent());
    _foregroundProp->SetSiblingIndex(parent.SiblingIndex() + 1);
    engine::Transform& place = _foregroundProp->Transform();
    place.SetAnchoredPosition(place.AnchoredPosition() + Vector2{0, foregroundOffset});
    if (AnimationRoot* effect = _foregroundProp->Get<AnimationRoot>()) {
        _foregroundProp->SetActive(true);
        effect->Init(true, {}, 0);
    }
    const std::vector<BattleGroundProp*> props = _foregroundProp->GetAllInDescendants<BattleGroundProp>();
    return {props.begin(), props.end()};
}

void BattleBackgroundTemplateController::Clean() {
    if (_foregroundProp) _foregroundProp->Destroy();
}

// ---- the scenery ----

COMPONENT_FIELDS(BattleBackgroundController) = {
    FIELD(_ground), FIELD(_skyline), FIELD(_skylineTop), FIELD(_checkerboard), FIELD(_skyHorizon), FIELD(_fog),
};

void BattleBackgroundController::Configure(const BattleBackgroundData& backgroundData, bool isGroundAnimated,
                                           bool tutorialBattle) {
    Clean();
    // The count is taken after Clean has raised it. If this call asked at 3 and another Configure
    // makes it 4, the art for 3 fails the comparison. The handle covers a component destroyed
    // before the load ends.
    const auto apply = [self = engine::Handle(*this), asked = _configuration](const BundledBackgroundData::Data& art) {
        if (self && art && self->_configuration == asked) self->ApplyArt(*art);
    };
    tutorialBattle ? apply(BundledBackgroundData::Get(backgroundData.Id()))
                   : BundledBackgroundData::GetAsync(backgroundData.Id(), apply);

    _groundIsAnimated = isGroundAnimated;
    _ground->SetPhase(0);
    _groundProps = _battleBackgroundTemplateController.Setup(backgroundData, _skylineTop->Owner(), 50);
    _skyHorizon->SetColor(backgroundData.HorizonColor);
    _fog->SetColor(backgroundData.FogColor);
    _fog->Owner().SetActive(backgroundData.FogColor != Color::Clear);
    _checkerboard->SetColor(backgroundData.CheckerboardTint);
}

void BattleBackgroundController::ApplyArt(const BundledBackgroundData& art) {
    _ground->SetImage(art.Ground);
    _skyline->SetSkyline(art.Skyline);
    _skylineTop->SetSprite(art.SkylineTop);
    _skylineTop->SetEnabled(true);
}

void BattleBackgroundController::Clean() {
    // Raised here, so that a Clean without a new Configure also turns away art still loading.
    _configuration++;
    _ground->SetImage(nullptr);
    _skyline->SetSkyline(nullptr);
    _skylineTop->SetSprite(nullptr);
    _skylineTop->SetEnabled(false);
}

void BattleBackgroundController::ExtendSky(float height) {
    constexpr float Natural = 360, Shaken = 24;
    _skylineTop->Transform().SetSize(engine::Axis::Vertical, std::max(Natural, height + Shaken));
}

Vector3 BattleBackgroundController::FogPosition() const { return _fog->Transform().Position(); }

// D x (1 - u²)², where u is the share of the time that is left.
float BattleBackgroundController::EasedTime(float time, float totalDuration) {
    // Speed is zero at both ends. Halfway u is 0.5 and done 0.75, so a march of 2 seconds stands
    // at 0.5625 x 2 = 1.125.
    const float left = 1 - std::clamp(time / totalDuration, 0.0f, 1.0f), done = 1 - left * left;
    return totalDuration * done * done;
}

Routine BattleBackgroundController::AnimateBackgroundRoutine(int32_t steps) {
    if (!_groundIsAnimated) co_return;

    // A picture 1200 high takes 0.5 s, two steps 1 s; with the easing, MaxSpeed is the average.
    // Without a picture the duration is 0, so the loop and its division by stepDuration are
    // skipped.
    const float stepDuration = _ground->PictureHeight() / MaxSpeed, duration = stepDuration * steps;
    const float start = _ground->Phase(), distance = _ground->Transform().Size().y / steps;
    for (float elapsed = 0; elapsed < duration; elapsed += Clock::Current().UnscaledDeltaTime()) {
        const float walked = EasedTime(elapsed, duration) / stepDuration;
        _ground->SetPhase(start + walked);
        // The cap ends the props' slide after one picture, however many steps follow. On a ground
        // 1000 high, two steps take them 500 down, but they have faded out after 125.
        for (const engine::Handle<BattleGroundProp>& prop : _groundProps)
            prop->SetPhase(-distance, std::min(walked, 1.0f));
        co_yield NextFrame{};
    }
    // The last frame drawn falls short of the end. Whole steps from a whole phase bring the
    // picture back to where it stood.
    _ground->SetPhase(start + steps);
    for (const engine::Handle<BattleGroundProp>& prop : _groundProps) prop->Reset();
}

}  // namespace morvik

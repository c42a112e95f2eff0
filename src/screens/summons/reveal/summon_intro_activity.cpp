/*
 * Runs a short film with three sounds timed against its animation, then closes itself and calls
 * the continuation it was given. Both the end of the film and the back button go through GoAway,
 * so the continuation follows either way. Prepare must have handed the view its activity before
 * the routine has finished its last timed wait.
 */
#include "screens/summons/reveal/summon_intro_activity.h"

#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

COMPONENT_FIELDS(SummonIntroActivity) = {};
COMPONENT_FIELDS(SummonIntroViewController) = {
    FIELD(_helicopterSound), FIELD(_jumpSound),    FIELD(_parachuteSound), FIELD(_jumpDelay),  FIELD(_parachuteDelay),
    FIELD(_animation),       FIELD(_humanJumping), FIELD(_humanFlying),    FIELD(_boxJumping), FIELD(_boxFlying),
};

void SummonIntroActivity::Prepare(std::function<void()> onFinished, bool isFreeWeaponSummon) {
    _onFinished = std::move(onFinished);
    InstantiateView(_view);
    _view->Prepare(*this, isFreeWeaponSummon);
}

// It cuts the film short; the summon must still follow.
bool SummonIntroActivity::HandleBackAction() {
    GoAway();
    return true;
}

void SummonIntroActivity::GoAway() {
    // Taken out of the field before closing, so the callback outlives the screen and a second call
    // finds nothing left to run.
    const auto onFinished = std::exchange(_onFinished, {});
    Close();
    Fire(onFinished);
}

void SummonIntroViewController::Prepare(SummonIntroActivity& activity, bool isFreeWeaponSummon) {
    _activity = activity;
    for (const auto& part : {_humanJumping, _humanFlying}) part->SetActive(!isFreeWeaponSummon);
    for (const auto& part : {_boxJumping, _boxFlying}) part->SetActive(isFreeWeaponSummon);
}

void SummonIntroViewController::OnEnabled() {
    ZorAudio::PlaySound(_helicopterSound);
    BehaviourExtension::StartTask(*this, "SummonIntro", StartAnimationTask());
}

Routine SummonIntroViewController::StartAnimationTask() {
    _animation->Init(true, {}, 0);
    _animation->Owner().SetActive(true);
    co_yield WaitForUnscaledSeconds(_jumpDelay);
    ZorAudio::PlaySound(_jumpSound);
    co_yield WaitForUnscaledSeconds(_parachuteDelay);
    ZorAudio::PlaySound(_parachuteSound);
    // The three waits add up to the length of the animation: with 6 seconds, a jump at 2 and a
    // parachute 1 later, 3 remain.
    co_yield WaitForUnscaledSeconds(_animation->Duration() - _jumpDelay - _parachuteDelay);
    while (_activity->Status != ActivityStatus::Active) co_yield NextFrame();  // under a dialog
    _activity->GoAway();
}

}  // namespace morvik

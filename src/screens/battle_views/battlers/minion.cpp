/*
 * Shows a minion: its art, its health and the turns left on a delayed effect. Init fills the view
 * and gathers the sprites that SetMainColor later tints together. Hits and death run as tasks
 * under one shared tag, so that death can end a hit still playing. The health slider and its text
 * are optional, and the code tests for them before use.
 */
#include "screens/battle_views/battlers/minion.h"

#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/layout/slider.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(Minion) = {FIELD(_artParent),       FIELD(_animationAnchor),   FIELD(_turnCounterParent),
                            FIELD(_turnCounterText), OPTIONAL_FIELD(_hpSlider), FIELD(_hpSliderImage),
                            OPTIONAL_FIELD(_hpText)};

void Minion::Init(const MinionInstance* instance, const std::shared_ptr<engine::Template>& art, bool isEnemy,
                  int32_t currentHealth, int32_t maxHealth) {
    if (art) {
        _artParent->DestroyChildren();  // the stand-in for a minion without art
        art->Instantiate(_artParent.Get());
    }
    // Gathered after the art is in place, so that its sprites are tinted too.
    for (engine::Graphic* sprite : _artParent->GetAllInDescendants<engine::Graphic>()) _sprites.emplace_back(sprite);
    // The sign makes enemies leap the opposite way in SetAttackPhase.
    _attackDistance = isEnemy ? -AttackJumpHeight : AttackJumpHeight;
    Transform().SetLocalScale(isEnemy && _hpSlider ? 0.85f : 1);
    _minionInstanceId = instance ? instance->InstanceId : -1;

    const bool isFiend = instance && instance->Type() == MinionType::Fiends;
    _hpSliderImage->SetColor(engine::Palette::Get(isFiend ? "purple" : isEnemy ? "red" : "green"));
    if (_hpText) _hpText->SetColor(isEnemy ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
    if (engine::AnimationPlayer* idle = _animationAnchor->Get<engine::AnimationPlayer>(); idle && _hpText)
        idle->SetEnabled(false);

    const bool counts = instance && !instance->GetDelayedEffects().empty();
    _turnCounterParent->SetActive(counts);
    // Only the first delayed effect is counted. Without one the counter is hidden.
    if (counts) UpdateTurns(instance->GetDelayedEffects().front()->TurnsRemaining);
    _visibleHealth = currentHealth;
    _maxHealth = maxHealth;
    ShowHealth();
}

void Minion::UpdateTurns(int32_t currentTurns) { _turnCounterText->SetText(std::to_string(currentTurns)); }

void Minion::UpdateCurrentHp(int32_t currentHp) {
    // Stores the new health and compares it with the old. A drop from 80 to 50 plays the hit,
    // while a rise or an equal value only refreshes the bar. The hit phase climbs to 1 at the
    // middle of the tween and falls back to 0.
    if (currentHp < std::exchange(_visibleHealth, currentHp)) {
        TaskManager::Run("MinionHit", this,
                         Task::GenericTween(0.3f, [this](float phase) { SetHitPhase(1 - std::abs(2 * phase - 1)); }),
                         {_minionAnimationTaskTag});
    }
    ShowHealth();
}

void Minion::ShowHealth() {
    if (_hpText) _hpText->SetFormatKey("common.value_and_max", _visibleHealth, _maxHealth);
    if (!_hpSlider) return;
    _hpSlider->SetLimits(0, static_cast<float>(_maxHealth));
    _hpSlider->SetValue(static_cast<float>(_visibleHealth));
}

void Minion::SetAttackPhase(float phase) {
    engine::Transform& place = _animationAnchor->Transform();
    place.SetAnchoredPosition({place.AnchoredPosition().x, phase * _attackDistance});
    // The scale stops at the ends of the jump, but the position does not: a phase of 1.2 moves the
    // minion past its full distance without making it larger.
    place.SetLocalScale(Lerp(1.0f, AttackJumpScale, std::clamp(phase, 0.0f, 1.0f)));
}

void Minion::SetMainColor(Color color) {
    _mainColor = color;
    for (const auto& sprite : _sprites) {
        if (sprite) sprite->SetColor(color);
    }
}

void Minion::Destroy() {
    // Has to come before the new task, which carries the same tag and would otherwise be killed as
    // well.
    TaskManager::KillAllWithTag(_minionAnimationTaskTag);
    TaskManager::Run("MinionDeath", this, AnimateDeath(), {_minionAnimationTaskTag})
        ->AddFinalizer([view = engine::Handle<Minion>(this)] {
            // The handle is tested because the view may already be gone when the finalizer runs.
            if (view) view->Owner().Destroy();
        });
}

Routine Minion::AnimateDeath() {
    co_yield Task::GenericTween(0.3f, [this](float phase) { SetHitPhase(phase); });
    // Once the hit phase is full, the sprites turn red and their alpha falls from 1 to 0.
    co_yield Task::GenericTween(0.2f, [this](float phase) { SetMainColor({1, 0, 0, 1 - phase}); });
}

}  // namespace morvik

/*
 * Declares the view of a summoned creature, whose bars, texts and sprites are handles while its
 * state is pushed in through Init and the Update calls. Whether it counts as alive follows the
 * health on display, not the instance. As a colour target it takes a plain tint and ignores the
 * calls by which an effect would set or release one.
 */
#pragma once

#include <memory>
#include <vector>

#include "client/runtime/task.h"
#include "ui/presentation/effects/effect_targets.h"

namespace morvik {

class MinionInstance;
class StyledText;
namespace engine {
class Graphic;
class Image;
class Slider;
class Template;
}  // namespace engine

// A summoned creature beside its master, or in his tooltip.
class Minion : public engine::Component, public ITargetColorController {
public:
    static constexpr float AttackJumpHeight = 50;
    static constexpr float AttackJumpScale = 1.5f;

    // The instance and the art may be none.
    void Init(const MinionInstance* instance, const std::shared_ptr<engine::Template>& art, bool isEnemy,
              int32_t currentHealth, int32_t maxHealth);
    void UpdateTurns(int32_t currentTurns);
    void UpdateCurrentHp(int32_t currentHp);
    void SetAttackPhase(float phase);
    void Destroy();  // after its last flash

    // Goes by what the bar shows, so it turns false when the displayed health reaches 0.
    bool Alive() const { return _visibleHealth > 0; }
    int32_t VisibleHealth() const { return _visibleHealth; }
    int32_t MinionInstanceId() const { return _minionInstanceId; }

    engine::Object* GetDescendant(const std::string&) override { return nullptr; }
    engine::Object& Anchor() const override { return Owner(); }
    Color MainColor() const override { return _mainColor; }
    void SetMainColor(Color color) override;
    // Both overloads for an AnimationRoot are empty, so an effect aimed at the minion cannot
    // change its tint.
    void SetMainColor(AnimationRoot&, Color) override {}
    void ReleaseColor(AnimationRoot&) override {}
    bool IsOnBattlefield() const override { return false; }

private:
    void ShowHealth();
    // Phase 0 is plain white, 0.5 gives {1, 0.5, 0.5, 1} and 1 is full red.
    void SetHitPhase(float phase) { SetMainColor({1, 1 - phase, 1 - phase, 1}); }
    Routine AnimateDeath();

    engine::Handle<engine::Object> _artParent, _animationAnchor, _turnCounterParent;
    engine::Handle<engine::Slider> _hpSlider;
    engine::Handle<engine::Image> _hpSliderImage;
    engine::Handle<StyledText> _hpText, _turnCounterText;

    float _attackDistance = AttackJumpHeight;
    Color _mainColor = Color::White;
    int32_t _visibleHealth = 0;
    int32_t _maxHealth = 0;
    int32_t _minionInstanceId = -1;
    std::vector<engine::Handle<engine::Graphic>> _sprites;
    TaskTag _minionAnimationTaskTag{"minion_animation"};

    COMPONENT(Minion, engine::Component)
};

}  // namespace morvik

// How effects get on the battle's screen, and off it.
#include <numbers>
#include "engine/layout/layout.h"
#include "rules/battle/characters/enemy_instance.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/presentation/effects/effect_pool.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

// ---- one effect ----

std::shared_ptr<Task> BattleViewController::Play(EffectRequest request) {
    // The tag is copied out of its pointer, and the name for debugId read, before the request is
    // moved into the task on the last line. After that move neither may be read from it here.
    std::vector<TaskTag> tags;
    if (request.Tag) tags.push_back(*request.Tag);
    const std::string debugId = "PlayAnimation" + (request.Effect ? request.Effect->Root().Name() : "");
    return TaskManager::Run(debugId, this, PlayAnimationTask(std::move(request)), std::move(tags));
}

// Carries one effect through its whole life: wait, take or create, place, show, wait out its
// duration, put away. The request comes by value because it must outlast the call that made it.
// Without an effect the task ends at once, so callers may pass on an effect that is not set.
Routine BattleViewController::PlayAnimationTask(EffectRequest request) {
    if (!request.Effect) co_return;
    if (request.Delay > 0) {
        // Noted before the wait, because afterwards an anchor that has been destroyed looks the
        // same as one that was not given, and the latter must still play.
        const bool anchored = static_cast<bool>(request.Anchor);
        co_yield WaitForUnscaledSeconds(request.Delay);
        if (anchored && !request.Anchor) co_return;  // its wave is over
    }
    engine::Object& layer = request.Layer ? *request.Layer : *_animationLayer;
    const Handle<AnimationRoot> effect = request.Pooled ? TakeFromPool<AnimationRoot>(request.Effect, layer)
                                                        : request.Effect->Instantiate<AnimationRoot>(&layer);
    engine::Transform& place = effect->Transform();
    if (request.Anchor) place.SetPosition(request.Anchor->Transform().Position() + request.Offset);
    place.SetLocalRotation(request.Angle);
    // Puts it above what the layer already holds. PlayAnimationAroundHero counts on this order.
    effect->Owner().SetAsLastSibling();
    effect->Init(true, request.Properties, 0);
    effect->Owner().SetActive(true);
    // Listed from here until its time is up, so that CleanupActiveAnimations can remove it in
    // mid-play.
    _activeAnimations.push_back(effect);

    co_yield WaitForUnscaledSeconds(effect->Duration());

    // A clean-up during the wait has already destroyed the effect and emptied the list, so there
    // is nothing left to put away.
    if (!effect) co_return;
    std::erase(_activeAnimations, effect);
    request.Pooled ? ReturnToPoolWithoutReparenting(*effect, request.Effect) : effect->Owner().Destroy();
}

std::shared_ptr<Task> BattleViewController::PlayAnimationInstance(const EffectRef& effect, Properties properties,
                                                                  engine::Object& parent, engine::Object* anchor,
                                                                  float angle, float delay, const TaskTag* taskTag,
                                                                  std::optional<Vector3> offset) {
    // The values are matched to EffectRequest by position, so a change in the order of its fields
    // has to be followed here and in PlayAnimationFromPool. The `false` is Pooled: the effect is
    // instantiated for this one use and destroyed at its end.
    return Play(
        {effect, std::move(properties), anchor, delay, false, parent, angle, taskTag, offset.value_or(Vector3())});
}

std::shared_ptr<Task> BattleViewController::PlayAnimationFromPool(const EffectRef& effect, Properties properties,
                                                                  engine::Object& parent, engine::Object* anchor,
                                                                  float angle, float delay, const TaskTag* taskTag,
                                                                  std::optional<Vector3> offset) {
    return Play(
        {effect, std::move(properties), anchor, delay, true, parent, angle, taskTag, offset.value_or(Vector3())});
}

void BattleViewController::PlayAnimationInstanceByRequest(const EffectRef& effect, Properties properties,
                                                          engine::Object* anchor) {
    PlayAnimationInstance(effect, std::move(properties), *_animationLayer, anchor);
}

void BattleViewController::PlayAnimationFromPoolByRequest(const EffectRef& effect, Properties properties,
                                                          engine::Object* anchor) {
    PlayAnimationFromPool(effect, std::move(properties), *_animationLayer, anchor);
}

PlayEffect BattleViewController::EffectPlayer() {
    // Whoever gets this function may keep it longer than the view lives. It holds a handle instead
    // of `this`, so a call after the view is gone does nothing.
    return [view = Handle<BattleViewController>(this)](const EffectRef& effect, const AnimationProperties& properties,
                                                       engine::Object& anchor) {
        if (view) view->Play({effect, properties, anchor});
    };
}

void BattleViewController::PlayAnimationAroundHero(Hero& hero, const EffectRef& back, const EffectRef& front,
                                                   const std::string& tint, bool heroIsTarget) {
    AnimationProperties properties{.TintGradient = tint};
    // This effect gets its own copy of the properties, made before the hero is entered below, so
    // it carries the tint but neither source nor target. It is layered among the hero's siblings
    // rather than on the common animation layer.
    Play({.Effect = back,
          .Properties = properties,
          .Anchor = hero.Anchor(),
          .Pooled = true,
          .Layer = hero.Owner().Parent()});
    // Has to follow the back effect, which takes the last place among the same siblings. The hero
    // then rises over it, while the front effect goes to the default layer.
    hero.ComeToFront();
    (heroIsTarget ? properties.Target : properties.Source) = hero;
    Play({.Effect = front, .Properties = properties, .Anchor = hero.Anchor(), .Pooled = true});
}

void BattleViewController::AnimateBasicEffect(const SpecialActionInfo& action) {
    const bool hurts = action.SpecialEffect == SpecialEffectType::Damage;
    // Damage and heals have a basic effect, and other kinds of action end here. Action.Target is
    // read without a check after this, so those two must have one.
    if (!hurts && action.SpecialEffect != SpecialEffectType::Heal) return;
    Character& view = GetCharacter(*action.Target);
    Play({.Effect = hurts ? Animations().BasicAttackCheap : Animations().BasicFriendlyEffect,
          .Properties = {.Target = view, .TintGradient = "ElementGreen"},
          .Anchor = view.Anchor(),
          .Pooled = true});
}

// ---- taking them away ----

void BattleViewController::ReturnToPoolWithoutReparenting(engine::Component& instance, const TemplateRef& from) {
    const Handle<engine::Component> handle = instance;
    // An object that goes in and out of the pool many times is still listed once.
    if (std::ranges::find(_pooledObjects, handle) == _pooledObjects.end()) _pooledObjects.push_back(handle);
    PutBackInPool(instance, from, true);
}

// Also when the wait is cut short: nothing is left standing after a clean-up.
void BattleViewController::ReturnToPoolDelayed(float delay, engine::Component& instance, const TemplateRef& from) {
    // The work sits in the finalizer, so it is done when the delay ends and also when
    // CleanupActiveAnimations kills the tag. Both handles are checked because the view or the
    // particles may be gone by then.
    TaskManager::Run("AnimateResource/KillParticle", this, WaitForUnscaledSeconds(delay), {_battleParticlesTag})
        ->AddFinalizer([view = Handle<BattleViewController>(this), pooled = Handle<engine::Component>(instance), from] {
            if (view && pooled) view->ReturnToPoolWithoutReparenting(*pooled, from);
        });
}

void BattleViewController::CleanupActiveAnimations() {
    // The list is emptied before the first effect is destroyed, so nothing that happens during the
    // destruction can change the list being walked. Effects from the pool are destroyed here too,
    // not returned.
    for (const Handle<AnimationRoot>& effect : std::exchange(_activeAnimations, {})) {
        if (effect) effect->Owner().Destroy();
    }
    // Killing these tasks runs the finalizers of ReturnToPoolDelayed, which may add to
    // _pooledObjects. The dead handles are therefore dropped after it, not before.
    TaskManager::KillAllWithTag(_battleParticlesTag);
    std::erase_if(_pooledObjects, [](const Handle<engine::Component>& pooled) { return !pooled; });
}

std::vector<ShakeTarget> BattleViewController::GetShakeTargets(ShakeLayer layer) const {
    std::vector<ShakeTarget> targets = _layerShakeTargets;
    std::erase_if(targets, [layer](const ShakeTarget& target) { return target.Layer != layer; });
    return targets;
}

// ---- a skill's effects ----

namespace {

// Most skills have no sound of their own for their hits.
void PlaySoundIfKnown(const std::string& group, float delay) {
    if (!group.empty() && ZorAudio::ContainsGroup(group)) ZorAudio::PlaySound(group, delay);
}

}  // namespace

// Plays a skill's effect on the targets of one side, once for each hit that side.Delays holds for
// a target. A target with no delays gets neither animation nor sound. Request.Single must be set,
// as its flash time is read even if all targets are then skipped, whereas Data may be missing and
// is replaced by plain defaults.
void BattleViewController::PlaySingleAnimation(const SingleAnimationRequest& request, const SkillSide& side) {
    static const BattleAnimationData Plain;
    const BattleAnimationData& data = request.Data ? *request.Data : Plain;
    const EffectRef& friendlyEffect = Animations().BasicFriendlyEffect;
    const bool friendly = request.Single == friendlyEffect;
    // With 1 direct target among 3 this is true, and the other two do not get the main animation.
    // With no direct targets listed it is false, and all of them count as direct.
    const bool hasIndirectTargets = !side.DirectTargets.empty() && side.Targets.size() > side.DirectTargets.size();
    // Late enough for the slowest hit to have flashed: with a longest delay of 0.4, a last flash
    // at 0.3 and a SingleDelay of 0.2, the friendly effect starts at 0.9.
    const float friendlyDelay =
        side.Delays.Longest() + AnimationRoot::Of(*request.Single).LastTargetFlashTime() + data.SingleDelay;
    const float lead = data.SkipFirstSingleDelay ? 0 : data.SingleDelay;
    const Character* caster = request.Caster.As<Character>();
    // Hits sound when the caster stands on the other side from the targets, or when the request is
    // reversed. A skill on the caster's own side, or one without a character as caster, gets no
    // HitSound.
    const bool soundsHits = caster && (caster->IsEnemy() != side.AreEnemies || request.ReverseTargets);

    const auto isSkipped = [&](const Character& target) {
        const bool isMain = target.Index() == side.MainTargetIndex;
        // A ghost is marked as dead but still takes part, whether the rules or the view call him
        // one.
        const bool isGone = target.MarkedAsDead && !target.Instance().IsGhost() && !target.MarkedAsGhost;
        // With OnMainTargetOnly a friendly effect is skipped on the main target as well, so in
        // that case nobody gets one.
        return (isGone && !data.PlayAnimationForDeadTargets) || (request.OnMainTargetOnly && (!isMain || friendly)) ||
               (isMain && data.SkipSingleAnimationOnMainTarget);
    };
    // For a bouncing skill on A, B and C the effect runs from the caster to A, from A to B and
    // from B to C. The previous entry of the list counts even if it was skipped itself. A friendly
    // effect that does not bounce starts from its own target.
    const auto sourceOf = [&](size_t i) -> EffectTarget {
        if (request.IgnoreSource) return nullptr;
        if (data.IsBouncing && i > 0) return side.Targets[i - 1];
        return friendly ? EffectTarget(side.Targets[i]) : request.Caster;
    };

    for (size_t i = 0; i < side.Targets.size(); i++) {
        Character* target = side.Targets[i].Get();
        if (!target || isSkipped(*target)) continue;
        const AnimationProperties properties{.Source = sourceOf(i),
                                             .Target = target,
                                             .TintGradient = request.Tint,
                                             .ReverseTargets = request.ReverseTargets,
                                             .AnchorToTarget = data.AnimationAnchoredToTarget};
        AnimationProperties mainProperties = properties;
        mainProperties.IsSpecialAnimation = true;
        // The anchor decides where the effect is placed, and also whether it is dropped when its
        // delay is over: one tied to a target goes with him, one tied to the view does not.
        engine::Object& anchor = data.AnimationAnchoredToTarget ? target->Anchor() : Owner();
        const bool isDirect =
            !hasIndirectTargets || std::ranges::find(side.DirectTargets, side.Targets[i]) != side.DirectTargets.end();
        const bool playsForDead = target->MarkedAsDead && data.PlayAnimationForDeadTargets && data.CustomAnimation;

        for (const float delay : side.Delays.Of(target->Index())) {
            if (request.Secondary) {
                Play({.Effect = request.Secondary,
                      .Properties = properties,
                      .Anchor = anchor,
                      .Delay = request.SecondaryDelay,
                      .Layer = request.Layer});
            } else if (hasIndirectTargets) {
                Play({.Effect = friendlyEffect,
                      .Properties = properties,
                      .Anchor = anchor,
                      .Delay = friendlyDelay,
                      .Pooled = true,
                      .Layer = request.Layer});
            }
            if (isDirect) {
                // With a lead of 0.2, hits at 0.1 and 0.3 are shown at 0.3 and 0.5. The sounds
                // below use the same sum, so both must change together.
                Play({.Effect = playsForDead ? data.CustomAnimation : request.Single,
                      .Properties = mainProperties,
                      .Anchor = anchor,
                      .Delay = lead + delay,
                      .Layer = request.Layer});
            }
            if (soundsHits) PlaySoundIfKnown(request.HitSound, lead + delay);
            if ((isDirect && playsForDead) || data.HasCustomHitSound) PlaySoundIfKnown(data.CustomSound, lead + delay);
        }
    }
    // Stands outside the loop, so it plays once however many targets there are, and also when all
    // of them were skipped.
    if (request.Background) {
        Play({.Effect = request.Background,
              .Properties = {.Source = request.Caster, .TintGradient = request.Tint},
              .Anchor = Owner(),
              .Delay = data.SingleDelay,
              .Layer = _backgroundAnimationLayer});
    }
}

// Plays the one animation that covers a whole skill, as opposed to those for single targets. It
// first settles the anchor, then the angle, because the angle is measured from the anchor.
// Cast.Data must be set.
void BattleViewController::PlayMultiPartAnimation(const SkillCast& cast, const std::string& tint, bool hostile) {
    const BattleAnimationData& data = *cast.Data;
    if (!data.MultiAnimation) return;
    // A cast without a battler behind it has no opponents or allies to ask for, so the enemies are
    // taken.
    const SkillSide& side = !cast.Battler() ? cast.Enemies : hostile ? cast.Opponents() : cast.Allies();
    const auto teamOf = [this](bool enemies) -> engine::Object& {
        return enemies ? *_enemiesPanel : _heroesLayoutGroup->Owner();
    };

    EffectRequest request{.Effect = data.MultiAnimation,
                          .Properties = {.TintGradient = tint},
                          .Anchor = Owner(),
                          .Delay = data.MultiDelay};
    if (data.MultiPartCasterAsSource) request.Properties.Source = cast.Caster;
    switch (data.MultiPartAnchor) {
        case MultiPartAnchor::Default: break;
        case MultiPartAnchor::Caster:
            if (cast.Caster) request.Anchor = cast.Caster->Anchor();
            break;
        case MultiPartAnchor::CastersTeam: request.Anchor = teamOf(cast.ByEnemy()); break;
        // The enemies as the caster sees them: a hero's cast goes to the enemies' panel, an
        // enemy's cast to the heroes' group.
        case MultiPartAnchor::EnemyTeam: request.Anchor = teamOf(!cast.ByEnemy()); break;
        case MultiPartAnchor::Target:
        case MultiPartAnchor::FirstAnimationTarget: {
            const bool onMain = data.MultiPartAnchor == MultiPartAnchor::Target;
            Character* target = side.WithIndex(onMain ? side.MainTargetIndex : side.Delays.FirstIndex());
            // Without its target the animation is not played at all, unlike the missing caster
            // above, where the view stays the anchor.
            if (!target) return;
            request.Properties.Target = target;
            request.Anchor = target->Anchor();
            if (onMain && side.AreEnemies) request.Layer = _animationLayerBehind;
        }
    }

    if (data.MultiPartTarget != MultiPartTarget::Target) {
        request.Angle = cast.ByEnemy() && !data.MultiPartOrientationFixed ? 180 : 0;
    } else if (!request.Properties.Target) {
        // A hostile cast by a hero and a friendly one by an enemy both aim at the enemies; the
        // other two pairs aim at the heroes. If there are no enemy targets, the heroes are taken
        // in any case.
        const bool atEnemies = !cast.Enemies.Targets.empty() && cast.ByEnemy() != hostile;
        const SkillSide& aim = atEnemies ? cast.Enemies : cast.Heroes;
        const Vector3 way =
            (aim.Targets.empty() ? Transform().Position() : aim.Middle()) - request.Anchor->Transform().Position();
        // X comes first, so the angle is counted from straight up: a way of (0, 1) gives 0, (1, 0)
        // gives -90 and (-1, 0) gives 90. The effect must be drawn pointing up for this to fit.
        request.Angle = -std::atan2(way.x, way.y) * 180 / std::numbers::pi_v<float>;
    }
    Play(std::move(request));
}

}  // namespace morvik

// A hit on a battler, and what an enemy leaves when it was his last.
#include "engine/drawing/image.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/map/level_properties.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/presentation/effects/effect_pool.h"
#include "ui/presentation/effects/flying_particles.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

namespace {

// Returns a reference into `sounds`, which must live as long as the result is used. Evasion is
// asked first and outranks the rest. For an enemy the armor decides and `melee` has no say; for a
// hero it is the other way round.
const std::string& HitSoundOf(const BattleSounds& sounds, const Character& target, const AttackInfo& attack,
                              bool melee) {
    if (IsEvaded(attack)) return sounds.DodgeSound;
    if (target.IsEnemy())
        return attack.ArmorPoints < 1 ? sounds.AttackSoundHeroBossHit : sounds.AttackSoundHeroBossArmor;
    return melee ? sounds.MeleeAttackEnemy : sounds.AttackSoundEnemy;
}

}  // namespace

// Plays the sound, lets the target show the hit, and starts an enemy's death if this hit was his
// last. Heroes leave before that part.
void BattleViewController::HitCharacter(Character& target, const AttackInfo& attack, HitDetails details) {
    if (details.PlaySound) ZorAudio::PlaySound(HitSoundOf(Sounds(), target, attack, details.Melee));
    details.ShowAttackStrength = _showElementsStrengths;
    target.Hit(attack, details);

    Enemy* enemy = target.Get<Enemy>();
    // A skill may have several actions that change health, and only the last may kill. If that one
    // has index 5, an attack with index 3 that leaves 0 health is not fatal yet, but index 5 with
    // 0 health is.
    const bool isFatal = attack.Index >= target.LastHealthSpecialActionIndex && attack.TargetHealthAfterAttack < 1;
    // An enemy already marked as dead must not die again, or his loot would drop twice.
    if (!enemy || !isFatal || enemy->MarkedAsDead) return;
    enemy->SetMana(attack.TargetManaAfterAttack);
    // He is to get up again if he is a ghost, if the attack's side effects revive him, or if the
    // rules already have him alive.
    AnimateEnemyDeath(*enemy,
                      enemy->Instance().IsGhost() || enemy->ShouldRevive(attack.SideEffects) || enemy->IsAlive());
}

void BattleViewController::PlayAttackAnimationIfNeeded(const SpecialActionInfo& action, Character& target) {
    // A stolen heal runs from its source to the target, so without a source it is not shown.
    if (action.AttackNotification == AttackNotificationType::HealSteal && action.Source) {
        Play({Animations().HealSteal, {.Source = GetCharacter(*action.Source), .Target = target}, target.Anchor()});
    } else if (action.AttackNotification == AttackNotificationType::Blaze) {
        ZorAudio::PlaySound(Sounds().BlazeSound);
        Play({Animations().Blaze, {.Source = target, .Target = target}, target.Anchor()});
    }
}

void BattleViewController::PlayCustomAttackAnimationIfNeeded(const SpecialActionInfo& action, Character& target,
                                                             bool playAttackSound,
                                                             const std::vector<int32_t>* targetsOverride) {
    const bool isCustom = action.AttackNotification == AttackNotificationType::SupportAttack ||
                          action.AttackNotification == AttackNotificationType::CustomAttack ||
                          !action.CustomAnimationId.empty();
    // Reflected damage gets no animation of its own here, even if the action names one.
    if (!isCustom || action.DamageSource == DamageSourceType::Reflect) return;

    // Without a source the target stands in as caster. He is then on the same side as himself,
    // which PlaySingleAnimation takes as a reason not to play the hit sound.
    Character& caster = action.Source ? GetCharacter(*action.Source) : target;
    SingleAnimationRequest request{.Single = Animations().BasicSpecialAttack,
                                   .Tint = GradientOf(caster),
                                   .Caster = caster,
                                   .HitSound = playAttackSound ? Sounds().AttackSoundEnemy : ""};
    SkillSide side{.AreEnemies = target.IsEnemy(), .Targets = {target}, .MainTargetIndex = target.Index()};
    const auto data =
        action.CustomAnimationId.empty() ? nullptr : BattleOnlyClientConfig().Specials.Get(action.CustomAnimationId);
    // Targets are overridden only together with a custom animation; the basic attack stays on the
    // one target. A sound group that is not known leaves the earlier HitSound in place.
    if (data && data->CustomAnimation) {
        request.Single = data->CustomAnimation;
        if (ZorAudio::ContainsGroup(data->CustomSound)) request.HitSound = data->CustomSound;
        if (targetsOverride) {
            side.Targets.clear();
            // The side is walked rather than the override, so the targets come in the side's own
            // order and an index listed twice still gives one target.
            for (Character* view : CharactersOfSide(side.AreEnemies)) {
                if (std::ranges::count(*targetsOverride, view->Index())) side.Targets.emplace_back(view);
            }
        }
    }
    // Has to come once the targets are final and before PlaySingleAnimation, which reads
    // side.Delays.
    side.Time(data.get(), false);
    PlaySingleAnimation(request, side);
}

Routine BattleViewController::PlayCustomAttackAndHit(SpecialAction action) {
    // Held as a handle because the target may be gone after the warm-up; the hit is then left out.
    // An action without a custom animation does not wait at all.
    const Handle<Character> target = GetCharacter(*action->Target);
    PlayCustomAttackAnimationIfNeeded(*action, *target, true);
    if (!action->CustomAnimationId.empty()) {
        const auto data = BattleOnlyClientConfig().Specials.Get(action->CustomAnimationId);
        if (data) co_yield WaitForUnscaledSeconds(data->CustomAnimationWarmupDuration);
    }
    if (target) HitCharacter(*target, *action, {.StatusEffectId = action->StatusEffectConfigId});
}

// ---- death and loot ----

void BattleViewController::AnimateEnemyDeath(Enemy& enemy, bool markedForRevive) {
    // The dead enemy must not stay targeted. The -1 is what CastEnemySpecial reads as no target.
    if (enemy.Index() == _currentEnemyTargetIndex) {
        _currentEnemyTargetIndex = -1;
        HideEnemyTargetIndicators();
    }
    const EnemyInstance& instance = *enemy.EnemyInstance;
    enemy.Kill(_enemyDeathTag, EffectPlayer(), *this, markedForRevive);

    // The first horde or limited-turns property found ends the method, so on such levels no loot
    // is dropped from here. Other properties are passed over.
    for (const auto& [type, property] : _activity->LevelProperties()) {
        if (!property) continue;
        if (type == LevelPropertyType::Horde) return UpdateHordeEnemiesKilledCounter();
        if (type != LevelPropertyType::LimitedTurns) continue;
        // Extra turns are of no use once the battle is over, but the return below still applies.
        if (!_activity->IsBattleFinished()) {
            const auto& limit = dynamic_cast<const LimitedTurnsPropertyConfiguration&>(*property);
            _battleCounters->OnEnemyDeath(limit.AdditionalTurnsOnEnemyDefeated, _activity->TotalEnemiesAliveCount());
        }
        return;
    }
    // Who gets up again pays when he falls for good. By the rules he may have got up already.
    if (!_activity->HasLoot() || markedForRevive || instance.IsGhost()) return;

    const int32_t amount = LootOf(instance), badges = BadgesOf(instance);
    if (amount > 0) DropLoot(enemy, amount, false);
    if (badges > 0) DropLoot(enemy, badges, true);
}

// The reward is counted at once, while the counters on the screen follow at the end of
// ShowLootTask.
void BattleViewController::DropLoot(Enemy& enemy, int32_t amount, bool badges) {
    (badges ? _assassinBadgesRewarded : _resourcesRewarded) += amount;
    // The places are worked out now and passed on as plain values, because the enemy may be gone
    // when the bag appears.
    const engine::Transform& place = enemy.Transform();
    const Rect box = place.Rect();
    TaskManager::Run("ShowLoot", this,
                     ShowLootTask(badges, amount, place.ToWorld(box.Center()),
                                  place.ToWorld({box.Center().x, box.YMin()}), enemy.LastDeathFlashTime()),
                     {_battleActionTag});
    ZorAudio::PlaySound(Sounds().LootDrop, 0.5f);
}

// A bag drops to the enemy's feet and bursts into one particle for each thing in it.
Routine BattleViewController::ShowLootTask(bool badges, int32_t amount, Vector3 center, Vector3 feet, float delay) {
    // Lets the enemy's last death flash pass before the bag is seen.
    co_yield WaitForUnscaledSeconds(delay);
    const Handle<engine::Image> bag = TakeFromPool<engine::Image>(Templates().EnemyLoot, *_enemiesPanel);
    bag->SetSprite(badges ? _assassinBadgeSprite : _resourcesSprite);
    co_yield Task::GenericTween(0.2f, [bag, center, feet](float phase) {
        if (!bag) return;
        // Quick at first and gentle at the end: at a phase of 0.5 the bag is already three
        // quarters of the way down, and at three quarters of its full size.
        const float eased = 1 - (1 - phase) * (1 - phase);
        bag->Transform().SetPosition(Lerp(center, feet, eased));
        bag->Transform().SetLocalScale(eased);
    });
    co_yield WaitForUnscaledSeconds(0.1f);
    if (!bag) co_return;

    constexpr float EmitDuration = 0.2f, FlightDuration = 0.5f;
    const TemplateRef& from = badges ? _assassinBadgeParticlesTemplate : _resourcesParticlesTemplate;
    // A plain reference will do, since the routine does not wait again from here on. If a wait is
    // added, this needs a handle like the bag's.
    FlyingParticlesUi& particles = TakeFromPool<FlyingParticlesUi>(from, *_particlesLayer);
    particles.Transform().SetPosition(bag->Transform().Position());
    particles.ParticleSprite = bag->Sprite();
    particles.ParticleLifeTime = FlightDuration;
    particles.SetTarget(badges ? *_assassinBadgesIcon : *_resourcesIcon);
    particles.Emit(EmitDuration, amount, 1);
    // The last particle leaves after 0.2 seconds and flies for 0.5, so the object is in use for
    // 0.7.
    ReturnToPoolDelayed(EmitDuration + FlightDuration, particles, from);
    // Comes after the particles have taken over the bag's position and sprite, because from here
    // on the pool may hand it to somebody else.
    PutBackInPool(*bag, Templates().EnemyLoot, false);
    UpdateBattleRewardCounters();
}

// Gathers what the level's properties change about an enemy's death, or returns null if none of
// them does. If more than one brings a death animation, the last one walked is kept.
std::shared_ptr<CustomEnemyDeathInfo> BattleViewController::GetCustomEnemyDeathInfo(Enemy& enemy) {
    const auto info = std::make_shared<CustomEnemyDeathInfo>();
    bool found = false;
    for (const auto& [type, look] : _levelPropertyDatas) {
        if (look->CustomDeathAnimations.Death) {
            info->DeathAnimationData = std::make_shared<EnemyDeathAnimations>(look->CustomDeathAnimations);
            found = true;
        }
        if (type != LevelPropertyType::StartingStatusEffect) continue;
        found = true;
        // The type must also be among the activity's level properties, with a value of this very
        // class: the lookup is not checked, and the cast throws on any other class.
        const auto& property = dynamic_cast<const StartingStatusEffectPropertyConfiguration&>(
            **_activity->LevelProperties().TryGetValue(type));
        if (!property.EnemyStatusEffectId.empty()) {
            const auto& effect =
                GLH::Resolve(property.EnemyStatusEffectId, _activity->Logic().BattleConfig().StatusEffects);
            // Other status effects leave the revive fields untouched, but the ghost's look and
            // callbacks below are set all the same.
            if (const auto* revive = dynamic_cast<const ReviveOnDeathStatusConfiguration*>(&*effect)) {
                info->TurnsToRevive = revive->TurnsDelay;
                info->ReviveStatusEffectId = revive->Id;
            }
        }
        info->GhostSprite = look->EnemyGhostSprite;
        const Handle<Enemy> view = enemy;
        // Both callbacks run later, so they hold copies of the sounds and effects instead of
        // references to `look`. They use the view without a check and must be called while it
        // exists.
        info->OnSpawnGhost = [view, player = EffectPlayer(), effect = look->EnemyGhostAnimation, sounds = Sounds()] {
            view->PlayAnimationWithSound(player, effect,
                                         view->IsBoss() ? sounds.EnemyBossDeathSound : sounds.EnemyNormalDeathSound);
        };
        info->OnClearGhost = [view, player = EffectPlayer(), effect = look->EnemyReviveAnimation,
                              sound = look->CustomReviveAudio] { view->PlayAnimationWithSound(player, effect, sound); };
    }
    return found ? info : nullptr;
}

}  // namespace morvik

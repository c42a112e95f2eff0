// A cast, by whomever: its records are shown when its effects reach their targets.
#include "core/support/string_utils.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/art/living_figure.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

namespace {

// Builds the text id of the title. A special is normally named after the root special of the hero;
// family, event and mindless specials, and heroes without a root, use the id of the special
// itself.
std::string HeroTitleId(const CharacterSpecialInstance& special, const CharacterInstance& hero,
                        const SpecialActions& actions, bool isFamilySpecial, bool isEventSpecial) {
    const CharacterSpecialInstance* root = hero.GetCurrentSpecial(true);
    const bool namesItself = isFamilySpecial || isEventSpecial || special.IsMindlessSpecial || !root;
    const std::string id = namesItself ? special.Id() : root->Id();
    // Every family special with this prefix shares one title.
    if (isFamilySpecial && id.starts_with("mutant_family_special_")) return "mutant_family_special";
    if (!isEventSpecial) return id;
    // The first record that names an element decides, and later ones are not looked at. The
    // element's lower-case name follows the id after a dot, and a strong attack adds `.strong`. If
    // no record names one, the plain id is used.
    for (const SpecialAction& action : actions) {
        if (action->EventSpecialElementType == ElementType::None) continue;
        return id + "." + StringUtils::ToLowerInvariant(NameOf(action->EventSpecialElementType)) +
               (action->IsStrongElementAttack ? ".strong" : "");
    }
    return id;
}

void AddOnce(SkillSide::Views& views, Character& view) {
    // Keeps the order in which the views were first added.
    if (std::ranges::find(views, engine::Handle<Character>(view)) == views.end()) views.emplace_back(view);
}

const EffectRef& MuzzleFlashOf(const SkillCast& cast, const BattleAnimations& effects) {
    // Only a hero gets the hero flash. An item, or a cast without a caster, gets the enemy's.
    return cast.ByHero() ? effects.HeroMuzzleFlash : effects.EnemyMuzzleFlash;
}

// Seconds from the start of a cast to the hit on its first target. Nothing flies before the muzzle has flashed.
float LastFlashTimeOf(const BattleAnimationData& data, const EffectRef& muzzleFlash) {
    // These two parts must match the two waits in PlaySpecialAnimationTask. If one side changes
    // alone, the records are applied too early or too late for what is on the screen.
    const float warmup = (data.WarmupAnimation ? data.WarmupDuration : 0) +
                         (data.ShowMuzzleFlash ? AnimationRoot::Of(*muzzleFlash).Duration() : 0);
    if (data.MultiAnimation && data.UseMultiPartLastFlashTime) {
        return warmup + data.MultiDelay + AnimationRoot::Of(*data.MultiAnimation).LastTargetFlashTime();
    }
    if (!data.SingleAnimation) return warmup;
    // A warmup of 0.5, a muzzle flash of 0.3, a single delay of 0.1 and a last flash at 0.4 within
    // the effect give 1.3 seconds.
    return warmup + data.SingleDelay + AnimationRoot::Of(*data.SingleAnimation).LastTargetFlashTime();
}

// He stands behind the title, which lies in `container`. As a task; killing it takes him away at once.
Routine LeanIn(engine::Handle<engine::Object> container, std::string heroId, Color color) {
    const auto band = engine::Assets::Load<engine::Template>("templates/battle_views/cast_band");
    const engine::Handle<engine::Object> scene = band->Instantiate(container.Get());
    // Registered before the first wait, so the scene is removed both when the task ends by itself
    // and when it is killed. The scene may have gone earlier with its container, hence the test.
    Task::Current().AddFinalizer([scene] {
        if (scene) scene->Destroy();
    });
    scene->SetAsFirstSibling();
    scene->Find("Band")->Get<engine::Image>()->SetColor(color);
    engine::Image& figure = *scene->Find("Hero")->Get<engine::Image>();
    BundledHeroData::SetAsync(heroId, figure);
    LivingFigure::Of(figure).Play("cast", 0.15f);
    co_yield WaitForUnscaledSeconds(scene->Get<engine::AnimationPlayer>()->Current()->Duration);
}

}  // namespace

// The queue goes on while the cast plays.
Routine BattleViewController::CastHeroSpecial(const CharacterSpecialInstance* special,
                                              const CharacterInstance* casterHero, SpecialActions specialActions,
                                              bool isFamilySpecial, bool isEventSpecial) {
    ZorAudio::PlaySound(Sounds().HeroSpecialTrigger);
    const TaskTag& titleTag = isFamilySpecial ? _familyHeroSpecialTitleTag : _heroSpecialTitleTag;
    const TaskTag& otherTitleTag = isFamilySpecial ? _heroSpecialTitleTag : _familyHeroSpecialTitleTag;
    // A title of the other kind is given a short while longer before it is removed.
    if (TaskManager::IsTaskWithTagRunning(otherTitleTag)) {
        co_yield WaitForUnscaledSeconds(_specialTitleFastForwardDelay);
        TaskManager::KillAllWithTag(otherTitleTag);
    }
    // A title of the same kind is replaced without a wait. LeanIn runs under the same tag, so the
    // earlier figure goes with its title.
    TaskManager::KillAllWithTag(titleTag);
    (isFamilySpecial ? _familySpecialTitleContainer : _specialTitleContainer)->Transform().SetAnchoredPosition({});

    const auto [color, topColor] = !isEventSpecial ? std::pair(_heroSpecialColor, _heroSpecialGradientTopColor)
                                   : _activity->IsSeason2Level()
                                       ? std::pair(_season2EventSpecialColor, _season2EventSpecialGradientColor)
                                       : std::pair(_eventSpecialColor, _eventSpecialGradientColor);
    const std::string titleId = HeroTitleId(*special, *casterHero, specialActions, isFamilySpecial, isEventSpecial);
    // The title carries the action tags too, so anyone who waits for hero or battle actions also
    // waits for the title.
    TaskManager::Run("HeroSpecialTitle", this, ShowSpecialTitle(titleId, isFamilySpecial, color, topColor),
                     {titleTag, _heroActionTag, _battleActionTag});
    if (!isEventSpecial && !isFamilySpecial) {
        const Color ground = ClientConfig().ElementClientData(At(_heroes, casterHero->Index)->Element()).Color;
        // Only the title tag is given: nobody waits for the figure, but it goes when the title is
        // killed.
        TaskManager::Run("HeroLeansIn", this, LeanIn(_specialTitleContainer, casterHero->IdConfig(), ground),
                         {titleTag});
    }
    TaskManager::Run("CastHeroSpecial", this,
                     CastHeroSpecialTask(At(_heroes, casterHero->Index), special, specialActions, isEventSpecial),
                     {_heroActionTag, _battleActionTag});
    co_yield NextFrame{};
}

// The part of a hero's cast that comes before the shared one: darkness, preparation, attack jump
// and flash around him. Without animation data the records are still applied at the end.
Routine BattleViewController::CastHeroSpecialTask(Handle<Hero> caster, const CharacterSpecialInstance* special,
                                                  SpecialActions specialActions, bool isEventSpecial) {
    const std::shared_ptr<const BattleAnimationData> data = BattleOnlyClientConfig().Specials.Get(special->Id());
    // Lifted again by PlaySpecialAnimationTask, which runs only if there is data; the same test
    // here keeps the two in step.
    if (data && data->HasFadeDarknessEffect) FadeInDarkness();
    if (!isEventSpecial && Animations().HeroPrepareToCastSpecial) {
        const std::shared_ptr<Task> preparation =
            Play({.Effect = Animations().HeroPrepareToCastSpecial,
                  .Properties = {.Target = caster, .TintGradient = GradientOf(*caster)},
                  .Anchor = caster->Anchor(),
                  .Pooled = true});
        // The effects must not start while the hero is still preparing, but the wait gives up
        // after `WaitTimeout`.
        co_yield TaskManager::WaitForTaskToFinish(preparation, "CastHeroSpecial", WaitTimeout);
    }
    for (const auto& effect : special->SpecialEffects()) {
        if (effect.EffectType == SpecialEffectType::Damage) caster->TriggerAttackJump();
    }
    if (!isEventSpecial)
        PlayAnimationAroundHero(*caster, Animations().HeroFlashBack, Animations().HeroFlashFront, GradientOf(*caster),
                                false);
    co_yield ApplySpecialActionAndPlayAnimationTask(caster, data, specialActions, isEventSpecial);
}

// The common path of casts by heroes, items and the war support. It sorts the records, starts the
// animations as a task beside itself, sleeps until the last target has been reached, and only then
// applies the records. The two run side by side without signalling each other, so they agree only
// because both use the same delays and durations. The routine ends when the summons have finished
// or timed out.
Routine BattleViewController::ApplySpecialActionAndPlayAnimationTask(EffectTarget caster,
                                                                     std::shared_ptr<const BattleAnimationData> data,
                                                                     SpecialActions specialActions,
                                                                     bool isEventSpecial) {
    // Stands in when there is no data. It is static so that the reference stays valid across the
    // waits; otherwise `look` refers to the data held by the parameter.
    static const BattleAnimationData Plain;
    const BattleAnimationData& look = data ? *data : Plain;
    SkillCast cast;
    cast.Caster = caster;
    cast.Data = data;
    cast.IsEventSpecial = isEventSpecial;
    // Has to come first: the kills, the summons and the delays used below are all filled in by it.
    SortRecords(cast, specialActions);

    if (PlayDeadBattlersAnimation(cast)) co_yield WaitForUnscaledSeconds(look.DeadHeroAnimationDuration);
    // The task gets its own copy of the cast, because it thins out the target lists.
    if (data) TaskManager::Run("PlaySpecialAnimation", this, PlaySpecialAnimationTask(cast), {_battleParticlesTag});
    if (cast.ResetMana) {
        // Mana is reset when the warmup ends, not when the hits land. The record is captured by
        // value since the action may run after this scope is left.
        const auto reset = [this, record = cast.ResetMana] { ApplySpecialAction(record); };
        TaskManager::Run("ResetMana", this,
                         Task::ExecuteDelayedAction(look.WarmupAnimation ? look.WarmupDuration : 0, reset),
                         {_battleActionTag});
    }

    const float lastFlashTime = LastFlashTimeOf(look, MuzzleFlashOf(cast, Animations()));
    // Kills on either side count. The duration is also added to the summons, so that minions
    // appear after the effect of the kills.
    const bool playsOnKill = look.OnKillAnimation && !(cast.Heroes.Killed.empty() && cast.Enemies.Killed.empty());
    std::vector<std::pair<std::shared_ptr<Task>, float>> summons;
    for (const SpecialAction& summon : cast.Summons) {
        float delay = look.MinionSummonDelay + (playsOnKill ? look.OnKillAnimationDuration : 0);
        // These minions also wait for the last hit on the side of their target. A summon delay of
        // 0.2, a kill effect of 0.5, a longest delay of 0.3 and a last flash at 1.3 add up to 2.3
        // seconds.
        if (summon->MinionFromBuff || look.SummonMinionAtEnd) {
            delay += (summon->Target->IsEnemy() ? cast.Enemies : cast.Heroes).Delays.Longest() + lastFlashTime;
        }
        // The summons are started now and wait out their own delay; they are kept with it for the
        // wait at the end.
        summons.emplace_back(SummonMinion(delay, summon), delay);
    }

    // The records are applied in one go, so the side that is reached last sets the time for both.
    co_yield WaitForUnscaledSeconds(lastFlashTime +
                                    std::max(cast.Enemies.Delays.Longest(), cast.Heroes.Delays.Longest()));
    // Only the basic effects are played here, 0.2 seconds apart. The same records are also in
    // `Remaining`, and their changes come with the rest below.
    for (const SpecialAction& delayed : cast.Delayed) {
        AnimateBasicEffect(*delayed);
        co_yield WaitForUnscaledSeconds(0.2f);
    }
    ApplySpecialActions(cast.Remaining);
    if (look.CustomAnimationWarmupDuration > 0) co_yield WaitForUnscaledSeconds(look.CustomAnimationWarmupDuration);

    // The effect runs from each of the killed to the caster, so without a caster it is left out.
    if (playsOnKill && caster) {
        for (const SkillSide* side : std::array{&cast.Heroes, &cast.Enemies}) {
            for (const auto& killed : side->Killed)
                Play({look.OnKillAnimation, {.Source = killed, .Target = caster}, caster->Anchor()});
        }
        co_yield WaitForUnscaledSeconds(look.OnKillAnimationDuration);
    }
    // The delays already ran while the routine waited above. One second on top of each bounds the
    // wait for a summon that does not finish.
    for (const auto& summon : summons)
        co_yield TaskManager::WaitForTaskToFinish(summon.first, "SummonMinion", summon.second + 1);
}

// Each record goes to the first group it fits. Summons and the mana reset leave the loop early and
// stay out of `Remaining`, because they are applied at times of their own; everything else is kept
// there in its original order. The delays are worked out last, from the complete target lists.
void BattleViewController::SortRecords(SkillCast& cast, const SpecialActions& specialActions) {
    const bool inHitOrder = cast.Data && cast.Data->UseHitTargetOrderForAnimationOrder;
    const auto addTarget = [&](const SpecialActionInfo& action) {
        SkillSide& side = action.Target->IsEnemy() ? cast.Enemies : cast.Heroes;
        Character& view = GetCharacter(*action.Target);
        if (!action.ShouldAvoidEffectAnimation) {
            // In hit order each entry takes up one `SingleDelay`. A record that is no hit, such as
            // an added status effect, would push back all later hits, so it is left out.
            if (!inHitOrder || CanHaveAdditionalHitEffect(action)) side.Targets.emplace_back(view);
            if (action.IsDirectTarget) AddOnce(side.DirectTargets, view);
        }
        // `Reversed` is set as the loop goes, so the curse's record must come before the custom
        // attack for this to hold. If several records name a main target, the last one counts.
        if (action.IsMainTarget ||
            (cast.Reversed && action.AttackNotification == AttackNotificationType::CustomAttack)) {
            side.MainTargetIndex = action.Target->Index;
        }
        // Asks the battler's instance, not the view, which has not been changed by these records
        // yet. A battler hit several times is listed once.
        if (action.SpecialEffect == SpecialEffectType::Damage && !action.Target->IsAlive()) AddOnce(side.Killed, view);
    };

    for (const SpecialAction& action : specialActions) {
        if (action->CursedAction) {
            cast.Reversed = true;
        } else if (action->ResetManaAction) {
            // Only one reset can be held for the warmup. If a second one comes, it takes the place
            // and the earlier one is applied with the other records.
            if (const SpecialAction earlier = std::exchange(cast.ResetMana, action)) cast.Remaining.Append(earlier);
            continue;
        } else if (!action->SummonedMinionId.empty()) {
            cast.Summons.push_back(action);
            continue;
        } else if (action->ExecuteAfterMainEffect) {
            cast.Delayed.push_back(action);
        } else if (!action->IsWeaponEffect) {
            // A record with a tint only colours the cast and does not make its battler a target;
            // of several tints the last one stays.
            if (action->EffectTintOverride.empty()) {
                addTarget(*action);
            } else {
                cast.TintOverride = action->EffectTintOverride;
            }
        }
        cast.Remaining.Append(action);
    }
    // Must follow the loop, since a delay depends on how many targets there are and where they
    // stand. Only the heroes' sweep can be mirrored.
    cast.Enemies.Time(cast.Data.get(), false);
    cast.Heroes.Time(cast.Data.get(), cast.Data && cast.Data->ReverseSingleAnimationOrderForHeroTargets);
}

// What the caster draws from the fallen.
bool BattleViewController::PlayDeadBattlersAnimation(const SkillCast& cast) {
    if (!cast.Data || !cast.Data->DeadHeroAnimation || !cast.Caster) return false;
    const bool ofHeroes = (cast.ByHero() && cast.Data->HasDeadAlliesAnimation) || cast.Data->HasDeadEnemiesAnimation;
    if (!ofHeroes && !(cast.ByEnemy() && cast.Data->HasDeadAlliesAnimation)) return false;
    bool played = false;
    for (Character* view : CharactersOfSide(!ofHeroes)) {
        // Here the view is asked, so only battlers already shown as fallen take part.
        if (view->IsAlive()) continue;
        Play({cast.Data->DeadHeroAnimation, {.Source = view, .Target = cast.Caster}, cast.Caster->Anchor()});
        played = true;
    }
    // Tells the caller whether to wait; when nobody has fallen the cast goes on at once.
    return played;
}

// Plays warmup, muzzle flash and target effects in that order and changes nothing on the battlers
// but what they show. `Data` must be set, as it is when the caller starts this task. The cast is
// taken by value because its targets are cut down here.
Routine BattleViewController::PlaySpecialAnimationTask(SkillCast cast) {
    const BattleAnimationData& data = *cast.Data;
    const std::string casterTint = cast.CasterGradient();
    // The record's tint wins over the data's, and that over the caster's. Warmup and muzzle flash
    // keep the caster's own tint regardless.
    const std::string tint = !cast.TintOverride.empty()   ? cast.TintOverride
                             : !data.TintGradient.empty() ? data.TintGradient
                                                          : casterTint;
    for (SkillSide* side : std::array{&cast.Enemies, &cast.Heroes}) {
        // A side the setting does not cover loses its targets and so its effects. The delays were
        // worked out before and keep all the hits, so a battler now listed once still has one time
        // for each hit.
        cast.Covers(data.LockAnimationSide, *side) ? side->MakeDistinct() : side->Targets.clear();
    }
    // Uses the lists as just cut down. A cast without a battler, such as an item's, is not
    // hostile.
    const bool hostile = cast.Battler() && !cast.Opponents().Targets.empty();
    AnimationProperties fromCaster;
    fromCaster.Source = cast.Caster;
    fromCaster.TintGradient = casterTint;
    fromCaster.ReverseTargets = cast.Reversed;

    if (data.WarmupAnimation) {
        Play({data.WarmupAnimation, fromCaster,
              data.WarmupAnchoredToCaster && cast.Caster ? cast.Caster->Anchor() : Owner()});
        // The sound is played at one place only: here with the warmup if this flag is set,
        // otherwise together with the target effects further down.
        if (data.HasCustomWarmupSound) ZorAudio::PlaySound(data.Sound);
        co_yield WaitForUnscaledSeconds(data.WarmupDuration);
    }
    if (data.ShowMuzzleFlash) {
        const EffectRef flash = MuzzleFlashOf(cast, Animations());
        const SkillSide& side = cast.ByHero() ? cast.Enemies : cast.Heroes;
        for (const auto& target : side.Targets) {
            if (!target) continue;
            fromCaster.Target = target;
            // One flash for each hit: a battler with three delays flashes three times.
            for (const float delay : side.Delays.Of(target->Index())) {
                Play({.Effect = flash,
                      .Properties = fromCaster,
                      .Anchor = target->Anchor(),
                      .Delay = delay,
                      .Pooled = true,
                      .Layer = side.AreEnemies ? _animationLayerBehind : _animationLayer});
            }
        }
        // Waits for the length of one flash and not for the delayed ones, just as LastFlashTimeOf
        // reckons it.
        co_yield WaitForUnscaledSeconds(AnimationRoot::Of(*flash).Duration());
    }

    PlaySingleAnimations(cast, tint);
    PlayMultiPartAnimation(cast, tint, hostile);
    if (!data.HasCustomWarmupSound && !data.Sound.empty()) ZorAudio::PlaySound(data.Sound);

    if (!data.HasFadeDarknessEffect) co_return;
    const EffectRef single = data.SingleAnimation ? data.SingleAnimation : Animations().BasicSpecialAttack;
    // A hostile cast keeps the screen dark until the effect's last flash; any other lifts the
    // darkness right away.
    if (hostile) co_yield WaitForUnscaledSeconds(AnimationRoot::Of(*single).LastTargetFlashTime());
    FadeOutDarkness();
}

// When a skill touches both sides, one gets its own effect and the other the friendly one.
void BattleViewController::PlaySingleAnimations(const SkillCast& cast, const std::string& tint) {
    const BattleAnimationData& data = *cast.Data;
    const EffectRef& effect = data.SingleAnimation ? data.SingleAnimation : Animations().BasicSpecialAttack;
    // A secondary effect in the data switches this distinction off, and both sides are then
    // treated alike.
    const bool mixed =
        !cast.Enemies.Targets.empty() && !cast.Heroes.Targets.empty() && !data.SecondaryEffectSingleAnimation;
    // Compares addresses, so `side` must be one of the two sides inside `cast` and not a copy.
    // Without a battler no side is set apart.
    const auto isAside = [&](const SkillSide& side) { return mixed && cast.Battler() && &side == &cast.Allies(); };
    const auto singleOf = [&](const SkillSide& side) {
        // Normally the caster's allies get the friendly effect in a mixed cast and the others get
        // the cast's own. With the reverse flag the two are swapped; in a cast that is not mixed
        // the flag gives the friendly effect to both sides.
        return isAside(side) == data.ReverseSingleAnimationTargets ? effect : Animations().BasicFriendlyEffect;
    };
    const auto lastHitOn = [&](const SkillSide& side) {
        return AnimationRoot::Of(*singleOf(side)).LastTargetFlashTime() + side.Delays.Longest();
    };

    for (const SkillSide* side : {&cast.Enemies, &cast.Heroes}) {
        // The secondary delay is the same for both sides: the later of their last hits plus the
        // single delay, so it does not start on one side while the other is still being hit. The
        // background is left out for a side without targets and for the one set apart.
        PlaySingleAnimation(
            {.Single = singleOf(*side),
             .Secondary = data.SecondaryEffectSingleAnimation,
             .Background = isAside(*side) || side->Targets.empty() ? nullptr : data.BackgroundAnimation,
             .Tint = tint,
             .Caster = cast.Caster,
             .HitSound = data.SingleTargetHitSound,
             .Data = &data,
             .Layer = side->AreEnemies && !data.SingleAnimationInFront ? _animationLayerBehind : _animationLayer,
             .SecondaryDelay = std::max(lastHitOn(cast.Enemies), lastHitOn(cast.Heroes)) + data.SingleDelay,
             .OnMainTargetOnly =
                 data.UseSingleInstanceForMultiTargets && cast.Covers(data.SingleInstanceAnimationSide, *side),
             .ReverseTargets = cast.Reversed,
             .IgnoreSource = cast.IsEventSpecial},
            *side);
    }
}

}  // namespace morvik

// The enemies' attacks and specials.
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/skills/character_special_instance.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "screens/battle_views/enemies/titan_enemy.h"
#include "screens/battle_views/texts/combo_text.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/freetype_text.h"

namespace morvik {

namespace {

// From 0 to 1 in the tween's course, the enemy stands where `lunge` says.
Routine Lunge(engine::Handle<Enemy> enemy, float duration, float (*lunge)(float)) {
    // The enemy may be gone before the tween is, so the handle is checked at each step.
    return Task::GenericTween(duration, [enemy, lunge](float phase) {
        if (enemy) enemy->SetAttackPhase(lunge(phase));
    });
}

// WindUp ends at this value and Forth starts from it. Sharing it keeps the enemy from jumping
// between the two.
constexpr float WoundUp = -0.45f;

// Fast at first, then slowing: halfway through it has reached -0.3375 of the final -0.45.
float WindUp(float phase) { return WoundUp * phase * (2 - phase); }
float Forth(float phase) { return Lerp(WoundUp, 1.0f, phase); }
float Back(float phase) { return 1 - phase; }
// Starts wound up, so a WindUp should come before it. At 0.25 it gives 0.275, at 0.5 it reaches 1,
// where Back takes over, and at 1 it is at 0 again.
float ForthAndBack(float phase) { return phase < 0.5f ? Forth(2 * phase) : Back(2 * phase - 1); }

Routine LungeAfter(float warmUp, engine::Handle<Enemy> enemy) {
    if (warmUp > 0) co_yield WaitForUnscaledSeconds(warmUp);
    if (enemy) enemy->Act("cast");
    co_yield Lunge(enemy, 0.4f, ForthAndBack);
}

}  // namespace

// Shows a whole enemy turn: the attackers wind up together, strike one after another, and then the
// counters and mana are brought up to date. The lists are taken by value because the routine runs
// over many frames, but the characters they point to must live until it ends.
Routine BattleViewController::PerformEnemiesTurn(EnemyList enemies, std::vector<EnemyAttackInfo> attacks,
                                                 HeroList heroes) {
    _turnCount++;
    _turnsShown++;
    // The heroes' shots and actions have to be over before the enemies move. WaitTimeout bounds
    // both waits, so a task that hangs cannot hold up the turn for good.
    co_yield TaskManager::WaitForTagToFinish(_fireWeaponsTag, "WaitForWeapons", WaitTimeout, true);
    co_yield TaskManager::WaitForTagToFinish(_heroActionTag, "WaitingForHeroActions", WaitTimeout, true);
    ClearShownMinionEffects();
    UpdateQuestCounters(true);
    _comboText->Hide();

    if (!attacks.empty()) {
        ShowElementsAsActive(false);
        for (const EnemyAttackInfo& attack : attacks)
            TaskManager::Run("EnemyWindUp", this, Lunge(At(_enemies, attack.Attacker->Index), 0.4f, WindUp));
        // The wind-ups run as tasks of their own and take 0.4 seconds, so this leaves 0.1 to spare
        // before the first lunge. A longer wind-up needs a longer wait.
        co_yield WaitForUnscaledSeconds(0.5f);
    }
    for (const EnemyAttackInfo& attack : attacks) {
        const Handle<Enemy> attacker = At(_enemies, attack.Attacker->Index);
        // Waited for, so that the hit is shown when the enemy has reached the far end of his
        // lunge.
        co_yield Lunge(attacker, 0.15f, Forth);
        ShowEnemyAttack(attack);
        // Not waited for: the next attacker starts a frame later, while this one is still going
        // back. The tag lets others wait for his return.
        TaskManager::Run("EnemyReturn", this, Lunge(attacker, 0.15f, Back), {_enemyActionTag});
        co_yield NextFrame{};
    }

    // Done for all enemies in the list, also on a turn without attacks, since waiting turns and
    // mana change then too.
    for (const EnemyInstance* enemy : enemies) {
        Enemy& view = *At(_enemies, enemy->Index);
        view.UpdateTurnsToAttack(enemy->CurrentTurnsToAttack());
        view.SetMana(enemy->CurrentMana);
        if (TitanEnemy* titan = view.Get<TitanEnemy>()) titan->UpdateWeakPoint();
    }
    for (const HeroInstance* hero : heroes) At(_heroes, hero->Index)->SetMana(hero->CurrentMana, _turnsShown);
    UpdateBlessingsIfNeeded();
    _infoPanel->Refresh();
    UpdateStagePropertyTurnCounter();
}

void BattleViewController::ShowEnemyAttack(const EnemyAttackInfo& attack) {
    const EnemyInstance& enemy = *attack.Attacker;
    Enemy& attacker = *At(_enemies, enemy.Index);
    Hero& hero = *At(_heroes, attack.Target->Index);
    // Asked before the hit is shown, as HitCharacter below acts on the same hero.
    const bool absorbed = hero.MinionsCanAbsorbDamage(attack);
    // In PvP an enemy can be melee only if he is a replacement; for the others the configuration
    // is not even looked up.
    const bool melee = (!_activity->IsPvPBattle() || enemy.IsReplacement) &&
                       ClientConfig().GetEnemyData(enemy.IdConfig()).IsMeleeAttacker;

    if (attack.AttackNotification == AttackNotificationType::Ethereal) {
        hero.ShowEthereal(-1, true);
    } else {
        HitCharacter(hero, attack, {.PlaySound = true, .Melee = melee});
    }
    if (!IsEvaded(attack)) {
        const BattleAnimations& effects = Animations();
        Play({.Effect = melee            ? effects.EnemyMeleeAttack
                        : enemy.Normal() ? effects.EnemyNormalAttack
                                         : effects.EnemyBossAttack,
              .Properties = {.Source = attacker, .Target = hero, .TintGradient = GradientOf(attacker)},
              .Anchor = hero.Anchor(),
              .Pooled = true});
        // A melee blow, or one that the minions take, gets the attack effect alone. A fatal hit
        // comes before the choice between normal and boss, so a hero who falls looks the same
        // whoever struck him.
        if (!melee && !absorbed) {
            const EffectRef& front = !hero.IsAlive()  ? effects.HeroHitFatallyFront
                                     : enemy.Normal() ? effects.HeroHitFront
                                                      : effects.HeroBossHitFront;
            PlayAnimationAroundHero(hero, effects.HeroHitBack, front, "HeroHit", true);
        }
    }
    // Outside the conditions above, because side effects are shown for evaded and ethereal attacks
    // as well.
    ApplySideEffectsAndPlayAnimation(attack.SideEffects);
}

// Shows the title, the preparation and the lunge, then applies the special's actions. The special
// and the caster are held as plain pointers across the waits, so both must outlive the routine.
Routine BattleViewController::CastEnemySpecial(const CharacterSpecialInstance* special,
                                               const EnemyInstance* casterEnemy, SpecialActions specialActions,
                                               bool isFamilySpecial) {
    // May be null for a special without animation data, so the uses below check it.
    const std::shared_ptr<const BattleAnimationData> data = BattleOnlyClientConfig().Specials.Get(special->Id());
    co_yield TaskManager::WaitForTagToFinish(_fireWeaponsTag, "WaitForWeapons", WaitTimeout, true);
    ShowElementsAsActive(false);
    _comboText->Hide();
    // Keeps _enemyActionTag in use for a quarter of a second, until the preparation effect below
    // brings its own task under the same tag.
    TaskManager::Run("EnemySpecialPause", this, Task::WaitForSeconds(0.25f), {_enemyActionTag});
    co_yield NextFrame{};

    const Handle<Enemy> caster = At(_enemies, casterEnemy->Index);
    if (casterEnemy->IdConfig() == TutorialMainVillainId) caster->Anchor().Transform().SetAnchoredPosition({0, 280});
    (isFamilySpecial ? _familySpecialTitleContainer : _specialTitleContainer)
        ->Transform()
        .SetAnchoredPosition({0, 100});
    const std::string titleId = isFamilySpecial || special->IsMindlessSpecial ? special->Id() : caster->GetSpecial();
    // The title of an earlier caster would hide this one when it ends.
    const TaskTag& titleTag = isFamilySpecial ? _familyHeroSpecialTitleTag : _heroSpecialTitleTag;
    TaskManager::KillAllWithTag(titleTag);
    TaskManager::Run("EnemySpecialTitle", this,
                     ShowSpecialTitle(titleId, isFamilySpecial, _enemySpecialColor, _enemySpecialGradientTopColor),
                     {titleTag});
    if (data && data->HasFadeDarknessEffect) FadeInDarkness();
    // Kept before the title may be resized, so that its size can be put back at the end.
    _specialTitleSize = _specialTitle->Transform().Size();
    const bool resized = ResizeSpecialTitleIfNeeded();

    const std::shared_ptr<Task> preparation =
        Play({.Effect = Animations().EnemyPrepareToCastSpecial,
              .Properties = {.Target = caster, .TintGradient = GradientOf(*caster)},
              .Anchor = caster->Anchor(),
              .Pooled = true,
              .Tag = &_enemyActionTag});
    TaskManager::Run("EnemyWindUp", this, Lunge(caster, 0.4f, WindUp));
    co_yield TaskManager::WaitForTaskToFinish(preparation, "CastEnemySpecial", WaitTimeout);
    // Runs beside the actions, not before them. The lunge is held back by WarmupDuration if there
    // is a warm-up animation, and otherwise starts at once.
    TaskManager::Run("EnemySpecialLunge", this,
                     LungeAfter(data && data->WarmupAnimation ? data->WarmupDuration : 0, caster));
    co_yield ApplySpecialActionAndPlayAnimationTask(caster, data, specialActions, false);

    if (resized) {
        _specialTitle->Transform().SetSize(_specialTitleSize);
        _specialTitlePanel->Owner().SetActive(false);
    }
    // An index below 0 means that no enemy is targeted. The taunts are read after the actions, so
    // one that the special itself has just given counts. A target who already taunts is kept.
    const bool targetTaunts =
        _currentEnemyTargetIndex >= 0 && At(_enemies, _currentEnemyTargetIndex)->Instance().HasTaunt();
    if (!targetTaunts && casterEnemy->HasTaunt()) SetEnemyTarget(*caster);
}

}  // namespace morvik

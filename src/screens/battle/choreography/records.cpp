// What one step record changes on its battler's view.
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

// An index counts within one side, so the side has to be settled first: index 2 can name a hero
// and an enemy in the same battle.
Character& BattleViewController::GetCharacter(const CharacterInstance& instance) const {
    if (instance.IsEnemy()) return *At(_enemies, instance.Index);
    return *At(_heroes, instance.Index);
}

// Returns a new list of plain pointers that do not keep the views alive, so use it at once and do
// not store it across a wait.
std::vector<Character*> BattleViewController::CharactersOfSide(bool enemies) const {
    std::vector<Character*> views;
    if (enemies) {
        for (const Handle<Enemy>& enemy : _enemies) views.push_back(&*enemy);
    } else {
        for (Hero* hero : BattleHeroes()) views.push_back(hero);
    }
    return views;
}

// Brings one record to the screen in a fixed order: main effect, attack animation, mana, status
// effects taken away, status effect added, side effects, enemy turn counter. The changes are made
// on the battler named by `Target`, which must be set. `delayFrames` matters only to a record that
// adds a status effect.
void BattleViewController::ApplySpecialAction(const SpecialAction& action, bool applySideEffects, bool isMinionEffect,
                                              int32_t delayFrames) {
    Character& view = GetCharacter(*action->Target);
    ApplyMainEffect(action, view);
    PlayAttackAnimationIfNeeded(*action, view);
    if (action->ManaPoints != 0) view.SetMana(*action);
    // Removal comes before the addition below, so a record that takes away a key and adds the same
    // key again ends with the new effect in place.
    for (const int32_t key : action->StatusEffectsToRemove) view.RemoveStatusEffect(key);
    if (action->IsStatusEffectAction()) {
        view.AddStatusEffect(*GLH::Resolve(action->StatusEffectConfigId, view.BattleRules().StatusEffects),
                             action->StatusEffectKey, !action->IsLevelPropertyEffect, isMinionEffect, delayFrames);
    }
    // Side effects are records themselves and come back here through ApplySpecialActions with
    // `applySideEffects` true, so theirs are applied too, to whatever depth they nest.
    if (applySideEffects) ApplySideEffectsAndPlayAnimation(action->SideEffects);
    // `Get<Enemy>` gives null for a hero, who is skipped. The number shown is read from the enemy
    // instance as it stands now, not from the record.
    if (Enemy* enemy = view.Get<Enemy>(); enemy && action->TurnsToAttackChanged) {
        enemy->UpdateTurnsToAttack(enemy->EnemyInstance->CurrentTurnsToAttack());
    }
}

// Chooses the view call by the kind of effect. A return or break here ends only the main effect:
// ApplySpecialAction still goes on to the mana, the status effects and the side effects of the
// same record.
void BattleViewController::ApplyMainEffect(const SpecialAction& record, Character& view) {
    const SpecialActionInfo& action = *record;
    const bool passesThrough = action.AttackNotification == AttackNotificationType::Ethereal;
    Hero* hero = view.Get<Hero>();
    // A minion that blows itself up is named in a record about its victim.
    if (const auto* killed = dynamic_cast<const KillMinionsActionInfo*>(&action)) {
        // The master is not known from the record, so each id is offered to every battler of both
        // sides. KillMinion is therefore also called with ids that belong to another battler's
        // minions.
        for (const bool enemies : {false, true}) {
            for (Character* master : CharactersOfSide(enemies)) {
                for (const int32_t id : killed->KilledMinions) master->KillMinion(id);
            }
        }
    }
    switch (action.SpecialEffect) {
        case SpecialEffectType::None:
            ApplyAttackNotificationsAndShowTalentsAndPassives(action, view);
            PlayCustomAttackAnimationIfNeeded(action, view, false);
            // Here `hero` is null, so the view is taken to be an enemy and the result of
            // `Get<Enemy>` is used without a test.
            if (action.IsClearGhostAction && !hero) AnimateEnemyDeath(*view.Get<Enemy>(), false);
            if (hero && dynamic_cast<const ReturnOriginalCharacterInfo*>(&action)) {
                hero->ReplaceCharacterIfNeeded(*action.Target, *this, view.BattleRules(), false);
            } else if (dynamic_cast<const KillTrapAction*>(&action)) {
                view.UpdateMinionsHealth(action);
            }
            break;
        case SpecialEffectType::Heal:
            // An ethereal target shows only the notice; its health and the status effect's look
            // stay untouched.
            if (passesThrough) return view.ShowEthereal(-1, true);
            view.Heal(action, false);
            PlayStatusEffectAnimationAndSoundIfNeeded(action, view);
            break;
        case SpecialEffectType::Damage:
            if (passesThrough) return view.ShowEthereal(-1, true);
            // The hit runs as a task of its own, and the rest of the record does not wait for it.
            // The battle action tag lets others wait for it, as UpdateAllianceWarRevengeAttack
            // does.
            TaskManager::Run("HitCharacter", this, PlayCustomAttackAndHit(record), {_battleActionTag});
            break;
        case SpecialEffectType::Revival:
            // Both numbers must be at least 1. A record with 300 health points but 0 health after
            // the attack heals nobody.
            if (action.HealthPoints < 1 || action.TargetHealthAfterAttack < 1) break;
            view.Heal(action, false);
            view.AddStatusEffectsIfNeeded();
            if (hero && !hero->IsAlive()) hero->MarkAsDead(true, false);
            break;
        case SpecialEffectType::SummonMinion: ShowSummon(action, view); break;
        case SpecialEffectType::Armor:
            view.AddArmor(action, false);
            PlayCustomAttackAnimationIfNeeded(action, view, false);
            break;
        case SpecialEffectType::ReduceMaxHealth: view.ReduceMaxHealth(action); break;
        // AddMana is one of the kinds that end here: its mana is set by ApplySpecialAction, from
        // `ManaPoints`.
        default: break;
    }
}

// The icons of several status effects come a frame apart.
void BattleViewController::ApplySpecialActions(const SpecialActions& actions, bool applySideEffects,
                                               bool isMinionEffect) {
    // The count goes up only after a status effect. For the records status, damage, status the
    // delays are 1, 2 and 2, so the damage between them leaves no gap between the icons.
    int32_t delayFrames = 1;
    for (const SpecialAction& action : actions) {
        ApplySpecialAction(action, applySideEffects, isMinionEffect, delayFrames);
        if (action->IsStatusEffectAction()) delayFrames++;
    }
    // Comes after the loop because the records may have changed the heroes' mana. Nested side
    // effects reach this line too, once for each batch.
    EnableHeroSpecialsIfNeeded();
}

void BattleViewController::ApplySideEffectsAndPlayAnimation(const SpecialActions& sideEffects, bool isMinionEffect) {
    // This also ends the recursion, since a record without side effects hands in an empty list.
    if (sideEffects.empty()) return;
    // The effects of the whole batch are started first; only then are the records applied,
    // together, by the call at the end.
    for (const SpecialAction& action : sideEffects) {
        Character& view = GetCharacter(*action->Target);
        if (action->ApplyRemovedStatusEffectsSideEffects) PlayStatusEffectAnimationAndSoundIfNeeded(*action, view);
        const auto play = [&](const EffectRef& effect, const char* tint) {
            Play({.Effect = effect,
                  .Properties = {.Target = view, .TintGradient = tint},
                  .Anchor = view.Anchor(),
                  .Pooled = true});
        };
        // The three tests look at the same field, so at most one of them holds; a record of
        // another kind gets no effect here.
        if (action->SpecialEffect == SpecialEffectType::Heal) play(Animations().BasicFriendlyEffect, "ElementGreen");
        if (action->SpecialEffect == SpecialEffectType::Damage) play(Animations().BasicAttackCheap, "Fire");
        if (action->SpecialEffect == SpecialEffectType::AddMana) play(Animations().BasicFriendlyEffect, "");
    }
    ApplySpecialActions(sideEffects, true, isMinionEffect);
}

void BattleViewController::PlayStatusEffectAnimationAndSoundIfNeeded(const SpecialActionInfo& action,
                                                                     Character& target) {
    const StatusEffectClientData* look =
        FindClientData(ClientConfig().StatusEffectsClientData(), action.StatusEffectConfigId);
    // A record with no status effect look of its own is normal and plays nothing. The animation
    // and the sound below are independent, and either may be missing.
    if (!look) return;
    if (look->EffectAnimation) {
        Play({look->EffectAnimation,
              {.Source = action.Source ? &GetCharacter(*action.Source) : nullptr, .Target = target},
              target.Anchor()});
    }
    if (!look->EffectSound.empty()) ZorAudio::PlaySound(look->EffectSound);
}

void BattleViewController::ApplyAttackNotificationsAndShowTalentsAndPassives(const SpecialActionInfo& action,
                                                                             Character& target) {
    // The talent and the passive skill are shown before the switch, so they appear even when the
    // notification itself returns early.
    if (action.HighlightTalentAction) target.ShowTalent();
    if (dynamic_cast<const PassiveSkillActionInfo*>(&action)) target.ShowPassiveSkill();
    switch (action.AttackNotification) {
        case AttackNotificationType::Ethereal: return target.ShowEthereal(-1, action.IsDirectTarget);
        case AttackNotificationType::Countered:  // these two are said by their hits
        case AttackNotificationType::SupportAttack: return;
        case AttackNotificationType::FamilyBonus:  // also noted of a hero whose family is not with him
            // The bonus is announced only if at least one side effect carries armor points; with
            // an empty list nothing is shown.
            if (!GLH::Any(action.SideEffects, [](const auto& armor) { return armor->ArmorPoints != 0; })) return;
            [[fallthrough]];
        default: target.ShowNotice(action.AttackNotification, -1, action.IsChainStrikeMiss);
    }
    // Reached only by way of the default case, so the notice is put on the view before the
    // character in it is replaced.
    if (action.AttackNotification == AttackNotificationType::Reincarnation) {
        target.ReplaceCharacterIfNeeded(*action.Target, *this, target.BattleRules(), true);
    }
}

}  // namespace morvik

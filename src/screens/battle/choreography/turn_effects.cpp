// What acts by itself in a turn: status effects, blessings, the level, passive skills, talents and minions.
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/map/level_properties.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/battlers/minion.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

// Turns lists of special actions into changes on the battlers' views, with animations, sounds and
// short pauses between them; the SpecialEffect of an action decides which change its target gets.
// Some routines first wait for a task tag, so that their effects follow the hero actions, battle
// actions or shots still being played. Summons and minion actions run as tasks of their own under
// the action tag of their side, which is how a later minion action knows to wait for them.
Routine BattleViewController::UpdateStatusEffects(SpecialActions statusEffectActions,
                                                  std::vector<StatusEffectInfo> statusEffectsToRemove, bool heroesTurn,
                                                  SpecialActions sideEffects) {
    if (!statusEffectActions.empty() || !statusEffectsToRemove.empty()) ShowElementsAsActive(false);
    std::vector<int32_t> covered;  // by the animation of an effect on several battlers, and not yet hit by it

    for (const SpecialAction& action : statusEffectActions) {
        Character& view = GetCharacter(*action->Target);
        PlayStatusEffectAnimationAndSoundIfNeeded(*action, view);
        switch (action->SpecialEffect) {
            case SpecialEffectType::None:
                PlayCustomAttackAnimationIfNeeded(*action, view, false);
                ApplyAttackNotificationsAndShowTalentsAndPassives(*action, view);
                break;
            case SpecialEffectType::Damage: {
                const auto* shared =
                    dynamic_cast<const StatusEffectWithMultipleTargetsSpecialActionInfo*>(action.get());
                if (!shared) {
                    PlayCustomAttackAnimationIfNeeded(*action, view, false);
                } else if (std::erase(covered, view.Index()) == 0) {
                    covered = shared->AffectedCharactersIndex;
                    PlayCustomAttackAnimationIfNeeded(*action, view, false, &covered);
                    std::erase(covered, view.Index());
                }
                HitCharacter(view, *action, {.StatusEffectId = action->StatusEffectConfigId});
                break;
            }
            case SpecialEffectType::Heal: view.Heal(*action, false); break;
            case SpecialEffectType::AddMana: view.SetMana(*action); break;
            case SpecialEffectType::Armor: view.AddArmor(*action, false); break;
            default: break;
        }
        ApplySideEffectsAndPlayAnimation(action->SideEffects);
        // Paces the list: five actions take at least half a second, and an action that matched no
        // case above waits as well.
        co_yield WaitForUnscaledSeconds(0.1f);
    }

    // Effects are removed only after the whole loop, so the last action of an ending effect still
    // plays while the effect is on the view.
    for (const StatusEffectInfo& ended : statusEffectsToRemove)
        GetCharacter(*ended.Target).RemoveStatusEffect(ended.StatusEffectKey);
    if (!statusEffectsToRemove.empty()) co_yield WaitForUnscaledSeconds(0.1f);
    // The flag asks for enemies, as in ClearShownMinionEffects, so a heroes' turn updates the
    // counters of the heroes and an enemy turn those of the enemies.
    for (Character* view : CharactersOfSide(!heroesTurn)) {
        view->UpdateStatusEffectCounters();
        view->UpdateMinionEffectCounters();
    }
    ApplySideEffectsAndPlayAnimation(sideEffects);
}

Routine BattleViewController::ApplyBlessings(SpecialActions specialActions) {
    for (const SpecialAction& action : specialActions) {
        Character& view = GetCharacter(*action->Target);
        switch (action->SpecialEffect) {
            case SpecialEffectType::Heal: view.Heal(*action, false); break;
            case SpecialEffectType::AddMana: view.SetMana(*action); break;
            // Only starts a task and doesn't wait for it: the summon appears 0.05 seconds later,
            // while this loop goes on after its own pause.
            case SpecialEffectType::SummonMinion: SummonMinion(0.05f, action); break;
            default:
                Logging::LogWarning("Special effect type " + NameOf(action->SpecialEffect) +
                                    " is not supported for blessings.");
        }
        // A summon shows its own.
        if (action->SpecialEffect != SpecialEffectType::SummonMinion)
            ApplySideEffectsAndPlayAnimation(action->SideEffects);
        co_yield WaitForUnscaledSeconds(0.05f);
    }
}

Routine BattleViewController::ApplyTurnBasedLevelPropertyEffects(SpecialActions specialActions) {
    // Comes before the test for an empty list, so a caller that awaits this routine is held until
    // the hero actions are over even when there is nothing to apply.
    co_yield TaskManager::WaitForTagToFinish(_heroActionTag, "WaitingForHeroActions", WaitTimeout, true);
    if (specialActions.empty()) co_return;
    std::string id;
    for (const auto& [type, property] : _activity->LevelProperties()) {
        // Takes the first turn-based property with an id, in the order of the container; later
        // ones change neither title nor animation.
        if (id.empty() && dynamic_cast<const TurnBasedLevelPropertyConfiguration*>(property)) id = property->Id;
    }
    std::shared_ptr<const BattleAnimationData> data;
    // Without an id there is no title and data stays null; the actions are still applied below.
    if (!id.empty()) {
        if (const BattleAnimationData* look = ClientConfig().GetLevelPropertyAnimation(id))
            data = std::make_shared<BattleAnimationData>(*look);
        // The old title has to go first, because both tasks drive the same panel: its finalizer
        // would otherwise switch the panel off under the new title, and its fade would fight with
        // the new alpha.
        TaskManager::KillAllWithTag(_levelPropertyTitleTag);
        TaskManager::Run("LevelPropertyTitle", this,
                         ShowTitle("level.info.property.title." + id, _enemySpecialColor, _enemySpecialGradientTopColor,
                                   _levelPropertyTitle, _levelPropertyTitlePanel),
                         {_levelPropertyTitleTag});
        // A head start for the title, not its full length: it stays for 1.5 seconds in all, so the
        // effects begin while it can still be read.
        co_yield WaitForUnscaledSeconds(0.5f);
    }
    co_yield ApplySpecialActionAndPlayAnimationTask(nullptr, data, specialActions, false);
}

Routine BattleViewController::ApplyOverTimePassiveSkills(SpecialActions specialActions) {
    // Leaves before the wait, so an empty list costs no time. The wait below also covers flying
    // shots, since FireWeapons runs their task under _battleActionTag too.
    if (specialActions.empty()) co_return;
    co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "ApplyOverTimePassiveSkills", WaitTimeout, true);
    ApplySpecialActions(specialActions);
}

Routine BattleViewController::ApplyBattleOrWaveStartEffects(SpecialActions specialActions) {
    if (specialActions.empty()) co_return;
    co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "ApplyBattleOrWaveStartEffects", WaitTimeout, true);
    const SpecialActions ofTheLiving;  // on the island some have fallen before
    for (const SpecialAction& action : specialActions) {
        if (action->Target->IsAlive()) ofTheLiving.Append(action);
    }
    ApplySpecialActions(ofTheLiving);
}

Routine BattleViewController::ApplyTalents(SpecialActions specialActions) {
    co_yield WaitForUnscaledSeconds(0.25f);
    ApplySpecialActions(specialActions);
}

void BattleViewController::UpdateStagePropertyTurnCounter() {
    for (const Handle<LevelPropertyButton>& button : _propertyButtons) {
        if (button) button->UpdateTurnCounter(_turnCount);
    }
}

// ---- minions ----

void BattleViewController::ShowSummon(const SpecialActionInfo& action, Character& master) {
    const MinionClientData* look = ClientConfig().GetMinionData(action.SummonedMinionId);
    master.SummonMinion(action.MinionInstanceId, look ? look->Template : nullptr, action.HealthPoints,
                        action.HealthPoints, action.MinionToReplace);
    // The minion joins its master even without client data, then with a null template; only the
    // animation and the sound depend on the data.
    if (!look) return;
    Play({look->SummonAnimation, {.Source = master, .Target = master}, master.Anchor()});
    if (!look->SummonEffectSound.empty()) ZorAudio::PlaySound(look->SummonEffectSound);
}

std::shared_ptr<Task> BattleViewController::SummonMinion(float delay, const SpecialAction& action) {
    // The action is captured by value because it is applied after this call has returned. The tag
    // follows the side of the target, so ExecuteMinionAction on that side waits for the summon
    // before it looks for the minion.
    return TaskManager::Run("SummonMinion", this,
                            Task::ExecuteDelayedAction(delay, [this, action] { ApplySpecialAction(action); }),
                            {action->Target->IsEnemy() ? _enemyActionTag : _heroActionTag});
}

void BattleViewController::ClearShownMinionEffects() {
    for (const bool enemies : {false, true}) {
        for (Character* view : CharactersOfSide(enemies)) {
            if (view->IsAlive()) view->ClearShownMinionEffects();
        }
    }
}

Routine BattleViewController::ExecuteMinionAction(const CharacterInstance* character, int32_t minionInstanceIndex,
                                                  SpecialAction specialActionInfo) {
    const TaskTag& tag = character->IsEnemy() ? _enemyActionTag : _heroActionTag;
    co_yield TaskManager::WaitForTagToFinish(tag, "MinionWaitingForCasterSpecial", WaitTimeout, true);
    // Both waits stand before the lookup below, as a summon under the first tag may still have to
    // add the minion to its master.
    co_yield TaskManager::WaitForTagToFinish(_fireWeaponsTag, "MinionWaitingForWeaponAttacks", WaitTimeout, true);

    Character& master = GetCharacter(*character);
    const auto minion = master.CurrentMinions.find(minionInstanceIndex);
    // A minion that the view doesn't know can't act: the ids that it does know are logged, and
    // neither the effect nor its side effects are shown.
    if (minion == master.CurrentMinions.end()) {
        engine::EngineLog::Write(LogKind::Error,
                                 "Trying to perform an action with a minion that hasn't been summoned in UI yet!");
        std::string shown;
        for (const auto& entry : master.CurrentMinions) shown += " " + std::to_string(entry.first);
        Logging::LogInfo("Target minion index " + std::to_string(minionInstanceIndex) + ", minions available in UI" +
                         shown);
        Logging::LogInfo(std::string("Master: is enemy -> ") + (master.IsEnemy() ? "true" : "false"));
        co_return;
    }
    // The handle is passed by value, so the task doesn't depend on the map entry staying in place.
    // Running under the tag of the side makes the next minion action there wait at the top of this
    // routine, so minions of one side act one after another.
    TaskManager::Run("MinionAction", this, MinionActionTask(master, minion->second, specialActionInfo), {tag});
    const bool attacks = specialActionInfo->SpecialEffect == SpecialEffectType::Damage;
    ZorAudio::PlaySound(attacks ? Sounds().AttackSoundHeroBossHit : "item_fieldaid_quick", 0, {}, 1.2f);
}

Routine BattleViewController::MinionActionTask(Handle<Character> master, Handle<Minion> minion, SpecialAction action) {
    // An ethereal action ends with the notice: no lunge, no hit and no side effects.
    if (action->AttackNotification == AttackNotificationType::Ethereal) {
        master->ShowEthereal(-1, true);
        co_return;
    }
    if (action->SpecialEffect == SpecialEffectType::Damage) {
        // Moves the attack phase from 0 to 1, or back from 1 to 0, in 0.025 seconds. The handle is
        // tested at each step because the minion can disappear during the tween.
        const auto lunge = [minion](bool forth) {
            return Task::GenericTween(0.025f, [minion, forth](float phase) {
                if (minion) minion->SetAttackPhase(forth ? phase : 1 - phase);
            });
        };
        co_yield lunge(true);
        // Reached at the far end of the lunge, so the hit lands between the way forth and the way
        // back.
        Character& target = GetCharacter(*action->Target);
        // A minion whose target is its own master gets the fiend animation, any other target the
        // normal one.
        Play({.Effect = &target == master.Get() ? Animations().BasicFiendAttack : Animations().BasicMinionAttack,
              .Properties = {.Source = minion, .Target = target, .TintGradient = GradientOf(*master)},
              .Anchor = target.Anchor(),
              .Pooled = true});
        ApplySideEffectsAndPlayAnimation(action->SideEffects, true);
        HitCharacter(target, *action, {.StatusEffectId = action->StatusEffectConfigId});
        co_yield lunge(false);
        co_return;
    }

    // Friendly effects go to the master, whatever the target of the action says.
    switch (action->SpecialEffect) {
        case SpecialEffectType::Heal: master->Heal(*action, false); break;
        case SpecialEffectType::AddMana: master->SetMana(*action); break;
        case SpecialEffectType::Armor: master->AddArmor(*action, false); break;
        default:
            engine::EngineLog::Write(LogKind::Error,
                                     "Type " + NameOf(action->SpecialEffect) + " is not a supported minion effect.");
            // Leaves before the animation and the side effects, so an unsupported type shows
            // nothing.
            co_return;
    }
    Play({.Effect = Animations().BasicFriendlyEffect,
          .Properties = {.Source = minion, .Target = master, .TintGradient = "ElementGreen"},
          .Anchor = master->Anchor(),
          .Pooled = true});
    ApplySideEffectsAndPlayAnimation(action->SideEffects);
    if (!minion) co_return;
    // Brings the minion from half grey back to white: halfway through, at 0.1 seconds, each colour
    // channel stands at 0.75 if the phase runs evenly.
    TaskManager::Run("MinionWhirl", minion.Get(), Task::GenericTween(0.2f, [minion](float phase) {
                         minion->SetMainColor(Lerp(Color{0.5f, 0.5f, 0.5f, 1}, Color::White, phase));
                     }));
}

}  // namespace morvik

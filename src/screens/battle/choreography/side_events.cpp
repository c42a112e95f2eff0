// Items, bombs, a paid revival, and the bars of wars and events.
#include "client/progress/configuration_manager.h"
#include "engine/layout/canvas.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/social/alliance/war_enemy_support_type.h"
#include "rules/social/alliance/war_rule_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle/info/battle_info_panel.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "screens/battle_views/texts/combo_text.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/text/freetype_text.h"

namespace morvik {

// Updates the item's slot, then starts its effect as a separate task. The routine normally ends
// without waiting for that effect; only an item that acts on the board holds it back.
Routine BattleViewController::UseItem(std::string itemId, int32_t currentAmount, SpecialActions specialActions) {
    _itemIsAtWork = true;
    const Handle<BattleItem> slot = engine::Existing(_itemIdToItemUi.TryGetValue(itemId));
    slot->SetAmount(currentAmount);
    slot->MarkAsSelected(false);
    HideBattleItemTargetIndicators();
    _infoPanel->Hide();
    co_yield NextFrame{};

    const BattleItemClientData* look = FindClientData(ClientConfig().BattleItemsClientData(), itemId);
    // An item without a look still has to work, so its records are applied at once and nothing is
    // animated.
    if (!look) {
        ApplySpecialActions(specialActions);
        co_return;
    }
    // The slot is the caster here. It is not a battler, so the cast counts as neither a hero's nor
    // an enemy's. The look is copied into a shared pointer that the task keeps for itself, since
    // the task runs on after this routine.
    TaskManager::Run("UseItem", this,
                     ApplySpecialActionAndPlayAnimationTask(slot, std::make_shared<BattleAnimationData>(*look),
                                                            specialActions, false),
                     {_battleActionTag});
    // The tiles change when the item has reached them.
    const auto* item = dynamic_cast<const BattleItemConfiguration*>(
        &*GLH::Resolve(itemId, _activity->ConfigurationManager().LogicConfiguration()->Inventory->Items));
    // The cast is null for an inventory item of another type, and then there is no wait. The wait
    // covers only the warmup, not the whole effect.
    if (item && item->SideAffected == SideAffectedType::Board) co_yield WaitForUnscaledSeconds(look->WarmupDuration);
}

Routine BattleViewController::ReviveHeroes(SpecialActions specialActions) {
    co_yield WaitForUnscaledSeconds(1.2f);
    // All three flags are cleared together and before the records are applied, so whatever the
    // records start finds a battle that is under way again.
    _concluded = _finalSequenceStarted = _finalAnimationStarted = false;
    _fleeButton->SetInteractable(true);
    _autoplayButton->SetInteractable(true);
    for (Hero* hero : BattleHeroes()) hero->PreventManaPulse = false;
    ApplySpecialActions(specialActions);
}

// Handles the records here instead of through ApplySpecialActions, so only mana, healing and the
// ethereal notice are shown for them; other kinds change nothing except through their side
// effects.
Routine BattleViewController::ApplyBombDefuseEffects(Position bombPosition, SpecialActions bombEffects) {
    // The tile may already be gone, in which case only its animation is left out.
    if (GridElement* tile = GetTile(bombPosition)) PlayCustomMatchAnimationIfNeeded(*tile);
    for (const SpecialAction& action : bombEffects) {
        Character& hero = GetCharacter(*action->Target);
        if (action->AttackNotification == AttackNotificationType::Ethereal) {
            hero.ShowEthereal(-1, true);
        } else if (action->SpecialEffect == SpecialEffectType::AddMana) {
            hero.SetMana(*action);
        } else if (action->SpecialEffect == SpecialEffectType::Heal) {
            hero.Heal(*action, true);
        }
        // Applied for an ethereal hero as well. Passing false leaves out the side effects of these
        // side effects.
        if (!action->SideEffects.empty()) ApplySpecialActions(action->SideEffects, false);
    }
    // Nothing above waits, and this statement is what makes the function a coroutine; without it,
    // it would have to return a Routine itself.
    co_return;
}

// The order is shake, explosion, hits, removal. The tile has to stay until the end of the
// explosion because it is both the source and the anchor of the effect. There must be a tile at
// the position, since it is used without a test.
Routine BattleViewController::ApplyBombExplosionEffects(Position bombPosition, std::vector<AttackInfo> attacks) {
    const Handle<GridElement> tile = GetTile(bombPosition);
    co_yield WaitForUnscaledSeconds(0.2f);
    co_yield tile->Shake(0.4f);

    const LevelPropertyTable& properties = _activity->LevelProperties();
    const auto* property = properties.TryGetValue(LevelPropertyType::CodeElements);
    // Code elements take precedence over bombs when a level has both. One of the two must be
    // present, because its id picks the look below.
    if (!property) property = properties.TryGetValue(LevelPropertyType::Bombs);
    const auto look = ClientConfig().BombLevelProperties.Get(engine::Existing(property)->Id);
    if (look && look->BombExplosionAnimation) {
        Play({look->BombExplosionAnimation,
              {.Source = tile, .TintGradient = GradientDefinitions::GetElementGradient(tile->Element)},
              tile->Anchor()});
        ZorAudio::PlaySound(look->BombExplosionAudio.empty() ? "battle_bomb_explosion" : look->BombExplosionAudio);
        // The hits wait for the whole explosion. Without a look or an animation they follow the
        // shake directly.
        co_yield WaitForUnscaledSeconds(AnimationRoot::Of(*look->BombExplosionAnimation).Duration());
    }

    for (const AttackInfo& attack : attacks) {
        Character& hero = GetCharacter(*attack.Target);
        if (attack.AttackNotification == AttackNotificationType::Ethereal) {
            hero.ShowEthereal(-1, true);
        } else {
            // Mana is set to its value after the attack, not changed by a difference. `ManaPoints`
            // only tells whether there is anything to set, and an ethereal hero keeps his mana as
            // shown.
            if (attack.ManaPoints != 0) hero.SetMana(attack.TargetManaAfterAttack);
            HitCharacter(hero, attack, {.ForceFlash = true});
        }
        if (!attack.SideEffects.empty()) ApplySpecialActions(attack.SideEffects, false);
    }
    RemoveTile(bombPosition);
}

// Moves the bar and, if there are records, plays the support attack. `warRules` is a plain pointer
// read after several waits, so what it points to must outlive the routine.
Routine BattleViewController::UpdateAllianceWarRevengeAttack(int32_t currentRevengeAttackMana,
                                                             SpecialActions specialActions,
                                                             const WarRuleConfiguration* warRules) {
    _battleSlider->UpdateBattleSlider(currentRevengeAttackMana);
    if (specialActions.empty()) co_return;
    // Weapons, then hero actions, then remaining battle actions are allowed to finish, so the
    // title does not cover them. Each wait is bounded by `WaitTimeout`, so a task that hangs
    // cannot hold the battle for good.
    co_yield TaskManager::WaitForTagToFinish(_fireWeaponsTag, "WaitForWeapons", WaitTimeout, true);
    co_yield TaskManager::WaitForTagToFinish(_heroActionTag, "WaitingForHeroActions", WaitTimeout, true);
    _comboText->Hide();
    co_yield TaskManager::WaitForTagToFinish(_battleActionTag, "FillableSliderTag", WaitTimeout, true);
    co_yield NextFrame{};

    ShowElementsAsActive(false);
    const std::shared_ptr<Task> title =
        TaskManager::Run("WarningTitle", this,
                         ShowTitle("alliance.war.rules_name." + warRules->Id, _warningTitle->Color(),
                                   _warningTitle->GradientTopColor(), _warningTitle, _warningTitlePanel));
    co_yield TaskManager::WaitForTaskToFinish(title, "WarningTitle", WaitTimeout);

    // The bar stays at its reached value while the title is shown and drops to 0 as the attack
    // begins.
    _battleSlider->UpdateBattleSlider(0);
    const WarEnemySupportType type = warRules->EnemySupportType;
    // Any type other than arrows and heal gets the buff animation, including one added later.
    const auto support = std::make_shared<BattleAnimationData>(
        type == WarEnemySupportType::Arrows ? Animations().AllianceWarRevengeArrows
        : type == WarEnemySupportType::Heal ? Animations().AllianceWarRevengeHeal
                                            : Animations().AllianceWarRevengeBuff);
    // There is no caster, so tints fall back to the "Fire" gradient of CasterGradient. The task is
    // awaited here rather than run on its own, so the routine ends only after the records have
    // been applied.
    co_yield ApplySpecialActionAndPlayAnimationTask(nullptr, support, specialActions, false);
    co_yield WaitForUnscaledSeconds(1);
}

Routine BattleViewController::UpdateEventSpecialMana(int32_t currentEventSpecialMana) {
    _battleSlider->UpdateBattleSlider(currentEventSpecialMana);
    // A short pause so that the change of the bar can be seen before the routine ends.
    co_yield WaitForUnscaledSeconds(0.2f);
}

}  // namespace morvik

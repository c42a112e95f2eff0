// The icons of a battler's status effects, and his minions.
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle_views/battlers/character.h"
#include "screens/battle_views/battlers/minion.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

void Character::AddStatusEffect(const StatusEffectConfiguration& config, int32_t key, bool showText,
                                bool isMinionEffect, int32_t delayFrames) {
    // A dead battler still takes passive effects. A key that was removed or is already on show is
    // ignored, so adding the same effect twice does no harm.
    if ((!IsAlive() && !config.IsPassive()) || _removedStatusEffectKeys.contains(key) || _statusEffects.contains(key))
        return;
    // A view that is not active in the tree gets its icon straight away, without the delay and
    // without the text.
    if ((!showText && delayFrames == 0) || !Owner().ActiveInTree()) return CreateAndAddStatusEffectIcon(config.Id, key);
    // The tag lets RemoveAllStatusEffects stop additions that still wait. The task keeps only a
    // pointer to the configuration, which therefore has to outlive the delay.
    TaskManager::Run("AddStatusEffect", this, AddStatusEffectLater(&config, key, showText, isMinionEffect, delayFrames),
                     {AddStatusEffectTag});
}

Routine Character::AddStatusEffectLater(const StatusEffectConfiguration* config, int32_t key, bool showText,
                                        bool isMinionEffect, int32_t delayFrames) {
    for (int32_t frame = 0; frame < delayFrames; frame++) co_yield NextFrame{};
    // Everything is checked again, because during the wait the key may have been removed or shown
    // by another call. The instance must still have the effect too, so one that the rules have
    // already ended gets no icon.
    if (_removedStatusEffectKeys.contains(key) || _statusEffects.contains(key) || !Instance().HasStatusEffectKey(key))
        co_return;
    CreateAndAddStatusEffectIcon(config->Id, key);

    const std::string name = Language::GetStatusEffectNameKey(*config);
    if (!showText || !Language::HasText(name)) co_return;
    // Several minions may bring the same kind of effect in one go: three of them add three icons
    // but a single text, until ClearShownMinionEffects is called.
    if (isMinionEffect && !_shownMinionEffects.insert(config->StatusEffect()).second) co_return;
    AddDamageText({.TextKey = name,
                   .Type = GetStatusEffectBattleTextType(*config),
                   .IsHeroText = !IsEnemy(),
                   .IsInfoText = true,
                   .NextTextDelay = 0.1f});
}

void Character::CreateAndAddStatusEffectIcon(const std::string& configId, int32_t key) {
    const StatusEffectClientData* look = FindClientData(_clientConfig->StatusEffectsClientData(), configId);
    const StatusEffectInstance* effect = Instance().GetStatusEffectInterface(key);
    StatusEffect& icon =
        _clientConfig->BattleOnlyConfig().Templates.StatusEffect->Instantiate<StatusEffect>(_statusEffectsGrid.Get());
    // Without client data the fallback icon is used and the counter is shown. The counter is 0 if
    // the instance no longer has the effect or the data hides it.
    icon.Init(look ? look->Icon : CommonIcons::GetMissingGraphicsIcon(),
              effect && (!look || look->ShowCounter) ? effect->TurnsLeft : 0, true);
    _statusEffects[key] = icon;
    // The new effect may block mana or start the possession pulse, so the mana bar is drawn again.
    UpdateManaUi();
    UpdateCharacter();
}

void Character::AddStatusEffectsIfNeeded() {
    for (const StatusEffectInstance* effect : Instance().GetStatusEffects()) {
        if (effect->IsPassive() && !effect->PassiveVisible()) continue;
        if (effect->IsPassive()) _removedStatusEffectKeys.erase(effect->Key);  // it comes back with a revival
        // With no text and no delay the icon is created within this call. Keys already on show are
        // skipped, so this can be called repeatedly.
        AddStatusEffect(effect->Configuration, effect->Key, false, false, 0);
    }
}

BattleTextType Character::GetStatusEffectBattleTextType(const StatusEffectConfiguration& config) {
    switch (config.Buff) {
        case BuffType::MinorDebuff:
        case BuffType::MajorDebuff: return BattleTextType::Debuff;
        case BuffType::MinorBuff:
        case BuffType::MajorBuff: return BattleTextType::Buff;
        case BuffType::StackBuff: return BattleTextType::StackBuff;
        default: return BattleTextType::StackDebuff;
    }
}

void Character::RemoveStatusEffect(int32_t key) {
    // The key is noted even if there is no icon yet, which makes an AddStatusEffectLater that is
    // still waiting for it give up.
    _removedStatusEffectKeys.insert(key);
    const auto icon = _statusEffects.extract(key);
    if (!icon) return;
    icon.mapped()->Owner().Destroy();
    UpdateManaUi();
    UpdateCharacter();
}

// On init every icon goes. Otherwise passive effects stay, and before a revival so does everything
// that the instance still has; icons whose effect has left the instance go in each case.
void Character::RemoveAllStatusEffects(bool markedForRevive, bool isInit) {
    std::erase_if(_statusEffects, [&](const auto& icon) {
        const StatusEffectInstance* effect = Instance().GetStatusEffectInterface(icon.first);
        if (effect && !isInit && (effect->IsPassive() || markedForRevive)) return false;
        // The key of a stack stays usable, so that it can be shown again; other keys are barred
        // from coming back.
        if (!effect || !effect->IsStack()) _removedStatusEffectKeys.insert(icon.first);
        icon.second->Owner().Destroy();
        return true;
    });
    UpdateManaUi();
    UpdateCharacter();
    // Additions still waiting have no icon, so the loop above has not barred their keys, and they
    // would appear after the clearing.
    TaskManager::KillAllWithTag(AddStatusEffectTag);
}

void Character::UpdateStatusEffectCounters() {
    for (const auto& [key, icon] : _statusEffects) {
        // An icon whose effect the instance has already lost keeps its last count until it is
        // removed.
        if (const StatusEffectInstance* effect = Instance().GetStatusEffectInterface(key))
            icon->UpdateCounter(effect->TurnsLeft);
    }
}

std::vector<int32_t> Character::ShownStatusEffectKeys() const {
    std::vector<int32_t> keys;
    // The caller gets a copy, so it may remove effects while going through the keys.
    for (const auto& icon : _statusEffects) keys.push_back(icon.first);
    return keys;
}

// ---- minions ----

void Character::CreateMinionsIfNeeded() {
    for (const MinionInstance* minion : Instance().CurrentMinions()) {
        // The -1 means that no minion is replaced.
        if (minion->IsAlive())
            SummonMinion(minion->InstanceId, _clientConfig->GetMinionTemplate(minion->Id()), minion->CurrentHealth,
                         minion->MaxHealth, -1);
    }
}

// The newest stands first.
void Character::SummonMinion(int32_t instanceId, const TemplateRef& art, int32_t currentHealth, int32_t maxHealth,
                             int32_t minionToReplace) {
    // A repeated summon changes nothing, and does not remove the minion to replace either.
    if (CurrentMinions.contains(instanceId)) return;
    KillMinion(minionToReplace);
    const MinionInstance* instance = Instance().GetMinionInstanceWithInstanceId(instanceId);
    Minion& view = _clientConfig->BattleOnlyConfig().Templates.Minion->Instantiate<Minion>(MinionsList.Get());
    view.Init(instance, art, IsEnemy(), currentHealth, maxHealth);
    const auto entry = CurrentMinions.emplace(instanceId, view).first;
    // The rules may be ahead and have lost this minion already; its view is still shown, at the
    // front.
    if (!instance) return view.Owner().SetAsFirstSibling();
    // The map is sorted by id and the view takes the place of the next lower one, pushing it back.
    // With 8 and 3 on show, a 5 takes the place of 3, which gives 8, 5, 3.
    if (entry != CurrentMinions.begin()) view.Owner().SetSiblingIndex(std::prev(entry)->second->Owner().SiblingIndex());
}

void Character::KillMinion(int32_t instanceId) {
    if (const auto minion = CurrentMinions.extract(instanceId)) minion.mapped()->Owner().Destroy();
}

void Character::RemoveAllMinions() {
    CurrentMinions.clear();
    // Destroys whatever hangs under the list, whether or not the map still held it.
    MinionsList->DestroyChildren();
}

void Character::UpdateMinionsHealth(const AttackInfo& record) {
    for (const auto& [id, health] : record.MinionInstanceIdToHealthsAfterAttack) {
        const auto minion = CurrentMinions.find(id);
        if (minion == CurrentMinions.end()) continue;
        minion->second->UpdateCurrentHp(health);
        // The entry leaves the map before the view is destroyed, so a dead minion no longer counts
        // in MinionsCanAbsorbDamage. The loop runs over the record's healths, so taking entries
        // out of CurrentMinions does not disturb it.
        if (!minion->second->Alive()) CurrentMinions.extract(minion).mapped()->Destroy();
    }
}

// The minions must have more health than the hit takes: with 30 and 20 they absorb 49 but not 50.
// It adds up what is shown now, so the answer can change once UpdateMinionsHealth has applied the
// same record.
bool Character::MinionsCanAbsorbDamage(const AttackInfo& record) const {
    int32_t health = 0;
    for (const auto& minion : CurrentMinions) health += minion.second->VisibleHealth();
    return health > record.HealthPoints;
}

void Character::UpdateMinionEffectCounters() {
    for (const auto& [id, view] : CurrentMinions) {
        const MinionInstance* minion = Instance().GetMinionInstanceWithInstanceId(id);
        // Only the first delayed effect is counted down on the view; a minion without one, or one
        // that the instance no longer has, is left as it is.
        if (minion && !minion->GetDelayedEffects().empty())
            view->UpdateTurns(minion->GetDelayedEffects().front()->TurnsRemaining);
    }
}

}  // namespace morvik

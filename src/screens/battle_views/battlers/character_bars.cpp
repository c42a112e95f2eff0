/*
 * Draws a battler's health, armour and mana bars from the values that the view keeps, not from the
 * instance, which may already be further on. A record first has to pass an index check, so that
 * one arriving late cannot turn a bar back; then a setter stores the value and ShowOnBar draws it.
 * Mana ends in UpdateManaUi, which also picks the grey material, the possession pulse and the glow
 * of a ready special. InitBars has to run before records are applied, since it resets the indices
 * and bars that the rest relies on.
 */
#include <numbers>

#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/model/heroes/configuration/character_configuration.h"
#include "screens/battle_views/battlers/hero.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/bars/animated_slider.h"

namespace morvik {

namespace {

// The range is at least 0 to 1, so a battler with a maximum of 0 gets an empty bar and not a range
// without length. The limits go first because the value is computed from the bar's own maximum.
void ShowOnBar(engine::Slider& bar, int32_t value, int32_t maximum) {
    bar.SetLimits(0, static_cast<float>(std::max(maximum, 1)));
    bar.SetValue(Character::SliderValue(static_cast<float>(value), bar.Maximum()));
}

// An equal index passes, so several updates from one record all count. With 7 as the newest, 5 is
// refused and 7 stays, another 7 passes, and 9 passes and becomes the newest.
bool TakeIfNewest(int32_t& newest, const AttackInfo& record) {
    newest = std::max(newest, record.Index);
    return newest == record.Index;
}

}  // namespace

// Values strictly between the ends are squeezed into 3% to 98% of the bar. Of 1000, a value of 1
// is drawn as 30.95 and 999 as 979.05, while 0 and 1000 stay as they are.
float Character::SliderValue(float value, float maximum) {
    return value <= 0 || value >= maximum ? value : 0.03f * maximum + 0.95f * value;
}

bool Character::IsHealthUpdateActionInOrder(const AttackInfo& record) {
    return TakeIfNewest(LastHealthSpecialActionIndex, record);
}
// Mana has an index of its own, so a newer health record does not make an older mana record count
// as outdated.
bool Character::IsManaUpdateActionInOrder(const AttackInfo& record) {
    return TakeIfNewest(_lastManaSpecialActionIndex, record);
}

void Character::InitBars(bool isNewReplacement, bool isBattleStart) {
    const morvik::CharacterInstance& instance = Instance();
    // Indices left from an earlier instance would refuse the records of this one until theirs had
    // caught up.
    LastHealthSpecialActionIndex = _lastManaSpecialActionIndex = _lastMaxHealthSpecialActionIndex = 0;
    SetHealth(isNewReplacement ? instance.BattleMaxHealth : instance.CurrentHealth);
    // This bar shows the part that was lost: with 800 left of 1000 its value is 200, which
    // SliderValue draws as 220.
    if (ReducedMaxLifeSlider) ShowOnBar(*ReducedMaxLifeSlider, MaxHealth() - instance.CurrentMaxHealth, MaxHealth());
    _increaseTrail->SetAlpha(0);
    _decreaseTrail->SetAlpha(0);
    if (SpecialPowerIndicator) SpecialPowerIndicator->SetAlpha(0);

    const bool isElemental = instance.CharacterProperty() == CharacterPropertyType::ElementalArmor;
    const Color armorTint = isElemental
                                ? Lerp(Color::White, _clientConfig->GetHeraldGlowColor(Element()), 0.7f).WithAlpha(1)
                                : Color::White;
    // A callback set by SetArmor for the previous instance could otherwise still play an armour
    // break here.
    ArmorSlider->OnAnimationFinish = nullptr;
    ArmorSlider->Owner().SetActive(false);
    ArmorSlider->SetTint(armorTint);
    if (ArmorIcon) ArmorIcon->SetColor(armorTint);
    // The player's side begins a battle with an empty armour bar even if the instance has armour
    // already; enemies show theirs at once.
    const bool isBare = !IsEnemy() && (isBattleStart || !instance.IsAlive());
    VisibleArmor = isBare ? 0 : std::max(instance.CurrentArmor, 0);
    ShowOnBar(*ArmorSlider, VisibleArmor, MaxArmor());
    ArmorSlider->Owner().SetActive(VisibleArmor > 0);
    OnArmorBarShown(VisibleArmor > 0);
    _armorDepleted->Owner().SetActive(false);

    ResetManaSlider();
    // Without a special power UpdateManaUi returns before it draws, so this line is what leaves
    // such a battler's mana bar empty.
    ShowOnBar(*ManaSlider, 0, MaxMana());
    SetMana(instance.CurrentMana);
}

// ---- health and armour ----

void Character::SetHealth(int32_t health) {
    VisibleHealth = std::max(health, 0);
    ShowOnBar(*LifeSlider, VisibleHealth, MaxHealth());
}

// The maximum comes from the record, because the instance may already hold later reductions.
void Character::SetReducedMaxHealth(const AttackInfo& record) {
    if (ReducedMaxLifeSlider)
        ShowOnBar(*ReducedMaxLifeSlider, MaxHealth() - record.TargetMaxHealthAfterAttack, MaxHealth());
}

void Character::ReduceMaxHealth(const SpecialActionInfo& record) {
    AddDamageText({.TextKey = TextKey::Format("battle.reducemaxhp", record.HealthPoints),
                   .Type = BattleTextType::HeroMissing,
                   .IsHeroText = !IsEnemy(),
                   .StatusEffectId = record.StatusEffectConfigId});
    // The text above appears even for a late record. The two bars are checked separately: a newer
    // hit may have set the health already while this is still the newest change of the maximum.
    if (TakeIfNewest(_lastMaxHealthSpecialActionIndex, record)) SetReducedMaxHealth(record);
    if (IsHealthUpdateActionInOrder(record)) SetHealth(record.TargetHealthAfterAttack);
}

void Character::FlashHealthTrail(bool increase, Color color) {
    const engine::Handle<engine::Image> trail = increase ? _increaseTrail : _decreaseTrail;
    TaskManager::Run("HealthBarChange", this, Task::GenericTween(1.2f, [trail, color](float phase) {
                         // With the default colour the alpha starts at 0.6, peaks at 1 halfway and
                         // returns towards 0.6; at phase 1 the strength is 0, which leaves the
                         // trail at 0.2.
                         const float strength = phase < 1 ? std::sin(phase * std::numbers::pi_v<float>) / 2 + 0.5f : 0;
                         trail->SetColor(color.WithAlpha(Lerp(0.2f, color.a, strength)));
                     }));
}

void Character::SetArmor(int32_t armor) {
    if (std::exchange(VisibleArmor, std::max(armor, 0)) == VisibleArmor) return;
    if (VisibleArmor > 0) {
        ArmorSlider->Owner().SetActive(true);
        OnArmorBarShown(true);
    }
    ShowOnBar(*ArmorSlider, VisibleArmor, MaxArmor());
    if (VisibleArmor > 0) return;
    // A hidden slider has no animation to wait for, so the break shows at once. Otherwise it waits
    // until the bar has drained, and the callback looks at VisibleArmor again because new armour
    // may have come in the meantime.
    if (!ArmorSlider->IsActive()) return ShowArmorBreak();
    ArmorSlider->OnAnimationFinish = [this] {
        if (VisibleArmor < 1) ShowArmorBreak();
    };
}

void Character::ShowArmorBreak() {
    ArmorSlider->Owner().SetActive(false);
    // Switched off before Init and on again after it, so a second break starts anew even if the
    // first is still on screen.
    _armorDepleted->Owner().SetActive(false);
    _armorDepleted->Init(true, {.TintGradient = "White"}, 0);
    _armorDepleted->Owner().SetActive(true);
    ZorAudio::PlaySound(_armorShatteredSound);
    OnArmorBarShown(false);
}

void Character::OnArmorBarShown(bool shown) {
    engine::Transform& grid = _statusEffectsGrid->Transform();
    grid.SetAnchoredPosition({grid.AnchoredPosition().x, StatusEffectsPositionY(shown)});
}

// ---- mana ----

void Character::SetMana(int32_t mana) {
    // Neither clamps the value nor touches the index; only the overload that takes a record checks
    // the order.
    VisibleMana = mana;
    UpdateManaUi();
}

void Character::SetMana(const AttackInfo& record) {
    if (IsManaUpdateActionInOrder(record)) SetMana(record.TargetManaAfterAttack);
}

// Runs after each change of mana and also whenever a status icon comes or goes, since effects
// decide the look too. The effects are read from the instance, the mana from VisibleMana.
void Character::UpdateManaUi() {
    const morvik::CharacterInstance& instance = Instance();
    if (!instance.HasSpecialPower()) return;
    const bool hasSpellSlay = instance.HasStatusEffect(StatusEffectType::SpellSlay);
    const bool pulses = _possessionPulse && _possessionPulse->IsAlive();
    if (hasSpellSlay || instance.HasStatusEffect(StatusEffectType::Possession)) {
        if (!pulses) _possessionPulse = TaskManager::Run("Possess", this, AnimatePossessionPulse());
    } else if (pulses) {
        _possessionPulse->Kill();
    }

    // Which effect blocks depends on the mana: Silence greys only a full bar and ManaFreeze only
    // one that is not full. A silenced battler at 60 of 100 keeps his colour and turns grey at
    // 100.
    const bool blocked =
        MarkedAsDead || (HasFullMana() ? hasSpellSlay || instance.HasStatusEffect(StatusEffectType::Silence)
                                       : instance.HasStatusEffect(StatusEffectType::ManaFreeze));
    ManaSliderFillImage->SetMaterial(blocked ? UiStyles::Instance().GrayscaleMaterial : nullptr);
    ShowOnBar(*ManaSlider, VisibleMana, MaxMana());
    if (!MarkedAsDead) HasFullMana() ? HighlightSpecial() : UnhighlightSpecial();
}

Routine Character::AnimatePossessionPulse() {
    // Restores both colours when the pulse is killed partway through a wave. It holds a handle
    // because the view may be gone by then.
    Task::Current().AddFinalizer([view = engine::Handle<Character>(this)] {
        if (!view || view->MarkedAsDead) return;
        view->ManaSliderFillImage->SetColor(ManaColor);
        view->SetMainColor(NeutralColor);
    });
    while (true) {
        co_yield Task::GenericTween(2, [this](float phase) {
            // Two full waves per tween: 0.5 at phase 0, 1 at 1/8, 0 at 3/8 and 0.5 again at the
            // end, so the loop repeats without a jump.
            const float strength = std::sin(phase * 4 * std::numbers::pi_v<float>) / 2 + 0.5f;
            if (!MarkedAsDead) SetMainColor(Lerp(DefaultColor, Color{0.5f, 0, 0.5f, 0.75f}, strength));
            // At full mana the fill is left to the pulse that ShowManaSliderAnimation plays on the
            // same image.
            if (!HasFullMana()) ManaSliderFillImage->SetColor(Lerp(ManaColor, Color{0.5f, 0.5f, 0.5f, 1}, strength));
        });
        co_yield NextFrame{};
    }
}

// ---- a special that is ready ----

// They have no target: an effect that lasts would keep every hit from flashing the battler.
void Character::InitHighlights() {
    UnhighlightSpecial();
    if (_fullManaFlashHighlight) _fullManaFlashHighlight->Init(true, {.TintGradient = "Fire"}, 0);
    if (!_fullManaHighlight) return;
    _fullManaHighlight->Init(true,
                             {.TintGradient = GradientDefinitions::GetElementGradient(Element()),
                              .MaskableTint = _clientConfig->ElementClientData(Element()).Color},
                             0);
}

void Character::HighlightSpecial() {
    // UpdateManaUi calls this on every update at full mana; without the early return the glow
    // would be synchronised again each time.
    if (std::exchange(ShowingFullManaGlow, true)) return;
    if (_fullManaFlashHighlight) _fullManaFlashHighlight->Owner().SetActive(true);
    if (_fullManaHighlight) _fullManaHighlight->Owner().SetActive(true);
    SyncManaFlashTime();
    OnHighlightSpecial();
}

void Character::UnhighlightSpecial() {
    if (!std::exchange(ShowingFullManaGlow, false)) return;
    ShowSpecialAsReady(false);
    if (_fullManaFlashHighlight) _fullManaFlashHighlight->Owner().SetActive(false);
    if (_fullManaHighlight) _fullManaHighlight->Owner().SetActive(false);
    OnUnhighlightSpecial();
    ResetManaSlider();
}

void Character::ShowSpecialAsReady(bool ready) {
    if (std::exchange(ShowingSpecialAsReady, ready) == ready) return;
    // Also stops the pulse of the fill while the full mana glow itself stays on.
    if (!ready) return ResetManaSlider();
    if (!ShowingFullManaGlow) return;
    SyncManaFlashTime();
    OnShowSpecialReady();
}

// All heroes with full mana pulse in step.
void Character::SyncManaFlashTime() {
    if (!_fullManaHighlight || !Owner().Parent()) return;
    // The first other hero under the same parent that already glows sets the time for both the
    // highlight and the fill; if there is none, the fill starts from 0.
    for (const engine::Object* sibling : Owner().Parent()->Children()) {
        const Character* lead = sibling->Get<Hero>();
        if (!lead || lead == this || !lead->ShowingFullManaGlow) continue;
        _fullManaHighlight->SetPlaybackPosition(lead->_fullManaHighlight->PlaybackPosition());
        const engine::AnimationPlayer* pulse = lead->ManaSliderFillImage->Get<engine::AnimationPlayer>();
        return ShowManaSliderAnimation(pulse && pulse->Current() ? pulse->NormalizedTime() : 0);
    }
    ShowManaSliderAnimation(0);
}

void Character::ShowManaSliderAnimation(float normalizedTime) {
    engine::AnimationPlayer* pulse = ManaSliderFillImage->Get<engine::AnimationPlayer>();
    if (!pulse) return;
    // ResetManaSlider disables the player, so it has to be enabled again before it can play.
    pulse->SetEnabled(true);
    if (pulse->IsActive()) pulse->Play("", normalizedTime);
}

void Character::ResetManaSlider() {
    // The player stops before the colour is set, or it could paint over it.
    if (engine::AnimationPlayer* pulse = ManaSliderFillImage->Get<engine::AnimationPlayer>()) pulse->SetEnabled(false);
    ManaSliderFillImage->SetColor(ManaColor);
}

}  // namespace morvik

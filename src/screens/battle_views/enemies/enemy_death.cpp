// An enemy falls, lingers as a ghost, or comes back.
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/status_effects/specials/death_effects.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

// The order of the checks decides. A normal machine gets the machine death without a prewarm, even
// if its arguments carry a custom animation. Next comes the custom animation, then the table by
// type, where a normal zombie is looked up under Zombie.
EnemyDeathAnimations Enemy::DeathAnimationData() const {
    const BattleAnimations& effects = _clientConfig->BattleOnlyConfig().Animations;
    const EnemyClientData& look = _clientConfig->GetEnemyData(Instance().IdConfig());
    const EnemyType type = EnemyInstance->Configuration().Type;
    const bool isNormal = type == EnemyType::Normal;
    if (isNormal && look.IsMachine) return {nullptr, effects.MachineDeathAnimation.Death};
    if (_arguments.CustomDeathInfo && _arguments.CustomDeathInfo->DeathAnimationData)
        return *_arguments.CustomDeathInfo->DeathAnimationData;
    return effects.EnemyDeathAnimations.at(isNormal && look.IsZombie ? EnemyType::Zombie : type);
}

// Seconds from the start of the death animations to the last flash. With a prewarm of 1 s and a
// flash 0.4 s into the main effect this gives 1.4. The wait for pending texts in AnimateDeath is
// not counted.
float Enemy::LastDeathFlashTime() const {
    const EnemyDeathAnimations death = DeathAnimationData();
    return (death.Prewarm ? AnimationRoot::Of(*death.Prewarm).Duration() : 0) +
           AnimationRoot::Of(*death.Death).LastTargetFlashTime();
}

// Does the clean-up common to every death, then takes one of two ways: an enemy about to revive
// becomes a ghost and stays on screen, with no death task; any other falls through AnimateDeath.
void Enemy::Kill(const TaskTag& taskTag, PlayEffect effectPlayer, BattleViewController& battleView,
                 bool markedForRevive) {
    MarkedAsDead = true;
    RemoveAllStatusEffects(markedForRevive, false);
    UnhighlightSpecial();
    CancelLongPressIfNeeded();
    const auto* revival = Instance().GetFirstStatusEffect<ReviveOnDeathStatusInstance>(StatusEffectType::ReviveOnDeath);
    if (markedForRevive || (revival && revival->WillRevive())) return SetGhostAppearance();
    // A second Kill during the fall must not start a second animation. A task that has ended does
    // not block a new one.
    if (!_deathTask || !_deathTask->IsAlive())
        _deathTask = TaskManager::Run("EnemyDeath", this, AnimateDeath(std::move(effectPlayer), battleView), {taskTag});
}

// The parameters are taken by value, the view as a handle, because this routine goes on over many
// frames after Kill has returned.
Routine Enemy::AnimateDeath(PlayEffect effectPlayer, engine::Handle<BattleViewController> battleView) {
    if (!_texts.Pending.empty()) co_yield WaitForUnscaledSeconds(0.25f);
    Act("fall");
    const BattleSounds& sounds = _clientConfig->Sounds;
    const EnemyDeathAnimations death = DeathAnimationData();
    const bool isGreat = !EnemyInstance->Normal();
    if (isGreat)
        ZorAudio::PlaySound(EnemyInstance->SizeInColumns() < 5 ? sounds.EnemyBossDeathScreamSound
                                                               : sounds.EnemyBossDeathScreamBigSound);
    if (death.Prewarm) co_yield PlayDeathPrewarm(death.Prewarm);

    ZorAudio::PlaySound(isGreat ? sounds.EnemyBossDeathSound : sounds.EnemyNormalDeathSound);
    // Hides the custom ghost image without bringing back the art or the sliders, so that only the
    // effect is left to see.
    if (_arguments.CustomDeathInfo && _arguments.CustomDeathInfo->IsGhost) UpdateCustomGhostAppearance(false, true);
    effectPlayer(death.Death,
                 {.Target = this,
                  .TintGradient = "Fire",
                  .OverrideTargetFlash = _clientConfig->ElementClientData(Element()).DarkColor},
                 Anchor());
    const AnimationRoot& effect = AnimationRoot::Of(*death.Death);
    // The enemy stays visible up to the last flash and fades right after it. For an effect of 1.5
    // s with that flash at 0.6, the waits are 0.6, then 0.2 for FadeOut, then the remaining 0.7.
    // An effect that ends sooner than the fade gives a last wait of 0.
    co_yield WaitForUnscaledSeconds(effect.LastTargetFlashTime());
    co_yield FadeOut();
    co_yield WaitForUnscaledSeconds(std::max(effect.Duration() - effect.LastTargetFlashTime() - 0.2f, 0.0f));

    // Must come before the replacement: that can call Revive, which kills whatever task is held
    // here, and at this point it would be the very routine that is running.
    _deathTask = nullptr;  // a revival from here on is its own doing
    ReplaceCharacterIfNeeded(EnemyInstance->OriginalEnemy(), *battleView, BattleRules(), false);
    // Checked again, since the replacement may just have revived the enemy. A ghost keeps its
    // object active as well.
    if (MarkedAsDead && !Instance().IsGhost()) Owner().SetActive(false);
}

// Holds no co_yield, so the sound and the overlay start at the call itself; only the returned wait
// takes time.
Routine Enemy::PlayDeathPrewarm(EffectRef prewarm) {
    ZorAudio::PlaySound(_clientConfig->Sounds.EnemyBossDeathPrewarmSound);
    if (_overlay) _overlay->Owner().Destroy();
    _overlay = prewarm->Instantiate<AnimationRoot>(_targetAnchor.Get());
    // Two columns are the natural size and each further one adds a quarter: 4 columns give 1.5, a
    // single one 0.75.
    _overlay->Transform().SetLocalScale(1 + 0.25f * static_cast<float>(EnemyInstance->SizeInColumns() - 2));
    _overlay->Init(true, {.Target = this}, 0);
    return WaitForUnscaledSeconds(_overlay->Duration());
}

// Changes the look at once and returns a tween for the rest. Its 0.2 s are the same 0.2 that
// AnimateDeath takes off its last wait, so the two must change together. Revive turns the untinted
// pictures, the material and the fill color back.
Routine Enemy::FadeOut() {
    FadingOut = true;
    for (const auto& picture : _untinted) picture->SetEnabled(false);
    SetArtMaterial(UiStyles::Instance().DeathMaterial);
    _healthSliderFillImage->SetColor({0, 0, 0, 0.65f});
    _decreaseTrail->SetColor({0, 0, 0, 0.65f});
    return Task::GenericTween(0.2f, [this, from = _podium->Transform().LocalScale().x](float phase) {
        SetAlpha(1 - phase);
        _podium->Transform().SetLocalScale(Lerp(from, 1.0f, phase));
    });
}

void Enemy::SetArtMaterial(const std::shared_ptr<engine::Material>& material) {
    for (const auto& picture : _images) picture->SetMaterial(material);
}

void Enemy::SetAlpha(float alpha) {
    _alphaGroupBack->SetAlpha(alpha);
    _alphaGroupFront->SetAlpha(alpha);
}

// ---- ghosts ----

void Enemy::SetGhostAppearance() {
    // The custom ghost appears only if it has a sprite and the next revival comes from the status
    // effect it was made for. Otherwise the enemy keeps its own art and is merely recolored.
    const CustomEnemyDeathInfo* custom = _arguments.CustomDeathInfo.get();
    if (custom && custom->GhostSprite && Instance().IsNextReviveStatusEffect(custom->ReviveStatusEffectId))
        return UpdateCustomGhostAppearance(true, false);
    MainColorOverride = EtherealColor;
    ReleaseAllColors();
}

// Chooses between three looks: (true, false) shows the ghost image alone, (false, true) shows
// neither, (false, false) shows the enemy himself. CustomDeathInfo must be set, which each caller
// checks first. AnimateDeath and Revive later read the IsGhost stored here.
void Enemy::UpdateCustomGhostAppearance(bool isGhost, bool hideImage) {
    CustomEnemyDeathInfo& custom = *_arguments.CustomDeathInfo;
    custom.IsGhost = isGhost;
    const bool himself = !isGhost && !hideImage;
    _sliders->SetActive(himself);
    _artParent->SetActive(himself);
    _customGhostImage->Owner().SetActive(isGhost);
    if (const std::function<void()> tell = isGhost ? custom.OnSpawnGhost : custom.OnClearGhost) tell();
}

void Enemy::UpdateTurnsToRevive(bool updateTurnCount) {
    CustomEnemyDeathInfo* custom = _arguments.CustomDeathInfo.get();
    if (!custom || !custom->GhostSprite) return;
    // Stops at 0. Without updateTurnCount the number is only written out again.
    if (updateTurnCount) custom->TurnsToRevive = std::max(custom->TurnsToRevive - 1, 0);
    _turnsToReviveText->SetText(std::to_string(custom->TurnsToRevive));
}

// Undoes what Kill, the ghost looks and FadeOut did. The death task goes first, or it could still
// fade the enemy or switch its object off afterwards.
void Enemy::Revive() {
    if (_deathTask) _deathTask->Kill();
    MarkedAsDead = FadingOut = false;
    Act("idle");
    Owner().SetActive(true);
    MainColorOverride = DefaultColor;
    ReleaseAllColors();
    if (_arguments.CustomDeathInfo && _arguments.CustomDeathInfo->IsGhost) UpdateCustomGhostAppearance(false, false);
    // Needed even after the line above: once AnimateDeath has cleared the ghost, IsGhost is false
    // and that call is skipped, while sliders and art are still hidden.
    _sliders->SetActive(true);
    _artParent->SetActive(true);
    for (const auto& picture : _untinted) picture->SetEnabled(true);
    SetArtMaterial(UiStyles::Instance().BattlefieldMaterial);
    _healthSliderFillImage->SetColor(Color::White);
    UpdateTurnsToAttack(EnemyInstance->CurrentTurnsToAttack());
    UpdateManaUi();
    TaskManager::Run("EnemyRevive", this, Task::GenericTween(0.2f, [this](float phase) { SetAlpha(phase); }));
}

void Enemy::ReplaceCharacterIfNeeded(const morvik::CharacterInstance& instance, BattleViewController& battleView,
                                     const BattleConfiguration& battleConfig, bool isNewReplacement) {
    // Compared by address, so the same instance is left alone and another one with equal values
    // still replaces it.
    if (&instance == CharacterInstance) return;
    // Works on a copy, so that what is not changed below carries over to the new character.
    Arguments arguments = _arguments;
    arguments.BattleConfig = &battleConfig;
    arguments.IsNewReplacement = isNewReplacement;
    arguments.IsSpawned = arguments.IsBattleStart = false;
    Owner().SetActive(true);
    // The cast throws if the instance is not an enemy.
    Init(dynamic_cast<const morvik::EnemyInstance&>(instance), *Owner().Parent(), std::move(arguments));
    OnClick = [this, view = engine::Handle<BattleViewController>(battleView)](
                  Character&, const morvik::CharacterInstance&) { view->SetEnemyTarget(*this); };
    // A newcomer with health left ends the death of the one it replaces; one without stays dead.
    if (MarkedAsDead && VisibleHealth > 0) Revive();
}

void Enemy::PlayAnimationWithSound(const PlayEffect& effectPlayer, const EffectRef& animation,
                                   const std::string& soundId) {
    // Without an animation the sound is left out too.
    if (!animation) return;
    effectPlayer(animation, {.Target = this}, Anchor());
    if (!soundId.empty()) ZorAudio::PlaySound(soundId);
}

}  // namespace morvik

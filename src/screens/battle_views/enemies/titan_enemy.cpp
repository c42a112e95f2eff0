/*
 * Gives the common enemy what a wide boss needs: a weak point in one column, damage texts sorted
 * by column and a stunned look. Most overrides let Enemy do its part and then adjust the result.
 * UpdateWeakPoint stores the board column that Hit compares with, and Hit leaves a time from which
 * OnFrame swells the label. Stun switches the whole look in one go and leaves only the podium beam
 * to fade over time.
 */
#include "screens/battle_views/enemies/titan_enemy.h"

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/battle/characters/enemy_instance.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(TitanEnemy) = {
    FIELD(_healthText),
    FIELD(_weakPointIndicator),
    FIELD(_weakPointText),
    FIELD(_stunnedText),
    FIELD(_stunnedExclusionObjects),
    FIELD(_stunnedExclusionImages),
    FIELD(_stunnedExclusionText),
    FIELD(_podiumBeam),
    FIELD(_podiumAnimator),
};

void TitanEnemy::OnInit() {
    // Texts still waiting from an earlier use must not rise over the new titan.
    for (TextQueue& queue : _textsPerColumn) queue.Pending.clear();
    UpdateWeakPoint();
}

void TitanEnemy::UpdateHealth(int32_t health) {
    Enemy::UpdateHealth(health);
    _healthText->SetText(std::to_string(VisibleHealth) + " / " + std::to_string(MaxHealth()));
}

// The caller's second argument is ignored in favor of ShowingSpecialAsReady. The turn counter's
// image shows only while neither kind of attack is ready.
void TitanEnemy::ShowReadyToAttack(bool ready, bool) {
    Enemy::ShowReadyToAttack(ready, ShowingSpecialAsReady);
    TurnsToAttackImage->Owner().SetActive(!ready && !ShowingSpecialAsReady);
}

// The caller's wish for a revival is dropped, so only a ReviveOnDeath status effect can turn a
// titan into a ghost.
void TitanEnemy::Kill(const TaskTag& taskTag, PlayEffect effectPlayer, BattleViewController& battleView, bool) {
    Enemy::Kill(taskTag, std::move(effectPlayer), battleView, false);
    _weakPointIndicator->SetActive(false);
    _stunnedText->SetActive(false);
}

// ---- the weak point ----

void TitanEnemy::UpdateWeakPoint() {
    engine::Transform& marker = _weakPointIndicator->Transform();
    marker.SetAnchoredPosition(
        {ColumnSize * static_cast<float>(EnemyInstance->WeakPointPosition()), marker.AnchoredPosition().y});
    // The marker is placed relative to the titan, but hits name a column of the board. With the
    // left edge at 2000 per mil and weak point 1, this is column 3.
    _weakPointColumn = EnemyInstance->WeakPointPosition() + EnemyInstance->LeftPositionPerMil() / 1000;
}

void TitanEnemy::Hit(const AttackInfo& attack, const HitDetails& details) {
    Enemy::Hit(attack, details);
    // The check for 0 or more matters: a hit without a column and a weak point not yet set can
    // both be -1 and would match.
    if (details.Column >= 0 && details.Column == _weakPointColumn) _lastWeakPointHit = Clock::Current().UnscaledTime();
}

void TitanEnemy::OnFrame() {
    Enemy::OnFrame();
    // Swollen for a tenth of a second after the last such hit; another one in that time starts it
    // anew.
    const bool swollen = _lastWeakPointHit && Clock::Current().UnscaledTime() - *_lastWeakPointHit < 0.1;
    _weakPointText->Transform().SetLocalScale(swollen ? 1.175f : 1);
}

// ---- texts by column ----

void TitanEnemy::AddDamageText(DamageTextParameters parameters) {
    // A text without a column goes to the middle one: size 5 with the left edge at 1000 gives 2 +
    // 1 = 3. The division drops the half, so an even size takes the column right of the center.
    if (parameters.Column < 0)
        parameters.Column = EnemyInstance->SizeInColumns() / 2 + EnemyInstance->LeftPositionPerMil() / 1000;
    // Throws for a column beyond the last queue. The queue is picked before the parameters are
    // moved away.
    TextQueue& queue = _textsPerColumn.at(parameters.Column);
    Enqueue(queue, std::move(parameters));
}

Vector2 TitanEnemy::PlaceText(const DamageTextParameters& text, int32_t stacked) const {
    // The middle in columns of the board: left edge 1000 and size 5 give 3.5. A text in column 3
    // then sits at 0, one in column 1 two columns to the left. Stacked words go down by 60 each,
    // the first staying at 0.
    const float middle = static_cast<float>(EnemyInstance->LeftPositionPerMil()) / 1000 +
                         static_cast<float>(EnemyInstance->SizeInColumns()) / 2;
    return {ColumnSize * (static_cast<float>(text.Column) + 0.5f - middle),
            text.IsInfoText ? -60 * static_cast<float>(stacked - 1) : 0};
}

// ---- stunned ----

void TitanEnemy::Stun(bool stun) {
    // Stores the new state and leaves if it is the old one, so the beam's fade is not restarted.
    if (std::exchange(Stunned, stun) == stun) return;
    _stunnedText->SetActive(stun && !MarkedAsDead);  // shots that were on their way still arrive
    for (const auto& part : _stunnedExclusionObjects) part->SetActive(!stun);
    for (const auto& image : _stunnedExclusionImages)
        image->SetMaterial(stun ? UiStyles::Instance().GrayscaleMaterial : nullptr);
    _stunnedExclusionText->SetColor(stun ? TextColor::StunnedGrey : TextColor::BrightYellow);
    TurnsToAttack->SetColor(stun ? TextColor::StunnedGrey : TextColor::Default);
    TurnsToAttack->SetEffectType(stun ? EffectType::StunnedGrey : EffectType::Outline);
    MainColorOverride = stun ? Color{0, 0, 0, 0.7f} : DefaultColor;
    SetMainColor(NeutralColor);
    FadeBeam();

    const EnemyClientData& look = _clientConfig->GetEnemyData(Instance().IdConfig());
    if (Animator) Animator->SetEnabled(!stun || look.ContinueAnimatingOnStun);
    if (!MarkedAsDead) Act(stun ? "stunned" : "idle");
    ShowReadyToAttack(ShouldShowReadyToAttack(), ShowingSpecialAsReady);
}

// Starts from the beam's present alpha, so a change of state in mid-fade causes no jump. The
// animator is off meanwhile and comes back at the end only if the titan is not stunned.
void TitanEnemy::FadeBeam() {
    if (_beamStunTask) _beamStunTask->Kill();
    _podiumAnimator->SetEnabled(false);
    _beamStunTask = TaskManager::Run("TitanBeam", this,
                                     Task::GenericTween(0.3f, [this, from = _podiumBeam->Color().a](float phase) {
                                         _podiumBeam->SetAlpha(Lerp(from, Stunned ? 0.0f : 1.0f, phase));
                                         if (phase >= 1) _podiumAnimator->SetEnabled(!Stunned);
                                     }));
}

}  // namespace morvik

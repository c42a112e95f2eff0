/*
 * Extends Enemy by overriding its hooks for hits, texts, health and death, and keeps the little
 * state these share: the weak point's column, the time it was last hit and one text queue for each
 * column.
 */
#pragma once

#include <array>

#include "screens/battle_views/enemies/enemy.h"

namespace morvik {

// A giant with a weak point, whose numbers rise over the column that was hit: "templates/battle_views/titan".
class TitanEnemy : public Enemy {
public:
    void UpdateWeakPoint();
    void Stun(bool stun);

    void Hit(const AttackInfo& attackInfo, const HitDetails& details) override;
    void AddDamageText(DamageTextParameters parameters) override;
    void UpdateHealth(int32_t health) override;
    void ShowReadyToAttack(bool ready, bool special) override;
    void Kill(const TaskTag& taskTag, PlayEffect effectPlayer, BattleViewController& battleView,
              bool markedForRevive) override;
    void OnFrame() override;

protected:
    bool HasBossPodium() const override { return true; }
    void OnInit() override;
    float StatusEffectsPositionY(bool withArmor) const override { return withArmor ? 28 : 8; }
    Vector2 PlaceText(const DamageTextParameters& parameters, int32_t stacked) const override;

private:
    void FadeBeam();

    engine::Handle<StyledText> _healthText;
    engine::Handle<engine::Object> _weakPointIndicator, _weakPointText, _stunnedText;
    std::vector<engine::Handle<engine::Object>> _stunnedExclusionObjects;
    std::vector<engine::Handle<engine::Image>> _stunnedExclusionImages;
    engine::Handle<StyledText> _stunnedExclusionText;
    engine::Handle<engine::Image> _podiumBeam;
    engine::Handle<engine::AnimationPlayer> _podiumAnimator;

    // Indexed by board column, 0 to 6, not by the titan's own columns.
    std::array<TextQueue, 7> _textsPerColumn;
    // Stays -1 until UpdateWeakPoint has run, and no hit counts as a weak point hit before that.
    int32_t _weakPointColumn = -1;
    // Kept so that a new fade can stop the one before.
    std::shared_ptr<Task> _beamStunTask;
    // In unscaled seconds, and empty until the first hit on the weak point.
    std::optional<double> _lastWeakPointHit;

    COMPONENT(TitanEnemy, Enemy)
};

}  // namespace morvik

/*
 * Keeps what a hero's card needs on top of Character: the parts of its template, the phases of its
 * movements and the turn its mana was last set for. Init has to come before the steps of a battle,
 * and it may run again on the same card when another hero takes the place. The instance and the
 * configurations are held by plain pointers, so they have to outlive their use here. Tasks for the
 * low health pulse and the flashes are kept within reach, by pointer or by tag, so that a change
 * of state can stop them.
 */
#pragma once

#include "screens/battle_views/battlers/character.h"

namespace morvik {

class CostumeConfiguration;
class StyledText;
namespace engine {
class Sprite;
}

// One of the player's five heroes: a card below the board, "templates/battle_views/hero".
class Hero : public Character {
public:
    // A share of the maximum health. Only values below it count as low.
    static constexpr float LowHealthLimit = 0.3f;

    // Not owned. Null before Init and again after Forget.
    const morvik::HeroInstance* HeroInstance = nullptr;
    // Holds back only the beat of the card's size in OnFrame, not the glow flag itself. Init
    // clears it.
    bool PreventManaPulse = false;

    void Init(std::shared_ptr<engine::Sprite> portrait, const morvik::HeroInstance& hero,
              const BattleClientConfiguration& clientConfig, const BattleConfiguration& battleConfig,
              const CostumeConfiguration& costumeConfig, float columnSize, bool isNewReplacement, bool isBattleStart);
    void Forget() override;
    // With deathResisted the fallen hero is shown as a ghost instead of grey. It has no effect on
    // the look unless dead is true as well.
    void MarkAsDead(bool dead, bool deathResisted);

    void Hit(const AttackInfo& attackInfo, const HitDetails& details) override;
    void Heal(const SpecialActionInfo& action, bool forceFlash) override;
    void AddArmor(const SpecialActionInfo& action, bool forceFlash) override;
    void TriggerDodgeJump() override;
    void TriggerAttackJump();
    void ReplaceCharacterIfNeeded(const morvik::CharacterInstance& instance, BattleViewController& battleView,
                                  const BattleConfiguration& battleConfig, bool isNewReplacement) override;

    // Mana that is still flying when a later turn has set the bar counts no more.
    using Character::SetMana;
    void SetMana(int32_t mana, int32_t currentTurn);
    void SetMana(const AttackInfo& record, int32_t currentTurn);

    bool HasLowHealth(int32_t health) const;
    void ShowLowHealthIndicator(bool show, bool forceAnimationIfNeeded);
    // Forces the update, so the pulse starts anew even when the warning was already showing.
    void ShowLowHealthIndicatorIfNeeded() { ShowLowHealthIndicator(HasLowHealth(VisibleHealth), true); }
    void EnableSpecialIfNeeded(Callback onUseHeroSpecial);
    void ShowNotification(TextKey textKey);  // at most one in 2.5 seconds
    void ComeToFront();
    void ClearHitFlash();
    std::string ToString() const;

    engine::Object& Anchor() const override;
    Color MainColor() const override;
    void SetMainColor(Color color) override;
    using Character::SetMainColor;
    void OnFrame() override;

protected:
    engine::Object* ArtRoot() const override { return &Anchor(); }
    // The status effects sit 14 higher when the armour bar is there.
    float StatusEffectsPositionY(bool withArmor) const override { return withArmor ? 290 : 276; }
    void OnArmorBarShown(bool shown) override;
    void OnHighlightSpecial() override;

private:
    void ShowLook(bool dead, bool ghost);
    void ShowValuesOf(const AttackInfo& record);
    void UpdateNumbers();
    void Fall(const AttackInfo& record);
    Routine PulseLowHealth();

    engine::Handle<engine::Object> _card;  // what jumps and folds
    engine::Handle<engine::Image> _frameBackground, _frame, _lowHealthSliderFrame, _manaBg, _healthBg;
    std::shared_ptr<engine::Sprite> _normalHealthSprite, _lowHealthSprite;
    engine::Handle<StyledText> _healthPoints, _armorPoints;
    float _pressedScale = 0.92f;
    // In seconds. OnFrame divides by it, so it must not be 0.
    float _attackJumpDuration = 0.3f;
    float _attackJumpScale = 1.2f;
    float _attackJumpDistance = 60;
    engine::Handle<engine::Object> _bonusIconsContainer;
    engine::Handle<engine::Image> _familyIcon, _costumeBonusIcon;
    std::string _manaFullSound, _deathSound;

    // Kept so that ReplaceCharacterIfNeeded can call Init again without being given it.
    const CostumeConfiguration* _costumeConfiguration = nullptr;
    std::pair<int32_t, int32_t> _numbersShown;  // health and armour
    bool _showingLowHealthIndicator = false;
    // Moves toward _pressedScale while the pointer is down and back to 1 after.
    float _pressScale = 1;
    // Like the two phases below, 1 when triggered and 0 at rest.
    float _attackJumpPhase = 0;
    float _dodgeJumpPhase = 0;
    float _hitPhase = 0;  // 1 at a hit
    std::optional<double> _lastNotificationTimestamp;
    int32_t _lastManaUpdatedTurn = 0;
    // Held so that the endless pulse can be killed.
    std::shared_ptr<Task> _lowHealthTask;
    // Marks the flashes of Hit, Heal and AddArmor, which Fall stops together.
    TaskTag _heroFlashTag{"HeroFlash"};

    COMPONENT(Hero, Character)
};

}  // namespace morvik

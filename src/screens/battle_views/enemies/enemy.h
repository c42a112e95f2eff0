/*
 * Declares an enemy's view, which adds podium, art, attack counter, ghost and revival to the base
 * character. Init comes before everything else and may be repeated. Battle steps then enter
 * through Hit, Heal, AddArmor and Kill, while the virtual hooks let derived views step in. What
 * moves is held in phase members that calls set and the frame update turns into a pose, so steps
 * that overlap add up instead of replacing each other.
 */
#pragma once

#include "screens/battle_views/battlers/character.h"

namespace morvik {

class CostumeConfiguration;
class LivingFigure;
class StyledText;
struct EnemyDeathAnimations;
namespace engine {
class AnimationPlayer;
class Graphic;
class Material;
class Sprite;
}  // namespace engine

// How the level's properties let one enemy die.
struct CustomEnemyDeathInfo {
    std::shared_ptr<engine::Sprite> GhostSprite;  // there is a custom ghost only with it
    std::function<void()> OnSpawnGhost;
    std::function<void()> OnClearGhost;
    bool IsGhost = false;
    int32_t TurnsToRevive = 0;
    std::string ReviveStatusEffectId;
    std::shared_ptr<const EnemyDeathAnimations> DeathAnimationData;
};

// One enemy on its podium: "templates/battle_views/enemy". Its art arrives from a bundle some frames after Init.
class Enemy : public Character {
public:
    struct Arguments {
        // Init dereferences all three configurations without a check, so each must be set.
        const BattleClientConfiguration* ClientConfig = nullptr;
        const BattleConfiguration* BattleConfig = nullptr;
        const CostumeConfiguration* CostumeConfig = nullptr;
        // The x part is the unit for widths and headroom; y serves only the vertical position.
        Vector2 GridElementSize;
        float FigureScale = 1;  // where the screen has room to spare
        // Cleared by the first AddStatusEffectsIfNeeded, so the effects are held back only once.
        bool IsSpawned = false;
        bool IsNewReplacement = false;
        std::shared_ptr<CustomEnemyDeathInfo> CustomDeathInfo = {};
        bool IsBattleStart = false;
    };

    // Not owned, and null until Init, which is why the frame methods and SetMainColor test it. The
    // instance has to live as long as the view shows it.
    const morvik::EnemyInstance* EnemyInstance = nullptr;
    Vector2 InitialPosition;
    // While set, SetMainColor leaves the podium alone, and for a dead enemy ReleaseColor does
    // nothing.
    bool FadingOut = false;
    // A hit still shakes a stunned enemy, but his figure does not play "hit".
    bool Stunned = false;

    void Init(const morvik::EnemyInstance& enemy, engine::Object& enemiesPanel, Arguments arguments);
    void SetShadow(Color checkerboardTint);
    std::string GetSpecial() const;

    void UpdateTurnsToAttack(int32_t turns);
    // With special set, the attack signs and the counter are hidden whatever ready says. With
    // neither set, the turns image shows if he has an attack.
    virtual void ShowReadyToAttack(bool ready, bool special);
    bool ShouldShowReadyToAttack() const;
    void SetAttackPhase(float phase);  // 1 at the end of the lunge; below 0 he winds up
    void Act(const char* move);        // what his figure can do: "cast", "stunned"

    void Hit(const AttackInfo& attackInfo, const HitDetails& details) override;
    void Heal(const SpecialActionInfo& action, bool forceFlash) override;
    void AddArmor(const SpecialActionInfo& action, bool forceFlash) override;
    // OnFrame runs this down to 0 in half a second, which carries the art 60 units aside and back.
    void TriggerDodgeJump() override { _dodgePhase = 1; }
    void AddStatusEffectsIfNeeded() override;
    // Init, Hit, Heal and AddArmor all pass the displayed health through here, so an override sees
    // each of those changes.
    virtual void UpdateHealth(int32_t health) { SetHealth(health); }

    // ---- death, ghost and revival (enemy_death.cpp) ----

    virtual void Kill(const TaskTag& taskTag, PlayEffect effectPlayer, BattleViewController& battleView,
                      bool markedForRevive);
    float LastDeathFlashTime() const;  // seconds after Kill
    void Revive();
    void UpdateTurnsToRevive(bool updateTurnCount) override;
    void ReplaceCharacterIfNeeded(const morvik::CharacterInstance& instance, BattleViewController& battleView,
                                  const BattleConfiguration& battleConfig, bool isNewReplacement) override;
    void PlayAnimationWithSound(const PlayEffect& effectPlayer, const EffectRef& animation, const std::string& soundId);

    using Character::SetMainColor;
    engine::Object& Anchor() const override { return *_targetAnchor; }
    Color MainColor() const override { return _mainColor; }
    void SetMainColor(Color color) override;
    void ReleaseColor(AnimationRoot& owner) override;
    void OnFrame() override;
    void OnLateFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    virtual bool HasBossPodium() const;
    // Called towards the end of Init, when art, podium and counters are set up but before the
    // first UpdateHealth.
    virtual void OnInit() {}
    engine::Object* ArtRoot() const override { return _artParent.Get(); }
    float StatusEffectsPositionY(bool withArmor) const override { return withArmor ? 55 : 35; }
    void OnHighlightSpecial() override { ShowSpecialAsReady(true); }
    void OnUnhighlightSpecial() override;
    void OnShowSpecialReady() override;

    engine::Handle<StyledText> TurnsToAttack;
    engine::Handle<engine::Image> TurnsToAttackImage;
    engine::Handle<engine::AnimationPlayer> Animator;  // of the art, if it has one

private:
    float Width() const;
    float Nearness() const;
    float Headroom() const;
    void InitPodium();
    void InitFog();
    void InitBarrier();
    void PlayAppearingOverlay();
    void SetAppearance();
    void ShowStillArt(const std::shared_ptr<engine::Sprite>& sprite, float scale, float yOffset);
    void ShowMovingArt(const engine::Template& art, float scale, float yOffset);
    void TakeArt(engine::Object& art, Vector2 shape, float scale);
    void TintPodium(Color color);
    BattleTextType ShowAttackStrength(const AttackInfo& attackInfo, const HitDetails& details);
    bool HandleTurnsToAttackIfDead(int32_t health);

    EnemyDeathAnimations DeathAnimationData() const;
    Routine AnimateDeath(PlayEffect effectPlayer, engine::Handle<BattleViewController> battleView);
    Routine PlayDeathPrewarm(EffectRef prewarm);
    Routine FadeOut();
    void SetGhostAppearance();
    void UpdateCustomGhostAppearance(bool isGhost, bool hideImage);
    void SetArtMaterial(const std::shared_ptr<engine::Material>& material);
    void SetAlpha(float alpha);

    // Init moves the front group out to the enemies' panel, so OnDestroyed has to remove it
    // separately.
    engine::Handle<engine::CanvasGroup> _alphaGroupBack, _alphaGroupFront;
    engine::Handle<engine::Object> _sliders, _targetAnchor, _barrier, _podium, _lightBeam, _artParent;
    std::vector<engine::Handle<engine::Object>> _fogTransforms;
    std::vector<engine::Handle<engine::Image>> _barrierShields;
    engine::Handle<engine::Image> _familyImage, _costumeBonusImage, _podiumHighlight, _enemyShadow;
    engine::Handle<engine::Image> _turnsToAttackFrame, _customGhostImage;
    engine::Handle<AnimationRoot> _fogAnimation, _readyToAttackHighlight, _specialReadyFlash;
    engine::Handle<engine::Object> _readyToAttackIndicator, _readyToAttackCounter, _specialReadyParent;
    engine::Handle<StyledText> _turnsToReviveText;
    float _pressedScale = 0.94f;

    Arguments _arguments;
    std::shared_ptr<Task> _deathTask;
    int32_t _initCount = 0;  // art that was asked for by an earlier Init is dropped
    engine::Handle<engine::Object> _animatedImage;
    // TakeArt looks it up anew at each change of art; it is null if the art holds no image.
    engine::Handle<LivingFigure> _figure;
    engine::Handle<AnimationRoot> _overlay;                  // of his coming or going; it is removed at its end
    std::vector<engine::Handle<engine::Graphic>> _images;    // what takes the main colour
    std::vector<engine::Handle<engine::Graphic>> _untinted;  // tagged DoNotTint
    // Art that arrives later takes its colour from here, so it matches what an effect has set in
    // the meantime.
    Color _mainColor = NeutralColor;
    Color _podiumColor = Color::White;
    Vector2 _groundPosition;
    float _hitPhase = 0;  // 1 at a hit
    float _randomAnimationDelay = 0;
    // Starts at its resting value of 1, so nothing hops until SetMainColor puts it back to 0.
    float _jumpPhase = 1;
    // Set from outside through SetAttackPhase; unlike its neighbours it does not run out by itself
    // in OnFrame.
    float _attackPhase = 0;
    float _dodgePhase = 0;
    float _pressScale = 1;

    COMPONENT(Enemy, Character)
};

}  // namespace morvik

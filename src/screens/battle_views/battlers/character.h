#pragma once

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "engine/input/pointer.h"
#include "rules/battle/board/records/step_records.h"
#include "screens/battle_views/texts/damage_text_parameters.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {

class AnimatedSlider;
class BattleClientConfiguration;
class BattleConfiguration;
class BattleViewController;
class HeroTalentNotification;
class Minion;
class StatusEffect;
class StatusEffectConfiguration;
enum class StatusEffectType : int32_t;
namespace engine {
class CanvasGroup;
class Image;
class Slider;
}  // namespace engine

// What a hit's record does not tell.
struct HitDetails {
    bool PlaySound = false;
    bool Melee = false;
    int32_t Column = -1;  // of a shot
    bool IsHeroMissing = false;
    bool ForceFlash = false;
    std::string StatusEffectId = {};  // that did it
    bool ShowAttackStrength = false;
};

// One battler on the screen. The rules have played the whole turn before any of it is shown, so the view keeps values
// of its own that trail theirs: it takes them from the step records, and never from a record older than one that it
// has shown. It points to its instance and the configurations until Init is called again or Forget is.
class Character : public engine::Component,
                  public ITargetColorController,
                  public engine::PointerDownHandler,
                  public engine::PointerClickHandler,
                  public engine::PointerExitHandler {
public:
    using Callback = std::function<void(Character&, const morvik::CharacterInstance&)>;

    // Tints: below an alpha of 0.5 the art fades, above it the art takes on the colour.
    static constexpr Color NeutralColor{1, 1, 1, 0.5f};
    static constexpr Color DefaultColor{0, 0, 0, 0.5f};  // as the override: none
    static constexpr Color EtherealColor{0, 0, 0, 0.15f};
    static constexpr Color ManaColor = Color::White;

    const morvik::CharacterInstance* CharacterInstance = nullptr;
    bool MarkedAsDead = false;
    bool MarkedAsGhost = false;
    int32_t VisibleHealth = 0;
    int32_t VisibleArmor = 0;
    int32_t VisibleMana = 0;
    int32_t LastHealthSpecialActionIndex = 0;
    bool ShowingFullManaGlow = false;
    bool ShowingSpecialAsReady = false;
    float ColumnSize = 0;
    Color MainColorOverride = DefaultColor;
    std::map<int32_t, engine::Handle<Minion>> CurrentMinions;  // by instance id

    Callback OnClick;
    Callback OnLongPress;
    std::function<void()> OnCancelLongPress;

    // Lets go of the instance, for a view that outlives its battle.
    virtual void Forget();

    // ---- of the instance: as at the end of the turn ----

    const morvik::CharacterInstance& Instance() const { return engine::Existing(CharacterInstance); }
    const BattleConfiguration& BattleRules() const { return engine::Existing(_battleConfig); }
    bool IsEnemy() const;
    bool IsHero() const;
    bool IsBoss() const;
    bool IsAlive() const;  // false without an instance
    ElementType Element() const;
    int32_t Index() const;
    int32_t MaxMana() const;
    int32_t MaxHealth() const;
    int32_t MaxArmor() const;

    // ---- steps ----

    virtual void Hit(const AttackInfo& attackInfo, const HitDetails& details) = 0;
    virtual void Heal(const SpecialActionInfo& action, bool forceFlash) = 0;
    virtual void AddArmor(const SpecialActionInfo& action, bool forceFlash) = 0;
    virtual void TriggerDodgeJump() = 0;
    virtual void ReplaceCharacterIfNeeded(const morvik::CharacterInstance& instance, BattleViewController& battleView,
                                          const BattleConfiguration& battleConfig, bool isNewReplacement) = 0;
    virtual void UpdateTurnsToRevive(bool) {}
    bool ShouldRevive(const SpecialActions& sideEffects) const;

    // ---- bars (character_bars.cpp) ----

    // A record that passes becomes the newest one shown.
    bool IsHealthUpdateActionInOrder(const AttackInfo& record);
    bool IsManaUpdateActionInOrder(const AttackInfo& record);
    void SetHealth(int32_t health);
    void SetArmor(int32_t armor);
    void SetMana(int32_t mana);
    void SetMana(const AttackInfo& record);
    void ReduceMaxHealth(const SpecialActionInfo& record);
    void UpdateManaUi();
    bool HasFullMana() const { return VisibleMana >= MaxMana(); }
    void HighlightSpecial();
    void UnhighlightSpecial();
    void ShowSpecialAsReady(bool ready);
    // Whoever has anything left never shows an empty bar, and who lacks anything never a full one.
    static float SliderValue(float value, float maximum);

    // ---- status effects and minions (character_effects.cpp) ----

    void AddStatusEffect(const StatusEffectConfiguration& config, int32_t key, bool showText, bool isMinionEffect,
                         int32_t delayFrames);
    virtual void AddStatusEffectsIfNeeded();  // icons for those that the instance has now
    void RemoveStatusEffect(int32_t key);     // the key is never shown again
    void RemoveAllStatusEffects(bool markedForRevive, bool isInit);
    void UpdateStatusEffectCounters();
    void UpdateMinionEffectCounters();
    std::vector<int32_t> ShownStatusEffectKeys() const;
    static BattleTextType GetStatusEffectBattleTextType(const StatusEffectConfiguration& config);

    void SummonMinion(int32_t instanceId, const std::shared_ptr<engine::Template>& art, int32_t currentHealth,
                      int32_t maxHealth, int32_t minionToReplace);
    void KillMinion(int32_t instanceId);
    void RemoveAllMinions();
    void UpdateMinionsHealth(const AttackInfo& record);
    bool MinionsCanAbsorbDamage(const AttackInfo& record) const;
    void ClearShownMinionEffects() { _shownMinionEffects.clear(); }

    // ---- floating texts (character_texts.cpp) ----

    virtual void AddDamageText(DamageTextParameters parameters);
    // The word of a notification, if it has one; a dodge also jumps.
    void ShowNotice(AttackNotificationType notification, int32_t column = -1, bool isChainStrikeMiss = false);
    void ShowEthereal(int32_t column, bool allowGhosts);
    void ShowPassiveSkill();
    void ShowTalent();
    static IconType GetStagePropertyIcon(const SpecialActions& sideEffects);

    // ---- being chosen ----

    void ShowAsTarget(bool isPossibleTarget, Callback onSelectAsTarget,
                      std::function<void()> onClickUntargetedCharacter);
    void HideTargetIndicator();
    bool MarkedAsPossibleItemTarget() const;
    engine::Object& IndicatorTransform() const { return *_targetIndicator; }
    Vector3 TargetIndicatorPosition() const;
    void CancelLongPressIfNeeded();

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    void OnPointerExit(engine::PointerEvent& event) override;
    void OnFrame() override;

    // ---- colours ----

    using ITargetColorController::SetMainColor;
    void SetMainColor(AnimationRoot& owner, Color color) override;
    void ReleaseColor(AnimationRoot& owner) override;
    void ReleaseAllColors();
    bool ColorReservedByAnimationRoots() const { return !_mainColors.empty(); }
    engine::Object* GetDescendant(const std::string& name) override;
    bool IsOnBattlefield() const override { return IsEnemy(); }

protected:
    // The texts that wait for one place, and the task that shows them.
    struct TextQueue {
        std::deque<DamageTextParameters> Pending;
        std::shared_ptr<Task> Showing;
    };

    void Init(const morvik::CharacterInstance& instance, const BattleClientConfiguration& clientConfig,
              const BattleConfiguration& battleConfig, float columnSize, bool isNewReplacement, bool isBattleStart);

    virtual engine::Object* ArtRoot() const = 0;
    virtual float StatusEffectsPositionY(bool withArmor) const = 0;
    virtual void OnArmorBarShown(bool shown);
    virtual void OnHighlightSpecial() {}
    virtual void OnUnhighlightSpecial() {}
    virtual void OnShowSpecialReady() {}
    // `stacked` counts the texts that are rising from the same place, this one included.
    virtual Vector2 PlaceText(const DamageTextParameters& parameters, int32_t stacked) const;

    bool HasColorOverride() const { return MainColorOverride != DefaultColor; }
    void Flash(std::string debugId, Color color, float duration, std::vector<TaskTag> tags = {});
    void FlashHealthTrail(bool increase, Color color = {0, 0.8f, 0.8f, 1});
    void SetReducedMaxHealth(const AttackInfo& record);
    void ResetManaSlider();
    void ShowBonusIcons(engine::Image& family, engine::Image& costumeBonus, const class CostumeConfiguration& costumes);
    void PreloadSpecials() const;
    static void PreloadSound(const std::string& group);

    void Enqueue(TextQueue& queue, DamageTextParameters parameters);
    void ShowInfo(TextKey key, BattleTextType type, int32_t column = -1);
    void ShowValue(int32_t points, BattleTextType type, int32_t column, const std::string& statusEffectId,
                   IconType icon = IconType::MissingGraphics, bool isFriendly = false);

    engine::Handle<engine::Image> Image;
    engine::Handle<engine::Object> MinionsList;
    engine::Handle<engine::Slider> LifeSlider;
    engine::Handle<engine::Object> ManaContainer;
    engine::Handle<engine::Image> ManaSliderFillImage;
    engine::Handle<engine::Object> DamageInfoTransform;
    engine::Handle<engine::Image> _healthSliderFillImage;
    engine::Handle<engine::Image> _decreaseTrail;
    engine::Handle<engine::Object> _targetIndicator;

    const BattleClientConfiguration* _clientConfig = nullptr;
    const BattleConfiguration* _battleConfig = nullptr;
    bool IsPointerDown = false;
    TextQueue _texts;

private:
    void InitBars(bool isNewReplacement, bool isBattleStart);
    void InitHighlights();
    void ShowCombinedColor();
    void UpdateCharacter();
    void ShowArmorBreak();
    void SyncManaFlashTime();
    void ShowManaSliderAnimation(float normalizedTime);
    Routine AnimatePossessionPulse();
    Routine AnimateEthereal();
    Routine AddStatusEffectLater(const StatusEffectConfiguration* config, int32_t key, bool showText,
                                 bool isMinionEffect, int32_t delayFrames);
    void CreateAndAddStatusEffectIcon(const std::string& configId, int32_t key);
    void CreateMinionsIfNeeded();
    Routine ShowPendingDamageTexts(TextQueue* queue);
    bool IsThrottled(const DamageTextParameters& parameters) const;
    engine::Object* TextLayer() const;

    engine::Handle<engine::Object> _statusEffectsGrid;
    engine::Handle<engine::Slider> ReducedMaxLifeSlider;
    engine::Handle<engine::Slider> ManaSlider;
    engine::Handle<engine::Image> _increaseTrail;
    engine::Handle<engine::Image> ArmorIcon;
    engine::Handle<AnimatedSlider> ArmorSlider;
    engine::Handle<engine::Object> TextsTransform;
    engine::Handle<HeroTalentNotification> _heroTalentNotification;
    engine::Handle<engine::CanvasGroup> SpecialPowerIndicator;
    // Hidden until they play.
    engine::Handle<AnimationRoot> _fullManaFlashHighlight;
    engine::Handle<AnimationRoot> _fullManaHighlight;
    engine::Handle<AnimationRoot> _armorDepleted;
    std::string _armorShatteredSound;

    std::map<int32_t, engine::Handle<StatusEffect>> _statusEffects;  // by key
    std::set<int32_t> _removedStatusEffectKeys;
    std::set<StatusEffectType> _shownMinionEffects;
    std::vector<std::pair<int32_t, Color>> _mainColors;  // by the effect's instance id, in the order of their coming
    std::map<std::string, engine::Handle<engine::Object>> _descendantCache;
    std::map<BattleTextType, double> _infoTextToLastShownTimeStamp;
    std::array<std::vector<std::shared_ptr<Task>>, 2> _risingTexts;  // from TextsTransform and DamageInfoTransform
    int32_t _lastManaSpecialActionIndex = 0;
    int32_t _lastMaxHealthSpecialActionIndex = 0;
    bool _isLongPress = false;
    bool _isClickDiscarded = false;
    double _pointerDownTime = 0;
    std::shared_ptr<Task> _possessionPulse;
    std::shared_ptr<Task> _animateEtherealTask;
    TaskTag AddStatusEffectTag{"AddStatusEffect"};

    COMPONENT(Character, engine::Component)
};

void RegisterBattleViewTypes();

}  // namespace morvik

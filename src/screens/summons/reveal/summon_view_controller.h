#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "rules/common/entity.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/presentation/tiles/rarity_stars.h"
#include "ui/toolkit/animation/animation_element.h"
#include "ui/toolkit/audio/zor_play_result.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine
class CustomButton;
class HeroClientData;
class HeroConfiguration;
class StyledText;
class SummonActivity;

// The place of a revealed hero or weapon, which effects flash and scale. It is unseen until one does.
class SummonEntity : public engine::Component, public ITargetColorController, public ITargetTransformController {
public:
    static constexpr float StaticWidth = 800;

    const engine::Handle<engine::Image>& Image() const { return _image; }
    void SetSprite(SpriteRef sprite, const HeroClientData* data);
    void SetAnimatedHero(const HeroClientData& heroClientData);  // a hero with a still picture only clears the last one

    engine::Object* GetDescendant(const std::string&) override { return nullptr; }
    engine::Object& Anchor() const override;
    Color MainColor() const override;
    void SetMainColor(Color color) override;
    void SetMainColor(AnimationRoot&, Color color) override { SetMainColor(color); }
    void ReleaseColor(AnimationRoot&) override { SetMainColor(MainColor().WithAlpha(0)); }
    bool IsOnBattlefield() const override { return false; }
    engine::Transform& TargetTransform() const override;

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Object> _animationParent;
    std::vector<engine::Handle<engine::Image>> _images;  // of an animated hero

    COMPONENT(SummonEntity, engine::Component)
};

// The sound of a rarity's effect. It ends with the effect, so that skipped ones do not pile up.
class SummonFanfare : public engine::Component {
protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string _sound;
    ZorPlayResult _playing;

    COMPONENT(SummonFanfare, engine::Component)
};

// Plays the opening while the draw is on its way, then reveals one thing after the other.
class SummonViewController : public engine::Component {
public:
    static constexpr float MinLoopDuration = 1.2f;
    static constexpr float BonusSummonDelay = 1;

    void Prepare(SummonActivity& activity);
    void InitEntities(const std::vector<EntityIdWithAmount>& entities);
    void ShowSummon();
    void CleanupActiveAnimations(bool cleanLoop);
    bool IsClaimShown() const;  // what a single draw gave is claimed where it is revealed

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    using Effect = engine::Handle<AnimationRoot>;

    bool IsStartTaskAlive() const { return _startAnimationTask && _startAnimationTask->IsAlive(); }
    Routine StartAnimationTask();
    void StartLoopAnimation();
    void AnimateEntity();
    void StartNextEntityAnimation();
    void SkipCurrentAnimation();
    Routine RevealEntityTask(EntityIdWithAmount entity, bool first);
    Routine AwaitClaimTask();
    Routine RevealStatsTask(EntityIdWithAmount entity, std::string gradient);
    SummonEntity& LoadHero(const HeroConfiguration& hero, bool isCostumeItem);
    SummonEntity& LoadWeapon(const std::string& weaponId);
    std::function<bool(const SpriteRef&)> WhileCurrent(const std::string& artId);
    void ShowBanner(engine::CanvasGroup& banner, float holdSeconds);
    void StopDrawSounds();
    void FadeOutBackgroundSound();
    static Effect PlayAnimationRoot(const EffectRef& effect, const AnimationProperties& properties,
                                    engine::Object& parent, const engine::Object& anchor, float startTime = 0,
                                    float extraOffsetY = 0);
    static void CleanupAnimationRoot(const Effect& root);

    EffectRef _summonEntityAnimation;
    engine::Handle<SummonEntity> _summonHeroEntity, _summonWeaponEntity;
    engine::Handle<engine::Object> _frontAnimations, _backAnimations, _backgroundParent, _rarityStars;
    std::string _firstDrawSound, _additionalDrawSound, _bonusDrawSound;
    engine::Handle<engine::CanvasGroup> _entityInfoCanvasGroup, _bonusInfoCanvasGroup, _eventInfoCanvasGroup;
    engine::Handle<StyledText> _entityName, _costumeSubtitleText, _rarityText, _eventDrawText;
    engine::Handle<CustomButton> _skipButton, _claimButton;

    engine::Handle<SummonActivity> _activity;
    std::vector<EntityIdWithAmount> _entities;
    int32_t _currentEntityIndex = -1;
    std::string _currentEntityId;  // whose art may still be put in place
    Effect _startAnimationRoot, _loopAnimationRoot, _revealAnimationRoot, _entityAnimationRoot;
    std::shared_ptr<Task> _startAnimationTask, _revealAnimationTask;
    TaskTag _bannerTag{"SummonBanner"};
    RarityStarsController _rarityStarsController;
    ZorPlayResult _backgroundAudio, _firstDrawAudio, _additionalDrawAudio;

    COMPONENT(SummonViewController, engine::Component)
};

}  // namespace morvik

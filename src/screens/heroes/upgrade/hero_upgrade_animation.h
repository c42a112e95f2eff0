#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "engine/scene/object.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/audio/zor_play_result.h"

namespace morvik {

class AnimationRoot;
class CustomButton;
class HeroClientData;
enum class ElementType : int32_t;
namespace engine {
class Image;
}

// The hero or weapon in the middle of the celebration.
class HeroLevelUpSequence : public engine::Component {
public:
    static constexpr float SpriteSize = 512;

    void SetImage(SpriteRef sprite, const HeroClientData* heroData);

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Object> _animationParent;

    COMPONENT(HeroLevelUpSequence, engine::Component)
};

class HeroLevelUpFlyingItem : public engine::Component {
public:
    void SetItemImage(SpriteRef sprite);

private:
    engine::Handle<engine::Image> _item;

    COMPONENT(HeroLevelUpFlyingItem, engine::Component)
};

// What was given up flies into the upgraded one, a picture for each round of the sequence's loop range.
class HeroUpgradeAnimation : public engine::Component {
public:
    struct Cast {
        Vector3 HeroPosition;  // in the world
        SpriteRef MainSprite;
        std::shared_ptr<const HeroClientData> HeroData;  // none for a weapon
        std::vector<SpriteRef> SacrificedPortraits;
        ElementType Element{};
        bool Ascension = false;
    };

    bool SkippedBeforeEndSound = false;

    std::shared_ptr<Task> Play(Cast cast);  // in place of one that is running
    void Skip();
    void Stop();

    static std::string GetGradient(ElementType element);

private:
    Routine PlayUpgradeAnimationTask();
    Routine PlayUpgradeAnimationFlyingTask();
    engine::Object& Place(const TemplateRef& effect);
    AnimationRoot& Start(engine::Object& effect, engine::Object* source = nullptr);
    void LaunchPortrait(const SpriteRef& portrait);
    void PlayLater(float seconds, std::function<void()> play);
    void CleanupAnimation();

    TemplateRef _upgradeBackground, _upgradeSequence, _upgradeFlyingItem, _upgradeFlyingStartPoint;
    std::string _backgroundLoopSound, _startSound, _hitSound, _endSound, _endSoundAscension;
    float _hitSoundTimeOffset = 0, _endSoundTimeOffset = 0;  // after a portrait's round
    engine::Handle<CustomButton> _skipAnimationButton;

    const TaskTag _animationTag{"HeroUpgradeAnimation"}, _delayedSoundTag{"HeroUpgradeSounds"};
    std::vector<engine::Handle<engine::Object>> _animationInstances;
    Cast _cast;
    ZorPlayResult _backgroundAudio, _endAudio;

    COMPONENT(HeroUpgradeAnimation, engine::Component)
};

}  // namespace morvik

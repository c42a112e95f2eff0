/*
 * Plays the celebration of an upgrade: a background and the upgraded figure are placed at the
 * hero's position, and portraits of what was given up fly in one by one. Play stores the cast and
 * starts two tasks under one tag, one looping the figure's sequence and one launching portraits in
 * the same rhythm, while delayed sounds wait under a second tag. When the main task ends or is
 * killed, its finaliser removes the placed copies, hides the skip button and fades the background
 * sound, so Stop has only to kill the tasks.
 */
#include "screens/heroes/upgrade/hero_upgrade_animation.h"

#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/battle/board/records/element_type.h"
#include "ui/presentation/art/living_figure.h"
#include "ui/presentation/client_data/entity_client_data.h"
#include "ui/presentation/effects/animation_parts.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/presentation/overlay/decorations.h"
#include "ui/toolkit/animation/ui_math.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/graphics/background_image.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(HeroLevelUpSequence) = {FIELD(_image), FIELD(_animationParent)};
COMPONENT_FIELDS(HeroLevelUpFlyingItem) = {FIELD(_item)};
COMPONENT_FIELDS(HeroUpgradeAnimation) = {
    FIELD(_upgradeBackground),
    FIELD(_upgradeSequence),
    FIELD(_upgradeFlyingItem),
    FIELD(_upgradeFlyingStartPoint),
    FIELD(_backgroundLoopSound),
    FIELD(_startSound),
    FIELD(_hitSound),
    FIELD(_endSound),
    FIELD(_endSoundAscension),
    FIELD(_hitSoundTimeOffset),
    FIELD(_endSoundTimeOffset),
    FIELD(_skipAnimationButton),
};

void HeroLevelUpSequence::SetImage(SpriteRef sprite, const HeroClientData* heroData) {
    _animationParent->DestroyChildren();
    const bool animated = heroData && heroData->Animated();
    // Still image and animation exclude each other: an animated hero empties and disables the
    // image. It is sized below all the same, to 768 a side for a scale of 1.5.
    _image->SetEnabled(!animated);
    _image->SetSprite(animated ? nullptr : std::move(sprite));
    LivingFigure::Of(*_image);
    const float scale = heroData ? heroData->Scale : 1;
    _image->Transform().SetSize(Vector2{SpriteSize, SpriteSize} * scale);
    if (animated)
        heroData->Animation->Instantiate<CharacterAnimation>(_animationParent.Get())
            .Configure(false, 0, heroData->YOffset, scale, false);
}

void HeroLevelUpFlyingItem::SetItemImage(SpriteRef sprite) { _item->SetSprite(std::move(sprite)); }

std::string HeroUpgradeAnimation::GetGradient(ElementType element) {
    // This relies on the colours lying in one unbroken run from Red to Purple; an element outside
    // it gets the blue gradient.
    const bool isColor = element >= ElementType::Red && element <= ElementType::Purple;
    return "Element" + std::string(NameOf(isColor ? element : ElementType::Blue));
}

std::shared_ptr<Task> HeroUpgradeAnimation::Play(Cast cast) {
    Stop();  // first: its clean-up hides the skip button
    SkippedBeforeEndSound = false;
    // Skip takes a playing end sound as a sign that the end was reached, so one left from the last
    // run must be forgotten.
    _endAudio = nullptr;
    _cast = std::move(cast);
    _skipAnimationButton->OnClick = [this] { Skip(); };
    _skipAnimationButton->Owner().SetActive(true);
    BehaviourExtension::StartTask(*this, PlayUpgradeAnimationFlyingTask(), {_animationTag});
    return BehaviourExtension::StartTask(*this, PlayUpgradeAnimationTask(), {_animationTag});
}

void HeroUpgradeAnimation::Skip() {
    // This has to be settled before Stop, which ends the tasks asked about here and sets off
    // finalisers that read the flag.
    SkippedBeforeEndSound = TaskManager::IsTaskWithTagRunning(_animationTag) && !(_endAudio && _endAudio->Playing());
    Stop();
}

void HeroUpgradeAnimation::Stop() {
    TaskManager::KillAllWithTag(_delayedSoundTag);
    TaskManager::KillAllWithTag(_animationTag);
}

engine::Object& HeroUpgradeAnimation::Place(const TemplateRef& effect) {
    engine::Object& copy = effect->Instantiate(&Owner());
    copy.Transform().SetPosition(_cast.HeroPosition);
    _animationInstances.emplace_back(copy);
    return copy;
}

AnimationRoot& HeroUpgradeAnimation::Start(engine::Object& effect, engine::Object* source) {
    AnimationRoot& root = *effect.Get<AnimationRoot>();
    AnimationProperties properties{.TintGradient = GetGradient(_cast.Element)};
    if (source) properties.Source = *source->Get<TargetImage>();
    root.Init(true, properties, 0);
    effect.SetActive(true);
    return root;
}

Routine HeroUpgradeAnimation::PlayUpgradeAnimationTask() {
    // The finaliser holds a handle, because the component may be gone by the time the task ends.
    Task::Current().AddFinalizer([self = engine::Handle(this)] {
        if (self) self->CleanupAnimation();
    });
    _backgroundAudio = ZorAudio::PlaySound(_backgroundLoopSound);

    engine::Object& background = Place(_upgradeBackground);
    background.SetAsFirstSibling();
    Start(background);
    engine::Object& figure = Place(_upgradeSequence);
    figure.SetSiblingIndex(2);
    figure.Get<HeroLevelUpSequence>()->SetImage(_cast.MainSprite, _cast.HeroData.get());
    AnimationRoot& sequence = Start(figure);

    const AnimationLoopRange& loop = *figure.Get<AnimationLoopRange>();
    co_yield Task::WaitForSeconds(loop.EndTime);
    // The first wait already covers one pass of the loop, so n portraits need n - 1 rewinds. With
    // a loop from 1 to 3 s, a sequence of 5 s and three portraits, the whole takes 3 + 2 + 2 + 2 =
    // 9 s.
    for (size_t further = 1; further < _cast.SacrificedPortraits.size(); further++) {
        sequence.SetPlaybackPosition(loop.StartTime);
        co_yield Task::WaitForSeconds(loop.EndTime - loop.StartTime);
    }
    co_yield Task::WaitForSeconds(sequence.Duration() - loop.EndTime);
}

Routine HeroUpgradeAnimation::PlayUpgradeAnimationFlyingTask() {
    ZorAudio::PlaySound(_startSound);
    // The range comes from the template, since Play starts this task before the one that places
    // the figure's copy.
    const AnimationLoopRange& loop = *_upgradeSequence->Root().Get<AnimationLoopRange>();
    const float loopLength = loop.EndTime - loop.StartTime;
    const size_t count = _cast.SacrificedPortraits.size();
    for (size_t i = 0; i < count; i++) {
        LaunchPortrait(_cast.SacrificedPortraits[i]);
        // Delays count from this launch: with a loop of 2 s and an offset of 0.2 s, the hits fall
        // at 2.2 s, 4.2 s and so on.
        PlayLater(loopLength + _hitSoundTimeOffset, [this] {
            ZorAudio::StopAllOfGroup(_hitSound);
            ZorAudio::PlaySound(_hitSound);
        });
        if (i + 1 == count) {
            PlayLater(loopLength + _endSoundTimeOffset,
                      [this] { _endAudio = ZorAudio::PlaySound(_cast.Ascension ? _endSoundAscension : _endSound); });
        }
        co_yield Task::WaitForSeconds(loopLength);
    }
}

void HeroUpgradeAnimation::LaunchPortrait(const SpriteRef& portrait) {
    const engine::Handle<engine::Object> item = Place(_upgradeFlyingItem), start = Place(_upgradeFlyingStartPoint);
    item->Get<HeroLevelUpFlyingItem>()->SetItemImage(portrait);
    // The start point gives up the position it got from Place for one at the left or right, at a
    // random height. It must stand there before Start hands it on as the source of the flight.
    const float side = UiMath::RandomRange(0, 1) < 0.5f ? -900 : 900;
    start->Transform().SetLocalPosition({side, UiMath::RandomRange(-750, 750), 0});
    start->SetActive(false);

    const float flight = Start(*item, start.Get()).Duration();
    // Either this finaliser or CleanupAnimation may destroy the two first, so both check their
    // handles.
    BehaviourExtension::StartTask(*this, Task::WaitForSeconds(flight), {_animationTag})->AddFinalizer([item, start] {
        if (item) item->Destroy();
        if (start) start->Destroy();
    });
}

void HeroUpgradeAnimation::PlayLater(float seconds, std::function<void()> play) {
    BehaviourExtension::StartTask(*this, Task::ExecuteDelayedAction(seconds, std::move(play)), {_delayedSoundTag});
}

void HeroUpgradeAnimation::CleanupAnimation() {
    // The list is emptied before its objects are destroyed, so a second clean-up finds nothing
    // left to do.
    for (const auto& instance : std::exchange(_animationInstances, {})) {
        if (instance) instance->Destroy();
    }
    if (_skipAnimationButton) _skipAnimationButton->Owner().SetActive(false);
    if (_backgroundAudio) std::exchange(_backgroundAudio, nullptr)->FadeOut(0.5f);
}

}  // namespace morvik

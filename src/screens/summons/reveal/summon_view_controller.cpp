/*
 * Drives the reveal of a draw, from the opening effect through one entity after the other to the
 * claim. Prepare comes first and resets everything; enabling the view then starts the opening,
 * which turns into a loop. InitEntities stores the result and ShowSummon starts the first reveal,
 * which waits until the opening task has ended. When a reveal task ends, its finalizer cleans up
 * and moves the index on, until the list is used up and the activity is told. The two task fields
 * and the index decide what a skip, a cleanup or a return to the screen does.
 */
#include "screens/summons/reveal/summon_view_controller.h"

#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "screens/summons/reveal/summon_activity.h"
#include "screens/summons/reveal/summoned_entities.h"
#include "screens/summons/summon_client_configuration.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/art/living_figure.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/graphics/gradients.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(SummonViewController) = {
    FIELD(_summonEntityAnimation), FIELD(_summonHeroEntity),
    FIELD(_summonWeaponEntity),    FIELD(_frontAnimations),
    FIELD(_backAnimations),        FIELD(_backgroundParent),
    FIELD(_rarityStars),           FIELD(_firstDrawSound),
    FIELD(_additionalDrawSound),   FIELD(_bonusDrawSound),
    FIELD(_entityInfoCanvasGroup), FIELD(_bonusInfoCanvasGroup),
    FIELD(_eventInfoCanvasGroup),  FIELD(_entityName),
    FIELD(_costumeSubtitleText),   FIELD(_rarityText),
    FIELD(_eventDrawText),         FIELD(_skipButton),
    FIELD(_claimButton),
};

namespace {

constexpr float TextFadeSeconds = 0.26f;

// The group is held by handle, as the routine runs on after its caller has returned. The fade-out
// has a fixed length: a banner with a hold of 2.7 takes 0.26 + 2.7 + 0.26 = 3.22 seconds.
Routine FadeInAndOut(engine::Handle<engine::CanvasGroup> group, float fadeInSeconds, float holdSeconds) {
    const std::function<void(float)> fadeIn = [group](float phase) { group->SetAlpha(phase); };
    const std::function<void(float)> fadeOut = [group](float phase) { group->SetAlpha(1 - phase); };
    co_yield Task::GenericTween(fadeInSeconds, fadeIn);
    co_yield WaitForUnscaledSeconds(holdSeconds);
    co_yield Task::GenericTween(TextFadeSeconds, fadeOut);
}

// Empties the field before the kill, so a finalizer that compares its task with the field no
// longer finds it there. A null task is left alone.
void KillTask(std::shared_ptr<Task>& task) {
    if (const auto running = std::exchange(task, {})) running->Kill();
}

}  // namespace

void SummonViewController::Prepare(SummonActivity& activity) {
    _activity = activity;
    _backgroundParent->DestroyChildren();
    activity.AnimationClientData().Background->Instantiate(_backgroundParent.Get());
    // Leaves the index at -1, which tells OnEnabled to play the opening. The activity must be set
    // by now, since InitEntities reads its configuration.
    InitEntities({});
    CleanupActiveAnimations(true);
}

// ---- the opening ----

void SummonViewController::OnEnabled() {
    _skipButton->OnClick = [this] { SkipCurrentAnimation(); };
    _claimButton->OnClick = [this] {
        ZorAudio::PlaySound("ui_collect_valuable");
        _activity->OnAnimationFinished();
    };
    // Back from a screen that has hidden it, it goes on where it was.
    if (!_activity->IsRevealing()) return;
    // An index from 0 on means that reveals have begun: the current entity is shown again from its
    // start, without a new opening.
    if (_currentEntityIndex >= 0) {
        CleanupActiveAnimations(false);
        return BehaviourExtension::ExecuteDelayedAction(*this, [this] { AnimateEntity(); });
    }
    CleanupActiveAnimations(true);
    _backgroundAudio = ZorAudio::PlaySound(_activity->AnimationClientData().BackgroundLoopSound);
    _startAnimationTask = BehaviourExtension::StartTask(*this, "SummonOpening", StartAnimationTask());
    _startAnimationTask->AddFinalizer([opening = _startAnimationRoot] { CleanupAnimationRoot(opening); });
}

void SummonViewController::OnDisabled() {
    if (!engine::Device::Current().Quitting) FadeOutBackgroundSound();
}

Routine SummonViewController::StartAnimationTask() {
    _startAnimationRoot =
        PlayAnimationRoot(_activity->AnimationClientData().StartAnimation, {}, *_backAnimations, *_backAnimations);
    co_yield WaitForUnscaledSeconds(_startAnimationRoot->Duration());
    CleanupAnimationRoot(_startAnimationRoot);
    StartLoopAnimation();
    // Keeps the task alive while the loop plays, and the first reveal waits for that task. After
    // an opening of 3 seconds the reveal comes after 4.2 at the earliest, unless the player skips.
    co_yield WaitForUnscaledSeconds(MinLoopDuration);
}

void SummonViewController::StartLoopAnimation() {
    // A skip during the last wait of the opening gets here with the loop already running; a second
    // one must not start.
    if (_loopAnimationRoot) return;
    _loopAnimationRoot =
        PlayAnimationRoot(_activity->AnimationClientData().LoopAnimation, {}, *_backAnimations, *_backAnimations);
}

// ---- one after the other ----

void SummonViewController::InitEntities(const std::vector<EntityIdWithAmount>& entities) {
    _entities = SummonedEntities::RemoveHeroesWhoseCostumeIsAdded(entities, _activity->Config());
    _currentEntityIndex = -1;
}

void SummonViewController::ShowSummon() {
    _currentEntityIndex = 0;
    // While the view is disabled, the index of 0 is enough: OnEnabled picks it up and animates.
    if (IsActive()) AnimateEntity();
}

void SummonViewController::AnimateEntity() {
    // An empty list ends here too, as 0 is not below its size of 0.
    if (_currentEntityIndex >= std::ssize(_entities)) return _activity->OnAnimationFinished();
    const EntityIdWithAmount entity = _entities[_currentEntityIndex];
    _skipButton->Owner().SetActive(!SummonedEntities::IsBonusSummon(entity, _activity->Progress()));
    const auto task = BehaviourExtension::StartTask(*this, entity.Id.value_or(""),
                                                    RevealEntityTask(entity, _currentEntityIndex == 0));
    _revealAnimationTask = task;
    // Only a reveal that has ended or was skipped leads on: not one that was cleaned up, nor one whose screen is gone.
    task->AddFinalizer([self = engine::Handle(this), ended = task.get()] {
        if (self && self->IsActive() && self->_revealAnimationTask.get() == ended) self->StartNextEntityAnimation();
    });
}

void SummonViewController::StartNextEntityAnimation() {
    if (!_activity->IsRevealing()) return;
    // This also empties the reveal field, so the finalizer of a skipped task cannot advance the
    // index a second time.
    CleanupActiveAnimations(false);
    _currentEntityIndex++;
    AnimateEntity();
}

// During the opening a skip ends just the opening, and the waiting reveal then starts by itself.
// Later it moves on to the next entity. Before the draw has arrived there is no reveal task, and
// the click does nothing.
void SummonViewController::SkipCurrentAnimation() {
    if (_activity->Status != ActivityStatus::Active || !_revealAnimationTask) return;
    if (!IsStartTaskAlive()) return StartNextEntityAnimation();
    KillTask(_startAnimationTask);
    StartLoopAnimation();
    StopDrawSounds();
}

bool SummonViewController::IsClaimShown() const { return _claimButton->Owner().Active(); }

// Tasks are killed before the effects and slots they work on are torn down. `cleanLoop` is false
// between two entities, so the looping effect keeps playing behind them.
void SummonViewController::CleanupActiveAnimations(bool cleanLoop) {
    _claimButton->Owner().SetActive(false);
    KillTask(_startAnimationTask);
    KillTask(_revealAnimationTask);
    // Banners run in tasks of their own, which the death of the reveal task does not end.
    TaskManager::KillAllWithTag(_bannerTag);
    for (const Effect& effect : {_startAnimationRoot, _revealAnimationRoot, _entityAnimationRoot})
        CleanupAnimationRoot(effect);
    if (cleanLoop) {
        CleanupAnimationRoot(_loopAnimationRoot);
        _skipButton->Owner().SetActive(false);
    }
    for (const auto& group : {_entityInfoCanvasGroup, _bonusInfoCanvasGroup, _eventInfoCanvasGroup}) group->SetAlpha(0);
    for (const auto& slot : {_summonHeroEntity, _summonWeaponEntity}) {
        slot->Owner().SetActive(false);
        slot->SetSprite(nullptr, nullptr);
    }
    // Art still being loaded for the old entity is now refused by WhileCurrent.
    _currentEntityId.clear();
}

// ---- one ----

Routine SummonViewController::RevealEntityTask(EntityIdWithAmount entity, bool first) {
    engine::Handle<SummonEntity> slot = _summonWeaponEntity;
    ElementType element = ElementType::Blue;
    if (const HeroConfiguration* const hero = SummonedEntities::HeroOf(entity, _activity->Config())) {
        // The art is requested before the wait for the opening, so loading can use that time.
        slot = LoadHero(*hero, entity.Type == EntityType::Item);
        element = hero->Element;
    } else if (entity.Type == EntityType::Weapon) {
        slot = LoadWeapon(entity.Id.value());
        element = _activity->Config().Battle->GetWeaponConfig(entity.Id.value()).Element;
    }
    while (IsStartTaskAlive()) co_yield NextFrame();
    if (_activity->IsClaimedHere()) _skipButton->Owner().SetActive(false);

    slot->Owner().SetActive(true);
    StopDrawSounds();
    FadeOutBackgroundSound();
    if (SummonedEntities::IsBonusSummon(entity, _activity->Progress())) {
        // A bonus pushes its reveal back by one second, with the sound and the banner halfway,
        // after 0.5 seconds.
        co_yield WaitForUnscaledSeconds(BonusSummonDelay / 2);
        ZorAudio::PlaySound(_bonusDrawSound);
        ShowBanner(*_bonusInfoCanvasGroup, 2.7f);
        co_yield WaitForUnscaledSeconds(BonusSummonDelay / 2);
    }
    if (const std::string text = SummonedEntities::EventDrawText(entity, _activity->Progress()); !text.empty()) {
        _eventDrawText->SetKey(text);
        ShowBanner(*_eventInfoCanvasGroup, 2.2f);
    }

    const SummonAnimationClientData& looks = _activity->AnimationClientData();
    if (first) _firstDrawAudio = ZorAudio::PlaySound(_firstDrawSound);
    _additionalDrawAudio =
        ZorAudio::PlaySound(looks.CustomDrawSound.empty() ? _additionalDrawSound : looks.CustomDrawSound);
    const std::string gradient = GradientDefinitions::GetElementGradient(element);
    const AnimationProperties properties{.Source = slot, .SourceTransform = slot, .TintGradient = gradient};
    _entityAnimationRoot = PlayAnimationRoot(_summonEntityAnimation, properties, *_frontAnimations, slot->Owner(),
                                             -looks.SummonEntityDelay);
    co_yield RevealStatsTask(entity, gradient);
}

Routine SummonViewController::RevealStatsTask(EntityIdWithAmount entity, std::string gradient) {
    const HeroConfiguration* const hero = SummonedEntities::HeroOf(entity, _activity->Config());
    int32_t rarity = 1;
    if (hero) {
        rarity = hero->Rarity;
        _entityName->SetKey(Language::GetHeroNameKey(hero->Id));
    } else if (entity.Type == EntityType::Weapon) {
        rarity = GetRarity(entity, _activity->Config());
        _entityName->SetKey(Language::GetWeaponNameKey(entity.Id.value()));
    }
    _costumeSubtitleText->Owner().SetActive(hero && entity.Type == EntityType::Item);
    _rarityText->SetKey("rarity." + std::to_string(rarity));
    _rarityStarsController.SetRarity(*_rarityStars, rarity, rarity, false, false, true);

    const float offset = entity.Type == EntityType::Hero ? 70 : 0;
    const AnimationProperties properties{.TintGradient = gradient};
    _revealAnimationRoot = PlayAnimationRoot(_activity->AnimationClientData().RevealOf(rarity), properties,
                                             *_backAnimations, *_backAnimations, 0, offset);
    co_yield WaitForUnscaledSeconds(0.1f);
    if (entity.Type == EntityType::Hero) LivingFigure::Of(*_summonHeroEntity->Image()).Play("cheer");
    if (_activity->IsClaimedHere()) {
        co_yield AwaitClaimTask();
    } else {
        // After 0.5 + 1.6 + 0.26 = 2.36 seconds the task ends, and its finalizer brings up the
        // next entity.
        co_yield FadeInAndOut(_entityInfoCanvasGroup, 0.5f, 1.6f);
    }
}

// The effect stays at its brightest until the player has seen enough.
Routine SummonViewController::AwaitClaimTask() {
    constexpr float SecondsToBrightest = 1.6f;
    const std::function<void(float)> fadeIn = [group = _entityInfoCanvasGroup](float phase) { group->SetAlpha(phase); };
    co_yield Task::GenericTween(0.5f, fadeIn);
    _claimButton->Owner().SetActive(true);
    co_yield WaitForUnscaledSeconds(SecondsToBrightest);
    // Disabling the player freezes the effect where it stands, about 0.1 + 0.5 + 1.6 = 2.2 seconds
    // after it was started.
    _revealAnimationRoot->Get<engine::AnimationPlayer>()->SetEnabled(false);
    // Does not end by itself, as an end would lead on to the next entity. CleanupActiveAnimations
    // kills it.
    for (;;) co_yield NextFrame();
}

SummonEntity& SummonViewController::LoadHero(const HeroConfiguration& hero, bool isCostumeItem) {
    const auto data = _activity->BattleClientConfiguration().GetHeroData(hero.Id);
    _summonHeroEntity->SetAnimatedHero(*data);
    if (data->Animated()) return *_summonHeroEntity;

    // A still costume goes into the weapon slot, though an animated one has returned with the hero
    // slot above.
    SummonEntity& slot = isCostumeItem ? *_summonWeaponEntity : *_summonHeroEntity;
    const std::string artId = HeroClientData::GetHeroAssetId(hero.Id);
    slot.SetSprite(nullptr, data.get());
    BundledHeroData::SetAsync(artId, slot.Image(), WhileCurrent(artId));
    return slot;
}

SummonEntity& SummonViewController::LoadWeapon(const std::string& weaponId) {
    // Relies on the last cleanup, which left this slot empty at its standard size without an
    // offset.
    BundledWeaponData::SetAsync(weaponId, _summonWeaponEntity->Image(), WhileCurrent(weaponId));
    return *_summonWeaponEntity;
}

// Changes state as well as returning a check: the latest request takes over the id, so results for
// earlier art are turned down. The check also fails once this view is gone.
std::function<bool(const SpriteRef&)> SummonViewController::WhileCurrent(const std::string& artId) {
    _currentEntityId = artId;
    return [self = engine::Handle(this), artId](const SpriteRef&) { return self && self->_currentEntityId == artId; };
}

void SummonViewController::ShowBanner(engine::CanvasGroup& banner, float holdSeconds) {
    BehaviourExtension::StartTask(*this, FadeInAndOut(banner, TextFadeSeconds, holdSeconds), {_bannerTag});
}

void SummonViewController::StopDrawSounds() {
    ZorAudioUtils::Stop(_firstDrawAudio);
    ZorAudioUtils::Stop(_additionalDrawAudio);
}

void SummonViewController::FadeOutBackgroundSound() {
    if (const ZorPlayResult sound = std::exchange(_backgroundAudio, {})) sound->FadeOut(0.25f);
}

SummonViewController::Effect SummonViewController::PlayAnimationRoot(const EffectRef& effect,
                                                                     const AnimationProperties& properties,
                                                                     engine::Object& parent,
                                                                     const engine::Object& anchor, float startTime,
                                                                     float extraOffsetY) {
    AnimationRoot& root = effect->Instantiate<AnimationRoot>(&parent);
    root.Init(true, properties, startTime);
    // The anchor may have another parent, so its place is converted into the space of this one. An
    // anchor at y 120 with an extra offset of 70 gives 190.
    const Vector3 place = parent.Transform().ToLocal(anchor.Transform().Position());
    root.Transform().SetLocalPosition({place.x, place.y + extraOffsetY, 0});
    root.Owner().SetActive(true);
    root.SetPlaybackPosition(startTime);
    return root;
}

void SummonViewController::CleanupAnimationRoot(const Effect& root) {
    if (root) root->Owner().Destroy();
}

}  // namespace morvik

/*
 * Runs the effects drawn above the screens: short notices that rise and fade, and particles that
 * carry a reward from where it was earned to where it is kept. The ActivityManager methods at the
 * end pass their calls to the controller, where each flight is described by a Flight and put on
 * screen by Launch. A counted resource is first held back from the bars, then counted down at its
 * source, then let go bit by bit as the particles land. Notices and resource tasks share one tag,
 * so a change of activity kills them together, and their finalizers do the tidying up.
 */
#include "ui/presentation/overlay/animation_view_controller.h"

#include <algorithm>
#include <cmath>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/time_provider.h"
#include "core/support/clock.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/flying_particles.h"
#include "ui/presentation/overlay/screen_utilities.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(LightweightNotification) = {FIELD(_text), FIELD(_canvasGroup), FIELD(_shadow)};
COMPONENT_FIELDS(AnimationViewController) = {
    FIELD(_gemParticle),
    FIELD(_foodParticle),
    FIELD(_ironParticle),
    FIELD(_lootTicketParticle),
    FIELD(_itemCollectionParticles),
    FIELD(_notificationTemplate),
    FIELD(_notificationCurve),
    FIELD(_notificationFadeCurve),
    FIELD(_notificationStartPos),
    FIELD(_notificationMoveDistance),
    FIELD(_notificationDuration),
    FIELD(_resourceDeliverySound),
    INJECT(_gameProgressManager),
    INJECT(_activityManager),
    INJECT(_configurationManager),
};

// Everything a flight needs after the caller has returned. Source, Target and SourceLabel are
// handles because the task runs over several frames, in which a screen may take its objects away.
// An empty SourceLabel means that no text counts down.
struct AnimationViewController::Flight {
    engine::Handle<engine::Object> Source, Target;
    float Duration = 0;  // of leaving, and of each particle's way
    float StartScale = 1;
    int32_t Amount = 0;
    engine::Handle<StyledText> SourceLabel;
};

namespace {

constexpr double SecondsBetweenNotices = 1;

// Until FindTarget is set, the answer is an empty target without a flash, so callers need no check
// of their own.
FlyInTarget BarOf(ResourceType type) {
    return AnimationViewController::FindTarget ? AnimationViewController::FindTarget(type) : FlyInTarget();
}

// Holds an amount back from what the bars show; the answer changes it.
std::function<void(int32_t)> HoldBack(VisibleProgress& visible, ResourceType type, int32_t amount) {
    // The slot is taken here, at the call, and bound into the result, so each later call just
    // replaces the amount held in that same slot. Gold is kept in the gem reserve. Whatever is
    // neither Gold nor Food lands in the iron reserve, so callers must pass one of the three
    // counted types.
    if (type == ResourceType::Gold) {
        return std::bind_front(&VisibleProgress::UpdateGemReserve, &visible, visible.GetGemReserveSlot(amount));
    }
    if (type == ResourceType::Food) {
        return std::bind_front(&VisibleProgress::UpdateFoodReserve, &visible, visible.GetFoodReserveSlot(amount));
    }
    return std::bind_front(&VisibleProgress::UpdateIronReserve, &visible, visible.GetIronReserveSlot(amount));
}

// The first value is a frame in, the last is 0.
Routine CountDown(int32_t from, float duration, std::function<void(int32_t)> show) {
    // Time is added before showing, and the clamp makes the last step exactly 0 even when a frame
    // overshoots. With from 10, duration 1 and frames of 0.25 seconds it shows 7, 5, 2, 0, since
    // fractions are cut off. A duration of zero or less shows nothing at all.
    for (float time = 0; time < duration;) {
        time += Clock::Current().UnscaledDeltaTime();
        show(static_cast<int32_t>(from * (1.0 - std::min(time / duration, 1.0f))));
        co_yield NextFrame{};
    }
}

}  // namespace

void LightweightNotification::SetKey(const TextKey& key) { _text->SetKey(key); }
void LightweightNotification::SetShadow(bool extraLightweight) { _shadow->SetAlpha(extraLightweight ? 0.33f : 0.66f); }
void LightweightNotification::SetAlpha(float alpha) { _canvasGroup->SetAlpha(alpha); }

void AnimationViewController::Initialize() {
    // The subscription is kept in a member so that it lasts as long as the controller. Killing by
    // tag reaches the notices and the resource tasks, but not the delayed removal that Launch
    // starts, which carries no tag.
    _activityChanged =
        _activityManager->ActivityChanged.Subscribe([this](Activity*) { TaskManager::KillAllWithTag(_animationsTag); });
    ZorBehaviour::Initialize();
}

// ---- notices ----

void AnimationViewController::ShowNotification(const TextKey& notificationKey, int32_t verticalOffset,
                                               bool extraLightweight) {
    const double now = TimeProvider::Instance().ScaledTimeSinceStartup();
    // A dropped notice leaves the timestamp alone, so a steady stream of calls still gets one
    // through about each second. Calls at 10.0, 10.6 and 11.2 give shown, dropped, shown.
    if (now - _lastNotificationTimestamp < SecondsBetweenNotices) return;
    _lastNotificationTimestamp = now;

    auto& toast = _notificationTemplate->Instantiate<LightweightNotification>(&Owner());
    toast.SetKey(notificationKey);
    toast.SetShadow(extraLightweight);
    BehaviourExtension::StartTask(*this, AnimateNotification(toast, verticalOffset), {_animationsTag});
}

Routine AnimationViewController::AnimateNotification(engine::Handle<LightweightNotification> toast,
                                                     int32_t verticalOffset) {
    // Registered before the first yield, so the toast is destroyed whether the tween ends or a
    // change of activity kills the task. The handle is tested because the toast may already be
    // gone by then.
    Task::Current().AddFinalizer([toast] {
        if (toast) toast->Owner().Destroy();
    });
    // The movement curve is clamped, so the toast stays between its start and its full distance
    // whatever the curve does. With a start of 100, an offset of 20, a distance of 80 and a curve
    // value of 0.5 it stands at 160. The fade curve counts the other way round: 0 is opaque and 1
    // is invisible.
    const std::function<void(float)> rise = [&](float phase) {
        const float risen = _notificationMoveDistance * std::clamp(_notificationCurve.Evaluate(phase), 0.0f, 1.0f);
        toast->Transform().SetLocalPosition({0, _notificationStartPos + verticalOffset + risen, 0});
        toast->SetAlpha(1 - _notificationFadeCurve.Evaluate(phase));
    };
    co_yield Task::GenericTween(_notificationDuration, rise);
}

// ---- things that fly ----

int32_t AnimationViewController::AmountToParticleCount(int32_t amount, bool gems) {
    // The count grows far more slowly than the amount: 1000 gems give 24 particles and 1000 food
    // give 7. Small amounts are lifted to a minimum, which is 5 for the others and up to 10 for
    // gems, but never more particles than gems: 3 gems give 3, and 100 give 10 instead of 8.
    // Negative amounts are raised to 0 first, because a fractional power of a negative number is
    // not a number.
    const float count = std::nearbyint(std::pow(static_cast<float>(std::max(amount, 0)), gems ? 0.46f : 0.28f));
    return std::max(gems ? std::min(amount, 10) : 5, static_cast<int32_t>(count));
}

void AnimationViewController::AnimateResource(ResourceType resourceType, int32_t amount, StyledText* sourceLabel,
                                              engine::Transform* sourceTransform, float duration, float startScale,
                                              std::function<void()> onFinished) {
    Flight flight{.Duration = duration, .StartScale = startScale, .Amount = amount, .SourceLabel = sourceLabel};
    if (sourceTransform) flight.Source = sourceTransform->Owner();
    BehaviourExtension::StartTask(*this, AnimateResourceTask(resourceType, flight, std::move(onFinished)),
                                  {_animationsTag});
}

Routine AnimationViewController::AnimateResourceTask(ResourceType resourceType, Flight flight,
                                                     std::function<void()> onFinished) {
    // Counts the resource tasks that overlap. ReleaseAll clears the reserves of all of them, so it
    // has to wait for the last one: with two running, the first to end brings the count to 1 and
    // releases nothing. Both finalizers are set before any yield, so a killed task also reports
    // back and is counted off.
    _animationsCount++;
    Task::Current().AddFinalizer([onFinished] { Fire(onFinished); });
    Task::Current().AddFinalizer([view = engine::Handle<AnimationViewController>(*this)] {
        if (view && --view->_animationsCount == 0 && view->_gameProgressManager) {
            view->_gameProgressManager->VisibleProgress().ReleaseAll();
        }
    });
    // Loot tickets fly to the gem bar and use the gem formula for their number. Nothing is held
    // back and no label counts, so this task ends a frame after the launch, while the particles
    // are still on their way. A type named in neither branch shows nothing and goes straight to
    // the finalizers.
    if (resourceType == ResourceType::LootTickets) {
        flight.Target = BarOf(ResourceType::Gold).ParticlesTarget;
        if (Launch(*_lootTicketParticle, flight, AmountToParticleCount(flight.Amount, true))) co_yield NextFrame{};
    } else if (resourceType == ResourceType::Gold || resourceType == ResourceType::Food ||
               resourceType == ResourceType::Iron) {
        co_yield AnimateCounted(resourceType, flight);
    }
}

Routine AnimationViewController::AnimateCounted(ResourceType resourceType, Flight flight) {
    const bool gems = resourceType == ResourceType::Gold;
    // The state already holds the amount, so it must be held back before the first yield, or the
    // bar would show the new total too early. If the launch then fails, the reserve is freed by
    // the finalizer of the calling task.
    const auto updateReserved = HoldBack(_gameProgressManager->VisibleProgress(), resourceType, flight.Amount);
    const FlyInTarget bar = BarOf(resourceType);
    flight.Target = bar.ParticlesTarget;
    const auto& look = gems ? _gemParticle : resourceType == ResourceType::Food ? _foodParticle : _ironParticle;
    if (!Launch(*look, flight, AmountToParticleCount(flight.Amount, gems))) co_return;

    const std::function<void(int32_t)> leave = [&](int32_t left) {
        if (flight.SourceLabel) flight.SourceLabel->SetText(std::to_string(left));
    };
    // As the reserve shrinks to 0, the bar climbs to its real total. Food and iron flash their bar
    // on each step, gems do not.
    const std::function<void(int32_t)> arrive = [&](int32_t left) {
        if (!gems && flight.Target) Fire(bar.ExecuteDeliveryFlash);
        updateReserved(left);
    };
    // The two counts run one after the other because particles leave during the first duration and
    // each needs another one to arrive. With 0.5 seconds the label reaches 0 at about 0.5 and the
    // bar is full at about 1.0.
    co_yield CountDown(flight.Amount, flight.Duration, leave);
    co_yield CountDown(flight.Amount, flight.Duration, arrive);
    co_yield NextFrame{};
}

void AnimationViewController::AnimateItemCollection(const std::string& itemId, int32_t amount, float duration,
                                                    engine::Transform& sourceTransform,
                                                    engine::Transform* targetTransform) {
    AnimateSprite(_configurationManager->ItemsConfiguration().GetImage(itemId), amount, duration, sourceTransform,
                  targetTransform);
}

// The amount is used directly as the number of particles, without the formula for resources. No
// task is tagged or counted here and nothing is held back, so a change of activity does not affect
// it.
void AnimationViewController::AnimateSprite(std::shared_ptr<engine::Sprite> sprite, int32_t amount, float duration,
                                            engine::Transform& sourceTransform, engine::Transform* targetTransform) {
    Flight flight{.Source = sourceTransform.Owner(), .Duration = duration};
    flight.Target = targetTransform ? engine::Handle<engine::Object>(targetTransform->Owner())
                                    : BarOf(ResourceType::Gold).ParticlesTarget;
    if (FlyingParticlesUi* particles = Launch(*_itemCollectionParticles, flight, amount)) {
        particles->ParticleSprite = std::move(sprite);
    }
}

// On whichever of the two screens is drawn later. None when either end is not on the main canvas.
FlyingParticlesUi* AnimationViewController::Launch(const engine::Template& look, const Flight& flight,
                                                   int32_t particleCount) {
    engine::Object* from = CommonUtils::FindActivityViewTransform(flight.Source.Get());
    engine::Object* to = CommonUtils::FindActivityViewTransform(flight.Target.Get());
    if (!from || !to || flight.Duration <= 0) return nullptr;

    // When both ends lie on the same screen the indices are equal and the particles go under the
    // target's.
    auto& particles = look.Instantiate<FlyingParticlesUi>(to->SiblingIndex() < from->SiblingIndex() ? from : to);
    const engine::Transform& source = flight.Source->Transform();
    // Starts from the middle of the source's rectangle, wherever its pivot is.
    particles.Transform().SetPosition(source.ToWorld(source.Rect().Center()));
    particles.ParticleLifeTime = flight.Duration;
    particles.ParticleArrivalSound = _resourceDeliverySound;
    particles.SetTarget(*flight.Target);
    particles.Emit(flight.Duration, particleCount, flight.StartScale);

    // Holds a handle, since the particles hang under a screen and may be destroyed with it before
    // the delay is over.
    const auto remove = [object = engine::Handle<engine::Object>(particles.Owner())] {
        if (object) object->Destroy();
    };
    // Started without the animations tag, so that the removal still happens after a change of
    // activity. With a duration of 0.8 the last particle lands at about 1.6 seconds and the object
    // goes at 2.8.
    BehaviourExtension::StartTask(*this, "AnimateResource/KillParticle",
                                  Task::ExecuteDelayedAction(flight.Duration + 2, remove));
    return &particles;
}

// ---- what the ActivityManager hands on ----

AnimationViewController& ActivityManager::AnimationView() const {
    // Needs an AnimationViewController on the object behind _animationView, as the result is
    // dereferenced directly.
    return *_animationView->Get<AnimationViewController>();
}

void ActivityManager::ShowLightweightNotification(const TextKey& message, int32_t verticalOffset,
                                                  bool extraLightweight) {
    AnimationView().ShowNotification(message, verticalOffset, extraLightweight);
}

void ActivityManager::AnimateResource(ResourceType resourceType, int32_t amount, StyledText* sourceLabel,
                                      engine::Transform* sourceTransform, float duration, float startScale,
                                      Action onFinished) {
    AnimationView().AnimateResource(resourceType, amount, sourceLabel, sourceTransform, duration, startScale,
                                    std::move(onFinished));
}

// The duration comes last here but before the two transforms in the controller's method.
void ActivityManager::AnimateItemCollection(Id itemId, int32_t amount, Target sourceTransform,
                                            engine::Transform* targetTransform, float duration) {
    AnimationView().AnimateItemCollection(itemId, amount, duration, sourceTransform, targetTransform);
}

void ActivityManager::AnimateSprite(Sprite icon, int32_t amount, float duration, Target sourceTransform,
                                    engine::Transform* targetTransform) {
    AnimationView().AnimateSprite(std::move(icon), amount, duration, sourceTransform, targetTransform);
}

}  // namespace morvik

/*
 * Fills and animates the signs that announce a raid, a talent or a status effect. The raid overlay
 * and the talent banner switch their object on, run a task and switch it off at the end, so they
 * can be shown again. The status signs have no task of their own: they take a sprite and, where
 * there are turns, a number.
 */
#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/model/heroes/configuration/hero_class_type.h"
#include "screens/battle/hud/battle_widgets.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// ---- a raid's opening ----

FIELD_STRUCT_FIELDS(PvpOverlay::PlayerInfo) = {FIELD(Parent), FIELD(Name)};
COMPONENT_FIELDS(PvpOverlay) = {
    FIELD(_dimmer),
    FIELD(_versusText),
    FIELD(_opponentInfo),
    FIELD(_playerInfo),
    FIELD(_slideInAnimationCurve),
    FIELD(_vsAnimationCurve),
    FIELD(_totalDuration),
    FIELD(_dimmerFadeDuration),
    FIELD(_dimmerOpacity),
};

void PvpOverlay::Init(const std::string& playerName, const std::string& opponentName) {
    _playerInfo.Name->SetText(playerName);
    _opponentInfo.Name->SetText(opponentName);
}

void PvpOverlay::AnimatePvpInfo(const TaskTag& tag) {
    Owner().SetActive(true);
    // The finalizer holds a handle to the object instead of the overlay itself, so it can tell
    // whether the object still exists when the task ends.
    BehaviourExtension::StartTask(*this, Animate(), {tag})->AddFinalizer([overlay = engine::Handle(Owner())] {
        if (overlay) overlay->SetActive(false);
    });
}

Routine PvpOverlay::Animate() {
    // Far enough to put a name wholly outside: its own width, half the overlay and a margin of 40.
    // Widths of 400 and 1000 give 400 + 500 + 40 = 940.
    const float distance = _playerInfo.Parent->Transform().Size().x + Transform().Size().x / 2 + 40;
    return Task::GenericTween(_totalDuration, [this, distance](float phase) {
        // The fade duration is a share of the whole run, not seconds. With the defaults, phase
        // 0.05 gives 0.4 * 0.5 = 0.2, and from 0.1 to 0.9 the dimmer stays at 0.4.
        _dimmer->SetAlpha(_dimmerOpacity * std::min(std::min(phase, 1 - phase) / _dimmerFadeDuration, 1.0f));
        _versusText->SetAlpha(_vsAnimationCurve.Evaluate(phase));
        // Curve values 0, 0.5 and 1 become -distance, 0 and +distance. The opponent gets the
        // negated x, so the names cross in opposite directions.
        const float x = distance * (2 * std::clamp(_slideInAnimationCurve.Evaluate(phase), 0.0f, 1.0f) - 1);
        engine::Transform &player = _playerInfo.Parent->Transform(), &opponent = _opponentInfo.Parent->Transform();
        player.SetAnchoredPosition({x, player.AnchoredPosition().y});
        opponent.SetAnchoredPosition({-x, opponent.AnchoredPosition().y});
    });
}

// ---- a talent ----

COMPONENT_FIELDS(HeroTalentNotification) = {
    FIELD(_icon),
    FIELD(_text),
    FIELD(_canvasGroup),
};

// For None the icon and text stay as they were; the banner is hidden either way until Show.
void HeroTalentNotification::Init(HeroClassType heroClass) {
    if (heroClass != HeroClassType::None) {
        _icon->SetSprite(CommonIcons::GetHeroClassIcon(heroClass));
        _text->SetKey(Language::GetHeroTalentSkillNameKey(heroClass));
    }
    Owner().SetActive(false);
}

void HeroTalentNotification::Show() {
    // A run still going would keep changing the alpha and switch the banner off under the new one.
    // The alpha is then reset because an earlier run fades it out.
    if (_animationTask) _animationTask->Kill();
    _canvasGroup->SetAlpha(1);
    Owner().SetActive(true);
    _animationTask = BehaviourExtension::StartTask(*this, "talent_activation", AnimateActivation());
}

Routine HeroTalentNotification::AnimateActivation() {
    co_yield NextFrame{};
    // The reference is used across several frames, so the shared animation data has to outlive the
    // task.
    const AnimationData& zoom = UiAnimations::Instance().TalentActivationZoom;
    co_yield Task::GenericTween(
        zoom.Duration, [this, &zoom](float phase) { Transform().SetLocalScale(zoom.AnimationCurve.Evaluate(phase)); });
    co_yield WaitForUnscaledSeconds(1);
    co_yield Task::GenericTween(1, [this](float phase) { _canvasGroup->SetAlpha(1 - phase); });
    Owner().SetActive(false);
}

// ---- status effects ----

COMPONENT_FIELDS(StatusEffect) = {
    FIELD(_image),
    FIELD(_counterObject),
    FIELD(_counterText),
    FIELD(_animator),
};

void StatusEffect::Init(SpriteRef sprite, int32_t turnsLeft, bool animate) {
    _image->SetSprite(std::move(sprite));
    // Decided before UpdateCounter, which obeys this flag. A sign that starts without turns
    // ignores later counts until Init runs again.
    _showCounter = turnsLeft > 0;
    _counterObject->SetActive(_showCounter);
    UpdateCounter(turnsLeft);
    _animator->SetEnabled(animate);
    // A sign used before may have been left scaled by its animation.
    if (!animate) _animator->Transform().SetLocalScale(1);
}

void StatusEffect::UpdateCounter(int32_t turnsLeft) {
    if (_showCounter) _counterText->SetText(std::to_string(turnsLeft));
}

COMPONENT_FIELDS(StatusEffectIcon) = {FIELD(_button), FIELD(_image)};

void StatusEffectIcon::Init(SpriteRef icon, std::function<void()> onClick) {
    _image->SetSprite(std::move(icon));
    OnClick = std::move(onClick);
}

}  // namespace morvik

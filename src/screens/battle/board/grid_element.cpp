/*
 * Fills a pooled board tile for one cell, dresses it by its special type and turns presses on it
 * into swipes or taps for the battle view. Initialize must run before the other calls, since it
 * sets the view, the cell and the resting grey they read. The special loop and sparkles are
 * borrowed from pools of their own and hang under the pivot, with the template remembered for the
 * return. Glow and shake change the picture's colour and offset and put both back at the end. Two
 * small companions, the match flash and the colour chart, follow.
 */
#include "screens/battle/board/grid_element.h"

#include <algorithm>
#include <cmath>

#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "core/support/geometry/noise.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "ui/toolkit/lists/pool_manager.h"
#include "ui/toolkit/text/freetype_text.h"

namespace morvik {

COMPONENT_FIELDS(GridElement) = {
    FIELD(_image),
    FIELD(_specialPivot),
    FIELD(_match4HorizontalTemplate),
    FIELD(_match4VerticalTemplate),
    FIELD(_targetPracticeTemplate),
    FIELD(_match4SquareTemplate),
    FIELD(_match5Template),
    FIELD(_match5SparkleTemplate),
    FIELD(_season2SparkleTemplate),
    FIELD(_bombNumber),
    FIELD(_frost),
};

// The list covers the templates that Decorate can borrow from; a new special loop needs its
// template added here and in the field table.
void GridElement::OnCreated() {
    for (const TemplateRef& pooled :
         {_match4HorizontalTemplate, _match4VerticalTemplate, _targetPracticeTemplate, _match4SquareTemplate,
          _match5Template, _match5SparkleTemplate, _season2SparkleTemplate}) {
        PoolManager::CreatePool(pooled->Root(), 3);
    }
}

void GridElement::Initialize(BattleViewController& battleView, morvik::Position position,
                             const ElementData& elementData, std::shared_ptr<engine::Material> material) {
    // Must come first: Decorate overwrites the remembered templates, and the old loop has to go
    // back to the pool it came from.
    Clean();
    _battleView = battleView;
    Position = position;
    Special = elementData.Special;
    Element = elementData.Color;
    _down = false;

    // The three channels are equal, so red alone serves as the resting grey. Alpha 1 also brings
    // back a picture that Hide or a loop made transparent. Material and colour must be set before
    // Decorate, which copies both.
    const Color grey = battleView.GetColorBlindAdjustments(Element);
    _adjustedColor = grey.r;
    _image->SetSprite(
        battleView.ClientConfig().GetElementHerald(Element, Special, &battleView.BattleActivity().LevelProperties()));
    _image->SetMaterial(std::move(material));
    _image->SetColor(grey);
    _image->Transform().SetAnchoredPosition({});
    SetImageScale(1);
    _frost->SetActive(Special == SpecialElementType::Frozen);
    Decorate(battleView.ClientConfig().ElementClientData(Element));
    UpdateTurns(elementData.TurnsToExplosion);
}

// Other specials keep their type; the frost goes off in either case.
void GridElement::ThawIfFrozen() {
    if (Special == SpecialElementType::Frozen) Special = SpecialElementType::None;
    _frost->SetActive(false);
}

// Types without a case keep their plain picture. A bomb does too, since it gets sparkles at most
// and no loop.
void GridElement::Decorate(const ElementClientData& look) {
    const Color glow = look.HeraldGlowColor;
    switch (Special) {
        case SpecialElementType::Match4Horizontal:
            return InitSpecialMatchAnimation(_match4HorizontalTemplate, look.GridMatch4MissileAnimationImage, 1, glow);
        case SpecialElementType::Match4Vertical:
            return InitSpecialMatchAnimation(_match4VerticalTemplate, look.GridMatch4MissileAnimationImage, 1, glow);
        case SpecialElementType::Match4Square:
            return InitSpecialMatchAnimation(_match4SquareTemplate, look.GridMatch4BombAnimationImage, 1, glow);
        case SpecialElementType::TargetPracticeColumn:
            return InitSpecialMatchAnimation(_targetPracticeTemplate, look.GridTargetPracticeBombImage, 0.9f, glow);
        case SpecialElementType::TargetPracticeMatch5:
            return InitSpecialMatchAnimation(_targetPracticeTemplate, look.GridTargetPracticeMatch5BombImage, 1.1f,
                                             glow);
        case SpecialElementType::Match5:
            InitSpecialMatchAnimation(_match5Template, look.GridMatch5Image, 1, glow);
            return InitSparkles(_match5SparkleTemplate, Color::White);
        case SpecialElementType::Bomb:
            if (_battleView->BattleActivity().IsSeason2Level())
                InitSparkles(_season2SparkleTemplate, look.HeraldSparkleColor);
            return;
        default: return;
    }
}

// The loop stands in for the tile's own picture, which its images called "Shield" show.
void GridElement::InitSpecialMatchAnimation(const EffectRef& loop, const SpriteRef& sprite, float scale,
                                            Color glowColor) {
    // Clean needs this template to find the pool again.
    _currentMatchAnimationTemplate = loop;
    _currentMatchAnimation = PoolManager::GetFromPool(loop->Root(), _specialPivot.Get());
    _currentMatchAnimation->Transform().SetAnchoredPosition({});
    _currentMatchAnimation->Transform().SetLocalScale(scale);
    for (engine::Image* image : _currentMatchAnimation->GetAllInDescendants<engine::Image>()) {
        if (image->Name().find("Shield") == std::string::npos) {
            // The glow colour replaces the hue but keeps the image's own alpha, so soft layers
            // stay soft when the copy is reused.
            image->SetColor(glowColor.WithAlpha(image->Color().a));
            continue;
        }
        image->SetSprite(sprite);
        image->SetMaterial(_image->Material());
        image->SetColor(_image->Color());
    }
    // Has to follow the loop above: the "Shield" images copy this picture's colour with its alpha,
    // and would be invisible if it were cleared earlier.
    _image->SetAlpha(0);
}

void GridElement::InitSparkles(const TemplateRef& sparkles, Color color) {
    _currentSparklesTemplate = sparkles;
    _currentSparkles = PoolManager::GetFromPool(sparkles->Root(), _specialPivot.Get());
    _currentSparkles->Transform().SetAnchoredPosition({});
    _currentSparkles->Transform().SetLocalScale(1);
    for (engine::Image* image : _currentSparkles->GetAllInDescendants<engine::Image>()) image->SetColor(color);
}

// Emptying each handle before the return makes a second call do nothing, so Hide followed by
// RemoveTile gives nothing back twice.
void GridElement::Clean() {
    if (const auto loop = std::exchange(_currentMatchAnimation, nullptr))
        PoolManager::ReturnToPool(loop.Get(), _currentMatchAnimationTemplate->Root());
    if (const auto sparkles = std::exchange(_currentSparkles, nullptr))
        PoolManager::ReturnToPool(sparkles.Get(), _currentSparklesTemplate->Root());
}

void GridElement::Hide() {
    _image->SetAlpha(0);
    Clean();
}

void GridElement::UpdateTurns(int32_t turns) {
    // Switches the number's parent, so whatever else sits under it shows and hides along with the
    // number.
    _bombNumber->Owner().Parent()->SetActive(Special == SpecialElementType::Bomb);
    if (Special == SpecialElementType::Bomb) _bombNumber->SetText(std::to_string(turns));
}

// ---- light and movement ----

void GridElement::SetImageScale(float scale) {
    // The picture is drawn a tenth larger than the pivot: a scale of 1.2 gives 1.32 here and 1.2
    // for the loop.
    _image->Transform().SetLocalScale(ScaleMultiplier * scale);
    _specialPivot->Transform().SetLocalScale(scale);
}

// Keeps the alpha, so a glow does not bring back a hidden picture.
void GridElement::SetGrey(float red, float green) { _image->SetColor({red, green, red, _image->Color().a}); }

void GridElement::SetGlow(float glow) {
    // With a resting grey of 0.5, a full glow gives 0.75 and a glow of 0 restores 0.5.
    const float grey = _adjustedColor + std::clamp(glow, 0.0f, 1.0f) * 0.25f;
    SetGrey(grey, grey);
}

void GridElement::Glow() {
    // The finalizer restores the resting grey, through a handle because the tile may be gone by
    // then.
    BehaviourExtension::StartTask(*this, GlowRoutine())->AddFinalizer([tile = engine::Handle(*this)] {
        if (tile) tile->SetGlow(0);
    });
}

// The wave sweeps from the upper left corner to the lower right one, and back.
Routine GridElement::GlowRoutine() {
    // Cell {0, 4} starts at once and cell {6, 0} after 0.64 seconds. The second wait mirrors the
    // first: with pulses of 0.16 seconds the way back reaches {6, 0} at 0.8 seconds and {0, 4} at
    // 1.44.
    const float delay = (Position.X - Position.Y + 4) / 10.0f * WaitingPhase;
    co_yield WaitForUnscaledSeconds(delay);
    co_yield Pulse();
    co_yield WaitForUnscaledSeconds(2 * (WaitingPhase - delay));
    co_yield Pulse();
}

Routine GridElement::Pulse() {
    return Task::GenericTween(2 * TweenDuration, [this](float phase) {
        // The factor climbs from 0 to 1 at half time and falls back to 0. Green stays at rest, so
        // the pulse shifts the balance of the channels instead of just brightening.
        SetGrey(_adjustedColor + GlowBrightness * (1 - std::abs(2 * phase - 1)), _adjustedColor);
    });
}

Routine GridElement::Shake(float duration) {
    return Task::GenericTween(duration, [image = _image](float phase) {
        // Each axis reads the noise along its own line, so they move apart. A value of 0.75 gives
        // 0.25 * 40 = 10 units; phase 1 sets the offset to zero.
        const Vector2 noise{PerlinNoise(300 * phase, 0) - 0.5f, PerlinNoise(0, 300 * phase) - 0.5f};
        if (image) image->Transform().SetAnchoredPosition(phase < 1 ? noise * 40 : Vector2{});
    });
}

engine::Object& GridElement::Anchor() const { return _image->Owner(); }
Color GridElement::MainColor() const { return _image->Color(); }
void GridElement::SetMainColor(Color color) { _image->SetColor(color); }

void GridElement::SetMainColor(AnimationRoot&, Color color) {
    // Effects may recolour the tile only while it is inactive in the tree; fading it to nothing
    // then also returns its loop and sparkles.
    if (Owner().ActiveInTree()) return;
    _image->SetColor(color);
    if (std::abs(color.a) < 1e-6f) Clean();
}

// ---- the finger ----

void GridElement::OnPointerDown(engine::PointerEvent& event) {
    _down = _battleView->UserInputEnabled;
    _swiped = false;
    _downStartPosition = event.Position;
}

void GridElement::OnDrag(engine::PointerEvent& event) {
    if (!_down || !_battleView->UserInputEnabled) return;

    // Four tenths of the way from the tile's middle to its corner, in pixels of the screen as it is now.
    const std::array<Vector3, 4> corners = Transform().WorldCorners();
    // A square tile 100 pixels wide has a diagonal of about 141, so the finger must travel more
    // than 28.
    const float threshold = 0.2f * std::hypot(corners[2].x - corners[0].x, corners[2].y - corners[0].y);
    const Vector2 way = event.Position - _downStartPosition;
    if (std::hypot(way.x, way.y) <= threshold) return;

    // Ends the press before the view is told, so one press gives one swipe at most.
    _down = false;
    _swiped = true;
    // The longer axis wins and a tie goes to the vertical: {30, -40} becomes the step {0, -1}.
    const bool sideways = std::abs(way.x) > std::abs(way.y);
    const int32_t step = (sideways ? way.x : way.y) > 0 ? 1 : -1;
    _battleView->OnElementSwitched(Position, {sideways ? step : 0, sideways ? 0 : step});
}

void GridElement::OnPointerUp(engine::PointerEvent& event) {
    // Catches a quick flick whose last stretch brought no drag event.
    OnDrag(event);
    _down = false;
}

void GridElement::OnPointerClick(engine::PointerEvent&) {
    if (!_swiped && _battleView->UserInputEnabled) _battleView->OnElementClicked(Position);
}

// ---- companions ----

COMPONENT_FIELDS(MatchedElement) = {FIELD(_staticShield), INJECT(_configurationManager)};

AnimationRoot& MatchedElement::AnimationRoot() const { return *Get<morvik::AnimationRoot>(); }

void MatchedElement::Init(ElementType element) {
    // The configuration manager used below is injected, so this has to come first.
    EnsureInjection();
    AnimationRoot().Init(true, BattleViewController::Tinted(element), 0);
    if (element != ElementType::None)
        _staticShield->SetSprite(
            _configurationManager->BattleClientConfiguration().ElementClientData(element).GridImage);
}

COMPONENT_FIELDS(ElementsHelper) = {FIELD(_shields), FIELD(_arrows)};

void ElementsHelper::OnEnabled() {
    for (size_t i = 0; i < _shields.size(); i++) {
        // Index 0 stands for the element with value 1, so the list must follow the enum's order.
        // The level is used as it is, without the halving that board tiles get.
        const float grey = ColorBlindHelper::GreyLevel(static_cast<ElementType>(i + 1));
        _shields[i]->SetColor({grey, grey, grey, 1});
        if (!_arrows.empty()) _arrows[i]->SetColor({grey, grey, grey, 1});
    }
}

}  // namespace morvik

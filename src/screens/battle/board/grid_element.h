#pragma once

#include <memory>

#include "client/runtime/zor_behaviour.h"
#include "core/collections/grid.h"
#include "core/support/routine.h"
#include "engine/input/pointer.h"
#include "rules/battle/board/records/tiles.h"
#include "ui/presentation/client_data/entity_client_data.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {

namespace engine {
class Image;
}
class BattleViewController;
class ConfigurationManager;
class FreetypeText;

// One tile of the board; pooled. It hands swipes and taps to the battle's view and is moved by that one's routines.
// The grey of its image is a parameter of the tiles' material: 0.5 shows the picture as it is.
class GridElement : public engine::Component,
                    public ITargetColorController,
                    public engine::PointerDownHandler,
                    public engine::PointerUpHandler,
                    public engine::PointerClickHandler,
                    public engine::DragHandler {
public:
    static constexpr float TotalGlowDuration = 1.6f, WaitingPhase = 0.64f, TweenDuration = 0.08f, GlowBrightness = 0.1f;
    static constexpr float ScaleMultiplier = 1.1f;

    SpecialElementType Special = SpecialElementType::None;
    ElementType Element = ElementType::None;
    morvik::Position Position;

    // Takes back all that an earlier use has left.
    void Initialize(BattleViewController& battleView, morvik::Position position, const ElementData& elementData,
                    std::shared_ptr<engine::Material> material);
    void Clean();  // the special's loop and sparkles go back to their pools
    void Hide();
    void ThawIfFrozen();  // a match leaves a frozen tile standing, plain
    void UpdatePosition(morvik::Position position) { Position = position; }  // it does not move
    void UpdateTurns(int32_t turns);                                         // of a bomb
    void SetImageScale(float scale);
    void SetGlow(float glow);
    void Glow();  // its part of the wave over the board
    Routine Shake(float duration);

    // An effect never tints a tile that is shown.
    engine::Object* GetDescendant(const std::string&) override { return nullptr; }
    engine::Object& Anchor() const override;
    Color MainColor() const override;
    void SetMainColor(Color color) override;
    void SetMainColor(AnimationRoot& owner, Color color) override;
    void ReleaseColor(AnimationRoot&) override {}
    bool IsOnBattlefield() const override { return true; }

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;

protected:
    void OnCreated() override;

private:
    void Decorate(const ElementClientData& look);
    void InitSpecialMatchAnimation(const EffectRef& loop, const SpriteRef& sprite, float scale, Color glowColor);
    void InitSparkles(const TemplateRef& sparkles, Color color);
    void SetGrey(float red, float green);  // blue goes with red
    Routine GlowRoutine();
    Routine Pulse();

    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Object> _specialPivot;
    EffectRef _match4HorizontalTemplate, _match4VerticalTemplate, _targetPracticeTemplate, _match4SquareTemplate,
        _match5Template;
    TemplateRef _match5SparkleTemplate, _season2SparkleTemplate;
    engine::Handle<FreetypeText> _bombNumber;
    engine::Handle<engine::Object> _frost;

    engine::Handle<BattleViewController> _battleView;
    bool _down = false;    // a press that may still become a swipe
    bool _swiped = false;  // this press has: its release is no tap
    Vector2 _downStartPosition;
    float _adjustedColor = 0.5f;
    engine::Handle<engine::Object> _currentMatchAnimation, _currentSparkles;
    TemplateRef _currentMatchAnimationTemplate, _currentSparklesTemplate;

    COMPONENT(GridElement, engine::Component)
};

// The flash that a plain tile leaves where it was matched.
class MatchedElement : public ZorBehaviour {
public:
    void Init(ElementType element);
    morvik::AnimationRoot& AnimationRoot() const;

private:
    engine::Handle<engine::Image> _staticShield;
    engine::Handle<ConfigurationManager> _configurationManager;

    COMPONENT(MatchedElement, ZorBehaviour)
};

// The chart of which colour beats which.
class ElementsHelper : public engine::Component {
protected:
    void OnEnabled() override;

private:
    std::vector<engine::Handle<engine::Image>> _shields;  // red to purple
    std::vector<engine::Handle<engine::Image>> _arrows;   // none, or one for each

    COMPONENT(ElementsHelper, engine::Component)
};

}  // namespace morvik

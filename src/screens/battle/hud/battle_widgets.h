#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "engine/input/pointer.h"
#include "engine/motion/curve.h"
#include "ui/presentation/client_data/entity_client_data.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class AnimationPlayer;
class CanvasGroup;
class Graphic;
class Image;
class Slider;
}  // namespace engine
class BattleViewController;
class FreetypeText;
class LevelPropertyConfiguration;
class StyledText;
enum class HeroClassType : int32_t;
enum class LevelPropertyType : int32_t;

// One of the four slots for items; an item's effect starts from it.
class BattleItem : public engine::Component, public ITargetColorController, public engine::PointerClickHandler {
public:
    using OnClick = std::function<void(const std::string& itemId)>;

    void Init(const std::string& itemId, SpriteRef sprite, int32_t amount, OnClick onClick);
    void ShowAsEmpty();
    void SetAmount(int32_t amount);  // below 1 it is empty
    void MarkAsSelected(bool selected);
    void OnPointerClick(engine::PointerEvent&) override;

    engine::Object* GetDescendant(const std::string&) override { return nullptr; }
    engine::Object& Anchor() const override { return Owner(); }
    Color MainColor() const override { return _mainColor; }
    void SetMainColor(Color color) override { _mainColor = color; }
    void SetMainColor(AnimationRoot&, Color) override {}
    void ReleaseColor(AnimationRoot&) override {}
    bool IsOnBattlefield() const override { return false; }

private:
    engine::Handle<engine::Image> _image, _amountShadow, _frame;
    engine::Handle<StyledText> _amountText;
    Color _selectedColor{1, 250 / 255.0f, 0, 220 / 255.0f};
    Color _unselectedColor{1, 1, 1, 128 / 255.0f};
    Color _mainColor;
    std::string _itemId;
    OnClick _onClick;

    COMPONENT(BattleItem, engine::Component)
};

class BattleCodeElement : public engine::Component {
public:
    void Show(SpriteRef sprite, Color glow);
    void Hide() { Owner().SetActive(false); }

private:
    engine::Handle<engine::Image> _image;
    std::vector<engine::Handle<engine::Graphic>> _tintableGraphics;

    COMPONENT(BattleCodeElement, engine::Component)
};

// The code elements that were collected; a full code offers the level's special.
class BattleCodeElementContainer : public engine::Component {
public:
    void Configure(BattleViewController& view, int32_t maxSlotCount,
                   const std::vector<ElementType>& currentCodeElements);
    void ClearCodeElements();
    void AddCodeElement(ElementType elementType);
    void ShowInfo();

private:
    std::vector<engine::Handle<BattleCodeElement>> _codeElements;
    engine::Handle<CustomButton> _useSpecialButton;
    engine::Handle<engine::Object> _infoButtonTransform;
    engine::Handle<BattleViewController> _view;
    int32_t _maxElementCount = 0;
    int32_t _nextElementIndex = 0;

    COMPONENT(BattleCodeElementContainer, engine::Component)
};

// The turns and the targets that are left in a level with few turns. Between two updates it keeps its own count.
class BattleCounters : public engine::Component {
public:
    void UpdateTurnsLeft(int32_t turns, bool animated);
    void UpdateTargetsLeft(int32_t targetsLeft, bool animated);
    void OnPlayerMove();
    void OnEnemyDeath(int32_t additionalTurns, int32_t totalEnemiesAlive);  // the turns are added 2 seconds later

private:
    void Flip(StyledText& counter, int32_t oldValue, int32_t newValue, bool updateAdditionalTurns);
    Routine AnimateCounter(engine::Handle<StyledText> counter, int32_t newValue, bool updateAdditionalTurns);
    void ShowAdditionalTurns(int32_t turns);  // 0 hides them

    engine::Handle<StyledText> _turnsLeftText, _additionalTurnsText, _targetsLeftText;
    const TaskTag _battleCountersTag{"BattleCountersTag"}, _battleTurnCounterUpdateTag{"BattleTurnCounterUpdate"};
    int32_t _currentAdditionalTurns = 0;
    int32_t _lastTargetsLeft = 0, _lastTurnsLeft = 0;

    COMPONENT(BattleCounters, engine::Component)
};

MORVIK_ENUM(BattleSliderType, NoType, Horde, AllianceWar, EventSpecial)

// The bar of a horde's rest, of the enemy's support in a war, or of an event's special.
class BattleSlider : public engine::Component {
public:
    void Configure(BattleViewController& view, BattleSliderType barType, int32_t maxValue, SpriteRef icon);
    void UpdateBattleSlider(int32_t value);
    void UpdateCounter(int32_t turns);
    CustomButton& InfoButton() const { return *_sliderButton; }
    void SetBaseColor(Color color);
    void HighlightBattleSlider();
    void UnhighlightBattleSlider();

private:
    void ShowInfo();

    Color HordeSliderColor, WarSliderColor, HordeBorderColor, WarBorderColor;
    engine::Handle<engine::Image> _background, _sliderFill, _counterImage;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<engine::AnimationPlayer> _pulse;
    engine::Handle<StyledText> _counter, _value, _title;
    engine::Handle<CustomButton> _useSpecialButton, _sliderButton;

    engine::Handle<BattleViewController> _battleViewController;
    BattleSliderType _barType = BattleSliderType::NoType;
    const TaskTag _battleSliderTag{"BattleSliderTag"};
    bool _highlighting = false;

    COMPONENT(BattleSlider, engine::Component)
};

// The sign of a level's property; one that acts every few turns counts them down.
class LevelPropertyButton : public SimpleButton {
public:
    void Configure(const LevelPropertyConfiguration& propertyConfig, SpriteRef icon, int32_t turnCount,
                   std::function<void()> onClick);
    void UpdateTurnCounter(int32_t turnCount);
    bool HasTurnCounter() const { return _turnsDelay > 0; }
    LevelPropertyType PropertyType() const { return _propertyType; }
    engine::AnimationPlayer& Animator() const;

private:
    engine::Handle<engine::Image> _levelPropertyIcon;
    engine::Handle<engine::Object> _levelPropertyTurnContainer;
    engine::Handle<StyledText> _levelPropertyTurnCounter;
    engine::Handle<engine::AnimationPlayer> _animator;
    LevelPropertyType _propertyType = {};
    int32_t _turnsDelay = 0;

    COMPONENT(LevelPropertyButton, SimpleButton)
};

// The two names that cross the screen when a raid begins.
class PvpOverlay : public engine::Component {
public:
    struct PlayerInfo {
        engine::Handle<engine::Object> Parent;
        engine::Handle<StyledText> Name;
        FIELD_STRUCT(PlayerInfo)
    };

    void Init(const std::string& playerName, const std::string& opponentName);
    void AnimatePvpInfo(const TaskTag& tag);  // covers the board as long as a task with that tag runs

private:
    Routine Animate();

    engine::Handle<engine::Image> _dimmer;
    engine::Handle<engine::CanvasGroup> _versusText;
    PlayerInfo _opponentInfo, _playerInfo;
    engine::Curve _slideInAnimationCurve, _vsAnimationCurve;
    float _totalDuration = 2, _dimmerFadeDuration = 0.1f, _dimmerOpacity = 0.4f;

    COMPONENT(PvpOverlay, engine::Component)
};

// The banner above a hero whose talent acts.
class HeroTalentNotification : public engine::Component {
public:
    void Init(HeroClassType heroClass);
    void Show();

private:
    Routine AnimateActivation();

    engine::Handle<engine::Image> _icon;
    engine::Handle<StyledText> _text;
    engine::Handle<engine::CanvasGroup> _canvasGroup;
    std::shared_ptr<Task> _animationTask;

    COMPONENT(HeroTalentNotification, engine::Component)
};

// The sign of a status effect on a battler.
class StatusEffect : public engine::Component {
public:
    void Init(SpriteRef sprite, int32_t turnsLeft, bool animate);  // without turns it never gets a counter
    void UpdateCounter(int32_t turnsLeft);

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Object> _counterObject;
    engine::Handle<StyledText> _counterText;
    engine::Handle<engine::AnimationPlayer> _animator;
    bool _showCounter = false;

    COMPONENT(StatusEffect, engine::Component)
};

// One that can be tapped.
class StatusEffectIcon : public CustomButton {
public:
    void Init(SpriteRef icon, std::function<void()> onClick);
    PreciseButton* Button() override { return _button.Get(); }

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _image;

    COMPONENT(StatusEffectIcon, CustomButton)
};

}  // namespace morvik

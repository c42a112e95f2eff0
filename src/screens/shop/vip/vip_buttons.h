#pragma once

#include <functional>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "core/support/event.h"
#include "engine/motion/curve.h"
#include "engine/scene/object.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class AnimationController;
class Image;
}  // namespace engine

class GenericButton;
class StyledText;
enum class VipDroneColor : int32_t;

// A member's drone in its three colours, of which the chosen one is shown.
class VipDrones : public engine::Component {
public:
    // A choice that is not allowed gives way to the first that is.
    static VipDroneColor ChosenColor();
    void UpdateDroneColor();  // the new one moves on where the old one was
    void SetFlag(std::string_view name, bool value);

private:
    std::vector<engine::Handle<engine::AnimationController>> _drones;  // purple, golden, silver
    engine::Handle<engine::AnimationController> _shown;

    COMPONENT(VipDrones, engine::Component)
};

// The pass's row in the shop: an invitation, or the time left and the drone with its colours.
class VipTimerButton : public engine::Component {
public:
    void Init(std::function<void()> onClick);
    void UpdateVipShopItem();
    void ChooseDragonColor(VipDroneColor color);

private:
    void RotateColor();
    void UpdatePalette();
    void SetPriceTextIfNeeded();

    engine::Handle<StyledText> _timer, _priceText, _vipBoostTimer;
    engine::Handle<GenericButton> _button;
    engine::Handle<CustomButton> _colorRotateButton, _rewardsButton;
    engine::Handle<engine::Object> _inactiveLayout, _activeLayout, _colorPalette, _vipBoostTimerObject;
    engine::Handle<VipDrones> _drones;
    std::vector<engine::Handle<CustomButton>> _colorButtons;  // these two: purple, golden, silver
    std::vector<engine::Handle<engine::Object>> _selections;
    std::optional<bool> _shownAsMember;
    bool _startingPriceVisible = false;

    COMPONENT(VipTimerButton, engine::Component)
};

// The bubble over a member's chest.
class CollectButtonVip : public CustomButton {
public:
    void Show(bool normalRewards, bool boostRewards);
    void Hide(bool instant);
    bool Shown() const { return Owner().Active(); }
    bool Collecting() const { return TaskManager::IsTaskWithTagRunning(_collectTag); }
    void StartCollectAnimation(int32_t gemsAmount, int32_t lootTicketsAmount, const std::string& heroEmblemId,
                               int32_t heroEmblemAmount);
    PreciseButton* Button() override { return _collectButton.Get(); }

private:
    void FadeOut(float seconds, std::function<void(float)> step);
    void SetOpacity(float opacity);

    engine::Handle<PreciseButton> _collectButton;
    engine::Handle<StyledText> _collectedText;
    engine::Handle<engine::Image> _image, _icon;
    engine::Handle<engine::Object> _boost;
    engine::Curve _animationCurve;
    const TaskTag _collectTag{"vip_collect"};

    COMPONENT(CollectButtonVip, CustomButton)
};

// The members' corner of the island: the drone, the day's chest, and the way to the pass for all others.
class VipCollectButton : public engine::Component {
public:
    void Refresh();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _tick.Cancel(); }

private:
    void UpdateNextRewardTimer();
    void UpdateWarnings(bool rewardsDue);
    void UpdateBoostShortcut();
    void OnClick();

    engine::Handle<CollectButtonVip> _collectRewardsButton;
    engine::Handle<VipDrones> _drones;
    engine::Handle<engine::Object> _vipObjects, _chest, _expiringObjects, _expiredText;
    engine::Handle<StyledText> _nextRewardTimer, _vipBoostShortcutText;
    engine::Handle<CustomButton> _shopButton, _vipBoostShortcutButton;
    Subscription _tick;

    COMPONENT(VipCollectButton, engine::Component)
};

}  // namespace morvik

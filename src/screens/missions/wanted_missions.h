#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/motion/curve.h"
#include "screens/hud/overlay_parts.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class CustomButton;
class GameProgress;
class GameProgressManager;
class IconButton;
class StyledText;
class WantedMissionState;
enum class ElementType : int32_t;
namespace engine {
class Image;
class Slider;
}  // namespace engine

// On a chest: while it can be opened it glows, and jumps in the last second of every three.
class ReadyChest : public engine::Component {
public:
    static constexpr double AnimationCycleDuration = 3;

    void SetReady(bool ready);
    void OnFrame() override;

private:
    engine::Handle<engine::Object> _glow;
    engine::Curve _chestAnimationCurve;
    bool _animateChest = false;

    COMPONENT(ReadyChest, engine::Component)
};

// One slot of the board: its mission's progress, or the time until it goes on.
class WantedMissionProgressBar : public engine::Component {
public:
    void Show(const WantedMissionState& slot, const std::string& defaultId);  // that id names it while it cools down
    CustomButton& Button() const { return *_button; }

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<StyledText> _name, _value;
    engine::Handle<engine::Slider> _slider;
    engine::Handle<engine::Image> _background, _fill, _chestImage;
    engine::Handle<ReadyChest> _chest;
    engine::Handle<engine::Object> _skipSymbol;
    Color _defaultColor, _greyColor;
    std::map<ElementType, Color> _rareColors;

    COMPONENT(WantedMissionProgressBar, engine::Component)
};

// The wanted board of the HUD: one chest, which tells how many can be opened, and a tap unfolds the slots beside it.
// Slots are known by their places: the state may be replaced at any time.
class WantedMissions : public ZorBehaviour, public IWantedMissions {
public:
    void UpdateVisibility(bool visible) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SetUnfolded(bool unfolded);
    const GameProgress& Progress() const;
    const WantedMissionState& Slot(size_t index) const;
    bool IsOffered(const WantedMissionState& slot) const;
    void UpdateMissions();
    void OnMissionClicked(size_t index, engine::Transform& rect);
    void OpenChest(const WantedMissionState& slot);
    void OfferSkip(size_t index, engine::Transform& rect);

    engine::Handle<IconButton> _foldButton;
    engine::Handle<ReadyChest> _chest;
    engine::Handle<engine::Object> _board;
    engine::Handle<CustomButton> _elsewhere;  // around the board: a tap there folds it
    std::vector<engine::Handle<WantedMissionProgressBar>> _missionBars;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<ActivityManager> _activityManager;
    std::vector<Subscription> _subscriptions;

    COMPONENT(WantedMissions, ZorBehaviour)
};

}  // namespace morvik

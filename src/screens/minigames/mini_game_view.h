#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "screens/hud/overlay_parts.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Image;
class Sprite;
class Template;
}  // namespace engine

class ActivityLayout;
class ActivityManager;
class GameProgressManager;
class GridItem;
class MiniGameActivity;
class MiniGameLevelConfiguration;
class StyledText;
class Task;

// A row of the list: cleared, the next to play, or locked.
class MiniGameLevel : public CustomButton {
public:
    // Once for each row. Only the next level calls `onClick`.
    void Init(const MiniGameLevelConfiguration& config, int32_t levelIndex, int32_t unlockedLevelIndex,
              std::function<void(int32_t)> onClick);

    PreciseButton* Button() override { return _button.Get(); }

private:
    void ShowAsCleared();

    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Object> _infoTextPosition, _glow, _lock, _tick;
    engine::Handle<StyledText> _levelNumber, _playNow;
    std::shared_ptr<engine::Sprite> _clearedSprite, _lockedSprite, _unlockedSprite;
    std::vector<engine::Handle<GridItem>> _items;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(MiniGameLevel, CustomButton)
};

// The list of levels, or what is seen before and after one.
class MiniGameViewController : public engine::Component {
public:
    void SetupLevelListView(MiniGameActivity& activity);
    void LoadingStarted();
    void LoadingCompleted();
    void Unloaded();

private:
    void ScrollToLevel(int32_t index);

    engine::Handle<engine::Object> _contents, _rotatingIndicator;  // the loading layer
    engine::Handle<engine::Image> _dimmer;
    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::Object> _listViewContents, _rows;
    std::shared_ptr<engine::Template> _bannerTemplate, _levelTemplate;
    std::shared_ptr<Task> _fadeInTask;

    COMPONENT(MiniGameViewController, engine::Component)
};

// On the HUD's button: its caption, and a "!" while levels remain.
class MiniGameButton : public ZorBehaviour, public IMiniGameButton {
public:
    void UpdateMiniGameButtonIfNeeded() override;

private:
    engine::Handle<engine::Object> _notificationParent;
    engine::Handle<StyledText> _notificationText;
    engine::Handle<GameProgressManager> _progressManager;

    COMPONENT(MiniGameButton, ZorBehaviour)
};

}  // namespace morvik
